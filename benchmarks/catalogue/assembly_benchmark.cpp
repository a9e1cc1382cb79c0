// From the click on an assembly to its painted list, beside a bare query and a bare view; and the longest
// slice of the idle work that follows.
#include "../../tests/support/test_page_host.h"
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "drivers/bare_rows.h"
#include "drivers/open_catalogue.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"

#include "measure.h"

#include <QApplication>
#include <QTreeWidget>

namespace {

void Paint(QWidget& window)
{
    static QPixmap screen(900, 900);
    QApplication::processEvents();
    window.render(&screen);
}

void DescribeLevel(TArvConfig& config)
{
    TEbenenDaten level;
    for (const QString& key : QStringList{"KATALOG.K_POS", "MAT.M_BESTNR", "MAT.M_TEXTNR", "KATALOG.K_MENGE"})
        level.fields.Add({.key = key, .width = 15, .isStandardWidth = false});
    level.name = "Group";
    level.fields.keyField = level.sortField = "KATALOG.K_POS";
    config.WriteStuecklistenDescription({{level}, level.name});
}

}  // namespace

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    TOpenCatalogue catalogue;
    DescribeLevel(catalogue.config);
    TVisObject vis;
    vis.Setup(catalogue.config, catalogue.dbs);
    TArvUserSettings settings;
    TTestHost host;
    TArvForm owner({&catalogue.config, &catalogue.dbs, &vis, &settings}, nullptr);
    TFormStdStueckListe form(owner, host);
    form.ApplySettings({});
    form.resize(900, 900);
    form.show();

    QTreeWidget bare;
    bare.setColumnCount(4);
    bare.setUniformRowHeights(true);
    bare.resize(900, 900);
    bare.show();
    QSqlQuery select(catalogue.bare);
    select.prepare("select K_POS, M_BESTNR, S_BENENN, K_MENGE from KATALOG"
                   " left join MAT on M_MATNR = K_MATNR and M_VER = K_MVER"
                   " left join SPRACHE on S_FELD = 'MAT.M_TEXTNR' and S_TEXTNR = M_TEXTNR and S_SPRACH = 'DE'"
                   " where K_VARI = ? and K_VER = ''");

    for (const auto& [name, index] : {std::pair("An assembly of 40 rows", 1), {"One of 3,000 rows", 0}}) {
        const QString assembly = generated::Assembly(index);
        const auto show = [&] {
            form.ShowAssembly({assembly}, {.reloadRows = true});
            Paint(form);
        };
        Compare(name, show, [&] {
            select.bindValue(0, assembly);
            QList<QTreeWidgetItem*> items;
            for (const QStringList& texts : ReadBareRows(select))
                items += new QTreeWidgetItem(texts);
            bare.clear();
            bare.addTopLevelItems(items);
            Paint(bare);
        });
    }

    qint64 longest = 0;
    int slices = 0;
    for (bool done = false; !std::exchange(done, true); ++slices) {
        QElapsedTimer timer;
        timer.start();
        form.DoIdle(done);
        longest = std::max(longest, timer.elapsed());
    }
    std::printf("Their icons take %d slices, the longest of %lld ms\n", slices, longest);
    return form.Grid().Model().RowCount() == bare.topLevelItemCount() ? 0 : 1;
}
