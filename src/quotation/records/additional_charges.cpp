/*
 * Keeps the charges of a quote as a list, sums them, and moves them to and from two forms: one
 * text and a tree of configuration keys. Sums use amounts rounded to cents, while the list itself
 * keeps them unrounded. Whether a charge has the tax of the country is yes, no or unknown. Both
 * forms can leave that mark out, so that MarkTaxOfCountry can still settle it after loading.
 */
#include "quotation/records/additional_charges.h"

#include "configuration/key_tree.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "quotation/records/item_calculation.h"

#include <algorithm>

namespace {

const QString descriptionName = "Description";
const QString amountName = "Amount";
const QString taxName = "Tax";
const QString taxOfCountryName = "TaxOfCountry";

QString ChargeKey(const QString& key, int index)
{
    return ChildKey(key, "AdditionalCharge" + QString::number(index));
}

}  // namespace

void TAdditionalCharges::AddChargeFromTexts(const QString& description, const QString& amount,
                                            const QString& tax)
{
    Add({description, TextToFloatWithDot(amount), TextToFloatWithDot(tax)});
}

bool TAdditionalCharges::Contains(const QString& description) const
{
    return std::ranges::find(m_charges, description, &TAdditionalCharge::description) != m_charges.end();
}

// The sum of the amounts as they are shown, or a document wouldn't add up.
double TAdditionalCharges::SumOf(double (*valueOf)(const TAdditionalCharge&)) const
{
    double sum = 0;
    // valueOf sees a rounded copy without description or mark, so its tests for a tax above or
    // equal to 0 apply to the rounded rate.
    for (const TAdditionalCharge& charge : m_charges)
        sum += valueOf({{}, RoundToCents(charge.amount), RoundTax(charge.tax)});
    return sum;
}

// The products stay unrounded, so that converting there and back doesn't lose cents.
void TAdditionalCharges::Multiply(double factor)
{
    for (TAdditionalCharge& charge : m_charges)
        charge.amount *= factor;
}

// A mark that is known, even as false, stays. With 19 given, an unmarked charge of 19 becomes true
// and one of 7 false, and a later call changes neither.
void TAdditionalCharges::MarkTaxOfCountry(double tax)
{
    for (TAdditionalCharge& charge : m_charges)
        if (!charge.hasTaxOfCountry)
            charge.hasTaxOfCountry = RoundTax(charge.tax) == RoundTax(tax);
}

// Charges with an unknown mark are skipped. For them to follow from 19 to 20, MarkTaxOfCountry(19)
// has to run first.
void TAdditionalCharges::SetTaxOfCountry(double tax)
{
    for (TAdditionalCharge& charge : m_charges)
        if (charge.hasTaxOfCountry.value_or(false))
            charge.tax = tax;
}

double TAdditionalCharges::NetTaxed() const
{
    return SumOf([](const TAdditionalCharge& charge) { return charge.tax > 0 ? charge.amount : 0; });
}

double TAdditionalCharges::NetUntaxed() const
{
    return SumOf([](const TAdditionalCharge& charge) { return charge.tax == 0 ? charge.amount : 0; });
}

std::map<double, double> TAdditionalCharges::NetByTax() const
{
    std::map<double, double> sums;
    // The rounded rate is the key, so 100 and 50 at 19 percent share one entry of 150.
    for (const TAdditionalCharge& charge : m_charges)
        if (charge.tax > 0)
            sums[RoundTax(charge.tax)] += RoundToCents(charge.amount);
    return sums;
}

double TAdditionalCharges::TaxSum() const
{
    // Only the sum is rounded. Two charges of 0.13 at 19 percent give 0.0247 each and 0.0494
    // together, so 0.05, where rounding each would give 0.04.
    return RoundToCents(SumOf(
        [](const TAdditionalCharge& charge) { return std::max(charge.tax, 0.0) * charge.amount / 100; }));
}

