/*
 * Reads text line by line from a buffer of file blocks, and writes it in one of four encodings.
 * The reader settles the encoding and the kind of line end from the first block, then looks for
 * line ends in the raw bytes and decodes one line at a time. Offsets count from the next unread
 * line, so they stay valid when a new block pushes the read part out. The writer fills a target
 * file that takes effect only when Close commits it.
 */
#include "foundation/files/text_files.h"

#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"

#include <QScopeGuard>
#include <QStringDecoder>
#include <QtEndian>
#include <array>

namespace {

// No mark is the beginning of another, so the order does not matter.
constexpr std::array<std::pair<TTextEncoding, QByteArrayView>, 3> byteOrderMarks = {{
    {TTextEncoding::Utf8, "\xEF\xBB\xBF"},
    {TTextEncoding::Utf16LittleEndian, "\xFF\xFE"},
    {TTextEncoding::Utf16BigEndian, "\xFE\xFF"},
}};

}  // namespace

TUnicodeFileReader::TUnicodeFileReader(const QString& fileName, bool assumeUtf8)
{
    Open(fileName, assumeUtf8);
}

void TUnicodeFileReader::Open(const QString& fileName, bool assumeUtf8)
{
    m_file.emplace(fileName);
    m_encoding = assumeUtf8 ? TTextEncoding::Utf8 : TTextEncoding::Ansi;
    // Both must be reset before ReadBlock, which cuts off the read part of the buffer and keeps
    // the rest.
    m_buffer.clear();
    m_position = 0;
    ReadBlock();
    for (const auto& [encoding, mark] : byteOrderMarks) {
        if (m_buffer.startsWith(mark)) {
            m_encoding = encoding;
            m_position = mark.size();
        }
    }
    m_lineEnd = u'\n';
    if (FindLineEnd(0) >= 0)
        return;
    m_lineEnd = u'\r';
    const qsizetype end = FindLineEnd(0);
    // Here no LF was found. In a block of 100 bytes, a first CR at 99 gives 101 >= 100, so LF
    // stays the line end; a CR at 50 makes CR the line end.
    if (end < 0 || end + 2 >= m_buffer.size() - m_position)  // an LF may come in the next block
        m_lineEnd = u'\n';
}

bool TUnicodeFileReader::Eof() const { return !m_file || (m_position == m_buffer.size() && m_file->atEnd()); }

QString TUnicodeFileReader::ReadLine()
{
    if (!m_file)
        return {};
    bool isLast = false;
    qsizetype length = FindLineEnd(0);
    while (length < 0) {
        const qsizetype searched = m_buffer.size() - m_position;
        isLast = !ReadBlock();
        // Only the new bytes are searched, as the old ones held no line end. At the end of the
        // file the rest is the last line, and it has no line end to skip.
        length = isLast ? searched : FindLineEnd(searched);
    }
    const QByteArrayView line = QByteArrayView(m_buffer).sliced(m_position, length);
    m_position += length + (isLast ? 0 : IsUtf16() ? 2 : 1);
    return Decode(line);
}

// Adds the next block of the file to what is not read yet; false at the end of the file.
bool TUnicodeFileReader::ReadBlock()
{
    QByteArray block;
    const bool found = m_file->ReadBlock(block);
    // Dropping what was read keeps the buffer down to the unfinished line and one block.
    m_buffer.remove(0, m_position);
    m_buffer += block;
    m_position = 0;
    return found;
}

// Counted from the next line on, in bytes; -1 when the buffer holds no line end.
qsizetype TUnicodeFileReader::FindLineEnd(qsizetype from) const
{
    const QByteArrayView rest = QByteArrayView(m_buffer).sliced(m_position);
    // Searching for a single byte is right for UTF-8 too, since bytes below 0x80 never occur
    // inside a longer character.
    if (!IsUtf16())
        return rest.indexOf(char(m_lineEnd), from);
    const char16_t lineEnd =
        m_encoding == TTextEncoding::Utf16BigEndian ? qToBigEndian(m_lineEnd) : m_lineEnd;
    // Searches whole units: U+010A also contains the byte 0x0A but is no line end. Half a unit at
    // the end of the buffer is left out, and from / 2 rounds down, so it is looked at once its
    // other half has come.
    const QStringView units(reinterpret_cast<const QChar*>(rest.data()), rest.size() / 2);
    const qsizetype index = units.indexOf(QChar(lineEnd), from / 2);
    return index < 0 ? index : index * 2;
}

