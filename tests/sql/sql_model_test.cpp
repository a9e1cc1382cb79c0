/*
 * Checks how conditions judge a row in memory and how they are written as text. Evaluate returns
 * false only when a row surely fails. Whatever it can't decide passes, and passes just the same
 * when negated, so a row is not lost to a guess. The tables of test rows therefore give the result
 * of a condition together with that of its negation: true for both means undecided.
 */
#include "sql/sql_model.h"

#include "support/test_runner.h"

class TSqlModelTest : public QObject
{
    Q_OBJECT

private slots:
    void ComparesValues_data();
    void ComparesValues();
    void DropsOnlyRowsThatFail_data();
    void DropsOnlyRowsThatFail();
    void WritesConditions();
    void ClearKeepsTheLimit();
};

static TSqlCondition Value(const QString& field, const QString& comparison, const QString& value)
{
    TSqlCondition condition;
    condition.AddValueCondition({"T", field}, comparison, value);
    return condition;
}

// Takes a copy, so the condition of the caller keeps its sense.
static TSqlCondition Not(TSqlCondition condition)
{
    condition.ToggleNot();
    return condition;
}

void TSqlModelTest::ComparesValues_data()
{
    QTest::addColumn<QString>("function");
    QTest::addColumn<QString>("comparison");
    QTest::addColumn<QString>("literal");
    QTest::addColumn<QString>("value");
    QTest::addColumn<bool>("passes");
    QTest::addColumn<bool>("passesNegated");

    const auto row = [](const char* name, const QString& function, const QString& comparison,
                        const QString& literal, const QString& value, bool passes, bool passesNegated) {
        QTest::newRow(name) << function << comparison << literal << value << passes << passesNegated;
    };
    row("equal", "", "=", "A*", "A*", true, false);
    row("longer", "", "=", "A*", "A*B", false, true);
    row("other letter case", "", "=", "AB", "ab", false, true);
    row("upper case", "upper", "=", "öl", "ÖL", true, false);
    // Differs only in blanks at the end, which counts as undecided.
    row("blanks at the end", "", "=", "AB", "AB  ", true, true);
    row("empty", "", "=", "''", "", true, false);
    row("not equal", "", "<>", "A", "A", false, true);
    row("not equal, longer", "", "<>", "A", "AB", true, false);
    row("pattern", "", "like", "A?C*", "ABCD", true, false);
    // The pattern fits the beginning but not the rest, so the row passes either way.
    row("pattern of the beginning", "", "like", "A?C", "ABCD", true, true);
    // The ? needs exactly one character, and AC has none between A and C.
    row("another pattern", "", "like", "A?C", "AC", false, true);
    // In quotes, ? is a plain character and the blank at the end is trimmed, so this is a
    // comparison with A?.
    row("pattern in quotes", "", "like", "'A? '", "A?", true, false);
    row("pattern in quotes, another text", "", "like", "'A?'", "AB", false, true);
    // An order such as 9 before 10 depends on the type of the column, which the text of the row
    // doesn't tell.
    row("left to the database", "", "<", "10", "9", true, true);
    row("another function", "lower", "=", "a", "A", true, true);
}

void TSqlModelTest::ComparesValues()
{
    QFETCH(const QString, function);
    QFETCH(const QString, comparison);
    QFETCH(const QString, literal);
    QFETCH(const QString, value);
    TArvRecord row;
    row.SetValue("T.F", value);
    TSqlCondition condition;
    // The table is t here and T in the row: names are found in any letter case.
    condition.AddFunctionCondition(function, {"t", "F"}, comparison, literal);
    QTEST(condition.Evaluate(row), "passes");
    QTEST(Not(condition).Evaluate(row), "passesNegated");
}

void TSqlModelTest::DropsOnlyRowsThatFail_data()
{
    QTest::addColumn<TSqlCondition>("condition");
    QTest::addColumn<bool>("passes");

    const TSqlCondition yes = Value("A", "=", "1");
    const TSqlCondition no = Value("A", "=", "2");
    // The row has no T.X, so this can't be decided.
    const TSqlCondition unknown = Value("X", "=", "1");
    const auto join = [](const TSqlCondition& a, TSqlConnector connector, const TSqlCondition& b) {
        TSqlCondition group = a;
        group.AddCondition(b, connector);
        return group;
    };
    using enum TSqlConnector;

    QTest::newRow("nothing") << TSqlCondition() << true;
    QTest::newRow("not (yes and yes)") << Not(join(yes, And, yes)) << false;
    QTest::newRow("not (yes and no)") << Not(join(yes, And, no)) << true;
    // The unknown part could be false, so the negated whole could be true.
    QTest::newRow("not (yes and unknown)") << Not(join(yes, And, unknown)) << true;
    // Yes settles the "or" whatever the unknown part is, so the negation surely fails.
    QTest::newRow("not (yes or unknown)") << Not(join(yes, Or, unknown)) << false;
    // One "no" settles the "and" in the same way.
    QTest::newRow("unknown and no") << join(unknown, And, no) << false;
    // "And" binds tighter: yes or (no and no) is yes, whereas reading from left to right would
    // give no.
    QTest::newRow("yes or no and no") << join(join(yes, Or, no), And, no) << true;

    // The rows of a parts list without the assembly's own.
    TSqlCondition header;
    header.AddFieldCondition({"T", "A"}, "=", {"T", "B"});
    header.AddFieldCondition({"T", "A"}, "=", {"T", "C"});
    // All three columns hold 1, so both comparisons are true, yet the negation passes: comparing
    // two columns counts as undecided.
    QTest::newRow("two columns") << Not(header) << true;
    TSqlCondition isNull;
    isNull.AddIsNullCondition({"T", "A"});
    // Passes although T.A holds 1, because a test for null isn't decided here either.
    QTest::newRow("null") << isNull << true;
}

void TSqlModelTest::DropsOnlyRowsThatFail()
{
    QFETCH(const TSqlCondition, condition);
    TArvRecord row;
    for (const QString& name : QStringList{"T.A", "T.B", "T.C"})
        row.SetValue(name, "1");
    QTEST(condition.Evaluate(row), "passes");
}

void TSqlModelTest::WritesConditions()
{
    TSqlCondition condition = Not(Value("A", "like", "x*"));
    // Joins the group that is already negated, so the "not" covers the later conditions as well.
    condition.AddIsNullCondition({"T", "B"}, TSqlConnector::Or);
    // An empty comparison doesn't throw; it is written as an invalid condition.
    condition.AddValueCondition({"T", "C"}, "", "x");
    QCOMPARE(condition.AsText().simplified(),
             "not ( (T.A like 'x*' ) or (T.B is null ) and (( Invalid Condition ) ) )");

    TSqlOrderByFieldList order;
    order.AddField("T", "A");
    QCOMPARE(order.first().AsText(), "T.A asc");
    order.first().caseSensitive = false;
    QCOMPARE(order.first().AsText(), "Upper(T.A) asc");
}

void TSqlModelTest::ClearKeepsTheLimit()
{
    TSqlSelect select;
    select.maxRows = 10;
    select.mainTable = "MAT";
    select.Clear();
    // Clear empties the table name but leaves the limit alone.
    QCOMPARE(select.maxRows, 10);
    QCOMPARE(select.mainTable, "");
}

ORVANE_TEST(TSqlModelTest)
#include "sql_model_test.moc"
