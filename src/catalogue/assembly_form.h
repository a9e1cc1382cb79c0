// TFormStdStueckListe, the assembly form: one assembly with its name, its sheets and its parts list, and the
// ways from it to others.
#pragma once

#include "catalogue/assembly_commands.h"
#include "catalogue/assembly_trail.h"
#include "catalogue/parts_list_form.h"
#include "catalogue/sheets.h"
#include "frame/pages.h"

#include <QTimer>

class QMenu;
class TBar;
class TFlyer;
class THeading;
struct TItemInfoSubject;
struct TPartsListSpot;
struct TZeichnungsFormHistory;

struct TShowOptions
{
    int sheet = 0;
    bool preview = false;     // the overview, where there are several sheets and the catalogue has it
    bool reloadRows = false;  // even those of the assembly that is shown already
    bool addToPath = true;    // else the path is cut back to the assembly
    // The row to select, by one of these or both (FindRow). Its sheet comes first, or the overview.
    QString runningNumber = {};
    TMaterialKey part = {};
    bool keepsSheet = false;  // "sheet" comes even when it doesn't show the row
    QString sheetName = {};   // goes before "sheet": when the display filter hides one, the others count anew
};

// Implemented in a file a duty: assembly_form.cpp (assemblies and their path), assembly_form_sheets.cpp,
// assembly_form_history.cpp, assembly_form_bars.cpp (bars and menus), assembly_form_commands.cpp,
// assembly_form_ordering.cpp, assembly_form_icons.cpp (the mouse over the rows), assembly_form_plugins.cpp.
class TFormStdStueckListe : public TArvStueckListForm
{
    Q_OBJECT

public:
    TFormStdStueckListe(TArvForm& owner, TPageHost& host);

    TPageHost& Host() const { return m_host; }
    QAction& Action(TAssemblyCommand command) const { return *m_actions[command]; }

    // Settings. The first sets all that it names, and leaves out what the host lacks.
    void ApplySettings(const TCataloguePageSettings& settings);
    bool AutoPreview = false;  // an assembly with several sheets begins with their overview
    void SetAllowSheetPreview(bool isOn) { SetFeature(m_offers.preview, isOn); }
    void SetSearchMenuVisible(bool isOn) { SetFeature(m_offers.search, isOn); }
    void SetShowTreeButtonVisible(bool isOn) { SetFeature(m_offers.tree, isOn); }
    void SetModuleButtonsVisible(bool isOn) { SetFeature(m_offers.moduleSteps, isOn); }
    void SetItemsOnImageAllowed(bool isOn) { SetFeature(m_offers.itemsOnImage, isOn); }
    void SetItemsOnImageDown(bool isDown);
    void SetShowTreeDown(bool isDown);  // the user's settings remember it
    bool IsShowTreeDown() const;
    void SetOrderEnabled(bool isOn);
    void SetMultiSelect(bool isOn);
    void SetPartsListRight(bool isRight);
    void SetUseDisplayFilter(bool isOn) override;
    void SetNotesEnabled(bool isOn) override;
    const TAssemblyFeatures& Offers() const { return m_offers; }

    // Assemblies
    void SetRootAssembly(const TAssemblyKey& root) { m_trail = {root, {}}; }
    const TAssemblyKey& RootAssembly() const { return m_trail.root; }
    const TAssemblyPath& GetPath() const { return m_trail.path; }
    void ShowAssembly(const TAssemblyKey& assembly, const TShowOptions& options = {});
    void ShowAssemblyAlongPath(const TAssemblyKey& assembly, const TAssemblyPath& path,
                               TShowOptions options = {});
    void SetSelectedPath(const TAssemblyPath& path);  // shows its end; without one, the root
    bool IsAssemblyReachable(const TAssemblyKey& assembly) const;
    void JumpToAssemblyLink(const TGearLink& link);  // through the host, when the program is at rest
    // With findSheet, a sheet that shows the position comes first. False when there is no such row.
    bool SelectPosition(const QString& runningNumber, bool findSheet);
    // Reads the list anew when a colleague has brought an update or another edition, and this number belongs
    // to another part now.
    void FollowNumbering(const QString& runningNumber);
    void ReloadRows(bool mayBeRenumbered = true);  // the user stays where he is
    bool IsNumberCurrent(const QString& runningNumber) const;
    bool SelectPartByMaterial(const TMaterialKey& material, bool findSheet);
    QString FindNumber(const QString& typed) const;  // the position whose part has it; or empty

    std::function<bool(bool forward)> OnCanModuleStep;
    // A hotspot without a row was double-clicked. Without this, one that names an assembly leads there.
    std::function<void(const TGearLink& link)> OnLinkClick;
    // After a command has copied it
    std::function<void()> OnCopyCell;
    std::function<void()> OnCopyDrawing;
    std::function<void()> OnCopyAll;

    // Sheets
    int SheetCount() const { return m_sheets.Count(); }
    bool HasSheets() const { return SheetCount() > 0; }
    int CurrentSheetIndex() const;
    const TImageData* CurrentSheet() const { return m_sheets.Find(CurrentSheetIndex()); }
    const TImageData* ChosenSheet() const;  // for printing and the like; in the overview the marked one
    bool IsPreviewMode() const;
    void ShowSheet(int index, bool preview);          // the rows stay as they are sorted and selected
    bool ShowSheetByIndexText(const QString& index);  // false when there is no such sheet
    bool Use3DVariant() const;
    TFoundSheets FindSheetsForRow(int row) const;
    void RecolourRows();

