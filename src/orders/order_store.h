// TOrderStore: the user's order lists in the tables BEST_H and BESTELL.
#pragma once

#include "foundation/system/errors.h"
#include "orders/order_list.h"
#include "sql/record.h"

class TArvDbs;
class TStoredColumns;

struct THeadChange
{
    QString before;  // the text that the user saw
    QString after;
    std::optional<QString> sent = {};  // may be stored by now: the server didn't answer
    bool isTakenBack = false;          // only what "before" names: the list hasn't gone out after all
    // With the mark that tells of a list that has gone out: its lines as they were read before, and what was
    // new in them. That is stored with the mark.
    std::optional<QList<TOrderLine>> linesGoneOut = {};
    QList<TLineChange> renewed = {};
};

struct TStoredHead
{
    QString id;
    bool hasOtherLines = false;  // than those that have gone out
};

// Somebody else has changed what the user was editing. Nothing is stored.
class TChangedMeanwhile : public NqException
{
public:
    TChangedMeanwhile()
        : NqException("!!Die Bestellliste ist inzwischen in einem anderen Fenster geändert worden.")
    {}
};

// The lines as they are once the changes are stored. One that the user has edited may be a TChangedMeanwhile.
QList<TOrderLine> WithChanges(QList<TOrderLine> lines, const QList<TLineChange>& changes);

// Each change is one transaction, and writes no more than what it changes: other viewers may be at the same
// list. They are given the list as it was read. One that isn't stored yet is stored by the first change; its
// id is the result. What fails is an NqException, and has changed nothing.
class TOrderStore
{
public:
    TOrderStore(TArvDbs& dbs, const QString& user) : m_dbs(dbs), m_user(user) {}

    // The heads of all order lists, the oldest first. Only the list that is named has its lines.
    QList<TOrderList> ReadHeads(const QString& withLinesOf = {}) const;
    std::optional<TOrderList> Read(const QString& id) const;
    QList<TOrderLine> ReadLines(const QString& id) const;
    // Of lists with lines that are new or other
    QStringList ReadIdsChangedSince(const QDateTime& time) const;
    TOrderList MakeNew() const;  // with today's date and the user's addresses
    QString NextId() const;      // that the next list to be stored will get

    QString Insert(const TOrderList& order);
    // By the fields of BEST_H. When another viewer has changed the same text meanwhile, both changes are
    // kept. A list that has been deleted is stored anew with what the user typed. What others have changed in
    // the lines hasn't gone out with the list, but would pass for ordered: such a list counts as changed.
    TStoredHead ChangeHead(const TOrderList& order, const QMap<QString, THeadChange>& changes);
    // Before its mail starts, so that other viewers ask before they send the list, too. False, and nothing is
    // changed, when it has got other lines or has gone out since it was read. An order that has gone out
    // keeps its mark when an inquiry follows.
    bool MarkUnderWay(const TOrderList& order, const QString& mark);
    // A new line of a part that is listed raises its quantity. What another viewer has added to a quantity
    // meanwhile stays added. Gives the list as it is stored then. None, and nothing is changed, when the list
    // has been deleted since it was read; or when it has gone out, and the changes would pass for ordered:
    // they add parts, or more of one. A line that the user has edited may be a TChangedMeanwhile. A list that
    // is stored by this is the current one.
    std::optional<TOrderList> ChangeLines(const TOrderList& order, const QList<TLineChange>& changes);
    // False, and nothing is deleted, when another viewer has changed these lines since they were read.
    bool DeleteLines(const TOrderList& order, const QList<TOrderLine>& lines);
    bool Delete(const TOrderList& order);

    // The list that new parts go into, from one start to the next: the newest one until another is noted.
    // Empty when there is none.
    QString ReadCurrent() const;
    void NoteCurrent(const QString& id);
    void FollowNumbers(const QHash<QString, QString>& numbers);  // new ones of lists, by the former

    // At the start: lists in a file of the user's own come along when his login has another name since.
    void FollowLogin();
    bool TakeListsOf(const QString& formerName);  // false when the user hasn't decided yet

    bool HasRoomFor(TAddressKind kind) const;  // older catalogues store only two addresses
    QStringList FindValuesTooLong(const TOrderList& order) const;  // they are cut when they are stored

private:
    void AdoptLists();
    void AskForFormerName();
    void MoveListsOf(const QString& formerName);
    TArvKey KeyOf(const QString& id) const;
    TArvKey KeyOf(const QString& id, const QString& lineNumber) const;
    TStoredColumns ReadColumns(const QString& id) const;
    static QList<TOrderLine> LinesOfRows(const TArvRecords& rows, const TStoredColumns& columns);
    TOrderValues NoteChanged(const TOrderList& stored);  // gives the list's head as it is then
    QString InsertRows(const TOrderList& order);
    // Gives all of the list's lines, as they are stored then
    QList<TOrderLine> WriteLines(const QString& id, const QList<TLineChange>& changes);
    QString Merge(const QString& field, const QString& stored, const THeadChange& change) const;
    TArvRecord RowOf(const QString& id, const TOrderLine& line, const TStoredColumns& columns) const;

    TArvDbs& m_dbs;
    QString m_user;
};
