/*
 * Drives a shown gear like a user and a parts list would: it loads small drawings made in memory,
 * adds links by key and asks which link lies at a pixel of the view. Each test starts with a fresh
 * gear of 800 × 400 pixels that has loaded the basic drawing; only the temporary folder is shared.
 * Tests with other content pass it to Drawing, which puts it behind the basic texts, and Load
 * swaps the drawing in the gear. Expected pixels follow from the view box: x is (x − 100) / 2, y
 * is y / 2, and a digit's middle lies about 7 pixels above its baseline.
 */
#include "imaging/svg_gear.h"

#include "foundation/files/file_tools.h"
#include "imaging/gear_classes.h"
#include "imaging/image_viewer.h"
#include "imaging/raster_view.h"
#include "imaging/test_drawings.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QTcpServer>
#include <QTcpSocket>

// It stands first because moc loses its way in raw strings.
class TSvgGearTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { m_gear.reset(); }
    void HotspotsLieOnTheirTexts_data();
    void HotspotsLieOnTheirTexts();
    void OfSeveralTextsTheNearestIsTheCallout_data();
    void OfSeveralTextsTheNearestIsTheCallout();
    void AMarkLooksAsOnARasterDrawing();
    void SpansAreTheCalloutsOfSomeDrawings();
    void CalloutsMayLieDeepInSpans();
    void CalloutsOfOtherProgramsAreFound_data();
    void CalloutsOfOtherProgramsAreFound();
    void ACalloutIsALineOrAWholeLabel();
    void CalloutsMayLieInPlacedBlocks();
    void CountsInDocumentUnits();
    void TheDrawingGetsEventsAndMovesTheView();
    void SurvivesWhatAClickDoes();
    void SurvivesTextsInAbsurdPlaces();
    void EndsOnEndlessDrawings_data();
    void EndsOnEndlessDrawings();
    void LoadsInTheBackgroundOnlyWhatIsStillWanted();
    void LoadsAnAddressAndRefusesWithAReason();
    void IsSavedCopiedAndPrinted();

private:
    std::unique_ptr<TNqSvgGear> m_gear;
    // Lives as long as the test object, so files stay from one test to the next and need names of
    // their own.
    QTemporaryDir m_folder;
};

namespace {

// 800 × 400 pixels, so that a pixel of it is one of the view. Two units make a pixel.
QByteArray Drawing(const QByteArray& more = {})
{
    // Holds four texts: a 7 that is not displayed, a 7 between blanks, a 7 in a span of a moved
    // group, and a 12 whose digits lie in different elements. Additions come last, so in document
    // order they follow these.
    return R"svg(<svg xmlns="http://www.w3.org/2000/svg" xmlns:svgmaker="urn:maker" width="800" height="400"
      viewBox="100 0 1600 800" font-family="DejaVu Sans" font-size="40" text-anchor="middle">
      <text x="300" y="100" display="none">7</text>
      <text id="first" x="300" y="215"> 7 </text>
      <g transform="translate(1000 400)"><text id="second" x="300" y="215"><tspan>7</tspan></text></g>
      <text id="long" x="900" y="415">1<tspan>2</tspan></text>)svg" +
           more + "</svg>";
}

// The text stands at 300, 215: (300 − 100) / 2 = 100, and the baseline 215 / 2 is about 107, with
// the digit above it.
const QPoint firstSeven(100, 100);
// The group moves the text to 1300, 615, which gives 600 and a baseline of about 307.
const QPoint secondSeven(600, 300);

bool Load(TNqImageView& gear, QByteArray bytes)
{
    // The buffer ends with this function, so a gear that loads in the background must have read
    // the bytes before LoadFromStream returns.
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    return gear.LoadFromStream(stream, "SVG");
}

QImage SharpPicture(TFlatView& view)
{
    // Painting comes first, since a view that has not painted since its last change may not have
    // asked for the picture yet. A view that does not become sharp in time gives a null image.
    view.repaint();
    return QTest::qWaitFor([&] { return view.IsSharp(); }) ? view.grab().toImage() : QImage();
}

