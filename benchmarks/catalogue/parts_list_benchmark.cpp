// A parts list of 3,000 rows. It is filled beside a bare QTreeWidget, and used beside a list of 30.
#include "catalogue/drawing_list_form.h"
#include "interface/grid/string_grid.h"
#include "interface/style/named_pictures.h"

#include "measure.h"

#include <QApplication>
#include <QTreeWidget>

namespace {

// The parts list form and a plain QTreeWidget are filled with equal texts and painted. TList sets
// up the columns of the form once and can then be refilled as often as the measurement asks. A
// long and a short TList, used in the same way, show whether painting and picking cost more as the
// rows grow.
constexpr int fields = 6;
constexpr int manyRows = 3000;

QStringList TextsOf(int row)
{
    QStringList texts;
    // 7919 and 3,000 have no common factor, so all 3,000 rows get different numbers, yet out of
    // order: rows 0, 1 and 2 become 0, 1919 and 838.
    for (int field = 0; field < fields; ++field)
        texts += QString("Part %1-%2").arg(row * 7919 % manyRows).arg(field);
    return texts;
}

void Paint(QTreeView& view)
{
    static QPixmap screen(900, 900);
    QApplication::processEvents();
    // Only the viewport is drawn, so the header is not part of the time.
    view.viewport()->render(&screen);
}

class TList : public TFormZeichnungStueckliste
{
public:
    explicit TList(int rows)
    {
        // The columns have to stand before Fill, whose rows bring one text for each of the fields.
        Model().SetColumnCount(ColumnFirstField + fields);
        Model().columns.GetItem(ColumnIcons).visible = true;
        Model().columns.GetItem(ColumnLfdNr) = {.sortPosition = 0, .compareKind = TSortKind::Natural};
        for (int field = 0; field < fields; ++field)
            Model().columns.GetItem(ColumnFirstField +
                                    field) = {.caption = "Caption", .width = 120, .visible = true};
        SetDrawingVisible(false);
        resize(900, 900);
        show();
        Fill(rows);
    }

    void Fill(int rows)
    {
        // One list serves all rows; a QList shares its data when copied.
        const QList<TImagePosRec> icons(3, {"ImgBauteil", GetNamedPicture("ImgBauteil")});
        Model().ClearRows();
        for (int row = 0; row < rows; ++row) {
            const QStringList texts = TextsOf(row);
            Model().AddRow({.position = {{}, QString::number(row)},
                            .values = texts,
                            .displayTexts = texts,
                            .icons = icons});
        }
        ApplyColumns();
        FillGrid();
        Paint(GridListe());
    }

    void PickLastRows()
    {
        // Needs at least ten rows: of 30 it picks 20 to 29. Painting after each pick makes it ten
        // paintings, not one.
        for (int row = Model().RowCount() - 10; row < Model().RowCount(); ++row) {
            SelectRow(row);
            Paint(GridListe());
        }
    }
};

}  // namespace

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    TList many(manyRows);
    TList few(30);

    QTreeWidget bare;
    bare.setColumnCount(fields);
    bare.resize(900, 860);
    bare.show();
    const auto fillBare = [&] {
        QList<QTreeWidgetItem*> items;
        for (int row = 0; row < manyRows; ++row)
            items += new QTreeWidgetItem(TextsOf(row));
        bare.clear();
        bare.addTopLevelItems(items);
        Paint(bare);
    };
    Compare(
        "filling and painting 3,000 rows", [&] { many.Fill(manyRows); }, fillBare);
    Compare(
        "painting 3,000 rows; bare: 30", [&] { Paint(many.GridListe()); }, [&] { Paint(few.GridListe()); });
    Compare(
        "picking the last ten of 3,000; bare: of 30", [&] { many.PickLastRows(); },
        [&] { few.PickLastRows(); });
}
