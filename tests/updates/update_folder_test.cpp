/*
 * Checks that updates stay with the installation they were made for when several editions or
 * catalogues of one user keep theirs side by side. An edition writes its identity into the
 * settings, opens as a viewer does at its start, and installs an update that adds one position to
 * the pump. The tests then change what ties the updates to their installation, such as the mark in
 * the update folder, the setting that names this folder, or the installation itself, and open the
 * editions again. What counts afterwards is the list of installed updates, the pump's parts list,
 * the chosen folder and the messages to the user. The editions share the user's settings, so the
 * order in which they are opened matters.
 */
#include "updates/update_folder.h"

#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/moved_home.h"
#include "foundation/text/dates.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "update_fixture.h"
#include "updates/attached_updates.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"

#include <QScopeGuard>

namespace {

// An edition of a catalogue, which a viewer of the same user opens.
struct TEdition : TUpdateFixture
{
    // The edition also serves as the time of installation, so two editions differ in both. With
    // opens set to false the settings are mounted but no folder is chosen yet, which leaves a test
    // time to prepare the start.
    TEdition(const QString& identifier, const QString& edition, bool isSeparate, bool opens = true)
    {
        config.Write(keys::CatalogIdentifier, identifier);
        config.Write(keys::CatalogueEdition, edition);
        config.Write(keys::InstallationTime, edition);
        config.Write(keys::UpdatesMainDatabase, !isSeparate);
        config.MountUserFile();
        if (opens)
            Open();
    }
    void Open()
    {
        // The returned project lives until the end of this method, so the update database is
        // detached before it goes.
        const std::unique_ptr<TArvConfig> project = AttachUpdates(config, dbs);
        dbs.AttachUpdateDataBase(nullptr);
    }
    void Install(const QString& number, const QString& material)
    {
        // The same position for all editions: if one saw the updates of another, its parts list
        // would end with the wrong material.
        const TChosenUpdate update = MakeUpdate(
            number, [&](TArvDbs& rows) { rows.InsertRecord(KATALOG, Position("00005", material)); });
        QVERIFY(TUpdateImports(config, dbs).ImportDataUpdates({update}));
    }
};

// Both with an update of their own
struct TTwoEditions
{
    TEdition first;
    TEdition second;

    // Members are built in the order of their declaration, so the first edition is opened before
    // the second one. Both are open before either installs, and the different numbers 12 and 13
    // show whose list is read.
    explicit TTwoEditions(const QString& otherIdentifier = "PUMPS", bool isSeparate = true)
        : first("PUMPS", "1", isSeparate),
          second(otherIdentifier, "2", isSeparate)
    {
        first.Install("12", "4711");
        second.Install("13", "4713");
    }
};

}  // namespace

class TUpdateFolderTest : public QObject
{
    Q_OBJECT

private slots:
    // Root may read and write whatever the permissions say, but two tests here depend on rights
    // that were taken away.
    void initTestCase() { KeepOrdinaryRights(); }

    void EachInstallationKeepsItsUpdates_data()
    {
        QTest::addColumn<QString>("otherIdentifier");
        QTest::addColumn<bool>("isSeparate");
        QTest::newRow("editions") << "PUMPS" << true;
        QTest::newRow("editions with updates in the catalogue's tables") << "PUMPS" << false;
        QTest::newRow("catalogues that share the user's settings") << "VALVES" << true;
    }
    void EachInstallationKeepsItsUpdates()
    {
        QFETCH(QString, otherIdentifier);
        QFETCH(bool, isSeparate);
        TTwoEditions editions(otherIdentifier, isSeparate);
        // The first edition is opened once more at the end, because the opening of the second one
        // might have taken its updates away.
        for (TEdition* edition : {&editions.first, &editions.second, &editions.first})
            edition->Open();
        QCOMPARE(editions.first.Installed(), "12");
        QCOMPARE(editions.second.Installed(), "13");
        QCOMPARE(editions.first.Pump(), "MOTOR 4711 4712 BEARING 4711");
        QCOMPARE(editions.second.Pump(), "MOTOR 4711 4712 BEARING 4713");
    }

