/*
 * Registers the old drivers and checks that APOLLO then appears behind the current database types,
 * counts as a local one and can be created by its name.
 */
#include "old_drivers/old_drivers.h"

#include "sql/driver_registry.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TOldDriversTest : public QObject
{
    Q_OBJECT

private slots:
    void ListsThemBehindTheCurrentTypes()
    {
        TTestDatabase catalogue;
        RegisterOldDrivers();
        // The lists start with leftovers, which must be replaced and not added to, or the first
        // four names would be wrong.
        QStringList names = {"left", "over"};
        QStringList captions;
        TArvDbs::ListDatabaseTypes(names, captions);
        QCOMPARE(names.mid(0, 4), QStringList({"ADSTABLE", "ADOMSSQL", "OracleNative", "MySQLNative"}));
        QCOMPARE(names.last(), "APOLLO");
        QCOMPARE(captions.size(), names.size());
        TArvDbs::ListLocalDatabaseTypes(names, captions);
        QCOMPARE(names, QStringList({"ADSTABLE", "APOLLO"}));
        QVERIFY(TArvDbs::IsDatabaseTypeAvailable("APOLLO"));

        // Letter case counts.
        QVERIFY(!TArvDbs::IsDatabaseTypeAvailable("apollo"));
        // The error must end with the name that was asked for.
        QVERIFY(ErrorOf([&] { catalogue.dbs.CreateDriver("apollo"); }).endsWith("apollo"));
        catalogue.dbs.CreateDriver("APOLLO");
        QCOMPARE(catalogue.dbs.GetDataBaseType(), "APOLLO");
        QVERIFY(!catalogue.dbs.IsNativeDatabaseTypeEx());
    }
};

ORVANE_TEST(TOldDriversTest)
#include "old_drivers_test.moc"
