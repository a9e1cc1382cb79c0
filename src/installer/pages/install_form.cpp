/*
 * Runs the installer as a walk through a list of pages, with one set of buttons that the pages
 * control through TInstHost. The start screen decides which list is used, and ShowPage is the one
 * way to a page: it stores the choices of the old page, sets default buttons, prepares the new
 * page and starts its work from the event loop. When the copying is done or has failed, SetPages
 * replaces the list, and the walk begins again at index 0. The step column joins the captions of
 * past and present lists. Finish and closeEvent end it all with Ended.
 */
#include "installer/pages/install_form.h"

#include "foundation/files/paths.h"
#include "foundation/system/command_line.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/processes.h"
#include "foundation/text/translation.h"
#include "installer/network/copy_database_page.h"
#include "installer/pages/add_on_page.h"
#include "installer/pages/copy_page.h"
#include "installer/pages/destination_page.h"
#include "installer/pages/disk_check_page.h"
#include "installer/pages/external_page.h"
#include "installer/pages/mode_page.h"
#include "installer/pages/options_page.h"
#include "installer/pages/parameter_window.h"
#include "installer/pages/result_pages.h"
#include "installer/pages/start_form.h"
#include "installer/pages/viewer_language_page.h"
#include "installer/pages/welcome_page.h"
#include "installer/setup/after_copy.h"
#include "installer/setup/program_names.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QFileInfo>
#include <QScreen>
#include <QShortcut>
#include <QStackedWidget>
#include <QTimer>

TARVInstallForm::TARVInstallForm(TInstallRun& run)
    : TArvForm({.config = &run.config, .dbs = &run.dbs, .languages = &run.languages}, nullptr),
      m_run(run),
      m_steps(new TNqStringGrid),
      m_pageArea(new QStackedWidget),
      m_version(new QLabel),
      m_copyright(new QLabel)
{
    SetMainForm(this);
    SetGround(*m_pageArea, QPalette::Base);
    auto* body = MakeTightLayout<QHBoxLayout>();
    body->addWidget(MakeStepColumn());
    body->addWidget(MakeHairline(Qt::Vertical));
    body->addWidget(m_pageArea, 1);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addLayout(body, 1);
    layout->addWidget(MakeHairline());
    layout->addWidget(MakeNavigationPanel());
    const QSize frame(Scaled(8), Scaled(32));  // the border and title bar that the desktop adds
    // The fixed size excludes the frame, so the frame is taken off the screen first. If Scaled
    // changes nothing and 1024 x 600 is available, 1016 x 568 remains, and the window becomes 880
    // x 568.
    setFixedSize(QSize(Scaled(880), Scaled(620)).boundedTo(screen()->availableSize() - frame));

    auto* hotKey = new QShortcut(QKeySequence("Ctrl+Alt+Shift+F12"), this);
    hotKey->setContext(Qt::ApplicationShortcut);
    // "Details" starts hidden and SetButtonState doesn't touch it, so the pages can't undo what
    // this shortcut has switched.
    connect(hotKey, &QShortcut::activated, this, [this] { m_details->setVisible(m_details->isHidden()); });
    CreatePages();
}

QWidget* TARVInstallForm::MakeStepColumn()
{
    m_steps->setObjectName("Steps");
    m_steps->setFrameShape(QFrame::NoFrame);
    m_steps->UseTreeLook();
    m_steps->setRootIsDecorated(true);  // room for the mark of the current page
    m_steps->setIndentation(Scaled(8));
    m_steps->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_steps->SetColumns({{.stretches = true}});
    // The list of steps only shows where the user is; the buttons lead on.
    m_steps->setFocusPolicy(Qt::NoFocus);
    m_steps->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto* column = new QWidget;
    column->setFixedWidth(Scaled(248));  // for the French captions
    auto* layout = new QVBoxLayout(column);
    layout->setContentsMargins(0, Scaled(16), 0, 0);
    layout->addWidget(m_steps);
    return column;
}

