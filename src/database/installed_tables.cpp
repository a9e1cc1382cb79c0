#include "database/installed_tables.h"

#include <QCryptographicHash>
#include <QFile>

static const QString tablesMark = "Deinstall\\UserTables";

QString MarkOfTables(const QString& userFile)
{
    QFile file(userFile);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    return file.open(QFile::ReadOnly) && hash.addData(&file) ? QString::fromLatin1(hash.result().toHex())
                                                             : QString();
}

void NoteInstalledTables(TArvConfigXML& log, const QString& userFile)
{
    log.WriteString(tablesMark, MarkOfTables(userFile));
}

bool AreTablesAsInstalled(const TArvConfigXML& log, const QString& userFile)
{
    const QString mark = log.ReadString(tablesMark);
    return !mark.isEmpty() && mark == MarkOfTables(userFile);
}
