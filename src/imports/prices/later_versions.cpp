/*
 * Keeps prices without a version in step with the versions that parts have.
 * KeepPricesForLaterVersions and EndPricesForLaterVersions work on rows in memory: they append
 * further prices or deletions and leave the writing to the caller. GivePricesToLaterVersions and
 * GivePricesToNewParts read PREISE, derive the rows that are missing and insert them through
 * AddMissing, which leaves existing rows as they are. To compare prices across versions, the code
 * empties P_MVER in a copy and takes the primary key as text.
 */
#include "imports/prices/later_versions.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "imports/prices/part_numbers.h"
#include "sql/many_keys.h"

#include <QHash>
#include <QScopedValueRollback>
#include <algorithm>

namespace {

// Appends to the lists, so a second call merges another database into the same hash. A version
// that both databases have then stands there twice; AddMissing skips the second row that comes of
// it.
void CollectVersions(TArvDbsNat& database, QHash<QString, QStringList>& versions)
{
    TSqlSelect select;
    select.mainTable = MAT;
    select.selectList.AddFields(MAT, {MAT::M_MATNR, MAT::M_VER});
    for (TArvDbsQuery rows = database.GetDataBase().CreateAbfrageSql(select); !rows.Eof(); rows.Next())
        versions[rows.ReadQueryFieldByIndex(0)] += rows.ReadQueryFieldByIndex(1);
}

// The tab behind each value keeps the borders: "A", "BC" and "AB", "C" give different texts. Field
// names don't go in, so compare only texts made from the same fields in the same order.
QString TextOf(const TArvKey& key)
{
    QString text;
    for (const TArvKeyField& field : key)
        text += field.value + u'\t';
    return text;
}

void AddMissing(TArvDbs& catalogue, const std::vector<TArvRecord>& prices)
{
    if (prices.empty())
        return;
    const QStringList keyFields = catalogue.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE);
    // Both switches get their former values back when the function ends, also by an exception.
    // They are declared before the transaction, so they still hold while that is being closed.
    const QScopedValueRollback noNotifications(catalogue.NotifyChanges, false);
    const QScopedValueRollback keepStamps(catalogue.ImportMode, true);
    TArvTransaction transaction(catalogue, {PREISE});
    // Every row is looked up just before its insertion. Of several with one key, the first is
    // therefore the one that stays, and callers can decide by the order of the rows.
    for (const TArvRecord& row : prices)
        if (!catalogue.RecordExists(PREISE, row.GetValues(keyFields)))
            catalogue.InsertRecord(PREISE, row);
    transaction.Commit();
}

}  // namespace

QHash<QString, QStringList> ReadVersionsOfParts(TArvDbs& catalogue)
{
    QHash<QString, QStringList> versions;
    CollectVersions(catalogue, versions);
    if (catalogue.IsUpdateDataBaseActive())
        CollectVersions(*catalogue.GetUpdateDataBase(), versions);
    return versions;
}

void KeepPricesForLaterVersions(TArvDbs& catalogue, const TArvRecords& stored, std::vector<TPriceRow>& rows)
{
    // Spares reading the versions of the whole catalogue when no row asks for it.
    if (std::ranges::none_of(rows, &TPriceRow::isForLaterVersions))
        return;
    const QStringList keyFields = catalogue.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE);
    const QHash<QString, QStringList> known = ReadVersionsOfParts(catalogue);
    QHash<QString, QStringList> ofColleagues;
    for (TArvRecord price : stored) {
        const QString version = price.GetValue(PREISE::P_MVER);
        // For a part that the catalogue lacks, known.value gives an empty list, so its stored
        // versions count as those of colleagues, too.
        if (version.isEmpty() || known.value(price.GetValue(PREISE::P_MATNR)).contains(version))
            continue;
        price.SetValue(PREISE::P_MVER, {});
        ofColleagues[TextOf(price.GetValues(keyFields))] += version;
    }
    // Taken before rows are appended: a version that the list prices itself must not get the price
    // for all versions as well.
    QSet<QString> listed;
    for (const TPriceRow& row : rows)
        listed += TextOf(row.record.GetValues(keyFields));
    // The loop appends to the vector it walks through. The fixed count keeps it from treating its
    // own copies, which still have isForLaterVersions set, and the row is copied because push_back
    // may move the elements. With versions A and B in the catalogue and a stored price for C, a
    // marked row for A brings one without version and one for C.
    const size_t count = rows.size();
    for (size_t i = 0; i < count; ++i)
        if (TPriceRow row = rows[i]; row.isForLaterVersions) {
            row.record.SetValue(PREISE::P_MVER, {});
            rows.push_back(row);
            for (const QString& version : ofColleagues.value(TextOf(row.record.GetValues(keyFields)))) {
                row.record.SetValue(PREISE::P_MVER, version);
                if (!listed.contains(TextOf(row.record.GetValues(keyFields))))
                    rows.push_back(row);
            }
        }
}

