// Where things are in a print layout, and how large. Lengths are in 0.1 mm.
#pragma once

#include <QRectF>
#include <QStringList>
#include <array>

enum class TPrintAnchor
{
    None,  // a free position; the others dock at that side of what is still free
    Top,
    Bottom,
    Left,
    Right
};

struct TPrintPosition
{
    double x = 0;
    double y = 0;
    double width = 1000;
    double height = 100;
    double maxHeight = 2000;  // of an automatic height
    double minHeight = 0;     // with less room than this, an automatic height waits for the next page
    TPrintAnchor anchor = TPrintAnchor::None;
    bool allowsAutoHeight = false;  // a matter of the object's class: it is neither stored nor compared
    bool autoHeight = false;

    void Assign(const TPrintPosition& source) { *this = source; }
    bool Equals(const TPrintPosition& other) const;
    bool operator==(const TPrintPosition& other) const { return Equals(other); }
    QRectF GetRect() const { return {x, y, width, height}; }
    void SetRect(const QRectF& rect) { rect.getRect(&x, &y, &width, &height); }
};

// By how much everything on a page is moved. Pages with odd numbers are front pages.
struct TPrintOffset
{
    double backX = 0;
    double backY = 0;
    double frontX = 0;
    double frontY = 0;

    void Assign(const TPrintOffset& source) { *this = source; }
    bool Equals(const TPrintOffset& other) const { return *this == other; }
    bool operator==(const TPrintOffset&) const = default;
};

enum class TPrintFrameKind
{
    None,
    AllSides,  // with the common line width
    UserDefined
};

struct TPrintFrame
{
    enum TSideIndex
    {
        Left,
        Top,
        Right,
        Bottom
    };

    struct TSide
    {
        bool isOn = false;
        int width = 0;

        bool operator==(const TSide&) const = default;
    };

    TPrintFrameKind kind = TPrintFrameKind::None;
    std::array<TSide, 4> sides = {};
    int lineWidth = 1;  // is not compared

    void Clear() { *this = {.lineWidth = lineWidth}; }
    void Assign(const TPrintFrame& source) { *this = source; }
    bool Equals(const TPrintFrame& other) const { return kind == other.kind && sides == other.sides; }
    bool operator==(const TPrintFrame& other) const { return Equals(other); }
    void SetKind(TPrintFrameKind newKind);  // switches the sides, and leaves their widths
    void SetLineWidth(int width);
    void ApplyKind();  // brings the sides in line with the kind and the common width
};

enum class TPageSizeType
{
    UserDefined,
    A4,
    Letter,
    A3,
    Ledger,
    PrinterDefault,  // is laid out as A4
    A2,
    A1,
    A0
};

// TPageSizeValue: a size of paper, upright. Only the user-defined type has the size that was set.
class TPageSizeValue
{
public:
    TPageSizeType GetType() const { return m_type; }
    double GetWidth() const { return Size().width(); }
    double GetHeight() const { return Size().height(); }
    void SetType(TPageSizeType type);  // a named type leaves its size behind for the user-defined one
    void SetWidth(double width) { m_size.setWidth(width); }
    void SetHeight(double height) { m_size.setHeight(height); }

    void Assign(const TPageSizeValue& source) { *this = source; }
    bool Equals(const TPageSizeValue& other) const;
    bool operator==(const TPageSizeValue& other) const { return Equals(other); }

private:
    QSizeF Size() const;

    TPageSizeType m_type = TPageSizeType::A4;
    QSizeF m_size = {2100, 2970};
};

// Where an object's content stands within the object.
enum class TPrintAlignment
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Centre,
    Right,
    BottomLeft,
    Bottom,
    BottomRight
};

enum class TPageCounterStyle
{
    Decimal,
    CapitalLetters,
    SmallLetters,
    CapitalRoman,
    SmallRoman
};

// The unit in which the user sees lengths.
enum class TMassSystem
{
    Centimetre,
    Inch
};

inline QRectF MakeRect(double left, double top, double right, double bottom)
{
    return {QPointF(left, top), QPointF(right, bottom)};
}
inline QPointF MakePoint(double x, double y) { return {x, y}; }
inline void OffsetRect(QRectF& rect, double dx, double dy) { rect.translate(dx, dy); }
inline void OffsetRectByPoint(QRectF& rect, const QPointF& point) { rect.translate(point); }
// Moves it into the clip rectangle; what is too large for that loses its left or upper part.
QRectF KeepInside(const QRectF& rect, const QRectF& clip);

double ToDisplayUnit(TMassSystem system, double length);  // to four decimals
double FromDisplayUnit(TMassSystem system, double value);

// What the editors show, in the order of the values; "!!" texts are not translated yet.
QStringList MassSystemNames();
QStringList AlignmentNames();
QStringList RotationNames();
QStringList PageCounterStyleNames();
QStringList FontStyleNames();
QStringList PageSizeNames();
inline QString GetMassSystemName(TMassSystem system) { return MassSystemNames().value(int(system)); }
inline QString GetAlignmentName(TPrintAlignment align) { return AlignmentNames().value(int(align)); }
inline QString GetPageCounterStyleName(TPageCounterStyle style)
{
    return PageCounterStyleNames().value(int(style));
}

inline bool IsBracketText(const QString& text) { return text.startsWith(u'['); }