QWidget* TARVInstallForm::MakeNavigationPanel()
{
    m_details = MakeButton("Button1", "!!Details", this, &TARVInstallForm::ShowParameters);
    m_back = MakeButton("BackBtn", "!!< Zurück", this, &TARVInstallForm::PreviousPage);
    m_abort = MakeButton("BreakBtn", "!!Abbrechen", this, &TARVInstallForm::Abort);
    m_cancel = MakeButton("CancelBtn", "!!&Beenden", this, [this] {
        // The page is asked first. When Skip returns true, it has already arranged what follows,
        // and finishing here would cut that off.
        if (!CurrentPage() || !CurrentPage()->Skip())
            Finish();
    });
    m_next = MakeButton("ProceedBtn", "!!Weiter >", this, &TARVInstallForm::NextPage);
    auto* panel = new QWidget;
    auto* layout = new QHBoxLayout(panel);
    layout->setContentsMargins(Scaled(16), Scaled(16), Scaled(24), Scaled(16));
    for (QLabel* label : {m_version, m_copyright}) {
        SetTextKind(*label, TTextKind::Small);
        layout->addWidget(label);
        layout->addSpacing(Scaled(8));
    }
    layout->addStretch();
    for (QPushButton* button : {m_details, m_cancel, m_back, m_next, m_abort})
        layout->addWidget(button);
    // A child that is hidden explicitly stays hidden when the window is shown.
    m_details->hide();
    m_abort->hide();
    return panel;
}

// Makes the pages for all routes at once, but puts only those up to the copying into the first
// list. The others wait in members until RunStartScreen, AppendAfterCopyPages or
// AppendFailurePages needs them.
void TARVInstallForm::CreatePages()
{
    const TInstCfgList& parameters = m_run.parameters;
    if (parameters.IsOn(params::CdSatz))
        m_copyPage = new TCDCopyFileDLg(*this, *this);
    else
        m_copyPage = new TCopyFileDLg(*this, *this);
    m_networkPage = new TCopyDbDLG(*this, *this);
    m_svgPage = new TInstSVGDlg(*this, *this);
    m_acrobatPage = new TInstAcrobatDlg(*this, *this);
    m_externalPage = new TInstExternDlg(*this, *this);
    m_goodPage = new TInstgoodDLg(*this, *this);
    m_badPage = new TInstBadDLg(*this, *this);

    QList<TInstBaseForm*> pages = {new TWelcomeDlg(*this, *this)};
    if (parameters.IsOn(params::NoViewerSprachDlg))
        pages += new TViewerSpracheDLG(*this, *this);
    pages += {new TSelectDestDLg(*this, *this), new TModeDLg(*this, *this),
              new TViewerOptionenDLG(*this, *this), new TVolCheckDLG(*this, *this), m_copyPage};
    SetPages(pages);
}

void TARVInstallForm::Start()
{
    try {
        RunStartScreen();
    } catch (const NqException& error) {  // without a window, nobody could end the installer
        ShowErrorMessage(error.Text());
        Finish();
    }
}

void TARVInstallForm::RunStartScreen()
{
    TFormStartDlg startScreen(*this, m_run);
    // The language is set before the screen is shown, and it also counts when NOSTARTSCR leaves
    // the screen out. "LANGUAGE:de" is passed on as "DE".
    if (const QString language = CommandLineSwitchValue("LANGUAGE:"); !language.isEmpty())
        startScreen.SetStartLanguage(language.toUpper());
    switch (HasCommandLineSwitch("NOSTARTSCR") ? int(TFormStartDlg::Install) : startScreen.ShowModal()) {
    case TFormStartDlg::Install:
        // The page is set up before the window appears. Its work waits for the event loop, and so
        // begins after show().
        FirstPage();
        show();
        break;
    case TFormStartDlg::StartFromMedium:
        // With no installers to offer, the viewer starts at once and this window is never shown.
        if (m_run.installers.Count() == 0)
            return StartFromMedium();
        m_externalPage->PrepareStartFromMedium();
        SetPages({m_externalPage});
        FirstPage();
        show();
        break;
    case TFormStartDlg::InstallAcrobat: {
        const auto cursor = CreateWaitCursor();
        // An NqException from here is caught in Start, which shows it and finishes.
        TAcrobatSetup(m_run.parameters, m_run.config).RunAlone();
        Finish();
        break;
    }
    default:
        Finish();
    }
}

