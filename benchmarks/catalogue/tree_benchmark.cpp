// Opening the assembly tree of a big catalogue beside that of a small one, and the longest slice of its idle
// work.
#include "catalogue/assembly_tree.h"
#include "database/katalog_rows.h"
#include "drivers/open_catalogue.h"

#include "interface/style/application.h"

#include "idle_slices.h"
#include "measure.h"

namespace {

void AddSubAssembly(TArvDbs& dbs, const QString& holder, int index)
{
    TArvRecord row;
    for (const auto& [name, value] : PositionKey({{holder}, "S" + QString::number(index)}))
        row.SetValue(name, value);
    row.SetValue(KATALOG::K_SACH, generated::Assembly(index));
    dbs.InsertRecord(KATALOG, row);
}

// "SMALL" holds 20 assemblies, "DEEP" 20 that hold all the others, and "FLAT" all of them side by side.
void AddRoots(TArvDbs& dbs)
{
    constexpr int few = 20;
    TArvTransaction transaction(dbs);
    for (int i = 1; i < generated::assemblyCount; ++i) {
        AddSubAssembly(dbs, "FLAT", i);
        AddSubAssembly(dbs, i <= few ? "DEEP" : generated::Assembly(1 + i % few), i);
        if (i >= generated::assemblyCount - few)
            AddSubAssembly(dbs, "SMALL", i);
    }
    transaction.Commit();
}

}  // namespace

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);
    TOpenCatalogue catalogue;
    AddRoots(catalogue.dbs);
    TArvForm owner({&catalogue.config, &catalogue.dbs}, nullptr);
    TFormArvTreeView tree(&owner);
    tree.resize(230, 800);
    tree.show();

    const auto opening = [&](const QString& root) {
        return [&tree, root] {
            tree.SetRoot({{root}});
            tree.grab();
        };
    };
    Compare("5,000 assemblies in 20 groups, beside 20", opening("DEEP"), opening("SMALL"));
    Compare("5,000 side by side, beside 20", opening("FLAT"), opening("SMALL"));
    const auto locate = [&] {
        opening("DEEP")();
        tree.LocateAssembly({generated::Assembly(4711)});
        tree.grab();
    };
    Compare("Opening and finding one, beside opening 20", locate, opening("SMALL"));

    opening("FLAT")();
    PrintIdleSlices("Their signs for expanding", tree);
}
