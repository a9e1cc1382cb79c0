/*
 * Compares the two ways in which TPartsListReader reads the rows of an assembly, joined and row by
 * row, and checks when joining is possible. A case changes the test catalogue or the request
 * first, then the reader is made and its rows are turned into sorted texts by TextsOf. Both ways
 * must give the same texts. Another test attaches an update database and limits the number of
 * selects, so that the reading can't fall back to asking for every part by itself.
 */
#include "catalogue/parts_list_reader.h"

#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "sql/sql_keys.h"
#include "support/select_count.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

using TChangeCase = std::function<void(TTestCatalogue& catalogue, TPartsListRequest& request)>;

namespace {

// The values, then the status, "*" for an update and "-" for what can't be ordered
QStringList TextsOf(const std::vector<TStueckRow>& rows)
{
    QStringList texts;
    for (const TStueckRow& row : rows)
        texts += row.values.join(u'|') + row.status + (row.isFromUpdate ? "*" : QString()) +
                 (row.isOrderable ? QString() : "-");
    // Sorted as text, so the tests don't depend on the order in which a reader returns its rows.
    // An expected list has to be in text order too.
    texts.sort();
    return texts;
}

void SetMaterial(TTestCatalogue& catalogue, const QString& number, const QString& field, const QString& value)
{
    catalogue.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, number}, {MAT::M_VER, "A"}},
                               MakeRecord({{field, value}}));
}

// Links the two materials in HISTORY, both in version A. Whether a part keeps its status "H"
// depends on such a link, see the history cases below.
void AddSuccessor(TTestCatalogue& catalogue, const QString& older, const QString& newer)
{
    catalogue.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, older},
                                                    {HISTORY::H_MVER_A, "A"},
                                                    {HISTORY::H_MATNR_N, newer},
                                                    {HISTORY::H_MVER_N, "A"},
                                                    {HISTORY::H_BACKFLAG, "1"}}));
}

}  // namespace

