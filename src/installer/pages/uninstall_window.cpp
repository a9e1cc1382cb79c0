/*
 * Removes an installed application in four steps and shows the progress and what was left behind.
 * AskToRemove gets the consent, and Start sets off a chain of timers in which RunNextStep does one
 * step at a time and ShowResult ends with the signal Finished. m_step counts the steps done and
 * links the parts: it selects the work, the tick beside it and whether the window may be closed.
 * The list of files, filled at the end, decides whether there are details to look at.
 */
#include "installer/pages/uninstall_window.h"

#include "foundation/system/failure_log.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QClipboard>
#include <QCloseEvent>
#include <QListWidget>
#include <QPushButton>
#include <QStackedWidget>
#include <QTimer>

using namespace std::chrono_literals;

namespace {
// The steps that do work. The info page has one row more, "Uninstall completed...", whose tick has
// this number as its index and is set by ShowResult.
constexpr int stepCount = 4;
const QString removeManually = "Some elements could not be removed and should be\nremoved manually. See the "
                               "Details for more information.";
}  // namespace

TUninstallWindow::TUninstallWindow(TUninstallation& uninstallation)
    : m_uninstallation(uninstallation),
      m_notebook(new QStackedWidget),
      m_info2(new QLabel),
      m_files(new QListWidget)
{
    auto* layout = new TDialogLayout(*this, "Remove Program... ");
    layout->Heading().setText("Deinstallation " + m_uninstallation.ApplicationName());
    m_notebook->setObjectName("Notebook");
    // The order matters: ShowDetails uses its bool as the page number, 0 for the information and 1
    // for the details.
    m_notebook->addWidget(MakeInfoPage());
    m_notebook->addWidget(MakeDetailPage());
    layout->Fields().addWidget(m_notebook);

    m_details = layout->AddSideButton("Details");
    m_details->setObjectName("Btn_Details");
    m_clipboard = layout->AddSideButton("Copy to clipboard");
    m_clipboard->setObjectName("Btn_Clipboard");
    m_close = layout->AddSideButton("Close");
    m_close->setObjectName("Btn_Close");
    m_finish = layout->AddButton("Finish", ModalOk);
    m_finish->setObjectName("ButtonOK");
    layout->SetMainStep(*m_finish);
    connect(m_details, &QPushButton::clicked, this, [this] { ShowDetails(true); });
    connect(m_close, &QPushButton::clicked, this, [this] { ShowDetails(false); });
    connect(m_clipboard, &QPushButton::clicked, this, &TUninstallWindow::CopyLeftovers);
    connect(m_finish, &QPushButton::clicked, this, &QWidget::close);
    // The hidden button keeps its room, so the window doesn't shift when it appears at the end.
    QSizePolicy keepsRoom = m_finish->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    m_finish->setSizePolicy(keepsRoom);
    // No button shows during the work; ShowResult brings up those that fit the result.
    for (QPushButton* button : {m_details, m_clipboard, m_close, m_finish})
        button->hide();
}

QWidget* TUninstallWindow::MakeInfoPage()
{
    auto* page = new QWidget;
    auto* steps = new QVBoxLayout(page);
    steps->setContentsMargins({});
    const QString name = m_uninstallation.ApplicationName();
    auto* info = new QLabel("Uninstall will remove " + (name.isEmpty() ? "the selected application" : name) +
                            " from your computer.\nPlease wait until each of the following components is "
                            "removed...");
    steps->addWidget(info);
    steps->addSpacing(Scaled(8));
    // The first four captions must stay in the order of the cases in RunStep, since m_step is the
    // index of both.
    for (const QString& caption :
         QStringList{"Program files...", "Program groups...", "Program registry entries...",
                     "Program folders...", "Uninstall completed..."})
        AddStep(*steps, caption);
    m_info2->setObjectName("Lb_Info2");
    // The text is there from the start, though hidden, so that the layout reserves room for it;
    // ShowResult replaces it.
    m_info2->setText(removeManually);
    SetTextKind(*m_info2, TTextKind::Second);
    steps->addSpacing(Scaled(8));
    steps->addWidget(m_info2);
    steps->addStretch();
    QSizePolicy keepsRoom = m_info2->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    m_info2->setSizePolicy(keepsRoom);
    m_info2->hide();
    return page;
}

void TUninstallWindow::AddStep(QBoxLayout& steps, const QString& caption)
{
    auto* row = new QHBoxLayout;
    auto* tick = new QLabel;
    // The fixed size keeps the caption in its place while the tick is still empty.
    tick->setFixedSize(Scaled(Measure::Icon), Scaled(Measure::Icon));
    m_ticks += tick;
    row->addWidget(tick);
    row->addWidget(new QLabel(caption), 1);
    steps.addLayout(row);
}

QWidget* TUninstallWindow::MakeDetailPage()
{
    m_files->setObjectName("Lbx_Files");
    m_files->setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* copy = new QAction("Copy to clipboard", m_files);
    connect(copy, &QAction::triggered, this, &TUninstallWindow::CopyLeftovers);
    m_files->addAction(copy);
    return m_files;
}

