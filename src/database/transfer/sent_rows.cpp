#include "database/transfer/sent_rows.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_edition.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_name.h"
#include "foundation/text/dates.h"
#include "sql/block_reader.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <optional>

namespace {

struct TMetItems
{
    TItemMarks there;
    TItemMarks here;
    // The user goes over for the first time, and his last edition has the last state of his lists. When he
    // does so again, on another computer, he may have tidied up there.
    bool isUserNew = false;
};

class TRowSender
{
public:
    TRowSender(TArvDbs& local, TArvDbs& server, const TMetItems& met, const TUserItemKind& kind,
               TFileOf owner)
        : m_local(local),
          m_server(server),
          m_met(met),
          m_kind(kind),
          m_owner(owner)
    {}

    void Run(TSeenItems& seen, const TTableProgressEvent& onProgress);

private:
    const QString& HeadTable() const { return m_kind.tables.first(); }
    bool IsLastState(const TArvRecord& head, const TArvKey& key) const;
    bool IsTooLarge(const TUserItem& item) const;  // for the server, which would end the connection
    bool IsSame(const TArvRecord& one, const TArvRecord& other) const;
    bool IsSame(const TUserItem& one, const TUserItem& other) const;
    // Both return the number that the item has on the server.
    QString Send(const TArvRecord& head, const TArvKey& key, const TUserItem& item);
    QString SendWithNewNumber(const TArvRecord& head, const TArvKey& key, TUserItem item);
    QString FindMoved(const TArvRecord& head, const TArvKey& key, const TUserItem& item) const;
    // Both give items of the user's file other numbers, and note those of his lists.
    void MakeRoom(const TArvRecord& head, const TArvKey& key, const TUserItem& item, TSeenItems& seen);
    void MoveAway(const TArvKey& key, const QString& number, TSeenItems& seen);
    QString NextNumber(const TArvKey& key) const;  // free on both sides
    TArvKey NeighboursOf(TArvKey key) const;  // the lists of the same user, or the notes on the same part
    void NoteNumber(const TArvRecord& list, const QString& number, TSeenItems& seen) const;
    void SetNumber(TUserItem& item, const QString& number) const;
    bool Renumber(TArvDbs& dbs, const TArvKey& key, const QString& number) const;

