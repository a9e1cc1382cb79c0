// TAddOnSetup: checks whether a viewer of another maker works, and runs its setup from the medium if not.
// Documents and SVG drawings have viewers of our own, so both are found working unless somebody says
// otherwise.
#pragma once

#include "foundation/system/system_checks.h"
#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"

#include <functional>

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

    std::function<bool()> HasBrowser = [] { return IsIEVersionAtLeast("4.71"); };  // for the control
    std::function<bool()> CanCreateControl = [] { return true; };

    TAddOnResult Run();           // failures go into the install log
    virtual void RunAlone() = 0;  // runs the setup without writing the install log
    void RequestAbort() { m_isAborted = true; }
    virtual bool WantsToEnd() const { return false; }  // the user wants to remove an old version first
    virtual bool CanBeAborted() const { return true; }

    bool ControlAvailable();  // registers the control when it isn't registered yet
    virtual QString GetControlServerPath() const = 0;
    // The language of the setup program: that of the installer when there is a setup in it, else "en".
    QString FindSetupLanguage() const;

protected:
    virtual QString SetupSuffix() const = 0;  // what follows the language in the name of the setup program
    virtual QString BrowserIsMissing() const = 0;
    virtual TAddOnResult Install() = 0;
    virtual void RegisterControl() = 0;

    QString SetupFolder() const;
    QString SetupFile(const QString& language) const;  // its path, also when the file is missing
    bool TellIfAdministratorIsNeeded() const;

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;
    TInstallFailures m_failures;
    bool m_isAborted = false;
};

class TAcrobatSetup : public TAddOnSetup
{
public:
    using TAddOnSetup::TAddOnSetup;

    void RunAlone() override;
    QString GetControlServerPath() const override;
    bool WantsToEnd() const override { return m_wantsToEnd; }

private:
    enum class TStart
    {
        NotNeeded,
        Started,
        Missing,
        Refused  // without an administrator
    };

    QString SetupSuffix() const override { return "_acrosetup.exe"; }
    QString BrowserIsMissing() const override;
    TAddOnResult Install() override;
    void RegisterControl() override;
    TStart InstallAcrobat(bool asks);
    bool AcceptsVersion();
    TStart StartSetup(const QString& language);
    void WaitForControl();

    bool m_wantsToEnd = false;
};

class TSvgSetup : public TAddOnSetup
{
public:
    using TAddOnSetup::TAddOnSetup;

    void RunAlone() override { InstallSvgViewer(); }
    bool CanBeAborted() const override { return false; }  // the page waits for the end of the setup program
    QString GetControlServerPath() const override;

private:
    QString SetupSuffix() const override { return "_svgview.exe"; }
    QString BrowserIsMissing() const override;
    TAddOnResult Install() override;
    void RegisterControl() override;
    bool InstallSvgViewer();  // false when there was nothing to do
};
