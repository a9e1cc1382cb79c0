/*
 * Leads through three steps: the export folder with the update password, the type of the database,
 * and the settings of its engine. GoOn checks and saves the first two, and Finish saves the last
 * one, then connects to see what the server holds. Depending on that, it asks the user, logs in
 * again for filling and creates an empty database, or leaves a filled one for the import. The
 * wizard closes with ModalOk only when all of this has worked.
 */
#include "installer/network/network_wizard.h"

#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "dialogs/configure_forms.h"
#include "dialogs/database_settings_page.h"
#include "dialogs/stored_login_dialog.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "installer/network/database_transfer.h"
#include "installer/network/database_type_page.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/form_building.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QFileInfo>
#include <QFormLayout>

bool ShowNetworkInstallWizard(const TArvSession& session, TNqForm& owner, QString& exportFolder,
                              QString& agreedCatalogue)
{
    TFormInstOptionenWizard wizard(session, &owner, exportFolder);
    // Unless the wizard ends with ModalOk, the caller's folder and agreed catalogue stay as they
    // were. A user who kept a newer edition gets an exception with the reason instead of a plain
    // false.
    if (wizard.ShowModal() != ModalOk) {
        if (wizard.KeepsNewerEdition())
            throw NqException(newerEditionStays);
        return false;
    }
    exportFolder = wizard.ExportFolder();
    agreedCatalogue = wizard.AgreedCatalogue();
    return true;
}

TFormInstOptionenWizard::TFormInstOptionenWizard(const TArvSession& session, TNqForm* owner,
                                                 const QString& exportFolder)
    : TTamselWizardOptForm(session, owner),
      m_exportFolder(exportFolder),
      m_typePage(new TFormInstOptDBAll(GetSession(), this)),
      m_enginePage(new TFormOptDBSpezial(GetSession(), this)),
      m_pages(new TWizardPages(*this)),
      m_finish(MakeButton("btnFinish", "!!Fertigstellen", this, &TFormInstOptionenWizard::Finish))
{
    SetCaption("!!Netzwerkinstallation konfigurieren");
    GetConfig().Storage().IsReadOnly(true);  // tells the user
    m_pages->AddPage("tshSelectConfigFile", "!!Netzwerkinstallation konfigurieren", MakeFolderStep());
    m_pages->AddPage("tshDBAll", "!!Datenbank allgemein:", m_typePage);
    m_pages->AddPage("tshDBSpecial", "!!Datenbank Eigenschaften:", m_enginePage);
    m_pages->SetLastStep(*m_finish);
    connect(m_pages, &TWizardPages::PageShown, this, &TFormInstOptionenWizard::UpdateButtons);
    connect(m_pages, &TWizardPages::BackClicked, this,
            [this] { m_pages->ShowPage(m_pages->CurrentPage() - 1); });
    connect(m_pages, &TWizardPages::NextClicked, this, &TFormInstOptionenWizard::GoOn);

    // The order counts: LoadSettings reads LocalTypesForbidden and clears the choice, and
    // SelectUsable then makes a new one. Read-only is what lets the page report to this wizard.
    m_typePage->LocalTypesForbidden = true;
    m_typePage->SetReadOnly(true);
    m_typePage->LoadSettings();
    m_typePage->SelectUsable();
    resize(Scaled(680), Scaled(560));
    // Comes after the connections above, so that PageShown reaches UpdateButtons for the first
    // page too.
    m_pages->ShowPage(FolderStep);
}

QWidget* TFormInstOptionenWizard::MakeFolderStep()
{
    m_folder = Named("edtExport", new TNqFileNameEdit(TFileEditKind::Folder));
    m_folder->setText(m_exportFolder);
    m_folder->request.title = "!!Export-Verzeichnis";
    connect(m_folder, &TNqFileNameEdit::OnBeforeDialogExecute, this,
            &TFormInstOptionenWizard::LendFolderToDialog);
    connect(m_folder, &TNqFileNameEdit::OnAfterDialogExecute, this, [this] {
        // QDir::rmdir removes only an empty folder, so one that was filled meanwhile stays. The
        // name is cleared in the same step, so that it isn't used a second time.
        if (!m_madeFolder.isEmpty())
            QDir().rmdir(std::exchange(m_madeFolder, {}));
    });
    m_hasPassword = Named("Gbx_um", new QCheckBox("!!Updatemanager über Passwort freischalten"));
    m_password = Named("ed_Password_in", new QLineEdit);
    m_password->setEchoMode(QLineEdit::Password);
    // An unchecked box that is set to false sends no toggled signal, so the field has to start
    // disabled. A stored true enables it through the connection below.
    m_password->setEnabled(false);
    connect(m_hasPassword, &QCheckBox::toggled, m_password, &QWidget::setEnabled);
    m_hasPassword->setChecked(GetConfig().Read(keys::WithUpdatePassword));
    m_password->setText(GetConfig().ReadEncryptedString(keys::UpdatePassword));

    auto* protection = Named("Pan_Um", new QWidget);
    auto* rows = MakeTightLayout<QFormLayout>(protection, styleSpacing);
    rows->addRow(m_hasPassword);
    rows->addRow("!!Bitte konfigurieren Sie ein Passwort ", m_password);
    // Only hidden: SaveFolderStep still writes both values back.
    protection->setHidden(!GetConfig().Read(keys::WithUpdates));
    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    layout->addWidget(MakeSectionCaption("!!Export-Verzeichnis"));
    layout->addWidget(m_folder);
    layout->addSpacing(Scaled(16));
    layout->addWidget(protection);
    layout->addStretch();
    return page;
}

