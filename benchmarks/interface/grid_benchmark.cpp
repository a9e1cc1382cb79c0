// The grid beside a bare QTreeView with the simplest model over the same texts.
#include "interface/grid/string_grid.h"

#include "measure.h"

#include <QApplication>
#include <QScrollBar>
#include <numeric>

namespace {

// Compares the grid with a plain tree view in painting, scrolling, sorting, filtering and
// selecting, both fed from one shared table of texts. The grid asks for its texts through a
// callback that finds the row number stored with each row; the bare view gets them from a model
// that maps view rows to text rows. Each step ends in a paint into a pixmap, so that work put off
// until painting is counted too. After the first comparison the same two views go from step to
// step and keep their state.
constexpr int rows = 10000;
constexpr int columns = 8;

// 7919 shares no factor with 10,000, so each part number occurs once, in scattered order: rows 0,
// 1 and 2 give 0, 7919 and 5838.
QString TextOf(int row, int column) { return QString("Part %1-%2").arg(row * 7919 % rows).arg(column); }

const std::vector<QStringList>& Texts()
{
    static const std::vector<QStringList> texts = [] {
        std::vector<QStringList> made(rows);
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                made[size_t(row)] += TextOf(row, column);
        return made;
    }();
    return texts;
}

class TBareModel : public QAbstractTableModel
{
public:
    // Entry n is the row in Texts() that view row n shows; it starts as 0, 1, 2 and so on.
    TBareModel() : m_order(rows) { std::iota(m_order.begin(), m_order.end(), 0); }

    // A valid parent has no rows: without this the tree view would find children below each row.
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : rows; }
    int columnCount(const QModelIndex& = {}) const override { return columns; }
    QVariant data(const QModelIndex& index, int role) const override
    {
        return role == Qt::DisplayRole ? Texts()[m_order[size_t(index.row())]][index.column()] : QVariant();
    }
    void sort(int column, Qt::SortOrder order) override
    {
        emit layoutAboutToBeChanged();
        // Only the indices move, the shared texts stay put. Descending order turns the comparison
        // round instead of reversing the result, so equal texts keep their former order either
        // way.
        std::ranges::stable_sort(m_order, [=](size_t a, size_t b) {
            const int difference = Texts()[a][column].compare(Texts()[b][column], Qt::CaseInsensitive);
            return order == Qt::AscendingOrder ? difference < 0 : difference > 0;
        });
        emit layoutChanged();
    }

private:
    std::vector<size_t> m_order;
};

class TBareView : public QTreeView
{
public:
    TBareView()
    {
        // setModel() takes no ownership, so the model can be a plain member.
        setModel(&m_model);
        setRootIsDecorated(false);
    }

private:
    TBareModel m_model;
};

class TOurView : public TNqStringGrid
{
public:
    explicit TOurView(const QString& format = "%1")
    {
        SetColumns(QList<TNqGridColumn>(columns, {.caption = "Caption", .sortKind = TSortKind::Text}));
        // The format is captured by value because the callback outlives the constructor's
        // argument. Columns 0, 3 and 6 go through it; "%1" leaves their text unchanged. The row
        // number is dereferenced unchecked, so each row needs its Data before its text is asked
        // for.
        OnTextNeeded = [format](TNqGridItem& row, int column) {
            const QString& text = Texts()[size_t(*row.DataAs<int>())][column];
            return column % 3 == 0 ? format.arg(text) : text;
        };
        SetRowCount(rows);
        for (int row = 0; row < rows; ++row)
            Row(row).Data = row;
    }
};

void Paint(QTreeView& view)
{
    // A static inside the function is made at the first call, when the application already exists;
    // a QPixmap may not be made earlier.
    static QPixmap screen(900, 900);
    view.viewport()->render(&screen);
}

void Show(QTreeView& view)
{
    view.resize(900, 900);
    view.show();
    Paint(view);
}

// Ten pages down from the top.
void Scroll(QTreeView& view)
{
    for (int page = 1; page <= 10; ++page) {
        // The positions are counted from the top, not from the last place, so each run covers the
        // same pages.
        view.verticalScrollBar()->setValue(page * view.verticalScrollBar()->pageStep());
        Paint(view);
    }
}

// Another order and another filter every time: what stays as it is takes no time.
Qt::SortOrder OtherOrder()
{
    // Both views share this counter. With five runs each, the grid takes calls 1 to 5 and the bare
    // view 6 to 10, and the order alternates throughout.
    static int calls = 0;
    return ++calls % 2 == 0 ? Qt::AscendingOrder : Qt::DescendingOrder;
}

template <typename THide>
void Filter(QTreeView& view, THide hide)
{
    // Each hiding lambda has its own type and so its own copy of this function and counter: both
    // views go through the digits 1 to 5.
    static int calls = 0;
    const QString digit = QString::number(++calls % 10);
    for (int row = 0; row < rows; ++row)
        hide(row, !Texts()[size_t(row)][2].contains(digit));
    Paint(view);
}

}  // namespace

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    // Builds the texts now, so that the first timed view does not pay for them.
    Texts();

    // A new view in each run, so construction and filling count as part of the first paint.
    const auto showOurs = [] {
        TOurView view;
        Show(view);
    };
    const auto showBare = [] {
        TBareView view;
        Show(view);
    };
    Compare("first paint of 10,000 rows", showOurs, showBare);

    TOurView ours;
    TBareView bare;
    Show(ours);
    Show(bare);
    Compare(
        "scrolling by ten pages", [&] { Scroll(ours); }, [&] { Scroll(bare); });

    const auto sortOurs = [&] {
        ours.SetSortMark(1, OtherOrder());
        ours.Sort();
        Paint(ours);
    };
    const auto sortBare = [&] {
        bare.model()->sort(1, OtherOrder());
        Paint(bare);
    };
    Compare("sorting", sortOurs, sortBare);
    Compare(
        "filtering", [&] { Filter(ours, [&](int row, bool hide) { ours.Row(row).SetHidden(hide); }); },
        [&] { Filter(bare, [&](int row, bool hide) { bare.setRowHidden(row, {}, hide); }); });

    ours.SetFilteredVisibility(false);
    QList<TNqGridItem*> everyOther;
    QItemSelection everyOtherOfBare;
    // The selections are put together beforehand; the timed part only applies, paints and clears
    // them. The bare one gets 5,000 ranges, each one row high and as wide as the table.
    for (int row = 0; row < rows; row += 2) {
        everyOther += &ours.Row(row);
        everyOtherOfBare.select(bare.model()->index(row, 0), bare.model()->index(row, columns - 1));
    }
    const auto selectOurs = [&] {
        ours.SetSelected(everyOther, true);
        Paint(ours);
        // Leaves nothing selected, so the next run has the same work to do.
        ours.clearSelection();
    };
    const auto selectBare = [&] {
        bare.selectionModel()->select(everyOtherOfBare, QItemSelectionModel::Select);
        Paint(bare);
        bare.clearSelection();
    };
    Compare("selecting every other row", selectOurs, selectBare);

    TOurView html("<html><b>%1</b></html>");
    Show(html);
    Compare(
        "scrolling by ten pages, a third is HTML", [&] { Scroll(html); }, [&] { Scroll(bare); });
}
