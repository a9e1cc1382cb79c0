/*
 * Checks that print layouts and their single properties survive being stored and read back, and
 * that they show, inherit, copy and edit their values correctly. ChangeEverything fills a layout
 * with unusual values, Difference walks two trees in step and names the first mismatch, and Edit
 * changes a property and hands the change down to the children. Most tests store something under
 * one configuration key and load it into a fresh object, so that nothing in the result can stem
 * from memory. Some tests switch the default locale, which cleanup puts back after each of them.
 */
#include "configuration/config.h"
#include "foundation/system/errors.h"
#include "layouts/catalogue_values.h"
#include "layouts/layout_band.h"
#include "layouts/layout_devices.h"
#include "layouts/layout_editors.h"
#include "layouts/layout_looks.h"
#include "layouts/test_layout.h"
#include "support/scripted_windows.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QWidget>

namespace {

// Single properties and whole layouts go under the same key, so a second save within a test meets
// whatever the first one left there.
const QString path = "VIEWER\\Print\\Test";

// The first property or child in which the two differ
QString Difference(const TPrintConfigBaseObject& a, const TPrintConfigBaseObject& b)
{
    // Equal classes have the same properties, and equal child counts make the indexes below valid
    // for both nodes. If either differs, the class name comes back without a property key.
    if (a.GetClassName() != b.GetClassName() || a.GetChildCount() != b.GetChildCount())
        return a.GetClassName();
    for (int index = 0; index < a.GetPropertyCount(); ++index)
        if (!a.GetProperty(index).Equals(b.GetProperty(index)))
            return a.GetClassName() + u'.' + a.GetProperty(index).Key;
    // Goes depth first and hands the finding up unchanged. The result names the kind of node that
    // differs, as in "TPrintBand.Name", but not where in the tree it is. An empty string means
    // equal.
    for (int index = 0; index < a.GetChildCount(); ++index)
        if (const QString found = Difference(a.GetChild(index), b.GetChild(index)); !found.isEmpty())
            return found;
    return {};
}

// As the editor does it
template <typename TProperty>
void Edit(TProperty& property, const std::function<void()>& change)
{
    // The copy has to be taken before the change. Given the old value, the children that still
    // follow it can be told from those with a value of their own.
    const std::unique_ptr<TPrintProperty> old = property.Clone();
    change();
    property.PropagateToChildren(*old);
}

// The order in which the page gets its children matters to callers: the band comes first, then
// three logos, the translated drawing, the note and, as the seventh, the table.
// SavedLayoutComesBackEqual finds the table under "o7", and ShowsValues expects the band at index
// 0.
void ChangeEverything(TTestPrintRun& run, const QString& folder)
{
    run.root.MassSystem.Value = TMassSystem::Inch;
    // Goes through Edit because the section exists already and has to take the font over. Nodes
    // added later show it as well, down to the text in the band.
    Edit(run.root.Font, [&] { run.root.Font.Font = {.color = "clNavy", .name = "DejaVu Sans", .size = 9}; });
    run.root.QuerDruck.Value = true;
    run.root.PageSize.PageSize.SetType(TPageSizeType::UserDefined);
    run.root.PageSize.PageSize.SetWidth(2500.5);
    run.root.Add<TPrintDeviceList>().Add<TPrintPDFDevice>().Add<TPrintDevSetup>().Setup.SetData("QQ==");
    run.section.POffset.SetOffset({1.5, -2, 3, 4});
    run.section.PageCounter.SetStyle(TPageCounterStyle::SmallRoman);
    run.section.PageCounter.SetRestart(true);

    TPrintPage& page = run.AddPage("Cover");
    page.QuerDruck.Value = false;
    page.AutoPageSize.To = 2;
    page.SpecialPrinter.Value = "Plotter";
    page.BroschuerenFuellseite.Active = true;
    page.BroschuerenFuellseite.PagesFollows = 2;
    page.PageAtEnd.Value = TPageAtEnd::Moves;
    // Removes the title that AddPage has put there, otherwise every child index would be off by
    // one.
    page.DeleteChildren();

    auto& band = page.Add<TPrintBand>();
    band.Pos.SetPosition({1.25, 2, 3, 4, 500, 60, TPrintAnchor::Top, true, true});
    TTestText& text = AddText(band, "Title");
    // Loading a position without automatic height sets its maximum to the height. The original has
    // to be in that state too, or the comparison after loading would fail.
    text.Pos.Position.maxHeight = text.Pos.Position.height;
    text.Font.Font.style = TConfigFont::Bold;
    text.Font.RowHeight = 1.5;
    text.Align.SetAlign(TPrintAlignment::Right);
    text.Align.SetMargins({1, 2.5, 3, 4});
    // Each side has its own width and the switches alternate, so swapped sides would be noticed.
    text.Frame.SetFrame({TPrintFrameKind::UserDefined, {{{false, 1}, {true, 2}, {false, 3}, {true, 4}}}});
    text.Placement.Value = 20;
    text.Option.Value = 3;
    text.BackColor.Transparent = false;
    // The top bit is set, so the int is negative. Storing and reading must keep the sign.
    text.BackColor.Color = int(0xFF00000F);
    text.FillChar.Active = true;
    text.FillChar.Space = 12.5;
    text.WordWrap.Value = false;

    // One drawing for each source. Only the first is scaled, so the flag occurs in both states.
    for (const TGraphicSource source :
         {TGraphicSource::File, TGraphicSource::Variable, TGraphicSource::Plugin}) {
        auto& logo = AddAt<TPrintStaticDrawingObject>(page, {0, 0, 100, 2000});
        logo.FileName.SourceTyp = source;
        logo.FileName.FileName = folder + "/logo.png";
        logo.Scale.Value = source == TGraphicSource::File;
    }
    TPrintPropertyGraphic& translated = AddAt<TPrintStaticDrawingObject>(page, {0, 0, 100, 2000}).FileName;
    translated.UserLanguage = 2;
    translated.Files.SetText("FR", folder + "/fr.png");

    TPrintDataTextObject& note = AddDataText(page, {0, 0, 100, 2000}, {});
    // A leading blank, quotes, a line break and an empty line all have to come back unchanged, and
    // %12 must not be taken for %1 followed by a 2.
    note.Text.Format = " Sheet %1, \"%12\"\r\n\r\nof %2";
    note.Text.Formats.SetText("FR", "Feuille %1");
    note.Text.SetValueType(2);
    // Twelve fields give %12 something to stand for. Their levels run from 0 to 11, so fields that
    // come back in another order are noticed.
    for (int level = 0; level < 12; ++level)
        note.Text.AddField(
            {TTextDataKind::PartProperty, "Weight", "2", {true, THigherLevel::LevelsAbove, level, "Set"}});

    auto& table = page.Add<TTestTable>();
    table.PrintAllRows.Value = true;
    SetListColumns(table, {{"Name", {.Name = "MAT.M_TEXTNR"}},
                           {"Stock", {.Name = "MAT.U_STOCK"}, 200, true},
                           {"Checked", {TTextDataKind::FixedText}, 100}});
    // Index 1 is the second column, "Stock". Its width of 200 is looked up later under "o2", as
    // stored children are numbered from 1.
    table.SetColumnAttributes(1, {.width = 200, .matrix = true, .fixed = false});
    table.InsertRow(1);
    table.Rows.GetRow(0).AutoHeight.Value = false;
    // The list mixes fields with an operator, and each item must come back as its own type. The
    // operator is the second item, which is stored under "No2".
    table.Rows.GetRow(0).RowFilter.Items = {note.Text.GetField(3), TPrintPropertyRowFilterOperator{"<>"},
                                            TPrintPropertyTextDataField{TTextDataKind::FixedText}};
    // Cells follow the same rule as the text above: their maximum must equal their height before
    // they are saved.
    for (const TPrintTableObjectRows* rows : {&table.Headers, &table.Rows})
        for (TPrintTableObjectCell* cell : rows->GetShownCells())
            cell->Pos.Position.maxHeight = cell->Pos.Position.height;
}

}  // namespace

class TLayoutStorageTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this after each test and each data row, even a failed one, so no locale leaks
    // into the next.
    void cleanup() { QLocale::setDefault(QLocale::system()); }

    void ReadsShowsAndWritesTexts_data();
    void ReadsShowsAndWritesTexts();
    void SavedLayoutComesBackEqual();
    void SavingLeavesNothingOfTheFormerLayout();
    void LoadingSkipsUnknownClassesAndStopsAtGap();
    void ReadsOlderForms();
    void KeepsHowRowsAndContentsAreOrdered();
    void ChangesRunDownTheTree();
    void ShowsValues();
    void ChoosesPagesByDrawingSize();
    void ClonesAndRearrangesNodes();
    void EditsThroughTheRegistry();
};

void TLayoutStorageTest::ReadsShowsAndWritesTexts_data()
{
    QTest::addColumn<QString>("key");  // of a text, or with "Band." or "Section." of those
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("written");
    QTest::addColumn<QString>("shown");

    // What becomes of a position that cannot be read: all of it falls back to zero, not just the
    // damaged number. "dots" fails because the stored form has a decimal comma, "gap" at the empty
    // third number, "endless" at a value that is not finite.
    const QString zero = "0,00;0,00;0,00;0,00;0;0;0,00;0,00";
    const QString shownZero = "x: 0 cm y: 0 cm Breite: 0 cm Höhe: 0 cm";
    // A text object takes no automatic height. The flag 1 is dropped, the maximum of 2000 becomes
    // the height of 100 and the minimum becomes 0. Lengths are tenths of a millimetre, so 150
    // shows as 1,5 cm.
    QTest::newRow("position") << "Pos"
                              << "150;20,5;1000,00;100,00;0;1;2000,00;30,00"
                              << "150,00;20,50;1000,00;100,00;0;0;100,00;0,00"
                              << "x: 1,5 cm y: 0,205 cm Breite: 10 cm Höhe: 1 cm";
    // A band does keep automatic height with its limits of 300 and 40. The flag may also be stored
    // as "J" and is written back as 1.
    QTest::newRow("automatic height") << "Band.Pos"
                                      << "0;0;10;20;2;J;300;40"
                                      << "0,00;0,00;10,00;20,00;2;1;300,00;40,00"
                                      << "Unten";
    QTest::newRow("dots") << "Pos"
                          << "1.00;2.00;3.00;4.00;1" << zero << shownZero;
    QTest::newRow("no position") << "Pos"
                                 << "" << zero << shownZero;
    QTest::newRow("gap") << "Pos"
                         << "0;0;;4;1" << zero << shownZero;
    QTest::newRow("endless") << "Pos"
                             << "inf;1" << zero << shownZero;
    // The back side is stored before the front side but shown after it. The missing fourth number
    // counts as 0.
    QTest::newRow("margins") << "Section.POffset"
                             << "100;200;300;"
                             << "100,00;200,00;300,00;0,00"
                             << "Vorderseite X: 3 cm Vorderseite Y: 0 cm Rückseite X: 1 cm Rückseite Y: 2 cm";
    // Here the numbers before the damaged one are kept. From "x" on all become 0, the readable 40
    // included.
    QTest::newRow("alignment") << "Align"
                               << "5;10;20;x;40"
                               << "5;10,00;20,00;0,00;0,00"
                               << "Mitte/Rechts + Rand: L: 0,1 cm O: 0,2 cm R: 0 cm U: 0 cm";
    // The older text has nine numbers instead of ten. In a full frame all sides are alike: the
    // second, stored as off with width 9, comes back on with width 3, and the tenth number becomes
    // 3 too.
    QTest::newRow("older frame") << "Frame"
                                 << "1;1;3;0;9;1;3;1;3"
                                 << "1;1;3;1;3;1;3;1;3;3"
                                 << "mit Rahmen";
    // A user-defined frame keeps the width of each side. A switch of 2 counts as off, and the
    // missing tenth number becomes 1.
    QTest::newRow("older sides") << "Frame"
                                 << "2;1;3;2;4;1;5;0;6"
                                 << "2;1;3;0;4;1;5;0;6;1"
                                 << "Benutzerdefiniert";
    // Without a frame all switches are cleared, although they were stored as 1. The widths and the
    // tenth number stay.
    QTest::newRow("no frame") << "Frame"
                              << "0;1;3;1;3;1;3;1;3;7"
                              << "0;0;3;0;3;0;3;0;3;7"
                              << "kein Rahmen";
    QTest::newRow("rotation") << "Option"
                              << "2;"
                              << "2;"
                              << "Drehung 180°";
    // Only one rotation can apply, so two numbers are refused altogether and neither is taken.
    QTest::newRow("two rotations") << "Option"
                                   << "2;1"
                                   << "0;"
                                   << "";
    QTest::newRow("colour") << "BackColor"
                            << "0,255"
                            << "0,255"
                            << "Farbe: R:255 G:0 B:0";
    // Without its second number the colour is not half read but replaced by the transparent
    // default.
    QTest::newRow("half a colour") << "BackColor"
                                   << "0"
                                   << "1,16777215"
                                   << "Transparent";
    QTest::newRow("counter") << "Section.PageCounter"
                             << "3;1"
                             << "3;1"
                             << "Römisch groß , beginnt neu";
    // Only the unreadable restart falls back to 0, the style before it is kept.
    QTest::newRow("broken counter") << "Section.PageCounter"
                                    << "1;x"
                                    << "1;0"
                                    << "Alpha groß";
}

