#include "drivers/mysql_wait.h"

#include <QSqlDriver>
#include <QSqlQuery>
#include <QVariant>
#include <cerrno>
#include <dlfcn.h>
#include <poll.h>

namespace {

constexpr int ioWaitOption = 7024;  // MARIADB_OPT_IO_WAIT

struct TWaiting
{
    QString connectionName;
    unsigned long threadId = 0;  // of the connection on the server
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

// A connection that a firewall has forgotten is idle, or unknown, to a server that answers all others.
bool IsStatementRunning(const TWaiting& waiting)
{
    const QString name = waiting.connectionName + "Aside";
    bool isRunning = false;
    {
        QSqlDatabase aside = QSqlDatabase::cloneDatabase(waiting.connectionName, name);
        if (aside.open()) {
            QSqlQuery query(
                "select 1 from information_schema.processlist where command <> 'Sleep' and id = " +
                    QString::number(waiting.threadId),
                aside);
            isRunning = query.next();
        }
    }
    QSqlDatabase::removeDatabase(name);
    return isRunning;
}

// Takes the place of the library's own wait: above 0 when the socket is ready, 0 when the time is up.
int WaitForServer(int socket, char isReading, int milliseconds)
{
    for (;;) {
        const int outcome = Poll(socket, isReading, milliseconds);
        if (outcome != 0 || !isReading)
            return outcome;
        if (!IsStatementRunning(waitingConnections.value(socket)))
            return Poll(socket, true, 0);  // the answer may have come meanwhile
    }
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
        waitingConnections[getSocket(client)] = {connection.connectionName(), getThreadId(client)};
        setOption(client, ioWaitOption, &WaitForServer);
    }
    dlclose(library);
}
