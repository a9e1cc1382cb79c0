/*
 * Child processes claim a folder in shared mode under several accounts, and an exclusive request
 * must then name those accounts. Once the children are dead, the same request must be granted.
 */
#include "drivers/folder_use.h"

#include "support/child_process.h"
#include "support/test_runner.h"

#include <csignal>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

class TFolderUseTest : public QObject
{
    Q_OBJECT

private slots:
    void NamesAllOtherUsersOfAFolder()
    {
        if (geteuid() != 0)
            QSKIP("Only root can act as other users.");
        const QTemporaryDir folder;
        QList<pid_t> viewers;
        for (const uid_t user : {0, 1, 2, 2})
            viewers += StartProcess([&] {
                // The claim is made while the child is still root, because a QTemporaryDir belongs
                // to its creator alone.
                const TFolderUse use(folder.path(), TFolderUse::Shared);
                if (setuid(user) == 0 && prctl(PR_SET_DUMPABLE, 1) == 0)  // else /proc says that it is root's
                    pause();
            });
        // Root is the one who asks and isn't listed; the two viewers of user 2 count as one name.
        const std::set<QString> others = {"bin", "daemon"};
        // The children need a moment to start, hence the repeated question.
        QTRY_COMPARE(TFolderUse(folder.path(), TFolderUse::Exclusive).OtherUsers(), others);
        for (const pid_t viewer : viewers) {
            kill(viewer, SIGKILL);
            waitpid(viewer, nullptr, 0);
        }
        const TFolderUse use(folder.path(), TFolderUse::Exclusive);
        QVERIFY(!use.IsRefused());
    }
};

ORVANE_TEST(TFolderUseTest)
#include "folder_use_test.moc"
