// Finding the way through tree, drawing and parts list of the real viewer.
#include "support/test_runner.h"
#include "viewer/demo_viewer.h"

#include <QClipboard>
#include <QSignalSpy>

// Drives a demo viewer by mouse and keyboard and compares one text, State(), after the moves:
// assembly number, sheet index and, once a row is selected, its running number and the marked
// callout. The first test goes through tree, drawing, list and history, so its steps build on each
// other and their order matters. The second walks the tree down to its end and counts the loads.
// Both tests build their own viewer and share nothing.
class TCataloguePageTest : public QObject
{
    Q_OBJECT

private slots:
    void FromTheTreeToAPartAndBack()
    {
        TDemoViewer demo;
        QCOMPARE(demo.State(), "0 sheet 0");
        Click(demo.Tree().viewport(), demo.Node("Kreiselpumpen"));
        QCOMPARE(demo.State(), "4000-0000 sheet 0");
        // Right opens the branch and Down steps to its first child, so three rounds lead from
        // 4000-0000 down to 4110-0000.
        for (int level = 0; level < 3; ++level) {
            Press(Qt::Key_Right);
            Press(Qt::Key_Down);
        }
        QCOMPARE(demo.State(), "4110-0000 sheet 0");

        Click(demo.Drawing(), demo.Callout("3"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00003 marked 3");
        // Emptied first, so that an image found afterwards can only come from this Ctrl+C.
        QGuiApplication::clipboard()->clear();
        Press(Qt::Key_C, Qt::ControlModifier);
        QVERIFY(!QGuiApplication::clipboard()->image().isNull());
        Click(demo.Rows(), demo.Row("00004"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00004 marked 4");
        Press(Qt::Key_Down);
        demo.viewer.window.ApplicationIdle();
        Press(Qt::Key_Return);
        QCOMPARE(demo.State(), "4115-0000 sheet 0");
        const auto goByKey = [&](Qt::Key way) {
            demo.viewer.window.ApplicationIdle();  // it enables the ways back and forward
            Press(way, Qt::AltModifier);
        };
        goByKey(Qt::Key_Left);
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00005 marked 5");
        goByKey(Qt::Key_Right);
        QCOMPARE(demo.State(), "4115-0000 sheet 0");
        const auto goByMouse = [&](QWidget* below, const QPoint& place, Qt::MouseButton way) {
            demo.viewer.window.ApplicationIdle();
            QTest::mouseClick(below, way, {}, place);
            Settle();
        };
        // The pointer rests on a tree node other than the expected one: the back button must
        // follow the history and not select what lies below it.
        goByMouse(demo.Tree().viewport(), demo.Node("Kreiselpumpen"), Qt::BackButton);
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00005 marked 5");
        goByMouse(demo.Rows(), demo.Row("00004"), Qt::ForwardButton);
        QCOMPARE(demo.State(), "4115-0000 sheet 0");
        demo.List().Action(TAssemblyCommand::LevelUp).trigger();
        DoubleClick(demo.Drawing(), demo.Callout("5"));
        QCOMPARE(demo.State(), "4115-0000 sheet 0");

        demo.List().Action(TAssemblyCommand::Root).trigger();
        QCOMPARE(demo.State(), "0 sheet 0");
        // Running number and callout differ here: row 00027 carries number 26 and lies on the
        // sheet with index 2.
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00027"});  // as the search does
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 2 row 00027 marked 26");
        demo.List().Action(TAssemblyCommand::SheetBack).trigger();
        Click(demo.Drawing(), demo.Callout("12"));
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
    }

    void AWalkThroughTheWholeTreeEndsAndLoadsOnceAStep()
    {
        TDemoViewer demo;
        // Created after the viewer stands, so loads during its start don't count.
        QSignalSpy loads(&demo.List(), &TFormStdStueckListe::AssemblyShown);
        QStringList visited;
        int cycles = 0;
        demo.Tree().setFocus();
        for (int step = 0;; ++step) {
            QVERIFY(step < 200);
            const QModelIndex before = demo.Tree().currentIndex();
            if (!demo.Tree().isExpanded(before))
                Press(Qt::Key_Plus);
            Press(Qt::Key_Down);
            // Down on the last node leaves the current index as it was, which ends the walk.
            if (demo.Tree().currentIndex() == before)
                break;
            const QString number = demo.Page().Tree().SelectedVari();
            // A node without a number closes a cycle. It is left out of visited, so a load caused
            // by it would break the comparison at the next step.
            if (number.isEmpty()) {
                ++cycles;
                continue;
            }
            visited += number;
            QCOMPARE(demo.State(), number + " sheet 0");
            QCOMPARE(loads.count(), visited.size());
        }
        QCOMPARE(cycles, 1);
        QCOMPARE(visited.count("T-LOOP"), 2);
        QVERIFY(visited.count("8020-0000") > 1 && visited.contains("T-MISMATCH"));
    }
};

ORVANE_TEST(TCataloguePageTest)
#include "catalogue_page_test.moc"
