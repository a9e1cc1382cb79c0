/*
 * Checks the basic file tools: tests and comparisons, the version mark in a file, copying,
 * replacing, deleting and the comparison of version texts. init gives each test run a new
 * temporary folder, so that changed rights and leftover files do not reach the next one. Several
 * tests are about who may use a file after it was written or replaced, and these work with real
 * owners, modes and access lists. Where the system does not allow that, they are skipped.
 */
#include "foundation/files/file_tools.h"

#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "support/child_process.h"
#include "support/test_runner.h"

#include <QScopeGuard>
#include <QTemporaryDir>
#include <grp.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

class TFileToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void TestsFiles();
    void KnowsXmlAndByteOrderMarks();
    void ComparesFiles();
    void FindsTheVersionOfAFile_data();
    void FindsTheVersionOfAFile();
    void CopiesOnlyWhatHasChanged();
    void LeavesASharedFileToAllWhoHadIt();
    void GivesANewFileToAllWhoShareItsFolder_data();
    void GivesANewFileToAllWhoShareItsFolder();
    void KeepsTheAccessListOfAFile();
    void DeletesReadOnlyFilesOnlyWhenTold();
    void DeletesFolders_data();
    void DeletesFolders();
    void ComparesVersions_data();
    void ComparesVersions();

private:
    std::unique_ptr<QTemporaryDir> m_root;
    QString m_path;
};

void TFileToolsTest::init()
{
    m_root = std::make_unique<QTemporaryDir>();
    m_path = m_root->filePath("File.txt");
}

void TFileToolsTest::TestsFiles()
{
    WriteWideTextToFile(m_path, "aä");
    // Wide text is stored as UTF-16 with the low byte first and without a byte order mark: two
    // characters make four bytes, which is also the size checked below.
    QCOMPARE(TSourceFile(m_path).readAll().toHex(), "6100e400");
    QVERIFY(SafeFileExists(m_root->path() + "\\FILE.TXT"));
    QCOMPARE(GetFileSize64(m_path), 4);
    QVERIFY(!SafeFileExists(m_root->path()));
    QCOMPARE(GetFileSize64(m_root->path()), -1);
    // On this platform a question mark is allowed in a name, so the file does exist.
    // FileExistsNoWildcard must still say no, because the name could be meant as a mask.
    WriteTextToFile(m_root->filePath("a?"), "");
    QVERIFY(!FileExistsNoWildcard(m_root->filePath("a?")));
    QVERIFY(FileExistsNoWildcard(m_path));
    QVERIFY(IsDriveReady(m_path));
    QVERIFY(IsOnFixedDrive(m_path));
    QVERIFY(!IsOnFixedDrive("/missing/x"));
}

void TFileToolsTest::KnowsXmlAndByteOrderMarks()
{
    WriteTextToFile(m_path, "<?xml version=\"1.0\"?>");
    QVERIFY(IsXmlFile(m_path));
    QByteArray bytes = "\xEF\xBB\xBF<?xml";
    WriteTextToFile(m_path, bytes);
    // The check looks at the very first bytes, so a byte order mark hides the XML declaration
    // until StripUtf8Bom has removed it from the array in place.
    QVERIFY(!IsXmlFile(m_path));
    QVERIFY(StripUtf8Bom(bytes));
    QCOMPARE(bytes, "<?xml");
    QVERIFY(!StripUtf8Bom(bytes));
}

void TFileToolsTest::ComparesFiles()
{
    const QString other = m_root->filePath("other");
    QByteArray bytes(3 * 1024 * 1024, 'a');
    WriteTextToFile(m_path, bytes);
    WriteTextToFile(other, bytes);
    QVERIFY(HaveSameBytes(m_path, other));
    // The sizes stay equal and the difference is in the last of 3 MiB, so a comparison that ends
    // early would miss it.
    bytes.back() = 'b';
    WriteTextToFile(other, bytes);
    QVERIFY(!HaveSameBytes(m_path, other));
    // Two missing files do not count as equal, even under the same name.
    QVERIFY(!HaveSameBytes(m_root->filePath("missing"), m_root->filePath("missing")));
}

