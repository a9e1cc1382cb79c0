/*
 * Checks the path functions on which the file tools rest: changing between the stored form with
 * backslashes and the native form, finding files in any letter case, and judging whether a path
 * stays inside a folder. Masks, relative paths, variables and file names follow. Tests that depend
 * on the disk build their own temporary folder with files and links, and the others work on plain
 * text. Tables hold the cases where one rule has many variants.
 */
#include "foundation/files/paths.h"

#include "foundation/files/file_tools.h"
#include "support/child_process.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TPathsTest : public QObject
{
    Q_OBJECT

private slots:
    void StoresPathsAndBringsThemBack_data();
    void StoresPathsAndBringsThemBack();
    void FindsFilesInAnyLetterCase();
    void SeesEachChangeOfAFolderAtOnce();
    void TellsWhatLiesInside_data();
    void TellsWhatLiesInside();
    void ListsNamesByMask_data();
    void ListsNamesByMask();
    void TakesPathsApart();
    void ResolvesRelativePaths_data();
    void ResolvesRelativePaths();
    void ExpandsVariables();
    void KnowsUnsafeNames();
};

void TPathsTest::StoresPathsAndBringsThemBack_data()
{
    QTest::addColumn<QString>("native");
    QTest::addColumn<QString>("stored");
    QTest::addColumn<bool>("absolute");
    // The leading slash becomes two backslashes, which sets an absolute path apart from a relative
    // one in the stored form.
    QTest::newRow("absolute") << "/opt/Bilder/x.svg"
                              << "\\\\opt\\Bilder\\x.svg" << true;
    QTest::newRow("relative") << "Bilder/x.svg"
                              << "Bilder\\x.svg" << false;
    QTest::newRow("drive") << "C:/Bilder/x.svg"
                           << "C:\\Bilder\\x.svg" << true;
}

void TPathsTest::StoresPathsAndBringsThemBack()
{
    QFETCH(const QString, native);
    QFETCH(const QString, stored);
    QFETCH(const bool, absolute);
    QCOMPARE(ToStoredPath(native), stored);
    QCOMPARE(ToNativePath(stored), native);
    // A path that is already native must pass through unchanged, so callers may convert twice.
    QCOMPARE(ToNativePath(native), native);
    QCOMPARE(IsAbsolutePath(native), absolute);
    QCOMPARE(IsAbsolutePath(stored), absolute);
}

void TPathsTest::FindsFilesInAnyLetterCase()
{
    const QTemporaryDir root;
    const QString file = root.filePath("Bilder/Größe.SVG");
    WriteTextToFile(file, "");
    QCOMPARE(FindFileIgnoringCase(root.path() + "\\BILDER\\gRÖßE.svg"), file);
    QCOMPARE(FindFileIgnoringCase(ToStoredPath(root.path()) + "\\bilder\\größe.svg"), file);
    // Each part gets its spelling from the disk, but ".." stays in the result and is not worked
    // out.
    QCOMPARE(FindFileIgnoringCase(root.path() + "/bilder/../bilder/größe.svg"),
             root.filePath("Bilder/../Bilder/Größe.SVG"));
    QCOMPARE(FindFileIgnoringCase(root.path() + "\\BILDER\\neu.svg"), "");
    // For a file that does not exist yet, the search above finds nothing, whereas ToDiskPath
    // corrects the folder and keeps the new name as given.
    QCOMPARE(ToDiskPath(root.path() + "\\BILDER\\neu.svg"), root.filePath("Bilder/neu.svg"));

    // Form D stores "ü" as a "u" followed by a separate mark. The name must be found from the
    // usual single character, and the result must have the spelling on disk, or the file could not
    // be opened.
    const QString fromMac =
        root.filePath(QString("Bilder/Prüfblatt.pdf").normalized(QString::NormalizationForm_D));
    WriteTextToFile(fromMac, "");
    QCOMPARE(FindFileIgnoringCase(root.filePath("bilder/PRÜFBLATT.pdf")), fromMac);

    WriteTextToFile(root.filePath("Bilder/x"), "");
    // The link has no target, so a plain test for existence would deny it. Its exact name must
    // still win over "x", which differs in letter case.
    QVERIFY(QFile::link("nowhere", root.filePath("Bilder/X")));
    QCOMPARE(ToDiskPath(root.filePath("Bilder/X")), root.filePath("Bilder/X"));
}

