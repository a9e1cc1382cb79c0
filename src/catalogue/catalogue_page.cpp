/*
 * Builds the catalogue page from a tree and a parts list in a splitter, and keeps both at the same
 * assembly. A selection in the tree goes through TreeSelectionChanged to the list, and a move in
 * the list comes back through PartsListNavigated to the tree. While one leads the other,
 * m_isSyncing is true and both handlers return at once, so a step doesn't run in circles. Most
 * public calls go straight to the list. What is shown belongs to the change mark read before it;
 * when the page becomes active and the mark differs, tree and rows are read again.
 */
#include "catalogue/catalogue_page.h"

#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/sheet_hotspots.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/lookups.h"
#include "fields/kept_widths.h"
#include "fields/user_settings.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "frame/link_command.h"
#include "frame/page_registry.h"
#include "frame/plugin_manager.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "pictures/hotspots.h"

#include <QScopedValueRollback>
#include <QScrollBar>
#include <QVBoxLayout>

void RegisterCataloguePages(TPageRegistry& registry)
{
    registry.MakeCataloguePage = [](TArvForm& owner, TPageHost& host) {
        return new TFormTreeImageView(owner, host);
    };
}

TFormTreeImageView::TFormTreeImageView(TArvForm& owner, TPageHost& host)
    : TCataloguePage(&owner),
      m_splitter(new TSplitter),
      m_tree(new TFormArvTreeView(this)),
      m_partsList(new TFormStdStueckListe(*this, host))
{
    m_tree->SetPopupMenuEnabled(false);
    m_tree->SetUseDisplayFilter(true);
    m_tree->layout()->setContentsMargins(0, Scaled(8), 0, 0);
    // Disabled, the tree would lose the focus, and with it whoever walks through it by keys.
    m_tree->OnChanging = [this] { return !m_isDrawingLoading; };
    connect(m_tree, &TFormArvTreeView::Changed, this, &TFormTreeImageView::TreeSelectionChanged);
    // The lambda keeps a reference to the host, so the host must outlive this connection.
    connect(&m_tree->TreeView(), &TNqStringGrid::NumberNotFound, this,
            [&host](const QString& typed) { host.QuickSearchFor(typed); });
    m_partsList->SetActive(false);
    ConnectPartsList();

    m_splitter->setObjectName("SplitterMain");
    m_splitter->setChildrenCollapsible(false);
    m_splitter->addWidget(m_tree);
    m_splitter->addWidget(m_partsList);
    // Only the list has a stretch factor, so a wider window gives its new room to the list and the
    // tree keeps its width.
    m_splitter->setStretchFactor(1, 1);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_splitter);
    ApplyTreeWidth();
}

void TFormTreeImageView::ConnectPartsList()
{
    using TList = TFormStdStueckListe;
    connect(m_partsList, &TList::AssemblyShown, this, &TFormTreeImageView::PartsListNavigated);
    connect(m_partsList, &TList::ShowTreeToggled, this, &TFormTreeImageView::ShowTreeToggled);
    connect(m_partsList, &TList::FilterChanged, this, &TFormTreeImageView::SyncTreeToPartsList);
    connect(m_partsList, &TList::RelatedInfoRequested, this, &TFormTreeImageView::FireRelatedInfoRequest);
    connect(m_partsList, &TList::DrawingLoading, this, [this](bool isOn) { m_isDrawingLoading = isOn; });
    // Step and query both pass false and so stay among the siblings; were they to differ, a step
    // could be offered that leads nowhere.
    connect(m_partsList, &TList::ModuleStep, this, [this](bool forward) {
        forward ? m_tree->SelectNextNode(false) : m_tree->SelectPreviousNode(false);
    });
    m_partsList->OnCanModuleStep = [this](bool forward) {
        return forward ? m_tree->HasNextNode(false) : m_tree->HasPreviousNode(false);
    };
    m_partsList->OnLinkClick = [this](const TGearLink& link) { LinkClicked(link); };
}

void TFormTreeImageView::ApplySettings(const TCataloguePageSettings& settings)
{
    m_partsList->ApplySettings(settings);
    SetShowTree(settings.showsTree);
}

void TFormTreeImageView::SetAutoPreview(bool isOn) { m_partsList->AutoPreview = isOn; }

void TFormTreeImageView::SetUpdateMarks(bool isOn)
{
    m_tree->SetShowUpdateMarks(isOn);
    m_partsList->ShowUpdateMarks = isOn;
}

