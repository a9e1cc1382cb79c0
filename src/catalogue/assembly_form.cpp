/*
 * Shows one assembly with its heading, parts list, drawings and documents. OpenAssembly, the path
 * functions and the retry all lead to ShowAssembly, which has LoadAssembly read and fill
 * everything and then tells the listeners, even after a failure. m_hasRows says whether the grid
 * holds the rows of the current assembly, m_isBusy bars a load within a load, and m_trail keeps
 * the way to the assembly. When a load fails without rows, the timer m_retry calls
 * ShowWhenDatabaseAnswers until one succeeds or there is nothing left to wait for.
 */
#include "catalogue/assembly_form.h"

#include "catalogue/drawing_list_form.h"
#include "catalogue/sheet_hotspots.h"
#include "catalogue/sheets_overview.h"
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "database/lookups.h"
#include "database/parts_list_select.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/number_groups.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "frame/link_command.h"
#include "frame/plugin_manager.h"
#include "imaging/image_viewer.h"
#include "interface/forms/form_building.h"
#include "interface/forms/late_input.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QScopedValueRollback>
#include <QVBoxLayout>

// Pauses between attempts to load: they double after each failed load, from 1, 2, 4, 8, 16 and 32
// seconds to the limit of 60.
static constexpr std::chrono::milliseconds retryInterval = std::chrono::seconds(1);
static constexpr std::chrono::milliseconds longestRetryInterval = std::chrono::minutes(1);

TFormStdStueckListe::TFormStdStueckListe(TArvForm& owner, TPageHost& host)
    : TArvStueckListForm(&owner),
      m_host(host)
{
    SetGround(*this, QPalette::Base);
    MakeActions();
    MakeMenus();
    MakeTightLayout<QVBoxLayout>(this)->addWidget(MakeHeadingLine());
    Grid().EmbedInto(this);

    TNqImgViewer& viewer = Grid().ImageViewer();
    viewer.SetHintAlign(Qt::AlignLeft);
    viewer.SetColorLink(Qt::yellow);
    viewer.SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });

    ConnectGrid();
    ConnectRowIcons();
    ConnectActions();
    UpdateOffersOfHost();
    // This sets the timer's target but doesn't start it; a failed ShowAssembly does.
    m_retry.callOnTimeout(this, &TFormStdStueckListe::ShowWhenDatabaseAnswers);
}

void TFormStdStueckListe::ConnectGrid()
{
    using TGrid = TFormZeichnungStueckliste;
    const TGrid* grid = &Grid();
    connect(grid, &TGrid::RowActivated, this, &TFormStdStueckListe::GridRowActivated);
    connect(grid, &TGrid::RowFound, this, [this](int row) {
        // The sheet is changed only if the best one for the row isn't the current one, so a
        // drawing that already shows the part stays as it is.
        const bool isElsewhere = FindSheetsForRow(row).best != CurrentSheetIndex();
        SelectPosition(Grid().Model().Row(row).position.runningNumber, isElsewhere);
    });
    connect(grid, &TGrid::HotspotDblClickedNoRow, this, &TFormStdStueckListe::GridLinkClicked);
    connect(grid, &TGrid::StateChanged, this, &TFormStdStueckListe::UpdateToolbar);
    connect(grid, &TGrid::StateChanged, this, &TFormStdStueckListe::MarkSheetsOfSelection);
    connect(grid, &TGrid::OrderClicked, this, &TFormStdStueckListe::MenuItemOrderClick);
    connect(grid, &TGrid::DocumentsClicked, this, &TFormStdStueckListe::ShowAssemblyDocuments);
    connect(grid, &TGrid::RelatedInfoClicked, this,
            [this] { RequestRelatedInfo({}, keys::PartRelatedInfo); });
    connect(grid, &TGrid::DrawingNoteClicked, this,
            [this] { RequestRelatedInfo(keys::NotesPage, keys::ImageRelatedInfo); });
    connect(grid, &TGrid::DrawingLoaded, this, &TFormStdStueckListe::DrawingLoaded);
    connect(grid, &TGrid::PreviewDblClicked, this, [this](int sheet) { ShowSheet(sheet, false); });
    connect(grid, &TGrid::DrawingPluginButtonClicked, this, &TFormStdStueckListe::DrawingPluginButtonClicked);
}

