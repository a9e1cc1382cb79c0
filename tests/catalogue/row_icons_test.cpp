/*
 * Checks which icons a parts list row gets, in which order, and how the work on many rows is split
 * up. The first test reads the links of its rows with ReadRowLinks and hands them to
 * TRowIconBuilder, using one catalogue that is filled once for the class. The others give
 * BuildDirtyRows small functions in place of the database, and test it with deadlines, errors and
 * a lost connection.
 */
#include "catalogue/row_icons.h"

#include "catalogue/parts_list_model.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

class TRowIconsTest : public QObject
{
    Q_OBJECT

    std::optional<TTestCatalogue> m_catalogue;

private slots:
    // The screw has a note and a document. Machines have a picture; that of groups is missing.
    void initTestCase()
    {
        TTestCatalogue& catalogue = m_catalogue.emplace();
        catalogue.dbs.InsertRecord(NOTIZ, MakeRecord(NotesKey({"M", "4711", "A", "DE"}, 41)));
        // A note without a material number. A heading has no number either and must not pick it
        // up.
        catalogue.dbs.InsertRecord(NOTIZ, MakeRecord(NotesKey({"M", {}, {}, "DE"}, 41)));
        TArvRecord link = MakeRecord(*DocumentLinksKey({{}, {"4711", "A"}}, 41));
        link.SetValue(DOKULINK::D_SPRACH, "DE");
        link.SetValue(DOKULINK::D_KNOTEN, "0");
        link.SetValue(DOKULINK::D_NR, "Manual");
        catalogue.dbs.InsertRecord(DOKULINK, link);

        std::vector<TEbenenDaten> levels(2);
        levels[0].name = "Machine";
        levels[0].icon = catalogue.folder.filePath("machine.png");
        levels[1].name = "Group";
        // No file is written under this name, so the level's picture can't be loaded.
        levels[1].icon = catalogue.folder.filePath("missing.png");
        QVERIFY(MakeDrawing().scaled(16, 16).save(levels[0].icon));
        catalogue.config.WriteStuecklistenDescription({levels, {}});
    }

    void RowsGetTheirIcons_data()
    {
        QTest::addColumn<TStueckRow>("row");
        QTest::addColumn<TRowIconSettings>("settings");
        QTest::addColumn<QString>("icons");
        const TStueckRow screw = {
            .material = {"4711", "A"}, .art = "T", .status = "H", .isFromUpdate = true, .isOrderable = true};
        TRowIconSettings all = {{}, true, true, true, true, false, "DE", "DE"};
        QTest::newRow("everything") << screw << all
                                    << "BauteilUser RelatedInfo ShopBasket History Update Doku Notiz";
        // With default settings, the icons for the kind of part, its history and the update
        // remain.
        QTest::newRow("switched off") << screw << TRowIconSettings() << "BauteilUser History Update";
        QTest::newRow("a bare part") << TStueckRow{.material = {"4712"}, .art = "T"} << all
                                     << "BauteilUser RelatedInfo";
        TStueckRow heading = {.art = "T"};
        heading.position.assembly.number = "PUMP";
        QTest::newRow("no material, so no note on it") << heading << all << "BauteilUser RelatedInfo";
        QTest::newRow("a level's picture")
            << TStueckRow{.subAssembly = {"PUMP", "A"}} << TRowIconSettings() << "cUserIcon";
        // When the picture is missing, the standard assembly icon takes its place.
        QTest::newRow("a missing one")
            << TStueckRow{.subAssembly = {"MOTOR", "A"}} << TRowIconSettings() << "BaugruppeUser";
        // Known names come first in the order given, empty and unknown ones are skipped, and the
        // remaining icons follow in their usual order. The rows above have already copied their
        // settings and aren't affected.
        all.order = QStringList{"ImgNotiz", "", "unknown", "ImgUpdate"};
        QTest::newRow("an order") << screw << all
                                  << "Notiz Update BauteilUser RelatedInfo ShopBasket History Doku";
    }
    void RowsGetTheirIcons()
    {
        QFETCH(TStueckRow, row);
        QFETCH(TRowIconSettings, settings);
        // Read together with the row under test. Its number contains quotes and a star, which must
        // neither break the query nor change what the other row gets.
        const TStueckRow neighbour = {.material = {"'47*'", "A"}, .art = "T"};
        const TRowLinks links = ReadRowLinks(m_catalogue->dbs, settings, {&neighbour, &row});
        TRowIconBuilder().BuildRowIcons(m_catalogue->dbs, settings, row, links);
        QStringList names;
        for (const TImagePosRec& icon : std::as_const(row.icons))
            names += QString(icon.name).remove("Img");
        QTEST(names.join(u' '), "icons");
    }

