// TImportLog: the lines in which an import tells what it does. TImportLogFile: a file with the same lines,
// which grows while the import runs.
#pragma once

#include <QFile>
#include <QSet>
#include <QStringList>

class TImportLogFile
{
public:
    // Starts a new file with these lines. Errors in writing are ignored: the log is in the window too.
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

    // With hasTime, the line ends with the time if the program's setting wants that. With onlyOnce, a line
    // that the log already has is not added; the result is then false.
    bool Write(const QString& text, bool hasTime, bool onlyOnce = false);
    const QStringList& Lines() const { return m_lines; }
    // From now on, lines are also written to this file; an empty name ends that.
    void SetFileName(const QString& fileName);

private:
    QStringList m_lines;
    QSet<QString> m_knownLines;
    TImportLogFile m_file;
    bool m_hasTimeStamps;
};
