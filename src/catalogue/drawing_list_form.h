// TFormZeichnungStueckliste, the drawing with its parts list: it lays the two out and keeps them in step. It
// knows no table of the catalogue; its owner fills Model() and answers the signals.
#pragma once

#include "catalogue/parts_list_model.h"
#include "frame/arv_form.h"
#include "pictures/hotspots.h"

class QBoxLayout;
class QMenu;
class QPushButton;
class QTimer;
class QToolBar;
class TBar;
class TEmptyNotice;
class TFormBaseImageViewer;
class TFormPreview;
class TLogo;
class TNqImgViewer;
class TNqStringGrid;
class TSplitter;
struct TNqCellStyle;

// Where the mouse is in the list.
struct TPartsListSpot
{
    int row = -1;  // beside the rows
    int column = -1;
    int icon = -1;      // which of the row's icons
    QPoint point = {};  // in the grid's viewport
};

// Implemented in a file a duty: drawing_list_form.cpp (layout and buttons), drawing_list_form_grid.cpp,
// drawing_list_form_drawing.cpp.
class TFormZeichnungStueckliste : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormZeichnungStueckliste(TNqForm* owner = nullptr);
    TFormZeichnungStueckliste(const TArvSession& session, TNqForm* owner);
    ~TFormZeichnungStueckliste() override;

    TPartsListModel& Model() { return m_model; }
    const TPartsListModel& Model() const { return m_model; }
    TNqStringGrid& GridListe() const { return *m_grid; }  // its row i shows the model's row i
    TFormPreview& Preview() const { return *m_preview; }
    TFormBaseImageViewer& Viewer() const { return *m_viewer; }
    TNqImgViewer& ImageViewer() const;
    QWidget& DrawingPanel() const;  // the drawing or the overview, without the tools above

    // Layout
    bool IsPartsListRight() const { return m_isPartsListRight; }
    void SetPartsListRight(bool isRight);  // else below; the user's settings remember it
    bool IsDrawingVisible() const;
    void SetDrawingVisible(bool isVisible);
    bool IsPreviewMode() const { return m_isPreviewMode; }
    void SetPreviewMode(bool isOn);  // the overview of the sheets stands in place of the drawing
    void ApplyLayout();
    void WidenStrip();  // the drawing gets its usual share when it is too narrow to show a part
    // The owner's tools: at the left above the drawing, whose own stand at the right; and above the list.
    void AddSheetAction(QAction* action);
    void AddListAction(QAction* action);

    // What can be done with a part. A function that is enabled shows as a button, or as an icon in the rows.
    void SetOrderEnabled(bool isOn) { SetFunction(m_order.isEnabled, isOn); }
    void SetDocumentsEnabled(bool isOn) { SetFunction(m_documents.isEnabled, isOn); }
    void SetRelatedInfoEnabled(bool isOn) { SetFunction(m_relatedInfo.isEnabled, isOn); }
    void SetOrderButtonShown(bool isOn) { SetFunction(m_order.isShown, isOn); }
    void SetDocumentsButtonShown(bool isOn) { SetFunction(m_documents.isShown, isOn); }
    void SetRelatedInfoButtonShown(bool isOn) { SetFunction(m_relatedInfo.isShown, isOn); }
    void SetSmallButtons(bool isOn) { SetFunction(m_hasSmallButtons, isOn); }
    void HideButtonPanel(bool isHidden) { SetFunction(m_isButtonPanelHidden, isHidden); }
    bool IsOrderEnabled() const { return m_order.isEnabled; }
    bool IsDocumentsEnabled() const { return m_documents.isEnabled; }
    bool IsRelatedInfoEnabled() const { return m_relatedInfo.isEnabled; }
    bool IsOrderButtonShown() const { return m_order.isShown; }
    bool IsDocumentsButtonShown() const { return m_documents.isShown; }
    bool IsRelatedInfoButtonShown() const { return m_relatedInfo.isShown; }
    bool ButtonPanelHidden() const;
    void EnableDocumentsButton(bool hasDocuments);  // the assembly
    bool CanOrder() const;
    void UpdateButtons();  // and the marks in the drawing

    void SetLogo(const QPixmap& logo) override;
    void RefreshData() override;

    // Progress, for the owner's status bar
    void SetProgressTotal(int total) { m_progressTotal = std::max(1, total); }
    void StartProgress() { ReportProgress(0); }
    void ReportProgress(int position) { ShowProgressPosition(position, m_progressTotal); }
    void EndProgress() { ShowProgressPosition(-1, -1); }

    // From the model to the grid
    void ApplyColumns();  // captions, widths and kinds
    void FillGrid();      // sorts the rows; those that were selected stay so
    void ApplyRowStyles();
    void SortByColumn(int column);
    void RefreshHeaderCaptions(bool refill);
    void UpdateIconColumnWidth(int row);  // when the row has got its icons
    int CharWidth() const;
    void BeginGridUpdate();
    void EndGridUpdate();
    void Reset();
    bool ColumnWidthsChanged = false;  // by the user; whoever saves them clears it

    // Selection. Rows that are missing are not selected, and not in view.
    int SelectedRow() const;  // of several, the one with the focus; -1: none
    TStueckRow* SelectedRowObject();
    QList<int> SelectedRows() const;
    void SelectRow(int row);  // -1: none
    void AddToSelection(const QSet<QString>& runningNumbers);
    bool IsMultiSelection() const { return SelectedRows().size() > 1; }
    bool IsRowSelected(int row) const;
    bool IsRowInView(int row) const;
    void MakeRowVisible(int row);
    void ShowFirstSelectedRow();
    void FocusGrid();
    int IconAtPosition(int row, int x) const;  // -1: none
    // A pattern for each visible field
    bool FindFirst(const QStringList& patterns) { return Find(patterns, 0); }
    bool FindNext(const QStringList& patterns) { return Find(patterns, SelectedRow() + 1); }
    bool HasRowWith(const QStringList& patterns) const { return FindRow(patterns, 0) >= 0; }
    // Asked at a double click on the icons. True: the row is not to be activated.
    std::function<bool(TStueckRow& row)> OnRowDblClickQuery;

    // The drawing. Without a name or a stream there is none.
    void LoadDrawingFile(const QString& fileName);
    void LoadDrawingStream(QIODevice* stream, const QString& fileType, const QString& name = {});
    void ShowLoadingPanel();
    void HideLoadingPanel();
    int GetZoom() const;
    void SetZoom(int zoom);
    QPoint GetDrawingScroll() const;
    void SetDrawingScroll(const QPoint& point);
    void ShowDetailWindow(bool visible);
    void SetExternalToolbar(QToolBar* toolbar, QAction* after = nullptr);  // none: back above the drawing
    void AttachDrawingMenu(QMenu& menu, int position);
    void ShowDrawingNoteMark(bool show);
    void AddPluginButton(const QIcon& picture, const QString& hint, int tag);
    void HidePluginButtons();
    int CurrentSheet() const { return m_currentSheet; }
    void SetCurrentSheet(int sheet) { m_currentSheet = sheet; }

    // Hotspots
    int AddHotspotFromLink(const TArvRecord& link, const QString& hint, const QColor& color, TLinkStyle style,
                           const QColor& selectedColor, TLinkStyle selectedStyle);  // a row of LINKS
    void ClearHotspots();
    int HotspotCountForKey(const QString& key) const;
    QString GetSelectedHotspotKey() const { return m_model.GetRowHotspotKey(SelectedRow()); }
    QString GetSelectedSheetId() const { return m_model.GetRowSheetId(SelectedRow()); }
    void SyncHotspotsToSelection();
    void ShowSelectedRowInDrawing();
    bool HasSelectedHotspotIn(const QRect& onScreen) const;