    TArvDbs& m_local;
    TArvDbs& m_server;
    const TMetItems& m_met;
    const TUserItemKind& m_kind;
    const TFileOf m_owner;
    TCopiedItems m_moved;  // found there under other numbers, which they keep
};

TArvKey WithNumber(TArvKey key, const QString& field, const QString& number)
{
    std::ranges::find(key, field, &TArvKeyField::name)->value = number;
    return key;
}

TUserItem WithNumber(TUserItem item, const QString& field, const QString& number)
{
    for (auto& [table, rows] : item)
        for (int i = 0; i < rows.Count(); ++i)
            rows.GetRecord(i).SetValue(field, number);
    return item;
}

bool IsOfSomebodyElse(const TArvRecord& list)
{
    const QString user = list.GetValue(BEST_H::B_USER);
    return !user.isEmpty() && user != GetCurrentUserName();
}

void TRowSender::Run(TSeenItems& seen, const TTableProgressEvent& onProgress)
{
    const TArvRecords heads = m_local.ReadAllRecords(HeadTable());
    int done = 0;
    for (const TArvRecord& head : heads) {
        if (onProgress)
            onProgress(done++, heads.Count(), {});
        TArvKey key = KeyOfStoredRow(m_local, HeadTable(), head);
        TUserItem item = ReadUserItem(m_local, m_kind, key);
        if (!m_met.there.contains(MarkOf(key, item)) || IsLastState(head, key)) {
            if (IsTooLarge(item)) {
                seen.leftOut += MarkOf(key, item);
                continue;
            }
            if (m_owner == TFileOf::Server)
                MakeRoom(head, key, item, seen);
            const QString number = Send(head, key, item);
            if (HeadTable() == BEST_H)
                NoteNumber(head, number, seen);
            if (m_owner == TFileOf::OlderServer ||
                (m_owner == TFileOf::User && Renumber(m_local, key, number))) {
                key = WithNumber(key, m_kind.numberField, number);
                SetNumber(item, number);
            }
        }
        seen.items.Add(key, item);
    }
}

bool TRowSender::IsTooLarge(const TUserItem& item) const
{
    const qint64 largest = m_server.GetDataBase().GetMaxBlobSize();
    for (const auto& [table, rows] : item)
        for (const TArvRecord& row : rows)
            for (int i = 0; i < row.FieldCount(); ++i)
                if (row.GetField(i).value.size() > largest)
                    return true;
    return false;
}

// The same list may have been here before: its user has taken back a change, or orders the same again.
bool TRowSender::IsLastState(const TArvRecord& head, const TArvKey& key) const
{
    if (!m_met.isUserNew || IsOfSomebodyElse(head))
        return false;
    const TUserItem stored = ReadUserItem(m_server, m_kind, key);
    return stored.at(HeadTable()).Count() == 0 || m_met.here.contains(MarkOf(key, stored));
}

void TRowSender::NoteNumber(const TArvRecord& list, const QString& number, TSeenItems& seen) const
{
    const QString former = list.GetValue(m_kind.numberField);
    if (m_owner == TFileOf::User)
        seen.listNumbers[former] = number;
    else if (m_owner == TFileOf::Installation && number != former)
        seen.listNumbers[list.GetValue(BEST_H::B_USER) + u'\t' + former] = number;
}

void TRowSender::SetNumber(TUserItem& item, const QString& number) const
{
    item = WithNumber(std::move(item), m_kind.numberField, number);
}

// False when the number is taken.
bool TRowSender::Renumber(TArvDbs& dbs, const TArvKey& key, const QString& number) const
{
    TArvTransaction transaction(dbs, m_kind.tables);
    if (dbs.ReadRecords(HeadTable(), WithNumber(key, m_kind.numberField, number)).Count() > 0)
        return false;
    TUserItem item = ReadUserItem(dbs, m_kind, key);  // another viewer may have changed it since
    SetNumber(item, number);
    for (const auto& [table, rows] : item) {
        dbs.ReplaceRecordsWithBlobs(table, rows);
        dbs.DeleteRecords(table, key);
    }
    transaction.Commit();
    return true;
}

void TRowSender::MakeRoom(const TArvRecord& head, const TArvKey& key, const TUserItem& item, TSeenItems& seen)
{
    const TUserItem stored = ReadUserItem(m_server, m_kind, key);
    if (stored.at(HeadTable()).Count() > 0) {
        if (IsSame(item, stored) || m_met.here.contains(MarkOf(key, stored)))
            return;
        MoveAway(key, NextNumber(key), seen);
    }
    if (const QString moved = FindMoved(head, key, item); !moved.isEmpty())
        MoveAway(WithNumber(key, m_kind.numberField, moved), head.GetValue(m_kind.numberField), seen);
}

void TRowSender::MoveAway(const TArvKey& key, const QString& number, TSeenItems& seen)
{
    const TArvRecords heads = m_server.ReadRecords(HeadTable(), key);
    if (!Renumber(m_server, key, number) || HeadTable() != BEST_H || IsOfSomebodyElse(heads.GetRecord(0)))
        return;
    const QString former = heads.GetRecord(0).GetValue(m_kind.numberField);
    seen.listNumbers[seen.listNumbers.key(former, former)] = number;  // it may have moved before
}

TArvKey TRowSender::NeighboursOf(TArvKey key) const
{
    std::erase_if(key, [&](const TArvKeyField& field) { return field.name == m_kind.numberField; });
    return key;
}

QString TRowSender::NextNumber(const TArvKey& key) const
{
    int last = 0;
    for (TArvDbs* dbs : {&m_server, &m_local})  // those here may follow
        for (const TArvRecord& row : dbs->ReadRecords(HeadTable(), NeighboursOf(key)))
            last = std::max(last, row.GetValue(m_kind.numberField).toInt());
    return FormatFiveDigits(last + 1);
}

bool TRowSender::IsSame(const TArvRecord& one, const TArvRecord& other) const
{
    return one.EqualsEx(other, QStringList(m_kind.numberField) + FieldsBesideContent(), true);
}

bool TRowSender::IsSame(const TUserItem& one, const TUserItem& other) const
{
    return std::ranges::all_of(m_kind.tables, [&](const QString& table) {
        const TArvRecords& others = other.at(table);
        return one.at(table).Count() == others.Count() &&
               std::ranges::all_of(one.at(table), [&](const TArvRecord& row) {
                   return std::ranges::any_of(others,
                                              [&](const TArvRecord& stored) { return IsSame(row, stored); });
               });
    });
}

QString TRowSender::Send(const TArvRecord& head, const TArvKey& key, const TUserItem& item)
{
    QString number = head.GetValue(m_kind.numberField);
    TArvTransaction transaction(m_server, m_kind.tables);
    const TUserItem stored = ReadUserItem(m_server, m_kind, key);
    if (IsSame(item, stored))
        return number;
    const bool isFree = stored.at(HeadTable()).Count() == 0;
    if ((m_owner == TFileOf::OlderServer || m_owner == TFileOf::Installation) && isFree)
        if (const QString moved = FindMoved(head, key, item); !moved.isEmpty()) {
            m_moved.Add(WithNumber(key, m_kind.numberField, moved), item);
            return moved;
        }
    if (isFree || m_met.here.contains(MarkOf(key, stored))) {
        for (const auto& [table, rows] : item) {
            m_server.DeleteRecords(table, key);
            m_server.ReplaceRecordsWithBlobs(table, rows);
        }
    } else {
        number = SendWithNewNumber(head, key, item);
    }
    transaction.Commit();
    return number;
}

// The user's file may come from a backup, from before the item got its number on the server. Or a colleague
// has already brought it to the next edition, where it got another one.
QString TRowSender::FindMoved(const TArvRecord& head, const TArvKey& key, const TUserItem& item) const
{
    for (const TArvRecord& row : m_server.ReadRecords(HeadTable(), NeighboursOf(key))) {
        const QString number = row.GetValue(m_kind.numberField);
        const TArvKey storedKey = WithNumber(key, m_kind.numberField, number);
        if (row.GetValue(NOTIZ::T_STAMP) == head.GetValue(NOTIZ::T_STAMP) && IsSame(head, row) &&
            IsSame(item, ReadUserItem(m_server, m_kind, storedKey)) &&
            !IsSame(item, ReadUserItem(m_local, m_kind, storedKey)) &&  // else there are two
            !m_moved.Has(storedKey))
            return number;
    }
    return {};
}

QString TRowSender::SendWithNewNumber(const TArvRecord& head, const TArvKey& key, TUserItem item)
{
    for (const TArvRecord& row : m_server.ReadRecords(HeadTable(), NeighboursOf(key))) {
        const QString number = row.GetValue(m_kind.numberField);
        const TArvKey storedKey = WithNumber(key, m_kind.numberField, number);
        if (IsSame(head, row) && IsSame(item, ReadUserItem(m_server, m_kind, storedKey)))
            return number;  // it was sent before
    }
    const QString number = NextNumber(key);
    SetNumber(item, number);
    for (const auto& [table, rows] : item)
        m_server.ReplaceRecordsWithBlobs(table, rows);
    return number;
}

TSeenItems SendRows(TArvDbs& local, TArvDbs& server, const QString& origin, const TMetItems& met,
                    TFileOf owner = TFileOf::Installation, const TTableProgressEvent& onProgress = {})
{
    TSeenItems seen = {TCopiedItems(origin)};
    const QScopedValueRollback keepStamps(server.ImportMode, true), keepLocalStamps(local.ImportMode, true);
    for (const TUserItemKind& kind : UserItemKinds())
        TRowSender(local, server, met, kind, owner).Run(seen, onProgress);
    return seen;
}

// Only their user sees order lists, so a state that a file has had before is outdated wherever it turns up.
// Notes belong to all: one that somebody has deleted in his file may still be needed by others.
TCopyHistory ReceiptsOf(const TCopyHistory& history)
{
    TCopyHistory receipts;
    for (const QString& receipt : history.Copies().keys())
        receipts.Add(receipt, {});
    return receipts;
}

void LeaveReceiptInEarlier(TArvDbs& earlier, const QString& receipt, const TItemMarks& left)
{
    try {
        TArvTransaction transaction(earlier, {BEST_H, NOTIZ});  // colleagues may go over at the same time
        TCopiedItems items = TCopiedItems::Read(earlier);
        for (const TUserItemKind& kind : UserItemKinds())
            items.Taken(kind).Add(receipt, {});
        items.Left().Add(receipt, left);
        items.Write(earlier);
        transaction.Commit();
    } catch (const NqException& error) {  // the user may not write there any more
        LogFailure(error);
    }
}

// Earlier programs began a user's file with the lists of everybody, and no mark tells that.
TItemMarks MarksOfOthersLists(TArvDbs& ofUser)
{
    const TUserItemKind& lists = UserItemKinds().back();
    TItemMarks marks;
    for (const TArvRecord& head : ofUser.ReadAllRecords(BEST_H)) {
        const TArvKey key = KeyOfStoredRow(ofUser, BEST_H, head);
        if (IsOfSomebodyElse(head))
            marks += MarkOf(key, ReadUserItem(ofUser, lists, key));
    }
    return marks;
}

// Lists that came with another number, and haven't changed here since, follow those of the earlier edition.
// Returns the marks of these, which needn't come any more.
TItemMarks FollowMovedLists(TArvDbs& earlier, TArvDbs& next, const TCopiedItems& here,
                            const TItemMarks& cameBefore)
{
    const TUserItemKind& lists = UserItemKinds().back();
    TItemMarks followed;
    for (const TArvRecord& head : next.ReadAllRecords(BEST_H)) {
        const QString number = head.GetValue(lists.numberField);
        const QString former = here.FormerNumbers().value(head.GetValue(BEST_H::B_USER) + u'\t' + number);
        if (former.isEmpty())
            continue;
        const TArvKey key = KeyOfStoredRow(next, BEST_H, head);
        const TArvKey formerKey = WithNumber(key, lists.numberField, former);
        const TUserItem stored = ReadUserItem(next, lists, key);
        const TUserItem present = ReadUserItem(earlier, lists, formerKey);
        const QString mark = MarkOf(formerKey, present);
        if (cameBefore.contains(mark) ||
            !cameBefore.contains(MarkOf(formerKey, WithNumber(stored, lists.numberField, former))))
            continue;
        TArvTransaction transaction(next, lists.tables);
        for (const auto& [table, rows] : WithNumber(present, lists.numberField, number)) {
            next.DeleteRecords(table, key);
            next.ReplaceRecordsWithBlobs(table, rows);
        }
        transaction.Commit();
        followed += mark;
    }
    return followed;
}

// What was last changed before the next edition was installed. When nobody knows that time, it may be all.
TItemMarks MarksOfOlder(TArvDbs& earlier, const TArvConfig& next)
{
    const QDateTime installed = GetDateOfInstallation(next);
    const QString behindAll = "G";  // stamps are hexadecimal
    const int stampTime = 2;        // seconds, roughly
    const QString stamp =
        installed.isValid() ? DateTimeToHexStamp(installed.addSecs(-stampTime).toLocalTime()) : behindAll;
    const auto isOlder = [&](const auto& rows) {
        return std::ranges::all_of(
            rows.second, [&](const TArvRecord& row) { return row.GetValue(NOTIZ::T_STAMP) < stamp; });
    };
    TItemMarks older;
    for (const TUserItemKind& kind : UserItemKinds())
        for (const TArvRecord& head : earlier.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(earlier, kind.tables.first(), head);
            if (const TUserItem item = ReadUserItem(earlier, kind, key); std::ranges::all_of(item, isOlder))
                older += MarkOf(key, item);
        }
    return older;
}

// None when nobody knows: a file that comes from another computer or a backup doesn't tell what has gone from
// there to the next edition.
std::optional<TItemMarks> MarksOfTaken(TArvDbs& earlier, const TCopiedItems& here)
{
    const TCopyHistory left = TCopiedItems::Read(earlier).Left();
    const TCopyHistory taken = ReceiptsOf(here.Taken(UserItemKinds().back()));
    const bool wasNothingThere = left.Copies().isEmpty() && !here.HasTakenFromUser();
    const bool isKnown =
        wasNothingThere ||
        std::ranges::any_of(left.Copies().keys(), [&](const QString& copy) { return taken.Has(copy); });
    return isKnown ? std::optional(taken.ItemsMet(left)) : std::nullopt;
}

void NoteFormerNumbers(const TSeenItems& seen, TCopiedItems& here)
{
    for (const auto& [list, number] : seen.listNumbers.asKeyValueRange())
        here.NoteFormerNumber(list.section(u'\t', 0, 0) + u'\t' + number, list.section(u'\t', 1));
}

// The file may come from a backup, and doesn't know then what it has brought there since.
TItemMarks MarksOfSentBefore(TItemMarks items, const TItemMarks& sent, const TCopiedItems& copied)
{
    items.removeIf([&](const QString& item) { return !sent.contains(copied.MarkOfSent(item)); });
    return items;
}

// Only their user sees order lists, so it was he who has deleted them. Others may still need a note.
void DeleteListsGoneFromHere(TArvDbs& local, TArvDbs& server, const TItemMarks& wereHere,
                             bool areOwnOnly = false)
{
    const TUserItemKind& lists = UserItemKinds().back();
    const TArvRecords heads = server.ReadRecordsWithBlobs(BEST_H, {});
    const TArvRecords lines = server.ReadRecordsWithBlobs(BESTELL, {});  // a request for each would take long
    for (const TArvRecord& head : heads) {
        const TArvKey key = KeyOfStoredRow(server, BEST_H, head);
        if (head.GetValue(BEST_H::B_USER).isEmpty() || (areOwnOnly && IsOfSomebodyElse(head)) ||
            local.ReadRecords(BEST_H, key).Count() > 0)
            continue;
        TUserItem list;
        list[BEST_H].Add(head);
        for (const TArvRecord& line : lines)
            if (std::ranges::all_of(
                    key, [&](const TArvKeyField& field) { return line.GetValue(field.name) == field.value; }))
                list[BESTELL].Add(line);
        if (!wereHere.contains(MarkOf(key, list)))
            continue;
        TArvTransaction transaction(server, lists.tables);  // somebody may have changed it since
        if (wereHere.contains(MarkOf(key, ReadUserItem(server, lists, key))))
            for (const QString& table : lists.tables)
                server.DeleteRecords(table, key);
        transaction.Commit();
    }
}

// What was deleted here counts as never met: the next one who comes from there may still need it.
void NoteArrival(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied, TCopiedItems& arrived)
{
    TCopyHistory history = copied.History();
    history.Forget(copied.MarksOfMissing(arrived));
    history.BringTo(server);
    arrived.LeaveReceipt(server);
    arrived.KeepState(copied);
    arrived.Write(local);
}

}  // namespace

