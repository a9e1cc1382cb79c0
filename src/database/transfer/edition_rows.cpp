#include "database/transfer/edition_rows.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_edition.h"
#include "database/transfer/row_sender.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "sql/block_reader.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <optional>

namespace {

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

TItemMarks MarksMet(const TCopiedItems& tables, const TCopiedItems& others = {})
{
    TItemMarks items;
    for (const TUserItemKind& kind : UserItemKinds())
        items += tables.Taken(kind).ItemsMet(others.Taken(kind));
    return items;
}

void NoteHistoryOfLists(const TCopiedItems& there, TCopiedItems& here)
{
    TCopyHistory& known = here.Taken(UserItemKinds().back());
    for (const auto& [copy, items] : there.Taken(UserItemKinds().back()).Copies().asKeyValueRange())
        known.Add(copy, items);
    known.Add(MakeReceipt(), {});  // only who takes over from here gets it; the earlier edition never does
    if (there.HasReceipt())
        known.Add(there.Receipt(), {});
}

// Its folder may have been away when the next edition began: in the wastebasket, or on another disk.
bool WasNeverTaken(const TCopiedItems& there, const TCopiedItems& here)
{
    const TUserItemKind& lists = UserItemKinds().back();
    QStringList copies = there.Taken(lists).Copies().keys();
    if (there.HasReceipt())
        copies += there.Receipt();
    const auto isKnown = [&](const QString& copy) { return here.Taken(lists).Has(copy); };
    return there.Left().Copies().isEmpty() &&
           (!here.HasTakenFromUser() || (!there.AreFromServer() && !std::ranges::all_of(copies, isKnown)));
}

// Marks tell lists apart by their numbers, and these have another number in the other edition.
TItemMarks MarksOfRenumbered(TArvDbs& next, const TCopiedItems& there, const TCopiedItems& here)
{
    const TUserItemKind& lists = UserItemKinds().back();
    const QStringList renumberedHere = here.FormerNumbers().keys();
    QSet<QString> renumbered(renumberedHere.begin(), renumberedHere.end());
    for (const auto& [list, former] : there.FormerNumbers().asKeyValueRange())
        renumbered += list.section(u'\t', 0, 0) + u'\t' + former;
    TItemMarks marks;
    for (const TArvRecord& head : next.ReadAllRecords(BEST_H))
        if (renumbered.contains(head.GetValue(BEST_H::B_USER) + u'\t' + head.GetValue(lists.numberField))) {
            const TArvKey key = KeyOfStoredRow(next, BEST_H, head);
            marks += MarkOf(key, ReadUserItem(next, lists, key));
        }
    return marks;
}

// None when nobody knows: a file that comes from another computer or a backup doesn't tell what has gone from
// there to the next edition.
std::optional<TItemMarks> MarksOfTaken(TArvDbs& next, const TCopiedItems& there, const TCopiedItems& here)
{
    const TUserItemKind& lists = UserItemKinds().back();
    const auto marksOfCopies = [&](const TCopiedItems& from, const TCopiedItems& to) {
        const TCopyHistory taken = ReceiptsOf(to.Taken(lists));
        const bool haveMet = std::ranges::any_of(from.Left().Copies().keys(),
                                                 [&](const QString& copy) { return taken.Has(copy); });
        return haveMet ? std::optional(taken.ItemsMet(from.Left())) : std::nullopt;
    };
    const auto cameHere = marksOfCopies(there, here);
    // The next edition may have replaced an older one, with which the other had begun, or whose lists it has
    // taken over since.
    const auto wentThere = marksOfCopies(here, there);
    if (cameHere && wentThere)
        return *cameHere + (*wentThere - MarksOfRenumbered(next, there, here));
    if (cameHere || wentThere)
        return cameHere ? cameHere : wentThere;
    if (WasNeverTaken(there, here))  // both may have begun with the same older edition
        return MarksMet(there, here) & MarksMet(here, there);
    return std::nullopt;
}

void NoteFormerNumbers(const TSeenItems& seen, TCopiedItems& here)
{
    for (const auto& [list, number] : seen.listNumbers.asKeyValueRange())
        here.NoteFormerNumber(list.section(u'\t', 0, 0) + u'\t' + number, list.section(u'\t', 1));
}

}  // namespace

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
        if (!there.AreFromServer())  // what it had from the beginning has come here from the same place
            met.here += there.Marks();
        met.isUserNew = areLists && !here.HasUser();
        TSeenItems seen;
        TRowSender(earlier, next, met, kind, TFileOf::Installation).Run(seen, onProgress);
        if (met.isUserNew)
            DeleteListsGoneFromHere(earlier, next, met.here, true);
        else if (areLists && !there.AreFromServer())  // a copy of tables that have come here before
            DeleteListsGoneFromHere(earlier, next, there.Marks(), true);
        known.Add(receipt, seen.items.Marks() - met.here);
        NoteFormerNumbers(seen, here);
        left += seen.items.Marks();
    }
    NoteHistoryOfLists(there, here);
    here.NoteUser();
    here.AddShippedOf(there, next);
    here.TakeHistoryOf(there);
    here.Write(next);
    LeaveReceiptInEarlier(earlier, receipt, left);
}

