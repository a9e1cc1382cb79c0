/*
 * Turns notes and order lists into checksums and keeps these, with the receipts of copies, in the
 * SQLite table copied_items of the user's file. The rows of an item give one SHA-256 checksum, and
 * its key and checksum together give a short mark, which is what the histories hold. Checksums are
 * stored by the text of the key, so a later state can be compared without any clock. AddAll takes
 * nothing while there is no origin, so that must be set first. Read and Write must agree on how
 * the names of the rows begin.
 */
#include "database/transfer/copied_items.h"

#include "configuration/built_in_tables.h"
#include "foundation/system/user_name.h"
#include "sql/block_reader.h"

#include <QCryptographicHash>
#include <algorithm>
#include <ranges>

namespace {

const QString originRow = "origin";  // no item has such a key
const QString receiptRow = "receipt";
const QString stateRow = "state";
const QString historyRow = "met ";  // and the receipt of another copy
const QString computerRow = "computer ";
const QString takenRow = "taken ";    // and a table, and the receipt of a copy from an earlier edition
const QString leftRow = "left ";      // and the receipt of a later edition's copy
const QString formerRow = "former ";  // and a user, a tab, and the number of a list
const QString userRow = "user ";

// Gives one line Name=value for each field, in the order of the key. This text is stored in the
// file and goes into the marks, so with another format or order the stored items would no longer
// be found.
QString KeyText(const TArvKey& key)
{
    QStringList texts;
    for (const TArvKeyField& field : key)
        texts += field.name + '=' + field.value;
    return texts.join(u'\n');
}

// The parts of one text. To put them together would copy a whole photo.
QStringList TextsOfContent(const QString& table, const TArvRecord& record)
{
    // The map sorts the fields by name, so the order of the columns doesn't count. Empty fields
    // are left out: a column that is empty here and doesn't exist there makes no difference to the
    // checksum.
    std::map<QString, QString> values;
    for (int i = 0; i < record.FieldCount(); ++i)
        if (const TArvField& field = record.GetField(i);
            !field.value.isEmpty() && !FieldsBesideContent().contains(field.Name()))
            values[u'\n' + field.Name() + u'='] = field.value;
    QStringList texts = {table};
    for (const auto& [start, value] : values)
        texts += {start, value};
    return texts;
}

// Compares two rows as if each were one joined text, without building that text. The order depends
// on the characters alone, not on how a row is divided into parts.
bool IsTextBefore(const QStringList& a, const QStringList& b)
{
    return std::ranges::lexicographical_compare(a | std::views::join, b | std::views::join);
}

void AddAsUtf8(QCryptographicHash& hash, QStringView text)
{
    constexpr qsizetype pieceSize = 16'384;
    while (!text.isEmpty()) {
        qsizetype size = std::min(pieceSize, text.size());
        // A pair of surrogates must not be cut in two, as neither half can be converted to UTF-8
        // alone. When the 16384th unit is the first half of a pair, the piece takes 16385, and the
        // hash is the same as for the whole text at once.
        if (size < text.size() && text[size - 1].isHighSurrogate())
            ++size;
        hash.addData(text.first(size).toUtf8());
        text = text.sliced(size);
    }
}

// The mark is the first 8 bytes of the hash, written as 16 hexadecimal digits. It holds no space,
// so several marks can stand in one value, divided by spaces.
QString MarkOf(const QString& keyText, const QString& checksum)
{
    const QByteArray text = (keyText + u'\n' + checksum).toUtf8();
    return QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Sha256).first(8).toHex());
}

}  // namespace

