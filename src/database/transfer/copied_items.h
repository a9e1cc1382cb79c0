// TCopiedItems: which notes and order lists were copied from a server, and a checksum of each. By that it is
// known which of them have changed since, here or there, whatever the clocks of the computers say.
#pragma once

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/transfer/copy_history.h"
#include "database/transfer/table_xml.h"
#include "database/transfer/user_computers.h"

#include <QHash>
#include <QSet>
#include <map>

// A note, or the head of an order list with its lines, by their tables. The first table has a row for each.
using TUserItem = std::map<QString, TArvRecords>;

struct TUserItemKind
{
    QStringList tables;
    QString numberField;
};
const std::vector<TUserItemKind>& UserItemKinds();
const QStringList& FieldsBesideContent();  // programs change them by themselves
TUserItem ReadUserItem(TArvDbs& dbs, const TUserItemKind& kind, const TArvKey& key);
QString ChecksumOf(const TUserItem& item);
QString MarkOf(const TArvKey& key, const QString& checksum);
QString MarkOf(const TArvKey& key, const TUserItem& item);

class TCopiedItems
{
public:
    TCopiedItems() = default;  // none
    explicit TCopiedItems(const QString& origin) : m_origin(origin) {}
    TCopiedItems(const QString& origin, TArvDbs& copy, const TTableProgressEvent& onProgress = {})
        : m_origin(origin)
    {
        AddAll(copy, onProgress);
    }
    void AddAll(TArvDbs& copy, const TTableProgressEvent& onProgress = {});
    void Add(const TArvKey& key, const TUserItem& item);
    void Add(const TArvKey& key, const QString& checksum);
    void Forget(const TItemMarks& items);

    // What a new copy of the installed tables knows: all that is in them. It comes from the catalogue's disc,
    // or reaches a server with the installation itself.
    static TCopiedItems OfInstalled(TArvDbs& tables);
    // What a complete copy of the server's tables knows. It leaves its receipt there.
    static TCopiedItems OfServer(TArvDbs& server, TArvDbs& copy);

    // A complete copy leaves a receipt on its server. A server without that is in an earlier state: it was
    // made from a dump, or its backup was put back. What it lacks may never have been there.
    void LeaveReceipt(TArvDbs& server);
    TCopyHistory History() const;  // that of the server, and this copy
    // Without that of the server when this file has only sent its own items: it has none of what others had
    // brought there.
    TCopyHistory HistoryOfItems() const;

    // An account that may write notes and orders alone leaves none. Then only this file knows what was
    // copied.
    bool HasReceipt() const { return !m_receipt.isEmpty(); }
    const QString& Receipt() const { return m_receipt; }
    bool AreKnownTo(TArvDbs& server) const { return HasReceipt() && KnowsReceipt(server, m_receipt); }

    // A file that sends its items to the server leaves a receipt too, but gets nothing from there: it still
    // has the state of the last complete copy.
    void KeepState(const TCopiedItems& earlier) { m_state = earlier.m_state; }
    bool HasStateOf(const TCopiedItems& copy) const { return m_state == copy.m_state; }
    // True for a complete copy that was made after the other file had sent its items: what it lacks of those
    // was deleted on the server.
    bool IsNewerThan(const TCopiedItems& sent) const;
    void AddFrom(const TCopiedItems& copy, const TCopiedItems& items);
    // What a file knows that has taken the items of this complete copy, by the numbers that they have there
    TCopiedItems TakenBy(const TCopiedItems& file, const TCopiedItems& items) const;

    // What the catalogue has brought to an earlier edition, and has come from there to these tables
    void AddShippedOf(const TCopiedItems& earlier, TArvDbs& tables);
    // An earlier edition may have brought its items to a server, where this one follows.
    void TakeHistoryOf(const TCopiedItems& earlier);

    // What came with the tables of earlier editions, by the receipts of these copies. An earlier edition has
    // the receipts, too. So it is known which of two states is the later one, whatever way each has come.
    const TCopyHistory& Taken(const TUserItemKind& kind) const { return m_taken.at(kind.tables.first()); }
    TCopyHistory& Taken(const TUserItemKind& kind) { return m_taken.at(kind.tables.first()); }
    bool HasTakenFromUser() const;  // more than what the catalogue had brought there
    // What was here when a later edition began with it, by the same receipts. All else was written since.
    const TCopyHistory& Left() const { return m_left; }
    TCopyHistory& Left() { return m_left; }
    // Order lists that have other numbers here than in the earlier edition, since both had changed: the
    // former numbers, by a user and a tab before the number here
    const QHash<QString, QString>& FormerNumbers() const { return m_formerNumbers; }
    void NoteFormerNumber(const QString& list, const QString& former) { m_formerNumbers[list] = former; }
    // Items that have got other marks, since their user has another name now
    void FollowMarks(const QHash<QString, QString>& marks);
    // The current user has gone over from an earlier edition. Several computers may have one login, and each
    // brings lists of its own.
    bool HasUser() const;
    bool HasUserOfThisComputer() const;
    void NoteUser();

    // They are kept in the file of the user's tables, as a backup or a copy may take its place.
    static TCopiedItems Read(TArvDbs& userFile);
    void Write(TArvDbs& userFile) const;

    const QString& Origin() const { return m_origin; }
    bool AreFromServer() const;
    // False for a complete copy: there, its user has the last state.
    bool HaveGoneToServer() const { return AreFromServer() && (!HasReceipt() || m_state != m_receipt); }
    // True when the user's lists may have been sent there since: these went there and haven't come back, or
    // he works there from another computer too.
    bool MayBeUsedOnServer() const { return HaveGoneToServer() || HasOtherComputer(m_computers); }
    bool Has(const TArvKey& key) const;
    bool HasSame(const TArvKey& key, const TUserItem& item) const;
    bool HaveAllOf(TArvDbs& tables) const;         // as they are there
    QString ChecksumAt(const TArvKey& key) const;  // empty for an unknown item
    TItemMarks Marks() const;
    QString MarkOfSent(const QString& itemMark) const;  // from a file in this state
    QString MarkOfVisit() const;                        // by the user's file; empty for an unknown one
    TItemMarks MarksOfMissing(const TCopiedItems& present) const;

private:
    QString m_origin;
    QString m_receipt;
    QString m_state;  // the receipt of a complete copy
    TCopyHistory m_historyOfOrigin;
    TUserComputers m_computers;  // as the server knew them at that time
    std::map<QString, TCopyHistory> m_taken = {{NOTIZ, {}}, {BEST_H, {}}};
    TCopyHistory m_left;
    QHash<QString, QString> m_formerNumbers;
    QHash<QString, QSet<QString>> m_users;  // and the marks of their computers
    QHash<QString, QString> m_checksums;    // by the items' keys
};
