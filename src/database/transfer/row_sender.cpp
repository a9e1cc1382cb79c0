/*
 * Goes through the notes or order lists of one database and brings those that the server lacks to
 * it, without losing what others have written there. Run decides by checksums what has to go, Send
 * compares each such item with what lies under its key, and the result is a replacement, a
 * division into ordered and open lines, or a new number. TSeenItems carries the outcome to the
 * caller: checksums, changed numbers, what was left out and what is in doubt. An order list and
 * its lines move together, so reads and writes of an item run over the tables of its kind.
 */
#include "database/transfer/row_sender.h"

#include "database/sent_mark.h"
#include "foundation/system/user_name.h"
#include "foundation/text/dates.h"
#include "sql/blob_parts.h"
#include "sql/block_reader.h"
#include "sql/many_keys.h"

#include <QCryptographicHash>
#include <algorithm>

// The field has to be in the key, because the result of the search is used at once.
TArvKey WithNumber(TArvKey key, const QString& field, const QString& number)
{
    std::ranges::find(key, field, &TArvKeyField::name)->value = number;
    return key;
}

// Changes each row of each table, so that the lines of a list follow its head.
TUserItem WithNumber(TUserItem item, const QString& field, const QString& number)
{
    for (auto& [table, rows] : item)
        for (int i = 0; i < rows.Count(); ++i)
            rows.GetRecord(i).SetValue(field, number);
    return item;
}

// A list without a user counts as one's own.
bool IsOfSomebodyElse(const TArvRecord& list)
{
    const QString user = list.GetValue(BEST_H::B_USER);
    return !user.isEmpty() && user != GetCurrentUserName();
}

static bool HasStamp(const TArvRecord& line) { return !line.GetValue(BESTELL::T_STAMP).isEmpty(); }

static int CountLines(const TUserItem& list) { return list.at(BESTELL).Count(); }

static bool IsOrdered(const TUserItem& list)  // an inquiry orders nothing
{
    const TArvRecords& heads = list.at(BEST_H);
    return heads.Count() > 0 && IsOfOrder(heads.GetRecord(0).GetValue(SentField()));
}

// Empty for what takes no time, even over a slow line.
static QString DescribePhoto(const TArvRecord& note)
{
    // Sizes are rounded up: 1,200,000 characters give "(2 MB)", and 100,000, the smallest size
    // that is shown, give "(1 MB)".
    const qsizetype size = note.GetValue(NOTIZ::N_ATTACH).size();
    constexpr qsizetype megabyte = 1'000'000;
    return size < megabyte / 10
               ? QString()
               : note.GetValue(NOTIZ::N_TITEL) + QString(" (%1 MB)").arg((size + megabyte - 1) / megabyte);
}

// Two users may have a list of the same number, so the number alone would mix them up.
static QString KeyOfNumber(const TArvRecord& list)
{
    return list.GetValue(BEST_H::B_USER) + u'\t' + list.GetValue(BEST_H::B_SATZID);
}

// Looks for the number together with its user first, then for the bare number, as NoteNumber
// writes one or the other depending on the owner of the file. A list that has not moved keeps its
// number.
QString TSeenItems::NumberOf(const TArvRecord& list) const
{
    const QString former = list.GetValue(BEST_H::B_SATZID);
    return listNumbers.value(KeyOfNumber(list), listNumbers.value(former, former));
}

