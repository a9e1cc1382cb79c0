/*
 * Checks message passing between a TProcessListener and SendToOldestListener over a local socket
 * in the user's runtime folder. The listener lives on the test thread and needs its event loop, so
 * the sending call runs on a second thread while QSignalSpy::wait runs the loop. The folder test
 * redirects the environment to a temporary folder and expects both sides to refuse it.
 */
#include "foundation/system/process_endpoint.h"

#include "support/test_runner.h"

#include <QLocalSocket>
#include <QStandardPaths>
#include <future>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

class TProcessEndpointTest : public QObject
{
    Q_OBJECT

private slots:
    void DeliversWholeMessages_data();
    void DeliversWholeMessages();
    void DropsMessageOfSenderThatGaveUp();
    void RefusesUnsafeFolder_data();
    void RefusesUnsafeFolder();
};

void TProcessEndpointTest::DeliversWholeMessages_data()
{
    QTest::addColumn<QByteArray>("message");
    QTest::newRow("empty") << QByteArray("");
    // The explicit length 5 keeps the zeros, at which the constructor would otherwise stop after
    // "a".
    QTest::newRow("zeros") << QByteArray("a\0b\0\0", 5);
    QTest::newRow("longer than any buffer of the system") << QByteArray(3'000'000, 'x');
}

void TProcessEndpointTest::DeliversWholeMessages()
{
    QFETCH(const QByteArray, message);
    const TProcessListener listener("test");
    QSignalSpy received(&listener, &TProcessListener::MessageReceived);
    // If the wait below fails, the future's destructor still joins the thread before message,
    // which the lambda holds by reference, goes away.
    auto delivery =
        std::async(std::launch::async, [&] { return SendToOldestListener("test", message, 20s); });
    QVERIFY(received.wait(20'000));
    QCOMPARE(received.takeFirst().at(0).toByteArray(), message);
    QCOMPARE(delivery.get(), TDelivery::Accepted);
}

void TProcessEndpointTest::DropsMessageOfSenderThatGaveUp()
{
    const TProcessListener listener("test");
    QSignalSpy received(&listener, &TProcessListener::MessageReceived);
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation));
    // Sockets are listed only with QDir::System. Exactly one must match, or the raw connection
    // below might reach another listener.
    const QStringList sockets = folder.entryList({"orvane-test-*"}, QDir::System);
    QCOMPARE(sockets.size(), 1);

    QLocalSocket sender;
    sender.connectToServer(folder.filePath(sockets[0]));
    QTRY_COMPARE(sender.bytesAvailable(), 1);  // the greeting
    // QDataStream writes a four-byte length and then the four bytes of "late", so the message is
    // complete. No event loop runs between flush and abort, so the listener finds the sender gone
    // when it comes to read.
    QDataStream stream(&sender);
    stream << QByteArray("late");
    sender.flush();
    sender.abort();

    auto delivery =
        std::async(std::launch::async, [] { return SendToOldestListener("test", "in time", 20s); });
    QVERIFY(received.wait(20'000));
    QCOMPARE(received.takeFirst().at(0).toByteArray(), "in time");
}

void TProcessEndpointTest::RefusesUnsafeFolder_data()
{
    QTest::addColumn<bool>("isOurs");
    QTest::addColumn<int>("mode");
    QTest::addColumn<bool>("isLink");
    QTest::newRow("open to others") << true << 0755 << false;
    QTest::newRow("somebody else's") << false << 0700 << false;
    QTest::newRow("a link") << true << 0700 << true;
}

void TProcessEndpointTest::RefusesUnsafeFolder()
{
    QFETCH(const bool, isOurs);
    QFETCH(const int, mode);
    QFETCH(const bool, isLink);
    if (!isOurs && geteuid() != 0)
        QSKIP("only root can give a folder away");

    const QTemporaryDir temporary;
    const auto restore = qScopeGuard([runtime = qgetenv("XDG_RUNTIME_DIR"), temp = qgetenv("TMPDIR")] {
        qputenv("XDG_RUNTIME_DIR", runtime);
        qputenv("TMPDIR", temp);
    });
    qunsetenv("XDG_RUNTIME_DIR");
    qputenv("TMPDIR", temporary.path().toUtf8());
    // Without XDG_RUNTIME_DIR, Qt falls back to a folder below TMPDIR and creates it in this call,
    // so there is something to change below.
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    QVERIFY(folder.startsWith(temporary.path()));

    if (isLink) {
        // chmod follows the link, so the target ends up with mode 0700 and our ownership, and only
        // the link itself is left as a reason to refuse.
        QVERIFY(QDir().rename(folder, folder + "-elsewhere"));
        QVERIFY(QFile::link(folder + "-elsewhere", folder));
    }
    const QByteArray path = folder.toUtf8();
    QCOMPARE(chmod(path.constData(), mode_t(mode)), 0);
    if (!isOurs)
        QCOMPARE(chown(path.constData(), 12345, 12345), 0);

    QVERIFY(!TProcessListener("test").IsListening());
    QCOMPARE(SendToOldestListener("test", "x", 1s), TDelivery::NobodyListens);
}

ORVANE_TEST(TProcessEndpointTest)
#include "process_endpoint_test.moc"
