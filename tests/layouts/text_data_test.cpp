/*
 * Checks the properties that make up a printed text: how fields are put into a format, how the
 * format is chosen by language, how rows are filtered, and how these settings come back from the
 * configuration. Most tests fill a property by hand and ask it directly. The tests for pictures
 * and totals go through a TTestPrintRun instead, because their result depends on the session's
 * tables or on the finished page count. QtTest runs a slot once for each row of the slot with the
 * same name and "_data" behind it.
 */
#include "configuration/built_in_tables.h"
#include "fields/picture_references.h"
#include "layouts/layout_band.h"
#include "layouts/layout_looks.h"
#include "layouts/module_filter.h"
#include "layouts/test_layout.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QBuffer>

class TTextDataTest : public QObject
{
    Q_OBJECT

private slots:
    void InsertsValues_data();
    void InsertsValues();
    void ChoosesTheFormatsLanguage();
    void TellsPicturesFromNumberSigns();
    void NamesFields();
    void StoresLongListsInTheirOrder();
    void ReadsTheOlderForm();
    void StoresGroupingsAndModuleFilters();
    void JudgesRows_data();
    void JudgesRows();
    void WritesTotalsAndDrawingFieldsLater();
};

void TTextDataTest::InsertsValues_data()
{
    QTest::addColumn<QString>("format");
    QTest::addColumn<QString>("values");
    QTest::addColumn<QString>("text");

    // An empty format joins the values with a blank between them.
    QTest::newRow("no format") << ""
                               << "a b"
                               << "a b";
    // Two digits count as one number while there are enough values: %11 is the eleventh, k. There
    // is no twelfth, so %12 is read as %1 with a 2 behind it and gives a2.
    QTest::newRow("two digits") << "%11-%1-%12"
                                << "a b c d e f g h i j k"
                                << "k-a-a2";
    // Placeholders without a value stay as they are, and so do those that begin with 0. A doubled
    // percent sign is no escape: in 5%%1% the first sign stays, %1 becomes a, and the last sign
    // stays too.
    QTest::newRow("no such value") << "%10 %3 %0 %01 5%%1%"
                                   << "a b"
                                   << "a0 %3 %0 %01 5%a%";
    // Inserted values are not searched for placeholders again. The first value is %2 and the
    // second 5%1, and both arrive unchanged.
    QTest::newRow("placeholder in a value") << "%2 %1"
                                            << "%2 5%1"
                                            << "5%1 %2";
    // Number signs are doubled in the format as well as in the values, since a single one can
    // introduce a picture in the result.
    QTest::newRow("no pictures") << "#%1"
                                 << "a#b"
                                 << "##a##b";
}

void TTextDataTest::InsertsValues()
{
    QFETCH(QString, format);
    QFETCH(QString, values);
    TPrintPropertyTextData text;
    text.Format = format;
    // Placeholders count the fields from 1 in the order in which they are added.
    for (const QString& value : values.split(u' '))
        text.AddField({.Value = value});
    QTEST(text.GetText({}, "DE"), "text");
}

void TTextDataTest::ChoosesTheFormatsLanguage()
{
    TPrintPropertyTextData text;
    text.Format = "neutral";
    text.Formats.SetText("DE", "Seite %1");
    text.Formats.SetText("EN", "page %1");
    QStringList texts;
    // 0 takes the neutral format, and 1 and 2 take the first and second language of the list. FR
    // has no format, so the bare value 7 is left. Both -1 and 3, which is behind the end of the
    // list, use the last argument, DE.
    for (const int valueType : {0, -1, 1, 2, 3}) {
        text.SetValueType(valueType);
        texts << text.FormatText({"7"}, {"EN", "FR"}, "DE");
    }
    QCOMPARE(texts.join(u'|'), "neutral|Seite 7|page 7|7|Seite 7");
}

