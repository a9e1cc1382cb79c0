// TFormArvRecordGrid: its columns and rows.
#include "editing/record_grid.h"

#include "database/catalogue_database.h"
#include "editing/edit_helpers.h"
#include "editing/editing_clipboard.h"
#include "fields/kept_widths.h"
#include "fields/vis_object.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/grid/grid_drag_and_drop.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QMenu>
#include <QScopedValueRollback>
#include <QScrollBar>

// Keeps the rows of a query as little more than their key values and reads a full record when a
// cell, a command or a caller asks for it. Fill takes over the columns if their keys have changed,
// AddRows stores the keys, and GetCache later loads the records, for a whole screenful if the
// owner can do that. Rows are found again by their keys, since a new fill or a sort can give them
// another index. A record found empty marks its row as gone, and a queued call deletes such rows.
// The extra row that tells of the limit has no TRow, so code that goes through rows has to check
// for that.
TFormArvRecordGrid::TFormArvRecordGrid(TNqForm* owner)
    : TArvForm(owner),
      m_grid(new TNqStringGrid),
      m_toolbar(new TBar(TBarKind::Area)),
      m_limitNotice(new THeading({}, TTextKind::Second)),
      m_gridMenu(new QMenu(this)),
      m_headerMenu(new QMenu(this))
{
    m_grid->setObjectName("Grid");
    m_grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_grid->setUniformRowHeights(true);
    m_grid->SetColumns({});
    m_toolbar->setObjectName("Toolbar");
    m_limitNotice->setObjectName("LimitNotice");
    m_limitNotice->setContentsMargins(Scaled(8), Scaled(8), Scaled(8), Scaled(8));
    m_limitNotice->hide();
    SetGround(*this, QPalette::Base);
    // Whoever gives the form the focus gives it to the grid.
    setFocusProxy(m_grid);

    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_toolbar);
    layout->addWidget(m_grid, 1);
    layout->addWidget(m_limitNotice);

    // The action pointers start as null, so the menus are made before the first UpdateMenu.
    ConnectCells();
    MakeGridMenu();
    MakeHeaderMenu();
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, [this] {
        emit OnSelectionChanged();
        UpdateMenu();
    });
    ConnectDragAndDrop();
    UpdateMenu();
}

// The grid's handlers look up the form's own callbacks at each drag, so an owner may set or change
// those after the form is made.
void TFormArvRecordGrid::ConnectDragAndDrop()
{
    TNqGridDragAndDrop& dragAndDrop = m_grid->DragAndDrop();
    dragAndDrop.OnDragPicture = [](const QMimeData& dragged) {
        const auto* rows = qobject_cast<const TDovRelDragObject*>(&dragged);
        return rows ? rows->GetDragCursor() : QPixmap();
    };
    dragAndDrop.OnEndDrag = std::bind_front(&TFormArvRecordGrid::OnEndDrag, this);
    dragAndDrop.OnTargetDrag = [this](const QMimeData& dragged, const TNqGridSpot&) {
        // Rows dragged out of a record grid in this program are refused as a target's data,
        // whatever the owner's OnTargetDrag would say. Without a handler all data is refused.
        const bool areRows = qobject_cast<const TDovRelDragObject*>(&dragged);
        return OnTargetDrag && !areRows ? OnTargetDrag(dragged) : Qt::IgnoreAction;
    };
    dragAndDrop.OnTargetDrop = [this](const QMimeData& dropped, const TNqGridSpot&) {
        if (OnTargetDrop)
            OnTargetDrop(dropped);
    };
}

// AddRows leaves the query just behind the last row it took, and Eof there tells whether the limit
// cut anything off. With limit 3, a query of 5 rows stands on its fourth, so m_exceededLimit
// becomes 3 and the result is false; a query of exactly 3 rows is at its end, so no notice appears
// and the result is true.
bool TFormArvRecordGrid::Fill(TArvDbsQuery& query, int limit, const TEditFelder& columns,
                              const QStringList& keyNames)
{
    m_grid->SetRowCount(0);
    // Only the keys of the columns are compared, in their order. The same columns in another order
    // count as new and lose filters and sorting.
    if (!std::ranges::equal(m_infos, columns, {}, &TEditFeld::key, &TEditFeld::key))
        TakeColumns(columns);
    // Must follow TakeColumns, whose Clear empties the key names.
    m_keyNames = keyNames;
    ForgetPictures();
    AddRows(query, limit);
    m_exceededLimit = query.Eof() ? 0 : limit;
    // This row gets no TRow: it has no keys and no record, but RowCount includes it.
    if (m_exceededLimit > 0)
        m_grid->AddItem();
    m_limitNotice->setText(LimitText());
    m_limitNotice->setVisible(m_exceededLimit > 0);
    m_grid->Sort();
    UpdateMenu();
    return query.Eof();
}

