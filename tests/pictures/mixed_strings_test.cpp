/*
 * Checks texts that carry pictures as #name#. ParseMixedString splits them into lines of pieces
 * and asks SupplyPicture for the bitmaps, LayoutMixedString then breaks those lines in place and
 * returns the corners of the turned block, and DrawMixedString takes the text straight to a
 * painter. With a fixed width for each character most expected numbers can be worked out by hand.
 * The drawing tests look at the rectangle of pixels that aren't white.
 */
#include "pictures/mixed_strings.h"

#include "support/test_runner.h"

#include <QPainter>

namespace {

// Every character is 10 wide, and a line 15 high.
TMixedStringStyle FixedStyle()
{
    return {.fontName = "DejaVu Sans", .fontHeight = 15, .charWidth = 10, .wordWrap = true};
}

// "bar" is 8 x 4 and red, with a transparent left half.
void SupplyPicture(TNqBitmap& bitmap, const QString& name)
{
    // An unknown name leaves the bitmap as it came, which later shows as a size of 0 x 0.
    if (name != "bar")
        return;
    bitmap.image = QImage(8, 4, QImage::Format_RGB32);
    bitmap.image.fill(Qt::red);
    // The painter is a temporary, so it has finished with the image by the end of the line.
    QPainter(&bitmap.image).fillRect(0, 0, 4, 4, Qt::green);
    bitmap.transparent = true;
}

QImage Drawn(const QString& text, const TMixedStringStyle& style, const std::optional<QRectF>& clipRect = {})
{
    QImage image(100, 100, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    DrawMixedString(painter, image.rect(), text, style, SupplyPicture, clipRect);
    // A painter that comes back with a clip or a transform left on it gives a null image, which
    // makes the comparisons in the tests fail.
    return painter.hasClipping() || !painter.transform().isIdentity() ? QImage() : image.copy();
}

QRect InkOf(const QImage& image)
{
    QRect ink;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            ink |= image.pixelColor(x, y) != Qt::white ? QRect(x, y, 1, 1) : QRect();
    }
    return ink;
}

}  // namespace

class TMixedStringsTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsPicturesFromText();
    void BreaksLines_data();
    void BreaksLines();
    void PartsTextsWhereTheyStopToFit();
    void BreaksAlikeOnScreenAndPaper();
    void TurnsAndAlignsTheBlock();
    void NarrowsASlantedBlockUntilItFits();
    void DrawsPicturesOnTheBottomOfTheirLine_data();
    void DrawsPicturesOnTheBottomOfTheirLine();
    void DrawsTextWhereItWasLaidOut();
};

void TMixedStringsTest::TellsPicturesFromText()
{
    const QString text = "a##b#bar##x#c#open\r\n\r\nd#bar#";
    // Outside a name ## stands for a single #, and a name that isn't closed is dropped with the
    // rest of its line.
    QCOMPARE(ExtractMixedStringText(text), "a#bc\r\n\r\nd");
    QCOMPARE(ListMixedStringPictures(text), QStringList({"bar", "x", "bar"}));
    QCOMPARE(ExtractMixedStringText(EscapeMixedStringText(text)), text);
    // Without a supplier the pictures make no pieces: a, #, b and c are left.
    QCOMPARE(ParseMixedString(text)[0].size(), 4);
    const TMixedStringGraphicList lines = ParseMixedString(text, SupplyPicture, -25);
    QCOMPARE(MixedStringText(lines), "a#bc\r\n\r\nd");
    // Pictures grow with the font, by its height / 10 whatever the sign: 8 x 4 times 2.5 is 20 x
    // 10. "bar" has index 3, as a##b makes three pieces.
    QCOMPARE(lines[0][3].size, QSize(20, 10));
    QCOMPARE(lines[0][4].size, QSize(0, 0));
}

