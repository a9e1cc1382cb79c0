// TNqLabel: a text that can be turned, and drawn with a shadow and a highlight. Where it stands in its area
// is the label's alignment.
#pragma once

#include <QLabel>

enum class TDirection
{
    None,
    Up,
    Down,
    Left,
    Right,
    UpLeft,
    UpRight,
    DownLeft,
    DownRight
};

enum class TShadowStyle
{
    None,
    Raised,
    RaisedColor,
    RaisedShadow,
    RaisedThickShadow,
    Recessed,
    RecessedColor,
    RecessedShadow,
    Shadow,
    ThickShadow,
    Custom
};

struct TLabelEffects
{
    TDirection highlightDirection = TDirection::None;
    int highlightDepth = 0;
    TDirection shadowDirection = TDirection::None;
    int shadowDepth = 0;  // steps to the first shadow
    int shadowSize = 0;   // how many there are, each a step further
    bool isFaceColored = false;
    QColor highlightColor = {};  // none: the palette's
    QColor shadowColor = {};

    bool operator==(const TLabelEffects&) const = default;
};

class TNqLabel : public QLabel
{
    Q_OBJECT

public:
    explicit TNqLabel(const QString& text = {}, QWidget* parent = nullptr);

    int GetAngle() const { return m_angle; }
    void SetAngle(int degrees);  // against the clock; any number, kept within 0 to 359
    QPoint GetOffset() const { return m_offset; }
    void SetOffset(const QPoint& offset);  // of the whole drawing
    // Whether the label is as large as its text. Turning the label, or moving it right or down, switches this
    // off.
    bool IsAutoSize() const { return m_isAutoSize; }
    void SetAutoSize(bool isOn);

    TShadowStyle GetShadowStyle() const { return m_style; }
    void SetShadowStyle(TShadowStyle style);  // and the effects that belong to it
    const TLabelEffects& GetEffects() const { return m_effects; }
    void SetEffects(const TLabelEffects& effects);  // the style is then Custom

signals:
    void OnMouseEnter();
    void OnMouseLeave();

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void DrawCaption(QPainter& painter, const QPoint& offset, const QColor& color) const;

    int m_angle = 0;
    QPoint m_offset;
    bool m_isAutoSize = true;
    TShadowStyle m_style = TShadowStyle::None;
    TLabelEffects m_effects;
};
