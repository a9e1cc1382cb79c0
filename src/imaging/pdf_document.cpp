/*
 * Runs the helper process and exchanges messages with it over its standard input and output. Start
 * launches it if none is running and opens the document again from the stored name or bytes, so
 * requests survive the end of a reader. Ask blocks for its answer, while RequestPage returns at
 * once and a signal brings the page. Answers don't name their request and are matched by order
 * alone, so Ask first takes the answer of a page that is still waiting.
 */
#include "imaging/pdf_document.h"

#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/helper_programs.h"
#include "pictures/raster/raster.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QProcess>
#include <QScopedValueRollback>
#include <QThread>

namespace {

// What nobody need wait for, or waits for with patience, may take as long as a picture.
std::chrono::milliseconds TimeFor(TPdfTask task)
{
    // Caps the limit for quick tasks: a picture limit of 60 seconds becomes 10, one of 5 stays 5.
    constexpr std::chrono::milliseconds whileUserWaits = std::chrono::seconds(10);
    return task == TPdfTask::Paint || task == TPdfTask::Copy ? PictureTimeLimit()
                                                             : std::min(PictureTimeLimit(), whileUserWaits);
}

template <typename TAnswer>
TAnswer AnswerIn(const QByteArray& message)
{
    TAnswer answer;
    QDataStream stream(message);
    stream >> answer;
    return answer;
}

TPaintedPage PageIn(const QByteArray& message)
{
    QDataStream stream(message);
    QSize size;
    stream >> size;
    // The pixels are read straight into the image's memory, so format and line length must match
    // the sender's. At 4 bytes a pixel, 100 x 50 needs 20000 bytes; fewer make the page empty.
    TPaintedPage page = {AllocateImage(size.width(), size.height(), QImage::Format_ARGB32), {}};
    if (page.image.isNull() || stream.readRawData(reinterpret_cast<char*>(page.image.bits()),
                                                  int(page.image.sizeInBytes())) != page.image.sizeInBytes())
        return {};
    stream >> page.links;
    return page;
}

}  // namespace

TPdfDocument::TPdfDocument(QObject* owner) : QObject(owner) {}

// The helper program is killed: it may be in the middle of a page that it would never finish.
TPdfDocument::~TPdfDocument()
{
    if (!m_reader)
        return;
    // Must come first: the end of the process emits finished, which would call TakeRequestedPage
    // on an object that is being destroyed.
    m_reader->disconnect(this);
    m_reader->kill();
    m_reader->waitForFinished();
}

bool TPdfDocument::Open(const QString& fileName, const QByteArray& bytes)
{
    // Name and bytes are kept for as long as the document lives, since each new reader has to open
    // it again.
    m_fileName = fileName.isEmpty() ? QString() : ToDiskPath(fileName);
    m_bytes = bytes;
    if (Start())
        emit Opened();
    return IsOpen();
}

bool TPdfDocument::Start()
{
    if (m_reader && m_reader->state() == QProcess::Running)
        return IsOpen();
    m_reader = std::make_unique<QProcess>();
    m_reader->setStandardErrorFile(QProcess::nullDevice());
    connect(m_reader.get(), &QProcess::readyReadStandardOutput, this, &TPdfDocument::TakeRequestedPage);
    connect(m_reader.get(), &QProcess::finished, this, &TPdfDocument::TakeRequestedPage);
    m_reader->start(FindHelperProgram("pdf_reader"), QStringList());
    if (!m_reader->waitForStarted()) {
        LogFailure("The program pdf_reader cannot be started.");
        return false;
    }
    const qint64 memory = 2 * HelperMemoryLimit() + 3 * m_bytes.size();  // a message is there twice
    Send(TPdfTask::Open, memory, m_fileName, m_bytes);
    const std::optional<QByteArray> answer = WaitForMessage(TPdfTask::Open);
    TPdfState state = TPdfState::Damaged;
    QList<QSizeF> pageSizes;
    if (answer) {
        QDataStream stream(*answer);
        stream >> state >> pageSizes;
    }
    const bool isOpened = state == TPdfState::Open;
    // Only the first opening records a failure. When a restart fails, state and page sizes stay,
    // so the document still counts as open and may be tried again.
    if (isOpened || !IsOpen()) {
        m_state = state;
        m_pageSizes = pageSizes;
    } else {  // it was open before: the next request starts a new reader
        m_reader->kill();
        m_reader->waitForFinished();
    }
    return isOpened;
}

