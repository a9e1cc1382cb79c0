/*
 * Shows the chapters below a root node as a tree, with icons for documents, updates, notes and
 * plug-ins. LoadTree fills the top level; a branch gets its rows when it is opened or when
 * FollowPath has to pass through it. Items are deleted on reloading, so places in the tree are
 * kept as paths of chapter ids and turned back into items by FollowPath. Marks of notes and
 * plug-ins are fetched when a row is painted. Changes of the selection are reported by
 * TellSelection, which compares them with the path it told last.
 */
#include "documents/chapter_tree.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "database/notes.h"
#include "database/position_notes.h"
#include "frame/frame_keys.h"
#include "frame/plugin_manager.h"
#include "frame/plugin_menu.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QMenu>
#include <QVBoxLayout>

// Stored in the Data of its grid item and gone with it, so references from DataOf and ChapterOf
// must not outlive the row.
struct TArvKapitelTreeView::TChapterItem
{
    struct TPluginIcon
    {
        int plugin;
        QIcon icon;
    };

    TDokuKnotenObject chapter;
    // Read one level ahead: it decides whether the row can be opened, and which rows appear then.
    QList<TDokuKnotenObject> chaptersBelow = {};
    bool isFromUpdate = false;
    bool wasSeen = false;               // plug-ins are asked for their icons when it is
    std::optional<bool> hasNotes = {};  // none: not read yet
    QList<TPluginIcon> pluginIcons = {};
};

namespace {

TRelInfoDocument RequestOf(const TDokuKnotenObject& chapter)
{
    return {chapter.node, chapter.runningNumber, chapter.document, chapter.page, chapter.text};
}

// A document without chapters below is a leaf. With chapters below it becomes a book with a leaf,
// as "imgBookOpenWithLeaf". A chapter that has neither gets the closed book.
QString BookPicture(bool hasChaptersBelow, bool isOpen, bool hasDocument)
{
    if (hasDocument && !hasChaptersBelow)
        return "imgBookLeaf";
    const QString book = isOpen ? QString("imgBookOpen") : QString("imgBookClose");
    return hasDocument ? book + "WithLeaf" : book;
}

}  // namespace

// The menu needs the tree as its parent, and the actions need the menu. Members are initialized in
// the order of their declaration in the class, so that order has to stay as it is here.
TArvKapitelTreeView::TArvKapitelTreeView(TNqForm* owner)
    : TArvForm(owner),
      m_treeView(new TNqStringGrid),
      m_popupMenu(new QMenu(m_treeView)),
      m_infoAction(AddCommand(*m_popupMenu, "MenuRelatedInfo", GetNamedPicture("ImgRelatedInfo"),
                              "!!Zusatzinformationen", this, [this] { RequestRelatedInfo(); })),
      m_notesAction(AddCommand(*m_popupMenu, "MenuNotes", GetNamedPicture("imgNotizEdit"),
                               "!!Notizen bearbeiten", this, [this] { RequestRelatedInfo(keys::NotesPage); }))
{
    m_treeView->setObjectName("ChapterTree");
    m_treeView->UseTreeLook();
    m_treeView->SetMultiSelect(false);
    m_treeView->setUniformRowHeights(true);
    m_treeView->setContextMenuPolicy(Qt::CustomContextMenu);
    m_treeView->OnStyleNeeded = [this](TNqGridItem& item, int, TNqCellStyle& style) {
        AddLooks(item, style);
    };
    // The rows come from the list that was read when the parent was added; AddChapters then reads
    // the level below them.
    m_treeView->OnChildrenNeeded = [this](TNqGridItem& item) {
        AddChapters(&item, DataOf(item).chaptersBelow);
    };
    connect(m_treeView, &TNqStringGrid::SelectionChanged, this, &TArvKapitelTreeView::TellSelection);
    // The grid reports a new selection later than the click. So a click on another chapter still
    // finds the old path in m_toldPath, and only one on the chapter already told counts as a
    // second click. Clicks on icons are left to IconClicked.
    connect(m_treeView, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        if (spot.item && spot.icon < 0 && SelectedPath() == m_toldPath)
            emit ChapterClickedAgain();
        IconClicked(spot);
    });
    connect(m_treeView, &TNqStringGrid::CellActivated, this, &TArvKapitelTreeView::ChapterActivated);
    connect(m_treeView, &QWidget::customContextMenuRequested, this, &TArvKapitelTreeView::ShowPopupMenu);

    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_treeView);
    setFocusProxy(m_treeView);
}