void EndPricesForLaterVersions(TArvDbs& catalogue, std::vector<TPriceRow>& rows)
{
    const QStringList keyFields = catalogue.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE);
    QSet<QString> ofVersions, ofAll;
    for (const TPriceRow& row : rows) {
        TArvRecord price = row.record;
        // namesVersion tells what the list said, P_MVER what the record holds now. Either is
        // enough to make it a price for all versions.
        const bool isOfAll = !row.namesVersion || price.GetValue(PREISE::P_MVER).isEmpty();
        price.SetValue(PREISE::P_MVER, {});
        (isOfAll ? ofAll : ofVersions) += TextOf(price.GetValues(keyFields));
    }
    // A list with a price for version A and another for all versions doesn't end the latter.
    ofVersions -= ofAll;
    if (ofVersions.isEmpty())
        return;
    TArvRecords ended;
    std::vector<TArvKey> parts;
    for (const TArvRecord& price : catalogue.ReadRecords(PREISE, {{PREISE::P_MVER, {}}}))
        if (ofVersions.contains(TextOf(price.GetValues(keyFields)))) {
            ended.Add(price);
            // Filled in step with ended, as the owners below are matched to the prices by index.
            // An owner is the part without version; where there is one, the price is its own and
            // stays.
            parts.push_back({{MAT::M_MATNR, price.GetValue(PREISE::P_MATNR)}, {MAT::M_VER, {}}});
        }
    const std::vector<std::optional<TArvRecord>> owners = ReadRecordOfEach(catalogue, MAT, parts);
    for (int i = 0; i < ended.Count(); ++i)
        if (!owners[size_t(i)])
            rows.push_back({.action = TImportAction::Delete, .record = ended.GetRecord(i)});
}

void GivePricesToLaterVersions(TArvDbs& catalogue)
{
    if (!catalogue.RecordExists(PREISE, {{PREISE::P_MVER, {}}}))
        return;
    QHash<QString, QStringList> versions = ReadVersionsOfParts(catalogue);
    // An empty entry stands for a part without version. The price without version belongs to that
    // part then, and its other versions get nothing from it.
    versions.removeIf([](const auto& part) { return part.value().contains(QString()); });
    if (versions.isEmpty())
        return;
    const QStringList keyFields = catalogue.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE);
    QSet<QString> priced;
    std::vector<TArvRecord> ofAllVersions;
    for (TArvDbsQuery rows = catalogue.OpenTable(PREISE); !rows.Eof(); rows.Next())
        if (versions.contains(rows.ReadQueryField(PREISE::P_MATNR))) {
            const TArvRecord row = rows.ReadQueryRecord();
            if (row.GetValue(PREISE::P_MVER).isEmpty())
                ofAllVersions.push_back(row);
            else
                priced += TextOf(row.GetValues(keyFields));
        }
    std::vector<TArvRecord> missing;
    // The row in memory is reused for one version after the other. With a price for all versions,
    // versions A and B and a row for B already there, only the one for A is added. The stored row
    // without version isn't touched.
    for (TArvRecord& row : ofAllVersions)
        for (const QString& version : versions[row.GetValue(PREISE::P_MATNR)]) {
            row.SetValue(PREISE::P_MVER, version);
            if (!priced.contains(TextOf(row.GetValues(keyFields))))
                missing.push_back(row);
        }
    AddMissing(catalogue, missing);
}

void GivePricesToNewParts(TArvDbs& catalogue)
{
    TPartNumbers parts(catalogue);
    // The version is left out on purpose: one price for any version of the part, with the same
    // P_IDKEY and currency, keeps those found by a similar number away.
    const auto listOf = [](const TArvRecord& price, const QString& part) {
        return QStringList{part, price.GetValue(PREISE::P_IDKEY), price.GetValue(PREISE::P_WKZ)};
    };
    QSet<QStringList> priced;
    std::vector<TPriceRow> found;
    for (TArvDbsQuery rows = catalogue.OpenTable(PREISE); !rows.Eof(); rows.Next()) {
        const TArvRecord price = rows.ReadQueryRecord();
        const QString number = price.GetValue(PREISE::P_MATNR);
        if (parts.Knows(number))
            priced += listOf(price, number);
        else if (const QString part = parts.FindSimilar(number); !part.isEmpty()) {
            found.push_back({.record = price});
            found.back().record.SetValue(PREISE::P_MATNR, part);
        }
    }
    std::erase_if(found, [&](const TPriceRow& row) {
        return priced.contains(listOf(row.record, row.record.GetValue(PREISE::P_MATNR)));
    });
    // Of several that were listed for a part, the last one counts.
    std::ranges::stable_sort(found, std::ranges::greater(),
                             [](const TPriceRow& row) { return row.record.GetValue(KATALOG::T_STAMP); });
    // Comes after the sorting, with the newest price in front. The rows keep that order down to
    // AddMissing, where the first of a key is inserted and older ones are skipped.
    parts.FitVersions(found);
    std::vector<TPriceRow> ofEachPart;
    for (TPriceRow& row : found)
        AddForEachPart(ofEachPart, std::move(row));
    std::vector<TArvRecord> missing;
    for (const TPriceRow& row : ofEachPart)
        missing.push_back(row.record);
    AddMissing(catalogue, missing);
}
