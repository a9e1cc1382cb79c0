#include "updates/update_manager.h"

#include "interface/grid/string_grid.h"
#include "support/python_script.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_web_server.h"
#include "update_fixture.h"
#include "updates/connection_form.h"
#include "updates/reminder_dialog.h"
#include "updates/transfer_dialog.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QTabWidget>

namespace {

QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : "missing";
}

// A source with two updates for the pump: 9 adds a position, and 10 gives it another material.
void FillSource(const TUpdateFixture& fixture, const QString& folder)
{
    QByteArray list = "Nr\tCD\tDatum\tText\tZip\tDa\n";
    for (const auto& [number, material] : {std::pair<QString, QString>("9", "4711"), {"10", "4713"}}) {
        const TChosenUpdate update = fixture.MakeUpdate(number, [&](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00005", material));
        });
        list += number.toLatin1() + '\t' + fixture.config.GetCatalogIdentifier().toLatin1() +
                "\t20070531\tNeue Teile\t\tJ\n";
        QVERIFY(RunPython(folder, QString("import shutil; shutil.make_archive('update_%1', 'zip', '%2')")
                                      .arg(number, update.folder)));
    }
    WriteTextToFile(folder + "/update.txt", list + "99\tOTHER\t20070531\tNicht hier\t\tJ\n");
}

struct TManager : TFormupdateManager
{
    explicit TManager(TUpdateFixture& fixture) : TFormupdateManager(fixture.form)
    {
        show();
        Click(*this, "btn_Checkupdates");
    }

    TNqStringGrid& Grid() { return ControlOf<TNqStringGrid>(*this, "GridUpdate"); }
    void InstallAll()
    {
        for (TNqGridItem* item : Grid().Items())
            emit Grid().CellClicked({.item = item, .column = 0}, {});
        Click(*this, "btnStartUpd");
    }
};

}  // namespace

class TUpdateManagerTest : public QObject
{
    Q_OBJECT

private slots:
    void ChosenUpdatesAreInstalledFromAnySource_data()
    {
        QTest::addColumn<TNqWebCopyProtocol>("protocol");
        QTest::newRow("folder") << wpFile;
        QTest::newRow("web") << wpHttp;
        QTest::newRow("ftp") << wpFtp;
    }
    void ChosenUpdatesAreInstalledFromAnySource()
    {
        QFETCH(TNqWebCopyProtocol, protocol);
        TUpdateFixture fixture;
        const TTestWebServer server(protocol == wpFtp ? QString("ftp") : QString("http"));
        FillSource(fixture, server.folder.path());
        TConnectionConfig source;
        source.Protocol = protocol;
        source.FileFolder = server.folder.path();
        source.HttpUrl = QString("http://127.0.0.1:%1/").arg(server.port);
        source.HttpUserId = source.FtpUserId = server.user;
        source.HttpPassword = source.FtpPassword = server.password;
        source.FtpServer = "127.0.0.1";
        source.FtpPort = QString::number(server.port);
        source.Save(fixture.config, keys::UpdateSource, umDownload);

        TManager manager(fixture);
        QCOMPARE(manager.Grid().RowCount(), 2);
        QCOMPARE(manager.Grid().Row(0).GetText(5), "update_9.zip");
        manager.InstallAll();
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4713");
        QCOMPARE(fixture.Installed(), "9 10");
        QVERIFY(manager.Result().hasImported);
        manager.close();
        const QDir importFolder(fixture.config.GetUserDataDir() + "/Import");
        QCOMPARE(importFolder.entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList("update.log"));
        QVERIFY(ContentOf(importFolder.filePath("update.log")).contains("Import beendet!"));
    }

    void AMissingArchiveStopsTheWholeRun()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        FillSource(fixture, folder.path());
        QFile::remove(folder.filePath("update_10.zip"));
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TManager manager(fixture);
        manager.InstallAll();
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING");
        QCOMPARE(fixture.Installed(), "");
        QVERIFY(ContentOf(fixture.config.GetUserDataDir() + "/Import/update.log").contains("Abbruch!"));
    }

    void NothingIsInstalledInTheWrongOrder()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        FillSource(fixture, folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        fixture.config.Write(keys::AllUpdatesInOrder, true);
        fixture.config.Write(keys::InstalledUpdates, {"9", "11"});
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TManager manager(fixture);
        Click(manager, "btnStartUpd");
        QCOMPARE(windows.TakeTexts(),
                 QStringList("!!Falsche Reihenfolge oder keine Aktualisierung gewählt!"));
        QCOMPARE(fixture.Installed(), "9 11");
    }

    void TheConnectionKeepsWhatTheUserTypes()
    {
        TUpdateFixture fixture;
        TConnectionConfig source;
        source.Load(fixture.config, keys::UpdateSource, umDownload);
        QCOMPARE(source.FtpUserId + source.FtpPort, "anonymous21");
        QVERIFY(source.GetWithCert());
        {
            TFormConnectionCfg dialog(fixture.form, {.section = keys::UpdateSource});
            ControlOf<QTabWidget>(dialog, "PC_Protocol").setCurrentIndex(wpFtp);
            ControlOf<QLineEdit>(dialog, "Ed_FtpPass").setText("geheim");
            ControlOf<QCheckBox>(dialog, "cb_withCert").setChecked(false);
            Click(dialog, "Btn_Save");
        }
        source.Load(fixture.config, keys::UpdateSource, umDownload);
        QCOMPARE(source.Protocol, wpFtp);
        QCOMPARE(source.FtpPassword, "geheim");
        QVERIFY(!source.GetWithCert());
        QVERIFY(!fixture.config.ReadString("USER\\Update\\Download\\Ftp\\Password").contains("geheim"));

        source.FtpServer = "mine";
        source.SaveAsCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        TConnectionConfig own;
        own.LoadWithCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        QCOMPARE(own.FtpServer, "mine");
        fixture.config.WriteString("USER\\Update\\Download\\Ftp\\Server", "that of a new catalogue");
        own.LoadWithCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        QCOMPARE(own.FtpServer, "that of a new catalogue");
    }

    void ATransferShowsAmountAndSource()
    {
        TTestSession session;
        TNqInternetCopyDlg dialog(session.form);
        const auto text = [&](const QString& name) { return ControlOf<QLabel>(dialog, name).text(); };
        dialog.StartFile(umDownload);
        dialog.SetFileName("http://updates.example/pump/update_12.zip");
        dialog.ShowProgress(512, 5'000'000, 2048);
        QCOMPARE(text("LabelFileName"), "update_12.zip !!wird geladen von updates.example");
        QCOMPARE(text("SizeLabel"), "512.00 Byte !!von 5.00 MB");
        QCOMPARE(text("RateLabel"), "2.05 kB/sec");
    }

    void TheReminderOffersAResetOnlyWhereItMay()
    {
        TTestSession session;
        const auto choice = [&](bool mayReset) {
            TfrmAskForUpdatesDlg dialog(session.form, mayReset);
            ControlOf<QCheckBox>(dialog, "Cb_ResetTimeSlice").setChecked(true);
            return dialog.Choice();
        };
        QCOMPARE(choice(true), TUpdateAnswer::ResetSchedule);
        QCOMPARE(choice(false), TUpdateAnswer::UpdateNow);
    }
};

ORVANE_TEST(TUpdateManagerTest)
#include "update_manager_test.moc"
