/*
 * Checks which changes an order record still accepts once its quote or its order is closed, and
 * that a failed write loses nothing already stored. The tests load records by id from one shared
 * fixture, change them in memory and store them with UpdateInDataBase, which refuses a forbidden
 * change with NqException. The fixture lives for the whole run, so whatever one test or row stores
 * is still there for the next.
 */
#include "foundation/system/errors.h"
#include "quotation/records/order.h"
#include "support/full_disk.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"

class TOrderStatesTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TOrder> Read(const QString& id)
    {
        auto order = std::make_unique<TOrder>();
        order->LoadById(m_quotation->dbs, id);
        return order;
    }

    std::unique_ptr<TTestQuotation> m_quotation;

private slots:
    void initTestCase() { m_quotation = std::make_unique<TTestQuotation>(); }

    void ClosingAQuoteLeavesAnOrderAlone()
    {
        for (const QString& id : {m_quotation->quote, m_quotation->order}) {
            const auto order = Read(id);
            TBasketItem& item = order->Basket.GetItem(0);
            item.QuoteCalc.SetQuantity(5);
            item.OrderCalc.SetIncluded(false);  // the user has unticked it
            order->MakeQuoteFinal();
            const bool isOrder = id == m_quotation->order;
            // The plain quote passes its 5 on to the order when it is closed, while an existing
            // order keeps its own 2.
            QCOMPARE(item.OrderCalc.GetQuantity(), isOrder ? 2 : 5);
            order->MakeOrderFinal();
            // After both calls the plain quote's item is back in the order, but in an existing
            // order the untick stands.
            QCOMPARE(item.OrderCalc.IsIncluded(), !isOrder);
        }
    }

    void AnOrderFollowsItsQuoteUntilItIsChanged()
    {
        const auto order = Read(m_quotation->order);
        TBasketItem& item = order->Basket.GetItem(0);
        const auto quote = [&](double quantity) {
            // The former quantity has to be read before it is overwritten, because
            // CarryQuantityIntoOrder is given it as well.
            const double before = item.QuoteCalc.GetEnteredQuantity();
            item.QuoteCalc.SetEnteredQuantity(quantity);
            order->CarryQuantityIntoOrder(item, before);
            return item.OrderCalc.GetQuantity();
        };
        QCOMPARE(quote(7), 7);
        // From here the order has a quantity of its own, so raising the quote from 7 to 8 leaves
        // it at 5.
        item.OrderCalc.SetEnteredQuantity(5);
        order->CalculateItem(item, TOrderMode::Order);
        QCOMPARE(quote(8), 5);
    }

    void WhatIsClosedStays_data()
    {
        using TChange = std::function<void(TOrder & order)>;
        QTest::addColumn<int>("basket");  // 0 a closed quote, 1 a closed order of an open quote
        QTest::addColumn<TChange>("change");
        QTest::addColumn<bool>("isAllowed");
        const auto add = [](const char* name, int basket, bool isAllowed, const TChange& change) {
            // The values must be streamed in the sequence of the columns, which differs from that
            // of the parameters.
            QTest::newRow(name) << basket << change << isAllowed;
        };
        const auto setOrderQuantity = [](TOrder& order) { order.Basket.GetItem(0).OrderCalc.SetQuantity(7); };
        add("quote: item deleted", 0, false, [](TOrder& order) { order.Basket.Delete(1); });
        add("quote: price", 0, false,
            [](TOrder& order) { order.Basket.GetItem(0).QuoteCalc.SetItemPrice(1); });
        add("quote: charges", 0, false, [](TOrder& order) { order.Charges.AddCharge("Fracht", 1, 0); });
        // Each side is locked on its own: a closed quote still lets its order change, and further
        // down a closed order lets its quote change.
        add("quote: its order", 0, true, setOrderQuantity);
        add("quote: order number", 0, true, [](TOrder& order) { order.SetDetail("OrderNumber", "2"); });
        add("order: quantity", 1, false, setOrderQuantity);
        add("order: comment", 1, false, [](TOrder& order) { order.SetFieldText(ORDERTAB::O_COMMENT, "x"); });
        add("order: its customer", 1, false, [](TOrder& order) { order.SetFieldText(ORDERTAB::O_UID, "x"); });
        add("order: prices of its quote", 1, true, [](TOrder& order) {
            order.Basket.GetItem(0).QuoteCalc.SetItemPrice(1);
            order.Charges.AddCharge("Fracht", 1, 0);
        });
        add("order: its quote is closed", 1, true, [](TOrder& order) { order.MakeQuoteFinal(); });
    }
    void WhatIsClosedStays()
    {
        QFETCH(int, basket);
        QFETCH(std::function<void(TOrder&)>, change);
        QFETCH(bool, isAllowed);
        // A closed order is made anew for each row, while the closed quote is one shared record
        // that keeps what the allowed rows store in it.
        const QString id = basket == 0 ? m_quotation->closedQuote : m_quotation->AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            order.MakeOrderFinal();
        });
        const auto order = Read(id);
        TOrder working;
        working.CopyFrom(*order);  // as the wizards do
        // The change itself must go through in every row, as it is outside the check for the
        // exception. The refusal comes on storing.
        change(working);
        if (isAllowed)
            working.UpdateInDataBase(m_quotation->dbs);
        else
            QVERIFY_THROWS_EXCEPTION(NqException, working.UpdateInDataBase(m_quotation->dbs));
    }

    void AFullDiskLosesNoBasket()
    {
        const auto order = Read(m_quotation->openBasket);
        for (int i = 0; i < 2000; ++i)
            order->Basket.AddNew(m_quotation->dbs);
        {
            // The shortage must end with this block, because the second write below needs the
            // space.
            const TFullDisk fullDisk(300'000);
            QVERIFY_THROWS_EXCEPTION(NqException, order->UpdateInDataBase(m_quotation->dbs));
        }
        QCOMPARE(Read(m_quotation->openBasket)->Basket.Count(), 2);
        // The same object can be stored after its failure: the 2 stored items and the 2000 added
        // ones make 2002.
        order->UpdateInDataBase(m_quotation->dbs);
        QCOMPARE(Read(m_quotation->openBasket)->Basket.Count(), 2002);
    }
};

ORVANE_TEST(TOrderStatesTest)
#include "order_states_test.moc"
