/*
 * Tests how customers and suppliers get into the database and how the address pages show them. The
 * import tests start from a test database, feed it a file or a set of recipients and then count
 * users and addresses; what is already stored must be recognised and not added again. The page
 * tests open the suppliers' page, script the answers to modal windows before the click that opens
 * them, and call Settle() or wait before they read the grids. Messages go to TScriptedPrompts,
 * whose texts a test takes out to check or to drop. The tests of TColumnBox need no database.
 */
#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "quotation/addresses/address_grid.h"
#include "quotation/addresses/addresses_form.h"
#include "quotation/addresses/column_box.h"
#include "quotation/addresses/contacts.h"
#include "quotation/addresses/user_grid.h"
#include "quotation/test_quotation_page.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QPushButton>
#include <QTreeView>

using enum TUserType;

class TAddressesTest : public QObject
{
    Q_OBJECT

    static TArvRecords UsersOf(TTestQuotation& test, TUserType type)
    {
        // U_TYPE holds the type as text, so it is converted for the filter.
        return test.dbs.ReadRecords(USERTAB, {{USERTAB::U_TYPE, UserTypeToText(type)}});
    }
    static TArvRecords AddressesOf(TTestQuotation& test, const QString& user)
    {
        return test.dbs.ReadRecords(ADDRESS, {{ADDRESS::A_UID, user}});
    }

    // For imports whose messages don't matter to the test. Where they do, ImportAddresses is
    // called directly.
    static void ImportCustomers(TTestQuotation& test, const QString& file)
    {
        TScriptedPrompts prompts;
        ImportAddresses(test.dbs, Customer, file);
        prompts.TakeTexts();  // of those who were there
    }

    // The form is built on the page that test holds, so test has to outlive it. Callers declare
    // test first, which makes the form go first at the end of the function.
    static std::unique_ptr<TFormAddresses> ShowSuppliers(TTestQuotationPage& test)
    {
        test.OpenBaskets();
        auto page = std::make_unique<TFormAddresses>(test.page->Page());
        page->SetUserType(Supplier);
        page->show();
        Settle();
        return page;
    }

private slots:
    void AnAddressFileComesBackAsItWas()
    {
        TTestQuotation test;
        const QString file = test.folder.filePath("Adressen.txt");
        TAddress address;
        address.Load(test.dbs, {test.FirstAddressOf(test.customers[0])});
        address.SetFieldText(ADDRESS::A_CITY, "Łódź");  // not in Windows-1252
        // Contains the characters that give the file its structure: quotes, a tab and a line
        // break. The quotes must come back as they were, while the tab and the line break each
        // come back as one space.
        address.SetFieldText(ADDRESS::A_STREET, "\"Hof\t7\"\r\n\"Tor 2\"");
        address.UpdateInDataBase(test.dbs);
        // A user without an address has to be exported too, or the empty database below would end
        // with 2 customers instead of 3.
        test.dbs.InsertRecord(USERTAB, MakeRecord({{USERTAB::U_ID, "new"},
                                                   {USERTAB::U_TYPE, UserTypeToText(Customer)},
                                                   {USERTAB::U_COMPANY, "Without an address"}}));
        ExportAddresses(test.dbs, Customer, file);
        // Back into the database it came from, where everything exists already: no user and no
        // address may be added.
        ImportCustomers(test, file);
        QCOMPARE(UsersOf(test, Customer).Count(), 3);
        QCOMPARE(AddressesOf(test, test.customers[0]).Count(), 1);

        TTestQuotation other;
        other.dbs.EmptyTable(USERTAB);
        other.dbs.EmptyTable(ADDRESS);
        // The first pass creates the users in the emptied database, and the second has to
        // recognise them.
        for (int pass = 0; pass < 2; ++pass)
            ImportCustomers(other, file);
        QCOMPARE(UsersOf(other, Customer).Count(), 3);
        // Looked up by company, so the test doesn't depend on the user keeping his ID in the other
        // database.
        const auto user = other.dbs.ReadRecord(USERTAB, {{USERTAB::U_COMPANY, "Wasserwerk Süd"}});
        const TArvRecords addresses = AddressesOf(other, user->GetValue(USERTAB::U_ID));
        QCOMPARE(addresses.Count(), 1);
        QCOMPARE(addresses.GetRecord(0).GetValue(ADDRESS::A_CITY), "Łódź");
        QCOMPARE(addresses.GetRecord(0).GetValue(ADDRESS::A_STREET), "\"Hof 7\" \"Tor 2\"");
    }