void TPathsTest::SeesEachChangeOfAFolderAtOnce()
{
    const QTemporaryDir root;
    QDir folder(root.path());
    // Looks for a name in letters that no file here has, so each answer comes from the present
    // content of the folder. Just the part below the root is returned.
    const auto found = [&] { return FindFileIgnoringCase(root.filePath("a/BILD")).mid(root.path().size()); };
    QVERIFY(folder.mkdir("a"));
    QCOMPARE(found(), "");
    WriteTextToFile(root.filePath("a/bild"), "");
    QCOMPARE(found(), "/a/bild");
    // Now two names match, "Bild" and "bilD". Once the first is removed, the other must be found.
    QVERIFY(folder.rename("a/bild", "a/bilD") && QFile::link("bilD", root.filePath("a/Bild")));
    QCOMPARE(found(), "/a/Bild");
    QVERIFY(folder.remove("a/Bild"));
    QCOMPARE(found(), "/a/bilD");

    WriteTextToFile(root.filePath("b/bIld"), "");
    // Another folder takes over the path "a". Anything remembered under that path alone would now
    // be wrong.
    QVERIFY(folder.rename("a", "old") && folder.rename("b", "a"));
    QCOMPARE(found(), "/a/bIld");
    // The change comes from another process, which also looks the name up itself. That must not
    // keep this process from noticing it.
    QVERIFY(WaitForSuccess(StartProcess([&] {
        folder.rename("a/bIld", "a/biLd");
        found();
    })));
    QCOMPARE(found(), "/a/biLd");
}

void TPathsTest::TellsWhatLiesInside_data()
{
    QTest::addColumn<QString>("path");
    QTest::addColumn<bool>("inside");
    QTest::newRow("file") << "Docs\\a\\x.pdf" << true;
    QTest::newRow("the folder itself") << "Docs\\" << false;
    QTest::newRow("folder that begins alike") << "DocsOld\\x.pdf" << false;
    // The path leaves the folder and comes back in other letters; the place where it ends counts.
    QTest::newRow("back and forth") << "Docs\\a\\..\\..\\DOCS\\x.pdf" << true;
    QTest::newRow("out") << "Docs\\..\\x.pdf" << false;
    QTest::newRow("link inside") << "Docs\\inner\\x.pdf" << true;
    QTest::newRow("link that leads out") << "Docs\\outer\\x.pdf" << false;
    QTest::newRow("in other letters") << "Docs\\OUTER\\x.pdf" << false;
    // The missing folder and ".." cancel each other out, and the link behind them must still be
    // followed.
    QTest::newRow("behind a missing folder") << "Docs\\missing\\..\\outer\\x.pdf" << false;
    // "outer" leads to "DocsOld/deep", so ".." from there is "DocsOld". Cutting the text down to
    // "Docs\x.pdf" would wrongly give true.
    QTest::newRow("back from a link") << "Docs\\outer\\..\\x.pdf" << false;
    // The target does not exist but would lie beside "Docs", so writing through the link would
    // lead out.
    QTest::newRow("link to a missing file") << "Docs\\nowhere" << false;
    // Following this link has no end. The check must stop, and the link itself lies inside.
    QTest::newRow("link to itself") << "Docs\\circle\\x.pdf" << true;
}

void TPathsTest::TellsWhatLiesInside()
{
    const QTemporaryDir root;
    QVERIFY(QDir(root.path()).mkpath("Docs/a") && QDir(root.path()).mkpath("DocsOld/deep"));
    QVERIFY(QFile::link("a", root.filePath("Docs/inner")));
    QVERIFY(QFile::link(root.filePath("DocsOld/deep"), root.filePath("Docs/outer")));
    QVERIFY(QFile::link("../missing", root.filePath("Docs/nowhere")));
    QVERIFY(QFile::link("circle", root.filePath("Docs/circle")));
    QFETCH(const QString, path);
    QTEST(IsInside(root.filePath("Docs"), root.path() + u'\\' + path), "inside");
}

void TPathsTest::ListsNamesByMask_data()
{
    QTest::addColumn<QString>("mask");
    QTest::addColumn<QStringList>("names");
    // Sorted without regard to letter case, and created in another order below.
    const QStringList all = {"alt", "Alt.txt", "Bild [1].svg", "neu.TXT", "Teil 1.svg"};
    QTest::newRow("all") << "*.*" << all;
    QTest::newRow("none given") << "" << all;
    QTest::newRow("any letter case") << "*.txt" << QStringList{"Alt.txt", "neu.TXT"};
    // ".*" also fits a name without any extension.
    QTest::newRow("with and without extension") << "ALT.*" << QStringList{"alt", "Alt.txt"};
    // In many mask languages "[1]" stands for the single character 1, which would miss this file.
    QTest::newRow("brackets mean themselves") << "Bild [1].svg" << QStringList{"Bild [1].svg"};
    QTest::newRow("one character") << "neu.t?t" << QStringList{"neu.TXT"};
}

