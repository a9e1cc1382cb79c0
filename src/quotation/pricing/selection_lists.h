// TLookupFields: the lists from which terms of a quote are chosen, such as delivery terms.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <vector>

class IArvConfigNat;
class QComboBox;
class TArvConfig;
class TLandCodeRecs;
class TOrder;

struct TDefLookupField  // a built-in list
{
    QString name;
    QString caption;
    bool isRef;
};

struct TDefRefList  // a built-in value
{
    QString code;
    QString caption;
};

const std::vector<TDefLookupField>& DefaultLookupFields();
const std::vector<TDefRefList>& DeliveryTermList();
const std::vector<TDefRefList>& TransportTypeList();
QString LookupDeliveryTermCaption(const QString& code);  // a "!!" text; an unknown code as it is

class TLookupField
{
public:
    QString Name;
    QString Caption;     // a "!!" text
    bool IsRef = false;  // orders keep the value's name, else its text

    int Count() const { return int(m_values.size()); }
    QString GetValueName(int index) const { return m_values.at(size_t(index)).name; }
    void SetValueName(int index, const QString& name) { m_values.at(size_t(index)).name = name; }
    const TArvMultiSprache& GetValueText(int index) const { return m_values.at(size_t(index)).text; }
    void SetValueText(int index, const TArvMultiSprache& text) { m_values.at(size_t(index)).text = text; }
    int IndexOfValue(const QString& name) const;  // -1 when absent
    void AddValue(const QString& name, const TArvMultiSprache& text) { m_values.push_back({name, text}); }
    void Delete(int index) { m_values.erase(m_values.begin() + index); }
    void Clear() { m_values.clear(); }

    bool operator==(const TLookupField&) const = default;
    void MergeStored(const TLookupField& loaded, const TLookupField& stored);  // as TLandCodeRecs

    void InitFromDef(const TDefLookupField& definition);
    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    struct TValue
    {
        QString name;
        TArvMultiSprache text;

        bool operator==(const TValue& other) const
        {
            return name == other.name && text.IsEquivalent(other.text);
        }
    };

    std::vector<TValue> m_values;
};

class TLookupFields
{
public:
    int Count() const { return int(m_fields.size()); }
    const TLookupField& GetItem(int index) const { return m_fields.at(size_t(index)); }
    TLookupField& GetItem(int index) { return m_fields.at(size_t(index)); }
    const TLookupField* FindField(const QString& name) const;          // none when absent
    int IndexOfValue(const QString& list, const QString& name) const;  // -1 also without a name
    QString GetValueName(const QString& list, int index) const;        // empty when absent
    // A text that the dealer hasn't translated is in another language.
    QStringList GetTexts(const QString& list, const QString& language) const;
    // What the customer reads. A closed quote has its own text, and so has one whose term was deleted since.
    QString GetDeliveryTerm(const TOrder& order, const QString& language) const;
    void FillCombo(QComboBox& combo, const QString& list, const QString& language) const;

    bool operator==(const TLookupFields&) const = default;
    void MergeStored(const TLookupFields& loaded, const TLookupFields& stored);  // as TLandCodeRecs
    void Add(const TLookupField& field) { m_fields.push_back(field); }
    void Delete(int index) { m_fields.erase(m_fields.begin() + index); }
    void Clear() { m_fields.clear(); }
    void InitFromDefs(const std::vector<TDefLookupField>& definitions);
    void SetDefaultValues(const QString& list, const std::vector<TDefRefList>& values,
                          const QStringList& languages);

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    std::vector<TLookupField> m_fields;
};

// The dealer's lists; while he has none, the built-in ones in the languages of the viewer.
TLookupFields ReadLookupFields(const TArvConfig& catalogue, const IArvConfigNat& quotation);

// "EUR/DE" for each entry. The last one with this currency and country is selected, or none.
void FillCurrencyCombo(QComboBox& combo, const TLandCodeRecs& countries, const QString& currency,
                       const QString& country);
