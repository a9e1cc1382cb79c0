/*
 * Loads small drawings with TSvgPicture, paints them and looks at single pixels or at the boxes of
 * elements. Many drawings are 8 x 8 units and are judged by their middle alone, through
 * MiddleOf(). The painting is done by child processes, which some tests kill, stop or overload to
 * see that the caller gets an empty image or a new painter. The tests share a temporary folder
 * that initTestCase() fills first, and one drawing in it that they overwrite as they need. The
 * limits for memory and time hold for the whole program, so tests that lower them put them back
 * through a scope guard.
 */
#include "pictures/svg/svg_picture.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/gzip_file.h"
#include "pictures/raster/raster.h"
#include "pictures/sample_pictures.h"
#include "pictures/svg/svg_files.h"
#include "pictures/svg/svg_style.h"
#include "support/test_runner.h"

#include <future>
#include <sys/wait.h>

namespace {

// Without a size or viewBox in the attributes the drawing has to find its size from the content.
// The prefix xlink is declared here, so the content may use it.
QByteArray Svg(const QByteArray& attributes, const QByteArray& content)
{
    return R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" )" +
           attributes + ">" + content + "</svg>";
}

QByteArray SvgWithPicture(const QString& reference)
{
    // The reference goes into the attribute as it is, so callers can put character references such
    // as &#10; into it.
    return Svg(R"(width="8" height="8")",
               R"(<image width="8" height="8" xlink:href=")" + reference.toUtf8() + R"("/>)");
}

QColor MiddleOf(const std::optional<TSvgPicture>& picture)
{
    // Nine pixels have a true middle, the fifth. A drawing that could not be loaded gives an
    // invalid colour, which equals neither red nor white, so a failure can't pass for an empty
    // picture.
    return picture ? picture->RenderPart({{}, picture->Size()}, {9, 9}).pixelColor(4, 4) : QColor();
}

// Returns when it has ended or stopped them.
void SignalChildren(int signal)
{
    // In /proc the folders that begin with a digit are the processes.
    for (const QFileInfo& process : QDir("/proc").entryInfoList({"[1-9]*"}, QDir::Dirs)) {
        const pid_t id = process.fileName().toInt();
        siginfo_t state = {};
        // WNOWAIT leaves the state of the child to be fetched again, so the code that started the
        // painter can still wait for it. Stops are asked for just when one is sent.
        const int peek = WEXITED | WNOWAIT | (signal == SIGSTOP ? WSTOPPED : 0);
        // For a process that is no child of this one waitid() fails, and no signal is sent to it.
        // The second call has no WNOHANG and so blocks; as it also waits for ends, a child that
        // had already ended doesn't hold it up.
        if (waitid(P_PID, id, &state, peek | WNOHANG) == 0 &&
            kill(id, signal) == 0)  // fails for others' children
            waitid(P_PID, id, &state, peek);
    }
}

}  // namespace

class TSvgPictureTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void FindsTheSize_data();
    void FindsTheSize();
    void PaintsAPartAndMeasuresElements();
    void TakesPackedBytesWithinReason();
    void ReadsNoFileOutsideItsFolder_data();
    void ReadsNoFileOutsideItsFolder();
    void PreparesADisplayCopy();
    void ShowsALargeScanInsideADrawing();
    void LooksAtTheDataOfPictures();
    void TurnsPhotosAsTheCameraWasHeld();
    void KeepsBlanksBetweenSpans();
    void ShowsDropShadows();
    void ColoursAreThoseOfTheirPlace();
    void LinesKeepTheirWidth();
    void PlacedPartsKeepTheirRules();
    void TextsHaveTheUsualSize();
    void TextsLookAlikeInAllUnits_data();
    void TextsLookAlikeInAllUnits();
    void UsesTheFontsOfTheDrawing();
    void ShowsWhatLiesInManyGroups();
    void TransformsAroundOrigins_data();
    void TransformsAroundOrigins();
    void OutlivesWhatEndsThePainter_data();
    void OutlivesWhatEndsThePainter();
    void OutlivesSignalsToThePainter();
    void WaitsOnlyOnceForAnEndlessDrawing();

private:
    // It has to stand before m_file, which is built from its path, as members are initialized in
    // the order of their declaration.
    QTemporaryDir m_root;
    const QString m_file = m_root.filePath("drawings/pump.svg");
    // Tests that don't look at the message pass this one.
    QString m_error;
};

