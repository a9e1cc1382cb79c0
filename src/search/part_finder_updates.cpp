// TPartFinder: the hits that an attached update brings.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/text_keys.h"
#include "search/part_finder.h"
#include "sql/many_keys.h"

namespace {

constexpr int rowsAtOnce = 100;
// DropUnused gets this many rows at a time; what it leaves is cut again into parts of rowsAtOnce,
// for which the texts are read.
constexpr int keysAtOnce = 500;

// By which the positions are found that a row of another table tells about.
TArvKey KeyOfPositions(const QString& table, const TArvRecord& row)
{
    const auto value = [&](const QString& field) { return row.GetValue(field); };
    if (table == MAT)
        return {{KATALOG::K_MATNR, value(MAT::M_MATNR)}, {KATALOG::K_MVER, value(MAT::M_VER)}};
    if (table == PREISE)
        return {{KATALOG::K_MATNR, value(PREISE::P_MATNR)}, {KATALOG::K_MVER, value(PREISE::P_MVER)}};
    if (table == ZUSATZ)
        return {{KATALOG::K_SACH, value(ZUSATZ::Z_VARI)}, {KATALOG::K_SVER, value(ZUSATZ::Z_VER)}};
    if (table == INFO)
        return PositionKey({{value(INFO::I_VARI), value(INFO::I_VER)}, value(INFO::I_LFDNR)});
    // Any other table is read by the KATALOG names, so a table without these fields needs a branch
    // of its own above.
    return PositionKey({{value(KATALOG::K_VARI), value(KATALOG::K_VER)}, value(KATALOG::K_LFDNR)});
}

}  // namespace

// The way to the positions that the update brings: through the materials that fit, or else one by one.
struct TPartFinder::TUpdateScan
{
    TUpdateScan(TArvDbsNat& database, const TPartCriteria& wanted) : updates(database), criteria(wanted) {}

    // Materials are looked for through the main database, as a position from the update may use
    // one that was there before. The positions themselves are read from updates either way.
    TArvDbsNat& Source(TArvDbsNat& main) const { return findsMaterials ? main : updates; }

    TArvDbsNat& updates;
    // Only a reference: the criteria must live until the last step that holds the scan has run.
    const TPartCriteria& criteria;
    bool findsMaterials = false;
    TDovRelSqlSelect select;
    std::optional<TTableSlices> slices;
    TArvDbsQuery rows;  // of the current slice
};

// What the main database has not found is a hit only if the update brings the position itself, or a value
// that meets a criterion.
void TPartFinder::SearchUpdate(const TPartCriteria& criteria)
{
    for (const TPartCriterion& criterion : criteria)
        SearchChangesOfField(criterion, criteria);

    const auto scan = std::make_shared<TUpdateScan>(m_dbs.SourceOfUpdates(KATALOG), criteria);
    TPartSearch search;
    for (const TPartCriterion& criterion : criteria) {
        search.fields.Add(criterion.field);
        search.values += criterion.SqlPattern();
    }
    scan->findsMaterials = scan->select.BuildMaterialSearchSelect(m_dbs, search);
    if (!scan->findsMaterials)
        scan->select.mainTable = KATALOG;
    // Comes after the choice above, since both the database and the main table depend on it.
    scan->slices.emplace(SlicesOf(scan->Source(m_dbs), scan->select.mainTable));
    m_steps.emplace_front([this, scan] { ReadUpdateSlice(scan); });
}

void TPartFinder::ReadUpdateSlice(const std::shared_ptr<TUpdateScan>& scan)
{
    // A copy for each slice, so that one slice's restriction does not stay in the select for the
    // next. When no slice is left, no step is queued, and the scan ends.
    TSqlSelect select = scan->select;
    if (!scan->slices->RestrictToNext(select.where))
        return;
    scan->rows = scan->Source(m_dbs).OpenSelect(select);
    m_steps.emplace_front([this, scan] { TestPositionsOfUpdate(scan); });
}

void TPartFinder::TestPositionsOfUpdate(const std::shared_ptr<TUpdateScan>& scan)
{
    // Queued before the work below, so that the tests of the rows just read come to stand in front
    // of it, and the scan goes on even after an early return. A slice of 250 rows is read as 100,
    // 100 and 50; then Eof leads to the next slice.
    m_steps.emplace_front([this, scan] {
        if (scan->rows.Eof())
            ReadUpdateSlice(scan);
        else
            TestPositionsOfUpdate(scan);
    });
    TArvRecords next;
    for (int i = 0; i < rowsAtOnce && !scan->rows.Eof(); ++i, scan->rows.Next())
        next.Add(scan->rows.ReadQueryRecord());
    if (next.Count() == 0)
        return;
    if (scan->findsMaterials) {
        std::vector<TArvKey> keys;
        for (const TArvRecord& material : next)
            keys.push_back(KeyOfPositions(MAT, material));
        TSqlSelect positions;
        positions.mainTable = KATALOG;
        positions.where = EqualsAnyKey(KATALOG, keys);
        next = TArvDbsNat::ReadRows(scan->updates.OpenSelect(positions));
    }
    next.DeleteIf([&](const TArvRecord& position) { return !MayMatch(position, scan->criteria); });
    for (int i = 0; i < next.Count(); ++i)
        next.GetRecord(i).SetFromUpdate(true);
    ForEachPart(std::move(next), rowsInStep,
                [this, scan](const TArvRecords& positions) { TestPositions(positions, scan->criteria); });
}

