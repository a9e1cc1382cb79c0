// A screw that 50,000 assemblies hold: how long the search takes, and how long the window waits at most.
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "drivers/drivers.h"
#include "drivers/generated_catalogue.h"
#include "fields/vis_object.h"
#include "information/usage_tree.h"
#include "interface/grid/string_grid.h"
#include "interface/style/application.h"

#include <QElapsedTimer>
#include <QTemporaryDir>

namespace {

// Fills a catalogue in which 50,000 assemblies hold the same screw, then times the usage form as
// it searches upwards and top down. The search goes on while events are handled, so main turns the
// event loop itself and times each turn. The sum is the duration of the search, and the longest
// turn is how long the window can't respond.
constexpr int useCount = 50'000;

void Fill(TArvDbs& dbs)
{
    dbs.CreateTables(*dbs.GetConfig().GetDataBaseDescription(), {KATALOG, MAT, SPRACHE});
    TArvTransaction transaction(dbs, {KATALOG});
    const auto add = [&](const QString& assembly, int number, const QString& field, const QString& value) {
        TArvRecord row;
        row.SetValue(KATALOG::K_VARI, assembly);
        // Padded to five digits, so 2 becomes 00002 and sorts before 00010 as text too.
        row.SetValue(KATALOG::K_LFDNR, QString::number(number).rightJustified(5, u'0'));
        row.SetValue(field, value);
        dbs.InsertRecord(KATALOG, row);
    };
    add(catalogueRoot, 1, KATALOG::K_SACH, "MACHINE");
    for (int i = 0; i < useCount; ++i) {
        // Three rows for each assembly: its place in the machine, its own head row with number 0,
        // and the screw. With the machine in the root that makes 150,001 rows.
        add("MACHINE", i + 1, KATALOG::K_SACH, generated::Assembly(i));
        add(generated::Assembly(i), 0, KATALOG::K_SACH, generated::Assembly(i));
        add(generated::Assembly(i), 1, KATALOG::K_MATNR, "SCREW");
    }
    transaction.Commit();
}

}  // namespace

int main(int argc, char** argv)
{
    // Has to be set before the application is made, since Qt chooses its platform there.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const TNqApplication application(argc, argv);
    RegisterDrivers();
    const QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    TArvDbs dbs(config);
    dbs.SetConnected(true);
    Fill(dbs);
    TVisObject vis;
    vis.Setup(config, dbs);
    TArvForm owner({&config, &dbs, &vis}, nullptr);

    for (const bool isTopDown : {false, true}) {
        TFormUsageTree form(&owner);
        form.SetContextAssembly({catalogueRoot});
        form.SetUsageOption(isTopDown);
        form.show();
        // Handles the events of showing the window first, so they don't count as search time.
        QCoreApplication::processEvents();
        qint64 all = 0;
        qint64 longest = 0;
        const auto step = [&](const std::function<void()>& work) {
            QElapsedTimer timer;
            timer.start();
            work();
            // The timer gives whole milliseconds, so a shorter turn adds 0 to the sum.
            all += timer.elapsed();
            longest = std::max(longest, timer.elapsed());
        };
        const auto handleMessages = [] { QCoreApplication::processEvents(); };
        step([&] { form.ShowUsageOfMaterial({"SCREW"}); });
        while (form.IsSearching())
            step(handleMessages);
        // One more turn for events that the end of the search leaves behind, such as painting the
        // result.
        step(handleMessages);
        auto& tree = *form.findChild<TNqStringGrid*>();
        // Expanding the first row counts too, as it may have to bring in many rows at once.
        step([&] { tree.Expand(tree.Row(0)); });
        step(handleMessages);
        std::printf("50,000 uses, %-31s %9lld ms  longest wait %lld ms\n", isTopDown ? "top down" : "upwards",
                    all, longest);
    }
}
