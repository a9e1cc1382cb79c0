/*
 * Compares the local notes and order lists with the server's, item by item, and sends what is new.
 * An item is a row of the first table with the rows of the same key in the other tables. If the
 * server's item has no new rows, the local changes are collected and written after the loop. If
 * both sides have new rows and differ, the local item is sent at once under a free number. Notes
 * and orders are handled in two separate runs.
 */
#include "installer/setup/sent_rows.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/dates.h"
#include "sql/block_reader.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <map>

namespace {

// A note, or the head of an order with its lines, by their tables
using TItem = std::map<QString, TArvRecords>;

class TRowSender
{
public:
    // The first table has a row for each item. All of them have its number.
    TRowSender(TArvDbs& local, TArvDbs& server, const QDateTime& since, const QStringList& tables,
               const QString& numberField)
        : m_local(local),
          m_server(server),
          m_since(since),
          m_tables(tables),
          m_numberField(numberField)
    {}

    void Run();

private:
    TItem Read(TArvDbs& dbs, const TArvKey& key) const;
    bool IsNew(const TArvRecord& row) const;
    bool HasNewRows(const TItem& item) const;
    bool IsSame(const TArvRecord& one, const TArvRecord& other) const;
    bool IsSame(const TItem& one, const TItem& other) const;
    void SendWithNewNumber(const TArvRecord& head, const TArvKey& key, TItem item);

    TArvDbs& m_local;
    TArvDbs& m_server;
    const QDateTime m_since;
    const QStringList m_tables;
    const QString m_numberField;
};

void TRowSender::Run()
{
    TItem changed;
    for (const TArvRecord& head : m_local.ReadAllRecords(m_tables.first())) {
        const TArvKey key = KeyOfStoredRow(m_local, m_tables.first(), head);
        TItem item = Read(m_local, key);
        // Nothing in this item has changed locally since the given time. Without a time, every row
        // counts as new.
        if (!HasNewRows(item))
            continue;
        const TItem stored = Read(m_server, key);
        // An item that the server lacks has no rows and so none that are new: it goes on to the
        // collecting below.
        if (HasNewRows(stored)) {
            if (!IsSame(item, stored))
                SendWithNewNumber(head, key, item);
            continue;
        }
        for (auto& [table, rows] : item) {
            // If the server still has the head, the old rows are left out, so they can't overwrite
            // anything there. If the head is gone, the whole item is sent, or its new lines would
            // arrive without their head.
            if (stored.at(m_tables.first()).Count() > 0)
                rows.DeleteIf([&](const TArvRecord& row) { return !IsNew(row); });
            changed[table].AppendCopies(rows);
        }
    }
    for (const auto& [table, rows] : changed)
        m_server.ReplaceRecordsWithBlobs(table, rows);
}

TItem TRowSender::Read(TArvDbs& dbs, const TArvKey& key) const
{
    TItem item;
    for (const QString& table : m_tables)
        item[table] = dbs.ReadRecordsWithBlobs(table, key);
    return item;
}

// A stamp may be up to two seconds older than its row.
bool TRowSender::IsNew(const TArvRecord& row) const
{
    // With a time of 12:00:10, a stamp of 12:00:08 is still new and one of 12:00:07 isn't.
    return !m_since.isValid() || HexStampToDateTime(row.GetValue(NOTIZ::T_STAMP)).addSecs(2) >= m_since;
}

bool TRowSender::HasNewRows(const TItem& item) const
{
    return std::ranges::any_of(item, [&](const auto& rowsOfTable) {
        return std::ranges::any_of(rowsOfTable.second, [&](const TArvRecord& row) { return IsNew(row); });
    });
}

bool TRowSender::IsSame(const TArvRecord& one, const TArvRecord& other) const
{
    // The number and the stamp are left out, so that an item is recognised under another number
    // too.
    return one.EqualsEx(other, {m_numberField, NOTIZ::T_STAMP}, true);
}

bool TRowSender::IsSame(const TItem& one, const TItem& other) const
{
    // The order of the rows doesn't matter: the counts must agree, and each row needs an equal one
    // on the other side.
    return std::ranges::all_of(m_tables, [&](const QString& table) {
        const TArvRecords& others = other.at(table);
        return one.at(table).Count() == others.Count() &&
               std::ranges::all_of(one.at(table), [&](const TArvRecord& row) {
                   return std::ranges::any_of(others,
                                              [&](const TArvRecord& stored) { return IsSame(row, stored); });
               });
    });
}

void TRowSender::SendWithNewNumber(const TArvRecord& head, const TArvKey& key, TItem item)
{
    TArvKey neighbours = key;  // the lists of the same user, or the notes on the same part
    std::erase_if(neighbours, [&](const TArvKeyField& field) { return field.name == m_numberField; });
    // Head and lines arrive together or not at all. The early return below leaves before anything
    // is written.
    TArvTransaction transaction(m_server, m_tables);
    int last = 0;
    for (const TArvRecord& row : m_server.ReadRecords(m_tables.first(), neighbours)) {
        TArvKey storedKey = neighbours;
        storedKey.push_back({m_numberField, row.GetValue(m_numberField)});
        // A repeated run finds the item here under the number it got last time, and adds no second
        // copy. The heads are compared first, which saves reading the lines of most items that
        // differ.
        if (IsSame(head, row) && IsSame(item, Read(m_server, storedKey)))
            return;  // it was sent before
        last = std::max(last, row.GetValue(m_numberField).toInt());
    }
    // Local items still waiting in the collection aren't on the server yet. If the server goes up
    // to 4 and the local side to 5, this item gets 6, not 5. Gaps below are not filled.
    for (const TArvRecord& row : m_local.ReadRecords(m_tables.first(), neighbours))  // they may follow
        last = std::max(last, row.GetValue(m_numberField).toInt());
    for (auto& [table, rows] : item) {
        for (int i = 0; i < rows.Count(); ++i)
            rows.GetRecord(i).SetValue(m_numberField, FormatFiveDigits(last + 1));
        m_server.ReplaceRecordsWithBlobs(table, rows);
    }
    transaction.Commit();
}

}  // namespace

void SendUserRows(TArvDbs& local, TArvDbs& server, const QDateTime& since)
{
    // Holds for both runs; the old value comes back even when one of them throws.
    const QScopedValueRollback keepStamps(server.ImportMode, true);
    TRowSender(local, server, since, {NOTIZ}, NOTIZ::N_LFDNR).Run();
    // The heads must be named first: Run takes its items from the first table, and the lines
    // follow by the same key.
    TRowSender(local, server, since, {BEST_H, BESTELL}, BEST_H::B_SATZID).Run();
}
