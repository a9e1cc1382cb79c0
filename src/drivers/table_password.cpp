#include "drivers/table_password.h"

#include "drivers/enciphered_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

void CopyTables(TSqlConnection& connection, const std::function<void(const QString&)>& beforeTable)
{
    // Indexes first: SQLite then copies their entries as they are, instead of sorting them.
    for (const QStringList& row :
         connection.ReadRows("select sql from old.sqlite_master where sql is not null order by rowid"))
        connection.Execute(row[0]);
    for (const QStringList& row :
         connection.ReadRows("select name from old.sqlite_master where type = 'table' order by rowid")) {
        if (beforeTable)
            beforeTable(WideUpperCase(row[0]));
        const QString name = u'"' + QString(row[0]).replace("\"", "\"\"") + u'"';
        connection.Execute("insert into main." + name + " select * from old." + name);
    }
}

void Replace(const QString& path, const QString& newPath)
{
    if (const int error = RenameOver(newPath, path))
        throw NqException(qt_error_string(error));
}

}  // namespace

void ChangeTablePassword(const QString& dataFolder, const QString& oldPassword, const QString& newPassword,
                         const std::function<void(const QString& table)>& beforeTable)
{
    const QFileInfo file(ToDiskPath(dataFolder + u'/' + catalogueFileName));
    if (file.size() == 0)
        return;
    const QString path = file.canonicalFilePath();
    const TFolderUse use(file.path(), TFolderUse::Exclusive);
    if (TEncipheredFile::Unlock(path, newPassword))
        return;
    if (use.IsRefused())
        throw NqException("!!Der Katalog ist noch in einem anderen Fenster oder Programm geöffnet.");
    const auto source = TEncipheredFile::Unlock(path, oldPassword);
    if (!source)
        throw NqException("!!Passwort in Konfigurationsdatei passt nicht zu Datenbankpasswort");

    const QString newPath = path + ".new";
    QFile::remove(newPath);  // of a program that was killed
    const auto removeRest = qScopeGuard([&] { QFile::remove(newPath); });
    const auto target = TEncipheredFile::Unlock(newPath, newPassword);
    if (!target)
        throw NqException("!!Der Katalog ist noch in einem anderen Fenster oder Programm geöffnet.");

    TSqlConnection connection("QSQLITE");
    connection.Open(target->Address());
    connection.Execute("pragma journal_mode = off");
    connection.Execute("attach database :File as old", {{":File", source->Address()}});
    // Keeps out writers on other machines until the file is replaced.
    connection.Execute("pragma old.locking_mode = exclusive");
    connection.Execute("begin immediate");
    CopyTables(connection, beforeTable);
    connection.Execute("commit");
    Replace(path, newPath);
}