void TSvgPictureTest::initTestCase()
{
    QImage red(4, 4, QImage::Format_RGB32);
    red.fill(Qt::red);
    // One picture lies above the folder of the drawing, one in a folder whose name begins alike,
    // and one properly below with a blank in its name.
    for (const char* name : {"secret.png", "drawings2/secret.png", "drawings/parts/red one.png"})
        WriteTextToFile(m_root.filePath(QString::fromLatin1(name)), Exported(red, TExportFormat::Png));
    // The name says JPEG but the content is PCX, so a reader that trusts the ending fails.
    WriteTextToFile(m_root.filePath("drawings/red.jpg"), Exported(red, TExportFormat::Pcx));
    WriteTextToFile(m_root.filePath("drawings/notes.png"), "no picture");
    // The link stands inside the folder and leads out of it. It comes last because the folder it
    // lies in is made by the files written before.
    QVERIFY(QFile::link(m_root.filePath("secret.png"), m_root.filePath("drawings/link.png")));
}

void TSvgPictureTest::FindsTheSize_data()
{
    QTest::addColumn<QByteArray>("attributes");
    QTest::addColumn<QSizeF>("size");
    // An inch has 96 pixels.
    QTest::newRow("inches") << QByteArray(R"(width="2in" height="1in")") << QSizeF(192, 96);
    // Percentages have nothing to refer to here, so the size of the view box counts, and so it
    // does in the next row, where the height is missing.
    QTest::newRow("percent") << QByteArray(R"(width="100%" height="100%" viewBox="5 5 80 60")")
                             << QSizeF(80, 60);
    QTest::newRow("only a width") << QByteArray(R"(width="40" viewBox="0 0 80 60")") << QSizeF(80, 60);
    // The rect of the content reaches to 10 + 300 and 20 + 200. The size is counted from the
    // origin and not from the corner of the rect.
    QTest::newRow("nothing") << QByteArray() << QSizeF(310, 220);
    QTest::newRow("no area") << QByteArray(R"(width="0" height="5")") << QSizeF();
    QTest::newRow("no XML") << QByteArray("<") << QSizeF();
}

void TSvgPictureTest::FindsTheSize()
{
    QFETCH(const QByteArray, attributes);
    QFETCH(const QSizeF, size);
    QString error;
    const auto picture =
        TSvgPicture::Load(Svg(attributes, R"(<rect x="10" y="20" width="300" height="200"/>)"), error);
    // A size made without arguments is invalid and so differs from those of the good rows. The
    // message must be empty exactly when there is a picture.
    QCOMPARE(picture ? picture->Size() : QSizeF(), size);
    QCOMPARE(error.isEmpty(), picture.has_value());
}

