// The data types of catalogue fields, and a field's settings for its type: how its values are shown.
#pragma once

#include "configuration/key_tree.h"

#include <variant>
#include <vector>

enum class TDataType : quint8  // any other stored number stands for a text
{
    Text = 0,
    LongText = 1,
    Binary = 2,
    Boolean = 3,
    Price = 6,
    Enumeration = 8,
    Pictures = 9
};

struct TBooleanTypeConfig
{
    int boolVisVariant = 0;  // the pair of pictures for yes and no

    bool operator==(const TBooleanTypeConfig&) const = default;
};

struct TPriceTypeConfig
{
    bool priceUseDefCurr = true;     // prices are in the currency of the user's country
    QString priceLandCode = {};      // else in that of this country
    bool priceUseOsSettings = true;  // decimals and decimal mark of the system
    int pricePreDecCount = 8;        // digits before the decimal mark, which follow the field's length
    int priceDecCount = 2;
    QString priceDecChar = ",";
    bool priceShowCurrSymbol = true;
    int priceAlignment = 2;  // 1 centre, 2 right, any other left
    bool priceFontBold = false;
    bool priceShowAltText = false;  // the country's text instead of a price of zero

    bool operator==(const TPriceTypeConfig&) const = default;
};

struct TPicConfig
{
    QString name;            // the picture's key, as the field's values hold it
    int orderPosition = -1;  // -1: behind those that have one

    bool operator==(const TPicConfig&) const = default;
};

struct TPictureTypeConfig
{
    bool useConfigOrder = false;
    std::vector<TPicConfig> pictures;

    int GetPositionByName(const QString& name) const;    // -1 when absent
    QString GetNameByPosition(int orderPosition) const;  // empty when absent
    // The names by position, then those without one as they came. None when two pictures share a position and
    // the second is among the names.
    std::optional<QStringList> SortByConfig(const QStringList& names) const;

    bool operator==(const TPictureTypeConfig&) const = default;
};

// Texts, long texts, binary data and enumerations have nothing to set.
using TTypeConfig = std::variant<std::monostate, TBooleanTypeConfig, TPriceTypeConfig, TPictureTypeConfig>;

TTypeConfig DefaultTypeConfig(TDataType type);
// The type's settings stand below the field's key, "DATABASE\TABLES\MAT\Felder\M_MATNR" for example.
TTypeConfig ReadTypeConfiguration(const IArvConfigNat& config, const QString& fieldKey, TDataType type);
void WriteTypeConfiguration(IArvConfigNat& config, const QString& fieldKey, const TTypeConfig& settings);
