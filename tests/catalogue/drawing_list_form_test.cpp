/*
 * Checks the form that shows a drawing beside its parts list, above all how hotspots and rows
 * select each other. TPage builds the whole form on a test database, with four rows and four
 * hotspots that match only in part, and offers helpers that turn a hotspot or a cell into a place
 * for the mouse. The tests click, drag and type there, then compare the selected rows, the marked
 * hotspots and the signals told to the owner. Changes to the model show in the grid only after
 * FillGrid, ApplyColumns or an update call, so the tests make those calls themselves.
 */
#include "catalogue/drawing_list_form.h"

#include "../imaging/test_drawings.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "imaging/image_viewer.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QHeaderView>
#include <QPushButton>
#include <QSignalSpy>

namespace {

constexpr int position = ColumnFirstField;
constexpr int name = ColumnFirstField + 1;
constexpr int sheet = ColumnFirstField + 2;

// Sheet "A" is shown. It has hotspots for 1, 2, 3 and 9, side by side; the row of 3 is on another sheet.
struct TPage
{
    TPage()
    {
        vis.Setup(database.config, database.dbs);
        TPartsListModel& model = form.Model();
        model.SetColumnCount(sheet + 1);
        model.columns.GetItem(ColumnIcons).visible = true;
        model.columns.GetItem(position) = {.caption = "Pos", .sortPosition = 0, .width = 60, .visible = true};
        model.columns.GetItem(name) = {.caption = "Name", .width = 160, .visible = true};
        model.hotspotKeyColumn = position;
        model.sheetColumn = sheet;
        model.SetCurrentSheetId("A");
        for (const QString& text : QStringList{"1;Welle;A", "2;Mutter;", "3;Deckel;B", "4;Ring;A"})
            model.AddRow({.isOrderable = text < "3",
                          .values = text.split(u';'),
                          .displayTexts = text.split(u';'),
                          .icons = {{"ImgBauteil", GetNamedPicture("ImgBauteil")},
                                    {"ImgDoku", GetNamedPicture("ImgDoku")}}});
        form.SetPartsListRight(true);
        form.resize(1000, 500);
        form.show();
        form.ApplyColumns();
        form.FillGrid();

        QByteArray png = ToPng(MakeDrawing());
        QBuffer stream(&png);
        stream.open(QIODevice::ReadOnly);
        form.LoadDrawingStream(&stream, "png");
        // A hotspot reaches 20 to each side of 200 times its key, so that of 2 lies between 380
        // and 420.
        for (const int key : {1, 2, 3, 9})
            form.AddHotspotFromLink(MakeRecord({{"L_TEXT", QString::number(key)},
                                                {"L_KOORD_L", QString::number(key * 200 - 20)},
                                                {"L_KOORD_R", QString::number(key * 200 + 20)},
                                                {"L_KOORD_O", "480"},
                                                {"L_KOORD_U", "520"}}),
                                    {}, Qt::yellow, lsFull, Qt::red, lsFull);
        QApplication::processEvents();
    }

    // Steps to the right until the drawing has reached 200 times the key, whatever the zoom is. It
    // does not ask for a hotspot, so 6 gives 1200, a bare place between the hotspots 3 and 9. The
    // place has to lie to the right of the viewer's left edge.
    QPoint PlaceOfHotspot(int key) const
    {
        QPoint place(0, Drawing()->height() / 2);
        while (form.ImageViewer().ViewToImageX(place.x()) < key * 200)
            ++place.rx();
        return place;
    }

    QWidget* Drawing() const { return form.ImageViewer().Gear()->GetPaintWindow(); }
    QWidget* List() const { return form.GridListe().viewport(); }
    // The place is in coordinates of the viewport, so it fits the widget that List gives.
    QPoint PlaceOfCell(int row, int column) const
    {
        return form.GridListe().visualRect(form.GridListe().model()->index(row, column)).center();
    }

