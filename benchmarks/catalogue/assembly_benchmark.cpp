// From the click on an assembly in the tree to its painted page, beside a bare query and a bare view; and the
// longest slice of the idle work that follows.
#include "../../tests/support/plugin_folder.h"
#include "catalogue/assembly_form.h"
#include "catalogue/assembly_tree.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "database/katalog_rows.h"
#include "drivers/bare_rows.h"
#include "plugins/plugin_loader.h"

#include "interface/style/application.h"

#include "idle_slices.h"
#include "measure.h"
#include "page_owner.h"

#include <QTreeWidget>

namespace {

// The same steps are timed three times: on the catalogue page, on a bare QTreeWidget fed by a
// plain query, and on a page whose session has a plug-in. main fills the catalogue and builds page
// and tree once, then measures small assemblies and the big one on both. Every timed step ends in
// Paint, so work that Qt puts off until events are handled is counted too. The time of the big
// assembly goes on to MeasurePlugin, which prints it as the figure without a plug-in.
void Paint(QWidget& window)
{
    // Made at the first call, when the application already exists, as a QPixmap needs; later calls
    // draw into the same one.
    static QPixmap screen(900, 900);
    QApplication::processEvents();
    window.render(&screen);
}

void DescribeLevel(TArvConfig& config)
{
    TEbenenDaten level;
    for (const QString& key :
         QStringList{"KATALOG.K_POS", "MAT.M_BESTNR", "MAT.M_TEXTNR", "KATALOG.K_MENGE"}) {
        TStuecklistenFeld field = {.key = key, .width = 15, .isStandardWidth = false};
        field.caption.SetText("DE", key);
        level.fields.Add(field);
    }
    level.name = "Group";
    // One column is both key and sort order, so it has to be among the fields added above.
    level.fields.keyField = level.sortField = "KATALOG.K_POS";
    config.WriteStuecklistenDescription({{level}, level.name});
}

constexpr int smallAssemblies = 5;  // one for each run, so that no text has been painted before

// The root holds the big assembly and the small ones.
void AddRoot(TArvDbs& dbs)
{
    // Runs up to and including smallAssemblies: position 0 names the big assembly, positions 1 to
    // 5 the small ones.
    for (int position = 0; position <= smallAssemblies; ++position) {
        TArvRecord row;
        for (const auto& [name, value] : PositionKey({{catalogueRoot}, QString::number(position)}))
            row.SetValue(name, value);
        row.SetValue(KATALOG::K_SACH, generated::Assembly(position));
        dbs.InsertRecord(KATALOG, row);
    }
}

// With a plug-in that is asked about every row, beside the same without
void MeasurePlugin(TArvSession session, TPageHost& host, double without)
{
    const TPluginFolder folder({"Wide"});
    TPluginLoader plugins(folder.Path());
    // The session came by value, so the plug-ins are seen by this owner only, not by the page in
    // main.
    session.plugins = &plugins;
    TArvForm owner(session, nullptr);
    plugins.StartApi(owner);
    {
        // The block ends the page before ShutdownApi, so no page is left to ask a plug-in that has
        // been shut down.
        TFormTreeImageView page(owner, host);
        page.ApplySettings({});
        page.SetRoot({catalogueRoot});
        page.resize(900, 900);
        page.show();
        const auto leave = [&] {
            page.ShowAssemblyInTreeAndList({catalogueRoot});
            Paint(page);
        };
        const auto show = [&] {
            page.Tree().SelectPath({generated::Assembly(0)}, {{catalogueRoot}, {generated::Assembly(0)}});
            Paint(page);
        };
        PrintComparison("3,000 rows with a plug-in, and without", Measure(show, leave), without);
        PrintIdleSlices("Their icons, with the plug-in's", page.PartsList());
    }
    plugins.ShutdownApi();
}

}  // namespace

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);
    TOpenCatalogue catalogue;
    DescribeLevel(catalogue.config);
    AddRoot(catalogue.dbs);
    TPageOwner owner(catalogue);
    TFormTreeImageView page(owner.form, owner.host);
    TFormStdStueckListe& form = page.PartsList();
    page.ApplySettings({});
    page.SetRoot({catalogueRoot});
    page.resize(900, 900);
    page.show();

    QTreeWidget bare;
    bare.setColumnCount(4);
    bare.setUniformRowHeights(true);
    bare.resize(900, 900);
    bare.show();
    QSqlQuery select(catalogue.bare);
    // Prepared once, before the timing. The left joins keep positions that have no part or no
    // German text.
    select.prepare("select K_POS, M_BESTNR, S_BENENN, K_MENGE from KATALOG"
                   " left join MAT on M_MATNR = K_MATNR and M_VER = K_MVER"
                   " left join SPRACHE on S_FELD = 'MAT.M_TEXTNR' and S_TEXTNR = M_TEXTNR and S_SPRACH = 'DE'"
                   " where K_VARI = ? and K_VER = ''");

    double big = 0;
    for (const auto& [name, isSmall] :
         {std::pair("An assembly of 40 rows", true), {"One of 3,000 rows", false}}) {
        int run = 0;
        // For small ones the runs 0 to 4 give assemblies 1 to 5, and the sixth call starts again
        // at 1. The page and the bare tree share the counter, so the second goes on where the
        // first stopped.
        const auto next = [&] { return generated::Assembly(isSmall ? 1 + run++ % smallAssemblies : 0); };
        const auto show = [&] {
            const QString assembly = next();
            page.Tree().SelectPath({assembly}, {{catalogueRoot}, {assembly}});
            Paint(page);
        };
        const auto leave = [&] {
            page.ShowAssemblyInTreeAndList({catalogueRoot});
            Paint(page);
        };
        const auto showBare = [&] {
            select.bindValue(0, next());
            // The items are gathered first and handed over in one call, which spares the tree an
            // insertion for each row. From then on the tree owns them, and the next clear deletes
            // them.
            QList<QTreeWidgetItem*> items;
            for (const QStringList& texts : ReadBareRows(select))
                items += new QTreeWidgetItem(texts);
            bare.clear();
            bare.addTopLevelItems(items);
            Paint(bare);
        };
        // Overwritten in each round; the big assembly comes last, so its time is what remains for
        // MeasurePlugin.
        big = Measure(show, leave);
        PrintComparison(name, big, Measure(showBare));
    }

    PrintIdleSlices("Their icons", form);
    MeasurePlugin(owner.form.GetSession(), owner.host, big);
    // Both were last used for the big assembly. Different row counts mean that unlike work was
    // compared, and the exit code is 1.
    return form.Grid().Model().RowCount() == bare.topLevelItemCount() ? 0 : 1;
}
