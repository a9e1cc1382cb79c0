// The search page in the real viewer.
#include "catalogue/assembly_picker.h"
#include "catalogue/assembly_tree.h"
#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "foundation/text/patterns.h"
#include "search/document_hit_list.h"
#include "search/document_index.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "viewer/searching_viewer.h"

#include <QClipboard>
#include <QRadioButton>
#include <QScrollArea>

// Each test has a TOwnDemo of its own, so changes to its records, settings and index stay out of
// the other tests. Searches are typed through the viewer, and where results come later the tests
// wait before they compare.
class TSearchPageTest : public QObject
{
    Q_OBJECT

private slots:
    void ShowsTheChosenHitAndKeepsTheOthers();
    void SearchesBelowAnAssembly();
    void OffersSuccessors();
    void QuickSearchGoesToAnOnlyHit();
    void SearchesAgainInAnotherLanguage();
    void FindsPiecesOfNumbers();
    void FindsWhatWasTypedIntoTheWrongField();
    void FindsWithoutTheFilterWhatItHasHidden();
    void OpensDocumentsAtTheWord();
    void TypingReplacesTheKeptTextWhenThePageComesUp();
};

void TSearchPageTest::ShowsTheChosenHitAndKeepsTheOthers()
{
    // Lives longer than the first viewer, so that the second one below starts with what the first
    // has left behind.
    const TOwnDemo demo;
    {
        TSearchingViewer arv(demo);
        TMainWindow& window = arv.viewer.window;
        window.ShowSearchPage();
        arv.Enter(arv.Field(MAT::M_TEXTNR), "schraube");
        TNqStringGrid& grid = arv.Hits().Grid();
        QVERIFY(grid.RowCount() > 3);
        const QString hits = GetRowsText(grid, ";", false, true, false);

        grid.SelectRow(2);
        // Selecting a row is not yet a choice. Only Return makes it one, which opens the catalogue
        // at the assembly of the hit.
        QVERIFY(!arv.Page().GetSelectedPart());
        QTest::keyClick(&grid, Qt::Key_Return);
        const TPositionKey chosen = grid.Row(2).DataAs<TPartHit>()->Position();
        QTRY_VERIFY(arv.Catalogue().isVisible());
        QCOMPARE(arv.Catalogue().GetShownAssembly(), chosen.assembly);
        QVERIFY(window.IsSelectedSearchPart(chosen));

        window.ShowSearchPage();
        QCOMPARE(GetRowsText(grid, ";", false, true, false), hits);
        QCOMPARE(grid.GetSelectedRow(), 2);

        // An update or the next edition has numbered the parts list anew.
        arv.viewer.objects.dbs.UpdateRecord(KATALOG, PositionKey(chosen),
                                            MakeRecord({{KATALOG::K_LFDNR, "00099"}}));
        // The hit still carries the old running number. The part has to be looked up anew, which
        // gives 00099.
        QTest::keyClick(&grid, Qt::Key_Return);
        QTRY_COMPARE(arv.Page().GetSelectedPart()->runningNumber, "00099");

        const int count = grid.RowCount();
        arv.viewer.objects.config.SetDatabaseLanguage("EN");  // no English name has the word
        window.RefreshTexts();
        arv.Wait();
        // The page is hidden behind the catalogue, so its rows stay as they were. They change when
        // it is shown: as many as before, but with other texts.
        QCOMPARE(GetRowsText(grid, ";", false, true, false), hits);  // nobody waits for what he doesn't see
        window.ShowSearchPage();
        arv.Wait();
        QCOMPARE(grid.RowCount(), count);
        QVERIFY(GetRowsText(grid, ";", false, true, false) != hits);
        window.close();
    }
    TSearchingViewer again(demo);
    QCOMPARE(again.Field(MAT::M_TEXTNR).text(), "schraube");
    again.viewer.window.ShowSearchPage();
    // The kept "schraube" and this number are both filled in, and no part fits both. The page then
    // has to explain that all filled fields count.
    again.Enter(again.Field(MAT::M_MATNR), "4110-0090");
    QVERIFY(std::ranges::any_of(again.Hits().findChildren<QLabel*>(), [](const QLabel* label) {
        return label->text().contains("alle ausgefüllten Felder");
    }));
}

