#include "configuration/config.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/separate_settings.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/dates.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

namespace {

constexpr double currentFileVersion = 1.1;
constexpr TRegistryRoot user = TRegistryRoot::CurrentUser;

QString VariantKey(const QString& variant, const QString& key)
{
    return keys::VariantsSection + u'\\' + variant + u'\\' + key;
}

bool IsValid(const TArvConfigNat& storage, const QString& variantKey)
{
    return storage.PathHasAttributeValue(variantKey, "Valid", "true");
}

void PruneInvalidKeys(IArvConfigNat& tree, const QString& key)
{
    if (tree.ReadAttribute(key, "Valid") == "true")
        return;
    for (const QString& name : tree.ReadSubKeyNames(key))
        PruneInvalidKeys(tree, ChildKey(key, name));
    if (tree.ReadSubKeyNames(key).isEmpty())
        tree.DeleteKey(key);
}

QString VersionText(double version) { return QLocale().toString(version, 'f', 1); }

// Other types of database have no local folder of their own.
const TPathKey* LocalFolderOf(const QString& databaseType)
{
    if (databaseType == "APOLLO")
        return &keys::ApolloLocalFolder;
    return databaseType == "ADSTABLE" ? &keys::AdsTableLocalFolder : nullptr;
}

}  // namespace

bool TArvConfig::OpenProjectFile(const QString& fileName)
{
    const bool isOpen = m_storage.OpenProjectFile(fileName);
    m_hasOwnVariants = false;
    m_localDatabaseDir.clear();
    m_priceFile.clear();
    m_updateDir.clear();
    m_dataVersion = 0;
    NotifyChanged();
    return isOpen;
}

void TArvConfig::MountUserFile()
{
    m_userFileName = m_storage.CreateUserFile();
    // Without the user's file, his settings would land in the project file that all users share.
    if (!m_storage.MountFile({keys::UserSection}, m_userFileName))
        throw NqException(TranslateText("!!Fehler in Datei:") + ' ' + m_userFileName);
    MountSeparateSettings(m_storage);
    m_storage.FollowEdition();
    m_storage.AddMissingUserKeys();
    m_hasOwnVariants = m_storage.IsReadOnly();
}

void TArvConfig::FollowOwnEdition()
{
    if (m_storage.HasFiles() && m_storage.GetFileNameForKey(keys::UserSection) != GetProjectFileName())
        m_storage.FollowEdition();
}

bool TArvConfig::WriteChecksum(const QString& key, const QString& checksumKey)
{
    return m_storage.WriteChecksum(EditKey(key), EditKey(checksumKey));
}

QString TArvConfig::VerifyChecksumWithMessage(const QString& key, const QString& checksumKey) const
{
    const bool isSound = m_storage.VerifyChecksum(key, checksumKey);
    return isSound ? QString() : key + "\r\n" + TranslateText("!!Die Prüfsumme ist fehlerhaft!");
}

int TArvConfig::GetDataVersion() const
{
    if (m_dataVersion < 10)
        m_dataVersion = RoundToNearest(Read(keys::DataVersion) * 10);
    return m_dataVersion;
}

void TArvConfig::SetDataVersion(int tenths)
{
    m_dataVersion = tenths;
    Write(keys::DataVersion, tenths / 10.0);
}

bool TArvConfig::CheckFileVersion(bool ask)
{
    const double version = m_storage.GetFileVersion();
    if (ask && version < currentFileVersion) {
        const QString question = WideFormat(
            TranslateText(
                "!!Die Katalogdatei hat die Version %s soll sie in die Version %s gewandelt werden?"),
            {VersionText(version), VersionText(currentFileVersion)});
        if (TUserPrompts::Current().Ask(question, TPromptKind::Confirmation, PromptYes | PromptNo,
                                        PromptYes) == PromptYes)
            ChangeFileVersion(currentFileVersion);
    }
    if (m_storage.GetFileVersion() <= currentFileVersion)
        return true;
    TUserPrompts::Current().Tell(
        "!!Die Katalogdatei wurde in einem neueren Datenformat erstellt, diese kann mit "
        "diesem Programm nicht verwendet werden. Bitte besorgen Sie sich ein Update",
        TPromptKind::Information);
    return false;
}

void TArvConfig::ChangeFileVersion(double version)
{
    const double before = m_storage.GetFileVersion();
    m_storage.SetFileVersion(version);
    if (m_storage.GetFileVersion() != before)
        ConvertStuecklistenDescription();
}

void TArvConfig::ConvertStuecklistenDescription()
{
    WriteStuecklistenDescription(*GetStuecklistenDescription());
}

void TArvConfig::WriteProgVersion()
{
    m_storage.SetProgVersion(m_hostMode ? QString() : keys::UserSection, GetFileVersion({}));
}

QStringList TArvConfig::GetVariantNames() const { return m_storage.ReadSubKeyNames(keys::VariantsSection); }

