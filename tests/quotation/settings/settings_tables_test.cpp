/*
 * Checks the pages on which a dealer or a host edits discounts, charges, currencies and selection
 * lists. A test stores tables in the catalogue's or the dealer's configuration, lets a page load
 * them, types into its grid and presses its buttons, then writes the settings and reads the tables
 * back. Windows that a button opens are answered from a queue, so their answers have to be
 * scripted before the click, in the order in which the windows appear. Each test gets a new
 * TDealer, which holds both configurations and the window that the pages belong to.
 */
#include "foundation/files/file_tools.h"
#include "imports/prices/quotation_currencies.h"
#include "quotation/pricing/default_charges.h"
#include "quotation/settings/charges_page.h"
#include "quotation/settings/currency_table.h"
#include "quotation/settings/discount_page.h"
#include "quotation/settings/selection_lists_page.h"
#include "quotation/test_quotation_page.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QSignalSpy>

namespace {

// TDealerWindow: what the quotation page is for the settings.
struct TDealerWindow : TArvForm
{
    TDealerWindow(TArvForm& owner, TOrderArvConfig& config) : TArvForm(&owner), quotation(config) {}

    TArvConfig& GetQuotationConfig() const override { return quotation; }
    TArvDbs& GetQuotationDbs() const override { return *dbs; }

    // Only a reference: the configuration has to outlive the window. It must also stay declared
    // before dbs, whose initializer uses it.
    TOrderArvConfig& quotation;
    std::unique_ptr<TOrderArvDbs> dbs = std::make_unique<TOrderArvDbs>(quotation);
};

struct TDealer : TTestSession
{
    // Links the dealer's configuration to the catalogue's, so that settings he has not made
    // himself can come from there, and gives it a project file in the test's own folder.
    TDealer()
    {
        quotation.MainConfig = &config;
        quotation.OpenProjectFile(folder.filePath("angebote.ovo"));
    }

    TScriptedWindows windows;
    TOrderArvConfig quotation;
    // Declared last because it is built from the session's form and from quotation; being
    // destroyed first, it never refers to a configuration that is gone.
    TDealerWindow window = TDealerWindow(form, quotation);
};

QString Shown(const QWidget& page)  // the table's rows, with "|" between them
{
    // An empty cell leaves two blanks in a row, as in "WEAR  -10,00", where the description is
    // missing. Trimming removes the last line break before the others become "|", so the text does
    // not end with one.
    return GetRowsText(ControlOf<TNqStringGrid>(page), " ", false, true, false)
        .remove(u'\r')
        .trimmed()
        .replace(u'\n', u'|');
}

void SelectCell(TNqStringGrid& grid, int row, int column)
{
    grid.setCurrentIndex(grid.model()->index(row, column));
}

}  // namespace

class TSettingsTablesTest : public QObject
{
    Q_OBJECT

    const QString m_key = keys::KeysOf(TOrderMode::Quote).discounts;
    std::unique_ptr<TDealer> m_dealer;

    void StoreDiscounts() const  // in the catalogue
    {
        // NORM gets no rate for group B. The pages show such a gap as 0,00.
        TRabattsatzRecs discounts;
        discounts.AddRate("WEAR", "A", -10, 500);
        discounts.AddRate("WEAR", "B", -5, 0);
        discounts.AddRate("NORM", "A", -20, 50);
        discounts.SaveToConfig(m_dealer->config, m_key);
    }
    TRabattsatzRecs StoredDiscounts() const  // the dealer's
    {
        TRabattsatzRecs discounts;
        discounts.LoadFromConfig(m_dealer->quotation, m_key);
        return discounts;
    }

private slots:
    void initTestCase() { QLocale::setDefault(QLocale("de_DE")); }
    // A new session for every test keeps stored tables and unused answers from reaching the next
    // one.
    void init() { m_dealer = std::make_unique<TDealer>(); }
    void cleanup() { m_dealer.reset(); }

