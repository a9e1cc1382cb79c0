/*
 * Checks single records, which hold named text values, and lists of records that can be searched,
 * rearranged and sorted. Record builds a record from pairs of name and value. Column joins one
 * field of all rows with blanks, so that a test can compare the order of a whole list as one text;
 * an empty value shows up there as a blank at the edge.
 */
#include "sql/record.h"

#include "support/test_runner.h"

class TRecordTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsFieldsByName();
    void ConvertsValues();
    void ComparesRecords_data();
    void ComparesRecords();
    void TellsWhatAnUpdateDid();
    void FindsRecords();
    void SortsRecords();
};

using TValues = QList<std::pair<QString, QString>>;

static TArvRecord Record(const TValues& values)
{
    TArvRecord record;
    for (const auto& [name, value] : values)
        record.SetValue(name, value);
    return record;
}

static QString Column(const TArvRecords& records, const QString& name)
{
    QStringList values;
    for (const TArvRecord& record : records)
        values += record.GetValue(name);
    return values.join(u' ');
}

void TRecordTest::FindsFieldsByName()
{
    TArvRecord record;
    record.SetValueWithTag("k_sach", "a", 5);
    record.SetValue("K_VER", "1");
    // Finds the field set first, whatever the letter case: the value becomes b, the tag 5 stays,
    // and the count is 2.
    record.SetValue("K_Sach", "b");
    QCOMPARE(record.FieldCount(), 2);
    QCOMPARE(record.GetField("k_sach").Name(), "K_SACH");
    QCOMPARE(record.GetField("k_sach").value, "b");
    QCOMPARE(record.GetField("k_sach").tag, 5);
    // Unlike GetField, IndexOfField takes the name as it stands, and names are kept in upper case.
    QCOMPARE(record.IndexOfField("k_sach"), -1);
    QVERIFY(record.HasFields({"K_VER", "K_SACH"}));
    // GetValue answers a missing field with an empty text, whereas GetValues below throws.
    QCOMPARE(record.GetValue("K_ART"), "");

    record.DeleteField("k_sach");
    QCOMPARE(record.GetField(0).Name(), "K_VER");
    QVERIFY_EXCEPTION_THROWN(record.DeleteField("k_sach"), std::out_of_range);
    QVERIFY_EXCEPTION_THROWN(record.GetValues({"K_VER", "K_SACH"}), std::out_of_range);
}

