/*
 * Takes a record with texts in several languages from loading through editing to writing it back,
 * against a fresh test database in each test. InsertPart makes a row with a German text, TPart
 * loads it by its number, and the tests look at the outcome through the record and through the
 * tables. The texts lie in SPRACHE under a number that the row in MAT holds, so both tables have
 * to agree after a write. A refusal is an NqException, and several tests go on after one to see
 * what it left behind.
 */
#include "database/records/editable_record.h"

#include "database/database_keys.h"
#include "foundation/system/errors.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TEditableRecordTest : public QObject
{
    Q_OBJECT

private slots:
    void InsertsAndUpdatesTexts();
    void GivesCopiesTextsOfTheirOwn();
    void TellsWhatChanged();
    void ComparesTextsOrTheirNumbers();
    void RefusesWhatAnUpdateWouldHide();
    void ReportsMissingRows();
    void RefusesWhatIsNotThere();
    void ChangesKeys();
    void ChecksLanguagesInKeys();
    void DeletesTheRowThatWasLoaded();
    void SavesOnlyRowsThatAreThere();
};

namespace {

struct TPart : TArvDatenSatz
{
    TPart() : TArvDatenSatz(MAT) {}
    TPart(TArvDbs& dbs, const QString& number) : TPart() { Load(dbs, {number, ""}); }

    // Throws on demand, so that ChangesKeys can break off an update in the middle of a change of
    // key.
    void KeyChangedHook(TArvDbs&) override
    {
        if (hookFails)
            throw NqException("hook");
    }

    bool hookFails = false;
};

// Goes through the record and not straight to the tables, because the text must get its number and
// its row in SPRACHE along with the part.
void InsertPart(TArvDbs& dbs, const QString& number, const QString& text)
{
    TPart part;
    part.InitEmpty(dbs);
    part.SetValue(MAT, MAT::M_MATNR, number);
    part.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, text);
    part.SetLanguageValue("FR", MAT, MAT::M_TEXTNR, {});
    part.InsertIntoDataBase(dbs);
}

}  // namespace

void TEditableRecordTest::InsertsAndUpdatesTexts()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    InsertPart(dbs, "1", "Schraube");
    QCOMPARE(dbs.GetTableRecordCount(SPRACHE), 1);  // none for the empty text

    TPart part(dbs, "1");
    QCOMPARE(part.GetValue(MAT, MAT::M_TEXTNR, "DE"), "Schraube");
    part.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, {});
    part.SetLanguageValue("EN", MAT, MAT::M_TEXTNR, "Screw");
    part.SetLanguageValue("EN", MAT, MAT::M_BESTNR, QString(30, u'x'));
    // The update has to get by with one warning instead of an exception, and still write both
    // changed texts.
    QStringList warnings;
    part.UpdateInDataBase(dbs, &warnings);
    QCOMPARE(warnings.size(), 1);
    QVERIFY(!part.IsModified());
    // The row keeps text number 1 although the German text it was made for is emptied: the English
    // one is filed under the same number.
    QCOMPARE(part.GetRecord().GetValue(MAT::M_TEXTNR), "1");
    QCOMPARE(dbs.GetMaterialText("DE", {"1", ""}), "");
    QCOMPARE(dbs.GetMaterialText("EN", {"1", ""}), "Screw");
}

void TEditableRecordTest::GivesCopiesTextsOfTheirOwn()
{
    TTestDatabase database;
    InsertPart(database.dbs, "1", "Schraube");
    TPart original(database.dbs, "1");
    TPart copy;
    copy.AssignFrom(original);
    copy.SetValue(MAT, MAT::M_MATNR, "2");
    copy.InsertIntoDataBase(database.dbs);
    // If the copy shared the text number of part 1, this would take the text of part 2 away as
    // well. The one row left in SPRACHE is the copy's.
    original.DeleteFromDataBase(database.dbs);
    QCOMPARE(database.dbs.GetMaterialText("DE", {"2", ""}), "Schraube");
    QCOMPARE(database.dbs.GetTableRecordCount(SPRACHE), 1);
}

