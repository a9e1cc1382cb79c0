#include "configuration/key_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QThread>
#include <sys/stat.h>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds lookInterval = 1s;
constexpr std::chrono::milliseconds retryInterval = 100ms;
constexpr std::chrono::milliseconds rereadAge = 59s;    // for a change that the stamp doesn't show
constexpr std::chrono::milliseconds writersPause = 3s;  // who rests for longer has finished
constexpr std::chrono::milliseconds patience = 120s;
constexpr qint64 smallestBackup = 500;
constexpr int missingReadsAllowed = 4;

bool IsOlder(const QElapsedTimer& timer, std::chrono::milliseconds age)
{
    return !timer.isValid() || timer.hasExpired(age.count());
}

QString AboutFile(const QString& text, const QString& fileName)
{
    return WideFormat(TranslateText(text), {fileName});
}

// The last state of a catalogue project stays beside it. On a full disk, the one before does.
void KeepBackup(const QString& fileName)
{
    const QFileInfo info(fileName);
    if (info.suffix().toUpper() != "NQK" || info.size() <= smallestBackup)
        return;
    const QString backup = info.path() + '/' + info.completeBaseName() + ".~nqk";
    const QString copy = backup + ".new";
    QFile::remove(copy);
    if (QFile::copy(fileName, copy) && QFileInfo(copy).size() == info.size())
        RenameOver(copy, backup);
    QFile::remove(copy);
}

}  // namespace

TKeyFile::TKeyFile(const QString& fileName) : m_fileName(ToDiskPath(fileName)) {}

bool TKeyFile::IsReadOnly() const { return IsFileWriteProtected(m_fileName); }

QString TKeyFile::FolderOfKey(const QString&) const { return QFileInfo(m_fileName).absolutePath(); }

TKeyFile::TStamp TKeyFile::ReadStamp() const
{
    struct stat status = {};
    if (stat(QFile::encodeName(m_fileName).constData(), &status) != 0)
        return {};
    return {status.st_ino, status.st_size, status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec};
}

// Reads the file once, without a word to the user: the lock may be held. If there is no file, the tree in
// memory stays, and the next change writes it.
void TKeyFile::Read() const
{
    m_sinceRead.start();
    const TStamp stamp = ReadStamp();
    if (!m_fault || stamp != m_stamp) {
        m_sinceNews.start();
        m_isExplained = false;
    }
    m_stamp = stamp;
    m_fault.reset();
    if (m_stamp.size < 0)
        return;
    m_missingReads = 0;
    QByteArray stored;
    try {
        stored = TSourceFile(m_fileName).readAll();
    } catch (const NqException& error) {
        const QFileInfo file(m_fileName);
        if (file.exists() && !(file.isFile() && file.isReadable()))
            m_fault = {TFault::Forbidden, error.Text()};
        else
            m_fault = {
                TFault::Busy,
                AboutFile("!!Datei %s wird von anderer Anwendung gesperrt und kann nicht gelesen werden",
                          m_fileName)};
        return;
    }
    if (stored == m_stored && !m_isHandedOut)
        return;
    m_fault = Load(stored);
    if (m_fault)
        return;
    m_stored = stored;
    for (const auto& change : m_changes)
        change();
}

void TKeyFile::ReadPatiently() const
{
    Read();
    for (const QDeadlineTimer deadline(patience); MayFaultPass() && !deadline.hasExpired(); Read())
        QThread::msleep(retryInterval.count());
}

// True while somebody may still be writing the file. Its own time comes from another machine's clock,
// perhaps, and counts only when it is long past.
bool TKeyFile::MayFaultPass() const
{
    if (!m_fault || m_fault->kind == TFault::Forbidden ||
        (m_fault->kind == TFault::Foreign && m_stamp.size > 0))
        return false;
    if (m_fault->kind == TFault::Busy)
        return !IsOlder(m_sinceNews, patience);
    const auto age = std::chrono::system_clock::now().time_since_epoch() - m_stamp.nanoseconds * 1ns;
    return age < patience && !IsOlder(m_sinceNews, writersPause);
}

