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

    QString openBasket;  // ids; their numbers are 000001 to 000005
    QString quote;
    QString closedQuote;
    QString order;  // of an open quote
    QString closedOrder;

    QString AddUser(TUserType type, const QString& company);
    QString FirstAddressOf(const QString& user);
    // Two wear rings for 129.00 and ten washers for 21.00, as the demo catalogue has them, in quote and
    // order.
    QString AddBasket(const std::function<void(TOrder&)>& change = {});
};
