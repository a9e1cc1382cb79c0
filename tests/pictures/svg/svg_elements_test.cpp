/*
 * Compares what the element tree of an SVG drawing says about its texts with what the painter
 * really paints. The tests wrap a piece of SVG with Svg(), fetch the element with the id "it"
 * through ElementOf() and ask it for attributes, texts and boxes. Where places matter, the same
 * bytes also go through TSvgPicture, and the box it paints must agree with the measured one, both
 * in pixels. Functions that end in _data fill the table for the test of the same name, which Qt
 * Test runs once for each row. Other tests change and save the tree, send events to listeners, and
 * export to files in a temporary folder.
 */
#include "pictures/svg/svg_elements.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "pictures/svg/svg_events.h"
#include "pictures/svg/svg_export.h"
#include "support/test_runner.h"

// It stands first because moc loses its way in raw strings.
class TSvgElementsTest : public QObject
{
    Q_OBJECT

private slots:
    void AttributesAndStyles();
    void NodesAreMoved();
    void TextsAreReadAndReplaced_data();
    void TextsAreReadAndReplaced();
    void FontsOfSignsAreReplaced();
    void TextsLieWhereTheyArePainted_data();
    void TextsLieWhereTheyArePainted();
    void TextsRunAlongPaths_data();
    void TextsRunAlongPaths();
    void LettersHavePlacesOfTheirOwn_data();
    void LettersHavePlacesOfTheirOwn();
    void HtmlLabelsAreTexts();
    void CharactersAndBoxes();
    void ListenersComeAndGo();
    void ExportsOrLeavesNoFile();
};

namespace {

// 800 x 400 units on 400 x 200 pixels make a unit half a pixel, and the view begins at x = 100. So
// a text at 300, 200 starts at pixel (300 - 100) / 2 = 100, 200 / 2 = 100.
const QByteArray usualRoot = R"(width="400" height="200" viewBox="100 0 800 400")";

// Attributes given by a caller replace the usual ones as a whole. Without a viewBox among them a
// unit is one pixel, and the font size of 40 means 40 pixels.
QByteArray Svg(const QByteArray& content, const QByteArray& attributes = usualRoot)
{
    return R"(<svg xmlns="http://www.w3.org/2000/svg" font-family="DejaVu Sans" font-size="40" )" +
           attributes + ">" + content + "</svg>";
}

// The one with the id "it".
TSvgElement ElementOf(const QByteArray& svg)
{
    // A drawing that can't be read, or one without the id, ends the test with the exception of
    // value(). The document goes out of scope here, yet tests still ask the returned element for
    // its owner document.
    QString error;
    TSvgDocument document = TSvgDocument::Parse(svg, error).value();
    document.SetViewportSize({400, 200});
    return document.GetRootElement().value().GetElementById("it").value();
}

bool IsNear(const QRectF& first, const QRectF& second)
{
    // The distances in x and y are added up for each of the two corners: off by 1.2 and 0.9 makes
    // 2.1 and is too far.
    const auto isNear = [](const QPointF& a, const QPointF& b) { return (a - b).manhattanLength() < 2; };
    return isNear(first.topLeft(), second.topLeft()) && isNear(first.bottomRight(), second.bottomRight());
}

}  // namespace

void TSvgElementsTest::AttributesAndStyles()
{
    TSvgElement element = ElementOf(Svg(
        R"(<g fill="red" style="opacity:1"><g><rect id="it" x="12,5" y="1,234.5" style="fill:red; stroke : blue"/></g></g>)"));
    // A lone comma is taken for a decimal point, so "12,5" is 12.5. With a comma and a point in
    // one number nothing is guessed, and the result is 0.
    QCOMPARE(QPointF(element.GetX(), element.GetY()), QPointF(12.5, 0));
    // The rect had no width, so the new attribute goes to the end, where the next line finds it,
    // written with two decimals.
    element.SetWidth(0.5);
    QCOMPARE(element.GetAttributes().last().GetValue(), "0.50");
    QCOMPARE(element.GetStyleProperty("stroke"), " blue");
    // The rect has neither a fill attribute nor an opacity of its own. Both come from the outer
    // group, past an inner one that says nothing.
    QCOMPARE(element.GetInheritedAttribute("fill") + element.GetInheritedStyleProperty("opacity"), "red1");
    QCOMPARE(element.GetInheritedAttribute("rx"), "");
    // A known property changes in its place and a new one is appended. The blanks around the old
    // names and values are gone from the rewritten list.
    element.SetStyleProperty("stroke", "none");
    element.SetStyleProperty("opacity", "0.5");
    QCOMPARE(element.GetAttribute("style"), "fill:red;stroke:none;opacity:0.5");
}

