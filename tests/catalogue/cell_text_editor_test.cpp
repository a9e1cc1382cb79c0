#include "catalogue/cell_text_editor.h"

#include "interface/grid/string_grid.h"
#include "support/test_runner.h"

#include <QApplication>

class TCellTextEditorTest : public QObject
{
    Q_OBJECT

private slots:
    void TypingGoesOnBehindTheText_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<Qt::Key>("key");
        QTest::addColumn<QString>("told");
        QTest::addColumn<int>("row");
        QTest::newRow("Enter is told") << "ng" << Qt::Key_Return << "Ring;Enter;" << 0;
        QTest::newRow("refused") << "?" << Qt::Key_Return << "Ri?;" << 0;
        QTest::newRow("Esc drops it") << "ng" << Qt::Key_Escape << "" << 0;
        QTest::newRow("nobody waits for Down") << "ng" << Qt::Key_Down << "Ring;" << 1;
    }

    void TypingGoesOnBehindTheText()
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
