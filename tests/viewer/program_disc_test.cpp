/*
 * Checks what becomes of a catalogue on a removable medium: that the user is asked for the disc
 * until it is back, that the data folders are found again below another mount path, and that the
 * medium of another catalogue is turned down. The tests put a list of their own in place of
 * TCDEvents::ListMedia, which is shared by the whole process, and a scope guard puts the real one
 * back. They change this list as they go, as if discs were put in and taken out.
 */
#include "viewer/program_disc.h"

#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "drivers/sql_errors.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "updates/connection_config.h"
#include "updates/updates_keys.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_config.h"

#include <QScopeGuard>

class TProgramDiscTest : public QObject
{
    Q_OBJECT

private slots:
    void AsksForTheDiscUntilItIsBack();
    void FindsTheDiscOfAnInstallationBelowAnotherName();
    void TakesNoDiscOfAnotherCatalogue();
};

void TProgramDiscTest::AsksForTheDiscUntilItIsBack()
{
    // The medium is mounted at the program folder, which makes it the one the program runs from.
    const TMountedMedium program = {GetProgramDir(), true, 7};
    const TMountedMedium music = {"/media/music", true, 8};
    QList<TMountedMedium> media = {program, music};
    // The list is captured by reference, so each later assignment to media is seen at the next
    // look at the drives.
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [&] { return media; });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    TScriptedWindows windows;
    TProgramDisc disc;
    disc.Watch(true);

    media = {program};
    QTest::qWait(1500);  // another disc is none of our business
    QCOMPARE(windows.TakeTexts(), QStringList());

    // Queues the answer to one window. The media are changed before the window closes, so that the
    // look afterwards meets the new state. The list is copied into the answer, which runs long
    // after this call.
    const auto insert = [&](const QList<TMountedMedium>& next) {
        windows.Answer([&media, next](QWidget& window) {
            media = next;
            window.close();
        });
    };
    // Three windows in a row: the drive stays empty, then it holds a disc that differs only in its
    // last number, then the right one. Only the third ends the asking, which gives three texts.
    insert({});
    insert({{program.drive, true, 9}});
    insert({program});
    media = {};
    QTest::qWait(1500);
    const QStringList texts = windows.TakeTexts();
    QCOMPARE(texts.size(), 3);
    QVERIFY(texts[0].contains("entfernt"));
}

void TProgramDiscTest::FindsTheDiscOfAnInstallationBelowAnotherName()
{
    TTestProject disc;
    const QTemporaryDir other, installation;
    // This medium has a catalogue file at the same place, so the name of the file alone can't
    // decide. It also comes first in the list and has to be passed over.
    WriteTextToFile(other.filePath("Data/KATALOG.adt"), "another catalogue");
    const QString projectFile = installation.filePath("Arv.nqk");
    QVERIFY(QFile::copy(disc.File(), projectFile));
    TViewerConfig config;
    config.OpenProjectFile(projectFile);
    // Noted while the real data folder is at hand, before the settings are pointed at a mount path
    // that no longer fits.
    NoteInstallation(config, disc.folder.filePath("Data"), QDateTime::currentDateTime());
    const TPathKey folders[] = {keys::UpdateFolder, keys::PdfPath, keys::AdsTableDataFolder};
    for (const TPathKey& folder : folders)
        config.Write(folder, "/media/anna/ORVANE/Data");

    QStringList drives = {other.path()};
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [&] {
        QList<TMountedMedium> media;
        for (const QString& drive : drives)
            media += {drive, true, 1};
        return media;
    });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    // With only the other medium there, the setting is returned as it was written.
    QCOMPARE(config.Read(keys::AdsTableDataFolder), "/media/anna/ORVANE/Data");
    // The same configuration object finds the folder as soon as the disc is listed, without being
    // opened again.
    drives += disc.folder.path();
    for (const TPathKey& folder : folders)
        QCOMPARE(config.Read(folder), disc.folder.filePath("Data"));
    TConnectionConfig updates;
    updates.Load(config, keys::UpdateSource, umDownload);
    QCOMPARE(updates.FileFolder, disc.folder.filePath("Data"));
}

void TProgramDiscTest::TakesNoDiscOfAnotherCatalogue()
{
    TTestProject disc;
    const QTemporaryDir installation, drive;
    const QString projectFile = installation.filePath("Arv.nqk");
    const QString projectInDrive = drive.filePath("ARV.NQK");
    QVERIFY(QFile::copy(disc.File(), projectFile) && QFile::copy(disc.File(), projectInDrive));
    // The file differs from the one noted for the installation, so only the identifiers of the two
    // projects can tell whether the catalogues belong together.
    WriteTextToFile(drive.filePath("Data/KATALOG.adt"), "the next edition, or another catalogue");
    TArvConfig project;
    project.OpenProjectFile(projectFile);
    NoteInstallation(project, disc.folder.filePath("Data"), QDateTime::currentDateTime());
    project.Write(keys::AdsTableDataFolder, drive.filePath("Data"));
    project.Write(keys::CatalogIdentifier, "PUMPS27");
    TArvConfig other;
    other.OpenProjectFile(projectInDrive);
    other.Write(keys::CatalogIdentifier, "PUMPS28");

    QList<TMountedMedium> media = {{drive.path(), true, 1}};
    const auto realDrives = std::exchange(TCDEvents::ListMedia, [&] { return media; });
    const QScopeGuard restore([&] { TCDEvents::ListMedia = realDrives; });
    QString complaint;
    // Opens a new configuration each time, so that no result of an earlier look is kept.
    const auto dataFolder = [&] {
        TViewerConfig config;
        config.OpenProjectFile(projectFile);
        complaint = DescribeMissingCatalogue(config);
        return config.Read(keys::AdsTableDataFolder);
    };
    // PUMPS27 and PUMPS28 count as editions of one catalogue, so the drive is accepted.
    QCOMPARE(dataFolder(), drive.filePath("Data"));
    other.Write(keys::CatalogIdentifier, "OTHER");
    // With the identifier "OTHER" the drive is refused: the folder returned does not exist, and
    // the complaint names the drive.
    QVERIFY(!QFileInfo::exists(dataFolder()));
    QVERIFY(complaint.contains(drive.path() + " liegt jetzt ein anderer Katalog"));
    // The refused drive stays first in the list, but the disc with the noted catalogue is found
    // behind it.
    media += {disc.folder.path(), true, 2};
    QCOMPARE(dataFolder(), disc.folder.filePath("Data"));
}

ORVANE_TEST(TProgramDiscTest)
#include "program_disc_test.moc"
