/*
 * Exercises pool drawings, their hotspot rows and the sheets that name them, against temporary
 * test databases; one slot checks only how running numbers are filled in. TPool writes drawing
 * files with side files, stores them through TPoolZeichnung and flattens tables into one string,
 * so that a single comparison covers both the contents and the order of rows. The other slots
 * follow a drawing from attaching and replacing its file to renaming and deleting it. Some of them
 * make a step fail and then check that the tables, the image and the objects in memory still hold
 * the former state.
 */
#include "database/database_keys.h"
#include "database/records/drawing_import.h"
#include "database/records/running_numbers.h"
#include "database/records/sheet_records.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "pictures/hotspot_files.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDrawingRecordsTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsNumbersAscending();
    void RenumbersHotspots();
    void ReplacesTheDrawingOfOneLanguage();
    void AsksViewsForEmbeddedHotspots();
    void KeepsAllWhenAFileIsRefused();
    void KeepsAllWhenTheHotspotsFail();
    void RefusesWhatAnUpdateWouldHide();
    void DeletesOwnedFilesWithTheLastCopy();
    void RenamesDrawingsOfOldCatalogues();
    void RenamesAndDeletesEntries();
};

namespace {

struct TPool : TTestDatabase
{
    using TTestDatabase::TTestDatabase;

    // It holds its own name, and its side file a hotspot for each key.
    QString MakeFile(const QString& name, const QStringList& keys) const
    {
        // With its name as content, an image read back from the database tells which file it came
        // from.
        WriteTextToFile(folder.filePath(name), name.toUtf8());
        THotSpotLinksArray links;
        for (const QString& key : keys)
            links.AddSenRow(key, "T", "1", "2", "3", "4");
        WriteSenFile(SenFileName(folder.filePath(name)), links);
        return folder.filePath(name);
    }

    // QVERIFY returns from the function it stands in, hence the void result. By default a failure
    // here ends only this helper, and the calling slot goes on.
    void AddDrawing(const QString& language, const QStringList& keys)
    {
        TPoolZeichnung drawing;
        drawing.InitEmpty(dbs);
        QVERIFY(drawing.AttachDrawingFile(dbs, MakeFile("first.xv2", keys)));
        drawing.SetImages("D1");
        // Catalogues whose drawing key has no language skip this, so the language passed in has no
        // effect there.
        if (drawing.HasLanguageKey())
            drawing.SetValue(POOL, POOL::P_SPRACH, language);
        drawing.InsertIntoDataBase(dbs);
    }

    void AddSheet()
    {
        dbs.InsertRecord(IMAGES, MakeRecord({{IMAGES::I_TIFFNAME, "PUMP"}, {IMAGES::I_IMAGES, "D1"}}));
    }

    // An empty field leaves nothing between its slashes: "D1//1" is hotspot 1 of drawing D1
    // without a language. Rows keep the order in which the table returns them, so the expected
    // strings depend on it.
    QString Rows(const QString& table, const QStringList& fields)
    {
        QStringList rows;
        for (const TArvRecord& row : dbs.ReadAllRecords(table)) {
            QStringList values;
            for (const QString& field : fields)
                values += row.GetValue(field);
            rows += values.join(u'/');
        }
        return rows.join(u' ');
    }
    QString Hotspots() { return Rows(LINKS, {LINKS::L_IMAGES, LINKS::L_SPRACH, LINKS::L_TEXT}); }
};

}  // namespace

void TDrawingRecordsTest::KeepsNumbersAscending()
{
    // A number that does not exceed the one before it is replaced, by the middle if there is room.
    // In {10, 5, 30} the 5 becomes 20. In {10, 10, 11} nothing fits between 10 and 11, so the
    // second becomes 20, and 11, now too low, becomes 30. A zero counts as missing when a number
    // follows, as in {0, 5}, but stays when it stands alone. Numbers that already ascend are kept,
    // even 100000 with its six digits.
    const std::pair<std::vector<int>, std::vector<int>> cases[] = {{{-123, -123, -123}, {10, 20, 30}},
                                                                   {{10, 5, 30}, {10, 20, 30}},
                                                                   {{10, 10, 11}, {10, 20, 30}},
                                                                   {{10, 11, 11}, {10, 11, 21}},
                                                                   {{0, 5}, {2, 5}},
                                                                   {{0, 1}, {10, 20}},
                                                                   {{-1}, {10}},
                                                                   {{0}, {0}},
                                                                   {{1, 100000}, {1, 100000}}};
    // The binding copies each pair, because NumberBetween changes the vector in place and the
    // table is const.
    for (auto [numbers, expected] : cases) {
        NumberBetween(numbers);
        QCOMPARE(numbers, expected);
    }
    // Long lists get smaller steps than 10: 1500 numbers ending at 7500 are 5 apart on average,
    // 10000 numbers ending at 10000 are 1 apart.
    for (const auto& [count, last] : {std::pair(1500, 7500), std::pair(10000, 10000)}) {
        std::vector<int> numbers(size_t(count), missingRunningNumber);
        NumberBetween(numbers);
        QCOMPARE(numbers.back(), last);
    }
    // The 1 has to be replaced by something above 99995, and the usual step of 10 would lead to
    // 100005, which no longer fits five digits.
    std::vector<int> tooHigh = {99995, 1};
    QVERIFY_THROWS_EXCEPTION(NqException, NumberBetween(tooHigh));
}

