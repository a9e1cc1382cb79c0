// Loading, pricing and saving a basket of 1,000 items, beside reading and writing the same rows with bare
// prepared statements. And whether 10,000 baskets make the next one slower.
#include "foundation/text/encodings.h"
#include "measure.h"
#include "quotation/pricing/order_pricing.h"
#include "quotation/quotation_keys.h"
#include "support/test_database.h"
#include "support/test_quotation.h"

#include <QApplication>
#include <QSqlDatabase>
#include <QSqlQuery>
#include <QSqlRecord>

namespace {

// Saves a basket through the order classes and times that beside a plain read and rewrite of the
// orderitem rows in the same SQLite file. main fills a catalogue with materials and prices,
// creates a basket, adds the items and stores them; both timed functions work on these stored
// rows, so that first save has to come before them. Afterwards CreateBasket is timed twice, with
// 10,000 order rows inserted in between.
constexpr int itemCount = 1000;

QString Material(int index) { return "P-" + QString::number(index); }

void FillCatalogue(TTestDatabase& catalogue)
{
    // One transaction around all inserts spares a commit for each row.
    TArvTransaction transaction(catalogue.dbs);
    for (int i = 0; i < itemCount; ++i) {
        catalogue.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, Material(i)}, {MAT::M_VER, "A"}}));
        // The key repeats number and version of the material above, so that the two rows belong
        // together: P-7 costs 7.50.
        catalogue.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, Material(i)},
                                                       {PREISE::P_MVER, "A"},
                                                       {PREISE::P_WKZ, "EUR"},
                                                       {PREISE::P_IDKEY, "DE"},
                                                       {PREISE::P_PREIS, QString::number(i) + ".50"}}));
    }
    transaction.Commit();
    // Written for TOrderMode::Quote, the mode that main passes to Reprice.
    catalogue.config.Write(keys::KeysOf(TOrderMode::Quote).priceFields, {"PREISE.P_PREIS"});
    catalogue.config.Write(keys::KeysOf(TOrderMode::Quote).packSizeField, "MAT.M_BESTNR");
}

void AddItems(TArvDbs& dbs, TOrder& order)
{
    for (int i = 0; i < itemCount; ++i) {
        TBasketItem& item = order.Basket.AddNew(dbs);
        // Number and version are those of FillCatalogue, so that pricing finds a row for each
        // item.
        item.SetFieldText(ORDERITEM::OI_MATNR, Material(i));
        item.SetFieldText(ORDERITEM::OI_MVER, "A");
        item.SetDetail("MAT.M_TEXTNR", "Part number " + QString::number(i));
        item.QuoteCalc.SetIncluded(true);
        item.QuoteCalc.SetEnteredQuantity(2);
    }
}

// The same rows: read, and written anew in one transaction.
void CopyBareRows(QSqlDatabase& bare)
{
    QSqlQuery select(bare);
    select.setForwardOnly(true);
    select.exec("select * from orderitem order by oi_oid, oi_lfdnr");
    // Taken from the result, so that the insert below gets as many placeholders as the table has
    // columns.
    const int columnCount = select.record().count();
    std::vector<QVariantList> rows;
    while (select.next()) {
        QVariantList& row = rows.emplace_back();
        for (int i = 0; i < columnCount; ++i)
            row += select.value(i);
    }
    // Ends the select, so that it has no cursor open on the table while its rows are replaced.
    select.finish();
    bare.transaction();
    QSqlQuery(bare).exec("delete from orderitem");
    QSqlQuery insert(bare);
    // Names no columns, and so relies on the values being in the table's own order, as "select *"
    // gives them.
    insert.prepare("insert into orderitem values (" + QStringList(columnCount, "?").join(u',') + ")");
    for (const QVariantList& row : rows) {
        for (const QVariant& value : row)
            insert.addBindValue(value);
        // After exec, addBindValue starts at the first placeholder again, so one prepared
        // statement serves for all rows.
        insert.exec();
    }
    bare.commit();
}

}  // namespace

int main(int argc, char** argv)
{
    // Has to be set before QApplication is constructed, which chooses its platform then. Offscreen
    // needs no display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    // As a viewer does with its first drawing; until then, the C library hands freed rows back to the system.
    QByteArray(1280 * 800 * 4, 0).clear();
    TTestDatabase catalogue;
    FillCatalogue(catalogue);
    TTestQuotation quotation(&catalogue.config);
    const TOrderPricing pricing(catalogue.dbs, quotation.config);
    const QString id = CreateBasket(quotation.dbs);
    TOrder order;
    order.LoadById(quotation.dbs, id);
    AddItems(quotation.dbs, order);
    // loadAndSave loads the basket by its id and asks for items 0 to 999, so they must be stored
    // by now.
    order.UpdateInDataBase(quotation.dbs);

    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
    bare.setDatabaseName(quotation.folder.filePath("Data/KATALOG.adt"));
    bare.open();
    // Lives outside the function, to go on from run to run: prices are 1 in the first, 2 in the
    // second.
    double factor = 1;
    const auto loadAndSave = [&] {
        TOrder loaded;
        loaded.LoadById(quotation.dbs, id);
        // Comes before SetPrice, so that the factor is the price that remains.
        pricing.Reprice(loaded, TOrderMode::Quote);
        for (int i = 0; i < itemCount; ++i)  // every item has another price than before
            loaded.Basket.GetItem(i).QuoteCalc.SetPrice(factor);
        ++factor;
        loaded.UpdateInDataBase(quotation.dbs);
    };
    Compare("Load, price and save 1,000 items", loadAndSave, [&] { CopyBareRows(bare); });

    const double few = Measure([&] { CreateBasket(quotation.dbs); });
    TArvTransaction transaction(quotation.dbs);
    // A complete row as a pattern: the loop changes only its two ids, to B0 and 100, B1 and 101,
    // up to B9999 and 10099.
    TArvRecord row = *quotation.dbs.ReadRecord(ORDERTAB, {{ORDERTAB::O_ID, id}});
    for (int i = 0; i < 10'000; ++i) {
        row.SetValue(ORDERTAB::O_ID, "B" + QString::number(i));
        row.SetValue(ORDERTAB::O_DISPID, QString::number(i + 100));
        quotation.dbs.InsertRecord(ORDERTAB, row);
    }
    // The rows are committed before CreateBasket is timed again.
    transaction.Commit();
    std::printf("A new basket beside 10: %.2f ms, beside 10,000: %.2f ms\n", few,
                Measure([&] { CreateBasket(quotation.dbs); }));
    return 0;
}
