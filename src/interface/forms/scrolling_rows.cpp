#include "interface/forms/scrolling_rows.h"

#include "interface/style/looks.h"

#include <QApplication>
#include <QFormLayout>
#include <QScreen>
#include <QScrollBar>
#include <QStyle>

TScrollingRows::TScrollingRows(QFormLayout& rows)
{
    UseBareLook(*this);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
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
    const int bar = verticalScrollBar()->sizeHint().width() +
                    style()->pixelMetric(QStyle::PM_ScrollView_ScrollBarSpacing, nullptr, this);
    return rows.height() <= highest ? rows : QSize(rows.width() + bar, highest);
}

bool TScrollingRows::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest && object == widget())  // rows have come or gone
        updateGeometry();
    return QScrollArea::eventFilter(object, event);
}
