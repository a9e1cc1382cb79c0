/*
 * Keeps order lists in two tables: a head row in BEST_H and a row in BESTELL for each line.
 * Methods that change a list do so in a transaction and, apart from head changes, which are
 * merged, compare the stored list with the one the caller was shown. If it differs, they answer
 * with false or nothing, and the caller has to read again. They return without Commit then, and
 * rely on that to undo what they have written. Two head fields tell when a list was sent and
 * whether it has changed since. Notes in the settings follow the commit, except the one about a
 * sending, which is also made before.
 */
#include "orders/order_store.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/order_keys.h"
#include "foundation/files/moved_home.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "orders/lists_elsewhere.h"
#include "orders/orders_keys.h"
#include "orders/stored_columns.h"
#include "sql/block_reader.h"

#include <functional>

namespace {

TArvRecord RowWith(const TArvKey& key)
{
    TArvRecord row;
    for (const auto& [name, value] : key)
        row.SetValue(name, value);
    return row;
}

// Each value is one line, also where a file or a plug-in has brought several.
TOrderList HeadOfRow(const TArvRecord& row)
{
    TOrderList order = {row.GetValue(BEST_H::B_SATZID)};
    for (const QString& field : HeadFields()) {
        // simplified would also shrink runs of blanks, so values of a single line are left as they
        // are.
        const QString& value = row.GetValue(field);
        order.head.Set(field, value.contains(u'\n') ? value.simplified() : value);
    }
    return order;
}

// Goes on from the highest number and fills no gaps: 00001 and 00004 give 00005, and with a last
// of 7 the result is 00008. Text that is no number counts as 0.
template <typename TItem>
QString NextNumber(const QList<TItem>& items, QString TItem::*number, int last = 0)
{
    for (const TItem& item : items)
        last = std::max(last, (item.*number).toInt());
    return FormatFiveDigits(last + 1);
}

// The lists have changed by then. A full disk must not make that look like a failure.
void WriteSettings(const std::function<void()>& write)
{
    // Only the program's own exceptions are logged and dropped; others still reach the caller.
    try {
        write();
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

// Does to the stored text what the user has done to the one before, at the place that both have in common.
// Without such a place, the new text follows the stored one.
QString ChangeLikewise(const QString& stored, const QString& before, const QString& after)
{
    const auto countEqual = [](auto text, auto textEnd, auto other, auto otherEnd) {
        return std::ranges::mismatch(text, textEnd, other, otherEnd).in1 - text;
    };
    // If "Bitte liefern" became "Bitte bald liefern", start is 6 and behind is 7. With "Bitte
    // liefern, danke" stored, sameStart is 13, and the change ends at 13 - 7 = 6 in the old text,
    // within what both share. So "Bitte bald " is followed by the stored text from 6 on: "Bitte
    // bald liefern, danke".
    const qsizetype size = before.size();
    const qsizetype start = countEqual(before.begin(), before.end(), after.begin(), after.end());
    // The end is counted only as far as the common start, or repeated letters would count twice:
    // from "aa" to "aaa", start is 2 and behind must be 0.
    const qsizetype behind = countEqual(before.rbegin(), before.rend() - start, after.rbegin(),
                                        after.rend() - start);  // the change
    const qsizetype sameStart = countEqual(before.begin(), before.end(), stored.begin(), stored.end());
    const qsizetype sameEnd = countEqual(before.rbegin(), before.rend(), stored.rbegin(), stored.rend());
    // Text added at the very end has start == size and goes to the next case, which puts it behind
    // the stored text: "Eilt" changed to "Eilt sehr" turns a stored "Eilt, danke" into "Eilt,
    // danke sehr".
    if (start < size && size - behind <= sameStart)
        return after.chopped(behind) + stored.mid(size - behind);
    if (size > 0 && size - start <= sameEnd)
        return stored.chopped(size - start) + after.mid(start);
    return (stored + u' ' + after).trimmed();
}

}  // namespace

// Applies the changes to a copy, so an exception leaves the caller's lines alone. Existing lines
// keep their places and new ones go to the end; WriteLines tells by the index which rows to
// insert.
QList<TOrderLine> WithChanges(QList<TOrderLine> lines, const QList<TLineChange>& changes)
{
    for (const TLineChange& change : changes) {
        // A change without a number is a new part. It joins a line of the same part, also one that
        // an earlier change has just added, unless it asks for a line of its own. A change with a
        // number needs the line that the user saw.
        const auto stored = std::ranges::find_if(lines, [&](const TOrderLine& line) {
            return change.before.number.isEmpty() ? !change.isOwnLine && line.IsSamePart(change.after)
                                                  : line.IsStill(change.before);
        });
        if (stored == lines.end()) {
            // A line that another viewer has deleted comes back under a new number, unless the
            // change wants it to stay deleted.
            if (!change.staysDeleted)
                lines += TOrderLine{NextNumber(lines, &TOrderLine::number), change.after.position,
                                    change.after.values};
        } else if (change.isTotal && change.CollidesWith(*stored)) {
            // Somebody else has changed the line in a way that this total would overwrite. The
            // exception also keeps the caller from reaching its Commit.
            throw TChangedMeanwhile();
        } else {
            change.ApplyTo(*stored);
        }
    }
    return lines;
}

TArvKey TOrderStore::KeyOf(const QString& id) const
{
    return OrderKey(m_user, id, m_dbs.GetConfig().GetDataVersion());
}

TArvKey TOrderStore::KeyOf(const QString& id, const QString& lineNumber) const
{
    return OrderLineKey(m_user, id, lineNumber, m_dbs.GetConfig().GetDataVersion());
}

QList<TOrderList> TOrderStore::ReadHeads(const QString& withLinesOf) const
{
    // A column has its name before its values, so the names are read after them.
    const TArvRecords lines =
        withLinesOf.isEmpty() ? TArvRecords() : m_dbs.ReadOrderRecords(false, m_user, withLinesOf);
    QList<TOrderList> orders;
    for (const TArvRecord& row : m_dbs.ReadOrderRecords(true, m_user, {})) {
        orders += HeadOfRow(row);
        // The names of the columns come from the head row, so the lines can only be read with the
        // row of their own list.
        if (lines.Count() > 0 && orders.last().id == withLinesOf)
            orders.last().lines = LinesOfRows(lines, {m_dbs.GetConfig(), row});
    }
    // Sorted as numbers and not as text. ReadCurrent takes the last one as the latest list.
    std::ranges::sort(orders, {}, [](const TOrderList& order) { return order.id.toInt(); });
    return orders;
}

std::optional<TOrderList> TOrderStore::Read(const QString& id) const
{
    // An empty id means a list that isn't stored yet, for which the database isn't asked.
    const std::optional<TArvRecord> row = id.isEmpty() ? std::nullopt : m_dbs.ReadOrderHeader(m_user, id);
    if (!row)
        return std::nullopt;
    TOrderList order = HeadOfRow(*row);
    order.lines = ReadLines(id);
    return order;
}

QList<TOrderLine> TOrderStore::ReadLines(const QString& id) const
{
    const TArvRecords rows = m_dbs.ReadOrderRecords(false, m_user, id);
    return LinesOfRows(rows, ReadColumns(id));  // names after rows: a column has its name before its values
}

// Gives an id for each changed line, so the same id may come several times. Where the table has no
// time stamp the result is empty, which doesn't prove that nothing has changed.
QStringList TOrderStore::ReadIdsChangedSince(const QDateTime& time) const
{
    QStringList ids;
    if (!m_dbs.FieldExists(BESTELL, BESTELL::T_STAMP))
        return ids;
    TSqlCondition changed;
    for (const auto& [field, value] : OrdersKey(m_user, m_dbs.GetConfig().GetDataVersion()))
        changed.AddValueCondition({BESTELL, field}, "=", value);
    changed.AddValueCondition({BESTELL, BESTELL::T_STAMP}, ">=", DateTimeToHexStamp(time));
    for (const TArvRecord& row : m_dbs.ReadRecordsWhere(BESTELL, changed))
        ids += row.GetValue(BESTELL::B_SATZID);
    return ids;
}

QList<TOrderLine> TOrderStore::LinesOfRows(const TArvRecords& rows, const TStoredColumns& columns)
{
    QList<TOrderLine> lines;
    for (const TArvRecord& row : rows)
        lines += TOrderLine{row.GetValue(BESTELL::B_LFDNR),
                            {{row.GetValue(BESTELL::B_KVARI), row.GetValue(BESTELL::B_KVER)},
                             row.GetValue(BESTELL::B_KLFDNR)},
                            columns.ValuesIn(row)};
    std::ranges::sort(lines, {}, [](const TOrderLine& line) { return line.number.toInt(); });
    return lines;
}

// Only fills a list in memory. Its id stays empty, by which ChangeLines and ChangeHead know that
// they have to insert it.
TOrderList TOrderStore::MakeNew() const
{
    TOrderList order;
    const QDateTime now = QDateTime::currentDateTime();
    order.head.Set(BEST_H::B_BDATUM, DateTimeToCompactIso(now));
    order.head.Set(BEST_H::B_DATUM, TextOfDate(now.date()));
    const TArvConfig& config = m_dbs.GetConfig();
    for (const TAddressKind kind : addressKinds)
        order.SetAddress(ReadAddressOfNewOrders(config, kind));
    // The catalogue may name nobody, and then the user has saved whom he orders from.
    if (order.Address(TAddressKind::Recipient).IsEmpty())
        if (const TBestAdressRecords saved = ReadStoredAddresses(config, TAddressKind::Recipient);
            saved.Count() > 0) {
            // The recipient chosen last wins if he is still among the saved ones; otherwise the
            // first saved one is taken.
            const TArvBestAdress* last =
                saved.FindSame(ReadBestAdressConfig(config, TAddressKind::Recipient, keys::ChosenRecipient));
            order.SetAddress(last ? *last : *saved.GetItem(0));
        }
    return order;
}

TStoredColumns TOrderStore::ReadColumns(const QString& id) const
{
    return {m_dbs.GetConfig(), m_dbs.ReadOrderHeader(m_user, id).value_or(TArvRecord())};
}

// The columns must have room for the values already, so callers with lines to write use
// MakeRoomFor first.
TArvRecord TOrderStore::RowOf(const QString& id, const TOrderLine& line, const TStoredColumns& columns) const
{
    TArvRecord row = RowWith(KeyOf(id, line.number));
    row.SetValue(BESTELL::B_KVARI, line.position.assembly.number);
    row.SetValue(BESTELL::B_KVER, line.position.assembly.version);
    row.SetValue(BESTELL::B_KLFDNR, line.position.runningNumber);
    columns.Write(line.values, row);
    return row;
}

// Another viewer may still show a deleted list, and would take a new one of its number for it.
QString TOrderStore::NextId() const
{
    // With 00012 as the highest list and 15 as the last one deleted, the next is 00016.
    return NextNumber(ReadHeads(), &TOrderList::id, m_dbs.GetConfig().Read(keys::LastDeletedOrder));
}

// Opens no transaction itself; the caller must have one, or a failure halfway would leave a head
// without its lines. The id is found within it, too. The head goes in before the lines because
// MakeRoomFor works with the key of its row.
QString TOrderStore::InsertRows(const TOrderList& order)
{
    const QString id = NextId();
    TArvRecord head = RowWith(KeyOf(id));
    for (const QString& field : order.head.Names())
        head.SetValue(field, order.head.Get(field));
    m_dbs.InsertRecord(BEST_H, head);
    TStoredColumns columns(m_dbs.GetConfig(), head);
    if (!order.lines.isEmpty())
        columns.MakeRoomFor(order.lines, m_dbs, KeyOf(id));
    int count = 0;
    for (TOrderLine line : order.lines) {
        ++count;
        // Lines that have a number keep it; one without gets that of its place, so the third
        // becomes 00003.
        if (line.number.isEmpty())
            line.number = FormatFiveDigits(count);
        m_dbs.InsertRecord(BESTELL, RowOf(id, line, columns));
    }
    return id;
}

QString TOrderStore::Insert(const TOrderList& order)
{
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const QString id = InsertRows(order);
    transaction.Commit();
    return id;
}

// Decides what a field shall hold when somebody else may have changed it since the user saw it.
// The sent mark follows rules of its own, as two marks can't be joined. Other texts take the new
// value if the stored one is known to this change, and otherwise both changes are joined.
QString TOrderStore::Merge(const QString& field, const QString& stored, const THeadChange& change) const
{
    const auto isStored = [&](const QString& text) {  // servers may drop blanks at the end
        // The stored text may have been cut to the length of its field, so the other one is cut
        // likewise before they are compared.
        return m_dbs.TruncateToFieldLength(text, BEST_H, field).trimmed() == stored.trimmed();
    };
    if (field == SentField()) {
        // Only the mark that is being taken back gives way; a later sending by somebody else stays
        // noted.
        if (change.isTakenBack)
            return stored == change.before ? change.after : stored;
        // An inquiry that follows an order doesn't replace the order's mark.
        const bool isInquiryAboutOrder = IsOfOrder(stored) && IsOfInquiry(change.after);
        // A print or a file may only be for the user himself. And when another viewer has mailed the list
        // meanwhile, its mail may hold more than this one, and what has changed since then is noted already.
        const bool isAfterOther =
            change.linesGoneOut && stored != change.before && stored != change.after && !IsUnderWay(stored);
        // A print of an order that was mailed leaves the mail's mark in place. An order after a
        // mailed inquiry is no copy, and its mark is stored.
        const bool isCopyOfMail = IsMailed(stored) && (!IsMailed(change.after) || isAfterOther) &&
                                  IsOfInquiry(stored) == IsOfInquiry(change.after);
        return isInquiryAboutOrder || isCopyOfMail ? stored : change.after;
    }
    // The kind of list is a choice and no text, so the newer one simply wins.
    if (field == BEST_H::B_ART || isStored(change.before) || isStored(change.after) ||
        (change.sent && isStored(*change.sent)))
        return change.after;
    const QString merged = ChangeLikewise(stored, change.before, change.after);
    // Refused instead of cut, so neither text is lost unnoticed. ChangeHead then ends before its
    // commit.
    if (!m_dbs.FitsFieldLength(merged, BEST_H, field))
        throw NqException(
            WideFormat(TranslateText("!!Dieser Text ist inzwischen auch in einem anderen Fenster "
                                     "geändert worden. Beide zusammen sind zu lang: %s"),
                       {merged}));
    return merged;
}

// Merges the changes with the head as it is stored now, so fields that others changed aren't
// simply overwritten. A list that isn't stored, or no longer, is inserted with its lines first,
// and the result carries the id that it has then. The result also tells whether the stored lines
// differ from those that went out.
TStoredHead TOrderStore::ChangeHead(const TOrderList& order, const QMap<QString, THeadChange>& changes)
{
    const auto sent = changes.find(SentField());
    // Noted before the transaction, so that the sending is known even if the mark can't be stored.
    if (sent != changes.end() && !sent->isTakenBack)
        WriteSettings([&] {  // the server may not answer before the program ends
            TOrderList gone = order;
            gone.head.Set(SentField(), sent->after);
            NoteUnstoredSending(m_dbs.GetConfig(), gone);
        });
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const std::optional<TArvRecord> stored =
        order.id.isEmpty() ? std::nullopt : m_dbs.ReadOrderHeader(m_user, order.id);
    const TOrderValues head = stored ? HeadOfRow(*stored).head : order.head;
    const QString id = stored ? order.id : InsertRows(order);
    TArvRecord row;
    for (const auto& [field, change] : changes.asKeyValueRange())
        row.SetValue(field, Merge(field, head.Get(field), change));
    // A new sent mark or subject doesn't make the order another one, so neither counts as a change
    // since the sending.
    const QStringList besideOrder = {SentField(), BEST_H::B_BETREFF};
    const bool isChanged = std::ranges::any_of(changes.keys(), [&](const QString& field) {
        // Only a switch between inquiry and order counts: from no kind to another one that isn't
        // an inquiry, it is still an order.
        if (field == BEST_H::B_ART)  // an order without a kind is one, too
            return (row.GetValue(field) == orderKindInquiry) != (head.Get(field) == orderKindInquiry);
        return !besideOrder.contains(field) && row.GetValue(field) != head.Get(field);
    });
    // Noted once for each sending, and not when this very call sets a new sent mark. AsChangedHead
    // gives the mark another form than NoteChanged, which notes changed lines.
    if (const TOrderList before = {id, head}; isChanged && !row.HasField(SentField()) &&
                                              before.SentOn().isValid() && !before.HasNewLinesSinceSent())
        row.SetValue(ChangedField(), AsChangedHead(head.Get(SentField())));
    // An attempt that the server didn't answer may have stored all this.
    const bool hasGoneOut =
        sent != changes.end() && sent->linesGoneOut && head.Get(SentField()) != sent->after;
    // Somebody may have changed the lines while the list was being sent. This is read before the
    // renewed lines are written below, which would count as such a change.
    const bool hasOtherLines = hasGoneOut && *sent->linesGoneOut != ReadLines(id);
    // Merge may have kept an earlier mark. Then this sending isn't the one that counts, and
    // nothing is noted or renewed for it.
    if (hasGoneOut && row.GetValue(SentField()) == sent->after) {
        if (hasOtherLines)
            row.SetValue(ChangedField(), sent->after);
        if (!sent->renewed.isEmpty())
            WriteLines(id, sent->renewed);
    }
    if (sent != changes.end() && sent->isTakenBack && head.Get(ChangedField()).startsWith(sent->before))
        row.SetValue(ChangedField(), sent->after);  // it has changed since the earlier mail, too
    m_dbs.UpdateRecord(BEST_H, KeyOf(id), row);
    transaction.Commit();
    if (sent != changes.end())
        WriteSettings([&] {
            // The settings get the mark that Merge has chosen and not the one that was asked for,
            // so they agree with the database.
            TOrderList changed = {id, head};
            changed.head.Set(SentField(), row.GetValue(SentField()));
            if (sent->isTakenBack)
                TakeBackSending(m_dbs.GetConfig(), changed, sent->before);
            else
                NoteSending(m_dbs.GetConfig(), changed);
        });
    return {id, hasOtherLines};
}

// Sets the mark only if lines and sent mark are still what the caller was shown; false means that
// the list must be read again before it is sent. Reading and writing share a transaction, so that
// the mark goes to the list that was compared.
bool TOrderStore::MarkUnderWay(const TOrderList& order, const QString& mark)
{
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const std::optional<TOrderList> stored = Read(order.id);
    if (!stored || stored->lines != order.lines ||
        stored->head.Get(SentField()) != order.head.Get(SentField()))
        return false;
    // The order's own mark stays, as it does in Merge, but the sending may go on.
    if (stored->IsInquiryAboutSentOrder())
        return true;
    TArvRecord row;
    row.SetValue(SentField(), mark);
    m_dbs.UpdateRecord(BEST_H, KeyOf(order.id), row);
    transaction.Commit();
    return true;
}

// Call this inside a transaction when lines of a sent list have changed. It copies the sent mark,
// so the note belongs to that sending and not to a later one. A list that was never sent, or is
// noted already, is left alone. The head comes back as it is stored then.
TOrderValues TOrderStore::NoteChanged(const TOrderList& stored)
{
    TOrderValues head = stored.head;
    if (stored.SentOn().isValid() && !stored.HasNewLinesSinceSent()) {
        head.Set(ChangedField(), head.Get(SentField()));
        TArvRecord row;
        row.SetValue(ChangedField(), head.Get(ChangedField()));
        m_dbs.UpdateRecord(BEST_H, KeyOf(stored.id), row);
    }
    return head;
}

QList<TOrderLine> TOrderStore::WriteLines(const QString& id, const QList<TLineChange>& changes)
{
    QList<TOrderLine> changed;
    for (const TLineChange& change : changes)
        changed += change.after;
    TStoredColumns columns = ReadColumns(id);
    // Comes before the lines are read: the same columns serve for reading and writing, and must
    // know the new names by then.
    columns.MakeRoomFor(changed, m_dbs, KeyOf(id));

    const QList<TOrderLine> before = LinesOfRows(m_dbs.ReadOrderRecords(false, m_user, id), columns);
    const QList<TOrderLine> lines = WithChanges(before, changes);
    TArvRecords stored;
    // Indexes below before.size() are lines that were there already, as WithChanges adds new ones
    // at the end. Lines that haven't changed aren't written.
    for (qsizetype i = 0; i < lines.size(); ++i) {
        TArvRecord row = RowOf(id, lines[i], columns);
        if (i >= before.size())
            m_dbs.InsertRecord(BESTELL, row);
        else if (lines[i] != before[i])
            m_dbs.UpdateRecord(BESTELL, KeyOf(id, lines[i].number), row);
        // Values are cut as the database cuts them. Otherwise the result would differ from a later
        // reading, and ChangeLines would take a cut line for a change.
        for (int field = 0; field < row.FieldCount(); ++field)
            row.GetField(field).value =
                m_dbs.TruncateToFieldLength(row.GetField(field).value, BESTELL, row.GetField(field).Name());
        stored.Add(row);
    }
    return LinesOfRows(stored, columns);
}

static bool OrdersMore(const TLineChange& change) { return change.Added() > 0; }

// Stores the changes and gives back the list as it is afterwards, or nothing if the user must look
// again first. A list without an id is inserted along with its changes. WithChanges may still
// throw for a single line.
std::optional<TOrderList> TOrderStore::ChangeLines(const TOrderList& order, const QList<TLineChange>& changes)
{
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const TKeepRows keep(m_dbs);  // the others can't change them now
    const std::optional<TOrderList> kept = Read(order.id);
    const bool isStill = kept && kept->IsStill(order);
    // If the list is still the same, only a sending since then together with a larger quantity is
    // refused, as that part would miss the mail; lowering a quantity goes on. If it isn't the
    // same, only a list without an id may go on, to be inserted below.
    if (isStill ? kept->HasGoneOutSince(order) && std::ranges::any_of(changes, OrdersMore)
                : !order.id.isEmpty())
        return std::nullopt;
    const QString id = isStill ? order.id : InsertRows(order);
    const QList<TOrderLine> lines = WriteLines(id, changes);
    // A change that leaves the lines as they were doesn't make a sent list count as changed.
    const TOrderValues head = !isStill ? order.head : lines == kept->lines ? kept->head : NoteChanged(*kept);
    transaction.Commit();
    // Only a list that was just inserted becomes the current one; adding to an older one leaves
    // the note alone.
    if (!isStill)
        WriteSettings([&] { NoteCurrent(id); });
    return TOrderList{id, head, lines};
}

bool TOrderStore::DeleteLines(const TOrderList& order, const QList<TOrderLine>& lines)
{
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    const TOrderList stored = Read(order.id).value_or(TOrderList());
    for (const TOrderLine& line : lines) {
        // Compared with all its values, so a line that somebody has changed isn't deleted unseen.
        // Lines before it may be deleted already; leaving without Commit has to bring them back.
        if (!stored.lines.contains(line))
            return false;
        m_dbs.DeleteRecords(BESTELL, KeyOf(order.id, line.number));
    }
    // Each line was found in the stored list, so equal counts mean that none is left, provided
    // that no line was passed twice.
    if (lines.size() == stored.lines.size()) {  // an emptied list begins anew
        TArvRecord head;
        for (const QString& field : {SentField(), ChangedField(), ImportField(), ImportedSubjectField()})
            head.SetValue(field, {});
        m_dbs.UpdateRecord(BEST_H, KeyOf(order.id), head);
    } else {
        NoteChanged(stored);
    }
    transaction.Commit();
    if (lines.size() == stored.lines.size())
        WriteSettings([&] { ForgetUse(m_dbs.GetConfig(), order.id); });
    return true;
}

// A catalogue that moves to a server or back has its lists elsewhere, but keeps its project.
static QStringList PlacesOfLists(const TArvConfig& config)
{
    // The tab ends the place, so that a directory "data" isn't taken for the beginning of "data2".
    // What follows it in an entry is the id.
    return {config.GetLocalDatabaseDir() + u'\t', config.GetProjectFileName() + u'\t'};
}

// Takes the newest noted list of this place that still exists. The older single setting counts
// only while there are no entries, and after that the list with the highest number. An empty
// result means that there is none.
QString TOrderStore::ReadCurrent() const
{
    const QStringList entries =
        InPresentHome(m_dbs.GetConfig().Read(keys::CurrentOrders));  // the newest comes first
    const QStringList places = PlacesOfLists(m_dbs.GetConfig());
    for (const QString& entry : entries)
        for (const QString& place : places)
            if (const QString id = entry.mid(place.size());
                entry.startsWith(place) && m_dbs.ReadOrderHeader(m_user, id))
                return id;
    if (const QString id = m_dbs.GetConfig().Read(keys::CurrentOrder);
        entries.isEmpty() && m_dbs.ReadOrderHeader(m_user, id))
        return id;
    const QList<TOrderList> heads = ReadHeads();
    return heads.isEmpty() ? QString() : heads.last().id;
}

// Replaces what was noted for this place and puts it in front. A call writes two entries, so 40 of
// them remember about 20 catalogues, and the oldest drop out first.
void TOrderStore::NoteCurrent(const QString& id)
{
    constexpr qsizetype mostEntries = 40;
    TArvConfig& config = m_dbs.GetConfig();
    QStringList entries = InPresentHome(config.Read(keys::CurrentOrders));
    for (const QString& place : PlacesOfLists(config)) {
        entries.removeIf([&](const QString& entry) { return entry.startsWith(place); });
        entries.prepend(place + id);
    }
    config.Write(keys::CurrentOrders, entries.first(std::min(entries.size(), mostEntries)));
}

// Follows lists that have got other numbers, given as old id to new id. Only the newest entry of
// this project matters, hence the return. If its id isn't among the numbers, the note stays as it
// is.
void TOrderStore::FollowNumbers(const QHash<QString, QString>& numbers)
{
    const QString place = m_dbs.GetConfig().GetProjectFileName() + u'\t';
    for (const QString& entry : InPresentHome(m_dbs.GetConfig().Read(keys::CurrentOrders)))
        if (entry.startsWith(place)) {
            if (const QString id = numbers.value(entry.mid(place.size())); !id.isEmpty())
                NoteCurrent(id);
            return;
        }
}

bool TOrderStore::Delete(const TOrderList& order)
{
    TArvTransaction transaction(m_dbs, {BEST_H, BESTELL});
    // A list that is gone already counts as deleted. One that differs from what the user saw in
    // any way is kept.
    if (Read(order.id).value_or(order) != order)
        return false;
    // This key has no line number, so it takes all lines of the list at once.
    for (const QString& table : {BESTELL, BEST_H})
        m_dbs.DeleteRecords(table, KeyOf(order.id));
    transaction.Commit();
    WriteSettings([&, number = order.id.toInt()] {
        // The number only rises: after 00009, deleting 00007 leaves 9 noted. NextId goes on from
        // it, so a deleted number doesn't come back.
        if (TArvConfig& config = m_dbs.GetConfig(); number > config.Read(keys::LastDeletedOrder))
            config.Write(keys::LastDeletedOrder, number);
    });
    return true;
}

bool TOrderStore::HasRoomFor(TAddressKind kind) const
{
    // The first field of an address stands for the others.
    return m_dbs.FieldExists(BEST_H, HeadFieldOf(kind, 0));
}

// Gives the values themselves and not the names of their fields, each once, so that they can be
// shown to the user. Fields that this database lacks are passed over.
QStringList TOrderStore::FindValuesTooLong(const TOrderList& order) const
{
    QStringList tooLong;
    const auto check = [&](const QString& value, const QString& table, const QString& field) {
        if (m_dbs.FieldExists(table, field) && !m_dbs.FitsFieldLength(value, table, field))
            tooLong += value;
    };
    for (const QString& field : order.head.Names())
        check(order.head.Get(field), BEST_H, field);
    for (const TOrderLine& line : order.lines) {
        check(line.position.assembly.number, BESTELL, BESTELL::B_KVARI);
        check(line.position.assembly.version, BESTELL, BESTELL::B_KVER);
        check(line.position.runningNumber, BESTELL, BESTELL::B_KLFDNR);
        // The first value column stands for all of them when the length is checked.
        for (const QString& key : line.values.Names())
            check(line.values.Get(key), BESTELL, BESTELL::B_FELD[0]);
    }
    tooLong.removeDuplicates();
    return tooLong;
}