template <typename... TValues>
void TPdfDocument::Send(TPdfTask task, const TValues&... values)
{
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    stream << task;
    ((stream << values), ...);
    // Time limit and length go ahead of the message as raw bytes, not through the stream. The
    // reader must take them in this order and in the machine's byte order; the length covers the
    // task and its values.
    const auto milliseconds = quint32(TimeFor(task).count());
    const auto length = TPdfMessageLength(message.size());
    m_reader->write(reinterpret_cast<const char*>(&milliseconds), sizeof milliseconds);
    m_reader->write(reinterpret_cast<const char*>(&length), sizeof length);
    m_reader->write(message);
}

std::optional<QByteArray> TPdfDocument::TakeMessage()
{
    TPdfMessageLength length = 0;
    // Peeking leaves the length in place until the whole message is there. With a length of 1000
    // and 600 bytes behind it, nothing is removed, and the next call starts from the same point.
    if (m_reader->peek(reinterpret_cast<char*>(&length), sizeof length) != sizeof length ||
        m_reader->bytesAvailable() < qint64(sizeof length) + length)
        return std::nullopt;
    m_reader->skip(sizeof length);
    return m_reader->read(length);
}

std::optional<QByteArray> TPdfDocument::WaitForMessage(TPdfTask task)
{
    // Keeps TakeRequestedPage, which the same incoming data triggers, from taking the message that
    // is awaited here.
    const QScopedValueRollback waiting(m_isWaiting, true);
    const QDeadlineTimer deadline(TimeFor(task) + std::chrono::seconds(2));  // it ends itself before
    for (;;) {
        if (std::optional<QByteArray> message = TakeMessage())
            return message;
        // One arrival may bring only a part of the message, so the loop goes on with what is left
        // of the time.
        if (deadline.hasExpired() || !m_reader->waitForReadyRead(int(deadline.remainingTime()))) {
            // A reader left running could answer late, and that answer would be taken for the one
            // to the next request.
            m_reader->kill();
            m_reader->waitForFinished();
            return std::nullopt;
        }
    }
}

template <typename TAnswer, typename... TValues>
std::optional<TAnswer> TPdfDocument::Ask(TPdfTask task, const TValues&... values)
{
    if (m_requested) {  // its answer comes first
        const std::optional<QByteArray> message = WaitForMessage(task);
        // If the wait failed, the reader has been killed: the waiting page is reported as empty,
        // and Start below launches a new reader for this task.
        FinishRequestedPage(message ? PageIn(*message) : TPaintedPage());
    }
    if (!IsOpen() || !Start())
        return std::nullopt;
    Send(task, values...);
    const std::optional<QByteArray> message = WaitForMessage(task);
    if (!message)
        return std::nullopt;
    // A painted page comes with raw pixels, which the general stream reading cannot take in.
    if constexpr (std::is_same_v<TAnswer, TPaintedPage>)
        return PageIn(*message);
    else
        return AnswerIn<TAnswer>(*message);
}

void TPdfDocument::RequestPage(int page, QSize size)
{
    m_requested = {page, size};
    if (IsOpen() && Start())
        Send(TPdfTask::Paint, page, size);
    else
        FinishRequestedPage({});
}

void TPdfDocument::TakeRequestedPage()
{
    if (m_isWaiting || !m_requested)
        return;
    // The message is looked for before the state, since a reader may have ended after it delivered
    // the complete page.
    if (const std::optional<QByteArray> message = TakeMessage())
        FinishRequestedPage(PageIn(*message));
    else if (m_reader->state() == QProcess::NotRunning)
        FinishRequestedPage({});
}

