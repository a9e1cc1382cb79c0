#include "installer/setup/install_run.h"

#include "database/catalogue_edition.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/command_line.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/network/server_move.h"
#include "installer/setup/after_copy.h"
#include "installer/setup/cd_set_copy.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/disk_check.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/install_errors.h"
#include "installer/setup/install_languages.h"
#include "installer/setup/install_log.h"
#include "installer/setup/installed_places.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/setup_tools.h"
#include "sql/stored_login.h"

namespace {

// As the wizard takes it at its start. But nobody chooses here, so an update keeps that of the installation:
// the menu's entries are named in it, and users have pinned them.
void TakeLanguage(TInstallRun& run)
{
    if (const QString earlier = LanguageOfInstallation(run.parameters.InstallLogFile());
        run.parameters.List(params::AvailLang).contains(earlier))
        ChooseInstallLanguage(run.parameters, earlier);
    TakeLanguageOfMedium(run.parameters);
    const QString wanted = CommandLineSwitchValue("LANGUAGE:").toUpper();
    const bool isOffered =
        ListOfferedLanguages(run.parameters, params::AvailLang, run.languages).contains(wanted);
    run.ChangeLanguage(isOffered ? wanted : run.parameters.Value(params::InstSprache));
}

// Tells why the installation can't go on reading its catalogue from a server. Empty when it can, or has its
// own.
QString ComplaintAboutServer(const TInstallRun& run)
{
    TArvConfig project;
    if (!IsOnServer(run.parameters.InInstallFolder("Arv.nqk"), project) ||
        HasEditionOnServer(run.parameters, run.config))
        return {};
    const QString complaint = TranslateText("!!Dieser Katalog wird von einem Server gelesen. Nur der "
                                            "Installationsassistent kann eine neue Ausgabe "
                                            "dorthin bringen.");
    return ReadLoginInfo(project, project.GetDatabaseType())
               ? complaint
               : complaint + u'\n' +
                     TranslateText("!!Ob sie schon dort ist, kann die Installation nur feststellen, wenn die "
                                   "Anmeldung an der Datenbank gespeichert ist.");
}

QString DescribeSpace(const TDiskCheck& check)
{
    return TranslateText("!!benötigter Speicher zur Installation : ").trimmed() + u' ' + check.Needed() +
           u'\n' + TranslateText("!!freier Speicher auf Ihrem Laufwerk :  ").trimmed() + u' ' + check.Free();
}

// Tells why the installation can't begin. InstallationDone: it can.
TInstallExitCode CheckBeginning(TInstallRun& run)
{
    TInstCfgList& parameters = run.parameters;
    const QString folder = parameters.InstallFolder();
    const auto refuse = [](const QString& reason, TInstallExitCode code, const QString& place) {
        TUserPrompts::Current().Tell(TranslateText(reason) + u'\n' + place, TPromptKind::Error);
        return code;
    };
    const QString noFolder = "!!Installationspfad kann nicht erzeugt werden !";
    if (!IsAbsolutePath(folder))  // "~/Katalog", or one in quotes
        return refuse(noFolder, InstallationFailed, folder);
    if (const QString complaint = ComplaintAboutContents(parameters); !complaint.isEmpty())
        return refuse(complaint, InstallationFailed, folder);
    const auto installed = FindInstalledCatalogue(parameters, run.config, parameters.InstallFolder());
    if (installed.isOther)
        return refuse("!!In diesem Verzeichnis ist schon ein anderer Katalog.", InstallationFailed,
                      installed.description);
    if (const QString complaint = ComplaintAboutServer(run); !complaint.isEmpty())
        return refuse(complaint, InstallationFailed, folder);
    if (const auto fault = FindFaultOfMedium(parameters, run.config))
        return refuse(fault->description, InstallationFailed,
                      fault->file + u'\n' + TranslateText(fault->advice));
    if (const QString newer = DescribeNewerEdition(parameters, run.config, installed); !newer.isEmpty())
        return refuse(newer, InstallationFailed,
                      TranslateText("!!Nur der Installationsassistent kann sie durch die ältere ersetzen.") +
                          u'\n' + folder);
    if (const TDiskCheck check = CheckDiskSpace(parameters, run.config); check.IsShort())
        return refuse("!!Sie haben nicht genügend freien Speicher auf Ihrem Laufwerk!", NotEnoughSpace,
                      check.folder + u'\n' + DescribeSpace(check));
    if (!MakeInstalledFolder(folder))
        return refuse(noFolder, InstallationFailed, folder);
    if (!CanWriteInDirectory(folder))  // nor could the log tell it
        return refuse("!!In diesem Verzeichnis dürfen Sie nicht schreiben.", InstallationFailed, folder);
    return InstallationDone;
}

// A script may expect it in the configured folder.
void TellOfInstallationFound(const TInstCfgList& parameters)
{
    TUserPrompts::Current().Tell(
        TranslateText("!!Das Installationsprogramm hat eine bestehende Installation gefunden !") + u'\n' +
            parameters.InstallFolder(),
        TPromptKind::Information);
}

// Two copies are seldom meant, and the other one keeps its prices.
void TellOfInstallationElsewhere(const TInstallRun& run)
{
    if (SafeFileExists(run.parameters.InInstallFolder("Arv.nqk")))  // this one is updated
        return;
    const TInstalledCatalogue other = FindInstalledToReplace(run.parameters, run.config);
    if (!other.description.isEmpty())
        TUserPrompts::Current().Tell(TranslateText(isInstalledElsewhere) + u'\n' + other.description,
                                     TPromptKind::Information);
}

void TellOfUnsuitablePlace(const TInstCfgList& parameters)
{
    if (const auto warning = FindUnsuitablePlace(parameters))
        TUserPrompts::Current().Tell(TranslateText(warning->description) + u'\n' + warning->folder + u'\n' +
                                         TranslateText(warning->advice),
                                     TPromptKind::Warning);
}

// The files of a network installation are here, but somebody has to choose its server and to log in there.
void TellOfMissingServer(const TInstCfgList& parameters)
{
    if (parameters.IsNetworkMode() && !IsOnServer(parameters.InInstallFolder("Arv.nqk")))
        TUserPrompts::Current().Tell("!!Der Katalog ist auf diesem Computer installiert, nicht auf einem "
                                     "Server. Nur der Installationsassistent kann ihn dorthin bringen.",
                                     TPromptKind::Information);
}

}  // namespace

