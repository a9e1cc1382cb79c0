// TArvGridForm: the base of windows that list the rows of one table, and let the user add, change and delete
// them.
#pragma once

#include "editing/change_notifications.h"
#include "editing/record_dialog.h"
#include "editing/record_grid.h"

#include <QTimer>

enum class TQueryMode : quint8
{
    All,
    Filtered,  // by FilterTexts
    Unused
};

struct TGridColumnEntry
{
    QString table;
    QString field;
    bool isVisible = true;
    int width = 0;  // in characters
};

// A derived form names its table, embeds the record grid, supplies the query and calls Refresh. The grid
// follows this program's changes by way of TArvForm::PassOnDatabaseChanges, and those of other programs by
// asking the database while it is on the screen.
//
// Implemented in a file a duty: grid_form.cpp, grid_form_changes.cpp, grid_form_editing.cpp.
class TArvGridForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TArvGridForm(TNqForm* owner);
    TArvGridForm(const TArvSession& session, TNqForm* owner);

    QString TableName;
    TRecordClass DataSetClass;  // none: plain records
    QStringList NamingFields;   // see TRecordDialogOptions
    bool AllFields = false;     // in place of the table's edit columns
    bool DataChanged = false;   // this form has saved or deleted something

    TFormArvRecordGrid& GetRecordGrid() const { return *m_recordGrid; }
    QMenu& GetGridPopupMenu() const { return m_recordGrid->GridMenu(); }
    void SetMultiSelect(bool isMultiSelect);
    void SetSortEnabled(bool isEnabled);
    TEditFelder GetSortFields() const { return m_recordGrid->GetSortFields(); }
    const TArvRecord* GetSelectedRecord();  // a copy that outlasts queries; none without a focused row

    virtual void Refresh();
    // A failure is told to the user, and ends in an NqException without a text.
    void RunQuery(TQueryMode mode);
    void CloseQuery() { m_query.reset(); }
    TQueryMode LastQueryMode() const { return m_lastMode; }
    // The last query again. The user stays where he is, unless there is a record to go to.
    void Reload(const TArvRecord* record = nullptr);
    void ConfirmSearchUnused();

    void AddRecord();
    void NewRecords();  // with "save and add more"
    void EditRecord();
    void DeleteRecords();
    std::unique_ptr<TArvDatenSatz> CreateDataSet() const;
    void AssignRecordToDataSet(TArvDatenSatz& dataSet, const TArvRecord* record) const;

    virtual void DbsNotification(const TDbsNotificationInfo& change);
    void NotifyDatabaseEvent(TChange change, const QString& table, const TArvRecord& record,
                             const TArvKey& key) final;
    void SetActive(bool active) override;
    void RefreshTexts() override;

signals:
    void OnSelectionChanged();

protected:
    // Selects at least the key. -1 rows are all of them. None leaves the grid as it is.
    virtual std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) = 0;
    virtual void LoadColumns();
    virtual void Reset();
    virtual std::optional<TArvRecord> LoadRecord(const QStringList& keys);
    virtual void ReadRecordsAhead(const QList<QStringList>& keys);         // all that LoadRecord will ask for
    virtual bool IsColumnVisible(const TEditFeld&) const { return true; }  // whether it offers a filter
    virtual bool GetColumnFlag(const TEditFeld& column) const { return column.isVisible; }  // it is shown
    virtual void ApplyColumnFilter(const TStuecklistenFelder& columns, const QStringList& filters,
                                   bool isLeftByClick);
    virtual bool IsGridReady() const { return m_recordGrid->IsActive(); }
    virtual void SetRefreshPending();  // after every query
    virtual void SelectionChanged();
    virtual void CatchUp() { Reload(); }  // with what another program has written
    virtual void InitNewDataSet(TArvDatenSatz&) {}
    virtual bool CanInsertRecord(TArvDatenSatz& dataSet);  // tells the user why not

    void LoadTableDescription();
    // The caption is the same in all the languages. Without a position, the column comes last; with one, the
    // record dialog has no editor for it.
    void AddColumn(const TGridColumnEntry& entry, const QString& caption = {},
                   const QStringList& languages = {}, int position = -1);
    void AddColumns(const QList<TGridColumnEntry>& entries);

    TEditFelder Columns;
    QStringList FilterTexts;  // a pattern for each column

private:
    void BindGrid();
    void PostQuery(TQueryMode mode, bool isLeftByClick = false);
    bool CanQuery() const;

    void PostChanges();
    void ProcessChanges();
    bool ProcessUpdates(const TDbsNotificationInfoList& updates, std::optional<TArvRecord>& moved);
    bool ProcessDeletions(const TDbsNotificationInfoList& deletions);
    QStringList ExtractKeys(const TArvKey& key) const;
    bool CatchUpWithOthers();
    TArvKey KeyOf(const QStringList& keys) const;

    void ShowNewRecordDialog(decltype(InsertRecordDialog)& show);
    bool SaveDataSet(TArvDatenSatz& dataSet, bool isNew, const std::function<void()>& merge = {});
    bool SaveChanges(TArvDatenSatz& typed, const TArvDatenSatz& unchanged);
    bool CheckEditedKey(const TArvDatenSatz& dataSet, const TArvDatenSatz& unchanged);

    TFormArvRecordGrid* m_recordGrid = new TFormArvRecordGrid(this);
    QStringList m_keyNames;
    std::optional<TArvDbsQuery> m_query;
    TQueryMode m_lastMode = TQueryMode::All;
    QString m_queryLanguage;
    std::optional<QStringList> m_toldKeys;  // of the focused row; none: its next change is told in any case
    TArvRecord m_currentRecord;

    std::optional<TArvRecord> m_insertedRecord;  // the last one
    TDbsNotificationInfoList m_updates;
    TDbsNotificationInfoList m_deletions;
    bool m_areChangesPosted = false;
    QString m_changeMark;              // of the table, before the last query
    std::optional<QString> m_newMark;  // that the next query need not ask for
    QTimer m_watch;
};
