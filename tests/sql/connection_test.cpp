/*
 * Checks how TArvDbs opens, closes and reopens its connection, how it nests transactions and where
 * it gets its login from. TEngineSpy records the calls that reach the engine, makes the one named
 * in failing fail and sets the password the engine expects, while TScriptedPrompts gives the
 * user's answers and collects the texts shown. Before each test, init provides a new spy and a new
 * open database, and clears the record of calls.
 */
#include "sql/connection.h"

#include "foundation/system/errors.h"
#include "sql/stored_login.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TConnectionTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void NestsTransactions();
    void CommitsWhenItCloses();
    void AsksForALoginOnce();
    void KeepsANewPassword_data();
    void KeepsANewPassword();
    void TellsWhyItDoesNotOpen();
    void RefusesTypesWithoutAnEngine();
    void AsksBeforeItCloses();
    void TellsThatItIsClosed();

private:
    // Declared before the database, so it is destroyed after it and can still take the calls made
    // on closing.
    std::unique_ptr<TEngineSpy> m_spy;
    std::unique_ptr<TTestDatabase> m_database;
};

void TConnectionTest::init()
{
    // Both are released before new ones are made, the database first. Plain assignment would build
    // the new spy while the old one and its database still exist.
    m_database.reset();
    m_spy.reset();
    m_spy = std::make_unique<TEngineSpy>();
    m_database = std::make_unique<TTestDatabase>();
    // Forgets the calls made while the database was set up, so the tests compare only their own.
    m_spy->calls.clear();
}

void TConnectionTest::NestsTransactions()
{
    TArvDbs& dbs = m_database->dbs;
    // Without an open transaction, this must neither reach the engine nor turn the count negative.
    dbs.Commit();
    {
        TArvTransaction outer(dbs);
        TArvTransaction inner(dbs);
        // The third level. Only the outermost start and the last commit reach the engine; those in
        // between just change the count.
        dbs.StartTransaction();
        QCOMPARE(dbs.GetTransactionCount(), 3);
        dbs.Commit();
        inner.Commit();
        outer.Commit();
    }
    QCOMPARE(m_spy->calls, QStringList({"StartTransaction", "Commit"}));
    {
        // Leaves its block without a commit and therefore rolls back.
        TArvTransaction lost(dbs);
    }
    // Nothing is open any more, so the engine sees no second rollback.
    dbs.Rollback();
    QCOMPARE(dbs.GetTransactionCount(), 0);
    QCOMPARE(m_spy->calls.mid(2), QStringList({"StartTransaction", "Rollback"}));
}

void TConnectionTest::CommitsWhenItCloses()
{
    TScriptedPrompts prompts;
    TArvDbs& dbs = m_database->dbs;
    int events = 0;
    dbs.OnConnect = [&] { ++events; };
    dbs.SetConnected(true);
    QCOMPARE(events, 0);  // it is open already
    dbs.StartTransaction();
    dbs.StartTransaction();
    dbs.Reconnect();
    // Two transactions are open, yet a single commit reaches the engine, and it comes before the
    // disconnect.
    QCOMPARE(m_spy->calls, QStringList({"StartTransaction", "Commit", "Disconnect", "Connect"}));
    QCOMPARE(dbs.GetTransactionCount(), 0);
    // OnConnect reports closing as well as opening, so reconnecting counts twice.
    QCOMPARE(events, 2);

    dbs.StartTransaction();
    // A failing commit must not keep the connection open; the user only gets to read the error.
    m_spy->failing = "Commit";
    dbs.SetConnected(false);
    QVERIFY(!dbs.IsConnected());
    QCOMPARE(prompts.TakeTexts(), QStringList("Commit failed"));  // what the user did is lost
}

void TConnectionTest::AsksForALoginOnce()
{
    TScriptedPrompts prompts;
    TArvDbs& dbs = m_database->dbs;
    dbs.SetConnected(false);
    m_spy->password = "secret";
    prompts.AnswerLogin({"anna", "secret"});
    dbs.SetConnected(true);
    // Uses the login that has just worked. Only one answer is scripted and one prompt is counted
    // for both openings.
    dbs.Reconnect();
    QVERIFY(dbs.IsConnected());
    QCOMPARE(dbs.GetLogin().user, "anna");
    QCOMPARE(prompts.TakeTexts().size(), 1);

    const QString key = "DATABASE\\ADSTABLE\\LoginInfo\\";
    m_database->config.WriteBool(key + "Auto", true);
    m_database->config.WriteString(key + "User", "stored");
    m_database->config.WriteEncryptedString(key + "Password", "secret", 1);
    // With Auto set, the stored login takes precedence over the one used before.
    dbs.Reconnect();
    QCOMPARE(dbs.GetLogin().user, "stored");

    // A refused login leaves the database closed and shows the reason, without asking again.
    dbs.LoginAs({"anna", "wrong"});
    QVERIFY(!dbs.IsConnected());
    QCOMPARE(prompts.TakeTexts(), QStringList("refused"));

    TArvDbs second(m_database->config);  // to the same server, with the login that worked there
    second.SetLogin({"anna", "secret"});
    second.SetConnected(true);
    QVERIFY(second.IsConnected());
    QCOMPARE(prompts.TakeTexts(), QStringList());
}

