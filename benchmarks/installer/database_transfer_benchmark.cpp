// Moving a big catalogue to MariaDB, beside the same rows through a bare prepared statement.
#include "configuration/config_keys.h"
#include "drivers/open_catalogue.h"
#include "drivers/server_settings.h"
#include "installer/network/database_transfer.h"
#include "measure.h"
#include "support/test_server.h"

#include <QCoreApplication>
#include <QSqlQuery>
#include <QSqlRecord>
#include <malloc.h>

namespace {

// Times moving a catalogue by exporting it to a folder and importing that folder into a server
// database, then times copying three of its tables row by row through prepared inserts into the
// same database. The bare tables are created "like" the server's own tables, so those must exist
// first, and creating them stays outside the timed span. Progress signals of the importer trigger
// the memory readings, which therefore fall within the first timing.
double MegabytesInUse() { return double(mallinfo2().uordblks) / 1e6; }

double TimeOf(const std::function<void()>& work)
{
    // Nanoseconds are divided by 1e6 to keep the fraction: 2,500,000 ns become 2.5 ms.
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e6;
}

void ShowMemory(TDatabaseTransfer& work)
{
    // The importer is sender and context at once, so the connection ends with it. The counter
    // lives in the mutable lambda and grows only while a total is known: the 10th, 20th and 30th
    // such signal print a line.
    QObject::connect(&work, &TDatabaseTransfer::RowProgress, &work,
                     [pause = 0](int, int total, auto&&) mutable {
                         if (total > 0 && ++pause % 10 == 0)
                             std::printf("  memory in use: %6.1f MB\n", MegabytesInUse());
                     });
}

void CopyBare(QSqlDatabase& local, QSqlDatabase& server, const QString& table)
{
    QSqlQuery rows(local);
    // Has to be set before exec(); the query then need not keep the rows it has passed.
    rows.setForwardOnly(true);
    rows.exec("select * from " + table);
    // The names come from the result itself, so that bindValue(i) below meets the column that
    // value(i) was read from.
    const QSqlRecord columns = rows.record();
    QStringList names;
    for (int i = 0; i < columns.count(); ++i)
        names += columns.fieldName(i);
    QSqlQuery insert(server);
    // Three columns a, b and c of mat give "insert into bare_mat (a,b,c) values (?,?,?)".
    insert.prepare("insert into bare_" + table + " (" + names.join(u',') + ") values (" +
                   QStringList(names.size(), "?").join(u',') + ")");
    while (rows.next()) {
        for (int i = 0; i < columns.count(); ++i)
            insert.bindValue(i, rows.value(i));
        if (!insert.exec())
            qFatal("A row could not be inserted.");
    }
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TOpenCatalogue catalogue;
    TTestServer server;
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    server.AddDatabase(config);
    TArvDbs dbs(config);
    dbs.Reconnect();

    TDatabaseExport exporter(catalogue.dbs);
    TDatabaseImport importer(dbs);
    ShowMemory(importer);
    const double ours = TimeOf([&] {
        if (!exporter.Run(folder.filePath("export")) ||
            !importer.Run(folder.filePath("export"), config.GetDataVersion()))
            qFatal("The catalogue did not arrive.");
    });

    QSqlDatabase bare = QSqlDatabase::addDatabase("QMYSQL", "bare");
    bare.setHostName("127.0.0.1");
    bare.setPort(server.Port());
    bare.setDatabaseName(TMySqlSettings::Load(config).databaseName);
    bare.open(TTestServer::login.user, TTestServer::login.password);
    const QStringList tables = {"katalog", "mat", "sprache"};  // the others are empty
    for (const QString& table : tables)
        QSqlQuery("create table bare_" + table + " like " + table, bare);
    const double theirs = TimeOf([&] {
        // One transaction spans all three tables; with autocommit the server would have to finish
        // a transaction for each row.
        bare.transaction();
        for (const QString& table : tables)
            CopyBare(catalogue.bare, bare, table);
        bare.commit();
    });
    PrintComparison("Move 200,000 positions and 100,000 parts", ours, theirs);
    return 0;
}
