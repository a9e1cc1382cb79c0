#include "updates/installed_updates.h"
#include "updates/update_run.h"

#include "database/database_keys.h"
#include "database/price_marks.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "frame/plugin_manager.h"
#include "imports/imports_keys.h"
#include "imports/mapping/system_fields.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_importer.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "update_fixture.h"
#include "updates/attached_updates.h"
#include "updates/update_database.h"
#include "updates/update_files.h"
#include "updates/updates_keys.h"
#include "updates/web_client.h"

namespace {

// A run from a folder, without any window.
struct TFolderRun
{
    explicit TFolderRun(TUpdateFixture& fixture)
        : importFolder(fixture.config.GetUserDataDir() + "/Import"),
          run(fixture.config, fixture.dbs, client, importFolder)
    {
        QDir().mkpath(importFolder);
        client.Protocol = wpFile;
        client.ConnectionConfig.FileFolder = source.path();
        client.ConnectionConfig.SetDirection(umDownload);
        run.OnStatus = [this](const QString& text) { status = text; };
        run.ImportPrices = [&](const QStringList& files, const TPriceImportOptions& options,
                               TPriceImportReport* report) {
            return RunPriceImport(fixture.form, files, options, report);
        };
    }

    QByteArray Log() const { return ContentOf(importFolder + "/update.log"); }

    const QTemporaryDir source;
    const QString importFolder;
    TNqWebClient client;
    TUpdateRun run;
    QString status;
};

// Puts an update with this price list into the folder; without a text, one that has none.
void AddPrices(TUpdateFixture& fixture, const QTemporaryDir& source, const QByteArray& list,
               const QByteArray& secondList = {})
{
    fixture.config.Write(keys::WithPrices, true);
    int column = 0;
    for (const QString& role : {SystemField::Material, SystemField::MaterialVersion, SystemField::Currency,
                                SystemField::Price, SystemField::Country})
        fixture.config.WriteStringList(
            QString(keys::PriceImportMapping + "\\Felder\\Feld%1\\SystemFelder").arg(column++), {role});
    WriteTextToFile(source.filePath("new/.DS_Store"), "x");  // a Mac packs it too
    if (!list.isEmpty())
        WriteTextToFile(source.filePath("new/prices.txt"), list);
    if (!secondList.isEmpty()) {
        WriteTextToFile(source.filePath("new/second.txt"), secondList);
        WriteTextToFile(source.filePath("new/letter.pdf"), "%PDF");
    }
    QVERIFY(RunPython(source.path(), "import shutil; shutil.make_archive('prices', 'zip', 'new')"));
}

// A digit for each part from 4712 on, "." for none
QByteArray PriceList(const QString& prices)
{
    QByteArray list = "nr\tver\twkz\tpreis\tland";
    for (int i = 0; i < prices.size(); ++i)
        if (prices[i] != u'.')
            list += "\n" + QByteArray::number(4712 + i) + "\tA\tEUR\t" + prices[i].toLatin1() + "\tDE";
    return list;
}

// Of a list with this date, counted from today
void InstallPrices(TUpdateFixture& fixture, const QString& number, int days, const QString& prices)
{
    TFolderRun folder(fixture);
    AddPrices(fixture, folder.source, PriceList(prices));
    folder.run.Install({{.Number = number,
                         .CdId = {},
                         .ZipName = "prices.zip",
                         .Date = QDate::currentDate().addDays(days).startOfDay(),
                         .Kind = TUpdateKind::Prices}});
}

void LoadPrices(TUpdateFixture& fixture, const QString& prices)
{
    const QTemporaryDir own;
    AddPrices(fixture, own, PriceList(prices));
    QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
    NoteLoadedPrices(fixture.dbs);
}

QString PricesIn(TUpdateFixture& fixture)
{
    return ColumnOf(TArvDbs::ReadRows(fixture.dbs.OpenTable(PREISE)), PREISE::P_PREIS);
}

const QByteArray onePrice = "nr\tver\twkz\tpreis\tland\n4712\tA\tEUR\t1\tDE";
const TArvUpdateItem pricesSeven = {
    .Number = "7", .CdId = {}, .ZipName = "prices.zip", .Kind = TUpdateKind::Prices};
const QList<TArvUpdateItem> both = {{.Number = "9", .CdId = {}}, {.Number = "10", .CdId = {}}};

}  // namespace

class TUpdateRunTest : public QObject
{
    Q_OBJECT

private slots:
    // His download was slower, and his list may be the older one.
    void WhatAColleagueInstallsMeanwhileStays_data()
    {
        QTest::addColumn<QString>("status");
        QTest::newRow("while the user is asked") << "";
        QTest::newRow("while the files are unpacked") << "!!Dateien wurden entpackt";
    }
    void WhatAColleagueInstallsMeanwhileStays()
    {
        QFETCH(QString, status);
        TUpdateFixture fixture;
        TFolderRun folder(fixture);
        AddPrices(fixture, folder.source, onePrice);
        const auto installAt = [&](const QString& text) {
            if (text == status)
                fixture.dbs.WriteKeyValue(keys::LastPriceUpdate, "8");
        };
        installAt({});
        folder.run.OnStatus = installAt;
        const int count = fixture.dbs.GetTableRecordCount(PREISE);
        QCOMPARE(folder.run.Install({pricesSeven}).end, TUpdateRunResult::Failed);
        QVERIFY(folder.Log().contains("Inzwischen hat jemand"));
        QCOMPARE(fixture.dbs.GetTableRecordCount(PREISE), count);
    }

