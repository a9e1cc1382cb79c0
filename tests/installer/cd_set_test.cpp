/*
 * Splits a small catalogue medium into three disc folders with an external tool and runs the
 * installer over them, with scripted answers in the place of a user. TCdSet holds the discs, the
 * bytes the joined catalogue must have and the queue of answers; the tests change discs or answers
 * and then call InstallSet. That call builds a new copier but goes on with the same parameters and
 * configuration, so a second call on one set acts as an update of the first. Discs 2 and 3 start
 * away from disc 1, which makes the copier ask for them unless a test moves them back.
 */
#include "installer/setup/cd_set_copy.h"

#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/dates.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/install_run.h"
#include "installer/test_installation.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QProcess>
#include <QRegularExpression>

namespace {

// The demo catalogue on three discs.
struct TCdSet : TTestInstallation
{
    // The added files have to be on the medium before the tool runs, since the discs are cut from
    // the medium as it is at that moment.
    TCdSet()
    {
        WriteFile(MediumFile("arv"), "#!/bin/sh\n");
        WriteFile(MediumFile("NqUninstall"), "#!/bin/sh\n");
        WriteFile(MediumFile("Doku/Preise.pdf"), "no table");
        catalogue = TSourceFile(MediumFile("Data/KATALOG.adt")).readAll();
        // QProcess::execute gives -2 when the program can't be started and -1 when it crashes, so
        // the comparison with 0 covers these cases, too. The exception ends the test here instead
        // of letting it go on with empty disc folders.
        if (QProcess::execute(MAKE_CD_SET, {medium.folder.path(), discs.path()}) != 0)
            throw std::logic_error("no discs");
        for (const int number : {2, 3})
            PutAside(number, true);
        // From here on the parameters belong to disc 1 and no longer to the undivided medium. The
        // object is replaced as a whole, so settings made before this line would be lost; the flag
        // and the target folder are set after ReadInstallConfig for the same reason.
        parameters = TInstCfgList(discs.filePath("CD1"));
        config.OpenProjectFile(discs.filePath("CD1/ARV.NQK"));
        ReadInstallConfig(parameters, config, false);
        parameters.SetFlag(params::AllUsers, false);
        parameters.SetInstallParam(params::InstDir, home.filePath("Kat"));
    }

    // Else it is found beside the first one, and not asked for.
    void PutAside(int number, bool isAside) const
    {
        // For disc 2 the two places are CD2, beside CD1, and Drive2/Disc.
        const QString beside = discs.filePath("CD" + QString::number(number));
        const QString aside = QFileInfo(Volume(number)).path();
        // A rename doesn't create the parent folder, here Drive2. It also fails when its target
        // exists or its source is missing, so moving a disc twice in the same direction fails the
        // test.
        QVERIFY(QDir().mkpath(QFileInfo(aside).path()));
        QVERIFY(isAside ? QDir().rename(beside, aside) : QDir().rename(aside, beside));
    }

    // Disc 1 gives CD1/QBY.001 and disc 3 gives Drive3/Disc/QBY.003. For discs 2 and 3 this is the
    // place away from disc 1, even after PutAside has moved them back and nothing lies there any
    // more.
    QString Volume(int number) const
    {
        const QString folder = number == 1 ? "CD1" : QString("Drive%1/Disc").arg(number);
        return discs.filePath(folder + QString("/QBY.00%1").arg(number));
    }

    // Overwrites 5000 bytes from the middle on; in a volume of 1,000,000 bytes these are the bytes
    // 500,000 to 504,999. The damage stays for the later runs of the same set.
    void Scratch(int number) const
    {
        QFile disc(Volume(number));
        // ReadWrite keeps the rest of the volume, where WriteOnly would empty it first.
        QVERIFY(disc.open(QFile::ReadWrite));
        disc.seek(disc.size() / 2);
        disc.write(QByteArray(5000, 'x'));
    }

