/*
 * Checks how a TEditFelder gets its columns, from the table or from a configured list, and what it
 * then tells about visibility, languages, widths and sorting. NamesOf writes a whole list as one
 * line of text, so that order and visibility are compared together. Tests about the list alone
 * fill it through Field and need no database.
 */
#include "configuration/parts_list_description_io.h"
#include "editing/edit_fields.h"
#include "editing/editing_keys.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QFont>

class TEditFieldsTest : public QObject
{
    Q_OBJECT

private slots:
    void LoadsTheColumnsOfATable_data();
    void LoadsTheColumnsOfATable();
    void TakesConfiguredColumnsAndTheirLanguages();
    void KeepsTheVisibleListInStep();
    void LimitsWidthsAndOrdersSortFields();
};

static QString NamesOf(const TEditFelder& fields)  // hidden ones in brackets
{
    QStringList names;
    for (const TEditFeld& field : fields)
        names.append(field.isVisible ? field.GetFieldName() : u'(' + field.GetFieldName() + u')');
    return names.join(u' ');
}

static TEditFeld Field(const QString& key, int width = 0, bool isVisible = true)
{
    return TEditFeld({.key = key, .width = width, .isVisible = isVisible});
}

void TEditFieldsTest::LoadsTheColumnsOfATable_data()
{
    QTest::addColumn<QString>("table");
    QTest::addColumn<int>("version");
    QTest::addColumn<QString>("start");
    QTest::newRow("parts") << MAT << 41 << "M_MATNR M_TEXTNR M_BESTNR M_BESTFLAG (M_VER)";
    QTest::newRow("documents") << DOKU << 41 << "D_NR D_TITEL (D_SPRACH) (D_FILE) (D_VER)";
    QTest::newRow("drawings") << POOL << 41 << "P_IMAGES (P_VER) P_SPRACH P_USAGE (P_IMGTYPE)";
    // Data version 31 has neither P_SPRACH nor P_USAGE, so both are missing here.
    QTest::newRow("old drawings") << POOL << 31 << "P_IMAGES (P_VER) (P_IMGTYPE)";
    QTest::newRow("pool entries") << POOLENTRY << 41 << "PE_IMAGES (PE_VER)";
    QTest::newRow("links") << DOKULINK << 41 << "D_TEXT D_KVARI D_MATNR D_SEITE (D_KVER) (D_MVER)";
    QTest::newRow("any other") << ICONS << 41 << "I_ICON I_HINT T_STAMP";
}

void TEditFieldsTest::LoadsTheColumnsOfATable()
{
    QFETCH(QString, table);
    QFETCH(int, version);
    QFETCH(QString, start);
    TTestDatabase database(version);
    TEditFelder fields;
    fields.LoadTableFields(table, database.config, false);
    // Only the beginning is compared, as a table may have more columns than the row names.
    QCOMPARE(NamesOf(fields).left(start.size()), start);
    QVERIFY(std::ranges::all_of(fields, &TEditFeld::isEditable));
}

void TEditFieldsTest::TakesConfiguredColumnsAndTheirLanguages()
{
    TTestDatabase database;
    TStuecklistenFelder configured;
    // The second "DE" repeats the first column and is dropped, as is the unknown MAT.GONE below.
    // The key fields M_MATNR and M_VER aren't configured, so they are added, but hidden.
    for (const char* language : {"DE", "EN", "DE"})
        configured.Add({.key = "MAT.M_TEXTNR", .language = QString::fromLatin1(language)});
    configured.Add({.key = "MAT.GONE"});
    WriteStuecklistenFelder(database.config, keys::EditMaterials, configured);

    TEditFelder fields;
    fields.LoadTableFields(MAT, database.config, false);
    QCOMPARE(NamesOf(fields), "M_TEXTNR M_TEXTNR (M_MATNR) (M_VER)");
    // While the text stands there in two languages, each column keeps its own. Once one of them is
    // deleted, the remaining column follows the chosen language.
    fields.SetFieldLanguage("FR");
    QCOMPARE(fields.GetField(1).language, "EN");
    fields.Delete(0);
    fields.SetFieldLanguage("FR");
    QCOMPARE(fields.GetField(0).language, "FR");
}

void TEditFieldsTest::KeepsTheVisibleListInStep()
{
    TEditFelder fields;
    for (const TEditFeld& field : {Field("T.A"), Field("T.B", 0, false), Field("T.C"), Field("T.A")})
        fields.AddFeld(field);
    // The list is now D A (B) C A, but the visible one is still A C A: Insert doesn't add to it,
    // and neither does setting isVisible on B below. So C, at index 3, is the visible field 1, and
    // D has no visible index.
    fields.Insert(0, Field("T.D"));
    fields.GetField(2).isVisible = true;
    QCOMPARE(fields.VisibleCount(), 3);
    QCOMPARE(fields.VisibleIndexOf(3), 1);
    QCOMPARE(fields.VisibleIndexOf(0), -1);
    // An index outside the visible list gives null; 3 is the first one past its end.
    QVERIFY(!fields.GetVisibleField(-1) && !fields.GetVisibleField(3));

    // Removes both fields with this key, from both lists, so C moves up to the first visible
    // place.
    fields.RemoveByKey("T.A");
    QCOMPARE(NamesOf(fields), "D B C");
    QCOMPARE(fields.GetVisibleField(0)->key, "T.C");
    // A key needs its table before a dot.
    QVERIFY_THROWS_EXCEPTION(std::logic_error, fields.AddFeld(Field("A")));
}

void TEditFieldsTest::LimitsWidthsAndOrdersSortFields()
{
    TTestDatabase database;
    TEditFelder fields;
    for (const TEditFeld& field : {Field("DOKU.D_TITEL", 80), Field("DOKU.D_NR"), Field("DOKU.D_SPRACH", 2)})
        fields.AddFeld(field);
    // With 30 as the limit, 80 is cut to 30, a missing width becomes 1, and D_SPRACH is widened
    // from 2 to 4.
    QCOMPARE(fields.ComputeColumnWidths(database.config, QFont(), 30).chars, QList({30, 1, 4}));

    // The last field gets position 0 and the first gets 1, so the sort order is the reverse of the
    // list order. D_NR isn't sorted and is left out.
    for (const auto& [index, position] : {std::pair(0, 1), {2, 0}}) {
        fields.GetField(index).Sorted = true;
        fields.GetField(index).SortPosition = position;
    }
    QCOMPARE(NamesOf(fields.GetSortFields()), "D_SPRACH D_TITEL");
}

ORVANE_TEST(TEditFieldsTest)
#include "edit_fields_test.moc"
