/*
 * Reads the entries for additional setup programs from the configuration and runs them one at a
 * time, waiting for each. The list turns an entry's parameters into a command line, but asks the
 * running object through two callbacks what a placeholder stands for and whether a condition
 * holds. RunInstaller checks the requirements, looks for the program and only then starts it.
 * Failures go through LogError, which clears m_isReady, and nothing is started after that unless
 * Open is called again.
 */
#include "installer/setup/external_installers.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/system_checks.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/system_queries.h"

#include <QFileInfo>

namespace {

bool IsOlder(const QString& found, const QString& needed) { return CompareVersionText(found, needed) < 0; }

// Puts the text in quotes for a command line that is split again later, where three quotes stand for one.
QString InQuotes(const QString& text) { return u'"' + ReplaceAll(text, "\"", "\"\"\"") + u'"'; }

}  // namespace

// Number 0 reads below the key that ends in \Install0\; the test for existence needs it without
// the last backslash. The list loads the same object repeatedly, so params has to be emptied here,
// while the other fields are overwritten.
bool TArvExtInstall::LoadFromConfig(const TArvConfig& config, int number)
{
    const QString key = keys::ExternalInstallers + "\\Install" + QString::number(number) + u'\\';
    params.clear();
    if (!config.KeyExists(key.chopped(1)))
        return false;
    InstName = config.ReadMultiSprache(key + "InstName");
    NeedIEVer = config.ReadString(key + "NeedIEVer", "4.0");
    NeedDotNetVer = config.ReadString(key + "NeedDotNetVer");
    NeedJavaVer = config.ReadString(key + "NeedJavaVer");
    NeedBSVer = config.ReadString(key + "NeedBSVer", "Win98");
    NeedAdmin = config.ReadBool(key + "NeedAdmin");
    NeedReboot = config.ReadBool(key + "NeedReboot");
    NoSkip = config.ReadBool(key + "NoSkip", true);
    InstallExe = config.ReadString(key + "InstallExe");
    InstallExePath = config.ReadPath(key + "InstallExe");
    const int count = config.ReadAttributeInt(key + "Params", "Count");
    const auto keyOf = [&](int index) { return key + "Params\\Param" + QString::number(index); };
    // Ends at the first gap, whatever Count says: with a Count of 3 but only Param0 and Param2
    // present, just Param0 is read.
    for (int i = 0; i < count && config.KeyExists(keyOf(i)); ++i) {
        const QString paramKey = keyOf(i);
        const auto text = [&](const QString& name) { return config.ReadAttribute(paramKey, name); };
        if (!text("Value").isEmpty())
            params += {text("Value"), text("Variable"), text("PostValue"), text("Condition")};
    }
    return true;
}

void TArvExtInstList::LoadFromConfig(const TArvConfig& config)
{
    Clear();
    const int count = config.ReadAttributeInt(keys::ExternalInstallers, "Count");
    // One object is reused and copied into the list. Since loading stops at the first missing
    // number, an index in the list is also the number in the configuration.
    TArvExtInstall installer;
    for (int i = 0; i < count && installer.LoadFromConfig(config, i); ++i)
        m_items.push_back(installer);
}

// The pointer leads into the vector, so it is valid only until the next LoadFromConfig or Clear.
const TArvExtInstall* TArvExtInstList::GetItem(int index) const
{
    return index >= 0 && index < Count() ? &m_items.at(size_t(index)) : nullptr;
}

QString TArvExtInstList::BuildCommandLine(const TArvExtInstall& installer) const
{
    QString line;
    if (!OnResolveVariable || !OnCheckCondition)
        return line;
    // A value and its resolved variable are joined without a blank: /S without a variable, then
    // /D= with [InstallFolder], give " /S /D=/opt/cat" if that is the folder.
    for (const TExtInstallParam& param : installer.params)
        if (param.condition.isEmpty() || OnCheckCondition(param.condition))
            line += u' ' + param.value + OnResolveVariable(param.variable);
    return line;
}

