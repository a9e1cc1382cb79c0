/*
 * Keeps one list of page entries for the whole program and answers which of them are visible under
 * a configuration. Registering appends or updates an entry, so an index follows the order of first
 * registration, and removing the plug-in pages moves up whatever stood behind them. The queries by
 * section search this list and leave the decision to IsRelatedInfoEntryVisible, which reads the
 * configuration anew each time.
 */
#include "frame/related_info_registry.h"

#include "configuration/config.h"

static std::vector<TRelatedInfoEntry>& Entries()
{
    static std::vector<TRelatedInfoEntry> entries;
    return entries;
}

void RegisterRelatedInfoPage(const TRelatedInfoEntry& entry)
{
    // Key, text and flags aren't compared: registering a page again with other values updates it
    // in place and keeps its position.
    const auto known = std::ranges::find_if(Entries(), [&](const TRelatedInfoEntry& other) {
        return other.sectionKey == entry.sectionKey && other.makeProvider == entry.makeProvider &&
               other.pluginIndex == entry.pluginIndex && other.pageIndex == entry.pageIndex;
    });
    (known == Entries().end() ? Entries().emplace_back() : *known) = entry;
}

void RemovePluginRelatedInfoPages()
{
    std::erase_if(Entries(), [](const TRelatedInfoEntry& entry) { return entry.pluginIndex >= 0; });
}

int RelatedInfoPageCount() { return int(Entries().size()); }

// A negative index becomes a huge size_t, so at() throws for it as well. The reference holds only
// until the list changes.
const TRelatedInfoEntry& GetRelatedInfoEntry(int index) { return Entries().at(size_t(index)); }

// A page may also hang on a switch that stands elsewhere.
bool IsRelatedInfoEntryVisible(const TArvConfig& config, const TRelatedInfoEntry& entry)
{
    if (!entry.isVisibleInHostMode && config.IsHostMode())
        return false;
    // Under these keys the switch is an attribute of the node; elsewhere the key itself holds it.
    if (entry.baseKey.contains("DATABASE\\RelatedInfo") || entry.baseKey.startsWith("Plugin\\RelatedInfo\\"))
        return config.ReadAttributeBool(entry.baseKey, "Visible", entry.isVisibleByDefault);
    return config.ReadBool(entry.baseKey, entry.isVisibleByDefault);
}

bool IsRelatedInfoPageVisible(const TArvConfig& config, const QString& sectionKey, const QString& baseKey)
{
    // The first entry with both keys decides. An unregistered page counts as hidden.
    const auto page = std::ranges::find_if(Entries(), [&](const TRelatedInfoEntry& entry) {
        return entry.sectionKey == sectionKey && entry.baseKey == baseKey;
    });
    return page != Entries().end() && IsRelatedInfoEntryVisible(config, *page);
}

bool AnyRelatedInfoPageVisible(const TArvConfig& config, const QString& sectionKey, bool commonOnly)
{
    return std::ranges::any_of(Entries(), [&](const TRelatedInfoEntry& entry) {
        return entry.sectionKey == sectionKey && (entry.isCommonInfo || !commonOnly) &&
               IsRelatedInfoEntryVisible(config, entry);
    });
}
