/*
 * Follows the rows of HISTORY, which link a former part (H_MATNR_A, H_MVER_A) to the one in its
 * place (H_MATNR_N, H_MVER_N), backward to what a part replaced and forward to what replaced it.
 * Catalogues below the data version firstWith::PartHistory have their history left unread, and
 * separate settings switch each direction on. Functions that handle many parts hold a TKeepRows
 * and read the rows ahead with the same keys that the later single reads use, so a key changed in
 * one place has to change in the other.
 */
#include "database/part_history.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/order_flags.h"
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
    // The part is looked up on the new side of the row, so the _A fields of the rows found name
    // its predecessors.
    TArvRecords rows = dbs.ReadRecords(HISTORY, KeyOfOlder(part));
    rows.DeleteIf([](const TArvRecord& row) {
        // A row goes only if the flag is there and false. Where the table has no such field, all
        // rows lead back.
        const TArvField* leadsBack = row.FieldByName(HISTORY::H_BACKFLAG);
        return leadsBack && !leadsBack->AsBoolean();
    });
    return rows;
}

TArvKey KeyOfMaterial(const TMaterialKey& part)
{
    return {{MAT::M_MATNR, part.number}, {MAT::M_VER, part.version}};
}

TArvKey KeyOfAllVersions(const TMaterialKey& part) { return {{MAT::M_MATNR, part.number}}; }

void ReadPartsAhead(TArvDbs& dbs, const QString& table, const std::vector<TMaterialKey>& parts,
                    TArvKey (*keyOf)(const TMaterialKey&))
{
    std::vector<TArvKey> keys;
    std::ranges::transform(parts, std::back_inserter(keys), keyOf);
    ReadAhead(dbs, table, std::move(keys));
}

bool IsReplacedByAnother(TArvDbs& dbs, const TMaterialKey& part)
{
    // The data version comes first, so that HISTORY isn't read in a catalogue too old for it. A
    // row that leads to the same number is just a new version of the part and doesn't count.
    return dbs.GetConfig().GetDataVersion() >= firstWith::PartHistory &&
           std::ranges::any_of(dbs.ReadRecords(HISTORY, KeyOfNewer(part)), [&](const TArvRecord& row) {
               return row.GetValue(HISTORY::H_MATNR_N) != part.number;
           });
}

// A chain that branches or runs in a circle is not unique.
bool HasOlderParts(TArvDbs& dbs, const TMaterialKey& part, bool mustBeUnique)
{
    // Walks back one predecessor at a time. If C replaced B and B replaced A, the chain grows to
    // C, B, A and ends there with three parts, which is true; a part without predecessors ends
    // with one, which is false.
    QList<TMaterialKey> chain = {part};
    while (true) {
        const TArvRecords rows = ReadPredecessors(dbs, chain.last());
        if (rows.Count() == 0)
            return chain.size() > 1;
        // Any predecessor will do here, so the walk never gets past its first step.
        if (!mustBeUnique)
            return true;
        const TArvRecord& row = rows.GetRecord(0);
        const TMaterialKey older = {row.GetValue(HISTORY::H_MATNR_A), row.GetValue(HISTORY::H_MVER_A)};
        // The look into the chain is also what ends the loop when parts replace each other in a
        // circle.
        if (rows.Count() > 1 || chain.contains(older))
            return false;
        chain += older;
    }
}

// Of one part, which ReadAhead would leave to its readers.
void ReadBothDirections(TArvDbs& dbs, const TArvKey& older, const TArvKey& newer)
{
    TRowMemory& memory = dbs.GetRowMemory();
    // The joint query pays only if its rows are kept for later readers, and rows already kept for
    // the older direction make it needless.
    if (!memory.IsKeeping() || memory.Find(HISTORY, older, TRowMemory::AllRows))
        return;
    TSqlCondition any;
    any.AddCondition(EqualsAnyKey(HISTORY, {older}));
    any.AddCondition(EqualsAnyKey(HISTORY, {newer}), TSqlConnector::Or);
    const TArvRecords rows = dbs.ReadRecordsWhere(HISTORY, any);
    const auto isAsked = [&](const TArvRecord& row) {
        return row.MatchesValues(older) || row.MatchesValues(newer);
    };
    // A database may compare more loosely than MatchesValues, for instance without regard to case.
    // Such rows can't be assigned to either key, so nothing is kept and later readers ask for
    // themselves.
    if (!std::ranges::all_of(rows, isAsked))
        return;  // the database takes others for the same
    // Each key gets its own share of the rows, as if it had been read alone. An empty share is
    // handed over too, since having no history is also an answer.
    for (const TArvKey& key : {older, newer}) {
        TArvRecords found = rows;
        found.DeleteIf([&](const TArvRecord& row) { return !row.MatchesValues(key); });
        memory.Keep(HISTORY, key, TRowMemory::AllRows, found);
    }
}

