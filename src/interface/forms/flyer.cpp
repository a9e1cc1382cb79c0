/*
 * Keeps a small table of HTML texts and draws it in a frameless tooltip window. The setters store
 * what they are given and call Refresh, which fits the window to Measure; paintEvent measures
 * again with the same StyleOf, so size and drawing agree. A change of size or position comes back
 * through resizeEvent and moveEvent to KeepOnScreen, which has the last word on the place.
 */
#include "interface/forms/flyer.h"
#include "interface/style/looks.h"

#include <QEvent>
#include <QScreen>
#include <QStyleOptionFrame>
#include <QStylePainter>
#include <QToolTip>
#include <numeric>

TFlyer::TFlyer(QWidget* owner) : QWidget(owner, Qt::ToolTip | Qt::FramelessWindowHint)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    // The owner must not be null; its events reach eventFilter.
    owner->installEventFilter(this);
}

// Grows the table as needed and never shrinks it: with an empty table, SetCell(1, 2, text) makes
// two rows without cells and a third with an empty label. Neither index may be negative.
void TFlyer::SetCell(int column, int row, const QString& text)
{
    m_rows.resize(std::max<qsizetype>(m_rows.size(), row + 1));
    QStringList& cells = m_rows[row];
    cells.resize(std::max<qsizetype>(cells.size(), column + 1));
    cells[column] = text;
    Refresh();
}

void TFlyer::SetRows(const T2DStringArray& rows)
{
    m_rows.clear();
    for (int row = 0; row < rows.RowCount(); ++row) {
        m_rows += QStringList();
        // Rows get all their cells, empty ones too, so StyleOf still sees a label where its value
        // is missing.
        for (int column = 0; column < rows.ColCount(); ++column)
            m_rows.back() += rows.GetCell(column, row);
    }
    Refresh();
}

void TFlyer::Clear()
{
    m_rows.clear();
    Refresh();
}

void TFlyer::SetTextOnly(bool textOnly)
{
    m_textOnly = textOnly;
    Refresh();
}

void TFlyer::SetMaxTextWidth(int width)
{
    m_maxTextWidth = width;
    Refresh();
}

void TFlyer::SetColorInfoText(const QColor& color)
{
    m_valueColor = color;
    Refresh();
}

void TFlyer::SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures)
{
    m_renderer.SetPictureSource(std::move(pictures));
    Refresh();
}

void TFlyer::PlaceNear(const QPoint& mouse)
{
    // Stored before the move, because moveEvent already reads it in KeepOnScreen.
    m_mouse = mouse;
    move(mouse + QPoint(0, Scaled(24)));
    // Needed although moveEvent does the same: a move to the present position sends no event.
    KeepOnScreen();
}

int TFlyer::Gap() const { return Scaled(12); }

void TFlyer::Refresh()
{
    resize(sizeHint());
    // New texts may have the old size, and then resize alone would repaint nothing.
    update();
}

THtmlStyle TFlyer::StyleOf(int column, int row) const
{
    const QPalette colors = QToolTip::palette();
    const bool isLabel = column == 0 && m_rows[row].size() > 1;
    QColor color = colors.color(QPalette::ToolTipText);
    // A label without a value keeps the full text colour; only one beside a value is dimmed.
    if (isLabel && !GetCell(1, row).isEmpty())
        color = colors.color(QPalette::PlaceholderText);
    if (!isLabel && m_valueColor.isValid())
        color = m_valueColor;
    return {
        .font = font(),
        .color = color,
        .linkColor = colors.color(QPalette::Link),
        .alignment = isLabel && !m_textOnly ? Qt::AlignRight : Qt::AlignLeft,
        .wraps = true,
    };
}

