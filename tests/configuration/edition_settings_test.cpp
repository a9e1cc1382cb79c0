/*
 * Checks how the settings in a user's file follow the project file of a catalogue when a new
 * edition replaces it. Most tests write a project file, start a TArvConfig on it, change something
 * as the user would, rewrite the project file and start again; what the user changed has to stay
 * and the rest has to follow. Others let several catalogues share one user file, or call the
 * functions behind a start directly on files of their own. Starting means opening the project file
 * first and mounting the user file afterwards, which is when the settings are compared.
 */
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/edition_settings.h"
#include "configuration/prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "support/full_disk.h"
#include "support/new_user.h"
#include "support/test_runner.h"

class TEditionSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void FollowsWhatTheUserHasNotChanged_data();
    void FollowsWhatTheUserHasNotChanged();
    void TwoOpenCataloguesKeepTheirSettings();
    void CataloguesWithOneFileKeepWhatIsTheirOwn();
    void CataloguesThatSharedAllKeepWhatTheyHave();
    void ANewCatalogueLeavesTheFileToTheOldOne();
    void PassesOverAnEditionWithoutSettings();
    void KeepsAddressesThatTheUserHasAdded();
    void OffersThePriceListsOfTheEdition_data();
    void OffersThePriceListsOfTheEdition();
    void KnowsReplacedEditions();
    void StartsOnAFullDisk();
    void FollowsWhatTheUserChoosesInAnEarlierEdition();

private:
    QString InFolder(const QString& name) const { return m_folder->filePath(name); }
    // Calling this again with the same object stands for the next start of the program.
    void Start(TArvConfig& config) const;
    void StartBrand(TArvConfig& config, const QString& identifier, const QStringList& priceLists) const;
    void StartWithOlderProgram(TArvConfig& north) const;

    // Held by pointer so that init can replace the folder; the old one is deleted with its files.
    std::unique_ptr<QTemporaryDir> m_folder;
};

namespace {

const QString folderKey = "USER\\Update\\Download\\File\\Folder";
const QString recipientKey = "USER\\Bestellung\\EMPFAENGER\\Email";
const QString addressesKey = "USER\\BestellAdressen\\Sender";

void WriteAddresses(IArvConfigNat& file, const QStringList& streets)
{
    // Deletes the whole branch first. A shorter list would otherwise leave entries behind the new
    // count, and fields such as Phone would survive in addresses that are meant to be new.
    file.DeleteKey(addressesKey);
    file.WriteAttributeInt(addressesKey, "Count", int(streets.size()));
    for (int i = 0; i < streets.size(); ++i)
        file.WriteString(addressesKey + "\\ADRESS" + QString::number(i) + "\\Street", streets[i]);
}

// Reads as many entries as Count says. Entries left over behind that number do not show here, so a
// test that cares has to look at the sub keys as well.
QStringList ReadAddresses(const IArvConfigNat& file)
{
    QStringList streets;
    for (int i = 0; i < file.ReadAttributeInt(addressesKey, "Count"); ++i)
        streets += file.ReadString(addressesKey + "\\ADRESS" + QString::number(i) + "\\Street");
    return streets;
}

// "DE EUR" and so on; the first is shown
void WritePrices(IArvConfigNat& file, const QStringList& lists)
{
    TLandCodeRecs countries;
    QStringList lands;
    QStringList currencies;
    for (const QString& list : lists) {
        // "DE EUR" is split at the blank into country DE and currency EUR.
        lands += list.section(u' ', 0, 0);
        currencies += list.section(u' ', 1);
        countries.AddSimple(lands.last(), currencies.last(), true, {}, {});
    }
    // Several countries may share a currency: DE EUR, FR EUR and CH CHF give three countries, but
    // only EUR and CHF as currencies.
    currencies.removeDuplicates();
    countries.SaveToConfig(file, landCodesKey);
    file.Write(keys::PriceCountries, lands);
    file.Write(keys::Currencies, currencies);
    // Needs at least one list, as the first is taken as the one shown.
    file.Write(keys::PriceCountry, lands[0]);
    file.Write(keys::Currency, lists[0].section(u' ', 1));
}

}  // namespace

void TEditionSettingsTest::init()
{
    // Settings that an earlier test left in the user's file would count as changes made by the
    // user here.
    BeginAsNewUser();
    m_folder = std::make_unique<QTemporaryDir>();
}

