// TAddOnSetup: checks whether a viewer of another maker works, and runs its setup from the medium if not.
// Documents and SVG drawings have viewers of our own, so both are found working unless somebody says
// otherwise.
#pragma once

#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"

class TArvConfig;

enum class TAddOnResult
{
    AlreadyWorks,
    Installed,
    Failed,          // the wizard goes on
    FailedSeriously  // the failure pages follow
};

class TAddOnSetup
{
public:
    TAddOnSetup(TInstCfgList& parameters, const TArvConfig& config);
    virtual ~TAddOnSetup() = default;

    std::function<bool()> CanCreateControl = [] { return true; };

    // All that happens between two looks at the page's buttons. Failures go into the install log.
    virtual TAddOnResult Run() = 0;
    virtual void RunAlone() = 0;  // without the log
    void RequestAbort() { m_isAborted = true; }

    bool ControlAvailable();
    virtual QString GetControlServerPath() const = 0;
    QString FindSetupLanguage() const;  // that of the installer when there is a setup for it, else "en"

protected:
    QString SetupFolder() const;
    QString SetupFile(const QString& language) const;  // "de_acrosetup.exe"
    virtual QString SetupSuffix() const = 0;
    virtual void RegisterControl() = 0;
    bool LacksAdministrator();  // then the user has been told
    void OpenLog();
    void WriteLog();

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;
    TInstallFailures m_failures;
    std::unique_ptr<TArvConfigXML> m_log;
    bool m_isAborted = false;
    bool m_hasStartedSetup = false;
};

class TAcrobatSetup : public TAddOnSetup
{
public:
    using TAddOnSetup::TAddOnSetup;

    TAddOnResult Run() override;
    void RunAlone() override;
    QString GetControlServerPath() const override;
    bool WantsToEnd() const { return m_wantsToEnd; }  // the user will remove an old version first

private:
    QString SetupSuffix() const override { return "_acrosetup.exe"; }
    void RegisterControl() override;
    bool InstallAcrobat(bool asks);
    bool AcceptsVersion();
    void StartSetup(const QString& language);
    void WaitForControl();

    bool m_lacksAdministrator = false;
    bool m_wantsToEnd = false;
};

class TSvgSetup : public TAddOnSetup
{
public:
    using TAddOnSetup::TAddOnSetup;

    TAddOnResult Run() override;
    void RunAlone() override { InstallSvgViewer(); }
    QString GetControlServerPath() const override;

private:
    QString SetupSuffix() const override { return "_svgview.exe"; }
    void RegisterControl() override;
    void InstallSvgViewer();
    void StartSetup(const QString& language);
};
