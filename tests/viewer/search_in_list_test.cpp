// The search within one parts list, in the real viewer.
#include "support/test_runner.h"
#include "viewer/demo_viewer.h"

#include <QComboBox>
#include <QPushButton>

// The tests with the dialog script it before they press Ctrl+F, since the key press returns only
// after the dialog has closed. What the script finds goes into local variables that are compared
// afterwards.
class TSearchInListTest : public QObject
{
    Q_OBJECT

private slots:
    void TheSearchInTheListGoesFromHitToHit()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.Grid().FocusGrid();
        QStringList hits;
        demo.windows.Answer([&](QWidget& dialog) {
            // Keys are sent to the widget with the focus, so the dialog has to be the active
            // window first.
            dialog.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&dialog));
            Settle();
            Press(Qt::Key_Down);  // from the position to the part number
            QTest::keyClicks(QApplication::focusWidget(), "9060");
            // Return goes on to the next hit and leaves the dialog open, so the second press must
            // select another row. "none" would show that a press had selected nothing.
            for (int i = 0; i < 2; ++i) {
                Press(Qt::Key_Return);
                hits += demo.Grid().SelectedRowObject() ? demo.Grid().SelectedRowObject()->material.number
                                                        : "none";
            }
            Press(Qt::Key_Escape);
        });
        Press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(hits, QStringList({"9060-1012", "9060-1024"}));
    }

    void AWordThatIsTypedForTheNumberIsFoundInTheDescription()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        // Limits the list to the items on the sheet in view, so the search has to get past this
        // limit to reach a part on another sheet.
        demo.List().SetItemsOnImageDown(true);  // it is on another sheet
        demo.Grid().FocusGrid();
        QString found;
        demo.windows.Answer([&](QWidget& dialog) {
            const auto search = [&](const QString& text, int answer) {
                dialog.activateWindow();
                QVERIFY(QTest::qWaitForWindowActive(&dialog));
                Settle();
                // The focus is asked for at every key, because the first may open an editor that
                // has to take the rest.
                for (const QChar key : text)  // the first one may open the field
                    QTest::keyClick(QApplication::focusWidget(), key.toLatin1());
                // Prepared before Return, which brings up the question or message that this
                // answers.
                demo.windows.Press(answer);
                Press(Qt::Key_Return);
            };
            // The word stands in the field for the number. Yes lets the search go on in the
            // description, and the row is selected while the dialog is still open.
            search("verschluss", ModalYes);
            found = demo.Grid().SelectedRowObject()->material.number;
            search("xyz", ModalOk);
            dialog.close();
        });
        Press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(found, "9060-1012");
        // The viewer has gone to the sheet of the hit, where the item has its hotspot.
        QCOMPARE(demo.Grid().HotspotCountForKey("14"), 1);
        const QStringList texts = demo.windows.TakeTexts();
        QVERIFY(texts[0].contains("„Bezeichnung“") && texts[1].contains("Platzhalter"));
    }

    void AScannedNumberIsSelectedInTheListInView()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        // Typed with a space where the number has a hyphen, and still found as 9010-1024. The list
        // in view goes before the others.
        demo.viewer.window.QuickSearchFor("9010 1024");  // which stands in other lists, too
        QVERIFY(demo.Grid().isVisible() && demo.Grid().SelectedRowObject());
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, "9010-1024");
    }

    void TheSearchInTheListOffersTheChoicesOfAField_data()
    {
        QTest::addColumn<QString>("field");
        QTest::newRow("yes or no") << "MAT.M_WEAR";
        QTest::newRow("an enumeration") << "MAT.M_SUPPLY";
    }

    void TheSearchInTheListOffersTheChoicesOfAField()
    {
        QFETCH(QString, field);
        TDemoViewer demo([&](TArvConfig& config) {
            TStuecklistenDescription description = *config.GetStuecklistenDescription();
            // Shows the given field and hides the rest on all levels, so that it is the first row
            // of the search dialog.
            for (TEbenenDaten& level : description.levels)
                for (TStuecklistenFeld& column : level.fields)
                    column.isVisible = column.key == field;
            config.WriteStuecklistenDescription(description);
        });
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        demo.Grid().FocusGrid();
        QSet<QString> found;
        demo.windows.Answer([&](QWidget& dialog) {
            auto& fields = *dialog.findChild<TNqStringGrid*>("GridSuche");
            // Each choice has to lead to a row with another value. The set keeps equal texts once,
            // so two entries show that both choices were found and differ.
            for (const int choice : {1, 2}) {
                Settle();
                fields.EditCell(fields.Row(0), 1);
                // An editor that still waits for its deletion could be the one findChild returns,
                // and the choice would then go into the wrong box.
                QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // the editor before
                fields.findChild<QComboBox*>()->setCurrentIndex(choice);
                dialog.findChild<QPushButton*>("BtnGoto")->click();
                if (const TStueckRow* row = demo.Grid().SelectedRowObject())
                    found += row->GetCellText(demo.List().ColumnOfFieldName(field));
            }
            dialog.close();
        });
        Press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(found.size(), 2);
    }
};

ORVANE_TEST(TSearchInListTest)
#include "search_in_list_test.moc"
