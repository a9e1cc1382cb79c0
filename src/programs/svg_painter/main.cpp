// svg_painter: keeps one SVG drawing, and paints and measures it for the program that started it. librsvg
// aborts on some drawings, and has no bound on memory or time for others; here only this process ends of it.
// Its standard input is the socket for requests and answers.
#include "pictures/svg/svg_painter_messages.h"
#include "programs/process_limits.h"
#include "programs/svg_painter/embedded_fonts.h"

#include <algorithm>
#include <librsvg/rsvg.h>
#include <memory>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

namespace {

struct TRelease
{
    void operator()(void* object) const { g_object_unref(object); }
};

template <typename T>
using TGObject = std::unique_ptr<T, TRelease>;

TSvgBox ToRect(const RsvgRectangle& rect) { return {rect.x, rect.y, rect.width, rect.height}; }

void Answer(TSvgAnswer answer, const std::string& reason = {})
{
    answer.byteCount = std::ssize(reason);
    if (!SendBytes(STDIN_FILENO, &answer, sizeof answer) ||
        !SendBytes(STDIN_FILENO, reason.data(), answer.byteCount))
        _exit(0);
}

// The parser refuses more than 10 MB in one piece, which a scan inside a drawing exceeds, and more than 256
// elements inside each other. Lifting these limits also lifts the one on entities that multiply.
RsvgHandleFlags FlagsFor(std::string_view xml)
{
    const bool isLifted = xml.find("<!ENTITY") == xml.npos && xml.find('\0') == xml.npos;
    return isLifted ? RSVG_HANDLE_FLAG_UNLIMITED : RSVG_HANDLE_FLAGS_NONE;
}

class TDrawing
{
public:
    void Load(const char* fileName, std::string_view xml)
    {
        UseEmbeddedFonts(xml);
        // librsvg reads only what lies in or below the folder of this file, with links followed.
        const TGObject<GFile> base(*fileName ? g_file_new_for_path(fileName) : nullptr);
        const TGObject<GInputStream> stream(
            g_memory_input_stream_new_from_data(xml.data(), gssize(xml.size()), nullptr));
        GError* failure = nullptr;
        m_handle.reset(
            rsvg_handle_new_from_stream_sync(stream.get(), base.get(), FlagsFor(xml), nullptr, &failure));
        if (!m_handle) {
            const std::string reason = failure ? failure->message : "";
            g_clear_error(&failure);
            return Answer({}, reason);
        }
        rsvg_handle_set_dpi(m_handle.get(), 96);
        constexpr std::string_view usualStyle = ":root:not([font-size]) {font-size: 16px}";  // as in browsers
        rsvg_handle_set_stylesheet(m_handle.get(), reinterpret_cast<const guint8*>(usualStyle.data()),
                                   usualStyle.size(), nullptr);
        gboolean hasViewBox = false;
        RsvgRectangle viewBox = {};
        rsvg_handle_get_intrinsic_dimensions(m_handle.get(), nullptr, nullptr, nullptr, nullptr, &hasViewBox,
                                             &viewBox);
        m_viewport = FindViewport(viewBox);
        Answer({.isDone = true,
                .box = ToRect(m_viewport),
                .viewBox = ToRect(hasViewBox ? viewBox : m_viewport)});
    }

    void Paint(const TSvgRequest& request) const
    {
        const size_t count = size_t(request.width) * request.height;
        if (ftruncate(svgPixelFile, off_t(4 * count)) != 0)
            return Answer({});
        void* pixels =
            mmap(nullptr, 4 * count, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_POPULATE, svgPixelFile, 0);
        if (pixels == MAP_FAILED)
            return Answer({});
        std::fill_n(static_cast<std::uint32_t*>(pixels), count, std::uint32_t(request.ground));
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(static_cast<unsigned char*>(pixels), CAIRO_FORMAT_ARGB32,
                                                request.width, request.height, request.width * 4);
        cairo_t* context = cairo_create(surface);
        cairo_scale(context, request.width / request.area.width, request.height / request.area.height);
        cairo_translate(context, -request.area.x, -request.area.y);
        const auto isSound = [&] { return cairo_status(context) == CAIRO_STATUS_SUCCESS; };
        const bool isDone = isSound() &&
                            rsvg_handle_render_document(m_handle.get(), context, &m_viewport, nullptr) &&
                            isSound();
        cairo_destroy(context);
        cairo_surface_destroy(surface);
        Answer({.isDone = isDone});
        munmap(pixels, 4 * count);
    }

    void Measure(const std::string& id) const
    {
        RsvgRectangle box = {};
        const bool isDone = rsvg_handle_get_geometry_for_layer(m_handle.get(), ('#' + id).c_str(),
                                                               &m_viewport, nullptr, &box, nullptr);
        Answer({.isDone = isDone, .box = ToRect(box)});
    }

    // Frees the drawing. The allocator keeps the memory for the next one: getting fresh pages takes longer
    // than parsing.
    void Forget() { m_handle.reset(); }

private:
    RsvgRectangle FindViewport(const RsvgRectangle& viewBox) const
    {
        RsvgRectangle found = {};
        if (rsvg_handle_get_intrinsic_size_in_pixels(m_handle.get(), &found.width, &found.height))
            return found;
        if (viewBox.width > 0 && viewBox.height > 0)
            return {0, 0, viewBox.width, viewBox.height};
        const RsvgRectangle usual = {0, 0, 100, 100};  // what percentages refer to
        rsvg_handle_get_geometry_for_layer(m_handle.get(), nullptr, &usual, &found, nullptr, nullptr);
        return {0, 0, found.x + found.width, found.y + found.height};
    }

    TGObject<RsvgHandle> m_handle;
    RsvgRectangle m_viewport = {};
};

}  // namespace

int main()
{
    LimitResource(RLIMIT_CORE, 0);
    TDrawing drawing;
    for (TSvgRequest request; ReceiveBytes(STDIN_FILENO, &request, sizeof request); LimitTime(0)) {
        LimitResource(RLIMIT_DATA, rlim_t(request.memoryBytes));
        LimitTime(request.milliseconds);
        std::string bytes(request.byteCount, '\0');
        if (!ReceiveBytes(STDIN_FILENO, bytes.data(), request.byteCount))
            break;
        switch (request.task) {
        case TSvgTask::Load:
            drawing.Load(bytes.c_str(), std::string_view(bytes).substr(bytes.find('\0') + 1));
            break;
        case TSvgTask::Paint:
            drawing.Paint(request);
            break;
        case TSvgTask::Measure:
            drawing.Measure(bytes);
            break;
        case TSvgTask::Forget:
            drawing.Forget();
        }
    }
    _exit(0);
}
