// A part's number, however people write it, and the parts that have it.
#pragma once

#include "database/places.h"

#include <QStringList>
#include <optional>

class TArvDbs;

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
// The same where the text may also have the part's name or version.
std::optional<TReplacedPart> FindReplacedPartIn(TArvDbs& dbs, const QString& text);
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
