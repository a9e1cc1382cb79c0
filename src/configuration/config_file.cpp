#include "configuration/config_file.h"

#include "foundation/errors.h"
#include "foundation/file_lock.h"
#include "foundation/file_tools.h"
#include "foundation/numbers.h"
#include "foundation/paths.h"
#include "foundation/temporary_files.h"
#include "foundation/text.h"
#include "foundation/translation.h"
#include "foundation/user_prompts.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <chrono>
#include <sys/stat.h>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds lookInterval = 1s;
constexpr std::chrono::milliseconds reloadAge = 59s;
constexpr std::chrono::milliseconds lockPatience = 120s;
constexpr qint64 smallestBackup = 500;
constexpr int missingReloadsAllowed = 4;

bool IsOlder(const QElapsedTimer& timer, std::chrono::milliseconds age)
{
    return !timer.isValid() || timer.hasExpired(age.count());
}

[[noreturn]] void ThrowLocked(const QString& text, const QString& fileName)
{
    throw NqException(WideFormat(TranslateText(text), {fileName}));
}

TNqKConnector EmptyTree()
{
    TNqKConnector tree;
    tree.Root().SetAttribute("Version", "1.1");
    return tree;
}

}  // namespace

void KeepBackup(const QString& fileName)
{
    const QFileInfo info(fileName);
    if (info.suffix().toUpper() != "NQK" || info.size() <= smallestBackup)
        return;
    const QString backup = info.path() + '/' + info.completeBaseName() + ".~nqk";
    QFile::remove(backup);
    QFile::copy(fileName, backup);
}

TArvConfigXMLFast::TArvConfigXMLFast(const QString& fileName)
    : m_fileName(ToDiskPath(fileName)),
      m_tree(EmptyTree())
{
    if (QFileInfo::exists(m_fileName))
        Reload();
}

TArvConfigXMLFast::~TArvConfigXMLFast()
{
    try {
        Save();
    } catch (const std::exception& error) {
        qWarning("%s could not be written: %s", qUtf8Printable(m_fileName), error.what());
    }
}

bool TArvConfigXMLFast::IsReadOnly() const { return IsFileWriteProtected(m_fileName); }

TArvConfigXMLFast::TStamp TArvConfigXMLFast::ReadStamp() const
{
    struct stat status = {};
    if (stat(QFile::encodeName(m_fileName).constData(), &status) != 0)
        return {};
    return {status.st_ino, status.st_size, status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec};
}

void TArvConfigXMLFast::Reload() const
{
    m_sinceLoad.start();
    const TStamp stamp = ReadStamp();
    if (stamp.size < 0) {
        CountMissingFile();
        return;
    }
    QFile file(m_fileName);
    if (!file.open(QIODevice::ReadOnly))
        ThrowLocked("!!Datei %s wird von anderer Anwendung gesperrt und kann nicht gelesen werden",
                    m_fileName);
    m_stamp = stamp;
    m_missingReloads = 0;
    QString error;
    auto tree = TNqKConnector::Parse(file.readAll(), error);
    m_isDamaged = !tree;
    if (m_isDamaged) {
        TUserPrompts::Current().Tell(TranslateText("!!Fehlerinformation aus Konfigurationsdatei") + "\r\n" +
                                         error,
                                     TPromptKind::Error);
        throw NqException(TranslateText("!!Fehler in Datei:") + ' ' + QFileInfo(m_fileName).fileName());
    }
    m_tree = std::move(*tree);
    for (const TChange& change : m_changes)
        change(m_tree);
}

// A file can be away for a moment while somebody replaces it. When it stays away, the catalogue can't be
// used.
void TArvConfigXMLFast::CountMissingFile() const
{
    if (m_stamp.size < 0 || ++m_missingReloads <= missingReloadsAllowed)
        return;
    m_missingReloads = 0;
    TUserPrompts::Current().Tell("!!Katalogprojekt nicht lesbar! Anwendung wird beendet", TPromptKind::Error);
    QCoreApplication::exit(1);
}

bool TArvConfigXMLFast::IsFileNewer() const
{
    const TStamp stamp = ReadStamp();
    return m_isDamaged || (stamp.size >= 0 && stamp != m_stamp);
}

const TNqKConnector& TArvConfigXMLFast::FreshTree() const
{
    if (m_updateDepth > 0 || !IsOlder(m_sinceLook, lookInterval))
        return m_tree;
    m_sinceLook.start();
    const bool isNewer = m_isDamaged ? ReadStamp() != m_stamp : IsFileNewer();
    if (isNewer || (IsOlder(m_sinceLoad, reloadAge) && !m_isDamaged))
        Reload();
    return m_tree;
}

// Before a change. A value that looks unchanged may have become another one since the last look.
void TArvConfigXMLFast::CatchUp()
{
    if (m_updateDepth == 0 && IsFileNewer())
        Reload();
}

