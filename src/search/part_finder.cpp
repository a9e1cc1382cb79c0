/*
 * Runs a search for parts as a queue of small steps. A step that finds more to do puts it at the
 * front, so the scan for one alternative ends before the next begins, while looser readings of the
 * criteria wait at the back. Rows pass from BeginScan through ReadSlice and TakeRows to AddHit,
 * with an update or an active filter by way of TestPositions, which judges them by their current
 * texts. The steps share the positions found, the assemblies already judged and whether a whole
 * number was hit, and later passes are skipped depending on these.
 */
#include "search/part_finder.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "database/where_used.h"
#include "foundation/text/number_groups.h"
#include "search/parts_by_number.h"
#include "sql/many_keys.h"

namespace {

// Hits with mere parts of words are held back this long at most, counted from the making of the
// finder.
constexpr int patience = 300;  // milliseconds
// After this time without a hit, Continue no longer waits for the looser readings but starts over
// with letters inside words.
constexpr int patienceWithoutHits = 2000;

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

}  // namespace

TPositionKey TPartHit::Position() const { return PositionOfRow(row); }

// The select for one of the alternatives, on its way through the main database. Its columns are those of the
// request, those of further criteria, and the row's own.
struct TPartFinder::TScan
{
    TPartCriteria criteria;
    // Parallel to the criteria: the index of the selected column that each is tested on.
    QList<int> columnOfCriterion;
    // Has the names of the row's own fields in the order in which they are selected. ReadHit
    // copies it and takes the number of those columns from it.
    TArvRecord emptyRow;
    // Stays without the limits of any slice, since ReadSlice copies it for each.
    TDovRelSqlSelect select;
    // Can only be set once the select is built, as its main table decides how to slice.
    std::optional<TTableSlices> slices;
    TArvDbsQuery rows;  // of the current slice
};

// Reads no parts yet, it only queues the steps. Both patience timers start here, not with the
// first call of Continue.
TPartFinder::TPartFinder(TArvDbs& dbs, TPartRequest request)
    : m_dbs(dbs),
      m_request(std::move(request)),
      m_hasUpdate(dbs.IsUpdateDataBaseActive() &&
                  !dbs.GetDataBase().HasSameCatalogue(dbs.GetUpdateDataBase()->GetDataBase())),
      m_patience(patience),
      m_patienceWithoutHits(patienceWithoutHits)
{
    // The languages must be filled in before the steps are queued: BeginScan compares them with
    // those of the columns to find a column that a criterion can share.
    for (TPartCriteria& criteria : m_request.alternatives)
        for (TPartCriterion& criterion : criteria)
            criterion.field = InLanguage(criterion.field);
    Search(m_request.alternatives);
    m_steps.emplace_back([this] { SearchAgain(TReading::InAnySpelling); });
}

// The steps keep references to the criteria, not copies. The list must therefore outlive them
// unchanged, which is why callers pass m_request.alternatives or a list held in m_changed.
void TPartFinder::Search(const QList<TPartCriteria>& alternatives)
{
    const auto addStep = [this](void (TPartFinder::*search)(const TPartCriteria&),
                                const TPartCriteria& criteria) {
        // The flag is looked at when the step runs, not when it is queued, because it is the steps
        // before it that set it.
        m_steps.emplace_back([this, search, &criteria] {
            // Who has typed a whole part number isn't kept waiting for all the texts.
            if (!m_hasWholeNumber || std::ranges::none_of(criteria, &TPartCriterion::HasWords))
                (this->*search)(criteria);
        });
    };
    for (const TPartCriteria& criteria : alternatives) {
        addStep(&TPartFinder::BeginScan, criteria);
        if (m_hasUpdate)
            addStep(&TPartFinder::SearchUpdate, criteria);
    }
}

