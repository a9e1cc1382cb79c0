// Whole files in the zlib and gzip formats. Targets are written beside the old file and replace it only when
// all went well; what fails is an NqException.
#pragma once

#include "foundation/system/errors.h"

class ENqInvalidCompressionException : public NqException
{
public:
    using NqException::NqException;
};

// The first three hold the same data; only the header names another level.
enum class TCompression
{
    Zlib,
    ZlibMaximum,
    ZlibFastest,
    Gzip
};

// Without a source file, compressing and decompressing do nothing and return false.
bool CompressFile(const QString& source, const QString& target, TCompression kind);
bool DecompressZlibFile(const QString& source, const QString& target);
bool DecompressGzipFile(const QString& source, const QString& target);

// Tries one format and then the other; false when neither succeeded.
bool DecompressFile(const QString& source, const QString& target, bool gzipFirst);
