/*
 * Prints sample orders through the order layout and checks what ends up on the pages. Print() is
 * the short way that several tests use: it joins an order to a data object and a default layout
 * and returns one string for each page, in which a picture is shown as #. Tests that need the
 * paper format, the places of objects or a PDF hold the engine themselves, and the last two store
 * layouts in the session's config. That session lives as long as the test class, so a layout left
 * in the config is found by whatever reads the same path next.
 */
#include "../imaging/test_drawings.h"
#include "printing/printed_pages.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/sample_order.h"
#include "prints/test_prints.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

class TOrderPrintTest : public QObject
{
    Q_OBJECT

private slots:
    void PrintsAQuoteWithEverything();
    void GoesOnOverPages();
    void PrintsEverythingOnce_data();
    void PrintsEverythingOnce();
    void BreaksNoWordOfManyColumns();
    void FitsThePaperOfTheDefaultPrinter();
    void AsksBeforeItShowsWhatIsComplete();
    void TakesTheSectionOfItsKind();

private:
    // The sequence is the same wherever a default layout is built here: first the data object,
    // then BuildDefault, then printing. Data and layout end with the call, so only the texts of
    // the pages are handed back.
    QStringList Print(const TSampleOrder& order, TOrderDocumentKind kind)
    {
        TPrintDataObjectBestell data(m_session.form.GetSession(), order, kind, "DE");
        TPrintConfigBestell layout;
        layout.SetDataObject(data);
        layout.BuildDefault();
        return PrintPages(layout, data);
    }

    TPrintSession m_session;
};

void TOrderPrintTest::PrintsAQuoteWithEverything()
{
    TSampleOrder order;
    order.logo = m_session.folder.filePath("logo.png");
    // A real picture file, for the # that is expected between the title and the buyer.
    QVERIFY(MakeDrawing().scaled(80, 40).save(order.logo));
    const QString page = Print(order, TOrderDocumentKind::Quote).join(u'|');
    // Starts at -1, which is also what indexOf returns for a text it can't find. So one comparison
    // fails both for a missing text and for one that stands before its predecessor.
    qsizetype at = -1;
    // The second position has no price and TOTAL-TAX has no value in the sample. Both are printed
    // as a dash.
    for (const QString& text :
         QStringList{"Angebot 2024-117", "#", "<Buyer>", "Werkstatt Nord Am Hafen 3 24103 Kiel Phone: 0431 7",
                     "PaymentTerm: 30 Tage", "M_BESTNR P_PREIS", "1 Teil1 2,50 2 Teil2 – 3 Teil3",
                     "Fracht 9,00", "TOTAL-PRICE 7,50 TOTAL-TAX –", "Seite 1 von 1"}) {
        QVERIFY2(page.indexOf(text) > at, qPrintable(text + " | " + page));
        at = page.indexOf(text);
    }
    // The sample has values for the buyer alone, so the supplier's block has to be left out
    // together with its caption.
    QVERIFY(!page.contains("<Supplier>"));
}

void TOrderPrintTest::GoesOnOverPages()
{
    // With 61 positions the list needs a second page. Position 61 has the index 60, which is even,
    // so its price of 2,50 is printed.
    const TSampleOrder order(61);
    const QStringList pages = Print(order, TOrderDocumentKind::Quote);
    QCOMPARE(pages.size(), 2);
    for (const QString& page : pages)
        QVERIFY(page.startsWith("Angebot 2024-117") && page.contains("M_BESTNR"));
    // The address belongs to the first page, the charges and sums to the last. 7,50 can only come
    // from the sum, because a position shows 2,50 or no price.
    QVERIFY(pages[0].contains("Werkstatt") && !pages[1].contains("Werkstatt"));
    QVERIFY(!pages[0].contains("Fracht") && !pages[0].contains("7,50"));
    QVERIFY(pages[1].contains("Teil61 2,50 ") && pages[1].contains("Fracht") && pages[1].contains("7,50"));
}

