/*
 * Checks the small HTML dialect used for texts: a text counts as HTML when it is framed by html
 * tags, and the other functions encode, flatten, decorate or search such texts. Encoding and
 * flattening are tested as a pair as well as separately, since a round trip alone would miss an
 * error made in both. The last tests cover escaped file names and a text list addressed by index.
 */
#include "foundation/text/html_text.h"

#include "support/test_runner.h"

class THtmlTextTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsHtml();
    void ComesBack();
    void Encodes();
    void Flattens_data();
    void Flattens();
    void MakesCellTexts_data();
    void MakesCellTexts();
    void FindsPictures();
    void Decorates();
    void EscapesFileNames();
    void KeepsTextsByIndex();
};

void THtmlTextTest::TellsHtml()
{
    QVERIFY(IsHtmlText("<html>a</html>"));
    for (const QString& text : QStringList{" <html>a</html>", "<HTML>a</HTML>", "<html>a", "a", ""})
        QVERIFY2(!IsHtmlText(text), qPrintable(text));
}

void THtmlTextTest::ComesBack()
{
    // Texts that already look like markup must survive, so the ampersand of "&#60;" has to be
    // encoded as well, or flattening would turn it into "<".
    for (const QString& text :
         QStringList{"Schraube  M8 \"x\" <40> & mehr", "&#60;", "&#38;#60;br>", "<br>", "ä\r\n\r\nЖ", "😀"})
        QCOMPARE(HtmlToPlainText(WrapInHtml(EncodeHtmlText(text))), text);
}

void THtmlTextTest::Encodes()
{
    // The line break at the very end is dropped, while the inner one becomes a tag.
    QCOMPARE(EncodeHtmlText("a <ü>\r\nb\r\n"), "a&#160;&#60;&#252;&#62;<br>b");
    QCOMPARE(EncodeHtmlText("a\nb\n\nc\n"), "a<br>b<br><br>c");
    // With line breaks switched off, a break turns into a space, which is then encoded like the
    // others.
    QCOMPARE(EncodeHtmlText("a b\r\nc", true, false), "a&#160;b&#160;c");
    QCOMPARE(EncodeHtmlText("a b\r\nc", false, true), "a b<br>c");
    QCOMPARE(EncodeHtmlText("😀"), "&#128512;");
}

void THtmlTextTest::Flattens_data()
{
    QTest::addColumn<QString>("html");
    QTest::addColumn<QString>("plain");

    QTest::newRow("tags") << "<p align=\"right\"><b>1,50&#160;EUR</b></p>"
                          << "1,50 EUR";
    QTest::newRow("tag without end") << "<b>a</b> < b"
                                     << "a < b";
    QTest::newRow("character without end") << "&#65;&#x;&#66;"
                                           << "A&#x;&#66;";
    // 1114112 is 0x110000, one above the last Unicode code point, so the reference stays as text.
    QTest::newRow("no character") << "&#1114112;"
                                  << "&#1114112;";
    // 55357 and 56832 are the surrogates D83D and DE00; they form one character only if both are
    // kept and joined.
    QTest::newRow("halves of a pair") << "&#55357;&#56832;"
                                      << "😀";
}

void THtmlTextTest::Flattens()
{
    QFETCH(const QString, html);
    QTEST(HtmlToPlainText(html), "plain");
}

void THtmlTextTest::MakesCellTexts_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("cell");

    QTest::newRow("plain") << "a<br>b"
                           << "a<br>b";
    QTest::newRow("line break") << "<html>a<br>b</html>"
                                << "a b";
    QTest::newRow("boolean") << "<html><img src=\"MAT,M_FLAG,BOOL_1\" border=\"0\"></html>"
                             << "1";
    QTest::newRow("other pictures") << "<html><img src=\"ENUM,E,7;bolt\">Bolzen</html>"
                                    << "Bolzen";
    // Boolean pictures of the documents are gathered first, joined by semicolons, and the
    // remaining text follows: 0 and 1, then x and y.
    QTest::newRow("several documents") << "<html>x</html><html><img src=\"A,B,BOOL_0\"></html>"
                                          "<html><img src=\"A,C,BOOL_1\">y</html>"
                                       << "0;1xy";
}

void THtmlTextTest::MakesCellTexts()
{
    QFETCH(const QString, text);
    QTEST(HtmlToCellText(text), "cell");
}

void THtmlTextTest::FindsPictures()
{
    const QString html = "<html>a<img src=\"bolt;nut\" border=\"0\"><img src=\"third\"></html>";
    QCOMPARE(ExtractHtmlImageSource(html), "bolt;nut");
    // The index counts from zero within the semicolon list of the first picture, so 2 finds
    // nothing and doesn't move on to "third".
    QCOMPARE(ExtractHtmlImageSource(html, 1), "nut");
    QCOMPARE(ExtractHtmlImageSource(html, 2), "");
    QCOMPARE(ExtractHtmlImageSource("<html><img src=\"cut</html>"), "");
    QCOMPARE(ExtractHtmlImageSource("<img src=\"bolt\">"), "");
    // Each document gives its first picture; the one without a picture adds no empty entry.
    QCOMPARE(ExtractAllHtmlImageSources(html + "<html>b</html><html><img src=\"pin\"></html>"),
             "bolt;nut;pin");
}

void THtmlTextTest::Decorates()
{
    QCOMPARE(AlignHtmlText("<html>a</html>", Qt::AlignRight), "<html><p align=\"right\">a</p></html>");
    QCOMPARE(ColorHtmlText("<html>a</html>", "#ff0000"), "<html><font color=\"#ff0000\">a</font></html>");
    QCOMPARE(AlignHtmlText("a", Qt::AlignRight), "a");
    QCOMPARE(ColorHtmlText("a", "#ff0000"), "a");
}

void THtmlTextTest::EscapesFileNames()
{
    // Other bytes of the UTF-8 form become an underscore and two hex digits, so ä gives _C3_A4.
    // The underscore itself is doubled to stay distinguishable, and the drive's colon and the
    // backslash are kept.
    QCOMPARE(EscapeFileNameUtf8("C:\\a-b_ä 1.png"), "C:\\a-b___C3_A4_201.png");
    QCOMPARE(EscapeFileNameUtf8("MAT,M:50%/~"), "MAT_2CM_3A50_25_2F~");
}

void THtmlTextTest::KeepsTextsByIndex()
{
    TDataBaseText texts;
    texts.SetText(5, "a");
    QCOMPARE(texts.Count(), 6);
    // Joining the three texts shows at once that the gap at 4 and the index 6 past the end both
    // read as empty.
    QCOMPARE(texts.GetText(4) + texts.GetText(5) + texts.GetText(6), "a");
    texts.Assign({"b"});
    QCOMPARE(texts.Count(), 1);
}

ORVANE_TEST(THtmlTextTest)
#include "html_text_test.moc"
