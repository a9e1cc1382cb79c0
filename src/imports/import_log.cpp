/*
 * Keeps the lines of an import log in memory and copies them to a file while one is set. Write
 * adds a line to the list and passes it on to the file. SetFileName closes the old file and begins
 * the new one with the lines so far.
 */
#include "imports/import_log.h"

#include "configuration/config.h"
#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"

void TImportLogFile::Begin(const QString& fileName, const QStringList& lines)
{
    End();
    // Read once for each file, so that Append goes on in the encoding that Save began with.
    m_isUtf16 = TArvConfig::IsUnicodeLogEnabled();
    try {
        Save(fileName, lines, m_isUtf16);
    } catch (const NqException& error) {
        LogFailure(error);
        return;
    }
    m_file.setFileName(ToDiskPath(fileName));
    // Save has closed the file by now. Append keeps its lines, and Unbuffered hands each later
    // line to the system at once.
    m_file.open(QFile::WriteOnly | QFile::Append | QFile::Unbuffered);
}

void TImportLogFile::Append(const QString& line)
{
    if (IsOpen())
        m_file.write(m_isUtf16 ? WideToUtf16(line + "\r\n") : WideToCp1252(line + "\r\n"));
}

void TImportLogFile::Save(const QString& fileName, const QStringList& lines, bool asUtf16)
{
    TUnicodeFileWriter file(fileName, asUtf16 ? TTextEncoding::Utf16LittleEndian : TTextEncoding::Ansi);
    for (const QString& line : lines)
        file.WriteLine(line);
    file.Close();
}

TImportLog::TImportLog() : m_hasTimeStamps(TArvConfig::IsTimeStampLogEnabled()) {}

bool TImportLog::Write(const QString& text, bool hasTime, bool onlyOnce)
{
    const QString line = hasTime && m_hasTimeStamps ? TextWithTimestamp(text) : text;
    if (onlyOnce && m_knownLines.contains(line))
        return false;
    m_knownLines += line;
    m_lines += line;
    m_file.Append(line);
    return true;
}

void TImportLog::SetFileName(const QString& fileName)
{
    m_file.End();
    if (!fileName.isEmpty())
        m_file.Begin(fileName, m_lines);
}
