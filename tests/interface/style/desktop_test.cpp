/*
 * Checks the ways to the desktop: clipboard, opening files and addresses, starting programs, icons
 * and fonts. Nothing is really opened: TNotedOpenings notes the files, and the test object takes
 * the http and mailto addresses itself.
 */
#include "interface/style/desktop.h"

#include "support/noted_openings.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>

class TDesktopTest : public QObject
{
    Q_OBJECT

public slots:
    // QDesktopServices calls its handler by name, so this has to stay a slot.
    void Open(const QUrl& address) { m_opened = address; }

private slots:
    void PutsTextsOnTheClipboard();
    void OpensFilesAndAddresses();
    void StartsProgramWithArguments();
    void KnowsIconsOfTypes();
    void KnowsFonts();

private:
    QUrl m_opened;
};

void TDesktopTest::PutsTextsOnTheClipboard()
{
    SetClipboardWideText("Größe\r\nЖук");
    QCOMPARE(QGuiApplication::clipboard()->text(), "Größe\r\nЖук");
}

void TDesktopTest::OpensFilesAndAddresses()
{
    TNotedOpenings files;
    for (const QString& scheme : QStringList({"http", "mailto"}))
        QDesktopServices::setUrlHandler(scheme, this, "Open");
    const QTemporaryDir folder;
    const QString path = folder.filePath("Plan 50%.pdf");
    QVERIFY(QFile(path).open(QFile::WriteOnly));

    // The name is found in the folder although its case differs, and the percent sign must come
    // through as it is.
    QVERIFY(ShellExecuteFile("PLAN 50%.PDF", folder.path()));
    QCOMPARE(files.Take(), QStringList("Plan 50%.pdf"));
    // Backslashes serve as separators, and a doubled one at the start does no harm.
    QVERIFY(ShellExecuteFile("\\" + QString(path).replace(u'/', u'\\')));
    QCOMPARE(files.Take(), QStringList("Plan 50%.pdf"));
    files.OpenFilesWith(3);  // no program for its type
    QVERIFY(!ShellExecuteFile(path));
    QVERIFY(ShellExecuteFile("www.example.com/a?b=c"));
    // An address without a scheme gets http.
    QCOMPARE(m_opened, QUrl("http://www.example.com/a?b=c"));
    QVERIFY(ShellExecuteFile("mailto:lager@example.com"));
    QCOMPARE(m_opened, QUrl("mailto:lager@example.com"));
    QVERIFY(!ShellExecuteFile(""));
    QVERIFY(!ShellExecuteFile("fehlt.pdf", folder.path()));
    QVERIFY(!ShellExecuteFile("C:\\Plan.pdf"));
    // The handlers point to this object and would otherwise outlive it.
    for (const QString& scheme : QStringList({"http", "mailto"}))
        QDesktopServices::unsetUrlHandler(scheme);
}

void TDesktopTest::StartsProgramWithArguments()
{
    const QTemporaryDir folder;
    // The relative name shows that the program runs in the given folder, and the blank in it that
    // an argument stays in one piece. The program runs on its own, hence the wait for its file.
    QVERIFY(ShellExecuteFile("/usr/bin/touch", folder.path(), {"Plan 50%.pdf"}));
    QTRY_VERIFY(QFile::exists(folder.filePath("Plan 50%.pdf")));
    QVERIFY(!ShellExecuteFile("fehlt", folder.path(), {"a"}));
}

void TDesktopTest::KnowsIconsOfTypes()
{
    const QTemporaryDir folder;
    const QString known = folder.filePath("a.pdf");
    const QString unknown = folder.filePath("a.asdfgh");
    QVERIFY(QFile(known).open(QFile::WriteOnly) && QFile(unknown).open(QFile::WriteOnly));
    QVERIFY(!GetFileIcon(known).isNull());
    QVERIFY(!GetFileIcon(known, true).isNull());
    QVERIFY(!GetFileIcon(folder.path() + "\\A.PDF").isNull());
    QVERIFY(!GetFileIcon(unknown).isNull());
    // With true, an unknown type gives no icon, where the call without it still finds some icon.
    QVERIFY(GetFileIcon(unknown, true).isNull());
}

void TDesktopTest::KnowsFonts()
{
    QVERIFY(!ListFontFamilies().isEmpty());
    QVERIFY(!GetSystemFontName(TSystemFont::Caption).isEmpty());
}

ORVANE_TEST(TDesktopTest)
#include "desktop_test.moc"
