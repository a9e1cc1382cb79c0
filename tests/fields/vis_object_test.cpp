/*
 * Checks how a TVisObject turns stored values into cell text, print text, painted pictures and
 * export files. Cells name their pictures in image tags, print texts name them in hexadecimal
 * references between # signs, and several tests pass such a reference back to see that it leads to
 * the right picture. Tests that only read share one catalogue; those that change settings, records
 * or the connection build their own, because vis remembers what it has read.
 */
#include "database/database_keys.h"
#include "fields_catalogue.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/html_text.h"
#include "interface/style/style.h"
#include "support/test_runner.h"

#include <QApplication>

class TVisObjectTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { m_catalogue.emplace(); }
    void cleanupTestCase() { m_catalogue.reset(); }
    void ShowsValuesByTheirType_data();
    void ShowsValuesByTheirType();
    void FindsThePicturesThatTextsName_data();
    void FindsThePicturesThatTextsName();
    void PrintsYesAndNoAlikeFromDarkWindows();
    void FollowsTheSettingsOfPrices();
    void OrdersIconsAndTellsTheirHints();
    void LeavesOutTheBackgroundOfBmpIcons();
    void ExportsPicturesAsFilesOfOneFolder();
    void MeasuresValues();
    void ReadsPicturesOnceUntilTheyAreDropped();
    void ReadsTheEnumerationsOfAnUpdate();
    void ShowsTokensAsStoredWithoutEnumerations();

private:
    std::optional<TFieldsCatalogue> m_catalogue;  // for the tests that change nothing
};

static QString Image(const QString& source)
{
    return "<img src=\"" + source + "\" transparent=\"solid\" border=\"0\">";
}

// The reference is encoded byte by byte, so commas and other separators within it cannot be
// confused with the text around it.
static QString Printed(const char* source) { return u'#' + StrToHex(QByteArray(source)) + u'#'; }

void TVisObjectTest::ShowsValuesByTheirType_data()
{
    QTest::addColumn<QString>("field");
    QTest::addColumn<QString>("value");
    QTest::addColumn<QString>("cell");
    QTest::addColumn<QString>("print");
    const auto add = [](const char* name, const QString& field, const QString& value, const QString& cell,
                        const QString& print) { QTest::newRow(name) << field << value << cell << print; };
    add("text", "M_BESTNR", "a <b", "a&#160;&#60;b", "a <b");
    add("unknown field", "NONE", "1", "1", "1");
    // The stored value has a decimal point; the shown one has a comma, two decimals and the
    // currency.
    add("price", "U_PRICE", "12.5", "<p align=\"right\">EUR 12,50</p>", "EUR 12,50");
    add("no price", "U_PRICE", "", "", "");
    // A value that is no number keeps its text, but is still aligned like a price.
    add("unreadable price", "U_PRICE", "<5", "<p align=\"right\">&#60;5</p>", "<5");
    // The cell refers to the picture of the state, whereas the print text repeats the value as it
    // is stored.
    add("yes", "U_FLAG", "J", "<p align=\"center\">" + Image("MAT,U_FLAG,BOOL_1") + "</p>",
        Printed("MAT,U_FLAG,J"));
    // Commas and semicolons both separate keys, and the gap between the two adds no picture.
    add("icons", "U_SIGNS", "red,;blue", Image("red") + Image("blue"), Printed("red") + Printed("blue"));
    add("caption", "U_STATE", "T", "Lager&#160;&#60;10&#62;", "Lager <10>");
    add("token's icon", "U_STATE", "I", Image("MAT,U_STATE,I"), Printed("MAT,U_STATE,I"));
    add("icon and caption", "U_STATE", "B", Image("MAT,U_STATE,B") + "<ind width=\"2\">Neu</ind>",
        Printed("MAT,U_STATE,B") + " Neu");
    // The token asks for an icon alone but has none, so its caption takes the place.
    add("missing icon", "U_STATE", "X", "Alt", "Alt");
    add("unknown token", "U_STATE", "t&", "t&#38;", "t&");
}