TArvKapitelTreeView::TChapterItem& TArvKapitelTreeView::DataOf(TNqGridItem& item)
{
    // The cast throws when Data holds something else, so a new item needs its TChapterItem before
    // anything asks for it.
    return std::any_cast<TChapterItem&>(item.Data);
}

const TDokuKnotenObject& TArvKapitelTreeView::ChapterOf(TNqGridItem& item) { return DataOf(item).chapter; }

// Climbs from the item to the top and puts each id in front, so the path begins with the top
// chapter. No item gives an empty path.
TChapterPath TArvKapitelTreeView::PathOf(TNqGridItem* item)
{
    TChapterPath path;
    for (; item; item = item->Parent())
        path.prepend(ChapterOf(*item).Id());
    return path;
}

// The pointer leads into the selected row and is invalid once that row is deleted, as by LoadTree.
const TDokuKnotenObject* TArvKapitelTreeView::SelectedChapter() const
{
    TNqGridItem* item = m_treeView->GetSelectedItem();
    return item ? &ChapterOf(*item) : nullptr;
}

TChapterPath TArvKapitelTreeView::SelectedPath() const { return PathOf(m_treeView->GetSelectedItem()); }

void TArvKapitelTreeView::SetRootDocument(const TDocumentKey& node)
{
    // LoadTree reads m_root, so the node is set before it has been loaded.
    const TDocumentKey shown = std::exchange(m_root, node);
    if (shown == node)
        return;
    try {
        LoadTree();
    } catch (...) {
        m_root = shown;  // so that the next call reads the node
        throw;
    }
}

// A plug-in may wait for its server before it answers, and the tree paints meanwhile. So it is asked before
// anything changes, and never by what paints.
void TArvKapitelTreeView::LoadTree()
{
    m_areNotesRefused = HasApiPluginManager() && GetApiPluginManager().QueryAllPluginsFlag();
    // Remembered as paths, because the items themselves are deleted below.
    const TChapterPath selected = SelectedPath();
    QList<TChapterPath> openBranches;
    for (TNqGridItem* item : m_treeView->Items())
        if (m_treeView->IsExpanded(*item))
            openBranches += PathOf(item);

    QList<TDokuKnotenObject> chapters;  // read first: what is shown stays when the server doesn't answer
    if (GetDbs().IsConnected() && !m_root.number.isEmpty())
        chapters = ReadChaptersOfNode(GetDbs(), m_root, m_usesDisplayFilter);
    m_treeView->SetRowCount(0);
    AddChapters(nullptr, chapters);
    // Branches that no longer exist are passed over. FollowPath loads what lies above a branch, so
    // their order doesn't matter.
    for (const TChapterPath& path : std::as_const(openBranches))
        if (TNqGridItem* item = FollowPath(path))
            m_treeView->Expand(*item);
    // If the selected chapter is gone, nothing is selected, and the first chapter is opened
    // instead.
    if (TNqGridItem* item = FollowPath(selected))
        m_treeView->SelectItem(item);
    else if (m_treeView->RowCount() > 0)
        m_treeView->Expand(m_treeView->Row(0));
    TellSelection();
}

void TArvKapitelTreeView::RefreshNoteMarks()
{
    // Back to unknown, not to false: the next painting then reads the notes again.
    for (TNqGridItem* item : m_treeView->Items())
        DataOf(*item).hasNotes.reset();
    m_treeView->Refresh();
}

