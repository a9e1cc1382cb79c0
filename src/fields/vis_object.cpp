/*
 * Turns the stored value of a field into text or pictures by handing it to the data type of that
 * field. LoadTypeSettings looks the field up in the description, picks the type object and packs
 * the value with its settings; most of the methods for text and pictures build on it. The
 * configuration and the database are passed on to the types that use them, and Refresh then
 * fetches the description and empties the caches. Fields that are not found are treated as plain
 * text or, when painted, as keys of icons.
 */
#include "fields/vis_object.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "fields/picture_files.h"
#include "foundation/text/field_keys.h"
#include "interface/grid/grid_types.h"

// Starts with an empty description, so that a lookup before Setup finds no field instead of
// following a null pointer.
TVisObject::TVisObject() : m_description(std::make_shared<const TArvDataBaseDescription>()) {}

TVisObject::~TVisObject() = default;

// Only passes the pointer on. The description and the caches still belong to the previous
// configuration until Refresh is called.
void TVisObject::SetConfig(const TArvConfig* config)
{
    m_config = config;
    m_price.SetConfig(config);
    m_picture.SetConfig(config);
    m_enum.SetConfig(config);
}

void TVisObject::SetDatabase(TArvDbs* database)
{
    m_database = database;
    m_picture.SetDbs(database);
    m_enum.SetDbs(database);
}

void TVisObject::Setup(const TArvConfig& config, TArvDbs& database)
{
    SetConfig(&config);
    SetDatabase(&database);
    // Comes last, because it reads the configuration that was set above.
    Refresh();
}

void TVisObject::Refresh()
{
    // The caches are emptied even without a configuration; the description then stays as it was.
    m_picture.ClearCache();
    m_enum.ClearCache();
    if (m_config) {
        m_description = m_config->GetDataBaseDescription();
        LoadDefaultIcons(*m_config);
    }
}

std::optional<TDataType> TVisObject::GetFieldType(const QString& table, const QString& field) const
{
    const TArvDataBaseField* found = m_description->FindField(table, field);
    // No type means that the field is unknown, which callers can tell from a field of plain text.
    return found ? std::optional(found->DataType()) : std::nullopt;
}

std::optional<TDataType> TVisObject::GetFieldTypeByKey(const QString& key) const
{
    const auto [table, field] = SplitTableField(key);
    return GetFieldType(table, field);
}

TNqFieldKind TVisObject::GetColumnKind(std::optional<TDataType> type)
{
    constexpr TDataType wholeNumber{4};  // a catalogue may name these two, which are shown as stored
    constexpr TDataType fraction{5};
    // An empty optional equals none of these types, so an unknown field ends up as text.
    if (type == TDataType::Boolean)
        return TNqFieldKind::Boolean;
    const bool isNumber = type == TDataType::Price || type == wholeNumber || type == fraction;
    return isNumber ? TNqFieldKind::Number : TNqFieldKind::Text;
}

const TDataTypePlain& TVisObject::TypeOf(TDataType type) const
{
    switch (type) {
    case TDataType::Boolean:
        return m_boolean;
    case TDataType::Price:
        return m_price;
    case TDataType::Pictures:
        return m_picture;
    case TDataType::Enumeration:
        // While the enumeration type is not active, its values are handled as plain text.
        return m_enum.IsActive() ? m_enum : m_plain;
    default:
        return m_plain;
    }
}

TVisObject::TTypedValue TVisObject::LoadTypeSettings(const QString& table, const QString& field,
                                                     const QString& value,
                                                     const TArvDataBaseDescription* description) const
{
    // A description from the caller goes before the own one, for this call only.
    const TArvDataBaseField* found = (description ? *description : *m_description).FindField(table, field);
    if (!IsReady() || !found)
        return {m_plain, {table, field, value}};
    // The name comes from the description and not from the caller, so the type gets it as it is
    // spelled there.
    return {TypeOf(found->DataType()), {table, found->Name(), value, found->typeConfig}};
}

QString TVisObject::GetEditText(const QString& value) const
{
    return IsReady() ? TDataTypePlain::GetEditText(value) : QString();
}

QString TVisObject::GetCellText(const QString& table, const QString& field, const QString& value,
                                const QString& language, const TArvDataBaseDescription* description) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value, description);
    // Text in cells is always wrapped; GetInlineText leaves that to its caller.
    return IsReady() ? typed.type.GetCellText(typed.value, language, true) : QString();
}

QString TVisObject::GetInlineText(const QString& table, const QString& field, const QString& value,
                                  const QString& language, bool wrap,
                                  const TArvDataBaseDescription* description) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value, description);
    return IsReady() ? typed.type.GetInlineText(typed.value, language, wrap) : QString();
}

QString TVisObject::GetPrintText(const QString& table, const QString& field, const QString& value,
                                 const QString& language) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    // There is no test for readiness here: before Setup the plain type answers, where a cell would
    // stay empty.
    return typed.type.GetPrintText(typed.value, language);
}

QString TVisObject::FormatPriceValue(const QString& table, const QString& field, const QString& value) const
{
    // Goes to the price type whatever the type of the field is; the lookup only adds the settings.
    return m_price.FormatValue(LoadTypeSettings(table, field, value).value);
}

QString TVisObject::StripPriceValue(const QString& table, const QString& field, const QString& value) const
{
    return m_price.PrepareForParsing(LoadTypeSettings(table, field, value).value);
}