void TARVInstallForm::BringToFront()
{
    // An open modal form blocks the main window, so the last of those forms must get the focus
    // instead.
    TNqForm* top = OpenModalForms().isEmpty() ? this : OpenModalForms().last();
    if (isMinimized())
        showNormal();
    top->raise();
    top->activateWindow();
}

void TARVInstallForm::RefreshTexts()
{
    const TInstCfgList& parameters = m_run.parameters;
    SetCaption(parameters.Value(params::InstName));
    m_version->setText(parameters.Value(params::AppVersion));
    m_copyright->setText(parameters.Value(params::Copyright));
    ShowSteps();
}

void TARVInstallForm::SetPages(const QList<TInstBaseForm*>& pages)
{
    // This has to come before the list is replaced, as CurrentPage looks into m_pages.
    LeavePage();
    // Only pages up to the current one become past steps; those not reached vanish from the
    // column. With m_current at 1 in a list of four, two captions are kept. At -1 none are.
    for (int i = 0; i <= m_current; ++i)
        m_pastSteps += m_pages[i]->PageCaption();
    m_pages = pages;
    // No page is current until FirstPage, so LeavePage doesn't store the old page's choices a
    // second time.
    m_current = -1;
}

// The last step is known before its page is.
void TARVInstallForm::ShowSteps()
{
    QStringList steps = m_pastSteps;
    for (const TInstBaseForm* page : std::as_const(m_pages))
        steps += page->PageCaption();
    // While the copy page is in the list, the pages after it aren't, so the closing step is added
    // by hand.
    if (m_pages.contains(m_copyPage))
        steps += m_goodPage->PageCaption();
    // The grid asks for texts later, so the lambda holds its own copy of the list. Translating
    // here lets a repaint follow the current language.
    m_steps->OnTextNeeded = [steps](TNqGridItem& row, int) {
        return TranslateText(steps.value(row.Index()));
    };
    m_steps->SetRowCount(int(steps.size()));
    m_steps->Refresh();
    // Past steps come first: with five of them and m_current at 1, row 6 is selected. Before the
    // first page, -1 counts as 0.
    m_steps->SelectRow(int(m_pastSteps.size()) + std::max(m_current, 0));
}

void TARVInstallForm::LeavePage()
{
    if (TInstBaseForm* page = CurrentPage())
        page->StoreChoices();
}

// The index must exist in m_pages, since at() accepts no other. LeavePage comes before the
// assignment because it still needs the old index.
void TARVInstallForm::ShowPage(int index)
{
    LeavePage();
    m_current = index;
    TInstBaseForm* page = m_pages.at(index);
    m_run.parameters.SetInstallParam(params::DialogCount, {}, QString::number(index));
    // These defaults must precede Prepare, so that a page can replace them and leaves no trace on
    // the next one.
    SetButtonCaption(TInstButton::Next, "!!Weiter >");
    SetButtonCaption(TInstButton::Cancel, "!!&Beenden");
    const bool isLast = index == m_pages.size() - 1;
    // In a list of three, index 0 has only "Next", index 1 has both, and index 2 has only "Back".
    // A single page counts as the last and gets "Back" too.
    SetButtonState(TInstButtonState::BackEnabled, isLast || index > 0);
    SetButtonState(TInstButtonState::NextEnabled, !isLast);
    SetButtonState(TInstButtonState::CancelEnabled, true);
    page->Prepare();
    // Prepare may change the headline and the info text, which reach the labels only through
    // RefreshTexts.
    page->RefreshTexts();
    // A page joins the stack at its first showing and stays there when the user comes back to it.
    if (m_pageArea->indexOf(page) < 0)
        m_pageArea->addWidget(page);
    m_pageArea->setCurrentWidget(page);
    ShowSteps();
    // Starts the page's work when the page is visible, unless the user has gone on by then.
    QTimer::singleShot(0, page, [this, page] {
        if (CurrentPage() != page)
            return;
        repaint();  // the work may begin by waiting for a server
        page->StartWork();
    });
}

