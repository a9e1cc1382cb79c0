/*
 * Checks TFileLock between processes that share one file and the lock file beside it. A child
 * process takes the lock and either holds it for a while or dies with it, and the parent then
 * tries to get it.
 */
#include "foundation/files/file_lock.h"

#include "support/child_process.h"
#include "support/ordinary_rights.h"
#include "support/test_runner.h"

#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

class TFileLockTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KeepOrdinaryRights(); }
    void WaitsForALockFileOfAnotherUser();
    void PassesOverTheLockOfADeadProcess();

private:
    QTemporaryDir m_folder;
    // Members are initialised in the order of declaration, so the folder must stay first.
    const QString m_file = m_folder.filePath("Arv.nqk");
    const QString m_lockFile = m_file + ".lock";
};

void TFileLockTest::WaitsForALockFileOfAnotherUser()
{
    const pid_t other = StartProcess([&] {
        const TFileLock lock(m_file, 0s);
        QFile::setPermissions(m_lockFile, QFile::ReadOwner);
        // Creating the file tells the parent that the lock is held. The size of 1 set after the
        // pause proves that the parent really waited.
        QFile(m_file).open(QFile::WriteOnly);
        QThread::msleep(300);
        QFile::resize(m_file, 1);
    });
    QTRY_VERIFY(QFile::exists(m_file));
    QVERIFY(TFileLock(m_file, 60s).IsLocked());
    QCOMPARE(QFileInfo(m_file).size(), 1);
    QVERIFY(WaitForSuccess(other));
}

void TFileLockTest::PassesOverTheLockOfADeadProcess()
{
    QVERIFY(WaitForSuccess(StartProcess([&] {
        umask(077);
        const TFileLock lock(m_file, 0s);
        // Ends the child without running destructors, so the lock is not given back.
        _exit(0);
    })));
    QVERIFY(QFileInfo(m_lockFile).permission(QFile::ReadOther | QFile::WriteOther));
    const TFileLock lock(m_file, 0s);
    QVERIFY(lock.IsLocked());
    QVERIFY(!TFileLock(m_file, 20ms).IsLocked());
}

ORVANE_TEST(TFileLockTest)
#include "file_lock_test.moc"
