// TFormSettings: the settings of the quotation system, in pages beside their list.
#pragma once

#include "frame/data_forms.h"
#include "frame/tab_key.h"

class QStackedWidget;
class TFormPricingConfig;
class THeading;
class TNqStringGrid;

void ShowQuotationSettings(TArvForm& owner);
void ShowBaseCurrencies(TArvForm& owner);  // the settings, open at the base currencies

// A page reads its settings when it is shown, and stores what has been changed when the user leaves it or
// closes the window; there is no way back. A page compares its settings with those that it has loaded and
// writes no others, for another viewer may have changed them meanwhile.
class TFormSettings : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormSettings(TArvForm& owner);

    void ShowBaseCurrencies();

protected:
    bool focusNextPrevChild(bool next) override { return FocusNextControl(*this, next); }
    void RefreshTexts() override;
    void closeEvent(QCloseEvent* event) override;

private:
    struct TQuotationItemData
    {
        QString caption;
        TTamselOptForm* page;
        bool isLoaded = false;  // and not stored since
    };

    QWidget* MakePageColumn();
    void AddPage(const QString& caption, TTamselOptForm* page);
    void ShowPage(int index);
    QStringList SaveSettings();  // the files that were copied beside them
    bool StorePages();           // false when it fails, and the user stays on the page
    void ShowHelpFile();

    const QString m_helpFile;
    std::vector<TQuotationItemData> m_items;
    TNqStringGrid* m_pageList;
    THeading* m_heading;
    QStackedWidget* m_pages;
    TFormPricingConfig* m_pricing;
};