void TFormStdStueckListe::ApplySettings(const TCataloguePageSettings& settings)
{
    m_offers.tree = settings.hasTree;
    m_offers.moduleSteps = settings.hasModuleNavigation;
    m_offers.itemsOnImage = settings.offersItemsOnImage;
    const int dataVersion = GetConfig().GetDataVersion();
    // Data older than the version that brought a feature switches it off, even if the settings ask
    // for it. Ordering below has the same condition.
    m_offers.search = settings.hasListSearch && dataVersion >= firstWith::ListSearch;
    m_offers.preview = settings.hasSheetPreview;
    m_offers.drawingNotes = settings.hasDrawingNotes && m_host.HasRelatedInfo();
    // This needs m_offers.itemsOnImage from above, because the button can't be down where the
    // feature isn't offered.
    SetItemsOnImageDown(settings.showsItemsOnImage);
    SetPartsListRight(!settings.hasListBelow);
    SetMultiSelect(settings.hasMultiSelection);

    SetIconOrder(settings.iconOrder);
    NoInfoIcon = !settings.hasInfoIcon;
    UseKBestflag = settings.ordersWholeLists;
    SetOrderIconAsButton(settings.hasOrderButton);
    SetRelatedInfoIconAsButton(settings.hasInfoButton);
    SetDocumentsButtonShown(settings.hasDocumentButton);
    SetSmallButtons(settings.hasSmallButtons);
    SetDocumentButtonEnabled(settings.hasDocumentLinks && m_host.HasDocumentLinks());
    SetNotesEnabled(settings.hasPartNotes && m_host.HasRelatedInfo());
    SetOrderEnabled(m_host.HasBasket() && GetConfig().IsOrderActive() &&
                    dataVersion >= firstWith::OrdersFromLists);
    SetUseDisplayFilter(true);
    UpdateOffersOfHost();
}

void TFormStdStueckListe::SetItemsOnImageDown(bool isDown)
{
    Action(TAssemblyCommand::ItemsOnImage).setChecked(isDown && m_offers.itemsOnImage);
    ApplyItemsOnImage();
}

void TFormStdStueckListe::SetShowTreeDown(bool isDown)
{
    Action(TAssemblyCommand::ShowTree).setChecked(isDown);
    // Kept in the user settings as well, so the choice outlasts this form.
    GetUserSettings().SetBool(TArvUserSettings::ShowTree, isDown);
}

bool TFormStdStueckListe::IsShowTreeDown() const { return Action(TAssemblyCommand::ShowTree).isChecked(); }

void TFormStdStueckListe::SetOrderEnabled(bool isOn)
{
    Grid().SetOrderEnabled(isOn);
    SetFeature(m_offers.ordering, isOn);
}

void TFormStdStueckListe::SetMultiSelect(bool isOn) { Grid().GridListe().SetMultiSelect(isOn); }

void TFormStdStueckListe::SetPartsListRight(bool isRight)
{
    Grid().SetPartsListRight(isRight);
    UpdateToolbar();
}

void TFormStdStueckListe::SetUseDisplayFilter(bool isOn)
{
    TArvStueckListForm::SetUseDisplayFilter(isOn);
    UpdateToolbar();
}

void TFormStdStueckListe::SetNotesEnabled(bool isOn)
{
    // A plugin can refuse the notes, which then outweighs isOn. The manager is asked for only
    // where there is one.
    const bool isRefused = HasApiPluginManager() && GetApiPluginManager().QueryAllPluginsFlag();
    TArvStueckListForm::SetNotesEnabled(isOn && !isRefused);
    // Takes what the base class reports after the call, not isOn, so that the menus agree with it.
    SetFeature(m_offers.partNotes, AreNotesEnabled());
}

void TFormStdStueckListe::ShowAssembly(const TAssemblyKey& assembly, const TShowOptions& options)
{
    const TKeepRows keep(GetDbs());  // the tree, which hears of it, asks for the same rows
    // Runs after success and failure alike, so listeners and buttons follow the contents even when
    // these were cleared.
    const auto tell = [this] {
        emit AssemblyShown();
        Grid().UpdateButtons();
    };
    try {
        // During another load, or without a connection, nothing is read, but the listeners are
        // still told.
        if (!m_isBusy && GetDbs().IsConnected())
            LoadAssembly(assembly, options);
    } catch (...) {
        // False if the load broke off before the grid was filled. If the rows are there, they
        // belong to this assembly, so they stay and no retry is needed.
        if (!m_hasRows) {
            ClearContents();  // else the parts of the last assembly would pass for those of this one
            m_retry.start(retryInterval);
        }
        tell();
        throw;
    }
    tell();
}

