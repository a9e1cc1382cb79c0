// EPS is a program. Ghostscript runs it, in a process that can touch no file and has little time and memory.
#include "foundation/files/temporary_files.h"
#include "foundation/system/failure_log.h"
#include "pictures/raster/raster.h"
#include "pictures/vector/vector_canvas.h"
#include "pictures/vector/vector_readers.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>
#include <sys/resource.h>

namespace {

// The header of a file that holds a preview too; it tells where the PostScript lies.
constexpr QByteArrayView previewSignature = "\xC5\xD0\xD3\xC6";

QByteArray PostScriptOf(const QByteArray& bytes)
{
    if (!bytes.startsWith(previewSignature) || bytes.size() < 12)
        return bytes;
    return bytes.mid(qFromLittleEndian<quint32>(bytes.data() + 4),
                     qFromLittleEndian<quint32>(bytes.data() + 8));
}

// In points. Later boxes belong to pictures inside, unless the first says that it is told at the end.
QRectF BoundingBox(const QByteArray& program)
{
    const QByteArrayView comment = "%%BoundingBox:";
    const auto fieldsAt = [&](qsizetype place) {
        return place < 0 ? QByteArrayList()
                         : program.mid(place + comment.size(), 200).simplified().split(' ');
    };
    QByteArrayList fields = fieldsAt(program.indexOf(comment));
    if (fields.value(0).startsWith("(atend)"))
        fields = fieldsAt(program.lastIndexOf(comment));
    const auto number = [&](int index) { return fields.value(index).toDouble(); };
    return {QPointF(number(0), number(1)), QPointF(number(2), number(3))};
}

QStringList Arguments(const QRectF& box, QSize size)
{
    // The drawing neither chooses the page nor ends it.
    const QString before = QString("/showpage {} def /setpagedevice {pop} def %1 %2 scale %3 %4 translate")
                               .arg(size.width() / box.width(), 0, 'g', 10)
                               .arg(size.height() / box.height(), 0, 'g', 10)
                               .arg(-box.left(), 0, 'g', 10)
                               .arg(-box.top(), 0, 'g', 10);
    return {"-q",
            "-dSAFER",
            "-dBATCH",
            "-dNOPAUSE",
            "-sDEVICE=ppmraw",
            "-r72",
            QString("-g%1x%2").arg(size.width()).arg(size.height()),
            "-dTextAlphaBits=4",      // texts only: a smoothed hairline is too pale to be seen
            "-dMaxBitmap=100000000",  // the whole page in memory, not in bands in files
            "-sOutputFile=-",
            "-sstdout=%stderr",
            "-c",
            before,
            "-f",
            "-_",
            "-c",
            "systemdict /showpage get exec"};
}

void Confine(QProcess& process, const QString& folder)
{
    // Even in its safe mode it may use the folder for temporary files, so it gets an empty one. Of our
    // environment it sees nothing: options may stand there.
    QProcessEnvironment environment;
    environment.insert("TMPDIR", folder);
    process.setProcessEnvironment(environment);
    process.setWorkingDirectory(folder);
    process.setStandardErrorFile(QProcess::nullDevice());
    const rlim_t memory = HelperMemoryLimit();
    const rlim_t seconds = PictureTimeLimit().count() / 1000 + 1;  // holds also when we are killed
    process.setChildProcessModifier([=] {
        const auto limit = [](auto resource, rlim_t most) {
            const rlimit both = {most, most};
            setrlimit(resource, &both);
        };
        limit(RLIMIT_DATA, memory);
        limit(RLIMIT_CPU, seconds);
        limit(RLIMIT_FSIZE, 0);
        limit(RLIMIT_CORE, 0);
    });
}

// The page as a PPM file; empty when anything fails.
QByteArray RunGhostscript(const QByteArray& program, const QRectF& box, QSize size)
{
    const QTemporaryDir folder(GetWritableTempDir() + "/eps");
    if (!folder.isValid())
        return {};
    QProcess process;
    Confine(process, folder.path());
    process.start("gs", Arguments(box, size));
    process.write(program);
    process.closeWriteChannel();

    const qint64 mostBytes = qint64(size.width()) * size.height() * 3 + 1000;
    const QDeadlineTimer deadline(PictureTimeLimit());
    while (process.bytesAvailable() <= mostBytes && !deadline.hasExpired() &&
           process.waitForReadyRead(int(deadline.remainingTime()))) {
    }
    if (process.error() == QProcess::FailedToStart)
        LogFailure("EPS drawings need Ghostscript, which cannot be started.");
    if (process.bytesAvailable() <= mostBytes)
        process.waitForFinished(int(deadline.remainingTime()));
    if (process.state() != QProcess::NotRunning) {
        process.kill();
        process.waitForFinished();
    }
    const bool isDone = process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
    return isDone ? process.readAll() : QByteArray();
}

}  // namespace

bool IsEps(const QByteArray& bytes) { return bytes.startsWith("%!PS") || bytes.startsWith(previewSignature); }

TRasterPicture ReadEps(const QByteArray& bytes)
{
    const QByteArray program = PostScriptOf(bytes);
    const QRectF box = BoundingBox(program);
    const QSize size = VectorPictureSize(box.size());
    const QByteArray page = RunGhostscript(program, box, size);
    const qsizetype rowBytes = size.width() * 3;
    const qsizetype headerBytes = page.size() - rowBytes * size.height();
    const auto isPaper = [](char byte) { return byte == '\xFF'; };
    if (!page.startsWith("P6") || headerBytes <= 0 ||
        std::all_of(page.begin() + headerBytes, page.end(), isPaper))
        RefuseDrawing();
    const QImage image = QImage(reinterpret_cast<const uchar*>(page.data()) + headerBytes, size.width(),
                                size.height(), rowBytes, QImage::Format_RGB888)
                             .convertToFormat(QImage::Format_RGB32);
    return {image, ResolutionOf(image, box.width() / 72 * 25.4)};
}
