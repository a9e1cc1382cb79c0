#include "search/part_finder.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "database/where_used.h"
#include "search/table_slices.h"
#include "sql/many_keys.h"

namespace {

constexpr int rowsAtOnce = 100;  // of an update

// What a hit needs to know of its row, and what the database looks at to hide one.
QStringList RowFields(TArvDbs& dbs)
{
    QStringList fields = {KATALOG::K_VARI, KATALOG::K_VER,   KATALOG::K_LFDNR, KATALOG::K_SACH,
                          KATALOG::K_SVER, KATALOG::K_MATNR, KATALOG::K_MVER,  KATALOG::K_EBENE};
    for (const QString& field : {KATALOG::K_BESTFLAG, KATALOG::T_STAMP})
        if (dbs.FieldExists(KATALOG, field))
            fields += field;
    return fields;
}

// The field with which the table's key, or one of its indexes, begins.
QString SliceField(const QString& table)
{
    return table == SPRACHE ? SPRACHE::S_TEXTNR : table == MAT ? MAT::M_MATNR : KATALOG::K_VARI;
}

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
        return PositionKey(value(INFO::I_VARI), value(INFO::I_VER), value(INFO::I_LFDNR));
    return PositionKey(value(KATALOG::K_VARI), value(KATALOG::K_VER), value(KATALOG::K_LFDNR));
}

}  // namespace

TPositionKey TPartHit::Position() const { return PositionOfRow(row); }

// The select for one of the alternatives, on its way through the main database. Its columns are those of the
// request, those of further criteria, and the row's own.
struct TPartFinder::TScan
{
    TPartCriteria criteria;
    QList<int> columnOfCriterion;
    TArvRecord emptyRow;
    TDovRelSqlSelect select;
    std::optional<TTableSlices> slices;
    TArvDbsQuery rows;  // of the current slice
};

// The way to the positions that the update brings: through the materials that fit, or else one by one.
struct TPartFinder::TUpdateScan
{
    TUpdateScan(TArvDbsNat& database, const TPartCriteria& wanted) : updates(database), criteria(wanted) {}

    TArvDbsNat& Source(TArvDbsNat& main) const { return findsMaterials ? main : updates; }

    TArvDbsNat& updates;
    const TPartCriteria& criteria;
    bool findsMaterials = false;
    TDovRelSqlSelect select;
    std::optional<TTableSlices> slices;
    TArvDbsQuery rows;  // of the current slice
};

TPartFinder::TPartFinder(TArvDbs& dbs, TPartRequest request)
    : m_dbs(dbs),
      m_request(std::move(request)),
      m_hasUpdate(dbs.IsUpdateDataBaseActive() &&
                  !dbs.GetDataBase().HasSameCatalogue(dbs.GetUpdateDataBase()->GetDataBase()))
{
    for (const TPartCriteria& criteria : m_request.alternatives) {
        m_steps.emplace_back([this, &criteria] { BeginScan(criteria); });
        if (m_hasUpdate)
            m_steps.emplace_back([this, &criteria] { SearchUpdate(criteria); });
    }
}

// A step that has more to do puts further ones before all others.
std::vector<TPartHit> TPartFinder::Continue(QDeadlineTimer deadline)
{
    while (!IsDone()) {
        const TStep step = std::move(m_steps.front());
        m_steps.pop_front();
        step();
        if (deadline.hasExpired())
            break;
    }
    return std::exchange(m_newHits, {});
}

TStuecklistenFeld TPartFinder::InLanguage(TStuecklistenFeld field) const
{
    if (field.language.isEmpty())
        field.language = m_request.language;
    return field;
}

void TPartFinder::BeginScan(const TPartCriteria& criteria)
{
    const auto scan = std::make_shared<TScan>();
    scan->criteria = criteria;
    TPartSearch search = {{}, {}, GetCurrentPriceChoice(m_dbs)};
    const auto addColumn = [&](const TStuecklistenFeld& field) {
        search.fields.Add(InLanguage(field));
        search.values += QString();
        return search.fields.Count() - 1;
    };
    for (const TStuecklistenFeld& field : m_request.columns)
        addColumn(field);
    for (const TPartCriterion& criterion : criteria) {
        const TStuecklistenFeld field = InLanguage(criterion.field);
        int column = search.fields.IndexOfKey(field.key);
        if (column < 0 || search.fields.GetItem(column).language != field.language ||
            scan->columnOfCriterion.contains(column))
            column = addColumn(field);
        search.values[column] = criterion.SqlPattern();
        scan->columnOfCriterion += column;
    }
    for (const QString& field : RowFields(m_dbs)) {
        addColumn({.key = JoinTableField(KATALOG, field)});
        scan->emptyRow.SetValue(field, {});
    }
    scan->select.BuildPartSearchSelect(m_dbs, search, true);
    scan->slices.emplace(m_dbs, TSqlField{scan->select.mainTable, SliceField(scan->select.mainTable)});
    m_steps.emplace_front([this, scan] { ReadSlice(scan); });
}

