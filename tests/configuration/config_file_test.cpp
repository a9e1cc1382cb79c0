/*
 * Checks how settings are stored in an XML project file: the exact bytes, what is accepted from
 * other writers, and what survives concurrent, killed or failing writes. The tests work on one
 * file name in a temporary folder, and init removes the file before each of them. Values are
 * written through TArvConfigXMLFast and read back from the same object, from a fresh one that has
 * to load the file, or as raw bytes. Child processes and second objects play the part of other
 * programs that change the file in between.
 */
#include "configuration/config_file.h"

#include "foundation/system/errors.h"
#include "support/child_process.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QRandomGenerator>
#include <csignal>

namespace {

// A file that is missing or can't be opened gives an empty array, just as an empty file does.
QByteArray ReadBytes(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Puts bytes on the disk past the class under test. The flush has to come before the time is set,
// as a later write would renew it.
void WriteBytes(const QString& fileName, const QByteArray& bytes)
{
    QFile file(fileName);
    QVERIFY(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush());
    file.setFileTime(QDateTime::currentDateTime().addDays(-1),
                     QFile::FileModificationTime);  // no writer to wait for
}

}  // namespace

class TConfigFileTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void WritesTheAgreedBytes();
    void ReadsWhatOthersWrote();
    void ListItemsComeBack_data();
    void ListItemsComeBack();
    void AnyTreeComesBack();
    void RefusesKeysThatBreakTheFile_data();
    void RefusesKeysThatBreakTheFile();
    void TwoProcessesLoseNothing();
    void KilledWriterLeavesWholeFile();
    void DamagedFileIsNeverWritten();
    void BatchWritesOnceAndKeepsForeignChanges();
    void WritesWhatOthersHaveJustChanged();
    void KeepsTheProjectBeforeTheLastChange();
    void StoresPathsAndTextsOfLanguages();

private:
    QTemporaryDir m_folder;
    QString m_fileName;
};

void TConfigFileTest::init()
{
    m_fileName = m_folder.filePath("Arv.nqk");
    QFile::remove(m_fileName);
}

void TConfigFileTest::WritesTheAgreedBytes()
{
    TArvConfigXMLFast file(m_fileName);
    file.WriteString("VIEWER\\Titel", "Größe <1> & \"2\"\r\nneu");
    file.WriteAttribute("VIEWER\\Titel", "NqSP", "a\tb");
    file.WriteBool("VIEWER\\Leer\\Flag", false);
    // The first letter of a text is its type: s for strings, b for Booleans, while attributes have
    // none. Line breaks and tabs within values become character references, because an XML parser
    // would otherwise normalise them. The missing parent "Leer" is created on the way, and no line
    // break follows the last tag.
    QCOMPARE(ReadBytes(m_fileName),
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
             "<TELLMAR Version=\"1.1\">\r\n"
             "<VIEWER>\r\n"
             "<Titel NqSP=\"a&#x09;b\">sGröße &lt;1&gt; &amp; &quot;2&quot;&#x0D;&#x0A;neu</Titel>\r\n"
             "<Leer>\r\n"
             "<Flag>bFalse</Flag>\r\n"
             "</Leer>\r\n"
             "</VIEWER>\r\n"
             "</TELLMAR>");
}

void TConfigFileTest::ReadsWhatOthersWrote()
{
    // Nothing here looks like our own output: a byte order mark, another root name, a comment,
    // plain line feeds, a key that occurs twice and text beside child elements.
    WriteBytes(m_fileName,
               "\xEF\xBB\xBF<?xml version=\"1.0\"?>\n<!-- note --><ANY>\n  <A>\n    <N>i12</N><N>i13</N>\n"
               "    <T>\nsone\ntwo\n</T><B>bfalse</B><X>i1x</X>s&amp; &lt;<![CDATA[no]]></A>\n</ANY>\n");
    const TArvConfigXMLFast file(m_fileName);
    // Of two keys with the same name, the first one counts.
    QCOMPARE(file.ReadInteger("A\\N"), 12);
    // The line breaks before the type letter and at the end are dropped, the one inside comes back
    // as CR LF.
    QCOMPARE(file.ReadString("A\\T"), "one\r\ntwo");
    // Only the spelling with a capital, "bFalse", is what we write for false; "bfalse" reads as
    // true.
    QCOMPARE(file.ReadBool("A\\B"), true);
    // The default is returned for a number that can't be parsed, and below for a value whose type
    // letter doesn't fit.
    QCOMPARE(file.ReadInteger("A\\X", 7), 7);
    QCOMPARE(file.ReadString("A\\N", "other type"), "other type");
    // A backslash at the end addresses A itself. Its text is found behind the children, without
    // the CDATA section.
    QCOMPARE(file.ReadString("A\\"), "& <");
    QCOMPARE(file.ReadSubKeyNames("A"), QStringList({"N", "N", "T", "B", "X"}));
    QVERIFY(!file.KeyExists("\\A") && !file.KeyExists("a"));
    QCOMPARE(file.GetVersion(), 1.0);
}

