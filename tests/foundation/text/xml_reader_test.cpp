/*
 * Feeds the XML reader inputs that expand enormously or crowd one element with attributes, beside
 * harmless ones that resemble them, and expects an error for the first kind alone.
 */
#include "foundation/text/xml_reader.h"

#include "foundation/text/encodings.h"
#include "support/test_runner.h"

#include <QBuffer>

class TXmlReaderTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsOnlyWhatStaysSmall_data();
    void ReadsOnlyWhatStaysSmall();
};

void TXmlReaderTest::ReadsOnlyWhatStaysSmall_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<bool>("isRead");
    const auto element = [](int attributes) {
        QByteArray text = "<a";
        for (int i = 0; i < attributes; ++i)
            text += " a" + QByteArray::number(i) + "=''";
        return text + "/>";
    };
    const QByteArray many = element(200'000);
    const QByteArray entity = "<!DOCTYPE a [<!ENTITY e '" + QByteArray(4000, 'x') + "'>]>";
    // 4000 characters used a million times would expand to four billion, from an input of about
    // three megabytes.
    QTest::newRow("a million uses of an entity")
        << entity + "<a>" + QByteArray("&e;").repeated(1'000'000) + "</a>" << false;
    QTest::newRow("attributes") << many << false;
    QTest::newRow("attributes in UTF-16") << WideToUtf16(u'\uFEFF' + QString::fromLatin1(many)) << false;
    // The lone quotes in the instruction, comments, CDATA and text open nothing; a count that took
    // them for the start of a string would miss the attributes behind them.
    QTest::newRow("attributes behind open quotes")
        << "<?p '?><!-- ' --><!DOCTYPE a [<!-- \" -->]><b><![CDATA[<a ']]>'" + many + "</b>" << false;
    // Three elements of 900 attributes pass, so their sum of 2700 is no reason to refuse.
    QTest::newRow("a wide table") << "<b>" + element(900).repeated(3) + "</b>" << true;
    QTest::newRow("signs elsewhere") << "<b>" + QByteArray(2000, '=') + "<!--" + QByteArray(2000, '=') +
                                            "--><![CDATA[<a " + QByteArray(2000, '=') + "]]><a b='" +
                                            QByteArray(2000, '=') + "'/></b>"
                                     << true;
}

void TXmlReaderTest::ReadsOnlyWhatStaysSmall()
{
    QFETCH(QByteArray, bytes);
    QFETCH(bool, isRead);
    QBuffer device(&bytes);
    device.open(QIODevice::ReadOnly);
    // The same bytes go in once as a whole and once through a device, since both ways have to
    // enforce the limits.
    TXmlReader whole(bytes);
    TXmlReader streamed(device);
    for (TXmlReader* reader : {&whole, &streamed}) {
        while (!reader->atEnd())
            reader->readNext();
        QCOMPARE(!reader->hasError(), isRead);
    }
}

ORVANE_TEST(TXmlReaderTest)
#include "xml_reader_test.moc"