// Takes at most limit rows, or all of them when the limit is 0 or less. Each turn of the loop
// moves the query on by one, also after the last row taken; Fill relies on that.
void TFormArvRecordGrid::AddRows(TArvDbsQuery& query, int limit)
{
    query.First();
    const int available = query.GetQueryRecordCount();
    if (available == 0)
        return;
    QList<int> keyColumns;
    // The names are looked up once, so that each row can read its keys by column index. The order
    // of m_keyNames becomes the order of the keys in a row, and IndexOfRecord has to use the same
    // one to find it.
    for (const QString& name : m_keyNames) {
        query.ReadQueryField(name);  // tells when it is missing
        keyColumns.append(int(query.Columns().indexOf(name)));
    }
    m_grid->SetRowCount(limit > 0 ? std::min(available, limit) : available);
    for (int row = 0; row < RowCount(); ++row, query.Next()) {
        QStringList keys;
        keys.reserve(keyColumns.size());
        for (const int column : keyColumns)
            keys.append(query.ReadQueryFieldByIndex(column));
        // The place in the query is stored because sorting can change the row's index.
        m_grid->Row(row).Data = TRow{std::move(keys), row};
    }
}

// Also takes away the sort mark and the filters, as they belong to columns that are about to go.
void TFormArvRecordGrid::Clear()
{
    m_grid->SetRowCount(0);
    m_grid->SetColumns({});
    m_grid->SetSortMark(-1, Qt::AscendingOrder);
    m_infos.clear();
    m_keyNames.clear();
    m_lastFilters.clear();
    m_exceededLimit = 0;
    m_limitNotice->hide();
    UpdateMenu();
}

// Notes keys, not items or indexes, because the fill may replace all rows. The flag is set back
// even if the fill throws.
void TFormArvRecordGrid::KeepPlaceDuring(const std::function<void()>& fill)
{
    const QScopedValueRollback keeping(m_isKeepingPlace, true);
    QScrollBar& bar = *m_grid->verticalScrollBar();
    const int top = bar.value();
    // The scroll bar's value is used as a row index. If the top row is the limit row, its keys are
    // empty and the old position is used below.
    const QStringList topKeys = top < RowCount() ? GetItemKeys(m_grid->Row(top)) : QStringList();
    TNqGridItem* focused = m_grid->GetSelectedItem();
    const QStringList focusedKeys = focused ? GetItemKeys(*focused) : QStringList();
    QSet<QStringList> selectedKeys;
    for (TNqGridItem* item : m_grid->SelectedItems())
        selectedKeys.insert(GetItemKeys(*item));

    fill();

    if (TNqGridItem* item = FindItemByKeys(focusedKeys))
        m_grid->SelectItem(item);
    // A single selected row has already been dealt with through the focused one.
    if (selectedKeys.size() > 1) {
        QList<TNqGridItem*> selected = m_grid->Items();
        selected.removeIf([&](TNqGridItem* item) { return !selectedKeys.contains(GetItemKeys(*item)); });
        m_grid->SetSelected(selected, true);
    }
    m_grid->doItemsLayout();  // gives the scroll bar its range
    // At the very top the view stays there, even if new rows have come in above the old first one.
    // Otherwise it follows the top row: if that was row 40 and is now 42, the bar goes to 42; if
    // the row is gone, the bar goes back to 40, or as near as its range allows.
    const int newTop = top == 0 ? 0 : IndexOfKeys(topKeys);
    bar.setValue(newTop < 0 ? top : newTop);
    UpdateMenu();
}

// Clears first, so that BuildHeader finds no filters of the former columns to carry over. A column
// whose key the database description doesn't know is treated as text.
void TFormArvRecordGrid::TakeColumns(const TEditFelder& columns)
{
    Clear();
    const auto description = GetConfig().GetDataBaseDescription();
    for (const TEditFeld& column : columns) {
        const TArvDataBaseField* described = description->FindFieldByKey(column.key);
        m_infos.push_back({column, described ? described->DataType() : TDataType::Text, false,
                           columns.IsDuplicate(column.GetTableName(), column.GetFieldName())});
    }
    BuildHeader();
}

