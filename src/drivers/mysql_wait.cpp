#include "drivers/mysql_wait.h"

#include "drivers/silent_server.h"
#include "drivers/sql_errors.h"

#include <QElapsedTimer>
#include <QHostAddress>
#include <QSqlDriver>
#include <QSqlQuery>
#include <QVariant>
#include <cerrno>
#include <dlfcn.h>
#include <linux/sockios.h>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

namespace {

constexpr int ioWaitOption = 7024;  // MARIADB_OPT_IO_WAIT
constexpr int patience = 5000;      // milliseconds, more than a slow line needs for an answer
constexpr int patienceBehindPhoto = 30'000;
constexpr qint64 slowestLine = 8;  // bytes in a millisecond

struct TWaiting
{
    QString connectionName;
    QString address;             // of the server: its name may be known only beyond the silent line
    unsigned long threadId = 0;  // of the connection on the server
    quint64 answeredBytes = 0;   // of all that were sent
    bool wasForgotten = false;
};

enum class TStatementState
{
    Running,
    Idle,     // also for a connection that the server doesn't know any more
    Refused,  // the server is there, but doesn't tell
    Silent
};

// Connections by their socket, which is all that the client library tells. Each belongs to the thread that
// opened it.
thread_local QHash<int, TWaiting> waitingConnections;

int Poll(int socket, bool isReading, int milliseconds)
{
    pollfd wanted = {socket, short(isReading ? POLLIN : POLLOUT), 0};
    int outcome = 0;
    do
        outcome = poll(&wanted, 1, milliseconds);
    while (outcome < 0 && errno == EINTR);
    return outcome;
}

int UnsentBytes(int socket)
{
    int count = 0;
    ioctl(socket, SIOCOUTQ, &count);
    return count;
}

tcp_info TcpInfo(int socket)
{
    tcp_info info = {};
    socklen_t size = sizeof info;
    getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size);
    return info;
}

// A tunnel or a proxy takes a photo at once, and passes it on slowly. Until the server has all of it, the
// connection counts as idle there, and a second one may have to wait behind the photo.
bool MayBeUnderWay(int socket, qint64 milliseconds)
{
    const tcp_info info = TcpInfo(socket);
    const auto taken = qint64(info.tcpi_bytes_acked - waitingConnections.value(socket).answeredBytes);
    return info.tcpi_unacked == 0 && taken > milliseconds * slowestLine;
}

TStatementState StateOnServer(QSqlDatabase& aside, unsigned long threadId)
{
    const auto stateAfter = [](const QSqlError& error) {
        return IsServerUnreachable(error) ? TStatementState::Silent : TStatementState::Refused;
    };
    if (!aside.open())
        return stateAfter(aside.lastError());
    QSqlQuery query("select 1 from information_schema.processlist where command <> 'Sleep' and id = " +
                        QString::number(threadId),
                    aside);
    if (!query.isActive())
        return stateAfter(query.lastError());
    return query.next() ? TStatementState::Running : TStatementState::Idle;
}

TStatementState AskAside(const TWaiting& waiting, int milliseconds)
{
    const QString name = waiting.connectionName + "Aside";
    const auto remove = qScopeGuard([&] { QSqlDatabase::removeDatabase(name); });
    QSqlDatabase aside = QSqlDatabase::cloneDatabase(waiting.connectionName, name);
    aside.setHostName(waiting.address);
    aside.setConnectOptions(QString("MYSQL_OPT_CONNECT_TIMEOUT=%1;MYSQL_OPT_READ_TIMEOUT=%1;"
                                    "MYSQL_OPT_WRITE_TIMEOUT=%1")
                                .arg(milliseconds / 1000));
    return StateOnServer(aside, waiting.threadId);
}

// Takes the place of the library's own wait: above 0 when the socket is ready, 0 when the time is up.
int WaitForServer(int socket, char isReading, int milliseconds)
{
    const QDeadlineTimer writingEnds(milliseconds);
    QElapsedTimer clock;
    clock.start();
    // A firewall may have forgotten a connection that was idle for long. But after a gap in the line, too, it
    // takes a while until question and answer are sent again.
    int idleCount = 0;
    for (int unsent = UnsentBytes(socket);;) {
        int outcome = Poll(socket, isReading, std::min(milliseconds, patience));
        if (outcome != 0) {
            if (isReading)
                waitingConnections[socket].answeredBytes = TcpInfo(socket).tcpi_bytes_acked;
            return outcome;
        }
        // A picture on its way over a slow line also keeps the second connection waiting.
        if (const int left = UnsentBytes(socket); left != std::exchange(unsent, left))
            continue;
        const TWaiting waiting = waitingConnections.value(socket);
        const bool isUnderWay = MayBeUnderWay(socket, clock.elapsed());
        const TStatementState state = AskAside(waiting, isUnderWay ? patienceBehindPhoto : patience);
        idleCount = state == TStatementState::Idle && !isUnderWay ? idleCount + 1 : 0;
        if (state != TStatementState::Silent && (isReading ? idleCount < 2 : !writingEnds.hasExpired()))
            continue;
        outcome = Poll(socket, isReading, 0);  // the answer may have come meanwhile
        if (outcome == 0 && state == TStatementState::Silent)
            NoteSilence(QSqlDatabase::database(waiting.connectionName, false), true);
        waitingConnections[socket].wasForgotten = outcome == 0 && state == TStatementState::Idle;
        return outcome;
    }
}

QString AddressOfPeer(int socket)
{
    sockaddr_storage storage = {};
    socklen_t size = sizeof storage;
    auto* address = reinterpret_cast<sockaddr*>(&storage);
    return getpeername(socket, address, &size) == 0 ? QHostAddress(address).toString() : QString();
}

}  // namespace

void WaitWhileStatementRuns(const QSqlDatabase& connection)
{
    // Qt's driver has loaded it.
    void* library = dlopen("libmariadb.so.3", RTLD_LAZY | RTLD_NOLOAD);
    if (!library)
        return;
    const auto setOption = reinterpret_cast<int (*)(void*, int, ...)>(dlsym(library, "mysql_optionsv"));
    const auto getSocket = reinterpret_cast<int (*)(void*)>(dlsym(library, "mysql_get_socket"));
    const auto getThreadId = reinterpret_cast<unsigned long (*)(void*)>(dlsym(library, "mysql_thread_id"));
    const QVariant handle = connection.driver()->handle();
    if (setOption && getSocket && getThreadId && handle.isValid()) {
        void* client = *static_cast<void* const*>(handle.constData());
        const int socket = getSocket(client);
        waitingConnections.removeIf(
            [&](const auto& entry) { return entry->connectionName == connection.connectionName(); });
        waitingConnections[socket] = {connection.connectionName(), AddressOfPeer(socket),
                                      getThreadId(client)};
        // Ends the wait when nobody takes the question, and the server refuses to tell aside what it does.
        const int unsentLimit = 60'000;  // milliseconds
        setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &unsentLimit, sizeof unsentLimit);
        // The library has it send a sign of life, but not before firewalls forget the connection.
        const int idleSeconds = 60;
        setsockopt(socket, IPPROTO_TCP, TCP_KEEPIDLE, &idleSeconds, sizeof idleSeconds);
        setOption(client, ioWaitOption, &WaitForServer);
    }
    dlclose(library);
}

bool WasForgotten(const QSqlDatabase& connection)
{
    return std::ranges::any_of(waitingConnections, [&](const TWaiting& waiting) {
        return waiting.wasForgotten && waiting.connectionName == connection.connectionName();
    });
}
