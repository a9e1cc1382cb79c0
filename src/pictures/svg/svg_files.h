// SVG drawings as bytes and files. They come plain, as gzip (".svgz"), or as zlib (in the catalogue).
#pragma once

#include <QStringList>
#include <optional>

bool IsPackedSvg(const QByteArray& bytes);
// The XML; what is not packed comes back as it is. None when it is damaged or beyond all reason in size.
std::optional<QByteArray> UnpackSvg(const QByteArray& bytes);

// The name of a file that shows the drawing wherever it is moved: "onload" and "onclick" are empty, and the
// pictures that it names are inside it, as far as they lie in or below its folder. That is a new temporary
// file in zlib form, which the caller deletes, or the given one when it is packed and needs no change.
// None when it fails; then the messages get a line. Nothing is thrown.
std::optional<QString> PrepareSvgForDisplay(const QString& fileName, QStringList* messages = nullptr);
