#include "interface/grid_cells.h"

#include "foundation/html_text.h"
#include "foundation/numbers.h"
#include "interface/grid_tools.h"

#include <QPainter>

namespace {

QColor Mix(const QColor& a, const QColor& b, double partOfB)
{
    const auto mix = [partOfB](int x, int y) { return int(x + (y - x) * partOfB); };
    return {mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue())};
}

QColor FirstReadable(const QColor& ground, std::initializer_list<QColor> colors)
{
    const auto isReadable = [&ground](const QColor& color) {
        return color.isValid() && std::abs(color.lightness() - ground.lightness()) > 50;
    };
    return *std::ranges::find_if(colors, isReadable);
}

}  // namespace

int TNqGridCells::IconSize() const { return m_grid.style()->pixelMetric(QStyle::PM_SmallIconSize); }

int TNqGridCells::RowHeight(int lineCount) const
{
    const int firstLine = std::max(GetRowHeightForFont(m_grid.font()), IconSize() + 2);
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
    if (m_grid.OnStyleNeeded)
        m_grid.OnStyleNeeded(item, column, cell.style);
    if (settings.kind == TNqFieldKind::Boolean && !cell.style.isChecked && !IsHtmlText(cell.text))
        cell.style.isChecked = TextToBool(std::exchange(cell.text, {}));
    if (item.LineCount() == 1)
        cell.text.replace("\r\n", " ").replace(u'\n', u' ');
    return cell;
}

// From left to right: check box, icons, text. A check box alone is aligned like a text.
TNqGridCells::TCell TNqGridCells::CellOf(TNqGridItem& item, int column, const QRect& place) const
{
    TCell cell = CellOf(item, column);
    const int lineHeight = RowHeight(1);
    int left = place.left() + Margin();
    if (cell.style.isChecked && cell.text.isEmpty() && cell.alignment & Qt::AlignHCenter)
        left = std::max(left, place.center().x() - CheckBoxSize() / 2);
    const auto putPart = [&](int size) {
        const QRect part(left, place.top() + (lineHeight - size) / 2, size, size);
        left += size + Margin() / 2;
        return part;
    };
    if (cell.style.isChecked)
        cell.checkBox = putPart(CheckBoxSize());
    for (qsizetype i = 0; i < cell.style.icons.size(); ++i)
        cell.icons += putPart(IconSize());
    if (cell.style.isChecked || !cell.icons.isEmpty())
        left += Margin() / 2;

    const int above = item.LineCount() == 1 ? 0 : (lineHeight - m_grid.fontMetrics().height()) / 2;
    cell.textPlace = QRect(QPoint(left, place.top() + above), place.bottomRight() - QPoint(Margin(), 0));
    return cell;
}

// Row colours are chosen for a light palette. On a dark one they only tint the row, so that icons and texts
// stay readable.
QColor TNqGridCells::GroundOf(const TCell& cell, bool isSelected) const
{
    if (isSelected)
        return m_grid.palette().color(QPalette::Highlight);
    const QColor base = m_grid.palette().color(QPalette::Base);
    const QColor& own = cell.style.background;
    if (!own.isValid())
        return base;
    return base.lightness() < 128 && own.lightness() > 128 ? Mix(base, own, 0.3) : own;
}

THtmlStyle TNqGridCells::TextStyleOf(const TCell& cell, bool isSelected) const
{
    const QPalette& palette = m_grid.palette();
    const QColor own = isSelected ? palette.color(QPalette::HighlightedText) : cell.style.color;
    const QColor color =
        FirstReadable(GroundOf(cell, isSelected), {own, palette.color(QPalette::Text), Qt::black, Qt::white});
    return {
        .font = cell.style.font,
        .color = color,
        .linkColor = isSelected ? color : palette.color(QPalette::Link),
        .alignment = cell.alignment,
    };
}

void TNqGridCells::Paint(QPainter& painter, const QRect& place, TNqGridItem& item, int column,
                         bool isSelected, bool isHot)
{
    const TCell cell = CellOf(item, column, place);
    const QColor ground = GroundOf(cell, isSelected);
    const bool isTinted = isHot && !isSelected;
    painter.fillRect(place,
                     isTinted ? Mix(ground, m_grid.palette().color(QPalette::Highlight), 0.1) : ground);

    if (cell.style.isChecked)
        DrawCheckBox(*cell.style.isChecked, painter, cell.checkBox);
    for (qsizetype i = 0; i < cell.icons.size(); ++i)
        cell.style.icons[i].paint(&painter, cell.icons[i], Qt::AlignCenter,
                                  isSelected ? QIcon::Selected : QIcon::Normal);
    if (!cell.text.isEmpty())
        m_renderer.Paint(painter, cell.textPlace, cell.text, TextStyleOf(cell, isSelected));
    if (m_grid.OnItemDraw)
        m_grid.OnItemDraw(painter, place, item, column);
}

TNqGridSpot TNqGridCells::SpotAt(const QPoint& point, const QRect& place, TNqGridItem& item, int column)
{
    const TCell cell = CellOf(item, column, place);
    const auto icon =
        std::ranges::find_if(cell.icons, [&](const QRect& part) { return part.contains(point); });
    return {
        .item = &item,
        .column = column,
        .isCheckBox = cell.checkBox.contains(point),
        .icon = icon == cell.icons.end() ? -1 : int(icon - cell.icons.begin()),
        .html =
            m_renderer.SpotAt(point, cell.textPlace, cell.text, TextStyleOf(cell, m_grid.IsSelected(item))),
    };
}

int TNqGridCells::WidthOf(TNqGridItem& item, int column)
{
    const TCell cell = CellOf(item, column, {});
    return cell.textPlace.left() + m_renderer.Size(cell.text, TextStyleOf(cell, false)).width() + Margin();
}

bool TNqGridCells::HasCheckBox(TNqGridItem& item, int column) const
{
    return CellOf(item, column).style.isChecked.has_value();
}
