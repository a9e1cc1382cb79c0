#include "updates/price_lists.h"

#include "configuration/prices.h"
#include "database/last_prices.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_fixture.h"

class TPriceListsTest : public QObject
{
    Q_OBJECT

private slots:
    void AnotherUserCanChooseNewPriceLists()
    {
        TUpdateFixture fixture;
        TArvConfig& config = fixture.config;
        const auto beUserWith = [&](const QString& currencyOfSwitzerland) {
            TLandCodeRecs lists;
            lists.SetCurrency("CH", currencyOfSwitzerland);
            lists.SaveToConfig(config, landCodesKey);
            config.Write(keys::PriceCountries, {"CH"});
            config.Write(keys::PriceCountry, "CH");
            SetCurrentCurrency(config, currencyOfSwitzerland);
        };
        NoteLastPrices(fixture.dbs, {}, {{"AT", "EUR"}, {"CH", "EUR"}});

        beUserWith("CHF");
        TScriptedPrompts prompts;
        FollowPriceLists(fixture.dbs);
        TLandCodeRecs lists;
        lists.LoadFromConfig(config, landCodesKey);
        QCOMPARE(lists.GetCurrencyOfCountry("AT"), "EUR");
        QCOMPARE(config.Read(keys::PriceCountries), QStringList({"CH", "AT"}));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Währung"));
        FollowPriceLists(fixture.dbs);  // the next start
        QCOMPARE(prompts.TakeTexts(), QStringList());
    }
};

ORVANE_TEST(TPriceListsTest)
#include "price_lists_test.moc"