void TLayoutStorageTest::ReadsShowsAndWritesTexts()
{
    QFETCH(QString, key);
    QFETCH(QString, stored);
    QLocale::setDefault(QLocale::German);
    TTestDatabase store;
    TTestText text;
    TPrintBand band;
    TPrintSection section;
    // A band is needed for the automatic height, which a text would drop. "Band." stands for its
    // position whatever follows, while the other keys are looked up by name.
    TPrintProperty* property = key.startsWith("Band.")      ? &band.Pos
                               : key.startsWith("Section.") ? section.FindProperty(key.section(u'.', 1))
                                                            : text.FindProperty(key);

    store.config.WriteString(path, stored);
    property->LoadFromConfig(store.config, path);
    QTEST(property->GetDisplayText().remove("!!"), "shown");
    // Loaded and shown under German, saved under English: the written numbers must have their
    // decimal comma all the same, as the stored form does not depend on the locale.
    QLocale::setDefault(QLocale::English);
    property->SaveToConfig(store.config, path);
    QTEST(store.config.ReadString(path), "written");
}

void TLayoutStorageTest::SavedLayoutComesBackEqual()
{
    TTestDatabase store;
    TTestPrintRun run;
    ChangeEverything(run, store.folder.path());
    run.root.SaveToConfig(store.config, path);

    const QString page = path + "\\Objects\\o1\\Objects\\o1";
    QCOMPARE(store.config.ReadString(page + "\\ClassName"), "TPrintPage");
    // The page has no values of its own here, so nothing may be written for them. A stored copy
    // would cut the page off from later changes further up.
    for (const QString& unchanged : QStringList{"Font", "PageSize", "UseDataState", "PrintOnPages"})
        QVERIFY(!store.config.KeyExists(page + u'\\' + unchanged));

    TTestRoot loaded;
    loaded.LoadFromConfig(store.config, path);
    QCOMPARE(Difference(loaded, run.root), "");
    const QString table = page + "\\Objects\\o7";
    QCOMPARE(store.config.ReadInteger(table + "\\Headers\\Objects\\o1\\Objects\\o2\\Width"), 200);
    QCOMPARE(store.config.ReadString(table + "\\Rows\\Objects\\o1\\RowFilter\\Values\\No2\\Value"), "<>");
    // Header and data rows have nodes of their own, so the table must not list them a second time
    // as ordinary children.
    QVERIFY(!store.config.KeyExists(table + "\\Objects"));
}

