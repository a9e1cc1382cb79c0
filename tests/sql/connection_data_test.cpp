/*
 * Checks what TArvDbs does to values on their way into the tables and back: it cuts them to the
 * length of their field, normalizes flags and prices, stamps rows, guards blobs, announces changes
 * and leaves out hidden rows. The tests write through the dbs of a fresh TTestDatabase and mostly
 * read back through the same object, so they see what was stored and not what was passed. The
 * outcome depends on the data version, on ImportMode and on the callbacks set on dbs.
 */
#include "sql/connection.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDataAccessTest : public QObject
{
    Q_OBJECT

private slots:
    void CutsAndReportsLongValues();
    void KeepsListsOfPicturesWhole();
    void StampsRows_data();
    void StampsRows();
    void NormalizesValues();
    void TellsWhatChanges();
    void KeepsBlobsThatCannotBeReplaced();
    void SkipsHiddenRows();
    void ShowsTextsAsTheirOwnerWants();
    void TakesKeysLiterally();

private:
    // Belongs to the test object and not to a single test, so a blob limit set on it is not taken
    // back by the tests that follow.
    TEngineSpy m_spy;
};

static const TArvKey partKey = {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}};

// M_VER holds five characters, so the version \"ABCDEFGH\" is stored as \"ABCDE\" and the loss is
// reported once, with field and full value. Keys are cut in the same way, which is why the long
// key still finds, updates and deletes the row.
void TDataAccessTest::CutsAndReportsLongValues()
{
    TTestDatabase database;
    QStringList warnings;
    const TArvKey longKey = {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "ABCDEFGH"}};
    database.dbs.InsertRecord(MAT, MakeRecord(longKey), &warnings);
    QCOMPARE(warnings.size(), 1);
    QVERIFY2(warnings[0].contains("MAT.M_VER") && warnings[0].contains("\"ABCDEFGH\""),
             qPrintable(warnings[0]));

    database.dbs.UpdateRecord(MAT, longKey, MakeRecord({{MAT::M_BESTNR, "1"}}));
    QCOMPARE(database.dbs.ReadRecord(MAT, longKey)->GetValue(MAT::M_VER), "ABCDE");
    QCOMPARE(database.dbs.ReadRecord(MAT, longKey)->GetValue(MAT::M_BESTNR), "1");
    // The stored version begins with A, so this pattern must not reach the row, even though it
    // shares letters with it.
    database.dbs.DeleteRecordsLike(MAT, {{MAT::M_VER, "BCDEF*"}});
    QVERIFY(database.dbs.RecordExists(MAT, longKey));
    database.dbs.DeleteRecords(MAT, longKey);
    QVERIFY(!database.dbs.RecordExists(MAT, longKey));

    // With false as the last argument the end is kept instead of the beginning: eight characters
    // lose their first three.
    QCOMPARE(database.dbs.TruncateToFieldLength("abcdefgh", MAT, MAT::M_VER, false), "defgh");
    // The symbol takes two UTF-16 units, so the text has six. A cut after five would leave half a
    // pair, therefore only four remain.
    QCOMPARE(database.dbs.TruncateToFieldLength(u"abcd\U0001F527"_qs, MAT, MAT::M_VER), "abcd");
    // The limit is inclusive: five characters fit, six do not.
    QVERIFY(database.dbs.FitsFieldLength("abcde", MAT, MAT::M_VER));
    QVERIFY(!database.dbs.FitsFieldLength("abcdef", MAT, MAT::M_VER));
}

