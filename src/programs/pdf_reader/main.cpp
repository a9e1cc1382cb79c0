// pdf_reader: reads one PDF document for the program that started it. A small file can hold bookmarks without
// end and pages that take days to paint; here only this process ends of it. Requests come by the standard
// input, and each has one answer on the standard output.
#include "imaging/pdf_messages.h"
#include "programs/pdf_reader/destinations.h"
#include "programs/pdf_reader/form_layer.h"
#include "programs/pdf_reader/page_copies.h"
#include "programs/pdf_reader/page_geometry.h"
#include "programs/pdf_reader/page_links.h"
#include "programs/process_limits.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDataStream>
#include <QImage>
#include <QPdfBookmarkModel>
#include <QPdfDocument>
#include <QPdfSearchModel>
#include <QPdfSelection>
#include <QRegularExpression>
#include <cstdio>

namespace {

// Keeps one document from request to request. Open has to be the first request, because it fills
// the members the other tasks read from. m_geometries and m_links are only told the name or bytes
// there, and parse the document for themselves when a task first needs them.
class TReader
{
public:
    void Answer(QDataStream& request, QDataStream& answer)
    {
        TPdfTask task = {};
        // The task decides which values follow in the request, so each branch has to read them in
        // the order in which the sender wrote them.
        request >> task;
        if (task == TPdfTask::Open)
            return Open(request, answer);
        if (task == TPdfTask::Bookmarks)
            return ListBookmarks(answer);
        if (task == TPdfTask::Destination) {
            QString name;
            request >> name;
            answer << m_destinations.Find(name);
            return;
        }
        if (task == TPdfTask::Copy) {
            TPdfCopy wanted;
            request >> wanted;
            answer << CopyPages(m_fileName, m_bytes.data(), wanted);
            return;
        }
        if (task == TPdfTask::Rights) {
            answer << MayBePrinted(m_fileName, m_bytes.data());
            return;
        }
        // The remaining tasks have a page number first, counted from 0. For Paint a size in pixels
        // follows, for Find a pattern.
        int page = 0;
        request >> page;
        if (task == TPdfTask::Paint) {
            QSize size;
            request >> size;
            Paint(page, size, answer);
        } else if (task == TPdfTask::Find) {
            QRegularExpression pattern;
            request >> pattern;
            answer << Find(page, pattern);
        } else {
            // Reached by whatever task has no branch above.
            answer << ReadText(page);
        }
    }

private:
    void Open(QDataStream& request, QDataStream& answer)
    {
        qint64 memory = 0;
        QString fileName;
        QByteArray bytes;
        request >> memory >> fileName >> bytes;
        // Set before the document is parsed, so that loading it is bounded already.
        LimitResource(RLIMIT_DATA, memory);
        m_fileName = fileName;
        // An empty name means that the document is in the bytes.
        if (fileName.isEmpty()) {
            m_bytes.setData(bytes);
            m_geometries.SetBytes(bytes);
            m_form.SetBytes(bytes);
            m_destinations.SetBytes(bytes);
            m_links.SetBytes(bytes);
            // A QBuffer takes no new data while it is open, and the document can read only from an
            // open one; hence setData, open, load.
            m_bytes.open(QIODevice::ReadOnly);
            m_document.load(&m_bytes);
        } else {
            m_document.load(fileName);
            m_geometries.SetFile(fileName);
            m_form.SetFile(fileName);
            m_destinations.SetFile(fileName);
            m_links.SetFile(fileName);
        }
        const bool isOpen = m_document.status() == QPdfDocument::Status::Ready;
        const bool isLocked = m_document.error() == QPdfDocument::Error::IncorrectPassword;
        QList<QSizeF> sizes;
        // Without an open document the list stays empty, and the state alone tells why.
        for (int page = 0; isOpen && page < m_document.pageCount(); ++page)
            sizes += m_document.pagePointSize(page);
        answer << (isOpen ? TPdfState::Open : isLocked ? TPdfState::Locked : TPdfState::Damaged) << sizes;
    }

    void Paint(int page, QSize size, QDataStream& answer)
    {
        QPdfDocumentRenderOptions options;
        options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
        // This format has four bytes a pixel and no gaps between rows, so the receiver can work
        // out the number of bytes from the size: 200 x 100 pixels are 80000 bytes.
        QImage image = m_document.render(page, size, options).convertToFormat(QImage::Format_ARGB32);
        m_form.Paint(page, image);
        // The size is the image's own, not the one asked for. A null image gives 0 x 0, and no
        // pixels follow.
        answer << image.size();
        answer.writeRawData(reinterpret_cast<const char*>(image.constBits()), int(image.sizeInBytes()));
        answer << m_links.LinksOf(page);
    }

    QString ReadText(int page)
    {
        static const QRegularExpression arabic("[\\x{0600}-\\x{08FF}]");
        const QString text = m_texts->getAllText(page).text();
        // The buffer is opened at the first Arabic page even if the copy turned out empty, so the
        // costly copy is tried once at most.
        if (m_arabicBytes.isOpen() || !text.contains(arabic))
            return text;
        m_arabicBytes.setData(CopyForArabicTexts(m_fileName, m_bytes.data()));
        m_arabicBytes.open(QIODevice::ReadOnly);
        m_arabicDocument.load(&m_arabicBytes);
        if (m_arabicDocument.status() != QPdfDocument::Status::Ready)
            return text;
        // From now on every page is read and searched in the copy, while m_document still paints.
        m_texts = &m_arabicDocument;
        return m_texts->getAllText(page).text();
    }

