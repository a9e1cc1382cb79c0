#include "drivers/catalogue_file.h"

#include "configuration/built_in_tables.h"
#include "drivers/enciphered_file.h"
#include "drivers/local_engine.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

#include <QFileInfo>

bool HoldsQuotes(const QString& path)
{
    const QFileInfo file(path);
    if (file.fileName().compare(catalogueFileName, Qt::CaseInsensitive) != 0 || file.size() == 0)
        return false;
    try {
        const auto unlocked = TEncipheredFile::Unlock(path, {});
        if (!unlocked)
            return false;
        TSqlConnection connection("QSQLITE");
        connection.Open(unlocked->Address());
        QStringList tables;
        for (const QStringList& row : connection.ReadRows("select name from sqlite_master"))
            tables += row[0];
        return !tables.isEmpty() && !tables.contains(KATALOG, Qt::CaseInsensitive);
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

bool IsDamagedCatalogue(const QString& path, const QString& password)
{
    if (QFileInfo(path).size() == 0)  // a missing one would be made
        return false;
    try {
        const auto unlocked = TEncipheredFile::Unlock(path, password);
        if (!unlocked)
            return false;
        TSqlConnection connection("QSQLITE");
        connection.Open(unlocked->Address());
        connection.ReadRows("select count(*) from sqlite_master");
        return false;
    } catch (const NqException& error) {  // on a disc, a whole one may fail to open, too
        LogFailure(error);
        return error.Text().contains("malformed") || error.Text().contains("not a database");
    }
}
