// TFormAdditionalCharges: a list of additional charges with their sums. The settings keep the dealer's
// default charges in it, the quote wizard those of one quote.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/records/additional_charges.h"

#include <optional>

class QFormLayout;
class QLineEdit;
class QPushButton;
class TNqStringGrid;

class TFormAdditionalCharges : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormAdditionalCharges(TArvForm& owner);

    // As a page of the settings, it edits the default charges, in the base currency, without the button that
    // adds the default charges.
    void LoadSettings() override;
    void WriteSettings() override;

    // As a page of the quote wizard, it edits the charges of the quote, in its currency and with the tax of
    // its country, unless they have another one on purpose. A new factor converts those on the page, and then
    // the default charges that the user adds.
    void SetCurrency(const QString& currency, double taxOfCountry);
    void SetConversionFactor(double factor);
    void SetCharges(const TAdditionalCharges& charges);
    const TAdditionalCharges& GetCharges();  // with what is being typed

protected:
    void RefreshTexts() override;

private:
    QString TextOfCell(int row, int column) const;
    TInplaceEditor EditorOf(int row, int column);
    void ShowCharges();
    void UpdateCaptions();
    void UpdateSums();
    void AddNew();
    void Delete();
    void AddDefaults();

    TAdditionalCharges m_charges;
    TAdditionalCharges m_loaded;  // by the settings
    QString m_currency;
    std::optional<double> m_taxOfCountry;
    double m_factor = 1;

    TNqStringGrid* m_grid;
    QFormLayout* m_sumRows;
    std::vector<QLineEdit*> m_sums;  // as in the table of the source file
    QPushButton* m_delete;
    QPushButton* m_default;
};