TEditFelder TFormArvRecordGrid::Columns() const
{
    TEditFelder columns;
    for (const TEditFeld& info : m_infos)
        columns.AddFeld(info);
    return columns;
}

// Makes the sections anew from m_infos, so it has to run again when something they depend on
// changes, such as the formatted display. The filter texts are read before the old sections are
// replaced.
void TFormArvRecordGrid::BuildHeader()
{
    if (m_infos.empty())
        return;
    const QList<int> widths = Columns().ComputeColumnWidths(GetConfig(), m_grid->font(), 30).pixels;
    const QStringList filters = GetFilterTexts();
    QList<TNqGridColumn> sections;
    for (const THeaderSectionInfo& info : m_infos) {
        const bool isVisible = !OnIsColumnVisible || OnIsColumnVisible(info);
        const bool isLong = info.FieldType == TDataType::LongText || info.FieldType == TDataType::Binary;
        const bool isPicture = m_isFormatted && info.FieldType == TDataType::Pictures;
        // While a section is being made, sections.size() is still the index of its column, as it
        // is appended only afterwards.
        sections.append({
            .width = widths[sections.size()] + Scaled(16),
            .alignment = info.FieldType == TDataType::Price ? Qt::AlignRight : Qt::Alignment(),
            .isVisible = isVisible,
            .sortKind = m_onSort && !isLong && !isPicture ? std::optional(TSortKind::Natural) : std::nullopt,
            .canFilter = isVisible && !isLong && OnIsColumnFilterable && OnIsColumnFilterable(info),
            .filter = filters.value(sections.size()),
        });
    }
    m_grid->SetColumns(sections);
    ShowCaptions();
    QStringList fields;
    for (const THeaderSectionInfo& info : m_infos)
        fields += info.key;
    // Comes after ShowCaptions, which may widen columns and sets them anew.
    if (!WidthsName.isEmpty())
        KeepColumnWidths(*m_grid, GetUserSettings(), WidthsName, fields);
}

// A column is never too narrow for its caption.
void TFormArvRecordGrid::ShowCaptions()
{
    if (m_infos.empty())
        return;
    const TArvConfig& config = GetConfig();
    const QStringList captions =
        Columns().GetColumnCaptions(config, config.GetViewerLanguage(), editGlobals.ShowFieldNames);
    // Starts from the sections in the grid, so their filters and sort kinds are kept.
    QList<TNqGridColumn> sections = m_grid->Columns();
    if (std::ranges::equal(sections, captions, {}, &TNqGridColumn::caption))
        return;
    for (int i = 0; i < sections.size(); ++i)
        sections[i].caption = sections[i].hint = captions[i];
    // Set twice: the header can measure a caption only once it has it. A column of 60 pixels whose
    // caption needs 85 grows to 85; one of 120 stays as it is.
    m_grid->SetColumns(sections);
    for (int i = 0; i < sections.size(); ++i)
        sections[i].width = std::max(sections[i].width, m_grid->header()->sectionSizeHint(i));
    m_grid->SetColumns(sections);
}

QStringList TFormArvRecordGrid::GetFilterTexts() const
{
    QStringList texts;
    for (const TNqGridColumn& section : m_grid->Columns())
        texts.append(section.filter);
    return texts;
}

void TFormArvRecordGrid::SetFilterTexts(const QStringList& texts)
{
    QList<TNqGridColumn> sections = m_grid->Columns();
    // Columns beyond the end of the list get an empty text, so an empty list clears all filters.
    for (int i = 0; i < sections.size(); ++i)
        sections[i].filter = texts.value(i);
    m_grid->SetColumns(sections);
}

TEditFelder TFormArvRecordGrid::GetSortFields() const { return Columns().GetSortFields(); }

QString TFormArvRecordGrid::GetDataLanguage() const
{
    return OnGetDataLanguage ? OnGetDataLanguage() : GetDatabaseLanguage();
}

// The header is built anew because picture columns can be sorted only while the display isn't
// formatted.
void TFormArvRecordGrid::SetFormattedDisplay(bool isFormatted)
{
    m_isFormatted = isFormatted;
    BuildHeader();
}

int TFormArvRecordGrid::RowCount() const { return m_grid->RowCount(); }

