// TBiggerIniFile: an INI file with hexadecimal numbers, fonts and numbered lists.
#pragma once

#include "configuration/key_tree.h"
#include "foundation/files/big_ini_file.h"

// TCommaSeparatedInfo: a value of several elements. One with blanks, commas or quotes stands in quotes.
class TCommaSeparatedInfo
{
public:
    explicit TCommaSeparatedInfo(const QString& commaText = {}) { SetCommaText(commaText); }

    QString Element(int index) const;  // std::out_of_range behind the last one
    void SetElement(int index, const QString& text);
    bool ReadBoolElement(int index) const { return Element(index) == "1"; }
    void WriteBoolElement(int index, bool value) { SetElement(index, value ? QString("1") : QString()); }
    int ReadIntElement(int index) const;  // -1 when it is no number
    void WriteIntElement(int index, int value) { SetElement(index, QString::number(value)); }
    int ReadColorElement(int index) const;  // 0 when it is no colour
    void WriteColorElement(int index, int color);

    int GetStyle() const;  // TConfigFont::TStyle
    void SetStyle(int style);

    QString GetCommaText() const;
    void SetCommaText(const QString& text);

private:
    QStringList m_elements;
};

// A font: name, size, four styles, colour, character set, pitch.
using TCSIFont = TCommaSeparatedInfo;

struct TNumberedList  // keys prefix1, prefix2 and so on, and their count
{
    QString section;
    QString prefix = {};
    int firstNumber = 1;
    bool hasPrefixedCount = false;  // "prefixCount" instead of "Count"

    QString CountKey() const { return hasPrefixedCount ? prefix + "Count" : QString("Count"); }
    QString Key(int position) const { return prefix + QString::number(firstNumber + position); }
};

class TBiggerIniFile : public TBigIniFile
{
public:
    using TBigIniFile::TBigIniFile;

    // An NqException when the value isn't hexadecimal
    int ReadHex(const QString& section, const QString& key, int defaultValue) const;
    void WriteHex(const QString& section, const QString& key, int value);
    // A std::out_of_range when elements are missing
    TConfigFont ReadFont(const QString& section, const QString& key) const;
    void WriteFont(const QString& section, const QString& key, const TConfigFont& font);
    QStringList ReadNumberedList(const TNumberedList& list, const QString& defaultValue = {}) const;
    void WriteNumberedList(const TNumberedList& list, const QStringList& values);

    void RenameKey(const QString& section, const QString& oldKey, const QString& newKey);
    void RenameSection(const QString& oldName, const QString& newName);
    void WriteBoolUnlessDefault(const QString& section, const QString& key, bool value, bool defaultValue);
    void WriteSectionValues(const QString& section, const QStringList& lines);

    bool IsModified() const { return m_changed; }
};

QString ReadIniValue(const QString& fileName, const QString& section, const QString& key,
                     const QString& defaultValue = {});
bool WideListsEqual(const QStringList& a, const QStringList& b);
