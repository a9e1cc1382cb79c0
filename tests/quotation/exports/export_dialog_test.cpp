#include "quotation/exports/export_dialog.h"

#include "configuration/parts_list_description_io.h"
#include "dialogs/email_settings.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "frame/plugin_manager.h"
#include "interface/edits/radio_group.h"
#include "quotation/exports/order_file.h"
#include "quotation/test_quotation_page.h"
#include "support/scripted_prompts.h"
#include "support/test_mail_server.h"
#include "support/test_runner.h"

#include <QCheckBox>

namespace {

// Plug-ins that take the order file, each under a name of its own or the proposed one
class TOrderPlugin : public TAPIPluginManager
{
public:
    int PluginCount() override { return int(fileNames.size()); }
    QString GetOrderText(int plugin, const QString&, const QString& proposed) override
    {
        proposedName = QFileInfo(proposed).fileName();
        return fileNames[plugin].isEmpty() ? proposed : fileNames[plugin];
    }

    QStringList fileNames;
    QString proposedName;
};

struct TExportOwner : TTestSession
{
    TExportOwner()
    {
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
            TStuecklistenFelder fields;
            for (const QString& field : {QString("MAT.M_BESTNR"), QString("ORDERITEM.OI_OQUANTUOI")})
                fields.Add({.key = field});
            fields.Add({.key = "MAT.M_BESTNR", .isUsageField = true});  // of the assembly
            WriteStuecklistenFelder(config, keys::KeysOf(mode).basketFields, fields);
        }
        plugin.fileNames = {File("bestellung.dat")};
    }

    QString File(const QString& name) const { return quotation.folder.filePath(name); }

    bool Export(const QString& id, TOrderMode mode, TExportType type, bool isMailed,
                const QList<int>& answers = {ModalOk})
    {
        TOrder order;
        order.LoadById(quotation.dbs, id);
        order.DocumentKind = mode;
        windows.Answer([=](QWidget& dialog) {
            ControlOf<TRadioGroup>(dialog, "Rg_Export").SetIndex(int(type));
            ControlOf<QCheckBox>(dialog, "cb_Email").setChecked(isMailed);
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        if (!isMailed)
            windows.Choose(File(id + "_header.txt"));
        const auto cancel = [](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); };
        for (const int answer : answers)
            answer == ModalCancel ? windows.Answer(cancel) : windows.Press(answer);
        isClosed = false;
        return RunQuoteExportDialog(
            owner, order,
            {[this](const QStringList&) { return isClosed = true; }, [this] { isClosed = false; }});
    }

    // A page of the quotation system
    struct TOwner : TArvForm
    {
        explicit TOwner(TExportOwner& test)
            : TArvForm(
                  {&test.config, &test.dbs, &test.vis, &test.userSettings, &test.languages, &test.plugin},
                  nullptr),
              quotation(test.quotation)
        {}
        TArvConfig& GetQuotationConfig() const override { return quotation.config; }
        TArvDbs& GetQuotationDbs() const override { return quotation.dbs; }
        TTestQuotation& quotation;
    };

    bool isClosed = false;  // in the last export
    TScriptedWindows windows;
    TTestQuotation quotation = TTestQuotation(&config);
    TOrderPlugin plugin;
    TOwner owner = TOwner(*this);
};

const QList<int> sendAgain = {ModalYes, ModalOk};  // a document that is closed already

QByteArray Read(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("missing");
}

}  // namespace

class TExportDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void TheOrderFileHasFixedColumns_data()
    {
        QTest::addColumn<QString>("account");
        QTest::addColumn<QString>("start");
        QTest::newRow("short") << "4711"
                               << "EGO  4711  00       B-100                ";
        QTest::newRow("no file name") << "47/11"
                                      << "EGO  47/11 00       B-100                ";
        QTest::newRow("long") << "47110815"
                              << "EGO  4711081500       B-100                ";
    }
    void TheOrderFileHasFixedColumns()
    {
        QFETCH(QString, account);
        QFETCH(QString, start);
        TExportOwner test;
        test.quotation.config.Write(keys::AccountCode, account);
        const QString id = test.quotation.AddBasket([](TOrder& order) {
            const QStringList numbers = {"123-45", "9"};
            for (int i = 0; i < 2; ++i) {
                order.Basket.GetItem(i).SetDetail("MAT.M_BESTNR", numbers[i]);
                order.Basket.GetItem(i).SetDetail("MAT.M_BESTNR.V", "PUMP");
                order.Basket.GetItem(i).SetNumber(ORDERITEM::OI_OQUANTUOI, i == 0 ? 15.0 / 11 : 10);
            }
            order.Basket.GetItem(0).OrderCalc.SetPackSize(11);  // so two packages are needed
            order.SetDetail(order_details::OrderNumber, "B-100");
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            order.MakeOrderFinal();
        });
        QVERIFY(test.Export(id, TOrderMode::Order, TExportType::Text, false));
        const QString blanks(200, u' ');
        const QString first = start + "123-45" + blanks.left(15 + 6) + u'2' + blanks.left(20 + 125);
        const QString second = start + u'9' + blanks.left(20 + 5) + "10" + blanks.left(20);
        QCOMPARE(second.size(), 87 + 2 + (account.size() > 6 ? 2 : 0));
        QCOMPARE(Read(test.plugin.fileNames[0]),
                 ("%%EGTbegin\r\n" + first + "\r\n" + second + "\r\n%%EGTend\r\n").toLatin1());
        QCOMPARE(test.plugin.proposedName, QString(account).replace(u'/', u'_') + "_B-100.ego");
    }

    void NoOrderFileReplacesThatOfAnotherOrder()
    {
        TExportOwner test;
        test.plugin.fileNames = {""};
        test.quotation.config.Write(keys::AccountCode, "4711");
        for (const QString& number : QStringList{"", "", "B-1", "B-1"}) {
            const QString id = test.quotation.AddBasket([&](TOrder& order) {
                order.SetDetail(order_details::OrderNumber, number);
                order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
                order.Basket.GetItem(0).SetDetail("MAT.M_BESTNR", order.GetId());
                order.MakeOrderFinal();
            });
            for (int time = 0; time < 2; ++time) {  // the same order twice
                QFile::remove(test.File(id + "_header.txt"));
                QVERIFY(test.Export(id, TOrderMode::Order, TExportType::Text, false));
            }
        }
        QCOMPARE(QDir(test.quotation.folder.path()).entryList({"*.ego"}, QDir::Files, QDir::Name),
                 QStringList({"4711_000006.ego", "4711_000007.ego", "4711_B-1.ego", "4711_B-1_000009.ego"}));
    }

    void OnlyOrdersWithAnAccountHaveAnOrderFile()
    {
        TExportOwner test;
        QVERIFY(test.Export(test.quotation.closedOrder, TOrderMode::Order, TExportType::Text, false));
        test.quotation.config.Write(keys::AccountCode, "4711");
        QVERIFY(test.Export(test.quotation.closedQuote, TOrderMode::Quote, TExportType::Text, false));
        QVERIFY(!QFile::exists(test.plugin.fileNames[0]));
        QVERIFY(Read(test.File(test.quotation.closedQuote + "_header.txt")).startsWith("000003|"));

        QVERIFY(!test.Export(test.quotation.quote, TOrderMode::Quote, TExportType::Html, true));
        QCOMPARE(test.windows.TakeTexts().last(), "!!Keine HTML-Vorlage definiert");
        QVERIFY2(!test.isClosed, "A quote must not be closed for an export that can't be made.");
        WriteTextToFile(test.File("vorlage.htm"), "<p>");
        test.quotation.config.Write(keys::QuoteTemplate, test.File("vorlage.htm"));
        QVERIFY(!test.Export(test.quotation.quote, TOrderMode::Quote, TExportType::Html, false,
                             {ModalOk, ModalOk}));
        QVERIFY(test.windows.TakeTexts().contains("!!Falsche Dateierweiterung"));
        QVERIFY2(!test.isClosed, "The user may still cancel at the name of the file.");
    }

    void TheMailHasTheFilesOrTheExportHasFailed()
    {
        const TTestMailServer server;
        TExportOwner test;
        TScriptedPrompts prompts;
        WriteTextToFile(test.File("vorlage.htm"), "<p>##MISC.O_DISPID##</p>");
        test.quotation.config.Write(keys::QuoteTemplate, test.File("vorlage.htm"));
        TEmailSettings settings = {nqdSmtp, server.settings, "anna@example.com", true};
        for (const QString& password : {QString("wrong"), server.settings.password}) {
            settings.server.password = password;
            settings.Save(test.config);
            const bool isRefused = password == u"wrong";
            QCOMPARE(test.Export(test.quotation.closedQuote, TOrderMode::Quote, TExportType::Html, true,
                                 isRefused ? QList<int>{ModalYes, ModalOk, ModalOk} : sendAgain),
                     !isRefused);
        }
        QCOMPARE(test.windows.TakeTexts().last(),
                 "!!Export abgeschlossen!\n!!Empfänger: einkauf@example.com");
        QVERIFY(
            !test.Export(test.quotation.closedQuote, TOrderMode::Quote, TExportType::Html, true, {ModalNo}));
        QVERIFY(test.windows.TakeTexts().last().endsWith("\n!!Empfänger: einkauf@example.com"));
        // A customer without an address gets no mail, and neither does the placeholder for him.
        const QString lost = test.quotation.AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_DELIVID, {});
            order.MakeQuoteFinal();
        });
        QVERIFY(!test.Export(lost, TOrderMode::Quote, TExportType::Html, true));
        // The quote goes to its own customer, even if its order has another.
        const QString ordered = test.quotation.AddBasket([](TOrder& order) {
            order.MakeQuoteFinal();
            order.MakeOrderFinal();
            order.SetFieldText(ORDERTAB::O_DELIVID, {});
        });
        QVERIFY(test.Export(ordered, TOrderMode::Quote, TExportType::Html, true, sendAgain));
        // An address that was corrected after closing counts.
        TArvRecord corrected;
        corrected.SetValue(ADDRESS::A_EMAIL, "lager@example.com");
        const QString customer = test.quotation.customers[0];
        test.quotation.dbs.UpdateRecord(
            ADDRESS, {{ADDRESS::A_ID, test.quotation.FirstAddressOf(customer)}, {ADDRESS::A_UID, customer}},
            corrected);
        QVERIFY(
            test.Export(test.quotation.closedQuote, TOrderMode::Quote, TExportType::Html, true, sendAgain));
        prompts.TakeTexts();

        QCOMPARE(server.Mails().size(), 3);
        QCOMPARE(server.Mails()[1]["to"].toString(), "einkauf@example.com");
        QCOMPARE(server.Mails()[2]["to"].toString(), "lager@example.com");
        const QJsonObject mail = server.Mails()[0];
        QCOMPARE(mail["to"].toString(), "einkauf@example.com");
        const QJsonObject files = mail["files"].toObject();
        QCOMPARE(files.size(), 1);
        QVERIFY(files.begin().key().contains("_html_000003.htm"));
        QCOMPARE(QByteArray::fromHex(files.begin().value().toString().toLatin1()), "<p>000003</p>\r\n");
        QVERIFY(QDir(GetTempDirectory() + "/OrderTemp").isEmpty());
    }

    void NothingIsClosedForAMailThatCannotLeave()
    {
        TExportOwner test;
        const QString order = test.quotation.AddBasket([](TOrder& basket) {
            basket.SetFieldText(ORDERTAB::O_SUPPLID, {});
            basket.SetFieldText(ORDERTAB::O_SUPPLADR, {});
        });
        QVERIFY(!test.Export(order, TOrderMode::Order, TExportType::Text, true, {ModalCancel}));  // settings
        QVERIFY(!test.isClosed);
        TEmailSettings{nqdSmtp, {.host = "localhost"}, "anna@example.com", true}.Save(test.config);
        QVERIFY(!test.Export(order, TOrderMode::Order, TExportType::Text, true));
        QVERIFY(test.windows.TakeTexts().last().contains("Die E-Mail-Adresse des Empfängers fehlt."));
        QVERIFY(!test.isClosed);

        const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
        qputenv("PATH", "/nothing");
        TEmailSettings{.system = nqdMapi}.Save(test.config);
        QVERIFY(!test.Export(test.quotation.quote, TOrderMode::Quote, TExportType::Text, true));
        QVERIFY(test.windows.TakeTexts().last().contains("E-Mail-Programm konnte nicht gestartet werden"));
        QVERIFY(!test.isClosed);
    }

    void TheMailHasTheOrderFileUnderTheNameOfTheLastPlugin()
    {
        const TTestMailServer server;
        TExportOwner test;
        TScriptedPrompts prompts;
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(test.config);
        test.quotation.config.Write(keys::AccountCode, "4711");
        test.plugin.fileNames = {test.File("erp.ego"), test.File("shop.ego"), ""};
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
            WriteStuecklistenFelder(test.config, keys::KeysOf(mode).basketFields, {});
        QVERIFY(
            test.Export(test.quotation.closedOrder, TOrderMode::Order, TExportType::Text, true, sendAgain));
        prompts.TakeTexts();
        QCOMPARE(server.Mails()[0]["files"].toObject().keys().filter(".ego"), QStringList("shop.ego"));
        const QString text =
            server.Mails()[0]["text"].toString();  // adds up, though the files are for programs
        QVERIFY2(text.contains(QRegularExpression("\t64.50\t129.00\t")), qPrintable(text));
        QVERIFY(!QFile::exists(test.File("erp.ego")));
    }

    void NamesOfFilesAreSafe()
    {
        TTestQuotation quotation;
        TOrder order;
        order.InitEmpty(quotation.dbs);
        order.SetFieldText(ORDERTAB::O_DISPID, "000123");
        for (const auto& [creator, part] : {std::pair(QString("anna k."), QString("anna k.")),
                                            {"a/b", "a_b"},
                                            {"a:b", "U"},
                                            {"Jürgen", "U"}}) {
            for (const QString& field : {ORDERTAB::O_QFUSER, ORDERTAB::O_OFUSER})
                order.SetFieldText(field, creator);
            order.DocumentKind = TOrderMode::Quote;
            QCOMPARE(MakeExportName(order, TExportType::Text, false), part + "_Q_000123_header");
            order.DocumentKind = TOrderMode::Order;
            QCOMPARE(MakeExportName(order, TExportType::Html, false), part + "_O_html_000123");
        }
    }
};

ORVANE_TEST(TExportDialogTest)
#include "export_dialog_test.moc"
