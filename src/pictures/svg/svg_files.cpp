/*
 * Recognises and unpacks compressed SVG bytes, and turns a drawing's file into one for display.
 * For that, the file is unpacked and parsed, some event attributes are emptied, and linked
 * pictures from the drawing's folder are written into it as data addresses. The result goes
 * compressed into a temporary file, unless the original was packed already and needed no change;
 * then its own name comes back.
 */
#include "pictures/svg/svg_files.h"

#include "configuration/xml_document.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "pictures/picture_codecs.h"
#include "pictures/raster/raster.h"
#include "pictures/svg/svg_picture.h"

#include <QBuffer>
#include <QScopeGuard>
#include <QUrl>
#include <QtEndian>
#include <array>
#include <zlib.h>

namespace {

std::optional<QByteArray> Inflate(const QByteArray& bytes)
{
    const qint64 limit = PictureMemoryLimit() / 4;  // the tree that is made of it takes several times as much
    // Adding 32 to the window bits makes zlib detect from the header which of the two formats it
    // has.
    constexpr int gzipOrZlib = MAX_WBITS + 32;
    z_stream stream = {};
    if (bytes.size() > limit || inflateInit2(&stream, gzipOrZlib) != Z_OK)
        return std::nullopt;
    const auto end = qScopeGuard([&] { inflateEnd(&stream); });
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());

    QByteArray result;
    std::array<char, 64 * 1024> block;
    int status = Z_OK;
    // Each round adds at most 64 KiB, so the result passes the limit by no more than one block.
    // Input that is cut off or damaged ends the loop with an error status, and only Z_STREAM_END
    // counts as success.
    while (status == Z_OK && result.size() <= limit) {
        stream.next_out = reinterpret_cast<Bytef*>(block.data());
        stream.avail_out = uInt(block.size());
        status = inflate(&stream, Z_NO_FLUSH);
        result += QByteArrayView(block).chopped(stream.avail_out);
    }
    return status == Z_STREAM_END ? std::optional(result) : std::nullopt;
}

// The media type follows the content, since the painter believes it. None for what is no picture.
std::optional<QString> ToDataAddress(const QByteArray& bytes)
{
    const auto address = [](const QString& type, const QByteArray& data) {
        return "data:image/" + type + ";base64,\r\n" + QString::fromLatin1(data.toBase64());
    };
    const QImage image = ReadPicture(bytes).image;
    if (image.isNull()) {
        QString error;
        if (!TSvgPicture::Load(bytes, error))
            return std::nullopt;
        return address("svg+xml", *UnpackSvg(bytes));
    }
    // PNG and JPEG keep their bytes, which spares a JPEG a second lossy encoding; other raster
    // formats become PNG.
    const TPictureFormat format = FindPictureFormat(bytes);
    if (format == TPictureFormat::Png || format == TPictureFormat::Jpeg)
        return address(format == TPictureFormat::Png ? QString("png") : QString("jpeg"), bytes);
    QBuffer png;  // the only other kind that every painter knows
    return image.save(&png, "png") ? std::optional(address("png", png.data())) : std::nullopt;
}

bool InlinePicture(QString& reference, const QString& folder)
{
    if (reference.startsWith("data:"))
        return false;
    const QUrl url(reference);
    const QString decoded =
        url.isLocalFile() ? url.toLocalFile() : QUrl::fromPercentEncoding(reference.toUtf8());
    // The name is tried as written before it is decoded: "my%20map.png" may be a file of just that
    // name, or else "my map.png". A file that is no picture doesn't end the search.
    for (const QString& name : {reference, decoded}) {
        const QString path = ToDiskPath(IsAbsolutePath(name) ? name : folder + u'/' + name);
        if (!IsInside(folder, path) || !SafeFileExists(path))
            continue;
        if (const std::optional<QString> address = ToDataAddress(TSourceFile(path).readAll())) {
            reference = *address;
            return true;
        }
    }
    return false;
}

bool EmptyAttribute(TXmlNode& element, const QString& name)
{
    // An attribute that is there but already empty also counts as changed.
    const bool isThere = element.FindAttribute(name).has_value();
    if (isThere)
        element.SetAttribute(name, {});
    return isThere;
}

// True when it changed something.
bool MakeSelfContained(TXmlNode& root, const QString& folder)
{
    bool isChanged = EmptyAttribute(root, "onload");
    for (TXmlNode* element : root.Descendants()) {
        // Unlike ||, the operator |= evaluates its right side even when isChanged is already true,
        // so later elements are still treated.
        isChanged |= EmptyAttribute(*element, "onclick");
        if (element->name != "image")
            continue;
        for (TAttribute& attribute : element->attributes) {
            if (attribute.name == "xlink:href" || attribute.name == "href")
                isChanged |= InlinePicture(attribute.value, folder);
        }
    }
    return isChanged;
}

std::optional<QString> WriteDisplayCopy(const QString& fileName)
{
    const QByteArray bytes = TSourceFile(fileName).readAll();
    QString error;
    std::optional<TXmlDocument> document =
        TXmlDocument::Parse(UnpackSvg(bytes).value_or(QByteArray()), error);
    if (!document)
        return std::nullopt;
    const QFileInfo file(ToDiskPath(fileName));
    // MakeSelfContained has to stand first, since it does the work: behind IsPackedSvg it would be
    // skipped for plain files. These get a compressed copy even when nothing changed.
    if (!MakeSelfContained(document->root, file.absolutePath()) && IsPackedSvg(bytes))
        return fileName;
    const QString copyName = MakeTempFileName(file.suffix());
    constexpr int lengthBytes = 4;  // Qt puts them before the zlib stream
    WriteTextToFile(copyName, QByteArrayView(qCompress(document->Save())).sliced(lengthBytes));
    return copyName;
}

}  // namespace

bool IsPackedSvg(const QByteArray& bytes)
{
    if (bytes.size() < 2)
        return false;
    const quint16 header = qFromBigEndian<quint16>(bytes.data());
    // A zlib header has 8, for deflate, in the low half of its first byte, a clear top bit, and is
    // a multiple of 31 as a 16-bit number: 0x789C is 30876, or 996 * 31. Plain text that starts
    // with "<" (0x3C) fails the mask.
    const bool isZlib = (header & 0x8F00) == 0x0800 && header % 31 == 0;
    return isZlib || header == 0x1F8B;
}

std::optional<QByteArray> UnpackSvg(const QByteArray& bytes)
{
    // A ".svgz" file may have been packed once more on its way into a catalogue.
    std::optional<QByteArray> result = bytes;
    // Plain bytes come back unchanged. Layers 0 and 1 are inflated; what is still packed after
    // that gives none, as does a layer that fails.
    for (int layer = 0; result && IsPackedSvg(*result); ++layer)
        result = layer < 2 ? Inflate(*result) : std::nullopt;
    return result;
}

std::optional<QString> PrepareSvgForDisplay(const QString& fileName, QStringList* messages)
{
    try {
        if (std::optional<QString> result = WriteDisplayCopy(fileName))
            return result;
    } catch (const NqException&) {
        // Reported below, like a file that is no XML.
    }
    // Without a list, a failure shows only in the empty result.
    if (messages)
        messages->append(TranslateText("!!Fehler in Datei:") + u' ' + fileName);
    return std::nullopt;
}
