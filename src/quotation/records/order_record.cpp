#include "quotation/records/order_record.h"

#include "database/catalogue_database.h"
#include "foundation/text/dates.h"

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
    return !IsKeyField(field) || TArvDatenSatz::AcceptsKeyValue(field, value);
}

QStringList TArvOrderBaseDatenSatz::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord()});
}
