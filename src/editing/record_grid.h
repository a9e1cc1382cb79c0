// TFormArvRecordGrid: the rows of a query in a grid that can't be typed into, with the tools for them.
#pragma once

#include "editing/edit_fields.h"
#include "frame/arv_form.h"

class QMenu;
class QMimeData;
class TBar;
class THeading;
class TNqGridItem;
class TNqStringGrid;
struct TNqGridSpot;

struct THeaderSectionInfo : TEditFeld  // a column of the grid
{
    TDataType FieldType = TDataType::Text;
    bool PicturesAsText = false;
    bool hasOwnLanguage = false;  // its field stands in several columns
};

// A row begins as the values of its key. Its record is loaded when somebody wants it, as a rule to paint it;
// a row whose record has gone is removed soon after. Records stay valid until the next message is handled.
//
// Implemented in a file a duty: record_grid.cpp, record_grid_cells.cpp, record_grid_menus.cpp.
class TFormArvRecordGrid : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormArvRecordGrid(TNqForm* owner);

    // False when the query has more rows than a limit above 0; a last row then says so. Filters, widths and
    // the order stay as long as the columns do.
    bool Fill(TArvDbsQuery& query, int limit, const TEditFelder& columns, const QStringList& keyNames);
    void Clear();
    // The rows that were selected, focused and in view are so again afterwards.
    void KeepPlaceDuring(const std::function<void()>& fill);
    bool IsKeepingPlace() const { return m_isKeepingPlace; }

    // Rows. Where there is none, an index is -1 and a record nullptr; a wrong index is ignored.
    int RowCount() const;
    bool IsEmpty() const { return RowCount() == 0; }
    int SelectedCount() const;
    int GetCurrentRow() const;
    void SetCurrentRow(int row);
    void SelectBesideSelected();            // the next row: the selected ones are about to go
    const TArvRecord* GetSelectedRecord();  // of the focused row
    TArvRecords GetSelectedRecords();
    const TArvRecord* GetItemRecord(TNqGridItem& item);
    void SelectRecord(const TArvRecord& record);  // the row of its key
    QStringList GetItemKeys(TNqGridItem& item) const;
    TNqGridItem* FindItemByKeys(const QStringList& keys) const;
    int IndexOfKeys(const QStringList& keys) const;
    int IndexOfRecord(const TArvRecord& record) const;
    int FindKeysBackwards(const QStringList& keys, int start) const;
    void RefreshRow(const QStringList& keys);  // its record is read anew
    void DeleteRow(int row);

    // Columns and cells
    QString WidthsName;  // under which the widths are kept that the user gives the columns; none: they aren't
    const std::vector<THeaderSectionInfo>& HeaderInfos() const { return m_infos; }
    QStringList GetFilterTexts() const;
    void SetFilterTexts(const QStringList& texts);  // only shown
    TEditFelder GetSortFields() const;
    QString GetDataLanguage() const;
    void SetFormattedDisplay(bool isFormatted);  // prices, marks and pictures in place of stored values

    std::function<std::optional<TArvRecord>(const QStringList& keys)> OnLoadRecord;
    // For a screenful of rows; else each is loaded by itself.
    std::function<QList<std::optional<TArvRecord>>(const QList<QStringList>& keys)> OnLoadRecords;
    std::function<bool(const TEditFeld& column)> OnIsColumnVisible;     // else all are
    std::function<bool(const TEditFeld& column)> OnIsColumnFilterable;  // else none is
    std::function<QString()> OnGetDataLanguage;
    // None leaves the text to the grid. Not asked for fields in several languages.
    std::function<std::optional<QString>(const TArvRecord& record, const THeaderSectionInfo& column)>
        OnGetCellText;
    std::function<void(TNqGridItem& row, int column, QString& text)> OnCellTextNeeded;  // has the last word
    std::function<void(QPainter& painter, const QRect& cell, TNqGridItem& row, int column)> OnDrawItem;

    // Commands. Only those that somebody carries out are offered.
    using TCommand = std::function<void()>;
    using TSearch = std::function<void(const TStuecklistenFelder& columns, const QStringList& filters,
                                       bool isLeftByClick)>;
    void SetOnNew(TCommand run) { SetCommand(*m_new, std::move(run)); }
    void SetNewEnabled(bool isEnabled) { m_new->setEnabled(isEnabled); }
    void SetOnEdit(TCommand run) { SetCommand(*m_edit, std::move(run)); }
    void SetOnDelete(TCommand run) { SetCommand(*m_delete, std::move(run)); }
    void SetOnCreateCopy(TCommand run) { SetCommand(*m_createCopy, std::move(run)); }
    void SetOnCopyRecord(TCommand run) { SetCommand(*m_copyRecord, std::move(run)); }
    void SetOnUsage(TCommand run) { SetCommand(*m_usage, std::move(run)); }
    void SetOnSearchAll(TCommand run) { SetCommand(*m_searchAll, std::move(run)); }
    void SetOnSearchUnused(TCommand run) { SetCommand(*m_searchUnused, std::move(run)); }
    void SetOnSearch(TSearch search);
    void SetOnSort(TCommand tell);  // the grid sorts by itself, and tells afterwards
    void ApplyFilter(bool isLeftByClick = false);
    void TakeBackSearch() { m_isSearchTakenBack = true; }  // by its command: filters and marks stay

    // The toolbar shows the actions of the grid's menu, also those that others have added.
    QMenu& GridMenu() const { return *m_gridMenu; }
    QMenu& HeaderMenu() const { return *m_headerMenu; }
    void UpdateMenu();

    void SetDragAllowed(bool isAllowed);
    std::function<QMimeData*()> OnStartDrag;
    std::function<Qt::DropAction(const QMimeData& data)> OnTargetDrag;  // from other programs
    std::function<void(const QMimeData& data)> OnTargetDrop;

    TNqStringGrid& Grid() const { return *m_grid; }

    void SetActive(bool active) override;
    void RefreshData() override;
    void RefreshTexts() override;

