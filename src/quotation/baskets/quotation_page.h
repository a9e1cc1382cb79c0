// TFormQuotation: the page of the quotation system, with its own configuration and database.
// TFormStdQuotation hands it to the main window as the basket page.
#pragma once

#include "frame/pages.h"
#include "quotation/records/order.h"

class QMenu;
class QPushButton;
class QStackedWidget;
class TEmptyNotice;
class TFormOrderItems;
class TFormOrders;
class TOrderArvConfig;
class TOrderArvDbs;
struct TPageRegistry;

void RegisterQuotationPage(TPageRegistry& pages);

// Its database is open while the catalogue's is, unless the user has disconnected it. While there is no
// quotation configuration, an empty temporary one stands in.
//
// Implemented in a file a duty: quotation_page.cpp, quotation_page_baskets.cpp, quotation_page_database.cpp.
class TFormQuotation : public TArvForm
{
    Q_OBJECT

public:
    TFormQuotation(TArvForm& owner, TPageHost& host);
    ~TFormQuotation() override;

    TArvConfig& GetQuotationConfig() const override;
    TArvDbs& GetQuotationDbs() const override;
    bool IsQuotationSystem() const override { return true; }
    void SetActive(bool active) override;
    void DatabaseChanged(TArvDbs& dbs, bool& continueToChildren) override;  // the catalogue's

    bool IsBasketPending() const { return m_isBasketPending; }
    bool HasBaskets() const;
    // False when the user has cancelled.
    bool AddToBasket(QList<TBasketAddition> parts);
    void Print();  // the kind of document that was printed last
    void AddMainMenuItems(QMenuBar& menuBar);

    bool EnsureDatabase();        // offers to make one, if none is lost
    bool CheckDatabaseVersion();  // and offers to convert it; false when it can't be used

private:
    struct TDocumentMenu  // a button that asks whether it's about the quote or the order
    {
        QPushButton* button;
        QAction* quote;
        QAction* order;
    };

    // The page
    QWidget* MakeOrdersBar();
    QLayout* MakeDocumentBar();
    TDocumentMenu MakeDocumentMenu(const QString& name, const QString& caption,
                                   void (TFormQuotation::*command)(TOrderMode mode));
    void OrdersSelectionChanged();
    void ShowOrder(const TOrder* order);
    void UpdateButtons(const TOrder* order);
    void UpdateState();

    // Baskets
    bool ChooseBasket();
    void NewBasket();
    void DeleteOrder();
    void CopyOrder();
    void TellNewTotal(const TOrder& order, TOrderMode mode);
    void EditDocument(TOrderMode mode);
    void PrintDocument(TOrderMode mode);
    void ExportDocument(TOrderMode mode);
    std::unique_ptr<TOrder> CopySelectedOrder();
    bool IsToClose(const TOrder& order) const;
    bool CanClose(const TOrder& order);  // false when items have no price; the user was told so
    void Close(TOrder& order) const;     // in memory, with the items that are new in the document
    // Closes and stores the document, after the user has agreed. The result is that of the question.
    int ConfirmFinalize(TOrder* order, const QString& message, const QStringList& missingPictures);
    void TakeBackClosing(TOrder& before, const TOrder& closed);

    // Configuration and database
    bool OpenConfiguration();
    void OpenTemporaryConfiguration();
    bool ReopenDatabase();
    bool FindLostDatabase();
    bool CreateConfiguration();
    QString ConfigurationFile() const;  // as the catalogue's settings name it
    void StoreConfigurationFile();
    void RenewWholePath();
    void ToggleConnection();
    void ShowDisconnected();
    void OpenDatabase();
    void DbsConnected();
    bool IsDatabaseCompatible() const;
    bool ConvertDatabase();

    TPageHost& m_host;
    const std::unique_ptr<TOrderArvConfig> m_config;
    const std::unique_ptr<TOrderArvDbs> m_dbs;
    QString m_temporaryFile;
    QString m_missingFile;  // of the configured database, while its share or disk is away
    bool m_isConfigured = false;
    bool m_isLost = false;          // the configured database can't be opened, and may come back
    bool m_isBasketPending = true;  // none was chosen or made since the start
    bool m_isToOfferDatabase = false;
    TOrderMode m_documentKind = TOrderMode::Quote;

    TFormOrders* m_orders = nullptr;
    TFormOrderItems* m_items = nullptr;
    QStackedWidget* m_content;
    QWidget* m_panel;
    TEmptyNotice* m_emptyNotice;
    QPointer<QMenu> m_menu;
    QAction* m_connect = nullptr;
    QAction* m_settingsItem = nullptr;
    QAction* m_reports = nullptr;

    QPushButton* m_new;
    QPushButton* m_copy;
    QPushButton* m_delete;
    QPushButton* m_settings;
    TDocumentMenu m_create;
    TDocumentMenu m_edit;
    TDocumentMenu m_print;
    TDocumentMenu m_export;
};

class TFormStdQuotation : public TFormBestell
{
    Q_OBJECT

public:
    TFormStdQuotation(TArvForm& owner, TPageHost& host);

    TFormQuotation& Page() const { return *m_page; }

    TArvConfig& GetQuotationConfig() const override { return m_page->GetQuotationConfig(); }
    TArvDbs& GetQuotationDbs() const override { return m_page->GetQuotationDbs(); }
    bool IsQuotationSystem() const override { return true; }
    void SetActive(bool active) override;

    bool IsBasketPending() const override { return m_page->IsBasketPending(); }
    bool AddToBasket(const QList<TBasketAddition>& parts) override { return m_page->AddToBasket(parts); }
    bool HasBaskets() const override { return m_page->HasBaskets(); }
    void PrintBasket() override { m_page->Print(); }
    void AddMainMenuItems(QMenuBar& menuBar) override { m_page->AddMainMenuItems(menuBar); }

private:
    TFormQuotation* m_page;
};
