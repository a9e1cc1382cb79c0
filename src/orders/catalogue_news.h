// What has changed in the catalogue since parts were put into an order list: their prices, and whether they
// can still be ordered.
#pragma once

#include "orders/order_list.h"

#include <QStringList>

class TArvForm;

struct TCatalogueNews
{
    QStringList texts = {};          // a line for each part that has changed
    bool hasGoneParts = false;       // which were replaced or can't be ordered any more
    QList<TLineChange> prices = {};  // puts today's prices into the order list
};

TCatalogueNews FindCatalogueNews(const TArvForm& form, const TOrderList& order);
