/*
 * Keeps richer values as the plain text of an INI file: numbers as eight hexadecimal digits, fonts
 * as one line of nine elements, lists as numbered keys with a count. A font is split into elements
 * by SetCommaText and then interpreted one by one; writing takes the opposite way and ends in
 * GetCommaText. WriteNumberedList and WriteSectionValues compare old and new lines, so that equal
 * content doesn't mark the file as modified.
 */
#include "installer/setup/bigger_ini_file.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"

#include <stdexcept>

namespace {

// The colour names of a stored font, as 0xBBGGRR.
const QMap<QString, int>& ColorNames()
{
    static const QMap<QString, int> names = {
        {"clBlack", 0x000000},  {"clMaroon", 0x000080},  {"clGreen", 0x008000}, {"clOlive", 0x008080},
        {"clNavy", 0x800000},   {"clPurple", 0x800080},  {"clTeal", 0x808000},  {"clGray", 0x808080},
        {"clSilver", 0xC0C0C0}, {"clRed", 0x0000FF},     {"clLime", 0x00FF00},  {"clYellow", 0x00FFFF},
        {"clBlue", 0xFF0000},   {"clFuchsia", 0xFF00FF}, {"clAqua", 0xFFFF00},  {"clWhite", 0xFFFFFF}};
    return names;
}

// The cast to uint covers negative numbers too: -1 becomes FFFFFFFF, and 255 becomes 000000FF.
QString HexText(int value) { return PadLeft(QString::number(uint(value), 16).toUpper(), 8, u'0'); }

// A colour of the table is stored by name, another one as a number: 0x0000FF gives clRed, 0x123456
// gives $00123456.
QString ColorText(int color)
{
    const QString name = ColorNames().key(color);
    return name.isEmpty() ? u'$' + HexText(color) : name;
}

// The order belongs to the stored format: counted from firstStyle, bold is element 2, italic 3,
// underline 4 and strike-out 5. Another order would change the meaning of fonts already stored.
constexpr std::array fontStyles = {TConfigFont::Bold, TConfigFont::Italic, TConfigFont::Underline,
                                   TConfigFont::StrikeOut};
constexpr int firstStyle = 2;

}  // namespace

QString TCommaSeparatedInfo::Element(int index) const
{
    if (index < 0 || index >= m_elements.size())
        throw std::out_of_range("no such element");
    return m_elements[index];
}

void TCommaSeparatedInfo::SetElement(int index, const QString& text)
{
    // Fills the gap with empty texts, so elements can be set in any order. The index must not be
    // negative.
    while (m_elements.size() <= index)
        m_elements += QString();
    m_elements[index] = text;
}

// Only text that is no number gives -1; a missing element still throws in Element.
int TCommaSeparatedInfo::ReadIntElement(int index) const
{
    bool isNumber = false;
    const int number = Element(index).toInt(&isNumber);
    return isNumber ? number : -1;
}

int TCommaSeparatedInfo::ReadColorElement(int index) const
{
    const QString text = Element(index);
    bool isNumber = false;
    // Hexadecimal with or without the dollar sign. The names can't be mistaken for numbers,
    // because the "l" in "cl" is no hexadecimal digit.
    const uint color = (text.startsWith(u'$') ? text.mid(1) : text).toUInt(&isNumber, 16);
    return isNumber ? int(color) : ColorNames().value(text, 0);
}

void TCommaSeparatedInfo::WriteColorElement(int index, int color) { SetElement(index, ColorText(color)); }

int TCommaSeparatedInfo::GetStyle() const
{
    int style = 0;
    for (size_t i = 0; i < fontStyles.size(); ++i)
        if (ReadBoolElement(firstStyle + int(i)))
            style |= fontStyles.at(i);
    return style;
}

void TCommaSeparatedInfo::SetStyle(int style)
{
    for (size_t i = 0; i < fontStyles.size(); ++i)
        WriteBoolElement(firstStyle + int(i), style & fontStyles.at(i));
}

QString TCommaSeparatedInfo::GetCommaText() const
{
    QStringList quoted;
    for (const QString& element : m_elements) {
        // Control characters count as blanks here. An empty element is plain and leaves nothing
        // between its commas. The element a "b" is written as "a ""b""".
        const bool isPlain = std::ranges::all_of(
            element, [](QChar letter) { return letter > u' ' && letter != u',' && letter != u'"'; });
        quoted += isPlain ? element : u'"' + ReplaceAll(element, "\"", "\"\"") + u'"';
    }
    return quoted.join(u',');
}

void TCommaSeparatedInfo::SetCommaText(const QString& text)
{
    m_elements.clear();
    if (text.isEmpty())
        return;
    m_elements += QString();
    bool isQuoted = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        // Inside quotes, two quotes stand for one: the i++ below skips the first and the loop the
        // second. Outside, a quote opens, so "" is an empty element. Blanks outside quotes stay in
        // the element, and a comma inside quotes doesn't end it.
        const bool isDoubled = isQuoted && text[i] == u'"' && text.mid(i + 1, 1) == "\"";
        if (isDoubled)
            m_elements.back() += text[i++];
        else if (text[i] == u'"')
            isQuoted = !isQuoted;
        else if (text[i] == u',' && !isQuoted)
            m_elements += QString();
        else
            m_elements.back() += text[i];
    }
}

