// A catalogue with an update of 100,000 rows attached, beside the same without it, and the number of
// questions that it takes. On a slow line it is those that take the time.
#include "../catalogue/page_owner.h"
#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/catalogue_page.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "interface/style/application.h"
#include "measure.h"
#include "search/part_finder.h"
#include "sql/sql_keys.h"
#include "support/select_count.h"

namespace {

// Times a list of works, from drawing the tree to searching, first on the catalogue alone and then
// with an update database attached. main generates the catalogue and shows a page on it; the first
// loop stores the times without the update, and only then is the update filled and attached. The
// second loop repeats the works in the same order, finds the earlier time by index and runs each
// once more to count its questions.
constexpr int assembliesBelow = 10;  // each
const TMaterialKey screw = {"SCREW"};

// Adds two rows for each assembly: its place in a tree with ten branches at each node, and the
// screw inside it. So the screw is used once in every generated assembly.
void AddHierarchy(TArvDbs& dbs)
{
    TArvTransaction transaction(dbs);
    for (int i = 0; i < generated::assemblyCount; ++i) {
        // Assembly 4711 hangs below 471 at U1, this below 47 at U1, this below 4 at U7, and 4
        // below the root at U4. Finding the far node or the uses upwards follows this chain.
        const QString holder = i < assembliesBelow ? catalogueRoot : generated::Assembly(i / assembliesBelow);
        TArvRecord row;
        for (const TArvKeyField& field : PositionKey({{holder}, "U" + QString::number(i % assembliesBelow)}))
            row.SetValue(field.name, field.value);
        row.SetValue(KATALOG::K_SACH, generated::Assembly(i));
        dbs.InsertRecord(KATALOG, row);
        TArvRecord part;
        for (const TArvKeyField& field : PositionKey({{generated::Assembly(i)}, "W"}))
            part.SetValue(field.name, field.value);
        part.SetValue(KATALOG::K_MATNR, screw.number);
        dbs.InsertRecord(KATALOG, part);
    }
    transaction.Commit();
}

// Half of the positions, with other quantities
void FillUpdate(TArvDbs& catalogue, TArvDbs& update)
{
    // Takes the catalogue's data version, so that the two databases agree in it.
    update.CreateDataBase(catalogue.GetConfig().GetDataVersion());
    update.SetConnected(true);
    update.ImportMode = true;
    TArvTransaction transaction(update);
    const auto insert = [&](const QString& table, const TArvKey& values) {
        TArvRecord row;
        for (const TArvKeyField& field : values)
            row.SetValue(field.name, field.value);
        update.InsertRecord(table, row);
    };
    int count = 0;
    for (TArvDbsQuery rows = catalogue.OpenTable(KATALOG); !rows.Eof() && count < 200'000; rows.Next()) {
        // Rows 1, 3, 5 and so on are copied. With the limit of 200,000 rows read, that makes
        // 100,000 at most.
        if (++count % 2 == 0)
            continue;
        // The whole row is taken over with its key, and only the quantity changes, so it meets a
        // row that the catalogue already has.
        TArvRecord row = rows.ReadQueryRecord();
        row.SetValue(KATALOG::K_MENGE, "99");
        update.InsertRecord(KATALOG, row);
    }
    for (int i = 0; i < 100'000; ++i) {  // materials that no position uses yet
        // Serves as material number and as text number, which links the material to its name: NEW7
        // is called "Neu NEW7".
        const QString number = "NEW" + QString::number(i);
        insert(MAT, {{MAT::M_MATNR, number}, {MAT::M_VER, "A"}, {MAT::M_TEXTNR, number}});
        insert(
            SPRACHE,
            {{SPRACHE::S_TEXTNR, number}, {SPRACHE::S_SPRACH, "DE"}, {SPRACHE::S_BENENN, "Neu " + number}});
    }
    transaction.Commit();
}

}  // namespace

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);
    const TSelectCount selects;
    TOpenCatalogue catalogue;
    AddHierarchy(catalogue.dbs);
    TPageOwner owner(catalogue);
    TFormTreeImageView page(owner.form, owner.host);
    page.ApplySettings({});
    // A fixed size, as it decides how much grab() has to draw.
    page.resize(900, 900);
    page.show();

    // Also the way back to a common start: Measure gets it beside each work, so that one work
    // doesn't find the page as another left it. grab() draws the page into a picture, so painting
    // is part of the time.
    const auto showTop = [&] {
        page.SetRoot({catalogueRoot});
        page.grab();
    };
    // Runs a new finder to its end and drops the hits, as only time and questions matter here.
    const auto search = [&](const QList<TPartCriteria>& alternatives) {
        TPartFinder finder(catalogue.dbs, {alternatives, ReadSearchFields(catalogue.config), "DE",
                                           TAssemblyKey{catalogueRoot}});
        while (!finder.IsDone())
            finder.Continue(QDeadlineTimer(QDeadlineTimer::Forever));
    };
    const auto searchNumber = [&] {
        search({{*MakeCriterion(catalogue.config, DescribeField(catalogue.config, MAT, MAT::M_BESTNR),
                                "4711.0471*")}});
    };
    const auto showBig = [&] {
        page.ShowAssemblyInTreeAndList({generated::Assembly(0)});
        page.grab();
    };
    const auto showSmall = [&] {
        page.ShowAssemblyInTreeAndList({generated::Assembly(4711)});
        page.grab();
    };
    // The functions hold references to variables of main, which outlive the list.
    const std::vector<std::pair<const char*, std::function<void()>>> works = {
        {"the tree", showTop},
        {"a far node of it", [&] { page.Tree().LocateAssembly({generated::Assembly(4711)}); }},
        {"an assembly of 40 rows", showSmall},
        {"an assembly of 3,000 rows", showBig},
        {"a screw with 5,000 uses", [&] { ReadMaterialUsageRows(catalogue.dbs, screw); }},
        {"where an assembly is used",
         [&] { ReadUsageRowsUpwards(catalogue.dbs, {generated::Assembly(4711)}); }},
        {"a search", searchNumber},
        {"a quick search", [&] { search(CriteriaForWord(catalogue.config, "4199")); }}};
    // Has to be complete before the update is attached, and keeps the order of works.
    std::vector<double> without;
    for (const auto& [name, work] : works)
        without.push_back(Measure(work, showTop));

    const QTemporaryDir folder;
    // The update is a database of its own, with its own project file and folder. The configuration
    // is declared in main's scope, as attaching gets its address.
    TArvConfig updateConfig;
    updateConfig.OpenProjectFile(folder.filePath("Arv.nqk"));
    {
        // The block closes this connection before the catalogue attaches the same database.
        TArvDbs update(updateConfig);
        FillUpdate(catalogue.dbs, update);
    }
    catalogue.config.Write(keys::UpdateIsNew, false);
    // Going on without the update would compare the catalogue with itself.
    if (!catalogue.dbs.AttachUpdateDataBase(&updateConfig))
        qFatal("The update could not be attached.");
    for (size_t i = 0; i < works.size(); ++i) {
        const auto& [name, work] = works[i];
        PrintComparison(name, Measure(work, showTop), without[i]);
        // Puts the page back to the top, and the first Take() discards the questions that this
        // cost. The second one then counts those of a single run of the work.
        showTop();
        selects.Take();
        work();
        std::printf("    %d questions\n", selects.Take());
    }
}
