/*
 * Shows assemblies as a tree that reads each node's children only when it is expanded. A new node
 * gets a sign for expanding on suspicion; LoadChildren or the idle-time tests later settle whether
 * it is right. Captions and levels are read in blocks when the grid first asks for one of them. To
 * locate an assembly, the way is worked out in the database first and the nodes along it are then
 * opened. What is known of a node lies in its Data, and DoChange tells listeners of a new
 * selection, with serial numbers to avoid telling it twice.
 */
#include "catalogue/assembly_tree.h"

#include "catalogue/assembly_structure.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "fields/icon_containers.h"
#include "fields/level_icons.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/string_grid.h"
#include "interface/style/named_pictures.h"
#include "sql/many_keys.h"

#include <QMenu>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QVBoxLayout>

using namespace std::chrono_literals;

// Lives in the Data of its node and goes with it. An empty assembly marks a node that shows mere
// text, such as the note on recursion; it gets neither children nor icons.
struct TFormArvTreeView::TBaugruppenRecord
{
    TAssemblyKey assembly = {};
    QString defaultCaption = {};
    bool isFromUpdate = false;
    int serial = 0;          // tells it from a later node at the same address
    bool isPending = false;  // its sign for expanding is a guess
    // Without a value, it has not been read yet; an empty text means that it was read or tried,
    // and is not asked for again. The same goes for the level.
    std::optional<QString> caption = {};
    std::optional<QString> level = {};
};

namespace {

constexpr auto idleSlice = 30ms;
constexpr int nodesAtOnce = 40;  // a screenful

// True for the lower A in A / B / A, whose path names A twice. Expanding such nodes further would
// go on without end.
bool LiesInItself(TNqGridItem& node)
{
    const TAssemblyPath path = TFormArvTreeView::GetNodePath(node);
    return path.count(path.last()) > 1;
}

}  // namespace

TFormArvTreeView::TFormArvTreeView(TNqForm* owner)
    : TArvForm(owner),
      m_treeView(new TNqStringGrid),
      m_popupMenu(
          new QMenu(m_treeView))  // as our first child, it would take us out of the window's tab order
{
    m_treeView->setObjectName("TreeView");
    m_treeView->UseTreeLook();
    m_treeView->SetMultiSelect(false);
    m_treeView->setUniformRowHeights(true);
    m_treeView->OnTextNeeded = [this](TNqGridItem& node, int) { return CaptionOf(node); };
    m_treeView->OnStyleNeeded = [this](TNqGridItem& node, int, TNqCellStyle& style) {
        AddIcons(node, style);
    };
    m_treeView->OnChildrenNeeded = [this](TNqGridItem& node) { LoadChildren(node); };
    m_treeView->OnChanging = [this](TNqGridItem&) { return !OnChanging || OnChanging(); };
    // Collapsing throws the children away, so the next expanding reads them afresh.
    connect(m_treeView, &TNqStringGrid::Collapsed, this, &TFormArvTreeView::MarkNotLoaded);
    // Select and DoChange may already have told of this selection. The grid's later signal then
    // finds the same serial and is dropped.
    connect(m_treeView, &TNqStringGrid::SelectionChanged, this, [this] {
        if (SelectedSerial() != m_toldSerial)
            DoChange();
    });
    connect(m_treeView, &QWidget::customContextMenuRequested, this, &TFormArvTreeView::ShowPopupMenu);

    m_popupMenu->setObjectName("PopupMenuMain");
    m_popupMenu->addAction("!!Update", this, [this] {
        if (TNqGridItem* node = m_treeView->GetSelectedItem())
            ReloadNode(*node);
    });
    SetPopupMenuEnabled(true);

    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_treeView);
    setFocusProxy(m_treeView);
}

// Needs a node made by AddNode: with anything else in Data, the cast throws.
TFormArvTreeView::TBaugruppenRecord& TFormArvTreeView::RecordOf(TNqGridItem& node)
{
    return std::any_cast<TBaugruppenRecord&>(node.Data);
}

void TFormArvTreeView::SetPopupMenuEnabled(bool isEnabled)
{
    m_treeView->setContextMenuPolicy(isEnabled ? Qt::CustomContextMenu : Qt::NoContextMenu);
}

void TFormArvTreeView::ShowPopupMenu(const QPoint& point)
{
    emit Popup();
    m_popupMenu->popup(m_treeView->viewport()->mapToGlobal(point));
}

