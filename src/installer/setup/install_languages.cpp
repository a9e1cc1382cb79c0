#include "installer/setup/install_languages.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/language_libraries.h"
#include "foundation/text/text.h"
#include "installer/setup/bigger_ini_file.h"

QStringList ListOfferedLanguages(const TInstCfgList& parameters, const TInstParam& list,
                                 const TNqLPluginManager& languages)
{
    QStringList codes = parameters.List(list);
    languages.RemoveUnavailableLanguages(codes);
    return codes;
}

void ChooseInstallLanguage(TInstCfgList& parameters, const QString& code)
{
    parameters.SetInstallParam(params::InstSprache, code);
    const bool isAlone = parameters.IsOn(params::IsDovrelInstall) && !parameters.IsOn(params::CdSatz);
    const bool isSynchronised = parameters.IsOn(params::SyncSprachen) &&
                                parameters.List(params::AvailLangViewer).contains(code, Qt::CaseInsensitive);
    if (isAlone || isSynchronised)
        parameters.SetInstallParam(params::InstViewerSprache, code);
}

void TakeLanguageOfMedium(TInstCfgList& parameters)
{
    const QString code = ReadIniValue(parameters.MediumFolder() + "/INSTALL.INI", "LANGUAGE", "VIEWER");
    if (!code.isEmpty())
        ChooseInstallLanguage(parameters, WideUpperCase(code));
}

void ProposeLanguageOfUser(TInstCfgList& parameters, const TArvConfig& config)
{
    QString userFile = config.Storage().FindUserFile();
    if (userFile.isEmpty())
        userFile = FindUserFileOfOtherEdition(config.Storage().GetUserConfigDir(),
                                              config.Read(keys::CatalogIdentifier));
    if (userFile.isEmpty() || !parameters.Value(params::LanguageOfUser).isEmpty())
        return;
    try {
        const QString language =
            config.ForceViewerLanguage(TArvConfigXMLFast(userFile).ReadString(keys::ViewerLanguage.key));
        parameters.SetInstallParam(params::LanguageOfUser, language);
        parameters.SetInstallParam(params::InstViewerSprache, language);
    } catch (const NqException& error) {  // the viewer tells what is wrong with the file
        LogFailure(error);
    }
}

void StoreLanguageOfUser(const TInstCfgList& parameters, TArvConfig& config)
{
    const QString former = parameters.Value(params::LanguageOfUser);
    if (former.isEmpty() || parameters.ViewerLanguage() == former)
        return;
    const QString language = parameters.ViewerLanguage();
    TArvConfigXMLFast userFile(config.Storage().CreateUserFile());
    TUpdateGuard batch(userFile);
    userFile.Write(keys::ViewerLanguage, language);
    if (config.GetDatabaseLanguages().contains(language))
        userFile.Write(keys::DatabaseLanguage, language);
    if (config.GetDocumentLanguages().contains(language))
        userFile.Write(keys::DocumentLanguage, language);
    batch.Commit();
}
