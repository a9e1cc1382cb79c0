#include "updates/price_lists.h"

#include "configuration/prices.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_fixture.h"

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
        TUpdateFixture fixture;
        TArvConfig& config = fixture.config;
        config.Write(keys::WithPrices, true);
        config.Write(keys::PriceCountry, "CH");
        SetCurrentCurrency(config, "CHF");
        TScriptedPrompts prompts;
        const auto listsWith = [&](const QStringList& prices) {
            fixture.dbs.EmptyTable(PREISE);
            for (const QString& price : prices)
                fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4711"},
                                                             {PREISE::P_IDKEY, price.section(u' ', 0, 0)},
                                                             {PREISE::P_WKZ, price.section(u' ', 1)}}));
            config.CdStart = hasOwnCopy;
            config.Write(keys::OwnPricesWereReplaced, hasOwnCopy);
            FollowPriceLists(fixture.dbs);
            TLandCodeRecs countries;
            countries.LoadFromConfig(config, landCodesKey);
            QStringList lists;
            for (const QString& country : config.Read(keys::PriceCountries))
                lists += country + u' ' + countries.GetCurrencyOfCountry(country);
            return lists;
        };
        QCOMPARE(listsWith({"CH CHF"}), QStringList("CH CHF"));

        config.CdStart = false;  // somebody else installs a list
        NoteLastPrices(fixture.dbs, {"33"}, {{"AT", {"EUR"}}, {"CH", {"EUR"}}});
        QCOMPARE(listsWith({"AT EUR", "CH CHF", "CH EUR"}), QStringList({"AT EUR", "CH EUR"}));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Preisliste"));

        fixture.dbs.EmptyTable(KEYVALUE);  // the next edition
        config.Write(keys::InstallationTime, "later");
        QCOMPARE(listsWith({"CH CHF", "DE EUR"}), QStringList({"CH CHF", "DE EUR"}));

        config.CdStart = false;  // the country has prices in two currencies
        NoteLastPrices(fixture.dbs, {"34"}, {{"CH", {"USD", "CHF"}}});
        QCOMPARE(listsWith({"CH CHF", "CH USD"}), QStringList("CH CHF"));
        QCOMPARE(prompts.TakeTexts(), QStringList());
    }
};

ORVANE_TEST(TPriceListsTest)
#include "price_lists_test.moc"
