// TPartCriterion: what it means that the user looks for a part by a value of one of its fields.
#pragma once

#include "configuration/parts_list_description.h"
#include "sql/sql_model.h"

#include <optional>

class TArvConfig;

// What else a typed value may stand for, in this order: each is looked for only where nothing was found
// before.
enum class TReading : quint8
{
    InAnySpelling,
    InDigits,  // "4130-0070*" for "4130-0O70*"
    AsMeant,   // "motor" for "motores", and a number without the name behind it
    WithoutFillingZeros
};

struct TPartCriterion
{
    enum class TKind : quint8
    {
        Pattern,   // for a number, or for each word of a text in any order; in quotes it is the text itself
        LongText,  // as Pattern, where the database would mind the letter case
        Pictures,  // all of these, in any order
        YesOrNo,
        Amount
    };

    TStuecklistenFeld field;
    QString value;
    TKind kind = TKind::Pattern;
    // A text may have other accents than the value, and "DN 80" for "DN80". Long texts always may.
    bool inAnySpelling = false;
    // A number may have other accents, and "İ" for "I". Asked for only where nothing else is found.
    bool inPlainLetters = false;
    // "O ring" is an "O-ring", and a "Bolt of a spring" only where nothing else is found.
    bool hasLettersInWords = false;

    // What the database is asked may find more than Matches.
    QString SqlPattern() const;                             // empty where the database can't help
    TSqlCondition SqlWords(const TSqlField& column) const;  // where HasWords
    bool HasWords() const;                                  // in a text of several languages
    bool Matches(const QString& stored) const;
    bool HasWholeWords(const QString& stored) const;  // such hits come first: "Wear ring" before "Spring"
    bool IsNumberWithLetters() const;                 // which inPlainLetters may find
    bool HasSingleLetters() const;                    // which hasLettersInWords also finds inside words
    bool IsSameNumber(const QString& stored) const;   // however it is written; not only its beginning
    bool IsWholeNumber(const QString& stored) const;  // the same, where it is long enough to be sure
    bool ReadAs(TReading reading);                    // false when that makes no difference

private:
    bool HasOtherSpellings() const;  // that only inAnySpelling finds
    QString ValueInDigits() const;
    QString ValueMeant() const;
    QString ValueWithoutFillingZeros() const;
};

using TPartCriteria = QList<TPartCriterion>;

std::optional<TPartCriteria> ReadAs(TPartCriteria criteria, TReading reading);  // none without a difference
QList<TPartCriteria> AllReadingsOf(const TPartCriteria& typed);                 // as they were typed first

bool HoldsNumbers(const TStuecklistenFeld& field);
TStuecklistenFeld DescribeField(const TArvConfig& config, const QString& table, const QString& field);

// Without "*" and "?", a number is found by its beginning and a text by its words. None when nothing was
// typed.
std::optional<TPartCriterion> MakeCriterion(const TArvConfig& config, const TStuecklistenFeld& field,
                                            const QString& typed);