    void TheDealerChangesACopyOfTheCataloguesDiscounts()
    {
        StoreDiscounts();
        m_dealer->quotation.SetDataVersion(quotationDataVersion);
        m_dealer->window.dbs->CreateDataBase(quotationDataVersion);
        m_dealer->window.dbs->SetConnected(true);
        TFormConfigRabatt page(m_dealer->window);
        page.LoadSettings();
        page.show();
        auto& grid = ControlOf<TNqStringGrid>(page);
        // The dealer has stored nothing yet, so the page shows the catalogue's table. Column 0
        // holds the category, column 1 its description, and the groups begin at column 2.
        QCOMPARE(Shown(page), "WEAR  -10,00 -5,00|NORM  -20,00 0,00");
        QVERIFY(!ControlOf<QPushButton>(page, "btnDelete").isEnabled());  // no group is chosen yet
        // Discounts are negative, so a positive 12.5 is a surcharge and has to show the label; the
        // negative value typed after it must hide the label again.
        for (const QString& typed : QStringList{"12.5", "-12.5"}) {
            EnterInCell(grid, 0, 2, typed);
            QCOMPARE(ControlOf<QLabel>(page, "lblSurcharge").isVisible(), typed == "12.5");
        }
        EnterInCell(grid, 1, 1, "Normteile");

        // The first name exists already. The prompt comes back after the message, which is why one
        // click on btnNew uses up three answers.
        m_dealer->windows.Type("B");
        m_dealer->windows.Press(ModalOk);  // the name is taken
        m_dealer->windows.Type("C");
        Click(page, "btnNew");
        // Rename and delete act on the group of the current column: column 3 is B here, and column
        // 2, chosen below, is A.
        SelectCell(grid, 1, 3);
        m_dealer->windows.Type("Amt");
        Click(page, "btnRename");
        SelectCell(grid, 1, 2);
        // Discards the texts collected so far, so that the loop sees only the question about
        // deleting.
        m_dealer->windows.TakeTexts();
        for (const int answer : {ModalNo, ModalYes}) {
            // Category, description, A, Amt and C make five columns. The check at the start of the
            // second pass proves that answering No has deleted nothing.
            QCOMPARE(grid.Columns().size(), 5);
            m_dealer->windows.Press(answer);
            Click(page, "btnDelete");
            QVERIFY(m_dealer->windows.TakeTexts().join(u' ').endsWith("\nA"));
        }
        // With A gone, WEAR keeps the -5,00 of the former B, and the new group C starts at 0,00.
        QCOMPARE(Shown(page), "WEAR  -5,00 0,00|NORM Normteile 0,00 0,00");
        SelectCell(grid, 0, 0);
        QVERIFY(!ControlOf<QPushButton>(page, "btnDelete").isEnabled());

        page.WriteSettings();
        QCOMPARE(StoredDiscounts().GetGroupNames(), QStringList({"Amt", "C"}));
        QCOMPARE(StoredDiscounts().FindRate("WEAR", "Amt")->Percent, -5);
        // Without a table of his own the dealer sees the catalogue's again. That it is unchanged
        // shows that his edits went to his configuration alone.
        m_dealer->quotation.DeleteKey(m_key);
        page.LoadSettings();
        QCOMPARE(Shown(page), "WEAR  -10,00 -5,00|NORM  -20,00 0,00");
    }

    // Each page reads its table before the other one is stored.
    void TwoViewersChangeRowsOfOneTable()
    {
        StoreDiscounts();
        TLandCodeRecs countries;
        for (const QString& land : QStringList{"DE", "CH", "FR"})
            countries.AddSimple(land, "EUR", true, {}, {});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        // A second configuration on the same project file plays the other viewer.
        TOrderArvConfig otherConfig;
        otherConfig.OpenProjectFile(m_dealer->quotation.GetProjectFileName());
        TDealerWindow otherWindow(m_dealer->form, otherConfig);

        // Lets both pages load the same state, then stores the other one first and the own one
        // last. The later one still holds the old value of the other's cell, so writing its table
        // as it stands would undo that change; it has to merge.
        const auto change = [](auto& own, auto& other, std::pair<int, int> ownCell,
                               std::pair<int, int> otherCell) {
            for (auto* page : {&own, &other}) {
                page->LoadSettings();
                page->show();
            }
            EnterInCell(ControlOf<TNqStringGrid>(other), otherCell.first, otherCell.second, "7");
            other.WriteSettings();
            EnterInCell(ControlOf<TNqStringGrid>(own), ownCell.first, ownCell.second, "21");
            own.WriteSettings();
        };
        TFormPreiseConfig taxes(m_dealer->window);
        TFormPreiseConfig rates(otherWindow);
        taxes.Kind = rates.Kind = TCurrencyTableKind::Dealer;
        // Two rows are changed here: the tax of FR in row 2, column 7 becomes 21, and the rate of
        // CH in row 1, column 4 becomes 7.
        change(taxes, rates, {2, 7}, {1, 4});
        countries.LoadFromConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        QCOMPARE(countries.FindByCode("CH")->rate, 7);
        QCOMPARE(countries.FindByCode("FR")->taxRate, 21);

        TFormConfigRabatt ofA(m_dealer->window);
        TFormConfigRabatt ofB(otherWindow);
        // Here both cells are in the row of WEAR, one for group A and one for B, so whole rows are
        // too coarse a unit for merging discounts.
        change(ofA, ofB, {0, 2}, {0, 3});
        QCOMPARE(StoredDiscounts().FindRate("WEAR", "A")->Percent, 21);
        QCOMPARE(StoredDiscounts().FindRate("WEAR", "B")->Percent, 7);
    }

