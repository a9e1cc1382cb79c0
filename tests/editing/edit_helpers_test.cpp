/*
 * Checks the helpers around editing: saving with a report, small questions to the database, and
 * the export and import of pictures. The helpers open modal windows, so a TScriptedWindows gets
 * its answers before the call that needs them. Each test that uses a database has one of its own,
 * and looks at what the database or the written file contains afterwards, not just at the return
 * value.
 */
#include "database/records/editable_record.h"
#include "editing/edit_helpers.h"
#include "editing/picture_transfer.h"
#include "foundation/files/file_tools.h"
#include "pictures/picture_codecs.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QFileDialog>

class TEditHelpersTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsWhySavingFailedAndChangesNothing_data();
    void TellsWhySavingFailedAndChangesNothing();
    void SavesAndWarns();
    void AnswersSmallQuestions();
    void ExportsPictures_data();
    void ExportsPictures();
    void ImportsPictures();
};

// The picture is 100 pixels wide and high, larger than the 64 that ImportsPictures expects in the
// end.
static QByteArray PictureIn(TExportFormat format)
{
    QImage image(100, 100, QImage::Format_RGB32);
    image.fill(Qt::red);
    return WritePicture({image}, format);
}

// A file that can't be opened gives no bytes, so a missing export fails in the comparison.
static QByteArray BytesOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void TEditHelpersTest::TellsWhySavingFailedAndChangesNothing_data()
{
    QTest::addColumn<QString>("number");
    QTest::addColumn<QString>("reason");
    // The part is loaded as "4711". Saving it as "4712" meets another part, keeping "4711" meets a
    // deleted row, and "4799" is free, so that only the commit can fail. The empty reason marks
    // this last case.
    QTest::newRow("taken") << "4712"
                           << "bereits vorhanden";
    QTest::newRow("deleted") << "4711"
                             << "gelöscht";
    QTest::newRow("commit") << "4799"
                            << "";
}

void TEditHelpersTest::TellsWhySavingFailedAndChangesNothing()
{
    QFETCH(QString, number);
    QFETCH(QString, reason);
    TEngineSpy engine;
    TTestCatalogue catalogue;
    TArvDatenSatz part(MAT);
    part.Load(catalogue.dbs, {"4711", "A"});
    part.SetValue(MAT, MAT::M_MATNR, number);
    part.SetValue(MAT, MAT::M_BESTNR, "new");
    // Happens after loading, as if somebody else had deleted the part during editing. Its number
    // was set to the same value, so GetKey still finds the row.
    if (number == "4711")
        catalogue.dbs.DeleteRecords(MAT, part.GetKey());
    if (reason.isEmpty())
        engine.failing = "Commit";

    TScriptedWindows windows;
    windows.Press(ModalOk);
    QVERIFY(!SaveDataSetWithErrorReport(catalogue.dbs, part, false));
    const QString text = windows.TakeTexts().value(0);
    QVERIFY2(text.startsWith("!!Ihre Eingaben sind noch nicht gespeichert.") && text.contains(reason),
             qPrintable(text));
    // The failed save must have closed its transaction and left no trace of "new" in the table.
    // The original number stays "4711", so another attempt still knows which row to change.
    QCOMPARE(catalogue.dbs.GetTransactionCount(), 0);
    QVERIFY(!catalogue.dbs.RecordExists(MAT, {{MAT::M_BESTNR, "new"}}));
    QCOMPARE(part.GetOriginalValue(MAT, MAT::M_MATNR), "4711");
}

void TEditHelpersTest::SavesAndWarns()
{
    TTestCatalogue catalogue;
    TArvDatenSatz part(MAT);
    part.InitEmpty(catalogue.dbs);
    part.SetValue(MAT, MAT::M_MATNR, "NEW");
    // Too long for the field, which gives a warning but doesn't prevent saving.
    part.SetValue(MAT, MAT::M_BESTNR, QString(999, u'x'));
    TScriptedWindows windows;
    windows.Answer([&](QWidget& box) {
        // Runs while the box is open: the transaction must be over by then, or it would last until
        // the user answers.
        QCOMPARE(catalogue.dbs.GetTransactionCount(), 0);
        static_cast<TNqForm&>(box).SetModalResult(ModalOk);
    });
    QVERIFY(SaveDataSetWithErrorReport(catalogue.dbs, part, true));
    QCOMPARE(windows.TakeTexts(), {"!!Warnungen beim Speichern."});
    QVERIFY(part.ExistsInDataBase(catalogue.dbs));
}

void TEditHelpersTest::AnswersSmallQuestions()
{
    TTestCatalogue catalogue(35);
    QString message;
    // The version may be written with a comma, while the message for the missing version has a
    // point.
    QVERIFY(RequireDataVersion(catalogue.dbs, "3,5", message));
    QVERIFY(!RequireDataVersion36(catalogue.dbs, message) && message.contains("3.6"));
    QCOMPARE(FindFirstAssemblyOfMaterial(catalogue.dbs, {"PUMP", "A"}).value().level, "Machine");
    QVERIFY(!FindFirstAssemblyOfMaterial(catalogue.dbs, {"4711", "A"}));
    // The suffix is kept and the name gives way: 8 - 3 leaves five letters, "Warni". With 12 all
    // ten characters fit. If even the suffix is too long, its end remains: "12)".
    QCOMPARE(FitNameWithSuffix("Warning", "(2)", 8), "Warni(2)");
    QCOMPARE(FitNameWithSuffix("Warning", "(2)", 12), "Warning(2)");
    QCOMPARE(FitNameWithSuffix("Warning", "(12)", 3), "12)");
}

