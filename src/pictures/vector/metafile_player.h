// TMetafilePlayer: the drawing machine that the records of WMF and EMF files command. The two formats spell
// the same commands differently; numbers for styles and modes are the formats' own.
#pragma once

#include "pictures/vector/vector_canvas.h"

#include <map>
#include <variant>

struct TMetafileFont
{
    int height = 0;  // below 0 of the letters, above of the line
    int tenthsOfDegree = 0;
    int weight = 0;
    bool isItalic = false;
    bool isUnderlined = false;
    bool isStruckOut = false;
    int codePage = 1252;  // of texts in bytes
    QString family = {};

    static int CodePageOf(int characterSet);
};

struct TMetafileText
{
    static constexpr int opaque = 2;   // the box is filled first
    static constexpr int clipped = 4;  // nothing shows outside the box

    QPointF place = {};
    QString text = {};
    QList<double> advances = {};  // one for each character, or none
    quint32 options = 0;
    QRectF box = {};
};

// What a file sets, saves and restores.
struct TMetafileState
{
    static constexpr int freeMapMode = 8;

    QPen pen = QPen(Qt::black, 0);
    QBrush brush = Qt::white;
    TMetafileFont font;
    QColor textColor = Qt::black;
    QColor groundColor = Qt::white;
    int groundMode = 2;  // 1 leaves what lies behind texts and hatches, 2 covers it
    int fillMode = 1;    // 1 odd and even, 2 winding
    int mixMode = 13;    // of shapes with what lies below; 13 copies them
    int arcDirection = 1;
    quint32 textAlignment = 0;
    int mapMode = 1;
    QPointF windowOrigin;
    QPointF windowExtent = {1, 1};
    QPointF viewportOrigin;
    QPointF viewportExtent = {1, 1};
    QTransform world;
    QPointF position;
    QRegion clip;  // in pixels of the picture
};

// Places are logical ones, which the state maps to the device that the file was recorded for.
class TMetafilePlayer
{
public:
    using TObject = std::variant<std::monostate, QPen, QBrush, TMetafileFont>;

    enum class TArc
    {
        Open,
        Chord,
        Pie,
        Onward  // from the position
    };

    enum class TClip
    {
        And = 1,
        Or,
        Xor,
        Without,
        Replace
    };

    // The frame is the part of the device that the canvas shows.
    TMetafilePlayer(TVectorCanvas& canvas, const QRectF& frame, const QSizeF& dotsPerMillimetre = {1, 1});

    static QPen MakePen(quint32 style, double width, const QColor& color);
    static QBrush MakeBrush(quint32 style, const QColor& color, quint32 hatch);
    static QBrush MakeBrush(const QImage& pattern);  // of its mean colour
    // A bitmap without its file header; in one piece when there are no bits apart.
    static QImage ReadBitmap(QByteArrayView header, QByteArrayView bits = {});
    static QString TextOfGlyphs(QString glyphs);  // from their numbers

    const QTransform& DeviceToPicture() const { return m_deviceToPicture; }
    TMetafileState& State() { return m_state; }
    void Save();
    void Restore(int level);  // below 0 it counts back from the latest

    void SetObject(quint32 index, const TObject& object);
    void SelectObject(quint32 index);
    void DeleteObject(quint32 index) { m_objects.erase(index); }

    void MoveTo(const QPointF& point);
    void LinesTo(const QPolygonF& points);
    void CurvesTo(const QPolygonF& points);  // three for each
    void DrawLines(const QPainterPath& path);
    void DrawCurves(const QPolygonF& points);
    void DrawShape(const QPainterPath& path);
    void DrawBox(const QRectF& box, const QPointF& cornerEllipse = {});
    void DrawEllipse(const QRectF& box);
    void DrawArc(TArc kind, const QRectF& box, const QPointF& towardsStart, const QPointF& towardsEnd);
    void DrawText(const TMetafileText& text);
    // Without a bitmap the operation fills the target.
    void DrawBitmap(const QRectF& target, quint32 operation, const QImage& bitmap = {}, QRectF source = {});

    // Between these two, lines, shapes and texts are only collected.
    void BeginPath();
    void EndPath() { m_isCollecting = false; }
    void CloseFigure();
    void DrawPath(bool isFilled, bool isStroked);

    void ClipToPath(TClip how);
    void ClipToBox(TClip how, const QRectF& box);
    void ClipToDeviceBoxes(TClip how, const QList<QRectF>& boxes);
    void ResetClip() { Clip(TClip::Replace, m_canvas.Rect()); }

private:
    QTransform PageTransform() const;
    QTransform ToPicture() const { return m_state.world * PageTransform() * m_deviceToPicture; }
    QTransform TextTransform(const QPointF& place, double scale) const;
    Qt::FillRule FillRule() const { return m_state.fillMode == 2 ? Qt::WindingFill : Qt::OddEvenFill; }
    void Draw(const QPainterPath& logical, bool isFilled, bool goesOn = false);
    void Collect(const QPainterPath& path, bool goesOn);
    void Paint(QPainterPath path, bool isFilled, bool isStroked);
    void BeginMix();
    void Clip(TClip how, const QRegion& region);

    TVectorCanvas& m_canvas;
    QTransform m_deviceToPicture;
    QSizeF m_dotsPerMillimetre;
    TMetafileState m_state;
    std::vector<TMetafileState> m_saved;
    std::map<quint32, TObject> m_objects;
    QPainterPath m_path;  // in pixels of the picture
    bool m_isCollecting = false;
    bool m_wasXor = false;
    bool m_isMasking = false;
    bool m_isFigureOpen = false;
};