void TPartFinder::ReadSlice(const std::shared_ptr<TScan>& scan)
{
    TSqlSelect select = scan->select;
    if (!scan->slices->RestrictToNext(select.where))
        return;
    scan->rows = m_dbs.OpenSelect(select);
    m_steps.emplace_front([this, scan] { TakeRow(scan); });
}

void TPartFinder::TakeRow(const std::shared_ptr<TScan>& scan)
{
    TArvDbsQuery& rows = scan->rows;
    if (rows.Eof()) {
        m_steps.emplace_front([this, scan] { ReadSlice(scan); });
        return;
    }
    m_steps.emplace_front([this, scan] { TakeRow(scan); });

    TPartHit hit = {scan->emptyRow, {}};
    const int firstOfRow = int(rows.Columns().size()) - hit.row.FieldCount();
    for (int i = 0; i < hit.row.FieldCount(); ++i)
        hit.row.GetField(i).value = rows.ReadQueryFieldByIndex(firstOfRow + i);
    for (int i = 0; i < firstOfRow; ++i)
        hit.values += rows.ReadQueryFieldByIndex(i);
    const bool isHidden = m_dbs.OnSkipRow && m_dbs.OnSkipRow(KATALOG, rows);  // whatever the main table is
    rows.Next();

    for (qsizetype i = 0; i < scan->criteria.size(); ++i)
        if (!scan->criteria[i].Matches(hit.values[scan->columnOfCriterion[i]]))
            return;
    if (isHidden || !IsCandidate(hit.row))
        return;
    // An update may have changed what the select has seen, and a filter may look at any field.
    if (m_hasUpdate || m_dbs.IsFilterActive()) {
        if (const auto current = m_dbs.ReadRecord(KATALOG, KeyOfPositions(KATALOG, hit.row)))
            TestPosition(*current, scan->criteria);
    } else {
        hit.values.resize(m_request.columns.Count());
        AddHit(std::move(hit));
    }
}

// What the main database has not found is a hit only if the update brings the position itself, or a value
// that meets a criterion.
void TPartFinder::SearchUpdate(const TPartCriteria& criteria)
{
    for (const TPartCriterion& criterion : criteria)
        SearchChangesOfField(criterion, criteria);

    const auto scan = std::make_shared<TUpdateScan>(m_dbs.SourceOfUpdates(KATALOG), criteria);
    TPartSearch search;
    for (const TPartCriterion& criterion : criteria) {
        search.fields.Add(InLanguage(criterion.field));
        search.values += criterion.SqlPattern();
    }
    scan->findsMaterials = scan->select.BuildMaterialSearchSelect(m_dbs, search);
    if (!scan->findsMaterials)
        scan->select.mainTable = KATALOG;
    const QString& table = scan->select.mainTable;
    scan->slices.emplace(scan->Source(m_dbs), TSqlField{table, SliceField(table)});
    m_steps.emplace_front([this, scan] { ReadUpdateSlice(scan); });
}

void TPartFinder::ReadUpdateSlice(const std::shared_ptr<TUpdateScan>& scan)
{
    TSqlSelect select = scan->select;
    if (!scan->slices->RestrictToNext(select.where))
        return;
    scan->rows = scan->Source(m_dbs).OpenSelect(select);
    m_steps.emplace_front([this, scan] { TestPositionsOfUpdate(scan); });
}

void TPartFinder::TestPositionsOfUpdate(const std::shared_ptr<TUpdateScan>& scan)
{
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
    for (int i = 0; i < next.Count(); ++i)
        next.GetRecord(i).SetFromUpdate(true);
    ForEachRow(std::move(next), [this, scan](const TArvRecord& position) {
        if (MayMatch(position, scan->criteria))
            TestPosition(position, scan->criteria);
    });
}