void TEditHelpersTest::ExportsPictures_data()
{
    QTest::addColumn<bool>("isIcon");
    QTest::addColumn<QString>("key");
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<QString>("proposed");
    QTest::addColumn<int>("filters");
    QTest::addColumn<QString>("chosen");
    QTest::addColumn<TPictureFormat>("converted");
    const TPictureFormat no = TPictureFormat::None;
    // The proposed name can't leave the folder, as the slash becomes "_", and its ending comes
    // from the bytes, PNG, not from the key. A PNG icon is offered in this format only.
    QTest::newRow("web icon") << true << "../a.bmp" << PictureIn(TExportFormat::Png) << ".._a.png" << 1
                              << "x.png" << no;
    QTest::newRow("other icon") << true << "a" << PictureIn(TExportFormat::Bmp) << "a.bmp" << 7 << "x.jpg"
                                << TPictureFormat::Jpeg;
    // "TIFF" is the same format as "tif", so the bytes are written unchanged; None stands for
    // that. The proposed name includes the drawing's version, "02".
    QTest::newRow("same") << false << "abc.tif" << PictureIn(TExportFormat::Tiff) << "abc_02.tif" << 7
                          << "x.TIFF" << no;
    QTest::newRow("other") << false << "abc.tif" << PictureIn(TExportFormat::Tiff) << "abc_02.tif" << 7
                           << "x.bmp" << TPictureFormat::Bmp;
    QTest::newRow("vector") << false << "abc.SVG" << QByteArray("<svg/>") << "abc_02.svg" << 7 << "x.svg"
                            << no;
}

void TEditHelpersTest::ExportsPictures()
{
    QFETCH(bool, isIcon);
    QFETCH(QString, key);
    QFETCH(QByteArray, bytes);
    QFETCH(QString, proposed);
    QFETCH(int, filters);
    QFETCH(QString, chosen);
    QFETCH(TPictureFormat, converted);
    TTestDatabase database;
    const TDrawingKey drawing = {key, "02", "DE"};
    const TFileRequest request = {.folder = database.folder.path()};
    const auto exportIt = [&] {
        return isIcon ? ExportIcon(request, database.dbs, key)
                      : ExportPictureDialog(request, database.dbs, drawing, false);
    };
    // There is no row yet, so the export must give up before it opens a dialog; no answer is
    // prepared for one.
    QVERIFY(!exportIt());

    const TArvKey row = isIcon ? TArvKey{{ICONS::I_ICON, key}} : drawing.InPool(database.config);
    const QString table = isIcon ? QString(ICONS) : QString(POOL);
    database.dbs.InsertRecord(table, MakeRecord(row));
    database.dbs.WriteBlob(table, row, isIcon ? ICONS::I_DATA : POOL::P_DATA, bytes);
    // A link with coordinates on the drawing, which the export of a drawing writes to x.SEN beside
    // the picture. For an icon no such file may appear.
    TArvRecord hotspot = MakeRecord(drawing.InLinks(database.config));
    for (const QString& side : {LINKS::L_KOORD_L, LINKS::L_KOORD_O, LINKS::L_KOORD_R, LINKS::L_KOORD_U})
        hotspot.SetValue(side, "10");
    database.dbs.InsertRecord(LINKS, hotspot);
    TScriptedWindows windows;
    windows.Answer([&](QWidget& window) {
        auto& dialog = static_cast<QFileDialog&>(window);
        QCOMPARE(dialog.selectedFiles(), {database.folder.filePath(proposed)});
        QCOMPARE(dialog.nameFilters().size(), filters);
        dialog.selectFile(chosen);
        // QFileDialog::accept is protected, but QDialog::accept is public. The call is virtual, so
        // the file dialog's own version still runs.
        static_cast<QDialog&>(dialog).accept();
    });
    QVERIFY(exportIt());
    const QByteArray written = BytesOf(database.folder.filePath(chosen));
    QVERIFY(converted == TPictureFormat::None ? written == bytes : FindPictureFormat(written) == converted);
    QCOMPARE(GetFileSize64(database.folder.filePath("x.SEN")) > 0, !isIcon);
}

void TEditHelpersTest::ImportsPictures()
{
    const QTemporaryDir folder;
    QFile file(folder.filePath("a.bmp"));
    QString converted = "as it was";
    // The file doesn't exist yet: that counts as success, and the name in converted isn't touched.
    QVERIFY(ImportPictureToBitmap(file.fileName(), converted, true) && converted == "as it was");

    // Unbuffered, because the file stays open while it is imported, and the bytes written below
    // must be on disk by then. For now it is empty, which gives an error window and false.
    QVERIFY(file.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
    TScriptedWindows windows;
    windows.Press(ModalOk);
    QVERIFY(!ImportPictureToBitmap(file.fileName(), converted, true));
    file.write(PictureIn(TExportFormat::Bmp));
    QVERIFY(ImportPictureToBitmap(file.fileName(), converted, true));
    // On success converted names the new file, whose picture has shrunk from 100 to 64 pixels.
    QCOMPARE(ReadPicture(BytesOf(converted)).image.size(), QSize(64, 64));
}

ORVANE_TEST(TEditHelpersTest)
#include "edit_helpers_test.moc"
