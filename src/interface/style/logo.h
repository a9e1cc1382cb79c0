// TLogo: a maker's logo beside buttons. A large one is as high as they are, and smaller where room is short.
#pragma once

#include <QIcon>
#include <QWidget>

class TLogo : public QWidget
{
public:
    void SetPicture(const QPixmap& picture);
    bool HasPicture() const { return !m_picture.isNull(); }
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QIcon m_picture;  // scales it, and never makes it larger
};
