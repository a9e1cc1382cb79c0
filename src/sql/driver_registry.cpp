/*
 * Keeps the engine types in a single list, built on its first use, which registration fills and
 * the lookups search by exact name.
 */
#include "sql/driver_registry.h"

#include "foundation/text/translation.h"

#include <algorithm>

QString TDriverType::GetCaption() const { return TranslateText(caption) + captionSuffix; }

static std::vector<TDriverType>& Drivers()
{
    static std::vector<TDriverType> drivers;
    return drivers;
}

void RegisterDriver(const TDriverType& type)
{
    const auto driver = std::ranges::find(Drivers(), type.name, &TDriverType::name);
    if (driver == Drivers().end())
        Drivers().push_back(type);
    else
        *driver = type;
}

const std::vector<TDriverType>& RegisteredDrivers() { return Drivers(); }

// The pointer goes into the list itself, so a later RegisterDriver that adds a type can leave it
// dangling.
const TDriverType* FindDriver(const QString& typeName)
{
    const auto driver = std::ranges::find(Drivers(), typeName, &TDriverType::name);
    return driver == Drivers().end() ? nullptr : &*driver;
}
