/*
 * Runs a MariaDB server of its own on a temporary data folder. The constructor first lets the
 * server program fill that folder in a bootstrap run, then starts it as a real server on a free
 * port. Tests can kill, restart and freeze it; folder and port stay the same, so configurations
 * written by AddDatabase and AddDataSource remain valid after a restart.
 */
#include "support/test_server.h"

#include "configuration/config_keys.h"
#include "drivers/server_settings.h"
#include "drivers/sql_connection.h"
#include "sql/stored_login.h"

#include <QDeadlineTimer>
#include <QTcpServer>
#include <csignal>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

const QString program = "/usr/sbin/mariadbd";
constexpr int patience = 120'000;  // milliseconds

// A file that can't be read counts as empty, so a log that does not exist yet just lacks the words
// searched for.
QByteArray ReadFile(const QString& name)
{
    QFile file(name);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

int FindFreePort()
{
    // Without a port given, the system picks a free one. The listener gives it up on return, so
    // that the server can take it.
    QTcpServer listener;
    listener.listen(QHostAddress::LocalHost);
    return listener.serverPort();
}

}  // namespace

TTestServer::TTestServer()
{
    // The kernel kills the server when the thread that started it ends, so that none stays behind
    // after a crash.
    m_process.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    m_process.setStandardOutputFile(QProcess::nullDevice());
    // QProcess empties this file at each start. TryToStart relies on that: the "ready for
    // connections" of an earlier run would deceive it.
    m_process.setStandardErrorFile(m_folder.filePath("log"));
    QDir(m_folder.path()).mkpath("data");

    // The server's own tables. The script that would make them needs a package that starts a service.
    m_process.start(program, Arguments() << "--bootstrap");
    m_process.write("create database mysql;\nuse mysql;\n" +
                    ReadFile("/usr/share/mysql/mysql_system_tables.sql"));
    const QString user = login.user + "@'%'";
    // A bootstrap run starts without the privilege tables; they have to be loaded before a user
    // can be created.
    m_process.write(("flush privileges;\nset names utf8mb4;\ncreate user " + user + " identified by \"" +
                     login.password + "\";\ngrant all on *.* to " + user + " with grant option;\n")
                        .toUtf8());
    // The end of its input ends the bootstrap run.
    m_process.closeWriteChannel();
    if (!m_process.waitForFinished(patience) || m_process.exitCode() != 0)
        Fail();

    for (int attempt = 0; attempt < 5; ++attempt) {  // somebody else may take the port first
        m_port = FindFreePort();
        if (TryToStart())
            return;
    }
    Fail();
}

QStringList TTestServer::Arguments() const
{
    // The server accepts --no-defaults only as its first argument.
    QStringList arguments = {"--no-defaults",
                             "--datadir=" + m_folder.filePath("data"),
                             "--tmpdir=" + m_folder.path(),
                             "--socket=",
                             "--bind-address=127.0.0.1",
                             "--skip-name-resolve",
                             "--max-allowed-packet=128M",
                             "--innodb-log-file-size=64M",
                             "--innodb-use-native-aio=0",
                             "--debug-no-sync"};
    // The server refuses to run as root unless it is told so by name.
    if (geteuid() == 0)
        arguments += "--user=root";
    return arguments;
}

bool TTestServer::TryToStart()
{
    m_process.start(program, Arguments() << "--port=" + QString::number(m_port));
    // Waiting 20 ms for the end of the process is also the pause between two looks at the log. A
    // server that stops, perhaps because its port is taken, ends the loop early.
    for (const QDeadlineTimer end(patience); !end.hasExpired() && m_process.state() != QProcess::NotRunning;)
        if (!m_process.waitForFinished(20) &&
            ReadFile(m_folder.filePath("log")).contains("ready for connections"))
            return true;
    return false;
}

void TTestServer::Fail() const
{
    throw std::runtime_error("MariaDB did not start:\n" + ReadFile(m_folder.filePath("log")).toStdString());
}

void TTestServer::Start()
{
    if (!TryToStart())
        Fail();
}

void TTestServer::Kill()
{
    // The server gets no chance to shut down, as in a crash. The wait makes sure that port and
    // data folder are free for Start.
    m_process.kill();
    m_process.waitForFinished(patience);
}

void TTestServer::Pause() const
{
    // A stopped process keeps its connections open but answers nothing, until GoOn.
    kill(pid_t(m_process.processId()), SIGSTOP);
    siginfo_t stopped;
    // The signal takes effect a little later, so this waits until the process has really stopped.
    // WNOWAIT leaves the report in place, since QProcess watches the same child.
    waitid(P_PID, id_t(m_process.processId()), &stopped, WSTOPPED | WNOWAIT);  // its last thread
}

void TTestServer::GoOn() const { kill(pid_t(m_process.processId()), SIGCONT); }

void TTestServer::AddDatabase(TArvConfig& config)
{
    const TMySqlSettings settings = {
        .host = "localhost", .databaseName = "katalog" + QString::number(++m_databaseCount), .port = m_port};
    // The database is created first, over a connection that names none. The count gives
    // "katalog1", "katalog2" and so on.
    Execute("create database " + settings.databaseName);
    settings.Save(config);
    config.Write(keys::DatabaseType, TMySqlSettings::typeName);
    WriteLoginInfo(config, TMySqlSettings::typeName, login);
}

void TTestServer::AddDataSource(TArvConfig& config)
{
    AddDatabase(config);
    const QString name = TMySqlSettings::Load(config).databaseName;
    QFile file(m_folder.filePath("odbc.ini"));
    // Appending keeps the sections of earlier databases, one for each.
    if (!file.open(QIODevice::Append))
        throw std::runtime_error("odbc.ini can't be written");
    file.write(("[" + name + "]\nDriver=MariaDB Unicode\nSERVER=127.0.0.1\nPORT=" + QString::number(m_port) +
                "\nDATABASE=" + name + "\n")
                   .toUtf8());
    // The ODBC driver manager finds the file through this variable. The entries below then replace
    // the database type that AddDatabase wrote.
    qputenv("ODBCINI", file.fileName().toUtf8());
    config.Write(keys::DatabaseType, "MySQL");
    config.WriteString("DATABASE\\MySQL\\Alias", name);
    WriteLoginInfo(config, "MySQL", login);
}

void TTestServer::Execute(const QString& sql)
{
    TSqlConnection connection("QMYSQL");
    connection.SetServer({.host = "127.0.0.1", .port = m_port, .login = login});
    connection.Open({});
    connection.Execute(sql);
}
