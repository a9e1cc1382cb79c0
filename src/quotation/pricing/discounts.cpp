/*
 * Keeps discounts as categories of goods, each with a rate per discount group, and applies them to
 * prices. AddRate and GetOrAddCategory see to it that a group added to one category exists in the
 * others too. The lists are loaded from and saved to numbered configuration keys. MergeStored
 * joins changes made here with those another viewer has stored meanwhile, and ReadDiscounts joins
 * the dealer's own rates with the catalogue's. Categories and groups are found by exact name, so
 * renaming has to reach every place that holds the name.
 */
#include "quotation/pricing/discounts.h"

#include "configuration/key_tree.h"
#include "configuration/merged_rows.h"
#include "foundation/text/numbers.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/item_calculation.h"

#include <algorithm>

int TRabattCategory::IndexOfRate(const QString& group) const
{
    const auto found = std::ranges::find(m_rates, group, &TRabattsatzRec::DiscountGroup);
    return found == m_rates.end() ? -1 : int(found - m_rates.begin());
}

// The result points into m_rates. Adding or deleting a rate may leave it dangling, so take what
// you need from it first.
const TRabattsatzRec* TRabattCategory::FindRate(const QString& group) const
{
    const int index = IndexOfRate(group);
    return index < 0 ? nullptr : &GetRate(index);
}

QStringList TRabattCategory::GetGroupNames() const
{
    QStringList names;
    for (const TRabattsatzRec& rate : m_rates)
        names += rate.DiscountGroup;
    return names;
}

// A group has one rate at most: the new one replaces the old and goes to the end. Adding B again
// to A, B, C gives A, C, B.
void TRabattCategory::Add(const TRabattsatzRec& rate)
{
    const TRabattsatzRec copy = rate;  // it may be the one that is replaced
    DeleteRate(copy.DiscountGroup);
    m_rates.push_back(copy);
}

void TRabattCategory::Merge(const TRabattCategory& other)
{
    // Goes through a copy because other may be this very category, whose rates Add moves about.
    for (const TRabattsatzRec& rate : std::vector(other.m_rates))
        Add(rate);
}

// Three states meet here: this one as edited, loaded as it was before the edits, and stored as it
// is now. Descriptions that were not edited give way to the stored ones; edited ones stay.
void TRabattCategory::MergeStored(const TRabattCategory& loaded, const TRabattCategory& stored)
{
    if (Descriptions.IsEquivalent(loaded.Descriptions))
        Descriptions = stored.Descriptions;
    m_rates = MergeRows(m_rates, loaded.m_rates, stored.m_rates, &TRabattsatzRec::DiscountGroup);
}

void TRabattCategory::Delete(int index)
{
    if (index >= 0 && index < Count())
        m_rates.erase(m_rates.begin() + index);
}

int TRabattsatzRecs::IndexOfCategory(const QString& name) const
{
    const auto found = std::ranges::find(m_categories, name, &TRabattCategory::MatCategory);
    return found == m_categories.end() ? -1 : int(found - m_categories.begin());
}

// Each name stands once, where it first occurs: categories with A, B and with B, C give A, B, C.
// RenameGroup and TakeNewNames use positions in this list.
QStringList TRabattsatzRecs::GetGroupNames() const
{
    QStringList names;
    for (const TRabattCategory& category : m_categories)
        names += category.GetGroupNames();
    names.removeDuplicates();
    return names;
}

const TRabattsatzRec* TRabattsatzRecs::FindRate(const QString& category, const QString& group) const
{
    const int index = IndexOfCategory(category);
    return index < 0 ? nullptr : GetCategory(index).FindRate(group);
}

bool TRabattsatzRecs::HasSurcharge() const
{
    return std::ranges::any_of(m_categories, [](const TRabattCategory& category) {
        for (int i = 0; i < category.Count(); ++i)
            if (category.GetRate(i).Percent > 0)
                return true;
        return false;
    });
}

// A second category of the same name doesn't become a second entry. Its rates replace those of the
// same groups, while the descriptions of the first remain.
void TRabattsatzRecs::AddCategory(const TRabattCategory& category)
{
    if (const int index = IndexOfCategory(category.MatCategory); index >= 0)
        m_categories[size_t(index)].Merge(category);
    else
        m_categories.push_back(category);
}

// A new category starts with the groups of the first one, at 0 percent and limit 0. The reference
// points into m_categories and may be invalid once another category is added.
TRabattCategory& TRabattsatzRecs::GetOrAddCategory(const QString& name)
{
    if (const int index = IndexOfCategory(name); index >= 0)
        return GetCategory(index);
    TRabattCategory category(name);
    for (const QString& group : Count() == 0 ? QStringList() : GetCategory(0).GetGroupNames())
        category.AddRate(group, 0, 0);
    return m_categories.emplace_back(category);
}

