// A download beside bare libcurl, and an update of many rows beside inserting them with a bare prepared
// statement.
#include "configuration/built_in_tables.h"
#include "database/transfer/table_files.h"
#include "drivers/drivers.h"
#include "exchange/web_copy.h"
#include "foundation/files/file_tools.h"
#include "interface/style/application.h"
#include "measure.h"
#include "support/test_web_server.h"
#include "updates/table_import.h"
#include "updates/update_database.h"

#include <QSqlDatabase>
#include <QSqlQuery>
#include <curl/curl.h>
#include <sys/resource.h>

// Times an import of table files beside bare inserts, and a download from a local web server
// beside bare libcurl. RowOf supplies both sides of the import with the same values, once by way
// of XML files and once directly. The import runs first, so the peak of memory printed after the
// download covers both.
static constexpr int rowCount = 100'000;
static constexpr qint64 megabyte = 1024 * 1024;
// The order is that of the values in RowOf, as the loops pair them by index. The bare insert has
// one placeholder for each of these eight.
static const QStringList fields = {KATALOG::K_VARI,  KATALOG::K_VER,  KATALOG::K_LFDNR, KATALOG::K_POS,
                                   KATALOG::K_MATNR, KATALOG::K_MVER, KATALOG::K_MENGE, KATALOG::T_STAMP};

// A hundred rows share one K_VARI. Row 12345 gets K_VARI 1000123, position 45, the number 46 in
// five digits and the material 4711-12345.
static QStringList RowOf(int number)
{
    return {QString::number(1'000'000 + number / 100),
            "A",
            FormatFiveDigits(number % 100 + 1),
            QString::number(number % 100),
            "4711-" + QString::number(number),
            "A",
            "1",
            "5E700000"};
}

static void MeasureDownload()
{
    const TTestWebServer server;
    const QTemporaryDir folder;
    {
        // The block ends the file's life, so all is written before a download begins.
        QFile file(server.folder.filePath("update.zip"));
        file.open(QFile::WriteOnly);
        // Written in pieces of a megabyte, so that preparing the file doesn't itself raise the
        // peak of memory printed below. The bytes repeat after 256 pieces.
        for (int i = 0; i < 500; ++i)
            file.write(QByteArray(megabyte, char(i)));
    }
    const QString url = QString("http://127.0.0.1:%1/update.zip").arg(server.port);
    Compare(
        "download of 500 MB",
        [&] {
            TNqWebCopy copy;
            copy.Items.push_back({.URL = url,
                                  .TargetDir = folder.path(),
                                  .HttpUserID = server.user,
                                  .HttpPass = server.password});
            copy.Execute();
        },
        [&] {
            // Without a write function of its own, libcurl writes to the FILE given as
            // CURLOPT_WRITEDATA.
            FILE* file = std::fopen(QFile::encodeName(folder.filePath("bare.zip")).constData(), "wb");
            CURL* curl = curl_easy_init();
            // libcurl copies the texts it is given, so these temporary ones may end with the line.
            curl_easy_setopt(curl, CURLOPT_URL, url.toUtf8().constData());
            curl_easy_setopt(curl, CURLOPT_USERNAME, server.user.toUtf8().constData());
            curl_easy_setopt(curl, CURLOPT_PASSWORD, server.password.toUtf8().constData());
            curl_easy_setopt(curl, CURLOPT_WRITEDATA, file);
            curl_easy_perform(curl);
            curl_easy_cleanup(curl);
            // Writes out what is still buffered, and so belongs to the measured time.
            std::fclose(file);
        });
    // Linux gives the peak in kilobytes, hence the division. It is that of the whole process and
    // never falls, so the bare download has its part in it too.
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%-44s %9ld MB\n", "most memory so far", usage.ru_maxrss / 1024);
}

// Writes an index that names one part file, and then that file with an element for each row and an
// attribute for each field. The name in the index has to be that of the part.
static void WriteUpdate(const QString& folder)
{
    TTableFileWriter index(TableIndexFile(folder, KATALOG));
    index.StartElement("File");
    index.AddAttribute("Name", "KATALOG1.XML");
    index.EndElement();
    index.Commit();
    TTableFileWriter part(folder + "/KATALOG1.XML");
    for (int i = 0; i < rowCount; ++i) {
        const QStringList values = RowOf(i);
        part.StartElement("Record");
        for (int field = 0; field < fields.size(); ++field)
            part.AddAttribute(fields[field], values[field]);
        part.EndElement();
    }
    part.Commit();
}

static void MeasureImport()
{
    const QTemporaryDir folder;
    // Done before the clock starts: reading the files counts, writing them doesn't.
    WriteUpdate(folder.path());
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    TArvDbs dbs(config);
    dbs.CreateDataBase(41);
    dbs.SetConnected(true);
    dbs.ImportMode = true;
    // The second function empties the table, so that the rows of one run don't meet those of
    // another.
    const double ours = Measure(
        [&] {
            // The import works inside this transaction, and its commit is timed, as it is on the
            // bare side.
            TArvTransaction transaction(dbs, {KATALOG});
            UpdateFileImport(dbs, KATALOG, folder.path(), {.isSeparate = true});
            transaction.Commit();
        },
        [&] { dbs.EmptyTable(KATALOG); });

    // The same table with the same indexes
    QFile::copy(folder.filePath("Data/KATALOG.adt"), folder.filePath("bare.db"));
    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
    // A copy under another name, so the bare connection doesn't touch the database that dbs still
    // has open.
    bare.setDatabaseName(folder.filePath("bare.db"));
    bare.open();
    const double bareTime = Measure(
        [&] {
            bare.transaction();
            QSqlQuery insert(bare);
            insert.prepare("insert into katalog (" + fields.join(u',') + ") values (?, ?, ?, ?, ?, ?, ?, ?)");
            for (int i = 0; i < rowCount; ++i) {
                const QStringList values = RowOf(i);
                // Binding by index replaces the values of the row before, so the statement is
                // prepared only once.
                for (int field = 0; field < fields.size(); ++field)
                    insert.bindValue(field, values[field]);
                insert.exec();
            }
            bare.commit();
        },
        [&] { QSqlQuery("delete from katalog", bare); });
    PrintComparison("update of 100,000 rows", ours, bareTime);
}

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);
    RegisterDrivers();
    MeasureImport();
    MeasureDownload();
}