// A column that holds no text takes no room, not even a gap.
TFlyer::TMeasures TFlyer::Measure() const
{
    // The default of 300 becomes 450 at 144 dots per inch.
    const int maximumWidth = m_maxTextWidth * logicalDpiX() / 96;
    TMeasures measures;
    for (int row = 0; row < m_rows.size(); ++row) {
        measures.columnWidths.resize(std::max(measures.columnWidths.size(), m_rows[row].size()));
        int height = fontMetrics().height();
        for (int column = 0; column < m_rows[row].size(); ++column) {
            const QSize size = m_renderer.Size(m_rows[row][column], StyleOf(column, row), maximumWidth);
            int& width = measures.columnWidths[column];
            // The gap behind the text is part of the column's width.
            width = std::max(width, size.width() > 0 ? size.width() + Gap() : 0);
            height = std::max(height, size.height());
        }
        measures.rowHeights += height + Gap() / 3;
    }
    return measures;
}

QSize TFlyer::sizeHint() const
{
    const TMeasures measures = Measure();
    // The sums start with one more gap for the margins. With a gap of 12, texts 50 and 100 wide
    // give 12 + 62 + 112 = 186.
    return {std::reduce(measures.columnWidths.begin(), measures.columnWidths.end(), Gap()),
            std::reduce(measures.rowHeights.begin(), measures.rowHeights.end(), Gap())};
}

void TFlyer::paintEvent(QPaintEvent*)
{
    QStylePainter painter(this);
    QStyleOptionFrame frame;
    frame.initFrom(this);
    frame.palette = QToolTip::palette();
    painter.drawPrimitive(QStyle::PE_PanelTipLabel, frame);

    const TMeasures measures = Measure();
    int top = Gap() / 2;
    for (int row = 0; row < m_rows.size(); ++row) {
        const int height = measures.rowHeights[row];
        const bool isOneLine = height < 2 * fontMetrics().height();
        int left = Gap();
        for (int column = 0; column < m_rows[row].size(); ++column) {
            const int width = measures.columnWidths[column];
            const QRect cell(left, top, std::max(0, width - Gap()), height);
            THtmlStyle style = StyleOf(column, row);
            style.alignment |= isOneLine ? Qt::AlignVCenter : Qt::AlignTop;
            m_renderer.Paint(painter, cell, m_rows[row][column], style);
            left += width;
        }
        top += height;
    }
}

void TFlyer::KeepOnScreen()
{
    const QPoint mouse = m_mouse.value_or(QCursor::pos());
    // The mouse decides on the screen, as the window's own corner may already lie on the next one.
    const QScreen* below = QGuiApplication::screenAt(m_mouse.value_or(pos()));
    const QRect area = (below ? below : screen())->availableGeometry();
    QRect place = geometry();
    // The left edge wins if the window is wider than the screen.
    place.moveLeft(std::max(area.left(), std::min(x(), area.right() + 1 - width())));
    if (place.bottom() > area.bottom()) {
        place.moveBottom(area.bottom());
        if (place.adjusted(0, -Scaled(8), 0, 0).contains(mouse)) {  // there it would hide itself
            place.moveBottom(mouse.y() - Scaled(12));
            if (place.top() < area.top()) {  // a long text has room only beside the mouse
                const int atLeft = mouse.x() - Scaled(12) - width();
                place.moveLeft(atLeft >= area.left() ? atLeft : mouse.x() + Scaled(12));
            }
        }
    }
    // The top edge wins likewise, so a window beside the mouse may reach down past it.
    move(place.left(), std::max(area.top(), place.top()));
}

void TFlyer::moveEvent(QMoveEvent*) { KeepOnScreen(); }

void TFlyer::resizeEvent(QResizeEvent*) { KeepOnScreen(); }

void TFlyer::mousePressEvent(QMouseEvent*) { hide(); }

bool TFlyer::eventFilter(QObject* owner, QEvent* event)
{
    if (event->type() == QEvent::Hide || event->type() == QEvent::WindowDeactivate)
        hide();
    return QWidget::eventFilter(owner, event);
}
