#include "database/katalog_rows.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"

bool IsAssemblyHeaderRow(const TArvRecord& row)
{
    return row.GetField(KATALOG::K_VARI).value == row.GetField(KATALOG::K_SACH).value &&
           row.GetField(KATALOG::K_VER).value == row.GetField(KATALOG::K_SVER).value;
}

bool IsSubAssemblyRow(const TArvRecord& row)
{
    return row.GetValue(KATALOG::K_ART).isEmpty() && !row.GetValue(KATALOG::K_SACH).isEmpty();
}

QString PositionText(const TArvRecord& row)
{
    return JoinThreeWithTab(row.GetField(KATALOG::K_VARI).value, row.GetField(KATALOG::K_VER).value,
                            row.GetField(KATALOG::K_LFDNR).value);
}

TArvKey PartsListKey(const QString& assembly, const QString& version)
{
    return {{KATALOG::K_VARI, assembly}, {KATALOG::K_VER, version}};
}

TArvKey AssemblyHeaderKey(const QString& assembly, const QString& version)
{
    return {{KATALOG::K_VARI, assembly},
            {KATALOG::K_VER, version},
            {KATALOG::K_SACH, assembly},
            {KATALOG::K_SVER, version}};
}

TArvKey PositionKey(const QString& assembly, const QString& version, const QString& runningNumber)
{
    return {{KATALOG::K_VARI, assembly}, {KATALOG::K_VER, version}, {KATALOG::K_LFDNR, runningNumber}};
}
