// TArvOrderBaseDatenSatz: the base of all records of the quotation database.
#pragma once

#include "database/records/editable_record.h"

class TFileExporter;

enum class TOrderMode : quint8  // a basket is both at once, with values of its own for each
{
    Quote,
    Order
};

// Numbers are read with either decimal mark, 0 when they are none.
class TArvOrderBaseDatenSatz : public TArvDatenSatz
{
public:
    using TArvDatenSatz::TArvDatenSatz;

    QString GetFieldText(const QString& field) const { return Value(field); }  // empty when absent
    void SetFieldText(const QString& field, const QString& text) { SetValue(GetTableName(), field, text); }
    double GetNumber(const QString& field) const { return TextToFloatWithDot(Value(field)); }
    void SetNumber(const QString& field, double number);
    bool GetFlag(const QString& field) const { return TextToBool(Value(field)); }
    void SetFlag(const QString& field, bool flag) { SetFieldText(field, BoolToText(flag)); }
    QDateTime GetTime(const QString& field) const;  // invalid for none
    void SetTime(const QString& field, const QDateTime& time);

    bool AcceptsKeyValue(const QString& field, const QString& value) const override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;

    virtual bool ExportRow(TArvDbs&, TFileExporter&) const { return true; }
};
