// The discount groups where customers and baskets name them.
#pragma once

#include <QHash>

class TArvDbs;

// Customers and open quotes get the new name of their group. Two groups may also change names.
void RenameDiscountGroups(TArvDbs& quotation, const QHash<QString, QString>& newNames);
