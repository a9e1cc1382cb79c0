// Where a part is used, and a large parts list, beside the same work with bare prepared statements.
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/parts_list_select.h"
#include "database/where_used.h"
#include "drivers/bare_rows.h"
#include "drivers/drivers.h"
#include "drivers/generated_catalogue.h"
#include "drivers/local_engine.h"
#include "measure.h"
#include "sql/driver_registry.h"

#include <QCoreApplication>
#include <QSqlDatabase>
#include <QSqlQuery>
#include <QTemporaryDir>

namespace {

// Times the search for all ways from one part up to the root, and a parts list of 3,000 rows,
// beside prepared statements on a second connection. The facade works through an engine that
// counts the queries it opens, and the exit code is 0 if the search needed no more queries than
// the tree has levels. The counting driver has to be registered before the facade connects, and
// the hierarchy added before the search.
const QString commonPart = "SCREW";
int queryCount = 0;

// Counts a query and then forwards it unchanged, so the results are those of the normal engine.
// Queries that use neither of these two methods don't show in the count.
struct TCountingEngine : TArvDbsDataBaseADSTable
{
    using TArvDbsDataBaseADSTable::TArvDbsDataBaseADSTable;

    TArvDbsQuery CreateAbfrageSql(const TSqlSelect& select) override
    {
        ++queryCount;
        return TArvDbsDataBaseADSTable::CreateAbfrageSql(select);
    }
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order) override
    {
        ++queryCount;
        return TArvDbsDataBaseADSTable::OpenQuery(table, key, order);
    }
};

void AddUse(TArvDbs& dbs, const QString& assembly, const QString& item)
{
    TArvRecord row;
    // The position is U and the last four characters of the item, so SCREW stands at UCREW. Items
    // in one assembly have to differ in these characters to get separate keys.
    for (const TArvKeyField& field : PositionKey({{assembly}, "U" + item.right(4)}))
        row.SetValue(field.name, field.value);
    row.SetValue(KATALOG::K_SACH, item);
    dbs.InsertRecord(KATALOG, row);
}

// The part stands in 500 assemblies, these in 50, these in 5, and those in the root: five levels.
void AddHierarchy(TArvDbs& dbs)
{
    TArvTransaction transaction(dbs);
    for (int i = 1000; i < 1500; ++i)
        AddUse(dbs, generated::Assembly(i), commonPart);
    // Each round hangs one level into the next by dropping the last digit: 1000 to 1499 go into
    // 100 to 149, these into 10 to 14, and those, with count at 5, into the root. Then count
    // becomes 0 and the loop ends. With the 500 uses of the part that makes 1,055 rows.
    for (int first = 1000, count = 500; count >= 5; first /= 10, count /= 10)
        for (int i = first; i < first + count; ++i)
            AddUse(dbs, count > 5 ? generated::Assembly(i / 10) : catalogueRoot, generated::Assembly(i));
    transaction.Commit();
}

std::vector<QStringList> ReadBare(QSqlQuery& select, const QString& value)
{
    select.bindValue(0, value);
    return ReadBareRows(select);
}

// The recursion can share one statement because ReadBare has collected all rows before the next
// call binds a new value. An item without uses ends the climb. Assemblies are read again on each
// way through them: this hierarchy alone takes 1 + 4 * 500 = 2,001 statements. A cycle in the data
// would never end.
void ClimbBare(QSqlQuery& select, const QString& item)
{
    for (const QStringList& row : ReadBare(select, item))
        ClimbBare(select, row.front());
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    RegisterDrivers();
    // RegisterDrivers has to run before this, since the driver found here is copied. Only its
    // create function changes.
    TDriverType type = *FindDriver(config.GetDatabaseType());
    type.create = [](TArvConfig& settings) { return std::make_unique<TCountingEngine>(settings); };
    RegisterDriver(type);
    TArvDbs dbs(config);
    dbs.SetConnected(true);
    generated::FillCatalogue(dbs.GetDataBase(), *config.GetDataBaseDescription());
    AddHierarchy(dbs);

    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE");
    bare.setDatabaseName(folder.filePath("Data/KATALOG.adt"));
    bare.open();
    QSqlQuery select(bare);
    select.setForwardOnly(true);

    TBaugruppenHierarchie tree;
    select.prepare("select * from katalog where k_sach = ? and k_sver = ''");
    Compare(
        "Where-used tree of a part in 500 assemblies",
        [&] {
            // Reset in each run, so the count belongs to the last search and not to the sum of all
            // runs.
            queryCount = 0;
            BuildAssemblyHierarchy(dbs, tree, {commonPart, {}}, true);
        },
        [&] { ClimbBare(select, commonPart); });
    const auto roots = tree.CollectNodes({{catalogueRoot, {}}});
    // The distance counts steps and the levels include both ends: four steps from the part to the
    // root are five levels.
    const int levelCount = roots.at(0)->DistanceTo(tree.id) + 1;
    std::printf("    %zu ways to the root, %d levels, %d queries\n", roots.size(), levelCount, queryCount);
    // Taken here because the parts list below sends its queries through the same counter.
    const bool isBatched = queryCount <= levelCount;

    // The left joins keep rows that have no part or no text, so the number of rows stays that of
    // the assembly.
    select.prepare(
        "select k_pos, k_menge, s_benenn, k_vari, k_ver, k_sach, k_sver, k_art, k_matnr, k_mver, k_lfdnr, "
        "k_bestflag, k.t_stamp, m_matnr, m_ver, m_status, m_bestflag, m.t_stamp from katalog k "
        "left join mat m on m_matnr = k_matnr and m_ver = k_mver left join sprache on s_textnr = m_textnr "
        "and s_sprach = 'DE' and s_feld = 'MAT.M_TEXTNR' where k_vari = ? and k_ver = '' order by k_lfdnr");
    Compare(
        "Parts list of 3,000 rows with texts, joined",
        [&] {
            TStuecklistenFelder fields;
            fields.Add({.key = "KATALOG.K_POS"});
            fields.Add({.key = "KATALOG.K_MENGE"});
            fields.Add({.key = "MAT.M_TEXTNR", .isMultiLanguage = true});
            TPartsListSqlSelect partsList;
            partsList.BuildPartsListSelect(dbs, {generated::Assembly(0), {}}, "DE", {}, fields, false);
            dbs.OpenSelect(partsList).GetQueryRecordCount();
        },
        [&] { ReadBare(select, generated::Assembly(0)); });
    return isBatched ? 0 : 1;
}
