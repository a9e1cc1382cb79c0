/*
 * Checks the renderer that measures, paints and locates the spots of a cell, from plain text or
 * HTML. Pictures come from a source that init sets: it notes each reference asked for and hands
 * back green squares. Spots, SpotAt, Size and Paint get the same text and style, and the tests
 * hold their answers against each other and against painted pixels.
 */
#include "interface/style/html_renderer.h"

#include "foundation/text/html_text.h"
#include "support/test_runner.h"

#include <QPainter>

class THtmlRendererTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void ShowsPicturesByReference();
    void TellsLinkOfEachLine();
    void LeavesGaps();
    void WrapsWithinWidth_data();
    void WrapsWithinWidth();
    void CutsAtTheEnd_data();
    void CutsAtTheEnd();

private:
    QImage Painted(const QString& text, int width);

    const THtmlStyle m_style = {.font = QFont("DejaVu Sans", 9), .color = Qt::red, .linkColor = Qt::blue};
    THtmlRenderer m_renderer;
    QStringList m_askedFor;
};

void THtmlRendererTest::init()
{
    m_askedFor.clear();
    m_renderer.SetPictureSource([this](const QString& reference) {
        m_askedFor += reference;
        // A width of 0 makes a null pixmap, which stands for a picture that cannot be found.
        QPixmap picture(reference == "none" ? 0 : 10, 10);
        picture.fill(Qt::green);
        return picture;
    });
}

// The image is wider than most cells painted into it, so whatever runs past the given width shows
// on the white beside it.
QImage THtmlRendererTest::Painted(const QString& text, int width)
{
    QImage image(400, 30, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    m_renderer.Paint(painter, {0, 0, width, 30}, text, m_style);
    return image;
}

void THtmlRendererTest::ShowsPicturesByReference()
{
    // One src may name several pictures, parted by semicolons. Commas and angle brackets within a
    // reference neither part it nor end the tag.
    const QString text = "<html><img src=\"bolt;none;ENUM,E<>,7\" border=\"0\"><img src=\"nut\">x</html>";
    const QRect cell(100, 50, 200, 30);
    const QList<THtmlSpot> spots = m_renderer.Spots(cell, text, m_style);
    QCOMPARE(m_askedFor, QStringList({"bolt", "none", "ENUM,E<>,7", "nut"}));
    QCOMPARE(spots.size(), 3);
    for (int i = 0; i < 3; ++i) {
        QCOMPARE(spots[i].picture, QStringList({"bolt", "ENUM,E<>,7", "nut"})[i]);
        // The missing picture takes no room and has no spot, so the three others, each 10 wide,
        // start at 100, 110 and 120.
        QCOMPARE(spots[i].rectangle.left(), 100 + 10 * i);
    }
    const QPoint inLast = spots[2].rectangle.center();
    QCOMPARE(m_renderer.SpotAt(inLast, cell, text, m_style).picture, "nut");
    // Ten pixels past the middle of the last picture lies the letter x, which belongs to no
    // picture.
    QCOMPARE(m_renderer.SpotAt(inLast + QPoint(10, 0), cell, text, m_style).picture, "");
    QCOMPARE(Painted(text, 200).pixelColor(25, 15), QColor(Qt::green));
    // Still four after asking for spots three times and painting once: the renderer keeps its
    // pictures and does not ask for them again.
    QCOMPARE(m_askedFor.size(), 4);
}

void THtmlRendererTest::TellsLinkOfEachLine()
{
    THtmlStyle style = m_style;
    style.wraps = true;
    const QString text = "<html>See <a href=\"4711\" class=\"EDIT\">a part<br>of a machine</a></html>";
    const QList<THtmlSpot> spots = m_renderer.Spots({0, 0, 300, 100}, text, style);
    QCOMPARE(spots.size(), 2);
    QCOMPARE(spots[0].link, "4711");
    QCOMPARE(spots[1].link, "4711");
    // The first part of the link stands behind "See ", the second at the start of its line. One
    // rectangle around both would cover text outside the link.
    QVERIFY(spots[0].rectangle.left() > spots[1].rectangle.left());
    QVERIFY(spots[1].rectangle.top() >= spots[0].rectangle.bottom());
}

void THtmlRendererTest::LeavesGaps()
{
    const int width = m_renderer.Size("<html><b>a</b></html>", m_style).width();
    const int withGap = m_renderer.Size("<html><ind width=\"20\"><b>a</b></ind></html>", m_style).width();
    QCOMPARE(withGap, width + 20);
}

void THtmlRendererTest::WrapsWithinWidth_data()
{
    QTest::addColumn<QString>("text");

    const QString words = "a spare part of some machine or other";
    QTest::newRow("plain") << words;
    QTest::newRow("blanks kept apart") << WrapInHtml(EncodeHtmlText(words));
    // Fifty characters without a blank: the line has to break within the word.
    QTest::newRow("no blanks") << QString("A0815").repeated(10);
}

void THtmlRendererTest::WrapsWithinWidth()
{
    QFETCH(const QString, text);
    THtmlStyle style = m_style;
    const int lineHeight = QFontMetrics(style.font).height();
    // Without wraps the given width does not bind, which also proves that the text is too long for
    // 120.
    QVERIFY(m_renderer.Size(text, style, 120).width() > 120);
    style.wraps = true;
    const QSize size = m_renderer.Size(text, style, 120);
    QVERIFY(size.width() <= 120);
    QVERIFY(size.height() >= 2 * lineHeight);
}

void THtmlRendererTest::CutsAtTheEnd_data()
{
    QTest::addColumn<QString>("text");

    QTest::newRow("plain") << "1.234.567,50 EUR";
    // At the right edge a text that is too wide would lose its beginning, so this alignment has to
    // give way when there is no room.
    QTest::newRow("aligned at the right") << "<html><p align=\"right\">1.234.567,50&#160;EUR</p></html>";
}

// The beginning must stay: a price without its first digits would look like another price.
void THtmlRendererTest::CutsAtTheEnd()
{
    QFETCH(const QString, text);
    const QRect beginning(0, 0, 30, 30);
    const QRect behind(60, 0, 340, 30);
    const QImage cut = Painted(text, 60);
    // Painted at its own width, the text is not cut and serves as the measure for the first 30
    // pixels of the cut one.
    const QImage whole = Painted(text, m_renderer.Size(text, m_style).width());
    QCOMPARE(cut.copy(beginning), whole.copy(beginning));
    // From 60 on, the image must look as if nothing had been painted.
    QCOMPARE(cut.copy(behind), Painted("", 400).copy(behind));
}

ORVANE_TEST(THtmlRendererTest)
#include "html_renderer_test.moc"