// Without a parent the chapters become rows of the top level.
void TArvKapitelTreeView::AddChapters(TNqGridItem* parent, const QList<TDokuKnotenObject>& chapters)
{
    const TKeepRows keep(GetDbs());
    ReadNodesAhead(GetDbs(), chapters);
    for (const TDokuKnotenObject& chapter : chapters) {
        TNqGridItem& item = m_treeView->AddItem({chapter.text}, parent);
        item.Data = TChapterItem{chapter};
        // Data has to be set before this, since ReadChaptersBelow looks at the item itself and at
        // those above it.
        DataOf(item).chaptersBelow = ReadChaptersBelow(item);
        // Lets the row be opened without having its rows yet. Adding them here would go on through
        // the whole tree.
        item.SetChildrenUnknown(!DataOf(item).chaptersBelow.isEmpty());
        if (m_showsUpdateMarks && chapter.HasDocument()) {
            const TDocumentKey& key = chapter.document;
            const auto document = GetDbs().ReadDocumentRecord(key);
            DataOf(item).isFromUpdate = document && document->IsFromUpdate();
        }
    }
}

// A node that stands above itself is not opened again.
QList<TDokuKnotenObject> TArvKapitelTreeView::ReadChaptersBelow(TNqGridItem& item) const
{
    // If a chapter of node A opens B, and one in B opens A again, the second gets no chapters
    // below; otherwise the branch could be opened without end. The search starts with the item
    // itself, so a chapter that opens its own node is caught, too.
    const TDokuKnotenObject& chapter = ChapterOf(item);
    for (TNqGridItem* above = &item; above; above = above->Parent())
        if (ChapterOf(*above).node == chapter.nodeBelow)
            return {};
    return chapter.OpensNode() ? ReadChaptersOfNode(GetDbs(), chapter.nodeBelow, m_usesDisplayFilter)
                               : QList<TDokuKnotenObject>();
}

// An open branch whose rows are there stays as it is. Otherwise its rows are deleted and read
// anew, so pointers to them must not be used after this call.
void TArvKapitelTreeView::ReloadItem(TNqGridItem& item)
{
    if (m_treeView->IsExpanded(item) && !item.AreChildrenUnknown())
        return;
    m_treeView->DeleteChildren(item);
    AddChapters(&item, DataOf(item).chaptersBelow = ReadChaptersBelow(item));
    item.SetChildrenUnknown(false);
}

// Reads whether the chapter and those after it have notes, with one question: they are seen next.
void TArvKapitelTreeView::ReadNotesAround(TNqGridItem& item) const
{
    // Stays among the siblings: asked for number 70 of 100, counted from 0, it reads 70 to 99.
    constexpr int chaptersAtOnce = 40;
    const int count = item.Parent() ? item.Parent()->ChildCount() : m_treeView->RowCount();
    std::vector<TChapterItem*> chapters;
    TNotizParameterList subjects;
    for (int i = item.Index(); i < std::min(item.Index() + chaptersAtOnce, count); ++i) {
        TNqGridItem& neighbour = item.Parent() ? item.Parent()->Child(i) : m_treeView->Row(i);
        chapters.push_back(&DataOf(neighbour));
        // Chapters without notes count as read as well, so painting the next rows doesn't ask the
        // database again.
        chapters.back()->hasNotes = false;  // a failure is not tried again
        subjects.push_back(NoteSubjectOf(RequestOf(ChapterOf(neighbour))));
    }
    // Entry i of both lists belongs to the same chapter. The search goes on after a match, because
    // several chapters may have the same subject.
    for (const TFoundNote& note : FindNotes(GetDbs(), subjects))
        for (size_t i = 0; i < chapters.size(); ++i)
            if (subjects[i] == note.subject)
                chapters[i]->hasNotes = true;
}