void TConfigFileTest::ListItemsComeBack_data()
{
    QTest::addColumn<QStringList>("items");
    QTest::addColumn<QString>("stored");

    // Each item starts with its own s, and | separates them. A | inside an item becomes #007C and
    // a # becomes #0023, so "a|b" is stored as sa#007Cb and "#1" as s#00231.
    QTest::newRow("separators") << QStringList{"a|b", "#1", ""} << "lsa#007Cb|s#00231|s";
    QTest::newRow("looks like a code") << QStringList{"#12G4"} << "ls#002312G4";
    // A list without items is a bare "l", whereas one empty item would give "ls".
    QTest::newRow("empty") << QStringList{} << "l";
}

void TConfigFileTest::ListItemsComeBack()
{
    QFETCH(const QStringList, items);
    TArvConfigXMLFast file(m_fileName);
    file.WriteStringList("L", items);
    QTEST(file.FindRaw("L").value_or(""), "stored");
    QCOMPARE(file.ReadStringList("L"), items);
}

void TConfigFileTest::AnyTreeComesBack()
{
    // The fixed seed gives the same tree in each run, so a failure can be repeated.
    QRandomGenerator random(7);
    const QStringList characters = {"a", "Z", "9", "ß",  "€", "<",  ">", "&",    "\"",
                                    "'", "|", "#", "\\", " ", "\t", "=", "\r\n", "😀"};
    QMap<QString, QString> expected;
    {
        TArvConfigXMLFast file(m_fileName);
        // Collects all writes of the loop until Commit, so the file isn't written anew for each of
        // them.
        TUpdateGuard update(file);
        for (int i = 0; i < 500; ++i) {
            // The parts start with a letter or an underscore, since a digit in front is refused.
            // With only twenty numbers, keys repeat and parents also hold values; the map keeps
            // the last text, as the file has to.
            QString key = "K-" + QString::number(random.bounded(20));
            for (int depth = random.bounded(3); depth > 0; --depth)
                key += "\\_" + QString::number(random.bounded(20));
            // An x at both ends keeps blanks and line breaks away from the edges of the text.
            QString text = "x";
            for (int length = random.bounded(12); length > 0; --length)
                text += characters[random.bounded(int(characters.size()))];
            expected[key] = text + "x";
            file.WriteString(key, expected[key]);
            file.WriteAttribute(key, "A", expected[key]);
        }
        // XML 1.0 allows neither of the two characters. Together they come back as one blank.
        file.WriteString("Odd", "a\u0001\uFFFFb");
        update.Commit();
    }
    const TArvConfigXMLFast file(m_fileName);
    QCOMPARE(file.ReadString("Odd"), "a b");
    for (const auto& [key, text] : expected.asKeyValueRange()) {
        QCOMPARE(file.ReadString(key), text);
        QCOMPARE(file.ReadAttribute(key, "A"), text);
    }
}

void TConfigFileTest::RefusesKeysThatBreakTheFile_data()
{
    QTest::addColumn<QString>("key");
    QTest::addColumn<QString>("message");

    QTest::newRow("blank") << "A\\b c"
                           << "TArvConfigXML: Key darf keine Leerzeichen enthalten: A\\b c";
    QTest::newRow("tag") << "A<B"
                         << "TArvConfigXML: Key darf kein < Zeichen enthalten: A<B";
    QTest::newRow("entity") << "A&B"
                            << "TArvConfigXML: Key darf kein & Zeichen enthalten: A&B";
    QTest::newRow("namespace") << "A:1"
                               << "TArvConfigXML: Key darf kein : Zeichen enthalten: A:1";
    QTest::newRow("digit first") << "A\\1"
                                 << "TArvConfigXML: Key darf kein 1 Zeichen enthalten: A\\1";
    QTest::newRow("letter that XML doesn't know")
        << "Fläche_m²"
        << "TArvConfigXML: Key darf kein ² Zeichen enthalten: Fläche_m²";
    // 999 times "A\" and a final A make 1000 levels, which is too deep.
    const QString deep = QString("A\\").repeated(999) + u'A';
    QTest::newRow("deep") << deep << "TArvConfigXML: Key darf nicht so viele Ebenen enthalten: " + deep;
    QTest::newRow("empty") << "A\\\\B"
                           << "Leere Tagnamen sind nicht zulässig";
}

