/*
 * Lays the configuration's tables, fields, indexes and options over a built-in description, and
 * writes a description back under the same keys. Reading settles the default lengths first, then
 * goes through each table's fields and user indexes; user tables get a change stamp and options as
 * well. For sizes and types the present values serve as defaults, so what the configuration leaves
 * out stays as built in. Writing clears the old subkeys first, or what has gone from the
 * description would come back with the next reading.
 */
#include "configuration/database_description_io.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/node.h"
#include "foundation/system/failure_log.h"

#include <QDebug>

namespace {

const QString tablesKey = "DATABASE\\TABLES";

// Attributes of tablesKey, in the order of TLengthClass.
const QString lengthAttributes[lengthClassCount] = {
    "DefaultLenUserDefined", "DefaultLenMatNr",       "DefaultLenTextLang", "DefaultLenTextKurz",
    "DefaultLenIntegerLen",  "DefaultLenFileNameLen", "DefaultLenVerLen",   "DefaultLenSprkrzl",
    "DefaultLenLfdnr",       "DefaultLenBoolLen",     "DefaultLenGUID"};

// Below the key of a table.
const QString fieldsKey = "Felder";
const QString userIndexesKey = "UserIndexe";
const QString userOptionsKey = "UserOptions";

QString TableKey(const QString& table) { return ChildKey(tablesKey, table); }

QString FieldKey(const QString& table, const QString& field)
{
    return ChildKey(ChildKey(TableKey(table), fieldsKey), field);
}

// Changes the field in place. FixedLength shields the length and its class, FixedType the type;
// captions are read in either case.
void ReadField(const IArvConfigNat& config, const QString& key, TArvDataBaseField& field)
{
    if (!(field.flags & TArvDataBaseField::FixedLength)) {
        field.SetLength(config.ReadInteger(key + "\\Size", field.Length()));
        const int lengthClass = config.ReadInteger(key + "\\LaengenTyp", int(field.lengthClass));
        // A number outside 0 to lengthClassCount - 1 is no TLengthClass, so the field then keeps
        // the class it has.
        if (lengthClass >= 0 && lengthClass < lengthClassCount)
            field.lengthClass = TLengthClass(lengthClass);
    }
    if (!(field.flags & TArvDataBaseField::FixedType))
        field.SetDataType(TDataType(config.ReadInteger(key + "\\Typ", int(field.DataType()))));
    // Must follow the reading of the type: DataType() is passed on, and before that it would still
    // be the built-in one.
    field.typeConfig = ReadTypeConfiguration(config, key, field.DataType());
    field.isMultiLanguage = config.ReadBool(key + "\\MehrSprachig", field.isMultiLanguage);
    field.captions = config.ReadMultiSprache(key + "\\Bezeichnung");
}

void ReadFields(const IArvConfigNat& config, TArvDataBaseTable& table)
{
    // A name may be stored in lower case. Fields without a key of their own have settings too: those of a
    // price depend on the user's country.
    QStringList names = config.ReadSubKeyNames(ChildKey(TableKey(table.Name()), fieldsKey));
    // The comparison ignores case, so a built-in field whose key is in lower case isn't read a
    // second time.
    for (const TArvDataBaseField& field : table.fields)
        if (!names.contains(field.Name(), Qt::CaseInsensitive))
            names += field.Name();
    for (const QString& name : names) {
        TArvDataBaseField newField(name);
        // The look-up goes by the name as the new field holds it, the key by the stored spelling.
        // A name without a built-in field is added first and then filled by ReadField.
        TArvDataBaseField* field = table.fields.Find(newField.Name());
        ReadField(config, FieldKey(table.Name(), name), field ? *field : table.fields.Add(newField));
    }
}

void ReadUserIndexes(const IArvConfigNat& config, TArvDataBaseTable& table)
{
    const QString indexesKey = ChildKey(TableKey(table.Name()), userIndexesKey);
    // Adds to the list without emptying it, so the table should come without user indexes. An
    // entry with no fields is left out.
    for (const QString& name : config.ReadSubKeyNames(indexesKey)) {
        const QString key = ChildKey(indexesKey, name);
        const TArvDataBaseIndex index = {config.ReadStringList(key + "\\Fields"),
                                         config.ReadBool(key + "\\Unique"),
                                         config.ReadBool(key + "\\Uppercase")};
        if (!index.fields.isEmpty())
            table.userIndexes.push_back(index);
    }
}

void ReadUserOptions(const IArvConfigNat& config, TArvDataBaseTable& table)
{
    const QString key = ChildKey(TableKey(table.Name()), userOptionsKey);
    // Missing options are off for the filter and on for the other two, whatever the table held
    // before.
    table.userOptions.useInFilter = config.ReadBool(key + "\\UseInFilter", false);
    table.userOptions.useInUpdate = config.ReadBool(key + "\\UseInUpdate", true);
    table.userOptions.allwaysCopy = config.ReadBool(key + "\\AllwaysCopy", true);
}

// Every table has a change stamp, whether the configuration names it or not.
void AddChangeStamp(TArvDataBaseTable& table)
{
    constexpr int flags = TArvDataBaseField::BuiltIn | TArvDataBaseField::FixedLength |
                          TArvDataBaseField::FixedType | TArvDataBaseField::SystemField;
    // A configured stamp keeps the length and type just read and only has its flags replaced. Set
    // before ReadFields, these flags would have shut out both values.
    if (TArvDataBaseField* stamp = table.fields.Find(MAT::T_STAMP))
        stamp->flags = flags;
    else
        table.fields.Add({MAT::T_STAMP, 8, TDataType::Text, flags});
}

void WriteField(IArvConfigNat& config, const QString& key, const TArvDataBaseField& field)
{
    config.WriteInteger(key + "\\Size", field.Length());
    config.WriteInteger(key + "\\LaengenTyp", int(field.lengthClass));
    config.WriteInteger(key + "\\Typ", int(field.DataType()));
    WriteTypeConfiguration(config, key, field.typeConfig);
    config.WriteMultiSprache(key + "\\Bezeichnung", field.captions);
    config.WriteBool(key + "\\MehrSprachig", field.isMultiLanguage);
}

void WriteUserIndexes(IArvConfigNat& config, const TArvDataBaseTable& table)
{
    const QString indexesKey = ChildKey(TableKey(table.Name()), userIndexesKey);
    // The keys are numbered by position. After going from three indexes to two, Index2 would
    // otherwise remain and be read again.
    config.ClearSubKeys(indexesKey);
    for (size_t i = 0; i < table.userIndexes.size(); ++i) {
        const QString key = indexesKey + "\\Index" + QString::number(i);
        config.WriteStringList(key + "\\Fields", table.userIndexes[i].fields);
        config.WriteBool(key + "\\Unique", table.userIndexes[i].isUnique);
        config.WriteBool(key + "\\Uppercase", table.userIndexes[i].isUpperCase);
    }
}

void WriteUserOptions(IArvConfigNat& config, const TArvDataBaseTable& table)
{
    const QString key = ChildKey(TableKey(table.Name()), userOptionsKey);
    config.ClearSubKeys(key);
    config.WriteBool(key + "\\UseInUpdate", table.userOptions.useInUpdate);
    config.WriteBool(key + "\\AllwaysCopy", table.userOptions.allwaysCopy);
    config.WriteBool(key + "\\UseInFilter", table.userOptions.useInFilter);
}

}  // namespace

