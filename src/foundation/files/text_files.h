// Text files, read and written line by line in steady memory.
#pragma once

#include "foundation/files/checked_files.h"

#include <optional>

enum class TTextEncoding
{
    Ansi,
    Utf8,
    Utf16LittleEndian,
    Utf16BigEndian
};

// TUnicodeFileReader: tells the encoding by the byte-order mark. A file without one is ANSI text, or UTF-8
// when that is assumed. What fails is an NqException.
class TUnicodeFileReader
{
public:
    explicit TUnicodeFileReader(const QString& fileName, bool assumeUtf8 = false);

    void Open(const QString& fileName, bool assumeUtf8 = false);
    void Close() { m_file.reset(); }

    bool Eof() const;
    // Ends at LF or at the end of the file; every CR and NUL is dropped. Files of old Macs have only CR.
    QString ReadLine();

    TTextEncoding Encoding() const { return m_encoding; }
    bool IsUtf8() const { return m_encoding == TTextEncoding::Utf8; }
    bool IsUtf16() const { return m_encoding >= TTextEncoding::Utf16LittleEndian; }
    const QFile* Stream() const { return m_file ? &*m_file : nullptr; }  // it is ahead of the lines
    QDateTime FileDate() const { return m_file.value().FileDate(); }
    // Before the first line: whether both files have the same size and the same 100 bytes behind their marks.
    bool SameLeadingBytes(const TUnicodeFileReader& other) const;

private:
    bool ReadBlock();
    qsizetype FindLineEnd(qsizetype from) const;
    QString Decode(QByteArrayView bytes) const;

    std::optional<TSourceFile> m_file;
    TTextEncoding m_encoding = TTextEncoding::Ansi;
    char16_t m_lineEnd = u'\n';
    QByteArray m_buffer;
    qsizetype m_position = 0;  // of the next line in the buffer
};

// Whether the whole file can be read as UTF-8. Office programs write it without a mark.
bool IsUtf8File(const QString& fileName);

// TUnicodeFileWriter: writes the byte-order mark of the encoding, then lines that end with CR LF. The new
// file replaces the old one in Close, which throws an NqException when the disk did not take everything.
class TUnicodeFileWriter
{
public:
    TUnicodeFileWriter(const QString& fileName, TTextEncoding encoding);
    ~TUnicodeFileWriter();  // closes; after an exception the old file stays

    void Open(const QString& fileName);
    void WriteLine(const QString& text);
    bool SetFileDate(const QDateTime& date) { return m_file.value().SetFileDate(date); }
    QFileDevice* Stream() { return m_file ? &*m_file : nullptr; }
    void Close();

private:
    void Write(const QString& text);

    std::optional<TTargetFile> m_file;
    TTextEncoding m_encoding;
    int m_exceptions;  // under way when the writer was made
};

// Windows-1252, which most programs expect, or UTF-8 where that would lose letters
TTextEncoding EncodingFor(const QStringList& lines);
void WriteLines(const QString& fileName, const QStringList& lines,
                std::optional<TTextEncoding> encoding = {});  // none: the one for these lines