// An edge that has moved by one pixel is none.
int CountDifferences(const QImage& first, const QImage& second)
{
    const QPoint around[] = {{0, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    int count = 0;
    // The outermost pixels are left out so that a step of one stays inside. The second image must
    // be as large as the first.
    for (int y = 1; y < first.height() - 1; ++y)
        for (int x = 1; x < first.width() - 1; ++x)
            count += std::ranges::all_of(around, [&](QPoint step) {
                // A pixel counts only if its grey differs by more than 100 from the same place and
                // from its four diagonal neighbours in the other image.
                return std::abs(qGray(first.pixel(x, y)) - qGray(second.pixel(QPoint(x, y) + step))) > 100;
            });
    return count;
}

}  // namespace

void TSvgGearTest::init()
{
    m_gear = std::make_unique<TNqSvgGear>();
    m_gear->resize(800, 400);
    m_gear->show();
    QVERIFY(QTest::qWaitForWindowExposed(m_gear.get()));
    // qCompress puts four bytes of length before the zlib data; without them the gear gets a plain
    // compressed stream. So each test begins with a compressed drawing.
    QVERIFY(Load(*m_gear, qCompress(Drawing()).sliced(4)));
}

void TSvgGearTest::HotspotsLieOnTheirTexts_data()
{
    QTest::addColumn<QRect>("stored");
    QTest::addColumn<bool>("isWide");
    QTest::newRow("none") << QRect() << false;
    QTest::newRow("in whole units") << QRect(290, 185, 20, 30) << false;
    // Thousandths of a unit: 100 to 500 across and 180 to 220 down, with the middle at 300, 200,
    // where the first 7 stands.
    QTest::newRow("wider than the text") << QRect(100'000, 180'000, 400'000, 40'000) << true;
}

void TSvgGearTest::HotspotsLieOnTheirTexts()
{
    QFETCH(const QRect, stored);
    QFETCH(const bool, isWide);
    // The second round shows that ClearLinks gives the texts free again, for the same keys must
    // find the same places.
    for (int round = 0; round < 2; ++round) {
        m_gear->ClearLinks();
        // The drawing has no 99 and shows only two sevens, so the first and the last link find no
        // text. The sevens go to links 1 and 2 in document order.
        for (const QString& key : QStringList{"99", "7", "7", "7"})
            m_gear->AddLink(MakeLink(key, stored));
        QCOMPARE(m_gear->LinkAt(firstSeven), &m_gear->GetLink(1));
        QCOMPARE(m_gear->LinkAt(secondSeven), &m_gear->GetLink(2));
        // The wide rectangle of 400 units is 200 pixels, so it reaches 100 to each side of the 7
        // and covers a point 80 away. The narrow ones do not.
        QCOMPARE(m_gear->LinkAt(secondSeven + QPoint(80, 0)) != nullptr, isWide);
        // The first point is where the 7 that is not displayed would stand: (300 − 100) / 2 = 100,
        // just above the baseline 50.
        QVERIFY(!m_gear->LinkAt({100, 42}) && !m_gear->LinkAt({0, 0}));
    }
    // Events may name the innermost element, here the span, while the callout is its text; the
    // link must be found from there too.
    const TSvgElement span = *m_gear->GetRootElement()->GetElementById("second")->GetFirstChild();
    QCOMPARE(m_gear->LinkOfTarget(span), &m_gear->GetLink(2));

    m_gear->SetZoom(5000);
    // Zoom stops at 4000, whatever is asked.
    QCOMPARE(m_gear->GetZoom(), 4000);
    m_gear->CenterLink(m_gear->GetLink(1));
    QCOMPARE(m_gear->LinkAt({400, 200}), &m_gear->GetLink(1));
}

void TSvgGearTest::OfSeveralTextsTheNearestIsTheCallout_data()
{
    QTest::addColumn<QRect>("stored");
    QTest::addColumn<bool>("isSecond");
    // The second 5 stands at 0, 0 of a group moved by 900, 600. This rectangle, in thousandths of
    // the text's own units, lies around that origin.
    QTest::newRow("over it") << QRect(-30'000, -40'000, 60'000, 50'000) << true;
    QTest::newRow("beside it") << QRect(40'000, -80'000, 60'000, 50'000) << true;
    // Here the same text is meant by its place in the whole drawing: 840 to 900 and 520 to 570 are
    // near 900, 600 and far from the other 5 at 300, 600.
    QTest::newRow("in the drawing's units") << QRect(840'000, 520'000, 60'000, 50'000) << true;
    QTest::newRow("in whole units") << QRect(-30, -40, 60, 50) << false;
    // Without a rectangle the first text in the document wins.
    QTest::newRow("none") << QRect() << false;
}

void TSvgGearTest::OfSeveralTextsTheNearestIsTheCallout()
{
    Load(*m_gear, Drawing(R"-(<text x="300" y="600">5</text>
        <g transform="translate(900 600)"><text>5</text></g>)-"));
    QFETCH(const QRect, stored);
    m_gear->AddLink(MakeLink("5", stored));
    // The fives lie at pixels 100 and 400. Exactly one of them must carry the link, so both checks
    // follow the same column.
    QTEST(m_gear->LinkAt({400, 293}) != nullptr, "isSecond");
    QTEST(m_gear->LinkAt({100, 293}) == nullptr, "isSecond");
}

void TSvgGearTest::AMarkLooksAsOnARasterDrawing()
{
    QString error;
    const TSvgPicture picture = TSvgPicture::Load(Drawing(), error).value();
    TNqGearDll raster;
    raster.resize(800, 400);
    raster.show();
    // The raster has 4000 × 2000 pixels for a document of 800 × 400, five times as many each way.
    // The box of the text is therefore scaled by 5 for its link.
    raster.SetPicture(TDrawingPicture(picture.RenderPart({0, 0, 800, 400}, {4000, 2000})));
    raster.AddLink(MakeLink("12", QTransform::fromScale(5, 5).mapRect(*picture.ElementBox("long")).toRect()));
    m_gear->AddLink(MakeLink("12", {}));
    for (const int zoom : {100, 300}) {
        const QImage unmarked = SharpPicture(*m_gear);
        for (TFlatView* view : std::initializer_list<TFlatView*>{&raster, m_gear.get()}) {
            view->SetZoom(zoom);
            view->SelectLinksByKey("12");
        }
        const QImage marked = SharpPicture(*m_gear);
        // The mark must change more than 100 pixels, or the next check would also pass if neither
        // gear drew one.
        QCOMPARE_GT(CountDifferences(marked, unmarked), 100);
        QCOMPARE_LT(CountDifferences(marked, SharpPicture(raster)), 20);
    }
}

void TSvgGearTest::SpansAreTheCalloutsOfSomeDrawings()
{
    THotSpotLinksArray links;
    m_gear->LoadLinks(links);
    // The 7 that is not displayed is no callout, and the 12 is put together from the text and its
    // span.
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), QStringList({"7", "7", "12"}));
    // Row 1 is the 7 in the moved group. Its rectangle is in thousandths of the text's own units,
    // so it holds 300, 200 and does not show the move by 1000, 400.
    QVERIFY(links.GetRect(1)->contains(300'000, 200'000));

    Load(*m_gear,
         Drawing(R"(<svgmaker:init/><text y="615"><tspan x="300">A</tspan><tspan x="700">B</tspan></text>)"));
    m_gear->LoadLinks(links);
    // With the svgmaker element in the drawing, spans count instead of whole texts: the bare 7 is
    // gone, and of the 12 only the 2 in its span is left.
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), QStringList({"7", "2", "A", "B"}));
    // B stands at 700, so it lies at pixel 300, while A at 300 lies at pixel 100 and must stay
    // without a link.
    m_gear->AddLink(MakeLink("B", *links.GetRect(3)));
    QVERIFY(m_gear->LinkAt({300, 300}) && !m_gear->LinkAt({100, 300}));
}