void TTextDataTest::TellsPicturesFromNumberSigns()
{
    TTestDatabase store;
    TArvDataBaseDescription description = *store.config.GetDataBaseDescription();
    // The description is a copy, so the new field counts only once it has been written back.
    description.AddField(MAT, TArvDataBaseField("U_SIZE", 11, TDataType::Enumeration));
    store.config.WriteDataBaseDescription(description);
    QBuffer icon;
    QImage(8, 8, QImage::Format_Mono).save(&icon, "png");
    store.dbs.InsertRecord(ICONS, MakeRecord({{ICONS::I_ICON, "hot"}}));
    store.dbs.WriteBlob(ICONS, {{ICONS::I_ICON, "hot"}}, ICONS::I_DATA, icon.data());
    // This links the field to the enumeration "Size". The value 8 then finds the entry with token
    // 8, and with it the picture and the caption.
    store.dbs.InsertRecord(ENUMLINK,
                           MakeRecord({{ENUMLINK::E_FELD, "MAT.U_SIZE"}, {ENUMLINK::E_VALUE, "Size"}}));
    const TArvKey entry = {{ENUM::E_NAME, "Size"}, {ENUM::E_TOKEN, "8"}};
    store.dbs.InsertRecord(ENUM, MakeRecord({entry[0], entry[1], {ENUM::E_SHOWICON, "2"}}));
    store.dbs.WriteBlob(ENUM, entry, ENUM::E_ICONDATA, icon.data());
    TArvMultiSprache caption;
    caption.SetText("DE", "#8 UNC");
    store.dbs.WriteMultiLanguageField(ENUM, entry, ENUM::E_TEXT, caption);
    TVisObject vis;
    vis.Setup(store.config, store.dbs);

    TTestPrintRun run({&store.config, &store.dbs, &vis});
    const auto printed = [&](const QString& name, const QString& value) {
        return AddDataText(run.section, {}, {{.Name = name, .Value = value}}).GetText();
    };
    // The caption's own number sign is doubled, while the one reference made for the entry's
    // picture is left whole.
    QCOMPARE(printed("MAT.U_SIZE", "8"), MakePrintImageRef("MAT,U_SIZE,8") + " ##8 UNC");
    // A reference that already stands in the value is kept, and the signs around it are doubled.
    QCOMPARE(printed("MAT.M_TEXTNR", "#10#12 " + MakePrintImageRef("hot") + " #"),
             "##10##12 " + MakePrintImageRef("hot") + " ##");
}

void TTextDataTest::StoresLongListsInTheirOrder()
{
    TPrintPropertyTextData text;
    // Leading blanks, quotes, brackets, a semicolon, empty lines and a backslash must all come
    // back unchanged.
    text.Format = "  %1 = \"ä\"; [x]\r\n\r\n\\%2";
    text.Formats.SetText("FR", "%1\r\n\r\n à %2");
    TPrintPropertyRowFilter filter;
    // Twelve entries reach two-digit numbers. If the keys were sorted as text, No10 would come
    // before No2 and the comparisons below would fail.
    for (int number = 0; number < 12; ++number) {
        text.AddField({TTextDataKind::FixedText, QString("Nr.\r\n%1").arg(number)});
        filter.InsertItem(number, text.Fields.back());
    }
    TTestDatabase store;
    text.SaveToConfig(store.config, "T");
    filter.SaveToConfig(store.config, "F");

    // A second configuration reads the project file, so the values can't come from the memory of
    // the first one.
    TArvConfig later;
    QVERIFY(later.OpenProjectFile(store.config.GetProjectFileName()));
    TPrintPropertyTextData loaded;
    loaded.LoadFromConfig(later, "T");
    QCOMPARE(loaded.Format, text.Format);
    QCOMPARE(loaded.Formats.GetText("FR"), text.Formats.GetText("FR"));
    QVERIFY(loaded.Equals(text));
    TPrintPropertyRowFilter loadedFilter;
    loadedFilter.LoadFromConfig(later, "F");
    QVERIFY(loadedFilter.Equals(filter));
}

