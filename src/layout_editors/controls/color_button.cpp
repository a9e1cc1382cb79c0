/*
 * Paints a push button in the colour it holds and lets a click replace that colour through a
 * dialog; OnChoose reports only the user's choice, not a call of SetColor.
 */
#include "layout_editors/controls/color_button.h"

#include <QColorDialog>

TColorButton::TColorButton(const QString& name, const QString& caption) : QPushButton(caption)
{
    setObjectName(name);
    connect(this, &QPushButton::clicked, this, &TColorButton::Choose);
}

void TColorButton::SetColor(const QColor& color)
{
    m_color = color;
    QPalette colors = palette();
    colors.setColor(QPalette::Button, color);
    // Keeps the caption readable: pure blue has a grey value of 39 and gets white text, pure
    // yellow has 215 and gets black.
    for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive})
        colors.setColor(group, QPalette::ButtonText, qGray(color.rgb()) < 128 ? Qt::white : Qt::black);
    setPalette(colors);
}

void TColorButton::Choose()
{
    const QColor chosen = QColorDialog::getColor(m_color, this, {}, QColorDialog::DontUseNativeDialog);
    if (!chosen.isValid())
        return;
    SetColor(chosen);
    emit OnChoose(chosen);
}
