/*
 * Stores, reloads, copies and deletes orders and checks what comes back, including what happens
 * when two connections work on the same record. Each test runs once on a local database and once
 * on a server, and gets a quotation of its own from MakeQuotation. Conflicts are set up by the
 * sequence of reads and writes: an order read before the other connection stores is out of date,
 * and its own update must then either merge the foreign change or be refused with NqException.
 */
#include "quotation/records/order.h"

#include "foundation/system/errors.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"
#include "support/test_server.h"

class TOrderTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TTestQuotation> MakeQuotation()
    {
        // This works only while a test is running, since the value comes from the current global
        // data row.
        QFETCH_GLOBAL(bool, isOnServer);
        if (!isOnServer)
            return std::make_unique<TTestQuotation>();
        // The server is created at the first row that needs it and then kept, with a database
        // added for each further quotation.
        if (!m_server)
            m_server = std::make_unique<TTestServer>();
        return std::make_unique<TTestQuotation>(
            nullptr, [this](TArvConfig& config) { m_server->AddDatabase(config); });
    }

    static std::unique_ptr<TOrder> Read(TTestQuotation& quotation, const QString& id)
    {
        auto order = std::make_unique<TOrder>();
        order->LoadById(quotation.dbs, id);
        return order;
    }

    static QStringList MaterialsOf(const TOrder& order)
    {
        // The list follows the basket, so comparing it also checks the sequence of the items.
        QStringList materials;
        for (int i = 0; i < order.Basket.Count(); ++i)
            materials += order.Basket.GetItem(i).GetFieldText(ORDERITEM::OI_MATNR);
        return materials;
    }

    static void AddPart(TTestQuotation& quotation, TOrder& order, const QString& material)
    {
        order.Basket.AddNew(quotation.dbs).SetFieldText(ORDERITEM::OI_MATNR, material);
    }

    std::unique_ptr<TTestServer> m_server;

