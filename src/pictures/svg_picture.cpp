/*
 * Reads an SVG drawing through librsvg, paints any part of it into an image and finds where an
 * element lies. Load unpacks and screens the bytes, parses them, and then settles size and view
 * box once for all later calls. RenderPart and ElementBox hand librsvg the same viewport, made of
 * that size, so a box from one can serve as area for the other. Both lock the drawing's mutex, as
 * they share its handle.
 */
#include "pictures/svg_picture.h"

#include "foundation/checked_files.h"
#include "foundation/errors.h"
#include "foundation/paths.h"
#include "foundation/translation.h"
#include "pictures/raster.h"
#include "pictures/svg_files.h"
#include "pictures/svg_geometry.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QScopeGuard>
#include <cmath>
#include <mutex>

#undef signals  // a name in GLib's headers
#include <librsvg/rsvg.h>

namespace {

struct TRelease
{
    void operator()(void* object) const { g_object_unref(object); }
};

template <typename T>
using TGObject = std::unique_ptr<T, TRelease>;

QRectF ToRect(const RsvgRectangle& rect) { return {rect.x, rect.y, rect.width, rect.height}; }

bool IsUsable(const QSizeF& size)
{
    // NaN fails both comparisons and so counts as unusable. RenderPart divides by such lengths, so
    // zero must not pass.
    const auto isUsable = [](double length) { return length > 1e-6 && length < 1e9; };
    return isUsable(size.width()) && isUsable(size.height());
}

// No font can be had in such a size, and librsvg ends the program when the measures of the text overflow.
bool HasGiantFont(const QByteArray& xml)
{
    static const QRegularExpression declaration(R"(^font(?:-size)?\s*[:=]\s*["']?([^;"'}]*))");
    constexpr double largeFont = 100;  // what relative sizes are taken of
    for (qsizetype i = xml.indexOf("font"); i >= 0; i = xml.indexOf("font", i + 1)) {
        // Only 100 bytes are looked at for each hit. Latin-1 makes one letter of each byte, so a
        // cut within a UTF-8 letter does no harm. The shorthand "font" holds the size among other
        // words, hence the split.
        const QString value = declaration.match(QString::fromLatin1(xml.mid(i, 100))).captured(1);
        for (const QString& word : value.split(u' ', Qt::SkipEmptyParts))
            if (ReadSvgLength(word, largeFont, largeFont) > 65'535)
                return true;
    }
    return false;
}

// The parser refuses more than 10 MB in one piece, which a scan inside a drawing exceeds. Lifting that limit
// also lifts the one on entities that multiply.
RsvgHandleFlags FlagsFor(const QByteArray& xml)
{
    const bool isLarge = xml.size() > 8'000'000;
    // In UTF-16 the search for "<!ENTITY" would find nothing, but such text has zero bytes, so
    // these keep the limit too.
    const bool isLifted = isLarge && !xml.contains("<!ENTITY") && !xml.contains('\0');
    return isLifted ? RSVG_HANDLE_FLAG_UNLIMITED : RSVG_HANDLE_FLAGS_NONE;
}

// The caller owns the handle. On failure it is null and the error is set.
RsvgHandle* Parse(const QByteArray& xml, const QString& folder, QString& error)
{
    // librsvg reads only what lies in or below the folder of this file, with links followed.
    const QByteArray baseName = QFile::encodeName(ToDiskPath(folder) + "/drawing.svg");
    const TGObject<GFile> base(folder.isEmpty() ? nullptr : g_file_new_for_path(baseName.constData()));
    // The stream borrows the bytes without a copy, which suffices because the whole drawing is
    // read before this function returns.
    const TGObject<GInputStream> stream(g_memory_input_stream_new_from_data(xml.data(), xml.size(), nullptr));
    GError* failure = nullptr;
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(stream.get(), base.get(), FlagsFor(xml), nullptr, &failure);
    if (failure) {
        error = QString::fromUtf8(failure->message).trimmed();
        g_error_free(failure);
    }
    return handle;
}

// Width and height in percent give no size in pixels, so the view box comes next, and last the
// ink. That is measured from the origin: ink from x = 20 with a width of 60 makes a drawing 80
// wide.
QSizeF FindSize(RsvgHandle* handle, const QRectF& viewBox)
{
    if (QSizeF size; rsvg_handle_get_intrinsic_size_in_pixels(handle, &size.rwidth(), &size.rheight()))
        return size;
    if (IsUsable(viewBox.size()))
        return viewBox.size();
    const RsvgRectangle usual = {0, 0, 100, 100};  // what percentages refer to
    RsvgRectangle ink = {};
    rsvg_handle_get_geometry_for_layer(handle, nullptr, &usual, &ink, nullptr, nullptr);
    return {ink.x + ink.width, ink.y + ink.height};
}

}  // namespace