void TARVInstallForm::NextPage()
{
    TInstBaseForm* page = CurrentPage();
    // MayProceed may do lasting work and move on by itself; it then returns false, so that GoNext
    // isn't called twice.
    if (page && !page->IsBusy() && page->MayProceed())
        GoNext();
}

// Pages call this directly when their work is done, without MayProceed being asked. On the last
// page it does nothing.
void TARVInstallForm::GoNext()
{
    if (m_current + 1 < m_pages.size())
        ShowPage(m_current + 1);
}

// Going back doesn't ask MayProceed, but ShowPage still stores the choices. At index 0 the same
// page is prepared again.
void TARVInstallForm::PreviousPage() { ShowPage(std::max(0, m_current - 1)); }

// The states that show a group or choose the main step ignore isOn; the others set one property of
// one button.
void TARVInstallForm::SetButtonState(TInstButtonState state, bool isOn)
{
    const auto show = [this](const QList<QPushButton*>& shown) {
        for (QPushButton* button : {m_back, m_next, m_cancel, m_abort})
            button->setVisible(shown.contains(button));
    };
    const auto makeMainStep = [this](QPushButton* mainStep) {
        // Exactly one of the two is the default, and keyPressEvent reads that to decide what Enter
        // does.
        for (QPushButton* button : {m_next, m_cancel})
            button->setDefault(button == mainStep);
        mainStep->setFocus();
    };
    switch (state) {
    case TInstButtonState::BackEnabled:
        return m_back->setEnabled(isOn);
    case TInstButtonState::NextEnabled:
        // The page keeps the focus for the button: Qt would hand it to "Exit".
        if (!isOn && focusWidget() == m_next)
            m_pageArea->setFocus();
        m_next->setEnabled(isOn);
        // Focus returns to "Next" only if the page area still has it. If the user has moved to a
        // field meanwhile, the focus stays there.
        if (isOn && focusWidget() == m_pageArea)
            m_next->setFocus();
        return;
    case TInstButtonState::CancelEnabled:
        return m_cancel->setEnabled(isOn);
    case TInstButtonState::AbortEnabled:
        return m_abort->setEnabled(isOn);
    case TInstButtonState::BackVisible:
        return m_back->setVisible(isOn);
    case TInstButtonState::NextVisible:
        return m_next->setVisible(isOn);
    case TInstButtonState::CancelVisible:
        return m_cancel->setVisible(isOn);
    case TInstButtonState::AllVisible:
        show({m_back, m_next, m_cancel});
        return makeMainStep(m_next);
    case TInstButtonState::OnlyAbortVisible:
        show({m_abort});
        return m_pageArea->setFocus();  // a second Enter would stop the copying for a question
    case TInstButtonState::NoneVisible:
        return show({});
    case TInstButtonState::NextIsMainStep:
        return makeMainStep(m_next);
    case TInstButtonState::CancelIsMainStep:
        return makeMainStep(m_cancel);
    }
}

void TARVInstallForm::SetButtonCaption(TInstButton button, const QString& caption)
{
    // The order must match TInstButton, whose values serve as indexes: Cancel is 2 and so finds
    // m_cancel.
    QPushButton* const buttons[] = {m_back, m_next, m_cancel};
    buttons[int(button)]->setText(TranslateText(caption));
}

// Builds the second list from the parameters. In network mode with installers, but neither of the
// two options on, it holds the network page, the external page and the closing page. The closing
// page is always there, so FirstPage finds something to show.
void TARVInstallForm::AppendAfterCopyPages()
{
    const TInstCfgList& parameters = m_run.parameters;
    QList<TInstBaseForm*> pages;
    if (parameters.IsNetworkMode())
        pages += m_networkPage;
    if (parameters.IsOn(params::InstallSvg))
        pages += m_svgPage;
    if (parameters.IsOn(params::InstallAcrobat))
        pages += m_acrobatPage;
    if (m_run.installers.Count() > 0)
        pages += m_externalPage;
    SetPages(pages + QList{m_goodPage});
    FirstPage();
}

