/*
 * Loads and saves the settings of each type of database server through one list of keys per type.
 * WalkKeys hands every key's name and member to a visitor, which either fills the member from the
 * configuration or writes it there, so both directions share the same names. PlaceOnServer builds
 * on the loaders and reduces the settings to a text that tells databases apart.
 */
#include "drivers/server_settings.h"

namespace {

// Each engine names its keys once, in a function that walks them with a reader or a writer.

struct TSettingsReader
{
    // The member's present value goes along with the key. In the fresh struct of LoadSettings that
    // is the member's default.
    template <typename TValue>
    void operator()(const QString& name, TValue& value) const
    {
        value = config.Read(TConfigKey<TValue>{section + name, value});
    }
    // Wins over the template for this type, because a plain function that fits equally well is
    // preferred. The type is stored as text, so the default has to be turned into text too.
    void operator()(const QString& name, TNqPersistStringType& type) const
    {
        type =
            StringToNqPersistStringType(config.ReadString(section + name, NqPersistStringTypeToString(type)));
    }

    const TArvConfig& config;
    QString section;
};

struct TSettingsWriter
{
    template <typename TValue>
    void operator()(const QString& name, const TValue& value) const
    {
        config.Write(TConfigKey<TValue>{section + name}, value);
    }
    void operator()(const QString& name, TNqPersistStringType type) const
    {
        config.WriteString(section + name, NqPersistStringTypeToString(type));
    }

    // A reference, so the writer can change the configuration although the visitor is passed as
    // const. Reader and writer are temporaries that last for one walk.
    TArvConfig& config;
    QString section;
};

void WalkKeys(TMySqlSettings& settings, const auto& visit)
{
    visit("Host", settings.host);
    visit("Database", settings.databaseName);
    visit("Port", settings.port);
    visit("SupportTransactions", settings.supportTransactions);
    visit("MaxTransactionRows", settings.maxTransactionRows);
    visit("PersistStringType", settings.persistStringType);
}

void WalkKeys(TAdoSettings& settings, const auto& visit)
{
    visit("MaxTransactionRows", settings.maxTransactionRows);
    visit("PersistStringType", settings.persistStringType);
}

void WalkKeys(TSqlServerSettings& settings, const auto& visit)
{
    // The cast picks the overload for the base. Without it the call would choose this function
    // again and never end.
    WalkKeys(static_cast<TAdoSettings&>(settings), visit);
    visit("DataSource", settings.dataSource);
    visit("InitialCatalog", settings.initialCatalog);
    visit("NetworkLibrary", settings.networkLibrary);
    visit("UseNTSecurity", settings.useNTSecurity);
}

void WalkKeys(TOracleSettings& settings, const auto& visit)
{
    visit("Alias", settings.alias);
    visit("TableSpace", settings.tableSpace);
    visit("MaxTransactionRows", settings.maxTransactionRows);
    visit("SpecialUpdateMode", settings.specialUpdateMode);
    visit("UseCLob", settings.useCLob);
}

// "OracleNative" gives "DATABASE\OracleNative\", and the reader and writer append the key:
// "DATABASE\OracleNative\Alias".
QString SectionOf(const QString& typeName) { return "DATABASE\\" + typeName + u'\\'; }

template <typename TSettings>
TSettings LoadSettings(const TArvConfig& config, const QString& typeName)
{
    TSettings settings;
    WalkKeys(settings, TSettingsReader{config, SectionOf(typeName)});
    return settings;
}

// Takes a copy, because WalkKeys wants settings it may change and the Save methods are const.
void SaveSettings(auto settings, TArvConfig& config, const QString& typeName)
{
    TUpdateGuard update(config);
    WalkKeys(settings, TSettingsWriter{config, SectionOf(typeName)});
    // Reached only when all keys are written; an exception on the way leaves the update without
    // its Commit.
    update.Commit();
}

}  // namespace

TMySqlSettings TMySqlSettings::Load(const TArvConfig& config)
{
    return LoadSettings<TMySqlSettings>(config, typeName);
}

void TMySqlSettings::Save(TArvConfig& config) const { SaveSettings(*this, config, typeName); }

TAdoSettings TAdoSettings::Load(const TArvConfig& config, const QString& typeName)
{
    return LoadSettings<TAdoSettings>(config, typeName);
}

// Writes the two shared keys only, even when called on the base part of a larger struct.
void TAdoSettings::Save(TArvConfig& config, const QString& typeName) const
{
    SaveSettings(*this, config, typeName);
}

TSqlServerSettings TSqlServerSettings::Load(const TArvConfig& config)
{
    return LoadSettings<TSqlServerSettings>(config, typeName);
}

void TSqlServerSettings::Save(TArvConfig& config) const { SaveSettings(*this, config, typeName); }

TOracleSettings TOracleSettings::Load(const TArvConfig& config)
{
    return LoadSettings<TOracleSettings>(config, typeName);
}

void TOracleSettings::Save(TArvConfig& config) const { SaveSettings(*this, config, typeName); }

const std::vector<TNetworkLibrary>& NetworkLibraries()
{
    static const std::vector<TNetworkLibrary> libraries = {
        {"", "!!Automatische Auswahl"},
        {"dbnmpntw", "!!Named Pipes"},
        {"dbmssocn", "!!Socket-Verbindung TCP/IP"},
        {"dbmsspxn", "!!SPX/IPX"},
        {"dbmsvinn", "!!Banyan Vines"},
        {"dbmsrpcn", "!!Multi-Protocol (RPC)"},
    };
    return libraries;
}

// The type comes first, so equal names under two engines still differ: host "db", database "shop"
// and port 3306 give "MySQLNative", "db", "shop" and "3306" on four lines. Row limits and string
// types stay out, as they don't change which database is meant. An unlisted type gives its name
// alone.
QString PlaceOnServer(const TArvConfig& config)
{
    if (config.IsDatabaseLocal())
        return {};
    const QString type = config.GetDatabaseType();
    QStringList place = {type};
    if (type == TMySqlSettings::typeName) {
        const TMySqlSettings settings = TMySqlSettings::Load(config);
        place += {settings.host, settings.databaseName, QString::number(settings.port)};
    } else if (type == TSqlServerSettings::typeName) {
        const TSqlServerSettings settings = TSqlServerSettings::Load(config);
        place += {settings.dataSource, settings.initialCatalog};
    } else if (type == TOracleSettings::typeName) {
        const TOracleSettings settings = TOracleSettings::Load(config);
        place += {settings.alias, settings.tableSpace};
    }
    return place.join(u'\n');
}
