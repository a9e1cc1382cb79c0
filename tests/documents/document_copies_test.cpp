/*
 * Copies documents into a catalogue and out again, and checks that the pictures and pages they
 * name come along, enciphered on the way in and plain on the way out. Each test builds its files
 * in a temporary folder of its own and compares the bytes on disk through ContentOf. PDFs are
 * opened again as well, to show that a protected copy can still be read and printed. The last test
 * asks the local document server over a bare socket, through Load, and clears what it serves
 * before it ends.
 */
#include "documents/document_copies.h"

#include "documents/document_server.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "imaging/pdf_panel.h"
#include "printing/print_request.h"
#include "support/test_runner.h"

#include <QPdfDocument>
#include <QPdfWriter>
#include <QTcpSocket>

namespace {

// A file that cannot be opened gives the word "missing", so a comparison fails with a readable
// value instead of an empty one.
QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : "missing";
}

QByteArray Load(const QString& url)
{
    const QUrl address(url);
    QTcpSocket socket;
    socket.connectToHost("127.0.0.1", quint16(address.port()));
    // The socket keeps the request until the connection stands, so nothing waits for it before.
    // The path is sent percent-encoded, since the space and the ä in a file name would break the
    // request line.
    socket.write("GET " + address.path(QUrl::FullyEncoded).toLatin1() +
                 " HTTP/1.1\r\nHost: localhost\r\n\r\n");
    // The answer is complete when the server closes the connection. Five quiet seconds alone do
    // not end the loop while the socket is still connected.
    while (socket.waitForReadyRead(5000) || socket.state() == QTcpSocket::ConnectedState) {
    }
    const QByteArray answer = socket.readAll();
    // The body begins 4 bytes after the start of the empty line that ends the header. Any other
    // status, or no answer at all, counts as "refused".
    return answer.startsWith("HTTP/1.1 200") ? answer.mid(answer.indexOf("\r\n\r\n") + 4) : "refused";
}

}  // namespace

