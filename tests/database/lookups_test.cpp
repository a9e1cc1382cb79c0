/*
 * Checks which stored variant of a drawing is chosen for a wanted language and usage, and which
 * file name a drawing gets. The first test is driven by a table: each row lists the variants to
 * store, the usage asked for and the expected choice, always with DE as the wanted language. The
 * second inserts one record per image type and looks at the name built from it.
 */
#include "database/lookups.h"

#include "support/test_database.h"
#include "support/test_runner.h"

class TLookupsTest : public QObject
{
    Q_OBJECT

private slots:
    void ChoosesTheVariantOfADrawing_data();
    void ChoosesTheVariantOfADrawing();
    void NamesDrawingFiles();
};

void TLookupsTest::ChoosesTheVariantOfADrawing_data()
{
    QTest::addColumn<QString>("stored");  // usage:language:type
    QTest::addColumn<QString>("wantedUsage");
    QTest::addColumn<QString>("chosen");
    // The expected number is a sum over the stored variants: 8 for flat without language, 4 for
    // flat in DE, 2 for 3D without language, 1 for 3D in DE. The first row has three of them, 8 +
    // 4 + 1 = 13. Variants in EN add nothing.
    QTest::addColumn<int>("variants");

    QTest::newRow("in the language") << "::a :DE:b 3D:DE:c"
                                     << ""
                                     << ":DE:b" << 13;
    // The wanted usage outweighs the language, so 3D without a language wins over the flat drawing
    // in DE.
    QTest::newRow("usage before language") << ":DE:a 3D::b 3D:EN:c"
                                           << "3D"
                                           << "3D::b" << 6;
    QTest::newRow("flat instead") << ":DE:a"
                                  << "3D"
                                  << ":DE:a" << 4;
    // The only flat drawing is in EN and does not count. Among the 3D ones, DE goes before the one
    // without a language.
    QTest::newRow("spatial instead") << "3D::a 3D:DE:b :EN:c"
                                     << ""
                                     << "3D:DE:b" << 3;
    QTest::newRow("flat for all languages") << "::a"
                                            << "3D"
                                            << "::a" << 8;
    // A drawing in another language is not offered as a substitute; all three parts of the result
    // stay empty, which joins to "::".
    QTest::newRow("foreign only") << ":EN:a"
                                  << ""
                                  << "::" << 0;
}

void TLookupsTest::ChoosesTheVariantOfADrawing()
{
    QFETCH(QString, stored);
    QFETCH(QString, wantedUsage);
    TTestDatabase database;
    for (const QString& variant : stored.split(u' ')) {
        const QStringList values = variant.split(u':');
        database.dbs.InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "SHEET"},
                                                    {POOL::P_USAGE, values[0]},
                                                    {POOL::P_SPRACH, values[1]},
                                                    {POOL::P_IMGTYPE, values[2]}}));
    }
    const TPoolImageInfo info = GetPoolImageInfo(database.dbs, {"SHEET", "", "DE", wantedUsage});
    QTEST((QStringList{info.usage, info.language, info.imageType}.join(u':')), "chosen");
    QTEST(info.variants, "variants");
}

void TLookupsTest::NamesDrawingFiles()
{
    TTestDatabase database(35);
    const QString folder = database.folder.path();
    // The type also serves as the version, so every call inserts a record with a key of its own
    // and finds just that one.
    const auto nameFor = [&](const QString& type) {
        database.dbs.InsertRecord(
            POOL, MakeRecord({{POOL::P_IMAGES, "SHEET"}, {POOL::P_VER, type}, {POOL::P_IMGTYPE, type}}));
        return QFileInfo(GetDrawingFileName(database.dbs, {"SHEET", type, "DE", usage3D}, "?", folder));
    };
    QCOMPARE(nameFor("svg").suffix(), "svg");
    // A record without a type falls back to tif.
    QCOMPARE(nameFor("").suffix(), "tif");
    // Separators in a stored type must not lead out of the folder, so the path has to be the
    // folder itself.
    QCOMPARE(nameFor("/../x").path(), folder);
}

ORVANE_TEST(TLookupsTest)
#include "lookups_test.moc"
