/*
 * Decides which languages are offered for the viewer, the database, the documents and the
 * installation, and which one is in effect. A stored choice is held against the offered list when
 * it is read, and the first language of the list replaces one that isn't there. In host mode the
 * viewer's language is kept in the user's registry instead of the configuration.
 */
#include "configuration/config.h"
#include "foundation/system/failure_log.h"

#include "configuration/config_keys.h"
#include "configuration/languages.h"
#include "foundation/system/registry.h"
#include "foundation/text/translation.h"

namespace {

const QString hostLanguagePath = keys::ProgramRegistryPath + "\\Sprache";
const QString hostLanguageName = "Akt.Sprache";

// With DE and EN offered, EN stays EN and FR becomes DE. The list must not be empty, since first()
// needs an item.
QString Offered(const QStringList& languages, const QString& code)
{
    return languages.contains(code) ? code : languages.first();
}

}  // namespace

QStringList TArvConfig::GetSelectableLanguages()
{
    QStringList codes;
    for (const TLanguage& language : LanguageTable())
        codes += language.code;
    return codes;
}

bool TArvConfig::OffersWholeTable(bool isWanted) const
{
    // The whole table needs all three: the caller asks for it, the program runs in host mode, and
    // the configured languages aren't enforced. Otherwise the stored list counts.
    return isWanted && m_hostMode && !m_configuredLanguagesOnly;
}

QStringList TArvConfig::GetViewerLanguages(bool wholeTable) const
{
    return OffersWholeTable(wholeTable) ? GetSelectableLanguages() : Read(keys::ViewerLanguages);
}

QStringList TArvConfig::GetInstallLanguages(bool wholeTable) const
{
    return OffersWholeTable(wholeTable) ? GetSelectableLanguages() : Read(keys::InstallLanguages);
}

QStringList TArvConfig::GetDatabaseLanguages() const { return Read(keys::DatabaseLanguages); }

QStringList TArvConfig::GetDocumentLanguages() const { return Read(keys::DocumentLanguages); }

QString TArvConfig::ForceViewerLanguage(const QString& code) const
{
    return Offered(GetViewerLanguages(true), code);
}

QString TArvConfig::ForceInstallLanguage(const QString& code) const
{
    return Offered(GetInstallLanguages(true), code);
}

QString TArvConfig::GetViewerLanguage() const
{
    QString code;
    // The code from the registry is taken as it stands, without a check against the offered
    // languages. Only an empty one becomes DE below.
    if (m_hostMode)
        code = ReadRegistryStringDefault(TRegistryRoot::CurrentUser, hostLanguagePath, hostLanguageName, {});
    else
        code = ForceViewerLanguage(Read(keys::ViewerLanguage));
    return code.isEmpty() ? QString("DE") : code;
}

void TArvConfig::SetViewerLanguage(const QString& code)
{
    if (!m_hostMode)
        Write(keys::ViewerLanguage, code);
    else if (!WriteRegistryValue(TRegistryRoot::CurrentUser, hostLanguagePath, hostLanguageName, code))
        LogFailure("The interface language holds only until the program ends.");
    // Runs also when the registry couldn't be written, so the choice takes effect in the running
    // program.
    SetCurrentLanguage(code);
}

QString TArvConfig::GetDatabaseLanguage() const
{
    // The stored choice isn't changed by this. It counts again once its language is back in the
    // list.
    return Offered(GetDatabaseLanguages(), Read(keys::DatabaseLanguage));
}

void TArvConfig::SetDatabaseLanguage(const QString& code) { Write(keys::DatabaseLanguage, code); }

QString TArvConfig::GetDocumentLanguage() const
{
    return Offered(GetDocumentLanguages(), Read(keys::DocumentLanguage));
}

void TArvConfig::SetDocumentLanguage(const QString& code) { Write(keys::DocumentLanguage, code); }

QString TArvConfig::GetInstallLanguage() const { return ForceInstallLanguage(Read(keys::InstallLanguage)); }

QString TArvConfig::GetInstallViewerLanguage() const
{
    // While no viewer language is stored for the installation, the installation's own language is
    // the default. It still has to be among the viewer's languages, or the first of those is
    // taken.
    return ForceViewerLanguage(ReadString(keys::InstallViewerLanguage.key, GetInstallLanguage()));
}

bool TArvConfig::ShowLanguageFlags() const { return Read(keys::ShowLanguageFlags); }
