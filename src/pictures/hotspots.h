// Hotspots: the rectangles of a drawing that stand for positions of the parts list.
#pragma once

#include "foundation/containers/string_table.h"

#include <QColor>
#include <QRect>
#include <optional>

enum TLinkStyle
{
    lsNone,
    lsLine,
    lsRect,
    lsEllipse,
    lsEllipseFull,
    lsFull
};

// TGearLink: a hotspot of the drawing that is shown.
struct TGearLink
{
    void SetLinkColor(const QColor& color) { linkColor = color; }
    void SetLinkStyle(TLinkStyle style) { linkStyle = style; }
    void SetSelectedColor(const QColor& color) { selectedColor = color; }
    void SetSelectedStyle(TLinkStyle style) { selectedStyle = style; }
    void CopyFrom(const TGearLink& source);  // all but textVer and extInfo

    QRect rect = {QPoint(0, 0), QPoint(0, 0)};  // in the units of the drawing; its edges belong to it
    QString key = {};
    QString textVer = {};
    QString hint = {};  // may be HTML
    QString art = {};   // its kind
    QString extInfo = {};
    bool selected = false;

    // What a hotspot leaves open, its view decides.
    std::optional<QColor> linkColor = {};
    std::optional<TLinkStyle> linkStyle = {};
    std::optional<QColor> selectedColor = {};
    std::optional<TLinkStyle> selectedStyle = {};
    std::optional<QColor> hintColor = {};
    std::optional<QColor> hintFontColor = {};
};

inline QRect GetLinkRect(const TGearLink& link) { return link.rect; }

// THotSpotLinksArray: hotspots as they come with a drawing, a row each. The cells are texts, as they were
// found: coordinates may have blanks before them, or be no numbers at all.
class THotSpotLinksArray : public TCustom2DStringArray
{
public:
    enum TColumn
    {
        Text,  // the key
        TextVer,
        ExtInfo,
        Art,
        Left,
        Top,
        Right,
        Bottom,
        ColumnCount
    };

    int GetCount() const { return RowCount(); }
    const QString& GetText(int row) const { return GetCell(Text, row); }
    const QString& GetTextVer(int row) const { return GetCell(TextVer, row); }
    const QString& GetExtInfo(int row) const { return GetCell(ExtInfo, row); }
    const QString& GetArt(int row) const { return GetCell(Art, row); }
    const QString& GetLeft(int row) const { return GetCell(Left, row); }
    const QString& GetTop(int row) const { return GetCell(Top, row); }
    const QString& GetRight(int row) const { return GetCell(Right, row); }
    const QString& GetBottom(int row) const { return GetCell(Bottom, row); }
    // An empty cell counts as 0. None when a cell is no integer.
    std::optional<QRect> GetRect(int row) const;

    void AddSenRow(const QString& text, const QString& art, const QString& left, const QString& top,
                   const QString& right, const QString& bottom);
    void AddHotspotRow(const QString& text, const QString& textVer, const QString& extInfo,
                       const QString& art, const QString& left, const QString& top, const QString& right,
                       const QString& bottom);
};
