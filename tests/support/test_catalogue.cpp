/*
 * Fills a test database with a small machine: PUMP holds MOTOR and BEARING, and MOTOR holds
 * BEARING again, so one assembly is reached by two ways. The part 4711 is in all three. Each
 * assembly has a header row at position 0, and its parts and sub-assemblies follow from 1 in the
 * order of the calls. The Add methods build on MakeRow and NextPosition and can be used by tests
 * to extend the catalogue.
 */
#include "support/test_catalogue.h"

#include "database/katalog_rows.h"

static const QString version = "A";

static TArvRecord MakeRow(const QString& assembly, int position, const QString& material, int quantity)
{
    // Rows directly under the root have no version in their key, while those of all other
    // assemblies have one.
    TArvRecord row = MakeRecord(PositionKey(
        {{assembly, assembly == catalogueRoot ? QString() : version}, FormatFiveDigits(position)}));
    row.SetInt64(KATALOG::K_POS, position);
    row.SetValue(KATALOG::K_MATNR, material);
    row.SetValue(KATALOG::K_MVER, version);
    row.SetInt64(KATALOG::K_MENGE, quantity);
    return row;
}

static TArvRecord MakeAssemblyRow(const QString& assembly, int position, const QString& subAssembly)
{
    // An assembly is a row with the quantity 1 that also names the assembly it leads to.
    TArvRecord row = MakeRow(assembly, position, subAssembly, 1);
    row.SetValue(KATALOG::K_SACH, subAssembly);
    row.SetValue(KATALOG::K_SVER, version);
    return row;
}

static int NextPosition(TArvDbs& dbs, const QString& assembly)
{
    // One more than the highest number in use. An assembly with just its header at 0 gives 1, and
    // so does one without rows.
    int last = 0;
    for (const TArvRecord& row : dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, assembly}}))
        last = std::max(last, row.GetValue(KATALOG::K_LFDNR).toInt());
    return last + 1;
}

TTestCatalogue::TTestCatalogue(int dataVersion) : TTestDatabase(dataVersion)
{
    // One transaction for the whole catalogue; each insert sees the rows before it, which
    // NextPosition relies on.
    TArvTransaction transaction(dbs);
    AddMaterial("4711", "Schraube", "Screw");
    AddMaterial("4712", "Dichtung", "Seal");
    AddMaterial("4713", "Kugelring", "Ball race");
    AddPrice("4711", "0.35");

    AddAssembly("BEARING", "Lager", "Bearing");
    AddPart("BEARING", "4713");
    AddPart("BEARING", "4711", 6);

    AddAssembly("MOTOR", "Motor", "Engine");
    AddSubAssembly("MOTOR", "BEARING");
    AddPart("MOTOR", "4711", 2);

    AddAssembly("PUMP", "Pumpe", "Pump", "Machine");
    AddSubAssembly("PUMP", "MOTOR");
    AddPart("PUMP", "4711", 4);
    AddPart("PUMP", "4712");
    AddSubAssembly("PUMP", "BEARING");

    AddSubAssembly(catalogueRoot, "PUMP");
    transaction.Commit();
}

void TTestCatalogue::AddMaterial(const QString& number, const QString& german, const QString& english)
{
    // The number is also the key of the texts, so the same one must be used in WriteTexts below.
    dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number},
                                      {MAT::M_VER, version},
                                      {MAT::M_TEXTNR, number},
                                      {MAT::M_BESTNR, number},
                                      {MAT::M_BESTFLAG, "1"}}));
    TArvMultiSprache texts;
    texts.SetText("DE", german);
    texts.SetText("EN", english);
    dbs.WriteTexts(JoinTableField(MAT, MAT::M_TEXTNR), number, texts);
}

void TTestCatalogue::AddAssembly(const QString& number, const QString& german, const QString& english,
                                 const QString& level)
{
    AddMaterial(number, german, english);
    // The header leads to its own assembly and has the row number 0. MakeRow has also set K_POS to
    // 0, which is emptied again, so that the header shows no position.
    TArvRecord header = MakeAssemblyRow(number, 0, number);
    header.SetValue(KATALOG::K_POS, {});
    header.SetValue(KATALOG::K_EBENE, level);
    dbs.InsertRecord(KATALOG, header);
}

void TTestCatalogue::AddPart(const QString& assembly, const QString& part, int quantity)
{
    TArvRecord row = MakeRow(assembly, NextPosition(dbs, assembly), part, quantity);
    row.SetValue(KATALOG::K_ART, "T");
    dbs.InsertRecord(KATALOG, row);
}

void TTestCatalogue::AddSubAssembly(const QString& assembly, const QString& subAssembly)
{
    // The position is read before the row is inserted, so the row doesn't count itself.
    dbs.InsertRecord(KATALOG, MakeAssemblyRow(assembly, NextPosition(dbs, assembly), subAssembly));
}

void TTestCatalogue::AddPrice(const QString& part, const QString& price, const QString& country)
{
    TArvRecord row = MakeRecord({{PREISE::P_MATNR, part},
                                 {PREISE::P_MVER, version},
                                 {PREISE::P_WKZ, "EUR"},
                                 {PREISE::P_PREIS, price}});
    // The country is stored only from data version 31 on; before that, the argument has no effect.
    if (config.GetDataVersion() >= 31)
        row.SetValue(PREISE::P_IDKEY, country);
    dbs.InsertRecord(PREISE, row);
}

void TTestCatalogue::HideRows(const QString& table, const QString& field, const QStringList& values)
{
    TArvFilterTyp filter;
    filter.Art = TFilterKind::Text;
    filter.Logic = TFilterLogic::NoValue;
    filter.Items = {{table, field}};
    filter.Active = true;
    filter.Values = values;
    // Adds to the filters that are there, so several calls hide rows together, and filtering stays
    // on afterwards.
    dbs.GetFilter().AddFilter(filter);
    dbs.GetFilter().Enabled = true;
}

QString ColumnOf(const TArvRecords& rows, const QString& field)
{
    QStringList values;
    for (const TArvRecord& row : rows)
        values += row.GetValue(field);
    // An empty value keeps its place: "1", "", "2" gives two spaces between the numbers.
    return values.join(u' ');
}