void TEditableRecordTest::TellsWhatChanged()
{
    TTestDatabase database;
    InsertPart(database.dbs, "1", "Schraube");
    TPart part(database.dbs, "1");
    part.SetValue(MAT, MAT::T_STAMP, "0");
    QVERIFY(!part.IsModified());

    TArvMultiSprache texts = *part.GetMultiLanguage(MAT, MAT::M_TEXTNR);
    texts.SetText("EN", "Screw");
    part.SetMultiLanguageValue(MAT, MAT::M_TEXTNR, texts);
    QVERIFY(part.IsModified());
    QVERIFY(!part.SameAs(TPart(database.dbs, "1")));
    QVERIFY(part.FieldChanged(MAT, MAT::M_TEXTNR));
    QVERIFY(part.FieldChanged(MAT, MAT::M_TEXTNR, "EN"));
    QVERIFY(!part.FieldChanged(MAT, MAT::M_TEXTNR, "DE"));
    QVERIFY(!part.FieldChanged(MAT, MAT::M_BESTNR));
    QVERIFY(!part.GetMultiLanguage(MAT, MAT::M_BESTNR));
    QString number;
    QCOMPARE(part.GetOriginalMultiLanguage(MAT, MAT::M_TEXTNR, &number)->GetLanguages(), QStringList("DE"));
    QCOMPARE(number, "1");

    part.Revert();
    QVERIFY(!part.IsModified());
    QVERIFY(part.SameAs(TPart(database.dbs, "1")));

    // Another viewer saves the text between our first look at it and the question.
    const TPart untouched(database.dbs, "1");
    QCOMPARE(untouched.GetValue(MAT, MAT::M_TEXTNR, "DE"), "Schraube");
    part.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, "Mutter");
    part.UpdateInDataBase(database.dbs);
    // The answer must rest on the text as this record first read it. Compared with the table as it
    // is now, Schraube against Mutter would look like a change of its own.
    QVERIFY(!untouched.IsModified());
}

// The second argument chooses the measure: false compares the text numbers, true the words. Parts
// 1 and 2 both say Schraube under numbers of their own, so they differ by number and are the same
// by text.
void TEditableRecordTest::ComparesTextsOrTheirNumbers()
{
    TTestDatabase database;
    InsertPart(database.dbs, "1", "Schraube");
    InsertPart(database.dbs, "2", "Schraube");
    InsertPart(database.dbs, "3", "Mutter");
    const auto textsOf = [&](const QString& number) {
        TEditMultiSprachListe texts;
        texts.Init(database.dbs, MAT, TPart(database.dbs, number).GetRecord());
        return texts;
    };
    QVERIFY(textsOf("1").Differs(textsOf("2"), false));
    QVERIFY(textsOf("1").SameAs(textsOf("2"), true));
    QVERIFY(textsOf("1").Differs(textsOf("3"), true));
}

void TEditableRecordTest::RefusesWhatAnUpdateWouldHide()
{
    TTestDatabase update;
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    InsertPart(dbs, "1", "Schraube");
    InsertPart(update.dbs, "1", "Bolzen");
    update.dbs.EmptyTable(MAT);  // it renews the text alone
    update.dbs.ImportMode = true;
    update.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "2"}, {MAT::T_STAMP, "DEL"}}));
    database.config.Write(keys::UpdateIsNew, false);
    QVERIFY(dbs.AttachUpdateDataBase(&update.config));

    // The attached update covers the main database: part 1 has its row here, but its text is read
    // from there. A change to M_BESTNR gets through, while a new text would stay hidden behind
    // Bolzen and is refused, as is a new part 2, which the update lists as DEL.
    TPart part(dbs, "1");
    QCOMPARE(part.GetValue(MAT, MAT::M_TEXTNR, "DE"), "Bolzen");
    part.SetValue(MAT, MAT::M_BESTNR, "7");
    part.UpdateInDataBase(dbs);
    part.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, "Schraube");
    QVERIFY_THROWS_EXCEPTION(NqException, part.UpdateInDataBase(dbs));
    QVERIFY_THROWS_EXCEPTION(NqException, InsertPart(dbs, "2", "Mutter"));
    dbs.AttachUpdateDataBase(nullptr);
    QCOMPARE(dbs.GetMaterialText("DE", {"1", ""}), "Schraube");
    QCOMPARE(dbs.GetTableRecordCount(MAT), 1);
}

void TEditableRecordTest::ReportsMissingRows()
{
    TTestDatabase database;
    TArvDatenSatz icon(ICONS);
    QVERIFY(!icon.IsComplete());
    // A missing row is no exception here: the record gets an error that names table and key, and
    // then counts as complete with empty values.
    icon.Load(database.dbs, {"lost"});
    QVERIFY(icon.GetErrors().GetError(0).message.endsWith("ICONS  Schluessel0 : lost "));
    QVERIFY(icon.IsComplete());
    QCOMPARE(icon.GetValue(ICONS, ICONS::I_ICON), "");
    QVERIFY(!icon.HasField(ICONS, ICONS::I_DATA));
}

