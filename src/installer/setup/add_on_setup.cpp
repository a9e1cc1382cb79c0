#include "installer/setup/add_on_setup.h"

#include "configuration/config.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/processes.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/acrobat_programs.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/system_queries.h"

#include <QFileInfo>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

QString FoundVersion(int version)
{
    return WideFormat(TranslateText("!!Die Version %d des Acrobat / Readers wurde gefunden."), {version});
}

}  // namespace

TAddOnSetup::TAddOnSetup(TInstCfgList& parameters, const TArvConfig& config)
    : m_parameters(parameters),
      m_config(config)
{}

// Keeps the failures of earlier pages in the log.
TAddOnResult TAddOnSetup::Run()
{
    TArvConfigXML log(m_parameters.InstallLogFile());
    m_failures.Read(log);
    TAddOnResult result = TAddOnResult::FailedSeriously;
    if (HasBrowser()) {
        result = Install();
    } else {
        m_failures.Add(" ", BrowserIsMissing());
        m_parameters.SetFlag(params::InstError, true);
    }
    m_failures.Write(log);
    return result;
}

QString TAddOnSetup::SetupFolder() const
{
    const QString folder = m_parameters.Value(params::AcrobatDir);
    return m_parameters.IsOn(params::CdSatz) ? m_parameters.InInstallFolder(folder)
                                             : ToDiskPath(m_parameters.MediumFolder() + u'/' + folder);
}

QString TAddOnSetup::SetupFile(const QString& language) const
{
    return ToDiskPath(SetupFolder() + u'/' + language + SetupSuffix());
}

QString TAddOnSetup::FindSetupLanguage() const
{
    const QString language = WideLowerCase(m_parameters.Value(params::InstSprache));
    for (const QString& path : ListFiles(SetupFolder(), u'*' + SetupSuffix()))
        if (WideLowerCase(QFileInfo(path).fileName().left(2)) == language)
            return language;
    return "en";
}

bool TAddOnSetup::ControlAvailable()
{
    if (CanCreateControl())
        return true;
    RegisterControl();
    return CanCreateControl();
}

bool TAddOnSetup::TellIfAdministratorIsNeeded() const
{
    const QString version = m_parameters.Value(params::WinVersion);
    if ((version != "5.0" && version != "5.1") || IsAdminMember())
        return false;
    const QStringList lines = {
        TranslateText("!!Zur Installation sind Adminstratorrechte nötig."),
        TranslateText("!!Zum Nachinstallieren rufen Sie bitte das Setup als Administrator"),
        TranslateText("!!im Verzeichnis \\Adobe auf.")};
    TUserPrompts::Current().Tell(lines.join("\r\n"), TPromptKind::Information);
    return true;
}

QString TAcrobatSetup::GetControlServerPath() const
{
    const QString path = GetComServerPath("PDF.PdfCtrl.1", "InprocServer32");
    return path.isEmpty() ? GetComServerPath("PDF.PdfCtrl.5", "InprocServer32") : path;
}

QString TAcrobatSetup::BrowserIsMissing() const
{
    return "!!Der Acrobat Reader benötigt mindestens Internet Explorer 4 (Active X)";
}

void TAcrobatSetup::RegisterControl()
{
    const QFileInfo file(ToNativePath(GetControlServerPath()));
    try {
        RegisterComServer(file.path(), file.fileName());
    } catch (const NqException& error) {
        TUserPrompts::Current().Tell(error.Text(), TPromptKind::Error);
        m_parameters.SetFlag(params::InstError, true);
    }
}

void TAcrobatSetup::RunAlone()
{
    InstallAcrobat(true);
    InstallArvLinkPlugIn(m_parameters.MediumFolder());
    for (int i = 0; i < m_failures.Objects().size(); ++i)
        TUserPrompts::Current().Tell(
            TranslateText(m_failures.Messages()[i]) + "\r\n" + m_failures.Objects()[i], TPromptKind::Error);
}

TAddOnResult TAcrobatSetup::Install()
{
    const TStart start = InstallAcrobat(false);
    if (start == TStart::Started)
        WaitForControl();
    InstallArvLinkPlugIn(m_parameters.MediumFolder());
    if (start == TStart::NotNeeded)
        return TAddOnResult::AlreadyWorks;
    if (ControlAvailable())
        return TAddOnResult::Installed;
    m_failures.Add(" ", "!!Timeout: Active X (Com) des Acrobat nicht verfügbar");
    if (start == TStart::Refused)
        return TAddOnResult::Failed;
    m_parameters.SetFlag(params::InstError, true);
    return TAddOnResult::FailedSeriously;
}

