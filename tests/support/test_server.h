// TTestServer: a MariaDB of its own in a temporary folder. It ends with this object, and with the process.
#pragma once

#include "configuration/config.h"
#include "foundation/system/user_prompts.h"

#include <QProcess>
#include <QTemporaryDir>

class TTestServer
{
public:
    static inline const TLogin login = {"werkstatt", "Zw;ei'}ß"};

    TTestServer();  // std::runtime_error, with the server's log, when it does not start
    ~TTestServer() { Kill(); }

    // The configuration gets a new, empty database here, and the login as its stored one.
    void AddDatabase(TArvConfig& config);
    void AddDataSource(TArvConfig& config);  // the same over ODBC, for the type "MySQL"
    void Execute(const QString& sql);        // with all rights

    void Kill();         // as a power cut would, apart from what the system still holds
    void Start();        // again, on the same port
    void Pause() const;  // keeps its connections, and answers nobody
    void GoOn() const;
    int Port() const { return m_port; }

private:
    QStringList Arguments() const;
    bool TryToStart();
    [[noreturn]] void Fail() const;

    QTemporaryDir m_folder;
    QProcess m_process;
    int m_port = 0;
    int m_databaseCount = 0;
};
