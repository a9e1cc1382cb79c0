/*
 * Has Python write ZIP files and checks what the reader makes of them on disk. One test unpacks a
 * good archive through UnpackArchive and looks at names, times, the filter and stopping halfway.
 * The other feeds bad archives to TArchiveReader entry by entry, and expects an NqException with a
 * fitting reason and no file left behind. Both work in a temporary folder with a.zip in it and
 * "to" as the target.
 */
#include "exchange/archive.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "support/python_script.h"
#include "support/test_runner.h"

namespace {

// Gives "missing" for a file that can't be opened, which keeps it apart from an empty one.
QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : "missing";
}

// Turns an NqException into its text, so that success and refusal can be compared as strings.
// Other exceptions pass through.
QString OutcomeOf(const std::function<void()>& work)
{
    try {
        work();
        return "done";
    } catch (const NqException& error) {
        return error.Text();
    }
}

}  // namespace

class TArchiveTest : public QObject
{
    Q_OBJECT

private slots:
    void AnArchiveIsUnpackedWithItsFolders()
    {
        // Copied into a string because the pointer from setlocale may not outlast the next call.
        const std::string locale = setlocale(LC_CTYPE, nullptr);
        const auto restore = qScopeGuard([&] { setlocale(LC_CTYPE, locale.c_str()); });
        setlocale(LC_CTYPE, "C");  // as cron and bare systems have it
        const QTemporaryDir folder;
        // The names are changed in the finished bytes, so the archive has no mark for their
        // encoding. Each replacement is as long as what it replaces, or the offsets in the archive
        // would be wrong: unmarked.txt has 12 bytes, and so has Prüfung.txt in UTF-8.
        QVERIFY(RunPython(folder.path(), R"(
import zipfile
with zipfile.ZipFile("a.zip", "w", zipfile.ZIP_DEFLATED) as z:
    z.writestr("data/", "")
    z.writestr(zipfile.ZipInfo("data/Größe.txt", (2024, 2, 29, 12, 30, 0)), "x" * 200000)
    z.writestr("old\\dos.txt", "dos")
    z.writestr("skipped.txt", "")
    z.writestr("unmarked.txt", "")
    z.writestr("prices.txt", "new")
content = open("a.zip", "rb").read().replace(b"unmarked.txt", "Prüfung.txt".encode())
open("a.zip", "wb").write(content.replace(b"dos.txt", b"d\x94s.txt"))  # ö on DOS
)"));
        const QString target = folder.filePath("to");
        WriteTextToFile(target + "/prices.txt", "old");
        qint64 seen = 0;
        const QStringList files = UnpackArchive(
            folder.filePath("a.zip"), target,
            [](const TArchiveEntry& entry) { return entry.name != "skipped.txt"; },
            [&](const TArchiveEntry& entry, qint64 done) {
                seen = std::max(seen, done);
                // Returning false stops the work. As prices.txt is the last entry, the files
                // before it are done, while it is missing from the result and its old content
                // stays.
                return entry.name != "prices.txt";
            });
        // In the order of the archive. The backslash in old\dos.txt has become a folder, and both
        // unmarked names are read properly, one as UTF-8 and one as DOS text.
        QCOMPARE(files,
                 QStringList({target + "/data/Größe.txt", target + "/old/dös.txt", target + "/Prüfung.txt"}));
        QCOMPARE(ContentOf(files[0]), QByteArray(200'000, 'x'));
        QCOMPARE(QFileInfo(files[0]).lastModified(), QDateTime(QDate(2024, 2, 29), QTime(12, 30)));
        QCOMPARE(seen, 200'000);
        QCOMPARE(ContentOf(target + "/prices.txt"), "old");  // it was stopped there
        QVERIFY(!QFile::exists(target + "/skipped.txt"));
    }

    void HostileAndDamagedArchivesAreRefused_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("reason");
        QTest::newRow("up and out") << "z.writestr('../out.txt', 'x')"
                                    << "unzulässigen Eintrag";
        // The link on the disk is called "link", the entry says LINK. The refusal has to hold
        // although the case differs.
        QTest::newRow("through a link on the disk") << "z.writestr('LINK/out.txt', 'x')"
                                                    << "unzulässigen Eintrag";
        QTest::newRow("a link")
            << "i = zipfile.ZipInfo('l'); i.create_system = 3; i.external_attr = 0xA1FF << 16; "
               "z.writestr(i, '/etc/passwd')"
            << "unzulässigen Eintrag";
        // Two million bytes against the limit of one million that the test gives the reader.
        QTest::newRow("too much") << "z.writestr('x', bytes(2_000_000))"
                                  << "zu groß";
        // The content alone has 256 * 9 = 2304 bytes, so cutting at 1000 removes part of it and
        // the directory at the end.
        QTest::newRow("cut off")
            << "z.writestr('x', bytes(range(256)) * 9); z.close(); f = open('a.zip', 'r+b'); "
               "f.truncate(1000); f.close(); sys.exit()"
            << "beschädigt";
        // ZipFile stores without compression here, so the text can be found and changed in the
        // file while the checksum stays that of abcde.
        QTest::newRow("a wrong checksum")
            << "z.writestr('x', 'abcde'); z.close(); c = open('a.zip', 'rb').read(); "
               "open('a.zip', 'wb').write(c.replace(b'abcde', b'abcdf')); sys.exit()"
            << "beschädigt";
        QTest::newRow("no archive") << "z.close(); open('a.zip', 'w').write('text'); sys.exit()"
                                    << "beschädigt";
        // The mark for encryption stands both in the entry's own header and in the directory, and
        // is set in both places.
        QTest::newRow("enciphered")
            << "z.writestr('x', 'abcde'); z.close(); c = bytearray(open('a.zip', 'rb').read()); "
               "c[6] |= 1; c[c.index(b'PK\\x01\\x02') + 8] |= 1; "
               "open('a.zip', 'wb').write(c); sys.exit()"
            << "Passwort";
    }
    void HostileAndDamagedArchivesAreRefused()
    {
        QFETCH(QString, script);
        QFETCH(QString, reason);
        const QTemporaryDir folder;
        QDir(folder.path()).mkpath("to");
        // Points back to the folder of a.zip. A file written through the link would turn up there
        // and fail the first check of the folders below.
        QFile::link(folder.path(), folder.filePath("to/link"));
        QVERIFY(RunPython(folder.path(), "import sys, zipfile\nz = zipfile.ZipFile('a.zip', 'w')\n" + script +
                                             "\nz.close()"));
        const QString outcome = OutcomeOf([&] {
            TArchiveReader reader(folder.filePath("a.zip"), 1'000'000);
            while (reader.Next())
                reader.Unpack(folder.filePath("to"), folder.filePath("to/" + reader.Entry().name));
        });
        QVERIFY2(outcome.contains(reason), qPrintable(outcome));
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("a.zip"));
        // The target has to be free of half-written files too.
        QCOMPARE(QDir(folder.filePath("to")).entryList(QDir::Files), QStringList());
    }
};

ORVANE_TEST(TArchiveTest)
#include "archive_test.moc"
