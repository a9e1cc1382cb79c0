/*
 * Examines the system before the installation and decides whether it may start. Prepare locks the
 * buttons and shows placeholders; StartWork then calls CheckSystem, which fills the labels,
 * collects open questions in m_questions and tells whether Next may be enabled. The questions are
 * put only in MayProceed, when the user wants to go on. So a fault of the medium or a lack of
 * space blocks the page, while doubtful findings are left to the user's answer.
 */
#include "installer/pages/disk_check_page.h"

#include "configuration/config.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/disk_check.h"
#include "installer/setup/install_errors.h"
#include "installer/setup/installed_places.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/setup_tools.h"
#include "interface/forms/waiting.h"

#include <QFormLayout>
#include <QScopeGuard>
#include <QStorageInfo>

namespace {

// This text and the next two are still untranslated keys, as they are created before the program's
// main function runs. ShowResult translates them when they are shown.
const QString leavingServer =
    "!!Diese Installation liest ihren Katalog von einem Server. Mit der gewählten Installationsart "
    "arbeitet sie danach allein, ohne die Notizen, Bestellungen und Preise der anderen. Wenn sie auf dem "
    "Server bleiben soll, gehen Sie zurück und wählen Sie \"Netzwerk\".";

const QString replacingOther =
    "!!Wenn Sie ihn dort ersetzen wollen, gehen Sie zurück, und wählen Sie dieses Verzeichnis. Sonst haben "
    "Sie danach beide. Ihre Bestelllisten und Notizen kommen beim ersten Start mit: Löschen Sie das alte "
    "Verzeichnis nicht vorher.";

const QString besideThatOfAdministrator =
    "!!Dort kann ihn nur der Administrator aktualisieren. Wenn Sie jetzt installieren, haben Sie daneben "
    "einen eigenen. Ihre Bestelllisten und Notizen kommen beim ersten Start mit.";

// An empty result means that there is nothing to ask; CheckSystem removes such entries from its
// list.
QString QuestionAboutDocuments(const QStringList& missing)
{
    return missing.isEmpty() ? QString()
                             : DescribeIncompleteDocuments(missing) + "\n\n" +
                                   TranslateText("!!Möchten Sie trotzdem installieren?");
}

}  // namespace

