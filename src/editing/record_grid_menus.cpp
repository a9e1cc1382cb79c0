// TFormArvRecordGrid: its menus, its toolbar, and the searches.
#include "editing/record_grid.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QHeaderView>
#include <QMenu>
#include <QScopedValueRollback>
#include <QToolButton>

QAction* TFormArvRecordGrid::AddAction(QMenu& menu, const QString& name, const QString& caption,
                                       const QString& picture)
{
    return Named(name, menu.addAction(picture.isEmpty() ? QIcon() : GetNamedPicture(picture), caption));
}

// Builds the menu that also fills the toolbar. The commands start hidden, and SetCommand shows
// those that get something to run.
void TFormArvRecordGrid::MakeGridMenu()
{
    m_gridMenu->setObjectName("PopupGrid");
    m_new = AddAction(*m_gridMenu, "miNeu", "!!Neu...", "ImgSmallNew");
    m_edit = AddAction(*m_gridMenu, "miEdit", "!!Bearbeiten...", "ImgSmallEdit");
    m_delete = AddAction(*m_gridMenu, "miDelete", "!!Löschen", "ImgSmallDelete");
    m_createCopy = AddAction(*m_gridMenu, "miCreateCopy", "!!Kopie erzeugen...", "ImgCopy");
    m_gridMenu->addSeparator();
    // Has to come before the loop below, which uses the m_copyRecord made in there. The place of
    // the call also sets the place of the submenu, above the usage.
    MakeCopyMenu();
    m_usage = AddAction(*m_gridMenu, "miUsage", "!!Verwendung", "ImgUsage");
    for (QAction* action : {m_new, m_edit, m_delete, m_createCopy, m_copyRecord, m_usage}) {
        action->setVisible(false);
        connect(action, &QAction::triggered, this, [this, action] { RunCommand(*action); });
    }
    for (const auto& [action, key] : {std::pair(m_edit, Qt::Key_F2), {m_delete, Qt::Key_Delete}}) {
        action->setShortcut(key);
        // The keys work only while the grid itself has the focus, so Delete in another field of
        // the form doesn't reach this action. For this the action must belong to the grid as well
        // as to the menu.
        action->setShortcutContext(Qt::WidgetShortcut);
        // Holding the key down runs the command once.
        action->setAutoRepeat(false);
        m_grid->addAction(action);
    }
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_grid, &QWidget::customContextMenuRequested, this, &TFormArvRecordGrid::ShowGridMenu);
}

void TFormArvRecordGrid::MakeCopyMenu()
{
    QMenu* menu = m_gridMenu->addMenu(GetNamedPicture("ImgToClipboard"), "!!Kopieren");
    // The action of the submenu is kept so that UpdateMenu can disable all copying at once.
    m_copy = menu->menuAction();
    m_copy->setObjectName("miCopy");
    // Not connected here: MakeGridMenu ties it to RunCommand, as its work comes from outside
    // through SetCommand.
    m_copyRecord = AddAction(*menu, "miCopyRecord", "!!Datensatz kopieren");
    const auto add = [&](const QString& name, const QString& caption, const TCommand& copy) {
        // The function is captured as a copy, since the parameter is gone by the time somebody
        // clicks.
        connect(AddAction(*menu, name, caption), &QAction::triggered, this, [copy] {
            const auto waitCursor = CreateWaitCursor();  // the rows may have to be read for it
            copy();
        });
    };
    // Evaluated at the click, not while the menu is built. With the context menu open it is the
    // column under the mouse; when that is negative, the current column of the grid counts.
    const auto column = [this] { return m_menuColumn >= 0 ? m_menuColumn : m_grid->currentIndex().column(); };
    add("miCopyCell", "!!Zelle", [=, this] { CopyCellToClipboard(*m_grid, column(), m_isFormatted); });
    add("miCopyRow", "!!Zeile", [this] { CopySelectedRowsToClipboard(*m_grid, false, m_isFormatted); });
    add("miCopyCol", "!!Spalte",
        [=, this] { CopyColumnToClipboard(*m_grid, column(), false, m_isFormatted); });
    add("miCopyAll", "!!Alles", [this] { CopyAllRowsToClipboard(*m_grid, false, m_isFormatted); });
}

