// How the rows of an update lie over those of the main database, for all who read records of both.
#pragma once

#include "sql/sql_model.h"

class TArvDbsNat;

// Rows of the update replace those with the same key fields, the rest comes behind. Deleted ones stay.
void LayOver(TArvRecords& rows, const TArvRecords& updates, const QStringList& keyNames);

// An update that deletes a row, or gives it other values, is not found by the values that the row had. Unless
// all that was asked for belongs to the primary key, the update must be asked for the keys of the rows.
void DropOutdated(TArvDbsNat& database, const QString& table, const TArvKey& asked, TArvRecords& rows);
