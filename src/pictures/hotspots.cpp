/*
 * Copies hotspots and fills or reads the rows of their table. Rows are added as text without a
 * check, so GetRect is where a bad coordinate shows up.
 */
#include "pictures/hotspots.h"

void TGearLink::CopyFrom(const TGearLink& source)
{
    // The two kept fields go into the copy before this object is overwritten, which also makes
    // copying a hotspot onto itself harmless.
    TGearLink copy = source;
    copy.textVer = textVer;
    copy.extInfo = extInfo;
    *this = copy;
}

std::optional<QRect> THotSpotLinksArray::GetRect(int row) const
{
    bool areNumbers = true;
    // Gives the number and clears areNumbers on failure: " 12" is 12, an empty cell is 0, and
    // "1.5" makes the whole result empty.
    const auto number = [&](TColumn column) {
        const QString cell = GetCell(column, row).trimmed();
        bool isNumber = true;
        const int value = cell.isEmpty() ? 0 : cell.toInt(&isNumber);
        areNumbers = areNumbers && isNumber;
        return value;
    };
    const QRect rect(QPoint(number(Left), number(Top)), QPoint(number(Right), number(Bottom)));
    return areNumbers ? std::optional(rect) : std::nullopt;
}

void THotSpotLinksArray::AddSenRow(const QString& text, const QString& art, const QString& left,
                                   const QString& top, const QString& right, const QString& bottom)
{
    AddHotspotRow(text, {}, {}, art, left, top, right, bottom);
}

void THotSpotLinksArray::AddHotspotRow(const QString& text, const QString& textVer, const QString& extInfo,
                                       const QString& art, const QString& left, const QString& top,
                                       const QString& right, const QString& bottom)
{
    AddRow({text, textVer, extInfo, art, left, top, right, bottom});
}