QString ChecksumOf(const TUserItem& item)
{
    QList<QStringList> rows;
    for (const auto& [table, records] : item)
        for (const TArvRecord& record : records)
            rows += TextsOfContent(table, record);
    // Rows with the same content may be read in another order, so they are sorted before they are
    // hashed.
    std::ranges::sort(rows, IsTextBefore);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (qsizetype i = 0; i < rows.size(); ++i) {
        // The zero byte shows where one row ends and the next begins. An item without rows gets
        // the hash of no data.
        if (i > 0)
            hash.addData(QByteArray(1, '\0'));
        for (const QString& text : std::as_const(rows[i]))
            AddAsUtf8(hash, text);
    }
    return QString::fromLatin1(hash.result().toHex());
}

QString MarkOf(const TArvKey& key, const QString& checksum) { return MarkOf(KeyText(key), checksum); }

QString MarkOf(const TArvKey& key, const TUserItem& item) { return MarkOf(key, ChecksumOf(item)); }

const QStringList& FieldsBesideContent()
{
    // Fields with these names are skipped in the rows of each table, not in NOTIZ alone.
    static const QStringList fields = {NOTIZ::T_STAMP, NOTIZ::N_CATEGORY};
    return fields;
}

const std::vector<TUserItemKind>& UserItemKinds()
{
    // The order matters: callers take notes from the front and order lists from the back. The
    // first table of a kind is also its key in m_taken, where at() throws for a kind that has no
    // entry.
    static const std::vector<TUserItemKind> kinds = {{{NOTIZ}, NOTIZ::N_LFDNR},
                                                     {{BEST_H, BESTELL}, BEST_H::B_SATZID}};
    return kinds;
}

TUserItem ReadUserItem(TArvDbs& dbs, const TUserItemKind& kind, const TArvKey& key)
{
    TUserItem item;
    for (const QString& table : kind.tables)
        item[table] = dbs.ReadRecordsWithBlobs(table, key);
    return item;
}

void TCopiedItems::AddAll(TArvDbs& copy, const TTableProgressEvent& onProgress)
{
    // Without an origin the object stays empty. OfServer relies on this when the server couldn't
    // be identified.
    if (m_origin.isEmpty())
        return;
    for (const TUserItemKind& kind : UserItemKinds()) {
        const TArvRecords heads = copy.ReadAllRecords(kind.tables.first());
        int done = 0;
        for (const TArvRecord& head : heads) {
            // The count is reported before the item is read and starts again for each kind: three
            // notes give 0, 1 and 2 of 3.
            if (onProgress)
                onProgress(done++, heads.Count(), {});
            const TArvKey key = KeyOfStoredRow(copy, kind.tables.first(), head);
            Add(key, ReadUserItem(copy, kind, key));
        }
    }
}

void TCopiedItems::Add(const TArvKey& key, const TUserItem& item) { Add(key, ChecksumOf(item)); }

void TCopiedItems::Add(const TArvKey& key, const QString& checksum) { m_checksums[KeyText(key)] = checksum; }

void TCopiedItems::Forget(const TItemMarks& items)
{
    // The mark is made from the key and the stored checksum, so an item that is known here with
    // other content stays.
    m_checksums.removeIf([&](const auto& item) { return items.contains(MarkOf(item.key(), item.value())); });
}

QString TCopiedItems::ChecksumAt(const TArvKey& key) const { return m_checksums.value(KeyText(key)); }

// Most changes are new items, and these are found without reading any attachment.
bool TCopiedItems::HaveAllOf(TArvDbs& tables) const
{
    // Goes through the heads of each kind and stops at the first one that fails the test. Empty
    // tables pass.
    const auto haveAll = [&](const auto& has) {
        return std::ranges::all_of(UserItemKinds(), [&](const TUserItemKind& kind) {
            const QString& table = kind.tables.first();
            return std::ranges::all_of(tables.ReadAllRecords(table), [&](const TArvRecord& head) {
                return has(kind, KeyOfStoredRow(tables, table, head));
            });
        });
    };
    return haveAll([&](const TUserItemKind&, const TArvKey& key) { return Has(key); }) &&
           haveAll([&](const TUserItemKind& kind, const TArvKey& key) {
               return HasSame(key, ReadUserItem(tables, kind, key));
           });
}