    void ACancelledRunKeepsWhatIsInstalled_data()
    {
        QTest::addColumn<QString>("lastMessage");
        QTest::addColumn<QString>("installed");
        QTest::newRow("download") << "!!Download"
                                  << "";
        QTest::newRow("unpacking") << "!!Dateien werden entpackt"
                                   << "";
        QTest::newRow("import") << "!!Starte Import!"
                                << "";
        QTest::newRow("behind the first update") << "9"
                                                 << "9";
    }
    void ACancelledRunKeepsWhatIsInstalled()
    {
        QFETCH(QString, lastMessage);
        QFETCH(QString, installed);
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        test.run.OnMessage = [&](const QString& text) {
            if (text.startsWith(lastMessage))
                test.run.Cancel();
        };
        test.run.OnInstalled = [&] {
            if (fixture.Installed() == lastMessage)
                test.run.Cancel();
        };
        const TUpdateRunResult result = test.run.Install(both);
        QCOMPARE(result.end, TUpdateRunResult::Cancelled);
        QCOMPARE(result.hasImported, !installed.isEmpty());
        QCOMPARE(result.failure, "");
        QCOMPARE(test.status, "!!Abbruch!");
        QVERIFY(test.Log().contains("Abbruch!"));
        QCOMPARE(test.Log().contains("Die Aktualisierung 9 ist installiert."), !installed.isEmpty());
        QCOMPARE(fixture.Installed(), installed);
        QCOMPARE(fixture.Pump(),
                 QString("MOTOR 4711 4712 BEARING") + (installed.isEmpty() ? QString() : QString(" 4711")));
    }

    void WhatAPluginFailsToDoAfterwardsLeavesTheUpdateInstalled()
    {
        struct TPlugins : TAPIPluginManager
        {
            bool AfterUpdateImport(const QString&, QStringList&) override { throw NqException("no licence"); }
        } plugins;
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        test.run.Plugins = &plugins;
        QCOMPARE(test.run.Install(both).end, TUpdateRunResult::Done);
        QCOMPARE(fixture.Installed(), "9 10");
        QVERIFY(test.status.startsWith("!!Die Aktualisierung ist installiert."));
        QVERIFY(test.Log().contains("no licence") && test.Log().contains("Import beendet!"));
    }

