/*
 * Prints small layouts into a document in memory and checks the objects that land on its pages. A
 * test adds pages and objects to the section of a TTestPrintRun, supplies drawings and variables
 * through run.data, calls Print and then reads the written texts, boxes and pictures by page
 * number, counted from 1. Print also returns the texts of the pages joined by "|", which shows the
 * order of pages and the messages printed in place of pictures. Pictures are made on the spot, and
 * their black quarter reveals how they were cropped and turned.
 */
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "layouts/test_layout.h"
#include "pictures/drawing_picture.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QPainter>

// The tests share one folder, and a file made under a name already used there replaces the earlier
// one, as happens with "placed.png" from row to row.
class TLayoutObjectsTest : public QObject
{
    Q_OBJECT

private slots:
    void WritesTextWithFrameAndMargins();
    void AlignsLinesOfTurnedTexts_data();
    void AlignsLinesOfTurnedTexts();
    void WritesLeaders();
    void MeasuresTextsAndGetsTheirPictures();
    void PlacesPictures_data();
    void PlacesPictures();
    void CropsTurnsAndRendersIntoTemporaryFiles();
    void ChoosesPaperByDrawing();
    void TellsOfPicturesThatCannotBePrinted();
    void ModelsArePrintedAsTheirPlayersShowThem();
    void FindsAndCopiesStaticPictures();

private:
    // White, with a black upper left quarter
    QString MakePicture(const QString& name, QSize size, int dpi = 254)
    {
        // At the default 254 dpi a pixel is a tenth of a millimetre, which is the unit of the
        // layouts, so 40 by 20 pixels also measure 40 by 20 on the page.
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::white);
        // The painter is a temporary and ends with this statement, so the image is free again
        // before it is saved.
        QPainter(&image).fillRect(QRect({0, 0}, size / 2), Qt::black);
        image.setDotsPerMeterX(DpiToDotsPerMetre(dpi));
        image.setDotsPerMeterY(DpiToDotsPerMetre(dpi));
        image.save(m_folder.filePath(name));
        return m_folder.filePath(name);
    }

    QString MakeFile(const QString& name, QByteArrayView bytes)
    {
        // The bytes are written whatever the ending of the name says, which is how the tests get
        // broken pictures.
        WriteTextToFile(m_folder.filePath(name), bytes);
        return m_folder.filePath(name);
    }

    // Deleted together with its files when the test object is destroyed.
    QTemporaryDir m_folder;
};

void TLayoutObjectsTest::WritesTextWithFrameAndMargins()
{
    TTestPrintRun run;
    TTestText& text = AddText(run.section.Add<TPrintPage>(), "Title", {100, 400, 800, 100});
    // The negative size is expected to arrive as 12 in the written format.
    text.Font.Font = {.color = "clRed", .name = "dejavu sans", .size = -12, .style = TConfigFont::Italic};
    text.Align.SetMargins({10, 5, 20, 0});
    text.BackColor.Transparent = false;
    text.BackColor.Color = 0xFF0000;
    text.Frame.Frame.SetKind(TPrintFrameKind::UserDefined);
    text.Frame.Frame.sides[TPrintFrame::Bottom] = {true, 3};
    run.Print();

    const TVPEWideStringTextObject written = run.TextsOn(1).at(0);
    // The margins are left, top, right and bottom: 100 + 10, 400 + 5, 800 - 10 - 20 and 100 - 5 -
    // 0.
    QCOMPARE(written.rect, QRect(110, 405, 770, 95));
    QCOMPARE(written.format.font.name, "dejavu sans");
    QCOMPARE(written.format.font.size, 12);
    QVERIFY(written.format.font.italic && !written.format.font.underline && written.format.wordWrap);
    QCOMPARE(written.format.color, qRgb(255, 0, 0));
    const std::vector<TVPEBoxObject> boxes = run.ObjectsOn<TVPEBoxObject>(1);
    QCOMPARE(boxes.size(), 2u);
    // The background comes before the frame line. 0xFF0000 has its blue part in the highest byte,
    // so the box is blue.
    QCOMPARE(boxes[0].fillColor, qRgb(0, 0, 255));
    // The line of width 3 is centred on the lower edge at 500 and therefore starts at 499. It
    // reaches beyond both ends of the area, which makes it 800 + 3 long.
    QCOMPARE(boxes[1].rect, QRect(99, 499, 803, 3));
}

