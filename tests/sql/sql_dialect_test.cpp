/*
 * Renders the same statements for several databases and compares both the SQL text and the
 * parameter values. Statement sets the hooks for names and wildcards, and PartSearch builds one
 * select that touches the places where the dialects part. Rendering collects the parameters inside
 * the statement object, so Values has to be called after it. The other tests cover how a literal
 * becomes a comparison and a value, how updates are quoted, and which names are refused.
 */
#include "sql/sql_dialect.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "support/test_runner.h"

class TSqlDialectTest : public QObject
{
    Q_OBJECT

private slots:
    void RendersSelects_data();
    void RendersSelects();
    void RendersLiterals_data();
    void RendersLiterals();
    void ShowsValuesInTheHistoryOnly();
    void RefusesWhatIsNoName_data();
    void RefusesWhatIsNoName();
    void KnowsParametersAndTypes();
};

// As engines do: names in lower case, and patterns with the wildcards of SQL.
static TArvSqlStatement Statement(const QString& typeName, bool unicode = true)
{
    // value() throws when the type name is unknown, which ends the test at once.
    TArvSqlStatement statement(SqlStatementClassForType(typeName, unicode).value());
    statement.tableNameHook = WideLowerCase;
    statement.fieldNameHook = WideLowerCase;
    statement.likeValueHook = [](const QString& text) {
        return ReplaceAll(ReplaceAll(text, "*", "%"), "?", "_");
    };
    return statement;
}

// The values come in the order in which their placeholders stand in the text.
static QStringList Values(const TArvSqlStatement& statement)
{
    QStringList values;
    for (int i = 0; i < statement.ParameterCount(); ++i)
        values += statement.GetParameterValue(i);
    return values;
}

// Everything in which the dialects differ.
static TSqlSelect PartSearch()
{
    TSqlSelect select;
    select.distinct = true;
    select.selectList.AddFields("k", {"K_VARI", "K_MATNR"});
    select.mainTable = "MAT";

    TSqlCondition sameMaterial;
    sameMaterial.AddFieldCondition({"MAT", "M_MATNR"}, "=", {"k", "K_MATNR"});
    // The alias k replaces the table name wherever the select refers to this table. The join below
    // has an empty alias, so its fields go by the name SPRACHE.
    select.joins.push_back({TSqlJoinType::Inner, "KATALOG", "k", sameMaterial});
    TSqlCondition germanText;
    germanText.AddFieldCondition({"MAT", "M_TEXT"}, "=", {"SPRACHE", "S_TEXTNR"});
    germanText.AddValueCondition({"SPRACHE", "S_SPRACH"}, "=", "DE");
    select.joins.push_back({TSqlJoinType::LeftOuter, "SPRACHE", {}, germanText});

    TSqlCondition header;
    header.AddFieldCondition({"k", "K_VARI"}, "=", {"k", "K_SACH"});
    // The negation covers the whole group, which is why the header is a condition of its own
    // before it goes into where.
    header.ToggleNot();
    select.where.AddCondition(header);
    select.where.AddFunctionCondition("upper", {"SPRACHE", "S_BENENN"}, "like", "Mutter*M?");
    select.where.AddIsNullCondition({"SPRACHE", "S_BENENN"}, TSqlConnector::Or);

    select.orderBy.AddFields("k", {"K_VARI", "K_MATNR"}, TSqlDirection::Descending);
    // Makes the rendered order use upper() for this field; the second one stays plain.
    select.orderBy.first().caseSensitive = false;
    // Becomes top 10, limit 10 or rownum<11, depending on the dialect. The text expected for
    // Advantage has no limit.
    select.maxRows = 10;
    return select;
}

