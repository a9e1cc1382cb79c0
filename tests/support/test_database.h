// TTestDatabase: an empty catalogue database of its own, open on the local engine. TEngineSpy: what reaches
// the engine, and failures on demand.
#pragma once

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"

#include <QTemporaryDir>

struct TTestDatabase
{
    explicit TTestDatabase(int dataVersion = 41);

    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
};

TArvRecord MakeRecord(const TArvKey& values);
QString ErrorOf(const std::function<void()>& work);  // the text of its NqException; empty when it works

// For the databases that are opened while it lives.
class TEngineSpy
{
public:
    TEngineSpy();
    ~TEngineSpy();

    QStringList calls;  // connections and transactions
    // The operation that fails, with its table: "Commit", "CreateTable MAT". "Answer": commits work, but seem
    // lost. "Away": one commit works, and nothing can be read after it.
    QString failing;
    QString password;         // that a login needs; without it, nobody has to log in
    bool isAvailable = true;  // what the engine needs is installed
    qint64 maxBlobSize = 1000;
    int selectCount = 0;
    int keyCount = 0;  // of the questions for the rows of one key
};
