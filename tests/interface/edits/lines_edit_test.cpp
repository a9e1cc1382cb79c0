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
    markdown->setData("text/markdown", "\n*verzinkt*");
    markdown->setText("\n*verzinkt*");
    QGuiApplication::clipboard()->setMimeData(markdown);
    QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
    QCOMPARE(edit.StoredLines(), "M8\r\n*verzinkt*");
}

ORVANE_TEST(TLinesEditTest)
#include "lines_edit_test.moc"
