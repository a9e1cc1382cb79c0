#include "editing/edit_control.h"
#include "editing/editing_clipboard.h"
#include "editing/icon_record.h"
#include "editing/icons_form.h"
#include "editing/picture_field_dialog.h"
#include "editing/picture_list.h"
#include "every_field.h"
#include "fields/picture_edit.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QtWidgets>

class TIconsTest : public QObject
{
    Q_OBJECT

private slots:
    void ImportsDroppedFiles();
    void StoresNoIconWithoutItsPicture();
    void ReplacesRenamesAndExports();
    void SwitchesTransparency();
    void ClosesOnOldCatalogues();
    void ChoosesThePicturesOfAField();
    void SelectsAfterRemoving();
    void ClipboardHoldsOneKindAtATime();
};

namespace {

struct TIcons : TEveryField
{
    TIcons()
    {
        form.PassOnDatabaseChanges();
        vis.Setup(config, dbs);
        icons.SetActive(true);
    }
    ~TIcons() { dbs.OnChange = {}; }

    QString MakeFile(const QString& name, int width = 10) const
    {
        QImage picture(width, 10, QImage::Format_RGB32);
        picture.fill(Qt::white);
        picture.setPixelColor(5, 5, Qt::red);
        picture.save(folder.filePath(name));
        return folder.filePath(name);
    }

    QString Names() { return ColumnOf(dbs.ReadAllRecords(ICONS), ICONS::I_ICON); }
    int WidthOf(const QString& icon) const { return vis.PaintIcons(icon).Width(); }

    QAction& Action(const QString& name) const
    {
        QCoreApplication::processEvents();
        return ControlOf<QAction>(icons, name);
    }

    TScriptedWindows windows;
    TFormEditIcons icons = TFormEditIcons(&form);
};

QStringList TemporaryFiles() { return QDir(GetWritableTempDir()).entryList(QDir::Files); }

}  // namespace

void TIconsTest::ImportsDroppedFiles()
{
    TIcons test;
    test.icons.show();
    const QString logo = test.MakeFile("logo.png");
    WriteTextToFile(test.folder.filePath("broken.png"), "no picture");
    QMimeData files;
    files.setUrls(QUrl::fromStringList({"file:" + logo, "file:" + test.folder.filePath("broken.png"),
                                        "file:" + test.MakeFile("a,b.bmp"), "file:" + logo}));
    QWidget* target = test.icons.GetRecordGrid().Grid().viewport();
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, {});
    QDropEvent drop({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, {});
    test.windows.Press(ModalOk);
    QApplication::sendEvent(target, &enter);
    QApplication::sendEvent(target, &drop);
    QCoreApplication::processEvents();
    QCOMPARE(test.windows.TakeTexts().size(), 1);
    QCOMPARE(test.Names(), "a_b.bmp logo.png logo.png(1)");
    QCOMPARE(test.icons.GetSelectedIconNames(), QStringList{"logo.png(1)"});
    QCOMPARE(test.WidthOf("a_b.bmp"), 10);
    QCOMPARE(TemporaryFiles(), QStringList());

    TNqStringGrid& grid = test.icons.GetRecordGrid().Grid();
    QVERIFY(grid.TextOf(grid.Row(1), 0).contains("<img src=\"logo.png\""));
    TNqGridColumn names = grid.Columns()[1];
    names.filter = "LOGO";
    grid.SetColumn(1, names);
    test.icons.GetRecordGrid().ApplyFilter();
    QTRY_COMPARE(grid.RowCount(), 2);
}

void TIconsTest::StoresNoIconWithoutItsPicture()
{
    TEngineSpy spy;
    spy.maxBlobSize = 10;
    TIcons test;
    const QString file = test.MakeFile("logo.png");
    test.windows.Press(ModalOk);
    test.icons.ImportFiles({file});
    QCOMPARE(test.Names(), "");
    QVERIFY(!test.icons.DataChanged);

    TArvIcon icon;
    icon.InitEmpty(test.dbs);
    icon.SetIconName("logo");
    icon.SetPictureFile(file);
    QVERIFY_THROWS_EXCEPTION(NqException, icon.InsertIntoDataBase(test.dbs));
    QVERIFY(icon.IsModified() && !icon.IsStored());
    icon.SetIconName("logo, small");
    icon.SetPictureFile({});
    QVERIFY_THROWS_EXCEPTION(NqException, icon.InsertIntoDataBase(test.dbs));
    icon.SetIconName("logo");
    icon.SetPictureFile(file);
    QVERIFY(icon.SetTransparent(test.dbs, true));
    QVERIFY(SafeFileExists(file));  // it is the user's
}