    void EverySliceGetsOnAndABadRowStopsNoOther()
    {
        TPartsListModel model;
        // Row 1 is clean and so must never turn up in built.
        for (const bool isDirty : {true, false, true, true})
            model.AddRow({.areIconsDirty = isDirty});
        QList<int> built;
        TRowIconWork work = {[](int row) { return row == 3; }, [](const auto&) { return TRowLinks(); },
                             [&](int row, const TRowLinks&) {
                                 built += row;
                                 if (row == 0)
                                     throw std::runtime_error("damaged");
                             }};
        // True means that no wanted row is left. Only row 3 is wanted here, so rows 0 and 2 stay
        // dirty without changing the result.
        QVERIFY(BuildDirtyRows(model, work, QDeadlineTimer::Forever));
        work.IsWanted = [](int) { return true; };
        // The message must be announced before the call, and the test fails if it doesn't come.
        // That proves the error was logged.
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("damaged"));
        // The time is already up, yet one row is still built, so that even the shortest slice gets
        // on. It is row 0, which throws; row 2 is left, hence false.
        QVERIFY(!BuildDirtyRows(model, work, QDeadlineTimer(0)));
        QCOMPARE(built, QList({3, 0}));
        work.ReadLinks = [](const auto&) -> TRowLinks { throw std::runtime_error("locked"); };
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("locked"));
        QVERIFY(BuildDirtyRows(model, work, QDeadlineTimer::Forever));
        // Row 2 was built although its links couldn't be read. Row 0 isn't tried again, so a row
        // that failed no longer counts as dirty.
        QCOMPARE(built, QList({3, 0, 2}));
    }

    void ABrokenConnectionLeavesTheRowsForLater()
    {
        TPartsListModel model;
        for (int row = 0; row < 3; ++row)
            model.AddRow({.areIconsDirty = true});
        const auto readLinks = [](const auto&) { return TRowLinks(); };
        // Takes any number of arguments, so it can stand in for the reading of links as well as
        // for the building of a row.
        const auto fail = [](const auto&...) -> TRowLinks { throw TConnectionCut("cut"); };
        const auto build = [&](const auto& read, const auto& buildRow) {
            BuildDirtyRows(model, {[](int) { return true; }, read, buildRow}, QDeadlineTimer::Forever);
        };
        // Unlike the errors in the test above, a cut connection is passed on to the caller,
        // whether it happens while reading or while building.
        QVERIFY_THROWS_EXCEPTION(TConnectionCut, build(fail, fail));
        QVERIFY_THROWS_EXCEPTION(TConnectionCut, build(readLinks, fail));
        int count = 0;
        build(readLinks, [&](int, const TRowLinks&) { ++count; });
        // All three rows were still dirty after both failures, including the one that was being
        // built.
        QCOMPARE(count, 3);
    }

    void ASlowAnswerServesMoreThanOneRow()
    {
        TPartsListModel model;
        for (int row = 0; row < 3; ++row)
            model.AddRow({.areIconsDirty = true});
        const QDeadlineTimer deadline(1000);
        const auto readSlowly = [&](const auto&) {
            // Sleeps until just past the deadline, so the time runs out while the links are being
            // read.
            QThread::msleep(ulong(deadline.remainingTime()) + 1);
            return TRowLinks();
        };
        // True although the time is over: the links were read for several rows at once, and these
        // rows are still finished. Otherwise each slow answer would serve a single row.
        QVERIFY(BuildDirtyRows(model, {[](int) { return true; }, readSlowly, [](int, const TRowLinks&) {}},
                               deadline));
    }
};

// The class has Q_OBJECT in a .cpp file, so the .moc file has to be included below for its
// meta-object code.
ORVANE_TEST(TRowIconsTest)
#include "row_icons_test.moc"