void TPathsTest::ListsNamesByMask()
{
    const QTemporaryDir root;
    for (const char* name : {"neu.TXT", "alt", "Teil 1.svg", "Bild [1].svg", "Alt.txt"})
        WriteTextToFile(root.filePath(QString::fromUtf8(name)), "");
    // Here the backslash is part of one file name. As it could be taken for a path, the name
    // appears in none of the lists.
    QVERIFY(QFile(root.filePath("alt\\neu.txt")).open(QFile::WriteOnly));
    QFETCH(const QString, mask);
    QTEST(ListFolder(root.path(), mask), "names");
}

void TPathsTest::TakesPathsApart()
{
    QCOMPARE(ExcludeTrailingSlash("C:\\x\\\\/"), "C:\\x");
    QCOMPARE(ExcludeTrailingSlash("\\"), "");
    QCOMPARE(AddTrailingBackslash(""), "");
    QCOMPARE(AddTrailingBackslash("a\\b"), "a\\b\\");
    // Only the last extension goes, and true drops the folder as well.
    QCOMPARE(ExtractFileNameWithoutExt("a.b\\c.tar.gz", true), "c.tar");
    // The dot belongs to the folder, so there is no extension to remove.
    QCOMPARE(ExtractFileNameWithoutExt("a.b/c", false), "a.b/c");
    QCOMPARE(ExtractExtNoDot("a.b\\c", "txt"), "txt");
    QCOMPARE(ExtractExtNoDot("a.b\\c.Pdf", "txt"), "Pdf");
    QCOMPARE(ExtractPathUpToDelimiter("C:x", "\\"), "C:");
    // The colon is part of the name here, although it ends the drive in "C:x" above.
    QCOMPARE(ExtractFileNameWithoutExt("/tmp/Stand 12:30.pdf", true), "Stand 12:30");
}

void TPathsTest::ResolvesRelativePaths_data()
{
    QTest::addColumn<QString>("base");
    QTest::addColumn<QString>("relative");
    QTest::addColumn<QString>("expected");
    QTest::newRow("up") << "C:\\a\\b\\"
                        << "..\\..\\c"
                        << "C:/c";
    // There is one folder to leave but two steps up. The result is empty instead of stopping at
    // the drive.
    QTest::newRow("too far up") << "C:\\a"
                                << "..\\..\\c"
                                << "";
    QTest::newRow("up to the root") << "/app"
                                    << "../data/x"
                                    << "/data/x";
    QTest::newRow("above the root") << "/app"
                                    << "../../x"
                                    << "";
    QTest::newRow("dot") << "\\\\opt\\a"
                         << ".\\c"
                         << "/opt/a/c";
    // A leading slash does not make the second path absolute; it is still put below the base.
    QTest::newRow("leading slash") << "/opt/a"
                                   << "\\c"
                                   << "/opt/a/c";
}

void TPathsTest::ResolvesRelativePaths()
{
    QFETCH(const QString, base);
    QFETCH(const QString, relative);
    QTEST(ResolveRelativePath(base, relative), "expected");
}

void TPathsTest::ExpandsVariables()
{
    qputenv("ORVANE_Test", "/opt/x");
    // Variables are found in any letter case, and a single percent sign stays as it is.
    QCOMPARE(ExpandEnvVars("%orvane_TEST%\\a;%orvane_TEST%;100 %"), "/opt/x\\a;/opt/x;100 %");
    // With true, variables are expanded before the slash is removed.
    QCOMPARE(ExcludeTrailingSlash("%ORVANE_TEST%\\", true), "/opt/x");
    QVERIFY(GetEnvironmentList().contains("ORVANE_Test=/opt/x"));
    qunsetenv("ORVANE_Test");
}

void TPathsTest::KnowsUnsafeNames()
{
    // The colon is kept here, yet IsSafeFileName is stricter and refuses it below, along with
    // letters such as "ü" and the apostrophe.
    QCOMPARE(ReplaceInvalidFileNameChars("a?b:c[1]\\d"), "a_b:c_1__d");
    QVERIFY(IsSafeFileName("Teil 1.pdf"));
    QVERIFY(!IsSafeFileName("C:x"));
    QVERIFY(!IsSafeFileName("Stück"));
    QVERIFY(!IsSafeFileName("a'b"));
}

ORVANE_TEST(TPathsTest)
#include "paths_test.moc"