TExternalInstallation::TExternalInstallation(TInstCfgList& parameters, TArvExtInstList& installers)
    : m_parameters(parameters),
      m_installers(installers)
{
    m_installers.OnResolveVariable = [this](const QString& text) { return ResolveVariable(text); };
    m_installers.OnCheckCondition = [this](const QString& text) { return CheckCondition(text); };
    connect(&m_runner, &TNqStartExtPrg::AppStarted, this, &TExternalInstallation::InstallerStarted);
    connect(&m_runner, &TNqStartExtPrg::Error, this, [this](int exitCode, const QString& message) {
        // The exit code of a program that did start is its own business.
        if (exitCode == TNqStartExtPrg::NotStarted)
            m_startFailure = message;
    });
    connect(&m_runner, &TNqStartExtPrg::AppFinished, this, [this] { m_isRunning = false; });
}

// The callbacks in the list hold a pointer to this object, and the list may live longer. Once they
// are emptied, BuildCommandLine returns an empty line instead of calling into a destroyed object.
TExternalInstallation::~TExternalInstallation()
{
    m_installers.OnResolveVariable = {};
    m_installers.OnCheckCondition = {};
}

QString TExternalInstallation::NameOf(int index) const
{
    const TArvExtInstall* installer = m_installers.GetItem(index);
    const QString name =
        installer ? installer->InstName.GetText(m_parameters.Value(params::InstSprache)) : QString();
    return name.isEmpty() ? TranslateText("!!Installer ") + QString::number(index + 1) : name;
}

bool TExternalInstallation::MustRun(int index) const
{
    const TArvExtInstall* installer = m_installers.GetItem(index);
    return installer && installer->NoSkip;
}

void TExternalInstallation::Open()
{
    // The earlier failures are read before a new one is added, so that LogError writes both. They
    // don't count for m_isReady, which becomes true whatever the log holds.
    m_log = std::make_unique<TArvConfigXML>(m_parameters.InstallLogFile());
    m_failures.Read(*m_log);
    m_isReady = true;
}

void TExternalInstallation::RunInstaller(int index)
{
    const TArvExtInstall* installer = m_installers.GetItem(index);
    if (!installer)
        return;
    const QString name = NameOf(index);
    CheckVersions(*installer, name);
    if (!CheckSystem(*installer, name))
        return;
    const QString program = LocateInstaller(*installer);
    // m_isReady is tested only after the checks, so that a later installer still gets its missing
    // requirements logged. A failure that the checks above have just logged stops this one as
    // well.
    if (program.isEmpty() || !m_isReady)
        return;

    m_runner.SetAppPathAndName(program);
    m_runner.SetCmdLine(QProcess::splitCommand(m_installers.BuildCommandLine(*installer)));
    m_runner.SetWaitOptions(poNoteExit | poForceExit);
    // Set before Start, because AppFinished clears it and might already come during that call; set
    // afterwards, it could leave the loop below waiting forever.
    m_isRunning = true;
    m_startFailure.clear();
    m_runner.Start();
    // AppFinished ends this loop. Messages are handled meanwhile, so other code of the application
    // can run before this method returns.
    while (m_isRunning)
        LetMessagesThroughUntil([this] { return !m_isRunning; }, std::chrono::milliseconds(200));
    if (!m_startFailure.isEmpty())
        LogError(m_startFailure, program);
    emit InstallerFinished();
}

void TExternalInstallation::LogError(const QString& message, const QString& object)
{
    m_failures.Add(object, message);
    // Before Open there is no log to write to; the failure is then kept in m_failures and this
    // flag alone.
    m_parameters.SetFlag(params::InstError, true);
    if (m_log)
        m_failures.Write(*m_log);
    m_isReady = false;
}

void TExternalInstallation::CheckVersions(const TArvExtInstall& installer, const QString& name)
{
    const QString browser = GetIEVersion();
    if (!browser.contains(installer.NeedIEVer) && browser < installer.NeedIEVer)
        LogMissing("!!Installation benötigt mindestens Internet Explorer in Version", installer.NeedIEVer,
                   name);
    if (IsOlder(GetHighestDotNetVersion(), installer.NeedDotNetVer))
        LogMissing("!!Installation benötigt mindestens .NET-Framework in Version", installer.NeedDotNetVer,
                   name);
    if (IsOlder(JavaRuntimeVersion(), installer.NeedJavaVer))
        LogMissing("!!Installation benötigt mindestens Java in Version", installer.NeedJavaVer, name);
}

