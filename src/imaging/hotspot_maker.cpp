/*
 * Has a separate program read the hotspots of a drawing and adds them to the caller's table. The
 * request travels as a fixed record, the answer is a single number, and the hotspots themselves
 * come back in a temporary XML file. The program is started at the first request and kept for
 * later ones, until it has served its share, has ended, fails to answer or has been idle. Requests
 * don't overlap: one made while another waits is refused.
 */
#include "imaging/hotspot_maker.h"

#include "foundation/containers/null_separated_list.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/process_endpoint.h"
#include "foundation/text/hex_text.h"
#include "pictures/hotspot_files.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QPointer>
#include <QScopeGuard>
#include <future>
#include <span>

using namespace std::chrono_literals;

namespace {

constexpr int requestsForOneMaker = 30;
constexpr auto startTimeout = 30s;
constexpr auto answerTimeout = 120s;
constexpr auto waitingStep = 10ms;

#pragma pack(push, 2)
// The record is copied byte for byte into the message, so its layout must not change on one side
// alone. The three texts before regExGroup take 6,006 bytes, which is no multiple of 4; without
// the packing, two bytes of padding would slip in there.
struct TRecord
{
    using TText = char16_t[1001];

    TText section;
    TText key;
    TText regEx;
    qint32 regExGroup;
    qint32 importLevel;
    TText fileName;
    TText outputFile;
    char16_t properties[10'001];
};
#pragma pack(pop)
static_assert(sizeof(TRecord) == 30'020 && std::endian::native == std::endian::little);

// The field's last place stays zero.
bool Put(std::span<char16_t> field, QStringView text)
{
    // The text must be shorter than its field: 1,000 characters fit into 1,001 places, 1,001
    // don't. A text that is too long writes nothing.
    const bool fits = size_t(text.size()) < field.size();
    if (fits)
        std::copy_n(text.utf16(), text.size(), field.begin());
    return fits;
}

QString Take(std::span<const char16_t> field)
{
    // If there is no zero, the whole field is taken, so nothing is read beyond its end.
    return QStringView(field.data(), std::ranges::find(field, 0) - field.begin()).toString();
}

}  // namespace

std::optional<QByteArray> TMakerRequest::ToBytes() const
{
    TRecord record = {};
    record.regExGroup = linkSource.regExGroup;
    record.importLevel = linkSource.importLevel;
    const TWideBuffer block = MapToNullBasedString(properties);
    // The block ends with two zeros, and single zeros part its items. For "a", 0, "b", 0, 0 the
    // count stops at 4, which takes in the first of the last two zeros; the second is already
    // there, since the record starts out zeroed. Starting at 1 also serves an empty block of just
    // two zeros.
    size_t length = 1;  // with the first of the two zeros at its end
    while (block[length - 1] != 0 || block[length] != 0)
        ++length;
    if (Put(record.section, linkSource.section) && Put(record.key, linkSource.key) &&
        Put(record.regEx, linkSource.regEx) && Put(record.fileName, fileName) &&
        Put(record.outputFile, outputFile) &&
        Put(record.properties, QStringView(block.get(), qsizetype(length))))
        return QByteArray(reinterpret_cast<const char*>(&record), sizeof record);
    return std::nullopt;
}

std::optional<TMakerRequest> TMakerRequest::FromBytes(const QByteArray& bytes)
{
    TRecord record;
    if (bytes.size() != sizeof record)
        return std::nullopt;
    std::memcpy(&record, bytes.data(), sizeof record);
    TMakerRequest request = {.linkSource = {Take(record.section), Take(record.key), Take(record.regEx),
                                            record.regExGroup, record.importLevel},
                             .fileName = Take(record.fileName),
                             .outputFile = Take(record.outputFile),
                             .properties = {}};
    // The list reader stops at two zeros in a row. Setting them here keeps it inside the field,
    // whatever bytes have arrived.
    std::ranges::fill(std::span(record.properties).last(2), 0);
    try {
        const QStringList items = NullBasedWideStringToList(record.properties);
        // Keys and values take turns. A last key without its value is dropped: of three items only
        // the first two are used.
        for (qsizetype index = 0; index + 1 < items.size(); index += 2)
            request.properties.SetValue(items[index], items[index + 1]);
    } catch (const NqException&) {
        return std::nullopt;
    }
    return request;
}

TFormSenCreaterCom::TFormSenCreaterCom(const QString& program, QObject* parent)
    : QObject(parent),
      m_program(program)
{
    m_process.setProcessChannelMode(QProcess::ForwardedChannels);
    m_idleTimer.setSingleShot(true);
    m_idleTimer.setInterval(60s);
    connect(&m_idleTimer, &QTimer::timeout, this, &TFormSenCreaterCom::CloseMaker);
}

bool TFormSenCreaterCom::RequestHotspotFile(const QString& fileName, QString& outputFile,
                                            const TMapStrToStr& properties, const TLinkSource& linkSource)
{
    outputFile.clear();
    // Letting messages through below can run code that asks again. Such a nested request is turned
    // away here, with an empty outputFile.
    if (m_isAsking)
        return false;
    const QScopedValueRollback asking(m_isAsking, true);
    // The timer must not close the maker while a request waits for it. The guard starts it anew on
    // every way out.
    m_idleTimer.stop();
    const auto rest = qScopeGuard([this] { m_idleTimer.start(); });
    m_process.waitForFinished(0);  // notices that it has ended
    // Closing clears the name as well, and the empty name is what makes the next step start a new
    // maker. The 31st request thus gets a fresh one.
    if (m_useCount >= requestsForOneMaker || m_process.state() == QProcess::NotRunning)
        CloseMaker();
    if (m_makerName.isEmpty())
        m_makerName = StartMaker(NewGuidHex());
    if (m_makerName.isEmpty() || !SafeFileExists(fileName))
        return false;

    ++m_useCount;
    // From here on the caller has a name to clean up, even when the result is false.
    outputFile = MakeTempFileName("x-sen");
    const std::optional<QByteArray> request =
        TMakerRequest{linkSource, fileName, outputFile, properties}.ToBytes();
    if (!request)
        return false;
    // Asking blocks until the answer or the timeout, so it runs on a thread of its own. This one
    // meanwhile lets windows paint but holds back user input.
    auto asked = std::async(std::launch::async, AskOldestListener, m_makerName, *request, answerTimeout);
    while (asked.wait_for(waitingStep) != std::future_status::ready)
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
    const std::optional<qint32> answer = asked.get();
    // No answer at all costs the maker its place, and the next request starts another. An answer
    // of 0 is a plain refusal and leaves it running.
    if (!answer)
        CloseMaker();
    return answer.value_or(0) != 0;
}

QString TFormSenCreaterCom::StartMaker(const QString& title)
{
    m_process.start(m_program, {title});
    const QDeadlineTimer deadline(startTimeout);
    // Ends early when the program can't be started or has ended again. An empty message serves as
    // the test of whether it listens yet, and the name that accepts it is the one used for
    // requests.
    while (m_process.waitForStarted() && !deadline.hasExpired()) {
        for (const QString& name : {title, QString("DEBUG - " + title)})
            if (SendToOldestListener(name, {}, 1s) == TDelivery::Accepted)
                return name;
        m_process.waitForFinished(waitingStep.count());
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
    }
    CloseMaker();
    return {};
}

void TFormSenCreaterCom::CloseMaker()
{
    m_makerName.clear();
    m_useCount = 0;
    // The closed input tells the maker to end by itself. It is killed only if it is still there
    // after two seconds, and the last wait leaves m_process ready for another start.
    m_process.closeWriteChannel();
    if (m_process.state() != QProcess::NotRunning && !m_process.waitForFinished(2000)) {
        m_process.kill();
        m_process.waitForFinished();
    }
}

bool CreateHotspotFileWithMaker(const QString& fileName, THotSpotLinksArray& links,
                                const TLinkSource& linkSource, const TMapStrToStr& properties)
{
    // The maker object belongs to the application and goes with it; the QPointer then turns null
    // instead of dangling.
    static QPointer<TFormSenCreaterCom> maker;
    if (!maker)
        maker = new TFormSenCreaterCom(GetProgramDir() + "/QBYSenFileMaker", QCoreApplication::instance());
    QString outputFile;
    // The name is captured by reference because it is filled in only later. The file is deleted on
    // every way out, after it has been read.
    const auto tidy = qScopeGuard([&] { DeleteFileAndForget(outputFile); });
    try {
        const bool isAccepted = maker->RequestHotspotFile(fileName, outputFile, properties, linkSource);
        ReadHotspotXmlFile(outputFile, links);
        return isAccepted;
    } catch (const NqException& failure) {
        LogFailure(failure);
        return false;
    }
}
