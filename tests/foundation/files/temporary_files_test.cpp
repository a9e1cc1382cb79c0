/*
 * Tries the helpers that name, create, probe and delete temporary files on the real file system,
 * with a forked child as a second process. Qt Test runs the slots in the order of their
 * declaration, and the first one relies on that: it counts folders before this process has made
 * its own. The tests share that folder, and one of them also changes TMP and TEMP for the whole
 * process and unsets both before it ends.
 */
#include "foundation/files/temporary_files.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/child_process.h"
#include "support/ordinary_rights.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TTemporaryFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void RemovesOnlyWhatDeadProcessesLeft();
    void KeepsAFolderForThisProcessAlone();
    void MakesNewNames();
    void TakesTheFolderOfTheEnvironment();
    void DeletesItsFileWithTheObject();
    void TellsWhereFilesCanBeWritten();
};

void TTemporaryFilesTest::RemovesOnlyWhatDeadProcessesLeft()
{
    // The first test: a process that is forked later shares our folder. This one ends without tidying up.
    QVERIFY(WaitForSuccess(StartProcess([] { WriteTextToFile(MakeTempFileName("pdf"), "deciphered"); })));
    const auto folders = [] { return QDir::temp().entryList({"orvane-*"}, QDir::Dirs); };
    // This one folder is the child's. Ours doesn't exist until GetWritableTempDir() is called
    // below, so an earlier call in this process would break the count.
    QCOMPARE(folders().size(), 1);
    // Has the prefix but belongs to no process, so the cleanup has to leave it.
    QVERIFY(QDir::temp().mkdir("orvane-backup"));
    const QString own = QFileInfo(GetWritableTempDir()).fileName();
    RemoveLeftoverTempDirs();
    // Three folders stood here before the cleanup: the child's, ours and the backup. The child's
    // is gone, which leaves 2.
    QCOMPARE(folders().size(), 2);
    QVERIFY(folders().contains(own) && folders().contains("orvane-backup"));
}

void TTemporaryFilesTest::KeepsAFolderForThisProcessAlone()
{
    const QFileInfo folder(GetWritableTempDir());
    QVERIFY(folder.isDir());
    QVERIFY(!folder.permission(QFile::ReadGroup) && !folder.permission(QFile::ReadOther));
}

void TTemporaryFilesTest::MakesNewNames()
{
    const QString name = MakeTempFileName("bmp");
    QVERIFY(QRegularExpression("^\\d{12}\\.bmp$").match(QFileInfo(name).fileName()).hasMatch());
    QCOMPARE(QFileInfo(name).path(), GetWritableTempDir());
    WriteTextToFile(name, "");

    // Backslashes separate folders here as well, and the one at the end adds nothing: "A\b\"
    // becomes "/A/b". The folder has to exist as soon as the name is handed out.
    const QString inSubfolder = MakeTempFileNameInSubdir("txt", "A\\b\\");
    QCOMPARE(QFileInfo(inSubfolder).path(), GetWritableTempDir() + "/A/b");
    QVERIFY(QFileInfo(inSubfolder).dir().exists());
    QCOMPARE(QFileInfo(MakeTempFileNameInSubdir("txt", "")).path(), GetWritableTempDir());
    // QUuid is null for a text it can't parse, so this shows that the base name is a GUID.
    QVERIFY(!QUuid(QFileInfo(MakeGuidTempFileName("pdf")).completeBaseName()).isNull());
}

void TTemporaryFilesTest::TakesTheFolderOfTheEnvironment()
{
    const QTemporaryDir folder;
    qputenv("TMP", "/proc/missing");
    // TMP names a folder that can't exist, so TEMP has its turn. The slash and the blank at its
    // end must be cut off.
    qputenv("TEMP", QFile::encodeName(folder.path() + "/ "));
    QCOMPARE(GetTempDirectory(), folder.path());
    qunsetenv("TMP");
    qunsetenv("TEMP");
    QVERIFY(CanWriteInDirectory(GetTempDirectory()));
    QVERIFY(GetTempDirectory() != GetWritableTempDir());
}

void TTemporaryFilesTest::DeletesItsFileWithTheObject()
{
    const QString name = MakeTempFileName("tmp");
    {
        TTempFileStream stream(name, true);
        stream.write("shared");
        // The second reader opens the file by its name and sees just what has left the stream's
        // buffer.
        stream.flush();
        QCOMPARE(TSourceFile(name).readAll(), "shared");
        // The name is taken while the first stream lives, so a second one must fail instead of
        // sharing or emptying the file.
        QVERIFY_EXCEPTION_THROWN(TTempFileStream(name, true), NqException);
    }
    QVERIFY(!SafeFileExists(name));

    TTempFileStream stream(name, false);
    // With false the name doesn't show up in the folder, yet the stream can be written and read
    // back.
    QVERIFY(!SafeFileExists(name));
    stream.write("alone");
    stream.seek(0);
    QCOMPARE(stream.readAll(), "alone");
}

void TTemporaryFilesTest::TellsWhereFilesCanBeWritten()
{
    const QTemporaryDir root;
    const QString file = root.filePath("new/x.txt");
    QVERIFY(CanCreateFile(file));
    QVERIFY(!SafeFileExists(file));
    WriteTextToFile(file, "old");
    // Probing a file that exists must leave its text alone, which reading "old" below confirms.
    QVERIFY(CanCreateFile(file));
    QVERIFY(!IsFileWriteProtected(file));
    QCOMPARE(TSourceFile(file).readAll(), "old");

    // Refused are a name without a folder and, next, a path that uses a file as a folder.
    QVERIFY(!CanCreateFile("x.txt"));
    QVERIFY(!CanCreateFile(file + "/y.txt"));
    QVERIFY(IsFileWriteProtected(root.path()));
    QVERIFY(IsFileWriteProtected(""));
    QVERIFY(CanWriteInDirectory(root.filePath("other\\")));
    QVERIFY(QDir(root.filePath("other")).isEmpty());
    QVERIFY(!CanWriteInDirectory(""));
    QVERIFY(!CanWriteInDirectory(file));

    // A colon is an ordinary character in a file name here. It must not split the name and leave a
    // "12:" behind.
    QVERIFY(CanCreateFile(root.filePath("12:30.txt")));
    QVERIFY(!QFileInfo::exists(root.filePath("12:")));
    KeepOrdinaryRights();
    QFile::setPermissions(root.filePath("new"), QFile::ReadOwner | QFile::ExeOwner);
    QVERIFY(!CanCreateFile(file));
    // Without the write right QTemporaryDir couldn't delete the file in this folder.
    QFile::setPermissions(root.filePath("new"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

ORVANE_TEST(TTemporaryFilesTest)
#include "temporary_files_test.moc"
