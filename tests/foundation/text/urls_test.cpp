/*
 * Pins down which characters encoding escapes, how the same escapes decode as ANSI or as UTF-8,
 * and which spellings of an address count as equal.
 */
#include "foundation/text/urls.h"

#include "support/test_runner.h"

class TUrlsTest : public QObject
{
    Q_OBJECT

private slots:
    void Encodes();
    void Decodes_data();
    void Decodes();
    void Compares();
};

void TUrlsTest::Encodes()
{
    QCOMPARE(UrlEncode("C:\\a_b\\1.htm"), "C:\\a_b\\1.htm");
    QCOMPARE(UrlEncode("/a b-~%\xe4"), "/a%20b%2D%7E%25%E4");
    QCOMPARE(UrlEncodeKeepPercent("a b%20%25"), "a%20b%20%25");
}

// Each row's name is also its input, so a new row has to be named with the escaped text itself.
void TUrlsTest::Decodes_data()
{
    QTest::addColumn<QString>("ansi");
    QTest::addColumn<QString>("utf8");

    QTest::newRow("%41%42") << "AB"
                            << "AB";
    QTest::newRow("%C3%A4x") << "Ã¤x"
                             << "äx";
    QTest::newRow("%80") << "€"
                         << "\uFFFD";
    QTest::newRow("Öl%20%E2%82%AC") << "Öl â‚¬"
                                    << "Öl €";
    QTest::newRow("ab%4") << "ab"
                          << "ab";
}

void TUrlsTest::Decodes()
{
    const QString text = QString::fromUtf8(QTest::currentDataTag());
    QTEST(UrlDecode(text, false).value(), "ansi");
    QTEST(UrlDecode(text, true).value(), "utf8");
    // Characters that are no hex digits make the whole result empty, though a valid %41 follows;
    // an escape cut off by the end of the text is merely dropped.
    QVERIFY(!UrlDecode(text + "%zz%41", true));
}

void TUrlsTest::Compares()
{
    QVERIFY(SameFileUrl("file:///C:/Handbuch%201.htm", "c:/handbuch 1.HTM"));
    QVERIFY(SameFileUrl("file:///home/x.pdf", "/home/x.pdf"));
    QVERIFY(!SameFileUrl("/home/x.pdf", "/home/y.pdf"));
    // The fragment is cut off, then the tail decides: C:/Doku/a.htm ends in Doku/a.htm.
    QVERIFY(SameDocumentTarget("C:\\Doku\\a.htm#teil", "Doku/a.htm"));
    QVERIFY(!SameDocumentTarget("Doku/a.htm", "Doku/b.htm#a.htm"));
    QVERIFY(SameDocumentTarget("Doku/a.htm", "#teil"));
    QVERIFY(IsHttpUrl("HTTPS://example.com"));
    QVERIFY(!IsHttpUrl("httpd.conf"));
}

ORVANE_TEST(TUrlsTest)
#include "urls_test.moc"
