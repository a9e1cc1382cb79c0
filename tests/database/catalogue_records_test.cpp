/*
 * Checks that parts, assembly headers, positions and tree nodes treat the catalogue tables as one
 * unit: a changed key is carried into the rows that refer to it, or the call throws and the stored
 * rows stay as they were. The tests build their own database, load a record by its key, change
 * fields in memory and then write, so a record has to remember the loaded key beside the edited
 * one. AddReferences and References give the rename and delete tests their picture of before and
 * after. The tests share only m_spy, so a failure set on it must be cleared again.
 */
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/records/catalogue_node.h"
#include "foundation/system/errors.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

class TCatalogueRecordsTest : public QObject
{
    Q_OBJECT

private slots:
    void RenamesParts_data();
    void RenamesParts();
    void RenamesAssemblies_data();
    void RenamesAssemblies();
    void RefusesKeysOfOtherAssemblies();
    void MovesNotesBesideThoseOfADeletedAssembly();
    void RefusesWhatAnUpdateWouldHide();
    void KeepsTextsOfDeletedAndHiddenRows();
    void DeletesAssemblies();
    void ChangesNothingWhenAStepFails();
    void SavesTheMaterialOfAHeader();
    void AnswersForPositions();
    void ReadsQuantities();
    void WalksNodes();
    void RenamesNodes();

private:
    TEngineSpy m_spy;
};

// MOTOR gets a row in each table that can refer to an assembly, and PUMP some beside them.
static void AddReferences(TArvDbs& dbs)
{
    // A table that the data version does not have is skipped, so the same setup serves 2.0 and
    // 4.1.
    const auto add = [&](const QString& table, const TArvKey& values) {
        if (dbs.GetConfig().GetDataBaseDescription()->HasTable(table))
            dbs.InsertRecord(table, MakeRecord(values));
    };
    for (const QString& name : QStringList{"MOTOR", "PUMP"}) {
        // Two positions for each assembly, so that losing one row of PUMP can be told from losing
        // both.
        for (const QString& position : QStringList{"00001", "00002"})
            add(INFO, {{INFO::I_VARI, name}, {INFO::I_VER, "A"}, {INFO::I_LFDNR, position}});
        add(ZUSATZ, {{ZUSATZ::Z_VARI, name}, {ZUSATZ::Z_VER, "A"}});
        add(IMAGES, {{IMAGES::I_TIFFNAME, name}, {IMAGES::I_VER, "A"}, {IMAGES::I_BLATT, "1"}});
        add(DOKULINK, {{DOKULINK::D_KVARI, name}, {DOKULINK::D_KVER, "A"}});
        add(CUSTPROP, {{CUSTPROP::C_KVARI, name}, {CUSTPROP::C_KVER, "A"}});
    }
    add(STRUKT, {{STRUKT::S_KVARI, "MOTOR"}, {STRUKT::S_KVER, "A"}});
    add(NOTIZ, {{NOTIZ::N_TYP, "S"}, {NOTIZ::N_KVARI, "MOTOR"}, {NOTIZ::N_KVER, "A"}});
}

// The table of each row that names the assembly.
static QString References(TArvDbs& dbs, const QString& number, const QString& version)
{
    // Each place is a table with its number column and its version column. KATALOG is listed twice
    // because a row can belong to the assembly or contain it as a sub-assembly.
    const QList<QStringList> places = {{KATALOG, KATALOG::K_VARI, KATALOG::K_VER},
                                       {KATALOG, KATALOG::K_SACH, KATALOG::K_SVER},
                                       {INFO, INFO::I_VARI, INFO::I_VER},
                                       {ZUSATZ, ZUSATZ::Z_VARI, ZUSATZ::Z_VER},
                                       {IMAGES, IMAGES::I_TIFFNAME, IMAGES::I_VER},
                                       {DOKULINK, DOKULINK::D_KVARI, DOKULINK::D_KVER},
                                       {CUSTPROP, CUSTPROP::C_KVARI, CUSTPROP::C_KVER},
                                       {STRUKT, STRUKT::S_KVARI, STRUKT::S_KVER},
                                       {NOTIZ, NOTIZ::N_KVARI, NOTIZ::N_KVER}};
    QStringList tables;
    // The table name is repeated for each matching row, so two INFO rows give "INFO INFO". A lost
    // or doubled row thus changes the text just as a lost table does.
    for (const QStringList& place : places)
        if (dbs.GetConfig().GetDataBaseDescription()->HasTable(place[0]))
            tables += QStringList(
                dbs.ReadRecords(place[0], {{place[1], number}, {place[2], version}}).Count(), place[0]);
    return tables.join(u' ');
}