    // A row such as "b5" is a charge named b with the amount 5. Own and stored rows both descend
    // from a1, a2, b3, the state that RowsAreMerged passes as the common origin.
    void RowsAreMerged_data()
    {
        QTest::addColumn<QStringList>("own");
        QTest::addColumn<QStringList>("stored");
        QTest::addColumn<QStringList>("merged");
        const auto add = [](const char* name, const QStringList& own, const QStringList& stored,
                            const QStringList& merged) { QTest::newRow(name) << own << stored << merged; };
        // The name a occurs twice, so a name alone does not identify a row: the stored change
        // belongs to the second a, and the first must stay a1.
        add("both change", {"a1", "a2", "b5"}, {"a1", "a4", "b3"}, {"a1", "a4", "b5"});
        // When both sides change one row, the own value wins: a5, not a6.
        add("the same row", {"a5", "a2", "b3"}, {"a6", "a2", "b3"}, {"a5", "a2", "b3"});
        // Rows that were added on either side are kept, the stored ones in front of the own ones.
        add("both add", {"a1", "a2", "b3", "c1"}, {"a1", "a2", "b3", "d1"}, {"a1", "a2", "b3", "d1", "c1"});
        // Each side has deleted what the other kept, and a deletion on either side counts if the
        // other has not changed the row.
        add("both delete", {"a1", "a2"}, {"b3"}, {});
        // A change outweighs a deletion: b3 became b5 here, so the row survives although it is no
        // longer stored.
        add("one changes, one deletes", {"a1", "a2", "b5"}, {"a1", "a2"}, {"a1", "a2", "b5"});
    }
    void RowsAreMerged()
    {
        QFETCH(QStringList, own);
        QFETCH(QStringList, stored);
        QFETCH(QStringList, merged);
        const auto charges = [](const QStringList& rows) {
            TAdditionalCharges made;
            for (const QString& row : rows)
                made.AddCharge(row.left(1), row.mid(1).toDouble(), 0);
            return made;
        };
        TAdditionalCharges result = charges(own);
        // The object itself holds the own rows; the arguments are the common origin and then what
        // is stored now.
        result.MergeStored(charges({"a1", "a2", "b3"}), charges(stored));
        QVERIFY(result == charges(merged));
    }

    void TheCatalogueTellsWhetherTheDealerMayEdit()
    {
        StoreDiscounts();
        // The permission is a setting of the catalogue, not of the dealer, and takes away the
        // buttons as well as editing in the cells, descriptions included.
        m_dealer->config.WriteBool(keys::KeysOf(TOrderMode::Quote).discount, false);
        TFormConfigRabatt page(m_dealer->window);
        page.LoadSettings();
        page.show();
        auto& grid = ControlOf<TNqStringGrid>(page);
        QVERIFY(!ControlOf<QPushButton>(page, "btnNew").isVisible());
        QVERIFY(!grid.EditCell(grid.Row(0), 1) && !grid.EditCell(grid.Row(0), 2));
    }

    void AHostEditsCategoriesAndLimits()
    {
        // In host mode the page edits the catalogue's own table, which is why the results are read
        // from config below and the dealer's configuration must stay without the key.
        m_dealer->config.SetHostMode(true);
        TFormConfigRabatt page(m_dealer->window);
        page.LoadSettings();
        page.show();
        // The buttons open menus here: entry 0 concerns categories, which are rows, and entry 1
        // groups, which are columns. The name is queued first because triggering the entry asks
        // for it.
        const auto choose = [&](const QString& button, int kind, const QString& name) {
            m_dealer->windows.Type(name);
            ControlOf<QPushButton>(page, button).menu()->actions().at(kind)->trigger();
        };
        // The table is empty at first and the last entry is disabled, so a category has to be
        // added before group A.
        QVERIFY(!ControlOf<QPushButton>(page, "btnNew").menu()->actions().last()->isEnabled());
        choose("btnNew", 0, "WEAR");
        choose("btnNew", 1, "A");
        choose("btnNew", 0, "NORM");
        // Applies to NORM, the row that was added last.
        choose("btnRename", 0, "DIN");
        // With limits in use each group takes two columns, its rate and its limit. The two zeros
        // in a row therefore belong to group A alone, and column 3 is its limit.
        ControlOf<QCheckBox>(page, "cbxUseDiscountLimits").click();
        QCOMPARE(Shown(page), "WEAR  0,00 0,00|DIN  0,00 0,00");
        EnterInCell(ControlOf<TNqStringGrid>(page), 1, 3, "2500");
        ControlOf<QLineEdit>(page, "edtMatCategory").setText("MAT.M_GROUP");
        page.WriteSettings();

        TRabattsatzRecs discounts;
        discounts.LoadFromConfig(m_dealer->config, m_key);
        QVERIFY(discounts.UseLimit);
        QCOMPARE(discounts.FindRate("DIN", "A")->Limit, 2500);
        QCOMPARE(m_dealer->config.Read(keys::KeysOf(TOrderMode::Quote).categoryField), "MAT.M_GROUP");
        QVERIFY(!m_dealer->quotation.KeyExists(m_key));
    }

