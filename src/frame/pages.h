// The pages of the main window, as it speaks to them. They stand on higher floors, and page_registry.h makes
// them.
#pragma once

#include "database/places.h"
#include "frame/viewer_form.h"
#include "sql/driver.h"

class QMenuBar;
class QToolBar;

struct TCataloguePageSettings
{
    bool hasTree = true;
    bool showsTree = true;
    bool hasListBelow = false;  // else beside the drawing
    bool hasModuleNavigation = false;
    bool offersItemsOnImage = false;  // "only the parts of this drawing"
    bool showsItemsOnImage = false;
    bool hasPartNotes = true;
    bool hasDrawingNotes = true;
    bool hasListSearch = false;
    bool hasSheetPreview = false;
    bool ordersWholeLists = false;
    bool hasMultiSelection = false;
    QStringList iconOrder;        // names of a row's icons by their places; empty where none is named
    bool hasOrderButton = false;  // instead of the icon
    bool hasInfoButton = false;
    bool hasSmallButtons = false;
    bool hasInfoIcon = true;
    bool hasDocumentButton = false;
    bool hasDocumentLinks = true;
};

enum class TPrintScope : quint8
{
    Drawing,
    Section,  // what is seen of the drawing
    PartsList,
    DrawingAndPartsList,
    AllSheetsAndPartsList
};

struct TPartsListPrintJob
{
    TAssemblyKey assembly;
    TPrintScope scope = TPrintScope::PartsList;
    // The sheet that is shown, by what it is: its place depends on the filter and on the order.
    QString sheetName = {};
    QString drawing = {};
    QString drawingVersion = {};
    std::optional<QRectF> section = {};  // in percent of the drawing's width and height
    bool matchesRowsToSheets = false;    // "only the parts of this drawing"
    QString viewerLanguage = {};
    QString databaseLanguage = {};
};

// TCataloguePage: the tree of assemblies below one root, with drawing and parts list.
class TCataloguePage : public TArvViewerForm
{
    Q_OBJECT

public:
    using TArvViewerForm::TArvViewerForm;

    virtual void ApplySettings(const TCataloguePageSettings& settings) = 0;
    virtual void SetAutoPreview(bool isOn) = 0;
    virtual void SetUpdateMarks(bool isOn) = 0;

    virtual void SetRoot(const TAssemblyKey& root) = 0;
    virtual TAssemblyKey GetRoot() const = 0;
    virtual TAssemblyKey GetShownAssembly() const = 0;
    virtual bool IsAssemblyReachable(const TAssemblyKey& assembly) const = 0;

    // The first one begins with the overview of the sheets, where the user wants that.
    virtual void ShowAssemblyInTreeAndList(const TAssemblyKey& assembly) = 0;
    virtual void ShowAssembly(const TAssemblyKey& assembly, int sheet) = 0;
    // SelectPosition and SelectPartByMaterial then find it loaded. The part may be missing.
    virtual void ShowAssemblyOf(const TPositionKey& position) = 0;
    // An assembly that is open already keeps its sheet, but not what was selected before.
    virtual void ShowAssemblyWith(const TAssemblyKey& assembly, const TMaterialKey& part) = 0;
    virtual void ShowAssemblyAlongPath(const TAssemblyPath& path) = 0;
    // False, and nothing changes, when the assembly has no such row or sheet.
    virtual bool SelectPosition(const QString& runningNumber) = 0;  // and gives it the keyboard
    virtual bool SelectPartByMaterial(const TMaterialKey& material) = 0;
    virtual bool SelectPartByNumber(const QString& typed) = 0;  // or order number, however it is written
    virtual bool ShowSheetByIndexText(const QString& index) = 0;

    virtual int SheetCount() const = 0;
    bool HasSheets() const { return SheetCount() > 0; }
    virtual bool IsPreviewMode() const = 0;  // the overview stands in place of the drawing
    virtual bool CanPrint() const = 0;       // anything at all
    virtual bool CanPrintSection() const = 0;
    virtual void PrintCurrent(TPrintScope scope) = 0;

    virtual void RecolourRows() = 0;  // the search has other hits
    virtual void RefreshNoteMarks() = 0;
    virtual void RefreshTree() = 0;  // reads it anew; the user stays where he is
    virtual void ReloadRows() = 0;   // the same for the parts list
};

// TDocumentPage: the tree of chapters below one root, with the document.
class TDocumentPage : public TArvViewerForm
{
    Q_OBJECT

public:
    using TArvViewerForm::TArvViewerForm;

