/*
 * Exports tables to XML, imports them again and converts tables to the configured description,
 * checking the rows, files and prompts that result. ExportTableToXml writes numbered parts and an
 * index that names them, and ImportTableFromXml starts from that index. Before each test, init
 * builds a new database and resets the engine spy, which is the state the tests share. WritePart,
 * AddPrices and MakeOldNotes prepare input, while Column and Contents turn rows and files into
 * values to compare. The failure tests also check that the former rows are still there.
 */
#include "database/transfer/table_xml.h"

#include "database/transfer/table_conversion.h"
#include "database/transfer/table_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "sql/block_reader.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"

// Qt Test runs the private slots as tests, calls init before each run and takes the rows for a
// test from the slot of the same name with _data at its end.
class TTableXmlTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void ReadsEachRowOnceInBlocks();
    void ComesBackTheSame_data();
    void ComesBackTheSame();
    void WritesTheFormat();
    void KeepsTheFirstRowOfAKey();
    void FillsFieldsOfNewerVersions();
    void OlderRowsFindTheirPlace();
    void TablesWithSimilarNamesStayApart();
    void LeavesTheTableWhenTheImportFails_data();
    void LeavesTheTableWhenTheImportFails();
    void WritesNoIndexWhenStopped();
    void ConvertsATable();
    void MakesRoomForLongNotesAndKeepsIt();
    void LosesNothingToASmallerDescription();
    void KeepsATableThatCannotBeConverted_data();
    void KeepsATableThatCannotBeConverted();
    void AsksWhetherToCreateAgain();

private:
    TArvDbs& Dbs() const { return m_database->dbs; }
    // Other names give neighbours of "xml", which is how "..\secret" in an import leads out of the
    // import folder.
    QString Folder(const QString& name = "xml") const { return m_database->folder.filePath(name); }
    void WritePart(const QString& table, const QByteArray& records) const;
    void AddPrices(int count) const;
    void MakeOldNotes(bool haveKey = true) const;

    // One object serves all tests, so what a test puts into failing or maxBlobSize lasts until
    // init resets it.
    TEngineSpy m_spy;
    std::unique_ptr<TTestDatabase> m_database;
};

// A file that cannot be opened gives the word "missing" and not an empty array, so it can't pass
// for an empty file.
static QByteArray Contents(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray("missing");
}

// Joins one field of all rows in the order ReadAllRecords gives them. An empty value keeps its
// place, so "10|" means two rows, the second empty. No rows and a single empty value both give an
// empty string.
static QString Column(TArvDbs& dbs, const QString& table, const QString& field)
{
    QStringList values;
    for (const TArvRecord& row : dbs.ReadAllRecords(table))
        values += row.GetValue(field);
    return values.join(u'|');
}

void TTableXmlTest::init()
{
    m_spy.failing.clear();
    m_spy.maxBlobSize = 1000;
    m_database = std::make_unique<TTestDatabase>();
    Dbs().ImportMode = true;
}

// The index spells the part's name in another letter case.
void TTableXmlTest::WritePart(const QString& table, const QByteArray& records) const
{
    WriteTextToFile(Folder() + u'/' + table + ".xml", "<a><File Name='PART.XML'/></a>");
    // Every call writes the same part.xml, so a test has to import one table before it calls
    // WritePart for the next.
    WriteTextToFile(Folder() + "/part.xml", "<a>" + records + "</a>");
}

// Row i gets the key i / 7 and i % 7, so its number can be computed back: row 17 is stored as 2
// and 3, and 2 * 7 + 3 is 17. Below 70 rows P_MATNR has one digit, and sorting by text or by
// number gives the same order.
void TTableXmlTest::AddPrices(int count) const
{
    TArvTransaction transaction(Dbs());
    for (int i = 0; i < count; ++i)
        Dbs().GetDataBase().InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, QString::number(i / 7)},
                                                             {PREISE::P_WKZ, QString::number(i % 7)}}));
    transaction.Commit();
}