void TRabattsatzRecs::AddRate(const QString& category, const QString& group, double percent, double limit)
{
    GetOrAddCategory(category).AddRate(group, percent, limit);
    // Gives the group to the categories that lack it, so that the table of rates has no holes.
    // Rates they already have are not touched.
    for (TRabattCategory& other : m_categories)
        if (other.IndexOfRate(group) < 0)
            other.AddRate(group, 0, 0);
}

// The categories may have their groups in different orders.
void TRabattsatzRecs::RenameGroup(int index, const QString& name)
{
    // The index counts in the joint list of names, not in a category, so each category is searched
    // for the name itself.
    const QStringList groups = GetGroupNames();
    if (index < 0 || index >= groups.size())
        return;
    const QString oldName = groups[index];
    for (TRabattCategory& category : m_categories)
        if (const int rate = category.IndexOfRate(oldName); rate >= 0)
            category.GetRate(rate).DiscountGroup = name;
}

void TRabattsatzRecs::CopyGroups(const QHash<QString, QString>& newNames)
{
    // Reading from the copy lets names be exchanged. With A at 5 and B at 10, the names A to B and
    // B to A give A 10 and B 5; read from the changed rates, both could end up the same. The old
    // group stays beside a new name unless something replaces it.
    const TRabattsatzRecs before = *this;  // two groups may change names
    for (int i = 0; i < Count(); ++i)
        for (const auto& [oldName, newName] : newNames.asKeyValueRange())
            if (const TRabattsatzRec* rate = before.GetCategory(i).FindRate(oldName))
                GetCategory(i).AddRate(newName, rate->Percent, rate->Limit);
}

void TRabattsatzRecs::DeleteGroup(const QString& name)
{
    const QString copy = name;  // it may be that of a rate
    for (TRabattCategory& category : m_categories)
        category.DeleteRate(copy);
}

void TRabattsatzRecs::Delete(int index)
{
    if (index >= 0 && index < Count())
        m_categories.erase(m_categories.begin() + index);
}

// The categories themselves stay, which ImportFromText needs to tell known categories from new
// ones.
void TRabattsatzRecs::ClearRates()
{
    for (TRabattCategory& category : m_categories)
        category.Clear();
}

void TRabattsatzRecs::Merge(const TRabattsatzRecs& other)
{
    // Copied because other may be this object, and the calls below change its categories. Rates go
    // through AddRate so that new groups reach the other categories as well.
    for (const TRabattCategory& category : std::vector(other.m_categories)) {
        GetOrAddCategory(category.MatCategory).Descriptions.MergeNonEmptyFrom(category.Descriptions);
        for (int i = 0; i < category.Count(); ++i)
            AddRate(category.MatCategory, category.GetRate(i).DiscountGroup, category.GetRate(i).Percent,
                    category.GetRate(i).Limit);
    }
}

// When another viewer has only renamed groups, what was changed here belongs to the new names.
void TRabattsatzRecs::TakeNewNames(TRabattsatzRecs& loaded, const TRabattsatzRecs& stored)
{
    const QStringList oldNames = loaded.GetGroupNames();
    const QStringList newNames = stored.GetGroupNames();
    // A trial on a copy: if giving the loaded groups their new names yields exactly what is
    // stored, nothing but names has changed. Otherwise MergeStored treats the groups as they are.
    TRabattsatzRecs renamed = loaded;
    for (int i = 0; i < newNames.size(); ++i)
        renamed.RenameGroup(i, newNames[i]);
    if (renamed != stored)
        return;
    const QStringList ownNames = GetGroupNames();
    for (int i = 0; i < newNames.size(); ++i) {
        const int own = int(ownNames.indexOf(oldNames[i]));
        // Passes over a group that is gone here and a new name that is already in use here, which
        // includes names that did not change.
        if (own < 0 || ownNames.contains(newNames[i]))
            continue;
        // Both sides take the new name, so the merge sees one group in all three states. If "A"
        // became "B" in the store while its rate was set to 10 here, the result is "B" with 10,
        // not a deleted and an added group.
        RenameGroup(own, newNames[i]);
        loaded.RenameGroup(i, newNames[i]);
    }
}

void TRabattsatzRecs::AddMissingCategories(const TRabattsatzRecs& other)
{
    // The groups of this object decide what an added category contains. Its rates come from the
    // other object where the group exists there and are otherwise empty; groups that just the
    // other one has are left out.
    const QStringList groups = GetGroupNames();
    for (const TRabattCategory& category : other.m_categories) {
        if (IndexOfCategory(category.MatCategory) >= 0)
            continue;
        TRabattCategory added = category;
        added.Clear();
        for (const QString& group : groups) {
            const TRabattsatzRec* rate = category.FindRate(group);
            added.Add(rate ? *rate : TRabattsatzRec{group});
        }
        m_categories.push_back(added);
    }
}