void TFormTreeImageView::SetShowTree(bool isShown)
{
    m_partsList->SetShowTreeDown(isShown);
    // The tree needs both: the list must offer it and the user must want it. The button has been
    // set before, so it keeps the wish even where no tree is offered.
    m_tree->setVisible(m_partsList->Offers().tree && isShown);
    // isHidden, unlike isVisible, doesn't depend on whether the page itself is in view, so the
    // focus proxy is also right when this runs on a page in the background.
    setFocusProxy(m_tree->isHidden() ? nullptr : m_tree);
}

void TFormTreeImageView::ShowTreeToggled() { SetShowTree(m_partsList->IsShowTreeDown()); }

void TFormTreeImageView::ApplyTreeWidth()
{
    KeepTreeWidth(*m_splitter, GetUserSettings(), TArvUserSettings::PixelTree, Scaled(Measure::TreeWidth));
}

void TFormTreeImageView::SetRoot(const TAssemblyKey& root)
{
    // The mark is read before the contents. If somebody changes the catalogue in between, the
    // older mark stays here and the next activation reads again; the other way round, that change
    // would go unnoticed.
    m_changeMark = ReadChangeMark();
    const TKeepRows keep(GetDbs());
    // Setting the root selects a node, and its Changed signal must not reach the list, which gets
    // the same root directly two lines below.
    const QScopedValueRollback syncing(m_isSyncing, true);
    m_tree->SetRoot({root, wholeCatalogueCaption});
    m_partsList->SetRootAssembly(root);
}

TAssemblyKey TFormTreeImageView::GetRoot() const { return m_partsList->RootAssembly(); }

TAssemblyKey TFormTreeImageView::GetShownAssembly() const { return m_partsList->Assembly(); }

bool TFormTreeImageView::IsAssemblyReachable(const TAssemblyKey& assembly) const
{
    return m_partsList->IsAssemblyReachable(assembly);
}

void TFormTreeImageView::ShowAssemblyInTreeAndList(const TAssemblyKey& assembly)
{
    const QScopedValueRollback syncing(m_isSyncing, true);
    // The tree goes first because the list takes over the path that the tree has found. If there
    // is no way to the assembly, the tree keeps its selection, and the list is given the path of
    // that one.
    m_tree->SelectAssembly(assembly, false);
    m_partsList->SetSelectedPath(m_tree->GetSelectedPath());
}

void TFormTreeImageView::ShowAssembly(const TAssemblyKey& assembly, int sheet)
{
    m_partsList->ShowAssembly(assembly, {.sheet = sheet});
}

void TFormTreeImageView::ShowAssemblyOf(const TPositionKey& position)
{
    m_partsList->ShowAssembly(position.assembly, {.runningNumber = position.runningNumber});
}

void TFormTreeImageView::ShowAssemblyWith(const TAssemblyKey& assembly, const TMaterialKey& part)
{
    if (assembly == GetShownAssembly())
        m_partsList->Grid().SelectRow(-1);
    else
        m_partsList->ShowAssembly(assembly, {.part = part});
}

void TFormTreeImageView::ShowAssemblyAlongPath(const TAssemblyPath& path)
{
    // The last assembly of the path is the one to show; an empty path has none and changes
    // nothing.
    if (!path.isEmpty())
        m_partsList->ShowAssemblyAlongPath(path.last(), path);
}

// The numbering is followed before the row is looked for. The focus moves to the grid only if the
// row was found, so after a failure the user stays where he is typing.
bool TFormTreeImageView::SelectPosition(const QString& runningNumber)
{
    m_partsList->FollowNumbering(runningNumber);
    if (!m_partsList->SelectPosition(runningNumber, true))
        return false;
    m_partsList->Grid().FocusGrid();
    return true;
}

bool TFormTreeImageView::SelectPartByMaterial(const TMaterialKey& material)
{
    return m_partsList->SelectPartByMaterial(material, true);
}

bool TFormTreeImageView::SelectPartByNumber(const QString& typed)
{
    const QString position = m_partsList->FindNumber(typed);
    return !position.isEmpty() && SelectPosition(position);
}

bool TFormTreeImageView::ShowSheetByIndexText(const QString& index)
{
    return m_partsList->ShowSheetByIndexText(index);
}

int TFormTreeImageView::SheetCount() const { return m_partsList->SheetCount(); }

bool TFormTreeImageView::IsPreviewMode() const { return m_partsList->IsPreviewMode(); }

bool TFormTreeImageView::CanPrint() const { return m_partsList->CanPrint(); }

bool TFormTreeImageView::CanPrintSection() const { return m_partsList->CanPrintSection(); }

