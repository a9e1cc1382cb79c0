/*
 * Starts other programs through QProcess, either detached or as children that are waited for while
 * messages are handled. The waiting variants share one path: build the process, start it, pump
 * messages, then turn its state into an exit code. A child that outlasts the wait is handed to a
 * list that keeps its object alive.
 */
#include "foundation/system/processes.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QProcess>
#include <memory>

using namespace std::chrono_literals;

namespace {

// A bare name is looked for where programs are installed. A relative one begins in our own current folder,
// not in the one that the program is to work in.
QString ProgramFile(const QString& program)
{
    // A slash decides: "tool" stays as it is for the search, while "bin/tool" becomes absolute
    // before the working folder can change its meaning.
    return ToNativePath(program).contains(u'/') ? QDir().absoluteFilePath(ToDiskPath(program)) : program;
}

// The other program writes where Orvane writes, and never waits for somebody to type.
std::unique_ptr<QProcess> MakeProcess(const QString& program, const QStringList& arguments,
                                      const QString& workingFolder)
{
    auto process = std::make_unique<QProcess>();
    process->setProgram(ProgramFile(program));
    process->setArguments(arguments);
    process->setWorkingDirectory(ToDiskPath(workingFolder));
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    process->setStandardInputFile(QProcess::nullDevice());
    return process;
}

[[noreturn]] void ThrowNotStarted(const QProcess& process)
{
    const QString text = TranslateText("!!Programm %s kann nicht gestartet werden.");
    throw NqException(WideFormat(text, {process.program()}) + "\n\n" + process.errorString());
}

std::unique_ptr<QProcess> Started(std::unique_ptr<QProcess> process)
{
    process->start();
    // -1 means no time limit, so false is a real failure to start and not a slow one.
    if (!process->waitForStarted(-1))
        ThrowNotStarted(*process);
    return process;
}

// None while it runs. The object then stays, because deleting it would end the other program.
std::optional<int> ExitCodeOf(std::unique_ptr<QProcess> process)
{
    if (process->state() != QProcess::NotRunning) {
        // Neither the list nor its processes are ever deleted, since the destructor of QProcess
        // kills a running child. Connections made to the object therefore keep working too.
        static auto* const leftRunning = new QList<QProcess*>;
        *leftRunning += process.release();
        return std::nullopt;
    }
    return process->exitStatus() == QProcess::NormalExit ? process->exitCode() : -1;
}

}  // namespace

void StartProcess(const QString& program, const QStringList& arguments, const QString& workingFolder)
{
    const auto process = MakeProcess(program, arguments, workingFolder);
    // A detached program is no child of this object, which may end here without harm to it.
    if (!process->startDetached())
        ThrowNotStarted(*process);
}

int StartProcessAndWait(const QString& program, const QStringList& arguments, const QString& workingFolder)
{
    auto process = Started(MakeProcess(program, arguments, workingFolder));
    QEventLoop untilEnd;
    QObject::connect(process.get(), &QProcess::finished, &untilEnd, &QEventLoop::quit);
    LetMessagesThroughUntilQuit(untilEnd);
    // The loop can also end because Orvane is closing. Then the process still runs, ExitCodeOf
    // gives nothing, and that becomes -1.
    return ExitCodeOf(std::move(process)).value_or(-1);
}

std::optional<int> StartProcessAndWaitFor(std::chrono::milliseconds time, const QString& program,
                                          const QStringList& arguments,
                                          const std::function<void()>& failedLate)
{
    auto process = Started(MakeProcess(program, arguments, {}));
    LetMessagesThroughUntil([&] { return process->state() == QProcess::NotRunning; }, time);
    // The half minute begins here, when the wait is over. With a wait of 5 s, a failure 20 s after
    // the start is reported, one after 40 s is not.
    if (process->state() != QProcess::NotRunning)
        QObject::connect(process.get(), &QProcess::finished,
                         [failedLate, late = QDeadlineTimer(30s)](int exitCode) {
                             if (exitCode != 0 && !late.hasExpired())
                                 failedLate();
                         });
    return ExitCodeOf(std::move(process));
}
