/*
 * Prints a small catalogue of nested assemblies and compares the text of its pages. Each test
 * builds a run, adds pages and tables to its section, changes one rule or some data, and then
 * prints; the page texts come back as one string with a bar between pages. The expected strings
 * therefore fix the order of pages as well as their content. The assemblies used are a root that
 * holds PUMP, with MOTOR and BEARING below it.
 */
#include "layouts/layout_looks.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/catalogue/catalogue_objects.h"
#include "prints/test_prints.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

namespace {

// In a table column these two describe the assembly named by the row, such as page 2 and chapter 1
// in "PUMP 2 1".
const TPrintPropertyTextDataField pageOfRow = {TTextDataKind::Function, "Page"};
const TPrintPropertyTextDataField chapterOfRow = {TTextDataKind::Function, "Chapters"};

// Prints each assembly's number above the table of its parts, with page and chapter of those below it
struct TCatalogueRun : TPrintSession
{
    TCatalogueRun() : data(form.GetSession()) { layout.SetDataObject(data); }

    TPrintPage& AddPage(TStkPageType type = TStkPageType::Normal)
    {
        auto& page = section.Add<TPrintPage>();
        page.StkPageType.Value = type;
        return page;
    }

    TPrintStkLstObject& AddTable(TPrintPage& page, const QList<TListColumn>& columns, double height = 2000)
    {
        auto& table = page.Add<TPrintStkLstObject>();
        table.Pos.Position.SetRect({0, 300, 1800, height});
        SetListColumns(table, columns);
        table.Headers.GetCell(0, 0).Text.Fields = {{.Name = "KATALOG.K_VARI"}};
        return table;
    }

    QString Print() { return PrintPages(layout, data).join(u'|'); }

    // The order of these members matters: the layout must exist before the two references below
    // are bound to sections inside it.
    TPrintConfig layout;
    TPrintDataObjectCatalog data;
    TPrintStkLstSection& list = layout.Add<TPrintStkLstSection>();
    TPrintStkLstTypSection& section = list.Add<TPrintStkLstTypSection>();
    const QList<TListColumn> partsAndPages = {
        {"", {.Name = "MAT.M_BESTNR"}, 300}, {"", pageOfRow, 100}, {"", chapterOfRow, 100}};
};

}  // namespace

class TCataloguePrintTest : public QObject
{
    Q_OBJECT

private slots:
    void NamesPagesAndChaptersOfAssembliesBelow();
    void LeavesOutWhatTheRulesSay();
    void RepeatsTheShorterKindOfPage_data();
    void RepeatsTheShorterKindOfPage();
    void EndsWhenAPageNeverPrints();
    void GivesEachProductFamilyAColumn();
    void TakesValuesFromAssembliesAbove();
    void ShowsPropertiesOfParts();
};

void TCataloguePrintTest::NamesPagesAndChaptersOfAssembliesBelow()
{
    TCatalogueRun run;
    run.AddTable(run.AddPage(), run.partsAndPages);
    // The root's page has the row of the pump, with page and chapter. Later pages are written at the end.
    const QString once =
        "PUMP 2 1|PUMP MOTOR 4711 4712 BEARING 3 1.1 4 1.1.1|MOTOR BEARING 4711 4 1.1.1|BEARING 4713 4711";
    QCOMPARE(run.Print(), once);
    QCOMPARE(run.Print(), once);  // nothing is left of the first run

    // Now BEARING gets a page for each place it is used, which adds a fifth page. The rows still
    // name the first of the two.
    run.layout.RepeatBaugruppen.Value = true;
    QCOMPARE(run.Print(), once + "|BEARING 4713 4711");
}

void TCataloguePrintTest::LeavesOutWhatTheRulesSay()
{
    TCatalogueRun run;
    run.AddTable(run.AddPage(), run.partsAndPages);
    auto& rules = run.layout.NichtAufzuloesendeTypen;
    // Only the pump's own page goes. Its row then shows page 2, where the motor has moved up, and
    // chapter 0, while BEARING changes from 1.1.1 to 1.1.
    rules.AddElement({.Value = "Machine", .HideModule = true, .HideChilds = false});
    QCOMPARE(run.Print(),
             "PUMP 2 0|MOTOR BEARING 4711 3 1.1|BEARING 4713 4711");  // it has the page of the motor
    // With the children hidden too, just the root's page is left, and the row of the pump names
    // that page.
    rules.Elements[0].HideChilds = true;
    QCOMPARE(run.Print(), "PUMP 1 0");
}

void TCataloguePrintTest::RepeatsTheShorterKindOfPage_data()
{
    QTest::addColumn<int>("drawings");
    QTest::addColumn<QString>("pictures");  // a "1" for each page of the assembly that has one

    // The parts need three pages. A single drawing is repeated on all of them, but two drawings
    // are not started over, so the third page has none. With four drawings there are four pages.
    QTest::newRow("one drawing") << 1 << "111";
    QTest::newRow("two drawings") << 2 << "110";
    QTest::newRow("four drawings") << 4 << "1111";
}