// An item that is skipped as unused or too large does not get into seen.items, so it isn't noted
// as one that has arrived.
void TRowSender::Run(TSeenItems& seen, const TTableProgressEvent& onProgress)
{
    const TArvRecords heads = m_local.ReadAllRecords(HeadTable());
    int done = 0;
    for (const TArvRecord& head : heads) {
        if (onProgress)
            onProgress(done++, heads.Count(), {});
        TArvKey key = KeyOfStoredRow(m_local, HeadTable(), head);
        QString checksum = m_readBefore.ChecksumAt(key);
        // Takes the checksum by reference: the first call judges by the one from before, the
        // second by the one just computed from the rows.
        const auto isToSend = [&] {
            return !m_met.there.contains(MarkOf(key, checksum)) || IsLastState(head, key);
        };
        // A known checksum saves reading the whole item, which may contain a photo.
        if (!checksum.isEmpty() && !isToSend()) {
            seen.items.Add(key, checksum);
            continue;
        }
        TUserItem item = ReadUserItem(m_local, m_kind, key);
        checksum = ChecksumOf(item);
        if (isToSend()) {
            if (IsUnusedList(head, key, item))
                continue;
            if (m_owner == TFileOf::User && IsTooLarge(item)) {
                seen.leftOut += MarkOf(key, checksum);
                continue;
            }
            if (onProgress && HeadTable() == NOTIZ && item.at(NOTIZ).Count() > 0)
                onProgress(done - 1, heads.Count(), DescribePhoto(item.at(NOTIZ).GetRecord(0)));
            // MakeRoom and Send may take lines out of this copy, while item keeps what the local
            // file has. The checksum that is noted later depends on which of the two is meant.
            TUserItem stored = item;
            // Has to come before Send, which would otherwise find the number occupied and give the
            // list another one.
            if (m_owner == TFileOf::Server)
                MakeRoom(head, key, stored, seen);
            const QString number = Send(head, key, stored);
            if (HeadTable() == BEST_H)
                NoteNumber(head, number, seen);
            if (m_owner == TFileOf::Server || m_owner == TFileOf::OlderServer)
                item = stored;  // the user's file notes what it has received, which may be fewer lines
            // An older server is not written to, so the new number is only noted. The user's own
            // file is renumbered, and keeps its number if the new one is taken there or is the
            // same as before.
            const bool hasNewNumber = m_owner == TFileOf::OlderServer ||
                                      (m_owner == TFileOf::User && Renumber(m_local, key, number));
            if (hasNewNumber) {
                // Key and rows change together, as the checksum has to be noted under the number
                // that the item has from now on.
                key = WithNumber(key, m_kind.numberField, number);
                SetNumber(item, number);
            }
            if (hasNewNumber || HeadTable() == BEST_H)
                checksum = ChecksumOf(item);
        }
        seen.items.Add(key, checksum);
    }
    for (const TArvRecord& list : m_inDoubt)
        seen.inDoubt.Add(list);
}

// The disc begins one during an outage. On the server, it would take the place of that with the user's parts.
// One that has been emptied since it came there is a change.
bool TRowSender::IsUnusedList(const TArvRecord& head, const TArvKey& key, const TUserItem& item) const
{
    // The server is read last, and only for lists with neither lines nor a subject.
    return HeadTable() == BEST_H && item.at(BESTELL).Count() == 0 &&
           head.GetValue(BEST_H::B_BETREFF).isEmpty() &&
           !m_met.here.contains(MarkOf(key, ReadUserItem(m_server, m_kind, key)));
}

bool TRowSender::IsTooLarge(const TUserItem& item) const
{
    // A value of exactly the largest size still goes.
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
    // For a new user, a state that was sent before may go again, but only if the server has
    // nothing under this key or still has a state known from here. Otherwise it would overwrite a
    // change made there.
    if (!m_met.isUserNew || IsOfSomebodyElse(head))
        return false;
    const TUserItem stored = ReadUserItem(m_server, m_kind, key);
    return stored.at(HeadTable()).Count() == 0 || m_met.here.contains(MarkOf(key, stored));
}

// A user's file notes each number, even an unchanged one. An installation notes only those that
// have changed, and together with the user, since the same number may occur for several.
void TRowSender::NoteNumber(const TArvRecord& list, const QString& number, TSeenItems& seen) const
{
    const QString former = list.GetValue(m_kind.numberField);
    if (m_owner == TFileOf::User)
        seen.listNumbers[former] = number;
    else if (m_owner == TFileOf::Installation && number != former)
        seen.listNumbers[KeyOfNumber(list)] = number;
}

void TRowSender::SetNumber(TUserItem& item, const QString& number) const
{
    item = WithNumber(std::move(item), m_kind.numberField, number);
}

// False when the number is taken.
bool TRowSender::Renumber(TArvDbs& dbs, const TArvKey& key, const QString& number) const
{
    TArvTransaction transaction(dbs, m_kind.tables);
    // An unchanged number ends here too, because the search finds the item itself. Otherwise the
    // deletion below would remove the rows just written.
    if (dbs.ReadRecords(HeadTable(), WithNumber(key, m_kind.numberField, number)).Count() > 0)
        return false;
    TUserItem item = ReadUserItem(dbs, m_kind, key);  // another viewer may have changed it since
    SetNumber(item, number);
    // The rows already have the new number, so deleting by the old key removes only the former
    // ones.
    for (const auto& [table, rows] : item) {
        dbs.ReplaceRecordsWithBlobs(table, rows);
        dbs.DeleteRecords(table, key);
    }
    transaction.Commit();
    return true;
}

