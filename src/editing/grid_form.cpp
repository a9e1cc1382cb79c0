// TArvGridForm: its columns and its query.
#include "editing/grid_form.h"

#include "database/catalogue_database.h"
#include "editing/edit_helpers.h"
#include "foundation/system/errors.h"
#include "foundation/text/patterns.h"
#include "foundation/text/translation.h"
#include "frame/error_details.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "sql/many_keys.h"

TArvGridForm::TArvGridForm(TNqForm* owner) : TArvForm(owner) { BindGrid(); }

TArvGridForm::TArvGridForm(const TArvSession& session, TNqForm* owner) : TArvForm(session, owner)
{
    BindGrid();
}

// Both constructors come through here, so the grid has its callbacks before anything can be
// loaded. The grid calls back for records, column flags and commands, and the form answers from
// its columns and the database.
void TArvGridForm::BindGrid()
{
    TFormArvRecordGrid& grid = *m_recordGrid;
    connect(&grid, &TFormArvRecordGrid::OnSelectionChanged, this, [this] { SelectionChanged(); });
    grid.OnLoadRecord = std::bind_front(&TArvGridForm::LoadRecord, this);
    grid.OnLoadRecords = [this](const QList<QStringList>& rows) {
        // Must outlive both the reading ahead and the single reads below, so that LoadRecord can
        // use the rows that were fetched together.
        const TKeepRows keep(GetDbs());
        ReadRecordsAhead(rows);
        QList<std::optional<TArvRecord>> records;
        // A row that is gone adds an empty entry, so the result keeps the order and the number of
        // the requested rows.
        for (const QStringList& keys : rows)
            records += LoadRecord(keys);
        return records;
    };
    grid.OnIsColumnVisible = std::bind_front(&TArvGridForm::GetColumnFlag, this);
    grid.OnIsColumnFilterable = std::bind_front(&TArvGridForm::IsColumnVisible, this);
    grid.SetOnSearch(std::bind_front(&TArvGridForm::ApplyColumnFilter, this));
    grid.SetOnSearchAll([this] { PostQuery(TQueryMode::All); });
    grid.SetOnSearchUnused([this] { ConfirmSearchUnused(); });
    grid.SetOnNew([this] { NewRecords(); });
    grid.SetOnEdit([this] { EditRecord(); });
    grid.SetOnDelete([this] { DeleteRecords(); });
    m_watch.callOnTimeout(this, &TArvGridForm::CatchUpWithOthers);
    // Twice a second, the form looks for changes made by others.
    m_watch.start(500);
}

void TArvGridForm::SetMultiSelect(bool isMultiSelect) { m_recordGrid->Grid().SetMultiSelect(isMultiSelect); }

void TArvGridForm::SetSortEnabled(bool isEnabled)
{
    // The grid tells the two states apart by whether there is a command at all; the one given here
    // does nothing.
    m_recordGrid->SetOnSort(isEnabled ? [] {} : TFormArvRecordGrid::TCommand());
}

const TArvRecord* TArvGridForm::GetSelectedRecord()
{
    const TArvRecord* record = m_recordGrid->GetSelectedRecord();
    // The record is copied into the form, so the pointer survives a refill of the grid. The next
    // call overwrites the copy, and Reset clears it.
    return record ? &(m_currentRecord = *record) : nullptr;
}

void TArvGridForm::LoadTableDescription()
{
    m_keyNames = GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(TableName);
}

void TArvGridForm::LoadColumns()
{
    // Without a table, columns that were added by hand stay as they are.
    if (TableName.isEmpty())
        return;
    LoadTableDescription();
    Columns.LoadTableFields(TableName, GetConfig(), AllFields);
    Columns.SetFieldLanguage(GetDatabaseLanguage());
}

void TArvGridForm::AddColumn(const TGridColumnEntry& entry, const QString& caption,
                             const QStringList& languages, int position)
{
    TEditFeld column({.key = JoinTableField(entry.table, entry.field),
                      .width = std::max(entry.width, 0),
                      .isVisible = entry.isVisible});
    // The one caption is stored under each given language; with no languages the column gets none
    // from here.
    for (const QString& language : languages)
        column.caption.SetText(language, caption);
    // A negative position appends.
    if (position < 0)
        Columns.AddFeld(column);
    else
        Columns.Insert(position, column);
}

void TArvGridForm::AddColumns(const QList<TGridColumnEntry>& entries)
{
    for (const TGridColumnEntry& entry : entries)
        AddColumn(entry);
}

