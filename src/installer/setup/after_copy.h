// TAfterCopy: what follows the copying: shortcuts, the entry of the uninstaller, the catalogue's own
// settings.
#pragma once

#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"
#include "installer/setup/shortcuts.h"

#include <QDateTime>
#include <functional>

class TArvConfig;

class TAfterCopy
{
public:
    TAfterCopy(TInstCfgList& parameters, const TArvConfig& config);

    void Run();            // what fails is recorded in the install log
    void MakeRemovable();  // half a first installation: only what removes it
    // A finished installation beside the medium has no use for the data that an earlier one has brought.
    void RemoveDataOnMedium() const;
    // Writes the settings for a user who starts the catalogue from the medium.
    void PrepareStartFromMedium();

private:
    void UpdateLog(const std::function<void(TArvConfigXML& log)>& update);
    void WriteUninstallSection(TArvConfigXML& log, bool isComplete);
    void MakeShortcuts(TArvConfigXML& log);
    void MakeShortcut(TArvConfigXML& log, const QString& key, const std::function<QString()>& make);
    bool MustKeepMenu(const TArvConfigXML& log) const;
    bool LeadsElsewhere(const QString& linkFile) const;
    bool MustKeepName(const QString& linkFile) const;
    bool TakeNameOfEarlierEdition(const TShellLinkInfo& info, TSpecialFolder folder) const;
    QString MakeLink(TShellLinkInfo info, TSpecialFolder folder) const;
    TShellLinkInfo BuildLinkInfo(const QString& fileName, const QString& shortcutName) const;
    TShellLinkInfo BuildProgramLink() const;
    TShellLinkInfo BuildManualLink() const;
    QString MakeProgramShortcut();
    void MakeLinkFile(TArvConfigXML& log);
    QString MakeUninstallShortcut();
    QString CatalogueIcon() const;
    QString CatalogueFolder(const QString& name) const;  // installed, or on the medium
    QString UninstallKeyName() const;
    bool StartsWithProjectSelection() const;

    void PrepareProjects(const TArvConfigXML& log);
    void WriteProjectSettings(const QString& projectFile);
    void HandOverLanguage();
    void Attempt(const QString& object, const std::function<void()>& step);

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;
    bool m_isDovrel;
    bool m_isUpdate = false;
    bool m_keepsMenu = false;
    QDateTime m_time = QDateTime::currentDateTime();
    QString m_age;  // what GetAgeOfEdition tells
    TSpecialFolder m_groupFolder = TSpecialFolder::Programs;
    TInstallFailures m_failures;
};
