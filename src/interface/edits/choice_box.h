// TChoiceBox: a combo box for a value in its place, where a choice is all that the user came for.
#pragma once

#include <QAbstractItemView>
#include <QComboBox>
#include <QWheelEvent>
#include <functional>

class TChoiceBox : public QComboBox
{
public:
    using QComboBox::QComboBox;

    std::function<void()> OnClosed;  // the list has gone away, with or without a choice

    void hidePopup() override
    {
        const bool wasOpen = view()->isVisible();
        QComboBox::hidePopup();
        if (wasOpen)
            QMetaObject::invokeMethod(this, OnClosed, Qt::QueuedConnection);  // behind the choice
    }

protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // it scrolls what lies behind
};
