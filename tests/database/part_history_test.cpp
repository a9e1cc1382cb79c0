#include "database/part_history.h"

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
        QTest::newRow("its own") << "A B"
                                 << ""
                                 << "A";
        QTest::newRow("raised") << "B"
                                << ""
                                << "B";
        QTest::newRow("several others") << "B C"
                                        << ""
                                        << "A";
        QTest::newRow("none") << ""
                              << ""
                              << "A";
        QTest::newRow("replaced by its new version") << "B"
                                                     << "4711"
                                                     << "B";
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
        for (const QString& version : versions.split(u' ', Qt::SkipEmptyParts))
            database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"}, {MAT::M_VER, version}}));
        if (!replacement.isEmpty())
            database.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                                           {HISTORY::H_MVER_A, "A"},
                                                           {HISTORY::H_MATNR_N, replacement},
                                                           {HISTORY::H_MVER_N, "B"}}));
        const std::vector<TMaterialKey> parts = FindCurrentVersions(database.dbs, {{"4711", "A"}, {}});
        QCOMPARE(parts, (std::vector<TMaterialKey>{{"4711", current}, {}}));
    }
};

ORVANE_TEST(TPartHistoryTest)
#include "part_history_test.moc"