TInstallRun::TInstallRun(const QString& mediumFolder, const QString& libraryFolder)
    : languages(libraryFolder),
      parameters(mediumFolder)
{
    languages.FileName = "Install_";
    ActivateLanguageLibraries(languages);
}

bool TInstallRun::OpenConfiguration(const QStringList& arguments)
{
    const QString fileName = FindInstallConfiguration(parameters.MediumFolder(), arguments);
    return !fileName.isEmpty() && config.OpenProjectFile(fileName);
}

void TInstallRun::ReadParameters()
{
    installers.LoadFromConfig(config);
    SetSystemInstallParams(parameters);
    ReadInstallConfig(parameters, config, false);
}

void TInstallRun::ChangeLanguage(const QString& code)
{
    ChooseInstallLanguage(parameters, code);
    SetCurrentLanguage(WideUpperCase(code));
    ReadInstallConfig(parameters, config, true);
}

QString FindInstallConfiguration(const QString& folder, const QStringList& arguments)
{
    QString found;
    for (const QString& fileName : QStringList{"Install.cfg", "ARV.NQK"})
        if (const QString path = ToDiskPath(folder + u'/' + fileName); SafeFileExists(path))
            found = path;
    for (const QString& argument : arguments.mid(1))
        if (SafeFileExists(argument))
            found = QDir().absoluteFilePath(ToDiskPath(argument));
    return found;
}

