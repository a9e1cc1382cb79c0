#include "configuration/config_storage.h"

#include "configuration/away_data.h"
#include "configuration/config_keys.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "configuration/settings_folders.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/encodings.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>

namespace {

bool HasUserFile(const QString& folder) { return !FindFileIgnoringCase(folder + userFileName).isEmpty(); }

bool IsAtOrBelow(const QString& prefix, const QString& key)
{
    return prefix.isEmpty() ||
           (key.startsWith(prefix) && (key.size() == prefix.size() || key[prefix.size()] == u'\\'));
}

bool IsNumbered(const QString& name) { return name.back().isDigit(); }

QStringList PartsOfInstallFolder(const IArvConfigNat& storage)
{
    QString folder = BackslashesToSlashes(storage.Read(keys::InstallFolder));
    if (folder.mid(1, 1) == ":")
        folder.remove(0, 2);
    QStringList parts = folder.split(u'/', Qt::SkipEmptyParts);
    parts.removeAll("..");  // would lead out of the user's own folder
    return parts;
}

// Copies what the target lacks and changes nothing that it has. False when it lacks nothing. A list stays as
// it is: the third item here may be about something else than the third there.
bool AddMissingKeys(const IArvConfigNat& source, IArvConfigNat& target, const QString& key)
{
    if (!source.KeyExists(key))
        return false;
    if (!target.KeyExists(key)) {
        target.CopyKeyFrom(source, key);
        return true;
    }
    if (target.FindAttribute(key, "Count"))
        return false;
    const bool hasItems = std::ranges::any_of(target.ReadSubKeyNames(key), IsNumbered);
    bool isAdded = false;
    for (const QString& name : source.ReadSubKeyNames(key))
        if (!hasItems || !IsNumbered(name))
            isAdded |= AddMissingKeys(source, target, ChildKey(key, name));
    return isAdded;
}

// Writes in one batch: another viewer may start now too and have settings in the user's file already.
bool CompleteUserFile(const IArvConfigNat& project, IArvConfigNat& userFile)
{
    TUpdateGuard update(userFile);
    bool isAdded = false;
    for (const QString& section : project.ReadSubKeyNames(keys::UserSection))
        if (section != personalSection)
            isAdded |= AddMissingKeys(project, userFile, ChildKey(keys::UserSection, section));
    update.Commit();
    return isAdded;
}

// Another user's file, which is here when the program once ran with sudo, can't be written. A copy can.
void ReplaceByOwnCopy(const QString& fileName)
{
    const QString copy = MakeRandomFileName(QFileInfo(fileName).path(), "new");
    try {
        WriteTextToFile(copy, TSourceFile(fileName).readAll());
        // RenameOver would hand on the rights of the other user's file.
        if (std::rename(QFile::encodeName(copy).constData(), QFile::encodeName(fileName).constData()) != 0)
            throw NqException(qt_error_string(errno) + u' ' + fileName);
    } catch (const NqException& error) {
        LogFailure(error);
    }
    QFile::remove(copy);
}

// The state of an installation isn't the user's own, unlike his addresses, languages and quotes.
void ForgetInstallation(TArvConfigXMLFast& userFile)
{
    // He is told when the new catalogue has other prices than those that he has loaded.
    const QStringList settings = {"Download", "MitUpdate", "PricesLoaded", "LoadedPrices"};
    const QString updates = ChildKey(keys::UserSection, "Update");
    TUpdateGuard batch(userFile);
    userFile.DeleteKey(ChildKey(keys::UserSection, "Database"));
    for (const QString& name : userFile.ReadSubKeyNames(updates))
        if (!settings.contains(name))
            userFile.DeleteKey(ChildKey(updates, name));
    batch.Commit();
}

// Somebody may have tidied up the user's documents, where the folder lies. When it only has another name, it
// is that of an edition. The user's home may have come to a new computer with the rights of somebody else.
bool MustWaitForSettings(const QString& lastFolder, const QString& ofOtherEdition)
{
    if (!lastFolder.isEmpty())
        return (ofOtherEdition.isEmpty() || MayBeAway(lastFolder)) &&
               AwaitsFolder(lastFolder, "!!Der Ordner mit Ihren Einstellungen ist nicht zu finden. Auch "
                                        "Notizen und Bestellungen können dort liegen.");
    return !ofOtherEdition.isEmpty() && !QFileInfo(ofOtherEdition).isReadable() &&
           AwaitsReadable(ofOtherEdition,
                          "!!Die Einstellungen der vorigen Ausgabe können nicht gelesen werden.");
}

// False when there are none, or they can't be read.
bool TakeSettings(const QString& ofOtherEdition, const QString& fileName)
{
    if (ofOtherEdition.isEmpty() || !QFile::copy(ofOtherEdition, fileName))
        return false;
    try {
        TArvConfigXMLFast userFile(fileName);
        ForgetInstallation(userFile);
        NoteEarlierSettings(userFile, ofOtherEdition);
        return true;
    } catch (const NqException& error) {  // a damaged file: the user begins anew
        LogFailure(error);
        QFile::remove(fileName);
        return false;
    }
}

// At the first start of an installed edition whose disc the user has looked at. When he has gone on with
// another edition since, the settings there are his.
void DropSettingsOfDisc(const QString& userFile, const QString& identifier)
{
    const QString folder = QFileInfo(userFile).path();
    if (!ReadEditionData(folder + u'/' + identifier).installationTime.isEmpty())
        return;
    const QFileInfo other(FindUserFileOfOtherEdition(folder, identifier));
    if (other.isReadable() && other.lastModified() > QFileInfo(userFile).lastModified())
        QFile::remove(userFile);
}

}  // namespace