void TSvgPictureTest::PaintsAPartAndMeasuresElements()
{
    const TSvgPicture picture = TSvgPicture::Load(SampleSvg(), m_error).value();
    QCOMPARE(picture.ViewBox(), QRectF(100, 0, 400, 200));
    // The part is painted in another thread while this one asks for boxes, so both must get on
    // with the same drawing at once. The lambda holds a copy of the picture.
    auto painting = std::async(std::launch::async, [=] {
        return picture.RenderPart({10, 5, 190, 95}, {760, 380});
    });
    QCOMPARE(picture.ElementBox("plate"), QRectF(20, 10, 40, 30));
    const QRectF callout = picture.ElementBox("callout").value();
    // The digits depend on the font, so the box just has to lie between a smaller and a larger
    // one.
    QVERIFY(callout.contains(QRectF(112, 15, 15, 10)) && QRectF(109, 9, 22, 22).contains(callout));
    QVERIFY(!picture.ElementBox("missing") && !picture.ElementBox({}));

    const QImage part = painting.get();
    QCOMPARE(part.pixelColor(39, 20), Qt::white);
    // The part is enlarged 760 / 190 = 4 times. The plate begins at 20, 10, so its first pixel is
    // (20 - 10) * 4 = 40 and (10 - 5) * 4 = 20, and the one to the left is still white.
    QCOMPARE(part.pixelColor(40, 20), Qt::red);
    QCOMPARE(picture.RenderPart({0, 0, 9, 9}, {2, 2}, Qt::transparent).pixel(0, 0), 0u);
    // Too many pixels in a row or a part without area give an empty image and no exception.
    QVERIFY(picture.RenderPart({0, 0, 9, 9}, {40'000, 2}).isNull() &&
            picture.RenderPart({}, {2, 2}).isNull());
}

void TSvgPictureTest::TakesPackedBytesWithinReason()
{
    WriteTextToFile(m_file, SampleSvg());
    for (const TCompression layer : {TCompression::Gzip, TCompression::Zlib}) {
        // The file is packed in its place. The second round starts from the file the first has
        // packed and must still lead back to the bare drawing.
        CompressFile(m_file, m_file, layer);
        const QByteArray packed = TSourceFile(m_file).readAll();
        QCOMPARE(UnpackSvg(packed), SampleSvg());
        QVERIFY(TSvgPicture::Load(packed, m_error));
        // A single missing byte at the end makes the packed drawing unreadable as a whole.
        QVERIFY(!TSvgPicture::Load(packed.chopped(1), m_error));
    }
    // The limit is read in bytes and set in units of 2^20, hence the shift. The guard also works
    // when a check below leaves the test early.
    const auto restore =
        qScopeGuard([before = PictureMemoryLimit()] { SetPictureMemoryLimit(int(before >> 20)); });
    SetPictureMemoryLimit(1);
    // qCompress() puts four bytes with the length before the zlib stream, and sliced(4) takes them
    // off. The blanks unpack to exactly 1 << 20 bytes, which is already too much for a limit of 1.
    QVERIFY(!UnpackSvg(qCompress(QByteArray(1 << 20, ' ')).sliced(4)));
}

void TSvgPictureTest::ReadsNoFileOutsideItsFolder_data()
{
    QTest::addColumn<QString>("reference");
    // A reference can be shown when the file is painted directly, and it can be taken into the
    // copy for display. The copy manages more: it finds names in another case and with
    // backslashes, and it converts formats the painter doesn't show.
    QTest::addColumn<bool>("isShown");
    QTest::addColumn<bool>("isTakenIn");
    QTest::newRow("below") << "parts/red%20one.png" << true << true;
    QTest::newRow("other case and slashes") << "Parts\\RED ONE.PNG" << false << true;
    QTest::newRow("another format than its name") << "red.jpg" << false << true;
    QTest::newRow("no picture") << "notes.png" << false << false;
    QTest::newRow("above") << "../secret.png" << false << false;
    QTest::newRow("above, encoded") << "%2e%2e/secret.png" << false << false;
    // What looks like a query behind the question mark would lead out of the folder if it were
    // read as a path.
    QTest::newRow("above, behind a question mark") << ".?../../../secret.png" << false << false;
    QTest::newRow("folder that begins alike") << "../drawings2/secret.png" << false << false;
    QTest::newRow("absolute") << m_root.filePath("secret.png") << false << false;
    QTest::newRow("address") << "file://" + m_root.filePath("secret.png") << false << false;
    QTest::newRow("link") << "link.png" << false << false;
}

void TSvgPictureTest::ReadsNoFileOutsideItsFolder()
{
    QFETCH(const QString, reference);
    QFETCH(const bool, isShown);
    QFETCH(const bool, isTakenIn);
    WriteTextToFile(m_file, SvgWithPicture(reference));
    // White is the background and means that the picture was not painted.
    QCOMPARE(MiddleOf(TSvgPicture::LoadFromFile(m_file, m_error)), isShown ? Qt::red : Qt::white);
    // Bytes alone have no folder, so no reference to a file can be followed, not even a good one.
    QCOMPARE(MiddleOf(TSvgPicture::Load(SvgWithPicture(reference), m_error)), Qt::white);

    const QByteArray copy = TSourceFile(PrepareSvgForDisplay(m_file).value()).readAll();
    QCOMPARE(UnpackSvg(copy)->contains("data:"), isTakenIn);
    // The copy is loaded from its bytes, so it can show red just because the picture itself lies
    // in it.
    QCOMPARE(MiddleOf(TSvgPicture::Load(copy, m_error)), isTakenIn ? Qt::red : Qt::white);
}

void TSvgPictureTest::PreparesADisplayCopy()
{
    // In ISO-8859-1 the byte E4 is an "ä". The copy has to come out in UTF-8, and the attributes
    // with scripts stay but lose their content.
    WriteTextToFile(m_file, R"(<?xml version="1.0" encoding="ISO-8859-1"?>)" +
                                Svg("onload='a()'", "<g><text onclick='b()'>Geh\xE4use</text></g>"));
    const QString copy = PrepareSvgForDisplay(m_file).value();
    QVERIFY(copy != m_file && copy.endsWith(".svg"));
    // The copy is packed with zlib, and m_file is merely the place it is unpacked to.
    QVERIFY(DecompressZlibFile(copy, m_file));
    QVERIFY(TSourceFile(m_file).readAll().contains(R"(onload=""><g><text onclick="">Gehäuse<)"));

    // This drawing is a zlib stream already and is given back under its own name, without a copy.
    WriteTextToFile(m_file, qCompress(SampleSvg()).sliced(4));
    QCOMPARE(PrepareSvgForDisplay(m_file), m_file);

    QStringList messages;
    WriteTextToFile(m_file, SampleSvg().chopped(3));
    // Both calls must fail for the messages below to come in this order, since the second runs
    // only after the first gave nothing.
    QVERIFY(!PrepareSvgForDisplay(m_file, &messages) && !PrepareSvgForDisplay("missing.svg", &messages));
    QCOMPARE(messages, QStringList({"!!Fehler in Datei: " + m_file, "!!Fehler in Datei: missing.svg"}));
}

void TSvgPictureTest::ShowsALargeScanInsideADrawing()
{
    // Bytes after the end of a PNG don't change the picture. As base64 the 8,000,000 zeros become
    // about 10.7 million characters in one attribute, which an XML reader with a limit on lengths
    // would refuse.
    const QByteArray png = TSourceFile(m_root.filePath("secret.png")).readAll() + QByteArray(8'000'000, 0);
    const QString address = "data:image/png;base64," + QString::fromLatin1(png.toBase64());
    QCOMPARE(MiddleOf(TSvgPicture::Load(SvgWithPicture(address), m_error)), Qt::red);
}

void TSvgPictureTest::LooksAtTheDataOfPictures()
{
    const QByteArray png = TSourceFile(m_root.filePath("secret.png")).readAll().toBase64();
    // The bytes are a PNG each time, whatever the type says and even if there is none. The line
    // break in front of them must not disturb either.
    for (const QString& type : QStringList{"image/jpg", "image/jpeg", "img/png;charset=utf-8", ""}) {
        const QString address = "data:" + type + ";base64,&#10;" + QString::fromLatin1(png);
        QCOMPARE(MiddleOf(TSvgPicture::Load(SvgWithPicture(address), m_error)), Qt::red);
    }
}

void TSvgPictureTest::KeepsBlanksBetweenSpans()
{
    const auto width = [this](const QByteArray& text) {
        const QByteArray xml =
            Svg(R"(width="200" height="40")", R"(<text id="it" x="5" y="30">)" + text + "</text>");
        return TSvgPicture::Load(xml, m_error).value().ElementBox("it").value().width();
    };
    // Blanks and line breaks at both ends vanish, and those between the spans shrink to one. A
    // lost blank would make the text narrower by several units, so a tolerance of 1 finds it.
    QVERIFY(std::abs(width("\n 1 <tspan>1/2</tspan>\n  <tspan>40 </tspan>\n") - width("1 1/2 40")) < 1);
}

void TSvgPictureTest::TurnsPhotosAsTheCameraWasHeld()
{
    QString data = QString::fromLatin1(PhotoOnItsSide().toBase64());
    // Breaks the base64 after every 76 characters. Each break is itself five characters long, so
    // the next one is due 76 + 5 = 81 further on.
    for (qsizetype line = 76; line < data.size(); line += 81)
        data.insert(line, "&#10;");
    const QByteArray xml = Svg(R"(width="32" height="64")",
                               R"(<image xlink:href="data:image/jpeg;base64,)" + data.toLatin1() + R"("/>)");
    const QImage shown = TSvgPicture::Load(xml, m_error).value().RenderPart({0, 0, 32, 64}, {32, 64});
    // Upright the photo is blue at the top and red at the bottom. JPEG doesn't keep colours
    // exactly, so it's enough that they are strong.
    QVERIFY(shown.pixelColor(16, 8).blue() > 200 && shown.pixelColor(16, 56).red() > 200);
}

void TSvgPictureTest::ShowsDropShadows()
{
    // The filter covers an area from 10% before the rect, -0.4, and twice as wide as the rect, so
    // up to 7.6. With the usual 120% it would end at 4.4 and cut off the shadow, which lies
    // between 4 and 8.
    const QByteArray xml = Svg(R"(width="8" height="8")", R"-(<filter id="f" width="2">
        <feDropShadow dx="4" dy="0" stdDeviation="0" style="flood-color:blue"/></filter>
        <rect width="4" height="8" fill="red" filter="url(#f)"/>)-");
    const QImage image = TSvgPicture::Load(xml, m_error).value().RenderPart({0, 0, 8, 8}, {8, 8});
    QCOMPARE(QList({image.pixelColor(2, 4), image.pixelColor(6, 4)}), QList<QColor>({Qt::red, Qt::blue}));
}

void TSvgPictureTest::ColoursAreThoseOfTheirPlace()
{
    // --face refers to a property that is set after it. --a and --b name each other twice, so
    // replacing them blindly would double the text at each step; they count as not set, and the
    // fallbacks lead to yellow.
    const QByteArray xml = Svg(R"(width="9" height="1" style="--named:blue")", R"-(<style>
        :root {--face: var(--paint); --paint: red; --a: var(--b) var(--b); --b: var(--a) var(--a)}
        rect {width: 1px; height: 1px; fill: var(--face)} .new {--face: lime} .new.off {fill: gray}
        .day {fill: light-dark(var(--none, rgb(0, 0, 255)), var(--paint))}</style>
        <rect/><g class="new"><rect x="1"/><rect x="2" class="new off"/></g>
        <rect x="3" style="fill:var(--named)"/><g fill="var(--a, var(--none, rgb(255, 255, 0)))">
        <path d="M4 0h1v1h-1z"/></g><g style="--face:aqua"><rect x="5"/><rect x="6" style="--face:red"/></g>
        <rect x="7" class="day"/><rect x="8" style="fill:light-dark( lime , red)"/>)-");
    const QImage image = TSvgPicture::Load(xml, m_error).value().RenderPart({0, 0, 9, 1}, {9, 1});
    QList<QColor> colours;
    for (int x = 0; x < image.width(); ++x)
        colours += image.pixelColor(x, 0);
    // One rect for each pixel, in the order of x. An element's own value goes before that of its
    // group, and light-dark() gives its first colour. Qt::green is the lime of style sheets.
    const QList<QColor> expected = {Qt::red,  Qt::green, QColor("gray"), Qt::blue, Qt::yellow,
                                    Qt::cyan, Qt::red,   Qt::blue,       Qt::green};
    QCOMPARE(colours, expected);
    // Here the variable stands in an attribute and its value in a rule for the root, two levels
    // above the rect.
    const QByteArray attribute = R"-(<g fill="var(--x)"><rect width="8" height="8"/></g>)-";
    QCOMPARE(MiddleOf(TSvgPicture::Load(
                 Svg(R"(width="8" height="8")", "<style>svg {--x: red}</style>" + attribute), m_error)),
             Qt::red);
}

void TSvgPictureTest::LinesKeepTheirWidth()
{
    // Each piece brings a horizontal line to y = 20 by another way: scaled groups, parts used at
    // two sizes, a use within a use, an inner drawing and a marker. The width of 9 in the defs
    // must not count, as a used part inherits from the place of its use.
    const QByteArray content =
        R"-(<style>.thin, #line, #sign path {vector-effect: non-scaling-stroke}</style><defs stroke-width="9">
        <path id="line" d="M0 0h1"/>
        <symbol id="sign" viewBox="0 0 1 1"><path d="M0 .5h1"/></symbol>
        <g id="nested"><use xlink:href="#line" transform="scale(10)"/></g>
        <marker id="end" viewBox="0 0 8 8" refY="4" markerWidth="1" markerHeight="1">
            <path d="M0 4h8" class="thin" stroke-width="4"/></marker></defs>
        <g transform="scale(100)"><path d="M0 .2h.2" vector-effect="non-scaling-stroke"/></g>
        <g transform="scale(.01)"><path d="M2000 2000h2000" class="thin" stroke-dasharray="10"/></g>
        <use xlink:href="#line" transform="translate(40 20) scale(20)"/>
        <use xlink:href="#line" transform="translate(60 20) scale(10)"/>
        <use xlink:href="#sign" x="80" y="10" width="20" height="20"/>
        <use xlink:href="#sign" x="100" y="15" width="10" height="10"/>
        <use xlink:href="#nested" transform="translate(120 20) scale(2)"/>
        <svg x="140" y="10" width="20" height="20" viewBox="0 0 1 1"><path d="M0 .5h1" class="thin"/></svg>
        <path d="M160 20h1" style="stroke:none;stroke-width:10;marker-start:url(#end)"/>)-";
    // The picture is painted at its own size, so a stroke of 4 must be 4 pixels high at both
    // scales. One that grew with the view box would have 8 at the scale of 2.
    const auto check = [&](const QByteArray& size, int scale) {
        const QByteArray xml = Svg(size + R"( viewBox="0 0 400 40" stroke="red" stroke-width="4")", content);
        const QImage image = TSvgPicture::Load(xml, m_error)
                                 .value()
                                 .RenderPart({0, 0, 400. * scale, 40. * scale}, {400 * scale, 40 * scale});
        for (const int column : {5, 22, 45, 65, 85, 105, 125, 145, 165}) {
            QList<int> rows;
            for (int y = 0; y < image.height(); ++y)
                if (image.pixelColor(column * scale, y) == Qt::red)
                    rows += y - 20 * scale;
            // The column is compared too, so that a failure tells which piece was wrong.
            QCOMPARE(std::pair(column, rows), std::pair(column, QList({-2, -1, 0, 1})));
        }
        // The dashed line runs from 20 to 40. Its dashes keep their length of 10 pixels, so x = 35
        // falls into a gap at both scales.
        QCOMPARE(image.pixelColor(35 * scale, 20 * scale), Qt::white);
    };
    check(R"(width="800" height="80")", 2);
    check("", 1);
}

void TSvgPictureTest::PlacedPartsKeepTheirRules()
{
    // Rules match a part where it is defined, not where it is used. So the blue of "#user rect"
    // reaches none of them, while the rule that needs #parts, #b and a neighbour still holds for
    // the copies.
    const QByteArray xml = Svg(R"(width="80" height="8")", R"-(<style>rect {vector-effect: non-scaling-stroke}
        #user rect {fill: blue} #a, #parts > #b + .c > rect, #d > rect {fill: red}
        </style><defs id="parts"><rect id="a" width="4" height="4"/>
        <g id="b" fill="red"><rect width="4" height="4"/></g>
        <g id="c" class="c"><rect width="4" height="4"/></g>
        <symbol id="d" viewBox="0 0 4 4"><rect width="4" height="4"/></symbol></defs>
        <g id="user"><use xlink:href="#a"/><use xlink:href="#a" transform="translate(10) scale(2)"/>
        <use xlink:href="#b" x="20"/><use xlink:href="#b" transform="translate(30) scale(2)"/>
        <use xlink:href="#c" x="40"/><use xlink:href="#c" transform="translate(50) scale(2)"/>
        <use xlink:href="#d" x="60" width="4" height="4"/><use xlink:href="#d" x="70" width="8" height="8"/>
        </g>)-");
    const QImage image = TSvgPicture::Load(xml, m_error).value().RenderPart({0, 0, 80, 8}, {80, 8});
    // Four parts are each used twice, small and at double size, one every 10 units. The pixel at
    // 2, 2 of each lies in both sizes.
    for (int x = 2; x < image.width(); x += 10)
        QCOMPARE(std::pair(x, image.pixelColor(x, 2)), std::pair(x, QColor(Qt::red)));
}

void TSvgPictureTest::TextsHaveTheUsualSize()
{
    const auto boxWith = [&](const QByteArray& attributes) {
        const QByteArray xml = Svg(attributes, R"(<text id="t" y="50">12</text>)");
        return TSvgPicture::Load(xml, m_error).value().ElementBox("t").value();
    };
    // A text without a size has 16 units, and a size without a unit is one in px.
    QCOMPARE(boxWith(""), boxWith(R"(font-size="16")"));
    QCOMPARE(boxWith(R"(font-size="30")"), boxWith(R"(style="font-size:30px")"));
    QVERIFY(boxWith("").height() < boxWith(R"(font-size="30")").height());
}

void TSvgPictureTest::TextsLookAlikeInAllUnits_data()
{
    // How many units of the drawing make one pixel of its size. It ranges from very small to very
    // large numbers, where rounding in a font engine would show.
    QTest::addColumn<double>("pixel");
    QTest::newRow("metres") << 0.000'25;
    QTest::newRow("inches") << 0.01;
    QTest::newRow("hundredths of a millimetre") << 25.;
    QTest::newRow("nanometres") << 250'000.;
}

// No font has the letter U+10FFFD.
void TSvgPictureTest::TextsLookAlikeInAllUnits()
{
    QFETCH(const double, pixel);
    // Lengths in angle brackets are multiplied with the unit before parsing. Percentages and
    // angles stay as they are, for they don't depend on it.
    const QString content =
        R"-(<text x="50%" y="<30>" text-anchor="middle">13 &#x10FFFD;<tspan dx="<5>" dy="<20>"
        font-size="75%">B</tspan><tspan font-size="<18>" letter-spacing="<4>" baseline-shift="<10>">15</tspan></text>
        <text transform="rotate(9)" stroke="red" stroke-dasharray="<3> <2>"><tspan x="<30>" y="<80>">8</tspan></text>)-";
    const auto paint = [&](double unit, int zoom) {
        // Just digits may stand between the brackets, so the tags of the SVG are left alone.
        static const QRegularExpression length("<(\\d+)>");
        const auto scaled = [&](const QString& text) {
            return ReplaceMatches(text, length,
                                  [&](const QRegularExpressionMatch& match) {
                                      return QString::number(match.captured(1).toInt() * unit, 'g', 9);
                                  })
                .toUtf8();
        };
        const QByteArray xml =
            Svg(R"(width="200" height="100" )" +
                    scaled(R"(viewBox="0 0 <200> <100>" font-size="<20>" stroke-width="<1>")"),
                scaled(content));
        return TSvgPicture::Load(xml, m_error).value().RenderPart({0, 0, 200, 100}, {2 * zoom, zoom});
    };
    for (const int zoom : {50, 400}) {
        const QImage image = paint(pixel, zoom);
        // Here 0.4 units make a pixel, so a font of 20 becomes 8 units. With either unit the
        // picture should look the same.
        const QImage usual = paint(0.4, zoom);
        int differences = 0;
        for (int y = 0; y < zoom; ++y)
            for (int x = 0; x < 2 * zoom; ++x)
                differences += std::abs(qGray(image.pixel(x, y)) - qGray(usual.pixel(x, y))) > 60;
        QCOMPARE_LT(differences, 20);
    }
}

