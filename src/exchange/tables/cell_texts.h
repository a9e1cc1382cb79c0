// TCellTexts: the values of a workbook's cells as texts, dates and part numbers by the number formats of its
// styles.
#pragma once

#include <QDateTime>
#include <QHash>
#include <QLocale>
#include <QSet>
#include <vector>

// TRichText: the text of a cell whose parts have fonts of their own. Raised digits, such as the mark of a
// footnote, become "¹" and the like: as plain ones they would read as part of the number before them.
class TRichText
{
public:
    void Add(const QString& part, bool isRaised);
    const QString& Text() const { return m_hasOthers ? m_text : m_plain; }

private:
    QString m_text;
    QString m_plain;           // as it was
    bool m_hasOthers = false;  // beside the raised parts
};

class TCellTexts
{
public:
    explicit TCellTexts(const QLocale& locale);

    bool countsFrom1904 = false;  // workbooks of old Macs

    void AddFormat(int number, const QString& format);  // one of the workbook's own
    void AddStyle(int formatNumber)
    {
        m_styles.push_back({IsDateFormat(formatNumber), m_partNumbers.value(formatNumber),
                            m_decimals.value(formatNumber), m_percentFormats.contains(formatNumber)});
    }

    QString NumberText(double value, int style) const;
    QString NumberText(QStringView stored, int style) const;  // with "." as decimal mark
    QString DateText(const QDateTime& dateTime) const;        // midnight is left out
    static QString BoolText(bool value);

private:
    struct TStyle
    {
        bool isDate = false;
        QString partNumber = {};  // such as "0000-0000"
        int decimals = 0;         // that are shown even when they are zeros
        bool isPercent = false;
    };

    bool IsDateFormat(int number) const;
    const TStyle& StyleOf(int style) const;
    QString SerialDateText(double days) const;

    QLocale m_locale;
    QSet<int> m_otherFormats;  // the workbook's own that show no date
    QSet<int> m_dateFormats;
    // By format
    QHash<int, QString> m_partNumbers;
    QHash<int, int> m_decimals = {{2, 2}};  // a built-in one
    QSet<int> m_percentFormats = {9, 10};   // built-in ones, too
    std::vector<TStyle> m_styles;
};