void ReadTableFromConfiguration(const IArvConfigNat& config, TArvDataBaseTable& table)
{
    ReadFields(config, table);
    ReadUserIndexes(config, table);
    if (table.IsUserTable()) {
        AddChangeStamp(table);
        ReadUserOptions(config, table);
    }
}

void AddSearchIndexes(TArvDataBaseDescription& description, int dataVersion)
{
    const QString searchTable = "SUCHIND";  // a table that only the configuration declares
    const TArvDataBaseTable* table = description.FindTable(searchTable);
    if (!table || !table->builtInIndexes.empty())
        return;
    description.AddIndex(searchTable, {{KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR}, true});
    if (dataVersion < firstWith::LongerIndexes)
        description.AddIndex(searchTable, {{KATALOG::K_VARI, KATALOG::K_VER}});
}

TArvDataBaseDescription BuildDataBaseDescription(const IArvConfigNat& config,
                                                 TArvDataBaseDescription description, int dataVersion)
{
    for (int i = 0; i < lengthClassCount; ++i) {
        const int length = config.ReadAttributeInt(tablesKey, lengthAttributes[i], -1);
        // The default of -1 marks a missing attribute; like 0 it leaves the built-in length in
        // place.
        if (length > 0)
            description.SetKindLength(TLengthClass(i), length);
    }
    description.Normalize();
    // Tables that only the configuration names start with nothing but that name; the next loop
    // reads their fields along with those of the built-in ones.
    for (const QString& name : config.ReadSubKeyNames(tablesKey))
        if (!description.HasTable(name))
            description.AddTable(TArvDataBaseTable(name));
    for (TArvDataBaseTable& table : description.tables)
        ReadTableFromConfiguration(config, table);
    // Has to wait for the configured tables, since the search table comes from them.
    AddSearchIndexes(description, dataVersion);

    // Taken before the second Normalize, to be compared with the length after it: 8 before and 10
    // after is logged with the 8, and the description is returned all the same.
    const int textNumberLength = description.GetTextNumberLength();
    description.Normalize();
    if (description.GetTextNumberLength() > textNumberLength)
        LogFailure("Text numbers may be longer than the fields that hold them: " +
                   QString::number(textNumberLength));
    return description;
}

void WriteDataBaseDescription(IArvConfigNat& config, TArvDataBaseDescription description)
{
    // The names are checked before the first key is changed or cleared, so a name that can't be
    // stored is found while the old description is still whole.
    for (const TArvDataBaseTable& table : description.tables)
        for (const TArvDataBaseField& field : table.fields)
            CheckKey(FieldKey(table.Name(), field.Name()));
    TUpdateGuard update(config);
    description.Normalize();
    for (int i = 0; i < lengthClassCount; ++i)
        config.WriteAttributeInt(tablesKey, lengthAttributes[i], description.GetKindLength(TLengthClass(i)));
    config.ClearSubKeys(tablesKey);
    for (const TArvDataBaseTable& table : description.tables)
        WriteTableToConfiguration(config, table);
    update.Commit();
}

void WriteTableToConfiguration(IArvConfigNat& config, const TArvDataBaseTable& table)
{
    // A table can be written on its own, so it has its own guard; from WriteDataBaseDescription
    // this one lies within the outer one.
    TUpdateGuard update(config);
    config.ClearSubKeys(ChildKey(TableKey(table.Name()), fieldsKey));
    for (const TArvDataBaseField& field : table.fields)
        WriteField(config, FieldKey(table.Name(), field.Name()), field);
    WriteUserIndexes(config, table);
    if (table.IsUserTable())
        WriteUserOptions(config, table);
    update.Commit();
}

void WriteFieldTypeCode(IArvConfigNat& config, const QString& table, const QString& field, TDataType type)
{
    const QString key = FieldKey(table, field) + "\\Typ";
    if (!config.KeyExists(key))
        config.WriteInteger(key, int(type));
}