// For those alternatives to which the reading makes a difference. Other spellings come behind those that are
// as typed, since the database then hands over texts that don't match.
void TPartFinder::SearchAgain(TReading reading)
{
    // Hits with only part of a number don't prevent other spellings, but any hit at all prevents
    // the readings after that. Returning here queues nothing further, so the chain of readings
    // ends.
    if (reading == TReading::InAnySpelling ? m_hasWholeNumber : !m_found.isEmpty())
        return;
    QList<TPartCriteria>& others = m_changed.emplace_back();
    for (const TPartCriteria& criteria : m_request.alternatives)
        if (const std::optional<TPartCriteria> other = ReadAs(criteria, reading))
            others += *other;
    Search(others);
    // Queued behind the searches of this reading, so that it can judge by what they found.
    // Counting up relies on the readings having consecutive values with WithoutFillingZeros as the
    // last.
    m_steps.emplace_back([this, reading] {
        if (reading == TReading::WithoutFillingZeros)
            SearchForLettersInWords();
        else
            SearchAgain(TReading(int(reading) + 1));
    });
}

// Called after the last reading, and by Continue when its patience is over. The second call does
// no harm: the criteria are marked by then, so nothing is left to change and the search can't
// start over endlessly.
void TPartFinder::SearchForLettersInWords()
{
    if (!m_found.isEmpty())
        return;
    bool isOther = false;
    for (TPartCriteria& criteria : m_request.alternatives)
        for (TPartCriterion& criterion : criteria)
            if (!criterion.hasLettersInWords && criterion.HasSingleLetters())
                isOther = criterion.hasLettersInWords = true;
    if (!isOther)
        return;
    // The queued steps refer to the lists in m_changed, so they have to go first. The new search
    // covers their work, with the changed criteria.
    m_steps.clear();
    m_changed.clear();
    Search(m_request.alternatives);
    m_steps.emplace_back([this] { SearchAgain(TReading::InAnySpelling); });
}

// A step that has more to do puts further ones before all others.
std::vector<TPartHit> TPartFinder::Continue(QDeadlineTimer deadline)
{
    if (m_patienceWithoutHits.hasExpired())
        SearchForLettersInWords();
    while (!IsDone()) {
        // Taken out of the queue before it runs, since a step may put others at the front or clear
        // the queue.
        const TStep step = std::move(m_steps.front());
        m_steps.pop_front();
        step();
        // Checked only after a step, so that each call gets ahead even if its deadline has already
        // passed.
        if (deadline.hasExpired())
            break;
    }
    // Whole words come first, otherwise the order of finding is kept. The rest stays in m_newHits
    // for a later call while the search goes on and patience lasts. The call that ends the search
    // hands over everything, so no hit is lost.
    const auto others = std::ranges::stable_partition(m_newHits, &TPartHit::hasWholeWords);
    std::vector<TPartHit> waiting;
    if (!IsDone() && !m_patience.hasExpired()) {
        std::ranges::move(others, std::back_inserter(waiting));
        m_newHits.erase(others.begin(), others.end());
    }
    return std::exchange(m_newHits, std::move(waiting));
}

TStuecklistenFeld TPartFinder::InLanguage(TStuecklistenFeld field) const
{
    if (field.language.isEmpty())
        field.language = m_request.language;
    return field;
}

// The ends are kept for each database and table, so that all scans of the same table use one
// entry.
TTableSlices TPartFinder::SlicesOf(TArvDbsNat& source, const QString& table)
{
    return {source, {table, SliceField(table)}, m_sliceEnds[{&source, table}]};
}