void TSvgPictureTest::UsesTheFontsOfTheDrawing()
{
    // A font in the format WOFF, whose full stop is a square that fills the line.
    const QByteArray font =
        "d09GRgABAAAAAAGUAAgAAAAAAYQAAQAAAAAAAAAAAAAAAAAAAAAAAAAAAABjbWFwAAABPAAAACkAAAA0AAwAgWdseWYAAAFw"
        "AAAAFgAAABZDJkFYaGVhZAAAAMwAAAA2AAAANl8mPRhoaGVhAAABBAAAABYAAAAkACEAEmhtdHgAAAE0AAAABgAAAAYAEAAA"
        "bG9jYQAAAWgAAAAGAAAABgALAABtYXhwAAABHAAAABYAAAAgAAQABnBvc3QAAAGIAAAADAAAACAAAwAAAAEAAAABAAAeGEKc"
        "Xw889QADABAAAAAAAAAAAAAAAAAAAAAAAAAAAAAQABAAAAADAAIAAAAAAAB4nGNgZGBgEGBgQCIZGVABIwAFCQA0AAB4nGNg"
        "ZGBgYGJgYQDRIBYaAAABEgALAAAAEAAAAAAAAHicY2BgYGJgYGAGYhEgyQimWRgUgDQLEIL4ev//Q8j/l8F8BgBRCAaKAAAA"
        "AAAAAAALAAAAAQAAAAAAEAAQAAMAADE1MxUQEBAAAAB4nGNgZsALAAB9AAQ=";
    const QByteArray rule = "<style>@font-face{font-family:'DejaVu Sans';src:url(data:font/woff;base64," +
                            font + ") format('woff')}</style>";
    const QByteArray text = R"(<text y="8" font-size="8" font-family="DejaVu Sans">.</text>)";
    const auto colourWith = [&](const QByteArray& style) {
        return MiddleOf(TSvgPicture::Load(Svg(R"(width="8" height="8")", style + text), m_error));
    };
    // The usual full stop is small and lies at the lower edge, so the middle is white. The order
    // matters: the last call shows that the font of one drawing doesn't stay for the next,
    // although both use the same name.
    QCOMPARE(colourWith({}), Qt::white);
    QCOMPARE(colourWith(rule), Qt::black);
    QCOMPARE(colourWith({}), Qt::white);
}

