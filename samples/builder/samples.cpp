/*
 * Finds and reads sample files below one or two root folders. Path and Read take the first folder
 * that has the name, so the catalogue's file wins over one of the corners, whereas Rows appends
 * the rows of both and FilesIn merges their names. TextsOf gathers the language columns of such a
 * row into one text.
 */
#include "builder/samples.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"

#include <QDirIterator>

namespace {

void ReadRows(const QString& fileName, TArvRecords& rows)
{
    // Empty at each call, so every file is read by its own column line, and the two folders may
    // order their columns differently.
    QStringList columns;
    for (TUnicodeFileReader file(fileName, true); !file.Eof();) {
        const QString line = file.ReadLine();
        if (line.isEmpty() || line.startsWith(u'#'))
            continue;
        const QStringList cells = line.split(u'\t');
        if (columns.isEmpty()) {
            columns = cells;
            continue;
        }
        if (cells.size() > columns.size())
            throw NqException(fileName + " has more cells than columns: " + line);
        TArvRecord row;
        // A line may stop short: cells.value gives an empty string for a missing cell, so each row
        // has all columns.
        for (int i = 0; i < columns.size(); ++i)
            row.SetValue(columns[i], cells.value(i).replace(u'¶', "\r\n"));
        rows.Add(row);
    }
}

}  // namespace

TSamples::TSamples(bool withCorners) : m_folders({ORVANE_SAMPLES_DIR "/catalogue/"})
{
    if (withCorners)
        m_folders += ORVANE_SAMPLES_DIR "/corners/";
}

QString TSamples::Path(const QString& name) const
{
    for (const QString& folder : m_folders)
        if (QFile::exists(folder + name))
            return folder + name;
    throw NqException("The samples have no file " + name);
}

QByteArray TSamples::Read(const QString& name) const { return TSourceFile(Path(name)).readAll(); }

QStringList TSamples::FilesIn(const QString& folder) const
{
    QStringList names;
    for (const QString& root : m_folders)
        for (QDirIterator files(root + folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            names += QDir(root + folder).relativeFilePath(files.next());
    // The directory iterator promises no order; sorting gives the same one on each machine.
    names.sort();
    names.removeDuplicates();
    return names;
}

TArvRecords TSamples::Rows(const QString& name) const
{
    TArvRecords rows;
    for (const QString& folder : m_folders)
        if (QFile::exists(folder + name))
            ReadRows(folder + name, rows);
    return rows;
}

TArvMultiSprache TextsOf(const TArvRecord& row, const QString& name)
{
    TArvMultiSprache texts;
    // EN stands before US in demoLanguages, so the English text is already set when US falls back
    // on it.
    for (const QString& language : demoLanguages) {
        QString text = row.GetValue(name + u':' + language);
        if (text.isEmpty() && language == "US")
            text = texts.GetText("EN");
        if (!text.isEmpty())
            texts.SetText(language, text);
    }
    return texts;
}
