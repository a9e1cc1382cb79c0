// The properties that say where the values of a layout come from: texts made of fields, sort orders and
// groupings. They only describe; the run's data object fills in the values (FillFields).
#pragma once

#include "layouts/layout_property.h"

#include <vector>

enum class TTextDataKind
{
    DatabaseField,  // the name is "TABLE.FIELD"
    Function,       // one of PrintFieldFunctions
    Variable,       // of the run, from the catalogue's control file
    FixedText,      // the name is the text
    PartProperty = 5
};

enum class THigherLevel
{
    Top,
    InstallationPoint,
    LevelsAbove,
    NearestOfType
};

// Takes a value from an assembly above the one that is printed.
struct TPrintConfigDataFromHigherLevel
{
    bool Active = false;
    THigherLevel Type = THigherLevel::Top;
    int EbenenNo = 1;       // for LevelsAbove
    QString TypeName = {};  // for NearestOfType: the type of its parts list

    bool operator==(const TPrintConfigDataFromHigherLevel&) const = default;
};

// The source of one value.
class TPrintPropertyTextDataField
{
public:
    TTextDataKind Kind = TTextDataKind::DatabaseField;
    QString Name = {};
    QString Language = {};  // empty, a code, or the number of one of the run's languages
    TPrintConfigDataFromHigherLevel HigherLevel = {};
    QString Value = {};  // as it was filled in last; neither stored nor compared

    void Assign(const TPrintPropertyTextDataField& source) { *this = source; }
    bool Equals(const TPrintPropertyTextDataField& other) const;
    bool operator==(const TPrintPropertyTextDataField& other) const { return Equals(other); }

    bool IsFunction(QStringView name) const { return Kind == TTextDataKind::Function && Name == name; }
    QString GetTableFieldKey() const;  // the bare "TABLE.FIELD" of a database field; else empty
    QString GetDisplayText() const;
    void LoadFromConfig(const IArvConfigNat& config, const QString& path);
    void SaveToConfig(IArvConfigNat& config, const QString& path) const;
};

using TPrintFields = std::vector<TPrintPropertyTextDataField*>;

// The base of texts and sort orders: a list of fields. References to fields hold until the list changes.
class TPrintFieldListProperty : public TPrintProperty
{
public:
    explicit TPrintFieldListProperty(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                     const QString& caption = {}, const QStringList& tableNames = {});

    std::vector<TPrintPropertyTextDataField> Fields;
    QStringList TableNames;  // those that the editor offers
    void SetTableNames(const QStringList& names) { TableNames = names; }

    int GetFieldCount() const { return int(Fields.size()); }
    TPrintPropertyTextDataField& GetField(int index) { return Fields.at(size_t(index)); }
    void AddField(const TPrintPropertyTextDataField& field) { Fields.push_back(field); }
    void DeleteField(int index) { DeleteListItem(Fields, index); }
    void ExchangeFields(int a, int b) { ExchangeListItems(Fields, a, b); }
    void CollectFields(TPrintFields& fields);  // appends its own

    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;

protected:
    QStringList FieldDisplayTexts() const;
};

QStringList PartsListTableNames();  // what the texts of a layout offer, unless their class knows better

// A text whose "%1", "%2" and so on stand for its fields. Without a format, it is their values with blanks
// between them.
class TPrintPropertyTextData : public TPrintPropertyOf<TPrintPropertyTextData, TPrintFieldListProperty>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    // From 1 on, a value type is the number of one of the run's languages.
    static constexpr int neutral = 0;
    static constexpr int runLanguage = -1;

    int ValueType = neutral;
    QString Format;  // the neutral one
    TArvMultiSprache Formats;
    static auto ValueOf(auto& p) { return std::tie(p.ValueType, p.Format, p.Formats, p.Fields); }

    void Clear();  // the format is then that of the run's language
    void SetValueType(int valueType) { ValueType = valueType; }
    bool IsLanguageNeutral() const { return ValueType == neutral; }
    bool IsFormatEmpty() const { return IsLanguageNeutral() ? Format.isEmpty() : Formats.IsEmpty(); }
    bool UsesFunction(QStringView name) const;

    // The text with the values of its fields, as a mixed string; the values are mixed strings, too. In a run,
    // database fields are shown as their types want it.
    QString GetText(const QStringList& userLanguages, const QString& language) const;
    QString FormatText(const QStringList& values, const QStringList& userLanguages,
                       const QString& language) const;

    void Assign(const TPrintProperty& source) override;
    bool IsDefault() const override { return IsLanguageNeutral() && Format.isEmpty() && Fields.empty(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;

private:
    void LoadSingleValue(const IArvConfigNat& config, const QString& path, int storedKind);
};

// The fields by which records are ordered.
class TPrintPropertySort : public TPrintPropertyOf<TPrintPropertySort, TPrintFieldListProperty>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;

    static auto ValueOf(auto& p) { return std::tie(p.Fields); }
    void Clear() { Fields.clear(); }

    void Assign(const TPrintProperty& source) override;
    bool IsDefault() const override { return Fields.empty(); }
    QString GetDisplayText() const override { return FieldDisplayTexts().join(", "); }
};

// How the values of an index of keywords are joined.
class TPrintPropertyGrouping : public TPrintPropertyOf<TPrintPropertyGrouping>
{
public:
    explicit TPrintPropertyGrouping(const QString& key = {}, TPrintConfigBaseObject* owner = nullptr,
                                    const QString& caption = {});

    bool Enabled = false;
    QString Separator = ", ";
    bool LimitNumValues = false;
    int MaxNumValues = 10;
    QString PlaceHolder = "...";  // follows when there are more
    TPrintPropertySort Fields{"Fields"};
    static auto ValueOf(auto& p)
    {
        return std::tie(p.Enabled, p.Separator, p.LimitNumValues, p.MaxNumValues, p.PlaceHolder,
                        p.Fields.Fields, p.Fields.TableNames);
    }

    void Reset();

    void SetOwner(TPrintConfigBaseObject* owner) override;
    bool Equals(const TPrintProperty& other) const override;  // in the settings that take effect
    bool IsDefault() const override { return !Enabled; }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override;
};