// The setup ends by itself; what counts is that the control is registered. The user may give up waiting.
void TAcrobatSetup::WaitForControl()
{
    while (!m_isAborted && GetControlServerPath().isEmpty()) {
        QEventLoop pause;
        QTimer::singleShot(200ms, &pause, &QEventLoop::quit);
        LetMessagesThroughUntilQuit(pause);
    }
}

TAcrobatSetup::TStart TAcrobatSetup::InstallAcrobat(bool asks)
{
    if (!AcceptsVersion())
        return TStart::NotNeeded;
    const QString language = FindSetupLanguage();
    if (!ControlAvailable())
        return StartSetup(language);
    const QString question =
        FoundVersion(AcrobatMajorVersion()) + "\r\n" + TranslateText("!!Wollen sie fortfahren?");
    return asks && TUserPrompts::Current().Ask(question, TPromptKind::Confirmation, PromptOk | PromptCancel,
                                               PromptOk) == PromptOk
               ? StartSetup(language)
               : TStart::NotNeeded;
}

bool TAcrobatSetup::AcceptsVersion()
{
    const int needed = m_config.Read(keys::AcrobatVersion);
    int found = AcrobatMajorVersion();
    if (found < 0)
        found = ReaderMajorVersion();
    if (!m_config.Read(keys::TestsAcrobatVersion) || found < 0 || found >= needed)
        return true;
    const QStringList lines = {
        FoundVersion(found),
        WideFormat(TranslateText("!!Zur Anzeige der Dokumente wird die Version %d benötigt"), {needed}),
        {},
        TranslateText("!!Deinstallieren Sie die bestehene Version und starten Sie die Installation neu")};
    m_wantsToEnd = TUserPrompts::Current().Ask(lines.join("\r\n"), TPromptKind::Confirmation,
                                               PromptOk | PromptIgnore, PromptOk) == PromptOk;
    return !m_wantsToEnd;
}

TAcrobatSetup::TStart TAcrobatSetup::StartSetup(const QString& language)
{
    const QString setup = SetupFile(language);
    if (!SafeFileExists(setup)) {
        m_failures.Add(setup, "!!Datei nicht gefunden");
        return TStart::Missing;
    }
    if (TellIfAdministratorIsNeeded())
        return TStart::Refused;
    try {
        StartProcess(setup);
        return TStart::Started;
    } catch (const NqException& error) {
        m_failures.Add(setup, error.Text());
        return TStart::Missing;
    }
}

QString TSvgSetup::GetControlServerPath() const
{
    return GetComServerPath("Adobe.SVGCtl.3", "InprocServer32");
}

QString TSvgSetup::BrowserIsMissing() const { return "!!Mindestens Internet Explorer 4 wird benötigt"; }

void TSvgSetup::RegisterControl()
{
    const QFileInfo file(ToNativePath(GetControlServerPath()));
    try {
        RegisterComServer(file.path(), file.fileName());
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

TAddOnResult TSvgSetup::Install()
{
    TAddOnResult result = TAddOnResult::AlreadyWorks;
    if (InstallSvgViewer()) {
        result = ControlAvailable() ? TAddOnResult::Installed : TAddOnResult::Failed;
        if (result == TAddOnResult::Failed)
            m_failures.Add(" ",
                           "!!Timeout: Active X (Com) des Adobe SVG Viewers nicht verfügbar. Es können evt. "
                           "keine SVG-Zeichnungen angezeigt werden");
    }
    if (m_isAborted)
        m_failures.Add(" ", "!!Abbruch durch Anwender.");
    return result;
}

bool TSvgSetup::InstallSvgViewer()
{
    if (ControlAvailable())
        return false;
    QString setup = SetupFile(FindSetupLanguage());
    if (!SafeFileExists(setup))
        setup = SetupFile("en");
    if (!SafeFileExists(setup)) {
        m_failures.Add(setup, "!!Datei nicht gefunden");
    } else if (!TellIfAdministratorIsNeeded()) {
        try {
            StartProcessAndWait(setup);
        } catch (const NqException& error) {
            m_failures.Add(setup, error.Text());
        }
    }
    return true;
}
