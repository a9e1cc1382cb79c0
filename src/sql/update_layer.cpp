#include "sql/update_layer.h"

#include "sql/connection.h"
#include "sql/many_keys.h"

#include <algorithm>

static QString KeyText(const TArvRecord& row, const QStringList& keyNames)
{
    QString text;
    for (const QString& name : keyNames)
        text += row.GetValue(name) + QChar::Null;
    return text;
}

void LayOver(TArvRecords& rows, const TArvRecords& updates, const QStringList& keyNames)
{
    QHash<QString, int> rowsByKey;
    if (!keyNames.isEmpty() && updates.Count() > 0)  // without a key, no row replaces another
        for (int i = 0; i < rows.Count(); ++i)
            rowsByKey.insert(KeyText(rows.GetRecord(i), keyNames), i);
    for (const TArvRecord& update : updates) {
        const int row = rowsByKey.value(KeyText(update, keyNames), -1);
        if (row < 0)
            rows.Add(update);
        else
            rows.GetRecord(row) = update;
    }
}

void DropOutdated(TArvDbsNat& database, const QString& table, const TArvKey& asked, TArvRecords& rows)
{
    TArvDbsNat& updates = database.SourceOfUpdates(table);
    if (&updates.GetDataBase() == &database.GetDataBase())
        return;
    const QStringList keyNames = updates.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table);
    const auto isInKey = [&](const TArvKeyField& field) { return keyNames.contains(field.name); };
    if (keyNames.isEmpty() || std::ranges::all_of(asked, isInKey))
        return;
    std::vector<TArvKey> keys;
    for (const TArvRecord& row : rows)
        if (row.HasFields(keyNames))
            keys.push_back(row.GetValues(keyNames));
    const auto current = ReadRecordOfEach(updates, table, keys);
    size_t next = 0;
    rows.DeleteIf([&](const TArvRecord& row) {
        if (!row.HasFields(keyNames))
            return false;
        const std::optional<TArvRecord>& update = current[next++];
        return update && !update->Equals(row);
    });
}
