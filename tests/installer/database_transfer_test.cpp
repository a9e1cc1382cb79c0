/*
 * Exports a catalogue database to a folder and imports it into another one, first through
 * TDatabaseExport and TDatabaseImport and at the end through their windows. The tests queue the
 * answers before the call that asks for them, run the transfer and compare row counts, folder
 * contents and the questions asked. Aborts are requested from the signal TableStarted or from a
 * timer, so they come while the transfer is at work. After an abort neither a partial export nor
 * partly filled tables may be left.
 */
#include "installer/network/transfer_forms.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QDoubleSpinBox>
#include <QLineEdit>

class TDatabaseTransferTest : public QObject
{
    Q_OBJECT

private slots:
    void ReplacesAnEarlierExportWhenAllowed();
    void AsksBeforeItDeletesRows();
    void ExpectsNoTablesOfLaterVersions();
    void LeavesAnEmptyDatabaseWhenAborted();
    void FillsTheEntriesOfDrawings_data();
    void FillsTheEntriesOfDrawings();
    void HasWindows();
};

// One export object runs four times over the same folder: into a new folder, refused, allowed and
// aborted. Its state may therefore not carry over from one run to the next.
void TDatabaseTransferTest::ReplacesAnEarlierExportWhenAllowed()
{
    TScriptedPrompts prompts;
    TTestCatalogue catalogue;
    const QString folder = catalogue.folder.filePath("export");
    TDatabaseExport work(catalogue.dbs);
    QVERIFY(work.Run(folder));
    QCOMPARE(work.RowCounts().at(KATALOG), catalogue.dbs.GetTableRecordCount(KATALOG));
    // Bericht.xml is no file of the export and has to survive every run, while the blob counts as
    // part of the earlier export and goes once the user agrees.
    WriteTextToFile(folder + "/Bericht.xml", "mine");
    WriteTextToFile(folder + "/000111222333.blob", "of the earlier export");

    prompts.Answer(PromptNo);
    // A refusal gives false but isn't an abort, which the caller can tell apart by IsAborted.
    QVERIFY(!work.Run(folder) && !work.IsAborted());
    QVERIFY(SafeFileExists(folder + "/000111222333.blob"));
    prompts.Answer(PromptYes);
    QVERIFY(work.Run(folder));
    QVERIFY(!SafeFileExists(folder + "/000111222333.blob") && SafeFileExists(folder + "/Bericht.xml"));
    QCOMPARE(prompts.TakeTexts().size(), 2);

    // Half an export is of no use, and readable.
    connect(&work, &TDatabaseTransfer::TableStarted, &work, [&](int number) {
        // By number 4 earlier tables have been written already, so there is something to clean up.
        // The user has agreed to replace the old export, so that doesn't come back either.
        if (number == 4)
            work.RequestAbort();
    });
    prompts.Answer(PromptYes);
    QVERIFY(!work.Run(folder) && work.IsAborted());
    QCOMPARE(ListFolder(folder, {}), QStringList("Bericht.xml"));
    prompts.TakeTexts();
}

void TDatabaseTransferTest::AsksBeforeItDeletesRows()
{
    TScriptedPrompts prompts;
    TTestCatalogue source;
    const QString folder = source.folder.filePath("export");
    QVERIFY(TDatabaseExport(source.dbs).Run(folder));

    TTestDatabase target;
    TDatabaseImport work(target.dbs);
    // No answer is queued here: an import into empty tables has nothing to ask. The number is the
    // data version that the target gets.
    QVERIFY(work.Run(folder, 41));  // it was empty
    QCOMPARE(target.dbs.GetTableRecordCount(KATALOG), source.dbs.GetTableRecordCount(KATALOG));
    QVERIFY(target.dbs.IsConnected());

    const int count = target.dbs.GetTableRecordCount(MAT);
    prompts.Answer(PromptNo);
    QVERIFY(!work.Run(folder, 41));
    QCOMPARE(target.dbs.GetTableRecordCount(MAT), count);
    // Without this file the import has a table it can't fill, which costs a second question beside
    // the one about the rows.
    ForceDeleteFile(folder + "/MAT.XML", true);
    prompts.Answer(PromptYes);
    prompts.Answer(PromptYes);
    QVERIFY(work.Run(folder, 41));
    QVERIFY(target.dbs.IsTableEmpty(MAT));
    const QStringList texts = prompts.TakeTexts();
    // Text 0 is the question that was refused, so text 1 is the first one of the last import. It
    // has to name MAT, whose file is gone, and not BAUGRUPPEN, whose file is there.
    QVERIFY(texts.value(1).contains("MAT") && !texts.value(1).contains("BAUGRUPPEN"));
}

