/*
 * Edits the price fields, two numbers and two currency tables on three tabs. LoadSettings fills
 * the controls and keeps what they show in m_loaded; WriteSettings compares Shown with that,
 * writes the differences and has both tables save, all under one update guard. Going to the quote
 * tab can store and reload the whole page, because the two tables have to agree on the default
 * country.
 */
#include "quotation/settings/pricing_page.h"

#include "configuration/config.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/form_building.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "quotation/page_building.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/settings/currency_table.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QTabWidget>

namespace {

// The values serve as tab indexes, so they must keep the order in which the constructor adds the
// tabs.
enum TPage
{
    CommonPage,
    BasePage,
    QuotePage
};

QWidget* MakeTablePage(TFormPreiseConfig& table)
{
    auto* page = new QWidget;
    MakeTightLayout<QVBoxLayout>(page)->setContentsMargins(0, Scaled(16), 0, 0);
    table.EmbedInto(page);
    return page;
}

}  // namespace

TFormPricingConfig::TFormPricingConfig(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_quoteField(Named("cbxPriceFieldQuote", new QComboBox)),
      m_orderField(Named("cbxPriceFieldOrder", new QComboBox)),
      m_account(Named("ed_Account", new QLineEdit)),
      m_deliveryId(Named("ed_DelAddr", new QLineEdit)),
      m_baseTable(new TFormPreiseConfig(*this)),
      m_quoteTable(new TFormPreiseConfig(*this)),
      m_pages(Named("ElPageControl1", new QTabWidget))
{
    m_quoteTable->Kind = TCurrencyTableKind::Dealer;
    m_baseTable->HideConversion = true;
    for (TFormPreiseConfig* table : {m_baseTable, m_quoteTable})
        table->ShowDefaultMarker = true;
    m_pages->addTab(MakeCommonPage(), "!!Allgemein");
    m_pages->addTab(MakeTablePage(*m_baseTable), "!!Basiswährungen für Bestellung");
    m_pages->addTab(MakeTablePage(*m_quoteTable), "!!Währungen für  Angebot");
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_pages);
    // The jump to the quote tab also triggers PageChanged, which brings the new default into the
    // quote table.
    connect(m_baseTable, &TFormPreiseConfig::OnDefaultChanged, this,
            [this] { m_pages->setCurrentIndex(QuotePage); });
    // Adding the first tab already changes the current index. Connected after that, PageChanged
    // isn't called before anything is loaded.
    connect(m_pages, &QTabWidget::currentChanged, this, &TFormPricingConfig::PageChanged);
}

QWidget* TFormPricingConfig::MakeCommonPage()
{
    auto* deliveryId = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    deliveryId->addWidget(m_deliveryId);
    deliveryId->addWidget(Named("Lb_default", new QLabel));
    deliveryId->addStretch();
    m_deliveryId->setFixedWidth(Scaled(80));
    for (QLineEdit* number : {m_account, m_deliveryId})
        new TValueClicks(*number);

    auto* page = new QWidget;
    auto* rows = MakeSettingsRows(*page);
    rows->addRow(MakeSectionCaption("!!Preisfeld"));
    rows->addRow("!!Preisfeld für Angebot:", m_quoteField);
    rows->addRow("!!Preisfeld für Bestellung:", m_orderField);
    rows->addRow(MakeSectionCaption("!!Händlerdaten"));
    rows->addRow("!!Händlernummer", m_account);
    rows->addRow("!!Lieferadresse ID", deliveryId);
    return page;
}

void TFormPricingConfig::ShowBaseCurrencies() { m_pages->setCurrentIndex(BasePage); }

void TFormPricingConfig::RefreshTexts()
{
    // The label is found by the object name that MakeCommonPage gives it, so the two names must
    // change together.
    findChild<QLabel*>("Lb_default")->setText(u'(' + TranslateText("!!Vorgabe") + u')');
}

// WriteSettings relies on this order: 0 is the account, 1 the delivery address, and the price
// fields follow. A box without a choice gives an empty text.
QStringList TFormPricingConfig::Shown() const
{
    return {m_account->text(), m_deliveryId->text(), m_quoteField->currentData().toString(),
            m_orderField->currentData().toString()};
}

void TFormPricingConfig::LoadSettings()
{
    const TArvConfig& catalogue = GetConfig();
    m_account->setText(GetQuotationConfig().Read(keys::AccountCode));
    m_deliveryId->setText(GetQuotationConfig().Read(keys::DeliveryAddressId));
    FillPriceFieldCombo(*m_quoteField, TOrderMode::Quote);
    FillPriceFieldCombo(*m_orderField, TOrderMode::Order);
    // Read back from the filled controls, so a stored price field that is no longer on offer
    // doesn't look like a change by the user.
    m_loaded = Shown();
    for (TFormPreiseConfig* table : {m_baseTable, m_quoteTable}) {
        // Limits and decimals come from the catalogue's configuration and must be set before the
        // table loads.
        table->MaxLenLkz = catalogue.Read(keys::LongestCountryCode);
        table->MaxLenWkz = catalogue.Read(keys::LongestCurrencyCode);
        table->SetRateDecimals(catalogue.Read(keys::RateDecimals));
        table->LoadSettings();
    }
}

void TFormPricingConfig::WriteSettings()
{
    TArvConfig& config = GetQuotationConfig();
    TUpdateGuard update(config);
    const QStringList shown = Shown();
    if (shown[0] != m_loaded[0])
        config.Write(keys::AccountCode, m_account->text());
    // Pads to two characters: "7" is stored as "07", while "123" stays as it is.
    if (shown[1] != m_loaded[1])
        config.Write(keys::DeliveryAddressId, m_deliveryId->text().rightJustified(2, u'0'));
    // If either price field differs, both are stored.
    if (shown.mid(2) != m_loaded.mid(2)) {
        StorePriceField(*m_quoteField, TOrderMode::Quote);
        StorePriceField(*m_orderField, TOrderMode::Order);
    }
    m_baseTable->Save();
    m_quoteTable->Save();
    update.Commit();
}

void TFormPricingConfig::FillPriceFieldCombo(QComboBox& box, TOrderMode mode) const
{
    // PageChanged can load the page again, and without this the choices would then be there twice.
    box.clear();
    for (const QString& field : ReadPriceFields(GetConfig(), mode)) {
        const QString caption = GetConfig().GetFieldCaptionByKey(field);
        box.addItem(caption.isEmpty() ? SplitTableField(field).field : caption, field);
    }
    // findData gives -1 for a field that isn't in the list, which leaves the box without a choice.
    box.setCurrentIndex(box.findData(GetQuotationConfig().Read(keys::KeysOf(mode).priceField)));
}

void TFormPricingConfig::StorePriceField(const QComboBox& box, TOrderMode mode)
{
    const TConfigKey<QString>& setting = keys::KeysOf(mode).priceField;
    // Without a choice the key is removed, so no empty field name is stored.
    if (box.currentIndex() < 0)
        GetQuotationConfig().DeleteKey(setting.key);
    else
        GetQuotationConfig().Write(setting, box.currentData().toString());
}

// The table of quote currencies shows the default of the base table, as that is stored.
void TFormPricingConfig::PageChanged()
{
    if (m_pages->currentIndex() == QuotePage &&
        m_baseTable->GetDefaultCountry() != m_quoteTable->GetDefaultCountry()) {
        // LoadSettings fills the controls of all tabs anew, so what has been typed must be stored
        // first.
        Save();
        LoadSettings();
    }
}
