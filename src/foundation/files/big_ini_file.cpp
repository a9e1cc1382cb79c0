#include "foundation/files/big_ini_file.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <QSet>

namespace {

int IndexOfKey(const QStringList& lines, const QString& key)
{
    for (int i = 0; i < lines.size(); ++i) {
        const qsizetype equals = lines[i].indexOf(u'=');
        if (equals >= 0 && WideCompareText(QStringView(lines[i]).left(equals), key) == 0)
            return i;
    }
    return -1;
}

// Editors write UTF-8 without a mark.
bool FitsIntoAnsi(const QString& text)
{
    const QByteArray bytes = WideToCp1252(text);
    const bool isReadAsUtf8 = QUtf8StringView(bytes).isValidUtf8();
    return text == (isReadAsUtf8 ? Utf8ToWide(bytes) : Cp1252ToWide(bytes));
}

bool IsSectionLine(const QString& line) { return line.startsWith(u'[') && line.endsWith(u']'); }

}  // namespace

int TSectionList::IndexOf(const QString& name) const { return m_positions.value(WideUpperCase(name), -1); }

int TSectionList::IndexOfName(const QString& name) const
{
    QStringList names;
    for (const TIniSection& section : m_sections)
        names += section.name;
    return IndexOfKey(names, name);
}

QStringList& TSectionList::Add(const QString& name)
{
    m_sections.push_back({name, {}});
    Index(Count() - 1);
    return m_sections.back().lines;
}

void TSectionList::Index(int position)
{
    const QString key = WideUpperCase(Section(position).name);
    if (!m_positions.contains(key))
        m_positions.insert(key, position);
}

void TSectionList::Remove(int position)
{
    m_sections.erase(m_sections.begin() + position);
    m_positions.clear();
    for (int i = 0; i < Count(); ++i)
        Index(i);
}

void TSectionList::Clear()
{
    m_sections.clear();
    m_positions.clear();
}

bool TSectionList::MergeDuplicates(const TDuplicateSectionEvent& event)
{
    QSet<int> dropped;
    for (int i = 0; i < Count(); ++i) {
        int& kept = m_positions[WideUpperCase(Section(i).name)];
        if (kept == i)
            continue;
        const bool keepsEarlier = !event || event(Section(i).name, Lines(kept), Lines(i));
        dropped += keepsEarlier ? i : kept;
        if (!keepsEarlier)
            kept = i;
    }
    const std::vector<TIniSection> all = std::move(m_sections);
    Clear();
    for (int i = 0; i < int(all.size()); ++i)
        if (!dropped.contains(i))
            Add(all[size_t(i)].name) = all[size_t(i)].lines;
    return !dropped.isEmpty();
}

TBigIniFile::TBigIniFile(const QString& fileName, bool saveAsUnicode) : m_saveAsUnicode(saveAsUnicode)
{
    SetFileName(fileName);
}

