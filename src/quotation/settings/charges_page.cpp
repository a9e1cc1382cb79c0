/*
 * Shows additional charges in a grid that can be edited, with their sums below. The settings use
 * it for the default charges, through LoadSettings and WriteSettings; the setters and GetCharges
 * let an owner supply and fetch charges of its own. The grid holds no data: it asks for each cell
 * and writes each edit straight into m_charges. An open editor may still hold a typed value, so
 * the methods that replace, change or hand out the charges first call FinishEditing.
 */
#include "quotation/settings/charges_page.h"

#include "configuration/config.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "quotation/page_building.h"
#include "quotation/pricing/default_charges.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/item_calculation.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

// The values are positions in the list given to SetColumns, so both must keep the same sequence.
enum TColumn
{
    DescriptionColumn,
    AmountColumn,
    TaxColumn
};

struct TSum
{
    QString caption;
    QString name;
    double (TAdditionalCharges::*value)() const;
};

// The edits in m_sums are made from this list in its sequence, and UpdateCaptions and UpdateSums
// pair the two by index.
const std::vector<TSum>& Sums()
{
    static const std::vector<TSum> sums = {
        {"!!Add. Charges (Taxable):", "edtTaxable", &TAdditionalCharges::NetTaxed},
        {"!!Tax:", "edtTax", &TAdditionalCharges::TaxSum},
        {"!!Add. Charges (not Taxable):", "edtNotTaxable", &TAdditionalCharges::NetUntaxed},
        {"!!Summe:", "edtSum", &TAdditionalCharges::Total}};
    return sums;
}

}  // namespace

TFormAdditionalCharges::TFormAdditionalCharges(TArvForm& owner)
    : TTamselOptForm(&owner),
      m_grid(Named("GridCharges", new TNqStringGrid)),
      m_sumRows(MakeTightLayout<QFormLayout>(nullptr, Scaled(8))),
      m_delete(MakeButton("btnDelete", "!!Löschen", this, &TFormAdditionalCharges::Delete)),
      m_default(MakeButton("btnDefault", "!!Default", this, &TFormAdditionalCharges::AddDefaults))
{
    m_grid->SetMultiSelect(false);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) { return TextOfCell(item.Index(), column); };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int column) { return EditorOf(item.Index(), column); };
    // Delete goes by the selected row, so its button is enabled only while there is one.
    connect(m_grid, &TNqStringGrid::SelectionChanged, this,
            [this] { m_delete->setEnabled(m_grid->GetSelectedRow() >= 0); });
    m_delete->setEnabled(false);
    for (const TSum& sum : Sums())
        m_sums.push_back(AddSum(*m_sumRows, sum.caption, sum.name));

    auto* buttons = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    buttons->addWidget(MakeButton("btnNew", "!!Neu", this, &TFormAdditionalCharges::AddNew));
    buttons->addWidget(m_delete);
    buttons->addWidget(m_default);
    auto* below = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(24));
    below->addLayout(buttons);
    below->setAlignment(buttons, Qt::AlignTop);
    below->addStretch();
    below->addLayout(m_sumRows);
    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(12));
    layout->addWidget(m_grid, 1);
    layout->addLayout(below);
    // The labels it changes exist only after the loop over Sums() above.
    UpdateCaptions();
    UpdateSums();
}

void TFormAdditionalCharges::LoadSettings()
{
    // The charges on this page are the defaults themselves here, so there is nothing for the
    // button to add.
    m_default->hide();
    m_currency = GetQuotationConfig().Read(keys::QuotationCurrency);
    m_taxOfCountry = ReadTaxOfDealer(GetConfig(), GetQuotationConfig());
    m_charges = ReadDefaultCharges(GetConfig(), GetQuotationConfig());
    // Kept as the state before editing: WriteSettings compares with it and uses it as the base for
    // merging.
    m_loaded = m_charges;
    UpdateCaptions();
    ShowCharges();
}

void TFormAdditionalCharges::WriteSettings()
{
    TAdditionalCharges charges = GetCharges();
    // Without an edit nothing is written, so changes that somebody else has stored meanwhile stay
    // as they are.
    if (charges == m_loaded)
        return;
    TUpdateGuard update(GetQuotationConfig());
    // The defaults are read afresh, since they may have changed after LoadSettings. m_loaded lets
    // the merge tell the changes made here from those made elsewhere.
    charges.MergeStored(m_loaded, ReadDefaultCharges(GetConfig(), GetQuotationConfig()));
    charges.SaveToConfig(GetQuotationConfig(), keys::DefaultCharges);
    update.Commit();
}

void TFormAdditionalCharges::SetCurrency(const QString& currency, double taxOfCountry)
{
    m_grid->FinishEditing();
    m_currency = currency;
    m_taxOfCountry = taxOfCountry;
    m_charges.SetTaxOfCountry(taxOfCountry);
    UpdateCaptions();
    ShowCharges();
}

void TFormAdditionalCharges::SetConversionFactor(double factor)
{
    // A factor of 0 counts as 1. It would wipe out the amounts, and it would be the divisor at the
    // next change.
    const double newFactor = factor == 0 ? 1 : factor;
    m_grid->FinishEditing();
    // The amounts already contain the old factor, so only the ratio is applied. When the factor
    // goes from 2 to 3, an amount of 100 that stands here as 200 is multiplied by 1.5 and becomes
    // 300.
    m_charges.Multiply(newFactor / m_factor);
    m_factor = newFactor;
    ShowCharges();
}

