// What the tests of the assembly form add to TTestCatalogue: a level with columns, and sheets.
#pragma once

#include "../imaging/test_drawings.h"
#include "database/places.h"
#include "support/test_catalogue.h"

inline TAssemblyKey KeyOf(const QString& assembly) { return {assembly, assembly == u"0" ? QString() : "A"}; }

inline TAssemblyPath PathOf(const QString& assemblies)  // with blanks between them
{
    TAssemblyPath path;
    for (const QString& assembly : assemblies.split(u' ', Qt::SkipEmptyParts))
        path += KeyOf(assembly);
    return path;
}

inline QString TextOf(const TAssemblyPath& path)
{
    QStringList numbers;
    for (const TAssemblyKey& step : path)
        numbers += step.number;
    return numbers.join(u' ');
}

// Position, name and price, for all assemblies. Hints show the name.
inline void DescribeLevel(TArvConfig& config)
{
    TEbenenDaten level;
    level.name = "Group";
    level.fields.Add({.key = "KATALOG.K_POS"});
    level.fields.Add({.key = "MAT.M_TEXTNR", .isMultiLanguage = true, .isInLinks = true});
    level.fields.GetItem(1).caption.SetText("DE", "Name");
    level.fields.GetItem(1).isStandardCaption = false;
    level.fields.Add({.key = "PREISE.P_PREIS"});
    level.fields.keyField = level.sortField = "KATALOG.K_POS";
    config.WriteStuecklistenDescription({{level}, level.name});
}

// The drawing is named after assembly and sheet. Its hotspots lie side by side; one with "||" leads
// elsewhere.
inline void AddSheet(TArvDbs& dbs, const QString& assembly, const QString& sheet, const QStringList& keys,
                     const QString& usage = {})
{
    const TDrawingKey drawing = {assembly + sheet, "A", {}, usage};
    if (usage.isEmpty())
        dbs.InsertRecord(IMAGES, MakeRecord({{IMAGES::I_TIFFNAME, assembly},
                                             {IMAGES::I_VER, "A"},
                                             {IMAGES::I_BLATT, sheet},
                                             {IMAGES::I_IMAGES, drawing.number},
                                             {IMAGES::I_PVER, "A"}}));
    static const QByteArray png = ToPng(MakeDrawing().scaled(400, 200));
    dbs.InsertRecord(POOL, MakeRecord(drawing.InPool(dbs.GetConfig())));
    dbs.WriteBlob(POOL, drawing.InPool(dbs.GetConfig()), POOL::P_DATA, png);
    for (int i = 0; i < keys.size(); ++i) {
        TArvRecord link = MakeRecord(drawing.InLinks(dbs.GetConfig()));
        link.SetInt64(LINKS::L_LFDNR, i);
        link.SetValue(LINKS::L_TEXT, keys[i]);
        link.SetValue(LINKS::L_ART, keys[i].contains("||") ? "G" : QString());
        link.SetValue(LINKS::L_KOORD_L, QString("%1").arg(20 + i * 60, 5));  // as side files align it
        link.SetInt64(LINKS::L_KOORD_R, 40 + i * 60);
        link.SetInt64(LINKS::L_KOORD_O, 90);
        link.SetInt64(LINKS::L_KOORD_U, 110);
        dbs.InsertRecord(LINKS, link);
    }
}