void TSearchPageTest::SearchesBelowAnAssembly()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    arv.viewer.window.ShowSearchPage();
    arv.Enter(arv.Field(MAT::M_TEXTNR), "schraube");
    const int everywhere = arv.Hits().Grid().RowCount();

    const TAssemblyKey pumpEnd = {"4110-0000", "A"};
    TScriptedWindows windows;
    // The scope is chosen in a window of its own, so the answer must be waiting before the button
    // is clicked.
    windows.Answer([&](QWidget& window) {
        auto& picker = dynamic_cast<TFormDlgSelectBaugruppe&>(window);
        picker.Tree().SelectAssembly(pumpEnd, false);
        picker.SetModalResult(ModalOk);
    });
    Click(*arv.Page().Pane(Parts).splitter, "btnScope");
    arv.Enter(arv.Field(MAT::M_TEXTNR), "schraube");
    // The same word now finds fewer parts, because only those below the chosen assembly count.
    QVERIFY(arv.Hits().Grid().RowCount() < everywhere);
    Click(arv.Hits(), "btnGoto");
    QCOMPARE(arv.Page().GetSelectedAssembly(), pumpEnd);
}

void TSearchPageTest::OffersSuccessors()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    arv.viewer.window.ShowSearchPage();
    TArvDbs& dbs = arv.viewer.objects.dbs;
    // Gives the old part an order number, so that its successor can be found by that as well as by
    // a material number.
    dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4130-0068"}}, MakeRecord({{MAT::M_BESTNR, "99-0068"}}));
    TScriptedWindows windows;
    for (const auto& [field, number] :
         {std::pair(MAT::M_MATNR, QString("4130-0065")), {MAT::M_BESTNR, "99-0068"}}) {
        // Takes the last entry of the tree on view and orders it. For both old numbers this must
        // lead to 4130-0070.
        windows.Answer([](QWidget& window) {
            for (TNqStringGrid* tree : window.findChildren<TNqStringGrid*>())
                if (tree->isVisible())
                    tree->SelectItem(tree->Items().last());
            Click(window, "btnOrder");
        });
        arv.Field(MAT::M_MATNR).clear();
        arv.Enter(arv.Field(field), number);
        QVERIFY(arv.Column(0).startsWith("4130-0070"));
        // Filled fields narrow each other, so this one must be empty before the next number goes
        // into the other.
        arv.Field(field).clear();
    }

    // Without the history, the old number finds nothing at all.
    arv.Page().SetSearchHistory(false);
    arv.Enter(arv.Field(MAT::M_MATNR), "4130-0065");
    QCOMPARE(arv.Hits().Grid().RowCount(), 0);
}