void TArvGridForm::Reset()
{
    Columns.Clear();
    FilterTexts.clear();
    m_keyNames.clear();
    m_currentRecord.Clear();
}

TArvKey TArvGridForm::KeyOf(const QStringList& keys) const
{
    TArvKey key;
    // Names and values are paired by position, so the row's keys must be in the order of the
    // primary key. A missing value becomes an empty one.
    for (int i = 0; i < m_keyNames.size(); ++i)
        key.push_back({m_keyNames[i], keys.value(i)});
    return key;
}

std::optional<TArvRecord> TArvGridForm::LoadRecord(const QStringList& keys)
{
    return GetDbs().ReadRecord(TableName, KeyOf(keys));
}

void TArvGridForm::ReadRecordsAhead(const QList<QStringList>& keys)
{
    std::vector<TArvKey> rows;
    // Without key names each key would be empty and fit no particular row, so nothing is
    // requested.
    for (const QStringList& row : m_keyNames.isEmpty() ? QList<QStringList>() : keys)
        rows.push_back(KeyOf(row));
    ReadAhead(GetDbs(), TableName, std::move(rows));
}

// The old query stays when the new one fails, so that the grid goes on following the database.
void TArvGridForm::RunQuery(TQueryMode mode)
{
    try {
        const auto waitCursor = CreateWaitCursor();
        // Forgetting the reported row makes the next SelectionChanged tell its listeners again,
        // even if the same row is selected, because its content may be new.
        m_toldKeys.reset();
        LoadColumns();
        LoadTableDescription();
        const int limit = GetEditSelectLimit(GetConfig());
        // The mark is taken before the rows are read. A change that arrives in between is then
        // noticed later and costs one more query, whereas a mark taken afterwards would hide it. A
        // mark that is already waiting is used up here.
        m_changeMark =
            m_newMark ? *std::exchange(m_newMark, {}) : GetDbs().GetDataBase().ReadChangeMark(TableName);
        // One row more than the limit is requested, so 10000 becomes 10001 and the grid can tell
        // that there are more. Zero or less means no limit, and the largest int is excluded
        // because adding 1 would overflow.
        m_query = BuildSelect(mode, limit > 0 && limit < INT_MAX ? limit + 1 : -1);
        m_recordGrid->WidthsName = TableName;
        if (m_query)
            m_recordGrid->Fill(*m_query, limit, Columns, m_keyNames);
        // Set only after success, so Reload repeats the last mode that worked.
        m_lastMode = mode;
        m_queryLanguage = GetDatabaseLanguage();
    } catch (const std::exception& error) {
        ReportWithDetails(GlobalErrorCascade(),
                          TranslateText("!!Eine SQL-Abfrage konnte nicht durchgeführt werden."), &error);
        GlobalErrorCascade().Clear();
        // The user has already seen the error, so the exception carries no text and only stops the
        // caller.
        throw NqException({});
    }
    SetRefreshPending();
}

// After the message in which the user asked for it: the grid may still need its rows. Whoever sets or clears
// a filter still means the row that he has marked.
void TArvGridForm::PostQuery(TQueryMode mode, bool isLeftByClick)
{
    // Copies its arguments, as it runs from the event loop after PostQuery has returned. The
    // connection may be closed by then, so it is checked at that time.
    const auto run = [this, mode, isLeftByClick] {
        if (!GetDbs().IsConnected())
            return;
        m_recordGrid->KeepPlaceDuring([this, mode] { RunQuery(mode); });
        if (const TNqGridItem* item = m_recordGrid->Grid().GetSelectedItem())
            m_recordGrid->Grid().MakeVisible(*item);
        else if (!isLeftByClick)
            SetRefreshPending();  // may mark the first hit, but none behind a click on another row
    };
    // With the form as context, the call is dropped if the form is destroyed first.
    QMetaObject::invokeMethod(this, run, Qt::QueuedConnection);
}

bool TArvGridForm::CanQuery() const { return m_query && GetDbs().IsConnected(); }

void TArvGridForm::SetRefreshPending() { m_recordGrid->Grid().Refresh(); }

void TArvGridForm::Refresh()
{
    // The order of the cases matters: without a connection nothing may be read, and a grid that is
    // not ready gets its columns but no rows. A form that has queried before repeats its query in
    // place, and any other starts afresh with all rows.
    if (!GetDbs().IsConnected()) {
        CloseQuery();
    } else if (!IsGridReady()) {
        LoadColumns();
    } else if (m_query) {
        Reload();
    } else {
        Reset();
        m_recordGrid->Clear();  // its filters too
        RunQuery(TQueryMode::All);
    }
}

