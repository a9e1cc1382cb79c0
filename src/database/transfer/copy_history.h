// TCopyHistory: the copies of notes and order lists that a database has met, by their receipts. Those that
// have come from other databases are known with their items. So the next one who brings the same item from
// there doesn't bring it back after somebody has changed or deleted it.
#pragma once

#include <QHash>
#include <QSet>

class TArvDbs;
class TArvRecords;

using TItemMarks = QSet<QString>;  // each stands for an item's key and content
TItemMarks SplitMarks(const QString& text);

// The receipt of what the catalogue's disc has brought. Every server has met that.
inline const QString shippedCopy = "shipped";

class TCopyHistory
{
public:
    static TCopyHistory Read(TArvDbs& server);
    void BringTo(TArvDbs& server) const;  // adds what isn't known there

    bool Has(const QString& receipt) const { return m_copies.contains(receipt); }
    void Add(const QString& receipt, const TItemMarks& items) { m_copies[receipt] += items; }
    void Forget(const TItemMarks& items);                    // and copies that may have held them
    void FollowMarks(const QHash<QString, QString>& marks);  // new ones, by the former
    // Includes the items of copies that both have met, but only the other one can tell.
    TItemMarks ItemsMet(const TCopyHistory& other) const;
    const QHash<QString, TItemMarks>& Copies() const { return m_copies; }

private:
    QHash<QString, TItemMarks> m_copies;
};

// Tells the notes and orders on a server from those of a database that has taken its place. Whoever brings a
// new edition there keeps it, and the history of copies, whose keys begin with it.
inline const QString userTablesIdentifier = "INSTALL\\USERTABLES";
// Makes the identifier if there is none, unless the tables bring their former one; empty where that fails.
QString IdentifyUserTables(TArvDbs& server, const QString& former = {});
QString LeaveReceipt(TArvDbs& server);                       // of a complete copy; empty where that fails
QString MakeReceipt();                                       // that no server knows yet
bool KnowsReceipt(TArvDbs& server, const QString& receipt);  // asks for this one alone

void InsertKeyValues(TArvDbs& server, const TArvRecords& rows);  // many at once

// What files have brought there, each mark together with the state in which the file was before: that state
// may come again, from a backup.
TItemMarks ReadSentItems(TArvDbs& server);
void NoteSentItems(TArvDbs& server, const TItemMarks& items);