void TArvKapitelTreeView::AskForMarks(TChapterItem& item) const
{
    // Set before the plug-ins are asked, so that a painting during their answer doesn't ask them
    // again.
    item.wasSeen = true;  // a failure is not tried again
    const TRelInfoDocument request = RequestOf(item.chapter);
    item.pluginIcons.clear();
    TAPIPluginManager* plugins = FindApiPluginManager();
    const TItemInfoSubject subject = {.kind = "D", .document = request};
    for (int plugin = 0; plugins && plugin < plugins->GetItemInfoPluginCount(); ++plugin)
        if (plugins->QueryItemInfo(plugin, subject))
            if (const QIcon icon = plugins->GetItemInfoIcon(plugin, subject); !icon.isNull())
                item.pluginIcons.append({plugin, icon});
}

void TArvKapitelTreeView::AddLooks(TNqGridItem& item, TNqCellStyle& style) const
{
    TChapterItem& data = DataOf(item);
    if (!data.wasSeen)
        AskForMarks(data);
    // While notes are hidden or the database is away the state stays unknown, and a later painting
    // reads it.
    if (!data.hasNotes && GetShowNotes() && GetDbs().IsConnected())
        ReadNotesAround(item);
    // IconClicked counts on this order of icons: book, update, notes, plug-ins.
    style.icons += GetNamedPicture(
        BookPicture(!data.chaptersBelow.isEmpty(), m_treeView->IsExpanded(item), data.chapter.HasDocument()));
    if (data.isFromUpdate)
        style.icons += GetNamedPicture("imgUpdate");
    if (data.hasNotes.value_or(false))
        style.icons += GetNamedPicture("imgNotiz");
    for (const TChapterItem::TPluginIcon& icon : std::as_const(data.pluginIcons))
        style.icons += icon.icon;
    if (data.chapter.isBold)
        style.font.setBold(true);
    // Comparing paths keeps the mark after a reload and off other places where the same chapter
    // appears. An empty path matches no row.
    if (PathOf(&item) == m_hitPath)
        style.color = ColorOf(TSpecialColor::SearchHitText, palette());
}

TChapterPath TArvKapitelTreeView::FindPath(const TKapitelVerwendung& chapters) const
{
    return FindChapterPath(GetDbs(), m_root, chapters, m_usesDisplayFilter);
}

TChapterPath TArvKapitelTreeView::FindDocumentChapter(const TDocumentKey& document) const
{
    if (!GetDbs().IsConnected())
        return {};
    // The second, unrestricted question is asked only if the first leads to no place in this tree.
    const TChapterPath inside = FindPath(LoadChapterUsage(GetDbs(), document, false));
    return inside.isEmpty() ? FindPath(LoadChapterUsage(GetDbs(), document)) : inside;
}

// No chapter opens the root node, so its first one stands for it.
TChapterPath TArvKapitelTreeView::FindChapter(const TDocumentKey& node) const
{
    if (!GetDbs().IsConnected() || node.number.isEmpty())
        return {};
    if (node == m_root)
        return m_treeView->RowCount() > 0 ? PathOf(&m_treeView->Row(0)) : TChapterPath();
    return FindPath(LoadNodeUsage(GetDbs(), node));
}

// Goes down one level for each id and loads rows that are not there yet, but opens no branch. An
// empty path, or a step that isn't found, gives null.
TNqGridItem* TArvKapitelTreeView::FollowPath(const TChapterPath& path)
{
    TNqGridItem* item = nullptr;
    for (const TChapterId& step : path) {
        if (item && item->AreChildrenUnknown())
            ReloadItem(*item);
        // Emptied for the search, so that a step without a match leaves null, which also becomes
        // the result.
        TNqGridItem* parent = std::exchange(item, nullptr);
        for (int index = 0; !item && index < (parent ? parent->ChildCount() : m_treeView->RowCount());
             ++index)
            if (TNqGridItem& child = parent ? parent->Child(index) : m_treeView->Row(index);
                ChapterOf(child).Id() == step)
                item = &child;
        if (!item)
            break;
    }
    return item;
}

