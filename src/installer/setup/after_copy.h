// TAfterCopy: what follows the copying: shortcuts, the entry of the uninstaller, the catalogue's own
// settings.
#pragma once

#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"
#include "installer/setup/shortcuts.h"

class TArvConfig;

class TAfterCopy
{
public:
    TAfterCopy(TInstCfgList& parameters, const TArvConfig& config);

    void Run();  // failures are recorded in the install log
    // The settings of a user who starts the catalogue from the medium.
    void PrepareStartFromMedium();

private:
    void WriteUninstallSection();
    void MakeShortcut(const QString& logKey, const std::function<QString()>& make);
    TShellLinkInfo BuildLinkInfo(const QString& fileName, const QString& shortcutName,
                                 bool hasCatalogueIcon) const;
    TShellLinkInfo ProgramLink() const;
    QString MakeProgramLink();
    QString MakeUninstallLink();
    QString CatalogueIcon() const;
    QString UninstallKeyName() const;
    TSpecialFolder GroupFolder();
    void WriteProjectSettings();
    void HandOverLanguage();

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;
    bool m_isDovrel;
    TArvConfigXML* m_log = nullptr;
    TInstallFailures m_failures;
};
