/*
 * Works out what a grid cell shows and where its parts lie, then paints it, finds the part under a
 * point or measures its width. The short CellOf collects text and style, asking the grid's
 * OnStyleNeeded; the long one adds the places of check box, icons and text. Paint, SpotAt and
 * WidthOf all start from that same layout, so what is clicked is what was painted. PaintGround
 * colours a selected or hot row, while Paint adds the cell's own ground and contents.
 */
#include "interface/grid/grid_cells.h"

#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"
#include "interface/grid/grid_tools.h"
#include "interface/style/line_icons.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "interface/style/shapes.h"

namespace {

// The list has to end with black and white, since the result is used without checking that one was
// found. Lightness runs from 0 to 255, so one of the two always differs by more than 50: on a
// ground of 30 black fails by 30, but white passes by 225. Invalid colours are skipped.
QColor FirstReadable(const QColor& ground, std::initializer_list<QColor> colors)
{
    const auto isReadable = [&ground](const QColor& color) {
        return color.isValid() && std::abs(color.lightness() - ground.lightness()) > 50;
    };
    return *std::ranges::find_if(colors, isReadable);
}

// What stands side by side in a row is hit over the row's whole height.
bool IsHit(const QRect& part, const QPoint& point)
{
    // The margins split the gap of 3 that putPart leaves. Unscaled, a part of 16 at x = 8 ends at
    // 23 and is hit from 7 to 25; the next begins at 27 and is hit from 26. A part that the cell
    // lacks has an invalid rectangle and is never hit.
    return part.isValid() && point.x() >= part.left() - 1 && point.x() <= part.right() + 2;
}

QIcon ReadableIcon(const QIcon& icon, const QColor& color, const QSize& size, qreal density)
{
    // Only a light colour calls for this, and only for an icon without a name whose picture is a
    // line drawing. All others go to InColor.
    if (color.lightness() > 150 && icon.name().isEmpty())
        if (const QPixmap picture = icon.pixmap(size, density); IsLineIcon(picture))
            return TintLineIcon(picture, color);
    return InColor(icon, color);
}

}  // namespace

int TNqGridCells::RowHeight(int lineCount) const
{
    // Only the first line has the minimum height of a row; further lines add just the font's. With
    // 24 for the first and a font of 15, three lines take 24 + 2 * 15 = 54.
    const int firstLine = std::max(GetRowHeightForFont(m_grid.font()), Scaled(Measure::Row));
    return firstLine + (lineCount - 1) * m_grid.fontMetrics().height();
}

TNqGridCells::TCell TNqGridCells::CellOf(TNqGridItem& item, int column) const
{
    const TNqGridColumn& settings = m_grid.Columns()[column];
    TCell cell = {
        .text = m_grid.TextOf(item, column),
        .style = {.font = m_grid.font()},
        .alignment = settings.AlignmentOfTexts() | (item.LineCount() == 1 ? Qt::AlignVCenter : Qt::AlignTop),
    };
    if (m_grid.m_hasTreeLook && m_grid.IsSelected(item))
        cell.style.font.setBold(true);
    // Runs after the defaults are set, so it can override them, and before the check box is
    // derived, so a box that it sets itself wins.
    if (m_grid.OnStyleNeeded)
        m_grid.OnStyleNeeded(item, column, cell.style);
    // The exchange empties the text, as the box now stands for it. HTML in a Boolean column is
    // left as text.
    if (settings.kind == TNqFieldKind::Boolean && !cell.style.isChecked && !IsHtmlText(cell.text))
        cell.style.isChecked = TextToBool(std::exchange(cell.text, {}));
    // The pair is replaced first, so that it becomes one space and leaves no carriage return
    // behind.
    if (item.LineCount() == 1)
        cell.text.replace("\r\n", " ").replace(u'\n', u' ');
    return cell;
}

