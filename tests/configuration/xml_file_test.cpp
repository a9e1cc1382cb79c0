/*
 * Checks the configuration tree that TArvConfigXML keeps in an XML file: the stored form, shared
 * use of one file by several objects, encryption, and what happens to damaged or old files. Each
 * test starts without Test.xml, which the constructor then creates. A write is saved at once
 * unless a TUpdateGuard is open, which holds it back until Commit. Tests therefore check the
 * result in the bytes on disk or through a second object, not only in the tree that made the
 * change. Where a file is refused, its bytes must stay as they were.
 */
#include "configuration/xml_file.h"

#include "configuration/config_file.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

namespace {

const QByteArray header = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n";

// Reads past any configuration object, so a comparison sees what was really saved.
QByteArray ReadBytes(const QString& fileName) { return TSourceFile(fileName).readAll(); }

}  // namespace

class TXmlFileTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void WritesKeys();
    void BothClassesReadTheSame();
    void RefusesKeysThatBreakTheFile();
    void UntypedValuesArePlain();
    void EnciphersTheWholeFile();
    void DamagedFileIsNeverWritten();
    void MissingFileIsMadeAgain();
    void ProtectedFileIsAnError();
    void BatchesOfTwoLoseNothing();
    void DocumentIsTheCallers();
    void ConvertsOldProjects();
    void RefusesProjectsWithoutHeader();

private:
    QTemporaryDir m_folder;
    QString m_fileName;
};

void TXmlFileTest::init()
{
    m_fileName = m_folder.filePath("Test.xml");
    QFile::remove(m_fileName);
}

void TXmlFileTest::WritesKeys()
{
    TArvConfigXML file(m_fileName);
    QCOMPARE(ReadBytes(m_fileName), header + "<TELLMAR Version=\"1.1\">\r\n</TELLMAR>\r\n");
    // Either slash separates keys, and one in front is ignored. Stored values start with a type
    // letter, here l for the list and s for each string; the bar separates entries, so a bar
    // inside an entry is written as #007C.
    file.WriteStringList("\\Files/Values", {"a|b", ""});
    file.WriteAttribute("Files", "Count", "a<b");
    file.WriteInteger("Other", 5);
    QCOMPARE(ReadBytes(m_fileName), header + "<TELLMAR Version=\"1.1\">\r\n"
                                             "<Files Count=\"a&lt;b\">\r\n"
                                             "<Values>lsa#007Cb|s</Values>\r\n"
                                             "</Files>\r\n"
                                             "<Other>i5</Other>\r\n"
                                             "</TELLMAR>\r\n");
    QCOMPARE(file.ReadStringList("Files\\\\Values\\"), QStringList({"a|b", ""}));
    // Other holds an integer, so reading it as a string yields the default instead of converting
    // 5.
    QCOMPARE(file.ReadString("Other", "other type"), "other type");
    // The root's own name stands for the root, as the empty path does.
    QCOMPARE(file.ReadSubKeyNames("TELLMAR"), QStringList({"Files", "Other"}));
    // The attribute sits on Files; it is found on the way down although the rest of the path does
    // not exist.
    QVERIFY(file.PathHasAttributeValue("Files\\Missing\\Values", "Count", "a<b"));
    // Clearing takes the value but leaves the key, while DeleteKey removes the key itself, as the
    // paths below show.
    file.ClearValue("Files/Values");
    file.DeleteKey("/Other");
    QCOMPARE(TArvConfigXML(m_fileName).ReadSubKeyPaths({}), QStringList({"Files", "Files\\Values"}));
}

void TXmlFileTest::BothClassesReadTheSame()
{
    const QString text = "  <a> &amp; \"b\" 'c' | # \\ \t ß€😀\r\nd";
    const QString fastName = m_folder.filePath("Fast.cfg");
    TArvConfigXMLFast fast(fastName);
    TArvConfigXML file(m_fileName);
    for (IArvConfigNat* tree : {static_cast<IArvConfigNat*>(&fast), static_cast<IArvConfigNat*>(&file)}) {
        tree->WriteString("A\\B", text);
        // A already has the child B here; giving A a value of its own must not remove it.
        tree->WriteString("A", text);
        tree->WriteAttribute("A", "X", text);
    }
    // Each class now reads the file of the other while both writers are still alive, so the writes
    // must be on disk already and in one common format.
    const TArvConfigXMLFast readByFast(m_fileName);
    const TArvConfigXML read(fastName);
    for (const IArvConfigNat* tree :
         {static_cast<const IArvConfigNat*>(&readByFast), static_cast<const IArvConfigNat*>(&read)}) {
        QCOMPARE(tree->ReadString("A\\B"), text);
        QCOMPARE(tree->ReadString("A"), text);
        QCOMPARE(tree->ReadAttribute("A", "X"), text);
    }
}

