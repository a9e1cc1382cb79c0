// TCellTexts: the values of a workbook's cells as texts, dates by the number formats of its styles.
#pragma once

#include <QDateTime>
#include <QLocale>
#include <QSet>
#include <vector>

class TCellTexts
{
public:
    explicit TCellTexts(const QLocale& locale);

    bool countsFrom1904 = false;  // workbooks of old Macs

    void AddFormat(int number, const QString& format);  // one of the workbook's own
    void AddStyle(int formatNumber) { m_styles.push_back(IsDateFormat(formatNumber)); }

    QString NumberText(double value, int style) const;
    QString NumberText(QStringView stored, int style) const;  // with "." as decimal mark
    QString DateText(const QDateTime& dateTime) const;        // midnight is left out
    static QString BoolText(bool value);

private:
    bool IsDateFormat(int number) const;
    bool IsDate(int style) const { return size_t(style) < m_styles.size() && m_styles[size_t(style)]; }
    QString SerialDateText(double days) const;

    QLocale m_locale;
    QSet<int> m_otherFormats;  // the workbook's own that show no date
    QSet<int> m_dateFormats;
    std::vector<bool> m_styles;  // for each style, whether it shows a date
};
