// TPartNumbers: finds the parts that the rows of a price list are for.
#pragma once

#include "configuration/built_in_tables.h"
#include "imports/prices/known_numbers.h"
#include "imports/prices/price_rows.h"

#include <QHash>
#include <span>

class TArvDbs;

class TPartNumbers
{
public:
    explicit TPartNumbers(TArvDbs& catalogue) : m_catalogue(catalogue) {}

    // Numbers and versions that stand in the list with their zeros and marks weren't changed there: the short
    // ones beside them are others.
    void BeginList(const TNqExcel& file, const TPriceRowReader& reader);
    void BeginList(std::span<const TPriceRow> rows);
    // They ask the catalogue once for all of the rows.
    void Fit(std::span<TPriceRow> rows);
    void FitVersions(std::span<TPriceRow> rows);  // and leave the numbers as they are

    bool Knows(const QString& number) { return KnownNumbers(MAT, MAT::M_MATNR).Contains(number); }
    QString FindSimilar(const QString& number)  // in the catalogue; empty without one
    {
        return KnownNumbers(MAT, MAT::M_MATNR).Find(number, [](const QString&) { return false; });
    }
    const QStringList& Damaged() const { return m_damaged; }  // of which nobody can tell the whole
    QString DescribeDamaged() const;                          // for the user; empty without any

private:
    const TKnownNumbers& KnownNumbers(const QString& table, const QString& field);
    QString FindNumber(const QString& field, const QString& listed, const TArvRecord& price);
    void FitVersion(TPriceRow& row);
    void NoteListed(const TPriceRow& row);
    void NoteIfDamaged(const QString& field, const QString& number, const QString& currency);

    TArvDbs& m_catalogue;
    QHash<QString, TKnownNumbers> m_known;  // by field
    // The numbers of this list, and the versions of each, with country and currency
    QSet<QStringList> m_listed;
    QStringList m_damaged;
};

// Both are about prices that no part of the catalogue shows.
inline const QString noKnownPart =
    "!!Keines dieser Teile steht mit Nummer und Version so im Katalog. Die Preise sieht niemand.";
inline const QString areOfOtherVersions =
    "!!Der Katalog kennt diese Teile nur in anderen Versionen (%s): %s. Diese Preise sieht niemand.";
inline const QString areUnknownNumbers = "!!Diese Nummern der Liste kennt der Katalog nicht (%s): %s.";
bool HasNoKnownPart(std::span<const TPriceRow> rows);
QStringList ListPartsOfOtherVersions(std::span<const TPriceRow> rows);

// Fills in how many they are, and the first ones; empty without any.
QString DescribeParts(const QString& text, const QStringList& parts);
// Of each part with several prices, the row whose price counts. Those of a file are in the order of their
// precision.
std::vector<const TPriceRow*> FindLastOfSeveralPrices(std::span<const TPriceRow> rows);
// These are for the user, and empty without any. The first names the parts with several prices in the files.
QString DescribeSeveralPrices(std::span<const TPriceRow> rows, const QStringList& files, bool firstCounts);
// Those that have digits and yet are no numbers, such as "12.50 €/m"
QString DescribeUnreadPrice(std::span<const TPriceRow> rows);

// What spreadsheets make of "1-2" or "1.2": "01.02.2026", "2026-02-01", "01/02/26", "02. Jan", "Feb 26",
// "1 Feb 2026"
bool IsDate(const QString& text);
// "30 %" is a discount or a surcharge.
inline bool IsPercentage(const QString& text) { return text.contains(u'%'); }
// What they leave of a formula that failed, as in "#N/A" and "Err:502", and of a column that is too narrow
bool IsCellError(const QString& text);
// Office programs take "1.5" for a date, also in text files.
inline bool IsOtherThanPrice(const QString& cell)
{
    return IsDate(cell) || IsPercentage(cell) || IsCellError(cell);
}
