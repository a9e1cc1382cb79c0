// What the page does between its tree and its list.
#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "frame/plugin_manager.h"
#include "imaging/image_viewer.h"
#include "interface/grid/string_grid.h"
#include "support/test_page_host.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

#include <QSplitter>
#include <QToolBar>
#include <QToolButton>

namespace {

// It knows more of the pump's first drawing.
struct TDrawingPlugin : TAPIPluginManager
{
    int GetItemInfoPluginCount() override { return 1; }
    bool QueryItemInfo(int, const TItemInfoSubject& subject) override
    {
        // AddSheet names a drawing after assembly and sheet, so this is sheet 1 of PUMP. Its sheet
        // 2, PUMP2, gets no button.
        return subject.kind == "I" && subject.drawing.number == "PUMP1";
    }
    QIcon GetItemInfoIcon(int, const TItemInfoSubject&) override { return icon; }
    void ShowItemInfo(int, const QPoint&, const TItemInfoSubject& subject) override
    {
        shown += subject.drawing.number;
    }
    std::optional<TAssemblySheet> ResolveAssemblyLink(const TAssemblyKey&, const TAssemblyKey&,
                                                      const QString&, const QString&) override
    {
        // While this is empty, a link keeps the assembly that it names itself.
        return target;
    }

    QIcon icon = QPixmap(16, 16);
    std::optional<TAssemblySheet> target;
    QStringList shown;
};

// A catalogue with two drawn sheets for PUMP, and everything that a page needs around it. The
// order of the members matters: main holds pointers to those above it, and page, which is built on
// main and host, has to be destroyed before them.
struct TWindow
{
    TWindow()
    {
        DescribeLevel(catalogue.config);
        AddSheet(catalogue.dbs, "PUMP", "1", {"1", "BEARING||A"});
        AddSheet(catalogue.dbs, "PUMP", "2", {"2"});
        vis.Setup(catalogue.config, catalogue.dbs);
    }

    // Opens a new page in place of the last one, which is destroyed here. References taken from an
    // earlier page are invalid afterwards, while catalogue, settings and host carry over to the
    // new one.
    TFormTreeImageView& OpenPage(const QString& assembly)
    {
        page = std::make_unique<TFormTreeImageView>(main, host);
        page->ApplySettings({.hasModuleNavigation = true, .iconOrder = {}});
        page->SetUpdateMarks(true);
        page->SetRoot(KeyOf("0"));
        page->resize(1200, 500);
        page->show();
        page->SetActive(true);
        page->ShowAssemblyInTreeAndList(KeyOf(assembly));
        return *page;
    }

    TTestCatalogue catalogue;
    TVisObject vis;
    TArvUserSettings settings;
    TTestHost host;
    TDrawingPlugin plugin;
    TArvForm main = TArvForm({&catalogue.config, &catalogue.dbs, &vis, &settings, nullptr, &plugin}, nullptr);
    std::unique_ptr<TFormTreeImageView> page;
};

}  // namespace

class TTreeAndListTest : public QObject
{
    Q_OBJECT

private slots:
    void TheButtonsStepToTheNeighbouringAssemblies()
    {
        TWindow window;
        TFormTreeImageView& page = window.OpenPage("MOTOR");
        QAction& back = page.PartsList().Action(TAssemblyCommand::ModuleBack);
        QAction& forward = page.PartsList().Action(TAssemblyCommand::ModuleForward);
        // MOTOR is the first assembly below PUMP, so there is nothing to step back to, and BEARING
        // is the last, where the other button goes dead.
        QVERIFY(!back.isEnabled());
        forward.trigger();
        QCOMPARE(TextOf(page.PartsList().GetPath()), "0 PUMP BEARING");
        QVERIFY(!forward.isEnabled());
        back.trigger();
        // The step was made in the list, and the tree has to follow it.
        QCOMPARE(TextOf(page.Tree().GetSelectedPath()), "0 PUMP MOTOR");
        QCOMPARE(page.GetShownAssembly().number, "MOTOR");
    }

    void TheTreeKeepsTheWidthThatTheUserGaveIt()
    {
        TWindow window;
        const int usual = window.OpenPage("PUMP").Tree().width();
        QSplitterHandle* handle = window.page->findChild<QSplitter*>("SplitterMain")->handle(1);
        const QPoint grip = handle->rect().center();
        // Drags the handle between tree and list 100 pixels to the right, as a user would.
        QTest::mousePress(handle, Qt::LeftButton, {}, grip);
        QTest::mouseMove(handle, grip + QPoint(100, 0));
        QTest::mouseRelease(handle, Qt::LeftButton, {}, grip);
        const int width = window.page->Tree().width();
        QVERIFY(width > usual);
        // This is a new page, so the width must have been kept outside the old one.
        QCOMPARE(window.OpenPage("PUMP").Tree().width(), width);
    }

    // Otherwise the part of the last link would pass for the one that has been asked for.
    void ALinkIntoTheOpenAssemblyKeepsItsSheetButNoSelection()
    {
        TWindow window;
        TFormTreeImageView& page = window.OpenPage("PUMP");
        const TNqImgViewer& viewer = page.PartsList().Grid().ImageViewer();
        // The first key names a part that PUMP doesn't have, the second names none at all. Both
        // must clear the selection of row and hotspot, yet stay on the second sheet, which
        // SelectPosition has opened. The selection is made anew in each round, as the round before
        // has removed it.
        for (const TMaterialKey& part : {TMaterialKey{"none", "A"}, {}}) {
            QVERIFY(page.SelectPosition("00002"));
            QVERIFY(viewer.FindLinkByKey("2")->selected);
            page.ShowAssemblyWith(KeyOf("PUMP"), part);
            QCOMPARE(page.PartsList().Grid().SelectedRows(), QList<int>());
            QVERIFY(!viewer.FindLinkByKey("2")->selected);
            QCOMPARE(page.PartsList().CurrentSheetIndex(), 1);
        }
    }