void TEditionSettingsTest::Start(TArvConfig& config) const
{
    // A failed check leaves only this helper: the user file is then not mounted, but the calling
    // test runs on.
    QVERIFY(config.OpenProjectFile(InFolder("Arv.nqk")));
    config.MountUserFile();
}

void TEditionSettingsTest::FollowsWhatTheUserHasNotChanged_data()
{
    // The key the user changes before the new edition comes, and the folder expected afterwards.
    // The edition itself goes from "old" to "new".
    QTest::addColumn<QString>("changedKey");
    QTest::addColumn<QString>("folder");

    QTest::newRow("nothing changed") << ""
                                     << "new";
    QTest::newRow("another place") << folderKey << "own";
    // Folder and URL both say where updates come from. When the user has entered a URL, the folder
    // stays at "old" too, so that the two are not mixed from different hands. A proxy does not
    // name a place, so it leaves the folder free to follow.
    QTest::newRow("another kind of place") << "USER\\Update\\Download\\Http\\URL"
                                           << "old";
    QTest::newRow("own proxy") << "USER\\Update\\Download\\Http\\ProxyHost"
                               << "new";
}

void TEditionSettingsTest::FollowsWhatTheUserHasNotChanged()
{
    QFETCH(const QString, changedKey);
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    project.WriteString(folderKey, "old");
    project.WriteString("USER\\Update\\Download\\Http\\URL", "");
    project.WriteString("USER\\Update\\Download\\Http\\ProxyHost", "");
    TArvConfig config;
    Start(config);
    // A key that the project file does not have at all; it must survive the new edition.
    config.WriteString("USER\\Own", "own");
    if (!changedKey.isEmpty())
        config.WriteString(changedKey, "own");

    project.WriteString(folderKey, "new");
    // The second start finds an unchanged edition. It must not undo the first, nor take a value
    // that came from the edition for one of the user's.
    for (int starts = 0; starts < 2; ++starts) {
        Start(config);
        QTEST(config.ReadString(folderKey), "folder");
        QCOMPARE(config.ReadString("USER\\Own"), "own");
        if (!changedKey.isEmpty())
            QCOMPARE(config.ReadString(changedKey), "own");
    }
}

void TEditionSettingsTest::TwoOpenCataloguesKeepTheirSettings()
{
    // Both stay open at once. The second one mounts the user file that the first already uses, and
    // its folder value takes the place of the first one's.
    std::array<TArvConfig, 2> catalogues;
    for (int i = 0; i < 2; ++i) {
        const QString file = InFolder(QString::number(i) + "/Arv.nqk");
        QDir().mkpath(QFileInfo(file).path());
        TArvConfigXMLFast(file).WriteString(folderKey, QString::number(i));
        QVERIFY(catalogues.at(i).OpenProjectFile(file));
        catalogues.at(i).MountUserFile();
    }
    QCOMPARE(catalogues[0].GetUserFileName(), catalogues[1].GetUserFileName());
    for (int i = 0; i < 2; ++i) {
        // Brings the catalogue's own values back into the shared file: 0 reads "0" again although
        // 1 was mounted last, and then 1 reads "1".
        catalogues.at(i).FollowOwnEdition();
        QCOMPARE(catalogues.at(i).ReadString(folderKey), QString::number(i));
    }
}

void TEditionSettingsTest::StartBrand(TArvConfig& config, const QString& identifier,
                                      const QStringList& priceLists) const
{
    TArvConfigXMLFast project(InFolder(identifier + ".nqk"));
    project.WriteString(keys::CatalogIdentifier.key, identifier);
    project.WriteString(recipientKey, identifier.toLower() + "@example.com");
    project.WriteString(folderKey, identifier);
    WritePrices(project, priceLists);
    QVERIFY(config.OpenProjectFile(project.FileName()));
    config.MountUserFile();
}

