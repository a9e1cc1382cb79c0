/*
 * Checks how a trail, the path of assemblies that leads to the current one, is kept up to date and
 * how it finds the way back up. Two tests run through tables of paths written as text, such as "0
 * PUMP", which PathOf turns into keys. They share one catalogue that is built once before them and
 * is only read afterwards. The last test builds its own catalogue, so that it can count the
 * queries.
 */
#include "catalogue/assembly_trail.h"

#include "support/select_count.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

class TAssemblyTrailTest : public QObject
{
    Q_OBJECT

    std::optional<TTestCatalogue> m_catalogue;

private slots:
    // SPARE holds MOTOR too, but nothing holds SPARE. LOOP and KNOT hold each other.
    void initTestCase()
    {
        m_catalogue.emplace();
        for (const QString& name : QStringList{"SPARE", "LOOP", "KNOT"})
            m_catalogue->AddAssembly(name, name, name);
        m_catalogue->AddSubAssembly("SPARE", "MOTOR");
        m_catalogue->AddSubAssembly("LOOP", "KNOT");
        m_catalogue->AddSubAssembly("KNOT", "LOOP");
    }

    void ThePathFollowsTheAssembly_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("assembly");
        QTest::addColumn<bool>("goesOn");
        QTest::addColumn<QString>("after");
        QTest::newRow("first") << ""
                               << "MOTOR" << true << "MOTOR";
        // The assembly is already the last of the path, so it is not appended a second time.
        QTest::newRow("again") << "0 PUMP"
                               << "PUMP" << true << "0 PUMP";
        QTest::newRow("down") << "0 PUMP"
                              << "MOTOR" << true << "0 PUMP MOTOR";
        // The root does not hold MOTOR directly. Going on would leave a gap after "0", so the path
        // is emptied instead.
        QTest::newRow("jump") << "0"
                              << "MOTOR" << true << "";
        QTest::newRow("back") << "0 PUMP MOTOR BEARING"
                              << "PUMP" << false << "0 PUMP";
        QTest::newRow("back to where it never was") << "0 PUMP"
                                                    << "MOTOR" << false << "MOTOR";
        // LOOP stands in the path twice. The cut comes after its last place, so one step back
        // stays one step.
        QTest::newRow("back in a circle") << "LOOP KNOT LOOP KNOT"
                                          << "LOOP" << false << "LOOP KNOT LOOP";
    }
    void ThePathFollowsTheAssembly()
    {
        QFETCH(QString, before);
        QFETCH(QString, assembly);
        QFETCH(bool, goesOn);
        TAssemblyTrail trail = {KeyOf("0"), PathOf(before)};
        trail.UpdatePath(m_catalogue->dbs, KeyOf(assembly), goesOn);
        QTEST(TextOf(trail.path), "after");
    }

    void UpLeadsTowardsTheRoot_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("isReachable");
        QTest::addColumn<QString>("up");
        QTest::newRow("the way that was taken") << "0 PUMP MOTOR BEARING" << true << "MOTOR";
        QTest::newRow("another way") << "0 PUMP BEARING" << true << "PUMP";
        // BEARING comes before MOTOR in this path but does not hold it, so the parent is taken
        // from the catalogue.
        QTest::newRow("a way that is none") << "BEARING MOTOR" << true << "PUMP";
        QTest::newRow("not to a parent that is cut off") << "MOTOR" << true << "PUMP";
        QTest::newRow("no parent") << "SPARE" << false << "0";
        // LOOP and KNOT lead only to each other, so the search for the root has to end without
        // finding it.
        QTest::newRow("a circle") << "LOOP" << false << "0";
    }
    void UpLeadsTowardsTheRoot()
    {
        QFETCH(QString, path);
        const TAssemblyTrail trail = {KeyOf("0"), PathOf(path)};
        QTEST(trail.IsAssemblyReachable(m_catalogue->dbs, trail.path.last()), "isReachable");
        QTEST(trail.FindLevelUp(m_catalogue->dbs, trail.path.last()).number, "up");
    }

    void TheWayThatWasTakenIsNotLookedFor()
    {
        TSelectCount selects;
        TTestCatalogue catalogue;
        const TAssemblyTrail trail = {KeyOf("0"), PathOf("0 PUMP MOTOR")};
        // Drops the queries that building the catalogue has taken.
        selects.Take();
        QVERIFY(trail.IsAssemblyReachable(catalogue.dbs, KeyOf("MOTOR")));
        QCOMPARE(selects.Take(), 0);
    }
};

ORVANE_TEST(TAssemblyTrailTest)
#include "assembly_trail_test.moc"
