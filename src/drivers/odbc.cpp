#include "drivers/odbc.h"

#include <QCoreApplication>
#include <QDir>
#include <algorithm>

namespace {

QString SystemFolder() { return qEnvironmentVariable("ODBCSYSINI", "/etc") + u'/'; }

QStringList SectionsOf(const QString& fileName)
{
    QFile file(fileName);
    QStringList sections;
    if (!file.open(QIODevice::ReadOnly))
        return sections;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith(u'[') && line.endsWith(u']'))
            sections += line.mid(1).chopped(1);
    }
    return sections;
}

// The last one by name, which is the newest where the names hold versions.
QString FindOdbcDriver(const QString& partOfName)
{
    QString found;
    for (const QString& name :
         SectionsOf(SystemFolder() + qEnvironmentVariable("ODBCINSTINI", "odbcinst.ini")))
        if (name.contains(partOfName, Qt::CaseInsensitive))
            found = std::max(found, name);
    return found;
}

// A setting of a connection text. In braces, a value can't end early and bring settings of its own.
QString Setting(const QString& name, QString value) { return name + "={" + value.replace(u'}', "}}") + "};"; }

// Not all drivers understand the name of a source or a service in braces.
QString SourceSetting(const QString& name, const QString& value)
{
    const bool isPlain = std::ranges::none_of(value, [](QChar c) { return QStringView(u";{}").contains(c); });
    return isPlain ? name + u'=' + value + u';' : Setting(name, value);
}

QString LoginSettings(const TLogin& login)
{
    return Setting("UID", login.user) + Setting("PWD", login.password);
}

}  // namespace

QString FindSqlServerDriver()
{
    const QString own = FindOdbcDriver("SQL Server");
    return own.isEmpty() ? FindOdbcDriver("FreeTDS") : own;
}

QString FindOracleDriver() { return FindOdbcDriver("Oracle"); }

QStringList LoadAliases()
{
    QStringList names = SectionsOf(qEnvironmentVariable("ODBCINI", QDir::homePath() + "/.odbc.ini")) +
                        SectionsOf(SystemFolder() + "odbc.ini");
    names.removeAll("ODBC");  // these two hold other settings
    names.removeAll("ODBC Data Sources");
    names.removeDuplicates();
    names.sort(Qt::CaseInsensitive);
    return names;
}

QString SqlServerConnectionText(const QString& server, const QString& database,
                                const std::optional<TLogin>& login)
{
    const QString driver = FindSqlServerDriver();
    QString text = Setting("DRIVER", driver) + Setting("SERVER", server) + Setting("DATABASE", database) +
                   Setting("APP", QCoreApplication::applicationName());
    if (driver.contains("FreeTDS", Qt::CaseInsensitive)) {
        text += "TDS_Version=7.4;ClientCharset=UTF-8;";
        if (!server.contains(u'\\') && !server.contains(u','))
            text += "PORT=1433;";
    } else {
        // Servers in a firm have made their certificate themselves. It keeps listeners out all the same.
        text += "Encrypt=yes;TrustServerCertificate=yes;";
    }
    return text + (login ? LoginSettings(*login) : "Trusted_Connection=yes;");
}

QString OracleConnectionText(const QString& service, const TLogin& login)
{
    return Setting("DRIVER", FindOracleDriver()) + SourceSetting("DBQ", service) + LoginSettings(login);
}

QString DataSourceConnectionText(const QString& dataSource, const TLogin& login)
{
    return SourceSetting("DSN", dataSource) + LoginSettings(login);
}

QString WithLogin(const QString& connectionText, const TLogin& login)
{
    return login.user.isEmpty() ? connectionText : connectionText + u';' + LoginSettings(login);
}
