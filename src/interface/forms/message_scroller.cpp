/*
 * Reacts when the focus moves anywhere in the application, or when a registered message is shown,
 * and looks for the scroll area around that widget. The scrolling is queued there, with the area
 * as context, so that it is dropped if the area is deleted first.
 */
#include "interface/forms/message_scroller.h"

#include "interface/forms/control_tools.h"
#include "interface/style/looks.h"

#include <QApplication>
#include <QLabel>
#include <QScrollArea>

namespace {

class TMessageScroller : public QObject
{
public:
    TMessageScroller()
    {
        connect(qApp, &QApplication::focusChanged, this, [](QWidget*, QWidget* now) { ScrollAround(now); });
    }

    bool eventFilter(QObject* message, QEvent* event) override
    {
        if (event->type() == QEvent::Show)
            ScrollAround(static_cast<QWidget*>(message));
        return false;
    }

private:
    static void ScrollAround(const QWidget* part)
    {
        auto* area = part ? FindParentControlOfClass<QScrollArea>(part) : nullptr;
        if (area)  // the rows get their places next
            QMetaObject::invokeMethod(
                area, [area] { ShowMessageBelowFocus(*area); }, Qt::QueuedConnection);
    }

    static void ShowMessageBelowFocus(QScrollArea& area)
    {
        QWidget* field = area.focusWidget();
        if (!field || !area.widget()->isAncestorOf(field))
            return;
        const QPoint below = field->mapTo(area.widget(), field->rect().bottomLeft());
        for (const QLabel* label : area.widget()->findChildren<QLabel*>()) {
            const int top = label->mapTo(area.widget(), QPoint()).y();
            // With a field that ends at 100 and a control height of 30, a label that begins at 101
            // to 129 belongs to it.
            if (label->isVisible() && label->foregroundRole() == QPalette::BrightText && top > below.y() &&
                top < below.y() + Scaled(Measure::Control)) {
                // The field comes last, so that it wins where both don't fit.
                area.ensureVisible(below.x(), top + label->height(), 0, 0);
                area.ensureWidgetVisible(field, 0, 0);
            }
        }
    }
};

}  // namespace

void ShowMessageWithField(QWidget& message)
{
    // Made by the first call, as its constructor needs qApp.
    static TMessageScroller scroller;
    message.installEventFilter(&scroller);
}
