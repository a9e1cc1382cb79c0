// TImportLog: the lines in which an import tells what it does. TImportLogFile: the same as a file, which
// grows line by line while the import runs.
#pragma once

#include <QFile>
#include <QSet>
#include <QStringList>

class TImportLogFile
{
public:
    // Begins the file anew, with these lines. What can't be written is left out: the log is in the window
    // too.
    void Begin(const QString& fileName, const QStringList& lines);
    void Append(const QString& line);
    void End() { m_file.close(); }
    bool IsOpen() const { return m_file.isOpen(); }

    // The whole log at once. An NqException when it can't be written.
    static void Save(const QString& fileName, const QStringList& lines, bool asUtf16);

private:
    QFile m_file;
    bool m_isUtf16 = false;
};

class TImportLog
{
public:
    TImportLog();

    // With hasTime, and while the program's setting wants it, the line ends with the time. False: it was
    // there already.
    bool Write(const QString& text, bool hasTime, bool onlyOnce = false);
    const QStringList& Lines() const { return m_lines; }
    void SetFileName(const QString& fileName);  // the lines also go there; empty: no longer

private:
    QStringList m_lines;
    QSet<QString> m_knownLines;
    TImportLogFile m_file;
    bool m_hasTimeStamps;
};
