// TFormSelectPreise: lets the user choose which price list the catalogue shows: a country with its currency.
#pragma once

#include "configuration/prices.h"
#include "frame/arv_form.h"

class QCheckBox;
class QPushButton;
class QRadioButton;
class TEmptyNotice;
class TNqStringGrid;

// True when the user has confirmed. It begins with the list in use, or with the one that has just brought
// another currency to the country.
bool ShowPriceSelection(TArvForm& mainForm, bool hasNewCurrency = false);
// After a change of the interface language: the price list that the user has chosen, or else the one that
// fits the language best. A catalogue without price lists stays as it is.
void InitPriceSelection(TArvForm& mainForm);
void ShowPriceSelectionFromWizard(TArvForm& wizard);  // after an import: without a way to cancel

class TFormSelectPreise : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormSelectPreise(TArvForm& owner, bool canBeCancelled = true);

    // Begins with the lists for all languages when the one in use is for another than that of the interface.
    // "OK" then keeps it.
    void OfferCurrentList();
    void OfferNewList();  // the same in the currency that the country has since the last prices
    void ApplySelection();
    void FollowLanguage();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    enum TGroup
    {
        LanguageGroup,  // price lists of the interface language
        AllGroup
    };

    QWidget* MakeCurrentSettings();
    QWidget* MakeGroupChoice();
    void LoadSettings();
    void AddOtherCurrencies();
    void ShowCurrentSettings();
    TLandCodeRecs GetOfferedLists() const;
    void FillGrid();
    bool IsCurrent(const TCurrencyRec& list) const;
    int FindRow(const TLandCodeRecs& lists) const;
    void UpdateOkButton();
    void CheckPricesWithoutCountry();
    void AddPresentCodes();
    bool MayChangeQuotationPrices(const QString& country, const QString& currency);  // from this list
    void SyncQuotationSelection();
    void Btn_VorgabeClick();

    TLandCodeRecs m_countries;
    QString m_currentCountry;
    QString m_currentCurrency;
    QStringList m_presentCountries;  // that have prices
    QStringList m_presentCurrencies;
    TLandCodeRecs m_lists;  // in the rows of the grid

    QLabel* m_country;
    QLabel* m_currency;
    QCheckBox* m_hasCountries;
    QRadioButton* m_ofLanguage;
    QRadioButton* m_all;
    TNqStringGrid* m_grid;
    TEmptyNotice* m_emptyNotice;
    QPushButton* m_ok;
};