    // The form may react through the event loop, so the events are run before anything is
    // compared.
    static void Click(QWidget* widget, QPoint place, Qt::KeyboardModifiers keys = {})
    {
        QTest::mouseClick(widget, Qt::LeftButton, keys, place);
        QApplication::processEvents();
    }

    static void DoubleClick(QWidget* widget, QPoint place)
    {
        // A double click by hand begins with an ordinary click, to which the form reacts as well.
        Click(widget, place);
        QTest::mouseDClick(widget, Qt::LeftButton, {}, place);
        QApplication::processEvents();
    }

    void ClickHeader(int column) const
    {
        const QHeaderView& header = *form.GridListe().header();
        // The place lies well inside the section, because a press at its edge would begin to
        // change the width.
        Click(header.viewport(), {header.sectionViewportPosition(column) + 30, 10});
    }

    // Joins the keys of the marked hotspots in the order in which they were added, not in the
    // order of selection. "12" means that 1 and 2 are marked.
    QString Marked() const
    {
        QString keys;
        const TNqImageView& gear = *form.ImageViewer().Gear();
        for (int i = 0; i < gear.GetLinkCount(); ++i)
            keys += gear.GetLink(i).selected ? gear.GetLink(i).key : "";
        return keys;
    }

    // The name must belong to a button of the form, as the result is used without a check.
    QPushButton& Button(const QString& objectName) const { return *form.findChild<QPushButton*>(objectName); }

    TTestDatabase database;
    TVisObject vis;
    TArvUserSettings settings;
    // Comes last because it takes the addresses of the others, and so it is destroyed before them.
    TFormZeichnungStueckliste form = {{&database.config, &database.dbs, &vis, &settings}, nullptr};
};

}  // namespace

class TDrawingListFormTest : public QObject
{
    Q_OBJECT

private slots:
    void HotspotsPickTheirRows();
    void TheMenuIsAboutTheHotspotUnderTheMouse();
    void RowsMarkTheirHotspots();
    void DrawingFollowsTheListButNotItsOwnClicks();
    void SelectionSurvivesSorting();
    void ClicksInTheListReachTheOwner();
    void HiddenRowsAreNotPicked();
    void FindsWhatTheSearchPageWouldFind();
    void SharesAreRemembered();
    void ButtonsFollowFunctionsAndSelection();
    void OnlyTheUserChangesWidths();
    void MoreIconsMoveNoColumnOutOfSight();
    void ClosedDatabaseEmptiesTheList();
    void RowsShowWithoutCaptions();
    void LogosShrinkToTheirRoom();
};

void TDrawingListFormTest::HotspotsPickTheirRows()
{
    TPage page;
    QStringList told;
    connect(&page.form, &TFormZeichnungStueckliste::RowActivated,
            [&](const TGearLink* link) { told += "row " + link->key; });
    connect(&page.form, &TFormZeichnungStueckliste::HotspotDblClickedNoRow,
            [&](const TGearLink& link) { told += "no row " + link.key; });

    TPage::Click(page.Drawing(), page.PlaceOfHotspot(2));
    QCOMPARE(page.form.SelectedRow(), 1);
    QCOMPARE(page.Marked(), "2");
    // The row of 3 is on another sheet, so the double click is told as one without a row, and the
    // selection stays on row 1.
    TPage::DoubleClick(page.Drawing(), page.PlaceOfHotspot(3));
    QCOMPARE(page.form.SelectedRow(), 1);
    QCOMPARE(page.Marked(), "2");
    TPage::DoubleClick(page.Drawing(), page.PlaceOfHotspot(1));
    // These are the keys of the hotspots and not row numbers: "row 1" belongs to row 0.
    QCOMPARE(told, QStringList({"no row 3", "row 1"}));
    // A click on the bare drawing takes the selection away.
    TPage::Click(page.Drawing(), page.PlaceOfHotspot(6));
    QCOMPARE(page.form.SelectedRow(), -1);
    QCOMPARE(page.Marked(), "");
}