void TFormArvRecordGrid::MakeHeaderMenu()
{
    m_headerMenu->setObjectName("PopupHeader");
    m_searchAll = AddAction(*m_headerMenu, "miSearchAll", "!!Alle Datensätze anzeigen");
    m_searchUnused = AddAction(*m_headerMenu, "miSearchUnused", "!!Nicht verwendete Datensätze anzeigen");
    for (QAction* action : {m_searchAll, m_searchUnused}) {
        action->setCheckable(true);
        action->setVisible(false);
        connect(action, &QAction::triggered, this, [this, action] { SearchWithoutFilters(*action); });
    }
    m_lastSearch = AddAction(*m_headerMenu, "miLastSearch", "!!Letzte Suche wiederholen");
    m_lastSearch->setVisible(false);
    // Puts the kept texts back into the filters first and then takes the same way as a search
    // typed by the user.
    connect(m_lastSearch, &QAction::triggered, this, [this] {
        SetFilterTexts(m_lastFilters);
        ApplyFilter();
    });
    m_picturesAsText = AddAction(*m_headerMenu, "miPicturesAsText", "!!Bilder als Text anzeigen");
    connect(m_picturesAsText, &QAction::triggered, this, [this] {
        // The column is valid here because ShowHeaderMenu shows this entry only over a column. The
        // switch belongs to that one column, and TextOfField reads it when the cells ask for their
        // texts again.
        bool& isText = m_infos.at(size_t(m_menuColumn)).PicturesAsText;
        isText = !isText;
        m_grid->Refresh();
    });
    QMenu* sort = m_headerMenu->addMenu("!!Nach Spalte sortieren");
    m_sort = sort->menuAction();
    m_sort->setObjectName("miSort");
    connect(AddAction(*sort, "miSortUp", "!!Aufsteigend"), &QAction::triggered, this,
            [this] { SortBy(m_menuColumn, Qt::AscendingOrder); });
    connect(AddAction(*sort, "miSortDown", "!!Absteigend"), &QAction::triggered, this,
            [this] { SortBy(m_menuColumn, Qt::DescendingOrder); });

    QHeaderView* header = m_grid->header();
    header->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(header, &QWidget::customContextMenuRequested, this, &TFormArvRecordGrid::ShowHeaderMenu);
    connect(m_grid, &TNqStringGrid::FilterChanged, this,
            [this](int, bool isLeftByClick) { ApplyFilter(isLeftByClick); });
    // A click on the header is only noted here, with the direction that the header shows by then;
    // SortBy is the way that also sorts. Columns without a sort kind are passed over.
    connect(m_grid, &TNqStringGrid::HeaderClicked, this, [this, header](int column) {
        if (m_grid->Columns()[column].sortKind)
            NoteSorting(column, header->sortIndicatorOrder());
    });
}

// An empty function hides the action and takes its former command away.
void TFormArvRecordGrid::SetCommand(QAction& action, TCommand run)
{
    action.setVisible(bool(run));
    m_commands[&action] = std::move(run);
}

void TFormArvRecordGrid::RunCommand(QAction& action)
{
    if (const TCommand run = m_commands.value(&action))  // a copy: it may replace itself
        run();
}

void TFormArvRecordGrid::SetOnSearch(TSearch search)
{
    // Asked before the move, which may leave the parameter empty.
    m_lastSearch->setVisible(bool(search));
    m_onSearch = std::move(search);
}

void TFormArvRecordGrid::SetOnSort(TCommand tell)
{
    m_onSort = std::move(tell);
    BuildHeader();
}

// Brings the actions in line with the selection and tells it to the listeners, with null when no
// record is selected. New stays out of the list, as it needs no record.
void TFormArvRecordGrid::UpdateMenu()
{
    const TArvRecord* record = GetSelectedRecord();
    for (QAction* action : {m_edit, m_delete, m_createCopy, m_copy, m_copyRecord, m_usage})
        action->setEnabled(record);
    emit OnRecordSelected(record);
    // The toolbar is rebuilt only when the list of actions differs, so its buttons survive a mere
    // change of the selection.
    if (m_toolbar->actions() == m_gridMenu->actions())
        return;
    m_toolbar->clear();
    m_toolbar->addActions(m_gridMenu->actions());
    // The buttons are new after each rebuild, so their mode must be set again. The action of a
    // submenu does nothing by itself; this way a click anywhere on its button opens the submenu.
    for (QToolButton* button : m_toolbar->findChildren<QToolButton*>())
        if (button->defaultAction() && button->defaultAction()->menu())
            button->setPopupMode(QToolButton::InstantPopup);
}

