/*
 * Runs the wizards for quotes and orders, and the address pages inside them, on baskets of the
 * test database. The usual course is to prepare a basket and settings, build TFormQuote or
 * TFormOrder from a freshly loaded order, change widgets, then set ModalOk and call close(), which
 * saves. Stored() loads the basket anew for the comparison. Columns, discounts and countries have
 * to be configured before a wizard is built. Messages are answered in advance through
 * m_test->windows, in the order in which they appear. Many sums go back to a basket of 2 * 64.50 +
 * 10 * 2.10 = 150.
 */
#include "quotation/test_quotation_page.h"

#include "configuration/parts_list_description_io.h"
#include "foundation/text/dates.h"
#include "orders/orders_keys.h"
#include "quotation/addresses/select_address.h"
#include "quotation/addresses/user_address.h"
#include "quotation/addresses/user_grid.h"
#include "quotation/exports/order_data.h"
#include "quotation/pricing/discounts.h"
#include "quotation/records/ordered_parts.h"
#include "quotation/settings/charges_page.h"
#include "quotation/wizards/item_page.h"
#include "quotation/wizards/order_wizard.h"
#include "quotation/wizards/quote_wizard.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QAbstractItemView>
#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>

using enum TOrderMode;

class TWizardsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TTestQuotationPage> m_test;

    TArvForm& Page() const { return m_test->page->Page(); }
    TTestQuotation& Quotation() const { return *m_test->quotation; }

    // Groups A and B for one part, at 10 and 20 percent off, B from limitOfB on. A part number can
    // stand as category here because categoryField is set to it as well. Without that the rates
    // would match no part.
    void MakeDiscountGroups(double limitOfB = 0) const
    {
        TRabattsatzRecs discounts;
        discounts.UseLimit = true;
        discounts.AddRate("4110-0030", "A", -10, 0);
        discounts.AddRate("4110-0030", "B", -20, limitOfB);
        discounts.SaveToConfig(Page().GetQuotationConfig(), keys::KeysOf(Quote).discounts);
        m_test->config.Write(keys::KeysOf(Quote).categoryField, "MAT.M_MATNR");
    }
    // The first configured field is column 1 of the grid, the one that the tests type into. Has to
    // be called before a wizard is built.
    void LetDiscountsBeTyped() const
    {
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QDISCOUNT", .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
    }
    // Changes the customer's record behind wizards that are open. They see the new group when the
    // customer is chosen the next time.
    void SetGroup(const QString& customer, const QString& group) const
    {
        TArvRecord change;
        change.SetValue(USERTAB::U_DISGROUP, group);
        Page().GetQuotationDbs().UpdateRecord(USERTAB, {{USERTAB::U_ID, customer}}, change);
    }

