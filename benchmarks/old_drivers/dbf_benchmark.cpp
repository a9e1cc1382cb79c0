// Reading a dBASE table of 100,000 rows, beside Python's dbfread.
#include "configuration/built_in_tables.h"
#include "measure.h"
#include "old_drivers/apollo_engine.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

// Fills a dBASE table with 100,000 rows through the engine, then reads it completely with that
// engine and with a Python script working in the same folder. The rows are committed before either
// reader starts, and Python has finished before the engine's runs begin, so the two do not
// compete. The script prints its best time of three in milliseconds, which is taken from its
// output.
static const char* const readInPython = R"(
import time
from dbfread import DBF
best = 1e9
for run in range(3):
    start = time.perf_counter()
    for row in DBF('KATALOG.DBF', encoding='cp1252'):
        pass
    best = min(best, time.perf_counter() - start)
print(best * 1000)
)";

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    TApolloFolders{folder.path(), folder.path()}.Write(config);
    TArvDbsDataBaseApollo engine(config);
    engine.Connect({}, false);
    engine.CreateTable(*config.GetDataBaseDescription()->FindTable(KATALOG), nullptr);
    engine.StartTransaction();
    TArvRecord row;
    // Row 4,321 gets "Baugruppe 321" and "2". The pair is different for each row: 2,000 groups of
    // 50 rows. One record serves for all, since each pass sets the same three fields again.
    for (int i = 0; i < 100'000; ++i) {
        row.SetValue(KATALOG::K_VARI, "Baugruppe " + QString::number(i % 2000));
        row.SetValue(KATALOG::K_LFDNR, QString::number(i / 2000));
        row.SetValue(KATALOG::K_MATNR, "Gehäuse " + QString::number(i));
        engine.InsertRecord(KATALOG, row);
    }
    engine.Commit();

    // Each row is turned into a record, as dbfread does too, rather than just passed over.
    const auto read = [&] {
        for (TArvDbsQuery query = engine.OpenTable(KATALOG, {}, 0); !query.Eof(); query.Next())
            row = query.ReadQueryRecord();
    };
    // Runs before each timed read and outside the timer, so each one starts on a new connection.
    const auto reopen = [&] {
        engine.Disconnect();
        engine.Connect({}, false);
    };
    QProcess python;
    python.setWorkingDirectory(folder.path());
    python.start("/usr/bin/python3", {"-c", QString::fromLatin1(readInPython)});
    // -1 waits without a limit; the default would give up after 30 seconds.
    python.waitForFinished(-1);
    PrintComparison("100,000 rows, dbfread", Measure(read, reopen),
                    python.readAllStandardOutput().toDouble());
}
