/*
 * Opens the text window of a TNqMemoEdit and checks what the edit holds afterwards. The window is
 * closed before the opening call returns, so its answer is set up first in TScriptedWindows.
 * Ctrl+Return takes the text over and Escape drops it.
 */
#include "interface/edits/memo_edit.h"

#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QLabel>
#include <QPushButton>

class TMemoEditTest : public QObject
{
    Q_OBJECT

private slots:
    void EditsLinesInWindow();
    void ShowsReadOnlyText();
};

void TMemoEditTest::EditsLinesInWindow()
{
    TNqMemoEdit edit;
    edit.SetText("M8 <verzinkt>");
    edit.show();
    QVERIFY(QTest::qWaitForWindowActive(&edit));
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        const auto* lineCount = window.findChild<QLabel*>();
        // A single line isn't counted; the label gets its text with the second.
        QCOMPARE(lineCount->text(), "");
        QTest::keyClick(window.focusWidget(), Qt::Key_End);
        QTest::keyClick(window.focusWidget(), Qt::Key_Return);
        QTest::keyClicks(window.focusWidget(), "DIN 933");
        QCOMPARE(lineCount->text(), "!!2 Zeilen");
        QTest::keyClick(window.focusWidget(), Qt::Key_Return, Qt::ControlModifier);
    });
    QTest::keyClick(&edit, Qt::Key_Down, Qt::AltModifier);
    QCOMPARE(edit.GetText(), "M8 <verzinkt>\r\nDIN 933");
    // Unescaped, a tooltip with rich text would take <verzinkt> for a tag and not show it.
    QVERIFY(edit.toolTip().contains("&lt;verzinkt&gt;"));

    // Typing in the edit itself changes the first line and must keep the second, which is stored
    // after CR LF.
    QTest::keyClick(&edit, Qt::Key_Home);
    QTest::keyClicks(&edit, "2 × ");
    windows.Answer([](QWidget& window) {
        QTest::keyClicks(window.focusWidget(), "x");
        QTest::keyClick(window.focusWidget(), Qt::Key_Escape);
    });
    edit.OpenDialog();
    QCOMPARE(edit.GetText(), "2 × M8 <verzinkt>\r\nDIN 933");
}

void TMemoEditTest::ShowsReadOnlyText()
{
    TNqMemoEdit edit;
    edit.SetText("M8");
    edit.setReadOnly(true);
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        QTest::keyClicks(window.focusWidget(), "x");
        const QList<QPushButton*> buttons = window.findChildren<QPushButton*>();
        // Read-only text leaves nothing to accept or cancel, so one button is enough.
        QCOMPARE(buttons.size(), 1);
        QTest::mouseClick(buttons[0], Qt::LeftButton);
    });
    edit.OpenDialog();
    QCOMPARE(edit.GetText(), "M8");
}

ORVANE_TEST(TMemoEditTest)
#include "memo_edit_test.moc"