void TCatalogueRecordsTest::RenamesParts_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::addColumn<bool>("linksCount");
    // The two versions lie on either side of a change: under 3.5 a DOKULINK row neither follows
    // the renamed part nor makes it count as used, under 3.6 it does both.
    QTest::newRow("3.5") << 35 << false;
    QTest::newRow("3.6") << 36 << true;
}

void TCatalogueRecordsTest::RenamesParts()
{
    QFETCH(int, dataVersion);
    QFETCH(bool, linksCount);
    TTestCatalogue catalogue(dataVersion);
    TArvDbs& dbs = catalogue.dbs;
    dbs.InsertRecord(DOKULINK, MakeRecord({{DOKULINK::D_MATNR, "4711"}, {DOKULINK::D_MVER, "A"}}));
    TMaterial part;
    part.Load(dbs, {"4711", "A"});
    part.SetValue(MAT, MAT::M_MATNR, "M8");
    // The field already says M8, which no row names yet, so the answer has to come from the stored
    // key 4711.
    QVERIFY(part.IsInUse(dbs));
    part.UpdateInDataBase(dbs);
    QCOMPARE(ColumnOf(dbs.ReadRecords(KATALOG, {{KATALOG::K_MATNR, "M8"}}), KATALOG::K_VARI),
             "BEARING MOTOR PUMP");
    QCOMPARE(ColumnOf(dbs.ReadAllRecords(DOKULINK), DOKULINK::D_MATNR),
             linksCount ? QString("M8") : QString("4711"));
    // With the positions gone, only the DOKULINK row is left to keep the part in use.
    dbs.EmptyTable(KATALOG);
    QCOMPARE(part.IsInUse(dbs), linksCount);
}

void TCatalogueRecordsTest::RenamesAssemblies_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::newRow("2.0") << 20;
    QTest::newRow("4.1") << 41;
}

void TCatalogueRecordsTest::RenamesAssemblies()
{
    QFETCH(int, dataVersion);
    TTestCatalogue catalogue(dataVersion);
    TArvDbs& dbs = catalogue.dbs;
    AddReferences(dbs);
    // Taken before the rename as the yardstick: the new key must end up with exactly these rows
    // and the old key with none.
    const QString ofMotor = References(dbs, "MOTOR", "A");
    const QString ofPump = References(dbs, "PUMP", "A");
    TKnotenDaten header;
    header.Load(dbs, {"MOTOR", "A"});
    header.SetAssemblyNumber("DRIVE");
    // Number and version change together, so rows have to be found by the old pair and rewritten
    // to the new one in a single update.
    header.SetValue(KATALOG, KATALOG::K_VER, "B");
    header.UpdateInDataBase(dbs);
    QVERIFY(header.IsValidHeader());
    QCOMPARE(References(dbs, "MOTOR", "A"), "");
    QCOMPARE(References(dbs, "DRIVE", "B"), ofMotor);
    // PUMP contains MOTOR, so one of its positions is rewritten, but the rows that name PUMP
    // itself must keep their key.
    QCOMPARE(References(dbs, "PUMP", "A"), ofPump);
}

