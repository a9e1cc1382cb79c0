/*
 * Runs the Apollo engine on real files in a temporary folder: tables in .DBF, long texts and blobs
 * in .DBT, and indexes in .NTX. Python scripts play the other program, once reading what the
 * engine wrote and once writing what it must read. The remaining tests cover text coding,
 * searching, deleting, transactions, settings and damaged files. Each test makes its own
 * TApolloCatalogue, which is connected when its constructor ends, so no files are shared between
 * tests.
 */
#include "old_drivers/apollo_engine.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "old_drivers/old_drivers_keys.h"
#include "support/python_script.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <random>

namespace {

// The settings are written before Connect, so the engine finds its data folder in the temporary
// one.
struct TApolloCatalogue
{
    explicit TApolloCatalogue(bool isHex = false)
    {
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        config.Write(keys::ApolloDataFolder, folder.path());
        config.Write(keys::ApolloHexConvert, isHex);
        engine.Connect({}, false);
    }

    // The table must be in the configuration's description, because the result of FindTable is
    // used without a check. The null pointer means that no list of warnings is wanted.
    void Create(const QString& table)
    {
        engine.CreateTable(*config.GetDataBaseDescription()->FindTable(table), nullptr);
    }

    // The order of the members matters: the engine is built from the configuration, and both are
    // destroyed before the folder is deleted.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbsDataBaseApollo engine = TArvDbsDataBaseApollo(config);
};

// Reads from the query's current row to its end. The query is taken by value and used up, so
// callers hand over a temporary or move theirs in.
QStringList Values(TArvDbsQuery query, const QString& field)
{
    QStringList values;
    for (; !query.Eof(); query.Next())
        values += query.ReadQueryField(field);
    return values;
}

// N_TYP is left out, which is why a full key for such a row has to give it as an empty text.
TArvRecord Note(const QString& assembly, const QString& text)
{
    return MakeRecord({{NOTIZ::N_SPRACH, "DE"}, {NOTIZ::N_KVARI, assembly}, {NOTIZ::N_TITEL, text}});
}

// The values are dropped because only an error matters to the caller. Reading each blob as well
// takes the engine beyond the rows of the table.
void ReadAllNotes(TArvDbsDataBaseApollo& engine)
{
    for (TArvDbsQuery notes = engine.OpenTable(NOTIZ, {}, 0); !notes.Eof(); notes.Next())
        engine.ReadBlob(NOTIZ,
                        {{NOTIZ::N_SPRACH, "DE"}, {NOTIZ::N_KVARI, notes.ReadQueryField(NOTIZ::N_KVARI)}},
                        NOTIZ::N_ATTACH);
}

}  // namespace

class TApolloEngineTest : public QObject
{
    Q_OBJECT

private slots:
    void OtherProgramsReadItsFiles();
    void ReadsTheFilesOfOtherPrograms();
    void CodesTexts();
    void FindsRowsByTheirIndexesOnly();
    void PacksAfterAHundredDeletions();
    void KeepsWhatATransactionHasWritten();
    void TellsWhichIndexesItCannotMake();
    void MovesTheFolderOfOlderProjects();
    void SurvivesDamagedFiles();
};