void TLayoutStorageTest::SavingLeavesNothingOfTheFormerLayout()
{
    TTestDatabase store;
    TTestPrintRun former;
    ChangeEverything(former, store.folder.path());
    former.root.SaveToConfig(store.config, path);
    const TTestPrintRun plain;
    // Saved over the full layout at the same key. Any node or value that is not cleared would turn
    // up in the loaded tree and be named by Difference.
    plain.root.SaveToConfig(store.config, path);

    TTestRoot loaded;
    loaded.LoadFromConfig(store.config, path);
    QCOMPARE(Difference(loaded, plain.root), "");
}

void TLayoutStorageTest::LoadingSkipsUnknownClassesAndStopsAtGap()
{
    TTestDatabase store;
    const QStringList classes = {"TPrintPage", "TUnknown", "tprintband", "", "TPrintPage"};
    for (int index = 0; index < classes.size(); ++index)
        store.config.WriteString(ChildNodeKey(path, index) + "\\ClassName", classes[index]);
    TTestPrintRun run;
    run.section.LoadFromConfig(store.config, path);
    // The unknown class is skipped and the lower-case name is recognised, which makes two
    // children. The empty name counts as the end of the list, so the last page is never reached.
    QCOMPARE(run.section.GetChildCount(), 2);
    QCOMPARE(run.section.GetChild(1).GetClassName(), "TPrintBand");

    QVERIFY(run.section.AcceptsChildClass("TPrintPage"));
    // Loading does not apply this rule: the band read above sits directly in the section.
    QVERIFY(!run.section.AcceptsChildClass("TPrintBand"));
    QVERIFY(!run.section.AcceptsChildClass("TUnknown"));
    QVERIFY(run.section.GetPage(0).AcceptsChildClass("TPrintStaticDrawingObject"));
}