void TFormArvTreeView::SetRoots(const QList<TTreeRoot>& roots)
{
    // Kept even when there is no connection yet, so that RefreshData can build the tree later.
    m_roots = roots;
    Clear();
    m_waitsForDatabase = !GetDbs().IsConnected();
    if (m_waitsForDatabase || m_roots.isEmpty())
        return;
    for (const TTreeRoot& root : std::as_const(m_roots))
        m_treeView->Expand(
            AddNode(nullptr, {.assembly = root.assembly, .defaultCaption = root.defaultCaption}));
    // With several roots, the last one is selected.
    Select(&m_treeView->Row(m_treeView->RowCount() - 1));
}

TAssemblyKey TFormArvTreeView::GetRootKeys() const
{
    // The root above the selection, else the first root, else an empty key.
    return GetSelectedPath().value(0, m_roots.value(0).assembly);
}

void TFormArvTreeView::Clear()
{
    m_treeView->SetRowCount(0);
    m_levelIcons.clear();
    DoChange();
}

void TFormArvTreeView::Reload()
{
    // Noted as paths because SetRoots deletes the nodes themselves. A branch that no longer exists
    // is passed over when they are opened again.
    QList<TAssemblyPath> openBranches;
    for (TNqGridItem* node : m_treeView->Items())
        if (node->ChildCount() > 0)
            openBranches += GetNodePath(*node);
    if (GetDbs().IsConnected())  // what is shown stays when the server doesn't answer
        GetDbs().ReadRecord(KATALOG, AssemblyHeaderKey(GetRootKeys()));
    SetRoots(m_roots);
    for (const TAssemblyPath& path : std::as_const(openBranches))
        if (TNqGridItem* node = FollowPath(nullptr, path))
            m_treeView->Expand(*node);
}

QScrollBar& TFormArvTreeView::ScrollBar() const { return *m_treeView->verticalScrollBar(); }

void TFormArvTreeView::RefreshData()
{
    // Builds the tree once the awaited connection is there. If the connection has been lost
    // instead, SetRoots empties the tree and starts waiting.
    if (m_waitsForDatabase || !GetDbs().IsConnected())
        SetRoots(m_roots);
}

TNqGridItem& TFormArvTreeView::AddNode(TNqGridItem* parent, TBaugruppenRecord record)
{
    TNqGridItem& node = m_treeView->AddItem({}, parent);
    const bool isAssembly = !record.assembly.IsEmpty();
    // Counting starts at 1, as SelectedSerial uses 0 for no selection. The record must be in Data
    // before MarkNotLoaded, which reads it.
    record.serial = ++m_lastSerial;
    node.Data = std::move(record);
    if (isAssembly)
        MarkNotLoaded(node);
    return node;
}

void TFormArvTreeView::MarkNotLoaded(TNqGridItem& node)
{
    m_treeView->DeleteChildren(node);
    // Children are assumed unless OnQueryHideChildren rules them out. The guess stays pending
    // until the node is expanded or tested.
    RecordOf(node).isPending = !HidesChildren(node);
    node.SetChildrenUnknown(RecordOf(node).isPending);
    // Gives DoIdle something to do; it resets this after a pass that got through all nodes in
    // time.
    m_hasPendingNodes = true;
}

bool TFormArvTreeView::HidesChildren(TNqGridItem& node) const
{
    return OnQueryHideChildren && OnQueryHideChildren(RecordOf(node).assembly);
}

void TFormArvTreeView::LoadChildren(TNqGridItem& node)
{
    const TAssemblyKey assembly = RecordOf(node).assembly;
    // Reading the children settles the guess, so the idle test can leave this node out.
    RecordOf(node).isPending = false;
    if (assembly.IsEmpty() || !GetDbs().IsConnected() || HidesChildren(node))
        return;
    if (LiesInItself(node)) {
        AddNode(&node, {.defaultCaption = "!!Rekursion entdeckt!"});
        return;
    }
    const auto waitCursor = CreateWaitCursor();
    QList<TNqGridItem*> children;
    for (const TSubAssembly& found :
         ReadSubAssemblies(GetDbs(), assembly, GetDatabaseLanguage(), m_usesDisplayFilter))
        children += &AddNode(
            &node, {.assembly = found.assembly, .isFromUpdate = m_showsUpdateMarks && found.isFromUpdate});
    // Just one block is tested at once, to have the signs right where the user is looking. With
    // 100 children, the other 60 stay pending for DoIdle. While locating, OpenWay does the test at
    // the end instead.
    if (!m_isLocating)  // their signs would otherwise come and go
        TestPendingNodes(children.mid(0, nodesAtOnce), QDeadlineTimer(idleSlice));
}