// loaded comes by value because TakeNewNames renames groups in it. That has to happen before own
// is copied and before the rows are merged, since both go by the names.
void TRabattsatzRecs::MergeStored(TRabattsatzRecs loaded, const TRabattsatzRecs& stored)
{
    const auto merge = [](TRabattCategory own, const TRabattCategory& before, const TRabattCategory& now) {
        own.MergeStored(before, now);
        return own;
    };
    TakeNewNames(loaded, stored);
    const TRabattsatzRecs own = *this;
    UseLimit = takeChangedRow(UseLimit, loaded.UseLimit, stored.UseLimit);
    m_categories = MergeRows(m_categories, loaded.m_categories, stored.m_categories,
                             &TRabattCategory::MatCategory, merge);
    // After the merge, categories may differ in their groups. Each one gets all groups that any of
    // them still has, with the rate from before the merge if there was one, else an empty rate.
    const QStringList groups = GetGroupNames();
    for (TRabattCategory& category : m_categories)
        for (const QString& group : groups)
            if (category.IndexOfRate(group) < 0) {  // one that another viewer has deleted comes back whole
                const TRabattsatzRec* rate = own.FindRate(category.MatCategory, group);
                category.Add(rate ? *rate : TRabattsatzRec{group});
            }
}

static QString CategoryKey(const QString& key, int index)
{
    return key + "\\MatCategory" + QString::number(index);
}

static QString RateKey(const QString& key, int index)
{
    return key + "\\DiscountGroup" + QString::number(index);
}

void TRabattsatzRecs::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    UseLimit = config.ReadAttributeBool(key, "UseLimit");
    const int count = config.ReadAttributeInt(key, "Count");
    // Count is an upper bound: reading ends at the first key that is absent, so too high a number
    // adds no empty categories. The keys are numbered from 0, as in "\MatCategory0", and the rates
    // within a category follow the same rule.
    for (int i = 0; i < count && config.KeyExists(CategoryKey(key, i)); ++i) {
        const QString categoryKey = CategoryKey(key, i);
        TRabattCategory category(config.ReadAttribute(categoryKey, "MatCategory"));
        category.Descriptions = config.ReadMultiSprache(categoryKey + "\\Descriptions");
        const int rateCount = config.ReadAttributeInt(categoryKey, "Count");
        for (int j = 0; j < rateCount && config.KeyExists(RateKey(categoryKey, j)); ++j)
            category.AddRate(config.ReadAttribute(RateKey(categoryKey, j), "DiscountGroup"),
                             config.ReadAttributeFloat(RateKey(categoryKey, j), "Percent"),
                             config.ReadAttributeFloat(RateKey(categoryKey, j), "Limit"));
        AddCategory(category);
    }
}

void TRabattsatzRecs::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    TUpdateGuard update(config);
    // Without this, a list that has become shorter would leave its old keys behind: going from
    // five categories to three, numbers 3 and 4 would remain.
    config.DeleteKey(key);
    config.WriteAttributeInt(key, "Count", Count());
    config.WriteAttributeBool(key, "UseLimit", UseLimit);
    for (int i = 0; i < Count(); ++i) {
        const QString categoryKey = CategoryKey(key, i);
        const TRabattCategory& category = GetCategory(i);
        config.WriteAttribute(categoryKey, "MatCategory", category.MatCategory);
        config.WriteMultiSprache(categoryKey + "\\Descriptions", category.Descriptions);
        config.WriteAttributeInt(categoryKey, "Count", category.Count());
        for (int j = 0; j < category.Count(); ++j) {
            config.WriteAttribute(RateKey(categoryKey, j), "DiscountGroup",
                                  category.GetRate(j).DiscountGroup);
            config.WriteAttributeFloat(RateKey(categoryKey, j), "Percent", category.GetRate(j).Percent);
            config.WriteAttributeFloat(RateKey(categoryKey, j), "Limit", category.GetRate(j).Limit);
        }
    }
    update.Commit();
}

// The dealer's names by those of the catalogue
static QHash<QString, QString> ReadGroupNames(const IArvConfigNat& ofDealer)
{
    QHash<QString, QString> names;
    // An entry is the catalogue's name, a tab and the dealer's name. What follows the first tab
    // belongs to the dealer's name, even further tabs.
    for (const QString& entry : ofDealer.Read(keys::DiscountGroupNames))
        names.insert(entry.section(u'\t', 0, 0), entry.section(u'\t', 1));
    return names;
}