    void AMissingArchiveStopsTheWholeRun()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        AddPrices(fixture, test.source, onePrice);
        for (const QString& archive : QStringList{"update_10.zip", "prices.zip"})
            QFile::remove(test.source.filePath(archive));
        QCOMPARE(test.run.Install(both + QList{pricesSeven}).end, TUpdateRunResult::Failed);
        QVERIFY(test.status.contains("update_10.zip") && test.status.contains("prices.zip"));
        QVERIFY(test.Log().contains("Abbruch!"));
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING");
        QCOMPARE(fixture.Installed(), "");
    }

    void ADamagedArchiveStopsOnlyWhatBuildsOnIt_data()
    {
        QTest::addColumn<QString>("archive");
        QTest::addColumn<QList<TArvUpdateItem>>("chosen");
        QTest::addColumn<TUpdateRunResult::TEnd>("end");
        QTest::addColumn<QString>("installed");
        const QList<TArvUpdateItem> all = both + QList{pricesSeven};
        QTest::newRow("first data") << "update_9.zip" << all << TUpdateRunResult::Done << "7";
        QTest::newRow("last data") << "update_10.zip" << all << TUpdateRunResult::Done << "7 9";
        QTest::newRow("prices") << "prices.zip" << all << TUpdateRunResult::Done << "9 10";
        QTest::newRow("the only one") << "prices.zip" << QList{pricesSeven} << TUpdateRunResult::Failed << "";
    }
    void ADamagedArchiveStopsOnlyWhatBuildsOnIt()
    {
        QFETCH(QString, archive);
        QFETCH(QList<TArvUpdateItem>, chosen);
        QFETCH(TUpdateRunResult::TEnd, end);
        QFETCH(QString, installed);
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        AddPrices(fixture, test.source, onePrice);
        WriteTextToFile(test.source.filePath(archive), "<html>");
        QCOMPARE(test.run.Install(chosen).end, end);
        QVERIFY2(test.status.contains(archive), qPrintable(test.status));
        QCOMPARE(test.Log().contains("Abbruch!"), end == TUpdateRunResult::Failed);
        QVERIFY(test.Log().contains(test.status.toUtf8()));
        QCOMPARE(test.Log().contains("Die Aktualisierung 10 ist nicht installiert"),
                 archive == "update_9.zip");
        QCOMPARE(fixture.Installed(), installed);
    }

    void AllDamagedArchivesAreTold()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        for (const QString& archive : QStringList{"update_9.zip", "prices.zip"})
            WriteTextToFile(test.source.filePath(archive), "<html>");
        test.run.Install({both[0], pricesSeven});
        QVERIFY2(test.status.contains("nicht installiert: 7, 9."), qPrintable(test.status));
    }

    void ArchivesMayLieInFoldersOfTheSource()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        QVERIFY(QDir(test.source.path()).mkpath("2025"));
        QVERIFY(QFile::rename(test.source.filePath("update_9.zip"), test.source.filePath("2025/a 100%.zip")));
        QVERIFY(
            QFile::rename(test.source.filePath("update_10.zip"), test.source.filePath("2025_a 100%.zip")));
        const TUpdateRunResult result =
            test.run.Install({{.Number = "9", .CdId = {}, .ZipName = "2025\\a 100%.zip"},
                              {.Number = "10", .CdId = {}, .ZipName = "2025_a 100%.zip"}});
        QCOMPARE(result.end, TUpdateRunResult::Done);
        QVERIFY(test.Log().contains("2025_a 100%.zip entpackt"));
        QCOMPARE(fixture.Installed(), "9 10");
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4713");
    }

    void APriceListIsNoArchive()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.config.Write(keys::WithPrices, true);
        TArvUpdateItem prices = pricesSeven;
        for (const QString& name : QStringList{"prices.txt", "prices.xlsx"}) {  // the second is one, in fact
            prices.ZipName = name;
            AddPrices(fixture, test.source, onePrice);
            QVERIFY(QFile::rename(test.source.filePath("prices.zip"), test.source.filePath(name)));
            QCOMPARE(test.run.Install({prices}).end, TUpdateRunResult::Failed);
            QVERIFY2(test.Log().contains(name.toUtf8() + " ist keine ZIP-Datei"), test.Log());
        }
    }

    void DataAndPricesMayHaveTheSameNumber()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        AddPrices(fixture, test.source, onePrice);
        TArvUpdateItem prices = pricesSeven;
        prices.Number = "9";
        QCOMPARE(test.run.Install({{.Number = "9", .CdId = {}}, prices}).end, TUpdateRunResult::Done);
        QCOMPARE(fixture.Installed(), "9 9");
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4711");
        QVERIFY(fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_PREIS, "1"}}));
    }

    void FilesMayLieInAFolderOfTheArchive()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        AddPrices(fixture, test.source, onePrice);
        for (const QString& name : QStringList{"update_9", "prices"})
            QVERIFY(RunPython(test.source.path(),
                              QString("import shutil, os; shutil.unpack_archive('%1.zip', 'packed %1/in/%1');"
                                      "os.makedirs('packed %1/__MACOSX/%1');"
                                      "open('packed %1/__MACOSX/%1/._x.txt', 'w').write('x');"
                                      "shutil.make_archive('%1', 'zip', 'packed %1')")
                                  .arg(name)));
        // What a broken run has left takes no part.
        const QString old = test.importFolder + "/7/old.csv";
        WriteTextToFile(old, onePrice);
        test.run.Install({{.Number = "9", .CdId = {}}, pricesSeven});
        QCOMPARE(fixture.Installed(), "7 9");
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4711");
        QCOMPARE(ContentOf(old), "missing");
    }

    void ABrokenTransferTellsItsReason()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        test.client.Protocol = wpHttp;
        test.client.ConnectionConfig.HttpUrl = "http://127.0.0.1:1/";
        QCOMPARE(test.run.Install(both).end, TUpdateRunResult::Failed);
        QVERIFY2(test.status.contains(".zip: !!Fehler-Statuscode: -1 "), qPrintable(test.status));
        QVERIFY(!test.Log().contains("nicht auf dem Server gefunden"));
    }

    void ACancelledPriceImportIsNoFailure()
    {
        TUpdateFixture fixture;
        fixture.config.Write(keys::WithPrices, true);
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        bool knowsNewPart = false;
        test.run.ImportPrices = [&](const QStringList&, const TPriceImportOptions&, TPriceImportReport*) {
            knowsNewPart =
                fixture.dbs.RecordExists(KATALOG, {{KATALOG::K_VARI, "PUMP"}, {KATALOG::K_LFDNR, "00005"}});
            return false;
        };
        const TUpdateRunResult result = test.run.Install(
            {{.Number = "9", .CdId = {}},
             {.Number = "10", .CdId = {}, .ZipName = "update_10.zip", .Kind = TUpdateKind::Prices}});
        QCOMPARE(result.end, TUpdateRunResult::Cancelled);
        QCOMPARE(test.status, "!!Abbruch!");
        QCOMPARE(fixture.Installed(), "9");
        QVERIFY(knowsNewPart);
    }

    void TheNewestPricesComeLast()
    {
        TUpdateFixture fixture;
        fixture.config.Write(keys::WithPrices, true);
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        QStringList imported;
        test.run.ImportPrices = [&](const QStringList& files, const TPriceImportOptions&,
                                    TPriceImportReport*) {
            imported += QFileInfo(files[0]).dir().dirName();
            return true;
        };
        const auto prices = [](const QString& number, QDate date) {
            return TArvUpdateItem{.Number = number,
                                  .CdId = {},
                                  .ZipName = "update_" + number + ".zip",
                                  .Date = date.startOfDay(),
                                  .Kind = TUpdateKind::Prices};
        };
        test.run.Install({prices("9", {2028, 1, 1}), prices("10", {2027, 12, 1})});
        QCOMPARE(imported, QStringList({"10", "9"}));
        QCOMPARE(fixture.Installed(), "9 10");
    }

    void APriceUpdateWithoutPricesStaysAvailable_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("status");
        QTest::newRow("prices") << onePrice << "!!OK";
        QTest::newRow("web page") << QByteArray("<html>\n<body>Login</body>\n</html>")
                                  << "kein Preis gelesen";
        QTest::newRow("other columns")
            << QByteArray("nr\tpreis\twkz\tver\tland\n4712\t1\tEUR\tA\tDE") << "Erwartete Spalten";
        QTest::newRow("no file") << QByteArray() << "keine neue Preisdatei";
    }
    void APriceUpdateWithoutPricesStaysAvailable()
    {
        QFETCH(QByteArray, content);
        QFETCH(QString, status);
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, content);
        const TUpdateRunResult result = test.run.Install({pricesSeven});
        QCOMPARE(result.end, TUpdateRunResult::Done);
        QVERIFY2(test.status.contains(status), qPrintable(test.status));
        QCOMPARE(fixture.Installed(), status == "!!OK" ? QString("7") : QString());
        QCOMPARE(ReadLastUpdates(fixture.dbs).contains("7"), status == "!!OK");
    }

    // Also when the program was killed before it could give them some.
    void NewVersionsOfPartsHavePrices()
    {
        TUpdateFixture fixture;
        const QTemporaryDir own;
        AddPrices(fixture, own,
                  "nr\tver\twkz\tpreis\tland\n4712\t\tEUR\t1\tDE\n4712\tC\tEUR\t5\tDE\n4799\t\tEUR\t2\tDE\n");
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
        const QList<std::pair<QString, QString>> parts = {{"4712", "B"}, {"4712", "C"}, {"4799", "A"}};
        const TChosenUpdate update = fixture.MakeUpdate("9", [&](TArvDbs& rows) {
            for (const auto& [number, version] : parts)
                rows.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, version}}));
        });
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        const auto project = AttachUpdates(fixture.config, fixture.dbs);
        QStringList prices;
        for (const auto& [number, version] : parts)
            for (const TArvRecord& row :
                 fixture.dbs.ReadRecords(PREISE, {{PREISE::P_MATNR, number}, {PREISE::P_MVER, version}}))
                prices += row.GetValue(PREISE::P_PREIS);
        QCOMPARE(prices, QStringList({"1", "5", "2"}));
        fixture.dbs.AttachUpdateDataBase(nullptr);
    }

    // The database of updates has no tables before the first data update.
    void NewVersionsInACopiedCatalogueHavePrices()
    {
        TUpdateFixture fixture;
        const QTemporaryDir own;
        AddPrices(fixture, own, "nr\tver\twkz\tpreis\tland\n4712\t\tEUR\t1\tDE\n4714\t\tEUR\t1\tDE\n");
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4714"}, {MAT::M_VER, ""}}));
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        for (const QString& number : QStringList{"4712", "4714"})
            fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, "B"}}));
        const auto project = AttachUpdates(fixture.config, fixture.dbs);
        QVERIFY(fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_MVER, "B"}}));
        QVERIFY(!fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4714"}, {PREISE::P_MVER, "B"}}));
        fixture.dbs.AttachUpdateDataBase(nullptr);
    }

    void ASecondListInAPriceUpdateIsNamed()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, onePrice, QByteArray(onePrice).replace("EUR\t1", "EUR\t2"));
        test.run.Install({pricesSeven});
        QVERIFY(fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_PREIS, "1"}}));
        QVERIFY(test.Log().contains("nur prices.txt, nicht letter.pdf, second.txt"));
    }

    void PricesAmongDataAreToldAsUnread_data()
    {
        QTest::addColumn<bool>("isListedTwice");  // as prices, too
        QTest::newRow("data") << false;
        QTest::newRow("data and prices") << true;
    }
    void PricesAmongDataAreToldAsUnread()
    {
        QFETCH(bool, isListedTwice);
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, onePrice);
        fixture.FillSource(test.source.path());
        QVERIFY(RunPython(test.source.path(), R"(
import zipfile
with zipfile.ZipFile("update_9.zip", "a") as z:
    z.write("new/prices.txt", "Februar.txt")
    z.writestr("readme.txt", "Sehr geehrte Damen und Herren,")
)"));
        QList<TArvUpdateItem> chosen = {{.Number = "9", .CdId = {}}};
        if (isListedTwice)
            chosen += {.Number = "9", .CdId = {}, .ZipName = "update_9.zip", .Kind = TUpdateKind::Prices};
        test.run.Install(chosen);
        QCOMPARE(fixture.Installed(), isListedTwice ? QString("9 9") : QString("9"));
        QVERIFY2(test.status.contains("Die Preise in Februar.txt wurden nicht") != isListedTwice,
                 qPrintable(test.status));
    }

    void APriceListIsFoundInAFolderBesideOthers()
    {
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        WriteTextToFile(test.source.filePath("new/Januar/Korrekturen.txt"), onePrice);
        WriteTextToFile(test.source.filePath("new/AGB/agb.pdf"), "%PDF");
        AddPrices(fixture, test.source, "Sehr geehrte Damen und Herren,\r\nanbei die Preise");
        test.run.Install({pricesSeven});
        QCOMPARE(fixture.Installed(), "7");
        QVERIFY(fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_PREIS, "1"}}));
    }

    void AFileWithoutPricesBeforeTheListIsPassedOver()
    {
        for (const QByteArray& first :
             {QByteArray("Sehr geehrte Damen und Herren,\r\nanbei die Preise"),
              QByteArray("nr\tver\twkz\tpreis\tland\n9,3E+11\tA\tEUR\t\tDE")}) {  // it has another finding
            TUpdateFixture fixture;
            TFolderRun test(fixture);
            AddPrices(fixture, test.source, first, onePrice + "\n4713\tA\tEUR\t1.190\tDE");
            test.run.Install({pricesSeven});
            QVERIFY(fixture.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_PREIS, "1"}}));
            QVERIFY2(test.status.contains("Preise wie 1.190"), qPrintable(test.status));
        }
    }

    void TheLogHasMoreThanTheStatus_data()
    {
        QTest::addColumn<bool>("isSecondRefused");
        QTest::addColumn<bool>("comesAgain");  // the second, behind the one that the user has chosen
        QTest::addColumn<QString>("status");
        QTest::newRow("two warnings") << false << false << "2 Warnungen";
        QTest::newRow("a refused list") << true << false << "8 ist nicht installiert";
        QTest::newRow("a known warning") << false << true << "warning 1";
    }
    void TheLogHasMoreThanTheStatus()
    {
        QFETCH(bool, isSecondRefused);
        QFETCH(bool, comesAgain);
        QFETCH(QString, status);
        TUpdateFixture fixture;
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, onePrice);
        test.run.ImportPrices = [&, count = 0](const QStringList&, const TPriceImportOptions&,
                                               TPriceImportReport* report) mutable {
            report->findings = {"prices", "warning " + QString::number(++count)};
            return count == 1 || !isSecondRefused;
        };
        TArvUpdateItem next = pricesSeven;
        next.Number = "8";
        next.comesAgain = comesAgain;
        test.run.Install({pricesSeven, next});
        QVERIFY2(test.status.contains(status), qPrintable(test.status));
    }

    void PricesThatTheUserHasLoadedAreReplacedRowByRow()
    {
        TUpdateFixture fixture;
        const auto install = [&](const QByteArray& list) {
            TFolderRun test(fixture);
            AddPrices(fixture, test.source, list);
            return test.run.Install({pricesSeven}).hasReplacedLoadedPrices;
        };
        const QTemporaryDir own;
        AddPrices(fixture, own, onePrice);
        for (const int price : {2, 3}) {  // the second time, only one row is new
            const QByteArray list = onePrice + "\n4713\tA\tEUR\t" + QByteArray::number(price) + "\tDE";
            WriteTextToFile(own.filePath("own.txt"), list);
            QVERIFY(RunPriceImport(fixture.form, {own.filePath("own.txt")}, {}));
        }
        const QString stamp = HexStampNow();
        QTRY_VERIFY(HexStampNow() != stamp);
        QVERIFY(!install(QByteArray(onePrice).replace("4712", "4714")));
        QVERIFY(!install(QByteArray(onePrice).replace("EUR\t1\tDE", "CHF\t2\tCH")));
        const QStringList stamps = fixture.config.Read(keys::StampsOfLoadedPrices);
        fixture.config.Write(keys::StampsOfLoadedPrices, {});  // a colleague, who shares the prices
        QVERIFY(install(QByteArray(onePrice).replace("EUR\t1", "EUR\t2")));
        fixture.config.Write(keys::StampsOfLoadedPrices, stamps);

        TScriptedPrompts prompts;
        NoteLoadedPrices(fixture.dbs);
        for (const bool areSomeLeft : {true, false}) {
            TellSomeLoadedPricesReplaced(fixture.dbs);
            QCOMPARE(prompts.TakeTexts().size(), 1);
            QCOMPARE(fixture.config.Read(keys::PricesWereLoaded), areSomeLeft);
            fixture.dbs.EmptyTable(PREISE);
        }
    }

    // Each step begins with the user and ends with what he reads. "a+12": he installs the maker's prices 1
    // and 2 for two parts, "?": older than loaded ones. "a=.3": he loads 3 for the second one, "a~3.": with
    // an older program. "a": he starts the viewer. "!": loaded prices are replaced, "-": his updates are.
    void WhoeverLoadsPricesLearnsWhatBecomesOfThem_data()
    {
        QTest::addColumn<QString>("steps");
        QTest::newRow("the same list twice") << "a+11 a=22 b=22 a c+33? b! a b";
        QTest::newRow("one of both replaces it") << "a+11 a=22 b=22 a+33? b! a";
        QTest::newRow("by an older program") << "b+11 a~22 b a b+33? a! a";
        QTest::newRow("an update with the same prices") << "a+11 a=22 b+22? a c+33 a b";
        QTest::newRow("lists of other parts") << "a+11 a=2. b=.2 c+3.? a! b c+33? b! a";
    }
    void WhoeverLoadsPricesLearnsWhatBecomesOfThem()
    {
        QFETCH(QString, steps);
        TUpdateFixture fixture;
        TArvConfig& config = fixture.config;
        const auto settings = [&] {
            return std::tuple(config.Read(keys::PricesWereLoaded), config.Read(keys::RowsOfLoadedPrices),
                              config.Read(keys::StampsOfLoadedPrices), config.Read(keys::OwnLoadedPrices),
                              ReadInstalledUpdates(config).prices);
        };
        QMap<QChar, decltype(settings())> users;
        for (const QChar user : QString("abc"))
            users[user] = settings();
        TArvUpdateItem prices = pricesSeven;
        prices.Date = QDate(2020, 1, 1).startOfDay();
        QStringList read;
        for (const QString& step : steps.split(u' ')) {
            const auto& [wereLoaded, rows, stamps, loaded, installed] = users[step[0]];
            config.Write(keys::PricesWereLoaded, wereLoaded);
            config.Write(keys::RowsOfLoadedPrices, rows);
            config.Write(keys::StampsOfLoadedPrices, stamps);
            config.Write(keys::OwnLoadedPrices, loaded);
            WritePriceUpdates(config, installed);
            TScriptedPrompts prompts;
            const QChar action = step.size() < 4 ? u' ' : step[1];
            TFolderRun folder(fixture);
            if (action == u' ')
                RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
            else
                AddPrices(fixture, folder.source, PriceList(step.mid(2, 2)));
            for (const QString stamp = HexStampNow(); action != u' ' && HexStampNow() == stamp;)
                QTest::qWait(50);
            if (step.contains(u'?'))
                prompts.Answer(PromptYes);
            if (action == u'+') {
                folder.run.ReplacesNewerPrices = MayReplaceNewerPrices(fixture.dbs, {prices});
                if (folder.run.Install({prices}).hasReplacedLoadedPrices)
                    TellSomeLoadedPricesReplaced(fixture.dbs);
            } else if (action != u' ') {
                QVERIFY(RunPriceImport(fixture.form, {folder.source.filePath("new/prices.txt")}, {}));
                NoteLoadedPrices(fixture.dbs);
            }
            if (action == u'~') {
                for (const TArvRecord& row : fixture.dbs.ReadAllRecords(KEYVALUE))
                    if (const QString key = row.GetValue(KEYVALUE::KV_KEY);
                        key.startsWith(keys::LoadedPrices + u'\\'))
                        fixture.dbs.DeleteRecords(KEYVALUE, {{KEYVALUE::KV_KEY, key}});
                config.DeleteKey(keys::RowsOfLoadedPrices.key);
            }
            users[step[0]] = settings();
            const QString texts = prompts.TakeTexts().join(u' ');
            read += step.left(action == u' ' ? 1 : 4);
            for (const auto& [text, mark] : {std::pair<QString, QString>("Seit diesen Preislisten", "?"),
                                             {"sind durch andere", "!"},
                                             {"Preisaktualisierungen", "-"}})
                read.last() += texts.contains(text) ? mark : QString();
        }
        QCOMPARE(read.join(u' '), steps);
    }

    void NewerPricesStayBehindOlderLists_data()
    {
        QTest::addColumn<bool>("areReplaced");
        QTest::addColumn<QString>("prices");
        QTest::addColumn<QString>("installed");
        QTest::newRow("they stay") << false << "3 2 9 1 9"
                                   << "1 2 3";
        QTest::newRow("the user wants the older ones") << true << "2 2 2 2 2"
                                                       << "1 2";
    }
    void NewerPricesStayBehindOlderLists()
    {
        QFETCH(bool, areReplaced);
        QFETCH(QString, prices);
        QFETCH(QString, installed);
        TUpdateFixture fixture;
        const auto install = [&](int month, const QString& list) {
            TFolderRun folder(fixture);
            AddPrices(fixture, folder.source, PriceList(list));
            TArvUpdateItem update = pricesSeven;
            update.Number = QString::number(month);
            update.Date = QDate(2020, month, 1).startOfDay();
            folder.run.ReplacesNewerPrices = areReplaced;
            folder.run.Install({update});
        };
        install(1, "1111");
        install(3, "3..1");  // a correction that came by mail
        const QTemporaryDir own;
        AddPrices(fixture, own, PriceList("..9") + "\n4716\t\tEUR\t9\tDE");  // for all versions
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
        install(2, "22222");
        QStringList found;
        for (const QString& part : QStringList{"4712", "4713", "4714", "4715", "4716"})
            found += fixture.dbs.ReadRecord(PREISE, {{PREISE::P_MATNR, part}})->GetValue(PREISE::P_PREIS);
        QCOMPARE(found.join(u' '), prices);
        QCOMPARE(fixture.Installed(), installed);
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        ForgetUpdatesReplacedByOthers(fixture.dbs);
        QCOMPARE(fixture.Installed(), installed);
    }

    // A correction of ten days ago comes after them.
    void PricesThatAreLoadedAgainCountFromThatDay_data()
    {
        QTest::addColumn<bool>("wereInstalled");  // the same list as an update, and not loaded by hand
        QTest::addColumn<QString>("price");
        QTest::newRow("the user's own") << false << "2";
        QTest::newRow("those of an update stay its own") << true << "3";
    }
    void PricesThatAreLoadedAgainCountFromThatDay()
    {
        QFETCH(bool, wereInstalled);
        TUpdateFixture fixture;
        const auto install = [&](const QString& number, const QString& list, int days) {
            TFolderRun folder(fixture);
            AddPrices(fixture, folder.source, PriceList(list));
            TArvUpdateItem update = pricesSeven;
            update.Number = number;
            update.Date = QDate::currentDate().addDays(days).startOfDay();
            folder.run.ReplacesNewerPrices = MayReplaceNewerPrices(fixture.dbs, {update});
            folder.run.Install({update});
        };
        const QTemporaryDir own;
        AddPrices(fixture, own, PriceList("22"));
        const auto load = [&] { return RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}); };
        if (wereInstalled) {
            install("7", "22", -20);
        } else {
            QVERIFY(load());
            const QString stamp = DateTimeToHexStamp(QDate::currentDate().addDays(-20).startOfDay());
            fixture.dbs.ExecuteUpdate({PREISE, PREISE::T_STAMP, stamp, {}});
            NoteLoadedRows(fixture.dbs, stamp);
        }
        QVERIFY(load());
        TScriptedPrompts prompts;
        if (!wereInstalled)
            prompts.Answer(PromptNo);
        install("8", "3", -10);
        QCOMPARE(prompts.TakeTexts().size(), wereInstalled ? 0 : 1);
        QTEST(fixture.dbs.ReadRecord(PREISE, {{PREISE::P_MATNR, "4712"}})->GetValue(PREISE::P_PREIS),
              "price");
    }

    // The user changes a few prices in a list of the maker. A correction of ten days ago replaces all others.
    void PricesThatAListLeavesAsTheyAreStayTheMakers()
    {
        TUpdateFixture fixture;
        InstallPrices(fixture, "7", -20, "22");
        for (int i = 0; i < 2; ++i)
            LoadPrices(fixture, "25");
        InstallPrices(fixture, "8", -10, "33");
        QCOMPARE(PricesIn(fixture), "0.35 3 5");
    }

    // Next year's prices are sent weeks before the last ones of this year.
    void PricesThatAreDatedAheadStayBehindListsBeforeThatDay()
    {
        TUpdateFixture fixture;
        InstallPrices(fixture, "2027-01", 30, "1.");
        InstallPrices(fixture, "2026-12", 10, "22");
        QCOMPARE(PricesIn(fixture), "0.35 1 2");
    }

    // The user has gone back to the catalogue's own prices, which lack the second part.
    void PricesThatTheCatalogueLacksStayBehindOlderLists()
    {
        TUpdateFixture fixture;
        InstallPrices(fixture, "7", -10, "22");
        const QTemporaryDir shipped;
        AddPrices(fixture, shipped, PriceList("1"));
        QVERIFY(
            RunPriceImport(fixture.form, {shipped.filePath("new/prices.txt")}, {.origin = {.update = {}}}));
        InstallPrices(fixture, "6", -20, "33");
        QCOMPARE(PricesIn(fixture), "0.35 3 2");
    }

    // Those that he loads count from the day after the list that is dated ahead, until its prices are gone.
    void ANewEditionEndsTheDayOfLoadedPrices()
    {
        TUpdateFixture fixture;
        InstallPrices(fixture, "7", 30, "11");
        LoadPrices(fixture, "22");
        fixture.dbs.EmptyTables({PREISE, KEYVALUE});
        WritePriceMark(fixture.dbs, TPriceMark::Update, 0);
        TScriptedPrompts prompts;
        ForgetReplacedPrices(fixture.config, fixture.dbs);
        QCOMPARE(prompts.TakeTexts().size(), 1);
        LoadPrices(fixture, "33");
        InstallPrices(fixture, "8", 10, "44");
        QCOMPARE(PricesIn(fixture), "4 4");
    }

    // The user has decided about the prices that he had loaded then.
    void AListBehindLoadedPricesIsOfferedAgainWhenHeLoadsOthersLater()
    {
        TUpdateFixture fixture;
        LoadPrices(fixture, "2");
        InstallPrices(fixture, "7", -10, "11");
        QCOMPARE(PricesIn(fixture), "0.35 2 1");
        InstallPrices(fixture, "8", 1, "33");
        QCOMPARE(fixture.Installed(), "7 8");
        LoadPrices(fixture, "44");
        QCOMPARE(fixture.Installed(), "");
    }

    // Whether the lists name versions and countries or not
    void AListBehindLoadedPricesStaysAvailable_data()
    {
        QTest::addColumn<QByteArray>("loaded");
        QTest::addColumn<QByteArray>("update");
        QTest::addColumn<QString>("installed");
        const QByteArray versions = "4712\tA\tEUR\t2\tDE\n4713\tA\tEUR\t2\tDE";
        const QByteArray none = "4712\t\tEUR\t2\tDE\n4713\t\tEUR\t2\tDE";
        const auto later = [](QByteArray list) { return list.replace("\t2\t", "\t3\t"); };
        const auto everywhere = [](QByteArray list) { return list.replace("DE", ""); };
        const auto abroad = [](const QByteArray& list) {
            return list + '\n' + QByteArray(list).replace("DE", "AT");
        };
        QTest::newRow("both with versions") << versions << later(versions) << "";
        QTest::newRow("the loaded one without") << none << later(versions) << "";
        QTest::newRow("the update without") << versions << later(none) << "";
        QTest::newRow("both without") << none << later(none) << "";
        QTest::newRow("two countries") << abroad(none) << later(abroad(versions)) << "";
        QTest::newRow("no country") << everywhere(none) << later(everywhere(versions)) << "";
        QTest::newRow("a country more") << none << later(abroad(versions)) << "";
        QTest::newRow("another country") << abroad(none).mid(none.size() + 1) << later(versions) << "7";
        QTest::newRow("another country, and his own")
            << abroad(none).mid(none.size() + 1) << later(abroad(versions)) << "7";
        QTest::newRow("loaded without country") << everywhere(none) << later(versions) << "7";
        QTest::newRow("update without country") << none << later(everywhere(versions)) << "7";
        QTest::newRow("a part twice, the last as loaded") << none << later(versions) + '\n' + versions << "7";
        QTest::newRow("a part twice, the first as loaded") << none << versions + '\n' + later(versions) << "";
    }
    void AListBehindLoadedPricesStaysAvailable()
    {
        QFETCH(QByteArray, loaded);
        QFETCH(QByteArray, update);
        const QByteArray titles = "nr\tver\twkz\tpreis\tland\n";
        TUpdateFixture fixture;
        fixture.config.Write(keys::PriceCountry, "DE");
        SetCurrentCurrency(fixture.config, "EUR");
        const QTemporaryDir own;
        AddPrices(fixture, own, titles + loaded);
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
        NoteLoadedPrices(fixture.dbs);
        TFolderRun folder(fixture);
        AddPrices(fixture, folder.source, titles + update);
        TArvUpdateItem item = pricesSeven;
        item.Date = QDate::currentDate().addDays(-10).startOfDay();
        folder.run.Install({item});
        QTEST(fixture.Installed(), "installed");
    }

    // A correction of ten days ago replaces all of the catalogue's prices, but not the user's.
    void OnlyHisOwnPricesInAListAreTheUsers_data()
    {
        QTest::addColumn<int>("daysOfCatalogue");  // the update is ten days old
        QTest::newRow("an old catalogue") << 90;
        QTest::newRow("one that was made after the update") << 5;
    }
    void OnlyHisOwnPricesInAListAreTheUsers()
    {
        QFETCH(int, daysOfCatalogue);
        TUpdateFixture fixture;
        const QTemporaryDir shipped, own;
        AddPrices(fixture, shipped, "4711\tA\tEUR\t1\tDE\n4712\tA\tEUR\t1\tDE\n");
        AddPrices(fixture, own, "4711\tA\tEUR\t1\tDE\n4712\tA\tEUR\t5\tDE\n");
        const QStringList ofCatalogue = {shipped.filePath("new/prices.txt")};
        QVERIFY(RunPriceImport(fixture.form, ofCatalogue,
                               {.origin = {.update = {}}, .catalogueLists = ofCatalogue}));
        const QString old = DateTimeToHexStamp(QDateTime::currentDateTime().addDays(-daysOfCatalogue));
        fixture.dbs.ExecuteUpdate({PREISE, PREISE::T_STAMP, old, {}});
        QVERIFY(
            RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {.catalogueLists = ofCatalogue}));

        TFolderRun folder(fixture);
        AddPrices(fixture, folder.source, "4711\tA\tEUR\t3\tDE\n4712\tA\tEUR\t3\tDE\n");
        TArvUpdateItem update = pricesSeven;
        update.Date = QDate::currentDate().addDays(-10).startOfDay();
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        folder.run.ReplacesNewerPrices = MayReplaceNewerPrices(fixture.dbs, {update});
        folder.run.Install({update});
        QCOMPARE(prompts.TakeTexts().size(), 1);
        QStringList prices;
        for (const TArvRecord& row : fixture.dbs.ReadAllRecords(PREISE))
            prices += row.GetValue(PREISE::P_MATNR) + u' ' + row.GetValue(PREISE::P_PREIS);
        QCOMPARE(prices, QStringList({"4711 3", "4712 5"}));
    }

    void LoadedPricesAreNewerThanAllThatWereInstalled_data()
    {
        QTest::addColumn<bool>("areOfCatalogue");
        QTest::addColumn<int>("daysAhead");  // of the installed list
        QTest::addColumn<QString>("price");
        QTest::newRow("than one of the same day") << false << 0 << "1";
        QTest::newRow("than one that is dated ahead") << false << 30 << "1";
        QTest::newRow("but for the catalogue's own") << true << -365 << "2";
    }
    void LoadedPricesAreNewerThanAllThatWereInstalled()
    {
        QFETCH(bool, areOfCatalogue);
        QFETCH(int, daysAhead);
        QFETCH(QString, price);
        TUpdateFixture fixture;
        const auto install = [&](const QString& list, int days) {
            TFolderRun folder(fixture);
            AddPrices(fixture, folder.source, PriceList(list));
            TArvUpdateItem update = pricesSeven;
            update.Date = QDate::currentDate().addDays(days).startOfDay();
            folder.run.Install({update});
            return folder.status;
        };
        const auto found = [&] {
            return fixture.dbs.ReadRecord(PREISE, {{PREISE::P_MATNR, "4712"}})->GetValue(PREISE::P_PREIS);
        };
        const QTemporaryDir own;
        AddPrices(fixture, own, PriceList("1"));
        install("2", daysAhead);
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")},
                               {.origin = areOfCatalogue ? TPriceOrigin{.update = {}} : TPriceOrigin()}));
        NoteLoadedPrices(fixture.dbs);
        QCOMPARE(found(), "1");
        QCOMPARE(HasOnlyCataloguePrices(fixture.dbs), areOfCatalogue);
        QCOMPARE(install("2", daysAhead).contains("geladen wurden: !!7 (1 von 1)."), !areOfCatalogue);
        QCOMPARE(found(), price);
        ForgetReplacedPrices(fixture.config, fixture.dbs);
        QCOMPARE(fixture.Installed(), areOfCatalogue ? QString("7") : QString());  // the way back stays open
        install("3", daysAhead + 1);
        QCOMPARE(found(), "3");
    }

    void AListIsOfferedAgainWhenAnotherHasTakenItsPlace_data()
    {
        QTest::addColumn<QDate>("date");
        QTest::newRow("of the past") << QDate(2020, 1, 1);
        QTest::newRow("dated ahead") << QDate::currentDate().addDays(6);
    }
    void AListIsOfferedAgainWhenAnotherHasTakenItsPlace()
    {
        QFETCH(QDate, date);
        TUpdateFixture fixture;
        const auto install = [&] {
            TFolderRun folder(fixture);
            AddPrices(fixture, folder.source, PriceList("1111"));
            TArvUpdateItem update = pricesSeven;
            update.Date = date.startOfDay();
            folder.run.ReplacesNewerPrices = true;
            folder.run.Install({update});
        };
        const auto load = [&](const QString& prices, const QByteArray& country) {
            const QTemporaryDir own;
            AddPrices(fixture, own, PriceList(prices).replace("DE", country));
            QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
            NoteLoadedPrices(fixture.dbs);
        };
        const auto installedForColleague = [&] {
            WritePriceUpdates(fixture.config, {"7"});
            ForgetUpdatesReplacedByOthers(fixture.dbs);
            return fixture.Installed();
        };
        install();
        for (const auto& [prices, country, installed] :
             {std::tuple<QString, QByteArray, QString>("2", "DE", "7"),
              {"3333", "PL", "7"},
              {"4444", "PL", "7"},
              {"3333", "DE", ""},
              {"5", "DE", ""}}) {
            load(prices, country);
            QCOMPARE(fixture.Installed(), installed);
            QCOMPARE(installedForColleague(), installed);
        }
        install();
        load("2", "DE");
        QCOMPARE(installedForColleague(), "7");
        install();
        load("1111", "DE");  // changes nothing
        QCOMPARE(installedForColleague(), "7");
        load("1112", "DE");  // a whole list, before or after a correction
        QCOMPARE(installedForColleague(), "");
    }

    // The whole list then brings back what the correction has corrected.
    void CorrectionsUnderTheUsersOwnPricesAreOfferedAgain()
    {
        TUpdateFixture fixture;
        InstallPrices(fixture, "7", -20, "1111");
        InstallPrices(fixture, "8", -10, ".5");
        LoadPrices(fixture, ".6");
        QCOMPARE(fixture.Installed(), "7 8");
        LoadPrices(fixture, "1111");
        QCOMPARE(fixture.Installed(), "");
    }

    void ListsBehindLoadedPricesStayInstalled_data()
    {
        QTest::addColumn<QStringList>("numbers");
        QTest::newRow("numbers") << QStringList({"7", "8"});
        QTest::newRow("with letters") << QStringList({"P7", "P8"});
    }
    void ListsBehindLoadedPricesStayInstalled()
    {
        QFETCH(QStringList, numbers);
        TUpdateFixture fixture;
        const auto install = [&](int index, const QString& list) {
            TFolderRun folder(fixture);
            AddPrices(fixture, folder.source, PriceList(list));
            TArvUpdateItem update = pricesSeven;
            update.Number = numbers[index];
            update.Date = QDate(2020, index + 1, 1).startOfDay();
            folder.run.Install({update});
        };
        install(0, "1111");
        const QTemporaryDir own;
        AddPrices(fixture, own, PriceList("2"));
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {}));
        NoteLoadedPrices(fixture.dbs);
        install(1, "33");  // has one price that is newer
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        ForgetUpdatesReplacedByOthers(fixture.dbs);
        QCOMPARE(fixture.Installed(), numbers.join(u' '));

        // But not when he has gone back to the catalogue's prices
        QVERIFY(RunPriceImport(fixture.form, {own.filePath("new/prices.txt")}, {.origin = {.update = {}}}));
        NoteLoadedPrices(fixture.dbs);
        QCOMPARE(fixture.Installed(), "");
    }

    void ColleaguesOnTheSameServerAreNamedAtTheEnd()
    {
        TTestServer server;
        TUpdateFixture fixture;
        fixture.MoveTo(server);
        TFolderRun test(fixture);
        fixture.FillSource(test.source.path());
        QCOMPARE(test.run.Install(both).end, TUpdateRunResult::Done);
        QVERIFY2(test.status.contains("nur auf diesem Computer"), qPrintable(test.status));
        QCOMPARE(test.Log().count("nur auf diesem Computer"), 1);
    }

    void PricesStayAsTheyWereWhenNobodyCanBeToldOfNewOnes()
    {
        TTestServer server;
        TUpdateFixture fixture;
        fixture.MoveTo(server);
        server.Execute("create trigger katalog1.no before insert on katalog1." + KEYVALUE.toLower() +
                       " for each row signal sqlstate '45000' set message_text = 'no room'");
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, onePrice);
        test.run.Install({pricesSeven});
        QVERIFY2(test.status.contains("no room"), qPrintable(test.status));
        QCOMPARE(fixture.Installed(), "");
        QVERIFY(fixture.dbs.IsTableEmpty(PREISE));
    }

    // It was left out at first. The run has ended before they came again behind it.
    void CorrectionsThatTheirListHasReplacedAreOfferedAgain()
    {
        for (const bool hasNewer : {false, true}) {
            TUpdateFixture fixture;
            if (hasNewer)
                InstallPrices(fixture, "3", 1, "..7");
            InstallPrices(fixture, "2", 0, ".5");
            InstallPrices(fixture, "1", 0, "33");
            QCOMPARE(fixture.Installed(), hasNewer ? QString("1 3") : QString("1"));
        }
    }

    void PricesThatAreReplacedAtOnceAreOfferedAgain()
    {
        TTestServer server;
        TUpdateFixture fixture;
        fixture.MoveTo(server);
        TFolderRun test(fixture);
        AddPrices(fixture, test.source, onePrice);
        test.run.ImportPrices = [&](const QStringList& files, const TPriceImportOptions& options,
                                    TPriceImportReport*) {
            TFormImportPreise importer(fixture.dbs);
            importer.LoadSettings();
            importer.SetFileLists({files});
            importer.Origin = options.origin;
            importer.OnMessage = [&](const QString& text, int, bool) {
                if (!text.contains("erfolgreich abgeschlossen"))
                    return;
                fixture.dbs.EmptyTable(KEYVALUE);  // another site brings the next edition
                fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "later");
            };
            return importer.CheckAndRun();
        };
        test.run.Install({pricesSeven});
        QCOMPARE(fixture.Installed(), "7");
        TScriptedPrompts prompts;
        ForgetReplacedPrices(fixture.config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "");
        QVERIFY(prompts.TakeTexts().value(0).contains("Preisaktualisierungen"));
    }
};

ORVANE_TEST(TUpdateRunTest)
#include "update_run_test.moc"
