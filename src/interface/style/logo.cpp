/*
 * Shows a picture within the widget's margins and suggests a size for it.
 */
#include "interface/style/logo.h"

#include "interface/style/looks.h"

#include <QPainter>

void TLogo::SetPicture(const QPixmap& picture)
{
    m_picture = QIcon(picture);
    updateGeometry();
    update();
}

QSize TLogo::sizeHint() const
{
    // The width is left open, so that the height alone limits the picture.
    return m_picture.actualSize({QWIDGETSIZE_MAX, Scaled(Measure::Control)}).grownBy(contentsMargins());
}

void TLogo::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    m_picture.paint(&painter, contentsRect());
}
