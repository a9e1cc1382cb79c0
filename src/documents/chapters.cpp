/*
 * Turns rows of chapters and document links into objects and finds the way from a root node down
 * to a chapter. Each row goes through ForDataVersion, so that keys from older data compare equal
 * however their columns are filled. LoadChapterUsage and LoadNodeUsage collect the ids of the
 * chapters that use a document or a node, and FindChapterPath takes such a set. Its TChapterFinder
 * climbs from those chapters with LoadNodeUsage to learn which nodes matter, then descends from
 * the root with ReadChaptersOfNode.
 */
#include "documents/chapters.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/text/translation.h"

namespace {

TDokuKnotenObject ForDataVersion(TDokuKnotenObject object, int dataVersion)
{
    // For older data all three keys get the language of the node and an empty version. A document
    // read as {"", 77, ""} in a row of language D becomes {D, 77, ""}.
    if (dataVersion < firstWith::DocumentVersions)
        for (TDocumentKey* key : {&object.node, &object.document, &object.nodeBelow})
            *key = {object.node.language, key->number};
    object.isExternal = object.isExternal && dataVersion >= firstWith::ExternalDocuments;
    return object;
}

TDocumentKey KeyOf(const TArvRecord& row, const QString& language, const QString& number,
                   const QString& version)
{
    return {row.GetValue(language), row.GetValue(number), row.GetValue(version)};
}

// External chapters are recognised only after the conversion, so older data, where the flag is
// cleared, loses no chapter when withExternal is false.
TKapitelVerwendung UsageOf(TArvDbs& dbs, const TArvRecords& rows, bool withExternal)
{
    TKapitelVerwendung usage;
    for (const TArvRecord& row : rows)
        if (const auto chapter = TDokuKnotenObject::OfChapter(row, dbs.GetConfig().GetDataVersion());
            withExternal || !chapter.isExternal)
            usage.Add(chapter.Id());
    return usage;
}

// Looks upwards first, so that the way down reads only nodes that lead to one of the chapters.
class TChapterFinder
{
public:
    // Keeps only a reference to the chapters, so the set must outlive the finder.
    TChapterFinder(TArvDbs& dbs, const TKapitelVerwendung& chapters, bool useFilter)
        : m_dbs(dbs),
          m_chapters(chapters),
          m_usesFilter(useFilter)
    {
        AddNodesOf(chapters);
    }

    TChapterPath PathFrom(const TDocumentKey& node)
    {
        // Taking the node out before reading it means that it is read at most once, which also
        // ends loops among the nodes. A node that isn't in the list leads to none of the chapters,
        // or has been tried already.
        if (!m_nodesToRead.removeOne(node))
            return {};
        for (const TDokuKnotenObject& chapter : ReadChaptersOfNode(m_dbs, node, m_usesFilter)) {
            // A chapter is compared before the node below it is entered, so the first hit in the
            // order of the tree wins. With the filter on, a chapter that it hides is not found.
            if (m_chapters.Contains(chapter.Id()))
                return {chapter.Id()};
            // An empty path is a dead end, and the next chapter gets its turn. If chapter 1 of
            // node A opens B, and chapter 2 of B is wanted, the result is A/1, B/2.
            if (const TChapterPath below = PathFrom(chapter.nodeBelow); !below.isEmpty())
                return TChapterPath{chapter.Id()} + below;
        }
        return {};
    }

private:
    void AddNodesOf(const TKapitelVerwendung& chapters)  // and all nodes above them
    {
        for (const TChapterId& chapter : chapters)
            if (!m_nodesToRead.contains(chapter.node)) {
                // Added before the climb goes on, else nodes that contain each other would recurse
                // without end.
                m_nodesToRead += chapter.node;
                AddNodesOf(LoadNodeUsage(m_dbs, chapter.node));
            }
    }

    TArvDbs& m_dbs;
    const TKapitelVerwendung& m_chapters;
    const bool m_usesFilter;
    // Nodes from which one of the chapters may be reached and which PathFrom hasn't entered yet.
    QList<TDocumentKey> m_nodesToRead;
};

}  // namespace

TDokuKnotenObject TDokuKnotenObject::OfChapter(const TArvRecord& row, int dataVersion)
{
    return ForDataVersion({.node = KeyOf(row, KAPITEL::K_SPRACH, KAPITEL::K_KNOTEN, KAPITEL::K_KNVER),
                           .runningNumber = row.GetValue(KAPITEL::K_LFDNR),
                           .text = row.GetValue(KAPITEL::K_TEXT),
                           .document = KeyOf(row, KAPITEL::K_DSPRACH, KAPITEL::K_NR, KAPITEL::K_NRVER),
                           .page = row.GetValue(KAPITEL::K_SEITE),
                           .nodeBelow = KeyOf(row, KAPITEL::K_VSPRACH, KAPITEL::K_VKNOTEN, KAPITEL::K_VKNVER),
                           .isExternal = TextToBool(row.GetValue(KAPITEL::K_EXTVIEW)),
                           .isBold = TextToBool(row.GetValue(KAPITEL::K_FETT))},
                          dataVersion);
}