void TSvgElementsTest::NodesAreMoved()
{
    TSvgElement group = ElementOf(Svg(R"(<g id="it"><a/><b/></g>)"));
    TSvgDocument document = group.GetOwnerDocument();
    const TSvgElement a = *group.GetFirstChild();
    // The children are now made, a, b. Being the first, the new one must have no sibling before
    // it.
    const TSvgElement made = group.InsertBefore(document.CreateElement("ellipse"), a);
    made.As<TSvgEllipseElement>()->SetRX(3);
    QVERIFY(a.GetPreviousSibling()->IsSame(made) && !made.GetPreviousSibling() && !a.As<TSvgLocatable>());
    // This takes out b. Appending a node that already stands in the group moves it, so what is
    // saved has one ellipse, now behind a.
    group.RemoveChild(*a.GetNextSibling());
    group.AppendChild(made);
    QVERIFY(document.Save().contains(R"(<g id="it"><a/><ellipse rx="3.00"/></g>)"));

    // A tree must stay a tree: a group can't take in its own parent, a node of another document is
    // refused, and a document can't remove what is a child of the group.
    QVERIFY_THROWS_EXCEPTION(std::logic_error, group.AppendChild(*group.GetParentNode()));
    QVERIFY_THROWS_EXCEPTION(std::logic_error, group.AppendChild(ElementOf(Svg(R"(<g id="it"/>)"))));
    QVERIFY_THROWS_EXCEPTION(std::logic_error, document.RemoveChild(a));
}

void TSvgElementsTest::TextsAreReadAndReplaced_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QByteArray>("replaced");
    // The content itself names the row. The angle brackets keep the name from being empty when the
    // content is.
    const auto row = [](const char* content, const char* text, const char* replaced) {
        QTest::addRow("<%s>", content)
            << QByteArray(content) << QString::fromUtf8(text) << QByteArray(replaced);
    };
    // What is not displayed and what stands in a comment is not read, but it goes away with the
    // rest when the text is replaced.
    row(R"(A<tspan>B</tspan><tspan style="display: none">C</tspan><!--E-->D)", "ABD", "X");
    // A span inside a span is left out of the text: B is missing here, while it was read one level
    // higher in the row before. As the content begins with a span, that span stays and holds the
    // new text.
    row("<tspan>A<tspan>B</tspan></tspan>C", "AC", "<tspan>X</tspan>");
    row("Pos. <a><tspan>7</tspan></a>", "Pos. 7", "X");
    row("<tspan><a>8</a>/9</tspan>", "8/9", "<tspan>X</tspan>");
    // With two links in one text, just the blank between them is left as its own content.
    row("<a>8</a> <a>9</a>", " ", "X");  // callouts of their own
    row("<tspan/>", "", "<tspan>X</tspan>");
    row("", "", "X");
}

void TSvgElementsTest::TextsAreReadAndReplaced()
{
    QFETCH(const QByteArray, content);
    QFETCH(const QByteArray, replaced);
    TSvgTextContentElement text = {ElementOf(Svg(R"(<text id="it">)" + content + "</text>"))};
    QTEST(text.GetText(), "text");
    // Lays out the old content first. If anything of that were kept, the count after the
    // replacement would still be that of the old letters, such as 3 for "ABD".
    text.GetTextBounds();
    text.SetText("X");
    QCOMPARE(text.GetNumberOfChars(), 1);
    QVERIFY(text.GetOwnerDocument().Save().contains(R"("it">)" + replaced + "</text>"));
}

// The font "Symbol" has a diameter in the place of "Æ".
void TSvgElementsTest::FontsOfSignsAreReplaced()
{
    // U+F0C6 is the byte C6, the place of "Æ", moved up by F000 as fonts of signs do it. The "m"
    // stands in Arial and must stay as it is, so the font of each span counts.
    const TSvgTextContentElement text = {ElementOf(Svg(
        R"(<text id="it" font-family="Symbol, serif">&#xF0C6;31<tspan font-family="Arial">m</tspan></text>)"))};
    QCOMPARE(text.GetText(), "∅31m");
}

