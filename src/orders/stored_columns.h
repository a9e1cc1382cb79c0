// TStoredColumns: in which of the columns B_FELD1 to 20 an order keeps which value of its lines.
//
// Each order names its columns in its own head, in the fields that the addresses leave free (B_EMPF14 to 20,
// then B_ABS14 to 20; "|" between the names). One without names has the order fields of the catalogue. A
// field gets the next free column with its first value and keeps it, so no value has to move when the
// catalogue changes its order fields.
#pragma once

#include "orders/order_list.h"
#include "sql/record.h"

class TArvConfig;
class TArvDbs;

class TStoredColumns
{
public:
    TStoredColumns(const TArvConfig& config, const TArvRecord& head);

    TOrderValues ValuesIn(const TArvRecord& row) const;  // of BESTELL
    void Write(const TOrderValues& values, TArvRecord& row) const;
    // Gives columns to the values that have none, and names them in the order's head. The caller has begun a
    // transaction, so no other viewer gives the same column to another field.
    void MakeRoomFor(const QList<TOrderLine>& lines, TArvDbs& dbs, const TArvKey& order);

private:
    bool HasRoomForCountry() const;
    qsizetype FindUnused(const QStringList& wanted, const TArvRecords& rows) const;  // -1 when there is none
    static void WriteNames(QString names, TArvDbs& dbs, const TArvKey& order);

    QString m_storedNames;
    QStringList m_columns;  // the keys of their values
};
