// The grid over 400,000 texts beside a bare query for the same rows in a bare QTreeView.
#include "editing/editing_keys.h"
#include "editing/grid_form.h"
#include "editing/table_select.h"
#include "interface/grid/string_grid.h"
#include "interface/style/application.h"

#include "drivers/bare_rows.h"
#include "drivers/open_catalogue.h"
#include "measure.h"

#include <QScrollBar>

namespace {

// Times a grid form of the program and a bare QTreeView over the same table: the first painted
// page, then jumps of the scroll bar, and for the form alone a reload. main does this with a limit
// of 10,000 rows and again with 0, which means no limit. The form gets its limit through the
// configuration and the bare view through its constructor, so the configuration has to be written
// before the form is made.
const QSize windowSize = {1100, 900};

class TTextsForm : public TArvGridForm
{
public:
    explicit TTextsForm(TOpenCatalogue& catalogue)
        : TArvGridForm({&catalogue.config, &catalogue.dbs}, nullptr)
    {
        // BuildSelect takes its table from here, so this has to be set before Refresh.
        TableName = SPRACHE;
        GetRecordGrid().EmbedInto(this);
        Refresh();
    }

    QTreeView& View() const { return GetRecordGrid().Grid(); }

protected:
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode, int maxRows) override
    {
        TSqlSelectBuilderAnyTable select;
        select.BuildAll(GetDbs(), TableName);
        select.maxRows = maxRows;
        return GetDbs().OpenSelect(select);
    }
};

// Holds all rows in memory and sends no signals when they change, so the rows have to be in place
// before a view gets the model.
class TBareModel : public QAbstractTableModel
{
public:
    int rowCount(const QModelIndex& parent = {}) const override
    {
        // A tree view also asks for the children of each row; 0 for a valid parent keeps the list
        // flat.
        return parent.isValid() ? 0 : int(rows.size());
    }
    int columnCount(const QModelIndex& = {}) const override { return 5; }
    QVariant data(const QModelIndex& index, int role) const override
    {
        return role == Qt::DisplayRole ? rows[size_t(index.row())][index.column()] : QVariant();
    }

    std::vector<QStringList> rows;
};

class TBareView : public QTreeView
{
public:
    TBareView(TOpenCatalogue& catalogue, int limit)
    {
        QSqlQuery select(catalogue.bare);
        select.setForwardOnly(true);
        // SQLite reads a negative limit as none, so 0 becomes -1 while 10,000 stays as it is.
        select.prepare("select * from SPRACHE order by S_FELD, S_TEXTNR, S_SPRACH limit " +
                       QString::number(limit > 0 ? limit : -1));
        m_model.rows = ReadBareRows(select);
        setModel(&m_model);
        setRootIsDecorated(false);
        // With equal heights the view needn't measure each row to find its place, which matters
        // with 400,000 of them.
        setUniformRowHeights(true);
    }

    QTreeView& View() { return *this; }

private:
    TBareModel m_model;
};

void Paint(QWidget& window)
{
    // Made on the first call, after the application exists, as QPixmap requires. Later calls reuse
    // it and don't pay for a new one.
    static QPixmap screen(windowSize);
    window.render(&screen);
}

// The time until the first page is painted; closing the window doesn't count.
template <typename TWindow, typename... TArguments>
double FirstPage(std::optional<TWindow>& window, TArguments&... arguments)
{
    const auto show = [&] {
        window.emplace(arguments...);
        window->resize(windowSize);
        window->show();
        Paint(*window);
    };
    // The reset clears the way before a run and not after it, so the window of the last run stays
    // open for the measurements that follow in main.
    return Measure(show, [&] { window.reset(); });
}

// The slowest of 100 jumps to rows that were never shown.
double SlowestPage(QTreeView& view)
{
    QScrollBar& bar = *view.verticalScrollBar();
    double slowest = 0;
    int jump = 0;
    for (int page = 0; page < 100; ++page)
        slowest = std::max(slowest, Measure([&] {
                               // The counter rises with each run of the work, so repeated runs
                               // also reach new rows. With a maximum of 400,000 the first jump
                               // goes to 800 and the second to 1,600. The product is formed in 64
                               // bits because the maximum times 500 can exceed an int.
                               bar.setValue(int(qint64(bar.maximum()) * ++jump / 500));
                               Paint(*view.viewport());
                           }));
    return slowest;
}

}  // namespace

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);
    TOpenCatalogue catalogue;
    for (int limit : {10'000, 0}) {
        std::puts(limit > 0 ? "the first 10,000 of 400,000 texts" : "all 400,000 texts");
        catalogue.config.Write(keys::EditSelectLimit, limit);
        std::optional<TTextsForm> ours;
        std::optional<TBareView> bare;
        const double oursTime = FirstPage(ours, catalogue);
        PrintComparison("first page", oursTime, FirstPage(bare, catalogue, limit));
        PrintComparison("slowest page while scrolling", SlowestPage(ours->View()), SlowestPage(bare->View()));
        // Row 5,000 exists under both limits, so the reload starts from a place well below the
        // first page.
        ours->GetRecordGrid().SetCurrentRow(5'000);
        std::printf("catching up with another viewer: %.2f ms\n", Measure([&] { ours->Reload(); }));
        if (limit > 0) {
            // Done for the limited table alone, as sorting has to read each row.
            ours->GetRecordGrid().Grid().SetSortMark(3, Qt::DescendingOrder);
            std::printf("the same when sorted, which reads every row: %.2f ms\n",
                        Measure([&] { ours->Reload(); }));
        }
    }
}