signals:
    void OnEndDrag(QObject* target, const QPoint& place);  // as TNqGridDragAndDrop tells it
    void OnSelectionChanged();
    void OnRecordSelected(const TArvRecord* record);  // whenever the menu is brought up to date

private:
    struct TCacheRec
    {
        TArvRecord record;
        QHash<QString, QString> texts = {};  // by column key and language
        int sortColumn = -1;                 // that the next two are of
        std::optional<TSortValue> sortText = {};
        std::optional<double> sortPrice = {};
    };
    struct TRow  // the row that tells of the limit has none
    {
        QStringList keys;
        int placeInQuery = 0;
        std::shared_ptr<TCacheRec> cache = {};
    };

    void ConnectDragAndDrop();
    void TakeColumns(const TEditFelder& columns);
    TEditFelder Columns() const;
    void BuildHeader();
    void ShowCaptions();
    void AddRows(TArvDbsQuery& query, int limit);
    TCacheRec* GetCache(TNqGridItem& item);
    bool LoadRecordsAround(int row);
    void RemoveVanishedRows();

    void ConnectCells();
    void ForgetPictures();
    QString TextOfCell(TNqGridItem& item, int column);
    QString TextOfField(TCacheRec& cache, const THeaderSectionInfo& info) const;
    QString TextInLanguage(TCacheRec& cache, const THeaderSectionInfo& info) const;
    QString LanguageOf(const THeaderSectionInfo& info) const;
    QString LimitText() const;
    void PaintLimitRow(QPainter& painter, const QRect& cell, const TNqGridItem& item) const;
    QString HintOf(const TNqGridSpot& spot);
    const TCacheRec* PrepareForSorting(TNqGridItem& item, int column);
    int CompareRows(TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order);

    QAction* AddAction(QMenu& menu, const QString& name, const QString& caption, const QString& picture = {});
    void MakeGridMenu();
    void MakeCopyMenu();
    void MakeHeaderMenu();
    void SetCommand(QAction& action, TCommand run);
    void RunCommand(QAction& action);
    void ShowGridMenu(const QPoint& point);
    void ShowHeaderMenu(const QPoint& point);
    void SearchWithoutFilters(QAction& action);
    void SortBy(int column, Qt::SortOrder order);
    void NoteSorting(int column, Qt::SortOrder order);

    TNqStringGrid* m_grid;
    TBar* m_toolbar;
    THeading* m_limitNotice;
    QMenu* m_gridMenu;
    QMenu* m_headerMenu;
    QAction* m_new = nullptr;
    QAction* m_edit = nullptr;
    QAction* m_delete = nullptr;
    QAction* m_createCopy = nullptr;
    QAction* m_copy = nullptr;
    QAction* m_copyRecord = nullptr;
    QAction* m_usage = nullptr;
    QAction* m_searchAll = nullptr;
    QAction* m_searchUnused = nullptr;
    QAction* m_lastSearch = nullptr;
    QAction* m_picturesAsText = nullptr;
    QAction* m_sort = nullptr;
    QHash<QAction*, TCommand> m_commands;
    TSearch m_onSearch;
    TCommand m_onSort;

    std::vector<THeaderSectionInfo> m_infos;
    QStringList m_keyNames;
    QStringList m_lastFilters;
    int m_exceededLimit = 0;
    int m_menuColumn = -1;  // under the mouse when a menu opened; -1: none is open
    bool m_isFormatted = false;
    bool m_isSearchTakenBack = false;
    bool m_hasVanishedRows = false;
    bool m_isKeepingPlace = false;
};
