// TTestQuotation: a quotation database of its own, with a dealer, customers, suppliers and a basket in each
// state.
#pragma once

#include "quotation/records/order.h"
#include "quotation/records/quotation_database.h"
#include "quotation/records/users.h"

#include <QTemporaryDir>

// The base currency is EUR. Quotes can also be in CHF, at a factor of 1.3 and with a tax of 8.1 %.
struct TTestQuotation
{
    // On the local engine, unless the configuration is prepared for another one.
    explicit TTestQuotation(const TArvConfig* catalogue = nullptr,
                            const std::function<void(TArvConfig&)>& prepare = {});

    QTemporaryDir folder;
    TOrderArvConfig config;
    TOrderArvDbs dbs = TOrderArvDbs(config);

    QString dealer;  // ids of users, who have an address each
    QStringList customers;
    QStringList suppliers;

    QString openBasket;  // ids of baskets of two items; the number of the first is 000001
    QString quote;
    QString closedQuote;
    QString order;  // of an open quote
    QString closedOrder;

    QString AddUser(TUserType type, const QString& company);
    // Its items stand in the quote and the order, for 64.50 and 10.00 each, and are of the demo's materials.
    QString AddBasket(const std::function<void(TOrder&)>& change = {});
    QString FirstAddressOf(const QString& user);
};
