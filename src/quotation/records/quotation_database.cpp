/*
 * Gives the quotation database its built-in tables, and its language from the catalogue's
 * configuration if there is one. It also lets the quotation database take over the catalogue's
 * login when both are on one server.
 */
#include "quotation/records/quotation_database.h"

#include "drivers/server_settings.h"
#include "quotation/records/quotation_tables.h"

TArvDataBaseDescription TOrderArvConfig::DeclareBuiltInTables(int) const
{
    TArvDataBaseDescription description;
    DeclareQuotationTables(description);
    return description;
}

QString TOrderArvConfig::GetViewerLanguage() const
{
    return MainConfig ? MainConfig->GetViewerLanguage() : QString();
}

// For SQL Server the data source decides, for MySQL host and port together. Two databases of
// another type count as being on different servers.
static bool AreOnOneServer(const TArvConfig& first, const TArvConfig& second)
{
    const QString type = first.GetDatabaseType();
    if (type != second.GetDatabaseType())
        return false;
    if (type == TSqlServerSettings::typeName)
        return TSqlServerSettings::Load(first).dataSource == TSqlServerSettings::Load(second).dataSource;
    const TMySqlSettings one = TMySqlSettings::Load(first);
    const TMySqlSettings other = TMySqlSettings::Load(second);
    return type == TMySqlSettings::typeName && one.host == other.host && one.port == other.port;
}

void UseLoginOfCatalogue(TArvDbs& quotation, const TArvDbs& catalogue)
{
    // A user name that is already set is kept.
    if (quotation.GetLogin().user.isEmpty() && AreOnOneServer(catalogue.GetConfig(), quotation.GetConfig()))
        quotation.SetLogin(catalogue.GetLogin());
}