void TSearchPageTest::QuickSearchGoesToAnOnlyHit()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    auto& field = ControlOf<QLineEdit>(arv.viewer.window, "edtQuickSearch");
    arv.Enter(field, "4110-0350");
    QVERIFY(arv.Catalogue().isVisible());
    QCOMPARE(arv.Catalogue().GetShownAssembly().number, "4110-0000");
    const auto* list = qobject_cast<TNqStringGrid*>(arv.viewer.window.focusWidget());
    // The focus has to move from the search field into a list of the catalogue page, so that the
    // user can go on with the keys.
    QVERIFY(list && arv.Catalogue().isAncestorOf(list));

    arv.Enter(field, "dichtung");
    QVERIFY(arv.Page().isVisible());
    QVERIFY(arv.Hits().Grid().RowCount() > 1);
    // With several hits the page opens, but none of them is chosen for the user.
    QVERIFY(!arv.Page().GetSelectedPart());
    const auto& fields = ControlOf<QScrollArea>(*arv.Page().Pane(Parts).splitter);  // made while hidden
    // The fields were laid out before the page was visible, so they have to grow to the size of
    // the area once it is shown.
    QTRY_COMPARE(fields.widget()->size(), fields.size());

    arv.Enter(field, "0-0350");  // the end of a number
    QVERIFY(arv.Catalogue().isVisible());

    // Each dot stands for one character: the three dots take "411" or "414", and "5-0000"
    // completes 4115-0000 and 4145-0000.
    arv.Enter(field, "...5-0000");  // that can't be read
    QCOMPARE(arv.Column(0), "4115-0000 4145-0000");

    arv.Enter(field, "dichtung");
    // Some 45000 characters, which still have to lead to the part at their beginning.
    arv.Enter(field, "4110-0350" + QString(" Dichtung").repeated(5000));  // a column was pasted
    QVERIFY(arv.Catalogue().isVisible());
    // Only the first line of a pasted column may end up in the field.
    QGuiApplication::clipboard()->setText("4110-0350\r\n4110-0040\r\n");
    field.selectAll();
    field.paste();
    QCOMPARE(field.text(), "4110-0350");

    // No part has this word, so it is handed on to the search for documents. The focus stays in
    // the quick search with the text selected, and the next key replaces it.
    arv.Enter(field, "anzugsmoment");
    QCOMPARE(arv.Hits().Grid().RowCount(), 0);
    QCOMPARE(arv.Field("edtWord", Documents).text(), "anzugsmoment");
    QCOMPARE(arv.viewer.window.focusWidget(), &field);  // for another word
    QCOMPARE(field.selectedText(), "anzugsmoment");
}

void TSearchPageTest::SearchesAgainInAnotherLanguage()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    const TNqStringGrid& grid = arv.Hits().Grid();
    // Changes the language of the data, lets the viewer refresh and waits, since the rows may
    // change only after that.
    const auto countIn = [&](const QString& language) {
        arv.viewer.objects.config.SetDatabaseLanguage(language);
        arv.viewer.window.RefreshTexts();
        arv.Wait();
        return grid.RowCount();
    };
    arv.Enter(ControlOf<QLineEdit>(arv.viewer.window, "edtQuickSearch"), "gasket");
    QCOMPARE(grid.RowCount(), 0);
    const int english = countIn("EN");
    QVERIFY(english > 1);
    // A language in which the word finds nothing keeps the hits it had. So the count stays the
    // same in French, and in German too, where the same word found nothing at first.
    QCOMPARE(countIn("FR"), english);  // no French name has the word, so the hits stay
    QCOMPARE(countIn("DE"), english);
}

void TSearchPageTest::FindsPiecesOfNumbers()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    // Asks for more than one number, so that an empty column or a single lucky hit doesn't pass,
    // and then for each of them to match the pattern.
    const auto numbersFit = [&](const QString& pattern) {
        const QStringList numbers = arv.Column(0).split(u' ');
        return numbers.size() > 1 && std::ranges::all_of(numbers, [&](const QString& number) {
                   return MatchesWildcard(number, pattern, Qt::CaseSensitive, true);
               });
    };
    auto& quickField = ControlOf<QLineEdit>(arv.viewer.window, "edtQuickSearch");
    arv.Enter(quickField, "0030");
    QVERIFY(numbersFit("*0030"));
    // Both forms are found inside 4110-00..., whether the piece has a hyphen or a space.
    for (const QString& piece : QStringList{"110-00", "110 00"}) {
        arv.Enter(quickField, piece);
        QVERIFY(numbersFit("4110-00*"));
    }
    arv.Enter(quickField, "9-9");  // in no number
    QCOMPARE(arv.Hits().Grid().RowCount(), 0);

    arv.Enter(arv.Field(MAT::M_MATNR), "110-00");
    QVERIFY(numbersFit("4110-00*"));
    // Otherwise the number would still narrow the search, and the empty result below would prove
    // nothing about the position.
    arv.Field(MAT::M_MATNR).clear();
    arv.Enter(arv.Field(KATALOG::K_POS), "110");  // is never a piece
    QCOMPARE(arv.Hits().Grid().RowCount(), 0);
}

