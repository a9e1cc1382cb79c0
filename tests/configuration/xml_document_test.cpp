/*
 * Checks that an XML document survives parsing and saving, down to the byte for a file already in
 * the written form, and that damaged input is refused with an error text. Tests either parse bytes
 * through the helper Parse or build a tree from document.root, then compare the saved bytes or the
 * text found in the nodes. The text functions EncodeXmlText and DecodeXmlText are held to the same
 * rules as whole documents.
 */
#include "configuration/xml_document.h"

#include "support/test_runner.h"

class TXmlDocumentTest : public QObject
{
    Q_OBJECT

private slots:
    void DrawingComesBack();
    void AnyTextComesBack();
    void RefusesDamagedFiles_data();
    void RefusesDamagedFiles();
    void TextOfMixedElements();
    void ElementsStandOnLinesOfTheirOwn();

private:
    static TXmlDocument Parse(const QByteArray& bytes);
};

// On failure the error goes to the log and an empty document is returned, so the caller's
// comparison fails with the reason beside it.
TXmlDocument TXmlDocumentTest::Parse(const QByteArray& bytes)
{
    QString error;
    const auto document = TXmlDocument::Parse(bytes, error);
    if (!document)
        qWarning() << error;
    return document.value_or(TXmlDocument());
}

void TXmlDocumentTest::DrawingComesBack()
{
    const QByteArray drawing =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
        "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 1.1//EN\" \"svg11.dtd\">\r\n"
        "<!-- a\r\nb -->\r\n"
        "<svg xmlns=\"http://x\" width=\"1\" xmlns:xlink=\"http://z\" "
        "a=\"1&#x0A;&#x09;&quot;2&apos;\">\r\n"
        "  <text xml:space=\"preserve\"><tspan>A</tspan> <tspan>B&#x0D;\r\n\xC2\xA0\t😀</tspan>\r\n</text>"
        "<style><![CDATA[ a > b {}\r\n]]></style><?pi x=\"1\"?><image xlink:href=\"data:x\"/>&nbsp; &amp; "
        "'\r\n"
        "</svg>\r\n"
        "<!-- end -->\r\n";
    QCOMPARE(Parse(drawing).Save(), drawing);

    // Plain line feeds, a numeric reference, single quotes and an entity declared in the DOCTYPE
    // must all end in the same bytes as above: the entity is expanded and its declaration is not
    // written.
    QByteArray written = drawing;  // as other programs write the same
    written.replace("\r\n", "\n").replace("\xC2\xA0", "&#160;").replace("\"http://x\"", "'&ns;'");
    written.replace("svg11.dtd\"", "svg11.dtd\" [\n<!ENTITY ns \"http://x\">\n]");
    QCOMPARE(Parse(written).Save(), drawing);
}

void TXmlDocumentTest::AnyTextComesBack()
{
    QString text;
    for (char16_t character = 1; character < 0x100; ++character)
        text += character;
    // Text that looks like references must come back as these very characters, so the ampersand
    // itself has to be escaped.
    text += "&quot;&#x0A;€😀\r\n";
    TXmlDocument document;
    // U+FFFF is not allowed in XML. It is missing from the expected text below, so saving has to
    // drop it.
    document.root.SetAttribute("A", text + QChar(0xFFFF));
    document.root.SetText(text);

    QString allowed = text;
    // XML 1.0 cannot hold these control characters even as references; tab, line feed and carriage
    // return are allowed and must stay.
    allowed.remove(QRegularExpression("[\\x01-\\x08\\x0B\\x0C\\x0E-\\x1F]"));
    TXmlDocument saved = Parse(document.Save());
    QCOMPARE(saved.root.FindAttribute("A"), allowed);
    QCOMPARE(saved.root.TextContent(), allowed);
    QCOMPARE(DecodeXmlText(EncodeXmlText(text)), allowed);
    QCOMPARE(EncodeXmlText("a\t<\"b\">"), "a&#x09;&lt;&quot;b&quot;&gt;");
    // Decoding makes one pass: &amp;lt; becomes &lt; and not a bare bracket. An unknown reference
    // and a lone ampersand stay as they are.
    QCOMPARE(DecodeXmlText("&amp;lt;&x;&"), "&lt;&x;&");
}

void TXmlDocumentTest::RefusesDamagedFiles_data()
{
    QTest::addColumn<QByteArray>("bytes");

    QTest::newRow("cut off") << QByteArray("<a><b/>");
    QTest::newRow("text behind the end") << QByteArray("<a/>text");
    QTest::newRow("two attributes of one name") << QByteArray("<a x='1' x='2'/>");
    // This and the next row are well-formed; they are refused for their depth and their number of
    // elements, which bounds what a file can make the parser build.
    QTest::newRow("endless depth") << QByteArray("<a>").repeated(100'000) +
                                          QByteArray("</a>").repeated(100'000);
    QTest::newRow("endless number") << "<a>" + QByteArray("<b/>").repeated(3'000'000) + "</a>";
    // Without a declared encoding the bytes count as UTF-8, where a lone E4 is invalid.
    QTest::newRow("other encoding") << QByteArray("<?xml version='1.0'?><a>\xE4</a>");
}

void TXmlDocumentTest::RefusesDamagedFiles()
{
    QFETCH(const QByteArray, bytes);
    QString error;
    QVERIFY(!TXmlDocument::Parse(bytes, error));
    QVERIFY(!error.isEmpty());
}

void TXmlDocumentTest::TextOfMixedElements()
{
    TXmlDocument document =
        Parse("<a>\n one <b>two<!-- no --><b><![CDATA[three]]></b></b>\n four\n<c/>\n</a>");
    // Only the element's own text counts, not that of its children. The blank before the child and
    // the outer line breaks are gone, the break before four stays.
    QCOMPARE(GetNodeText(document.root), "one\n four");
    QCOMPARE(document.root.Descendants().size(), 3U);
    QCOMPARE(document.root.FindChild("b")->TextContent(), "twothree");
    // Replaces the root's own text only; the child elements keep their place and content.
    document.root.SetText("new");
    QCOMPARE(GetNodeText(document.root), "new");
    QCOMPARE(document.root.FindChild("b")->TextContent(), "twothree");
}

void TXmlDocumentTest::ElementsStandOnLinesOfTheirOwn()
{
    TXmlDocument document;
    document.root.AddChild("A").AddChild("B");
    document.root.AddChild("C").SetAttribute("N", "1");
    document.root.AddChild("D");
    document.root.RemoveChild("A");
    // A is gone already, and B went with it; removing a missing child does nothing.
    document.root.RemoveChild("A");
    QCOMPARE(document.Save(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
                              "<TELLMAR Version=\"1.1\">\r\n"
                              "<C N=\"1\"/>\r\n"
                              "<D/>\r\n"
                              "</TELLMAR>\r\n");
}

ORVANE_TEST(TXmlDocumentTest)
#include "xml_document_test.moc"