void TXmlFileTest::RefusesKeysThatBreakTheFile()
{
    TArvConfigXML file(m_fileName);
    const QByteArray before = ReadBytes(m_fileName);
    // A blank inside or a digit in front makes no valid element name. The valid parent A must not
    // be left behind either, as the unchanged bytes prove.
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A/b c", "x"), NqException);
    QVERIFY_EXCEPTION_THROWN(file.WriteAttribute("A/1", "N", "x"), NqException);
    for (const QString& name : QStringList{"N=", "N\\M", ""})
        QVERIFY_EXCEPTION_THROWN(file.WriteAttribute("A", name, "x"), NqException);
    QCOMPARE(ReadBytes(m_fileName), before);
}

void TXmlFileTest::UntypedValuesArePlain()
{
    // The value begins with s on purpose: in a typed file that letter would be taken as the type
    // and lost.
    WriteTextToFile(m_fileName, header + "<other><Name>sieben</Name><Empty/></other>");
    TArvConfigXML file(m_fileName, {.isTyped = false});
    QCOMPARE(file.ReadString("Name"), "sieben");
    QCOMPARE(file.ReadString("Empty", "default"), "default");
    file.WriteString("Name", "acht");
    QCOMPARE(ReadBytes(m_fileName), header + "<other><Name>acht</Name><Empty/></other>\r\n");
}

void TXmlFileTest::EnciphersTheWholeFile()
{
    TArvConfigXML(m_fileName, {.password = "geheim"}).WriteString("A", "x");
    const QByteArray stored = ReadBytes(m_fileName);
    QVERIFY(!stored.contains("TELLMAR"));
    QCOMPARE(TArvConfigXML(m_fileName, {.password = "geheim"}).ReadString("A"), "x");
    // A wrong password and a missing one behave alike: reading gives defaults, while writing,
    // saving and asking for the document throw, so the stored file cannot be replaced by an empty
    // tree.
    for (const QString& password : {QString("falsch"), QString()}) {
        TArvConfigXML file(m_fileName, {.password = password});
        QVERIFY(!file.IsLoaded());
        QCOMPARE(file.ReadString("A", "default"), "default");
        QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "y"), NqException);
        QVERIFY_EXCEPTION_THROWN(file.SaveFile(), NqException);
        QVERIFY_EXCEPTION_THROWN(file.Document(), NqException);
    }
    QCOMPARE(ReadBytes(m_fileName), stored);
}

void TXmlFileTest::DamagedFileIsNeverWritten()
{
    TScriptedPrompts prompts;
    TArvConfigXML file(m_fileName);
    const QByteArray damaged = header + "<TELLMAR><A>half";
    // The file is damaged behind the back of an object that loaded it properly. The write must
    // read it again and fail, not save its older tree over it.
    WriteTextToFile(m_fileName, damaged);
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "new"), NqException);
    QVERIFY(prompts.TakeTexts().join("").contains(m_fileName));
    QVERIFY_EXCEPTION_THROWN(TArvConfigXML(m_fileName, {.showErrors = false}), NqException);
    // The texts were taken above, so an empty list proves that this failure showed no message.
    QCOMPARE(prompts.TakeTexts(), QStringList());
    QCOMPARE(ReadBytes(m_fileName), damaged);
}

void TXmlFileTest::MissingFileIsMadeAgain()
{
    TArvConfigXML file(m_fileName);
    file.WriteString("A", "1");
    QFile::remove(m_fileName);
    // The tree in memory still has A, so the file is made again with both keys.
    file.WriteString("B", "2");
    QCOMPARE(TArvConfigXML(m_fileName).ReadSubKeyNames({}), QStringList({"A", "B"}));
}

