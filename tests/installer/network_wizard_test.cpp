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
    void ARefusedStoredLoginIsToldBeforeTablesAreMade();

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

void TNetworkWizardTest::ARefusedStoredLoginIsToldBeforeTablesAreMade()
{
    TNetwork network(m_server);
    TScriptedWindows windows;
    windows.Press(ModalYes);  // to create the database
    windows.Press(ModalNo);   // to go on without a login for the viewers
    TScriptedPrompts prompts;
    prompts.AnswerLogin(TTestServer::login);
    network.Finish();
    const QString question = windows.TakeTexts().last();
    QVERIFY2(question.contains("Benutzer gast") && question.contains("keine Rechte"), qPrintable(question));
    QVERIFY(prompts.TakeTexts().last().contains("Datenbankanmeldung"));
    TArvDbs& dbs = network.catalogue.dbs;
    dbs.LoginAs(TTestServer::login);
    QVERIFY(!dbs.TableExists(KATALOG));

    m_server.Execute("grant select, insert, update, delete on " + network.name + ".* to gast");
    windows.Press(ModalYes);
    windows.Press(ModalOk);  // it was made
    prompts.AnswerLogin(TTestServer::login);
    Click(*network.wizard, "btnFinish");
    prompts.TakeTexts();
    QCOMPARE(network.wizard->ModalResult(), ModalOk);
}

ORVANE_TEST(TNetworkWizardTest)
#include "network_wizard_test.moc"
