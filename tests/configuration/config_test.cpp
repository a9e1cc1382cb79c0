/*
 * Tests the configuration that works on top of the storage, above all its variants. A variant
 * repeats the paths of the main keys below Variants and its name: EditVariant sends writes there,
 * ReadVariant makes reads look there, but only for keys marked as valid. Further tests deal with
 * the versions of data and file, with folders and relative paths, captions by language, and
 * descriptions that are held until they change. init() opens an empty project for a new user; the
 * user file is mounted only by the tests that need it.
 */
#include "configuration/config.h"

#include "configuration/config_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "foundation/text/translation.h"
#include "support/new_user.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

class TConfigTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void ReadsValidKeysOfVariant();
    void WritesOnlyTheVariant();
    void KeepsTheUsersPartOfAVariantOnADisc();
    void PrunesVariants();
    void ComparesKeys();
    void KeepsTheDataVersion();
    void ChecksTheFileVersion();
    void ChoosesTheLocalFolder();
    void NamesTheCatalogue();
    void CompletesStoredTextsByTranslations();
    void RefusesDamagedUserFile();
    void ReadsTheProgramsOwnSwitches();
    void NotesTheProgramInTheUserFile();
    void FindsWhatLiesBesideTheProject();
    void TellsBrokenSeals();
    void ReadsDates();
    void SharesDescriptionsUntilTheyChange();

private:
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<TArvConfig> m_config;
};

void TConfigTest::init()
{
    BeginAsNewUser();
    m_folder = std::make_unique<QTemporaryDir>();
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
}

void TConfigTest::ReadsValidKeysOfVariant()
{
    m_config->WriteString("VIEWER\\X", "main");
    m_config->WriteString("VIEWER\\Y", "main");
    m_config->WriteString("Variants\\V\\VIEWER\\X", "variant");
    m_config->ReadVariant = "V";
    // A value in the variant is not enough: as long as its key is not marked as valid, the main
    // value is read.
    QCOMPARE(m_config->ReadString("VIEWER\\X"), "main");
    m_config->MarkVariantKeyValid("VIEWER\\X", "V");
    QCOMPARE(m_config->ReadString("VIEWER\\X"), "variant");
    QCOMPARE(m_config->ReadString("VIEWER\\Y"), "main");
    // Marking a key covers the branch below it. Y is absent from the variant and now counts as
    // absent, where before the mark its main value was read.
    m_config->MarkVariantKeyValid("VIEWER", "V");
    QCOMPARE(m_config->ReadString("VIEWER\\Y", "absent"), "absent");
    QCOMPARE(m_config->ReadSubKeyNames("VIEWER"), QStringList("X"));
}

void TConfigTest::WritesOnlyTheVariant()
{
    m_config->MountUserFile();
    m_config->SetSubKeyNames("Names", {"A", "B"});
    // Taken before the variant is edited, to show later that the main keys have not changed.
    const QStringList before = m_config->ReadSubKeyPaths({});
    const QString picture = m_folder->filePath("a.png");

    m_config->EditVariant = "V";
    m_config->SetSubKeyNames("Names", {"B", "C"});
    m_config->WriteRect("Window", {1, 2, 3, 4});
    m_config->WritePath("USER\\Picture", picture);
    m_config->DeleteKey("Names\\B");
    // An empty name must not delete anything, least of all the whole branch of variants.
    m_config->DeleteVariant("");
    // The keys of the variant come behind the older ones, so the list has to begin exactly as it
    // did before.
    QCOMPARE(m_config->ReadSubKeyPaths({}).mid(0, before.size()), before);
    QCOMPARE(m_config->ReadString("Variants\\V\\USER\\Picture"), "a.png");

    m_config->ReadVariant = "V";
    // No key was marked as valid by hand here, so writing through EditVariant has to do it. Of the
    // variant's B and C, B was deleted; the main keys A and B must not show through.
    QCOMPARE(m_config->ReadSubKeyNames("Names"), QStringList("C"));
    QCOMPARE(m_config->ReadRect("Window"), TConfigRect({1, 2, 3, 4}));
    QCOMPARE(m_config->ReadPath("USER\\Picture"), picture);
}