    // Each has read the settings before the other has chosen its list.
    void CataloguesThatStartTogetherForTheFirstTimeShareNoList()
    {
        // This edition is built just to learn where the user's file lies. It lives until the end
        // of the statement, so the file goes before its destructor runs.
        QFile::remove(TEdition("PUMPS", "1", true).config.Storage().FindUserFile());
        TEdition first("PUMPS", "1", true, false);
        TEdition second("VALVES", "1", true, false);
        // The second round shows that neither catalogue gives up its choice after the other has
        // made its own.
        for (TEdition* edition : {&first, &second, &first, &second})
            edition->Open();
        first.Install("12", "4711");
        second.Install("13", "4713");
        QCOMPARE(first.Installed(), "12");
        QCOMPARE(second.Installed(), "13");
    }

    void UpdatesFollowInstallationsThatWereMoved()
    {
        TTwoEditions editions;
        for (const TEdition* edition : {&editions.first, &editions.second}) {
            const QString mark = edition->config.GetUpdateDir() + "/CATALOGUE.mark";
            const QByteArray text = TSourceFile(mark).readAll();
            // The first line of the mark is the path of the installation. The rest, from the line
            // break on, stays, so the edition must be recognised by that.
            WriteTextToFile(mark, "/gone/disc" + text.mid(text.indexOf('\n')));
            if (edition == &editions.second)  // installed anew on another computer
                WriteTextToFile(mark, "/gone/disc\n2/earlier");
        }
        // The second one comes first here, so it can't simply get the folder that the first one
        // has left over.
        editions.second.Open();
        editions.first.Open();
        QCOMPARE(editions.first.Installed(), "12");
        QCOMPARE(editions.second.Installed(), "13");
    }

    // The stick with the disc's copy stays plugged in.
    void UpdatesOfADiscFollowToItsInstallation()
    {
        TEdition disc("PUMPS", {}, true, false);
        // What makes this a disc must be in place before it is opened: the file "Installer" beside
        // the catalogue and the start from a disc.
        WriteTextToFile(disc.folder.filePath("Installer"), {});
        disc.config.CdStart = true;
        disc.Open();
        disc.Install("12", "4711");
        TScriptedPrompts prompts;
        // The disc was given no edition, so the installation takes the one that is worked out for
        // the disc. That makes both the same edition in two places.
        TEdition installed("PUMPS", GetCatalogueEdition(disc.config), true);
        QCOMPARE(installed.Installed(), "12");
        QCOMPARE(installed.Pump(), "MOTOR 4711 4712 BEARING 4711");
        QCOMPARE(prompts.TakeTexts(), QStringList());
    }

    void UpdatesFollowACopiedHomeWhileTheFormerOneIsStillThere()
    {
        TTwoEditions editions;
        const QByteArray home = qgetenv("HOME");
        const QTemporaryDir former(QFile::decodeName(home) + "-former-XXXXXX");
        // NoteHome must run while HOME points to the former folder. Afterwards HOME is set back,
        // as if the user had moved.
        qputenv("HOME", former.path().toUtf8());
        NoteHome();
        qputenv("HOME", home);
        for (const TEdition* edition : {&editions.first, &editions.second}) {
            const QString mark = edition->config.GetUpdateDir() + "/CATALOGUE.mark";
            const QString project = edition->config.GetProjectFileName();
            // The same place below the former home: with the home /h, a project /h/a/b becomes
            // /h-former-xyz/a/b. The copy there keeps the former installation alive, so its
            // presence alone must not hold back the updates.
            const QString place = former.path() + project.mid(home.size());
            WriteTextToFile(place, TSourceFile(project).readAll());
            const QByteArray text = TSourceFile(mark).readAll();
            WriteTextToFile(mark, QFileInfo(place).path().toUtf8() + text.mid(text.indexOf('\n')));
        }
        editions.second.Open();
        editions.first.Open();
        QCOMPARE(editions.first.Installed(), "12");
        QCOMPARE(editions.second.Installed(), "13");
    }

    void UpdatesAreFoundByAnotherPathToTheirInstallation()
    {
        TTwoEditions editions;
        const QString mark = editions.second.config.GetUpdateDir() + "/CATALOGUE.mark";
        const QByteArray text = TSourceFile(mark).readAll();
        const QString path = editions.first.folder.filePath("second");
        // The link lies in the first edition's folder but leads to the second one's. The two paths
        // differ as texts and name the same folder.
        QVERIFY(QFile::link(editions.second.folder.path(), path));
        WriteTextToFile(mark, path.toUtf8() + text.mid(text.indexOf('\n')));
        editions.second.Open();
        QCOMPARE(editions.second.Installed(), "13");
    }