void TSearchPageTest::FindsWhatWasTypedIntoTheWrongField()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    arv.viewer.window.ShowSearchPage();
    arv.Enter(arv.Field(MAT::M_MATNR), "dichtung");
    QVERIFY(arv.Column(0).contains("9040-1012"));
    // Down leads from the field into the hits.
    QTest::keyClick(&arv.Field(MAT::M_MATNR), Qt::Key_Down);
    QVERIFY(arv.Hits().Grid().hasFocus());
    arv.Field(MAT::M_MATNR).clear();
    arv.Enter(arv.Field(MAT::M_TEXTNR), "9040-1012");
    QVERIFY(arv.Column(0).startsWith("9040-1012"));
    // The name field still holds 9040-1012. No part has both that number and "welle", so putting a
    // word in the wrong field doesn't loosen the search.
    arv.Enter(arv.Field(MAT::M_MATNR), "welle");
    QCOMPARE(arv.Hits().Grid().RowCount(), 0);

    // A second field narrows the search, whichever of them is the wrong one.
    arv.Enter(arv.Field(MAT::M_TEXTNR), "250");
    arv.Enter(arv.Field(MAT::M_MATNR), "laufrad");
    // "250" belongs to the name and so does "laufrad", which was typed as a number. Both must fit,
    // and two parts are left.
    QCOMPARE(arv.Column(0), "4110-0090 4110-0091");
    arv.Field(MAT::M_TEXTNR).clear();
    // Set without starting a search. The next Enter then searches with the position and the word
    // together.
    arv.Field(KATALOG::K_POS).setText("9");
    arv.Enter(arv.Field(MAT::M_MATNR), "laufrad");
    QCOMPARE(arv.Column(0), "4110-0090 4110-0091");

    TScriptedWindows windows;
    // Has to be ready before Ctrl+P, which opens the window.
    windows.Answer(&QWidget::close);  // the choice of a printer
    QTest::keyClick(&arv.Field(MAT::M_MATNR), Qt::Key_P, Qt::ControlModifier);
}

void TSearchPageTest::FindsWithoutTheFilterWhatItHasHidden()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    // Changes the first filter in place, reports the change and waits for the new hits. The filter
    // stays active with an empty list too, but then hides nothing here.
    const auto filterBy = [&](const QStringList& serialNumbers) {
        TArvFilterTyp& filter = arv.viewer.objects.dbs.GetFilter().GetFilter(0);
        filter.Active = true;
        filter.Values = serialNumbers;
        arv.viewer.objects.dbs.DoFilterChanged();
        arv.Wait();
    };
    filterBy({"206000"});
    // A name with a number, the end of a number, and a number with its name
    for (const QString& typed : QStringList{"laufrad 250 cusn10", "0090", "4110 0090 Laufrad"}) {
        arv.Enter(ControlOf<QLineEdit>(arv.viewer.window, "edtQuickSearch"), typed);
        QVERIFY(!arv.Column(0).contains("4110-0090"));
        // A hidden page doesn't renew its hits, so it has to be in front before the filter is
        // lifted.
        arv.viewer.window.ShowSearchPage();
        // Nothing is typed again: lifting the filter must repeat the last search by itself.
        filterBy({});
        QVERIFY2(arv.Column(0).contains("4110-0090"), qPrintable(typed));
        QVERIFY(arv.Page().isVisible());  // nobody has asked for the hit now
        // Sets the filter again, so that the next text starts under the same conditions.
        filterBy({"206000"});
    }
}

