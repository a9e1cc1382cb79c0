/*
 * Searches the full-text index for typed words and lists the documents found with title, chapter
 * and a line of text. Search keeps the words and their pattern and goes on to Repeat, which can
 * also run alone when just the root has changed. Repeat fills the rows without chapters; the
 * grid's text callback has those read in batches as cells are drawn. RefreshTexts then chooses a
 * notice or a count from the words, the failure and the flag that Repeat has left.
 */
#include "search/document_hit_list.h"

#include "database/catalogue_database.h"
#include "documents/chapters.h"
#include "foundation/system/errors.h"
#include "foundation/text/html_text.h"
#include "foundation/text/search_words.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "search/document_index.h"

namespace {

// Must agree with the order in SetColumns: 0 is the title, 1 the chapter, 2 the line of text.
constexpr int chapterColumn = 1;

struct TRow
{
    TFullTextHit hit;
    // No value means not read yet. An empty string means read without finding a chapter, so the
    // row is not asked for again.
    std::optional<QString> chapter = {};  // read when it is first seen
};

QString AsCellText(const QString& text) { return WrapInHtml(EncodeHtmlText(text), true); }

// Each piece is encoded before the tags go in, since encoding the finished line would make the
// tags visible. For "Pumpe mit Dichtung" with a match on "Dichtung", the first 10 characters are
// encoded, the match goes between the tags, done becomes 18 and the rest is empty.
QString WithWordsInBold(const QString& line, const QRegularExpression& words)
{
    QString html;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& match : words.globalMatch(line)) {
        html += EncodeHtmlText(line.mid(done, match.capturedStart() - done)) + "<b>" +
                EncodeHtmlText(match.captured()) + "</b>";
        done = match.capturedEnd();
    }
    return WrapInHtml(html + EncodeHtmlText(line.mid(done)), true);
}

}  // namespace

TDocumentHitList::TDocumentHitList(TArvForm& owner, TPageHost& host)
    : THitList(owner, GetNamedPicture("ImgDokuBig")),
      m_host(host)
{
    Grid().SetMultiSelect(false);
    Grid().OnTextNeeded = [this](TNqGridItem& item, int column) {
        TRow* row = item.DataAs<TRow>();
        if (!row)
            return QString();
        if (column != chapterColumn)
            return column == 0 ? AsCellText(row->hit.title) : WithWordsInBold(row->hit.line, m_pattern);
        // The row asked for is the first that the batch takes in, so its chapter has a value when
        // it is dereferenced below.
        if (!row->chapter)
            ReadChaptersFrom(item.Index());
        return AsCellText(*row->chapter);
    };
    SetColumns({{.caption = "!!Titel", .width = Scaled(220), .sortKind = TSortKind::Natural},
                {.caption = "!!Kapitel", .width = Scaled(200), .sortKind = TSortKind::Natural},
                {.caption = "!!Text", .width = Scaled(200), .stretches = true}});
    Clear();
}

void TDocumentHitList::Clear()
{
    // Without words a later Repeat returns early, so a change of the root does not bring the old
    // hits back.
    m_words.clear();
    m_chosen.reset();
    ClearRows();
    RefreshTexts();
}

void TDocumentHitList::Search(const QString& words, const TDocumentKey& root)
{
    m_words = words;
    m_pattern = PatternOfAnyWord(words);
    m_chosen.reset();
    Repeat(root);
}

// In all languages: a chapter may show a document that nobody has translated.
void TDocumentHitList::Repeat(const TDocumentKey& root)
{
    // Kept for ChapterOf, which runs later, when the grid asks for the text of a cell.
    m_root = root;
    if (m_words.isEmpty() || !GetDbs().IsConnected())
        return;
    const auto cursor = CreateWaitCursor();
    ClearRows();
    TFullTextHits found;
    m_failure.clear();
    try {
        found =
            SearchDocuments(GetDbs(), m_words, std::bind_front(&TPageHost::IsChapterInDocumentPage, &m_host));
    } catch (const NqException& error) {  // the search for parts goes on, and so does a change of the filter
        // The hits are still empty here, so the grid stays empty and RefreshTexts can show the
        // reason.
        m_failure = error.Text();
    }
    m_hasMoreHits = found.hasMore;
    for (const TFullTextHit& hit : found.hits)
        Grid().AddItem().Data = TRow{hit};
    Grid().Sort();
    if (Grid().RowCount() > 0)
        RowsAdded();
    RefreshTexts();
}

void TDocumentHitList::RefreshTexts()
{
    if (!GetDbs().IsConnected())
        return;
    // The order of these cases matters: a failure is looked at after the words, so one left from
    // an earlier search does not show once Clear has emptied them.
    if (!HasFullTextIndex(GetDbs())) {
        ShowNotice("!!Für diesen Katalog gibt es keinen Volltextindex");
    } else if (m_words.isEmpty()) {
        ShowNotice("!!Welches Dokument suchen Sie?",
                   "!!Der Anfang eines Wortes genügt. Mit * davor finden Sie auch sein Ende: *dichtung");
    } else if (!m_failure.isEmpty()) {
        ShowNotice("!!Suche nicht erfolgreich", m_failure);
    } else {
        // ShowNotice keeps the notice hidden when the grid has rows, so with hits the user sees
        // just the count.
        ShowNotice("!!Suche nicht erfolgreich",
                   "!!Versuchen Sie es mit weniger Zeichen oder mit * als Platzhalter.");
        SetStatusCaption(CountText(m_hasMoreHits ? moreHitsRemark : QString()));
    }
}

// Those of the next rows too, which are seen with it. The ways to them have much in common.
void TDocumentHitList::ReadChaptersFrom(int row)
{
    constexpr int rowsAtOnce = 30;
    QList<TRow*> rows;
    QList<TDocumentKey> documents;
    // Rows that have their chapter are passed over and do not count. Asked for row 40 with none
    // read yet, this takes rows 40 to 69, or fewer at the end of the grid.
    for (; row < Grid().RowCount() && rows.size() < rowsAtOnce; ++row)
        if (TRow* next = Grid().Row(row).DataAs<TRow>(); next && !next->chapter) {
            rows += next;
            documents += next->hit.document;
        }
    const TKeepRows keep(GetDbs());
    GetDbs().ReadDocumentsAhead(documents);
    for (TRow* next : std::as_const(rows))
        next->chapter = ChapterOf(next->hit.document);
}

// The one that the document page will go to; with several pages, any.
QString TDocumentHitList::ChapterOf(const TDocumentKey& document) const
{
    const TKapitelVerwendung chapters = LoadChapterUsage(GetDbs(), document);
    if (chapters.begin() == chapters.end())
        return {};
    const TChapterPath path = FindChapterPath(GetDbs(), m_root, chapters, true);
    // Without a path from the root, the first chapter that uses the document stands in.
    const TChapterId chapter = path.isEmpty() ? *chapters.begin() : path.last();
    // The node's chapters were read on the way; the one alone would be another question.
    for (const TDokuKnotenObject& object : ReadChaptersOfNode(GetDbs(), chapter.node, false))
        if (object.Id() == chapter)
            return object.text;
    return {};
}

// Relies on the TRow that Repeat puts into each row it adds.
void TDocumentHitList::Choose(TNqGridItem& row) { m_chosen = {row.DataAs<TRow>()->hit.document, m_words}; }