void TLayoutObjectsTest::AlignsLinesOfTurnedTexts_data()
{
    QTest::addColumn<int>("quarters");
    QTest::addColumn<TMixedStringAlign>("lines");  // of a text at the bottom left

    // The corner stays fixed on the page while the reading direction turns. An unturned line
    // starts at the left; at 90 it runs downwards and ends at the bottom; at 180 it ends at the
    // left; at 270 it runs upwards and starts at the bottom.
    QTest::newRow("0") << 0 << TMixedStringAlign::Start;
    QTest::newRow("90") << 1 << TMixedStringAlign::End;
    QTest::newRow("180") << 2 << TMixedStringAlign::End;
    QTest::newRow("270") << 3 << TMixedStringAlign::Start;
}

void TLayoutObjectsTest::AlignsLinesOfTurnedTexts()
{
    QFETCH(int, quarters);
    TTestPrintRun run;
    TTestText& text = AddText(run.section.Add<TPrintPage>(), "A");
    text.Align.SetAlign(TPrintAlignment::BottomLeft);
    text.Option.Value = quarters;
    run.Print();
    QTEST(run.TextsOn(1).at(0).format.lineAlign, "lines");
    // The layout counts quarter turns and the document tenths of a degree, so 3 becomes 2700. The
    // rotation of the document itself must be back at 0, or later objects would be turned too.
    QCOMPARE(run.TextsOn(1).at(0).format.rotation, quarters * 900);
    QCOMPARE(run.document.GetRotation(), 0);
}

void TLayoutObjectsTest::WritesLeaders()
{
    TTestPrintRun run;
    TTestText& text = AddText(run.section.Add<TPrintPage>(), {}, {1010, 0, 500, 100});
    text.Placement.Value = 80;  // four characters are 320 wide in any font
    text.FillChar.Active = true;
    text.FillChar.Space = 50;
    // Prints the same run anew for each case and collects where the dots stand. A dot is a text
    // object of its own, and its centre is taken to lie 50 to the right of its left edge.
    const auto leaders = [&](const QString& content, TPrintAlignment align) {
        text.Name.Value = content;
        text.Align.SetAlign(align);
        run.Print();
        QList<int> centres;
        for (const TVPEWideStringTextObject& written : run.TextsOn(1))
            if (written.text == ".")
                centres << written.rect.left() + 50;
        return centres;
    };
    // The dots stand at multiples of the spacing of 50, counted on the page and not from the start
    // of the area at 1010. Leaders of texts that begin at different places thus line up.
    QCOMPARE(leaders("Pump ", TPrintAlignment::Left), (QList{1400, 1450, 1500}));
    // With the text at the right, the dots fill the space before it: it starts at 1510 - 320 =
    // 1190, so 1150 is the last one.
    QCOMPARE(leaders("Pump", TPrintAlignment::Right), (QList{1050, 1100, 1150}));
    QCOMPARE(leaders("Pump", TPrintAlignment::Centre), QList<int>());
    QCOMPARE(leaders("", TPrintAlignment::Left).first(), 1050);
    // A spacing of 0 gives no dots, even though the leader is still active.
    text.FillChar.Space = 0;
    QCOMPARE(leaders("Pump", TPrintAlignment::Left), QList<int>());
}