void TArvConfigXMLFast::Change(const TChange& change)
{
    change(m_tree);
    m_changes.push_back(change);
    if (m_updateDepth == 0)
        Save();
}

void TArvConfigXMLFast::Save()
{
    if (m_changes.empty())
        return;
    if (IsReadOnly()) {
        ForgetChanges();
        return;
    }
    try {
        const TFileLock lock(m_fileName, lockPatience);
        if (!lock.IsLocked())
            ThrowLocked("!!Datei %s wird von anderer Anwendung gesperrt und kann nicht geschrieben werden",
                        m_fileName);
        if (IsFileNewer())
            Reload();
        KeepBackup(m_fileName);
        WriteTextToFile(m_fileName, m_tree.Save());
        m_stamp = ReadStamp();  // while nobody else can write
    } catch (...) {
        ForgetChanges();
        throw;
    }
    m_changes.clear();
    m_sinceLoad.start();
}

// What could not be written is not there either: the next access reads the file again. Where there is none to
// read, the tree in memory is all that is left.
void TArvConfigXMLFast::ForgetChanges()
{
    m_changes.clear();
    if (m_isDamaged || !QFileInfo::exists(m_fileName))
        return;
    m_tree = EmptyTree();
    m_stamp = {};
    m_sinceLook.invalidate();
}

void TArvConfigXMLFast::BeginUpdate()
{
    CatchUp();
    ++m_updateDepth;
}

void TArvConfigXMLFast::EndUpdate()
{
    if (m_updateDepth > 0 && --m_updateDepth == 0)  // the file may be younger than the batch
        Save();
}

QString TArvConfigXMLFast::FolderOfKey(const QString&) const { return QFileInfo(m_fileName).absolutePath(); }

double TArvConfigXMLFast::GetVersion() const { return ReadAttributeFloat({}, "Version", 1.0); }

void TArvConfigXMLFast::SetVersion(double version) { WriteAttributeFloat({}, "Version", version); }

void TArvConfigXMLFast::SetProgVersion(const QString& version) { WriteAttribute({}, "ProgVersion", version); }

QStringList TArvConfigXMLFast::CollectMultiLanguageTexts() const
{
    const QStringList languages = ReadStringList("VIEWER\\LANGUAGES");
    QStringList lines;
    for (const QString& key : ReadSubKeyPaths({})) {
        if (ReadAttribute(key, "NqSP") != "ML")
            continue;
        for (const QString& language : languages)
            lines += JoinThreeWithTab(key, language, ReadString(ChildKey(key, language)));
    }
    return lines;
}

std::optional<QString> TArvConfigXMLFast::FindRaw(const QString& key) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    return node ? std::optional(TrimWide(node->text)) : std::nullopt;
}

void TArvConfigXMLFast::WriteRaw(const QString& key, const QString& raw)
{
    CatchUp();
    const QString text = NormalizeLineBreaks(raw);
    const TNqKNodeElement* node = m_tree.FindNode(key);
    if (node && node->text == text)
        return;
    CheckKey(key);
    Change([=](TNqKConnector& tree) { tree.FindOrCreateNode(key).text = text; });
}

std::optional<QString> TArvConfigXMLFast::FindAttribute(const QString& key, const QString& name) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    const TAttribute* attribute = node ? node->FindAttribute(name) : nullptr;
    return attribute ? std::optional(attribute->value) : std::nullopt;
}

QList<TAttribute> TArvConfigXMLFast::ReadAttributes(const QString& key) const
{
    const TNqKNodeElement* node = FreshTree().FindNode(key);
    return node ? node->attributes : QList<TAttribute>();
}

void TArvConfigXMLFast::WriteAttribute(const QString& key, const QString& name, const QString& value)
{
    CatchUp();
    if (FindAttribute(key, name) == value)
        return;
    CheckKey(key);
    CheckAttributeName(name);
    Change([=](TNqKConnector& tree) { tree.FindOrCreateNode(key).SetAttribute(name, value); });
}

bool TArvConfigXMLFast::KeyExists(const QString& key) const { return FreshTree().FindNode(key) != nullptr; }

QStringList TArvConfigXMLFast::ReadSubKeyNames(const QString& key) const
{
    QStringList names;
    if (const TNqKNodeElement* node = FreshTree().FindNode(key))
        for (const auto& child : node->Children())
            names += child->Name();
    return names;
}

void TArvConfigXMLFast::DeleteKey(const QString& key)
{
    CatchUp();
    if (!key.isEmpty() && KeyExists(key))
        Change([=](TNqKConnector& tree) { tree.DeleteNode(key); });
}

void TArvConfigXMLFast::ClearValue(const QString& key)
{
    CatchUp();
    if (KeyExists(key))
        WriteRaw(key, {});
}

bool TArvConfigXMLFast::PathHasAttributeValue(const QString& key, const QString& name,
                                              const QString& value) const
{
    return FreshTree().PathHasAttributeValue(key, name, value);
}
