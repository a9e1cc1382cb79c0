#include "imports/prices/part_numbers.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/search_words.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// What a spreadsheet leaves of a number or version that it takes for an amount: "00410.30" becomes "410.3".
QString CutBySpreadsheet(const QString& text)
{
    static const QRegularExpression amount("^\\d+(\\.\\d+)?$");
    static const QRegularExpression zerosBefore("^0+(?=\\d)");
    static const QRegularExpression zerosBehind("(\\.\\d*?)0+$");
    if (!text.contains(amount))
        return text;
    QString cut = QString(text).remove(zerosBefore).replace(zerosBehind, "\\1");
    if (cut.endsWith(u'.'))
        cut.chop(1);
    return cut;
}

// The catalogue's values that would be cut, by what is left. Of two that become the same, none is known.
QHash<QString, QString> ReadWholeValues(TArvDbs& catalogue, const QString& field)
{
    TSqlSelect select;
    select.mainTable = MAT;
    select.distinct = true;
    select.selectList.AddFields(MAT, {field});
    select.where.AddValueCondition(select.selectList[0], "like", "0*");
    select.where.AddValueCondition(select.selectList[0], "like", "*.*0", TSqlConnector::Or);
    QHash<QString, QString> values;
    for (TArvDbsQuery rows = catalogue.GetDataBase().CreateAbfrageSql(select); !rows.Eof(); rows.Next()) {
        const QString value = rows.ReadQueryFieldByIndex(0);
        if (const QString cut = CutBySpreadsheet(value); cut != value)
            values[cut] = values.contains(cut) ? QString() : value;
    }
    return values;
}

}  // namespace

TArvKey MaterialOf(const TArvRecord& price)
{
    return {{MAT::M_MATNR, price.GetValue(PREISE::P_MATNR)}, {MAT::M_VER, price.GetValue(PREISE::P_MVER)}};
}

QString TPartNumbers::FindWhole(const QString& field, const QString& value)
{
    if (!m_wholeValues.contains(field))
        m_wholeValues[field] = ReadWholeValues(m_catalogue, field);
    const QString whole = m_wholeValues[field].value(value);
    return whole.isEmpty() ? value : whole;
}

QString TPartNumbers::FitNumber(const QString& field, const QString& number)
{
    QString fitting = WithTypedLetters(number);
    for (QChar& character : fitting)
        if (character.isSpace())
            character = u' ';
    fitting = FindWhole(field, fitting);
    return fitting == number || m_catalogue.RecordExists(MAT, {{field, number}}) ? number : fitting;
}

void TPartNumbers::Fit(TPriceRow& row)
{
    static const QRegularExpression power("^\\d([.,]\\d+)?E\\+\\d+$");  // "9,3E+11"
    if (!row.orderNumber.isEmpty())
        row.orderNumber = FitNumber(MAT::M_BESTNR, row.orderNumber);
    if (const QString number = row.record.GetValue(PREISE::P_MATNR); !number.isEmpty()) {
        const QString fitting = FitNumber(MAT::M_MATNR, number);
        row.record.SetValue(PREISE::P_MATNR, fitting);
        if (CutBySpreadsheet(fitting) != fitting && fitting != number)
            row.cutMaterial = number;
    }
    const QString version = row.record.GetValue(PREISE::P_MVER);
    if (const QString whole = FindWhole(MAT::M_VER, version);
        whole != version && !m_catalogue.RecordExists(MAT, MaterialOf(row.record)))
        row.record.SetValue(PREISE::P_MVER, whole);
    for (const QString& number : {row.orderNumber, row.record.GetValue(PREISE::P_MATNR)})
        if (number.contains(power) && !m_damaged.contains(number))
            m_damaged += number;
}

void TPartNumbers::RestoreUnlessCut(std::span<TPriceRow> rowsOfList)
{
    const bool isCut = std::ranges::none_of(rowsOfList, [](const TPriceRow& row) {
        const QString number = row.record.GetValue(PREISE::P_MATNR);
        return row.cutMaterial.isEmpty() && CutBySpreadsheet(number) != number;
    });
    for (TPriceRow& row : rowsOfList)
        if (!isCut && !row.cutMaterial.isEmpty())
            row.record.SetValue(PREISE::P_MATNR, row.cutMaterial);
}
