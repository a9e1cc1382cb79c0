/*
 * Lays two scroll bars along the right and lower edges of a widget and paints the corner between
 * them. Showing or hiding a bar changes the client area, from which both are placed anew, as they
 * are on each resize.
 */
#include "imaging/virtual_scroll_box.h"

#include <QPainter>
#include <QScrollBar>

TNqVirtualScrollBox::TNqVirtualScrollBox(QWidget* parent)
    : QWidget(parent),
      m_horzBar(new QScrollBar(Qt::Horizontal, this)),
      m_vertBar(new QScrollBar(Qt::Vertical, this))
{
    setBackgroundRole(QPalette::Base);
    for (QScrollBar* bar : {m_horzBar, m_vertBar}) {
        bar->hide();
        bar->setAutoFillBackground(true);
        bar->setAttribute(Qt::WA_NoMousePropagation);  // the wheel stops at the bar's end
        bar->setCursor(Qt::ArrowCursor);
    }
}

void TNqVirtualScrollBox::SetBarVisible(QScrollBar& bar, bool visible)
{
    bar.setVisible(visible);
    PlaceBars();
}

QRect TNqVirtualScrollBox::GetClientRect() const
{
    // Asks isHidden, as isVisible would also be false while the window itself isn't shown yet.
    return rect().adjusted(0, 0, m_vertBar->isHidden() ? 0 : -m_vertBar->sizeHint().width(),
                           m_horzBar->isHidden() ? 0 : -m_horzBar->sizeHint().height());
}

void TNqVirtualScrollBox::PlaceBars()
{
    const QSize free = GetClientRect().size();
    m_horzBar->setGeometry(0, free.height(), free.width(), height() - free.height());
    m_vertBar->setGeometry(free.width(), 0, width() - free.width(), free.height());
}

void TNqVirtualScrollBox::paintEvent(QPaintEvent*)
{
    if (m_horzBar->isHidden() || m_vertBar->isHidden())
        return;
    // QRect's bottomRight is the last pixel inside: a client area 185 wide ends at 184, so the
    // corner starts at 185.
    const QRect corner(GetClientRect().bottomRight() + QPoint(1, 1), rect().bottomRight());
    QPainter(this).fillRect(corner, palette().base());
}

void TNqVirtualScrollBox::resizeEvent(QResizeEvent*) { PlaceBars(); }
