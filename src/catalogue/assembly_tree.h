// TFormArvTreeView: the tree of assemblies. A node's children are read when it is expanded, and its caption
// when it or a sibling near it is first seen.
#pragma once

#include "database/places.h"
#include "frame/arv_form.h"

#include <QDeadlineTimer>

class QMenu;
class QScrollBar;
class TNqGridItem;
class TNqStringGrid;
struct TNqCellStyle;

struct TTreeRoot
{
    TAssemblyKey assembly;
    QString defaultCaption = {};  // where the assembly has none; may be a "!!" text
};

class TFormArvTreeView : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormArvTreeView(TNqForm* owner);

    // These two settings count from the next reading of children on.
    void SetShowUpdateMarks(bool isOn) { m_showsUpdateMarks = isOn; }
    void SetUseDisplayFilter(bool isOn) { m_usesDisplayFilter = isOn; }
    void SetPopupMenuEnabled(bool isEnabled);

    std::function<bool()> OnChanging;  // false: the user stays where he is
    std::function<bool(const TAssemblyKey& assembly)> OnQueryHideChildren;

    void SetRoots(const QList<TTreeRoot>& roots);  // expands them, and selects the last
    void SetRoot(const TTreeRoot& root) { SetRoots({root}); }
    TAssemblyKey GetRootKeys() const;  // of the selected node, else the first
    void Clear();
    void Reload();  // as SetRoots, but the branches that were open are open again
    QScrollBar& ScrollBar() const;

    // Empty without a selection. So is the assembly of the node that tells of a cycle.
    TAssemblyKey SelectedAssembly() const;
    QString SelectedVari() const { return SelectedAssembly().number; }
    QString SelectedVer() const { return SelectedAssembly().version; }
    QString GetSelectedText() const;
    TAssemblyPath GetSelectedPath() const;

    // The next two operations take the shortest way, and leave the selection alone when there is none.
    bool LocateAssembly(const TAssemblyKey& assembly, TNqGridItem* start = nullptr);  // else from the roots
    void SelectAssembly(const TAssemblyKey& assembly, bool firstBelowSelection);
    // False when the path doesn't lead to the target; then that is looked for as by SelectAssembly.
    bool SelectPath(const TAssemblyKey& target, const TAssemblyPath& path);
    void Deselect();

    // Among all the nodes that have been read, or among the siblings
    bool HasNextNode(bool inWholeTree) const { return Neighbour(1, inWholeTree); }
    bool HasPreviousNode(bool inWholeTree) const { return Neighbour(-1, inWholeTree); }
    void SelectNextNode(bool inWholeTree) { Select(Neighbour(1, inWholeTree)); }
    void SelectPreviousNode(bool inWholeTree) { Select(Neighbour(-1, inWholeTree)); }

    TNqStringGrid& TreeView() const { return *m_treeView; }
    static TAssemblyPath GetNodePath(TNqGridItem& node);
    static bool NodeMatches(TNqGridItem& node, const TAssemblyKey& assembly);
    // The start or one of its children; without a start, a root or one of the first root's children.
    TNqGridItem* FindNode(TNqGridItem* start, const TAssemblyKey& assembly) const;
    bool NodeExists(const TNqGridItem* node) const;
    void ReloadNode(TNqGridItem& node);

    void RefreshData() override;
    void DoIdle(bool& done) override;

signals:
    void Changed();  // another node is selected, or none; also when one was looked for
    void Popup();

private:
    struct TBaugruppenRecord;
    static TBaugruppenRecord& RecordOf(TNqGridItem& node);

    TNqGridItem& AddNode(TNqGridItem* parent, TBaugruppenRecord record);
    void LoadChildren(TNqGridItem& node);
    void MarkNotLoaded(TNqGridItem& node);
    bool HidesChildren(TNqGridItem& node) const;
    void TestForChildren(const QList<TNqGridItem*>& nodes);
    bool TestPendingNodes(QList<TNqGridItem*> nodes, QDeadlineTimer deadline);  // true: all of them
    QList<TNqGridItem*> NodesInView() const;

    void ReadLabelsAround(TNqGridItem& node) const;
    QString CaptionOf(TNqGridItem& node) const;
    void AddIcons(TNqGridItem& node, TNqCellStyle& style);

    TNqGridItem* FollowPath(TNqGridItem* start, const TAssemblyPath& path);
    TNqGridItem* OpenWay(TNqGridItem* start, const TAssemblyPath& way);
    TNqGridItem* Neighbour(int step, bool inWholeTree) const;
    void Select(TNqGridItem* node);
    int SelectedSerial() const;
    void DoChange();
    void ShowPopupMenu(const QPoint& point);

    TNqStringGrid* m_treeView;
    QMenu* m_popupMenu;
    QList<TTreeRoot> m_roots;
    QHash<QString, QIcon> m_levelIcons;
    int m_lastSerial = 0;
    int m_toldSerial = 0;  // of the node for which Changed came last
    bool m_hasPendingNodes = false;
    bool m_isLocating = false;
    bool m_showsUpdateMarks = false;
    bool m_usesDisplayFilter = false;
    bool m_waitsForDatabase = false;
};
