/*
 * Stands between the data types and the database: each access checks the connection first, so that
 * without one Read skips its function and SaveBlob returns false.
 */
#include "fields/stored_type.h"

#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

bool TDataTypeStored::IsDatabaseOpen() const { return m_database && m_database->IsConnected(); }

int TDataTypeStored::DataVersion() const { return m_config ? m_config->GetDataVersion() : 0; }

void TDataTypeStored::Read(const std::function<void(TArvDbs&)>& read) const
{
    // Only NqException ends here; whatever else the function throws reaches the caller.
    try {
        if (IsDatabaseOpen())
            read(*m_database);
    } catch (const NqException& error) {
        LogFailure("The value of a field could not be looked up", error);
    }
}

bool TDataTypeStored::SaveBlob(const QString& table, const TArvKey& key, const QString& field,
                               const QString& fileName) const
{
    return IsDatabaseOpen() && m_database->SaveBlobToNewFile(table, key, field, fileName);
}