void TSvgElementsTest::TextsLieWhereTheyArePainted_data()
{
    QTest::addColumn<QByteArray>("svg");
    // The class "big" is there for the row with the style sheet, while the other rows have no rule
    // for it.
    const QByteArray text = R"(<text id="it" class="n big" x="300" y="200">128</text>)";
    QTest::newRow("plain") << Svg(text);
    // 400 x 400 units must fit into 400 x 200 pixels: the scale is 0.5, and the 200 pixels left
    // over in width are halved. The text starts at 100 + 300 / 2 = 250, 100.
    QTest::newRow("other proportions") << Svg(text, R"(width="400" height="200" viewBox="0,0,400,400")");
    // Here the larger scale of 1 counts, and the lower edge is kept. 200 pixels are cut off at the
    // top, so the base line lies at 200 - 200 = 0 and the text above the visible part.
    QTest::newRow("sliced") << Svg(
        text, R"(width="400" height="200" viewBox="0 0 400 400" preserveAspectRatio="xMinYMax slice")");
    // "9-5e1" holds two numbers, 9 and -50, parted by the sign alone. The raw strings with a dash
    // are needed wherever the SVG itself has a bracket followed by a quote, which would end a
    // plain one.
    QTest::newRow("turned") << Svg(R"-(<g transform="translate(9-5e1),rotate(90 300 200) scale(1.2 .9)">
        <g transform="matrix(1 0 0 1 -20 7)">)-" +
                                   text + "</g></g>");
    QTest::newRow("skewed") << Svg(R"-(<g transform="skewX(15)">)-" + text + "</g>");
    // A transform from a style wins over the attribute, so the scale(.9) of the second group has
    // no effect.
    QTest::newRow("turned by styles") << Svg(
        R"-(<style>.moved {transform: translate(320px, -30px) rotate(90deg)} text {transform: scaleY(.5)}</style>
        <g class="moved"><g class="moved" transform="scale(.9)"><g style="fill:red; transform:matrix(2 0 0 1 0 0)">)-" +
        text + "</g></g></g>");
    // The angles are about 30 degrees, then 36 for a tenth of a turn and 9 for 10 gradians.
    QTest::newRow("in other units of angles")
        << Svg(R"-(<g style="transform: rotate(.5236rad)"><g style="transform: rotate(.1turn) rotate(10grad)">
            <g style="transform: translate(300px, -500px)">)-" +
               text + "</g></g></g>");
    QTest::newRow("turned around its middle")
        << Svg(R"-(<g transform="rotate(30)" style="transform-box:fill-box; transform-origin:50% 50%">)-" +
               text + "</g>");
    // 25% of 800 puts the inner drawing at x = 200. Its scale is the smaller of 300 / 200 and 400
    // / 200, so 1.5, with 50 units left above. The text starts at 200 + 100 * 1.5 = 350 and 20 +
    // 50 + 100 * 1.5 = 220.
    QTest::newRow("inner drawing") << Svg(R"(<svg x="25%" y="20" width="300" viewBox="200 100 200 200">)" +
                                          text + "</svg>");
    // "g .big" is more specific than "text", so the 45pt, which are 60 units, hold against the
    // later 9px, while the anchor comes from the later rule. The last rule fits nothing, as the
    // text is in no link.
    QTest::newRow("style sheet") << Svg(R"(<style>/* a */ g .big, #x {font: bold 45pt "DejaVu Serif"}
        text {font-size: 9px; text-anchor: end} a text, .other {font-size: 5px}</style><g>)" +
                                        text + "</g>");
    // On the root itself a rem is the usual 16, so 2rem are 32. From there the text has 2.5 * 32 =
    // 80 units, and its y is 2 * 2.5 * 32 = 160.
    QTest::newRow("units of web pages")
        << Svg(R"-(<style>:root {font-size: 2rem} text {font: 600 2.5rem Arial}
        </style><svg x="10vw" font-size="3vh"><text id="it" x="2ch" y="calc(2 * (2rem + .5rem))">128</text></svg>)-");
    // If the rules for print alone counted, the group would vanish and the painter would have no
    // box to compare.
    QTest::newRow("rules for screens and printers")
        << Svg(R"-(<style>@media screen, print {text {font-size: 60px}}
        @media print {g {display: none} text {font-size: 9px}} @media only screen {g {font-weight: bold}}
        </style><g>)-" +
               text + "</g>");
    // 1.5em of the inherited 40 are 60 for the text, and 50% of that are 30 for the first span.
    QTest::newRow("spans") << Svg(
        R"(<text id="it" x="50%" y="3cm" text-anchor="middle" style="font-size:1.5em">
        1 <tspan dy="20" font-size="50%">2</tspan>   <tspan dx="90" dy="70" letter-spacing="1">34</tspan> </text>)");
    // The path's own scale counts as well, so it runs from 300 to 600. The text is longer than
    // these 300 units, and letters beyond the end have no place on it.
    QTest::newRow("on a path") << Svg(R"-(<path id="path" transform="scale(2)" d="M150 100h150"/>
        <g transform="rotate(5)"><text id="it" y="700" dy="-9"><textPath href="#path" startOffset="10">max.
        <tspan font-size="50">45</tspan> Nm, and what goes beyond its end</textPath></text></g>)-");
    for (const char* style :
         {"direction:rtl", "direction:rtl; text-anchor:middle", "direction:rtl; text-anchor:end",
          "writing-mode:tb", "writing-mode:vertical-lr; text-anchor:middle",
          "writing-mode:vertical-rl; text-anchor:end; direction:rtl"})
        QTest::newRow(style) << Svg("<style>text {" + QByteArray(style) + "}</style>" + text);
    QTest::newRow("vertical spans") << Svg(R"(<text id="it" x="300" y="200" style="writing-mode:tb">
        1 <tspan dx="20" dy="9" font-size="60">2</tspan><tspan dx="80" baseline-shift="super">34</tspan></text>)");
    QTest::newRow("blanks") << Svg(R"(<text id="it" x="300" y="200" xml:space="preserve">   1  2</text>)");
    // It does without Svg(), since the elements carry a prefix instead of standing in the default
    // namespace. The first font doesn't exist, so the second one must be taken.
    QTest::newRow("prefixes") << QByteArray(
        R"(<s:svg xmlns:s="http://www.w3.org/2000/svg" width="400" height="200">
        <s:text id="it" x="30" y="40" font-family="Missing, 'DejaVu Sans'">128</s:text></s:svg>)");
}

