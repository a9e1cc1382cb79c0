/*
 * Drives the assembly form on a small catalogue and compares what it shows, mostly as short
 * strings. Each test builds its own TPage, which fills the tables, sets up the form with a test
 * host and plug-in, and goes to the pump. The test then presses commands or changes tables,
 * settings, host or plug-in, and reads the result through helpers such as Rows and Hotspots. Steps
 * within a test build on each other, since the page keeps its sheet, selection and order between
 * them.
 */
#include "catalogue/assembly_form.h"

#include "catalogue/drawing_list_form.h"
#include "catalogue/sheets_overview.h"
#include "configuration/config_keys.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/html_text.h"
#include "frame/frame_keys.h"
#include "frame/plugin_manager.h"
#include "imaging/image_viewer.h"
#include "interface/grid/string_grid.h"
#include "sql/driver_registry.h"
#include "support/test_page_host.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

#include <QClipboard>

using enum TAssemblyCommand;

namespace {

// Two plug-ins. Once loaded, they know more of every first position and of no drawing, and keep all fields to
// themselves. Only the first one has an icon.
struct TPlugin : TAPIPluginManager
{
    int GetItemInfoPluginCount() override { return isLoaded ? 2 : 0; }
    bool IsFieldVisible(const QString&) override { return !isLoaded; }
    bool QueryItemInfo(int, const TItemInfoSubject& subject) override
    {
        // A set keeps just the different lengths, so a single entry proves that all these
        // questions came with paths equally long.
        if (subject.kind == "K")
            pathLengths += subject.part.path.size();
        return subject.part.position.runningNumber == "00001";
    }
    QIcon GetItemInfoIcon(int plugin, const TItemInfoSubject&) override
    {
        return plugin == 0 ? QPixmap(16, 16) : QIcon();
    }
    void ShowItemInfo(int plugin, const QPoint&, const TItemInfoSubject& subject) override
    {
        // "00001/0" is the first position, shown by the first plug-in.
        shown += subject.part.position.runningNumber + u'/' + QString::number(plugin);
    }

    bool isLoaded = false;
    QSet<qsizetype> pathLengths;
    QStringList shown;
};

// Installed as an event filter, it calls OnPaint before the widget paints itself, and returns
// false so that the painting goes on. OnPaint must be set before the first paint event arrives, as
// an empty std::function throws when called.
struct TPaintWatcher : QObject
{
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint)
            OnPaint();
        return false;
    }

    std::function<void()> OnPaint;
};

// The pump is shown. Its first sheet has the positions 1 and 2, its second has 2 and 3.
struct TPage
{
    // The level and the sheets are written before the form is told to show anything. The last
    // call, which selects the path, brings up the pump.
    explicit TPage(bool hasEverything = true, int dataVersion = 41) : catalogue(dataVersion)
    {
        DescribeLevel(catalogue.config);
        // "9" and "GONE||A" are there to be dropped: of these five keys, Hotspots() gives "1 2
        // BEARING||A".
        AddSheet(catalogue.dbs, "PUMP", "1", {"1", "2", "9", "BEARING||A", "GONE||A"});
        AddSheet(catalogue.dbs, "PUMP", "2", {"2", "3"});
        vis.Setup(catalogue.config, catalogue.dbs);
        host.hasEverything = hasEverything;
        form.ApplySettings(
            {.offersItemsOnImage = true, .hasListSearch = true, .hasSheetPreview = true, .iconOrder = {}});
        form.SetRootAssembly(KeyOf("0"));
        form.resize(1000, 500);
        form.show();
        form.SetSelectedPath(PathOf("0 PUMP"));
    }

    // The type has to be registered and named in the settings before Reconnect, which then opens
    // the database under the new name.
    void MoveToServer()  // the same tables, under another name
    {
        TDriverType type = *FindDriver("ADSTABLE");
        type.name = "SERVER";
        RegisterDriver(type);
        catalogue.config.Write(keys::DatabaseType, type.name);
        catalogue.dbs.Reconnect();
    }