private slots:
    void initTestCase_data()
    {
        QTest::addColumn<bool>("isOnServer");
        QTest::newRow("local") << false;
        QTest::newRow("MariaDB") << true;
    }

    void BasketsComeBackAsTheyWere()
    {
        const auto quotation = MakeQuotation();
        const auto order = Read(*quotation, quotation->openBasket);
        QCOMPARE(order->GetFieldText(ORDERTAB::O_DISPID), "000001");
        QCOMPARE(NextOrderDisplayNumber(quotation->dbs), "000006");
        for (int i = 3; i <= 11; ++i)
            AddPart(*quotation, *order, QString::number(i));
        // The items behind it move up, so index 0 is now 4110-0040, which gets the text below and
        // is stored as number 1.
        order->Basket.Delete(0);
        order->Basket.GetItem(0).SetDetail("MAT.M_TEXTNR", "a\tb");
        order->SetDetail(order_details::NamedPlace, "Łódź");
        order->Charges.AddCharge("Fracht", 12.5, 19);
        order->RecipientAddress.Name = "Musterwerk";
        order->SetNumber(ORDERTAB::O_FACTOR, 1.0 / 30'000);  // a short field must not cut the exponent
        order->UpdateInDataBase(quotation->dbs);

        const auto stored = Read(*quotation, quotation->openBasket);
        // Ten items are enough to reveal a wrong sort: ordered as text, number 10 would come
        // before 2.
        QCOMPARE(MaterialsOf(*stored),
                 QStringList({"4110-0040", "3", "4", "5", "6", "7", "8", "9", "10", "11"}));
        QCOMPARE(stored->Basket.GetItem(0).GetFieldText(ORDERITEM::OI_LFDNR), "1");
        QCOMPARE(stored->Basket.GetItem(0).GetDetail("MAT.M_TEXTNR"), "a_b");
        QCOMPARE(stored->GetDetail(order_details::NamedPlace), "Łódź");
        // 19 percent of 12.5 is 2.375, which is rounded to 2.38 and gives a total of 14.88.
        QCOMPARE(stored->Charges.Total(), 12.5 + 2.38);
        QCOMPARE(stored->RecipientAddress, order->RecipientAddress);
        // 1/30000 is about 3.33E-5. Without its exponent it would come back as about 3.33 and fail
        // here.
        QVERIFY(stored->GetFactor() < 0.0001);

        stored->DeleteFromDataBase(quotation->dbs);
        QCOMPARE(quotation->dbs.ReadRecords(ORDERITEM, {{ORDERITEM::OI_OID, quotation->openBasket}}).Count(),
                 0);
        const QString last = Read(*quotation, quotation->openBasket)->CreateCopy(quotation->dbs);
        const auto printed = Read(*quotation, last);
        // Taken while the copy still exists: if deleting the closed quote freed its number, the
        // comparison below would find a lower one.
        const QString next = NextOrderDisplayNumber(quotation->dbs);
        printed->MakeQuoteFinal();
        printed->UpdateInDataBase(quotation->dbs);
        Read(*quotation, last)->DeleteFromDataBase(quotation->dbs);
        QCOMPARE(NextOrderDisplayNumber(quotation->dbs), next);  // the customer has a quote of that number
    }

    void ACopyIsAnOpenBasket()
    {
        const auto quotation = MakeQuotation();
        const auto copy =
            Read(*quotation, Read(*quotation, quotation->closedOrder)->CreateCopy(quotation->dbs));
        // The copy takes a new number and points back to its source, but the source's closed state
        // and order number stay behind.
        QCOMPARE(copy->GetFieldText(ORDERTAB::O_DISPID), "000006");
        QCOMPARE(copy->GetFieldText(ORDERTAB::O_BASEID), quotation->closedOrder);
        QVERIFY(!copy->IsBasketLocked() && !copy->WasOrdered() &&
                !copy->GetTime(ORDERTAB::O_CTIME).isValid());
        QCOMPARE(copy->Basket.Count(), 2);
        QCOMPARE(copy->GetDetail(order_details::OrderNumber), "");
        // Nobody has decided about its items, and the order takes their quantities from the quote again.
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
            QVERIFY(copy->Basket.GetItem(0).Calc(mode).IsUndecided());
        QVERIFY(!copy->Basket.GetItem(0).OrderCalc.HasQuantity());
    }

    void ACopyKeepsWhatWasStruckOut()
    {
        const auto quotation = MakeQuotation();
        QString id = quotation->quote;
        const auto source = Read(*quotation, id);
        source->Basket.GetItem(0).QuoteCalc.SetIncluded(false);
        source->Basket.GetItem(0).OrderCalc.SetIncluded(true);  // for the dealer's own store
        source->SetFieldText(ORDERTAB::O_OFUSER, "anna");
        source->UpdateInDataBase(quotation->dbs);
        // The second round copies a copy, so the exclusion has to be stored with the first one.
        for (int copies = 0; copies < 2; ++copies)
            id = Read(*quotation, id)->CreateCopy(quotation->dbs);
        const auto copy = Read(*quotation, id);
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
            copy->IncludeNewItems(mode);
            // Of the two items only the undecided one is taken in. The other stays out in both
            // modes, so the copy follows the source's quote and not its order, where the item was
            // included.
            QCOMPARE(copy->Basket.CountIncluded(mode), 1);
            QVERIFY(!copy->Basket.GetItem(0).Calc(mode).IsIncluded());
        }

        // Earlier versions have stored this for items about which nobody has decided.
        const auto basket = Read(*quotation, quotation->openBasket);
        basket->Basket.GetItem(0).QuoteCalc.SetIncluded(false);
        basket->IncludeNewItems(TOrderMode::Quote);
        QVERIFY(basket->Basket.GetItem(0).QuoteCalc.IsIncluded());
    }

    void AChosenCustomerMayBeDeletedMeanwhile()
    {
        const auto quotation = MakeQuotation();
        const auto order = Read(*quotation, quotation->openBasket);
        order->SetFieldText(ORDERTAB::O_UID, quotation->customers[1]);
        // The customer goes after being chosen but before the order is stored, so the update is
        // what has to notice.
        quotation->dbs.DeleteRecords(USERTAB, {{USERTAB::U_ID, quotation->customers[1]}});
        QVERIFY_THROWS_EXCEPTION(NqException, order->UpdateInDataBase(quotation->dbs));
        // The refused order stays usable: with an existing customer the same object can be stored.
        order->SetFieldText(ORDERTAB::O_UID, quotation->customers[0]);
        order->UpdateInDataBase(quotation->dbs);
    }

    void ViewersAtOneBasketLoseNothing()
    {
        const auto quotation = MakeQuotation();
        TOrderArvDbs other(quotation->config);
        other.Reconnect();
        // Read before the other connection stores, so this object knows neither the new part nor
        // the quantity 3.
        const auto mine = Read(*quotation, quotation->openBasket);
        TOrder theirs;
        theirs.LoadById(other, quotation->openBasket);
        theirs.Basket.AddNew(other).SetFieldText(ORDERITEM::OI_MATNR, "theirs");
        theirs.Basket.GetItem(0).QuoteCalc.SetQuantity(3);
        theirs.UpdateInDataBase(other);

        AddPart(*quotation, *mine, "mine");
        // Index 1 is 4110-0040. The update merges both sides: 4110-0030 remains, followed by the
        // two new parts, and the object in memory is brought up to date along with the record. The
        // quantity 3 arrives too, as it was not changed here.
        mine->Basket.Delete(1);
        mine->UpdateInDataBase(quotation->dbs);
        QCOMPARE(MaterialsOf(*mine), QStringList({"4110-0030", "mine", "theirs"}));
        QCOMPARE(MaterialsOf(*Read(*quotation, quotation->openBasket)), MaterialsOf(*mine));
        QCOMPARE(mine->Basket.GetItem(0).QuoteCalc.GetQuantity(), 3);

        // A part that comes while the user is asked whether to close is in neither his question nor his
        // quote.
        theirs.LoadById(other, quotation->openBasket);
        AddPart(*quotation, theirs, "late");
        theirs.UpdateInDataBase(other);
        TOrder closed;
        // Closing is tried on a copy, so the original stays an open basket for the checks further
        // down.
        closed.CopyFrom(*mine);
        closed.MakeQuoteFinal();
        QVERIFY_THROWS_EXCEPTION(NqException, closed.UpdateInDataBase(quotation->dbs));

        // So it is with the quote of a closed order.
        const auto quote = Read(*quotation, quotation->AddBasket(&TOrder::MakeOrderFinal));
        theirs.LoadById(other, quote->GetId());
        theirs.Basket.GetItem(0).QuoteCalc.SetQuantity(7);
        theirs.UpdateInDataBase(other);
        // This closes the quote with the quantity read before the 7 was stored, so it must be
        // refused.
        quote->MakeQuoteFinal();
        QVERIFY_THROWS_EXCEPTION(NqException, quote->UpdateInDataBase(quotation->dbs));

        // A part that was left out of the order doesn't come back.
        theirs.LoadById(other, quotation->order);
        theirs.Basket.GetItem(0).OrderCalc.SetUndecided();
        theirs.UpdateInDataBase(other);
        // Read between the two stores, so this order still holds the item as undecided.
        const auto order = Read(*quotation, quotation->order);
        theirs.Basket.GetItem(0).OrderCalc.SetIncluded(false);
        theirs.UpdateInDataBase(other);
        // Only the comment changes here, so storing it must not write the old undecided state back
        // over the exclusion.
        order->SetFieldText(ORDERTAB::O_COMMENT, "eilig");
        order->UpdateInDataBase(quotation->dbs);
        QVERIFY(!Read(*quotation, quotation->order)->Basket.GetItem(0).OrderCalc.IsUndecided());

        // A part that comes with a price in the former currency isn't merged.
        const auto inFrancs = Read(*quotation, quotation->quote);
        theirs.LoadById(other, quotation->quote);
        TBasketItem& priced = theirs.Basket.AddNew(other);
        priced.SetFieldText(ORDERITEM::OI_MATNR, "priced");
        priced.QuoteCalc.SetIncluded(true);
        theirs.UpdateInDataBase(other);
        // This order was read before the priced part came, so its switch of currency could not
        // take that part into account.
        inFrancs->SetFieldText(ORDERTAB::O_USEWKZ, "CHF");
        QVERIFY_THROWS_EXCEPTION(NqException, inFrancs->UpdateInDataBase(quotation->dbs));

        // Prices and currency belong together, so nobody gets half of each.
        theirs.LoadById(other, quotation->openBasket);
        theirs.SetFieldText(ORDERTAB::O_USEWKZ, "CHF");
        theirs.UpdateInDataBase(other);
        // This price is entered in an object that still has the former currency, while the record
        // is in CHF by now.
        mine->Basket.GetItem(0).QuoteCalc.SetItemPrice(70);
        QVERIFY_THROWS_EXCEPTION(NqException, mine->UpdateInDataBase(quotation->dbs));
        // A refused update leaves the user's input in memory.
        QCOMPARE(mine->Basket.GetItem(0).QuoteCalc.GetItemPrice(), 70);

        theirs.DeleteFromDataBase(other);
        // An object loaded earlier must not bring a deleted order back, nor leave items behind
        // without one.
        QVERIFY_THROWS_EXCEPTION(NqException, mine->UpdateInDataBase(quotation->dbs));
        QCOMPARE(quotation->dbs.ReadRecords(ORDERITEM, {{ORDERITEM::OI_OID, quotation->openBasket}}).Count(),
                 0);
    }
};

ORVANE_TEST(TOrderTest)
#include "order_test.moc"
