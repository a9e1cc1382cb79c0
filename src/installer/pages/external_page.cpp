/*
 * Offers the additional setup programs as check boxes and runs the checked ones in list order.
 * Prepare fills the list while the buttons are still disabled, and StartWork opens the
 * installation and enables them. "Start" then arrives in MayProceed and "Skip" in Skip, and both
 * leave through GoOn unless the installation isn't ready afterwards. The boxes and the run's
 * installers share their indexes, on which the whole page relies.
 */
#include "installer/pages/external_page.h"

#include "installer/setup/system_queries.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QScopedValueRollback>

TInstExternDlg::TInstExternDlg(TArvForm& owner, TInstHost& host)
    : TInstBaseForm(owner, host, "!!externe Installationen starten"),
      m_installation(Parameters(), host.Run().installers),
      m_list(MakeTightLayout<QVBoxLayout>())
{
    SetInfo("!!Möchten Sie noch Zusatzkomponenten installieren?");
    AddText("!!Für das System ist die Installation von weiteren Zusatzkomponenten nötig. Diese werden jetzt "
            "installiert.");
    Content().addSpacing(Scaled(8));
    SetTextKind(*AddText("!!verfügbare Zusatzkomponenten"), TTextKind::Caption);
    Content().addLayout(m_list);
    Content().addStretch();
    m_hint = AddText("!!Bitte drücken Sie Start oder Überspringen, um mit der Installation fortzufahren");
    connect(&m_installation, &TExternalInstallation::InstallerStarted, this,
            [this] { window()->showMinimized(); });
    // The window was minimized when the installer started, so it has to be restored before it can
    // be raised.
    connect(&m_installation, &TExternalInstallation::InstallerFinished, this, [this] {
        window()->showNormal();
        window()->raise();
        window()->activateWindow();
    });
}

void TInstExternDlg::PrepareStartFromMedium() { m_installation.PrepareStartFromMedium(); }

void TInstExternDlg::Prepare()
{
    m_host.SetButtonState(TInstButtonState::AllVisible);
    // This must follow AllVisible, which would show "Back" again.
    m_host.SetButtonState(TInstButtonState::BackVisible, false);
    m_host.SetButtonCaption(TInstButton::Next, "!!Start");
    m_host.SetButtonCaption(TInstButton::Cancel, "!!Überspringen");
    for (const TInstButtonState button : {TInstButtonState::NextEnabled, TInstButtonState::CancelEnabled})
        m_host.SetButtonState(button, false);  // until the log is open
    m_hint->hide();
    FillInstallerList();
}

void TInstExternDlg::FillInstallerList()
{
    // Prepare runs at each showing, so the old boxes go first; otherwise the indexes would no
    // longer match the installers.
    qDeleteAll(m_installers);
    m_installers.clear();
    for (int i = 0; i < m_host.Run().installers.Count(); ++i) {
        auto* box = new QCheckBox(m_installation.NameOf(i));
        box->setChecked(true);
        box->setEnabled(!m_installation.MustRun(i));
        // Connected after setChecked, so that filling the list doesn't update the buttons from a
        // half-filled one.
        connect(box, &QCheckBox::toggled, this, &TInstExternDlg::UpdateButtons);
        m_list->addWidget(box);
        m_installers += box;
    }
}

void TInstExternDlg::StartWork()
{
    // StartWork is called at each showing, but the installation is opened just once.
    if (!std::exchange(m_isOpen, true))
        m_installation.Open();
    m_hint->show();
    UpdateButtons();
}

// What the user can't deselect is always checked.
bool TInstExternDlg::HasRequired() const
{
    for (int i = 0; i < m_installers.size(); ++i)
        if (m_installation.MustRun(i))
            return true;
    return false;
}

void TInstExternDlg::UpdateButtons()
{
    // With one optional installer left unchecked, "Start" is off and "Skip" is on. With a required
    // one it is the reverse, as its box stays checked.
    const bool hasChosen = std::ranges::any_of(m_installers, &QCheckBox::isChecked);
    m_host.SetButtonState(TInstButtonState::NextEnabled, hasChosen && !m_isBusy);
    m_host.SetButtonState(TInstButtonState::CancelEnabled, !HasRequired() && !m_isBusy);
}

bool TInstExternDlg::MayProceed()
{
    RunChosen();
    if (!m_installation.IsReady()) {
        m_host.AppendFailurePages();
        return false;
    }
    bool needsReboot = false;
    // Only installers that were checked count for the restart.
    for (int i = 0; i < m_installers.size(); ++i)
        needsReboot |= m_installers[i]->isChecked() && m_host.Run().installers.GetItem(i)->NeedReboot;
    if (needsReboot && AskReboot())
        ShutdownWindows();
    GoOn();
    // GoOn has already moved on, so false keeps NextPage from advancing once more.
    return false;
}

void TInstExternDlg::RunChosen()
{
    // The flag falls back by itself at the end, but the buttons stay disabled until something sets
    // them again.
    const QScopedValueRollback busy(m_isBusy, true);
    UpdateButtons();
    for (int i = 0; i < m_installers.size(); ++i)
        if (m_installers[i]->isChecked())
            m_installation.RunInstaller(i);
}

bool TInstExternDlg::AskReboot() const
{
    return ShowMessageDialog("!!Der Rechner muss neu gestartet werden! Möchten Sie den Rechnerstart jetzt "
                             "durchführen?",
                             TPromptKind::Confirmation, PromptYes | PromptNo, PromptYes) == ModalYes;
}

bool TInstExternDlg::Skip()
{
    GoOn();
    // True keeps the window from finishing, since GoOn has chosen what follows.
    return true;
}

void TInstExternDlg::GoOn()
{
    if (m_installation.IsFromMedium())
        m_host.StartFromMedium();
    else
        m_host.GoNext();
}
