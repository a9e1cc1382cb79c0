/*
 * Turns what was typed into alternatives for the search: a position is a hit when it meets all
 * criteria of one of them. A word is tried on its own against each number field and each name
 * field, while a number followed by a name becomes pairs that must both match. Alternatives for a
 * word can then be turned into ones for a piece of a number. The fields that the hits show also
 * decide in which further languages names are searched.
 */
#include "search/part_criteria.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/database_description.h"
#include "foundation/text/numbers.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "search/search_keys.h"

#include <algorithm>

TStuecklistenFelder ReadSearchFields(const TArvConfig& config)
{
    const QStringList tables = {KATALOG, MAT, INFO, ZUSATZ, PREISE};
    TStuecklistenFelder fields;
    for (TStuecklistenFeld field : config.ReadStuecklistenFelder(keys::SearchFields)) {
        const TArvDataBaseField* described = config.GetDataBaseDescription()->FindFieldByKey(field.key);
        field.isUsageField = false;
        if (field.isVisible && described && described->DataType() != TDataType::Binary &&
            tables.contains(field.GetTableName()))
            fields.Add(field);
    }
    // The usual fields also step in when the configuration names some, but none of them passes the
    // tests above.
    if (fields.Count() > 0)
        return fields;

    const auto add = [&](const QString& table, const QString& name, int width) {
        TStuecklistenFeld field = DescribeField(config, table, name);
        field.width = width;
        fields.Add(field);
    };
    add(MAT, MAT::M_MATNR, 14);
    add(MAT, MAT::M_TEXTNR, 30);
    add(MAT, MAT::M_BESTNR, 14);
    add(KATALOG, KATALOG::K_POS, 5);
    return fields;
}

// Works on copies. Other criteria of an alternative keep their values beside a changed one, and an
// alternative without any change is left out.
QList<TPartCriteria> CriteriaForPiece(const QList<TPartCriteria>& alternatives, TPiece piece)
{
    constexpr int fewestCharacters = 3;  // of a piece from the middle: fewer would be part of most numbers
    // The first asterisk must be the last character, so 12*4* is no beginning. The size includes
    // the asterisk: for TPiece::Any, 123* passes with 4 > 3 and 12* doesn't.
    const auto isBeginning = [piece](const TPartCriterion& criterion) {
        const QString& value = criterion.value;
        return criterion.field.GetTableName() == MAT && HoldsNumbers(criterion.field) && HasDigit(value) &&
               value.indexOf(u'*') == value.size() - 1 &&
               (piece == TPiece::End || value.size() > fewestCharacters);
    };
    QList<TPartCriteria> pieces;
    for (TPartCriteria criteria : alternatives) {
        bool hasPiece = false;
        for (TPartCriterion& criterion : criteria) {
            if (!isBeginning(criterion))
                continue;
            // For the end 123* becomes *123, for any place *123*.
            criterion.value = u'*' + criterion.value.chopped(piece == TPiece::End ? 1 : 0);
            hasPiece = true;
        }
        if (hasPiece)
            pieces += criteria;
    }
    return pieces;
}

// The description in the user's language, and in those that the columns of the hits have.
static QList<TStuecklistenFeld> ReadNameFields(const TArvConfig& config)
{
    TStuecklistenFeld name = DescribeField(config, MAT, MAT::M_TEXTNR);
    QStringList languages = {config.GetDatabaseLanguage()};
    for (const TStuecklistenFeld& column : ReadSearchFields(config))
        if (column.key == name.key && !column.language.isEmpty())
            languages += column.language;
    languages.removeDuplicates();
    // The database language was put first only so that columns in it count as duplicates. The
    // field as described stands for it already. With German there and columns in German, English
    // and English, just English is left to add.
    languages.removeFirst();
    QList<TStuecklistenFeld> names = {name};
    for (const QString& language : std::as_const(languages)) {
        name.language = language;
        names += name;
    }
    return names;
}

QList<TPartCriteria> CriteriaForWord(const TArvConfig& config, const QString& word)
{
    const QList<TStuecklistenFeld> numbers = {DescribeField(config, MAT, MAT::M_MATNR),
                                              DescribeField(config, MAT, MAT::M_BESTNR)};
    const QList<TStuecklistenFeld> names = ReadNameFields(config);
    QList<TPartCriteria> alternatives;
    const auto add = [&](const QList<TStuecklistenFeld>& fields, const QString& typed) {
        for (const TStuecklistenFeld& field : fields)
            if (const auto criterion = MakeCriterion(config, field, typed))
                alternatives += TPartCriteria{*criterion};
    };
    add(numbers, word);
    add(names, word);
    // Digits and signs pass, letters only from ASCII. The converted word is added for numbers
    // alone, and only if it differs, else the same criteria would be searched twice.
    const auto isLatin = [](QChar c) { return !c.isLetter() || c.unicode() < 0x80; };
    if (const QString latin = WithLatinLetters(WideUpperCase(word));
        latin != WideUpperCase(word) && std::ranges::all_of(latin, isLatin))
        add(numbers, latin);
    return alternatives;
}

QList<TPartCriteria> CriteriaForNumberAndName(const TArvConfig& config, const QString& typed)
{
    // The name has to begin with three letters, so "M8 x 20 Nut" is split into "M8 x 20" and
    // "Nut", not at the x. The number part needs a digit and ends at the first blank after which
    // such a name follows.
    static const QRegularExpression numberAndName("^(.*?\\d.*?)\\s+(\\pL{3}.*)$");
    const QRegularExpressionMatch match = numberAndName.match(typed.simplified());
    const auto name = MakeCriterion(config, DescribeField(config, MAT, MAT::M_TEXTNR), match.captured(2));
    QList<TPartCriteria> alternatives;
    for (const QString& field : {MAT::M_MATNR, MAT::M_BESTNR})
        if (const auto number = MakeCriterion(config, DescribeField(config, MAT, field), match.captured(1));
            number && name)
            alternatives += TPartCriteria{*number, *name};
    return alternatives;
}

// Each number gets an alternative of its own, so a hit needs only one of them. The quoted value is
// set directly, not read by MakeCriterion as typed text is.
QList<TPartCriteria> CriteriaForNumbers(const TArvConfig& config, const QStringList& numbers)
{
    QList<TPartCriteria> alternatives;
    for (const QString& number : numbers)
        alternatives += TPartCriteria{{DescribeField(config, MAT, MAT::M_MATNR), u'\'' + number + u'\''}};
    return alternatives;
}