void TDataAccessTest::KeepsListsOfPicturesWhole()
{
    TTestDatabase database;
    TArvDataBaseDescription description = *database.config.GetDataBaseDescription();
    TArvDataBaseTable own("OWN");
    own.fields.Add({"PICTURES", 50, TDataType::Pictures});
    description.AddTable(own);
    // The insert below gets only the name of the table, so the type of the field has to be in the
    // description by then.
    database.config.WriteDataBaseDescription(description);
    database.dbs.CreateTable(own);
    const QString pictures(200, u'x');
    database.dbs.InsertRecord("OWN", MakeRecord({{"PICTURES", pictures}}));
    // All 200 characters survive in a field of length 50, because its type is Pictures; the length
    // is no limit for such lists.
    QCOMPARE(database.dbs.ReadAllRecords("OWN").GetRecord(0).GetValue("PICTURES"), pictures);
}

void TDataAccessTest::StampsRows_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::addColumn<bool>("importMode");
    QTest::addColumn<bool>("isStamped");
    // Versions 24 and 25 lie on both sides of the border at which stamps begin. An import leaves
    // them out even in a newer version.
    QTest::newRow("old") << 24 << false << false;
    QTest::newRow("new") << 25 << false << true;
    QTest::newRow("import") << 41 << true << false;
}

void TDataAccessTest::StampsRows()
{
    QFETCH(int, dataVersion);
    QFETCH(bool, importMode);
    QFETCH(bool, isStamped);
    TTestDatabase database(dataVersion);
    database.dbs.ImportMode = importMode;
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    QCOMPARE(!database.dbs.ReadRecord(MAT, partKey)->GetValue(MAT::T_STAMP).isEmpty(), isStamped);
}

void TDataAccessTest::NormalizesValues()
{
    TTestDatabase database;
    // Empties both tables first, so that record 0 is the row just inserted. The result joins the
    // stored flag and the stored price with a blank.
    const auto stored = [&](const QString& flag, const QString& price) {
        database.dbs.EmptyTable(MAT);
        database.dbs.EmptyTable(PREISE);
        database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_BESTFLAG, flag}}));
        database.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_PREIS, price}}));
        return database.dbs.ReadAllRecords(MAT).GetRecord(0).GetValue(MAT::M_BESTFLAG) + " " +
               database.dbs.ReadAllRecords(PREISE).GetRecord(0).GetValue(PREISE::P_PREIS);
    };
    QCOMPARE(stored("T", "12,5"), "1 12.5");
    // An empty flag becomes 0, while a price that is no number stays as it is.
    QCOMPARE(stored("", "on request"), "0 on request");
    // Takes effect on the open database at once. In this version both values are stored as they
    // were given.
    database.config.SetDataVersion(36);
    QCOMPARE(stored("T", "12,5"), "T 12,5");
}

void TDataAccessTest::TellsWhatChanges()
{
    TTestDatabase database;
    QStringList changes;
    // The texts hold the number of the change, the table, the number of fields in the record and
    // the size of the key. An insert has two fields and no key, an update one field and a key of
    // two, a deletion only the key.
    database.dbs.OnChange = [&](TChange change, const QString& table, const TArvRecord& record,
                                const TArvKey& key) {
        changes +=
            QString("%1 %2 %3 %4").arg(int(change)).arg(table).arg(record.FieldCount()).arg(key.size());
    };
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    database.dbs.UpdateRecord(MAT, partKey, MakeRecord({{MAT::M_BESTNR, "1"}}));
    database.dbs.DeleteRecords(MAT, partKey);
    // Silences OnChange, so emptying the table adds nothing to the six texts, two for each of the
    // three changes before it.
    database.dbs.NotifyChanges = false;
    database.dbs.EmptyTable(MAT);
    QCOMPARE(changes,
             QStringList({"0 MAT 2 0", "1 MAT 2 0", "2 MAT 1 2", "3 MAT 1 2", "4 MAT 0 2", "5 MAT 0 2"}));
}

