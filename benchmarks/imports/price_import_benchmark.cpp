// Prices from a text file and from a workbook, into an empty table and over other prices, beside reading the
// same rows with nothing of ours and storing them with a bare prepared statement.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "drivers/drivers.h"
#include "foundation/files/file_tools.h"
#include "frame/arv_form.h"
#include "imports/imports_keys.h"
#include "imports/mapping/system_fields.h"
#include "imports/prices/price_import.h"
#include "interface/style/application.h"
#include "measure.h"

#include <QProcess>
#include <QSqlDatabase>
#include <QSqlQuery>
#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <sys/resource.h>

// Times the price import from a text file and from a workbook beside a bare reader with one
// prepared statement. Both sides write to the same price table through separate connections, so a
// prepare step sets its state before the timed work. main first writes the files, maps the columns
// to system fields and creates the materials that the prices belong to. The run needs unzip, and
// Python with openpyxl.
static constexpr int rowCount = 200'000;

static QStringList RowOf(int number, const QString& cents)
{
    // Number 7 with cents 50 gives 4110-7, A, EUR, 7.50, DE. The bare insert and the column
    // mapping in main depend on this order.
    return {"4110-" + QString::number(number), "A", "EUR", QString::number(number) + u'.' + cents, "DE"};
}

// What a bare program has to do: it stores the rows that it is handed.
static void InsertBare(QSqlDatabase& bare, const std::function<void(QSqlQuery& insert)>& insertRows)
{
    // One transaction around all rows; otherwise SQLite would commit after each insert.
    bare.transaction();
    QSqlQuery insert(bare);
    // The five places take the cells of RowOf in order, so the country goes into p_idkey. A price
    // that is already there gets the new value instead of failing, which the runs over a filled
    // table need.
    insert.prepare("insert into preise (t_stamp, p_matnr, p_mver, p_wkz, p_preis, p_idkey) "
                   "values ('', ?, ?, ?, ?, ?) on conflict do update set p_preis = excluded.p_preis");
    insertRows(insert);
    bare.commit();
}

static void InsertRow(QSqlQuery& insert, const QStringList& cells)
{
    for (int i = 0; i < cells.size(); ++i)
        insert.bindValue(i, cells[i]);
    insert.exec();
}

static void ReadBareText(QSqlQuery& insert, const QString& fileName)
{
    QFile file(fileName);
    file.open(QFile::ReadOnly);
    // Skips the heading line that WriteFiles puts first.
    file.readLine();
    while (!file.atEnd())
        InsertRow(insert, QString::fromLatin1(file.readLine()).trimmed().split(u'\t'));
}

static void ReadBareSheet(QSqlQuery& insert, const QString& fileName, const QString& folder)
{
    // Unpacking is part of the timed work. The option o overwrites the sheet of an earlier run
    // without asking, which would otherwise stop the program.
    QProcess::execute("unzip", {"-qo", fileName, "xl/worksheets/sheet1.xml", "-d", folder});
    QFile file(folder + "/xl/worksheets/sheet1.xml");
    file.open(QFile::ReadOnly);
    QStringList cells;
    for (QXmlStreamReader xml(&file); !xml.atEnd();) {
        xml.readNext();
        // Takes text from the sheet itself and not from a table of shared strings, so the workbook
        // has to hold its text inline.
        if (xml.isStartElement() && (xml.name() == u"v" || xml.name() == u"t"))
            cells += xml.readElementText();
        else if (xml.isEndElement() && xml.name() == u"row")
            InsertRow(insert, std::exchange(cells, {}));
    }
}

static void WriteFiles(const QTemporaryDir& folder)
{
    // The same keys with other cents: 7.50 in one file is 7.75 in the other, so each price
    // differs.
    for (const QStringList& file : {QStringList{"prices.txt", "50"}, {"raised.txt", "75"}}) {
        QByteArray text = "1\t2\t3\t4\t5\n";
        for (int i = 0; i < rowCount; ++i)
            text += RowOf(i, file[1]).join(u'\t').toLatin1() + '\n';
        WriteTextToFile(folder.filePath(file[0]), text);
    }
    // Runs after the loop because the script reads prices.txt. It stores the fourth cell as a
    // number and the others as text.
    QProcess::execute("/usr/bin/python3", {"-c", R"(
import sys, openpyxl
book = openpyxl.Workbook(write_only=True)
sheet = book.create_sheet()
for line in open(sys.argv[1] + "/prices.txt"):
    cells = line.rstrip("\n").split("\t")
    sheet.append(cells[:3] + [float(cells[3])] + cells[4:])
book.save(sys.argv[1] + "/prices.xlsx")
)",
                                           folder.path()});
}

int main(int argc, char** argv)
{
    TNqApplication application(argc, argv);
    RegisterDrivers();
    const QTemporaryDir folder;
    WriteFiles(folder);
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    int column = 0;
    // The place in this list is the column in the file: the material is Feld0 and the country
    // Feld4.
    for (const QString& role : {SystemField::Material, SystemField::MaterialVersion, SystemField::Currency,
                                SystemField::Price, SystemField::Country})
        config.WriteStringList(
            QString(keys::PriceImportMapping + "\\Felder\\Feld%1\\SystemFelder").arg(column++), {role});
    TArvDbs dbs(config);
    dbs.CreateDataBase(41);
    dbs.SetConnected(true);
    TArvForm form({.config = &config, .dbs = &dbs}, nullptr);
    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
    bare.setDatabaseName(folder.filePath("Data/BEST_H.adt"));
    bare.open();

    const auto measure = [&](const char* name, const QString& fileName, const auto& readBare,
                             const std::function<void()>& prepare) {
        // Kept in a variable so that our import is finished before the bare one starts. As two
        // arguments of one call they could run in either order, and both change the same table.
        const double ours = Measure([&] { RunPriceImport(form, {fileName}, {}); }, prepare);
        PrintComparison(name, ours, Measure([&] { InsertBare(bare, readBare); }, prepare));
    };
    const auto empty = [&] { dbs.EmptyTable(PREISE); };
    const QString text = folder.filePath("prices.txt");
    const auto readText = [&](QSqlQuery& insert) { ReadBareText(insert, text); };
    // Fills the prices once so that the next statement can take the materials from them. The first
    // measurement empties the table again.
    InsertBare(bare, readText);
    bare.exec("insert into mat (t_stamp, m_matnr, m_ver) select '', p_matnr, p_mver from preise");
    measure("200,000 prices from a text file", text, readText, empty);
    // Nothing is prepared, so the rows of the measurement before are still there with equal
    // prices.
    measure("The same again", text, readText, [] {});
    // Puts the raised prices in before each run, so the import has to change 7.75 back to 7.50 and
    // so on.
    measure("Over others", text, readText, [&] {
        InsertBare(bare, [&](QSqlQuery& insert) { ReadBareText(insert, folder.filePath("raised.txt")); });
    });
    const QString workbook = folder.filePath("prices.xlsx");
    measure(
        "200,000 prices from a workbook", workbook,
        [&](QSqlQuery& insert) { ReadBareSheet(insert, workbook, folder.path()); }, empty);
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives the peak in KiB. It covers this whole process, both sides together, but not the
    // programs it started.
    std::printf("most memory %42ld MB\n", usage.ru_maxrss / 1024);
}
