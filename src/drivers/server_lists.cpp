/*
 * Gathers the choices offered for a connection: SQL Servers from a search, the databases of one
 * server over ODBC, and the service names in "tnsnames.ora". Names of servers and services pass
 * through one helper that sorts them and drops repeats, while databases keep the order that the
 * server's own "order by" gave them.
 */
#include "drivers/server_lists.h"

#include "drivers/odbc.h"
#include "drivers/sql_connection.h"
#include "foundation/text/encodings.h"

#include <QFile>
#include <QRegularExpression>

namespace {

// Sorting comes first, because std::unique compares neighbours only. Both steps ignore case, so
// "ORCL" and "orcl" become one entry.
QStringList SortedOnce(QStringList names)
{
    names.sort(Qt::CaseInsensitive);
    const auto isSame = [](const QString& a, const QString& b) {
        return a.compare(b, Qt::CaseInsensitive) == 0;
    };
    names.erase(std::unique(names.begin(), names.end(), isSame), names.end());
    return names;
}

// Each entry is "NAME, OTHER = (…)".
QStringList ServicesInFile(QString text)
{
    static const QRegularExpression comments("#.*|^\\s*IFILE\\s*=.*",
                                             QRegularExpression::MultilineOption |
                                                 QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression separators("[\\s,=]+");
    QString outside;
    // Only text outside all parentheses is kept: "A, B = (X = (Y))" leaves "A, B = ", which is
    // split into "A" and "B". A surplus ")" leaves the depth at 0, so the entries after it are
    // still found.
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
    QStringList servers;
    LoadAvailableServerlist(sqlServers, servers, search);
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
    // The first file that opens decides, even if it names no service. An empty folder is skipped,
    // since it would lead to the root directory.
    for (const QString& folder : folders)
        if (QFile file(folder + "/tnsnames.ora"); !folder.isEmpty() && file.open(QIODevice::ReadOnly))
            return SortedOnce(ServicesInFile(Utf8ToWide(file.readAll())));
    return {};
}