void TSvgElementsTest::TextsLieWhereTheyArePainted()
{
    QFETCH(const QByteArray, svg);
    QString error;
    const QRectF painted = TSvgPicture::Load(svg, error).value().ElementBox("it").value();
    const TSvgTextContentElement text = {ElementOf(svg)};
    const QRectF measured = text.GetCTM().mapRect(text.GetTextBounds());
    QRectF expected = painted;
    // c is 0 for an upright text and d is 0 after a quarter turn. In between, the measured box is
    // laid around the painted middle, so just the two centres are compared.
    if (text.GetCTM().GetC() * text.GetCTM().GetD() != 0)  // librsvg leaves room around a slanted text
        expected = measured.translated(painted.center() - measured.center());
    QVERIFY2(IsNear(measured, expected), qPrintable(QDebug::toString(QList{measured, painted})));
}

void TSvgElementsTest::TextsRunAlongPaths_data()
{
    QTest::addColumn<QByteArray>("shape");
    QTest::addColumn<QPointF>("middle");
    // The shape is the inside of a tag without its brackets, and the middle is the point halfway
    // along its outline.
    const auto row = [](const char* shape, const QPointF& middle) {
        QTest::newRow(shape) << QByteArray(shape) << middle;
    };
    row("path d='M100 100H300V200'", {250, 100});
    row("path d='m100 100 200 0 0 100'", {250, 100});
    // After the z the pen is back at 0, 0, so the m leads to 100, 200. The first part is 9 + 9
    // long and the second 200; half of 218 is 109, which leaves 91 below y = 200.
    row("path d='M0 0h9zm100,200v40 160'", {100, 291});
    row("path d='M100 200c0-50 50-50 100 0s100 50 100 0'", {200, 200});
    row("path d='M100 200Q150 100 200 200T300 200'", {200, 200});
    row("path d='M100 200a100 100 0 0 1 200 0'", {200, 100});
    // A radius of 1 can't span 200 units, so it grows to 100. The flag 0 takes the arc through the
    // bottom instead of the top.
    row("path d='M100 200a1 1 0 0 0 200 0'", {200, 300});
    row("path d='M100 200a50 100 90 0 1 200 0'", {200, 150});
    // The long way from the top of the circle to its right side is 270 degrees. Half of it ends at
    // the lower left, 100 * 0.707 = 71 from the centre 200, 200 in both directions.
    row("path d='M200 100A100 100 0 1 0 300 200'", {129, 271});
    row("path d='M200 100A100 100 0 0 1 300 200'", {271, 129});
    // An ellipse begins at its right end, so halfway round is the left one.
    row("ellipse cx='200' cy='150' rx='100' ry='50'", {100, 150});
}

