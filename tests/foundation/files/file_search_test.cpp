/*
 * Checks the file searches on one small tree that initTestCase builds and the later tests only
 * read. Two tables drive SearchFiles and its relatives through the search modes and through the
 * lists of excluded folders and files. The files hold five bytes apiece, so the expected total
 * size follows from the number of names found. The last test changes the current folder of the
 * process and then puts it back.
 */
#include "foundation/files/file_search.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TFileSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void SearchesByMode_data();
    void SearchesByMode();
    void LeavesOutWhatIsExcluded_data();
    void LeavesOutWhatIsExcluded();
    void SearchesTheCurrentFolderWithoutAName();

private:
    QTemporaryDir m_root;
};

void TFileSearchTest::initTestCase()
{
    for (const char* name :
         {"Data/b.TXT", "Data/a.txt", "Data/README", "Data/Sub/c.txt", "Data/Sub/Deep/d.txt"})
        WriteTextToFile(m_root.filePath(QString::fromUtf8(name)), "12345");
    // The link leads from Sub back up to Data. A search that followed it would find the same files
    // again below "Sub/circle".
    QVERIFY(QFile::link("..", m_root.filePath("Data/Sub/circle")));
}

void TFileSearchTest::SearchesByMode_data()
{
    QTest::addColumn<TSearchMode>("mode");
    QTest::addColumn<QString>("mask");
    QTest::addColumn<QStringList>("files");
    const QString data = m_root.filePath("Data/");
    // The expected order matters, as the lists are compared as they stand: the files of a folder
    // come before those of its subfolders, and letter case plays no part in the match.
    QTest::newRow("tree") << TSearchMode::RelativePathsInTree << "*.txt"
                          << QStringList{"a.txt", "b.TXT", "Sub/c.txt", "Sub/Deep/d.txt"};
    QTest::newRow("tree, full paths")
        << TSearchMode::FullPathsInTree << "D.TXT" << QStringList{data + "Sub/Deep/d.txt"};
    // "*.*" also finds README, which has no dot.
    QTest::newRow("folder") << TSearchMode::RelativePathsInFolder << "*.*"
                            << QStringList{"a.txt", "b.TXT", "README"};
    QTest::newRow("folder, full paths")
        << TSearchMode::FullPathsInFolder << "a*" << QStringList{data + "a.txt"};
    // A folder in the mask is looked up below the search folder, here in other letters and with a
    // backslash.
    QTest::newRow("mask with a folder")
        << TSearchMode::RelativePathsInFolder << "SUB\\*.txt" << QStringList{"Sub/c.txt"};
    QTest::newRow("nothing") << TSearchMode::FullPathsInTree << "*.pdf" << QStringList();
}

void TFileSearchTest::SearchesByMode()
{
    QFETCH(const TSearchMode, mode);
    QFETCH(const QString, mask);
    QFETCH(const QStringList, files);
    // The folder on disk is "Data"; the other spelling checks that it is found all the same.
    const QString folder = m_root.path() + "\\DATA\\";
    QCOMPARE(CollectFiles(folder, mask, mode, true), files);
    // value(0) gives an empty string for an empty list, which covers the row without a match.
    QCOMPARE(FirstMatchingFileByMode(folder, mask, mode), files.value(0));
    QCOMPARE(SearchFiles(folder, mask, mode).totalSize, 5 * files.size());
    QCOMPARE(CollectFiles(folder + "missing", mask, mode), QStringList());
}

void TFileSearchTest::LeavesOutWhatIsExcluded_data()
{
    QTest::addColumn<QStringList>("folders");
    QTest::addColumn<QStringList>("files");
    QTest::addColumn<QStringList>("found");
    const QStringList all = {"a.txt", "b.TXT", "README", "Sub/c.txt", "Sub/Deep/d.txt"};
    QTest::newRow("nothing") << QStringList() << QStringList() << all;
    QTest::newRow("folder with subfolders")
        << QStringList(WideUpperCase(ToStoredPath(m_root.filePath("Data/Sub")))) << QStringList()
        << all.mid(0, 3);
    // A bare name excludes a file directly in the searched folder, and a file further down needs
    // its relative path. So "A.TXT" and "SUB\DEEP\D.TXT" take effect, while "C.TXT" leaves
    // "Sub/c.txt" in the result.
    QTest::newRow("files") << QStringList() << QStringList{"A.TXT", "SUB\\DEEP\\D.TXT", "C.TXT"}
                           << all.mid(1, 3);
}

void TFileSearchTest::LeavesOutWhatIsExcluded()
{
    QFETCH(const QStringList, folders);
    QFETCH(const QStringList, files);
    const TFoundFiles result =
        SearchFiles(m_root.filePath("Data"), "", TSearchMode::RelativePathsInTree, folders, files);
    QTEST(result.files, "found");
    QCOMPARE(result.totalSize, 5 * result.files.size());
}

void TFileSearchTest::SearchesTheCurrentFolderWithoutAName()
{
    const QString before = QDir::currentPath();
    QDir::setCurrent(m_root.filePath("Data/Sub"));
    QCOMPARE(ListFiles("", "*"), QStringList(QDir::currentPath() + "/c.txt"));
    QCOMPARE(FirstMatchingFile(".", "*.txt"), "./c.txt");
    QDir::setCurrent(before);
}

ORVANE_TEST(TFileSearchTest)
#include "file_search_test.moc"