void TFormTreeImageView::PrintCurrent(TPrintScope scope) { m_partsList->PrintCurrent(scope); }

void TFormTreeImageView::RecolourRows() { m_partsList->RecolourRows(); }

// In a list with the numbers of an earlier edition, the marks would be at other rows.
void TFormTreeImageView::RefreshNoteMarks()
{
    if (IsOutdated())
        m_partsList->Host().RefreshViews(true);  // later: the window of the note may be open
    else
        m_partsList->RefreshNoteMarks();
}

void TFormTreeImageView::RefreshTree()
{
    if (!GetDbs().IsConnected() || GetRoot().IsEmpty())
        return;
    // Read before the rebuilding, which makes the nodes anew and moves to the selection.
    const int scroll = m_tree->ScrollBar().value();
    RebuildTree();
    // Works only because RebuildTree has reset m_isSyncing by now. It does nothing if the tree has
    // come back to the path of the list, and otherwise looks for another way to the assembly
    // shown.
    PartsListNavigated();
    m_tree->ScrollBar().setValue(scroll);  // the user may be far below what is selected
}

void TFormTreeImageView::ReloadRows()
{
    // Read before the rows but stored after them: if the reading throws, the old mark stays and
    // the page still counts as outdated.
    const QString mark = ReadChangeMark();
    m_partsList->ReloadRows();
    m_changeMark = mark;
}

// Passes a selection of the user on to the list. An empty assembly, as without a selection or at
// the node that tells of a cycle, leaves the list as it is.
void TFormTreeImageView::TreeSelectionChanged()
{
    if (m_isSyncing || !IsActive() || !GetDbs().IsConnected() || m_tree->SelectedAssembly().IsEmpty())
        return;
    const QScopedValueRollback syncing(m_isSyncing, true);
    m_partsList->SetSelectedPath(m_tree->GetSelectedPath());
    if (!m_partsList->IsActive())
        m_partsList->SetActive(true);
}

// Where the list has lost its way, the tree finds one. Links and the history may lead to an assembly that the
// filter keeps out of the tree: it stays, for whoever has asked for it goes on to select one of its rows.
void TFormTreeImageView::PartsListNavigated()
{
    // With B shown and the path A, B, nothing happens if the tree is at A, B already. If the path
    // ends elsewhere, say at C, it can't lead to B; the tree then searches for B and the list
    // takes the path found. Without a way the tree is left with no selection, and the path of the
    // list becomes B alone.
    const TAssemblyKey shown = GetShownAssembly();
    const TAssemblyPath path = m_partsList->GetPath();
    if (m_isSyncing || shown.IsEmpty() || (path.endsWith(shown) && path == m_tree->GetSelectedPath()))
        return;
    const QScopedValueRollback syncing(m_isSyncing, true);
    if (!GetDbs().IsLocal())
        UpdateComponentTree(*m_partsList);  // the user reads it while the tree asks a slow server for the way
    m_tree->SelectPath(shown, path);
    if (m_tree->SelectedAssembly() == shown) {
        m_partsList->SetSelectedPath(m_tree->GetSelectedPath());
    } else {
        m_tree->Deselect();
        m_partsList->SetSelectedPath(path.endsWith(shown) ? path : TAssemblyPath{shown});
    }
}

bool TFormTreeImageView::RebuildTree()
{
    const QScopedValueRollback syncing(m_isSyncing, true);
    // Never empty, so first() and last() below are allowed: a list without a path stands for the
    // root.
    const TAssemblyPath path =
        m_partsList->GetPath().isEmpty() ? TAssemblyPath{GetRoot()} : m_partsList->GetPath();
    m_tree->Reload();
    if (m_tree->SelectPath(path.last(), path))
        return true;
    // A path that doesn't begin at the root, such as X alone, can't be followed from there, so it
    // is enough that the search has found X. A path R, X from the root R that no longer leads to X
    // counts as lost, even if the search finds X in another branch.
    return path.first() != GetRoot() && m_tree->SelectedAssembly() == path.last();  // it had no way to lose
}

