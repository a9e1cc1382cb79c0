// THtmlRenderer: paints the texts of cells, hints and labels, plain or HTML (see
// foundation/text/html_text.h), and tells where their links and pictures lie.
#pragma once

#include <QColor>
#include <QFont>
#include <QPixmap>
#include <QRect>
#include <climits>
#include <functional>
#include <memory>

class QPainter;
class THtmlDocument;

// How a text looks where it says nothing else itself.
struct THtmlStyle
{
    QFont font;
    QColor color;
    QColor linkColor;
    Qt::Alignment alignment = Qt::AlignLeft | Qt::AlignVCenter;
    bool wraps = false;  // false: lines that are too wide end in "…"
};

// A picture, or a link's part in one line.
struct THtmlSpot
{
    QRect rectangle;
    QString link;     // what the link leads to
    QString picture;  // the picture's reference
};

// A renderer belongs to one window or control: it keeps the texts that it painted last, with their pictures.
class THtmlRenderer
{
public:
    THtmlRenderer();
    ~THtmlRenderer();

    // The picture of a reference; none leaves no gap.
    using TPictureSource = std::function<QPixmap(const QString& reference)>;
    void SetPictureSource(TPictureSource pictures);
    void Clear();  // when pictures have changed

    // The maximum width holds for a style that wraps.
    QSize Size(const QString& text, const THtmlStyle& style, int maximumWidth = INT_MAX);
    void Paint(QPainter& painter, const QRect& rectangle, const QString& text, const THtmlStyle& style);

    // For a text as it is painted in the rectangle.
    QList<THtmlSpot> Spots(const QRect& rectangle, const QString& text, const THtmlStyle& style);
    THtmlSpot SpotAt(const QPoint& point, const QRect& rectangle, const QString& text,
                     const THtmlStyle& style);

private:
    struct TCache;

    THtmlDocument& DocumentOf(const QString& text, const THtmlStyle& style);
    void PaintLine(QPainter& painter, const QRect& rectangle, const QString& line, const THtmlStyle& style);
    void PaintDocument(QPainter& painter, const QRect& rectangle, THtmlDocument& document,
                       const THtmlStyle& style);

    TPictureSource m_pictures;
    std::unique_ptr<TCache> m_cache;
};