// From left to right: check box, icons, text. A check box alone is aligned like a text.
TNqGridCells::TCell TNqGridCells::CellOf(TNqGridItem& item, int column, const QRect& place) const
{
    TCell cell = CellOf(item, column);
    const int lineHeight = RowHeight(1);
    const bool isBesideBranch = column == 0 && (m_grid.rootIsDecorated() || m_grid.m_hasTreeLook);
    int left = place.left() + Scaled(isBesideBranch ? 12 : 8);
    // The maximum keeps the box off the left edge in a narrow column, and also with the empty
    // place that WidthOf passes in.
    if (cell.style.isChecked && cell.text.isEmpty() && cell.alignment & Qt::AlignHCenter)
        left = std::max(left, place.center().x() - CheckBoxSize() / 2);
    // Each part moves "left" on, so the order of the calls is the order on the screen. Parts are
    // centred in the first line, not in the row, and so stay at the top of a row with several
    // lines.
    const auto putPart = [&](int size) {
        const QRect part(left, place.top() + (lineHeight - size) / 2, size, size);
        left += size + Scaled(3);
        return part;
    };
    if (cell.style.isChecked)
        cell.checkBox = putPart(CheckBoxSize());
    for (qsizetype i = 0; i < cell.style.icons.size(); ++i)
        cell.icons += putPart(Scaled(Measure::SmallIcon));
    // Widens the gap before the text from 3 to 8, unscaled.
    if ((cell.style.isChecked || !cell.icons.isEmpty()) && !cell.text.isEmpty())
        left += Scaled(5);

    // Text of several lines is aligned to the top, so it is moved down to bring its first line
    // level with box and icons: a line of 24 and a font of 14 give 5. A single line is centred by
    // its alignment instead.
    const int above = item.LineCount() == 1 ? 0 : (lineHeight - m_grid.fontMetrics().height()) / 2;
    cell.textPlace = QRect(QPoint(left, place.top() + above), place.bottomRight() - QPoint(Scaled(8), 0));
    return cell;
}

bool TNqGridCells::IsFilled(bool isSelected) const { return isSelected && !m_grid.m_hasTreeLook; }

// Row colours are chosen for a light palette. On a dark one they only tint the row, so that icons and texts
// stay readable.
QColor TNqGridCells::GroundOf(const QColor& own, bool isSelected, bool isHot) const
{
    const QPalette& palette = m_grid.palette();
    if (isSelected)
        return palette.color(m_grid.m_hasTreeLook ? QPalette::AlternateBase : QPalette::Highlight);
    // A selected row has returned by now, so neither its own colour nor the mouse changes its
    // ground.
    QColor ground = palette.color(m_grid.viewport()->backgroundRole());
    // Dark colours are used as they are even on a dark palette; only those lighter than 128 are
    // mixed in.
    if (own.isValid())
        ground = IsDark(palette) && own.lightness() > 128 ? MixColors(ground, own, 0.3) : own;
    return isHot ? MixColors(ground, palette.color(QPalette::PlaceholderText), 0.1) : ground;
}

QColor TNqGridCells::ColorOfIcons(bool isSelected) const
{
    return m_grid.palette().color(IsFilled(isSelected) ? QPalette::HighlightedText
                                                       : QPalette::PlaceholderText);
}

THtmlStyle TNqGridCells::TextStyleOf(const TCell& cell, bool isSelected) const
{
    const QPalette& palette = m_grid.palette();
    // On a filled row the palette's colour replaces the cell's own. A disabled grid gives an
    // invalid colour here, which FirstReadable passes over.
    const QColor own = IsFilled(isSelected) ? palette.color(QPalette::HighlightedText)
                       : m_grid.isEnabled() ? cell.style.color
                                            : QColor();
    // The ground is taken without the mouse, so that the text does not change its colour when the
    // mouse passes over.
    const QColor color = FirstReadable(GroundOf(cell.style.background, isSelected, false),
                                       {own, palette.color(QPalette::Text), Qt::black, Qt::white});
    return {
        .font = cell.style.font,
        .color = color,
        .linkColor = IsFilled(isSelected) ? color : palette.color(QPalette::Link),
        .alignment = cell.alignment,
        .wraps = cell.style.wraps,
    };
}

QRect TNqGridCells::FaceOf(const QRect& row) const
{
    return m_grid.m_hasTreeLook ? row.adjusted(Scaled(8), 0, -Scaled(8), 0) : row;
}