void TApolloEngineTest::OtherProgramsReadItsFiles()
{
    TApolloCatalogue catalogue;
    TArvDataBaseTable table("TEXTE");
    table.fields.Add({"NAME", 24});
    // A width of 300 is more than one length byte can hold, so the upper part must be stored where
    // other programs look for it.
    table.fields.Add({"LONG", 300});
    table.fields.Add({"MEMO", 10, TDataType::LongText});
    table.fields.Add({"KIND", 100});
    // The indexes are numbered in this order and become TEXTE1.NTX and TEXTE2.NTX.
    table.userIndexes = {{.fields = {"NAME"}}, {.fields = {"KIND", "NAME"}}};
    catalogue.engine.CreateTable(table, nullptr);
    catalogue.engine.StartTransaction();
    // 7 and 3000 have no common divisor, so i * 7 % 3000 gives each number from 0 to 2999 once,
    // but out of order. Row 1 is "Öl 7", which the script checks. The memos are 0 to 899
    // characters long, so there are empty ones and some longer than a block of 512 bytes.
    for (int i = 0; i < 3000; ++i)  // the index gets three levels
        catalogue.engine.InsertRecord("TEXTE", MakeRecord({{"NAME", "Öl " + QString::number(i * 7 % 3000)},
                                                           {"LONG", QString(300, u'x')},
                                                           {"KIND", QString::number(i % 2)},
                                                           {"MEMO", QString(i % 900, u'ß')}}));
    catalogue.engine.Commit();
    // An index must list the record numbers in the byte order of the padded keys. Names are
    // unique, so there is just one right order, and comparing with the whole range also finds
    // missing or doubled rows.
    QVERIFY(RunPython(catalogue.folder.path(), R"(
import subprocess
from dbfread import DBF

def run(*command):
    return subprocess.run(command, capture_output=True, check=True).stdout.decode('cp1252').splitlines()

rows = list(DBF('TEXTE.DBF', encoding='cp1252'))
assert len(rows) == 3000
assert rows[1]['NAME'] == 'Öl 7' and rows[1]['LONG'] == 'x' * 300
assert all((row['MEMO'] or '') == 'ß' * (i % 900) for i, row in enumerate(rows))
assert run('dbf_dump', '--fields', 'NAME', 'TEXTE.DBF') == [row['NAME'] for row in rows]
for file, fields in ('TEXTE1.NTX', {'NAME': 24}), ('TEXTE2.NTX', {'KIND': 100, 'NAME': 24}):
    def key(number):
        return ''.join(rows[number - 1][name].ljust(width) for name, width in fields.items()).encode('cp1252')
    numbers = [int(line.split()[-1]) for line in run('index_dump', '--type', 'char', file, 'NAME')]
    assert numbers == sorted(range(1, 3001), key=key)
)"));
}

void TApolloEngineTest::ReadsTheFilesOfOtherPrograms()
{
    TApolloCatalogue catalogue;
    // The table is written after the engine has connected, under a name in small letters and
    // without an index file.
    QVERIFY(RunPython(catalogue.folder.path(), R"(
import dbf
notes = dbf.Table('notiz.dbf', 'N_KVARI C(24); N_TEXT M; N_ATTACH M; N_ZAHL N(6,2); N_TAG D', dbf_type='db3',
                  codepage='cp1252')
notes.open(dbf.READ_WRITE)
notes.append(('4711', 'Dichtung prüfen' * 100, 'a\x1ab' * 1000, 1.5, dbf.Date(2001, 2, 3)))
notes.append(('4712', None, None, None, None))
notes.append(('4713', 'gelöscht', None, None, None))
dbf.delete(notes[2])
notes.close()
)"));
    TArvDbsQuery query = catalogue.engine.OpenTable(NOTIZ, {}, 0);
    // The third row is marked as deleted but still in the file, and it must not be counted.
    QCOMPARE(query.GetQueryRecordCount(), 2);
    QCOMPARE(query.ReadQueryField(NOTIZ::N_TEXT), QString("Dichtung prüfen").repeated(100));
    // The byte 1A marks the end of a memo in this format, yet single ones inside the blob must be
    // read as data. The literal is split because \x1ab would be taken as one escape.
    QCOMPARE(catalogue.engine.ReadBlob(NOTIZ, {{NOTIZ::N_KVARI, "4711"}}, NOTIZ::N_ATTACH),
             QByteArray("a\x1a"
                        "b")
                 .repeated(1000));
    QCOMPARE(query.ReadQueryField("N_ZAHL"), "1.50");
    QCOMPARE(query.ReadQueryField("N_TAG"), "20010203");
    QCOMPARE(Values(std::move(query), NOTIZ::N_KVARI), QStringList({"4711", "4712"}));
}

void TApolloEngineTest::CodesTexts()
{
    const TApolloCoding utf8 = {true, TNqPersistStringType::pstUTF8String};
    // The trailing blank is dropped before coding, and the two UTF-8 bytes of Ä become four hex
    // digits.
    QCOMPARE(utf8.EncodeValue("Ä "), "C384");
    // Small hex digits are accepted, and an odd digit at the end is ignored.
    QCOMPARE(utf8.DecodeValue("c3a4F"), "ä");
    // G is no hex digit and counts as 0, so G4 becomes the byte 04.
    QCOMPARE(utf8.DecodeValue("C3G4"), Utf8ToWide("\xc3\x04"));
    QCOMPARE((TApolloCoding{true, TNqPersistStringType::pstString}.EncodeValue("Ä")), "C4");
    QCOMPARE(TApolloCoding().EncodeValue("Ä"), "\xc4");

    TApolloCatalogue catalogue(true);
    catalogue.Create(MAT);
    const int length = catalogue.config.GetDataBaseDescription()->FindField(MAT, MAT::M_MATNR)->Length();
    // With hex coding each byte takes two characters, so the column in the file is twice as wide.
    // GetFieldInfo still reports the width from the description.
    QCOMPARE(TDbfFile(catalogue.folder.filePath("MAT.DBF")).FindField(MAT::M_MATNR)->length, 2 * length);
    QCOMPARE(catalogue.engine.GetFieldInfo(MAT, MAT::M_MATNR)->length, length);
}

void TApolloEngineTest::FindsRowsByTheirIndexesOnly()
{
    TApolloCatalogue catalogue;
    TArvDbsDataBaseApollo& engine = catalogue.engine;
    catalogue.Create(KATALOG);
    for (const QString& version :
         QStringList{"b", "Ü", "A", ""})  // these begin with bytes above the capital letters
        engine.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "P"}, {KATALOG::K_VER, version}}));
    engine.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "P1"}}));
    // The rows come in the index's byte order, not as inserted: A is 41, b is 62 and Ü is DC. P1
    // must stay out although it begins with P.
    QCOMPARE(Values(engine.OpenQuery(KATALOG, {{KATALOG::K_VARI, "P"}}, {}), KATALOG::K_VER),
             QStringList({"", "A", "b", "Ü"}));
    // Without a fitting index the engine refuses the query instead of searching the whole table.
    QCOMPARE(ErrorOf([&] {
                 engine.OpenQuery(KATALOG, {{KATALOG::K_VER, "A"}}, {});
             }),
             "Es konnte kein gültiger Index gefunden werden");
    QCOMPARE(ErrorOf([&] {
                 engine.OpenQuery(KATALOG, {{KATALOG::K_VARI, "P"}}, {KATALOG::K_MATNR});
             }),
             "Für Sortierung und Feldauswahl kann kein gültiger Index gefunden werden");
    QVERIFY(ErrorOf([&] { engine.CreateAbfrageSql({}); }).startsWith("CreateAbfrageSql in APOLLO"));
}

