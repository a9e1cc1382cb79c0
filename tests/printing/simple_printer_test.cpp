/*
 * Lays out string tables with the simple printer and checks the result at three levels: the
 * objects on the engine's pages, the text of the PDF written from them, and the preview window.
 * The layout tests fill a table, set up the columns and then read rectangles or cell texts back.
 * The preview test queues its window answers first, because the print call at its end is what
 * opens the windows. Drawing placement and ruler marks are checked directly.
 */
#include "printing/simple_printer.h"

#include "printing/page_ruler.h"
#include "printing/preview_form.h"
#include "printing/printed_pages.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

namespace {

// Page objects are variants, so get_if picks out those of one kind. Their order on the page is
// kept, which lets callers use the first and last entries.
template <typename TObject>
QList<QRect> RectsOf(const TNqVPEngine& document, int page)
{
    QList<QRect> rects;
    for (const TVPEObject& object : document.GetPageObjects(page)) {
        if (const auto* found = std::get_if<TObject>(&object))
            rects += found->rect;
    }
    return rects;
}

QStringList StatusOf(const QWidget& preview)
{
    QStringList texts;
    for (const QLabel* label : preview.findChild<QStatusBar*>()->findChildren<QLabel*>())
        texts += label->text();
    return texts;
}

}  // namespace

class TSimplePrinterTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

