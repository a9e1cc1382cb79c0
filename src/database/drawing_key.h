// TDrawingKey: what names a drawing of the pool, and its hotspots.
#pragma once

#include "sql/record.h"

class TArvConfig;

struct TDrawingKey
{
    QString number;
    QString version = {};
    QString language = {};  // these two count from data version 3.6 on
    QString usage = {};

    TArvKey InPool(const TArvConfig& config) const;
    TArvKey InAllVariants() const;  // in POOL, whatever the language and the usage
    TArvKey InLinks(const TArvConfig& config) const;
    bool operator==(const TDrawingKey&) const = default;
};

// A drawing may come in several languages and usages, which an entry of POOLENTRY holds together.
bool HasPoolEntries(const TArvConfig& config);