void TSvgPictureTest::ShowsWhatLiesInManyGroups()
{
    // The depth is the point here: readers and painters that call themselves for each level may
    // give up long before 500.
    const QByteArray xml = Svg(R"(width="8" height="8")", QByteArray("<g>").repeated(500) +
                                                              R"(<rect width="8" height="8" fill="red"/>)" +
                                                              QByteArray("</g>").repeated(500));
    QCOMPARE(MiddleOf(TSvgPicture::Load(xml, m_error)), Qt::red);
}

void TSvgPictureTest::TransformsAroundOrigins_data()
{
    QTest::addColumn<QByteArray>("group");
    QTest::addColumn<QByteArray>("plate");
    QTest::addColumn<QRectF>("box");
    const auto row = [](const char* name, const char* group, const char* plate, const QRectF& box) {
        QTest::newRow(name) << QByteArray(group) << QByteArray(plate) << box;
    };
    const char* turned =
        R"-(transform="rotate(90)" style="transform-box:fill-box; transform-origin:center")-";
    // The plate covers 20 to 60 and 20 to 40, so 40, 30 is its middle. A quarter turn swaps its
    // sides around this point: 40 - 10 = 30 and 30 - 20 = 10.
    row("place", "", R"-(transform="rotate(90)" transform-origin="40 30")-", {30, 10, 20, 40});
    // Without a transform-box the shares are those of the drawing: half of 200 and the whole of
    // 100. Around 100, 100 the left edge becomes 100 - (40 - 100) = 160.
    row("share of the drawing", "", R"-(transform="rotate(90)" style="transform-origin:50% bottom")-",
        {160, 20, 20, 40});
    row("middle of the element", R"-(transform="translate(9)")-", turned, {39, 10, 20, 40});
    // The origin of a fill-box is its upper left corner unless told otherwise, so the plate turns
    // around 20, 20.
    row("style sheet", "", R"(class="turned")", {0, 20, 20, 40});
    // The group's box is that of the plate after its own turn, 30, 10 with 20 x 40. Around that
    // corner the group turns to x = 30 - 40 = -10.
    row("turned parts", R"-(class="turned")-", turned, {-10, 10, 40, 20});
    // An origin that can't be read is dropped and the turn goes around 0, 0, which gives x = -40.
    row("not understood", "", R"-(transform="rotate(90)" transform-origin="calc(1px + 1px)")-",
        {-40, 20, 20, 40});
}

