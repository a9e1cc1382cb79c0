// TScrollingRows: the fields of a dialog that may not fit on a small screen. Heading and buttons stay in
// sight.
#pragma once

#include <QScrollArea>

class TScrollingRows : public QScrollArea
{
public:
    explicit TScrollingRows(QLayout& rows);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;  // scrolls up and down only

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};
