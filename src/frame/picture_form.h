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

    void SetPicture(const QPixmap& picture);  // the window takes its size
    void SetBuiltInPicture();                 // with the product's line below its word mark
    QSize PictureSize() const { return m_picture.deviceIndependentSize().toSize(); }

    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    QPixmap m_picture;
};
