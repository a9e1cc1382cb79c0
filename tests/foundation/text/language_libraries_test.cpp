/*
 * Checks how translations are loaded from shared libraries and how a text marked with "!!" finds
 * its translation. Each test fills a fresh temporary folder with prebuilt libraries under chosen
 * names, then points a TNqLPluginManager at it and loads them. Once activated, a manager serves
 * the free functions such as TranslateText, which also depend on the current language. Since both
 * reach beyond the test object, managers are local to a test and cleanup restores the language.
 */
#include "foundation/text/language_libraries.h"

#include "support/scripted_prompts.h"
#include "support/test_runner.h"

class TLanguageLibrariesTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void Translates_data();
    void Translates();
    void TakesEnglishWhereAnsiLacksTheLetters();
    void LeavesTextsAloneWithoutLibraries();
    void GoesOnWithoutBrokenLibraries();
    void LoadsOnlyItsOwnLibrariesAndOnce();
    void DescribesTheLanguages();
    void GivesTextsByNumber();

private:
    QString Place(const QString& name) const { return m_folder->filePath(name); }
    void Install(const QString& library, const QString& name) const;
    void InstallGoodLibraries() const;

    std::unique_ptr<QTemporaryDir> m_folder;
};

// Replacing the pointer also deletes the previous test's folder, so no library is left over from
// one test to the next.
void TLanguageLibrariesTest::init() { m_folder = std::make_unique<QTemporaryDir>(); }

// The current language outlives a test, and several tests switch it to French.
void TLanguageLibrariesTest::cleanup() { SetCurrentLanguage("DE"); }

void TLanguageLibrariesTest::Install(const QString& library, const QString& name) const
{
    // QFile::copy doesn't overwrite, so a name can be installed once per test. A failure leaves
    // just this helper, and the test goes on, marked as failed.
    QVERIFY(QFile::copy(GetProgramDir() + "/foundation/languages/" + library + ".so", Place(name)));
}

void TLanguageLibrariesTest::InstallGoodLibraries() const
{
    for (const QString& language : QStringList{"de", "en", "fr"})
        Install("good_" + language, "locale_" + language + ".so");
}

void TLanguageLibrariesTest::Translates_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("german");
    QTest::addColumn<QString>("american");
    QTest::addColumn<QString>("french");

    QTest::newRow("in all languages") << "!!Abbruch"
                                      << "Abbrechen"
                                      << "Cancel"
                                      << "Annuler";
    QTest::newRow("special characters") << "!!Größe \"%s\"\n\\"
                                        << "Größe \"%s\"\n\\"
                                        << "Size \"%s\"\n\\"
                                        << "Taille \"%s\"\n\\";
    // A missing translation is looked up in English before anything else is tried.
    QTest::newRow("not in French") << "!!ohne Französisch"
                                   << "ohne Französisch"
                                   << "without French"
                                   << "without French";
    // If English lacks the key too, the key itself is shown without its marker. The German text
    // differs from the key here, which tells a real translation from this fallback.
    QTest::newRow("only in German") << "!!nur ein Schlüssel"
                                    << "nur Deutsch"
                                    << "nur ein Schlüssel"
                                    << "nur ein Schlüssel";
    // Keys are compared with their letter case, so even German falls back to the key.
    QTest::newRow("other letter case") << "!!abbruch"
                                       << "abbruch"
                                       << "abbruch"
                                       << "abbruch";
    QTest::newRow("of the installer") << "!!Installieren"
                                      << "Installieren"
                                      << "Installieren"
                                      << "Installieren";
    QTest::newRow("lone marker") << "!!"
                                 << ""
                                 << ""
                                 << "";
    // The marker counts only at the very beginning; after a space the text comes back unchanged,
    // marker included.
    QTest::newRow("no key") << " !!Abbruch"
                            << " !!Abbruch"
                            << " !!Abbruch"
                            << " !!Abbruch";
}

void TLanguageLibrariesTest::Translates()
{
    InstallGoodLibraries();
    TNqLPluginManager manager(m_folder->path());
    ActivateLanguageLibraries(manager);

    QFETCH(const QString, text);
    SetCurrentLanguage("FR");
    QTEST(TranslateText(text, "DE"), "german");
    QTEST(TranslateText(text, "US"), "american");  // there is no such library, so it is English
    QTEST(TranslateText(text), "french");
}

void TLanguageLibrariesTest::TakesEnglishWhereAnsiLacksTheLetters()
{
    InstallGoodLibraries();
    TNqLPluginManager manager(m_folder->path());
    manager.Activate();
    SetCurrentLanguage("FR");
    // The French entry can't be written in ANSI, so English replaces it; the next line shows that
    // other French texts stay French.
    QCOMPARE(TranslateToAnsi("!!Cyrillisch"), "Cyrillic");
    QCOMPARE(TranslateToAnsi("!!Abbruch"), "Annuler");
}

void TLanguageLibrariesTest::LeavesTextsAloneWithoutLibraries()
{
    // Without an active manager even the marker stays. An active one without libraries removes it,
    // and leaving the block destroys the manager and brings the first state back.
    QCOMPARE(TranslateText("!!Abbruch"), "!!Abbruch");
    {
        TNqLPluginManager manager(m_folder->path());
        // The expected warning has to be announced before the call that causes it; the test also
        // fails if it doesn't arrive.
        QTest::ignoreMessage(QtWarningMsg, qPrintable("There is no language library in " + m_folder->path()));
        manager.Activate();
        QCOMPARE(TranslateText("!!Abbruch"), "Abbruch");
        QCOMPARE(GetTextOfId("FR", 1), "FR??");
    }
    QCOMPARE(TranslateText("!!Abbruch"), "!!Abbruch");
}

