/*
 * Keeps notes about users and their computers as rows of the server's KEYVALUE table, so that one
 * computer can learn what another did. Users, computers and lists stand there as hashed marks
 * behind fixed prefixes. Leaving with a copy writes a stamp, noting the same computer again clears
 * it, and StampOfLeaving reports it to the user's other computers. Without the table, nothing is
 * written and the reading functions return empty results.
 */
#include "database/transfer/user_computers.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/transfer/copy_history.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_name.h"
#include "sql/many_keys.h"

#include <QCryptographicHash>
#include <QDir>
#include <QSysInfo>

namespace {

const QString keyStart = userTablesIdentifier + ".USERS\\";

QString MarkOf(const QStringList& names)  // short enough for a key, whatever the names are
{
    // The line break keeps the parts apart: "ab", "c" and "a", "bc" give different texts. Eight
    // bytes make 16 hex digits. Stored rows are found again only while the order, the separator
    // and the hash stay the same.
    const QByteArray text = names.join(u'\n').toUtf8();
    return QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Sha256).first(8).toHex());
}

QString MarkOfUser() { return MarkOf({GetCurrentUserName()}); }

const QString keyOfRestoration = userTablesIdentifier + ".RESTORED";

QString KeyOfLeaving() { return userTablesIdentifier + ".LEFT\\" + MarkOfUser(); }

// Its number alone doesn't tell: it is given again after a deletion.
QString KeyOfDoubt(const TArvRecord& head)
{
    return userTablesIdentifier + ".DOUBT\\" +
           MarkOf({head.GetValue(BEST_H::B_USER), head.GetValue(BEST_H::B_SATZID),
                   head.GetValue(BEST_H::B_BDATUM)});
}

void WriteIfAllowed(TArvDbs& server, const QString& key, const QString& value)
{
    try {
        if (server.TableExists(KEYVALUE))
            server.WriteKeyValue(key, value);
    } catch (const NqException& error) {  // this user may not write there
        LogFailure(error);
    }
}

}  // namespace

QString MarkOfUserComputer()
{
    return MarkOf({GetCurrentUserName(), QSysInfo::machineHostName(), QDir::homePath()});
}

void NoteUserComputer(TArvDbs& server)
{
    if (server.GetConfig().IsDatabaseLocal() || !server.TableExists(KEYVALUE))
        return;
    try {
        const QString key = keyStart + MarkOfUserComputer();
        ReadAhead(server, KEYVALUE,
                  {{{KEYVALUE::KV_KEY, key}},
                   {{KEYVALUE::KV_KEY, KeyOfLeaving()}},
                   {{KEYVALUE::KV_KEY, keyOfRestoration}}});
        if (server.ReadKeyValue(key).isEmpty())
            server.WriteKeyValue(key, MarkOfUser());
        // Only the computer named in the note clears it. A note of another one must stay, since
        // StampOfLeaving looks for it.
        if (server.ReadKeyValue(KeyOfLeaving()).startsWith(MarkOfUserComputer()))
            server.WriteKeyValue(KeyOfLeaving(), {});
    } catch (const NqException& error) {  // this user may not write there
        LogFailure(error);
    }
}

void NoteLeaving(TArvDbs& server)
{
    WriteIfAllowed(server, KeyOfLeaving(), MarkOfUserComputer() + u' ' + HexStampNow());
}

void NoteRestoration(TArvDbs& server, const QString& stamp)
{
    WriteIfAllowed(server, keyOfRestoration, stamp);
}

QString StampOfLeaving(TArvDbs& server)
{
    if (!server.TableExists(KEYVALUE))
        return {};
    const QString left = server.ReadKeyValue(KeyOfLeaving());
    // A note of this computer counts as empty. The later stamp is found by comparing texts, so
    // stamps must sort like their times; an empty one comes before any other.
    return std::max(left.startsWith(MarkOfUserComputer()) ? QString() : left.section(u' ', 1),
                    server.ReadKeyValue(keyOfRestoration));
}

void NoteListInDoubt(TArvDbs& server, const TArvRecord& head)
{
    WriteIfAllowed(server, KeyOfDoubt(head), "deleted");
}

QStringList NumbersOfListsInDoubt(TArvDbs& server, const TArvRecords& heads)
{
    // Leads from a key back to the number of its list. A row puts the list in doubt by its key
    // alone, whatever its value.
    QHash<QString, QString> numbers;
    for (const TArvRecord& head : heads)
        numbers[KeyOfDoubt(head)] = head.GetValue(BEST_H::B_SATZID);
    QStringList inDoubt;
    if (!numbers.isEmpty() && server.TableExists(KEYVALUE))
        for (const TArvRecord& row :
             server.ReadRecordsWhere(KEYVALUE, EqualsAnyOf({KEYVALUE, KEYVALUE::KV_KEY}, numbers.keys())))
            inDoubt += numbers.value(row.GetValue(KEYVALUE::KV_KEY));
    return inDoubt;
}

TUserComputers ReadUserComputers(TArvDbs& server)
{
    TUserComputers computers;
    if (server.TableExists(KEYVALUE))
        for (const TArvRecord& row : server.ReadAllRecords(KEYVALUE))
            if (const QString key = row.GetValue(KEYVALUE::KV_KEY); key.startsWith(keyStart))
                computers[key.mid(keyStart.size())] = row.GetValue(KEYVALUE::KV_VALUE);
    return computers;
}

bool HasOtherComputer(const TUserComputers& computers)
{
    const QStringList ofUser = computers.keys(MarkOfUser());
    // This computer is taken off the count if it is noted: two with this one give 2 > 1, this one
    // alone 1 > 1, and a single other one 1 > 0.
    return ofUser.size() > qsizetype(ofUser.contains(MarkOfUserComputer()));
}