void TTextDataTest::NamesFields()
{
    TPrintPropertyTextData text;
    text.Format = "%1\r\n%2\t%3 #";
    text.Fields = {{.Name = "X.MAT.M_TEXTNR.V", .Language = "2"},
                   {TTextDataKind::Variable, "A.B"},
                   {TTextDataKind::FixedText, "#1"},
                   {.Name = "MAT.V"}};
    // The display text turns line breaks and tabs into blanks and doesn't double number signs. The
    // fourth field is missing from it because the format has no %4.
    QCOMPARE(text.GetDisplayText(), "[X.MAT.M_TEXTNR.V (2)] <A.B> '#1' #");
    QCOMPARE(text.GetField(0).GetTableFieldKey(), "MAT.M_TEXTNR");
    // Neither a variable nor a name of two parts yields a table and field. Joining both results
    // lets one comparison show that both are empty.
    QCOMPARE(text.GetField(1).GetTableFieldKey() + text.GetField(3).GetTableFieldKey(), "");
}

void TTextDataTest::ReadsTheOlderForm()
{
    TTestDatabase store;
    store.config.WriteStringList("K\\Value", {"one", "two"});
    store.config.WriteBool("K\\AusRootKnoten", true);
    TPrintPropertyTextData text;
    // Stored types 1 to 4 are one higher than the kind they become, 5 stays 5, and the unknown 9
    // becomes kind 0. The first pair is spelled out to give the braces behind it a type.
    for (const auto [stored, kind] : {std::pair(1, 0), {2, 1}, {3, 2}, {4, 3}, {5, 5}, {9, 0}}) {
        store.config.WriteInteger("K\\ValueTyp", stored);
        text.LoadFromConfig(store.config, "K");
        QVERIFY(text.IsLanguageNeutral() && text.IsFormatEmpty() && text.GetFieldCount() == 1);
        QVERIFY(text.GetField(0).Equals({TTextDataKind(kind), "one\r\ntwo", {}, {true}}));
    }
    store.config.WriteInteger("K\\ValueTyp", 0);
    text.LoadFromConfig(store.config, "K");
    QCOMPARE(text.GetText({}, "DE"), "one\r\ntwo");

    // After saving, the same key must be read in the newer form. Read as the older one, it would
    // give an empty format.
    text.Format = "new";
    text.SaveToConfig(store.config, "K");
    text.LoadFromConfig(store.config, "K");
    QCOMPARE(text.Format, "new");
}

void TTextDataTest::StoresGroupingsAndModuleFilters()
{
    TTestDatabase store;
    TPrintPropertyGrouping grouping;
    grouping.Enabled = grouping.LimitNumValues = true;
    grouping.Separator = " / ";
    grouping.MaxNumValues = 3;
    grouping.Fields.AddField({.Name = "MAT.M_MATNR"});
    grouping.SaveToConfig(store.config, "G");
    QCOMPARE(store.config.ReadString("G\\Fields\\Fields\\No1\\Value"), "MAT.M_MATNR");
    TPrintPropertyGrouping loaded;
    loaded.LoadFromConfig(store.config, "G");
    TTestPrintRun run;
    run.root.SetGrouping(loaded);
    QVERIFY(run.root.GetGrouping().Equals(grouping));
    // A lone quote must not be taken for the start of a quoted text.
    store.config.WriteString("G\\Separator", "\"");
    loaded.LoadFromConfig(store.config, "G");
    QCOMPARE(loaded.Separator, "\"");
    QVERIFY(!loaded.Equals(grouping));

    TPrintPropertyModuleFilterList filters;
    filters.Elements = {{TModuleFilterFunction::WithoutEntries},
                        {.Value = "Set", .ShowInDirectory = true, .HideChilds = false}};
    filters.SaveToConfig(store.config, "M");
    // The second save is shorter than the first. It has to remove the No1 left behind, or the
    // deleted element would seem to return on loading.
    filters.DeleteElement(0);
    filters.SaveToConfig(store.config, "M");
    QCOMPARE(store.config.ReadSubKeyNames("M\\Typen"), QStringList{"No0"});
    TPrintPropertyModuleFilterList loadedFilters;
    loadedFilters.LoadFromConfig(store.config, "M");
    QVERIFY(loadedFilters.Equals(filters));
    QVERIFY(filters.GetDisplayText().endsWith("typ (Set)  |x| |x| "));
}

