/*
 * Runs the steps of the installer and of the move to a server without their windows, and gives the
 * tests rows to compare before and after. The constructor points the parameters at a demo medium
 * and a temporary folder; Install, InstallAll and MoveTo then work on these same parameters, so a
 * test can install repeatedly over its own result. The free functions open a project file anew at
 * each call and thus see what is stored, not what an earlier connection remembers.
 */
#include "installer/test_installation.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/drivers.h"
#include "foundation/files/file_tools.h"
#include "installer/network/server_move.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/install_run.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/system_queries.h"
#include "old_drivers/old_drivers.h"
#include "sql/block_reader.h"
#include "sql/driver_registry.h"
#include "support/test_database.h"
#include "support/test_server.h"

namespace {

// config is declared first because dbs is made from it, and it is also destroyed after dbs. The
// project has to be opened before Connect, which needs its settings.
struct TOpenProject
{
    explicit TOpenProject(const QString& projectFile)
    {
        config.OpenProjectFile(projectFile);
        dbs.GetDataBase().Connect({}, false);
    }

    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
};

}  // namespace

// parameters takes the path of medium, so medium must stay declared before it. The folders are set
// last, or the calls before could overwrite them.
TTestInstallation::TTestInstallation() : parameters(medium.folder.path())
{
    // Drivers are registered once per process, though a test program creates many installations.
    if (!FindDriver("APOLLO")) {
        RegisterDrivers();
        RegisterOldDrivers();
    }
    config.OpenProjectFile(medium.ProjectFile());
    SetSystemInstallParams(parameters);
    ReadInstallConfig(parameters, config, false);
    parameters.SetFlag(params::AllUsers, false);  // root would write to the menu of the machine
    parameters.SetInstallParam(params::InstDir, home.filePath("Orvane Katalog"));
    parameters.SetInstallParam(params::BackupPath, home.filePath("Orvane Katalog/Backup"));
}

bool TTestInstallation::Install()
{
    // The parameters live on between runs, so the flag of an earlier failure has to be cleared.
    parameters.SetFlag(params::InstError, false);
    return TMediumCopy(parameters, config).Run();
}

// onStart gets the work before it runs, in time to connect to its signals. FinishCopying also runs
// after a failed copy, but the result is that of the copying alone.
bool TTestInstallation::InstallAll(const std::function<void(TInstallWork& copying)>& onStart)
{
    parameters.SetFlag(params::InstError, false);
    TMediumCopy copying(parameters, config);
    if (onStart)
        onStart(copying);
    const bool isDone = copying.Run();
    FinishCopying(parameters, config, copying);
    return isDone;
}

// Gives false as soon as a step fails or the question about the catalogue is answered with No; the
// steps after it are then skipped.
bool TTestInstallation::MoveTo(const TArvConfig& server,
                               const std::function<void(const QString& moment)>& atMoment)
{
    const auto watch = [&](TDatabaseTransfer& work, const QString& moment) {
        // Captures by value, since moment is gone by the time the signal comes. With 9 tables the
        // moment is at number 4.
        QObject::connect(&work, &TDatabaseTransfer::TableStarted, &work, [=](int number, int count) {
            if (atMoment && number == count / 2)
                atMoment(moment);
        });
    };
    TServerMove move(parameters);
    if (!move.OpenServerProject())
        return false;
    // Takes over the settings of this one database type, and the type itself in the next line.
    move.config.CopyKeyFrom(server, "DATABASE\\" + server.GetDatabaseType());
    move.config.Write(keys::DatabaseType, server.GetDatabaseType());
    move.dbs.LoginAs(TTestServer::login);
    return MayReplaceCatalogue(move.dbs, move.agreedCatalogue) && move.Export([&](const QString& folder) {
        TDatabaseExport work(move.dbs);
        watch(work, "export");
        return work.Run(folder) ? std::optional(work.RowCounts()) : std::nullopt;
    }) && move.Import([&](const QString& folder, int dataVersion, const QStringList& keptTables) {
        TDatabaseImport work(move.dbs);
        work.KeptTables = keptTables;
        // MayReplaceCatalogue has already asked.
        work.IsReplacingAllowed = true;
        watch(work, "import");
        const bool isDone = work.Run(folder, dataVersion);
        // Told whether or not the import succeeded.
        if (atMoment)
            atMoment("arrived");
        return isDone;
    });
}

