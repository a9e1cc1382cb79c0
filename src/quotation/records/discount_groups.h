// The discount groups where customers and baskets name them.
#pragma once

#include <QHash>
#include <QStringList>

class TArvDbs;

// The group that a customer has; empty when there is none. It is typed into his window, or comes from another
// program's list, so letter case and blanks around it don't count.
QString FindDiscountGroup(const QStringList& groups, const QString& typed);

// Customers and open quotes get the new name of their group, and so do copies of closed ones. Two groups may
// also change names.
void RenameDiscountGroups(TArvDbs& quotation, const QStringList& groups,
                          const QHash<QString, QString>& newNames);
