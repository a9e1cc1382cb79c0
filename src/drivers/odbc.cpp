#include "drivers/odbc.h"

#include <QCoreApplication>
#include <QFile>

namespace {

// The last one by name, which is the newest where the names hold versions.
QString FindOdbcDriver(const QString& partOfName)
{
    QFile file(qEnvironmentVariable("ODBCSYSINI", "/etc") + u'/' +
               qEnvironmentVariable("ODBCINSTINI", "odbcinst.ini"));
    if (!file.open(QIODevice::ReadOnly))
        return {};
    QString found;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith(u'[') && line.endsWith(u']') && line.contains(partOfName, Qt::CaseInsensitive))
            found = std::max(found, line.mid(1).chopped(1));
    }
    return found;
}

// In braces, a value can't end early and bring settings of its own.
QString Setting(const QString& name, QString value) { return name + "={" + value.replace(u'}', "}}") + "};"; }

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
    }
    return text + (login ? LoginSettings(*login) : "Trusted_Connection=yes;");
}

QString OracleConnectionText(const QString& service, const TLogin& login)
{
    return Setting("DRIVER", FindOracleDriver()) + Setting("DBQ", service) + LoginSettings(login);
}
