/*
 * Runs small print layouts from start to finish and compares what lands on the pages. A test
 * builds a tree of pages, rows and bands in a TTestPrintRun, sets the number of data rows where it
 * needs some, and calls Print, whose result lists the texts of each page with '|' between pages.
 * What the texts cannot tell, such as rectangles, page formats and printers, is read from the
 * run's document afterwards and describes the latest Print. Messages to the user are caught by
 * TScriptedPrompts, which has to exist before the run that raises them.
 */
#include "foundation/system/errors.h"
#include "layouts/layout_band.h"
#include "layouts/layout_devices.h"
#include "layouts/test_layout.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

namespace {

// The height decides how many rows fit on a page. A row takes 100, so 200 holds two rows, 300
// holds three and 50 holds none.
TTestRows& AddRows(TPrintConfigBaseObject& parent, double height)
{
    return AddAt<TTestRows>(parent, {0, 0, 1000, height}, TPrintAnchor::Top);
}

// With automatic height the band may grow with its content, while minHeight is the room it asks
// for at least. A value above the page height makes a band that can never be placed.
TPrintBand& AddBand(TPrintPage& page, const QString& text, TBandDataControl when, double minHeight = 100)
{
    auto& band = AddAt<TPrintBand>(page, {0, 0, 1000, 100}, TPrintAnchor::Top);
    band.BandDataControl.Value = when;
    band.Pos.Position.autoHeight = true;
    band.Pos.Position.minHeight = minHeight;
    AddText(band, text);
    return band;
}

void SetUserSize(TPrintPropertyPageSize& property, double width, double height)
{
    property.PageSize.SetType(TPageSizeType::UserDefined);
    property.PageSize.SetWidth(width);
    property.PageSize.SetHeight(height);
}

// Writes "page/total" on a page that is already finished. The total is settled only when all pages
// exist, so the job keeps the index of its page and does the writing later.
struct TTotalJob : TAfterPrintObject
{
    using TAfterPrintObject::TAfterPrintObject;

    void Execute(TPrintConfigBase& root, TNqVPEngine& document) override
    {
        TPrintDataObjectBase& data = root.Data();
        // WriteText takes no page, so the document has to be turned to the remembered one first.
        data.SetEnginePage(document, PageIndex);
        document.WriteText(0, 0, 100, 100,
                           data.GetPageNumberText(PageIndex) + u'/' + data.GetPageCountText(PageIndex));
    }
};

// Puts nothing on the page while the page is being printed. It only queues a TTotalJob for the
// current page, so a run that never gets to its jobs shows no number at all.
struct TTotalText : TPrintPageObject
{
    using TPrintPageObject::TPrintPageObject;

    void PrintCurrentRecord() override
    {
        Data().AddAfterPrintJob(std::make_unique<TTotalJob>(Data().GetCurrentPage()));
    }
};

// Adds nothing to TPrintSection. What counts is the separate C++ type, which can be registered
// under a class name of its own.
struct TTypeSection : TPrintSection
{
    using TPrintSection::TPrintSection;
};

}  // namespace

class TLayoutRunTest : public QObject
{
    Q_OBJECT

private slots:
    void RepeatsTemplateBeforeTheNext();
    void LeavesPagesOut();
    void WaitsForTheRightSideOfTheSheet();
    void FillsBrochure_data();
    void FillsBrochure();
    void BandsFollowTheList();
    void BandGrowsWithItsChildren();
    void WhatNeverFitsEndsWithMessage();
    void NumbersPages();
    void SetsFormatsAndMargins();
    void DuplexSheetsHaveOneSize();
    void MovesPagesToTheEnd();
    void SendsPagesToSpecialPrinters();
    void RecordsPagesOfTypeSections();
    void AbortsAndRefusesSecondRun();
};

void TLayoutRunTest::RepeatsTemplateBeforeTheNext()
{
    TTestPrintRun run;
    run.data.rowCount = 5;
    AddRows(run.AddPage("A"), 200);
    run.AddPage("B");
    // Five rows at two a page need template A three times, and B has to wait until the rows are
    // used up.
    QCOMPARE(run.Print(), "A 1 2|A 3 4|A 5|B");
    // The same run object prints again, so the row cursor and the choice of template must start
    // afresh.
    QCOMPARE(run.Print(), "A 1 2|A 3 4|A 5|B");
}

