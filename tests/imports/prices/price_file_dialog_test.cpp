/*
 * Drives the price import dialog, and the import behind it, against small catalogues in temporary
 * folders and checks the stored prices, the messages shown and the settings left behind. A test
 * builds a TPriceFixture for a data version, writes a list or a zip archive into its folder and
 * hands it to ImportPriceFile or RunPriceImport. Button presses and answers are queued before the
 * call that opens a window, and TakeTexts afterwards yields what was shown. TOwner stands in for
 * the fixture's form where plug-ins or a second database for quotations are needed. Versions below
 * 31 have lists without countries and keep the currency inside the price text, so their expected
 * rows look different.
 */
#include "imports/prices/price_file_dialog.h"

#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "frame/plugin_manager.h"
#include "imports/prices/list_of_catalogue.h"
#include "imports/prices/price_import.h"
#include "imports/prices/quotation_currencies.h"
#include "interface/edits/file_edits.h"
#include "price_fixture.h"
#include "support/python_script.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

namespace {

// Simulates one plug-in for each answer: the size of the list is the number of plug-ins, and the
// index of a plug-in selects its answer.
class TAnsweringPlugins : public TAPIPluginManager
{
public:
    explicit TAnsweringPlugins(const QStringList& answers) : m_answers(answers) {}
    int PluginCount() override { return int(m_answers.size()); }
    // The text asked for is ignored, so a plug-in answers alike whatever the question. The index
    // must be below PluginCount().
    QString QueryPluginText(const QString&, int plugin) override { return m_answers[plugin]; }

private:
    QStringList m_answers;
};

// With an interface of its own, a quotation system and plug-ins
class TOwner : public TArvForm
{
public:
    // Passes on the addresses of the fixture's members, so the fixture must outlive the owner.
    // Both plugins and quotation may be null.
    TOwner(TPriceFixture& fixture, TAPIPluginManager* plugins, TArvDbs* quotation = nullptr)
        : TArvForm({&fixture.config, &fixture.dbs, &fixture.vis, &fixture.userSettings, &fixture.languages,
                    plugins},
                   nullptr),
          m_quotation(quotation)
    {}
    bool IsQuotationSystem() const override { return m_quotation; }
    // Dereferences the pointer without a check, so it may be called only where IsQuotationSystem()
    // is true.
    TArvDbs& GetQuotationDbs() const override { return *m_quotation; }

private:
    // Not owned. Null means that there is no quotation system.
    TArvDbs* m_quotation;
};

}  // namespace