void TTableXmlTest::MakeOldNotes(bool haveKey) const
{
    // A copy, because the lines below shorten a field and may remove the indexes. The shorter
    // N_KVARI is one difference that a conversion has to remove.
    TArvDataBaseTable old = *m_database->config.BuildDataBaseDescription(31).FindTable(NOTIZ);
    old.fields.Find(NOTIZ::N_KVARI)->SetLength(10);
    if (!haveKey)
        old.builtInIndexes.clear();
    Dbs().CreateTable(old);
    for (const QString& assembly : QStringList{"A", "B"}) {
        Dbs().InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, assembly}, {NOTIZ::T_STAMP, "1"}}));
        Dbs().WriteBlob(NOTIZ, {{NOTIZ::N_KVARI, assembly}}, NOTIZ::N_ATTACH, "of " + assembly.toLatin1());
    }
    Dbs().ImportMode = false;
}

void TTableXmlTest::ReadsEachRowOnceInBlocks()
{
    // This hook asks to skip every row, and the block reader still has to deliver them all.
    Dbs().OnSkipRow = [](const QString&, const TArvDbsQuery&) { return true; };
    TArvDbsBlockReader reader;
    reader.SetBlockSize(10);
    // The counts lie around the block size of 10: no row, a short block, exactly full blocks at 10
    // and 20, and one row more at 11 and 21.
    for (const int count : {0, 1, 9, 10, 11, 20, 21}) {
        Dbs().EmptyTable(PREISE);
        AddPrices(count);
        QVERIFY(reader.Open(Dbs(), PREISE) && !reader.NoKeyMode());
        int read = 0;
        // The key must match the running number, so a row lost, repeated or out of order where two
        // blocks meet fails at that row.
        for (TArvRecord row; reader.ReadNext(row); ++read)
            QCOMPARE(row.GetValue(PREISE::P_MATNR).toInt() * 7 + row.GetValue(PREISE::P_WKZ).toInt(), read);
        QCOMPARE(read, count);
    }
    // For an unknown table Open returns false and does not throw.
    QVERIFY(!reader.Open(Dbs(), "KEINE"));
}

// A part holds up to 10,000 rows. An empty table still gets one part, and exactly 10,000 rows are
// followed by a second part without records.
void TTableXmlTest::ComesBackTheSame_data()
{
    QTest::addColumn<int>("rows");
    QTest::addColumn<int>("parts");
    QTest::newRow("none") << 0 << 1;
    QTest::newRow("a full part") << 10'000 << 2;
    QTest::newRow("one more") << 10'001 << 2;
}

void TTableXmlTest::ComesBackTheSame()
{
    QFETCH(int, rows);
    QFETCH(int, parts);
    AddPrices(rows);
    QStringList first, read, second;
    QVERIFY(ExportTableToXml(Dbs(), PREISE, Folder(), {.confirm = true, .files = &first}));
    // The list of files ends with the index, so first[parts - 1] is the last part. It holds the
    // remainder: none of 10,000 rows, one of 10,001.
    QCOMPARE(first.size(), parts + 1);
    QCOMPARE(Contents(first[parts - 1]).count("<Record"), rows % 10'000);

    // This row is not in the files. It has to be gone after the import, which replaces the rows of
    // the table and doesn't add to them; otherwise the second export would differ.
    Dbs().InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "goes"}}));
    QVERIFY(ImportTableFromXml(Dbs(), PREISE, Folder(), {.usedFiles = &read}));
    QCOMPARE(read.size(), first.size());
    QVERIFY(ExportTableToXml(Dbs(), PREISE, Folder("again"), {.files = &second}));
    // If the second export gave fewer files, value(i) returns an empty name, Contents answers
    // "missing", and the comparison fails without reading past the end of the list.
    for (qsizetype i = 0; i < first.size(); ++i)
        QVERIFY2(Contents(second.value(i)) == Contents(first[i]), qPrintable(first[i]));
}