void TDatabaseTransferTest::ExpectsNoTablesOfLaterVersions()
{
    TScriptedPrompts prompts;
    TTestDatabase source(37), target(37);
    const QString folder = source.folder.filePath("export");
    QVERIFY(TDatabaseExport(source.dbs).Run(folder));
    // The target has version 37, but its description lists the tables of version 41 and one of the
    // user's own. The question about missing tables may name OWN, which is really expected, but
    // not the tables that came after version 37.
    TArvDataBaseDescription description = DeclareBuiltInTables(41);  // the configuration may keep it
    description.AddTable(TArvDataBaseTable("OWN"));
    target.config.WriteDataBaseDescription(description);
    prompts.Answer(PromptYes);
    QVERIFY(TDatabaseImport(target.dbs).Run(folder, 37));
    const QString question = prompts.TakeTexts().value(0);
    QVERIFY(question.contains("OWN") && !question.contains("ENUM") && !question.contains("CUSTPROP"));
}

void TDatabaseTransferTest::LeavesAnEmptyDatabaseWhenAborted()
{
    TTestCatalogue source;
    const QString folder = source.folder.filePath("export");
    QVERIFY(TDatabaseExport(source.dbs).Run(folder));
    TTestDatabase target;
    TDatabaseImport work(target.dbs);
    const int tableCount = target.config.GetDataBaseDescription()->tables.Count();
    connect(&work, &TDatabaseTransfer::TableStarted, &work, [&](int number) {
        // The numbers run up to the count of tables, so this aborts at the last one, when the
        // others have been filled and have to be emptied again.
        if (number == tableCount)
            work.RequestAbort();
    });
    QVERIFY(!work.Run(folder, 41));
    QVERIFY(target.dbs.IsTableEmpty(KATALOG) && target.dbs.IsTableEmpty(MAT));
    // The import switches these two for its own use and has to put them back after an abort as
    // well, because the connection is used further.
    QVERIFY(!target.dbs.ImportMode && target.dbs.ConnectEventsEnabled);
}

// The two versions lie on either side of the one from which the table POOLENTRY is filled.
void TDatabaseTransferTest::FillsTheEntriesOfDrawings_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::newRow("with entries") << 36;
    QTest::newRow("before") << 35;
}

void TDatabaseTransferTest::FillsTheEntriesOfDrawings()
{
    QFETCH(int, dataVersion);
    TTestDatabase source;
    source.dbs.InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "Z1"}}));
    const QString folder = source.folder.filePath("export");
    QVERIFY(TDatabaseExport(source.dbs).Run(folder));
    TTestDatabase target(dataVersion);
    QVERIFY(TDatabaseImport(target.dbs).Run(folder, dataVersion));
    QCOMPARE(target.config.GetDataVersion(), dataVersion);
    QCOMPARE(target.dbs.IsTableEmpty(POOL), false);
    // TableExists comes first, so in version 35 the missing table gives false without being read.
    QCOMPARE(target.dbs.TableExists(POOLENTRY) && !target.dbs.IsTableEmpty(POOLENTRY), dataVersion == 36);
}

void TDatabaseTransferTest::HasWindows()
{
    TScriptedPrompts prompts;
    TScriptedWindows script;
    TTestSession session;
    const QString folder = session.folder.filePath("new/export");
    // Both windows have the same controls, so the export and the import share this script. The
    // folder doesn't exist before the export starts.
    const auto start = [&](QWidget& window) {
        ControlOf<QLineEdit>(window, "DirectoryOutputPath").setText(folder);
        Click(window, "ButtonStarten");
    };
    script.Answer(start);
    QCOMPARE(TExportDataBaseToXML(session.form.GetSession(), &session.form).ShowModal(), int(ModalOk));
    const int count = session.dbs.GetTableRecordCount(KATALOG);
    // The emptied table makes sure that the equal count further down comes from the import.
    session.dbs.EmptyTable(KATALOG);

    TImportDataBaseFromXML import(session.form.GetSession(), &session.form);
    QCOMPARE(ControlOf<QLineEdit>(import, "DirectoryOutputPath").text(), "");
    auto& version = ControlOf<QDoubleSpinBox>(import, "edtNewVersion");
    QCOMPARE(version.minimum(), 3.6);
    QCOMPARE(version.maximum(), 4.1);
    // The first click finds no folder name and brings a message, for which the answer has to be
    // queued beforehand. The second attempt has a folder and is asked about the rows that the
    // other tables still hold.
    script.Answer([&](QWidget& window) {
        script.Press(ModalOk);  // there is no folder without a name
        Click(window, "ButtonStarten");
        prompts.Answer(PromptYes);
        start(window);
    });
    QCOMPARE(import.ShowModal(), int(ModalOk));
    QCOMPARE(session.dbs.GetTableRecordCount(KATALOG), count);

    // An abort closes the window.
    QTimer user;
    connect(&user, &QTimer::timeout, &import, [&] {
        if (ControlOf<QAbstractButton>(import, "ButtonEnde").isVisible())
            Click(import, "ButtonEnde");
    });
    // A timer of 0 ms fires whenever the event loop gets its turn, so the button is clicked as
    // soon as it is visible during the import. It has to be started before ShowModal, which
    // doesn't return until the window closes.
    user.start(0);
    script.Answer(start);
    prompts.Answer(PromptYes);
    QCOMPARE(import.ShowModal(), int(ModalCancel));
    QVERIFY(session.dbs.IsTableEmpty(KATALOG));
    prompts.TakeTexts();
}

ORVANE_TEST(TDatabaseTransferTest)
#include "database_transfer_test.moc"