signals:
    void CurrentRowChanged();  // whenever the marks are set while a row is selected
    void SelectionChanged();   // not when nothing is selected afterwards
    void StateChanged();       // after UpdateButtons
    void RowFound(int row);    // which may be hidden, since it is on another sheet
    void OrderClicked();
    void DocumentsClicked();
    void RelatedInfoClicked();
    void RowActivated(const TGearLink* link);  // the selected row; with the hotspot, if that was the way
    void HotspotClickedNoRow(const TGearLink& link);
    void HotspotDblClickedNoRow(const TGearLink& link);
    void CellClicked(const TPartsListSpot& spot);
    void CellShiftClicked(const TPartsListSpot& spot);
    void GridMouseMoved(const TPartsListSpot& spot);
    void ItemHintWanted(const TPartsListSpot& spot);  // the mouse rests on a row
    void NumberNotFound(const QString& typed);
    void PreviewDblClicked(int entry);
    void DrawingLoaded();  // only one that loads in the background
    void DrawingNoteClicked();
    void DrawingPluginButtonClicked(int tag);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TFunction
    {
        bool isEnabled = true;
        bool isShown = false;  // as a button
        QPushButton* button = nullptr;
    };

    void MakeControls();
    void MakeDrawingPanel();
    QWidget* MakeListPanel();
    void MakeButtonPanel();
    void MakeGrid();
    void SetFunction(bool& flag, bool isOn);
    void LayoutButtonPanel();
    const QString& ShareKey() const;
    void ApplySplitRatio();
    void StoreSplitRatio();

    bool IsInGrid(int row) const;
    void StyleCell(int row, int column, TNqCellStyle& style) const;
    void ShowSortMark();
    void RestoreSelection(const QSet<const TStueckRow*>& selected, const TStueckRow* focused);
    int FindRow(const QStringList& patterns, int start) const;
    bool Find(const QStringList& patterns, int start);
    TPartsListSpot SpotAt(const QPoint& point) const;
    void FollowSelection();
    void FollowMouse(const QEvent& event);
    void TellClickLater(Qt::KeyboardModifiers modifiers);
    void ActivateLater(int column);

    void PickHotspot(const TGearLink* link, bool isDouble);
    void PickForMenu(const TGearLink* link);

    TPartsListModel m_model;
    TSplitter* m_splitter = nullptr;
    QWidget* m_drawingPanel = nullptr;
    TBar* m_drawingBar = nullptr;
    TFormBaseImageViewer* m_viewer = nullptr;
    TFormPreview* m_preview = nullptr;
    QLabel* m_loadingPanel = nullptr;
    QBoxLayout* m_listLayout = nullptr;
    QBoxLayout* m_listHead = nullptr;
    TBar* m_listBar = nullptr;
    TNqStringGrid* m_grid = nullptr;
    TEmptyNotice* m_emptyNotice = nullptr;
    QWidget* m_buttonLine = nullptr;
    QWidget* m_buttonPanel = nullptr;
    TLogo* m_logo = nullptr;
    QTimer* m_itemHintTimer = nullptr;
    QAction* m_drawingBarGap = nullptr;  // between the owner's tools and the drawing's

    TFunction m_order;
    TFunction m_documents = {.isEnabled = false};
    TFunction m_relatedInfo;
    bool m_hasSmallButtons = false;
    bool m_isButtonPanelHidden = false;
    bool m_isPartsListRight = false;
    bool m_isPreviewMode = false;
    int m_currentSheet = 0;
    int m_progressTotal = 1;
    int m_gridLocks = 0;
    QSet<int> m_namingColumns;  // a part's number and name
    QPoint m_mouse;             // where it was last seen in the grid
    struct TClick
    {
        int number = 0;
        TPositionKey position = {};
        int icon = -1;
    } m_lastClick;
    bool m_isSecondClick = false;  // of a double click
    int m_rowPickedInDrawing = -1;
};
