// Which of two stored editions is the newer one.
#include "database/catalogue_edition.h"
#include "support/test_runner.h"

class TCatalogueEditionTest : public QObject
{
    Q_OBJECT

private slots:
    void KnowsTheNewerEdition_data();
    void KnowsTheNewerEdition();
};

void TCatalogueEditionTest::KnowsTheNewerEdition_data()
{
    QTest::addColumn<QString>("newer");
    QTest::addColumn<QString>("older");
    QTest::addColumn<bool>("isNewer");
    // The fourth part outranks the second: 6001000 beats 6000fff although its own second part,
    // from 2026, is earlier than the other's from 2027.
    QTest::newRow("parts") << "9-20260101000000-a-6001000"
                           << "9-20270101000000-b-6000fff" << true;
    QTest::newRow("only prices") << "9-20260101000000-a-6000020"
                                 << "9-20260101000000-a-6000010" << true;
    // A later second part alone proves nothing. With a and 6000010 on both sides, 2027 is not
    // newer than 2026.
    QTest::newRow("a copy") << "9-20270101000000-a-6000010"
                            << "9-20260101000000-a-6000010" << false;
    QTest::newRow("noted without prices") << "9-20260101000000-a-6000"
                                          << "9-20260101000000-a-6000010" << false;
    QTest::newRow("offered with prices") << "9-20260101000000-a-6000010"
                                         << "9-20260101000000-a-6000" << false;
    // 6000 and 6000010 alone give no order, as the rows above show. Here a and b differ as well,
    // so the second part decides, 2027 over 2026.
    QTest::newRow("noted without prices, other contents") << "9-20270101000000-a-6000"
                                                          << "9-20260101000000-b-6000010" << true;
    QTest::newRow("noted without rows") << "9-20270101000000-a"
                                        << "9-20260101000000-b-6000010" << true;
    QTest::newRow("noted without contents") << "9-20270101000000"
                                            << "9-20260101000000-b-6000010" << true;
    // With 5E49000 on both sides the fifth part decides, 2801 over 2712, against the later second
    // part.
    QTest::newRow("the same parts, and a copy of the older version")
        << "9-20270101000000-b-5E49000-2801"
        << "9-20270201000000-a-5E49000-2712" << true;
    QTest::newRow("rows without stamps") << "9-20270101000000-b--2801"
                                         << "9-20270201000000-a--2712" << true;
    // One side has no fifth part, so neither edition may count as newer, even with a later second
    // part and a different third.
    QTest::newRow("a copy, noted without version") << "9-20270201000000-a-5E49000"
                                                   << "9-20270101000000-b-5E49000-2801" << false;
    QTest::newRow("noted with a longer checksum") << "9-20270201000000-0123456789a-5E49000-2801"
                                                  << "9-20270101000000-0123456789abcdef-5E49000" << false;
}

void TCatalogueEditionTest::KnowsTheNewerEdition()
{
    QFETCH(const QString, newer);
    QFETCH(const QString, older);
    QTEST(IsNewerEdition(newer, older), "isNewer");
    // The reverse question must get a no in each row. A row expected false is therefore a pair in
    // which neither edition is newer.
    QVERIFY(!IsNewerEdition(older, newer));
}

ORVANE_TEST(TCatalogueEditionTest)
#include "catalogue_edition_test.moc"
