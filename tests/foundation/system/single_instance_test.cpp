#include "support/test_runner.h"

#include <QProcess>
#include <csignal>

namespace {

// The viewer's stand-in as a process of its own, killed at the end.
class TViewer
{
public:
    TViewer(const QString& program, const QStringList& arguments)
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(program, arguments);
    }
    ~TViewer()
    {
        // SIGKILL also ends a stopped process. Waiting for the end keeps this viewer from being
        // found by the next test.
        m_process.kill();
        m_process.waitForFinished();
    }

    QString NextLink()
    {
        // A line may arrive in pieces, so this waits until it is complete. "none" means that
        // nothing came, unlike the empty line of a viewer without a link.
        while (!m_process.canReadLine())
            if (!m_process.waitForReadyRead(20'000))
                return "none";
        return QString::fromUtf8(m_process.readLine().trimmed());
    }
    bool EndsWithoutLink() { return m_process.waitForFinished(20'000) && m_process.readAll().isEmpty(); }
    void Signal(int signal) { ::kill(pid_t(m_process.processId()), signal); }

private:
    QProcess m_process;
};

}  // namespace

class TSingleInstanceTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void HandsLinkToRunningViewer();
    void GoesOnWhenViewerHangs();
    void OldestSurvivorTakesOver();
    void LogsLinkOnRequest();

private:
    QTemporaryDir m_folder;
    // Initialised from m_folder, so it has to be declared after it.
    QString m_program = m_folder.filePath("viewer_stand_in");
};

void TSingleInstanceTest::initTestCase()
{
    // The program writes its log beside itself.
    QVERIFY(QFile::copy(QCoreApplication::applicationDirPath() + "/viewer_stand_in", m_program));
}

void TSingleInstanceTest::HandsLinkToRunningViewer()
{
    TViewer first(m_program, {});
    QCOMPARE(first.NextLink(), "");
    TViewer second(m_program, {"", "/link:4711,1,Ключ,2"});
    QVERIFY(second.EndsWithoutLink());
    QCOMPARE(first.NextLink(), "4711,1,Ключ,2");

    // Without a link there is nothing to hand over, so this viewer stays open beside the first.
    TViewer withoutLink(m_program, {"/PRICEFILE:x"});
    QCOMPARE(withoutLink.NextLink(), "");
}

void TSingleInstanceTest::GoesOnWhenViewerHangs()
{
    TViewer first(m_program, {});
    QCOMPARE(first.NextLink(), "");
    // The process still exists but can't answer, so the second viewer has to give up on it and
    // show the link itself.
    first.Signal(SIGSTOP);
    TViewer second(m_program, {"-LINK:a"});
    QCOMPARE(second.NextLink(), "a");

    first.Signal(SIGCONT);
    TViewer third(m_program, {"-LINK:b"});
    QVERIFY(third.EndsWithoutLink());
    // The first viewer is the oldest again once it goes on. Its next line is b, so the link it
    // missed while stopped was dropped and not shown late.
    QCOMPARE(first.NextLink(), "b");
}

void TSingleInstanceTest::OldestSurvivorTakesOver()
{
    TViewer first(m_program, {});
    QCOMPARE(first.NextLink(), "");
    TViewer second(m_program, {});
    QCOMPARE(second.NextLink(), "");
    TViewer third(m_program, {});
    QCOMPARE(third.NextLink(), "");

    // SIGKILL leaves no chance to tidy up. The next link must pass over what is left of the first
    // viewer and reach the second, not the younger third.
    first.Signal(SIGKILL);
    TViewer fourth(m_program, {"-LINK:a"});
    QVERIFY(fourth.EndsWithoutLink());
    QCOMPARE(second.NextLink(), "a");
}

void TSingleInstanceTest::LogsLinkOnRequest()
{
    TViewer viewer(m_program, {"-LINK:4711,1", "/debug:link"});
    QCOMPARE(viewer.NextLink(), "4711,1");
    QFile log(m_folder.filePath("Param.log"));
    QVERIFY(log.open(QIODevice::ReadOnly));
    QCOMPARE(log.readAll(), "4711,1\r\n");
}

ORVANE_TEST(TSingleInstanceTest)
#include "single_instance_test.moc"
