#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/order_keys.h"

bool TArvDbs::SaveNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    return SaveBlobToFile(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()),
                          NOTIZ::N_ATTACH, fileName);
}

bool TArvDbs::LoadNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    return LoadBlobFromFile(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()),
                            NOTIZ::N_ATTACH, fileName);
}

void TArvDbs::DeleteNote(const TNotizParameter& subject, const QString& runningNumber)
{
    DeleteRecords(NOTIZ, NoteKey(subject, runningNumber, GetConfig().GetDataVersion()));
}

TArvRecords TArvDbs::ReadOrderRecords(bool headers, const QString& user, const QString& orderId)
{
    const QString& table = headers ? BEST_H : BESTELL;
    const int dataVersion = GetConfig().GetDataVersion();
    const TArvKey key =
        orderId.isEmpty() ? OrdersKey(user, dataVersion) : OrderKey(user, orderId, dataVersion);
    return key.empty() ? ReadAllRecords(table) : ReadRecords(table, key);
}

std::optional<TArvRecord> TArvDbs::ReadOrderHeader(const QString& user, const QString& orderId)
{
    return ReadRecord(BEST_H, OrderKey(user, orderId, GetConfig().GetDataVersion()));
}