void TApolloEngineTest::PacksAfterAHundredDeletions()
{
    TApolloCatalogue catalogue;
    TArvDbsDataBaseApollo& engine = catalogue.engine;
    catalogue.Create(NOTIZ);
    engine.StartTransaction();
    // Rows 0 to 98 are "alt" and rows 99 to 102 are "neu", so the deletion by "a*" stops one short
    // of a hundred.
    for (int i = 0; i < 103; ++i)
        engine.InsertRecord(NOTIZ, Note(QString::number(i), i < 99 ? QString("alt") : QString("neu")));
    engine.Commit();
    TArvDbsQuery before = engine.OpenTable(NOTIZ, {}, 0);
    engine.DeleteRecordsLike(NOTIZ, {{NOTIZ::N_TITEL, "a*"}});
    // Deleted rows are only marked so far, and GetTableRecordCount still includes them.
    QCOMPARE(engine.GetTableRecordCount(NOTIZ), 103);
    const auto remove = [&](const QString& assembly) {
        engine.DeleteRecords(NOTIZ,
                             {{NOTIZ::N_SPRACH, "DE"}, {NOTIZ::N_TYP, ""}, {NOTIZ::N_KVARI, assembly}});
    };
    // This is the hundredth deletion. The table is packed, and 103 - 100 = 3 rows are left.
    remove("99");
    QCOMPARE(engine.GetTableRecordCount(NOTIZ), 3);
    // The next deletion packs at once, without waiting for another hundred.
    remove("100");
    QCOMPARE(engine.GetTableRecordCount(NOTIZ), 2);
    QCOMPARE(Values(engine.OpenTable(NOTIZ, {}, 0), NOTIZ::N_KVARI), QStringList({"101", "102"}));
    QCOMPARE(before.GetQueryRecordCount(), 103);  // its rows were read before
    // EmptyTable only marks the rows here. They leave the file with CheckTable.
    engine.EmptyTable(NOTIZ);
    QCOMPARE(engine.GetTableRecordCount(NOTIZ), 2);
    engine.CheckTable(NOTIZ);
    QCOMPARE(engine.GetTableRecordCount(NOTIZ), 0);
}

void TApolloEngineTest::KeepsWhatATransactionHasWritten()
{
    TApolloCatalogue catalogue;
    catalogue.Create(NOTIZ);
    catalogue.engine.StartTransaction();
    catalogue.engine.InsertRecord(NOTIZ, Note("1", "bleibt"));
    // Rollback takes nothing back in this engine, so the inserted row is still there.
    catalogue.engine.Rollback();
    QCOMPARE(Values(catalogue.engine.OpenTable(NOTIZ, {}, 0), NOTIZ::N_TITEL), {"bleibt"});
}

