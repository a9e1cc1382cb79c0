// TOdbcDriver: lets Qt Sql reach databases over ODBC, under the name "QODBC". The driver of that name that
// comes with Qt ends every text with a zero in some versions, and the tables keep it.
#pragma once

#include <QSqlDriver>

void RegisterOdbcDriver();

// Opens whole connection texts. Queries read forward only, and give values as texts or as bytes. Options:
// - "Timeout=30": the seconds that a statement may take. Then a second connection asks whether the server
//   still answers. If it does, the statement runs again with more time, else it fails.
// - "NarrowTexts": parameters are sent as varchar, for a server that uses no index with nvarchar.
class TOdbcDriver : public QSqlDriver
{
public:
    TOdbcDriver();
    ~TOdbcDriver() override;

    bool hasFeature(DriverFeature feature) const override;
    bool open(const QString& connectionText, const QString&, const QString&, const QString&, int,
              const QString& options) override;
    void close() override;
    bool beginTransaction() override;
    bool commitTransaction() override;
    bool rollbackTransaction() override;
    QSqlResult* createResult() const override;
    QSqlIndex primaryIndex(const QString& table) const override;  // lastError() tells why it is empty

    void* NewStatement() const;  // none when that fails; its owner frees it while the connection is the same
    int ConnectionNumber() const { return IsAnswering() ? m_connectionNumber : 0; }
    bool IsServerAnswering() const;             // by a second connection
    void GiveUp() const { m_isSilent = true; }  // else each further statement would wait as long
    int Timeout() const { return m_timeout; }
    bool HasNarrowTexts() const { return m_hasNarrowTexts; }
    bool TakesUtf8() const { return m_takesUtf8; }

private:
    bool IsAnswering() const { return isOpen() && !m_isSilent; }
    bool SetAutoCommit(bool isOn);
    bool EndTransaction(bool keeps);
    QString InCaseOfNames(const QString& name) const;
    void NoteError(const QSqlError& error) const;
    void Free();

    void* m_environment = nullptr;
    void* m_connection = nullptr;
    int m_connectionNumber = 0;
    QString m_connectionText;
    int m_timeout = 0;
    bool m_hasNarrowTexts = false;
    bool m_takesUtf8 = false;
    mutable bool m_isSilent = false;
};