bool TCopiedItems::Has(const TArvKey& key) const { return m_checksums.contains(KeyText(key)); }

bool TCopiedItems::HasSame(const TArvKey& key, const TUserItem& item) const
{
    const auto copied = m_checksums.find(KeyText(key));
    return copied != m_checksums.end() && *copied == ChecksumOf(item);
}

bool TCopiedItems::AreFromServer() const { return !m_origin.isEmpty() && m_origin != shippedCopy; }

TCopiedItems TCopiedItems::OfInstalled(TArvDbs& tables)
{
    TCopiedItems items = Read(tables);
    if (items.m_origin.isEmpty())
        items.m_origin = shippedCopy;
    // Tables that came from a server keep the receipt they have there. Others get a new one, by
    // which later editions can recognise them.
    if (!items.AreFromServer())
        items.m_receipt = MakeReceipt();
    items.AddAll(tables);
    return items;
}

TCopiedItems TCopiedItems::OfServer(TArvDbs& server, TArvDbs& copy)
{
    TCopiedItems items;
    // This must come before AddAll, since it sets the origin. If that stays empty, the result
    // holds no items.
    items.LeaveReceipt(server);
    items.AddAll(copy);
    return items;
}

void TCopiedItems::LeaveReceipt(TArvDbs& server)
{
    // The history is read before the new receipt is written, so it holds only earlier copies.
    // History() adds this one with its marks.
    m_historyOfOrigin = TCopyHistory::Read(server);
    m_computers = ReadUserComputers(server);
    m_origin = IdentifyUserTables(server);
    m_receipt = m_origin.isEmpty() ? QString() : ::LeaveReceipt(server);
    // Equal state and receipt are the sign of a complete copy. Once KeepState sets an older state,
    // HaveGoneToServer() is true for a file from a server.
    m_state = m_receipt;
}

bool TCopiedItems::IsNewerThan(const TCopiedItems& sent) const
{
    // The server's history was read when this copy was made. If it has the receipt of the other
    // file, that file had been there before.
    return m_state == m_receipt && History().Has(sent.AreFromServer() ? sent.m_receipt : shippedCopy);
}

void TCopiedItems::AddFrom(const TCopiedItems& copy, const TCopiedItems& items)
{
    KeepState(copy);
    m_computers = copy.m_computers;
    // An item that is known here already keeps its own checksum; only missing keys are added.
    for (const auto& [item, checksum] : items.m_checksums.asKeyValueRange())
        if (!m_checksums.contains(item))
            m_checksums[item] = checksum;
}

TCopiedItems TCopiedItems::TakenBy(const TCopiedItems& file, const TCopiedItems& items) const
{
    // Origin, receipt and state stay those of the complete copy, and only the checksums are
    // replaced by those of the items taken.
    TCopiedItems taken = *this;
    taken.m_checksums = items.m_checksums;
    if (!file.AreFromServer())  // the server may never have got these
        taken.m_historyOfOrigin.Add(shippedCopy, file.Marks());
    return taken;
}

void TCopiedItems::AddShippedOf(const TCopiedItems& earlier, TArvDbs& tables)
{
    // Only items from the catalogue may be added under the origin shippedCopy. Mixed with items
    // from a server, they would count as copied from there.
    if (AreFromServer() || earlier.m_origin != shippedCopy)
        return;
    m_origin = shippedCopy;
    for (const TUserItemKind& kind : UserItemKinds())
        for (const TArvRecord& head : tables.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(tables, kind.tables.first(), head);
            // The two key lookups come first, so that attachments are read only for items that the
            // earlier edition knew. An item that has changed since then isn't added, as it is no
            // longer what the catalogue brought.
            if (!Has(key) && earlier.Has(key) && earlier.HasSame(key, ReadUserItem(tables, kind, key)))
                Add(key, earlier.ChecksumAt(key));
        }
}