void TSvgElementsTest::TextsRunAlongPaths()
{
    QFETCH(const QByteArray, shape);
    const QByteArray svg = Svg("<" + shape + R"( id="path"/><text id="it" font-size="4">
        <textPath href="#path" startOffset="50%" text-anchor="middle">8</textPath></text>)",
                               R"(width="400" height="400")");
    QString error;
    const QPointF painted = TSvgPicture::Load(svg, error).value().ElementBox("it").value().center();
    const QPointF measured = TSvgTextContentElement{ElementOf(svg)}.GetTextBounds().center();
    QFETCH(const QPointF, middle);
    // The letter is just 4 units high, so its centre stays close to the path. The first check
    // keeps the painter itself honest, the second compares the measuring with it.
    QVERIFY2(QLineF(painted, middle).length() < 3 && QLineF(painted, measured).length() < 1,
             qPrintable(QDebug::toString(QList{painted, measured})));
}

void TSvgElementsTest::LettersHavePlacesOfTheirOwn_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QStringList>("texts");
    const auto row = [](const char* name, const char* content, const QStringList& texts) {
        QTest::newRow(name) << QByteArray(content) << texts;
    };
    // Digits are about 25 units wide at this size, so 622 follows right on 600, while 200 and 400
    // stand alone.
    row("far apart", R"(<text><tspan x="200 400 600 622" y="100">1234</tspan></text>)",
        {"1 at 200,100", "2 at 400,100", "34 at 600,100"});
    row("close together", R"(<text x="200 220,250" y="100">128</text>)", {"128 at 200,100"});
    // The blank before the span uses up a place too: 1 gets 200, the blank 300, 2 gets 400, 3 gets
    // 500 + 75 = 575, and 4 gets 600. That joins 3 and 4, and 575 is rounded to 580.
    row("on the text and in its spans",
        R"(<text x="200 300 400 500 600" y="100">  1 <tspan> 2</tspan><tspan dx="75">3</tspan>4</text>)",
        {"1 at 200,100", "2 at 400,100", "34 at 580,100"});
    // The mark below the H uses up the 300 but stays with its letter. The bold digit takes two
    // units in a QString and still just one place.
    row("with marks and pairs", R"(<text x="200 300 400 500" y="100">H&#x323;&#x1D7CF;H</text>)",
        {"H\u0323 at 200,100", "\U0001D7CF at 400,100", "H at 500,100"});
    row("from the one before", R"(<text x="200" y="100" dx="0 100" dy="0 0 100">123</text>)",
        {"1 at 200,100", "2 at 320,100", "3 at 360,200"});
    row("anchored", R"(<text x="260 500" y="100" text-anchor="end">HHH</text>)",
        {"H at 240,100", "HH at 440,100"});
    row("turned", R"(<text x="300 300" y="200 175" rotate="-90">12</text>)", {"12 at 280,200"});
    row("spans", R"(<text><tspan x="200" y="100">M8</tspan><tspan x="200" y="148">x 40</tspan>
        <tspan x="200" y="300">5</tspan></text>)",
        {"M8 at 200,100", "x 40 at 200,140", "5 at 200,300"});
    row("a remark in small figures below a number",
        R"(<text><tspan x="200" y="100">5</tspan><tspan x="200" dy="24" font-size="20">HH</tspan></text>)",
        {"5 at 200,100", "HH at 200,120"});
    row("first line without a place",
        R"(<text x="260" y="100" text-anchor="end">12<tspan x="260" dy="60">3</tspan></text>
        <text x="400" y="100"><tspan>12</tspan><tspan x="400" dy="60">3</tspan></text>)",
        {"12 at 220,100", "3 at 240,160", "12 at 400,100", "3 at 400,160"});
    row("callouts of a converted page",
        R"(<text><tspan x="600" y="100">1</tspan><tspan x="580" y="140">2</tspan>
        <tspan x="604" y="120">3</tspan><tspan x="200" y="160">A</tspan></text>)",
        {"1 at 600,100", "2 at 580,140", "3 at 600,120", "A at 200,160"});
    // A step of 25 joins digits and one of 38 parts them. "5 a" and "6 7" have the same steps, but
    // two numbers with a blank between them are two callouts, while a letter may belong to the
    // number before it.
    row("callouts beside each other",
        R"(<text><tspan x="200 238" y="100">12</tspan><tspan x="276 301" y="100">34</tspan>
        <tspan x="500 525 538 576" y="100">5 aB</tspan><tspan x="700 725 738" y="100">6 7</tspan></text>)",
        {"1 at 200,100", "2 at 240,100", "34 at 280,100", "5 a at 500,100", "B at 580,100", "6 at 700,100",
         "7 at 740,100"});
    // These digits are 20 units wide, so a step of 30 leaves a gap of 10 and parts them. The wider
    // digits further up had a gap of about 5 and stayed together.
    row("callouts beside each other in narrow digits",
        R"(<text x="200 230" y="100" font-family="Liberation Serif">12</text>)",
        {"1 at 200,100", "2 at 240,100"});
    // Even steps of 24 are 0.6 of the font size, as in a monospaced font. The narrow strokes of
    // the font used instead leave gaps that mustn't part the text; the step of 72 before the
    // bracket does.
    row("in a monospaced font that is missing",
        R"(<text><tspan x="200 224 248 272" y="100">A-12</tspan></text>
        <text><tspan x="400 424 448 472" y="100">12/1</tspan></text>
        <text><tspan x="600 624 648 720 744 768" y="100">I 1(4)</tspan></text>)",
        {"A-12 at 200,100", "12/1 at 400,100", "I 1 at 600,100", "(4) at 720,100"});
    row("on other base lines", R"(<style>.balloon {dominant-baseline: central}</style>
        <g dominant-baseline="hanging"><text x="200" y="110">H</text></g>
        <text class="balloon" x="400" y="106">H<tspan font-size="30">H</tspan></text>
        <text x="600" y="110">H<tspan style="alignment-baseline:text-after-edge">H</tspan></text>)",
        {"H at 200,140", "HH at 400,120", "HH at 600,120"});
    // From right to left a text starts at its right end: it lies to the left of x, and with the
    // anchor at its end to the right.
    row("from right to left",
        R"(<g style="direction:rtl"><text x="260 500" y="100">HHH</text><text x="600 700" y="100"
        text-anchor="end">HH</text></g>)",
        {"H at 240,100", "HH at 440,100", "H at 600,100", "H at 700,100"});
    row("in vertical lines", R"(<g style="writing-mode:tb"><text x="200 400" y="100">HHH</text>
        <text x="600" y="100" textLength="200">HHH</text></g>)",
        {"H at 180,120", "HH at 380,180", "HHH at 580,300"});
    row("as long as measured", R"(<text x="200" y="100" textLength="200">HHH</text>
        <text x="700" y="100" text-anchor="end" textLength="90">H<tspan>HH</tspan></text>)",
        {"HHH at 200,100", "HHH at 620,100"});
}

