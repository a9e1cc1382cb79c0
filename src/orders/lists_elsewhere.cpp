#include "orders/lists_elsewhere.h"

#include "database/catalogue_database.h"
#include "foundation/files/moved_home.h"
#include "foundation/system/user_name.h"
#include "orders/order_store.h"
#include "orders/orders_keys.h"

static QString EntryOf(const TArvConfig& config, const QString& id)
{
    return (config.IsDatabaseLocal() ? config.GetLocalDatabaseDir() : config.GetProjectFileName()) + u'\t' +
           id;
}

void NoteUsedElsewhere(TArvDbs& own, const QStringList& ids)
{
    TArvConfig& config = own.GetConfig();
    const TOrderStore lists(own, GetCurrentUserName());
    const QStringList before = InPresentHome(config.Read(keys::OrdersUsedElsewhere));
    QStringList entries = before;
    if (!config.IsDatabaseLocal())
        entries.removeIf([&](const QString& entry) { return entry.startsWith(EntryOf(config, {})); });
    for (const QString& id : ids)
        if (const std::optional<TOrderList> list = lists.Read(id);
            list && !list->lines.isEmpty() && !list->SentOn().isValid())
            entries += EntryOf(config, id);
    entries.removeDuplicates();
    if (entries != before)
        config.Write(keys::OrdersUsedElsewhere, entries);
}

void ForgetUseElsewhere(TArvConfig& config, const QString& id)
{
    QStringList entries = InPresentHome(config.Read(keys::OrdersUsedElsewhere));
    if (entries.removeAll(EntryOf(config, id)) > 0)
        config.Write(keys::OrdersUsedElsewhere, entries);
}

bool MayBeSentElsewhere(const TArvConfig& config, const TOrderList& order)
{
    return !order.SentOn().isValid() &&
           InPresentHome(config.Read(keys::OrdersUsedElsewhere)).contains(EntryOf(config, order.id));
}
