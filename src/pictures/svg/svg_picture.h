// TSvgPicture: an SVG drawing that librsvg paints and measures. It runs no script and asks no network.
// That happens in a process of its own, one for each loaded drawing, within HelperMemoryLimit and
// PictureTimeLimit. A drawing that crashes it, or exceeds them, only makes the call fail.
#pragma once

#include <QImage>
#include <memory>
#include <optional>

// A value: copies share the drawing, which never changes, and any thread may use one. Their calls take turns,
// so ElementBox waits while another thread paints; Size and ViewBox never wait.
// Places count in pixels of the drawing at its own size, from its top left corner.
class TSvgPicture
{
public:
    // The drawing, or nothing and what is wrong. The bytes are plain, gzip or zlib. Of the files that the
    // drawing names, only those in and below the folder are read; without a folder, none.
    static std::optional<TSvgPicture> Load(const QByteArray& bytes, QString& error,
                                           const QString& folder = {});
    static std::optional<TSvgPicture> LoadFromFile(const QString& fileName, QString& error);

    // Never empty: width and height at 96 dpi, else the size of the view box, else as far as the ink reaches.
    QSizeF Size() const;
    QRectF ViewBox() const;  // in the drawing's own units; without one, Size at the origin

    // The area brought to the size: RGB32 on an opaque ground, else ARGB32_Premultiplied. A null image when
    // the drawing cannot be painted or the size is too large.
    QImage RenderPart(const QRectF& area, QSize size, const QColor& ground = Qt::white) const;
    // Around the outline of the element with this id, without the width of its pen; around the ink of a
    // text. None when there is no such element, or it shows nothing.
    std::optional<QRectF> ElementBox(const QString& id) const;

private:
    struct TDrawing;
    explicit TSvgPicture(std::shared_ptr<TDrawing> drawing) : m_drawing(std::move(drawing)) {}

    std::shared_ptr<TDrawing> m_drawing;
};