void TFormAdditionalCharges::SetCharges(const TAdditionalCharges& charges)
{
    m_grid->FinishEditing();
    // Taken over without applying m_factor: the charges must already contain it, because the next
    // change of the factor divides by it.
    m_charges = charges;
    ShowCharges();
}

const TAdditionalCharges& TFormAdditionalCharges::GetCharges()
{
    // A value still being typed is taken into m_charges before the caller sees it. The result
    // refers to the member itself, so whoever wants to change it, as WriteSettings does, makes a
    // copy.
    m_grid->FinishEditing();
    return m_charges;
}

void TFormAdditionalCharges::RefreshTexts() { UpdateCaptions(); }

void TFormAdditionalCharges::UpdateCaptions()
{
    const auto withCurrency = [this](const QString& caption) {
        return FormatPriceLabel(GetConfig(), TranslateText(caption), m_currency);
    };
    m_grid->SetColumns({{.caption = "!!Beschreibung", .stretches = true, .isEditable = true},
                        {.caption = withCurrency("!!Betrag"),
                         .width = Scaled(150),
                         .kind = TNqFieldKind::Number,
                         .isEditable = true},
                        {.caption = "!!Steuer (%)",
                         .width = Scaled(110),
                         .kind = TNqFieldKind::Number,
                         .isEditable = true}});
    // The captions of the sums name the currency as well, so they are set again whenever it
    // changes.
    for (size_t i = 0; i < m_sums.size(); ++i)
        static_cast<QLabel*>(m_sumRows->labelForField(m_sums[i]))->setText(withCurrency(Sums()[i].caption));
}

void TFormAdditionalCharges::ShowCharges()
{
    m_grid->SetRowCount(m_charges.Count());
    m_grid->Refresh();
    UpdateSums();
}

void TFormAdditionalCharges::UpdateSums()
{
    for (size_t i = 0; i < m_sums.size(); ++i)
        m_sums[i]->setText(FormatPriceValue(GetConfig(), m_currency, (m_charges.*Sums()[i].value)()));
}

QString TFormAdditionalCharges::TextOfCell(int row, int column) const
{
    const TAdditionalCharge& charge = m_charges.GetItem(row);
    if (column == AmountColumn)
        return FormatPriceValue(GetConfig(), m_currency, charge.amount);
    // Rounded for display only; the editor gets the tax as it is stored.
    return column == TaxColumn ? QLocale().toString(RoundTax(charge.tax)) : charge.description;
}

TInplaceEditor TFormAdditionalCharges::EditorOf(int row, int column)
{
    const TAdditionalCharge& charge = m_charges.GetItem(row);
    if (column == DescriptionColumn)
        return MakeTextEditor(charge.description, [this, row](const QString& text) {
            m_charges.GetItem(row).description = text;
            return true;
        });
    const bool isAmount = column == AmountColumn;
    // The pointer to member lets one handler serve both number columns.
    double TAdditionalCharge::*const number = isAmount ? &TAdditionalCharge::amount : &TAdditionalCharge::tax;
    const auto take = [=, this](double typed) {
        TAdditionalCharge& changed = m_charges.GetItem(row);
        changed.*number = typed;
        if (!isAmount) {
            // A typed tax makes the old mark meaningless. It is cleared and then decided again by
            // comparing with the tax of the country, if that is known.
            changed.hasTaxOfCountry.reset();
            if (m_taxOfCountry)  // else it is decided when the dealer has chosen his country
                m_charges.MarkTaxOfCountry(*m_taxOfCountry);
        }
        UpdateSums();
        return true;
    };
    if (!isAmount)
        return MakeTaxEditor(charge.tax, take);
    // Amounts may be negative, such as for a deduction, down to the mirror image of the largest
    // number allowed.
    return MakeNumberEditor(charge.amount, take, {.minimum = -TNumberRange().maximum, .decimals = 2},
                            UnitOfCurrency(m_currency), "!!Hier passt nur eine Zahl hinein.");
}

void TFormAdditionalCharges::AddNew()
{
    m_grid->FinishEditing();
    // Without a known country the new charge starts with a tax of 0.
    m_charges.Add({TranslateText("!!Neu"), 0, m_taxOfCountry.value_or(0), true});
    ShowCharges();
    // The row must be selected before editing starts, because the callback below removes the new
    // charge through Delete, which takes the selected row.
    m_grid->SelectRow(m_charges.Count() - 1);
    m_grid->EditNewRow(m_grid->Row(m_charges.Count() - 1), DescriptionColumn, [this] { Delete(); });
}

void TFormAdditionalCharges::Delete()
{
    // Read first, because the number is needed both for deleting and for finding the neighbouring
    // row afterwards.
    const int row = m_grid->GetSelectedRow();
    if (row < 0)
        return;
    m_grid->FinishEditing();
    m_charges.Delete(row);
    ShowCharges();
    m_grid->GoOnBesideDeleted(row);
}

void TFormAdditionalCharges::AddDefaults()
{
    m_grid->FinishEditing();
    TAdditionalCharges defaults = ReadDefaultCharges(GetConfig(), GetQuotationConfig());
    // The stored defaults don't contain the factor, while the amounts in m_charges do. With a
    // factor of 2, a default of 50 is added as 100.
    defaults.Multiply(m_factor);
    defaults.SetTaxOfCountry(m_taxOfCountry.value_or(0));
    // A default whose description is already in the list is left out, even if its amount differs.
    // So a second click adds nothing, and edited charges keep their values.
    for (int i = 0; i < defaults.Count(); ++i)
        if (const TAdditionalCharge& charge = defaults.GetItem(i); !m_charges.Contains(charge.description))
            m_charges.Add(charge);
    ShowCharges();
}
