/*
 * Puts a layout of rows into a scroll area that asks for their full size until they are higher
 * than three fifths of the screen. A widget inside that gets the focus is scrolled into view, and
 * a change of the rows makes the surrounding layout ask for the size again.
 */
#include "interface/forms/scrolling_rows.h"

#include "interface/style/looks.h"

#include <QApplication>
#include <QLayout>
#include <QScreen>
#include <QScrollBar>
#include <QStyle>

TScrollingRows::TScrollingRows(QLayout& rows)
{
    UseBareLook(*this);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    auto* area = new QWidget;
    area->setLayout(&rows);
    rows.setContentsMargins({});
    setWidget(area);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (!now || !isAncestorOf(now))
            return;
        const QPoint middle = now->mapTo(widget(), now->rect().center());
        // Half the height on both sides of the middle covers the whole widget: for a height of 30,
        // that is 16 pixels above and below.
        ensureVisible(middle.x(), middle.y(), 0, now->height() / 2 + 1);
        ensureWidgetVisible(now, 0, 0);  // its cursor, where there is no room for all of it
    });
}

QSize TScrollingRows::sizeHint() const
{
    const QSize rows = widget()->sizeHint();
    const int highest = screen()->availableGeometry().height() * 3 / 5;
    const int bar = verticalScrollBar()->sizeHint().width() +
                    style()->pixelMetric(QStyle::PM_ScrollView_ScrollBarSpacing, nullptr, this);
    return rows.height() <= highest ? rows : QSize(rows.width() + bar, highest);
}

QSize TScrollingRows::minimumSizeHint() const
{
    // Counts the bar even while it is hidden: nobody could scroll sideways to what it covers.
    return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width(),
            QScrollArea::minimumSizeHint().height()};
}

bool TScrollingRows::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest && object == widget())  // rows have come or gone
        updateGeometry();
    return QScrollArea::eventFilter(object, event);
}