void TCopiedItems::TakeHistoryOf(const TCopiedItems& earlier)
{
    const TCopyHistory history = earlier.History();
    // Every history has shippedCopy anyway, and its marks belong to the earlier edition's
    // catalogue. The earlier edition's own receipt comes along, as History() includes it.
    for (const auto& [receipt, items] : history.Copies().asKeyValueRange())
        if (receipt != shippedCopy)
            m_historyOfOrigin.Add(receipt, items);
}

TCopyHistory TCopiedItems::History() const
{
    TCopyHistory history = m_historyOfOrigin;
    // Items of the catalogue stand under the common name shippedCopy, even if there is a receipt.
    // A copy from a server that has no receipt adds nothing, since nobody could recognise it.
    if (const QString receipt = m_origin == shippedCopy ? shippedCopy : m_receipt; !receipt.isEmpty())
        history.Add(receipt, Marks());
    return history;
}

TCopyHistory TCopiedItems::HistoryOfItems() const
{
    TCopiedItems items = *this;
    // The history is cleared in a temporary copy, so this object keeps its own. What remains is
    // this file's receipt with its marks, or nothing if it has no receipt.
    if (HaveGoneToServer())
        items.m_historyOfOrigin = {};
    return items.History();
}

// Compared with an empty object, every item is missing, so this gives the marks of all.
TItemMarks TCopiedItems::Marks() const { return MarksOfMissing({}); }

bool TCopiedItems::HasTakenFromUser() const
{
    // One mark that isn't among this object's own items is enough. Copies known by their receipt
    // alone have no marks and don't count.
    const TItemMarks ofCatalogue = Marks();
    return std::ranges::any_of(m_taken, [&](const auto& taken) {
        const auto copies = taken.second.Copies();
        return std::ranges::any_of(copies,
                                   [&](const TItemMarks& items) { return !(items - ofCatalogue).isEmpty(); });
    });
}

bool TCopiedItems::HasUser() const { return m_users.contains(GetCurrentUserName()); }

bool TCopiedItems::HasUserOfThisComputer() const
{
    return m_users.value(GetCurrentUserName()).contains(MarkOfUserComputer());
}

void TCopiedItems::NoteUser() { m_users[GetCurrentUserName()] += MarkOfUserComputer(); }

void TCopiedItems::FollowMarks(const QHash<QString, QString>& marks)
{
    // Only the histories of order lists are followed, in m_taken and in m_left; that of the notes
    // stays as it is.
    for (TCopyHistory* history : {&m_taken.at(BEST_H), &m_left})
        history->FollowMarks(marks);
}

// The receipt takes the place of the key here. So the same item sent from two states of a file
// gives two different marks.
QString TCopiedItems::MarkOfSent(const QString& itemMark) const { return MarkOf(m_receipt, itemMark); }

QString TCopiedItems::MarkOfVisit() const
{
    // Without a receipt, the mark would be the same for every such file of this user, so there is
    // none.
    return m_receipt.isEmpty() ? QString() : MarkOfSent(GetCurrentUserName());
}

// Only the key decides what is missing. An item that is present there with another checksum is not
// included.
TItemMarks TCopiedItems::MarksOfMissing(const TCopiedItems& present) const
{
    TItemMarks marks;
    for (const auto& [item, checksum] : m_checksums.asKeyValueRange())
        if (!present.m_checksums.contains(item))
            marks += MarkOf(item, checksum);
    return marks;
}

