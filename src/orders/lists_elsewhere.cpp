/*
 * Keeps notes in the configuration about lists that may have been ordered although the database
 * doesn't show it, and judges lists by them. An entry starts with the place of its database, so
 * one key can hold notes for several. Two keys name lists in doubt; the others record sendings,
 * with the day the list was begun and the stored SentField. NoteListsThatHaveLeft renews the
 * doubts for a server, and MayBeSentElsewhere answers from the notes. A sending that couldn't be
 * stored is noted by NoteUnstoredSending, until NoteSending drops the note or StoreLateSendings
 * brings it into the database.
 */
#include "orders/lists_elsewhere.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/order_keys.h"
#include "database/transfer/user_computers.h"
#include "foundation/files/moved_home.h"
#include "foundation/system/user_name.h"
#include "foundation/text/dates.h"
#include "orders/order_store.h"
#include "orders/orders_keys.h"
#include "sql/many_keys.h"

#include <algorithm>

// With an empty id this is the start that all entries of this database share. The tab ends the
// place, so that a directory "orders" doesn't match the entries of "orders2".
static QString EntryOf(const TArvConfig& config, const QString& id)
{
    return (config.IsDatabaseLocal() ? config.GetLocalDatabaseDir() : config.GetProjectFileName()) + u'\t' +
           id;
}

static void NoteInDoubt(TArvDbs& own, const QStringList& ids, const TConfigKey<QStringList>& key)
{
    TArvConfig& config = own.GetConfig();
    const TOrderStore lists(own, GetCurrentUserName());
    const QStringList before = InPresentHome(config.Read(key));
    QStringList entries = before;
    // On a server, the ids replace what was noted for this database, so a list that is no longer
    // in doubt loses its entry. For a local database, new entries are added to the old ones.
    if (!config.IsDatabaseLocal())
        entries.removeIf([&](const QString& entry) { return entry.startsWith(EntryOf(config, {})); });
    std::vector<TArvKey> orders;
    for (const QString& id : ids)
        orders.push_back(OrderKey(GetCurrentUserName(), id, config.GetDataVersion()));
    // The rows of heads and lines are requested for all ids together, before the loop reads list
    // by list. This object has to live until the loop is done.
    const TKeepRows keep(own);
    for (const QString& table : {BEST_H, BESTELL})
        ReadAhead(own, table, orders);
    // An id that can't be read is passed over. An empty list has nothing that could have been
    // ordered, and one with a valid date of sending needs no doubt.
    for (const QString& id : ids)
        if (const std::optional<TOrderList> list = lists.Read(id);
            list && !list->lines.isEmpty() && !list->SentOn().isValid())
            entries += EntryOf(config, id);
    entries.removeDuplicates();
    if (entries != before)
        config.Write(key, entries);
}

void NoteUsedElsewhere(TArvDbs& own, const QStringList& ids)
{
    NoteInDoubt(own, ids, keys::OrdersUsedElsewhere);
}

void NoteTakenByLaterEdition(TArvDbs& own, const QStringList& ids)
{
    NoteInDoubt(own, ids, keys::OrdersInLaterEdition);
}

// Its number alone doesn't tell: another computer may have given it again.
static QString EntryOfSent(const TArvConfig& config, const TOrderList& order)
{
    // SentField follows after the last tab. FindSending relies on this: it compares all before it
    // as the start of an entry, and takes the last section as the mark.
    return EntryOf(config, order.id) + u'\t' + order.head.Get(BEST_H::B_BDATUM) + u'\t';
}

// For one key, across all databases that have entries in it
constexpr qsizetype mostEntries = 100;

static void AddSending(TArvConfig& config, const TOrderList& order, const TConfigKey<QStringList>& key)
{
    QStringList entries = InPresentHome(config.Read(key));
    // The latest goes to the front. FindSending takes the first match, and the cut below drops the
    // oldest entries.
    entries.prepend(EntryOfSent(config, order) + order.head.Get(SentField()));
    entries.removeDuplicates();
    config.Write(key, entries.first(std::min(entries.size(), mostEntries)));
}

static void ForgetEntries(TArvConfig& config, const TConfigKey<QStringList>& key, const QString& start)
{
    QStringList entries = InPresentHome(config.Read(key));
    if (entries.removeIf([&](const QString& entry) { return entry.startsWith(start); }) > 0)
        config.Write(key, entries);
}

void NoteSending(TArvConfig& config, const TOrderList& order)
{
    // This happens for an inquiry too, whereas only the sending of an order is noted below.
    ForgetEntries(config, keys::UnstoredSendings, EntryOfSent(config, order));
    if (IsOfOrder(order.head.Get(SentField())))
        AddSending(config, order, keys::SentOrders);
}

QList<TOrderList> ReadSendings(const TArvConfig& config)
{
    QList<TOrderList> sent;
    for (const QString& entry : InPresentHome(config.Read(keys::SentOrders))) {
        if (!entry.startsWith(EntryOf(config, {})))
            continue;
        const QStringList values = entry.split(u'\t');
        // These lists have only an id, the day they were begun and SentField, not their lines or
        // addresses. A value that an entry lacks becomes empty.
        TOrderList& list = sent.emplace_back(TOrderList{.id = values.value(1)});
        list.head.Set(BEST_H::B_BDATUM, values.value(2));
        list.head.Set(SentField(), values.value(3));
    }
    return sent;
}