void TFileToolsTest::FindsTheVersionOfAFile_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<QString>("version");
    // Made of two parts, so that this program itself holds no other mark than its own.
    const QByteArray bareMark = QByteArray("ORVANE FILE ") + "VERSION ";
    // The length of 12 is given because the text contains a zero byte, at which the array would
    // otherwise end. That zero byte closes the version.
    const QByteArray mark = bareMark + QByteArray("1.2.3.4\0rest", 12);
    const int block = 64 * 1024;
    // A mark with no version behind it must not end the search; the real one follows directly.
    QTest::newRow("behind a bare mark") << bareMark + '\0' + mark << "1.2.3.4";
    // Only 5 bytes of the mark fit before the 64 KiB boundary, so a search that looks at blocks
    // one by one would not see it whole.
    QTest::newRow("mark across blocks") << QByteArray(block - 5, 'x') + mark << "1.2.3.4";
    // The mark is 20 bytes long. Starting 23 bytes before the boundary, it leaves "1.2" in the
    // first block and ".3.4" in the next.
    QTest::newRow("version across blocks") << QByteArray(block - 23, 'x') + mark << "1.2.3.4";
    // 25 bytes are the mark and "1.2.3" without the closing zero byte. A version that may be
    // incomplete is not reported.
    QTest::newRow("cut off") << mark.left(25) << "";
    QTest::newRow("none") << QByteArray("text") << "";
}

void TFileToolsTest::FindsTheVersionOfAFile()
{
    QFETCH(const QByteArray, bytes);
    WriteTextToFile(m_path, bytes);
    QTEST(GetFileVersion(m_path), "version");
    QCOMPARE(GetFileVersion(m_root->filePath("missing")), "");
    QCOMPARE(GetFileVersion(""), ORVANE_FILE_VERSION);
}

void TFileToolsTest::CopiesOnlyWhatHasChanged()
{
    const QString target = m_root->filePath("new folder/copy.txt");
    const QByteArray text(1000, 'x');
    WriteTextToFile(m_path, text);
    const QDateTime date = TSourceFile(m_path).FileDate();
    QFile::setPermissions(m_path, QFile::ReadOwner | QFile::ExeOwner);  // a program on a disc
    QVERIFY(CopyFileIfChanged(m_path, target));
    // The copy keeps the right to execute but must be writable for its owner although the source
    // is not, or the next copy could not be made in the same way.
    QVERIFY(QFileInfo(target).permission(QFile::WriteOwner | QFile::ExeOwner));
    QCOMPARE(TSourceFile(target).readAll(), text);
    QVERIFY(!CopyFileIfChanged(m_path, target));

    // Puts the given content and date into the target and tells whether CopyFileIfChanged then
    // copied. After a copy the target equals the source again, so the calls do not depend on each
    // other.
    const auto copiesAfterChange = [&](QByteArray changed, const QDateTime& newDate) {
        TTargetFile file(target);
        file.Write(changed);
        file.SetFileDate(newDate);
        file.Commit();
        return CopyFileIfChanged(m_path, target);
    };
    // Dates that differ by one second count as the same, two seconds as a change, even when the
    // content is equal.
    QVERIFY(!copiesAfterChange(text, date.addSecs(1)));
    QVERIFY(copiesAfterChange(text, date.addSecs(2)));
    QVERIFY(copiesAfterChange(text + 'x', date));
    // Size and date are equal here, so only a look at the content can find the changed byte.
    QVERIFY(copiesAfterChange(QByteArray(text).replace(99, 1, "y"), date));
    // A missing source is an error and not just "nothing copied", and the target must survive it.
    QVERIFY_EXCEPTION_THROWN(CopyFileIfChanged(m_root->filePath("missing"), target), NqException);
    QCOMPARE(TSourceFile(target).readAll(), text);
}

