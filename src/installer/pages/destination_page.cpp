/*
 * Asks for the folder of the installation and, where it applies, for that of the user's own data.
 * Prepare fills both fields from the parameters, and MayProceed checks them before the page can be
 * left. CanUse handles one field at a time and leads the user back to the one that was refused.
 * The contents of the destination are looked at only when both folders are usable.
 */
#include "installer/pages/destination_page.h"

#include "configuration/config.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/translation.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/system_queries.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QLineEdit>
#include <utility>

// Nothing else tells a user why his colleagues find no program.
static QString RightsNote()
{
    // The empty string for an administrator is a signal: RefreshTexts hides the label then, and
    // CanUse leaves out the extra paragraph.
    return IsAdminMember()
               ? QString()
               : TranslateText("!!Ohne Administratorrechte wird nur für Sie installiert. Für alle "
                               "Benutzer starten Sie Install als Administrator.");
}

TSelectDestDLg::TSelectDestDLg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Ziel-Ordner wählen"),
      m_explanation(AddText()),
      m_rights(AddText()),
      m_localArea(Named("gb_local", new QWidget)),
      m_localCaption(new QLabel)
{
    SetInfo("!!Wohin soll %s installiert werden?");
    auto* area = new QWidget;
    m_folder = AddFolder(*new QLabel("!!Zielordner"), "edDestDir", *area);
    AddText(
        "!!Um einen anderen Ordner zu wählen, drücken Sie Durchsuchen oder geben Sie im Eingabefeld einen "
        "neuen Ordner an.");
    m_localFolder = AddFolder(*m_localCaption, "ed_local", *m_localArea);
    Content().addStretch();
    AddText("!!Bitte drücken Sie auf Weiter, um das Programm in dem angegebenen Ordner zu installieren.");
}

// Puts the caption above the field and the button beside it. The layouts give the new widgets
// their parents, which then own them. The name also serves the button: "edDestDir" becomes
// "edDestDirBrowse".
QLineEdit* TSelectDestDLg::AddFolder(QLabel& caption, const QString& name, QWidget& area)
{
    auto* edit = Named(name, new QLineEdit);
    SetTextKind(caption, TTextKind::Caption);
    auto* layout = MakeTightLayout<QGridLayout>(&area, Scaled(8));
    layout->addWidget(&caption, 0, 0);
    layout->addWidget(edit, 1, 0);
    // The field is captured as a pointer by value, as the local variable is gone when the button
    // is pressed.
    layout->addWidget(
        MakeButton(name + "Browse", "!!Durchsuchen", this, [this, edit] { BrowseFolder(*edit); }), 1, 1);
    Content().addSpacing(Scaled(8));
    Content().addWidget(&area);
    return edit;
}

void TSelectDestDLg::Prepare()
{
    // The folder of the medium is asked for on every visit. Only when there is none does the flag
    // change, and from the second such visit on the earlier installation is no longer proposed.
    if (!TakeFolderOfMedium(Parameters()) && !std::exchange(m_hasProposed, true))
        TakeFolderOfInstallation(Parameters(), GetConfig());
    m_folder->setText(Parameters().InstallFolder());
    m_localFolder->setText(ExcludeTrailingSlash(Parameters().PersonalFolder()));
    // Hiding the area doesn't exempt its field: MayProceed passes its text to the check all the
    // same.
    m_localArea->setVisible(IsOn(params::UseLocalPath) && !IsOn(params::IsDovrelInstall));
    // What the user has written stays in use where it lies.
    m_localArea->setEnabled(GetConfig().Storage().FindUserFile().isEmpty());
    m_host.SetButtonState(TInstButtonState::AllVisible);
}

void TSelectDestDLg::RefreshTexts()
{
    TInstBaseForm::RefreshTexts();
    m_explanation->setText(
        WithName("!!Das Installationsprogramm wird %s in den folgenden Ordner installieren."));
    m_localCaption->setText(WithName("!!Speicherort für benutzerspezifische Daten des %s"));
    m_rights->setText(RightsNote());
    m_rights->setVisible(!RightsNote().isEmpty());
}

void TSelectDestDLg::BrowseFolder(QLineEdit& edit)
{
    // A cancelled dialog gives no value and leaves the field as it was.
    if (const auto chosen =
            ShowFolderDialog({.title = "!!Ordner wählen", .folder = NearestExistingFolder(edit.text())}))
        edit.setText(ExcludeTrailingSlash(*chosen));
}

bool TSelectDestDLg::CanUse(const TInstParam& param, QLineEdit& edit, const QString& complaint)
{
    if (CheckFolder(Parameters(), param, edit.text()))
        return true;
    // Prepare disables the area, and a child can't be enabled while its parent is disabled, so the
    // area is switched on here. It must come before setFocus, because a disabled field takes no
    // focus.
    edit.parentWidget()->setEnabled(true);  // settings may lie where nobody can write any more
    edit.setFocus();
    // The note concerns only the installation folder, recognised by comparing addresses.
    const QString rights = &edit == m_folder ? RightsNote() : QString();
    const QString reason =
        IsOn(param)
            ? TranslateText("!!In diesem Verzeichnis dürfen Sie nicht schreiben.") + u'\n' + edit.text()
            : TranslateText(complaint) + u'\n' + edit.text() + u'\n' +
                  TranslateText("!!Bitte überprüfen Sie die Laufwerk und Pfadangabe.");
    // An empty field gets the focus but no message; the page still can't be left.
    if (!edit.text().isEmpty())
        ShowInfoMessage(reason + (rights.isEmpty() ? rights : "\n\n" + rights));
    return false;
}

bool TSelectDestDLg::MayProceed()
{
    // The second folder is checked only when the first is accepted, so the user gets one message
    // at a time.
    if (!CanUse(params::InstDir, *m_folder, "!!Installationspfad kann nicht erzeugt werden !") ||
        !CanUse(params::PersonalDir, *m_localFolder,
                "!!Am Speicherort für benutzerspezifische Daten kann nicht geschrieben werden."))
        return false;
    const QString complaint = ComplaintAboutContents(Parameters());
    if (complaint.isEmpty())
        return true;
    m_folder->setFocus();
    ShowInfoMessage(complaint);
    return false;
}