// Qt Test runs each private slot as a test. A slot whose name ends in _data supplies rows for the
// slot of the same name, which then runs once per row and gets the columns through QFETCH.
class TPriceFileDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void PluginsMayKeepAFileOut_data()
    {
        QTest::addColumn<QStringList>("answers");
        QTest::addColumn<bool>("isLoaded");
        // QStringList built from one string has one item, so this row has one plug-in, not none.
        QTest::newRow("none") << QStringList("") << true;
        QTest::newRow("true") << QStringList({"1", ""}) << false;
        QTest::newRow("false") << QStringList("0") << true;
        // A "1" keeps the file out only while no other plug-in contradicts it with "0".
        QTest::newRow("they differ") << QStringList({"1", "0"}) << true;
    }
    void PluginsMayKeepAFileOut()
    {
        QFETCH(QStringList, answers);
        QFETCH(bool, isLoaded);
        TPriceFixture fixture;
        TAnsweringPlugins plugins(answers);
        TOwner owner(fixture, &plugins);
        // The call returns false in all rows, even where the price is loaded, so only the number
        // of prices below tells the cases apart.
        QVERIFY(!TFormPreisDlg(owner).ImportPriceFile(fixture.PriceFile("4712;A;EUR;1;DE\n")));
        // The fixture starts with one price, and 4712 is the second if the file gets in.
        QCOMPARE(fixture.Prices().size(), isLoaded ? 2 : 1);
    }

    // The counts include the price that the fixture starts with: 2 means that one list was read, 3
    // that both were. PRICES.txt finds new/prices.txt in spite of its folder and the case of its
    // letters, and a name that fits no entry lets all lists in.
    void AnArchiveHoldsOneFileOrMany_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("count");
        QTest::newRow("one") << "PRICES.txt" << 2;
        QTest::newRow("all") << "*.txt" << 3;
        QTest::newRow("those of other names") << "other.txt" << 3;
    }
    void AnArchiveHoldsOneFileOrMany()
    {
        QFETCH(QString, name);
        QFETCH(int, count);
        TPriceFixture fixture;
        TPriceFixture quotation;
        TOwner owner(fixture, nullptr, &quotation.dbs);
        // The script runs in the fixture's folder, so prices.zip is created there. The entry below
        // __MACOSX has a price for 4714, which would raise the counts by one if it were read.
        QVERIFY(RunPython(fixture.folder.path(), R"(
import zipfile
with zipfile.ZipFile("prices.zip", "w") as z:
    z.writestr("new/prices.txt", "1;2;3;4;5\n4712;A;CHF;1;CH")
    z.writestr("__MACOSX/new/._prices.txt", "1;2;3;4;5\n4714;A;EUR;1;DE")
    z.writestr("more.txt", "1;2;3;4;5\n4713;A;EUR;1;DE")
)"));
        fixture.config.Write(keys::PriceFileName, name);
        TFormPreisDlg(owner).ImportPriceFile(fixture.folder.filePath("prices.zip"));
        QCOMPARE(fixture.Prices().size(), count);
        // The unpacked files must be gone once the import is over.
        QCOMPARE(QDir(GetWritableTempDir()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                 QStringList());
        // The quotation system follows.
        TLandCodeRecs countries;
        countries.LoadFromConfig(quotation.config, keys::QuotationCountries);
        QCOMPARE(countries.GetCurrencyOfCountry("CH"), "CHF");
        QCOMPARE(quotation.config.Read(keys::QuotationCountry), "");  // the user chooses it
    }

    // Whoever brings the prices, without a question
    void QuotesFollowTheCurrencyOfTheirCountry()
    {
        // Two complete fixtures: the first is the catalogue that receives the prices, the second
        // lends its database and settings to the quotation system.
        TPriceFixture fixture, quotation;
        TOwner owner(fixture, nullptr, &quotation.dbs);
        // Imports one list and returns whether the report mentions the price configuration, which
        // is how a change of the quotation currency is told.
        const auto load = [&](const QString& row) {
            TPriceImportReport report;
            const TPriceOrigin update = {.update = "1", .date = {2027, 1, 1}};
            // On failure QVERIFY returns without a value, which a lambda returning bool cannot do.
            // The inner lambda takes that return, so a failed import is recorded and load still
            // has a result.
            [&] { QVERIFY(RunPriceImport(owner, {fixture.PriceFile(row)}, {.origin = update}, &report)); }();
            return report.findings.join(u' ').contains("Preiskonfiguration");
        };
        QVERIFY(!load("4712;A;CHF;1;CH\n"));
        ChooseQuotationPrices(fixture.config, quotation.config, "CH", "CHF");
        // The price changes from 1 to 2 but the currency of CH does not, so there is nothing to
        // tell.
        QVERIFY(!load("4712;A;CHF;2;CH\n"));
        // CH now comes in EUR while the quotes are in CHF. They are switched to EUR, and the
        // report says so.
        QVERIFY(load("4712;A;EUR;1;CH\n4713;A;EUR;1;CH\n4714;A;EUR;1;CH\n"));
        QCOMPARE(quotation.config.Read(keys::QuotationCurrency), "EUR");
        ChooseQuotationPrices(fixture.config, quotation.config, "CH", "CHF");  // of another catalogue
        // The list brings CH in EUR as the one before did. Nothing changes for the country, so the
        // CHF just chosen stays and nothing is told.
        QVERIFY(!load("4712;A;EUR;2;CH\n"));
        QCOMPARE(quotation.config.Read(keys::QuotationCurrency), "CHF");
    }

    // No entry is called list.txt, so the lists have to be found among the other files by what
    // they contain. The letter, the README and the __MACOSX entry must not be taken for lists.
    void ListsInAnArchiveMayHaveAnyNames()
    {
        TPriceFixture fixture;
        TOwner owner(fixture, nullptr);
        QVERIFY(RunPython(fixture.folder.path(), R"(
import zipfile
with zipfile.ZipFile("prices.zip", "w") as z:
    z.writestr("letter.pdf", "%PDF")
    z.writestr("February/prices 02.csv", "1;2;3;4;5\n4712;A;EUR;1;DE")
    z.writestr("February/prices CH.csv", "1;2;3;4;5\n4712;A;CHF;1;CH\n4712;A;EUR;2;DE")
    z.writestr("README.txt", "Dear customers,\nhere are the new prices; they are valid from February.")
    z.writestr("__MACOSX/February/._prices 02.csv", "x")
with zipfile.ZipFile("letters.zip", "w") as z:
    for name in ["letter.txt", "terms.txt"]: z.writestr(name, "Dear customers,\nwe move.")
)"));
        fixture.config.Write(keys::PriceFileName, QString("list.txt"));
        TScriptedWindows windows;
        // Has to be queued first, because the window opens while ImportPriceFile is still running.
        windows.Press(ModalOk);
        TFormPreisDlg(owner).ImportPriceFile(fixture.folder.filePath("prices.zip"));
        // The price from the start, 4712 in EUR for DE and 4712 in CHF for CH. Both lists have the
        // EUR price, as 1 and as 2, but it is stored once and the contradiction is reported.
        QCOMPARE(fixture.Prices().size(), 3);
        QVERIFY(windows.TakeTexts().value(0).contains(
            "in prices 02.csv, prices CH.csv verschiedene Preise: 4712"));
        // Neither letter has the form of a price list, so the second archive ends with a message
        // instead of an import.
        windows.Press(ModalOk);
        TFormPreisDlg(owner).ImportPriceFile(fixture.folder.filePath("letters.zip"));
        QVERIFY(windows.TakeTexts().value(0).contains("keine neue Preisdatei"));
    }

    // The archive holds a correction with one row, 4712 at 5, followed by a full list that has
    // 4712 at 1. The expected price shows which of the two won.
    void ACorrectionInAnArchiveCounts_data()
    {
        QTest::addColumn<int>("dataVersion");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("version");  // in the correction
        QTest::addColumn<QString>("price");
        const auto add = [](const char* test, int dataVersion, const QString& name, const QString& version,
                            const QString& price) {
            QTest::newRow(test) << dataVersion << name << version << price;
        };
        add("any names", 41, "list.txt", "A", "4712 A EUR 5 DE");
        add("for all versions", 41, "list.txt", "", "4712 A EUR 5 DE");
        // With * the lists count in the order of the archive, so the later prices.txt overrides
        // the correction and 4712 costs 1. With another name the correction wins although it comes
        // first.
        add("the maker's order", 41, "*", "A", "4712 A EUR 1 DE");
        // Version 30 stores the currency within the price and has no country, hence EUR twice and
        // a space at the end.
        add("old catalogue", 30, "list.txt", "A", "4712 A EUR EUR 5 ");
    }
    void ACorrectionInAnArchiveCounts()
    {
        QFETCH(int, dataVersion);
        QFETCH(QString, name);
        QFETCH(QString, version);
        QFETCH(QString, price);
        TPriceFixture fixture(dataVersion);
        // The version is put in front as a Python assignment. The raw string starts with a line
        // break, which ends that assignment before the import statement.
        QVERIFY(RunPython(fixture.folder.path(), "version = '" + version + "'" + R"(
import zipfile
with zipfile.ZipFile("prices.zip", "w") as z:
    z.writestr("correction.txt", "Nr\tV\tWhg\tPreis\tLand\n4712\t" + version + "\tEUR\t5\tDE")
    z.writestr("prices.txt", "Nr\tV\tWhg\tPreis\tLand\n" +
               "\n".join(f"{part}\tA\tEUR\t1\tDE" for part in (4711, 4712, 4713)))
)"));
        fixture.config.Write(keys::PriceFileName, name);
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TFormPreisDlg(fixture.form).ImportPriceFile(fixture.folder.filePath("prices.zip"));
        QVERIFY2(fixture.Prices().contains(price), qPrintable(fixture.Prices().join(u'\n')));
        const QString told = windows.TakeTexts().value(0);
        const QString counting = name == "*" ? QString("prices.txt") : QString("correction.txt");
        // The message names the file whose prices count. It is checked only from data version 31
        // on.
        QVERIFY2(dataVersion < 31 || told.contains("4712. Es gelten die aus " + counting), qPrintable(told));
    }

    // Three country lists are involved: that of the catalogue, that of the quotation system and
    // that of its dealers. The import may add countries to the dealers' list, but must keep a
    // currency that the new prices still allow or that was chosen on purpose.
    void NewPricesLeaveTheCurrencyOfQuotes()
    {
        TPriceFixture fixture;
        TPriceFixture quotation;
        TOwner owner(fixture, nullptr, &quotation.dbs);
        TLandCodeRecs countries;
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.SaveToConfig(fixture.config, landCodesKey);
        // The same object is filled again for the quotation system. Without Clear, DE would be in
        // its lists from the start and the test could not show that the import adds it.
        countries.Clear();
        countries.SetCurrency("CH", "CHF");
        countries.Add({.land = "HR", .wkz = "HRK", .text = {}, .spk = {}, .rate = 7});
        countries.SaveToConfig(quotation.config, keys::QuotationCountries);
        // Changed after the first save, so only the dealers' list has CH in EUR at a rate of 0.9.
        // HR has HRK at 7 in both.
        countries.SetCurrency("CH", "EUR");
        countries.GetItem(0)->rate = 0.9;
        countries.SaveToConfig(quotation.config, keys::QuotationDealerCountries);
        TScriptedWindows windows;
        windows.Press(ModalOk);  // CH and HR are new
        TFormPreisDlg(owner).ImportPriceFile(
            fixture.PriceFile("4712;A;CHF;1;CH\n4713;A;EUR;1;DE\n4713;A;EUR;1;HR\n"));
        countries.LoadFromConfig(quotation.config, keys::QuotationDealerCountries);
        // The list brings CHF for CH, but the dealers' EUR stays.
        QCOMPARE(countries.GetCurrencyOfCountry("CH"), "EUR");
        QCOMPARE(countries.GetCurrencyOfCountry("DE"), "EUR");
        // DE was missing here and is added with the tax rate of the catalogue's own list.
        QCOMPARE(countries.FindByCode("DE")->taxRate, 19);
        QCOMPARE(countries.GetCurrencyOfCountry("HR"), "EUR");
        // HR now comes in EUR, so its rate of 7 for HRK no longer fits. It takes over 0.9, the
        // rate that CH already has for EUR.
        QCOMPARE(countries.FindByCode("HR")->rate, 0.9);
    }

    void TheCataloguesFileIsProposed()
    {
        TPriceFixture fixture;
        fixture.config.Write(keys::PriceFileName, "Preise.txt");
        fixture.config.Write(keys::PriceFileIsPacked, true);
        fixture.config.Write(keys::PriceFileHasLanguage, true);
        // Builds a new dialog for each call, since the field is filled on construction and would
        // not follow later changes of the settings.
        const auto proposed = [&] {
            const TFormPreisDlg dialog(fixture.form);
            return ControlOf<TNqFileNameEdit>(dialog, "Fne1").text();
        };
        // The language is put before the name and the packed file ends in .zip, so Preise.txt is
        // proposed as the viewer's language, an underscore and Preise.zip.
        const QString name = fixture.config.GetViewerLanguage() + "_Preise.zip";
        QCOMPARE(proposed(), name);
        // Here the last price file is only a folder. The proposed name is then looked for in it.
        fixture.config.Write(keys::LastPriceFile, fixture.folder.path());
        QCOMPARE(proposed(), fixture.folder.filePath(name));
    }

    void TheNextEditionProposesItsOwnFile()
    {
        TPriceFixture fixture;
        // A path relative to the catalogue's folder. It must still be relative after loading, as a
        // stored absolute path would lead the next edition to the files of this one.
        fixture.config.WriteString(keys::LastPriceFile.key, "Preise/prices.txt");
        QVERIFY(QDir(fixture.folder.path()).mkdir("Preise"));
        fixture.PriceFile("4712;A;EUR;5;DE\n", "Preise/prices.txt");
        fixture.config.MountUserFile();
        TFormPreisDlg dialog(fixture.form);
        Click(dialog, "BtnLoad");
        QVERIFY(fixture.Prices().contains("4712 A EUR 5 DE"));
        QCOMPARE(fixture.config.ReadString(keys::LastPriceFile.key), "Preise/prices.txt");

        // Where the project names none, the user has chosen that of the last edition.
        const QTemporaryDir lastEdition;
        WriteTextToFile(lastEdition.filePath("Arv.nqk"), "");
        // The first turn finds the folder of the last edition on the disk and removes it at its
        // end, so the second turn runs without it. Both must propose the file of the present
        // edition.
        for (const bool isInstalled : {true, false}) {
            fixture.config.Write(keys::LastPriceFile, lastEdition.filePath("Preise/prices.txt"));
            const TFormPreisDlg next(fixture.form);
            QCOMPARE(ControlOf<TNqFileNameEdit>(next, "Fne1").text(),
                     fixture.folder.filePath("Preise/prices.txt"));
            if (isInstalled)
                QVERIFY(QDir(lastEdition.path()).removeRecursively());
        }
    }

    // The first column holds the prices that the next edition is installed with, the second the
    // list that comes with it. The user is told if loading that list would change the price of a
    // known part.
    void WhoeverHasLoadedTheListOfAnEditionIsToldOfTheNextOne_data()
    {
        QTest::addColumn<QString>("prices");
        QTest::addColumn<QString>("list");
        QTest::addColumn<bool>("isTold");
        const QString former = "4712;A;EUR;4;DE\n";
        QTest::newRow("the former prices are back") << former << "4712;A;EUR;5;DE\n" << true;
        QTest::newRow("it has none without its list") << ""
                                                      << "4712;A;EUR;5;DE\n"
                                                      << true;
        // Prices are compared as numbers: 6 and 6.00 are the same.
        QTest::newRow("it has those of its list") << "4712;A;EUR;6;DE\n"
                                                  << "4712;A;EUR;6.00;DE\n"
                                                  << false;
        // The list differs only by 0815, which the catalogue does not know, so loading it would
        // gain nothing.
        QTest::newRow("all others are of unknown parts") << former << former + "0815;A;EUR;7;DE\n" << false;
        QTest::newRow("it has no list") << former << "" << false;
    }
    void WhoeverHasLoadedTheListOfAnEditionIsToldOfTheNextOne()
    {
        QFETCH(QString, prices);
        QFETCH(QString, list);
        QFETCH(bool, isTold);
        TPriceFixture fixture;
        fixture.config.WriteString(keys::LastPriceFile.key, "Preise/prices.txt");
        QVERIFY(QDir(fixture.folder.path()).mkdir("Preise"));
        const QString file = fixture.PriceFile("4712;A;EUR;5;DE\n", "Preise/prices.txt");
        fixture.config.MountUserFile();
        // Plays a start of the program after the given installation and returns what the user is
        // told. Each call has its own prompts, so texts of an earlier start cannot slip in.
        const auto start = [&](const QString& installation) {
            fixture.config.Write(keys::InstallationTime, installation);
            TScriptedPrompts prompts;
            TellOfNewListOfCatalogue(fixture.dbs);
            return prompts.TakeTexts().join(u' ');
        };
        // Only makes the installation known; its text is of no interest.
        start("first");
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QCOMPARE(start("first"), "");

        // From here on the data is that of the next edition: the loaded prices are gone and those
        // of the row take their place.
        fixture.dbs.EmptyTable(PREISE);
        if (!prices.isEmpty())
            QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile(prices)}, {.origin = {.update = {}}}));
        if (list.isEmpty())
            QVERIFY(QFile::remove(file));
        else
            fixture.PriceFile(list, "Preise/prices.txt");
        QCOMPARE(start("second").endsWith(file), isTold);
        // A second start of the same installation says nothing, whatever the first one said.
        QCOMPARE(start("second"), "");
        fixture.PriceFile("4712;A;EUR;8;DE\n", "Preise/prices.txt");
        // The list now has 8 and differs from the prices in all rows. Those told of the second
        // edition did not load its list and are left in peace, while the others hear of this one.
        QCOMPARE(start("third").endsWith(file), !isTold);
    }

    // The results are the prices of 4712 in EUR, 4713 in EUR and 4712 in CHF. The CHF price is in
    // neither list and stays at 80. In the second row 4713 differs from the catalogue's 6, so the
    // user's 7 is taken even if the newer prices are kept.
    void PricesOfTheCatalogueReplaceNewerOnesOnlyIfTheUserSaysSo_data()
    {
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("kept");
        QTest::addColumn<QString>("replaced");
        QTest::addColumn<bool>("isOfCatalogue");
        QTest::newRow("its list") << "4712;A;EUR;5.00;DE\n4713;A;EUR;6;DE\n"
                                  << "50 60 80"
                                  << "5.00 6 80" << true;
        QTest::newRow("the user has changed a price") << "4712;A;EUR;5;DE\n4713;A;EUR;7;DE\n"
                                                      << "50 7 80"
                                                      << "5 7 80" << false;
    }
    void PricesOfTheCatalogueReplaceNewerOnesOnlyIfTheUserSaysSo()
    {
        QFETCH(QString, list);
        QFETCH(bool, isOfCatalogue);
        TPriceFixture fixture;
        fixture.config.WriteString(keys::LastPriceFile.key, "Preise/prices.txt");
        QVERIFY(QDir(fixture.folder.path()).mkdir("Preise"));
        const QString ofCatalogue = "4712;A;EUR;5;DE\n4713;A;EUR;6;DE\n";
        const QString installed = fixture.PriceFile(ofCatalogue, "Preise/prices.txt");
        fixture.PriceFile("4712;A;EUR;50;DE\n", "Preise/own.txt");
        fixture.config.MountUserFile();
        const QString loaded = fixture.PriceFile(list, "loaded.txt");
        // Loads a file and returns the prices in the fixed order of the keys, whatever the order
        // in the table. A row that ends in a space has no country and is left out; section 3 is
        // the price.
        const auto load = [&](const QString& file) {
            TFormPreisDlg(fixture.form).ImportPriceFile(file);
            QStringList prices;
            for (const QString& key : QStringList{"4712 A EUR ", "4713 A EUR ", "4712 A CHF "})
                for (const QString& price : fixture.Prices())
                    if (price.startsWith(key) && !price.endsWith(u' '))
                        prices += price.section(u' ', 3, 3);
            return prices.join(u' ');
        };
        // While it has no others, they keep their age, so that older updates are known.
        QCOMPARE(load(installed), "5 6");
        // Gives all prices a known stamp, so that the check below notices if loading equal prices
        // writes them again.
        fixture.dbs.ExecuteUpdate({PREISE, PREISE::T_STAMP, "5E800000", {}});
        {
            // The block ends the life of these windows before the loop sets up its own.
            TScriptedWindows windows;
            windows.Press(ModalOk);
            QCOMPARE(load(installed), "5 6");
            QVERIFY(windows.TakeTexts().join(u' ').contains("galten schon"));
        }
        for (const TArvRecord& row : fixture.dbs.ReadAllRecords(PREISE))
            QCOMPARE(row.GetValue(PREISE::T_STAMP), "5E800000");
        QVERIFY(HasOnlyCataloguePrices(fixture.dbs));

        const QString update = fixture.PriceFile("4712;A;EUR;50;DE\n4713;A;EUR;60;DE\n4712;A;CHF;80;CH\n");
        // Each turn imports the update again, so that both start from 50, 60 and 80.
        for (const bool areKept : {true, false}) {
            const TPriceOrigin newer = {.update = "7", .date = {2026, 6, 1}};
            QVERIFY(RunPriceImport(fixture.form, {update}, {.origin = newer}));
            TScriptedPrompts prompts;
            prompts.Answer(areKept ? PromptNo : PromptYes);
            TScriptedWindows windows;
            windows.Press(ModalOk);
            // QTEST compares with the column of the given name in the current row, which is why
            // kept and replaced are not fetched above.
            QTEST(load(loaded), areKept ? "kept" : "replaced");
            QVERIFY(prompts.TakeTexts().join(u' ').contains("4712: 50.00 → 5.00"));
            const QString told = windows.TakeTexts().join(u' ');
            QVERIFY2(told.contains(areKept ? QString("behalten sie") : "4712: 50.00 → 5.00"),
                     qPrintable(told));
            QVERIFY2(isOfCatalogue || told.contains("60.00 → 7.00"), qPrintable(told));
            QCOMPARE(WerePricesLoaded(fixture.dbs), !isOfCatalogue);
            // True only if the user let the catalogue's own list replace the newer prices. The 80
            // in CHF that remains from the update does not count against it.
            QCOMPARE(HasOnlyCataloguePrices(fixture.dbs), isOfCatalogue && !areKept);
        }
        // Older than the update 7 loaded above. Prices from the user's own list count as newer and
        // stay at 5.
        const TPriceOrigin older = {.update = "6", .date = {2026, 1, 1}, .keepsNewer = true};
        QVERIFY(RunPriceImport(fixture.form, {update}, {.origin = older}));
        QCOMPARE(fixture.Prices().contains("4712 A EUR 5 DE"), !isOfCatalogue);
    }

    void WhoLoadsPricesAgainCorrectsThem()
    {
        TPriceFixture fixture;
        fixture.config.WriteString(keys::LastPriceFile.key, "prices.txt");
        const QString ofCatalogue = fixture.PriceFile("4712;A;EUR;5;DE\n4713;A;EUR;6;DE\n");
        fixture.config.MountUserFile();
        // Returns the texts of this one load, with OK queued for its report.
        const auto load = [&](const QString& file) {
            TScriptedWindows windows;
            windows.Press(ModalOk);
            TFormPreisDlg(fixture.form).ImportPriceFile(file);
            return windows.TakeTexts().join(u' ');
        };
        const auto loadRows = [&](const QString& rows) { return load(fixture.PriceFile(rows, "own.txt")); };
        TFormPreisDlg(fixture.form).ImportPriceFile(ofCatalogue);
        QVERIFY(loadRows("4712;A;EUR;500;DE\n4713;A;EUR;6;DE\n").contains("4712: 5.00 → 500.00"));
        // The correction needs no question, as no prompt is scripted up to here. The rows are in
        // another order than in the catalogue's list.
        QVERIFY(loadRows("4713;A;EUR;6;DE\n4712;A;EUR;5;DE\n").contains("4712: 500.00 → 5.00"));
        // The prices equal the catalogue's again, yet they still count as loaded by the user.
        QVERIFY(WerePricesLoaded(fixture.dbs));

        // The loaded prices may also be a newer list that the maker has sent.
        loadRows("4712;A;EUR;50;DE\n");
        // Set up only now, because loading the catalogue's list over the user's 50 is the first
        // step that asks.
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        QVERIFY(load(ofCatalogue).contains("behalten sie (1): 4712."));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("4712: 50.00 → 5.00"));
        QVERIFY(fixture.Prices().contains("4712 A EUR 50 DE"));
    }

    void AFailureKeepsTheDialogOpen()
    {
        TPriceFixture fixture;
        // Only the part number has a column, so even a file that exists cannot be imported.
        fixture.MapColumns({SystemField::Material});
        TScriptedWindows windows;
        // Runs while ShowModal has the dialog open. It queues a press before each click, because
        // the click itself opens the message.
        windows.Answer([&](QWidget& dialog) {
            ControlOf<TNqFileNameEdit>(dialog, "Fne1").setText("missing.txt");
            windows.Press(ModalOk);
            Click(dialog, "BtnLoad");
            ControlOf<TNqFileNameEdit>(dialog, "Fne1").setText(fixture.PriceFile("4712;A;EUR;1;DE\n"));
            windows.Press(ModalOk);
            Click(dialog, "BtnLoad");
            // Both loads fail and leave the dialog open, so without this ShowModal would not
            // return.
            static_cast<TNqForm&>(dialog).SetModalResult(ModalCancel);
        });
        QCOMPARE(TFormPreisDlg(fixture.form).ShowModal(), int(ModalCancel));
        const QStringList texts = windows.TakeTexts();
        QCOMPARE(texts.size(), 2);
        QVERIFY(texts[0].contains("keine neue Preisdatei"));
        QVERIFY(texts[1].contains("wurde nicht zugeordnet!"));
        QCOMPARE(fixture.Prices().size(), 1);
    }

    void AllDataVersionsReadAListAlike_data()
    {
        QTest::addColumn<int>("dataVersion");
        for (const int version : {22, 30, 41})
            QTest::addRow("%d", version) << version;
    }
    void AllDataVersionsReadAListAlike()
    {
        QFETCH(int, dataVersion);
        TPriceFixture fixture(dataVersion);
        fixture.AddOwnPriceField();
        const bool haveCountries = dataVersion >= 31;
        // The amounts with a comma show that a dot separates thousands here, so 12.345 becomes
        // 12345. The rows also cover a leading zero in the part number, a currency sign in the
        // price, a dash for no price and a total that belongs to no part.
        QString list = "Part\tV.\tCurrency\tPrice\tCountry\tDealer\n"
                       "04711\tA\t€\t12.345\tDE\t9.999\n"
                       "4712\tA\t€\t0,00\tDE\t–\n"
                       "4713\tA\t€\t-5,00 €\tDE\t9.999,90\n"
                       "Total\t\t\t12.340,00\t\t\n";
        // Older versions have no countries, so the column is taken out of the heading and of each
        // row that has DE.
        if (!haveCountries)
            list.remove("Country\t").replace("\tDE\t", "\t");
        const QString file = fixture.folder.filePath("list.txt");
        WriteTextToFile(file, list.toUtf8());
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QStringList prices;
        for (const TArvRecord& row : fixture.dbs.ReadAllRecords(PREISE))
            prices += row.GetValue(PREISE::P_MATNR) + ' ' + row.GetValue(PREISE::P_WKZ) + ' ' +
                      row.GetValue(PREISE::P_PREIS) + ' ' + row.GetValue("U_DEALER");
        // Without countries the price text starts with its currency, as in EUR 12345.
        const QString currency = haveCountries ? QString() : QString("EUR ");
        QCOMPARE(prices, QStringList({"4711 EUR " + currency + "12345 9999", "4712 EUR " + currency + "0.00 ",
                                      "4713 EUR " + currency + "-5.00 9999.90"}));
        const QString text = windows.TakeTexts().join(u'\n');
        // Three prices, as the total is not counted. 4713 is reported because its price is below
        // zero, and 4712 because it is now free.
        for (const QString& told : QStringList{"Preise: 3", "4711: 0.35 → 12345.00",
                                               "kosten jetzt 0,00 (1): 4712", "billiger macht (1): 4713"})
            QVERIFY2(text.contains(told), qPrintable(text));
    }

    // Below data version 3.1
    void OldCataloguesReplaceAllPrices()
    {
        QLocale::setDefault(QLocale(QLocale::German));
        // Resets the locale even if a failed check leaves the test early; otherwise later tests
        // would expect a point and get a decimal comma.
        const auto restore = qScopeGuard([] { QLocale::setDefault(QLocale::c()); });
        TPriceFixture fixture(30);
        fixture.config.Write(keys::PriceFileName, QString("*"));
        fixture.config.MountUserFile();
        // Makes X a known part. Y and Z stay unknown to the catalogue.
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "X"}, {MAT::M_VER, "A"}}));
        const auto load = [&](const QByteArray& text) {
            const QString file = fixture.folder.filePath("old.txt");
            WriteTextToFile(file, text);
            TFormPreisDlg(fixture.form).ImportPriceFile(file);
            return fixture.Prices();
        };
        const QStringList atFirst = fixture.Prices();
        TScriptedWindows windows;
        windows.Press(ModalNo);
        // The user refuses, so all prices stay. The question names 4711 A, which would lose its
        // price, and Y, which the catalogue does not have.
        QCOMPARE(load("X\tA\tUSD\t5.5\nY\tA\tEUR\t5.5"), atFirst);
        const QString question = windows.TakeTexts().value(0);
        QVERIFY2(question.contains("keinen mehr (1): 4711 A.") && question.contains("nicht (1): Y."),
                 qPrintable(question));
        windows.Press(ModalYes);
        // Of the two rows for Y the first counts, so the price is 5,50 and not 7. The empty line
        // is skipped, the quotes around Z are dropped, and a price in words is kept as it is.
        QCOMPARE(load("X\tA\tUSD\t5.5\nY\tA\tEUR\t5.5\nY\tA\tEUR\t7\n\n\"Z\"\tA\tCHF\t\"auf Anfrage\""),
                 QStringList({"X A USD $ 5,50 ", "Y A EUR EUR 5,50 ", "Z A CHF auf Anfrage "}));
        QCOMPARE(fixture.config.Read(keys::Currencies), QStringList({"EUR", "CHF"}));
        QCOMPARE(GetCurrentCurrency(fixture.config), "EUR");
        const QStringList before = fixture.Prices();
        // Discards the texts so far, so that value(0) below is that of the next load.
        windows.TakeTexts();
        windows.Press(ModalOk);
        QCOMPARE(load("X\tA\tUSD\t5.5\nY\tA\tEUR\t5.5\nZ\tA\tCHF\tauf Anfrage"), before);
        QVERIFY(windows.TakeTexts().value(0).contains("galten schon"));
        // A short line, a list without rows and columns in the wrong order make the import throw.
        // The first list starts with a valid row, so the comparison after them shows that nothing
        // is stored before the whole list has been read.
        QVERIFY_THROWS_EXCEPTION(NqException, load("X\tA\tUSD\t1\nshort;line"));
        QVERIFY_THROWS_EXCEPTION(NqException, load("\n"));
        QVERIFY_THROWS_EXCEPTION(NqException, load("X\t5.5\tEUR\tDE\n"));
        QCOMPARE(fixture.Prices(), before);
        windows.TakeTexts();
        windows.Press(ModalOk);
        load("X\tA\tUSD\t1\n\n");
        QVERIFY(windows.TakeTexts().value(0).contains("X (USD): 5,50 → 1,00"));
        QCOMPARE(GetCurrentCurrency(fixture.config), "DM");
    }

    void OldCataloguesGoOnShowingTheCurrency()
    {
        TPriceFixture fixture(30);
        fixture.config.MountUserFile();
        // The user sees prices for CH in CHF, and the currency must stay as long as a list has
        // prices in it.
        fixture.config.Write(keys::PriceCountry, "CH");
        SetCurrentCurrency(fixture.config, "CHF");
        const auto load = [&](const QByteArray& text) {
            const QString file = fixture.folder.filePath("old.txt");
            WriteTextToFile(file, text);
            TScriptedWindows windows;
            windows.Press(ModalOk);
            TFormPreisDlg(fixture.form).ImportPriceFile(file);
            return windows.TakeTexts().value(0);
        };
        load("4711\tA\tCHF\t0.4\n4711\tA\tEUR\t0.5\n");
        QCOMPARE(GetCurrentCurrency(fixture.config), "CHF");
        // EUR comes first this time, but the message compares the prices in the currency shown:
        // 0.40 to 4.00 in CHF, not 0.5 to 0.6 in EUR.
        const QString told = load("4711\tA\tEUR\t0.6\n4711\tA\tCHF\t4\n");
        QVERIFY2(told.contains("4711: 0.40 → 4.00"), qPrintable(told));
        // CHF is missing from this list. EUR takes its place although USD comes first, and the
        // user is told.
        QVERIFY(load("4711\tA\tUSD\t0.6\n4711\tA\tEUR\t0.6\n").contains("zeigt jetzt die in EUR"));
        QCOMPARE(GetCurrentCurrency(fixture.config), "EUR");
    }

    void OldCataloguesAskBeforeTheirOwnListReplacesNewerPrices()
    {
        TPriceFixture fixture(30);
        fixture.config.WriteString(keys::LastPriceFile.key, "prices.txt");
        fixture.config.MountUserFile();
        WriteTextToFile(fixture.folder.filePath("prices.txt"), "4711\tA\tEUR\t0.4\n4712\tA\tEUR\t5\n");
        // Notes the present prices as those of an update, so that the catalogue's own list no
        // longer replaces them without a question.
        NoteLastPrices(fixture.dbs, {.update = "7"});
        TScriptedPrompts prompts;
        TScriptedWindows windows;
        // The refusal comes first, as it changes nothing and the second turn starts from the same
        // prices.
        for (const bool isWanted : {false, true}) {
            prompts.Answer(isWanted ? PromptYes : PromptNo);
            // A refusal ends without a report, so OK is queued only for the turn that loads.
            if (isWanted)
                windows.Press(ModalOk);
            TFormPreisDlg(fixture.form).ImportPriceFile(fixture.folder.filePath("prices.txt"));
            QCOMPARE(fixture.Prices().contains("4712 A EUR EUR 5 "), isWanted);
            QCOMPARE(HasOnlyCataloguePrices(fixture.dbs), isWanted);
            QVERIFY(prompts.TakeTexts().value(0).contains("0.35 → 0.40"));
        }
    }

    void OldCataloguesTellOfDoubtfulPrices()
    {
        TPriceFixture fixture(30);
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "W"}, {MAT::M_VER, "A"}}));
        const QString file = fixture.folder.filePath("old.txt");
        // Each row has a flaw or shows that a neighbour is read correctly: V has no amount, 1.234
        // may be a fraction or thousands, W appears twice, screw is no currency, 1.335.40 is no
        // number, and Fr. stands for CHF.
        WriteTextToFile(file, "Part\tV.\tCurrency\tPrice\n"
                              "V\tA\tEUR\t–\n"
                              "W\tA\tEUR\t1.234\n"
                              "W\tA\tEUR\t5\n"
                              "U\tA\tscrew\t5\n"
                              "X\tA\tEUR\t586\n"
                              "Y\tA\tEUR\t1.335.40\n"
                              "Z\tA\tCHF\tFr. 5\n");
        TScriptedWindows windows;
        windows.Press(ModalYes);  // a part loses its price
        windows.Press(ModalOk);
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QCOMPARE(fixture.Prices(), QStringList({"V A EUR  ", "W A EUR EUR 1.234 ", "X A EUR EUR 586 ",
                                                "Y A EUR !!Zahlenformat? ", "Z A CHF CHF 5 "}));
        const QString text = windows.TakeTexts().join(u'\n');
        // Of seven rows, the one with screw is left out, which makes six. The table has only five
        // prices, because the second row for W counts as read but the first one holds.
        for (const QString& told : QStringList{"Preise: 6", "Y = 1.335.40", "Preise wie 1.234",
                                               "Preise: W. Der jeweils erste gilt", "„screw“"})
            QVERIFY2(text.contains(told), qPrintable(text));
    }

    void OldCataloguesTellThousandsByFormerPrices()
    {
        TPriceFixture fixture(30);
        // The former price of 1190,00 settles what 1.234 means: 1234 is close to it, 1.234 is not.
        // In the test before this one W has no former price and keeps 1.234.
        fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4712"},
                                                     {PREISE::P_MVER, "A"},
                                                     {PREISE::P_WKZ, "EUR"},
                                                     {PREISE::P_PREIS, "EUR 1190,00"}}));
        const QString file = fixture.folder.filePath("old.txt");
        WriteTextToFile(file, "4711\tA\tEUR\t1\n4712\tA\tEUR\t1.234\n");
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QCOMPARE(fixture.Prices(), QStringList({"4711 A EUR EUR 1 ", "4712 A EUR EUR 1234 "}));
    }

    void OldCataloguesFindTheVersionsOfParts()
    {
        TPriceFixture fixture(30);
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4712"}, {MAT::M_VER, "B"}}));
        const QString file = fixture.folder.filePath("old.txt");
        // The row without a version applies to those versions of 4712 that have no row of their
        // own: A gets 1, B keeps its 2. 4713 B is stored too, but reported, because the catalogue
        // has that part only in other versions.
        WriteTextToFile(file, "4712\t\tEUR\t1\n4712\tB\tEUR\t2\n4713\tB\tEUR\t3\n");
        TScriptedWindows windows;
        windows.Press(ModalYes);  // a part loses its price
        windows.Press(ModalOk);
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QCOMPARE(fixture.Prices(), QStringList({"4712  EUR EUR 1 ", "4712 A EUR EUR 1 ", "4712 B EUR EUR 2 ",
                                                "4713 B EUR EUR 3 "}));
        const QString text = windows.TakeTexts().join(u'\n');
        QVERIFY2(text.contains("anderen Versionen (1): 4713 B."), qPrintable(text));
    }

    void AListOfNoKnownPartLeavesTheOldPrices()
    {
        TPriceFixture fixture(30);
        const QStringList prices = fixture.Prices();
        const QString file = fixture.folder.filePath("old.txt");
        // The second column holds descriptions where the version belongs, so no row fits a known
        // part. The import throws rather than empty the table in favour of useless rows.
        WriteTextToFile(file, "4712\tSchraube\tEUR\t1\n4713\tMutter\tEUR\t2\n");
        QVERIFY_THROWS_EXCEPTION(NqException, TFormPreisDlg(fixture.form).ImportPriceFile(file));
        QCOMPARE(fixture.Prices(), prices);
    }

    // Before data version 2.0, a part has one price.
    void TheOldestCataloguesKnowNoCurrencies()
    {
        TPriceFixture fixture(19);
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "X"}, {MAT::M_VER, "A"}}));
        const QString file = fixture.folder.filePath("old.txt");
        // With one price per part the currency makes no difference, so both rows are for the same
        // price and the first, 5, wins.
        WriteTextToFile(file, "X\tA\t\t5\nX\tA\tEUR\t6\n");
        TScriptedWindows windows;
        windows.Press(ModalYes);  // a part loses its price
        TFormPreisDlg(fixture.form).ImportPriceFile(file);
        QCOMPARE(fixture.Prices(), QStringList("X A   5 "));
        // The same through RunPriceImport, without the dialog. Here 8,5 € is turned into 8.50, and
        // Y is stored although the catalogue does not know it.
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("X;A;;7;\nY;A;;8,5 €;\n")}, {}));
        QCOMPARE(fixture.Prices(), QStringList({"X A  7 ", "Y A  8.50 "}));
    }
};

// The class with Q_OBJECT is defined in a source file, so the moc file has to be included after it
// for its meta-object to be built.
ORVANE_TEST(TPriceFileDialogTest)
#include "price_file_dialog_test.moc"