void TCataloguePrintTest::RepeatsTheShorterKindOfPage()
{
    QFETCH(int, drawings);
    TCatalogueRun run;
    // This is the fifth row of the pump; at two rows a page, the list takes three pages.
    run.AddPart("PUMP", "4713");
    for (int sheet = 1; sheet <= drawings; ++sheet)
        run.AddNumberedSheet("PUMP", QString::number(sheet), {});
    run.section.PrintTyp.Value = TSheetOrder::Repeated;
    TPrintPage& page = run.AddPage(TStkPageType::DrawingAndPartsList);
    page.Add<TPrintStkDrawingObject>();
    run.AddTable(page, {{"", {.Name = "MAT.M_BESTNR"}, 300}}, 200);  // two of the pump's five rows

    QString pictures;
    // The root's page is skipped because it names PUMP in a row, not as its heading. In the page
    // text a # stands for a picture.
    for (const QString& printed : run.Print().split(u'|').sliced(1))
        if (printed.contains("PUMP"))
            pictures += printed.contains(u'#') ? '1' : '0';
    QTEST(pictures, "pictures");
}

void TCataloguePrintTest::EndsWhenAPageNeverPrints()
{
    // Collects the message shown during the run, so that the test can ask for it afterwards.
    TScriptedPrompts prompts;
    TCatalogueRun run;
    run.section.PrintTyp.Value = TSheetOrder::Repeated;
    TPrintPage& page = run.AddPage(TStkPageType::PartsList);
    run.AddTable(page, run.partsAndPages);
    // The page now asks for a drawing and this test adds none, so it can't be printed. The
    // repeating order must still come to an end, with no text and with a message.
    page.OnlyDrawingExists.Value = true;
    QCOMPARE(run.Print(), "");
    QVERIFY(!prompts.TakeTexts().isEmpty());
}

void TCataloguePrintTest::GivesEachProductFamilyAColumn()
{
    TCatalogueRun run;
    run.AddAssembly("SERIES", "Baureihe", "Series", "Series");
    for (const QString& family : QStringList{"S1", "S2", "S3"}) {
        run.AddAssembly(family, family, family);
        run.AddSubAssembly("SERIES", family);
        // S1 gets two of part 4711 and S3 five, while S2 has only three of 4712, so each row has
        // an empty cell somewhere.
        if (family != u"S2")
            run.AddPart(family, "4711", family == u"S1" ? 2 : 5);
    }
    run.AddPart("S2", "4712", 3);
    run.AddSubAssembly("0", "SERIES");
    TPrintStkLstObject& table = run.AddTable(
        run.AddPage(), {{"", {.Name = "MAT.M_BESTNR"}, 300}, {"", {.Name = "KATALOG.K_MENGE"}, 100}});
    // The matrix column is printed once for each family, with the family's number as its heading
    // and its quantity in the cells.
    table.SetColumnAttributes(1, {.width = 100, .matrix = true});
    table.Headers.GetCell(1, 0).Text.Fields = {{.Name = "KATALOG.K_VARI"}};
    // Empty cells leave no text: "4711 2 5" has its numbers under S1 and S3, "4712 3" under S2.
    // The closing bar shows that no further row follows.
    QVERIFY2(run.Print().contains("SERIES S1 S2 S3 4711 2 5 4712 3|"), qPrintable(run.Print()));
    QVERIFY(run.Print().contains("BEARING 4713"));  // an assembly without families keeps its rows
}

void TCataloguePrintTest::TakesValuesFromAssembliesAbove()
{
    TCatalogueRun run;
    TPrintPage& page = run.AddPage();
    const auto add = [&](const TPrintConfigDataFromHigherLevel& rule) {
        TPrintPropertyTextDataField field = {.Name = "KATALOG.K_VARI"};
        field.HigherLevel = rule;
        AddDataText(page, {0, 0, 500, 100}, {field});
    };
    // Level 0 is the assembly of the page itself and level 1 the one above. The third rule climbs
    // until it meets the type Machine, which is PUMP. BEARING is printed below MOTOR, hence
    // BEARING MOTOR PUMP.
    add({true, THigherLevel::LevelsAbove, 0});
    add({true, THigherLevel::LevelsAbove, 1});
    add({.Active = true, .Type = THigherLevel::NearestOfType, .TypeName = "Machine"});
    QVERIFY2(run.Print().contains("|BEARING MOTOR PUMP"), qPrintable(run.Print()));
}

void TCataloguePrintTest::ShowsPropertiesOfParts()
{
    TCatalogueRun run;
    run.dbs.InsertRecord(CUSTPROP, MakeRecord({{CUSTPROP::C_MATNR, "4713"},
                                               {CUSTPROP::C_MVER, "A"},
                                               {CUSTPROP::C_KEY, "Tint"},
                                               {CUSTPROP::C_TEXT, "red"}}));
    // The property column finds its value by the name Tint, the key of the record above, and shows
    // it in the row of part 4713.
    run.AddTable(run.AddPage(), {{"", {.Name = "MAT.M_BESTNR"}, 300},
                                 {"", {.Kind = TTextDataKind::PartProperty, .Name = "Tint"}, 100}});
    QVERIFY2(run.Print().contains("BEARING 4713 red"), qPrintable(run.Print()));
}

ORVANE_TEST(TCataloguePrintTest)
#include "catalogue_print_test.moc"