    // Selects the row and opens it with the Return key, as a user would. The events are processed
    // here so that the caller sees the finished state.
    void Activate(const QString& runningNumber)
    {
        form.SelectPosition(runningNumber, false);
        QTest::keyClick(&grid.GridListe(), Qt::Key_Return);
        QApplication::processEvents();
    }

    void Press(TAssemblyCommand command) const { form.Action(command).trigger(); }
    QString Heading() const { return form.findChild<QLabel*>("LabelUeberschrift")->text(); }
    QString Selected() const { return grid.GetSelectedHotspotKey(); }

    // The positions; "~" marks the pale ones, "!" a hit
    QString Rows() const
    {
        // Rows come in the order of the grid, without the hidden ones. The look serves as an index
        // into the three marks, so a further look in the enum would need a mark here.
        QStringList rows;
        for (int i = 0; i < grid.Model().RowCount(); ++i)
            if (const TStueckRow& row = grid.Model().Row(i); !grid.GridListe().isRowHidden(i, {}))
                rows += row.values[0] + QStringList{"", "!", "~"}[int(row.look)];
        return rows.join(u' ');
    }

    QString Hotspots() const  // "*" marks the marked ones
    {
        // Without a drawing there is no gear, and the result is empty.
        QStringList keys;
        const TNqImageView* gear = grid.ImageViewer().Gear();
        for (int i = 0; gear && i < gear->GetLinkCount(); ++i)
            keys += gear->GetLink(i).key + (gear->GetLink(i).selected ? "*" : QString());
        return keys.join(u' ');
    }

    // The order of these members matters. The main form takes the addresses of those above it, the
    // assembly form needs the main form and the host, and the grid is a reference into the
    // assembly form.
    TTestCatalogue catalogue;
    TVisObject vis;
    TArvUserSettings settings;
    TTestHost host;
    TPlugin plugin;
    // The null pointer stands in the place of the language libraries, which these tests do
    // without.
    TArvForm main = TArvForm({&catalogue.config, &catalogue.dbs, &vis, &settings, nullptr, &plugin}, nullptr);
    TFormStdStueckListe form = TFormStdStueckListe(main, host);
    TFormZeichnungStueckliste& grid = form.Grid();
    THistoryObject place;
};

}  // namespace

class TAssemblyFormTest : public QObject
{
    Q_OBJECT

private slots:
    void AnAssemblyComesWithItsNameRowsAndHotspots()
    {
        TPage page;
        QCOMPARE(page.Heading(), "PUMP (Pumpe)");
        QCOMPARE(page.main.GetStatusCaption(), "!!Blatt 1 !!von 2");
        // The first sheet has hotspots for 1 and 2. Position 3 is on the second sheet and 4 on
        // none, so both are pale.
        QCOMPARE(page.Rows(), "1 2 3~ 4~");
        QCOMPARE(page.Hotspots(), "1 2 BEARING||A");
        const TNqImgViewer& viewer = page.grid.ImageViewer();
        QCOMPARE(HtmlToPlainText(viewer.FindLinkByKey("2")->hint), "Name: Schraube");
        QCOMPARE(viewer.FindLinkByKey("1")->linkColor, QColor(Qt::green));
        QCOMPARE(viewer.FindLinkByKey("2")->linkColor, QColor(Qt::yellow));

        // This hotspot has no row in the list. A double click on it becomes a link, with the key's
        // two parts separated by tabs.
        emit page.grid.HotspotDblClickedNoRow(*viewer.FindLinkByKey("BEARING||A"));
        QCOMPARE(page.host.links, {"E\tBEARING\tA"});

        page.host.searchHit = {KeyOf("PUMP"), "00003"};
        page.form.RecolourRows();
        // A hit outranks being pale: position 3 isn't on this sheet, but is marked as found.
        QCOMPARE(page.Rows(), "1 2 3! 4~");
    }

