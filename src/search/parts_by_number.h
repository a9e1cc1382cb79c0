// A part's number, however people write it, and the parts that have it.
#pragma once

#include "database/places.h"
#include "sql/sql_model.h"

class TArvDbs;

QString PatternForAnySeparators(const QString& number);
TSqlCondition MayBeInPlainLetters(const TSqlField& column, const QString& number);
QString InPlainLettersAndDigits(const QString& number);
// Worn plates are misread: "4130-0O70" and "4l30-0070" are "4130-0070".
QString WithDigitsForLetters(const QString& number);
bool HasLetter(const QString& text);
bool IsWholeNumber(const QString& pattern);  // and no beginning of many
// The number in a text that also has a name or a version, with gaps of this kind. Else empty.
QString NumberBesideName(const QString& typed, QChar gap);
// Other systems print "000000000041100030" for "41100030". Else empty: callers look for the number as it
// stands first, since some really begin with zeros.
QString WithoutFillingZeros(const QString& typed);

// The one that is written as it was typed, since "K000A*" may be another part than "K000A". Else the only one
// that looks the same, as "ＨＡ－１" does. Empty when there is none.
QString ExactNumber(const QStringList& stored, const QString& typed);

struct TReplacedPart
{
    TMaterialKey material;
    bool offersOlderParts = false;  // it has no successors
};

// The part of that number whose history the catalogue wants told.
std::optional<TReplacedPart> FindReplacedPart(TArvDbs& dbs, const QString& number);
// "4110-0030 A" and "4110-0030/A" may be a number and its version. Both are empty where there is no such
// mark.
TMaterialKey SplitVersion(const QString& typed);
bool HasVersion(const TMaterialKey& part, const QString& version);  // in either case; an empty one is any
// The part that has this number or order number, also without a parts list. None when several have it.
std::optional<TMaterialKey> FindPartOfNumber(TArvDbs& dbs, const QString& number,
                                             const QString& version = {});
// What a number that no part has may stand for: the only stored one that differs in accents, as "İ" does from
// "I", or the same with digits for letters. Else empty.
QString FindNumberMeant(TArvDbs& dbs, const QString& number);
