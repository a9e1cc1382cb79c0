// The real viewer on the demo catalogue, driven as a person would.
#include "catalogue/catalogue_page.h"

#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/drawing_list_form.h"
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "frame/frame_keys.h"
#include "imaging/image_viewer.h"
#include "information/information_window.h"
#include "interface/component_translation.h"
#include "interface/flyer.h"
#include "interface/grid_model.h"
#include "interface/string_grid.h"
#include "support/demo_copy.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "viewer/test_viewer.h"
#include "viewer/user_settings_reset.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_parts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSignalSpy>

namespace {

const TAssemblyKey pumpEnd = {"4110-0000", "A"};

QStringList asked;  // of the basket and of the related information

struct TNotingBasket : TFormBestell
{
    using TFormBestell::TFormBestell;

    TArvDbs& GetQuotationDbs() const override { return GetDbs(); }
    bool IsQuotationSystem() const override { return false; }
    bool IsBasketPending(const TPositionKey&) override { return false; }
    void AddPosition(const TBasketAddition& addition) override
    {
        asked += "one " + addition.position.runningNumber;
    }
    void AddPositions(const TArvRecords& rows, bool) override
    {
        asked += "all " + ColumnOf(rows, KATALOG::K_LFDNR);
    }
    bool HasBaskets() const override { return true; }
    void PrintBasket() override {}
};

struct TNotingInfo : TRelatedInfoWindow
{
    using TRelatedInfoWindow::TRelatedInfoWindow;

    void SetRequest(const TRelInfoData& request) override
    {
        asked += "info " + request.part.material + request.preferredKey;
    }
    void Refresh() override {}
};

TPageRegistry PagesWithStandIns()
{
    TPageRegistry pages = RegisterViewerParts();
    pages.MakeOrderList = [](TArvForm& owner, TPageHost&) { return new TNotingBasket(&owner); };
    pages.MakeRelatedInfoWindow = [](TArvForm& owner, TPageHost&) { return new TNotingInfo(&owner); };
    return pages;
}

void Settle()  // clicks are told later, and so is what follows from them
{
    for (int pass = 0; pass < 3; ++pass)
        QCoreApplication::processEvents();
}

void Click(QWidget* widget, const QPoint& point, Qt::KeyboardModifiers modifiers = {})
{
    QTest::mouseClick(widget, Qt::LeftButton, modifiers, point);
    Settle();
}

void DoubleClick(QWidget* widget, const QPoint& point)
{
    Click(widget, point);
    QTest::mouseDClick(widget, Qt::LeftButton, {}, point);
    QTest::mouseRelease(widget, Qt::LeftButton, {}, point);
    Settle();
}

void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
{
    QTest::keyClick(QApplication::focusWidget(), key, modifiers);
    Settle();
}

QPoint PlaceOf(TNqStringGrid& grid, TNqGridItem& item, int column)
{
    grid.MakeVisible(item);
    return grid.visualRect(static_cast<TNqGridModel*>(grid.model())->IndexOf(item, column)).center();
}

struct TDemoViewer : TDemoCopy
{
    explicit TDemoViewer(const std::function<void(TArvConfig&)>& configure = {})
    {
        {
            TArvConfig config;
            config.OpenProjectFile(ProjectFile());
            config.Write(keys::InstallFolder, QDir(folder.path()).dirName() + " user");
            config.Write(keys::AutoPreview, false);
            config.Write(keys::WithListSearch, true);
            config.Write(keys::WithMultiSelection, true);
            if (configure)
                configure(config);
        }
        if (!viewer.Start())
            throw std::runtime_error("the viewer has not started");
        viewer.objects.config.SetDatabaseLanguage("DE");
        viewer.window.RefreshTexts();
        viewer.window.showNormal();
        viewer.window.resize(1280, 800);
        Activate();
        asked.clear();
    }

    void Activate()
    {
        viewer.window.activateWindow();
        if (!QTest::qWaitForWindowActive(&viewer.window))
            throw std::runtime_error("the viewer is not active");
    }