void TLayoutRunTest::LeavesPagesOut()
{
    TTestPrintRun run;
    // The first page of a run is a front side, so this template is passed over and "front" becomes
    // page 1.
    run.AddPage("back").PrintOnPages.Value = TPrintSides::Back;
    run.AddPage("front").PrintOnPages.Value = TPrintSides::Front;
    run.AddPage("drawings").OnlyDrawingExists.Value = true;
    run.AddPage("static").UseDataState.Value = true;
    TPrintPage& list = run.AddPage("list");
    // "static" follows the data state too but holds no rows. Only a page with rows is dropped when
    // there is no data.
    list.UseDataState.Value = true;
    AddRows(list, 200);
    QCOMPARE(run.Print(), "front|static");
}

void TLayoutRunTest::WaitsForTheRightSideOfTheSheet()
{
    TTestPrintRun twoTemplates;
    twoTemplates.data.rowCount = 7;
    for (const TPrintSides side : {TPrintSides::Front, TPrintSides::Back}) {
        TPrintPage& page = twoTemplates.AddPage(side == TPrintSides::Front ? "F" : "B");
        page.PrintOnPages.Value = side;
        AddRows(page, 200);
    }
    // Odd pages are fronts and even pages are backs, so the templates take turns while sharing one
    // row cursor: F gets rows 1 and 2, B goes on with 3 and 4.
    QCOMPARE(twoTemplates.Print(), "F 1 2|B 3 4|F 5 6|B 7");

    // The pages between move no cursor, and yet the print gets on.
    TTestPrintRun oneTemplate;
    oneTemplate.data.rowCount = 5;
    // The side is set on the rows and not on the page. Pages 2 and 4 are therefore still printed,
    // but with their title alone.
    AddRows(oneTemplate.AddPage("A"), 200).PrintOnPages.Value = TPrintSides::Front;
    QCOMPARE(oneTemplate.Print(), "A 1 2|A|A 3 4|A|A 5");

    // No back page ever comes, and rows are missing.
    TScriptedPrompts prompts;
    TTestPrintRun frontOnly;
    frontOnly.data.rowCount = 5;
    TPrintPage& front = frontOnly.AddPage("F");
    front.PrintOnPages.Value = TPrintSides::Front;
    AddRows(front, 200);
    // Page 2 would be a back side, for which no template exists. The run has to stop after two of
    // five rows and say so once, not search forever.
    QCOMPARE(frontOnly.Print(), "F 1 2");
    QCOMPARE(prompts.TakeTexts().size(), 1);
}

void TLayoutRunTest::FillsBrochure_data()
{
    QTest::addColumn<int>("before");
    QTest::addColumn<int>("following");
    QTest::addColumn<int>("fillers");

    // Fillers bring the page count up to a multiple of four, counting the pages that follow: 5 + 0
    // + 3 = 8, 4 + 0 needs none, and 4 + 1 + 3 = 8.
    QTest::newRow("five") << 5 << 0 << 3;
    QTest::newRow("four") << 4 << 0 << 0;
    QTest::newRow("back cover follows") << 4 << 1 << 3;
}

void TLayoutRunTest::FillsBrochure()
{
    QFETCH(int, before);
    QFETCH(int, following);
    TTestPrintRun run;
    run.data.rowCount = before;
    // A height of 100 holds one row, so the row count equals the number of pages before the
    // fillers.
    AddRows(run.AddPage("A"), 100);
    TPrintPropertyBroschuerendruck& filler = run.AddPage("F").BroschuerenFuellseite;
    filler.Active = true;
    filler.PagesFollows = following;
    QTEST(int(run.Print().count(u'F')), "fillers");
}