    void AnAssemblyWithoutANameHasItsNumber()
    {
        TPage page;
        // This is a copy, so the change takes effect when it has been written back and an assembly
        // is shown again.
        TStuecklistenDescription description = *page.catalogue.config.GetStuecklistenDescription();
        description.levels[0].headingText.SetText("DE", "%1");
        description.levels[0].headingFields = {"MAT.M_TEXTNR"};
        page.catalogue.config.WriteStuecklistenDescription(description);
        page.catalogue.AddAssembly("NAMELESS", {}, {});
        page.form.ShowAssembly(KeyOf("NAMELESS"));
        // The heading asks for the text alone. As there is none, the number takes its place,
        // whereas the pump, which has one, is shown without its number.
        QCOMPARE(page.Heading(), "NAMELESS");
        page.form.ShowAssembly(KeyOf("PUMP"));
        QCOMPARE(page.Heading(), "Pumpe");
    }

    void HotspotsFindTheirRowsWithoutAColumnForThem()
    {
        TPage page;
        TStuecklistenDescription description = *page.catalogue.config.GetStuecklistenDescription();
        // No level has the column of the position any more, so the hotspot of a selected row must
        // be found without it.
        for (TEbenenDaten& level : description.levels)
            level.fields.RemoveByKey("KATALOG.K_POS");
        page.catalogue.config.WriteStuecklistenDescription(description);
        page.form.ShowAssembly(KeyOf("PUMP"), {});
        page.form.SelectPosition("00002", false);
        QCOMPARE(page.Hotspots(), "1 2* BEARING||A");
    }

    void AmountsSortByTheirValues()
    {
        TPage page;
        const int price = page.form.ColumnOfFieldName("PREISE.P_PREIS");
        // By value the order is 2, 2,15, 2.8, 10, which are rows 4, 3, 2, 1. Compared as text,
        // "10" would come first. Comma and point both count as decimal signs.
        const QStringList prices = {"10", "2.8", "2,15", "2"};
        for (int row = 0; row < prices.size(); ++row)
            page.grid.Model().SetCellText(price, row, prices[row]);
        page.grid.SortByColumn(price);
        QCOMPARE(page.Rows(), "4~ 3~ 2 1");
    }

    void TheUserGoesDownAndUpTheSameWay()
    {
        TPage page;
        // The first call opens the motor, the second the bearing in it.
        page.Activate("00001");
        page.Activate("00001");
        QCOMPARE(TextOf(page.form.GetPath()), "0 PUMP MOTOR BEARING");
        // The bearing has no drawing, so the drawing's pane and the caption of the sheet must both
        // be gone.
        QVERIFY(!page.grid.IsDrawingVisible() && page.main.GetStatusCaption().isEmpty());
        QCOMPARE(page.Rows(), "1 2");
        page.Press(LevelUp);
        QCOMPARE(TextOf(page.form.GetPath()), "0 PUMP MOTOR");
        page.Press(Root);
        QCOMPARE(TextOf(page.form.GetPath()), "0");
        QCOMPARE(page.Heading(), "!!Gesamter Katalog");
        QVERIFY(!page.form.Action(LevelUp).isEnabled());

        // The path given here begins below the root, and the form puts the root in front.
        page.form.ShowAssemblyAlongPath(KeyOf("BEARING"), PathOf("PUMP MOTOR BEARING"));
        QCOMPARE(TextOf(page.form.GetPath()), "0 PUMP MOTOR BEARING");
    }

