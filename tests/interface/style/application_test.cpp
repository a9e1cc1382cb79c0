/*
 * Checks how the application behaves around its event loop: failures thrown out of event handlers,
 * the title of a minimized main window, keys, menus, commands and composed text. Where message
 * windows are expected, a TScriptedWindows gets its answers before the step that opens them, since
 * such a window holds up the code that caused it. Its TakeTexts then gives what the user was told.
 * The failure log is a file shared by the tests, so it is removed after each one.
 */
#include "interface/style/application.h"

#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "interface/forms/form.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QCloseEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QShortcut>

// Qt's windows are built without clean-up for exceptions: the little that they have in hand when one passes
// is lost. These functions are there when the leak sanitizer is.
extern "C" {
[[gnu::weak]] void __lsan_disable();
[[gnu::weak]] void __lsan_enable();
}

namespace {

// A log that does not exist gives an empty list, whereas an empty file would give a list with one
// empty string. The tests use this difference to tell that nothing was written.
QStringList LinesOfLog()
{
    QFile log(FailureLogName());
    return log.open(QIODevice::ReadOnly) ? QString::fromUtf8(log.readAll()).split("\r\n") : QStringList();
}

}  // namespace

class TApplicationTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();
    void FailureInClickIsLoggedAndTold_data();
    void FailureInClickIsLoggedAndTold();
    void FormStaysOpenWhenClosingFails();
    void FailureThatRepeatsIsToldOnce();
    void ProgressInTitleGoesBack();
    void ShiftF10OpensTheContextMenu();
    void CommandsFollowTheSelection();
    void AMenuCarriesOutOneCommand();
    void AHeldKeyIsOneCommand();
    void ComposedTextDoesNotDisturbLongWork();
};

void TApplicationTest::init()
{
    // A weak function that no library defines has the address null, so a build without the
    // sanitizer must pass by the call.
    if (__lsan_disable)
        __lsan_disable();
}

void TApplicationTest::cleanup()
{
    if (__lsan_enable)
        __lsan_enable();
    // Qt runs this after each data row too. A log left by one row would spoil the next, above all
    // "silent end", which expects none.
    QFile::remove(FailureLogName());
}

void TApplicationTest::FailureInClickIsLoggedAndTold_data()
{
    QTest::addColumn<std::function<void()>>("fail");
    QTest::addColumn<QStringList>("told");
    const auto row = [](const char* name, const std::function<void()>& fail, const QStringList& told) {
        QTest::newRow(name) << fail << told;
    };
    row("for the user", [] { throw NqException("Blatt 3 fehlt"); }, {"Blatt 3 fehlt"});
    // An exception with an empty text ends the work without a window and without a log.
    row("silent end", [] { throw NqException(""); }, {});
    row("unknown", [] { throw std::out_of_range("row 7"); }, {"!!Unbekannter Fehler\n\nrow 7"});
}

void TApplicationTest::FailureInClickIsLoggedAndTold()
{
    QFETCH(const std::function<void()>, fail);
    QFETCH(const QStringList, told);
    QPushButton button;
    int clicks = 0;
    connect(&button, &QPushButton::clicked, this, [&] {
        ++clicks;
        fail();
    });
    TScriptedWindows windows;
    // The second click shows that the button still works after a failure, and that the same
    // message is told again once its first window is closed.
    for (int i = 1; i <= 2; ++i) {
        if (!told.isEmpty())
            windows.Press(ModalOk);
        QTest::mouseClick(&button, Qt::LeftButton);
        QCOMPARE(clicks, i);
        QCOMPARE(windows.TakeTexts(), told);
    }
    const QStringList log = LinesOfLog();
    // The first line of the log is skipped; what follows holds the message a single time, although
    // it was thrown by both clicks.
    QCOMPARE(log.mid(1).join('\n').trimmed(), told.join('\n'));
    QCOMPARE(log.isEmpty(), told.isEmpty());
}

void TApplicationTest::FormStaysOpenWhenClosingFails()
{
    class TUnsavedForm : public TNqForm
    {
    public:
        bool canSave = false;

    protected:
        void closeEvent(QCloseEvent* event) override
        {
            if (!canSave)
                throw NqException("Kein Platz auf der Festplatte");
            TNqForm::closeEvent(event);
        }
    };
    TUnsavedForm form;
    TScriptedWindows windows;
    // This answer runs while the form is open. Its first SetModalResult makes closeEvent throw,
    // and the message that follows is closed by the ModalOk scripted below; only then does the
    // check go on. Both answers must be in place before ShowModal, which returns only when the
    // form is closed.
    windows.Answer([&](QWidget&) {
        form.SetModalResult(ModalOk);
        QVERIFY(form.isVisible());
        form.canSave = true;
        form.SetModalResult(ModalYes);
    });
    windows.Press(ModalOk);
    // ModalYes comes from the second attempt; the ModalOk of the failed one must not remain.
    QCOMPARE(form.ShowModal(), int(ModalYes));
}

