#include "installer/setup/install_languages.h"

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
