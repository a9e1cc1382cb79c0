// Table XML, beside a bare QXmlStreamReader with prepared statements; and reading a table in small blocks.
#include "database/transfer/table_xml.h"
#include "drivers/open_catalogue.h"
#include "measure.h"
#include "sql/block_reader.h"

#include <QCoreApplication>
#include <QSqlQuery>
#include <QXmlStreamReader>
#include <malloc.h>

// Times the import of a table from XML beside a bare stream reader that feeds one prepared insert,
// then shows the memory in use during an import and compares small read blocks with large ones.
// Both imports read the same exported files into the same table, through separate connections. The
// export has to run first, because it fills the file list for the bare side.
static void ImportBare(QSqlDatabase& bare, const QStringList& parts, int fieldCount)
{
    bare.transaction();
    bare.exec("delete from mat");
    QSqlQuery insert(bare);
    // Three fields give "insert into mat values (?,?,?)". No columns are named, so the values must
    // come in the table's own order.
    insert.prepare("insert into mat values (" + QStringList(fieldCount, "?").join(u',') + ")");
    for (const QString& part : parts) {
        QFile file(part);
        file.open(QFile::ReadOnly);
        for (QXmlStreamReader reader(&file); !reader.atEnd();) {
            if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != u"Record")
                continue;
            int position = 0;
            // Binding goes by position, so each Record needs its attributes complete and in column
            // order. A place left unbound would keep the value of the Record before.
            for (const QXmlStreamAttribute& attribute : reader.attributes())
                insert.bindValue(position++, attribute.value().toString());
            insert.exec();
        }
    }
    bare.commit();
}

static void ShowMemory(TArvDbs& dbs, const QString& folder)
{
    const auto progress = [](int current, int total, const QString&) {
        // Reports with another total are passed over; of the rest, one in 25,000 prints a line.
        if (total == generated::partCount && current % 25'000 == 0)
            std::printf("  memory in use at row %6d: %5.1f MB\n", current,
                        double(mallinfo2().uordblks) / 1e6);
        return true;
    };
    ImportTableFromXml(dbs, MAT, folder, {.progress = progress});
}

static void ReadInBlocks(TArvDbs& dbs, int blockSize)
{
    TArvDbsBlockReader reader;
    reader.SetBlockSize(blockSize);
    reader.Open(dbs, SPRACHE);
    // The body is empty because fetching the rows is the whole work.
    for (TArvRecord row; reader.ReadNext(row);) {
    }
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TOpenCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    QSqlDatabase& bare = catalogue.bare;
    const QString folder = catalogue.folder.path();
    dbs.ImportMode = true;
    // SQLite takes a negative size as KiB, so the bare connection gets 64 MiB of page cache.
    bare.exec("pragma cache_size = -65536");

    QStringList files;
    ExportTableToXml(dbs, MAT, folder, {.files = &files});
    const int fieldCount = int(dbs.GetDataBase().GetColumns(MAT).size());
    Compare(
        "Import 100,000 parts", [&] { ImportTableFromXml(dbs, MAT, folder); },
        [&] { ImportBare(bare, files, fieldCount); });
    ShowMemory(dbs, folder);
    // Blocks of 100 need about 4,000 reads for 400,000 rows; a block of 1,000,000 holds them all.
    Compare(
        "400,000 texts in blocks of 100, and at once", [&] { ReadInBlocks(dbs, 100); },
        [&] { ReadInBlocks(dbs, 1'000'000); });
    return 0;
}
