/*
 * Tests the quotation page from the user's side: finding or making its database, filling baskets,
 * and closing quotes and orders by print, export or mail. TTestQuotationPage brings the catalogue,
 * the settings and the page, while test.quotation is a database with five sample baskets and a
 * connection of its own. A test queues its answers in test.windows in the order in which the
 * windows will open, then starts one action and compares the collected texts, the grids and the
 * stored baskets. Changes by other workplaces go through test.quotation->dbs, and Settle or a QTRY
 * macro gives the page time to notice them.
 */
#include "quotation/test_quotation_page.h"

#include "configuration/config_keys.h"
#include "configuration/parts_list_description_io.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "dialogs/email_settings.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "editing/editing_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "foundation/text/dates.h"
#include "frame/frame_keys.h"
#include "frame/status_bar.h"
#include "interface/edits/file_edits.h"
#include "orders/orders_keys.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/prints_keys.h"
#include "quotation/baskets/order_select.h"
#include "quotation/exports/file_exporter.h"
#include "quotation/exports/order_data.h"
#include "quotation/pricing/renewed_parts.h"
#include "quotation/pricing/selection_lists.h"
#include "quotation/wizards/quote_wizard.h"
#include "support/scripted_prompts.h"
#include "support/test_mail_server.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHeaderView>
#include <QMenuBar>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QScrollBar>
#include <QSpinBox>

// Qt Test runs the private slots one after another, and a slot whose name ends in _data fills the
// table of rows for the slot of the same name. The tests share no state, because every one of them
// builds its own TTestQuotationPage. Mind that a failing QVERIFY or QCOMPARE merely returns from
// the function it stands in: within a lambda that answers a window, the rest of the test still
// runs.
class TQuotationPageTest : public QObject
{
    Q_OBJECT