void TFormArvTreeView::ReloadNode(TNqGridItem& node)
{
    // Without this, the children would be added to those already there.
    m_treeView->DeleteChildren(node);
    LoadChildren(node);
    // Even if none were found, that is now known, so a sign that rested on a guess must go.
    node.SetChildrenUnknown(false);
}

// Nodes that can't be read keep their signs: the user hears of it when he expands one.
void TFormArvTreeView::TestForChildren(const QList<TNqGridItem*>& nodes)
{
    QList<TAssemblyKey> assemblies;
    // Cleared before the query, so that a failing one is not repeated at each idle call. The list
    // must not be empty, as the log entry names its first assembly; TestPendingNodes passes no
    // empty block.
    for (TNqGridItem* node : nodes) {
        RecordOf(*node).isPending = false;
        assemblies += RecordOf(*node).assembly;
    }
    try {
        const QList<TAssemblyKey> holders = KeepThoseWithSubAssemblies(GetDbs(), assemblies);
        for (TNqGridItem* node : nodes)
            if (!holders.contains(RecordOf(*node).assembly))
                node->SetChildrenUnknown(false);
    } catch (const std::exception& error) {
        LogFailure("Assemblies could not be read, from " + assemblies.first().number + " on", error);
    }
}

// Gives false when the time ran out, even if that happened during the last block; the caller then
// simply comes once more.
bool TFormArvTreeView::TestPendingNodes(QList<TNqGridItem*> nodes, QDeadlineTimer deadline)
{
    nodes.removeIf([](TNqGridItem* node) { return !RecordOf(*node).isPending; });
    for (qsizetype first = 0; first < nodes.size(); first += nodesAtOnce) {
        // The clock is looked at only after a block, so some progress is made even when the
        // deadline has already passed. A single block may take longer than the slice.
        TestForChildren(nodes.mid(first, nodesAtOnce));
        if (deadline.hasExpired())
            return false;
    }
    return true;
}

QList<TNqGridItem*> TFormArvTreeView::NodesInView() const
{
    QList<TNqGridItem*> nodes;
    // Walks down from the topmost visible row until one is out of view or the rows end.
    for (QModelIndex row = m_treeView->indexAt({0, 0});
         row.isValid() && m_treeView->IsGridItemInView(*TNqGridModel::ItemOf(row));
         row = m_treeView->indexBelow(row))
        nodes += TNqGridModel::ItemOf(row);
    return nodes;
}

void TFormArvTreeView::DoIdle(bool& done)
{
    if (!m_hasPendingNodes || !GetDbs().IsConnected())
        return;
    const QDeadlineTimer deadline(idleSlice);
    // What the user sees comes first. If that uses up the time, the rest of the tree is not begun
    // and the flag stays set. Both passes share one deadline.
    m_hasPendingNodes =
        !TestPendingNodes(NodesInView(), deadline) || !TestPendingNodes(m_treeView->Items(), deadline);
    done = !m_hasPendingNodes;
}

// Also the level of each that has a header.
void TFormArvTreeView::ReadLabelsAround(TNqGridItem& node) const
{
    if (RecordOf(node).caption || RecordOf(node).assembly.IsEmpty() || !GetDbs().IsConnected())
        return;
    // Points into the Data of the nodes, so no node may be added or deleted until the labels have
    // been filled in.
    QList<TBaugruppenRecord*> records;
    // Takes one block of children from first on, cut at the end of the list, without those whose
    // caption was already asked for.
    const auto add = [&](TNqGridItem& parent, int first) {
        for (int i = first; i < std::min(first + nodesAtOnce, parent.ChildCount()); ++i)
            if (!RecordOf(parent.Child(i)).caption)
                records += &RecordOf(parent.Child(i));
    };
    // The children's labels come along in the same request, before they are painted.
    add(node, 0);
    TNqGridItem* top = &node;
    // On each level upwards, takes the block in which the node lies. Index 57 gives 57 / 40 * 40 =
    // 40, hence the nodes 40 to 79. Fixed blocks keep neighbours from asking for overlapping
    // ranges.
    for (; top->Parent(); top = top->Parent())
        add(*top->Parent(), top->Index() / nodesAtOnce * nodesAtOnce);
    // A root has no parent whose block would include it, so it is added by itself.
    if (!RecordOf(*top).caption)
        records += &RecordOf(*top);
    QList<TAssemblyKey> assemblies;
    for (TBaugruppenRecord* record : std::as_const(records)) {
        record->caption = QString();  // a failure is not tried again
        assemblies += record->assembly;
    }
    // The labels come in the order of the assemblies, one for each, so taking the first record
    // each time pairs them rightly.
    for (const std::optional<TAssemblyLabel>& label :
         ReadLabels(GetDbs(), assemblies, GetDatabaseLanguage())) {
        TBaugruppenRecord& record = *records.takeFirst();
        if (label)
            record.level = label->level;
        // The catalogue root keeps its empty caption, and CaptionOf then falls back on the default
        // one.
        if (label && !IsCatalogueRoot(record.assembly))
            record.caption = label->caption;
    }
}

