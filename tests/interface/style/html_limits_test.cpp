/*
 * Checks which texts and HTML are accepted for laying out. The rows come in contrasts: what is
 * refused has a near relative that is accepted, so that a limit can be neither dropped nor drawn
 * too tight unnoticed.
 */
#include "interface/style/html_limits.h"

#include "support/test_runner.h"

class THtmlLimitsTest : public QObject
{
    Q_OBJECT

private slots:
    void RefusesOnlyWhatTakesTooLong_data();
    void RefusesOnlyWhatTakesTooLong();
    void RefusesLongTexts()
    {
        const QString line = QString("M10 8.8 ").repeated(10) + '\n';
        // These are 50'000 lines of 81 characters, about 4 million in all; five times as many are
        // refused.
        QVERIFY(CanLayOutText(line.repeated(50'000)));
        QVERIFY(!CanLayOutText(line.repeated(250'000)));
        QVERIFY(!CanLayOutText(QString("M10 ").repeated(5'000'000)));
        // Only a million characters, fewer than in the accepted text above, so the number of lines
        // must count as well.
        QVERIFY(!CanLayOutText(QString("\n").repeated(1'000'000)));
    }
};

void THtmlLimitsTest::RefusesOnlyWhatTakesTooLong_data()
{
    QTest::addColumn<QString>("html");
    QTest::addColumn<bool>("isFine");
    const auto many = [](int count, const char* html) { return QString::fromLatin1(html).repeated(count); };
    const QString text = many(20'000, "word ");
    QTest::newRow("open tables") << many(3000, "<table><tr><td>") << false;
    // Closing the tables does not help, as it is their depth that costs: twenty within each other
    // are refused, while 2000 in a row are fine.
    QTest::newRow("closed tables") << many(20, "<table><tr><td>") + 'x' + many(20, "</table>") << false;
    QTest::newRow("a long text in ten tables") << many(10, "<TABLE><TD>") + text << false;
    QTest::newRow("open elements") << many(50'000, "<div><span>") << false;
    QTest::newRow("endless list") << "<ul>" + many(50'000, "<li>x</li>") << false;
    // This makes 100'000 cells; the accepted "long table" has more rows but only 32'000 cells.
    QTest::newRow("a price list of ten columns")
        << "<table>" + many(10'000, "<tr><td>1<td>2<td>3<td>4<td>5<td>6<td>7<td>8<td>9<td>10") << false;
    QTest::newRow("a book") << many(3'000'000, "word ") << false;
    QTest::newRow("open comments") << many(50'000, "<!--") << true;

    // The data in the attribute has 15 million characters, as many as "a book", but none of them
    // is text to lay out.
    QTest::newRow("photos within") << many(30, "<img src='data:") + many(3'000'000, "AAAAA") + "'>" << true;
    QTest::newRow("page of the nineties") << many(5, "<table><tr><td>") + text + many(5, "</table>") << true;
    QTest::newRow("long table") << "<table>" + many(16'000, "<tr><td>text<td>text") + "</table>" << true;
    QTest::newRow("tables in a row") << many(2000, "<table><tr><td>text</td></tr></table>") << true;
    QTest::newRow("open paragraphs") << many(50'000, "<p>text<br>") << true;
    QTest::newRow("lists") << many(100, "<ul><li>a<ul><li>b</li></ul></li></ul>") << true;
}

void THtmlLimitsTest::RefusesOnlyWhatTakesTooLong()
{
    QFETCH(QString, html);
    QTEST(CanLayOutHtml(html), "isFine");
}

ORVANE_TEST(THtmlLimitsTest)
#include "html_limits_test.moc"