bool TVisObject::IsPriceOnRequest(const QString& table, const QString& field, const QString& value) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    const auto* settings = std::get_if<TPriceTypeConfig>(&typed.value.settings);
    // The settings are tested first, as they are null for a field that is no price. A text that
    // cannot be read as an amount is not equal to 0 and so is not on request either.
    return settings && PriceTextToCurrency(StripCurrency(value, *m_config)) == 0 &&
           HasTextForZeroPrice(*m_config, *settings);
}

QString TVisObject::FormatPriceInCurrency(const QString& table, const QString& field, const QString& value,
                                          const QString& currency) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    const auto* settings = std::get_if<TPriceTypeConfig>(&typed.value.settings);
    // The old currency is taken off before the new one is used. The leading colons are needed,
    // since the method of the same name hides the free function.
    return settings ? ::FormatPriceInCurrency(StripCurrency(value, *m_config), currency, *settings) : value;
}

QString TVisObject::AppendCurrency(const QString& table, const QString& field, const QString& value) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    const auto* settings = std::get_if<TPriceTypeConfig>(&typed.value.settings);
    // Only a price whose settings do not show the currency gets one, as in "12.50 EUR"; other
    // values come back unchanged.
    if (!settings || settings->priceShowCurrSymbol)
        return value;
    return value + u' ' + GetCurrentCurrency(*m_config);
}

TNqBitmap TVisObject::PaintValue(const QString& table, const QString& field, const QString& value,
                                 TPaintOptions options) const
{
    const std::optional<TDataType> type = GetFieldType(table, field);
    // Only these two types paint a value in their own way. For the rest, unknown fields included,
    // the value is taken as the key of an icon.
    if (type != TDataType::Boolean && type != TDataType::Enumeration)
        return PaintIcons(value, options);
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    return typed.type.PaintValue(typed.value, options);
}

TNqBitmap TVisObject::PaintIcons(const QString& key, TPaintOptions options) const
{
    return IsReady() ? m_picture.GetPicture(key, options) : TNqBitmap();
}

TNqBitmap TVisObject::PaintSource(const QString& source, TPaintOptions options) const
{
    // A source names either a table, a field and a value, or just an icon; what cannot be split is
    // taken as the key of one.
    const std::optional<TImageSource> parts = SplitImageSource(source);
    return parts ? PaintValue(parts->table, parts->field, parts->value, options)
                 : PaintIcons(source, options);
}

QPixmap TVisObject::GetValueBitmap(const QString& source, TPaintOptions options) const
{
    // Unescaping comes first, because PaintSource splits the source as it stands.
    return ToPixmap(PaintSource(UnescapeImageSource(source), options));
}

TNqBitmap TVisObject::PaintPrintReference(const QString& digits) const
{
    // The digits hold the whole source. When they yield no text, there is no picture, and no
    // lookup is made.
    const QString source = HexToWide(digits);
    return source.isEmpty() ? TNqBitmap() : PaintSource(source, {.onPaper = true});
}

TNqBitmaps TVisObject::PaintValueList(const QString& table, const QString& field, const QString& values,
                                      bool thumbnail) const
{
    // Values of an enumeration are not painted as a list. All other types go to the picture type
    // below, even when the field is not found.
    if (!IsReady() || GetFieldType(table, field) == TDataType::Enumeration)
        return {};
    return m_picture.PaintValues(LoadTypeSettings(table, field, values).value, thumbnail);
}

TNqBitmaps TVisObject::PaintValueListByKey(const QString& key, const QString& values, bool thumbnail) const
{
    const auto [table, field] = SplitTableField(key);
    return PaintValueList(table, field, values, thumbnail);
}

TNqBitmap TVisObject::PaintValueImages(const QString& values, int gap, bool thumbnail,
                                       const QColor& background) const
{
    // Empty names stand for no field, so the values are painted as keys without the settings of a
    // field.
    return ComposeBitmaps(PaintValueList({}, {}, values, thumbnail), gap, background);
}

QString TVisObject::GetPictureCellText(const QString& values) const
{
    return m_picture.GetCellText({.value = values}, {}, true);
}

std::optional<QStringList> TVisObject::GetPictureOrder(const QString& table, const QString& field) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, {});
    const auto* settings = std::get_if<TPictureTypeConfig>(&typed.value.settings);
    // No value means that the field has no order of its own; an empty list means that it has one
    // without pictures.
    if (!settings || !settings->useConfigOrder)
        return std::nullopt;
    QStringList keys;
    for (const TPicConfig& picture : settings->pictures)
        keys += picture.name;
    return keys;
}

TVisObject::TImageHit TVisObject::GetImageAtPos(const QString& table, const QString& field,
                                                const QString& value, int x, const QString& language,
                                                bool thumbnail) const
{
    const TTypedValue typed = LoadTypeSettings(table, field, value);
    // Must be painted in the size that is on the screen, because the widths decide which picture
    // lies at x.
    const TNqBitmaps bitmaps = typed.type.PaintValues(typed.value, thumbnail);
    TImageHit hit = {IndexOfBitmapAt(bitmaps, x)};
    // Adds up the widths before the picture that was hit: with 16, 24 and 32, the third one starts
    // at 40. With a negative index the loop does not run and the hint stays empty.
    for (int i = 0; i < hit.index; ++i)
        hit.left += bitmaps.GetBitmap(i)->Width();
    if (hit.index >= 0)
        hit.hint = bitmaps.GetBitmap(hit.index)->texts.GetText(language);
    return hit;
}
