// TKnownNumbers: finds the numbers of parts that have changed on their way into a price list. Web pages, PDF
// documents and windows of other programs have no-break blanks and hyphens in them, spreadsheets take some
// for amounts, and business systems leave out blanks and dots.
#pragma once

#include <QHash>
#include <functional>

// Without what web pages and spreadsheets add: blanks and hyphens that don't break a line, letters that
// nobody sees, and the apostrophe that marks a text.
QString AsTyped(const QString& text);
QString AsStoredNumber(const QString& text);    // "9270,1" is an amount, and 9270.1 in the catalogue
QString WithoutAdditions(const QString& text);  // all of this, and without footnote marks
QString WithoutZerosBefore(const QString& text);
// What a spreadsheet leaves of a number or version that it takes for an amount: "00410.30" becomes "410.3".
QString CutBySpreadsheet(const QString& text);

class TKnownNumbers
{
public:
    void Add(const QString& number);
    bool Contains(const QString& number) const
    {
        return m_byAmount.contains(CutBySpreadsheet(number), number);
    }
    // The one that is meant; empty without one, and when it may be two. One that only resembles the listed
    // number doesn't count when the list names it as well: those are two parts.
    QString Find(const QString& listed, const std::function<bool(const QString&)>& isListed) const;

private:
    QString FindAlike(const QString& form, bool isAmount,
                      const std::function<bool(const QString&)>& isOther) const;

    QMultiHash<QString, QString> m_byAmount;  // all, by what a spreadsheet leaves
    // Each is empty when it may be two.
    QHash<QString, QString> m_byGroups;  // by letters and digits, with a blank for each mark
    QHash<QString, QString> m_byCore;    // without these blanks
};
