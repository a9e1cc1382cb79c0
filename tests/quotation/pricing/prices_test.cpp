/*
 * Checks how the items of an order get their prices, discounts, limits and taxes, and how these
 * survive changes of currency, pack size, catalogue and price list. Most tests load a basket into
 * a TOrder, let a TOrderPricing reprice or convert it against a catalogue, and read the outcome
 * from the QuoteCalc or OrderCalc of an item. The basket changes in memory only, unless a test
 * stores it. One catalogue and one quotation database are shared between tests; those that change
 * part or price records build their own. The last test formats prices and captions without an
 * order.
 */
#include "configuration/config_keys.h"
#include "quotation/pricing/discounts.h"
#include "quotation/pricing/order_pricing.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "support/test_database.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"

#include <QComboBox>

using enum TOrderMode;

// Columns that the standard description of the parts table doesn't have; TPricedCatalogue adds
// them and points the settings of both modes at them.
static const QString packField = "M_PACK";
static const QString categoryField = "M_CATEGORY";

// A catalogue with the parts of the test baskets: the ring for 64.50 in packs of 4, the washer for 2.10 in
// packs of 3.
struct TPricedCatalogue : TTestDatabase
{
    // The description has to be written before the table is created, since CreateTables reads it
    // back from the configuration. Otherwise the columns for pack size and category would be
    // missing when the parts are inserted.
    TPricedCatalogue()
    {
        TArvDataBaseDescription description = config.BuildDataBaseDescription();
        description.AddField(MAT, {packField, 5});
        description.AddField(MAT, {categoryField, 10});
        config.WriteDataBaseDescription(description);
        dbs.CreateTables(*config.GetDataBaseDescription(), {MAT});
        const auto add = [this](const QString& material, const QString& price, const QString& pack,
                                const QString& category) {
            dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, material},
                                              {MAT::M_VER, "A"},
                                              {packField, pack},
                                              {categoryField, category}}));
            dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, material},
                                                 {PREISE::P_MVER, "A"},
                                                 {PREISE::P_WKZ, "EUR"},
                                                 {PREISE::P_IDKEY, "DE"},
                                                 {PREISE::P_PREIS, price}}));
        };
        add("4110-0030", "64.50", "4", "WEAR");
        // The currency stands in the price text itself, so the number has to be taken out of it:
        // the washer costs 2.1.
        add("4110-0040", "EUR 2.10", "3", "NORM");  // as old price lists have it
        for (const TOrderMode mode : {Quote, Order}) {
            config.Write(keys::KeysOf(mode).priceFields, {"PREISE.P_PREIS"});
            config.Write(keys::KeysOf(mode).packSizeField, "MAT." + packField);
            config.Write(keys::KeysOf(mode).categoryField, "MAT." + categoryField);
        }
    }
};

class TPricesTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TPricedCatalogue> m_catalogue;
    // Built with the address of the catalogue's configuration. Declared after the catalogue, it is
    // destroyed before it, and the two must stay in this order.
    std::unique_ptr<TTestQuotation> m_quotation;