void TDrawingRecordsTest::RenumbersHotspots()
{
    TPool pool;
    // The hotspot with the empty key is dropped before numbering, so it leaves no gap between
    // 00001 and 00002.
    pool.AddDrawing("DE", {"1", "", "2"});
    QCOMPARE(pool.Rows(LINKS, {LINKS::L_LFDNR, LINKS::L_TEXT}), "00001/1 00002/2");
    TPoolZeichnung drawing;
    drawing.Load(pool.dbs, {"D1", "", "DE", ""});
    auto hotSpot = std::make_unique<THotSpot>();
    hotSpot->InitEmpty(pool.dbs);
    drawing.GetHotSpots().Add(std::move(hotSpot));
    drawing.SetImages("D2");
    drawing.UpdateInDataBase(pool.dbs);
    // The existing hotspots keep their numbers and the added one gets 2 + 10 = 12. All three move
    // to D2 together with the drawing.
    QCOMPARE(pool.Rows(LINKS, {LINKS::L_IMAGES, LINKS::L_SPRACH, LINKS::L_LFDNR}),
             "D2/DE/00001 D2/DE/00002 D2/DE/00012");

    pool.dbs.UpdateRecord(LINKS, {{LINKS::L_TEXT, "1"}}, MakeRecord({{LINKS::L_LFDNR, "x"}}));
    THotSpotListe damaged;
    // Init must not throw yet: the rows are read, and the number "x" is noticed, only when the
    // list is first used.
    damaged.Init(pool.dbs, drawing.GetDrawingKey());
    QVERIFY_THROWS_EXCEPTION(NqException, damaged.Count());
    // Deleting has to work even though one hotspot number is unreadable, or a damaged drawing
    // could never be removed.
    drawing.Load(pool.dbs, {"D2", "", "DE", ""});
    drawing.DeleteFromDataBase(pool.dbs);
    QVERIFY(pool.dbs.IsTableEmpty(LINKS));
}

void TDrawingRecordsTest::ReplacesTheDrawingOfOneLanguage()
{
    TPool pool;
    pool.AddDrawing("", {"1"});
    pool.AddDrawing("DE", {"2"});
    TPoolZeichnung drawing;
    drawing.Load(pool.dbs, {"D1", "", "DE", ""});
    QVERIFY(drawing.AttachDrawingFile(pool.dbs, pool.MakeFile("second.jt", {"3", "4"})));
    // Attaching writes the hotspots at once, before the drawing itself is updated. The following
    // update must neither double them nor touch the drawing without a language.
    QCOMPARE(pool.Hotspots(), "D1//1 D1/DE/3 D1/DE/4");
    QVERIFY(drawing.IsModified());
    drawing.UpdateInDataBase(pool.dbs);
    QCOMPARE(pool.Hotspots(), "D1//1 D1/DE/3 D1/DE/4");
    QCOMPARE(pool.Rows(POOL, {POOL::P_IMGTYPE}), "xv2 jt");
    QCOMPARE(pool.dbs.ReadPoolImage({"D1"}), "first.xv2");
    QCOMPARE(pool.dbs.ReadPoolImage({"D1", "", "DE"}), "second.jt");

    drawing.RemoveDrawing(pool.dbs);
    QCOMPARE(pool.Hotspots(), "D1//1");
}

