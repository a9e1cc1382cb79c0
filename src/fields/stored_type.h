// TDataTypeStored: the base of the data types that look their values up in the database.
#pragma once

#include "fields/data_types.h"
#include "sql/record.h"

#include <functional>

class TArvDbs;

class TDataTypeStored : public TDataTypePlain
{
public:
    void SetConfig(const TArvConfig* config) { m_config = config; }  // neither of them is owned
    void SetDbs(TArvDbs* database) { m_database = database; }
    bool IsDatabaseOpen() const;

protected:
    // A cache with more bytes of pictures than this is emptied before the next ones are read.
    static constexpr qint64 cacheLimit = 10 * 1024 * 1024;

    int DataVersion() const;  // 0 without a configuration
    // Values are looked up while cells are painted, where nobody can be told: an error is logged. A closed
    // database is not read.
    void Read(const std::function<void(TArvDbs&)>& read) const;
    bool SaveBlob(const QString& table, const TArvKey& key, const QString& field,
                  const QString& fileName) const;

private:
    const TArvConfig* m_config = nullptr;
    TArvDbs* m_database = nullptr;
};