void TEditableRecordTest::RefusesWhatIsNotThere()
{
    TTestDatabase database;
    TPart part;
    QVERIFY_THROWS_EXCEPTION(NqException, part.DeleteFromDataBase(database.dbs));
    QVERIFY_THROWS_EXCEPTION(NqException, TArvDatenSatz().InitEmpty(database.dbs));
    part.InitEmpty(database.dbs);
    QVERIFY_THROWS_EXCEPTION(NqException, part.GetValue(INFO, MAT::T_STAMP));
    QCOMPARE(part.GetOriginalValue(INFO, MAT::T_STAMP), "");
    QVERIFY_THROWS_EXCEPTION(NqException, part.SetValue(MAT, "m_matnr", "1"));
    QVERIFY_THROWS_EXCEPTION(NqException, part.SetLanguageValue({}, MAT, MAT::M_TEXTNR, "text"));
    QVERIFY(!part.AcceptsKeyValue("m_matnr", " \t"));
    QVERIFY(part.AcceptsKeyValue(MAT::M_VER, ""));
    QVERIFY(!part.AcceptsKeyValue(MAT::M_BESTNR, "1"));
}

void TEditableRecordTest::ChangesKeys()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    InsertPart(dbs, "1", "Schraube");
    InsertPart(dbs, "2", "Mutter");
    TPart part(dbs, "1");
    QStringList changes;
    part.SetOnKeyChange([&](TArvDatenSatz&, const QString&, const QString& newValue, const QString& oldValue,
                            const QString&) { changes += oldValue + ">" + newValue; });
    part.SetValue(MAT, MAT::M_BESTNR, "x");
    part.SetValue(MAT, MAT::M_MATNR, "2");
    QVERIFY_THROWS_EXCEPTION(NqException, part.UpdateInDataBase(dbs));

    part.SetValue(MAT, MAT::M_MATNR, "3");
    // The callback tells of each step from the value just before it, hence 2>3 and not 1>3. The
    // change of M_BESTNR isn't reported, since it is no part of the key.
    QCOMPARE(changes, QStringList({"1>2", "2>3"}));
    part.hookFails = true;
    QVERIFY_THROWS_EXCEPTION(NqException, part.UpdateInDataBase(dbs));
    // The failed hook has undone the move: the key still counts as changed, and there is no row 3.
    // That lets the same record be saved once the hook succeeds.
    QVERIFY(part.KeyChanged());
    QVERIFY(!part.ExistsInDataBase(dbs));

    part.hookFails = false;
    QVERIFY(part.Save(dbs));
    QVERIFY(!part.KeyChanged());
    QCOMPARE(dbs.GetMaterialText("DE", {"3", ""}), "Schraube");
    QCOMPARE(dbs.GetTableRecordCount(MAT), 2);
}

void TEditableRecordTest::ChecksLanguagesInKeys()
{
    TTestDatabase database;
    TArvDatenSatz chapter(KAPITEL);
    // What is no language is taken here without complaint and refused only on insertion.
    chapter.InitEmptyForLanguage(database.dbs, "??");
    QVERIFY(!chapter.IsModified());
    QVERIFY_THROWS_EXCEPTION(NqException, chapter.InsertIntoDataBase(database.dbs));
    QVERIFY(chapter.HasErrors());
    chapter.InitEmptyForLanguage(database.dbs, "fr");
    chapter.InsertIntoDataBase(database.dbs);
    QCOMPARE(database.dbs.GetTableRecordCount(KAPITEL), 1);
}

void TEditableRecordTest::DeletesTheRowThatWasLoaded()
{
    TTestDatabase database;
    InsertPart(database.dbs, "1", "Schraube");
    InsertPart(database.dbs, "2", "Mutter");
    TPart part(database.dbs, "1");
    // The row to delete is found by the key it was loaded with. By the edited key, part 2 would
    // go.
    part.SetValue(MAT, MAT::M_MATNR, "2");
    part.DeleteFromDataBase(database.dbs);
    QVERIFY(TPart(database.dbs, "1").HasErrors());
    QCOMPARE(database.dbs.GetMaterialText("DE", {"2", ""}), "Mutter");
}

void TEditableRecordTest::SavesOnlyRowsThatAreThere()
{
    TTestDatabase database;
    TScriptedPrompts prompts;
    InsertPart(database.dbs, "1", "Schraube");
    TPart part(database.dbs, "1");
    // The row vanishes behind the record's back. Save answers with false, one prompt and a notice
    // of deletion, whereas UpdateInDataBase throws. A new number doesn't help either, as an update
    // mustn't turn into an insertion.
    database.dbs.EmptyTable(MAT);
    QList<TChange> changes;
    database.dbs.OnChange = [&](TChange change, auto&&...) { changes += change; };
    QVERIFY(!part.Save(database.dbs));
    QCOMPARE(prompts.TakeTexts().size(), 1);
    QCOMPARE(changes, {TChange::AfterDelete});
    QVERIFY_THROWS_EXCEPTION(NqException, part.UpdateInDataBase(database.dbs));

    part.SetValue(MAT, MAT::M_MATNR, "2");
    QVERIFY_THROWS_EXCEPTION(NqException, part.UpdateInDataBase(database.dbs));
}

ORVANE_TEST(TEditableRecordTest)
#include "editable_record_test.moc"
