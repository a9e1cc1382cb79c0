/*
 * Tests how a price list, which is a country with its currency, is offered, chosen and kept, for
 * the catalogue and for quotes. TFixture writes a country table and a first choice into the
 * session's config; the tests then go through the dialog, ShowPriceSelection(),
 * InitPriceSelection() or ChooseQuotationPrices() and read the outcome back from the config.
 * Answers to message boxes are queued in TScriptedWindows before the call that opens them. Quotes
 * have a database and a config of their own, so their choice is compared apart from that of the
 * catalogue.
 */
#include "imports/prices/price_selection.h"

#include "imports/imports_keys.h"
#include "imports/prices/quotation_currencies.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

namespace {

struct TFixture : TTestSession
{
    // US is among the countries with prices but has false in the table, while CH has true but
    // isn't among them, so neither is offered at first. FR/EUR is in use although the interface is
    // German, which makes a switch to DE/EUR visible.
    TFixture()
    {
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", {});
        countries.AddSimple("FR", "EUR", true, "FR", {});
        countries.AddSimple("CH", "CHF", true, "DE", {});
        countries.AddSimple("US", "USD", false, "DE", {});
        countries.SaveToConfig(config, landCodesKey);
        config.Write(keys::PriceCountries, {"DE", "FR", "US"});
        Choose("FR", "EUR");
    }

    // Writes both keys without the dialog, so that pairs the table doesn't have, such as FR/FRF,
    // can be set up too.
    void Choose(const QString& country, const QString& currency)
    {
        config.Write(keys::PriceCountry, country);
        config.Write(keys::Currency, currency);
    }
    // A choice without a country begins with the slash, as in "/CHF".
    QString Chosen() const
    {
        return config.ReadString(keys::PriceCountry.key) + '/' + GetCurrentCurrency(config);
    }
};

// A form that answers as the quotation system. It holds a mere reference to the databases of the
// quotes, so these have to outlive it.
struct TQuotationOwner : TArvForm
{
    TQuotationOwner(TFixture& fixture, TArvDbs& quotationDbs)
        : TArvForm({&fixture.config, &fixture.dbs, &fixture.vis, &fixture.userSettings, &fixture.languages},
                   nullptr),
          quotation(quotationDbs)
    {}
    bool IsQuotationSystem() const override { return true; }
    TArvDbs& GetQuotationDbs() const override { return quotation; }
    TArvDbs& quotation;
};

// Prints the country of each row in grid order. The comparison serves as the length of the star
// string, 0 or 1, so DE and FR with row 1 selected read "DE FR*". The currency is left out.
QString ListsOf(const QWidget& dialog)
{
    auto& grid = ControlOf<TNqStringGrid>(dialog);
    QStringList lists;
    for (int row = 0; row < grid.RowCount(); ++row)
        lists += grid.Row(row).GetText(1) + QString(row == grid.GetSelectedRow(), u'*');
    return lists.join(u' ');
}

}  // namespace

class TPriceSelectionTest : public QObject
{
    Q_OBJECT

private slots:
    void TheDialogOffersWhatHasPrices()
    {
        TFixture fixture;
        TFormSelectPreise dialog(fixture.form);
        QCOMPARE(ListsOf(dialog), "DE*");  // the interface is German
        // FR/EUR is in use but isn't for German, so the selection has fallen to DE. Once FR is
        // listed, it is selected again.
        Click(dialog, "SelectAll");
        QCOMPARE(ListsOf(dialog), "DE FR*");
        Click(dialog, "Btn_Vorgabe");
        QCOMPARE(ListsOf(dialog), "DE FR* CH");
        // Rows count from 0: this is CH, which Btn_Vorgabe has added although PriceCountries lacks
        // it.
        ControlOf<TNqStringGrid>(dialog).SelectRow(2);
        dialog.ApplySelection();
        QCOMPARE(fixture.Chosen(), "CH/CHF");
        QCOMPARE(fixture.config.Read(keys::PriceSelectionGroup), 1);

        TScriptedWindows windows;
        windows.Press(ModalOk);
        Click(dialog, "cb_NoLKZ");  // all prices have a country, and would be gone
        dialog.ApplySelection();
        QCOMPARE(fixture.Chosen(), "CH/CHF");
        // One price without a country is enough for the option to be accepted. The same dialog is
        // used on, and this click has to switch the option on, so the refused one must not have
        // left it ticked. The currency stays CHF while the country becomes empty.
        fixture.AddPrice("4712", "1.20", {});
        Click(dialog, "cb_NoLKZ");
        dialog.ApplySelection();
        QCOMPARE(fixture.Chosen(), "/CHF");
        QVERIFY(fixture.config.Read(keys::PricesWithoutCountry));
    }