void TArvGridForm::Reload(const TArvRecord* record)
{
    const std::optional<TArvRecord> wanted =
        record ? std::optional(*record) : std::nullopt;  // may be a row's
    m_recordGrid->KeepPlaceDuring([this] { RunQuery(m_lastMode); });
    if (!wanted)
        return;
    // In the mode for all rows, a missing record cannot be hidden by a filter, so a second query
    // would not help.
    if (m_lastMode != TQueryMode::All && m_recordGrid->IndexOfRecord(*wanted) < 0) {  // the filter hides it
        m_recordGrid->SetFilterTexts({});
        RunQuery(TQueryMode::All);
    }
    m_recordGrid->SelectRecord(*wanted);
    // Called directly because selecting the same row again might not make the grid report a
    // change; if it did, the comparison of keys there swallows the repetition.
    SelectionChanged();
}

void TArvGridForm::SelectionChanged()
{
    TNqGridItem* item = m_recordGrid->Grid().GetSelectedItem();
    const QStringList keys = item ? m_recordGrid->GetItemKeys(*item) : QStringList();
    // Stores the new keys and compares the old ones in one step. No selection is stored as an
    // empty list, which differs from the reset state, so after a query even an empty selection is
    // told once.
    if (std::exchange(m_toldKeys, keys) == keys)
        return;
    const TArvRecord* record = m_recordGrid->GetSelectedRecord();
    // Somebody may have deleted the row since the query. It then leaves the grid, and listeners
    // are still told.
    if (record && GetDbs().IsConnected() && !GetDbs().RecordExistsForRecord(TableName, m_keyNames, *record))
        m_recordGrid->DeleteRow(m_recordGrid->GetCurrentRow());
    emit OnSelectionChanged();
}

// A text is found anywhere in a field, and a pattern at its beginning.
static QString PatternOfFilter(const QString& typed)
{
    if (typed == u"''")  // asks for rows without a text
        return typed;
    // Typing "abc" searches for "*abc*", while "a*c" becomes "a*c*".
    return HasWildcards(typed) ? typed + u'*' : u'*' + typed + u'*';
}

void TArvGridForm::ApplyColumnFilter(const TStuecklistenFelder& columns, const QStringList& filters,
                                     bool isLeftByClick)
{
    // One place for each of the form's own columns, whose order may differ from the grid's; the
    // loop finds the counterpart by key.
    FilterTexts = QStringList(Columns.Count());
    for (int i = 0; i < columns.Count(); ++i) {
        const TStuecklistenFeld& filtered = columns.GetItem(i);
        // A field that is shown in several languages has one key for all its columns, so only then
        // must the language decide as well.
        const bool isDuplicate = Columns.IsDuplicate(filtered.GetTableName(), filtered.GetFieldName());
        const auto own = std::ranges::find_if(Columns, [&](const TEditFeld& column) {
            return column.key == filtered.key && (!isDuplicate || column.language == filtered.language);
        });
        if (const QString text = filters.value(i); own != Columns.end() && !text.isEmpty())
            FilterTexts[own - Columns.begin()] = PatternOfFilter(text);
    }
    // If all filters are empty, the user has cleared them and wants all rows back.
    PostQuery(filters.join(QString()).isEmpty() ? TQueryMode::All : TQueryMode::Filtered, isLeftByClick);
}

void TArvGridForm::ConfirmSearchUnused()
{
    const QString question = TranslateText("!!Diese Suche kann lange dauern.") + "\r\n" +
                             TranslateText("!!Wollen Sie trotzdem suchen?");
    // The question comes only for a local database; otherwise the search starts at once. After a
    // refusal, the grid has to take back the search that it already shows as chosen.
    if (!GetDbs().IsLocal() ||
        ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptYes) == ModalYes)
        PostQuery(TQueryMode::Unused);
    else
        m_recordGrid->TakeBackSearch();
}

void TArvGridForm::SetActive(bool active)
{
    TArvForm::SetActive(active);
    m_recordGrid->SetActive(active);
}

// A filter on texts finds other rows in another language.
void TArvGridForm::RefreshTexts()
{
    // RunQuery remembers the language it used, so calls without a change of language cost no
    // query.
    if (CanQuery() && m_queryLanguage != GetDatabaseLanguage())
        Reload();
}
