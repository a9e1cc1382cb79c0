// What the rows of the parts list offer in the real viewer: icons, marks and the hover window.
#include "frame/frame_keys.h"
#include "information/information_window.h"
#include "interface/forms/flyer.h"
#include "support/test_runner.h"
#include "viewer/demo_viewer.h"

#include <QPlainTextEdit>
#include <QPushButton>

// Checks what the rows of a parts list set off: orders and information requests, note marks and
// the hover window. Requests from the icons end up as text in the shared list asked, which the
// first test empties as it reads, so a comparison sees only the requests since the last one.
// Answers to dialogs are queued before the click that opens them, since a modal dialog would block
// the test. Marks and hover window appear with a delay and are awaited with QTRY macros.
class TCatalogueRowsTest : public QObject
{
    Q_OBJECT

private slots:
    void TheIconsOfARowOrderAndTellMore()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        Click(demo.Rows(), demo.Icon("00002", "ImgShopBasket"));
        Click(demo.Rows(), demo.Row("00002"));
        // With row 00002 selected, Shift extends the selection to 00004, and the basket then
        // orders the three rows together. The plain click on the basket before ordered its own row
        // only.
        Click(demo.Rows(), demo.Icon("00004", "ImgShopBasket"), Qt::ShiftModifier);
        QCOMPARE(std::exchange(asked, {}), QStringList({"one 00002", "all 00002 00003 00004"}));

        // Clicks the basket of a position that two rows share, picks rows by index in the dialog
        // that follows and returns the requests made. Index 0 is row 00009 and index 1 is 00010,
        // so {1} gives "one 00010".
        const auto orderSharedPosition = [&](const QList<int>& picked, const QString& button) {
            demo.windows.Answer([=](QWidget& dialog) {
                TNqStringGrid& rows = dialog.findChild<TFormZeichnungStueckliste*>()->GridListe();
                QCOMPARE(rows.RowCount(), 2);
                QVERIFY(std::ranges::any_of(rows.Columns(), [](const TNqGridColumn& column) {
                    return column.isVisible && column.caption == "Bemerkung";  // only this tells them apart
                }));
                for (const int row : picked)
                    Click(rows.viewport(), PlaceOf(rows, rows.Row(row), ColumnFirstField),
                          Qt::ControlModifier);
                dialog.findChild<QPushButton*>(button)->click();
            });
            Click(demo.Rows(), demo.Icon("00009", "ImgShopBasket"));
            return std::exchange(asked, {}).join(u';');
        };
        QCOMPARE(orderSharedPosition({1}, "BtnBestell"), "one 00010");
        QCOMPARE(orderSharedPosition({0, 1}, "BtnBestell"), "all 00009 00010");
        // A row is picked here as well, but Cancel must not pass it on.
        QCOMPARE(orderSharedPosition({0}, "BtnCancel"), "");

        // With single documents switched off, the document icon also leads to the information
        // window, on its page of links.
        demo.viewer.objects.config.Write(keys::OpensSingleDocuments, false);
        for (const QString& icon : QStringList{"ImgRelatedInfo", "ImgNotiz", "ImgDoku"}) {
            // Queued anew in each round, because every icon opens a window of its own that has to
            // be closed.
            demo.windows.Answer(&QWidget::close);
            Click(demo.Rows(), demo.Icon("00003", icon));
        }
        QCOMPARE(std::exchange(asked, {}), QStringList({"info 4110-0030", "info 4110-0030" + keys::NotesPage,
                                                        "info 4110-0030" + keys::DocumentLinksPage}));