    void DiscountFilesReplaceTheTableOrAddToIt()
    {
        StoreDiscounts();
        TFormConfigRabatt page(m_dealer->window);
        page.LoadSettings();
        page.show();
        // Queues the file's name and the answer to the question of how to load it: Yes replaces,
        // No adds, Cancel leaves the table alone. A refused file brings one more message, which
        // needs an OK.
        const auto load = [&](const QString& name, int answer, bool isRefused = false) {
            m_dealer->windows.Choose(m_dealer->folder.filePath(name));
            m_dealer->windows.Press(answer);
            if (isRefused)
                m_dealer->windows.Press(ModalOk);
            Click(page, "btnLoad");
            return Shown(page);
        };
        const auto write = [&](const QString& name, const QByteArray& text) {
            QFile file(m_dealer->folder.filePath(name));
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(text);
            // The text has to be on disk before the time is set, as a later write of the buffer
            // would change the modification time again.
            file.flush();
            file.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
        };

        TScriptedPrompts prompts;
        const QString before = Shown(page);
        write("letter.csv", "Sehr geehrte Damen und Herren,\r\nanbei die Rabatte.\r\n");
        // Well formed, but its one category, NEU, is not in the table, so nothing in it can be
        // used.
        write("others.csv", "\tA\r\nNEU\t-9,00\r\n");
        write("damaged.xml", "<?xml version=\"1.0\"?><Config><QUOTATION>");
        for (const QString& name : QStringList{"letter.csv", "others.csv", "damaged.xml"})
            QCOMPARE(load(name, ModalYes, true), before);
        QCOMPARE(prompts.TakeTexts().size(), 1);  // where the damage is
        TRabattsatzRecs discounts;
        discounts.AddRate("NORM", "A", -30, 0);
        // Quotes and orders keep their discounts under different keys, so a file with those of
        // orders is no table for this page.
        discounts.SaveToFile(m_dealer->folder.filePath("orders.xml"),
                             keys::KeysOf(TOrderMode::Order).discounts);
        QCOMPARE(load("orders.xml", ModalYes, true), before);

        discounts.SaveToFile(m_dealer->folder.filePath("quotes.xml"), m_key);
        QCOMPARE(load("quotes.xml", ModalCancel), before);
        // Adding overwrites just the cells that the file has: NORM goes from -20,00 to -30,00 in
        // group A, and the rest stays.
        QCOMPARE(load("quotes.xml", ModalNo), "WEAR  -10,00 -5,00|NORM  -30,00 0,00");
        write("discounts.csv", "\tA\tC\r\nWEAR\t-1,50\t-2\r\nNEU\t-9\t-9\r\n");
        // A CSV file replaces groups and rates but not the categories: C takes the place of B, NEU
        // is skipped, and NORM, which the file lacks, falls to 0,00.
        QCOMPARE(load("discounts.csv", ModalYes), "WEAR  -1,50 -2,00|NORM  0,00 0,00");
        // An XML file replaces the categories as well, so WEAR and group C disappear.
        QCOMPARE(load("quotes.xml", ModalYes), "NORM  -30,00");
    }

    void DiscountsAreSavedInTheChosenForm()
    {
        StoreDiscounts();
        TFormConfigRabatt page(m_dealer->window);
        page.LoadSettings();
        page.show();
        // Saves under the name "rabatte" with the name filter at the given index, 0 for CSV and 1
        // for XML. An answer is queued only if another question is expected after the file dialog.
        const auto save = [&](int filter, int answer = ModalNone) {
            m_dealer->windows.Answer([=, this](QWidget& window) {
                auto& dialog = dynamic_cast<QFileDialog&>(window);
                dialog.selectNameFilter(dialog.nameFilters().at(filter));
                dialog.selectFile(m_dealer->folder.filePath("rabatte"));
                // QFileDialog declares accept as protected, while in QDialog it is public, so the
                // call goes through the base class. As the function is virtual, the file dialog's
                // own version still runs.
                static_cast<QDialog&>(dialog).accept();
            });
            if (answer != ModalNone)
                m_dealer->windows.Press(answer);
            Click(page, "btnSave");
        };
        save(0);
        QVERIFY(QFile::exists(m_dealer->folder.filePath("rabatte.csv")));
        save(1);
        TRabattsatzRecs saved;
        QVERIFY(saved.LoadFromFile(m_dealer->folder.filePath("rabatte.xml"), m_key));
        // XML keeps the limits too, not only the rates.
        QCOMPARE(saved.FindRate("NORM", "A")->Limit, 50);

        // Deletes group A on the page so that the page and the file differ. If Cancel wrote the
        // file all the same, one group would be left in it instead of two.
        SelectCell(ControlOf<TNqStringGrid>(page), 0, 2);
        m_dealer->windows.Press(ModalYes);
        Click(page, "btnDelete");
        save(1, ModalCancel);  // the name that was chosen had no extension yet
        saved.LoadFromFile(m_dealer->folder.filePath("rabatte.xml"), m_key);
        QCOMPARE(saved.GetGroupNames().size(), 2);
    }