void TFormArvRecordGrid::ShowGridMenu(const QPoint& point)
{
    // The column counts while the menu is open. The chosen action runs before exec returns, and
    // then the former value comes back.
    const QScopedValueRollback column(m_menuColumn, m_grid->columnAt(point.x()));
    UpdateMenu();
    m_gridMenu->exec(m_grid->viewport()->mapToGlobal(point));
}

void TFormArvRecordGrid::ShowHeaderMenu(const QPoint& point)
{
    const QScopedValueRollback column(m_menuColumn, m_grid->header()->logicalIndexAt(point));
    // Beside the columns the index is -1, so there is no info, and the entries that need a column
    // are hidden.
    const THeaderSectionInfo* info = m_menuColumn < 0 ? nullptr : &m_infos.at(size_t(m_menuColumn));
    m_sort->setVisible(info && m_grid->Columns()[m_menuColumn].sortKind);
    m_picturesAsText->setVisible(info && m_isFormatted && info->FieldType == TDataType::Pictures);
    // The caption names what a click will bring, the opposite of what the column shows now.
    m_picturesAsText->setText(info && info->PicturesAsText ? TranslateText("!!Grafiken anzeigen")
                                                           : TranslateText("!!Grafik-IDs anzeigen"));
    // Hidden actions don't count for isEmpty, so no empty frame pops up when none applies.
    if (!m_headerMenu->isEmpty())
        m_headerMenu->exec(m_grid->header()->mapToGlobal(point));
}

void TFormArvRecordGrid::ApplyFilter(bool isLeftByClick)
{
    // A search with filters replaces both searches without them, so their marks go even when no
    // search is set.
    m_searchAll->setChecked(false);
    m_searchUnused->setChecked(false);
    if (!m_onSearch)
        return;
    TStuecklistenFelder columns;
    // Works on copies: the language in use now is written into the copy for the search, while
    // m_infos goes on following the data language.
    for (THeaderSectionInfo info : m_infos) {
        if (info.isMultiLanguage)
            info.language = LanguageOf(info);
        columns.Add(info);
    }
    m_lastFilters = GetFilterTexts();
    m_onSearch(columns, m_lastFilters, isLeftByClick);
}

void TFormArvRecordGrid::SearchWithoutFilters(QAction& action)
{
    // Qt has already switched the mark when it reports the click. Undoing that first leaves the
    // marks right if the search is taken back.
    action.setChecked(!action.isChecked());  // as before the click
    // Must be cleared before the run, because it is during the run that it can be set.
    m_isSearchTakenBack = false;
    RunCommand(action);
    if (m_isSearchTakenBack)
        return;
    SetFilterTexts({});
    // Both marks are set, so that at most one search is marked. This doesn't trigger the actions
    // again, as setChecked sends no triggered signal.
    for (QAction* search : {m_searchAll, m_searchUnused})
        search->setChecked(search == &action);
}

void TFormArvRecordGrid::SortBy(int column, Qt::SortOrder order)
{
    const auto waitCursor = CreateWaitCursor();
    // Sort takes neither column nor direction, so the mark has to be set before it.
    m_grid->SetSortMark(column, order);
    m_grid->Sort();
    NoteSorting(column, order);
}

void TFormArvRecordGrid::NoteSorting(int column, Qt::SortOrder order)
{
    // Only one column is noted as sorted: the state of each is reset before the chosen one gets
    // position 0. The listener comes last and finds the new state complete.
    for (THeaderSectionInfo& info : m_infos)
        info.ResetSortState();
    THeaderSectionInfo& sorted = m_infos.at(size_t(column));
    sorted.SortPosition = 0;
    sorted.SortDescending = order == Qt::DescendingOrder;
    if (m_onSort)
        m_onSort();
}
