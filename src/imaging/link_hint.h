// TLinkHintPanel: the hint of a hotspot, beside the mouse pointer. Clicks go through it to the drawing.
#pragma once

#include "imaging/gear_types.h"

#include <QWidget>

class TLinkHintPanel : public QWidget
{
    Q_OBJECT

public:
    explicit TLinkHintPanel(QWidget* gear);

    void ShowHint(const TGearLink& link, const TGearOptions& options, QPoint pointer);
    const QString& Text() const { return m_text; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    THtmlRenderer m_renderer;
    QString m_text;
    THtmlStyle m_style;
    QColor m_ground;
};