    // Commands
    void UpdateToolbar();
    TVisibleArea GetVisibleDrawingArea() const;
    bool CanPrint() const { return m_offers.printing; }
    bool CanPrintSection() const { return CanPrint() && !IsPreviewMode() && GetVisibleDrawingArea().zoomed; }
    void PrintCurrent(TPrintScope scope);
    // The context is keys::PartRelatedInfo, for the selected row or the assembly, or keys::ImageRelatedInfo.
    void RequestRelatedInfo(const QString& preferredKey, const QString& context, bool wholeAssembly = false);
    void ShowAssemblyDocuments();
    void ShowRowDocuments();  // of the selected one
    void RefreshNoteMarks();

    // Ordering. The first asks where several parts share the callout of the selected row.
    void MenuItemOrderClick();
    void OrderSelectedRows();

    // Plug-ins
    int GetItemInfoPluginCount() const override;
    bool QueryItemInfo(int plugin, int row) const override;
    QIcon GetItemInfoIcon(int plugin, int row) const override;
    void ShowRowItemInfo(int plugin, int row);
    QString GetRowMaterialText(int row) const;

    // What the main window tells
    void SetActive(bool active) override;
    void RefreshData() override;
    void RefreshTexts() override;
    void DisplayFilterChanged(TArvForm& sender) override;
    void SetLogo(const QPixmap& logo) override;
    void FillHistoryEntry(THistoryObject& entry) override;
    bool GoToHistoryEntry(const THistoryObject& entry) override;
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override;

signals:
    void AssemblyShown();  // at the end of every ShowAssembly, also of one that fails
    void ShowTreeToggled();
    void ModuleStep(bool forward);
    void FilterChanged();  // the owner is to show the assembly anew, or another one in its place
    void DrawingLoading(bool isLoading, const QString& fileType);

protected:
    void ApplyLevel(const QString& levelName) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void ConnectGrid();
    void LoadAssembly(TAssemblyKey assembly, const TShowOptions& options);
    void ReadRowsWithHeader();
    void FindDocuments();
    void ClearContents();
    void ShowWhenDatabaseAnswers();
    void OpenAssembly(const TAssemblyKey& assembly, bool addToPath);  // as the user's steps do
    void GridRowActivated();
    void GridLinkClicked(const TGearLink& link);
    int FindPosition(const QString& runningNumber) const;  // its row; -1: none
    // That row, unless another part has the number now. Then the first one of this part, if there is any.
    int FindRow(const QString& runningNumber, const TMaterialKey& part) const;
    bool IsAssemblyShown() const { return !Assembly().IsEmpty(); }
    TZeichnungsFormHistory GetPlace() const;
    void GoToPlace(const TZeichnungsFormHistory& place, bool reloadRows);

    void SetSheetCaption(const QString& caption);
    bool LoadDrawing(const TImageData& sheet);  // false: it is still loading
    void FillPreview();
    void DrawingLoaded();
    void LoadSheetHotspots();
    void UpdateDrawingNoteMark();
    void FollowDrawing(bool hasHotspots);
    void ApplyItemsOnImage();
    bool IsAskedFor(const TStueckRow& row) const
    {
        return !m_askedFor.isEmpty() && row.position.runningNumber == m_askedFor;
    }
    void MarkSheetsOfSelection();
    bool OffersChoice(const TFoundSheets& found) const;
    void ShowSheetOfRow(int row, bool mayPreview);
    TRowPlace PlaceOfRow(int row) const;

    void MakeActions();
    QList<QAction*> Actions(std::initializer_list<TAssemblyCommand> commands) const;
    TBar* MakeHeadingLine();
    void MakeMenus();
    void ConnectActions();
    void SetFeature(bool& feature, bool isOn);
    void UpdateOffersOfHost();
    TAssemblySituation GetSituation() const;

    void OrderPositions(QList<int> rows);  // and tells which of them can't be
    void SearchStueliClick();
    void FocusPartInDrawing();
    void ShowDocuments(const TRelInfoPart& part);
    TRelInfoPart PartOfRow(int row) const;
    TRelInfoPart PartOfAssembly() const;

    void ConnectRowIcons();
    void GridCellClick(const TPartsListSpot& spot);
    void GridCellShiftClick(const TPartsListSpot& spot);
    void GridMouseMove(const TPartsListSpot& spot);
    QString GridCellHint(const TPartsListSpot& spot) const;
    void ShowRowHint(const TPartsListSpot& spot);
    void PlaceFlyer(const QPoint& mouse);
    void HideRowHint();

    TItemInfoSubject SubjectOfRow(int row) const;
    std::optional<TItemInfoSubject> SubjectOfDrawing() const;
    void ShowDrawingPluginButtons();
    void DrawingPluginButtonClicked(int plugin);

    TPageHost& m_host;
    TAssemblyFeatures m_offers;
    TAssemblyTrail m_trail;
    TImageDataList m_sheets;
    TDrawingKey m_drawing;    // the variant that is loaded
    TMaterialKey m_material;  // of the assembly itself
    bool m_hasDocuments = false;
    bool m_hasRows = false;  // those of this assembly: reading them may fail
    bool m_isBusy = false;
    QTimer m_retry;              // while the database could not be read
    QString m_askedFor;          // the position that shows on this sheet, even if it isn't there
    bool m_hasFollowed = false;  // the list, the drawing that is being shown
    bool m_hasHotspots = false;  // a drawing is there to tell which rows are on the sheet

    QMap<TAssemblyCommand, QAction*> m_actions;
    THeading* m_heading = nullptr;
    QLabel* m_filterState = nullptr;
    QAction* m_filterStatePlace = nullptr;
    TFlyer* m_flyer = nullptr;
    int m_flyerRow = -1;
    QPoint m_mouse;       // in the grid's viewport
    QPoint m_popupPoint;  // where the list's menu has opened, on the screen
};
