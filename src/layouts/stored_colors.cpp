/*
 * Turns stored numbers and names into QColor and back. A stored number holds blue, green and red
 * from high to low, whereas the tables hold QRgb values with red on top. Names that begin with
 * "cl" are looked up in the tables and then among Qt's own names; the others are read as numbers.
 */
#include "layouts/stored_colors.h"

#include <array>

namespace {

struct TNamedColor
{
    const char* name;
    QRgb rgb;
};

// In the order of their numbers
constexpr std::array<TNamedColor, 25> desktopColors = {
    {{"ScrollBar", 0xC8C8C8},     {"Background", 0x000000},
     {"ActiveCaption", 0x99B4D1}, {"InactiveCaption", 0xBFCDDB},
     {"Menu", 0xF0F0F0},          {"Window", 0xFFFFFF},
     {"WindowFrame", 0x646464},   {"MenuText", 0x000000},
     {"WindowText", 0x000000},    {"CaptionText", 0x000000},
     {"ActiveBorder", 0xB4B4B4},  {"InactiveBorder", 0xF4F7FC},
     {"AppWorkSpace", 0xABABAB},  {"Highlight", 0x17659F},
     {"HighlightText", 0xFFFFFF}, {"BtnFace", 0xF0F0F0},
     {"BtnShadow", 0xA0A0A0},     {"GrayText", 0x6D6D6D},
     {"BtnText", 0x000000},       {"InactiveCaptionText", 0x000000},
     {"BtnHighlight", 0xFFFFFF},  {"3DDkShadow", 0x696969},
     {"3DLight", 0xE3E3E3},       {"InfoText", 0x000000},
     {"InfoBk", 0xFFFFE1}}};

// The other plain colours have the names that the web gives them.
constexpr std::array<TNamedColor, 6> plainColors = {{{"LtGray", 0xC0C0C0},
                                                     {"DkGray", 0x808080},
                                                     {"MedGray", 0xA0A0A4},
                                                     {"MoneyGreen", 0xC0DCC0},
                                                     {"SkyBlue", 0xA6CAF0},
                                                     {"Cream", 0xFFFBF0}}};

std::optional<QColor> FindColor(const auto& table, QStringView name)
{
    for (const TNamedColor& color : table)
        if (name.compare(QLatin1String(color.name), Qt::CaseInsensitive) == 0)
            return QColor(color.rgb);
    return std::nullopt;
}

}  // namespace

QColor ColorFromStored(int stored)
{
    // 0x0000FF is pure red. Of a negative number only this byte counts, as an index into
    // desktopColors: 0xFF000005 gives entry 5, Window, which is white.
    const int low = stored & 0xFF;
    if (stored >= 0)
        return {low, stored >> 8 & 0xFF, stored >> 16 & 0xFF};
    return size_t(low) < desktopColors.size() ? QColor(desktopColors[size_t(low)].rgb) : QColor(Qt::black);
}

QColor ColorFromStoredName(const QString& name)
{
    // Read as unsigned because "$FF000005" is too large for an int; the cast then makes it
    // negative, and so a desktop colour.
    if (name.startsWith(u'$'))
        return ColorFromStored(int(name.mid(1).toUInt(nullptr, 16)));
    // toInt gives 0 for a text that is no number, which comes out black.
    if (!name.startsWith("cl", Qt::CaseInsensitive))
        return ColorFromStored(name.toInt());
    const QStringView bare = QStringView(name).mid(2);
    if (const std::optional<QColor> color = FindColor(desktopColors, bare))
        return *color;
    const QColor color = FindColor(plainColors, bare).value_or(QColor::fromString(bare));
    return color.isValid() ? color : QColor(Qt::black);
}

// Alpha is dropped. Blue becomes 255 << 16, and as the result is never negative, it reads back as
// a plain colour.
int ColorToStored(const QColor& color) { return color.red() | color.green() << 8 | color.blue() << 16; }

QString ColorToStoredName(const QColor& color)
{
    return u'$' + QString::number(ColorToStored(color), 16).toUpper().rightJustified(8, u'0');
}
