// Setup programs of others that come with a catalogue: what the configuration says of them, and running them.
#pragma once

#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"
#include "installer/setup/program_runner.h"

#include <functional>

class TArvConfig;

struct TExtInstallParam  // a part of the command line
{
    QString value;
    QString variable;
    QString postValue;  // not used
    QString condition;
};

struct TArvExtInstall
{
    TArvMultiSprache InstName;
    QString NeedIEVer;
    QString NeedDotNetVer;
    QString NeedJavaVer;
    QString NeedBSVer;
    bool NeedAdmin = false;
    bool NeedReboot = false;
    bool NoSkip = false;
    QString InstallExe;      // as it is stored
    QString InstallExePath;  // as the configuration reads a path
    QList<TExtInstallParam> params;

    bool LoadFromConfig(const TArvConfig& config, int number);  // false when there is no such entry
};

class TArvExtInstList
{
public:
    std::function<QString(const QString& variable)> OnResolveVariable;
    std::function<bool(const QString& condition)> OnCheckCondition;

    void LoadFromConfig(const TArvConfig& config);
    int Count() const { return int(m_items.size()); }
    const TArvExtInstall* GetItem(int index) const;  // none for an unknown one
    void Clear() { m_items.clear(); }
    // Joins the parameters that apply, with a blank before the first one. Empty while the two functions above
    // are not set.
    QString BuildCommandLine(const TArvExtInstall& installer) const;

private:
    std::vector<TArvExtInstall> m_items;
};

// TExternalInstallation: runs the installers that the user has chosen, one after the other. The first failure
// keeps all later ones from being started; their requirements are still checked and logged.
class TExternalInstallation : public QObject
{
    Q_OBJECT

public:
    TExternalInstallation(TInstCfgList& parameters, TArvExtInstList& installers);
    ~TExternalInstallation() override;

    QString NameOf(int index) const;  // in the installer's language, else "Installer 1"
    bool MustRun(int index) const;    // the user can't deselect it

    void Open();  // opens the install log with its earlier failures; call it before RunInstaller
    void RunInstaller(int index);               // returns when it has ended
    bool IsReady() const { return m_isReady; }  // nothing has failed yet

    // Makes a temporary installation folder with a new install log.
    void PrepareStartFromMedium();
    bool IsFromMedium() const { return m_isFromMedium; }

signals:
    void InstallerStarted();
    void InstallerFinished();

private:
    void LogError(const QString& message, const QString& object);
    void LogMissing(const QString& message, const QString& version, const QString& name);
    void CheckVersions(const TArvExtInstall& installer, const QString& name);
    bool CheckSystem(const TArvExtInstall& installer, const QString& name);
    QString LocateInstaller(const TArvExtInstall& installer);  // empty when it may not or can't be run
    QString ResolveVariable(const QString& variable) const;
    bool CheckCondition(const QString& condition) const;

    TInstCfgList& m_parameters;
    TArvExtInstList& m_installers;
    TNqStartExtPrg m_runner;
    std::unique_ptr<TArvConfigXML> m_log;
    TInstallFailures m_failures;
    QString m_startFailure;
    bool m_isReady = false;
    bool m_isRunning = false;
    bool m_isFromMedium = false;
};