bool TakeRowsWrittenSince(TArvDbs& earlier, TArvDbs& next, const TTableProgressEvent& onProgress)
{
    const TCopiedItems there = TCopiedItems::Read(earlier);
    TCopiedItems here = TCopiedItems::Read(next);
    const std::optional<TItemMarks> taken = MarksOfTaken(next, there, here);
    const TItemMarks cameBefore =  // when nobody knows, only later changes count
        taken ? *taken : MarksOfOlder(earlier, next.GetConfig()) + MarksMet(here);
    const TCopiedItems itemsThere(shippedCopy, earlier, onProgress);
    const TItemMarks present = itemsThere.Marks();
    if (taken ? present == cameBefore : (present - cameBefore).isEmpty())
        return false;
    const QScopedValueRollback keepStamps(next.ImportMode, true);
    const QString receipt = MakeReceipt();
    const TItemMarks followed = FollowMovedLists(earlier, next, here, cameBefore);
    for (const TUserItemKind& kind : UserItemKinds()) {
        const TMetItems met = {.there = cameBefore + here.Taken(kind).ItemsMet({}) + followed,
                               .here = cameBefore};
        TSeenItems seen;
        TRowSender(earlier, next, met, kind, TFileOf::Installation, itemsThere).Run(seen, {});
        NoteFormerNumbers(seen, here);
        here.Taken(kind).Add(receipt, seen.items.Marks() - cameBefore);
    }
    if (taken)
        DeleteListsGoneFromHere(earlier, next, cameBefore, true);
    NoteHistoryOfLists(there, here);
    here.Write(next);
    LeaveReceiptInEarlier(earlier, receipt, present);
    return true;
}

void NoteCopyOfEarlierEdition(TArvDbs& earlier, TArvDbs& copy)
{
    const TUserItemKind &notes = UserItemKinds().front(), &lists = UserItemKinds().back();
    const QString receipt = MakeReceipt();
    TCopiedItems here = TCopiedItems::Read(copy);
    here.Taken(notes) = {};
    const TItemMarks copied = TCopiedItems(shippedCopy, copy).Marks();
    here.Taken(lists).Add(receipt, copied);
    NoteHistoryOfLists({}, here);
    here.Left() = {};
    here.Write(copy);
    LeaveReceiptInEarlier(earlier, receipt, copied);
}

TArrival SendRowsOfEarlierEdition(TArvDbs& earlier, TArvDbs& server, bool isLast,
                                  const TTableProgressEvent& onProgress)
{
    const TCopiedItems items = TCopiedItems::Read(earlier);
    TItemMarks cameBefore = items.Left().ItemsMet({});
    if (!isLast || items.HaveGoneToServer())
        cameBefore += items.Marks();
    const TArrival arrival = SendUserRows(earlier, server, TFileOf::User, onProgress, cameBefore);
    LeaveReceiptInEarlier(earlier, MakeReceipt(), TCopiedItems::Read(earlier).Marks());
    return arrival;
}
