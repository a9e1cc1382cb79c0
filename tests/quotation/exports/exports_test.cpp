#include "configuration/parts_list_description_io.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "orders/orders_keys.h"
#include "quotation/exports/html_export.h"
#include "quotation/exports/text_export.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/order_addresses.h"
#include "support/test_database.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QTextDocument>

using enum TOrderMode;

class TExportsTest : public QObject
{
    Q_OBJECT

    static QByteArray Read(const QString& fileName)
    {
        QFile file(fileName);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("missing");
    }

    QString File(const QString& name) const { return m_quotation->folder.filePath(name); }

    void WriteTemplate(const QByteArray& text)
    {
        WriteTextToFile(File("vorlage.htm"), text);
        m_quotation->config.Write(keys::QuoteTemplate, File("vorlage.htm"));
    }

    std::unique_ptr<TTestDatabase> m_catalogue;
    std::unique_ptr<TTestQuotation> m_quotation;

private slots:
    void initTestCase()
    {
        m_catalogue = std::make_unique<TTestDatabase>();
        m_quotation = std::make_unique<TTestQuotation>(&m_catalogue->config);
        for (const TOrderMode mode : {Quote, Order}) {
            TStuecklistenFelder fields;
            for (const QString& field :
                 {QString("MAT.M_BESTNR"), QString("KATALOG.K_MENGE"),
                  mode == Quote ? QString("ORDERITEM.OI_QPRICE") : QString("ORDERITEM.OI_OPRICE")})
                fields.Add({.key = field});
            WriteStuecklistenFelder(m_catalogue->config, keys::KeysOf(mode).basketFields, fields);
        }
        QLocale::setDefault(QLocale("de"));
    }