class TDocumentCopiesTest : public QObject
{
    Q_OBJECT

private slots:
    void ADocumentTakesItsPicturesAlong_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        // To reach "bild ä.png" the name must lose its query ?x, and %20 and %C3%A4 must be
        // decoded to a space and an ä.
        QTest::newRow("html") << "a.html" << QByteArray("<IMG SRC='../pictures/bild%20%C3%A4.png?x'>");
        // The picture is two steps away: the page names a.css without quotes, and a.css names the
        // picture. The "a = b" in the text looks like an attribute but must not be reported as a
        // missing file.
        QTest::newRow("style sheet") << "a.htm" << QByteArray("<link href=a.css><p>a = b</p>");
        // The mark #x is no part of the file name. The next page links back to a.html, so
        // following the links has to come to an end in a circle.
        QTest::newRow("the next page") << "a.html" << QByteArray("<a href='next.html#x'>");
        // The value 1.4301 has a dot like a file name, yet it must cause no message.
        QTest::newRow("xml") << "a.xml"
                             << QByteArray("<part drawing=\"../pictures/bild ä.png\" norm=\"1.4301\"/>");
        // In the file four backslashes stand for one: RTF doubles each, and so does the field. The
        // \'e4 is the ä as a single byte.
        QTest::newRow("rtf") << "a.rtf"
                             << QByteArray("{\\rtf1 {\\*\\fldinst {INCLUDEPICTURE \"..\\\\\\\\pictures"
                                           "\\\\\\\\bild \\'e4.png\"}}}");
        // The field lies in the file as UTF-16, two bytes for each character. Many of them are
        // zero, so the length is given and not left to a terminator.
        const QString field = u"HYPERLINK \"../pictures/bild ä.png\""_qs;
        QTest::newRow("doc") << "a.doc"
                             << "\xD0\xCF\x11\xE0" + QByteArray(reinterpret_cast<const char*>(field.utf16()),
                                                                field.size() * 2);
    }
    void ADocumentTakesItsPicturesAlong()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        const QTemporaryDir folder;
        WriteTextToFile(folder.filePath("from/de/" + name), content);
        WriteTextToFile(folder.filePath("from/de/a.css"),
                        "body { background: url('../pictures/bild ä.png') }");
        WriteTextToFile(folder.filePath("from/de/next.html"),
                        "<a href='a.html'><img srcset='../pictures/bild%20ä.png 300w'>");
        WriteTextToFile(folder.filePath("from/pictures/bild ä.png"), "picture");
        QStringList messages;
        QVERIFY(CopyImportDocument(folder.filePath("from/de/" + name), folder.filePath("to/de/" + name),
                                   &messages, "Laufrad", false));
        QCOMPARE(messages, QStringList());
        // The picture keeps its place relative to the document: from/de and from/pictures become
        // to/de and to/pictures.
        const QByteArray picture = ContentOf(folder.filePath("to/pictures/bild ä.png"));
        QCOMPARE(DecryptWithPassword(picture, "Laufrad"), std::optional<QByteArray>("picture"));

        // And out of the catalogue again
        const auto inTheWay = [&] {
            return FindFilesInTheWay(folder.filePath("to/de/" + name), folder.filePath("out/de/" + name),
                                     "Laufrad");
        };
        QCOMPARE(inTheWay(), QStringList());
        QVERIFY(CopyDocumentFiles(folder.filePath("to/de/" + name), folder.filePath("out/de/" + name),
                                  &messages, "Laufrad", false));
        // The document comes back byte for byte, so its links are not rewritten on either way.
        QCOMPARE(ContentOf(folder.filePath("out/de/" + name)), content);
        QCOMPARE(ContentOf(folder.filePath("out/pictures/bild ä.png")), "picture");
        QVERIFY(inTheWay().contains(folder.filePath("out/pictures/bild ä.png")));
    }

    void WhatIsMissingOrLeadsOutIsLeftBehind()
    {
        const QTemporaryDir folder;
        WriteTextToFile(folder.filePath("secret.txt"), "secret");
        WriteTextToFile(folder.filePath("from/a.html"),
                        "<a href='../secret.txt'><a href='http://x.example/y.png'><img src='missing.png'>");
        QStringList messages;
        QVERIFY(CopyImportDocument(folder.filePath("from/a.html"), folder.filePath("x/to/a.html"), &messages,
                                   {}, true));
        // Just the missing picture is reported. The web address and the file that leads out are
        // passed over without a message.
        QCOMPARE(messages.size(), 1);
        QVERIFY(messages[0].contains("missing.png"));
        // Had ../secret.txt come along, it would lie in x beside the folder "to".
        QCOMPARE(QDir(folder.filePath("x")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                 QStringList("to"));
        // A document that is missing itself makes the copy fail, and its message is added behind
        // the one already in the list.
        QVERIFY(!CopyImportDocument(folder.filePath("no.html"), folder.filePath("x/no.html"), &messages, {},
                                    true));
        QVERIFY(messages[1].contains("no.html"));
    }

    void AProgramBringsItsFolder()
    {
        const QTemporaryDir folder;
        for (const QString& name : QStringList{"a.exe", "b.dll", "sub/c.dll"})
            WriteTextToFile(folder.filePath("from/" + name), "x");
        // The files beside the program come along, the subfolder does not. The result is false
        // even so, which means that false does not stand for nothing copied. The list of messages
        // may be left out.
        QVERIFY(!CopyImportDocument(folder.filePath("from/a.exe"), folder.filePath("to/a.exe"), nullptr, {},
                                    true));
        QCOMPARE(QDir(folder.filePath("to")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                 QStringList({"a.exe", "b.dll"}));
    }

    void AProtectedPdfCanBeRead()
    {
        const QTemporaryDir folder;
        const QString source = folder.filePath("a.pdf");
        {
            // The braces end the writer, so that a.pdf is closed on disk before it is copied.
            QPdfWriter writer(source);
            QPainter(&writer).drawRect(0, 0, 100, 100);
        }
        QVERIFY(CopyImportDocument(source, folder.filePath("b.pdf"), nullptr, {}, false));
        QVERIFY(ContentOf(folder.filePath("b.pdf")).contains("/Encrypt"));
        QPdfDocument pdf;
        // The file opens although no password is given: the protection does not hinder reading.
        QCOMPARE(pdf.load(folder.filePath("b.pdf")), QPdfDocument::Error::None);
        TNqPdf panel;
        QVERIFY(panel.OpenDocument(folder.filePath("b.pdf")));
        QVERIFY(panel.PrintPages({.outputFile = folder.filePath("printed.pdf")}));
        QVERIFY(ContentOf(folder.filePath("printed.pdf")).contains("/Encrypt"));
        QCOMPARE(pdf.load(folder.filePath("printed.pdf")), QPdfDocument::Error::None);
        // With true as the last argument the PDF stays as it is, byte for byte. This comparison
        // must come before the source is overwritten below.
        QVERIFY(CopyImportDocument(source, folder.filePath("c.pdf"), nullptr, {}, true));
        QCOMPARE(ContentOf(folder.filePath("c.pdf")), ContentOf(source));
        WriteTextToFile(source, "no PDF");
        // What is no PDF cannot be protected and arrives unchanged.
        ProtectPdfFile(source, folder.filePath("d.pdf"));
        QCOMPARE(ContentOf(folder.filePath("d.pdf")), "no PDF");
    }

    void TheServerKnowsOnlyWhatItWasGiven()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("Zeichnung ä.svg");
        WriteTextToFile(file, EncryptWithPassword("drawing", "Laufrad"));
        WriteTextToFile(folder.filePath("other.svg"), "other");
        const QString url = MakeDocumentUrl(file, "Laufrad");
        QVERIFY(url.startsWith(LocalDocumentServerUrl()));
        QCOMPARE(Load(url), "drawing");
        // The file exists and its path is right, but no address was made for it. The next request
        // shows the other side: a served file is refused once the 32 hex digits are cut out of its
        // address.
        QCOMPARE(Load(LocalDocumentServerUrl() + folder.filePath("other.svg")), "refused");
        QCOMPARE(Load(QString(url).replace(QRegularExpression("/[0-9a-f]{32}/"), "/")), "refused");
        // The address that worked above must stop working, though the file still lies on disk.
        GetDocumentServer().FlushServedDocuments();
        QCOMPARE(Load(url), "refused");
    }
};

ORVANE_TEST(TDocumentCopiesTest)
#include "document_copies_test.moc"