void TSvgGearTest::CalloutsMayLieDeepInSpans()
{
    Load(*m_gear, Drawing(R"(<text><tspan><tspan x="300" y="615"><tspan id="one">1</tspan><tspan>4</tspan>
        </tspan></tspan><tspan><tspan x="900" y="615"><tspan>5</tspan></tspan></tspan></text>
        <path id="arc" fill="none" d="M1200 640a100 100 0 0 1 200 0"/>
        <text><textPath href="#arc" startOffset="50%"><tspan>16</tspan></textPath></text>)"));
    THotSpotLinksArray links;
    m_gear->LoadLinks(links);
    // Spans that follow each other at one place join to 14, but the 5 has a place of its own and
    // stays apart, though it is in the same text.
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), QStringList({"7", "7", "12", "14", "5", "16"}));
    for (const QString& key : QStringList{"14", "5", "16"})
        m_gear->AddLink(MakeLink(key, {}));
    QCOMPARE(m_gear->LinkAt({100, 300}), &m_gear->GetLink(0));
    QCOMPARE(m_gear->LinkAt({400, 300}), &m_gear->GetLink(1));
    // The arc runs from 1200 to 1400 with its top at 1300, 540. Half its length is that top, pixel
    // 600, 270, and the digits stand just above it.
    QCOMPARE(m_gear->LinkAt({600, 263}), &m_gear->GetLink(2));
    // Halfway between 14 and 5: their hotspots must not join into one for the whole text.
    QVERIFY(!m_gear->LinkAt({250, 300}));
    // The span holds only the 1, yet it leads to the link of the whole 14.
    QCOMPARE(m_gear->LinkOfTarget(*m_gear->GetRootElement()->GetElementById("one")), &m_gear->GetLink(0));
}

