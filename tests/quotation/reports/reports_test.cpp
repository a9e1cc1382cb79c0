/*
 * Checks the report on quotes and orders from its filter to its dialog. TReportFilter is tried on
 * single records first, then MakeOrderReport turns the records of ORDERTAB into a table whose sums
 * are compared as formatted text, and last the dialog is driven by scripted answers. Tests that
 * change a basket have to store it before they build the report, because the records are read from
 * the database again for each one.
 */
#include "quotation/reports/report_dialog.h"

#include "configuration/config_keys.h"
#include "quotation/test_quotation_page.h"
#include "support/test_runner.h"

#include <QCheckBox>
#include <QComboBox>

class TReportsTest : public QObject
{
    Q_OBJECT

    static TArvRecords AllOrders(TTestQuotation& quotation) { return quotation.dbs.ReadAllRecords(ORDERTAB); }

private slots:
    // The expected sums have a decimal comma, so the locale must be German before any report is
    // made.
    void initTestCase() { QLocale::setDefault(QLocale("de")); }

    void AFilterKeepsWhatItNames_data()
    {
        QTest::addColumn<TReportFilter>("filter");
        QTest::addColumn<QString>("kept");
        const QDate day(2024, 1, 10);
        QTest::newRow("all") << TReportFilter() << "open late next ordered";
        // Both ends of the period belong to it: with from and to on January 10, "late" is kept at
        // 23:59:59 of that day, while "next" at midnight after it and "ordered" one second before
        // it are dropped. "open" has no creation time and matches no period.
        QTest::newRow("a day") << TReportFilter{.hasPeriod = true, .from = day, .to = day} << "late";
        QTest::newRow("a customer") << TReportFilter{.hasCustomer = true, .customer = "K1"} << "late ordered";
        // An empty customer is a condition of its own: it keeps the records without O_UID instead
        // of switching the filter off.
        QTest::newRow("no customer") << TReportFilter{.hasCustomer = true} << "open next";
        // The record says "Müller", so creators are compared without regard to case, umlauts
        // included.
        QTest::newRow("a creator") << TReportFilter{.hasCreator = true, .creator = "müller"} << "late";
        QTest::newRow("any state") << TReportFilter{.hasState = true} << "open late next ordered";
        // An order is open while it has neither O_QFTIME nor O_OFTIME; the first of these makes it
        // a closed quote, the second a closed order.
        QTest::newRow("open") << TReportFilter{.hasState = true, .state = TReportState::Open} << "open next";
        QTest::newRow("closed quote")
            << TReportFilter{.hasState = true, .state = TReportState::ClosedQuote} << "late";
        QTest::newRow("closed order")
            << TReportFilter{.hasState = true, .state = TReportState::ClosedOrder} << "ordered";
    }
    void AFilterKeepsWhatItNames()
    {
        QFETCH(TReportFilter, filter);
        QFETCH(QString, kept);
        const QList<TArvKey> orders = {{{ORDERTAB::O_ID, "open"}},
                                       {{ORDERTAB::O_ID, "late"},
                                        {ORDERTAB::O_CTIME, "20240110T235959"},
                                        {ORDERTAB::O_QFTIME, "20240111T080000"},
                                        {ORDERTAB::O_UID, "K1"},
                                        {ORDERTAB::O_CUSER, "Müller"}},
                                       {{ORDERTAB::O_ID, "next"}, {ORDERTAB::O_CTIME, "20240111T000000"}},
                                       {{ORDERTAB::O_ID, "ordered"},
                                        {ORDERTAB::O_CTIME, "20240109T235959"},
                                        {ORDERTAB::O_OFTIME, "20240111T080000"},
                                        {ORDERTAB::O_UID, "K1"}}};
        QStringList found;
        // The names are collected from the first field of each key, so O_ID has to stay in front
        // in the list above.
        for (const TArvKey& order : orders)
            if (filter.Matches(MakeRecord(order)))
                found += order[0].value;
        QCOMPARE(found.join(u' '), kept);
    }

