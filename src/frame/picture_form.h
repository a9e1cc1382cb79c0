// TPictureForm: a window without a frame that is one picture, white in both themes, with a few words on it.
#pragma once

#include "frame/arv_form.h"

class TPictureForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TPictureForm(TArvForm* owner);

protected:
    static constexpr int margin = 40;  // where the word mark of the built-in picture begins

    // The window takes its size. A picture that is larger than the screen is made smaller, and leaves this
    // height below it.
    void SetPicture(const QPixmap& picture, int heightBelow = 0);
    void SetBuiltInPicture(int heightBelow = 0);  // with the product's line below its word mark
    QSize PictureSize() const { return m_picture.deviceIndependentSize().toSize(); }
    double PictureScale() const { return m_scale; }  // below 1 for one that was made smaller

    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    QPixmap m_picture;
    double m_scale = 1;
};