void TArvConfig::AddVariant(const QString& name)
{
    if (!GetVariantNames().contains(name))
        m_storage.WriteRaw(ChildKey(keys::VariantsSection, name), {});
}

void TArvConfig::DeleteVariant(const QString& name)
{
    if (!name.isEmpty())
        m_storage.DeleteKey(ChildKey(keys::VariantsSection, name));
}

void TArvConfig::MarkVariantKeyValid(const QString& key, const QString& variant)
{
    if (!variant.isEmpty())
        m_storage.WriteAttribute(VariantKey(variant, key), "Valid", "true");
}

void TArvConfig::PruneInvalidVariantKeys(const QString& key)
{
    TUpdateGuard update(m_storage);
    PruneInvalidKeys(m_storage, key);
    update.Commit();
}

bool TArvConfig::SameKeyContent(const QString& key1, const QString& key2) const
{
    const QList<TAttribute> attributes1 = ReadAttributes(key1);
    const QList<TAttribute> attributes2 = ReadAttributes(key2);
    QStringList names1 = ReadSubKeyNames(key1);
    QStringList names2 = ReadSubKeyNames(key2);
    names1.sort();
    names2.sort();
    return ReadRawData(key1) == ReadRawData(key2) && names1 == names2 &&
           std::is_permutation(attributes1.begin(), attributes1.end(), attributes2.begin(),
                               attributes2.end()) &&
           std::all_of(names1.begin(), names1.end(), [&](const QString& name) {
               return SameKeyContent(ChildKey(key1, name), ChildKey(key2, name));
           });
}

QString TArvConfig::GetCatalogIdentifier(bool withAuxiliary) const
{
    QStringList identifiers = {ReplaceInvalidFileNameChars(Read(keys::CatalogIdentifier))};
    if (withAuxiliary)
        identifiers += Read(keys::AuxiliaryIdentifiers);
    return identifiers.join("\r\n");
}

QString TArvConfig::GetUserDataDir() const
{
    const QString identifier = GetCatalogIdentifier();
    const bool isFolderName = !QStringList{"", ".", ".."}.contains(identifier);
    return m_storage.GetUserConfigDir() + (isFolderName ? u'/' + identifier : QString());
}

QString TArvConfig::GetUpdateDir() const { return m_updateDir.isEmpty() ? GetUserDataDir() : m_updateDir; }

QString TArvConfig::GetDatabaseType() const { return Read(keys::DatabaseType); }

bool TArvConfig::IsDatabaseLocal() const { return GetDatabaseType() == "ADSTABLE"; }

QString TArvConfig::GetLocalDatabaseDir(const QString& defaultFolder) const
{
    if (m_hostMode || m_localDatabaseDir.isEmpty())
        if (const TPathKey* setting = LocalFolderOf(GetDatabaseType()))
            m_localDatabaseDir = ReadPath(setting->key, defaultFolder);
    return m_localDatabaseDir;
}

void TArvConfig::SetLocalDatabaseDir(const QString& folder)
{
    m_priceFile.clear();
    if (!m_hostMode)
        m_localDatabaseDir = ToNativePath(folder);
    else if (const TPathKey* setting = LocalFolderOf(GetDatabaseType()))
        Write(*setting, folder);
}

QString TArvConfig::GetPdfPath() const { return Read(keys::PdfPath); }

void TArvConfig::SetPdfPath(const QString& path) { Write(keys::PdfPath, path); }

bool TArvConfig::IsOrderActive() const { return Read(keys::OrderActive); }

QDate TArvConfig::ReadAttributeDate(const QString& key, const QString& name) const
{
    const QDate date = DateFromYyyymmdd(ReadAttribute(key, name));
    return date.isValid() ? date : QDate::currentDate();
}

void TArvConfig::WriteAttributeDate(const QString& key, const QString& name, const QDate& date)
{
    WriteAttribute(key, name, DateToYYYYMMDD(date));
}

void TArvConfig::NotifyChanged() { m_storage.SetChangeId(NewGuidHex()); }

void TArvConfig::CheckForChanges() const
{
    if (m_descriptionsId == GetChangeId())
        return;
    m_descriptionsId = GetChangeId();
    m_databaseDescriptions.Clear();
    m_partsListDescriptions.Clear();
}

bool TArvConfig::IsUnicodeLogEnabled()
{
    return ReadRegistryDword(user, keys::ProgramRegistryPath, "UnicodeLogFile").value_or(0) != 0;
}

bool TArvConfig::IsTimeStampLogEnabled()
{
    return ReadRegistryDword(user, keys::ProgramRegistryPath, "TimeStampLogFile").value_or(1) != 0;
}

void TArvConfig::SetTimeStampLogFile(bool isOn)
{
    WriteRegistryDword(user, keys::ProgramRegistryPath, "TimeStampLogFile", isOn ? 1 : 0);
}

