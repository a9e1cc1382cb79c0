// TFormStdBestell: the page with the user's order lists.
#pragma once

#include "frame/pages.h"
#include "orders/order_store.h"
#include "orders/order_texts.h"

#include <QDeadlineTimer>
#include <QTimer>

class QBoxLayout;
class QComboBox;
class QPushButton;
class QStackedWidget;
class QTabBar;
class TEmptyNotice;
class TNqStringGrid;
class TOrderAddressSheet;
class TOrderDetailsSheet;
struct TCatalogueNews;
struct TListHere;
struct TPageRegistry;
struct TTypedPart;

void RegisterOrderList(TPageRegistry& pages);

// An order list as it is printed, exported or sent. What is new in it, such as today's prices, is stored once
// it has gone out: the user may still close the preview, or cancel.
struct TOutgoingList
{
    TOrderList stored = {};  // that it was made of
    TOrderList list = {};
    std::optional<TArvBestAdress> recipient = {};  // as the catalogue has it today
    QList<TLineChange> changes = {};
    bool isNoted = false;  // else the stored list stays as it is
};

// The page stores a position before it shows it, and the typed head of an order in the next pause and before
// any command. While storing fails, the typed text stays on the screen with the reason, and is tried again.
//
// Implemented in a file a duty: order_page.cpp, order_page_lists.cpp, order_page_positions.cpp,
// order_page_entry.cpp, order_page_before_output.cpp, order_page_output.cpp, order_page_plugins.cpp.
class TFormStdBestell : public TFormBestell
{
    Q_OBJECT

public:
    TFormStdBestell(TArvForm& owner, TPageHost& host);
    ~TFormStdBestell() override;

    TArvDbs& GetQuotationDbs() const override { return GetDbs(); }
    bool IsQuotationSystem() const override { return false; }
    bool IsBasketPending() const override { return false; }
    bool AddToBasket(const QList<TBasketAddition>& additions) override;
    bool HasBaskets() const override { return !m_order.lines.isEmpty(); }
    bool CanPrint() const override;
    void PrintBasket() override;
    void ReadBasketAgain() override;
    void ShowCurrentBasket() override;
    bool MayClose() override;

    void SetActive(bool active) override;
    void DatabaseChanged(TArvDbs& dbs, bool& continueToChildren) override;
    const TOrderList& Order() const { return m_order; }  // the list that is shown

protected:
    void RefreshTexts() override;
    void resizeEvent(QResizeEvent* event) override;

private:
    enum TSheet
    {
        PositionsSheet,
        DetailsSheet,
        AddressSheet
    };
    enum TButtonCode  // as plug-ins know them
    {
        EditLine = 200,
        DeleteLine = 201,
        NewLine = 203,
        NewList = 300,
        DeleteList = 301,
        PrintList = 302,
        ExportList = 303,
        MailList = 304,
        ImportList = 305
    };

    // The page
    void AddButton(QBoxLayout& row, TButtonCode code, const QString& name, const QString& caption,
                   const QString& hint, void (TFormStdBestell::*command)());
    void Run(void (TFormStdBestell::*command)());
    QWidget* MakeListBar();
    QLayout* MakeSheetBar();
    QWidget* MakeOutputBar();
    void ShowSheet(int sheet);
    void FocusSheet();
    void UpdateButtons();
    bool IsOffered(TButtonCode code) const;
    void Load(const QString& id);  // the newest list when there is no such one
    void Show(const QList<TOrderList>& heads, const TOrderList& order);
    // False when another viewer has deleted the list. The user knows it then, and another one shows.
    bool Reload();
    void SwitchTo(const QString& id);
    void FollowOtherViewers();
    void NoteTyped(const QString& field, const QString& before, const QString& value);
    void StoreTyped();
    bool TryToStoreTyped();
    bool MayLoseTyped() const;
    void StoreInPause();
    bool MayCut(const TOrderList& order) const;
    static void TellChangedMeanwhile();
    static void TellGoneOutMeanwhile();

    // The choice of a list
    QString NameOf(const TOrderList& order) const;  // no other list has it
    // Its name, with a tick when it is ordered, and question marks when nobody here knows that
    QString ChoiceOf(const TOrderList& order) const;
    QString DescribeSent(const TOrderList& order) const;
    QString DescribeList(const TOrderList& order) const;  // as the user chooses where parts go
    void ShowLists();
    void ChooseList(int index);
    void AddList();
    void OrderAgain();  // leaves the list as it went out, and goes on with a new one of the same parts
    void RemoveList();