// Walks through all successors, direct and indirect, and looks for one that can be ordered. The
// loop goes by index because the chain grows while it runs.
bool OffersSuccessor(TArvDbs& dbs, const TMaterialKey& part, const std::vector<TMaterialKey>& ordered)
{
    bool isFound = false;
    QList<TMaterialKey> chain = {part};
    for (qsizetype i = 0; i < chain.size(); ++i)
        for (const TArvRecord& row : dbs.ReadRecords(HISTORY, KeyOfNewer(chain[i]))) {
            const TMaterialKey newer = {row.GetValue(HISTORY::H_MATNR_N), row.GetValue(HISTORY::H_MVER_N)};
            // A successor that is ordered anyway settles it at once, even if another orderable one
            // was found before.
            if (std::ranges::find(ordered, newer) != ordered.end())
                return false;
            // Branches may meet again or lead back, and each part is followed once.
            if (chain.contains(newer))
                continue;
            chain += newer;
            // After the first hit no more materials are read, but the walk goes on, since a later
            // successor may still be among the ordered parts.
            isFound = isFound ||
                      IsOrderableInHistory(dbs.GetConfig(), row, dbs.ReadRecord(MAT, KeyOfMaterial(newer)));
        }
    return isFound;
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

bool OrdersByHistory(const TArvConfig& config)
{
    return config.Read(keys::OrdersByHistory) && config.GetDataVersion() >= firstWith::HistoryOrders;
}

bool IsOrderableInHistory(const TArvConfig& config, const TArvRecord& row,
                          const std::optional<TArvRecord>& material)
{
    // By history, the flag of the row decides alone, and a successor without a row in MAT can be
    // ordered. Otherwise a missing material means no.
    return OrdersByHistory(config) ? TextToBool(row.GetValue(HISTORY::H_BESTFLAG))
                                   : material && IsMaterialOrderable(config, *material);
}

bool CheckPartHistory(TArvDbs& dbs, const TMaterialKey& material, bool older, bool newer)
{
    const TArvConfig& config = dbs.GetConfig();
    if (config.GetDataVersion() < firstWith::PartHistory)
        return false;
    // The older direction is tried first, and a hit there spares the read of the newer one.
    if (older && config.Read(keys::ShowOlderParts) &&
        HasOlderParts(dbs, material, config.Read(keys::HistoryBackChainUnique)))
        return true;
    return newer && config.Read(keys::ShowNewerParts) &&
           dbs.ReadRecords(HISTORY, KeyOfNewer(material)).Count() > 0;
}

// Gives one answer for each selected part, in the same order. If A is blocked and its orderable
// successor is B, selecting A alone gives true; selecting A and B gives false for A and true for
// B, so that B isn't ordered twice.
std::vector<bool> FindOrderedParts(TArvDbs& dbs, const std::vector<TSelectedPart>& selected)
{
    std::vector<TMaterialKey> ordered;
    std::vector<TMaterialKey> blocked;
    for (const TSelectedPart& part : selected)
        (part.isOrderable ? ordered : blocked).push_back(part.material);
    const TKeepRows keep(dbs);
    ReadPartHistoriesAhead(dbs, blocked);
    std::vector<bool> found;
    std::ranges::transform(selected, std::back_inserter(found), [&](const TSelectedPart& part) {
        return part.isOrderable || (CheckPartHistory(dbs, part.material, false, true) &&
                                    OffersSuccessor(dbs, part.material, ordered));
    });
    return found;
}

void ReadPartHistoriesAhead(TArvDbs& dbs, const std::vector<TMaterialKey>& parts)
{
    const TArvConfig& config = dbs.GetConfig();
    if (config.GetDataVersion() < firstWith::PartHistory)
        return;
    std::vector<TArvKey> older;
    std::vector<TArvKey> newer;
    if (config.Read(keys::ShowOlderParts))
        std::ranges::transform(parts, std::back_inserter(older), KeyOfOlder);
    if (config.Read(keys::ShowNewerParts))
        std::ranges::transform(parts, std::back_inserter(newer), KeyOfNewer);
    // With one part and both directions on, a single query fetches both. A direction that is
    // switched off leaves its list empty and so takes the way below.
    if (older.size() == 1 && newer.size() == 1)
        return ReadBothDirections(dbs, older.front(), newer.front());
    ReadAhead(dbs, HISTORY, std::move(older));
    ReadAhead(dbs, HISTORY, std::move(newer));
}

std::vector<TMaterialKey> FindCurrentVersions(TArvDbs& dbs, std::vector<TMaterialKey> parts)
{
    const TKeepRows keep(dbs);
    ReadPartsAhead(dbs, MAT, parts, KeyOfMaterial);
    std::vector<TMaterialKey> raised;
    std::ranges::copy_if(parts, std::back_inserter(raised), [&](const TMaterialKey& part) {
        // Parts without a number and those that MAT still has in the stored version keep what they
        // have.
        return !part.number.isEmpty() && !dbs.ReadRecord(MAT, KeyOfMaterial(part));
    });
    ReadPartsAhead(dbs, MAT, raised, KeyOfAllVersions);
    // With no row left the part is gone, and with several there is no telling which version
    // counts.
    std::erase_if(raised, [&](const TMaterialKey& part) {
        return dbs.ReadRecords(MAT, KeyOfAllVersions(part)).Count() != 1;
    });
    if (dbs.GetConfig().GetDataVersion() >= firstWith::PartHistory)
        ReadPartsAhead(dbs, HISTORY, raised, KeyOfNewer);
    // If 4711 was stored in version 1 and MAT has it only in version 2, it becomes version 2. If
    // HISTORY replaces it by 4712, it stays at version 1. Equal entries are all changed alike, and
    // the order of the list stays.
    for (TMaterialKey& part : parts)
        if (std::ranges::find(raised, part) != raised.end() && !IsReplacedByAnother(dbs, part))
            part.version = dbs.ReadRecords(MAT, KeyOfAllVersions(part)).GetRecord(0).GetValue(MAT::M_VER);
    return parts;
}