    void SheetsTurnUnderASortedListAndItsSelection()
    {
        TPage page;
        // This gives descending order here, and turning the sheets must not undo it.
        page.grid.SortByColumn(ColumnFirstField);
        page.form.SelectPosition("00002", false);
        page.Press(SheetForward);
        QCOMPARE(page.Rows(), "4~ 3 2 1~");
        QCOMPARE(page.Hotspots(), "2* 3");

        page.Press(SheetBack);
        // Position 3 isn't on the first sheet, so activating it turns to the second again.
        page.Activate("00003");
        QCOMPARE(page.Hotspots(), "2 3*");

        // From here on, rows without a hotspot on the current sheet are hidden instead of pale.
        page.Press(ItemsOnImage);
        QCOMPARE(page.Rows(), "3 2");
        page.Press(SheetBack);
        QCOMPARE(page.Rows(), "2 1");
        // Row 3 was selected and is hidden on the first sheet, so nothing is selected.
        QCOMPARE(page.Selected(), "");
        QVERIFY(page.form.SelectPartByMaterial({"4712", "A"}, true));
        QCOMPARE(page.Hotspots(), "2 3*");
        // Both calls fail, and the selection made before them must survive that.
        QVERIFY(!page.form.SelectPosition("00009", true) && !page.form.ShowSheetByIndexText("x"));
        QCOMPARE(page.Selected(), "3");

        QVERIFY(page.form.SelectPosition("00004", true));  // on no sheet, but asked for
        QCOMPARE(page.Selected(), "4");
        QCOMPARE(page.Rows(), "4~ 3 2");
        // The exception for position 4 ends as soon as the sheet is turned.
        page.Press(SheetBack);
        QCOMPARE(page.Rows(), "2 1");
    }

    void TheOverviewMarksTheSheetsOfAPart()
    {
        TPage page;
        page.form.AutoPreview = true;
        // Leaves the pump first, so that it is opened anew with the overview switched on.
        page.Press(Root);
        QSignalSpy drawings(&page.form, &TFormStdStueckListe::DrawingLoading);
        page.form.ShowAssembly(KeyOf("PUMP"), {.runningNumber = "00002"});
        page.form.SelectPosition("00002", true);
        QCOMPARE(drawings.count(), 0);  // it would give way to the overview at once
        const TFormPreview& preview = page.grid.Preview();
        // Position 2 has a hotspot on both sheets, so both are marked. With no single sheet shown,
        // no row is pale.
        QVERIFY(page.form.Action(Preview).isChecked() && preview.IsMarked(0) && preview.IsMarked(1));
        QCOMPARE(page.Rows(), "1 2 3 4");
        // The third row is position 3, which is on the second sheet alone. Printing then takes
        // that sheet, although the overview is open.
        page.grid.SelectRow(2);
        QVERIFY(!preview.IsMarked(0) && preview.IsMarked(1));
        page.Press(PrintDrawing);
        QCOMPARE(page.host.printed.last().drawing, "PUMP2");
        emit page.grid.PreviewDblClicked(1);
        QVERIFY(!page.form.IsPreviewMode());
        QCOMPARE(page.Hotspots(), "2 3*");
    }

