/*
 * Runs work in a forked child and reports its outcome through the exit status.
 */
#include "support/child_process.h"

#include <QtGlobal>
#include <exception>
#include <sys/wait.h>
#include <unistd.h>

pid_t StartProcess(const std::function<void()>& work)
{
    const pid_t process = fork();
    if (process != 0)
        return process;
    try {
        work();
        // Leaves without the exit handlers and static destructors inherited from the parent.
        _exit(0);
    } catch (const std::exception& error) {
        qWarning("%s", error.what());
        _exit(1);
    }
}

bool WaitForSuccess(pid_t process)
{
    int status = -1;
    return waitpid(process, &status, 0) == process && status == 0;
}