    void ValuesOfSelectionListsAreFoundByTheirKeys()
    {
        TfrmListEditConfig page(m_dealer->window);
        page.LoadSettings();
        page.show();
        auto& grid = ControlOf<TNqStringGrid>(page);
        const int count = grid.RowCount();
        // The second click must not add a row while the first new one has no key, hence count + 1
        // and not count + 2.
        for (int pass = 0; pass < 2; ++pass)
            Click(page, "btnNew");  // the new value needs its key first
        QCOMPARE(grid.RowCount(), count + 1);
        // EXW is the key of another value, so it is refused with a message; the row can be stored
        // only after it has got the key SELF.
        m_dealer->windows.Press(ModalOk);
        EnterInCell(grid, count, 0, "EXW", false);
        EnterInCell(grid, count, 0, "SELF");
        EnterInCell(grid, count, 1, "Selbstabholung");
        SelectCell(grid, 0, 0);
        ControlOf<QPushButton>(page, "btnDelete").setFocus();
        Click(page, "btnDelete");
        QCOMPARE(page.focusWidget(), &grid);  // Enter would delete the next one, too

        // The second list shows no keys, as column 0 is hidden, so a text is all that a new value
        // needs.
        ControlOf<QComboBox>(page).setCurrentIndex(1);
        QVERIFY(grid.isColumnHidden(0));
        Click(page, "btnNew");
        EnterInCell(grid, 3, 1, "Kurier");
        page.WriteSettings();

        const TLookupFields lists = ReadLookupFields(m_dealer->config, m_dealer->quotation);
        QCOMPARE(lists.IndexOfValue("DeliveryTerm", "EXW"), -1);
        QCOMPARE(lists.GetTexts("DeliveryTerm", "DE").last(), "Selbstabholung");
        // One row was added and one deleted, so there are count values again and the new one is
        // the last.
        QCOMPARE(lists.GetValueName("DeliveryTerm", count - 1), "SELF");
        QCOMPARE(lists.GetTexts("TransportType", "DE").last(), "Kurier");
    }

    void EscTakesANewRowBack()
    {
        TFormAdditionalCharges charges(m_dealer->window);
        TfrmListEditConfig lists(m_dealer->window);
        TFormPreiseConfig currencies(m_dealer->window);
        // The pages are handled through their common base class, since the rule is the same for
        // the three of them.
        for (TTamselOptForm* page : std::initializer_list<TTamselOptForm*>{&charges, &lists, &currencies}) {
            page->LoadSettings();
            page->show();
            auto& grid = ControlOf<TNqStringGrid>(*page);
            const int count = grid.RowCount();
            Click(*page, "btnNew");
            QCOMPARE(grid.RowCount(), count + 1);
            // A click on btnNew leaves the new row's cell open for typing. Esc goes to that
            // editor, the last line edit in the viewport, and has to remove the whole row, not
            // just close the editor.
            QTest::keyClick(grid.viewport()->findChildren<QLineEdit*>().last(), Qt::Key_Escape);
            QCOMPARE(grid.RowCount(), count);
        }
    }

