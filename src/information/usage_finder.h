// TUsageFinder: the ways between a part and the top of the catalogue. They may be millions, so it keeps each
// position once, and makes a way only when it is asked for.
#pragma once

#include "database/places.h"
#include "sql/record.h"

#include <QHash>
#include <QSet>

class TArvDbs;

enum class TUsageDirection : quint8
{
    Upwards,  // from the part
    TopDown
};

struct TUsageStep  // what a way tells about its last position
{
    TAssemblyKey assembly;  // at which the way ends; empty when that is the part
    QString position;       // K_POS
    QString quantity;
    QString unit;
};

struct TUsagePlace
{
    TAssemblyPath path;
    QString runningNumber;  // in the last assembly
};

class TUsageFinder
{
public:
    using TWay = QList<int>;  // of positions

    // Without a top, each assembly that no other holds is one. The display filter counts.
    TUsageFinder(TArvDbs& dbs, const TMaterialKey& material, const TAssemblyKey& top);

    bool IsDone() const { return m_isDone; }
    void ReadOn();  // a few hundredths of a second
    void Stop();    // the ways then end where nothing more is known

    // Once it is done: the ways that go on from this one, or from the start, and pass no assembly twice. The
    // root of the catalogue is no step, unless it holds the part itself.
    QList<TWay> WaysOn(const TWay& way, TUsageDirection direction) const;
    bool GoesOn(const TWay& way, TUsageDirection direction) const;
    TUsageStep LastStepOf(const TWay& way, TUsageDirection direction) const;
    // Upwards it is that of the part, top down that of the last position.
    TUsagePlace PlaceOf(TWay way, TUsageDirection direction) const;

private:
    struct TUse  // a position
    {
        int item;
        int holder;
        QString runningNumber = {};
        QString position = {};
        QString quantity = {};
        QString unit = {};
    };

    struct TNode
    {
        TAssemblyKey id = {};
        QList<int> usedIn = {};
        QList<int> holds = {};
        bool isHeld = false;  // also by a position that the filter hides
    };

    void ReadPartUses();
    void ReadAssemblyUses();
    int NodeOf(const TAssemblyKey& assembly);
    void AddUse(const TUse& use);
    void AddUse(int item, const TArvRecord& row);
    void KeepWhatLiesBelowTops();
    bool FindCycle() const;

    int EndOf(int use, TUsageDirection direction) const;
    int EndOf(const TWay& way, TUsageDirection direction) const;
    const QList<int>& UsesFrom(int node, TUsageDirection direction) const;
    bool IsStep(const TWay& way, int use, TUsageDirection direction) const;
    bool Complete(TWay& way, TUsageDirection direction) const;  // false in a dead end
    bool Complete(TWay& way, TUsageDirection direction, QSet<int>& passed) const;

    TArvDbs& m_dbs;
    const TMaterialKey m_material;
    const TAssemblyKey m_top;

    std::vector<TNode> m_nodes;
    std::vector<TUse> m_uses;
    QHash<TAssemblyKey, int> m_nodeOfAssembly;
    QStringList m_unreadHolders;  // of the part
    int m_firstUnreadNode;
    bool m_isDone = false;
    bool m_hasCycle = false;
};