void TSvgElementsTest::LettersHavePlacesOfTheirOwn()
{
    QFETCH(const QByteArray, content);
    const QByteArray svg = Svg(R"(<g id="it">)" + content + "</g>", R"(width="800" height="400")");
    QStringList texts;
    QRectF measured;
    // One text of the source may come back as several elements, one for each callout, in the order
    // of the source.
    for (const TSvgElement& element : ElementOf(svg).GetElementsByTagName("text")) {
        const TSvgTextContentElement text = {element};
        const QRectF box = text.GetCTM().mapRect(text.GetTextBounds());
        // Places are rounded to steps of 20, half the font size, so small differences in the fonts
        // don't matter: 148 becomes 140.
        const auto roughly = [](double place) { return 20 * qRound(place / 20); };
        texts += QString("%1 at %2,%3")
                     .arg(text.GetText().simplified())
                     .arg(roughly(box.left()))
                     .arg(roughly(box.bottom()));
        measured |= box;
    }
    QTEST(texts, "texts");
    QString error;
    // The painter gets the source as it was written, so the split texts together must still cover
    // the same area.
    const QRectF painted = TSvgPicture::Load(svg, error).value().ElementBox("it").value();
    QVERIFY2(IsNear(measured, painted), qPrintable(QDebug::toString(QList{measured, painted})));
}

