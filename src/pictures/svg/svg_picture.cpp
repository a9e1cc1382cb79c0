#include "pictures/svg/svg_picture.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "pictures/raster/raster.h"
#include "pictures/svg/svg_compatibility.h"
#include "pictures/svg/svg_files.h"
#include "pictures/svg/svg_painter_process.h"
#include "pictures/vector/refused_drawing.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <cmath>
#include <mutex>

using namespace std::chrono_literals;

namespace {

QRectF ToRect(const TSvgBox& rect) { return {rect.x, rect.y, rect.width, rect.height}; }

bool IsUsable(const QSizeF& size)
{
    const auto isUsable = [](double length) { return length > 1e-6 && length < 1e9; };
    return isUsable(size.width()) && isUsable(size.height());
}

}  // namespace

struct TSvgPicture::TDrawing
{
    ~TDrawing() { Release(std::move(painter)); }

    // A painter knows either the fonts of one drawing, or the installed ones.
    bool BringsFonts() const { return source.contains("@font-face"); }

    void Release(std::unique_ptr<TSvgPainterProcess> process) const
    {
        if (!BringsFonts())
            TSvgPainterProcess::GiveBack(std::move(process));
    }

    // Gives the drawing to a painter. An NqException when it is refused.
    TSvgAnswer Load()
    {
        std::unique_ptr<TSvgPainterProcess> process =
            BringsFonts() ? TSvgPainterProcess::Start() : TSvgPainterProcess::Take();
        const auto answer = process->Ask({.task = TSvgTask::Load}, source,
                                         std::min<std::chrono::milliseconds>(PictureTimeLimit(), 10s));
        if (!answer)
            RefuseDrawing();
        if (answer->isDone) {
            painter = std::move(process);
            return *answer;
        }
        QByteArray reason(std::clamp<qint64>(answer->byteCount, 0, 1000), 0);
        if (reason.isEmpty() || !process->Receive(reason.data(), reason.size()))
            RefuseDrawing();
        if (reason.size() == answer->byteCount)
            Release(std::move(process));
        throw NqException(QString::fromUtf8(reason).trimmed());
    }

    // A painter that ends is replaced at the next call: what failed may be one element, or one zoom. Calls
    // that fail in a row share one time limit, so that nobody waits for it once for each of 500 callouts.
    std::optional<TSvgAnswer> Ask(const TSvgRequest& request, const QByteArray& bytes,
                                  QImage* image = nullptr)
    {
        const std::lock_guard lock(mutex);
        const std::chrono::milliseconds time = PictureTimeLimit() - lostTime;
        if (time <= 0ms)
            return std::nullopt;
        QElapsedTimer timer;
        timer.start();
        auto answer = HasPainter() ? painter->Ask(request, bytes, time) : std::nullopt;
        const bool bringsPixels = answer && answer->isDone && image;
        if (!answer || (bringsPixels && !painter->ReadPixels(image->bits(), image->sizeInBytes()))) {
            painter.reset();
            answer.reset();
        }
        if (answer && answer->isDone)
            lostTime = 0ms;
        else
            lostTime += std::chrono::milliseconds(timer.elapsed());
        return answer && answer->isDone ? answer : std::nullopt;
    }

    bool HasPainter()
    {
        try {
            return (painter && !painter->HasEnded()) || Load().isDone;
        } catch (const NqException& failure) {
            LogFailure(failure);
            return false;
        }
    }

    QByteArray source;  // as TSvgTask::Load wants it
    QSizeF size;
    QRectF viewBox;
    std::mutex mutex;  // for what follows
    std::unique_ptr<TSvgPainterProcess> painter;
    std::chrono::milliseconds lostTime = 0ms;
};

std::optional<TSvgPicture> TSvgPicture::Load(const QByteArray& bytes, QString& error, const QString& folder)
{
    try {
        const std::optional<QByteArray> xml = UnpackSvg(bytes);
        constexpr qsizetype mostTags =
            4'000'000;  // librsvg refuses a million elements, but reads them all first
        if (!xml || xml->isEmpty() || xml->count('<') > mostTags)
            RefuseDrawing();
        auto drawing = std::make_shared<TDrawing>();
        const QFileInfo file(ToDiskPath(folder) + "/drawing.svg");
        drawing->source = QFile::encodeName(folder.isEmpty() ? QString() : file.absoluteFilePath()) + '\0' +
                          MakeSvgCompatible(*xml);
        const TSvgAnswer answer = drawing->Load();
        drawing->size = ToRect(answer.box).size();
        drawing->viewBox = ToRect(answer.viewBox);
        if (!IsUsable(drawing->size))
            RefuseDrawing();
        return TSvgPicture(std::move(drawing));
    } catch (const NqException& failure) {
        error = failure.Text();
        return std::nullopt;
    }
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

QImage TSvgPicture::RenderPart(const QRectF& area, QSize size, const QColor& ground) const
{
    QImage image =
        AllocateImage(size.width(), size.height(),
                      ground.alpha() == 255 ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    if (image.isNull() || !IsUsable(area.size()) || !std::isfinite(area.left() + area.top()))
        return {};
    const TSvgRequest request = {.task = TSvgTask::Paint,
                                 .area = {area.x(), area.y(), area.width(), area.height()},
                                 .width = size.width(),
                                 .height = size.height(),
                                 .ground = qPremultiply(ground.rgba())};
    return m_drawing->Ask(request, {}, &image) ? image : QImage();
}

std::optional<QRectF> TSvgPicture::ElementBox(const QString& id) const
{
    const std::optional<TSvgAnswer> answer = m_drawing->Ask({.task = TSvgTask::Measure}, id.toUtf8());
    if (!answer || ToRect(answer->box).isNull())
        return std::nullopt;
    return ToRect(answer->box);
}
