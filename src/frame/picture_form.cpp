/*
 * Shows one picture as a whole window, shrunk to the screen where needed. The scale found while
 * shrinking also places the text line of the built-in picture, so the picture has to be set before
 * anything is laid out on it.
 */
#include "frame/picture_form.h"

#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "interface/style/style.h"

#include <QPainter>
#include <QScreen>

TPictureForm::TPictureForm(TArvForm* owner) : TArvForm(owner)
{
    setWindowFlag(Qt::FramelessWindowHint);
    QPalette light = MakePalette(false);
    // Automatic filling paints with the Window role, so that role takes the lighter Base colour.
    light.setColor(QPalette::Window, light.color(QPalette::Base));
    setPalette(light);
    setAutoFillBackground(true);
}

void TPictureForm::SetPicture(const QPixmap& picture, int heightBelow)
{
    m_picture = picture;
    const QSize room = screen()->availableSize() - QSize(0, heightBelow);
    // Sizes here are logical, while scaling works in device pixels. With ratio 2, a 4000x2000
    // picture measures 2000x1000; in a room of 1000x800 it becomes 2000x1000 pixels, shown as
    // 1000x500, and the scale is 0.5.
    if (PictureSize().boundedTo(room) != PictureSize()) {
        const double ratio = picture.devicePixelRatio();
        m_picture = picture.scaled(room * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        m_picture.setDevicePixelRatio(ratio);
        m_scale = double(m_picture.width()) / picture.width();
    }
    setFixedSize(PictureSize());
}

void TPictureForm::SetBuiltInPicture(int heightBelow)
{
    SetPicture(GetCILogoPicture(), heightBelow);
    auto* line = new QLabel("!!Elektronischer Teilekatalog", this);
    line->setObjectName("lb_Marke");
    QFont plain = FontOf(TTextKind::Headline);
    plain.setBold(false);
    line->setFont(plain);
    line->setForegroundRole(QPalette::PlaceholderText);
    // At scale 0.5 the line starts at 20, 45. The height hint depends on the font set above.
    line->setGeometry(int(margin * m_scale), int(90 * m_scale), width() / 2, line->sizeHint().height());
}

void TPictureForm::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_picture);
    painter.setPen(palette().color(QPalette::Dark));  // it may stand on a white window
    // A one-pixel pen draws the right and bottom edges just outside the rectangle, hence the -1.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void TPictureForm::showEvent(QShowEvent* event)
{
    if (isWindow())
        CenterOnScreen();
    TArvForm::showEvent(event);
}