void TApplicationTest::FailureThatRepeatsIsToldOnce()
{
    int failures = 0;
    const std::function<void()> idleWork = [&] {
        // The next round is ordered before the throw, since nothing after it would run. Rounds 1
        // to 3 order another, and round 4 is the last.
        if (++failures < 4)
            QTimer::singleShot(0, this, idleWork);
        throw NqException("Datenbank nicht erreichbar");
    };
    const auto idleWorkLater = [&] { QTimer::singleShot(0, this, idleWork); };
    TScriptedWindows windows;
    // The window stays open until all four failures have happened, so the later three come while
    // the first is still being told.
    windows.Answer([&](QWidget& window) {
        QTRY_COMPARE(failures, 4);
        window.close();
    });
    idleWorkLater();
    QTRY_COMPARE(failures, 4);
    QCOMPARE(windows.TakeTexts(), QStringList("Datenbank nicht erreichbar"));

    // A window opened by ShowErrorMessage counts as well: its text already contains the failure,
    // so the four that come meanwhile must add no window.
    const QString ofWork = "Datenbank nicht erreichbar\nOb gespeichert wurde, ist ungewiss.";
    failures = 0;
    windows.Answer([&](QWidget& window) {
        idleWorkLater();
        QTRY_COMPARE(failures, 4);
        window.close();
    });
    ShowErrorMessage(ofWork);
    QCOMPARE(windows.TakeTexts(), QStringList(ofWork));
}

void TApplicationTest::ProgressInTitleGoesBack()
{
    TNqForm main;
    main.SetCaption("Hydraulikbagger");
    TNqForm::SetMainForm(&main);
    main.show();
    const auto title = [&] { return main.windowHandle()->title(); };

    // Progress belongs in the title only while the window is minimized; here it is still shown
    // normally, and its caption stays.
    TNqForm::SetMinimizedTitle("40 %");
    QCOMPARE(title(), "Hydraulikbagger");
    main.showMinimized();
    TNqForm::SetMinimizedTitle("50 %");
    QCOMPARE(title(), "50 %");
    TScriptedWindows windows;
    windows.Press(ModalOk);
    // A failure ends the work that the progress spoke of, so the caption returns even though the
    // window is still minimized.
    HandleApplicationException(NqException("Abgebrochen"));
    QCOMPARE(title(), "Hydraulikbagger");
    TNqForm::SetMinimizedTitle("60 %");
    main.showNormal();
    QCOMPARE(title(), "Hydraulikbagger");
}

void TApplicationTest::ShiftF10OpensTheContextMenu()
{
    QWidget window;
    window.setContextMenuPolicy(Qt::CustomContextMenu);
    QSignalSpy asked(&window, &QWidget::customContextMenuRequested);
    window.show();
    // The key goes to the QWindow and not to the widget, so it passes through the application's
    // handling of input as a real one does.
    QTest::keyClick(window.windowHandle(), Qt::Key_F10, Qt::ShiftModifier);
    QCOMPARE(asked.size(), 1);
}

void TApplicationTest::CommandsFollowTheSelection()
{
    TNqForm form;
    auto* layout = new QVBoxLayout(&form);
    auto* bar = new QMenuBar;
    TNqStringGrid list;
    QPushButton button;
    for (QWidget* part : std::initializer_list<QWidget*>{bar, &list, &button})
        layout->addWidget(part);
    list.SetColumns({{}});
    list.SetRowCount(4);
    int shown = -1;
    connect(&list, &TNqStringGrid::SelectionChanged, &list, [&] { shown = list.GetSelectedRow(); });
    QList<int> printed;
    const auto print = [&] { printed += shown; };
    QMenu* menu = bar->addMenu("&Print");
    AddCommand(*menu, "print", "Drawing", &form, print);
    AddCommand(form, "atOnce", "", &form, print, Qt::Key_F7);
    connect(&button, &QPushButton::clicked, &form, print);
    form.show();
    QVERIFY(QTest::qWaitForWindowActive(&form));
    list.setFocus();
    list.SelectRow(0);
    // The grid may report its selection only later, from the event loop. The commands read what
    // the last report left in shown, so the start has to be settled first.
    QTRY_COMPARE(shown, 0);

    // Each way of giving a command follows a Down key at once, with no wait between. The menu must
    // see row 1, F7 row 2 and the button row 3; a report that came too late would give 0, 1, 2.
    QTest::keyClick(&list, Qt::Key_Down);
    QTest::keyClick(&list, Qt::Key_P, Qt::AltModifier);
    menu->actions().constFirst()->trigger();
    menu->close();
    list.setFocus();
    QTest::keyClick(&list, Qt::Key_Down);
    QTest::keyClick(&list, Qt::Key_F7);
    QTest::keyClick(&list, Qt::Key_Down);
    QTest::mouseClick(&button, Qt::LeftButton);
    QCOMPARE(printed, (QList{1, 2, 3}));
}

