/*
 * Builds the description of the built-in tables for one data version, and defines the constants
 * that hold their names. The rows are included several times, each time with other macros: first
 * they become the name constants, then one array each for tables, fields and indexes.
 * DeclareBuiltInTables walks these arrays and keeps the rows whose versions contain the wanted
 * one. Tables must go in first, because fields and indexes are taken only if their table is
 * already in the description. The arrays refer to the name constants and don't copy them, so the
 * constants must exist before and live as long.
 */
#include "configuration/built_in_tables.h"

#include "configuration/database_description.h"
#include "foundation/containers/string_lists.h"

#include <limits>
#include <span>

namespace {

// Counts from 1 while the array counts from 0: for B_EMPF, element 0 is "B_EMPF1" and element 19
// is "B_EMPF20".
std::array<QString, 20> NumberedNames(const QString& prefix)
{
    std::array<QString, 20> names;
    for (size_t i = 0; i < names.size(); ++i)
        names[i] = prefix + QString::number(i + 1);
    return names;
}

}  // namespace

// Constants of other files are made from the names, so the names are there before all others.
#define EARLY [[gnu::init_priority(101)]]
// The constant has the same name as the struct that holds its fields. Used alone, MAT is the text;
// in front of :: the compiler looks only for types and namespaces and so finds the struct. That is
// why both MAT and MAT::M_MATNR work.
#define TABLE(table, ...) EARLY const QString table = QStringLiteral(#table);
// The # takes the name as it is written in the row, so the text in the database and the name in
// the code can't drift apart. Renaming a field here renames the column too.
#define FIELD(table, field, ...) EARLY const QString table::field = QStringLiteral(#field);
// These names are put together at run time, so they depend on the early initialization even more
// plainly than the literals do.
#define FIELDS(table, fields, ...)                                                                           \
    EARLY const std::array<QString, 20> table::fields = NumberedNames(QStringLiteral(#fields));
#include "configuration/built_in_tables_data.h"

namespace {

// A half-open range: first belongs to it, end doesn't. From(36) and Below(36) therefore meet
// without gap or overlap: 35 is only in the second, 36 only in the first.
struct TVersions
{
    // With both defaults a row holds for every version from 0 on, which is what a row without
    // versions gets.
    int first = 0;
    int end = std::numeric_limits<int>::max();

    bool Contain(int version) const { return first <= version && version < end; }
};

// Joins the data type with the language flag, so that a row needs one word for both: Text and
// MultiLanguage have the same type and differ only in the flag.
struct TKind
{
    TDataType type;
    bool isMultiLanguage = false;
};

// The flags are independent of each other; the words Plain, Unique and so on name the combinations
// that the rows use.
struct TIndexKind
{
    bool isUnique = false;
    bool isUpperCase = false;
    bool isNotLocal = false;
};

// The members stand in the order of the arguments of TABLE, since the macro passes them on by
// position. The versions come last because a row may leave them out.
struct TTableRow
{
    const QString& name;
    QString caption;
    bool isInFilter;
    TVersions versions = {};
};

struct TFieldRow
{
    const QString& table;
    // One name for a FIELD row and twenty for a FIELDS row, so that both kinds fit into one array.
    // The span only points at the static constants.
    std::span<const QString> names;
    int length;
    TKind kind;
    int flags;
    // The macro puts TLengthClass:: in front of the word in the row. So LongText in this column is
    // a length class, while LongText in the column of the kind is the TKind constant below.
    TLengthClass lengthClass;
    TVersions versions = {};
};

struct TIndexRow
{
    const QString& table;
    // Names joined by a comma and one blank, as SplitString gets them later. Being plain text,
    // they aren't checked by the compiler against the fields.
    QString fields;
    TIndexKind kind;
    TVersions versions = {};
};

// The words of the rows.
constexpr TVersions From(int version) { return {.first = version}; }
// Starts at the default 0, so Below(20) holds for 0 to 19.
constexpr TVersions Below(int version) { return {.end = version}; }
// The second number is already outside: Between(27, 32) holds for 27 to 31.
constexpr TVersions Between(int first, int end) { return {first, end}; }

constexpr bool InFilter = true;
constexpr bool NotInFilter = false;

constexpr TKind Text = {TDataType::Text};
constexpr TKind MultiLanguage = {TDataType::Text, true};
constexpr TKind LongText = {TDataType::LongText};
constexpr TKind Binary = {TDataType::Binary};
constexpr TKind Boolean = {TDataType::Boolean};
constexpr TKind Price = {TDataType::Price};

// Lacks SystemField, which the three below have. These build on each other: System is AnyType with
// a fixed type, and Fixed is System with a fixed length, so a flag added to AnyType reaches all
// three.
constexpr int Shown = TArvDataBaseField::BuiltIn | TArvDataBaseField::FixedType;
constexpr int AnyType = TArvDataBaseField::BuiltIn | TArvDataBaseField::SystemField;
constexpr int System = AnyType | TArvDataBaseField::FixedType;
constexpr int Fixed = System | TArvDataBaseField::FixedLength;

constexpr TIndexKind Plain = {};
constexpr TIndexKind Unique = {.isUnique = true};
constexpr TIndexKind UpperCase = {.isUpperCase = true};
// Unique like the one above, but also marked as not local; only the description gets this mark,
// nothing here acts on it.
constexpr TIndexKind UniqueOnServers = {.isUnique = true, .isNotLocal = true};

// The including file undefines the macros at its end, so each array defines just those it needs.
// Rows of the other kinds expand to nothing.
const TTableRow tableRows[] = {
#define TABLE(table, ...) {table, __VA_ARGS__},
#include "configuration/built_in_tables_data.h"
};

// A row without versions leaves a comma before the closing brace, which an initializer list
// allows; the member then keeps its default. FIELD wraps the address of its one name into a span
// of length 1, while FIELDS hands over its whole array.
const TFieldRow fieldRows[] = {
#define FIELD(table, field, length, kind, flags, lengthClass, ...)                                           \
    {table, {&table::field, 1}, length, kind, flags, TLengthClass::lengthClass, __VA_ARGS__},
#define FIELDS(table, fields, length, kind, flags, lengthClass, ...)                                         \
    {table, table::fields, length, kind, flags, TLengthClass::lengthClass, __VA_ARGS__},
#include "configuration/built_in_tables_data.h"
};

// The order of the rows is kept up to AddIndex, and it counts: the first unique index is the
// primary key.
const TIndexRow indexRows[] = {
#define INDEX(table, ...) {table, __VA_ARGS__},
#include "configuration/built_in_tables_data.h"
};

}  // namespace

// As an example, POOL in version 34 gets P_IMAGES, P_VER, P_DATA, P_BEM, P_IMGTYPE and T_STAMP,
// with P_IMAGES and P_VER as its key. In version 36 P_SPRACH and P_USAGE come in and join the key,
// and P_BEM drops out.
TArvDataBaseDescription DeclareBuiltInTables(int dataVersion)
{
    TArvDataBaseDescription description;
    for (const TTableRow& row : tableRows) {
        // Leaving out the table is enough to leave out all that belongs to it, as the loops below
        // ask HasTable. In version 33 WEBPOOL is missing, and so is WP_IMAGES, though its own row
        // names no version.
        if (!row.versions.Contain(dataVersion))
            continue;
        TArvDataBaseTable table(row.name, row.caption, true);
        table.userOptions.useInFilter = row.isInFilter;
        description.AddTable(table);
    }
    // Fields are added in the order of the rows, and the twenty names of a FIELDS row follow each
    // other at its place.
    for (const TFieldRow& row : fieldRows)
        if (description.HasTable(row.table) && row.versions.Contain(dataVersion))
            for (const QString& name : row.names)
                description.AddField(row.table, {name, row.length, row.kind.type, row.flags, row.lengthClass,
                                                 row.kind.isMultiLanguage});
    // Goes only by the versions of the index and its table, not by those of the fields it names.
    // Whoever changes the versions of a field must therefore change its indexes along with it.
    for (const TIndexRow& row : indexRows)
        if (description.HasTable(row.table) && row.versions.Contain(dataVersion))
            description.AddIndex(row.table, {SplitString(row.fields, ", "), row.kind.isUnique,
                                             row.kind.isUpperCase, row.kind.isNotLocal});
    return description;
}
