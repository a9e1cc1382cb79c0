// TArvDataBaseDescription: the tables of the catalogue database with their fields and indexes, as the data
// version and the configuration make them.
#pragma once

#include "configuration/named_list.h"
#include "configuration/type_config.h"

#include <array>

enum class TLengthClass  // the fields of a class are equally long
{
    Own,      // apart from these
    KeyText,  // part numbers, keys of assemblies and documents, text numbers
    LongText,
    ShortText,
    Number,
    FileName,
    Version,
    Language,
    RunningNumber,
    Flag,
    Identifier
};

inline constexpr int lengthClassCount = int(TLengthClass::Identifier) + 1;

class TArvDataBaseField
{
public:
    enum TFlag
    {
        BuiltIn = 1,
        FixedLength = 2,  // no setting changes it, and it does not count for the length of the class
        FixedType = 4,
        SystemField = 8  // hidden from users who choose a field, unless they ask for it
    };

    TArvDataBaseField(const QString& name, int length = 50, TDataType type = TDataType::Text, int flags = 0,
                      TLengthClass lengthClass = TLengthClass::Own, bool isMultiLanguage = false);

    const QString& Name() const { return m_name; }  // in upper case
    int Length() const { return m_length; }         // in characters
    void SetLength(int length);                     // the digits of a price follow it
    TDataType DataType() const { return m_dataType; }
    void SetDataType(TDataType type);  // another type begins with its default settings

    bool IsBoolean() const { return m_dataType == TDataType::Boolean; }
    bool IsUserField() const { return !(flags & BuiltIn); }
    bool SameDefinition(const TArvDataBaseField& other) const;  // captions and type settings may differ

    int flags;
    TLengthClass lengthClass;
    bool isMultiLanguage;  // holds the number of a text, which stands in SPRACHE
    TTypeConfig typeConfig;
    TArvMultiSprache captions;

private:
    QString m_name;
    int m_length;
    TDataType m_dataType;
};

struct TArvDataBaseIndex
{
    QStringList fields;
    bool isUnique = false;
    bool isUpperCase = false;  // compares without regard to letter case
    bool isNotLocal = false;   // only database servers have it

    bool SameFields(const TArvDataBaseIndex& other) const { return fields == other.fields; }
};

struct TArvDataBaseTableUserOptions
{
    bool useInUpdate = true;
    bool allwaysCopy = true;
    bool useInFilter = false;  // offered in the display filter
};

class TArvDataBaseTable
{
public:
    explicit TArvDataBaseTable(const QString& name, const QString& caption = {}, bool isBuiltIn = false);

    const QString& Name() const { return m_name; }
    QString GetCaption(const QString& languageCode = {}) const;  // translated; the name when there is none
    bool IsUserTable() const { return !isBuiltIn; }

    const TArvDataBaseField* FindField(const QString& name) const { return fields.Find(name); }
    bool HasField(const QString& name) const { return FindField(name) != nullptr; }

    int IndexCount() const { return int(builtInIndexes.size() + userIndexes.size()); }
    const TArvDataBaseIndex& GetIndex(int position) const;  // the built-in ones come first
    const TArvDataBaseIndex* GetPrimaryIndex() const;       // the first unique one
    bool IsPrimaryIndex(const TArvDataBaseIndex& index) const { return &index == GetPrimaryIndex(); }
    QStringList GetPrimaryKeyFields() const;

    bool SameIndexes(const TArvDataBaseTable& other) const;
    bool SameStructure(const TArvDataBaseTable& other) const;

    QString caption;  // as a rule a "!!" text
    bool isBuiltIn;
    TNamedList<TArvDataBaseField> fields;  // in the order of the columns
    std::vector<TArvDataBaseIndex> builtInIndexes;
    std::vector<TArvDataBaseIndex> userIndexes;
    TArvDataBaseTableUserOptions userOptions;

private:
    QString m_name;
};

// Names of tables are compared exactly. A field is also found by its name in lower case.
class TArvDataBaseDescription
{
public:
    TNamedList<TArvDataBaseTable> tables;

    const TArvDataBaseTable* FindTable(const QString& name) const { return tables.Find(name); }
    bool HasTable(const QString& name) const { return FindTable(name) != nullptr; }
    const TArvDataBaseField* FindField(const QString& table, const QString& field) const;
    const TArvDataBaseField* FindFieldByKey(const QString& key) const;  // "TABLE.FIELD"
    TPriceTypeConfig GetPriceSettings(const QString& key) const;        // the usual ones of any other field
    QStringList GetPrimaryKeyFields(const QString& table) const;

    bool IsMultiLanguageField(const QString& table, const QString& field) const;
    bool IsEnumField(const QString& table, const QString& field) const;
    bool IsLanguageField(const QString& table, const QString& field) const;  // of documents and chapters
    bool HasBinaryField(const QString& table) const;

    void AddTable(const TArvDataBaseTable& table) { tables.Add(table); }
    void AddField(const QString& table, const TArvDataBaseField& field);  // the table must be there
    void AddIndex(const QString& table, const TArvDataBaseIndex& index);

    int GetKindLength(TLengthClass lengthClass) const;  // as it was set, else that of the longest field
    void SetKindLength(TLengthClass lengthClass, int length);
    int GetTextLength() const;        // of a text in SPRACHE
    int GetTextNumberLength() const;  // of its number
    void Normalize();                 // makes the fields of each class equally long

private:
    TArvDataBaseTable& ExistingTable(const QString& name);
    void ApplyKindLength(TLengthClass lengthClass, int length);

    std::array<int, lengthClassCount> m_kindLengths = {};  // 0: not set
};

// Characters that a user cannot type into the field.
QString GetForbiddenInputChars(const QString& table, const QString& field);