void TLayoutStorageTest::ReadsOlderForms()
{
    TTestDatabase store;
    TArvConfig& config = store.config;
    config.WriteInteger(path + "\\AutoA3", 2);
    config.WriteInteger(path + "\\PageSize\\Typ", 3);
    config.WriteFloat(path + "\\PageSize\\Width", 5);
    config.WriteString(path + "\\Font\\TFont\\Name", "@No Such Family");
    TPrintPage page;
    page.LoadFromConfig(config, path);
    // The single older number 2 turns into the range from 1 to 0, where 0 sets no upper limit.
    QCOMPARE(std::pair(page.AutoPageSize.From, page.AutoPageSize.To), std::pair(1, 0));
    // A named page size brings its own measures, so the stored width of 5 has no effect.
    QCOMPARE(page.GetEffectivePageWidth(), 2970);
    QCOMPARE(page.Font.Font.name, "No Such Family");
    // The name is kept as stored, apart from the leading "@", and only printing falls back to a
    // font that exists.
    QCOMPARE(page.Font.PrintFont().name, "Arial");

    // As soon as a value of the newer form exists, the older number still lying beside it is
    // ignored.
    config.WriteInteger(path + "\\AutoPageSize\\To", 4);
    TPrintPage newer;
    newer.LoadFromConfig(config, path);
    QCOMPARE(std::pair(newer.AutoPageSize.From, newer.AutoPageSize.To), std::pair(0, 4));

    TPrintStaticDrawingObject logo;
    config.WritePath(path + "\\FileName", store.folder.filePath("old.bmp"));
    logo.LoadFromConfig(config, path);
    QCOMPARE(logo.FileName.FileName, store.folder.filePath("old.bmp"));
    // The older path stays in place under the same key. The entries below it take precedence once
    // they are there.
    config.WriteBool(path + "\\FileName\\Steuerdatei", true);
    config.WriteString(path + "\\FileName\\File", "Logo");
    logo.LoadFromConfig(config, path);
    QCOMPARE(logo.FileName.SourceTyp, TGraphicSource::Variable);
    QCOMPARE(logo.FileName.FileName, "Logo");
}

