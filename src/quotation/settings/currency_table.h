// TFormPreiseConfig: a table of countries with their currencies and taxes, for the settings of prices.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/settings/country_file.h"

class QLabel;
class QPushButton;
class TNqStringGrid;

enum class TCurrencyTableKind
{
    Base,    // the currencies in which the catalogue's prices are, and orders
    Dealer,  // those of quotes
};

// The currency and the country of one entry are the default, which is chosen in the base table. A host edits
// the catalogue's table instead, which has none.
class TFormPreiseConfig : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormPreiseConfig(TArvForm& owner);

    // Before the settings are loaded
    TCurrencyTableKind Kind = TCurrencyTableKind::Base;
    bool ShowDefaultMarker = false;  // in place of the rows' numbers
    bool HideConversion = false;
    int MaxLenLkz = 2;  // the longest codes of countries and currencies
    int MaxLenWkz = 4;

    void SetRateDecimals(int decimals);
    const QString& GetDefaultCountry() const { return m_defaultCountry; }

    void LoadSettings() override;
    void WriteSettings() override;
    void Validate(bool& isOk, QStringList& messages) override;  // each entry has a currency

signals:
    void OnDefaultChanged();  // by the user

private:
    const QString& TableKey() const;  // the dealer's own
    void ReadDefault();
    TLandCodeRecs ReadStored() const;
    void TakeStoredCountries();  // another viewer may have changed them
    void WriteDefault();
    void BuildColumns();
    void ShowCountries();
    void UpdateButtons();

    int DefaultRow() const;  // -1 when the table lacks it
    bool IsInDefaultCurrency(int row) const;
    void ResetDefaultRates();
    void SetDefault(int row);
    bool CanUseSelectedRow() const;  // the default stays as it is

    QString TextOfCell(int row, int column) const;
    QString TextOfRate(int row) const;
    bool IsEditable(int row, int column) const;
    TInplaceEditor EditorOf(int row, int column);
    TInplaceEditor LanguageEditor(int row);
    bool TakeCountry(int row, const QString& typed);
    bool TakeCurrency(int row, const QString& typed);

    void AddCountry();
    void DeleteCountry();
    bool MayBecomeDefault(const TCurrencyRec& entry);  // asks the user when no part would have a price
    void ChooseDefault();
    void TakeCountries(TLandCodeRecs countries);  // of a file
    void LoadFile();
    void SaveFile();

    const bool m_isHost;
    TLandCodeRecs m_countries;
    TLandCodeRecs m_loaded;  // as they are stored: the table also shows a default that quotes lack there
    QString m_defaultCountry;
    QString m_defaultCurrency;
    bool m_hasNewDefault = false;  // chosen here
    int m_rateDecimals = 2;
    bool m_isUtf16 = false;  // the file that was loaded or saved last

    TNqStringGrid* m_grid;
    QLabel* m_taxNotice;
    QPushButton* m_delete;
    QPushButton* m_default;
    QPushButton* m_save;
};
