/*
 * Checks what TLinesEdit makes of pasted, typed and composed text. It takes plain text only,
 * stores line ends as CR LF, and asks OnCut how much of a text fits, calling OnFull whenever
 * something had to be left out.
 */
#include "interface/edits/lines_edit.h"

#include "support/test_runner.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

class TLinesEditTest : public QObject
{
    Q_OBJECT

private slots:
    void PastesPlainText();
    void TakesNoMoreThanFits();
};

// Without an owner, or with one that doesn't answer, the clipboard has no formats.
void TLinesEditTest::PastesPlainText()
{
    TLinesEdit edit("M8");
    edit.moveCursor(QTextCursor::End);
    QGuiApplication::clipboard()->setMimeData(new QMimeData);
    QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
    QCOMPARE(edit.StoredLines(), "M8");

    auto* markdown = new QMimeData;
    // The plain text must win over Markdown, so the asterisks and the leading line break stay.
    markdown->setData("text/markdown", "\n*verzinkt*");
    markdown->setText("\n*verzinkt*");
    QGuiApplication::clipboard()->setMimeData(markdown);
    QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
    QCOMPARE(edit.StoredLines(), "M8\r\n*verzinkt*");
}

void TLinesEditTest::TakesNoMoreThanFits()
{
    TLinesEdit edit;
    int refused = 0;
    edit.OnCut = [](const QString& text) { return text.left(5); };
    edit.OnFull = [&] { ++refused; };
    // The limit is five characters, so the 2 and the 0 are refused, one call each.
    QTest::keyClicks(&edit, "M8 x 20");
    QCOMPARE(edit.toPlainText(), "M8 x ");
    QCOMPARE(refused, 2);
    edit.undo();
    QCOMPARE(edit.toPlainText(), "");
    edit.redo();

    edit.moveCursor(QTextCursor::Start);
    // Selects "M8 ", whose three characters make room for 123. The paste, Return and the accent
    // each add a refusal, making five.
    edit.moveCursor(QTextCursor::NextWord, QTextCursor::KeepAnchor);
    QGuiApplication::clipboard()->setText("12345");
    edit.paste();
    QCOMPARE(edit.toPlainText(), "123x ");
    QTest::keyClick(&edit, Qt::Key_Return);
    QInputMethodEvent accent;
    accent.setCommitString("é");
    QCoreApplication::sendEvent(&edit, &accent);
    QCOMPARE(edit.toPlainText(), "123x ");
    QCOMPARE(refused, 5);
}

ORVANE_TEST(TLinesEditTest)
#include "lines_edit_test.moc"