QString TFormArvTreeView::CaptionOf(TNqGridItem& node) const
{
    ReadLabelsAround(node);
    const TBaugruppenRecord& record = RecordOf(node);
    // The caption from the header comes first, then the translated default caption, then the bare
    // number.
    if (record.caption && !record.caption->isEmpty())
        return *record.caption;
    return record.defaultCaption.isEmpty() ? record.assembly.number : TranslateText(record.defaultCaption);
}

void TFormArvTreeView::AddIcons(TNqGridItem& node, TNqCellStyle& style)
{
    TBaugruppenRecord& record = RecordOf(node);
    if (record.assembly.IsEmpty() || !GetDbs().IsConnected()) {
        style.color = palette().color(QPalette::PlaceholderText);
        return;
    }
    ReadLabelsAround(node);
    // Only where the label brought no level, as for an assembly without a header. The empty text
    // is set first, so that a lookup that throws is not tried again at the next painting.
    if (!record.level) {
        record.level = QString();
        record.level = GetDbs().GetAssemblyLevel(record.assembly);
    }
    const QString& level = *record.level;
    // A level without a picture is stored too, as an empty icon, so its file is looked up only
    // once until Clear.
    if (!m_levelIcons.contains(level)) {
        const QString file = GetLevelIconFile(GetConfig(), level);
        m_levelIcons[level] =
            file.isEmpty()
                ? QIcon()
                : TIconContainerBmpList().PictureToGraphic(file, IsLevelIconTransparent(GetConfig(), level));
    }
    if (const QIcon& icon = m_levelIcons[level]; !icon.isNull())
        style.icons += icon;
    if (record.isFromUpdate)
        style.icons += GetNamedPicture("ImgUpdate");
}

TAssemblyKey TFormArvTreeView::SelectedAssembly() const
{
    TNqGridItem* node = m_treeView->GetSelectedItem();
    return node ? RecordOf(*node).assembly : TAssemblyKey();
}

QString TFormArvTreeView::GetSelectedText() const
{
    TNqGridItem* node = m_treeView->GetSelectedItem();
    return node ? CaptionOf(*node) : QString();
}

TAssemblyPath TFormArvTreeView::GetSelectedPath() const
{
    TNqGridItem* node = m_treeView->GetSelectedItem();
    return node ? GetNodePath(*node) : TAssemblyPath();
}

TAssemblyPath TFormArvTreeView::GetNodePath(TNqGridItem& node)
{
    TAssemblyPath path;
    for (TNqGridItem* step = &node; step; step = step->Parent())
        path.prepend(RecordOf(*step).assembly);
    return path;
}

bool TFormArvTreeView::NodeMatches(TNqGridItem& node, const TAssemblyKey& assembly)
{
    return RecordOf(node).assembly == assembly;
}

// Looks no deeper than one step: at the start itself and its children or, without a start, at the
// roots and then the children of the first root. A path may therefore leave out the first root.
TNqGridItem* TFormArvTreeView::FindNode(TNqGridItem* start, const TAssemblyKey& assembly) const
{
    if (!start) {
        for (int root = 0; root < m_treeView->RowCount(); ++root)
            if (NodeMatches(m_treeView->Row(root), assembly))
                return &m_treeView->Row(root);
        return m_treeView->RowCount() > 0 ? FindNode(&m_treeView->Row(0), assembly) : nullptr;
    }
    if (NodeMatches(*start, assembly))
        return start;
    for (int child = 0; child < start->ChildCount(); ++child)
        if (NodeMatches(start->Child(child), assembly))
            return &start->Child(child);
    return nullptr;
}

bool TFormArvTreeView::NodeExists(const TNqGridItem* node) const
{
    return m_treeView->Items().contains(node);
}