void TLanguageLibrariesTest::GoesOnWithoutBrokenLibraries()
{
    Install("good_de", "locale_de.so");
    Install("good_en", "locale_en.so");
    QFile noLibrary(Place("locale_fr.so"));
    QVERIFY(noLibrary.open(QFile::WriteOnly) && noLibrary.write("Bonjour") > 0);
    // Closing writes the bytes out, so the loader meets a file with content that is no library.
    noLibrary.close();
    Install("incomplete_us", "locale_u1.so");
    Install("stale_us", "locale_u2.so");

    // Must exist before Activate, because it collects the messages shown while loading.
    TScriptedPrompts prompts;
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("locale_fr"));
    const QString stale = Place("locale_u2.so") + " is left out: it has version 4.0.36.2, not 4.0.37.1";
    QTest::ignoreMessage(QtWarningMsg, qPrintable(stale));
    TNqLPluginManager manager(m_folder->path());
    manager.Activate();

    // The outdated library causes a warning but no prompt, so just two of the three bad files
    // appear here.
    QCOMPARE(prompts.TakeTexts(),
             QStringList({"Error loading Plugin \"" + Place("locale_fr.so") + '"',
                          "Error loading Plugin-Data \"" + Place("locale_u1.so") + '"'}));
    QCOMPARE(manager.GetLanguageCodesText(), "DE,EN");
    QCOMPARE(TranslateText("!!Abbruch", "FR"), "Cancel");
}

void TLanguageLibrariesTest::LoadsOnlyItsOwnLibrariesAndOnce()
{
    InstallGoodLibraries();
    Install("good_de", "Install_locale_de.so");
    // A folder whose name fits the pattern must not be taken for a library.
    QVERIFY(QDir(m_folder->path()).mkdir("locale_us.so"));

    TNqLPluginManager viewer(m_folder->path());
    // Returning false keeps a library from being loaded, so French is absent below.
    viewer.OnBeforeLoad = [](const QString& fileName) { return fileName != "locale_fr.so"; };
    TNqLPluginManager installer(m_folder->path());
    // FileName acts as a prefix: the installer sees just the library that carries it, and the
    // viewer, without one, passes that library by.
    installer.FileName = "Install_";
    viewer.Activate();
    installer.Activate();
    // A second activation must not add the same languages again.
    viewer.Activate();
    QCOMPARE(viewer.GetLanguageCodesText(), "DE,EN");
    // The entry joins code, name, a number and the file name, which is given in lower case
    // although it was installed with a capital.
    QCOMPARE(installer.GetLanguageList(), QStringList("DE|!!Deutsch|1|install_locale_de.so"));
}

void TLanguageLibrariesTest::DescribesTheLanguages()
{
    InstallGoodLibraries();
    TNqLPluginManager manager(m_folder->path());
    manager.LoadPlugins();
    QCOMPARE(manager.FindPlugin("fr")->Language().fullName, "!!Französisch");
    QCOMPARE(manager.GetMaxEntry("FR"), 5);
    QCOMPARE(manager.GetMaxEntry("US"), 0);
    QVERIFY(manager.GetFlagBitmap("FR").startsWith("<svg") &&
            manager.GetFlagBitmap("FR").endsWith("</svg>\n"));
    QVERIFY(manager.GetFlagBitmap("US").isEmpty());

    QStringList codes{"US", "de", "FR", "US"};
    // Both entries for US go, and "de" is found despite its lower case and keeps it.
    manager.RemoveUnavailableLanguages(codes);
    QCOMPARE(codes, QStringList({"de", "FR"}));

    // Later libraries move up after a deletion, so EN is now 0, FR is 1, and index 2 is out of
    // range.
    manager.DeletePlugin(0);
    QCOMPARE(manager.GetLanguageCodes(), QStringList({"EN", "FR"}));
    QVERIFY_EXCEPTION_THROWN(manager.GetPlugin(2), std::out_of_range);
}

void TLanguageLibrariesTest::GivesTextsByNumber()
{
    QLibrary library(GetProgramDir() + "/foundation/languages/good_de.so");
    const TStringResources texts = StringResourcesOf(library);
    QCOMPARE(LoadWideResourceString(texts, 1), "Abbrechen");
    QCOMPARE(LoadWideResourceString(texts, 999), "");
    // Without a buffer the full length is returned, 9 for "Abbrechen", so a caller can measure
    // first.
    QCOMPARE(ReadStringResource(texts, 1, nullptr, 0), 9);
    std::u16string buffer(6, u'?');
    // A size of 5 leaves room for four characters and the closing null. The sixth character keeps
    // its question mark, which shows that nothing is written past the given size.
    QCOMPARE(ReadStringResource(texts, 1, buffer.data(), 5), 4);
    QCOMPARE(QString::fromStdU16String(buffer), QString("Abbr") + QChar() + '?');
    QCOMPARE(ReadStringResource(texts, 1, buffer.data(), 1), 0);
}

ORVANE_TEST(TLanguageLibrariesTest)
#include "language_libraries_test.moc"
