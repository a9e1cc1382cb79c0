/*
 * Reads and writes the settings that a field has for its data type, held in a variant and stored
 * below the field under TypeConfiguration. On reading, the data type selects the function; on
 * writing, the alternative in the variant selects the Write overload. The old key is deleted
 * before writing, so whatever an overload leaves out is absent afterwards and reads as its
 * default. The picture settings can also sort names by their configured positions.
 */
#include "configuration/type_config.h"

#include <algorithm>

namespace {

const QString userCountryKey = "USER\\Preis\\aktlkz";

QString SettingsKey(const QString& fieldKey) { return fieldKey + "\\TypeConfiguration"; }

TBooleanTypeConfig ReadBoolean(const IArvConfigNat& config, const QString& key)
{
    return {config.ReadInteger(key + "\\BoolVisVariant")};
}

TPriceTypeConfig ReadPrice(const IArvConfigNat& config, const QString& key)
{
    TPriceTypeConfig price;
    price.priceUseDefCurr = config.ReadBool(key + "\\PriceUseDefCurr", true);
    // Falls back from the field's own country to the user's, then to DE. Writing stores the
    // result, so a field once saved no longer follows the user's country.
    price.priceLandCode = config.ReadString(key + "\\PriceLandCode", config.ReadString(userCountryKey, "DE"));
    price.priceUseOsSettings = config.ReadBool(key + "\\PriceUseOsSettings", true);
    price.pricePreDecCount = config.ReadInteger(key + "\\PricePreDecCount", 8);
    price.priceDecCount = config.ReadInteger(key + "\\PriceDecCount", 2);
    price.priceDecChar = config.ReadString(key + "\\PriceDecChar", ",");
    price.priceShowCurrSymbol = config.ReadBool(key + "\\PriceShowCurrSymbol", false);
    price.priceAlignment = config.ReadInteger(key + "\\PriceAlignment", 2);
    price.priceFontBold = config.ReadBool(key + "\\PriceFontBold", false);
    price.priceShowAltText = config.ReadBool(key + "\\PriceShowAltText", false);
    return price;
}

TPictureTypeConfig ReadPictures(const IArvConfigNat& config, const QString& key)
{
    TPictureTypeConfig settings;
    settings.useConfigOrder = config.ReadBool(key + "\\UseConfigOrder");
    for (const QString& name : config.ReadSubKeyNames(key)) {
        const QString pictureKey = ChildKey(key, name);
        // UseConfigOrder stands under the same key, so the pictures are told apart by "Pic" in
        // their names. One without OrderPosition gets -1, which means no position.
        if (name.contains("Pic"))
            settings.pictures.push_back(
                {config.ReadString(pictureKey), config.ReadAttributeInt(pictureKey, "OrderPosition", -1)});
    }
    return settings;
}

// std::visit needs an overload for the types without settings too.
void Write(IArvConfigNat&, const QString&, std::monostate) {}

void Write(IArvConfigNat& config, const QString& key, const TBooleanTypeConfig& settings)
{
    // The default isn't stored. An older value doesn't survive, because WriteTypeConfiguration has
    // deleted the key.
    if (settings != TBooleanTypeConfig())
        config.WriteInteger(key + "\\BoolVisVariant", settings.boolVisVariant);
}

void Write(IArvConfigNat& config, const QString& key, const TPriceTypeConfig& price)
{
    config.WriteBool(key + "\\PriceUseDefCurr", price.priceUseDefCurr);
    config.WriteString(key + "\\PriceLandCode", price.priceLandCode);
    config.WriteBool(key + "\\PriceUseOsSettings", price.priceUseOsSettings);
    config.WriteInteger(key + "\\PricePreDecCount", price.pricePreDecCount);
    config.WriteInteger(key + "\\PriceDecCount", price.priceDecCount);
    config.WriteString(key + "\\PriceDecChar", price.priceDecChar);
    config.WriteBool(key + "\\PriceShowCurrSymbol", price.priceShowCurrSymbol);
    config.WriteInteger(key + "\\PriceAlignment", price.priceAlignment);
    config.WriteBool(key + "\\PriceFontBold", price.priceFontBold);
    config.WriteBool(key + "\\PriceShowAltText", price.priceShowAltText);
}

void Write(IArvConfigNat& config, const QString& key, const TPictureTypeConfig& settings)
{
    // Without the configured order no pictures are stored either, so switching it off drops their
    // positions.
    if (!settings.useConfigOrder)
        return;
    config.WriteBool(key + "\\UseConfigOrder", true);
    for (size_t i = 0; i < settings.pictures.size(); ++i) {
        const TPicConfig& picture = settings.pictures[i];
        const QString pictureKey = key + "\\Pic" + QString::number(i);
        // Skipping leaves a gap in the numbers: positions 2, -1 and 0 give Pic0 and Pic2. Reading
        // goes by the names found and needs no unbroken row.
        if (picture.orderPosition == -1)
            continue;
        config.WriteString(pictureKey, picture.name);
        config.WriteAttributeInt(pictureKey, "OrderPosition", picture.orderPosition);
    }
}

}  // namespace

