/*
 * Checks the texts in SPRACHE, which are found by field name, text number and language, and the
 * enum tokens and key values that are read by name. A row keeps only a text number:
 * WriteMultiLanguageField sets it together with the texts, and DeleteRecordWithTexts removes row
 * and texts together. Older data versions behave differently, so two cases also open such a
 * database.
 */
#include "database/catalogue_database.h"

#include "foundation/system/errors.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TTextsTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsTextsWithTheirRow();
    void FindsTextsOfLongFieldNamesBySelect();
    void ReplacesMisspeltLanguages();
    void DeletesTextsOfOneTableOnly();
    void SharesTextsInOldCatalogues();
    void FindsFreeTextNumbers();
    void WritesAllTextsOrNone();
    void NamesTokens();
    void KeepsKeyValues();

private:
    TEngineSpy m_spy;
};

static const TArvKey partKey = {{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}};

// Uses a key as a plain list of pairs: the name is the language, the value is the text.
static TArvMultiSprache Texts(const TArvKey& texts)
{
    TArvMultiSprache result;
    for (const TArvKeyField& text : texts)
        result.SetText(text.name, text.value);
    return result;
}

void TTextsTest::KeepsTextsWithTheirRow()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    dbs.InsertRecord(MAT, MakeRecord(partKey));
    dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", "Schraube"}, {"FR", "Vis"}}));
    // The text number was taken from the part number.
    QCOMPARE(dbs.ReadRecord(MAT, partKey)->GetValue(MAT::M_TEXTNR), "4711");
    QCOMPARE(dbs.GetMaterialText("FR", {"4711", "A"}), "Vis");

    dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", "Bolzen"}}));
    // A language that is not named in the call keeps its text.
    QVERIFY(dbs.LoadTexts("MAT.M_TEXTNR", "4711").IsEqual(Texts({{"DE", "Bolzen"}, {"FR", "Vis"}})));

    // An empty text deletes its row. With the last one gone, the number in MAT is cleared too, so
    // that it does not point to nothing.
    dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", ""}, {"FR", ""}}));
    QCOMPARE(dbs.ReadRecord(MAT, partKey)->GetValue(MAT::M_TEXTNR), "");
    QVERIFY(dbs.IsTableEmpty(SPRACHE));

    dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", "Mutter"}}));
    dbs.DeleteRecordWithTexts(MAT, partKey);
    QVERIFY(dbs.IsTableEmpty(MAT));
    QVERIFY(dbs.IsTableEmpty(SPRACHE));
    // An empty key names no single row and is refused.
    QVERIFY_THROWS_EXCEPTION(NqException, dbs.WriteMultiLanguageField(MAT, {}, MAT::M_TEXTNR, {}));
}

void TTextsTest::FindsTextsOfLongFieldNamesBySelect()
{
    TTestDatabase database;
    const QString field = "KATALOG.K_BESCHREIBUNG";  // more than S_FELD takes
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    database.dbs.WriteTexts(field, "1", Texts({{"DE", "links"}}));
    // The search is made with the full name, so it has to be shortened just as it was when the
    // text was written.
    QCOMPARE(database.dbs.ReadRecordsBySelect(SPRACHE, {{SPRACHE::S_FELD, field}}).Count(), 1);

    TSqlSelect select;
    select.mainTable = MAT;
    select.joins = {{TSqlJoinType::Inner, SPRACHE, "s0", {}}};
    // The same must hold for a value in a join condition, which takes another path than a key.
    select.joins[0].on.AddValueCondition({"s0", SPRACHE::S_FELD}, "=", field);
    QCOMPARE(database.dbs.OpenSelect(select).ReadQueryField(SPRACHE::S_BENENN), "links");
}

void TTextsTest::ReplacesMisspeltLanguages()
{
    TTestDatabase database;
    // Inserted directly, since WriteTexts might correct the spelling.
    for (const QString& language : QStringList{"de", "fr"})
        database.dbs.InsertRecord(SPRACHE, MakeRecord({{SPRACHE::S_FELD, "MAT.M_TEXTNR"},
                                                       {SPRACHE::S_TEXTNR, "1"},
                                                       {SPRACHE::S_SPRACH, language},
                                                       {SPRACHE::S_BENENN, "old"}}));
    database.dbs.WriteTexts("MAT.M_TEXTNR", "1", Texts({{"DE", "new"}}));
    // The new text takes the place of the "de" row instead of standing beside it, so two rows
    // remain. The "fr" row is untouched but is read as "FR".
    QVERIFY(database.dbs.LoadTexts("MAT.M_TEXTNR", "1").IsEqual(Texts({{"FR", "old"}, {"DE", "new"}})));
    QCOMPARE(database.dbs.GetTableRecordCount(SPRACHE), 2);
}