void TNqGridCells::PaintGround(QPainter& painter, const QRect& row, bool isSelected, bool isHot) const
{
    // Leaves the ground of an ordinary row as the view has painted it.
    if (!isSelected && !isHot)
        return;
    if (!m_grid.m_hasTreeLook) {
        painter.fillRect(row, GroundOf({}, isSelected, isHot));
        return;
    }
    const QRect face = FaceOf(row);
    PaintRoundBox(painter, face, GroundOf({}, isSelected, isHot));
    // A short bar at the left marks the selection in the tree look. Unscaled, a face 30 high gets
    // a bar 3 wide and 30 - 2 * 7 = 16 high.
    if (isSelected)
        painter.fillRect(face.left(), face.top() + Scaled(7), Scaled(3), face.height() - 2 * Scaled(7),
                         m_grid.palette().link());
}

// The accent would not be seen on a filled row.
void TNqGridCells::PaintBorder(QPainter& painter, const QRect& place, bool isSelected) const
{
    if (IsFilled(isSelected))
        PaintRoundBox(painter, place.adjusted(2, 2, -2, -2), {}, m_grid.palette().highlightedText().color());
    else
        PaintRoundBox(painter, place, {}, m_grid.palette().link().color(), 2);
}

void TNqGridCells::Paint(QPainter& painter, const QRect& place, TNqGridItem& item, int column,
                         bool isSelected, bool isHot)
{
    const TCell cell = CellOf(item, column, place);
    // The selection hides a cell's own colour. Otherwise the colour covers what PaintGround did,
    // so the mouse has to be taken into account again.
    if (cell.style.background.isValid() && !isSelected)
        painter.fillRect(place, GroundOf(cell.style.background, false, isHot));
    if (cell.style.isChecked)
        PaintCheckBox(painter, cell.checkBox, m_grid.palette(),
                      *cell.style.isChecked ? Qt::Checked : Qt::Unchecked);
    // An icon that would reach beyond the cell is left out whole instead of being cut off.
    for (qsizetype i = 0; i < cell.icons.size(); ++i)
        if (cell.icons[i].right() <= place.right())
            ReadableIcon(cell.style.icons[i], ColorOfIcons(isSelected), cell.icons[i].size(),
                         m_grid.devicePixelRatioF())
                .paint(&painter, cell.icons[i], Qt::AlignCenter,
                       m_grid.isEnabled() ? QIcon::Normal : QIcon::Disabled);
    if (!cell.text.isEmpty())
        m_renderer.Paint(painter, cell.textPlace, cell.text, TextStyleOf(cell, isSelected));
    // Comes last, so that it can paint over everything in the cell.
    if (m_grid.OnItemDraw)
        m_grid.OnItemDraw(painter, place, item, column);
}

TNqGridSpot TNqGridCells::SpotAt(const QPoint& point, const QRect& place, TNqGridItem& item, int column)
{
    const TCell cell = CellOf(item, column, place);
    // The places have the same order as the style's icons, so the index found also counts in that
    // list; -1 means no icon was hit.
    const auto icon = std::ranges::find_if(cell.icons, [&](const QRect& part) { return IsHit(part, point); });
    return {
        .item = &item,
        .column = column,
        .isCheckBox = IsHit(cell.checkBox, point),
        .icon = icon == cell.icons.end() ? -1 : int(icon - cell.icons.begin()),
        .html =
            m_renderer.SpotAt(point, cell.textPlace, cell.text, TextStyleOf(cell, m_grid.IsSelected(item))),
    };
}

int TNqGridCells::WidthOf(TNqGridItem& item, int column)
{
    // With an empty place the layout starts at 0, so the left edge of the text is the room taken
    // by all before it.
    const TCell cell = CellOf(item, column, {});
    // What wraps fits into any width that its widest picture fits into.
    const int maximumWidth = cell.style.wraps ? 1 : INT_MAX;
    // Unscaled and away from the tree's branches, a box of 16 puts the text at 8 + 16 + 3 + 5 =
    // 32; a text 50 wide then needs 32 + 50 + 8 = 90.
    return cell.textPlace.left() +
           m_renderer.Size(cell.text, TextStyleOf(cell, false), maximumWidth).width() + Scaled(8);
}

bool TNqGridCells::HasCheckBox(TNqGridItem& item, int column) const
{
    // Asks for the style again, so OnStyleNeeded also runs for this question.
    return CellOf(item, column).style.isChecked.has_value();
}