TCopiedItems SendUserRows(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied,
                          const TTableProgressEvent& onProgress)
{
    return SendRows(local, server, copied.Origin(), {.there = copied.Marks(), .here = copied.Marks()},
                    TFileOf::Installation, onProgress)
        .items;
}

void TakeRowsOfEarlierEdition(TArvDbs& earlier, TArvDbs& next, const TTableProgressEvent& onProgress)
{
    const TCopiedItems there = TCopiedItems::Read(earlier);
    TCopiedItems here = TCopiedItems::Read(next);
    const QScopedValueRollback keepStamps(next.ImportMode, true);
    const QString receipt = MakeReceipt();
    TItemMarks left;
    for (const TUserItemKind& kind : UserItemKinds()) {
        const bool areLists = kind.tables.first() == BEST_H;
        TCopyHistory& known = here.Taken(kind);
        const TCopyHistory before = areLists ? there.Taken(kind) : ReceiptsOf(there.Taken(kind));
        TMetItems met = {.there = known.ItemsMet(before), .here = before.ItemsMet(known)};
        met.isUserNew = areLists && !here.HasUser(GetCurrentUserName());
        TSeenItems seen;
        TRowSender(earlier, next, met, kind, TFileOf::Installation).Run(seen, onProgress);
        if (met.isUserNew)
            DeleteListsGoneFromHere(earlier, next, met.here, true);
        known.Add(receipt, seen.items.Marks() - met.here);
        NoteFormerNumbers(seen, here);
        left += seen.items.Marks();
        if (areLists)
            for (const auto& [copy, items] : before.Copies().asKeyValueRange())
                known.Add(copy, items);
    }
    here.NoteUser(GetCurrentUserName());
    here.Write(next);
    LeaveReceiptInEarlier(earlier, receipt, left);
}

