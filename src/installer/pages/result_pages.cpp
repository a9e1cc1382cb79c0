/*
 * Ends the installer with one of two pages, one for success and one for failure. Both leave the
 * user no way but out, and their Prepare works out the texts from the parameters; the failure page
 * also asks the host's TInstallRun how far the work got. The success page additionally passes on
 * whether the program is to start when the installer closes, and stores the user's language in
 * StartWork.
 */
#include "installer/pages/result_pages.h"

#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "installer/network/server_move.h"
#include "installer/pages/error_details_window.h"
#include "installer/setup/install_errors.h"
#include "installer/setup/install_languages.h"
#include "installer/setup/installed_places.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QCheckBox>

namespace {

// The full set of buttons comes first and Back and Next are taken out after it; in the other order
// AllVisible would bring them back.
void LeaveOnlyExit(TInstHost& host)
{
    host.SetButtonState(TInstButtonState::AllVisible);
    host.SetButtonState(TInstButtonState::BackVisible, false);
    host.SetButtonState(TInstButtonState::NextVisible, false);
    host.SetButtonState(TInstButtonState::CancelIsMainStep);
}

// An empty note hides its label, so that no gap stays between the paragraphs around it.
void ShowNote(QLabel& label, const QString& note)
{
    label.setText(TranslateText(note));
    label.setHidden(note.isEmpty());
}

// Used by both pages: for success with incomplete documents, and for a failure that concerns
// nothing but the move to the server.
const QString isUsable = "!!Das Programm ist installiert und kann benutzt werden.";

}  // namespace

TInstgoodDLg::TInstgoodDLg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Installation abschließen"),
      m_startsProgram(Named("cb1", new QCheckBox("!!Programm sofort starten"))),
      m_result(AddText())
{
    SetInfo("!!Die Installation ist abgeschlossen.");
    SetTextKind(*m_result, TTextKind::Headline);
    AddText("!!Sie können das Programm starten.");
    m_place = AddText();
    m_medium = AddText();
    m_incompleteDocuments = AddText();
    Content().addSpacing(Scaled(24));
    // Whoever installs as root for another user gets no check box, just the advice to use the
    // menu. Prepare relies on this hidden state as well.
    const bool isForAnother = IsRootForAnotherUser();
    AddText(
        isForAnother
            ? QString("!!Bitte starten Sie es über das Menü. Von hier aus liefe es als Administrator, und "
                      "Ihre Bestelllisten und Notizen lägen bei ihm.")
            : QString("!!Möchten Sie das Programm nach Verlassen der Installation sofort starten, "
                      "markieren Sie bitte das Auswahlfeld und drücken Sie auf Beenden."));
    Content().addWidget(m_startsProgram);
    m_startsProgram->setHidden(isForAnother);
    Content().addStretch();
    // The page has no StoreChoices, so a change goes to the parameters and the host at once.
    connect(m_startsProgram, &QCheckBox::toggled, this, [this](bool isChecked) {
        Parameters().SetFlag(params::StartAfterInst, isChecked);
        m_host.SetStartOnClose(isChecked);
    });
}

void TInstgoodDLg::Prepare()
{
    LeaveOnlyExit(m_host);
    m_startsProgram->setChecked(IsOn(params::StartAfterInst) && !m_startsProgram->isHidden());
    // Told to the host directly, since toggled stays silent when the tick doesn't change: with the
    // parameter off and the box already clear, the handler above wouldn't run.
    m_host.SetStartOnClose(m_startsProgram->isChecked());
    ShowNote(*m_place, DescribeUnexpectedPlace(Parameters()));
    ShowNote(*m_medium, DescribeNeededMedium(Parameters()));
    const QStringList incomplete = Parameters().List(params::IncompleteDocuments);
    // Incomplete documents don't make the installation a failure, but the headline then says that
    // the program can be used instead of calling the result correct.
    m_result->setText(
        TranslateText(incomplete.isEmpty() ? "!!Die Software wurde korrekt installiert." : isUsable));
    ShowNote(*m_incompleteDocuments, DescribeIncompleteDocuments(incomplete));
}