    void TheDefaultCurrencyBecomesThatOfTheViewer()
    {
        TLandCodeRecs countries;
        // The rate of 2 is deliberately out of place: once EUR is the default currency, the page
        // has to show 1,00 for each country that uses it.
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .rate = 2});
        countries.Add({.land = "JP", .wkz = "JPY", .text = {}, .spk = "EN"});
        countries.Add({.land = "AT", .wkz = "EUR", .text = {}, .spk = {}, .rate = 2});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationCountries);
        SetCurrentCurrency(m_dealer->config, "CHF");
        TFormPreiseConfig page(m_dealer->window);
        page.LoadSettings();
        page.show();
        // As long as the dealer has no default, storing the page must not touch the currency of
        // the catalogue, which stays CHF.
        page.WriteSettings();  // without a default
        QCOMPARE(GetCurrentCurrency(m_dealer->config), "CHF");

        m_dealer->quotation.Write(keys::QuotationCurrency, "EUR");
        m_dealer->quotation.Write(keys::QuotationCountry, "DE");
        page.LoadSettings();
        auto& grid = ControlOf<TNqStringGrid>(page);
        QCOMPARE(
            Shown(page),
            "1 DE  EUR 1,00  !!Alle 0,00|2 JP  JPY 1 EUR = 1,00 JPY  EN 0,00|3 AT  EUR 1,00  !!Alle 0,00");
        // The current row is that of the default country, which cannot be deleted. Its country,
        // currency and rate are locked as well, since other rates refer to it.
        QVERIFY(!ControlOf<QPushButton>(page, "btnDelete").isEnabled());
        for (const int column : {1, 3, 4})
            QVERIFY(!grid.EditCell(grid.Row(0), column));
        QVERIFY(!grid.EditCell(grid.Row(2), 4));  // in the same currency
        // Small rates need their six decimals; rounded to two, this one would become 0,01.
        EnterInCell(grid, 1, 4, "0,006123");
        // A decimal point is accepted although the locale shows a comma, and a currency in small
        // letters is stored in capitals.
        EnterInCell(grid, 1, 7, "8.875");
        EnterInCell(grid, 1, 3, "jpy");
        // DE exists in the first row, and "de" counts as the same country. The entry is refused
        // with a message, and the row stays JP.
        m_dealer->windows.Press(ModalOk);
        EnterInCell(grid, 1, 1, "de", false);
        QVERIFY(Shown(page).contains("2 JP  JPY 1 EUR = 0,006123 JPY  EN 8,875|"));

        const QSignalSpy changes(&page, &TFormPreiseConfig::OnDefaultChanged);
        // Answering No keeps DE and must not emit OnDefaultChanged, so the spy counts one change
        // after both clicks.
        m_dealer->windows.Press(ModalNo);  // the catalogue has no such prices
        Click(page, "btnDefault");
        QCOMPARE(page.GetDefaultCountry(), "DE");
        m_dealer->windows.TakeTexts();
        // First the question about the missing prices, then a notice. The notice has nothing to
        // say about a missing tax, as 8.875 was typed for JP.
        for (const int answer : {ModalYes, ModalOk})
            m_dealer->windows.Press(answer);
        Click(page, "btnDefault");
        const QStringList texts = m_dealer->windows.TakeTexts();
        QVERIFY(texts.value(0).contains("JPY/JP"));
        QVERIFY(!texts.value(1).contains("kein Steuersatz"));
        QCOMPARE(changes.size(), 1);
        page.WriteSettings();
        // Storing the page passes the new default on to the catalogue's configuration, both its
        // currency and the country of its prices.
        QCOMPARE(GetCurrentCurrency(m_dealer->config), "JPY");
        QCOMPARE(m_dealer->config.Read(keys::PriceCountry), "JP");
    }

    // A question is due in one case: the catalogue has prices by country, but none for the country
    // chosen. Without any prices, or with prices that are not tied to a country, nothing is lost.
    void ADefaultIsDoubtedOnlyWhenItLosesPrices_data()
    {
        QTest::addColumn<QString>("country");
        QTest::addColumn<bool>("hasPrices");
        QTest::addColumn<bool>("haveCountries");
        QTest::addColumn<bool>("isDoubted");
        QTest::newRow("country with prices") << "DE" << true << true << false;
        QTest::newRow("country without prices") << "AT" << true << true << true;
        QTest::newRow("catalogue without prices") << "AT" << false << true << false;
        QTest::newRow("prices that belong to no country") << "AT" << true << false << false;
    }
    void ADefaultIsDoubtedOnlyWhenItLosesPrices()
    {
        QFETCH(QString, country);
        QFETCH(bool, hasPrices);
        QFETCH(bool, haveCountries);
        QFETCH(bool, isDoubted);
        // The part's existing prices have to go first, or the rows without prices would test
        // nothing.
        m_dealer->dbs.DeleteRecords(PREISE, {{PREISE::P_MATNR, "4711"}});
        m_dealer->config.Write(keys::PricesWithoutCountry, !haveCountries);
        if (hasPrices)
            m_dealer->AddPrice("4711", "0.35", haveCountries ? QString("DE") : QString());
        TLandCodeRecs countries;
        countries.Add({.land = country, .wkz = "EUR", .text = {}, .spk = {}});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationCountries);
        TFormPreiseConfig page(m_dealer->window);
        page.LoadSettings();
        page.show();
        Settle();
        m_dealer->windows.Press(isDoubted ? ModalNo : ModalOk);
        Click(page, "btnDefault");
        // One window appears in either case, a question if the choice is doubted and a notice
        // otherwise. After No there is no default country at all, since none was set before.
        QCOMPARE(m_dealer->windows.TakeTexts().size(), 1);
        QCOMPARE(page.GetDefaultCountry(), isDoubted ? QString() : country);
    }

    void QuotesAlwaysHaveTheDefaultCurrency()
    {
        TLandCodeRecs countries;
        countries.Add({.land = "FR", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 20});
        // Stored before DE is added, so the dealer's own table has FR alone, while the table for
        // quotes has both.
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationCountries);
        m_dealer->quotation.Write(keys::QuotationCurrency, "EUR");
        m_dealer->quotation.Write(keys::QuotationCountry, "DE");
        m_dealer->quotation.Write(keys::DealerCurrency, "EUR");
        m_dealer->quotation.Write(keys::DealerCountry, "DE");
        TAdditionalCharges charges;
        charges.Add({.description = "Freight", .tax = 19});
        charges.Add({.description = "Deposit"});
        charges.SaveToConfig(m_dealer->quotation, keys::DefaultCharges);
        TFormPreiseConfig page(m_dealer->window);
        page.Kind = TCurrencyTableKind::Dealer;
        page.LoadSettings();
        page.show();
        // The page adds the missing default country from the table for quotes, together with its
        // tax of 19.
        QCOMPARE(Shown(page), "1 FR  EUR 1,00  !!Alle 20,00|2 DE  EUR 1,00  !!Alle 19,00");
        page.WriteSettings();
        countries.LoadFromConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        QVERIFY(countries.Contains("DE"));  // also when another one becomes the default
        Settle();
        // Removes FR, so DE moves up to row 0, where its tax is changed to 7 below.
        Click(page, "btnDelete");
        Settle();
        QVERIFY(!ControlOf<QPushButton>(page, "btnDelete").isEnabled());
        EnterInCell(ControlOf<TNqStringGrid>(page), 0, 7, "7");

        const QString file = m_dealer->folder.filePath("countries.txt");
        // The file names CH alone. Loading it replaces the other rows, but DE, still the default,
        // has to stay with the tax of 7 just typed, which makes two countries.
        WriteTextToFile(file, "CH\tCHF\t\r\n");
        m_dealer->windows.Choose(file);
        Click(page, "btnLoad");
        page.WriteSettings();
        countries.LoadFromConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        QCOMPARE(countries.Count(), 2);
        QCOMPARE(countries.FindByCode("DE")->taxRate, 7);
        // Reads the charges again at each call, because their taxes depend on the dealer's country
        // at that moment.
        const auto taxes = [&] {
            charges = ReadDefaultCharges(m_dealer->config, m_dealer->quotation);
            return QList({charges.GetItem(0).tax, charges.GetItem(1).tax});
        };
        // The freight was stored with 19, the rate of DE at that time, so it follows that rate to
        // 7. The deposit without tax stays at 0.
        QCOMPARE(taxes(), QList({7.0, 0.0}));
        // CH is in the table already, from the file, so it is updated and not added a second time.
        countries.AddOrUpdate({.land = "CH", .wkz = "CHF", .text = {}, .spk = {}, .taxRate = 8.1});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        m_dealer->quotation.Write(keys::DealerCountry, "CH");  // he has moved
        QCOMPARE(taxes(), QList({8.1, 0.0}));
    }

    void TheFirstCountryTellsWhetherATaxWasTypedForIt()
    {
        TLandCodeRecs countries;
        countries.Add({.land = "AT", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 20});
        countries.Add({.land = "CH", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 8.1});
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationDealerCountries);
        TAdditionalCharges charges;
        // 8.1 is not the rate of AT, the first default, so it counts as typed by hand. That it
        // equals the rate of CH is a coincidence the test sets up.
        charges.AddCharge("Freight", 10, 8.1);
        charges.SaveToConfig(m_dealer->quotation, keys::DefaultCharges);
        TFormPreiseConfig page(m_dealer->window);
        page.Kind = TCurrencyTableKind::Dealer;
        page.show();
        m_dealer->quotation.Write(keys::QuotationCurrency, "EUR");
        m_dealer->quotation.Write(keys::QuotationCountry, "AT");
        page.LoadSettings();
        // Storing once while AT is the default is part of the test: from then on the charge must
        // not be taken for one that follows its country's rate.
        page.WriteSettings();

        ChooseQuotationPrices(m_dealer->config, m_dealer->quotation, "CH", "EUR");
        page.LoadSettings();
        EnterInCell(ControlOf<TNqStringGrid>(page), 1, 7, "7");
        page.WriteSettings();
        // CH is the default now and its rate went from 8.1 to 7, but the typed tax has to remain.
        QCOMPARE(ReadDefaultCharges(m_dealer->config, m_dealer->quotation).GetItem(0).tax, 8.1);
    }

    void AnEmptyTableBeginsWithItsDefault()
    {
        m_dealer->config.DeleteKey(landCodesKey);
        TFormPreiseConfig page(m_dealer->window);
        page.LoadSettings();
        page.show();
        auto& grid = ControlOf<TNqStringGrid>(page);
        // With no rows to choose from, the button starts the first one, and the country typed into
        // it becomes the default.
        Click(page, "btnDefault");
        EnterInCell(grid, 0, 1, "DE");
        QCOMPARE(page.GetDefaultCountry(), "DE");
        // As in the selection lists, an empty new row has to be filled before another is added, so
        // two clicks give one row.
        for (int pass = 0; pass < 2; ++pass)
            Click(page, "btnNew");
        QCOMPARE(grid.RowCount(), 2);

        bool isOk = true;
        QStringList messages;
        page.Validate(isOk, messages);
        QVERIFY(!isOk && messages.size() == 1);
        // Validate reports the empty row, yet storing is still possible: the row is left out and
        // DE is kept.
        page.WriteSettings();  // the new one is still empty
        TLandCodeRecs stored;
        stored.LoadFromConfig(m_dealer->quotation, keys::QuotationCountries);
        QCOMPARE(stored.Count(), 1);
    }

    void CountryFilesGoBothWays()
    {
        const QString file = m_dealer->folder.filePath("countries.txt");
        TLandCodeRecs countries;
        // The tab would split the text into two cells of the file, so it comes back as a blank.
        // The rate of 3 is not written, and reading gives 1.
        countries.Add(
            {.land = "DE", .wkz = "EUR", .text = "na\tżądanie", .spk = "DE", .rate = 3, .taxRate = 19});
        countries.Add({.land = "D2", .wkz = "CHF", .text = {}, .spk = {}});
        for (const bool isUtf16 : {false, true}) {
            WriteCountryFile(file, {countries, isUtf16});
            // The numbers are the greatest lengths of a country's and a currency's code. With 2
            // and 4, AUT and EUROS are refused further below.
            const TCountryFile read = ReadCountryFile(file, 2, 4);
            QCOMPARE(read.isUtf16, isUtf16);
            QCOMPARE(read.countries.Count(), 2);
            QCOMPARE(read.countries.GetItem(0)->text, "na żądanie");
            QCOMPARE(read.countries.GetItem(0)->spk, "DE");
            QCOMPARE(read.countries.GetItem(0)->rate, 1);
        }
        // Three cells, a second entry, codes that are too long, and what is no entry
        WriteTextToFile(file,
                        "FR\tEUR\t \r\n0\tFR\tCHF\t\t\r\n1\tAT\tEUROS\t\t\r\n2\tAUT\tEUR\t\t\r\nXX\tYYY\r\n");
        const TLandCodeRecs read = ReadCountryFile(file, 2, 4).countries;
        // Of the five lines the first remains: it counts although it has three cells, and it wins
        // over the later entry for FR in CHF. Its text, a single blank, is read as empty.
        QCOMPARE(read.Count(), 1);
        QCOMPARE(read.GetItem(0)->wkz + read.GetItem(0)->text, "EUR");

        // Without a text of its own the country is shown by its name from countryTxt.
        countries.GetItem(0)->text.clear();
        countries.GetItem(0)->countryTxt.SetText("DE", "Deutschland");
        countries.SaveToConfig(m_dealer->quotation, keys::QuotationCountries);
        TFormPreiseConfig page(m_dealer->window);
        page.LoadSettings();
        page.show();
        const QString before = Shown(page);
        QVERIFY(before.startsWith("1 DE Deutschland EUR 3,00  DE 19,00"));
        WriteCountryFile(file, {countries, true});
        m_dealer->windows.Choose(file);
        Click(page, "btnLoad");
        // The file has no rates, so a country that is on the page already must keep its 3,00 when
        // the file is loaded.
        QCOMPARE(Shown(page), before);
        // Each of these is refused with a message and changes nothing. The last one is the hardest
        // to tell apart: "Jo" and "Anna" keep within the limits of two and four characters.
        for (const QByteArray& text : {"Sehr geehrte Damen und Herren,\r\n",
                                       "K1\tAlpha\tA\t\tA\t1\tAlpha\r\n", "1\tJo\tAnna\t\t\r\n"}) {
            WriteTextToFile(file, text);
            m_dealer->windows.Choose(file);
            m_dealer->windows.Press(ModalOk);
            Click(page, "btnLoad");
            QCOMPARE(Shown(page), before);
        }
    }
};

ORVANE_TEST(TSettingsTablesTest)
#include "settings_tables_test.moc"
