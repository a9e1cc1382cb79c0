/*
 * Checks the lists of whole and of floating-point numbers: their way through text and streams,
 * changes by index, searching and sorting. The helpers Floats and Text turn a row of numbers into
 * a list and a list into one string, so that a test can compare all items and their order at once.
 * Bad input has to leave a defined list behind, and wrong indexes throw.
 */
#include "foundation/containers/number_lists.h"

#include "support/test_runner.h"

class TNumberListsTest : public QObject
{
    Q_OBJECT

private slots:
    void IntsGoToTextAndBack_data();
    void IntsGoToTextAndBack();
    void IntsInsertAndCount();
    void FloatsChangePlaces();
    void FloatsSort();
    void FloatsGoThroughStream();
};

static QString Text(const TFloatList& list)
{
    QStringList texts;
    for (int i = 0; i < list.Count(); ++i)
        texts += QString::number(list.Get(i));
    return texts.join(" ");
}

static TFloatList Floats(std::initializer_list<double> values)
{
    TFloatList list;
    for (const double value : values)
        list.Add(value);
    return list;
}

void TNumberListsTest::IntsGoToTextAndBack_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("isRead");
    QTest::addColumn<QString>("expected");

    QTest::newRow("empty parts") << ";80;;-3;" << true << "80;-3";
    QTest::newRow("nothing") << "" << true << "";
    // Reading stops at the first bad part: the 80 before it stays, the 90 after it is not reached.
    QTest::newRow("no number") << "80;wide;90" << false << "80";
    // 3000000000 is above 2147483647, the largest 32-bit int.
    QTest::newRow("too large") << "80;3000000000" << false << "80";
}

void TNumberListsTest::IntsGoToTextAndBack()
{
    QFETCH(const QString, text);
    TIntList list;
    // This item must be gone in every row, as FromText replaces the content even when it fails.
    list.Add(1);
    QTEST(list.FromText(";", text), "isRead");
    QTEST(list.ToText(";"), "expected");
}

void TNumberListsTest::IntsInsertAndCount()
{
    TIntList list;
    QCOMPARE(list.Add(7), 0);
    // An index equal to the count appends. The list grows from 7 to 7 9, then 5 7 9, and SetCount
    // fills up with 0.
    list.Insert(1, 9);
    list.Insert(0, 5);
    list.SetCount(4);
    QCOMPARE(list.ToText(" "), "5 7 9 0");
    QCOMPARE(list.IndexOf(9), 2);
    QCOMPARE(list.IndexOf(8), -1);
    QVERIFY_EXCEPTION_THROWN(list.Insert(5, 1), std::out_of_range);
    QVERIFY_EXCEPTION_THROWN(list.SetItem(-1, 1), std::out_of_range);
}

void TNumberListsTest::FloatsChangePlaces()
{
    TFloatList list = Floats({0, -1.5, 2, 3});
    // The target index counts after the item is taken out: -1.5 2 3 remain, and place 2 lies
    // before the 3.
    list.Move(0, 2);
    QCOMPARE(Text(list), "-1.5 2 0 3");
    list.Exchange(0, 3);
    list.Delete(1);
    QCOMPARE(Text(list), "3 0 -1.5");
    // Unlike Insert, Move needs the index of an existing item as its target, and 3 items end at
    // index 2.
    QVERIFY_EXCEPTION_THROWN(list.Move(0, 3), std::out_of_range);
    // Adding a list to itself must stop after the three items it had at the start; the result is
    // the index of the first new one.
    QCOMPARE(list.AddList(list), 3);
    QCOMPARE(Text(list), "3 0 -1.5 3 0 -1.5");
    QCOMPARE(list.Find(-1.5), std::optional(2));
    QCOMPARE(list.Find(1.5), std::nullopt);
}

void TNumberListsTest::FloatsSort()
{
    // NaN is neither less nor greater than any number, so a plain comparison would give no valid
    // order; it has to end up last.
    TFloatList list = Floats({3, std::numeric_limits<double>::quiet_NaN(), -1, 2});
    list.Sort();
    QCOMPARE(Text(list), "-1 2 3 nan");
}

void TNumberListsTest::FloatsGoThroughStream()
{
    TFloatList list = Floats({0.1, -7});
    list.max = 12;
    QByteArray bytes;
    QDataStream writer(&bytes, QIODevice::WriteOnly);
    writer << list;
    TFloatList copy = Floats({5});
    QDataStream reader(bytes);
    reader >> copy;
    QCOMPARE(Text(copy), "0.1 -7");
    QCOMPARE(copy.max, 12);

    // The missing bytes belong to the end of the stream. A failed read empties the list instead of
    // keeping old or half-read numbers.
    QDataStream damaged(bytes.chopped(3));
    damaged >> copy;
    QVERIFY(damaged.status() != QDataStream::Ok);
    QCOMPARE(copy.Count(), 0);
}

ORVANE_TEST(TNumberListsTest)
#include "number_lists_test.moc"
