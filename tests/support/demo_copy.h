// TDemoCopy: the demo catalogue with its broken corners, in a folder that the test may change. The build
// makes it once; samples/README.md tells where to find what. Link the tests with test_demo.
#pragma once

#include "database/catalogue_database.h"

#include <QTemporaryDir>

struct TDemoCopy
{
    TDemoCopy();

    QString ProjectFile(const QString& name = "ARV.NQK") const { return folder.filePath(name); }

    QTemporaryDir folder;
};

struct TOpenDemo : TDemoCopy  // for tests without the viewer
{
    TOpenDemo();

    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
};
