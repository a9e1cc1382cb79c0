/*
 * Checks two questions about replaced parts: which version of a part counts now, and which
 * selected parts lead to a successor that can be ordered. Both tests fill the part table and the
 * replacement history and then ask for several parts at once, as the results come back in the
 * order of the request. The first runs over a table of cases, the second over a history that forms
 * a circle.
 */
#include "database/part_history.h"

#include "database/database_keys.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TPartHistoryTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsTheVersionThatCounts_data()
    {
        QTest::addColumn<QString>("versions");     // of the part, in the catalogue
        QTest::addColumn<QString>("replacement");  // of its version A
        QTest::addColumn<QString>("current");
        // Version A is asked for each time. It is kept if it exists, and a single other version
        // takes its place.
        QTest::newRow("its own") << "A B"
                                 << ""
                                 << "A";
        QTest::newRow("raised") << "B"
                                << ""
                                << "B";
        // With B and C there is no telling which one counts, so A stays, as it does when the part
        // has no record at all.
        QTest::newRow("several others") << "B C"
                                        << ""
                                        << "A";
        QTest::newRow("none") << ""
                              << ""
                              << "A";
        QTest::newRow("replaced by its new version") << "B"
                                                     << "4711"
                                                     << "B";
        // Although B is the only version in the catalogue, the history says that A gave way to
        // another part. B is then not taken for its successor.
        QTest::newRow("replaced by another part") << "B"
                                                  << "4712"
                                                  << "A";
    }
    void FindsTheVersionThatCounts()
    {
        QFETCH(QString, versions);
        QFETCH(QString, replacement);
        QFETCH(QString, current);
        TTestDatabase database;
        // Without skipping, an empty list would yield one empty version and insert a record for
        // it.
        for (const QString& version : versions.split(u' ', Qt::SkipEmptyParts))
            database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"}, {MAT::M_VER, version}}));
        if (!replacement.isEmpty())
            database.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                           {HISTORY::H_MVER_A, "A"},
                                                           {HISTORY::H_MATNR_N, replacement},
                                                           {HISTORY::H_MVER_N, "B"}}));
        // The empty key comes back empty in its own place, so callers can match results to
        // requests by index.
        const std::vector<TMaterialKey> parts = FindCurrentVersions(database.dbs, {{"4711", "A"}, {}});
        QCOMPARE(parts, (std::vector<TMaterialKey>{{"4711", current}, {}}));
    }

    void BlockedPartsOfferSuccessorsThatCanBeOrdered()
    {
        TTestDatabase database;
        database.config.Write(keys::ShowNewerParts, true);
        for (const QString& part : QStringList{"4711", "4712", "4713"})
            database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, part},
                                                       {MAT::M_VER, "A"},
                                                       {MAT::M_BESTFLAG, part == u"4713" ? "1" : "0"}}));
        // Each part leads to the next and the last back to the first, so the search must stop at a
        // part it has already visited.
        for (const auto& [older, newer] :
             {std::pair(QString("4711"), QString("4712")), {"4712", "4713"}, {"4713", "4711"}})
            database.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, older},
                                                           {HISTORY::H_MVER_A, "A"},
                                                           {HISTORY::H_MATNR_N, newer},
                                                           {HISTORY::H_MVER_N, "A"}}));
        const TSelectedPart replaced = {{"4711", "A"}, false};
        const TSelectedPart unknown = {{"4714", "A"}, false};
        const TSelectedPart last = {{"4713", "A"}, true};
        const auto find = [&](const std::vector<TSelectedPart>& selected) {
            return FindOrderedParts(database.dbs, selected);
        };
        // The search passes over 4712, which cannot be ordered, and reaches 4713. Part 4714 has
        // neither a record nor a successor.
        QCOMPARE(find({replaced, unknown}), std::vector({true, false}));
        QCOMPARE(find({replaced, last}), std::vector({false, true}));  // it is ordered anyway
        // Now no part of the circle can be ordered, and the search has to end without a result.
        database.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4713"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
        QCOMPARE(find({replaced}), std::vector({false}));
    }
};

ORVANE_TEST(TPartHistoryTest)
#include "part_history_test.moc"
