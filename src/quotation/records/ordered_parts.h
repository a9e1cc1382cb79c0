// What of a copied basket was ordered already, with its original or with other copies of that.
#pragma once

#include <QList>
#include <QMap>
#include <QStringList>

class TArvDbs;
class TOrder;

struct TOrderedParts
{
    QStringList orders;      // their numbers
    QList<int> ordered;      // items of the copy
    QList<int> left;         // those that the orders have left out
    QMap<int, double> rest;  // those of which a part was ordered: how many are left

    QString Describe() const;  // for the user; empty when nothing was ordered
};

// Nothing when all parts were ordered equally often, or the copy has a quote of its own: then they are wanted
// once more.
TOrderedParts FindOrderedParts(TArvDbs& quotation, const TOrder& copy);