void TApplicationTest::AMenuCarriesOutOneCommand()
{
    QMenu menu;
    int calls = 0;
    QAction* command = menu.addAction("Order", [&] { ++calls; });
    menu.popup({});
    const QPoint place = menu.actionGeometry(command).center();
    // The second click hits the same place after the first has carried out the command, as a hasty
    // double click does.
    for (int i = 0; i < 2; ++i)
        QTest::mouseClick(&menu, Qt::LeftButton, {}, place);
    QCOMPARE(calls, 1);
}

// As a busy display sends it: a repetition is a new press, at the time of its release.
void TApplicationTest::AHeldKeyIsOneCommand()
{
    TNqForm form;
    auto* list = new QWidget(&form);
    list->setFocusPolicy(Qt::StrongFocus);
    int deleted = 0, scrolled = 0;
    // Delete must not repeat while it is held, F7 may. The same keys are sent to both to show the
    // difference.
    auto* remove = new QShortcut(Qt::Key_Delete, list, list, [&] { ++deleted; });
    remove->setAutoRepeat(false);
    new QShortcut(Qt::Key_F7, list, list, [&] { ++scrolled; });
    form.show();
    QVERIFY(QTest::qWaitForWindowActive(&form));
    list->setFocus();
    // Shortcuts are looked up by this call of Qt and not by a plain key event; it also lets the
    // test set the time of the press.
    const auto press = [&](int key, ulong time) { qt_sendShortcutOverrideEvent(list, time, key, {}); };
    const auto release = [&](int key, ulong time) {
        QKeyEvent event(QEvent::KeyRelease, key, {});
        event.setTimestamp(time);
        QCoreApplication::sendEvent(list, &event);
    };
    // Presses come at 100, 700, 740 and 10'000, with releases at 700, 740 and 780. The middle two
    // coincide with a release and so are repetitions. Delete counts 100 and 10'000, which makes 2;
    // F7 counts all 4.
    for (const int key : {Qt::Key_Delete, Qt::Key_F7}) {
        press(key, 100);
        for (const ulong time : {700, 740}) {
            release(key, time);
            press(key, time);
        }
        release(key, 780);
        QCoreApplication::processEvents();  // the screen shows what it did
        press(key, 10'000);
    }
    QCOMPARE(deleted, 2);
    QCOMPARE(scrolled, 4);

    QLineEdit edit;
    int entered = 0, left = 0;
    QObject::connect(&edit, &QLineEdit::returnPressed, [&] { ++entered; });
    for (const int key : {Qt::Key_Return, Qt::Key_Escape})
        for (const ulong time : {1000, 1600, 1640})
            for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
                QKeyEvent event(type, key, {});
                // The presses at 1000, 1600 and 1640 are released at 1600, 1640 and 1680, so each
                // release falls on the next press and the three make one held key.
                event.setTimestamp(time + (type == QEvent::KeyRelease ? (time == 1000 ? 600 : 40) : 0));
                QCoreApplication::sendEvent(&edit, &event);
                // A press of Escape that the field does not accept would go on to its parent and
                // close a dialog; only the first of the three may do so.
                left +=
                    key == Qt::Key_Escape && type == QEvent::KeyPress && !event.isAccepted();  // to a dialog
            }
    QCOMPARE(entered, 1);
    QCOMPARE(left, 1);
}

void TApplicationTest::ComposedTextDoesNotDisturbLongWork()
{
    QLineEdit edit;
    const auto compose = [&edit] {
        QInputMethodEvent event;
        event.setCommitString("x");
        QCoreApplication::sendEvent(&edit, &event);
        return true;
    };
    // Here compose is the condition that the wait asks, so the text arrives in the midst of long
    // work and must not reach the field.
    LetMessagesThroughUntil(compose, std::chrono::seconds(1));
    QCOMPARE(edit.text(), "");
    compose();
    // A single x also shows that the text sent during the wait is not delivered afterwards.
    QCOMPARE(edit.text(), "x");
}

ORVANE_TEST(TApplicationTest)
#include "application_test.moc"
