/*
 * Drives the settings window and its single pages as a user would, then checks what has reached
 * the configuration of the quotation system. init() builds a fresh TTestQuotationPage per test,
 * whose page and configuration are reached by Page() and Stored(). A test first writes what the
 * page is to find, then builds the page or window and acts on child widgets by their object names.
 * Answers to message boxes are queued in m_test->windows before the action that opens them,
 * because such a box blocks. Several tests read the file back with a second TOrderArvConfig, as
 * another viewer would.
 */
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "quotation/pricing/discounts.h"
#include "quotation/pricing/selection_lists.h"
#include "quotation/settings/charges_page.h"
#include "quotation/settings/currency_table.h"
#include "quotation/settings/discount_page.h"
#include "quotation/settings/export_page.h"
#include "quotation/settings/misc_page.h"
#include "quotation/settings/settings_window.h"
#include "quotation/test_quotation_page.h"
#include "support/full_disk.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QPushButton>
#include <QTabWidget>

class TSettingsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TTestQuotationPage> m_test;

    // Fetched at each call instead of kept, because TTestQuotationPage::Open() replaces the page
    // object and a kept reference could outlive it.
    TArvForm& Page() const { return m_test->page->Page(); }
    TArvConfig& Stored() const { return Page().GetQuotationConfig(); }

    // Also leaves the page shown before, which is what makes the window store it. index is the row
    // in the list, counted from 0. Settle() handles the posted events before the caller looks at
    // the new page.
    static void ShowPage(const TFormSettings& window, int index)
    {
        ControlOf<TNqStringGrid>(window, "Pages").SelectRow(index);
        Settle();
    }

