// A catalogue on MariaDB beside the same SQL with bare prepared statements, and how often each of them waits
// for the server: on a slow line, that is what counts.
#include "database/catalogue_database.h"
#include "drivers/bare_rows.h"
#include "drivers/drivers.h"
#include "drivers/generated_catalogue.h"
#include "drivers/server_settings.h"
#include "measure.h"
#include "support/test_server.h"

#include <QCoreApplication>

namespace {

constexpr int rowCount = 30'000;  // the big assembly, and some hundred others

// Of all connections. Qt prepares a statement once, and resets it before each run; closing has no answer.
int CountRoundTrips(QSqlDatabase& bare)
{
    QSqlQuery status("show global status where variable_name in "
                     "('Questions', 'Com_stmt_prepare', 'Com_stmt_reset')",
                     bare);
    int count = 0;
    while (status.next())
        count += status.value(1).toInt();
    return count;
}

int RoundTripsOf(QSqlDatabase& bare, const std::function<void()>& work)
{
    const int before = CountRoundTrips(bare);
    work();
    return CountRoundTrips(bare) - before - 1;
}

void FillAssemblies(TArvDbs& dbs)
{
    TArvTransaction transaction(dbs);
    for (int i = 0; i < rowCount; ++i) {
        TArvRecord position;
        const int assembly = i < generated::bigAssemblySize ? 0 : i / 40;
        position.SetValue(KATALOG::K_VARI, generated::Assembly(assembly));
        position.SetValue(KATALOG::K_LFDNR, QString::number(i).rightJustified(5, u'0'));
        position.SetValue(KATALOG::K_POS, QString::number(i % 90));
        position.SetValue(KATALOG::K_MATNR, generated::Part(i));
        dbs.InsertRecord(KATALOG, position);
    }
    transaction.Commit();
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    RegisterDrivers();
    TTestServer server;
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    server.AddDatabase(config);
    TArvDbs dbs(config);
    dbs.Reconnect();
    dbs.CreateTables(*config.GetDataBaseDescription(), {KATALOG, NOTIZ});

    QSqlDatabase bare = QSqlDatabase::addDatabase("QMYSQL");
    bare.setHostName("127.0.0.1");
    bare.setPort(server.Port());
    bare.setDatabaseName(TMySqlSettings::Load(config).databaseName);
    bare.open(TTestServer::login.user, TTestServer::login.password);
    const int filling = RoundTripsOf(bare, [&] { FillAssemblies(dbs); });

    const auto readAssembly = [&](int index) {
        dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, generated::Assembly(index)}, {KATALOG::K_VER, ""}});
    };
    const auto readBare = [&] {
        QSqlQuery select(bare);
        select.setForwardOnly(true);
        select.prepare("select * from katalog where k_vari = ? and k_ver = ? order by k_vari,k_ver,k_lfdnr");
        select.addBindValue(generated::Assembly(0));
        select.addBindValue("");
        ReadBareRows(select);
    };
    // In turns, since the server is still busy with what was written.
    const auto compare = [&](const char* name) {
        std::vector<double> ours;
        std::vector<double> theirs;
        for (int round = 0; round < 10; ++round) {
            ours.push_back(Measure([&] { readAssembly(0); }));
            theirs.push_back(Measure(readBare));
        }
        PrintComparison(name, std::ranges::min(ours), std::ranges::min(theirs));
    };
    // Until it has freed a large block, the C library hands the records' memory back to the system after each
    // read, and that takes as long as the read. A viewer frees one with its first drawing.
    compare("Read 3,000 rows as records, in a new process");
    QByteArray(1280 * 800 * 4, 0).clear();
    compare("The same after a picture was freed");

    dbs.Reconnect();
    TArvRecord note;
    const QList<std::pair<const char*, std::function<void()>>> steps = {
        {"the assembly, bare", readBare},
        {"the assembly, first after the login", [&] { readAssembly(0); }},
        {"the assembly again", [&] { readAssembly(0); }},
        {"one of 40 rows", [&] { readAssembly(100); }},
        {"saving a note", [&] { dbs.InsertRecord(NOTIZ, note); }},
    };
    for (const auto& [name, step] : steps)
        std::printf("Round trips: %-40s %d\n", name, RoundTripsOf(bare, step));
    std::printf("Round trips: %-40s %.1f\n", "each row of an import", double(filling) / rowCount);
    return 0;
}