// Frees the number on the server for a list that has to keep it. If 00003 there is another list
// and 00007 is the highest number, the one there becomes 00008 and the incoming one takes 00003.
void TRowSender::MakeRoom(const TArvRecord& head, const TArvKey& key, TUserItem& item, TSeenItems& seen)
{
    TUserItem stored = ReadUserItem(m_server, m_kind, key);
    if (stored.at(HeadTable()).Count() > 0) {
        // Nothing has to be rescued: what lies there is equal, or a state known from here that
        // Send may replace.
        if (IsSame(item, stored) || m_met.here.contains(MarkOf(key, stored)))
            return;
        TUserItem rest = item;
        // The list there was ordered and this one is still open. Only the lines not ordered yet go
        // on; if there are none, item stays whole and Send finds that it has been dealt with.
        if (SeparateFromSent(rest, stored)) {
            if (CountLines(rest) == 0)
                return;
            // The other way round, this one was ordered and the list there is open. What remains
            // of that is written back before it moves; if nothing remains, Send can put the
            // ordered list in its place.
            item = rest;
        } else if (SeparateFromSent(stored, item)) {
            if (CountLines(stored) == 0)
                return;
            TArvTransaction transaction(m_server, m_kind.tables);
            Replace(key, stored);
            transaction.Commit();
        }
        MoveAway(key, NextNumber(key), seen);
    }
    // The same item may already lie there under another number. It gets its own number back
    // instead of being stored twice.
    if (const QString moved = FindMoved(head, key, item); !moved.isEmpty())
        MoveAway(WithNumber(key, m_kind.numberField, moved), head.GetValue(m_kind.numberField), seen);
}

void TRowSender::MoveAway(const TArvKey& key, const QString& number, TSeenItems& seen)
{
    // Read before renumbering, since afterwards nothing is left under this key.
    const TArvRecords heads = m_server.ReadRecords(HeadTable(), key);
    if (!Renumber(m_server, key, number) || HeadTable() != BEST_H || IsOfSomebodyElse(heads.GetRecord(0)))
        return;
    const QString former = heads.GetRecord(0).GetValue(m_kind.numberField);
    // Searches backwards for the first number. If 00003 became 00008 and now becomes 00009, the
    // entry for 00003 is changed to 00009, and there is no chain to follow.
    seen.listNumbers[seen.listNumbers.key(former, former)] = number;  // it may have moved before
}

// Without the number, the key matches all items that share the remaining fields, and numbers are
// counted among these.
TArvKey TRowSender::NeighboursOf(TArvKey key) const
{
    std::erase_if(key, [&](const TArvKeyField& field) { return field.name == m_kind.numberField; });
    return key;
}

// Text that is not a number counts as 0, so the first item gets 1.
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

// For order lines equal content is not enough: the same part written twice has two time stamps and
// counts as two lines.
bool TRowSender::HasRow(const TUserItem& item, const TArvRecord& row, const QString& table) const
{
    return std::ranges::any_of(item.at(table), [&](const TArvRecord& stored) {
        return (table != BESTELL || row.GetValue(BESTELL::T_STAMP) == stored.GetValue(BESTELL::T_STAMP)) &&
               IsSame(row, stored);
    });
}

// The other item may be a mere part of this one. Without rows in the table the answer is true.
bool TRowSender::HasRowsOf(const TUserItem& item, const TUserItem& other, const QString& table) const
{
    return std::ranges::all_of(other.at(table),
                               [&](const TArvRecord& row) { return HasRow(item, row, table); });
}

// The counts are needed because HasRowsOf is content with a part. Two items without rows are the
// same.
bool TRowSender::IsSame(const TUserItem& one, const TUserItem& other) const
{
    return std::ranges::all_of(m_kind.tables, [&](const QString& table) {
        return one.at(table).Count() == other.at(table).Count() && HasRowsOf(one, other, table);
    });
}

// Removes from an open list what an ordered one contains. Lines without a time stamp stay, since
// they may have been written anew. The list can end up empty, which callers have to check.
bool TRowSender::TakeSentLines(TUserItem& open, const TUserItem& sent) const
{
    if (HeadTable() != BEST_H || IsOrdered(open) || !IsOrdered(sent))
        return false;
    TArvRecords rest = open.at(BESTELL);
    rest.DeleteIf([&](const TArvRecord& line) { return HasStamp(line) && HasRow(sent, line, BESTELL); });
    if (rest.Count() == CountLines(open))
        return false;
    open[BESTELL] = rest;
    return true;
}

