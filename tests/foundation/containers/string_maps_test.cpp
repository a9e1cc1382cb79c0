/*
 * Checks the maps from texts to texts, numbers and owned objects, and the one from numbers to
 * texts. The tests cover the order of the keys, replacing and removing entries, the form as
 * separated text, and the release of owned objects. Which calls tolerate a missing key or index
 * and which throw differs from method to method, so both outcomes are fixed here.
 */
#include "foundation/containers/string_maps.h"

#include "support/test_runner.h"

class TStringMapsTest : public QObject
{
    Q_OBJECT

private slots:
    void SortsKeysByCodeUnitsUnlessSwitchedOff();
    void RemovesWhatIsThere();
    void GoesToTextAndBack_data();
    void GoesToTextAndBack();
    void CountsByKey();
    void OwnsObjects();
    void KeepsTextsByNumber();
};

// Runs all keys together in the map's order; the tests use keys of one letter, so the result stays
// readable.
static QString Keys(const TMapStrToStr& map)
{
    QString keys;
    for (const auto& [key, value] : map)
        keys += key;
    return keys;
}

void TStringMapsTest::SortsKeysByCodeUnitsUnlessSwitchedOff()
{
    TMapStrToStr map;
    for (const QString& key : QStringList{"b", "A", "a"})
        map.SetValue(key, key + "1");
    QCOMPARE(Keys(map), "Aab");
    QCOMPARE(map.IndexOfKey("B"), -1);

    // Switching sorting off leaves the entries where they are. New keys go to the end, while a
    // known key is changed in its place.
    map.SetSorted(false);
    map.SetValue("C", "2");
    map.SetValue("a", "3");
    QCOMPARE(Keys(map), "AabC");
    QCOMPARE(map.GetValueDefault("C", "none"), "2");

    // Sorting again moves C (code 67) before a (97), and each value has to move with its key.
    map.SetSorted(true);
    QCOMPARE(Keys(map), "ACab");
    QCOMPARE(map.GetValueDefault("a", "none"), "3");
    QCOMPARE(map.GetValueDefault("c", "none"), "none");
}

void TStringMapsTest::RemovesWhatIsThere()
{
    TMapStrToStr map;
    map.FromText(";", "a;1;b;2;c;3");
    map.Remove("x");
    // Three pairs end at index 2. A missing key and indexes on either side of the range are
    // ignored.
    map.DeleteAt(3);
    map.DeleteAt(-1);
    map.Remove("b");
    QCOMPARE(Keys(map), "ac");
    // Two pairs are left. For the same index GetKey answers with an empty text, but GetPair
    // throws.
    QCOMPARE(map.GetKey(2), "");
    QVERIFY_EXCEPTION_THROWN(map.GetPair(2), std::out_of_range);
}

void TStringMapsTest::GoesToTextAndBack_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("expected");

    QTest::newRow("empty") << ""
                           << "";
    QTest::newRow("pairs") << "b;2;a;1"
                           << "a;1;b;2;";
    // A key without a value part is dropped, whereas an empty value between two separators counts.
    QTest::newRow("unpaired last part") << "a;1;b"
                                        << "a;1;";
    QTest::newRow("empty value") << "a;;b;2;"
                                 << "a;;b;2;";
}

void TStringMapsTest::GoesToTextAndBack()
{
    QFETCH(const QString, text);
    TMapStrToStr map;
    // FromText has to remove this entry, even when the text is empty.
    map.SetValue("old", "x");
    map.FromText(";", text);
    QTEST(map.ToText(";"), "expected");

    map.Clear();
    // A separator inside a key would shift all later parts when read, so it is written as an
    // underscore. The key does not come back unchanged.
    map.SetValue("a;b", "c");
    QCOMPARE(map.ToText(";"), "a_b;c;");
}

void TStringMapsTest::CountsByKey()
{
    TMapStrToInt map;
    map.SetValue("b", 2);
    map.SetValue("a", 1);
    map.SetValue("b", 3);
    QCOMPARE(map.Count(), 2);
    // b was set first but stands at 1, behind a, so this map sorts its keys too.
    QCOMPARE(map.IndexOfKey("b"), 1);
    QCOMPARE(map.TryGetValue("b"), std::optional(3));
    QCOMPARE(map.TryGetValue("B"), std::nullopt);
}

void TStringMapsTest::OwnsObjects()
{
    // The use count shows how many owners are alive: this one and one for each entry in the map.
    const auto object = std::make_shared<int>(0);
    TMapStrToObject<std::shared_ptr<int>> map;
    map.SetObject("b", std::make_unique<std::shared_ptr<int>>(object));
    map.SetObject("a", std::make_unique<std::shared_ptr<int>>(object));
    // Replacing b must release its former object: 1 + 2 gives 3 owners, where a leak would give 4.
    map.SetObject("b", std::make_unique<std::shared_ptr<int>>(object));
    // This map keeps the order of adding, so b stays first.
    QCOMPARE(map.GetPair(0).first, "b");
    QCOMPARE(object.use_count(), 3);
    QVERIFY(!map.GetObject("c"));
    map.Clear();
    QCOMPARE(object.use_count(), 1);
}

void TStringMapsTest::KeepsTextsByNumber()
{
    TMapIntToStr map;
    map.SetValue(5, "five");
    // Setting number 5 makes room for 0 to 5, which is 6 places.
    QCOMPARE(map.Count(), 6);
    QCOMPARE(map.TryGetValue(5), std::optional<QString>("five"));
    // Number 3 has a place but was never set, and 6 lies behind the end; both give nothing, while
    // a negative number throws.
    QCOMPARE(map.TryGetValue(3), std::nullopt);
    QCOMPARE(map.TryGetValue(6), std::nullopt);
    QVERIFY_EXCEPTION_THROWN(map.TryGetValue(-1), std::out_of_range);
}

ORVANE_TEST(TStringMapsTest)
#include "string_maps_test.moc"
