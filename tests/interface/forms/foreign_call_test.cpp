/*
 * Checks what happens to keys and clicks while the program is busy. During a TForeignCall they are
 * held back and delivered in order once it ends, except in windows that belong to the call; a
 * TRepetitionGuard drops clicks and keys repeated out of impatience. The tests send input through
 * the window handle, as the system would, and let the event loop run to see what arrives. Dialogs
 * are handled by TScriptedWindows, whose answers must be set before the dialog opens, since
 * showing it blocks.
 */
#include "interface/forms/foreign_call.h"
#include "interface/forms/form.h"
#include "interface/forms/message_dialogs.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QAction>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace std::chrono_literals;

namespace {

struct TTestWindow : TNqForm
{
    // The members have their widgets from the initializers below before this body runs, so it can
    // lay them out. The button takes no focus, so a click on it leaves the edit as the target of
    // keys.
    TTestWindow()
    {
        auto* layout = new QVBoxLayout(this);
        layout->addWidget(edit);
        layout->addWidget(button);
        button->setFocusPolicy(Qt::NoFocus);
        edit->setFocus();
        end->setShortcut(Qt::CTRL | Qt::Key_Q);
        connect(end, &QAction::triggered, this, &QWidget::close);
        addAction(end);
    }

    void Open()
    {
        static int left = 0;
        move(left += 20, 0);  // where the last one was, a click would be for that
        show();
        activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(this));
    }
    void Type(Qt::Key key) { QTest::keyClick(windowHandle(), key); }
    void CloseByKey() { QTest::keyClick(windowHandle(), Qt::Key_Q, Qt::ControlModifier); }
    void Click() { QTest::mouseClick(windowHandle(), Qt::LeftButton, {}, button->geometry().center()); }

    QLineEdit* edit = new QLineEdit;
    QPushButton* button = new QPushButton("Button");
    QAction* end = new QAction(this);
};

// Notes the time stamp of a mouse press and lets the event go on. Zero means that none has come
// yet.
struct TTimeOfPress : QObject
{
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::MouseButtonPress)
            time = static_cast<const QMouseEvent*>(event)->timestamp();
        return false;
    }

    quint64 time = 0;
};

}  // namespace

class TForeignCallTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsTheUserFromItsCaller()
    {
        TTestWindow window;
        QStringList textsAtClicks;
        connect(window.button, &QPushButton::clicked, &window, [&] { textsAtClicks += window.edit->text(); });
        window.Open();
        try {
            const TForeignCall call;
            window.Type(Qt::Key_1);
            {
                // The end of the inner call must not release anything, as the outer one still
                // runs.
                const TForeignCall inner;
                window.Type(Qt::Key_2);
            }
            window.Click();
            window.Click();  // nothing has happened
            QCOMPARE(QGuiApplication::overrideCursor()->shape(), Qt::WaitCursor);
            // Neither a mouse move nor running the event loop may let the held input through.
            QTest::mouseMove(window.windowHandle(), {1, 1});
            QCoreApplication::processEvents();
            QVERIFY(window.edit->text().isEmpty() && textsAtClicks.isEmpty());
            // Unwinding the stack ends the call. The 3 is typed before the event loop has
            // delivered what was held, and yet it must come behind it: 1, 2, the click, 3. The
            // click therefore sees "12", and a single entry shows that the second click was
            // dropped.
            throw std::runtime_error("the plug-in has failed");
        } catch (const std::runtime_error&) {
            window.Type(Qt::Key_3);
        }
        QTRY_COMPARE(window.edit->text(), "123");
        QCOMPARE(textsAtClicks, QStringList("12"));
        QVERIFY(!QGuiApplication::overrideCursor());
        {
            const TForeignCall call;
            // Closing is put off as well: it is refused during the call and done afterwards
            // without being asked for again.
            QVERIFY(!window.close());
        }
        QTRY_VERIFY(!window.isVisible());
    }

    // Else keys from before it would seem to come behind it.
    void AHeldClickKeepsItsTime()
    {
        TTestWindow window;
        TTimeOfPress press;
        window.Open();
        // Installed on the window handle, where the press passes before it reaches a widget.
        window.windowHandle()->installEventFilter(&press);
        {
            const TForeignCall call;
            window.Click();
            QCOMPARE(press.time, 0);
        }
        QTRY_VERIFY(press.time > 0);
    }

    void ADoubleClickIsNoRepeatedClick()
    {
        TTestWindow window;
        int clicks = 0;
        connect(window.button, &QPushButton::clicked, &window, [&] { ++clicks; });
        window.edit->setText("seal");
        window.Open();
        {
            const TForeignCall call;
            // In the edit the double click has to survive, as it selects the word "seal", which
            // the 1 then replaces. On the button it counts as one click.
            for (const QWidget* control : std::initializer_list<QWidget*>{window.edit, window.button})
                QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, control->geometry().center());
            window.Type(Qt::Key_1);
        }
        QTRY_COMPARE(window.edit->text(), "1");  // in place of the selected word
        QCOMPARE(clicks, 1);
    }

    void RepetitionsOfTheImpatientAreDropped()
    {
        TTestWindow window;
        int clicks = 0;
        window.button->setAutoRepeat(true);  // each click counts
        connect(window.button, &QPushButton::clicked, &window, [&] { ++clicks; });
        window.Open();
        // Stands for a command that keeps the program busy. The sleep runs no event loop.
        const auto call = [](int duration) {
            const TRepetitionGuard onlyOnce;
            QTest::qSleep(duration);
        };
        window.Click();
        // A click right after a command of 250 ms is taken for a repetition, although the guard is
        // already gone. After a pause of 200 ms a click counts again, and so does one right after
        // a command that took no time.
        call(250);
        window.Click();
        QCOMPARE(clicks, 1);
        QTest::qWait(200);
        window.Click();
        QCOMPARE(clicks, 2);
        call(0);
        window.Click();
        QCOMPARE(clicks, 3);

        window.button->setFocusPolicy(Qt::StrongFocus);
        window.button->setFocus();
        window.Type(Qt::Key_Space);
        QCOMPARE(clicks, 4);
        // After a press of the space bar, both another one and a mouse click on the same button
        // are dropped. The same key in the edit is new input and arrives at once.
        call(250);
        window.Type(Qt::Key_Space);
        window.Click();
        QCOMPARE(clicks, 4);
        window.edit->setFocus();
        window.Type(Qt::Key_Space);
        QCOMPARE(window.edit->text(), " ");
    }

    void TheProgramEndsBehindACommand()
    {
        TTestWindow window;
        TNqForm::SetMainForm(&window);
        window.Open();
        {
            const TRepetitionGuard onlyOnce;
            // The first try is refused while the guard lives, even with the event loop running for
            // 100 ms. The window closes by itself once the guard has gone.
            QVERIFY(!window.close());
            QTest::qWait(100);
            QVERIFY(window.isVisible());
        }
        QTRY_VERIFY(!window.isVisible());

        window.Open();
        window.end->setMenuRole(QAction::QuitRole);
        // Lives to the end of the test, so the window can close just by way of the question.
        const TRepetitionGuard endless;
        for (const bool isConfirmed : {false, true}) {
            window.CloseByKey();
            window.CloseByKey();  // from habit
            // The first two presses are made without a scripted answer. The one after 3.1 seconds
            // asks exactly once, and the answer decides whether the window closes although the
            // guard still lives.
            QTest::qWait(3100);
            TScriptedPrompts prompts;
            prompts.Answer(isConfirmed ? PromptYes : PromptNo);
            window.CloseByKey();
            QCOMPARE(window.isVisible(), !isConfirmed);
            QCOMPARE(prompts.TakeTexts().size(), 1);
            QTest::qWait(50);  // nothing is held back any more
        }
    }

    void EnterAndItsWindowAreOneStep()
    {
        TTestWindow dialog;
        dialog.button->setDefault(true);
        connect(dialog.button, &QPushButton::clicked, &dialog, [&] { dialog.SetModalResult(ModalOk); });
        TScriptedWindows windows;
        windows.Answer([&](QWidget&) {
            const TForeignCall call;
            // Held until the call ends with this function. It then presses the default button,
            // which sets the result; if the key were lost, ShowModal would not return.
            dialog.Type(Qt::Key_Return);
        });
        QCOMPARE(dialog.ShowModal(), int(ModalOk));
    }

    void LetsTheUserIntoWindowsThatItOpens()
    {
        TTestWindow window;
        auto* page = new QWidget;
        // Not in a layout, so it sits in the top left corner of the page, where the click at (5,
        // 5) hits it.
        auto* ofPlugin = new QPushButton("Log in", page);
        int clicks = 0;
        connect(ofPlugin, &QPushButton::clicked, page, [&] { ++clicks; });
        window.layout()->addWidget(page);
        page->setMinimumHeight(50);
        // Marks the page as a place of the plug-in inside a window of the program. Clicks there
        // pass at once, while the 1 typed into the edit of the same window is held.
        TForeignCall::GivePlace(*page);
        window.Open();
        {
            const TForeignCall call;
            QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {},
                              page->geometry().topLeft() + QPoint(5, 5));
            QCOMPARE(clicks, 1);
            window.edit->setFocus();
            window.Type(Qt::Key_1);
            QWidget own;  // of a plug-in, which may wait for it
            auto* ownEdit = new QLineEdit(&own);
            own.show();
            own.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&own));
            QTest::keyClick(own.windowHandle(), Qt::Key_2);
            QCOMPARE(ownEdit->text(), "2");

            // Built and shown during the call, so it takes input like the plug-in's own window.
            // Otherwise a call that waits for an answer would wait forever.
            TTestWindow dialog;
            TScriptedWindows windows;
            windows.Answer([&](QWidget&) {
                dialog.Type(Qt::Key_3);
                dialog.close();
            });
            QCOMPARE(dialog.ShowModal(), int(ModalCancel));
            QCOMPARE(dialog.edit->text(), "3");
        }
        // Long work that keeps the user's input waiting goes first.
        QVERIFY(!LetMessagesThroughUntil([&] { return !window.edit->text().isEmpty(); }, 100ms));
        // Arrives when the event loop runs again after the wait above has run out.
        QTRY_COMPARE(window.edit->text(), "1");
    }

    // The dialog may tell that a plug-in has failed to send an order.
    void ImpatientShortcutsDoNotEndTheProgramBelowADialog()
    {
        TTestWindow window, dialog;
        TNqForm::SetMainForm(&window);
        window.Open();
        {
            const TRepetitionGuard onlyOnce;
            // Held by the guard and then dropped when the dialog opens. Delivered later, they
            // would close the main window beneath it.
            window.CloseByKey();
            window.CloseByKey();
        }
        TScriptedWindows windows;
        windows.Answer([&](QWidget&) {
            // Gives a held shortcut time to arrive while the dialog is open.
            QTest::qWait(50);
            dialog.close();
        });
        dialog.ShowModal();
        QVERIFY(window.isVisible());
    }

    // A busy program gets the answer and the next click at once.
    void WhoHasAskedGoesOnBeforeTheNextClick()
    {
        TTestWindow window;
        int clicks = 0;
        window.button->setAutoRepeat(true);  // each click counts
        connect(window.button, &QPushButton::clicked, &window, [&] { ++clicks; });
        TScriptedWindows windows;
        // Used twice: called directly, and as the answer to a modal window, where closing the
        // window at the end lets ShowModal return. The count starts again at 0 each time.
        const auto ask = [&](QWidget&) {
            clicks = 0;
            windows.Answer([&](QWidget& question) {
                question.close();
                window.Click();
            });
            ShowInfoMessage("Deleted");
            // The click was made before ShowInfoMessage returned, but the code that asked must go
            // on first. The click arrives when that code runs the event loop.
            QCOMPARE(clicks, 0);
            QTRY_COMPARE(clicks, 1);
            windows.Answer([&](QWidget& dialog) {
                // The cast to a reference throws if the window is not a QFileDialog, so it checks
                // the kind of dialog too.
                dynamic_cast<QFileDialog&>(dialog).reject();
                window.Click();
            });
            ShowFileDialog({});
            QCOMPARE(clicks, 1);
            QTRY_COMPARE(clicks, 2);
            window.close();
        };
        window.Open();
        ask(window);
        windows.Answer(ask);
        window.ShowModal();
    }

    void DropsWhatWouldGoBelowADialog()
    {
        TTestWindow window, dialog;
        bool isClicked = false;
        connect(window.button, &QPushButton::clicked, &window, [&] { isClicked = true; });
        window.Open();
        {
            const TForeignCall call;
            // Still held when the call ends, as no event loop runs before the dialog opens.
            window.Click();
        }
        TScriptedWindows windows;
        windows.Answer([&](QWidget&) {
            // Would deliver the click if it were still waiting. It was meant for the window that
            // the dialog now blocks.
            QCoreApplication::processEvents();
            dialog.close();
        });
        dialog.ShowModal();
        QVERIFY(!isClicked);
    }
};

ORVANE_TEST(TForeignCallTest)
#include "foreign_call_test.moc"
