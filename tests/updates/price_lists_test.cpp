/*
 * Checks which price lists, each a country with its currency, a user can choose from after prices
 * were replaced. The fixture fills PREISE, lets FollowPriceLists bring the configuration into
 * line, and reads the countries and their currencies back from there. The steps of the test share
 * one fixture, so each starts from the choice that the one before it left, and their order
 * matters.
 */
#include "updates/price_lists.h"

#include "configuration/prices.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_fixture.h"

namespace {

// What a user can choose from
struct TPriceLists : TUpdateFixture
{
    explicit TPriceLists(int dataVersion = 41) : TUpdateFixture(dataVersion)
    {
        config.Write(keys::WithPrices, true);
        config.Write(keys::PriceCountry, "CH");
        SetCurrentCurrency(config, "CHF");
    }

    QStringList With(const QStringList& prices, bool hasOwnCopy)
    {
        // "CH CHF" becomes a row with the country CH and the currency CHF. Without this line the
        // rows of the call before would stay beside the new ones.
        dbs.EmptyTable(PREISE);
        for (const QString& price : prices)
            dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4711"},
                                                 {PREISE::P_IDKEY, price.section(u' ', 0, 0)},
                                                 {PREISE::P_WKZ, price.section(u' ', 1)}}));
        config.CdStart = hasOwnCopy;
        config.Write(keys::OwnPricesWereReplaced, hasOwnCopy);
        FollowPriceLists(dbs);
        TLandCodeRecs countries;
        // Loaded after FollowPriceLists, to see the currencies as it leaves them.
        countries.LoadFromConfig(config, landCodesKey);
        QStringList lists;
        for (const QString& country : config.Read(keys::PriceCountries))
            lists += country + u' ' + countries.GetCurrencyOfCountry(country);
        return lists;
    }
};

}  // namespace

class TPriceListsTest : public QObject
{
    Q_OBJECT

private slots:
    void EverybodyChoosesFromThePricesThatAreThere_data()
    {
        QTest::addColumn<bool>("hasOwnCopy");
        QTest::newRow("common prices") << false;
        QTest::newRow("a copy of them") << true;
    }
    void EverybodyChoosesFromThePricesThatAreThere()
    {
        QFETCH(bool, hasOwnCopy);
        TPriceLists lists;
        TScriptedPrompts prompts;
        QCOMPARE(lists.With({"CH CHF"}, hasOwnCopy), QStringList("CH CHF"));

        lists.config.CdStart = false;  // somebody else installs a list
        // CH CHF is still in the table, but the noted list has CH in EUR: CHF gives way, and the
        // user is told.
        NoteLastPrices(lists.dbs, {"33"}, {{"AT", {"EUR"}}, {"CH", {"EUR"}}});
        QCOMPARE(lists.With({"AT EUR", "CH CHF", "CH EUR"}, hasOwnCopy), QStringList({"AT EUR", "CH EUR"}));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Preisliste"));

        lists.dbs.EmptyTable(KEYVALUE);  // the next edition
        lists.config.Write(keys::InstallationTime, "later");
        QCOMPARE(lists.With({"CH CHF", "DE EUR"}, hasOwnCopy), QStringList({"CH CHF", "DE EUR"}));

        lists.config.CdStart = false;  // the countries have prices in two currencies
        // Each country keeps one currency, here the one it had: CH stays with CHF although USD is
        // noted first.
        NoteLastPrices(lists.dbs, {"34"}, {{"CH", {"USD", "CHF"}}, {"DE", {"EUR", "CHF"}}});
        QCOMPARE(lists.With({"CH CHF", "CH USD", "DE CHF", "DE EUR"}, hasOwnCopy),
                 QStringList({"CH CHF", "DE EUR"}));
        QCOMPARE(prompts.TakeTexts(), QStringList());

        TPriceLists older(34);  // where nobody can note what he installs
        QCOMPARE(older.With({"CH CHF"}, hasOwnCopy), QStringList("CH CHF"));
        // CH USD doesn't displace CHF, and AT joins without a message. One comes below, when CH
        // has no prices left.
        QCOMPARE(older.With({"AT EUR", "CH CHF", "CH USD"}, hasOwnCopy), QStringList({"AT EUR", "CH CHF"}));
        QCOMPARE(prompts.TakeTexts(), QStringList());
        QCOMPARE(older.With({"AT EUR"}, hasOwnCopy), QStringList("AT EUR"));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Preisliste"));
    }
};

ORVANE_TEST(TPriceListsTest)
#include "price_lists_test.moc"