void TTableXmlTest::WritesTheFormat()
{
    const QString text = "\"a\" & 'b' <Ä😀>\t\r\n\nc\r\n";
    const TArvKey key = {{NOTIZ::N_KVARI, "A"}};
    // The length is given because the data begins with a zero byte, where a plain C string would
    // end.
    const QByteArray blob("\0\xff\r\n", 4);
    Dbs().InsertRecord(NOTIZ, MakeRecord({key[0], {NOTIZ::N_TEXT, text}, {NOTIZ::N_TITEL, "x\x01y\n"}}));
    Dbs().InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, "B"}}));
    Dbs().WriteBlob(NOTIZ, key, NOTIZ::N_ATTACH, blob);

    QStringList files;
    ExportTableToXml(Dbs(), NOTIZ, Folder(), {.files = &files});
    // One part, the index and one file for the blob of row A. Row B has no blob, so the attribute
    // occurs once below.
    QCOMPARE(files.size(), 3);
    QCOMPARE(Contents(Folder() + "/NOTIZ.XML"),
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<TELLMAR Version=\"1.1\">\r\n"
             "<File Name=\"NOTIZ1.XML\">\r\n</File>\r\n</TELLMAR>\r\n");
    const QByteArray part = Contents(Folder() + "/NOTIZ1.XML");
    // An XML reader turns a bare tab or line break within an attribute into a space. They have to
    // be written as character references to come back unchanged.
    QVERIFY(part.contains(" N_TEXT=\"&quot;a&quot; &amp; &apos;b&apos; &lt;Ä😀&gt;&#x09;&#x0D;&#x0A;&#x0A;c"));
    QCOMPARE(part.count(" N_ATTACH.blob="), 1);

    ImportTableFromXml(Dbs(), NOTIZ, Folder());
    // The bar at the end stands before the empty value of row B.
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_TEXT), text + u'|');
    // XML 1.0 has no way to write the character 1, so it is dropped. N_TITEL also loses its line
    // break at the end, while N_TEXT keeps its own.
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_TITEL), "xy|");
    QCOMPARE(Dbs().ReadBlob(NOTIZ, key, NOTIZ::N_ATTACH), blob);
}

// Of rows with equal keys the first one counts: 'b' keeps 1 and the later 'no' is dropped.
// Attributes may come in any order, unknown ones are passed over, and a Record inside another
// element is not a row. The rows are read back in the order a, b, c, hence "2|1|3".
void TTableXmlTest::KeepsTheFirstRowOfAKey()
{
    // The last two differ only behind the end of the field.
    WritePart(MAT, "<Record M_BESTNR='1' M_MATNR='b' UNKNOWN='x'/><Record M_MATNR='a' M_BESTNR='2'/>"
                   "<Record M_MATNR='b' M_BESTNR='no'/><Other><Record M_MATNR='inner'/></Other>"
                   "<Record M_MATNR='c' M_VER='12345a' M_BESTNR='3'/><Record M_MATNR='c' M_VER='12345b'/>");
    Dbs().OnChange = [](auto&&...) { QFAIL("An import is quiet"); };
    QVERIFY(ImportTableFromXml(Dbs(), MAT, Folder()));
    QCOMPARE(Column(Dbs(), MAT, MAT::M_BESTNR), "2|1|3");
    // Notifications have to be on again once the import is over.
    QVERIFY(Dbs().NotifyChanges);

    // What a new database says about itself stays.
    WritePart(KEYVALUE,
              "<Record KV_KEY='DATABASE\\Version' KV_VALUE='3.5'/><Record KV_KEY='own' KV_VALUE='x'/>");
    QVERIFY(ImportTableFromXml(Dbs(), KEYVALUE, Folder()));
    // Both values are compared as one string: "4.1" is the database's own version, which the 3.5
    // of the file must not replace, and "x" comes from the file.
    QCOMPARE(Dbs().ReadKeyValue("DATABASE\\Version") + Dbs().ReadKeyValue("own"), "4.1x");
}