// On a disc, a variant's language and filters are the user's to choose all the same.
void TConfigTest::KeepsTheUsersPartOfAVariantOnADisc()
{
    m_config->EditVariant = m_config->ReadVariant = "V";
    // Both values get into the project before its file is closed to writing.
    m_config->WriteString("USER\\Language", "DE");
    m_config->WriteString("USER\\Filter", "off");
    QFile::setPermissions(m_config->GetProjectFileName(), QFile::ReadOwner);
    KeepOrdinaryRights();
    // The first round finds DE from the project and writes FR. The second round opens everything
    // anew and has to find FR, which can only have been kept outside the project file.
    for (const QString& language : QStringList{"DE", "FR"}) {
        QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
        m_config->MountUserFile();
        QCOMPARE(m_config->ReadString("USER\\Language"), language);
        // The loop does not write the filter, so the value from the project has to remain visible
        // beside the language chosen by the user.
        QCOMPARE(m_config->ReadString("USER\\Filter"), "off");
        m_config->WriteString("USER\\Language", "FR");
        QCOMPARE(m_config->ReadString("USER\\Language"), "FR");
    }
    // The choice belongs to the variant and must not reach the main key.
    m_config->ReadVariant.clear();
    QCOMPARE(m_config->ReadString("USER\\Language"), "");
    const auto others = QFile::ReadGroup | QFile::ReadOther | QFile::WriteGroup | QFile::WriteOther;
    QVERIFY(!(QFile::permissions(m_config->GetUserFileName()) & others));  // it holds a password
}

void TConfigTest::PrunesVariants()
{
    m_config->AddVariant("V");
    m_config->AddVariant("W");
    m_config->AddVariant("V");
    // Adding V twice gives one entry, in the place of its first adding.
    QCOMPARE(m_config->GetVariantNames(), QStringList({"V", "W"}));
    m_config->WriteString("Variants\\V\\VIEWER\\X\\Below", "stays");
    m_config->WriteString("Variants\\V\\VIEWER\\Y", "goes");
    m_config->WriteString("Variants\\V\\DATABASE\\Z\\Below", "goes");
    m_config->MarkVariantKeyValid("VIEWER\\X", "V");
    m_config->PruneInvalidVariantKeys("Variants\\V");
    m_config->PruneInvalidVariantKeys("Variants\\W");
    // X stays with what lies below it, and VIEWER stays as the way to it although it is not marked
    // itself. Y and DATABASE are removed, and W goes entirely since nothing in it is valid.
    QCOMPARE(m_config->ReadSubKeyPaths("Variants"),
             QStringList({"V", "V\\VIEWER", "V\\VIEWER\\X", "V\\VIEWER\\X\\Below"}));
    m_config->DeleteVariant("V");
    QCOMPARE(m_config->GetVariantNames(), QStringList());
}

void TConfigTest::ComparesKeys()
{
    m_config->WriteString("A\\B\\C", "1");
    m_config->WriteAttribute("A", "x", "1");
    m_config->WriteAttribute("A", "y", "2");
    // The same attributes as those of A in the opposite order, which must not count as a
    // difference.
    m_config->WriteAttribute("K", "y", "2");
    m_config->WriteAttribute("K", "x", "1");
    // So far K lacks the key B\C, so the comparison has to go down into the subkeys.
    QVERIFY(!m_config->SameKeyContent("A", "K"));
    m_config->WriteString("K\\B\\C", "1");
    QVERIFY(m_config->SameKeyContent("A", "K"));
    // The number 1 and the text "1" are different content: the type of a value counts too.
    m_config->WriteInteger("K\\B\\C", 1);
    QVERIFY(!m_config->SameKeyContent("A", "K"));
}

