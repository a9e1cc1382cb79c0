/*
 * Drives the page of order lists through its controls and checks what the grid, the tables, the
 * written files and the sent mails hold afterwards. Each test builds a TTestOrders of its own, so
 * none depends on what another has left. Windows are answered from a script, queued in the order
 * in which they will appear and before the step that opens them, as that step returns when they
 * are done. A second connection or a nested script plays what happens meanwhile. Expected rows
 * such as "1 4711 Schraube 4" give the row number and the cells; two blanks in a row mean an empty
 * cell.
 */
#include "orders/order_page.h"

#include "catalogue/drawing_list_form.h"
#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/last_prices.h"
#include "database/transfer/user_computers.h"
#include "dialogs/email_settings.h"
#include "fields/price_edit.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/user_name.h"
#include "foundation/text/dates.h"
#include "frame/frame_keys.h"
#include "frame/plugin_manager.h"
#include "frame/status_bar.h"
#include "interface/forms/blind_typing.h"
#include "interface/forms/typed_entries.h"
#include "layouts/layout_classes.h"
#include "orders/catalogue_news.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
#include "orders/quantity_dialog.h"
#include "orders/typed_parts.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/select_count.h"
#include "support/test_mail_server.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "test_orders.h"

#include <QComboBox>
#include <QFileDialog>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTabBar>

// A blank is a pause, and the pace the milliseconds for each key.
static void TypeAtPace(QWidget& dialog, const QString& typed, int pace)
{
    // No time really passes: the pace stands in the timestamps alone, so the speed of the machine
    // doesn't matter. With "4 41300070" and a pace of 4, the first key comes at 304 ms and the
    // second at 608 ms, which is a long gap before a burst with gaps of 4.
    quint64 time = 0;
    // Blanks in a row leave empty parts, and each of these adds its 300 ms: four blanks make a
    // pause of 1200 ms, and a blank at the very beginning lets the first key come after 600 ms. A
    // blank itself can't be typed in this way.
    for (const QString& part : typed.split(u' ')) {
        time += 300;
        for (const QChar key : part) {
            QKeyEvent press(QEvent::KeyPress, QTest::asciiToKey(key.toLatin1()), {}, key);
            press.setTimestamp(time += quint64(pace));
            // The focus is looked up anew for each key, since a Tab or Enter in the middle of the
            // text may have moved it to another field.
            QCoreApplication::sendEvent(dialog.focusWidget(), &press);
        }
    }
}

static void ReplacePart(TTestOrders& orders, const QString& number, const QStringList& successors)
{
    // Turns on the option for newer parts and then leads version A of the number to version A of
    // each successor. For a typed number, one successor takes the place without a question, while
    // two make the user choose. The number needs no record in the table of parts: tests also pass
    // "4710", which is known to the history alone.
    orders.config.WriteBool(keys::PartRelatedInfo + keys::HistoryPage + "\\Options\\ShowNewerParts", true);
    for (const QString& successor : successors)
        orders.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, number},
                                                     {HISTORY::H_MVER_A, "A"},
                                                     {HISTORY::H_MATNR_N, successor},
                                                     {HISTORY::H_MVER_N, "A"},
                                                     {HISTORY::H_MENGE, "1"},
                                                     {HISTORY::H_BESTFLAG, "1"}}));
}

// In the table of parts, which it makes anew
static void AddFieldOfTheMaker(TTestOrders& orders, const TArvDataBaseField& field)
{
    // The description is copied, extended and written back before the table is made, because the
    // table is created from it. As the new table starts empty, the two parts that most callers
    // order are put back by hand, and a test that needs another part has to add it afterwards.
    TArvDataBaseDescription description = *orders.config.GetDataBaseDescription();
    description.AddField(MAT, field);
    orders.config.WriteDataBaseDescription(description);
    orders.dbs.CreateTable(*description.FindTable(MAT));
    orders.AddMaterial("4711", "Schraube", "Screw");
    orders.AddMaterial("4712", "Dichtung", "Seal");
    orders.vis.Refresh();
}

// Types into "New item", and gives what is named at the end: the parts that aren't in the list.
static QString TypeItems(TTestOrders& orders, bool isToldAtEnd, const std::function<void(QWidget&)>& type)
{
    // The dialog comes first in the script and the message about lost parts second, as the message
    // appears when the dialog closes. A dialog that has closed itself after its last item mustn't
    // be closed again, hence the look at its visibility.
    orders.windows.Answer([&](QWidget& dialog) {
        type(dialog);
        if (dialog.isVisible())
            dialog.close();
    });
    // The answer to the message is queued just where one is expected, so that the script fits the
    // windows that really appear.
    if (isToldAtEnd)
        orders.windows.Press(ModalOk);
    Click(*orders.page, "btnNewItem");
    // The parts stand behind the first blank line of the message. Without a message, value(0) is
    // an empty string, and so is the result, which callers compare with an empty expectation.
    return orders.windows.TakeTexts().value(0).section("\n\n", 1);
}

// A drop-down list, for each part
static void AddSides(TTestOrders& orders, bool isMandatory)
{
    // The field becomes a drop-down list through three tables: ENUMLINK ties the field to the name
    // "Side", ENUM holds one record for each token of that name, and the multi-language field
    // gives the text that is shown.
    AddFieldOfTheMaker(orders, {"U_SIDE", 10, TDataType::Enumeration});
    orders.dbs.InsertRecord(ENUMLINK,
                            MakeRecord({{ENUMLINK::E_FELD, "MAT.U_SIDE"}, {ENUMLINK::E_VALUE, "Side"}}));
    // The third entry begins with a digit on purpose. With it, a single "4" that is typed behind a
    // pause fits an entry of the list, although it is really the end of a number such as "L-4714".
    for (const QString& side : QStringList{"links", "rechts", "4 mm"}) {
        const TArvKey key = {{ENUM::E_NAME, "Side"}, {ENUM::E_TOKEN, side}};
        TArvMultiSprache text;
        text.SetText("DE", side);
        orders.dbs.InsertRecord(ENUM, MakeRecord(key));
        orders.dbs.WriteMultiLanguageField(ENUM, key, ENUM::E_TEXT, text);
    }
    orders.vis.Refresh();
    // The fields are set after the table and the entries exist, and the restart comes last, so
    // that the page starts with all of them in place.
    SetOrderFields(orders.config, {{.key = numberKey},
                                   {.key = "MAT.U_SIDE", .isMandatory = isMandatory, .isEditable = true}});
    orders.Restart();
}

// Qt Test runs each private slot as a test, and feeds it with the rows of the slot that has the
// same name with "_data" behind it. A failing QVERIFY or QCOMPARE returns from the function in
// which it stands; inside a lambda that is the lambda, so the test itself goes on with the next
// step.
class TOrderPageTest : public QObject
{
    Q_OBJECT

    static TOrderList Stored(TTestOrders& orders)
    {
        // Reads from the database and not from the page, so it shows what would survive the page.
        // The result is the first of the user's lists even while the page shows a later one, and
        // an empty list when nothing is stored.
        return TOrderStore(orders.dbs, GetCurrentUserName()).ReadHeads().value(0);
    }

    static TOrderList OrderOf(const QStringList& prices)  // of one piece each
    {
        // The lines are made without the catalogue and carry no currency and no country. With one
        // piece each, the total is simply the sum of the prices, for example 74.00 and 7.50 give
        // 81.50.
        TOrderList order;
        for (const QString& price : prices) {
            TOrderLine line;
            line.values.Set(priceKey, price);
            line.SetQuantity(1);
            order.lines += line;
        }
        return order;
    }

