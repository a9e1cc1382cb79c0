// The catalogue database as windows use it, beside the same SQL with bare prepared statements.
#include "database/database_keys.h"
#include "drivers/bare_rows.h"
#include "drivers/open_catalogue.h"
#include "measure.h"

#include <QCoreApplication>
#include <QSqlQuery>

// Compares writing, reading an assembly and reading texts through TArvDbs with the same statements
// on a plain Qt connection. All steps share one open catalogue and run in order. The last step
// attaches an update database to it and reads the texts again, so it comes after those that need
// the catalogue without one.
constexpr int nodeCount = 100'000;

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TOpenCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    QSqlDatabase& bare = catalogue.bare;

    std::vector<TArvRecord> nodes;
    // The records are made beforehand, so that only writing is timed. Each value is the field's
    // name and the row number, which keeps the rows distinct.
    for (int i = 0; i < nodeCount; ++i) {
        TArvRecord& node = nodes.emplace_back();
        for (const TArvDataBaseField& field :
             catalogue.config.GetDataBaseDescription()->FindTable(STRUKT)->fields)
            node.SetValue(field.Name(), field.Name() + QString::number(i));
    }
    Compare(
        "Write 100,000 rows in one transaction",
        [&] {
            // Emptying belongs to the same transaction as the inserts, so a repeated run begins
            // with no rows and meets no keys of the run before.
            TArvTransaction transaction(dbs);
            dbs.EmptyTable(STRUKT);
            for (const TArvRecord& node : nodes)
                dbs.InsertRecord(STRUKT, node);
            transaction.Commit();
        },
        [&] {
            bare.transaction();
            bare.exec("delete from strukt");
            QSqlQuery insert(bare);
            // One placeholder for each column of the table. The values are bound by position, so
            // the fields of a record have to come in the order of the columns.
            insert.prepare("insert into strukt values (?,?,?,?,?,?,?,?,?,?,?)");
            for (const TArvRecord& node : nodes) {
                for (int i = 0; i < node.FieldCount(); ++i)
                    insert.bindValue(i, node.GetField(i).value);
                insert.exec();
            }
            bare.commit();
        });

    Compare(
        "Read an assembly of 3,000 rows as records",
        [&] {
            dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, generated::Assembly(0)}, {KATALOG::K_VER, ""}});
        },
        [&] {
            QSqlQuery select(bare);
            // Lets Qt pass over the rows once without keeping those already read.
            select.setForwardOnly(true);
            select.prepare(
                "select * from katalog where k_vari = ? and k_ver = ? order by k_vari,k_ver,k_lfdnr");
            select.addBindValue(generated::Assembly(0));
            select.addBindValue("");
            ReadBareRows(select);
        });

    // Asks once for each part; the generated texts carry the part number as their text number.
    const auto readTexts = [&] {
        for (int i = 0; i < generated::partCount; ++i)
            dbs.GetText("MAT.M_TEXTNR", "DE", generated::Part(i));
    };
    Compare("Read the text of a part, 100,000 times", readTexts, [&] {
        QSqlQuery select(bare);
        select.setForwardOnly(true);
        select.prepare("select s_benenn from sprache where s_feld = ? and s_textnr = ? and s_sprach = ?");
        for (int i = 0; i < generated::partCount; ++i) {
            select.bindValue(0, "MAT.M_TEXTNR");
            select.bindValue(1, generated::Part(i));
            select.bindValue(2, "DE");
            select.exec();
            // A query stands before its first row after exec, so value needs this step.
            select.next();
            const QString text = select.value(0).toString();
            // Releases the result, so that the prepared statement can be bound and run again.
            select.finish();
        }
    });

    const QTemporaryDir updateFolder;
    TArvConfig update;
    update.OpenProjectFile(updateFolder.filePath("Arv.nqk"));
    // The update has a folder and a database of its own, created with the data version of the
    // catalogue.
    TArvDbs(update).CreateDataBase(catalogue.config.GetDataVersion());
    catalogue.config.Write(keys::UpdateIsNew, false);
    const auto readWith = [&](TArvConfig* config) {
        // The pointer is captured by value because the parameter is gone when readWith returns; a
        // reference to it would dangle. Attaching happens within each run and is part of its time.
        return [&, config] {
            dbs.AttachUpdateDataBase(config);
            readTexts();
        };
    };
    Compare("The same with an update, and without", readWith(&update), readWith(nullptr));
    return 0;
}