// Such as one with another quantity. A part without a position may be another one, unless all else is the
// same. Old data have no time stamps: then the same line may have been deleted and written anew.
bool TRowSender::IsChangedLine(const TArvRecord& line, const TArvRecord& other) const
{
    const auto isSameBut = [&](const QStringList& fields) {
        return line.EqualsEx(other, fields + QStringList(m_kind.numberField) + FieldsBesideContent(), true);
    };
    // Equal lines that both have stamps were written separately, or TakeSentLines has dealt with
    // them. Only where a stamp is missing may one stand for the other.
    if (IsSame(line, other))
        return !HasStamp(line) || !HasStamp(other);
    // With a position, all fields of B_FELD may differ at once. Without one, at most a single
    // field may, so a line with both another quantity and another text would count as another
    // part.
    return isSameBut({BESTELL::B_FELD.begin(), BESTELL::B_FELD.end()}) &&
           (!line.GetValue(BESTELL::B_KVARI).isEmpty() ||
            std::ranges::any_of(BESTELL::B_FELD, [&](const QString& field) { return isSameBut({field}); }));
}

bool TRowSender::HasChangedLine(const TUserItem& list, const TArvRecord& line) const
{
    return std::ranges::any_of(list.at(BESTELL),
                               [&](const TArvRecord& own) { return IsChangedLine(own, line); });
}

// Marks an open list as sent when the ordered one contains a changed form of one of its lines and
// both were begun at the same time. The lines themselves stay as they are.
bool TRowSender::NoteSentLines(TUserItem& open, const TUserItem& sent)
{
    if (HeadTable() != BEST_H || open.at(BEST_H).Count() == 0 || IsOrdered(open) || !IsOrdered(sent))
        return false;
    TArvRecord& head = open.at(BEST_H).GetRecord(0);
    const TArvRecord& sentHead = sent.at(BEST_H).GetRecord(0);
    const QString begun = head.GetValue(BEST_H::B_BDATUM);
    if (begun != sentHead.GetValue(BEST_H::B_BDATUM) ||
        std::ranges::none_of(sent.at(BESTELL),
                             [&](const TArvRecord& line) { return HasChangedLine(open, line); }))
        return false;
    // Lists from older programs and from their order files have the day alone, and two computers may have
    // begun one of this number then. Only a server can note that the user is to be asked.
    if (!DateTimeFromCompactIso(begun).isValid() && !m_server.GetConfig().IsDatabaseLocal()) {
        m_inDoubt.Add(head);
        return false;
    }
    // Both fields get the same value, so the list counts as ordered from now on and not as changed
    // after that.
    for (const QString& field : {SentField(), ChangedField()})
        head.SetValue(field, sentHead.GetValue(SentField()));
    return true;
}

bool TRowSender::SeparateFromSent(TUserItem& open, const TUserItem& sent)
{
    // Lines have to be taken first: once NoteSentLines has marked the list, it counts as ordered
    // and TakeSentLines would refuse it. The result is kept in a variable so that the second step
    // runs in either case.
    const bool hasTaken = TakeSentLines(open, sent);
    return NoteSentLines(open, sent) || hasTaken;
}

// The number is emptied before the checksum, so that a line copied to another list gives the same
// mark.
QString TRowSender::MarkOfCopiedLine(const TArvRecord& line) const
{
    TArvRecords lines;
    lines.Add(line);
    return line.GetValue(BESTELL::T_STAMP) +
           ChecksumOf(WithNumber({{BESTELL, lines}}, m_kind.numberField, {}));
}