    void PricesWithoutCountryAreOfferedForPartsOfTheCatalogue()
    {
        TFixture fixture;
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", {});
        countries.AddSimple("XX", "EUR", true, "DE", {});
        countries.SaveToConfig(fixture.config, landCodesKey);
        fixture.config.Write(keys::PriceCountries, {"DE", "XX"});
        // XX stands in the table and in PriceCountries, yet it is listed only when a price without
        // a country belongs to a part of the catalogue, as 4712 is. A new dialog is built for each
        // comparison, so it sees the price added just before.
        fixture.AddPrice("another maker's", "1.20", {});
        QCOMPARE(ListsOf(TFormSelectPreise(fixture.form)), "DE*");
        fixture.AddPrice("4712", "1.20", {});
        QCOMPARE(ListsOf(TFormSelectPreise(fixture.form)), "DE* XX");
    }

    // A country that is still offered is kept, and takes the table's currency if its own has
    // changed: FR/FRF becomes FR/EUR. US/USD matches no row, so the first one, DE/EUR, is taken.
    void OkKeepsThePricesInUse_data()
    {
        QTest::addColumn<QStringList>("inUse");
        QTest::addColumn<QString>("expected");
        QTest::newRow("of the interface language") << QStringList{"CH", "CHF"} << "CH/CHF";
        QTest::newRow("of another language") << QStringList{"FR", "EUR"} << "FR/EUR";
        QTest::newRow("the country has another currency now") << QStringList{"FR", "FRF"} << "FR/EUR";
        QTest::newRow("without countries") << QStringList{"", "CHF"} << "/CHF";
        QTest::newRow("none that is offered") << QStringList{"US", "USD"} << "DE/EUR";
    }

    void OkKeepsThePricesInUse()
    {
        QFETCH(QStringList, inUse);
        TFixture fixture;
        fixture.config.Write(keys::PriceCountries, {"DE", "FR", "CH"});
        // True just for the row whose country is empty, and whose expected result has none either.
        fixture.config.Write(keys::PricesWithoutCountry, inUse[0].isEmpty());
        fixture.Choose(inUse[0], inUse[1]);
        TScriptedWindows windows;
        windows.Press(ModalOk);
        QVERIFY(ShowPriceSelection(fixture.form));
        QTEST(fixture.Chosen(), "expected");
    }

