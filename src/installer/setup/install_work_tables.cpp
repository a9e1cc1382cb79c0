/*
 * Carries the user's notes and orders across an installation in two phases. SaveUserTables copies
 * them into a work folder; FinishUserTables, which needs that to have run, later puts the copy
 * into the tables of the new project and replaces the user's file. Between them, m_savedTables
 * holds the folder of the copy and m_putsTablesAside says that the old file goes to the backup
 * instead. Where saving fails, the user decides whether to go on without a copy.
 */
#include "installer/setup/install_work.h"

#include "configuration/config.h"
#include "database/transfer/table_conversion.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/setup_tools.h"

namespace {

const QString tablesNotSaved = "!!Ihre Notizen und Bestellungen können nicht gesichert werden.";
const QString putsAside = "!!Möchten Sie trotzdem installieren? Die bisherigen Notizen und "
                          "Bestellungen kommen dann in den Ordner \"Backup\".";
const QString takesEarlierState =
    "!!Möchten Sie trotzdem installieren? Sie haben dann wieder die Notizen und Bestellungen, die vor dem "
    "Umzug auf den Server hier waren. Was seitdem dort geschrieben wurde, fehlt.";

std::unique_ptr<TProgressPrompt> ShowTableProgress(const QString& text, bool canBeCancelled = false)
{
    return TUserPrompts::Current().StartProgress(
        TranslateText(text) + "\r\n" + TranslateText("!!Der Vorgang kann einige Minuten in Anspruch nehmen"),
        canBeCancelled);
}

}  // namespace

bool TInstallWork::SaveUserTables()
{
    // A missing or damaged project is replaced; the tables can be read without it.
    const bool hasProject = SafeFileExists(ProjectFile()) && TArvConfig().OpenProjectFile(ProjectFile());
    // Without a usable project here, the one of the medium stands in as the way to the tables.
    const QString project = hasProject ? ProjectFile() : m_config.Storage().GetProjectFileName();
    const auto prompt = m_isUpdate ? ShowTableProgress("!!Lokale Tabellen werden gesichert.", true) : nullptr;
    TTableProgressEvent progress;
    if (prompt)
        progress = [this, show = ShowIn(*prompt)](int current, int total, const QString& text) {
            // A cancelled prompt and RequestAbort end in the same flag. Once it is set, show isn't
            // called again.
            m_isAborted = m_isAborted || !show(current, total, text);
            return !m_isAborted;
        };
    return SaveTablesOf(project, progress);
}

// Of another one; the next edition of the same takes them over.
bool TInstallWork::AreTablesOfRemovedCatalogue() const
{
    const QString folder = QFileInfo(m_userTables->ProjectOfRemoved()).path();
    return FindInstalledCatalogue(m_parameters, m_config, folder).isOther;
}

// Calls itself at most once more: the second call gets the medium's project, which isn't on a
// server, so hasEarlierState is false there and the remaining offer is to put the tables aside.
bool TInstallWork::SaveTablesOf(const QString& project, const TTableProgressEvent& progress)
{
    const QString medium = m_config.Storage().GetProjectFileName();
    const bool areOnServer = IsOnServer(project);
    try {
        m_userTables->MakeWorkFolder();
        // Decided before anything is read. True with an empty m_savedTables makes FinishUserTables
        // mark the shipped rows and move the old file to the backup.
        m_putsTablesAside = AreTablesOfRemovedCatalogue();
        if (m_putsTablesAside)
            return true;
        if (areOnServer)
            m_userTables->ReadLocalAttachments(medium, progress);
        m_savedTables = m_userTables->BackupUserTables(project, progress);
        // The backup may also come back without an exception after an abort, so the flag decides.
        return !m_isAborted;
    } catch (const NqException& error) {
        // An abort isn't a failure to save, so it asks nothing and records nothing.
        if (m_isAborted)
            return false;
        // Tables on a server can leave an older local file behind. It is offered if the medium's
        // own project isn't on a server too.
        const bool hasEarlierState =
            areOnServer && !IsOnServer(medium) && SafeFileExists(m_userTables->UserFile());
        const QString question = TranslateText(tablesNotSaved) + "\r\n" + TranslateText(error.Text()) +
                                 "\r\n\r\n" + TranslateText(hasEarlierState ? takesEarlierState : putsAside);
        if (TUserPrompts::Current().Ask(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) !=
            PromptYes) {
            Fail(m_userTables->UserFile(), tablesNotSaved);
            return false;
        }
        // The user has agreed to the older state, so the local file is now saved like that of a
        // local catalogue.
        if (hasEarlierState)
            return SaveTablesOf(medium, progress);
        m_putsTablesAside = true;
        return true;
    }
}

// While the files were copied, viewers may have written on.
void TInstallWork::SaveUserTablesAgain(const TTableProgressEvent& progress)
{
    // An empty result or an error leaves m_savedTables as it was, so the copy from the first phase
    // is restored.
    try {
        if (const QString saved =
                m_userTables->BackupUserTables(ProjectFile(), progress, !m_parameters.IsNetworkMode());
            !saved.isEmpty())
            m_savedTables = saved;
    } catch (const NqException& error) {  // the server doesn't answer any more, so the first copy counts
        LogFailure(error);
    }
}

bool TInstallWork::FinishUserTables()
{
    try {
        // The new project may still wait under its other name; if it doesn't, the one in place is
        // used.
        const QString project = SafeFileExists(NewProjectFile()) ? NewProjectFile() : ProjectFile();
        if (m_savedTables.isEmpty()) {
            m_userTables->MarkShippedRows(project);
        } else {
            const auto prompt = ShowTableProgress("!!Lokale Tabellen werden konvertiert.");
            // Has to come before RestoreUserTables, because it may change m_savedTables.
            if (m_userTables->AreSavedFromServer())
                SaveUserTablesAgain(ShowIn(*prompt));
            m_userTables->RestoreUserTables(project, m_savedTables, ShowIn(*prompt));
        }
        if (m_putsTablesAside)
            m_userTables->PutUserFileAside(ToNativePath(m_parameters.Value(params::BackupPath)));
        // Set before the user's file is replaced, so that a run killed in between leaves the mark
        // behind.
        MarkAsUnfinished();
        m_userTables->ReplaceUserFile();
        return true;
    } catch (const NqException& error) {
        // Fail gets a fixed text for the user, so the cause itself goes into the failure log.
        LogFailure(error);
        Fail(
            m_userTables->UserFile(),
            "!!Ihre Notizen und Bestellungen wurden nicht übernommen. Sie sind unverändert in dieser Datei.");
        return false;
    }
}
