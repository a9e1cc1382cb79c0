/*
 * Checks how dotted keys are cut into table and field, and how a last part V or W is taken off a
 * key.
 */
#include "foundation/text/field_keys.h"

#include "support/test_runner.h"

class TFieldKeysTest : public QObject
{
    Q_OBJECT

private slots:
    void SplitsAtFirstDot();
    void ParsesKeys_data();
    void ParsesKeys();
};

void TFieldKeysTest::SplitsAtFirstDot()
{
    const TTableField parts = SplitTableField("KATALOG.K_MATNR.V");
    QCOMPARE(parts.table, "KATALOG");
    QCOMPARE(parts.field, "K_MATNR.V");
    // Without a dot the text counts as neither part, so the table stays empty too.
    QVERIFY(SplitTableField("KATALOG").table.isEmpty());
    QVERIFY(SplitTableField("KATALOG").field.isEmpty());
}

void TFieldKeysTest::ParsesKeys_data()
{
    QTest::addColumn<QString>("key");
    QTest::addColumn<bool>("isFlagged");

    // The row name is itself the input that ParsesKeys reads; V and W are both removed, but V
    // alone sets the flag.
    QTest::newRow("KATALOG.MATNR.V") << "KATALOG.MATNR" << true;
    QTest::newRow("KATALOG.MATNR.W") << "KATALOG.MATNR" << false;
    QTest::newRow("KATALOG") << "KATALOG" << false;
    QTest::newRow("") << "" << false;
}

void TFieldKeysTest::ParsesKeys()
{
    const TFieldKey parsed = ParseFieldKey(QString::fromLatin1(QTest::currentDataTag()));
    QTEST(parsed.key, "key");
    QTEST(parsed.isFlagged, "isFlagged");
}

ORVANE_TEST(TFieldKeysTest)
#include "field_keys_test.moc"
