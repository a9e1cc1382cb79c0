/*
 * Runs small shell scripts to check how programs are started, waited for and reported on.
 * StartProcess returns at once, StartProcessAndWait gives the exit code, and
 * StartProcessAndWaitFor gives up after a time and reports a later failure through a callback.
 * Waiting runs the event loop, so timers set before a call fire in the middle of it, which the
 * last two tests use.
 */
#include "foundation/system/processes.h"

#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "support/test_runner.h"

using namespace std::chrono_literals;

class TProcessesTest : public QObject
{
    Q_OBJECT

private slots:
    void GivesTheExitCode_data();
    void GivesTheExitCode();
    void StartsWithoutWaiting();
    void TellsOfALateFailure();
    void FindsProgramAndFolderInAnyLetterCase();
    void TellsWhatCannotBeStarted();
    void LetsMessagesThroughMeanwhile();
    void EndsWaitingWhenTheProgramIsClosed();
};

void TProcessesTest::GivesTheExitCode_data()
{
    QTest::addColumn<QString>("script");
    QTest::addColumn<int>("expected");
    QTest::newRow("success") << "exit 0" << 0;
    QTest::newRow("failure") << "exit 3" << 3;
    // The shell sends the signal to itself, so there is no exit code and -1 stands in for it.
    QTest::newRow("crash") << "kill -SEGV $$" << -1;
    // After -c and the script, the next argument becomes $0, so the quoted text is $1 and the
    // empty one $2. Both must arrive unsplit and unexpanded.
    QTest::newRow("arguments as they are") << "test \"$1\" = 'a \"b\" $c' && test \"$2\" = ''" << 0;
    // read returns 1 at the end of its input, so this row fails if the program waits for a
    // terminal or is given a line.
    QTest::newRow("nothing to read") << "read line; test $? = 1" << 0;
}

void TProcessesTest::GivesTheExitCode()
{
    QFETCH(const QString, script);
    QTEST(StartProcessAndWait("sh", {"-c", script, "sh", "a \"b\" $c", ""}), "expected");
}

void TProcessesTest::StartsWithoutWaiting()
{
    const QTemporaryDir folder;
    StartProcess("sh", {"-c", "sleep 0.1; touch fertig"}, folder.path());
    QVERIFY(!QFileInfo::exists(folder.filePath("fertig")));
    QTRY_VERIFY(QFileInfo::exists(folder.filePath("fertig")));
}

void TProcessesTest::TellsOfALateFailure()
{
    bool hasFailed = false;
    const auto fail = [&] { hasFailed = true; };
    // The script takes 200 ms and the wait ends after 10 ms, so there is no exit code yet. The
    // callback needs the event loop, which QTRY_VERIFY runs.
    QCOMPARE(StartProcessAndWaitFor(10ms, "sh", {"-c", "sleep 0.2; exit 3"}, fail), std::nullopt);
    QVERIFY(!hasFailed);
    QTRY_VERIFY(hasFailed);
}

void TProcessesTest::FindsProgramAndFolderInAnyLetterCase()
{
    const QTemporaryDir folder;
    QVERIFY(QDir(folder.path()).mkdir("Tools") && QFile::link("/bin/sh", folder.filePath("Tools/Shell")));
    const QString stored = folder.path() + "\\tools";
    // The script looks for Shell by a relative name, so it succeeds only if the folder, too, was
    // found as Tools in spite of the lower case and the backslash.
    QCOMPARE(StartProcessAndWait(stored + "\\shell", {"-c", "test -e Shell"}, stored), 0);
    const QString relative = QDir().relativeFilePath(folder.filePath("Tools/Shell"));
    QVERIFY(QDir(folder.path()).mkpath("a/b/c/d/e/f/g/h"));
    // The relative path is reckoned from the caller's folder. Starting in one nested eight levels
    // deeper shows that the program is looked up before the folder changes.
    QCOMPARE(StartProcessAndWait(relative, {"-c", "exit 4"}, folder.filePath("a/b/c/d/e/f/g/h")), 4);
}

void TProcessesTest::TellsWhatCannotBeStarted()
{
    // Passed as function pointers, the start functions lose any default arguments, so all three
    // are given here.
    const auto errorOf = [](auto start, const QString& program, const QString& folder) {
        try {
            start(program, {}, folder);
            return QString("started");
        } catch (const NqException& error) {
            return QString(error.Text()).remove(QRegularExpression("\\w+: "));  // the system call that failed
        }
    };
    const QString expected =
        "!!Programm %1 kann nicht gestartet werden.\n\n" + QString::fromLocal8Bit(strerror(ENOENT));
    QCOMPARE(errorOf(StartProcess, "/fehlt/setup", "/"), expected.arg("/fehlt/setup"));
    QCOMPARE(errorOf(StartProcess, "/bin/true", "/fehlt"), expected.arg("/bin/true"));
    QCOMPARE(errorOf(StartProcessAndWait, "/fehlt/setup", "/"), expected.arg("/fehlt/setup"));
    QCOMPARE(errorOf(StartProcessAndWait, "/bin/true", "/fehlt"), expected.arg("/bin/true"));
}

void TProcessesTest::LetsMessagesThroughMeanwhile()
{
    bool wasPumping = false;
    bool hasLongWorkPainted = false;
    // Fires only once StartProcessAndWait runs the event loop. The queued call then needs a nested
    // LetMessagesThrough to arrive before window is destroyed.
    QTimer::singleShot(0, this, [&] {
        wasPumping = IsLettingMessagesThrough();
        bool isPainted = false;
        QObject window;
        QMetaObject::invokeMethod(
            &window, [&] { isPainted = true; }, Qt::QueuedConnection);
        LetMessagesThrough();
        hasLongWorkPainted = isPainted;
    });
    QCOMPARE(StartProcessAndWait("sleep", {"0.1"}), 0);
    QVERIFY(wasPumping);
    QVERIFY(hasLongWorkPainted);
    QVERIFY(!IsLettingMessagesThrough());
}

void TProcessesTest::EndsWaitingWhenTheProgramIsClosed()
{
    const QTemporaryDir folder;
    int result = 0;
    QTimer::singleShot(0, this, [&] {
        result = StartProcessAndWait("sh", {"-c", "sleep 0.5; touch fertig"}, folder.path());
        QVERIFY(!QFileInfo::exists(folder.filePath("fertig")));
    });
    QTimer::singleShot(100, qApp, &QCoreApplication::quit);
    // The wait runs inside this loop. quit comes after 100 ms and ends the wait with -1, while the
    // script sleeps 500 ms and must still create its file afterwards.
    QCoreApplication::exec();
    QCOMPARE(result, -1);
    QTRY_VERIFY(QFileInfo::exists(folder.filePath("fertig")));
}

ORVANE_TEST(TProcessesTest)
#include "processes_test.moc"
