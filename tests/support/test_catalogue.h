// TTestCatalogue: a small catalogue for tests, and the means to add to it.
//
//     0                           the root, without a header
//       PUMP     Pumpe, Pump      level "Machine"; the others have the level "Group"
//         1 MOTOR    Motor, Engine
//             1 BEARING
//             2 4711   2 pieces
//         2 4711     Schraube, Screw; 4 pieces, 0.35 EUR in DE
//         3 4712     Dichtung, Seal
//         4 BEARING  Lager, Bearing
//             1 4713   Kugelring, Ball race
//             2 4711   6 pieces
//
// All but the root have the version "A". Each assembly has a material of its own number, with texts in DE and
// EN. K_POS is the number before a row, K_LFDNR the same with five digits; that of a header is "00000".
#pragma once

#include "support/test_database.h"

struct TTestCatalogue : TTestDatabase
{
    explicit TTestCatalogue(int dataVersion = 41);

    void AddMaterial(const QString& number, const QString& german, const QString& english);
    void AddAssembly(const QString& number, const QString& german, const QString& english,
                     const QString& level = "Group");
    // These come behind the assembly's last position.
    void AddPart(const QString& assembly, const QString& part, int quantity = 1);
    void AddSubAssembly(const QString& assembly, const QString& subAssembly);
    void AddPrice(const QString& part, const QString& price, const QString& country = "DE");  // in EUR

    // One more display filter, which hides the rows that have one of the values in the field.
    void HideRows(const QString& table, const QString& field, const QStringList& values);
};

QString ColumnOf(const TArvRecords& rows, const QString& field);  // its values, with blanks between them