// As in the list: the menu leaves a selection alone that holds what lies under the mouse.
void TDrawingListFormTest::TheMenuIsAboutTheHotspotUnderTheMouse()
{
    TPage page;
    QMenu menu;
    menu.addAction("Order");
    page.form.AttachDrawingMenu(menu, 0);
    const auto selectedAfterMenuOn = [&](int hotspot) {
        const QPoint place = page.PlaceOfHotspot(hotspot);
        QTest::mouseMove(page.Drawing(), place);
        // A simulated mouse click on a widget brings no context menu event, so the event is made
        // by hand.
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, page.Drawing()->mapToGlobal(place));
        QApplication::sendEvent(page.Drawing(), &event);
        menu.close();
        return page.form.SelectedRows();
    };
    page.form.SelectRow(0);
    QCOMPARE(selectedAfterMenuOn(2), QList({1}));
    // Adds row 0 to the selected row 1. The next menu, on hotspot 1, finds its row among them and
    // changes nothing.
    TPage::Click(page.List(), page.PlaceOfCell(0, name), Qt::ControlModifier);
    QCOMPARE(selectedAfterMenuOn(1), QList({0, 1}));
    QCOMPARE(selectedAfterMenuOn(6), QList({0, 1}));  // the bare drawing
    QCOMPARE(selectedAfterMenuOn(9), QList<int>());   // no row belongs to it
}

void TDrawingListFormTest::RowsMarkTheirHotspots()
{
    TPage page;
    TPage::Click(page.List(), page.PlaceOfCell(0, name));
    QCOMPARE(page.Marked(), "1");
    TPage::Click(page.List(), page.PlaceOfCell(3, name), Qt::ShiftModifier);
    // Rows 0 to 3 are selected, but only two hotspots are marked: 3 belongs to another sheet and 4
    // has none.
    QCOMPARE(page.Marked(), "12");
    TPage::Click(page.List(), page.PlaceOfCell(2, name));
    QCOMPARE(page.Marked(), "");
}

void TDrawingListFormTest::DrawingFollowsTheListButNotItsOwnClicks()
{
    TPage page;
    page.form.activateWindow();
    page.form.FocusGrid();
    QTRY_VERIFY(page.form.GridListe().hasFocus());
    page.form.SetZoom(800);
    // Scrolls far to the right of hotspot 1, so that the click on its row has to bring the drawing
    // back.
    page.form.SetDrawingScroll({1500, 0});
    TPage::Click(page.List(), page.PlaceOfCell(0, name));
    QVERIFY(page.form.GetDrawingScroll().x() < 200);

    const QPoint before = page.form.GetDrawingScroll();
    // The signal is sent by hand, so the test needs no visible place for hotspot 2 in the zoomed
    // drawing. The row gets selected, but the drawing must not jump under the user's mouse.
    emit page.form.ImageViewer().LinkClicked(page.form.ImageViewer().FindLinkByKey("2"));
    QApplication::processEvents();
    QCOMPARE(page.form.SelectedRow(), 1);
    QCOMPARE(page.form.GetDrawingScroll(), before);
}

void TDrawingListFormTest::SelectionSurvivesSorting()
{
    TPage page;
    TPage::Click(page.List(), page.PlaceOfCell(1, name));
    TPage::Click(page.List(), page.PlaceOfCell(0, name), Qt::ControlModifier);
    page.ClickHeader(name);  // Deckel, Mutter, Ring, Welle
    // The rows are Mutter and Welle, which the sorting has moved from 1 and 0 to 1 and 3.
    QCOMPARE(page.form.SelectedRows(), QList({1, 3}));
    // Two rows are selected, and the key comes from Welle, the one clicked last, although Mutter
    // now stands above it.
    QCOMPARE(page.form.GetSelectedHotspotKey(), "1");
    page.ClickHeader(name);
    // In descending order the list is Welle, Ring, Mutter, Deckel, so the same two parts are at 0
    // and 2.
    QCOMPARE(page.form.SelectedRows(), QList({0, 2}));
    QCOMPARE(page.form.GridListe().header()->sortIndicatorOrder(), Qt::DescendingOrder);
    QCOMPARE(page.Marked(), "12");
}

