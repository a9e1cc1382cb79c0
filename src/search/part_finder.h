// TPartFinder: looks for positions of parts lists. It works in small steps, so that whoever runs it can show
// the hits as they come, and stop.
#pragma once

#include "configuration/parts_list_description.h"
#include "database/catalogue_select.h"
#include "database/places.h"
#include "foundation/containers/black_white_cache.h"
#include "search/part_criteria.h"
#include "search/table_slices.h"

#include <QDeadlineTimer>
#include <QSet>
#include <deque>
#include <list>
#include <map>

class TArvDbsQuery;

struct TPartRequest
{
    QList<TPartCriteria> alternatives;  // a hit meets all criteria of one of them
    TStuecklistenFelder columns = {};   // see ReadSearchFields
    QString language = {};              // of the texts
    // Hits lie in it or below it, on a way that the display filter leaves. None: below any top assembly.
    std::optional<TAssemblyKey> scope = {};
    std::function<bool(const TAssemblyKey&)> isWanted = {};  // asked once for each assembly with a hit
    int mostHits = 1000;
};

struct TPartHit
{
    TArvRecord row;      // of KATALOG; at least its own keys, those of item and material, and the order flag
    QStringList values;  // one for each column
    bool hasWholeWords = true;

    TPositionKey Position() const;
};

// Where the part stands that has this number or order number. Several parts may share it.
std::vector<TPartHit> FindPartByNumber(TArvDbs& dbs, const QString& number);

// The search sees the catalogue as parts lists do: with the attached update and the display filter.
// Implemented in a file a duty: part_finder.cpp, part_finder_updates.cpp.
class TPartFinder
{
public:
    TPartFinder(TArvDbs& dbs, TPartRequest request);
    Q_DISABLE_COPY_MOVE(TPartFinder)

    // The hits that are new. Those with parts of words wait a moment for better ones.
    std::vector<TPartHit> Continue(QDeadlineTimer deadline);
    bool IsDone() const { return m_hasMoreHits || m_steps.empty(); }
    bool HasMoreHits() const { return m_hasMoreHits; }  // than were wanted

private:
    // What belongs to these is read together. A step with more of them would keep the user waiting.
    static constexpr int rowsInStep = 30;
    using TStep = std::function<void()>;
    struct TScan;
    struct TUpdateScan;

    TStuecklistenFeld InLanguage(TStuecklistenFeld field) const;
    void Search(const QList<TPartCriteria>& alternatives);
    void SearchAgain(TReading reading);
    void SearchForLettersInWords();
    TTableSlices SlicesOf(TArvDbsNat& source, const QString& table);
    void BeginScan(const TPartCriteria& criteria);
    void ReadSlice(const std::shared_ptr<TScan>& scan);
    void TakeRows(const std::shared_ptr<TScan>& scan);
    std::optional<TPartHit> ReadHit(const TScan& scan) const;

    void SearchUpdate(const TPartCriteria& criteria);
    void ReadUpdateSlice(const std::shared_ptr<TUpdateScan>& scan);
    void TestPositionsOfUpdate(const std::shared_ptr<TUpdateScan>& scan);
    bool MayMatch(const TArvRecord& position, const TPartCriteria& criteria) const;
    void SearchChangesOfField(const TPartCriterion& criterion, const TPartCriteria& criteria);
    void DropUnused(const QString& table, TArvRecords& rows) const;
    QStringList ReadTexts(const TStuecklistenFeld& field, const TArvRecords& rows) const;
    void TestPositionsOf(const QString& table, const TArvRecords& rows, const TPartCriteria& criteria);
    void TestPositions(TArvRecords rows, const TPartCriteria& criteria);
    void ForEachPart(TArvRecords rows, int size, const std::function<void(const TArvRecords&)>& work);

    void ReadWaysAhead(const QSet<TAssemblyKey>& assemblies);
    bool IsCandidate(const TArvRecord& row);
    bool IsInScope(const TAssemblyKey& assembly);
    bool NeedsWay() const;
    void AddHit(TPartHit hit);

    TArvDbs& m_dbs;
    TPartRequest m_request;
    std::list<QList<TPartCriteria>> m_changed;  // to which the steps refer
    const bool m_hasUpdate;
    std::deque<TStep> m_steps;
    std::vector<TPartHit> m_newHits;
    const QDeadlineTimer m_patience;
    const QDeadlineTimer m_patienceWithoutHits;
    std::map<std::pair<const TArvDbsNat*, QString>, TSliceEnds> m_sliceEnds;
    QSet<QString> m_found;
    bool m_hasMoreHits = false;
    bool m_hasWholeNumber = false;  // among the hits
    QHash<TAssemblyKey, bool> m_isInScope;
    TBlackWhiteCache2Strings m_waysUp;
};
