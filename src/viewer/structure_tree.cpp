/*
 * Shows the structure table as a tree and reads it only as far as it is needed. Each item holds
 * the rows of its children, read one level ahead, but their items are made when the grid asks for
 * them or a search for devices comes by. Both ways go through AddChildren, which hands the rows on
 * to AddItems, and that reads the next level. Captions and icons are read when first shown and
 * kept in the node.
 */
#include "viewer/structure_tree.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"

#include <QBoxLayout>

namespace {

const QString deviceType = "B";

struct TNodeObject
{
    TArvRecord row;             // S_VKNOTEN and S_VVER are the node, S_KNOTEN and S_VER its parent
    TArvRecords children = {};  // rows whose tree items don't exist yet
    std::optional<TArvMultiSprache> texts = {};  // texts are read when they are first shown
    std::optional<QList<QIcon>> icons = {};
};

// Requires that the item has its data. The callbacks for caption and icons test for it instead,
// because an item exists for a moment before AddItems or FillTree gives it any.
TNodeObject& NodeOf(TNqGridItem& item) { return *item.DataAs<TNodeObject>(); }

}  // namespace

TArvStructTreeView::TArvStructTreeView(TArvForm* owner) : TArvForm(owner), m_tree(new TNqStringGrid)
{
    m_tree->setObjectName("TreeView");
    m_tree->UseTreeLook();
    m_tree->SetMultiSelect(false);
    m_tree->OnTextNeeded = [this](TNqGridItem& item, int) { return CaptionOf(item); };
    m_tree->OnStyleNeeded = [this](TNqGridItem& item, int, TNqCellStyle& style) {
        style.icons = IconsOf(item);
    };
    m_tree->OnChildrenNeeded = [this](TNqGridItem& item) {
        const auto cursor = CreateWaitCursor();
        AddChildren(item);
    };
    connect(m_tree, &TNqStringGrid::SelectionChanged, this, &TArvStructTreeView::DoSelectionChanged);
    // An activation without a column is reported for any node, one in a cell only for a node
    // without children.
    connect(m_tree, &TNqStringGrid::CellActivated, this, [this](const TNqGridSpot& spot) {
        if (spot.column < 0)
            emit OnNodeActivated();
        else
            DoActivate();
    });
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_tree);
    setFocusProxy(m_tree);
}

void TArvStructTreeView::FillTree(const TStructureNode& root, bool showsAllTypes, bool withRootItem)
{
    const auto cursor = CreateWaitCursor();
    m_showsAllTypes = showsAllTypes;
    // Comes before the test of the data version, so that data without a structure leaves an empty
    // tree and not the old one.
    m_tree->SetRowCount(0);
    if (GetConfig().GetDataVersion() < firstWith::Structure)
        return;
    TNqGridItem* rootItem = nullptr;
    if (withRootItem) {
        // This item has no row in the table. Its texts are supplied here, so CaptionOf doesn't
        // look for them in the database.
        TNodeObject whole{.row = {}, .texts = GetConfig().FillWithTranslations("!!gesamte Struktur")};
        whole.row.SetValue(STRUKT::S_VKNOTEN, "0");
        whole.row.SetValue(STRUKT::S_TYP, "S");
        rootItem = &m_tree->AddItem();
        rootItem->Data = whole;
    }
    AddItems(ReadChildren(root, nullptr), rootItem);
    // A single top node is opened at once, as there is nothing to choose at its level.
    if (m_tree->RowCount() == 1)
        m_tree->Expand(m_tree->Row(0));
}

// The rows below a node; none for a node that stands below itself.
TArvRecords TArvStructTreeView::ReadChildren(const TStructureNode& node, TNqGridItem* item) const
{
    const TArvKey key = {{STRUKT::S_KNOTEN, node.number}, {STRUKT::S_VER, node.version}};
    // Looks from the item upwards for a row whose parent is this same node. If A contains B and B
    // contains A again, the second A finds B's row, which has A as its parent, and gets no
    // children. Without this, a search for devices would never end.
    for (; item; item = item->Parent())
        if (NodeOf(*item).row.MatchesValues(key))
            return {};
    TArvDbs& dbs = GetDbs();
    TArvRecords rows = dbs.ReadRecords(STRUKT, key);
    if (dbs.IsFilterActive())
        dbs.GetFilter().FilterRecords(STRUKT, rows);
    // Done before the rows are counted, so a node with nothing but such children looks like a
    // leaf.
    if (!m_showsAllTypes)
        rows.DeleteIf([](const TArvRecord& row) {
            const QString type = row.GetValue(STRUKT::S_TYP);
            return type == "K" || type == "D";
        });
    rows.SortByKinds({{STRUKT::S_LFDNR, TSortKind::Natural}});
    return rows;
}