void TDrawingRecordsTest::AsksViewsForEmbeddedHotspots()
{
    TPool pool;
    // What the reader supplies takes the place of the side file: key 1 from there is not stored,
    // and " 7 " is stored without its blanks.
    RegisterEmbeddedHotspotReader([](const QString&, THotSpotLinksArray& links, auto&&...) {
        links.AddHotspotRow(" 7 ", "B", "more", "", "0", "0", "0", "0");
    });
    // The registration does not belong to the pool, so it would outlive this slot. A guard removes
    // it even when a failed comparison returns early.
    const QScopeGuard unregister([] { RegisterEmbeddedHotspotReader({}); });
    pool.AddDrawing("", {"1"});
    QCOMPARE(pool.Rows(LINKS, {LINKS::L_TEXT, LINKS::L_TEXTVER, LINKS::L_EXTINFO}), "7/B/more");
    // For this file the side file counts, although the reader is still registered.
    QCOMPARE(ReadHotspotsOfDrawing(pool.config, pool.MakeFile("scan.tif", {"1"})).GetText(0), "1");
}

void TDrawingRecordsTest::KeepsAllWhenAFileIsRefused()
{
    TPool pool;
    pool.AddDrawing("", {"1"});
    TPoolZeichnung drawing;
    drawing.Load(pool.dbs, {"D1", "", "", ""});
    // Its content is its name, so it begins with "BM" like a real bitmap, but nothing usable
    // follows. The signature alone must not be enough.
    const QString damaged = pool.MakeFile("BM.bmp", {"2"});
    QVERIFY(!drawing.AttachDrawingFile(pool.dbs, damaged));
    QVERIFY(!drawing.AttachDrawingFile(pool.dbs, pool.MakeFile("text.tif", {"2"})));
    QVERIFY(!drawing.AttachDrawingFile(pool.dbs, pool.folder.filePath("missing.jt")));
    QVERIFY(!drawing.IsModified());

    drawing.SetImages("D2");
    // Attaching the file this way does not check it, so the refusal comes only with the update,
    // after the rename to D2 has been prepared.
    drawing.SetAttachedFile(damaged, false);
    QVERIFY_THROWS_EXCEPTION(NqException, drawing.UpdateInDataBase(pool.dbs));
    // The object must still know that its rename is pending, while the tables keep D1.
    QVERIFY(drawing.KeyChanged());
    QCOMPARE(pool.Hotspots(), "D1//1");
    QCOMPARE(pool.dbs.ReadPoolImage({"D1"}), "first.xv2");
}

void TDrawingRecordsTest::KeepsAllWhenTheHotspotsFail()
{
    TEngineSpy spy;
    TPool pool;
    pool.AddDrawing("", {"1"});
    TPoolZeichnung drawing;
    drawing.Load(pool.dbs, {"D1", "", "", ""});
    // The reference is taken before the failure on purpose: the list must keep this very object,
    // as it is read again at the end.
    const THotSpot& hotSpot = drawing.GetHotSpots().GetItem(0);
    // The spy makes the engine fail at this operation, in the middle of replacing the hotspots.
    // Image, type and hotspots must all return to their former values.
    spy.failing = "DeleteRecords LINKS";
    QVERIFY_THROWS_EXCEPTION(NqException,
                             drawing.AttachDrawingFile(pool.dbs, pool.MakeFile("new.jt", {"2"})));
    QCOMPARE(pool.dbs.ReadPoolImage({"D1"}), "first.xv2");
    QCOMPARE(drawing.GetValue(POOL, POOL::P_IMGTYPE), "xv2");
    QCOMPARE(hotSpot.GetValue(LINKS, LINKS::L_TEXT), "1");
}

void TDrawingRecordsTest::RefusesWhatAnUpdateWouldHide()
{
    TPool update;
    TPool pool;
    // Both databases hold D1. With the update attached, a change to the pool's own D1 would be
    // stored but not seen, so it is refused.
    update.AddDrawing("", {});
    pool.AddDrawing("", {"1"});
    pool.config.Write(keys::UpdateIsNew, false);
    QVERIFY(pool.dbs.AttachUpdateDataBase(&update.config));
    TPoolZeichnung drawing;
    drawing.Load(pool.dbs, {"D1", "", "", ""});
    QVERIFY_THROWS_EXCEPTION(NqException,
                             drawing.AttachDrawingFile(pool.dbs, pool.MakeFile("new.jt", {"2"})));
    // The file exists by now, because MakeFile ran as an argument of the previous check. The
    // exception is therefore not about a missing file.
    QVERIFY_THROWS_EXCEPTION(NqException, pool.dbs.ImportPoolImage({"D1"}, pool.folder.filePath("new.jt")));
    QCOMPARE(pool.Hotspots(), "D1//1");
}

void TDrawingRecordsTest::DeletesOwnedFilesWithTheLastCopy()
{
    TPool pool;
    const QString file = pool.MakeFile("own.jt", {});
    TPoolZeichnung drawing;
    // The true makes the drawing own the file, and AssignPool shares that ownership.
    drawing.SetAttachedFile(file, true);
    TPoolZeichnung copy;
    copy.AssignPool(drawing);
    // Success here means that this drawing has let go of the file. It is deleted, with its side
    // file, when the last holder is cleared.
    QVERIFY(drawing.DeleteOwnedFile());
    QVERIFY(QFile::exists(file));
    copy.Clear();
    QVERIFY(!QFile::exists(file));
    QVERIFY(!QFile::exists(SenFileName(file)));
}