// The display filter has changed.
void TFormTreeImageView::SyncTreeToPartsList()
{
    if (!GetDbs().IsConnected())
        return;
    // RebuildTree has its own guard, so the block below sets m_isSyncing again for its own steps.
    const bool isLost = !RebuildTree();
    {
        const QScopedValueRollback syncing(m_isSyncing, true);
        if (isLost)
            m_tree->SelectAssembly(GetRoot(), false);
        // At the same assembly the rows are still read again, since the filter applies to them
        // too. At another one the list must follow the tree; it adds nothing to its path, which is
        // set as a whole afterwards.
        if (m_tree->SelectedAssembly() == GetShownAssembly())
            m_partsList->ReloadRows(false);
        else
            m_partsList->ShowAssembly(m_tree->SelectedAssembly(),
                                      {.preview = IsPreviewMode(), .reloadRows = true, .addToPath = false});
        m_partsList->SetSelectedPath(m_tree->GetSelectedPath());
    }
    // m_isSyncing is false again here, so a selection made while the message is up is not taken
    // for an echo.
    if (isLost && IsActive() && m_tree->isVisible())
        ShowInfoMessage("!!Aktivierter Filter für angezeigte Baugruppe nicht gültig!");
}

// A plugin may resolve the link first; without a plugin manager or an answer the list follows it.
// A target in the assembly shown needs just a change of sheet, while another assembly goes through
// the command queue of the host.
void TFormTreeImageView::LinkClicked(const TGearLink& link)
{
    if (link.art != assemblyLinkKind)
        return;
    const std::optional<TAssemblySheet> target =
        HasApiPluginManager()
            ? GetApiPluginManager().ResolveAssemblyLink(GetRoot(), GetShownAssembly(), link.key, link.textVer)
            : std::nullopt;
    if (!target)
        m_partsList->JumpToAssemblyLink(link);
    else if (target->assembly == GetShownAssembly())
        m_partsList->ShowSheetByIndexText(target->sheet);
    else
        m_partsList->Host().QueueLinkCommand(LinkToPart(target->assembly, {}, target->sheet));
}

// A search, too, begins with it.
void TFormTreeImageView::SetActive(bool active)
{
    TCataloguePage::SetActive(active);
    m_partsList->SetActive(active);
    m_tree->SetActive(active);
    // ReloadRows stores the new mark, so the next activation reads again only after another
    // change.
    if (!active || !IsOutdated())
        return;
    const auto cursor = CreateWaitCursor();
    const TKeepRows keep(GetDbs());
    RefreshTree();
    ReloadRows();
}

// Whoever brings prices, an update or another edition notes that in KEYVALUE. To look there is one question;
// in a local catalogue, none of its rows is read.
QString TFormTreeImageView::ReadChangeMark() const
{
    try {
        if (GetDbs().IsConnected() && GetDbs().FieldExists(KEYVALUE, KEYVALUE::T_STAMP))
            return GetDbs().GetDataBase().ReadChangeMark(KEYVALUE);
    } catch (const NqException& error) {  // what is shown stays in view
        LogFailure(error);
    }
    // Empty means unknown: no connection, no such field, or a failed query.
    return {};
}

bool TFormTreeImageView::IsOutdated() const
{
    const QString mark = ReadChangeMark();
    // An unknown mark never counts as a change, so a failed query causes no reading. If the stored
    // mark is empty and one can be read now, the page is outdated.
    return !mark.isEmpty() && mark != m_changeMark;
}

// The database closes for a moment when the user resets his settings. He comes back to where he was, also on
// a page that is not in view. Tree and list are told after the page.
void TFormTreeImageView::RefreshData()
{
    if (!GetDbs().IsConnected()) {
        // Further calls while the database is closed must not overwrite the place noted at the
        // first.
        if (!m_placeAtClosing.Valid)
            FillHistoryEntry(m_placeAtClosing);
        m_changeMark.clear();
        return;
    }
    ApplyTreeWidth();
    if (!m_placeAtClosing.Valid)
        return;
    SetShowTree(GetUserSettings().GetBool(TArvUserSettings::ShowTree));
    m_partsList->SetPartsListRight(!GetUserSettings().GetBool(TArvUserSettings::StuecklisteUnten));
    {
        const QScopedValueRollback syncing(m_isSyncing, true);
        m_tree->RefreshData();
    }
    // The place is emptied before the page goes there, so that the next closing notes a new one.
    GoToHistoryEntry(std::exchange(m_placeAtClosing, {}));
}

void TFormTreeImageView::RefreshTexts() { RefreshTree(); }

void TFormTreeImageView::SetLogo(const QPixmap& logo) { m_partsList->SetLogo(logo); }

void TFormTreeImageView::FillHistoryEntry(THistoryObject& entry) { m_partsList->FillHistoryEntry(entry); }

bool TFormTreeImageView::GoToHistoryEntry(const THistoryObject& entry)
{
    return m_partsList->GoToHistoryEntry(entry);
}

bool TFormTreeImageView::SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const
{
    return m_partsList->SameHistoryEntry(a, b);
}
