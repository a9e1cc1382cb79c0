// TArvDbsDataBaseADSTable: the local engine, "ADSTABLE". The catalogue is one file in the data folder, the
// user's own tables are another in the local folder.
#pragma once

#include "drivers/sql_engine.h"

class TArvDbsDataBaseADSTable : public TArvDbsDataBaseSQL
{
public:
    explicit TArvDbsDataBaseADSTable(TArvConfig& config);

    std::optional<TLogin> Connect(const TLogin& login, bool askLogin) override;  // there is no login
    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override;

    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) override;
    QList<QStringList> ListIndexFields(const QString& table) const override;
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override;
    TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) override;
    qint64 GetMaxBlobSize() const override { return 999'000'000; }  // a row has to stay below 10^9 bytes

protected:
    QString GetSqlTableName(const QString& table) const override;
    QString GetColumnType(const TArvDataBaseField& field) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;

private:
    void OpenFiles();
    void OpenFile(const QString& fileName, const QString& schema, const std::function<void()>& open);
    void ReadSchema(const QString& schema);
    void ForgetNewTable();
    bool ChangesOnlyStamp(const QString& table, const TArvKey& key, const TArvRecord& record);

    QString m_userFile;
    QString m_catalogueFile;
};