void TDrawingRecordsTest::RenamesDrawingsOfOldCatalogues()
{
    TPool pool(33);
    pool.AddDrawing({}, {"1"});
    pool.AddSheet();
    pool.dbs.UpdateRecord(POOL, {{POOL::P_IMAGES, "D1"}}, MakeRecord({{POOL::P_WEBINFO, "old"}}));
    TKnotenZeichnung sheet;
    sheet.Load(pool.dbs, {"PUMP", "", ""});
    // In this data version a sheet leads straight to its drawing and has no pool entry. In the
    // last slot it is the other way round.
    QVERIFY_THROWS_EXCEPTION(NqException, sheet.GetPoolEntry());
    TPoolZeichnung& drawing = *sheet.GetPoolDrawing();
    // The value set through the sheet reaches the drawing. It still counts as in use, because the
    // sheet's row names D1 until the update changes both.
    sheet.SetValue(POOL, POOL::P_IMAGES, "D2");
    QVERIFY(drawing.IsInUse(pool.dbs));
    drawing.UpdateInDataBase(pool.dbs);
    QCOMPARE(pool.Hotspots(), "D2//1");
    QCOMPARE(pool.Rows(IMAGES, {IMAGES::I_IMAGES}), "D2");

    drawing.SetImages("D3");
    QVERIFY(drawing.AttachDrawingFile(pool.dbs, pool.MakeFile("second.jt", {"2"})));
    // The new name D3 is only pending, so the hotspots go to the stored key D2 and move with the
    // update.
    QCOMPARE(pool.Hotspots(), "D2//2");
    drawing.UpdateInDataBase(pool.dbs);
    QCOMPARE(pool.Hotspots(), "D3//2");
    // The web information "old" belonged to the former file and is emptied when another is
    // attached.
    QCOMPARE(pool.Rows(POOL, {POOL::P_IMAGES, POOL::P_WEBINFO}), "D3/");
    // Language and usage are not part of the key here, so any values find the drawing.
    QCOMPARE(pool.dbs.ReadPoolImage({"D3", "", "any", "thing"}), "second.jt");
}

void TDrawingRecordsTest::RenamesAndDeletesEntries()
{
    TEngineSpy spy;
    TPool pool;
    pool.AddDrawing("", {"1"});
    pool.AddDrawing("DE", {"2"});
    pool.dbs.InsertRecord(POOLENTRY, MakeRecord({{POOLENTRY::PE_IMAGES, "D1"}}));
    pool.AddSheet();
    TKnotenZeichnung sheet;
    sheet.Load(pool.dbs, {"PUMP", "", ""});
    QVERIFY(!sheet.GetPoolDrawing());
    QCOMPARE(sheet.GetValue(POOL, POOL::P_IMAGES), "");
    TPoolEntry& entry = sheet.GetPoolEntry();
    // Renaming the entry carries along the drawings of both languages, their hotspots and the
    // sheet that refers to them.
    entry.SetValue(POOLENTRY, POOLENTRY::PE_IMAGES, "D2");
    entry.UpdateInDataBase(pool.dbs);
    QCOMPARE(pool.Hotspots(), "D2//1 D2/DE/2");
    QCOMPARE(pool.Rows(IMAGES, {IMAGES::I_IMAGES}), "D2");
    QCOMPARE(pool.dbs.ReadPoolImage({"D2", "", "DE"}), "first.xv2");

    const TPoolZeichnung& german = entry.LoadDrawings().GetItem(1);
    // The failure comes at the entry's own row. Drawings and hotspots must still be there
    // afterwards, and the reference to the German drawing must stay valid.
    spy.failing = "DeleteRecords POOLENTRY";
    QVERIFY_THROWS_EXCEPTION(NqException, entry.DeleteFromDataBase(pool.dbs));
    QCOMPARE(german.GetLanguage(), "DE");
    QCOMPARE(pool.Hotspots(), "D2//1 D2/DE/2");
    spy.failing.clear();
    entry.DeleteFromDataBase(pool.dbs);
    for (const QString& table : {POOLENTRY, POOL, LINKS})
        QVERIFY(pool.dbs.IsTableEmpty(table));
}

ORVANE_TEST(TDrawingRecordsTest)
#include "drawing_records_test.moc"