bool TArvConfigNat::OpenProjectFile(const QString& fileName)
{
    if (fileName.contains(u'?'))
        throw NqException("!!Ungültiger Dateiname übergeben");
    CloseFiles();
    m_isUserFileAway = false;
    const bool isOpen = !fileName.isEmpty() && MountFile({QString()}, fileName);
    m_projectFileName = isOpen ? GetFileNameForKey({}) : QString();
    return isOpen;
}

bool TArvConfigNat::MountFile(const QStringList& prefixes, const QString& fileName)
{
    try {
        m_files.push_back({prefixes, std::make_unique<TArvConfigXMLFast>(fileName)});
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

TArvConfigXMLFast& TArvConfigNat::FileForKey(const QString& key) const
{
    TArvConfigXMLFast* closest = nullptr;
    qsizetype length = -1;
    for (const TMount& mount : m_files)
        for (const QString& prefix : mount.prefixes)
            if (IsAtOrBelow(prefix, key) && prefix.size() > length) {
                closest = mount.file.get();
                length = prefix.size();
            }
    if (!closest)
        throw std::logic_error(
            "Programmfehler: Dem Konfigurationsobjekt wurde noch keine Konfigurationsdatei "
            "zugewiesen");
    return *closest;
}

bool TArvConfigNat::IsReadOnly(bool showMessage) const
{
    if (!HasFiles() || !FileForKey({}).IsReadOnly())
        return false;
    if (showMessage)
        TUserPrompts::Current().Tell(TranslateText("!!Die Konfigurationsdatei ist scheibgeschützt !") +
                                         "\r\n" + TranslateText("!!Es sind keine Änderungen möglich."),
                                     TPromptKind::Information);
    return true;
}

void TArvConfigNat::SetProgVersion(const QString& key, const QString& version)
{
    FileForKey(key).SetProgVersion(version);
}

QString TArvConfigNat::GetUserConfigDir() const
{
    QStringList parts = PartsOfInstallFolder(*this);
    const QString installation = parts.join(u'/');
    parts.prepend(ExcludeTrailingSlash(
        m_isUserFileAway ? GetWritableTempDir() : ReadPersonalDir(GetPersonalFolder(), UseLocalPath())));
    const QString folder = ToDiskPath(parts.join(u'/'));
    if (m_isUserFileAway || HasUserFile(folder))
        return folder;
    const QString last = ReadSettingsFolder(installation);
    return !last.isEmpty() && HasUserFile(last) ? last : folder;
}

QString TArvConfigNat::FindUserFile() const
{
    return FindFileIgnoringCase(GetUserConfigDir() + userFileName);
}

QString TArvConfigNat::CreateUserFile()
{
    const QString installation = PartsOfInstallFolder(*this).join(u'/');
    if (const QString file = FindUserFile(); !file.isEmpty() && !Read(keys::InstallationTime).isEmpty())
        DropSettingsOfDisc(file, Read(keys::CatalogIdentifier));
    QString ofOtherEdition;
    if (FindUserFile().isEmpty()) {
        ofOtherEdition = FindUserFileOfOtherEdition(GetUserConfigDir(), Read(keys::CatalogIdentifier));
        m_isUserFileAway = MustWaitForSettings(ReadSettingsFolder(installation), ofOtherEdition);
    }
    const QString folder = GetUserConfigDir();
    QDir().mkpath(folder);
    const QString fileName = folder + userFileName;
    const bool isMissing = FindFileIgnoringCase(fileName).isEmpty();
    const bool isTakenOver = isMissing && !m_isUserFileAway && TakeSettings(ofOtherEdition, fileName);
    m_userFileCreated = isMissing && !isTakenOver;
    if (isMissing) {
        TArvConfigXMLFast userFile(fileName);
        CompleteUserFile(FileForKey({}), userFile);
        if (!m_isUserFileAway && !ofOtherEdition.isEmpty())  // also when its settings can't be read
            userFile.Write(keys::AwaitsListsOfOtherEdition, true);
    }
    const QString path = FindFileIgnoringCase(fileName);
    if (!path.isEmpty() && IsFileWriteProtected(path))
        ReplaceByOwnCopy(path);
    // The user's file holds the password of his mail account. Writing the file anew keeps its rights.
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
    if (!m_isUserFileAway)
        NoteSettingsFolder(installation, folder);
    return fileName;
}

bool TArvConfigNat::AddMissingUserKeys() { return CompleteUserFile(FileForKey({}), *this); }

TArvConfigXMLFast& TArvConfigNat::FileOfEdition() const { return FileForKey(keys::PriceCountry.key); }

// He may have tried this edition on a new computer before his data were copied there.
void TArvConfigNat::NoteEarlierEditionThatCameLater()
{
    const QString folder = GetUserConfigDir();
    const QDateTime begun = QFileInfo(folder).birthTime();
    const QString identifier = Read(keys::CatalogIdentifier);
    const QString installed =
        TimeOfEdition(folder + u'/' + identifier, Read(keys::CatalogueEdition), Read(keys::InstallationTime));
    if (installed.isEmpty() || !begun.isValid())
        return;
    for (const TEditionData& edition : ListDataOfOtherEditions(folder, identifier)) {
        const QString other = QFileInfo(edition.folder).path();
        const QString file = FindFileIgnoringCase(other + userFileName);
        if (!file.isEmpty() && !edition.installationTime.isEmpty() && edition.installationTime < installed &&
            QFileInfo(other).birthTime() > begun)
            return NoteLateSettings(FileForKey(keys::UserSection), file);
    }
}

void TArvConfigNat::FollowEdition()
{
    NoteEarlierEditionThatCameLater();
    for (const auto follow : {FollowEarlierSettings, ::FollowEdition})
        try {
            follow(FileForKey({}), FileOfEdition());
        } catch (const NqException& error) {  // a full disk: all settings are as before
            LogFailure(error);
        }
}

void TArvConfigNat::UpdateUserFileFromProject()
{
    const TArvConfigXMLFast& project = FileForKey({});
    if (&FileForKey(keys::UserSection) == &project)  // the user has no file
        return;
    TUpdateGuard update(*this);
    for (const QString& section : editionSections) {  // parts of one may lie in two files: each is cleared
        FileOfEdition().CopyKeyFrom(project, ChildKey(keys::UserSection, section));
        CopyKeyFrom(project, ChildKey(keys::UserSection, section));
    }
    update.Commit();
}

bool TArvConfigNat::UseLocalPath() const { return Read(keys::UseLocalPath); }

QString TArvConfigNat::ComputeChecksum(const QString& key, int mode) const
{
    QStringList paths = ReadSubKeyPaths(key);
    paths.removeOne("Pruefsumme");
    if (mode == 0)
        paths.sort();

    // Lists escape their items, so no value can pass for another key.
    const TBuiltInKeys builtIn = GetBuiltInKeys();
    QStringList entries = {builtIn.checksumText};
    for (const QString& path : paths) {
        const QString ownKey = ChildKey(key, path);
        QStringList entry = {path, FindRaw(ownKey).value_or(QString())};
        for (const TAttribute& attribute : ReadAttributes(ownKey))
            entry += {attribute.name, attribute.value};
        entries += JoinListItems(entry);
    }
    const QByteArray content = WideToUtf8(JoinListItems(entries));
    if (mode == 0)
        return EncodeBase64(EncryptWithPassPhrase(content, builtIn.checksumPassPhrase));

    TCrypt crypt;
    crypt.SetKey(builtIn.checksum);
    crypt.SetCipherMode(TCipherMode::ElectronicCodebook);
    return StrToHex(crypt.Encrypt(content));
}

bool TArvConfigNat::VerifyChecksum(const QString& key, const QString& checksumKey) const
{
    return ReadString(checksumKey) == ComputeChecksum(key);
}

bool TArvConfigNat::WriteChecksum(const QString& key, const QString& checksumKey)
{
    WriteString(checksumKey, ComputeChecksum(key));
    return VerifyChecksum(key, checksumKey);
}

QStringList TArvConfigNat::GetPluginNames() const
{
    QStringList names;
    for (int i = 1; i <= GetPluginCount(); ++i)
        names += ReadString(QString("Security\\Plugin\\Plug%1\\PluginName").arg(i));
    return names;
}

std::optional<QString> TArvConfigNat::FindRaw(const QString& key) const
{
    return FileForKey(key).FindRaw(key);
}

void TArvConfigNat::WriteRaw(const QString& key, const QString& raw) { FileForKey(key).WriteRaw(key, raw); }

std::optional<QString> TArvConfigNat::FindAttribute(const QString& key, const QString& name) const
{
    return FileForKey(key).FindAttribute(key, name);
}

QList<TAttribute> TArvConfigNat::ReadAttributes(const QString& key) const
{
    return FileForKey(key).ReadAttributes(key);
}

void TArvConfigNat::WriteAttribute(const QString& key, const QString& name, const QString& value)
{
    FileForKey(key).WriteAttribute(key, name, value);
}

bool TArvConfigNat::KeyExists(const QString& key) const { return FileForKey(key).KeyExists(key); }

QStringList TArvConfigNat::ReadSubKeyNames(const QString& key) const
{
    return FileForKey(key).ReadSubKeyNames(key);
}

void TArvConfigNat::DeleteKey(const QString& key) { FileForKey(key).DeleteKey(key); }

void TArvConfigNat::ClearValue(const QString& key) { FileForKey(key).ClearValue(key); }

bool TArvConfigNat::PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const
{
    return FileForKey(key).PathHasAttributeValue(key, name, value);
}

QString TArvConfigNat::FolderOfKey(const QString& key) const
{
    return m_basePath.isEmpty() ? FileForKey(key).FolderOfKey(key)
                                : ExcludeTrailingSlash(ToNativePath(m_basePath));
}

void TArvConfigNat::BeginUpdate()
{
    try {
        for (const TMount& mount : m_files)
            mount.file->BeginUpdate();
    } catch (...) {
        EndUpdate();
        throw;
    }
}

// A file that cannot be written keeps no other from being written.
void TArvConfigNat::EndUpdate()
{
    std::exception_ptr failure;
    for (const TMount& mount : m_files) {
        try {
            mount.file->EndUpdate();
        } catch (...) {
            failure = std::current_exception();
        }
    }
    if (failure)
        std::rethrow_exception(failure);
}