double TAdditionalCharges::Total() const
{
    // Nothing is left out for a negative tax: 100 at -10 percent gives 90 here, but 0 in NetSum
    // and in TaxSum.
    return SumOf([](const TAdditionalCharge& charge) { return charge.amount; }) +
           RoundToCents(
               SumOf([](const TAdditionalCharge& charge) { return charge.tax * charge.amount / 100; }));
}

QString TAdditionalCharges::ToText(const QString& separator) const
{
    QString text;
    const auto add = [&](const QString& name, const QString& value) {
        // A separator inside a value would shift the groups of three that FromText counts off, so
        // it becomes an underscore.
        text += name + u'=' + ReplaceAll(value, separator, "_") + separator;
    };
    for (const TAdditionalCharge& charge : m_charges) {
        add(descriptionName, charge.description);
        add(amountName, FormatDecimals(charge.amount, 2, 8, QLocale::c()));
        add(taxName, FormatDecimals(RoundTax(charge.tax), 2, 3, QLocale::c()));
    }
    QStringList ofCountry;
    for (int i = 0; i < Count(); ++i)
        if (GetItem(i).hasTaxOfCountry.value_or(false))
            ofCountry += QString::number(i);
    // An empty list still says that no charge has the tax of the country. Without the entry the
    // marks are read back as unknown.
    if (std::ranges::any_of(m_charges, [](const auto& charge) { return charge.hasTaxOfCountry.has_value(); }))
        add(taxOfCountryName, ofCountry.join(u','));
    return text;
}

void TAdditionalCharges::FromText(const QString& separator, const QString& text)
{
    Clear();
    const QStringList parts = text.split(separator);
    // Two charges with a mark entry give eight parts, the last one empty behind the final
    // separator. Groups start at 0 and 3, and part 6 is left for the marks.
    for (qsizetype first = 0; first + 3 <= parts.size(); first += 3) {
        const auto valueOf = [&](const QString& name) {
            for (const QString& part : parts.mid(first, 3))
                if (TextBeforeChar(part, u'=') == name)
                    return TextAfterChar(part, u'=');
            return QString();
        };
        AddChargeFromTexts(valueOf(descriptionName), valueOf(amountName), valueOf(taxName));
    }
    const QString last = parts.value(3 * Count());
    if (TextBeforeChar(last, u'=') != taxOfCountryName)
        return;
    const QStringList ofCountry = TextAfterChar(last, u'=').split(u',');
    for (int i = 0; i < Count(); ++i)
        GetItem(i).hasTaxOfCountry = ofCountry.contains(QString::number(i));
}

void TAdditionalCharges::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    const int count = config.ReadAttributeInt(key, "Count");
    // Reading ends at the first missing charge, even if Count promises more.
    for (int i = 0; i < count && config.KeyExists(ChargeKey(key, i)); ++i) {
        Add({config.ReadString(ChildKey(ChargeKey(key, i), descriptionName)),
             config.ReadFloat(ChildKey(ChargeKey(key, i), amountName)),
             config.ReadFloat(ChildKey(ChargeKey(key, i), taxName))});
        if (const QString follows = ChildKey(ChargeKey(key, i), taxOfCountryName); config.KeyExists(follows))
            m_charges.back().hasTaxOfCountry = config.ReadBool(follows);
    }
}

void TAdditionalCharges::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    TUpdateGuard update(config);
    // Otherwise charges of a longer earlier list would stay behind the new ones.
    config.DeleteKey(key);
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i) {
        config.WriteFloat(ChildKey(ChargeKey(key, i), amountName), GetItem(i).amount);
        config.WriteFloat(ChildKey(ChargeKey(key, i), taxName), GetItem(i).tax);
        config.WriteString(ChildKey(ChargeKey(key, i), descriptionName), GetItem(i).description);
        if (const std::optional<bool> follows = GetItem(i).hasTaxOfCountry)
            config.WriteBool(ChildKey(ChargeKey(key, i), taxOfCountryName), *follows);
    }
    update.Commit();
}