    // The test database begins with two customers. So 2 after the import means that the line has
    // found one of them, and 3 that a new one was made.
    void ALineFindsItsUser_data()
    {
        QTest::addColumn<QString>("line");
        QTest::addColumn<QString>("company");  // whose address it is
        QTest::addColumn<int>("customers");
        // A line without headings has 15 columns, separated by 2 + 4 + 8 = 14 tabs. Number,
        // company and name come first, and Werk 2 is the seventh, the name of the address.
        const QString address = "\t\t\t\tWerk 2" + QString(8, u'\t');
        // A number that a dealer has doesn't lead to him: a new customer is made beside him.
        QTest::newRow("a dealer's number") << "1000\tAndere\tAnna" + address << "Andere" << 3;
        // The number counts for more than the names: 77 is nobody's, so a new customer is made
        // although the company is known.
        QTest::newRow("a new number") << "77\tWasserwerk Süd\tEinkauf" + address << "Wasserwerk Süd" << 3;
        QTest::newRow("names without a number") << "\tMolkerei Alb\tEinkauf" + address << "Molkerei Alb" << 2;
        // Without a number, company and name both have to match. Labor in place of Einkauf makes a
        // new customer.
        QTest::newRow("new names without a number")
            << "\tMolkerei Alb\tLabor" + address << "Molkerei Alb" << 3;
        QTest::newRow("names of a dealer") << "\tPumpen Vogel\tEinkauf" + address << "Pumpen Vogel" << 3;
        // At least 50 of the 300 letters must be stored. However much is cut off, the same line
        // has to find the same user when it comes again.
        QTest::newRow("a long name") << "78\t" + QString(300, u'x') + "\tEinkauf" + address
                                     << QString(50, u'x') << 3;
    }
    void ALineFindsItsUser()
    {
        QFETCH(QString, line);
        QFETCH(QString, company);
        QFETCH(int, customers);
        TTestQuotation test;
        const QString file = test.folder.filePath("Adressen.txt");
        // The same line twice with an empty one between them. The repetition must add neither a
        // user nor an address, and the empty line must add nobody.
        WriteTextToFile(file, WideToCp1252(QStringList{line, {}, line}.join("\r\n")));
        ImportCustomers(test, file);
        QCOMPARE(UsersOf(test, Customer).Count(), customers);
        const TArvRecords addresses = test.dbs.ReadRecords(ADDRESS, {{ADDRESS::A_NAME, "Werk 2"}});
        QCOMPARE(addresses.Count(), 1);
        const QString user = addresses.GetRecord(0).GetValue(ADDRESS::A_UID);
        QVERIFY(test.dbs.ReadRecord(USERTAB, {{USERTAB::U_ID, user}})
                    ->GetValue(USERTAB::U_COMPANY)
                    .startsWith(company));
    }

