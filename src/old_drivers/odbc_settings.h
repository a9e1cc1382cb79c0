// TOdbcSettings: the settings of an engine that names an ODBC data source. They stand below "DATABASE\" and
// the name of its type.
#pragma once

#include "sql/driver.h"

struct TOdbcSettings
{
    static inline const QString sqlServer = "MSQL";
    static inline const QString oracle = "Oracle";
    static inline const QString mySql = "MySQL";

    static TOdbcSettings Load(const TArvConfig& config, const QString& typeName);
    void Save(TArvConfig& config) const;

    QString typeName = {};
    QString alias = {};          // the name of the data source
    int maxTransactionRows = 0;  // writes after which a transaction commits and goes on; 0: no limit
    TNqPersistStringType persistStringType = TNqPersistStringType::pstUTF8String;
    // Only Oracle has the next two
    QString tableSpace = "SYSTEM";  // the owner of the tables
    bool specialUpdateMode = true;  // a changed row is deleted and inserted again
};
