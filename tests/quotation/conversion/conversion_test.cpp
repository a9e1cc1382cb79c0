/*
 * Checks that converting a quotation database to a newer data version keeps its rows, and that a
 * failed or cancelled conversion leaves the old state behind. The tests set the stored version
 * back to 21, run the conversion directly or through its window, then compare text snapshots of
 * the tables, the data version and the export folders left on disk. Other tests cover which tables
 * are offered for conversion and the emptying of tables the user picks. Windows are answered by a
 * script that has to be queued before the call that opens them.
 */
#include "quotation/conversion/database_conversion.h"

#include "foundation/system/errors.h"
#include "quotation/conversion/conversion_window.h"
#include "quotation/test_quotation_page.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <QListWidget>

// Qt Test runs the private slots as tests and feeds each one from the slot of the same name ending
// in _data, if there is one. The static helpers stand outside the slots so that they aren't run as
// tests.
class TConversionTest : public QObject
{
    Q_OBJECT

    // All rows with their blobs, as text
    static QStringList Contents(TTestQuotation& quotation)
    {
        QStringList lines;
        const auto description = quotation.config.GetDataBaseDescription();
        for (const TArvDataBaseTable& table : description->tables) {
            TArvRecords rows = quotation.dbs.ReadAllRecords(table.Name());
            for (const TArvRecord& row : rows) {
                QStringList values = {table.Name()};
                for (int i = 0; i < row.FieldCount(); ++i)
                    values += row.GetField(i).Name() + u'=' + row.GetField(i).value;
                // Blobs are read one by one through the row's primary key and added as hex. A
                // missing blob gives the same text as an empty one, so a comparison can't tell
                // these two apart.
                for (const TArvDataBaseField& field : table.fields)
                    if (field.DataType() == TDataType::Binary)
                        values += QString::fromLatin1(
                            quotation.dbs
                                .ReadBlob(table.Name(), row.GetValues(table.GetPrimaryKeyFields()),
                                          field.Name())
                                .value_or(QByteArray())
                                .toHex());
                lines += values.join(u'|');
            }
        }
        return lines;
    }

    static QStringList Tables(const TTestQuotation& quotation)
    {
        QStringList names;
        const auto description = quotation.config.GetDataBaseDescription();
        for (const TArvDataBaseTable& table : description->tables)
            names += table.Name();
        return names;
    }

    // Gives bare folder names without a path, so callers must join them with the quotation's
    // folder before opening anything inside.
    static QStringList ExportFolders(const TTestQuotation& quotation)
    {
        return QDir(quotation.folder.path()).entryList({"XMLExport-*"}, QDir::Dirs);
    }

private slots:
    void AllRowsComeAlong_data()
    {
        QTest::addColumn<bool>("isOnServer");
        QTest::newRow("local") << false;
        QTest::newRow("MariaDB") << true;
    }
    void AllRowsComeAlong()
    {
        QFETCH(bool, isOnServer);
        // Declared before the quotation so that it is destroyed after it, and the server outlives
        // the database that uses it. It stays null for the local row, and the callback then leaves
        // the config alone.
        std::unique_ptr<TTestServer> server;
        if (isOnServer)
            server = std::make_unique<TTestServer>();
        TTestQuotation quotation(nullptr, [&](TArvConfig& config) {
            if (server)
                server->AddDatabase(config);
        });
        quotation.config.SetDataVersion(21);
        const QStringList before = Contents(quotation);
        // Counts the calls of onImport for ORDERITEM only, which shows that the callback sees the
        // rows of that table as they are imported.
        int items = 0;
        QVERIFY(ConvertDatabase(quotation.dbs, {.targetVersion = quotationDataVersion,
                                                .tables = Tables(quotation),
                                                .onImport = [&](const QString& table, TArvRecord&) {
                                                    items += table == ORDERITEM ? 1 : 0;
                                                }}));
        QCOMPARE(items, 10);
        QCOMPARE(Contents(quotation), before);
        QCOMPARE(quotation.config.GetDataVersion(), quotationDataVersion);
        QVERIFY(ExportFolders(quotation).isEmpty());
    }