    static void TypeAddress(TTestOrders& orders, TAddressKind kind, const QString& field, const QString& text)
    {
        // The address fields have the same names for every kind of address, so the kind has to be
        // chosen first; the rows of the grid follow the order of the enumeration. Typing without
        // this step would change whichever address is in view.
        ControlOf<TNqStringGrid>(*orders.page, "AddressKinds").SelectRow(int(kind));
        Type(*orders.page, field, text);
    }

private slots:
    void PartsAreAddedRaisedEditedAndKept_data()
    {
        // The same steps have to give the same list in both versions of the database.
        QTest::addColumn<int>("dataVersion");
        QTest::newRow("of today") << 41;
        QTest::newRow("without users") << 25;
    }
    void PartsAreAddedRaisedEditedAndKept()
    {
        QFETCH(int, dataVersion);
        // The default locale belongs to the whole process, so it is put back by the guard, which
        // also runs when a check fails and returns early. The German one makes "2,5" two and a
        // half and "1.000" a thousand.
        const QLocale before;
        const auto restore = qScopeGuard([&] { QLocale::setDefault(before); });
        QLocale::setDefault(QLocale("de"));
        TTestOrders orders(dataVersion);
        // Closing the window for the quantity orders nothing, and must not leave an empty list
        // behind either.
        orders.windows.Answer(&QWidget::close);
        orders.page->AddToBasket({{screws}});
        QVERIFY(!orders.page->HasBaskets());

        // The parts list asks for four screws, so 4 is offered. A quantity of 0 is refused and
        // keeps the window open, after which 2,5 is taken.
        orders.windows.Answer([](QWidget& dialog) {
            QCOMPARE(ControlOf<QLineEdit>(dialog, "edtQuantity").text(), "4");
            Type(dialog, "edtQuantity", "0");
            Confirm(dialog);
            QVERIFY(dialog.isVisible());
            Type(dialog, "edtQuantity", "2,5");
            Confirm(dialog);
        });
        // The pump's records bring its four screws and one seal in a single step. The screws join
        // the line that is there, 2,5 + 4 = 6,5, whereas the seal gets a line of its own.
        orders.page->AddToBasket({{screws}});
        orders.page->AddToBasket(AdditionsOf(
            orders.dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}, {KATALOG::K_ART, "T"}}), true));
        QCOMPARE(orders.Shown(), "1 4711 Schraube 6,5|2 4712 Dichtung 1");

        // An item has to name its part by a number or a description. The description looks like
        // markup, and the expected row at the end shows that it is kept and displayed letter by
        // letter.
        orders.windows.Answer([](QWidget& dialog) {
            Confirm(dialog);
            QVERIFY(dialog.isVisible());  // it names no part
            Type(dialog, nameKey, "<html>Fett");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, "edtQuantity", "1.000");
            Confirm(dialog);
        });
        // With all rows selected, Edit takes the one with the focus, which is the item typed last,
        // and gives it the quantity of 1000. Afterwards row 1, the seal, is selected alone and
        // deleted.
        orders.Grid().selectAll();  // the last one keeps the focus
        Click(*orders.page, "btnEditItem");
        orders.Grid().SelectRow(1);
        Click(*orders.page, "btnDeleteItem");
        // From here on a part brings one piece instead of the quantity in the parts list, so the
        // screws rise from 6,5 to 7,5 and not to 10,5. The restart proves that the result was
        // stored and not merely shown.
        orders.config.Write(keys::OrdersOnePiece, true);
        orders.Add(screws);
        orders.Restart();
        QCOMPARE(orders.Shown(), "1 4711 Schraube 7,5|2  <html>Fett 1000");
    }

    void OtherLinesOfAPartAreNamed()
    {
        TTestOrders orders;
        // A copy of the position of the screws under another running number gives the same part at
        // a second place in the same assembly. Its pieces get a line of their own, and the window
        // says how many the other lines already hold.
        TArvRecord row =
            *orders.dbs.ReadRecord(KATALOG, {{KATALOG::K_VARI, "PUMP"}, {KATALOG::K_LFDNR, "00002"}});
        row.SetValue(KATALOG::K_LFDNR, "00009");
        orders.dbs.InsertRecord(KATALOG, row);
        orders.Add(screws);
        orders.windows.Answer([](QWidget& dialog) {
            QVERIFY(std::ranges::any_of(dialog.findChildren<QLabel*>(), [](const QLabel* label) {
                return label->text().endsWith("In anderen Zeilen der Liste stehen schon: 4");
            }));
            Confirm(dialog);
        });
        orders.page->AddToBasket({{{screws.assembly, "00009"}}});
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4|2 4711 Schraube 4");

        // The part is ordered again with 3 where its line holds 4. No means that the typed
        // quantity replaces the old one, so the line ends with 3 and not with 7, and the second
        // line keeps its 4.
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, "edtQuantity", "3");
            Confirm(dialog);
        });
        orders.windows.Press(ModalNo);
        orders.page->AddToBasket({{screws}});
        QVERIFY(orders.windows.TakeTexts().last().contains("In dieser Zeile stehen schon 4"));
        QCOMPARE(orders.Shown(), "1 4711 Schraube 3|2 4711 Schraube 4");
    }

    void ThePageShowsWhatWasOrderedElsewhere()
    {
        TTestOrders orders;
        // The index is read after each addition. While the page is active, the sheet with the
        // details stays in front; when the page isn't active, an addition brings the sheet with
        // the parts to the front.
        const auto& sheets = ControlOf<QTabBar>(*orders.page, "Sheets");
        Click(*orders.page, "btnNewOrder");
        orders.Add(screws);  // a plug-in does it while the user fills in the details
        QCOMPARE(sheets.currentIndex(), 1);
        orders.page->SetActive(false);
        orders.Add(screws);
        QCOMPARE(sheets.currentIndex(), 0);
    }

    void MoreOfAPartIsOrderedAtTodaysPrice()
    {
        TTestOrders orders;
        // Prices that users may type belong to them, so the line keeps its own when more is
        // ordered. Prices of the catalogue follow it. The second round writes 0.60, because the
        // first has left 0.50 in the table, and the same value again would show no difference.
        for (const bool isTyped : {true, false}) {
            SetOrderFields(orders.config, {{.key = priceKey, .isEditable = isTyped}});
            orders.Restart();
            orders.Add(screws);
            const QString before = orders.page->Order().lines[0].values.Get(priceKey);
            orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}},
                                    MakeRecord({{PREISE::P_PREIS, isTyped ? "0.50" : "0.60"}}));
            orders.Add(screws);
            QCOMPARE(orders.page->Order().lines[0].values.Get(priceKey) == before, isTyped);
        }
    }

    void WhatIsTypedForNewPiecesHoldsForThemAlone()
    {
        TTestOrders orders;
        // Pieces belong to one line as long as their typed values agree with it. This field serves
        // as a free remark, as it is editable here.
        const QString remark = "KATALOG.K_MENGEART";
        SetOrderFields(orders.config, {{.key = numberKey},
                                       {.key = remark, .isEditable = true},
                                       {.key = priceKey, .isEditable = true},
                                       {.key = quantityKey, .isEditable = true}});
        orders.Restart();
        orders.Add(screws);
        const auto type = [&](const QString& field, const QString& value) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, "4711");
                Type(dialog, field, value);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        };
        // The first round gives one piece with the remark and one for 0.50, each in a new line
        // beside the four screws. The second round finds these lines again and raises both to 2.
        for (int i = 0; i < 2; ++i) {
            type(remark, "links");
            type(priceKey, "0.50");
        }
        // A typed price that equals the catalogue's is no difference, so this piece joins the
        // first line, 4 + 1 = 5, instead of starting a fourth one.
        type(priceKey, "0.35");  // that of the catalogue
        QCOMPARE(orders.Shown(), "1 4711  0.35 5|2 4711 links 0.35 2|3 4711  0.50 2");
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, remark, "oben");
            Confirm(dialog);
        });
        orders.page->AddToBasket({{screws}});
        QVERIFY(orders.Shown().startsWith("1 4711  0.35 5|"));
        QVERIFY(orders.Shown().endsWith("|4 4711 oben 0.35 4"));
    }

    void MoreOfAPartIsItsVersionOfToday()
    {
        TTestOrders orders;
        orders.Add(seal);
        // An update of the catalogue is played by changing the part's version from A to B, both in
        // the table of parts and at the position. Ordering the seal once more then raises the old
        // line to 2 and moves it to version B; two lines for one part would be wrong.
        const TArvKey former = {{MAT::M_MATNR, "4712"}, {MAT::M_VER, "A"}};
        orders.dbs.UpdateRecord(MAT, former, MakeRecord({{MAT::M_VER, "B"}}));
        orders.dbs.UpdateRecord(KATALOG, PositionKey(seal), MakeRecord({{KATALOG::K_MVER, "B"}}));
        orders.windows.Answer(&Confirm);
        orders.page->AddToBasket({{seal}});
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 2");
        QCOMPARE(orders.page->Order().lines[0].Material().version, "B");
    }

    void MoreOfAPartTakesThePriceInViewUnlessThatIsInAnotherCurrency()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey}});
        SetAvailableCurrencies(orders.config, {"EUR", "CHF"});
        orders.AddPrice("4712", "21.50", "DE");
        orders.AddPrice("4712", "22.40", "FR");
        orders.AddPrice("4712", "20.00", "CH");
        // Changes one price of the seal, chosen by its country. The Swiss list is put into francs
        // with it, as the three prices are all added in the same way before.
        const auto change = [&](const QString& country, const QString& field, const QString& value) {
            orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_IDKEY, country}},
                                    MakeRecord({{field, value}}));
        };
        change("CH", PREISE::P_WKZ, "CHF");
        // Switches the user to the price list of a country, orders one more seal and returns the
        // price that the line has then. Country and currency are set together, since the currency
        // decides whether the line may take the new price.
        const auto add = [&](const QString& country) {
            orders.config.Write(keys::PriceCountry, country);
            SetCurrentCurrency(orders.config, country == "CH" ? "CHF" : "EUR");
            orders.Add(seal);
            return orders.page->Order().lines[0].values.Get(priceKey);
        };
        // From Germany to France the currency stays, so the line takes 22.40, the price in view.
        // Swiss francs would mix with the euros of the earlier pieces, so in the last step the
        // line stays with the French list, whose price has risen to 23.00 meanwhile, and doesn't
        // take 20.00.
        QCOMPARE(add("DE"), "21.50");
        QCOMPARE(add("FR"), "22.40");
        change("FR", PREISE::P_PREIS, "23.00");
        QCOMPARE(add("CH"), "23.00");
        QCOMPARE(orders.page->Order().lines[0].Quantity(), 3);
    }

    void AListIsComparedWithTodaysCatalogueBeforeItGoesOut_data()
    {
        // The screws are listed at 0.35, and each row gives the price of today's catalogue. Only a
        // real difference is told: "0.350" is the same amount, a price in another currency can't
        // be compared, and prices typed by users aren't the catalogue's business.
        QTest::addColumn<QString>("price");
        QTest::addColumn<QString>("currency");
        QTest::addColumn<bool>("isTyped");
        QTest::addColumn<QString>("kind");
        QTest::addColumn<QString>("told");
        QTest::newRow("another price") << "0.60"
                                       << "EUR" << false << ""
                                       << "→";
        QTest::newRow("of an enquiry") << "0.60"
                                       << "EUR" << false << orderKindInquiry << "→";
        QTest::newRow("in another format") << "0.350"
                                           << "EUR" << false << ""
                                           << "";
        QTest::newRow("in another currency") << "0.60"
                                             << "CHF" << false << ""
                                             << "";
        QTest::newRow("users type prices") << "0.60"
                                           << "EUR" << true << ""
                                           << "";
    }
    void AListIsComparedWithTodaysCatalogueBeforeItGoesOut()
    {
        QFETCH(QString, price);
        QFETCH(QString, currency);
        QFETCH(bool, isTyped);
        QFETCH(QString, kind);
        QFETCH(QString, told);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey, .isEditable = isTyped}});
        SetAvailableCurrencies(orders.config, {"EUR", "CHF"});
        orders.Restart();
        orders.Add(screws);
        orders.Add(seal);  // without a price
        // An enquiry is compared like an order. The change names the value before and after; for
        // the rows without a kind both are empty, which changes nothing.
        TOrderStore(orders.dbs, GetCurrentUserName())
            .ChangeHead(orders.page->Order(), {{BEST_H::B_ART, {.before = {}, .after = kind}}});
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}},
                                MakeRecord({{PREISE::P_PREIS, price}, {PREISE::P_WKZ, currency}}));
        // The user's currency goes along with that of the catalogue, so the row with francs is one
        // where the list alone is still in euros.
        SetCurrentCurrency(orders.config, currency);

        const QString file = orders.folder.filePath("order.xml");
        // Where nothing is told, no question may appear, and the script holds just the choice of
        // the file.
        if (!told.isEmpty())
            orders.windows.Press(ModalYes);
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        const QString texts = orders.windows.TakeTexts().join(u' ');
        // Every string contains an empty one, so the first check says nothing for the quiet rows;
        // the comparison of isEmpty() covers these. The seal has no price and mustn't be named as
        // changed.
        QVERIFY(texts.contains(told) && texts.isEmpty() == told.isEmpty() && !texts.contains("4712"));
        const TOrderList exported = ReadOrderFile(file);
        // Yes puts today's price into the file. Otherwise it has the 0.35 from before, and in both
        // cases the four pieces are unchanged.
        QCOMPARE(exported.lines[0].values.Get(priceKey), told.isEmpty() ? QString("0.35") : price);
        QCOMPARE(exported.lines[0].Quantity(), 4);
    }

    void APriceInAFieldOfTheMakerIsThatOfToday_data()
    {
        QTest::addColumn<bool>("isTyped");
        QTest::addColumn<QString>("told");
        QTest::addColumn<QString>("total");
        // Without typed prices there are eight screws at today's price, 8 × 6.00 = 48.00. With
        // typed ones, the first four stay at 5.00 and the next four at 5.50, 20.00 + 22.00 =
        // 42.00. The seal has no price and is counted beside the sum.
        QTest::newRow("changed") << false << "EUR 5.50 → EUR 6.00"
                                 << "48.00 + 1 ohne Preis";
        QTest::newRow("users type prices") << true << ""
                                           << "42.00 + 1 ohne Preis";
    }
    void APriceInAFieldOfTheMakerIsThatOfToday()
    {
        QFETCH(bool, isTyped);
        QFETCH(QString, told);
        QFETCH(QString, total);
        TTestOrders orders;
        // A price may also stand in a field that the publisher has added to the table of parts,
        // and has to be renewed as those of the price table are.
        AddFieldOfTheMaker(orders, {"U_PRICE", 11, TDataType::Price});
        SetOrderFields(orders.config, {{.key = numberKey},
                                       {.key = "MAT.U_PRICE", .isEditable = isTyped, .isAccumulated = true}});
        orders.Restart();
        const auto setPrice = [&](const QString& price) {
            orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, MakeRecord({{"U_PRICE", price}}));
        };
        // The price changes twice: between the two additions, which decides whether the new pieces
        // join the old line, and before the export, which decides whether the user is asked.
        setPrice("5.00");
        orders.Add(screws);
        orders.Add(seal);  // without a price
        setPrice("5.50");
        orders.Add(screws);  // four more
        // When prices come from the catalogue, the four new screws join the old line, so there are
        // two lines with the seal's. Typed prices of 5.00 and 5.50 can't share one.
        QVERIFY(isTyped || orders.page->Order().lines.size() == 2);
        setPrice("6.00");

        if (!told.isEmpty())
            orders.windows.Press(ModalYes);
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        const QString texts = orders.windows.TakeTexts().join(u' ');
        QVERIFY2(texts.contains(told) && texts.isEmpty() == told.isEmpty(), qPrintable(texts));
        const TOrderList order = orders.page->Order();
        // The totals are made from the page's list after the export, so they show that the prices
        // of today have been taken over into the list itself and not just into the file.
        const QString totals =
            TOrderTexts(orders.form, order, FieldsOfOrder(orders.config, order)).Totals().join(u'|');
        QVERIFY2(totals.endsWith(total), qPrintable(totals));
    }

    void AListGoesOutWithTheDateOfThatDay()
    {
        TTestOrders orders;
        orders.Add(screws);
        // Moves the list back so far that it was begun on 10 March 2026, whatever the day is on
        // which the test runs. The date typed below means the same day.
        orders.LetPass(QDate(2026, 3, 10).daysTo(QDate::currentDate()));
        const QString file = orders.folder.filePath("order.xml");
        // The date as the user's locale writes it. A negative number of days gives a day in the
        // future.
        const auto dateOf = [](int daysAgo) {
            return QLocale().toString(QDate::currentDate().addDays(-daysAgo), LocalDateFormat(QLocale()));
        };
        // Puts a date into the head of the shown list, exports it and returns the date in the
        // file. The old file is removed first, so that the result can't come from the export
        // before. An answer is given only where a question about the date is expected.
        const auto exportWith = [&](const QString& date, std::optional<int> answer = {}) {
            TOrderStore(orders.dbs, GetCurrentUserName())
                .ChangeHead(orders.page->Order(),
                            {{BEST_H::B_DATUM, {orders.page->Order().head.Get(BEST_H::B_DATUM), date}}});
            QFile::remove(file);
            if (answer)
                orders.windows.Press(*answer);
            orders.windows.Choose(file);
            Click(*orders.page, "btnExport");
            return ReadOrderFile(file).head.Get(BEST_H::B_DATUM);
        };
        // Somebody may only look up what he has ordered by telephone.
        const QString begunElsewhere = "03/10/2026";
        // The date is that of the day on which the list was begun, written in the form of another
        // country. After No it goes out as the same day in the reader's form, while the stored
        // text stays as it was, and the list doesn't count as sent.
        QCOMPARE(exportWith(begunElsewhere, ModalNo), TextOfDate({2026, 3, 10}));
        QCOMPARE(Stored(orders).head.Get(BEST_H::B_DATUM), begunElsewhere);
        QVERIFY(!Stored(orders).SentOn().isValid());
        // Yes brings today's date into the file and into the stored list alike.
        QCOMPARE(exportWith(dateOf(400), ModalYes), dateOf(0));
        QCOMPARE(Stored(orders).head.Get(BEST_H::B_DATUM), dateOf(0));
        // A text that is no date and a day in the future are what the user wants, so both leave as
        // they are and without a question.
        QCOMPARE(exportWith("as agreed"), "as agreed");
        QCOMPARE(exportWith(dateOf(-3)), dateOf(-3));

        // The maker has had the mail for a year: a copy of it isn't ordered anew.
        const QDateTime lastYear = QDateTime::currentDateTime().addDays(-300);
        // The second argument of FormatSent says whether the list went by mail, and true means
        // that it did. The changed mark is emptied as well, so that the list counts as untouched
        // since then and its export is just a copy.
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, orders.page->Order().id}},
                                MakeRecord({{SentField(), FormatSent(lastYear, true)},
                                            {ChangedField(), {}},
                                            {BEST_H::B_DATUM, dateOf(300)}}));
        QFile::remove(file);
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        QCOMPARE(ReadOrderFile(file).head.Get(BEST_H::B_DATUM), dateOf(300));

        // What went out on paper may be ordered again, which leaves it as it is.
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, orders.page->Order().id}},
                                MakeRecord({{SentField(), FormatSent(lastYear, false)}}));
        for (const int answer : {ModalNo, ModalYes}) {
            QFile::remove(file);
            orders.windows.Press(answer);
            orders.windows.Choose(file);
            Click(*orders.page, "btnExport");
            // No gives a copy with the old date. Yes gives today's date in the file, but the
            // stored first list keeps its own, as the new order becomes a list with the id
            // "00002", which the page shows at the end.
            QCOMPARE(ReadOrderFile(file).head.Get(BEST_H::B_DATUM), dateOf(answer == ModalNo ? 300 : 0));
            QCOMPARE(Stored(orders).head.Get(BEST_H::B_DATUM), dateOf(300));
        }
        QCOMPARE(orders.page->Order().id, "00002");
    }

    void ASentListWithAnotherRemarkGoesOutAsACopy()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey}});
        orders.Restart();
        orders.Add(screws);
        const QString file = orders.folder.filePath("order.xml");
        const QString date = TextOfDate(QDate::currentDate().addDays(-3));
        // The catalogue's price rises after the list has been filled, so the 0.35 expected below
        // proves that a copy isn't brought up to date.
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        // Neither after three days nor after thirty does a new remark make a new order. The file
        // has the remark, the old date and the old price, and the mark of the sending stays as it
        // was; no question is in the script.
        for (const int days : {3, 30}) {
            const QString sent = FormatSent(QDateTime::currentDateTime().addDays(-days), true);
            orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                    MakeRecord({{SentField(), sent}, {BEST_H::B_DATUM, date}}));
            // The record was changed behind the page, which has to read it before the remark is
            // typed.
            orders.page->ReadBasketAgain();
            Type(*orders.page, BEST_H::B_BEMERK, "Tor " + QString::number(days));
            QFile::remove(file);
            orders.windows.Choose(file);
            Click(*orders.page, "btnExport");
            const TOrderList exported = ReadOrderFile(file);
            QCOMPARE(exported.head.Get(BEST_H::B_BEMERK), "Tor " + QString::number(days));
            QCOMPARE(exported.head.Get(BEST_H::B_DATUM), date);
            QCOMPARE(exported.lines[0].values.Get(priceKey), "0.35");
            QCOMPARE(Stored(orders).head.Get(SentField()), sent);
        }

        // With other lines it is more than a copy, but the supplier has what was mailed.
        const QString sent = FormatSent(QDateTime::currentDateTime().addDays(-3), true);
        // The changed mark says that lines have changed since the mail. The export is then a new
        // order: it asks, and after Yes the file has today's date and the price of 0.60. The list
        // on the page is compared with the one before, as what was mailed must stay on record.
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                MakeRecord({{SentField(), sent}, {ChangedField(), sent}}));
        orders.page->ReadBasketAgain();
        const TOrderList mailed = orders.page->Order();
        QFile::remove(file);
        orders.windows.Press(ModalYes);
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        QCOMPARE(ReadOrderFile(file).head.Get(BEST_H::B_DATUM), TextOfDate(QDate::currentDate()));
        QCOMPARE(ReadOrderFile(file).lines[0].values.Get(priceKey), "0.60");
        QCOMPARE(orders.page->Order(), mailed);
    }

    void AListGoesOutInTheLanguageOfWhoSendsIt()
    {
        TTestOrders orders;
        orders.config.Write(keys::DatabaseLanguages, {"DE", "EN"});
        orders.Add(screws);
        orders.Add({{"BEARING", "A"}, "00001"});
        // The description stands here twice: as that of the part, and as a usage field, which
        // shows the assembly "Pump" for the parts of the pump and nothing for the bearing.
        SetOrderFields(orders.config,
                       {{.key = numberKey}, {.key = nameKey}, {.key = nameKey, .isUsageField = true}});
        TArvMultiSprache renamed;  // the next edition is no other language
        renamed.SetText("DE", "Kugellager 6204");
        renamed.SetText("EN", "Ball bearing 6204");
        // The catalogue's German name of the bearing is now "Kugellager 6204", while the line
        // still says "Kugelring".
        orders.dbs.WriteTexts(nameKey, orders.page->Order().lines[1].values.Get(numberKey), renamed);
        orders.config.SetDatabaseLanguage("EN");
        orders.Add(seal);
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        // The names of screws and pump become English with the language of the user. "Kugelring"
        // is no longer the catalogue's German text, so it isn't exchanged for the new English name
        // and stays.
        QCOMPARE(orders.Shown(), "1 4711 Screw Pump 4|2 4713 Kugelring  1|3 4712 Seal Pump 1");
        QCOMPARE(ReadOrderFile(orders.folder.filePath("order.xml")).lines[0].values.Get(nameKey), "Screw");
    }

    void PartsThatWereReplacedOrBlockedAreNamedOnce()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey}});
        orders.Restart();
        orders.Add(screws);
        orders.Add(seal);
        orders.Add({{"BEARING", "A"}, "00001"});
        // Three kinds of news come together: the screws have a successor, the seal is blocked, and
        // the bearing is blocked too, but stands in the history as a part that may be ordered.
        orders.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                     {HISTORY::H_MVER_A, "A"},
                                                     {HISTORY::H_MATNR_N, "4713"},
                                                     {HISTORY::H_MVER_N, "A"},
                                                     {HISTORY::H_BESTFLAG, "1"}}));
        orders.config.Write(keys::ShowNewerParts, true);
        for (const QString& part : QStringList{"4712", "4713"})
            orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        orders.config.Write(keys::OrdersByHistory, true);  // which allows the last one
        // Exports with one answer and returns the list of parts in the question. The file is
        // chosen only when the export goes on; after No or Cancel there is no window for it.
        const auto exportWith = [&](int answer) {
            orders.windows.Press(answer);
            if (answer != ModalNo && answer != ModalCancel)
                orders.windows.Choose(orders.folder.filePath("order.xml"));
            Click(*orders.page, "btnExport");
            return orders.windows.TakeTexts().value(0).section("\n\n", 1).remove("!!");
        };
        QCOMPARE(exportWith(ModalCancel),
                 "4711: wurde ersetzt durch 4713 Kugelring\n4712: nicht mehr bestellbar");
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        // A new price joins the entry of the same part, so the screws are named once, with the
        // price first and the successor behind it. Cancel leaves the list open.
        QVERIFY(exportWith(ModalCancel).contains("0.60, wurde ersetzt durch 4713 Kugelring\n"));
        QVERIFY(!orders.page->Order().SentOn().isValid());

        // While the question about the screws stands there, their line disappears. The answer
        // mustn't bring it back or end in an error: the list goes on with the two lines that are
        // left, and the next question names the seal alone.
        orders.windows.Answer([&](QWidget& question) {  // meanwhile, a colleague deletes the part
            TArvDbs other(orders.config);
            other.SetConnected(true);
            const TOrderList order = orders.page->Order();
            TOrderStore(other, GetCurrentUserName()).DeleteLines(order, {order.lines[0]});
            question.findChild<QButtonGroup*>()->button(ModalYes)->click();
        });
        orders.windows.Press(ModalYes);  // the blocked one, too
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        QCOMPARE(ReadOrderFile(orders.folder.filePath("order.xml")).lines.size(), 2);
        QCOMPARE(orders.windows.TakeTexts().value(1).section("\n\n", 1).remove("!!"),
                 "4712: nicht mehr bestellbar");
        orders.windows.Choose(orders.folder.filePath("copy.xml"));  // nothing is asked any more
        Click(*orders.page, "btnExport");
        QVERIFY(orders.windows.TakeTexts().isEmpty());
    }

    void SuccessorsTakeThePlaceOfAReplacedPart()
    {
        const QString remark = "KATALOG.K_MENGEART";
        TTestOrders orders;
        // The remark is editable and the price isn't, so the successors below show both: what the
        // user has typed moves along, and what the catalogue knows is read for the new part.
        SetOrderFields(orders.config,
                       {{.key = numberKey}, {.key = remark, .isEditable = true}, {.key = priceKey}});
        orders.config.Write(keys::ShowNewerParts, true);
        orders.Restart();
        orders.Add(screws);
        orders.Add(seal);
        TOrderLine line = orders.page->Order().lines[0];
        line.values.Set(remark, "links");
        TOrderStore(orders.dbs, GetCurrentUserName())
            .ChangeLines(orders.page->Order(), {{orders.page->Order().lines[0], line}});
        // The part 4713 exists already and 4714 doesn't, which is why only the latter is added.
        // Both get the same price, and the two history records make a choice necessary.
        for (const QString& successor : QStringList{"4713", "4714"}) {
            if (successor == "4714")
                orders.AddMaterial(successor, "Ring", "Ring");
            orders.AddPrice(successor, "0.90");
            orders.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                         {HISTORY::H_MVER_A, "A"},
                                                         {HISTORY::H_MATNR_N, successor},
                                                         {HISTORY::H_MVER_N, "A"}}));
        }
        // Yes asks for the successors, but the window with the choice is closed. The list must
        // then keep the screws, and nothing goes out.
        orders.windows.Press(ModalYes);
        orders.windows.Answer(&QWidget::close);  // the choice
        Click(*orders.page, "btnExport");
        QCOMPARE(orders.page->Order().lines[0].Material().number, "4711");

        orders.windows.Press(ModalYes);
        orders.windows.Answer([](QWidget& choice) { Click(choice, "btnOrder"); });
        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        // The first successor takes the line of the screws and the second comes at the end, each
        // with the remark "links", the new price and the quantity of 4. The seal stays at its
        // place between them.
        QCOMPARE(orders.Shown(), "1 4713 links 0.90 4|2 4712   1|3 4714 links 0.90 4");
        QCOMPARE(ReadOrderFile(file).lines.size(), 3);
    }

    void AnOldLineWithoutItsPartIsKnownByItsNumber()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = orderNumberKey}, {.key = priceKey}});
        const TArvKey part = {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}};
        orders.dbs.UpdateRecord(MAT, part, MakeRecord({{MAT::M_BESTNR, "100"}}));
        // The line is made first, with the order number 100 and the price 0.35, and then loses its
        // material, so that its number is all that says which part it is.
        TOrderList order;
        order.lines += MakeOrderLine(orders.dbs, "DE", {screws});
        order.lines[0].SetMaterial({});
        // The catalogue now has version B with the number 100B at this position. The old line is
        // still recognised through 100, which is version A, and so its price can be compared: 0.35
        // before, 0.60 today.
        orders.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"},
                                                 {MAT::M_VER, "B"},
                                                 {MAT::M_BESTNR, "100B"},
                                                 {MAT::M_BESTFLAG, "1"}}));
        orders.dbs.UpdateRecord(KATALOG, PositionKey(screws), MakeRecord({{KATALOG::K_MVER, "B"}}));
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        QCOMPARE(FindCatalogueNews(orders.form, order).texts, QStringList("100: 0.35 → 0.60"));
    }

    void AListThatGoesOutDuringTheQuestionKeepsItsPrices()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey}});
        orders.Restart();
        orders.Add(screws);
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        // The question offers the price of 0.60. Before Yes is clicked, another connection marks
        // the list as mailed, and from that moment its price of 0.35 is a fact that the answer
        // mustn't change.
        orders.windows.Answer([&](QWidget& question) {
            TArvDbs other(orders.config);
            other.SetConnected(true);
            const QString sent = FormatSent(QDateTime::currentDateTime(), true);
            TOrderStore(other, GetCurrentUserName())
                .ChangeHead(orders.page->Order(), {{SentField(), {{}, sent}}});
            question.findChild<QButtonGroup*>()->button(ModalYes)->click();
        });
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        QCOMPARE(orders.page->Order().lines[0].values.Get(priceKey), "0.35");
    }

    void ALongListIsComparedInFewQuestions()
    {
        // It is created before the database of the fixture, so that it is there for all of its
        // queries and outlives it.
        TSelectCount selects;
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = nameKey}, {.key = priceKey}});
        orders.config.Write(keys::ShowNewerParts, true);
        TOrderList order;
        // The forty parts get the positions from "00005" on, behind what the pump holds already,
        // hence i + 5. Each line is made with the price of 1 before the table says 2, so that all
        // forty have news. Every second one loses its material and has to be found in another way.
        for (int i = 0; i < 40; ++i) {
            const QString number = "P" + QString::number(i);
            orders.AddMaterial(number, "Teil" + number, {});
            orders.AddPrice(number, "1");
            orders.AddPart("PUMP", number);
            order.lines += MakeOrderLine(orders.dbs, "DE", {{{"PUMP", "A"}, FormatFiveDigits(i + 5)}});
            if (i % 2)
                order.lines.last().SetMaterial({});  // as an earlier program stored it
            orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, number}},
                                    MakeRecord({{PREISE::P_PREIS, "2"}}));
        }
        // Drops what the preparation has asked, so that the next count belongs to the comparison
        // alone.
        selects.Take();
        QCOMPARE(FindCatalogueNews(orders.form, order).renewed.size(), 40);
        // The limit of ten for forty lines is what matters: one query for each line would give at
        // least forty, and long lists would be slow on a server.
        QCOMPARE_LE(selects.Take(), 10);

        TOrderStore store(orders.dbs, GetCurrentUserName());
        // Noting the list as the current one lets the page open it after the restart.
        store.NoteCurrent(store.Insert(order));
        orders.Restart();
        selects.Take();
        // Position 43 is that of P38, as 38 + 5 = 43, so the piece joins a line that exists. The
        // number of lines stays at forty, and the effort mustn't grow with it.
        orders.Add({{"PUMP", "A"}, FormatFiveDigits(43)});
        const int forOneMore = selects.Take();
        QCOMPARE(orders.page->Order().lines.size(), 40);
        QCOMPARE_LE(forOneMore, 15);
    }

    void PricesAreComparedWithTheListThatTheyCameFrom_data()
    {
        QTest::addColumn<QStringList>("shown");  // the country and its currency
        QTest::addColumn<bool>("isFromBefore");  // earlier programs have stored no country
        QTest::addColumn<QString>("news");       // of the price in Germany
        // Whichever list the user looks at, the news is the new German price, as the line
        // remembers the country from which its price came.
        for (const QStringList& shown : {QStringList{"DE", "EUR"}, {"FR", "EUR"}, {"CH", "CHF"}})
            QTest::newRow(qPrintable(shown.join(u' '))) << shown << false << "23.00";
        // Without a country in the line, the list in view is taken when its currency fits. In the
        // last row the user looks at Swiss prices, and the euros of the line may be German or
        // French, so nothing is said.
        QTest::newRow("from before, chosen") << QStringList{"DE", "EUR"} << true << "23.00";
        QTest::newRow("from before, one of two") << QStringList{"CH", "CHF"} << true << "";
    }
    void PricesAreComparedWithTheListThatTheyCameFrom()
    {
        QFETCH(QStringList, shown);
        QFETCH(bool, isFromBefore);
        QFETCH(QString, news);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey}});
        const auto show = [&](const QString& country, const QString& currency) {
            orders.config.Write(keys::PriceCountry, country);
            SetCurrentCurrency(orders.config, currency);
        };
        orders.AddPrice("4712", "21.50", "DE");
        orders.AddPrice("4712", "22.40", "FR");
        orders.AddPrice("4712", "19.00", "CH");
        const TArvKey inSwitzerland = {{PREISE::P_MATNR, "4712"}, {PREISE::P_IDKEY, "CH"}};
        orders.dbs.UpdateRecord(PREISE, inSwitzerland, MakeRecord({{PREISE::P_WKZ, "CHF"}}));
        show("DE", "EUR");
        orders.Restart();
        orders.Add(seal);
        const QString file = orders.folder.filePath("order.xml");
        // The list goes through a file, because the country has to survive that way too. The
        // values are compared right after the reading.
        WriteOrderFile(orders.page->Order(), file);
        show(shown[0], shown[1]);

        TOrderList order = ReadOrderFile(file);
        QCOMPARE(order.lines[0].values, orders.page->Order().lines[0].values);
        if (isFromBefore)
            order.lines[0].values.Set(priceCountryKey, {});
        // Nothing has changed yet, so there may be no news, even though another price list may be
        // in view with 22.40 or 19.00.
        QVERIFY(FindCatalogueNews(orders.form, order).texts.isEmpty());
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4712"}, {PREISE::P_IDKEY, "DE"}},
                                MakeRecord({{PREISE::P_PREIS, "23.00"}}));
        // Reads the renewed price, or an empty string where there is none, which is what the last
        // row expects. A renewed price keeps the euros, also while the user looks at francs.
        const QList<TLineChange> renewed = FindCatalogueNews(orders.form, order).renewed;
        QCOMPARE(renewed.isEmpty() ? QString() : renewed[0].after.values.Get(priceKey), news);
        if (!renewed.isEmpty())
            QCOMPARE(renewed[0].after.values.Get(currencyKey), "EUR");
    }

    void PricesThatAreKeptInOneCurrencyNameItInTheFile()
    {
        TTestOrders orders;
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", {});
        countries.AddSimple("CH", "CHF", true, "DE", {});
        // The first country gets the rate of 2. The price field is then described as kept in the
        // Swiss currency, so a stored 21.50 is shown to a German user as 21.50 × 2 = 43.00.
        countries.GetItem(0)->SetRate(2);
        countries.SaveToConfig(orders.config, landCodesKey);
        TArvDataBaseDescription description = orders.config.BuildDataBaseDescription();
        description.tables.Find(PREISE)->fields.Find(PREISE::P_PREIS)->typeConfig =
            TPriceTypeConfig{.priceUseDefCurr = false, .priceLandCode = "CH"};
        orders.config.WriteDataBaseDescription(description);
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey, .isAccumulated = true}});
        orders.config.Write(keys::PriceCountry, "DE");
        SetCurrentCurrency(orders.config, "EUR");
        orders.AddPrice("4712", "21.50", "DE");
        // The new description has to reach the display before the page is started again.
        orders.vis.Setup(orders.config, orders.dbs);
        orders.Restart();
        orders.Add(seal);
        QVERIFY(orders.Shown().contains("43.00"));

        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        QFile written(file);
        QVERIFY(written.open(QIODevice::ReadOnly));
        const QByteArray text = written.readAll();
        // The file carries the price as it is kept, 21.50, together with the currency in which
        // that is true. With 43.00 or with EUR beside 21.50, another program would read a wrong
        // amount. Reading it back gives the same values as on the page.
        QVERIFY(text.contains(">21.50<") && text.contains(">CHF<") && !text.contains(">EUR<"));
        QCOMPARE(ReadOrderFile(file).lines[0].values, orders.page->Order().lines[0].values);

        // For a Swiss user the same line shows the stored number without any rate.
        orders.config.Write(keys::PriceCountry, "CH");
        SetCurrentCurrency(orders.config, "CHF");
        orders.Restart();
        QVERIFY(orders.Shown().contains("21.50"));
    }

    void ATypedNumberOfTheCatalogueBringsItsPart()
    {
        TTestOrders orders;
        // The order number differs from the part's number, so a line that says 4711 proves that it
        // was found through its order number.
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}},
                                MakeRecord({{MAT::M_BESTNR, "4110-0030"}}));
        const auto type = [&](const QString& number, const QString& quantity) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, number);
                Type(dialog, "edtQuantity", quantity);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        };
        // Three ways to write one number: a blank for the hyphen, the version behind a blank in a
        // small letter, and no separator with the version behind a slash. Together they give one
        // line, 3 + 1 + 1 = 5.
        type("4110 0030", "3");
        type("4110-0030 a", "1");  // with its version
        type("41100030/A", "1");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 5");
        // A mere beginning isn't a match, and neither is a version that doesn't exist. Both stay
        // as typed, with an empty description.
        type("4110-003", "1");  // only the beginning of a number
        type("4110-0030 B", "1");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 5|2 4110-003  1|3 4110-0030 B  1");
        orders.Grid().SelectRow(0);
        Click(*orders.page, "btnDeleteItem");
        orders.Add(screws);  // it stands in other assemblies, too
        orders.config.Write(keys::OrdersOnePiece, true);
        // The screws were ordered anew from the parts list with four pieces, and come last now.
        // The typed number finds this line and raises it to 6.
        type("41100030", "2");
        QCOMPARE(orders.Shown(), "1 4110-003  1|2 4110-0030 B  1|3 4711 Schraube 6");
        orders.Grid().SelectRow(0);
        // Correcting the first line gives it the part that another line has already. Its single
        // piece moves there, 6 + 1 = 7, and the line itself disappears.
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "4110-0030");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");  // the number was mistyped
        QCOMPARE(orders.Shown(), "1 4110-0030 B  1|2 4711 Schraube 7");

        // The page tells its news in the status bar of the window that owns it. The bar is made a
        // child of the owner, which therefore also deletes it.
        auto* status = new TStatusBar;
        status->AddTextPanel();
        status->setParent(orders.owner.get());
        // An unknown number is accepted, but the user is told. The same number with two more
        // pieces is raised to 3, and its row is selected.
        type("XYZ99", "1");
        QVERIFY(status->PanelText(0).startsWith("!!XYZ99 "));
        type("XYZ99", "2");
        QVERIFY(orders.Shown().endsWith("|3 XYZ99  3"));
        QCOMPARE(orders.Grid().GetSelectedRow(), 2);
        orders.Grid().SelectRow(1);
        // A description that was typed for a part of the catalogue isn't used, and the message
        // says so. Without one the message must not have that sentence.
        for (const QString& name : QStringList{"Meine", ""}) {
            orders.windows.Answer([&](QWidget& dialog) {
                Type(dialog, numberKey, "4711");
                Type(dialog, nameKey, name);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
            QCOMPARE(status->PanelText(0).endsWith("Es gelten die Angaben des Katalogs."), !name.isEmpty());
        }
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, "edtQuantity", "20");
            Confirm(dialog);
        });
        // A message about a quantity would be wrong once the quantity has been changed by hand, so
        // editing empties the bar. The same goes for a new list below, while adding and deleting
        // each bring a message of their own.
        Click(*orders.page, "btnEditItem");
        QCOMPARE(status->PanelText(0), "");  // it told of another quantity
        orders.Add(screws);
        QVERIFY(!status->PanelText(0).isEmpty());
        Click(*orders.page, "btnDeleteItem");
        QVERIFY(status->PanelText(0).endsWith("Schraube wurde aus der Bestellliste gelöscht"));
        Click(*orders.page, "btnNewOrder");
        QCOMPARE(status->PanelText(0), "");  // it told of the other list
    }

    void ATypedVersionChoosesThePart()
    {
        TTestOrders orders;
        const QString versionKey = "MAT.M_VER";
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = versionKey}, {.key = nameKey}});
        orders.AddVersion("4712", "R", "Dichtung rechts");
        // Returns a function that fills the window, because the same steps serve both for new
        // items and for editing.
        const auto type = [&](const QString& number, const QString& version) {
            return [=](QWidget& dialog) {
                Type(dialog, numberKey, number);
                Type(dialog, versionKey, version);
                Confirm(dialog);
            };
        };
        // The first two are both version R, in a small letter or also written behind the number,
        // and make one line of 2. A is a line of its own, and X exists nowhere, so it stays
        // without a description.
        for (const auto& [number, version] :
             {std::pair(QString("4712"), QString("r")), {"4712 R", "R"}, {"4712", "A"}, {"4712", "X"}}) {
            orders.windows.Answer(type(number, version));
            Click(*orders.page, "btnNewItem");
        }
        QCOMPARE(orders.Shown(), "1 4712 R Dichtung rechts 2|2 4712 A Dichtung 1|3 4712 X  1");
        // The last item is still selected when Edit is clicked. With R it becomes the part of the
        // first line, which rises to 3, and the line with X is gone.
        orders.windows.Answer(type("4712", "R"));  // it was mistyped
        Click(*orders.page, "btnEditItem");
        QCOMPARE(orders.Shown(), "1 4712 R Dichtung rechts 3|2 4712 A Dichtung 1");
    }

    void WithoutAVersionTheUserChoosesOne_data()
    {
        QTest::addColumn<int>("pace");  // milliseconds for each key
        QTest::addColumn<QString>("listed");
        QTest::addColumn<QString>("others");
        // Who types by hand can be asked which version he means, and chooses R. A scanner goes on
        // without looking at the screen, so version A is taken and the status bar names the other
        // one.
        QTest::newRow("by hand") << 60 << "1 4712 R Dichtung rechts 1" << QString();
        QTest::newRow("scanned") << 4 << "1 4712 A Dichtung 1"
                                 << "4712 R";
    }
    void WithoutAVersionTheUserChoosesOne()
    {
        QFETCH(int, pace);
        QFETCH(QString, others);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = "MAT.M_VER"}, {.key = nameKey}});
        orders.AddAssembly("VALVE", "Ventil", "Valve");
        orders.AddSubAssembly("PUMP", "VALVE");
        // Version R stands in another assembly than A, so the choice has to look beyond the pump.
        orders.AddVersion("4712", "R", "Dichtung rechts", "VALVE");
        auto* status = new TStatusBar;
        status->AddTextPanel();
        status->setParent(orders.owner.get());
        const bool isAsked = others.isEmpty();
        orders.windows.Answer([&](QWidget& dialog) {
            // Enter by hand opens the choice, which the script closes at first: the item stays
            // open and nothing is stored. The second confirmation opens the choice again. After a
            // scan the window has closed by itself.
            TypeAtPace(dialog, "4712\r", pace);
            QCOMPARE(dialog.isVisible(), isAsked);  // the user has cancelled the choice
            if (isAsked)
                Confirm(dialog);
        });
        if (isAsked) {
            // These two belong to the choices that the item above opens, in this order: the first
            // is cancelled, and the second takes a row.
            orders.windows.Answer(&QWidget::close);
            orders.windows.Answer([](QWidget& choice) {
                TNqStringGrid& rows = choice.findChild<TFormZeichnungStueckliste*>()->GridListe();
                QCOMPARE(rows.RowCount(), 2);
                rows.SelectRow(0);  // item 1 of the valve
                // The button follows the selection with a delay, so the test waits for it before
                // it clicks.
                QTRY_VERIFY(ControlOf<QPushButton>(choice, "BtnBestell").isEnabled());
                Click(choice, "BtnBestell");
            });
        }
        Click(*orders.page, "btnNewItem");
        QTEST(orders.Shown(), "listed");
        // What stands behind the heading in the status bar is compared; where the user has chosen
        // himself, there is no such heading, and the section is empty.
        QCOMPARE(status->PanelText(0).section("!!Andere Versionen: ", 1), others);
    }

    void OnlyTheUserChoosesAmongPartsThatShareANumber_data()
    {
        QTest::addColumn<int>("pace");  // milliseconds for each key
        QTest::addColumn<QString>("listed");
        QTest::newRow("by hand") << 60 << "1 900 Ring 1";
        QTest::newRow("scanned") << 4 << "1 4712  1";
    }
    void OnlyTheUserChoosesAmongPartsThatShareANumber()
    {
        QFETCH(int, pace);
        TTestOrders orders;
        orders.AddMaterial("900", "Ring", "Ring");
        orders.AddPart("PUMP", "900");
        // The number 4712 now means two parts: the seal by its own number, and the ring by its
        // order number.
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "900"}}, MakeRecord({{MAT::M_BESTNR, "4712"}}));
        orders.windows.Answer([&](QWidget& dialog) { TypeAtPace(dialog, "4712\r", pace); });
        // By hand there is a choice between both, and the second row is the ring. The scan gets no
        // window in the script, and its number stays in the list without a description, since a
        // wrong guess would order the wrong part.
        if (pace == 60)
            orders.windows.Answer([](QWidget& choice) {
                TNqStringGrid& rows = choice.findChild<TFormZeichnungStueckliste*>()->GridListe();
                QCOMPARE(rows.RowCount(), 2);
                rows.SelectRow(1);
                QTRY_VERIFY(ControlOf<QPushButton>(choice, "BtnBestell").isEnabled());
                Click(choice, "BtnBestell");
            });
        Click(*orders.page, "btnNewItem");

        // An imported list can't ask either, so a number that fits two parts gets no description
        // there.
        TOrderList imported;
        imported.lines.resize(1);
        imported.lines[0].values.Set(numberKey, "4712");
        imported.lines[0].SetQuantity(3);
        DescribeImportedNumbers(orders.dbs, "DE", imported);
        QCOMPARE(imported.lines[0].values.Get(nameKey), "");

        // The same scan into the subject of the list must not order one of the two unasked: the
        // list still shows what it showed before.
        ControlOf<QTabBar>(*orders.page, "Sheets").setCurrentIndex(1);
        ControlOf<QLineEdit>(*orders.page, BEST_H::B_BETREFF).setFocus();
        TypeAtPace(*orders.page, "4712\r", 4);  // the search offers both
        QTEST(orders.Shown(), "listed");
    }

    // From a paper with two columns: the number, Tab, the quantity, Enter. What the catalogue doesn't know
    // gets its description behind the number.
    void TabBehindAKnownNumberLeadsToTheQuantity()
    {
        TTestOrders orders;
        const auto type = [&](const QString& keys) {
            // Each key goes to the widget that has the focus at that moment, so these tests are
            // about where Tab leads.
            orders.windows.Answer([=](QWidget& dialog) {
                for (const QChar key : keys)
                    QTest::keyClick(dialog.focusWidget(), key.toLatin1());
            });
            Click(*orders.page, "btnNewItem");
        };
        // The screws collect 3 and 2 here, and then one for each of the two scans in the last
        // step, which makes 7. The unknown 9 has its description between number and quantity.
        type("4711\t\t3\r");  // a Tab for the description, which was passed over
        type("4711/A\t2\r");
        type("9\tFett\t5\r");
        type("4711\t4712\t4711\t\r");  // from a scanner that ends numbers with Tab
        QCOMPARE(orders.Shown(), "1 4711 Schraube 7|2 9 Fett 5|3 4712 Dichtung 1");
        orders.AddMaterial("41300070", "Ring", "Ring");
        orders.AddPart("PUMP", "41300070");
        // The digits run together as 1041300070, and the known number at their end separates the
        // quantity in front. So the seals rise by 10, by 1226 and then by 5, from 1 to 1242, and
        // the ring is counted three times.
        for (const QString& quantity : QStringList{"10", "1226"})  // typed, before the next number is scanned
            type("4712\t" + quantity + "41300070\t\r");
        type("4712\t541300070\r");
        QCOMPARE(orders.Shown().section(u'|', 2), "3 4712 Dichtung 1242|4 41300070 Ring 3");
        // Behind the unknown 99, Tab leads to the description. Of "241300070" the 2 is the
        // quantity of 99, and the rest is the next item. Then 5 is the quantity of that ring, and
        // the same number follows again: 3 + 5 + 1 = 9.
        type("99\t241300070\t541300070\r");  // the first is unknown, and its quantity where the name belongs
        QCOMPARE(orders.Shown().section(u'|', 3), "4 41300070 Ring 9|5 99  2");
        // Here the whole text is in the field for the quantity, and no number has been typed at
        // all. It is read as three rings, 9 + 3 = 12.
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, "edtQuantity", "341300070");  // the quantity came first
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown().section(u'|', 3), "4 41300070 Ring 12|5 99  2");
        // Starts in the field for the quantity too, but goes on with a second scan: three rings
        // and one more, 12 + 4 = 16.
        orders.windows.Answer([](QWidget& dialog) {
            auto& quantity = ControlOf<QLineEdit>(dialog, "edtQuantity");
            quantity.setFocus();
            quantity.selectAll();
            for (const QChar key : QString("341300070\t41300070\t\r"))
                QTest::keyClick(dialog.focusWidget(), key.toLatin1());
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown().section(u'|', 3), "4 41300070 Ring 16|5 99  2");

        // Although Tab passes over the description of a known part, Backtab must still reach it.
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "4712");
            for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab})
                QTest::keyClick(dialog.focusWidget(), key);
            QCOMPARE(dialog.focusWidget()->objectName(), nameKey);
            dialog.close();
        });
        Click(*orders.page, "btnNewItem");
    }

    // The catalogue doesn't know a mistyped number, and Tab behind that leads to the description.
    void AQuantityTypedBehindAnUnknownNumberIsKept_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("answer");  // whether it is the quantity; 0 where the user isn't asked
        QTest::addColumn<QString>("shown");
        // Small numbers in the field of the description are taken for the quantity without a
        // question. 608 might be either, so the user decides: Yes makes it the quantity, No leaves
        // it as the description with one piece.
        QTest::newRow("with Enter") << "47111\t12\r" << 0 << "1 47111  12";
        QTest::newRow("with Tab") << "47111\t12\t8\t3 pcs\t4711\t2\r" << 0
                                  << "1 47111  12|2 8  3|3 4711 Schraube 2";
        QTest::newRow("many") << "47111\t608\r" << int(ModalYes) << "1 47111  608";
        QTest::newRow("a name") << "47111\t608\t\r" << int(ModalNo) << "1 47111 608 1";
    }
    void AQuantityTypedBehindAnUnknownNumberIsKept()
    {
        QFETCH(QString, typed);
        QFETCH(int, answer);
        TTestOrders orders;
        orders.windows.Answer([&](QWidget& dialog) {
            // The keys go to the window and not to a certain field, and the events are handled
            // after each one, as the focus may move or a question may open in between.
            for (const QChar key : typed) {
                QTest::keyClick(dialog.windowHandle(), key.toLatin1());
                QCoreApplication::processEvents();
            }
        });
        if (answer != 0)
            orders.windows.Press(answer);
        Click(*orders.page, "btnNewItem");
        QTEST(orders.Shown(), "shown");
        // The expected number of messages is the bool itself: one if the user was asked, none
        // otherwise.
        QCOMPARE(orders.windows.TakeTexts().size(), answer != 0);
    }

    void AListedPartMayBeDescribedByANumber()
    {
        TTestOrders orders;
        // The second round edits the line of the first. There the description was filled in on
        // purpose, so "12" stays a description and isn't taken for the quantity, which remains 1.
        for (const auto& [button, field, text] :
             {std::tuple(QString("btnNewItem"), numberKey, QString("47111")),
              {"btnEditItem", nameKey, "12"}}) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, field, text);
                Confirm(dialog);
            });
            Click(*orders.page, button);
        }
        QCOMPARE(orders.Shown(), "1 47111 12 1");
    }

    void AQuantityMayStandBesideTheNumber_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("answer");  // whether it is the quantity; 0 where the user isn't asked
        QTest::addColumn<QString>("shown");
        const QString screw = "1 4711 Schraube ";
        // An "x" or a unit makes clear which is the quantity. Digits alone are asked about, and No
        // makes "4711 3" a number that the catalogue doesn't know.
        QTest::newRow("before") << "3 x 4711\r" << 0 << screw + '3';
        QTest::newRow("behind") << "4711 3 pcs\r" << 0 << screw + '3';
        QTest::newRow("digits alone") << "4711 3\r" << int(ModalYes) << screw + '3';
        // The 3 beside the number would be the quantity, but a 5 is typed into the proper field
        // afterwards, and that one counts.
        QTest::newRow("and another one") << "3 4711\t5\r" << int(ModalYes) << screw + '5';
        QTest::newRow("a version") << "4711 3\r" << int(ModalNo) << "1 4711 3  1";
        // With no known part in the text there is nothing to separate, so it stays whole. In the
        // last row "2 4714" is itself a number of the catalogue, which comes before two pieces of
        // 4714.
        QTest::newRow("of an unknown part") << "3 47111\r" << 0 << "1 3 47111  1";
        QTest::newRow("a part's own digits") << "2 4714\r" << 0 << "1 2 4714 Ring 1";
    }
    void AQuantityMayStandBesideTheNumber()
    {
        QFETCH(QString, typed);
        QFETCH(int, answer);
        TTestOrders orders;
        orders.AddMaterial("4714", "Kleiner Ring", {});
        orders.AddMaterial("2 4714", "Ring", {});
        orders.windows.Answer([&](QWidget& dialog) {
            for (const QChar key : typed)
                QTest::keyClick(dialog.focusWidget(), key.toLatin1());
        });
        if (answer != 0)
            orders.windows.Press(answer);
        Click(*orders.page, "btnNewItem");
        QTEST(orders.Shown(), "shown");
    }

    void EscAtAQuestionLeadsBackToTheField_data()
    {
        QTest::addColumn<QString>("number");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("field");  // that the question is about
        QTest::newRow("number") << "4711 3" << QString() << numberKey;
        QTest::newRow("description") << "47111"
                                     << "608" << nameKey;
    }
    void EscAtAQuestionLeadsBackToTheField()
    {
        QFETCH(QString, number);
        QFETCH(QString, name);
        QFETCH(QString, field);
        TTestOrders orders;
        // Enter and Tab both can raise the question, and after Esc both have to leave the user in
        // the field that it is about.
        for (const int endingKey : {Qt::Key_Return, Qt::Key_Tab}) {
            orders.windows.Answer([&](QWidget& dialog) {
                Type(dialog, numberKey, number);
                Type(dialog, nameKey, name);
                ControlOf<QLineEdit>(dialog, field).setFocus();
                // The answer is queued inside the dialog's own, since the question opens on top of
                // it with the next key.
                orders.windows.Answer([](QWidget& question) { QTest::keyClick(&question, Qt::Key_Escape); });
                QTest::keyClick(dialog.focusWidget(), Qt::Key(endingKey));
                QVERIFY(dialog.isVisible());
                QCOMPARE(dialog.focusWidget()->objectName(), field);
                dialog.close();
            });
            Click(*orders.page, "btnNewItem");
        }
        // Nothing was stored in either round, neither by the question nor by closing the window.
        QCOMPARE(orders.Shown(), "");
    }

    void WithoutADescriptionTheQuantityFollowsTheNumber()
    {
        TTestOrders orders;
        // The price can be typed as well, but the quantity matters more behind a number, so Tab
        // goes there and "12" doesn't become a price.
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey, .isEditable = true}});
        orders.windows.Answer([](QWidget& dialog) {
            for (const QChar key : QString("47111\t12\r"))
                QTest::keyClick(dialog.focusWidget(), key.toLatin1());
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.page->Order().lines.value(0).Quantity(), 12);
    }

    void DigitsTypedBeforeAScannedNumberAreItsQuantity_data()
    {
        QTest::addColumn<QString>("typed");  // with a pause for each blank
        QTest::addColumn<int>("pace");       // milliseconds for each key
        QTest::addColumn<QString>("shown");
        // The pause separates what was typed from what was scanned: a 4 at 304 ms, then the number
        // from 608 ms on with 4 ms between its keys. The same digits by hand, with 60 ms for each,
        // are one unknown number 441300070.
        QTest::newRow("known") << "4 41300070\r" << 4 << "1 41300070 Ring 4";
        QTest::newRow("unknown") << "12 7700-1234\r" << 4 << "1 7700-1234  12";
        // Each number stands for one item. The first has four pieces through the digit before it,
        // and the second adds one: 5.
        QTest::newRow("with Tab") << "4 41300070\t41300070\t\r" << 4 << "1 41300070 Ring 5";
        QTest::newRow("unknown, with Tab")
            << "4 77001234\t41300070\t\r" << 4 << "1 77001234  4|2 41300070 Ring 1";
        QTest::newRow("in a field of its own") << "4\t41300070\t\r" << 4 << "1 41300070 Ring 4";
        // The pause comes before the first key, so no digit stands in front of the scan, and the
        // whole of it is the number.
        QTest::newRow("without a digit") << " 441300070\r" << 4 << "1 441300070  1";
        QTest::newRow("by hand") << "4 41300070\r" << 60 << "1 441300070  1";
        // With hyphens a scan is still one number, also when it arrives in a field that waits for
        // a quantity or a description.
        QTest::newRow("with a hyphen, and Tab")
            << "4711\t4130-0070\t4130-0070\t\r" << 4 << "1 4711 Schraube 1|2 41300070 Ring 2";
        QTest::newRow("unknown ones, with Tab")
            << "7700-1234\t8800-1234\t9900-1234\t\r" << 4 << "1 7700-1234  1|2 8800-1234  1|3 9900-1234  1";
        // The field for the number is still empty when the first scan arrives behind the Tab. It
        // is taken as the part all the same.
        QTest::newRow("as the description")
            << "\t41300070\t4711\t\r" << 4 << "1 41300070 Ring 1|2 4711 Schraube 1";
    }
    void DigitsTypedBeforeAScannedNumberAreItsQuantity()
    {
        QFETCH(QString, typed);
        QFETCH(int, pace);
        TTestOrders orders;
        orders.AddMaterial("41300070", "Ring", "Ring");
        orders.AddPart("PUMP", "41300070");
        orders.windows.Answer([&](QWidget& dialog) { TypeAtPace(dialog, typed, pace); });
        Click(*orders.page, "btnNewItem");
        QTEST(orders.Shown(), "shown");
    }

    void AFieldOfThePublisherKeepsWhatIsNoPart_data()
    {
        QTest::addColumn<QString>("typed");  // into that field, with a pause for each blank
        QTest::addColumn<int>("pace");       // milliseconds for each key
        QTest::addColumn<QString>("shown");
        // What isn't a number of the catalogue stays in the field, whether scanned or typed. That
        // goes also for a text that merely ends with a known number: "12341300070" is kept whole
        // here, although in the field for the quantity such digits would be separated.
        QTest::newRow("scanned") << "GH48-0015\r" << 4 << "1 4711 GH48-0015 1";
        QTest::newRow("by hand") << "GH48-0015\r" << 60 << "1 4711 GH48-0015 1";
        QTest::newRow("with a part's digits") << "12341300070\r" << 4 << "1 4711 12341300070 1";
        // A scan that is exactly a part begins the next item, and the field of the first one stays
        // empty. Behind a pause, the text before it is kept as the value.
        QTest::newRow("a part") << "41300070\r" << 4 << "1 4711  1|2 41300070  1";
        QTest::newRow("a part behind it")
            << "GH48-0015 41300070\r" << 4 << "1 4711 GH48-0015 1|2 41300070  1";
    }
    void AFieldOfThePublisherKeepsWhatIsNoPart()
    {
        QFETCH(QString, typed);
        QFETCH(int, pace);
        TTestOrders orders;
        const QString ownKey = "KATALOG.K_MENGEART";
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = ownKey}});
        orders.AddMaterial("41300070", "Ring", "Ring");
        orders.AddPart("PUMP", "41300070");
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, numberKey, "4711");
            // The focus is put into the publisher's field before the typing, which then goes on
            // from there to later items.
            ControlOf<QLineEdit>(dialog, ownKey).setFocus();
            TypeAtPace(dialog, typed, pace);
        });
        Click(*orders.page, "btnNewItem");
        QTEST(orders.Shown(), "shown");
    }

    void WhatADropDownListLacksMayBeTheNextNumber_data()
    {
        QTest::addColumn<bool>("isMandatory");
        QTest::addColumn<QString>("typed");  // with a pause for each blank
        QTest::addColumn<int>("pace");       // milliseconds for each key
        QTest::addColumn<QString>("listed");
        QTest::addColumn<QString>("named");
        // One or two letters choose an entry, here "rechts". In the second row the x fits nothing
        // and is forgotten after the pause, so that the r can still correct the choice.
        QTest::newRow("an entry") << true << "re\r" << 60 << "1 4711 rechts 1"
                                  << "";
        QTest::newRow("corrected") << true << "l    x    r\r" << 60 << "1 4711 rechts 1"
                                   << "";
        // The field must be filled, so the item isn't finished when the next number is scanned.
        // The number can't be ordered at that moment; it is named at the end, and the item is
        // completed with the r.
        QTest::newRow("scanned") << true << "L-4712\rr\r" << 4 << "1 4711 rechts 1"
                                 << "L-4712";
        QTest::newRow("by hand") << true << "L    -    4712\rr\r" << 60 << "1 4711 rechts 1"
                                 << "L-4712";
        // The single 4 behind the pause would choose the entry "4 mm". As it continues a number
        // that is being typed, it belongs to "L-4714".
        QTest::newRow("like an entry behind a pause")
            << true << "L-    471    4\rr\r" << 60 << "1 4711 rechts 1"
            << "L-4714";
        // Without the obligation, the first item is complete and is stored. A number that the
        // catalogue knows then becomes the next item, while an unknown one is only named.
        QTest::newRow("unknown") << false << "99-123\r" << 4 << "1 4711  1"
                                 << "99-123";
        QTest::newRow("behind a whole item") << false << "L-4712\r" << 4 << "1 4711  1|2 L-4712  1"
                                             << "";
    }
    void WhatADropDownListLacksMayBeTheNextNumber()
    {
        QFETCH(bool, isMandatory);
        QFETCH(QString, typed);
        QFETCH(int, pace);
        QFETCH(QString, named);
        TTestOrders orders;
        AddSides(orders, isMandatory);
        orders.AddMaterial("L-4712", "Ring", "Ring");
        // A message at the end is expected exactly where a number should be named.
        const QString told = TypeItems(orders, !named.isEmpty(), [&](QWidget& dialog) {
            Type(dialog, numberKey, "4711");
            ControlOf<QComboBox>(dialog, "MAT.U_SIDE").setFocus();
            TypeAtPace(dialog, typed, pace);
        });
        QCOMPARE(told, named);
        QTEST(orders.Shown(), "listed");
    }

    void ANumberScannedWhileAPartOfTheCatalogueIsOrderedIsNamed()
    {
        TTestOrders orders;
        AddSides(orders, true);
        // The window serves for a single part of the parts list, so a scanned number can't become
        // the next item in it. The first two scans are remembered, and the r fills the mandatory
        // side.
        orders.windows.Answer([](QWidget& dialog) {
            ControlOf<QLineEdit>(dialog, "edtQuantity").setFocus();
            TypeAtPace(dialog, "4712\r", 4);
            TypeAtPace(dialog, "L-99\r", 4);
            TypeAtPace(dialog, "r\r", 4);
        });
        // Two messages follow each other: the one about the empty field, and at the end the one
        // with the lost numbers, which is why the second text is examined.
        orders.windows.Press(ModalOk);  // the field is still empty
        orders.windows.Press(ModalOk);
        orders.page->AddToBasket({{.position = screws}});
        QCOMPARE(orders.windows.TakeTexts().value(1).section("\n\n", 1), "4712\nL-99");
        // The quantity is still the 4 of the parts list, although two numbers were scanned into
        // its field.
        QCOMPARE(orders.Shown(), "1 4711 rechts 4");
    }

    void ANumberScannedOnAButtonEndsTheItem()
    {
        TTestOrders orders;
        orders.windows.Answer([](QWidget& dialog) {
            // Behind the quantity, Tab leads to a button. A digit typed there finishes the item
            // and begins the next, so the 8 and the 4712 each land in the field for the number.
            for (const QChar key : QString("4711\t5\t8\tFett\t2\t4712")) {
                QTest::keyClick(dialog.windowHandle(), key.toLatin1());
                QCoreApplication::processEvents();
            }
            // The window is ready for the third item: it has the new number, and nothing is left
            // of the description "Fett".
            QCOMPARE(ControlOf<QLineEdit>(dialog, numberKey).text(), "4712");
            QCOMPARE(ControlOf<QLineEdit>(dialog, nameKey).text(), "");
            dialog.close();
        });
        Click(*orders.page, "btnNewItem");
        // Closing drops the unfinished third item, while the two before it were already stored.
        QCOMPARE(orders.Shown(), "1 4711 Schraube 5|2 8 Fett 2");
    }

    void PastedCellsAreOnePart()
    {
        TTestOrders orders;
        // A row copied from a spreadsheet has tabs between the cells and a line break behind them.
        // The cells are distributed over number, description and quantity, also when the middle
        // one is empty or a unit stands behind the quantity.
        for (const QString& cells : QStringList{"4711\t3\n", "9\t\t2 Stk\r\n", "4712\r\n"}) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, cells);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        }
        QCOMPARE(orders.Shown(), "1 4711 Schraube 3|2 9  2|3 4712 Dichtung 1");

        orders.windows.Answer([](QWidget& dialog) {
            // What could mean more than one part is refused as a whole with the same error each
            // time, so that no part is lost without a word.
            for (const QString& cells : QStringList{"4711\n4712", "4711\t2\n471", "47111\tSchraube\t2"}) {
                Type(dialog, numberKey, cells);
                Confirm(dialog);
                QVERIFY(ControlOf<QLabel>(dialog, "Error").text().contains("ein Teil auf einmal"));
            }
            dialog.close();
        });
        // The closing brings two messages here. The list still has the three rows from above.
        orders.windows.Press(ModalOk);
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.windows.TakeTexts().size(), 2);
        QCOMPARE(orders.Grid().RowCount(), 3);
    }

    void ADoubtfulCellIsTheQuantityIfTheUserSaysSo()
    {
        TTestOrders orders;
        orders.windows.Answer([&](QWidget& dialog) {
            // The question comes while this window is open, so its answer is queued in here. Yes
            // makes 45 the quantity, and the 2 in the last cell is left aside.
            orders.windows.Press(ModalYes);
            Type(dialog, numberKey, "4711\tSchraube\t45\t2");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        orders.windows.Answer([&](QWidget& dialog) {
            // No means that the 4 in front isn't the quantity. The 7 typed afterwards reaches the
            // field for it, and the seal gets 7 pieces.
            orders.windows.Press(ModalNo);
            Type(dialog, numberKey, "4\t4712");
            QTest::keyClicks(dialog.focusWidget(), "7");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 45|2 4712 Dichtung 7");
    }

    void TheQuantityOfAReplacedNumberIsNotThatOfTheNext()
    {
        TTestOrders orders;
        // The screws are blocked, so their item stays in the window and can be overwritten by the
        // next number.
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}},
                                MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        orders.windows.Answer([](QWidget& dialog) {
            const auto& quantity = ControlOf<QLineEdit>(dialog, "edtQuantity");
            // Of the five cells, the 5 behind the description is the quantity, neither the 1 in
            // front nor the 1.20 at the end. When the next paste brings no quantity, the field
            // must return to 1, or five seals would be ordered.
            Type(dialog, numberKey, "1\t4711\tSchraube\t5\t1.20");
            QCOMPARE(quantity.text(), "5");
            Type(dialog, numberKey, "4712\tDichtung");
            QCOMPARE(quantity.text(), "1");
            // The same for a quantity beside the number: the 3 is filled in and belongs to the
            // refused screws, so it goes away with them when 4712 is typed.
            Type(dialog, numberKey, "3 x 4711");
            Confirm(dialog);
            QCOMPARE(quantity.text(), "3");  // the part can't be ordered
            Type(dialog, numberKey, "4712");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1");
    }

    void EscAsksBeforeItDropsATypedPart()
    {
        TTestOrders orders;
        orders.windows.Answer([](QWidget& dialog) {
            // With two values typed, Esc brings a message, and the window stays open. After one of
            // them is emptied, Esc closes without a word, so there is a single message in the end.
            Type(dialog, numberKey, "X-1");
            Type(dialog, nameKey, "Schlauch");
            QTest::keyClick(&dialog, Qt::Key_Escape);
            QVERIFY(dialog.isVisible());
            Type(dialog, nameKey, "");  // a single value is soon typed again
            QTest::keyClick(&dialog, Qt::Key_Escape);
        });
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.windows.TakeTexts().size(), 1);
    }

    void TheNextNumberIsNoQuantity()
    {
        TTestOrders orders;
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "4711");
            // A known number or a very long one in the field for the quantity is probably the next
            // part. Both are asked about and answered with No; 0 is refused without a question, so
            // two answers are enough for three values.
            for (const QString& refused : QStringList{"4712", "0", "41100080"}) {
                Type(dialog, "edtQuantity", refused);
                Confirm(dialog);
                QVERIFY(dialog.isVisible());
            }
            // A large round quantity is no reason to refuse, as it isn't taken for a number.
            Type(dialog, "edtQuantity", "100000");
            Confirm(dialog);
        });
        orders.windows.Press(ModalNo);
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnNewItem");
        const QStringList asked = orders.windows.TakeTexts();
        QVERIFY(asked.value(0).contains("4712 ") && asked.value(1).contains("41100080 "));
        QCOMPARE(orders.Shown(), "1 4711 Schraube 100000");
    }

    void ATypedNumberMayBeOfAPartWithoutPartsList()
    {
        TTestOrders orders;
        // The part has a record among the parts but no position in any assembly, so the parts list
        // alone wouldn't find it.
        orders.AddMaterial("4714", "Ersatzring", "Spare ring");
        const auto type = [&](const QString& number) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, number);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        };
        // The blank inside the number doesn't matter, and both items make one line of 2.
        type("4714");
        type("47 14");
        // Hides the positions of the seal, as a filter for another machine would. Its part is
        // found nevertheless.
        orders.HideRows(KATALOG, KATALOG::K_MATNR, {"4712"});
        type("4712");  // for another machine
        QCOMPARE(orders.Shown(), "1 4714 Ersatzring 2|2 4712 Dichtung 1");
        // The filter is taken away before the parts are blocked, so that the refusal below comes
        // from the flag alone.
        orders.dbs.GetFilter().Clear();
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4714"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4712"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        for (const QString& blocked : QStringList{"4714 Ersatzring", "4712 Dichtung"}) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, blocked.section(u' ', 0, 0));
                Confirm(dialog);
                QVERIFY(dialog.isVisible());
                QVERIFY(ControlOf<QLabel>(dialog, "Error").text().endsWith(": " + blocked));
                // Confirming again doesn't get a blocked part into the list. When the window is
                // closed, the part is named once more in a message, so each of the two rounds has
                // one.
                Confirm(dialog);  // without a look at that
                dialog.close();
            });
            orders.windows.Press(ModalOk);
            Click(*orders.page, "btnNewItem");
        }
        QCOMPARE(orders.windows.TakeTexts().size(), 2);
        QCOMPARE(orders.Shown(), "1 4714 Ersatzring 2|2 4712 Dichtung 1");
    }

    void ATypedPartOfAnotherMachineAlsoGivesWayToItsSuccessor()
    {
        TTestOrders orders;
        // The seal is replaced, blocked and hidden by the filter. The way through the history must
        // work without its position, and with a single successor no window opens.
        ReplacePart(orders, "4712", {"4713"});
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4712"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        orders.HideRows(KATALOG, KATALOG::K_MATNR, {"4712"});
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, numberKey, "4712");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4713 Kugelring 1");
    }

    void ARefusedNumberIsNamedWhenTheNextOneHasReplacedIt_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("pace");  // milliseconds for each key
        QTest::addColumn<QString>("listed");
        QTest::addColumn<QString>("named");
        const QString blocked = ": !!Im Katalog für Bestellungen gesperrt: ";
        // The scanner goes on although the first two numbers were refused, and each is overwritten
        // by the next. Both are named at the end with the reason, the later one first. Who types
        // by hand has seen the error, so nothing is repeated for him.
        QTest::newRow("ended with Enter") << "4714\r4712\r4711\r" << 4 << "1 4711 Schraube 1"
                                          << "4712" + blocked + "4712 Dichtung\n4714" + blocked + "4714 Ring";
        QTest::newRow("by hand") << "4714\r4712\r4711\r" << 60 << "1 4711 Schraube 1"
                                 << "";
        // Behind a Tab the second number lands in the field for the quantity of the blocked part.
        // It can't begin a new item while the first one stands there, so it is the one that is
        // named.
        QTest::newRow("ended with Tab") << "4714\t41100030\t" << 4  // the first one still stands there
                                        << ""
                                        << "41100030";
        QTest::newRow("unknown, ended with Tab") << "4711\t47114741\t41100030\t" << 4 << "1 4711 Schraube 1"
                                                 << "47114741";
    }
    void ARefusedNumberIsNamedWhenTheNextOneHasReplacedIt()
    {
        QFETCH(QString, typed);
        QFETCH(int, pace);
        QFETCH(QString, named);
        TTestOrders orders;
        orders.AddMaterial("4714", "Ring", "Ring");
        orders.AddMaterial("41100030", "Deckel", "Cover");
        // Blocks two parts, while the cover 41100030 and the screws can be ordered.
        for (const QString& blocked : QStringList{"4712", "4714"})
            orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, blocked}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        const QString told =
            TypeItems(orders, !named.isEmpty(), [&](QWidget& dialog) { TypeAtPace(dialog, typed, pace); });
        QCOMPARE(told, named);
        QTEST(orders.Shown(), "listed");
    }

    // Where there is no choice, no question comes between two numbers that are typed from paper.
    void ABlockedPartIsRefusedBeforeItsOtherFieldsAreAskedFor()
    {
        TTestOrders orders;
        SetOrderFields(
            orders.config,
            {{.key = numberKey}, {.key = "KATALOG.K_MENGEART", .isMandatory = true, .isEditable = true}});
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4712"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        // If the mandatory field were asked for first, "4711" would be typed into it as the unit
        // of the blocked seal. Because the block comes first, it becomes the next number, and "kg"
        // fills the field of the screws.
        orders.windows.Answer([](QWidget& dialog) { TypeAtPace(dialog, "4712\r4711\rkg\r", 4); });
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnNewItem");
        QVERIFY(
            orders.windows.TakeTexts().value(0).contains("\n\n4712: !!Im Katalog für Bestellungen gesperrt"));
        QCOMPARE(orders.Shown(), "1 4711 kg 1");
    }

    void ATypedNumberOfAReplacedPartStandsForItsSuccessors_data()
    {
        QTest::addColumn<QString>("number");
        QTest::addColumn<bool>("hasChoice");
        // The seal is blocked and has its successor in the history; the number 4710 has no record
        // among the parts at all. In the third row two successors make the user choose.
        QTest::newRow("in a parts list") << "4712" << false;
        QTest::newRow("only in the history") << "4710" << false;
        QTest::newRow("one of two") << "4710" << true;
    }
    void ATypedNumberOfAReplacedPartStandsForItsSuccessors()
    {
        QFETCH(QString, number);
        QFETCH(bool, hasChoice);
        TTestOrders orders;
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4712"}, {MAT::M_VER, "A"}},
                                MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        ReplacePart(orders, number, hasChoice ? QStringList{"4713", "4711"} : QStringList("4713"));
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, numberKey, number);
            Type(dialog, "edtQuantity", "3");
            Confirm(dialog);
            // Without a choice the item is finished at once. Otherwise the first window with the
            // choice is closed, the item stays as typed, and a second confirmation asks again.
            QCOMPARE(dialog.isVisible(), hasChoice);  // the user has cancelled the choice
            if (hasChoice)
                Confirm(dialog);
        });
        if (hasChoice) {
            orders.windows.Answer(&QWidget::close);
            orders.windows.Answer([](QWidget& choice) {
                auto& tree = ControlOf<TNqStringGrid>(choice, "treeNewerParts");
                // These keys are typed over the window with the choice, by somebody who doesn't
                // look. They must not choose anything there, and are remembered to be named
                // afterwards.
                for (const char key : QByteArray("4713\r47 11\r4711\t4711\r"))  // the next parts
                    QTest::keyClick(choice.windowHandle(), key);
                // The second entry is the part 4711, in the order in which the successors were
                // given.
                tree.SelectItem(tree.Items()[1]);
                Click(choice, "btnOrder");
            });
            // The message about the lost numbers can be typed over as well. What is typed there is
            // named in a further message, which the last answer closes.
            orders.windows.Answer([](QWidget& message) {
                for (const char key : QByteArray("4712\r"))
                    QTest::keyClick(message.windowHandle(), key);
                message.close();
            });
            orders.windows.Press(ModalOk);
        }
        Click(*orders.page, "btnNewItem");
        QStringList lost;
        for (const QString& text : orders.windows.TakeTexts())
            lost += text.section("\n\n", 1);
        // The first text gives the four numbers sorted, with the one that was typed twice standing
        // twice. The quantity of 3 goes to the chosen successor.
        QCOMPARE(lost, hasChoice ? QStringList({"47 11\n4711\n4711\n4713", "4712"}) : QStringList());
        QCOMPARE(orders.Shown(), hasChoice ? QString("1 4711 Schraube 3") : "1 4713 Kugelring 3");
    }

    void ATypedNumberIsOrderedAsInThePartsList_data()
    {
        QTest::addColumn<QStringList>("blocked");  // by its flag, or by its status when "C" is behind it
        QTest::addColumn<QString>("ordered");
        // A blocked successor doesn't replace anything, so the seal itself is ordered. If both are
        // blocked, there is nothing to order, and the window says so.
        QTest::newRow("successor blocked") << QStringList("4713") << "1 4712 Dichtung 1";
        QTest::newRow("both blocked") << QStringList{"4712", "4713"} << "";
        QTest::newRow("blocked by its status") << QStringList("4712C") << "1 4713 Kugelring 1";
        QTest::newRow("both by their status") << QStringList{"4712C", "4713C"} << "";
    }
    void ATypedNumberIsOrderedAsInThePartsList()
    {
        QFETCH(QStringList, blocked);
        QFETCH(QString, ordered);
        TTestOrders orders;
        ReplacePart(orders, "4712", {"4713"});
        // The first four characters are the number; a C behind them chooses the status as the way
        // of blocking instead of the flag.
        for (const QString& part : blocked)
            orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part.left(4)}},
                                    part.endsWith(u'C') ? MakeRecord({{MAT::M_STATUS, "C"}})
                                                        : MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, numberKey, "4712");
            Confirm(dialog);
            QCOMPARE(ControlOf<QLabel>(dialog, "Error").text().contains("gesperrt"), ordered.isEmpty());
            // Closes the window in the rows where the item was refused; in the others it has
            // closed already.
            dialog.close();
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), ordered);
    }

    // The next number may be typed over it.
    void AnItemKeepsItsQuantityWhenItIsntStoredAtOnce()
    {
        TTestOrders orders;
        ReplacePart(orders, "4710", {"4713", "4711"});
        orders.AddMaterial("41300070", "Ring", "Ring");
        orders.AddPart("PUMP", "41300070");
        orders.windows.Answer([](QWidget& dialog) {
            // After Enter the choice opens and is cancelled, so the item with 2 pieces isn't
            // stored yet when the next number is typed over it. The next number makes it ask
            // again, and then the screws get the 2 and the ring its own single piece.
            for (const QChar key : QString("4710\t2\r41300070\t\r"))
                QTest::keyClick(dialog.focusWidget(), key.toLatin1());
        });
        orders.windows.Answer(&QWidget::close);
        orders.windows.Answer([](QWidget& choice) {
            auto& tree = ControlOf<TNqStringGrid>(choice, "treeNewerParts");
            tree.SelectItem(tree.Items()[1]);
            Click(choice, "btnOrder");
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 2|2 41300070 Ring 1");
    }

    void ALineKeepsItsCurrency()
    {
        const QLocale before;
        const auto restore = qScopeGuard([&] { QLocale::setDefault(before); });
        QLocale::setDefault(QLocale("de"));
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey, .isEditable = true}});
        // The line begins in euros. Between the two steps the user's currency changes to francs,
        // and the window for editing must still show euros, since the amount was agreed in them.
        const auto type = [&](const char* button, const QString& price) {
            orders.windows.Answer([=](QWidget& dialog) {
                QCOMPARE(ControlOf<TNqPriceEdit>(dialog, priceKey).Currency(), "EUR");
                Type(dialog, priceKey, price);
                Confirm(dialog);
            });
            Click(*orders.page, QString::fromLatin1(button));
        };
        type("btnNewItem", "1250");
        SetCurrentCurrency(orders.config, "CHF");
        type("btnEditItem", "1300");
        QCOMPARE(orders.Shown(), "1 EUR 1300,00 1");
    }

    void PricesOfAnUnknownCurrencyAreBareAndNotAdded_data()
    {
        QTest::addColumn<QStringList>("currencies");  // of the catalogue
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("sum");
        // The lines have no currency. If the catalogue has just one, it must be that one, and
        // 74.00 + 7.50 = 81.50 can be added. With two it stays open which is meant, so the price
        // is bare, and there is no sum at all.
        QTest::newRow("one") << QStringList("CHF") << "CHF 74.00"
                             << "CHF 81.50";
        QTest::newRow("several") << QStringList({"EUR", "CHF"}) << "74.00"
                                 << "";
    }
    void PricesOfAnUnknownCurrencyAreBareAndNotAdded()
    {
        QFETCH(QStringList, currencies);
        QFETCH(QString, shown);
        QFETCH(QString, sum);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey, .isAccumulated = true}});
        SetAvailableCurrencies(orders.config, currencies);
        SetCurrentCurrency(orders.config, "CHF");
        orders.config.Write(keys::SamePriceFormatEverywhere, true);
        orders.config.Write(keys::CurrencyBeforePrice, true);
        const TOrderList order = OrderOf({"74.00", "7.50"});
        const TOrderTexts texts(orders.form, order, FieldsOfOrder(orders.config, order));
        // The name in front of the key says what is read: "POS." gives the value of a row, and
        // "MISC.SUM-" the total of a column.
        QCOMPARE(texts.GetValue(orders.config, {"POS." + priceKey, 0, true}), shown);
        QCOMPARE(texts.GetValue(orders.config, {"MISC.SUM-" + priceKey, 0, true}), sum);
    }

    // The supplier bills each row in cents.
    void ATotalIsTheSumOfTheRowsInCents_data()
    {
        QTest::addColumn<QStringList>("rows");  // quantity and price
        QTest::addColumn<QString>("sum");
        // 0.5 × 1.01 = 0.505 is billed as 0.51, and twice that is 1.02; rounding only the total
        // would give 1.01. In the next row 1.00495 is below half a cent and stays 1.00, which a
        // first rounding to 1.005 would spoil.
        QTest::newRow("halves of a cent") << QStringList{"0.5 1.01", "0.5 1.01"} << "1.02";
        QTest::newRow("a little less than half a cent") << QStringList{"1.00495 1.00"} << "1.00";
        // The product is exactly 0.575, which a double can hold only as something slightly
        // smaller, so rounding it there would give 0.57.
        QTest::newRow("half a cent that no double has") << QStringList{"0.5 1.15"} << "0.58";
        // The row is rounded and not the price: 1000 × 0.0345 = 34.50, and one piece is 0.03. With
        // a price of 0.03 the first row would be 30.00.
        QTest::newRow("prices of less than a cent") << QStringList{"1000 0.0345", "1 0.0345"} << "34.53";
    }
    void ATotalIsTheSumOfTheRowsInCents()
    {
        QFETCH(QStringList, rows);
        QFETCH(QString, sum);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey, .isAccumulated = true}});
        TOrderList order;
        for (const QString& row : rows) {
            order.lines += OrderOf({row.section(u' ', 1)}).lines;
            // The quantity is set as text, so that it arrives with just the digits of the table.
            order.lines.last().values.Set(quantityKey, row.section(u' ', 0, 0));
        }
        const TOrderTexts texts(orders.form, order, FieldsOfOrder(orders.config, order));
        QCOMPARE(texts.GetValue(orders.config, {"MISC.SUM-" + priceKey, 0, true}), sum);
    }

    void APriceOnRequestIsNotAdded()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey, .isAccumulated = true}});
        TLandCodeRecs countries;
        // The last argument is the text that this country shows instead of a price of zero. It
        // isn't used until the setting for it is turned on below.
        countries.AddSimple("DE", "EUR", true, "DE", "auf Anfrage");
        countries.SaveToConfig(orders.config, landCodesKey);
        orders.config.Write(keys::PriceCountry, "DE");
        orders.config.Write(keys::SamePriceFormatEverywhere, true);
        TOrderList order = OrderOf({"74.00", "0.00"});
        // The texts are made once and follow later changes of the list and the settings, as the
        // checks below show. The list therefore has to live as long as they do.
        const TOrderTexts texts(orders.form, order, FieldsOfOrder(orders.config, order));
        const auto shown = [&] {
            return QStringList{texts.GetValue(orders.config, {"POS." + priceKey, 1, true}),
                               texts.GetValue(orders.config, {"MISC.SUM-" + priceKey, 0, true})};
        };
        // As long as a zero is a price, it is shown and counted. Once a line has a text instead,
        // the sum says that one line is without a price, as 74.00 alone would look like the whole
        // amount.
        QCOMPARE(shown(), QStringList({"0.00", "74.00"}));
        order.lines[1].values.Set(priceKey, "a. A.");  // from the maker's spreadsheet
        QCOMPARE(shown(), QStringList({"a. A.", "!!74.00 + 1 ohne Preis"}));
        order.lines[1].values.Set(priceKey, "0.00");
        orders.config.Write(keys::TextForZeroPrice, true);
        QCOMPARE(shown(), QStringList({"auf Anfrage", "!!74.00 + 1 ohne Preis"}));
        QVERIFY2(texts.Totals().value(0).endsWith("74.00 + 1 ohne Preis"),
                 qPrintable(texts.Totals().value(0)));
        // With a currency that isn't the user's, the sum names it.
        for (TOrderLine& line : order.lines)
            line.values.Set(currencyKey, "CHF");  // not the user's
        QCOMPARE(shown(), QStringList({"auf Anfrage", "!!CHF 74.00 + 1 ohne Preis"}));
    }

    void PricesOfSeveralListsAreNotAdded_data()
    {
        QTest::addColumn<QStringList>("lists");  // the country and the currency of each line
        QTest::addColumn<QString>("sum");
        // A line without a country joins a list with its currency: 3 × 37.00 = 111.00. In the next
        // row it goes to France, the first country that is named with euros, which gives 37.00 + 2
        // × 37.00 = 111.00 there and 37.00 for Germany.
        QTest::newRow("one country") << QStringList{"DE EUR", "DE EUR", " EUR"} << "EUR 111.00";
        QTest::newRow("two with one currency")
            << QStringList{" EUR", "FR EUR", "DE EUR", "FR EUR"} << "EUR 111.00 (FR) + EUR 37.00 (DE)";
        QTest::newRow("two currencies")
            << QStringList{"DE EUR", "CH CHF"} << "EUR 37.00 (DE) + CHF 37.00 (CH)";
        // Where no line has a country, the sums are separated by currency alone, and no country
        // stands behind them.
        QTest::newRow("no countries") << QStringList{" EUR", " CHF"} << "EUR 37.00 + CHF 37.00";
    }
    void PricesOfSeveralListsAreNotAdded()
    {
        QFETCH(QStringList, lists);
        QFETCH(QString, sum);
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = priceKey, .isAccumulated = true}});
        SetAvailableCurrencies(orders.config, {"EUR", "CHF"});
        orders.config.Write(keys::SamePriceFormatEverywhere, true);
        orders.config.Write(keys::CurrencyBeforePrice, true);
        TOrderList order = OrderOf(QStringList(lists.size(), "37.00"));
        for (qsizetype i = 0; i < lists.size(); ++i) {
            // The text in front of the blank is the country and may be empty, the one behind it
            // the currency.
            order.lines[i].values.Set(priceCountryKey, lists[i].section(u' ', 0, 0));
            order.lines[i].values.Set(currencyKey, lists[i].section(u' ', 1));
        }
        const TOrderTexts texts(orders.form, order, FieldsOfOrder(orders.config, order));
        const QString shown = texts.GetValue(orders.config, {"MISC.SUM-" + priceKey, 0, true});
        // The shown text has blanks that don't break, which are made ordinary ones for the
        // comparison.
        QCOMPARE(QString(shown).replace(QChar::Nbsp, u' '), sum);
    }

    void ASuccessorIsAnotherLineThanThePartThatItReplaces()
    {
        TTestOrders orders;
        orders.Add(screws);
        // Three pieces of the successor replace one screw. So ordering the four screws of the pump
        // means 4 × 3 = 12 of the new part.
        orders.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                     {HISTORY::H_MVER_A, "A"},
                                                     {HISTORY::H_MATNR_N, "4713"},
                                                     {HISTORY::H_MVER_N, "A"},
                                                     {HISTORY::H_MENGE, "3"},
                                                     {HISTORY::H_BESTFLAG, "1"}}));
        orders.config.WriteBool(keys::PartRelatedInfo + keys::HistoryPage + "\\Options\\ShowNewerParts",
                                true);
        // Twice the quantity of the parts list gives 12 + 12, and then one piece gives 1 × 3,
        // together 27. The one that is ordered at its own place below makes it 28. The four screws
        // that were ordered before the change stay as they are.
        for (const bool isOnePiece : {false, false, true}) {
            orders.config.Write(keys::OrdersOnePiece, isOnePiece);
            orders.windows.Answer([](QWidget& choice) { Click(choice, "btnOrder"); });
            orders.Add(screws);
        }
        orders.windows.Answer(&QWidget::close);
        // Both parts were to be added in one step. As the choice for the screws is closed, the
        // seal isn't added either, and the caller learns it from the result.
        QVERIFY(!orders.page->AddToBasket({{seal}, {screws}}));  // none without the choice
        orders.page->AddToBasket(
            {{{}, false, false, "2", {"4712", "A"}}});  // from the history of no position
        orders.Add({{"BEARING", "A"}, "00001"});        // the successor where it stands itself
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4|2 4713 Kugelring 28|3 4712 Dichtung 2");
    }

    void ALineWithoutItsMaterialIsRaisedOnlyForItsOwnPart_data()
    {
        QTest::addColumn<QStringList>("keys");  // of the order fields
        QTest::newRow("by its number") << QStringList({numberKey, nameKey});
        QTest::newRow("by its description") << QStringList(nameKey);
    }
    void ALineWithoutItsMaterialIsRaisedOnlyForItsOwnPart()
    {
        QFETCH(QStringList, keys);
        TTestOrders orders;
        // With a single key, first() and last() are the same field, which is then set twice.
        SetOrderFields(orders.config, {{.key = keys.first()}, {.key = keys.last()}});
        // Stores a line whose material is empty, so that it has to be recognised by its number,
        // its description or its position. One more order of the screws then gives 4 + 4 = 8 in
        // one line.
        TOrderLine line = MakeOrderLine(orders.dbs, "DE", {screws});
        line.SetMaterial({});
        TOrderStore(orders.dbs, GetCurrentUserName()).Insert({.lines = {line}});
        orders.Restart();
        orders.Add(screws);
        const QString screwsLine = orders.Shown();
        QVERIFY(screwsLine.contains("Schraube") && screwsLine.endsWith(" 8"));
        QCOMPARE(WithMaterial(orders.dbs, "DE", line).Material().number, "4711");

        // The position now belongs to another part. The old line must not be raised for it, nor
        // get it as its material, so the new part stands in a second line.
        orders.dbs.UpdateRecord(KATALOG, PositionKey(screws), MakeRecord({{KATALOG::K_MATNR, "4713"}}));
        orders.Add(screws);
        QVERIFY(orders.Shown().startsWith(screwsLine + "|2 "));
        QVERIFY(orders.Shown().contains("Kugelring"));
        QCOMPARE(WithMaterial(orders.dbs, "DE", line).Material().number, "");
    }

    void OfMoreFieldsThanALineStoresTheLastAreLeftOut()
    {
        TTestOrders orders;
        TArvDataBaseDescription description = *orders.config.GetDataBaseDescription();
        TArvRecord values;
        QList<TStuecklistenFeld> fields;
        // From A to U there are 21 fields, each filled with its own letter for the screws, so the
        // row shows at once which have arrived.
        for (char name = 'A'; name <= 'U'; ++name) {
            description.AddField(MAT, QString("U_") + QChar(name));
            values.SetValue(QString("U_") + QChar(name), QChar(name));
            fields += {.key = QString("MAT.U_") + QChar(name)};
        }
        orders.config.WriteDataBaseDescription(description);
        orders.dbs.CreateTable(*description.FindTable(MAT));
        for (const QString& part : QStringList{"4711", "4712"})
            orders.AddMaterial(part, part, part);
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, values);
        SetOrderFields(orders.config, fields);
        orders.Restart();
        orders.Add(seal);  // it fills none of them, so its number has a column
        orders.Add(screws);
        // The letters up to S are there, and the last two, T and U, are missing without any other
        // value having moved.
        QVERIFY(orders.Shown().endsWith("|2 A B C D E F G H I J K L M N O P Q R S 4"));
    }

    void ListsStandSideBySideAndFollowAnotherViewer()
    {
        TTestOrders orders;
        orders.Add(screws);
        Type(*orders.page, BEST_H::B_BETREFF, "Pumpe 1");
        Click(*orders.page, "btnNewOrder");
        orders.Add(seal);
        auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        // The list begun first comes first in the box, named by its subject. The key goes back to
        // it, and the restart has to open the same list again.
        QVERIFY(lists.count() == 2 && lists.itemText(0).startsWith("Pumpe 1, "));
        QTest::keyClick(&lists, Qt::Key_Up);
        orders.Restart();
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4");

        // A connection of its own plays another viewer. The page learns of its changes after a
        // while, so these checks wait, unlike those for the page's own actions.
        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore(other, GetCurrentUserName())
            .ChangeLines(orders.page->Order(), {{{}, MakeOrderLine(other, "DE", {screws})}});
        QTRY_COMPARE(orders.Shown(), "1 4711 Schraube 8");

        auto& grid = ControlOf<TNqStringGrid>(*orders.page, "GridBestelliste");
        // With nothing selected, a part that comes from elsewhere mustn't select itself.
        grid.SelectItem(nullptr);
        TOrderStore(other, GetCurrentUserName())
            .ChangeLines(orders.page->Order(), {{{}, MakeOrderLine(other, "DE", {seal})}});
        QTRY_COMPARE(grid.RowCount(), 2);
        QVERIFY(grid.SelectedItems().isEmpty());
        // The other viewer deletes the selected line, in the second round just before the user
        // deletes it too. He gets a message, and no other row may be selected, since his next
        // click would otherwise delete a part that he hasn't chosen.
        for (const bool deletesToo : {false, true}) {
            orders.Add(seal);
            grid.SelectRow(0);
            const QList<TOrderLine> lines = orders.page->Order().lines;
            QVERIFY(TOrderStore(other, GetCurrentUserName()).DeleteLines(orders.page->Order(), {lines[0]}));
            if (deletesToo) {
                orders.windows.Press(ModalOk);
                ControlOf<QAbstractButton>(*orders.page, "btnDeleteItem").click();
            }
            QTRY_COMPARE(grid.RowCount(), 1);
            QVERIFY(grid.SelectedItems().isEmpty());
            orders.Add(screws);
            orders.Add(screws);
        }
        grid.SelectRow(0);
        QTRY_VERIFY(ControlOf<QAbstractButton>(*orders.page, "btnDeleteItem").isEnabled());
        // After two rounds the remaining line has sixteen screws. It is deleted and filled again
        // twice, so that the check below finds 8.
        Click(*orders.page, "btnDeleteItem");
        orders.Add(screws);
        orders.Add(screws);

        // No leaves the list as it is, so the comparison at the beginning of the second round
        // holds as well. Yes deletes it, and the page shows the other list, whose line is the only
        // one left in the table.
        for (const int answer : {ModalNo, ModalYes}) {
            QCOMPARE(orders.Shown(), "1 4711 Schraube 8");
            orders.windows.Press(answer);
            Click(*orders.page, "btnDeleteOrder");
        }
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1");
        QCOMPARE(orders.dbs.GetTableRecordCount(BESTELL), 1);

        Click(*orders.page, "btnNewOrder");
        orders.windows.TakeTexts();
        orders.windows.Press(ModalOk);
        const TOrderList deleted = orders.page->Order();
        // The list in view disappears. The page moves to another one with one message, and the
        // focus isn't in a text field, where further typing would change a list that the user
        // didn't open.
        QVERIFY(TOrderStore(other, GetCurrentUserName()).Delete(deleted));
        QTRY_VERIFY(orders.page->Order().id != deleted.id);
        QCOMPARE(orders.windows.TakeTexts().size(), 1);
        QVERIFY(!orders.page->focusWidget()->inherits("QLineEdit"));
    }

    void APartScannedInAFieldGoesIntoTheListInstead_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("typed");  // with a pause for each blank
        QTest::addColumn<int>("pace");       // milliseconds for each key
        QTest::addColumn<QString>("after");
        const QString subject = BEST_H::B_BETREFF;
        // In each row the field shows at the end what it had before if the number became a part,
        // and the typed digits if not. The test derives from this whether a part is expected.
        QTest::newRow("subject of a new list") << subject << ""
                                               << "4712\r" << 4 << "";
        QTest::newRow("behind a subject") << subject << "Tor 3"
                                          << "4712\r" << 4 << "Tor 3";
        QTest::newRow("with Tab") << subject << "Tor 3"
                                  << "4712\t" << 4 << "Tor 3";
        // With 50 ms for each key this is typing, so the digits belong to the subject. The same
        // holds for a fast number whose Enter comes after a pause, and for a number that the
        // catalogue doesn't know.
        QTest::newRow("by hand") << subject << "Tor 3"
                                 << "4712\r" << 50 << "Tor 34712";
        QTest::newRow("Enter by hand") << subject << "Tor 3"
                                       << "4712 \r" << 4 << "Tor 34712";
        QTest::newRow("unknown") << subject << "Tor 3"
                                 << "4799\r" << 4 << "Tor 34799";
        // The first key replaces the selected text, so the old date has to be put back and not
        // just the digits removed.
        QTest::newRow("over a selected date") << BEST_H::B_DATUM << "1.2.2027"
                                              << "4712\r" << 4 << "1.2.2027";
        QTest::newRow("address") << "Email"
                                 << "a@b.example"
                                 << "4712\r" << 4 << "a@b.example";
        QTest::newRow("in a full field") << "Zip"
                                         << "1234567"
                                         << "4712\r" << 4 << "1234567";
    }
    void APartScannedInAFieldGoesIntoTheListInstead()
    {
        QFETCH(QString, field);
        QFETCH(QString, before);
        QFETCH(QString, typed);
        QFETCH(int, pace);
        QFETCH(QString, after);
        TTestOrders orders;
        Click(*orders.page, "btnNewOrder");
        auto& edit = ControlOf<QLineEdit>(*orders.page, field);
        // The addresses are on another sheet, and one kind has to be chosen there before the field
        // can be seen and take the focus.
        if (!edit.isVisible()) {
            ControlOf<QTabBar>(*orders.page, "Sheets").setCurrentIndex(2);
            ControlOf<TNqStringGrid>(*orders.page, "AddressKinds").SelectRow(int(TAddressKind::Sender));
        }
        edit.setFocus();
        Type(*orders.page, field, before);
        if (field == BEST_H::B_DATUM)
            edit.selectAll();
        // Leaves room for two more characters, so "1234567" can take just the first two of the
        // digits 4712. The part has to be recognised from the keys and not from the text in the
        // field.
        if (field == "Zip")
            edit.setMaxLength(int(before.size()) + 2);
        TypeAtPace(*orders.page, typed, pace);
        const bool isTaken = after == before;
        QCOMPARE(orders.Shown(), isTaken ? QString("1 4712 Dichtung 1") : QString());
        QCOMPARE(edit.text(), after);
        // The next key mustn't choose another list.
        QCOMPARE(orders.page->focusWidget()->objectName(), isTaken ? QString("GridBestelliste") : "Sheets");
        // After the restart the subject comes from the database, so the digits of a part must not
        // have been stored there meanwhile.
        orders.Restart();
        QCOMPARE(ControlOf<QLineEdit>(*orders.page, BEST_H::B_BETREFF).text(),
                 field == BEST_H::B_BETREFF ? after : QString());
    }

    void WhatIsTypedInTheBoxOfListsIsAPartOrTheNameOfOne()
    {
        TTestOrders orders;
        orders.Add(screws);
        const QString first = orders.page->Order().id;
        Type(*orders.page, BEST_H::B_BETREFF, "Halle 7");
        Click(*orders.page, "btnNewOrder");
        const auto type = [&](const QString& typed) {
            // The focus on the box tells the page what is meant, so it has to be set before the
            // window opens.
            ControlOf<QComboBox>(*orders.page, "cbxOrders").setFocus();
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, typed);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        };
        // The two texts are no names of lists and become items. "halle 7" is the subject of the
        // first list apart from the capital letter, so the page changes to that list and leaves
        // its parts as they are.
        for (const QString& part : QStringList{"H2", "Hanf"})
            type(part);
        QCOMPARE(orders.Shown(), "1 H2  1|2 Hanf  1");
        type("halle 7");
        QCOMPARE(orders.page->Order().id, first);
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4");
    }

    void ASmallNumberTypedOverALineMayBeItsQuantity()
    {
        TTestOrders orders;
        orders.AddMaterial("7", "Ring", "Ring");
        orders.AddPart("PUMP", "7");
        orders.Add(screws);
        // Types a number while the grid has the focus. After Cancel the window is open again, so
        // it has to be confirmed once more, which brings the second question.
        const auto type = [&](const QString& typed, const QList<int>& answers = {}) {
            orders.Grid().setFocus();
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, typed);
                Confirm(dialog);
                if (answers.contains(ModalCancel))  // back in the dialog
                    Confirm(dialog);
            });
            for (const int answer : answers)
                orders.windows.Press(answer);
            Click(*orders.page, "btnNewItem");
        };
        // Over a selected line a small number may correct its quantity: Yes turns 4 into 2. No
        // makes 3 an item, while 608 and the known part 7 are items without a question.
        type("2", {ModalYes});
        QCOMPARE(orders.Shown(), "1 4711 Schraube 2");
        QCOMPARE(orders.windows.TakeTexts().size(), 1);
        type("3", {ModalCancel, ModalNo});
        QCOMPARE(orders.Shown(), "1 4711 Schraube 2|2 3  1");
        type("608");  // rather a number
        type("7");    // a part
        QVERIFY(orders.Shown().startsWith("1 4711 Schraube 2|2 3  1|3 608  1|4 7 Ring 1"));
        // Without a selected line there is no quantity to correct, so the 5 becomes the fifth row
        // unasked.
        orders.Grid().SelectItem(nullptr);
        type("5");
        QCOMPARE(orders.Grid().RowCount(), 5);
    }

    void ANumberTypedBehindAnyButtonIsAnItem()
    {
        TTestOrders orders;
        orders.Add(screws);
        ControlOf<QTabBar>(*orders.page, "Sheets").setCurrentIndex(1);
        QVERIFY(QTest::qWaitForWindowActive(orders.page.get()));
        // The button with the focus would start an export. A number typed there is led to the
        // button for new items instead, which FindOpener has to find from any place on the page.
        ControlOf<QPushButton>(*orders.page, "btnExport").setFocus();
        QWidget* opener = TTypedEntries::FindOpener(orders.page->focusWidget());
        QCOMPARE(opener, &ControlOf<QPushButton>(*orders.page, "btnNewItem"));
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "4712");
            Confirm(dialog);
        });
        Click(*orders.page, opener->objectName());
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4|2 4712 Dichtung 1");
        QCOMPARE(orders.page->focusWidget(), &orders.Grid());  // another Enter doesn't export
    }

    void ItemsTypedOverAQuestionAreNamedWithTheirQuantities()
    {
        TTestOrders orders;
        const auto answerBlindly = [&] {
            orders.windows.Answer([](QWidget& question) {
                // The first letter and its Enter answer the question, and the rest are items as in
                // the window for them: a number, perhaps a quantity behind a Tab, and Enter.
                TBlindTyping typing;
                for (const QChar key : QString("j\r4130-0070\t3\r99-123\r4711\t250\r")) {
                    // The code of the key matters for printable ones; for Tab and Enter the same
                    // code is given, and the text says which it is.
                    QKeyEvent press(QEvent::KeyPress, key.isPrint() ? key.unicode() : int(Qt::Key_Tab), {},
                                    key);
                    press.setTimestamp(1);
                    typing.Includes(press);
                }
                static_cast<TNqForm&>(question).SetModalResult(ModalYes);
            });
            orders.windows.Press(ModalOk);
        };
        // A quantity of 4712 is also the number of the seal, so confirming this item brings the
        // question that is typed over. The second round uses the question before a list is
        // deleted.
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "H2");
            Type(dialog, "edtQuantity", "4712");  // is it another part?
            Confirm(dialog);
        });
        for (const QString& button : QStringList{"btnNewItem", "btnDeleteOrder"}) {
            answerBlindly();
            Click(*orders.page, button);
            // Items with a quantity are named with it, so that the user can type them again. The j
            // isn't among them.
            QCOMPARE(orders.windows.TakeTexts().last().section("\n\n", 1),
                     "3 × 4130-0070\n250 × 4711\n99-123");
        }
    }

    void ATypedNumberMayHaveOtherLettersThatLookTheSame()
    {
        TTestOrders orders;
        // The table holds pairs that look alike: two with different Turkish letters, and one
        // number that is another with a star behind it.
        for (const QString& number :
             QStringList{"MIL-4", "ŞASİ.4", "IST-7", "İST-7", "HA-1", "HA-1*", "ＧＨ５", "4130-0070"}) {
            orders.AddMaterial(number, "Satz", {});
            orders.AddPart("PUMP", number);
        }
        // The letters are compared by their looks, but an exact match comes first, so both forms
        // of "IST-7" find their own part. In the last two, l and O stand for 1 and 0, and zeros in
        // front don't count, so both are the same ring of which there are 2.
        for (const QString& typed : QStringList{"MİL-4", "sasi.4", "İST-7", "IST-7", "ＨＡ－１", "GH5",
                                                "4l30 0O70/A", "0000041300070"}) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, numberKey, typed);
                Confirm(dialog);
            });
            Click(*orders.page, "btnNewItem");
        }
        QCOMPARE(orders.Shown(), "1 MIL-4 Satz 1|2 ŞASİ.4 Satz 1|3 İST-7 Satz 1|4 IST-7 Satz 1|"
                                 "5 HA-1 Satz 1|6 ＧＨ５ Satz 1|7 4130-0070 Satz 2");
        // Each line has its place in a parts list, so the part was found and the typed text not
        // just taken over.
        for (const TOrderLine& line : orders.page->Order().lines)
            QVERIFY(line.position != TPositionKey());
    }

    void AnEditedLineStaysSelectedWhenAnotherViewerHasReplacedIt()
    {
        TTestOrders orders;
        orders.Add(seal);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        const TOrderLine screw = MakeOrderLine(other, "DE", {screws});
        // While the window is open, the other viewer empties the list and puts screws into it. The
        // edited seal has no line any more and is added behind them with its 3 pieces, and the
        // selection has to follow it to row 1.
        orders.windows.Answer([&](QWidget& dialog) {
            TOrderStore store(other, GetCurrentUserName());
            store.DeleteLines(orders.page->Order(), orders.page->Order().lines);
            store.ChangeLines(*store.Read(orders.page->Order().id), {{{}, screw}});
            Type(dialog, "edtQuantity", "3");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4|2 4712 Dichtung 3");
        QCOMPARE(orders.Grid().GetSelectedRow(), 1);
    }

    void ADeletedListDoesNotComeBackWithAnEditedLine()
    {
        TTestOrders orders;
        orders.Add(seal);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        // Here the whole list is deleted while the line is edited. The change can't be stored, the
        // user is told why, and no line may be left in the table without its list.
        orders.windows.Answer([&](QWidget& dialog) {
            TOrderStore(other, GetCurrentUserName()).Delete(orders.page->Order());
            orders.windows.Press(ModalOk);
            Type(dialog, "edtQuantity", "3");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");
        QVERIFY(orders.windows.TakeTexts().join(u' ').contains("gelöscht"));
        QCOMPARE(orders.dbs.GetTableRecordCount(BESTELL), 0);
    }

    void TheOpenListOfListsStaysAsItIs()
    {
        TTestOrders orders;
        for (const QString& subject : QStringList{"Pumpe", "Motor", "Ventil"}) {
            Click(*orders.page, "btnNewOrder");
            Type(*orders.page, BEST_H::B_BETREFF, subject);
        }
        orders.Restart();
        auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        // The list in the box is open and the first entry marked, while another viewer renames a
        // list. The page's own list is the last one.
        lists.showPopup();
        QTest::keyClick(lists.view(), Qt::Key_Home);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore(other, GetCurrentUserName())
            .ChangeHead(orders.page->Order(), {{BEST_H::B_BETREFF, {"Ventil", "Ventil 2"}}});
        // Long enough for the page to look at the database at least once. If it filled the box
        // again at that moment, the mark would be lost and Enter would choose another list than
        // "Pumpe".
        QTest::qWait(700);
        QTest::keyClick(lists.view(), Qt::Key_Return);
        QCOMPARE(orders.page->Order().head.Get(BEST_H::B_BETREFF), "Pumpe");
    }

    void TwoViewersKeepWhatBothTypeIntoOneField()
    {
        TTestOrders orders;
        Type(*orders.page, BEST_H::B_BEMERK, "eilig");
        // What is typed is stored after a short time without leaving the field, so the test waits
        // for it.
        QTRY_COMPARE(Stored(orders).head.Get(BEST_H::B_BEMERK), "eilig");
        ControlOf<QTabBar>(*orders.page, "Sheets").setCurrentIndex(1);
        auto& remark = ControlOf<QLineEdit>(*orders.page, BEST_H::B_BEMERK);
        remark.setFocus();
        QTest::keyClicks(&remark, " B-long");
        QTRY_COMPARE(Stored(orders).head.Get(BEST_H::B_BEMERK), "eilig B-long");

        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore store(other, GetCurrentUserName());
        // Both began with "eilig". A change carries the text before it, so the two additions can
        // be put together instead of one overwriting the other.
        store.ChangeHead(orders.page->Order(), {{BEST_H::B_BEMERK, {"eilig", "eilig A-short"}}});
        QTRY_COMPARE(orders.page->Order().head.Get(BEST_H::B_BEMERK), "eilig B-long A-short");
        // While the user is in the field, its text isn't changed under his hands. His next keys
        // change "B-long" to "B-lone", and the addition of the other still stays. The field shows
        // the whole when the focus leaves it.
        QCOMPARE(remark.text(), "eilig B-long");
        QTest::keyClick(&remark, Qt::Key_Backspace);
        QTest::keyClicks(&remark, "e");
        QTRY_COMPARE(Stored(orders).head.Get(BEST_H::B_BEMERK), "eilig B-lone A-short");
        ControlOf<QLineEdit>(*orders.page, BEST_H::B_BETREFF).setFocus();
        QTRY_COMPARE(remark.text(), "eilig B-lone A-short");

        // The text before the change fits nothing that is stored, so the new text is put behind
        // it. Two names typed into an empty field are joined in the same way.
        store.ChangeHead(orders.page->Order(), {{BEST_H::B_BEMERK, {"x", "neu"}}});
        QCOMPARE(Stored(orders).head.Get(BEST_H::B_BEMERK), "eilig B-lone A-short neu");
        for (const QString& typed : QStringList{"Huber", "Maier"})  // both into the empty field
            store.ChangeHead(orders.page->Order(), {{BEST_H::B_BETREFF, {QString(), typed}}});
        QCOMPARE(Stored(orders).head.Get(BEST_H::B_BETREFF), "Huber Maier");
        // A text that is too long for the field must end in an error, as cutting it off would lose
        // something that somebody has typed.
        QVERIFY_THROWS_EXCEPTION(
            NqException,
            store.ChangeHead(orders.page->Order(), {{BEST_H::B_BEMERK, {"x", QString(5000, u'y')}}}));
    }

    void EachListHasANameOfItsOwnInOneLine()
    {
        TTestOrders orders;
        // Gives the names in the box without what follows the comma and without the marks "!!".
        const auto names = [&] {
            auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
            QStringList shown;
            for (int i = 0; i < lists.count(); ++i)
                shown += lists.itemText(i).section(", ", 0, 0).remove("!!");
            return shown;
        };
        // Number 6 was the last that was deleted, and isn't used again, so the next list is 7.
        orders.config.Write(keys::LastDeletedOrder, 6);
        orders.Restart();
        QCOMPARE(names(), QStringList("Bestellliste 7"));  // as it will be called when it is stored
        orders.Add(screws);
        QCOMPARE(names(), QStringList("Bestellliste 7"));
        // A subject of blanks is none, and the list keeps its number as its name.
        Type(*orders.page, BEST_H::B_BETREFF, "  ");
        QCOMPARE(names(), QStringList("Bestellliste 7"));

        TOrderList order = orders.page->Order();
        // The subject has line breaks, but the box shows it in one line. The third import brings
        // the same list once more, and a number behind the name keeps the two apart.
        order.head.Set(BEST_H::B_BETREFF, "Pumpe\r\n eilig\n");
        order.head.Set(BEST_H::B_BDATUM, "20261201T080000");  // else it is that list
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        // The first import goes through without a question. Then the list is there: No imports
        // nothing, and Yes makes the copy, so there are three names in the end and not four.
        for (const int answer : {0, int(ModalNo), int(ModalYes)}) {
            orders.windows.Choose(file);
            if (answer != 0)
                orders.windows.Press(answer);
            Click(*orders.page, "btnImport");
            QCOMPARE(orders.windows.TakeTexts().join(u' ').contains("schon"), answer != 0);
        }
        QCOMPARE(names(), QStringList({"Bestellliste 7", "Pumpe eilig", "Pumpe eilig (2)"}));
    }

    void ALineIsEditedAsItIsStored()
    {
        TTestOrders orders;
        orders.Add(screws);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        // Another viewer has added four screws just before. The window must show 8 and not the 4
        // that the page saw last, since the user would otherwise correct a number that no longer
        // holds.
        TOrderStore(other, GetCurrentUserName())
            .ChangeLines(orders.page->Order(), {{{}, MakeOrderLine(other, "DE", {screws})}});
        orders.windows.Answer([](QWidget& dialog) {
            QCOMPARE(ControlOf<QLineEdit>(dialog, "edtQuantity").text(), "8");
            Type(dialog, "edtQuantity", "5");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 5");

        // This time the pieces come while the window is open. The typed 6 was meant to replace 5,
        // but there are 9 now, so the user is told, and the window opens again with the true
        // quantity.
        orders.windows.Answer([&](QWidget& dialog) {
            TOrderStore(other, GetCurrentUserName())
                .ChangeLines(orders.page->Order(), {{{}, MakeOrderLine(other, "DE", {screws})}});
            Type(dialog, "edtQuantity", "6");
            Confirm(dialog);
        });
        orders.windows.Press(ModalOk);
        orders.windows.Answer([](QWidget& dialog) {
            QCOMPARE(ControlOf<QLineEdit>(dialog, "edtQuantity").text(), "9");
            dialog.close();
        });
        Click(*orders.page, "btnEditItem");
        QVERIFY(orders.windows.TakeTexts().value(0).contains("inzwischen"));
        QCOMPARE(orders.Shown(), "1 4711 Schraube 9");
    }

    void WhatIsTypedWhileTheDatabaseIsAwayStaysInItsField()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = nameKey}});
        orders.Restart();
        const QString place = orders.config.GetLocalDatabaseDir() + "/KATALOG.adt";
        // The copy is made before the file is destroyed, and is later put back under the old name.
        const QString medium = place + ".medium";
        orders.windows.Answer([&](QWidget& dialog) {
            QVERIFY(QFile::copy(place, medium));
            QFile lost(place);
            // The contents are overwritten before the file is removed, because on Unix a program
            // that has a file open can go on reading it after its removal.
            QVERIFY(lost.open(QFile::ReadWrite) && lost.seek(24));
            lost.write(QByteArray(lost.size() - 24, '\xFF'));
            QVERIFY(lost.remove());
            auto& number = ControlOf<QLineEdit>(dialog, numberKey);
            // With 50 ms between the keys this counts as typing by hand.
            QTest::keyClicks(&number, "4712", Qt::NoModifier, 50);
            QTest::keyClick(&number, Qt::Key_Tab);
            QTest::keyClicks(dialog.focusWidget(), "3");
            // Without the catalogue the part can't be looked up, so the item isn't accepted, but
            // number and quantity stay in the fields. As soon as the file is back, the same
            // confirmation succeeds.
            Confirm(dialog);
            QVERIFY(dialog.isVisible());
            QVERIFY(QFile::rename(medium, place));
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 3");
    }

    void WhatIsOrderedWithoutAServerIsKeptOrNamed()
    {
        TEngineSpy spy;
        TTestOrders orders;
        orders.Add(seal);
        const QList<TBasketAddition> picked =
            PickedParts(orders.dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}, {KATALOG::K_ART, "T"}}));
        // The first confirmation fails, and the window has to stay open with its error visible.
        // When reading works again, the second one stores the same item without anything being
        // typed anew.
        const auto typeInto = [&](const QString& button, const QString& field, const QString& value) {
            spy.failing = "Read";
            orders.windows.Answer([&](QWidget& dialog) {
                Type(dialog, field, value);
                Confirm(dialog);
                QVERIFY(dialog.isVisible() && ControlOf<QLabel>(dialog, "Error").isVisible());
                spy.failing.clear();
                Confirm(dialog);
            });
            Click(*orders.page, button);
        };
        typeInto("btnNewItem", numberKey, "4711");
        typeInto("btnEditItem", "edtQuantity", "7");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1|2 4711 Schraube 7");

        spy.failing = "Read";
        // Parts that were picked in the parts list have no window that could keep them, so the
        // error names their numbers.
        const QString error = ErrorOf([&] { orders.page->AddToBasket(picked); });
        QVERIFY2(error.contains("4711, 4712"), qPrintable(error));

        // Reading still fails from the step before, so the page starts without the list. A new
        // item mustn't replace the two lines that it doesn't know yet.
        orders.Restart();  // the page hasn't seen the list yet
        typeInto("btnNewItem", numberKey, "99-1");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1|2 4711 Schraube 7|3 99-1  1");
    }

    // The window stands still meanwhile, and the user types the next part.
    void WhatIsTypedBehindAFailedItemChangesNothingThere()
    {
        TEngineSpy spy;
        TTestOrders orders;
        // Orders a part with 5 pieces, of which the first attempt fails, types further keys then,
        // and gives what the message at the end names. An empty number stands for a seal from the
        // parts list.
        const auto order = [&](const QString& number, const QString& typedBehind) {
            QString named;
            orders.windows.Answer([&](QWidget& dialog) {
                if (!number.isEmpty())
                    Type(dialog, numberKey, number);
                Type(dialog, "edtQuantity", "5");
                spy.failing = "Read";
                Confirm(dialog);
                QVERIFY(QTest::qWaitForWindowActive(&dialog));
                for (const QChar key : typedBehind)
                    QTest::keyClick(dialog.windowHandle(), key.toLatin1());
                // The keys behind the failed item mustn't change its quantity or number, and the
                // Enter among them mustn't send it.
                QCOMPARE(ControlOf<QLineEdit>(dialog, "edtQuantity").text(), "5");
                spy.failing.clear();
                // A script of its own for the message that comes with the second confirmation, so
                // that its texts are kept apart from those of the windows outside.
                TScriptedWindows messages;
                messages.Press(ModalOk);
                Confirm(dialog);
                named = messages.TakeTexts().last().section("\n\n", 1);
            });
            if (number.isEmpty())
                orders.page->AddToBasket({{seal}});
            else
                Click(*orders.page, "btnNewItem");
            return named;
        };
        // One further number is named as it is; with a Tab and a quantity it is named with its
        // pieces. Both orders end with the quantity of 5 that was typed first.
        QCOMPARE(order({}, "9\r"), "9");
        QCOMPARE(order("4711", "4712\t7\r"), FormatPieces(7, "4712"));
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 5|2 4711 Schraube 5");
    }

    void PiecesWithOtherValuesHaveALineOfTheirOwn()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = nameKey, .isEditable = true}});
        orders.Restart();
        // Orders one seal under another description, and answers the question whether the pieces
        // are added when isMore isn't 0.
        const auto order = [&](const QString& name, const QString& quantity = {}, int isMore = 0) {
            orders.windows.Answer([&](QWidget& dialog) {
                if (!quantity.isEmpty())
                    Type(dialog, "edtQuantity", quantity);
                Type(dialog, nameKey, name);
                TScriptedWindows question;
                if (isMore != 0)
                    question.Press(isMore);
                Confirm(dialog);
            });
            orders.page->AddToBasket({{seal}});
        };
        // The second "rechts" and the second "links" find their lines again, so there are two
        // lines with 2 each and not four.
        for (const QString& name : QStringList{"links", "rechts", "rechts", "links"})
            order(name);
        QCOMPARE(orders.Shown(), "1 links 2|2 rechts 2");
        order("oben", "3");  // which is also offered for the first line
        QCOMPARE(orders.Shown(), "1 links 2|2 rechts 2|3 oben 3");
        // The third line holds 3. No lets the typed 2 replace it, and Yes in the next step adds 3
        // to that: 5.
        order("oben", "2", ModalNo);
        QCOMPARE(orders.Shown(), "1 links 2|2 rechts 2|3 oben 2");
        order("oben", "3", ModalYes);
        QCOMPARE(orders.Shown(), "1 links 2|2 rechts 2|3 oben 5");
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, nameKey, "hinten");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");
        QVERIFY(orders.Shown().endsWith("|3 hinten 5"));
        // These seals have the catalogue's own description, which none of the lines has, so they
        // begin a fourth line and raise it to 2.
        orders.Add(seal);  // without a question, it is the catalogue's own
        orders.Add(seal);
        QVERIFY(orders.Shown().endsWith("|3 hinten 5|4 Dichtung 2"));
    }

    void ThePriceInTheWindowIsThatOfTheChosenLine()
    {
        TTestOrders orders;
        SetOrderFields(orders.config,
                       {{.key = nameKey, .isEditable = true}, {.key = priceKey, .isEditable = true}});
        orders.Restart();
        // Types a description, compares the price that the window shows for it, and sets another
        // one if given.
        const auto order = [&](const QString& name, const QString& shownPrice, const QString& price = {}) {
            orders.windows.Answer([&](QWidget& dialog) {
                Type(dialog, nameKey, name);
                auto& edit = ControlOf<TNqPriceEdit>(dialog, priceKey);
                if (!shownPrice.isEmpty())
                    QCOMPARE(edit.GetValueText(), shownPrice);
                if (!price.isEmpty())
                    edit.SetValueText(price);
                Confirm(dialog);
            });
            orders.page->AddToBasket({{seal}});
        };
        // Each description has its own line and price. The third step corrects "rechts" from 80 to
        // 70. The last two show that typing the description brings the price of that very line
        // into the window.
        order("links", {}, "92.4");
        order("rechts", {}, "80");
        order("rechts", "80", "70");
        order("links", "92.4");
        order("rechts", "70");
        const QList<TOrderLine> lines =
            TOrderStore(orders.dbs, GetCurrentUserName()).ReadLines(Stored(orders).id);
        QCOMPARE(lines.size(), 2);
        QCOMPARE(lines[0].values.Get(priceKey), "92.4");
        QCOMPARE(lines[1].values.Get(priceKey), "70");
    }

    void APartIsKnownAgainWhereAnEditionHasMovedIt()
    {
        TTestOrders orders;
        orders.Add(screws);
        // The part gets a new position with 3 pieces, and the old one disappears, as in a new
        // edition of the catalogue. The line is still found by its part, 4 + 3 = 7.
        orders.AddPart("PUMP", "4711", 3);
        const TPositionKey moved = {{"PUMP", "A"}, "00005"};
        orders.dbs.DeleteRecords(KATALOG, PositionKey(screws));
        orders.Add(moved);
        QCOMPARE(orders.Shown(), "1 4711 Schraube 7");
    }

    void AnUnansweredOrderIsNotRepeated()
    {
        TEngineSpy spy;
        TTestOrders orders;
        // Here the order is stored, but the answer to it gets lost. The window has to close: if it
        // stayed open, the user would confirm again and order twice. The list shows the four
        // screws once.
        spy.failing = "Answer";
        orders.windows.Answer([](QWidget& dialog) {
            Confirm(dialog);
            QVERIFY(!dialog.isVisible());
        });
        QVERIFY_THROWS_EXCEPTION(TUnansweredCommit, orders.page->AddToBasket({{screws}}));
        spy.failing.clear();
        QTRY_COMPARE(orders.Shown(), "1 4711 Schraube 4");
    }

    void ANewItemIsDoneOnceItIsStored()
    {
        TEngineSpy spy;
        TTestOrders orders;
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, numberKey, "4711");
            // The connection breaks when the item is stored. As the item is in the list, the
            // window closes, and no second attempt is asked for.
            spy.failing = "Away";
            Confirm(dialog);
            QVERIFY(!dialog.isVisible());
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4711 Schraube 1");
    }

    void WhatIsTypedIsStoredWithoutBeingAskedAlsoAfterAFullDisk()
    {
        TTestOrders orders;
        Type(*orders.page, BEST_H::B_BETREFF, "Eins");
        QTRY_COMPARE(Stored(orders).head.Get(BEST_H::B_BETREFF), "Eins");
        // Restarting right after the typing leaves no time for the delayed storing, so the text
        // has to be stored on the way out.
        Type(*orders.page, BEST_H::B_BETREFF, "Zwei");
        orders.Restart();
        QCOMPARE(Stored(orders).head.Get(BEST_H::B_BETREFF), "Zwei");

        orders.Add(seal);
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, "edtQuantity", "9");
            {
                // The disk is full only within this block. The item fails there, the window stays
                // open with its error, and the list is unchanged; the confirmation behind the
                // block succeeds.
                const TFullDisk fullDisk(0);
                Confirm(dialog);
            }
            QVERIFY(dialog.isVisible() && ControlOf<QLabel>(dialog, "Error").isVisible());
            QCOMPARE(orders.Shown(), "1 4712 Dichtung 1");
            Confirm(dialog);
        });
        orders.page->AddToBasket({{screws}});
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1|2 4711 Schraube 9");

        Type(*orders.page, BEST_H::B_BETREFF, "Drei");
        orders.windows.Press(ModalOk);
        {
            // Leaving the page stores what was typed, which fails here with a message. The text
            // stays in its field and is stored later by itself, when there is room again.
            const TFullDisk fullDisk(0);
            orders.page->SetActive(false);
            orders.page->SetActive(true);
        }
        QVERIFY(orders.windows.TakeTexts().value(0).contains("nicht gespeichert"));
        QCOMPARE(ControlOf<QLineEdit>(*orders.page, BEST_H::B_BETREFF).text(), "Drei");
        QTRY_COMPARE(Stored(orders).head.Get(BEST_H::B_BETREFF), "Drei");

        Type(*orders.page, BEST_H::B_BETREFF, "Vier");
        // From here on the disk stays full to the end of the test. Storing can't succeed, so the
        // user decides: after Ok the page stays open, and after No it may close and the text is
        // given up.
        const TFullDisk fullDisk(0);
        for (const int answer : {ModalOk, ModalNo}) {
            orders.windows.Press(answer);
            QCOMPARE(orders.page->MayClose(), answer == ModalNo);
        }
        orders.page->SetActive(false);  // has nothing more to tell
    }

    void ValuesStayUnderTheirCaptionsWhenTheOrderFieldsChange()
    {
        TTestOrders orders;
        orders.Add(screws);
        // The order fields are another set than those with which the first line was stored.
        SetOrderFields(orders.config, {{.key = "KATALOG.K_POS"}, {.key = quantityKey}, {.key = numberKey}});
        orders.Restart();
        orders.Add(seal);
        // The first line has no value for the new field in front, and its quantity and number move
        // under their captions. The description is no order field any more, but keeps a column at
        // the end, as lines have a value for it.
        QCOMPARE(orders.Shown(), "1  4 4711 Schraube|2 3 1 4712 Dichtung");
        QCOMPARE(orders.Grid().Columns().last().caption, orders.config.GetFieldCaptionByKey(nameKey));

        // Another set of fields for the export mustn't change the list either, although the first
        // line lacks the value.
        SetOrderFields(orders.config, {{.key = "KATALOG.K_POS", .isInExport = true}});
        QCOMPARE(WithExportedValues(orders.config, orders.page->Order()), orders.page->Order());
    }

    void ColumnsKeepTheWidthsOfTheUser()
    {
        TTestOrders orders;
        orders.Add(seal);
        const int standard = orders.Grid().columnWidth(1);
        orders.Grid().header()->resizeSection(1, standard + 50);
        // The widths are saved, forgotten and loaded again, so what the page shows after its
        // restart comes from the settings.
        orders.userSettings.Save(orders.config);
        orders.userSettings.Clear();
        orders.userSettings.Load(orders.config, true);
        orders.Restart();
        QCOMPARE(orders.Grid().columnWidth(1), standard + 50);

        // When the user resets the settings, the page learns it with the change of the database
        // and returns to the first width.
        orders.userSettings.Reset(orders.config);
        bool continueToChildren = true;
        orders.page->DatabaseChanged(orders.dbs, continueToChildren);
        QTRY_COMPARE(orders.Grid().columnWidth(1), standard);
    }

    void NothingIsCutWithoutAWarning()
    {
        TTestOrders orders;
        orders.windows.Answer([](QWidget& dialog) {
            // The description is tried with 51 characters and the number with 60000. In both cases
            // a warning comes before anything is cut, and Cancel leads back to the window, where
            // the text can be shortened.
            for (const auto& [key, length] : {std::pair(nameKey, 51), {numberKey, 60'000}}) {
                Type(dialog, key, QString(length, u'x'));
                TScriptedWindows warning;
                warning.Press(ModalCancel);
                Confirm(dialog);
                QVERIFY(dialog.isVisible());
            }
            dialog.close();
        });
        Click(*orders.page, "btnNewItem");
        QVERIFY(!orders.page->HasBaskets());
    }

    void WhatOnlyTheCatalogueKnowsIsNotAskedFor()
    {
        TTestOrders orders;
        const auto setFields = [&](bool isPriceTyped) {
            SetOrderFields(orders.config,
                           {{.key = numberKey},
                            {.key = nameKey, .isMultiLanguage = true, .isMandatory = true},
                            {.key = priceKey, .isMandatory = true, .isEditable = isPriceTyped}});
            orders.Restart();
        };
        // The price is mandatory, but users can't type it, and the seal has none. Asking for it
        // would leave them stuck, so the item is accepted without it, and the export isn't held up
        // either.
        setFields(false);
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, numberKey, "4712");
            Confirm(dialog);
        });
        Click(*orders.page, "btnNewItem");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung  1");
        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        QVERIFY(QFile::exists(file));

        // Now the price can be typed, and the same line can't be confirmed until it has one.
        setFields(true);
        orders.windows.Answer([](QWidget& dialog) {
            Confirm(dialog);
            QVERIFY(dialog.isVisible());
            Type(dialog, priceKey, "2");
            Confirm(dialog);
        });
        Click(*orders.page, "btnEditItem");
        QCOMPARE(orders.page->Order().lines[0].values.Get(priceKey), "2");
    }

    void AnExportAsksForMandatoryFieldsAndComesBackEqual()
    {
        TTestOrders orders;
        SetOrderFields(orders.config,
                       {{.key = numberKey, .isInExport = true},
                        {.key = "PREISE.P_PREIS", .isEditable = true},
                        {.key = "KATALOG.K_MVER"},  // names the part, and always leaves with it
                        {.key = "KATALOG.K_MENGEART", .isInExport = true, .isMandatory = true}});
        orders.Add(screws);
        // The remark has the characters that mean something in XML, and a blank in front. All of
        // it must come back from the file unchanged.
        Type(*orders.page, BEST_H::B_BEMERK, " <eilig> & \"naß\"");
        for (const TAddressKind kind : addressKinds)
            TypeAddress(orders, kind, "Name", GetBestAdressTypeName(kind));
        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Answer([](QWidget& dialog) {
            // The export opens the line that lacks the mandatory value, with the focus in the
            // field that is empty.
            QCOMPARE(dialog.focusWidget()->objectName(), "KATALOG.K_MENGEART");
            Type(dialog, "KATALOG.K_MENGEART", "St");
            const QString price = ControlOf<QLineEdit>(dialog, "PREISE.P_PREIS").text();
            // A text with two points is no finished price, so the window stays. The former price
            // is typed again, to keep the rest of the comparison simple.
            Type(dialog, "PREISE.P_PREIS", "1.234.5");
            Confirm(dialog);
            QVERIFY(dialog.isVisible());  // until the price is finished
            Type(dialog, "PREISE.P_PREIS", price);
            Confirm(dialog);
        });
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        TOrderList exported = orders.page->Order();
        QCOMPARE(exported.Address(TAddressKind::Invoice).Name, "Rechnung");
        QFile written(file);
        QVERIFY(written.open(QIODevice::ReadOnly));
        const QString contents = QString::fromUtf8(written.readAll());
        // The price isn't marked for export, so its key doesn't appear in the file. The day on
        // which the list was begun stands there without a time of day.
        QVERIFY(!contents.contains("PREISE."));
        QVERIFY(contents.contains(u'>' + DateToYYYYMMDD(exported.BegunOn()) + u'<'));  // for other programs

        orders.windows.Choose(file);
        orders.windows.Press(ModalYes);  // it is there already
        Click(*orders.page, "btnImport");
        QVERIFY(orders.windows.TakeTexts().join(u' ').contains("Diese Bestellliste ist schon hier"));
        // The imported list gets an id of its own, isn't marked as sent, and has the marks of its
        // import. In everything else it must equal the exported one, including the addresses and
        // the version of the part.
        exported.id = "00002";
        exported.head.Set(SentField(), {});
        for (const QString& field : {ImportField(), ImportedSenderField()})
            exported.head.Set(field, ReadOrderFile(file).head.Get(field));
        QCOMPARE(orders.page->Order(), exported);
    }

    void NewPartsAreNotOrderedWithAListThatHasGoneOutUnasked()
    {
        TTestOrders orders;
        orders.Add(screws);
        const auto exportTo = [&](const QString& name) {
            orders.windows.Choose(orders.folder.filePath(name));
            Click(*orders.page, "btnExport");
        };
        // Adds a seal after an export and checks that the user was asked which list it is for.
        const auto addAfter = [&](int answer) {
            orders.windows.Press(answer);
            orders.Add(seal);
            QVERIFY(orders.windows.TakeTexts().value(0).contains("In welche Bestellliste"));
        };
        exportTo("first.xml");
        // Cancel adds nothing, and No puts the seal into the list that has gone out. Having said
        // so once, the user isn't asked for the next one. Yes begins the list "00002".
        addAfter(ModalCancel);
        QCOMPARE(orders.page->Order().lines.size(), 1);
        addAfter(ModalNo);
        orders.Add(seal);  // which is not asked again
        QCOMPARE(orders.page->Order().lines.size(), 2);
        exportTo("second.xml");
        addAfter(ModalYes);
        orders.Add(screws);
        QCOMPARE(orders.page->Order().id, "00002");
        QCOMPARE(orders.page->Order().lines.size(), 2);

        // Today's list is still open, and takes the parts that would go into the former one.
        QTest::keyClick(&ControlOf<QComboBox>(*orders.page, "cbxOrders"), Qt::Key_Up);
        exportTo("third.xml");
        // The third answer offers the open list of today by its name, and the screws go there
        // instead of into a new list.
        orders.windows.Press(ModalRetry);
        orders.Add(screws);
        const QString asked = orders.windows.TakeTexts().join(u' ');
        QVERIFY2(asked.contains("Bestellliste 2, "), qPrintable(asked));
        QCOMPARE(orders.page->Order().id, "00002");
        // One with a subject of its own may be for another customer.
        Type(*orders.page, BEST_H::B_BETREFF, "Meier");
        QTest::keyClick(&ControlOf<QComboBox>(*orders.page, "cbxOrders"), Qt::Key_Up);
        // Enter takes the preset answer. As the open list now has a subject, that answer is a new
        // list and no longer the open one.
        orders.windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); });
        orders.Add(screws);
        QCOMPARE(orders.page->Order().id, "00003");
    }

    void AListIsStillOpenWhenItsSenderOrdersByMailAndHasOnlyExportedIt_data()
    {
        QTest::addColumn<bool>("hasMailSettings");
        QTest::addColumn<bool>("hasMailedOthers");
        QTest::newRow("orders on paper") << false << false;
        QTest::newRow("mail is set up") << true << false;
        QTest::newRow("another list was mailed") << false << true;
    }
    void AListIsStillOpenWhenItsSenderOrdersByMailAndHasOnlyExportedIt()
    {
        QFETCH(bool, hasMailSettings);
        QFETCH(bool, hasMailedOthers);
        // Who orders by mail, as his settings or a mailed list show, has not ordered with a mere
        // export. For everyone else the exported file may well be the order.
        const bool ordersByMail = hasMailSettings || hasMailedOthers;
        TTestOrders orders;
        if (hasMailSettings)
            TEmailSettings().Save(orders.config);
        if (hasMailedOthers) {
            TOrderList mailed;
            mailed.head.Set(SentField(), FormatSent(QDateTime::currentDateTime().addDays(-9), true));
            TOrderStore(orders.dbs, GetCurrentUserName()).Insert(mailed);
            Click(*orders.page, "btnNewOrder");
        }
        orders.Add(screws);
        const QString exported = orders.page->Order().id;
        orders.windows.Choose(orders.folder.filePath("copy.xml"));
        Click(*orders.page, "btnExport");
        const auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        QCOMPARE(lists.currentText().endsWith("gedruckt oder exportiert"), !ordersByMail);
        // For those who order on paper the question appears, with a button for the list in view,
        // and the preset answer begins another one. The others add the seal unasked to the same
        // list.
        if (!ordersByMail)
            orders.windows.Answer([](QWidget& question) {
                const QList<QPushButton*> buttons = question.findChildren<QPushButton*>();
                QVERIFY(std::ranges::any_of(
                    buttons, [](auto* button) { return button->text().endsWith("In diese"); }));
                Confirm(question);
            });
        orders.Add(seal);
        QCOMPARE(orders.page->Order().id == exported, ordersByMail);

        // A day later the question comes in all three cases, because the file may have been used
        // by then.
        const QString yesterday = FormatSent(QDateTime::currentDateTime().addDays(-1), false);
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, orders.page->Order().id}},
                                MakeRecord({{SentField(), yesterday}}));
        orders.windows.Press(ModalCancel);
        orders.Add(seal);  // by now it may have been ordered with that
    }

    void WhoCorrectsASentListIsStillAskedWhereNewPartsGo()
    {
        TTestOrders orders;
        orders.Add(screws);
        const QString sent = FormatSent(QDateTime::currentDateTime(), true);
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}}, MakeRecord({{SentField(), sent}}));
        // Editing a line of a mailed list is asked about once, and not again at the second click.
        // The window itself is closed both times.
        for (const bool isAsked : {true, false}) {
            if (isAsked)
                orders.windows.Press(ModalYes);
            orders.windows.Answer(&QWidget::close);
            Click(*orders.page, "btnEditItem");
        }
        // The consent was for correcting, not for adding. A new part is asked about again, and the
        // preset answer puts it into a new list.
        orders.windows.Answer(Confirm);
        orders.Add(seal);
        QCOMPARE(orders.page->Order().id, "00002");
    }

    void WhatIsChangedInAnOldListMakesANewOne_data()
    {
        QTest::addColumn<QString>("button");
        QTest::addColumn<QString>("shown");
        QTest::newRow("another quantity") << "btnEditItem"
                                          << "1 4711 Schraube 9|2 4712 Dichtung 1";
        QTest::newRow("typed over the line") << "btnNewItem"
                                             << "1 4711 Schraube 9|2 4712 Dichtung 1";
        QTest::newRow("a part less") << "btnDeleteItem"
                                     << "1 4712 Dichtung 1";
    }
    void WhatIsChangedInAnOldListMakesANewOne()
    {
        QFETCH(QString, button);
        QFETCH(QString, shown);
        TTestOrders orders;
        orders.Add(screws);
        orders.Add(seal);
        const QString sent = FormatSent(QDateTime::currentDateTime().addDays(-30), true);
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}}, MakeRecord({{SentField(), sent}}));
        // The page has to learn that the list was mailed thirty days ago before anything is
        // changed.
        orders.page->ReadBasketAgain();
        const TOrderList old = orders.page->Order();
        orders.Grid().SelectRow(0);
        orders.Grid().setFocus();
        const auto type = [&](const QString& field) {
            orders.windows.Answer([=](QWidget& dialog) {
                Type(dialog, field, "9");
                Confirm(dialog);
            });
        };
        // The order of the windows differs: a number typed over a line comes before the question
        // whether it is the quantity, and the question about the list follows. When editing, the
        // list is asked about first. Deleting has no window of its own.
        if (button == u"btnNewItem") {
            type(numberKey);
            orders.windows.Press(ModalYes);  // it is the quantity
        }
        orders.windows.Answer(Confirm);
        if (button == u"btnEditItem")
            type("edtQuantity");
        Click(*orders.page, button);
        // The new list has all lines of the old one with the change applied, and is open. The old
        // one is compared with its copy from before, as it records what the supplier has received.
        QCOMPARE(orders.Shown(), shown);
        QCOMPARE(orders.page->Order().id, "00002");
        QVERIFY(!orders.page->Order().SentOn().isValid());
        QCOMPARE(TOrderStore(orders.dbs, GetCurrentUserName()).Read("00001"), old);
    }

    void WhatWasForgottenInASentListGoesToTheSameCustomer()
    {
        TTestOrders orders;
        const auto deliverTo = [&](const QString& name) {
            TypeAddress(orders, TAddressKind::Delivery, "Name", name);
        };
        // "Nordklinik" is stored as the usual delivery address, while the list that goes out is
        // for another customer.
        deliverTo("Nordklinik");
        Click(*orders.page, "btnStoreAddress");
        Click(*orders.page, "btnNewOrder");
        deliverTo("Suedklinik");
        Type(*orders.page, BEST_H::B_BETREFF, "Tor 3");
        orders.Add(screws);
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        // The box is looked up at each use, so that it is the right one after the restart too.
        const auto lists = [&]() -> QComboBox& { return ControlOf<QComboBox>(*orders.page, "cbxOrders"); };
        // In the first round the window for the quantity is closed. The new list begins with its
        // first part, so there are still two lists. In the second round there are three, and the
        // new one has the address of the list that went out.
        for (const bool isCancelled : {true, false}) {  // a new list is preset, and comes with its first part
            orders.windows.Answer(Confirm);
            orders.windows.Answer(
                [&](QWidget& dialog) { isCancelled ? void(dialog.close()) : Confirm(dialog); });
            orders.page->AddToBasket({{seal}});
            const QString asked = orders.windows.TakeTexts().value(0);
            // The question names both addresses, since a new list would usually get the stored
            // one.
            QVERIFY2(asked.contains("Nordklinik") && asked.contains("Suedklinik"), qPrintable(asked));
            QCOMPARE(lists().count(), isCancelled ? 2 : 3);
            QCOMPARE(orders.page->Order().id, isCancelled ? "00002" : "00003");
            QCOMPARE(orders.page->Order().Address(TAddressKind::Delivery).Name, "Suedklinik");
        }
        orders.Restart();
        QCOMPARE(orders.page->Order().id, "00003");
        // The proposed name has a 2 behind the subject, as both lists are called "Tor 3" and the
        // second file would otherwise look like the first.
        orders.windows.Answer([](QWidget& dialog) {  // it doesn't pass for the first one
            QVERIFY(dynamic_cast<QFileDialog&>(dialog).selectedFiles().value(0).endsWith(
                "/Bestellung Tor 3 2.xml"));
            dialog.close();
        });
        Click(*orders.page, "btnExport");

        Click(*orders.page, "btnNewOrder");
        QCOMPARE(orders.page->Order().Address(TAddressKind::Delivery).Name, "Nordklinik");
        // Goes from the fourth list back to the second, the one that went out. New parts then
        // belong to the third, which is still open for the same customer, and not to the fourth
        // with its other address.
        for (int i = 0; i < 2; ++i)
            QTest::keyClick(&lists(), Qt::Key_Up);
        orders.windows.Answer(Confirm);
        orders.Add(seal);
        QCOMPARE(orders.page->Order().id, "00003");
    }

    void OldListsAreNeitherGivenNewPartsUnaskedNorHideAnOpenOne()
    {
        TTestOrders orders;
        orders.Add(screws);
        const auto add = [&] {
            orders.Add(seal);
            return orders.windows.TakeTexts().join(u' ');
        };
        const auto showFirst = [&] {
            QTest::keyClick(&ControlOf<QComboBox>(*orders.page, "cbxOrders"), Qt::Key_Home);
        };
        // After twenty days an open list still takes parts without a question. After a hundred it
        // is asked about, with the day on which it was begun and its remark, and the preset answer
        // is a new list.
        orders.LetPass(20);
        QCOMPARE(add(), QString());
        Type(*orders.page, BEST_H::B_BEMERK, "bis Ende März");
        orders.LetPass(100);
        orders.windows.Answer(Confirm);
        const QString alone = add();
        QVERIFY2(alone.contains("Noch offen, begonnen am") && alone.contains("bis Ende März"),
                 qPrintable(alone));
        QCOMPARE(orders.page->Order().id, "00002");

        orders.LetPass(3);
        // The old list is in view, but there is an open one from three days ago. The question
        // names it, and the preset answer puts the seal there.
        showFirst();
        orders.windows.Answer(Confirm);
        const QString asked = add();
        QVERIFY2(asked.contains("Bestellliste 2, "), qPrintable(asked));
        QCOMPARE(orders.page->Order().id, "00002");

        showFirst();
        // No puts the part into the old list in spite of its age. From then on it counts as being
        // worked on, so after a restart nothing is asked.
        orders.windows.Press(ModalNo);
        add();
        QCOMPARE(orders.page->Order().id, "00001");
        orders.Restart();
        QCOMPARE(add(), QString());  // the user works on it again
    }

    void AForgottenListGoesOutWhenTheUserSaysSo()
    {
        TTestOrders orders;
        TEmailSettings().Save(orders.config);  // so he orders by mail
        orders.Add(screws);
        orders.LetPass(100);
        // Each of the three ways out asks first, since a list from a hundred days ago may have
        // been ordered by telephone long since.
        for (const QString& button : QStringList{"btnMail", "btnPrint", "btnExport"}) {
            orders.windows.Press(ModalCancel);
            Click(*orders.page, button);
            QVERIFY(orders.windows.TakeTexts().value(0).contains("Noch offen, begonnen am"));
        }
        orders.windows.Answer(Confirm);
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        // The export went through and is noted. As this user orders by mail, the list is still
        // open for him, and the next seal is added without any question.
        QVERIFY(Stored(orders).SentOn().isValid());
        orders.windows.TakeTexts();
        orders.Add(seal);
        QCOMPARE(orders.windows.TakeTexts(), QStringList());
    }

    void TodaysOpenListComesBeforeListsThatWereImportedSince()
    {
        TTestOrders orders;
        orders.Add(screws);
        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        Click(*orders.page, "btnNewOrder");
        orders.Add(screws);
        // Two lists are imported after the user's own open one, the first begun today and the
        // second 17 days ago. Both are newer in the table, but come from elsewhere.
        for (const int daysAgo : {0, 17}) {
            TOrderList imported = {.head = {}, .lines = {MakeOrderLine(orders.dbs, "DE", {seal})}};
            imported.head.Set(BEST_H::B_BDATUM, DateToYYYYMMDD(QDate::currentDate().addDays(-daysAgo)));
            WriteOrderFile(imported, file);
            orders.windows.Choose(file);
            Click(*orders.page, "btnImport");
        }
        QTest::keyClick(&ControlOf<QComboBox>(*orders.page, "cbxOrders"), Qt::Key_Home);
        // From the list that was exported, the answer for the open list leads to the user's own,
        // "00002", and not to one of the imported ones.
        orders.windows.Press(ModalRetry);
        orders.Add(seal);
        QCOMPARE(orders.page->Order().id, "00002");
    }

    void AnInquiryHasGoneOutUntilItBecomesAnOrder()
    {
        TTestOrders orders;
        orders.Add(screws);
        // Changes the kind of the list in the database; the page reads it with the restart.
        const auto choose = [&](const QString& kind) {
            const TOrderList order = orders.page->Order();
            TOrderStore(orders.dbs, GetCurrentUserName())
                .ChangeHead(order, {{BEST_H::B_ART, {order.head.Get(BEST_H::B_ART), kind}}});
            orders.Restart();
        };
        choose(orderKindInquiry);
        orders.windows.Choose(orders.folder.filePath("inquiry.xml"));
        Click(*orders.page, "btnExport");
        // The enquiry counts as gone out, and the box marks it. New parts are therefore asked
        // about, as with an order.
        QVERIFY(Stored(orders).SentOn().isValid());
        QTRY_VERIFY(ControlOf<QLabel>(*orders.page, "Sent").text().endsWith(", als Anfrage"));
        QVERIFY(ControlOf<QComboBox>(*orders.page, "cbxOrders").currentText().contains("✓"));
        orders.windows.Press(ModalNo);
        orders.Add(seal);
        QVERIFY(orders.windows.TakeTexts().value(0).contains("In welche Bestellliste"));
        // The same list as an order hasn't been sent yet, so the mark of the enquiry no longer
        // counts.
        choose("Bestellung");
        QVERIFY(!Stored(orders).SentOn().isValid());

        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        choose(orderKindInquiry);
        // The list was ordered by mail three or thirty days ago, and is now exported as an
        // enquiry. The file has today's date, but the record of the order must remain as it is,
        // since it would be needed again when the kind is changed back.
        for (const int days : {3, 30}) {  // the order stays as it went out
            const QDateTime time = QDateTime::currentDateTime().addDays(-days);
            orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                    MakeRecord({{SentField(), FormatSent(time, true)},
                                                {BEST_H::B_DATUM, TextOfDate(time.date())}}));
            const TOrderList sent = Stored(orders);
            const QString file = orders.folder.filePath(QString::number(days) + ".xml");
            orders.windows.Choose(file);
            Click(*orders.page, "btnExport");
            QCOMPARE(ReadOrderFile(file).head.Get(BEST_H::B_DATUM), TextOfDate(QDate::currentDate()));
            QCOMPARE(Stored(orders), sent);
        }
        choose("Bestellung");
        QVERIFY(Stored(orders).SentOn().isValid());
    }

    void AListThatMayHaveBeenSentElsewhereTakesNothingUnasked()
    {
        TTestOrders orders;
        orders.Add(screws);
        // Notes that the list was in use on another computer, from which it may have gone out
        // without this one knowing. The box shows this with two question marks.
        NoteUsedElsewhere(orders.dbs, {orders.page->Order().id});
        orders.Restart();
        const auto isAsked = [&] { return orders.windows.TakeTexts().value(0).contains("vielleicht schon"); };
        const auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        QVERIFY(lists.currentText().endsWith("  ??"));
        orders.windows.Press(ModalCancel);
        orders.Add(seal);
        QVERIFY(isAsked());
        QCOMPARE(orders.page->Order().lines.size(), 1);
        // No stops the export and leaves the list unsent. Yes exports it, and then the mark for
        // sent lists takes the place of the question marks.
        for (const int answer : {ModalNo, ModalYes}) {
            orders.windows.Press(answer);
            if (answer == ModalYes)
                orders.windows.Choose(orders.folder.filePath("order.xml"));
            Click(*orders.page, "btnExport");
            QVERIFY(isAsked());
            QCOMPARE(Stored(orders).SentOn().isValid(), answer == ModalYes);
        }
        QTRY_VERIFY(lists.currentText().contains("✓"));
    }

    void AnOpenPageLearnsThatAnotherComputerHasLeftWithTheList()
    {
        TTestServer server;
        TTestOrders orders;
        // The list has to be on a server here, so the connection is made again before and after
        // the database is created there.
        server.AddDatabase(orders.config);
        orders.dbs.Reconnect();
        orders.dbs.CreateDataBase(41);
        orders.dbs.Reconnect();
        TOrderLine line;
        line.SetQuantity(1);
        TOrderStore(orders.dbs, GetCurrentUserName()).Insert({.lines = {line}});
        orders.Restart();
        const auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        // The home folder tells the computers apart, so a note that is made while another one is
        // set comes from another computer. It is put back right afterwards, as the page goes on as
        // this computer.
        const auto doElsewhere = [&](void (*note)(TArvDbs&)) {
            const QByteArray home = qgetenv("HOME");
            qputenv("HOME", home + "/other");
            note(orders.dbs);
            qputenv("HOME", home);
        };
        // The other computer leaves with the list. The page in view doesn't know it yet, but has
        // to find out before it exports, and asks.
        doElsewhere(NoteLeaving);
        QVERIFY(!lists.currentText().endsWith("??"));
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnExport");
        QVERIFY(orders.windows.TakeTexts().value(0).contains("vielleicht schon"));
        QVERIFY(lists.currentText().endsWith("??"));
        // The other computer has come back, so its changes are here. When the page becomes active
        // again, the doubt is gone.
        doElsewhere(NoteUserComputer);
        orders.page->SetActive(false);
        orders.page->SetActive(true);
        QVERIFY(!lists.currentText().endsWith("??"));
    }

    void ASentListMayBeClosedBeforeThatIsStored()
    {
        TEngineSpy spy;
        TTestOrders orders;
        orders.Add(screws);
        orders.windows.Answer([&](QWidget& window) {
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            dialog.selectFile(orders.folder.filePath("order.xml"));
            // Writing to the database fails from the moment at which the file is chosen, so the
            // list goes out, but its mark can't be stored.
            spy.failing = "Commit";
            // The function is protected in QFileDialog and public in QDialog, which is why the
            // dialog is addressed as its base class.
            static_cast<QDialog&>(dialog).accept();
        });
        Click(*orders.page, "btnExport");
        // The page may close without a question, because the sending is remembered outside the
        // database. After the restart the box shows the doubt and not an open list.
        QVERIFY(orders.page->MayClose());
        orders.Restart();
        QVERIFY(ControlOf<QComboBox>(*orders.page, "cbxOrders").currentText().endsWith("??"));
    }

    void AServerFromABackupMakesNobodySendAListAgain()
    {
        TTestOrders orders;
        orders.Add(screws);
        const auto& lists = ControlOf<QComboBox>(*orders.page, "cbxOrders");
        orders.windows.Choose(orders.folder.filePath("order.xml"));
        Click(*orders.page, "btnExport");
        QTRY_VERIFY(lists.currentText().contains("✓"));
        TOrderStore store(orders.dbs, GetCurrentUserName());
        const TOrderList sent = Stored(orders);
        // A second list with the same lines, which this computer hasn't sent. It shows that the
        // doubt belongs to the list and not to its contents.
        const QString copy = store.Insert({.head = {}, .lines = sent.lines});
        // Emptying the mark is what a backup from before the sending would do. This computer still
        // remembers that the list went out.
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, sent.id}}, MakeRecord({{SentField(), {}}}));
        const QString mail = FormatSent(QDateTime::currentDateTime(), true);
        // Both lists are marked as mailed, and the mark is taken back as after a failed mail. That
        // mustn't remove the doubt about the first, nor raise one about the second.
        for (const QString& id : {sent.id, copy}) {  // the mail program fails
            const TOrderList open = store.Read(id).value();
            QCOMPARE(MayBeSentElsewhere(orders.config, open), id == sent.id);
            store.ChangeHead(open, {{SentField(), {.before = {}, .after = mail}}});
            store.ChangeHead(open, {{SentField(), {.before = mail, .after = {}, .isTakenBack = true}}});
            QCOMPARE(MayBeSentElsewhere(orders.config, store.Read(id).value()), id == sent.id);
        }
        // A list from which all lines were deleted has nothing in common with what was sent, so
        // its doubt ends.
        QVERIFY(store.DeleteLines(sent, store.ReadLines(sent.id)));  // it begins anew
        QVERIFY(!MayBeSentElsewhere(orders.config, store.Read(sent.id).value()));
    }

    void TheListMayGoOutWhileTheQuantityIsAskedFor()
    {
        TTestOrders orders;
        orders.Add(screws);
        Type(*orders.page, BEST_H::B_BETREFF, "Pumpe");
        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore store(other, GetCurrentUserName());
        int second = 0;
        const auto orderWhileItGoesOut = [&](int answer, const QString& edited = {}) {
            // The list is marked as mailed by another viewer after the window was opened and
            // before it is confirmed. The question must come then, although the list was open when
            // the user began.
            orders.windows.Answer([&, answer](QWidget& dialog) {
                if (!edited.isEmpty())
                    Type(dialog, "edtQuantity", edited);
                // Each sending gets a later second than the one before, as equal times would be
                // one and the same sending.
                const QDateTime now = QDateTime::currentDateTime().addSecs(++second);
                store.ChangeHead(orders.page->Order(), {{SentField(), {{}, FormatSent(now, true)}}});
                TScriptedWindows question;
                question.Press(answer);
                Confirm(dialog);
                QVERIFY(question.TakeTexts().value(0).contains("In welche Bestellliste"));
                QCOMPARE(dialog.isVisible(), answer == ModalCancel);
                dialog.close();
            });
            if (edited.isEmpty())
                orders.page->AddToBasket({{screws}});
            else
                Click(*orders.page, "btnEditItem");
            return orders.Shown();
        };
        // Cancel leads back to the window and leaves 4 screws. No raises the line of the sent list
        // to 8, and Yes puts the four new ones into another list.
        QCOMPARE(orderWhileItGoesOut(ModalCancel), "1 4711 Schraube 4");
        orders.windows.Press(ModalNo);  // it has gone out before
        QCOMPARE(orderWhileItGoesOut(ModalNo), "1 4711 Schraube 8");
        QCOMPARE(orderWhileItGoesOut(ModalYes), "1 4711 Schraube 4");
        // When editing, the user wants 7 where 4 have gone out. The new list gets what is missing,
        // 7 - 4 = 3, and takes over the subject.
        QCOMPARE(orderWhileItGoesOut(ModalYes, "7"), "1 4711 Schraube 3");
        QCOMPARE(orders.page->Order().id, "00003");
        QCOMPARE(orders.page->Order().head.Get(BEST_H::B_BETREFF), "Pumpe");
    }

    void WhoOrdersLessWhileTheListGoesOutIsTold()
    {
        TTestOrders orders;
        orders.Add(seal);
        orders.Add(screws);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        int second = 0;
        // Marks the list as mailed from the other connection, each time a second later.
        const auto send = [&] {
            const QDateTime now = QDateTime::currentDateTime().addSecs(++second);
            TOrderStore(other, GetCurrentUserName())
                .ChangeHead(orders.page->Order(), {{SentField(), {{}, FormatSent(now, true)}}});
        };
        const auto isTold = [&] {
            return orders.windows.TakeTexts().join(u' ').contains("enthält Ihre Änderung nicht");
        };
        // Changing 4 to 3 can't be sent as an addition, as fewer are wanted than were mailed. So
        // the list is corrected, and the user is told that the supplier's copy doesn't have this
        // change.
        orders.windows.Answer([&](QWidget& dialog) {
            Type(dialog, "edtQuantity", "3");
            send();
            TScriptedWindows message;
            message.Press(ModalOk);
            Confirm(dialog);
            QVERIFY(message.TakeTexts().value(0).contains("enthält Ihre Änderung nicht"));
        });
        Click(*orders.page, "btnEditItem");
        QCOMPARE(orders.Shown(), "1 4712 Dichtung 1|2 4711 Schraube 3");
        orders.windows.TakeTexts();

        send();
        // The first answer allows the deletion from a list that has gone out, and the second
        // closes the message about the supplier's copy.
        orders.windows.Press(ModalYes);  // it has gone out before
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnDeleteItem");
        QVERIFY(isTold());
        // For the last line No keeps both line and list. Yes removes them, without the message of
        // before.
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnDeleteItem");
        QVERIFY(orders.page->HasBaskets());
        orders.windows.Press(ModalYes);
        Click(*orders.page, "btnDeleteItem");
        QVERIFY(!isTold());
        QVERIFY(!orders.page->HasBaskets());
    }

    void WhatOthersDoWhileAListGoesOutIsKeptAndTold()
    {
        TTestOrders orders;
        orders.Add(screws);
        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore store(other, GetCurrentUserName());
        // Kept from before the export, as the other viewer works on the list as it was then.
        const TOrderList shown = orders.page->Order();
        // While the window for the file is open, a colleague adds a seal and mails the list. The
        // file has neither, so the user is told that it lacks these changes.
        orders.windows.Answer([&](QWidget& window) {
            store.ChangeLines(shown, {{{}, MakeOrderLine(other, "DE", {seal})}});
            store.ChangeHead(shown, {{SentField(), {{}, FormatSent(QDateTime::currentDateTime(), true)}}});
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            dialog.selectFile(orders.folder.filePath("order.xml"));
            static_cast<QDialog&>(dialog).accept();
        });
        orders.windows.Press(ModalOk);
        orders.windows.TakeTexts();
        Click(*orders.page, "btnExport");
        QVERIFY(orders.windows.TakeTexts().value(0).contains("enthält diese Änderungen nicht"));
        QVERIFY(store.Read(shown.id)->WasMailed());  // an export takes nothing from that
    }

    void APartThatComesBeforeALateMarkIsStoredDoesNotPassForOrdered()
    {
        TEngineSpy spy;
        TTestOrders orders;
        orders.Add(screws);
        orders.windows.Answer([&](QWidget& window) {
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            dialog.selectFile(orders.folder.filePath("order.xml"));
            // The file is written, but the mark of the sending can't be stored, and the page shows
            // that in a label.
            spy.failing = "Commit";
            static_cast<QDialog&>(dialog).accept();
        });
        orders.windows.TakeTexts();
        Click(*orders.page, "btnExport");
        QVERIFY(ControlOf<QLabel>(*orders.page, "StoreError").isVisible());
        spy.failing.clear();
        TArvDbs other(orders.config);
        other.SetConnected(true);
        TOrderStore store(other, GetCurrentUserName());
        // The seal comes between the export and the late mark. It isn't in the file, so it mustn't
        // pass for ordered once the mark is there.
        store.ChangeLines(*store.Read("00001"), {{{}, MakeOrderLine(other, "DE", {seal})}});

        // The page stores the mark by itself after a while and tells about the seal then, so the
        // answer is queued before the waiting begins. The label says that the list has changed
        // since.
        orders.windows.Press(ModalOk);
        QTRY_VERIFY(store.Read("00001")->SentOn().isValid());
        QVERIFY(store.Read("00001")->HasNewLinesSinceSent());
        QTRY_VERIFY(ControlOf<QLabel>(*orders.page, "Sent").text().contains("seitdem geändert"));
        QVERIFY(orders.windows.TakeTexts().value(0).contains("enthält diese Änderungen nicht"));
    }

    void PartsThatComeDuringAQuestionAreNeitherEditedNorDeleted()
    {
        for (const QString& button : QStringList{"btnEditItem", "btnDeleteItem"}) {
            TTestOrders orders;
            orders.Add(screws);
            const QString sent = orders.page->Order().id;
            TOrderStore store(orders.dbs, GetCurrentUserName());
            store.ChangeHead(orders.page->Order(),
                             {{SentField(), {{}, FormatSent(QDateTime::currentDateTime(), true)}}});
            orders.Restart();
            // The question is about the screws in the mailed list. While it is open, a seal
            // arrives, for which the page moves to a new list. Yes must then do nothing to the
            // seal, which is now in view, and the old list keeps its line.
            orders.windows.Answer([&](QWidget& question) {
                orders.windows.Press(ModalYes);  // begins another list for what a plug-in brings
                orders.Add(seal);
                static_cast<TNqForm&>(question).SetModalResult(ModalYes);
            });
            Click(*orders.page, button);
            QCOMPARE(orders.Shown(), "1 4712 Dichtung 1");
            QCOMPARE(store.Read(sent)->lines.size(), 1);
        }
    }

    void AnImportTellsWhatItCannotKeep()
    {
        // This version of the database has no place for a delivery address, nor for long
        // descriptions.
        TTestOrders orders(25);
        TOrderList order;
        order.SetAddress({.Kind = TAddressKind::Delivery, .Name = "Werk 2"});
        // A hundred lines with a thousand characters each, so a warning that quoted all of them
        // would be far too long for a window.
        for (int i = 0; i < 100; ++i) {
            order.lines += MakeOrderLine(orders.dbs, "DE", {screws});
            order.lines.last().values.Set(nameKey, QString::number(i) + QString(1000, u'x'));
        }
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        orders.windows.Choose(file);
        orders.windows.Press(ModalOk);
        // The address is given up with Ok, but the shortening is refused with Cancel, and then no
        // part of the list may be left.
        orders.windows.Press(ModalCancel);
        Click(*orders.page, "btnImport");
        const QStringList warnings = orders.windows.TakeTexts();
        QVERIFY(warnings.value(0).contains("Lieferadresse"));
        QVERIFY(warnings.value(1).contains("gekürzt") && warnings[1].size() < 3000);
        QVERIFY(!orders.page->HasBaskets());
    }

    void AnImportedNumberBringsItsPartAsATypedOneDoes()
    {
        TTestOrders orders;
        orders.AddMaterial("4714", "Ersatzring", "Spare ring");
        orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4714"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        TOrderList order;
        // The number may come under either of two keys, as other programs write it. Each line has
        // 3 pieces, so that a merged line would show 6.
        const auto add = [&](const QString& key, const QString& number, const QString& name = {}) {
            TOrderLine line;
            line.values.Set(key, number);
            line.values.Set(nameKey, name);
            line.SetQuantity(3);
            order.lines += line;
        };
        add(numberKey, "47 11");
        add(materialKey, "4712");
        add(numberKey, "4711", "Eigener Name");
        add(numberKey, "4714");  // blocked, which is told when the list goes out
        add(numberKey, "XYZ99");
        add(numberKey, "4710");  // only the history knows it
        // The part 4710 has a successor, but an imported line is what somebody else has written,
        // so its number stays, unlike a typed one.
        orders.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4710"},
                                                     {HISTORY::H_MVER_A, "A"},
                                                     {HISTORY::H_MATNR_N, "4713"},
                                                     {HISTORY::H_MVER_N, "A"}}));
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        orders.windows.Choose(file);
        Click(*orders.page, "btnImport");
        // A number with a blank finds its part, and a description in the file comes before the
        // catalogue's. The blocked part is imported all the same, and the two lines of 4711 stay
        // separate as in the file.
        QCOMPARE(orders.Shown(), "1 4711 Schraube 3|2 4712 Dichtung 3|3 4711 Eigener Name 3|"
                                 "4 4714 Ersatzring 3|5 XYZ99  3|6 4710  3");
    }

    void AnImportTakesWhatItsFileLacksFromTheCatalogue()
    {
        TTestOrders orders;
        SetOrderFields(
            orders.config,
            {{.key = numberKey}, {.key = nameKey}, {.key = "KATALOG.K_MENGEART", .isEditable = true}});
        orders.dbs.UpdateRecord(KATALOG, PositionKey(screws), MakeRecord({{KATALOG::K_MENGEART, "St"}}));
        TOrderLine line = MakeOrderLine(orders.dbs, "DE", {screws});
        QCOMPARE(line.values.Get("KATALOG.K_MENGEART"), "St");
        // Both values are taken out of the line. The description can't be typed, so its absence
        // means that the file doesn't have it, and the catalogue fills it in. The other is a field
        // for users, so an empty value is theirs and stays.
        line.values.Set(nameKey, {});
        line.values.Set("KATALOG.K_MENGEART", {});  // by the user
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile({.lines = {line}}, file);
        orders.windows.Choose(file);
        Click(*orders.page, "btnImport");
        const TOrderValues imported = orders.page->Order().lines.value(0).values;
        QCOMPARE(imported.Get(nameKey), "Schraube");
        QCOMPARE(imported.Get("KATALOG.K_MENGEART"), "");
    }

    void AListIsImportedBesideItsOtherVersionOnlyWhenTheUserWantsThat_data()
    {
        QTest::addColumn<QString>("begun");  // the list here at 8:00, with one of A, B and C
        QTest::addColumn<QString>("sender");
        QTest::addColumn<QString>("parts");
        QTest::addColumn<QString>("question");
        const QString version = "andere Fassung";
        const QString doubt = "Als eigene Bestellung importieren?";
        const QString sameTime = "20270104T080000";
        const QString dayAlone = "20270104";  // as earlier programs write it
        // The same moment of beginning means the same list. With A and B in common it is another
        // version; with A alone it is doubtful; and with none in common it is imported as a list
        // of its own.
        QTest::newRow("corrected") << sameTime << "Anna"
                                   << "A5 B1 D1" << version;
        QTest::newRow("with many more parts") << sameTime << "Anna"
                                              << "A1 B1 D1 E1 F1 G1 H1" << version;
        QTest::newRow("filled again") << sameTime << "Anna"
                                      << "A1 D1 E1" << doubt;
        QTest::newRow("with other parts alone") << sameTime << "Anna"
                                                << "D1"
                                                << "";
        // One second later is another moment, so even the same three parts are no reason to ask.
        QTest::newRow("begun by a colleague that day") << "20270104T080001"
                                                       << "Anna"
                                                       << "A1 B1 C1"
                                                       << "";
        // With the day alone, the moment says less. Then two parts in common raise the doubt,
        // unless the sender is another, while a single one isn't enough. A sender who isn't named
        // doesn't rule it out.
        QTest::newRow("similar") << dayAlone << "Anna"
                                 << "A5 B1 D1" << doubt;
        QTest::newRow("similar, without a sender") << dayAlone << ""
                                                   << "A5 B1 D1" << doubt;
        QTest::newRow("similar, of another sender") << dayAlone << "Emil"
                                                    << "A5 B1 D1"
                                                    << "";
        QTest::newRow("with one part in common") << dayAlone << "Anna"
                                                 << "A5 D1 E1"
                                                 << "";
        QTest::newRow("of another day") << "20270105"
                                        << "Anna"
                                        << "A1 B1 C1"
                                        << "";
    }
    void AListIsImportedBesideItsOtherVersionOnlyWhenTheUserWantsThat()
    {
        QFETCH(QString, begun);
        QFETCH(QString, sender);
        QFETCH(QString, parts);
        QFETCH(QString, question);
        TTestOrders orders;
        const QString file = orders.folder.filePath("order.xml");
        // Writes a list into the file and chooses it for the next window. A part such as "A5" is
        // the number A with 5 pieces.
        const auto choose = [&](const QString& begunOn, const QString& name, const QString& numbers) {
            TOrderList order;
            order.head.Set(BEST_H::B_BDATUM, begunOn);
            order.head.Set(BEST_H::B_BETREFF, "Huber");
            order.SetAddress({.Kind = TAddressKind::Sender, .Name = name});
            for (const QString& number : numbers.split(u' ')) {
                TOrderLine& line = order.lines.emplace_back();
                line.values.Set(numberKey, number.first(1));
                line.values.Set(nameKey, "Teil");
                line.values.Set(quantityKey, number.mid(1));
            }
            WriteOrderFile(order, file);
            orders.windows.Choose(file);
        };
        choose("20270104T080000", "Anna", "A1 B1 C1");
        Click(*orders.page, "btnImport");
        // The list here gets another subject after the import, so the question can be seen to name
        // it as it is called here and not as in the file.
        Type(*orders.page, BEST_H::B_BETREFF, "Kunde 12");
        choose(begun, sender, parts);
        if (!question.isEmpty())
            orders.windows.Press(ModalNo);
        Click(*orders.page, "btnImport");
        const QString asked = orders.windows.TakeTexts().join(u' ');
        // Where no question is expected, the first check holds for any text, and the second makes
        // sure that the list isn't named.
        QVERIFY2(asked.contains(question) && asked.contains("Kunde 12") != question.isEmpty(),
                 qPrintable(asked));
        // After No the page stays with the list that was there. Otherwise it shows the imported
        // one with the subject from the file.
        QCOMPARE(orders.page->Order().head.Get(BEST_H::B_BETREFF),
                 question.isEmpty() ? QString("Huber") : "Kunde 12");
    }

    void AVersionThatWentOutIsNamedBeforeItsCorrections()
    {
        TTestOrders orders;
        // Imports a list that was begun at the same moment each time. With one piece the parts are
        // A, B and C; with more, D stands in place of C, so the corrections are more like each
        // other than like the first.
        const auto import = [&](int pieces, bool isAsked) {
            TOrderList order;
            order.head.Set(BEST_H::B_BDATUM, "20270104T080000");
            for (const QString& number : QStringList{"A", "B", "C"}) {
                TOrderLine& line = order.lines.emplace_back();
                line.values.Set(numberKey, pieces > 1 && number == "C" ? QString("D") : number);
                line.SetQuantity(pieces);
            }
            const QString file = orders.folder.filePath("order.xml");
            WriteOrderFile(order, file);
            orders.windows.Choose(file);
            if (isAsked)
                orders.windows.Press(ModalYes);
            Click(*orders.page, "btnImport");
            return orders.windows.TakeTexts().join(u' ');
        };
        // Tries to send the list in view, says No, and returns what was asked.
        const auto tryToSend = [&](const QString& button = "btnExport") {
            orders.windows.Press(ModalNo);
            Click(*orders.page, button);
            return orders.windows.TakeTexts().join(u' ');
        };
        import(1, false);
        orders.windows.Choose(orders.folder.filePath("sent.xml"));
        Click(*orders.page, "btnExport");
        const QString sent = orders.page->Order().id;
        const QString doubt = "andere Fassung dieser Bestellliste ist vielleicht schon bestellt";
        // The question has to name the version that has gone out, although the open correction
        // would fit better, as ordering twice is the danger. The third import is equal to a list
        // that is here.
        for (const int pieces : {2, 3})  // the open correction has more in common with the second one
            QVERIFY(import(pieces, true).contains("Zuletzt gedruckt oder exportiert"));
        QVERIFY(import(3, true).contains("Diese Bestellliste ist schon hier"));
        const QString advice = "Ersetzt die Bestellung vom";
        // The first version was just exported, so it may have been ordered. The advice to write
        // that this order replaces it belongs into a mail only if the former went by mail.
        QVERIFY(tryToSend().contains(doubt) && !tryToSend("btnMail").contains(advice));
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, sent}},
                                MakeRecord({{SentField(), FormatSent(QDateTime::currentDateTime(), true)}}));
        // Now the first version counts as mailed. The mail gets the advice, and the export
        // doesn't, as there is no mail text to write it into.
        QVERIFY(tryToSend("btnMail").contains(advice) && !tryToSend().contains(advice));
        TOrderStore store(orders.dbs, GetCurrentUserName());
        // Deleting the version that was sent doesn't undo the order, so the doubt has to remain.
        QVERIFY(store.Delete(*store.Read(sent)));
        QVERIFY(tryToSend().contains(doubt));
        QVERIFY(!orders.page->Order().SentOn().isValid());

        // The user exports the correction in spite of the doubt. The mail afterwards asks again,
        // as it would be what reaches the supplier.
        orders.windows.Press(ModalYes);
        orders.windows.Choose(orders.folder.filePath("own copy.xml"));
        Click(*orders.page, "btnExport");
        QVERIFY(orders.page->Order().SentOn().isValid());
        orders.windows.TakeTexts();
        QVERIFY(tryToSend("btnMail").contains(doubt));
    }

    void ADoubleClickDeletesNoMoreThanAClick()
    {
        TTestOrders orders;
        orders.Add(screws);
        orders.Add(seal);
        auto& button = ControlOf<QPushButton>(*orders.page, "btnDeleteItem");
        // The first click deletes the seal, which was added last and is selected. The screws then
        // move under the focus, and the rest of the double click must not delete them too.
        QTest::mouseClick(&button, Qt::LeftButton);
        QTest::mouseDClick(&button, Qt::LeftButton);
        QTest::mouseRelease(&button, Qt::LeftButton);
        QCOMPARE(orders.Shown(), "1 4711 Schraube 4");
    }

    void TheRecipientIsTheCataloguesBusiness()
    {
        TTestOrders orders;
        // Restarts the page first, since the settings that decide this are read there.
        const auto isLocked = [&] {
            orders.Restart();
            return ControlOf<QLineEdit>(*orders.page, "Name").isReadOnly();
        };
        TypeAddress(orders, TAddressKind::Recipient, "Name", "Händler");
        Click(*orders.page, "btnStoreAddress");
        QVERIFY(!isLocked());
        // The user may now choose among the catalogue's recipients but not type one. The field is
        // locked, while the button for taking over an address works.
        orders.config.Write(keys::ChoosesRecipient, true);
        QVERIFY(isLocked() && ControlOf<QWidget>(*orders.page, "btnTakeAddress").isEnabled());

        TOrderList order;
        order.SetAddress({.Kind = TAddressKind::Recipient, .Name = "Fremder"});
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        // Imports the list whose recipient isn't one of the catalogue's and returns the recipient
        // that it has afterwards. The script has one message, which differs: that the recipient
        // was replaced, or that the list is here already.
        const auto importedRecipient = [&](bool isReplaced) {
            orders.windows.Choose(file);
            orders.windows.Press(isReplaced ? ModalOk : ModalYes);  // he is told, or has imported it before
            Click(*orders.page, "btnImport");
            return orders.page->Order().Address(TAddressKind::Recipient).Name;
        };
        QCOMPARE(importedRecipient(true), "Händler");

        // A list from before the catalogue's next edition
        orders.Add(screws);
        TBestAdressRecords offered = ReadStoredAddresses(orders.config, TAddressKind::Recipient);
        TArvBestAdress dealer = *offered.GetItem(0);
        // The branch is copied before the street changes, so it differs from the dealer by its
        // name and keeps the old street.
        TArvBestAdress branch = dealer;
        dealer.Street = "Neue Straße 1";
        branch.Name = "Filiale";
        offered.Put(dealer);
        offered.Put(branch);
        offered.SaveToConfig(orders.config,
                             keys::StoredAddresses + GetBestAdressTypeName(TAddressKind::Recipient));
        orders.windows.Choose(orders.folder.filePath("new.xml"));
        Click(*orders.page, "btnExport");
        // The list still has the dealer's old address. The export finds him by name in the new
        // edition and takes over the new street.
        QCOMPARE(orders.page->Order().Address(TAddressKind::Recipient).Street, dealer.Street);

        // Who sends one list elsewhere doesn't send all later ones there, unless he says so.
        const auto recipientOfNextList = [&](bool isSaved) {
            ControlOf<TNqStringGrid>(*orders.page, "AddressKinds").SelectRow(int(TAddressKind::Recipient));
            auto* menu = ControlOf<QPushButton>(*orders.page, "btnTakeAddress").menu();
            // The signal is sent by hand, as the menu isn't really opened; its entries are looked
            // at only afterwards. The last one is the branch.
            emit menu->aboutToShow();
            menu->actions().last()->trigger();
            if (isSaved)
                Click(*orders.page, "btnStoreAddress");
            orders.page->MayClose();  // stores the list
            Click(*orders.page, "btnNewOrder");
            return orders.page->Order().Address(TAddressKind::Recipient).Name;
        };
        // Taking the branch for one list leaves the dealer for the next. Stored as well, it
        // becomes the recipient of new lists.
        QCOMPARE(recipientOfNextList(false), "Händler");
        QCOMPARE(recipientOfNextList(true), "Filiale");

        // The next edition has closed the branch.
        offered.Remove(branch);
        offered.SaveToConfig(orders.config,
                             keys::StoredAddresses + GetBestAdressTypeName(TAddressKind::Recipient));
        // The list goes to a branch that the catalogue no longer offers. After No the focus stands
        // on the button with which another recipient can be chosen.
        orders.Add(screws);
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnExport");
        QCOMPARE(orders.page->focusWidget()->objectName(), "btnTakeAddress");

        // With this setting the recipient can be typed, so the import keeps the one in the file.
        // The list has been imported before, hence the answer Yes.
        orders.config.Write(keys::EditsRecipient, true);
        QVERIFY(!isLocked());
        QCOMPARE(importedRecipient(false), "Fremder");
    }

    void TheFirstSenderWhoseListGoesOutIsKept()
    {
        TTestOrders orders;
        // Fills a list, types a sender, exports the list and gives the sender with which the next
        // one begins.
        const auto senderOfNextList = [&](const QString& typed) {
            orders.Add(screws);
            TypeAddress(orders, TAddressKind::Sender, "Name", typed);
            orders.windows.Choose(orders.folder.filePath(typed + ".xml"));
            Click(*orders.page, "btnExport");
            Click(*orders.page, "btnNewOrder");
            return orders.page->Order().Address(TAddressKind::Sender).Name;
        };
        const auto importListOf = [&](const QString& sender) {
            TOrderList order;
            order.SetAddress({.Kind = TAddressKind::Sender, .Name = sender});
            WriteOrderFile(order, orders.folder.filePath("order.xml"));
            orders.windows.Choose(orders.folder.filePath("order.xml"));
            Click(*orders.page, "btnImport");
        };
        importListOf("Kollege");
        // This list came from a colleague, so its sender says nothing about the user, even when it
        // is typed over. New lists still begin without one.
        QCOMPARE(senderOfNextList("Kollege 2"), "");
        importListOf("");
        // The first own list that goes out sets the sender for later ones. A deputy on the next
        // list doesn't replace it.
        QCOMPARE(senderOfNextList("Anna"), "Anna");
        QCOMPARE(senderOfNextList("Vertretung"), "Anna");
        // Storing an empty sender is a decision, and the next list that goes out mustn't fill it
        // again.
        TypeAddress(orders, TAddressKind::Sender, "Name", "");
        Click(*orders.page, "btnStoreAddress");
        QCOMPARE(senderOfNextList("Vertretung 2"), "");  // lists begin without one, as he has said
    }

    void AnImportedListWithoutSenderGetsTheUsersAddresses_data()
    {
        QTest::addColumn<QString>("sender");
        QTest::addColumn<QString>("addresses");  // sender, invoice and delivery
        // Without a sender the list is the user's own, so it gets his sender and his invoice
        // address. With one it is a customer's, whose missing invoice address stays empty, as the
        // user's would be wrong. The delivery address from the file stays in both.
        QTest::newRow("without") << ""
                                 << "Büro Buchhaltung Baustelle";
        QTest::newRow("a customer's") << "Kunde"
                                      << "Kunde  Baustelle";
    }
    void AnImportedListWithoutSenderGetsTheUsersAddresses()
    {
        QFETCH(QString, sender);
        TTestOrders orders;
        StoreAddress(orders.config, {.Kind = TAddressKind::Sender, .Name = "Büro"});
        StoreAddress(orders.config, {.Kind = TAddressKind::Invoice, .Name = "Buchhaltung"});
        StoreAddress(orders.config, {.Kind = TAddressKind::Delivery, .Name = "Lager"});
        TOrderList order;
        order.SetAddress({.Kind = TAddressKind::Sender, .Name = sender});
        order.SetAddress({.Kind = TAddressKind::Delivery, .Name = "Baustelle"});
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        orders.windows.Choose(file);
        Click(*orders.page, "btnImport");
        QStringList names;
        for (const TAddressKind kind : {TAddressKind::Sender, TAddressKind::Invoice, TAddressKind::Delivery})
            names += orders.page->Order().Address(kind).Name;
        QTEST(names.join(u' '), "addresses");
    }

    void AnImportedListHasDateAndPricesInTheReadersForm()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey, .isAccumulated = true}});
        orders.Restart();
        const QDate begun(2026, 11, 4);
        // The first text in each pair is from the file, and the second is expected. A point and a
        // comma together are clear, whereas "1.234" may be either form and stays, and so does a
        // text that is no price.
        const QList<QStringList> prices = {
            {"1.234,50", "1234.50"}, {"1234.5", "1234.5"}, {"1.234", "1.234"}, {"on request", "on request"}};
        TOrderList order;
        order.head.Set(BEST_H::B_BDATUM, DateToYYYYMMDD(begun));
        // This may be 4 November or 11 April. The day on which the list was begun is given without
        // doubt, and decides it.
        order.head.Set(BEST_H::B_DATUM, "4/11/2026");
        for (const QStringList& price : prices) {
            order.lines += TOrderLine();
            order.lines.last().SetQuantity(1);
            // The numbers are X1 to X4, taken from the size after the line has been added.
            order.lines.last().values.Set(numberKey, "X" + QString::number(order.lines.size()));
            order.lines.last().values.Set(priceKey, price[0]);
        }
        const QString file = orders.folder.filePath("order.xml");
        WriteOrderFile(order, file);
        orders.windows.Choose(file);
        Click(*orders.page, "btnImport");
        const TOrderList imported = orders.page->Order();
        QCOMPARE(imported.head.Get(BEST_H::B_DATUM), TextOfDate(begun));
        for (qsizetype i = 0; i < prices.size(); ++i)
            QCOMPARE(imported.lines.value(i).values.Get(priceKey), prices[i][1]);
    }

    void AnOrderThatWasSentAsTextNamesTheWayToImportIt()
    {
        const TTestOrders orders;
        const QString file = orders.folder.filePath("order.txt");
        // The file is a plain text with a byte order mark, as a mail program might save it, and no
        // list. The error should tell how to get one that can be imported, so the test fails when
        // nothing is thrown.
        WriteTextToFile(file, (QChar(QChar::ByteOrderMark) + QString("Bestellung\r\n")).toUtf8());
        try {
            ReadOrderFile(file);
            QFAIL("a text was read");
        } catch (const NqException& error) {
            QVERIFY(error.Text().contains("Exportieren"));
        }
    }

    void ACorrectedAddressReplacesTheStoredOne()
    {
        TTestOrders orders;
        // Types a sender, stores it, and returns the names of all senders that are stored then.
        // Without an answer no question is expected.
        const auto store = [&](const QString& name, std::optional<int> answer) {
            TypeAddress(orders, TAddressKind::Sender, "Name", name);
            if (answer)
                orders.windows.Press(*answer);
            Click(*orders.page, "btnStoreAddress");
            QStringList stored;
            for (const TArvBestAdress& address : ReadStoredAddresses(orders.config, TAddressKind::Sender))
                stored += address.Name;
            return stored.join(u' ');
        };
        QCOMPARE(store("Müler", {}), "Müler");
        // A similar name may be a correction: Cancel leaves all as it is, Yes replaces the old
        // one, and No keeps both. The address stored last is that of new lists.
        QCOMPARE(store("Müller", ModalCancel), "Müler");
        QCOMPARE(store("Müller", ModalYes), "Müller");
        QCOMPARE(store("Maier", ModalNo), "Müller Maier");
        QCOMPARE(ReadAddressOfNewOrders(orders.config, TAddressKind::Sender).Name, "Maier");
        // Storing an empty address deletes none of the others. It says that new lists begin
        // without a sender.
        QCOMPARE(store("", {}), "Müller Maier");
        QVERIFY(ReadAddressOfNewOrders(orders.config, TAddressKind::Sender).IsEmpty());
    }

    void TheMailArrivesAndAFailureKeepsTheOrder()
    {
        const TTestMailServer server;
        TTestOrders orders;
        TScriptedPrompts prompts;
        orders.Add(screws);
        TypeAddress(orders, TAddressKind::Recipient, "Email", "shop@example.com");
        TEmailSettings settings = {nqdSmtp, server.settings, "anna@example.com", true};
        settings.Save(orders.config);
        // The mail has no sender yet. No leads to the place where it is typed: the row for the
        // sender and the first field of the address.
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnMail");
        QVERIFY(orders.windows.TakeTexts()[0].contains("keinen Absender"));
        QCOMPARE(ControlOf<TNqStringGrid>(*orders.page, "AddressKinds").GetSelectedRow(),
                 int(TAddressKind::Sender));
        QCOMPARE(orders.page->focusWidget()->objectName(), AddressFields()[0].name);
        // The first attempt fails at the password. The list stays as it is and isn't marked as
        // sent, which shows in the second attempt: its question doesn't speak of sending once
        // more.
        for (const QString& password : {QString("wrong"), server.settings.password}) {
            settings.server.password = password;
            settings.Save(orders.config);
            orders.windows.Press(ModalYes);
            orders.windows.Press(ModalOk);
            Click(*orders.page, "btnMail");
            const QStringList texts = orders.windows.TakeTexts();
            QVERIFY(texts[0].contains("keinen Absender") && !texts[0].contains("noch einmal"));
            QVERIFY(texts.last().contains(password == u"wrong" ? QString("Passwort") : "wurde gesendet"));
            QCOMPARE(orders.Shown(), "1 4711 Schraube 4");
        }
        prompts.TakeTexts();
        QCOMPARE(server.Mails().size(), 1);
        const QJsonObject mail = server.Mails()[0];
        QVERIFY(mail["text"].toString().contains("Schraube"));
        // The list travels as a file too, whose contents the test server gives in hexadecimal
        // digits.
        QVERIFY(
            QByteArray::fromHex(mail["files"]["Bestellung 1.xml"].toString().toLatin1()).contains(">4711<"));

        orders.Restart();
        TypeAddress(orders, TAddressKind::Sender, "Name", "Anna");
        TypeAddress(orders, TAddressKind::Delivery, "Name", "Baustelle");
        // The last one has a small number as its description, which is taken for the quantity. So
        // the first and the third have no description, while "Lappen" describes the second.
        for (const auto& [number, description] :
             QList<std::pair<QString, QString>>{{"3", ""}, {"08/15", "Lappen"}, {"08/16", "2"}}) {
            orders.windows.Answer([&](QWidget& dialog) {
                Type(dialog, numberKey, number);
                Type(dialog, nameKey, description);
                Confirm(dialog);
            });
            if (description.isEmpty())
                orders.windows.Press(ModalNo);  // new parts go into this list, though it has gone out
            // With the focus on the button, the 3 isn't taken for the quantity of a selected line.
            ControlOf<QAbstractButton>(*orders.page, "btnNewItem").setFocus();
            Click(*orders.page, "btnNewItem");
        }
        orders.windows.TakeTexts();
        orders.windows.Press(ModalYes);
        // The list changes while the last question is open, so the mail would hold something that
        // the user hasn't seen. He is told, and the questions begin again from the first one.
        orders.windows.Answer([&](QWidget& question) {  // meanwhile, a colleague adds a part
            TArvDbs other(orders.config);
            other.SetConnected(true);
            TOrderStore(other, GetCurrentUserName())
                .ChangeLines(orders.page->Order(), {{{}, MakeOrderLine(other, "DE", {seal})}});
            question.findChild<QButtonGroup*>()->button(ModalYes)->click();
        });
        orders.windows.Press(ModalOk);
        orders.windows.Press(ModalNo);
        Click(*orders.page, "btnMail");
        QCOMPARE(server.Mails().size(), 1);
        const QStringList questions = orders.windows.TakeTexts();
        // Sending once more, the gaps in the list, the change by the colleague, and again sending
        // once more, which is refused. The server still has the one mail.
        QCOMPARE(questions.size(), 4);
        QVERIFY(questions[0].contains("noch einmal") && questions[3] == questions[0]);
        QVERIFY(questions[0].contains("Ersetzt die Bestellung vom"));
        QVERIFY(questions[2].contains("inzwischen"));
        QVERIFY(questions[1].contains("Baustelle") && !questions[1].contains("keinen Absender"));
        // The parts that lack both a description and a price are named. The second one has a
        // description and isn't among them.
        QVERIFY(questions[1].endsWith("Preis: 3, 08/16"));
    }

    void AMailOfLastYearsListTakesTodaysPricesAndNumbers()
    {
        const TTestMailServer server;
        TTestOrders orders;
        const auto setOrderNumber = [&](const QString& number) {
            orders.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, MakeRecord({{MAT::M_BESTNR, number}}));
        };
        setOrderNumber("old");
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(orders.config);
        SetOrderFields(orders.config, {{.key = orderNumberKey}, {.key = priceKey}});
        orders.Restart();
        orders.Add(screws);
        TypeAddress(orders, TAddressKind::Recipient, "Email", "shop@example.com");
        // The order number changes after the screws were listed, and so does the price below. The
        // list itself was mailed a year ago.
        setOrderNumber("new");
        const QString sent = FormatSent(QDateTime::currentDateTime().addYears(-1), true);
        TOrderStore(orders.dbs, GetCurrentUserName())
            .ChangeHead(orders.page->Order(), {{SentField(), {{}, sent}}});
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        const TOrderLine before = orders.page->Order().lines[0];
        // Cancel at the first question ends everything, and the line of the sent list is
        // unchanged.
        orders.windows.Press(ModalCancel);  // it isn't to be ordered again
        Click(*orders.page, "btnMail");
        QCOMPARE(orders.page->Order().lines[0], before);
        QCOMPARE(orders.windows.TakeTexts().size(), 1);
        TScriptedPrompts prompts;
        orders.windows.Press(ModalYes);
        // In the first round the last question is answered with No. The list in view must then
        // still be the old one with 0.35 and "old", though today's values were accepted. In the
        // second round the mail goes, and the page shows the new list.
        for (const bool isSent : {false, true}) {  // he takes today's values, but doesn't send the list yet
            orders.windows.Press(ModalYes);
            orders.windows.Press(isSent ? ModalYes : ModalNo);
            if (isSent)
                orders.windows.Press(ModalOk);
            Click(*orders.page, "btnMail");
            const TOrderLine line = orders.page->Order().lines[0];
            QCOMPARE(line.values.Get(priceKey), isSent ? "0.60" : "0.35");
            QCOMPARE(line.values.Get(orderNumberKey), isSent ? "new" : "old");
            QVERIFY(!orders.page->Order().HasChangedSinceSent());
        }
        prompts.TakeTexts();
        QVERIFY(server.Mails().value(0)["text"].toString().contains("0.60"));
        // The list of last year still has the line with which it was mailed, so the new order
        // hasn't overwritten it.
        QCOMPARE(TOrderStore(orders.dbs, GetCurrentUserName()).ReadLines("00001"), QList{before});
        QVERIFY(orders.windows.TakeTexts().value(1).contains("old → new"));
    }

    void PricesThatMayBeOutdatedAreNotTakenByEnter()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = orderNumberKey}, {.key = priceKey}});
        orders.Restart();
        orders.Add(screws);
        // The catalogue's price is lower than the 0.35 in the list, which may mean that the
        // catalogue is the older of the two.
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.20"}}));
        const QDate tomorrow = QDate::currentDate().addDays(1);
        const auto notePrices = [&](const QString& update, const QDate& date) {
            NoteLastPrices(orders.dbs, {.update = update, .date = date});
        };
        // Finds out which answer Enter would give, by the id of the default button, and closes the
        // question without an answer. If there were no question, the result would be 0.
        const auto presetAnswer = [&] {
            int answer = 0;
            orders.windows.Answer([&](QWidget& question) {
                for (QAbstractButton* button : ControlOf<QButtonGroup>(question).buttons())
                    if (static_cast<QPushButton*>(button)->isDefault())
                        answer = ControlOf<QButtonGroup>(question).id(button);
                question.close();
            });
            Click(*orders.page, "btnExport");
            return answer;
        };
        // The settings announce update 5 for tomorrow, and it hasn't been loaded, so the preset
        // answer is not to take the prices.
        orders.config.Write(keys::DatesOfPriceUpdates, {tomorrow.toString(Qt::ISODate) + " 5"});
        QCOMPARE(presetAnswer(), int(ModalNo));
        QVERIFY(orders.windows.TakeTexts().value(0).contains("älter als"));
        // With update 6 the catalogue is newer than what was announced, and Enter may take its
        // prices. Update 4 of the day before is older again, which turns the answer back.
        notePrices("6", tomorrow);
        QCOMPARE(presetAnswer(), int(ModalYes));
        notePrices("4", tomorrow.addDays(-1));  // once more
        QCOMPARE(presetAnswer(), int(ModalNo));
        notePrices("5", tomorrow);

        // Those that have come with an imported list may be newer, too.
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}}, MakeRecord({{ImportField(), "mark"}}));
        orders.windows.TakeTexts();
        QCOMPARE(presetAnswer(), int(ModalNo));
        QVERIFY(orders.windows.TakeTexts().value(0).contains("importierte"));
    }

    void AListOrderedOnPaperEarlierIsNotMailedUnasked()
    {
        const TTestMailServer server;
        TTestOrders orders;
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(orders.config);
        orders.Add(screws);
        TypeAddress(orders, TAddressKind::Recipient, "Email", "shop@example.com");
        // Printed today, the mail is probably the same order and nothing is asked about it. From
        // yesterday it may have been ordered on paper already. The mail itself is refused in both
        // rounds.
        for (const int days : {0, 1}) {
            const QString sent = FormatSent(QDateTime::currentDateTime().addDays(-days), false);
            orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}}, MakeRecord({{SentField(), sent}}));
            orders.windows.Press(ModalNo);
            Click(*orders.page, "btnMail");
            QCOMPARE(orders.windows.TakeTexts().join(u' ').contains("schon bestellt"), days > 0);
        }
    }

    void AMailThatMayHaveArrivedIsRemembered()
    {
        const TTestMailServer server;
        TTestOrders orders;
        TScriptedPrompts prompts;
        orders.Add(screws);
        // With this recipient the sending ends without a clear result, so nobody can say whether
        // the mail has arrived.
        TypeAddress(orders, TAddressKind::Recipient, "Email", "cut@example.com");
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(orders.config);
        // The result is told as uncertain, and the list is marked as handed over. The second
        // attempt therefore begins with the question whether to send it once more, for which there
        // is one answer more.
        for (const bool isRepeated : {false, true}) {
            if (isRepeated)
                orders.windows.Press(ModalYes);
            orders.windows.Press(ModalYes);
            orders.windows.Press(ModalOk);
            Click(*orders.page, "btnMail");
            const QStringList texts = orders.windows.TakeTexts();
            QCOMPARE(texts[0].contains("noch einmal"), isRepeated);
            QVERIFY(texts.last().contains("ungewiss"));
            QTRY_VERIFY(ControlOf<QLabel>(*orders.page, "Sent").text().contains("übergeben"));
        }
        prompts.TakeTexts();
    }

    void AnotherViewerAsksBeforeItSendsAListWhoseMailIsUnderWay()
    {
        struct TPrompts : TScriptedPrompts
        {
            std::unique_ptr<TProgressPrompt> StartProgress(const QString& title, bool canCancel) override
            {
                // The progress window opens when the sending begins, so this is the moment at
                // which the mail is under way. The function has to be set before, as calling an
                // empty std::function throws.
                onSending();
                return TScriptedPrompts::StartProgress(title, canCancel);
            }
            std::function<void()> onSending;
        };
        const TTestMailServer server;
        TTestOrders orders;
        TPrompts prompts;
        orders.Add(screws);
        TypeAddress(orders, TAddressKind::Recipient, "Email", "shop@example.com");
        // A second page with its own connection, form and owner plays the other viewer, so that it
        // shares nothing with the first but the database and the settings.
        TArvDbs otherDbs(orders.config);
        otherDbs.SetConnected(true);
        TArvForm owner(TArvSession{&orders.config, &otherDbs, &orders.vis, &orders.userSettings,
                                   &orders.languages, nullptr},
                       nullptr);
        TFormStdBestell other(owner, orders.host);
        other.show();
        other.SetActive(true);
        TOrderStore store(otherDbs, GetCurrentUserName());
        const TOrderList open = Stored(orders);
        QString underWay;
        // While the mail is under way, the other viewer tries to send the same list. He is asked,
        // and his box shows the doubt. Both are needed, since neither viewer sees the other's
        // windows.
        prompts.onSending = [&] {
            TScriptedWindows question;
            question.Press(ModalNo);
            Click(other, "btnMail");
            QVERIFY(question.TakeTexts().value(0).contains(TranslateText(maybeSentElsewhere)));
            QVERIFY(ControlOf<QComboBox>(other, "cbxOrders").currentText().endsWith("??"));
            underWay = Stored(orders).head.Get(SentField());
            // The list was read before the first viewer marked it, so a second mark based on it is
            // refused. This keeps two mails from starting at the same moment.
            QVERIFY(!store.MarkUnderWay(open, underWay));
            store.ChangeLines(*store.Read(open.id), {{{}, MakeOrderLine(otherDbs, "DE", {seal})}});
        };
        const QString earlier = FormatSent(QDateTime::currentDateTime(), false);
        orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, open.id}}, MakeRecord({{SentField(), earlier}}));
        // If the sending fails, the mark of the earlier export returns; if it succeeds, the mail's
        // takes its place. In both cases the seal that was added meanwhile counts as new, and no
        // doubt is left.
        for (const QString& password : {QString("wrong"), server.settings.password}) {
            TMailServer settings = server.settings;
            settings.password = password;
            TEmailSettings{nqdSmtp, settings, "anna@example.com", true}.Save(orders.config);
            orders.windows.Press(ModalYes);
            orders.windows.Press(ModalOk);
            if (password != u"wrong")
                orders.windows.Press(ModalOk);  // the other viewer has changed the list
            Click(*orders.page, "btnMail");
            const TOrderList list = Stored(orders);
            QCOMPARE(list.head.Get(SentField()) == earlier, password == u"wrong");
            QVERIFY(list.HasNewLinesSinceSent() && !MayBeSentElsewhere(orders.config, list));
        }
        prompts.TakeTexts();
        orders.windows.TakeTexts();

        // The viewer ends before it can store that the mail has gone.
        TOrderList gone = Stored(orders);
        const QString sent = FormatSent(QDateTime::currentDateTime().addSecs(60), true);
        gone.lines = store.ReadLines(gone.id);
        // The list is marked as under way, and the note about the finished mail is kept in the
        // settings alone. Another connection then finds the note and stores the real time of the
        // sending in place of the temporary mark.
        QVERIFY(store.MarkUnderWay(gone, AsUnderWay(sent)));
        gone.head.Set(SentField(), sent);
        NoteUnstoredSending(orders.config, gone);
        StoreLateSendings(otherDbs);
        QCOMPARE(Stored(orders).head.Get(SentField()), sent);
    }

    void ARecipientThatIsTooLongToBeStoredGetsHisMail()
    {
        const TTestMailServer server;
        TTestOrders orders;
        // The name has 300 characters, more than the list can store. The recipient comes from the
        // catalogue, so the user couldn't shorten it, and the mail has to go out in spite of it.
        StoreAddress(
            orders.config,
            {.Kind = TAddressKind::Recipient, .Name = QString(300, u'x'), .Email = "shop@example.com"});
        orders.config.Write(keys::ChoosesRecipient, true);
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(orders.config);
        orders.Restart();
        orders.Add(screws);
        TScriptedPrompts prompts;
        orders.windows.Press(ModalYes);
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnMail");
        QCOMPARE(server.Mails().size(), 1);
        prompts.TakeTexts();
    }

    void APrintHasAddressesAndOnlyWholeSums()
    {
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = "KATALOG.K_POS", .isAccumulated = true}});
        // The quantities are 4 and 1, and the positions 2 and 3, which the sum below uses.
        orders.Add(screws);
        orders.Add(seal);
        TOrderList order = orders.page->Order();
        order.SetAddress({.Kind = TAddressKind::Delivery, .Name = "Werk", .Zip = "00932", .City = "Tal"});
        const TOrderTexts texts(orders.form, order, FieldsOfOrder(orders.config, order));
        QCOMPARE(texts.GetValue(orders.config, {"POS.KATALOG.K_MENGE", 0}), "4");
        QCOMPARE(GetOrderAddressText(texts, orders.config, "Deliver"), "Werk\n00932 Tal");
        QVERIFY(texts.Totals().join(u'\n').endsWith(": 11"));  // 4 × 2 + 1 × 3
        // With a value missing in one line, a sum of the others would look like the whole, so
        // there is none at all. The texts see this change of the list without being made anew.
        order.lines[1].values.Set("KATALOG.K_POS", {});
        QVERIFY(texts.Totals().isEmpty());
    }

    void AListCountsAsSentWhileItsPreviewIsStillOpen()
    {
        // Without the registered classes the layout of the print couldn't be built.
        RegisterPrintClasses();
        TTestOrders orders;
        orders.Add(screws);
        QString sent;
        // The first window is the preview, and the dialog of the printer opens on top of it, so it
        // comes second in the script. The mark is read from the database before the preview is
        // closed, since the paper may be out while the window still stands there.
        orders.windows.Answer([&](QWidget& preview) {
            preview.findChild<QAbstractButton*>("btnPrint")->click();
            sent = TOrderStore(orders.dbs, GetCurrentUserName())
                       .Read(orders.page->Order().id)
                       ->head.Get(SentField());
            preview.close();
        });
        orders.windows.Answer([](QWidget& dialog) {
            dialog.findChild<QAbstractButton*>("cb_ToFile")->click();
            static_cast<TNqForm&>(dialog).SetModalResult(ModalOk);
        });
        orders.windows.Choose(orders.folder.filePath("order.pdf"));
        Click(*orders.page, "btnPrint");
        QVERIFY(!sent.isEmpty());
    }

    void PluginsTurnButtonsOffAndRefuseActions()
    {
        struct TPlugins : TAPIPluginManager
        {
            // The answer differs for a single code. With it, Delete does nothing, as the list
            // shows afterwards, while mail, print and export can be clicked and come to the
            // question below.
            bool QueryOrderButtonState(int code, bool) override { return code == 201; }
            bool ConfirmOrderAction(const QString& id, TOrderAction action) override
            {
                // Notes which list and which action it was asked about, and agrees only while a
                // function is set. The object is made before the page, so it is still there when
                // the page goes.
                asked += id + u':' + QString::number(int(action));
                if (onAsked)
                    onAsked();
                return bool(onAsked);
            }
            QStringList asked;
            std::function<void()> onAsked;
        } plugins;
        TTestOrders orders;
        orders.Restart(&plugins);
        orders.Add(screws);
        for (const char* button : {"btnDeleteItem", "btnMail", "btnPrint", "btnExport"})
            Click(*orders.page, QString::fromLatin1(button));
        QVERIFY(orders.page->HasBaskets());
        // The three ways out were each asked about in the order of the clicks, and each was
        // refused; no window was in the script.
        QCOMPARE(plugins.asked.join(u' '), "00001:1 00001:2 00001:3");

        // It may add a part, for which the user begins another list.
        plugins.onAsked = [&] { Click(*orders.page, "btnNewOrder"); };
        Click(*orders.page, "btnExport");
        QCOMPARE(orders.page->Order().id, "00002");
        QVERIFY(orders.windows.TakeTexts().isEmpty());

        // What it writes into the list goes out with it.
        orders.Add(screws);
        // The plug-in writes a remark into the database while it is asked. The list has to be read
        // again after that, or the file would lack it.
        plugins.onAsked = [&] {
            orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, orders.page->Order().id}},
                                    MakeRecord({{BEST_H::B_BEMERK, "Auftrag 70015"}}));
        };
        const QString file = orders.folder.filePath("order.xml");
        orders.windows.Choose(file);
        Click(*orders.page, "btnExport");
        QCOMPARE(ReadOrderFile(file).head.Get(BEST_H::B_BEMERK), "Auftrag 70015");

        // A copy leaves the house, too.
        plugins.asked.clear();
        plugins.onAsked = {};
        // The list has gone out already, but the plug-in is still asked, and its refusal holds for
        // a copy too.
        Click(*orders.page, "btnExport");
        QCOMPARE(plugins.asked, QStringList("00002:3"));
    }

    void APluginReadsTheListAsItWillGoOut()
    {
        struct TPlugins : TAPIPluginManager
        {
            int PluginCount() override { return 1; }
            bool ConfirmOrderAction(const QString&, TOrderAction) override
            {
                // Reads the price at the moment at which the plug-in is asked, and then refuses,
                // so that nothing else happens.
                price = readPrice();
                return false;
            }
            std::function<QString()> readPrice;
            QString price;
        } plugins;
        TTestOrders orders;
        SetOrderFields(orders.config, {{.key = numberKey}, {.key = priceKey}});
        orders.Restart(&plugins);
        orders.Add(screws);
        orders.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}}, MakeRecord({{PREISE::P_PREIS, "0.60"}}));
        plugins.readPrice = [&] {
            return TOrderStore(orders.dbs, GetCurrentUserName()).ReadLines("00001")[0].values.Get(priceKey);
        };
        // The user accepts today's price first. The plug-in must find 0.60 in the database
        // already, since it would otherwise check or pass on a list that differs from the file.
        orders.windows.Press(ModalYes);
        Click(*orders.page, "btnExport");
        QCOMPARE(plugins.price, "0.60");
    }

    void PluginsHaveAButtonAndASayInMailsAndFiles()
    {
        struct TPlugins : TAPIPluginManager
        {
            int PluginCount() override { return 2; }
            std::optional<QString> GetOrderButtonCaption(int plugin) override
            {
                // The first plug-in has no caption and thus no button; the second has one.
                return plugin == 1 ? std::optional(caption) : std::nullopt;
            }
            QString TranslatePluginText(const QString& text, int plugin) override
            {
                return text + QString::number(plugin);
            }
            int GetOrderButtonKind(int) override { return kind; }
            void OrderButtonClick(int, const QString& order, const QString&) override { onClick(order); }
            QString GetOrderText(int, const QString& order, const QString&) override
            {
                return folder.filePath(order + ".txt");
            }
            QString QueryPluginText(const QString& key, int plugin) override
            {
                return key == "HdrTo" ? QString("plant%1@example.com").arg(plugin) : "4711.xml";
            }
            QString caption = "Prüfen";
            int kind = 0;
            std::function<void(const QString& order)> onClick;
            QTemporaryDir folder;
        } plugins;
        const TTestMailServer server;
        TTestOrders orders;
        orders.Restart(&plugins);
        orders.Add(screws);

        const auto& button = ControlOf<QPushButton>(*orders.page, "btnPlugin1");
        QCOMPARE(button.text(), "Prüfen1");
        plugins.caption = "Check";
        QEvent otherLanguage(QEvent::LanguageChange);
        // With another language the page asks for the caption again. The 1 behind it shows that
        // the translation was made for the right plug-in.
        QCoreApplication::sendEvent(orders.page.get(), &otherLanguage);
        QCOMPARE(button.text() + u' ' + button.toolTip(), "Check1 Check1");

        QStringList remarks;
        plugins.onClick = [&](const QString& order) {
            remarks += order + u':' + Stored(orders).head.Get(BEST_H::B_BEMERK);
        };
        Type(*orders.page, BEST_H::B_BEMERK, "eilig");
        // The kind of the button decides whether the list is stored before the click is passed on.
        // With 0 the plug-in doesn't find the remark typed just before, and with 1 it does.
        for (plugins.kind = 0; plugins.kind < 2; ++plugins.kind)  // the second one stores the list before
            Click(*orders.page, "btnPlugin1");
        QCOMPARE(remarks, QStringList({"00001:", "00001:eilig"}));
        // What the plug-in writes into the list is shown right after the click, without waiting,
        // and the button can be used again.
        plugins.onClick = [&](const QString& order) {
            orders.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, order}},
                                    MakeRecord({{BEST_H::B_BEMERK, "reserviert"}}));
        };
        Click(*orders.page, "btnPlugin1");
        QCOMPARE(orders.page->Order().head.Get(BEST_H::B_BEMERK), "reserviert");
        QVERIFY(button.isEnabled());

        // The file has the name that the plug-in gives for the text of the order, made from the id
        // of the list.
        QFile note(plugins.folder.filePath("00001.txt"));
        QVERIFY(note.open(QIODevice::WriteOnly) && note.write("geprüft") > 0);
        note.close();
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(orders.config);
        TScriptedPrompts prompts;
        orders.windows.Press(ModalYes);
        orders.windows.Press(ModalOk);
        Click(*orders.page, "btnMail");
        prompts.TakeTexts();
        const QJsonObject mail = server.Mails().value(0);
        // Each plug-in adds a recipient of its own. The text of the order travels as a second file
        // beside the list.
        QCOMPARE(mail["to"].toString(), "plant0@example.com plant1@example.com");
        QCOMPARE(mail["files"].toObject().keys(), QStringList({"00001.txt", "Bestellung 1.xml"}));

        orders.windows.Answer([](QWidget& dialog) {
            // The plug-in also proposes the name for the exported file, in place of the usual one.
            QVERIFY(dynamic_cast<QFileDialog&>(dialog).selectedFiles().value(0).endsWith("/4711.xml"));
            dialog.close();
        });
        Click(*orders.page, "btnExport");
    }

    void TheQuantityDialogServesOthersToo()
    {
        TTestOrders orders;
        TStuecklistenFelder fields;
        fields.Add({.key = nameKey, .isMultiLanguage = true});
        fields.Add({.key = "KATALOG.K_MENGEART", .isEditable = true});
        // The values come in the order of the fields and in English. They are passed in as a
        // preset and come back changed.
        QStringList values = FindOrderPositions(orders.dbs, "EN", screws, fields);
        QString quantity = "4";
        orders.windows.Answer([](QWidget& dialog) {
            Type(dialog, "edtQuantity", "0,5");
            Type(dialog, "KATALOG.K_MENGEART", "kg");
            Confirm(dialog);
        });
        QVERIFY(LookupOrderItemPositions(orders.form, screws, fields, quantity, values));
        // The description can't be edited and comes back as it was, the unit is the typed one, and
        // the quantity is returned with a point, whichever sign the user has typed.
        QCOMPARE(quantity + u' ' + values.join(u' '), "0.5 Screw kg");
    }
};

// Registers the class with the test runner. As the class with Q_OBJECT stands in a source file,
// the include behind it is needed for its meta-object.
ORVANE_TEST(TOrderPageTest)
#include "order_page_test.moc"
