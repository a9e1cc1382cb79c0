/*
 * Finds the stored part number that a typed one stands for, though the two may differ in
 * separators, letters or digits. A condition in the database first picks the rows that may fit,
 * and their values are then compared here. Numbers are looked up among the materials or in the
 * history of replaced parts. OnSkipRow is set aside during these searches and restored afterwards,
 * so that hidden rows count too.
 */
#include "search/parts_by_number.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/part_history.h"
#include "foundation/text/number_groups.h"
#include "foundation/text/patterns.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "foundation/text/typed_part_numbers.h"
#include "sql/sql_model.h"

#include <QScopedValueRollback>
#include <algorithm>

static TSqlCondition MayBeInPlainLetters(const TSqlField& column, const QString& number)
{
    // Only a first choice: the star lets anything stand before the number, so the callers compare
    // the values themselves.
    TSqlCondition condition;
    condition.AddFunctionCondition("plain", column, "like",
                                   u'*' + InPlainLetters(PatternForAnySeparators(number)));
    return condition;
}

QString ExactNumber(const QStringList& stored, const QString& typed)
{
    if (stored.contains(typed))
        return typed;
    const auto asTyped = [](const QString& number) { return WithTypedLetters(WithUsualDigits(number)); };
    // A set, so a number stored several times counts once. Two different ones that fit equally
    // give an empty result.
    QSet<QString> same;
    for (const QString& number : stored)
        if (asTyped(number) == asTyped(typed))
            same += number;
    return same.size() == 1 ? *same.begin() : QString();
}

static TArvRecords ReadRowsOfNumber(TArvDbs& dbs, const QString& table, const QString& field,
                                    const QString& number)
{
    const QString wanted = WithoutSeparators(number);
    // Nothing is left of a number made of separators alone, so there would be nothing to compare
    // with.
    if (wanted.isEmpty())
        return {};
    TArvRecords rows = dbs.ReadRecordsWhere(table, MayBeInPlainLetters({table, field}, number));
    rows.DeleteIf([&](const TArvRecord& row) { return WithoutSeparators(row.GetValue(field)) != wanted; });
    QStringList stored;
    for (const TArvRecord& row : rows)
        stored += row.GetValue(field);
    // Where the dash is a separator, typing 12-34 finds both 12-34 and 1234, and this keeps the
    // first alone. Without an exact number all stay.
    if (const QString exact = ExactNumber(stored, number); !exact.isEmpty())
        rows.DeleteIf([&](const TArvRecord& row) { return row.GetValue(field) != exact; });
    return rows;
}

static std::optional<TReplacedPart> FindInHistory(TArvDbs& dbs, const QString& number)
{
    for (const bool older : {false, true}) {
        const QString numberField = older ? HISTORY::H_MATNR_N : HISTORY::H_MATNR_A;
        for (const TArvRecord& row : ReadRowsOfNumber(dbs, HISTORY, numberField, number)) {
            const TReplacedPart part = {
                {row.GetValue(numberField), row.GetValue(older ? HISTORY::H_MVER_N : HISTORY::H_MVER_A)},
                older};
            // Ends the whole search, not just this row: a part that a position still uses does not
            // count as replaced.
            if (dbs.ReadRecord(KATALOG, MaterialUsesKey(part.material)))
                return {};  // only not where the user has searched, or hidden by the filter
            if (CheckPartHistory(dbs, part.material, older, !older))
                return part;
        }
    }
    return {};
}

std::optional<TReplacedPart> FindReplacedPart(TArvDbs& dbs, const QString& number)
{
    if (HasWildcards(number))
        return {};
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    // The typed number comes first, then the material numbers of rows that have it in M_BESTNR.
    QStringList materials = {number};
    for (const TArvRecord& row : ReadRowsOfNumber(dbs, MAT, MAT::M_BESTNR, number))
        materials += row.GetValue(MAT::M_MATNR);
    for (const QString& material : materials)
        if (const std::optional<TReplacedPart> part = FindInHistory(dbs, material))
            return part;
    // A second round with digits in place of letters; it ends once the conversion changes nothing
    // more.
    const QString inDigits = WithDigitsForLetters(number);
    return inDigits == number ? std::nullopt : FindReplacedPart(dbs, inDigits);
}

std::optional<TReplacedPart> FindReplacedPartIn(TArvDbs& dbs, const QString& text)
{
    if (std::optional<TReplacedPart> part = FindReplacedPart(dbs, text); part || HasWildcards(text))
        return part;
    const QString number = NumberBesideName(text.simplified(), u' ');
    return number.isEmpty() ? std::nullopt : FindReplacedPart(dbs, number);
}

TMaterialKey SplitVersion(const QString& typed)
{
    // The last space or slash divides: A 12/03 gives A 12 and 03, as the version can contain
    // neither. Without a divider both parts stay empty.
    static const QRegularExpression withVersion("^(.+?)\\s*[\\s/]\\s*([^\\s/]+)$");
    const QRegularExpressionMatch match = withVersion.match(typed.trimmed());
    return {match.captured(1), match.captured(2)};
}

bool HasVersion(const TMaterialKey& part, const QString& version)
{
    return version.isEmpty() || WideUpperCase(part.version) == WideUpperCase(version);
}

std::optional<TMaterialKey> FindPartOfNumber(TArvDbs& dbs, const QString& number, const QString& version)
{
    if (HasWildcards(number))
        return {};
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    std::optional<TMaterialKey> found;
    for (const QString& field : {MAT::M_MATNR, MAT::M_BESTNR})
        for (const TArvRecord& row : ReadRowsOfNumber(dbs, MAT, field, number)) {
            const TMaterialKey part = {row.GetValue(MAT::M_MATNR), row.GetValue(MAT::M_VER)};
            if (!HasVersion(part, version))
                continue;
            // The same part may turn up under both fields. A number with versions 1 and 2 gives
            // nothing until the version is typed as well.
            if (found && *found != part)
                return {};
            found = part;
        }
    return found;
}

static QString FindNumberInPlainLetters(TArvDbs& dbs, const QString& number)
{
    if (HasWildcards(number) || !HasLetter(number))
        return {};
    const QScopedValueRollback hidesNothing(dbs.OnSkipRow, {});
    const QString wanted = InPlainLettersAndDigits(number);
    const QStringList fields = {MAT::M_MATNR, MAT::M_BESTNR};
    TSqlCondition mayFit;
    for (const QString& field : fields)
        mayFit.AddCondition(MayBeInPlainLetters({MAT, field}, number), TSqlConnector::Or);
    QSet<QString> found;
    for (const TArvRecord& row : dbs.ReadRecordsWhere(MAT, mayFit))
        for (const QString& field : fields)
            if (const QString stored = row.GetValue(field); InPlainLettersAndDigits(stored) == wanted)
                found += stored;
    const QString only = found.size() == 1 ? *found.begin() : QString();
    // A find that differs only in separators says nothing new, so it counts as none.
    return WithoutSeparators(only) == WithoutSeparators(number) ? QString() : only;
}

QString FindNumberMeant(TArvDbs& dbs, const QString& number)
{
    if (const QString stored = FindNumberInPlainLetters(dbs, number); !stored.isEmpty())
        return stored;
    // Not looked up here: the caller gets the converted number without knowing whether it is
    // stored.
    const QString inDigits = WithDigitsForLetters(number);
    return inDigits == number ? QString() : inDigits;
}
