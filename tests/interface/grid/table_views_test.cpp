/*
 * Checks the helpers for QTableWidget: fitting columns and rows to their texts, finding the real
 * column when some are hidden, clearing, and painting a cell with a picture beside its text. The
 * first test carries one grid from step to step; the second paints into an image and reads the
 * pixels back.
 */
#include "interface/grid/table_views.h"

#include "support/test_runner.h"

#include <QHeaderView>
#include <QPainter>
#include <QTableWidget>

class TTableViewsTest : public QObject
{
    Q_OBJECT

private slots:
    void GrowsToItsTexts();
    void CutsLongTextBesidePicture();
};

void TTableViewsTest::GrowsToItsTexts()
{
    QTableWidget grid(2, 3);
    // Column 0 starts too narrow for its text, while column 2 holds no text and must keep its 900.
    grid.setColumnWidth(0, 30);
    grid.setColumnWidth(2, 900);
    grid.setItem(0, 0, new QTableWidgetItem("Gleitringdichtung\r\nmit Feder\r\nund Ring"));
    const int height = grid.rowHeight(1);
    AutoSizeAdvGrid(grid, false);
    QVERIFY(grid.columnWidth(0) > grid.fontMetrics().horizontalAdvance("Gleitringdichtung"));
    QVERIFY(grid.rowHeight(0) >= 3 * grid.fontMetrics().height());
    QCOMPARE(grid.columnWidth(2), 900);
    QCOMPARE(grid.rowHeight(1), height);

    grid.hideColumn(1);
    // Columns 0 and 2 are still in sight, so 1 leads to column 2, and 2, past the last visible
    // one, yields 0.
    QCOMPARE(RealColumnIndex(grid, 1), 2);
    QCOMPARE(RealColumnIndex(grid, 2), 0);
    ClearAdvGrid(grid);
    QCOMPARE(grid.rowCount(), 1);
    QVERIFY(!grid.item(0, 0));
}

void TTableViewsTest::CutsLongTextBesidePicture()
{
    QTableWidget grid(1, 1);
    grid.setItem(0, 0, new QTableWidgetItem(QString("MMM ").repeated(50)));
    QPixmap picture(16, 16);
    picture.fill(Qt::red);
    QImage image(200, 40, QImage::Format_RGB32);
    image.fill(Qt::blue);
    {
        QPainter painter(&image);
        DrawAdvGridCellText(grid, painter, {0, 0, 150, 40}, grid.model()->index(0, 0), Qt::AlignVCenter,
                            picture);
    }
    QCOMPARE(image.pixelColor(10, 20), QColor(Qt::red));
    const QColor ground = grid.palette().color(QPalette::Base);
    int lastLetter = 0;
    for (int x = 0; x < 150; ++x)
        for (int y = 0; y < 40; ++y)
            if (image.pixelColor(x, y) != ground)
                lastLetter = x;
    // The text is far wider than the cell: it must use most of the 150 pixels and still end inside
    // them.
    QVERIFY(lastLetter > 100 && lastLetter < 148);
    QCOMPARE(image.pixelColor(160, 20), QColor(Qt::blue));
}

ORVANE_TEST(TTableViewsTest)
#include "table_views_test.moc"
