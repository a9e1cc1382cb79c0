// TPriceFixture: the small catalogue with the mapping of a price list: material, version, currency, price,
// country.
#pragma once

#include "configuration/prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/field_keys.h"
#include "imports/imports_keys.h"
#include "imports/mapping/column_mapping.h"
#include "support/test_session.h"

// Puts a stored column mapping and a text format on top of the session's catalogue, so that a test
// just writes rows with PriceFile, runs the import and compares Prices().
struct TPriceFixture : TTestSession
{
    explicit TPriceFixture(int dataVersion = 41) : TTestSession(dataVersion)
    {
        MapColumns({SystemField::Material, SystemField::MaterialVersion, SystemField::Currency,
                    SystemField::Price, SystemField::Country});
        config.WriteInteger(keys::PriceImportTextFormat + "\\Trennzeichen", 1);  // ";"
    }

    void MapColumns(const QStringList& systemFields)
    {
        // A field belongs to the column at its own position in the list, so the order given here
        // must be that of the file.
        TExcelUmsetzListe mapping;
        for (const QString& field : systemFields) {
            TExcelUmsetzFeld column;
            column.SystemFelder = {field};
            mapping.Add(column);
        }
        mapping.SaveToConfig(config, keys::PriceImportMapping + "\\Felder");
    }

    void AddOwnPriceField()  // "U_DEALER", in the last column
    {
        // The rows are read before CreateTable sets the table up from the wider description, and
        // are then put back one by one.
        const TArvRecords prices = dbs.ReadAllRecords(PREISE);
        TArvDataBaseDescription description = *config.GetDataBaseDescription();
        description.AddField(PREISE, {"U_DEALER", 20, TDataType::Price});
        config.WriteDataBaseDescription(description);
        dbs.CreateTable(*description.FindTable(PREISE));
        for (const TArvRecord& price : prices)
            dbs.InsertRecord(PREISE, price);
        TExcelUmsetzListe mapping;
        mapping.LoadFromConfig(config, keys::PriceImportMapping + "\\Felder");
        TExcelUmsetzFeld column;
        column.AddTarget(JoinTableField(PREISE, "U_DEALER"));
        mapping.Add(column);
        mapping.SaveToConfig(config, keys::PriceImportMapping + "\\Felder");
    }

    QString PriceFile(const QString& rows, const QString& name = "prices.txt") const
    {
        const QString file = folder.filePath(name);
        WriteTextToFile(file, ("1;2;3;4;5\n" + rows).toUtf8());
        return file;
    }

    // The rows come in the order of ReadAllRecords. An empty version leaves two blanks, as in
    // "4711  EUR 2 DE", and an empty country leaves one at the end.
    QStringList Prices()  // "material version currency price country"
    {
        QStringList prices;
        for (const TArvRecord& row : dbs.ReadAllRecords(PREISE))
            prices += row.GetValue(PREISE::P_MATNR) + ' ' + row.GetValue(PREISE::P_MVER) + ' ' +
                      row.GetValue(PREISE::P_WKZ) + ' ' + row.GetValue(PREISE::P_PREIS) + ' ' +
                      row.GetValue(PREISE::P_IDKEY);
        return prices;
    }
};