// The order of the columns matters: first those of the request, then those added for criteria,
// last the row's own. ReadHit finds the row by counting from the end, and TakeRows cuts the values
// after the request's columns.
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
        const TStuecklistenFeld& field = criterion.field;
        int column = search.fields.IndexOfTableFieldLanguage(field.GetTableName(), field.GetFieldName(), 0,
                                                             field.language);
        // A column has room for one pattern only. A second criterion for the same field thus gets
        // a column of its own instead of overwriting the first.
        if (column < 0 || scan->columnOfCriterion.contains(column))
            column = addColumn(field);
        search.values[column] = criterion.HasWords() ? QString("*") : criterion.SqlPattern();
        scan->columnOfCriterion += column;
    }
    for (const QString& field : RowFields(m_dbs)) {
        addColumn({.key = JoinTableField(KATALOG, field)});
        scan->emptyRow.SetValue(field, {});
    }
    scan->select.BuildPartSearchSelect(m_dbs, search, true);
    // Conditions for words need the expressions of the select list, which exist only after the
    // select is built.
    for (qsizetype i = 0; i < criteria.size(); ++i)
        if (criteria[i].HasWords())
            scan->select.where.AddCondition(
                criteria[i].SqlWords(scan->select.selectList[scan->columnOfCriterion[i]]));
    scan->slices.emplace(SlicesOf(m_dbs, scan->select.mainTable));
    m_steps.emplace_front([this, scan] { ReadSlice(scan); });
}

void TPartFinder::ReadSlice(const std::shared_ptr<TScan>& scan)
{
    // The limits of a slice go into a copy. In the scan's own select they would pile up, and the
    // second slice would also have to meet the limits of the first.
    TSqlSelect select = scan->select;
    // With no slice left no further step is queued, and the scan is freed with the last step that
    // holds it.
    if (!scan->slices->RestrictToNext(select.where))
        return;
    scan->rows = m_dbs.OpenSelect(select);
    m_steps.emplace_front([this, scan] { TakeRows(scan); });
}

void TPartFinder::TakeRows(const std::shared_ptr<TScan>& scan)
{
    // An empty slice ends up here at once and leads on to the next.
    if (scan->rows.Eof()) {
        m_steps.emplace_front([this, scan] { ReadSlice(scan); });
        return;
    }
    m_steps.emplace_front([this, scan] { TakeRows(scan); });

    std::vector<TPartHit> hits;
    QSet<TAssemblyKey> assemblies;
    // Counts the rows read, not the hits, so that a step stays short even if hardly any row
    // matches.
    for (int i = 0; i < rowsInStep && !scan->rows.Eof(); ++i, scan->rows.Next()) {
        if (std::optional<TPartHit> hit = ReadHit(*scan)) {
            assemblies += AssemblyOfRow(hit->row);
            hits.push_back(std::move(*hit));
        }
    }
    const TKeepRows keep(m_dbs);
    // Has to come before IsCandidate, so that the ways of all these assemblies are read together
    // and not one by one.
    ReadWaysAhead(assemblies);
    std::erase_if(hits, [this](const TPartHit& hit) { return !IsCandidate(hit.row); });
    // An update may have changed what the select has seen, and a filter may look at any field.
    if (m_hasUpdate || m_dbs.IsFilterActive()) {
        std::vector<TArvKey> keys;
        for (const TPartHit& hit : hits)
            keys.push_back(PositionKey(hit.Position()));
        TArvRecords current;
        // A row that can't be read any more leaves an empty entry and is dropped.
        for (std::optional<TArvRecord>& row : ReadRecordOfEach(m_dbs, KATALOG, keys))
            if (row)
                current.Add(std::move(*row));
        TestPositions(std::move(current), scan->criteria);
    } else {
        for (TPartHit& hit : hits) {
            // All criteria of the alternative must be met by whole numbers. Once set, the flag
            // stays, and steps that would search for words are passed over.
            m_hasWholeNumber |= std::ranges::equal(scan->criteria, scan->columnOfCriterion,
                                                   [&](const TPartCriterion& criterion, int column) {
                                                       return criterion.IsWholeNumber(hit.values[column]);
                                                   });
            hit.hasWholeWords = std::ranges::equal(scan->criteria, scan->columnOfCriterion,
                                                   [&](const TPartCriterion& criterion, int column) {
                                                       return criterion.HasWholeWords(hit.values[column]);
                                                   });
            // Only now may the columns added for criteria go, since the tests above still look
            // into them.
            hit.values.resize(m_request.columns.Count());
            AddHit(std::move(hit));
        }
    }
}