void TVisObjectTest::ShowsValuesByTheirType()
{
    QFETCH(QString, field);
    QFETCH(QString, value);
    QFETCH(QString, cell);
    QCOMPARE(m_catalogue->vis.GetCellText(MAT, field, value, "DE"), WrapInHtml(cell));
    QTEST(m_catalogue->vis.GetPrintText(MAT, field, value, "DE"), "print");

    // Without Setup there is no field to look up: the cell stays empty, the print text is the raw
    // value and nothing is painted.
    const TVisObject notReady;
    QCOMPARE(notReady.GetCellText(MAT, field, value, "DE"), "");
    QCOMPARE(notReady.GetPrintText(MAT, field, value, "DE"), value);
    QVERIFY(!notReady.PaintValue(MAT, field, value).HasImage());
}

void TVisObjectTest::FindsThePicturesThatTextsName_data()
{
    QTest::addColumn<QString>("field");
    QTest::addColumn<QString>("value");
    QTest::addColumn<int>("width");
    const auto add = [](const char* name, const QString& field, const QString& value, int width) {
        QTest::newRow(name) << field << value << width;
    };
    add("yes", "U_FLAG", "1", 16);
    add("no has no picture at first", "U_FLAG", "0", 0);
    add("token", "U_STATE", "I", 20);
    // The token contains both separators, so its reference must not be split at them. It stays in
    // the shared catalogue for the tests that follow.
    m_catalogue->AddToken("1,5;2", "1", "", "", BytesOf(MakePicture({9, 9}, Qt::green), "png"));
    // The enumeration may have been read by an earlier test, and then the new token would remain
    // unknown.
    m_catalogue->vis.Refresh();
    add("token with separators", "U_STATE", "1,5;2", 9);
    add("icon", "U_SIGNS", "blue", 30);
    add("missing icon", "U_SIGNS", "green", 0);
    // These keys carry a slash, characters of HTML and letters beyond ASCII, and must survive both
    // the image tag and the hexadecimal reference.
    for (const QString& key : QStringList{"3/4\"><b>", "Größe", "Размер"}) {
        m_catalogue->AddIcon(key, BytesOf(MakePicture({7, 7}, Qt::green), "png"));
        add(qUtf8Printable(key), "U_SIGNS", key, 7);
    }
}

void TVisObjectTest::FindsThePicturesThatTextsName()
{
    QFETCH(QString, field);
    QFETCH(QString, value);
    const TVisObject& vis = m_catalogue->vis;
    const QString html = vis.GetInlineText(MAT, field, value, "DE", true);
    // A picture must not leave any text behind, not even its key. The source is then taken out of
    // the HTML and looked up, and the print reference is painted after its # signs are removed;
    // both ways must give the same width.
    QCOMPARE(HtmlToPlainText(html), "");
    QTEST(vis.GetValueBitmap(ExtractHtmlImageSource(html, 0)).width(), "width");
    QTEST(vis.PaintPrintReference(vis.GetPrintText(MAT, field, value, "DE").remove(u'#')).Width(), "width");
}

void TVisObjectTest::PrintsYesAndNoAlikeFromDarkWindows()
{
    const auto printed = [this] {
        return m_catalogue->vis.PaintPrintReference(StrToHex(QByteArray("MAT,U_FLAG,1"))).image;
    };
    // The picture is painted under the dark palette before the light one is set. Printing goes on
    // paper, so the colours of the window must not show in it.
    QApplication::setPalette(MakePalette(true));
    const QImage fromDark = printed();
    QApplication::setPalette(MakePalette(false));
    QCOMPARE(fromDark, printed());
}