void TTextDataTest::JudgesRows_data()
{
    QTest::addColumn<bool>("prints");
    QTest::addColumn<bool>("isFaulty");

    // The row's name is the filter. A field is "$" and its value.
    for (const char* filter : {"$AB-12,like,$ab*", "$AB-12,not like,$ab", "$Teil 9,<,$Teil 10", "$9,<=,$09",
                               "$10,>=,$9", "$a,<>,$A", "$a,=,$a,or,(,(,$a,=,$a,),and,$a,=,$b,)"})
        QTest::newRow(filter) << true << false;
    // The last filter shows that "and" doesn't bind more tightly than "or": from left to right,
    // (true or true) and false is false. The brackets in the group above change that.
    for (const char* filter : {"$ab,=,$AB", "$AB-12,like,$ab", "$9,>,$10", "$9,<,$9", "$a,<>,$a",
                               "$a,=,$a,or,$a,=,$a,and,$a,=,$b"})
        QTest::newRow(filter) << false << false;
    for (const char* filter : {"", "$a", "$a,and,$b", "=,$a", "$a,=,and", "(,$a,=,$b", "(,)", "and,$a,=,$b",
                               "$a,=,$b,and,(,$a,=,$b,or,)"})
        QTest::newRow(filter) << true << true;
    // A complete comparison outside brackets has already come out false here, and the fault
    // follows it. The error is reported, but the row stays out.
    for (const char* filter : {"$a,=,$b,and", "$a,=,$b,)", "$a,=,$b,$a,=,$a"})
        QTest::newRow(filter) << false << true;
}

void TTextDataTest::JudgesRows()
{
    TPrintPropertyRowFilter filter;
    // The empty row name must give a filter without items, hence the skipped empty parts. The
    // index 99 lies behind the end, so items are appended in their order.
    for (const QString& item : QString::fromLatin1(QTest::currentDataTag()).split(u',', Qt::SkipEmptyParts)) {
        if (item.startsWith(u'$'))
            filter.InsertItem(99, TPrintPropertyTextDataField{.Value = item.mid(1)});
        else
            filter.InsertItem(99, TPrintPropertyRowFilterOperator{item});
    }
    // The old text must be cleared by Evaluate, or valid filters would look faulty.
    QString error = "old";
    QTEST(filter.Evaluate(error), "prints");
    QTEST(!error.isEmpty(), "isFaulty");
    // IsValid gives the same answer as Evaluate, so it is true for faulty filters that let the row
    // through.
    QTEST(filter.IsValid(), "prints");
}

void TTextDataTest::WritesTotalsAndDrawingFieldsLater()
{
    TTestSession session;
    TTestPrintRun run({&session.config, &session.dbs, &session.vis});
    run.data.rowCount = 3;
    const TPrintPropertyTextDataField total = {TTextDataKind::Function, "AllPages"};
    auto& page = run.section.Add<TPrintPage>();
    AddDataText(page, {0, 0, 900, 100}, {{TTextDataKind::Function, "Page"}, total}).Text.Format = "%1/%2";
    AddDataText(page, {0, 0, 900, 100}, {{.Name = "IMAGES.I"}, {.Name = "MAT.#"}});
    AddDataText(page, {0, 0, 900, 100}, {{.Name = "IMAGES.J"}, total});
    AddAt<TTestRows>(page, {0, 100, 900, 200});
    auto& band = AddAt<TPrintBand>(page, {0, 500, 900, 100});
    band.BandDataControl.Value = TBandDataControl::AtListEnd;
    AddDataText(band, {0, 0, 900, 100}, {total}).Text.Format = "end:%1";

    // Page 1 holds rows 1 and 2, page 2 holds row 3. MAT.# shows the row with which its page
    // began, 1 and then 3, but the IMAGES fields show the row reached after the page's list, 3 and
    // then 4. The total 2 is right on page 1 too, although it is known only at the end.
    QCOMPARE(run.Print(), "1 2 IMAGES.I3 MAT.##1 1/2 IMAGES.J3 2|3 IMAGES.I4 MAT.##3 2/2 IMAGES.J4 2 end:2");
}

ORVANE_TEST(TTextDataTest)
#include "text_data_test.moc"
