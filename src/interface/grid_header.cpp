#include "interface/grid_header.h"

#include "foundation/translation.h"
#include "interface/canvas_text.h"
#include "interface/grid_tools.h"
#include "interface/named_pictures.h"

#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

TNqStringGridHeader::TNqStringGridHeader(TNqStringGrid& grid)
    : QHeaderView(Qt::Horizontal, &grid),
      m_grid(grid),
      m_edit(new QLineEdit(viewport()))
{
    setStretchLastSection(false);
    setMouseTracking(true);
    m_edit->setClearButtonEnabled(true);
    m_edit->installEventFilter(this);
    m_edit->hide();
}

bool TNqStringGridHeader::ShowsFilters() const
{
    return std::ranges::any_of(m_grid.Columns(), [](const auto& column) { return !column.filter.isEmpty(); });
}

QSize TNqStringGridHeader::sectionSizeFromContents(int column) const
{
    const QString caption = TranslateText(m_grid.Columns()[column].caption);
    const QSize text = WideMultiLineTextExtent(fontMetrics(), caption);
    const int line = GetRowHeightForFont(font());
    const int height = std::max(line, text.height() + fontMetrics().height() / 2);
    return {text.width() + 2 * line, height + (ShowsFilters() ? line : 0)};
}

// Below the caption is the filter, when any column has one.
TNqStringGridHeader::TParts TNqStringGridHeader::PartsOf(int column, const QRect& section) const
{
    const TNqGridColumn& settings = m_grid.Columns()[column];
    const int line = GetRowHeightForFont(font());
    TParts parts = {.caption = section};
    if (ShowsFilters()) {
        parts.caption.setBottom(section.bottom() - line);
        parts.filter = QRect(section.left(), parts.caption.bottom() + 1, section.width(), line);
    }
    if (!settings.filter.isEmpty())
        parts.clear = QRect(parts.filter.right() - line, parts.filter.top(), line, line);
    if (settings.canFilter) {
        parts.button = parts.caption;
        parts.button.setLeft(parts.caption.right() - line);
        parts.caption.setRight(parts.button.left());
    }
    return parts;
}

QRect TNqStringGridHeader::SectionRectangle(int column) const
{
    return {sectionViewportPosition(column), 0, sectionSize(column), height()};
}

void TNqStringGridHeader::DrawHeaderSectionText(QPainter& painter, const QRect& place, const QString& text,
                                                Qt::Alignment alignment) const
{
    const int margin = fontMetrics().height() / 3;  // as in the cells
    m_renderer.Paint(painter, place.adjusted(margin, 0, -margin, 0), text,
                     {.font = font(),
                      .color = palette().color(QPalette::ButtonText),
                      .linkColor = {},
                      .alignment = alignment | Qt::AlignVCenter});
}

void TNqStringGridHeader::paintSection(QPainter* painter, const QRect& section, int column) const
{
    QStyleOptionHeaderV2 option;
    initStyleOption(&option);
    option.rect = section;
    initStyleOptionForIndex(&option, column);
    style()->drawControl(QStyle::CE_HeaderSection, &option, painter, this);

    const TNqGridColumn& settings = m_grid.Columns()[column];
    TParts parts = PartsOf(column, section);
    if (option.sortIndicator != QStyleOptionHeader::None) {
        option.rect = parts.caption;
        option.rect = style()->subElementRect(QStyle::SE_HeaderArrow, &option, this);
        parts.caption.setRight(option.rect.left());
        style()->drawPrimitive(QStyle::PE_IndicatorHeaderArrow, &option, painter, this);
    }
    DrawHeaderSectionText(*painter, parts.caption, TranslateText(settings.caption),
                          settings.AlignmentOfTexts());

    const auto drawPicture = [&](const char* name, const QRect& place) {
        const int size = style()->pixelMetric(QStyle::PM_SmallIconSize);
        QRect picture(0, 0, size, size);
        picture.moveCenter(place.center());
        GetNamedPicture(QLatin1String(name)).paint(painter, picture);
    };
    if (!parts.button.isNull())
        drawPicture(settings.filter.isEmpty() ? "imgColFilterEnabled" : "imgColFilterActive", parts.button);
    if (!parts.clear.isNull()) {
        DrawHeaderSectionText(*painter, parts.filter.adjusted(0, 0, -parts.clear.width(), 0), settings.filter,
                              Qt::AlignLeft);
        drawPicture("imgSmallDeleteSm", parts.clear);
    }
}

