#include "database/order_keys.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"

// BEST_H and BESTELL have the same names for the fields of an order's key.
TArvKey OrdersKey(const QString& user, int dataVersion)
{
    return dataVersion >= firstWith::OrderUsers ? TArvKey{{BEST_H::B_USER, user}} : TArvKey();
}

TArvKey OrderKey(const QString& user, const QString& orderId, int dataVersion)
{
    TArvKey key = OrdersKey(user, dataVersion);
    key.push_back({BEST_H::B_SATZID, orderId});
    return key;
}

TArvKey OrderLineKey(const QString& user, const QString& orderId, const QString& lineNumber, int dataVersion)
{
    TArvKey key = OrderKey(user, orderId, dataVersion);
    key.push_back({BESTELL::B_LFDNR, lineNumber});
    return key;
}