// If the path leads nowhere, the selection stays as it was and the result is false.
bool TArvKapitelTreeView::SelectPath(const TChapterPath& path)
{
    TNqGridItem* item = FollowPath(path);
    if (item)
        Select(*item);
    return item != nullptr;
}

bool TArvKapitelTreeView::SelectChapter(const TDocumentKey& node, const QString& runningNumber)
{
    TKapitelVerwendung named;
    TKapitelVerwendung all;
    // Chapters with the wanted number are tried first. The second set holds just the others of the
    // node, as a way out when none of the first is in this tree.
    for (const TDokuKnotenObject& chapter : ReadChaptersOfNode(GetDbs(), node, m_usesDisplayFilter))
        (chapter.runningNumber == runningNumber ? named : all).Add(chapter.Id());
    return SelectPath(FindPath(named)) || SelectPath(FindPath(all));
}

// At once: the grid tells of it only later, when the caller no longer knows that the change was his own.
void TArvKapitelTreeView::Select(TNqGridItem& item)
{
    m_treeView->SelectItem(&item);
    TellSelection();
}

void TArvKapitelTreeView::TellSelection()
{
    // The path is stored before the signal goes out. So the grid's later message about the same
    // change, or a call from within a handler, finds nothing new to tell.
    if (std::exchange(m_toldPath, SelectedPath()) != SelectedPath())
        emit ChapterSelected();
}

void TArvKapitelTreeView::MarkHit()
{
    m_hitPath = SelectedPath();
    m_treeView->Refresh();
}

void TArvKapitelTreeView::ClearHitMarks()
{
    m_hitPath.clear();
    m_treeView->Refresh();
}

std::optional<TRelInfoDocument> TArvKapitelTreeView::SelectedRequest() const
{
    const TDokuKnotenObject* chapter = SelectedChapter();
    return chapter ? std::optional(RequestOf(*chapter)) : std::nullopt;
}

void TArvKapitelTreeView::RequestRelatedInfo(const QString& preferredKey)
{
    // Without a selected chapter nothing is requested.
    if (const std::optional<TRelInfoDocument> chapter = SelectedRequest())
        RequestDocumentRelatedInfo(preferredKey, *chapter);
}

// The icons of plug-ins are the last ones.
void TArvKapitelTreeView::IconClicked(const TNqGridSpot& spot)
{
    if (!spot.item || spot.icon < 0)
        return;
    const TChapterItem& item = DataOf(*spot.item);
    // With both marks the book is 0, the update 1 and the notes 2, so icon 3 is the first plug-in:
    // 3 - 1 - 1 - 1 = 0. Without them it is icon 1. Clicks on the icons before give a negative
    // number and do nothing.
    const int index = spot.icon - 1 - int(item.isFromUpdate) - int(item.hasNotes.value_or(false));
    if (index < 0 || index >= item.pluginIcons.size())
        return;
    const QPoint onScreen = m_treeView->viewport()->mapToGlobal(m_treeView->GetGridPressPoint());
    GetApiPluginManager().ShowItemInfo(item.pluginIcons[index].plugin, onScreen,
                                       {.kind = "D", .document = RequestOf(item.chapter)});
    // The plug-in may have changed what it has to tell, and its window may have lasted longer than the item.
    if (TNqGridItem* clicked = m_treeView->GetSelectedItem())
        DataOf(*clicked).wasSeen = false;
    m_treeView->Refresh();
}

void TArvKapitelTreeView::ShowPopupMenu(const QPoint& point)
{
    // Set at each opening, because the setting may have changed since the last one.
    m_notesAction->setVisible(GetShowNotes());
    // The entries are for the selected chapter; the point merely says where the menu appears.
    if (const std::optional<TRelInfoDocument> chapter = SelectedRequest())
        ShowPluginMenuEntries(*m_popupMenu, *this, {.kind = "D", .document = *chapter});
    if (SelectedChapter() && !m_popupMenu->isEmpty())
        m_popupMenu->popup(m_treeView->viewport()->mapToGlobal(point));
}
