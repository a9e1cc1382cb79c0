// TColorButton: shows a colour, and lets the user choose another one.
#pragma once

#include <QPushButton>

class TColorButton : public QPushButton
{
    Q_OBJECT

public:
    TColorButton(const QString& name, const QString& caption);

    QColor GetColor() const { return m_color; }
    void SetColor(const QColor& color);

signals:
    void OnChoose(const QColor& color);  // the user has chosen it

private:
    void Choose();

    QColor m_color;
};