void TTableXmlTest::FillsFieldsOfNewerVersions()
{
    WritePart(KATALOG, "<Record K_VARI='A'/>");
    // The row has no K_BESTFLAG, and for a source of version 29 the import has to set it to true.
    ImportTableFromXml(Dbs(), KATALOG, Folder(), {.sourceVersion = 29});
    QVERIFY(Dbs().ReadAllRecords(KATALOG).GetRecord(0).GetField(KATALOG::K_BESTFLAG).AsBoolean());

    WritePart(KAPITEL, "<Record K_SPRACH='DE' K_DSPRACH='FR'/>");
    ImportTableFromXml(Dbs(), KAPITEL, Folder());
    // The value of the file's K_SPRACH arrives in K_VSPRACH, while K_DSPRACH is taken over under
    // its own name.
    QCOMPARE(Column(Dbs(), KAPITEL, KAPITEL::K_VSPRACH) + Column(Dbs(), KAPITEL, KAPITEL::K_DSPRACH), "DEFR");
    const auto hook = [](const QString& table, TArvRecord& row) { row.SetValue(KAPITEL::K_TEXT, table); };
    // A row hook takes the place of the built-in filling. K_VSPRACH now stays empty, and only the
    // table name set by the hook is found.
    ImportTableFromXml(Dbs(), KAPITEL, Folder(), {.rowHook = hook});
    QCOMPARE(Column(Dbs(), KAPITEL, KAPITEL::K_VSPRACH) + Column(Dbs(), KAPITEL, KAPITEL::K_TEXT), "KAPITEL");

    WritePart(POOL, "<Record P_IMAGES='Z' P_SPRACH='DE'/><Record P_IMAGES='Z' P_SPRACH='FR'/>");
    ImportTableFromXml(Dbs(), POOL, Folder());
    // Version 36 leaves POOLENTRY empty. Version 35 fills it, with one entry for the two rows that
    // share P_IMAGES.
    QVERIFY(ConvertDataBaseForVersion(Dbs(), 36) && Dbs().IsTableEmpty(POOLENTRY));
    QVERIFY(ConvertDataBaseForVersion(Dbs(), 35));
    QCOMPARE(Column(Dbs(), POOLENTRY, POOLENTRY::PE_IMAGES), "Z");
}

// The tables of an earlier edition, converted at the viewer's start
void TTableXmlTest::OlderRowsFindTheirPlace()
{
    for (const QString& table : {BEST_H, BESTELL}) {
        Dbs().CreateTable(*m_database->config.BuildDataBaseDescription(25).FindTable(table));
        Dbs().InsertRecord(table, MakeRecord({{BEST_H::B_SATZID, "00001"}}));
        QVERIFY(ConvertTable(Dbs(), table, false));
        QCOMPARE(Column(Dbs(), table, BEST_H::B_USER), GetCurrentUserName());
    }
    // As text "9" would be higher than "10", so the expected "10" shows that the versions are not
    // compared letter by letter.
    for (const QString& version : QStringList{"9", "10"})
        Dbs().InsertRecord(
            DOKU, MakeRecord({{DOKU::D_SPRACH, "DE"}, {DOKU::D_NR, "manual"}, {DOKU::D_VER, version}}));
    Dbs().CreateTable(*m_database->config.BuildDataBaseDescription(31).FindTable(NOTIZ));
    for (const QString& type : QStringList{"K", "M"})
        Dbs().InsertRecord(
            NOTIZ, MakeRecord({{NOTIZ::N_SPRACH, "DE"}, {NOTIZ::N_TYP, type}, {NOTIZ::N_KVARI, "manual"}}));
    QVERIFY(ConvertTable(Dbs(), NOTIZ, false));
    // The two notes differ only in N_TYP, and just the first of them gets a document version.
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_DVER), "10|");

    // Two positions with the same material
    for (const QString& position : QStringList{"1", "2"})
        Dbs().InsertRecord(
            KATALOG,
            MakeRecord({{KATALOG::K_VARI, "A"}, {KATALOG::K_LFDNR, position}, {KATALOG::K_MATNR, "m"}}));
    // D_KLFDNR names a position of the assembly, from which the import finds the material; the row
    // without a position gets none. Both positions lead to "m" with the same D_LFDNR, and still
    // neither row may push out the other.
    WritePart(DOKULINK, "<Record D_KVARI='A' D_KLFDNR='' D_LFDNR='1' D_NR='of A'/>"
                        "<Record D_KVARI='A' D_KLFDNR='1' D_LFDNR='1' D_NR='one'/>"
                        "<Record D_KVARI='A' D_KLFDNR='2' D_LFDNR='1' D_NR='two'/>");
    ImportTableFromXml(Dbs(), DOKULINK, Folder());
    QCOMPARE(Column(Dbs(), DOKULINK, DOKULINK::D_MATNR), "|m|m");
    QCOMPARE(Column(Dbs(), DOKULINK, DOKULINK::D_NR), "of A|one|two");
}