void TVisObjectTest::FollowsTheSettingsOfPrices()
{
    TFieldsCatalogue catalogue;
    const TVisObject& vis = catalogue.vis;
    QCOMPARE(vis.AppendCurrency(MAT, "U_PRICE", "3"), "3");
    // The field exists already, so this replaces its settings and refreshes vis. Three decimals,
    // bold and centred give 3,000 without a currency.
    catalogue.SetFieldType("U_PRICE", TDataType::Price,
                           TPriceTypeConfig{.priceUseOsSettings = false,
                                            .priceDecCount = 3,
                                            .priceShowCurrSymbol = false,
                                            .priceAlignment = 1,
                                            .priceFontBold = true});
    QCOMPARE(vis.GetCellText(MAT, "U_PRICE", "3", "DE"), "<html><p align=\"center\"><b>3,000</b></p></html>");
    // Inline text keeps the bold type but not the alignment, which belongs to a whole cell.
    QCOMPARE(vis.GetInlineText(MAT, "U_PRICE", "3", "DE", false), "<b>3,000</b>");
    // The currency is appended only now that the formatted price leaves it out; before, the value
    // came back unchanged.
    QCOMPARE(vis.AppendCurrency(MAT, "U_PRICE", "3"), "3 EUR");
    QCOMPARE(vis.StripPriceValue(MAT, "U_PRICE", "EUR 3,5"), "3,5");
    QCOMPARE(vis.FormatPriceValue(MAT, MAT::M_BESTNR, "3"), "");
    const TFieldsCatalogue older(30);  // stores prices with their currency
    // 12.345 is rounded to two decimals, and the currency moves to the front.
    QCOMPARE(older.vis.FormatPriceInCurrency(MAT, "U_PRICE", "12.345 CHF", "CHF"), "CHF 12,35");

    const auto toFloat = [&](const QString& field, const QString& text) {
        const auto [type, value] = vis.LoadTypeSettings(MAT, field, text);
        return type.ToFloat(value);
    };
    QCOMPARE(toFloat("U_PRICE", "EUR 3,5"), 3.5);
    // A point and a comma in one number are not read as thousands and decimals. This gives NaN, as
    // does a field that is no price.
    QVERIFY(std::isnan(toFloat("U_PRICE", "1.234,5")));
    QVERIFY(std::isnan(toFloat("U_FLAG", "1")));
}

void TVisObjectTest::OrdersIconsAndTellsTheirHints()
{
    TFieldsCatalogue catalogue;
    const TVisObject& vis = catalogue.vis;
    // Returns the index, the left edge and the hint of the picture at x as one text, so that a
    // single comparison covers all three.
    const auto hit = [&](const QString& field, const QString& value, int x) {
        const auto [index, left, hint] = vis.GetImageAtPos(MAT, field, value, x, "FR");
        return QString("%1 %2 %3").arg(index).arg(left).arg(hint);
    };
    // Blue is 30 wide and red 20. The position 30 still belongs to blue, 31 to red, which starts
    // at 30, and 51 lies behind both.
    QCOMPARE(hit("U_SIGNS", "blue;red", 30), "0 0 ");
    QCOMPARE(hit("U_SIGNS", "blue;red", 31), "1 30 Chaud");
    QCOMPARE(hit("U_SIGNS", "blue;red", 51), "-1 0 ");
    QCOMPARE(hit("U_STATE", "I", 5), "0 0 Bloqué");
    QCOMPARE(hit("U_STATE", "B", 5), "0 0 ");  // the caption stands beside it
    QVERIFY(!vis.GetPictureOrder(MAT, "U_SIGNS"));

    // The numbers give the order: red with 1 now comes before blue with 2, whatever the order in
    // the value. Position 5 therefore hits red and its hint.
    catalogue.SetFieldType("U_SIGNS", TDataType::Pictures,
                           TPictureTypeConfig{true, {{"blue", 2}, {"red", 1}}});
    QCOMPARE(hit("U_SIGNS", "blue;red", 5), "0 0 Chaud");
    QCOMPARE(vis.GetCellText(MAT, "U_SIGNS", "blue;red", "DE"), WrapInHtml(Image("red") + Image("blue")));
    // The list of keys is not sorted by those numbers.
    QCOMPARE(vis.GetPictureOrder(MAT, "U_SIGNS"), QStringList({"blue", "red"}));

    // Keys without a field stay in their order, whichever field was shown before.
    const QImage row = vis.PaintValueImages("blue;red", 2, false, Qt::yellow).image;
    // The width is 30 + 20 for the icons and 4 for the spaces. Red begins at 34, where its white
    // frame is left out and the yellow ground shows, so its first red pixel is at 35.
    QCOMPARE(row.size(), QSize(54, 40));
    QCOMPARE(row.pixelColor(29, 5), Qt::blue);
    QCOMPARE(row.pixelColor(34, 5), Qt::yellow);
    QCOMPARE(row.pixelColor(35, 5), Qt::red);
}