// Spares most positions the look at what belongs to them.
bool TPartFinder::MayMatch(const TArvRecord& position, const TPartCriteria& criteria) const
{
    return std::ranges::all_of(criteria, [&](const TPartCriterion& criterion) {
        const TStuecklistenFeld& field = criterion.field;
        // A value of another table is not in the position, and a field in several languages has
        // only a text number there. Both are let through, and TestPositions decides.
        return field.GetTableName() != KATALOG || field.isMultiLanguage ||
               criterion.Matches(position.GetValue(field.GetFieldName()));
    });
}

void TPartFinder::SearchChangesOfField(const TPartCriterion& criterion, const TPartCriteria& criteria)
{
    // A plain KATALOG field needs neither branch: it changes only with the position, which the
    // scan finds. A multilingual field of another table needs both, for a new row may use an old
    // text, and a new text may belong to an old row.
    const TStuecklistenFeld& field = criterion.field;
    const QString table = field.GetTableName();
    // criterion, field and table are copied into the steps, but criteria is not, so it must
    // outlive them.
    if (table != KATALOG)
        ForEachPart(m_dbs.ReadUpdateRecords(table, {}), keysAtOnce, [=, this, &criteria](TArvRecords rows) {
            if (field.isMultiLanguage)
                DropUnused(table, rows);
            ForEachPart(std::move(rows), rowsAtOnce, [=, this, &criteria](TArvRecords used) {
                QStringList texts = ReadTexts(field, used);
                // texts has one entry for each row in the same order, and taking the first keeps
                // step only if DeleteIf asks once per row from the front.
                used.DeleteIf([&](const TArvRecord&) { return !criterion.Matches(texts.takeFirst()); });
                TestPositionsOf(table, used, criteria);
            });
        });
    if (field.isMultiLanguage)
        ForEachPart(m_dbs.ReadUpdateRecords(SPRACHE, {{SPRACHE::S_SPRACH, field.language}}), rowsAtOnce,
                    [=, this, &criteria](const TArvRecords& texts) {
                        std::vector<TArvKey> keys;
                        for (const TArvRecord& text : texts)
                            if (criterion.Matches(text.GetValue(SPRACHE::S_BENENN)))
                                keys.push_back({{field.GetFieldName(), text.GetValue(SPRACHE::S_TEXTNR)}});
                        TestPositionsOf(table, ReadRecordsOfEach(m_dbs, table, keys), criteria);
                    });
}

// An update may bring a hundred thousand materials that no position uses. Their texts would take seconds.
void TPartFinder::DropUnused(const QString& table, TArvRecords& rows) const
{
    std::vector<TArvKey> keys;
    for (const TArvRecord& row : rows)
        keys.push_back(KeyOfPositions(table, row));
    const TStoredKeys used(m_dbs, KATALOG, keys);
    rows.DeleteIf([&](const TArvRecord& row) { return !used.MayHaveRows(KeyOfPositions(table, row)); });
}

// The values of a field, or what they stand for
QStringList TPartFinder::ReadTexts(const TStuecklistenFeld& field, const TArvRecords& rows) const
{
    QStringList texts;
    for (const TArvRecord& row : rows)
        texts += row.GetValue(field.GetFieldName());
    if (!field.isMultiLanguage)
        return texts;
    const TKeepRows keep(m_dbs);
    std::vector<TArvKey> keys;
    // An empty number gets no key but keeps its entry in texts, since the caller pairs texts and
    // rows by their place.
    for (const QString& number : std::as_const(texts))
        if (!number.isEmpty())
            keys.push_back(WithLanguage(KeyOfTexts(m_dbs.GetConfig(), field.key, number), field.language));
    ReadAhead(m_dbs, SPRACHE, std::move(keys));
    for (QString& text : texts)
        text = m_dbs.GetText(field.key, field.language, text);
    return texts;
}

void TPartFinder::TestPositionsOf(const QString& table, const TArvRecords& rows,
                                  const TPartCriteria& criteria)
{
    std::vector<TArvKey> keys;
    for (const TArvRecord& row : rows)
        keys.push_back(KeyOfPositions(table, row));
    // Reads through m_dbs and not just from the update: a new price can make a hit of a position
    // that was there before.
    ForEachPart(ReadRecordsOfEach(m_dbs, KATALOG, keys), rowsInStep,
                [this, &criteria](const TArvRecords& positions) { TestPositions(positions, criteria); });
}

void TPartFinder::ForEachPart(TArvRecords rows, int size, const std::function<void(const TArvRecords&)>& work)
{
    const auto shared = std::make_shared<const TArvRecords>(std::move(rows));
    // Counts down because each step goes to the front, which leaves part 0 foremost. With 250 rows
    // and a size of 100, part runs from (250 + 99) / 100 - 1 = 2 to 0; without rows it starts at
    // -1 and queues nothing.
    for (int part = (shared->Count() + size - 1) / size - 1; part >= 0; --part)
        m_steps.emplace_front([=] {
            TArvRecords next;
            for (int i = part * size; i < std::min((part + 1) * size, shared->Count()); ++i)
                next.Add(shared->GetRecord(i));
            work(next);
        });
}
