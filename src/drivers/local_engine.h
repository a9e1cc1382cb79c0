// TArvDbsDataBaseADSTable: the local engine, "ADSTABLE". The catalogue is one file in the data folder, the
// user's own tables are another in the local folder. A table password enciphers the first. The settings may
// name a third one, for the prices.
//
// A catalogue that isn't there reads as one without tables, and no file is made until the first transaction.
#pragma once

#include "drivers/folder_use.h"
#include "drivers/sql_engine.h"

#include <sys/types.h>

struct sqlite3;

inline const QString catalogueFileName = "KATALOG.adt";
inline const QString fullTextFileName = "fulltext.db";  // the index of documents
inline const QString userTablesFileName = "BEST_H.adt";

class TArvDbsDataBaseADSTable : public TArvDbsDataBaseSQL
{
public:
    explicit TArvDbsDataBaseADSTable(TArvConfig& config);

    std::optional<TLogin> Connect(const TLogin& login, bool askLogin) override;  // there is no login
    void Disconnect() override;
    QString GetStoredPassword() const override;
    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    bool HasSameCatalogue(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override;

    void StartTransaction() override;
    void BeginWriting(const QString& table) override;
    void SetWaitsForOthers(bool waits) override;

    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) override;
    QList<QStringList> ListIndexFields(const QString& table) const override;
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override;
    void ChangeRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override
    {
        TArvDbsDataBaseSQL::UpdateRecord(table, key, record);
    }
    TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) override;
    QString ReadChangeMark(const QString& table) override;
    QHash<QString, TBlobStart> ReadBlobStarts(const QString& table, const TArvKey& key,
                                              const QString& nameField, const QString& field,
                                              int length) override;
    qint64 GetMaxBlobSize() const override { return 999'000'000; }  // a row has to stay below 10^9 bytes

protected:
    QString GetSqlTableName(const QString& table) const override;
    QString GetColumnType(const TArvDataBaseField& field) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;
    void RefreshColumns(const QString& table) const override;
    bool WereColumnsStale(const QString& table) const override;
    void ForgetTables() override;
    QString ToLikePattern(const QString& pattern) const override;
    bool InsertsRowsTogether() const override { return true; }
    QString MergeClause(const QStringList& keyFields, const QStringList& fields) const override;

private:
    struct TFile
    {
        const char* schema;
        QString path = {};
        bool isLocked = false;  // for writing, by this transaction
        // SQLite's versions of the file when its tables were last looked at: of its data, and of its tables.
        unsigned dataVersion = 0;
        QString schemaVersion = {};

        QString Qualified(const QString& name) const { return QString::fromLatin1(schema) + u'.' + name; }
    };

    TFile& FileOf(const QString& table) const;
    sqlite3* Handle() const;
    unsigned DataVersion(const TFile& file) const;
    bool HaveTablesChanged(TFile& file) const;
    bool Open(bool createsMissing);  // false when the user doesn't want to wait for an installation
    bool OpenFiles(bool createsMissing);
    bool HasLostCatalogue() const;
    void OpenFilesAgain();
    void Attach(const TFile& file, const QString& address);
    void ReadSchema(const TFile& file) const;
    void ReplaceTable(const TArvDataBaseTable& table);

    // SQLite opens the user's file and attaches the catalogue to it. The other way round, a catalogue on a
    // disc would make the user's file read-only too.
    mutable TFile m_user = {"main"};
    mutable TFile m_catalogue = {"kat"};
    mutable TFile m_prices = {"prices"};  // without a path, the user's file has them
    std::optional<TFolderUse> m_dataFolderUse;
    std::pair<dev_t, ino_t> m_openCatalogue;  // of the file that has been opened
    bool m_isInMemory = false;                // the catalogue, and the user's tables unless their file exists
};
