/*
 * Checks how configured positions order picture names, and that the settings of a data type
 * survive being written to a key and read back.
 */
#include "configuration/type_config.h"

#include "configuration/config_file.h"
#include "support/test_runner.h"

class TTypeConfigTest : public QObject
{
    Q_OBJECT

private slots:
    void SortsPicturesByPosition_data();
    void SortsPicturesByPosition();
    void PriceWithCurrencyComesBack();
};

void TTypeConfigTest::SortsPicturesByPosition_data()
{
    QTest::addColumn<QStringList>("names");
    QTest::addColumn<QStringList>("sorted");  // none: the order is not to be had

    QTest::newRow("unknown ones last") << QStringList{"X", "B", "Y", "A"} << QStringList{"A", "B", "X", "Y"};
    QTest::newRow("twice") << QStringList{"B", "A", "B"} << QStringList{"A", "B", "B"};
    // C and D share position 3. C, listed first, holds it and can be sorted; D cannot, so the next
    // row gets no order at all.
    QTest::newRow("same position, first one") << QStringList{"C", "A"} << QStringList{"A", "C"};
    QTest::newRow("same position, second one") << QStringList{"D", "A"} << QStringList{};
}

void TTypeConfigTest::SortsPicturesByPosition()
{
    QFETCH(const QStringList, names);
    // X is not listed and Y has -1; both count as unknown and go last, in the order they came.
    const TPictureTypeConfig settings{true, {{"A", 1}, {"B", 2}, {"C", 3}, {"D", 3}, {"Y", -1}}};
    QTEST(settings.SortByConfig(names).value_or(QStringList()), "sorted");
}

void TTypeConfigTest::PriceWithCurrencyComesBack()
{
    const QTemporaryDir folder;
    TArvConfigXMLFast config(folder.filePath("Arv.nqk"));
    const TPriceTypeConfig price = {.priceLandCode = "DE"};
    WriteTypeConfiguration(config, "F", price);
    QVERIFY(ReadTypeConfiguration(config, "F", TDataType::Price) == TTypeConfig(price));
    // Writing another type has to clear what the price left below F, or old subkeys would remain
    // there.
    WriteTypeConfiguration(config, "F", TBooleanTypeConfig());
    QVERIFY(config.ReadSubKeyNames("F").isEmpty());
}

ORVANE_TEST(TTypeConfigTest)
#include "type_config_test.moc"
