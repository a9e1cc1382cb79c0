// TPartNumbers: finds the catalogue's parts by numbers that have changed on their way into a price list. Web
// pages, PDF documents and windows of other programs have no-break blanks and hyphens in them, and
// spreadsheets take some for amounts.
#pragma once

#include "imports/prices/price_rows.h"

#include <QHash>
#include <span>

class TArvDbs;

class TPartNumbers
{
public:
    explicit TPartNumbers(TArvDbs& catalogue) : m_catalogue(catalogue) {}

    void Fit(TPriceRow& row);
    // A list that has whole numbers wasn't cut by a spreadsheet: its short ones are those of other parts.
    static void RestoreUnlessCut(std::span<TPriceRow> rowsOfList);
    const QStringList& Damaged() const { return m_damaged; }  // of which nobody can tell the whole

private:
    QString FindWhole(const QString& field, const QString& value);
    QString FitNumber(const QString& field, const QString& number);

    TArvDbs& m_catalogue;
    QHash<QString, QHash<QString, QString>> m_wholeValues;  // by field, and by what a spreadsheet leaves
    QStringList m_damaged;
};

TArvKey MaterialOf(const TArvRecord& price);
