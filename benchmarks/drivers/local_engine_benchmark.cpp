// The local engine, beside the same SQL with bare prepared statements.
#include "drivers/drivers.h"
#include "drivers/generated_catalogue.h"
#include "measure.h"
#include "sql/driver_registry.h"

#include <QCoreApplication>
#include <QSqlDatabase>
#include <QSqlQuery>
#include <QSqlRecord>
#include <QTemporaryDir>

// The engine fills a database, then a plain Qt connection opens the same file, and both run the
// same reads. Each ReadAll returns the total length of the texts it read; our side adds it to
// length and the bare side subtracts it. The sum ends at zero when both have read equally much,
// and the exit code tells so.
constexpr int rowCount = 100'000;

// A query's rows, and what is read from them, so that nothing is left out.
static qsizetype ReadAll(TArvDbsQuery query)
{
    qsizetype length = 0;
    // The query already stands on its first row, so Eof is asked before the first Next; an empty
    // result gives 0.
    for (; !query.Eof(); query.Next())
        for (int i = 0; i < query.Columns().size(); ++i)
            length += query.ReadQueryFieldByIndex(i).size();
    return length;
}

// The values go to the placeholders by position. The statement has to be prepared by the caller
// and can be used again afterwards, since finish releases its result.
static qsizetype ReadAll(QSqlQuery& query, const QStringList& values)
{
    for (int i = 0; i < values.size(); ++i)
        query.bindValue(i, values[i]);
    query.exec();
    qsizetype length = 0;
    const int columnCount = query.record().count();
    while (query.next())
        for (int i = 0; i < columnCount; ++i)
            length += query.value(i).toString().size();
    query.finish();
    return length;
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    // Has to come before FindDriver, which looks for the driver by its name.
    RegisterDrivers();
    const auto engine = FindDriver("ADSTABLE")->create(config);
    engine->Connect({}, false);
    generated::FillCatalogue(*engine, *config.GetDataBaseDescription());

    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
    // The file that the engine has just filled, in the folder of the project.
    bare.setDatabaseName(folder.filePath("Data/KATALOG.adt"));
    bare.open();

    qsizetype length = 0;
    Compare(
        "Read a row by its key, 100,000 times",
        [&] {
            // Steps of seven keep successive reads from asking for neighbouring rows, and still
            // reach each of the 100,000 parts once.
            for (int i = 0; i < rowCount; ++i)
                length += ReadAll(engine->OpenQuery(
                    MAT, {{MAT::M_MATNR, generated::Part(i * 7 % generated::partCount)}, {MAT::M_VER, ""}},
                    {}));
        },
        [&] {
            // Prepared once in a run and then only bound anew, while our side opens a query for
            // each key.
            QSqlQuery select(bare);
            select.setForwardOnly(true);
            select.prepare("select * from mat where m_matnr = ? and m_ver = ?");
            for (int i = 0; i < rowCount; ++i)
                length -= ReadAll(select, {generated::Part(i * 7 % generated::partCount), ""});
        });

    Compare(
        "Read an assembly of 3,000 rows",
        [&] {
            length += ReadAll(engine->OpenQuery(
                KATALOG, {{KATALOG::K_VARI, generated::Assembly(0)}, {KATALOG::K_VER, ""}}, {}));
        },
        [&] {
            QSqlQuery select(bare);
            select.setForwardOnly(true);
            // Sorted by the key columns, although the sum of lengths doesn't depend on the order.
            select.prepare(
                "select * from katalog where k_vari = ? and k_ver = ? order by k_vari,k_ver,k_lfdnr");
            length -= ReadAll(select, {generated::Assembly(0), ""});
        });
    return length == 0 ? 0 : 1;  // both have read the same
}