void TXmlFileTest::ProtectedFileIsAnError()
{
    // On Linux no file can be created under /proc, so the constructor fails when it tries to make
    // one.
    QVERIFY_EXCEPTION_THROWN(TArvConfigXML("/proc/missing.xml"), NqException);
}

void TXmlFileTest::BatchesOfTwoLoseNothing()
{
    TArvConfigXML first(m_fileName);
    TArvConfigXML second(m_fileName);
    TUpdateGuard firstUpdate(first);
    TUpdateGuard secondUpdate(second);
    first.WriteString("A", "1");
    second.WriteString("B", "2");
    QCOMPARE(TArvConfigXML(m_fileName).ReadSubKeyNames({}), QStringList());
    firstUpdate.Commit();
    // The second object loaded the file before A was in it. Its commit must add B to the present
    // content; saving its own old tree would lose A.
    secondUpdate.Commit();
    first.WriteString("C", "3");
    second.DeleteKey("C");
    QCOMPARE(TArvConfigXML(m_fileName).ReadSubKeyNames({}), QStringList({"A", "B"}));
}

void TXmlFileTest::DocumentIsTheCallers()
{
    TArvConfigXML file(m_fileName);
    // A reference into the tree of this object. The update below must save that tree as it is,
    // although another object has changed the file meanwhile; reading anew could leave the
    // reference dangling.
    TXmlNode& record = file.Document().root.AddChild("Record");
    TArvConfigXML(m_fileName).WriteString("Foreign", "x");
    {
        TUpdateGuard update(file);
        record.SetAttribute("M_MATNR", "a\nb");
        update.Commit();
    }
    QCOMPARE(TArvConfigXML(m_fileName).ReadAttribute("Record", "M_MATNR"), "a\nb");
    record.SetAttribute("M_MATNR", "unsaved");
    // Returns to the saved state, so the change made outside an update is dropped. The reference
    // is not used after this.
    file.Reload();
    QCOMPARE(file.ReadAttribute("Record", "M_MATNR"), "a\nb");
}

void TXmlFileTest::ConvertsOldProjects()
{
    const QString fileName = m_folder.filePath("Arv.nqk");
    const QByteArray filler = "<F>s" + QByteArray(600, 'x') + "</F>\r\n";
    // The header says UTF-8, but A holds Windows-1252 bytes, where 80 is the euro sign. E2 would
    // open a UTF-8 sequence, yet no continuation follows, so it is read as â. B is valid UTF-8 and
    // must not be converted a second time.
    const QByteArray old = header +
                           "<TELLMAR>\r\n<A>sGr\xF6\xDF"
                           "e \x80 \xE2</A>\r\n<B>s\xC3\xB6</B>\r\n" +
                           filler + "</TELLMAR>\r\n";
    WriteTextToFile(fileName, old);
    // Opening alone converts the project and keeps the old bytes beside it as Arv.~nqk.
    const TArvConfigXML file(fileName);
    QCOMPARE(file.ReadString("A"), "Größe € â");
    QCOMPARE(TArvConfigXMLFast(fileName).ReadString("A"), "Größe € â");
    QCOMPARE(file.ReadString("B"), "ö");
    QCOMPARE(ReadBytes(m_folder.filePath("Arv.~nqk")), old);
}

void TXmlFileTest::RefusesProjectsWithoutHeader()
{
    const QString fileName = m_folder.filePath("ARV.NQK");
    // The byte order mark puts the header three bytes behind the start, and that is enough to
    // refuse the project.
    const QByteArray marked = "\xEF\xBB\xBF" + header + "<TELLMAR Version=\"1.1\"></TELLMAR>";
    WriteTextToFile(fileName, marked);
    TScriptedPrompts prompts;
    QVERIFY(!TArvConfigXML(fileName).IsLoaded());
    // The message must quote the exact header expected, so that the user can restore it.
    QVERIFY(prompts.TakeTexts().join("").contains("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"));
    QCOMPARE(ReadBytes(fileName), marked);
}

ORVANE_TEST(TXmlFileTest)
#include "xml_file_test.moc"