int TFormArvRecordGrid::SelectedCount() const { return int(m_grid->SelectedItems().size()); }

int TFormArvRecordGrid::GetCurrentRow() const { return m_grid->GetSelectedRow(); }

// Emits OnSelectionChanged for a valid row even if it was the current one already.
void TFormArvRecordGrid::SetCurrentRow(int row)
{
    if (row < 0 || row >= RowCount())
        return;
    m_grid->SelectRow(row);
    emit OnSelectionChanged();
    UpdateMenu();
}

// Looks only at the outermost selected rows. Of 10 rows with 3 and 5 selected, it goes to 6; with
// 7 to 9 selected, the last row is among them and it goes to 6, before the first. If both the
// first and the last row are selected, the result is -1, which SetCurrentRow ignores.
void TFormArvRecordGrid::SelectBesideSelected()
{
    const QList<TNqGridItem*> selected = m_grid->SelectedItems();
    if (selected.isEmpty())
        return;
    const auto [first, last] = std::ranges::minmax(selected, {}, &TNqGridItem::Index);
    const bool isAtEnd = last->Index() + 1 == RowCount();
    SetCurrentRow(isAtEnd ? first->Index() - 1 : last->Index() + 1);
}

// Gives nullptr for the limit row, without OnLoadRecord, without a connection, and for a record
// that has gone. A record that has gone stays cached as an empty one, so it isn't asked for at
// each painting.
TFormArvRecordGrid::TCacheRec* TFormArvRecordGrid::GetCache(TNqGridItem& item)
{
    TRow* row = item.DataAs<TRow>();
    if (!row || !OnLoadRecord)
        return nullptr;
    if (!row->cache) {
        if (!GetDbs().IsConnected())
            return nullptr;
        // Not at once: the grid may be painting or sorting.
        if (!LoadRecordsAround(item.Index()) && !std::exchange(m_hasVanishedRows, true))
            QMetaObject::invokeMethod(this, &TFormArvRecordGrid::RemoveVanishedRows, Qt::QueuedConnection);
    }
    return row->cache->record.FieldCount() > 0 ? row->cache.get() : nullptr;
}

// With the others on the screen. False when some of them are gone.
bool TFormArvRecordGrid::LoadRecordsAround(int row)
{
    // With OnLoadRecords it climbs to the first row in view and then collects downwards, leaving
    // out rows that are already loaded. If rows 20 to 39 are in view and 25 is wanted, one call
    // fetches all that are missing from 20 to 39. Without it, the loop runs once, for the wanted
    // row alone.
    const auto isInView = [this](int index) { return m_grid->IsGridItemInView(m_grid->Row(index)); };
    if (OnLoadRecords && isInView(row))
        while (row > 0 && isInView(row - 1))
            --row;
    QList<TRow*> rows;
    QList<QStringList> keys;
    do {
        if (TRow* next = m_grid->Row(row).DataAs<TRow>(); next && !next->cache) {
            rows += next;
            keys += next->keys;
        }
        ++row;
    } while (OnLoadRecords && row < RowCount() && isInView(row));
    // OnLoadRecords has to answer each key, in the order given and with an empty optional for a
    // missing record, because the answers are matched to the rows by position alone.
    const auto records = OnLoadRecords ? OnLoadRecords(keys) : QList{OnLoadRecord(keys.first())};
    for (const std::optional<TArvRecord>& record : records)
        rows.takeFirst()->cache = std::make_shared<TCacheRec>(TCacheRec{record.value_or(TArvRecord())});
    return std::ranges::all_of(records,
                               [](const auto& record) { return record && record->FieldCount() > 0; });
}

void TFormArvRecordGrid::RemoveVanishedRows()
{
    // Reset first, so that a row found missing later can queue the next removal.
    m_hasVanishedRows = false;
    // Runs backwards, as deleting a row moves those after it. Rows that aren't loaded are left
    // alone, also one whose cache RefreshRow has dropped in the meantime.
    for (int index = RowCount() - 1; index >= 0; --index) {
        const TRow* row = m_grid->Row(index).DataAs<TRow>();
        if (row && row->cache && row->cache->record.FieldCount() == 0)
            DeleteRow(index);
    }
}

const TArvRecord* TFormArvRecordGrid::GetItemRecord(TNqGridItem& item)
{
    const TCacheRec* cache = GetCache(item);
    return cache ? &cache->record : nullptr;
}

