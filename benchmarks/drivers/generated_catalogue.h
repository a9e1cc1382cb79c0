// A catalogue like those of a big maker: 5,000 assemblies with 200,000 positions, and 100,000 parts in four
// languages. The first assembly has 3,000 positions, the others about 40.
#pragma once

#include "configuration/built_in_tables.h"
#include "sql/driver.h"

namespace generated {

// All rows are computed from counters, so each run gets the same catalogue, and a benchmark can
// work out the key of a row from its index. Assembly and Part give these keys for filling as well
// as for asking. FillCatalogue creates the tables before it adds rows, all in one transaction.
inline constexpr int assemblyCount = 5'000;
inline constexpr int positionCount = 200'000;
inline constexpr int partCount = 100'000;
inline constexpr int bigAssemblySize = 3'000;

// Padded with zeros so that keys sort as text in the order of their numbers: 42 gives BG000042.
inline QString Assembly(int index) { return "BG" + QString::number(index).rightJustified(6, u'0'); }
inline QString Part(int index) { return "4711." + QString::number(index).rightJustified(6, u'0'); }

// Each part brings one row of its own and four texts, which are tied to it by using the part
// number as text number.
inline void AddParts(TArvDbsDataBase& engine)
{
    for (int i = 0; i < partCount; ++i) {
        TArvRecord part;
        part.SetValue(MAT::M_MATNR, Part(i));
        part.SetValue(MAT::M_TEXTNR, Part(i));
        part.SetValue(MAT::M_BESTNR, Part(i));
        part.SetBoolean(MAT::M_BESTFLAG, true);
        engine.InsertRecord(MAT, part);
        for (const QString& language : QStringList{"DE", "EN", "FR", "RU"}) {
            TArvRecord text;
            text.SetValue(SPRACHE::S_FELD, "MAT.M_TEXTNR");
            text.SetValue(SPRACHE::S_TEXTNR, Part(i));
            text.SetValue(SPRACHE::S_SPRACH, language);
            text.SetValue(SPRACHE::S_BENENN, "Zylinderschraube M8 x " + QString::number(i) + ' ' + language);
            engine.InsertRecord(SPRACHE, text);
        }
    }
}

inline void AddPositions(TArvDbsDataBase& engine)
{
    for (int i = 0; i < positionCount; ++i) {
        const bool isBig = i < bigAssemblySize;
        TArvRecord position;
        // Position 3000 goes to assembly 3001, and so does 7999, since 7999 % 4999 is 3000.
        position.SetValue(KATALOG::K_VARI, Assembly(isBig ? 0 : 1 + i % (assemblyCount - 1)));
        // The quotient numbers the positions within an assembly: 3000 gives 00000 and 7999 gives
        // 00001, so no assembly has a number twice.
        position.SetValue(KATALOG::K_LFDNR,
                          QString::number(isBig ? i : i / (assemblyCount - 1)).rightJustified(5, u'0'));
        position.SetValue(KATALOG::K_POS, QString::number(i % 90));
        // 7 and 100,000 have no common factor, so the 200,000 positions use each part exactly
        // twice.
        position.SetValue(KATALOG::K_MATNR, Part(i * 7 % partCount));
        position.SetValue(KATALOG::K_MENGE, QString::number(1 + i % 12));
        engine.InsertRecord(KATALOG, position);
    }
}

inline void FillCatalogue(TArvDbsDataBase& engine, const TArvDataBaseDescription& description)
{
    engine.StartTransaction();
    for (const TArvDataBaseTable& table : description.tables)
        engine.CreateTable(table, nullptr);
    AddParts(engine);
    AddPositions(engine);
    engine.Commit();
}

}  // namespace generated
