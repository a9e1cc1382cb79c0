// The address file, by which customers are exchanged with other programs: a line for each address.
#pragma once

#include "foundation/text/field_keys.h"

#include <QStringList>
#include <vector>

// The cells of a line.
const std::vector<TTableField>& AddressFileFields();
enum TAddressCell : quint8
{
    NumberCell,
    CompanyCell,
    NameCell,
    ContactCell = 7
};

// A private customer may be named by his contact alone. All lists show companies and names.
void NameByContact(QStringList& line);

// The lines, each with the cells of AddressFileFields(). Columns in another order need headings in the first
// line. Where it isn't sure what the columns hold, the user sees how they are read; when he refuses, there
// are no lines.
QList<QStringList> ReadAddressFile(const QString& fileName);