void TFileToolsTest::LeavesASharedFileToAllWhoHadIt()
{
    constexpr gid_t workshop = 6100;
    constexpr uid_t anna = 6101;
    constexpr uid_t ben = 6102;
    const QByteArray path = QFile::encodeName(m_path);
    WriteTextToFile(m_path, "");
    // Plain numbers are enough for chown and the calls below; no such accounts have to exist.
    if (chown(path.constData(), anna, workshop) != 0)
        QSKIP("Only root can act as two users");
    chmod(path.constData(), 0664);
    // Replacing a file creates and renames entries in its folder, so both users need the right to
    // write there, not just to the file.
    chmod(QFile::encodeName(m_root->path()).constData(), 0777);
    chmod(QFile::encodeName(QDir::tempPath()).constData(), 0711);  // this test program's own
    const auto replace = [&] {
        WriteTextToFile(m_path, "new");
        WriteTextToFile(m_path + ".new", "newer");
        return RenameOver(m_path + ".new", m_path) == 0;
    };
    QVERIFY(replace());
    // The replacement was created by root, so without care the file would now belong to root.
    QCOMPARE(QFileInfo(m_path).ownerId(), anna);

    // Ben goes first, since he has access through the group alone. Anna's turn then shows that his
    // replacement did not shut her out.
    for (const uid_t user : {ben, anna}) {
        // A process that has given up root cannot get it back, so each user needs a child process.
        QVERIFY(WaitForSuccess(StartProcess([&] {
            // The order matters: once setuid has given up root, the groups can no longer be
            // changed. The workshop is set as an additional group, while the main group is the
            // user's own number.
            if (setgroups(1, &workshop) != 0 || setgid(user) != 0 || setuid(user) != 0)
                throw std::runtime_error("The user could not be changed");
            if (!replace())
                throw std::runtime_error("The file could not be replaced");
        })));
    }
}

void TFileToolsTest::GivesANewFileToAllWhoShareItsFolder_data()
{
    QTest::addColumn<uint>("folder");
    QTest::addColumn<uint>("file");
    QTest::newRow("own") << 0755U << 0644U;
    // The umask of 022 alone would give 0666 & ~022 = 0644. The file must get 0664 so that the
    // group sharing the folder can write to it.
    QTest::newRow("of a group") << 02775U << 0664U;
    QTest::newRow("of all") << 0777U << 0666U;
    // All may write to this folder too, but the sticky bit marks it as a place where users keep
    // their own files apart, so the file is not opened to them.
    QTest::newRow("for temporary files") << 01777U << 0644U;
}

void TFileToolsTest::GivesANewFileToAllWhoShareItsFolder()
{
    QFETCH(uint, folder);
    QFETCH(uint, file);
    chmod(QFile::encodeName(m_root->path()).constData(), folder);
    // umask returns the former mask, which the guard keeps and sets again even when a check fails
    // and leaves the function early.
    const auto restore = qScopeGuard([mask = umask(022)] { umask(mask); });
    const QByteArray path = QFile::encodeName(m_root->filePath("new.ovo"));
    const auto rights = [&] {
        WriteTextToFile(QFile::decodeName(path), "");
        struct stat status = {};
        // Cuts off the bits for the kind of file, so that the bare rights are compared.
        return stat(path.constData(), &status) == 0 ? status.st_mode & ALLPERMS : 0;
    };
    QCOMPARE(rights(), file);
    chmod(path.constData(), 0600);  // its owner wants it so
    // The folder decides for new files; writing to an existing one keeps its rights.
    QCOMPARE(rights(), 0600U);
}

void TFileToolsTest::KeepsTheAccessListOfAFile()
{
    WriteTextToFile(m_path, "");
    // Version 2: kind, rights and number of the owner, the group, another group, the mask, and all others
    const QByteArray list = QByteArray::fromHex("02000000"
                                                "01000600ffffffff"
                                                "04000400ffffffff"
                                                "08000600d4170000"
                                                "10000600ffffffff"
                                                "20000400ffffffff");
    const QByteArray path = QFile::encodeName(m_path);
    constexpr const char* name = "system.posix_acl_access";
    if (setxattr(path.constData(), name, list.constData(), size_t(list.size()), 0) != 0)
        QSKIP("The file system has no access lists.");
    // getxattr returns -1 when there is no list; this becomes a length of 0 and so an empty array,
    // which fails the comparison.
    const auto read = [&] {
        QByteArray present(1000, 0);
        return present.first(
            std::max<ssize_t>(getxattr(path.constData(), name, present.data(), size_t(present.size())), 0));
    };
    WriteTextToFile(m_path, "new");
    QCOMPARE(read(), list);
    WriteTextToFile(m_path + ".new", "newer");
    QCOMPARE(RenameOver(m_path + ".new", m_path), 0);
    // The file with the newer text was created without this list, so RenameOver has to carry it
    // over from the file it replaces.
    QCOMPARE(read(), list);
}

