/*
 * Makes the page's commands, puts them on bars and menus, and keeps their look in step with what
 * is shown. One QAction stands for each command wherever it appears, so a single change of state
 * reaches its button, menu entry and shortcut together. UpdateToolbar is the hub: it collects the
 * facts through GetSituation, has GetCommandStates judge them and writes the result into the
 * actions. Setters and opening menus end up there too. The actions must therefore be made first,
 * then the heading line with its filter label, before anything calls UpdateToolbar.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "database/catalogue_database.h"
#include "database/filter_values.h"
#include "frame/frame_keys.h"
#include "frame/plugin_manager.h"
#include "frame/plugin_menu.h"
#include "imaging/image_viewer.h"
#include "imaging/imaging_keys.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QToolButton>

using enum TAssemblyCommand;

// Fills m_actions from one table. Action() dereferences what it finds there, and a command without
// a row would give a null pointer, so a new command needs its row here before a bar, a menu or
// UpdateToolbar names it.
void TFormStdStueckListe::MakeActions()
{
    // The last two fields may be left out: without a picture the action gets an empty icon,
    // without a shortcut an empty key sequence, which means none.
    struct TLook
    {
        TAssemblyCommand command;
        QString name;
        QString caption;
        QString picture = {};
        QKeySequence shortcut = {};
    };
    const TLook looks[] = {
        {ShowTree, "SpeedButtonShowTree", "!!Baumansicht ein-/ausblenden", "ImgShowTree", Qt::Key_F9},
        {Root, "SpeedButtonUebersicht", "!!Übersicht", "ImgUebersicht", Qt::ALT | Qt::Key_Home},
        {LevelUp, "ButtonEbenehoeher", "!!Springt in der Hierarchie eine Ebene höher", "ImgParentModul",
         Qt::ALT | Qt::Key_Up},
        {ModuleBack, "SpeedButton_ModuleBack", "!!Vorherige Baugruppe anzeigen", "ImgBackModul"},
        {ModuleForward, "SpeedButton_ModuleForward", "!!Nächste Baugruppe anzeigen", "ImgForwardModul"},
        {Documents, "BtnDokuBG", "!!Dokumentation an Baugruppe", "ImgDoku"},
        {RelatedInfo, "btnRelatedInfo", "!!Zusatzinformationen", "ImgRelatedInfo"},
        {AssemblyInfo, "MenuPopupRelatedInfo", "!!Stückliste"},
        {SheetInfo, "MenuPopupImageRelatedInfo", "!!Zeichnung"},
        {Filter, "sb_Filter", "!!Anzeigefilter", "ImgFilter", Qt::Key_F6},

        {SheetBack, "SpeedButton_Back", "!!Vorheriges Bild anzeigen", "ImgBack", Qt::CTRL | Qt::Key_PageUp},
        {SheetForward, "SpeedButton_Forward", "!!Nächstes Bild anzeigen", "ImgForward",
         Qt::CTRL | Qt::Key_PageDown},
        {Preview, "SpeedButtonPreview", "!!Alle Zeichnungsblätter in der Übersicht", "ImgPreview"},
        {Show3D, "SpeedButtonShow3D", "!!Umschaltung 3D/2D-Ansicht", "Img3DView"},
        {ItemsOnImage, "SpeedbuttonShowItemsOnImage", "!!Nur Bauteile der aktuellen Zeichnung anzeigen",
         "imgShowOnlyItemsOnImage"},
        {ListBelow, "SpeedButtonStueckUnten", "!!Stückliste unten", "ImgPartlistDown", Qt::Key_F7},
        {ListRight, "SpeedButtonStueckRechts", "!!Stückliste rechts", "ImgPartlistRight", Qt::Key_F8},

        {Search, "SearchStueli", "!!Suche in Stückliste", "imgSearch", Qt::CTRL | Qt::Key_F},
        {OrderRows, "AddPartToOrder", "!!Bestellen", "ImgShopBasket"},
        {FocusPart, "FocusPartinDrawing", "!!Teil in Zeichnung fokussieren"},
        {PrintList, "PrintCurrentList", "!!Aktuelle Stückliste drucken", "imgPrinter"},
        {RowInfo, "MenuRelatedInfo", "!!Zusatzinformationen", "ImgRelatedInfo"},
        {RowNotes, "EditNotiz", "!!Notizen bearbeiten", "ImgNotiz"},
        {RowUsage, "menuVerwendung", "!!Verwendung"},
        {RowHistory, "menuTeilehistorie", "!!Teilehistorie", "ImgHistory"},
        {CopyCell, "miGridCopyCellToClipboard", "!!Zelle"},
        {CopyRows, "miGridCopyLineToClipboard", "!!Zeile", {}, Qt::CTRL | Qt::Key_C},
        {CopyColumn, "miGridCopyColumnToClipboard", "!!Spalte"},
        {CopyAll, "miGridCopyPartListToClipboard", "!!Alles"},

        {OrderHotspot, "MenuItemOrder", "!!Bestellen", "ImgShopBasket"},
        {DrawingInfo, "MenuRelatedInfoImage", "!!Zusatzinformationen", "ImgRelatedInfo"},
        {DrawingNotes, "MenuItemImageNotes", "!!Notizen bearbeiten", "ImgNotiz"},
        {PrintDrawing, "PrintActiveDrawing", "!!Aktuelle Zeichnung drucken", "imgPrinter"},
        {PrintSection, "MenuPrintAktuellenAusschnitt", "!!Aktuellen Zeichnungsausschnitt drucken..."},
        {CopyDrawing, "menu_Clipboard", "!!Kopieren", "imgCopy", QKeySequence::Copy},
    };
    for (const TLook& look : looks) {
        const QIcon picture = look.picture.isEmpty() ? QIcon() : GetNamedPicture(look.picture);
        // The form is the parent and deletes the actions; bars and menus only refer to them.
        auto* action = m_actions[look.command] = Named(look.name, new QAction(picture, look.caption, this));
        action->setShortcut(look.shortcut);
    }
    // These show a lasting state. Qt flips the check itself on a click, so UpdateToolbar sets
    // those of Filter, Preview and the two list positions again from the real state; it leaves the
    // other three alone.
    for (const TAssemblyCommand command :
         {ShowTree, Filter, Preview, Show3D, ItemsOnImage, ListBelow, ListRight})
        Action(command).setCheckable(true);

    for (const TAssemblyCommand command : {SheetBack, SheetForward, Preview, Show3D})
        Grid().AddSheetAction(&Action(command));
    for (const TAssemblyCommand command : {Search, ItemsOnImage, ListBelow, ListRight})
        Grid().AddListAction(&Action(command));
    // Copying rows and copying the drawing both use the usual copy key. With Qt's default
    // window-wide context the key would be ambiguous and trigger neither, so each is bound to the
    // focus: this one to the list alone, the next to its widget and that widget's children.
    Action(CopyRows).setShortcutContext(Qt::WidgetShortcut);
    Action(CopyDrawing).setShortcutContext(Qt::WidgetWithChildrenShortcut);
    // A shortcut bound to a widget works only when the action has been added to that very widget;
    // being in a menu is not enough for CopyRows.
    Grid().GridListe().addActions(Actions({Search, CopyRows}));
}

QList<QAction*> TFormStdStueckListe::Actions(std::initializer_list<TAssemblyCommand> commands) const
{
    QList<QAction*> actions;
    for (const TAssemblyCommand command : commands)
        actions += &Action(command);
    return actions;
}

TBar* TFormStdStueckListe::MakeHeadingLine()
{
    auto* bar = new TBar(TBarKind::HeadingLine);
    bar->setObjectName("ToolbarMain");
    bar->addActions(Actions({ShowTree, Root, LevelUp, ModuleBack, ModuleForward}));
    m_heading = new THeading;
    m_heading->setObjectName("LabelUeberschrift");
    m_heading->setContentsMargins(Scaled(4), 0, Scaled(4), 0);
    // The heading takes all spare width and so pushes what follows to the far end of the bar.
    m_heading->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    bar->addWidget(m_heading);
    bar->addActions(Actions({Documents, RelatedInfo}));
    m_filterState = new QLabel;
    m_filterState->setObjectName("Lb_Filter");
    // A widget in a tool bar is shown and hidden through the action that addWidget returns, not
    // through the widget itself; UpdateToolbar needs this pointer.
    m_filterStatePlace = bar->addWidget(m_filterState);
    bar->addAction(&Action(Filter));  // at the end, where it stays when the state shows
    // The button opens its menu at the first press. The menu itself is attached to the action in
    // MakeMenus.
    if (auto* info = qobject_cast<QToolButton*>(bar->widgetForAction(&Action(RelatedInfo))))
        info->setPopupMode(QToolButton::InstantPopup);
    return bar;
}

void TFormStdStueckListe::MakeMenus()
{
    const auto makeMenu = [this](const QString& name, const QList<QList<QAction*>>& groups) {
        auto* menu = new QMenu(this);
        menu->setObjectName(name);
        for (const QList<QAction*>& group : groups) {
            menu->addSeparator();  // a menu shows them only between entries
            menu->addActions(group);
        }
        // Qt calls slots in the order they were connected. This one is connected first, so the
        // states are fresh before the handlers below deal with plug-in entries.
        connect(menu, &QMenu::aboutToShow, this, &TFormStdStueckListe::UpdateToolbar);
        return menu;
    };
    Action(RelatedInfo).setMenu(makeMenu("PopupMenu_RelatedInfo", {Actions({AssemblyInfo, SheetInfo})}));

    QMenu* drawingMenu =
        makeMenu("PopupMenu_Viewer", {Actions({OrderHotspot}), Actions({DrawingInfo, DrawingNotes}),
                                      Actions({PrintDrawing, PrintSection, CopyDrawing})});
    connect(drawingMenu, &QMenu::aboutToShow, this, [this, drawingMenu] {
        if (const std::optional<TItemInfoSubject> drawing = SubjectOfDrawing())
            ShowPluginMenuEntries(*drawingMenu, *this, *drawing);
    });
    // The number counts separators too: three groups with 1, 2 and 3 commands give 3 + 6 = 9. It
    // is taken now, before the menu has ever opened and called for plug-in entries.
    Grid().AttachDrawingMenu(*drawingMenu, int(drawingMenu->actions().size()));

    QMenu* copyMenu = makeMenu("menu_ClipboardGrid", {Actions({CopyCell, CopyRows, CopyColumn, CopyAll})});
    copyMenu->setTitle("!!Kopieren");
    QMenu* listMenu = makeMenu("PopupMenu_Grid", {Actions({Search, OrderRows, FocusPart}),
                                                  Actions({PrintList}),
                                                  Actions({RowInfo, RowNotes, RowUsage, RowHistory}),
                                                  {copyMenu->menuAction()}});
    connect(listMenu, &QMenu::aboutToShow, this, [this, listMenu] {
        // Without a selected row the index is negative, and there is no subject to ask the
        // plug-ins about.
        if (const int row = Grid().SelectedRow(); row >= 0)
            ShowPluginMenuEntries(*listMenu, *this, SubjectOfRow(row));
    });
    TNqStringGrid& list = Grid().GridListe();
    list.setContextMenuPolicy(Qt::CustomContextMenu);
    connect(&list, &QWidget::customContextMenuRequested, this, [this, &list, listMenu](const QPoint& point) {
        HideRowHint();  // a command may bring the part to where it is
        // For a scrolling widget Qt reports the point relative to the viewport. Mapping it from
        // the list itself would shift the menu by the headers and frame.
        m_popupPoint = list.viewport()->mapToGlobal(point);
        listMenu->popup(m_popupPoint);
    });
}

// The reference is to a field of m_offers. While the form is busy UpdateToolbar returns at once,
// but the value is kept and counts at the next update.
void TFormStdStueckListe::SetFeature(bool& feature, bool isOn)
{
    feature = isOn;
    UpdateToolbar();
}

// Overwrites only the offers that depend on the host and the configuration; those set through
// SetFeature stay. Call it again when either of them changes, since the answers are stored and not
// asked for at each update.
void TFormStdStueckListe::UpdateOffersOfHost()
{
    m_offers.partInfo = m_host.IsRelatedInfoPageVisible(keys::PartRelatedInfo);
    m_offers.drawingInfo = m_host.IsRelatedInfoPageVisible(keys::ImageRelatedInfo);
    m_offers.usage =
        m_host.IsRelatedInfoPageVisible(keys::PartRelatedInfo, keys::PartRelatedInfo + keys::UsagePage);
    m_offers.printing = m_host.CanPrintPartsLists() && !GetConfig().IsHostMode();
    m_offers.copyingDrawings = GetConfig().Read(keys::MayExportDrawings);
    Grid().SetRelatedInfoEnabled(m_offers.partInfo);
    UpdateToolbar();
}

TAssemblySituation TFormStdStueckListe::GetSituation() const
{
    // Without an assembly or a connection only the offers are filled in, so no row, sheet or
    // database is touched below.
    if (!IsAssemblyShown() || !GetDbs().IsConnected())
        return {.offers = m_offers, .isShown = false};
    const TImageData* sheet = CurrentSheet();
    const int row = Grid().SelectedRow();
    // Belonging to the sheet is not enough: the selected row must also have at least one hotspot
    // in the drawing.
    const bool isOnThisSheet = row >= 0 && Grid().Model().BelongsToCurrentSheet(row) &&
                               Grid().HotspotCountForKey(Grid().GetSelectedHotspotKey()) > 0;
    // The other sheets are searched only when this one doesn't show the row, as this runs at every
    // update.
    const TFoundSheets found = row >= 0 && !isOnThisSheet ? FindSheetsForRow(row) : TFoundSheets();
    return {
        .offers = m_offers,
        .isRoot = Assembly().number == RootAssembly().number,
        .canStepBack = OnCanModuleStep && OnCanModuleStep(false),
        .canStepForward = OnCanModuleStep && OnCanModuleStep(true),
        .hasDocuments = m_hasDocuments && !IsDocumentButtonInGrid(),
        .sheetCount = SheetCount(),
        .sheet = CurrentSheetIndex(),
        .isPreview = IsPreviewMode(),
        .has3DAnd2D = IsPreviewMode() ? std::ranges::any_of(m_sheets, &TImageData::Has3DAnd2D)
                                      : sheet && sheet->Has3DAnd2D(),
        .capabilities = Grid().ImageViewer().GetCapabilities(),
        .isZoomed = GetVisibleDrawingArea().zoomed,
        .selectedCount = int(Grid().SelectedRows().size()),
        .canOrderSelection = Grid().CanOrder(),
        .hasHistory = row >= 0 && Grid().Model().Row(row).HasHistory(),
        .isRowOnThisSheet = isOnThisSheet,
        .isRowOnOtherSheet = !found.all.isEmpty() && (IsPreviewMode() || found.best != CurrentSheetIndex()),
    };
}

void TFormStdStueckListe::UpdateToolbar()
{
    if (m_isBusy)
        return;  // once is enough, when the assembly is there
    // Must come before GetSituation, which copies m_offers. Without a display filter in use,
    // ShowFilterState isn't called and the label keeps its text.
    m_offers.filter = UsesDisplayFilter() && ShowFilterState(&GetDbs().GetFilter(), m_filterState);
    const QMap<TAssemblyCommand, TCommandState> states = GetCommandStates(GetSituation());
    for (const auto& [command, state] : states.asKeyValueRange()) {
        // Three states become two flags: Hidden is neither visible nor enabled, Enabled is both,
        // and anything else stays visible but greyed.
        Action(command).setVisible(state != TCommandState::Hidden);
        Action(command).setEnabled(state == TCommandState::Enabled);
    }
    const bool isFiltering = m_offers.filter && GetDbs().GetFilter().HasActiveFilter();
    m_filterStatePlace->setVisible(isFiltering);
    // The check tells that a filter is at work, not that the button was pressed.
    Action(Filter).setChecked(isFiltering);
    Action(Filter).setToolTip(
        HintOfFilterButton(GetDbs().GetFilter(), GetConfig().GetViewerLanguage(), Action(Filter).text()));
    // setChecked emits toggled but not triggered, so a handler connected to toggled would also run
    // from here.
    Action(Preview).setChecked(IsPreviewMode());
    Action(ListBelow).setChecked(!Grid().IsPartsListRight());
    Action(ListRight).setChecked(Grid().IsPartsListRight());
}
