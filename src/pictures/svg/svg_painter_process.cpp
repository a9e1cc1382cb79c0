/*
 * Runs the program svg_painter as a child process and talks to it over a socket pair; the pixels
 * come back through a shared file in memory. Take hands out the waiting spare process or starts
 * one, Ask sends a request and waits for the answer, and GiveBack has the painter forget its
 * drawing and keeps it as the new spare. A process that no longer answers is simply dropped, as
 * its destructor ends the child.
 */
#include "pictures/svg/svg_painter_process.h"

#include "foundation/system/errors.h"
#include "foundation/system/helper_programs.h"
#include "foundation/text/translation.h"
#include "pictures/raster/raster.h"

#include <QFile>
#include <atomic>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// The process that waits for the next drawing. It ends by itself when our end of its socket is closed.
std::atomic<TSvgPainterProcess*> spare = nullptr;

// The painter ends itself when its time is up, but not while somebody has stopped it.
void LimitWaiting(int socket, std::chrono::milliseconds time)
{
    // Whole seconds, rounded down, and two more: 2500 ms gives 4 s. That is always over a second
    // later than the painter's own limit. When it passes, sending or receiving fails and Ask
    // returns nothing.
    const timeval limit = {time.count() / 1000 + 2, 0};
    for (const int direction : {SO_SNDTIMEO, SO_RCVTIMEO})
        setsockopt(socket, SOL_SOCKET, direction, &limit, sizeof limit);
}

// 0 when it fails.
pid_t Spawn(QByteArray program, int input, int pixelFile)
{
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The socket goes first, because its own number may be the one that the pixel file takes next.
    // The copies made by dup2 stay open in the new program, although the originals are marked
    // close-on-exec.
    posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, pixelFile, svgPixelFile);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_adddup2(&files, STDOUT_FILENO, STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, svgPixelFile + 1);

    // A signal ends the painter when its time is up, so the painter must not inherit it as blocked or
    // ignored.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t set;
    sigemptyset(&set);
    // The set is copied here while it is empty, so that no signal is blocked, and only then gets
    // SIGALRM for the defaults.
    posix_spawnattr_setsigmask(&attributes, &set);
    sigaddset(&set, SIGALRM);
    posix_spawnattr_setsigdefault(&attributes, &set);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    pid_t id = 0;
    char* arguments[] = {program.data(), nullptr};
    const int failure = posix_spawn(&id, arguments[0], &files, &attributes, arguments, environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    // posix_spawn returns the error itself and does not set errno.
    return failure ? 0 : id;
}

}  // namespace

std::unique_ptr<TSvgPainterProcess> TSvgPainterProcess::Start()
{
    return std::unique_ptr<TSvgPainterProcess>(new TSvgPainterProcess);
}

std::unique_ptr<TSvgPainterProcess> TSvgPainterProcess::Take()
{
    // The exchange empties the place in one step, so two threads cannot get the same process. A
    // spare that has ended is destroyed here and replaced.
    std::unique_ptr<TSvgPainterProcess> process(spare.exchange(nullptr));
    return process && !process->HasEnded() ? std::move(process) : Start();
}

void TSvgPainterProcess::GiveBack(std::unique_ptr<TSvgPainterProcess> process)
{
    // The whole answer to the last request must have been read before, since HasEnded takes
    // waiting bytes for the end. At most one spare is kept: the older one comes out of the
    // exchange and is ended, as is a process that cannot be reached.
    if (process && process->Send({.task = TSvgTask::Forget}, {}, PictureTimeLimit()))
        process.reset(spare.exchange(process.release()));
}

TSvgPainterProcess::TSvgPainterProcess()
{
    const QString program = FindHelperProgram("svg_painter");
    if (int ends[2]; socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0) {
        m_socket = ends[0];
        m_pixelFile = memfd_create("pixels", MFD_CLOEXEC);
        m_id = m_pixelFile < 0 ? 0 : Spawn(QFile::encodeName(program), ends[1], m_pixelFile);
        // The painter has its own copy. If ours stayed open, we would not notice when the painter
        // ends.
        close(ends[1]);
        if (m_id)
            return;
        // The destructor does not run when the constructor throws, so both are closed here.
        close(m_socket);
        close(m_pixelFile);
    }
    throw NqException(TranslateText("!!Das Programm zum Zeichnen lässt sich nicht starten") + ": " + program);
}

TSvgPainterProcess::~TSvgPainterProcess()
{
    close(m_socket);
    close(m_pixelFile);
    kill(m_id, SIGKILL);
    // Collects the ended child, which would otherwise remain as a zombie; a signal may interrupt
    // the waiting.
    while (waitpid(m_id, nullptr, 0) < 0 && errno == EINTR) {
    }
}

// Between two requests, nothing comes from it but its end.
bool TSvgPainterProcess::HasEnded() const
{
    pollfd socket = {m_socket, POLLIN, 0};
    // Does not wait. A closed connection is reported even though only POLLIN is asked for.
    return poll(&socket, 1, 0) > 0;
}

// None means that the painter has ended or took too long. A refusal is an answer too, with isDone
// 0; the bytes it announces must be received before the next request.
std::optional<TSvgAnswer> TSvgPainterProcess::Ask(const TSvgRequest& request, const QByteArray& bytes,
                                                  std::chrono::milliseconds time)
{
    TSvgAnswer answer;
    if (!Send(request, bytes, time) || !Receive(&answer, sizeof answer))
        return std::nullopt;
    return answer;
}

bool TSvgPainterProcess::ReadPixels(uchar* pixels, qint64 byteCount)
{
    // pread names its offset and so leaves alone the file position that both processes share.
    // False when the file is shorter than byteCount.
    return MoveAllBytes(
        byteCount, [&](qint64 done) { return pread(m_pixelFile, pixels + done, byteCount - done, done); });
}

bool TSvgPainterProcess::Send(TSvgRequest request, const QByteArray& bytes, std::chrono::milliseconds time)
{
    request.byteCount = bytes.size();
    request.memoryBytes = HelperMemoryLimit();
    request.milliseconds = time.count();
    // Set anew for each request, as the socket keeps the limit of the one before.
    LimitWaiting(m_socket, time);
    return SendBytes(m_socket, &request, sizeof request) && SendBytes(m_socket, bytes.data(), bytes.size());
}
