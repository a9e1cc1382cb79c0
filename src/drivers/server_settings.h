// The settings of the database servers, as they stand below "DATABASE\" and the name of the type. The members
// begin with their defaults. An engine reads its settings each time it connects; the login that may be stored
// beside them is in sql/stored_login.h.
#pragma once

#include "sql/driver.h"

// The same text for settings that lead to the same database, whatever else they say. A local one is "".
QString PlaceOnServer(const TArvConfig& config);

struct TMySqlSettings
{
    static inline const QString typeName = "MySQLNative";

    static TMySqlSettings Load(const TArvConfig& config);
    void Save(TArvConfig& config) const;

    QString host;
    QString databaseName;
    int port = 3306;
    bool supportTransactions = false;  // new tables ask for InnoDB, whatever the server would choose
    int maxTransactionRows = 0;        // writes after which a transaction commits and goes on; 0: no limit
    // Counts only where the tables hold 8-bit texts.
    TNqPersistStringType persistStringType = TNqPersistStringType::pstUTF8String;
};

struct TAdoSettings
{
    static TAdoSettings Load(const TArvConfig& config, const QString& typeName);
    void Save(TArvConfig& config, const QString& typeName) const;

    int maxTransactionRows = 0;
    TNqPersistStringType persistStringType = TNqPersistStringType::pstWideString;
};

struct TSqlServerSettings : TAdoSettings
{
    static inline const QString typeName = "ADOMSSQL";

    static TSqlServerSettings Load(const TArvConfig& config);
    void Save(TArvConfig& config) const;

    QString dataSource;                   // "server", "server\instance" or "server,port"
    QString initialCatalog;               // the database
    QString networkLibrary = "dbmssocn";  // is kept for other programs: we always speak TCP/IP
    bool useNTSecurity = false;           // logs in with the user's account, without name and password
};

struct TNetworkLibrary
{
    QString code;
    QString caption;  // a "!!" text
};

const std::vector<TNetworkLibrary>& NetworkLibraries();

struct TOracleSettings
{
    static inline const QString typeName = "OracleNative";

    static TOracleSettings Load(const TArvConfig& config);
    void Save(TArvConfig& config) const;

    QString alias = {};             // the name of the service
    QString tableSpace = "SYSTEM";  // the owner of the tables
    int maxTransactionRows = 0;
    bool specialUpdateMode = false;  // a row in which only the time stamp would change is not written
    bool useCLob = false;            // for long texts, in place of 4,000 characters
};