// Gives the numbers of lists on the server that share lines with this one, whether or not they
// have its number.
QStringList TRowSender::FindCopies(const TUserItem& item)
{
    const QString here = item.at(BEST_H).GetRecord(0).GetValue(m_kind.numberField);
    if (m_owner == TFileOf::Server)  // its lists keep their numbers
        return {here};
    if (CountLines(item) == 0)
        return {};
    // Read once and kept for the lists that follow, as it goes through all order lines of the
    // local database.
    if (!m_listsOfLines) {
        m_listsOfLines.emplace();
        for (const TArvRecord& line : m_local.ReadRecordsWithBlobs(BESTELL, {}))
            (*m_listsOfLines)[MarkOfCopiedLine(line)] += line.GetValue(m_kind.numberField);
    }
    // Lists that the program has written one right after the other have the same time stamps, too.
    if (std::ranges::any_of(item.at(BESTELL), [&](const TArvRecord& line) {
            // If another list here has the same line, the stamp doesn't tell which of them the one
            // on the server came from.
            return HasStamp(line) && !(m_listsOfLines->value(MarkOfCopiedLine(line)) - QSet{here}).isEmpty();
        }))
        return {};
    QStringList stamps;
    for (const TArvRecord& line : item.at(BESTELL))
        stamps += line.GetValue(BESTELL::T_STAMP);
    stamps.removeDuplicates();
    stamps.removeAll({});
    TSqlCondition mayBeCopied = EqualsAnyOf({BESTELL, BESTELL::T_STAMP}, stamps);
    // A changed line may have another stamp or none, so the list of the same number is searched in
    // addition.
    mayBeCopied.AddValueCondition({BESTELL, m_kind.numberField}, "=", here, TSqlConnector::Or);
    QStringList numbers;
    for (const TArvRecord& line : m_server.ReadRecordsWhere(BESTELL, mayBeCopied))
        if (const QString number = line.GetValue(m_kind.numberField);
            !numbers.contains(number) &&
            (HasRow(item, line, BESTELL) || (number == here && HasChangedLine(item, line))))
            numbers += number;
    return numbers;
}

// Returns the number under which the list has its place on the server, or an empty string when the
// caller still has to store it. In that case item may have fewer lines than before.
QString TRowSender::DivideFromCopies(const TArvKey& key, TUserItem& item)
{
    if (HeadTable() != BEST_H)
        return {};
    // Comparisons need all lines, while item loses some on the way through the copies.
    const TUserItem whole = item;
    std::vector<TUserItem> copies;
    QString same, earlierRest;
    for (const QString& number : FindCopies(whole)) {
        const TArvKey storedKey = WithNumber(key, m_kind.numberField, number);
        TUserItem stored = ReadUserItem(m_server, m_kind, storedKey);
        if (TakeSentLines(item, stored)) {
            if (CountLines(item) == 0) {
                // Every line was ordered already, so nothing is written and the caller gets the
                // list back as it was.
                item = whole;
                return number;
            }
        } else if (SeparateFromSent(stored, whole)) {
            // The first open copy with nothing left gives its place to the ordered list. Others
            // are written back without the lines that were ordered.
            if (CountLines(stored) == 0 && same.isEmpty())
                same = number;
            else
                Replace(storedKey, stored);
        } else if (HasRowsOf(whole, stored, BEST_H) && HasRowsOf(whole, stored, BESTELL)) {
            earlierRest = number;
        }
        copies.push_back(stored);
    }
    // Only after the loop, because a marked list counts as ordered and would lose no more lines to
    // the copies that follow.
    for (const TUserItem& copy : copies)
        NoteSentLines(item, copy);
    // Of five lines, two may be ordered in 00004 while 00006 has the other three from an earlier
    // time. The rest then replaces 00006 instead of becoming one more list.
    if (CountLines(item) < CountLines(whole))
        same = earlierRest;
    if (!same.isEmpty())
        Replace(WithNumber(key, m_kind.numberField, same), WithNumber(item, m_kind.numberField, same));
    return same;
}

// Over a slow line a photo takes minutes, so the server tells only what it is.
TUserItem TRowSender::ReadToCompare(const TArvKey& key, const TUserItem& item) const
{
    // Falls back to reading everything where the database can't give hashes or the item has no
    // photo field to compare.
    auto* server = dynamic_cast<TBlobsInParts*>(&m_server.GetDataBase());
    if (!server || HeadTable() != NOTIZ || item.at(NOTIZ).Count() == 0 ||
        !m_server.FieldExists(NOTIZ, NOTIZ::N_ATTACH))
        return ReadUserItem(m_server, m_kind, key);
    const QString own = item.at(NOTIZ).GetRecord(0).GetValue(NOTIZ::N_ATTACH);
    const QByteArray hashOfOwn = QCryptographicHash::hash(own.toLatin1(), QCryptographicHash::Sha256).toHex();
    TArvRecords notes = m_server.ReadRecords(NOTIZ, key);
    for (int i = 0; i < notes.Count(); ++i) {
        TArvRecord& note = notes.GetRecord(i);
        const TBlobPart photo =
            server->ReadBlobPart(NOTIZ, KeyOfStoredRow(m_server, NOTIZ, note), NOTIZ::N_ATTACH, 0, 0);
        // An equal photo is filled in from here, and a different one is represented by its hash,
        // which makes the comparison fail. The result is therefore for comparing only and must not
        // be stored.
        if (photo.size > 0)
            note.SetValue(NOTIZ::N_ATTACH, photo.hash == hashOfOwn ? own : QString::fromLatin1(photo.hash));
    }
    return {{NOTIZ, notes}};
}

