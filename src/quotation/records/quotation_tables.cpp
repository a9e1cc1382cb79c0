/*
 * Turns the rows of quotation_tables_data.h into string constants and into the description of a
 * database. The data file is included once for the constants and once for each of the three row
 * arrays, with another macro defined before it, and undefines its macros at the end.
 * DeclareQuotationTables fills a description from the arrays; SetQuotationFieldCaptions finds the
 * fields in such a description again by their names.
 */
#include "quotation/records/quotation_tables.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "foundation/containers/string_lists.h"
#include "foundation/text/translation.h"

// Constants of other files are made from the names, so the names are there before all others.
#define EARLY [[gnu::init_priority(101)]]
#define TABLE(table, ...) EARLY const QString table = QStringLiteral(#table);
#define FIELD(table, field, ...) EARLY const QString table::field = QStringLiteral(#field);
#include "quotation/records/quotation_tables_data.h"

namespace {

constexpr int systemField =
    TArvDataBaseField::BuiltIn | TArvDataBaseField::FixedType | TArvDataBaseField::SystemField;

struct TTableRow
{
    // Refers to the constant itself, which lives as long as the program.
    const QString& name;
    QString caption;
};

struct TFieldRow
{
    const QString& table;
    const QString& name;
    int length;
    TDataType type;
    TLengthClass lengthClass;
    QString caption;
};

struct TIndexRow
{
    const QString& table;
    QString fields;
};

// The data file defines the missing macros as empty, so just the TABLE lines leave something in
// this array. The two arrays below work alike.
const TTableRow tableRows[] = {
#define TABLE(table, caption) {table, caption},
#include "quotation/records/quotation_tables_data.h"
};

const TFieldRow fieldRows[] = {
#define FIELD(table, field, length, type, lengthClass, caption)                                              \
    {table, table::field, length, TDataType::type, TLengthClass::lengthClass, caption},
#include "quotation/records/quotation_tables_data.h"
};

const TIndexRow indexRows[] = {
#define INDEX(table, fields) {table, fields},
#include "quotation/records/quotation_tables_data.h"
};

// KEYVALUE has no rows in the data file, so it is put together here, with KV_KEY as its primary
// key.
void AddKeyValueTable(TArvDataBaseDescription& description)
{
    description.AddTable(TArvDataBaseTable(KEYVALUE, "!!Key-Value", true));
    description.AddField(KEYVALUE, {KEYVALUE::KV_KEY, 50, TDataType::Text, systemField});
    description.AddField(KEYVALUE, {KEYVALUE::KV_VALUE, 50, TDataType::Text, systemField});
    description.AddIndex(KEYVALUE, {{KEYVALUE::KV_KEY}, true});
}

}  // namespace

void DeclareQuotationTables(TArvDataBaseDescription& description)
{
    AddKeyValueTable(description);
    // Tables come before fields and indexes, which are added to them by name.
    for (const TTableRow& row : tableRows)
        description.AddTable(TArvDataBaseTable(row.name, row.caption, true));
    for (const TFieldRow& row : fieldRows)
        description.AddField(row.table, {row.name, row.length, row.type, systemField, row.lengthClass});
    // The first index of a table finds no primary one yet and becomes it: for USERTAB that is
    // U_ID, while U_CUSTNO and U_TYPE follow as ordinary ones. So the order of the INDEX lines
    // matters.
    for (const TIndexRow& row : indexRows)
        description.AddIndex(row.table, {SplitString(row.fields, ", "),
                                         description.FindTable(row.table)->GetPrimaryIndex() == nullptr});
    // Goes over the description rather than the rows, so that KEYVALUE gets its stamp too.
    for (const TArvDataBaseTable& table : description.tables)
        description.AddField(
            table.Name(), {MAT::T_STAMP, 8, TDataType::Text, systemField | TArvDataBaseField::FixedLength});
    description.Normalize();
}

void SetQuotationFieldCaptions(TArvDataBaseDescription& description)
{
    for (const TFieldRow& row : fieldRows) {
        TArvDataBaseTable* table = description.tables.Find(row.table);
        TArvDataBaseField* field = table ? table->fields.Find(row.name) : nullptr;
        // A table or field that the description lacks is passed over.
        if (!field || row.caption.isEmpty())
            continue;
        for (const QString& language : TArvConfig::GetSelectableLanguages())
            field->captions.SetText(language, TranslateText(row.caption, language));
    }
}
