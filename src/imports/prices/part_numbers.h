// TPartNumbers: finds the catalogue's parts by numbers that have changed on their way into a price list. Web
// pages, PDF documents and windows of other programs have no-break blanks and hyphens in them, spreadsheets
// take some for amounts, and business systems leave out blanks and dots.
#pragma once

#include "configuration/built_in_tables.h"
#include "imports/prices/price_rows.h"

#include <QHash>
#include <span>

class TArvDbs;
class TArvDbsNat;

class TPartNumbers
{
public:
    explicit TPartNumbers(TArvDbs& catalogue) : m_catalogue(catalogue) {}

    // A number that stands in the list with its zeros wasn't cut there: the short one beside it is that of
    // another part.
    void BeginList(const TNqExcel& file, const TPriceRowReader& reader);
    // They ask the catalogue once for all of the rows.
    void Fit(std::span<TPriceRow> rows);
    void FitVersions(std::span<TPriceRow> rows);  // and leave the numbers as they are

    bool Knows(const QString& number) { return KnownNumbers(MAT::M_MATNR).whole.contains(number); }
    const QStringList& Damaged() const { return m_damaged; }  // of which nobody can tell the whole

private:
    struct TKnownNumbers
    {
        QSet<QString> whole = {};
        QHash<QString, QString> byAmount = {};  // by what a spreadsheet leaves; empty when it may be two
        QHash<QString, QString> byGroups = {};  // by letters and digits, with a blank for each mark; the same
        QHash<QString, QString> byCore = {};    // without these blanks; the same
    };

    static void Collect(TArvDbsNat& database, const QString& field, TKnownNumbers& known);
    const TKnownNumbers& KnownNumbers(const QString& field);
    QString FindNumber(const QString& field, const QString& listed);
    void FitVersion(TPriceRow& row);
    void NoteIfDamaged(const QString& field, const QString& number, const QString& currency);

    TArvDbs& m_catalogue;
    QHash<QString, TKnownNumbers> m_known;  // by field
    QSet<QString> m_listed;                 // the numbers of this list
    QStringList m_damaged;
};

// Tells the user of prices that no part of the catalogue shows; empty without them.
QString DescribeUnseenPrices(std::span<const TPriceRow> rows);
// Both look at the rows of one list.
QStringList ListPartsWithSeveralPrices(std::span<const TPriceRow> rows);
// Such as "18 kr.", when most prices have digits and yet are no numbers; else empty
QString FindUnreadPrice(std::span<const TPriceRow> rows);

// What spreadsheets make of "1-2" or "1.2": "01.02.2026", "2026-02-01", "01/02/26", "02. Jan", "Feb 26",
// "1 Feb 2026"
bool IsDate(const QString& text);