void TLayoutObjectsTest::MeasuresTextsAndGetsTheirPictures()
{
    TTestSession session;
    TTestPrintRun run(session.form.GetSession());
    // The area is just 10 high, less than a line, so the measured height must come from the text
    // and not from the area.
    TTestText& text = AddText(run.section.Add<TPrintPage>(), "aaaa bbbb", {0, 0, 500, 10});
    text.Placement.Value = 50;
    const double line = text.MeasureHeight();
    QVERIFY(line > 25 && line < 50);
    // Nine characters of 50 need 450 and fit into the width of 500. The left margin of 100 leaves
    // 400, so the text breaks into two lines, and the margins of 7 and 3 add 10.
    text.Align.SetMargins({100, 7, 0, 3});
    QVERIFY(std::abs(text.MeasureHeight() - (2 * line + 10)) <= 1);

    text.Name.Value = "## #123#";
    run.Print();
    QVERIFY(run.document.HasNamedGraphic("123"));

    // Getting the picture named in the text needs a session. Without one Print throws, and no
    // override cursor may be left behind.
    TTestPrintRun withoutSession;
    withoutSession.AddPage("#123#");
    QVERIFY_THROWS_EXCEPTION(NqException, withoutSession.Print());
    QVERIFY(!QGuiApplication::overrideCursor());
}

void TLayoutObjectsTest::PlacesPictures_data()
{
    QTest::addColumn<QSize>("pixels");
    QTest::addColumn<bool>("scale");
    QTest::addColumn<bool>("turn");
    QTest::addColumn<TPrintAlignment>("align");
    QTest::addColumn<QRect>("place");  // in an area of 200 by 300 at (100, 100)

    using enum TPrintAlignment;
    // Scaling keeps the proportions: 40 by 20 grows five times to 200 by 100, and centring puts it
    // at 100 + (300 - 100) / 2 = 200.
    QTest::newRow("enlarged") << QSize(40, 20) << true << false << Centre << QRect(100, 200, 200, 100);
    QTest::newRow("own size") << QSize(40, 20) << false << false << BottomRight << QRect(260, 380, 40, 20);
    // Even without scaling, a picture that is too large is reduced: 300 / 600 halves it to 50 by
    // 300, placed at 100 + (200 - 50) / 2 = 175.
    QTest::newRow("too large") << QSize(100, 600) << false << false << Top << QRect(175, 100, 50, 300);
    // Turned, the picture is 20 by 40 and grows by 7.5, the smaller of 200 / 20 and 300 / 40. The
    // next row gives the same place, as an upright picture is not turned again.
    QTest::newRow("turned") << QSize(40, 20) << true << true << TopLeft << QRect(100, 100, 150, 300);
    QTest::newRow("upright already") << QSize(20, 40) << true << true << TopLeft << QRect(100, 100, 150, 300);
}

void TLayoutObjectsTest::PlacesPictures()
{
    QFETCH(QSize, pixels);
    QFETCH(bool, scale);
    QFETCH(bool, turn);
    QFETCH(TPrintAlignment, align);
    TTestPrintRun run;
    run.data.drawings << MakePicture("placed.png", pixels);
    // The frame line of 4 and the margin of 6 take 10 on each side, which leaves the 200 by 300 at
    // (100, 100) that the rows expect.
    auto& drawing = AddAt<TTestDrawings>(run.section.Add<TPrintPage>(), {90, 90, 220, 320});
    drawing.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    drawing.Frame.Frame.SetLineWidth(4);
    drawing.Align.SetMargins({6, 6, 6, 6});
    drawing.Align.SetAlign(align);
    drawing.Scale.Value = scale;
    drawing.Turn.Value = turn;
    run.Print();
    QTEST(run.ObjectsOn<TVPEPictureObject>(1).at(0).rect, "place");
}