void TConnectionTest::KeepsANewPassword_data()
{
    QTest::addColumn<QFile::Permissions>("project");
    QTest::newRow("in the project") << QFile::Permissions(QFile::ReadOwner | QFile::WriteOwner);
    // The project file cannot be written here, so the new password has to go to the user's file.
    QTest::newRow("in the user's file") << QFile::Permissions(QFile::ReadOwner);
}

void TConnectionTest::KeepsANewPassword()
{
    QFETCH(QFile::Permissions, project);
    // A process with special rights could write the file in spite of its permissions, and the
    // second data row would test the same as the first.
    KeepOrdinaryRights();
    TScriptedPrompts prompts;
    TArvConfig& config = m_database->config;
    config.MountUserFile();
    WriteLoginInfo(config, "ADSTABLE", TLogin{"anna", "old"});
    QVERIFY(QFile::setPermissions(config.GetProjectFileName(), project));
    m_spy->password = "new";
    prompts.AnswerLogin({"anna", "new"});
    // The stored password no longer fits, so the user is asked once and the answer is kept for the
    // next connection.
    m_database->dbs.Reconnect();
    QCOMPARE(prompts.TakeTexts(), QStringList("Login"));
    m_database->dbs.Reconnect();
    QVERIFY(m_database->dbs.IsConnected());

    // The next one comes with the project.
    QVERIFY(QFile::setPermissions(config.GetProjectFileName(), QFile::ReadOwner | QFile::WriteOwner));
    // The password kept earlier may still be in the user's file. It must not hide the newer one
    // from the project.
    WriteLoginInfo(config, "ADSTABLE", TLogin{"anna", "newest"});
    m_spy->password = "newest";
    m_database->dbs.Reconnect();
    QVERIFY(m_database->dbs.IsConnected());
}

void TConnectionTest::TellsWhyItDoesNotOpen()
{
    TScriptedPrompts prompts;
    TArvDbs& dbs = m_database->dbs;
    int events = 0;
    dbs.SetConnected(false);
    dbs.OnConnect = [&dbs, &events, step = 1] {
        // Destroys the function held by dbs while it runs. The next line still reads its captures,
        // so the caller has to run a copy.
        dbs.OnConnect = {};  // as a window does that closes with the database
        events += step;
    };
    m_spy->failing = "Connect";
    dbs.SetConnected(true);
    QVERIFY(!dbs.IsConnected());
    QCOMPARE(prompts.TakeTexts(), QStringList("Connect failed"));
    // The handler is called even though opening failed, and only once because it has removed
    // itself.
    QCOMPARE(events, 1);

    m_spy->isAvailable = false;
    // An engine that is not available at all raises an exception, unlike a failed connect, which
    // ends in a prompt.
    QVERIFY_THROWS_EXCEPTION(NqException, dbs.SetConnected(true));
}

void TConnectionTest::RefusesTypesWithoutAnEngine()
{
    TArvDbs& dbs = m_database->dbs;
    // Has to throw before anything is given up: the old type and the open connection remain.
    QVERIFY_THROWS_EXCEPTION(NqException, dbs.CreateDriver("Oracle"));
    QCOMPARE(dbs.GetDataBaseType(), "ADSTABLE");
    QVERIFY(dbs.IsConnected());
    QVERIFY(dbs.GetTypeUnavailableMessage("Oracle").endsWith("Oracle"));
}

void TConnectionTest::AsksBeforeItCloses()
{
    TArvDbs& dbs = m_database->dbs;
    // Returning false forbids closing. Both SetConnected and CreateDataBase ask without force and
    // are turned down, so the data version stays 41; only the forced close goes through.
    dbs.OnBeforeClose = [](bool forced) { return forced; };
    dbs.SetConnected(false);
    QVERIFY(dbs.IsConnected());
    QVERIFY(!dbs.CreateDataBase(36));
    QCOMPARE(m_database->config.GetDataVersion(), 41);
    QVERIFY(dbs.CloseDataBase(true));
    QVERIFY(!dbs.IsConnected());
}

void TConnectionTest::TellsThatItIsClosed()
{
    m_database->dbs.SetConnected(false);
    // False is also the answer when the table cannot be read, so it is no proof of rows. Emptying
    // the table throws instead.
    QVERIFY(!m_database->dbs.IsTableEmpty(MAT));
    try {
        m_database->dbs.EmptyTable(MAT);
        QFAIL("The table is out of reach");
    } catch (const NqException& error) {
        QVERIFY(!error.Text().isEmpty());
    }
}

ORVANE_TEST(TConnectionTest)
#include "connection_test.moc"
