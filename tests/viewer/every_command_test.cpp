// Runs every command of the menus and bars in the real viewer, from every page and with a document open.
#include "documents/documents_page.h"
#include "interface/forms/message_dialogs.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

#include <QtWidgets>

namespace {

// Confirms every window, page by page where it is a wizard.
class TConfirmingUser
{
public:
    // The first answer has to wait before the first window opens, so the script starts here.
    explicit TConfirmingUser(const QString& folder) : m_folder(folder) { ExpectNext(); }
    // Every answer orders its successor, so one is still waiting at the end. The message below
    // uses it up.
    ~TConfirmingUser()
    {
        // Set before the message opens, or its answer would order yet another one.
        m_isLeaving = true;
        ShowInfoMessage("The last answer of the script");
    }
    Q_DISABLE_COPY_MOVE(TConfirmingUser)

private:
    void ExpectNext()
    {
        m_windows.Answer([this](QWidget& window) {
            // Ordered before confirming, because the click in Confirm() may itself open the next
            // window before it returns.
            if (!m_isLeaving)
                ExpectNext();
            Confirm(&window);
        });
    }

    // Any click may delete the window, hence the guarded pointer, tested again after each step.
    void Confirm(const QPointer<QWidget>& window)
    {
        if (auto* files = qobject_cast<QFileDialog*>(window)) {
            // Counting up gives each save a new name, "/saved1", then "/saved2", so none meets a
            // file of an earlier one. Opening takes the demo project.
            const bool isSaving = files->acceptMode() == QFileDialog::AcceptSave;
            files->selectFile(m_folder +
                              (isSaving ? "/saved" + QString::number(++m_savedFiles) : QString("/ARV.NQK")));
            // accept() is protected in QFileDialog but public in QDialog. It is virtual, so the
            // file dialog's own version still runs.
            static_cast<QDialog*>(files)->accept();
            if (window && window->isVisible())  // it takes no such file
                files->reject();
            return;
        }
        // Eight is the upper limit for wizards, so a window that stays open on its default button
        // can't hold up the test.
        const int pages = window->inherits("TFormNqArvPreview") ? 1 : 8;  // it stays, to print once more
        for (int page = 0; page < pages && window && window->isVisible(); ++page) {
            // Looked up anew for each page, as the default button may have changed with it.
            const QList<QPushButton*> buttons = window->findChildren<QPushButton*>();
            const auto main = std::ranges::find_if(buttons, [](const QPushButton* button) {
                return button->isDefault() && button->isVisible() && button->isEnabled();
            });
            if (main == buttons.end())
                break;
            (*main)->click();
            QTest::qWait(1);
        }
        // Reached with no usable default button or with the pages used up. The window must go, or
        // the command that opened it would not return.
        if (window && window->isVisible())
            window->close();
    }

    const QString m_folder;
    int m_savedFiles = 0;
    bool m_isLeaving = false;
    // Declared last and so destroyed first, while the members its answers use still exist.
    TScriptedWindows m_windows;
};

// Without an object name the text serves, less its mnemonic mark: "&Open" becomes "Open".
QString NameOf(const QAction& action)
{
    return action.objectName().isEmpty() ? action.text().remove(u'&') : action.objectName();
}

bool IsOffered(const QAction& action)
{
    return action.isVisible() && action.isEnabled() && !action.menu() && !action.isSeparator() &&
           !qobject_cast<const QWidgetAction*>(&action) && !NameOf(action).isEmpty();
}

// Those of hidden pages can't be reached.
QMap<QString, QPointer<QAction>> OfferedCommands(const TMainWindow& window)
{
    // Keyed by name, so a command found in both a menu and a bar runs once. The pointers turn null
    // if an action is deleted.
    QMap<QString, QPointer<QAction>> commands;
    for (const QWidget* place : window.findChildren<QWidget*>())
        if (qobject_cast<const QMenu*>(place) || (qobject_cast<const QToolBar*>(place) && place->isVisible()))
            for (QAction* action : place->actions())
                if (IsOffered(*action))
                    commands[NameOf(*action)] = action;
    // The test requires a started viewer after each command, so this one is left out.
    commands.remove("Menu_Exit");
    return commands;
}

}  // namespace

class TEveryCommandTest : public QObject
{
    Q_OBJECT

private slots:
    void RunsToItsEnd_data()
    {
        QTest::addColumn<int>("page");
        // Passed on to SelectPage() with the page. It tells apart the two rows that share
        // UserPages.
        QTest::addColumn<int>("userPage");
        QTest::newRow("catalogue") << int(TMainWindow::UserPages) << 0;
        QTest::newRow("documents") << int(TMainWindow::UserPages) << 1;
        QTest::newRow("search") << int(TMainWindow::SearchPage) << 0;
        QTest::newRow("order") << int(TMainWindow::BasketPage) << 0;
    }

    void RunsToItsEnd()
    {
        QFETCH(int, page);
        QFETCH(int, userPage);
        const TOwnDemo demo;
        TTestViewer viewer({"-STARTCONFIG:" + demo.ProjectFile()}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        TMainWindow& window = viewer.window;
        // Created after the viewer, so that its last message is shown and answered while the
        // viewer still exists.
        const TConfirmingUser user(demo.folder.path());
        // Opens an assembly and a document first and selects the page last, so that the links
        // don't decide which page is in front.
        const auto goToPage = [&] {
            QVERIFY(window.RunLinkCommand("E\t4110-0000\tA", false));
            QVERIFY(window.RunLinkCommand("D2\tBA-4100\t3\t16\tDE", false));
            window.SelectPage(TMainWindow::TPage(page), userPage);
            QTest::qWait(150);  // idle work brings the commands up to date
        };

        goToPage();
        // Just the names are kept, since a command may replace or disable the actions of others.
        const QStringList names = OfferedCommands(window).keys();
        // Guards against a run that passes because it found next to nothing: 12 names fail, 13
        // will do.
        QVERIFY(names.size() > 12);
        for (const QString& name : names) {
            goToPage();
            // A name no longer on offer yields a null pointer and is skipped.
            if (const QPointer<QAction> command = OfferedCommands(window).value(name)) {
                qInfo("%s", qPrintable(name));  // the last one is to blame for a crash
                command->trigger();
                QTest::qWait(20);
            }
            // A command may neither end the viewer nor leave a modal form behind for the next one.
            QVERIFY2(window.IsStarted() && TNqForm::OpenModalForms().isEmpty(), qPrintable(name));
        }
    }
};

ORVANE_TEST(TEveryCommandTest)
#include "every_command_test.moc"
