// TFormAdditionalCharges: a list of additional charges with their sums. The settings keep the dealer's
// default charges in it, the quote wizard those of one quote.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/quotation_parts.h"

class QFormLayout;
class QLineEdit;
class QPushButton;
class TNqStringGrid;

class TFormAdditionalCharges : public TTamselOptForm, public TQuoteChargesPage
{
    Q_OBJECT

public:
    explicit TFormAdditionalCharges(TArvForm& owner);

    // As a page of the settings, it edits the default charges, in the base currency, without the button that
    // adds the default charges.
    void LoadSettings() override;
    void WriteSettings() override;

    // The charges of a quote. A page that is shown takes them in its currency and at its factor, 1 at first.
    void ShowIn(QWidget* page) override { EmbedInto(page); }
    void SetCurrency(const QString& currency) override;
    void SetConversionFactor(double factor) override;
    void SetCharges(const TAdditionalCharges& charges) override;
    const TAdditionalCharges& GetCharges() override;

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
    QString m_currency;
    double m_factor = 1;

    TNqStringGrid* m_grid;
    QFormLayout* m_sumRows;
    std::vector<QLineEdit*> m_sums;  // as in the table of the source file
    QPushButton* m_delete;
    QPushButton* m_default;
};