void TCatalogueRecordsTest::RefusesKeysOfOtherAssemblies()
{
    TTestCatalogue catalogue;
    // HEADLESS gets a position but no header, so looking for a header alone would not show that
    // the number is taken.
    catalogue.dbs.InsertRecord(KATALOG, MakeRecord(PositionKey({{"HEADLESS", "A"}, "00009"})));
    TKnotenDaten header;
    header.Load(catalogue.dbs, {"MOTOR", "A"});
    // The same header object is tried twice. After the refusal for PUMP it still has to refuse
    // HEADLESS.
    for (const QString& number : QStringList{"PUMP", "HEADLESS"}) {
        header.SetValue(KATALOG, KATALOG::K_VARI, number);
        QVERIFY_THROWS_EXCEPTION(NqException, header.UpdateInDataBase(catalogue.dbs));
    }
}

void TCatalogueRecordsTest::MovesNotesBesideThoseOfADeletedAssembly()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    // DRIVE has no header, only a note of the kind that a deleted assembly leaves behind. Both
    // notes have the same N_TYP and N_LFDNR, so changing N_KVARI alone would make their keys
    // collide.
    for (const QString& assembly : QStringList{"DRIVE", "MOTOR"})
        dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TYP, "S"},
                                            {NOTIZ::N_KVARI, assembly},
                                            {NOTIZ::N_KVER, "A"},
                                            {NOTIZ::N_LFDNR, "00001"},
                                            {NOTIZ::N_TITEL, assembly}}));
    TKnotenDaten header;
    header.Load(dbs, {"MOTOR", "A"});
    header.SetAssemblyNumber("DRIVE");
    header.UpdateInDataBase(dbs);
    // Both titles are expected, so the moved note neither replaces the one already there nor gets
    // lost.
    QCOMPARE(ColumnOf(dbs.ReadRecords(NOTIZ, {{NOTIZ::N_KVARI, "DRIVE"}}), NOTIZ::N_TITEL), "DRIVE MOTOR");
}

void TCatalogueRecordsTest::RefusesWhatAnUpdateWouldHide()
{
    // Declared before the catalogue and therefore destroyed after it, because the catalogue is
    // handed the address of this config.
    TTestDatabase update;
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    update.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"}, {MAT::M_VER, "A"}}));
    update.dbs.InsertRecord(KATALOG, MakeRecord(PositionKey({{"MOTOR", "A"}, "00009"})));
    catalogue.config.Write(keys::UpdateIsNew, false);
    // From here on the update's rows for part 4711 and for position 00009 of MOTOR lie over the
    // catalogue's own, and a write to the catalogue would not show through them.
    QVERIFY(dbs.AttachUpdateDataBase(&update.config));

    TMaterial part;
    part.Load(dbs, {"4711", "A"});
    QVERIFY_THROWS_EXCEPTION(NqException, part.Save(dbs));
    QVERIFY_THROWS_EXCEPTION(NqException, part.DeleteFromDataBase(dbs));
    TKnotenDaten header;
    header.Load(dbs, {"MOTOR", "A"});
    header.SetAssemblyNumber("DRIVE");  // the update's position would stay behind
    QVERIFY_THROWS_EXCEPTION(NqException, header.UpdateInDataBase(dbs));
    QVERIFY_THROWS_EXCEPTION(NqException, header.DeleteFromDataBase(dbs));
    // A refusal must come without side effects: after the failed rename and the failed deletion
    // the header is still found under its old key.
    QVERIFY(dbs.AssemblyHeaderExists({"MOTOR", "A"}));

    QVERIFY(dbs.AttachUpdateDataBase(&catalogue.config));  // here, what is written is what is read
    QVERIFY(part.Save(dbs));
}

void TCatalogueRecordsTest::KeepsTextsOfDeletedAndHiddenRows()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    TMaterial part;
    part.Load(dbs, {"4711", "A"});
    part.DeleteFromDataBase(dbs);
    // Hides each MAT row from reading while the part is inserted again, so the insert cannot
    // depend on seeing the row it has just written.
    dbs.OnSkipRow = [](const QString& table, const auto&) { return table == MAT; };
    part.InsertIntoDataBase(dbs);
    // The hook has to go before the check, which reads the text through the same database object.
    dbs.OnSkipRow = {};
    QCOMPARE(dbs.GetMaterialText("EN", {"4711", "A"}), "Screw");
}