void TMixedStringsTest::BreaksLines_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<int>("width");
    QTest::addColumn<QString>("expected");
    QTest::newRow("fits") << "aaa bbb" << 71 << "aaa bbb";
    // A line has to be narrower than the room: 70 in 70 is already too much.
    QTest::newRow("as wide as the room") << "aaa bbb" << 70 << "aaa|bbb";
    // A word counts with the blank after it, so "a bb " takes 50 and bb moves down, though "a bb"
    // alone would take 40.
    QTest::newRow("the blank itself is too much") << "a bb cc" << 50 << "a|bb|cc";
    QTest::newRow("long word") << "abcdefg" << 31 << "abc|def|g";
    QTest::newRow("long word with a slash") << "ab cd/efgh" << 51 << "ab|cd/|efgh";
    // Six characters would fit, but the break goes after the hyphen behind 12 and not into the
    // middle of 34-56.
    QTest::newRow("long word with hyphens") << "-12-34-56" << 61 << "-12-|34-56";
    QTest::newRow("a sign stays with its number") << "-1234" << 41 << "-123|4";
    QTest::newRow("a word fits, its blank doesn't") << "abc d" << 31 << "abc|d";
    // Each line takes at least one character, or the loop couldn't end. The clef is two UTF-16
    // units, which must stay together.
    QTest::newRow("no room at all") << QString::fromUtf8("a𝄞b") << 0 << QString::fromUtf8("a|𝄞|b");
    QTest::newRow("many blanks") << "aa       bb" << 31 << "aa|bb";
    QTest::newRow("empty lines stay") << "a\r\n\r\n \r\nb" << 31 << "a|| |b";
    // At height 15 the picture is 12 wide, so 10 + 12 + 10 + 10 = 42 doesn't fit into 42.
    QTest::newRow("a picture takes room") << "a#bar# b" << 42 << "a|b";
    QTest::newRow("long line") << QString(300, u'x') << 2001
                               << QString(200, u'x') + u'|' + QString(100, u'x');
}

void TMixedStringsTest::BreaksLines()
{
    QFETCH(const QString, text);
    QFETCH(const int, width);
    QFETCH(const QString, expected);
    TMixedStringGraphicList lines = ParseMixedString(text, SupplyPicture, 15);
    LayoutMixedString(lines, QRectF(0, 0, width, 1000), FixedStyle());
    QCOMPARE(MixedStringText(lines).replace("\r\n", "|"), expected);
}

void TMixedStringsTest::PartsTextsWhereTheyStopToFit()
{
    // The blank or line break at the cut is dropped, and neither #bar# nor ## is cut in two. If
    // nothing fits, the start is empty and the whole text is the rest.
    for (const auto& [text, length, start, rest] :
         {std::tuple<QString, int, QString, QString>{"aa bb", 5, "aa bb", ""},
          {"aa bb cc", 5, "aa bb", "cc"},
          {"aa bb cc", 4, "aa", "bb cc"},
          {"aa\r\n\r\nbb", 4, "aa\r\n", "bb"},
          {"aaaaaa", 4, "aaaa", "aa"},
          {"aaa#bar#", 6, "aaa", "#bar#"},
          {"aaa##a", 4, "aaa", "##a"},
          {"aa", 0, "", "aa"}}) {
        const auto fits = [&](const QString& part) { return part.size() <= length; };
        QCOMPARE(PartMixedString(text, fits), std::pair(start, rest));
    }
}

void TMixedStringsTest::BreaksAlikeOnScreenAndPaper()
{
    const QString text = "Zylinderschraube M8 x 40 mit Innensechskant, verzinkt, für das Gehäuse der Ölpumpe";
    QFont font("DejaVu Sans");
    font.setPixelSize(11);
    font.setItalic(true);
    // Paper is eight times as fine: 8 * 11 = 88 for the font, and width * 8 for the room. The
    // breaks must still fall at the same words.
    const TMixedStringStyle paper = {
        .fontName = font.family(), .fontHeight = -88, .italic = true, .wordWrap = true};
    for (int width = 40; width < 400; width += 7) {
        TMixedStringGraphicList lines = ParseMixedString(text);
        LayoutMixedString(lines, QRectF(0, 0, width * 8, 1), paper);
        // Guards against a comparison of unbroken texts, which would prove nothing.
        QVERIFY(lines.size() > 1);
        QCOMPARE(WrapMixedStringText(text, font, width), MixedStringText(lines));
    }
}

void TMixedStringsTest::TurnsAndAlignsTheBlock()
{
    TMixedStringStyle style = FixedStyle();
    style.lineSpacing = 1.5;
    style.hAlign = TMixedStringAlign::End;
    style.vAlign = TMixedStringAlign::Centre;
    const auto corners = [&](int angle) {
        // Angles are in tenths of a degree, clockwise, so 3600 is upright again.
        style.angle = angle;
        TMixedStringGraphicList lines = ParseMixedString("aaaa bb");
        return LayoutMixedString(lines, {100, 200, 80, 50}, style);
    };
    // The block is 70 x 15: against the right edge it starts at 180 - 70 = 110, and centred at 200
    // + (50 - 15) / 2 = 217.5. The corners start at the top left of the text and go round
    // clockwise.
    QCOMPARE(corners(3600), TMixedStringCorners({{{110, 217.5}, {180, 217.5}, {180, 232.5}, {110, 232.5}}}));
    // Broken for the height: two lines and a gap of 7.
    QCOMPARE(corners(900), TMixedStringCorners({{{180, 205}, {180, 245}, {143, 245}, {143, 205}}}));
    // The same box as before, but the text now starts at the opposite corner.
    QCOMPARE(corners(-900), TMixedStringCorners({{{143, 245}, {143, 205}, {180, 205}, {180, 245}}}));
}