void TArvStructTreeView::AddItems(const TArvRecords& rows, TNqGridItem* parent)
{
    for (const TArvRecord& row : rows) {
        TNqGridItem& item = m_tree->AddItem({}, parent);
        // Must be set before ReadChildren, which starts its walk upwards at this item's own row.
        item.Data = TNodeObject{row};
        NodeOf(item).children =
            ReadChildren({row.GetValue(STRUKT::S_VKNOTEN), row.GetValue(STRUKT::S_VVER)}, &item);
        // Reading one level ahead tells whether the node can be opened, at the price of one query
        // for each item.
        item.SetChildrenUnknown(NodeOf(item).children.Count() > 0);
    }
}

void TArvStructTreeView::AddChildren(TNqGridItem& item)
{
    item.SetChildrenUnknown(false);
    // The rows are taken out of the node, so a second call adds nothing. That matters because a
    // search may have been here before the user opens the node.
    AddItems(std::exchange(NodeOf(item).children, {}), &item);
}

// Stops looking once it has enough, but may return more than that: a device standing above one
// already found is added on the way back.
QList<TNqGridItem*> TArvStructTreeView::FindDevices(int most)
{
    QList<TNqGridItem*> devices;
    for (int row = 0; row < m_tree->RowCount() && devices.size() < most; ++row)
        CollectDevices(m_tree->Row(row), most, devices);
    return devices;
}

void TArvStructTreeView::CollectDevices(TNqGridItem& item, int most, QList<TNqGridItem*>& devices)
{
    // The search can't rely on the grid to ask for children, so it creates the items of closed
    // nodes itself.
    AddChildren(item);
    for (int i = 0; i < item.ChildCount() && devices.size() < most; ++i)
        CollectDevices(item.Child(i), most, devices);
    // Added after its children, so of two nested devices the inner one comes first.
    if (NodeOf(item).row.GetValue(STRUKT::S_TYP) == deviceType)
        devices += &item;
}

// Two are enough to know that there is more than one, and the rest of the tree needn't be read.
bool TArvStructTreeView::HasSingleDeviceNode() { return FindDevices(2).size() == 1; }

void TArvStructTreeView::SelectFirstDeviceNode()
{
    // Null when the list is empty; the selection then stays as it is.
    TNqGridItem* device = FindDevices(1).value(0);
    if (!device)
        return;
    for (TNqGridItem* above = device->Parent(); above; above = above->Parent())
        m_tree->Expand(*above);
    m_tree->SelectItem(device);
}

QString TArvStructTreeView::SelectedValue(const QString& field) const
{
    TNqGridItem* item = m_tree->GetSelectedItem();
    // Without a selection the value is empty, and so IsDeviceSelected is false.
    return item ? NodeOf(*item).row.GetValue(field) : QString();
}

QString TArvStructTreeView::GetSelectedType() const { return SelectedValue(STRUKT::S_TYP); }

QString TArvStructTreeView::GetSelectedNode() const { return SelectedValue(STRUKT::S_VKNOTEN); }

QString TArvStructTreeView::GetSelectedVersion() const { return SelectedValue(STRUKT::S_VVER); }

bool TArvStructTreeView::IsDeviceSelected() const { return GetSelectedType() == deviceType; }

void TArvStructTreeView::DoActivate()
{
    const TNqGridItem* item = m_tree->GetSelectedItem();
    // A node whose children haven't been created has a count of zero, too, so the second test is
    // needed to tell it from a leaf.
    if (item && item->ChildCount() == 0 && !item->AreChildrenUnknown())
        emit OnNodeActivated();
}

QString TArvStructTreeView::CaptionOf(TNqGridItem& item) const
{
    auto* node = item.DataAs<TNodeObject>();
    if (!node)
        return {};
    // What is kept holds more than one language; the choice is made below at each call, so a
    // change of language needs no new reading.
    if (!node->texts)
        node->texts = GetDbs().LoadTexts(STRUKT + '.' + STRUKT::S_TEXT, node->row.GetValue(STRUKT::S_TEXT));
    return node->texts->GetText(GetDatabaseLanguage());
}

QList<QIcon> TArvStructTreeView::IconsOf(TNqGridItem& item) const
{
    auto* node = item.DataAs<TNodeObject>();
    const QString keys = node ? node->row.GetValue(STRUKT::S_ICON) : QString();
    if (keys.isEmpty())
        return {};
    if (!node->icons) {
        // Set even if no picture turns out to have an image: the empty list then says that this
        // was tried, and the pictures aren't painted again each time the row is drawn.
        node->icons.emplace();
        const TNqBitmaps pictures = GetVis().PaintValueList(STRUKT, STRUKT::S_ICON, keys);
        for (int i = 0; i < pictures.GetCount(); ++i)
            if (const TNqBitmap picture = pictures.GetBitmap(i).value(); picture.HasImage())
                *node->icons += QIcon(QPixmap::fromImage(picture.ShownImage()));
    }
    return *node->icons;
}