    // FinishCopying runs after a failed copy as well, because the log and the links are checked in
    // that case, too. The result is that of the copy alone.
    bool InstallSet()
    {
        // The parameters outlive a run, so the error of an earlier one would still be set in the
        // next.
        parameters.SetFlag(params::InstError, false);
        TCdSetCopy work(parameters, config);
        // The name is noted before the answer is taken, so asked also shows the questions that got
        // a wrong disc or an empty path.
        work.OnChooseVolume = [this](int number, const QString& expected) {
            asked += QFileInfo(expected).fileName();
            // Answers are used up one by one, and an empty one stands for a user who cancels. Once
            // the queue is empty the right disc is handed over, so a test scripts just the answers
            // that differ from this.
            return answers.isEmpty() ? Volume(number) : answers.takeFirst();
        };
        const bool isDone = work.Run();
        FinishCopying(parameters, config, work);
        return isDone;
    }

    QTemporaryDir discs;
    QByteArray catalogue;
    // It grows over the runs of one set and isn't cleared between them.
    QStringList asked;
    QStringList answers;
};

}  // namespace

class TCdSetTest : public QObject
{
    Q_OBJECT

private slots:
    void InstallsFromThreeDiscs()
    {
        TCdSet set;
        // Nothing above sets this flag in the test; it comes from what was read from disc 1.
        QVERIFY(set.parameters.IsOn(params::CdSatz));
        set.answers = {set.Volume(3), set.Volume(2)};  // the wrong disc first
        // For the user alone too, everything is installed.
        set.parameters.SetInstallParam(params::SelectMode, "CD", "1");
        TScriptedPrompts prompts;
        QVERIFY(set.InstallSet());
        QCOMPARE(prompts.TakeTexts().size(), 2);
        // The first question for disc 2 gets disc 3 and is repeated, the second gets disc 2, and
        // with the queue empty disc 3 is handed over when its turn comes. That makes three
        // questions for two discs.
        QCOMPARE(set.asked, QStringList({"QBY.002", "QBY.002", "QBY.003"}));
        QCOMPARE(TSourceFile(set.InstalledFile("Data/KATALOG.adt")).readAll(), set.catalogue);
        // The numbered parts of the catalogue have to be gone once they are joined.
        QVERIFY(!SafeFileExists(set.InstalledFile("Data/KATALOG000.001")));
        TArvConfig project;
        project.OpenProjectFile(set.InstalledFile("Arv.nqk"));
        // The mode "CD" was chosen above, yet the project has to lead to the installed data, since
        // the catalogue was spread over discs that can't all lie in the drive.
        QCOMPARE(project.Read(keys::AdsTableDataFolder), set.InstalledFile("Data"));
        QVERIFY(QFileInfo(set.InstalledFile("arv")).isExecutable());
        QVERIFY(SafeFileExists(set.InstalledFile("Doku/Preise.pdf")));
        QVERIFY(SafeFileExists(set.InstalledFile("LOCAL/BEST_H.adt")));

        AddOwnData(set.InstalledFile("Arv.nqk"), "mine");
        const QStringList before = OwnData(set.InstalledFile("Arv.nqk"));
        const QDateTime edition = QFileInfo(set.InstalledFile("Data/KATALOG.adt")).lastModified();
        for (const QString& name : QStringList{"Data", "Doku"}) {  // the user has moved them to a larger disk
            const QString moved = set.home.filePath(name);
            QVERIFY(QDir().rename(set.InstalledFile(name), moved) &&
                    QFile::link(moved, set.InstalledFile(name)));
        }
        // With the discs beside disc 1 again the update has to find them without a question about
        // a CD. It also has to write through the links instead of putting folders in their place.
        for (const int number : {2, 3})
            set.PutAside(number, false);
        QVERIFY(set.InstallSet());
        QVERIFY(QFileInfo(set.InstalledFile("Data")).isSymLink());
        QVERIFY(!prompts.TakeTexts().join(u' ').contains("CD"));
        QCOMPARE(QFileInfo(set.InstalledFile("Data/KATALOG.adt")).lastModified(), edition);
        QCOMPARE(OwnData(set.InstalledFile("Arv.nqk")), before);
    }