// Takes a copy: the fault may pass while the message shows.
void TKeyFile::Tell(TFault fault)
{
    if (fault.explanation.isEmpty())
        return;
    if (fault.kind == TFault::Damaged)
        TUserPrompts::Current().TellDetails("!!Fehlerinformation aus Konfigurationsdatei", fault.explanation);
    else
        TUserPrompts::Current().Tell(fault.explanation, TPromptKind::Error);
}

void TKeyFile::Explain() const
{
    m_isExplained = true;  // first: windows go on reading while the message shows
    Tell(*m_fault);
}

void TKeyFile::ThrowOnFault() const
{
    if (!m_fault)
        return;
    if (m_fault->kind == TFault::Forbidden || m_fault->kind == TFault::Busy)
        throw NqException(m_fault->explanation);
    Explain();
    throw NqException(TranslateText("!!Fehler in Datei:") + ' ' + QFileInfo(m_fileName).fileName());
}

// A file can be away for a moment while somebody replaces it.
void TKeyFile::CountMissingFile() const
{
    if (m_stamp.size >= 0 || !m_stored || ++m_missingReads <= missingReadsAllowed)
        return;
    m_missingReads = 0;
    FileStaysAway();
}

void TKeyFile::Reload() const
{
    ReadPatiently();
    if (m_fault && m_fault->kind == TFault::Foreign)
        Explain();
    else
        ThrowOnFault();
    CountMissingFile();
}

void TKeyFile::BeforeReading() const
{
    const bool isRetrying = m_fault && !m_isExplained;
    if (m_updateDepth > 0 || m_isHandedOut ||
        !IsOlder(m_sinceLook, isRetrying ? retryInterval : lookInterval))
        return;
    m_sinceLook.start();
    if (ReadStamp() != m_stamp || IsOlder(m_sinceRead, rereadAge) ||
        (m_fault && m_fault->kind == TFault::Busy)) {
        Read();
        CountMissingFile();
    }
    if (m_fault && !MayFaultPass() && !std::exchange(m_isExplained, true))
        CallAfterThisMessage([fault = *m_fault] { Tell(fault); });
}

void TKeyFile::BeforeChanging()
{
    if (m_updateDepth > 0 || m_isHandedOut)
        return;
    if (m_fault || ReadStamp() != m_stamp)
        ReadPatiently();
    ThrowOnFault();
}

void TKeyFile::Change(const std::function<void()>& change)
{
    if (m_updateDepth == 0 && m_stored && DropsChanges())
        return;  // spares taking it back
    TUpdateGuard update(*this);
    change();
    m_changes.push_back(change);
    update.Commit();
}

void TKeyFile::BeginUpdate()
{
    BeforeChanging();
    ++m_updateDepth;
}

void TKeyFile::EndUpdate()
{
    // A depth of 0 means that the file was opened after the batch had begun.
    if (m_updateDepth > 0 && --m_updateDepth == 0 && (m_isHandedOut || !m_changes.empty()))
        Save();
}

void TKeyFile::EndOpenUpdate() noexcept
{
    try {
        while (m_updateDepth > 0)
            EndUpdate();
    } catch (const std::exception& error) {
        LogFailure(m_fileName + " could not be written", error);
    }
}

void TKeyFile::Save()
{
    if (DropsChanges())
        return TakeBackChanges();
    try {
        if (WriteUnderLock())
            return;
    } catch (...) {
        TakeBackChanges();
        throw;
    }
    TakeBackChanges();
    ThrowOnFault();
}

// False when the file has a fault. The user hears of it later: others must not wait for a message box.
bool TKeyFile::WriteUnderLock()
{
    const TFileLock lock(m_fileName, patience);
    if (!lock.IsLocked() && !IsReadOnly())  // else writing tells the true reason
        throw NqException(AboutFile(
            "!!Datei %s wird von anderer Anwendung gesperrt und kann nicht geschrieben werden", m_fileName));
    if (!m_isHandedOut)
        ReadPatiently();
    if (m_fault)
        return false;
    const QByteArray stored = Store();
    KeepBackup(m_fileName);
    WriteTextToFile(m_fileName, stored);
    m_stored = stored;
    m_stamp = ReadStamp();
    m_changes.clear();
    return true;
}

// If there never was a file, the changes stay: the tree in memory is all that the user has.
void TKeyFile::TakeBackChanges()
{
    if (!std::exchange(m_changes, {}).empty() && m_stored && !m_isHandedOut)
        Load(*m_stored);
}
