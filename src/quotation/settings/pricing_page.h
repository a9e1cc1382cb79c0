// TFormPricingConfig: the settings page with the price fields, the dealer's numbers at the maker, and the
// currencies.
#pragma once

#include "frame/data_forms.h"
#include "quotation/records/order_record.h"

class QComboBox;
class QLineEdit;
class QTabWidget;
class TFormPreiseConfig;

class TFormPricingConfig : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormPricingConfig(TArvForm& owner);

    void ShowBaseCurrencies();
    void LoadSettings() override;
    void WriteSettings() override;

protected:
    void RefreshTexts() override;

private:
    QWidget* MakeCommonPage();
    void FillPriceFieldCombo(QComboBox& box, TOrderMode mode) const;
    void StorePriceField(const QComboBox& box, TOrderMode mode);
    void PageChanged();
    QStringList Shown() const;  // beside the tables

    QComboBox* m_quoteField;
    QComboBox* m_orderField;
    QLineEdit* m_account;
    QLineEdit* m_deliveryId;
    TFormPreiseConfig* m_baseTable;
    TFormPreiseConfig* m_quoteTable;
    QTabWidget* m_pages;
    QStringList m_loaded;
};