TNqGridItem* TFormArvTreeView::FollowPath(TNqGridItem* start, const TAssemblyPath& path)
{
    TNqGridItem* node = start;
    for (const TAssemblyKey& step : path) {
        // A node that matches the step is the start of the way itself and stays as it is. For the
        // way A, B from node A, the first step stays on A; the second expands A and finds B among
        // its children.
        if (node && !NodeMatches(*node, step))
            m_treeView->Expand(*node);
        // When a step is missing, the result is null, though the nodes opened so far stay open. An
        // empty path gives back the start.
        node = FindNode(node, step);
        if (!node)
            break;
    }
    return node;
}

// Asks for all levels of a far node at once.
TNqGridItem* TFormArvTreeView::OpenWay(TNqGridItem* start, const TAssemblyPath& way)
{
    // Lives to the end of the function, so that the headers read ahead still serve the labels
    // asked for last.
    const TKeepRows keep(GetDbs());
    std::vector<TArvKey> headers;
    std::ranges::transform(way, std::back_inserter(headers), AssemblyHeaderKey);
    ReadAhead(GetDbs(), KATALOG, std::move(headers));
    // Keeps LoadChildren from testing the signs on each level; they are tested together below. The
    // old value comes back even if reading throws.
    const QScopedValueRollback locating(m_isLocating, true);
    TNqGridItem* node = FollowPath(start, way);
    TestPendingNodes(m_treeView->Items(), QDeadlineTimer(idleSlice));
    if (node)
        ReadLabelsAround(*node);
    return node;
}

bool TFormArvTreeView::LocateAssembly(const TAssemblyKey& assembly, TNqGridItem* start)
{
    if (!GetDbs().IsConnected())
        return false;
    // A mere text node can't begin a way, so the search goes from the roots.
    if (start && NodeMatches(*start, {}))
        start = nullptr;
    QList<TAssemblyKey> starts;
    if (start)
        starts += RecordOf(*start).assembly;
    else
        std::ranges::transform(m_roots, std::back_inserter(starts), &TTreeRoot::assembly);
    // Includes the start's own assembly, which FollowPath matches with the start node first.
    const TAssemblyPath way = FindShortestWay(GetDbs(), starts, assembly, m_usesDisplayFilter);
    TNqGridItem* node = way.isEmpty() ? nullptr : OpenWay(start, way);
    if (node)
        m_treeView->SelectItem(node);
    // Told even when nothing was found or the selection is the same as before.
    DoChange();
    return node;
}

void TFormArvTreeView::SelectAssembly(const TAssemblyKey& assembly, bool firstBelowSelection)
{
    TNqGridItem* selected = m_treeView->GetSelectedItem();
    // The second search covers all roots. It runs when no search below the selection is wanted or
    // possible, and when that one fails.
    if (!firstBelowSelection || !selected || !LocateAssembly(assembly, selected))
        LocateAssembly(assembly);
}

bool TFormArvTreeView::SelectPath(const TAssemblyKey& target, const TAssemblyPath& path)
{
    TNqGridItem* node = FollowPath(nullptr, path);
    if (!node || !NodeMatches(*node, target)) {
        // The target may still be found by another way; false only says that the given path did
        // not lead to it.
        SelectAssembly(target, true);
        return false;
    }
    Select(node);
    return true;
}

void TFormArvTreeView::Deselect()
{
    m_treeView->SelectItem(nullptr);
    DoChange();
}

TNqGridItem* TFormArvTreeView::Neighbour(int step, bool inWholeTree) const
{
    TNqGridItem* node = m_treeView->GetSelectedItem();
    if (!node)
        return nullptr;
    if (inWholeTree) {
        const QList<TNqGridItem*> nodes = m_treeView->Items();
        // Before the first node or after the last, value gives null: step -1 from index 0 asks for
        // -1.
        return nodes.value(nodes.indexOf(node) + step);
    }
    const QModelIndex sibling = m_treeView->currentIndex().siblingAtRow(node->Index() + step);
    return TNqGridModel::ItemOf(sibling);
}

void TFormArvTreeView::Select(TNqGridItem* node)
{
    if (!node)
        return;
    m_treeView->SelectItem(node);
    // A node built anew has a new serial, so reselecting the same assembly after a reload is told
    // as a change.
    if (SelectedSerial() != m_toldSerial)
        DoChange();
}

int TFormArvTreeView::SelectedSerial() const
{
    TNqGridItem* node = m_treeView->GetSelectedItem();
    return node ? RecordOf(*node).serial : 0;
}

// At once: the grid tells of it only later, when the caller no longer knows that the change was his own.
void TFormArvTreeView::DoChange()
{
    // Set before the signal, so that a listener who changes the selection, or a signal from the
    // grid meanwhile, is compared with the current state.
    m_toldSerial = SelectedSerial();
    emit Changed();
}