void TDataAccessTest::KeepsBlobsThatCannotBeReplaced()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    const TArvKey key = {{POOL::P_IMAGES, "1"}};
    const QString file = database.folder.filePath("blob");
    QStringList warnings;
    m_spy.maxBlobSize = 10;
    dbs.InsertRecord(POOL, MakeRecord(key));
    QVERIFY(dbs.WriteBlobFromText(POOL, key, POOL::P_DATA, "Größe"));
    // The file does not exist yet, which is the first of three refusals.
    QVERIFY(!dbs.LoadBlobFromFile(POOL, key, POOL::P_DATA, file, &warnings));
    WriteTextToFile(file, "more than ten bytes");
    // Now the file is there, but its 19 bytes exceed the limit of ten.
    QVERIFY(!dbs.LoadBlobFromFile(POOL, key, POOL::P_DATA, file, &warnings));
    QVERIFY(!dbs.WriteBlob(POOL, key, POOL::P_DATA, "more than ten bytes", &warnings));
    QCOMPARE(warnings.size(), 3);
    QVERIFY(warnings[0].endsWith(" " + file));
    // After three failed attempts the old content is still there, so a refusal must come before
    // anything is overwritten.
    QCOMPARE(dbs.ReadBlobAsText(POOL, key, POOL::P_DATA), "Größe");

    WriteTextToFile(file, "new");
    QVERIFY(dbs.LoadBlobFromFile(POOL, key, POOL::P_DATA, file));
    QVERIFY(dbs.SaveBlobToNewFile(POOL, key, POOL::P_DATA, file));
    QCOMPARE(GetFileSize64(file), 3);
    // An empty file name clears the blob. That counts as success and adds no warning.
    QVERIFY(dbs.LoadBlobFromFile(POOL, key, POOL::P_DATA, {}, &warnings));
    QCOMPARE(warnings.size(), 3);
    // There is nothing to save now, so the call fails and the file from the earlier save is gone
    // as well; an old file would otherwise pass for the current content.
    QVERIFY(!dbs.SaveBlobToNewFile(POOL, key, POOL::P_DATA, file));
    QVERIFY(!SafeFileExists(file));
}

void TDataAccessTest::SkipsHiddenRows()
{
    TTestDatabase database;
    for (const QString& version : QStringList{"A", "B", "C", "D"})
        database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "1"}, {MAT::M_VER, version}}));
    // Returning true hides a row, here the versions A to C. A reader of one record has to go past
    // them to D instead of giving up at the first match.
    database.dbs.OnSkipRow = [](const QString& table, const TArvDbsQuery& query) {
        return table == MAT && query.ReadQueryField(MAT::M_VER) < "D";
    };
    QCOMPARE(database.dbs.ReadRecords(MAT, {{MAT::M_MATNR, "1"}}).Count(), 1);
    QCOMPARE(database.dbs.ReadRecord(MAT, {{MAT::M_MATNR, "1"}})->GetValue(MAT::M_VER), "D");
    QCOMPARE(database.dbs.ReadRecordsBySelect(MAT, {{MAT::M_MATNR, "1"}}).Count(), 1);
}

void TDataAccessTest::ShowsTextsAsTheirOwnerWants()
{
    TTestDatabase database;
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    TArvDbsQuery query = database.dbs.OpenQuery(MAT, partKey);
    query.SetGetTextFunction([](const QString&, QString& text) { text += u'!'; });
    // Replaces the first function and is not chained to it, or the text would end in an
    // exclamation mark. The raw value of the field is untouched by either.
    query.SetGetTextFunction([](const QString& field, QString& text) { text = field + u' ' + text; });
    QCOMPARE(database.dbs.ReadDisplayText(query, MAT::M_MATNR), "M_MATNR 4711");
    QCOMPARE(query.ReadQueryField(MAT::M_MATNR), "4711");
}

void TDataAccessTest::TakesKeysLiterally()
{
    TTestDatabase database;
    const TArvKey quotes = {{MAT::M_MATNR, "''"}};  // in a select, they stand for the empty text
    database.dbs.InsertRecord(MAT, MakeRecord(quotes));
    QVERIFY(database.dbs.RecordExists(MAT, quotes));
}

ORVANE_TEST(TDataAccessTest)
#include "connection_data_test.moc"
