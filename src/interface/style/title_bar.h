// TNqTitle: the heading of a page or dialog, a bold caption and perhaps a smaller line below it.
#pragma once

#include <QIcon>
#include <QWidget>

enum TTitleStyle
{
    tsShade,  // on a gradient, when it is given a colour; else as the next
    tsCool,   // like a tool bar
    tsFlat,   // like a sheet, with a picture at the right
};

class TNqTitle : public QWidget
{
    Q_OBJECT
    // The form translates texts of these names.
    Q_PROPERTY(QString title READ GetCaption WRITE SetCaption)
    Q_PROPERTY(QString text READ GetSubCaption WRITE SetSubCaption)

public:
    explicit TNqTitle(const QString& caption = {}, QWidget* parent = nullptr);

    QString GetCaption() const { return m_caption; }
    QString GetSubCaption() const { return m_subCaption; }
    void SetCaption(const QString& caption);
    void SetSubCaption(const QString& subCaption);

    void SetTitleStyle(TTitleStyle style);
    void SetGlyph(const QIcon& glyph);
    // The gradient, from left to right or from top to bottom. An invalid colour is that of the palette.
    void SetFromColor(const QColor& color);
    void SetToColor(const QColor& color);
    void SetDirection(bool fromLeftToRight);
    void SetAlignment(Qt::Alignment alignment);  // of both lines: left, right or centred

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QFont CaptionFont() const;
    int Margin() const;
    bool HasGradient() const { return m_style == tsShade && (m_fromColor.isValid() || m_toColor.isValid()); }
    void PaintGround(QPainter& painter) const;

    QString m_caption;
    QString m_subCaption;
    TTitleStyle m_style = tsShade;
    Qt::Alignment m_alignment = Qt::AlignLeft;
    QIcon m_glyph;
    QColor m_fromColor;
    QColor m_toColor;
    bool m_fromLeftToRight = true;
};
