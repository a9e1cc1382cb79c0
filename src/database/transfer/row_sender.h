// TRowSender: brings the notes or the order lists of one file to another that has some already. Only the
// files of this folder use it: sent_rows and edition_rows know which two files belong together.
#pragma once

#include "database/transfer/copied_items.h"
#include "database/transfer/table_xml.h"

#include <optional>

// A user's file brings no lists of others, and takes over the new numbers: else a note or list wouldn't be
// known again when it changes later.
enum class TFileOf
{
    Installation,
    User,
    Server,      // a copy of its tables
    OlderServer  // one that may be older than what it is brought to
};

struct TSeenItems
{
    TCopiedItems items;  // all that came from there, by their numbers in the file
    // New ones by the former. Before those of an installation stand their users, and a tab.
    QHash<QString, QString> listNumbers = {};
    TItemMarks leftOut = {};  // too large for the server: only the user's file stays to send them later
    // Heads of open order lists that may be copies of sent ones, by the numbers that both had
    TArvRecords inDoubt = {};

    QString NumberOf(const TArvRecord& list) const;
};

struct TMetItems
{
    TItemMarks there;
    TItemMarks here;
    bool hasEarlierStates = true;  // whether any of these has changed here since, or was deleted
    // The user goes over for the first time, and his last edition has the last state of his lists. When he
    // does so again, on another computer, he may have tidied up there.
    bool isUserNew = false;
};

class TRowSender
{
public:
    // Items that were read before, and that the server has met, aren't read again.
    TRowSender(TArvDbs& local, TArvDbs& server, const TMetItems& met, const TUserItemKind& kind,
               TFileOf owner, const TCopiedItems& readBefore = {})
        : m_local(local),
          m_server(server),
          m_met(met),
          m_kind(kind),
          m_owner(owner),
          m_readBefore(readBefore)
    {}

    void Run(TSeenItems& seen, const TTableProgressEvent& onProgress);

private:
    const QString& HeadTable() const { return m_kind.tables.first(); }
    bool IsLastState(const TArvRecord& head, const TArvKey& key) const;
    bool IsUnusedList(const TArvRecord& head, const TArvKey& key, const TUserItem& item) const;
    bool IsTooLarge(const TUserItem& item) const;  // for the server, which would end the connection
    // Another list may have the same parts. In a copy, the lines have the same time stamps, too. Those of old
    // data have none.
    bool HasRow(const TUserItem& item, const TArvRecord& row, const QString& table) const;
    bool HasRowsOf(const TUserItem& item, const TUserItem& other, const QString& table) const;
    bool IsSame(const TArvRecord& one, const TArvRecord& other) const;  // but for their time stamps
    bool IsSame(const TUserItem& one, const TUserItem& other) const;
    // A user's computers may have copies of a list that was open then. When it has gone out from one of them,
    // the open copy keeps only what was added to it since. With nothing left, both are the same order. False
    // when the lists have nothing to do with each other.
    bool TakeSentLines(TUserItem& open, const TUserItem& sent) const;
    // A line that has changed in one of the copies would go out again as a new one. So the open copy passes
    // for a list that was sent and has changed since.
    bool NoteSentLines(TUserItem& open, const TUserItem& sent);
    bool SeparateFromSent(TUserItem& open, const TUserItem& sent);  // does both
    bool HasChangedLine(const TUserItem& list, const TArvRecord& line) const;
    bool IsChangedLine(const TArvRecord& line, const TArvRecord& other) const;
    // Returns the number of the list there that is the same order, or what an earlier visit has left of it.
    QString DivideFromCopies(const TArvKey& key, TUserItem& item);
    QString MarkOfCopiedLine(const TArvRecord& line) const;  // the same in each list that has it
    QStringList FindCopies(const TUserItem& item);
    // A photo that differs from the item's is named by its hash.
    TUserItem ReadToCompare(const TArvKey& key, const TUserItem& item) const;
    void Replace(const TArvKey& key, const TUserItem& item) const;
    // Both return the number that the item has on the server. There it may have fewer lines.
    QString Send(const TArvRecord& head, const TArvKey& key, TUserItem& item);
    QString SendWithNewNumber(const TArvRecord& head, const TArvKey& key, const TUserItem& item);
    QString FindMoved(const TArvRecord& head, const TArvKey& key, const TUserItem& item) const;
    // Both give items of the user's file other numbers, and note those of his lists.
    void MakeRoom(const TArvRecord& head, const TArvKey& key, TUserItem& item, TSeenItems& seen);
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
    const TCopiedItems m_readBefore;
    TCopiedItems m_moved;  // found there under other numbers, which they keep
    TArvRecords m_inDoubt;
    std::optional<QHash<QString, QSet<QString>>> m_listsOfLines;  // here, by the marks of their lines
};

TArvKey WithNumber(TArvKey key, const QString& field, const QString& number);
TUserItem WithNumber(TUserItem item, const QString& field, const QString& number);
bool IsOfSomebodyElse(const TArvRecord& list);
// Only their user sees order lists, so it was he who has deleted them. Returns the heads of
// those that stay, since they weren't here or have changed there.
TArvRecords DeleteListsGoneFromHere(TArvDbs& local, TArvDbs& server, const TItemMarks& wereHere,
                                    bool areOwnOnly = false);
