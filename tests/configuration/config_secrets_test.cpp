/*
 * Checks the stored text of enciphered settings in both directions. A value written under scheme 0
 * or 1 has to give exactly the text in the table, its scheme number has to stand in the attribute
 * Version beside it, and reading takes the scheme from there. Unknown schemes and texts that do
 * not fit their scheme have to end in an NqException. Each test starts with an empty project in a
 * folder of its own.
 */
#include "configuration/config.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

class TConfigSecretsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void EnciphersAsOthersDo_data();
    void EnciphersAsOthersDo();
    void KnowsOnlyTwoSchemes();
    void TellsDamagedValues();

private:
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<TArvConfig> m_config;
};

void TConfigSecretsTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
}

void TConfigSecretsTest::EnciphersAsOthersDo_data()
{
    QTest::addColumn<int>("scheme");
    QTest::addColumn<QString>("value");
    QTest::addColumn<QString>("stored");

    QTest::newRow("older, empty") << 0 << ""
                                  << "PceFajx1cEdxxln9MfL+exUpEjWUdXW9";
    QTest::newRow("older") << 0 << "Geheim"
                           << "PceFajx1cEdxxln9MfL+exUpEjWUdXW9DKr1Akxz";
    QTest::newRow("older, umlaut") << 0 << "Müller"
                                   << "PceFajx1cEdxxln9MfL+exUpEjWUdXW9Btem9t9T";
    QTest::newRow("newer, empty") << 1 << ""
                                  << "";
    QTest::newRow("newer") << 1 << "Geheim"
                           << "62338D91470DFD12DF9D4D37";
    QTest::newRow("newer, Cyrillic") << 1 << "Ключ1"
                                     << "3F37D3956109DF163BCE";
}

void TConfigSecretsTest::EnciphersAsOthersDo()
{
    QFETCH(const int, scheme);
    QFETCH(const QString, value);
    // init() runs before each row too, so no value of an earlier row is left and the default comes
    // back.
    QCOMPARE(m_config->ReadEncryptedString("Password", "none yet"), "none yet");
    m_config->WriteEncryptedString("Password", value, scheme);
    QTEST(m_config->ReadString("Password"), "stored");
    QCOMPARE(m_config->ReadAttributeInt("Password", "Version"), scheme);
    QCOMPARE(m_config->ReadEncryptedString("Password", "none yet"), value);
}

void TConfigSecretsTest::KnowsOnlyTwoSchemes()
{
    QVERIFY_EXCEPTION_THROWN(m_config->WriteEncryptedString("Password", "x", 2), NqException);
    // The refusal has to come before anything is stored.
    QVERIFY(!m_config->KeyExists("Password"));
    m_config->WriteAttributeInt("Password", "Version", 2);
    QVERIFY_EXCEPTION_THROWN(m_config->ReadEncryptedString("Password"), NqException);
}

void TConfigSecretsTest::TellsDamagedValues()
{
    m_config->WriteEncryptedString("Password", "Geheim", 0);
    // Relabels a scheme 0 text as scheme 1, which must fail and not yield a wrong password.
    m_config->WriteAttributeInt("Password", "Version", 1);
    QVERIFY_EXCEPTION_THROWN(m_config->ReadEncryptedString("Password"), NqException);
    // With the label right again, only the text "abc" can be the reason for the second exception.
    m_config->WriteAttributeInt("Password", "Version", 0);
    m_config->WriteString("Password", "abc");
    QVERIFY_EXCEPTION_THROWN(m_config->ReadEncryptedString("Password"), NqException);
}

ORVANE_TEST(TConfigSecretsTest)
#include "config_secrets_test.moc"