class TPartsListReaderTest : public QObject
{
    Q_OBJECT

private slots:
    void BothReadersGiveTheSameRows_data()
    {
        QTest::addColumn<TChangeCase>("change");
        QTest::addColumn<QStringList>("rows");
        // The change is stored as a function and not run here, since the catalogue it works on is
        // made afresh for each data row.
        const auto add = [](const char* name, const QStringList& rows, const TChangeCase& change) {
            QTest::newRow(name) << change << rows;
        };
        // The columns are position, name and price. The ball race has no price, which leaves its
        // last value empty.
        add("as it is", {"1|Ball race|", "2|Screw|0.35"}, [](auto&, auto&) {});
        add("fields of the header, of no table, and in a language of their own",
            {"|Bearing|1|Ball race||Kugelring", "|Bearing|2|Screw|0.35|Schraube"},
            [](auto&, TPartsListRequest& request) {
                // A usage field is filled from the assembly and not from the part, which is why
                // both rows show "Bearing".
                request.fields.Insert(0,
                                      {.key = "MAT.M_TEXTNR", .isMultiLanguage = true, .isUsageField = true});
                // Goes in front of the field inserted above. No value is found for it, but it
                // keeps its place as an empty first value.
                request.fields.Insert(0, {.key = "DOKU.D_NR"});
                // Its own language wins over that of the request: "Kugelring" stands beside the
                // English "Ball race".
                request.fields.Add({.key = "MAT.M_TEXTNR", .language = "DE", .isMultiLanguage = true});
            });
        // The unknown column must not make the query fail. It gives an empty value at index 1, and
        // the later fields move on by one.
        add("a column that the database lacks", {"1||Ball race|", "2||Screw|0.35"},
            [](auto&, TPartsListRequest& request) { request.fields.Insert(1, {.key = "MAT.M_COLOUR"}); });
        add("a part without a material, and one that is not for sale",
            {"1|Ball race|-", "2|Screw|0.35", "3||-"}, [](TTestCatalogue& catalogue, auto&) {
                // The position stays in the list without name and price, and can't be ordered:
                // "3||-".
                catalogue.AddPart("BEARING", "unknown");
                SetMaterial(catalogue, "4713", MAT::M_BESTFLAG, "0");
            });
        add("only positions that say so are for sale", {"1|Ball race|", "2|Screw|0.35-"},
            [](TTestCatalogue& catalogue, TPartsListRequest& request) {
                // With this switch the flag of the position decides. Position 00001 gets "1"
                // below, while the screw has no such flag and ends in "-".
                request.usesKBestflag = true;
                catalogue.dbs.UpdateRecord(KATALOG, PositionKey({{"BEARING", "A"}, "00001"}),
                                           MakeRecord({{KATALOG::K_BESTFLAG, "1"}}));
            });
        // A hidden material takes its whole row away, unlike a material that doesn't exist, whose
        // row stays.
        add("a filtered material", {"1|Ball race|"},
            [](TTestCatalogue& catalogue, auto&) { catalogue.HideRows(MAT, MAT::M_BESTNR, {"4711"}); });
        add("a filtered position", {"2|Screw|0.35"},
            [](TTestCatalogue& catalogue, auto&) { catalogue.HideRows(KATALOG, KATALOG::K_MENGE, {"1"}); });
        // A hidden price only empties the value; the screw itself stays.
        add("a filtered price", {"1|Ball race|", "2|Screw|"},
            [](TTestCatalogue& catalogue, auto&) { catalogue.HideRows(PREISE, PREISE::P_WKZ, {"EUR"}); });
        add("a preselection", {"2|Screw|0.35"}, [](auto&, TPartsListRequest& request) {
            // Static because the request keeps just a pointer to it, and the readers use that
            // after this function has returned.
            static TArvRecords wanted;
            wanted.Add(MakeRecord(PositionKey({{"BEARING", "A"}, "00002"})));
            request.preselection = &wanted;
        });
        add("an update", {"1|Ball race|*", "2|Screw|0.35"}, [](TTestCatalogue& catalogue, auto& request) {
            request.showsUpdateMarks = catalogue.dbs.ImportMode = true;
            catalogue.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4713"}, {MAT::M_VER, "A"}},
                                       MakeRecord({{MAT::M_BESTNR, "new"}, {MAT::T_STAMP, "UPD"}}));
        });
        // "H" is shown only where an older part leads to this one. The link goes from 4711 to
        // 4713, so the ball race (4713) keeps its "H" and the screw (4711) loses it.
        add("a history that is there, and one that is not", {"1|Ball race|H", "2|Screw|0.35"},
            [](TTestCatalogue& catalogue, auto&) {
                SetMaterial(catalogue, "4711", MAT::M_STATUS, "H");
                SetMaterial(catalogue, "4713", MAT::M_STATUS, "H");
                AddSuccessor(catalogue, "4711", "4713");
            });
        // Each part follows the other here, so the search for older parts must come to an end by
        // itself. The "H" of 4713 is dropped, while the "C" of 4711 stays.
        add("a history that runs in a circle", {"1|Ball race|", "2|Screw|0.35C"},
            [](TTestCatalogue& catalogue, auto&) {
                catalogue.config.Write(keys::HistoryBackChainUnique, true);
                SetMaterial(catalogue, "4711", MAT::M_STATUS, "C");
                SetMaterial(catalogue, "4713", MAT::M_STATUS, "H");
                AddSuccessor(catalogue, "4711", "4713");
                AddSuccessor(catalogue, "4713", "4711");
            });
    }
    void BothReadersGiveTheSameRows()
    {
        QFETCH(TChangeCase, change);
        TTestCatalogue catalogue;
        // Must come before the request, which takes its fields from the first level written here.
        DescribeLevel(catalogue.config);
        TPartsListRequest request = {
            KeyOf("BEARING"), catalogue.config.GetStuecklistenDescription()->levels[0].fields, "EN", true};
        change(catalogue, request);
        // Made after the change, so that it sees the changed catalogue and request.
        const TPartsListReader reader(catalogue.dbs, request);
        QTEST(TextsOf(reader.ReadJoined()), "rows");
        QTEST(TextsOf(reader.ReadRowByRow()), "rows");
    }

    void AnAttachedUpdateTakesFewQuestions()
    {
        TSelectCount selects;
        TTestCatalogue catalogue;
        DescribeLevel(catalogue.config);
        catalogue.AddAssembly("BOX", "Kiste", "Box");
        TTestDatabase update;
        update.dbs.ImportMode = true;
        QStringList expected;
        TArvTransaction transaction(catalogue.dbs);
        for (int i = 0; i < 80; ++i) {
            const QString number = "P" + QString::number(i);
            catalogue.AddMaterial(number, "Teil" + number, {});
            catalogue.AddPrice(number, "1");
            catalogue.AddPart("BOX", number);
            SetMaterial(catalogue, number, MAT::M_STATUS, "H");
            // All parts have status "H", but only those with an odd i get a predecessor and a new
            // text in the update. So i = 0 gives "1|TeilP0|1" and i = 1 gives "2|Neu|1H".
            if (i % 2) {
                AddSuccessor(catalogue, "4711", number);
                const TArvKey german = {{SPRACHE::S_TEXTNR, number}, {SPRACHE::S_SPRACH, "DE"}};
                // Copies the whole German record and changes just the name, so that the update
                // holds a complete record under the same key.
                TArvRecord text = *catalogue.dbs.ReadRecord(SPRACHE, german);
                text.SetValue(SPRACHE::S_BENENN, "Neu");
                update.dbs.InsertRecord(SPRACHE, text);
            }
            expected += QString::number(i + 1) + (i % 2 ? QString("|Neu|1H") : "|Teil" + number + "|1");
        }
        // The parts are committed before the update database is attached.
        transaction.Commit();
        catalogue.config.Write(keys::UpdateIsNew, false);
        QVERIFY(catalogue.dbs.AttachUpdateDataBase(&update.config));
        const TPartsListReader reader(
            catalogue.dbs,
            {KeyOf("BOX"), catalogue.config.GetStuecklistenDescription()->levels[0].fields, "DE"});
        QVERIFY(!reader.CanJoin());
        // Drops the selects counted during the setup, so that the next count covers the reading
        // alone.
        selects.Take();
        const QStringList texts = TextsOf(reader.Read());
        const int count = selects.Take();
        expected.sort();
        QCOMPARE(texts, expected);
        // One select for each of the 80 parts would already be far above the limit. The count is
        // printed if the check fails.
        QVERIFY2(count < 20, qPrintable(QString::number(count)));
    }

    void TheDataVersionChoosesTheReader()
    {
        // The two versions on either side of the limit: 31 can't be joined, 32 can. Read() has to
        // give the same quantities for both.
        for (const int version : {31, 32}) {
            TTestCatalogue catalogue(version);
            TPartsListRequest request = {KeyOf("BEARING")};
            request.fields.Add({.key = "KATALOG.K_MENGE"});
            const TPartsListReader reader(catalogue.dbs, request);
            QCOMPARE(reader.CanJoin(), version >= 32);
            QCOMPARE(TextsOf(reader.Read()), QStringList({"1", "6"}));
        }
    }
};

ORVANE_TEST(TPartsListReaderTest)
#include "parts_list_reader_test.moc"
