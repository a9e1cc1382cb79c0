/*
 * Checks discount tables: rates by category and group, how a dealer's table is combined with the
 * one of the catalogue, and the way of a table through configuration, XML, text and spreadsheet
 * files. Further tests cover the discount on a displayed price, the selection lists and the
 * merging of changes by two viewers. Each test builds its own tables and databases, so none
 * depends on what another one left behind. Within a test the steps do build on each other, since
 * the same table is changed and checked several times.
 */
#include "quotation/pricing/discounts.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "quotation/pricing/selection_lists.h"
#include "quotation/quotation_keys.h"
#include "support/python_script.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDiscountsTest : public QObject
{
    Q_OBJECT

    static QString Read(const QString& fileName)
    {
        // Opened without QIODevice::Text, so that the line ends stay as they are in the file and
        // the \r\n of an export can be compared.
        QFile file(fileName);
        return file.open(QIODevice::ReadOnly) ? QString::fromLatin1(file.readAll()) : QString();
    }

private slots:
    void EachCategoryHasARateForEachGroup()
    {
        TRabattsatzRecs discounts;
        discounts.AddRate("WEAR", "Werkstatt", -10, 0);
        discounts.AddRate("WEAR", "Behörde", -5, 0);
        discounts.AddRate("NORM", "Behörde", -2, 0);  // its groups stand in another order then
        // NORM was given a rate for Behörde only; a group known from WEAR counts as 0 percent
        // there. A category that isn't there, such as norm in lower case, gives null instead.
        QCOMPARE(discounts.FindRate("NORM", "Werkstatt")->Percent, 0);
        QCOMPARE(discounts.FindRate("norm", "Werkstatt"), nullptr);

        // Index 1 is Behörde in the order of GetGroupNames, though NORM got that group first. The
        // rename has to follow the name in both categories, or the -2 of NORM would end up under
        // the wrong group.
        discounts.RenameGroup(1, "Amt");
        QCOMPARE(discounts.GetGroupNames(), QStringList({"Werkstatt", "Amt"}));
        QCOMPARE(discounts.FindRate("NORM", "Amt")->Percent, -2);
        discounts.DeleteGroup("Amt");
        QCOMPARE(discounts.GetGroupNames(), QStringList("Werkstatt"));
    }

    void ADealersTableGetsTheCategoriesOfTheNextEdition()
    {
        TTestDatabase catalogue;
        TTestDatabase dealer;
        const QString key = keys::KeysOf(TOrderMode::Quote).discounts;
        // Loads before it saves, so that the second call for the catalogue puts SEAL next to WEAR
        // instead of replacing the table.
        const auto add = [&](IArvConfigNat& config, const QString& category, double percent) {
            TRabattsatzRecs table;
            table.LoadFromConfig(config, key);
            table.AddRate(category, "Werkstatt", percent, 0);
            table.SaveToConfig(config, key);
        };
        add(catalogue.config, "WEAR", -10);
        add(dealer.config, "WEAR", -12);
        add(catalogue.config, "SEAL", -15);
        // The dealer's own -12 wins over the -10 of the catalogue, and SEAL, which the dealer's
        // table lacks, comes with the -15 of the catalogue.
        const TRabattsatzRecs table = ReadDiscounts(catalogue.config, dealer.config, key);
        QCOMPARE(table.FindRate("WEAR", "Werkstatt")->Percent, -12);
        QCOMPARE(table.FindRate("SEAL", "Werkstatt")->Percent, -15);

        // The catalogue goes on calling the group Werkstatt, so the noted names have to be
        // followed through both steps, from Werkstatt to Stammkunden to Treue, for the -15 of SEAL
        // to arrive under the present name.
        for (const QString& name : QStringList{"Stammkunden", "Treue"}) {
            TRabattsatzRecs renamed;
            renamed.LoadFromConfig(dealer.config, key);
            NoteNewGroupNames(dealer.config, {{renamed.GetGroupNames()[0], name}});
            renamed.RenameGroup(0, name);
            renamed.SaveToConfig(dealer.config, key);
            QCOMPARE(ReadDiscounts(catalogue.config, dealer.config, key).FindRate("SEAL", name)->Percent,
                     -15);
        }
    }

    void TablesGoThroughFiles()
    {
        TTestDatabase catalogue;
        const QString key = keys::KeysOf(TOrderMode::Quote).discounts;
        TRabatt rabatt;
        rabatt.Discounts.UseLimit = true;
        rabatt.Discounts.AddRate("WEAR", "Werkstatt", -12.5, 100);
        rabatt.Discounts.GetCategory(0).Descriptions.SetText("DE", "Verschleißteile");
        rabatt.DBFields.Add({"MAT.M_BESTNR", "Nummer", true});
        rabatt.SaveToConfig(catalogue.config, keys::KeysOf(TOrderMode::Quote).discount);
        TRabatt loaded;
        loaded.LoadFromConfig(catalogue.config, keys::KeysOf(TOrderMode::Quote).discount);
        QVERIFY(loaded.Discounts.UseLimit && loaded.DBFields.GetItem(0).Visible);
        QCOMPARE(loaded.Discounts.FindRate("WEAR", "Werkstatt")->Limit, 100);
        QCOMPARE(loaded.Discounts.GetCategory(0).Descriptions.GetText("DE"), "Verschleißteile");

        const QString xmlFile = catalogue.folder.filePath("rabatte.xml");
        loaded.Discounts.SaveToFile(xmlFile, key);
        TRabattsatzRecs other;
        QVERIFY(other.LoadFromFile(xmlFile, key));
        QCOMPARE(other.FindRate("WEAR", "Werkstatt")->Percent, -12.5);
        // What holds no table changes nothing.
        QVERIFY(!other.LoadFromFile(xmlFile, "QUOTATION\\Order\\Discount\\Discounts"));
        QVERIFY(!other.LoadFromFile(catalogue.folder.filePath("missing.xml"), key));
        QCOMPARE(other.Count(), 1);

        const QString textFile = catalogue.folder.filePath("rabatte.csv");
        other.ExportToText(textFile, u'\t', QLocale("de"));
        // The groups follow an empty cell in the first line. The German locale turns -12.5 into
        // -12,50, and the limit of 100 isn't exported.
        QCOMPARE(Read(textFile), "\tWerkstatt\r\nWEAR\t-12,50\r\n");
        WriteTextToFile(textFile, "\t\"Werkstatt\"\tAmt\r\nWEAR\t-7.5 %\tx\r\nNEU\t-1\t−2\r\n");
        // Without new categories NEU is skipped. The percent sign is dropped, x counts as 0, and
        // WEAR keeps its limit of 100, as the text has none.
        QVERIFY(other.ImportFromText(textFile, u'\t', false));
        QCOMPARE(other.Count(), 1);
        QCOMPARE(other.FindRate("WEAR", "Werkstatt")->Percent, -7.5);
        QCOMPARE(other.FindRate("WEAR", "Werkstatt")->Limit, 100);
        QCOMPARE(other.FindRate("WEAR", "Amt")->Percent, 0);
        QVERIFY(other.ImportFromText(textFile, u'\t', true));
        // NEU is taken in now. Its second rate is written with the typographic minus, which has to
        // be read as a sign too.
        QCOMPARE(other.FindRate("NEU", "Amt")->Percent, -2);
        // The last argument removes categories that the text lacks, but only if new ones are
        // allowed as well: ALT outlives the first pass and is gone after the second.
        for (const bool allowsNewCategories : {false, true}) {
            other.AddRate("ALT", "Werkstatt", -1, 0);
            QVERIFY(other.ImportFromText(textFile, u'\t', allowsNewCategories, true));
            QCOMPARE(other.FindRate("WEAR", "Werkstatt")->Limit, 100);
            QCOMPARE(other.IndexOfCategory("ALT") < 0, allowsNewCategories);
        }

        // A cell that holds an error would otherwise be a discount of nothing.
        QVERIFY(RunPython(catalogue.folder.path(), R"(
import openpyxl
book = openpyxl.Workbook()
for row in [["", "Amt"], ["NEU", '#N/A']]: book.active.append(row)
book.save("rabatte.xlsx")
)"));
        QVERIFY_THROWS_EXCEPTION(
            NqException, other.ImportFromText(catalogue.folder.filePath("rabatte.xlsx"), u'\t', true));
        // The failed import leaves the table as it was.
        QCOMPARE(other.FindRate("NEU", "Amt")->Percent, -2);
    }

    void APositivePercentageIsADiscountHere()
    {
        TRabatt rabatt;
        // Here 10 means 10 percent off, and a price has to exceed the limit: 100 stays, 150
        // becomes 135, and 100,85 gives 90,765, rounded to 90,77. A discount of 150 percent ends
        // at 0, an empty group changes only the format, and a text that is no number gives 0,00.
        rabatt.Discounts.AddRate("A", "G", 10, 100);
        rabatt.Discounts.AddRate("B", "G", 150, 0);
        const QLocale german("de");
        QCOMPARE(rabatt.ApplyDiscount("100", "A", "G", german), "100,00");
        QCOMPARE(rabatt.ApplyDiscount("150", "A", "G", german), "135,00");
        QCOMPARE(rabatt.ApplyDiscount("100,85", "A", "G", german), "90,77");
        QCOMPARE(rabatt.ApplyDiscount("150", "B", "G", german), "0,00");
        QCOMPARE(rabatt.ApplyDiscount("150,5", "A", "", german), "150,50");
        QCOMPARE(rabatt.ApplyDiscount("auf Anfrage", "A", "G", german), "0,00");
    }

    void SelectionListsBeginWithTheBuiltInOnes()
    {
        TTestDatabase catalogue;
        TTestDatabase dealer;
        TLookupFields fields = ReadLookupFields(catalogue.config, dealer.config);
        QCOMPARE(fields.GetTexts("TransportType", "DE").size(), 3);
        QCOMPARE(fields.GetValueName("DeliveryTerm", fields.IndexOfValue("DeliveryTerm", "CIP")), "CIP");
        QCOMPARE(fields.GetValueName("DeliveryTerm", -1), "");
        QCOMPARE(fields.IndexOfValue("Unknown", "CIP"), -1);

        // Item 0 is DeliveryTerm. A list that the dealer has stored replaces the built-in values
        // instead of adding to them.
        fields.GetItem(0).Clear();
        TArvMultiSprache text;
        text.SetText("DE", "Selbstabholung");
        fields.GetItem(0).AddValue("SELF", text);
        fields.SaveToConfig(dealer.config, keys::LookupFields);
        fields = ReadLookupFields(catalogue.config, dealer.config);
        QCOMPARE(fields.GetTexts("DeliveryTerm", "DE"), QStringList("Selbstabholung"));
        QVERIFY(fields.FindField("DeliveryTerm")->IsRef);
    }

    void AGroupStaysWholeWhenAnotherViewerRenamesOrDeletesIt()
    {
        // The state from which both viewers started; stored is what the other one saved, and own
        // has this viewer's change of WEAR from -20 to -12.
        TRabattsatzRecs loaded;
        for (const QString& category : QStringList{"WEAR", "NORM"})
            for (const QString& group : QStringList{"A", "B"})
                loaded.AddRate(category, group, -20, 0);
        for (const bool isRenamed : {true, false}) {
            TRabattsatzRecs stored = loaded;
            isRenamed ? stored.RenameGroup(0, "Alpha") : stored.DeleteGroup("A");
            TRabattsatzRecs own = loaded;
            own.GetCategory(0).GetRate(0).Percent = -12;
            own.MergeStored(loaded, stored);
            // A rename is taken over, so the -12 turns up under Alpha. A deleted group comes back
            // because own has changed it, and it comes back whole: NORM has its -20 again, though
            // only WEAR was edited.
            const QString group = isRenamed ? QString("Alpha") : QString("A");
            QStringList groups = own.GetGroupNames();
            groups.sort();
            QCOMPARE(groups, QStringList({group, "B"}));
            QCOMPARE(own.FindRate("WEAR", group)->Percent, -12.0);
            QCOMPARE(own.FindRate("NORM", group)->Percent, -20.0);
        }
    }
};

ORVANE_TEST(TDiscountsTest)
#include "discounts_test.moc"