    void TheListIsPaintedBeforeADrawingThatTakesLong_data()
    {
        QTest::addColumn<bool>("isLarge");
        QTest::addColumn<std::function<void(TPage&)>>("open");
        QTest::addColumn<QStringList>("loaded");
        const auto row = [](const char* name, bool isLarge, const std::function<void(TPage&)>& open,
                            const QStringList& loaded) { QTest::newRow(name) << isLarge << open << loaded; };
        const auto search = [](TPage& page) {
            page.form.ShowAssembly(KeyOf("PUMP"), {.runningNumber = "00003"});
        };
        // A link opens the assembly and then selects the part, and the two steps together must
        // load a single drawing.
        const auto link = [](TPage& page) {
            page.form.ShowAssembly(KeyOf("PUMP"), {.part = {"4712", "A"}});
            page.form.SelectPartByMaterial({"4712", "A"}, true);
        };
        // The place is read when this is called, after the test has filled it in.
        const auto back = [](TPage& page) { page.form.GoToHistoryEntry(page.place); };
        const QStringList itsSheet = {"!!Blatt 2 !!von 2"};  // and not the first one before
        row("a large one", true, search, itsSheet);
        row("from a server", false, search, itsSheet);
        row("from a server, by a link", false, link, itsSheet);
        row("from a server, back", false, back, {"!!Blatt 1 !!von 2"});  // where the user was
    }
    void TheListIsPaintedBeforeADrawingThatTakesLong()
    {
        QFETCH(bool, isLarge);
        QFETCH(std::function<void(TPage&)>, open);
        TPage page;
        TArvDbs& dbs = page.catalogue.dbs;
        const TDrawingKey drawing = {"PUMP2", "A"};
        // The blanks behind the image make the record large, while the image's own bytes stay in
        // front as they were.
        if (isLarge)
            dbs.WriteBlob(POOL, drawing.InPool(dbs.GetConfig()), POOL::P_DATA,
                          *dbs.ReadPoolImage(drawing) + QByteArray(1'000'000, ' '));
        else
            page.MoveToServer();
        // Selects row 3 without turning to its sheet. The noted place is therefore the first sheet
        // with row 3 selected, which is why going back expects sheet 1.
        page.form.SelectPosition("00003", false);
        page.form.FillHistoryEntry(page.place);
        page.Press(Root);
        // A window that isn't exposed gets no paint events, and the watcher would see nothing.
        QVERIFY(QTest::qWaitForWindowExposed(&page.form));

        QStringList painted;
        bool isLoading = false;
        QStringList loaded;
        // Notes the caption at the start of each loading, so a needless first sheet would show up
        // as a further entry.
        connect(&page.form, &TFormStdStueckListe::DrawingLoading, [&](bool isOn) {
            isLoading = isOn;
            if (isOn)
                loaded += page.main.GetStatusCaption();
        });
        TPaintWatcher watcher;
        watcher.OnPaint = [&] {
            if (isLoading)
                painted += page.Rows() + " selected: " + page.Selected();
        };
        page.grid.GridListe().viewport()->installEventFilter(&watcher);
        open(page);
        // The list was painted once while the drawing was loading, already complete and with its
        // row selected. No row is pale yet.
        QCOMPARE(painted, {"1 2 3 4 selected: 3"});
        QTEST(loaded, "loaded");
    }

    void EachVariantOfADrawingHasItsOwnHotspots()
    {
        TPage page;
        QVERIFY(!page.form.Action(Show3D).isVisible());
        // The second sheet now has two drawings, one with hotspots 2 and 3 and a 3D one with
        // hotspot 4. The 3D one is shown first, and the command switches to the other.
        AddSheet(page.catalogue.dbs, "PUMP", "2", {"4"}, "3D");
        page.form.ShowAssembly(KeyOf("PUMP"), {.sheet = 1});
        QCOMPARE(page.Hotspots(), "4");
        page.Press(Show3D);
        QCOMPARE(page.Hotspots(), "2 3");
    }

    void AProtectedModelIsNotWrittenToTheTemporaryFolder()
    {
        TPage page;
        TArvDbs& dbs = page.catalogue.dbs;
        AddSheet(dbs, "PUMP", "2", {}, "3D");
        // The key must name the 3D variant as well, or the record of the plain drawing would be
        // the one to become a JT model.
        const TArvKey model = TDrawingKey{"PUMP2", "A", {}, "3D"}.InPool(dbs.GetConfig());
        dbs.UpdateRecord(POOL, model, MakeRecord({{POOL::P_IMGTYPE, "JT"}}));
        // Having a password for its tables is what makes this catalogue a protected one.
        dbs.GetConfig().WriteEncryptedString(keys::AdsTablePassword, "geheim", 0);
        page.form.ShowAssembly(KeyOf("PUMP"), {.sheet = 1});
        QVERIFY(page.grid.ImageViewer().findChild<QLabel*>("NoticePanel"));  // that it has no player
        QCOMPARE(QDir(GetWritableTempDir()).entryList({"*.jt"}), QStringList());
    }

