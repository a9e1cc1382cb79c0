/*
 * Checks which language the configuration settles on when the chosen one, the offered ones and the
 * host's wishes disagree, and how language codes are looked up. Each test starts with an empty
 * project in a new folder, writes keys to it and asks for the resulting language. The current
 * language belongs to the whole process and not to a configuration, so cleanup sets it back to
 * German after each test.
 */
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/languages.h"
#include "foundation/text/translation.h"
#include "support/test_runner.h"

class TConfigLanguagesTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { SetCurrentLanguage("DE"); }
    void OffersOnlyWhatIsThere();
    void KeepsTheChoice();
    void LetsHostsChooseFromTheWholeTable();
    void FindsTheInstalledLanguages();
    void KnowsTheLanguages();
    void FindsLanguagesOfTheSystem_data();
    void FindsLanguagesOfTheSystem();

private:
    // Declared before the configuration, so the folder is still there when the configuration is
    // destroyed at the end.
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<TArvConfig> m_config;
};

void TConfigLanguagesTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
}

void TConfigLanguagesTest::OffersOnlyWhatIsThere()
{
    for (const auto& chosen : {keys::ViewerLanguage, keys::DatabaseLanguage, keys::DocumentLanguage})
        m_config->Write(chosen, "IT");
    // IT isn't on offer. With no list at all the answer is DE, with a list it is the first entry,
    // here EN. The stored choice remains IT.
    QCOMPARE(m_config->GetViewerLanguage(), "DE");
    for (const auto& offered : {keys::ViewerLanguages, keys::DatabaseLanguages, keys::DocumentLanguages})
        m_config->Write(offered, {"EN", "FR"});
    QCOMPARE(m_config->GetViewerLanguage(), "EN");
    m_config->GetFieldCaption("KATALOG", "K_VARI");
    QCOMPARE(CurrentLanguage(), "DE");  // a look-up chooses nothing
    QCOMPARE(m_config->GetDatabaseLanguage(), "EN");
    QCOMPARE(m_config->GetDocumentLanguage(), "EN");
    QCOMPARE(m_config->Read(keys::ViewerLanguage), "IT");
}

void TConfigLanguagesTest::KeepsTheChoice()
{
    m_config->Write(keys::ViewerLanguages, {"DE", "FR"});
    m_config->SetViewerLanguage("FR");
    QCOMPARE(CurrentLanguage(), "FR");
    TArvConfig other;
    // A second configuration sees only what is in the file, so the choice must have been saved.
    QVERIFY(other.OpenProjectFile(m_config->GetProjectFileName()));
    QCOMPARE(other.GetViewerLanguage(), "FR");
}

void TConfigLanguagesTest::LetsHostsChooseFromTheWholeTable()
{
    m_config->Write(keys::ViewerLanguage, "IT");
    // Asking for the whole table has no effect until host mode is on.
    QCOMPARE(m_config->GetViewerLanguages(true), QStringList("DE"));
    m_config->SetHostMode(true);
    QCOMPARE(m_config->GetViewerLanguages(false), QStringList("DE"));
    QCOMPARE(m_config->GetViewerLanguages(true).size(), 33);
    QCOMPARE(m_config->GetViewerLanguage(), "DE");
    m_config->SetViewerLanguage("PB");
    QCOMPARE(m_config->GetViewerLanguage(), "PB");
    // In host mode the choice is kept in memory, and the project file still says IT.
    QCOMPARE(m_config->Read(keys::ViewerLanguage), "IT");
    m_config->SetConfiguredLanguagesOnly(true);
    QCOMPARE(m_config->GetViewerLanguages(true), QStringList("DE"));
}

void TConfigLanguagesTest::FindsTheInstalledLanguages()
{
    m_config->Write(keys::InstallLanguages, {"EN", "FR"});
    m_config->Write(keys::ViewerLanguages, {"EN", "FR"});
    // Without a choice the first installed language counts. The viewer's install language follows
    // the general one until it has a key of its own.
    QCOMPARE(m_config->GetInstallLanguage(), "EN");
    m_config->Write(keys::InstallLanguage, "FR");
    QCOMPARE(m_config->GetInstallViewerLanguage(), "FR");
    m_config->Write(keys::InstallViewerLanguage, "EN");
    QCOMPARE(m_config->GetInstallViewerLanguage(), "EN");
}

void TConfigLanguagesTest::KnowsTheLanguages()
{
    QCOMPARE(IndexOfLanguage("fr"), 2);
    QCOMPARE(IndexOfLanguage("XX"), -1);
    QCOMPARE(GetLanguageCaption("pb", false), "Português(BRA)");
    QCOMPARE(GetLanguageCaption("EN", true), "!!Englisch (English)");
    QCOMPARE(GetLanguageCaption("XX", true), "");
}

void TConfigLanguagesTest::FindsLanguagesOfTheSystem_data()
{
    QTest::addColumn<int>("langId");
    QTest::addColumn<QString>("code");

    // The low ten bits of a Windows language ID are the primary language. 0x0809 and 0x0C09 share
    // 0x09; the first has an entry of its own, the second falls back to US.
    QTest::newRow("its own sublanguage") << 0x0809 << "EN";
    QTest::newRow("another sublanguage") << 0x0C09 << "US";
    QTest::newRow("first of two") << 0x041A << "HR";
    QTest::newRow("unknown") << 0x0436 << "none";
}

void TConfigLanguagesTest::FindsLanguagesOfTheSystem()
{
    QFETCH(const int, langId);
    QTEST(LanguageCodeForLangId(quint16(langId), "none"), "code");
}

ORVANE_TEST(TConfigLanguagesTest)
#include "config_languages_test.moc"