void TSqlDialectTest::RendersSelects_data()
{
    QTest::addColumn<QString>("typeName");
    QTest::addColumn<bool>("unicode");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("pattern");

    const QString columns = "k.k_vari,k.k_matnr from mat";
    // The part shared by the dialects that write joins with "on". Only the two placeholders vary:
    // the language in the join comes first, the pattern in the where clause second. Oracle has its
    // own text, with the joins moved into the where clause and (+) marking the outer one.
    const auto rest = [](const QString& language, const QString& pattern) {
        return " inner join katalog k on ( (mat.m_matnr = k.k_matnr ) )"
               " left outer join sprache on ( (mat.m_text = sprache.s_textnr ) and (sprache.s_sprach = " +
               language + " ) ) where (not ( (k.k_vari = k.k_sach ) ) ) and (upper(sprache.s_benenn) like " +
               pattern + " ) or (sprache.s_benenn is null ) order by upper(k.k_vari) desc,k.k_matnr desc";
    };
    // Without Unicode the value itself is put in upper case, so no upper() surrounds the
    // placeholder. The wildcard for a single character widens to % on the way: Mutter*M? becomes
    // MUTTER%M%.
    QTest::newRow("Advantage") << "ADSTABLE" << false << "select distinct " + columns + rest(":p_0", ":p_1")
                               << "MUTTER%M%";
    // The placeholders carry no names here, so their order alone ties them to the values.
    QTest::newRow("SQL Server") << "ADOMSSQL" << true
                                << "select distinct top 10 " + columns + rest("?", "upper(?)") << "Mutter%M_";
    QTest::newRow("MySQL") << "MySQLNative" << true
                           << "select distinct " + columns + rest(":p_0", "upper(:p_1)") + " limit 10"
                           << "Mutter%M_";
    QTest::newRow("MySQL without Unicode")
        << "MySQLNative" << false << "select distinct " + columns + rest(":p_0", ":p_1") + " limit 10"
        << "MUTTER%M%";
    // The joins and the limit hold on both sides of the "or".
    QTest::newRow("Oracle") << "OracleNative" << true
                            << "select distinct " + columns +
                                   ",katalog k,sprache where ( (mat.m_matnr = k.k_matnr ) )"
                                   " and ( (mat.m_text = sprache.s_textnr(+) )"
                                   " and (sprache.s_sprach(+) = :p_0 ) )"
                                   " and ( (not ( (k.k_vari = k.k_sach ) ) )"
                                   " and (upper(sprache.s_benenn) like upper(:p_1) )"
                                   " or (sprache.s_benenn is null ) ) and (rownum<11)"
                                   " order by upper(k.k_vari) desc,k.k_matnr desc"
                            << "Mutter%M_";
}

void TSqlDialectTest::RendersSelects()
{
    QFETCH(const QString, typeName);
    QFETCH(const bool, unicode);
    QFETCH(const QString, pattern);
    TArvSqlStatement statement = Statement(typeName, unicode);
    // simplified() folds blanks and line breaks, so the layout doesn't matter here.
    QTEST(statement.RenderSelectWithParams(PartSearch(), true).simplified(), "text");
    QCOMPARE(Values(statement), QStringList({"DE", pattern}));
}

void TSqlDialectTest::RendersLiterals_data()
{
    QTest::addColumn<bool>("unicode");
    QTest::addColumn<QString>("function");
    QTest::addColumn<QString>("comparison");
    QTest::addColumn<QString>("literal");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("value");

    const auto row = [](const char* name, bool unicode, const QString& function, const QString& comparison,
                        const QString& literal, const QString& text, const QString& value) {
        QTest::newRow(name) << unicode << function << comparison << literal << text << value;
    };
    // With "=" the wildcards are plain characters and reach the value unchanged.
    row("equal", true, "", "=", "*_%", "t.f = :p_0", "*_%");
    row("like", true, "", "like", "A*B?", "t.f like :p_0", "A%B_");
    // Quotes around the literal switch the wildcards off: "like" turns into "=", and the blanks
    // inside the quotes are trimmed.
    row("like in quotes", true, "", "like", "' A* '", "t.f = :p_0", "A*");
    // Two quotes stand for the empty text, while a single one is an ordinary character.
    row("two quotes", true, "", "=", "''", "t.f = :p_0", "");
    row("one quote", true, "", "like", "'", "t.f like :p_0", "'");
    // Without a function, the 8-bit value keeps its letter case and its _.
    row("like, 8 bits", false, "", "like", "A*B?", "t.f like :p_0", "A%B_");
    // No umlaut, so "=" stays and the % is an ordinary character.
    row("upper case, 8 bits", false, "upper", "=", "Mutter%", "upper(t.f) = :p_0", "MUTTER%");
    // ö and ß each become %, which only works as a pattern, so "=" turns into "like".
    row("umlaut, 8 bits", false, "upper", "=", "Größe", "upper(t.f) like :p_0", "GR%%E");
    // The quotes alone would give "=", but the % put in for Ö needs "like" again.
    row("umlaut in quotes, 8 bits", false, "upper", "like", "'Öl'", "upper(t.f) like :p_0", "%L");
    row("not an umlaut, 8 bits", false, "upper", "<>", "Öl", "upper(t.f) <> :p_0", "%L");
}