    // The user's home lies on a server, and one of its computers already has the next edition.
    void AComputerWithTheEarlierEditionLeavesTheUpdates()
    {
        TEdition next("PUMPS", "1-20271001000000", true);
        next.Install("12", "4711");
        TEdition earlier("PUMPS", "1-20261001000000", true);
        const QString folder = next.config.GetUpdateDir();
        const QString place = QFileInfo(earlier.config.GetProjectFileName()).canonicalPath();
        // The mark names the place of the earlier edition but the later edition, as if both
        // computers had the catalogue under the same path. The earlier one also loses its own
        // mark, so it has to choose a folder anew and must not take this one.
        WriteTextToFile(folder + "/CATALOGUE.mark", place.toUtf8() + "\n1-20271001000000/1");
        QVERIFY(QFile::remove(earlier.config.GetUpdateDir() + "/CATALOGUE.mark"));
        earlier.Open();
        QVERIFY(earlier.config.GetUpdateDir() != folder);
        QCOMPARE(next.Pump(), "MOTOR 4711 4712 BEARING 4711");
    }

    void AnOldListStaysWithItsUpdates()
    {
        TEdition old("PUMPS", "1", true);
        old.Install("12", "4711");
        // A list that doesn't say to which folder it belongs. The other edition is opened before
        // its owner and must not take it over.
        old.config.Write(keys::FolderOfInstalledUpdates, {});
        TEdition other("PUMPS", "2", true);  // opened first by the present program
        old.Open();
        QCOMPARE(other.Installed(), "");
        QCOMPARE(old.Installed(), "12");
    }

    // An older program has updated the edition before, and its folder names no owner.
    void ANewEditionTakesTheFolderOfTheOneThatItReplaces()
    {
        TEdition catalogue("PUMPS", "1", true);
        catalogue.Install("12", "4711");
        QVERIFY(QFile::remove(catalogue.config.GetUpdateDir() + "/CATALOGUE.mark"));
        catalogue.config.Write(keys::FolderOfInstalledUpdates, {});
        const QString project = catalogue.config.GetProjectFileName();
        // The copy is made before the new edition is written, so it stands for the edition that is
        // replaced.
        CopyFileIfChanged(project, QFileInfo(project).path() + "/Arv_20261224.~wk");
        catalogue.config.Write(keys::CatalogueEdition, "2");
        catalogue.config.Write(keys::InstallationTime, "2");
        TScriptedPrompts prompts;
        catalogue.Open();
        QCOMPARE(prompts.TakeTexts().size(), 1);
        // The new edition gets the user's main folder itself, not one beside it, and the old
        // updates are gone from there after one message.
        QCOMPARE(catalogue.config.GetUpdateDir(), catalogue.config.GetUserDataDir());
        QVERIFY(!SafeFileExists(GetUpdateProjectFile(catalogue.config)));
    }

    void UpdatesMoveWithTheHomeOfTheUser()
    {
        TEdition edition("PUMPS", "1", true);
        edition.Install("12", "4711");
        const QString listed = edition.config.Read(keys::FolderOfInstalledUpdates);
        QVERIFY(QDir::isRelativePath(listed));
        // A relative path that leads nowhere, as after a move. Opening must find the updates again
        // and write the former path back.
        edition.config.Write(keys::FolderOfInstalledUpdates, "../gone/" + listed);
        edition.Open();
        QCOMPARE(edition.Installed(), "12");
        QCOMPARE(edition.config.Read(keys::FolderOfInstalledUpdates), listed);
    }

    void UpdatesThatCannotBeReadAreTold()
    {
        TEdition edition("PUMPS", "1", true);
        edition.Install("12", "4711");
        const QString file = GetUpdateProjectFile(edition.config);
        // The file is there but may not be read. That must not count as an update that is gone, so
        // the list keeps its 12 and the message names the file.
        QVERIFY(QFile::setPermissions(file, {}));
        TScriptedPrompts prompts;
        edition.Open();
        QVERIFY(prompts.TakeTexts().value(0).contains(file));
        QCOMPARE(edition.Installed(), "12");
    }