void TLayoutRunTest::BandsFollowTheList()
{
    TTestPrintRun run;
    SetUserSize(run.root.PageSize, 1000, 400);
    TPrintPage& page = run.AddPage("A");
    page.UseDataState.Value = true;
    AddBand(page, "head", TBandDataControl::AtListStart);
    AddRows(page, 300);
    // Asks for 150 of the page height of 400. After row 4 alone there is room for it, but after
    // rows 4 to 6 only 100 is left.
    AddBand(page, "sum", TBandDataControl::AtListEnd, 150);

    run.data.rowCount = 4;
    QCOMPARE(run.Print(), "A head 1 2 3|A 4 sum");
    // The third text on page 1 is row 1, pushed down by the head. On page 2 the head is missing,
    // so row 4 starts at 0 and the third text, "sum", at 100.
    QCOMPARE(run.TextsOn(1)[2].rect.top(), 100);
    QCOMPARE(run.TextsOn(2)[2].rect.top(), 100);

    run.data.rowCount = 6;  // the sum gets a page of its own, though no data is left for it
    QCOMPARE(run.Print(), "A head 1 2 3|A 4 5 6|A sum");
}

void TLayoutRunTest::BandGrowsWithItsChildren()
{
    TTestPrintRun run;
    run.data.rowCount = 2;
    auto& page = run.section.Add<TPrintPage>();
    // Takes the left 300 of the page, which leaves 2100 - 300 = 1800 as the width of the band and
    // of the text below it.
    AddAt<TTestText>(page, {0, 0, 300, 0}, TPrintAnchor::Left);
    TPrintBand& band = AddBand(page, "list", TBandDataControl::WithData);
    band.Children<TTestText>().front()->Pos.Position.anchor = TPrintAnchor::Top;
    AddRows(band, 800);
    AddText(page, "below").Pos.Position.anchor = TPrintAnchor::Top;

    QCOMPARE(run.Print(), "list 1 2 below");
    // 100 for the band's text plus 800 for its rows. The text below still follows what was
    // printed: two rows end at 300, so it starts there and not at 900.
    QCOMPARE(band.Pos.Position.height, 900);
    QCOMPARE(run.TextsOn(1)[2].rect, QRect(300, 200, 1800, 100));
    QCOMPARE(run.TextsOn(1)[3].rect, QRect(300, 300, 1800, 100));

    // Without data the whole band goes, its own text included, and only what lies outside it
    // remains.
    run.data.rowCount = 0;
    QCOMPARE(run.Print(), "below");
}

void TLayoutRunTest::WhatNeverFitsEndsWithMessage()
{
    TScriptedPrompts prompts;
    TTestPrintRun run;
    run.data.rowCount = 3;
    AddRows(run.AddPage("Rows"), 50);
    AddBand(run.AddPage("Sums"), "sum", TBandDataControl::AtListEnd, 5000);
    run.AddPage("End");

    // Neither the rows nor the band ever fit, yet the run must move on. Each template comes three
    // times, as often as there are data rows, and then "End" gets its turn.
    QCOMPARE(run.Print(), "Rows|Rows|Rows|Sums|Sums|Sums|End");
    const QStringList told = prompts.TakeTexts();
    // Both troubles are gathered into a single message that names each page.
    QCOMPARE(told.size(), 1);
    QCOMPARE(told[0].count("nicht genug Platz"), 2);
    QVERIFY(told[0].contains("Seite Rows") && told[0].contains("Seite Sums"));
}

void TLayoutRunTest::NumbersPages()
{
    TTestPrintRun run;
    const auto addSection = [&](TPageCounterStyle style, bool restart, int pages) -> TPrintSection& {
        auto& section = run.root.Add<TPrintSection>();
        section.PageCounter.SetStyle(style);
        section.PageCounter.SetRestart(restart);
        while (pages-- > 0)
            section.Add<TPrintPage>().Add<TTotalText>();
        return section;
    };
    // The middle page is not counted and repeats the number before it: 1, 1, 2. The Roman section
    // goes on with 3 and 4, which makes 4 the total for all five pages up to the restart.
    addSection(TPageCounterStyle::Decimal, false, 3).GetPage(1).NotInPageNumbers.Value = true;
    addSection(TPageCounterStyle::CapitalRoman, false, 2);
    addSection(TPageCounterStyle::SmallRoman, true, 0);  // its restart holds for the next
    addSection(TPageCounterStyle::SmallLetters, false, 2);

    // The second round would show numbers or jobs left over from the first.
    for (int round = 0; round < 2; ++round)
        QCOMPARE(run.Print(), "1/4|1/4|2/4|III/IV|IV/IV|a/b|b/b");
}