void TIconsTest::ReplacesRenamesAndExports()
{
    TIcons test;
    QCOMPARE(test.WidthOf("logo.png"), 0);  // that it is missing is not remembered
    test.windows.Choose(test.MakeFile("logo.png"));
    test.Action("miImport").trigger();
    QCOMPARE(test.WidthOf("logo.png"), 10);
    test.windows.Choose(test.MakeFile("wide.png", 30));
    test.Action("miReplace").trigger();
    QCOMPARE(test.WidthOf("logo.png"), 30);

    QCOMPARE(test.WidthOf("sign"), 0);
    test.windows.Answer([](QWidget& dialog) {
        QVERIFY(!dialog.findChild<QWidget*>(ICONS::I_DATA));
        ControlOf<QLineEdit>(dialog, ICONS::I_ICON).setText("sign");
        QTest::keyClick(&dialog, Qt::Key_Return);
    });
    test.Action("miEdit").trigger();
    QCOMPARE(test.WidthOf("sign"), 30);

    test.windows.Choose(test.folder.filePath("out.png"));
    test.Action("miExport").trigger();
    QCOMPARE(QImage(test.folder.filePath("out.png")).width(), 30);
    test.Action("miDelete").trigger();
    QCOMPARE(test.WidthOf("sign"), 0);

    int connectEvents = 0;
    test.dbs.OnConnect = [&] { ++connectEvents; };
    test.windows.Answer([](QWidget& window) { Click(window, "ButtonClose"); });
    QCOMPARE(test.icons.ShowModal(), ModalOk);
    test.dbs.OnConnect = {};
    QCOMPARE(connectEvents, 1);
}

void TIconsTest::SwitchesTransparency()
{
    TIcons test;
    test.icons.ImportFiles({test.MakeFile("logo.png")});
    for (int turn = 0; turn < 2; ++turn) {
        const bool was = test.Action("miTransparency").isChecked();
        test.Action("miTransparency").trigger();
        QCOMPARE(test.Action("miTransparency").isChecked(), !was);
        const QByteArray stored =
            test.dbs.ReadBlob(ICONS, {{ICONS::I_ICON, "logo.png"}}, ICONS::I_DATA).value();
        QCOMPARE(QImage::fromData(stored).pixelColor(0, 0).alpha(), was ? 255 : 0);
    }
    test.icons.ImportFiles({test.MakeFile("photo.jpg")});
    test.Action("miTransparency").trigger();
    QVERIFY(!test.Action("miTransparency").isChecked());
    QCOMPARE(TemporaryFiles(), QStringList());
}

void TIconsTest::ClosesOnOldCatalogues()
{
    TTestSession session(35);
    TScriptedWindows windows;
    TFormEditIcons icons(&session.form);
    icons.show();
    windows.Press(ModalOk);
    icons.SetActive(true);
    QVERIFY(windows.TakeTexts().value(0).contains("3.6"));
    QTRY_VERIFY(!icons.isVisible());
}

