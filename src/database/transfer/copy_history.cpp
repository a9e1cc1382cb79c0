/*
 * Keeps the history of copies in the server's table KEYVALUE, where each receipt is part of a key
 * and the marks of its items are the value. Read collects these rows into sets, and BringTo adds
 * the receipts that the server lacks. Writing may be forbidden to the user: the functions that
 * write through TryToWrite log the failure and go on, and those that return a text then return an
 * empty one. Marks of sent items stand under a key of their own, so that Read doesn't take them
 * for copies.
 */
#include "database/transfer/copy_history.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

#include <QRandomGenerator>
#include <QUuid>
#include <functional>
#include <utility>

namespace {

const QString keyStart = userTablesIdentifier + u'\\';
const QString sentKeyStart = userTablesIdentifier + ".SENT\\";  // no copy
// Three marks of 16 digits and two spaces make 50 characters.
constexpr int marksInValue = 3;                                 // as many as fit
constexpr int rowsAtOnce = 100;
const QString metCopy = "copied";

bool TryToWrite(const std::function<void()>& write)
{
    try {
        write();
        return true;
    } catch (const NqException& error) {  // this user may not write there
        LogFailure(error);
        return false;
    }
}

// Seven marks give three rows, whose keys end in \0, \1 and \2, with 3, 3 and 1 marks. Without
// marks there is one row under the key itself, so that the receipt is known all the same.
TArvRecords MakeRows(const QString& key, const QStringList& marks)
{
    TArvRecords rows;
    const auto add = [&](const QString& rowKey, const QString& value) {
        TArvRecord row;
        row.SetValue(KEYVALUE::KV_KEY, rowKey);
        row.SetValue(KEYVALUE::KV_VALUE, value);
        rows.Add(row);
    };
    if (marks.isEmpty())
        add(key, metCopy);
    for (qsizetype i = 0; i < marks.size(); i += marksInValue)
        add(key + u'\\' + QString::number(i / marksInValue), marks.mid(i, marksInValue).join(u' '));
    return rows;
}

}  // namespace

// Sends blocks of 100: 250 rows go as 100, 100 and 50. It opens no transaction, so a caller who
// wants all or nothing must do that.
void InsertKeyValues(TArvDbs& server, const TArvRecords& rows)
{
    TArvRecords block;
    for (const TArvRecord& row : rows) {
        block.Add(row);
        if (block.Count() == rowsAtOnce)
            server.InsertRecords(KEYVALUE, std::exchange(block, {}));
    }
    server.InsertRecords(KEYVALUE, block);
}

// A random number of 64 bits in hexadecimal digits. It can't contain a backslash or a space, at
// which keys and values are split.
QString MakeReceipt() { return QString::number(QRandomGenerator::system()->generate64(), 16); }

TItemMarks SplitMarks(const QString& text)
{
    const QStringList marks = text.split(u' ', Qt::SkipEmptyParts);
    return {marks.begin(), marks.end()};
}

TCopyHistory TCopyHistory::Read(TArvDbs& server)
{
    TCopyHistory history;
    history.Add(shippedCopy, {});
    if (!server.TableExists(KEYVALUE))
        return history;
    for (const TArvRecord& row : server.ReadAllRecords(KEYVALUE)) {
        const QString key = row.GetValue(KEYVALUE::KV_KEY);
        if (!key.startsWith(keyStart))
            continue;
        const QStringList names = key.mid(keyStart.size()).split(u'\\');
        // Only keys with a part number carry marks. The value of the others is just a word and
        // must not be read as a mark. Parts of one receipt are united by Add.
        const bool hasMarks = names.size() > 1;
        history.Add(names.first(), hasMarks ? SplitMarks(row.GetValue(KEYVALUE::KV_VALUE)) : TItemMarks());
    }
    return history;
}