void TakeRowsWrittenSince(TArvDbs& earlier, TArvDbs& next)
{
    TCopiedItems here = TCopiedItems::Read(next);
    const std::optional<TItemMarks> taken = MarksOfTaken(earlier, here);
    TItemMarks cameBefore = taken.value_or(TItemMarks());
    if (!taken) {  // only later changes count
        cameBefore = MarksOfOlder(earlier, next.GetConfig());
        for (const TUserItemKind& kind : UserItemKinds())
            cameBefore += here.Taken(kind).ItemsMet({});
    }
    const TItemMarks present = TCopiedItems(shippedCopy, earlier).Marks();
    if (taken ? present == cameBefore : (present - cameBefore).isEmpty())
        return;
    const QScopedValueRollback keepStamps(next.ImportMode, true);
    const QString receipt = MakeReceipt();
    const TItemMarks followed = FollowMovedLists(earlier, next, here, cameBefore);
    for (const TUserItemKind& kind : UserItemKinds()) {
        const TMetItems met = {.there = cameBefore + here.Taken(kind).ItemsMet({}) + followed,
                               .here = cameBefore};
        TSeenItems seen;
        TRowSender(earlier, next, met, kind, TFileOf::Installation).Run(seen, {});
        NoteFormerNumbers(seen, here);
        here.Taken(kind).Add(receipt, seen.items.Marks() - cameBefore);
    }
    if (taken)
        DeleteListsGoneFromHere(earlier, next, cameBefore, true);
    here.Write(next);
    LeaveReceiptInEarlier(earlier, receipt, present);
}

