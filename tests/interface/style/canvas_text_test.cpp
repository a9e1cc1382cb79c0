/*
 * Checks how text of several lines is measured, cut and drawn. The measuring tests compare with
 * QFontMetrics of the same font, so they hold for whatever font the machine has. The drawing test
 * paints on white and looks at the rectangle around the coloured pixels.
 */
#include "interface/style/canvas_text.h"

#include "support/test_runner.h"

#include <QPainter>

class TCanvasTextTest : public QObject
{
    Q_OBJECT

private slots:
    void MeasuresLines_data();
    void MeasuresLines();
    void CutsEachLine();
    void DrawsWhereItIsTold();
};

void TCanvasTextTest::MeasuresLines_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<int>("lines");
    QTest::newRow("none") << "" << 0;
    QTest::newRow("one") << "Lagerdeckel" << 1;
    // A line end at the very end opens no further line, but one between two others does, as "empty
    // line" shows.
    QTest::newRow("ended") << "Lagerdeckel\r\n" << 1;
    QTest::newRow("two") << "Lagerdeckel\r\nM8" << 2;
    QTest::newRow("other ends") << "M8\rM8\nLagerdeckel" << 3;
    QTest::newRow("empty line") << "Lagerdeckel\r\n\r\nM8" << 3;
}

void TCanvasTextTest::MeasuresLines()
{
    QFETCH(const QString, text);
    QFETCH(const int, lines);
    const QFontMetrics metrics{QFont()};
    const QSize one = WideTextExtent(metrics, "Lagerdeckel");
    QVERIFY(one.width() > 0 && one.height() > 0);
    const QSize size = WideMultiLineTextExtent(metrics, text);
    QCOMPARE(size.width(), lines == 0 ? 0 : one.width());
    // The first line counts with its full height and each further one with the line spacing: three
    // lines give the height plus twice the spacing.
    QCOMPARE(size.height(), lines == 0 ? 0 : one.height() + (lines - 1) * metrics.lineSpacing());
}

void TCanvasTextTest::CutsEachLine()
{
    const QFontMetrics metrics{QFont()};
    // The first line fits to the pixel and must stay whole; the second is longer and has to be cut
    // on its own.
    const int width = metrics.horizontalAdvance("Lagerdeckel");
    const QStringList lines =
        EllipsizeLines(metrics, "Lagerdeckel\r\nLagerdeckel mit Dichtung", width).split("\r\n");
    QCOMPARE(lines.size(), 2);
    QCOMPARE(lines[0], "Lagerdeckel");
    QVERIFY(lines[1].startsWith("Lager") && metrics.horizontalAdvance(lines[1]) <= width);
    QCOMPARE(EllipsizeLines(metrics, "", width), "");
}

// The smallest rectangle around what is not white.
static QRect Drawn(const QImage& image)
{
    // An empty rectangle adds nothing when united with another, so a white image yields an empty
    // one.
    QRect drawn;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.pixel(x, y) != qRgb(255, 255, 255))
                drawn |= QRect(x, y, 1, 1);
    return drawn;
}

void TCanvasTextTest::DrawsWhereItIsTold()
{
    QImage image(300, 100, QImage::Format_RGB32);
    image.fill(Qt::white);
    {
        QPainter painter(&image);
        const QSize size = WideMultiLineTextExtent(painter.fontMetrics(), "HH\r\nHH");
        // The cell covers x 100 to 299 and y 20 to 79, so text at the bottom right must end close
        // to 299 and above 80.
        const QRect cell(100, 20, 200, 60);
        QCOMPARE(WideDrawText(painter, "HH\r\nHH", cell, Qt::AlignRight | Qt::AlignBottom), size.height());
    }
    QVERIFY2(Drawn(image).right() >= 295, "a blank stands in the place of the line end");
    QVERIFY(Drawn(image).bottom() < 80);

    image.fill(Qt::white);
    {
        QPainter painter(&image);
        WideTextOut(painter, 50, 40, "H");
    }
    // The point is the top left corner of the letter. Were 40 its baseline, the H would stand
    // above the rectangle.
    QVERIFY(QRect(50, 40, 40, 40).contains(Drawn(image)));
}

ORVANE_TEST(TCanvasTextTest)
#include "canvas_text_test.moc"