        demo.viewer.window.ShowCatalogueRow({{"4140-0000", "A"}, "00010"});  // blocked
        demo.windows.Press(ModalOk);
        demo.List().MenuItemOrderClick();
        QVERIFY(demo.windows.TakeTexts().value(0).contains(demo.Grid().SelectedRowObject()->material.number));
        QVERIFY(asked.isEmpty());
        // The range runs from 00008 to 00010, but the blocked 00010 is left out of the order: only
        // 00008 and 00009 are asked for.
        demo.windows.Press(ModalOk);
        Click(demo.Rows(), demo.Row("00008"));
        Click(demo.Rows(), demo.Row("00010"), Qt::ShiftModifier);
        demo.List().OrderSelectedRows();
        QCOMPARE(std::exchange(asked, {}), QStringList("all 00008 00009"));
    }

    void TheMarksFollowTheNotes()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00006"});
        // Returns two independent marks: whether the selected row has notes, and whether the note
        // action of the list is visible.
        const auto marks = [&] {
            Settle();
            return QList{demo.Grid().SelectedRowObject()->hasNotes,
                         demo.List().findChild<QAction*>("Note")->isVisible()};
        };
        // The action is visible from the start although the row has no note: it belongs to the
        // note on the drawing, which is deleted further down.
        QTRY_COMPARE(marks(), QList({false, true}));

        TFormRelatedInfo information(demo.viewer.window, demo.viewer.window);
        const TRelInfoPart bolt = {.position = {pumpEnd, "00006"}, .material = {"9010-1024", "A"}};
        information.SetRequest({keys::PartRelatedInfo, keys::NotesPage, bolt, {}, {}});
        information.show();
        information.findChild<QPlainTextEdit*>()->setPlainText("Rusty");
        // Closing the window is what stores the text; no save button is pressed.
        information.close();
        QTRY_COMPARE(marks(), QList({true, true}));

        information.SetRequest({keys::ImageRelatedInfo, {}, {}, {"Z4110-1", "1"}, {}});
        information.show();
        // Deleting asks for confirmation, so the Yes has to be ready before the click.
        demo.windows.Press(ModalYes);
        information.findChild<QPushButton*>("ButtonDelete")->click();
        demo.windows.TakeTexts();
        // Only the mark of the drawing goes. The note on the bolt stays, so its row keeps its
        // mark.
        QTRY_COMPARE(marks(), QList({true, false}));
    }

    void TheHoverWindowTellsOfTheSelectedRowOnly()
    {
        // Takes a copy of the list description, flags the material number as the only field for
        // the hover window and writes the copy back.
        TDemoViewer demo([](TArvConfig& config) {
            TStuecklistenDescription description = *config.GetStuecklistenDescription();
            for (TEbenenDaten& level : description.levels)
                for (TStuecklistenFeld& field : level.fields)
                    field.isInFlyer = field.key == "MAT.M_MATNR";
            config.WriteStuecklistenDescription(description);
        });
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        const auto* flyer = demo.List().findChild<TFlyer*>("Flyer");
        Click(demo.Rows(), demo.Row("00003"));
        QTRY_VERIFY(flyer->isVisible());
        QVERIFY(flyer->GetCell(1, 0).contains("4110-0030") && flyer->GetCell(0, 1).isEmpty());
        // The pointer moves to 00004 while 00003 stays selected, so the window has to disappear
        // rather than tell of the other row.
        QTest::mouseMove(demo.Rows(), demo.Row("00004"));
        QTRY_VERIFY(!flyer->isVisible());
    }

    void TheHoverWindowKeepsOffThePickedNumber()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.List().Grid().SetZoom(150);  // the number 6 then lies in the upper right corner
        const auto* flyer = demo.List().findChild<TFlyer*>("Flyer");
        Click(demo.Rows(), demo.Row("00006"));
        QTRY_VERIFY(flyer->isVisible());
        const QWidget* drawing = demo.Drawing()->GetPaintWindow();
        // The callout is given in coordinates of the paint window, the geometry of the hover
        // window in those of the screen, hence the mapping.
        QVERIFY(!flyer->geometry().contains(drawing->mapToGlobal(demo.Callout("6"))));
        // Y grows downwards, so a greater value means that the window has moved to the lower half,
        // away from the number at the top.
        QVERIFY(flyer->geometry().center().y() > drawing->mapToGlobal(drawing->rect().center()).y());
    }
};

// The class has Q_OBJECT in a source file, so the generated .moc file must be included after it,
// as below.
ORVANE_TEST(TCatalogueRowsTest)
#include "catalogue_rows_test.moc"