void TEditionSettingsTest::CataloguesWithOneFileKeepWhatIsTheirOwn()
{
    const QStringList northern = {"DE EUR", "AT EUR"}, southern = {"DE EUR", "IT EUR"};
    TArvConfig north, south;
    StartBrand(north, "NORTH", northern);
    // These changes are of two sorts. Recipient, price country, filter, quotation and update
    // source belong to the catalogue NORTH; the addresses and the proxy belong to the user and are
    // to be seen in SOUTH too.
    WriteAddresses(north, {"Own Street"});
    north.WriteString(recipientKey, "own@north.example");
    north.Write(keys::PriceCountry, "AT");
    north.WriteString("USER\\SNRFilter\\Filter0\\Value", "100");
    north.WriteString("USER\\Quotation\\QuotationNqK", "north.ovo");
    north.WriteString("USER\\Update\\Download\\Http\\ProxyHost", "proxy");
    north.WriteString(folderKey, "own source");

    StartBrand(south, "SOUTH", southern);  // while the other is open
    QCOMPARE(south.GetUserFileName(), north.GetUserFileName());
    // SOUTH begins with the values of its own edition, not with those just entered for NORTH,
    // although both use one file.
    QCOMPARE(south.ReadString(recipientKey), "south@example.com");
    QCOMPARE(south.Read(keys::PriceCountry), "DE");
    QCOMPARE(south.Read(keys::PriceCountries), QStringList({"DE", "IT"}));
    QVERIFY(!south.KeyExists("USER\\SNRFilter\\Filter0"));
    QCOMPARE(south.ReadString("USER\\Quotation\\QuotationNqK"), "");
    QCOMPARE(south.ReadString(folderKey), "SOUTH");
    QCOMPARE(south.ReadString("USER\\Update\\Download\\Http\\ProxyHost"), "proxy");
    QCOMPARE(ReadAddresses(south), QStringList("Own Street"));
    south.WriteString(recipientKey, "own@south.example");
    south.Write(keys::PriceCountry, "IT");

    // A later edition under another identifier, which is still expected to get back what was kept
    // for NORTH while SOUTH had the file.
    StartBrand(north, "NORTH2", northern);
    QCOMPARE(north.ReadString(recipientKey), "own@north.example");
    QCOMPARE(north.Read(keys::PriceCountry), "AT");
    QCOMPARE(north.ReadString("USER\\SNRFilter\\Filter0\\Value"), "100");
    StartBrand(south, "SOUTH2", southern);
    QCOMPARE(south.ReadString(recipientKey), "own@south.example");
    QCOMPARE(south.Read(keys::PriceCountry), "IT");

    // Resets the settings to those of the project file, so the recipient now comes from SOUTH2.
    // The values put aside for the other catalogue must not be touched by it, as the next start
    // shows.
    south.Storage().UpdateUserFileFromProject();
    QCOMPARE(south.ReadString(recipientKey), "south2@example.com");
    StartBrand(north, "NORTH2", northern);
    QCOMPARE(north.ReadString(recipientKey), "own@north.example");
}

// It left no owner in the user's file.
void TEditionSettingsTest::StartWithOlderProgram(TArvConfig& north) const
{
    StartBrand(north, "NORTH", {"DE EUR"});
    north.WriteString(recipientKey, "own@example.com");
    // Has to come after the start, which leaves this branch in the file. The next start then meets
    // settings without an owner.
    TArvConfigXMLFast(north.GetUserFileName()).DeleteKey("CATALOGUE");
}

void TEditionSettingsTest::CataloguesThatSharedAllKeepWhatTheyHave()
{
    TArvConfig north, south;
    StartWithOlderProgram(north);
    // The folder beside the user file shows that SOUTH has been in use as well. It therefore keeps
    // the recipient entered in the shared file, even though NORTH starts first and takes the file
    // over.
    QVERIFY(QDir().mkpath(QFileInfo(north.GetUserFileName()).path() + "/SOUTH"));
    StartBrand(north, "NORTH", {"DE EUR"});
    StartBrand(south, "SOUTH", {"DE EUR"});
    QCOMPARE(south.ReadString(recipientKey), "own@example.com");
}

void TEditionSettingsTest::ANewCatalogueLeavesTheFileToTheOldOne()
{
    TArvConfig north, south;
    StartWithOlderProgram(north);
    const QString folder = QFileInfo(north.GetUserFileName()).path() + "/NORTH";
    QVERIFY(QDir().mkpath(folder));
    // Here NORTH has the folder, with a mark in it, and SOUTH has none. SOUTH starts first but
    // counts as new: it gets its own recipient, and the file's old settings wait for NORTH.
    WriteTextToFile(folder + "/CATALOGUE.mark", {});
    StartBrand(south, "SOUTH", {"DE EUR"});
    QCOMPARE(south.ReadString(recipientKey), "south@example.com");
    StartBrand(north, "NORTH", {"DE EUR"});
    QCOMPARE(north.ReadString(recipientKey), "own@example.com");
}