int TPictureTypeConfig::GetPositionByName(const QString& name) const
{
    // An unknown name and a known one without a position both give -1. The first of equal names
    // counts.
    const auto found = std::ranges::find(pictures, name, &TPicConfig::name);
    return found == pictures.end() ? -1 : found->orderPosition;
}

QString TPictureTypeConfig::GetNameByPosition(int orderPosition) const
{
    const auto found = std::ranges::find(pictures, orderPosition, &TPicConfig::orderPosition);
    return found == pictures.end() ? QString() : found->name;
}

// Names with a position come first in ascending order, the others follow in the order given. With
// a at 2 and b at 0, the names a, x, b become b, a, x. There is no result when a name shares its
// position with an earlier picture, even if that one isn't among the names.
std::optional<QStringList> TPictureTypeConfig::SortByConfig(const QStringList& names) const
{
    const auto position = [this](const QString& name) { return GetPositionByName(name); };
    const auto hasPosition = [&](const QString& name) { return position(name) != -1; };
    QStringList sorted = names;
    // The range returned begins at the first name without a position, so its begin ends the part
    // to be sorted.
    const auto others = std::ranges::stable_partition(sorted, hasPosition);
    std::ranges::stable_sort(sorted.begin(), others.begin(), {}, position);
    // Looking up the position must lead back to the same name. With a and b both at 1, b leads to
    // a, and the order is refused.
    const auto isFirstThere = [&](const QString& name) { return GetNameByPosition(position(name)) == name; };
    return std::all_of(sorted.begin(), others.begin(), isFirstThere) ? std::optional(sorted) : std::nullopt;
}

// These are the defaults of the types themselves; unlike ReadPrice, this takes no country from the
// configuration.
TTypeConfig DefaultTypeConfig(TDataType type)
{
    switch (type) {
    case TDataType::Boolean:
        return TBooleanTypeConfig();
    case TDataType::Price:
        return TPriceTypeConfig();
    case TDataType::Pictures:
        return TPictureTypeConfig();
    default:
        return {};
    }
}

TTypeConfig ReadTypeConfiguration(const IArvConfigNat& config, const QString& fieldKey, TDataType type)
{
    const QString key = SettingsKey(fieldKey);
    switch (type) {
    case TDataType::Boolean:
        return ReadBoolean(config, key);
    case TDataType::Price:
        return ReadPrice(config, key);
    case TDataType::Pictures:
        return ReadPictures(config, key);
    default:
        return {};
    }
}

void WriteTypeConfiguration(IArvConfigNat& config, const QString& fieldKey, const TTypeConfig& settings)
{
    TUpdateGuard update(config);
    const QString key = SettingsKey(fieldKey);
    config.DeleteKey(key);
    // The variant alone decides what is stored, so it must match the data type with which the
    // field is read later.
    std::visit([&](const auto& typeSettings) { Write(config, key, typeSettings); }, settings);
    update.Commit();
}