const TArvRecord* TFormArvRecordGrid::GetSelectedRecord()
{
    TNqGridItem* item = m_grid->GetSelectedItem();
    return item ? GetItemRecord(*item) : nullptr;
}

// Can return fewer records than SelectedCount, since the limit row and rows whose records have
// gone are left out. Rows not yet loaded are loaded here.
TArvRecords TFormArvRecordGrid::GetSelectedRecords()
{
    TArvRecords records;
    for (TNqGridItem* item : m_grid->SelectedItems())
        if (const TArvRecord* record = GetItemRecord(*item))
            records.Add(*record);
    return records;
}

void TFormArvRecordGrid::SelectRecord(const TArvRecord& record)
{
    if (const int row = IndexOfRecord(record); row >= 0) {
        m_grid->SelectItem(&m_grid->Row(row));
        TrySetFocus(m_grid);
        UpdateMenu();
    }
}

// After Clear there are no key names, so the keys are empty and the result is -1.
int TFormArvRecordGrid::IndexOfRecord(const TArvRecord& record) const
{
    QStringList keys;
    for (const QString& name : m_keyNames)
        keys.append(record.GetValue(name));
    return IndexOfKeys(keys);
}

QStringList TFormArvRecordGrid::GetItemKeys(TNqGridItem& item) const
{
    const TRow* row = item.DataAs<TRow>();
    return row ? row->keys : QStringList();
}

TNqGridItem* TFormArvRecordGrid::FindItemByKeys(const QStringList& keys) const
{
    const int row = IndexOfKeys(keys);
    return row < 0 ? nullptr : &m_grid->Row(row);
}

// Several rows can have the same keys, and then the focused one is preferred. With keys A, B, A
// and the focus on the first A, the search for A gives 0; with the focus on B it starts at the end
// and gives 2.
int TFormArvRecordGrid::IndexOfKeys(const QStringList& keys) const
{
    TNqGridItem* focused = m_grid->GetSelectedItem();
    const bool isFocused = focused && GetItemKeys(*focused) == keys;
    return FindKeysBackwards(keys, isFocused ? focused->Index() : RowCount() - 1);
}

// Starts at the given row itself and goes up, so a caller can step through rows with the same keys
// by going on from the result minus 1. Empty keys match nothing, not even the limit row.
int TFormArvRecordGrid::FindKeysBackwards(const QStringList& keys, int start) const
{
    if (keys.isEmpty() || start >= RowCount())
        return -1;
    for (int index = start; index >= 0; --index)
        if (const TRow* row = m_grid->Row(index).DataAs<TRow>(); row && row->keys == keys)
            return index;
    return -1;
}

// Only drops the cached record; the next GetCache for the row loads it. If it has gone by then,
// the row is removed.
void TFormArvRecordGrid::RefreshRow(const QStringList& keys)
{
    TNqGridItem* item = FindItemByKeys(keys);
    if (!item)
        return;
    // Needs no check for null, as a row found by its keys has a TRow.
    item->DataAs<TRow>()->cache.reset();
    ForgetPictures();
    // UpdateMenu also tells listeners of the focused record, which may have changed.
    if (item == m_grid->GetSelectedItem())
        UpdateMenu();
}

void TFormArvRecordGrid::DeleteRow(int row)
{
    if (row >= 0 && row < RowCount())
        m_grid->DeleteItem(m_grid->Row(row));
}

// Without permission the grid's handler stays empty. With it, the owner's OnStartDrag is still
// asked only when something is selected.
void TFormArvRecordGrid::SetDragAllowed(bool isAllowed)
{
    m_grid->DragAndDrop().OnStartDrag = {};
    if (isAllowed)
        m_grid->DragAndDrop().OnStartDrag = [this] {
            return OnStartDrag && SelectedCount() > 0 ? OnStartDrag() : nullptr;
        };
}

void TFormArvRecordGrid::SetActive(bool active)
{
    TArvForm::SetActive(active);
    if (active)
        UpdateMenu();
}

// Leaves the rows as they are while the database is connected; new ones come only through Fill.
void TFormArvRecordGrid::RefreshData()
{
    if (!GetDbs().IsConnected())
        Clear();
}

// Brings texts up to date after a change of language without touching rows, filters or cached
// records.
void TFormArvRecordGrid::RefreshTexts()
{
    ShowCaptions();
    m_limitNotice->setText(LimitText());
    m_grid->Refresh();
}