    TFormTreeImageView& Page() const { return *viewer.window.findChild<TFormTreeImageView*>(); }
    TNqStringGrid& Tree() const { return Page().Tree().TreeView(); }
    TFormStdStueckListe& List() const { return Page().PartsList(); }
    TFormZeichnungStueckliste& Grid() const { return List().Grid(); }
    QWidget* Rows() const { return Grid().GridListe().viewport(); }
    TNqImageView* Drawing() const { return Grid().ImageViewer().Gear(); }

    QPoint Node(const QString& caption) const
    {
        for (TNqGridItem* node : Tree().Items())
            if (Tree().TextOf(*node, 0).contains(caption))
                return PlaceOf(Tree(), *node, 0);
        throw std::runtime_error("no node " + caption.toStdString());
    }

    int RowOf(const QString& runningNumber) const
    {
        int row = 0;
        while (Grid().Model().Row(row).lfdNr != runningNumber)
            ++row;
        return row;
    }

    QPoint Row(const QString& runningNumber) const
    {
        return PlaceOf(Grid().GridListe(), Grid().GridListe().Row(RowOf(runningNumber)), ColumnFirstField);
    }

    QPoint Icon(const QString& runningNumber, const QString& name) const
    {
        const int row = RowOf(runningNumber);
        const int y = Row(runningNumber).y();
        List().BuildRowIcons(row);
        for (int x = 0; x < Rows()->width(); ++x)
            if (Grid().Model().IconName(row, Grid().IconAtPosition(row, x)) == name)
                return {x + 4, y};
        throw std::runtime_error("no icon " + name.toStdString());
    }

    QPoint Callout(const QString& key) const
    {
        const TGearLink* link = Drawing()->FindLinkByKey(key);
        if (!link)
            throw std::runtime_error("no callout " + key.toStdString());
        QPoint point;
        while (Drawing()->ViewToImageX(point.x()) < link->rect.center().x())
            ++point.rx();
        while (Drawing()->ViewToImageY(point.y()) < link->rect.center().y())
            ++point.ry();
        return point;
    }

    // As in "4110-0000 sheet 0 row 00003 marked 3", when tree, heading and list agree on the assembly.
    QString State() const
    {
        const QString heading = List().findChild<QLabel*>("LabelUeberschrift")->text();
        if (Page().Tree().GetSelectedPath() != List().GetPath() ||
            Page().Tree().SelectedAssembly() != List().Assembly() ||
            Page().Tree().GetSelectedText() != heading)
            return "tree at " + Page().Tree().GetSelectedText() + ", list at " + heading;
        QString state = QString("%1 sheet %2").arg(List().Assembly().number).arg(List().CurrentSheetIndex());
        if (const TStueckRow* row = Grid().SelectedRowObject())
            state += " row " + row->lfdNr;
        QSet<QString> marked;
        for (int i = 0; Drawing() && i < Drawing()->GetLinkCount(); ++i)
            if (Drawing()->GetLink(i).selected)
                marked += Drawing()->GetLink(i).key;
        return marked.isEmpty() ? state : state + " marked " + marked.values().join(u' ');
    }

    void SetFilter(const std::function<void(TArvFilter&)>& change)
    {
        change(viewer.objects.dbs.GetFilter());
        viewer.objects.dbs.DoFilterChanged();
        Settle();
    }