// The tree already stands on the assembly, so another click on it would not bring the contents back.
void TFormStdStueckListe::ShowWhenDatabaseAnswers()
{
    // Nothing is left to wait for: the rows have come by another way, no assembly is shown, or the
    // connection was given up.
    if (m_hasRows || !IsAssemblyShown() || !GetDbs().IsConnected())
        return m_retry.stop();
    // The timer runs on, so the next tick looks again.
    if (m_isBusy)
        return;
    // Read before anything touches the timer: a failing ShowAssembly restarts it with
    // retryInterval, and the doubling below has to go on from the former pause.
    const std::chrono::milliseconds interval = m_retry.intervalAsDuration();
    try {
        const TTimerPace pace(m_retry, retryInterval);
        // Just a probe. If it fails, the server is still away, and the timer goes on without
        // touching the contents or logging a failure.
        GetDbs().TableExists(KATALOG);
    } catch (const NqException&) {
        return;
    }
    try {
        // The user hasn't gone anywhere, so the path gets no new entry.
        ShowAssembly(Assembly(), {.addToPath = false});
        m_retry.stop();
    } catch (const std::exception& error) {
        LogFailure(error);  // the user has heard of it
        // Either the server is gone again, or this assembly is damaged and will go on failing.
        m_retry.start(std::min(2 * interval, longestRetryInterval));
    }
}

// The key is a copy: callers pass what stands in a row, in the path or in this form.
void TFormStdStueckListe::LoadAssembly(TAssemblyKey assembly, const TShowOptions& options)
{
    // Reset by the destructor, so also after an exception; otherwise no assembly could be loaded
    // any more.
    const QScopedValueRollback busy(m_isBusy, true);
    const auto cursor = CreateWaitCursor();
    // Rows are kept if the same assembly is shown again and no reload is asked for. The comparison
    // must come before SetAssembly, after which it would hold for any assembly.
    m_hasRows = m_hasRows && assembly == Assembly() && !options.reloadRows;
    SetAssembly(assembly);
    m_askedFor.clear();
    if (!m_hasRows && !CanSelectPartsLists(GetDbs()))
        ReadRowsWithHeader();
    m_trail.UpdatePath(GetDbs(), assembly, options.addToPath);
    // A missing header becomes an empty record, so it doesn't end the load.
    const TArvRecord header = GetDbs().ReadAssemblyHeader(assembly).value_or(TArvRecord());
    m_material = MaterialOfRow(header);
    m_sheets.LoadSheets(GetDbs(), assembly, GetDatabaseLanguage(), UsesDisplayFilter());

    // Cleared before the rows change, since a row number of the old list would point to another
    // part in the new one.
    Grid().SelectRow(-1);
    if (!m_hasRows) {
        LoadRows();
        Grid().FillGrid();
        TLateInput::NoteNewContent(*Grid().GridListe().viewport());
        // Set only once the grid is filled. If LoadRows throws, it stays false, and ShowAssembly
        // clears the contents and starts the retry.
        m_hasRows = true;
    }
    FindDocuments();
    // A sheet name that is found goes before the sheet number; otherwise the number counts.
    int sheet = m_sheets.IndexOf(options.sheetName).value_or(options.sheet);
    bool preview = options.preview && m_offers.preview && SheetCount() > 1;
    const int row = FindRow(options.runningNumber, options.part);
    if (row >= 0)
        Grid().SelectRow(row);
    // A requested part decides on the sheet, unless the caller wants to keep the one it named or
    // there is no other.
    if (row >= 0 && !options.keepsSheet && SheetCount() > 1) {
        Grid().SetCurrentSheet(sheet);
        const TFoundSheets found = FindSheetsForRow(row);
        // Where the part leaves a choice between sheets, the preview opens instead of the best
        // sheet, so that the user can choose.
        preview = preview || OffersChoice(found);
        sheet = preview ? 0 : found.best;
    }
    ShowSheet(sheet, preview);
    BuildIconsInView();  // now, so that the list is painted whole
}

// Where LoadRows reads whole rows, the header is one of them, and its material comes with those of the
// others.
void TFormStdStueckListe::ReadRowsWithHeader()
{
    constexpr size_t rowsAtOnce = 100;
    const TPartsList list = GetDbs().ReadPartsList(Assembly(), true, false);
    const std::span<const TArvRecord> rows = list.rows;
    // A span can't give more than it has, hence the minimum: a list of 30 rows asks for 30
    // materials, one of 250 for the first 100.
    GetDbs().ReadMaterialsOfRows(rows.first(std::min(rows.size(), rowsAtOnce)));
}