    void HistoryAndLanguageBringThePlaceBack()
    {
        TPage page;
        page.grid.SortByColumn(ColumnFirstField);
        // Turns to the second sheet too, unlike a call with false. The history entry therefore has
        // a sheet, a row and a zoom to bring back.
        page.form.SelectPosition("00003", true);
        page.grid.SetZoom(300);
        THistoryObject pump;
        THistoryObject other;
        page.form.FillHistoryEntry(pump);
        QVERIFY(pump.Valid && !page.form.SameHistoryEntry(pump, other));
        page.Press(Root);
        page.form.FillHistoryEntry(other);
        QVERIFY(!page.form.SameHistoryEntry(pump, other));

        // Goes back from the root, then changes the language. Path, sheet, selection and zoom must
        // outlast both, while the heading changes from "Pumpe" to "Pump".
        page.form.GoToHistoryEntry(pump);
        page.catalogue.config.WriteStringList("DATABASE\\LANGUAGES", {"DE", "EN"});
        page.catalogue.config.SetDatabaseLanguage("EN");
        page.form.RefreshTexts();
        QCOMPARE(page.Heading(), "PUMP (Pump)");
        QCOMPARE(TextOf(page.form.GetPath()), "0 PUMP");
        QCOMPARE(page.Hotspots(), "2 3*");
        QCOMPARE(page.grid.GetZoom(), 300);

        // With several rows selected, the refresh must bring all of them back, not just the
        // current one.
        page.grid.GridListe().SetMultiSelect(true);
        page.grid.AddToSelection({"00002", "00003"});
        page.form.RefreshTexts();
        QCOMPARE(page.grid.SelectedRows().size(), 2);
    }

    void CommandsTellWhatTheyAreAbout()
    {
        TPage page;
        QList<TRelInfoData> asked;
        connect(&page.form, &TArvForm::RelatedInfoRequested,
                [&](const TRelInfoData& data) { asked += data; });
        page.form.SelectPosition("00003", true);
        for (const TAssemblyCommand command : {RowUsage, AssemblyInfo, DrawingNotes, PrintDrawing, CopyRows})
            page.Press(command);
        // Three of the five commands ask for information. PrintDrawing goes to the host and
        // CopyRows to the clipboard.
        QCOMPARE(asked.size(), 3);
        QCOMPARE(asked[0].part.material.number, "4712");
        // The path of a part ends with the assembly that holds it. For the pump itself, below, it
        // ends with the root, and there is no running number since no row is meant.
        QCOMPARE(asked[0].part.path, TAssemblyPath({{"0"}, {"PUMP", "A"}}));
        QVERIFY(asked[1].part.item.number == "PUMP" && asked[1].part.position.runningNumber.isEmpty());
        QCOMPARE(asked[1].part.path, TAssemblyPath({{"0"}}));
        QVERIFY(asked[2].drawing.number == "PUMP2" && asked[2].preferredKey == keys::NotesPage);
        QCOMPARE(page.host.printed.value(0).drawing, "PUMP2");
        QVERIFY(QApplication::clipboard()->text().contains("3\tDichtung"));
    }

    void WhatTheHostLacksHasNeitherButtonNorIcon()
    {
        TPage page(false);
        for (const TAssemblyCommand command : {RelatedInfo, RowNotes, DrawingNotes, OrderRows, PrintList})
            QVERIFY(!page.form.Action(command).isVisible());
        // One icon is left, which doesn't depend on the host.
        QCOMPARE(page.grid.Model().Row(1).icons.size(), 1);
    }

    void OldCataloguesOfferNoOrdersFromLists()
    {
        for (const int dataVersion : {17, 18}) {
            TPage page(true, dataVersion);
            const bool isOffered = dataVersion == 18;
            const auto& icons = page.grid.Model().Row(1).icons;
            // The bool is compared as a number: the basket must be there exactly once with data
            // version 18 and not at all with 17.
            QCOMPARE(std::ranges::count(icons, QString("ImgShopBasket"), &TImagePosRec::name), isOffered);
            for (const TAssemblyCommand command : {OrderRows, OrderHotspot, Search})
                QCOMPARE(page.form.Action(command).isVisible(), isOffered);
        }
    }