struct TSvgPicture::TDrawing
{
    // Load may drop a drawing whose parsing failed; g_clear_object accepts the null handle.
    ~TDrawing() { g_clear_object(&handle); }

    RsvgRectangle Viewport() const { return {0, 0, size.width(), size.height()}; }

    std::mutex mutex;  // a handle serves one thread at a time
    RsvgHandle* handle = nullptr;
    QSizeF size;
    QRectF viewBox;
};

std::optional<TSvgPicture> TSvgPicture::Load(const QByteArray& bytes, QString& error, const QString& folder)
{
    auto drawing = std::make_shared<TDrawing>();
    const std::optional<QByteArray> xml = UnpackSvg(bytes);
    if (!xml || xml->isEmpty() || HasGiantFont(*xml)) {
        error = TranslateText("!!Die Zeichnung ist leer oder beschädigt");
        return std::nullopt;
    }
    drawing->handle = Parse(*xml, folder, error);
    if (!drawing->handle)
        return std::nullopt;

    // Must come before anything is measured, for lengths such as "1in" become pixels by it, here
    // 96.
    rsvg_handle_set_dpi(drawing->handle, 96);
    gboolean hasViewBox = false;
    RsvgRectangle viewBox = {};
    rsvg_handle_get_intrinsic_dimensions(drawing->handle, nullptr, nullptr, nullptr, nullptr, &hasViewBox,
                                         &viewBox);
    drawing->size = FindSize(drawing->handle, ToRect(viewBox));
    if (!IsUsable(drawing->size)) {
        error = TranslateText("!!Die Zeichnung ist leer oder beschädigt");
        return std::nullopt;
    }
    // Without a view box, one unit of the drawing is one pixel of its size.
    drawing->viewBox = ToRect(hasViewBox ? viewBox : drawing->Viewport());
    return TSvgPicture(std::move(drawing));
}

std::optional<TSvgPicture> TSvgPicture::LoadFromFile(const QString& fileName, QString& error)
{
    try {
        TSourceFile file(fileName);
        return Load(file.readAll(), error, QFileInfo(file).absolutePath());
    } catch (const NqException& failure) {
        error = failure.Text();
        return std::nullopt;
    }
}

QSizeF TSvgPicture::Size() const { return m_drawing->size; }

QRectF TSvgPicture::ViewBox() const { return m_drawing->viewBox; }

// The area is in units of Size(), the size in pixels of the result. An area 50 wide on 200 pixels
// is enlarged four times; other proportions than the area's stretch the picture. A null image
// tells of failure.
QImage TSvgPicture::RenderPart(const QRectF& area, QSize size, const QColor& ground) const
{
    QImage image = AllocateImage(size.width(), size.height(), QImage::Format_ARGB32_Premultiplied);
    if (image.isNull() || !IsUsable(area.size()) || !std::isfinite(area.left() + area.top()))
        return {};
    image.fill(ground);
    {
        // Cairo paints straight into the image's memory, whose premultiplied format has the same
        // layout as its own. The inner block ends the surface before the image is handled further.
        cairo_surface_t* surface = cairo_image_surface_create_for_data(
            image.bits(), CAIRO_FORMAT_ARGB32, image.width(), image.height(), int(image.bytesPerLine()));
        cairo_t* context = cairo_create(surface);
        const auto release = qScopeGuard([&] {
            cairo_destroy(context);
            cairo_surface_destroy(surface);
        });
        // Cairo applies the later call to the points first: the area's corner moves to the origin,
        // then all is scaled.
        cairo_scale(context, size.width() / area.width(), size.height() / area.height());
        cairo_translate(context, -area.left(), -area.top());
        const RsvgRectangle viewport = m_drawing->Viewport();
        const std::lock_guard lock(m_drawing->mutex);
        if (cairo_status(context) != CAIRO_STATUS_SUCCESS ||
            !rsvg_handle_render_document(m_drawing->handle, context, &viewport, nullptr))
            return {};
        cairo_surface_flush(surface);
    }
    // On an opaque ground every pixel stays opaque, so the format can change without touching the
    // pixels.
    if (ground.alpha() == 255)
        image.reinterpretAsFormat(QImage::Format_RGB32);
    return image;
}

// Asks for the logical box, which leaves out the width of strokes. A level line has a box without
// height and is still found; only a box with neither width nor height counts as nothing.
std::optional<QRectF> TSvgPicture::ElementBox(const QString& id) const
{
    const QByteArray reference = '#' + id.toUtf8();
    const RsvgRectangle viewport = m_drawing->Viewport();
    RsvgRectangle box = {};
    const std::lock_guard lock(m_drawing->mutex);
    if (!rsvg_handle_get_geometry_for_layer(m_drawing->handle, reference.constData(), &viewport, nullptr,
                                            &box, nullptr) ||
        ToRect(box).isNull())
        return std::nullopt;
    return ToRect(box);
}
