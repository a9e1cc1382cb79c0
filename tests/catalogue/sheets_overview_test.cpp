/*
 * Drives a preview form of forty sheets through scrolling, resizing, mouse and keys, and judges it
 * by the sheets whose drawings it asks for. The tests build a fresh TOverview, whose entries note
 * their number in one shared list and write a picture only for sheet 0. Requests are polled for
 * with QTRY macros, and the list is emptied between steps so that it holds the effect of one step
 * only.
 */
#include "catalogue/sheets_overview.h"

#include "../imaging/test_drawings.h"
#include "imaging/image_viewer.h"
#include "support/test_runner.h"

#include <QScrollArea>

namespace {

// Forty sheets, of which two rows are in view. Only the first has a drawing.
struct TOverview
{
    TOverview()
    {
        form.SetColumns(2);
        form.SetAspectRatio(1);
        form.SetCaptionLines(0);
        for (int sheet = 0; sheet < 40; ++sheet)
            form.AddEntry(QString::number(sheet), {}, {},
                          [this](const QString& key, QString&, QIODevice& stream) {
                              asked += key.toInt();
                              if (key == "0")
                                  stream.write(ToPng(MakeDrawing()));
                          });
        form.resize(400, 360);
        form.show();
    }

    // Declared before the form, so it is destroyed after it: the entries' callbacks write here as
    // long as the form exists.
    QList<int> asked;
    TFormPreview form;
};

}  // namespace

class TPreviewFormTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsOnlyWhatComesNearTheView()
    {
        TOverview overview;
        // Two rows of two sheets are in view, and the two rows below them are read ahead.
        QTRY_COMPARE(overview.asked, QList({0, 1, 2, 3, 4, 5, 6, 7}));
        overview.asked.clear();
        overview.form.SetCurrent(39);
        // The row pairs show the order: the four sheets in view come first, then the four before
        // them.
        QTRY_COMPARE(overview.asked, QList({36, 37, 38, 39, 32, 33, 34, 35}));
        overview.asked.clear();
        overview.form.SetCurrent(0);
        // An absence can't be polled for, hence the fixed wait. Sheets 0 to 7 were read before and
        // must not be asked for again.
        QTest::qWait(20);
        QVERIFY(overview.asked.isEmpty());
    }

    // A viewer has the drawing in full size, and there may be a hundred sheets.
    void KeepsNoMoreThanItShows()
    {
        TOverview overview;
        auto& sheet = *overview.form.findChild<QScrollArea*>()->widget()->findChild<QWidget*>();
        const auto showsBar = [&sheet] {
            return sheet.grab().toImage().pixelColor(sheet.width() * 7 / 10, sheet.height() * 6 / 10) ==
                   Qt::black;
        };
        QTRY_VERIFY(showsBar() && overview.form.findChildren<TNqImgViewer*>().isEmpty());
        overview.asked.clear();
        overview.form.resize(600, 500);
        // Only sheet 0 gave a drawing, so only it is read anew for the larger size.
        QTRY_COMPARE(overview.asked, QList({0}));
    }

    void ShowsWholeSheetsWhereItIsWideAndLow()
    {
        TOverview overview;
        overview.form.resize(1000, 300);
        const QWidget* sheet = overview.form.findChild<QScrollArea*>()->widget()->findChild<QWidget*>();
        QTRY_VERIFY(sheet->height() > 200);
        QVERIFY(sheet->geometry().bottom() < 300);
    }

    void MouseAndKeysChooseASheet()
    {
        TOverview overview;
        TFormPreview& form = overview.form;
        QList<int> chosen;
        connect(&form, &TFormPreview::DblClicked, [&] { chosen += form.Current(); });
        QTRY_VERIFY(!overview.asked.isEmpty());
        // With no current sheet, the 0 below can only come from the click.
        form.SetCurrent(-1);
        QTest::mouseDClick(form.windowHandle(), Qt::LeftButton, {}, {100, 100});  // on the drawing
        QTRY_COMPARE(chosen, QList({0}));

        connect(&form, &TFormPreview::DblClicked, &form, &TFormPreview::Clear);
        for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Down, Qt::Key_Return})
            QTest::keyClick(form.findChild<QScrollArea*>("ScrollBox"), key);
        // With two columns, Right leads from 0 to 1 and Down from 1 to 3. Clear was connected
        // second, so the first slot still reads the current sheet before the entries go.
        QTRY_COMPARE(chosen, QList({0, 3}));
        QTRY_VERIFY(form.findChildren<TNqImgViewer*>().isEmpty());
    }
};

ORVANE_TEST(TPreviewFormTest)
#include "sheets_overview_test.moc"