void TSvgGearTest::CalloutsOfOtherProgramsAreFound_data()
{
    QTest::addColumn<QByteArray>("content");
    const auto row = [](const char* name, const char* content) {
        QTest::newRow(name) << QByteArray(content);
    };
    // The two flips cancel out: 700, 308 becomes 875, 1000 − 385 = 615, and size 32 × 1.25 = 40.
    // In each row the 31 comes to lie around pixel 400, 300 in some such way.
    row("page of a PDF", R"-(<g transform="matrix(1.25 0 0 -1.25 0 1000)"><text font-size="32"
        transform="matrix(1 0 0 -1 700 308)" text-anchor="start"><tspan x="0 19.2" y="0">31</tspan></text></g>)-");
    // The text runs upwards from 915, 625, so the middle of its digits is near 900, 600.
    row("turned page", R"-(<text text-anchor="start" transform="rotate(-90 915 625)"><tspan><tspan x="915"
        y="625"><tspan>3</tspan><tspan font-weight="700">1</tspan></tspan></tspan></text>)-");
    row("two paragraphs in a circle",
        R"-(<text><tspan><tspan x="900" y="615"><tspan>31</tspan></tspan></tspan>
        <tspan><tspan x="900" y="661"><tspan>32</tspan></tspan></tspan></text>)-");
    row("two lines in a circle",
        R"-(<text x="900" y="615" xmlns:v="urn:diagram"><v:paragraph/>31<tspan x="900"
        dy="1.2em">32</tspan></text>)-");
    row("digits in places of their own",
        R"-(<text text-anchor="start" transform="matrix(1 0 0 1 875 615)">3<tspan
        x="25" y="0">1</tspan></text>)-");
    // The end of the text is at 925, half its width right of 900, and 30pt are 40 units. Both come
    // only from the style sheet, so its rules must be read.
    row("classes", R"-(<style><![CDATA[.a, .b {text-anchor: end} .c {font: bold 30pt/1.2 Arial}]]></style>
        <g class="b"><text class="fill c" x="925" y="615">31</text></g>)-");
    // A box of 50 units in 200 × 100 is scaled by 2 and centred with 50 to spare on each side: 800
    // + 50 + (35 − 10) × 2 = 900.
    row("inner drawing", R"-(<svg x="800" y="550" width="200" height="100" viewBox="10 10 50 50"><text x="35"
        y="42" font-size="20">31</text></svg>)-");
    // 15pt are 20 units, 2em of them 40, and 100% leaves it so.
    row("relative sizes", R"-(<g font-size="15pt"><g font-size="2em"><text x="900" y="615" font-size="100%">31
        </text></g></g>)-");
    row("choice",
        R"-(<switch><foreignObject requiredExtensions="urn:editor"><i/></foreignObject><g><text x="900"
        y="615">31</text></g></switch>)-");
    row("fixed blanks", R"-(<text x="900" y="615">&#160;31&#160;</text>)-");
    row("link", R"-(<text><tspan x="900" y="615"><a href="#first"><tspan>31</tspan></a></tspan></text>)-");
}

void TSvgGearTest::CalloutsOfOtherProgramsAreFound()
{
    QFETCH(const QByteArray, content);
    QVERIFY(Load(*m_gear, Drawing(content)));
    m_gear->AddLink(MakeLink("31", {}));
    QVERIFY(m_gear->LinkAt({400, 300}));
    // A hotspot of one line ends within 30 pixels each way. The lowest point lies on the baseline
    // of the second line in the rows that have one.
    for (const QPoint& beside : {QPoint(370, 300), QPoint(430, 300), QPoint(400, 270), QPoint(400, 330)})
        QVERIFY(!m_gear->LinkAt(beside));
}

void TSvgGearTest::ACalloutIsALineOrAWholeLabel()
{
    Load(*m_gear,
         Drawing(R"-(<text><tspan x="300" y="615">31</tspan><tspan x="300" y="661">(2x)</tspan></text>
        <text><tspan x="900" y="615">32</tspan><tspan x="900" y="661">LH</tspan></text>
        <text><tspan x="1300" y="615">5 mm</tspan><tspan x="1300" y="661">gap</tspan></text>
        <text x="1300" y="215">A&#8209;8</text>)-"));
    // The 31 is one line of its label, 32LH a whole label of two lines, and A-8 is written with a
    // hyphen that does not break. The 5 is only a piece of "5 mm" and must find nothing.
    for (const QString& key : QStringList{"31", "32LH", "5", "A-8"})
        m_gear->AddLink(MakeLink(key, {}));
    QCOMPARE(m_gear->LinkAt({100, 300}), &m_gear->GetLink(0));
    QCOMPARE(m_gear->LinkAt({400, 300}), &m_gear->GetLink(1));
    QCOMPARE(m_gear->LinkAt({600, 100}), &m_gear->GetLink(3));
    // The first point is on "(2x)", which does not belong to the hotspot of the line above; the
    // second is on "5 mm".
    QVERIFY(!m_gear->LinkAt({100, 323}) && !m_gear->LinkAt({600, 300}));
}

void TSvgGearTest::CalloutsMayLieInPlacedBlocks()
{
    Load(*m_gear, Drawing(R"-(<defs><text id="note" font-size="2000">X</text>
        <symbol id="five" viewBox="0 0 20 20"><text x="10" y="15" font-size="15">5</text></symbol>
        <g id="six"><text y="15">6</text></g><g id="sixes"><use href="#six" x="200"/></g></defs>
        <use href="#five" x="280" y="580" width="40" height="40"/><use href="#six" x="700" y="600"/>
        <use href="#sixes" transform="translate(700 600)"/><use href="#first" x="800" y="400"/>
        <use href="#note" x="900" y="1500"/>)-"));
    // Places of the blocks in document order. The symbol doubles its 20 units, so 280 + 10 × 2 =
    // 300 gives pixel 100; the nested 6 adds up 700 + 200 = 900, pixel 400. Equal keys take their
    // texts in this order.
    const std::pair<QString, QPoint> callouts[] = {{"5", {100, 300}}, {"6", {300, 300}},  {"6", {400, 300}},
                                                   {"7", firstSeven}, {"7", secondSeven}, {"7", {500, 300}}};
    for (const auto& [key, place] : callouts)
        m_gear->AddLink(MakeLink(key, {}));
    for (int index = 0; index < m_gear->GetLinkCount(); ++index)
        QCOMPARE(m_gear->LinkAt(callouts[index].second), &m_gear->GetLink(index));

    QString clicked;
    connect(m_gear.get(), &TNqSvg::SvgClick, this,
            [&](const TMouseEvent& event) { clicked = event.GetTarget().GetAttribute("id"); });
    // The last block lays a letter of size 2000 over the drawing, and the click must still reach
    // the text with the id "first".
    QTest::mouseClick(m_gear.get(), Qt::LeftButton, {}, firstSeven);
    QCOMPARE(clicked, "first");
}

void TSvgGearTest::CountsInDocumentUnits()
{
    Load(*m_gear, R"(<svg xmlns="http://www.w3.org/2000/svg" width="100%" viewBox="0,0,800,600"/>)");
    // A width in percent and no height give no size, so the view box gives it, also with commas
    // between its numbers.
    QCOMPARE(QSize(m_gear->GetImageWidth(), m_gear->GetImageHeight()), QSize(800, 600));

    Load(*m_gear,
         R"(<svg xmlns="http://www.w3.org/2000/svg" width="200mm" height="200mm" viewBox="5 5 50 50"/>)");
    QCOMPARE(m_gear->GetImageWidth(), 200);
    // The square fits the height of 400, which makes 2 pixels for each of its 200 units. The 200
    // pixels left free on each side are 100 such units.
    QCOMPARE(m_gear->GetFitMetrics().margin.toPoint(), QPoint(100, 0));
    // (300 − 200) / 2 = 50 document units, given in thousandths.
    QCOMPARE(m_gear->ViewToImageX(300), 50'000);
    // 50 view box units take 400 pixels, 8 for each: (400 − 200) / 8 = 25 and 80 / 8 = 10. They
    // count from the corner of the box, without its origin 5, 5.
    QCOMPARE(m_gear->ViewToViewBox({400, 80}).toPoint(), QPoint(25, 10));
    m_gear->SetZoom(1000);
    m_gear->CenterOnViewBoxPoint({10, 20});
    // One view box unit is 4 document units, so 10, 20 comes to 40, 80 in the middle of the view.
    QCOMPARE(m_gear->ViewToDocument({400, 200}).toPoint(), QPoint(40, 80));
    m_gear->ScrollToImagePoint(60'000, 70'000);
    QCOMPARE(QPoint(m_gear->ViewToImageX(0), m_gear->ViewToImageY(0)), QPoint(60'000, 70'000));
}

void TSvgGearTest::TheDrawingGetsEventsAndMovesTheView()
{
    QStringList events;
    for (const auto signal :
         {&TNqSvg::SvgMouseOver, &TNqSvg::SvgMouseOut, &TNqSvg::SvgClick, &TNqSvg::SvgDblClick})
        connect(m_gear.get(), signal, this, [&](const TMouseEvent& event) {
            events += QString("%1 %2 %3")
                          .arg(event.GetType(), event.GetTarget().GetAttribute("id"))
                          .arg(event.detail);
        });
    // The mouse starts on the first 7, so that going to the second gives a mouseout before the
    // mouseover.
    MoveMouse(*m_gear, firstSeven);
    events.clear();
    QTest::mouseClick(m_gear.get(), Qt::LeftButton, {}, secondSeven);
    QTest::mouseDClick(m_gear.get(), Qt::LeftButton, {}, secondSeven);
    // The last number is the count of clicks: 0 for moves, 1 for a click and 2 for the second
    // click of a double one.
    QCOMPARE(events.first(3), QStringList({"mouseout first 0", "mouseover second 0", "click second 1"}));
    QCOMPARE(events.last(), "click second 2");

    TSvgSvgElement root = *m_gear->GetRootElement();
    int zooms = 0;
    connect(m_gear.get(), &TNqSvg::SvgZoom, this, [&] { ++zooms; });
    m_gear->SetZoom(200);
    QCOMPARE(root.GetCurrentScale(), 2);
    // Zooming keeps the middle in place: 400 × 2 − 400 = 400, hence a shift of −400, and likewise
    // −200.
    QCOMPARE(root.GetCurrentTranslate(), QPointF(-400, -200));
    root.SetCurrentScale(4);
    root.SetCurrentTranslate({-40, -80});
    // The corner shows 40 / 4 = 10 and 80 / 4 = 20.
    QCOMPARE(m_gear->ViewToDocument({0, 0}), QPointF(10, 20));
    // SetZoom and SetCurrentScale give one signal each, a new translation none.
    QCOMPARE(zooms, 2);
    m_gear.reset();
    root.SetCurrentScale(1);  // nobody listens any more
}

void TSvgGearTest::SurvivesWhatAClickDoes()
{
    const QString file = m_folder.filePath("clicked.svg");
    WriteTextToFile(file, Drawing());
    TNqImgViewer viewer;
    viewer.resize(800, 400);
    viewer.show();
    QStringList keys;
    const auto load = [&] {
        viewer.LoadFromFile(file);
        viewer.AddLink(MakeLink("7", {}));
    };
    load();
    connect(&viewer, &TNqImgViewer::LinkClicked, this, [&](const TGearLink* link) {
        // Loads the file anew inside the signal and replaces the links. The link is read only
        // afterwards, so it has to outlive its own replacement.
        load();
        keys += link ? link->key : QString();
    });
    QTest::mouseClick(viewer.Gear(), Qt::LeftButton, {}, firstSeven);
    // From here on even the move to the second 7 loads the drawing again, in the midst of handling
    // the mouse.
    connect(static_cast<TNqSvg*>(viewer.Gear()), &TNqSvg::SvgMouseOver, this, load);
    MoveMouse(*viewer.Gear(), secondSeven);
    QTest::mouseClick(viewer.Gear(), Qt::LeftButton, {}, secondSeven);
    // The only link 7 belongs to the first text, so the second click finds none and adds an empty
    // key.
    QCOMPARE(keys, QStringList({"7", ""}));
}

void TSvgGearTest::SurvivesTextsInAbsurdPlaces()
{
    QByteArray texts;
    for (const char* place : {"x='1e30'", "transform='scale(0)'", "transform='scale(1e300) scale(1e300)'",
                              "font-size='-5'", "letter-spacing='1e300'", "transform='skewX(90)' y='9'"})
        texts += "<text " + QByteArray(place) + ">88</text>";
    QVERIFY(Load(*m_gear, Drawing(texts)));
    THotSpotLinksArray links;
    m_gear->LoadLinks(links);
    // Links get the rectangles the gear itself found, however strange; a row without one gets an
    // empty rectangle.
    for (int row = 0; row < links.GetCount(); ++row)
        m_gear->AddLink(MakeLink(links.GetText(row), links.GetRect(row).value_or(QRect())));
    m_gear->SelectLinksByKey("88");
    m_gear->SetZoom(4000);
    for (int index = 0; index < m_gear->GetLinkCount(); ++index) {
        m_gear->CenterLink(m_gear->GetLink(index));
        MoveMouse(*m_gear, {400, 200});
        // Even at the largest zoom around such a place the picture must get finished in time.
        QVERIFY(!SharpPicture(*m_gear).isNull());
    }
}

void TSvgGearTest::EndsOnEndlessDrawings_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<bool>("isShown");
    QByteArray rules = "<style>";
    QByteArray texts;
    for (int i = 0; i < 4000; ++i) {
        // Each turn adds two rules and a text, and the second rule fits every text: 8000 rules for
        // 4000 texts are 32 million pairs to try.
        rules += ".c" + QByteArray::number(i) + " {font-size: 9px} text {font-size: 8px}";
        texts += "<text class='c" + QByteArray::number(i) + "'>8</text>";
    }
    // 80 million bytes that pack into very few, so the size of the file says nothing about the
    // drawing. It must be refused.
    QTest::newRow("elements") << QByteArray("<g/>").repeated(20'000'000) << false;
    QTest::newRow("rules for texts") << rules + "</style>" + texts << true;
}

void TSvgGearTest::EndsOnEndlessDrawings()
{
    QFETCH(QByteArray, content);
    QFETCH(bool, isShown);
    QCOMPARE(Load(*m_gear, qCompress(Drawing(content)).sliced(4)), isShown);
    THotSpotLinksArray links;
    m_gear->LoadLinks(links);
    // A refused drawing leaves no callouts, not even those of the one init had loaded.
    QCOMPARE(links.GetCount() > 0, isShown);
}

void TSvgGearTest::LoadsInTheBackgroundOnlyWhatIsStillWanted()
{
    QSignalSpy loaded(m_gear.get(), &TNqImageView::Loaded);
    m_gear->SetAsyncLoading(true);
    Load(*m_gear, Drawing());
    // Comes while the first drawing is still wanted and takes its place.
    Load(*m_gear, R"(<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"/>)");
    QVERIFY(!m_gear->IsLoaded());
    QCOMPARE(m_gear->AddLink(MakeLink("7")) + m_gear->GetLinkCount(), 0);
    RenderThreads().waitForDone();
    // The threads are done, but their result arrives only through the event loop, which this wait
    // runs.
    QVERIFY(loaded.wait());
    // Lets a late signal for the first drawing come in before the signals are counted.
    QCoreApplication::processEvents();
    QCOMPARE(loaded.size(), 1);
    QCOMPARE(m_gear->GetImageWidth(), 30);
    Load(*m_gear, Drawing());  // and the gear goes before it is there
}

void TSvgGearTest::LoadsAnAddressAndRefusesWithAReason()
{
    QTcpServer server;
    QVERIFY(server.listen(QHostAddress::LocalHost));
    const QString address = QString("http://127.0.0.1:%1/").arg(server.serverPort());
    QByteArrayList asked;
    connect(&server, &QTcpServer::newConnection, this, [&] {
        QTcpSocket* peer = server.nextPendingConnection();
        connect(peer, &QIODevice::readyRead, this, [&, peer] {
            // Peeking leaves the bytes in the socket, so the next call sees the request from its
            // start.
            if (!peer->peek(peer->bytesAvailable()).contains("\r\n\r\n"))
                return;  // the rest of the request is still on its way
            // The second word of "GET /pump.svg HTTP/1.1" is the path.
            asked += peer->readAll().split(' ').value(1);
            peer->write("HTTP/1.0 200 OK\r\n\r\n" +
                        Drawing(R"(<image width="9" height="9" href=")" + address.toUtf8() + R"(a.png"/>)"));
            // The answer names no length, so closing the connection marks its end.
            peer->disconnectFromHost();
        });
    });
    // The server answers in this same thread, so the gear has to let events through while it
    // waits.
    m_gear->LoadFromFile(address + "pump.svg");
    QVERIFY(m_gear->IsLoaded() && !SharpPicture(*m_gear).isNull());
    // Only the drawing was asked for: the picture it refers to on the same server must not be
    // fetched.
    QCOMPARE(asked, {"/pump.svg"});

    // Nine bytes less cut the drawing off within the end tag of its last text.
    QVERIFY(!Load(*m_gear, Drawing().chopped(9)));
    // A failed load leaves a reason and no root, so the drawing from before is gone too.
    QVERIFY(!m_gear->LoadError().isEmpty() && !m_gear->GetRootElement());
    m_gear->LoadFromFile(m_folder.filePath("missing.svg"));
    QVERIFY(m_gear->LoadError().contains("missing.svg"));
}

void TSvgGearTest::IsSavedCopiedAndPrinted()
{
    const QString target = m_folder.filePath("picture");
    m_gear->SaveAsImage(target, 10);
    // The name has no extension, so the format is given for reading. The sides keep their ratio of
    // 2 to 1.
    QCOMPARE(QImage(target, "bmp").size(), QSize(2000, 1000));
    m_gear->CopyToClipboard();
    QCOMPARE(QGuiApplication::clipboard()->image().size(), QSize(500, 250));

    const QString source = m_folder.filePath("printed.svgz");
    WriteTextToFile(source, qCompress(Drawing()).sliced(4));
    QSize size(3000, 3000);
    ConvertDrawingForPrint(source, target, size);
    // The size goes in as the room there is and comes back as the size used: the full width of
    // 3000 and half of it as height.
    QCOMPARE(size, QSize(3000, 1500));
    // The same target now holds a PNG in place of the bitmap saved above.
    QCOMPARE(QImage(target, "png").size(), size);
}

ORVANE_TEST(TSvgGearTest)
#include "svg_gear_test.moc"
