// The catalogue page keeps the user's place when it is read or arranged anew.
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "database/catalogue_edition.h"
#include "database/katalog_rows.h"
#include "database/last_prices.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "support/test_runner.h"
#include "updates/update_database.h"
#include "updates/update_imports.h"
#include "viewer/demo_viewer.h"
#include "viewer/user_settings_reset.h"

#include <QCheckBox>
#include <QPushButton>
#include <QSignalSpy>

// Changes data, settings or arrangement under an open parts list and checks that the page shows
// the new state at the old place. The changes come through the viewer's own database object,
// through a second one that acts as a colleague, or through the configuration. The viewer takes
// them up when a row is shown again, when the page comes back to the front, when it is idle or
// when a refresh is called. Changes are therefore written before that trigger, and Settle() or a
// QTRY macro lets pending work finish before the comparison.
class TCatalogueRefreshTest : public QObject
{
    Q_OBJECT

private slots:
    // A colleague has brought an edition with another part behind the third.
    void AnOpenListFollowsItsNewNumbers()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00003"});
        TArvDbs& dbs = demo.viewer.objects.dbs;
        // Runs from the last row down, because a row can only move to a number that is already
        // free. With five rows, 5 becomes 6 and then 4 becomes 5, which leaves 4 empty; upwards, 4
        // would collide with 5.
        for (int number = dbs.ReadRecords(KATALOG, PartsListKey(pumpEnd)).Count(); number > 3; --number)
            dbs.UpdateRecord(KATALOG, PositionKey({pumpEnd, FormatFiveDigits(number)}),
                             MakeRecord({{KATALOG::K_LFDNR, FormatFiveDigits(number + 1)}}));
        const auto partAt = [&](const QString& number) {
            return dbs.ReadRecord(KATALOG, PositionKey({pumpEnd, number}))->GetValue(KATALOG::K_MATNR);
        };
        // The list is already open, so this call must notice the new numbers instead of selecting
        // in the rows it read before.
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00005"});
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, partAt("00005"));
        // Guards the comparison above: if both neighbours held the same part, a list that is one
        // row off would pass too.
        QVERIFY(partAt("00005") != partAt("00006"));
    }

    void AnOpenListFollowsPricesAndEditionsOfAnotherViewer()
    {
        TDemoViewer demo;
        TMainWindow& window = demo.viewer.window;
        window.ShowCatalogueRow({pumpEnd, "00003"});
        // A second database object on the same configuration plays the other viewer, so the window
        // isn't told directly about what it writes.
        TArvDbs colleague(demo.viewer.objects.config);
        colleague.SetConnected(true);
        // Writes the price first and the note about it second, so whoever sees the note finds the
        // new price.
        const auto bringPrice = [&](const QString& price) {
            colleague.UpdateRecord(PREISE, {{PREISE::P_MATNR, "4110-0030"}},
                                   MakeRecord({{PREISE::P_PREIS, price}}));
            NoteLastPrices(colleague, {"7"});
        };
        const auto shownPrice = [&] {
            const int column = demo.List().ColumnOfFieldName("PREISE.P_PREIS");
            return demo.Grid().SelectedRowObject()->GetCellText(column);
        };
        bringPrice("70.95");
        window.ShowCatalogueRow({pumpEnd, "00003"});
        QCOMPARE(shownPrice(), "70.95");

        // The price changes while the list is behind the search page, so selecting the page again
        // has to bring it up to date.
        window.ShowSearchPage();
        bringPrice("71.50");
        window.SelectUserPage(demo.Page());
        QCOMPARE(shownPrice(), "71.50");

        bringPrice("72.00");
        NoteLoadedRows(colleague, "1");  // by hand, in another window of this user
        // Nothing is selected or switched this time: the idle handler alone has to find the
        // change.
        window.ApplicationIdle();
        Settle();
        QCOMPARE(shownPrice(), "72.00");

        // An edition has another part above. The mark of a note would be one row off.
        for (int number = colleague.ReadRecords(KATALOG, PartsListKey(pumpEnd)).Count(); number > 2; --number)
            colleague.UpdateRecord(KATALOG, PositionKey({pumpEnd, FormatFiveDigits(number)}),
                                   MakeRecord({{KATALOG::K_LFDNR, FormatFiveDigits(number + 1)}}));
        // Noted only after the rows have moved. The loop above ran down to 3, so the selected part
        // 4110-0030 now has number 00004, and the selection must follow the part and not its old
        // number.
        NoteInstallation(colleague);
        window.RefreshNoteMarks();
        QTRY_COMPARE(demo.Grid().SelectedRowObject()->position.runningNumber, "00004");
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, "4110-0030");
    }

    // Its database isn't there yet when this viewer starts.
    void AnOpenListFollowsTheFirstUpdateOfAnotherViewer()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00003"});
        TArvConfig& config = demo.viewer.objects.config;
        TArvDbs& dbs = demo.viewer.objects.dbs;
        // The update database is created while the list is already open, so the viewer has to take
        // it up without a restart.
        QVERIFY(PrepareUpdateDatabase(config, dbs));
        // A copy of the row with only the material number replaced. It keeps its position key and
        // so takes the place of row 00003 when the list is read with the update.
        TArvRecord row = *dbs.ReadRecord(KATALOG, PositionKey({pumpEnd, "00003"}));
        row.SetValue(KATALOG::K_MATNR, "9050-1012");
        TUpdateTarget(config, {}).Dbs().InsertRecord(KATALOG, row);
        MarkUpdateDone(config, dbs, {.number = "1", .folder = {}});
        demo.viewer.window.ApplicationIdle();
        Settle();
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, "9050-1012");
    }

    void TheUserStaysWhereHeIsWhenLanguagePricesOrFilterChange()
    {
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        // Kept to prove later that the tree text really changed; State() holds only numbers and
        // would look the same in both languages.
        const QString german = demo.Page().Tree().GetSelectedText();
        // As another viewer of this user writes it.
        demo.viewer.objects.config.SetDatabaseLanguage("FR");
        demo.viewer.objects.config.Write(keys::ViewerLanguage, "FR");
        demo.viewer.window.ApplicationIdle();
        Settle();
        QCOMPARE(CurrentLanguage(), "FR");
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        QVERIFY(demo.Page().Tree().GetSelectedText() != german);
        QCOMPARE(demo.Tree().TextOf(demo.Tree().Row(0), 0), "Catalogue complet");

        const int price = demo.List().ColumnOfFieldName("PREISE.P_PREIS");
        QCOMPARE(demo.Grid().SelectedRowObject()->GetCellText(price), "64.50");  // EUR
        // Country and currency change together, and the same row then shows 70.95 instead of
        // 64.50.
        demo.viewer.objects.config.Write(keys::PriceCountry, "CH");
        SetCurrentCurrency(demo.viewer.objects.config, "CHF");
        demo.viewer.window.ApplicationIdle();
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        QCOMPARE(demo.Grid().SelectedRowObject()->GetCellText(price), "70.95");

        const int rowCount = demo.Grid().Model().RowCount();
        // Switches on the filter that is already at index 0. It hides one row of this list, but
        // not the selected one, so the place stays.
        demo.SetFilter([](TArvFilter& filter) {
            filter.GetFilter(0).Active = true;
            filter.GetFilter(0).Values = {"205001"};
        });
        QCOMPARE(demo.Grid().Model().RowCount(), rowCount - 1);
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        demo.viewer.window.ShowAssemblySheet(pumpEnd, 0);
        // Rows 00009 and 00010 share callout 9. Under this filter the click has to land on 00010.
        Click(demo.Drawing(), demo.Callout("9"));
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00010 marked 9");

        // The answer is prepared before the filter is set, because the message is modal and would
        // otherwise hold up the test.
        demo.windows.Press(ModalOk);
        demo.SetFilter([](TArvFilter& filter) {
            TArvFilterTyp hidesPumpSet;
            hidesPumpSet.Art = TFilterKind::Text;
            hidesPumpSet.Logic = TFilterLogic::NoValue;
            // Excludes 4101-0000, not the open 4110-0000 itself. The open list goes with it all
            // the same, and the page falls back to the root.
            hidesPumpSet.Items = {{KATALOG, KATALOG::K_MATNR}};
            hidesPumpSet.Values = {"4101-0000"};
            hidesPumpSet.Active = true;
            filter.AddFilter(hidesPumpSet);
        });
        QCOMPARE(demo.windows.TakeTexts(), QStringList("Le filtre actif exclut l'ensemble affiché."));
        QCOMPARE(demo.State(), "0 sheet 0");

        // A link gets what it names, though the tree lacks it: never the row of that number in another list.
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00003"});
        Settle();
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, "4110-0030");
        QVERIFY(demo.Page().Tree().GetSelectedPath().isEmpty());
        demo.viewer.window.ApplicationIdle();
        Click(demo.Tree().viewport(), demo.Node("Catalogue complet"));
        QCOMPARE(demo.State(), "0 sheet 0");
        // The history has to bring back a list that has no node in the tree, and renewing the
        // texts must not lose it either. The empty path below proves that no other node was
        // selected in its stead.
        demo.viewer.window.GoBack();
        demo.viewer.window.RefreshTexts();
        Settle();
        QCOMPARE(demo.Grid().SelectedRowObject()->material.number, "4110-0030");
        QVERIFY(demo.Page().Tree().GetSelectedPath().isEmpty());
        // Without filters the tree has the node again, and the page finds its place there, with
        // row and callout.
        demo.SetFilter([](TArvFilter& filter) { filter.DeactivateAll(nullptr); });
        QCOMPARE(demo.State(), "4110-0000 sheet 0 row 00003 marked 3");
    }

    void ReadingTheTreeAnewKeepsItsOpenBranches()
    {
        TDemoViewer demo;
        // Opens a second branch beside the one of the pump, so that the node count below covers
        // more than the path to the selection.
        demo.viewer.window.ShowAssemblySheet({"5040-0000", "A"}, 0);
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        const qsizetype nodeCount = demo.Tree().Items().size();
        QSignalSpy changes(&demo.Page().Tree(), &TFormArvTreeView::Changed);
        // Calls a refresh from within the signal that a refresh sends, so the tree must cope with
        // being read while it reports a change. The connection lasts until the end of the test.
        connect(&demo.Page().Tree(), &TFormArvTreeView::Changed, &demo.viewer.window, [&] {
            demo.viewer.window.RefreshViews();
        });  // as a plug-in that is asked about what shows now
        demo.viewer.window.RefreshViews();
        Settle();
        // Without a signal the nested refresh would not have run, and the checks below would prove
        // little.
        QVERIFY(!changes.isEmpty());
        QCOMPARE(demo.Tree().Items().size(), nodeCount);
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");

        // The new quantity serves as a marker: 77 can appear in the selected row only if the rows
        // were read from the database again.
        demo.viewer.objects.dbs.UpdateRecord(KATALOG, PositionKey({pumpEnd, "00013"}),
                                             MakeRecord({{KATALOG::K_MENGE, "77"}}));
        // Sorts by the last column, so that a refresh which falls back to another order shows in
        // the sort key.
        demo.Grid().SortByColumn(demo.Grid().Model().ColumnCount() - 1);
        const int sortKey = demo.Grid().Model().FirstSortKey();
        demo.viewer.window.RefreshViews(true);
        QTRY_VERIFY(demo.Grid().SelectedRowObject()->values.contains("77"));
        QCOMPARE(demo.Grid().Model().FirstSortKey(), sortKey);
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
    }

    // Qt runs the test of the same name once for each row added here.
    void AResetRestoresTheArrangementAndKeepsThePlace_data()
    {
        QTest::addColumn<bool>("isInView");
        QTest::newRow("in view") << true;
        QTest::newRow("behind another page") << false;
    }

    void AResetRestoresTheArrangementAndKeepsThePlace()
    {
        QFETCH(bool, isInView);
        TDemoViewer demo;
        demo.viewer.window.ShowCatalogueRow({pumpEnd, "00013"});
        // Both actions move the page away from the arrangement checked at the end: parts list on
        // the right and tree visible.
        demo.List().Action(TAssemblyCommand::ListBelow).trigger();
        demo.List().Action(TAssemblyCommand::ShowTree).trigger();
        demo.Page().SetActive(isInView);
        // Prepared before the reset opens its dialog, which waits for an answer. The other
        // settings are unticked, so the reset is confirmed without them.
        demo.windows.Answer([](QWidget& dialog) {
            dialog.findChild<QCheckBox*>("cbxOtherSettings")->setChecked(false);
            dialog.findChild<QPushButton*>("btnOk")->click();
        });
        ShowUserSettingsReset(demo.viewer.window);
        // For the second data row the page comes to the front only now and must show the restored
        // arrangement with the old place. For the first it was active all along.
        demo.Page().SetActive(true);
        Settle();
        QCOMPARE(demo.State(), "4110-0000 sheet 1 row 00013 marked 12");
        QVERIFY(demo.Grid().IsPartsListRight() && demo.Tree().isVisible());
    }
};

ORVANE_TEST(TCatalogueRefreshTest)
#include "catalogue_refresh_test.moc"