    void AFailureLeavesAllAsItWas_data()
    {
        QTest::addColumn<QString>("failure");
        // The text selects the kind of failure: a number before " rows" stops the conversion
        // through its progress callback, "disk" fills the disk, and anything else is handed to the
        // engine spy as the call that has to fail.
        QTest::newRow("stopped while exporting") << "10 rows";
        QTest::newRow("stopped while importing") << "30 rows";
        QTest::newRow("a table that can't be made") << "CreateTable ORDERITEM";
        QTest::newRow("a full disk") << "disk";
        QTest::newRow("the commit") << "Commit";
    }
    void AFailureLeavesAllAsItWas()
    {
        QFETCH(QString, failure);
        TEngineSpy spy;
        spy.maxBlobSize = 1'000'000;
        TTestQuotation quotation;
        quotation.config.SetDataVersion(21);
        const QStringList before = Contents(quotation);
        // "10 rows" gives a limit of 10: progress returns true for calls 1 to 9 and false on the
        // 10th, which stops the conversion. Other failures get INT_MAX, so progress doesn't stop
        // them.
        const int limit = failure.endsWith(" rows") ? failure.split(u' ')[0].toInt() : INT_MAX;
        int rows = 0;
        bool isConverted = false;
        QString complaint;
        // Armed only after the quotation and the first snapshot exist, so that the failure hits
        // the conversion and not the preparation.
        if (failure != u"disk" && limit == INT_MAX)
            spy.failing = failure;
        try {
            // Lives inside the try block, so the full disk is gone before the handler and the
            // checks below run.
            std::optional<TFullDisk> disk;
            if (failure == u"disk")
                disk.emplace(4096);
            isConverted = ConvertDatabase(
                quotation.dbs, {.targetVersion = quotationDataVersion,
                                .tables = Tables(quotation),
                                .progress = [&](int, int, const QString&) { return ++rows < limit; }});
        } catch (const NqException& error) {
            complaint = error.Text();
        }
        // The checks below use the database again and must not run into the prepared failure.
        spy.failing.clear();
        QVERIFY(!isConverted);
        // A stop through progress returns false without an exception, so there is no complaint;
        // the other failures must throw with a text.
        QCOMPARE(complaint.isEmpty(), limit != INT_MAX);
        QCOMPARE(quotation.config.GetDataVersion(), 21);
        quotation.dbs.Reconnect();
        QCOMPARE(Contents(quotation), before);

        // Only after that may a server have half of the tables.
        const QStringList folders = ExportFolders(quotation);
        QCOMPARE(folders.size(), failure == u"Commit" ? 1 : 0);
        for (const QString& folder : folders)
            QVERIFY(complaint.contains(folder) &&
                    QFile::exists(quotation.folder.filePath(folder + "/ORDERTAB1.XML")));
    }

    void TablesThatDifferHaveToBeConverted()
    {
        const auto describe = [](const QStringList& tables) {
            TArvDataBaseDescription description;
            // "Bl" makes table B with 20 instead of 10 for its field, and "Cu" makes table C with
            // false as its last constructor argument. A plain letter has neither change.
            for (const QString& table : tables) {  // a name, and a letter for what is special
                description.AddTable(TArvDataBaseTable(table.left(1), {}, !table.endsWith(u'u')));
                description.AddField(table.left(1),
                                     TArvDataBaseField("F", table.endsWith(u'l') ? 20 : 10, TDataType::Text));
            }
            return description;
        };
        // A is the same on both sides and D exists only in the first description: both are free
        // and chosen. B has a changed field and E is new, so they are chosen but not free. C
        // differs only in its flag and is chosen only when choosesChangedKinds is true.
        for (const bool choosesChangedKinds : {false, true}) {
            QStringList choices;
            for (const TTableChoice& choice : ListTableChoices(
                     describe({"A", "B", "C", "D"}), describe({"A", "Bl", "Cu", "E"}), choosesChangedKinds))
                choices += choice.name + (choice.isFree ? QString("free") : QString()) +
                           (choice.isChosen ? QString("!") : QString());
            QCOMPARE(choices.join(u' '),
                     QString("Afree! B! C%1 Dfree! E!").arg(choosesChangedKinds ? QString("!") : QString()));
        }
    }

