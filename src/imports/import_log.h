// TImportLogFile: the log of an import as a file, which grows line by line while the import runs.
#pragma once

#include <QFile>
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