// Creates the folder for the folder dialog, which begins there and shows only folders that exist.
void TFormInstOptionenWizard::LendFolderToDialog()
{
    const QString folder = m_folder->text();
    // Only a folder that was really made here is noted. One that existed before is never removed
    // after the dialog, even when it is empty.
    if (!folder.isEmpty() && !QFileInfo::exists(folder) && QDir().mkpath(folder))
        m_madeFolder = folder;
}

void TFormInstOptionenWizard::UpdateButtons()
{
    const int step = m_pages->CurrentPage();
    const bool hasNext = step < EngineStep;
    // The first step has only the way on, the second has both ways, and the third has the way back
    // and the finish button.
    m_pages->SetWays(step > FolderStep, hasNext);
    m_finish->setEnabled(!hasNext);
    // Comes after SetWays, as on this page the next button also depends on the chosen type.
    if (step == TypeStep)
        SetCanContinue(m_typePage->CanContinue());
}

void TFormInstOptionenWizard::SetCanContinue(bool canContinue)
{
    // The type page also reports while another step is shown, as when the constructor loads it.
    // That is ignored here, and UpdateButtons asks again when the page appears.
    if (m_pages->CurrentPage() == TypeStep)
        m_pages->NextButton().setEnabled(canContinue);
}

bool TFormInstOptionenWizard::ValidatePage()
{
    bool isOk = true;
    QStringList messages;
    if (m_pages->CurrentPage() == FolderStep) {
        const QString project = GetConfig().GetProjectFileName();
        if (project.isEmpty() || !CanCreateFile(project))
            messages += TranslateText("!!Bitte wählen Sie einen gültigen Dateinamen");
    } else if (m_pages->CurrentPage() == TypeStep) {
        // An unusable type stops the user without a message; its next button is disabled anyway.
        isOk = m_typePage->CanContinue();
    } else {
        m_enginePage->Validate(isOk, messages);
    }
    if (!messages.isEmpty())
        ShowErrorMessage(messages.join("\r\n"));
    return isOk && messages.isEmpty();
}

void TFormInstOptionenWizard::GoOn()
{
    if (!ValidatePage())
        return;
    if (m_pages->CurrentPage() == FolderStep) {
        SaveFolderStep();
    } else {
        // Saved first, so that the engine page loads its settings for the type that was just
        // chosen.
        m_typePage->Save();
        m_enginePage->LoadSettings();
        m_enginePage->SetDialogOptions(false, false, true);
    }
    m_pages->ShowPage(m_pages->CurrentPage() + 1);
}

void TFormInstOptionenWizard::SaveFolderStep()
{
    m_exportFolder = ExcludeTrailingSlash(m_folder->text());
    TArvConfig& config = GetConfig();
    // Both values are written under one guard and take effect together with Commit.
    TUpdateGuard update(config);
    config.Write(keys::WithUpdatePassword, m_hasPassword->isChecked());
    config.WriteEncryptedString(keys::UpdatePassword, m_password->text(), 1);
    update.Commit();
}

void TFormInstOptionenWizard::Finish()
{
    if (!ValidatePage())
        return;
    // The connection below uses the configuration, so the engine's settings must be saved before
    // it.
    if (!m_enginePage->Save())
        return;
    GetDbs().Reconnect(TOpenFor::Looking);
    // A missing database is no error here, as it can be created. Any other failure to connect
    // leaves the wizard open, so that the settings can be corrected.
    const bool isMissing = GetDbs().GetDataBase().IsMissing();
    if (!isMissing && !GetDbs().IsConnected())  // the user knows why
        return;
    // HasRows is asked only when the database exists.
    const bool isNew = isMissing || !HasRows(GetDbs());
    if (isNew && ShowMessageDialog("!!Soll die Datenbank jetzt erzeugt werden?", TPromptKind::Confirmation,
                                   PromptYes | PromptNo, PromptYes) != ModalYes) {
        GetDbs().SetConnected(false);
        // A no to creating the database ends the whole wizard, while a failure further below
        // leaves it open for another try.
        return SetModalResult(ModalCancel);
    }
    // The rows are looked for again, since MayFillDatabase may have logged in as a user who sees
    // more. If there are some, nothing is created and the catalogue stays in use until the import.
    const bool isDone =
        MayFillDatabase(isNew) && ConfirmStoredLogin(GetDbs()) && (HasRows(GetDbs()) || CreateDatabase());
    GetDbs().SetConnected(false);
    if (isDone)
        SetModalResult(ModalOk);
}

// A catalogue that is there serves its viewers until the import replaces it. The same edition stays.
bool TFormInstOptionenWizard::MayFillDatabase(bool seemsNew)
{
    TArvDbs& dbs = GetDbs();
    // Reset for each try, or an earlier refusal would still count after the user has chosen
    // another database.
    m_keepsNewerEdition = false;
    if (!seemsNew && HoldsThisEdition(dbs))
        return true;
    // A database that seems new is not asked about yet. If the login for filling then finds a
    // catalogue, LogInToReplaceCatalogue asks. The agreed text stays between tries, so a second
    // click on the finish button doesn't repeat the same question.
    const bool mayReplace = seemsNew || MayReplaceCatalogue(dbs, m_agreedCatalogue);
    if (mayReplace && LogInToReplaceCatalogue(dbs, m_agreedCatalogue))
        return true;
    // Read only while connected, as the login may have failed. ShowNetworkInstallWizard makes its
    // exception from this when the user then cancels.
    m_keepsNewerEdition = dbs.IsConnected() && HoldsNewerEdition(dbs);
    return false;
}

bool TFormInstOptionenWizard::CreateDatabase()
{
    try {
        return CreateNewDatabase(GetDbs(), GetConfig().GetDataVersion());
    } catch (const NqException& error) {
        // Told here and turned into false, so that Finish still closes the connection and the
        // wizard stays open.
        ShowErrorMessage(error.Text());
        return false;
    }
}