void TDrawingListFormTest::ClicksInTheListReachTheOwner()
{
    TPage page;
    QStringList told;
    const auto note = [&](const QString& what) {
        // The name is copied into the inner function, because the reference ends with the call of
        // note, while the connection goes on using it.
        return [&, what](const TPartsListSpot& spot) {
            told += QString("%1 %2 %3").arg(what).arg(spot.row).arg(spot.icon);
        };
    };
    connect(&page.form, &TFormZeichnungStueckliste::CellClicked, note("click"));
    connect(&page.form, &TFormZeichnungStueckliste::CellShiftClicked, note("shift"));
    // Only the horizontal place matters for the icon; the height is taken from a cell of the same
    // row.
    const QPoint secondIcon(Scaled(35), page.PlaceOfCell(1, name).y());
    TPage::DoubleClick(page.List(), secondIcon);  // one command
    // Ends the double click. The release must not be told as another click on the icon.
    QTest::mouseRelease(page.List(), Qt::LeftButton, {}, secondIcon);
    TPage::Click(page.List(), page.PlaceOfCell(2, name), Qt::ShiftModifier);
    TPage::Click(page.List(), page.PlaceOfCell(3, name), Qt::ControlModifier);
    // This place is below the last row. Like the click with Ctrl before it, it is not told.
    TPage::Click(page.List(), {50, 300});
    // The last number is the icon, counted from 0, or -1 if the click met none.
    QCOMPARE(told, QStringList({"click 1 1", "shift 2 -1"}));
    QCOMPARE(page.form.Model().IconName(1, page.form.IconAtPosition(1, secondIcon.x())), "ImgDoku");

    int activations = 0;
    connect(&page.form, &TFormZeichnungStueckliste::RowActivated, [&] { ++activations; });
    page.form.OnRowDblClickQuery = [](TStueckRow&) { return true; };
    // A double click on an icon belongs to the icon and does not activate the row, even though the
    // query would allow it.
    TPage::DoubleClick(page.List(), secondIcon);
    QCOMPARE(activations, 0);
    TPage::DoubleClick(page.List(), page.PlaceOfCell(1, name));
    QTest::keyClick(&page.form.GridListe(), Qt::Key_Return);
    QTRY_COMPARE(activations, 2);

    connect(&page.form, &TFormZeichnungStueckliste::ItemHintWanted, note("rest"));
    MoveMouse(*page.List(), page.PlaceOfCell(3, name));
    // The signal comes only after the mouse has rested for a while, so the test waits for it.
    QTRY_COMPARE(told.last(), "rest 3 -1");
}

void TDrawingListFormTest::HiddenRowsAreNotPicked()
{
    TPage page;
    page.form.SelectRow(1);
    // The row is hidden while it is selected. FillGrid then has to drop the selection together
    // with the mark in the drawing.
    page.form.Model().Row(1).isHidden = true;
    page.form.FillGrid();
    QCOMPARE(page.form.SelectedRow(), -1);
    QCOMPARE(page.Marked(), "");

    QSignalSpy found(&page.form, &TFormZeichnungStueckliste::RowFound);
    QVERIFY(page.form.FindFirst({"", "mut"}));  // its sheet brings it back
    QCOMPARE(found.takeLast().first(), 1);
    page.form.Model().Row(1).isHidden = false;
    page.form.FillGrid();
    // Welle, Mutter and Deckel have an "e" somewhere, but Ring has none. The three searches stop
    // at rows 0, 1 and 2, and the fourth finds nothing and does not start again from the top.
    QVERIFY(page.form.FindFirst({"", "*e"}));
    QVERIFY(page.form.FindNext({"", "*e"}));
    QVERIFY(page.form.FindNext({"", "*e"}));
    QCOMPARE(page.form.SelectedRow(), 2);
    QVERIFY(!page.form.FindNext({"", "*e"}));
}