void NoteNewGroupNames(IArvConfigNat& ofDealer, const QHash<QString, QString>& newNames)
{
    QHash<QString, QString> names = ReadGroupNames(ofDealer);
    // Taken before the loop below changes the values, because it tells names the dealer gave from
    // names of the catalogue.
    const QStringList renamedBefore = names.values();
    // Carries earlier renamings on: with A to B noted and B now renamed to C, the entry becomes A
    // to C. B was the dealer's own name, so the next loop adds no entry for it.
    for (QString& name : names)
        name = newNames.value(name, name);
    for (const auto& [oldName, newName] : newNames.asKeyValueRange())
        if (!renamedBefore.contains(oldName))
            names.insert(oldName, newName);
    QStringList entries;
    for (const auto& [ofCatalogue, own] : names.asKeyValueRange())
        entries += ofCatalogue + u'\t' + own;
    ofDealer.Write(keys::DiscountGroupNames, entries);
}

TRabattsatzRecs ReadDiscounts(const IArvConfigNat& catalogue, const IArvConfigNat& ofDealer,
                              const QString& key)
{
    TRabattsatzRecs ofCatalogue;
    TRabattsatzRecs own;
    ofCatalogue.LoadFromConfig(catalogue, key);
    own.LoadFromConfig(ofDealer, key);
    // A dealer without categories of their own gets the catalogue's rates unchanged.
    if (own.Count() == 0)
        return ofCatalogue;
    // Must come before the missing categories are added, which look rates up by the dealer's
    // names. If the dealer calls A "Trade", a category new in the catalogue with A at 5 brings
    // "Trade" at 5; without the copy it would bring an empty rate. Categories the dealer already
    // has are not changed by the catalogue.
    ofCatalogue.CopyGroups(ReadGroupNames(ofDealer));
    own.AddMissingCategories(ofCatalogue);
    return own;
}

void TDBFields::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    const int count = config.ReadAttributeInt(key, "Count");
    for (int i = 0; i < count; ++i) {
        const QString fieldKey = key + "\\Felder" + QString::number(i);
        // As with the discounts, the first absent key ends the list, whatever Count says.
        if (!config.KeyExists(fieldKey))
            return;
        Add({config.ReadAttribute(fieldKey, "TabAndFeld"), config.ReadAttribute(fieldKey, "Name"),
             TextToBool(config.ReadAttribute(fieldKey, "Visible"))});
    }
}

void TDBFields::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    TUpdateGuard update(config);
    config.DeleteKey(key);
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i) {
        const QString fieldKey = key + "\\Felder" + QString::number(i);
        config.WriteAttribute(fieldKey, "Name", GetItem(i).Name);
        config.WriteAttribute(fieldKey, "TabAndFeld", GetItem(i).TabAndFeld);
        config.WriteAttributeBool(fieldKey, "Visible", GetItem(i).Visible);
    }
    update.Commit();
}

void TRabatt::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Discounts.LoadFromConfig(config, key + "\\Discounts");
    DBFields.LoadFromConfig(config, key + "\\DiscountDBFields");
    Loaded = true;
}

void TRabatt::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    Discounts.SaveToConfig(config, key + "\\Discounts");
    DBFields.SaveToConfig(config, key + "\\DiscountDBFields");
}

QString TRabatt::ApplyDiscount(const QString& priceText, const QString& category, const QString& group,
                               const QLocale& locale) const
{
    double price = ParseDiscountValue(priceText);
    const TRabattsatzRec* rate = Discounts.FindRate(category, group);
    // The price must exceed the limit: with limit 100 and 10 percent, 200 becomes 180 but 100
    // stays 100. A negative percentage raises the price, and one above 100 gives 0, not less.
    // Rounding to cents also applies when no rate is found.
    if (rate && price > rate->Limit)
        price = std::max(price - price * rate->Percent / 100, 0.0);
    return FormatDiscountValue(RoundToCents(price), 2, locale);
}

QString FormatDiscountValue(double value, int decimals, const QLocale& locale)
{
    // The number is first written with a dot, whatever the locale, and then adapted: 12.5 with two
    // decimals is "12.50" before that.
    return LocalizeDecimalText(QString::number(value, 'f', decimals), locale);
}

// Text that is not a number counts as 0, so ApplyDiscount turns such a price into zero instead of
// failing.
double ParseDiscountValue(const QString& text) { return IsNumberText(text) ? TextToFloatWithDot(text) : 0; }

QString FormatRatePercent(const TRabattsatzRec& rate, const QLocale& locale)
{
    return FormatDiscountValue(rate.Percent, 2, locale);
}
