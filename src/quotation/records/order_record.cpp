/*
 * Converts numbers and times to the text that the fields hold, and sets which key values and
 * columns these records take.
 */
#include "quotation/records/order_record.h"

#include "database/catalogue_database.h"
#include "foundation/text/dates.h"

// Short fields cut long numbers. That may take decimals away, but no exponent.
void TArvOrderBaseDatenSatz::SetNumber(const QString& field, double number)
{
    // Cut short, "1.2345e-07" could lose its exponent and be read as 1.2345. With nine fixed
    // decimals it becomes "0.000000123", where a cut only costs precision.
    const QString text = FloatToTextWithDot(number);
    SetFieldText(field, text.contains(u'e') ? QString::number(number, 'f', 9) : text);
}

QDateTime TArvOrderBaseDatenSatz::GetTime(const QString& field) const
{
    return DateTimeFromCompactIso(Value(field));
}

void TArvOrderBaseDatenSatz::SetTime(const QString& field, const QDateTime& time)
{
    SetFieldText(field, DateTimeToCompactIso(time));
}

bool TArvOrderBaseDatenSatz::AcceptsKeyValue(const QString& field, const QString& value) const
{
    // Only key fields go through the check of the base class.
    return !IsKeyField(field) || TArvDatenSatz::AcceptsKeyValue(field, value);
}

QStringList TArvOrderBaseDatenSatz::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord()});
}