void TDrawingListFormTest::FindsWhatTheSearchPageWouldFind()
{
    TPage page;
    TPartsListModel& model = page.form.Model();
    // The columns of TPage name no fields. Here they become the number and the text of MAT, the
    // number with natural sorting.
    model.columns.GetItem(position).tableName = model.columns.GetItem(name).tableName = "MAT";
    model.columns.GetItem(position).fieldName = "M_MATNR";
    model.columns.GetItem(name).fieldName = "M_TEXTNR";
    model.columns.GetItem(position).compareKind = TSortKind::Natural;
    model.ClearRows();
    for (const QString& text :
         QStringList{"7;O-Ring;", "1234;Welle;", "123x;Ölring;", "4130-0070;Haube links;",
                     "1K0 615 301;Schraube M8 × 40;", "A-7;Feder;"})
        model.AddRow({.values = text.split(u';'), .displayTexts = text.split(u';')});
    page.form.FillGrid();
    // Each case is a number, a text and the number of the row to be found, or nothing. Both must
    // match: "1?3" fits 1234 too, but "öl" leaves only 123x. "r?ng" finds neither O-Ring nor
    // Ölring, as a pattern is not looked for in the middle of a text. Separators, upper and lower
    // case, leading zeros, a letter O for a zero, umlauts and the order of words make no
    // difference.
    const QList<std::tuple<QString, QString, QString>> cases = {
        {"12", "welle", "1234"},
        {"123x\r\n", " ", "123x"},
        {"23", "", ""},  // not within a number
        {"1?3", "öl", "123x"},
        {"", "r?ng", ""},
        {"", "olring", "123x"},
        {"", "links haube", "4130-0070"},
        {"", "schrauben m8x40", "1K0 615 301"},
        {"41300", "", "4130-0070"},
        {"41300*", "", "4130-0070"},
        {"4130-0O70", "", "4130-0070"},
        {"000041300070", "", "4130-0070"},
        {"4130-0070 Haube", "", "4130-0070"},
        {"1k0615301", "", "1K0 615 301"},
    };
    for (const auto& [number, text, expected] : cases) {
        const bool isFound = page.form.FindFirst({number, text});
        // A failed search may leave a row selected, so the selection is only read after a hit.
        const QString found = isFound ? model.GetCellText(position, page.form.SelectedRow()) : QString();
        QVERIFY2(found == expected, qPrintable(number + u';' + text + " finds " + found));
    }
}