    // Positions
    QWidget* MakePositionsSheet();
    void ShowLines();
    void ShowLineMenu(const QPoint& point);
    QList<TOrderLine> SelectedLines() const;
    void SelectAgain(const QList<TOrderLine>& lines);
    bool ChooseListForParts();  // false when the user cancels
    void DropUnstoredList();    // that was begun for a part which didn't come
    bool ReloadForParts();
    bool MayChangeSentList();
    QString DescribeAdded(const TLineChange& change) const;
    bool AddParts(const QList<TBasketAddition>& additions, const TOrderValues& typed,
                  const QString& otherVersions = {});
    bool StoreLines(const TOrderList& order, QList<TLineChange> changes);
    void ShowStored(const TLineChange& change);
    void DeleteSelectedLines();

    // Lines that the user types or edits
    struct TAskedLine;
    int FindListNamed(const TOrderLine& typed) const;
    std::optional<TOrderLine> FindMarkedLine() const;
    // The change as the user wants it; none when he cancels.
    std::optional<TLineChange> AskAndStore(const QString& caption, const TLineChange& change,
                                           const QString& missingKey = {});
    std::optional<TTypedPart> FindInCatalogue(const TOrderLine& typed) const;
    bool FindWhatIsMeant(TAskedLine& asked, const TOrderLine& line, bool endsAtNumber, bool mayAsk);
    bool AskAboutMarked(TAskedLine& asked, const TOrderLine& typed);
    bool StoreAnswer(TAskedLine& asked, const TOrderLine& line);
    void ShowAnswer(const TAskedLine& asked);
    bool ReloadForEntry();
    void TypeLine();
    bool IsKnownNumber(const QString& typed) const;
    void AddNumber(const QString& typed);
    void EditSelectedLine();

    // Print, files and mail
    std::optional<TOutgoingList> PrepareOutput(TButtonCode way);
    bool MayGoOutAgain(TButtonCode way);
    bool RenewRecipient(TOutgoingList& out);
    bool RenewLines(TOutgoingList& out);
    TOrderList Renewed(const TOutgoingList& out) const;
    bool StoreRenewed(TOutgoingList& out);
    bool FillMandatoryFields(TOutgoingList& out);
    bool MayGoOutByPlugins(TOutgoingList& out, TButtonCode way);
    // All changes that bring the list up to date. None when the user cancels the choice of successors.
    std::optional<QList<TLineChange>> ChooseSuccessors(const TOrderList& order, const TCatalogueNews& news);
    std::optional<bool> AskWhetherCopy(TButtonCode way) const;
    std::optional<bool> AskWhetherCopyOfOld(TButtonCode way) const;
    bool ConfirmSending(const QString& question);
    void NoteRenewed(const TOrderValues& before, const TOrderValues& now);
    void NoteSent(TOutgoingList& out, const QString& mark);
    void TellGoneOut(const TOrderList& order, const QString& text = {});
    void TakeBackSent(const TOrderList& order, const QString& mark);  // the mail has failed
    void Export();
    bool MayImport(const TOrderList& order, const QString& file) const;
    bool MayImportBeside(const TListHere& here, const TOrderList& order, const QString& file) const;
    void Import();
    void Mail();

    // Plug-ins
    void AddPluginButtons(QBoxLayout& row);
    void ShowPluginCaptions();
    bool WantsStoredList(int plugin) const;  // before its button is clicked
    void UpdatePluginButtons();
    void PluginButtonClicked(int plugin);
    QStringList PluginAttachments() const;
    QString PluginTextOr(const QString& key, const QString& ownText) const;

    TPageHost& m_host;
    TOrderStore m_store;
    TOrderList m_order;
    QList<TOrderList> m_heads;
    TOrderList m_stored;  // by the last change of lines
    // Each is a list's id and SentField. What somebody corrects in a sent list doesn't bring new parts there
    // unasked.
    QString m_continuedList;             // gets new parts all the same
    QString m_correctedList;             // is changed all the same
    QDeadlineTimer m_continuedUntil;     // then the user is asked about new parts again
    QMap<QString, THeadChange> m_typed;  // what isn't stored yet
    QTimer m_storeTimer;
    QTimer m_followTimer;
    QString m_changeMark;
    bool m_isJustOpened = false;

    QMap<TButtonCode, QPushButton*> m_buttons;
    QMap<int, QPushButton*> m_pluginButtons;  // by the numbers of their plug-ins
    QComboBox* m_lists = nullptr;
    QTabBar* m_tabs = nullptr;
    QStackedWidget* m_sheets = nullptr;
    TNqStringGrid* m_grid = nullptr;
    QStringList m_gridKeys;  // the keys of the columns behind the first
    TEmptyNotice* m_emptyNotice = nullptr;
    QLabel* m_sent = nullptr;  // when the list went out
    QBoxLayout* m_listRow = nullptr;
    QBoxLayout* m_listBar = nullptr;  // has the row, and below it m_sent where that is narrow
    QLabel* m_totals = nullptr;
    QLabel* m_storeError = nullptr;
    TOrderDetailsSheet* m_details = nullptr;
    TOrderAddressSheet* m_addresses = nullptr;
};