    virtual void SetShowUpdateMarks(bool isOn) = 0;
    virtual void SetRootDocument(const TDocumentKey& root) = 0;
    virtual TDocumentKey GetRootDocument() const = 0;
    virtual void LoadTree() = 0;
    virtual void RefreshNoteMarks() = 0;

    // Whether a chapter below the root shows the document, or is the chapter
    virtual bool HasDocument(const TDocumentKey& document) const = 0;
    virtual bool HasChapter(const TDocumentKey& chapter) const = 0;
    virtual void SelectDocumentChapter(const TDocumentKey& document) = 0;
    virtual void GotoChapter(const TDocumentKey& chapter, const QString& position) = 0;  // which may be empty
    virtual void GoToPosition(const QString& position) = 0;
    virtual void SearchInDocument(const QString& word) = 0;

    virtual std::optional<TRelInfoDocument> GetShownChapter() const { return {}; }
    virtual bool CanPrint() const = 0;  // a document is shown, and no plug-in forbids it
    virtual void Print() = 0;
};

struct TDocumentHit
{
    TDocumentKey document;
    QString text;  // that was looked for
};

// TSearchPage: finds parts and documents. When the user chooses a hit, it asks its host to show that.
class TSearchPage : public TArvViewerForm
{
    Q_OBJECT

public:
    using TArvViewerForm::TArvViewerForm;

    virtual void SetPartSearchVisible(bool isVisible) = 0;
    virtual void SetDocumentSearchVisible(bool isVisible) = 0;
    virtual void SetCombinedSearchVisible(bool isVisible) = 0;
    virtual void SetFullTextAtStart(bool isOn) = 0;
    virtual void SetSearchHistory(bool isOn) = 0;
    virtual void AttachQuickSearch(QToolBar* bar) = 0;  // none takes the field out again
    virtual void QuickSearchFor(const QString& word) = 0;

    virtual void SetSearchAssembly(const TAssemblyKey& scope) = 0;
    virtual void SetSearchDocument(const TDocumentKey& scope) = 0;

    virtual std::optional<TPositionKey> GetSelectedPart() const = 0;
    virtual std::optional<TAssemblyKey> GetSelectedAssembly() const = 0;  // below which that was looked for
    virtual std::optional<TDocumentHit> GetSelectedDocumentHit() const = 0;
    virtual void ClearSearches() = 0;
    virtual void StoreState() = 0;
};

// TBasketAddition: a part on its way into the basket.
struct TBasketAddition
{
    TPositionKey position;
    bool resolvesHistory = true;  // offers the part's successors
    bool asksUser = true;         // for the quantity and the other fields of an order
    QString quantity = "0";       // none: that of the parts list
    TMaterialKey material = {};   // none: that of the position
    TMaterialKey shown = {};      // what the user has seen at the position
};

// From records of KATALOG, as plug-ins and part histories hand them over
QList<TBasketAddition> AdditionsOf(const TArvRecords& positions, bool resolvesHistory);
// What the user has picked in a list, in the quantity of the parts list
QList<TBasketAddition> PickedParts(const TArvRecords& positions);
// An update may have numbered the positions anew since the list was made. False when a part has left its
// assembly.
bool FollowPickedParts(TArvDbs& dbs, QList<TBasketAddition>& parts);
void TellNotOrderable(const QStringList& parts);  // those that the user has chosen in vain, if any
QStringList NumbersOf(const QList<TBasketAddition>& parts);
[[noreturn]] void FailToAdd(const QStringList& parts, const TConnectionCut& reason);

// What add() returns. Its error names the parts when the server is away: the user goes on with the next one,
// and would miss them only when the order arrives. Behind its storing, add() reads nothing.
template <typename TAdd>
auto NamePartsIfCut(const QStringList& parts, const TAdd& add)
{
    try {
        return add();
    } catch (const TConnectionCut& reason) {
        FailToAdd(parts, reason);
    }
}

// TFormBestell: the basket page, which is the order list or the quotation system.
class TFormBestell : public TArvViewerForm
{
    Q_OBJECT

public:
    using TArvViewerForm::TArvViewerForm;

    // The main window asks its basket page, so these must not ask their owner.
    TArvDbs& GetQuotationDbs() const override = 0;
    bool IsQuotationSystem() const override = 0;