void TSvgPictureTest::TransformsAroundOrigins()
{
    QFETCH(const QByteArray, group);
    QFETCH(const QByteArray, plate);
    const QByteArray xml =
        Svg(R"(width="200" height="100")",
            "<style>.turned {transform: rotate(90deg); transform-box: fill-box}</style><g " + group +
                R"(><rect id="plate" x="20" y="20" width="40" height="20" )" + plate + "/></g>");
    QTEST(TSvgPicture::Load(xml, m_error).value().ElementBox("plate").value(), "box");
}

void TSvgPictureTest::OutlivesWhatEndsThePainter_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::newRow("measures that overflow")
        << QByteArray(R"(<text font-family="DejaVu Sans" font-size="2e9">1<tspan>2</tspan></text>)");
    // The lines are over 50 million units long in all, and with dashes of 1 that means more than
    // 25 million pieces to hold in memory.
    QTest::newRow("dashes without number")
        << QByteArray(R"(<path d="M0 0L8e6 8e6L0 9L8e6 7e6L0 5L7e6 8e6" stroke="red")"
                      R"( stroke-dasharray="1"/>)");
}

void TSvgPictureTest::OutlivesWhatEndsThePainter()
{
    QFETCH(const QByteArray, content);
    const auto restore =
        qScopeGuard([before = PictureMemoryLimit()] { SetPictureMemoryLimit(int(before >> 20)); });
    SetPictureMemoryLimit(64);
    const QByteArray xml = Svg(R"(width="8" height="8")", R"(<rect id="b" width="2" height="3"/>)" + content);
    const TSvgPicture picture = TSvgPicture::Load(xml, m_error).value();
    // The painter gives up on this drawing, but the caller just gets an empty image. The box of
    // the plain rect can still be found afterwards.
    QVERIFY(picture.RenderPart({0, 0, 8, 8}, {8, 8}).isNull());
    QCOMPARE(picture.ElementBox("b"), QRectF(0, 0, 2, 3));
}