bool TUninstallWindow::AskToRemove() const
{
    const QString name = m_uninstallation.ApplicationName();
    const QString question =
        name.isEmpty() ? QString("Are you sure you want to completely remove the selected application?")
                       : "Are you sure you want to completely remove the application \"" + name + "\" ?";
    // No is the default answer. The lock is tried only after a yes, and if it fails the answer is
    // false as well, so a true result means both consent and a locked catalogue.
    return ShowMessageDialog(question + "\n\n" + m_uninstallation.Folder(), TPromptKind::Confirmation,
                             PromptYes | PromptNo, PromptNo) == ModalYes &&
           m_uninstallation.LockCatalogueWhenClosed();
}

// Returns at once; the short delay lets the window be drawn before the first step blocks the event
// loop.
void TUninstallWindow::Start() { QTimer::singleShot(300ms, this, &TUninstallWindow::RunNextStep); }

void TUninstallWindow::RunStep()
{
    switch (m_step) {
    case 0:
        m_uninstallation.RemoveFiles();
        break;
    case 1:
        m_uninstallation.RemoveShortcuts();
        break;
    case 2:
        m_uninstallation.RemoveRegistryEntry();
        break;
    // Step 3. The folders come last, when the files in them have been removed.
    default:
        m_uninstallation.RemoveFolders();
    }
}

// One that fails gets no tick, and keeps none of the others from its work.
void TUninstallWindow::RunNextStep()
{
    try {
        RunStep();
        const int size = Scaled(Measure::Icon);
        // Reached only if RunStep didn't throw, so a failed step leaves its row without a tick.
        m_ticks[m_step]->setPixmap(GetNamedGraphic("ImgOk", {size, size}));
    } catch (const std::exception& error) {
        LogFailure(error);
    }
    // After steps 0 to 2 the count is 1 to 3 and a timer starts the next one; after step 3 it is 4
    // and the result follows. The pause between steps returns to the event loop, so the window can
    // show the new tick.
    if (++m_step < stepCount)
        QTimer::singleShot(800ms, this, &TUninstallWindow::RunNextStep);
    else
        ShowResult();
}

QString TUninstallWindow::DescribeWhatStays() const
{
    QStringList texts;
    // Notes on the server take precedence: the text about kept notes and the one about home
    // folders are both left out then.
    if (m_uninstallation.HasNotesOnServer())
        texts += "Your notes and orders are on the server, and stay there.";
    else if (m_uninstallation.HasKeptNotes())
        texts += "Your notes and orders are kept. A new installation\nin this folder finds them again.";
    if (m_uninstallation.IsForAllUsers() && !m_uninstallation.HasNotesOnServer())
        texts += "The notes, orders and settings of each user are kept\nin his home folder.";
    if (m_uninstallation.HasKeptQuotes())
        texts += "Your quotes are kept.";
    // Leftovers outrank files from elsewhere, and one text is shown for the two, although
    // ShowResult lists both kinds. If nothing stays, the result is empty and the label remains
    // hidden.
    if (!m_uninstallation.Leftovers().isEmpty())
        texts += removeManually;
    else if (!m_uninstallation.OtherFiles().isEmpty())
        texts += "Files that are not from the installation are kept.\nSee the Details for more information.";
    return texts.join(u'\n');
}

void TUninstallWindow::ShowResult()
{
    m_files->addItems(m_uninstallation.Leftovers());
    if (const QStringList others = m_uninstallation.OtherFiles(); !others.isEmpty())
        m_files->addItems(QStringList("Not from the installation:") + others);
    m_info2->setText(DescribeWhatStays());
    m_info2->setVisible(!m_info2->text().isEmpty());
    const int size = Scaled(Measure::Icon);
    // The last row gets its tick only if the list is empty. Files that aren't from the
    // installation are enough for the information picture, even when all four steps succeeded.
    m_ticks[stepCount]->setPixmap(
        GetNamedGraphic(m_files->count() == 0 ? QString("ImgOk") : QString("ImgRelatedInfo"), {size, size}));
    m_finish->show();
    // Has to follow the filling of the list, whose count decides whether the Details button shows.
    ShowDetails(false);
    emit Finished();
}

void TUninstallWindow::ShowDetails(bool areShown)
{
    m_notebook->setCurrentIndex(areShown);
    // Details is offered on the information page, and only if there is something in the list.
    m_details->setVisible(!areShown && m_files->count() > 0);
    m_clipboard->setVisible(areShown);
    m_close->setVisible(areShown);
    (areShown ? m_close : m_finish)->setFocus();
}

void TUninstallWindow::CopyLeftovers() const
{
    QStringList lines;
    // Takes the whole list whatever is selected, including the heading above the files that aren't
    // from the installation.
    for (int i = 0; i < m_files->count(); ++i)
        lines += m_files->item(i)->text();
    QGuiApplication::clipboard()->setText(lines.join(u'\n'));
}

// Can't be closed during the work: half an installation helps nobody.
void TUninstallWindow::closeEvent(QCloseEvent* event)
{
    // Between the steps m_step is 1 to 3 and closing is refused. At 4 the result is shown and the
    // window closes as usual, which the Finish button depends on.
    if (m_step > 0 && m_step < stepCount)
        event->ignore();
    else
        TNqForm::closeEvent(event);
}
