// What a catalogue says about a part beside its fields, from data version 3.8 on.
#pragma once

#include "database/related_info_request.h"

class TArvDbs;

struct TCustomProperty
{
    QString key;
    QString language;  // empty: for all
    QString text;
};

// The properties of the position and of its material, sorted by their keys. A text in the language wins over
// one for all languages.
QList<TCustomProperty> ReadCustomPartProperties(TArvDbs& dbs, const QString& language,
                                                const TRelInfoPart& part);