void TVisObjectTest::LeavesOutTheBackgroundOfBmpIcons()
{
    for (const bool thumbnail : {false, true}) {
        const auto shown = [&](bool transparent) {
            return m_catalogue->vis.PaintIcons("red", {transparent, thumbnail}).ShownImage();
        };
        // A thumbnail is 16 wide at most; the height of 10 already fits and is not scaled along.
        QCOMPARE(shown(true).size(), QSize(thumbnail ? 16 : 20, 10));
        // (5, 0) lies in the white frame and (5, 5) in the red inside.
        QCOMPARE(shown(true).pixelColor(5, 0).alpha(), 0);
        QCOMPARE(shown(false).pixelColor(5, 0), Qt::white);
        QCOMPARE(shown(true).pixelColor(5, 5), Qt::red);
    }
    // Blue is a PNG file, so the colour in its corner is no background to be left out.
    QCOMPARE(m_catalogue->vis.PaintIcons("blue").ShownImage().pixelColor(0, 39), Qt::blue);
}

void TVisObjectTest::ExportsPicturesAsFilesOfOneFolder()
{
    TFieldsCatalogue catalogue;
    // The token looks like a path and contains a space, to show how it becomes a file name.
    catalogue.AddToken("..\\a b", "1", "", "", BytesOf(MakePicture({2, 2}, Qt::red), "jpg"));
    TExportFiles files = {"img\\"};
    // Fills files.needed anew on each call, so the checks below see only the pictures of the
    // latest text.
    const auto exported = [&](const QString& field, const QString& text) {
        const auto [type, value] = catalogue.vis.LoadTypeSettings(MAT, field, text);
        return type.GetExportText(value, "FR", false, files);
    };
    // A leading dot, slashes and other special characters become an underscore and their
    // hexadecimal code: ../x turns into _2E._2Fx. All names thus stay within the one folder, and
    // keys without a picture get no extension.
    QCOMPARE(exported("U_SIGNS", "red;../x;.."),
             Image("img/red.bmp") + Image("img/_2E._2Fx") + Image("img/_2E."));
    // The source keeps the key as it was, since it is needed to find the picture.
    QCOMPARE(files.needed[1].source, "../x");
    QCOMPARE(exported("U_STATE", "..\\a b"), Image("img/MAT,U_STATE,_2E._5Ca_20b.jpg"));
    QCOMPARE(exported("U_FLAG", "J"), "<p align=\"center\">" + Image("img/MAT,U_FLAG,1.png") + "</p>");
    QCOMPARE(files.needed.size(), 1);
    // The source of the exported file must lead back to the picture.
    QVERIFY(!catalogue.vis.GetValueBitmap(files.needed[0].source).isNull());
    QCOMPARE(exported("U_STATE", "T"), "Stock");
    QVERIFY(files.needed.isEmpty());
}

void TVisObjectTest::MeasuresValues()
{
    const auto measure = [&](const QString& field, const QString& text, bool thumbnail = false) {
        const auto [type, value] = m_catalogue->vis.LoadTypeSettings(MAT, field, text);
        return type.Measure(QFont(), value, "DE", thumbnail);
    };
    // The widths add up to 20 + 30 and the larger height counts; the unknown key takes no room.
    QCOMPARE(measure("U_SIGNS", "red;none;blue"), QSize(50, 40));
    // As thumbnails, both pictures are 16 wide, and the height of blue comes down to 16.
    QCOMPARE(measure("U_SIGNS", "red;blue", true), QSize(32, 16));
    QCOMPARE(measure("U_STATE", "I"), QSize(20, 10));
    // The caption's width is measured with a plain text field, so the check does not depend on the
    // font.
    QCOMPARE(measure("U_STATE", "B"), QSize(30 + measure("M_BESTNR", "Neu").width(), 40));
    QCOMPARE(measure("U_STATE", "?"), QSize(0, 0));
    QCOMPARE(measure("U_FLAG", "0"), QSize(0, 0));
    QCOMPARE(measure("U_PRICE", "1"), measure("M_BESTNR", "EUR 1,00"));
}

