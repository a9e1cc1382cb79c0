#include "foundation/files/cut_files.h"

#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"

#include <QFile>
#include <QXmlStreamReader>
#include <QtEndian>
#include <algorithm>
#include <cstring>
#include <link.h>

namespace {

// A copy that was broken off may have its full size, with zeros for what was still to come.
bool EndsInZeros(QFile& file)
{
    constexpr qint64 looksAt = 4096;
    file.seek(std::max<qint64>(file.size() - looksAt, 0));
    const QByteArray end = file.readAll();
    file.seek(0);
    return end.count('\0') == end.size();
}

// The last segment that is loaded may end before the file does.
bool IsCutOffProgram(QFile& file)
{
    if (EndsInZeros(file))  // every program has the table of its sections there
        return true;
    ElfW(Ehdr) header;
    if (file.read(reinterpret_cast<char*>(&header), sizeof(header)) != sizeof(header))
        return true;
    file.seek(qint64(header.e_phoff));
    for (int i = 0; i < header.e_phnum; ++i) {
        ElfW(Phdr) segment;
        if (file.read(reinterpret_cast<char*>(&segment), sizeof(segment)) != sizeof(segment) ||
            qint64(segment.p_offset + segment.p_filesz) > file.size())
            return true;
    }
    return false;
}

// The header of SQLite has the number of pages, and the change that it was written with.
bool IsCutOffDatabase(QFile& file)
{
    const QByteArray header = file.read(100);
    if (header.size() < 100)
        return true;
    const auto numberAt = [&](int place) { return qFromBigEndian<quint32>(header.constData() + place); };
    const int pageSize = qFromBigEndian<quint16>(header.constData() + 16);
    const bool isCounted = numberAt(24) == numberAt(92);
    return isCounted && file.size() < qint64(numberAt(28)) * (pageSize == 1 ? 65536 : pageSize);
}

bool IsCutOffXml(QFile& file)
{
    if (EndsInZeros(file))
        return true;
    QXmlStreamReader reader(&file);
    while (!reader.atEnd())
        reader.readNext();
    return reader.error() == QXmlStreamReader::PrematureEndOfDocumentError;
}

struct TEndMark
{
    QByteArray start;
    QByteArray end;
    qint64 reach;  // how far from the end of the file it may begin
};
const std::initializer_list<TEndMark> endMarks = {
    {"%PDF-", "%%EOF", 1024},
    {"\x89PNG", "IEND", 1024},
    {"PK\3\4", "PK\5\6", 22 + 0xFFFF},  // ZIP, and the formats of Office: the directory, and a comment
};

}  // namespace

bool IsCutOff(const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return false;
    const QByteArray start = file.peek(16);
    return start.startsWith(ELFMAG)            ? IsCutOffProgram(file)
           : start.startsWith("SQLite format") ? IsCutOffDatabase(file)
           : start.contains("<?xml")           ? IsCutOffXml(file)
                                               : false;
}

bool IsNeverEmpty(const QString& fileName)
{
    const QString extension = ExtractExtNoDot(fileName);
    return IsImageExtension(extension) || IsGearExtension(extension) || IsMovieExtension(extension) ||
           IsExcelExtension(extension) ||
           IsExtensionInList(extension, {u"PDF", u"JPEG", u"GIF", u"MP3", u"MP4", u"ZIP", u"DOC", u"DOCX",
                                         u"PPT", u"PPTX"});
}

bool IsCutOffDocument(const QString& path, const QString& fileName)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return false;
    if (file.size() == 0)
        return IsNeverEmpty(fileName);
    const QByteArray start = file.peek(8);
    for (const TEndMark& mark : endMarks)
        if (start.startsWith(mark.start))
            return !file.seek(std::max<qint64>(file.size() - mark.reach, 0)) ||
                   !file.readAll().contains(mark.end);
    return false;
}