    // In each row, asked is a part of the expected message, or empty when the import should go
    // through without a question. What is stored is given as company, street, city and e-mail
    // joined by spaces, or left empty when nothing may be imported. A file without e-mails
    // therefore leaves a space at the end.
    void OtherColumnsNeedHeadingsOrAnAnswer_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("asked");  // which value as what, if anything
        QTest::addColumn<QString>("stored");
        // Semicolons take the place of the tabs, and the headings stand in an order of their own
        // and partly in capitals. Each value has to follow its heading, not its place.
        QTest::newRow("known headings")
            << "Straße;PLZ;Ort;FIRMA;E-mail;Kunden-Nr.\r\nHof 7;89073;Ulm;Huber;h@x.de;7"
            << ""
            << "Huber Hof 7 Ulm h@x.de";
        QTest::newRow("of other programs")
            << "KdNr;Kunde;Ansprechpartner;Str.;Stadt;Tel.;Mail\r\n7;Huber;Anna;Hof 7;Ulm;0731;h@x.de"
            << ""
            << "Huber Hof 7 Ulm h@x.de";
        QTest::newRow("Swiss")
            << "N° client;Raison sociale;Adresse;NPA;Localité;Tél.;Courriel\r\n7;Huber;Hof 7;1;Ulm;2;h@x.de"
            << ""
            << "Huber Hof 7 Ulm h@x.de";
        QTest::newRow("French")
            << "Numéro de client;Entreprise;Rue et n°;Lieu;Adresse e-mail\r\n7;Huber;Hof 7;Ulm;h@x.de"
            << ""
            << "Huber Hof 7 Ulm h@x.de";
        QTest::newRow("American")
            << "Account #;Organization;Street Address;Town;Phone No.\r\n7;Huber;Hof 7;Ulm;212"
            << ""
            << "Huber Hof 7 Ulm ";
        // The headings of six languages share one line of data, so in each of them the seven
        // columns have to mean the same things in the same order.
        for (const QString& headings :
             QStringList{"Kundenr.;Firma;Navn;Adresse;Postnr.;By;Tlf.",
                         "Kundnr;Företag;Namn;Gatuadress;Postnr;Postort;Tel",
                         "Klantnr.;Bedrijf;Naam;Adres;Postcode;Plaats;Telefoon",
                         "Codice cliente;Ditta;Nome;Indirizzo;CAP;Città;Telefono",
                         "N° de cliente;Empresa;Nombre;Dirección;C.P.;Población;Teléfono",
                         "Nr klienta;Nazwa firmy;Nazwisko;Ulica;Kod pocztowy;Miasto;Telefon"})
            QTest::newRow(qPrintable(headings)) << headings + "\r\n7;Huber;Anna;Hof 7;89073;Ulm;0731"
                                                << ""
                                                << "Huber Hof 7 Ulm ";
        // The first line names the separator and is neither heading nor data. The line break
        // within quotes belongs to the cell and doesn't end the row; it is stored as carriage
        // return and line feed.
        QTest::newRow("from a spreadsheet")
            << "sep=;\r\nSTRASSE;Ort;Firma;Kd.-Nr.\r\n\"Hof 7\nTor 2\";Ulm;Huber;7"
            << ""
            << "Huber Hof 7\r\nTor 2 Ulm ";
        // An unknown heading leads to a question that names the column to be left out. After a Yes
        // the other columns are imported.
        QTest::newRow("another heading") << "Firma;Filiale;Ort;Straße\r\nHuber;Nord;Ulm;Hof 7"
                                         << "nicht übernommen: Filiale"
                                         << "Huber Hof 7 Ulm ";
        // Without headings the fixed order is assumed, in which the second column is the company.
        // The question shows what this would do here, Hof 7 as Firma, and after a No nothing is
        // stored.
        QTest::newRow("no headings") << "Huber;Hof 7;Ulm"
                                     << "Firma: Hof 7"
                                     << "";
        // There is neither a number nor a company or person, so the address would belong to
        // nobody.
        QTest::newRow("nobody's addresses") << "Straße;Ort\r\nHof 7;Ulm"
                                            << "Überschriften"
                                            << "";
    }
    void OtherColumnsNeedHeadingsOrAnAnswer()
    {
        QFETCH(QString, asked);
        QFETCH(QString, stored);
        QFETCH(QString, text);
        TTestQuotation test;
        test.dbs.EmptyTable(USERTAB);
        test.dbs.EmptyTable(ADDRESS);
        TScriptedPrompts prompts;
        const QString file = test.folder.filePath("Kunden.txt");
        WriteTextToFile(file, WideToCp1252(text));
        // An answer is scripted only where a question is expected: Yes when the row is to be
        // stored afterwards, No when it isn't.
        if (!asked.isEmpty())
            prompts.Answer(stored.isEmpty() ? PromptNo : PromptYes);
        try {
            ImportAddresses(test.dbs, Customer, file);
        } catch (const NqException& error) {
            // Puts an error among the prompts, so that the check below finds it in the same place
            // as a question.
            prompts.Ask(error.Text(), TPromptKind::Error, PromptOk, PromptOk);
        }
        // value(0) gives an empty text when nothing was told, instead of reading beyond the end of
        // the list.
        QVERIFY(prompts.TakeTexts().value(0).contains(asked));
        QCOMPARE(UsersOf(test, Customer).Count(), stored.isEmpty() ? 0 : 1);
        if (!stored.isEmpty()) {
            const TArvRecord user = UsersOf(test, Customer).GetRecord(0);
            const TArvRecord address = AddressesOf(test, user.GetValue(USERTAB::U_ID)).GetRecord(0);
            QCOMPARE(QStringList({user.GetValue(USERTAB::U_COMPANY), address.GetValue(ADDRESS::A_STREET),
                                  address.GetValue(ADDRESS::A_CITY), address.GetValue(ADDRESS::A_EMAIL)})
                         .join(u' '),
                     stored);
        }
    }

    void AnImportTellsWhomItHasLeftAsTheyWere()
    {
        TTestQuotation test;
        TScriptedPrompts prompts;
        const QString file = test.folder.filePath("Kunden.txt");
        // Two customers in three lines: 801 has one address in Ulm and another in Bern.
        const QByteArray text =
            "KdNr;Firma;Rabattgruppe;Ort\n801;Huber;A;Ulm\n801;Huber;A;Bern\n802;Lenz;A;Ulm";
        WriteTextToFile(file, text);
        ImportAddresses(test.dbs, Customer, file);
        QCOMPARE(prompts.TakeTexts().size(), 1);  // the progress
        // The known customers come with another discount group, followed by a new customer. The
        // import keeps the stored group A and reports how many it has left alone. 801 counts once
        // in spite of its two lines, so the number is 2.
        WriteTextToFile(file, QByteArray(text).replace(";A;", ";B;") + "\n803;Nolte;B;Ulm");
        ImportAddresses(test.dbs, Customer, file);
        QVERIFY(prompts.TakeTexts().join(u' ').contains(": 2."));
        QCOMPARE(test.dbs.ReadRecord(USERTAB, {{USERTAB::U_CUSTNO, "801"}})->GetValue(USERTAB::U_DISGROUP),
                 "A");
    }

    // The expected text lists the users in sorted order, each as company/name/street. For a user
    // without an address it ends after the name.
    void PeopleAreImportedWithTheirNames_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("imported");
        // Where there is no company, the contact becomes the user's own name, as for Frieda Lenz.
        // Huber has a company, so Anna isn't taken as the user's name: Huber// stands for an empty
        // name and an empty street.
        QTest::newRow("contacts")
            << "KdNr;Firma;Ansprechpartner;Strasse\n104;;Frieda Lenz;Weg 3\n105;Huber;Anna;"
            << "/Frieda Lenz/Weg 3, Huber//";
        QTest::newRow("contacts alone") << "Ansprechpartner;Strasse\nFrieda Lenz;Weg 3\nUdo Nolte;Weg 4"
                                        << "/Frieda Lenz/Weg 3, /Udo Nolte/Weg 4";
        // First and last name are joined by a space, and so are street and house number. An empty
        // house number leaves no space behind, so the second street is just Weg.
        QTest::newRow("parts") << "Vorname;Nachname;Strasse;Hausnummer\nMia;Nolte;Weg;3\nUdo;Nolte;Weg;"
                               << "/Mia Nolte/Weg 3, /Udo Nolte/Weg";
        QTest::newRow("French") << "Nom de famille;Prénom\nLenz;Zoé"
                                << "/Zoé Lenz";
        // The family name stands first in the French row and last in this one, yet both give Zoé
        // Lenz: the headings decide, not the order of the columns.
        QTest::newRow("Italian") << "Nome;Cognome\nZoé;Lenz"
                                 << "/Zoé Lenz";
        // The whole name is there already, so its parts must not be added to it.
        QTest::newRow("whole and in parts") << "Name;Given Name;Family Name\nMia Nolte;Mia;Nolte"
                                            << "/Mia Nolte";
    }
    void PeopleAreImportedWithTheirNames()
    {
        QFETCH(QString, text);
        TTestQuotation test;
        test.dbs.EmptyTable(USERTAB);
        test.dbs.EmptyTable(ADDRESS);
        // User 104 has a number but no name. The import has to find him by the number and fill in
        // the name, instead of adding a second 104.
        if (text.startsWith("KdNr"))  // an earlier import has left out the names
            test.dbs.InsertRecord(USERTAB, MakeRecord({{USERTAB::U_ID, "1"},
                                                       {USERTAB::U_CUSTNO, "104"},
                                                       {USERTAB::U_TYPE, UserTypeToText(Customer)}}));
        const QString file = test.folder.filePath("Kunden.txt");
        WriteTextToFile(file, WideToCp1252(text));
        // The second pass must recognise the users of the first, even those who have neither a
        // number nor a company.
        for (int pass = 0; pass < 2; ++pass)
            ImportCustomers(test, file);
        QStringList imported;
        for (const TArvRecord& user : UsersOf(test, Customer)) {
            QStringList cells = {user.GetValue(USERTAB::U_COMPANY), user.GetValue(USERTAB::U_NAME)};
            for (const TArvRecord& address : AddressesOf(test, user.GetValue(USERTAB::U_ID)))
                cells += address.GetValue(ADDRESS::A_STREET);
            imported += cells.join(u'/');
        }
        // Sorted, so that the check doesn't depend on the order in which the database returns the
        // users.
        imported.sort();
        QTEST(imported.join(", "), "imported");
    }

    void AnotherImportCompletesUsersAndAddresses()
    {
        TTestQuotation test;
        test.dbs.EmptyTable(USERTAB);
        test.dbs.EmptyTable(ADDRESS);
        const QString file = test.folder.filePath("Kunden.txt");
        // Three files that tell more and more about the same Huber. The first has no number for
        // him, so the second must find him without it. The third brings the discount group, which
        // was empty until then and may be filled in.
        for (const QByteArray& text :
             {"Firma;Ort\nHuber;Ulm", "KdNr;Firma;Ort;Strasse\n7;Huber;Ulm;Hof 7",
              "KdNr;Firma;Rabattgruppe;Ort;Strasse\n7;Huber;B;Ulm;\n7;Huber;B;Ulm;Tor 2"}) {
            WriteTextToFile(file, text);
            ImportCustomers(test, file);
        }
        QStringList streets;
        for (const TArvRecord& address : test.dbs.ReadAllRecords(ADDRESS))
            streets += address.GetValue(ADDRESS::A_STREET);
        streets.sort();
        // Four lines in Ulm leave three addresses: the empty street occurs in two of the files but
        // is stored once.
        QCOMPARE(streets, QStringList({"", "Hof 7", "Tor 2"}));
        QCOMPARE(UsersOf(test, Customer).Count(), 1);
        QCOMPARE(UsersOf(test, Customer).GetRecord(0).GetValue(USERTAB::U_DISGROUP), "B");
    }

    // Whether the user cancels or the database refuses a row, exactly the first 100 of the 120
    // lines must stay stored, and the last message has to say so.
    void AnEndedImportTellsWhatItHasStored_data()
    {
        QTest::addColumn<bool>("isCancelled");
        QTest::newRow("the user cancels") << true;
        QTest::newRow("a row can't be written") << false;
    }
    void AnEndedImportTellsWhatItHasStored()
    {
        QFETCH(bool, isCancelled);
        TTestQuotation test;
        TScriptedPrompts prompts;
        const int customers = UsersOf(test, Customer).Count();
        const int addresses = test.dbs.GetTableRecordCount(ADDRESS);
        const QString file = test.folder.filePath("Adressen.txt");
        QStringList lines;
        // Customers 5000 to 5119, again in 15 columns without headings. Ten tabs stand before Ulm,
        // which makes it the eleventh column, the city.
        for (int i = 0; i < 120; ++i)
            lines += QString("%1\tKunde").arg(5000 + i) + QString(9, u'\t') + "Ulm" + QString(4, u'\t');
        WriteTextToFile(file, WideToCp1252(lines.join("\r\n")));
        // Without a cancel, the trigger makes the import fail on its way: it refuses to insert an
        // address once there are more than 115 users. The users written after the hundredth line
        // have to be taken back then, or the count below would be higher than customers + 100.
        if (isCancelled)
            prompts.CancelProgressAfter(2);
        else
            test.dbs.OpenSqlQuery("create trigger kat.full before insert on ADDRESS "
                                  "when (select count(*) from USERTAB) > 115 "
                                  "begin select raise(abort, 'full'); end");
        try {
            ImportAddresses(test.dbs, Customer, file);
            // A cancelled import returns normally, while a refused row must throw. Getting here
            // without a cancel therefore fails the test.
            QVERIFY(isCancelled);
        } catch (const NqException& error) {
            // Told through the same prompts, so the last text can be checked in one way for both
            // endings.
            prompts.Tell(error.Text(), TPromptKind::Error);
        }
        QVERIFY(prompts.TakeTexts().last().contains("100 von 120"));
        QCOMPARE(UsersOf(test, Customer).Count(), customers + 100);

        // Ends the cancelling, and the trigger is dropped as well, so that the next import can run
        // to its end.
        prompts.CancelProgressAfter(-1);
        if (!isCancelled)
            test.dbs.OpenSqlQuery("drop trigger kat.full");
        // The same file again: the 100 stored customers are left as they were, and the missing 20
        // are added with one address each.
        ImportAddresses(test.dbs, Customer, file);
        QVERIFY(prompts.TakeTexts().last().contains(": 100."));
        QCOMPARE(UsersOf(test, Customer).Count(), customers + 120);
        QCOMPARE(test.dbs.GetTableRecordCount(ADDRESS), addresses + 120);
    }

    void RecipientsBecomeSuppliersOnce()
    {
        TTestQuotation test;
        TBestAdressRecords recipients;
        // The test database begins with two suppliers, and this recipient makes the third.
        recipients.Put({.KndID = "7", .Name = "Hersteller", .Name2 = "Verkauf", .City = "Ulm"});
        ImportSuppliers(test.dbs, recipients, "07");
        QCOMPARE(UsersOf(test, Supplier).Count(), 3);
        // The same company and person in another town, this time without a number. This has to
        // become a second address of the known supplier, so only Lager adds a user and the count
        // goes from 3 to 4.
        recipients.Put({.Name = "Hersteller", .Name2 = "Verkauf", .City = "Bern"});
        recipients.Put({.Name = "Lager", .City = "Ulm"});
        ImportSuppliers(test.dbs, recipients, "08");
        QCOMPARE(UsersOf(test, Supplier).Count(), 4);
        const auto maker = test.dbs.ReadRecord(USERTAB, {{USERTAB::U_COMPANY, "Hersteller"}});
        QCOMPARE(maker->GetValue(USERTAB::U_CUSTNO), "7");
        TArvRecords addresses = AddressesOf(test, maker->GetValue(USERTAB::U_ID));
        // Sorted by city, Bern comes first. It has the 08 of the second import, while Ulm was
        // recognised and keeps the 07 of the first.
        addresses.Sort({ADDRESS::A_CITY});
        QCOMPARE(addresses.Count(), 2);
        QCOMPARE(addresses.GetRecord(0).GetValue(ADDRESS::A_ADRESSID), "08");
        QCOMPARE(addresses.GetRecord(1).GetValue(ADDRESS::A_ADRESSID), "07");
        QCOMPARE(addresses.GetRecord(1).GetValue(ADDRESS::A_NAME), "Verkauf");
    }

    void TheDialogBeginsWithTheChosenUser()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        for (const QString& customer : test.quotation->customers) {
            QString selected;
            // Scripted before the call, because EditAddresses comes back only after the dialog is
            // closed. The selection is read before anything else is done there, so it is the one
            // the dialog opened with.
            test.windows.Answer([&](QWidget& dialog) {
                selected = dialog.findChild<TFormUserGrid*>()->GetSelectedUserId();
                Click(dialog, "btnClose");
            });
            EditAddresses(test.page->Page(), Customer, customer);
            QCOMPARE(selected, customer);
        }
    }

    void AddressesFollowTheSelectedUser()
    {
        TTestQuotationPage test;
        const auto page = ShowSuppliers(test);
        auto& users = *page->findChild<TFormUserGrid*>();
        auto& addresses = *page->findChild<TFormAddressGrid*>();
        const auto shown = [](const TArvGridForm& form) { return form.GetRecordGrid().RowCount(); };
        QVERIFY(!ControlOf<QPushButton>(users, "btnImport").isVisible());
        // Two suppliers are listed, but only the one address of the selected supplier.
        QCOMPARE(shown(users), 2);
        QCOMPARE(shown(addresses), 1);

        // Returns an answer that fills in one field and presses OK. The inner lambda captures
        // copies, because it runs long after this call has ended.
        const auto fill = [](const QString& field, const QString& text) {
            return [=](QWidget& dialog) {
                ControlOf<QLineEdit>(dialog, field).setText(text);
                Click(dialog, "btnOk");
            };
        };
        // OK on the empty form brings up a message, so the button for that message is scripted
        // first. The dialog has to stay open and then takes the company in a second try.
        test.windows.Answer([&](QWidget& dialog) {
            test.windows.Press(ModalOk);
            Click(dialog, "btnOk");
            QVERIFY(dialog.isVisible());  // nobody could recognise him
            fill(USERTAB::U_COMPANY, "Neuwerk")(dialog);
        });
        Click(users, "btnNewContact");
        Settle();
        // The new user is selected at once. He has no address yet, so the other grid is empty, and
        // the address added next becomes his.
        QCOMPARE(shown(users), 3);
        QCOMPARE(shown(addresses), 0);
        test.windows.Answer(fill(ADDRESS::A_CITY, "Ulm"));
        Click(addresses, "btnNewContact");
        Settle();
        QCOMPARE(shown(addresses), 1);
        const QString added = users.GetSelectedUserId();
        QCOMPARE(AddressesOf(*test.quotation, added).GetRecord(0).GetValue(ADDRESS::A_CITY), "Ulm");

        // The focus starts on the button, so the check below can see it move to the grid. There
        // Return opens the user who is selected now, without another click.
        ControlOf<QPushButton>(users, "btnDeleteContact").setFocus();
        Click(users, "btnDeleteContact");
        Settle();
        QCOMPARE(shown(users), 2);
        TNqStringGrid& grid = users.GetRecordGrid().Grid();
        QCOMPARE(users.window()->focusWidget(), &grid);
        test.windows.Answer(fill(USERTAB::U_NAME, "Anna"));
        QTest::keyClick(&grid, Qt::Key_Return);
        Settle();
        QCOMPARE(users.GetSelectedRecord()->GetValue(USERTAB::U_NAME), "Anna");
        // His address has to be deleted along with him.
        QCOMPARE(AddressesOf(*test.quotation, added).Count(), 0);
        QVERIFY(!users.GetSelectedUserId().isEmpty());  // the one beside him
        QCOMPARE(shown(addresses), 1);

        // Removes the suppliers without using the form's buttons. The grids have to notice, and
        // with nobody selected no address can be added and no user edited.
        test.page->GetQuotationDbs().DeleteRecords(USERTAB, {{USERTAB::U_TYPE, UserTypeToText(Supplier)}});
        Settle();
        QCOMPARE(shown(addresses), 0);
        QVERIFY(!ControlOf<QPushButton>(addresses, "btnNewContact").isEnabled());
        QVERIFY(!ControlOf<QPushButton>(users, "btnEditContact").isEnabled());
    }

    void AnAddressWithoutANameCanBeRecognised()
    {
        TTestQuotationPage test;
        const auto page = ShowSuppliers(test);
        // Empties name and contact in the address of each supplier, so that the street has to tell
        // which address it is.
        TArvRecord unnamed;
        for (const QString& field : {ADDRESS::A_NAME, ADDRESS::A_CONTACT})
            unnamed.SetValue(field, {});
        unnamed.SetValue(ADDRESS::A_STREET, "Hof 7");
        for (const TArvRecord& user : UsersOf(*test.quotation, Supplier))
            test.quotation->dbs.UpdateRecord(ADDRESS, {{ADDRESS::A_UID, user.GetValue(USERTAB::U_ID)}},
                                             unnamed);
        // Selects the other supplier, so the address grid has to load and show a new row.
        page->findChild<TFormUserGrid*>()->GetRecordGrid().SetCurrentRow(1);
        Settle();
        auto& addresses = *page->findChild<TFormAddressGrid*>();
        TNqStringGrid& grid = addresses.GetRecordGrid().Grid();
        const int street = 5;
        // Guards the fixed index: if the columns change their order, this fails before the wrong
        // cell is looked at. The next check wants the whole cell within the visible part of the
        // grid.
        QCOMPARE(grid.Columns()[street].caption, ADDRESS::A_STREET);
        QVERIFY(grid.viewport()->rect().contains(grid.visualRect(grid.model()->index(0, street))));
        QVERIFY(ControlOf<QPushButton>(addresses, "btnEditContact").isEnabled());
    }

    void UsersStandInTheOrderOfTheirCompanies()
    {
        TTestQuotationPage test;
        test.OpenBaskets();
        test.quotation->dbs.EmptyTable(USERTAB);
        // The IDs and the order of insertion both differ from the alphabet, so neither can pass
        // for the right order. Abel, Maier and Zander have the IDs 2, 3 and 1.
        for (const auto& [id, company] :
             {std::pair<QString, QString>("1", "Zander"), {"2", "Abel"}, {"3", "Maier"}})
            test.quotation->dbs.InsertRecord(USERTAB,
                                             MakeRecord({{USERTAB::U_ID, id},
                                                         {USERTAB::U_COMPANY, company},
                                                         {USERTAB::U_TYPE, UserTypeToText(Supplier)}}));
        TFormAddresses page(test.page->Page());
        page.SetUserType(Supplier);
        page.show();
        Settle();
        auto& users = *page.findChild<TFormUserGrid*>();
        QStringList ids;
        for (int row = 0; row < users.GetRecordGrid().RowCount(); ++row) {
            users.GetRecordGrid().SetCurrentRow(row);
            ids += users.GetSelectedUserId();
        }
        QCOMPARE(ids, QStringList({"2", "3", "1"}));
    }

    void TheListChoosesTheRowUnderTheMouse()
    {
        TColumnBox box({"!!Name"});
        // Enough rows that the list can't show them all and has something to scroll.
        for (int i = 0; i < 30; ++i)
            box.AddRow(QString::number(i), {QString::number(i)});
        box.show();
        box.showPopup();
        QVERIFY(QTest::qWaitForWindowExposed(box.view()->window()));
        auto& list = *static_cast<QTreeView*>(box.view());
        list.window()->resize(list.window()->width(), list.window()->height() - 5);  // cuts the last row
        QWidget& rows = *list.viewport();
        // Two pixels above the lower edge, within the row that is only partly visible.
        const QPoint last(rows.width() / 2, rows.height() - 2);
        const int wanted = list.indexAt(last).row();
        // Moving onto the cut row must not scroll the list. Otherwise another row would lie under
        // the same point, and the click would choose that one.
        QTest::mouseMove(&rows, last - QPoint(0, 3));
        QTest::mouseMove(&rows, last);
        QCOMPARE(list.indexAt(last).row(), wanted);
        QTest::mouseClick(&rows, Qt::LeftButton, {}, last);
        // The choice may arrive only after further events, so the check waits for it.
        QTRY_COMPARE(box.currentIndex(), wanted);
    }

    void NamesThatBeginWithTheTextAreFoundFirst()
    {
        TColumnBox box({"!!Name"});
        // Agrar Hill is first in the list but only contains Hill, while Hill Farm begins with it.
        // So Hill has to find row 1 and not row 0.
        for (const QString& name : QStringList{"Agrar Hill", "Hill Farm", "Pump"})
            box.AddRow(name, {name});
        box.setCurrentIndex(-1);
        box.show();
        for (const auto& [typed, found] : {std::pair<QString, int>("Pump", 2), {"Hill", 1}}) {
            box.showPopup();  // which begins the search anew
            QVERIFY(QTest::qWaitForWindowActive(box.view()->window()));
            QTest::keyClicks(box.view(), typed);
            QTest::keyClick(box.view(), Qt::Key_Return);
            QCOMPARE(box.currentIndex(), found);
        }
        for (const auto& [typed, found] :
             {std::pair<QString, int>("Hill", 1), {"h", 1}, {"h", 0}}) {  // into the closed box
            // Waits until the letters typed before no longer belong to the search, so that h
            // begins a new one and isn't added to Hill. The same h once more goes on from row 1 to
            // row 0, which has the letter only further inside.
            QTest::qWait(QApplication::keyboardInputInterval() + 10);
            QTest::keyClicks(&box, typed);
            QCOMPARE(box.currentIndex(), found);
        }
    }

    void AnotherViewerMovesNoSelection()
    {
        TTestQuotationPage test;
        const auto page = ShowSuppliers(test);
        auto& users = *page->findChild<TFormUserGrid*>();
        TFormArvRecordGrid& addresses = page->findChild<TFormAddressGrid*>()->GetRecordGrid();
        users.GetRecordGrid().SetCurrentRow(1);
        Settle();
        addresses.SetCurrentRow(0);
        // Remembers the ID and not the row, since a new company can be sorted in above this one.
        const QString chosen = users.GetSelectedUserId();

        // The test's own access to the data plays the other viewer. What it changes hasn't passed
        // through the page.
        TArvDbs& other = test.quotation->dbs;
        const QString added = test.quotation->AddUser(Supplier, "Neuwerk");
        // The page learns of the change by itself, though not at once, so the check waits for the
        // third row.
        QTRY_COMPARE(users.GetRecordGrid().RowCount(), 3);
        Settle();
        QCOMPARE(users.GetSelectedUserId(), chosen);
        QCOMPARE(addresses.GetCurrentRow(), 0);

        const int addressCount = other.GetTableRecordCount(ADDRESS);
        // The user disappears while the dialog for his new address is open. OK must then bring a
        // message and leave the dialog open, so the test closes it itself and the number of
        // addresses stays the same.
        test.windows.Answer([&](QWidget& dialog) {  // an address of nobody could never be found
            other.DeleteRecords(USERTAB, {{USERTAB::U_ID, chosen}});
            ControlOf<QLineEdit>(dialog, ADDRESS::A_CITY).setText("Ulm");
            test.windows.Press(ModalOk);
            Click(dialog, "btnOk");
            QVERIFY(dialog.isVisible());
            dialog.close();
        });
        Click(*page->findChild<TFormAddressGrid*>(), "btnNewContact");
        QCOMPARE(other.GetTableRecordCount(ADDRESS), addressCount);
        QTRY_COMPARE(users.GetRecordGrid().RowCount(), 2);
        // Unlike after the delete button, no neighbour is selected in his place, and the next
        // change by the other viewer must not select one either.
        QCOMPARE(users.GetSelectedUserId(), "");
        other.DeleteRecords(USERTAB, {{USERTAB::U_ID, added}});
        QTRY_COMPARE(users.GetRecordGrid().RowCount(), 1);
        QCOMPARE(users.GetSelectedUserId(), "");
    }
};

ORVANE_TEST(TAddressesTest)
#include "addresses_test.moc"