// None for a row that only seems to match, or is hidden.
std::optional<TPartHit> TPartFinder::ReadHit(const TScan& scan) const
{
    const TArvDbsQuery& rows = scan.rows;
    TPartHit hit = {scan.emptyRow, {}};
    // With 4 columns of the request, 1 added for a criterion and 10 of the row there are 15, and
    // the row begins at 15 - 10 = 5.
    const int firstOfRow = int(rows.Columns().size()) - hit.row.FieldCount();
    for (int i = 0; i < hit.row.FieldCount(); ++i)
        hit.row.GetField(i).value = rows.ReadQueryFieldByIndex(firstOfRow + i);
    for (int i = 0; i < firstOfRow; ++i)
        hit.values += rows.ReadQueryFieldByIndex(i);
    // Every criterion is tested again on the text itself, as the select may let through more than
    // really matches.
    for (qsizetype i = 0; i < scan.criteria.size(); ++i)
        if (!scan.criteria[i].Matches(hit.values[scan.columnOfCriterion[i]]))
            return std::nullopt;
    const bool isHidden = m_dbs.OnSkipRow && m_dbs.OnSkipRow(KATALOG, rows);  // whatever the main table is
    return isHidden ? std::nullopt : std::optional(std::move(hit));
}

// Judges rows by the texts that a parts list would show for them. The tests that need no materials
// come first, so that materials are read for fewer rows.
void TPartFinder::TestPositions(TArvRecords rows, const TPartCriteria& criteria)
{
    const TKeepRows keep(m_dbs);
    QSet<TAssemblyKey> assemblies;
    for (const TArvRecord& row : rows)
        assemblies += AssemblyOfRow(row);
    ReadWaysAhead(assemblies);
    rows.DeleteIf([this](const TArvRecord& row) {
        return !IsCandidate(row) || !m_dbs.GetFilter().RecordPasses(KATALOG, row);
    });
    if (m_dbs.IsFilterActive())
        m_dbs.ReadMaterialsOfRows(rows);  // for this moment
    rows.DeleteIf([this](const TArvRecord& row) { return !m_dbs.PassesMaterialFilter(row); });

    // The positions point into the rows, so nothing may be removed from these from here on.
    std::vector<TPartsListPosition> positions;
    for (const TArvRecord& row : rows)
        positions.push_back({PositionOfRow(row), &row});
    TStuecklistenFelder tested;
    for (const TPartCriterion& criterion : criteria)
        tested.Add(criterion.field);
    std::vector<QStringList> texts = m_dbs.GetPartsListTexts(m_request.language, tested, positions);
    size_t next = 0;
    std::vector<bool> haveWholeWords;
    // The counter keeps texts and positions in step, which relies on the predicate being asked
    // once for each position, from first to last. An entry in haveWholeWords is made for hits
    // only, so afterwards it has the same indexes as the positions that are left.
    std::erase_if(positions, [&](const TPartsListPosition&) {
        const QStringList& values = texts[next++];
        const bool isHit = std::ranges::equal(criteria, values, &TPartCriterion::Matches);
        m_hasWholeNumber |= isHit && std::ranges::equal(criteria, values, &TPartCriterion::IsWholeNumber);
        if (isHit)
            haveWholeWords.push_back(std::ranges::equal(criteria, values, &TPartCriterion::HasWholeWords));
        return !isHit;
    });
    // The columns to show are read only for the positions that proved to be hits.
    texts = m_dbs.GetPartsListTexts(m_request.language, m_request.columns, positions);
    for (size_t i = 0; i < positions.size(); ++i)
        AddHit({*positions[i].katalogRow, std::move(texts[i]), haveWholeWords[i]});
}

void TPartFinder::ReadWaysAhead(const QSet<TAssemblyKey>& assemblies)
{
    if (!NeedsWay())
        return;
    QSet<TAssemblyKey> unknown = assemblies;
    // For an assembly judged before, IsInScope answers from its cache, so its way isn't needed
    // again.
    unknown.removeIf([this](const TAssemblyKey& assembly) { return m_isInScope.contains(assembly); });
    ReadWaysUpAhead(m_dbs, m_request.scope, std::move(unknown), m_waysUp);
}

