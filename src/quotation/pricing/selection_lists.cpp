/*
 * Holds the lists from which terms of a quote are chosen, and moves them between the
 * configuration, combo boxes and printed text. ReadLookupFields loads the dealer's lists or builds
 * them from the tables at the top. TLookupFields finds a list by its name and leaves the values to
 * TLookupField, which finds them by name or index. Both are stored as a "Count" with numbered
 * subkeys, and an index in a filled combo box is also the index of the value.
 */
#include "quotation/pricing/selection_lists.h"

#include "configuration/config.h"
#include "configuration/merged_rows.h"
#include "configuration/prices.h"
#include "foundation/text/translation.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/order.h"

#include <QComboBox>
#include <algorithm>

const std::vector<TDefLookupField>& DefaultLookupFields()
{
    // The names are what SetDefaultValues and GetDeliveryTerm search by, so a changed name has to
    // change there too. Delivery terms are kept by code, transport types by their text.
    static const std::vector<TDefLookupField> fields = {{"DeliveryTerm", "!!Lieferbedingungen:", true},
                                                        {"TransportType", "!!Versandart:", false}};
    return fields;
}

const std::vector<TDefRefList>& DeliveryTermList()
{
    // Also serves dealers with lists of their own: LookupDeliveryTermCaption finds the caption
    // here for a code that their list doesn't have. The order is that of the choices in the
    // built-in list.
    static const std::vector<TDefRefList> values = {{"EXW", "!!Ex Works (EXW)"},
                                                    {"FCA", "!!Free Carrier (FCA)"},
                                                    {"FAS", "!!Free Alongside Ship (FAS)"},
                                                    {"FOB", "!!Free On Board (FOB)"},
                                                    {"CFR", "!!Cost and Freight (CFR)"},
                                                    {"CIF", "!!Cost, Insurance and Freight (CIF)"},
                                                    {"CPT", "!!Carriage paid to (CPT)"},
                                                    {"CIP", "!!Carriage and Insuracne paid to (CIP)"},
                                                    {"DAF", "!!Delivered at Frontier (DAF)"},
                                                    {"DES", "!!Delivered ex Ship (DES)"},
                                                    {"DEQ", "!!Delivered ex Quay (DEQ)"},
                                                    {"DDU", "!!Delivered duty unpaid (DDU)"},
                                                    {"DDP", "!!Delivered Duty Paid (DDP)"}};
    return values;
}

const std::vector<TDefRefList>& TransportTypeList()
{
    // These have no codes, which fits a list whose text is kept instead of a name.
    static const std::vector<TDefRefList> values = {
        {"", "!!Luftfracht"}, {"", "!!Bahntransport"}, {"", "!!Container-Packing"}};
    return values;
}

QString LookupDeliveryTermCaption(const QString& code)
{
    const auto found = std::ranges::find(DeliveryTermList(), code, &TDefRefList::code);
    return found == DeliveryTermList().end() ? code : found->caption;
}

int TLookupField::IndexOfValue(const QString& name) const
{
    // With duplicate names the first one wins. An empty name would match the first value without a
    // name, which TLookupFields::IndexOfValue prevents.
    const auto found = std::ranges::find(m_values, name, &TValue::name);
    return found == m_values.end() ? -1 : int(found - m_values.begin());
}

void TLookupField::InitFromDef(const TDefLookupField& definition)
{
    // Sets up the list without touching its values; SetDefaultValues fills those in a second step.
    Name = definition.name;
    Caption = definition.caption;
    IsRef = definition.isRef;
}

void TLookupField::MergeStored(const TLookupField& loaded, const TLookupField& stored)
{
    // Values without a name, such as the built-in transport types, are told apart by their text.
    // By name alone they would all count as the same row.
    const auto nameOf = [](const TValue& value) {
        return value.name.isEmpty() ? value.text.GetTextOrOther({}) : value.name;
    };
    // Three states meet here: the values as edited, as they were when loaded, and as they are
    // stored now. Name, caption and IsRef of the list aren't merged.
    m_values = MergeRows(m_values, loaded.m_values, stored.m_values, nameOf);
}

static QString ValueKey(const QString& key, int index)
{
    // Nested below FieldKey: the first value of the second list is at
    // "\\LookupField1\\LookupValues0" under the key of the lists.
    return key + "\\LookupValues" + QString::number(index);
}

void TLookupField::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    Caption = config.ReadAttribute(key, "Caption");
    Name = config.ReadAttribute(key, "Name");
    IsRef = config.ReadAttributeBool(key, "IsRef");
    const int count = config.ReadAttributeInt(key, "Count");
    // Reading ends at the first missing subkey, even if "Count" is higher: with a count of 5 and
    // subkeys 0 to 2, three values are loaded. The numbering must therefore have no gaps.
    for (int i = 0; i < count && config.KeyExists(ValueKey(key, i)); ++i)
        AddValue(config.ReadAttribute(ValueKey(key, i), "Name"), config.ReadMultiSprache(ValueKey(key, i)));
}

void TLookupField::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    config.WriteAttribute(key, "Caption", Caption);
    config.WriteAttribute(key, "Name", Name);
    config.WriteAttributeBool(key, "IsRef", IsRef);
    // Subkeys left over from a longer list aren't removed here. The lower count keeps
    // LoadFromConfig from reading them.
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i) {
        config.WriteMultiSprache(ValueKey(key, i), GetValueText(i));
        config.WriteAttribute(ValueKey(key, i), "Name", GetValueName(i));
    }
}

const TLookupField* TLookupFields::FindField(const QString& name) const
{
    // The pointer leads into m_fields, so adding, deleting or clearing lists makes it invalid.
    const auto found = std::ranges::find(m_fields, name, &TLookupField::Name);
    return found == m_fields.end() ? nullptr : &*found;
}