// Each row is a range of position counts, both ends included, with the number of lines that are
// added to the comments and to the buyer's contact. The first row prints 46 orders, from 15 to 60
// positions, so the end of the list moves down the page line by line.
void TOrderPrintTest::PrintsEverythingOnce_data()
{
    QTest::addColumn<int>("least");
    QTest::addColumn<int>("most");
    QTest::addColumn<int>("termLines");
    QTest::addColumn<int>("addressLines");

    QTest::newRow("sums wherever the page ends") << 15 << 60 << 0 << 0;
    QTest::newRow("sums a line lower") << 25 << 45 << 1 << 0;
    // Few positions and long texts: here it is the text that has to go on over the pages.
    QTest::newRow("terms of several pages") << 5 << 5 << 150 << 0;
    QTest::newRow("addresses of more than a page") << 5 << 5 << 45 << 80;
}

// Whatever room is left, nothing is missing or stands there twice, and no text is cut.
void TOrderPrintTest::PrintsEverythingOnce()
{
    QFETCH(int, termLines);
    QFETCH(int, addressLines);
    QFETCH(int, most);
    QFETCH(int, least);
    for (int count = least; count <= most; ++count) {
        TSampleOrder order(count);
        // The qualified call skips the sample's override and takes the base class's own list of
        // sums in place of the sample's two.
        order.totals = order.IArvOrderData::GetTotalFields();
        for (int line = 1; line <= termLines; ++line)
            order.values["MISC.AdditionalComments"] += QString("Term%1 \n").arg(line);
        for (int line = 1; line <= addressLines; ++line)
            order.values["Buyer.Contact"] += QString("Line%1 \n").arg(line);
        const QStringList pages = Print(order, TOrderDocumentKind::Quote);
        for (const QString& page : pages)  // no heading stands alone
            QCOMPARE(page.contains(" AMOUNT"), page.contains("Fracht"));
        // Whole words are counted, so Teil1 isn't found again in Teil10. A word that was cut or
        // left out counts 0, one printed on two pages counts 2.
        const QStringList words = pages.join(u' ').split(u' ');
        QStringList expected = order.totals + QStringList{"Fracht", "<Buyer>", "Kiel"};
        // A last number of 0 adds no words, so the same loop serves the rows without terms or
        // address lines.
        for (const auto& [word, last] :
             {std::pair<QString, int>("Teil", count), {"Term", termLines}, {"Line", addressLines}})
            for (int i = 1; i <= last; ++i)
                expected += word + QString::number(i);
        for (const QString& word : std::as_const(expected))
            QVERIFY2(words.count(word) == 1, qPrintable(word + " of " + QString::number(count)));
    }
}

void TOrderPrintTest::BreaksNoWordOfManyColumns()
{
    TSampleOrder order;
    // Seven columns side by side. A field without a dot in its name is its own caption, so these
    // names are also the headings looked for below.
    order.positionFields = {"Bestellnummer", "Bezeichnung", "Menge", "Packungsgröße",
                            "Packungen",     "Einzelpreis", "Preis"};
    order.values["POS.Bezeichnung"] = "Sechskantschraube G ¼";
    order.values["POS.Preis"] = "52536.60";
    TPrintDataObjectBestell data(m_session.form.GetSession(), order, TOrderDocumentKind::Order, "DE");
    TPrintConfigBestell layout;
    layout.SetDataObject(data);
    layout.BuildDefault();
    TNqVPEngine document;
    document.OpenDocument();
    layout.SetEngine(document);
    layout.Print();
    // Reads the text back from a PDF, because the document's text objects hold their text whole,
    // however it is broken within a column.
    const QString file = m_session.folder.filePath("order.pdf");
    document.WritePdf(file);
    const QString page = TPrintedPages(file).Text(1);
    for (const QString& word : order.positionFields + QStringList("Sechskantschraube"))
        QVERIFY2(page.contains(word), qPrintable(word + ": " + page));
}

