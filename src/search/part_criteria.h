// The fields that parts are searched by, and what it means that the user has typed something into one.
#pragma once

#include "configuration/parts_list_description.h"
#include "sql/sql_model.h"

class TArvConfig;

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
    bool HasOtherSpellings() const;                   // that only inAnySpelling finds
    bool IsNumberWithLetters() const;                 // which inPlainLetters may find
    bool HasSingleLetters() const;                    // which hasLettersInWords also finds inside words
    bool IsSameNumber(const QString& stored) const;   // however it is written; not only its beginning
    bool IsWholeNumber(const QString& stored) const;  // the same, where it is long enough to be sure
    QString ValueInDigits() const;                    // "4130-0070*" for "4130-0O70*"
    // Where nothing has what was typed: "motor" for "motores", and a number without the name behind it
    QString ValueMeant() const;
    QString ValueWithoutFillingZeros() const;  // the same, and "41100030*" for "00000041100030*"
};

using TPartCriteria = QList<TPartCriterion>;

// The catalogue's, else the usual ones; without those that no position has a value for.
TStuecklistenFelder ReadSearchFields(const TArvConfig& config);
TStuecklistenFeld DescribeField(const TArvConfig& config, const QString& table, const QString& field);

// Without "*" and "?", a number is found by its beginning and a text by its words. None when nothing was
// typed.
std::optional<TPartCriterion> MakeCriterion(const TArvConfig& config, const TStuecklistenFeld& field,
                                            const QString& typed);

enum class TPiece : quint8
{
    End,
    Any
};
// Those alternatives that look for the beginning of a part number, for numbers with this piece instead.
QList<TPartCriteria> CriteriaForPiece(const QList<TPartCriteria>& alternatives, TPiece piece);

QList<TPartCriteria> CriteriaForWord(const TArvConfig& config, const QString& word);  // a number or a name
// For "392 199 23 Spring washer", as lists and mails name a part. None where no number stands before a name.
QList<TPartCriteria> CriteriaForNumberAndName(const TArvConfig& config, const QString& typed);
QList<TPartCriteria> CriteriaForNumbers(const TArvConfig& config, const QStringList& numbers);  // just these
