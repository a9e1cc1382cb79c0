#include "exchange/web_copy.h"
#include "foundation/files/file_tools.h"
#include "support/test_runner.h"
#include "support/test_web_server.h"

namespace {

QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : "missing";
}

struct TCopy : TNqWebCopy
{
    TCopy()
    {
        OnError = [this](int code, const QString&) { errors += QString::number(code); };
    }

    TNqWebCopyItem& Add(const TTestWebServer& server, const QString& url, const QString& folder)
    {
        Items.push_back({.URL = url,
                         .TargetDir = folder,
                         .HttpUserID = server.user,
                         .HttpPass = server.password,
                         .FTPHost = "127.0.0.1",
                         .FTPPort = server.port,
                         .FTPUserID = server.user,
                         .FTPPassword = server.password});
        return Items.back();
    }

    QStringList errors;
};

}  // namespace

class TWebCopyTest : public QObject
{
    Q_OBJECT

private slots:
    void OnlyAWholeFileTakesTheOldOnesPlace_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<QString>("error");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("there") << "Stück 1 #2.txt"
                               << "" << QByteArray("new");
        QTest::newRow("missing") << "missing.zip"
                                 << "404" << QByteArray("missing");
        QTest::newRow("cut off") << "cut"
                                 << "-1" << QByteArray("missing");
    }
    void OnlyAWholeFileTakesTheOldOnesPlace()
    {
        QFETCH(QString, page);
        QFETCH(QString, error);
        QFETCH(QByteArray, content);
        const TTestWebServer server;
        const QTemporaryDir folder;
        WriteTextToFile(server.folder.filePath("Stück 1 #2.txt"), "new");
        WriteTextToFile(folder.filePath(page), "old");
        TCopy copy;
        copy.Add(server, QString("http://127.0.0.1:%1/").arg(server.port) + page, folder.path());
        copy.Execute();
        QCOMPARE(copy.errors.join(u' '), error);
        QCOMPARE(ContentOf(folder.filePath(page)), content);
    }

    void AServerThatHasMovedIsFollowedWhereThatIsSafe_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("error");
        QTest::newRow("another page") << "/new.txt"
                                      << "";
        QTest::newRow("HTTPS") << "https://127.0.0.1:%1/new.txt"
                               << "";
        QTest::newRow("HTTPS elsewhere, without the login") << "https://localhost:%1/new.txt"
                                                            << "401";
        QTest::newRow("elsewhere") << "http://localhost:%1/new.txt"
                                   << "302";
        QTest::newRow("in a circle") << "/moved"
                                     << "302";
    }
    void AServerThatHasMovedIsFollowedWhereThatIsSafe()
    {
        QFETCH(QString, address);
        QFETCH(QString, error);
        const TTestWebServer server;
        const TTestWebServer safe("https");
        const QTemporaryDir folder;
        address.replace("%1", QString::number(safe.port));
        WriteTextToFile(server.folder.filePath("moved"), address.toUtf8());
        for (const TTestWebServer* there : {&server, &safe})
            WriteTextToFile(there->folder.filePath("new.txt"), "new");
        TCopy copy;
        copy.WithCert = false;
        QString text;
        copy.OnError = [&](int code, const QString& message) {
            copy.errors += QString::number(code);
            text = message;
        };
        copy.Add(server, QString("http://127.0.0.1:%1/moved").arg(server.port), folder.path());
        copy.Execute();
        QCOMPARE(copy.errors.join(u' '), error);
        QCOMPARE(ContentOf(folder.filePath("moved")), error.isEmpty() ? "new" : "missing");
        QVERIFY(error != "302" || text.contains(address));
    }

    void ALoginMayStandInTheAddressButIsNotShown()
    {
        const TTestWebServer server;
        const QTemporaryDir folder;
        WriteTextToFile(server.folder.filePath("update.txt"), "list");
        TCopy copy;
        TNqWebCopyItem& item = copy.Add(server, {}, folder.path());
        item.HttpUserID = item.HttpPass = QString();
        item.URL = QString("http://anna:geheim%20%C3%A4%E2%82%AC@127.0.0.1:%1/update.txt").arg(server.port);
        copy.Execute();
        QCOMPARE(copy.errors, QStringList());
        QCOMPARE(ContentOf(folder.filePath("update.txt")), "list");
        QCOMPARE(copy.ActUrl(), QString("http://127.0.0.1:%1/update.txt").arg(server.port));

        copy.Items[0].URL.replace("geheim", "falsch");
        copy.Execute();
        QCOMPARE(copy.errors, QStringList("401"));
    }

    void CookiesAndUploadsReachTheServerAlsoThroughAProxy()
    {
        const TTestWebServer server;
        const QTemporaryDir folder;
        WriteTextToFile(folder.filePath("order.xml"), "<order/>");
        TCopy copy;
        QByteArrayList answers;
        copy.OnResponse = [&](const QString&, const QByteArray& data) { answers += data; };
        TNqWebCopyItem page = copy.Add(server, "http://catalogue.invalid/fields", {});
        page.WithHttpProxy = true;
        page.HttpProxyHost = "127.0.0.1";
        page.HttpProxyPort = server.port;
        page.Cookies.Add("state", "1");
        page.Cookies.Add("user", "anna");
        page.Cookies.Add("state", "2");
        copy.Items = {page, page, page};
        copy.Items[1].Cookies.Add("bad", "x\r\nHost: elsewhere");
        copy.Items[2].URL = "http://catalogue.invalid/in/order.xml";
        copy.Items[2].TargetDir = folder.path();
        copy.Items[2].ConnectionConfigType = umUpload;
        copy.Execute();
        QCOMPARE(copy.errors, QStringList("-1"));
        QCOMPARE(answers, QByteArrayList({"state=2; user=anna, max-age=0", "taken"}));
        QCOMPARE(ContentOf(server.folder.filePath("uploaded order.xml")), "<order/>");

        QString text;
        copy.OnError = [&](int, const QString& message) { text = message; };
        page.HttpProxyHost = "localhost";
        page.HttpProxyPort = 1;
        copy.Items = {page};
        copy.Execute();
        QVERIFY2(text.startsWith("!!Der Proxyserver localhost"), qPrintable(text));
    }

    void AnUnknownCertificateNeedsTheUsersYes()
    {
        const TTestWebServer server("https");
        const QTemporaryDir folder;
        WriteTextToFile(server.folder.filePath("update.txt"), "list");
        const QString url = QString("https://127.0.0.1:%1/update.txt").arg(server.port);
        bool answer = false;
        int questions = 0;
        const auto load = [&](const QByteArray& accepted, bool withCert) {
            TCopy copy;
            copy.WithCert = withCert;
            copy.AcceptedCertificate = accepted;
            copy.OnSSLAuthentication = [&](const QStringList&, const QStringList& issuer, const QString&) {
                ++questions;
                return answer && issuer.join(u' ').contains("Pumpenwerk");
            };
            copy.Add(server, url, folder.path());
            copy.Execute();
            return std::pair(ContentOf(folder.filePath("update.txt")), copy.AcceptedCertificate);
        };
        QCOMPARE(load({}, true).first, "missing");
        answer = true;
        const auto [content, accepted] = load({}, true);
        QCOMPARE(content, "list");
        QCOMPARE(questions, 2);
        answer = false;
        QCOMPARE(load(accepted, true).first, "list");
        QCOMPARE(questions, 2);
        QCOMPARE(load("that of another server", true).first, "missing");
        QCOMPARE(questions, 3);
        QCOMPARE(load({}, false).first, "list");
    }

    void FtpFilesComeAndGo()
    {
        const TTestWebServer server("ftp");
        const TTestWebServer proxy;
        const QTemporaryDir folder;
        WriteTextToFile(server.folder.filePath("pub/neue Teile/update.txt"), "list");
        WriteTextToFile(folder.filePath("order.xml"), "<order/>");
        TCopy copy;
        TNqWebCopyItem item = copy.Add(server, "/pub/neue Teile/update.txt", folder.path());
        item.Protocol = wpFtp;
        item.FTPFolder = "/pub/neue Teile";
        copy.Items = {item, item, item, item, item};
        copy.Items[1].URL = "order.xml";
        copy.Items[1].ConnectionConfigType = umUpload;
        copy.Items[2].URL = "missing.zip";
        copy.Items[3].FTPPassword = "falsch";
        copy.Items[4].TargetFilename = "tunnel.txt";
        copy.Items[4].WithFtpProxy = true;
        copy.Items[4].FtpProxyHost = "127.0.0.1";
        copy.Items[4].FtpProxyPort = proxy.port;
        QByteArray first;
        copy.OnFileDone = [&](int index) {
            if (index == 0)
                first = ContentOf(folder.filePath("update.txt"));
        };
        copy.Execute();
        QCOMPARE(copy.errors, QStringList({"2", "401"}));
        QCOMPARE(first, "list");
        QCOMPARE(ContentOf(server.folder.filePath("pub/neue Teile/order.xml")), "<order/>");
        QCOMPARE(ContentOf(folder.filePath("tunnel.txt")), "list");
    }

    void AnFtpServerThatCantConnectBackIsConnectedTo_data()
    {
        QTest::addColumn<QString>("mode");
        QTest::newRow("refused") << "ftp 500";
        QTest::newRow("failed") << "ftp 200 425";
        QTest::newRow("failed after a promise") << "ftp 200 150 425";
    }
    void AnFtpServerThatCantConnectBackIsConnectedTo()
    {
        QFETCH(QString, mode);
        const TTestWebServer server(mode);
        const QTemporaryDir folder;
        WriteTextToFile(server.folder.filePath("update.txt"), "list");
        WriteTextToFile(folder.filePath("order.xml"), "<order/>");
        for (const QString& name : QStringList{"update.txt", "order.xml"}) {
            TCopy copy;
            TNqWebCopyItem& item = copy.Add(server, name, folder.path());
            item.Protocol = wpFtp;
            item.ConnectionConfigType = name == "order.xml" ? umUpload : umDownload;
            copy.Items.push_back(item);
            copy.Items[1].URL = "missing.zip";
            copy.Items[1].ConnectionConfigType = umDownload;
            copy.Execute();
            QCOMPARE(copy.errors, QStringList("2"));
        }
        QCOMPARE(ContentOf(folder.filePath("update.txt")), "list");
        QCOMPARE(ContentOf(server.folder.filePath("order.xml")), "<order/>");
    }

    void FoldersAreSourcesToo()
    {
        const QTemporaryDir source;
        const QTemporaryDir target;
        WriteTextToFile(source.filePath("a.zip"), QByteArray(3'000'000, 'a'));
        TCopy copy;
        const auto add = [&](const QString& url, TConnectionConfigType direction) {
            copy.Items.push_back({.URL = url,
                                  .TargetDir = target.path(),
                                  .Protocol = wpFile,
                                  .ConnectionConfigType = direction});
        };
        add(source.filePath("a.zip"), umDownload);
        add(source.filePath("missing.zip"), umDownload);
        add(source.filePath("back/a.zip"), umUpload);
        add(source.filePath(".."), umDownload);
        add(source.filePath("a.zip/a.zip"), umUpload);  // there is no such folder
        copy.Execute();
        QCOMPARE(copy.errors, QStringList({"2", "2", "-1"}));
        QCOMPARE(ContentOf(target.filePath("a.zip")), QByteArray(3'000'000, 'a'));
        QCOMPARE(ContentOf(source.filePath("back/a.zip")), QByteArray(3'000'000, 'a'));
    }

    void ACancelledTransferEndsAtOnceAndLeavesNothing()
    {
        const TTestWebServer server;
        const QTemporaryDir folder;
        TCopy copy;
        const QString base = QString("http://127.0.0.1:%1/").arg(server.port);
        copy.Add(server, base + "slow", folder.path());
        copy.Add(server, base + "slow", folder.path());
        int started = 0;
        copy.OnStart = [&](int) { ++started; };
        copy.OnProgress = [](bool& cancel, qint64 position, qint64 maximum, const QString&) {
            cancel = position == 1 && maximum == 1000;
        };
        copy.Execute();
        QCOMPARE(started, 1);
        QCOMPARE(copy.errors, QStringList());
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList());
    }
};

ORVANE_TEST(TWebCopyTest)
#include "web_copy_test.moc"
