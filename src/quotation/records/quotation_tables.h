// The tables of the quotation database and the names of their fields: ORDERTAB and ORDERTAB::O_ID are the
// texts "ORDERTAB" and "O_ID". The rows stand in quotation_tables_data.h.
#pragma once

#include <QString>

class TArvConfig;
class TArvDataBaseDescription;

// clang-format off
#define TABLE(table, ...) extern const QString table; struct table {
#define FIELD(table, field, ...) static const QString field;
#define END_TABLE };
// clang-format on
#include "quotation/records/quotation_tables_data.h"

inline constexpr int quotationDataVersion = 22;  // in tenths

void DeclareQuotationTables(TArvDataBaseDescription& description);
// Captions the fields in all languages that can be chosen. A field without a caption in the table of fields
// keeps its own.
void SetQuotationFieldCaptions(TArvDataBaseDescription& description);