int TLookupFields::IndexOfValue(const QString& list, const QString& name) const
{
    const TLookupField* field = FindField(list);
    // An empty name means that nothing was chosen. Without this test it would select the first
    // value that has no name.
    return field && !name.isEmpty() ? field->IndexOfValue(name) : -1;
}

QString TLookupFields::GetValueName(const QString& list, int index) const
{
    const TLookupField* field = FindField(list);
    // Takes any index, also the -1 of a combo box without a selection, which would make
    // TLookupField::GetValueName throw.
    return field && index >= 0 && index < field->Count() ? field->GetValueName(index) : QString();
}

QStringList TLookupFields::GetTexts(const QString& list, const QString& language) const
{
    const TLookupField* field = FindField(list);
    QStringList texts;
    // No value is skipped, even if its text is empty, so that the position in the result stays the
    // index of the value.
    for (int i = 0; field && i < field->Count(); ++i)
        texts += field->GetValueText(i).GetTextOrOther(language);
    return texts;
}

QString TLookupFields::GetDeliveryTerm(const TOrder& order, const QString& language) const
{
    const QString code = order.GetDetail(order_details::DeliveryTerm);
    const int index = IndexOfValue(order_details::DeliveryTerm, code);
    const QString kept = order.GetDetail(order_details::DeliveryTermText);
    // The kept text wins when the quote is closed or its term is no longer in the list. Otherwise
    // the list's present text applies, so an open quote follows the dealer's changes.
    if (!kept.isEmpty() && (index < 0 || order.IsQuoteFinal()))
        return kept;
    // With index -1, value() gives an empty text and the built-in caption steps in: "FOB" missing
    // from the list becomes the translated "!!Free On Board (FOB)". An unknown code is shown
    // itself.
    const QString text = GetTexts(order_details::DeliveryTerm, language).value(index);
    return text.isEmpty() ? TranslateText(LookupDeliveryTermCaption(code), language) : text;
}

void TLookupFields::MergeStored(const TLookupFields& loaded, const TLookupFields& stored)
{
    for (TLookupField& field : m_fields) {
        const TLookupField* before = loaded.FindField(field.Name);
        const TLookupField* now = stored.FindField(field.Name);
        // A list is merged when it exists in all three states. One that was added here, or is gone
        // from the configuration, stays as it is.
        if (before && now)
            field.MergeStored(*before, *now);
    }
}

void TLookupFields::FillCombo(QComboBox& combo, const QString& list, const QString& language) const
{
    combo.clear();
    // Qt selects the first entry when an empty combo box is filled, so a caller who wants another
    // one, or none, sets it afterwards.
    combo.addItems(GetTexts(list, language));
}

void TLookupFields::InitFromDefs(const std::vector<TDefLookupField>& definitions)
{
    Clear();
    for (const TDefLookupField& definition : definitions)
        m_fields.emplace_back().InitFromDef(definition);
}

void TLookupFields::SetDefaultValues(const QString& list, const std::vector<TDefRefList>& values,
                                     const QStringList& languages)
{
    const auto field = std::ranges::find(m_fields, list, &TLookupField::Name);
    if (field == m_fields.end())
        return;
    // Replaces the values of the list instead of adding to them, so a second call leaves no
    // duplicates.
    field->Clear();
    for (const TDefRefList& value : values) {
        TArvMultiSprache text;
        // The caption is translated now and stored as text, so the list has texts just for the
        // languages passed in.
        for (const QString& language : languages)
            text.SetText(language, TranslateText(value.caption, language));
        field->AddValue(value.code, text);
    }
}

static QString FieldKey(const QString& key, int index)
{
    return key + "\\LookupField" + QString::number(index);
}

void TLookupFields::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    const int count = config.ReadAttributeInt(key, "Count");
    for (int i = 0; i < count && config.KeyExists(FieldKey(key, i)); ++i)
        m_fields.emplace_back().LoadFromConfig(config, FieldKey(key, i));
}

void TLookupFields::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    // Count and lists are written under one guard. Commit comes last, so an exception on the way
    // leaves without it.
    TUpdateGuard update(config);
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i)
        GetItem(i).SaveToConfig(config, FieldKey(key, i));
    update.Commit();
}

TLookupFields ReadLookupFields(const TArvConfig& catalogue, const IArvConfigNat& quotation)
{
    TLookupFields fields;
    // What decides is whether the key exists, not whether it holds lists: a dealer who has deleted
    // them all gets none, and the built-in ones don't return.
    if (quotation.KeyExists(keys::LookupFields)) {
        fields.LoadFromConfig(quotation, keys::LookupFields);
        return fields;
    }
    const QStringList languages = catalogue.GetViewerLanguages();
    // The lists must exist before they are filled, since SetDefaultValues does nothing for a name
    // that it can't find.
    fields.InitFromDefs(DefaultLookupFields());
    fields.SetDefaultValues("DeliveryTerm", DeliveryTermList(), languages);
    fields.SetDefaultValues("TransportType", TransportTypeList(), languages);
    return fields;
}

void FillCurrencyCombo(QComboBox& combo, const TLandCodeRecs& countries, const QString& currency,
                       const QString& country)
{
    int selected = -1;
    combo.clear();
    for (int i = 0; i < countries.Count(); ++i) {
        const TCurrencyRec& entry = *countries.GetItem(i);
        combo.addItem(entry.wkz + u'/' + entry.land);
        // Currency and country have to match together, because countries share currencies: "EUR"
        // alone would fit both "EUR/DE" and "EUR/AT".
        if (entry.wkz == currency && entry.land == country)
            selected = i;
    }
    // Also needed when nothing matched: the first addItem has made its entry the current one, and
    // -1 takes that back.
    combo.setCurrentIndex(selected);
}