void TRecordTest::ConvertsValues()
{
    TArvRecord record;
    record.SetBoolean("F", true);
    QCOMPARE(record.GetValue("F"), "1");
    record.SetFloat("F", 1.5);
    QCOMPARE(record.GetValue("F"), "1.5");
    // Needs more than 32 bits.
    record.SetInt64("F", -5'000'000'000);
    QCOMPARE(record.GetField("F").AsInt64(), -5'000'000'000);
    const QDateTime time(QDate(2026, 12, 26), QTime(7, 5, 9));
    record.SetDateTime("F", time);
    QCOMPARE(record.GetValue("F"), "20261226T070509");
    QCOMPARE(record.GetField("F").AsDateTime(), time);
    // A null time is stored as an empty text.
    record.SetDateTime("F", {});
    QCOMPARE(record.GetValue("F"), "");
    // AsDateTime also reads this second form of eight characters.
    QCOMPARE(TArvField("T_STAMP", "5FA20000").AsDateTime().date(), QDate(2026, 12, 26));
}

void TRecordTest::ComparesRecords_data()
{
    QTest::addColumn<TValues>("first");
    QTest::addColumn<TValues>("second");
    QTest::addColumn<bool>("equals");
    QTest::addColumn<bool>("equalsWithoutMissing");

    QTest::newRow("other order") << TValues{{"A", "1"}, {"B", "2"}} << TValues{{"B", "2"}, {"A", "1"}} << true
                                 << true;
    QTest::newRow("another value") << TValues{{"A", "1"}} << TValues{{"A", "2"}} << false << false;
    // A missing field equals an empty one.
    QTest::newRow("missing and empty")
        << TValues{{"A", "1"}} << TValues{{"A", "1"}, {"B", ""}} << true << true;
    QTest::newRow("missing") << TValues{{"A", "1"}} << TValues{{"A", "1"}, {"B", "2"}} << false << true;
    QTest::newRow("ignored") << TValues{{"A", "1"}, {"T_STAMP", "x"}} << TValues{{"A", "1"}, {"T_STAMP", "y"}}
                             << true << true;
    // Both records have two fields, so the equal count must not hide that B is missing from the
    // first.
    QTest::newRow("ignored beside a missing one")
        << TValues{{"A", "1"}, {"T_STAMP", "x"}} << TValues{{"A", "1"}, {"B", "2"}} << false << true;
}

void TRecordTest::ComparesRecords()
{
    QFETCH(const TValues, first);
    QFETCH(const TValues, second);
    QTEST(Record(first).Equals(Record(second), {"T_STAMP"}), "equals");
    // Either side may lack a field, so Equals has to give the same answer both ways round.
    QTEST(Record(second).Equals(Record(first), {"T_STAMP"}), "equals");
    QTEST(Record(first).EqualsEx(Record(second), {"T_STAMP"}, true), "equalsWithoutMissing");
}

void TRecordTest::TellsWhatAnUpdateDid()
{
    QVERIFY(Record({{"T_STAMP", "UPD"}}).IsFromUpdate());
    QVERIFY(Record({{"T_STAMP", "DEL"}}).IsDeleted());
    TArvRecord record = Record({{"T_STAMP", "5FA20000"}});
    QVERIFY(!record.IsFromUpdate() && !record.IsDeleted());
    record.SetFromUpdate(true);
    // The mark is copied along with the record, and Clear takes it away.
    QVERIFY(TArvRecord(record).IsFromUpdate());
    record.Clear();
    QVERIFY(!record.IsFromUpdate());
}

void TRecordTest::FindsRecords()
{
    TArvRecords records;
    // Count is read before the record is added, so N numbers the rows 0, 1, 2.
    for (const QString& name : QStringList{"a", "b", "a"})
        records.Add(Record({{"K", name}, {"N", QString::number(records.Count())}}));
    // A negative start searches from the first row; a start behind the last row finds nothing.
    QCOMPARE(records.IndexOfValues({{"K", "a"}}, -5), 0);
    QCOMPARE(records.IndexOfValues({{"K", "a"}}, 1), 2);
    QCOMPARE(records.IndexOfValues({{"K", "a"}}, 3), -1);
    // Here a missing field doesn't match an empty value, unlike in Equals.
    QCOMPARE(records.IndexOfValues({{"K", "a"}, {"X", ""}}), -1);
    QCOMPARE(records.IndexOfRecord(records.GetRecord(2)), 2);

    // The list may be appended to itself: 0 1 2 0 1 2. The first exchange gives 1 0 2 0 1 2, the
    // second has no row 6 and changes nothing, and Delete removes the 2 at index 2.
    records.AppendCopies(records);
    records.Exchange(0, 1);
    records.Exchange(0, 6);
    records.Delete(2);
    QCOMPARE(Column(records, "N"), "1 0 0 1 2");
    QVERIFY_EXCEPTION_THROWN(records.Delete(5), std::out_of_range);
}

void TRecordTest::SortsRecords()
{
    TArvRecords records;
    for (const QString& number : QStringList{"10", "", "9", "b", "B"})
        records.Add(Record({{"N", number}, {"G", number.isEmpty() ? "2" : "1"}}));
    // The empty name is passed over. As text, 10 comes before 9; b stays before B, where character
    // codes would put B first.
    records.Sort({"G", "", "N"});
    QCOMPARE(Column(records, "N"), "10 9 b B ");
    records.Delete(3);
    records.Delete(2);
    // As numbers, the empty value comes first and 9 precedes 10.
    records.SortByKinds({{"N", TSortKind::Number}});
    QCOMPARE(Column(records, "N"), " 9 10");
    // The third member turns the order round for its own field only.
    records.SortByKinds({{"G", TSortKind::Text, true}, {"N", TSortKind::Natural, true}});
    QCOMPARE(Column(records, "N"), " 10 9");

    records.Add(Record({{"G", "0"}}));
    // The last record has no N. Sort throws and leaves the rows in their order.
    QVERIFY_EXCEPTION_THROWN(records.Sort({"N"}), std::out_of_range);
    QCOMPARE(Column(records, "G"), "2 1 1 0");
}

ORVANE_TEST(TRecordTest)
#include "record_test.moc"