    void IdleWorkFinishesTheIconsAndKeepsColumnWidths()
    {
        TPage page;
        for (int i = 0; i < 130; ++i)  // more than a slow database is asked for at once
            page.catalogue.AddPart("MOTOR", "4711");
        page.Activate("00001");
        // The first rows get their icons at once. Row 131, counted from 0, lies beyond that and
        // has to wait for idle time.
        QVERIFY(!page.grid.Model().Row(0).icons.isEmpty() && page.grid.Model().Row(131).icons.isEmpty());
        page.grid.GridListe().setColumnWidth(ColumnFirstField, 123);
        // Sets done to true before each call, and DoIdle sets it back to false while work is left.
        // The loop ends after the first call that leaves it true.
        for (bool done = false; !std::exchange(done, true);)
            page.form.DoIdle(done);
        QCOMPARE(page.grid.Model().Row(131).icons.size(), 3);
        // Opens another assembly, which must take over the width that was set in this one.
        page.Activate("00001");
        QCOMPARE(page.grid.GridListe().columnWidth(ColumnFirstField), 123);
    }

    void APluginAddsIconsAndHidesFields()
    {
        TPage page;
        // Switched on after the pump has been shown, so no path from the pump is among those
        // gathered before the motor opens.
        page.plugin.isLoaded = true;
        page.Activate("00001");
        QCOMPARE(page.plugin.pathLengths,
                 QSet<qsizetype>{3});  // the way to the bearing, from its first row on

        // The pump is read again, now with the plug-in loaded, so the hint and the column of the
        // hidden field must go.
        page.Press(LevelUp);
        QVERIFY(page.grid.ImageViewer().FindLinkByKey("2")->hint.isEmpty());
        QVERIFY(page.grid.GridListe().isColumnHidden(ColumnFirstField));
        // The second plug-in has no icon, so the last one in the row belongs to the first, and a
        // click on it must lead there.
        const int lastIcon = int(page.grid.Model().Row(0).icons.size()) - 1;
        page.grid.SelectRow(0);
        emit page.grid.CellClicked({0, ColumnIcons, lastIcon, {}});
        QCOMPARE(page.plugin.shown, {"00001/0"});
    }

    void AFailedReadLeavesNoPartsOfTheLastAssemblyAndIsRepeated()
    {
        TPage page;
        int failures = 2;  // the second is that of the first new attempt
        page.catalogue.dbs.OnSkipRow = [&](const QString&, const TArvDbsQuery&) {
            // Throws for the values 2 and 1. The third attempt finds 0 and goes on, and false lets
            // the row through.
            if (failures-- > 0)
                throw NqException("the server is gone");
            return false;
        };
        QVERIFY_THROWS_EXCEPTION(NqException, page.form.ShowAssembly(KeyOf("BEARING")));
        QVERIFY(page.Rows().isEmpty() && page.Hotspots().isEmpty() && page.Heading().isEmpty());
        // The user must be able to leave the assembly that couldn't be read.
        QVERIFY(page.form.Action(LevelUp).isEnabled());

        // Keeps the event loop running, in which the form repeats the read by itself. The test
        // doesn't ask for it again.
        QTRY_VERIFY(!page.Rows().isEmpty());
        QVERIFY(!page.Heading().isEmpty());
    }

    void AClosedDatabaseLeavesAnEmptyForm()
    {
        TPage page;
        page.catalogue.dbs.SetConnected(false);
        // None of the next three calls may throw or bring back old contents without a connection.
        // Unlike after a failed read, there is no way up either.
        page.main.ForEachForm([](TArvForm& form) { form.RefreshData(); });
        page.form.RefreshTexts();
        page.form.SetActive(true);
        QVERIFY(page.Rows().isEmpty() && page.Hotspots().isEmpty() && page.Heading().isEmpty());
        QVERIFY(!page.form.Action(LevelUp).isEnabled());
    }
};

ORVANE_TEST(TAssemblyFormTest)
#include "assembly_form_test.moc"