void TOrderPrintTest::FitsThePaperOfTheDefaultPrinter()
{
    const TTestPrintServer server;
    // CUPS takes the default printer from LPDEST. The guard removes it again even when a failing
    // check leaves the function early.
    qputenv("LPDEST", "Buero");
    const auto reset = qScopeGuard([] { qunsetenv("LPDEST"); });
    for (const int count : {1, 24, 100}) {
        const TSampleOrder order(count);
        TPrintDataObjectBestell data(m_session.form.GetSession(), order, TOrderDocumentKind::Order, "DE");
        TPrintConfigBestell layout;
        layout.SetDataObject(data);
        layout.BuildDefault();
        TNqVPEngine document;
        QVERIFY(PrintPages(layout, data, document).join(u' ').contains(QString("Teil%1 ").arg(count)));
        for (int page = 1; page <= document.GetPageCount(); ++page) {
            QCOMPARE(document.GetPageFormat(page).paperCode, PaperCode::Letter);
            // Collects the lower edges of all texts on the page. After sorting, the two largest
            // are the date and the page number, which share a line more than 100 above the edge of
            // the paper. The next one is the lowest text of the body and must end more than 50
            // above that line.
            QList<int> bottoms;
            for (const TVPEObject& object : document.GetPageObjects(page))
                if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
                    bottoms += text->rect.bottom();
            std::ranges::sort(bottoms);
            const int foot = bottoms.takeLast();
            QVERIFY(foot < document.GetPageFormat(page).height - 100);
            QCOMPARE(bottoms.takeLast(), foot);  // date and page number
            QVERIFY(bottoms.last() < foot - 50);
        }
    }
}

// Closing a quote by its print must not happen when something is missing there.
void TOrderPrintTest::AsksBeforeItShowsWhatIsComplete()
{
    const QString path = "VIEWER\\Print\\Bestell";
    for (const bool isComplete : {true, false}) {
        // The first round finds no stored layout and prints with the default one. The second
        // stores a table whose heading is 3000 high, too much for a page, so that something is
        // missing.
        if (!isComplete) {
            TPrintConfigBestell layout;
            auto& table =
                layout.Add<TPrintQuoteTypSection>().Add<TPrintPage>().Add<TPrintViewerBestellLstObject>();
            SetTableRowHeight(table.Headers, 0, 3000);
            layout.SaveToConfig(m_session.config, path);
        }
        TSampleOrder order;
        // There is no such file. The picture is left out without making the print incomplete, and
        // its path is handed to onComplete instead.
        order.logo = "/gone/logo.png";
        QVERIFY(!Print(order, TOrderDocumentKind::Quote).join(u' ').contains("logo.png"));
        TScriptedPrompts prompts;
        TScriptedWindows windows;
        // The title shows the order's number, which the callback changes to closed. Finding it
        // there proves that onComplete has run before the preview opened.
        windows.Answer([&](QWidget& preview) {
            QCOMPARE(preview.windowTitle().contains("closed"), isComplete);
            preview.close();
        });
        QStringList missing;
        const auto close = [&](const QStringList& missingPictures) {
            missing = missingPictures;
            order.values["MISC.O_DISPID"] = "closed";
            return true;
        };
        PrintOrderDocument(m_session.form, TOrderDocumentKind::Quote, order, "DE", {.onComplete = close});
        // A complete print asks nothing. An incomplete one asks and doesn't call onComplete, so
        // the list of missing pictures stays empty.
        QCOMPARE(prompts.TakeTexts().isEmpty(), isComplete);
        QCOMPARE(missing, isComplete ? QStringList(order.logo) : QStringList());
    }
    m_session.config.DeleteKey(path);
    // A callback that returns false has to end the call before the preview, for which no window is
    // scripted here.
    PrintOrderDocument(m_session.form, TOrderDocumentKind::Quote, TSampleOrder(), "DE",
                       {.onComplete = [](const QStringList&) { return false; }});
}

void TOrderPrintTest::TakesTheSectionOfItsKind()
{
    TPrintConfigBestell layout;
    layout.Add<TPrintOrderTypSection>();
    auto* quote = &layout.Add<TPrintQuoteTypSection>();
    layout.SaveToConfig(m_session.config, "VIEWER\\Print\\Bestell");
    TPrintConfigBestell stored;
    stored.LoadFromConfig(m_session.config, "VIEWER\\Print\\Bestell");
    // The loaded layout has objects of its own, so the class names are compared and not the
    // addresses.
    QCOMPARE(stored.GetSectionForKind(TOrderDocumentKind::Quote)->GetClassName(), quote->GetClassName());
    // No section is stored for requests, so they take the one for orders.
    QCOMPARE(stored.GetSectionForKind(TOrderDocumentKind::Request)->GetClassName(), "TPrintOrderTypSection");
}

ORVANE_TEST(TOrderPrintTest)
#include "order_print_test.moc"
