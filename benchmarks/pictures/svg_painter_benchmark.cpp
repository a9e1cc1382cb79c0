// What it costs that SVG drawings are painted in another process: beside librsvg in this one.
#include "measure.h"
#include "pictures/svg/svg_picture.h"

#include <QCoreApplication>
#include <QRandomGenerator>

#undef signals  // a name in GLib's headers
#include <librsvg/rsvg.h>

namespace {

// Makes a random SVG drawing with 1,000 and then 20,000 shapes, and times opening and painting it
// through TSvgPicture and directly through librsvg. Each drawing is compared twice: once with
// pictures that are dropped after their run, once with pictures that are kept.
constexpr QSize view(1920, 1080);

QByteArray MakeDrawing(int shapeCount)
{
    QRandomGenerator random(1);
    QString xml = R"(<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080">)";
    for (int shape = 0; shape < shapeCount; ++shape) {
        // Each fortieth shape, beginning with the first, is a text: 1,000 shapes are 25 texts and
        // 975 paths. In both forms %1 and %2 take the position.
        const QString form = shape % 40 ? QString(R"(<path d="M%1 %2c5 -9 25 -9 30 0v22c-5 9 -25 9 -30 0z")"
                                                  R"( fill="none" stroke="#222" stroke-width="0.5"/>)")
                                        : QString(R"(<text x="%1" y="%2">12</text>)");
        xml += form.arg(random.bounded(view.width())).arg(random.bounded(view.height()));
    }
    return xml.toUtf8() + "</svg>";
}

void OpenBare(const QByteArray& xml)
{
    RsvgHandle* handle =
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(xml.data()), xml.size(), nullptr);
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, view.width(), view.height());
    cairo_t* context = cairo_create(surface);
    // A new ARGB surface is transparent, so it gets a white ground first.
    cairo_set_source_rgb(context, 1, 1, 1);
    cairo_paint(context);
    const RsvgRectangle viewport = {0, 0, view.width(), view.height()};
    rsvg_handle_render_document(handle, context, &viewport, nullptr);
    // All three objects belong to this call and are released here, so the bare runs share nothing
    // of their own.
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    for (const int shapeCount : {1'000, 20'000}) {
        const QByteArray xml = MakeDrawing(shapeCount);
        const auto open = [&] {
            QString error;
            // value() throws when there is no picture, so a failed load cannot pass for a fast
            // one.
            const TSvgPicture picture = TSvgPicture::Load(xml, error).value();
            // The rectangle from the origin to the picture's size is the whole drawing.
            picture.RenderPart({{}, picture.Size()}, view);
            // Handing the picture back lets the caller decide how long it lives.
            return picture;
        };
        const auto bare = [&] { OpenBare(xml); };
        const QByteArray name = "open and paint " + QByteArray::number(xml.size() / 1000) + " kB";
        Compare(name.data(), open, bare);
        // Earlier pictures stay alive here while the next one opens, so none of them has given up
        // what it holds. In the comparison above, each is gone before the next run.
        QList<TSvgPicture> kept;
        Compare((name + ", in a new process").data(), [&] { kept << open(); }, bare);
    }
}