void TEditionSettingsTest::PassesOverAnEditionWithoutSettings()
{
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    project.WriteString(folderKey, "old");
    TArvConfig config;
    Start(config);
    // An edition that brings no settings at all. It must not clear the user's values, and it must
    // not become the state to compare with: "old" would then look like the user's own entry and
    // "new" would not be taken over.
    project.DeleteKey("USER");
    Start(config);
    QCOMPARE(config.ReadString(folderKey), "old");
    project.WriteString(folderKey, "new");
    Start(config);
    QCOMPARE(config.ReadString(folderKey), "new");
}

void TEditionSettingsTest::KeepsAddressesThatTheUserHasAdded()
{
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    WriteAddresses(project, {"Old Street", "Closed Branch", "Branch"});
    TArvConfig config;
    Start(config);
    // The user's list is that of the edition with Own Street added. Comparing with the old edition
    // shows that Old Street and Closed Branch came from there, so they go when the new edition
    // lacks them, while Own Street stays behind the new ones.
    WriteAddresses(config, {"Old Street", "Closed Branch", "Branch", "Own Street"});
    // An empty field that the edition does not have must not count as a change; otherwise Old
    // Street would be kept as an address of the user.
    config.WriteString(addressesKey + "\\ADRESS0\\Phone", "");  // the order page writes all fields
    WriteAddresses(project, {"New Street", "Branch"});
    Start(config);
    QCOMPARE(ReadAddresses(config), QStringList({"New Street", "Branch", "Own Street"}));
    // Four addresses have become three. The fourth entry has to be gone from the file, not just
    // hidden behind Count.
    QCOMPARE(config.ReadSubKeyNames(addressesKey).size(), 3);
}

void TEditionSettingsTest::OffersThePriceListsOfTheEdition_data()
{
    // The choice made under the first edition, and what is shown under the second one, which has
    // lost CH and gained AT.
    QTest::addColumn<QString>("chosen");
    QTest::addColumn<QString>("shown");

    QTest::newRow("none") << ""
                          << "DE EUR";
    QTest::newRow("still there") << "FR EUR"
                                 << "FR EUR";
    // A choice that no longer exists falls back to the first list of the new edition.
    QTest::newRow("gone") << "CH CHF"
                          << "DE EUR";
    QTest::newRow("own price list") << "PL PLN"
                                    << "PL PLN";
    // DE is still there, but not with CHF. Country and currency are judged as a pair, so the
    // fallback applies here too.
    QTest::newRow("currency of older data") << "DE CHF"
                                            << "DE EUR";
}

void TEditionSettingsTest::OffersThePriceListsOfTheEdition()
{
    QFETCH(const QString, chosen);
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    WritePrices(project, {"DE EUR", "FR EUR", "CH CHF"});
    TArvConfig config;
    Start(config);
    // A list of the user's own has to exist before it can be chosen. WritePrices also sets the
    // shown country to DE, so it must run before the choice is written below.
    if (chosen == "PL PLN")
        WritePrices(config, {"DE EUR", "FR EUR", "CH CHF", "PL PLN"});
    if (!chosen.isEmpty()) {
        config.Write(keys::PriceCountry, chosen.section(u' ', 0, 0));
        config.Write(keys::Currency, chosen.section(u' ', 1));
    }

    WritePrices(project, {"DE EUR", "FR EUR", "AT EUR"});
    Start(config);
    QTEST(config.Read(keys::PriceCountry) + u' ' + config.Read(keys::Currency), "shown");
    // The user's own country comes after those of the edition. CH was the edition's and has to
    // vanish with it.
    const QStringList own = chosen == "PL PLN" ? QStringList("PL") : QStringList();
    QCOMPARE(config.Read(keys::PriceCountries), QStringList({"DE", "FR", "AT"}) + own);
    TLandCodeRecs countries;
    countries.LoadFromConfig(config, landCodesKey);
    // The country records are stored apart from the list of countries, so both must have followed.
    QCOMPARE(countries.Count(), 3 + own.size());
    QCOMPARE(countries.GetCurrencyOfCountry("AT"), "EUR");
}

