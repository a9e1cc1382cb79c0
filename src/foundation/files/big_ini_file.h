// TBigIniFile: an INI file in memory, written back only when something has changed.
#pragma once

#include <QDateTime>
#include <QHash>
#include <QLocale>
#include <QStringList>
#include <functional>
#include <vector>

struct TIniSection
{
    QString name;
    QStringList lines;
};

// Says whether the earlier of two sections of one name stays or the later one. It may move lines between
// them.
using TDuplicateSectionEvent =
    std::function<bool(const QString& name, QStringList& earlier, QStringList& later)>;

// TSectionList: sections in the order of the file, found by name without regard to case.
class TSectionList
{
public:
    int Count() const { return int(m_sections.size()); }
    int IndexOf(const QString& name) const;      // -1 when there is none
    int IndexOfName(const QString& name) const;  // by what stands before "=" in the section's name
    const TIniSection& Section(int position) const { return m_sections.at(size_t(position)); }
    QStringList& Lines(int position) { return m_sections.at(size_t(position)).lines; }
    QStringList& Add(const QString& name);  // the lines of the new section
    void Remove(int position);
    void Clear();
    bool MergeDuplicates(const TDuplicateSectionEvent& event);  // true when a section was dropped

private:
    void Index(int position);

    std::vector<TIniSection> m_sections;
    QHash<QString, int> m_positions;  // of the first section of each name in upper case
};

// Names of sections and keys match without regard to case. Numbers and dates are read and written as the
// locale has them; what is missing or cannot be read gives the default.
class TBigIniFile
{
public:
    explicit TBigIniFile(const QString& fileName = {}, bool saveAsUnicode = false);
    ~TBigIniFile();  // writes what has changed
    Q_DISABLE_COPY(TBigIniFile)

    void SetFileName(const QString& fileName);    // writes what has changed, then reads the new file
    void MergeFromFile(const QString& fileName);  // adds its sections; a missing file has none
    void Clear() { m_sections.Clear(); }
    void Flush();  // an NqException when the file cannot be written; the change then waits for the next time
    void UpdateFile() { Flush(); }

    QStringList ReadSections() const;
    QStringList ReadSection(const QString& section) const;        // its keys
    QStringList ReadSectionValues(const QString& section) const;  // its lines
    QStringList SaveToStrings() const;
    bool HasSection(const QString& section) const { return m_sections.IndexOf(section) >= 0; }
    bool SectionExists(const QString& section) const { return HasSection(section); }
    bool ValueExists(const QString& section, const QString& key) const;  // the key in this very spelling
    void EraseSection(const QString& section);
    void DeleteKey(const QString& section, const QString& key);

    QString ReadString(const QString& section, const QString& key, const QString& defaultValue = {}) const;
    int ReadInteger(const QString& section, const QString& key, int defaultValue) const;  // also 0x1F and $1F
    bool ReadBool(const QString& section, const QString& key, bool defaultValue) const;
    double ReadFloat(const QString& section, const QString& key, double defaultValue,
                     const QLocale& locale = QLocale()) const;
    QDate ReadDate(const QString& section, const QString& key, QDate defaultValue,
                   const QLocale& locale = QLocale()) const;
    QTime ReadTime(const QString& section, const QString& key, QTime defaultValue,
                   const QLocale& locale = QLocale()) const;
    QDateTime ReadDateTime(const QString& section, const QString& key, const QDateTime& defaultValue,
                           const QLocale& locale = QLocale()) const;

    // An empty key erases the section. A line break is refused with an NqException.
    void WriteString(const QString& section, const QString& key, const QString& value);
    void WriteInteger(const QString& section, const QString& key, int value);
    void WriteBool(const QString& section, const QString& key, bool value);
    void WriteFloat(const QString& section, const QString& key, double value,
                    const QLocale& locale = QLocale());
    void WriteDate(const QString& section, const QString& key, QDate value,
                   const QLocale& locale = QLocale());
    void WriteTime(const QString& section, const QString& key, QTime value,
                   const QLocale& locale = QLocale());
    void WriteDateTime(const QString& section, const QString& key, const QDateTime& value,
                       const QLocale& locale = QLocale());

    // How files are read from now on. Without the event only the first section of each name counts.
    TDuplicateSectionEvent onDuplicateSection;
    bool skipCommentLines = false;  // those with ";"
    bool keyLinesOnly = false;
    bool trimAroundEquals = false;
    bool stripValueQuotes = false;
    bool trimLineEnds = false;

protected:
    QStringList& LinesForWriting(const QString& section);  // adds a missing section

    TSectionList m_sections;
    bool m_changed = false;

private:
    QString CleanLine(QString line) const;

    QString m_fileName;
    bool m_saveAsUnicode;
    bool m_loadedUnicode = false;
};