void TDrawingListFormTest::SharesAreRemembered()
{
    TPage page;
    const QWidget& drawing = *page.form.findChild<QWidget*>("PanelHauptViewer");
    // The form is 1000 wide, so a tenth of the width is the share in percent.
    QCOMPARE(qRound(drawing.width() / 10.0), 60);
    QWidget* handle = page.form.findChild<TSplitter*>()->handle(1);
    const auto dragBy = [&](int x) {
        const QPoint grip = handle->rect().center();
        QTest::mousePress(handle, Qt::LeftButton, {}, grip);
        MoveMouse(*handle, grip + QPoint(x, 0), Qt::LeftButton);
        QTest::mouseRelease(handle, Qt::LeftButton, {}, grip);
    };
    // Asks for more than the 600 that the drawing has. It ends as a strip of 3 percent, and that
    // is what the settings keep.
    dragBy(-900);
    QCOMPARE(page.settings.GetInt(TArvUserSettings::PercentImagePortrait), 3);
    // Gives the strip its former 60 percent back.
    page.form.WidenStrip();
    QCOMPARE(qRound(drawing.width() / 10.0), 60);
    dragBy(-200);
    // The drawing now has 40 percent and is no strip, so this must not change it. The last line of
    // the test finds the 40 again.
    page.form.WidenStrip();

    page.settings.SetInt(TArvUserSettings::PercentImageLandscape, 50);
    page.form.SetPartsListRight(false);
    QVERIFY(page.settings.GetBool(TArvUserSettings::StuecklisteUnten));
    // With the list below, the height counts. The form is 500 high, so a fifth of the height is
    // the share in percent.
    QTRY_COMPARE(qRound(drawing.height() / 5.0), 50);
    page.form.SetDrawingVisible(false);
    // The list fills the whole height: the bottom of a Qt rectangle is its top plus its height
    // less one, here 499.
    QTRY_COMPARE(page.form.GridListe().geometry().bottom(), 499);
    page.form.SetPartsListRight(true);
    page.form.SetDrawingVisible(true);
    page.form.resize(2000, 500);
    // At a width of 2000 the divisor is 20. The share for the list on the right has outlived the
    // other layout, the hidden drawing and the new size.
    QTRY_COMPARE(qRound(drawing.width() / 20.0), 40);
}

void TDrawingListFormTest::ButtonsFollowFunctionsAndSelection()
{
    TPage page;
    QVERIFY(page.form.ButtonPanelHidden());
    page.form.SetOrderButtonShown(true);
    page.form.SetDocumentsButtonShown(true);
    page.form.SetRelatedInfoButtonShown(true);
    // With the list on the right, the button stays out of sight although it has been switched on.
    QVERIFY(!page.Button("ButtonDoku").isVisible());
    const auto enabled = [&] {
        return QList{page.Button("ButtonBestellen").isEnabled(),
                     page.Button("ButtonRelatedInfo").isEnabled()};
    };
    QCOMPARE(enabled(), QList({false, false}));
    page.form.SelectRow(3);
    // Row 3 is the one with "4", which is not orderable, but a single selected row is enough for
    // the related information.
    QCOMPARE(enabled(), QList({false, true}));
    // The status makes the row orderable after all. The buttons do not watch the model, so they
    // are updated by a call.
    page.form.Model().Row(3).status = "H";
    page.form.UpdateButtons();
    QCOMPARE(enabled(), QList({true, true}));
    TPage::Click(page.List(), page.PlaceOfCell(0, name), Qt::ControlModifier);
    // With two rows selected, ordering is still possible, but related information wants a single
    // row.
    QCOMPARE(enabled(), QList({true, false}));
    page.form.SetPartsListRight(false);
    QTRY_VERIFY(page.Button("ButtonBestellen").isVisible());
    page.form.HideButtonPanel(true);
    QVERIFY(!page.Button("ButtonBestellen").isVisible());
}

void TDrawingListFormTest::MoreIconsMoveNoColumnOutOfSight()
{
    TPage page;
    TColDescription& description = page.form.Model().columns.GetItem(name);
    description.tableName = MAT;
    description.fieldName = MAT::M_TEXTNR;
    page.form.resize(600, 500);
    page.form.ApplyColumns();
    QApplication::processEvents();
    const TNqStringGrid& grid = page.form.GridListe();
    // In the narrow form the column gets less than the width it asks for, so it has already given
    // way once.
    QVERIFY(grid.columnWidth(name) < description.width);
    page.form.Model().Row(2).icons.resize(4);
    page.form.UpdateIconColumnWidth(2);
    // The wider icon column takes its room from the others, so the columns together still fill the
    // view exactly.
    QCOMPARE(grid.header()->length(), page.List()->width());

    // Where they do, the next list begins with its icons again.
    grid.header()->resizeSection(name, 600);
    QApplication::processEvents();
    // Makes the columns wider than the view and moves the icons out of sight before the rows are
    // cleared.
    grid.horizontalScrollBar()->setValue(100);
    QCOMPARE(grid.horizontalScrollBar()->value(), 100);
    page.form.Model().ClearRows();
    QCOMPARE(grid.horizontalScrollBar()->value(), 0);
}

