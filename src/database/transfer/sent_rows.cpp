#include "database/transfer/sent_rows.h"

#include "configuration/built_in_tables.h"
#include "database/notes.h"
#include "database/sent_mark.h"
#include "database/transfer/user_computers.h"
#include "sql/block_reader.h"

#include <QScopedValueRollback>

namespace {

// Those that came from here may have new numbers there now.
void NoteListsInDoubt(TArvDbs& server, const TArvRecords& heads, const TSeenItems& seen)
{
    for (TArvRecord head : heads)
        for (const QString& number : {head.GetValue(BEST_H::B_SATZID), seen.NumberOf(head)}) {
            head.SetValue(BEST_H::B_SATZID, number);
            NoteListInDoubt(server, head);
        }
}

TSeenItems SendRows(TArvDbs& local, TArvDbs& server, const QString& origin, const TMetItems& met,
                    TFileOf owner = TFileOf::Installation, const TTableProgressEvent& onProgress = {})
{
    TSeenItems seen = {TCopiedItems(origin)};
    const QScopedValueRollback keepStamps(server.ImportMode, true), keepLocalStamps(local.ImportMode, true);
    for (const TUserItemKind& kind : UserItemKinds())
        TRowSender(local, server, met, kind, owner).Run(seen, onProgress);
    NoteListsInDoubt(server, seen.inDoubt, seen);
    return seen;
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

// What a server notes when a file in this state brings its items, by their own marks. Another computer may
// have begun as a copy of the file. Its new lists may have the same parts, but not the same time stamps.
QHash<QString, QString> ReadMarksOfSent(TArvDbs& local, const TCopiedItems& copied)
{
    QHash<QString, QString> marks;
    for (const TUserItemKind& kind : UserItemKinds())
        for (const TArvRecord& head : local.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(local, kind.tables.first(), head);
            const TUserItem item = ReadUserItem(local, kind, key);
            QStringList stamps;
            for (const auto& [table, rows] : item)
                for (const TArvRecord& row : rows)
                    stamps += row.GetValue(NOTIZ::T_STAMP);
            stamps.sort();
            const QString mark = MarkOf(key, item);
            marks[mark] = copied.MarkOfSent(mark + stamps.join(QString()));
        }
    return marks;
}

// Of these order lists, those that the file had in common with the server
TArvRecords SharedLists(TArvDbs& dbs, const TArvRecords& heads, const TCopiedItems& copied,
                        const TItemMarks& metThere)
{
    TArvRecords shared = heads;
    shared.DeleteIf([&](const TArvRecord& head) {
        const TArvKey key = KeyOfStoredRow(dbs, BEST_H, head);
        return !copied.Has(key) || !metThere.contains(MarkOf(key, copied.ChecksumAt(key)));
    });
    return shared;
}

// Lists that have changed here, while they were changed or deleted there. When one of the two has gone out,
// their lines tell what is left of the other.
TArvRecords ListsChangedOnBothSides(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied,
                                    const TItemMarks& metThere)
{
    const TUserItemKind& lists = UserItemKinds().back();
    TArvRecords changed = SharedLists(local, local.ReadAllRecords(BEST_H), copied, metThere);
    changed.DeleteIf([&](const TArvRecord& head) {
        const TArvKey key = KeyOfStoredRow(local, BEST_H, head);
        const TUserItem here = ReadUserItem(local, lists, key);
        if (copied.HasSame(key, here))
            return true;
        const TUserItem there = ReadUserItem(server, lists, key);
        const TArvRecords& heads = there.at(BEST_H);
        if (heads.Count() == 0 ||  // another may have got the number since
            heads.GetRecord(0).GetValue(BEST_H::B_BDATUM) != head.GetValue(BEST_H::B_BDATUM))
            return false;
        return copied.HasSame(key, there) || ChecksumOf(there) == ChecksumOf(here) ||
               IsOfOrder(head.GetValue(SentField())) || IsOfOrder(heads.GetRecord(0).GetValue(SentField()));
    });
    return changed;
}

// Who has left the server with a copy has deleted them there, too. Any other file may lack notes that its
// user didn't need, and others do.
void DeleteNotesGoneFromHere(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied,
                             const TItemMarks& metThere)
{
    if (!copied.AreFromServer() || copied.HaveGoneToServer())
        return;
    const TUserItemKind& notes = UserItemKinds().front();
    for (const TArvRecord& head : server.ReadAllRecords(NOTIZ)) {
        const TArvKey key = KeyOfStoredRow(server, NOTIZ, head);
        if (!copied.Has(key) || !metThere.contains(MarkOf(key, copied.ChecksumAt(key))) ||
            local.ReadRecords(NOTIZ, key).Count() > 0)
            continue;
        TArvTransaction transaction(server, notes.tables);  // somebody may change it now
        if (copied.HasSame(key, ReadUserItem(server, notes, key)))
            server.DeleteRecords(NOTIZ, key);
        transaction.Commit();
    }
}

// What was deleted here counts as never met: the next one who comes from there may still need it.
void NoteArrival(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied, TCopiedItems& arrived)
{
    // A file that has only sent its own items leaves no marks of them: others may have lists that look the
    // same.
    if (!copied.HaveGoneToServer()) {
        TCopyHistory history = copied.History();
        history.Forget(copied.MarksOfMissing(arrived));
        history.BringTo(server);
    }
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

void SendWaitingRows(TArvDbs& copy, TArvDbs& tables)
{
    const TCopiedItems common = TCopiedItems::Read(copy);
    DeleteRowsGoneFrom(copy, tables, common);
    SendUserRows(copy, tables, common);
}

TArrival SendUserRows(TArvDbs& local, TArvDbs& server, TFileOf owner, const TTableProgressEvent& onProgress,
                      const TItemMarks& cameBefore)
{
    const TCopiedItems copied = TCopiedItems::Read(local);
    const TCopyHistory here = copied.HistoryOfItems(), there = TCopyHistory::Read(server);
    TMetItems met = {.there = there.ItemsMet(here), .here = here.ItemsMet(there)};
    const TItemMarks fromEarlierEdition = copied.Taken(UserItemKinds().back()).ItemsMet({});
    const TArvRecords staying =
        DeleteListsGoneFromHere(local, server, met.there & (copied.Marks() + fromEarlierEdition));
    DeleteNotesGoneFromHere(local, server, copied, met.there);
    const TArvRecords changedThere = SharedLists(server, staying, copied, met.there);
    const TArvRecords changedOnBothSides = ListsChangedOnBothSides(local, server, copied, met.there);
    met.there += cameBefore;
    met.here += cameBefore;
    if (!copied.HasReceipt() && copied.AreFromServer() && copied.Origin() == IdentifyUserTables(server))
        met.there += copied.Marks();
    const TItemMarks ofOthers = owner == TFileOf::User ? MarksOfOthersLists(local) - met.there : TItemMarks();
    met.there += ofOthers;
    // The file may come from a backup, and doesn't know then what it has brought there since.
    const QHash<QString, QString> marksOfSent = ReadMarksOfSent(local, copied);
    met.hasEarlierStates =
        std::ranges::any_of(met.here, [&](const QString& item) { return !marksOfSent.contains(item); });
    const TItemMarks sentBefore = ReadSentItems(server);
    for (const auto& [item, markOfSent] : marksOfSent.asKeyValueRange())
        if (sentBefore.contains(markOfSent))
            met.there += item;
    TSeenItems seen = SendRows(local, server, copied.Origin(), met, owner, onProgress);
    for (const TArvRecord& head : changedThere)
        NoteListInDoubt(server, head);
    NoteListsInDoubt(server, changedOnBothSides, seen);
    TItemMarks sent;
    if (const QString visit = copied.MarkOfVisit(); owner == TFileOf::User && !visit.isEmpty())
        sent += visit;
    for (const auto& [item, markOfSent] : marksOfSent.asKeyValueRange())
        if (!met.there.contains(item) && !seen.leftOut.contains(item))
            sent += markOfSent;
    NoteSentItems(server, sent);
    seen.items.Forget(ofOthers);  // colleagues who share the file bring theirs themselves
    NoteArrival(local, server, copied, seen.items);
    return {sentBefore.contains(copied.MarkOfVisit()), !seen.leftOut.isEmpty(), seen.listNumbers};
}

TServerState SendForgottenRows(TArvDbs& local, TArvDbs& server, TFileOf owner)
{
    const TCopiedItems copied = TCopiedItems::Read(local);
    if (!copied.HasReceipt() || !copied.AreFromServer() || copied.AreKnownTo(server))
        return TServerState::Known;
    if (copied.Origin() != IdentifyUserTables(server))
        return TServerState::OtherDatabase;
    SendRowsAgain(local, server, owner);
    return TServerState::FromBackup;
}

void SendRowsAgain(TArvDbs& local, TArvDbs& server, TFileOf owner)
{
    if (owner != TFileOf::User)
        CheckAttachmentSizes(ListStoredAttachments(local), server.GetDataBase().GetMaxBlobSize());
    NoteRestoration(server);
    SendUserRows(local, server, owner);
}

// The database may take the place of one that was lost. By its identifier, the others bring there what they
// have. Nothing tells what was sent since this file went to the lost one.
void NoteImportedUserRows(TArvDbs& local, TArvDbs& server)
{
    const TCopiedItems copied = TCopiedItems::Read(local);
    TCopiedItems imported(IdentifyUserTables(server, copied.AreFromServer() ? copied.Origin() : QString()),
                          local);
    if (copied.HaveGoneToServer())
        NoteRestoration(server);
    NoteArrival(local, server, copied, imported);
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

void DeleteRowsGoneFrom(TArvDbs& other, TArvDbs& here, const TCopiedItems& common)
{
    for (const TUserItemKind& kind : UserItemKinds()) {
        TArvTransaction transaction(here, kind.tables);  // colleagues may change them now
        for (const TArvRecord& head : here.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(here, kind.tables.first(), head);
            if (!common.Has(key) || other.ReadRecords(kind.tables.first(), key).Count() > 0 ||
                !common.HasSame(key, ReadUserItem(here, kind, key)))
                continue;
            for (const QString& table : kind.tables)
                here.DeleteRecords(table, key);
        }
        transaction.Commit();
    }
}