void TFileToolsTest::DeletesReadOnlyFilesOnlyWhenTold()
{
    WriteTextToFile(m_path, "");
    QFile::setPermissions(m_path, QFile::ReadOwner);
    // The system looks at the rights of the folder when a file is deleted, not at those of the
    // file. The refusal therefore has to come from ForceDeleteFile itself.
    QVERIFY(!ForceDeleteFile(m_path, false));
    QVERIFY(ForceDeleteFile(m_path, true));
    QVERIFY(!ForceDeleteFile(m_path, true));

    QString name = m_path;
    // The file is already gone, so the call fails, but the name is cleared all the same.
    QVERIFY(!DeleteFileAndForget(name));
    QCOMPARE(name, "");
}

void TFileToolsTest::DeletesFolders_data()
{
    QTest::addColumn<bool>("removeFolder");
    QTest::addColumn<bool>("keepFiles");
    QTest::addColumn<QStringList>("remaining");
    QTest::newRow("contents") << false << false << QStringList{"a"};
    QTest::newRow("all") << true << false << QStringList();
    // Only the branch "a/empty/deep" goes. Hidden files and links count as content and keep their
    // folders.
    QTest::newRow("empty folders") << true << true
                                   << QStringList{"a", "a/.hidden", "a/b", "a/b/link", "a/b/x.txt"};
}

void TFileToolsTest::DeletesFolders()
{
    const QDir root(m_root->path());
    // The last folder lies in "a" and has a backslash in its name. Read as a separator, it would
    // lead the deletion to the real "outside".
    QVERIFY(root.mkpath("a/empty/deep") && root.mkpath("outside") && root.mkpath("a/..\\outside"));
    for (const char* name : {"a/.hidden", "a/b/x.txt", "outside/x.txt"})
        WriteTextToFile(root.filePath(QString::fromUtf8(name)), "");
    QVERIFY(QFile::link("../../outside", root.filePath("a/b/link")));

    QFETCH(const bool, removeFolder);
    QFETCH(const bool, keepFiles);
    QVERIFY(DeleteDirectoryTree(root.path() + "\\a\\", removeFolder, keepFiles));
    QStringList remaining;
    QDirIterator entries(root.path(), QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot,
                         QDirIterator::Subdirectories);
    while (entries.hasNext())
        remaining += root.relativeFilePath(entries.next());
    remaining.removeIf([](const QString& name) { return name.startsWith("outside"); });
    // The iterator promises no order.
    remaining.sort();
    QTEST(remaining, "remaining");

    QVERIFY(QFile::link("outside", root.filePath("link")));
    // Emptying a folder through a link is refused. Removing it takes away the link alone, and the
    // file behind it stays, as the last check shows.
    QVERIFY(!DeleteDirectoryTree(root.filePath("link"), false));
    QVERIFY(DeleteDirectoryTree(root.filePath("link"), true));
    QVERIFY(SafeFileExists(root.filePath("outside/x.txt")));
}

void TFileToolsTest::ComparesVersions_data()
{
    QTest::addColumn<QString>("a");
    QTest::addColumn<QString>("b");
    QTest::addColumn<int>("order");
    // Parts are compared as whole numbers, not as decimals: 71 is more than 8.
    QTest::newRow("numbers") << "4.71"
                             << "4.8" << 1;
    QTest::newRow("leading zero") << "1.2"
                                  << "01.2" << 0;
    // Parts that just one side has are not compared, so "1.2.3" equals "1.2".
    QTest::newRow("more parts") << "1.2.3"
                                << "1.2" << 0;
    QTest::newRow("letters") << "1.a"
                             << "1.10" << 1;
    QTest::newRow("empty") << ""
                           << "1" << -1;
}

void TFileToolsTest::ComparesVersions()
{
    QFETCH(const QString, a);
    QFETCH(const QString, b);
    QTEST(CompareVersionText(a, b), "order");
}

ORVANE_TEST(TFileToolsTest)
#include "file_tools_test.moc"