// Of the assembly. Those of the rows come with them, for their icons.
void TFormStdStueckListe::FindDocuments()
{
    const TLinkedItem header = {{}, m_material};
    if (DocumentButtonAllowed()) {
        // Pointers into the model, valid as long as its rows aren't replaced; they are used in
        // this call alone.
        QList<const TStueckRow*> rows;
        for (int row = 0; row < Grid().Model().RowCount(); ++row)
            rows += &Grid().Model().Row(row);
        ReadDocumentsOfListAhead(GetDbs(), GetDocumentLanguage(), rows, LinkedItemsOf(header, Assembly()));
    }
    // One document is enough for the button. If the button isn't allowed, the database isn't asked
    // at all.
    m_hasDocuments =
        DocumentButtonAllowed() &&
        FindLinkedDocument(GetDbs(), header, Assembly(), GetDocumentLanguage(), UsesDisplayFilter());
    Grid().EnableDocumentsButton(m_hasDocuments);
}

void TFormStdStueckListe::ClearContents()
{
    // With m_hasRows false, the next ShowAssembly reads the rows again even for the same assembly.
    // The key of the assembly is left alone here, so that the retry knows what to load.
    m_hasRows = m_hasDocuments = false;
    m_sheets.Clear();
    m_heading->clear();
    SetSheetCaption({});
    Grid().Preview().Clear();
    Grid().LoadDrawingStream(nullptr, {});
    Grid().Reset();
}

void TFormStdStueckListe::ApplyLevel(const QString& levelName)
{
    // simplified turns line breaks and runs of blanks into single blanks, so a caption of several
    // lines fits the heading. Without a caption, the root gets a general name and any other
    // assembly its number.
    const QString caption = GetDbs().GetNodeCaption(Assembly(), GetDatabaseLanguage()).simplified();
    const QString defaultCaption =
        Assembly() == RootAssembly() ? TranslateText(wholeCatalogueCaption) : Assembly().number;
    m_heading->setText(caption.isEmpty() ? defaultCaption : caption);
    TArvStueckListForm::ApplyLevel(levelName);
}

void TFormStdStueckListe::OpenAssembly(const TAssemblyKey& assembly, bool addToPath)
{
    ShowAssembly(assembly, {.preview = AutoPreview, .addToPath = addToPath});
}

void TFormStdStueckListe::SetSelectedPath(const TAssemblyPath& path)
{
    // Taken over before the assembly is opened. If the path ends at the assembly already shown,
    // only the way to it changes and nothing is loaded; an empty path means the root.
    m_trail.path = path;
    if (const TAssemblyKey target = path.isEmpty() ? RootAssembly() : path.last(); target != Assembly())
        OpenAssembly(target, true);
    UpdateToolbar();  // the neighbours depend on the way
}

void TFormStdStueckListe::ShowAssemblyAlongPath(const TAssemblyKey& assembly, const TAssemblyPath& path,
                                                TShowOptions options)
{
    if (!path.isEmpty()) {
        // A path from the root is taken as it is. One that begins further down needs the way to
        // its first assembly in front; if that can't be reached, the present path stays.
        if (path.first() == RootAssembly()) {
            m_trail.path = path;
        } else if (IsAssemblyReachable(path.first())) {
            ShowAssembly(path.first());  // the owner's tree answers with the way from the root
            // For the path B, C and the answer Root, A, B, sliced(1) adds just C, which gives
            // Root, A, B, C. Without an answer, B itself is the beginning and the path is B, C.
            m_trail.path = (GetPath().isEmpty() ? path.first(1) : GetPath()) + path.sliced(1);
        }
        // The path is settled by now, so showing the assembly must not add to it.
        options.addToPath = false;
    }
    ShowAssembly(assembly, options);
}

bool TFormStdStueckListe::IsAssemblyReachable(const TAssemblyKey& assembly) const
{
    return m_trail.IsAssemblyReachable(GetDbs(), assembly);
}

void TFormStdStueckListe::GridRowActivated()
{
    const TStueckRow* row = Grid().SelectedRowObject();
    if (!row || !GetDbs().IsConnected())
        return;
    if (!row->IsSubAssembly())
        return ShowSheetOfRow(Grid().SelectedRow(), !IsPreviewMode());
    // Before the new assembly opens, while the form still shows the place to return to.
    m_host.KeepPlace();
    OpenAssembly(row->subAssembly, true);
}