private slots:
    void init()
    {
        m_test = std::make_unique<TTestQuotationPage>();
        m_test->OpenBaskets();
    }
    void cleanup() { m_test.reset(); }

    void ADeletedDeliveryTermStaysInItsQuote()
    {
        const QString quote =
            Quotation().AddBasket([](TOrder& order) { order.SetDetail(order_details::DeliveryTerm, "ABH"); });
        TArvConfig& settings = m_test->page->GetQuotationConfig();
        TLookupFields lists = ReadLookupFields(m_test->config, settings);
        TArvMultiSprache text;
        text.SetText("DE", "Abholung ab Hof");
        lists.GetItem(0).AddValue("ABH", text);
        // The first pass saves the quote while the list has the term, and so the text gets into
        // the quote. The second pass stores the list without it and must show the same text. What
        // is deleted at the end of the second pass isn't stored any more.
        for (int pass = 0; pass < 2; ++pass) {
            lists.SaveToConfig(settings, keys::LookupFields);
            TFormQuote wizard(Page(), *m_test->Stored(quote));
            wizard.show();
            QCOMPARE(ControlOf<QComboBox>(wizard, "cbxDelivery").currentText(), "Abholung ab Hof");
            wizard.SetModalResult(ModalOk);
            wizard.close();
            lists.GetItem(0).Delete(lists.GetItem(0).Count() - 1);
        }
        // Exported data must have the text, too, though the list no longer knows it.
        TArvOrderData data;
        data.Load(quote, m_test->config, Quotation().dbs);
        QCOMPARE(data.GetValue(m_test->config, {.key = "MISC.DeliveryTerm"}), "Abholung ab Hof");
    }

    void AQuoteIsPricedInTheChosenCurrencyAndStored()
    {
        // The order in this basket has a typed price of 70, which must take part in the change of
        // currency just as the quote does.
        const QString basket = Quotation().AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            TBasketItemCalcData& ordered = order.Basket.GetItem(0).OrderCalc;
            ordered.SetUserPrice(true);
            ordered.SetPackagePrice(70);
        });
        TFormQuote wizard(Page(), *m_test->Stored(basket));
        wizard.show();
        const auto& net = ControlOf<QLineEdit>(wizard, "edtSumWithOutTax");
        const auto& tax = ControlOf<QLineEdit>(wizard, "edtSumTax");
        const auto text = [](double sum) { return QLocale().toString(sum, 'f', 2); };
        // 150 net, and 19 % of it as tax. At the rate of 1.3 for francs the net sum becomes 195.
        QCOMPARE(net.text(), text(150));
        QCOMPARE(tax.text(), text(28.5));

        auto& currency = ControlOf<QComboBox>(wizard, "cbxQuoteCurrency");
        QCOMPARE(currency.currentText(), "EUR/DE");
        // setCurrentIndex() doesn't emit activated, which Qt keeps for choices by the user. The
        // wizard reacts to that signal, so the test emits it, here and in the tests below.
        currency.setCurrentIndex(1);
        emit currency.activated(1);
        QCOMPARE(net.text(), text(195));

        ControlOf<QLineEdit>(wizard, "edtNamedPlace").setText("Basel");
        auto& same = ControlOf<QCheckBox>(wizard, "cbxSameBilling");
        // The tick stays, so no billing address is chosen in this test, and yet one is stored at
        // the end.
        QVERIFY(same.isChecked());
        Click(wizard, "btnNext");
        Click(wizard, "btnNext");
        wizard.SetModalResult(ModalOk);
        wizard.close();

        const std::unique_ptr<TOrder> quote = m_test->Stored(basket);
        QCOMPARE(quote->GetCurrency(), "CHF");
        // The page on which the wizard was left: two clicks on Next lead from 0 to 2.
        QCOMPARE(quote->GetFieldText(ORDERTAB::O_SAVEPAGE), "2");
        QCOMPARE(quote->GetDetail(order_details::NamedPlace), "Basel");
        QCOMPARE(DateTimeFromCompactIso(quote->GetDetail(order_details::Validity)).date(),
                 QDate::currentDate().addDays(14));
        QCOMPARE(quote->Basket.CountIncluded(Quote), 2);
        // The order keeps its own unit price: (2 * 70 + 21) * 1.3 = 209.30, and not the 195 of the
        // quote.
        QCOMPARE(RoundToCents(quote->NetSum(Order)), (2 * 70 + 10 * 2.1) * 1.3);
        QCOMPARE(quote->GetFieldText(ORDERTAB::O_UID), Quotation().customers[0]);
        QCOMPARE(quote->BillAddress.City, "Tübingen");
        QCOMPARE(quote->SenderAddress.Name, "Pumpen Vogel");
        QCOMPARE(quote->DeliveryAddress.Kind, TAddressKind::Delivery);
    }

    void ACustomerWhoIsChosenAgainKeepsHisAddresses()
    {
        TFormQuote wizard(Page(), *m_test->Stored(Quotation().AddBasket()));
        // Both address pages hold a form of the same class, so each is looked up inside its own
        // page.
        const auto& delivery =
            ControlOf<TFormSelectAddress>(ControlOf<QWidget>(wizard, "tshDeliveryAddress"));
        const auto& billing = ControlOf<TFormSelectAddress>(ControlOf<QWidget>(wizard, "tshBillingAddress"));
        const auto cities = [&] {
            return delivery.GetBestAdress(TAddressKind::Delivery).City + u'/' +
                   billing.GetBestAdress(TAddressKind::Invoice).City;
        };
        auto& name = ControlOf<QComboBox>(delivery, "cbxCustomer");
        // There are two customers, with the indexes 0 and 1, so 1 - customer is the other one.
        // Choosing the same one again emits activated, too, and must not clear the addresses. The
        // other one starts without a chosen address, which leaves the bare slash.
        const int customer = name.currentIndex();
        emit name.activated(customer);
        QCOMPARE(cities(), "Tübingen/Tübingen");
        name.setCurrentIndex(1 - customer);
        emit name.activated(1 - customer);
        QCOMPARE(cities(), "/");
    }

    void ANewCustomerIsChosenAtOnce()
    {
        // Makes the handler for the customer dialog. The words are names of customers to add one
        // after the other, and a blank at the end means that the last one is deleted again. Maier
        // and Huber with that blank leave Maier as the one to choose.
        const auto add = [this](const QString& company) {
            return [this, company](QWidget& dialog) {
                auto& users = *dialog.findChild<TFormUserGrid*>();
                for (const QString& name : company.split(u' ', Qt::SkipEmptyParts)) {
                    // The window for the new record opens inside the click below, so its handler
                    // is queued before. It captures name by reference, which holds because it runs
                    // within the same pass of the loop.
                    m_test->windows.Answer([&](QWidget& record) {
                        ControlOf<QLineEdit>(record, USERTAB::U_COMPANY).setText(name);
                        Click(record, "btnOk");
                    });
                    Click(users, "btnNewContact");
                    Settle();
                }
                if (company.endsWith(u' '))  // he was a mistake
                    Click(users, "btnDeleteContact");
                Click(dialog, "btnClose");
            };
        };
        TFormSelectAddress page(Page(), TAddressChoice::WithNew, TUserType::Customer);
        // Starts from the same customer in each call. After the dialog the last one added is
        // chosen. If none was added, or the user is locked, the former one stays.
        const auto chosenAfter = [&](const QString& companies) {
            page.SelectUser(Quotation().customers[0]);
            m_test->windows.Answer(add(companies));
            Click(page, "btnAddCustomer");
            const TArvRecord* user = page.GetAddressSelect().GetSelectedUser();
            return user ? user->GetValue(USERTAB::U_COMPANY) : QString();
        };
        QCOMPARE(chosenAfter("Zander Abel"), "Abel");
        QCOMPARE(chosenAfter("Maier Huber "), "Maier");
        QCOMPARE(chosenAfter(""), "Wasserwerk Süd");
        page.SetUserLocked(true);
        QCOMPARE(chosenAfter("Lenz"), "Wasserwerk Süd");
    }

    void TheGroupOfACustomerGoesWithHim()
    {
        const QString ofA = Quotation().customers[0];
        const QString ofNone = Quotation().customers[1];
        MakeDiscountGroups();
        // With a small letter and a blank, the group still has to be found as A.
        SetGroup(ofA, "a ");
        const QString basket =
            Quotation().AddBasket([](TOrder& order) { order.SetDetail(order_details::DiscountGroup, "A"); });

        TFormQuote wizard(Page(), *m_test->Stored(basket));
        const auto& page = ControlOf<QWidget>(wizard, "tshDeliveryAddress");
        auto& delivery = ControlOf<TFormSelectAddress>(page);
        auto& group = ControlOf<QComboBox>(wizard, "cbxRabattGroup");
        // Chooses the customer and returns his group, provided that the order has the one shown in
        // the box. Otherwise the items would be priced by another group than the user sees, and
        // the text returned matches no expectation.
        const auto groupOf = [&](const QString& customer) {
            delivery.SelectUser(customer);
            const TOrder& shown = wizard.CurrentOrder();
            return shown.GetDetail(order_details::DiscountGroup) == group.currentText() ? group.currentText()
                                                                                        : QString("unpriced");
        };
        QCOMPARE(group.currentText(), "A");
        QCOMPARE(groupOf(ofNone), "");
        QCOMPARE(groupOf(ofA), "A");
        // This name isn't among the discount groups. The wizard names it in a message and goes on
        // without a group.
        SetGroup(ofNone, "deleted");
        m_test->windows.Press(ModalOk);
        QCOMPARE(groupOf(ofNone), "");
        QVERIFY(m_test->windows.TakeTexts().join(u' ').contains("„deleted“"));

        // A group chosen by hand holds while the same customer is chosen again, and gives way to
        // that of another one: B stays with ofNone, then A comes with ofA.
        group.setCurrentText("B");
        emit group.activated(group.currentIndex());
        QCOMPARE(groupOf(ofNone), "B");  // by hand
        QCOMPARE(groupOf(ofA), "A");
        group.setCurrentText("B");
        emit group.activated(group.currentIndex());
        QCOMPARE(groupOf(ofA), "B");  // as after a look at his addresses

        // The stored group doesn't exist. As the customer has a valid one, that steps in, and no
        // message is expected.
        const QString copy = Quotation().AddBasket([&](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_UID, ofA);
            order.SetDetail(order_details::DiscountGroup, "renamed since");
        });
        TFormQuote ofCopy(Page(), *m_test->Stored(copy));
        QCOMPARE(ControlOf<QComboBox>(ofCopy, "cbxRabattGroup").currentText(), "A");

        // An empty O_SAVEPAGE marks a basket without a quote. A missing group is then no decision
        // of the user, and the A of the customer is shown.
        const QString ordered = Quotation().AddBasket([&](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_UID, ofA);
            order.SetFieldText(ORDERTAB::O_SAVEPAGE, {});  // no quote yet
        });
        TFormQuote afterOrder(Page(), *m_test->Stored(ordered));
        QCOMPARE(ControlOf<QComboBox>(afterOrder, "cbxRabattGroup").currentText(), "A");
    }

    void AnOrderBringsTheGroupOfItsCustomerToTheQuote()
    {
        const QString ofA = Quotation().customers[0];
        const QString ofNone = Quotation().customers[1];
        MakeDiscountGroups();
        SetGroup(ofA, "A");
        const QString basket =
            Quotation().AddBasket([](TOrder& order) { order.SetFieldText(ORDERTAB::O_UID, {}); });
        // Saves the order for this customer and returns the net sum of the quote in the same
        // basket, so it shows whether the discount has reached the quote, too. The calls build on
        // each other, as the basket keeps what the last one saved.
        const auto priceOf = [&](const QString& customer) {
            TFormOrder wizard(Page(), *m_test->Stored(basket));
            ControlOf<QCheckBox>(wizard, "cbxDirectShipment").setChecked(true);
            ControlOf<TFormSelectAddress>(wizard, "tshDeliveryAddress").SelectUser(customer);
            wizard.SetModalResult(ModalOk);
            wizard.close();
            return m_test->Stored(basket)->NetSum(Quote);
        };
        const double listed = priceOf(ofNone);
        // With A the first item falls from 129 to 116.10, and the sum from 150 to 137.10. Going
        // back to the customer without a group must take the discount off again.
        QCOMPARE_LT(priceOf(ofA), listed);
        QCOMPARE(m_test->Stored(basket)->GetDetail(order_details::DiscountGroup), "A");
        QCOMPARE(priceOf(ofNone), listed);
    }

    void ADeletedDiscountGroupIsTold()
    {
        const QString basket =
            Quotation().AddBasket([](TOrder& order) { order.SetDetail(order_details::DiscountGroup, "B"); });
        // The message comes already while the wizard is built, so the answer is queued before. No
        // groups are configured in this test, which makes B unknown. Saving then stores the empty
        // group.
        m_test->windows.Press(ModalOk);
        TFormQuote wizard(Page(), *m_test->Stored(basket));
        QVERIFY(m_test->windows.TakeTexts().join(u' ').contains("„B“"));
        QCOMPARE(ControlOf<QComboBox>(wizard, "cbxRabattGroup").currentText(), "");
        wizard.SetModalResult(ModalOk);
        wizard.close();
        QCOMPARE(m_test->Stored(basket)->GetDetail(order_details::DiscountGroup), "");
    }

    void ATypedTaxStaysUntilAnotherCountryIsChosen()
    {
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QITEMTAX", .width = 10, .isEditable = true});
        fields.Add({.key = "ORDERITEM.OI_QITEMPRICE", .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        // The first pass types and saves. The second opens the quote again and must find the 9.975
        // with its three decimals.
        for (const bool isFirst : {true, false}) {
            TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
            wizard.show();
            auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            const TBasket& basket = items.CurrentOrder().Basket;
            if (isFirst) {
                EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, "9.975");
                EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 2, "70");
                // Resets the typed price of 70. The typed tax isn't a matter of this button and
                // stays.
                Click(items, "btnResetItem");
            }
            QCOMPARE(basket.GetItem(0).QuoteCalc.GetItemTax(), 9.975);
            QCOMPARE(basket.GetItem(1).QuoteCalc.GetItemTax(), 19.0);
            if (!isFirst) {
                auto& currency = ControlOf<QComboBox>(wizard, "cbxQuoteCurrency");
                currency.setCurrentIndex(1);
                emit currency.activated(1);
                // Another country replaces even a typed tax: 9.975 gives way to the 8.1 of
                // Switzerland.
                QCOMPARE(basket.GetItem(0).QuoteCalc.GetItemTax(), 8.1);
            }
            wizard.SetModalResult(ModalOk);
            QVERIFY(wizard.close());
        }
    }

    void ATypedPriceStaysUntilItIsReset()
    {
        // These become the columns 1 to 3 of the grid: quantity, unit price and order number.
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QQUANTU", .width = 10, .isEditable = true});
        fields.Add({.key = "ORDERITEM.OI_QITEMPRICE", .width = 10, .isEditable = true});
        fields.Add({.key = "MAT.M_BESTNR", .width = 10, .isEditable = true, .isUsageField = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
        wizard.show();
        auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
        auto& grid = ControlOf<TNqStringGrid>(items, "Grid");
        const auto& reset = ControlOf<QPushButton>(items, "btnResetItem");
        const TBasketItemCalcData& item = items.CurrentOrder().Basket.GetItem(0).QuoteCalc;
        EnterInCell(grid, 0, 1, "3");
        QCOMPARE(item.GetPrice(), 193.5);
        // The list price typed by hand doesn't count as a price of the user, so there is nothing
        // to reset.
        EnterInCell(grid, 0, 2, "64.50");
        QVERIFY(!reset.isEnabled());
        // 70 differs from the 64.50 of the list and makes 3 * 70 = 210. The reset further down
        // leads back to 3 * 64.50 = 193.50.
        EnterInCell(grid, 0, 2, "70");
        QVERIFY(item.HasUserPrice() && reset.isEnabled());
        QCOMPARE(item.GetPrice(), 210.0);
        EnterInCell(grid, 0, 2, "-70");  // a part that comes back
        QCOMPARE(item.GetPrice(), -210.0);
        Click(items, "btnResetItem");
        QVERIFY(!item.HasUserPrice() && !reset.isEnabled());
        QCOMPARE(item.GetPrice(), 193.5);
        EnterInCell(grid, 0, 3, "4110-X");
        QCOMPARE(grid.OnTextNeeded(grid.Row(0), 3), "4110-X");

        // Typing needs a visible grid. The loop ends as soon as Next has reached the page of the
        // items.
        while (!items.isVisible())
            Click(wizard, "btnNext");
        QVERIFY(grid.EditCell(grid.Row(0), 1));
        auto* edit = grid.viewport()->findChildren<QLineEdit*>().last();
        edit->selectAll();
        QTest::keyClicks(edit, "5");  // still being typed when the wizard saves
        wizard.SetModalResult(ModalOk);
        wizard.close();
        QCOMPARE(m_test->Stored(Quotation().quote)->Basket.GetItem(0).QuoteCalc.GetEnteredQuantity(), 5.0);
    }

    void AQuantityMayHaveDecimals()
    {
        for (const TOrderMode mode : {Quote, Order}) {
            TStuecklistenFelder fields;
            // Column 1 takes what is typed, and column 2 shows the quantity by the field K_MENGE.
            // Column 3 is that field once more, but editable, and typing there must change the
            // same quantity.
            fields.Add(
                {.key = "ORDERITEM." + FieldsOf(mode).enteredQuantity, .width = 10, .isEditable = true});
            fields.Add({.key = "KATALOG.K_MENGE", .width = 10});
            fields.Add({.key = "KATALOG.K_MENGE", .width = 10, .isEditable = true});
            WriteStuecklistenFelder(m_test->config, keys::KeysOf(mode).basketFields, fields);
            TFormEditOrderItemQuantity items(Page(), mode);
            items.LoadOrder(*m_test->Stored(Quotation().order));
            items.show();
            auto& grid = ControlOf<TNqStringGrid>(items, "Grid");
            // 1.235 and 1.236 differ in the third decimal, so rounding to two places would be
            // noticed in the value as well as in the text.
            for (const double typed : {1.5, 0.4, 1.235, 1.236, 3.0}) {
                EnterInCell(grid, 0, 1, QLocale().toString(typed));
                QCOMPARE(items.CurrentOrder().Basket.GetItem(0).Calc(mode).GetQuantity(), typed);
                QCOMPARE(grid.TextOf(grid.Row(0), 2), QLocale().toString(typed));
            }
            // A quantity of 0 is refused with a message, and the last accepted one, 3, stays.
            m_test->windows.Press(ModalOk);
            EnterInCell(grid, 0, 1, "0", false);
            QCOMPARE(items.CurrentOrder().Basket.GetItem(0).Calc(mode).GetQuantity(), 3.0);
            EnterInCell(grid, 0, 3, "4");
            QCOMPARE(items.CurrentOrder().Basket.GetItem(0).Calc(mode).GetQuantity(), 4.0);
        }
    }

    void DigitsOnTheDeliveredQuantityAreTheOrderedOneAndOnAPriceNothing()
    {
        const TOrderItemFields& names = FieldsOf(Order);
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM." + names.quantity, .width = 10});
        fields.Add({.key = "ORDERITEM." + names.price, .width = 10});
        fields.Add({.key = "ORDERITEM." + names.enteredQuantity, .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Order).basketFields, fields);
        TFormEditOrderItemQuantity items(Page(), Order);
        items.LoadOrder(*m_test->Stored(Quotation().order));
        items.show();
        auto& grid = ControlOf<TNqStringGrid>(items, "Grid");
        // The keys go to the grid itself and not to an editor, as when a user clicks a cell and
        // starts to type. The click goes to the viewport, where item views take the mouse.
        const auto type = [&](int column, const QString& keys) {
            const QModelIndex cell = grid.model()->index(0, column);
            QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.visualRect(cell).center());
            QTest::keyClicks(&grid, keys);
        };
        // Column 1 can't be edited. The 4 opens an editor for the ordered quantity instead, whose
        // value Return then takes.
        type(1, "4");
        QTest::keyClick(grid.viewport()->findChildren<QLineEdit*>().last(), Qt::Key_Return);
        QCOMPARE(items.CurrentOrder().Basket.GetItem(0).Calc(Order).GetEnteredQuantity(), 4.0);
        // A price that can't be edited has no such counterpart. The keys do nothing, and the
        // current cell stays where the click put it.
        type(2, "-5");
        QCOMPARE(grid.currentIndex(), grid.model()->index(0, 2));
    }

    void EscAsksBeforeItDropsWhatWasTyped()
    {
        const std::unique_ptr<TOrder> order = m_test->Stored(Quotation().quote);
        for (const auto show : {&ShowQuoteWizard, &ShowOrderWizard}) {
            // Nothing has been typed yet, so Escape closes the wizard without a question.
            m_test->windows.Answer([](QWidget& wizard) { QTest::keyClick(&wizard, Qt::Key_Escape); });
            QVERIFY(!show(Page(), *order));
            // The wizard runs inside show(), so this handler does the work of the user. The first
            // Escape is answered with OK and the wizard stays, the second with No, which drops the
            // text and ends it. Both answers are used up while the handler runs, though they are
            // queued after it.
            m_test->windows.Answer([](QWidget& wizard) {
                ControlOf<QLineEdit>(wizard, "edtComment").setText("eilig");
                QTest::keyClick(&wizard, Qt::Key_Escape);
                QVERIFY(wizard.isVisible());
                QTest::keyClick(&wizard, Qt::Key_Escape);
            });
            m_test->windows.Press(ModalOk);
            m_test->windows.Press(ModalNo);
            QVERIFY(!show(Page(), *order));
            QCOMPARE(m_test->windows.TakeTexts().size(), 2);
        }
    }

    void ADelistedPartGetsItsLastPriceBack()
    {
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QITEMPRICE", .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        // In the first pass the list price is there when the wizard is built. In the second it is
        // gone since the first pass, and the stored price already counts as typed, so that no list
        // price is known.
        for (const bool isKnown : {true, false}) {
            const std::unique_ptr<TOrder> quote = m_test->Stored(Quotation().quote);
            quote->Basket.GetItem(0).QuoteCalc.SetUserPrice(!isKnown);  // as older programs stored it
            TFormQuote wizard(Page(), *quote);
            wizard.show();
            auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            // Done after the wizard is built, so that it has seen the price but can't look it up
            // again.
            Page().GetDbs().DeleteRecords(PREISE, {{PREISE::P_MATNR, "4110-0030"}});
            // Two prices one after the other: the 70 must not be remembered as the last list price
            // when 80 is typed.
            for (const QString& typed : QStringList{"70", "80"})
                EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, typed);
            if (isKnown) {
                auto& currency = ControlOf<QComboBox>(wizard, "cbxQuoteCurrency");
                currency.setCurrentIndex(1);
                emit currency.activated(1);
            } else {
                m_test->windows.Press(ModalOk);
            }
            Click(items, "btnResetItem");
            const double price = items.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetItemPrice();
            // 64.50 at the rate of 1.3 is 83.85, so the remembered price has followed the
            // currency. Without one, the reset brings a message and leaves the 80.
            QCOMPARE(price, isKnown ? 83.85 : 80.0);
            QCOMPARE(m_test->windows.TakeTexts().size(), isKnown ? 0 : 1);
        }
    }

    void TypedAmountsComeBackWithTheirCurrency()
    {
        TLandCodeRecs countries;
        TArvConfig& quotation = Page().GetQuotationConfig();
        countries.LoadFromConfig(quotation, keys::QuotationDealerCountries);
        // A rate at which rounding shows. 1250 francs are 111.61 in the base currency, but 111.61
        // * 11.2 is 1250.03. The typed amount therefore can't be calculated back and has to be
        // remembered together with its currency.
        countries.GetItem(1)->rate = 11.2;
        countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QITEMPRICE", .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
        auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
        auto& charges = *wizard.findChild<TFormAdditionalCharges*>();
        auto& currency = ControlOf<QComboBox>(wizard, "cbxQuoteCurrency");
        const auto priceIn = [&](int country) {
            currency.setCurrentIndex(country);
            emit currency.activated(country);
            return items.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetItemPrice();
        };
        wizard.show();
        // The second value makes sure that a newly typed amount replaces the remembered one.
        // Calculated back, 990 would become 989.97.
        for (const double typed : {1250.0, 990.0}) {
            priceIn(1);
            EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, QString::number(typed));
            TAdditionalCharges freight;
            freight.AddCharge("Fracht", typed, 0);
            // SetCharges() takes the amounts in the currency that is chosen at the time, so it has
            // to follow priceIn(1).
            charges.SetCharges(freight);
            QCOMPARE(priceIn(0), RoundToCents(typed / 11.2));
            QCOMPARE(charges.GetCharges().Total(), RoundToCents(typed / 11.2));
            QCOMPARE(priceIn(1), typed);
            QCOMPARE(charges.GetCharges().Total(), typed);
        }
    }

    void TheStoredTaxIsTheShownOne()
    {
        TArvConfig& quotation = Page().GetQuotationConfig();
        TLandCodeRecs countries;
        countries.LoadFromConfig(quotation, keys::QuotationDealerCountries);
        int charges = 0;
        // Rates with three decimals. 150 at 8.875 % are 13.3125 of tax, rounded to 13.31. With the
        // 887.50 for the charge of 10000 this makes 900.81, which both the wizard and the stored
        // quote must have.
        for (const double tax : {8.875, 14.975}) {
            countries.GetItem(0)->taxRate = tax;
            countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
            TAdditionalCharges defaults;
            // The charge is named after its rate, because btnDefault skips defaults that the quote
            // already has by name. So the second pass adds a second charge.
            defaults.AddCharge(QString::number(tax), 10000, tax);
            defaults.SaveToConfig(quotation, keys::DefaultCharges);
            TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
            Click(wizard, "btnDefault");
            auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            const double shown = items.CurrentOrder().Basket.TaxSum(Quote) +
                                 wizard.findChild<TFormAdditionalCharges*>()->GetCharges().TaxSum();
            wizard.SetModalResult(ModalOk);
            wizard.close();
            ++charges;  // and the one from before has the new rate, too
            // For the second pass this is 22.46 for the items and 2 * 1497.50 for the charges,
            // 3017.46 together.
            QCOMPARE(shown, RoundToCents(150 * tax / 100) + 100 * tax * charges);
            QCOMPARE(m_test->Stored(Quotation().quote)->TaxSum(Quote), shown);
        }
    }

    // Qt Test calls this function first and then runs the test of the same name once for each row.
    void ChargesTakeTheTaxOfTheirCountryAsItemsDo_data()
    {
        QTest::addColumn<bool>("isOld");
        QTest::newRow("quote") << false;
        QTest::newRow("quote of an earlier version") << true;
    }
    void ChargesTakeTheTaxOfTheirCountryAsItemsDo()
    {
        QFETCH(bool, isOld);
        TArvConfig& quotation = Page().GetQuotationConfig();
        TLandCodeRecs countries;
        countries.LoadFromConfig(quotation, keys::QuotationDealerCountries);
        const auto setTax = [&](double ofGermany) {
            countries.GetItem(0)->taxRate = ofGermany;
            countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
        };
        // Fracht has the 19 % of the country, Zoll no tax and Kran one of its own. With isOld the
        // mark is left out. The same results are expected in both rows, so the wizard has to tell
        // the charges apart without the mark, too.
        const QString basket = Quotation().AddBasket([&](TOrder& order) {
            order.Charges.AddCharge("Fracht", 10, 19);
            order.Charges.AddCharge("Zoll", 10, 0);
            order.Charges.AddCharge("Kran", 10, 21);
            if (!isOld)
                order.Charges.MarkTaxOfCountry(19);
        });
        using TTaxes = QList<double>;  // of an item and the charges
        // Opens and saves the quote and returns the stored taxes. With -1 no currency is chosen,
        // and the quote follows the country that it has.
        const auto taxesIn = [&](int country) {
            TFormQuote wizard(Page(), *m_test->Stored(basket));
            auto& currency = ControlOf<QComboBox>(wizard, "cbxQuoteCurrency");
            if (country >= 0) {
                currency.setCurrentIndex(country);
                emit currency.activated(country);
            }
            wizard.SetModalResult(ModalOk);
            wizard.close();
            const std::unique_ptr<TOrder> stored = m_test->Stored(basket);
            TTaxes taxes = {stored->Basket.GetItem(0).QuoteCalc.GetItemTax()};
            for (int i = 0; i < stored->Charges.Count(); ++i)
                taxes += stored->Charges.GetItem(i).tax;
            return taxes;
        };
        setTax(21);
        // At 21 the country happens to have the rate of Kran. The step to 22 shows that Kran
        // wasn't tied to the country by this: it stays at 21 while the item and Fracht follow.
        QCOMPARE(taxesIn(-1), TTaxes({21, 21, 0, 21}));
        setTax(22);
        QCOMPARE(taxesIn(-1), TTaxes({22, 22, 0, 21}));
        QCOMPARE(taxesIn(1), TTaxes({8.1, 8.1, 0, 21}));
        // Switzerland leaves the stored list with the setTax() that follows. The quote can't look
        // up its country any more and keeps the 8.1 until another one is chosen.
        countries.Delete(1);
        setTax(19);
        QCOMPARE(taxesIn(-1), TTaxes({8.1, 8.1, 0, 21}));
        QCOMPARE(taxesIn(0), TTaxes({19, 19, 0, 21}));
    }

    void TypedAmountsStayWhenTheRateChanges()
    {
        const QString basket = Quotation().AddBasket([](TOrder& order) {
            // Both calculations get typed prices. They are amounts in the currency of the basket,
            // so the new rate must not touch them: 70 stays 70 and doesn't become 91.
            for (const TOrderMode mode : {Quote, Order}) {
                TBasketItemCalcData& typed = order.Basket.GetItem(0).Calc(mode);
                typed.SetUserPrice(true);
                typed.SetItemPrice(70);
                typed.SetPackagePrice(70);
            }
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            order.SetFieldText(ORDERTAB::O_USEWKZ, "CHF");  // for 1.00 then, and for 1.30 now
            order.SetFieldText(ORDERTAB::O_USELKZ, "CH");
            order.Charges.AddCharge("Fracht", 100, 0);
            order.Charges.AddCharge("Nachlass", -75, 0);
        });
        TFormQuote wizard(Page(), *m_test->Stored(basket));
        wizard.SetModalResult(ModalOk);
        wizard.close();
        QCOMPARE(m_test->Stored(basket)->GetFactor(), 1.3);
        // 100 less 75. Converted by mistake, the charges would come to 32.50.
        QCOMPARE(m_test->Stored(basket)->Charges.Total(), 25.0);
        for (const TOrderMode mode : {Quote, Order})
            QCOMPARE(m_test->Stored(basket)->Basket.GetItem(0).Calc(mode).GetItemPrice(), 70.0);
    }

    void ATypedDiscountStaysInSightBelowItsLimit()
    {
        TStuecklistenFelder fields;
        for (const QString& key :
             QStringList{"ORDERITEM.OI_QQUANTU", "ORDERITEM.OI_QDISCOUNT", "ORDERITEM.OI_QPRICE"})
            fields.Add({.key = key, .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        const std::unique_ptr<TOrder> order = m_test->Stored(Quotation().quote);
        // With this type the limit is compared with the price of the position. Two pieces at 64.50
        // are 129, which is below 200.
        order->SetFieldText(ORDERTAB::O_QDTYPCAL, DiscountTypeCalcToText(TDiscountType::dtcPosPrice));
        order->Basket.GetItem(0).QuoteCalc.SetLimit(200);
        TFormEditOrderItemQuantity items(Page(), Quote);
        items.LoadOrder(*order);
        items.show();
        auto& grid = ControlOf<TNqStringGrid>(items, "Grid");
        const auto shown = [&](int column) { return grid.OnTextNeeded(grid.Row(0), column); };
        const auto& notice = ControlOf<QLabel>(items, "lblDiscount");
        // Typed without a sign, 10 is a surcharge, and the grid adds the plus to show it. Below
        // the limit it has no effect yet, which the notice says.
        EnterInCell(grid, 0, 2, "10");
        QCOMPARE(shown(2), "+10");
        QVERIFY(notice.text().contains("Der Aufschlag von Position 1 gilt erst"));
        EnterInCell(grid, 0, 2, "-10");
        QCOMPARE(shown(2), "-10");
        // The current row is now the second one. The notice must go on naming position 1, or the
        // user would lose sight of a discount that has no effect yet: the price is still 129.
        grid.SelectRow(1);  // as Enter does
        QVERIFY(notice.text().contains("Position 1 "));
        QVERIFY(notice.text().contains(QLocale().toString(200.0, 'f', 2)));
        QCOMPARE(shown(3), QLocale().toString(129.0, 'f', 2));
        // Four pieces are 258 and pass the limit. The discount applies, 258 * 0.9 = 232.20, and
        // the notice goes.
        EnterInCell(grid, 0, 1, "4");
        QCOMPARE(shown(2), "-10");
        QCOMPARE(notice.text(), "");
        QCOMPARE(shown(3), QLocale().toString(232.2, 'f', 2));
        // Beyond the limit the notice no longer speaks of it but explains the sign.
        EnterInCell(grid, 0, 2, "10");
        QCOMPARE(shown(2), "+10");
        QVERIFY(notice.text().contains("ein Aufschlag positiv"));
    }

    void ASurchargeIsToldBeforeTheWizardGoesOn()
    {
        TStuecklistenFelder fields;
        fields.Add({.key = "ORDERITEM.OI_QDISCOUNT", .width = 10, .isEditable = true});
        WriteStuecklistenFelder(m_test->config, keys::KeysOf(Quote).basketFields, fields);
        TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
        wizard.show();
        auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
        auto& grid = ControlOf<TNqStringGrid>(items, "Grid");
        auto& next = ControlOf<QPushButton>(wizard, "btnNext");
        while (!items.isVisible())
            next.click();
        // Clicks with the mouse while the cell is still being edited. Unlike click(), this takes
        // the focus from the editor, so the value is taken in the course of leaving the page.
        const auto leaveByNext = [&](const QString& typed) {
            QVERIFY(grid.EditCell(grid.Row(0), 1));
            QTest::keyClicks(grid.viewport()->findChildren<QLineEdit*>().last(), typed);
            QTest::mouseClick(&next, Qt::LeftButton);
        };
        // The first click on Next stays on the page and shows the notice about the surcharge. The
        // second one goes on, so the user is held up once and not kept there.
        leaveByNext("10");
        QVERIFY(items.isVisible());
        QVERIFY(!ControlOf<QLabel>(items, "lblDiscount").text().isEmpty());
        Settle();
        QTest::mouseClick(&next, Qt::LeftButton);
        QVERIFY(!items.isVisible());
        Click(wizard, "btnBack");
        // A discount needs no such stop: Next leaves the page at the first click.
        leaveByNext("-10");
        QVERIFY(!items.isVisible());
    }

    void ATypedDiscountStaysUntilItIsReset()
    {
        for (const TOrderMode mode : {Quote, Order}) {
            TStuecklistenFelder fields;
            fields.Add({.key = "ORDERITEM." + FieldsOf(mode).discount, .width = 10, .isEditable = true});
            WriteStuecklistenFelder(m_test->config, keys::KeysOf(mode).basketFields, fields);
            // The order uses another basket, so that the discount typed for the quote has no part
            // in it.
            const QString basket = mode == Quote ? Quotation().quote : Quotation().closedQuote;
            for (const bool isFirst : {true, false}) {
                // The common base class is enough here, as both wizards are handled alike once
                // they are built.
                std::unique_ptr<TOrderForm> wizard;
                if (mode == Quote)
                    wizard = std::make_unique<TFormQuote>(Page(), *m_test->Stored(basket));
                else
                    wizard = std::make_unique<TFormOrder>(Page(), *m_test->Stored(basket));
                wizard->show();
                auto& items = *wizard->findChild<TFormEditOrderItemQuantity*>();
                if (isFirst)
                    EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, "-10");
                const TBasketItemCalcData& item = items.CurrentOrder().Basket.GetItem(0).Calc(mode);
                // 129 less 10 percent. The second pass finds this in a newly opened wizard, so the
                // discount was stored. The reset then leads back to 129.
                QCOMPARE(item.GetPrice(), 116.1);
                if (!isFirst) {
                    Click(items, "btnResetItem");
                    QCOMPARE(item.GetPrice(), 129.0);
                }
                wizard->SetModalResult(ModalOk);
                QVERIFY(wizard->close());
            }
        }
    }

    void AnotherGroupAsksOnceAboutTypedDiscounts()
    {
        MakeDiscountGroups();
        SetGroup(Quotation().customers[1], "B");
        LetDiscountsBeTyped();
        for (const bool isAnew : {true, false}) {
            TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
            wizard.show();
            auto& groups = ControlOf<QComboBox>(wizard, "cbxRabattGroup");
            auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            const auto discountIn = [&](const QString& group) {
                groups.setCurrentText(group);
                emit groups.activated(groups.currentIndex());
                return items.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetDiscount();
            };
            QCOMPARE(discountIn("A"), -10);
            EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, "-20");
            // B gives the same 20 percent that were typed, so there is nothing to ask, and no
            // answer is queued.
            QCOMPARE(discountIn("B"), -20);  // as typed
            // Now the typed discount and that of A differ. Yes takes the -10 of the group, No
            // keeps the -20. The answer also holds for the following change to no group, which
            // brings no further question.
            m_test->windows.Press(isAnew ? ModalYes : ModalNo);
            QCOMPARE(discountIn("A"), isAnew ? -10 : -20);
            QCOMPARE(discountIn(""), isAnew ? 0 : -20);
            // A newly typed value is a new case, so the question comes again, even if the last
            // answer was No.
            EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, "-15");  // he hasn't been asked about
            m_test->windows.Press(ModalYes);
            QCOMPARE(discountIn("A"), -10);
        }

        // The order wizard has to ask, too, when its customer brings another group. Yes replaces
        // the typed -15 by the -20 of B. The discount is set in memory alone and reaches the
        // wizard through the order passed to it.
        const std::unique_ptr<TOrder> typed = m_test->Stored(Quotation().quote);
        typed->Basket.GetItem(0).QuoteCalc.SetUserDiscount(true);
        typed->Basket.GetItem(0).QuoteCalc.SetDiscount(-15);
        TFormOrder order(Page(), *typed);
        ControlOf<QCheckBox>(order, "cbxDirectShipment").setChecked(true);
        m_test->windows.Press(ModalYes);
        ControlOf<TFormSelectAddress>(order, "tshDeliveryAddress").SelectUser(Quotation().customers[1]);
        QCOMPARE(order.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetDiscount(), -20);
    }

    void AKeptDiscountStaysBelowTheLimitOfItsNewGroup()
    {
        // A limit that a position of 129 doesn't reach, so B by itself would give no discount.
        MakeDiscountGroups(100000);
        LetDiscountsBeTyped();
        // At -20 the kept discount equals that of B. It could be mistaken for the rate of the
        // group, and then the limit would take it off.
        for (const QString& typed : QStringList{"-50", "-20"}) {  // the second one is that of the group, too
            TFormQuote wizard(Page(), *m_test->Stored(Quotation().quote));
            wizard.show();
            auto& groups = ControlOf<QComboBox>(wizard, "cbxRabattGroup");
            auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            const auto price = [&] { return items.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetPrice(); };
            const double listed = price();
            EnterInCell(ControlOf<TNqStringGrid>(items, "Grid"), 0, 1, typed);
            const double discounted = price();
            QVERIFY(discounted < listed);
            // No keeps the typed discount. It then holds without regard to the limit of B, and the
            // price stays at 64.50 for -50 and at 103.20 for -20.
            m_test->windows.Press(ModalNo);
            groups.setCurrentText("B");
            emit groups.activated(groups.currentIndex());
            QCOMPARE(price(), discounted);
        }
    }

    void AnotherCustomerAsksAboutTypedPrices()
    {
        for (const bool isAnew : {true, false}) {
            const QString basket = Quotation().AddBasket([](TOrder& order) {
                TBasketItemCalcData& typed = order.Basket.GetItem(0).QuoteCalc;
                typed.BeginUserPrice(1);
                typed.SetItemPrice(50);
                typed.SetPackagePrice(50);
            });
            TFormQuote wizard(Page(), *m_test->Stored(basket));
            wizard.show();
            auto& delivery =
                *ControlOf<QWidget>(wizard, "tshDeliveryAddress").findChild<TFormSelectAddress*>();
            // Yes goes back to the list price of 64.50, No keeps the typed 50.
            m_test->windows.Press(isAnew ? ModalYes : ModalNo);
            delivery.SelectUser(Quotation().customers[1]);
            const auto& items = *wizard.findChild<TFormEditOrderItemQuantity*>();
            QCOMPARE(items.CurrentOrder().Basket.GetItem(0).QuoteCalc.GetItemPrice(), isAnew ? 64.5 : 50);
            // No answer is queued for this change, so a second question would find none.
            delivery.SelectUser(Quotation().customers[0]);  // asks once
        }
    }

    void ClosedDocumentsCanOnlyBeLookedAt()
    {
        TFormQuote quote(Page(), *m_test->Stored(Quotation().closedQuote));
        TFormOrder order(Page(), *m_test->Stored(Quotation().closedOrder));
        // Closed documents are still there to be read: Next stays enabled and the address is
        // filled in, while saving, the comment and the columns of the grid are out of reach.
        for (TOrderForm* wizard : std::initializer_list<TOrderForm*>{&quote, &order}) {
            wizard->show();
            QVERIFY(!ControlOf<QPushButton>(*wizard, "btnSave").isVisible());
            QVERIFY(!ControlOf<QLineEdit>(*wizard, "edtComment").isEnabled());
            QVERIFY(ControlOf<QPushButton>(*wizard, "btnNext").isEnabled());
            const auto& delivery = ControlOf<QWidget>(*wizard, "tshDeliveryAddress");
            QCOMPARE(ControlOf<QLineEdit>(delivery, "edtAddressName").text(), "Wasserwerk Süd");
            const TNqStringGrid& grid =
                ControlOf<TNqStringGrid>(*wizard->findChild<TFormEditOrderItemQuantity*>());
            QVERIFY(std::ranges::none_of(grid.Columns(), &TNqGridColumn::isEditable));
        }
    }

    void AClosedQuoteShowsWhatWasPrinted()
    {
        const QString quote = Quotation().AddBasket([](TOrder& order) {
            // A closed quote must not be calculated anew. From the two pieces that were wanted it
            // would come to 129 + 21 = 150, but what was printed is 258 + 21 = 279.
            order.Basket.GetItem(0).QuoteCalc.SetQuantity(4);  // two were wanted, of packages of four
            order.Basket.GetItem(0).QuoteCalc.SetPrice(258);
            // Without a currency and country of its own, the quote is shown in the base currency,
            // as EUR/DE.
            for (const QString& field : {ORDERTAB::O_USEWKZ, ORDERTAB::O_USELKZ})
                order.SetFieldText(field, {});  // as in older quotes in the base currency
            order.MakeQuoteFinal();
        });
        const TFormQuote wizard(Page(), *m_test->Stored(quote));
        QCOMPARE(ControlOf<QComboBox>(wizard, "cbxQuoteCurrency").currentText(), "EUR/DE");
        QCOMPARE(ControlOf<QLineEdit>(wizard, "edtSumWithOutTax").text(), QLocale().toString(279.0, 'f', 2));
    }

    void AnOrderKeepsWhatTheUserTookOut()
    {
        const QString basket = Quotation().quote;
        // The first pass takes the second item out and saves. The second pass must find it still
        // out, instead of ticking again what the quote has.
        for (const bool isFirst : {true, false}) {
            TFormOrder wizard(Page(), *m_test->Stored(basket));
            wizard.show();
            const TBasket& items = wizard.findChild<TFormEditOrderItemQuantity*>()->CurrentOrder().Basket;
            QCOMPARE(items.CountIncluded(Order), isFirst ? 2 : 1);
            if (isFirst) {
                auto& grid = ControlOf<TNqStringGrid>(*wizard.findChild<TFormEditOrderItemQuantity*>());
                // Turns the tick in the second row through the editor that the grid itself would
                // use for it.
                grid.OnEditorNeeded(grid.Row(1), 1)->TakeValue();
            }
            Click(wizard, "btnNext");  // without a direct shipment, to the supplier
            QVERIFY(wizard.findChild<QWidget*>("tshSupplierAddress")->isVisible());
            Click(wizard, "btnBack");
            QVERIFY(wizard.findChild<QWidget*>("tshCommon")->isVisible());
            ControlOf<QLineEdit>(wizard, "edtOrderNumber").setText("B-7");
            // A name of blanks must not make the basket look as if it had no order: WasOrdered()
            // has to be true below.
            ControlOf<QLineEdit>(wizard, "edtCreateUser").setText(" ");
            wizard.SetModalResult(ModalOk);
            wizard.close();
        }
        const std::unique_ptr<TOrder> order = m_test->Stored(basket);
        // Saved, but still open. Without the item taken out, the order has 2 * 64.50 = 129.
        QVERIFY(order->WasOrdered() && !order->IsOrderFinal());
        QCOMPARE(order->GetDetail(order_details::OrderNumber), "B-7");
        QCOMPARE(order->RecipientAddress.Name, "Musterwerk");
        QCOMPARE(order->NetSum(Order), 129.0);
    }

    // answer is the reply to the question whether just the rest is to be ordered, and ordered
    // lists the parts that must be ticked afterwards. No question comes for another customer, or
    // when the original has already ordered everything.
    void ACopyOrdersTheRestOfItsOriginal_data()
    {
        QTest::addColumn<bool>("isQuoted");
        QTest::addColumn<bool>("isWhole");
        QTest::addColumn<int>("customer");
        QTest::addColumn<int>("answer");  // 0 for no question
        QTest::addColumn<QStringList>("ordered");
        const QStringList both = {"4110-0030", "4110-0040"};
        const QStringList rest = {"4110-0040"};
        QTest::newRow("rest") << true << false << 0 << int(ModalOk) << rest;
        QTest::newRow("rest of an order without a quote") << false << false << 0 << int(ModalOk) << rest;
        QTest::newRow("all again") << true << false << 0 << int(ModalNo) << both;
        QTest::newRow("other customer") << true << false << 1 << 0 << both;
        QTest::newRow("nothing is left") << true << true << 0 << 0 << both;
    }
    void ACopyOrdersTheRestOfItsOriginal()
    {
        QFETCH(bool, isQuoted);
        QFETCH(bool, isWhole);
        QFETCH(int, customer);
        QFETCH(int, answer);
        QFETCH(QStringList, ordered);
        // The first item is ordered in each case, the second one if isWhole. An empty Validity
        // stands for an order that had no quote. Closing the order is what makes its items count
        // as ordered here.
        const QString original = Quotation().AddBasket([&](TOrder& order) {
            order.SetDetail(order_details::Validity, isQuoted ? QString("29991231T120000") : "");
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            order.Basket.GetItem(0).SetFieldText(ORDERITEM::OI_MVER, "former");
            order.Basket.GetItem(1).OrderCalc.SetIncluded(isWhole);
            order.MakeOrderFinal();
        });
        const std::unique_ptr<TOrder> copy =
            m_test->Stored(m_test->Stored(original)->CreateCopy(Quotation().dbs));
        copy->SetFieldText(ORDERTAB::O_UID, Quotation().customers[customer]);

        QStringList ticked;
        // The question comes before the wizard, so its answer is queued first.
        if (answer)
            m_test->windows.Press(answer);
        // Notes the ticks while the wizard is still open, then closes it without ModalOk, as
        // nothing has to be saved.
        m_test->windows.Answer([&](QWidget& wizard) {
            const TBasket& basket = wizard.findChild<TFormEditOrderItemQuantity*>()->CurrentOrder().Basket;
            for (int i = 0; i < basket.Count(); ++i)
                if (basket.GetItem(i).OrderCalc.IsIncluded())
                    ticked += basket.GetItem(i).GetMaterial().number;
            wizard.close();
        });
        ShowOrderWizard(Page(), *copy);
        QCOMPARE(ticked, ordered);
        // The message has to name the original, 000006, and the position that was ordered, 1.
        QCOMPARE(m_test->windows.TakeTexts().join(u' ').contains("000006 bestellt wurden: 1."), answer != 0);
    }

    void TheRestIsWhatAllCopiesHaveLeft()
    {
        TArvDbs& dbs = Quotation().dbs;
        // Each call stores a further copy and so uses up a number, even where the test merely
        // looks at the result. The numbers expected below depend on this.
        const auto copyOf = [&](const QString& id) {
            auto copy = m_test->Stored(m_test->Stored(id)->CreateCopy(dbs));
            copy->IncludeNewItems(Order);
            return copy;
        };
        // Orders ofFirst pieces of the first item, with or without the second, and stores the
        // basket. With isSent false the order stays open, but its pieces count all the same.
        const auto order = [&](TOrder& basket, double ofFirst, bool hasSecond, bool isSent = true) {
            basket.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            basket.Basket.GetItem(0).OrderCalc.SetQuantity(ofFirst);
            basket.Basket.GetItem(0).OrderCalc.SetIncluded(ofFirst > 0);
            basket.Basket.GetItem(1).OrderCalc.SetIncluded(hasSecond);
            if (isSent)
                basket.MakeOrderFinal();
            basket.UpdateInDataBase(dbs);
            return basket.GetId();
        };
        const QString quote = Quotation().AddBasket([&](TOrder& basket) {
            basket.SetDetail(order_details::Validity, "29991231T120000");
            basket.Basket.GetItem(0).QuoteCalc.SetQuantity(10);
        });
        order(*m_test->Stored(quote), 4, false);
        const QString second = order(*copyOf(quote), 2, false, false);
        // Ten are wanted, four are sent and two are in the open order, so four are left. The
        // second item hasn't been ordered at all and is in left, not in rest. A copy of the copy
        // must give the same result as a copy of the quote.
        for (const QString& source : {quote, second}) {
            const TOrderedParts parts = FindOrderedParts(dbs, *copyOf(source));
            QCOMPARE(parts.rest, (QMap<int, double>{{0, 4}}));
            QCOMPARE(parts.left, {1});
        }
        // These four complete the ten, and the second item is ordered as well. The copies made in
        // the loop above took 000008 and 000009, so this one is 000010.
        const QString third = order(*copyOf(second), 4, true);
        QCOMPARE(FindOrderedParts(dbs, *copyOf(third)).Describe(),
                 "!!Alle Teile wurden schon mit 000006, !!000007 (noch offen), 000010 bestellt.");
        // Cancel ends it before a wizard opens, which is why no answer for a wizard is queued.
        m_test->windows.Press(ModalCancel);
        QVERIFY(!ShowOrderWizard(Page(), *copyOf(quote)));
        // Everything had been ordered once, so a new round begins. These ten complete the first
        // item in it, and the second one is left again.
        order(*copyOf(quote), 10, false);
        const TOrderedParts parts = FindOrderedParts(dbs, *copyOf(quote));
        QCOMPARE(parts.ordered, {0});
        QCOMPARE(parts.left, {1});

        const auto copy = copyOf(quote);
        // A copy whose own quote is closed isn't compared with the earlier orders, so there is
        // nothing to describe.
        copy->MakeQuoteFinal();  // the customer wants all of this
        QCOMPARE(FindOrderedParts(dbs, *copy).Describe(), "");
    }

    void AnOrderThatIsMadeFirstMakesTheQuoteToo()
    {
        const QString basket = CreateBasket(m_test->page->GetQuotationDbs());
        m_test->Select(basket);
        QVERIFY(m_test->Items().AddCatalogueItems({{screws}}));
        // The basket has no quote yet. Saving the order has to price both sides, with four screws
        // at 0.35 each.
        TFormOrder wizard(Page(), *m_test->Stored(basket));
        wizard.SetModalResult(ModalOk);
        wizard.close();
        for (const TOrderMode mode : {Quote, Order})
            QCOMPARE(m_test->Stored(basket)->NetSum(mode), 4 * 0.35);

        const std::unique_ptr<TOrder> order = m_test->Stored(basket);  // the copy has what was ordered
        TBasketItem& item = order->Basket.GetItem(0);
        // Set in memory and not stored before CreateCopy(), which therefore has to take the 25
        // from this object. CalculateItem() brings the item in line with the new quantity first.
        item.OrderCalc.SetEnteredQuantity(25);
        order->CalculateItem(item, Order);
        const QString copy = order->CreateCopy(m_test->page->GetQuotationDbs());
        QCOMPARE(m_test->Stored(copy)->Basket.GetItem(0).QuoteCalc.GetEnteredQuantity(), 25);
    }

    void AClosedQuoteKeepsItsAddress()
    {
        const QString quote = Quotation().closedQuote;
        TAddress address;
        // A second address for the customer, in another city, so that Deliver.City tells quote and
        // order apart.
        address.InitEmpty(m_test->quotation->dbs);
        address.SetFieldText(ADDRESS::A_ID, "store");
        address.SetFieldText(ADDRESS::A_UID, Quotation().customers[0]);
        address.SetFieldText(ADDRESS::A_CITY, "Ulm");
        address.InsertIntoDataBase(m_test->quotation->dbs);

        TFormOrder wizard(Page(), *m_test->Stored(quote));
        ControlOf<QCheckBox>(wizard, "cbxDirectShipment").setChecked(true);
        ControlOf<TFormSelectAddress>(wizard, "tshDeliveryAddress").SelectAddress("store");
        wizard.SetModalResult(ModalOk);
        wizard.close();
        for (const auto& [mode, city] : {std::pair(Quote, QString("Tübingen")), {Order, "Ulm"}}) {
            TArvOrderData data;
            // Mode has to be set before Load(), as it decides whose address is taken: the quote
            // keeps Tübingen, with which it was closed, and Ulm belongs to the order alone.
            data.Mode = mode;
            data.Load(quote, m_test->config, m_test->page->GetQuotationDbs());
            QCOMPARE(data.GetValue(m_test->config, {.key = "Deliver.City"}), city);
        }
    }

    void AnOrderNamesTheDealerThatWasChosenForIt()
    {
        TArvDbs& dbs = Page().GetQuotationDbs();
        const QString quote = Quotation().closedQuote;
        const QString branch = Quotation().AddUser(TUserType::Dealer, "Pumpen Neu");
        TFormOrder wizard(Page(), *m_test->Stored(quote));
        const auto& page = ControlOf<QWidget>(wizard, "tshCommon");
        ControlOf<TFormAddressSelect>(page).SelectUserById(branch);  // without an address
        wizard.SetModalResult(ModalOk);
        wizard.close();
        // In the second pass the branch is gone from the database, and the order must still name
        // it, so the name has to be stored with the order. The deletion can't be undone, which is
        // why this case comes last.
        for (const bool isDeleted : {false, true}) {
            if (isDeleted)
                dbs.DeleteRecords(USERTAB, {{USERTAB::U_ID, branch}});
            for (const auto& [mode, company] :
                 {std::pair(Quote, QString("Pumpen Vogel")), {Order, "Pumpen Neu"}}) {
                TArvOrderData data;
                data.Mode = mode;
                data.Load(quote, m_test->config, dbs);
                QCOMPARE(data.GetValue(m_test->config, {.key = "Buyer.Company"}), company);
            }
        }
    }

    void ARecipientOfTheListReplacesTheSupplier()
    {
        const TArvBestAdress maker = {.Kind = TAddressKind::Recipient, .Name = "Hersteller", .City = "Ulm"};
        TBestAdressRecords list;
        // The list and the setting ChoosesRecipient have to be stored before the wizard is built,
        // so that the box has an entry to choose.
        list.Put(maker);
        list.SaveToConfig(m_test->config,
                          keys::StoredAddresses + GetBestAdressTypeName(TAddressKind::Recipient));
        m_test->config.Write(keys::ChoosesRecipient, true);
        TFormOrder wizard(Page(), *m_test->Stored(Quotation().quote));
        auto& stored =
            ControlOf<QComboBox>(ControlOf<QWidget>(wizard, "tshSupplierAddress"), "cbxStoredAddresses");
        stored.setCurrentIndex(0);
        // From here on the chosen address counts as the supplier in the exported data, though the
        // database has a supplier of its own.
        emit stored.activated(0);
        wizard.SetModalResult(ModalOk);
        wizard.close();
        TArvOrderData data;
        data.Mode = Order;
        data.Load(Quotation().quote, m_test->config, Page().GetQuotationDbs());
        QCOMPARE(data.GetValue(m_test->config, {.key = "Supplier.Company"}), "Hersteller");
    }

    void WithoutSuppliersTheCatalogueNamesTheRecipient()
    {
        const QString basket = Quotation().quote;
        // With the suppliers gone, the wizard has nobody to propose and falls back on the address
        // that is configured for new orders. It is stored without a choice by the user.
        m_test->page->GetQuotationDbs().DeleteRecords(
            USERTAB, {{USERTAB::U_TYPE, UserTypeToText(TUserType::Supplier)}});
        const TArvBestAdress maker = {.Kind = TAddressKind::Recipient, .Name = "Hersteller", .City = "Ulm"};
        WriteBestAdressConfig(maker, m_test->config,
                              keys::AddressesOfNewOrders + GetBestAdressConfigKey(TAddressKind::Recipient));
        TFormOrder wizard(Page(), *m_test->Stored(basket));
        wizard.SetModalResult(ModalOk);
        wizard.close();
        QCOMPARE(m_test->Stored(basket)->RecipientAddress, maker);
    }

    void AQuoteCanBeEditedAfterItsOrderWasClosed()
    {
        const QString basket = Quotation().AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            order.SetFieldText(ORDERTAB::O_COMMENT, "eilig");
            order.MakeOrderFinal();
        });
        const QString customer = Quotation().customers[1];
        // In the first pass the quote gets data of its own beside those of the closed order, in
        // the second these are changed once more.
        for (const QString& comment : QStringList{"mit Fracht", "mit Fracht und Zoll"}) {
            TFormQuote wizard(Page(), *m_test->Stored(basket));
            // With the order closed, the currency of the basket is fixed for the quote, too.
            QVERIFY(!ControlOf<QComboBox>(wizard, "cbxQuoteCurrency").isEnabled());
            ControlOf<QLineEdit>(wizard, "edtComment").setText(comment);
            const auto& page = ControlOf<QWidget>(wizard, "tshDeliveryAddress");
            ControlOf<TFormSelectAddress>(page).SelectUser(customer);
            wizard.SetModalResult(ModalOk);
            QVERIFY(wizard.close());

            const std::unique_ptr<TOrder> stored = m_test->Stored(basket);
            // Comment and customer of the record still belong to the closed order. What was saved
            // for the quote shows after RestoreHeadOfQuote(), which puts it into the loaded
            // object.
            QCOMPARE(stored->GetFieldText(ORDERTAB::O_COMMENT), "eilig");
            QCOMPARE(stored->GetFieldText(ORDERTAB::O_UID), Quotation().customers[0]);
            stored->RestoreHeadOfQuote();
            QCOMPARE(stored->GetFieldText(ORDERTAB::O_COMMENT), comment);
            QCOMPARE(stored->GetFieldText(ORDERTAB::O_UID), customer);
        }
    }

    void APartThatLeavesTheQuoteLeavesItsOpenOrder()
    {
        // Turns one tick, saves, and returns for both items whether they belong to the stored
        // order. The wizard comes as a temporary that lives until the end of the call, hence
        // auto&&. The calls below build on each other, as each starts from what the last one
        // stored.
        const auto ordered = [this](auto&& wizard, int row) {  // once the tick of this row is turned
            auto& grid = ControlOf<TNqStringGrid>(wizard, "Grid");
            grid.EditCell(grid.Row(row), 1);
            QTest::keyClick(&grid, Qt::Key_Space);
            wizard.SetModalResult(ModalOk);
            wizard.close();
            const std::unique_ptr<TOrder> stored = m_test->Stored(Quotation().order);
            return QList{stored->IsPartOf(Order, stored->Basket.GetItem(0)),
                         stored->IsPartOf(Order, stored->Basket.GetItem(1))};
        };
        const auto afterQuote = [&](int row) {
            return ordered(TFormQuote(Page(), *m_test->Stored(Quotation().order)), row);
        };
        const auto afterOrder = [&](int row) {
            return ordered(TFormOrder(Page(), *m_test->Stored(Quotation().order)), row);
        };
        // The quote loses its first item and the open order follows, which leaves 10 * 2.10 = 21.
        QCOMPARE(afterQuote(0), (QList{false, true}));
        QCOMPARE(m_test->Stored(Quotation().order)->Basket.Sum(Order), 21);
        // The second tick is turned off and on again in the order itself, which the first item
        // must not notice.
        QCOMPARE(afterOrder(1), (QList{false, false}));
        QCOMPARE(afterOrder(1), (QList{false, true}));
        // When the quote takes the first item again, the order gets it back, since it had left the
        // order just because of the quote.
        QCOMPARE(afterQuote(0), (QList{true, true}));
        // What the order has otherwise on purpose stays.
        QCOMPARE(afterOrder(0), (QList{false, true}));
        // The first item was taken out in the order itself. Turning its tick in the quote off, on
        // and off again must not bring it back.
        QCOMPARE(afterQuote(0), (QList{false, true}));
        QCOMPARE(afterQuote(0), (QList{false, true}));
        QCOMPARE(afterQuote(0), (QList{false, true}));
        // Now the order takes an item that the quote doesn't have. The following change in the
        // quote removes the second item and must leave this one in.
        QCOMPARE(afterOrder(0), (QList{true, true}));
        QCOMPARE(afterQuote(1), (QList{true, false}));

        // A closed order stays as it is, even when the quote takes its second item again.
        const std::unique_ptr<TOrder> closed = m_test->Stored(Quotation().order);
        closed->MakeOrderFinal();
        closed->UpdateInDataBase(Quotation().dbs);
        QCOMPARE(afterQuote(1), (QList{true, false}));
    }

    void TheCustomerDoesNotReadTheCommentOfTheOrder()
    {
        const QString basket = Quotation().quote;
        const auto type = [&](auto&& wizard, const QString& comment) {
            ControlOf<QLineEdit>(wizard, "edtComment").setText(comment);
            wizard.SetModalResult(ModalOk);
            wizard.close();
        };
        const auto read = [&](TOrderMode mode) {
            TArvOrderData data;
            data.Mode = mode;
            data.Load(basket, m_test->config, Page().GetQuotationDbs());
            return data.Order.GetFieldText(ORDERTAB::O_COMMENT);
        };
        // Both comments go to the same basket, and each mode must read its own. That has to hold
        // when the quote is saved again after the order, or the customer would read the remark
        // about the discount.
        type(TFormQuote(Page(), *m_test->Stored(basket)), "Danke");
        type(TFormOrder(Page(), *m_test->Stored(basket)), "35 % Rabatt");
        QCOMPARE(read(Quote), "Danke");
        type(TFormQuote(Page(), *m_test->Stored(basket)), "Vielen Dank");
        QCOMPARE(read(Quote), "Vielen Dank");
        QCOMPARE(read(Order), "35 % Rabatt");
    }

    void WithoutABaseCurrencyNothingIsPriced()
    {
        Page().GetQuotationConfig().Write(keys::QuotationCurrency, {});
        // Runs a menu command and tells whether a message spoke of the Preiskonfiguration. The
        // window that opens, be it a message or a wizard, is simply closed. The basket is selected
        // first because the command works on the selected one.
        const auto complainsAbout = [&](const QString& command, const QString& basket) {
            m_test->Select(basket);
            m_test->windows.Answer(&QWidget::close);
            m_test->page->findChild<QAction*>(command)->trigger();
            return m_test->windows.TakeTexts().join(u' ').contains("Preiskonfiguration");
        };
        const auto setUnpriced = [](TOrder& order) { order.SetFieldText(ORDERTAB::O_BASEWKZ, {}); };
        const QString basket = Quotation().AddBasket(setUnpriced);
        // A second basket for the print commands, with a time and a user in addition to the
        // missing base currency.
        const QString order = Quotation().AddBasket([&](TOrder& made) {
            setUnpriced(made);
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            made.SetFieldText(ORDERTAB::O_OFUSER, "anna");
        });
        // Opened anew after the currency was removed and the baskets were added, so that the page
        // doesn't work with what it had read before.
        m_test->Open();
        QVERIFY(complainsAbout("menuCreateQuote", basket));
        QVERIFY(complainsAbout("menuCreateOrder", basket));
        for (const QString& command : QStringList{"menuPrintQuote", "menuPrintOrder"})
            QVERIFY(complainsAbout(command, order));
        QVERIFY(!complainsAbout("menuEditOrder", Quotation().order));  // keeps its currency
        m_test->config.Write(keys::KeysOf(Order).priceFields, {});     // a catalogue without prices
        QVERIFY(!complainsAbout("menuCreateOrder", basket));
    }

    void ConflictsLeaveTheWizardOpen()
    {
        const QString basket = Quotation().quote;
        TFormQuote wizard(Page(), *m_test->Stored(basket));
        wizard.show();
        // Stands for a colleague, who saves the same field after the wizard has loaded the quote.
        TOrder other;
        other.LoadById(m_test->quotation->dbs, basket);
        other.SetFieldText(ORDERTAB::O_COMMENT, "eilig");
        other.UpdateInDataBase(m_test->quotation->dbs);
        ControlOf<QLineEdit>(wizard, "edtComment").setText("nicht eilig");
        m_test->windows.Press(ModalOk);
        // Both have changed the comment, so the two changes can't be joined. The user is told and
        // the wizard stays open with his text, while that of the colleague stays in the database.
        wizard.SetModalResult(ModalOk);
        QVERIFY(!wizard.close() && wizard.isVisible());
        QCOMPARE(m_test->Stored(basket)->GetFieldText(ORDERTAB::O_COMMENT), "eilig");
    }

    void SavingTellsWhatAColleagueHasChangedMeanwhile()
    {
        TArvDbs& dbs = m_test->quotation->dbs;
        for (const TOrderMode mode : {Quote, Order}) {
            const QString basket = mode == Quote ? Quotation().quote : Quotation().order;
            // The wizard is built before other is changed and stored, so the database is newer
            // than what the wizard knows. The user himself has changed nothing, so saving can join
            // the two but has to tell about it. Without a change no message is expected, and none
            // is answered.
            const auto saveBehind = [&](const std::function<void(TOrder&)>& change) {
                const auto other = m_test->Stored(basket);
                const auto wizard = mode == Quote
                                        ? std::unique_ptr<TOrderForm>(new TFormQuote(Page(), *other))
                                        : std::unique_ptr<TOrderForm>(new TFormOrder(Page(), *other));
                wizard->show();
                if (change) {
                    change(*other);
                    other->UpdateInDataBase(dbs);
                    m_test->windows.Press(ModalOk);
                }
                wizard->SetModalResult(ModalOk);
                // close() runs first, so the texts are those of this saving. A wizard that doesn't
                // close gives a word that fits none of the checks.
                return wizard->close() ? m_test->windows.TakeTexts().join(u' ') : QString("refused");
            };
            QCOMPARE(saveBehind({}), "");
            // Four pieces make 4 * 64.50 + 21 = 279, and 332.01 with 19 % tax. Before, it was 150
            // * 1.19 = 178.50.
            const QString quantity = saveBehind([&](TOrder& other) {
                TBasketItem& item = other.Basket.GetItem(0);
                item.Calc(mode).SetEnteredQuantity(4);
                other.CalculateItem(item, mode);
            });
            QVERIFY2(quantity.endsWith("Die Summe ist jetzt 332.01 EUR statt 178.50 EUR."),
                     qPrintable(quantity));
            // Starts from what the last step stored. Without the first item 21 * 1.19 = 24.99 are
            // left.
            const QString leftOut = saveBehind([&](TOrder& other) {
                other.Basket.GetItem(0).Calc(mode).SetIncluded(false);
                other.CalculateItems(mode);
            });
            QVERIFY2(leftOut.endsWith("Die Summe ist jetzt 24.99 EUR statt 332.01 EUR."),
                     qPrintable(leftOut));
            // A comment doesn't change the sum, so the message must not mention one.
            const QString comment =
                saveBehind([](TOrder& other) { other.SetFieldText(ORDERTAB::O_COMMENT, "eilig"); });
            QVERIFY2(comment.contains("Beide Änderungen") && !comment.contains("Summe"), qPrintable(comment));
        }
    }

    void ASaveWithoutAnAnswerIsNoChangeByOthers()
    {
        // The spy has to exist before the database is opened, so this test drops the page from
        // init() and builds its own after the spy. For the same reason test is declared later and
        // thus destroyed earlier. cleanup() then resets an empty pointer, which does nothing.
        m_test.reset();
        TEngineSpy spy;
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = test.quotation->quote;
        TFormQuote wizard(test.page->Page(), *test.Stored(basket));
        wizard.show();
        const auto save = [&](const QString& comment) {
            ControlOf<QLineEdit>(wizard, "edtComment").setText(comment);
            wizard.SetModalResult(ModalOk);
            return wizard.close();
        };
        // The record is written, but the answer to that gets lost. To the wizard this looks like a
        // failure, so it stays open, although Tor 3 is in the database.
        spy.failing = "Answer";
        test.windows.Press(ModalOk);
        QVERIFY(!save("Tor 3"));
        spy.failing.clear();
        QCOMPARE(test.Stored(basket)->GetFieldText(ORDERTAB::O_COMMENT), "Tor 3");
        // The database now differs from what the wizard had loaded, but by its own doing. It must
        // not take this for a change by a colleague and refuse to save.
        QVERIFY(save("Tor 4"));
        QCOMPARE(test.Stored(basket)->GetFieldText(ORDERTAB::O_COMMENT), "Tor 4");
    }

    void APageListsTheCustomersOfToday()
    {
        TFormSelectAddress page(Page(), TAddressChoice::WithNew, TUserType::Customer);
        page.SelectUser(Quotation().customers[1]);
        // Showing the page again makes it read the list of customers anew, while the chosen one
        // stays.
        const auto openAgain = [&] {
            page.hide();
            page.show();
            return page.GetAddressSelect().UserCount();
        };
        const int count = openAgain();
        Quotation().AddUser(TUserType::Customer, "Aalener Bad");
        QCOMPARE(openAgain(), count + 1);
        QCOMPARE(page.GetUserId(), Quotation().customers[1]);
        // Here the chosen customer himself is deleted. The page must not go on with his id or his
        // address.
        Quotation().dbs.DeleteRecords(USERTAB, {{USERTAB::U_ID, page.GetUserId()}});
        QCOMPARE(openAgain(), count);
        QVERIFY(page.GetUserId().isEmpty() && page.GetBestAdress(TAddressKind::Delivery).IsEmpty());
    }

    void AddressesAreChosenByTheirUsers()
    {
        TFormSelectAddress page(Page(), TAddressChoice::WithNew, TUserType::Customer);
        // Collects what the signal tells, to notice also when it comes too often: choosing an
        // address adds no entry, and the unknown user adds an empty id.
        QStringList told;
        connect(&page, &TFormSelectAddress::OnUserChanged, this, [&](const QString& id) { told += id; });
        page.SelectUser(Quotation().customers[1]);
        // Choosing a user doesn't yet choose one of his addresses, though he has one.
        QCOMPARE(page.GetAddressId(), "");
        page.SelectAddress(page.GetAddressSelect().GetAddressIdAt(0));
        QCOMPARE(ControlOf<QComboBox>(page, "cbxAddresses").currentText(),
                 "Molkerei Alb (Hafenstraße 7, Tübingen)");
        QCOMPARE(page.GetBestAdress(TAddressKind::Invoice).Email, "einkauf@example.com");
        page.SelectUser("unknown");
        QCOMPARE(told, QStringList({Quotation().customers[1], ""}));
        QVERIFY(page.GetBestAdress(TAddressKind::Invoice).IsEmpty());
        for (const char* typed : {"alb", "molkerei a"}) {  // any word of his name, or several
            page.SelectUser("unknown");
            // Longer than Qt waits between keys that belong together, so that the next letters
            // start a new search.
            QTest::qWait(QApplication::keyboardInputInterval() + 10);
            told.clear();
            auto& customers = ControlOf<QComboBox>(page, "cbxCustomer");
            QTest::keyClicks(&customers, QLatin1String(typed).left(2));
            // Shift sends a key event without text in the middle of the word, which must not end
            // the search. The letters are small while the name has capitals, so case doesn't count
            // either.
            QTest::keyPress(&customers, Qt::Key_Shift);  // for a capital
            QTest::keyClicks(&customers, QLatin1String(typed).mid(2));
            QTRY_COMPARE(told,
                         QStringList(Quotation().customers[1]));  // and nobody whom the first letters fit
            QCOMPARE(page.GetUserId(), Quotation().customers[1]);
        }
        QTest::qWait(QApplication::keyboardInputInterval() + 10);
        // Without a match the chosen customer stays.
        QTest::keyClicks(&ControlOf<QComboBox>(page, "cbxCustomer"), "mustermann");  // isn't there
        QCOMPARE(page.GetUserId(), Quotation().customers[1]);

        const TArvBestAdress maker = {.Name = "Hersteller", .City = "Ulm"};
        // An address given directly, without a user, switches the page to Fixed.
        page.SetBestAdress(maker);
        QCOMPARE(page.GetMode(), TAddressChoice::Fixed);
        QCOMPARE(page.GetBestAdress(TAddressKind::Recipient), maker);
        TBestAdressRecords list;
        for (const QString& name : QStringList{"Lager", "Werk", "Büro"})
            list.Put({.Name = name});
        list.Put(maker);
        page.SetBestAdressList(list);
        // PlaceName is filled here, unlike in the entry of the list. The page must recognize the
        // entry in spite of this and show its text.
        TArvBestAdress ofClosedOrder = maker;
        ofClosedOrder.PlaceName = maker.Name;
        page.SetBestAdress(ofClosedOrder);
        auto& stored = ControlOf<QComboBox>(page, "cbxStoredAddresses");
        QCOMPARE(stored.currentText(), "Hersteller (Ulm)");
        page.show();
        stored.showPopup();
        const QAbstractItemView& rows = *stored.view();
        // Row 3 is the last of the four addresses. It has to be in sight without scrolling, and
        // the list still has to stay below a height of 200 pixels.
        const QRect last = rows.visualRect(rows.model()->index(3, 1));
        QVERIFY(rows.viewport()->rect().contains(last) && rows.viewport()->height() < 200);
        stored.hidePopup();
    }
};

ORVANE_TEST(TWizardsTest)
#include "wizards_test.moc"