    virtual bool IsBasketPending() const = 0;  // the page has to be seen when something is added
    virtual bool AddToBasket(const QList<TBasketAddition>& parts) = 0;  // false: nothing was added
    virtual bool HasBaskets() const = 0;
    virtual bool CanPrint() const { return HasBaskets(); }
    virtual void PrintBasket() = 0;
    virtual void ReadBasketAgain() {}            // a plug-in has changed it
    virtual void ShowCurrentBasket() {}          // the main window has chosen another
    virtual bool MayClose() { return true; }     // false: something isn't stored, and the user wants to stay
    virtual void AddMainMenuItems(QMenuBar&) {}  // they belong to the page, and go with it
};

// TRelatedInfoWindow: tells what else is known about a part, a drawing or a document.
class TRelatedInfoWindow : public TArvForm
{
    Q_OBJECT

public:
    using TArvForm::TArvForm;

    virtual void SetRequest(const TRelInfoData& request) = 0;
    virtual void Refresh() = 0;
};

// TPageHost: what pages ask of the main window. Of several pages, the first one that can do it does it.
class TPageHost
{
public:
    // What isn't there has no button.
    virtual bool HasBasket() const = 0;
    virtual bool HasRelatedInfo() const = 0;
    // The subject is one of frame_keys.h. Without a page: any of those with common information.
    virtual bool IsRelatedInfoPageVisible(const QString& /*subject*/, const QString& /*page*/ = {}) const
    {
        return HasRelatedInfo();
    }
    virtual bool HasDocumentLinks() const { return HasRelatedInfo(); }
    // Opens the document of a position or an assembly. False when it has none, or several.
    virtual bool ShowDocumentLinks(TArvForm& /*asker*/, const TRelInfoPart&) { return false; }
    virtual bool CanPrintPartsLists() const { return false; }
    virtual void PrintAssemblyPartsList(TArvForm& /*asker*/, const TPartsListPrintJob&) {}

    virtual bool IsAssemblyInCataloguePage(const TAssemblyKey& assembly) const = 0;
    virtual QString NameCataloguePages() const { return {}; }  // empty when one has the whole catalogue
    virtual void KeepPlace() {}  // "Back" leads there: call it before a page goes on
    // Goes back to the last of the asking page's places that is meant. False when there is none.
    virtual bool ReturnToPlace(const std::function<bool(const std::any& data)>& /*isMeant*/) { return false; }
    virtual void ShowCatalogueRow(const TPositionKey& position) = 0;
    virtual void ShowAssemblyPath(const TAssemblyPath& path, const QString& runningNumber) = 0;
    virtual void ShowAssemblySheet(const TAssemblyKey& assembly, int sheet) = 0;
    virtual void RefreshCataloguePages() = 0;
    virtual void RefreshViews(bool withRows = false) = 0;  // soon: a plug-in has changed what they show
    virtual void RefreshNoteMarks() = 0;                   // soon

    virtual bool IsChapterInDocumentPage(const TDocumentKey& document) const = 0;
    virtual void ShowDocumentFromRelatedInfo(const TDocumentKey& document, const QString& position) = 0;

    virtual void ShowSearchPage() = 0;
    // As if it had been typed there, but a number that the parts list in view has is selected in it.
    virtual void QuickSearchFor(const QString& /*word*/) {}
    virtual void ShowSelectedPartHit() = 0;
    virtual void ShowSelectedDocumentHit() = 0;
    virtual bool IsSelectedSearchPart(const TPositionKey& position) const = 0;
    // The next two questions show a dialog, and the answer is empty when the user cancels. The chosen parts
    // have K_MATNR and K_MVER.
    virtual std::optional<TAssemblyKey> SelectAssembly(TArvForm& /*asker*/, const TAssemblyKey& /*root*/,
                                                       const TAssemblyKey& /*current*/)
    {
        return {};
    }
    virtual TArvRecords ChooseHistoryParts(TArvForm& /*asker*/, const TMaterialKey& /*material*/,
                                           bool /*older*/)
    {
        return {};
    }

    virtual bool AddToBasket(const QList<TBasketAddition>& parts) = 0;  // false: nothing was added

    // A link command is a text with tabs between its fields; link_command.h tells them.
    virtual bool RunLinkCommand(const QString& command, bool checkOnly) = 0;
    virtual void QueueLinkCommand(const QString& command) = 0;  // runs when the program is at rest
    virtual void QueueAcrobatLink(const QString& command) = 0;  // line breaks stand for the tabs

protected:
    ~TPageHost() = default;
};