void TApolloEngineTest::TellsWhichIndexesItCannotMake()
{
    TApolloCatalogue catalogue;
    TArvDataBaseTable table("TEXTE");
    table.fields.Add({"A", 300});
    table.fields.Add({"B", 10});
    table.userIndexes = {{.fields = {"A"}}, {.fields = {"A", "B"}, .isNotLocal = true}, {.fields = {"B"}}};
    QStringList warnings;
    catalogue.engine.CreateTable(table, &warnings);
    // The warning is for the first index, whose key of 300 characters is too wide. The second one
    // has the same wide field, but isNotLocal leaves it out without a warning.
    QCOMPARE(warnings.size(), 1);
    QCOMPARE(catalogue.engine.ListIndexFields("TEXTE"), QList<QStringList>{{"B"}});
    // The failed index keeps its number 1 and the one left out gets none, so the index on B is
    // number 2.
    QVERIFY(SafeFileExists(catalogue.folder.filePath("TEXTE2.NTX")));

    // A table that the format can't hold does not replace the old one.
    table.fields.Add({"ELEVENCHARS", 10});
    // A field name in a DBF has room for ten characters, and this one has eleven.
    QVERIFY(ErrorOf([&] { catalogue.engine.CreateTable(table, nullptr); }).contains("ELEVENCHARS"));
    QCOMPARE(catalogue.engine.GetColumns("TEXTE").size(), 2u);
}

void TApolloEngineTest::MovesTheFolderOfOlderProjects()
{
    TApolloCatalogue catalogue;
    TArvConfig& config = catalogue.config;
    config.DeleteKey(keys::ApolloFolder.key);
    const QString folder = catalogue.folder.filePath("Alt");
    config.Write(keys::ApolloFolder, folder);
    // Connecting again moves the older setting: the one folder goes into both newer settings, and
    // the older one is emptied.
    catalogue.engine.Connect({}, false);
    QCOMPARE(config.ReadString(keys::ApolloFolder.key), "");
    QCOMPARE(config.Read(keys::ApolloDataFolder), folder);
    QCOMPARE(config.Read(keys::ApolloLocalFolder), folder);
}

// One byte or the end is missing or wrong. Whatever is read then is a row or a clear error.
void TApolloEngineTest::SurvivesDamagedFiles()
{
    TApolloCatalogue catalogue;
    TArvDbsDataBaseApollo& engine = catalogue.engine;
    catalogue.Create(NOTIZ);
    engine.StartTransaction();
    // The blobs are 0 to 540 bytes long and consist of the byte that ends a memo.
    for (int i = 0; i < 10; ++i)
        engine.InsertRecordWithBlob(NOTIZ, Note(QString::number(i), "Titel"), NOTIZ::N_ATTACH,
                                    QByteArray(i * 60, '\x1a'));
    engine.Commit();
    engine.Disconnect();

    // The fixed seed gives the same damage in each run. Another call of random() would change all
    // damage after it.
    std::mt19937 random(7);
    int errors = 0;
    for (const QString& name : QStringList{"NOTIZ.DBF", "NOTIZ.DBT", "NOTIZ1.NTX"}) {
        const QString path = catalogue.folder.filePath(name);
        const QByteArray sound = TSourceFile(path).readAll();
        for (int i = 0; i < 200; ++i) {
            QByteArray damaged = sound;
            // Every second time near the beginning, where the most important bytes are
            const auto place = qsizetype(random() % uint(i % 2 ? sound.size() : 700));
            // A tenth of the rounds cut the file off, and the others replace one byte. Even rounds
            // pick a place below 700, so a file must have at least 700 bytes or the place would
            // lie outside it.
            if (i % 10 == 0)
                damaged.truncate(place);
            else
                damaged[place] = char(random());
            QFile(path).remove();
            QFile file(path);
            QVERIFY(file.open(QFile::WriteOnly) && file.write(damaged) == damaged.size());
            file.close();
            // A new connection makes the engine start from the damaged file.
            engine.Connect({}, false);
            // Ten rounds per file also insert a row, so that writing meets damage too.
            const QString error = ErrorOf([&] {
                ReadAllNotes(engine);
                if (i % 20 == 1)
                    engine.InsertRecord(NOTIZ, Note("31", "Titel"));
            });
            errors += !error.isEmpty();
            engine.Disconnect();
        }
        // The sound bytes go back before the next file has its turn.
        WriteTextToFile(path, sound);
    }
    // Of the 600 rounds 60 cut a file off, so more than 60 errors show that changed bytes are
    // noticed as well.
    QVERIFY(errors > 60);
}

ORVANE_TEST(TApolloEngineTest)
#include "apollo_engine_test.moc"
