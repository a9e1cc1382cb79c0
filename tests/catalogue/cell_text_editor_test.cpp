/*
 * Checks what the cell editor of the grid does with keys: which moves it hands on, when it offers
 * its text and when it tells of Enter or Esc. Each test shows a real grid whose OnEditorNeeded
 * makes the editor, and sends keys to whatever widget has the focus. The callbacks write into
 * local variables that stand before the grid and so outlive it.
 */
#include "catalogue/cell_text_editor.h"

#include "interface/grid/string_grid.h"
#include "support/test_runner.h"

#include <QApplication>

class TCellTextEditorTest : public QObject
{
    Q_OBJECT

private slots:
    // Each press begins a new edit of "Ri", which is selected.
    void NavigationHandsOnTheMoves()
    {
        QStringList moves;
        bool isRefused = false;
        TNqStringGrid grid;
        // One editable column and one row are enough, as the moves are only noted and not carried
        // out.
        grid.SetColumns({{.isEditable = true}});
        grid.SetRowCount(1);
        grid.OnEditorNeeded = [&](TNqGridItem&, int) {
            auto editor = std::make_unique<TNqElTreeInplaceAdvancedEdit>(
                "Ri", [&](const QString&) { return !isRefused; });
            editor->OnNavigate = [&](int dx, int dy, bool tab, bool page) {
                moves += QString("%1 %2 %3 %4").arg(dx).arg(dy).arg(tab).arg(page);
            };
            return editor;
        };
        grid.show();
        // Keys go to the focus widget of the application, which exists only once the window is
        // active.
        QVERIFY(QTest::qWaitForWindowActive(&grid));
        const auto press = [&](const QList<Qt::Key>& keys) {
            grid.EditCell(grid.Row(0), 0);
            for (const Qt::Key key : keys)
                QTest::keyClick(QApplication::focusWidget(), key);
        };
        press({Qt::Key_Left, Qt::Key_Left, Qt::Key_Left});  // the third leaves the text
        press({Qt::Key_Right, Qt::Key_Right});
        press({Qt::Key_PageUp});
        press({Qt::Key_Down});
        press({Qt::Key_Tab});
        press({Qt::Key_Backtab});
        // Esc ends the edit without a move, so seven edits give six entries.
        press({Qt::Key_X, Qt::Key_Escape});
        QCOMPARE(moves, QStringList({"-1 0 0 0", "1 0 0 0", "0 -1 0 1", "0 1 0 0", "1 0 1 0", "-1 0 1 0"}));
        // A text that is not accepted keeps the editor from moving on, so no seventh entry
        // appears.
        isRefused = true;
        press({Qt::Key_X, Qt::Key_Down});
        QCOMPARE(moves.size(), 6);
    }

    void TypingReplacesTheText_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<Qt::Key>("key");
        QTest::addColumn<QString>("told");
        QTest::addColumn<int>("row");
        // The text is offered first, and Enter is told only after it was accepted. "nut" stands
        // there without "Ri", since typing replaces the selection.
        QTest::newRow("Enter is told") << "nut" << Qt::Key_Return << "nut;Enter;" << 0;
        QTest::newRow("refused") << "?" << Qt::Key_Return << "?;" << 0;
        // The first use of Esc is spent on the typed text, so neither the text nor the key is
        // told.
        QTest::newRow("Esc drops it") << "nut" << Qt::Key_Escape << "" << 0;
        QTest::newRow("Esc with nothing to drop") << "" << Qt::Key_Escape << "Esc;" << 0;
        // No OnNavigate is set in this test, so the grid makes the step itself and row 1 gets
        // selected.
        QTest::newRow("nobody waits for Down") << "nut" << Qt::Key_Down << "nut;" << 1;
    }

    void TypingReplacesTheText()
    {
        QFETCH(QString, typed);
        QFETCH(Qt::Key, key);
        QString told;
        TNqStringGrid grid;
        grid.SetColumns({{.isEditable = true}});
        grid.SetRowCount(2);
        grid.OnEditorNeeded = [&](TNqGridItem&, int) {
            auto editor = std::make_unique<TNqElTreeInplaceAdvancedEdit>("Ri", [&](const QString& text) {
                told += text + ";";
                return !text.contains(u'?');
            });
            editor->OnEnterKey = [&] { told += "Enter;"; };
            editor->OnEscapeKey = [&] { told += "Esc;"; };
            return editor;
        };
        grid.show();
        QVERIFY(QTest::qWaitForWindowActive(&grid));
        QVERIFY(grid.EditCell(grid.Row(0), 0));
        QTest::keyClicks(QApplication::focusWidget(), typed);
        QTest::keyClick(QApplication::focusWidget(), key);
        QTEST(told, "told");
        QTEST(grid.GetSelectedRow(), "row");
    }
};

ORVANE_TEST(TCellTextEditorTest)
#include "cell_text_editor_test.moc"