    void TheTableHasSumsInTheirCurrency()
    {
        TTestDatabase catalogue;
        catalogue.config.Write(keys::WithPrices, true);
        TTestQuotation quotation(&catalogue.config);
        // Dropping column 1 shifts what follows: index 5 of the returned list is column 6 of the
        // table. The last three cells are the quote's sum without tax, the same with tax, and the
        // sum of the order.
        const auto rowOf = [](const TOrderReport& report, int row) {
            QStringList cells;
            for (int column = 0; column < report.table.ColCount(); ++column)
                cells += report.table.GetCell(column, row);
            return cells.mid(0, 1) + cells.mid(2);  // without the name of who runs the test
        };
        const TOrderReport plain = MakeOrderReport(catalogue.dbs, quotation.dbs, AllOrders(quotation));
        QCOMPARE(plain.table.RowCount(), 5);
        const QString today = QDate::currentDate().toString("dd.MM.yyyy");
        QCOMPARE(rowOf(plain, 0),
                 QStringList({"000001", "Einkauf", "-", "-", "", "0,00", "0,00", "178,50"}));  // no quote
        // The quote comes to 150,00 without tax, and 19 percent make it 178,50.
        QCOMPARE(rowOf(plain, 1).mid(5), QStringList({"150,00", "178,50", "178,50"}));
        QCOMPARE(rowOf(plain, 4).mid(2, 2), QStringList({today, today}));
        // As long as all orders share one currency, it stands once in the last caption and the
        // cells hold bare numbers. The first order in another currency moves it into the cells,
        // those of the older rows included.
        QVERIFY(plain.captions.last().endsWith("(EUR)"));

        quotation.AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_USEWKZ, "CHF");
            order.SetDetail(order_details::Validity, "20261224T120000");
            // The freight raises the quote from 150 to 250, or 297,50 with 19 percent tax. The sum
            // of the order stays at 178,50, since this charge does not count there.
            order.Charges.AddCharge("Fracht", 100, 19);
        });
        const TOrderReport mixed = MakeOrderReport(catalogue.dbs, quotation.dbs, AllOrders(quotation));
        QCOMPARE(rowOf(mixed, 5).mid(5), QStringList({"250,00 CHF", "297,50 CHF", "178,50 CHF"}));
        QCOMPARE(rowOf(mixed, 0).last(), "178,50 EUR");
        QVERIFY(!mixed.captions.last().contains(u'('));
    }

    void AClosedQuoteHasTheTotalThatWasPrinted()
    {
        TTestDatabase catalogue;
        TTestQuotation quotation;
        double printed = 0;
        quotation.AddBasket([&](TOrder& order) {
            // The sum is 2.19 + 5.50 + 0.4161 + 1.045 = 9.1511, which is rounded once, to 9.15.
            // Rounding each tax first would give 0.42 + 1.05 and a total of 9.16, a cent more than
            // was printed.
            order.Basket.GetItem(0).QuoteCalc.SetPrice(2.19);  // tax 0.4161
            order.Basket.GetItem(1).QuoteCalc.SetPrice(0);
            order.Charges.AddCharge("Fracht", 5.50, 19);  // tax 1.045
            order.MakeQuoteFinal();
            printed = order.Total(TOrderMode::Quote);
        });
        quotation.AddBasket([](TOrder& order) {
            order.Basket.GetItem(0).QuoteCalc.SetPrice(10000);
            // The third decimal of the rate matters: 14.975 percent of 10000 are 1497.50, whereas
            // a rate cut to 14.98 would end in 11498,00.
            order.Basket.GetItem(0).QuoteCalc.SetItemTax(14.975);
            order.Basket.GetItem(1).QuoteCalc.SetPrice(0);
            order.MakeQuoteFinal();
        });
        const TOrderReport report = MakeOrderReport(catalogue.dbs, quotation.dbs, AllOrders(quotation));
        QCOMPARE(printed, 9.15);
        // The two added baskets follow the five orders that the test quotation starts with, so
        // they are rows 5 and 6.
        QCOMPARE(report.table.GetCell(7, 5), "9,15");
        QCOMPARE(report.table.GetCell(7, 6), "11497,50");
    }

    void APartThatWasAddedSinceThenCounts()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        TArvDbs& quotation = test.quotation->dbs;
        TOrder quote;
        quote.LoadById(quotation, test.quotation->quote);
        TBasketItemCalcData& added = quote.Basket.GetItem(0).QuoteCalc;
        // Clearing the quote's data and entering only a quantity leaves the part like one that
        // joined the basket after the quote was made. The report must still count it.
        added.Clear();
        added.SetEnteredQuantity(3);
        quote.UpdateInDataBase(quotation);
        QCOMPARE(MakeOrderReport(test.dbs, quotation, AllOrders(*test.quotation)).table.GetCell(6, 1),
                 "214,50");  // with ten washers
    }

    void TheDialogStaysUntilItFindsSomething()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        // The dialog blocks its caller, so what happens in it is registered before
        // ShowQuoteReportDialog is called.
        test.windows.Answer([&](QWidget& dialog) {
            ControlOf<QCheckBox>(dialog, "gbxCreateUser").setChecked(true);
            ControlOf<QLineEdit>(dialog, "edtUser").setText("niemand");
            // Nobody called "niemand" has created an order, so Return brings up a message. Its
            // answer has to be waiting before the key is pressed.
            test.windows.Press(ModalOk);
            QTest::keyClick(&dialog, Qt::Key_Return);
            QVERIFY(dialog.isVisible());
            QVERIFY(test.windows.TakeTexts().last().contains("keine Datensätze"));

            ControlOf<QCheckBox>(dialog, "gbxCreateUser").setChecked(false);
            ControlOf<QCheckBox>(dialog, "gbxStatus").setChecked(true);
            ControlOf<QComboBox>(dialog, "cbxStatus").setCurrentIndex(2);
            // Return now opens the printer's dialog and then the preview. Both answers are queued
            // in that order beforehand, and only after them is the report's dialog closed.
            test.windows.Answer([](QWidget& printer) { QTest::keyClick(&printer, Qt::Key_Return); });
            test.windows.Answer(&QWidget::close);  // the preview
            QTest::keyClick(&dialog, Qt::Key_Return);
            QVERIFY(!dialog.isVisible());
        });
        ShowQuoteReportDialog(test.page->Page());
        const TReportFilter stored = TReportFilter::Load(test.config);
        QVERIFY(!stored.hasCreator && stored.hasState && stored.state == TReportState::ClosedOrder);
        // A condition that is switched off keeps its text, so the user finds it again the next
        // time.
        QCOMPARE(stored.creator, "niemand");
    }
};

ORVANE_TEST(TReportsTest)
#include "reports_test.moc"