void TConfigTest::KeepsTheDataVersion()
{
    // Holds for a project that has no version stored.
    QCOMPARE(m_config->GetDataVersion(), 41);
    m_config->SetDataVersion(36);
    QCOMPARE(m_config->GetDataVersion(), 36);
    // The number is ten times the version: 36 is stored as "3.6".
    QCOMPARE(m_config->ReadString("DATABASE\\Version"), "3.6");
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("other.nqk")));
    // The version belongs to the project, so 36 must not be carried over into another file.
    QCOMPARE(m_config->GetDataVersion(), 41);
}

void TConfigTest::ChecksTheFileVersion()
{
    TScriptedPrompts prompts;
    m_config->Storage().SetFileVersion(1.0);
    // With false an older file is accepted as it is, without a question and without a change.
    QVERIFY(m_config->CheckFileVersion(false));
    QCOMPARE(m_config->Storage().GetFileVersion(), 1.0);
    prompts.Answer(PromptYes);
    // With true the user is asked, and the answer Yes raises the file from 1.0 to 1.1.
    QVERIFY(m_config->CheckFileVersion(true));
    QCOMPARE(m_config->Storage().GetFileVersion(), 1.1);
    QCOMPARE(prompts.TakeTexts().size(), 1);

    m_config->Storage().SetFileVersion(1.2);
    // A file newer than 1.1 is refused with a message.
    QVERIFY(!m_config->CheckFileVersion(true));
    QVERIFY(prompts.TakeTexts().value(0).startsWith("!!Die Katalogdatei wurde in einem neueren"));
}

void TConfigTest::ChoosesTheLocalFolder()
{
    QCOMPARE(m_config->GetLocalDatabaseDir("Data"), m_folder->filePath("Data"));
    m_config->SetLocalDatabaseDir("/tmp/copy");
    QCOMPARE(m_config->GetLocalDatabaseDir("Data"), "/tmp/copy");
    // Outside host mode the chosen folder holds only for this object and is not written to the
    // project.
    QVERIFY(!m_config->KeyExists(keys::AdsTableLocalFolder.key));

    m_config->SetHostMode(true);
    m_config->SetLocalDatabaseDir(m_folder->filePath("Local"));
    QCOMPARE(m_config->GetLocalDatabaseDir(), m_folder->filePath("Local"));
    // In host mode it is stored, relative to the folder of the project file.
    QCOMPARE(m_config->ReadString(keys::AdsTableLocalFolder.key), "Local");

    m_config->Write(keys::DatabaseType, "MSSQL");
    QVERIFY(m_config->OpenProjectFile(m_config->GetProjectFileName()));
    // With this database type there is no local folder, although one is still stored in the
    // project.
    QCOMPARE(m_config->GetLocalDatabaseDir("Data"), "");
}

void TConfigTest::NamesTheCatalogue()
{
    const QString userFolder = m_config->Storage().GetUserConfigDir();
    QCOMPARE(m_config->GetUserDataDir(), userFolder + "/QBY");
    m_config->Write(keys::CatalogIdentifier, "A/B?");
    m_config->Write(keys::AuxiliaryIdentifiers, {"C", "D"});
    // Characters that do not fit in a file name become underscores, as the identifier also names a
    // folder. The auxiliary identifiers follow, one on each line.
    QCOMPARE(m_config->GetCatalogIdentifier(true), "A_B_\r\nC\r\nD");
    QCOMPARE(m_config->GetUserDataDir(), userFolder + "/A_B_");
    // Used as a folder name, ".." would lead out of the user's folder, so that folder itself is
    // taken.
    m_config->Write(keys::CatalogIdentifier, "..");
    QCOMPARE(m_config->GetUserDataDir(), userFolder);
}

