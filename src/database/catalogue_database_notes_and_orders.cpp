/*
 * Saves, loads and deletes the attachments and rows of notes, and reads orders by user and number.
 * The keys of both depend on the data version, so each method builds them through NoteKey,
 * OrderKey or OrdersKey with the configured version.
 */
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/notes.h"
#include "database/order_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"

#include <QFileInfo>

bool TArvDbs::SaveNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    const std::optional<QByteArray> packed =
        ReadBlob(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()), NOTIZ::N_ATTACH);
    if (packed)
        WriteTextToFile(fileName, *UnpackAttachment(*packed).data);
    return packed.has_value();
}

bool TArvDbs::LoadNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    // With an empty file name this stays empty and is written all the same, which removes an
    // earlier attachment's content.
    TNoteAttachment attachment;
    if (!fileName.isEmpty()) {
        const qint64 size = GetFileSize64(fileName);
        // A negative size means that the file could not be measured. Both refusals come before
        // reading the file, and the stored attachment stays as it was.
        if (size < 0 || size > GetDataBase().GetMaxBlobSize())
            return false;
        // Only the bare name is stored, without the folder it came from.
        attachment = {QFileInfo(ToNativePath(fileName)).fileName(), TSourceFile(fileName).readAll()};
    }
    return WriteBlob(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()), NOTIZ::N_ATTACH,
                     PackAttachment(attachment));
}

void TArvDbs::DeleteNote(const TNotizParameter& subject, const QString& runningNumber)
{
    DeleteRecords(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()));
}

TArvRecords TArvDbs::ReadOrderRecords(bool headers, const QString& user, const QString& orderId)
{
    const QString& table = headers ? BEST_H : BESTELL;
    const int dataVersion = GetConfig().GetDataVersion();
    // An empty order number asks for the orders of the user. If that key is empty as well, the
    // next line reads the whole table.
    const TArvKey key =
        orderId.isEmpty() ? OrdersKey(user, dataVersion) : OrderKey(user, orderId, dataVersion);
    return key.empty() ? ReadAllRecords(table) : ReadRecords(table, key);
}

std::optional<TArvRecord> TArvDbs::ReadOrderHeader(const QString& user, const QString& orderId)
{
    return ReadRecord(BEST_H, OrderKey(user, orderId, GetConfig().GetDataVersion()));
}