private slots:
    void initTestCase()
    {
        // Built once for the whole class, so settings that a test writes here are still there for
        // the tests after it.
        m_catalogue = std::make_unique<TPricedCatalogue>();
        m_quotation = std::make_unique<TTestQuotation>(&m_catalogue->config);
    }

    void ItemsAreCalculated_data()
    {
        // The strings are read by position. Discount and limit may be left out at the end of a row
        // and are then set as empty texts.
        QTest::addColumn<QStringList>("given");  // pack size, quantity, price of a piece, discount, limit
        QTest::addColumn<bool>("roundsToPackages");
        QTest::addColumn<bool>("isInItemPrice");
        QTest::addColumn<QString>("changed");
        QTest::addColumn<QStringList>("result");  // quantity, packages, price
        const auto add = [](const char* name, const QStringList& given, bool rounds, bool isInItemPrice,
                            const QString& changed, const QStringList& result) {
            QTest::newRow(name) << given << rounds << isInItemPrice << changed << result;
        };
        // 10 pieces in packs of 3 need 4 packages, so 12 pieces are charged: 12 * 2 = 24.
        add("whole packages", {"3", "10", "2"}, true, false, {}, {"12", "4", "24"});
        // Without rounding the quantity stays 10, and 10 / 4 leaves a broken number of 2.5
        // packages.
        add("parts of packages", {"4", "10", "2"}, false, false, {}, {"10", "2.5", "20"});
        // A pack size of 0 counts as 1. It must not become a divisor.
        add("no pack size", {"0", "10", "2"}, true, false, {}, {"10", "10", "20"});
        add("discount", {"1", "2", "100", "-10"}, false, false, {}, {"2", "2", "180"});
        add("surcharge", {"1", "2", "100", "5"}, false, false, {}, {"2", "2", "210"});
        // The limit is compared with the price of the position before the discount: 2 * 100 = 200
        // doesn't reach 500. The next row shows that an equal amount isn't enough either; it has
        // to be exceeded.
        add("below the limit", {"1", "2", "100", "-10", "500"}, false, false, {}, {"2", "2", "200"});
        add("at the limit", {"1", "2", "100", "-10", "200"}, false, false, {}, {"2", "2", "200"});
        // With this type the item price is taken to contain the discount already, so the position
        // must not subtract it a second time: 2 * 100 stays 200.
        add("discount in the item", {"1", "2", "100", "-10"}, false, true, {}, {"2", "2", "200"});
        // The changed field leads and the others follow. Here 2 packages of 4 replace the entered
        // 10 pieces by 8; in the next row 80 for a package makes 20 a piece, and 10 pieces cost
        // 200.
        add("packages entered", {"4", "10", "2"}, false, false, "ORDERITEM.OI_OQUANTUOI", {"8", "2", "16"});
        add("package price entered", {"4", "10", "2"}, false, false, "ORDERITEM.OI_QUOIPRICE",
            {"10", "2", "200"});
        add("decimal comma", {"1", "2,5", "10"}, false, false, {}, {"2.5", "2.5", "25"});
    }
    void ItemsAreCalculated()
    {
        QFETCH(QStringList, given);
        QFETCH(bool, roundsToPackages);
        QFETCH(bool, isInItemPrice);
        QFETCH(QString, changed);
        for (const TOrderMode mode : {Quote, Order}) {
            TBasketItem item;
            item.InitEmpty(m_quotation->dbs);
            TBasketItemCalcData& values = item.Calc(mode);
            const TOrderItemFields& fields = FieldsOf(mode);
            item.SetFieldText(fields.packSize, given[0]);
            item.SetFieldText(fields.enteredQuantity, given[1]);
            item.SetFieldText(fields.itemPrice, given[2]);
            item.SetFieldText(fields.discount, given.value(3));
            item.SetFieldText(fields.limit, given.value(4));
            // Set for each row, but they count only where the changed field names them. In the
            // other rows the calculation has to overwrite them with what follows from quantity and
            // piece price.
            item.SetFieldText(fields.packageCount, "2");
            item.SetFieldText(fields.packagePrice, "80");
            values.SetIncluded(true);
            const TCalculationRules rules = {roundsToPackages, isInItemPrice ? TDiscountType::dtcItemPrice
                                                                             : TDiscountType::dtcPosPrice};
            values.Calculate(rules, changed);
            const QStringList result = {item.GetFieldText(fields.quantity),
                                        item.GetFieldText(fields.packageCount),
                                        item.GetFieldText(fields.price)};
            QTEST(result, "result");
            // An item that isn't included has the price 0 after the next calculation, whatever its
            // quantity and piece price are.
            values.SetIncluded(false);
            values.Calculate(rules);
            QCOMPARE(values.GetPrice(), 0);
        }
    }

    void ChargesBelongToTheQuote()
    {
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        // The parts of a charge may come in another order, and commas and points both serve as
        // decimal signs. A value runs from the first equals sign to the tab, which keeps Zoll=frei
        // whole. The last part is a charge without amount and tax and is dropped, so two remain.
        order.Charges.FromText("\t", "Description=Fracht\tAmount=100,00\tTax=19.00\tTax=0\tAmount=50\t"
                                     "Description=Zoll=frei\tDescription=halb");
        QCOMPARE(order.Charges.Count(), 2);
        QVERIFY(order.Charges.Contains("Zoll=frei"));
        // 150 from the items and 100 + 50 from the charges. Tax is 19 percent of 150 and of 100,
        // while the second charge has a rate of 0. The total of the order leaves the charges out
        // and stays at 150 + 28.5.
        QCOMPARE(order.NetSum(Quote), 150 + 150);
        QCOMPARE(order.TaxSum(Quote), 28.5 + 19);
        QCOMPARE(order.Total(Quote), 178.5 + 169);
        QCOMPARE(order.Total(Order), 178.5);

        for (int i = 0; i < 2; ++i)
            order.Basket.GetItem(i).QuoteCalc.SetPrice(5.30 * 0.95);  // shown as 5.04
        // The sum adds the prices as they are shown. 5.30 * 0.95 is 5.035, and two of these would
        // give 10.07, which doesn't match two lines of 5.04.
        QCOMPARE(order.Basket.Sum(Quote), 10.08);
    }

    void AConvertedChargeFindsBackAfterItWasStored()
    {
        TAdditionalCharges charges;
        charges.AddCharge("Fracht", 5000, 10);
        // 5000 / 161.37 is about 30.9847. If the text kept only cents, 30.98 * 161.37 would come
        // back as 4999.24, so the stored amount needs more digits than the shown one.
        for (const double factor : {1 / 161.37, 161.37}) {
            charges.Multiply(factor);
            charges.FromText("\t", charges.ToText("\t"));
        }
        QCOMPARE(charges.NetSum(), 5000);
    }

    void ItemsAndChargesAreTaxedTogether()
    {
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        order.Basket.GetItem(0).QuoteCalc.SetPrice(2.19);  // tax 0.4161
        order.Basket.GetItem(1).QuoteCalc.SetPrice(0);
        order.Charges.AddCharge("Fracht", 5.50, 19);  // tax 1.045
        order.Charges.AddCharge("Fracht", 100, 7);    // another rate
        // 107.69 is the net sum, 2.19 + 5.50 + 100; only the tax depends on the way of rounding.
        const auto compareSums = [&](double tax) {
            QCOMPARE(order.TaxSum(Quote), tax);
            QCOMPARE(order.Total(Quote), 107.69 + tax);
        };
        // Amounts with the same rate are added before rounding: 0.4161 + 1.045 = 1.4611 gives
        // 1.46. The 7 percent on 100 form a group of their own.
        compareSums(1.46 + 7);
        // Closing the quote must not change its sums, so the check is repeated with the same
        // values.
        order.MakeQuoteFinal();
        compareSums(1.46 + 7);
        // Without this detail each amount is rounded by itself, 0.4161 to 0.42 and 1.045 to 1.05,
        // one cent more than together.
        order.SetDetail(order_details::TaxRounding, {});  // as the customers of older quotes have them
        compareSums(0.42 + 1.05 + 7);
    }

    void PricesComeFromTheCatalogue_data()
    {
        QTest::addColumn<QString>("priceType");
        QTest::addColumn<QString>("discountType");
        QTest::addColumn<QString>("currency");
        QTest::addColumn<QStringList>("result");  // of a washer and its package, discount, tax of the quote
        // The list has 2.10 for the washer, in packs of 3. As a piece price this makes 6.3 for a
        // package; as a package price, in the next row, it makes 0.7 for a piece.
        QTest::newRow("piece") << "ptSingle"
                               << "dtcPosPrice"
                               << "EUR" << QStringList{"2.1", "6.3", "-15", "19"};
        QTest::newRow("package") << "ptPackage"
                                 << "dtcPosPrice"
                                 << "EUR" << QStringList{"0.7", "2.1", "-15", "19"};
        // The discount goes into the leading price, which is rounded: 2.10 * 0.85 = 1.785 becomes
        // 1.79, and the package costs 3 * 1.79 = 5.37. If the package leads, it gets the 1.79 and
        // the piece the unrounded third.
        QTest::newRow("in the item") << "ptSingle"
                                     << "dtcItemPrice"
                                     << "EUR" << QStringList{"1.79", "5.37", "-15", "19"};
        QTest::newRow("in the package") << "ptPackage"
                                        << "dtcItemPrice"
                                        << "EUR" << QStringList{"0.596666666666667", "1.79", "-15", "19"};
        // 2.10 * 1.3 = 2.73, with the tax rate of the new country.
        QTest::newRow("converted") << "ptSingle"
                                   << "dtcPosPrice"
                                   << "CHF" << QStringList{"2.73", "8.19", "-15", "8.1"};
        // No rate is known for this currency, so the factor 1.3 that the order had before goes on
        // counting; the tax is 19, not the 8.1 of CH.
        QTest::newRow("deleted currency") << "ptSingle"
                                          << "dtcPosPrice"
                                          << "USD" << QStringList{"2.73", "8.19", "-15", "19"};
    }
    void PricesComeFromTheCatalogue()
    {
        QFETCH(QString, priceType);
        QFETCH(QString, discountType);
        QFETCH(QString, currency);
        // These two settings stay in the shared catalogue. The last row leaves ptSingle and
        // dtcPosPrice, and that is what later tests on this catalogue start from, so a new last
        // row should end with the same pair.
        m_catalogue->config.Write(keys::KeysOf(Quote).packagePriceType, priceType);
        m_catalogue->config.Write(keys::KeysOf(Quote).discountType, discountType);
        TRabattsatzRecs discounts;
        discounts.AddRate("NORM", "Werkstatt", -15, 500);
        discounts.SaveToConfig(m_quotation->config, keys::KeysOf(Quote).discounts);

        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        order.SetDetail(order_details::DiscountGroup, "Werkstatt");
        // The order has to be in francs before the price is typed, as this makes the 13 an amount
        // in CHF, worth 10 EUR at 1.3.
        order.SetFieldText(ORDERTAB::O_USEWKZ, "CHF");
        order.SetNumber(ORDERTAB::O_FACTOR, 1.3);
        TBasketItemCalcData& typed = order.Basket.GetItem(0).QuoteCalc;
        typed.SetUserPrice(true);
        typed.SetPackagePrice(13);

        const QString country = QHash<QString, QString>{{"EUR", "DE"}, {"CHF", "CH"}}.value(currency, "US");
        TOrderPricing(m_catalogue->dbs, m_quotation->config).ChangeCurrency(order, currency, country);
        const TBasketItem& washer = order.Basket.GetItem(1);
        const QStringList result = {
            washer.GetFieldText(ORDERITEM::OI_QITEMPRICE), washer.GetFieldText(ORDERITEM::OI_QUOIPRICE),
            washer.GetFieldText(ORDERITEM::OI_QDISCOUNT), washer.GetFieldText(ORDERITEM::OI_QITEMTAX)};
        QTEST(result, "result");
        // The rate has a limit of 500, but UseLimit isn't set in this table.
        QCOMPARE(washer.QuoteCalc.GetLimit(), 0);  // limits are off
        // Only the change to EUR converts the typed price, 13 / 1.3 = 10. In CHF it is already
        // right, and for the unknown currency the factor stays, so the amount does too.
        QCOMPARE(typed.GetPackagePrice(), currency == "EUR" ? 10 : 13);
        QCOMPARE(typed.GetItemPrice(), typed.GetPackagePrice() / 4);
    }

    void LimitsHaveTheCurrencyOfTheQuote()
    {
        TRabattsatzRecs discounts;
        // Limits are stored in the base currency of the dealer, so the 50 of the group has to
        // become 65 in a quote in francs at 1.3.
        discounts.UseLimit = true;
        discounts.AddRate("NORM", "Werkstatt", -15, 50);
        discounts.SaveToConfig(m_quotation->config, keys::KeysOf(Quote).discounts);
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        order.SetDetail(order_details::DiscountGroup, "Werkstatt");
        TBasketItemCalcData& typed = order.Basket.GetItem(0).QuoteCalc;
        // Marks the limit as typed. It is then converted, 100 to 130, where a limit of the group
        // would be read again from the table.
        typed.SetUserLimit();
        typed.SetLimit(100);
        order.Basket.GetItem(1).QuoteCalc.SetUserDiscount(true);  // its limit is that of the group
        order.Basket.GetItem(1).QuoteCalc.SetDiscount(-5);
        TOrderPricing(m_catalogue->dbs, m_quotation->config).ChangeCurrency(order, "CHF", "CH");
        QCOMPARE(order.Basket.GetItem(1).QuoteCalc.GetLimit(), 65);
        QCOMPARE(order.Basket.GetItem(1).QuoteCalc.GetDiscount(), -5);
        QCOMPARE(typed.GetLimit(), 130);

        order.MakeOrderFinal();  // the quote keeps its base currency now, and the settings get another one
        TTestQuotation quotation(&m_catalogue->config);
        discounts.SaveToConfig(quotation.config, keys::KeysOf(Quote).discounts);
        quotation.config.Write(keys::QuotationCurrency, "USD");
        TOrderPricing pricing(m_catalogue->dbs, quotation.config);
        pricing.DealerCountries.GetItem(1)->rate = 0.9;
        pricing.DealerCountries.GetItem(1)->taxRate = 7.7;
        pricing.Reprice(order, Quote);
        // The factor of the quote belongs to its old base currency and stays. The limit of 50 now
        // comes from settings in USD and takes the rate from there: 50 * 0.9 = 45, not 65. The tax
        // rate is also read anew.
        QCOMPARE(order.GetFactor(), 1.3);
        QCOMPARE(order.Basket.GetItem(1).QuoteCalc.GetLimit(), 45);
        QCOMPARE(order.Basket.GetItem(1).QuoteCalc.GetItemTax(), 7.7);
    }

    void ATypedPriceIsConvertedInCents()
    {
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        order.SetFieldText(ORDERTAB::O_USEWKZ, "CHF");
        order.SetNumber(ORDERTAB::O_FACTOR, 1.3);
        TBasketItemCalcData& typed = order.Basket.GetItem(0).QuoteCalc;
        typed.SetUserPrice(true);
        typed.SetPackSize(4);
        typed.SetItemPrice(0.85);
        typed.SetPackagePrice(3.4);
        TOrderPricing pricing(m_catalogue->dbs, m_quotation->config);
        pricing.ChangeCurrency(order, "EUR", "DE");
        // 0.85 / 1.3 = 0.6538 is rounded to cents first, and the package follows from it: 4 * 0.65
        // = 2.6. Converted by itself, 3.4 / 1.3 would give 2.62, which doesn't fit the piece
        // price.
        QCOMPARE(typed.GetItemPrice(), 0.65);
        QCOMPARE(typed.GetPackagePrice(), 2.6);

        pricing.ChangeCurrency(order, "CHF", "CH");
        // The new rate must leave the amount typed in francs alone and count only for the way to
        // EUR, where 0.85 / 1.4 gives 0.61.
        pricing.DealerCountries.GetItem(1)->rate = 1.4;
        pricing.Reprice(order, Quote);
        QCOMPARE(typed.GetItemPrice(), 0.85);
        pricing.ChangeCurrency(order, "EUR", "DE");
        QCOMPARE(typed.GetItemPrice(), 0.61);
        // Back in francs the typed 0.85 has to return whatever the rate is. Converting the rounded
        // amount wouldn't do that: 0.61 * 1.5 is 0.92.
        for (const double rate : {1.5, 1.0}) {
            pricing.DealerCountries.GetItem(1)->rate = rate;
            pricing.ChangeCurrency(order, "CHF", "CH");
            QCOMPARE(typed.GetItemPrice(), 0.85);
            pricing.ChangeCurrency(order, "EUR", "DE");
        }
    }

    void PricesOutliveAnotherBaseCurrency()
    {
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        TBasketItemCalcData& item = order.Basket.GetItem(0).QuoteCalc;
        // Converts the shared order and leaves it in that currency, so the order of the calls
        // matters for the steps below.
        const auto priceIn = [&](const TOrderPricing& pricing, const QString& currency) {
            pricing.ChangeCurrency(order, currency, currency.first(2) == "CH" ? "CH" : "DE");
            return item.GetItemPrice();
        };
        TOrderPricing before(catalogue.dbs, quotation.config);
        before.Reprice(order, Quote);
        // The price is marked as typed before it is set, and the calculation then brings package
        // and position into line with the field that was changed.
        item.BeginUserPrice(order.GetFactor());
        item.SetItemPrice(60);
        order.CalculateItem(order.Basket.GetItem(0), Quote, "ORDERITEM.OI_QITEMPRICE");
        QCOMPARE(priceIn(before, "CHF"), 78);

        quotation.config.Write(keys::QuotationCurrency, "CHF");
        quotation.config.Write(keys::QuotationCountry, "CH");
        TOrderPricing pricing(catalogue.dbs, quotation.config);
        // Item 0 is EUR, and its rate now starts from francs: 0.76923077 is 1 / 1.3, so 78 CHF and
        // 60 EUR still belong together.
        pricing.DealerCountries.GetItem(0)->rate = 0.76923077;
        pricing.Reprice(order, Quote);
        QCOMPARE(item.GetItemPrice(), 78);
        QCOMPARE(priceIn(pricing, "EUR"), 60);
        // The order stands in EUR here, where the typed 60 is kept. In francs it becomes 60 / 0.8
        // = 75, and the way back must give 60 again.
        pricing.DealerCountries.GetItem(0)->rate = 0.8;
        pricing.Reprice(order, Quote);
        QCOMPARE(priceIn(pricing, "CHF"), 75);
        QCOMPARE(priceIn(pricing, "EUR"), 60);
        pricing.DealerCountries.GetItem(0)->rate = 0.76923077;
        pricing.Reprice(order, Quote);
        QVERIFY(pricing.ResetPrice(order, 0, Quote));  // the list in francs lacks the part
        // Without the typed price the part falls back to the 64.50 of the old list, in the
        // currency of the order, which is EUR at this point.
        QCOMPARE(item.GetItemPrice(), 64.5);
    }

    // Its last rate started from the base currency of that time.
    void AQuoteInADeletedCurrencyOutlivesAnotherBaseCurrency_data()
    {
        QTest::addColumn<double>("rateOfEuro");
        QTest::addColumn<double>("price");
        QTest::addColumn<QString>("base");
        // With JPY as the base the list has 10000 for the part. The way to francs leads over EUR:
        // 10000 * 0.0065 = 65, and 65 * 1.3 = 84.5.
        QTest::newRow("converted") << 0.0065 << 84.5 << "JPY";
        // A rate of 1 for EUR counts as not known. The quote then keeps its old base currency and
        // price, 64.50 * 1.3 = 83.85.
        QTest::newRow("without a known rate") << 1.0 << 83.85 << "EUR";
    }
    void AQuoteInADeletedCurrencyOutlivesAnotherBaseCurrency()
    {
        TPricedCatalogue catalogue;
        catalogue.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4110-0030"},
                                                       {PREISE::P_MVER, "A"},
                                                       {PREISE::P_WKZ, "JPY"},
                                                       {PREISE::P_IDKEY, "JP"},
                                                       {PREISE::P_PREIS, "10000"}}));
        TTestQuotation quotation(&catalogue.config);
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        TOrderPricing(catalogue.dbs, quotation.config).ChangeCurrency(order, "CHF", "CH");
        quotation.config.Write(keys::QuotationCurrency, "JPY");
        quotation.config.Write(keys::QuotationCountry, "JP");
        TOrderPricing pricing(catalogue.dbs, quotation.config);
        // Takes CHF, the currency of the quote, out of the list, so its rate survives only in the
        // order itself.
        pricing.DealerCountries.Delete(1);
        QFETCH(double, rateOfEuro);
        pricing.DealerCountries.GetItem(0)->rate = rateOfEuro;
        // The second pass must find the quote as the first one left it. If the new base currency
        // and the factor didn't change together, the price would be converted twice.
        for (int pass = 0; pass < 2; ++pass) {
            pricing.Reprice(order, Quote);
            QTEST(order.Basket.GetItem(0).QuoteCalc.GetItemPrice(), "price");
            QTEST(order.GetFieldText(ORDERTAB::O_BASEWKZ), "base");
        }
    }

    void ATypedPriceOutlivesAnotherPackSize_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<double>("piece");
        QTest::addColumn<double>("package");
        QTest::addColumn<bool>("isOld");
        // 0.8 a piece is 3.2 for a pack of 4. With packs of 2 the typed piece price stays and the
        // package costs 1.6. In the last row the 3.2 was typed for the package, so that amount
        // stays and the piece rises to 1.6.
        QTest::newRow("of a piece") << "ORDERITEM.OI_QITEMPRICE" << 0.8 << 1.6 << false;
        QTest::newRow("of a piece, by an older program") << "ORDERITEM.OI_QITEMPRICE" << 0.8 << 1.6 << true;
        QTest::newRow("of a package") << "ORDERITEM.OI_QUOIPRICE" << 1.6 << 3.2 << false;
    }
    void ATypedPriceOutlivesAnotherPackSize()
    {
        QFETCH(QString, field);
        TPricedCatalogue catalogue;
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        const TOrderPricing pricing(catalogue.dbs, m_quotation->config);
        pricing.Reprice(order, Quote);
        TBasketItem& item = order.Basket.GetItem(0);  // in packs of 4
        item.QuoteCalc.BeginUserPrice(1);
        item.SetFieldValue(field, field.contains("UOI") ? "3.2" : "0.8");
        order.CalculateItem(item, Quote, field);
        QFETCH(bool, isOld);
        // Baskets without this detail don't tell which of the two prices was typed; the piece
        // price has to lead then.
        if (isOld)
            item.Details.Remove("ORDERITEM.OI_QUOIPRICE");
        // The new pack size gets into the basket with the next Reprice only.
        catalogue.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4110-0030"}}, MakeRecord({{packField, "2"}}));
        pricing.Reprice(order, Quote);
        QTEST(item.QuoteCalc.GetItemPrice(), "piece");
        QTEST(item.QuoteCalc.GetPackagePrice(), "package");
    }

    void AnOrderCoversThePackagesOfItsClosedQuote()
    {
        TPricedCatalogue catalogue;
        catalogue.config.Write(keys::KeysOf(Quote).roundsToPackages, true);
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        const TOrderPricing pricing(catalogue.dbs, m_quotation->config);
        const TBasketItem& item = order.Basket.GetItem(0);  // in packs of 4
        // 10 pieces in packs of 4 are rounded up to 12 in the quote.
        order.Basket.GetItem(0).QuoteCalc.SetEnteredQuantity(10);
        pricing.Reprice(order, Quote);
        order.MakeQuoteFinal();
        // With single pieces an order of its own would cover just the 10 that were entered. It has
        // to take the 12 of the closed quote, which the customer was offered.
        catalogue.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4110-0030"}}, MakeRecord({{packField, "1"}}));
        pricing.Reprice(order, Order);
        QCOMPARE(item.QuoteCalc.GetQuantity(), 12);
        QCOMPARE(item.OrderCalc.GetQuantity(), 12);
    }

    void ATypedPackagePriceIsConvertedAsOne()
    {
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        TBasketItem& item = order.Basket.GetItem(0);
        item.QuoteCalc.BeginUserPrice(1);
        // Converted by the piece, 0.01 * 1.3 would round back to 0.01 and leave the package at
        // 0.04. The typed field is the package, so 0.04 * 1.3 = 0.052 becomes 0.05.
        item.QuoteCalc.SetPackagePrice(0.04);
        order.CalculateItem(item, Quote, "ORDERITEM.OI_QUOIPRICE");  // 0.01 a piece
        TOrderPricing(m_catalogue->dbs, m_quotation->config).ChangeCurrency(order, "CHF", "CH");
        QCOMPARE(item.QuoteCalc.GetPackagePrice(), 0.05);
    }

    void ADealerWithoutACurrencyHasThatOfThePrices_data()
    {
        QTest::addColumn<QString>("currency");
        QTest::addColumn<QString>("country");
        QTest::newRow("none yet") << ""
                                  << "";
        // The currency decides: EUR with the country CH gives DE, as its country has to go with
        // it.
        QTest::newRow("the country has another one") << "EUR"
                                                     << "CH";
    }
    void ADealerWithoutACurrencyHasThatOfThePrices()
    {
        TTestQuotation quotation(&m_catalogue->config, [](TArvConfig& config) {
            QFETCH(QString, currency);
            QFETCH(QString, country);
            config.Write(keys::DealerCurrency, currency);
            config.Write(keys::DealerCountry, country);
        });
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        // With currency, country and tax emptied, Reprice has to fill in all three by itself.
        order.SetFieldText(ORDERTAB::O_USEWKZ, {});
        order.SetFieldText(ORDERTAB::O_USELKZ, {});
        order.Basket.GetItem(0).QuoteCalc.SetItemTax(0);
        TOrderPricing(m_catalogue->dbs, quotation.config).Reprice(order, Quote);
        QCOMPARE(order.GetFieldText(ORDERTAB::O_USEWKZ) + order.GetFieldText(ORDERTAB::O_USELKZ), "EURDE");
        QCOMPARE(order.Basket.GetItem(0).QuoteCalc.GetItemTax(), 19);
    }

    void ANewPartHasTheRateOfItsQuote()
    {
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->order);
        TOrderPricing pricing(m_catalogue->dbs, m_quotation->config);
        pricing.ChangeCurrency(order, "CHF", "CH");
        // Changed after the quote took its factor of 1.3 and tax of 8.1. A part added now must fit
        // the rest of the quote: 64.50 * 1.3 = 83.85, where the new rate would give 96.75.
        pricing.DealerCountries.GetItem(1)->rate = 1.5;  // for the next quotes
        pricing.DealerCountries.GetItem(1)->taxRate = 9;
        TBasketItem& added = order.Basket.GetItem(0);
        for (const bool isCurrencyDeleted : {false, true}) {
            // Without an entry for the currency, the factor and the tax have to come from the
            // quote itself.
            if (isCurrencyDeleted)
                pricing.DealerCountries.Delete(1);
            // Emptying both calculations makes item 0 a new part again, so that AddNewItems prices
            // it in each pass, for the quote and for the order.
            added.QuoteCalc.Clear();
            added.QuoteCalc.SetEnteredQuantity(1);
            added.OrderCalc.Clear();
            pricing.AddNewItems(order, Order);
            QCOMPARE(order.GetFactor(), 1.3);
            QCOMPARE(added.QuoteCalc.GetPrice(), 83.85);
            QCOMPARE(added.OrderCalc.GetPrice(), 83.85);
            QCOMPARE(added.QuoteCalc.GetItemTax(), 8.1);
        }
    }

    void TheBasketShowsThePriceOfItsDocument_data()
    {
        QTest::addColumn<QString>("currency");  // of the price that it shows
        QTest::addColumn<TOrderMode>("mode");
        QTest::addColumn<bool>("isOtherClosed");  // a document that names that price
        QTest::addColumn<QString>("price");
        // The basket showed 60.00 before. The new list price replaces it, unless the other
        // document is closed: its price refers to the shown one, so the last two rows keep 60.00.
        QTest::newRow("new price") << "EUR" << Quote << false << "64.50";
        QTest::newRow("new price of an order") << "EUR" << Order << false << "64.50";
        QTest::newRow("none before") << "" << Quote << false << "64.50";
        QTest::newRow("another currency") << "CHF" << Quote << false << "64.50";
        QTest::newRow("closed order") << "EUR" << Quote << true << "60.00";
        QTest::newRow("closed quote") << "EUR" << Order << true << "60.00";
    }
    void TheBasketShowsThePriceOfItsDocument()
    {
        QFETCH(QString, currency);
        QFETCH(TOrderMode, mode);
        QFETCH(bool, isOtherClosed);
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->quote);
        TBasketItem& item = order.Basket.GetItem(0);
        item.SetDetail("PREISE.P_PREIS", currency.isEmpty() ? QString() : QString("60.00"));
        item.SetDetail("PREISE.P_WKZ", currency);
        // Closes the document that isn't repriced below: the order if the mode is Quote, the quote
        // if it is Order.
        if (isOtherClosed)
            mode == Quote ? order.MakeOrderFinal() : order.MakeQuoteFinal();
        TOrderPricing(m_catalogue->dbs, m_quotation->config).Reprice(order, mode);
        QTEST(item.GetDetail("PREISE.P_PREIS"), "price");
        QCOMPARE(item.GetDetail("PREISE.P_WKZ"), "EUR");
    }

    void APartThatLeavesThePriceListKeepsItsPrice()
    {
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        TBasketItemCalcData& item = order.Basket.GetItem(0).QuoteCalc;
        const TArvKey listed = {{PREISE::P_MATNR, "4110-0030"}};
        catalogue.dbs.DeleteRecords(PREISE, listed);
        const TOrderPricing pricing(catalogue.dbs, quotation.config);
        pricing.Reprice(order, Quote);
        // The list no longer has the part, yet its 2 pieces keep the last price. FindDelisted
        // reports it by its index, 0.
        QCOMPARE(item.GetPrice(), 2 * 64.5);
        QCOMPARE(pricing.FindDelisted(order, Quote), QList<int>{0});
        pricing.ChangeCurrency(order, "CHF", "CH");
        // The kept price is converted like any other, 64.50 * 1.3 = 83.85, and returns without a
        // loss.
        QCOMPARE(item.GetPrice(), 2 * 83.85);
        pricing.ChangeCurrency(order, "EUR", "DE");
        QCOMPARE(item.GetPrice(), 2 * 64.5);
        QVERIFY(!item.HasUserPrice());  // that of the next list counts again

        TBasketItemCalcData& ordered = order.Basket.GetItem(0).OrderCalc;
        // Starts the order part afresh with another price field. The same pricing object is used
        // each time, so the setting has to be read on each Reprice and not once when it is built.
        const auto orderAt = [&](const QString& priceField) {
            catalogue.config.Write(keys::KeysOf(Order).priceFields, {priceField});
            ordered.Clear();
            order.IncludeNewItems(Order);
            pricing.Reprice(order, Order);
            return ordered.GetPrice();
        };
        // The order asks for the same price field as the quote and may take over its price. A
        // purchase price is another field, and without a list entry it stays 0.
        QCOMPARE(orderAt("PREISE.P_PREIS"), 2 * 64.5);
        QCOMPARE(orderAt("PREISE.P_PURCHASE"), 0);  // not that of the customer
        // The catalogue offers only P_PREIS, so the dealer's choice of another field has no
        // effect.
        quotation.config.Write(keys::KeysOf(Order).priceField, "PREISE.P_FORMER");
        QCOMPARE(orderAt("PREISE.P_PREIS"), 2 * 64.5);

        item.BeginUserPrice(order.GetFactor());
        item.SetItemPrice(80);
        item.SetPackagePrice(80);
        // The 80 was typed for the customer. The order takes the last list price, 64.50, and not
        // the typed one.
        QCOMPARE(orderAt("PREISE.P_PREIS"), 2 * 64.5);
        pricing.ChangeCurrency(order, "CHF", "CH");
        QCOMPARE(orderAt("PREISE.P_PREIS"), 2 * 83.85);
        // Both are converted side by side: the typed 80 to 104, the list price above to 83.85.
        QCOMPARE(item.GetPrice(), 2 * 104);
    }

    void APartOfAnotherCatalogueHasThePriceOfItsBasket()
    {
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        catalogue.dbs.DeleteRecords(PREISE, {{PREISE::P_MATNR, "4110-0030"}});
        for (const QString& currency : QStringList{"EUR", "CHF"}) {
            TOrder order;
            order.LoadById(quotation.dbs, quotation.openBasket);
            TBasketItem& item = order.Basket.GetItem(0);
            // Drops the earlier price of the quote, so that only the details of the basket can
            // supply one.
            item.QuoteCalc.Clear();
            order.IncludeNewItems(Quote);
            item.SetDetail("PREISE.P_PREIS", "60.00");
            item.SetDetail("PREISE.P_WKZ", currency);
            TOrderPricing(catalogue.dbs, quotation.config).Reprice(order, Quote);
            // The price in the details is used if its currency is that of the dealer. One in CHF
            // isn't taken as EUR, and the item gets 0.
            QCOMPARE(item.QuoteCalc.GetItemPrice(), currency == "EUR" ? 60 : 0);
        }
    }

    void APartThatLeavesTheCatalogueKeepsItsDiscount()
    {
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        TRabattsatzRecs discounts;
        discounts.AddRate("WEAR", "Werkstatt", -15, 0);
        discounts.SaveToConfig(quotation.config, keys::KeysOf(Quote).discounts);
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        const TOrderPricing pricing(catalogue.dbs, quotation.config);
        const auto discountIn = [&](const QString& group) {
            order.SetDetail(order_details::DiscountGroup, group);
            pricing.Reprice(order, Quote);
            return order.Basket.GetItem(0).QuoteCalc.GetDiscount();
        };
        QCOMPARE(discountIn("Werkstatt"), -15);
        // With the part gone its category can't be looked up any more, so the discount has to come
        // from the category found by the pricing before. The group still counts: without one the
        // discount is 0.
        catalogue.dbs.EmptyTables({MAT, PREISE});
        QCOMPARE(discountIn("Werkstatt"), -15);
        QCOMPARE(discountIn({}), 0);
    }

    void AClosedQuoteIsOrderedAfterItsPartsHaveChanged()
    {
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        const TOrderPricing pricing(catalogue.dbs, quotation.config);
        // The basket is priced and its quote closed while the catalogue still has packs of 4 and
        // the category WEAR.
        const QString id = quotation.AddBasket([&](TOrder& order) {
            pricing.Reprice(order, Quote);
            order.MakeQuoteFinal();
        });
        catalogue.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4110-0030"}},
                                   MakeRecord({{categoryField, "SEAL"}, {packField, "2"}}));
        TOrder order;
        order.LoadById(quotation.dbs, id);
        order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
        order.IncludeNewItems(Order);
        pricing.Reprice(order, Order);
        // Storing belongs to the check: quote and order part of the item now have different pack
        // sizes, and the order has that of the catalogue, 2.
        order.UpdateInDataBase(quotation.dbs);
        QCOMPARE(order.Basket.GetItem(0).OrderCalc.GetPackSize(), 2);
    }

    void PricesAreFoundAsThePartsListFindsThem()
    {
        TPricedCatalogue catalogue;
        // Without configured price fields the pricing has to find the price as the general
        // settings of the catalogue say.
        for (const TOrderMode mode : {Quote, Order})
            catalogue.config.DeleteKey(keys::KeysOf(mode).priceFields.key);
        catalogue.config.Write(keys::WithPrices, true);
        catalogue.config.Write(keys::PricesWithoutCountry, true);
        const TArvKey ring = {{PREISE::P_MATNR, "4110-0030"}};
        // The price has no country now, which is allowed by PricesWithoutCountry.
        catalogue.dbs.UpdateRecord(PREISE, ring, MakeRecord({{PREISE::P_IDKEY, ""}}));
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        for (const TOrderMode mode : {Quote, Order}) {
            TBasketItemCalcData& item = order.Basket.GetItem(0).Calc(mode);
            // Set to 0 so that the 64.50 can come only from the price list.
            item.SetItemPrice(0);
            TOrderPricing(catalogue.dbs, m_quotation->config).Reprice(order, mode);
            QCOMPARE(item.GetItemPrice(), 64.5);
        }
    }

    void PricesThatAreKeptInOneCurrencyAreConverted()
    {
        TPricedCatalogue catalogue;
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", {});
        countries.AddSimple("CH", "CHF", true, "DE", {});
        // Item 0 is DE. The price column is declared below to hold amounts of CH, so the 64.50 is
        // multiplied by this rate: 64.50 * 2 = 129, although the record itself names EUR.
        countries.GetItem(0)->SetRate(2);
        countries.SaveToConfig(catalogue.config, landCodesKey);
        TArvDataBaseDescription description = catalogue.config.BuildDataBaseDescription();
        description.tables.Find(PREISE)->fields.Find(PREISE::P_PREIS)->typeConfig =
            TPriceTypeConfig{.priceUseDefCurr = false, .priceLandCode = "CH"};
        catalogue.config.WriteDataBaseDescription(description);
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        for (const TOrderMode mode : {Quote, Order}) {
            TOrderPricing(catalogue.dbs, m_quotation->config).Reprice(order, mode);
            QCOMPARE(order.Basket.GetItem(0).Calc(mode).GetItemPrice(), 129);
        }
    }

    void AMissingPriceIsShownAsInTheCatalogue()
    {
        TPricedCatalogue catalogue;
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", "auf Anfrage");
        countries.SaveToConfig(catalogue.config, landCodesKey);
        catalogue.config.Write(keys::PriceCountry, "DE");
        catalogue.config.Write(keys::SamePriceFormatEverywhere, true);
        TOrder order;
        order.LoadById(m_quotation->dbs, m_quotation->openBasket);
        TBasketItem& item = order.Basket.GetItem(0);
        // Piece price and position price together, as both have to change between number and text
        // at the same time.
        const auto shown = [&] {
            return GetItemText(catalogue.config, order, Quote, item, "ORDERITEM.OI_QITEMPRICE") + u' ' +
                   GetItemText(catalogue.config, order, Quote, item, "ORDERITEM.OI_QPRICE");
        };
        item.QuoteCalc.SetItemPrice(0);
        order.CalculateItems(Quote);
        QCOMPARE(shown(), "0.00 0.00");
        catalogue.config.Write(keys::TextForZeroPrice, true);
        // The setting is read when the text is made; the order isn't priced again.
        QCOMPARE(shown(), "auf Anfrage auf Anfrage");
        // A full discount or a typed 0 is a real price and not a missing one, so the number has to
        // be shown in both cases.
        item.QuoteCalc.SetDiscount(-100);  // as for a warranty
        QCOMPARE(shown(), "0.00 0.00");
        item.QuoteCalc.SetDiscount(0);
        item.QuoteCalc.BeginUserPrice(1);
        QCOMPARE(shown(), "0.00 0.00");
    }

    void TheCatalogueIsAskedOnceForAllItems()
    {
        const TEngineSpy spy;
        TPricedCatalogue catalogue;
        TTestQuotation quotation(&catalogue.config);
        TOrder order;
        order.LoadById(quotation.dbs, quotation.openBasket);
        // None of these part numbers is in the catalogue. A query for each item would show up at
        // once in a count that must not depend on the 90.
        for (int i = 0; i < 90; ++i)
            order.Basket.AddNew(quotation.dbs).SetFieldText(ORDERITEM::OI_MATNR, QString::number(i));
        // Taken after loading and adding, so that their own queries don't count.
        const int before = spy.selectCount;
        TOrderPricing(catalogue.dbs, quotation.config).Reprice(order, Quote);
        QCOMPARE(spy.selectCount - before,
                 4);  // positions, parts, other versions of unknown ones, and prices
    }

    void PricesNameTheirCurrency_data()
    {
        QTest::addColumn<bool>("isActive");
        QTest::addColumn<bool>("isAtPrice");
        QTest::addColumn<QStringList>("result");
        // Without prices in the catalogue no currency is named, even though the other setting is
        // on. Otherwise it stands either at the prices or in the headings, not in both.
        QTest::newRow("off") << false << true << QStringList{"1234,50", "Preis", "Summe:", "Total\u00a0:"};
        QTest::newRow("in headings") << true << false
                                     << QStringList{"1234,50", "Preis (EUR)",
                                                    "Summe (EUR):", "Total (EUR)\u00a0:"};
        QTest::newRow("at prices") << true << true
                                   << QStringList{"1234,50 EUR", "Preis", "Summe:", "Total\u00a0:"};
    }
    void PricesNameTheirCurrency()
    {
        QFETCH(bool, isActive);
        QFETCH(bool, isAtPrice);
        TTestDatabase catalogue;
        catalogue.config.Write(keys::WithPrices, isActive);
        catalogue.config.Write(keys::CurrencyBeforePrice, isAtPrice);
        const QStringList result = {
            FormatPriceValue(catalogue.config, "EUR", 1234.5, false, QLocale("de")),
            FormatPriceCaption(catalogue.config, "ORDERITEM.OI_QPRICE", "Preis", "EUR", true),
            FormatPriceLabel(catalogue.config, "Summe:", "EUR"),
            FormatPriceLabel(catalogue.config, "Total\u00a0:", "EUR")};  // as it is written in French
        // In labels the currency goes before the colon and before the no-break space that French
        // puts there.
        QTEST(result, "result");
        // The caption of a field that holds no price stays as it is, though the setting would put
        // the currency into headings.
        QCOMPARE(FormatPriceCaption(catalogue.config, "MAT.M_BESTNR", "Nr.", "EUR", true), "Nr.");
        // The sum is 76.755, which has to round up to 76,76 however it is held in binary. Only the
        // start is compared, since the currency follows in one of the rows.
        QVERIFY(FormatPriceValue(catalogue.config, "EUR", 64.5 + 12.255, false, QLocale("de"))
                    .startsWith("76,76"));
    }
};

ORVANE_TEST(TPricesTest)
#include "prices_test.moc"