// Headers and deleted rows are ruled out first, so that isWanted isn't asked about an assembly
// that has nothing else to offer.
bool TPartFinder::IsCandidate(const TArvRecord& row)
{
    return !IsAssemblyHeaderRow(row) && !row.IsDeleted() && IsInScope(AssemblyOfRow(row)) &&
           !m_found.contains(PositionText(row));
}

// With neither a scope nor a filter every assembly counts as reached, and no ways are read.
bool TPartFinder::NeedsWay() const { return m_request.scope || m_dbs.IsFilterActive(); }

// Keeps refusals as well as approvals, so isWanted is asked once at most for an assembly, and not
// at all if no way leads there. The answers hold for the life of the finder, which therefore
// expects scope and filter to stay the same.
bool TPartFinder::IsInScope(const TAssemblyKey& assembly)
{
    if (const auto known = m_isInScope.constFind(assembly); known != m_isInScope.cend())
        return *known;
    const bool hasWay = !NeedsWay() || IsAssemblyShown(m_dbs, m_request.scope, assembly, m_waysUp);
    const bool isInScope = hasWay && (!m_request.isWanted || m_request.isWanted(assembly));
    m_isInScope.insert(assembly, isInScope);
    return isInScope;
}

void TPartFinder::AddHit(TPartHit hit)
{
    if (m_found.contains(PositionText(hit.row)))  // twice in one step
        return;
    // With mostHits at 1000, the 1001st different position sets the flag and is not kept, so
    // exactly 1000 hits don't count as more. The flag also makes IsDone true, which ends the
    // search. Repeated positions must be sorted out before this.
    m_hasMoreHits = m_found.size() == m_request.mostHits;
    if (m_hasMoreHits)
        return;
    m_found += PositionText(hit.row);
    m_newHits.push_back(std::move(hit));
}

// Lets a finder search the number fields only, then keeps the hits that really have the number.
// The number fields serve as columns too, so the values of a hit are the numbers to compare.
std::vector<TPartHit> FindPartByNumber(TArvDbs& dbs, const QString& number)
{
    const QString withoutBlanks = QString(number).remove(u' ');  // numbers are read out in pairs
    TPartRequest request;
    // Each alternative for a word has exactly one criterion, so the first one tells the field.
    for (const TPartCriteria& criteria : CriteriaForWord(dbs.GetConfig(), number))
        if (criteria.first().field.GetFieldName() != MAT::M_TEXTNR) {
            request.alternatives += criteria;
            request.columns.Add(criteria.first().field);
        }
    const auto hasNumber = [&](const TPartHit& hit) {
        return std::ranges::any_of(request.alternatives, [&](const TPartCriteria& criteria) {
            return std::ranges::any_of(hit.values, [&](const QString& value) {
                // Compared as typed and without blanks, so "39 21 99" is also tried as "392199".
                return criteria.first().IsSameNumber(value) &&
                       (AreSameNumbers(value, number) || AreSameNumbers(value, withoutBlanks));
            });
        });
    };
    TPartFinder finder(dbs, request);
    std::vector<TPartHit> hits;
    // Without a deadline a call returns only when the search is done, so no hits are left waiting.
    while (!finder.IsDone())
        std::ranges::copy_if(finder.Continue(QDeadlineTimer::Forever), std::back_inserter(hits), hasNumber);
    QStringList stored;
    for (const TPartHit& hit : hits)
        stored += hit.values;
    // If one of the stored numbers is the exact one, hits that merely resemble it are dropped.
    // Otherwise all of them stay.
    if (const QString exact = ExactNumber(stored, number); !exact.isEmpty())
        std::erase_if(hits, [&](const TPartHit& hit) { return !hit.values.contains(exact); });
    return hits;
}