void TLayoutStorageTest::KeepsHowRowsAndContentsAreOrdered()
{
    TTestDatabase store;
    TPrintPropertyUseImageIndex matching;
    matching.Value = {true, TSheetMatching::BySheetIndex, "KATALOG.U_SHEET"};
    matching.SaveToConfig(store.config, path);
    TPrintPropertyUseImageIndex readMatching;
    readMatching.LoadFromConfig(store.config, path);
    QCOMPARE(readMatching.Value.Field, "KATALOG.U_SHEET");
    QVERIFY(readMatching.Equals(matching));
    matching.Value.Typ = readMatching.Value.Typ = TSheetMatching::AsPartsList;
    readMatching.Value.Field.clear();
    QVERIFY(readMatching.Equals(matching));  // the field has no effect then

    TPrintPropertySortInhalt contents;
    QVERIFY(contents.IsDefault());
    contents.SortObject.AddField({.Name = "MAT.M_BESTNR"});
    // As long as the two flags below keep their defaults, sort fields of its own count for
    // nothing, so the value still equals a fresh one.
    QVERIFY(contents.Equals(TPrintPropertySortInhalt()));
    contents.SameAsBaugruppe = contents.SortWithStruct = false;
    contents.SaveToConfig(store.config, path);
    TPrintPropertySortInhalt readContents;
    readContents.LoadFromConfig(store.config, path);
    QVERIFY(readContents.Equals(contents));
    QCOMPARE(readContents.GetDisplayText().remove("!!"), "[MAT.M_BESTNR] (Nein)");
    readContents.Clear();
    // IsDefault would hold even with fields left over, as seen above, so the list is checked by
    // itself.
    QVERIFY(readContents.IsDefault() && readContents.SortObject.Fields.empty());
}

void TLayoutStorageTest::ChangesRunDownTheTree()
{
    TTestPrintRun run;
    TTestRoot& root = run.root;
    TPrintPage& follower = run.AddPage("A");
    TPrintPage& own = run.AddPage("B");
    const TTestText& text = own.GetChildOfClass<TTestText>(0);
    Edit(own.Font, [&] { own.Font.Font.size = 20; });
    own.PageSize.PageSize.SetType(TPageSizeType::A2);
    // Only this one number departs from the root. The other three must still follow it.
    run.section.POffset.Offset.backX = 7;

    Edit(root.Font, [&] { root.Font.Font = {.name = "Other", .size = 10}; });
    Edit(root.PageSize, [&] { root.PageSize.PageSize.SetType(TPageSizeType::A3); });
    Edit(root.QuerDruck, [&] { root.QuerDruck.SetOptionIndex(1); });
    Edit(root.POffset, [&] { root.POffset.SetOffset({1, 2, 3, 4}); });

    QVERIFY(follower.Font.IsDefault());
    // Inheritance works for each part of a font: the text takes the new name from the root but
    // keeps the size of 20 set on its page.
    QCOMPARE(text.Font.GetDisplayText().remove("!!"), "Other  20  Normal");
    // Landscape comes from the root as well, so A3 is 4200 wide. The other page keeps its own A2
    // and yet turns to 5940.
    QCOMPARE(follower.GetEffectivePageWidth(), 4200);
    QCOMPARE(own.GetEffectivePageWidth(), 5940);
    QCOMPARE(run.section.POffset.Offset, (TPrintOffset{7, 2, 3, 4}));
}

void TLayoutStorageTest::ShowsValues()
{
    QLocale::setDefault(QLocale::English);
    TTestPrintRun run;
    ChangeEverything(run, "/x");
    TPrintPage& page = run.section.GetPage(0);
    page.AutoPageSize.From = 1;
    // No option is chosen at all, which must show as blanks and not fail.
    page.PrintOnPages.SetOptionIndex(-1);
    const auto& text = page.GetChild(0).GetChildOfClass<TTestText>(0);
    const auto shown = [](const TPrintProperty& property) { return property.GetDisplayText().remove("!!"); };

    QCOMPARE(shown(text.Font), "DejaVu Sans  9  Fett (1.5)");
    // The root measures in inches: 20 tenths of a millimetre are 2 mm, and 2 / 25.4 = 0.0787.
    QCOMPARE(shown(text.Placement), "0.0787");
    QCOMPARE(shown(text.WordWrap), "Nein");
    // Option 3 is three quarter turns, 270 degrees, given here in tenths of a degree.
    QCOMPARE(text.GetOptionFlagsText(), "[ROT 2700]");
    QCOMPARE(shown(page.AutoPageSize), "größer als DIN A4 und kleiner gleich DIN A3");
    QCOMPARE(shown(page.BroschuerenFuellseite), "Ja Folgeseiten:2");
    QCOMPARE(shown(page.PrintOnPages), "   ");
}

