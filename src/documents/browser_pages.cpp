/*
 * Has a separate helper process turn HTML pages into text and PDF. Ask sends it one job and then
 * serves the files it requests, until a message with an empty address brings the result. Messages
 * in both directions begin with their length. The process is kept for the next job; a timer ends
 * it after five idle minutes, and a failed job ends it at once.
 */
#include "documents/browser_pages.h"

#include "documents/document_folder.h"
#include "documents/html_messages.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/helper_programs.h"
#include "foundation/system/user_prompts.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QPointer>
#include <QProcess>

namespace {

constexpr std::chrono::seconds longestWaiting(120);  // a manual with hundreds of pictures takes ten
constexpr std::chrono::minutes longestIdling(5);

// The values are written one after the other without names or types, so the reader has to take
// them in the same order and with the same widths.
template <typename... TValues>
QByteArray MessageOf(const TValues&... values)
{
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    ((stream << values), ...);
    return message;
}

}  // namespace

TBrowserPages& TBrowserPages::Instance()
{
    // The application owns the object and deletes it. The pointer then becomes null instead of
    // dangling.
    static QPointer<TBrowserPages> instance;
    if (!instance)
        instance = new TBrowserPages(QCoreApplication::instance());
    return *instance;
}

TBrowserPages::TBrowserPages(QObject* owner) : QObject(owner)
{
    m_idle.setSingleShot(true);
    connect(&m_idle, &QTimer::timeout, this, &TBrowserPages::Stop);
}

TBrowserPages::~TBrowserPages() { Stop(); }

bool TBrowserPages::Start()
{
    // A process that has ended since the last job is replaced by a new one.
    if (m_reader && m_reader->state() == QProcess::Running)
        return true;
    m_reader = std::make_unique<QProcess>();
    m_reader->setStandardErrorFile(QProcess::nullDevice());
    m_reader->start(FindHelperProgram("html_reader"), QStringList());
    return m_reader->waitForStarted();
}

// It is killed: it may be in the middle of a page that it would never finish.
void TBrowserPages::Stop()
{
    if (!m_reader)
        return;
    m_reader->kill();
    m_reader->waitForFinished();
    m_reader.reset();
}

void TBrowserPages::Send(const QByteArray& message)
{
    // The length doesn't count itself. It goes out in the byte order of the machine, which both
    // processes share.
    const auto length = THtmlMessageLength(message.size());
    m_reader->write(reinterpret_cast<const char*>(&length), sizeof length);
    m_reader->write(message);
}

std::optional<QByteArray> TBrowserPages::WaitForMessage(const QDeadlineTimer& deadline,
                                                        TProgressPrompt* progress)
{
    for (;;) {
        THtmlMessageLength length = 0;
        // Peeking leaves an unfinished message in the buffer: when 300 of 1000 bytes are there,
        // nothing is taken and the next round looks again.
        if (m_reader->peek(reinterpret_cast<char*>(&length), sizeof length) == sizeof length &&
            m_reader->bytesAvailable() >= qint64(sizeof length) + length) {
            m_reader->skip(sizeof length);
            return m_reader->read(length);
        }
        // The short wait lets a cancel or the deadline be noticed soon. Both are checked after the
        // buffer, so a message that is already complete still counts.
        m_reader->waitForReadyRead(50);
        if (m_reader->state() != QProcess::Running || deadline.hasExpired() ||
            (progress && progress->IsCancelled()))
            return std::nullopt;
    }
}

std::optional<QByteArray> TBrowserPages::Print(const TDocumentFolder& document, const QByteArray& page,
                                               QSizeF sheet)
{
    const std::unique_ptr<TProgressPrompt> progress =
        TUserPrompts::Current().StartProgress("!!Laden...", true);
    const std::optional<TAnswer> answer = Ask(document, page, sheet, progress.get());
    return answer ? std::optional(answer->pdf) : std::nullopt;
}

std::optional<QString> TBrowserPages::ReadText(const TDocumentFolder& document)
{
    // No page and no sheet: the stored file is read, and without a prompt nobody can cancel it.
    const std::optional<TAnswer> answer = Ask(document, {}, {0, 0}, nullptr);
    return answer ? std::optional(answer->text) : std::nullopt;
}

std::optional<TBrowserPages::TAnswer> TBrowserPages::Ask(const TDocumentFolder& document,
                                                         const QByteArray& page, QSizeF sheet,
                                                         TProgressPrompt* progress)
{
    // The timer must not end the process in the middle of this job. It starts again when the
    // result is there.
    m_idle.stop();
    if (!Start())
        return std::nullopt;
    const QDeadlineTimer deadline(longestWaiting + std::chrono::seconds(2));  // it ends itself before
    Send(MessageOf(quint32(std::chrono::milliseconds(longestWaiting).count()),
                   MakePageAddress(document.FileName()), sheet));
    while (const std::optional<QByteArray> message = WaitForMessage(deadline, progress)) {
        QDataStream stream(*message);
        QUrl wanted;
        stream >> wanted;
        // An empty address marks the result; another one is a request for that file.
        if (wanted.isEmpty()) {
            m_idle.start(longestIdling);
            TAnswer answer;
            stream >> answer.text >> answer.pdf;
            return answer.text.isEmpty() && answer.pdf.isEmpty() ? std::nullopt : std::optional(answer);
        }
        // The page's own address is answered with the HTML that was passed in, while its pictures
        // and styles still come from the folder.
        const bool isPage = !page.isEmpty() && wanted.toLocalFile() == document.FileName();
        const std::optional<QByteArray> file = isPage ? std::optional(page) : document.ReadLinkedFile(wanted);
        // A missing file is answered, too, with false and no bytes, since the process is waiting
        // for a reply.
        Send(MessageOf(file.has_value(), file.value_or(QByteArray())));
    }
    LogFailure("The program html_reader has not shown " + document.FileName());
    // What a process left running still sends would be taken for the answer to the next job.
    Stop();
    return std::nullopt;
}
