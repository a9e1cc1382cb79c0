// What a copied basket brings that was ordered with the original already.
#pragma once

#include <QList>
#include <QMap>
#include <QString>

class TArvDbs;
class TOrder;

struct TOrderedParts
{
    QString order;           // its number
    QList<int> ordered;      // items of the copy
    QList<int> left;         // those that the original's order had left out
    QMap<int, double> rest;  // those of which it had ordered a part: how many are left

    QString Describe() const;  // for the user; empty when nothing was ordered
};

// Nothing, unless the order is closed and of the same customer: another one needs all parts. Nothing either
// when it has left out none, or the copy has been quoted anew: then they are wanted once more.
TOrderedParts FindOrderedParts(TArvDbs& quotation, const TOrder& copy);
