// TLinkSource: where a part of a 3D model has the key of its hotspot.
#pragma once

#include <QString>

struct TLinkSource
{
    QString section;  // of a custom property, with the key; both empty for the part's name
    QString key;
    QString regEx;  // whose group is the key; empty for the whole value
    int regExGroup = 0;
    int importLevel = 0;
};
