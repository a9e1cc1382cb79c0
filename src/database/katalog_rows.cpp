/*
 * Translates between rows of KATALOG and the keys of assemblies, positions and materials. The
 * ...OfRow functions read a key from a row, and the ...Key functions build the conditions that
 * find such rows again.
 */
#include "database/katalog_rows.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"

bool IsAssemblyHeaderRow(const TArvRecord& row)
{
    return row.GetField(KATALOG::K_VARI).value == row.GetField(KATALOG::K_SACH).value &&
           row.GetField(KATALOG::K_VER).value == row.GetField(KATALOG::K_SVER).value;
}

// A header has a K_SACH as well, so with an empty K_ART it also counts here. Where that matters,
// ask IsAssemblyHeaderRow too.
bool IsSubAssemblyRow(const TArvRecord& row)
{
    return row.GetValue(KATALOG::K_ART).isEmpty() && !row.GetValue(KATALOG::K_SACH).isEmpty();
}

TAssemblyKey AssemblyOfRow(const TArvRecord& row)
{
    return {row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER)};
}

TPositionKey PositionOfRow(const TArvRecord& row)
{
    return {AssemblyOfRow(row), row.GetValue(KATALOG::K_LFDNR)};
}

TMaterialKey MaterialOfRow(const TArvRecord& row)
{
    return {row.GetValue(KATALOG::K_MATNR), row.GetValue(KATALOG::K_MVER)};
}

// The tabs keep the parts apart: "1" and "23" don't give the same text as "12" and "3".
QString PositionText(const TArvRecord& row)
{
    return JoinThreeWithTab(row.GetField(KATALOG::K_VARI).value, row.GetField(KATALOG::K_VER).value,
                            row.GetField(KATALOG::K_LFDNR).value);
}

// This finds the header too, since it shares both fields with the positions.
TArvKey PartsListKey(const TAssemblyKey& assembly)
{
    return {{KATALOG::K_VARI, assembly.number}, {KATALOG::K_VER, assembly.version}};
}

// The same test as in IsAssemblyHeaderRow, put as a key: the assembly stands in its own parts
// list.
TArvKey AssemblyHeaderKey(const TAssemblyKey& assembly)
{
    return {{KATALOG::K_VARI, assembly.number},
            {KATALOG::K_VER, assembly.version},
            {KATALOG::K_SACH, assembly.number},
            {KATALOG::K_SVER, assembly.version}};
}

TArvKey PositionKey(const TPositionKey& position)
{
    return {{KATALOG::K_VARI, position.assembly.number},
            {KATALOG::K_VER, position.assembly.version},
            {KATALOG::K_LFDNR, position.runningNumber}};
}

TArvKey MaterialUsesKey(const TMaterialKey& material)
{
    return {{KATALOG::K_MATNR, material.number}, {KATALOG::K_MVER, material.version}};
}