void TLayoutObjectsTest::CropsTurnsAndRendersIntoTemporaryFiles()
{
    // Kept outside the block, because the names are needed after the run is gone, to see that its
    // temporary files went with it.
    QStringList printed;
    {
        TTestPrintRun run;
        const QString raster = MakePicture("wide.png", {400, 100});
        run.data.drawings = {raster, raster,
                             MakeFile("tall.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='10' "
                                                  "height='200'><rect width='5' height='100'/></svg>"),
                             MakePicture("photo.png", {400, 100})};
        // Registered with 90, this picture is turned the opposite way from the plain raster, as
        // the pixels checked below show.
        run.data.RegisterTempFile(run.data.drawings[3], "photo", 90);
        auto& drawing = AddAt<TTestDrawings>(run.section.Add<TPrintPage>(), {0, 0, 1000, 1500});
        drawing.Turn.Value = true;
        // The crop is given in percent, and the part outside the picture is cut off: of 400 by 100
        // remain 25 to 75 across and 0 to 80 down, 200 by 80, which turning makes 80 by 200.
        drawing.crop = {true, 25, -10, 75, 80};
        run.Print();
        for (int page = 1; page <= 4; ++page)
            printed << run.ObjectsOn<TVPEPictureObject>(page).at(0).fileName;

        // The same drawing printed twice shares one rendered file.
        QCOMPARE(printed[1], printed[0]);
        TDrawingPicture picture;
        QVERIFY(picture.LoadFromFile(printed[0]));
        QCOMPARE(picture.Size(), QSize(80, 200));
        // Cropped, the black part is 100 wide and 50 high. Turned with its top to the left, it
        // covers x below 50 and y from 100 on, so y 105 is black and y 95 white.
        QCOMPARE(picture.Image().pixelColor(45, 105), QColor(Qt::black));  // its top lies at the left
        QCOMPARE(picture.Image().pixelColor(45, 95), QColor(Qt::white));
        // The drawing is upright already and is not turned. The crop leaves 5 by 160 of its 10 by
        // 200, rendered at 20 pixels per unit.
        QCOMPARE(GetPictureSize(printed[2]), QSize(100, 3200));
        QVERIFY(picture.LoadFromFile(printed[3]));
        QCOMPARE(picture.Image().pixelColor(34, 94), QColor(Qt::black));  // turned the other way
        QCOMPARE(picture.Image().pixelColor(34, 104), QColor(Qt::white));
    }
    QVERIFY(std::ranges::none_of(printed, SafeFileExists));
    QVERIFY(SafeFileExists(m_folder.filePath("wide.png")));
}

void TLayoutObjectsTest::ChoosesPaperByDrawing()
{
    TTestPrintRun run;
    // At 10 dpi, 117 by 83 pixels are about 297 by 211 mm, an A4 sheet on its side, and 165 pixels
    // are about 419 mm, the long side of A3.
    const QString a4 = MakePicture("a4.png", {117, 83}, 10);
    const QString a3 = MakePicture("a3.png", {117, 165}, 10);
    run.data.drawings = {a3, a4, a4, a3, a3, a4};
    for (const bool isLarge : {false, true}) {
        TPrintPage& page = run.AddPage(isLarge ? "3" : "4");
        (isLarge ? page.AutoPageSize.From : page.AutoPageSize.To) = 1;
        page.Add<TTestDrawings>();
    }
    QCOMPARE(run.Print(), "3|4|4|3|3|4");
}

void TLayoutObjectsTest::TellsOfPicturesThatCannotBePrinted()
{
    // Has to exist before Print, so that the messages are caught and can be read afterwards.
    TScriptedPrompts prompts;
    TTestPrintRun run;
    const QString broken = MakeFile("broken.tif", "no picture");
    run.data.drawings = {"/gone.svg", broken, broken, MakeFile("model.xv3", "x"),
                         MakeFile("broken.svg", "<")};
    AddAt<TTestDrawings>(run.section.Add<TPrintPage>(), {0, 0, 1000, 1500});

    QCOMPARE(run.Print(),
             "Bild gone.svg nicht gefunden!|||Die Zeichnung model.xv3 kann nicht gedruckt werden.|"
             "Die Zeichnung broken.svg kann nicht gedruckt werden.");
    // The unreadable TIFF still gets a picture object over the whole area and no text on its page,
    // unlike the other files.
    QCOMPARE(run.ObjectsOn<TVPEPictureObject>(2).at(0).rect, QRect(0, 0, 1000, 1500));
    const QStringList told = prompts.TakeTexts();
    // The problems of a print are told in one message, and a file that fails twice is named there
    // once.
    QCOMPARE(told.size(), 1);
    QCOMPARE(told[0].count("broken.tif"), 1);
    QCOMPARE(told[0].count("broken.svg"), 1);
}