void TCatalogueRecordsTest::DeletesAssemblies()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    AddReferences(dbs);
    // A third link, from PUMP to its sub-assembly MOTOR. It belongs to PUMP's key but must go with
    // MOTOR.
    dbs.InsertRecord(DOKULINK, MakeRecord(*DocumentLinksKey({{"PUMP", "A"}, {"MOTOR", "A"}}, 41)));
    TKnotenDaten header;
    header.InitEmpty(dbs);
    header.DeleteFromDataBase(dbs);  // parts have no K_SACH either

    header.Load(dbs, {"MOTOR", "A"});
    QVERIFY(header.IsInUse(dbs));
    // Deletion has to go by the loaded key. Going by the edited field would wipe out PUMP instead
    // of MOTOR.
    header.SetAssemblyNumber("PUMP");  // and never saved
    header.DeleteFromDataBase(dbs);
    // Notes outlive their assembly, which is how the leftovers in
    // MovesNotesBesideThoseOfADeletedAssembly can come about.
    QCOMPARE(References(dbs, "MOTOR", "A"), "NOTIZ");
    QCOMPARE(ColumnOf(dbs.ReadAllRecords(KATALOG), KATALOG::K_MATNR),
             "PUMP BEARING 4713 4711 PUMP 4711 4712 BEARING");
    // Of the four INFO rows, both of MOTOR's go, and PUMP's 00001 goes with the position that held
    // MOTOR. Only PUMP's 00002 remains.
    QCOMPARE(ColumnOf(dbs.ReadAllRecords(INFO), INFO::I_LFDNR), "00002");
    QCOMPARE(ColumnOf(dbs.ReadAllRecords(IMAGES), IMAGES::I_TIFFNAME), "PUMP");
    QCOMPARE(dbs.GetTableRecordCount(DOKULINK), 1);
}

void TCatalogueRecordsTest::ChangesNothingWhenAStepFails()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    AddReferences(dbs);
    const QString before = References(dbs, "MOTOR", "A");
    TKnotenDaten header;
    header.Load(dbs, {"MOTOR", "A"});
    // Makes one step in the middle of the deletion fail, so rows removed by earlier steps have to
    // come back.
    m_spy.failing = "DeleteRecords DOKULINK";
    QVERIFY_THROWS_EXCEPTION(NqException, header.DeleteFromDataBase(dbs));
    // The spy belongs to the test class, so a failure left set would also hit the updates below
    // and the tests that follow.
    m_spy.failing.clear();
    QCOMPARE(References(dbs, "MOTOR", "A"), before);

    header.SetAssemblyNumber("DRIVE");
    header.SetValue(MAT, MAT::M_MATNR, "4711");  // the last step finds it taken
    QVERIFY_THROWS_EXCEPTION(NqException, header.UpdateInDataBase(dbs));
    QCOMPARE(References(dbs, "MOTOR", "A"), before);

    // The same object is used once more: after two failed calls it must still know that its stored
    // key is MOTOR, or this update would find nothing to rename.
    header.SetValue(MAT, MAT::M_MATNR, "MOTOR");
    header.UpdateInDataBase(dbs);
    QCOMPARE(References(dbs, "DRIVE", "A"), before);
}