TCopiedItems TCopiedItems::Read(TArvDbs& userFile)
{
    TCopiedItems items;
    TArvDbsDataBase& engine = userFile.GetDataBase();
    // A file that has never been noted has no such table, and the query below would fail on it.
    // The result is then an object without origin.
    if (engine.CreateAbfrageSqlString("select name from main.sqlite_master where name = 'copied_items'", {})
            .Eof())
        return items;
    for (TArvDbsQuery rows =
             engine.CreateAbfrageSqlString("select item, checksum from main.copied_items", {});
         !rows.Eof(); rows.Next()) {
        const QString item = rows.ReadQueryFieldByIndex(0), checksum = rows.ReadQueryFieldByIndex(1);
        // The start of the name tells what a row holds. For example, "met 3fa2" is the copy 3fa2
        // in the history, and "taken T 3fa2" is the copy 3fa2 for the table T, which therefore
        // can't have a space in its name.
        if (item.startsWith(historyRow))
            items.m_historyOfOrigin.Add(item.mid(historyRow.size()), SplitMarks(checksum));
        else if (item.startsWith(computerRow))
            items.m_computers[item.mid(computerRow.size())] = checksum;
        else if (item.startsWith(takenRow))
            items.m_taken[item.section(u' ', 1, 1)].Add(item.section(u' ', 2), SplitMarks(checksum));
        else if (item.startsWith(leftRow))
            items.m_left.Add(item.mid(leftRow.size()), SplitMarks(checksum));
        else if (item.startsWith(formerRow))
            items.m_formerNumbers[item.mid(formerRow.size())] = checksum;
        else if (item.startsWith(userRow))
            items.m_users[item.mid(userRow.size())] = SplitMarks(checksum);
        else
            items.m_checksums[item] = checksum;
    }
    // These three rows were read among the checksums. They are taken out, or they would count as
    // items and get marks.
    items.m_origin = items.m_checksums.take(originRow);
    items.m_receipt = items.m_checksums.take(receiptRow);
    // A file without a state row counts as a complete copy, with its receipt as its state.
    items.m_state = items.m_checksums.contains(stateRow) ? items.m_checksums.take(stateRow) : items.m_receipt;
    return items;
}

void TCopiedItems::Write(TArvDbs& userFile) const
{
    const auto run = [&](const QString& sql, const TArvKey& values = {}) {
        userFile.GetDataBase().CreateAbfrageSqlString(sql, values);
    };
    const auto insert = [&](const QString& item, const QString& checksum) {
        run("insert into main.copied_items values (:Item, :Checksum)",
            {{"Item", item}, {"Checksum", checksum}});
    };
    const auto insertHistory = [&](const QString& rowStart, const TCopyHistory& history) {
        for (const auto& [name, marks] : history.Copies().asKeyValueRange())
            insert(rowStart + name, QStringList(marks.values()).join(u' '));
    };
    // The old table is dropped and filled anew in one transaction, so that no reader finds it half
    // written.
    TArvTransaction transaction(userFile);
    run("drop table if exists main.copied_items");
    const bool hasTaken =
        std::ranges::any_of(m_taken, [](const auto& taken) { return !taken.second.Copies().isEmpty(); });
    // Without an origin and without any taken copy no table is made, and then users, former
    // numbers and m_left aren't stored either. A receipt without marks is enough to count as a
    // taken copy.
    if (!m_origin.isEmpty() || hasTaken) {
        run("create table main.copied_items (item text, checksum text)");
        insert(originRow, m_origin);
        insert(receiptRow, m_receipt);
        insert(stateRow, m_state);
        for (const auto& [item, checksum] : m_checksums.asKeyValueRange())
            insert(item, checksum);
        insertHistory(historyRow, m_historyOfOrigin);
        for (const auto& [computer, user] : m_computers.asKeyValueRange())
            insert(computerRow + computer, user);
        for (const auto& [table, history] : m_taken)
            insertHistory(takenRow + table + u' ', history);
        insertHistory(leftRow, m_left);
        for (const auto& [list, former] : m_formerNumbers.asKeyValueRange())
            insert(formerRow + list, former);
        for (const auto& [user, computers] : m_users.asKeyValueRange())
            insert(userRow + user, QStringList(computers.values()).join(u' '));
    }
    transaction.Commit();
}