void TConfigFileTest::RefusesKeysThatBreakTheFile()
{
    QFETCH(const QString, key);
    TArvConfigXMLFast file(m_fileName);
    try {
        file.WriteString(key, "x");
        QFAIL("the key was written");
    } catch (const NqException& error) {
        QTEST(error.Text(), "message");
    }
    // A refused key must not even leave an empty file behind.
    QVERIFY(!QFile::exists(m_fileName));
}

void TConfigFileTest::TwoProcessesLoseNothing()
{
    // Runs in a child process with a file object of its own. The prefixes keep the keys of both
    // apart, so a write that overwrites the other's work shows as a missing key: 100 + 100 must
    // give 200.
    const auto writeKeys = [&](const QString& prefix) {
        TArvConfigXMLFast file(m_fileName);
        for (int i = 0; i < 100; ++i)
            file.WriteInteger(prefix + QString::number(i), i);
    };
    const pid_t processes[] = {StartProcess([&] { writeKeys("A"); }), StartProcess([&] { writeKeys("B"); })};
    for (const pid_t process : processes)
        QVERIFY(WaitForSuccess(process));
    QCOMPARE(TArvConfigXMLFast(m_fileName).ReadSubKeyNames({}).size(), 200);
}

void TConfigFileTest::KilledWriterLeavesWholeFile()
{
    // The long text makes each write take longer, so that a kill is more likely to hit one
    // halfway.
    TArvConfigXMLFast(m_fileName).WriteString("Filler", QString(200'000, u'x'));
    for (int round = 0; round < 40; ++round) {
        const pid_t writer = StartProcess([&] {
            TArvConfigXMLFast file(m_fileName);
            for (int i = 0;; ++i)
                file.WriteInteger("N", i);
        });
        // The delay grows from 2 to 41 ms, which moves the kill to different points of the
        // writing.
        QTest::qSleep(2 + round);
        kill(writer, SIGKILL);
        // The writer loops for ever, so it can only end by the signal.
        QVERIFY(!WaitForSuccess(writer));
        QCOMPARE(TArvConfigXMLFast(m_fileName).ReadString("Filler").size(), 200'000);
    }
}

void TConfigFileTest::DamagedFileIsNeverWritten()
{
    TScriptedPrompts prompts;
    TArvConfigXMLFast file(m_fileName);
    file.WriteString("A", "good");
    const QByteArray damaged = "<TELLMAR><A>half";
    WriteBytes(m_fileName, damaged);
    // The object still has good data in memory, but it has to look at the file before writing and
    // must not replace what it can't read.
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "new"), NqException);
    QVERIFY_EXCEPTION_THROWN(file.DeleteKey("A"), NqException);
    QVERIFY_EXCEPTION_THROWN(TArvConfigXMLFast{m_fileName}, NqException);
    QCOMPARE(ReadBytes(m_fileName), damaged);
    QCOMPARE(file.ReadString("A"), "good");
    // Well-formed, but 100,000 levels deep. It must end in an exception and not in a stack
    // overflow.
    WriteBytes(m_fileName, QByteArray("<a>").repeated(100'000) + QByteArray("</a>").repeated(100'000));
    QVERIFY_EXCEPTION_THROWN(TArvConfigXMLFast{m_fileName}, NqException);
    QVERIFY(!prompts.TakeTexts().isEmpty());
    QFile::remove(m_fileName);
    // Once the damaged file is gone, the object writes what it has in memory, so A returns
    // together with B.
    file.WriteString("B", "goes on");
    QCOMPARE(TArvConfigXMLFast(m_fileName).ReadSubKeyNames({}), QStringList({"A", "B"}));
}

void TConfigFileTest::BatchWritesOnceAndKeepsForeignChanges()
{
    TArvConfigXMLFast file(m_fileName);
    file.WriteString("Old", "1");
    const QByteArray before = ReadBytes(m_fileName);
    TUpdateGuard update(file);
    file.WriteString("Mine", "2");
    file.DeleteKey("Old");
    QCOMPARE(ReadBytes(m_fileName), before);
    // Another object may write while the batch is open. Commit then applies the batch to the
    // current file: Old goes, Foreign stays and Mine is added behind it.
    TArvConfigXMLFast(m_fileName).WriteString("Foreign", "3");
    update.Commit();
    QCOMPARE(TArvConfigXMLFast(m_fileName).ReadSubKeyNames({}), QStringList({"Foreign", "Mine"}));
}

void TConfigFileTest::WritesWhatOthersHaveJustChanged()
{
    TArvConfigXMLFast mine(m_fileName);
    TArvConfigXMLFast foreign(m_fileName);
    // The third write repeats the value that "mine" wrote first. If it were compared only with the
    // object's own memory, it would be skipped and "foreign" would stay.
    for (TArvConfigXMLFast* file : {&mine, &foreign, &mine})
        file->WriteString("A", file == &mine ? QString("mine") : "foreign");
    for (TArvConfigXMLFast* file : {&mine, &foreign, &mine})
        file->WriteAttribute("A", "N", file == &mine ? QString("mine") : "foreign");
    foreign.WriteString("B", "foreign");
    // B was added by the other object, and "mine" has to notice it in order to delete it.
    mine.DeleteKey("B");
    const TArvConfigXMLFast file(m_fileName);
    QCOMPARE(file.ReadString("A"), "mine");
    QCOMPARE(file.ReadAttribute("A", "N"), "mine");
    QVERIFY(!file.KeyExists("B"));
}

void TConfigFileTest::KeepsTheProjectBeforeTheLastChange()
{
    TArvConfigXMLFast file(m_fileName);
    file.WriteString("A", QString(600, u'1'));
    const QByteArray before = ReadBytes(m_fileName);
    file.WriteString("B", "2");
    // The copy holds the state before the write of B, so A alone.
    QCOMPARE(ReadBytes(m_folder.filePath("Arv.~nqk")), before);
    {
        const TFullDisk disk(100);
        // The failed write must change neither the copy nor the value in memory, which is still
        // "2" below.
        QVERIFY_EXCEPTION_THROWN(file.WriteString("B", "3"), NqException);
    }
    QCOMPARE(ReadBytes(m_folder.filePath("Arv.~nqk")), before);
    QCOMPARE(file.ReadString("B"), "2");
}

void TConfigFileTest::StoresPathsAndTextsOfLanguages()
{
    TArvConfigXMLFast file(m_fileName);
    const QString inside = m_folder.filePath("Docs/a.pdf");
    file.WritePath("In", inside);
    file.WritePath("Out", "/opt/a.pdf");
    // Paths below the project folder are stored relative to it and with backslashes; others stay
    // as they are.
    QCOMPARE(file.ReadString("In"), "Docs\\a.pdf");
    QCOMPARE(file.ReadPath("In"), inside);
    QCOMPARE(file.ReadPath("Out"), "/opt/a.pdf");
    // Doubled slashes and "." steps vanish, a slash at the end is kept as a backslash, and a path
    // that starts with a backslash is not touched.
    QCOMPARE(file.MakeRelativePath({}, m_folder.path() + "//Docs/./a.pdf"), "Docs\\a.pdf");
    QCOMPARE(file.MakeRelativePath({}, m_folder.path() + "/Docs/"), "Docs\\");
    QCOMPARE(file.MakeRelativePath({}, "\\Docs"), "\\Docs");

    TArvMultiSprache texts;
    texts.isFile = true;
    texts.SetText("DE", inside);
    texts.SetText("EN", "");
    file.WriteMultiSprache("ML", texts);
    // The empty English text gets no key, and the comparison below treats a missing text like an
    // empty one.
    QCOMPARE(file.ReadSubKeyNames("ML"), QStringList("DE"));
    QVERIFY(file.ReadMultiSprache("ML").IsEquivalent(texts));

    file.WriteStringList("VIEWER\\LANGUAGES", {"DE", "FR"});
    file.WriteString("Single", "M8");
    // A plain string counts for every configured language. Writing empty texts afterwards must
    // remove it as well, or it would still show through.
    QCOMPARE(file.ReadMultiSprache("Single").GetText("FR"), "M8");
    file.WriteMultiSprache("Single", {});
    QCOMPARE(file.ReadMultiSprache("Single").GetText("FR"), "");
}

ORVANE_TEST(TConfigFileTest)
#include "config_file_test.moc"