void TConfigTest::CompletesStoredTextsByTranslations()
{
    struct TFakeTexts : TTextSource
    {
        // Claims to know each text, so a language without a stored text gets "part " and its code.
        int FindTextId(const QString&) const override { return 1; }
        QString GetText(const QString& languageCode, int) const override { return "part " + languageCode; }
    };
    const TFakeTexts source;
    SetTextSource(&source);
    m_config->Write(keys::ViewerLanguages, {"DE", "EN", "FR"});
    m_config->WriteString("Caption\\EN", "");
    m_config->WriteString("Caption\\IT", "parte");
    const TArvMultiSprache texts = m_config->ReadMultiSprache("Caption", "!!Teil");
    // The three languages of the viewer come first, then IT, which is there only because a text is
    // stored for it.
    QCOMPARE(texts.GetLanguages(), QStringList({"DE", "EN", "FR", "IT"}));
    QCOMPARE(texts.GetText("DE"), "part DE");
    // A stored text wins over the translation even if it is empty.
    QCOMPARE(texts.GetText("EN"), "");
    QCOMPARE(texts.GetText("IT"), "parte");
}

void TConfigTest::RefusesDamagedUserFile()
{
    TScriptedPrompts prompts;
    QFile file(m_config->Storage().CreateUserFile());
    QVERIFY(file.open(QIODevice::WriteOnly) && file.write("<half") > 0);
    // The text has to leave the buffer and be on disk before the file is mounted.
    file.close();
    QVERIFY_EXCEPTION_THROWN(m_config->MountUserFile(), NqException);
    QVERIFY(!prompts.TakeTexts().isEmpty());
}

void TConfigTest::ReadsTheProgramsOwnSwitches()
{
    QVERIFY(!TArvConfig::IsUnicodeLogEnabled());
    QVERIFY(TArvConfig::IsTimeStampLogEnabled());
    TArvConfig::SetTimeStampLogFile(false);
    QVERIFY(!TArvConfig::IsTimeStampLogEnabled());

    const QString id = m_config->GetSystemId();
    QCOMPARE(id.size(), 32);
    // A configuration without a project gives the same id, so it does not come from the project
    // file.
    QCOMPARE(TArvConfig().GetSystemId(), id);
    m_config->SetHostMode(true);
    QCOMPARE(m_config->GetSystemId(), "");
}

void TConfigTest::NotesTheProgramInTheUserFile()
{
    m_config->MountUserFile();
    m_config->WriteProgVersion();
    const QString version = GetFileVersion({});
    QVERIFY(!version.isEmpty());
    // Reads the user file by itself, because the configuration looks for attributes of the root in
    // the project file, where nothing may have been noted.
    QCOMPARE(TArvConfigXMLFast(m_config->GetUserFileName()).ReadAttribute({}, "ProgVersion"), version);
    QCOMPARE(m_config->ReadAttribute({}, "ProgVersion"), "");
}

void TConfigTest::FindsWhatLiesBesideTheProject()
{
    // Written before the user file is mounted, so the relative path comes from the project.
    m_config->WriteString("USER\\Preis\\ImportDir", "prices.txt");
    m_config->MountUserFile();
    const QString ofUser = m_config->Storage().GetUserConfigDir() + "/prices.txt";
    const QString ofProject = m_folder->filePath("prices.txt");
    // Neither folder has the file yet, so the path in the user's folder is given. A file beside
    // the project is taken only while the user has none, as the next steps show.
    QCOMPARE(m_config->ReadPath("USER\\Preis\\ImportDir"), ofUser);
    QVERIFY(QFile(ofProject).open(QFile::WriteOnly));
    QCOMPARE(m_config->ReadPath("USER\\Preis\\ImportDir"), ofProject);
    QVERIFY(QFile(ofUser).open(QFile::WriteOnly));
    QCOMPARE(m_config->ReadPath("USER\\Preis\\ImportDir"), ofUser);
}

void TConfigTest::TellsBrokenSeals()
{
    // No checksum is stored yet, which counts as broken. The message names the branch in its first
    // line.
    QCOMPARE(m_config->VerifyChecksumWithMessage("Security", "Security\\Pruefsumme"),
             "Security\r\n!!Die Prüfsumme ist fehlerhaft!");
    QVERIFY(m_config->WriteChecksum("Security", "Security\\Pruefsumme"));
    QCOMPARE(m_config->VerifyChecksumWithMessage("Security", "Security\\Pruefsumme"), "");
}