void TCopyHistory::BringTo(TArvDbs& server) const
{
    if (!server.TableExists(KEYVALUE))
        return;
    const TCopyHistory there = Read(server);
    // Items that the server has met by any copy needn't be written again. A receipt whose items
    // are all known still gets its row, since MakeRows writes one for an empty list.
    const TItemMarks met = there.ItemsMet(*this);
    TryToWrite([&] {
        TArvTransaction transaction(server);
        for (const auto& [receipt, items] : m_copies.asKeyValueRange())
            if (!there.Has(receipt))
                InsertKeyValues(server, MakeRows(keyStart + receipt, (items - met).values()));
        transaction.Commit();
    });
}

void TCopyHistory::Forget(const TItemMarks& items)
{
    // Without this, copies known by their receipt alone would be removed below even when there is
    // nothing to forget.
    if (items.isEmpty())
        return;
    for (TItemMarks& ofCopy : m_copies)
        ofCopy -= items;
    m_copies.removeIf([](const auto& copy) { return copy.value().isEmpty(); });
}

void TCopyHistory::FollowMarks(const QHash<QString, QString>& marks)
{
    // The former marks stay beside the new ones. The inner loop runs over a copy of the set, since
    // the set itself grows meanwhile.
    for (TItemMarks& ofCopy : m_copies)
        for (const QString& mark : TItemMarks(ofCopy))
            if (const auto now = marks.find(mark); now != marks.end())
                ofCopy += *now;
}

// If this one knows a with x and b without items, and the other knows b with y and c with z, the
// result is x and y. The copy c hasn't been here, so z doesn't count.
TItemMarks TCopyHistory::ItemsMet(const TCopyHistory& other) const
{
    TItemMarks met;
    for (const TItemMarks& items : m_copies)
        met += items;
    for (const auto& [receipt, items] : other.m_copies.asKeyValueRange())
        if (Has(receipt))
            met += items;
    return met;
}

QString IdentifyUserTables(TArvDbs& server, const QString& former)
{
    if (!server.TableExists(KEYVALUE))
        return {};
    // An identifier that is already there wins over the former one, as existing copies refer to
    // it.
    if (const QString stored = server.ReadKeyValue(userTablesIdentifier); !stored.isEmpty())
        return stored;
    const QString made = former.isEmpty() ? QUuid::createUuid().toString(QUuid::Id128) : former;
    return TryToWrite([&] { server.WriteKeyValue(userTablesIdentifier, made); }) ? made : QString();
}

QString LeaveReceipt(TArvDbs& server)
{
    const QString receipt = MakeReceipt();
    return TryToWrite([&] { server.WriteKeyValue(keyStart + receipt, metCopy); }) ? receipt : QString();
}

bool KnowsReceipt(TArvDbs& server, const QString& receipt)
{
    // A receipt with marks always has a part 0, and one without marks has the plain key, so two
    // lookups are enough.
    const QString key = keyStart + receipt;
    return server.TableExists(KEYVALUE) && (server.RecordExists(KEYVALUE, {{KEYVALUE::KV_KEY, key}}) ||
                                            server.RecordExists(KEYVALUE, {{KEYVALUE::KV_KEY, key + "\\0"}}));
}

TItemMarks ReadSentItems(TArvDbs& server)
{
    TItemMarks items;
    if (server.TableExists(KEYVALUE))
        for (const TArvRecord& row : server.ReadAllRecords(KEYVALUE))
            if (row.GetValue(KEYVALUE::KV_KEY).startsWith(sentKeyStart))
                items += SplitMarks(row.GetValue(KEYVALUE::KV_VALUE));
    return items;
}

void NoteSentItems(TArvDbs& server, const TItemMarks& items)
{
    if (items.isEmpty() || !server.TableExists(KEYVALUE))
        return;
    TryToWrite([&] {
        TArvTransaction transaction(server);
        // The new random number only keeps the keys of several senders apart. It is not the
        // receipt of a copy.
        InsertKeyValues(server, MakeRows(sentKeyStart + MakeReceipt(), items.values()));
        transaction.Commit();
    });
}
