/*
 * Recognises an unchanged file by its SHA-256 checksum, kept in the installation log.
 */
#include "database/installed_tables.h"

#include <QCryptographicHash>
#include <QFile>

static const QString tablesMark = "Deinstall\\UserTables";

QString ChecksumOfFile(const QString& fileName)
{
    QFile file(fileName);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    return file.open(QFile::ReadOnly) && hash.addData(&file) ? QString::fromLatin1(hash.result().toHex())
                                                             : QString();
}

void NoteInstalledTables(TArvConfigXML& log, const QString& userFile)
{
    // Has to run before the user can change the file. If it can't be read, the mark is empty,
    // which counts as none.
    log.WriteString(tablesMark, ChecksumOfFile(userFile));
}

bool HasInstalledTables(const TArvConfigXML& log) { return !log.ReadString(tablesMark).isEmpty(); }

bool AreTablesAsInstalled(const TArvConfigXML& log, const QString& userFile)
{
    const QString mark = log.ReadString(tablesMark);
    // Without the first test, a missing mark would equal the empty checksum of an unreadable file.
    return !mark.isEmpty() && mark == ChecksumOfFile(userFile);
}