void TInstgoodDLg::StartWork()
{
    // The installation is already done here, so an NqException while storing the language is shown
    // as a message and goes no further.
    try {
        StoreLanguageOfUser(Parameters(), GetConfig());
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
    }
}

// Members are initialised in the order of their declaration, so the header decides in which order
// AddText creates result, reason and explanation. Moving them there would change the order of the
// paragraphs.
TInstBadDLg::TInstBadDLg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Installation fehlerhaft"),
      m_result(AddText()),
      m_reason(Named("Reason", AddText())),
      m_explanation(Named("Explanation", AddText()))
{
    SetInfo("!!Die Installation ist abgeschlossen.");
    SetTextKind(*m_result, TTextKind::Headline);
    m_result->setForegroundRole(QPalette::BrightText);
    AddText("!!Versuchen Sie es nach Beseitigung der Ursachen nochmals!");
    m_place = Named("Place", AddText());
    Content().addSpacing(Scaled(24));
    AddText(
        "!!Nähere Angaben zu dem aufgetretenen Fehler finden Sie unter Details. Falls Sie Unterstützung des "
        "Katalogherstellers in Anspruch nehmen, schicken Sie bitte die Fehlerlogdatei Errorinst.log mit. "
        "Diese "
        "Datei kann unter Details erstellt werden.");
    // The details window is created anew on each click and lives until ShowModal returns, so it is
    // built from the parameters as they are at that moment.
    Content().addWidget(MakeButton("ElPopupButton1", "!!Details", this,
                                   [this] { TFinst_ErrorDetails(*this, Parameters()).ShowModal(); }),
                        0, Qt::AlignLeft);
    Content().addStretch();
}

void TInstBadDLg::Prepare()
{
    LeaveOnlyExit(m_host);
    // Keeps the host from starting the program after a failure, even if StartAfterInst is set.
    m_host.SetStartOnClose(false);
    const TInstallRun& run = m_host.Run();
    const QString incorrect = "!!Die Software wurde nicht korrekt installiert.";
    const QString nothing = "!!Es wurde nichts installiert.";
    const QString willFail =
        "!!Ein Fehler ist während der Installation aufgetreten oder Sie haben den Installationsvorgang "
        "abgebrochen. Das Programm wird nicht wie vorgesehen funktionieren.";
    const QString keepsEarlier =
        "!!Die bisherige Ausgabe des Katalogs ist noch installiert und kann benutzt werden.";
    const QString isUnchanged =
        "!!Die Installation hat nicht begonnen. Wenn der Katalog schon installiert war, ist er unverändert.";
    const QString hasNotMoved = "!!Der Katalog wurde nicht auf den Server gebracht.";
    // hasMoved is tested first and outranks hasBegun: when the catalogue didn't get to the server,
    // the installation before that did succeed, and the explanation below says that the program is
    // usable.
    m_result->setText(TranslateText(!run.hasMoved ? hasNotMoved : run.hasBegun ? incorrect : nothing));
    const QString reason = DescribeLastInstallError(Parameters());
    // Set just as it is returned, without TranslateText, which ShowNote would apply.
    m_reason->setText(reason);
    m_reason->setHidden(reason.isEmpty());
    // Goes from the mildest outcome to the worst. A run that has moved and begun but keeps no
    // earlier edition ends at willFail; one that never began ends at isUnchanged, whatever
    // keepsEarlierEdition says.
    m_explanation->setText(TranslateText(!run.hasMoved             ? isUsable
                                         : !run.hasBegun           ? isUnchanged
                                         : run.keepsEarlierEdition ? keepsEarlier
                                                                   : willFail));
    ShowNote(*m_place, DescribeUnexpectedPlace(Parameters()));
}