void TTextsTest::DeletesTextsOfOneTableOnly()
{
    TTestDatabase database;
    database.dbs.WriteTexts("ENUM.E_TEXT", "1", Texts({{"DE", "a"}}));
    database.dbs.WriteTexts("ENUMLINK.E_TEXT", "1", Texts({{"DE", "b"}}));
    // ENUM is also the beginning of ENUMLINK, so a comparison of the first letters without the
    // point would delete both texts.
    database.dbs.DeleteTextsOfTables({ENUM});
    QCOMPARE(database.dbs.GetText("ENUM.E_TEXT", "DE", "1"), "");
    QCOMPARE(database.dbs.GetText("ENUMLINK.E_TEXT", "DE", "1"), "b");
}

void TTextsTest::SharesTextsInOldCatalogues()
{
    TTestDatabase database(19);
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    database.dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", "Schraube"}}));
    // In data version 19 the field does not count and the number alone finds the text.
    QCOMPARE(database.dbs.GetText("ANY.FIELD", "DE", "4711"), "Schraube");
    database.dbs.DeleteRecordWithTexts(MAT, partKey);
    QCOMPARE(database.dbs.GetText("ANY.FIELD", "DE", "4711"), "Schraube");  // another row may have it
}

void TTextsTest::FindsFreeTextNumbers()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    // A free number is given out as wished. A used one gets something put in front of it with an
    // underscore, and without a wish only that front part remains.
    QCOMPARE(dbs.NewTextNumber("MAT.M_TEXTNR", "4711"), "4711");
    dbs.WriteTexts("MAT.M_TEXTNR", "4711", Texts({{"DE", "a"}}));
    QVERIFY(dbs.NewTextNumber("MAT.M_TEXTNR", "4711").endsWith("_4711"));
    QVERIFY(dbs.NewTextNumber("MAT.M_TEXTNR", {}).endsWith("_"));
}

void TTextsTest::WritesAllTextsOrNone()
{
    TTestDatabase database;
    database.dbs.InsertRecord(MAT, MakeRecord(partKey));
    database.dbs.WriteMultiLanguageField(MAT, partKey, MAT::M_TEXTNR, Texts({{"DE", "Schraube"}}));
    // The deletion fails at the texts. The MAT row must then be back as well, since
    // GetMaterialText needs both the row and its text.
    m_spy.failing = "DeleteRecords SPRACHE";
    QVERIFY_THROWS_EXCEPTION(NqException, database.dbs.DeleteRecordWithTexts(MAT, partKey));
    // This class has no init that would do it, so the failure has to be lifted here or it would
    // last into later cases.
    m_spy.failing.clear();
    QCOMPARE(database.dbs.GetMaterialText("DE", {"4711", "A"}), "Schraube");
}

void TTextsTest::NamesTokens()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    // ENUMLINK ties the field to the enum STATE, and the ENUM rows list its tokens. Each token
    // serves as its own text number here.
    dbs.InsertRecord(ENUMLINK,
                     MakeRecord({{ENUMLINK::E_FELD, "MAT.M_STATUS"}, {ENUMLINK::E_VALUE, "STATE"}}));
    for (const QString& token : QStringList{"N", "O"}) {
        dbs.InsertRecord(
            ENUM, MakeRecord({{ENUM::E_NAME, "STATE"}, {ENUM::E_TOKEN, token}, {ENUM::E_TEXT, token}}));
        dbs.WriteTexts("ENUM.E_TEXT", token, Texts({{"DE", "Text " + token}}));
    }
    QCOMPARE(dbs.GetEnumTokensOfField(MAT, MAT::M_STATUS), QStringList({"N", "O"}));
    QCOMPARE(dbs.GetEnumText("STATE", "O", "DE"), "Text O");
    // An unknown token gives an empty text and no exception.
    QCOMPARE(dbs.GetEnumText("STATE", "X", "DE"), "");
}

void TTextsTest::KeepsKeyValues()
{
    TTestDatabase database;
    database.dbs.WriteKeyValue("a", "1");
    // Replaces the value under the same name; the number is kept as text with a decimal point.
    database.dbs.WriteKeyValueFloat("a", 2.5);
    QCOMPARE(database.dbs.ReadKeyValue("a"), "2.5");
    TTestDatabase old(34);
    // In data version 34 the value is dropped without an exception, and reading gives an empty
    // text.
    old.dbs.WriteKeyValue("a", "1");
    QCOMPARE(old.dbs.ReadKeyValue("a"), "");
}

ORVANE_TEST(TTextsTest)
#include "catalogue_database_texts_test.moc"