void TSvgElementsTest::HtmlLabelsAreTexts()
{
    // The label is 300 units wide from 350 on, so its middle lies at 500, which is pixel 200. The
    // other switches show that a branch counts if its requirements are met, even an empty one, and
    // that "urn:other" is not met.
    const QByteArray svg = Svg(R"-(<g id="it"><switch><foreignObject width="100%" height="100%"
        requiredFeatures="http://www.w3.org/TR/SVG11/feature#Extensibility">
        <div xmlns="http://www.w3.org/1999/xhtml" style="display: flex; align-items: unsafe center;
        width: 300px; height: 1px; padding-top: 200px; margin-left: 350px"><div style="text-align: center">
        <div style="color: light-dark(rgb(255, 0, 0), #fff)">12<br/>max. <b>45&#160;Nm</b>, then 90°</div>
        <script>run()</script></div></div></foreignObject><text>max. 45...</text></switch></g>
        <switch><g requiredFeatures="http://www.w3.org/TR/SVG11/feature#Extensibility"/><text>No SVG</text></switch>
        <switch><foreignObject requiredExtensions="urn:other"><a/></foreignObject><text>7</text></switch>
        <g xmlns:h="http://www.w3.org/1999/xhtml"><foreignObject><h:p>M8<h:br/>x 40</h:p></foreignObject></g>)-");
    const TSvgElement label = ElementOf(svg);
    QRectF measured;
    for (const TSvgElement& text : label.GetElementsByTagName("text"))
        measured |= text.GetCTM().mapRect(TSvgTextContentElement{text}.GetTextBounds());
    QStringList texts;
    for (const TSvgElement& text : label.GetOwnerDocument().GetElementsByTagName("text"))
        texts += TSvgTextContentElement{text}.GetText();
    // The line breaks after "Nm," because the label is too narrow for the rest. The script and the
    // fallback texts must not turn up.
    QCOMPARE(texts, QStringList({"12", "max. 45\u00A0Nm,", "then 90°", "7", "M8", "x 40"}));
    QVERIFY(label.GetOwnerDocument().Save().contains("fill:rgb(255, 0, 0)"));

    QString error;
    const QRectF painted = TSvgPicture::Load(svg, error).value().ElementBox("it").value();
    QVERIFY2(IsNear(measured, painted), qPrintable(QDebug::toString(QList{measured, painted})));
    // 300 units are 150 pixels, so a label that had not been broken into lines would be wider than
    // this.
    QVERIFY((painted.center() - QPointF(200, 100)).manhattanLength() < 5 && painted.width() < 155);
}