    void ADiscIsFoundUnderItsOwnLabel()
    {
        TCdSet set;
        TScriptedPrompts prompts;
        // Drive2/Disc becomes PARTS_2, beside CD1 but not named CD2, so the folder name can't be
        // what the copier goes by.
        for (const int number : {2, 3})
            QVERIFY(QDir().rename(QFileInfo(set.Volume(number)).path(),
                                  set.discs.filePath(QString("PARTS_%1").arg(number))));
        set.answers = {{}};  // cancelled if it is asked for
        QVERIFY(set.InstallSet());
        QCOMPARE(prompts.TakeTexts().size(), 2);
        QCOMPARE(set.asked, QStringList());

        // Now two folders hold a QBY.002, and the one that looks right by its CdInfo.txt belongs
        // to another set. The copier may not settle for it and has to ask once, which is the first
        // entry in asked, as the run before added none.
        WriteFile(set.discs.filePath("OTHER_2/CdInfo.txt"), "CD2");  // of another set
        WriteFile(set.discs.filePath("OTHER_2/QBY.002"), "other parts");
        set.answers = {set.discs.filePath("PARTS_2/QBY.002")};
        QVERIFY(set.InstallSet());
        prompts.TakeTexts();
        QCOMPARE(set.asked, {"QBY.002"});
    }

    void ADamagedOrMissingDiscIsAFailure_data()
    {
        QTest::addColumn<bool>("isMissing");
        QTest::addColumn<QString>("reason");
        QTest::newRow("the user has no second disc") << true << "!!Abbruch durch Benutzer!";
        QTest::newRow("a scratch")
            << false << "!!Diese CD ist beschädigt, oder sie gehört zu einer anderen Ausgabe des Katalogs.";
    }

    // In both cases the copy fails and the earlier catalogue stays, but only the scratched disc
    // leaves a project and a link to the program. A user without the second disc gets neither,
    // though he can still uninstall.
    void ADamagedOrMissingDiscIsAFailure()
    {
        QFETCH(const bool, isMissing);
        QFETCH(const QString, reason);
        TCdSet set;
        TScriptedPrompts prompts;
        const QString catalogue = set.InstalledFile("Data/KATALOG.adt");
        WriteFile(catalogue, "of the last edition");
        if (isMissing) {
            // A disc that was not handed over may not be reported as a damaged one.
            QTest::failOnWarning(QRegularExpression("beschädigt"));
            set.answers = {{}};
        } else {
            set.Scratch(2);
        }
        QVERIFY(!set.InstallSet());
        prompts.TakeTexts();
        QCOMPARE(TSourceFile(catalogue).readAll(), "of the last edition");  // not replaced by half a file
        QCOMPARE(SafeFileExists(set.InstalledFile("Arv.nqk")), !isMissing);
        QVERIFY(SafeFileExists(set.InstalledFile("NqUninstall")));
        const TArvConfigXML log(set.parameters.InstallLogFile());
        QCOMPARE(ReadInstallLogList(log, logErrorTexts), {reason});
        QVERIFY(SafeFileExists(log.ReadString("Deinstall\\UninstallLink")));
        QCOMPARE(SafeFileExists(log.ReadString("Deinstall\\AppLink")), !isMissing);
    }

    void ADamagedNewEditionLeavesTheOldOne()
    {
        TCdSet set;
        TScriptedPrompts prompts;
        QVERIFY(set.InstallSet());
        // The three files are compared byte by byte as one list: catalogue, the user's tables and
        // project. A change in one of them is enough to fail.
        const auto edition = [&] {
            QByteArrayList files;
            for (const QString& name : QStringList{"Data/KATALOG.adt", "LOCAL/BEST_H.adt", "Arv.nqk"})
                files += TSourceFile(set.InstalledFile(name)).readAll();
            return files;
        };
        const QByteArrayList before = edition();
        const QString mark = GetUnfinishedUpdateFile(set.parameters.InstallFolder());
        set.answers = {{}};  // cancelled when the first disc has brought what was there already
        QVERIFY(!set.InstallSet());
        // An abort before something was replaced leaves no mark of an unfinished update.
        QVERIFY(edition() == before && !SafeFileExists(mark));
        // This file now differs from the one on the discs, so the next runs do replace something
        // before they fail, and the mark has to stay.
        WriteFile(set.InstalledFile("Doku/Preise.pdf"), "of the last edition");
        // The scratches add up: the first round meets one on disc 3, the second also one on disc 2
        // and so stops earlier.
        for (const int disc : {3, 2}) {
            set.Scratch(disc);
            QVERIFY(!set.InstallSet());
            prompts.TakeTexts();
            QVERIFY(edition() == before);
            QVERIFY(!SafeFileExists(GetUnfinishedInstallationFile(set.InstalledFile("Data"))));
            QVERIFY(SafeFileExists(mark));
        }
    }