    void ACountryWithTwoCurrenciesKeepsBoth()
    {
        TFixture fixture;
        fixture.config.Write(keys::PriceCountries, {"DE", "CH"});
        fixture.AddPrice("4711", "12.50", "CH");
        fixture.Choose("CH", "EUR");  // the table has CHF
        // CH/EUR differs from the table's CH/CHF, but neither InitPriceSelection() nor a plain OK
        // may turn it into francs. ShowPriceSelection() with true does take the currency of the
        // table.
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "CH/EUR");
        TScriptedWindows windows;
        windows.Press(ModalOk);
        ShowPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "CH/EUR");
        windows.Press(ModalOk);
        ShowPriceSelection(fixture.form, true);  // that has brought the francs
        QCOMPARE(fixture.Chosen(), "CH/CHF");
        // The two CH rows differ in their currency, which ListsOf() doesn't print; the one with
        // the star is CHF, now in use.
        QCOMPARE(ListsOf(TFormSelectPreise(fixture.form)), "DE CH* CH");  // and the way back
    }

    void QuotesTakeAnotherPriceListOnlyWhenTheUserWantsIt()
    {
        TFixture fixture;
        TTestDatabase quotation;
        TQuotationOwner owner(fixture, quotation.dbs);
        TScriptedWindows windows;
        TLandCodeRecs ofCatalogue;
        ofCatalogue.LoadFromConfig(fixture.config, landCodesKey);
        ofCatalogue.GetItem(1)->taxRate = 20;  // of France
        ofCatalogue.SaveToConfig(fixture.config, landCodesKey);
        const auto ofQuotes = [&] { return quotation.config.Read(keys::QuotationCountry); };
        // The dialog isn't run modally here, so its result is set by hand before it is closed.
        // Messages that come up take the answers queued before the call. Row 0 is DE, 1 is FR and
        // 2, once CH has prices, is CH.
        const auto choose = [&](int row) {
            TFormSelectPreise dialog(owner);
            Click(dialog, "SelectAll");
            ControlOf<TNqStringGrid>(dialog).SelectRow(row);
            dialog.SetModalResult(ModalOk);
            dialog.close();
        };
        windows.Press(ModalOk);
        choose(1);
        QCOMPARE(ofQuotes(), "FR");  // the first one
        // France has a tax rate of 20 in the table, so the message is about conversions but not
        // about a tax rate.
        const QString told = windows.TakeTexts().join(u' ');
        QVERIFY(told.contains("Währungsumrechnungen") && !told.contains("Steuersatz"));
        const auto asksForConversions = [&] {
            return windows.TakeTexts().join(u' ').contains("Währungsumrechnungen");
        };
        // Following the language moves the catalogue to DE/EUR, while the quotes stay with FR.
        // InitPriceSelection() leaves them alone even when its owner is the quotation system.
        InitPriceSelection(owner);
        fixture.config.Write(keys::PriceSelectionGroup, 0);
        InitPriceSelection(owner);
        QCOMPARE(fixture.Chosen(), "DE/EUR");
        QCOMPARE(ofQuotes(), "FR");
        windows.Press(ModalNo);
        choose(0);
        QCOMPARE(ofQuotes(), "FR");
        // Yes answers the question about the quotes, OK the message after it. The order of the two
        // matters, as answers are used up in turn.
        windows.Press(ModalYes);
        windows.Press(ModalOk);
        choose(0);
        QCOMPARE(ofQuotes(), "DE");
        QCOMPARE(quotation.config.Read(keys::DealerCountry), "DE");
        QVERIFY(!asksForConversions());  // it is in EUR, too
        windows.Press(ModalYes);
        windows.Press(ModalOk);
        choose(1);
        windows.Press(ModalOk);
        choose(0);
        QCOMPARE(ofQuotes(), "DE");  // without a question: the catalogue has no French prices any more

        // Those of quotes follow another currency as far as they are known.
        const auto rates = [&] {
            TLandCodeRecs countries;
            countries.LoadFromConfig(quotation.config, keys::QuotationDealerCountries);
            return QList{countries.GetItem(0)->rate, countries.GetItem(1)->rate, countries.GetItem(2)->rate};
        };
        fixture.config.Write(keys::PriceCountries, {"DE", "FR", "CH"});
        // Choosing CH rewrites table, currency and amounts, so each pass sets them anew. The rates
        // are divided by the 0.8 of CHF: EUR 1 / 0.8 = 1.25, CHF 0.8 / 0.8 = 1, USD 1.25 / 0.8 =
        // 1.5625. A dollar at 1.0 counts as not known: it stays 1, and the user is told about
        // conversions.
        for (const double dollar : {1.25, 1.0}) {
            TLandCodeRecs countries;
            countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}});
            countries.Add({.land = "CH", .wkz = "CHF", .text = {}, .spk = {}, .rate = 0.8});
            countries.Add({.land = "US", .wkz = "USD", .text = {}, .spk = {}, .rate = dollar});
            countries.SaveToConfig(quotation.config, keys::QuotationDealerCountries);
            quotation.config.Write(keys::QuotationCurrency, "EUR");
            const QString freight = "QUOTATION\\AdditionalCharges\\AdditionalCharge0\\Amount";
            const QString discount = "QUOTATION\\Quote\\Discount\\Discounts\\MatCategory0\\DiscountGroup0";
            quotation.config.WriteFloat(freight, 24.95);
            quotation.config.WriteAttributeFloat(discount, "Limit", 500);
            windows.Press(ModalYes);
            windows.Press(ModalOk);
            choose(2);
            // The parentheses keep the commas of the list from being read as further arguments of
            // the macro.
            QCOMPARE(rates(), (QList{1.25, 1.0, dollar == 1 ? 1 : 1.5625}));
            QCOMPARE(asksForConversions(), dollar == 1);
            // Amounts are multiplied by 0.8: 24.95 * 0.8 = 19.96 and 500 * 0.8 = 400. The limit is
            // an attribute and not a value, and has to be converted as well.
            QCOMPARE(quotation.config.ReadFloat(freight), 19.96);
            QCOMPARE(quotation.config.ReadAttributeFloat(discount, "Limit"), 400);
        }
    }

    void AmountsAreTheSameOnceTheirCurrencyIsBack()
    {
        TFixture fixture;
        TTestDatabase quotation;
        TLandCodeRecs countries;
        countries.Add({.land = "AT", .wkz = "EUR", .text = {}, .spk = {}, .rate = 0.00253165});
        countries.Add({.land = "HU", .wkz = "HUF", .text = {}, .spk = {}});
        countries.SaveToConfig(quotation.config, keys::QuotationDealerCountries);
        ChooseQuotationPrices(fixture.config, quotation.config, "HU", "HUF");
        const QString freight = "QUOTATION\\AdditionalCharges\\AdditionalCharge0\\Amount";
        // Written after HUF is chosen, so it is an amount in forints. In euros it is 4900 *
        // 0.00253165 = 12.405085. Rounded to 12.41 it would come back as about 4901.94, so the
        // digits beyond the cents have to be kept.
        quotation.config.WriteFloat(freight, 4900);
        ChooseQuotationPrices(fixture.config, quotation.config, "AT", "EUR");
        ChooseQuotationPrices(fixture.config, quotation.config, "HU", "HUF");
        QCOMPARE(FormatDecimals(quotation.config.ReadFloat(freight), 2, 4, QLocale::c()), "4900.00");
    }

    // It has a table of its own only later.
    void ANewQuotationSystemHasTheTaxesOfTheCatalogue()
    {
        TFixture fixture;
        TTestDatabase quotation;
        TLandCodeRecs countries;
        countries.Add({.land = "DE", .wkz = "EUR", .text = {}, .spk = {}, .taxRate = 19});
        countries.Add({.land = "FR", .wkz = "EUR", .text = {}, .spk = {}});
        countries.SaveToConfig(fixture.config, landCodesKey);
        const auto choose = [&](const QString& country) {
            return ChooseQuotationPrices(fixture.config, quotation.config, country, "EUR").size();
        };
        QCOMPARE(choose("DE"), 1);  // neither conversions nor a tax are missing
        QCOMPARE(choose("DE"), 0);
        // A change yields one entry, the same list again none. France has no tax rate in the table
        // of the catalogue, which adds a second entry.
        QCOMPARE(choose("FR"), 2);
    }

    void ANewLanguageBringsItsPriceList()
    {
        TFixture fixture;
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "DE/EUR");
        fixture.config.Write(keys::ViewerLanguages, {"DE", "EN", "FR"});
        TFormSelectPreise(fixture.form).ApplySelection();  // now it is the user's own choice
        // A new language overrides even the user's own choice, and English falls back to DE/EUR.
        // The first pair spells out its type, to which the braced ones after it are converted.
        for (const auto& [language, list] : {std::pair(QString("EN"), QString("DE/EUR")),
                                             {"FR", "FR/EUR"},
                                             {"EN", "DE/EUR"}}) {  // none is English
            fixture.config.SetViewerLanguage(language);
            InitPriceSelection(fixture.form);
            QCOMPARE(fixture.Chosen(), list);
        }
        // The interface is English here, for which no list is meant, so there is nothing that OK
        // could take.
        QVERIFY(!ControlOf<QPushButton>(TFormSelectPreise(fixture.form), "Btn_Ok").isEnabled());

        TLandCodeRecs countries;
        countries.LoadFromConfig(fixture.config, landCodesKey);
        countries.GetItem(1)->spk = "Toutes";  // as a Frenchman has loaded it
        countries.SaveToConfig(fixture.config, landCodesKey);
        // With "Toutes" as its language France fits English too, so FR/EUR stays, and DE/EUR has
        // to give way to it.
        fixture.Choose("FR", "EUR");
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "FR/EUR");
        fixture.Choose("DE", "EUR");  // as long as the interface was German
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "FR/EUR");
        // With group 1, DE/EUR comes although the interface is still English; with group 0 it had
        // given way to FR/EUR.
        fixture.config.Write(keys::PriceSelectionGroup, 1);
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "DE/EUR");

        fixture.config.Write(keys::PriceSelectionGroup, 0);
        fixture.config.DeleteKey(landCodesKey);
        InitPriceSelection(fixture.form);
        QCOMPARE(fixture.Chosen(), "DE/EUR");  // there is nothing to choose from
    }

    void AListComesBackWithItsLanguage()
    {
        TFixture fixture;
        fixture.config.Write(keys::ViewerLanguages, {"DE", "EN"});
        fixture.config.Write(keys::PriceCountries, {"DE", "FR", "CH", "AT"});
        TLandCodeRecs countries;
        countries.LoadFromConfig(fixture.config, landCodesKey);
        countries.AddSimple("AT", "EUR", true, "Alle", {});
        countries.SaveToConfig(fixture.config, landCodesKey);
        const auto follow = [&](const QString& language) {
            fixture.config.SetViewerLanguage(language);
            InitPriceSelection(fixture.form);
            return fixture.Chosen();
        };
        // AT is marked "Alle" and is therefore the one list that fits English. Back in German, the
        // CH/CHF left behind returns, although DE/EUR stands before it.
        fixture.Choose("CH", "CHF");
        QCOMPARE(follow("EN"), "AT/EUR");
        QCOMPARE(follow("DE"), "CH/CHF");  // not the first one
        QCOMPARE(follow("EN"), "AT/EUR");
        TFormSelectPreise(fixture.form).ApplySelection();  // now it is the user's own choice
        // Applying AT/EUR has replaced the remembered CH/CHF, and as AT fits German as well, it
        // stays.
        QCOMPARE(follow("DE"), "AT/EUR");
    }
};

// The moc file comes last because it needs the complete class: Q_OBJECT stands in a source file
// here.
ORVANE_TEST(TPriceSelectionTest)
#include "price_selection_test.moc"
