// The grid as a parts list, as an assembly tree, and as an order list to be filled in.
#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"
#include "foundation/text/patterns.h"
#include "gallery.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/named_pictures.h"

namespace {

// One line of the sample data that the parts list and the order list share.
struct TPart
{
    QString number;
    QString description;
    double quantity;
    // 0 stands for no price: the parts list then leaves the cell empty and shows the row grey and
    // struck out.
    double price;
    // Names for GetNamedPicture, in the order in which the first column shows them.
    QStringList icons;
};

// Two descriptions carry markup. The parts list hands them to the grid as they are, while the
// order list turns them into cell text first, since they are edited there.
const QList<TPart> parts = {
    {"4711-0100", "Schneckengetriebe SG 80, komplett", 1, 1249, {"ImgBaugruppe", "ImgDoku", "ImgShopBasket"}},
    {"4711-0815", "Radialwellendichtring 45 × 62 × 8", 2, 12.8, {"ImgBauteil", "ImgShopBasket"}},
    {"4711-0816",
     "<html>Rillenkugellager&#160;<b>6205</b> <i>2RS</i></html>",
     2,
     18.45,
     {"ImgBauteil", "ImgShopBasket"}},
    {"4711-0903",
     "<html>Passfeder, ersetzt durch <a href=\"4711-0904\">4711-0904</a></html>",
     1,
     1.9,
     {"ImgBauteil", "ImgHistory", "ImgShopBasket"}},
    {"4711-1020", "Sechskantschraube M8 × 40, verzinkt", 12, 0.32, {"ImgBauteil", "ImgShopBasket"}},
    {"4711-1021", "Federring A8", 12, 0.05, {"ImgBauteil", "ImgShopBasket"}},
    {"4711-1100", "Gehäuse, bearbeitet", 1, 0, {"ImgBauteil", "ImgNotiz"}},
    {"4711-1180",
     "Dichtungssatz für Getriebe SG 80 mit Drehmomentstütze, Hohlwelle und allen O-Ringen nach Zeichnung "
     "80.112",
     1,
     46.2,
     {"ImgBaugruppe", "ImgShopBasket"}},
    {"4711-1204", "Getriebeöl CLP 220, Gebinde 1 l", 0.8, 14.5, {"ImgBauteil", "ImgDoku", "ImgShopBasket"}},
    {"4711-1310", "Typenschild", 1, 3.1, {"ImgBauteil", "ImgShopBasket"}},
    {"4711-1402", "Verschlussschraube G 1/2 mit Magnet", 1, 7.25, {"ImgBauteil", "ImgShopBasket"}},
};

// Without thousands separators, so that it sorts as a number.
QString Number(double number, int decimals) { return FormatFloatFixed(u'f', 0, decimals, number); }

// The rows hold nothing but a number in Data; texts and styles are worked out from it when the
// grid asks. That makes 60 rows out of 11 parts.
QWidget* MakePartsListPage()
{
    auto* grid = new TNqStringGrid;
    grid->SetColumns({
        {.width = 76},
        {.caption = "!!Nr.", .width = 48, .kind = TNqFieldKind::Number, .sortKind = TSortKind::Natural},
        {.caption = "!!Materialnummer", .width = 140, .sortKind = TSortKind::Natural, .canFilter = true},
        {.caption = "!!Bezeichnung",
         .width = 220,
         .stretches = true,
         .sortKind = TSortKind::Natural,
         .canFilter = true},
        {.caption = "!!Menge", .width = 70, .kind = TNqFieldKind::Number, .sortKind = TSortKind::Number},
        {.caption = "!!Preis", .width = 90, .kind = TNqFieldKind::Number, .sortKind = TSortKind::Number},
    });
    grid->OnTextNeeded = [](TNqGridItem& row, int column) -> QString {
        const int number = *row.DataAs<int>();
        // The parts repeat after the eleventh: number 13 shows part 13 % 11 = 2, which is
        // 4711-0816, with 14 in the number column. As the number comes from Data and not from the
        // row's position, a row keeps its part when it moves.
        const TPart& part = parts[number % parts.size()];
        switch (column) {
        case 1:
            return QString::number(number + 1);
        case 2:
            return part.number;
        case 3:
            return part.description;
        case 4:
            // An amount below 1 gets a decimal, as 0.8 would be rounded to 1 without it; 12 is
            // shown without decimals.
            return Number(part.quantity, part.quantity < 1 ? 1 : 0);
        case 5:
            return part.price > 0 ? Number(part.price, 2) : QString();
        default:
            return {};
        }
    };
    grid->OnStyleNeeded = [](TNqGridItem& row, int column, TNqCellStyle& style) {
        const int number = *row.DataAs<int>();
        const TPart& part = parts[number % parts.size()];
        if (column == 0)
            for (const QString& icon : part.icons)
                style.icons += GetNamedPicture(icon);
        // Compares the row's own number and not that of the part, so one row is coloured, while
        // number 15, with the same part, is not.
        if (number == 4)
            style.background = QColor(0xff, 0xee, 0xb0);
        // Of the sample parts this is 4711-1100 at index 6, so numbers 6, 17, 28, 39 and 50 are
        // struck out.
        if (part.price == 0) {
            style.font.setStrikeOut(true);
            style.color = Qt::gray;
        }
    };
    // Goes through all rows at each change of a filter and hides those that fail in the number or
    // in the description; a row has to match both.
    QObject::connect(grid, &TNqStringGrid::FilterChanged, grid, [grid] {
        for (TNqGridItem* row : grid->Items()) {
            const auto isRefused = [&](int column) {
                // The star in front lets the filter's text start later in the cell: "0815" becomes
                // "*0815" and finds 4711-0815. An empty filter becomes "*", which matches any
                // text, so a column without a filter hides nothing.
                return !MatchesWildcard(GetCellText(*grid, *row, column, true),
                                        '*' + grid->Columns()[column].filter, Qt::CaseInsensitive, false);
            };
            row->SetHidden(isRefused(2) || isRefused(3));
        }
    });
    grid->SetRowCount(60);
    // Each row needs its number before a cell is asked for, because both callbacks dereference the
    // result of DataAs<int>() without a test.
    for (int i = 0; i < grid->RowCount(); ++i)
        grid->Row(i).Data = i;
    // The rows are made in ascending order of this column, so the mark agrees with what is shown.
    grid->SetSortMark(1, Qt::AscendingOrder);
    grid->SelectRow(2);
    grid->SetSelected(grid->Row(5), true);
    return grid;
}

QWidget* MakeTreePage()
{
    auto* tree = new TNqStringGrid;
    tree->UseTreeLook();
    tree->OnStyleNeeded = [](TNqGridItem& item, int, TNqCellStyle& style) {
        style.icons = {GetNamedPicture(item.Parent() ? QString("ImgBaugruppe") : QString("imgTeilekatalog"))};
        if (item.Index() == 2)
            style.icons += GetNamedPicture("imgUpdate");
    };
    // Gives each opened item the same four children and marks these as unknown in turn. The tree
    // therefore has no last level, and items are added just where they are asked for.
    tree->OnChildrenNeeded = [tree](TNqGridItem& parent) {
        const QStringList names = {"Antrieb", "Getriebe", "Hydraulikaggregat mit Ölkühler und Filter",
                                   "Bremse"};
        for (const QString& name : names)
            tree->AddItem({name}, &parent).SetChildrenUnknown(true);
    };
    TNqGridItem& root = tree->AddItem({"Kreiselpumpe Mustra K 80-250"});
    root.SetChildrenUnknown(true);
    tree->Expand(root);
    // Child(1) is one of those the handler above has added, so a level has to be opened before the
    // one below it can be reached.
    tree->Expand(root.Child(1));
    tree->Expand(root.Child(1).Child(2));
    tree->AddItem({"Zubehör"}).SetChildrenUnknown(true);
    tree->SelectItem(&root.Child(1).Child(2));
    return tree;
}

// Unlike the parts list, this page keeps the texts in the cells themselves, because the editors
// read them from there and write them back.
QWidget* MakeOrderListPage()
{
    auto* grid = new TNqStringGrid;
    grid->SetColumns({
        {.caption = "!!Bestellen", .width = 80, .kind = TNqFieldKind::Boolean, .isEditable = true},
        {.caption = "!!Materialnummer", .width = 115},
        {.caption = "!!Bezeichnung", .width = 150, .stretches = true, .isEditable = true},
        {.caption = "!!Menge", .width = 80, .kind = TNqFieldKind::Number, .isEditable = true},
        {.caption = "!!Versandart", .width = 120, .isEditable = true},
        {.caption = "!!Bemerkung", .width = 120, .isEditable = true},
    });
    const QStringList ways = {"Paketdienst", "Spedition", "Abholung"};
    for (const TPart& part : parts) {
        // Data holds the description in its languages, and the cell shows the German one. The
        // language editor works on Data, so each row needs it.
        TArvMultiSprache description;
        description.SetText("DE", HtmlToCellText(part.description));
        description.SetText("EN", "");
        // The first cell is a check box kept as text: "1" is ticked and "0" is not, which the
        // editor for column 0 relies on.
        grid->AddItem({"1", part.number, description.GetText("DE"), Number(part.quantity, 1), ways[0], ""})
            .Data = description;
    }
    // The list of ways is copied into the function, which outlives this method. The editors'
    // functions hold the row by reference, so the row must exist as long as its editor can still
    // hand over a value.
    grid->OnEditorNeeded = [ways](TNqGridItem& row, int column) -> TInplaceEditor {
        const auto takeText = [&row, column](const QString& text) {
            row.SetText(column, text);
            return true;
        };
        switch (column) {
        case 0:
            return MakeCheckBoxEditor(row.GetText(0) == "1",
                                      [=](bool isChecked) { return takeText(isChecked ? "1" : "0"); });
        case 2:
            return MakeLanguageEditor(*row.DataAs<TArvMultiSprache>(), [&row](const TArvMultiSprache& value) {
                row.Data = value;
                // The cell has its own copy of the German text, which would stay as it was if just
                // Data were changed.
                row.SetText(2, value.GetText("DE"));
                return true;
            });
        case 3:
            return MakeNumberEditor(QLocale().toDouble(row.GetText(3)),
                                    [=](double number) { return takeText(Number(number, 1)); },
                                    {.maximum = 9999, .decimals = 1});
        case 4:
            // The cell holds the text and the editor the index: "Abholung" is found as 2, and
            // choosing 1 writes "Spedition".
            return MakeListEditor(ways, int(ways.indexOf(row.GetText(4))),
                                  [=](int choice) { return takeText(ways[choice]); });
        default:
            return MakeTextEditor(row.GetText(column), takeText, 40);
        }
    };
    grid->SelectRow(3);
    return grid;
}

}  // namespace

ORVANE_GALLERY_PAGE("!!Stückliste", MakePartsListPage)
ORVANE_GALLERY_PAGE("!!Baugruppe", MakeTreePage)
ORVANE_GALLERY_PAGE("!!Bestellung", MakeOrderListPage)