void TakeBackSending(TArvConfig& config, const TOrderList& order, const QString& sent)
{
    // The whole entry has to match, so other sendings of the same list remain.
    QStringList entries = InPresentHome(config.Read(keys::SentOrders));
    if (entries.removeAll(EntryOfSent(config, order) + sent) > 0)
        config.Write(keys::SentOrders, entries);
}

void ForgetLaterEdition(TArvConfig& config)
{
    ForgetEntries(config, keys::OrdersInLaterEdition, EntryOf(config, {}));
}

void ForgetUse(TArvConfig& config, const QString& id)
{
    for (const auto& key :
         {keys::OrdersUsedElsewhere, keys::OrdersInLaterEdition, keys::SentOrders, keys::UnstoredSendings})
        ForgetEntries(config, key, EntryOf(config, id));
}

static QDateTime TimeOfSending(const QString& sent)
{
    // As in "20240305T141500": eight digits, the T, and six digits
    constexpr qsizetype timeLength = 15;  // marks may follow
    return DateTimeFromCompactIso(sent.left(timeLength));
}

// SentField as it was when the list went out last; empty when it never did
static QString FindSending(const TArvConfig& config, const TOrderList& order,
                           const TConfigKey<QStringList>& key)
{
    const QString entry = EntryOfSent(config, order);
    // The part from the first tab on is the same wherever the home directory is. It rules out most
    // entries cheaply, before the place is adapted and compared as well.
    const QString list = entry.mid(entry.indexOf(u'\t'));
    for (const QString& stored : config.Read(key))  // the last one first
        if (stored.contains(list) && InPresentHome(stored).startsWith(entry))
            return stored.section(u'\t', -1);
    return {};
}

// As the row stamp of that time
static QString StampOfSending(const TArvConfig& config, const TOrderList& order,
                              const TConfigKey<QStringList>& key)
{
    const QString sent = FindSending(config, order, key);
    // An empty stamp is less than any other, so a list without a sending never looks newer than
    // its row.
    return sent.isEmpty() ? QString() : DateTimeToHexStamp(TimeOfSending(sent));
}

// The user may have sent them from another computer, and a backup of the server may lack that.
static void NoteSeenSendings(TArvConfig& config, const QList<TOrderList>& orders)
{
    const QStringList before = InPresentHome(config.Read(keys::SeenSentOrders));
    QStringList entries = before;
    for (const TOrderList& order : orders)
        if (const QString sent = order.head.Get(SentField()); IsOfOrder(sent))
            entries += EntryOfSent(config, order) + sent;
    entries.removeDuplicates();
    // Marks start with the time, so their order as text is that of time, and the latest come
    // first. Unlike in AddSending, the new entries were added at the end, and without sorting the
    // cut would drop them first.
    std::ranges::stable_sort(entries, std::greater(),
                             [](const QString& entry) { return entry.section(u'\t', -1); });
    // The minimum matters: resize() would fill up a shorter list with empty entries.
    entries.resize(std::min(entries.size(), mostEntries));
    if (entries != before)
        config.Write(keys::SeenSentOrders, entries);
}

static TOrderList ListOf(const TArvRecord& head)
{
    // Just what an entry for a sending is made of
    TOrderList list = {head.GetValue(BEST_H::B_SATZID)};
    for (const QString& field : {BEST_H::B_BDATUM, SentField()})
        list.head.Set(field, head.GetValue(field));
    return list;
}

// A list that had gone out, and is older on the server, shows that this has come back from a backup.
static QString StampOfLostSending(const TArvConfig& config, const TArvRecords& openLists)
{
    QString last;
    for (const TArvRecord& head : openLists) {
        const TOrderList list = ListOf(head);
        // Stamps are compared as text here and below. The later sending of both keys counts, as a
        // list may be noted in only one of them.
        const QString sent = std::max(StampOfSending(config, list, keys::SentOrders),
                                      StampOfSending(config, list, keys::SeenSentOrders));
        if (head.GetValue(BEST_H::T_STAMP) < sent)
            last = std::max(last, sent);
    }
    return last;
}

// The head or some of the lines may have changed since. A list that was emptied has nothing from before.
static QStringList IdsOfListsFromBefore(TArvDbs& server, const TArvRecords& heads, const QString& stamp)
{
    QStringList ids, changed;
    // A head from after the stamp doesn't clear its list: it may have been edited since and still
    // have lines from before. Those are looked up below.
    for (const TArvRecord& head : heads)
        (head.GetValue(BEST_H::T_STAMP) <= stamp ? ids : changed) += head.GetValue(BEST_H::B_SATZID);
    // Where lines have no stamps, only the heads can tell.
    if (changed.isEmpty() || !server.FieldExists(BESTELL, BESTELL::T_STAMP))
        return ids;
    TSqlCondition older;
    for (const auto& [field, value] : OrdersKey(GetCurrentUserName(), server.GetConfig().GetDataVersion()))
        older.AddValueCondition({BESTELL, field}, "=", value);
    older.AddValueCondition({BESTELL, BESTELL::T_STAMP}, "<=", stamp);
    older.AddCondition(EqualsAnyOf({BESTELL, BESTELL::B_SATZID}, changed));
    for (const TArvRecord& line : server.ReadRecordsWhere(BESTELL, older))
        ids += line.GetValue(BESTELL::B_SATZID);
    // Several old lines of one list each give its id.
    ids.removeDuplicates();
    return ids;
}