void TCatalogueRecordsTest::SavesTheMaterialOfAHeader()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    const int parts = dbs.GetTableRecordCount(MAT);
    TKnotenDaten header;
    header.InitEmpty(dbs);
    header.SetAssemblyNumber("VALVE");
    header.InsertIntoDataBase(dbs);
    // A header without a material number must not leave a nameless row in MAT.
    QCOMPARE(dbs.GetTableRecordCount(MAT), parts);

    // The header's reference and the material's own key are separate fields. Both are set here so
    // that the update creates V1 and points to it.
    header.SetValue(KATALOG, KATALOG::K_MATNR, "V1");
    header.SetValue(MAT, MAT::M_MATNR, "V1");
    header.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, "Ventil");
    header.UpdateInDataBase(dbs);
    // Only the material's key changes this time. The header's K_MATNR has to follow it from V1 to
    // V2 without being set.
    header.SetValue(MAT, MAT::M_MATNR, "V2");
    header.UpdateInDataBase(dbs);
    // An unrelated change after the rename shows that the object does not write the outdated V1
    // back.
    header.SetValue(KATALOG, KATALOG::K_EBENE, "Group");
    header.UpdateInDataBase(dbs);

    TKnotenDaten stored;
    stored.Load(dbs, {"VALVE", ""});
    QCOMPARE(stored.GetValue(KATALOG, KATALOG::K_LFDNR), "00000");
    QCOMPARE(stored.GetMaterialNumber(), "V2");
    QCOMPARE(stored.GetValue(MAT, MAT::M_TEXTNR, "DE"), "Ventil");

    // Leaves the header pointing to a material that does not exist. Saving a text for it has to
    // create the row anew under V2.
    dbs.DeleteRecordWithTexts(MAT, {{MAT::M_MATNR, "V2"}});  // the header still names it
    stored.Load(dbs, {"VALVE", ""});
    stored.SetLanguageValue("DE", MAT, MAT::M_TEXTNR, "Hahn");
    stored.UpdateInDataBase(dbs);
    QCOMPARE(dbs.GetNodeCaption({"VALVE", ""}, "DE"), "V2 (Hahn)");
}

void TCatalogueRecordsTest::AnswersForPositions()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    AddReferences(dbs);
    TStueckListenEntry screw;
    screw.Load(dbs, {"PUMP", "A", "00002"});
    TStuecklistenFelder columns;
    // The same text is asked for twice: with EN it gives Screw, without a language the German
    // Schraube.
    columns.Add({.key = "MAT.M_TEXTNR", .language = "EN", .isMultiLanguage = true});
    columns.Add({.key = "MAT.M_TEXTNR", .isMultiLanguage = true});
    for (const QString& key : QStringList{"KATALOG.K_MENGE", "INFO.I_LFDNR", "PREISE.P_PREIS"})
        columns.Add({.key = key});
    // The price stays empty although the part search in the select test finds 0.35 for 4711, so
    // this path does not look prices up.
    QCOMPARE(screw.FillFieldValues(dbs, columns), QStringList({"Screw", "Schraube", "4", "00002", ""}));
    QCOMPARE(screw.GetValue(INFO, INFO::I_VARI), "PUMP");
    QCOMPARE(screw.GetValue(PREISE, PREISE::P_PREIS), "");

    TStueckListenEntry other;
    other.Load(dbs, {"MOTOR", "A", "00002"});
    // The list names the fields to leave out of the comparison. The two positions differ in
    // assembly and quantity, so leaving out K_VARI alone is not enough.
    QVERIFY(screw.MatchesPart(dbs, other, {KATALOG::K_VARI, KATALOG::K_MENGE}));
    QVERIFY(!screw.MatchesPart(dbs, other, {KATALOG::K_VARI}));
    other.AssignEntry(screw);
    QVERIFY(other.SameAs(screw));
    other.SetValue(MAT, MAT::M_BESTNR, "new");
    QVERIFY(other.FieldChanged(MAT, MAT::M_BESTNR));
    QVERIFY(!other.SameAs(screw));

    // AddReferences has already stored a link for PUMP as a whole. It does not count for the
    // position; only a link that also names the part does.
    QVERIFY(!screw.IsInUse(dbs));
    dbs.InsertRecord(DOKULINK, MakeRecord({{DOKULINK::D_KVARI, "PUMP"},
                                           {DOKULINK::D_KVER, "A"},
                                           {DOKULINK::D_MATNR, "4711"},
                                           {DOKULINK::D_MVER, "A"}}));
    QVERIFY(screw.IsInUse(dbs));
}

void TCatalogueRecordsTest::ReadsQuantities()
{
    TTestDatabase database;
    TStueckListenEntry position;
    position.InitEmpty(database.dbs);
    // Comma and point both work as decimal sign. Anything but a plain number gives -1, including
    // empty text, a trailing blank, an exponent and a span such as 1-2.
    const std::pair<QString, double> cases[] = {{"2", 2},   {"0,5", 0.5}, {"1.5", 1.5}, {"", -1},
                                                {"2 ", -1}, {"1e3", -1},  {"1-2", -1}};
    for (const auto& [text, quantity] : cases) {
        position.SetValue(KATALOG, KATALOG::K_MENGE, text);
        QCOMPARE(position.GetQuantity(), quantity);
    }
}

