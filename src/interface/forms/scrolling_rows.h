// TScrollingRows: the fields of a dialog that may not fit on a small screen. Heading and buttons stay in
// sight.
#pragma once

#include <QScrollArea>

class QFormLayout;

class TScrollingRows : public QScrollArea
{
public:
    explicit TScrollingRows(QFormLayout& rows);

    QSize sizeHint() const override;

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};