private slots:
    void EveryWordIsPrintedOnceAndAboveTheFooter()
    {
        TNqSimplePrinter printer;
        printer.Title = "Treffer #1";
        printer.FooterText = "Katalog";
        printer.Head = {{{"Besteller", "Werkstatt\nKiel"}, {"Lieferant", "Werk"}}};
        printer.SetColumnCount(3);
        // The widths are shares, not measures: 1, 1 and 2 split the 1700 units of the table into
        // 425, 425 and 850, as checked at the end.
        for (int i = 0; i < 3; ++i)
            printer.SetColumnWidth(i, i == 2 ? 2 : 1);
        printer.SetColumnCaption(0, "Nummer");
        TCustom2DStringArray table;
        int words = 0;
        for (int row = 0; row < 70; ++row) {
            QString text;  // of one line, of several, and of more than a page
            // Rows cycle through 0, 9, 18, 27 and 36 words, and row 50 gets 900 to force a break
            // inside a row. With one numbered word in the first column of each row, that makes
            // 2230 words. The closing x keeps w1x from being found within w11x.
            for (int i = 0; i < (row == 50 ? 900 : row % 5 * 9); ++i)
                text += QString("w%1x ").arg(words++);
            table.AddRow({QString("w%1x").arg(words++), "", text});
        }
        const TNqVPEngine& document = printer.LayOutTable(table);
        document.WritePdf(m_folder.filePath("table.pdf"));

        TPrintedPages pages(m_folder.filePath("table.pdf"));
        QVERIFY(pages.Count() >= 3);
        for (int page = 1; page <= pages.Count(); ++page) {
            for (const QString& text :
                 QStringList{"Treffer #1", "Nummer", "Katalog", "Seite " + QString::number(page)})
                QVERIFY2(pages.Text(page).contains(text), qPrintable(text));
            // The head with the customer and supplier belongs on the first page only, while title,
            // caption, footer and page number are wanted on each one.
            QCOMPARE(pages.Text(page).contains("Besteller"), page == 1);
            QVERIFY(RectsOf<TVPEBoxObject>(document, page).last().bottom() < 2800);
        }
        const QString all = pages.Texts().join(u' ');
        // A count of 0 means a word was lost at a page break, and 2 that it was printed on both
        // sides of it.
        for (int word = 0; word < words; ++word)
            QCOMPARE(all.count(QString("w%1x").arg(word)), 1);
        const QList<QRect> boxes = RectsOf<TVPEBoxObject>(document, 1);
        QCOMPARE(QList({boxes[0].width(), boxes[1].width(), boxes[2].width()}), QList({425, 425, 850}));
    }

    void WordsStayWholeWhereOthersCanGiveWay_data()
    {
        QTest::addColumn<QStringList>("captions");
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<QStringList>("whole");

        const QString remark = QString("Bemerkung ").repeated(40);
        // Eight columns without captions: the part number must not be broken, as the seven remarks
        // have spaces to wrap at.
        QTest::newRow("a part number beside long remarks")
            << QStringList(8) << QStringList("40.1037.07-B") + QStringList(7, remark)
            << QStringList{"40.1037.07-B"};
        const QStringList captions = {"Bestellnummer", "Bezeichnung", "Verschleißteilnummernkreis",
                                      "Mindermengenzuschlag/Frachtkostenanteil", "Gesamtpreis"};
        // The space after the slash in the expected text is the line break, which simplified()
        // turns into a space.
        QTest::newRow("a caption breaks at its slash")
            << captions << QStringList{"9010", "Flachkopfschraubendreher " + remark, "4", "1,50", "6"}
            << QStringList{"Flachkopfschraubendreher", "Mindermengenzuschlag/ Frachtkostenanteil"};
        // The word of 160 letters has to be broken somewhere, so it is not in the list; the other
        // captions must not suffer for it.
        QTest::newRow("a word that is too long for all")
            << captions << QStringList{"9010", QString("schraube").repeated(20), "4", "1,50", "6"}
            << QStringList{"Bestellnummer", "Verschleißteilnummernkreis", "Frachtkostenanteil",
                           "Gesamtpreis"};
    }

    void WordsStayWholeWhereOthersCanGiveWay()
    {
        QFETCH(const QStringList, captions);
        QFETCH(const QStringList, texts);
        QFETCH(const QStringList, whole);
        TCustom2DStringArray table;
        table.AddRow(texts);
        TNqSimplePrinter printer;
        printer.SetColumnCount(table.ColCount());
        for (int i = 0; i < captions.size(); ++i)
            printer.SetColumnCaption(i, captions[i]);
        printer.MeasureColumnWidths(table);
        QStringList cells;
        for (const TVPEObject& object : printer.LayOutTable(table).GetPageObjects(1))
            if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
                cells += text->text.simplified();
        // A word broken over two lines has a space inside it by now and is not found, so this
        // search fails for split words.
        for (const QString& words : whole)
            QVERIFY2(cells.join(u' ').contains(words), qPrintable(words + ": " + cells.join(u'|')));
    }

    void ADrawingIsFittedIntoItsBox()
    {
        QImage drawing(1000, 500, QImage::Format_Grayscale8);
        drawing.fill(0);
        QVERIFY(drawing.save(m_folder.filePath("drawing.png")));
        TNqVPEngine document;
        document.OpenDocument();
        // The box is 1900 wide and 2770 high. A 2:1 picture is limited by the width, so it becomes
        // 1900 x 950 and is centred in the height: 100 + (2770 - 950) / 2 = 1010.
        PlaceDrawingOnPage(document, 100, 100, 2000, 2870, m_folder.filePath("drawing.png"));
        QCOMPARE(RectsOf<TVPEPictureObject>(document, 1), QList({QRect(100, 1010, 1900, 950)}));
    }

    void ThePreviewPagesAndZoomsWithoutAnyPrinter()
    {
        TCustom2DStringArray table;
        for (int row = 0; row < 80; ++row)
            table.AddRow({QString::number(row)});
        TScriptedWindows windows;
        // The answers go to the windows in the order they open: the first dialog is accepted with
        // Return, the second window is the preview. The cast below relies on this order.
        windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); });
        windows.Answer([](QWidget& window) {
            // A failed QVERIFY returns from the lambda at once; the guard closes the window on
            // that path as well.
            const auto close = qScopeGuard([&] { window.close(); });
            auto& preview = static_cast<TFormNqArvPreview&>(window);
            const auto action = [&](const QString& name) { return preview.findChild<QAction*>(name); };
            QVERIFY(preview.GetCaption().endsWith("Druckvorschau - Bericht"));
            QCOMPARE(StatusOf(preview), QStringList({"1 / 3", "", "75 %"}));
            QVERIFY(preview.GetPageSizePixels().width() > preview.GetPageSizePixels().height());
            QVERIFY(!action("btnPrevious")->isEnabled());
            action("btnLast")->trigger();
            QVERIFY(!action("btnNext")->isEnabled());
            // The scroll bar counts from 0, so the value 1 shows page 2, as the status at the end
            // confirms.
            preview.findChild<QScrollBar*>("Scrollbar")->setValue(1);

            QList<int> zooms;
            // Eight left clicks zoom in from 75 % and ten right clicks zoom out. The eighth and
            // the last click change nothing, because 400 % and 25 % are the limits.
            for (int click = 0; click < 18; ++click) {
                const Qt::MouseButton button = click < 8 ? Qt::LeftButton : Qt::RightButton;
                QTest::mouseClick(preview.findChild<QWidget*>("pb_PrintPage"), button, {}, {50, 50});
                zooms += preview.GetZoom();
            }
            QCOMPARE(zooms, QList({100, 150, 200, 250, 300, 350, 400, 400, 350, 300, 250, 200, 150, 100, 75,
                                   50, 25, 25}));
            QCOMPARE(StatusOf(preview), QStringList({"2 / 3", "", "25 %"}));
        });
        PrintStringTable("Bericht", {}, table, {"Nummer"}, {}, {}, {});
    }

    void RulersThinOutWhenTheyShrink()
    {
        QCOMPARE(ListRulerMarks(28.3, 29).size(), 11);
        // Two steps of 9.4 reach 18.8, just inside the length of 19, so the last mark carries the
        // number 2.
        const QList<TRulerMark> marks = ListRulerMarks(9.4, 19);
        QCOMPARE(marks.size(), 6);
        QCOMPARE(marks.last().number, 2);
        QVERIFY(ListRulerMarks(2, 100).isEmpty());
    }
};

ORVANE_TEST(TSimplePrinterTest)
#include "simple_printer_test.moc"