    // Through the wizard, up to its last step
    static void MakeDatabase(TTestQuotationPage& test, const QString& file)
    {
        // Nothing is clicked yet. The lambda waits in the queue until the wizard opens, which is
        // after this helper has returned, so it has to hold the file name by value.
        test.windows.Answer([file](QWidget& wizard) {
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtConfigFile").setText(file);
            Click(wizard, "btnFinish");
            // A wizard that refuses the file stays open after Finish. Without Cancel its modal
            // loop would go on and the test would hang, so the same helper serves the tests in
            // which the database is made and those in which it is turned down.
            if (wizard.isVisible())
                Click(wizard, "btnCancel");
        });
    }

private slots:
    // Goes the whole way from no database to a stored basket. The first Open declines the offer of
    // a database, and adding a part has to bring the same offer again, followed by the basket
    // itself. The presses below form one chain for a single AddToBasket call, so their order must
    // be that of the questions.
    void TheFirstPartMakesADatabaseAndABasketThatLast()
    {
        TTestQuotationPage test;
        test.windows.Press(ModalNo);
        test.Open();
        QVERIFY(test.windows.TakeTexts().join(u' ').contains("Keine Angebotsdatenbank"));
        // Declining leaves the page without baskets but still waiting for one, which is why
        // AddToBasket may come back to the question.
        QVERIFY(!test.page->HasBaskets() && test.page->IsBasketPending());

        test.windows.Press(ModalYes);  // a new database
        MakeDatabase(test, test.folder.filePath("Angebote/neu.ovo"));
        test.windows.Press(ModalYes);  // create it
        test.windows.Press(ModalOk);
        test.windows.Press(ModalNo);   // suppliers from the order list
        test.windows.Press(ModalYes);  // a new basket
        test.windows.Press(ModalOk);   // the quantity
        test.page->AddToBasket({{seal}});
        // The second addition needs one answer, for the quantity: the database and the basket of
        // the first are in use by now. The seal isn't listed twice either, for its quantity grows
        // from 1 to 2, the last figure in the line that Shown returns.
        test.windows.Press(ModalOk);
        test.page->AddToBasket({{seal}});
        QCOMPARE(test.Shown(), "1 0 0 4712 Dichtung 2");

        // Opening again proves that the basket comes from the database and not from memory. Its
        // row is chosen explicitly before the items are compared.
        test.Open();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 1);
        test.Orders().GetRecordGrid().SetCurrentRow(0);
        QCOMPARE(test.Shown(), "1 0 0 4712 Dichtung 2");
        // A new database starts counting at 1, and the number is filled up to six digits.
        QCOMPARE(test.Items().CurrentOrder().GetFieldText(ORDERTAB::O_DISPID), "000001");
    }

    // A database whose folder can't be reached must neither be forgotten in the settings nor be
    // replaced. The test takes the folder away, tries in vain to connect to other files through
    // the menu, brings the folder back and finally damages the project file.
    void ADatabaseThatIsAwayIsNotReplaced()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString folder = test.quotation->folder.path();
        const QString file = test.config.Read(keys::QuotationConfiguration);
        test.page.reset();
        // Both users of the files have to let go before the folder is renamed: the page, which is
        // destroyed above, and the connection of the test itself.
        test.quotation->dbs.SetConnected(false);
        QVERIFY(QDir().rename(folder, folder + ".away"));
        // Retry is pressed while the folder is still away, so the question must come a second
        // time, and Cancel then ends it.
        test.windows.Press(ModalRetry);
        test.windows.Press(ModalCancel);
        test.Open();
        QVERIFY(test.windows.TakeTexts().join(u' ').contains(file));
        QVERIFY(!test.page->HasBaskets());

        // The menu takes another one, but not by its default buttons, nor one that isn't there either.
        QMenuBar bar;
        test.page->AddMainMenuItems(bar);
        const QString withoutData = test.folder.filePath("copy.ovo");
        QVERIFY(QFile::copy(folder + ".away/" + QFileInfo(file).fileName(), withoutData));
        // Finish is pressed twice in the same wizard and must fail both times, first for the
        // suggested file, which is away, then for a copy of the project file without its data
        // beside it. The two complaints open while this lambda is still running, so their answers
        // are queued behind it.
        test.windows.Answer([&](QWidget& wizard) {
            Click(wizard, "btnNext");
            auto& chosen = ControlOf<QLineEdit>(wizard, "edtExistingConfigFile");
            QCOMPARE(chosen.text(), file);
            Click(wizard, "btnFinish");
            chosen.setText(withoutData);
            Click(wizard, "btnFinish");
            Click(wizard, "btnCancel");
        });
        test.windows.Press(ModalOk);
        test.windows.Press(ModalOk);
        bar.findChild<QAction*>("MenuConnect")->trigger();
        // Two texts mean one complaint for each Finish. A third would be a question that nobody
        // expected.
        QCOMPARE(test.windows.TakeTexts().size(), 2);

        QVERIFY(QDir().rename(folder + ".away", folder));
        // Activating the page is enough to connect again once the folder is back. The five sample
        // baskets and the unchanged setting show that the failed attempts in the wizard have
        // stored nothing.
        test.page->SetActive(true);
        Settle();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 5);
        QCOMPARE(test.config.Read(keys::QuotationConfiguration), file);

        test.page.reset();
        // The file exists now but is cut to 100 bytes, so it is unreadable rather than missing.
        // This complaint is collected by the prompts, while test.windows has no answer left for a
        // question about a new database.
        QVERIFY(QFile::resize(file, 100));
        TScriptedPrompts prompts;
        test.Open();
        QVERIFY(prompts.TakeTexts().join(u' ').contains(file));  // and no other question
    }

    // Widths set by hand must survive a new page, the wide one as well as the one too narrow for
    // its caption, which an automatic fit to the contents would undo.
    void TheListOfBasketsKeepsTheWidthsOfTheUser()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        // A lambda instead of a reference, so that the grid is looked up again after Open and not
        // taken from the page that was there before.
        const auto grid = [&]() -> TNqStringGrid& { return test.Orders().GetRecordGrid().Grid(); };
        const int wider = grid().columnWidth(4) + 50;
        grid().header()->resizeSection(4, wider);
        grid().header()->resizeSection(5, 30);  // less than its caption
        test.Open();
        QCOMPARE(grid().columnWidth(4), wider);
        QCOMPARE(grid().columnWidth(5), 30);
    }

    // Here the project file is in place and its data folder alone is gone. Connecting must not
    // create an empty folder of that name, because the real data couldn't return to their place
    // and the user would see a database without baskets.
    void NoEmptyDatabaseIsMadeWhereItsDataAreAway()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.page.reset();
        test.quotation->dbs.SetConnected(false);
        const QString data = test.quotation->folder.filePath("Data");
        QVERIFY(QDir().rename(data, data + ".away"));
        test.windows.Press(ModalCancel);
        test.Open();
        // Adding a part tries to connect again, so it has a question of its own to cancel. Both
        // paths, opening and adding, have to leave the folder uncreated.
        test.windows.Press(ModalCancel);
        test.page->AddToBasket({{seal}});
        QVERIFY(test.windows.TakeTexts().join(u' ').contains(data));
        QVERIFY(!QFileInfo::exists(data));

        QVERIFY(QDir().rename(data + ".away", data));
        test.page->SetActive(true);
        Settle();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 5);
    }

    // Data version 21 is one that the page wants to convert first. Both questions are declined,
    // and the last of them has to speak of connecting again, since the user already has a
    // database.
    void ADatabaseThatIsNotConvertedYetIsNotReplaced()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.page->GetQuotationConfig().SetDataVersion(21);
        test.windows.Press(ModalNo);
        test.windows.Press(ModalNo);
        test.Open();
        QVERIFY(test.windows.TakeTexts().last().contains("wieder verbinden"));
    }

    // A path below the personal folder has to follow that folder. The home directory is renamed
    // from anna to berta between two sessions, and the database that was stored with anna's full
    // path must be found below berta.
    void ADatabaseAmongTheUsersDocumentsMovesWithHisHome()
    {
        const QByteArray home = qgetenv("HOME");
        // Puts HOME back even when a check returns early, as the tests that follow run in the same
        // process. The guard is declared before the temporary folder and the page, so it acts
        // after both are gone and they are still cleaned up under the changed home.
        const auto restore = qScopeGuard([&] { qputenv("HOME", home); });
        const QTemporaryDir homes;
        // Has to happen before the page and its settings are built, because the personal folder is
        // derived from HOME.
        qputenv("HOME", QFile::encodeName(homes.filePath("anna")));
        TTestQuotationPage test;
        test.config.MountUserFile();
        test.quotation = std::make_unique<TTestQuotation>(&test.config);
        test.quotation->dbs.SetConnected(false);
        QVERIFY(QDir().rename(test.quotation->folder.path(), GetPersonalFolder() + "/Angebot"));
        const QString name = QFileInfo(test.quotation->config.GetProjectFileName()).fileName();
        // As earlier versions have stored it
        test.config.Write(keys::QuotationConfiguration, GetPersonalFolder() + "/Angebot/" + name);
        test.Open();
        QVERIFY(test.page->GetQuotationDbs().IsConnected());

        test.page.reset();
        QVERIFY(QDir().rename(homes.filePath("anna"), homes.filePath("berta")));
        qputenv("HOME", QFile::encodeName(homes.filePath("berta")));
        // Opening the project file and mounting the user's file again stands for a restart: the
        // settings are then read from the renamed home instead of being kept from the old one.
        QVERIFY(test.config.OpenProjectFile(test.config.GetProjectFileName()));
        test.config.MountUserFile();
        test.Open();
        QVERIFY(test.page->GetQuotationDbs().IsConnected());
        QCOMPARE(test.page->GetQuotationConfig().GetProjectFileName(),
                 GetPersonalFolder() + "/Angebot/" + name);
    }

    // The rows pair a file name with a piece of the expected complaint. An empty name stands for
    // the project file of the catalogue, a relative one is taken below a test folder, and the two
    // absolute ones below /proc rely on Linux, where nobody can create files in that place.
    void NoDatabaseIsMadeOverAnother_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("complaint");
        QTest::newRow("the catalogue's") << "neu.ovo"
                                         << "bereits eine Datenbank";
        QTest::newRow("its project file") << ""
                                          << "darf nicht ausgewählt werden";
        QTest::newRow("of quotes") << "angebote.ovo"
                                   << "bereits eine Datenbank";
        QTest::newRow("the place of one that is on a server") << "Katalog/neu.ovo"
                                                              << "im Ordner eines Katalogs";
        QTest::newRow("no place") << "/proc/neu.ovo"
                                  << "gültigen Dateinamen";
        QTest::newRow("write-protected") << "/proc/version"
                                         << "scheibgeschützt";
    }
    void NoDatabaseIsMadeOverAnother()
    {
        QFETCH(QString, file);
        QFETCH(QString, complaint);
        TTestQuotationPage test;
        const TTestQuotation other;
        // The row with angebote.ovo points into the folder of another quotation database, the rest
        // into that of the catalogue. An absolute name passes through absoluteFilePath unchanged,
        // so /proc/version stays what it is.
        const QDir folder = file == "angebote.ovo" ? other.folder.path() : test.folder.path();
        const QString path =
            file.isEmpty() ? test.config.GetProjectFileName() : folder.absoluteFilePath(file);
        // A file that can't be opened reads as empty, so one comparison before and after serves
        // the rows with an existing file as well as those without one.
        const auto contents = [&path] {
            QFile stored(path);
            return stored.open(QIODevice::ReadOnly) ? stored.readAll() : QByteArray();
        };
        const QByteArray before = contents();
        // Removed beforehand so that the check at the end means something: if the file is there
        // again, the wizard has started to make its tables in this folder.
        QFile::remove(folder.filePath("Data/" + userTablesFileName));
        QVERIFY(QDir(test.folder.path()).mkdir("Katalog"));
        // An empty ARV.NQK is sufficient to mark the folder as that of a catalogue. It decides the
        // row with Katalog/neu.ovo, and the other rows don't look into this folder.
        WriteTextToFile(test.folder.filePath("Katalog/ARV.NQK"), {});
        test.windows.Press(ModalYes);
        MakeDatabase(test, path);
        // The relative names get as far as the question whether to create the database, and the
        // complaint follows the consent. The catalogue's own project file and the paths below
        // /proc are refused before that, so an extra Yes would be left in the queue and answer the
        // wrong window.
        if (!file.isEmpty() && QDir::isRelativePath(file))
            test.windows.Press(ModalYes);
        test.windows.Press(ModalOk);
        test.Open();
        QVERIFY2(test.windows.TakeTexts().join(u' ').contains(complaint), qPrintable(complaint));
        QCOMPARE(contents(), before);
        QVERIFY(!SafeFileExists(folder.filePath("Data/" + userTablesFileName)));
        // The catalogue lives in the same folder as some of the rejected files, so its main table
        // has to be there still, with its records.
        QVERIFY(test.dbs.TableExists(KATALOG) && !test.dbs.IsTableEmpty(KATALOG));
    }

    // An empty first column leaves the suggested folder as it is. In the second row a bare folder
    // name is typed, which must be taken relative to the project file and not to the working
    // directory of the process.
    void AConfiguredDatabaseStaysBesideItsFile_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("name");
        QTest::newRow("as suggested") << QString() << "Data";
        QTest::newRow("relative") << "Daten"
                                  << "Daten";
    }
    void AConfiguredDatabaseStaysBesideItsFile()
    {
        QFETCH(QString, typed);
        QFETCH(QString, name);
        TTestQuotationPage test;
        const QDir folder = test.folder.filePath("Angebote");
        test.windows.Press(ModalYes);
        // ConfigType1 leads through all steps of the wizard, in contrast to MakeDatabase, which
        // keeps the preset choice and finishes after the file name. The suggestion for the data
        // folder is compared first: it has to come from the file name typed two steps earlier.
        test.windows.Answer([&](QWidget& wizard) {
            Click(wizard, "ConfigType1");
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtConfigFile").setText(folder.filePath("neu.ovo"));
            Click(wizard, "btnNext");
            Click(wizard, "btnNext");
            auto& data = ControlOf<QLineEdit>(wizard, "DirectoryEditData");
            QCOMPARE(data.text(), folder.filePath("Data"));
            if (!typed.isEmpty())
                data.setText(typed);
            Click(wizard, "btnFinish");
        });
        test.windows.Press(ModalYes);  // create it
        test.windows.Press(ModalOk);
        test.windows.Press(ModalNo);  // suppliers from the order list
        test.Open();
        QVERIFY(test.page->GetQuotationDbs().IsConnected());
        // Looks for table files on the disk, so a folder that was created but left empty fails as
        // well.
        QVERIFY(!QDir(folder.filePath(name)).entryList({"*.adt"}).isEmpty());
    }

    // The login that is stored with the project file has to be enough for a connection. In the
    // second half the server dies and comes back, and the page must first say what is wrong and
    // then recover when it is activated, without being opened anew.
    void TheStoredLoginOpensADatabaseOnAServer()
    {
        // Declared before the page so that it is destroyed after it. The connections of the page
        // still have their server while they are closed.
        TTestServer server;
        TTestQuotationPage test;
        test.quotation = std::make_unique<TTestQuotation>(
            &test.config, [&](TArvConfig& config) { server.AddDatabase(config); });
        test.config.Write(keys::QuotationConfiguration, test.quotation->config.GetProjectFileName());
        test.Open();  // a question for the login would fail the test
        QVERIFY(test.page->GetQuotationDbs().IsConnected());

        server.Kill();
        // Needed from here on, since a failing connection leads to a login question that the first
        // Open must not ask.
        TScriptedPrompts prompts;  // cancels each login
        test.Open();
        // While the server is away the addition reports failure through its result instead of an
        // exception, and no basket may be offered for it.
        QVERIFY(!test.page->AddToBasket({{seal}}));
        QVERIFY(!ControlOf<QWidget>(*test.page, "PanelMain").isVisible());  // but what is wrong
        prompts.TakeTexts();
        server.Start();
        test.page->SetActive(true);
        Settle();
        QVERIFY(test.page->GetQuotationDbs().IsConnected());
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 5);
    }

    // One wizard is finished twice, first with a database that belongs to another program and then
    // with a name that is free. The first must be left alone although it has no tables of
    // quotations, the second is created on the server.
    void TheWizardMakesTheMissingDatabaseOnAServer()
    {
        TTestServer server;
        server.Execute("create database erp");
        server.Execute("create table erp.address (name text)");  // of another program
        TTestQuotationPage test;
        TScriptedPrompts prompts;
        prompts.AnswerLogin(TTestServer::login);
        test.windows.Press(ModalYes);
        test.windows.Answer([&](QWidget& wizard) {
            Click(wizard, "ConfigType1");
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtConfigFile").setText(test.folder.filePath("neu.ovo"));
            Click(wizard, "btnNext");
            // The choices are found by their captions. A comparison of the beginning suffices,
            // whatever else the caption says after the name of the type.
            for (auto* type : ControlOf<QWidget>(wizard, "RadioGroupTyp").findChildren<QRadioButton*>())
                if (type->text().startsWith(TMySqlSettings::typeName))
                    type->click();
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtServer").setText("localhost");
            ControlOf<QDoubleSpinBox>(wizard, "edtPort").setValue(server.Port());
            // Finish with erp is refused, so the wizard stays open and the loop can type the next
            // name. Each round consumes its own Yes and Ok from the queue below, and the last No
            // belongs to the question after the wizard.
            for (const QString& database : QStringList{"erp", "angebote"}) {
                ControlOf<QLineEdit>(wizard, "edtDatabase").setText(database);
                Click(wizard, "btnFinish");
            }
        });
        test.windows.Press(ModalYes);  // create it
        test.windows.Press(ModalOk);   // there is one
        test.windows.Press(ModalYes);
        test.windows.Press(ModalOk);
        test.windows.Press(ModalNo);  // suppliers from the order list
        test.Open();
        QVERIFY(test.page->GetQuotationDbs().TableExists(ORDERTAB));
        QVERIFY(!test.page->GetQuotationDbs().IsLocal());
        // One prompt for two databases: the login given for erp must be used again for angebote
        // instead of being asked twice.
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    // The project file names a port at which nobody answers. The wizard has to offer the settings
    // of the server after the failed attempt, connect with the corrected port and write that port
    // back to the file.
    void AMovedServerIsFoundAgain()
    {
        TTestServer server;
        TTestQuotationPage test;
        const TTestQuotation other(&test.config, [&](TArvConfig& config) { server.AddDatabase(config); });
        const QString file = other.config.GetProjectFileName();
        TOrderArvConfig stored;
        stored.OpenProjectFile(file);
        TMySqlSettings before = TMySqlSettings::Load(stored);
        // Just the port is changed, so everything else that the file says about the server remains
        // right and a single correction in the wizard must do.
        before.port = 1;
        before.Save(stored);
        TScriptedPrompts prompts;  // cancels the login
        test.windows.Press(ModalYes);
        test.windows.Answer([&](QWidget& wizard) {
            Click(wizard, "ConfigType2");
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtExistingConfigFile").setText(file);
            // This attempt fails at port 1, and the login prompt that it causes is cancelled. The
            // wizard then shows the port for correction, and the second Finish succeeds.
            Click(wizard, "btnFinish");
            ControlOf<QDoubleSpinBox>(wizard, "edtPort").setValue(server.Port());
            Click(wizard, "btnFinish");
        });
        test.windows.Press(ModalNo);  // suppliers from the order list
        test.Open();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 5);
        // The file is opened again because this object read it before the wizard changed it and
        // would otherwise still say 1.
        QVERIFY(stored.OpenProjectFile(file));
        QCOMPARE(TMySqlSettings::Load(stored).port, server.Port());
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    // The plain case of the wizard's second choice: a complete database elsewhere is taken over as
    // it is. Its five baskets appear and its path ends up in the settings.
    void AnExistingDatabaseIsConnected()
    {
        TTestQuotationPage test;
        const TTestQuotation other(&test.config);
        test.windows.Press(ModalYes);
        test.windows.Answer([&](QWidget& wizard) {
            Click(wizard, "ConfigType2");
            Click(wizard, "btnNext");
            ControlOf<QLineEdit>(wizard, "edtExistingConfigFile").setText(other.config.GetProjectFileName());
            Click(wizard, "btnFinish");
        });
        test.windows.Press(ModalNo);  // suppliers from the order list
        test.Open();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 5);
        QCOMPARE(test.config.Read(keys::QuotationConfiguration), other.config.GetProjectFileName());
    }

    // The numbers are the places of the five sample baskets in the list, counted from 1. The words
    // name what is enabled: a button such as Create, then its menu entries such as CreateQuote,
    // and Item for deleting a part.
    void ButtonsFollowTheStateOfTheBasket_data()
    {
        QTest::addColumn<int>("number");
        QTest::addColumn<QString>("enabled");
        QTest::newRow("open") << 1 << "Create CreateQuote CreateOrder Item";
        QTest::newRow("quote") << 2 << "Create CreateOrder Edit EditQuote Print Export Item";
        QTest::newRow("closed quote") << 3 << "Create CreateOrder Edit EditQuote Print Export";
        QTest::newRow("order") << 4 << "Edit EditQuote EditOrder Print Export Item";
        QTest::newRow("closed order") << 5 << "Edit EditQuote EditOrder Print Export";
    }
    void ButtonsFollowTheStateOfTheBasket()
    {
        QFETCH(int, number);
        QFETCH(QString, enabled);
        TTestQuotationPage test;
        test.OpenBaskets();
        test.Orders().GetRecordGrid().SetCurrentRow(number - 1);
        QStringList found;
        // Builds the list in the order of the buttons, so the rows above must keep that order too.
        // A closed quote, for instance, gives Create and CreateOrder but no CreateQuote. Entries
        // below a disabled button are skipped, as the user can't reach them.
        for (const QString& name : QStringList{"Create", "Edit", "Print", "Export"}) {
            if (!ControlOf<QPushButton>(*test.page, "btn" + name).isEnabled())
                continue;
            found += name;
            // Print and Export have an entry for either document as well, but these aren't
            // compared here, so the rows mention the bare button.
            const bool isForBoth = name == u"Print" || name == u"Export";
            for (const QString& kind : QStringList{"Quote", "Order"})
                if (!isForBoth && test.page->findChild<QAction*>("menu" + name + kind)->isEnabled())
                    found += name + kind;
        }
        if (ControlOf<QPushButton>(*test.page, "btnDeleteItem").isEnabled())
            found += "Item";
        QCOMPARE(found.join(u' '), enabled);
    }

    // The basket disappears while a window still asks which successor of a part is wanted. The
    // part has nowhere to go then, and the user must hear of it through an exception instead of
    // finding it in another basket or in none.
    void WhoseBasketIsDeletedWhileHeChoosesItsPartIsTold()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        // Makes 4713 the successor of 4711, the part at the position called screws. Without this
        // record the window with the successors wouldn't open.
        test.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                   {HISTORY::H_MVER_A, "A"},
                                                   {HISTORY::H_MATNR_N, "4713"},
                                                   {HISTORY::H_MVER_N, "A"},
                                                   {HISTORY::H_BESTFLAG, "1"}}));
        test.config.WriteBool(keys::PartRelatedInfo + keys::HistoryPage + "\\Options\\ShowNewerParts", true);
        test.windows.Answer([](QWidget& question) { Click(question, "Button_Neu"); });
        test.windows.Answer([&](QWidget& successors) {
            // Read when the window opens and not earlier, because the answer before it has just
            // created this basket.
            const QString basket = test.Items().CurrentOrder().GetId();
            test.Stored(basket)->DeleteFromDataBase(test.quotation->dbs);  // at another workplace
            // Waits until the page has noticed the deletion. Choosing a part before that would
            // test a different case, in which the page still believes in its basket.
            QTRY_VERIFY(test.Items().CurrentOrder().GetId() != basket);
            Click(successors, "btnOrder");
        });
        QVERIFY_THROWS_EXCEPTION(NqException,
                                 test.page->AddToBasket({{.position = screws, .asksUser = false}}));
    }

    // A part must not reach a closed basket, neither directly nor by way of the choice between
    // baskets. The test copies a closed order and fills the copy, adds the same parts again, and
    // finally cancels the question that a closed quote brings up.
    void PartsGoIntoAnOpenBasketOnly()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString copied = test.quotation->closedOrder;
        test.Select(test.quotation->openBasket);
        // Select has chosen a row from within the program, which doesn't count as a choice by the
        // user, so the page asks where the parts shall go. Button_Select opens the next window
        // while this one is still being answered.
        test.windows.Answer([&](QWidget& question) {  // nobody has chosen a basket yet
            Click(question, "Button_Select");
        });
        test.windows.Answer([&](QWidget& choice) {
            choice.findChild<TFormOrders*>()->SelectOrder(copied);
            // A closed order can't be selected as the target, but it can be copied, and the copy
            // is open.
            QVERIFY(!ControlOf<QPushButton>(choice, "btnSelect").isEnabled());
            Click(choice, "btnCloneQuote");
        });
        const TArvRecords rows =
            test.dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, "BEARING"}, {KATALOG::K_ART, "T"}});
        auto* status = new TStatusBar;
        status->AddTextPanel();
        // The form owns the status bar from here on and destroys it, which is why no delete
        // follows. The page can also find it there to report the addition.
        status->setParent(&test.form);
        test.page->AddToBasket(AdditionsOf(rows, false));
        QVERIFY(status->PanelText(0).contains("2 Teile wurden dem Warenkorb hinzugefügt: "));
        const QString copy = test.Items().CurrentOrder().GetId();
        TOrder refused;
        refused.LoadById(test.quotation->dbs, copy);
        // Plays a customer who has declined the last part. The basket was loaded before on the
        // connection of another workplace, so the page has to work with the stored state and not
        // with its own copy.
        refused.Basket.GetItem(3).QuoteCalc.SetIncluded(false);
        refused.UpdateInDataBase(test.quotation->dbs);
        test.page->AddToBasket(AdditionsOf(rows, false));  // the customer wants it after all
        // Adding the part anew neither leaves it excluded nor includes it at once: the decision is
        // open again.
        QVERIFY(test.Stored(copy)->Basket.GetItem(3).QuoteCalc.IsUndecided());
        QCOMPARE(test.Items().CurrentOrder().GetFieldText(ORDERTAB::O_BASEID), copied);
        const std::unique_ptr<TOrder> stored = test.Stored(copy);
        // Two parts came with the copy and two were added. The second addition found its rows in
        // place, so there are 4 and not 6, and the quantity of the last one has come to 12 through
        // both additions.
        QCOMPARE(stored->Basket.Count(), 4);
        QCOMPARE(stored->Basket.GetItem(3).QuoteCalc.GetQuantity(), 12.0);
        QCOMPARE(test.Stored(copied)->Basket.Count(), 2);

        test.Select(test.quotation->closedQuote);
        // The question whether to use another basket is cancelled, and the closed quote must still
        // have its 2 parts.
        test.windows.Press(ModalCancel);
        test.page->AddToBasket({{seal}});
        QCOMPARE(test.Stored(test.quotation->closedQuote)->Basket.Count(), 2);
        // No answer is queued here, so an empty list has to pass without opening a window.
        test.page->AddToBasket({});
    }

    // Editing and deleting take effect in the database at once, without a separate step for
    // saving. The second half looks at what happens when somebody else has closed the quote or
    // removed the part while its quantity is being typed.
    void ItemsAreEditedAndDeletedAtOnce()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = test.quotation->openBasket;
        test.Select(basket);
        test.windows.Answer([](QWidget& dialog) {
            ControlOf<QLineEdit>(dialog, "edtQuantity").setText("7");
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        Click(*test.page, "btnEditItem");
        // Seven pieces at 64.5 make 451.5. The calculation for the order must follow the one for
        // the quote as long as the basket is open.
        QCOMPARE(test.Stored(basket)->Basket.GetItem(0).QuoteCalc.GetPrice(), 7 * 64.5);
        QCOMPARE(test.Stored(basket)->Basket.GetItem(0).OrderCalc.GetPrice(), 7 * 64.5);
        Click(*test.page, "btnDeleteItem");
        QCOMPARE(test.Stored(basket)->Basket.Count(), 1);

        // Another viewer closes the quote meanwhile, or deletes its item.
        test.Select(test.quotation->quote);
        // The quote is closed by another connection after the dialog has opened, so the check at
        // the start of editing has been passed already. Saving must notice it, and the dialog
        // stays open with the reason until it is closed by hand.
        test.windows.Answer([&](QWidget& dialog) {
            const std::unique_ptr<TOrder> closed = test.Stored(test.quotation->quote);
            closed->MakeQuoteFinal();
            closed->UpdateInDataBase(test.quotation->dbs);
            ControlOf<QLineEdit>(dialog, "edtQuantity").setText("8");
            QTest::keyClick(&dialog, Qt::Key_Return);
            QVERIFY(ControlOf<QLabel>(dialog, "Error").text().contains("abgeschlossen"));
            dialog.close();
        });
        Click(*test.page, "btnEditItem");
        test.Select(basket);
        TOrder other;
        other.LoadById(test.quotation->dbs, basket);
        // All parts are removed without waiting for the page to notice, so the button still works
        // on the old item. Confirming must keep the dialog open and must not write the vanished
        // part back, hence the count of 0 at the end.
        other.Basket.Clear();
        other.UpdateInDataBase(test.quotation->dbs);
        test.windows.Answer([](QWidget& dialog) {
            ControlOf<QLineEdit>(dialog, "edtQuantity").setText("8");
            QTest::keyClick(&dialog, Qt::Key_Return);
            QVERIFY(dialog.isVisible());
            dialog.close();
        });
        Click(*test.page, "btnEditItem");
        QCOMPARE(test.Stored(basket)->Basket.Count(), 0);
    }

    // A dialog shows a quantity that may be outdated by the time it is confirmed. If the user
    // hasn't touched it, the value that somebody else has stored must win, and an addition has to
    // be counted on top of that value.
    void AQuantityThatOthersChangeBelowADialogStays()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.windows.Press(ModalYes);  // a new basket
        test.windows.Press(ModalOk);
        test.page->AddToBasket({{seal}});
        const QString basket = test.Items().CurrentOrder().GetId();
        const auto confirmAfterOthers = [&](double quantity) {
            // The quantity is captured by value since the parameter is gone when the dialog opens.
            // The other captures refer to variables of the test, which are still alive then.
            test.windows.Answer([&, quantity](QWidget& dialog) {
                TOrder other;
                other.LoadById(test.quotation->dbs, basket);
                other.Basket.GetItem(0).QuoteCalc.SetEnteredQuantity(quantity);
                other.CalculateItem(other.Basket.GetItem(0), TOrderMode::Quote);
                other.UpdateInDataBase(test.quotation->dbs);
                const TBasket& shown = test.Items().CurrentOrder().Basket;
                // Return must not be pressed before the page shows the other value, or the dialog
                // would be confirmed without the conflict that is to be tested.
                QTRY_COMPARE(shown.GetItem(0).QuoteCalc.GetQuantity(), quantity);
                QTest::keyClick(&dialog, Qt::Key_Return);
            });
        };
        const auto stored = [&] { return test.Stored(basket)->Basket.GetItem(0).QuoteCalc.GetQuantity(); };
        confirmAfterOthers(5);
        test.page->AddToBasket({{seal}});
        // The other workplace sets 5 and the dialog adds its 1 to that, which gives 6. Counted
        // from the old quantity of 1 the result would be 2.
        QCOMPARE(stored(), 6);
        confirmAfterOthers(9);
        Click(*test.page, "btnEditItem");
        // The dialog opened with 6 and was confirmed unchanged after the others had stored 9, so 9
        // has to stay.
        QCOMPARE(stored(), 9);
    }

    // When the connection fails during saving, nobody can tell whether the part has arrived. The
    // dialog must then close and pass the exception on, because a second Return in an open dialog
    // might add the part twice.
    void APartThatMayBeStoredIsNotAddedAgain()
    {
        TEngineSpy spy;
        TTestQuotationPage test;
        test.OpenBaskets();
        test.windows.Press(ModalYes);  // a new basket
        test.windows.Press(ModalOk);
        test.page->AddToBasket({{seal}});
        for (const QString& failing : QStringList{"Answer", "Away"}) {
            test.windows.Answer([&](QWidget& dialog) {
                // Switched on within the dialog so that the failure hits the saving and not the
                // steps that lead up to it. It is cleared after each round, since the next one
                // needs a working connection to get as far as its dialog.
                spy.failing = failing;
                QTest::keyClick(&dialog, Qt::Key_Return);
                QVERIFY(!dialog.isVisible());
            });
            QVERIFY_THROWS_EXCEPTION(NqException, test.page->AddToBasket({{seal}}));
            spy.failing.clear();
        }
    }

    // Packs make a difference between the quantity that was entered and the one that is charged.
    // The dialog has to work on the former, or each confirmation would turn a rounded value into a
    // wish of the customer.
    void ADialogChangesTheQuantityThatWasAskedFor()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = test.quotation->openBasket;
        test.Select(basket);
        QVERIFY(test.Items().AddCatalogueItems({{seal}}));
        TOrder inPacks;
        inPacks.LoadById(test.quotation->dbs, basket);
        TBasketItem& item = inPacks.Basket.GetItem(2);
        // With this flag and packs of 4, an entered 10 needs 3 packs and becomes 12.
        inPacks.SetFlag(ORDERTAB::O_QQUANTR, true);
        item.QuoteCalc.SetPackSize(4);
        item.QuoteCalc.SetEnteredQuantity(10);
        inPacks.CalculateItem(item, TOrderMode::Quote);
        inPacks.UpdateInDataBase(test.quotation->dbs);
        const auto quantities = [&] {
            const std::unique_ptr<TOrder> stored = test.Stored(basket);
            const TBasketItemCalcData& values = stored->Basket.GetItem(2).QuoteCalc;
            return QList<double>{values.GetEnteredQuantity(), values.GetQuantity()};
        };
        const auto confirm = [](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); };

        // The values were stored through another connection, so the page has to catch up before
        // the dialog is opened on them.
        QTRY_COMPARE(test.Items().CurrentOrder().Basket.GetItem(2).QuoteCalc.GetQuantity(), 12);
        ControlOf<TNqStringGrid>(test.Items(), "GridBestelliste").SelectRow(2);
        test.windows.Answer(confirm);
        Click(*test.page, "btnEditItem");
        // Confirming without a change keeps 10 as the entered quantity. Had the dialog taken over
        // the 12, the pair would read 12 and 12.
        QCOMPARE(quantities(), QList<double>({10, 12}));
        test.windows.Answer(confirm);
        QVERIFY(test.Items().AddCatalogueItem({.position = seal, .quantity = "3"}));
        // The 3 new pieces are added to the entered 10, and the resulting 13 are rounded up to 4
        // packs, which is 16. Starting from the rounded 12 the entered quantity would have become
        // 15.
        QCOMPARE(quantities(), QList<double>({13, 16}));
    }

    // A quantity typed for the order differs from the basket on purpose. Later changes in the
    // basket must leave it alone, and the user is told that it still stands, but just when the
    // basket really changes.
    void AQuantityThatWasTypedInTheOrderStaysAndIsNamed()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = test.quotation->order;
        TOrder order;
        order.LoadById(test.quotation->dbs, basket);
        order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
        order.Basket.GetItem(0).OrderCalc.SetEnteredQuantity(20);
        order.CalculateItem(order.Basket.GetItem(0), TOrderMode::Order);
        order.UpdateInDataBase(test.quotation->dbs);
        test.Select(basket);
        ControlOf<TNqStringGrid>(test.Items(), "GridBestelliste").SelectRow(0);
        // The same value is entered twice. The first round changes the quantity and brings the
        // message, the second changes nothing and must stay quiet, which is why the Ok is queued
        // under a condition.
        for (const QString& quantity : QStringList{"15", "15"}) {
            test.windows.Answer([&](QWidget& dialog) {
                ControlOf<QLineEdit>(dialog, "edtQuantity").setText(quantity);
                QTest::keyClick(&dialog, Qt::Key_Return);
            });
            if (test.Items().CurrentOrder().Basket.GetItem(0).QuoteCalc.GetEnteredQuantity() != 15)
                test.windows.Press(ModalOk);
            Click(*test.page, "btnEditItem");
        }
        QCOMPARE(test.Stored(basket)->Basket.GetItem(0).OrderCalc.GetEnteredQuantity(), 20);
        // Counts the messages that name the 20 over both rounds, so one too many is a failure as
        // much as none.
        QCOMPARE(test.windows.TakeTexts().filter("Menge 20").size(), 1);
    }

    // When the selected part is deleted from elsewhere, another row moves up into its place. The
    // selection must not pass to that row, or the next click on delete would remove a part that
    // nobody has chosen.
    void AnItemThatVanishesBelowItsDialogLeavesNothingSelected()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = test.quotation->openBasket;
        test.Select(basket);
        auto& grid = ControlOf<TNqStringGrid>(test.Items(), "GridBestelliste");
        grid.SelectRow(0);
        test.windows.Answer([&](QWidget& dialog) {
            TOrder other;
            other.LoadById(test.quotation->dbs, basket);
            other.Basket.Delete(0);
            other.UpdateInDataBase(test.quotation->dbs);
            // Two parts become one as soon as the page has noticed the change. The dialog has to
            // stay open until then, since closing it earlier would miss the case.
            QTRY_COMPARE(grid.RowCount(), 1);
            dialog.close();
        });
        Click(*test.page, "btnEditItem");
        QVERIFY(grid.SelectedItems().isEmpty());
    }

    // The middle row closes an order straight from a basket that has just been quoted, and the
    // last one uses a basket that has been an order already. The two take different ways to decide
    // which parts are included.
    void PartsThatCameLaterAreInTheDocument_data()
    {
        QTest::addColumn<bool>("wasOrdered");
        QTest::addColumn<TOrderMode>("mode");
        QTest::newRow("quote") << false << TOrderMode::Quote;
        QTest::newRow("order that no wizard has seen") << false << TOrderMode::Order;
        QTest::newRow("order") << true << TOrderMode::Order;
    }
    void PartsThatCameLaterAreInTheDocument()
    {
        QFETCH(bool, wasOrdered);
        QFETCH(TOrderMode, mode);
        TTestQuotationPage test;
        test.AddPrice("4712", "3.00");
        test.OpenBaskets();
        const QString basket = wasOrdered ? test.quotation->order : test.quotation->quote;
        test.Select(basket);
        QVERIFY(test.Items().AddCatalogueItems({{seal}}));
        // The second and third figures tell the cases apart: a part added to a basket that was
        // ordered shows 1 1, one in a basket with a mere quote shows 1 0. In the latter case
        // closing an order has to bring the part in.
        QVERIFY(test.Shown().endsWith(wasOrdered ? "3 1 1 4712 Dichtung 1" : "3 1 0 4712 Dichtung 1"));
        test.Export(mode, ModalYes);
        const std::unique_ptr<TOrder> closed = test.Stored(basket);
        QVERIFY(mode == TOrderMode::Quote ? closed->IsQuoteFinal() : closed->IsOrderFinal());
        QCOMPARE(closed->Basket.CountIncluded(mode), 3);
        QCOMPARE(closed->Basket.GetItem(2).Calc(mode).GetPackageCount(), 1);
        // The two parts from before make 150, and one seal at 3.00 brings the sum to 153.
        QCOMPARE(closed->NetSum(mode), 153);
        QCOMPARE(closed->NetSum(TOrderMode::Quote), 153);  // a closed order locks its basket
    }

    // The rows name the fields that are emptied, whether the order is direct, how many days the
    // quote is still valid and the doubt that must be mentioned. An empty doubt means that the
    // question may contain nothing beyond the sum, so these rows guard against needless warnings.
    void ClosingTellsWhatTheUserMayHaveOverlooked_data()
    {
        QTest::addColumn<TOrderMode>("mode");
        QTest::addColumn<QStringList>("emptyFields");
        QTest::addColumn<bool>("isDirect");
        QTest::addColumn<int>("validDays");
        QTest::addColumn<QString>("doubt");
        const QStringList address = {ORDERTAB::O_DELIVID};
        const QStringList supplier = {ORDERTAB::O_SUPPLID, ORDERTAB::O_SUPPLADR};
        const QString noAddress = "!!Es ist noch keine Lieferadresse ausgewählt.";
        const QString noSupplier = "!!Es ist noch kein Lieferant ausgewählt.";
        const QString isOld = "!!Das Angebot ist nur bis zum %s gültig.";
        // The missing supplier is no matter for a quote. In the next row the order isn't direct,
        // so it needs no delivery address, and its expired validity concerns quotes alone.
        QTest::newRow("good quote") << TOrderMode::Quote << supplier << false << 0 << "";
        QTest::newRow("good order") << TOrderMode::Order << address << false << -1 << "";
        QTest::newRow("quote without address") << TOrderMode::Quote << address << false << 0 << noAddress;
        QTest::newRow("quote without billing address")
            << TOrderMode::Quote << QStringList(ORDERTAB::O_BILLID) << false << 0
            << "!!Es ist noch keine Rechnungsadresse ausgewählt.";
        QTest::newRow("direct order without") << TOrderMode::Order << address << true << 0 << noAddress;
        // Both the supplier and his address are empty here, but one doubt is expected. The address
        // is complained about by itself in a later row, where the supplier is known.
        QTest::newRow("order without supplier") << TOrderMode::Order << supplier << true << 0 << noSupplier;
        QTest::newRow("order without dealer") << TOrderMode::Order << QStringList(ORDERTAB::O_DEALERID)
                                              << true << 0 << "!!Es ist noch kein Händler ausgewählt.";
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
            QTest::addRow("dealer without address %d", int(mode))
                << mode << QStringList(ORDERTAB::O_DEALADR) << true << 0
                << "!!Es ist noch keine Adresse des Händlers ausgewählt.";
        QTest::newRow("supplier without address")
            << TOrderMode::Order << QStringList(ORDERTAB::O_SUPPLADR) << true << 0
            << "!!Es ist noch keine Adresse des Lieferanten ausgewählt.";
        QTest::newRow("old quote") << TOrderMode::Quote << supplier << false << -1 << isOld;
        // Without currency and country the quote counts as one in the base currency and causes no
        // doubt. When the country alone is missing, as in the next row, the pair EUR/ can't be
        // found in the settings and has to be named.
        QTest::newRow("older quote in the base currency")
            << TOrderMode::Quote << QStringList{ORDERTAB::O_USEWKZ, ORDERTAB::O_USELKZ} << false << 0 << "";
        QTest::newRow("unknown currency")
            << TOrderMode::Quote << QStringList(ORDERTAB::O_USELKZ) << false << 0
            << "!!Die Währung EUR/ steht nicht mehr in den Einstellungen. Bitte prüfen Sie Preise und "
               "Steuer.";
    }
    void ClosingTellsWhatTheUserMayHaveOverlooked()
    {
        QFETCH(TOrderMode, mode);
        QFETCH(const QStringList, emptyFields);
        QFETCH(bool, isDirect);
        QFETCH(int, validDays);
        QFETCH(QString, doubt);
        TTestQuotationPage test;
        test.OpenBaskets();
        // Taken once and used both for the basket and for the expected text, so that the two can't
        // fall on different days when the test runs around midnight.
        const QDateTime validity = QDateTime::currentDateTime().addDays(validDays);
        const QString order = test.quotation->AddBasket([&](TOrder& made) {
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            made.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            made.SetDetail(order_details::Validity, DateTimeToCompactIso(validity));
            made.SetFlag(ORDERTAB::O_DIRECT, isDirect);
            for (const QString& field : emptyFields)
                made.SetFieldText(field, {});
        });
        test.Open();
        test.Select(order);
        test.Export(mode, ModalNo);
        // The date is formatted with the locale of the machine, as the page does it, so the test
        // doesn't depend on a certain language setting. For rows without a placeholder this
        // changes nothing.
        doubt.replace("%s", QLocale().toString(validity.date(), LocalDateFormat(QLocale())));
        const QStringList lines = test.windows.TakeTexts().join(u' ').remove(u'\r').split(u'\n');
        QCOMPARE(lines.mid(1, lines.size() - 3).join(u'\n'), doubt);
        QCOMPARE(lines.value(lines.size() - 2), "!!Die Summe ist 178.50 EUR.");  // a colleague may change it
    }

    // If a quote is written after its order, its own addresses are stored as details with the
    // prefix OfQuote while the usual fields are empty. The check before closing must read the
    // details, or it would miss addresses that are there.
    void AQuoteThatFollowsItsOrderHasItsOwnAddresses()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString quote = test.quotation->AddBasket([&](TOrder& made) {
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            for (const QString& field : {ORDERTAB::O_DELIVID, ORDERTAB::O_BILLID}) {
                made.SetDetail(order_details::OfQuote + field, made.GetFieldText(field));
                made.SetFieldText(field, {});
            }
        });
        test.Open();
        test.Select(quote);
        test.windows.Press(ModalNo);
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        const QString question = test.windows.TakeTexts().join(u' ');
        // This piece of text occurs in the complaint about the delivery address and in that about
        // the billing address, so one check covers both.
        QVERIFY2(!question.contains("adresse ausgewählt"), qPrintable(question));
    }

    // The country of the basket has a tax rate, 19 for DE and 20 for FR, and a charge carries a
    // rate of its own. They must agree: 19 is fine for DE but named for FR. A rate of 0 is left
    // alone, as a charge may be free of tax.
    void ClosingNamesTheChargesWithAnotherTax_data()
    {
        QTest::addColumn<QString>("country");
        QTest::addColumn<double>("tax");
        QTest::addColumn<bool>("isNamed");
        QTest::newRow("the dealer's usual charges") << "FR" << 19.0 << true;
        QTest::newRow("copy of a quote to another country") << "DE" << 20.0 << true;
        QTest::newRow("the country's own") << "DE" << 19.0 << false;
        QTest::newRow("from before a new rate") << "DE" << 16.0 << true;
        QTest::newRow("without tax") << "DE" << 0.0 << false;
    }
    void ClosingNamesTheChargesWithAnotherTax()
    {
        QFETCH(QString, country);
        QFETCH(double, tax);
        QFETCH(bool, isNamed);
        TTestQuotationPage test;
        test.OpenBaskets();
        TArvConfig& quotation = test.page->GetQuotationConfig();
        TLandCodeRecs countries;
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.Add({.land = "FR", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 20});
        countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
        // Countries are stored before the basket is made and the page is opened again, so that the
        // check works with these rates and not with those of the sample database.
        const QString quote = test.quotation->AddBasket([&](TOrder& made) {
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            made.SetFieldText(ORDERTAB::O_USELKZ, country);
            made.Charges.AddCharge("Fracht", 5, tax);
        });
        test.Open();
        test.Select(quote);
        test.windows.Press(ModalNo);
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        // The colon belongs to the search so that the charge is found as an entry of the warning
        // and not through a mention elsewhere.
        QCOMPARE(test.windows.TakeTexts().join(u' ').contains(": Fracht"), isNamed);
    }

    // A row gives the country of the dealer, that of the delivery address and the code chosen for
    // the quote. A warning is due when the delivery goes to a country other than the chosen one
    // and the tax may differ. An address without a country lies in that of the dealer.
    void ClosingNamesADeliveryToACountryWithAnotherTax_data()
    {
        QTest::addColumn<QString>("dealer");
        QTest::addColumn<QString>("customer");
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<bool>("isNamed");
        QTest::newRow("listed country") << ""
                                        << "France"
                                        << "DE" << true;
        QTest::newRow("country that the catalogue doesn't list") << ""
                                                                 << "Österreich"
                                                                 << "DE" << true;
        QTest::newRow("its code") << ""
                                  << "at"
                                  << "DE" << true;
        // The address is typed freely, so these spellings all have to be recognised as DE.
        // Allemagne is known because the test gives the entry for DE a French name below.
        for (const char* spelling : {"Deutschland", "GERMANY", "DE", "de", "D", "Allemagne"})
            QTest::newRow(spelling) << "" << spelling << "DE" << false;
        QTest::newRow("chosen country that has left the list") << ""
                                                               << "Austria"
                                                               << "AT" << false;
        QTest::newRow("in German") << ""
                                   << "Polen"
                                   << "PL" << false;
        // PE and PL are separate entries with different currencies but the same 23 percent. The
        // delivery to Poland is therefore no reason for a warning under either of them.
        QTest::newRow("other currency of the country") << ""
                                                       << "Polen"
                                                       << "PE" << false;
        QTest::newRow("at home, in French") << "Autriche"
                                            << ""
                                            << "AT" << false;
        QTest::newRow("at home") << "France"
                                 << ""
                                 << "FR" << false;
        // The address names no country, so it is taken to be in Germany like the dealer. The quote
        // is taxed for France, and that has to be said.
        QTest::newRow("at home, for another country") << "Deutschland"
                                                      << ""
                                                      << "FR" << true;
        QTest::newRow("at home, which isn't listed") << "Österreich"
                                                     << ""
                                                     << "DE" << true;
        // With no country on either side there is nothing to compare, and a guess would be a false
        // alarm.
        QTest::newRow("no country at all") << ""
                                           << ""
                                           << "DE" << false;
    }
    void ClosingNamesADeliveryToACountryWithAnotherTax()
    {
        QFETCH(QString, dealer);
        QFETCH(QString, customer);
        QFETCH(QString, chosen);
        QFETCH(bool, isNamed);
        TTestQuotationPage test;
        test.OpenBaskets();
        TLandCodeRecs countries;
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.GetItem(0)->countryTxt.SetText("FR", "Allemagne");
        countries.Add({.land = "FR", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 20});
        countries.Add({.land = "PL", .wkz = "PLN", .text = {}, .spk = {}, .taxRate = 23});
        countries.Add({.land = "PE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 23});
        countries.SaveToConfig(test.page->GetQuotationConfig(), keys::QuotationDealerCountries);
        const QString quote = test.quotation->AddBasket([&](TOrder& made) {
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            made.SetFieldText(ORDERTAB::O_USELKZ, chosen);
            made.SenderAddress.Country = dealer;
            // Gives the delivery address some content in the rows where its country is empty, so
            // that it counts as an address without a country instead of none at all.
            made.DeliveryAddress.City = "Linz";
            made.DeliveryAddress.Country = customer;
        });
        test.Open();
        test.Select(quote);
        test.windows.Press(ModalNo);
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        QCOMPARE(test.windows.TakeTexts().join(u' ').contains("Die Lieferadresse ist in"), isNamed);
    }

    // The dealer is in Sweden and the quote is taxed for Finland, which would normally cause the
    // warning about the country. But the delivery address hasn't been chosen yet, so its missing
    // country must not be filled with that of the dealer, and just the missing address is named.
    void ClosingNamesNoCountryBeforeThereIsADeliveryAddress()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString quote = test.quotation->AddBasket([](TOrder& made) {
            made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            made.SetFieldText(ORDERTAB::O_USELKZ, "FI");
            made.SetFieldText(ORDERTAB::O_DELIVID, {});
            made.SenderAddress.Country = "SE";
            made.DeliveryAddress.Name = "Jyväskylän Saha Oy";  // the customer has been chosen
        });
        test.Open();
        test.Select(quote);
        test.windows.Press(ModalNo);
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        const QString question = test.windows.TakeTexts().join(u' ');
        QVERIFY(question.contains("noch keine Lieferadresse"));
        QVERIFY(!question.contains("Die Lieferadresse ist in"));
    }

    // A price list has brought it, or its quotes have none on purpose.
    void ClosingNamesACountryWithoutTaxOnce()
    {
        // Two of the three countries have no tax rate. Closing has to mention this for each of
        // them until the user has accepted it by closing, and then be quiet about that country
        // while still speaking of the other one.
        TTestQuotationPage test;
        test.OpenBaskets();
        TLandCodeRecs countries;
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.Add({.land = "AT", .wkz = "EUR", .text = {}, .spk = {}});
        countries.Add({.land = "FR", .wkz = "EUR", .text = {}, .spk = {}});
        countries.SaveToConfig(test.page->GetQuotationConfig(), keys::QuotationDealerCountries);
        // Makes a new quote for the country, exports it and sums up in two words whether the
        // missing rate was named and whether the quote got closed. The answer 0 stands for Enter,
        // which takes the preset button.
        const auto isNamed = [&](const QString& country, int answer) {
            const QString quote = test.quotation->AddBasket([&](TOrder& made) {
                made.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
                made.SetFieldText(ORDERTAB::O_USELKZ, country);
                // All parts are set to a tax of 0, so the quotes for AT and FR agree with their
                // countries, while the one for DE contradicts its 19 percent.
                for (int i = 0; i < made.Basket.Count(); ++i)
                    made.Basket.GetItem(i).QuoteCalc.SetItemTax(0);
            });
            test.Open();
            test.Select(quote);
            test.Export(TOrderMode::Quote, answer);
            // The next call exports to the same name. Without this line it would find a file in
            // its place.
            QFile::remove(test.quotation->folder.filePath("export.txt"));
            const bool isClosed = test.Stored(quote)->IsQuoteFinal();
            const bool isSaid = test.windows.TakeTexts().join(u' ').contains("kein Steuersatz festgelegt");
            return QString("%1 %2").arg(isSaid ? QString("named") : QString("quiet"),
                                        isClosed ? QString("closed") : QString("open"));
        };
        QCOMPARE(isNamed("DE", 0), "quiet open");  // made before it had a tax, which Enter doesn't pass over
        QCOMPARE(isNamed("AT", 0), "named open");  // Enter doesn't close it
        QCOMPARE(isNamed("AT", ModalYes), "named closed");
        // The consent of the line before is remembered for AT. The attempt that was left open
        // earlier didn't count as consent, and FR is still unknown in the next line.
        QCOMPARE(isNamed("AT", ModalYes), "quiet closed");
        QCOMPARE(isNamed("FR", ModalNo), "named open");
    }

    // A copy of a finished order may lead to parts being ordered twice. The question before
    // closing has to name the original and the positions that were ordered with it.
    void ClosingNamesThePartsThatWereOrderedWithTheOriginal()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString original = test.quotation->AddBasket([](TOrder& order) {
            order.SetFieldText(ORDERTAB::O_OFUSER, "anna");
            // The second part is left out of the original order, so the warning must list position
            // 1 and nothing else. The original is the sixth basket after the five samples, hence
            // 000006.
            order.Basket.GetItem(1).OrderCalc.SetIncluded(false);
            order.MakeOrderFinal();
        });
        // Two steps in one line: CreateCopy stores the copy and returns its id, and Stored loads
        // it for the change that follows.
        const auto copy = test.Stored(test.Stored(original)->CreateCopy(test.page->GetQuotationDbs()));
        copy->SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
        copy->UpdateInDataBase(test.page->GetQuotationDbs());
        test.Select(copy->GetId());
        test.Export(TOrderMode::Order, ModalNo);
        QVERIFY(test.windows.TakeTexts().join(u' ').contains("mit 000006 bestellt wurden: 1."));
    }

    void ClosingNamesTheRate()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString quote = test.quotation->AddBasket([](TOrder& order) {
            order.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            // The text puts the base currency on the left and the factor before the other
            // currency, so HUF and 395 become 1 HUF = 395 EUR. The user can see from it in which
            // direction the rate was applied.
            order.SetFieldText(ORDERTAB::O_BASEWKZ, "HUF");
            order.SetNumber(ORDERTAB::O_FACTOR, 395);
        });
        test.Open();
        test.Select(quote);
        test.Export(TOrderMode::Quote, ModalNo);
        QVERIFY(test.windows.TakeTexts().join(u' ').contains("mit 1 HUF = 395 EUR umgerechnet"));
    }

    // The last row clears the list of price fields. A catalogue that is set up without prices
    // can't be missing one, so the warning would be pointless there.
    void ClosingNamesThePartsWithoutAPrice_data()
    {
        QTest::addColumn<TOrderMode>("mode");
        QTest::addColumn<QString>("priceField");
        QTest::addColumn<bool>("isNamed");
        QTest::newRow("quote") << TOrderMode::Quote << "PREISE.P_PREIS" << true;
        QTest::newRow("order") << TOrderMode::Order << "PREISE.P_PREIS" << true;
        QTest::newRow("catalogue without prices") << TOrderMode::Order << "" << false;
    }
    void ClosingNamesThePartsWithoutAPrice()
    {
        QFETCH(TOrderMode, mode);
        QFETCH(QString, priceField);
        QFETCH(bool, isNamed);
        TTestQuotationPage test;
        // KeysOf picks the settings for the document that is going to be closed, since quotes and
        // orders have price fields of their own.
        test.config.Write(keys::KeysOf(mode).priceFields, QStringList(priceField));
        test.OpenBaskets();
        test.Select(test.quotation->order);
        QVERIFY(test.Items().AddCatalogueItems({{seal}}));  // the others have one
        test.Export(mode, ModalNo);
        const QString question = test.windows.TakeTexts().join(u' ').remove(u'\r');
        // The marker of the next paragraph is part of the search. It proves that the list ends
        // after 4712, so the parts with a price aren't named along with it.
        QCOMPARE(question.contains("haben keinen Preis:\n4712 Dichtung\n!!"), isNamed);
    }

    // A missing logo matters only for documents that show one. The same basket is exported as
    // text, then as HTML, and printed, and the path of the logo may be named in the last two cases
    // alone.
    void ClosingNamesTheLogoThatIsMissing()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.Select(test.quotation->quote);
        const QString page = test.quotation->folder.filePath("angebot.htm");
        WriteTextToFile(page, "<img src=\"######HEADER.DEALER-LOGO######\">");
        TArvConfig& settings = test.page->GetQuotationConfig();
        settings.Write(keys::QuoteTemplate, page);
        settings.Write(keys::DealerLogo, "/gone/logo.png");
        const auto isNamed = [&] { return test.windows.TakeTexts().join(u' ').contains("/gone/logo.png"); };
        test.Export(TOrderMode::Quote, ModalNo);
        QVERIFY2(!isNamed(), "A text has no logo.");

        settings.Write(keys::ExportType, int(TExportType::Html));
        const auto pressEnter = [](QWidget& window) { QTest::keyClick(&window, Qt::Key_Return); };
        // Three answers for one export: the kind of file, the file name from the file dialog, and
        // the question about closing, which is where the logo has to be mentioned.
        test.windows.Answer(pressEnter);  // the kind of file
        test.windows.Choose(test.quotation->folder.filePath("export.htm"));
        test.windows.Answer(pressEnter);
        test.page->findChild<QAction*>("menuExportQuote")->trigger();
        QVERIFY(isNamed());
        // Enter takes the preset button of the question. While something is missing that button
        // must not close, so the quote is still open after the export and the print.
        test.windows.Answer(pressEnter);
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        QVERIFY(isNamed());
        QVERIFY2(!test.Stored(test.quotation->quote)->IsQuoteFinal(), "Enter closes nothing that lacks it.");
    }

    // Closing looks up the parts in the catalogue of today. One part has got a successor and the
    // other can't be ordered any more, and both have to be listed with the reason.
    void ClosingNamesThePartsThatCannotBeOrdered_data()
    {
        QTest::addColumn<TOrderMode>("mode");
        QTest::newRow("quote") << TOrderMode::Quote;
        QTest::newRow("order") << TOrderMode::Order;
    }
    void ClosingNamesThePartsThatCannotBeOrdered()
    {
        QFETCH(TOrderMode, mode);
        TTestQuotationPage test;
        test.OpenBaskets();
        test.config.Write(keys::ShowNewerParts, true);
        test.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4110-0030"},
                                                   {HISTORY::H_MVER_A, "A"},
                                                   {HISTORY::H_MATNR_N, "4713"},
                                                   {HISTORY::H_MVER_N, "A"}}));
        test.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4110-0040"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        // For the order a basket with a closed quote is taken: its parts are settled already, yet
        // the catalogue may have changed since then.
        test.Select(mode == TOrderMode::Quote ? test.quotation->quote : test.quotation->closedQuote);
        test.Export(mode, 0);
        // The line ends and the markers are stripped so that the expected list can be compared as
        // one piece, which also fixes the order of the parts.
        const QString question = test.windows.TakeTexts().join(u' ').remove(u'\r').remove("!!");
        QVERIFY2(question.contains(
                     "im Katalog geändert:\n4110-0030 Spaltring: wurde ersetzt durch 4713 Kugelring\n"
                     "4110-0040 Scheibe: nicht mehr bestellbar\n"),
                 qPrintable(question));
        QVERIFY(!test.Stored(test.quotation->quote)->IsQuoteFinal());
        QVERIFY(!test.Stored(test.quotation->closedQuote)->IsOrderFinal());
    }

    // The catalogue starts with the number 41100040 and has 41109999 when the order is made. An
    // open quote is closed along with it and takes the new number, a closed one keeps the old. The
    // rows with B repeat this for a part that has reached its next version meanwhile.
    void AnOrderHasTheOrderNumbersOfItsTime_data()
    {
        QTest::addColumn<bool>("isQuoteClosed");
        QTest::addColumn<QString>("inQuote");
        QTest::addColumn<QString>("version");  // that the catalogue has by then
        QTest::newRow("open quote") << false << "41109999"
                                    << "A";
        QTest::newRow("closed quote") << true << "41100040"
                                      << "A";
        QTest::newRow("open quote, next version") << false << "41109999"
                                                  << "B";
        QTest::newRow("closed quote, next version") << true << "41100040"
                                                    << "B";
    }
    void AnOrderHasTheOrderNumbersOfItsTime()
    {
        QFETCH(bool, isQuoteClosed);
        QFETCH(QString, inQuote);
        QFETCH(QString, version);
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString basket = isQuoteClosed ? test.quotation->closedQuote : test.quotation->quote;
        const auto setNumber = [&](const QString& number) {
            test.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4110-0040"}},
                                  MakeRecord({{MAT::M_BESTNR, number}, {MAT::M_VER, version}}));
        };
        // The price carries the version of its part as well. Without this line the part of version
        // B would have no price, and the question would name it for that reason.
        test.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4110-0040"}},
                              MakeRecord({{PREISE::P_MVER, version}}));
        setNumber("41109999");
        test.Select(basket);
        test.Export(TOrderMode::Order, ModalYes);
        // Neither a new order number nor a new version is a reason for a warning, as the part can
        // still be ordered.
        QVERIFY(!test.windows.TakeTexts().join(u' ').contains("4110-0040"));
        const auto numberIn = [&](TOrderMode mode) {
            TArvOrderData data;
            // Set before Load, since the same basket yields different numbers for the quote and
            // for the order. The position counts from 0, so 1 is the second part, 4110-0040.
            data.Mode = mode;
            data.Load(basket, test.config, test.page->GetQuotationDbs());
            return data.GetValue(test.config, {.key = "POS.MAT.M_BESTNR", .position = 1});
        };
        QCOMPARE(numberIn(TOrderMode::Order), "41109999");
        QCOMPARE(numberIn(TOrderMode::Quote), inQuote);

        // Another change after closing. The order must go on showing 41109999, whereas a copy that
        // is priced anew has to take 41108888 in both documents and the present version of the
        // part.
        setNumber("41108888");
        QCOMPARE(numberIn(TOrderMode::Order), "41109999");
        const auto copy = test.Stored(test.Stored(basket)->CreateCopy(test.page->GetQuotationDbs()));
        const TOrderPricing pricing(test.dbs, test.page->GetQuotationConfig());
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
            pricing.Reprice(*copy, mode);
            QCOMPARE(copy->Basket.GetItem(1).Calc(mode).GetOrderNumber(), "41108888");
        }
        QCOMPARE(copy->Basket.GetItem(1).GetMaterial(), (TMaterialKey{"4110-0040", version}));
    }

    // Three places from which a price column can come: the usual price, another field in the price
    // table, and a field of the part itself. All of them must follow the catalogue while the
    // basket is open.
    void AnOpenBasketShowsTodaysPrices_data()
    {
        QTest::addColumn<QString>("table");
        QTest::addColumn<QString>("field");
        QTest::newRow("usual price") << PREISE << PREISE::P_PREIS;
        QTest::newRow("another price of the lists") << PREISE << "U_PRICE";
        QTest::newRow("price beside the lists") << MAT << "U_PRICE";
    }
    void AnOpenBasketShowsTodaysPrices()
    {
        QFETCH(const QString, table);
        QFETCH(const QString, field);
        const QString key = JoinTableField(table, field);
        TTestQuotationPage test;
        if (field == "U_PRICE") {
            TArvDataBaseDescription description = *test.config.GetDataBaseDescription();
            description.AddField(table, {field, 11, TDataType::Price});
            test.config.WriteDataBaseDescription(description);
            // Creating the table with its additional column leaves it without the record that the
            // test needs, which is why the part or its price is added again in the next line
            // before the refresh.
            test.dbs.CreateTable(*description.FindTable(table));
            table == MAT ? test.AddMaterial("4711", "Schraube", "Screw") : test.AddPrice("4711", "1");
            test.vis.Refresh();
        }
        const auto setPrice = [&](const QString& price) {
            test.dbs.UpdateRecord(table, {{table == MAT ? MAT::M_MATNR : PREISE::P_MATNR, "4711"}},
                                  MakeRecord({{field, price}}));
        };
        setPrice("0.35");
        TStuecklistenFelder fields;
        fields.Add({.key = key});
        WriteStuecklistenFelder(test.config, keys::OrderFields, fields);
        test.OpenBaskets();
        const QString basket = CreateBasket(test.page->GetQuotationDbs());
        test.Select(basket);
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));
        const auto shown = [&] { return test.Shown().remove("EUR "); };
        // After the position and the two flags come the one configured column and the quantity, so
        // this line reads as a price of 0.35 for 4 pieces.
        QCOMPARE(shown(), "1 0 0 0.35 4");
        setPrice("0.40");
        // The display follows at once, but the stored item still has the old price. Confirming the
        // dialog writes 0.40 to the database, as the line after it checks.
        test.Items().RefreshTexts();  // as after an import of prices
        QCOMPARE(shown(), "1 0 0 0.40 4");
        test.windows.Press(ModalOk);
        Click(*test.page, "btnEditItem");
        QCOMPARE(test.Stored(basket)->Basket.GetItem(0).GetDetail(key), "0.40");
        // RenewParts is tried with the field beside the price lists, which has to be renewed in
        // the stored item although it belongs to no price table.
        if (table == MAT) {
            setPrice("0.50");
            const auto closed = test.Stored(basket);
            RenewParts(test.dbs, test.page->GetQuotationConfig(), *closed);
            QCOMPARE(closed->Basket.GetItem(0).GetDetail(key), "0.50");
        }
    }

    // The catalogue can be switched to Swiss prices while quotes remain in EUR. Part 4711 has both
    // prices, 0.35 in EUR and 0.40 in CHF, so the figure alone tells which of them the basket has
    // taken.
    void ABasketShowsThePricesOfQuotesWhateverTheCatalogueShows()
    {
        TTestQuotationPage test;
        test.AddPrice("4711", "0.40", "CH");
        test.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4711"}, {PREISE::P_IDKEY, "CH"}},
                              MakeRecord({{PREISE::P_WKZ, "CHF"}}));
        TStuecklistenFelder fields;
        fields.Add({.key = "PREISE.P_PREIS"});
        WriteStuecklistenFelder(test.config, keys::OrderFields, fields);
        test.OpenBaskets();
        // The switch comes after the baskets have been opened and before the part is added. An
        // addition that went by the display of the catalogue would store 0.40 and CHF.
        SetCurrentCurrency(test.config, "CHF");
        test.config.Write(keys::PriceCountry, "CH");
        const QString basket = CreateBasket(test.page->GetQuotationDbs());
        test.Select(basket);
        const auto hasPriceOfQuotes = [&] {
            const auto stored = test.Stored(basket);
            const TBasketItem& item = stored->Basket.GetItem(0);
            return item.GetDetail("PREISE.P_PREIS") == "0.35" && item.GetDetail("PREISE.P_WKZ") == "EUR";
        };
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));
        QVERIFY(hasPriceOfQuotes());

        const auto former = test.Stored(basket);  // when quotes were in another currency
        // An item from a time when quotes were in CHF. Showing it must bring 0.35 without a change
        // in the database, and confirming the dialog then stores the present price together with
        // its currency.
        former->Basket.GetItem(0).SetDetail("PREISE.P_PREIS", "0.40");
        former->Basket.GetItem(0).SetDetail("PREISE.P_WKZ", "CHF");
        former->UpdateInDataBase(test.page->GetQuotationDbs());
        test.Items().ShowOrder(former.get());
        QCOMPARE(test.Shown().remove("EUR "), "1 0 0 0.35 4");
        test.windows.Press(ModalOk);
        Click(*test.page, "btnEditItem");
        QVERIFY(hasPriceOfQuotes());
    }

    // Four columns are made from two database fields, which differ in their language or in whether
    // they describe the part or the assembly it is used in. If the key alone told them apart, they
    // would overwrite each other.
    void AssemblyAndOtherLanguagesStayBesideThePart()
    {
        TTestQuotationPage test;
        TStuecklistenFelder fields;
        fields.Add({.key = "MAT.M_TEXTNR", .language = "EN"});
        fields.Add({.key = "MAT.M_TEXTNR"});
        fields.Add({.key = "MAT.M_MATNR", .isUsageField = true});
        fields.Add({.key = "MAT.M_TEXTNR", .language = "EN", .isUsageField = true});
        WriteStuecklistenFelder(test.config, keys::OrderFields, fields);
        test.OpenBaskets();
        const QString basket = CreateBasket(test.page->GetQuotationDbs());
        test.Select(basket);
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));
        const QString shown = "1 0 0 Screw Schraube PUMP Pump 4";
        QCOMPARE(test.Shown(), shown);
        // The dialog reads and writes all columns, so a mix-up between them would show after this
        // confirmation.
        test.windows.Press(ModalOk);
        Click(*test.page, "btnEditItem");
        QCOMPARE(test.Shown(), shown);

        const auto quote = test.Stored(basket);
        // The number of the assembly comes from the same field as that of the part. The item must
        // still be 4711 and not PUMP, also for the pricing that follows.
        QCOMPARE(quote->Basket.GetItem(0).GetMaterial().number, "4711");
        TOrderPricing(test.dbs, test.page->GetQuotationConfig()).Reprice(*quote, TOrderMode::Quote);
        // Includes the part by hand, since the basket hasn't been closed and the exported document
        // lists just the included ones.
        quote->Basket.GetItem(0).QuoteCalc.SetIncluded(true);
        quote->UpdateInDataBase(test.page->GetQuotationDbs());
        TArvOrderData data;
        data.Load(basket, test.config, test.page->GetQuotationDbs());
        QStringList exported;
        for (const QString& field : data.GetPositionFields())
            exported += data.GetValue(test.config, {.key = "POS." + field, .position = 0});
        QCOMPARE(exported, QStringList({"Screw", "Schraube", "PUMP", "Pump", "4"}));
    }

    // Between two editions the part gets other values and the list gets more columns. Plain
    // columns follow the catalogue, new ones are filled in, and whatever the user may have typed
    // stays.
    void AnOpenBasketFollowsALaterEdition()
    {
        TTestQuotationPage test;
        TArvDataBaseDescription description = *test.config.GetDataBaseDescription();
        for (const QString& field : QStringList{"M_UNIT", "M_GROUP", "M_NOTE"})
            description.AddField(MAT, {field, 10});
        test.config.WriteDataBaseDescription(description);
        test.dbs.CreateTable(*description.FindTable(MAT));
        test.AddMaterial("4711", "Schraube", "Screw");
        // The three values are the unit, the group and the note, in this order. They stand for a
        // plain column, a mandatory one that is added later, and one that can be edited.
        const auto setPart = [&](const QStringList& values) {
            test.dbs.UpdateRecord(
                MAT, {{MAT::M_MATNR, "4711"}},
                MakeRecord({{"M_UNIT", values[0]}, {"M_GROUP", values[1]}, {"M_NOTE", values[2]}}));
        };
        TStuecklistenFelder fields;
        fields.Add({.key = "MAT.M_UNIT"});
        fields.Add({.key = "MAT.M_NOTE", .isEditable = true});
        WriteStuecklistenFelder(test.config, keys::OrderFields, fields);
        setPart({"pc", "", "blue"});
        test.OpenBaskets();
        const QString basket = CreateBasket(test.page->GetQuotationDbs());
        test.Select(basket);
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));

        fields.Add({.key = "KATALOG.K_POS"});
        fields.Add({.key = "MAT.M_GROUP", .isMandatory = true});
        WriteStuecklistenFelder(test.config, keys::OrderFields, fields);
        setPart({"m", "C", "red"});
        test.Items().RefreshTexts();
        // The unit has changed from pc to m, but the note is still blue although the catalogue
        // says red, because that column can be edited. Position 2 and group C come from the two
        // new columns, and 4 is the quantity.
        const QString shown = "1 0 0 m blue 2 C 4";
        QCOMPARE(test.Shown(), shown);
        const auto quote = test.Stored(basket);
        TOrderPricing(test.dbs, test.page->GetQuotationConfig()).Reprice(*quote, TOrderMode::Quote);
        QCOMPARE(quote->Basket.GetItem(0).GetFieldValue("KATALOG.K_POS"), "2");
        QCOMPARE(quote->Basket.GetItem(0).QuoteCalc.GetEnteredQuantity(), 4);
        // The group is mandatory, yet Return must do without typing anything, since the catalogue
        // has filled it.
        test.windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); });
        Click(*test.page, "btnEditItem");  // which asks for no group
        QCOMPARE(test.Stored(basket)->Basket.GetItem(0).GetFieldValue("MAT.M_GROUP"), "C");

        // The group may have been typed by now, and another part stands at the position.
        setPart({"kg", "D", "red"});
        test.dbs.UpdateRecord(KATALOG, PositionKey(screws),
                              MakeRecord({{KATALOG::K_MATNR, "4713"}, {KATALOG::K_POS, "9"}}));
        test.Items().RefreshTexts();
        // The unit follows to kg. The group remains C although the catalogue has D now, and the
        // position remains 2, because the 9 belongs to a different part that has taken the place
        // of this one.
        QCOMPARE(test.Shown(), "1 0 0 kg blue 2 C 4");
    }

    // First today's prices agree with those of the quote, so nothing may be said. Then the price
    // table is emptied and one part gets 70.00, and the question has to tell that the sum would be
    // different on this computer.
    void ClosingTellsWhenTodaysPricesAreOthers()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.Select(test.quotation->quote);
        const auto tellsPrices = [&] {
            // Declining keeps the quote open, so the same quote can be asked about a second time.
            test.windows.Press(ModalNo);
            test.page->findChild<QAction*>("menuPrintQuote")->trigger();
            return test.windows.TakeTexts().join(u' ').contains("auf diesem Computer wäre");
        };
        QVERIFY(!tellsPrices());
        test.dbs.EmptyTable(PREISE);
        test.AddPrice("4110-0030", "70.00");
        QVERIFY(tellsPrices());
    }

    // What happens to the quote depends on what is known about the mail. If the recipient was
    // refused, it must stay open for another try. If the answer of the server is missing, the
    // customer may have the quote, so it has to be closed like one that was sent.
    void AQuoteThatCannotBeMailedStaysOpen_data()
    {
        QTest::addColumn<QString>("recipient");
        QTest::addColumn<QString>("told");
        QTest::addColumn<bool>("isClosed");
        QTest::newRow("sent") << "einkauf@example.com"
                              << "Export abgeschlossen" << true;
        QTest::newRow("refused") << "nobody@example.com"
                                 << "No such user" << false;
        QTest::newRow("unanswered") << "cut@example.com"
                                    << "ungewiss" << true;
    }
    void AQuoteThatCannotBeMailedStaysOpen()
    {
        QFETCH(QString, recipient);
        QFETCH(QString, told);
        QFETCH(bool, isClosed);
        const TTestMailServer server;
        TScriptedPrompts progress;
        TTestQuotationPage test;
        TEmailSettings{nqdSmtp, server.settings, "anna@example.com", true}.Save(test.config);
        test.OpenBaskets();
        TArvDbs& dbs = test.page->GetQuotationDbs();
        dbs.UpdateRecord(ADDRESS, {{ADDRESS::A_UID, test.quotation->customers[0]}},
                         MakeRecord({{ADDRESS::A_EMAIL, recipient}}));
        const QString quote = test.quotation->quote;
        test.Select(quote);
        // This part has no price in the quote yet. Closing gives it one, so a quote that was
        // closed and merely opened again would differ from its former state.
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));  // closing prices it
        const auto before = test.Stored(quote);

        test.windows.Answer([](QWidget& dialog) {
            ControlOf<QCheckBox>(dialog, "cb_Email").setChecked(true);
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        test.windows.Press(ModalYes);  // it may be closed
        // A failed mail brings a message with the reason before the one that ends the export.
        // After a successful one this answer would be left over.
        if (told != "Export abgeschlossen")
            test.windows.Press(ModalOk);  // the reason
        test.windows.Press(ModalOk);      // the end of the export
        test.page->findChild<QAction*>("menuExportQuote")->trigger();
        const QString texts = test.windows.TakeTexts().join(u' ');
        QVERIFY2(texts.contains(told), qPrintable(texts));
        QCOMPARE(test.Stored(quote)->IsQuoteFinal(), isClosed);
        // More than the mark of being closed is compared: after a refusal the whole content must
        // be as before, including the unpriced part.
        QCOMPARE(test.Stored(quote)->HasContentOf(*before), !isClosed);
        QCOMPARE(test.Items().CurrentOrder().IsQuoteFinal(), isClosed);
        progress.TakeTexts();
    }

    // A copy starts with the prices of its original. Opening it for a new quote has to warn if
    // they no longer match the catalogue, but the part added just now, which the original doesn't
    // have, is no reason for it.
    void ACopyTellsWhenTodaysPricesAreOthers()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.Select(test.Stored(test.quotation->closedQuote)->CreateCopy(test.page->GetQuotationDbs()));
        QVERIFY(test.Items().AddCatalogueItems({{screws}}));  // which the closed quote hasn't
        const auto open = [&] {
            test.windows.Answer(&QWidget::close);
            test.page->findChild<QAction*>("menuCreateQuote")->trigger();
            return test.windows.TakeTexts().join(u' ');
        };
        QCOMPARE(open(), "");
        test.dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4110-0030"}},
                              MakeRecord({{PREISE::P_PREIS, "70.00"}}));
        // The warning appears before the wizard, so its answer must be in the queue ahead of the
        // one that open adds.
        test.windows.Press(ModalOk);
        QVERIFY(open().contains("auf diesem Computer wäre"));
    }

    // Destroying the page with a list that can be scrolled must not reach into objects that are
    // already gone. The check of the scroll bar makes sure that the 45 baskets really exceed the
    // visible part, or the test would prove nothing.
    void ALongListOutlivesItsForm()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        for (int i = 0; i < 40; ++i)  // more than fit
            CreateBasket(test.page->GetQuotationDbs());
        test.Open();
        QVERIFY(test.Orders().GetRecordGrid().Grid().verticalScrollBar()->maximum() > 0);
        test.page.reset();
    }

    // Follows one quote from the shortcut for printing through a declined and an accepted question
    // to its deletion, and then looks at the numbering that comes after it.
    void PrintingAsksAndClosesTheQuote()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        const QString quote = test.quotation->quote;
        test.Select(quote);
        QAction& print = *test.page->findChild<QAction*>("menuPrintQuote");
        const auto leaveMenu = [&] { QApplication::activePopupWidget()->close(); };
        QMenu* choice = test.page->findChild<QPushButton*>("btnPrint")->menu();
        QSignalSpy shown(choice, &QMenu::aboutToShow);
        // The menu must be closed from a queued call. When aboutToShow is emitted it isn't the
        // active popup yet, so a direct call would find nothing to close and the menu would stay
        // open.
        connect(choice, &QMenu::aboutToShow, choice, leaveMenu, Qt::QueuedConnection);
        test.page->activateWindow();
        QTest::keyClick(test.page.get(), Qt::Key_P, Qt::ControlModifier);
        QCOMPARE(shown.size(), 1);

        test.windows.Press(ModalNo);
        print.trigger();
        QVERIFY(!test.Stored(quote)->IsQuoteFinal());
        test.windows.Press(ModalYes);
        test.windows.Answer(&QWidget::close);  // the preview
        print.trigger();
        // Printing the quote closes the quote and leaves the order open.
        QVERIFY(test.Stored(quote)->IsQuoteFinal() && !test.Stored(quote)->IsOrderFinal());

        test.windows.Press(ModalNo);
        Click(*test.page, "btnDeleteOrder");
        test.windows.Press(ModalYes);
        Click(*test.page, "btnDeleteOrder");
        Settle();
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 4);
        Click(*test.page, "btnNew");
        Settle();
        // Four baskets are left after the deletion, but the new one is 000006. A number that was
        // given before isn't handed out again, nor is the number taken from the count.
        QCOMPARE(test.Items().CurrentOrder().GetFieldText(ORDERTAB::O_DISPID), "000006");

        // Drops the texts collected so far, so that the first one read below is the question about
        // deleting the order.
        test.windows.TakeTexts();
        test.Select(test.quotation->order);
        test.windows.Press(ModalNo);
        Click(*test.page, "btnDeleteOrder");
        QVERIFY(test.windows.TakeTexts().value(0).contains("mit allen Teilen"));
    }

    // The rows cover a term that the dealer has added, a standard one that he has reworded, one
    // that is missing from his list and an empty one. For the missing term a general name with its
    // code is shown behind a marker.
    void TheCustomerReadsTheDealersDeliveryTerms_data()
    {
        QTest::addColumn<QString>("code");
        QTest::addColumn<QString>("text");
        QTest::newRow("own") << "ABH"
                             << "Abholung ab Hof";
        QTest::newRow("changed") << "EXW"
                                 << "Ab Werk Neustadt";
        QTest::newRow("deleted") << "FCA"
                                 << "!!Free Carrier (FCA)";
        QTest::newRow("none") << ""
                              << "";
    }
    // A closed quote keeps what he has read.
    void TheCustomerReadsTheDealersDeliveryTerms()
    {
        // The text is read before the quote is closed, then the quote is printed and the dealer's
        // list is changed. Export and wizard must both still show the first text.
        QFETCH(QString, code);
        QFETCH(QString, text);
        TTestQuotationPage test;
        test.OpenBaskets();
        const auto storeTerms = [&](const QStringList& codes, const QStringList& texts) {
            TLookupFields lists = ReadLookupFields(test.config, test.quotation->config);
            lists.GetItem(0).Clear();
            for (int i = 0; i < codes.size(); ++i) {
                TArvMultiSprache term;
                // The text is stored under Italian alone, so it has to be found although the
                // customer's language has none.
                term.SetText("IT", texts[i]);  // nobody has translated it
                lists.GetItem(0).AddValue(codes[i], term);
            }
            lists.SaveToConfig(test.page->GetQuotationConfig(), keys::LookupFields);
        };
        // The entry without a code has a text as well. In the row with the empty code it must not
        // appear, because no term was chosen there.
        storeTerms({"", "ABH", "EXW"}, {"neu", "Abholung ab Hof", "Ab Werk Neustadt"});
        const QString quote = test.quotation->AddBasket([&](TOrder& order) {
            order.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            order.SetDetail(order_details::DeliveryTerm, code);
        });
        const auto read = [&] {
            TArvOrderData data;
            data.Load(quote, test.config, test.page->GetQuotationDbs());
            return data.GetValue(test.config, {.key = "MISC.DeliveryTerm"});
        };
        QCOMPARE(read(), text);
        test.Open();
        test.Select(quote);
        test.windows.Press(ModalYes);
        test.windows.Answer(&QWidget::close);  // the preview
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        // ABH gets another text, EXW disappears and FCA, which was missing, is there now. So all
        // three rows with a code would change if the quote read the list again.
        storeTerms({"ABH", "FCA"}, {"Abholung in Ulm", "Frei Haus"});
        QCOMPARE(read(), text);
        const TFormQuote wizard(test.page->Page(), *test.Stored(quote));
        QCOMPARE(ControlOf<QComboBox>(wizard, "cbxDelivery").currentText(), text);
    }

    // Before closing, no part of this quote is decided, so the table would be empty and fit on the
    // page. Closing includes the parts, and the layout must be checked with them, or the quote
    // would be closed with a print that is incomplete.
    void APrintIsCheckedWithThePartsThatClosingAdds()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        TPrintConfigBestell layout;
        auto& table =
            layout.Add<TPrintQuoteTypSection>().Add<TPrintPage>().Add<TPrintViewerBestellLstObject>();
        SetTableRowHeight(table.Headers, 0, 3000);  // more than a page
        // Hides the table together with its oversized header while there are no parts. This is
        // what makes a check before the parts are included miss the problem.
        table.PrintOnlyIfDataAvailable.Value = true;
        layout.SaveToConfig(test.config, keys::OrderLayout);
        const QString quote = test.quotation->AddBasket([](TOrder& order) {
            order.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
            for (int i = 0; i < order.Basket.Count(); ++i)
                order.Basket.GetItem(i).QuoteCalc.SetUndecided();
        });
        test.Open();
        test.Select(quote);
        TScriptedPrompts prompts;
        test.windows.Answer(&QWidget::close);  // the preview, without a question
        test.page->findChild<QAction*>("menuPrintQuote")->trigger();
        QVERIFY(prompts.TakeTexts().join(u' ').contains("nicht vollständig"));
        QVERIFY(!test.Stored(quote)->IsQuoteFinal());
    }

    // A database with an old data version stays as it is when the user declines. In contrast to
    // the other test with version 21, the page hasn't been connected to it before.
    void AnOldDatabaseIsLeftAloneWithoutConsent()
    {
        TTestQuotationPage test;
        test.quotation = std::make_unique<TTestQuotation>(&test.config);
        test.config.Write(keys::QuotationConfiguration, test.quotation->config.GetProjectFileName());
        test.quotation->config.SetDataVersion(21);
        for (int question = 0; question < 2; ++question)  // to convert it, to make a new one
            test.windows.Press(ModalNo);
        test.Open();
        QVERIFY(!test.page->GetQuotationDbs().IsConnected());
    }

    // Looks at the list of baskets from three sides: what its cells show, whether a renamed
    // customer gets there without opening the page again, and which records the queries behind it
    // find.
    void TheListShowsAndFindsCustomers()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        TFormArvRecordGrid& grid = test.Orders().GetRecordGrid();
        const TNqStringGrid& cells = grid.Grid();
        QCOMPARE(cells.TextOf(cells.Row(2), 3), "000003");
        QCOMPARE(cells.TextOf(cells.Row(2), 4), "Wasserwerk Süd");
        // Column 7 holds a date. A T in it would mean that the stored ISO form is shown instead of
        // one for the user, and an open basket has no date at all.
        QVERIFY(!cells.TextOf(cells.Row(2), 7).contains(u'T') && !cells.TextOf(cells.Row(2), 7).isEmpty());
        QVERIFY(cells.TextOf(cells.Row(0), 7).isEmpty());
        TArvRecord renamed;
        renamed.SetValue(USERTAB::U_COMPANY, "Wasserwerk Nord");
        test.page->GetQuotationDbs().UpdateRecord(USERTAB, {{USERTAB::U_ID, test.quotation->customers[0]}},
                                                  renamed);
        // The renaming was done through the page's own connection, and the row of the basket
        // itself didn't change. The list has to refresh for a change in the customers' table too.
        Settle();
        QCOMPARE(cells.TextOf(cells.Row(2), 4), "Wasserwerk Nord");

        TOrderingSqlSelect unused;
        unused.SelectUsersWithoutOrders(TUserType::Customer);
        TArvDbsQuery found = test.page->GetQuotationDbs().OpenSelect(unused);
        // The five baskets belong to the first customer, so the second must be the single result.
        QCOMPARE(found.ReadQueryField(USERTAB::U_ID), test.quotation->customers[1]);
        found.Next();
        QVERIFY(found.Eof());

        // A pattern that matches nobody gives 0, the other one all 5 baskets. It is written in
        // lower case although the name is Wasserwerk Nord, so the filter must ignore the case.
        for (const auto& [filter, count] : {std::pair(QString("molk*"), 0), {"wasser*", 5}}) {
            TEditFelder columns;
            columns.AddFeld(TEditFeld({.key = "USERTAB.U_COMPANY"}));
            TOrderingSqlSelect select;
            select.SelectOrdersFiltered(test.page->GetQuotationDbs(), columns, {filter});
            QCOMPARE(test.page->GetQuotationDbs().OpenSelect(select).GetQueryRecordCount(), count);
        }
    }

    // With a limit of 2 the list may not simply stop at the oldest baskets, or the one just
    // created would be missing from it and couldn't be shown as the current one.
    void ALimitedListHasTheNewestBaskets()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        for (TArvConfig* config : {&test.config, &test.page->GetQuotationDbs().GetConfig()})
            config->Write(keys::EditSelectLimit, 2);
        Click(*test.page, "btnNew");
        Settle();
        QCOMPARE(test.Items().CurrentOrder().GetFieldText(ORDERTAB::O_DISPID), "000006");
        // Two baskets and the notice about the limit make 3 rows.
        QCOMPARE(test.Orders().GetRecordGrid().RowCount(), 3);  // the last row tells of the limit
    }

    // The menu entry that connects also disconnects. The page must keep in mind that the user has
    // done this himself, and ask accordingly when it is activated again.
    void TheMenuDisconnects()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        QMenuBar bar;
        bar.addMenu("?");
        test.page->AddMainMenuItems(bar);
        // One menu was there before and the page adds one. After the page is destroyed the count
        // is back to 1, so the page takes its menu with it from a bar that lives on.
        QCOMPARE(bar.actions().size(), 2);
        bar.findChild<QAction*>("MenuConnect")->trigger();
        QVERIFY(!test.page->GetQuotationDbs().IsConnected() && !test.page->HasBaskets());
        test.windows.Press(ModalNo);
        test.page->SetActive(true);
        Settle();
        QVERIFY(test.windows.TakeTexts().join(u' ').contains("getrennt"));  // not lost
        test.page.reset();
        QCOMPARE(bar.actions().size(), 1);
    }
};

// Hands the class to the test runner. Since the Q_OBJECT class is defined in a source file and not
// in a header, the code that moc makes for it has to be included below the class.
ORVANE_TEST(TQuotationPageTest)
#include "quotation_page_test.moc"
