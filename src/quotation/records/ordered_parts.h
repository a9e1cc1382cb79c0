// What of a copied basket was ordered already, with its original or with other copies of that.
#pragma once

#include <QList>
#include <QMap>
#include <QStringList>

class TArvDbs;
class TOrder;

struct TOrderedParts
{
    QStringList orders;      // their numbers; those that can still be changed are marked
    QList<int> ordered;      // items of the copy
    QList<int> left;         // those that the orders have left out
    QMap<int, double> rest;  // those of which a part was ordered: how many are left

    bool HasRest() const { return !left.isEmpty() || !rest.isEmpty(); }
    QString Describe() const;  // for the user; empty when nothing was ordered
};

// Nothing when all parts are wanted once more: each order had them all, or the copy has a quote of its own.
TOrderedParts FindOrderedParts(TArvDbs& quotation, const TOrder& copy);