// False when the system is too old; the other requirements needn't be checked then.
bool TExternalInstallation::CheckSystem(const TArvExtInstall& installer, const QString& name)
{
    const int newest = WindowsVersionCode();
    int needed = 1;
    while (needed <= newest && WindowsVersionName(needed) != installer.NeedBSVer)
        ++needed;
    if (needed <= newest && WindowsVersionCode() < needed) {
        LogMissing("!!Installation benötigt mindestens folgende Windows Version", installer.NeedBSVer, name);
        return false;
    }
    // This doesn't return false, so the search for the program still follows and may log its own
    // failure. LogError has already cleared m_isReady, so nothing is started.
    if (installer.NeedAdmin && !IsAdminMember())
        LogError("!!Zur Installation sind Adminstratorrechte nötig.", name);
    return true;
}

// The version can't stand behind the message: that is translated when it is shown.
void TExternalInstallation::LogMissing(const QString& message, const QString& version, const QString& name)
{
    LogError(message, version + " (" + name + u')');
}

QString TExternalInstallation::LocateInstaller(const TArvExtInstall& installer)
{
    QStringList folders = {m_parameters.InstallFolder(), m_parameters.MediumFolder()};
    // The preferred folder stands first, the other is the fallback. When starting from the medium,
    // or with CdSatz on, the medium comes before the installation folder.
    if (m_isFromMedium || m_parameters.IsOn(params::CdSatz))
        std::swap(folders[0], folders[1]);
    for (const QString& folder : folders) {
        const QString path = ToDiskPath(folder + u'/' + BackslashesToSlashes(installer.InstallExe));
        // Tested before the file is looked for: a configured path such as ..\other\setup.exe,
        // which leaves the folder, is refused even if that file exists. A refusal ends the whole
        // search.
        if (IsAbsolutePath(installer.InstallExe) || !IsInside(folder, path)) {
            LogError("!!Absoluter Pfad in Konfiguration gefunden", installer.InstallExePath);
            return {};
        }
        if (SafeFileExists(path))
            return path;
    }
    LogError("!!Installer nicht im Verzeichnis gefunden",
             folders[0] + u'/' + BackslashesToSlashes(installer.InstallExe));
    return {};
}

// Of several variables in one text, only the last one is replaced.
QString TExternalInstallation::ResolveVariable(const QString& variable) const
{
    // The folder decides about the quotes, but they go round the whole text: with /opt/My App,
    // [InstallFolder]/data becomes "/opt/My App/data", which splitCommand keeps as one argument.
    const auto path = [](const QString& folder, const QString& text) {
        return folder.contains(u' ') || folder.contains(u'"') ? InQuotes(text) : text;
    };
    // Stays empty when none of the four placeholders occurs, so such a text adds nothing to the
    // command line.
    QString result;
    if (variable.contains("[WLANGUAGE]"))
        result = ReplaceAll(variable, "[WLANGUAGE]", QString::number(WindowsLanguageId()));
    if (variable.contains("[INSTLANGUAGE]"))
        result = ReplaceAll(variable, "[INSTLANGUAGE]", m_parameters.Value(params::InstSprache));
    if (const QString folder = m_parameters.Value(params::ProgramFilesPath);
        variable.contains("[ProgramFilesFolder]"))
        result = path(folder, ReplaceAll(variable, "[ProgramFilesFolder]", folder));
    if (const QString folder = m_parameters.InstallFolder(); variable.contains("[InstallFolder]"))
        result = path(folder, ReplaceAll(variable, "[InstallFolder]", folder));
    return result;
}

// A condition that names neither mode is false, which drops its parameter. An empty one isn't
// passed on to here, as BuildCommandLine accepts it by itself.
bool TExternalInstallation::CheckCondition(const QString& condition) const
{
    if (condition.contains("SELECTMODE=CD"))
        return m_parameters.IsBesideMedium();
    return condition.contains("SELECTMODE=VOLL") && !m_parameters.IsBesideMedium() &&
           !m_parameters.IsNetworkMode();
}

void TExternalInstallation::PrepareStartFromMedium()
{
    m_isFromMedium = true;
    const QString folder = QFileInfo(MakeTempFileNameInSubdir("log", "CD")).path();
    m_parameters.SetInstallParam(params::InstDir, folder);
    TArvConfigXML log(m_parameters.InstallLogFile());
    // Writes an empty list of failures, so that Open finds a log without old ones.
    TInstallFailures().Write(log);
}