void TVisObjectTest::ReadsPicturesOnceUntilTheyAreDropped()
{
    TFieldsCatalogue catalogue;
    TVisObject& vis = catalogue.vis;
    const auto caption = [&] { return vis.GetPrintText(MAT, "U_STATE", "N", "FR"); };
    const auto addIcon = [&](const QString& key, int side) {
        catalogue.AddIcon(key, BytesOf(MakePicture({side, side}, Qt::green), "png"));
    };

    // The same applies to the enumeration, whose token is shown as stored until the connection is
    // back.
    catalogue.dbs.SetConnected(false);  // what is missing now is not remembered as missing
    QVERIFY(!vis.PaintIcons("red").HasImage());
    QCOMPARE(vis.GetPrintText(MAT, "U_STATE", "T", "FR"), "T");
    catalogue.dbs.SetConnected(true);
    QVERIFY(vis.PaintIcons("red").HasImage());
    QCOMPARE(vis.GetPrintText(MAT, "U_STATE", "T", "FR"), "Stock");

    // Each key is asked for before its icon exists, so both are remembered as missing.
    for (const QString& key : QStringList{"a", "b"}) {
        QVERIFY(!vis.PaintIcons(key).HasImage());
        addIcon(key, 5);
    }
    // The enumeration was read above for the caption of T, so the new token stays unknown until
    // the refresh.
    catalogue.AddToken("N", "0", "Neu", "Nouveau");
    QVERIFY(!vis.PaintIcons("a").HasImage());
    QCOMPARE(caption(), "N");
    // Forgets this one key; b is still taken as missing further down.
    vis.DeletePictureFromCache("a");
    QVERIFY(vis.PaintIcons("a").HasImage());

    addIcon("huge", 1700);  // more than the cache holds, which shows when the next one is read
    QVERIFY(vis.PaintIcons("huge").HasImage());
    QVERIFY(!vis.PaintIcons("b").HasImage());
    // Blue has not been read yet, so reading it makes the overfull cache let go of its entries,
    // including the note that b is missing.
    vis.PaintIcons("blue");
    QVERIFY(vis.PaintIcons("b").HasImage());

    vis.Refresh();
    QCOMPARE(caption(), "Nouveau");
}

void TVisObjectTest::ReadsTheEnumerationsOfAnUpdate()
{
    // Declared before the catalogue, so it is destroyed after it; the catalogue is given a pointer
    // to its configuration.
    TFieldsCatalogue update;
    update.dbs.DeleteRecords(ENUM, {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, "B"}});
    update.AddToken("U", "1", "", "", BytesOf(MakePicture({9, 9}, Qt::green), "png"));
    TFieldsCatalogue catalogue;
    catalogue.config.Write(keys::UpdateIsNew, false);
    QVERIFY(catalogue.dbs.AttachUpdateDataBase(&update.config));

    // U exists only in the update and B only in the catalogue, and both must be found: the tokens
    // are merged, not replaced.
    QCOMPARE(catalogue.vis.PaintValue(MAT, "U_STATE", "U").Width(), 9);
    QCOMPARE(catalogue.vis.PaintValue(MAT, "U_STATE", "B").Width(), 30);
    QCOMPARE(catalogue.vis.GetPrintText(MAT, "U_STATE", "T", "FR"), "Stock");
    // T, I, B and X of the catalogue and U of the update; tokens found in both count once.
    QCOMPARE(ReadEnumCaptions(catalogue.dbs, "State", "DE").Count(), 5);
}

void TVisObjectTest::ShowsTokensAsStoredWithoutEnumerations()
{
    // Version 30 is below the 40 from which the constructor writes tokens.
    const TFieldsCatalogue catalogue(30);
    // The value is also the key of an icon, but an enumeration field must not take it for one; the
    // picture field still does.
    QCOMPARE(catalogue.vis.GetInlineText(MAT, "U_STATE", "red", "DE", false), "red");
    QVERIFY(catalogue.vis.PaintValue(MAT, "U_SIGNS", "red").HasImage());
}

ORVANE_TEST(TVisObjectTest)
#include "vis_object_test.moc"