    void ANewerEditionIsKnownByTheFirstDisc()
    {
        TCdSet set;
        TScriptedPrompts prompts;
        QVERIFY(set.InstallSet());
        prompts.TakeTexts();
        // The installed catalogue is looked up anew with each call, so an edition written to the
        // project just before is taken into account.
        const auto describeNewer = [&] {
            return DescribeNewerEdition(
                set.parameters, set.config,
                FindInstalledCatalogue(set.parameters, set.config, set.parameters.InstallFolder()));
        };
        QCOMPARE(describeNewer(), QString());  // the same once more
        TArvConfig project;
        QVERIFY(project.OpenProjectFile(set.InstalledFile("Arv.nqk")));
        const QString lastYear = DateTimeToHexStamp(QDateTime::currentDateTime().addYears(-1)).left(4);
        const QString nextYear = DateTimeToHexStamp(QDateTime::currentDateTime().addYears(1)).left(4);
        // Writes an edition into the installed project and tells whether it counts as newer than
        // the one on disc 1. With 2099 in the second field the last field decides: a stamp of next
        // year, last year's stamp followed by FFF or no stamp at all are newer, last year's bare
        // stamp is not. With 2020 there the disc wins even against a stamp of next year.
        const auto isNewer = [&](const QString& edition) {
            project.Write(keys::CatalogueEdition, edition);
            return !describeNewer().isEmpty();
        };
        QVERIFY(isNewer("1-20990101120000-other"));
        QVERIFY(isNewer("1-20990101120000-other-" + nextYear));
        QVERIFY(isNewer("1-20990101120000-other-" + lastYear + "FFF"));  // with new prices
        QVERIFY(!isNewer("1-20990101120000-other-" + lastYear));         // a copied disc
        QVERIFY(!isNewer("1-20200101120000-other-" + nextYear));         // the maker has dated the file
    }

    void OnlyPartsOfThisRunAreJoined()
    {
        TCdSet set;
        TScriptedPrompts prompts;
        set.answers = {set.Volume(2), {}};  // cancelled at the third disc
        QVERIFY(!set.InstallSet());
        QCOMPARE(CollectFiles(set.parameters.InstallFolder(), "KATALOG*", TSearchMode::FullPathsInTree),
                 QStringList());
        // A killed installation of another edition, which was cut into more parts
        WriteFile(set.InstalledFile("~Update/Data/KATALOG000.003"), "foreign");
        WriteFile(set.InstalledFile("Data/KATALOG000.003"), "foreign");
        QVERIFY(set.InstallSet());
        prompts.TakeTexts();
        QCOMPARE(TSourceFile(set.InstalledFile("Data/KATALOG.adt")).readAll(), set.catalogue);
        QVERIFY(!QFileInfo::exists(set.InstalledFile("~Update")));
    }

    void NamesInAnArchiveStayInsideTheInstallation()
    {
        TCdSet set;
        // Replaces the first volume by an archive with three entries. Seen from the folder Kat,
        // a/../../evil2.txt goes down one step and up two, so it would land beside Kat just as
        // ../evil.txt would.
        const QString script = "import zipfile, sys\n"
                               "with zipfile.ZipFile(sys.argv[1], 'w') as z:\n"
                               "    z.writestr('../evil.txt', 'x'); z.writestr('good.txt', 'x')\n"
                               "    z.writestr('a/../../evil2.txt', 'x')\n";
        // With -c Python counts the arguments from the option itself, so the volume is
        // sys.argv[1].
        QCOMPARE(QProcess::execute("python3", {"-c", script, set.Volume(1)}), 0);
        set.parameters.SetFlag(params::InstError, false);
        QVERIFY(!set.InstallSet());
        // The entry with a plain name is still unpacked, although the run as a whole has to fail.
        QVERIFY(SafeFileExists(set.InstalledFile("good.txt")));
        QCOMPARE(QDir(set.home.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), {"Kat"});
    }
};

ORVANE_TEST(TCdSetTest)
#include "cd_set_test.moc"