void TDrawingListFormTest::OnlyTheUserChangesWidths()
{
    TPage page;
    const int before = page.form.GridListe().columnWidth(ColumnIcons);
    // Five icons need more room than the two that the row had.
    page.form.Model().Row(2).icons.resize(5);
    page.form.UpdateIconColumnWidth(2);
    QVERIFY(page.form.GridListe().columnWidth(ColumnIcons) > before);
    page.form.resize(1400, 500);
    page.form.ApplyColumns();
    QApplication::processEvents();
    // Neither the icons nor the new size of the form may count as a change by the user, whose
    // widths would otherwise be overwritten.
    QVERIFY(!page.form.ColumnWidthsChanged);

    // Resizing a section sends the same signal as dragging its edge, so this stands for the user.
    // The new width has to reach the model as well.
    page.form.GridListe().header()->resizeSection(name, 99);
    QVERIFY(page.form.ColumnWidthsChanged);
    QCOMPARE(page.form.Model().columns.GetItem(name).width, 99);
}

void TDrawingListFormTest::ClosedDatabaseEmptiesTheList()
{
    TPage page;
    page.form.SelectRow(3);
    page.database.dbs.CloseDataBase(true);
    page.form.RefreshData();
    // Paints the form at once, so that drawing an emptied list is part of the test.
    page.form.grab();
    QCOMPARE(page.form.GridListe().RowCount(), 0);
    QCOMPARE(page.form.GridListe().Columns().size(), 0);
    QCOMPARE(page.form.SelectedRow(), -1);
}

// Without a header, the widths ask for the heights of the first rows before all is known of them.
void TDrawingListFormTest::RowsShowWithoutCaptions()
{
    const TPage page;
    // This second form borrows the session of the first, so page has to live longer than it.
    TFormZeichnungStueckliste form(page.form.GetSession(), nullptr);
    form.Model().SetColumnCount(position + 1);
    // The column has no caption, which is why the header is hidden.
    form.Model().columns.GetItem(position) = {.visible = true, .tableName = "MAT", .fieldName = "M_TEXTNR"};
    form.Model().AddRow({.values = {"Welle"}, .displayTexts = {"Welle"}});
    form.ApplyColumns();
    form.FillGrid();
    form.show();
    QVERIFY(form.GridListe().isHeaderHidden());
    QVERIFY(form.IsRowInView(0));
}

void TDrawingListFormTest::LogosShrinkToTheirRoom()
{
    TPage page;
    // The picture is five times as wide as it is high, which the last check of the loop relies on.
    QPixmap logo(3000, 600);
    logo.fill(Qt::red);
    page.form.SetLogo(logo);
    page.form.SetOrderButtonShown(true);
    for (const int width : {1000, 500}) {
        page.form.resize(width, 500);
        QApplication::processEvents();
        auto& shown = *page.form.findChild<QWidget*>("ImageLogo");
        QVERIFY(shown.parentWidget()->rect().contains(shown.geometry()));
        QCOMPARE_LE(shown.height(), Scaled(Measure::Control));
        const QImage picture = shown.grab().toImage();
        int redRows = 0;
        // Counts the red rows in the middle column, which gives the height at which the logo is
        // really painted.
        for (int y = 0; y < picture.height(); ++y)
            redRows += picture.pixelColor(picture.width() / 2, y) == Qt::red;
        // One row more or less changes the width by five, so the limit allows for rounding only.
        // With 20 red rows, the width has to be between 96 and 104.
        QVERIFY(redRows > 0 && std::abs(picture.width() - 5 * redRows) < 5);
    }
}

ORVANE_TEST(TDrawingListFormTest)
#include "drawing_list_form_test.moc"
