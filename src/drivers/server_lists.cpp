#include "drivers/server_lists.h"

#include "drivers/odbc.h"
#include "drivers/sql_connection.h"
#include "foundation/text/encodings.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QNetworkDatagram>
#include <QRegularExpression>
#include <QUdpSocket>

namespace {

QStringList SortedOnce(QStringList names)
{
    names.sort(Qt::CaseInsensitive);
    const auto isSame = [](const QString& a, const QString& b) {
        return a.compare(b, Qt::CaseInsensitive) == 0;
    };
    names.erase(std::unique(names.begin(), names.end(), isSame), names.end());
    return names;
}

// A 5, two bytes of length, and "ServerName;A;InstanceName;B;…;;" for each instance.
QStringList ServersInAnswer(const QByteArray& answer)
{
    static const QRegularExpression instance("ServerName;([^;]+);InstanceName;([^;]+);");
    QStringList servers;
    if (answer.startsWith('\5'))
        for (const QRegularExpressionMatch& match : instance.globalMatch(Cp1252ToWide(answer.mid(3))))
            servers += match.captured(1) +
                       (match.captured(2) == "MSSQLSERVER" ? QString() : u'\\' + match.captured(2));
    return servers;
}

// Each entry is "NAME, OTHER = (…)".
QStringList ServicesInFile(QString text)
{
    static const QRegularExpression comments("#.*|^\\s*IFILE\\s*=.*",
                                             QRegularExpression::MultilineOption |
                                                 QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression separators("[\\s,=]+");
    QString outside;
    int depth = 0;
    for (const QChar character : text.remove(comments)) {
        if (character == u'(')
            ++depth;
        else if (character == u')')
            depth = std::max(depth - 1, 0);
        else if (depth == 0)
            outside += character;
    }
    return outside.split(separators, Qt::SkipEmptyParts);
}

}  // namespace

QStringList LoadAvailableServers(const TServerSearch& search)
{
    QUdpSocket socket;
    if (!socket.bind(QHostAddress::AnyIPv4) || socket.writeDatagram("\2", search.address, search.port) < 0)
        return {};
    QStringList servers;
    for (const QDeadlineTimer end(search.milliseconds); !end.hasExpired();) {
        if (!socket.hasPendingDatagrams() && !socket.waitForReadyRead(int(end.remainingTime())))
            break;
        servers += ServersInAnswer(socket.receiveDatagram().data());
    }
    return SortedOnce(servers);
}

QStringList LoadAvailableDatabases(const QString& server, const TLogin& login)
{
    TSqlConnection connection("QODBC");
    connection.SetServer({.options = odbcOptions});
    connection.Open(SqlServerConnectionText(server, "master",
                                            login.user.isEmpty() ? std::nullopt : std::optional(login)));
    QStringList names;
    for (const QStringList& row : connection.ReadRows("SELECT name FROM sysdatabases order by name"))
        names += row.front();
    return names;
}

QStringList ListNetServiceNames()
{
    const QString home = qEnvironmentVariable("ORACLE_HOME");
    const QStringList folders = {qEnvironmentVariable("TNS_ADMIN"), "/etc",
                                 home.isEmpty() ? QString() : home + "/network/admin"};
    for (const QString& folder : folders)
        if (QFile file(folder + "/tnsnames.ora"); !folder.isEmpty() && file.open(QIODevice::ReadOnly))
            return SortedOnce(ServicesInFile(Utf8ToWide(file.readAll())));
    return {};
}