void TSvgPictureTest::OutlivesSignalsToThePainter()
{
    const QByteArray xml = Svg(R"(width="8" height="8")", R"(<rect width="8" height="8" fill="red"/>)");
    const TSvgPicture picture = TSvgPicture::Load(xml, m_error).value();
    QCOMPARE(MiddleOf(TSvgPicture::Load(xml, m_error)), Qt::red);  // leaves a spare one
    // This ends the painter of the picture and the spare one. The drawing loaded before must still
    // be shown, and so must one loaded anew.
    SignalChildren(SIGKILL);
    QCOMPARE(MiddleOf(picture), Qt::red);
    QCOMPARE(MiddleOf(TSvgPicture::Load(xml, m_error)), Qt::red);

    // The stopped painters would never answer again and would be in the way of later tests, so
    // they are killed once the usual time limit is back.
    const auto restore = qScopeGuard([before = PictureTimeLimit()] {
        SetPictureTimeLimit(before);
        SignalChildren(SIGKILL);
    });
    SetPictureTimeLimit(std::chrono::milliseconds(100));
    SignalChildren(SIGSTOP);
    // A stopped process doesn't end, so only the time limit brings the call back.
    QVERIFY(picture.RenderPart({0, 0, 8, 8}, {8, 8}).isNull());
}

void TSvgPictureTest::WaitsOnlyOnceForAnEndlessDrawing()
{
    const QByteArray noise =
        R"(<filter id="f"><feTurbulence baseFrequency="0.1" numOctaves="9"/></filter>)" +
        QByteArray(R"svg(<rect width="8" height="8" filter="url(#f)"/>)svg").repeated(2000);
    // The drawing is loaded before the limit is lowered, so the 300 milliseconds hold for the
    // painting alone.
    const TSvgPicture picture = TSvgPicture::Load(Svg(R"(width="8" height="8")", noise), m_error).value();
    const auto restore = qScopeGuard([before = PictureTimeLimit()] { SetPictureTimeLimit(before); });
    SetPictureTimeLimit(std::chrono::milliseconds(300));
    // If each call waited for its 300 milliseconds, the loop would take five minutes. So the
    // picture has to remember that the first attempt ran out of time.
    for (int call = 0; call < 1000; ++call)
        QVERIFY(picture.RenderPart({0, 0, 8, 8}, {300, 300}).isNull());
}

ORVANE_TEST(TSvgPictureTest)
#include "svg_picture_test.moc"
