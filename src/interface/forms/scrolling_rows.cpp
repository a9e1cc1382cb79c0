#include "interface/forms/scrolling_rows.h"

#include "interface/style/looks.h"

#include <QApplication>
#include <QFormLayout>
#include <QScreen>
#include <QScrollBar>

TScrollingRows::TScrollingRows(QFormLayout& rows)
{
    UseBareLook(*this);
    auto* area = new QWidget;
    area->setLayout(&rows);
    rows.setContentsMargins({});
    setWidget(area);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (now && isAncestorOf(now))
            ensureWidgetVisible(now);
    });
}

QSize TScrollingRows::sizeHint() const
{
    const QSize rows = widget()->sizeHint();
    const int highest = screen()->availableGeometry().height() * 3 / 5;
    return rows.height() <= highest ? rows
                                    : QSize(rows.width() + verticalScrollBar()->sizeHint().width(), highest);
}

bool TScrollingRows::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest && object == widget())  // rows have come or gone
        updateGeometry();
    return QScrollArea::eventFilter(object, event);
}