std::optional<int> UnattendedMode(const QStringList& arguments)
{
    for (const QString& argument : arguments.mid(1))
        if (IsIntegerText(argument))
            return argument.toInt();
    return std::nullopt;
}

std::unique_ptr<TInstallWork> MakeCopying(TInstallRun& run)
{
    if (run.parameters.IsOn(params::CdSatz))
        return std::make_unique<TCdSetCopy>(run.parameters, run.config);
    return std::make_unique<TMediumCopy>(run.parameters, run.config);
}

void FinishCopying(TInstCfgList& parameters, const TArvConfig& config, const TInstallWork& copying)
{
    if (!copying.HasBegun())  // another one may be at work in the folder
        return;
    TAfterCopy finish(parameters, config);
    if (copying.HasReplacedProject())
        finish.Run();
    else if (!copying.IsUpdate())
        finish.MakeRemovable();
    const QString mark = GetUnfinishedUpdateFile(parameters.InstallFolder());
    if (copying.HasBroughtAll()) {
        finish.RemoveDataOnMedium();
        QFile::remove(mark);
    } else {
        QFile::resize(mark, 0);  // viewers don't wait for this process any more
    }
}

TInstallExitCode RunUnattended(TInstallRun& run, int mode,
                               const std::function<void(TInstallWork& copying)>& onCopying)
{
    TInstCfgList& parameters = run.parameters;
    const int number = mode == unattendedWithProgress ? 0 : mode;
    if (number >= 0 && number <= 2)
        parameters.SetInstallParam(params::SelectMode, InstModes()[number].name, QString::number(number));
    const bool isFoundElsewhere =
        !TakeFolderOfMedium(parameters) && TakeFolderOfInstallation(parameters, run.config);
    TakeLanguage(run);
    const TSharedFiles shared(parameters);  // the check makes the folder
    if (const TInstallExitCode code = CheckBeginning(run); code != InstallationDone)
        return code;
    TellOfUnsuitablePlace(parameters);
    if (isFoundElsewhere)
        TellOfInstallationFound(parameters);
    else
        TellOfInstallationElsewhere(run);
    const bool staysOnServer = IsOnServer(parameters.InInstallFolder("Arv.nqk"));
    if (staysOnServer)
        parameters.SetInstallParam(params::SelectMode, "NETZWERK", "2");
    const std::unique_ptr<TInstallWork> copying = MakeCopying(run);
    if (onCopying)
        onCopying(*copying);
    const bool isCopied = copying->Run();
    FinishCopying(parameters, run.config, *copying);
    if (staysOnServer && isCopied)
        StayOnServer(parameters, copying->ServerLogin());
    else if (staysOnServer && copying->HasBegun())
        TServerMove(parameters, copying->ServerLogin()).ReturnToServer();
    parameters.SetFlag(params::StartAfterInst, true);
    if (!parameters.IsOn(params::InstError)) {
        TellOfMissingServer(parameters);
        for (const QString& note : {DescribeUnexpectedPlace(parameters), DescribeNeededMedium(parameters)})
            if (!note.isEmpty())
                TUserPrompts::Current().Tell(note, TPromptKind::Information);
        const QStringList incomplete = parameters.List(params::IncompleteDocuments);
        if (!incomplete.isEmpty())
            TUserPrompts::Current().Tell(DescribeIncompleteDocuments(incomplete), TPromptKind::Warning);
        return FindMissingDocuments(parameters, run.config).isEmpty() ? InstallationDone : DocumentsMissing;
    }
    if (!copying->IsAborted())  // the user knows, or was told which disc is missing
        TUserPrompts::Current().Tell(DescribeInstallErrors(parameters).join(u'\n'), TPromptKind::Error);
    return copying->HasFilledDisk() ? NotEnoughSpace : InstallationFailed;
}
