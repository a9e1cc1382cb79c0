#include "database/part_history.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "sql/many_keys.h"

namespace {

TArvKey KeyOfOlder(const TMaterialKey& part)
{
    return {{HISTORY::H_MATNR_N, part.number}, {HISTORY::H_MVER_N, part.version}};
}

TArvKey KeyOfNewer(const TMaterialKey& part)
{
    return {{HISTORY::H_MATNR_A, part.number}, {HISTORY::H_MVER_A, part.version}};
}

TArvRecords ReadPredecessors(TArvDbs& dbs, const TMaterialKey& part)
{
    TArvRecords rows = dbs.ReadRecords(HISTORY, KeyOfOlder(part));
    rows.DeleteIf([](const TArvRecord& row) {
        const TArvField* leadsBack = row.FieldByName(HISTORY::H_BACKFLAG);
        return leadsBack && !leadsBack->AsBoolean();
    });
    return rows;
}

// A chain that branches or runs in a circle is not unique.
bool HasOlderParts(TArvDbs& dbs, const TMaterialKey& part, bool mustBeUnique)
{
    QList<TMaterialKey> chain = {part};
    while (true) {
        const TArvRecords rows = ReadPredecessors(dbs, chain.last());
        if (rows.Count() == 0)
            return chain.size() > 1;
        if (!mustBeUnique)
            return true;
        const TArvRecord& row = rows.GetRecord(0);
        const TMaterialKey older = {row.GetValue(HISTORY::H_MATNR_A), row.GetValue(HISTORY::H_MVER_A)};
        if (rows.Count() > 1 || chain.contains(older))
            return false;
        chain += older;
    }
}

}  // namespace

bool IsPartHistoryEnabled(const TArvConfig& config)
{
    return config.ReadAttributeBool(keys::PartHistory, "Visible", true);
}

bool UsesPartStatus(const TArvConfig& config)
{
    return config.GetDataVersion() >= firstWith::PartHistory && IsPartHistoryEnabled(config);
}

bool CheckPartHistory(TArvDbs& dbs, const TMaterialKey& material, bool older, bool newer)
{
    const TArvConfig& config = dbs.GetConfig();
    if (config.GetDataVersion() < firstWith::PartHistory)
        return false;
    if (older && config.Read(keys::ShowOlderParts) &&
        HasOlderParts(dbs, material, config.Read(keys::HistoryBackChainUnique)))
        return true;
    return newer && config.Read(keys::ShowNewerParts) && dbs.ReadRecord(HISTORY, KeyOfNewer(material));
}

void ReadPartHistoriesAhead(TArvDbs& dbs, const std::vector<TMaterialKey>& parts)
{
    const TArvConfig& config = dbs.GetConfig();
    if (config.GetDataVersion() < firstWith::PartHistory)
        return;
    std::vector<TArvKey> asked;
    if (config.Read(keys::ShowOlderParts))
        std::ranges::transform(parts, std::back_inserter(asked), KeyOfOlder);
    ReadAhead(dbs, HISTORY, std::exchange(asked, {}));
    if (config.Read(keys::ShowNewerParts))
        std::ranges::transform(parts, std::back_inserter(asked), KeyOfNewer);
    ReadAhead(dbs, HISTORY, std::move(asked));
}
