#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"

static TArvKey NoteKey(const TArvConfig& config, const TNotizParameter& subject, const QString& runningNumber)
{
    TArvKey key = NotesKey(subject, config.GetDataVersion());
    key.push_back({NOTIZ::N_LFDNR, runningNumber});
    return key;
}

// Both tables of an order name it alike.
static TArvKey UserKey(const TArvConfig& config, const QString& user)
{
    return config.GetDataVersion() >= 26 ? TArvKey{{BEST_H::B_USER, user}} : TArvKey();
}

static TArvKey OrderKey(const TArvConfig& config, const QString& user, const QString& orderId)
{
    TArvKey key = UserKey(config, user);
    key.push_back({BEST_H::B_SATZID, orderId});
    return key;
}

bool TArvDbs::SaveNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    return SaveBlobToFile(NOTIZ, NoteKey(GetConfig(), subject, runningNumber), NOTIZ::N_ATTACH, fileName);
}

bool TArvDbs::LoadNoteAttachment(const TNotizParameter& subject, const QString& runningNumber,
                                 const QString& fileName)
{
    return LoadBlobFromFile(NOTIZ, NoteKey(GetConfig(), subject, runningNumber), NOTIZ::N_ATTACH, fileName);
}

void TArvDbs::DeleteNote(const TNotizParameter& subject, const QString& runningNumber)
{
    DeleteRecords(NOTIZ, NoteKey(GetConfig(), subject, runningNumber));
}

TArvRecords TArvDbs::ReadOrderRecords(bool headers, const QString& user, const QString& orderId)
{
    const QString& table = headers ? BEST_H : BESTELL;
    const TArvKey key = orderId.isEmpty() ? UserKey(GetConfig(), user) : OrderKey(GetConfig(), user, orderId);
    return key.empty() ? ReadAllRecords(table) : ReadRecords(table, key);
}

std::optional<TArvRecord> TArvDbs::ReadOrderHeader(const QString& user, const QString& orderId)
{
    return ReadRecord(BEST_H, OrderKey(GetConfig(), user, orderId));
}