// The user's own tables have any names: "PREISE1" is also what the first part of PREISE would be called, and
// "PREISE11" the eleventh.
void TTableXmlTest::TablesWithSimilarNamesStayApart()
{
    const QStringList tables = {PREISE, "PREISE1", "PREISE11"};
    // Changed as a copy and then written back, so the loop below fetches the description again to
    // find the new tables.
    TArvDataBaseDescription description = *m_database->config.GetDataBaseDescription();
    for (const QString& table : tables.mid(1)) {
        description.AddTable(TArvDataBaseTable(table, {}, true));
        description.AddField(table, TArvDataBaseField(PREISE::P_MATNR, 20, TDataType::Text));
    }
    m_database->config.WriteDataBaseDescription(description);
    for (const QString& table : tables) {
        Dbs().CreateTables(*m_database->config.GetDataBaseDescription(), {table});
        Dbs().InsertRecord(table, MakeRecord({{PREISE::P_MATNR, "of " + table}}));
    }
    // All tables are exported before the first is imported, so a file overwritten by a table with
    // a similar name would show up as wrong rows.
    for (const QString& table : tables)
        QVERIFY(ExportTableToXml(Dbs(), table, Folder()));
    for (const QString& table : tables) {
        ImportTableFromXml(Dbs(), table, Folder());
        QCOMPARE(Column(Dbs(), table, PREISE::P_MATNR), "of " + table);
    }
    DeleteTableFiles(*m_database->config.GetDataBaseDescription(), Folder());
    QVERIFY(QDir(Folder()).isEmpty());
}

void TTableXmlTest::LeavesTheTableWhenTheImportFails_data()
{
    QTest::addColumn<QByteArray>("record");
    QTest::addColumn<QString>("named");  // in the error; without it, the user cancels
    // Without a name to look for, the progress function of the test stops the import.
    QTest::newRow("cancelled") << QByteArray("<Record P_IMAGES='2'/>") << QString();
    QTest::newRow("damaged") << QByteArray("<Record P_IMAGES='2'") << "part.xml";
    QTest::newRow("missing blob") << QByteArray("<Record P_DATA.blob='none'/>") << "none";
    // The file has 1001 bytes, one more than the maxBlobSize set by init.
    QTest::newRow("blob too long") << QByteArray("<Record P_DATA.blob='long'/>") << "long";
    QTest::newRow("blob outside") << QByteArray("<Record P_DATA.blob='..\\secret'/>") << "secret";
    QTest::newRow("link to outside") << QByteArray("<Record P_DATA.blob='link'/>") << "link";
}

void TTableXmlTest::LeavesTheTableWhenTheImportFails()
{
    QFETCH(QByteArray, record);
    QFETCH(QString, named);
    Dbs().InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "old"}}));
    // The first record is good, so the import has already met a valid row when it fails, and "old"
    // must still be the only row afterwards.
    WritePart(POOL, "<Record P_IMAGES='1'/>" + record);
    WriteTextToFile(Folder("secret"), "secret");
    WriteTextToFile(Folder() + "/long", QByteArray(1001, 'x'));
    QVERIFY(QFile::link(Folder("secret"), Folder() + "/link"));
    const auto progress = [&](int current, int, const QString&) { return !named.isEmpty() || current < 2; };
    // A cancelled import returns false, and a failed one throws an error that names the file. Each
    // branch also checks that it was the expected one.
    try {
        QVERIFY(!ImportTableFromXml(Dbs(), POOL, Folder(), {.progress = progress}));
        QVERIFY(named.isEmpty());
    } catch (const NqException& error) {
        QVERIFY2(!named.isEmpty() && error.Text().contains(named), error.what());
    }
    QCOMPARE(Column(Dbs(), POOL, POOL::P_IMAGES), "old");
    // This page is well-formed but names no parts. It has to be an error, because reading it as an
    // export without rows would empty the table.
    WriteTextToFile(Folder() + "/POOL.xml", "<html><body>404</body></html>");
    QVERIFY_THROWS_EXCEPTION(NqException, ImportTableFromXml(Dbs(), POOL, Folder()));
    QCOMPARE(Column(Dbs(), POOL, POOL::P_IMAGES), "old");
}