TDokuKnotenObject TDokuKnotenObject::OfLink(const TArvRecord& row, int dataVersion)
{
    return ForDataVersion(
        {.node = KeyOf(row, DOKULINK::D_SPRACH, DOKULINK::D_KNOTEN, DOKULINK::D_KNVER),
         .runningNumber = row.GetValue(DOKULINK::D_LFDNR),
         .text = row.GetValue(DOKULINK::D_TEXT),
         .document = KeyOf(row, DOKULINK::D_DSPRACH, DOKULINK::D_NR, DOKULINK::D_VER),
         .page = row.GetValue(DOKULINK::D_SEITE),
         .nodeBelow = KeyOf(row, DOKULINK::D_VSPRACH, DOKULINK::D_VKNOTEN, DOKULINK::D_VKNVER),
         .isExternal = TextToBool(row.GetValue(DOKULINK::D_EXTVIEW))},
        dataVersion);
}

QString GetDocumentTitle(TArvDbs& dbs, const TArvRecord& link, const QString& language)
{
    const TDokuKnotenObject object = TDokuKnotenObject::OfLink(link, dbs.GetConfig().GetDataVersion());
    if (!object.text.isEmpty())
        return object.text;
    const TDocumentKey& key = object.document;
    // A link that names no language gets the caller's. The version is passed on as it is, even
    // when empty.
    const std::optional<TArvRecord> document =
        dbs.ReadDocumentRecord({key.language.isEmpty() ? language : key.language, key.number, key.version});
    if (!document)
        return key.number;
    const QString title = document->GetValue(DOKU::D_TITEL);
    return title.isEmpty() ? TranslateText("!!Datei:") + " (" + document->GetValue(DOKU::D_FILE) + u')'
                           : title;
}

TKapitelVerwendung LoadChapterUsage(TArvDbs& dbs, const TDocumentKey& document, bool withExternal)
{
    // Chapters without a document have an empty number as well, and must not count as its users.
    if (document.number.isEmpty())
        return {};
    TArvRecords rows = dbs.ReadDocumentChapters(document);
    // Only when no row answers to the empty version is the question repeated without the version
    // column, which then accepts whichever version a chapter names.
    if (rows.Count() == 0 && document.version.isEmpty() &&
        dbs.GetConfig().GetDataVersion() >= firstWith::DocumentVersions)
        rows = dbs.ReadRecords(KAPITEL,
                               {{KAPITEL::K_DSPRACH, document.language}, {KAPITEL::K_NR, document.number}});
    return UsageOf(dbs, rows, withExternal);
}

TKapitelVerwendung LoadNodeUsage(TArvDbs& dbs, const TDocumentKey& node)
{
    return UsageOf(dbs, dbs.ReadChildChapters(node), true);
}

QList<TDokuKnotenObject> ReadChaptersOfNode(TArvDbs& dbs, const TDocumentKey& node, bool useFilter)
{
    QList<TDokuKnotenObject> chapters;
    for (const TArvRecord& row : dbs.ReadChapters(node, useFilter))
        chapters += TDokuKnotenObject::OfChapter(row, dbs.GetConfig().GetDataVersion());
    return chapters;
}

void ReadNodesAhead(TArvDbs& dbs, const QList<TDokuKnotenObject>& chapters)
{
    // Chapters that open no node are left out, as there is nothing to read below them.
    QList<TDocumentKey> nodes;
    for (const TDokuKnotenObject& chapter : chapters)
        if (chapter.OpensNode())
            nodes += chapter.nodeBelow;
    dbs.ReadChaptersAhead(nodes);
}

TChapterPath FindChapterPath(TArvDbs& dbs, const TDocumentKey& root, const TKapitelVerwendung& chapters,
                             bool useFilter)
{
    // Rows of older data yield keys without a version. A root that kept its own would not be found
    // among the nodes to read, and the path would be empty.
    const bool hasVersions = dbs.GetConfig().GetDataVersion() >= firstWith::DocumentVersions;
    return TChapterFinder(dbs, chapters, useFilter)
        .PathFrom({root.language, root.number, hasVersions ? root.version : QString()});
}