QString TUnicodeFileReader::Decode(QByteArrayView bytes) const
{
    QString line;
    if (m_encoding == TTextEncoding::Ansi)
        line = Cp1252ToWide(bytes);
    else if (m_encoding == TTextEncoding::Utf8)
        line = Utf8ToWide(bytes);
    else
        line = Utf16ToWide(bytes);
    // Must come before the removal below: with its bytes swapped a CR would be U+0D00 and stay in
    // the line.
    if (m_encoding == TTextEncoding::Utf16BigEndian)
        qFromBigEndian<char16_t>(line.data(), line.size(), line.data());
    return line.remove(u'\r').remove(QChar());
}

bool TUnicodeFileReader::SameLeadingBytes(const TUnicodeFileReader& other) const
{
    constexpr qsizetype compared = 100;
    // The sizes include the marks, so the same text with and without a mark counts as different.
    return m_file.value().size() == other.m_file.value().size() &&
           m_buffer.mid(m_position, compared) == other.m_buffer.mid(other.m_position, compared);
}

bool IsUtf8File(const QString& fileName)
{
    QStringDecoder decoder(QStringDecoder::Utf8);
    const auto isUtf8 = [&decoder](QByteArrayView bytes) {
        // The decoder works only when its result is turned into a string; without this variable
        // hasError would have nothing to tell. It also remembers a character that is split between
        // two blocks.
        const QString text = decoder(bytes);
        return !decoder.hasError();
    };
    TSourceFile file(fileName);
    for (QByteArray block; file.ReadBlock(block);)
        if (!isUtf8(block))
            return false;
    return isUtf8("\n");  // an error behind the beginning of a character
}

TUnicodeFileWriter::TUnicodeFileWriter(const QString& fileName, TTextEncoding encoding)
    : m_encoding(encoding),
      m_exceptions(std::uncaught_exceptions())
{
    Open(fileName);
}

TUnicodeFileWriter::~TUnicodeFileWriter()
{
    // Compared with the count at the start, so a writer used while another exception is already
    // under way still commits.
    if (std::uncaught_exceptions() > m_exceptions)
        return;
    // An exception that left a destructor would end the program. Whoever must know of a failure
    // calls Close first.
    try {
        Close();
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

void TUnicodeFileWriter::Open(const QString& fileName)
{
    // Commits a file that is still open before the next one begins.
    Close();
    m_file.emplace(fileName);
    if (m_encoding != TTextEncoding::Ansi)
        Write(QString(QChar::ByteOrderMark));
}

void TUnicodeFileWriter::WriteLine(const QString& text) { Write(text + "\r\n"); }

void TUnicodeFileWriter::Write(const QString& text)
{
    TTargetFile& file = m_file.value();
    if (m_encoding == TTextEncoding::Ansi)
        return file.Write(WideToCp1252(text));
    if (m_encoding == TTextEncoding::Utf8)
        return file.Write(WideToUtf8(text));
    QString units = text;
    if (m_encoding == TTextEncoding::Utf16BigEndian)
        qToBigEndian<char16_t>(units.data(), units.size(), units.data());
    file.Write(WideToUtf16(units));
}

void TUnicodeFileWriter::Close()
{
    if (!m_file)
        return;
    // Lets go of the file even when Commit throws, so the destructor does not try to commit it a
    // second time.
    const auto close = qScopeGuard([this] { m_file.reset(); });
    m_file->Commit();
}

TTextEncoding EncodingFor(const QStringList& lines)
{
    return IsCp1252Text(lines.join(QString())) ? TTextEncoding::Ansi : TTextEncoding::Utf8;
}

void WriteLines(const QString& fileName, const QStringList& lines, std::optional<TTextEncoding> encoding)
{
    TUnicodeFileWriter file(fileName, encoding.value_or(EncodingFor(lines)));
    for (const QString& line : lines)
        file.WriteLine(line);
    // Called here so that a failure reaches the caller; the destructor would only log it.
    file.Close();
}