void TIconsTest::ChoosesThePicturesOfAField()
{
    TIcons test;
    TArvDataBaseDescription description = *test.config.GetDataBaseDescription();
    TArvDataBaseField ordered("U_ORDERED", 50, TDataType::Pictures);
    TPictureTypeConfig order;
    order.useConfigOrder = true;
    order.pictures = {{"x", 0}, {"y", 1}, {"z", 2}};
    ordered.typeConfig = order;
    description.AddField(MAT, ordered);
    test.config.WriteDataBaseDescription(description);
    test.vis.Refresh();
    test.icons.ImportFiles({test.MakeFile("my logo.png")});
    const auto editor = TNqEditControl::Create(
        {test.form, test.dbs, nullptr, "q;z,\"old one\",x", "DE", "DE", ordered.Name(), MAT});

    test.windows.Answer([](QWidget& dialog) {
        auto& list = ControlOf<TFormEditPictureList>(dialog);
        const auto press = [&](const QString& name) {
            QCoreApplication::processEvents();
            ControlOf<QAction>(list, name).trigger();
        };
        press("Sort");
        QCOMPARE(list.GetValues(), QStringList({"x", "z", "q", "old one"}));
        QVERIFY(!ControlOf<QAction>(list, "Add").isEnabled());
        ControlOf<TFormArvRecordGrid>(dialog).SetCurrentRow(0);
        for (const QString& name : QStringList{"Add", "Down", "Up", "Up"})
            press(name);
        QVERIFY(ControlOf<QLabel>(dialog, "Preview").pixmap().width() >= 10);
        ControlOf<TNqStringGrid>(list).SelectRow(0);
        press("Remove");
        press("Down");
        QTest::keyClick(&dialog, Qt::Key_Return);
    });
    emit static_cast<TNqPictureEdit*>(editor->Widget())->ButtonClicked();
    QCOMPARE(editor->GetValue(), "my logo.png,z,q,old one");

    // A search or an order chooses icons, and must not delete them from the catalogue.
    test.windows.Answer([](QWidget& dialog) {
        auto& grid = ControlOf<TFormArvRecordGrid>(dialog);
        grid.SetCurrentRow(0);
        QCoreApplication::processEvents();
        for (QAction* action : grid.GridMenu().actions())
            QVERIFY2(!QStringList({"miNeu", "miEdit", "miDelete", "miImport", "miReplace", "miTransparency"})
                             .contains(action->objectName()) ||
                         !action->isVisible(),
                     qPrintable(action->objectName()));
        QTest::keyClick(&grid.Grid(), Qt::Key_Delete);
        QTest::keyClick(&dialog, Qt::Key_Escape);
    });
    emit static_cast<TNqPictureEdit*>(editor->Widget())->ButtonClicked();
    QCOMPARE(test.Names(), "my logo.png");

    test.windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); });
    QVERIFY(!EditPictureFieldDialog(test.form, MAT, "U_SIGNS", "x"));
}

void TIconsTest::SelectsAfterRemoving()
{
    QCOMPARE(TFormEditPictureList::NextSelectionAfterDelete({2, 3}, 5), 2);
    QCOMPARE(TFormEditPictureList::NextSelectionAfterDelete({3, 4}, 5), 2);
    QCOMPARE(TFormEditPictureList::NextSelectionAfterDelete({0, 2}, 5), 1);
    QCOMPARE(TFormEditPictureList::NextSelectionAfterDelete({0, 1}, 2), -1);
}

void TIconsTest::ClipboardHoldsOneKindAtATime()
{
    TDovrelClipBoard clipboard;
    clipboard.SetMaterial({"4711", "A"});
    QCOMPARE(clipboard.SetPoolDrawing({"pump", "B", "EN", "3D"}), 0);
    QVERIFY(clipboard.GetRecord(0).Equals(MakeRecord(
        {{POOL::P_IMAGES, "pump"}, {POOL::P_VER, "B"}, {POOL::P_SPRACH, "EN"}, {POOL::P_USAGE, "3D"}})));

    TArvRecords documents;
    documents.Add(
        MakeRecord({{DOKU::D_NR, "7"}, {DOKU::D_SPRACH, "DE"}, {DOKU::D_VER, ""}, {DOKU::D_TITEL, "T"}}));
    documents.Add(MakeRecord({{DOKU::D_NR, "8"}}));
    QVERIFY_THROWS_EXCEPTION(std::out_of_range, clipboard.SetDocument(documents));
    QCOMPARE(ColumnOf(clipboard, DOKU::D_NR), "7");
    QCOMPARE(clipboard.GetRecord(0).FieldCount(), 3);
}

ORVANE_TEST(TIconsTest)
#include "icons_test.moc"