    // "Order" takes what is marked.
    void AFilterLeavesTheMarksOfTheRowsThatItShows()
    {
        TWindow window;
        window.catalogue.AddPart("PUMP", "4711");  // as in 00002
        TFormTreeImageView& page = window.OpenPage("PUMP");
        page.PartsList().SetMultiSelect(true);
        TFormZeichnungStueckliste& list = page.PartsList().Grid();
        // Running numbers identify the rows, since row indexes shift as soon as a filter hides
        // something.
        const auto marked = [&] {
            QStringList numbers;
            for (const int row : list.SelectedRows())
                numbers += list.Model().Row(row).position.runningNumber;
            return numbers.join(u' ');
        };
        // The new filter value takes effect on the open page only through DisplayFilterChanged.
        const auto hide = [&](const QString& table, const QString& field, const QString& value) {
            window.catalogue.HideRows(table, field, {value});
            page.PartsList().DisplayFilterChanged(page);
        };
        QVERIFY(page.SelectPosition("00002"));
        list.AddToSelection({"00003"});
        // This hides a sheet but no row. Both marks stay, and the hotspot on the remaining sheet
        // has to be selected again.
        hide(IMAGES, IMAGES::I_BLATT, "1");
        QCOMPARE(marked(), "00002 00003");
        const TGearLink* hotspot = list.ImageViewer().FindLinkByKey("2");  // on the second sheet
        QVERIFY(hotspot && hotspot->selected);
        hide(KATALOG, KATALOG::K_LFDNR, "00003");
        QCOMPARE(marked(), "00002");
        hide(KATALOG, KATALOG::K_LFDNR, "00002");
        // When the last marked row is hidden, no other row inherits its mark.
        QCOMPARE(marked(), "");
    }

    void TheTreeMarksWhatAnUpdateHasBrought()
    {
        TTestDatabase update;
        TWindow window;
        // The update holds a single row, a copy of position 00004 of PUMP. It has to be attached
        // before the page opens and builds its tree.
        update.dbs.InsertRecord(
            KATALOG, *window.catalogue.dbs.ReadRecord(KATALOG, PositionKey({{"PUMP", "A"}, "00004"})));
        window.catalogue.config.Write(keys::UpdateIsNew, false);
        QVERIFY(window.catalogue.dbs.AttachUpdateDataBase(&update.config));
        TNqStringGrid& tree = window.OpenPage("MOTOR").Tree().TreeView();
        QStringList marked;
        for (TNqGridItem* node : tree.Items()) {
            TNqCellStyle style;
            // Asks for the style of a node just as the grid does for painting. An icon in the
            // first column is the mark.
            tree.OnStyleNeeded(*node, 0, style);
            if (!style.icons.isEmpty())
                marked += TextOf(TFormArvTreeView::GetNodePath(*node));
        }
        QCOMPARE(marked, {"0 PUMP BEARING"});
    }

    void APluginRedirectsLinksAndHasButtonsOnItsDrawings()
    {
        TWindow window;
        TFormStdStueckListe& list = window.OpenPage("PUMP").PartsList();
        // Handles pending events first, so that buttons are in place or gone before the search.
        // Copies of a QIcon share their cache key, which tells the plugin's button from the
        // others. The result is null if no such button is visible.
        const auto findButton = [&]() -> QToolButton* {
            QApplication::processEvents();
            for (QToolButton* button : list.findChildren<QToolButton*>())
                if (button->isVisible() && button->icon().cacheKey() == window.plugin.icon.cacheKey())
                    return button;
            return nullptr;
        };
        QVERIFY(findButton());
        QTest::mouseClick(findButton(), Qt::LeftButton);
        // Together with the click before, the double click and the extra release must open the
        // information only once.
        QTest::mouseDClick(findButton(), Qt::LeftButton);
        QTest::mouseRelease(findButton(), Qt::LeftButton);
        QCOMPARE(window.plugin.shown, {"PUMP1"});

        // A copy, because the last round below changes the sheet and with it the links of the
        // viewer.
        const TGearLink link = *list.Grid().ImageViewer().FindLinkByKey("BEARING||A");
        for (const auto& target :
             {std::optional<TAssemblySheet>(), {{KeyOf("MOTOR"), "3"}}, {{KeyOf("PUMP"), "1"}}}) {
            window.plugin.target = target;
            emit list.Grid().HotspotDblClickedNoRow(link);
        }
        // Three double clicks give two links. Without a target the link's own assembly is sent,
        // then MOTOR with its sheet in the last field. The third target lies in the open assembly,
        // so the list changes the sheet itself: "1" counts from zero and means the second one.
        QCOMPARE(window.host.links, QStringList({"E\tBEARING\tA", "E\tMOTOR\tA\t\t\t3"}));
        QCOMPARE(list.CurrentSheetIndex(), 1);
        QVERIFY(!findButton());

        window.plugin.icon = {};  // the place of such a button would cover a corner of the drawing
        // The page behind "list" is gone from here on.
        TFormStdStueckListe& other = window.OpenPage("PUMP").PartsList();
        QApplication::processEvents();
        QVERIFY(
            std::ranges::none_of(other.Grid().ImageViewer().findChildren<QToolBar*>(), &QWidget::isVisible));
    }
};

ORVANE_TEST(TTreeAndListTest)
#include "tree_and_list_test.moc"