    // Where the user himself mounts a drive, its folder is his own, and empty while the drive is away.
    void UpdatesOfADriveThatIsAwayStay()
    {
        TTwoEditions editions;
        // Just the contents go and the empty folder stays.
        // UpdatesOfAnInstallationThatIsGoneMakeRoom removes the folder too, and there the next
        // edition may take the place.
        QVERIFY(DeleteDirectoryTree(editions.first.folder.path(), false));
        const TEdition next("PUMPS", "3", true);
        QVERIFY(next.config.GetUpdateDir() != editions.first.config.GetUpdateDir());
    }

    // Who only reads a catalogue that was copied by hand knows its edition by the date of its file.
    void PricesOfAColleagueMakeNoOtherEdition()
    {
        TEdition copy("PUMPS", {}, true);
        const QString data = copy.folder.filePath("Data");
        const auto mayWrite = [&](bool isAllowed) {
            QFile::setPermissions(data, QFile::ReadOwner | QFile::ExeOwner |
                                            (isAllowed ? QFile::WriteOwner : QFile::Permissions()));
        };
        // Declared after the edition, so it runs before the edition's folder is deleted, which
        // needs the right to write.
        const auto writable = qScopeGuard([&] { mayWrite(true); });
        {
            QFile file(data + u'/' + catalogueFileName);
            QVERIFY(file.open(QFile::ReadWrite));
            QVERIFY(file.setFileTime(QDate(2026, 1, 15).startOfDay(), QFile::FileModificationTime));
        }
        mayWrite(false);
        copy.Install("12", "4711");
        // The colleague's notes change the catalogue file and so its time, twice. The edition must
        // still be that of 15 January 2026.
        for (const QString& number : QStringList{"7", "8"}) {
            mayWrite(true);
            NoteLastPrices(copy.dbs, {number});
            mayWrite(false);
        }
        TScriptedPrompts prompts;
        copy.Open();
        QCOMPARE(prompts.TakeTexts(), QStringList());
        QCOMPARE(copy.Installed(), "12");
        QCOMPARE(GetDateOfEdition(copy.dbs), QDate(2026, 1, 15));
    }

    void TheEditionBesideTheLastOneTellsOfLoadedPrices()
    {
        std::vector<std::unique_ptr<TEdition>> editions;
        const auto install = [&] {
            TScriptedPrompts prompts;
            // The size is read before the new edition is added, so the editions are 2026, 2027 and
            // so on.
            editions.push_back(
                std::make_unique<TEdition>("FANS", QString::number(2026 + editions.size()), false, false));
            editions.back()->dbs.EmptyTable(PREISE);  // its rows would be as new as the loaded ones
            for (const auto& edition : editions)
                edition->Open();
            return prompts.TakeTexts().join(u'|').count("von Hand geladen");
        };
        const auto load = [&] {
            TArvDbs& last = editions.back()->dbs;
            // The stamp is taken before the row is written, so that the row counts as loaded since
            // then.
            const QString stamp = HexStampNow();
            last.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4711"}}));
            NoteLastPrices(last, {});
            NoteLoadedRows(last, stamp);
            NoteLoadedPrices(last);
        };
        QCOMPARE(install(), 0);
        load();
        QCOMPARE(install(), 1);
        // The first edition still has its loaded prices, but the one before the new edition is
        // what counts, and 2027 has none.
        QCOMPARE(install(), 0);  // there were none in the last one
        load();
        QCOMPARE(install(), 1);
    }

    void UpdatesOfAnInstallationThatIsGoneMakeRoom()
    {
        TTwoEditions editions;
        // The folder itself is gone, unlike that of a drive that is away. The second edition keeps
        // its updates, and the third takes the main folder after one message.
        QVERIFY(editions.first.folder.remove());
        editions.second.Open();
        QCOMPARE(editions.second.Installed(), "13");

        TScriptedPrompts prompts;
        const TEdition next("PUMPS", "3", true);
        QCOMPARE(prompts.TakeTexts().size(), 1);
        QCOMPARE(next.config.GetUpdateDir(), next.config.GetUserDataDir());
        QCOMPARE(next.Installed(), "");
    }
};

ORVANE_TEST(TUpdateFolderTest)
#include "update_folder_test.moc"