TVolCheckDLG::TVolCheckDLG(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!Systemanalyse"),
      m_drive(new QLabel),
      m_free(new QLabel),
      m_needed(new QLabel),
      m_warning(MakeParagraph()),
      m_reason(MakeParagraph()),
      m_headline(MakeParagraph()),
      m_explanations({MakeParagraph(), MakeParagraph(), MakeParagraph()})
{
    SetInfo("!!Haben Sie genügend freie Speicherkapazität auf ihrem System?");
    auto* values = new QFormLayout;
    values->setHorizontalSpacing(Scaled(24));
    values->addRow(new QLabel("!!Laufwerk "), m_drive);
    values->addRow(new QLabel("!!freier Speicher auf Ihrem Laufwerk :  "), m_free);
    values->addRow(new QLabel("!!benötigter Speicher zur Installation : "), m_needed);
    Content().addLayout(values);
    Content().addSpacing(Scaled(24));
    SetTextKind(*m_warning, TTextKind::Headline);
    m_warning->setForegroundRole(QPalette::BrightText);
    m_reason->setContentsMargins(0, 0, 0, Scaled(16));
    // The warning and its reason have labels of their own, so they can stay visible above whatever
    // result is shown below them.
    for (QLabel* label : {m_warning, m_reason, m_headline})
        Content().addWidget(label);
    for (QLabel* explanation : std::as_const(m_explanations))
        Content().addWidget(explanation);
    Content().addStretch();
}

void TVolCheckDLG::Prepare()
{
    m_host.SetButtonState(TInstButtonState::AllVisible);
    // Locked until StartWork is through: Back and Cancel then return in any case, Next only when
    // the check allows it.
    for (const TInstButtonState button :
         {TInstButtonState::NextEnabled, TInstButtonState::BackEnabled, TInstButtonState::CancelEnabled})
        m_host.SetButtonState(button, false);
    // Provisional: CheckSystem replaces it with the drive of the folder that the check really
    // measured.
    m_drive->setText(DiskOf(Parameters().InstallFolder()).rootPath());
    for (QLabel* value : {m_free, m_needed})
        value->setText(TranslateText("!!in Arbeit!"));
    // Removes a warning left from an earlier visit, since the user may have chosen another folder
    // meanwhile.
    ShowWarning(std::nullopt);
    ShowResult("!!Das Installationsprogramm untersucht Ihr System!", TTextKind::Second, {});
}

// Without a warning both labels are hidden and keep their old text, which is replaced before they
// are shown again.
void TVolCheckDLG::ShowWarning(const std::optional<TPlaceWarning>& warning)
{
    m_warning->setVisible(warning.has_value());
    m_reason->setVisible(warning.has_value());
    if (!warning)
        return;
    m_warning->setText(TranslateText(warning->description));
    m_reason->setText(warning->folder + u'\n' + TranslateText(warning->advice));
}

void TVolCheckDLG::ShowResult(const QString& headline, TTextKind kind, const QStringList& explanations)
{
    SetTextKind(*m_headline, kind);
    m_headline->setText(TranslateText(headline));
    // A list may be shorter than the three labels: value(i) gives an empty string past its end, so
    // one explanation fills the first label and clears the other two. A fourth entry would not be
    // shown.
    for (int i = 0; i < m_explanations.size(); ++i)
        m_explanations[i]->setText(TranslateText(explanations.value(i)));
}

void TVolCheckDLG::StartWork()
{
    const auto cursor = CreateWaitCursor();
    // A guard, so that Back and Cancel come back on every way out, even when the check throws. The
    // user can then still correct the entries or leave.
    const auto letGo = qScopeGuard([this] {
        m_host.SetButtonState(TInstButtonState::BackEnabled);
        m_host.SetButtonState(TInstButtonState::CancelEnabled);
    });
    // Lets the placeholders from Prepare appear before the check occupies the thread.
    ProcessMessagesAndIdle();
    const bool mayBegin = CheckSystem();
    ProcessMessagesAndIdle();  // the last clicks on buttons that were disabled
    if (mayBegin) {
        m_host.SetButtonCaption(TInstButton::Next, "!!Start");
        m_host.SetButtonState(TInstButtonState::NextEnabled);
    }
}

// Stops at the first answer other than Yes, so a No to the first of two questions spares the user
// the second and keeps the page open. With no questions the result is true at once. No is the
// default answer.
bool TVolCheckDLG::MayProceed()
{
    return std::ranges::all_of(std::as_const(m_questions), [](const QString& question) {
        return TUserPrompts::Current().Ask(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) ==
               PromptYes;
    });
}

// Returns false only for a faulty medium or too little space. Whatever is found after these two
// checks is shown, but doesn't lock Next.
bool TVolCheckDLG::CheckSystem()
{
    // Emptied before the early returns, so that no question from an earlier visit survives.
    m_questions.clear();
    const TDiskCheck check = CheckDiskSpace(Parameters(), GetConfig());
    // Filled in before the checks can end the method, so the figures for the drive are also
    // visible beside an error.
    m_drive->setText(DiskOf(check.folder).rootPath());
    m_free->setText(check.Free());
    m_needed->setText(check.Needed());
    if (const auto fault = FindFaultOfMedium(Parameters(), GetConfig())) {
        ShowResult(fault->description, TTextKind::Error, {fault->file, fault->advice});
        return false;
    }
    const QString correction =
        "!!Wenn Sie eine andere Installationsart bzw. in ein anderes Installationsverzeichnis "
        "installieren wollen, gehen Sie zurück und korrigieren Sie Ihre Eingaben.";
    if (check.IsShort()) {
        QStringList advice = {
            "!!Wählen Sie bitte die Installationsart CD oder installieren Sie das Programm im Netzwerk.",
            "!!Beachten Sie bitte, daß bei der Installationsart CD die CD-ROM immer eingelegt sein muss, "
            "wenn Sie mit dem Programm arbeiten wollen."};
        // The advice to choose CD makes sense only when that mode is offered and not yet selected.
        // If the list lacks "CD", or "CD" is the current mode, the general hint to go back
        // replaces both lines.
        if (!Parameters().List(params::InstallModi).contains("CD") ||
            Parameters().Value(params::SelectMode) == "CD")
            advice = {correction};
        ShowResult("!!Sie haben nicht genügend freien Speicher auf Ihrem Laufwerk!", TTextKind::Error,
                   advice);
        return false;
    }
    // Only a hint, which doesn't influence the return value.
    ShowWarning(FindUnsuitablePlace(Parameters()));
    // True when the catalogue file in the chosen folder lies on a server although no network
    // installation was selected: the installation would then stop using the server.
    const bool leavesServer =
        !Parameters().IsNetworkMode() && IsOnServer(Parameters().InInstallFolder("Arv.nqk"));
    const TInstalledCatalogue installed =
        FindInstalledCatalogue(Parameters(), GetConfig(), Parameters().InstallFolder());
    // Looked up in any case, but mentioned below only when the chosen folder itself holds no
    // installation.
    const TInstalledCatalogue other = FindInstalledToReplace(Parameters(), GetConfig());
    // The order here is the order of asking. If the first entry is empty and documents are
    // missing, one question remains after the clean-up.
    m_questions = {
        QuestionBeforeInstalling(Parameters(), GetConfig(), installed),
        QuestionAboutDocuments(FindMissingDocuments(Parameters(), GetConfig())),
    };
    m_questions.removeAll(QString());
    // The cases go from the most specific to the most general. Another catalogue in the folder
    // comes first, because with a description it would otherwise be announced as an installation
    // to update.
    if (installed.isOther)
        ShowResult("!!In diesem Verzeichnis ist schon ein anderer Katalog.", TTextKind::Error,
                   {installed.description,
                    "!!Wenn er bleiben soll, gehen Sie zurück, und wählen Sie ein anderes Verzeichnis."});
    else if (!installed.description.isEmpty())
        ShowResult("!!Das Installationsprogramm hat eine bestehende Installation gefunden !",
                   TTextKind::Headline,
                   {installed.description, leavesServer ? leavingServer : correction,
                    "!!Wenn Sie ein Update installieren möchten, drücken Sie auf Start"});
    else if (!other.description.isEmpty())
        ShowResult(isInstalledElsewhere, TTextKind::Headline,
                   {other.description, other.mayReplace ? replacingOther : besideThatOfAdministrator,
                    "!!Wenn Sie das Programm jetzt installieren möchten, drücken Sie auf Start"});
    else
        ShowResult("!!Es wurde keine bestehende Installation gefunden!", TTextKind::Headline,
                   {correction, "!!Wenn Sie das Programm jetzt installieren möchten, drücken Sie auf Start"});
    return true;
}