int TBiggerIniFile::ReadHex(const QString& section, const QString& key, int defaultValue) const
{
    // The default takes the same way through text as a stored value. Reading as uint and casting
    // back turns FFFFFFFF into -1 again.
    const QString text = ReadString(section, key, HexText(defaultValue));
    bool isNumber = false;
    const uint number = text.toUInt(&isNumber, 16);
    if (!isNumber)
        throw NqException(WideFormat("'%s' is not a valid integer value", {u'$' + text}));
    return int(number);
}

void TBiggerIniFile::WriteHex(const QString& section, const QString& key, int value)
{
    WriteString(section, key, HexText(value));
}

TConfigFont TBiggerIniFile::ReadFont(const QString& section, const QString& key) const
{
    const TCSIFont font(ReadString(section, key));
    // The colour is brought to one form: a stored $000000FF comes back as clRed, and text that is
    // no colour as clBlack.
    return {.charSet = font.ReadIntElement(7),
            .color = ColorText(font.ReadColorElement(6)),
            .name = font.Element(0),
            .pitch = font.ReadIntElement(8),
            .size = font.ReadIntElement(1),
            .style = font.GetStyle()};
}

void TBiggerIniFile::WriteFont(const QString& section, const QString& key, const TConfigFont& font)
{
    TCSIFont info;
    info.SetElement(0, font.name);
    info.WriteIntElement(1, font.size);
    info.SetStyle(font.style);
    info.SetElement(6, font.color);
    info.WriteIntElement(7, font.charSet);
    info.WriteIntElement(8, font.pitch);
    WriteString(section, key, info.GetCommaText());
}

QStringList TBiggerIniFile::ReadNumberedList(const TNumberedList& list, const QString& defaultValue) const
{
    QStringList values;
    const int count = ReadInteger(list.section, list.CountKey(), 0);
    // The count alone decides the length. A missing key gives the default value, so later entries
    // keep their positions.
    for (int i = 0; i < count; ++i)
        values += ReadString(list.section, list.Key(i), defaultValue);
    return values;
}

void TBiggerIniFile::WriteNumberedList(const TNumberedList& list, const QStringList& values)
{
    const QStringList linesBefore = ReadSectionValues(list.section);
    const bool wasModified = m_changed;
    // Must be read before the new count replaces it. The old keys are deleted by it, or else a
    // list that shrinks from five to three entries would leave the last two keys behind.
    const int oldCount = ReadInteger(list.section, list.CountKey(), 0);
    WriteInteger(list.section, list.CountKey(), int(values.size()));
    for (int i = 0; i < oldCount; ++i)
        DeleteKey(list.section, list.Key(i));
    for (int i = 0; i < values.size(); ++i)
        WriteString(list.section, list.Key(i), values[i]);
    // Writing the same list once more is no change.
    m_changed = wasModified || !WideListsEqual(linesBefore, ReadSectionValues(list.section));
}

// A value already stored under the new key is overwritten; without the old key, nothing happens.
void TBiggerIniFile::RenameKey(const QString& section, const QString& oldKey, const QString& newKey)
{
    if (oldKey == newKey || !ValueExists(section, oldKey))
        return;
    const QString value = ReadString(section, oldKey);
    DeleteKey(section, oldKey);
    WriteString(section, newKey, value);
}

void TBiggerIniFile::RenameSection(const QString& oldName, const QString& newName)
{
    if (oldName == newName)
        return;
    // The list is emptied and built anew in the old order, so the renamed section keeps its place
    // among the others.
    const TSectionList sections = std::exchange(m_sections, {});
    const int renamed = sections.IndexOf(oldName);
    for (int i = 0; i < sections.Count(); ++i)
        m_sections.Add(i == renamed ? newName : sections.Section(i).name) = sections.Section(i).lines;
    m_changed = true;
}

// A missing key stands for the default, so whoever reads the value must assume the same default.
void TBiggerIniFile::WriteBoolUnlessDefault(const QString& section, const QString& key, bool value,
                                            bool defaultValue)
{
    if (value == defaultValue)
        DeleteKey(section, key);
    else
        WriteBool(section, key, value);
}

void TBiggerIniFile::WriteSectionValues(const QString& section, const QStringList& lines)
{
    // The section must exist too: an empty list for an absent section still goes on to the writing
    // below.
    if (HasSection(section) && WideListsEqual(ReadSectionValues(section), lines))
        return;
    LinesForWriting(section) = lines;
    m_changed = true;
}

QString ReadIniValue(const QString& fileName, const QString& section, const QString& key,
                     const QString& defaultValue)
{
    const TBiggerIniFile ini(fileName);
    const QString typed = ini.ValueExists(section, key + u' ') ? key + u' ' : key;  // "ROOT = /opt/Pumps"
    const QString value = ini.ReadString(section, typed, defaultValue).trimmed();
    // Only quotes around the whole value are removed. In "a b" /x the second quote isn't the last
    // character, so the value stays as it is. A single quote stays too, since the search from 1
    // finds none.
    const bool isQuoted = value.startsWith(u'"') && value.indexOf(u'"', 1) == value.size() - 1;
    return isQuoted ? value.sliced(1).chopped(1) : value;
}

// Order and case count.
bool WideListsEqual(const QStringList& a, const QStringList& b) { return a == b; }