void TSqlDialectTest::RendersLiterals()
{
    QFETCH(const bool, unicode);
    QFETCH(const QString, function);
    QFETCH(const QString, comparison);
    QFETCH(const QString, literal);
    QFETCH(const QString, text);
    TSqlSelect select;
    select.mainTable = "T";
    // An empty function name leaves the field bare, as in t.f.
    select.where.AddFunctionCondition(function, {"T", "F"}, comparison, literal);
    TArvSqlStatement statement = Statement("MySQLNative", unicode);
    // An empty select list is written as *.
    QCOMPARE(statement.RenderSelectWithParams(select, true).simplified(),
             "select * from t where (" + text + " )");
    QTEST(Values(statement).first(), "value");
}

void TSqlDialectTest::ShowsValuesInTheHistoryOnly()
{
    // The value holds a quote and further SQL. As a parameter it stays out of the text; written
    // into the text, its quote must be doubled so that the literal doesn't end early.
    TSqlFieldUpdate update = {"PREISE", "P_TEXT", "x' where 1=1 --", {}};
    update.where.AddValueCondition({"PREISE", "P_MATNR"}, "=", "47'11");
    TArvSqlStatement statement = Statement("OracleNative");
    QCOMPARE(statement.RenderUpdate(update, true).simplified(),
             "update preise set p_text = :p_0 where (preise.p_matnr = :p_1 )");
    // The new value precedes the one of the where clause, as in the text.
    QCOMPARE(Values(statement), QStringList({update.value, "47'11"}));

    statement.SetMultiLine(true);
    // Compared without simplified(), so the blanks and line breaks of the layout count too.
    QCOMPARE(statement.RenderUpdate(update, false),
             " update preise set p_text = 'x'' where 1=1 --' where \r\n  (preise.p_matnr = '47''11' )\r\n");
}

void TSqlDialectTest::RefusesWhatIsNoName_data()
{
    QTest::addColumn<TSqlSelect>("select");
    // The semicolon and the blanks can't be part of a name. Each row puts this text in another
    // place of the select.
    const QString bad = "X;drop table MAT";
    TSqlSelect select;
    select.mainTable = bad;
    QTest::newRow("table") << select;
    select.mainTable = "MAT";
    select.selectList.AddField("MAT", bad);
    QTest::newRow("column") << select;
    // The row above holds its own copy. Clearing removes the earlier bad name, so that each row
    // tests one place alone.
    select.Clear();
    select.joins.push_back({TSqlJoinType::Inner, "MAT", bad, {}});
    QTest::newRow("alias") << select;
    select.Clear();
    select.orderBy.AddField(bad, "M_MATNR");
    QTest::newRow("order") << select;
}

void TSqlDialectTest::RefusesWhatIsNoName()
{
    QFETCH(const TSqlSelect, select);
    // MySQL writes joins behind "on", Oracle in the list of tables, so the two reach names by
    // different ways.
    for (const QString& type : QStringList{"MySQLNative", "OracleNative"})
        QVERIFY_EXCEPTION_THROWN(Statement(type).RenderSelectWithParams(select, true), NqException);
}

void TSqlDialectTest::KnowsParametersAndTypes()
{
    // Type names are matched with their letter case.
    QVERIFY(!SqlStatementClassForType("adstable", true));
    TArvSqlStatement statement = Statement("ADOMSSQL");
    statement.RenderSelectWithParams(PartSearch(), true);
    // Parameters have names even where the text shows just a question mark.
    QCOMPARE(statement.GetParameterName(1), "p_1");
    QVERIFY_EXCEPTION_THROWN(statement.GetParameterName(2), std::out_of_range);
    // Rendering again starts a new list: two parameters, not four.
    statement.RenderSelectWithParams(PartSearch(), true);
    QCOMPARE(statement.ParameterCount(), 2);
    // No line break follows the last line, and an empty value leaves the blank behind the equals
    // sign.
    QCOMPARE(FormatNameValueLines({{"p_0", "DE"}, {"p_1", ""}}), "p_0 = DE\r\np_1 = ");
}

ORVANE_TEST(TSqlDialectTest)
#include "sql_dialect_test.moc"