    TScriptedWindows windows;
    TTestViewer viewer = TTestViewer({"-STARTCONFIG:" + ProjectFile()}, PagesWithStandIns());
};

}  // namespace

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
        for (int level = 0; level < 3; ++level) {
            Press(Qt::Key_Right);
            Press(Qt::Key_Down);
        }
        QCOMPARE(demo.State(), "4110-0000 sheet 0");

        Click(demo.Drawing(), demo.Callout("3"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00003 marked 3");
        Click(demo.Rows(), demo.Row("00004"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00004 marked 4");
        Press(Qt::Key_Down);
        demo.viewer.window.ApplicationIdle();
        Press(Qt::Key_Return);
        QCOMPARE(demo.State(), "4115-0000 sheet 0");
        Press(Qt::Key_Left, Qt::AltModifier);
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00005 marked 5");
        Press(Qt::Key_Right, Qt::AltModifier);
        QCOMPARE(demo.State(), "4115-0000 sheet 0");
        demo.List().Action(TAssemblyCommand::LevelUp).trigger();
        DoubleClick(demo.Drawing(), demo.Callout("5"));
        QCOMPARE(demo.State(), "4115-0000 sheet 0");

        demo.List().Action(TAssemblyCommand::Root).trigger();
        QCOMPARE(demo.State(), "0 sheet 0");
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00027"});  // as the search does
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 2 row 00027 marked 26");
        demo.List().Action(TAssemblyCommand::SheetBack).trigger();
        Click(demo.Drawing(), demo.Callout("12"));
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
    }

    void TheUserStaysWhereHeIsWhenLanguageOrFilterChange()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        const QString german = demo.Page().Tree().GetSelectedText();
        demo.viewer.objects.config.SetDatabaseLanguage("FR");
        demo.viewer.objects.config.SetViewerLanguage("FR");
        ChangeInterfaceLanguage("FR");
        demo.viewer.window.RefreshTexts();
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        QVERIFY(demo.Page().Tree().GetSelectedText() != german);
        QCOMPARE(demo.Tree().TextOf(demo.Tree().Row(0), 0), "Catalogue complet");

        const int rowCount = demo.Grid().Model().RowCount();
        demo.SetFilter([](TArvFilter& filter) {
            filter.GetFilter(0).Active = true;
            filter.GetFilter(0).Values = {"205001"};
        });
        QCOMPARE(demo.Grid().Model().RowCount(), rowCount - 1);
        Click(demo.Drawing(), demo.Callout("9"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00010 marked 9");

        demo.windows.Press(ModalOk);
        demo.SetFilter([](TArvFilter& filter) {
            TArvFilterTyp hidesPumpSet;
            hidesPumpSet.Art = TFilterKind::Text;
            hidesPumpSet.Logic = TFilterLogic::NoValue;
            hidesPumpSet.Items = {{KATALOG, KATALOG::K_MATNR}};
            hidesPumpSet.Values = {"4101-0000"};
            hidesPumpSet.Active = true;
            filter.AddFilter(hidesPumpSet);
        });
        QCOMPARE(demo.windows.TakeTexts(), QStringList("Le filtre actif exclut l'ensemble affiché."));
        QCOMPARE(demo.State(), "0 sheet 0");

        // A link gets what it names, though the tree lacks it: never the row of that number in another list.
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00003"});
        Settle();
        QCOMPARE(demo.Grid().SelectedRowObject()->matNr, "4110-0030");
        QVERIFY(demo.Page().Tree().GetSelectedPath().isEmpty());
        demo.viewer.window.ApplicationIdle();
        Click(demo.Tree().viewport(), demo.Node("Catalogue complet"));
        QCOMPARE(demo.State(), "0 sheet 0");
        demo.viewer.window.GoBack();
        demo.viewer.window.RefreshTexts();
        Settle();
        QCOMPARE(demo.Grid().SelectedRowObject()->matNr, "4110-0030");
        QVERIFY(demo.Page().Tree().GetSelectedPath().isEmpty());
        demo.SetFilter([](TArvFilter& filter) { filter.DeactivateAll(nullptr); });
        QCOMPARE(demo.State(), "4110-0000 sheet 0");
    }

    void ReadingTheTreeAnewKeepsItsOpenBranches()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet({"5040-0000", "A"}, 0);
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        const qsizetype nodeCount = demo.Tree().Items().size();
        QSignalSpy changes(&demo.Page().Tree(), &TFormArvTreeView::Changed);
        demo.viewer.window.RefreshViews();
        Settle();
        QVERIFY(!changes.isEmpty());
        QCOMPARE(demo.Tree().Items().size(), nodeCount);
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
    }

    void AResetRestoresTheArrangementAndKeepsThePlace_data()
    {
        QTest::addColumn<bool>("isInView");
        QTest::newRow("in view") << true;
        QTest::newRow("behind another page") << false;
    }

    void AResetRestoresTheArrangementAndKeepsThePlace()
    {
        QFETCH(bool, isInView);
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        demo.List().Action(TAssemblyCommand::ListBelow).trigger();
        demo.List().Action(TAssemblyCommand::ShowTree).trigger();
        demo.Page().SetActive(isInView);
        demo.windows.Answer([](QWidget& dialog) {
            dialog.findChild<QCheckBox*>("cbxOtherSettings")->setChecked(false);
            dialog.findChild<QPushButton*>("btnOk")->click();
        });
        ShowUserSettingsReset(demo.viewer.window);
        demo.Page().SetActive(true);
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        QVERIFY(demo.Grid().IsPartsListRight() && demo.Tree().isVisible());
    }

    void AWalkThroughTheWholeTreeEndsAndLoadsOnceAStep()
    {
        TDemoViewer demo;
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
            if (demo.Tree().currentIndex() == before)
                break;
            const QString number = demo.Page().Tree().SelectedVari();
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

    void TheIconsOfARowOrderAndTellMore()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        Click(demo.Rows(), demo.Icon("00002", "ImgShopBasket"));
        Click(demo.Rows(), demo.Row("00002"));
        Click(demo.Rows(), demo.Icon("00004", "ImgShopBasket"), Qt::ShiftModifier);
        QCOMPARE(std::exchange(asked, {}), QStringList({"one 00002", "all 00002 00003 00004"}));

        const auto orderSharedPosition = [&](const QList<int>& picked, const QString& button) {
            demo.windows.Answer([=](QWidget& dialog) {
                TNqStringGrid& rows = dialog.findChild<TFormZeichnungStueckliste*>()->GridListe();
                QCOMPARE(rows.RowCount(), 2);
                for (const int row : picked)
                    Click(rows.viewport(), PlaceOf(rows, rows.Row(row), ColumnFirstField),
                          Qt::ControlModifier);
                dialog.findChild<QPushButton*>(button)->click();
            });
            Click(demo.Rows(), demo.Icon("00009", "ImgShopBasket"));
            return std::exchange(asked, {}).join(u';');
        };
        QCOMPARE(orderSharedPosition({1}, "BtnBestell"), "one 00010");
        QCOMPARE(orderSharedPosition({0, 1}, "BtnBestell"), "all 00009 00010");
        QCOMPARE(orderSharedPosition({0}, "BtnCancel"), "");

        demo.viewer.objects.config.Write(keys::OpensSingleDocuments, false);
        for (const QString& icon : QStringList{"ImgRelatedInfo", "ImgNotiz", "ImgDoku"}) {
            demo.windows.Answer(&QWidget::close);
            Click(demo.Rows(), demo.Icon("00003", icon));
        }
        QCOMPARE(std::exchange(asked, {}), QStringList({"info 4110-0030", "info 4110-0030" + keys::NotesPage,
                                                        "info 4110-0030" + keys::DocumentLinksPage}));

        demo.viewer.window.ShowCatalogueRow({{"4140-0000", "A"}, "00010"});  // blocked
        demo.List().MenuItemOrderClick();
        QVERIFY(asked.isEmpty());
    }

    void TheMarksFollowTheNotes()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00006"});
        const auto marks = [&] {
            Settle();
            return QList{demo.Grid().SelectedRowObject()->hasNotes,
                         demo.List().findChild<QAction*>("Note")->isVisible()};
        };
        QTRY_COMPARE(marks(), QList({false, true}));

        TFormRelatedInfo information(demo.viewer.window, demo.viewer.window);
        const TRelInfoPart bolt = {pumpEnd.number, "A", "00006", {}, {}, "9010-1024", "A", {}, {}, {}};
        information.SetRequest({keys::PartRelatedInfo, keys::NotesPage, bolt, {}, {}});
        information.show();
        information.findChild<QPlainTextEdit*>()->setPlainText("Rusty");
        information.close();
        QTRY_COMPARE(marks(), QList({true, true}));

        information.SetRequest({keys::ImageRelatedInfo, {}, {}, {"Z4110-1", "1"}, {}});
        information.show();
        demo.windows.Press(ModalYes);
        information.findChild<QPushButton*>("ButtonDelete")->click();
        demo.windows.TakeTexts();
        QTRY_COMPARE(marks(), QList({true, false}));
    }

    void TheHoverWindowTellsOfTheSelectedRowOnly()
    {
        TDemoViewer demo([](TArvConfig& config) {
            TStuecklistenDescription description = *config.GetStuecklistenDescription();
            for (TEbenenDaten& level : description.levels)
                for (TStuecklistenFeld& field : level.fields)
                    field.isInFlyer = field.key == "MAT.M_MATNR";
            config.WriteStuecklistenDescription(description);
        });
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        const auto* flyer = demo.List().findChild<TFlyer*>("Flyer");
        Click(demo.Rows(), demo.Row("00003"));
        QTRY_VERIFY(flyer->isVisible());
        QVERIFY(flyer->GetCell(1, 0).contains("4110-0030") && flyer->GetCell(0, 1).isEmpty());
        QTest::mouseMove(demo.Rows(), demo.Row("00004"));
        QTRY_VERIFY(!flyer->isVisible());
    }

    void TheHoverWindowKeepsOffThePickedNumber()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.List().Grid().SetZoom(150);  // the number 6 then lies in the upper right corner
        const auto* flyer = demo.List().findChild<TFlyer*>("Flyer");
        Click(demo.Rows(), demo.Row("00006"));
        QTRY_VERIFY(flyer->isVisible());
        const QWidget* drawing = demo.Drawing()->GetPaintWindow();
        QVERIFY(!flyer->geometry().contains(drawing->mapToGlobal(demo.Callout("6"))));
        QVERIFY(flyer->geometry().center().y() > drawing->mapToGlobal(drawing->rect().center()).y());
    }

    void TheSearchInTheListGoesFromHitToHit()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.Grid().FocusGrid();
        QStringList hits;
        demo.windows.Answer([&](QWidget& dialog) {
            dialog.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&dialog));
            Settle();
            Press(Qt::Key_Down);  // from the position to the part number
            QTest::keyClicks(QApplication::focusWidget(), "9060");
            for (int i = 0; i < 2; ++i) {
                Press(Qt::Key_Return);
                hits += demo.Grid().SelectedRowObject() ? demo.Grid().SelectedRowObject()->matNr : "none";
            }
            Press(Qt::Key_Escape);
        });
        Press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(hits, QStringList({"9060-1012", "9060-1024"}));
    }

    void TheSearchInTheListOffersTheChoicesOfAField_data()
    {
        QTest::addColumn<QString>("field");
        QTest::newRow("yes or no") << "MAT.M_WEAR";
        QTest::newRow("an enumeration") << "MAT.M_SUPPLY";
    }

    void TheSearchInTheListOffersTheChoicesOfAField()
    {
        QFETCH(QString, field);
        TDemoViewer demo([&](TArvConfig& config) {
            TStuecklistenDescription description = *config.GetStuecklistenDescription();
            for (TEbenenDaten& level : description.levels)
                for (TStuecklistenFeld& column : level.fields)
                    column.isVisible = column.key == field;
            config.WriteStuecklistenDescription(description);
        });
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.Grid().FocusGrid();
        QSet<QString> found;
        demo.windows.Answer([&](QWidget& dialog) {
            auto& fields = *dialog.findChild<TNqStringGrid*>("GridSuche");
            for (const int choice : {1, 2}) {
                Settle();
                fields.EditCell(fields.Row(0), 1);
                QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // the editor before
                fields.findChild<QComboBox*>()->setCurrentIndex(choice);
                dialog.findChild<QPushButton*>("BtnGoto")->click();
                if (const TStueckRow* row = demo.Grid().SelectedRowObject())
                    found += row->GetCellText(demo.List().ColumnOfFieldName(field));
            }
            dialog.close();
        });
        Press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(found.size(), 2);
    }
};

ORVANE_TEST(TCataloguePageTest)
#include "catalogue_page_test.moc"