void TLayoutRunTest::SetsFormatsAndMargins()
{
    TTestPrintRun run;
    run.section.POffset.SetOffset({.backX = -50, .backY = 20, .frontX = 200, .frontY = 10});
    const QList<std::pair<TPageSizeType, TPageFormat>> pages = {
        {TPageSizeType::A3, {8, 2, 4200, 2970}},
        {TPageSizeType::PrinterDefault, {-1, 1, 2100, 2970}},
        {TPageSizeType::A1, {256, 2, 8410, 5940}},
        {TPageSizeType::Ledger, {3, 1, 2794, 4318}}};
    for (const auto& [type, format] : pages) {
        TPrintPage& page = run.AddPage("A");
        page.PageSize.PageSize.SetType(type);
        // Orientation is taken from the expected format, so the table alone decides both.
        page.QuerDruck.Value = format.IsLandscape();
    }
    run.Print();
    for (int index = 0; index < pages.size(); ++index)
        QCOMPARE(run.document.GetPageFormat(index + 1), pages[index].second);
    QCOMPARE(run.TextsOn(1)[0].rect, QRect(200, 10, 1000, 100));
    // The back offset of -50 would start the text left of the paper. It is cut at 0, which leaves
    // 1000 - 50 = 950 of its width.
    QCOMPARE(run.TextsOn(2)[0].rect, QRect(0, 20, 950, 100));
}

void TLayoutRunTest::DuplexSheetsHaveOneSize()
{
    TTestPrintRun run;
    run.root.Duplex.Value = true;
    for (const bool isLarge : {true, false, false, true, false})
        run.AddPage("A").PageSize.PageSize.SetType(isLarge ? TPageSizeType::A3 : TPageSizeType::A4);
    run.Print();
    for (int page = 1; page <= 5; ++page) {
        // Both sides of a sheet take the larger format: pages 1 and 2, then 3 and 4, are 2970
        // wide, while page 5 is alone and keeps 2100. The small page 2 is a back side and moves
        // right by 2970 - 2100 = 870; the small page 3 is a front and stays at 0.
        QCOMPARE(run.document.GetPageFormat(page).width, page < 5 ? 2970 : 2100);
        QCOMPARE(run.TextsOn(page)[0].rect.left(), page == 2 ? 870 : 0);
    }
}

void TLayoutRunTest::MovesPagesToTheEnd()
{
    TTestPrintRun run;
    run.AddPage("A").PageAtEnd.Value = TPageAtEnd::Moves;
    run.AddPage("B");
    run.AddPage("C");
    run.AddPage("D").PageAtEnd.Value = TPageAtEnd::LeavesPlaceholder;
    run.AddPage("E");
    QCOMPARE(run.Print(), "B|C|Platzhalter für D Seite 4|E|A|D");

    run.root.Duplex.Value = true;
    // In duplex whole sheets move. B goes along with A, and C, sharing a sheet with D, gets a
    // placeholder as well.
    QCOMPARE(run.Print(), "Platzhalter für C Seite 3|Platzhalter für D Seite 4|E|A|B|C|D");
    // The bar lies at the right edge of the front, 2100 - 100 = 2000, and at the left edge of the
    // back, which is the same edge of the paper.
    QCOMPARE(run.ObjectsOn<TVPEBoxObject>(1).at(0).rect, QRect(2000, 100, 100, 2770));
    QCOMPARE(run.ObjectsOn<TVPEBoxObject>(2).at(0).rect.left(), 0);
}