void TTableXmlTest::WritesNoIndexWhenStopped()
{
    TScriptedPrompts prompts;
    AddPrices(3);
    const QString index = Folder() + "/PREISE.XML";
    QVERIFY(ExportTableToXml(Dbs(), PREISE, Folder()) && SafeFileExists(index));
    // Stopped at its first progress call, the export must also remove the index of the export
    // before, which would otherwise describe a set of files that is no longer whole.
    QVERIFY(!ExportTableToXml(Dbs(), PREISE, Folder(), {.progress = [](auto&&...) { return false; }}));
    QVERIFY(!SafeFileExists(index));

    // The next block comes after the table was emptied.
    Dbs().EmptyTable(PREISE);
    AddPrices(10'001);
    // Emptying the table at the first progress call leaves the reader with the block it already
    // has, and fewer rows than the 10,001 expected arrive.
    const auto empty = [this](int current, int, const QString&) {
        if (current == 1)
            Dbs().EmptyTable(PREISE);
        return true;
    };
    QStringList messages;
    prompts.Answer(PromptCancel);
    QVERIFY(!ExportTableToXml(Dbs(), PREISE, Folder(),
                              {.confirm = true, .messages = &messages, .progress = empty}));
    // What the user is asked and what is returned in messages have to be the same texts.
    QCOMPARE(prompts.TakeTexts(), messages);
    QVERIFY(messages.value(0).contains("10001") && !SafeFileExists(index));
}

void TTableXmlTest::ConvertsATable()
{
    TScriptedPrompts prompts;
    // A newly created database matches its description in every table. Without this, a match after
    // a conversion would prove little.
    for (const TArvDataBaseTable& table : m_database->config.GetDataBaseDescription()->tables)
        QVERIFY2(TableMatchesDescription(Dbs(), table.Name()), qPrintable(table.Name()));
    MakeOldNotes();
    QVERIFY(!TableMatchesDescription(Dbs(), NOTIZ) && !HasAllKeyFields(Dbs(), NOTIZ));

    QVERIFY(ConvertTable(Dbs(), NOTIZ, true));
    QVERIFY(prompts.TakeTexts().value(0).endsWith(NOTIZ));
    QVERIFY(TableMatchesDescription(Dbs(), NOTIZ));
    // MakeOldNotes has switched ImportMode off, so the conversion itself has to see to it that the
    // old stamps stay.
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::T_STAMP), "1|1");
    QCOMPARE(Dbs().ReadBlob(NOTIZ, {{NOTIZ::N_KVARI, "B"}}, NOTIZ::N_ATTACH), "of B");

    // A table that doesn't exist at all is created empty by the conversion.
    Dbs().OpenSqlQuery("drop table preise");
    QVERIFY(ConvertTable(Dbs(), PREISE, false) && Dbs().IsTableEmpty(PREISE));
}

void TTableXmlTest::MakesRoomForLongNotesAndKeepsIt()
{
    // Changes the type of N_TEXT in the configuration, announces the change and converts the table
    // to it.
    const auto convertFor = [this](TDataType type) {
        m_database->config.WriteInteger("DATABASE\\TABLES\\NOTIZ\\Felder\\N_TEXT\\Typ", int(type));
        m_database->config.NotifyChanged();
        return ConvertTable(Dbs(), NOTIZ, false);
    };
    const QString text(2000, u'x');
    QVERIFY(convertFor(TDataType::LongText));
    Dbs().InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, text}}));
    // Going back to the shorter type must not cut the 2000 characters.
    QVERIFY(convertFor(TDataType::Text));
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_TEXT), text);
}