TBigIniFile::~TBigIniFile()
{
    try {
        Flush();
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

void TBigIniFile::SetFileName(const QString& fileName)
{
    Flush();
    Clear();
    m_loadedUnicode = false;
    m_fileName.clear();  // a file that cannot be read must not be overwritten
    MergeFromFile(fileName);
    m_fileName = fileName;
    m_changed = false;
}

void TBigIniFile::MergeFromFile(const QString& fileName)
{
    if (!SafeFileExists(fileName))
        return;
    TUnicodeFileReader reader(fileName);
    m_loadedUnicode = reader.Encoding() != TTextEncoding::Ansi;
    if (!m_loadedUnicode)
        reader.Open(fileName, IsUtf8File(fileName));
    QStringList* lines = nullptr;  // of the current section
    while (!reader.Eof()) {
        const QString line = reader.ReadLine();
        if (IsSectionLine(line))
            lines = &m_sections.Add(line.mid(1, line.size() - 2));
        else if (const QString cleaned = CleanLine(line); lines && !cleaned.isEmpty())
            *lines += cleaned;
    }
    m_changed |= m_sections.MergeDuplicates(onDuplicateSection);
}

// The line as it is kept; empty when it is passed over.
QString TBigIniFile::CleanLine(QString line) const
{
    const bool isEndMark = line == "\x1A";
    if (isEndMark || (skipCommentLines && line.startsWith(u';')) || (keyLinesOnly && !line.contains(u'=')))
        return {};
    static const QRegularExpression blanksAroundEquals("^([^=]+?)[ \\t]*=[ \\t]*");
    if (trimAroundEquals)
        line.replace(blanksAroundEquals, "\\1=");
    static const QRegularExpression valueInQuotes("^([^=]+=)([\"'])(.*)\\2$");
    if (stripValueQuotes)
        line.replace(valueInQuotes, "\\1\\3");
    return trimLineEnds ? TrimRightWide(line) : line;
}

void TBigIniFile::Flush()
{
    if (m_changed && !m_fileName.isEmpty()) {
        const QStringList lines = SaveToStrings();
        const bool isUnicode = m_loadedUnicode || m_saveAsUnicode || !FitsIntoAnsi(lines.join(u'\n'));
        TUnicodeFileWriter writer(m_fileName,
                                  isUnicode ? TTextEncoding::Utf16LittleEndian : TTextEncoding::Ansi);
        for (const QString& line : lines)
            writer.WriteLine(line);
        writer.Close();
    }
    m_changed = false;
}

QStringList TBigIniFile::ReadSections() const
{
    QStringList names;
    for (int i = 0; i < m_sections.Count(); ++i)
        names += m_sections.Section(i).name;
    return names;
}

QStringList TBigIniFile::ReadSection(const QString& section) const
{
    QStringList keys;
    for (const QString& line : ReadSectionValues(section)) {
        const QString key = TextBeforeChar(line, u'=');
        if (!key.isEmpty() && !(skipCommentLines && key.startsWith(u';')))
            keys += key;
    }
    return keys;
}

QStringList TBigIniFile::ReadSectionValues(const QString& section) const
{
    const int position = m_sections.IndexOf(section);
    return position < 0 ? QStringList() : m_sections.Section(position).lines;
}

QStringList TBigIniFile::SaveToStrings() const
{
    QStringList result;
    for (int i = 0; i < m_sections.Count(); ++i) {
        const auto& [name, lines] = m_sections.Section(i);
        if (!lines.isEmpty())
            result += QStringList(u'[' + name + u']') + lines + QStringList(QString());
    }
    return result;
}

bool TBigIniFile::ValueExists(const QString& section, const QString& key) const
{
    return ReadSection(section).contains(key);
}

void TBigIniFile::EraseSection(const QString& section)
{
    const int position = m_sections.IndexOf(section);
    if (position < 0)
        return;
    m_sections.Remove(position);
    m_changed = true;
}

QStringList& TBigIniFile::LinesForWriting(const QString& section)
{
    const int position = m_sections.IndexOf(section);
    return position < 0 ? m_sections.Add(section) : m_sections.Lines(position);
}

void TBigIniFile::DeleteKey(const QString& section, const QString& key)
{
    QStringList& lines = LinesForWriting(section);
    const int index = IndexOfKey(lines, key);
    if (index < 0)
        return;
    lines.removeAt(index);
    m_changed = true;
}

QString TBigIniFile::ReadString(const QString& section, const QString& key, const QString& defaultValue) const
{
    const QStringList lines = ReadSectionValues(section);
    const int index = IndexOfKey(lines, key);
    return index < 0 ? defaultValue : TextAfterChar(lines[index], u'=');
}

int TBigIniFile::ReadInteger(const QString& section, const QString& key, int defaultValue) const
{
    static const QRegularExpression hexadecimal("^(0x|\\$)([0-9a-f]+)$",
                                                QRegularExpression::CaseInsensitiveOption);
    const QString text = ReadString(section, key);
    const auto match = hexadecimal.match(text);
    bool isNumber = false;
    const int value = match.hasMatch() ? int(match.captured(2).toUInt(&isNumber, 16)) : text.toInt(&isNumber);
    return isNumber ? value : defaultValue;
}

bool TBigIniFile::ReadBool(const QString& section, const QString& key, bool defaultValue) const
{
    return ReadInteger(section, key, defaultValue) != 0;
}

double TBigIniFile::ReadFloat(const QString& section, const QString& key, double defaultValue,
                              const QLocale& locale) const
{
    QLocale strict = locale;
    strict.setNumberOptions(QLocale::RejectGroupSeparator);  // "1.234" must not become 1234
    bool isNumber = false;
    const double value = strict.toDouble(ReadString(section, key), &isNumber);
    return isNumber ? value : defaultValue;
}

QDate TBigIniFile::ReadDate(const QString& section, const QString& key, QDate defaultValue,
                            const QLocale& locale) const
{
    const QDate date = locale.toDate(ReadString(section, key), LocalDateFormat(locale));
    return date.isValid() ? date : defaultValue;
}

QTime TBigIniFile::ReadTime(const QString& section, const QString& key, QTime defaultValue,
                            const QLocale& locale) const
{
    const QTime time = locale.toTime(ReadString(section, key), LocalTimeFormat(locale));
    return time.isValid() ? time : defaultValue;
}

QDateTime TBigIniFile::ReadDateTime(const QString& section, const QString& key, const QDateTime& defaultValue,
                                    const QLocale& locale) const
{
    const QDateTime dateTime = locale.toDateTime(ReadString(section, key), LocalDateTimeFormat(locale));
    if (dateTime.isValid())
        return dateTime;
    const QDate date = ReadDate(section, key, {}, locale);
    return date.isValid() ? date.startOfDay() : defaultValue;
}

void TBigIniFile::WriteString(const QString& section, const QString& key, const QString& value)
{
    for (const QString& text : {section, key, value})
        if (text.contains(u'\n') || text.contains(u'\r'))
            throw NqException("!!In einer INI-Datei darf kein Wert einen Zeilenumbruch enthalten");
    if (key.isEmpty())
        return section.isEmpty() && value.isEmpty() ? Flush() : EraseSection(section);

    const QString line = key + u'=' + value;
    if (key.contains(u'=') || IsSectionLine(TrimRightWide(line)))  // it would come back as something else
        throw NqException(
            WideFormat(TranslateText("!!Eine INI-Datei kann den Eintrag %s nicht aufnehmen"), {line}));
    QStringList& lines = LinesForWriting(section);
    int index = IndexOfKey(lines, key);
    if (index < 0) {
        index = int(lines.size());
        lines += QString();
    }
    m_changed |= lines[index] != line;
    lines[index] = line;
}

void TBigIniFile::WriteInteger(const QString& section, const QString& key, int value)
{
    WriteString(section, key, QString::number(value));
}

void TBigIniFile::WriteBool(const QString& section, const QString& key, bool value)
{
    WriteInteger(section, key, value);
}

void TBigIniFile::WriteFloat(const QString& section, const QString& key, double value, const QLocale& locale)
{
    WriteString(section, key, WideFormat("%g", {value}, locale));
}

void TBigIniFile::WriteDate(const QString& section, const QString& key, QDate value, const QLocale& locale)
{
    WriteString(section, key, locale.toString(value, LocalDateFormat(locale)));
}

void TBigIniFile::WriteTime(const QString& section, const QString& key, QTime value, const QLocale& locale)
{
    WriteString(section, key, locale.toString(value, LocalTimeFormat(locale)));
}

void TBigIniFile::WriteDateTime(const QString& section, const QString& key, const QDateTime& value,
                                const QLocale& locale)
{
    WriteString(section, key, locale.toString(value, LocalDateTimeFormat(locale)));
}