void TLayoutRunTest::SendsPagesToSpecialPrinters()
{
    // Lives outside the block, because the file is looked for once more after the run is gone.
    QString setupFile;
    {
        TTestPrintRun run;
        auto& device = run.root.Add<TPrintDeviceList>().Add<TPrintPaperDevice>();
        TPrintPropertySetup& setup = device.Add<TPrintDevSetup>().Setup;
        setup.SetupName = "Plotter";
        setup.SetData("c2V0dXA=");
        TPrintPage& plan = run.AddPage("A");
        plan.SpecialPrinter.SetOptionIndex(1);
        run.AddPage("B");
        run.AddPage("C").SpecialPrinter.Value = "Unknown";
        run.Print();

        QCOMPARE(run.document.GetPagePrinter(1).name, "Plotter");
        setupFile = run.document.GetPagePrinter(1).setupFile;
        QCOMPARE(QFileInfo(setupFile).size(), 5);
        QCOMPARE(run.document.GetPagePrinter(2).name, "");
        // A printer name that no device carries is passed on as it stands, without a setup file.
        QCOMPARE(run.document.GetPagePrinter(3).name, "Unknown");
        QCOMPARE(run.document.GetPagePrinter(3).setupFile, "");

        // Setup data that cannot be read cost only the setup file. The page still goes to its
        // printer.
        setup.SetData("damaged");
        QCOMPARE(run.Print(), "A|B|C");
        QCOMPARE(run.document.GetPagePrinter(1).name, "Plotter");
        QCOMPARE(run.document.GetPagePrinter(1).setupFile, "");

        QVERIFY(!TPrintDeviceList(nullptr).AcceptsParent(run.section));
        QVERIFY(!TPrintPaperDevice(nullptr).AcceptsParent(device));
        QVERIFY(TPrintPDFDevice(nullptr).AcceptsParent(device));
        // Removes the device itself, so device and setup must not be used after this. The page
        // that had chosen it loses its choice.
        device.GetOwner()->DeleteChild(0);
        QCOMPARE(plan.SpecialPrinter.Value, "");
    }
    QVERIFY(!QFileInfo::exists(setupFile));
}

void TLayoutRunTest::RecordsPagesOfTypeSections()
{
    struct TContents : TTestPrintData
    {
        QList<std::pair<int, bool>> pages;
        void RecordAssemblyPage(int, int page, bool isInContents) override
        {
            pages.append({page, isInContents});
        }
    } contents;
    // Pages below a section of this class show StkPageType, pages of a plain section do not.
    RegisterPrintClass<TTypeSection>("TPrintStkLstTypSection");
    TTestPrintRun run;
    run.root.SetDataObject(contents);
    QVERIFY(!run.AddPage("A").StkPageType.Visible);
    auto& typed = run.root.Add<TTypeSection>();
    QVERIFY(run.AddPage("B", &typed).StkPageType.Visible);
    run.AddPage("C", &typed).NotInContentList.Value = true;
    run.Print();
    // Page A is not recorded, as its section is a plain one. C is recorded, but marked as left out
    // of the contents.
    QCOMPARE(contents.pages, (QList<std::pair<int, bool>>{{1, true}, {2, false}}));
}

void TLayoutRunTest::AbortsAndRefusesSecondRun()
{
    TTestPrintRun run;
    run.data.rowCount = 100;
    TPrintPage& page = run.AddPage("A");
    AddRows(page, 100);
    page.Add<TTotalText>();
    int refused = 0;
    run.data.OnProgress = [&](bool& abort, int, int, const QString&) {
        // Asks to stop at row 2 of 100. The nested Print below must throw, since one run is still
        // under way.
        abort = run.data.row == 2;
        try {
            run.root.Print();
        } catch (const NqException&) {
            ++refused;
        }
    };
    // The pages made so far are kept, but they carry no "page/total", because an aborted run does
    // not execute its queued jobs.
    QCOMPARE(run.Print(), "A 1|A 2");
    QVERIFY(refused > 0);
    QVERIFY(!QGuiApplication::overrideCursor());

    // The callback has to go first, or it would try a nested Print in this run too. The run itself
    // shows that an abort leaves nothing locked.
    run.data.OnProgress = {};
    run.data.rowCount = 1;
    QCOMPARE(run.Print(), "A 1 1/1");
}

ORVANE_TEST(TLayoutRunTest)
#include "layout_run_test.moc"
