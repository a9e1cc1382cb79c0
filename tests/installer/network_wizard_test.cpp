// The last step of the wizard for a network installation, with a real MariaDB.
#include "installer/network/network_wizard.h"

#include "configuration/config_keys.h"
#include "drivers/server_settings.h"
#include "installer/network/database_transfer.h"
#include "sql/stored_login.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "support/test_session.h"

class TNetworkWizardTest : public QObject
{
    Q_OBJECT

private slots:
    void NoCatalogueIsReplacedUnasked_data();
    void NoCatalogueIsReplacedUnasked();

private:
    // With a login stored that has no rights, and a wizard whose last step is open
    struct TNetwork
    {
        explicit TNetwork(TTestServer& server)
        {
            server.AddDatabase(catalogue.config);
            name = TMySqlSettings::Load(catalogue.config).databaseName;
            server.Execute("create or replace user gast identified by 'g'");
        }
        void Finish()
        {
            WriteLoginInfo(catalogue.config, TMySqlSettings::typeName, TLogin{"gast", "g"});
            wizard.emplace(TArvSession{.config = &catalogue.config, .dbs = &catalogue.dbs}, nullptr,
                           catalogue.folder.path());
            for (const QString& button : QStringList{"btnNext", "btnNext", "btnFinish"})
                Click(*wizard, button);
        }

        TTestDatabase catalogue;
        QString name;
        std::optional<TFormInstOptionenWizard> wizard;
    };

    TTestServer m_server;
};

void TNetworkWizardTest::NoCatalogueIsReplacedUnasked_data()
{
    QTest::addColumn<bool>("comesMeanwhile");
    QTest::newRow("the first login may not open it") << false;
    QTest::newRow("it comes while the user is asked whether to create one") << true;
}

void TNetworkWizardTest::NoCatalogueIsReplacedUnasked()
{
    QFETCH(const bool, comesMeanwhile);
    TNetwork network(m_server);
    TArvDbs colleague(network.catalogue.config);
    const auto fill = [&] {
        colleague.LoginAs(TTestServer::login);
        QVERIFY(colleague.CreateDataBase(41));
        colleague.LoginAs(TTestServer::login);
        colleague.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, "1"}, {NOTIZ::N_TITEL, "order it"}}));
    };
    TScriptedWindows windows;
    if (comesMeanwhile)
        windows.Answer([&](QWidget& question) {
            fill();
            static_cast<TNqForm&>(question).SetModalResult(ModalYes);
        });
    else
        fill();
    TScriptedPrompts prompts;
    prompts.AnswerLogin(TTestServer::login);
    prompts.Answer(PromptNo);
    network.Finish();
    QVERIFY(prompts.TakeTexts().last().contains("bereits ein Katalog"));
    QCOMPARE(network.wizard->ModalResult(), ModalNone);
    QVERIFY(!colleague.IsTableEmpty(NOTIZ));
}

ORVANE_TEST(TNetworkWizardTest)
#include "network_wizard_test.moc"