void TLayoutStorageTest::ChoosesPagesByDrawingSize()
{
    TPrintPropertyAutoPageSize upToA4;
    upToA4.To = 1;
    // The upper bound includes 3300 and the lower bound below excludes it. Two templates that meet
    // at the same format therefore never both take a drawing, nor leave one out between them.
    QVERIFY(upToA4.Accepts(0) && upToA4.Accepts(3300) && !upToA4.Accepts(3301));
    TPrintPropertyAutoPageSize aboveA4;
    aboveA4.From = 1;
    QVERIFY(!aboveA4.Accepts(3300) && aboveA4.Accepts(3301));
}

void TLayoutStorageTest::ClonesAndRearrangesNodes()
{
    TTestPrintRun run;
    ChangeEverything(run, "/x");
    TPrintPage& page = run.section.GetPage(0);
    // Given a parent, Clone also adds the copy to it, here as the second child of the section. The
    // changed name afterwards proves that the copy shares nothing with the page.
    auto& copy = static_cast<TPrintPage&>(page.Clone(run.section));
    QCOMPARE(Difference(copy, page), "");
    copy.GetChildOfClass<TPrintBand>(0).Name.Value = "changed";
    QCOMPARE(Difference(copy, page), "TPrintBand.Name");

    // An index out of range leaves the order as it is.
    run.section.SwapChildren(0, 99);
    QCOMPARE(run.section.GetChildIndex(copy), 1);
    run.section.SwapChildren(0, 1);
    QCOMPARE(run.section.GetChildIndex(copy), 0);

    const std::unique_ptr<TPrintConfigBaseObject> loose = page.Clone();
    // A clone without a parent belongs to no run: it has no engine, and asking it for the
    // configuration throws.
    QVERIFY(!loose->GetEngine());
    QVERIFY_THROWS_EXCEPTION(NqException, loose->GetConfig());
    // Engine and root are found through the parent, so setting it on the top node is enough for
    // the children too. The clone stays owned by loose, which is destroyed before run.
    loose->SetParentObject(&run.root);
    QCOMPARE(loose->GetChild(0).GetEngine(), &run.document);
    QCOMPARE(loose->GetChild(0).GetRoot(), &run.root);
}

void TLayoutStorageTest::EditsThroughTheRegistry()
{
    TPrintPropertyFillChar leaders;
    // A property type without a registered editor is reported by an exception, so a forgotten
    // registration does not pass for a cancelled edit.
    QVERIFY_THROWS_EXCEPTION(std::logic_error, leaders.DoEdit({}));
    RegisterPropertyEditor(typeid(TPrintPropertyFillChar), [](TPrintProperty& property, const QPoint&) {
        return static_cast<TPrintPropertyFillChar&>(property).Active = true;
    });
    QVERIFY(leaders.DoEdit({}) && leaders.Active);

    TTestTable table;  // derived tables share one editor
    QWidget window;
    RegisterNodeEditor(typeid(TPrintTableObject),
                       [](TPrintConfigBaseObject&, QWidget* parent) { return new QWidget(parent); });
    // The new editor is a child of window, which deletes it, so nothing has to be freed here.
    const QWidget* editor = table.CreateEditor(&window);
    QVERIFY(editor && editor->parent() == &window);

    TScriptedWindows windows;
    TPrintPropertyString name;
    windows.Type("Cover");
    QVERIFY(name.DoEdit({}));
    // Closing the dialog counts as cancelling: DoEdit reports no change, and the text typed before
    // stays.
    windows.Answer([](QWidget& dialog) { dialog.close(); });
    QVERIFY(!name.DoEdit({}));
    QCOMPARE(name.Value, "Cover");
}

ORVANE_TEST(TLayoutStorageTest)
#include "layout_storage_test.moc"