void TLayoutObjectsTest::ModelsArePrintedAsTheirPlayersShowThem()
{
    // The converter is set for the whole program and captures this test, so it must be removed
    // even when a failing check leaves the function early.
    const auto reset = qScopeGuard([] { SetModelConverterForPrint({}); });
    SetModelConverterForPrint([this](const QString& model, const QString& png, QSize&) {
        if (model.endsWith("jt"))
            throw NqException("no licence");
        // QFile::copy does not replace an existing file, so it relies on the path it is given
        // being free.
        QFile::copy(MakePicture("view.png", {200, 100}), png);
    });
    TScriptedPrompts prompts;
    TTestPrintRun run;
    run.data.drawings = {MakeFile("pump.xv3", "x"), MakeFile("valve.jt", "x")};
    AddAt<TTestDrawings>(run.section.Add<TPrintPage>(), {0, 0, 1000, 1500});
    QCOMPARE(run.Print(), "|Die Zeichnung valve.jt kann nicht gedruckt werden.");
    // The picture of 200 by 100 is enlarged five times to the full width of 1000. The error for
    // the second model costs just that page its picture.
    QCOMPARE(run.ObjectsOn<TVPEPictureObject>(1).at(0).rect, QRect(0, 0, 1000, 500));
    QCOMPARE(prompts.TakeTexts().filter("no licence").size(), 1);
}

void TLayoutObjectsTest::FindsAndCopiesStaticPictures()
{
    TTestPrintRun run;
    const auto picture = [this](const QString& name) { return MakePicture(name + ".png", {4, 4}); };
    run.data.drawings << picture("main");
    // Two variables whose names differ in one character: the same "Shop.Logo" is looked up as it
    // stands for a variable, and with a slash for a plug-in.
    run.data.SetVariable("Shop.Logo", picture("variable"));
    run.data.SetVariable("Shop/Logo", picture("plugin"));
    TPrintPropertyGraphic& source = run.section.Add<TPrintPage>().Add<TPrintStaticDrawingObject>().FileName;
    source.FileName = "Shop.Logo";
    source.Files.SetText("EN", picture("english"));
    source.Files.SetText("FR", "/gone.png");
    const auto printed = [&](TGraphicSource kind, int language = 0) {
        source.SourceTyp = kind;
        source.UserLanguage = language;
        run.Print();
        const auto pictures = run.ObjectsOn<TVPEPictureObject>(1);
        // No picture object on the page gives an empty name, which is what a file that does not
        // exist leads to.
        return pictures.empty() ? QString() : QFileInfo(pictures[0].fileName).baseName();
    };
    QCOMPARE(printed(TGraphicSource::Variable), "variable");
    QCOMPARE(printed(TGraphicSource::Plugin), "plugin");
    QCOMPARE(printed(TGraphicSource::MainDrawing), "main");
    QCOMPARE(printed(TGraphicSource::File, 2), "");
    QCOMPARE(printed(TGraphicSource::File, 1), "english");

    const QTemporaryDir target;
    // Copying also changes the layout: the path for EN now points into the target folder, and the
    // path for FR, whose file does not exist, is emptied.
    run.root.CopyPicturesTo(target.path());
    QCOMPARE(source.Files.GetText("EN"), target.filePath("english.png"));
    QVERIFY(SafeFileExists(target.filePath("english.png")));
    QCOMPARE(source.Files.GetText("FR"), "");
}

ORVANE_TEST(TLayoutObjectsTest)
#include "layout_objects_test.moc"
