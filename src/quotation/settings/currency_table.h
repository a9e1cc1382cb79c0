// TFormPreiseConfig: a table of countries with their currencies and taxes, for the settings of prices.
#pragma once

#include "configuration/prices.h"
#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"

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
    void RefreshTexts() override;

signals:
    void OnDefaultChanged();  // by the user

private:
    QString m_defaultCountry;
};
