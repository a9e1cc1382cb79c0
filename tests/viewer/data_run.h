// Runs of a viewer as far as its data go, in catalogues of the test's own
#pragma once

#include "configuration/config_keys.h"
#include "foundation/files/file_tools.h"
#include "support/test_server.h"
#include "viewer/data_location.h"
#include "viewer/test_viewer.h"

#include <QTest>

struct TRun
{
    explicit TRun(const TTestProject& project)
    {
        config.OpenProjectFile(project.File());
        config.MountUserFile();
        location.SetUpDataLocation(config);
        dbs.SetConnected(true);
    }
    ~TRun()
    {
        dbs.SetConnected(false);
        location.NoteLists(config);
    }
    Q_DISABLE_COPY_MOVE(TRun)

    void AddNote(const QString& number = "1")
    {
        dbs.InsertRecord(NOTIZ,
                         MakeRecord({{NOTIZ::N_LFDNR, number}, {NOTIZ::N_TEXT, "keep me, " + number}}));
    }

    TArvConfig config;
    TDataLocation location;
    TArvDbs dbs = TArvDbs(config);
};

// The project's catalogue, moved to an empty database on the server
struct TMovedCatalogue
{
    TMovedCatalogue(TTestServer& server, const QString& projectFile)
    {
        config.OpenProjectFile(projectFile);
        config.MountUserFile();
        server.AddDatabase(config);
        dbs.Reconnect();
        dbs.CreateDataBase(41);
        dbs.Reconnect();
    }

    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
};

inline QString ShippedFile(const TTestProject& project) { return project.folder.filePath("Data/BEST_H.adt"); }

// As in an installation of the user's own
inline void MoveTablesToLocalFolder(TTestProject& own)
{
    own.dbs.SetConnected(false);
    const QString tables = own.folder.filePath("LOCAL");
    QVERIFY(QDir().mkdir(tables) && QFile::rename(ShippedFile(own), tables + "/BEST_H.adt"));
    own.config.Write(keys::AdsTableLocalFolder, tables);
}
