/*
 * Gathers what a catalogue page needs to know about its layout into one structure of values. Most
 * come from the configuration; whether the tree shows and whether the list lies below come from
 * the user's settings. The order of the icons is worked out first from their numbered entries.
 */
#include "viewer/page_settings.h"

#include "configuration/config.h"
#include "database/database_keys.h"
#include "fields/fields_keys.h"
#include "fields/user_settings.h"
#include "frame/frame_keys.h"
#include "viewer/viewer_keys.h"

namespace {

QStringList ReadIconOrder(const TArvConfig& config)
{
    constexpr int mostIcons = 100;  // a damaged number must not eat the memory
    QStringList names;
    for (const QString& child : config.ReadSubKeyNames(keys::IconOrder)) {
        const QString key = ChildKey(keys::IconOrder, child);
        // An icon without a position gets -1 and is left out; one at 250 counts as 100 and stays.
        const int place = std::min(config.ReadAttributeInt(key, "IconPosition", -1), mostIcons);
        if (place < 0)
            continue;
        // Inserting needs a place within the list or at its end, so gaps are filled with empty
        // names: places 0 and 3 give a name, two empty ones and a name.
        names.resize(std::max<qsizetype>(names.size(), place));
        names.insert(place, config.ReadAttribute(key, "IconName"));
    }
    return names;
}

}  // namespace

TCataloguePageSettings ReadCataloguePageSettings(const TArvConfig& config, const TArvUserSettings& user)
{
    // Notes count as visible unless the configuration turns them off.
    const auto hasNotes = [&](const QString& subject) {
        return config.ReadAttributeBool(ChildKey(subject, "Notiz"), "Visible", true);
    };
    const auto isButton = [&](const QString& icon) {
        return config.ReadAttributeBool(ChildKey(keys::IconOrder, icon), "IconAsButton");
    };
    // C++ wants these in the order of their declaration. ItemsOnImageActive goes before
    // ShowsItemsOnImage, which is only its default.
    return {
        .hasTree = config.Read(keys::TreeIsOffered),
        .showsTree = user.GetBool(TArvUserSettings::ShowTree),
        .hasListBelow = user.GetBool(TArvUserSettings::StuecklisteUnten),
        .hasModuleNavigation = config.Read(keys::WithModuleNavigation),
        .offersItemsOnImage = config.Read(keys::WithItemsOnImage),
        .showsItemsOnImage = config.ReadBool(keys::ItemsOnImageActive, config.Read(keys::ShowsItemsOnImage)),
        .hasPartNotes = hasNotes(keys::PartRelatedInfo),
        .hasDrawingNotes = hasNotes(keys::ImageRelatedInfo),
        .hasListSearch = config.Read(keys::WithListSearch),
        .hasSheetPreview = config.Read(keys::WithPreview),
        .ordersWholeLists = config.Read(keys::OrdersWholeLists),
        .hasMultiSelection = config.Read(keys::WithMultiSelection),
        .iconOrder = ReadIconOrder(config),
        .hasOrderButton = isButton("IconBestell"),
        .hasInfoButton = isButton("IconRelInfo"),
        .hasSmallButtons = config.Read(keys::SmallButtons),
        .hasInfoIcon = !config.Read(keys::NoInfoIcon),
        .hasDocumentButton = config.Read(keys::DocumentButton),
        .hasDocumentLinks = config.Read(keys::WithDocumentLinks),
    };
}