// Later, since whoever gets the page may ask for the next.
void TPdfDocument::FinishRequestedPage(const TPaintedPage& painted)
{
    // Cleared before the signal goes out, so that a request made by its receiver is not lost.
    const TRequest request = *std::exchange(m_requested, std::nullopt);
    // The lambda holds copies, so a later request doesn't change what is reported. If the document
    // is deleted first, the queued call is dropped.
    QMetaObject::invokeMethod(
        this, [=, this] { emit PagePainted(request.page, request.size, painted); }, Qt::QueuedConnection);
}

QImage TPdfDocument::PaintPage(int page, QSize size)
{
    return Ask<TPaintedPage>(TPdfTask::Paint, page, size).value_or(TPaintedPage()).image;
}

bool TPdfDocument::MayBePrinted() { return Ask<bool>(TPdfTask::Rights).value_or(true); }

QByteArray TPdfDocument::CopyPages(const TPdfCopy& wanted)
{
    return Ask<QByteArray>(TPdfTask::Copy, wanted).value_or(QByteArray());
}

// Empty when one of them can't be opened.
std::vector<std::unique_ptr<TPdfDocument>> TPdfDocument::MakeCopies(int count) const
{
    std::vector<std::unique_ptr<TPdfDocument>> copies;
    for (int i = 0; i < count; ++i) {
        copies.push_back(std::make_unique<TPdfDocument>());
        // Every copy has a reader process of its own, which is what lets them search at the same
        // time.
        if (!copies.back()->Open(m_fileName, m_bytes))
            return {};
    }
    return copies;
}

// A long manual is shared out: each copy has every nth page, and goes on while another one is waited for.
QList<TPdfDocument::TFound> TPdfDocument::Find(const QRegularExpression& pattern)
{
    constexpr int pagesForCopy = 50;
    const int pageCount = int(m_pageSizes.size());
    // On 8 threads, 120 pages give 2 copies and 1000 pages give 4. With 99 pages the result is 1,
    // and this document's own reader searches page by page.
    const int wanted = std::min({pageCount / pagesForCopy, QThread::idealThreadCount(), 4});
    const auto copies = MakeCopies(wanted > 1 ? wanted : 0);
    const auto copyFor = [&](int page) -> TPdfDocument& { return *copies[size_t(page) % copies.size()]; };
    // All requests are sent before any answer is read. With 3 copies, the third gets pages 2, 5, 8
    // and so on, and answers them in that order.
    for (int page = 0; !copies.empty() && page < pageCount; ++page)
        copyFor(page).Send(TPdfTask::Find, page, pattern);
    // The requests may still lie in our buffers. Without this, a copy could sit idle until its own
    // first answer is waited for.
    for (const auto& copy : copies)
        copy->m_reader->waitForBytesWritten();

    QList<TFound> found;
    // Answers are collected in page order, whichever copy finishes first, so the index in the
    // result is the page number.
    for (int page = 0; page < pageCount; ++page) {
        std::optional<TFound> onPage;
        if (copies.empty())
            onPage = Ask<TFound>(TPdfTask::Find, page, pattern);
        else if (const std::optional<QByteArray> message = copyFor(page).WaitForMessage(TPdfTask::Find))
            onPage = AnswerIn<TFound>(*message);
        if (!onPage)  // the next page may take as long
            break;
        found += *onPage;
    }
    return found;
}

std::optional<QString> TPdfDocument::TextOf(int page) { return Ask<QString>(TPdfTask::Text, page); }

std::optional<int> TPdfDocument::FindNamedPage(const QString& name)
{
    using TBookmarks = QList<std::pair<QString, int>>;
    // Case is ignored and the first fitting bookmark wins; the destination is asked for only when
    // none fits.
    for (const auto& [title, page] : Ask<TBookmarks>(TPdfTask::Bookmarks).value_or(TBookmarks())) {
        if (title.compare(name, Qt::CaseInsensitive) == 0)
            return page;
    }
    const int page = FindDestination(name).page;
    // A negative page means that there is no such destination.
    return page < 0 ? std::nullopt : std::optional(page);
}

TPdfTarget TPdfDocument::FindDestination(const QString& name)
{
    return Ask<TPdfTarget>(TPdfTask::Destination, name).value_or(TPdfTarget());
}