void NoteListsThatHaveLeft(TArvDbs& server)
{
    if (server.GetConfig().IsDatabaseLocal())
        return;
    TArvRecords open;
    QList<TOrderList> sent;
    for (const TArvRecord& head : server.ReadOrderRecords(true, GetCurrentUserName(), {}))
        if (head.GetValue(SentField()).isEmpty())
            open.Add(head);
        else
            sent += ListOf(head);
    // Rows up to this stamp may have been ordered elsewhere. A lost sending that is later moves
    // the limit forward.
    QString left = StampOfLeaving(server);
    if (const QString lost = StampOfLostSending(server.GetConfig(), open); lost > left) {
        NoteRestoration(server, lost);  // the user's other computers can't tell by themselves
        left = lost;
    }
    QStringList ids = NumbersOfListsInDoubt(server, open);
    // Without a stamp there is no such limit, and the comparison would still match rows whose own
    // stamp is empty.
    if (!left.isEmpty())
        ids += IdsOfListsFromBefore(server, open, left);
    // This is called even without ids, since it also removes entries from last time.
    NoteUsedElsewhere(server, ids);
    NoteSeenSendings(server.GetConfig(), sent);
}

bool MayBeSentElsewhere(const TArvConfig& config, const TOrderList& order)
{
    // Once a sending is stored, only one that is still under way leaves a doubt, and the notes
    // aren't asked.
    if (order.SentOn().isValid())
        return IsUnderWay(order.head.Get(SentField()));
    const QStringList inDoubt =
        InPresentHome(config.Read(keys::OrdersUsedElsewhere) + config.Read(keys::OrdersInLaterEdition));
    // An inquiry orders nothing, so its sendings don't count; an entry among the lists in doubt
    // does, even for an inquiry. SeenSentOrders isn't asked here, as it only serves to recognise a
    // restored server.
    const auto hasGoneOut = [&](const TConfigKey<QStringList>& key) {
        return !order.IsInquiry() && IsOfOrder(FindSending(config, order, key));
    };
    return inDoubt.contains(EntryOf(config, order.id)) || hasGoneOut(keys::SentOrders) ||
           hasGoneOut(keys::UnstoredSendings);
}

void NoteUnstoredSending(TArvConfig& config, const TOrderList& order)
{
    // SentField has to be set in the order by now, as the entry takes the mark from there.
    AddSending(config, order, keys::UnstoredSendings);
}

bool IsUnstoredSendingNoted(const TArvConfig& config, const TOrderList& order)
{
    const QString sent = order.head.Get(SentField());
    // Only the latest noted sending is compared, so an earlier one of the same list gives false.
    return !sent.isEmpty() && FindSending(config, order, keys::UnstoredSendings) == sent;
}

void StoreLateSendings(TArvDbs& dbs)
{
    TArvConfig& config = dbs.GetConfig();
    if (config.Read(keys::UnstoredSendings).isEmpty())
        return;
    TOrderStore lists(dbs, GetCurrentUserName());
    for (const TOrderList& list : lists.ReadHeads()) {
        TOrderList gone = list;
        // Empty for a list without a note, and then not later than whatever is stored
        gone.head.Set(SentField(), FindSending(config, list, keys::UnstoredSendings));
        const QString sent = gone.head.Get(SentField());
        const QString stored = list.head.Get(SentField());
        // A mark of a mail under way may be longer than the final one of the same time, and so
        // greater as text. The comparison below would then take the stored one for newer and never
        // replace it.
        const bool isOfThisMail = IsUnderWay(stored) && TimeOfSending(stored) == TimeOfSending(sent);
        if (sent <= stored && !isOfThisMail)  // it was stored all the same, or has gone out once more
            continue;
        // The list gets the day on which it went out, not the day on which this is caught up on.
        gone.RenewDate(TimeOfSending(sent).date());
        // Changes made after the sending aren't in what the recipient got, so the list is marked
        // as changed as of that time.
        if (lists.ReadIdsChangedSince(TimeOfSending(sent)).contains(list.id))
            gone.head.Set(ChangedField(), sent);
        QMap<QString, THeadChange> changes;
        for (const QString& field : {SentField(), ChangedField(), BEST_H::B_DATUM})
            changes[field] = {.before = list.head.Get(field), .after = gone.head.Get(field)};
        lists.ChangeHead(list, changes);
    }
    // Only after the loop, so that the notes are still there if it is broken off. Those of other
    // databases stay until these are opened.
    ForgetEntries(config, keys::UnstoredSendings, EntryOf(config, {}));
}