void TARVInstallForm::AppendFailurePages()
{
    // The failure page is alone in its list, so the remaining steps are dropped and "Next" starts
    // disabled.
    SetPages({m_badPage});
    FirstPage();
}

void TARVInstallForm::Abort()
{
    // The work may have moved to another page while the question was open, so the page is looked
    // up after the answer. RequestAbort only asks; the page ends its work itself.
    if (ShowMessageDialog("!!Wollen Sie wirklich abbrechen?", TPromptKind::Confirmation, PromptYes | PromptNo,
                          PromptNo) == ModalYes &&
        CurrentPage())
        CurrentPage()->RequestAbort();
}

void TARVInstallForm::Finish()
{
    // The program is started before the window closes, and a failure to start it is shown without
    // stopping the close.
    if (m_startsOnClose && m_run.parameters.IsOn(params::StartAfterInst))
        StartInstalledProgram();
    close();
    // closeEvent also emits this when it accepts the close, so a receiver can get the signal
    // twice.
    emit Ended();
}

void TARVInstallForm::StartInstalledProgram()
{
    const TInstCfgList& parameters = m_run.parameters;
    TProgramCall call = SplitProgramCall(parameters.Value(params::StartApp));
    // The arguments are tested before anything is added, so the switch is used only when the
    // configured call has none of its own.
    if (parameters.IsOn(params::SelectProject) && !parameters.IsOn(params::CdSatz) &&
        call.arguments.isEmpty())
        call.arguments += "/OPENCONFIG";
    if (!IsInside(parameters.InstallFolder(), call.program))  // the data alone were copied
        call.arguments += parameters.InInstallFolder("Arv.nqk");
    try {
        StartProcess(call.program, call.arguments, QFileInfo(call.program).path());
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
    }
}

void TARVInstallForm::StartFromMedium()
{
    try {
        TAfterCopy(m_run.parameters, m_run.config).PrepareStartFromMedium();
    } catch (const NqException& error) {
        // A failed preparation is only logged, and the start below is still tried.
        LogFailure(error);  // the viewer then asks for the languages itself
    }
    const QString medium = m_run.parameters.MediumFolder();
    try {
        StartProcess(medium + u'/' + OwnProgramName(m_run.parameters.Value(params::AppExeName)), {}, medium);
    } catch (const NqException& error) {
        ShowErrorMessage(error.Text());
    }
    // Otherwise Finish could start the installed program as well as the one on the medium.
    m_startsOnClose = false;
    Finish();
}

void TARVInstallForm::ShowParameters() { TForm_InstDebug(*this, m_run.parameters).ShowModal(); }

void TARVInstallForm::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = IsEnter(event->key());
    // Enter goes to "Next" if that is the default and to "Exit" otherwise; Escape always means
    // "Exit". If the button is hidden, as during copying, the key goes to the base class. A
    // disabled button swallows it.
    QPushButton* button = isEnter && m_next->isDefault() ? m_next : m_cancel;
    if ((isEnter || event->key() == Qt::Key_Escape) && button->isVisible())
        button->click();
    else
        TArvForm::keyPressEvent(event);
}

// While a page works, closing is another way to abort.
void TARVInstallForm::closeEvent(QCloseEvent* event)
{
    // The question opens from the event loop, after this close event has been refused and is over.
    if (CurrentPage() && CurrentPage()->IsBusy())
        QTimer::singleShot(0, this, &TARVInstallForm::Abort);
    // An idle page can refuse the close too, and then no question is asked.
    if (CurrentPage() && (CurrentPage()->IsBusy() || !CurrentPage()->MayClose())) {
        event->ignore();
        return;
    }
    TArvForm::closeEvent(event);
    // The base class may still refuse, and the installer must not count as ended then.
    if (event->isAccepted())
        emit Ended();
}