    void ABasketIsNamedValues_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QStringList>("values");  // of the closed quote, of the closed order
        const auto add = [](const char* key, const QStringList& values) {
            QTest::newRow(key) << key << values;
        };
        add("POS.MAT.M_BESTNR", {"41100040", "41100030"});
        add("POS.KATALOG.K_MENGE", {"10", "7"});
        add("POS.ORDERITEM.OI_OPRICE", {"21,00", "129,00"});
        add("POS.ORDERITEM.OI_QDISCOUNT", {"", "-12,5 %"});  // the first is below its limit
        add("POS.ORDERITEM.OI_ODISCOUNT", {"", "+5 %"});
        add("MISC.TOTAL-PRICE", {"177,60", "178,50"});
        add("MISC.O_USEWKZ", {"EUR", "EUR"});             // stored is the base currency alone
        add("MISC.AddCharge-Total", {"152,61", "0,00"});  // the supplier sees no charges
        add("MISC.DeliveryTerm", {"CIP?", "CIP?"});
        add("MISC.Validity", {"24.12.2026", "24.12.2026"});
        add("ADDCHARGES.TAX", {"8,875 %", ""});
        add("Deliver.Company", {"Wasserwerk Süd", "Pumpen Vogel"});
        add("Supplier.Company", {"", "Aus der Liste"});
        add("Supplier.Name", {"", "Versand"});  // the customer sees nothing of the order
        add("MISC.OrderNumber", {"", "B-100"});
        add("MISC.O_QFTIME", {"05.03.2026", "07.03.2026"});
        add("Bill.City", {"", ""});  // the customer has been chosen without an address
        add("NOTHING.X", {"", ""});
    }
    void ABasketIsNamedValues()
    {
        QFETCH(QString, key);
        QFETCH(QStringList, values);
        const QString id = m_quotation->AddBasket([](TOrder& order) {
            order.Basket.GetItem(0).QuoteCalc.SetIncluded(false);
            order.SetFieldText(ORDERTAB::O_QDTYPCAL, DiscountTypeCalcToText(TDiscountType::dtcPosPrice));
            order.Basket.GetItem(0).QuoteCalc.SetDiscount(-12.5);
            order.Basket.GetItem(0).OrderCalc.SetDiscount(5);
            order.Basket.GetItem(1).QuoteCalc.SetDiscount(-20);
            order.Basket.GetItem(1).QuoteCalc.SetLimit(1000);
            order.CalculateItems(Quote);
            order.Basket.GetItem(0).OrderCalc.SetEnteredQuantity(7);
            order.Basket.GetItem(0).OrderCalc.SetQuantity(7);
            order.Charges.AddCharge("Fracht", 140.168067, 8.875);
            order.SetFieldText(ORDERTAB::O_USEWKZ, {});
            order.SetDetail(order_details::DeliveryTerm, "CIP?");
            order.SetDetail(order_details::Validity, "20261224T120000");
            order.SetFieldText(ORDERTAB::O_SUPPLID, {});
            order.RecipientAddress.Name = "Aus der Liste";
            order.RecipientAddress.Name2 = "Versand";
            order.SetDetail(order_details::OrderNumber, "B-100");
            order.SetTime(ORDERTAB::O_QFTIME, QDateTime({2026, 3, 5}, {10, 30}));
            order.SetTime(ORDERTAB::O_OFTIME, QDateTime({2026, 3, 7}, {10, 30}));
            order.SetFieldText(ORDERTAB::O_BILLID, {});
            order.BillAddress.City = "Des vorigen Kunden";
        });
        for (const TOrderMode mode : {Quote, Order}) {
            TArvOrderData data;
            data.Mode = mode;
            data.Load(id, m_catalogue->config, m_quotation->dbs);
            QCOMPARE(data.UsedFields.size(), 3 + 3 + 56 + 31);
            QCOMPARE(data.IsNumber(key), key == "POS.KATALOG.K_MENGE" || key.startsWith("POS.ORDERITEM") ||
                                             key == "ADDCHARGES.TAX");
            QCOMPARE(data.GetChargeCount(), mode == Quote ? 1 : 0);
            QCOMPARE(data.GetValue(m_catalogue->config, {.key = key, .position = 0, .charge = 0}),
                     values[int(mode)]);
        }
    }

    // Closing stores the addresses, for the quote and later for its order.
    void AClosedDocumentKeepsItsAddresses()
    {
        TArvDbs& dbs = m_quotation->dbs;
        const QString customer = m_quotation->AddUser(TUserType::Customer, "Müller");
        const TArvKey user = {{USERTAB::U_ID, customer}};
        const TArvKey place = {{ADDRESS::A_UID, customer}};
        const auto rename = [&](const QString& company) {
            TArvRecord row;
            row.SetValue(USERTAB::U_COMPANY, company);
            dbs.UpdateRecord(USERTAB, user, row);
            row.Clear();
            row.SetValue(ADDRESS::A_NAME, "Werk von " + company);
            dbs.UpdateRecord(ADDRESS, place, row);
        };
        const auto shown = [&](const QString& id, TOrderMode mode) {
            TArvOrderData data;
            data.Mode = mode;
            data.Load(id, m_catalogue->config, dbs);
            QStringList values;
            for (const QString& key : QStringList{"Deliver.Company", "Deliver.Name", "Bill.Company"})
                values += data.GetValue(m_catalogue->config, {.key = key});
            return values.join(", ");
        };
        const auto close = [&](const QString& id, void (TOrder::*document)()) {
            TOrder order;
            order.LoadById(dbs, id);
            (order.*document)();
            order.UpdateInDataBase(dbs);
        };
        const QString id = m_quotation->AddBasket([&](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_UID, customer);
            order.SetFieldText(ORDERTAB::O_DELIVID, m_quotation->FirstAddressOf(customer));
            order.SetFieldText(ORDERTAB::O_BILLID, {});
            order.SetFlag(ORDERTAB::O_DIRECT, true);
            const std::optional<TArvRecord> row = dbs.ReadRecord(USERTAB, user);
            TakeUser(order.BillAddress, &*row);
        });
        rename("Maier");
        QCOMPARE(shown(id, Quote), "Maier, Werk von Maier, Maier");
        close(id, &TOrder::MakeQuoteFinal);
        rename("Schulze");
        QCOMPARE(shown(id, Quote), "Maier, Werk von Maier, Maier");
        QCOMPARE(shown(id, Order), "Schulze, Werk von Schulze, Schulze");
        close(id, &TOrder::MakeOrderFinal);
        rename("Vogt");
        TFileExportQuoteTxt mail(m_catalogue->config, dbs);
        mail.OrderData.Mode = Order;
        mail.Load(id);
        QCOMPARE(mail.BuildTextSummary().filter(QRegularExpression("\tSchulze$")).size(), 2);
        mail.FileName = File("order.txt");
        QVERIFY(mail.Export());
        QCOMPARE(Read(File("order.txt")).split('|').value(5),
                 "Schulze");  // this address has no name of its own
        QCOMPARE(shown(id, Quote), "Maier, Werk von Maier, Maier");
        QCOMPARE(shown(id, Order), "Schulze, Werk von Schulze, Schulze");
    }

    // Earlier versions stored no names of places.
    void AnAddressStoredEarlierIsCompletedWhileItIsTrue()
    {
        TArvRecord row;
        row.SetValue(ORDERTAB::O_UID, m_quotation->customers[1]);
        row.SetValue(ORDERTAB::O_DELIVID, m_quotation->FirstAddressOf(m_quotation->customers[1]));
        TArvBestAdress stored =
            ReadPresentAddress(m_quotation->dbs, row, TArvBestAdress{TAddressKind::Delivery});
        stored.PlaceName.clear();
        QCOMPARE(ReadClosedAddress(m_quotation->dbs, row, stored).PlaceName, "Molkerei Alb");
        stored.Name = "Früher";
        QCOMPARE(ReadClosedAddress(m_quotation->dbs, row, stored).PlaceName, "Früher");
    }

    void AQuoteBecomesTwoTextFiles_data()
    {
        QTest::addColumn<QString>("headerFile");
        QTest::addColumn<QString>("basketFile");
        QTest::newRow("proposed") << "ab_Q_000123_header.txt"
                                  << "ab_Q_000123_basket.txt";
        QTest::newRow("other") << "order.txt"
                               << "order_basket.txt";
        QTest::newRow("taken") << "x_basket.txt"
                               << "x_basket_basket.txt";
    }
    void AQuoteBecomesTwoTextFiles()
    {
        QFETCH(QString, headerFile);
        QFETCH(QString, basketFile);
        for (const TOrderMode mode : {Quote, Order}) {
            const QString id = m_quotation->AddBasket([&](TOrder& order) {
                order.SetDetail(order_details::NamedPlace, "a|b\r\nc");
                order.Basket.GetItem(0).SetDetail("MAT.M_BESTNR", "7|8");
                order.Basket.GetItem(0).QuoteCalc.SetDiscount(-5);
                order.Charges.AddCharge("Fracht", 12.35, 19);  // 14.6965 with its tax
                if (mode == Quote)
                    order.MakeQuoteFinal();
                else
                    order.MakeOrderFinal();
            });
            TFileExportQuoteTxt exporter(m_catalogue->config, m_quotation->dbs);
            exporter.FileName = File(headerFile);
            exporter.OrderData.Mode = mode;
            exporter.Load(id);
            exporter.OrderData.AddUsedField("POS", "ORDERITEM.OI_QDISCOUNT");
            QVERIFY(exporter.Export());
            QCOMPARE(exporter.FileName, File(basketFile));
            const QByteArray header = Read(File(headerFile));
            QCOMPARE(header.count('|'), 36);
            QCOMPARE(header.count('\n'), 1);
            QVERIFY(header.endsWith(mode == Quote ? "|2.35|30.85|14.7|193.2\r\n" : "||\r\n"));
            const QString number = exporter.OrderData.Order.GetFieldText(ORDERTAB::O_DISPID);
            QCOMPARE(
                Read(exporter.FileName),
                QString(number + "|7 8|2|129,00|-5\r\n" + number + "|41100040|10|21,00|\r\n").toLatin1());
            const QStringList summary = exporter.BuildTextSummary();
            QVERIFY(summary.contains("7|8\t2\t129,00\t-5 %\t"));
            QVERIFY(summary.last().endsWith(mode == Quote ? "193,20" : "178,50"));
        }
        TFileExportQuoteTxt exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("polish.txt");
        exporter.Load(m_quotation->AddBasket(
            [](TOrder& order) { order.Basket.GetItem(0).SetDetail("MAT.M_BESTNR", "Łódź 8"); }));
        QVERIFY(exporter.Export());
        QVERIFY(Read(exporter.FileName).contains("Łódź 8"));
        for (const QString& file : {File("polish.txt"), exporter.FileName})
            QVERIFY(Read(file).startsWith("\xEF\xBB\xBF"));
        exporter.FileName = "/proc/no/folder.txt";
        exporter.Load(m_quotation->closedQuote);
        QVERIFY(!exporter.Export());
    }

    void WithoutColumnsPeopleReadThePricesOfTheQuote()
    {
        TTestSession catalogue;
        catalogue.vis.Setup(catalogue.config, catalogue.dbs);
        TArvOrderData data;
        data.Reader = &catalogue.form;
        data.Load(m_quotation->closedQuote, catalogue.config, m_quotation->dbs);
        const QStringList fields = data.GetPositionFields();
        QVERIFY(fields.contains("ORDERITEM.OI_QITEMPRICE") && !fields.contains("ORDERITEM.OI_ISQUOTE"));
        QVERIFY(!fields.contains("ORDERITEM.OI_QDISCOUNT"));
        for (int i = 0; i < data.Order.Basket.Count(); ++i) {
            data.Order.Basket.GetItem(i).QuoteCalc.SetDiscount(-5);
            data.Order.Basket.GetItem(i).QuoteCalc.SetLimit(0);
        }
        data.BuildFieldList(catalogue.config);
        QVERIFY(data.GetPositionFields().contains("ORDERITEM.OI_QDISCOUNT"));
        data.Reader = nullptr;  // for a program
        TStuecklistenFelder ofOrders;
        ofOrders.Add({.key = "PREISE.P_PREIS"});
        WriteStuecklistenFelder(catalogue.config, keys::OrderFields, ofOrders);
        data.BuildFieldList(catalogue.config);
        QVERIFY(data.GetPositionFields().contains("ORDERITEM.OI_QITEMPRICE"));
    }

    void KeysMayHaveMoreParts()
    {
        const auto key = TFileExportQuoteBase::ParseBasketKey("BASKET.1.0.-1.POS.MAT.M_BESTNR.V");
        QVERIFY(key && key->item == 1 && key->posField == 0 && key->charge == -1);
        QCOMPARE(key->key, "POS.MAT.M_BESTNR.V");
        QVERIFY(!TFileExportQuoteBase::ParseBasketKey("BASKET.1.0.-1.POS"));
    }

    void TemplatesAreFilled_data()
    {
        QTest::addColumn<QByteArray>("line");
        QTest::addColumn<QByteArray>("result");
        const auto add = [](const char* line, const char* result) {
            QTest::newRow(line) << QByteArray(line) << QByteArray(result);
        };
        add("<td>##MISC.O_CUSER##</td>", "<td>R&amp;D</td>");
        add("<td>####MISC.O_DISPID####</td>", "<td>!!Angebotsnummer</td>");
        add("<td> ##MISC.O_DISPID## </td>", "<td>&nbsp;</td>");
        add("<td>##MISC.Unknown##</td>", "<td>&nbsp;</td>");
        add("##MISC.O_DISPID##", "##MISC.O_DISPID##");
        add("<td>##MISC.NamedPlace##</td>", "<td>&lt;b&gt; \xC3\xBC</td>");
        add("<td>##MISC.PaymentTerm##</td>", "<td>30 Tage</td>");
        add("<td>##Buyer.Company##</td><td>##Bill.Company##</td><td>##Deliver.Company##</td>",
            "<td>Pumpen Vogel</td><td>Wasserwerk S\xC3\xBC"
            "d</td><td>Wasserwerk S\xC3\xBC"
            "d</td>");
        // A template in Windows-1252 keeps its bytes.
        add("\xFC<p>\xE4</p><p>##MISC.NamedPlace##</p>", "\xFC<p>\xE4</p><p>&lt;b&gt; &#252;</p>");
        add("<img src=\"######HEADER.DEALER-LOGO######\">", "<img src=\"logo_1.png\">");
        add("<p><####TABLE_POS></p>", "<p><####TABLE_POS></p>");
        add("a <b", "a ");
    }
    void TemplatesAreFilled()
    {
        QFETCH(QByteArray, line);
        QFETCH(QByteArray, result);
        QDir(m_quotation->folder.path()).mkpath("out");
        WriteTextToFile(File("logo.png"), "the logo");
        WriteTextToFile(File("out/logo.png"), "another picture");
        m_quotation->config.Write(keys::DealerLogo, File("logo.png"));
        WriteTemplate(line + "\n");
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("out/angebot.htm");
        exporter.Load(m_quotation->AddBasket([](TOrder& order) {
            order.SetDetail(order_details::NamedPlace, "<b> ü");
            order.SetDetail(order_details::PaymentTerm, "30 Tage");
            order.SetFieldText(ORDERTAB::O_CUSER, "R&D");
            order.MakeQuoteFinal();
        }));
        QVERIFY(exporter.Export());
        QCOMPARE(Read(exporter.FileName), result + "\r\n");
        QCOMPARE(Read(File("out/logo.png")), "another picture");
        QCOMPARE(exporter.GetCreatedFiles().isEmpty(), !line.contains("LOGO"));
    }

    void AMissingLogoLeavesItsPlaceEmpty()
    {
        m_quotation->config.Write(keys::DealerLogo, "/gone/logo.png");
        WriteTemplate("<td background=\"######HEADER.DEALER-LOGO######\">\n");
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("angebot.htm");
        exporter.Load(m_quotation->closedQuote);
        QVERIFY(exporter.Export());
        const QByteArray page = Read(exporter.FileName);
        const qsizetype picture = page.indexOf("base64,") + 7;
        const QImage shown = QImage::fromData(
            QByteArray::fromBase64(page.mid(picture, page.lastIndexOf('"') - picture)), "GIF");
        QCOMPARE(shown.size(), QSize(1, 1));
        QCOMPARE(shown.pixelColor(0, 0).alpha(), 0);
        QVERIFY2(!page.contains("logo"), page);
    }

    void TablesStandAtTheirMarks()
    {
        const QString& fieldsKey = keys::KeysOf(Quote).basketFields;
        const TStuecklistenFelder fields = m_catalogue->config.ReadStuecklistenFelder(fieldsKey);
        const auto restore =
            qScopeGuard([&] { WriteStuecklistenFelder(m_catalogue->config, fieldsKey, fields); });
        TStuecklistenFelder withMark = fields;
        withMark.Add({.key = JoinTableField(ORDERITEM, FieldsOf(Quote).included)});
        WriteStuecklistenFelder(m_catalogue->config, fieldsKey, withMark);
        WriteTemplate("\xEF\xBB\xBF<table>\r\n  <####TABLE_POS> \r\n</table>\r\n");
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("angebot.htm");
        exporter.Load(m_quotation->closedQuote);
        QVERIFY(exporter.Export());
        const QByteArray page = Read(exporter.FileName);
        QVERIFY(page.startsWith("\xEF\xBB\xBF<table>\r\n  <tr>\r\n"));
        QCOMPARE(page.count("<th>"), 3);
        QVERIFY(page.contains("    <td>41100030</td>\r\n    <td>2</td>\r\n    <td>129,00</td>\r\n  </tr>"));
    }

    void TheTemplateInTheHelpIsFilled()
    {
        const QString help = Utf8ToWide(Read(QFINDTESTDATA("../../../resources/help/ARVEN/5032.html")));
        QTextDocument shown;
        shown.setHtml(help.section("<pre>", 1).section("</pre>", 0, 0).prepend("<pre>"));
        WriteTemplate(shown.toPlainText().toUtf8());
        WriteTextToFile(File("logo.png"), "the logo");
        m_quotation->config.Write(keys::DealerLogo, File("logo.png"));
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("angebot.htm");
        exporter.Load(m_quotation->closedQuote);
        QVERIFY(exporter.Export());
        const QByteArray page = Read(exporter.FileName);
        QVERIFY(!page.contains("##"));
        for (const QByteArray& value : QList<QByteArray>{"logo", "000003", "72070", "<td>41100030</td>",
                                                         ">150,00<", ">28,50<", ">178,50<", ">EUR<"})
            QVERIFY2(page.contains(value), page);
    }

    void TheHelpNamesTheValuesOfAnOrder()
    {
        const QString help = Utf8ToWide(Read(QFINDTESTDATA("../../../resources/help/ARVEN/5032.html")));
        const QStringList names =
            help.section("<p>An order has", 1).section("</p>", 0, 0).split("<i>").mid(1);
        QCOMPARE(names.size(), 3);
        QByteArray line;
        for (const QString& name : names)
            line += "<td>##" + name.section(u'<', 0, 0).toUtf8() + "##</td>";
        m_quotation->config.Write(keys::OrderTemplate, File("vorlage.htm"));
        WriteTemplate(line);
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("bestellung.htm");
        exporter.OrderData.Mode = Order;
        exporter.Load(m_quotation->AddBasket([](TOrder& order) {
            order.SetDetail(order_details::OrderNumber, "B-100");
            order.MakeOrderFinal();
        }));
        QVERIFY(exporter.Export());
        QCOMPARE(Read(exporter.FileName), "<td>B-100</td><td>EUR</td><td>150,00</td>\r\n");
    }

    void WithoutATemplateTheOldFileStays()
    {
        m_quotation->config.DeleteKey(keys::QuoteTemplate.key);
        WriteTextToFile(File("angebot.htm"), "old");
        TFileExportQuoteHtml exporter(m_catalogue->config, m_quotation->dbs);
        exporter.FileName = File("angebot.htm");
        exporter.Load(m_quotation->closedQuote);
        QVERIFY(!exporter.Export());
        QCOMPARE(exporter.Messages, QStringList("!!Keine HTML-Vorlage definiert"));
        m_quotation->config.Write(keys::QuoteTemplate, "/gone/angebot.htm");
        QVERIFY(!exporter.Export());
        QVERIFY(exporter.Messages.last().contains("/gone/angebot.htm"));
        QCOMPARE(Read(exporter.FileName), "old");
    }
};

ORVANE_TEST(TExportsTest)
#include "exports_test.moc"