void NoteCopyOfEarlierEdition(TArvDbs& earlier, TArvDbs& copy)
{
    const TUserItemKind &notes = UserItemKinds().front(), &lists = UserItemKinds().back();
    const QString receipt = MakeReceipt();
    TCopiedItems here = TCopiedItems::Read(copy);
    here.Taken(notes) = {};
    const TItemMarks copied = TCopiedItems(shippedCopy, copy).Marks();
    here.Taken(lists).Add(receipt, copied);
    here.Left() = {};
    here.Write(copy);
    LeaveReceiptInEarlier(earlier, receipt, copied);
}

TArrival SendUserRows(TArvDbs& local, TArvDbs& server, TFileOf owner, const TTableProgressEvent& onProgress)
{
    const TCopiedItems copied = TCopiedItems::Read(local);
    const TCopyHistory here = copied.History(), there = TCopyHistory::Read(server);
    TMetItems met = {.there = there.ItemsMet(here), .here = here.ItemsMet(there)};
    DeleteListsGoneFromHere(local, server, met.there & copied.Marks());
    if (owner == TFileOf::User)
        met.there += MarksOfOthersLists(local);
    const TItemMarks items = TCopiedItems(shippedCopy, local).Marks();
    const TItemMarks sentBefore = ReadSentItems(server);
    met.there += MarksOfSentBefore(items, sentBefore, copied);
    TSeenItems seen = SendRows(local, server, copied.Origin(), met, owner, onProgress);
    TItemMarks sent;
    if (const QString visit = copied.MarkOfVisit(); owner == TFileOf::User && !visit.isEmpty())
        sent += visit;
    for (const QString& item : items - met.there - seen.leftOut)
        sent += copied.MarkOfSent(item);
    NoteSentItems(server, sent);
    NoteArrival(local, server, copied, seen.items);
    return {sentBefore.contains(copied.MarkOfVisit()), !seen.leftOut.isEmpty(), seen.listNumbers};
}

void NoteImportedUserRows(TArvDbs& local, TArvDbs& server)
{
    TCopiedItems imported(IdentifyUserTables(server), local);
    NoteArrival(local, server, TCopiedItems::Read(local), imported);
}

TSeenItems TakeRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own, const TCopiedItems& known)
{
    const TItemMarks marks = known.Marks();
    return SendRows(copyOfServer, own, known.Origin(), {.there = marks, .here = marks}, TFileOf::Server);
}

TCopiedItems AddRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own)
{
    return SendRows(copyOfServer, own, {}, {}, TFileOf::OlderServer).items;
}

void DeleteRowsGoneFromServer(TArvDbs& local, TArvDbs& copyOfServer, const TCopiedItems& sent)
{
    for (const TUserItemKind& kind : UserItemKinds())
        for (const TArvRecord& head : local.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(local, kind.tables.first(), head);
            if (!sent.HasSame(key, ReadUserItem(local, kind, key)) ||
                copyOfServer.ReadRecords(kind.tables.first(), key).Count() > 0)
                continue;
            for (const QString& table : kind.tables)
                local.DeleteRecords(table, key);
        }
}