void TFormStdStueckListe::GridLinkClicked(const TGearLink& link)
{
    // A handler that was set gets every link, also those to assemblies; without one, links of
    // other kinds do nothing.
    if (OnLinkClick)
        OnLinkClick(link);
    else if (link.art == assemblyLinkKind)
        JumpToAssemblyLink(link);
}

void TFormStdStueckListe::JumpToAssemblyLink(const TGearLink& link)
{
    m_host.QueueLinkCommand(LinkToPart(AssemblyOfLinkKey(link.key)));
}

int TFormStdStueckListe::FindPosition(const QString& runningNumber) const
{
    // Searched from the end, so the last of several rows with the same number is found. An empty
    // list starts at -1, which is also the answer when nothing matches.
    int row = Grid().Model().RowCount() - 1;
    while (row >= 0 && Grid().Model().Row(row).position.runningNumber != runningNumber)
        --row;
    return row;
}

int TFormStdStueckListe::FindRow(const QString& runningNumber, const TMaterialKey& part) const
{
    const TPartsListModel& model = Grid().Model();
    // The number decides if its row has the wanted part, or if no part is given. If row 4 has the
    // number but another part, and the part stands in row 7, the answer is 7; if the part is
    // nowhere, it is still 4.
    const int position = runningNumber.isEmpty() ? -1 : FindPosition(runningNumber);
    if (part.number.isEmpty() || (position >= 0 && model.Row(position).material == part))
        return position;
    for (int row = 0; row < model.RowCount(); ++row)
        if (model.Row(row).material == part)
            return row;
    return position;
}

QString TFormStdStueckListe::FindNumber(const QString& typed) const
{
    // Separators are dropped on both sides, so it doesn't matter how the user groups the number.
    // If nothing remains, the loop doesn't start, as an empty text would match rows without a
    // number.
    const QString wanted = WithoutSeparators(typed);
    const int orderNumber = ColumnOfFieldName(JoinTableField(MAT, MAT::M_BESTNR));
    for (int i = 0; i < Grid().Model().RowCount() && !wanted.isEmpty(); ++i) {
        const TStueckRow& row = Grid().Model().Row(i);
        for (const QString& number : {row.material.number, row.GetCellText(orderNumber)})
            if (WithoutSeparators(number) == wanted)
                return row.position.runningNumber;
    }
    return {};
}

bool TFormStdStueckListe::SelectPosition(const QString& runningNumber, bool findSheet)
{
    const int row = FindPosition(runningNumber);
    if (row < 0)
        return false;
    if (findSheet) {
        Grid().SelectRow(row);  // first: the drawing may keep the user waiting
        ShowSheetOfRow(row, true);
    }
    m_askedFor = runningNumber;  // the drawing may still be loading, and hide the row later
    // The row was filtered out but is asked for by name, so the colours and the items on the
    // drawing are worked out anew now that m_askedFor is set.
    if (Grid().Model().Row(row).isHidden) {
        RecolourRows();
        ApplyItemsOnImage();
    }
    // With findSheet this repeats the selection from above, after the change of sheet; without it,
    // the row is selected here for the first time.
    Grid().SelectRow(row);
    Grid().ShowSelectedRowInDrawing();
    return true;
}

bool TFormStdStueckListe::SelectPartByMaterial(const TMaterialKey& material, bool findSheet)
{
    const int row = FindRow({}, material);
    return row >= 0 && SelectPosition(Grid().Model().Row(row).position.runningNumber, findSheet);
}

void TFormStdStueckListe::SetActive(bool active)
{
    TArvStueckListForm::SetActive(active);
    TNqImgViewer& viewer = Grid().ImageViewer();
    if (!active) {
        Grid().ShowDetailWindow(false);
        // Some viewers give up their drawing while hidden. The branch below loads the current
        // sheet again when the page returns and finds no gear.
        if (viewer.UnloadsWhenHidden())
            Grid().LoadDrawingFile({});
    } else if (HasSheets() && !IsPreviewMode() && !viewer.HasGear()) {
        ShowSheet(CurrentSheetIndex(), false);
    }
}

void TFormStdStueckListe::RefreshData()
{
    TArvStueckListForm::RefreshData();
    if (!GetDbs().IsConnected()) {
        // Here the key goes too, unlike after a failed load. Without a connection, a running retry
        // stops at its next tick.
        SetAssembly({});
        ClearContents();
    }
    UpdateOffersOfHost();
}

void TFormStdStueckListe::DisplayFilterChanged(TArvForm&)
{
    emit FilterChanged();
    UpdateToolbar();
}

void TFormStdStueckListe::SetLogo(const QPixmap& logo) { Grid().SetLogo(logo); }