// The programs before have written down nothing about them.
void TEditionSettingsTest::KnowsReplacedEditions()
{
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    TArvConfig config;
    // Opened without mounting the user file: a start would write down which edition the settings
    // came from, and this test needs them without that.
    QVERIFY(config.OpenProjectFile(project.FileName()));
    WriteAddresses(project, {"First Street"});
    TArvConfigXMLFast userFile(config.Storage().CreateUserFile());
    WriteAddresses(userFile, {"First Street", "Own Street"});
    // Copies beside the project file stand for the editions it replaced. The user's list matches
    // the older one, so First Street is recognised as the edition's and replaced. With the later
    // copy alone it would pass for the user's own address.
    QVERIFY(QFile::copy(project.FileName(), InFolder("Arv_20250101.~wk")));
    WriteAddresses(project, {"Second Street"});
    QVERIFY(QFile::copy(project.FileName(), InFolder("Arv_20260101.~wk")));

    WriteAddresses(project, {"Third Street"});
    Start(config);
    QCOMPARE(ReadAddresses(config), QStringList({"Third Street", "Own Street"}));
}

void TEditionSettingsTest::StartsOnAFullDisk()
{
    TArvConfigXMLFast project(InFolder("Arv.nqk"));
    project.WriteString(folderKey, "old");
    TArvConfig config;
    Start(config);
    project.WriteString(folderKey, "new");
    {
        // Limits the disk until the end of this block. The start has to succeed with the settings
        // as they were.
        const TFullDisk disk(100);
        Start(config);
        QCOMPARE(config.ReadString(folderKey), "old");
    }
    // The failed attempt must not be noted as done, or the new folder would not be taken over now
    // that there is room again.
    Start(config);
    QCOMPARE(config.ReadString(folderKey), "new");
}

void TEditionSettingsTest::FollowsWhatTheUserChoosesInAnEarlierEdition()
{
    TArvConfigXMLFast oldProject(InFolder("27.nqk")), project(InFolder("28.nqk"));
    TArvConfigXMLFast oldFile(InFolder("27.cfg"));
    WriteAddresses(oldProject, {"Old Street"});
    WriteAddresses(oldFile, {"Old Street"});
    // Has to come before the copy, so that both files agree on what came from the old edition.
    FollowEdition(oldProject, oldFile);
    QVERIFY(QFile::copy(InFolder("27.cfg"), InFolder("28.cfg")));
    TArvConfigXMLFast file(InFolder("28.cfg"));
    // Remembers the state of the earlier file. Later differences from it are what the user has
    // chosen there since.
    NoteEarlierSettings(file, InFolder("27.cfg"));
    WriteAddresses(project, {"New Street"});
    FollowEdition(project, file);

    const auto follow = [&](const QStringList& streets) {
        WriteAddresses(oldFile, streets);
        FollowEarlierSettings(project, file);
        return ReadAddresses(file);
    };
    // Just the difference is carried over: Own Street is new in the earlier file, while Old Street
    // was there before and does not push out New Street.
    QCOMPARE(follow({"Old Street", "Own Street"}), QStringList({"New Street", "Own Street"}));
    WriteAddresses(oldProject, {"Corrected Street"});  // is installed over that edition
    // Changes the earlier file too, but through its edition. Corrected Street is not the user's
    // choice and must not reach the newer file.
    FollowEdition(oldProject, oldFile);
    QCOMPARE(follow({"Corrected Street", "Own Street"}), QStringList({"New Street", "Own Street"}));
    // What is missing in the earlier file is not taken away from the newer one.
    QCOMPARE(follow({"Corrected Street"}), QStringList({"New Street", "Own Street"}));  // as after a reset

    // This edition was tried on a new computer before the earlier one's data came there.
    WriteAddresses(oldFile, {"Corrected Street", "Own Street"});
    TArvConfigXMLFast begunAlone(InFolder("28 alone.cfg"));
    WriteAddresses(begunAlone, {"New Street"});
    FollowEdition(project, begunAlone);
    // This file did not start as a copy, so there is no common state to compare with. Own Street
    // is still told apart from Corrected Street, which belongs to the earlier edition.
    NoteLateSettings(begunAlone, InFolder("27.cfg"));
    FollowEarlierSettings(project, begunAlone);
    QCOMPARE(ReadAddresses(begunAlone), QStringList({"New Street", "Own Street"}));
}

ORVANE_TEST(TEditionSettingsTest)
#include "edition_settings_test.moc"