// A later catalogue asks for shorter fields and knows fewer, and a missing one makes the table be built anew.
void TTableXmlTest::LosesNothingToASmallerDescription()
{
    TArvDataBaseTable large = *m_database->config.GetDataBaseDescription()->FindTable(NOTIZ);
    large.fields.Find(NOTIZ::N_KVARI)->SetLength(60);
    large.fields.Add(TArvDataBaseField("N_OWN", 90));
    Dbs().CreateTable(large);
    const QString assembly(60, u'k');
    const QString own(90, u'o');
    Dbs().InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, assembly}, {"N_OWN", own}}));
    // A table that is larger than described still counts as matching; longer and additional fields
    // are no reason to convert.
    QVERIFY(TableMatchesDescription(Dbs(), NOTIZ));

    // Only a field that is lacking forces the conversion, which then has to carry over the length
    // of 60 and the unknown N_OWN.
    Dbs().OpenSqlQuery("alter table notiz drop column n_category");
    Dbs().Reconnect();
    QVERIFY(ConvertTable(Dbs(), NOTIZ, false));
    QVERIFY(TableMatchesDescription(Dbs(), NOTIZ));
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_KVARI), assembly);
    QCOMPARE(Column(Dbs(), NOTIZ, "N_OWN"), own);
}

// The conversion breaks at different steps: creating the table, copying a blob, inserting a row
// whose key exists, and committing.
void TTableXmlTest::KeepsATableThatCannotBeConverted_data()
{
    QTest::addColumn<QString>("failure");
    for (const QString& failure : QStringList{"CreateTable NOTIZ", "blob", "equal keys", "Commit"})
        QTest::newRow(qPrintable(failure)) << failure;
}

void TTableXmlTest::KeepsATableThatCannotBeConverted()
{
    QFETCH(QString, failure);
    TScriptedPrompts prompts;
    MakeOldNotes();
    // Only a table without its key accepts a second "A". The converted table has the key again and
    // refuses that row.
    if (failure == "equal keys") {
        MakeOldNotes(false);
        Dbs().InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, "A"}}));
    }
    const QString before = Column(Dbs(), NOTIZ, NOTIZ::N_KVARI);
    m_spy.failing = failure;
    // Lowered only after the old notes are written: "of A" has four bytes and no longer fits into
    // a limit of one.
    m_spy.maxBlobSize = failure == "blob" ? 1 : 1000;

    QVERIFY(!ConvertTable(Dbs(), NOTIZ, false));
    QVERIFY(prompts.TakeTexts().value(0).contains(NOTIZ));
    Dbs().Reconnect();
    // After a new connection the table still has its old structure, rows and blob, so nothing of
    // the broken conversion was kept.
    QVERIFY(!TableMatchesDescription(Dbs(), NOTIZ));
    QCOMPARE(Column(Dbs(), NOTIZ, NOTIZ::N_KVARI), before);
    QCOMPARE(Dbs().ReadBlob(NOTIZ, {{NOTIZ::N_KVARI, "A"}}, NOTIZ::N_ATTACH), "of A");
}

void TTableXmlTest::AsksWhetherToCreateAgain()
{
    TScriptedPrompts prompts;
    m_spy.failing = "CreateTable MAT";
    prompts.Answer(PromptRetry);
    prompts.Answer(PromptAbort);
    QVERIFY(!CreateDataBaseWithRetry(Dbs(), 41));
    // The first failure is answered with retry, the second with abort, which makes two messages.
    QCOMPARE(prompts.TakeTexts().filter("CreateTable MAT failed").size(), 2);
    // Creating MAT would still fail here, so success shows that only the tables in the list are
    // created.
    QVERIFY(CreateDataBaseWithRetry(Dbs(), 41, {NOTIZ}));
}

ORVANE_TEST(TTableXmlTest)
#include "table_xml_test.moc"
