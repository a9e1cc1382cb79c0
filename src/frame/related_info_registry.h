// The pages that the information window can show, in the order in which it shows them.
#pragma once

#include <QString>
#include <memory>

class TArvConfig;
class TArvForm;
class TRelatedInfoBase;

using TMakeProvider = std::unique_ptr<TRelatedInfoBase> (*)(TArvForm& owner);

template <typename TProvider>
std::unique_ptr<TRelatedInfoBase> MakeProvider(TArvForm& owner)
{
    return std::make_unique<TProvider>(owner);
}

struct TRelatedInfoEntry
{
    QString sectionKey;  // what it tells about: one of frame_keys.h
    QString baseKey;     // of its settings
    QString displayText;
    TMakeProvider makeProvider = nullptr;  // none for the page of a plug-in
    bool isCommonInfo = false;             // reason enough to offer the window
    bool isVisibleByDefault = true;
    bool isVisibleInHostMode = true;
    int pluginIndex = -1;
    int pageIndex = -1;  // within its plug-in
};

// Replaces the entry of the same section, provider, plug-in and page.
void RegisterRelatedInfoPage(const TRelatedInfoEntry& entry);
void RemovePluginRelatedInfoPages();
int RelatedInfoPageCount();
const TRelatedInfoEntry& GetRelatedInfoEntry(int index);

bool IsRelatedInfoEntryVisible(const TArvConfig& config, const TRelatedInfoEntry& entry);
bool IsRelatedInfoPageVisible(const TArvConfig& config, const QString& sectionKey, const QString& baseKey);
bool AnyRelatedInfoPageVisible(const TArvConfig& config, const QString& sectionKey, bool commonOnly);
