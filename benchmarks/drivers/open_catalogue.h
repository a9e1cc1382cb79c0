// TOpenCatalogue: the generated catalogue in a temporary folder, open through the facade and with bare Qt
// Sql.
#pragma once

#include "database/catalogue_database.h"
#include "drivers/drivers.h"
#include "drivers/generated_catalogue.h"

#include <QSqlDatabase>
#include <QTemporaryDir>

struct TOpenCatalogue
{
    TOpenCatalogue()
    {
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        RegisterDrivers();
        dbs.SetConnected(true);
        generated::FillCatalogue(dbs.GetDataBase(), *config.GetDataBaseDescription());
        bare.setDatabaseName(folder.filePath("Data/KATALOG.adt"));
        bare.open();
    }

    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
};
