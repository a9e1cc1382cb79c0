// What has changed in the catalogue since parts were put into an order list: their prices and order numbers,
// and whether they can still be ordered.
#pragma once

#include "orders/order_list.h"

#include <QStringList>

class TArvDbs;
class TArvForm;
class TArvRecord;

struct TCatalogueNews
{
    QList<TLineChange> translated = {};  // puts lines that were added in another language into the user's
    QStringList texts = {};              // a line for each part that has changed
    bool hasGoneParts = false;           // which were replaced or can't be ordered any more
    bool hasOlderPrices = false;         // than the last update had, which may be in the list
    bool hasImportedPrices = false;      // that came with the list, and may be newer than those here
    QList<TLineChange> renewed = {};     // puts today's prices and numbers into the order list
    QList<TOrderLine> replaced = {};     // successors can be ordered in their place
    QStringList blocked = {};            // a line for each part that can't be ordered any more

    bool MayBeOutdated() const { return hasOlderPrices || hasImportedPrices; }
    QString Question() const;  // whether to renew the list
};

struct TGonePart
{
    QString reason = {};  // it "has been replaced", for example. Empty for a part that can be ordered
    bool hasSuccessors = false;
};

QString NumberAndNameOf(const TOrderLine& line);
TCatalogueNews FindCatalogueNews(const TArvForm& form, const TOrderList& order);
// Today's row of the price list that the line was priced from; empty when it had no price, when the list no
// longer has the part, or when nobody knows which list it was
TArvRecord FindPriceOfToday(TArvDbs& dbs, const TOrderLine& line, const TMaterialKey& part);
// What the catalogue says of the part today, with the price from the line's own price list
TOrderLine MakeLineOfToday(TArvDbs& dbs, const QString& language, const TOrderLine& line,
                           const TMaterialKey& part);
// Gives lines that a window shows the prices of this list (see TakePriceList), or of their own when it names
// none. They stay where users type them, and where the list lacks the part.
void RenewPrices(TArvDbs& dbs, const QString& language, const TOrderValues& list, QList<TOrderLine>& lines);
bool IsOrderable(TArvDbs& dbs, const TPositionKey& position, const TMaterialKey& part);
// For each of the parts, whether it can still be ordered
QList<TGonePart> FindGoneParts(TArvDbs& dbs, const QString& language, const QList<TOrderLine>& lines);