private slots:
    void init()
    {
        m_test = std::make_unique<TTestQuotationPage>();
        m_test->OpenBaskets();
    }
    // Without this, init() would build the next TTestQuotationPage while the last one still
    // exists, as an assignment drops the old object only after the new one is made.
    void cleanup() { m_test.reset(); }

    void TabLeadsFromAPageBackToTheListOfPages()
    {
        TFormSettings window(Page());
        window.show();
        // Key events go to QApplication::focusWidget(), which is null as long as no window of the
        // program is active.
        QVERIFY(QTest::qWaitForWindowActive(&window));
        const auto& pages = ControlOf<TNqStringGrid>(window, "Pages");
        ControlOf<QPushButton>(window, "btnNewContact").setFocus();
        // At most 20 presses, so that a Tab that stays inside the page ends in a failed check and
        // not in an endless loop.
        for (int key = 0; key < 20 && !pages.hasFocus(); ++key)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        QVERIFY(pages.hasFocus());
    }

    // Amounts follow the factor. The 45 of the quote were set at 1.5, so they are 30 in the base
    // currency and 90 at 3. Defaults are stored in the base currency: the 10 for Verpackung become
    // 30.
    void ChargesFollowTheCurrencyOfTheQuote()
    {
        TAdditionalCharges defaults;
        defaults.AddCharge("Verpackung", 10, 19);
        defaults.AddCharge("Fracht", 20, 0);
        defaults.SaveToConfig(Stored(), keys::DefaultCharges);
        TFormAdditionalCharges page(Page());
        page.SetConversionFactor(1.5);
        TAdditionalCharges ofQuote;
        ofQuote.AddCharge("Fracht", 45, 8);
        page.SetCharges(ofQuote);
        page.SetConversionFactor(3);
        // The second press must add nothing. Already the first one skips Fracht, which the quote
        // has at 90, so that its default of 20 * 3 = 60 doesn't replace it and the count stays at
        // 2.
        for (int pass = 0; pass < 2; ++pass)
            Click(page, "btnDefault");
        const TAdditionalCharges& charges = page.GetCharges();
        QCOMPARE(charges.Count(), 2);
        QCOMPARE(charges.GetItem(0).amount, 90.0);
        QCOMPARE(charges.GetItem(1).amount, 30.0);
        // A factor of 0 is taken as 1: the 90 at factor 3 become 30, not 0.
        page.SetConversionFactor(0);  // as an order without a factor has it
        QCOMPARE(charges.GetItem(0).amount, 30.0);
    }

    // A charge either has the tax of the country and follows it, or has one of its own. Verpackung
    // with 19 follows, as does a new charge, while Versicherung with 0 stays untaxed.
    void ChargesHaveTheTaxOfTheChosenCountry()
    {
        TAdditionalCharges defaults;
        defaults.AddCharge("Verpackung", 10, 19);
        defaults.AddCharge("Versicherung", 5, 0);
        defaults.SaveToConfig(Stored(), keys::DefaultCharges);
        TFormAdditionalCharges page(Page());
        page.show();
        const auto taxesIn = [&](double country) {
            page.SetCurrency("EUR", country);
            QList<double> taxes;
            for (int i = 0; i < page.GetCharges().Count(); ++i)
                taxes += page.GetCharges().GetItem(i).tax;
            return taxes;
        };
        QCOMPARE(taxesIn(8.1), QList<double>());
        Click(page, "btnDefault");
        Click(page, "btnNew");
        QCOMPARE(taxesIn(8.1), QList({8.1, 0.0, 8.1}));
        page.SetCharges(TAdditionalCharges(page.GetCharges()));  // as when the quote is opened again
        // With a rate of 0 the three charges look alike. The next line shows that those following
        // the country are still told from the untaxed one: they go to 19, it stays at 0. Comparing
        // rates alone could not do that.
        QCOMPARE(taxesIn(0), QList({0.0, 0.0, 0.0}));
        QCOMPARE(taxesIn(19), QList({19.0, 0.0, 19.0}));
        // Row 2, column 2 is the tax of the new charge. Once typed, 7 stays when the country
        // changes to 8.1.
        EnterInCell(ControlOf<TNqStringGrid>(page), 2, 2, "7");
        QCOMPARE(taxesIn(8.1), QList({8.1, 0.0, 7.0}));
    }

    void ATypedTaxStaysWhenTheCountryIsChosenLater()
    {
        // The page gets no country here, as SetCurrency() isn't called, so whether the typed 19 is
        // that of the country is settled later, when MarkTaxOfCountry() gets a rate.
        TFormAdditionalCharges page(Page());
        page.LoadSettings();
        page.show();
        for (const auto& [row, typed] : {std::pair(0, QString("0")), {1, "19"}}) {
            Click(page, "btnNew");
            EnterInCell(ControlOf<TNqStringGrid>(page), row, 2, typed);
        }
        page.WriteSettings();
        TAdditionalCharges stored;
        stored.LoadFromConfig(Stored(), keys::DefaultCharges);
        // In the first pass 19 is marked as the tax of the country. In the second the charge still
        // has 19 when 25 is marked, so it gets to 25 by a mark that it already had. The typed 0 is
        // kept in both.
        for (const double tax : {19.0, 25.0}) {
            stored.MarkTaxOfCountry(tax);
            stored.SetTaxOfCountry(tax);
            QCOMPARE(stored.GetItem(0).tax, 0.0);
            QCOMPARE(stored.GetItem(1).tax, tax);
        }
    }

    void ChargesAreEnteredByKeyboard()
    {
        TFormAdditionalCharges page(Page());
        page.LoadSettings();
        page.resize(800, 400);
        page.show();
        QVERIFY(QTest::qWaitForWindowActive(&page));
        Click(page, "btnNew");
        // The focus widget is asked for anew at each key, since opening an editor or moving on to
        // the next cell by Return can change it.
        const auto type = [](const QString& text) {
            for (const QChar character : text)
                QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        };
        type("Kran");
        type('-' + QLocale().toString(1250));  // with its mark between thousands
        type("19");
        const auto sum = [&](const QString& name) { return ControlOf<QLineEdit>(page, name).text(); };
        // The expected text has no mark between thousands, unlike the typed one. With a German
        // locale -1.250 is typed and -1250,00 shown, and the sum with 19 % is -1487,50.
        const auto text = [](double number) {
            return QString::number(number, 'f', 2).replace(u'.', QLocale().decimalPoint());
        };
        QCOMPARE(sum("edtTaxable"), text(-1250));
        QCOMPARE(sum("edtSum"), text(-1250 * 1.19));
        Click(page, "btnNew");
        // WriteSettings() must take the text of an editor that is still open. Nothing has ended
        // the editing at this point, and yet the stored charge is called f.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F);  // and is still in the cell
        page.WriteSettings();
        TAdditionalCharges stored;
        stored.LoadFromConfig(Stored(), keys::DefaultCharges);
        QCOMPARE(stored.Count(), 2);
        QCOMPARE(stored.GetItem(0).description, "Kran");
        QCOMPARE(stored.GetItem(1).description, "f");
        QCOMPARE(stored.GetItem(1).hasTaxOfCountry, true);  // also of a country that is chosen later
        Settle();
        Click(page, "btnDelete");
        QCOMPARE(page.GetCharges().Count(), 1);
    }

    // Closing the window stores the pages that were opened and leaves the keys of the others
    // alone. The key for orders tells the two cases apart: P_OLD isn't among the price fields that
    // the fixture sets up, so it stays after the first window and is gone after the second.
    void OnlyPagesThatWereShownAreStored()
    {
        const QString& quoteField = keys::KeysOf(TOrderMode::Quote).priceField.key;
        const QString& orderField = keys::KeysOf(TOrderMode::Order).priceField.key;
        Stored().WriteString(orderField, "PREISE.P_OLD");
        {
            TFormSettings window(Page());
            window.show();
            Settle();
            window.close();
            QVERIFY(!Stored().KeyExists(keys::ExportType.key) && Stored().KeyExists(orderField));
        }
        TFormSettings window(Page());
        window.show();
        for (int page = 8; page >= 4; --page)
            ShowPage(window, page);
        // Typed as 7 and stored as 07, so the id is filled up to two digits.
        ControlOf<QLineEdit>(window, "ed_DelAddr").setText("7");
        ControlOf<QComboBox>(window, "cbxPriceFieldQuote").setCurrentIndex(0);
        window.close();
        QCOMPARE(Stored().Read(keys::DeliveryAddressId), "07");
        QCOMPARE(Stored().Read(keys::ExportType), 2);
        QCOMPARE(Stored().ReadString(quoteField), "PREISE.P_PREIS");
        QVERIFY(!Stored().KeyExists(orderField));
    }

    // Two viewers work on one file. The window has loaded its page before the other one writes, so
    // it may store just what its user changed, or it would put old values back.
    void WhatAnotherViewerHasStoredMeanwhileStays()
    {
        // Bytes are compared instead of single values, to notice changes to keys that the test
        // doesn't name.
        const auto content = [this] {
            QFile file(Stored().GetProjectFileName());
            return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        };
        for (int page = 3; page < 9; ++page) {
            TFormSettings window(Page());
            window.show();
            ShowPage(window, page);
            {
                // The scope ends the other viewer before the file is read. Most of its values
                // depend on page, so that each pass changes the file again and stale values of the
                // window would show.
                TOrderArvConfig other;
                other.OpenProjectFile(Stored().GetProjectFileName());
                TLandCodeRecs countries;
                countries.LoadFromConfig(other, keys::QuotationDealerCountries);
                countries.GetItem(1)->rate += 1;
                countries.SaveToConfig(other, keys::QuotationDealerCountries);
                TAdditionalCharges charges;
                charges.AddCharge("Fracht", page, 0);
                charges.SaveToConfig(other, keys::DefaultCharges);
                TRabattsatzRecs discounts;
                discounts.AddRate("WEAR", "A", -page, 0);
                discounts.SaveToConfig(other, keys::KeysOf(TOrderMode::Quote).discounts);
                TLookupFields lists = ReadLookupFields(m_test->config, other);
                lists.GetItem(0).Delete(0);
                lists.SaveToConfig(other, keys::LookupFields);
                other.Write(keys::ExportType, page % 2);
                other.Write(keys::DealerLogo, QString::number(page) + ".png");
                other.Write(keys::AccountCode, "1");
                other.Write(keys::DeliveryAddressId, "05");
            }
            const QByteArray before = content();
            // On page 4 the account code alone may differ: the file has >s1< from the other viewer
            // and >s2< afterwards. The copy of before is needed because replace() works in place.
            const bool isChanged = page == 4;
            if (isChanged)
                ControlOf<QLineEdit>(window, "ed_Account").setText("2");
            window.close();
            QCOMPARE(content(), isChanged ? QByteArray(before).replace(">s1<", ">s2<") : before);
        }
    }

    void APageShowsWhatWasChangedOnOthers()
    {
        TFormSettings window(Page());
        window.show();
        // Page 3 is opened before the tax changes on page 4, so at its second showing it can't go
        // by what it read the first time.
        for (const int page : {3, 4})
            ShowPage(window, page);
        ControlOf<QTabWidget>(window, "ElPageControl1").setCurrentIndex(2);
        // The window has several such tables, and the cell is to be edited in the one on the open
        // tab. Column 7 of the first row becomes the tax that a new charge gets.
        for (const auto* table : window.findChildren<TFormPreiseConfig*>())
            if (table->isVisible())
                EnterInCell(ControlOf<TNqStringGrid>(*table), 0, 7, "7");
        ShowPage(window, 3);
        auto& charges = *window.findChild<TFormAdditionalCharges*>();
        Click(charges, "btnNew");
        QCOMPARE(charges.GetCharges().GetItem(0).tax, 7.0);
    }

    // Two groups change names, and the quote that the page shows can still be changed.
    void CustomersAndOpenQuotesFollowARenamedGroup()
    {
        TRabattsatzRecs discounts;
        for (const QString& group : QStringList{"A", "B", "C"})
            discounts.AddRate("WEAR", group, -10, 0);
        discounts.SaveToConfig(Stored(), keys::KeysOf(TOrderMode::Quote).discounts);
        const QString& ofOrders = keys::KeysOf(TOrderMode::Order).discounts;
        // The same object goes on to the orders: A is now at -3, while B and C keep -10. The
        // different percentages show later whose rate a name has got.
        discounts.AddRate("WEAR", "A", -3, 0);
        discounts.SaveToConfig(m_test->config, ofOrders);
        TTestQuotation& quotation = *m_test->quotation;
        const auto isOf = [](const QString& group) {
            return [group](TOrder& order) { order.SetDetail(order_details::DiscountGroup, group); };
        };
        const QStringList quotes = {quotation.AddBasket(isOf("A")), quotation.AddBasket(isOf("B")),
                                    quotation.AddBasket(isOf("C")), quotation.AddBasket([&](TOrder& order) {
                                        isOf("A")(order);
                                        order.MakeQuoteFinal();
                                    })};
        // Written with a small letter and a blank, the name must still count as group A and be
        // renamed with it.
        TArvRecord group;
        group.SetValue(USERTAB::U_DISGROUP, "a ");  // typed
        quotation.dbs.UpdateRecord(USERTAB, {{USERTAB::U_ID, quotation.customers[0]}}, group);
        // The baskets were added behind the page, so it is opened anew. It then shows the first
        // quote, which the renaming changes in the database under it.
        m_test->Open();
        m_test->Select(quotes[0]);

        TFormSettings window(Page());
        window.show();
        ShowPage(window, 5);
        const auto& page = *window.findChild<TFormConfigRabatt*>();
        auto& grid = ControlOf<TNqStringGrid>(page);
        // A and B swap names in three steps, with X in between so that they don't share one: A
        // becomes X, B becomes A, X becomes B. Columns 2 and 3 are the first two groups.
        for (const auto& [column, name] :
             std::vector<std::pair<int, QString>>{{2, "X"}, {3, "A"}, {2, "B"}}) {
            grid.setCurrentIndex(grid.model()->index(0, column));
            m_test->windows.Type(name);
            Click(page, "btnRename");
        }
        window.close();
        Settle();

        QStringList groups;
        for (const QString& quote : quotes)
            groups += m_test->Stored(quote)->GetDetail(order_details::DiscountGroup);
        // The closed quote keeps A, the name it was closed with. Its copy is open again and
        // therefore gets B.
        QCOMPARE(groups, QStringList({"B", "A", "C", "A"}));
        const QString copy = m_test->Stored(quotes[3])->CreateCopy(quotation.dbs);
        QCOMPARE(m_test->Stored(copy)->GetDetail(order_details::DiscountGroup), "B");
        const auto customer = quotation.dbs.ReadRecord(USERTAB, {{USERTAB::U_ID, quotation.customers[0]}});
        QCOMPARE(customer->GetValue(USERTAB::U_DISGROUP), "B");
        discounts.LoadFromConfig(Stored(), ofOrders);
        // The rates went with the names: the -10 of the former B is at A, and the -3 of the former
        // A at B.
        QCOMPARE(discounts.FindRate("WEAR", "A")->Percent, -10.0);
        QCOMPARE(discounts.FindRate("WEAR", "B")->Percent, -3.0);

        // The page had loaded this quote before the renaming stored it anew. Deleting one of its
        // two items must still succeed and not be refused as a conflict.
        ControlOf<TNqStringGrid>(m_test->Items(), "GridBestelliste").SelectRow(0);
        Click(m_test->Items(), "btnDeleteItem");
        QCOMPARE(m_test->Stored(quotes[0])->Basket.Count(), 1);
    }

    void ANewDefaultLeadsToTheCurrenciesOfQuotes()
    {
        TLandCodeRecs countries;
        countries.LoadFromConfig(Stored(), keys::QuotationDealerCountries);  // Germany and Switzerland
        countries.SaveToConfig(Stored(), keys::QuotationCountries);
        TFormSettings window(Page());
        window.ShowBaseCurrencies();
        window.show();
        // Sorted by Kind, so that the indexes 0 and 1 mean certain tables whatever order the
        // window creates them in.
        QList<TFormPreiseConfig*> tables = window.findChildren<TFormPreiseConfig*>();
        std::ranges::sort(tables, {}, &TFormPreiseConfig::Kind);
        QVERIFY(tables[0]->isVisible());
        ControlOf<TNqStringGrid>(*tables[0], "GridPreise").SelectRow(1);
        Settle();
        // Two windows follow the click on btnDefault and are answered in the order queued: a
        // question with Yes, then a notice with OK.
        for (const int answer : {ModalYes, ModalOk})  // the catalogue has no prices in francs
            m_test->windows.Press(answer);
        Click(*tables[0], "btnDefault");
        QVERIFY(tables[1]->isVisible());
        QCOMPARE(tables[1]->GetDefaultCountry(), "CH");
        QCOMPARE(Stored().Read(keys::QuotationCurrency), "CHF");
    }

    // Leaving a page stores it. When that fails, the window goes back to the page, row 4 again
    // after 3 was chosen, and refuses to close, so the typed 4711 isn't lost. Once there is space
    // again, closing stores it.
    void AFullDiskLosesNoSettings()
    {
        TFormSettings window(Page());
        window.show();
        ShowPage(window, 4);
        ControlOf<QLineEdit>(window, "ed_Account").setText("4711");
        // Held by pointer so that the shortage can end in the middle of the test, by disk.reset().
        auto disk = std::make_unique<TFullDisk>(16);
        m_test->windows.Press(ModalOk);
        ShowPage(window, 3);
        QCOMPARE(ControlOf<TNqStringGrid>(window, "Pages").GetSelectedRow(), 4);
        m_test->windows.Press(ModalOk);
        QVERIFY(!window.close());
        disk.reset();
        QVERIFY(window.close());
        m_test->windows.TakeTexts();
        TOrderArvConfig other;
        other.OpenProjectFile(Stored().GetProjectFileName());
        QCOMPARE(other.Read(keys::AccountCode), "4711");
    }

    void TheEditorGetsTheTemplateAsOneArgument()
    {
        Stored().Write(keys::HtmlEditor, "/gone/editor");  // a colleague's
        TFormExportConfig page(Page());
        page.LoadSettings();
        // The stored editor doesn't exist on this computer, so the page offers its default one.
        QCOMPARE(ControlOf<QLineEdit>(page, "FNE_Notepad").text(), page.GetDefaultEditor());
        QVERIFY(!ControlOf<QPushButton>(page, "btn_Quote").isEnabled());  // there is only the folder
        // The blank in the name is the point: split there, the path would arrive as two arguments
        // and the script would write 2 instead of 1.
        const QString file = page.GetHtmlFolder() + "/mein Angebot.html";
        const QString editor = m_test->folder.filePath("editor");
        const QString result = m_test->folder.filePath("result");
        WriteTextToFile(file, "<html>");
        WriteTextToFile(editor, ("#!/bin/sh\nprintf '%s|%s' $# \"$1\" >'" + result + "'\n").toUtf8());
        // A file just written can't be run, and the shell also needs the right to read the script.
        QFile::setPermissions(editor, QFile::ReadOwner | QFile::ExeOwner);
        ControlOf<QLineEdit>(page, "FNE_Notepad").setText(editor);
        ControlOf<QLineEdit>(page, "FNE_Quote").setText(file);
        Click(page, "btn_Quote");
        // The editor runs as a process of its own, so its result may not be there yet. An empty
        // string stands for that, and QTRY_COMPARE asks again until its time is up.
        const auto written = [&result] {
            QFile stored(result);
            return stored.open(QIODevice::ReadOnly) ? QString::fromUtf8(stored.readAll()) : QString();
        };
        QTRY_COMPARE(written(), "1|" + ToDiskPath(file));
    }

    // Those who share the settings don't have each other's folders.
    void ChosenFilesAreCopiedBesideTheSettings()
    {
        // home is the folder of one user, shared that of the settings. The latter already has a
        // different logo.png, so the copy must take another name, logo_1.png, instead of
        // overwriting it. angebot.htm finds its name free.
        const QTemporaryDir home;
        const QDir shared(QFileInfo(Stored().GetProjectFileName()).path());
        WriteTextToFile(home.filePath("logo.png"), "hers");
        WriteTextToFile(home.filePath("angebot.htm"), "<p>");
        WriteTextToFile(shared.filePath("logo.png"), "another");
        Stored().Write(keys::OrderTemplate, "/gone/bestellung.htm");
        TFormSettings window(Page());
        window.show();
        ShowPage(window, 7);
        ControlOf<QLineEdit>(window, "FNE_Quote").setText(home.filePath("angebot.htm"));
        // One notice for each copied file, shown when its page is left. The missing order template
        // causes none, and its path stays as it was.
        m_test->windows.Press(ModalOk);
        ShowPage(window, 8);
        auto& logo = ControlOf<QLineEdit>(window, "edtLogoFile");
        logo.setText(home.filePath("logo.png"));
        m_test->windows.Press(ModalOk);
        ShowPage(window, 0);
        ShowPage(window, 8);
        QCOMPARE(logo.text(), shared.filePath("logo_1.png"));
        window.close();

        QCOMPARE(m_test->windows.TakeTexts().size(), 2);
        // The stored names have no folder, while the page showed the full path in the shared
        // folder.
        QCOMPARE(Stored().ReadString(keys::DealerLogo.key), "logo_1.png");
        QCOMPARE(Stored().ReadString(keys::QuoteTemplate.key), "angebot.htm");
        QCOMPARE(Stored().Read(keys::OrderTemplate), "/gone/bestellung.htm");
        QVERIFY(HaveSameBytes(shared.filePath("logo_1.png"), home.filePath("logo.png")));
        QVERIFY(HaveSameBytes(shared.filePath("angebot.htm"), home.filePath("angebot.htm")));
    }

    void ALogoThatIsNoPictureShowsNothing()
    {
        const QString file = m_test->folder.filePath("logo.png");
        // A real picture comes first, to show that the preview works at all and isn't merely empty
        // in the cases below.
        QImage(20, 10, QImage::Format_RGB32).save(file);
        Stored().Write(keys::DealerLogo, file);
        TFormQuoteMiscConfig page(Page());
        page.LoadSettings();
        const auto& preview = ControlOf<QLabel>(page, "imgLogo");
        QCOMPARE(preview.pixmap().size(), QSize(20, 10));
        // A file that is no picture, one that doesn't exist, and no name at all. The former logo
        // must go each time.
        for (const QString& other :
             {m_test->config.GetProjectFileName(), QString("/missing.png"), QString()}) {
            ControlOf<QLineEdit>(page, "edtLogoFile").setText(other);
            QVERIFY(preview.pixmap().isNull());
        }
    }
};

ORVANE_TEST(TSettingsTest)
#include "settings_test.moc"