    // Qt finds plain texts only, so it is asked for each spelling that the page has.
    QList<QList<QRectF>> Find(int page, const QRegularExpression& pattern)
    {
        // Comes before the search, since it may switch m_texts; positions and search results must
        // belong to the same document.
        const QString text = ReadText(page);
        QHash<QString, TPlaces> placesOfSpelling;
        QList<QList<QRectF>> found;
        for (const QRegularExpressionMatch& match : pattern.globalMatch(text)) {
            // FindSpelling ignores case, so "Page" and "page" can share one search.
            const QString spelling = match.captured().toLower();
            if (!placesOfSpelling.contains(spelling))
                placesOfSpelling[spelling] = FindSpelling(page, text, spelling);
            // A match counts only where a place begins at the same position. In "cat concat" the
            // pattern \bcat\b matches at 0; the search also has a place at 7, which is never asked
            // for.
            if (const auto areas = placesOfSpelling[spelling].value(match.capturedStart()); !areas.isEmpty())
                found += areas;
        }
        // Spares m_geometries from parsing the document when there is nothing to map.
        if (found.isEmpty())
            return found;
        const QTransform toShown =
            m_geometries.FromFoundToShown(page, m_document.pagePointSize(page).height());
        for (QList<QRectF>& areas : found)
            for (QRectF& area : areas)
                area = toShown.mapRect(area);
        return found;
    }

    // The places of words, by their position in the page's text
    using TPlaces = QHash<qsizetype, QList<QRectF>>;

    TPlaces FindSpelling(int page, const QString& text, const QString& spelling)
    {
        // While word and document stay the same, the model serves one page after another. The
        // switch to the Arabic copy counts as a change.
        if (m_search.document() != m_texts || m_search.searchString() != spelling) {
            m_search.setDocument(m_texts);
            m_search.setSearchString(spelling);
        }
        TPlaces places;
        qsizetype position = 0;
        for (const QPdfLink& link : m_search.resultsOnPage(page)) {
            // The first result belongs to the first occurrence in the text, the second to the
            // second, and so on. When the text has no more occurrences, the remaining results are
            // dropped, as their positions are unknown.
            position = text.indexOf(spelling, position, Qt::CaseInsensitive);
            if (position < 0)
                break;
            places[position] = link.rectangles();
            // Continues behind the word, so occurrences don't overlap: "aa" in "aaaa" is at 0 and
            // 2.
            position += spelling.size();
        }
        return places;
    }

    void ListBookmarks(QDataStream& answer)
    {
        QPdfBookmarkModel model;
        model.setDocument(&m_document);
        QList<std::pair<QString, int>> bookmarks;
        // A lambda can't name itself, so it is handed to itself to go deeper. Each bookmark comes
        // before those below it, and the depth isn't sent: a chapter, its section and an index
        // arrive as three equal entries.
        const auto add = [&](const auto& addBelow, const QModelIndex& parent) -> void {
            for (int row = 0; row < model.rowCount(parent); ++row) {
                const QModelIndex bookmark = model.index(row, 0, parent);
                bookmarks.emplace_back(bookmark.data(int(QPdfBookmarkModel::Role::Title)).toString(),
                                       bookmark.data(int(QPdfBookmarkModel::Role::Page)).toInt());
                addBelow(addBelow, bookmark);
            }
        };
        add(add, {});
        answer << bookmarks;
    }

    QString m_fileName;  // or the bytes
    // Declared before m_document, and so destroyed after the document that reads from it.
    QBuffer m_bytes;
    QPdfDocument m_document;
    QBuffer m_arabicBytes;  // open when the first Arabic page has been read
    QPdfDocument m_arabicDocument;
    QPdfDocument* m_texts = &m_document;  // whose texts are read
    QPdfSearchModel m_search;
    TPageGeometries m_geometries;
    TFormLayer m_form;
    TDestinations m_destinations;
    TPageLinks m_links;
};

// False at the end of the input or when it breaks off, which ends the loop in main. A count of 0
// succeeds.
bool Receive(void* bytes, size_t count) { return fread(bytes, 1, count, stdin) == count; }

}  // namespace

int main(int argc, char* argv[])
{
    // No core file is written when a damaged document crashes the process.
    LimitResource(RLIMIT_CORE, 0);
    const QCoreApplication application(argc, argv);
    TReader reader;
    quint32 milliseconds = 0;
    TPdfMessageLength length = 0;
    // Both numbers come as raw bytes in the machine's own order, unlike the request itself, which
    // is a QDataStream. Closing the input is the normal way to end this process.
    while (Receive(&milliseconds, sizeof milliseconds) && Receive(&length, sizeof length)) {
        // Runs from here until the answer is written, so a request that breaks off is bounded too.
        // 0 means no limit.
        LimitTime(milliseconds);
        QByteArray request(length, Qt::Uninitialized);
        if (!Receive(request.data(), length))
            break;
        QDataStream input(request);
        QByteArray answer;
        QDataStream output(&answer, QIODevice::WriteOnly);
        reader.Answer(input, output);
        length = TPdfMessageLength(answer.size());
        fwrite(&length, sizeof length, 1, stdout);
        fwrite(answer.constData(), 1, length, stdout);
        // Otherwise the answer could stay in the buffer while this process waits for the next
        // request, and the other side waits for the answer.
        fflush(stdout);
        // Waiting for the next request must not count.
        LimitTime(0);
    }
    return 0;
}