QString TArvConfig::GetSystemId() const
{
    if (m_hostMode)
        return {};
    const QString path = "SOFTWARE\\Tellmar\\Viewer\\System";
    if (ReadRegistryWideString(user, path, "SystemId").isEmpty())
        WriteRegistryWideString(user, path, "SystemId", NewGuidHex());
    return ReadRegistryWideString(user, path, "SystemId");
}

static bool IsUserKey(const QString& key) { return (key + u'\\').startsWith(keys::UserSection + u'\\'); }

QString TArvConfig::OwnVariantKey(const QString& variant, const QString& key) const
{
    const bool isOwn = m_hasOwnVariants && IsUserKey(key);
    return isOwn ? ChildKey(keys::UserSection, VariantKey(variant, key)) : QString();
}

QString TArvConfig::ReadKey(const QString& key) const
{
    if (ReadVariant.isEmpty())
        return key;
    if (const QString own = OwnVariantKey(ReadVariant, key); !own.isEmpty() && IsValid(m_storage, own))
        return own;
    const QString variantKey = VariantKey(ReadVariant, key);
    return IsValid(m_storage, variantKey) ? variantKey : key;
}

QString TArvConfig::EditKey(const QString& key)
{
    if (EditVariant.isEmpty())
        return key;
    if (const QString own = OwnVariantKey(EditVariant, key); !own.isEmpty()) {
        if (!IsValid(m_storage, own))
            m_storage.WriteAttribute(own, "Valid", "true");
        return own;
    }
    const QString variantKey = VariantKey(EditVariant, key);
    if (!IsValid(m_storage, variantKey))
        MarkVariantKeyValid(key, EditVariant);
    return variantKey;
}

void TArvConfig::WriteFont(const QString& key, const TConfigFont& font)
{
    m_storage.WriteFont(EditKey(key), font);
}

void TArvConfig::WriteRects(const QString& key, const QList<TConfigRect>& rects)
{
    m_storage.WriteRects(EditKey(key), rects);
}

QString TArvConfig::ReadPath(const QString& key, const QString& defaultPath) const
{
    const QString path = m_storage.ReadPath(ReadKey(key), defaultPath);
    if (!IsUserKey(key) || !FindFileIgnoringCase(path).isEmpty())
        return path;
    // A path that the user's file has taken over from the project may name a file beside the project.
    const QString besideProject = ExpandProjectPath(ReadString(key, defaultPath));
    return FindFileIgnoringCase(besideProject).isEmpty() ? path : besideProject;
}

QStringList TArvConfig::ReadPathList(const QString& key) const
{
    return m_storage.ReadPathList(ReadKey(key));
}

void TArvConfig::WritePath(const QString& key, const QString& path)
{
    m_storage.WritePath(EditKey(key), path);
}

void TArvConfig::WritePathList(const QString& key, const QStringList& paths)
{
    m_storage.WritePathList(EditKey(key), paths);
}

void TArvConfig::SetSubKeyNames(const QString& key, const QStringList& names)
{
    m_storage.SetSubKeyNames(EditKey(key), names);
}

std::optional<QString> TArvConfig::FindRaw(const QString& key) const
{
    return m_storage.FindRaw(ReadKey(key));
}

void TArvConfig::WriteRaw(const QString& key, const QString& raw) { m_storage.WriteRaw(EditKey(key), raw); }

std::optional<QString> TArvConfig::FindAttribute(const QString& key, const QString& name) const
{
    return m_storage.FindAttribute(ReadKey(key), name);
}

QList<TAttribute> TArvConfig::ReadAttributes(const QString& key) const
{
    return m_storage.ReadAttributes(ReadKey(key));
}

void TArvConfig::WriteAttribute(const QString& key, const QString& name, const QString& value)
{
    m_storage.WriteAttribute(EditKey(key), name, value);
}

bool TArvConfig::KeyExists(const QString& key) const { return m_storage.KeyExists(ReadKey(key)); }

QStringList TArvConfig::ReadSubKeyNames(const QString& key) const
{
    return m_storage.ReadSubKeyNames(ReadKey(key));
}

void TArvConfig::DeleteKey(const QString& key) { m_storage.DeleteKey(EditKey(key)); }

void TArvConfig::ClearValue(const QString& key) { m_storage.ClearValue(EditKey(key)); }

bool TArvConfig::PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const
{
    return m_storage.PathHasAttributeValue(key, name, value);
}

QString TArvConfig::FolderOfKey(const QString& key) const { return m_storage.FolderOfKey(key); }

void TArvConfig::BeginUpdate() { m_storage.BeginUpdate(); }

void TArvConfig::EndUpdate() { m_storage.EndUpdate(); }

bool IsUserDataTable(const QString& table)
{
    static const QStringList tables = {BESTELL, NOTIZ, BEST_H, PREISE};
    return tables.contains(table);
}