    void OnlyTheChosenTablesLoseTheirRows()
    {
        TScriptedWindows windows;
        TTestSession catalogue;
        // The inner press and answer are queued while the first window is being answered, so they
        // serve the windows that follow it.
        windows.Answer([&](QWidget& window) {
            windows.Press(ModalNo);  // the rows aren't kept
            windows.Answer([](QWidget& selection) {
                auto& tables = ControlOf<QListWidget>(selection, "treeTables");
                QVERIFY(!ControlOf<QPushButton>(selection, "btnOK").isEnabled());
                // Finds the table by the name kept in the item's user data, not by the text shown.
                // OK is disabled until a table is checked.
                for (int i = 0; i < tables.count(); ++i)
                    if (tables.item(i)->data(Qt::UserRole) == PREISE)
                        tables.item(i)->setCheckState(Qt::Checked);
                Click(selection, "btnOK");
            });
            QVERIFY(window.isVisible());
        });
        QVERIFY(
            RunConversionDialog(catalogue.form, {.mode = TConversionMode::AskForRows, .targetVersion = 41}));
        QVERIFY(catalogue.dbs.IsTableEmpty(PREISE) && !catalogue.dbs.IsTableEmpty(KATALOG));
    }

    void TheWindowConvertsUntilItIsClosed_data()
    {
        QTest::addColumn<bool>("isClosed");
        QTest::newRow("to its end") << false;
        QTest::newRow("cancelled") << true;
    }
    void TheWindowConvertsUntilItIsClosed()
    {
        QFETCH(bool, isClosed);
        TTestQuotationPage test;
        test.quotation = std::make_unique<TTestQuotation>(&test.config);
        test.config.Write(keys::QuotationConfiguration, test.quotation->config.GetProjectFileName());
        test.quotation->config.SetDataVersion(21);
        // The item gets a pack size of 4 and an empty OI_QQUANTUOI, the state in which the
        // conversion has to fill in the packages; the last check expects 0.5 of them.
        const QString basket = test.quotation->AddBasket([](TOrder& order) {
            order.Basket.GetItem(0).QuoteCalc.SetPackSize(4);
            order.Basket.GetItem(0).SetFieldText(ORDERITEM::OI_QQUANTUOI, {});
        });
        const TArvDataBaseDescription before = test.quotation->config.BuildDataBaseDescription();
        test.windows.Press(ModalYes);
        // Without a click the answer does nothing, and the window converts to its end by itself.
        test.windows.Answer([&](QWidget& window) {
            if (isClosed)
                Click(window, "ButtonEnde");
        });
        if (isClosed)
            test.windows.Press(ModalNo);  // another database
        test.Open();
        QCOMPARE(test.page->GetQuotationDbs().IsConnected(), !isClosed);
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), isClosed ? 0 : 6);
        // A fresh config reads the project file again, so the check sees what was saved and not
        // what the page holds in memory.
        TOrderArvConfig stored;
        stored.OpenProjectFile(test.quotation->config.GetProjectFileName());
        QCOMPARE(stored.GetDataVersion(), isClosed ? 21 : quotationDataVersion);
        if (isClosed)
            QVERIFY(stored.GetDataBaseDescription()->FindTable(ORDERITEM)->SameStructure(
                *before.FindTable(ORDERITEM)));
        else  // old items lack their packages
            QCOMPARE(test.Stored(basket)->Basket.GetItem(0).QuoteCalc.GetPackageCount(), 0.5);
    }
};

// The class with Q_OBJECT is defined in a .cpp, so its moc output has to be included here, after
// the class.
ORVANE_TEST(TConversionTest)
#include "conversion_test.moc"