void WriteFile(const QString& path, const QByteArray& content) { WriteTextToFile(path, content); }

// The row is inserted before its attachment, which is written to the row of that key.
void AddOwnData(const QString& projectFile, const QString& noteText)
{
    TOpenProject project(projectFile);
    const TArvKey key = {{NOTIZ::N_SPRACH, "DE"}, {NOTIZ::N_TYP, "1"}, {NOTIZ::N_KVARI, "4711"},
                         {NOTIZ::N_KVER, "A"},    {NOTIZ::N_DVER, ""}, {NOTIZ::N_KLFDNR, "00001"},
                         {NOTIZ::N_LFDNR, "001"}};
    TArvRecord note = MakeRecord(key);
    note.SetValue(NOTIZ::N_TEXT, noteText);
    project.dbs.InsertRecord(NOTIZ, note);
    // Makes 100,003 bytes. 0x80 can't begin a character in UTF-8, so a detour through text would
    // change the digest.
    project.dbs.WriteBlob(NOTIZ, key, NOTIZ::N_ATTACH, QByteArray(100'000, '\x80') + "end");
    project.dbs.InsertRecord(
        BEST_H,
        MakeRecord({{BEST_H::B_USER, "me"}, {BEST_H::B_SATZID, "00077"}, {BEST_H::B_BETREFF, "my order"}}));
}

// Writes non-empty fields as name=value and sorts them, so that another order of fields or new
// empty ones make no difference. The order of AddOwnData gives "BEST_H|B_BETREFF=my
// order|B_SATZID=00077|B_USER=me" if its other fields are empty.
QStringList OwnData(const QString& projectFile)
{
    TOpenProject project(projectFile);
    QStringList rows;
    for (const QString& table : {NOTIZ, BEST_H, BESTELL}) {
        for (const TArvRecord& row : project.dbs.ReadAllRecords(table)) {
            QStringList values = {table};
            for (int i = 0; i < row.FieldCount(); ++i)
                if (!row.GetField(i).value.isEmpty())
                    values += row.GetField(i).Name() + '=' + row.GetField(i).value;
            values.sort();
            if (table == NOTIZ)
                values += QString::number(qHash(
                    project.dbs.ReadBlob(NOTIZ, KeyOfStoredRow(project.dbs, NOTIZ, row), NOTIZ::N_ATTACH)
                        .value_or(QByteArray())));
            rows += values.join(u'|');
        }
    }
    rows.sort();
    return rows;
}

// Values stand in the order of the description and without names, so two results are comparable
// only if both projects describe the same tables.
std::map<QString, QStringList> AllData(const QString& projectFile)
{
    TArvConfig config;
    config.OpenProjectFile(projectFile);
    TArvDbs dbs(config);
    dbs.Reconnect();
    std::map<QString, QStringList> data;
    for (const TArvDataBaseTable& table : config.GetDataBaseDescription()->tables) {
        TArvDbsBlockReader reader;
        reader.Open(dbs, table.Name());
        for (TArvRecord row; reader.ReadNext(row);) {
            QStringList values;
            for (const TArvDataBaseField& field : table.fields)
                values +=
                    field.DataType() != TDataType::Binary
                        ? row.GetValue(field.Name())
                        : QString::number(qHash(
                              dbs.ReadBlob(table.Name(), KeyOfStoredRow(dbs, table.Name(), row), field.Name())
                                  .value_or(QByteArray())));
            data[table.Name()] += values.join(u'|');
        }
        // Also creates the entry of a table without rows, so an empty table differs from an
        // undescribed one.
        data[table.Name()].sort();
    }
    data.erase(KEYVALUE);  // what a database says about itself
    return data;
}

// Key field and title get the same text: tests find the note by the one and change the other.
void AddNote(const QString& projectFile, const QString& text)
{
    TArvConfig config;
    config.OpenProjectFile(projectFile);
    TArvDbs viewer(config);
    viewer.Reconnect();
    viewer.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, text}, {NOTIZ::N_TITEL, text}}));
}
