// What all imports check: the action of a row, the mapping of the columns, prices.
#pragma once

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "imports/mapping/column_mapping.h"
#include "sql/record.h"

#include <QSet>

enum class TImportAction
{
    Insert,
    Update,
    Delete
};

TImportAction ParseImportAction(const QString& text);  // whatever it doesn't know is Insert

// Each check adds its findings as lines for the user, which name the import by its caption.
void ReportUnmappedField(QStringList& findings, const QString& caption, const QString& systemField,
                         const TExcelUmsetzListe& mapping);
void ReportDuplicateFields(QStringList& findings, const QString& caption, const QStringList& fields);
void ReportFieldsNotInDatabase(QStringList& findings, const QString& caption, const QStringList& fields);
void ReportLanguageMissing(QStringList& findings, const QString& caption, const QString& field);

// False when a required system field is not mapped, a field is mapped twice, isn't in the database, or lacks
// its language.
bool CheckColumnMapping(const TArvConfig& config, const TExcelUmsetzListe& mapping, QStringList& findings,
                        const QStringList& requiredFields, const QString& caption);

QString DescribePriceCount(int count);  // how many prices were read
QString JoinFirst(const QStringList& names, int mostShown);
bool IsNumberIgnoringSeparators(const QString& text);
QString WithoutFootnoteMarks(const QString& text);  // beside a price or a part number

bool IsDash(const QString& cell);  // as for "no price"; a spreadsheet may add "€"
QString DescribeWrongPrice(const TArvRecord& record, const QString& price);

// Writes the record's price, or that of a field of the maker's own, with the decimal mark of the locale, and
// without a currency beside it. A price that can't be read, or is in another currency than the record's, is
// replaced and reported. With fillsZero, a price of zero becomes the text of the country, if it has one in
// the table.
void CheckPriceFormat(const QString& country, TArvRecord& record, const TLandCodeRecs& countries,
                      QStringList* messages, bool fillsZero, const QLocale& locale = QLocale(),
                      const QString& field = PREISE::P_PREIS);

// TPriceNotation: how a list writes its prices.
//
// A whole amount with a mark between its thousands looks like one with three decimals. Other prices show what
// the mark means: beside "586,25" or "1.335.000", "1.335" is more than a thousand. Beside "586.25" it may be
// either, since programs write all prices of a list with as many decimals. It is more than a thousand then if
// that is nearer to the former prices of nearly all such parts.
//
// An unreadable sign that all prices of a currency have is its own. Beside one of them, "?" may be a doubt.
class TPriceNotation
{
public:
    void Add(const TArvRecord& record, const QString& field = PREISE::P_PREIS);  // as it is typed
    void AddNumber(const QString& currency) { m_signs[currency] += QString(); }  // from a cell without a sign
    // Only counts where the texts leave a doubt
    void Compare(const TArvRecord& record, const TArvRecord& former, const QString& field = PREISE::P_PREIS);
    // Takes out what stands between thousands, and signs that can't be read, once all are added
    void Settle(TArvRecord& record, const QString& field = PREISE::P_PREIS) const;
    QStringList DescribeDoubt() const;  // a line for the user, or none

private:
    struct TComparison  // how many former prices are nearer to which reading
    {
        int thousands = 0;
        int decimals = 0;
    };

    std::optional<bool> PartsThousandsByTexts(QChar mark) const;  // none when it may be either
    bool PartsThousands(QChar mark) const;                        // without any doubt

    QHash<QString, QSet<QString>> m_signs;  // by currency
    QHash<QChar, QString> m_doubtful;
    QHash<QChar, TComparison> m_compared;
    // The marks that were met
    QSet<QChar> m_ofThousands;
    QSet<QChar> m_ofCents;     // before two decimals
    QSet<QChar> m_ofDecimals;  // before any other number of them
};