void TCatalogueRecordsTest::WalksNodes()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    // PUMP now contains MOTOR twice, which is what the two ways of loading children differ in
    // below.
    catalogue.AddSubAssembly("PUMP", "MOTOR");
    // Stored without its leading zeros, the position must still come second. Compared as text, "2"
    // would sort behind "00005".
    dbs.UpdateRecord(KATALOG, PositionKey({{"PUMP", "A"}, "00002"}), MakeRecord({{KATALOG::K_LFDNR, "2"}}));
    for (const QString& sheet : QStringList{"2", "10"})
        dbs.InsertRecord(
            IMAGES,
            MakeRecord({{IMAGES::I_TIFFNAME, "PUMP"}, {IMAGES::I_VER, "A"}, {IMAGES::I_BLATT, sheet}}));
    TKatalogKnoten root;
    root.Load(dbs, {catalogueRoot}, "EN");
    QVERIFY(root.GetCaption().endsWith("Gesamter Katalog"));
    QCOMPARE(root.GetAssemblyNumber(), "0");
    QVERIFY(root.IsComplete());
    TKatalogKnotenList machines;
    root.LoadChildren(machines, false);
    QCOMPARE(machines.Count(), 1);

    TKatalogKnoten& pump = machines.GetNode(0);
    QCOMPARE(pump.GetCaption(), "PUMP (Pumpe)");
    QCOMPARE(pump.GetLevel(), "Machine");
    QCOMPARE(pump.GetPartsList().Count(), 5);
    QCOMPARE(pump.GetPartsList().GetEntry(1).GetSequenceNumber(), "2");
    // Sheets go by text, unlike positions: "10" comes before "2" although it was inserted later.
    QCOMPARE(pump.GetSheets().GetItem(0).GetValue(IMAGES, IMAGES::I_BLATT), "10");
    QVERIFY(pump.IsComplete());
    TKatalogKnotenList groups;
    pump.LoadChildren(groups, false);
    QCOMPARE(groups.Count(), 3);
    // With true, repeated assemblies are loaded once: MOTOR, BEARING, MOTOR shrinks from three
    // nodes to two, and BEARING keeps index 1.
    pump.LoadChildren(groups, true);
    QCOMPARE(groups.Count(), 2);
    QCOMPARE(groups.IndexOfAssembly({"BEARING", "A"}), 1);
}

void TCatalogueRecordsTest::RenamesNodes()
{
    TTestCatalogue catalogue;
    AddReferences(catalogue.dbs);
    TKatalogKnoten source;
    source.Load(catalogue.dbs, {"MOTOR", "A"}, "EN");
    TKatalogKnoten copy;
    copy.AssignFrom(source);
    QCOMPARE(copy.GetCaption(), "MOTOR (Engine)");
    // Changing the key on the node's data must reach the parts list and the sheets the node holds,
    // while the source of the copy keeps MOTOR.
    copy.GetNodeData().SetValue(KATALOG, KATALOG::K_VARI, "DRIVE");
    QCOMPARE(copy.GetPartsList().GetEntry(1).GetAssemblyNumber(), "DRIVE");
    QCOMPARE(copy.GetSheets().GetItem(0).GetValue(IMAGES, IMAGES::I_TIFFNAME), "DRIVE");
    QCOMPARE(source.GetPartsList().GetEntry(1).GetAssemblyNumber(), "MOTOR");

    copy.GetNodeData().UpdateInDataBase(catalogue.dbs);
    // Reading the database under the new key shows that the positions were moved along with the
    // header.
    source.Load(catalogue.dbs, {"DRIVE", "A"});
    QCOMPARE(source.GetPartsList().Count(), 2);
}

ORVANE_TEST(TCatalogueRecordsTest)
#include "catalogue_records_test.moc"