// Spares most positions the look at what belongs to them.
bool TPartFinder::MayMatch(const TArvRecord& position, const TPartCriteria& criteria) const
{
    return std::ranges::all_of(criteria, [&](const TPartCriterion& criterion) {
        const TStuecklistenFeld& field = criterion.field;
        return field.GetTableName() != KATALOG || field.isMultiLanguage ||
               criterion.Matches(position.GetValue(field.GetFieldName()));
    });
}

void TPartFinder::SearchChangesOfField(const TPartCriterion& criterion, const TPartCriteria& criteria)
{
    const TStuecklistenFeld field = InLanguage(criterion.field);
    const QString table = field.GetTableName();
    if (table != KATALOG)
        ForEachRow(m_dbs.ReadUpdateRecords(table, {}), [=, this, &criteria](const TArvRecord& row) {
            const QString value = row.GetValue(field.GetFieldName());
            if (criterion.Matches(field.isMultiLanguage ? m_dbs.GetText(field.key, field.language, value)
                                                        : value))
                TestPositionsOf(table, row, criteria);
        });
    if (field.isMultiLanguage)
        ForEachRow(m_dbs.ReadUpdateRecords(SPRACHE, {{SPRACHE::S_SPRACH, field.language}}),
                   [=, this, &criteria](const TArvRecord& text) {
                       if (!criterion.Matches(text.GetValue(SPRACHE::S_BENENN)))
                           return;
                       const TArvKey key = {{field.GetFieldName(), text.GetValue(SPRACHE::S_TEXTNR)}};
                       for (const TArvRecord& row : m_dbs.ReadRecords(table, key))
                           TestPositionsOf(table, row, criteria);
                   });
}

void TPartFinder::TestPositionsOf(const QString& table, const TArvRecord& row, const TPartCriteria& criteria)
{
    ForEachRow(m_dbs.ReadRecords(KATALOG, KeyOfPositions(table, row)),
               [this, &criteria](const TArvRecord& position) { TestPosition(position, criteria); });
}

void TPartFinder::TestPosition(const TArvRecord& row, const TPartCriteria& criteria)
{
    if (!IsCandidate(row) || !m_dbs.GetFilter().RecordPasses(KATALOG, row) ||
        !m_dbs.PassesMaterialFilter(row))
        return;
    const TPartsListPosition position = {row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER),
                                         row.GetValue(KATALOG::K_LFDNR), &row};
    const auto read = [&](const TStuecklistenFelder& fields) {
        return m_dbs.GetPartsListRowTexts(m_request.language, fields, position);
    };
    for (const TPartCriterion& criterion : criteria) {
        TStuecklistenFelder field;
        field.Add(criterion.field);
        if (!criterion.Matches(read(field).first()))
            return;
    }
    AddHit({row, read(m_request.columns)});
}

void TPartFinder::ForEachRow(TArvRecords rows, std::function<void(const TArvRecord&)> work)
{
    const auto shared = std::make_shared<std::pair<TArvRecords, decltype(work)>>(std::move(rows), work);
    for (int i = shared->first.Count() - 1; i >= 0; --i)
        m_steps.emplace_front([shared, i] { shared->second(shared->first.GetRecord(i)); });
}

bool TPartFinder::IsCandidate(const TArvRecord& row)
{
    return !IsAssemblyHeaderRow(row) && !row.IsDeleted() && IsInScope(AssemblyOfRow(row)) &&
           !m_found.contains(PositionText(row));
}

bool TPartFinder::IsInScope(const TAssemblyKey& assembly)
{
    if (const auto known = m_isInScope.constFind(assembly); known != m_isInScope.cend())
        return *known;
    const std::optional<TAssemblyKey>& top = m_request.scope;
    const bool hasWay = (!top && !m_dbs.IsFilterActive()) || IsAssemblyShown(m_dbs, top, assembly, m_waysUp);
    const bool isInScope = hasWay && (!m_request.isWanted || m_request.isWanted(assembly));
    m_isInScope.insert(assembly, isInScope);
    return isInScope;
}

void TPartFinder::AddHit(TPartHit hit)
{
    m_hasMoreHits = m_found.size() == m_request.mostHits;
    if (m_hasMoreHits)
        return;
    m_found += PositionText(hit.row);
    m_newHits.push_back(std::move(hit));
}