void TSvgElementsTest::CharactersAndBoxes()
{
    const TSvgElement group = ElementOf(Svg(R"-(<g id="it" transform="scale(2)"><path d="M120 20h30v-9"/>
        <rect y="5" width="9" height="40" transform="translate(110)"/></g><text x="10" y="50">H H</text>)-"));
    // The box is in the group's own units, so its scale(2) doesn't count, but the shift of the
    // rect inside does: x from 110 to 150, y from 5 to 45.
    QCOMPARE(QRectF(group.As<TSvgLocatable>()->GetBBox()), QRectF(110, 5, 40, 40));
    const TSvgTextContentElement text = {*group.GetNextSibling()};
    // Places outside the text are cut off, so this range covers the whole of it. A range wholly
    // behind the end gives an empty box, whereas asking for a single letter there throws.
    QVERIFY(IsNear(text.As<TSvgLocatable>()->GetBBox(), text.GetCharsBounds(-4, 10)));
    // The range holds the blank and the second H, and the blank adds nothing to the box.
    QCOMPARE(text.GetCharsBounds(1, 2), QRectF(text.GetExtentOfChar(2)));
    QCOMPARE(text.GetCharsBounds(5, 2), QRectF());
    QVERIFY_THROWS_EXCEPTION(std::out_of_range, text.GetExtentOfChar(3));

    // The six numbers are a, b, c, d, e, f: 2 * 1 + 10 = 12 and 3 * 1 + 20 = 23.
    QCOMPARE(TransformBounds({1, 1, 1, 1}, {{2, 0, 0, 3, 10, 20}}), QRectF(12, 23, 2, 3));
    QCOMPARE(TransformBounds({0, 0, 2, 1}, {{0, 1, -1, 0, 0, 0}}), QRectF(-1, 0, 1, 2));
    QCOMPARE(TransformBounds({0, 0, 1, 1}, {{1, 0, 1, 1, 0, 0}}), QRectF(0, -1, 1, 2));
}

void TSvgElementsTest::ListenersComeAndGo()
{
    TSvgSvgElement root = {*ElementOf(Svg(R"(<g id="it"/>)")).GetParentNode()};
    const auto failing = std::make_shared<TEventListener>();
    const auto counting = std::make_shared<TEventListener>();
    int count = 0;
    // The listener takes itself off the list while the event is under way and then throws. Neither
    // may keep the next listener from being called.
    failing->SetOnEvent([&](const TEvent&) {
        root.RemoveEventListener("SVGZoom", failing, false);
        throw NqException("broken");
    });
    counting->SetOnEvent([&](const TEvent&) { ++count; });
    // Adding the same listener twice counts once; otherwise the count would end at 4.
    for (const auto& listener : {failing, counting, counting})
        root.AddEventListener("SVGZoom", listener, false);
    // Exactly one warning is expected, as the failing listener is gone after the first event.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("^The SVG event SVGZoom failed: broken"));
    // The second 2 changes nothing and sends no event, and neither does the shift below, so two
    // events remain.
    for (const double scale : {2, 2, 3})
        root.SetCurrentScale(scale);
    root.SetCurrentTranslate({1, 1});
    QCOMPARE(count, 2);
}

void TSvgElementsTest::ExportsOrLeavesNoFile()
{
    const QTemporaryDir folder;
    const QString source = folder.filePath("a drawing.svg");
    const QString target = folder.filePath("out/a.png");
    QSize size(3000, 1500);
    WriteTextToFile(source, "no drawing");
    QCOMPARE(ExportSvgToPngFile(source, target, size, true), 1);
    QVERIFY(!QFile::exists(target));
    WriteTextToFile(source, Svg(R"(<rect x="500" width="400" height="400" fill="red"/>)"));
    // 2.5 pixels for each of the 800 x 400 units give the 2000 x 1000 that come back in size. The
    // red begins at (500 - 100) * 2.5 = 1000, between the two pixels looked at below.
    QCOMPARE(ExportSvgToPngFile(source, target, size, true), 2.5);
    QCOMPARE(size, QSize(2000, 1000));
    QCOMPARE(QList({QImage(target).pixelColor(990, 9), QImage(target).pixelColor(1010, 9)}),
             QList<QColor>({Qt::white, Qt::red}));

    // There is no converter in the folder yet, so nothing can be started.
    QVERIFY(!ConvertSvgWithJava(source, target, 3000, folder.path()));
    const QString java = folder.filePath("NqJava/java/bin/java");
    WriteTextToFile(folder.filePath("NqJava/ov_svgconverter.jar"), "");
    // This stands in for Java. It fails unless the folder in the seventh argument holds a drawing
    // with the name in the eighth, and it writes the fifth and sixth, "png 3000", beside it under
    // the ending png.
    WriteTextToFile(java, "#!/bin/sh\ncd \"$7\" && test -s \"$8\" && printf \"$5 $6\" > \"${8%svg}png\"\n");
    QFile::setPermissions(java, QFile::ReadOwner | QFile::ExeOwner);
    QVERIFY(ConvertSvgWithJava(source, target, 3000, folder.path()));
    // Eight bytes mean that the converter's result has replaced the large picture exported before.
    QCOMPARE(GetFileSize64(target), qstrlen("png 3000"));
}

ORVANE_TEST(TSvgElementsTest)
#include "svg_elements_test.moc"