// Deletes first, so that lines which the item no longer has don't remain. The rows must have the
// number of the key, and the caller has to hold the transaction.
void TRowSender::Replace(const TArvKey& key, const TUserItem& item) const
{
    for (const auto& [table, rows] : item) {
        m_server.DeleteRecords(table, key);
        m_server.ReplaceRecordsWithBlobs(table, rows);
    }
}

// Returns the number under which the item lies on the server afterwards. The item may have lost
// lines that were ordered before.
QString TRowSender::Send(const TArvRecord& head, const TArvKey& key, TUserItem& item)
{
    QString number = head.GetValue(m_kind.numberField);
    TArvTransaction transaction(m_server, m_kind.tables);
    const TUserItem stored = ReadToCompare(key, item);
    if (IsSame(item, stored))
        return number;
    const bool isFree = stored.at(HeadTable()).Count() == 0;
    if ((m_owner == TFileOf::OlderServer || m_owner == TFileOf::Installation) && isFree)
        if (const QString moved = FindMoved(head, key, item); !moved.isEmpty()) {
            // Remembered so that a second item with equal content doesn't claim the same one.
            m_moved.Add(WithNumber(key, m_kind.numberField, moved), item);
            return moved;
        }
    const auto isEarlierState = [&] {
        const bool mayHavePhoto = HeadTable() == NOTIZ;
        // The full photo is read only if an earlier state can be there at all.
        if (mayHavePhoto && (m_met.here.isEmpty() || !m_met.hasEarlierStates))
            return false;
        const QString mark = MarkOf(key, mayHavePhoto ? ReadUserItem(m_server, m_kind, key) : stored);
        return m_met.here.contains(mark) && mark != MarkOf(key, item);  // else it only looks the same
    };
    // The order matters: an earlier state is replaced under its own number, before a search for
    // copies could divide it. That search comes even when the number is free, since the lines may
    // lie in another list. A new number is the last resort.
    if (!isFree && isEarlierState())
        Replace(key, item);
    else if (const QString same = DivideFromCopies(key, item); !same.isEmpty())
        number = same;
    else if (isFree)
        Replace(key, item);
    else
        number = SendWithNewNumber(head, key, item);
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
        // The comparisons of the heads come first, as they need no further request to the server.
        if (row.GetValue(NOTIZ::T_STAMP) == head.GetValue(NOTIZ::T_STAMP) && IsSame(head, row) &&
            IsSame(item, ReadToCompare(storedKey, item)) &&
            !IsSame(item, ReadUserItem(m_local, m_kind, storedKey)) &&  // else there are two
            !m_moved.Has(storedKey))
            return number;
    }
    return {};
}

// Unlike FindMoved, accepts an equal item whatever its time stamp, so sending again after an
// interruption doesn't make a second copy.
QString TRowSender::SendWithNewNumber(const TArvRecord& head, const TArvKey& key, const TUserItem& item)
{
    for (const TArvRecord& row : m_server.ReadRecords(HeadTable(), NeighboursOf(key))) {
        const QString number = row.GetValue(m_kind.numberField);
        const TArvKey storedKey = WithNumber(key, m_kind.numberField, number);
        if (IsSame(head, row) && IsSame(item, ReadToCompare(storedKey, item)))
            return number;  // it was sent before
    }
    const QString number = NextNumber(key);
    Replace(WithNumber(key, m_kind.numberField, number), WithNumber(item, m_kind.numberField, number));
    return number;
}

// Deletes lists on the server that are no longer in the local database, if they are still in a
// state known from here. Those with another state stay and are returned. Lists without a user are
// left alone.
TArvRecords DeleteListsGoneFromHere(TArvDbs& local, TArvDbs& server, const TItemMarks& wereHere,
                                    bool areOwnOnly)
{
    TArvRecords staying;
    // Relies on order lists being the last kind.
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
        if (!wereHere.contains(MarkOf(key, list))) {
            staying.Add(head);
            continue;
        }
        TArvTransaction transaction(server, lists.tables);  // somebody may have changed it since
        // The first comparison used rows read before the loop, so the list is read again within
        // the transaction and stays if it has changed meanwhile.
        if (wereHere.contains(MarkOf(key, ReadUserItem(server, lists, key))))
            for (const QString& table : lists.tables)
                server.DeleteRecords(table, key);
        transaction.Commit();
    }
    return staying;
}