void TSearchPageTest::OpensDocumentsAtTheWord()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    arv.viewer.window.ShowSearchPage();
    arv.Page().ShowKind(Documents);
    const TDocumentHitList& documents = *arv.Page().Pane(Documents).documents;
    arv.Enter(arv.Field("edtWord", Documents), "tightening");  // no German chapter shows that one
    QCOMPARE(documents.Grid().RowCount(), 0);
    TScriptedWindows windows;
    // The number serves twice, as the index of the radio button and as the count expected after
    // it: the second language shows one document, the first shows none again.
    for (const int language : {1, 0}) {
        windows.Answer([&](QWidget& dialog) {
            ControlOf<QWidget>(dialog, "RadioGroup_Doku").findChildren<QRadioButton*>()[language]->click();
            dynamic_cast<TArvForm&>(dialog).SetModalResult(ModalOk);
        });
        arv.viewer.Action("Sprache1").trigger();
        QCOMPARE(documents.Grid().RowCount(), language);
    }

    arv.Page().ShowKind(Combined);
    // The beginning of a word is enough here. This kind searches parts and documents at once, and
    // the titles name both the document and the chapter.
    arv.Enter(arv.Field("edtWord", Combined), "gleitringd");
    const TDocumentHitList& combined = *arv.Page().Pane(Combined).documents;
    QVERIFY(arv.Hits(Combined).Grid().RowCount() > 0);
    const QString titles = GetColumnText(combined.Grid(), 0, false, true);
    QVERIFY(titles.contains("Betriebsanleitung") && titles.contains("Gleitringdichtung wechseln"));

    Click(combined, "btnGoto");
    QVERIFY(ControlOf<TDocumentPage>(arv.viewer.window).isVisible());
    // The chosen hit keeps the text as it was typed, so that the document can be opened at that
    // word.
    QVERIFY(arv.Page().GetSelectedDocumentHit()->text == "gleitringd");

    QFile index(GetFullTextIndexFolder(arv.viewer.objects.config) + "/fulltext.db");
    // Cuts the index down to its first 100 bytes.
    QVERIFY(index.resize(100));
    arv.Enter(arv.Field("edtWord", Combined), "4110-0350");  // a damaged index doesn't hide the parts
    QCOMPARE(arv.Hits(Combined).Grid().RowCount(), 1);
}

void TSearchPageTest::TypingReplacesTheKeptTextWhenThePageComesUp()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    TMainWindow& window = arv.viewer.window;
    // Goes to whatever has the focus in the window, so a wrong focus shows up here as a wrong
    // text.
    const auto type = [&](const QString& text) { QTest::keyClicks(window.focusWidget(), text); };
    window.ShowSearchPage();
    const QLineEdit& number = arv.Field(MAT::M_MATNR);
    const QLineEdit& word = arv.Field("edtWord", Documents);
    type("9040");
    window.SelectPage(TMainWindow::UserPages);
    window.ShowSearchPage();
    // Coming back to the page selects the kept "9040", so "50" takes its place instead of being
    // added.
    type("50");
    QCOMPARE(number.text(), "50");

    QWidget other;  // the page stays, and so does the cursor
    other.show();
    other.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&other));
    window.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    // The page was in front all the time, so the cursor stays behind "50" and the new keys make
    // "5040".
    window.ShowSearchPage();
    type("40");
    QCOMPARE(number.text(), "5040");

    arv.Enter(arv.Field(MAT::M_MATNR), "4110");
    // Starting the search with the button has the same effect as coming back: the next number
    // replaces the last one.
    Click(*arv.Page().Pane(Parts).splitter, "btnSearch");
    type("4120");
    QCOMPARE(number.text(), "4120");
    arv.Hits().Grid().setFocus();
    Click(arv.Hits(), "btnGoto");
    // The way back from a hit must put the focus in the field again, with its text selected.
    window.GoBack();
    type("4130");
    QCOMPARE(number.text(), "4130");

    arv.Page().ShowKind(Documents);
    arv.Page().setFocus();
    type("seal");
    // Switching to another kind and back counts as coming up anew. The focus given to the page
    // goes on to the field of the kind that is shown, and "pump" replaces "seal".
    arv.Page().ShowKind(Parts);
    arv.Page().ShowKind(Documents);
    arv.Page().setFocus();
    type("pump");
    QCOMPARE(word.text(), "pump");
}

ORVANE_TEST(TSearchPageTest)
#include "search_page_test.moc"