void TNqStringGridHeader::mousePressEvent(QMouseEvent* event)
{
    const QPoint point = event->position().toPoint();
    const int column = logicalIndexAt(point);
    const int grip = style()->pixelMetric(QStyle::PM_HeaderGripMargin, nullptr, this);
    const bool isWithin = SectionRectangle(column).adjusted(grip, 0, -grip, 0).contains(point);
    const TNqGridColumn settings = m_grid.Columns().value(column);
    const TParts parts = column >= 0 ? PartsOf(column, SectionRectangle(column)) : TParts();
    if (event->button() != Qt::LeftButton || !isWithin || !settings.canFilter ||
        (settings.sortKind && parts.caption.contains(point)))
        QHeaderView::mousePressEvent(event);
    else if (parts.clear.contains(point))
        SetFilter(column, {});
    else
        EditFilter(column);
}

void TNqStringGridHeader::mouseMoveEvent(QMouseEvent* event)
{
    QHeaderView::mouseMoveEvent(event);
    emit m_grid.HeaderMouseMove(*event);
}

// A caption that is cut can be read here, unless there is a hint.
bool TNqStringGridHeader::viewportEvent(QEvent* event)
{
    if (event->type() != QEvent::ToolTip)
        return QHeaderView::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int column = logicalIndexAt(help->pos());
    const TNqGridColumn settings = m_grid.Columns().value(column);
    const bool isCut = column >= 0 && sectionSizeFromContents(column).width() > sectionSize(column);
    const QString hint = settings.hint.isEmpty() && isCut ? settings.caption : settings.hint;
    QToolTip::showText(help->globalPos(), TranslateText(hint), this);
    return true;
}

int TNqStringGridHeader::FilterFrom(int column, int step) const
{
    const int count = int(m_grid.Columns().size());
    for (int tried = 0; tried < count; ++tried, column += step) {
        column = (column + count) % count;
        if (m_grid.Columns()[column].isVisible && m_grid.Columns()[column].canFilter)
            return column;
    }
    return -1;
}

void TNqStringGridHeader::EditFilter(int column, int step)
{
    TakeFilter();
    m_editedColumn = FilterFrom(column, step);
    if (m_editedColumn < 0)
        return;
    if (!viewport()->rect().contains(SectionRectangle(m_editedColumn)))
        m_grid.horizontalScrollBar()->setValue(sectionPosition(m_editedColumn));
    const QRect section = SectionRectangle(m_editedColumn);
    const QRect filter = PartsOf(m_editedColumn, section).filter;
    m_edit->setGeometry(filter.isNull() ? section : filter);
    m_edit->setPlaceholderText(TranslateText(m_grid.Columns()[m_editedColumn].caption));
    m_edit->setText(m_grid.Columns()[m_editedColumn].filter);
    m_edit->selectAll();
    m_edit->show();
    m_edit->setFocus();
}

void TNqStringGridHeader::SetFilter(int column, const QString& filter)
{
    TNqGridColumn settings = m_grid.Columns()[column];
    if (settings.filter == filter)
        return;
    settings.filter = filter;
    m_grid.SetColumn(column, settings);
    emit m_grid.FilterChanged(column);
}

void TNqStringGridHeader::CancelFilter()
{
    m_editedColumn = -1;
    if (m_edit->hasFocus())
        m_grid.setFocus();  // else the next keys would go to another control
    m_edit->hide();
}

void TNqStringGridHeader::TakeFilter()
{
    const int column = std::exchange(m_editedColumn, -1);
    m_edit->hide();
    if (column >= 0)
        SetFilter(column, m_edit->text());
}

bool TNqStringGridHeader::eventFilter(QObject* object, QEvent* event)
{
    if (object != m_edit)
        return QHeaderView::eventFilter(object, event);
    if (event->type() == QEvent::FocusOut) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason)
            TakeFilter();
    }
    if (event->type() != QEvent::KeyPress)
        return false;
    const int column = m_editedColumn;
    switch (static_cast<QKeyEvent*>(event)->key()) {
    case Qt::Key_Escape:
        CancelFilter();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        TakeFilter();
        m_grid.setFocus();
        return true;
    case Qt::Key_Tab:
        EditFilter(column + 1);
        return true;
    case Qt::Key_Backtab:
        EditFilter(column - 1, -1);
        return true;
    default:
        return false;
    }
}