void TConfigTest::ReadsDates()
{
    m_config->WriteAttributeDate("A", "Date", QDate(2026, 12, 6));
    // Stored as year, month and day without separators, so 6 December 2026 becomes 20261206.
    QCOMPARE(m_config->ReadAttribute("A", "Date"), "20261206");
    QCOMPARE(m_config->ReadAttributeDate("A", "Date"), QDate(2026, 12, 6));
    // A missing attribute gives the current day, not an invalid date.
    QCOMPARE(m_config->ReadAttributeDate("A", "None"), QDate::currentDate());
}

void TConfigTest::SharesDescriptionsUntilTheyChange()
{
    const auto before = m_config->GetDataBaseDescription();
    // Compares the pointers: without a change both calls return the same object.
    QCOMPARE(m_config->GetDataBaseDescription(), before);
    QCOMPARE(m_config->GetFieldCaptionByKey("KATALOG.K_POS"), "K_POS");

    // Works on a copy, since the object behind the pointer is shared with other callers.
    TArvDataBaseDescription changed = *before;
    TArvDataBaseTable table("EIGENE");
    TArvDataBaseField field("E_NAME");
    field.captions.SetText("EN", "Name");
    table.fields.Add(field);
    changed.AddTable(table);
    m_config->WriteDataBaseDescription(changed);
    // Whoever still holds the old description must not see the new table in it. The next call gets
    // a new object.
    QVERIFY(!before->HasTable("EIGENE"));
    QVERIFY(m_config->GetDataBaseDescription()->HasTable("EIGENE"));
    QCOMPARE(m_config->GetFieldCaption("EIGENE", "E_NAME", "IT"), "Name");  // there is none in Italian
    QCOMPARE(m_config->GetTableCaption("EIGENE"), "EIGENE");
    TStuecklistenFeld column = {.key = "EIGENE.E_NAME"};
    // Without a caption of its own the column takes that of the field named by its key; one of its
    // own, set below, goes first.
    QCOMPARE(m_config->GetFieldCaption(column), "Name");
    column.caption.SetText("EN", "Owner");
    QCOMPARE(m_config->GetFieldCaption(column), "Owner");

    TStuecklistenDescription partsLists = *m_config->GetStuecklistenDescription();
    partsLists.levels.push_back({});
    partsLists.levels.back().name = "1";
    partsLists.levels.back().fields.Add({"KATALOG.K_POS"});
    m_config->WriteStuecklistenDescription(partsLists);
    QCOMPARE(m_config->GetPartsListLevelNames(), QStringList("1"));
    // The field was added with its key alone, so the width of 24 was not given by this test.
    QCOMPARE(m_config->GetStuecklistenDescription()->GetLevel("1")->fields.GetItem(0).width, 24);

    m_config->Storage().WriteInteger("DATABASE\\TABLES\\EIGENE\\Felder\\E_NAME\\Size", 7);
    // The value above went straight into the storage. The new change id tells the configuration
    // that the description it holds is out of date, so the next call reads Size as 7.
    m_config->Storage().SetChangeId("written past the cache");
    QCOMPARE(m_config->GetDataBaseDescription()->FindField("EIGENE", "E_NAME")->Length(), 7);

    // Sets the file back to 1.0, so that the change to 1.1 has something to convert: the level
    // named "1" has to appear as K1, with its first field as Feld1.
    m_config->Storage().SetFileVersion(1.0);
    m_config->ChangeFileVersion(1.1);
    QVERIFY(m_config->KeyExists("DATABASE\\Stueckliste\\Ebenen\\K1\\Felder\\Feld1"));
}

ORVANE_TEST(TConfigTest)
#include "config_test.moc"