void TMixedStringsTest::NarrowsASlantedBlockUntilItFits()
{
    TMixedStringStyle style = FixedStyle();
    style.angle = 450;
    const auto broken = [&](const QString& text, int side) {
        TMixedStringGraphicList lines = ParseMixedString(text);
        LayoutMixedString(lines, QRectF(0, 0, side, side), style);
        return MixedStringText(lines).replace("\r\n", "|");
    };
    // At 45 degrees a block needs (width + height) * 0.707 each way: (150 + 15) * 0.707 = 117 fits
    // into 120. For 80 it takes two lines, (70 + 30) * 0.707 = 71.
    QCOMPARE(broken("aaa bbb ccc ddd", 120), "aaa bbb ccc ddd");
    QCOMPARE(broken("aaa bbb ccc ddd", 80), "aaa bbb|ccc ddd");
    // Three lines would need (270 + 45) * 0.707 = 223, while four need (210 + 60) * 0.707 = 191.
    QCOMPARE(broken(QString("a ").repeated(40) + u'a', 200).count(u'|'), 3);
    // Nothing fits into 1, so the narrowing has to stop by itself.
    QCOMPARE(broken("a", 1), "a");
    QCOMPARE(broken("\r\n\r\n", 1), "|");
}

void TMixedStringsTest::DrawsPicturesOnTheBottomOfTheirLine_data()
{
    QTest::addColumn<int>("angle");
    QTest::addColumn<QRect>("ink");
    // The widest line is 50, so the second, 20 + 12 wide, is moved in by 9. The picture starts at
    // 29 and its red half at 35. The line runs from 15 + 8 = 23 to 38, which puts 6 pixels of
    // picture at 32. The other rows turn this within a block of 50 x 59.
    QTest::newRow("upright") << 0 << QRect(35, 32, 6, 6);
    QTest::newRow("clockwise") << 900 << QRect(21, 35, 6, 6);
    QTest::newRow("upside down") << 1800 << QRect(9, 21, 6, 6);
    QTest::newRow("the other way") << -900 << QRect(32, 9, 6, 6);
}

void TMixedStringsTest::DrawsPicturesOnTheBottomOfTheirLine()
{
    QFETCH(const int, angle);
    QFETCH(const QRect, ink);
    TMixedStringStyle style = FixedStyle();
    style.angle = angle;
    style.lineSpacing = 1.5;  // a gap of 7 is measured, and one of 8 drawn
    style.lineAlign = TMixedStringAlign::Centre;
    QCOMPARE(InkOf(Drawn("     \r\n  #bar#\r\n ", style)), ink);
}

void TMixedStringsTest::DrawsTextWhereItWasLaidOut()
{
    TMixedStringStyle style = {.fontName = "DejaVu Sans", .fontHeight = -20, .color = Qt::blue};
    style.hAlign = style.vAlign = TMixedStringAlign::End;
    for (const int angle : {0, 900}) {
        style.angle = angle;
        TMixedStringGraphicList lines = ParseMixedString("Hg HH");
        const TMixedStringCorners corners = LayoutMixedString(lines, {0, 0, 100, 100}, style);
        // Corners 0 and 2 lie opposite each other, but once turned the first is no longer the top
        // left one, hence normalized.
        const QRectF block = QRectF(corners[0], corners[2]).normalized();
        const QRectF ink = InkOf(Drawn("Hg HH", style));
        // The ink may pass the block by one pixel at most, and has to come within five of each
        // edge.
        QVERIFY(block.adjusted(-1, -1, 1, 1).contains(ink) && ink.contains(block.adjusted(5, 5, -5, -5)));
    }
    // Only \r\n starts a new line; a tab and a lone \n are drawn as blanks.
    QCOMPARE(Drawn("H\tg\nH", style), Drawn("H g H", style));
    // The loop has left the angle at 900, so the text runs down the right edge and the clip cuts
    // it off after row 59.
    QCOMPARE(InkOf(Drawn("Hg HH", style, QRectF(0, 0, 100, 60))).bottom(), 59);
}

ORVANE_TEST(TMixedStringsTest)
#include "mixed_strings_test.moc"
