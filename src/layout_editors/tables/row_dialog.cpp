/*
 * Edits the height of a table row and its filter, a sequence of fields and operators shown as the
 * cells of a one-row grid. The dialog works on its own copy, m_filter; the buttons, double clicks
 * and header drags that change this copy end in ShowItems, which rebuilds the grid from it. The
 * grid's current column is the selection from which inserting, editing and deleting start. Only
 * Store writes to the row.
 */
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/tables/movable_sections.h"
#include "layout_editors/tables/table_dialogs.h"

#include <QCheckBox>
#include <QTableWidget>

namespace {

using TFilter = TPrintPropertyRowFilter;
using TOperator = TPrintPropertyRowFilterOperator;
using TField = TPrintPropertyTextDataField;

QString TextOf(const TFilter::TItem& item)
{
    const auto* field = std::get_if<TField>(&item);
    return field ? field->GetDisplayText() : std::get<TOperator>(item).Text;
}

class TFormDlgPrintRowProperty : public TPropertyDialog
{
public:
    explicit TFormDlgPrintRowProperty(TPrintTableObjectRow& row);

protected:
    void Store() override;

private:
    void MakeFilterGrid();
    QLayout* MakeItemButtons();
    QLayout* MakeOperatorButtons();

    // currentColumn gives -1 when no cell is current; the first column then counts. The result can
    // still lie beyond the items, as an empty filter shows one blank column.
    int Current() const { return std::max(0, m_grid->currentColumn()); }
    void ShowItems(int selected);
    void InsertItem(const TFilter::TItem& item);
    void AddField();
    void EditItem();
    void DeleteItem();
    void MoveItem(int from, int to);
    void TestFilter();

    TPrintTableObjectRow& m_row;
    TFilter m_filter;
    const TFieldChooserSetup m_setup;
    TNumberField* m_height;
    QCheckBox* m_autoHeight = Named("cb_AutoHeight", new QCheckBox("!!Zeilenhöhe automatisch vergrößern"));
    QTableWidget* m_grid = Named("GridFilter", new QTableWidget(1, 1));
};

TFormDlgPrintRowProperty::TFormDlgPrintRowProperty(TPrintTableObjectRow& row)
    : TPropertyDialog("!!Zeileneigenschaften"),
      m_row(row),
      m_setup{*row.GetRoot(),        row.GetFieldContext(), row.UsesRecordData(),
              PartsListTableNames(), allFieldKinds,         1},
      m_height(new TNumberField("EditSize", {.maximum = 5000, .keptDecimals = 4, .step = 0.01},
                                UnitOf(row.Height)))
{
    m_filter.Items = row.RowFilter.Items;
    m_height->SetValue(row.Height.Value);
    m_autoHeight->setChecked(row.AutoHeight.Value);
    AddRows().addRow("!!Höhe:", m_height);
    Add(m_autoHeight);
    Add(MakeCaption("!!Zeilenfilter"));
    MakeFilterGrid();
    Layout().Fields().addLayout(MakeOperatorButtons());
    Layout().Fields().addLayout(MakeItemButtons());
    ShowItems(0);
}

// One row, whose columns are the items. They are dragged by the narrow header.
void TFormDlgPrintRowProperty::MakeFilterGrid()
{
    m_grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_grid->setSelectionMode(QAbstractItemView::SingleSelection);
    m_grid->verticalHeader()->hide();
    m_grid->horizontalHeader()->setFixedHeight(Scaled(12));
    m_grid->setMinimumWidth(Scaled(520));
    m_grid->setFixedHeight(Scaled(12 + Measure::Row + 24));
    MakeSectionsMovable(*m_grid->horizontalHeader(), [this](int from, int to) { MoveItem(from, to); });
    connect(m_grid, &QTableWidget::cellDoubleClicked, this, &TFormDlgPrintRowProperty::EditItem);
    Add(m_grid);
}

QLayout* TFormDlgPrintRowProperty::MakeOperatorButtons()
{
    auto* grid = new QGridLayout;
    grid->setSpacing(Scaled(4));
    const QStringList signs = {"(", ")", "=", "<>", "<", ">", "and", "or", "<=", ">=", "like", "not like"};
    for (int i = 0; i < signs.size(); ++i) {
        const QString name = i == 0 ? QString("PopupButtonNewOP") : "ElPopupButton" + QString::number(i);
        // Twelve signs fill two rows of six: index 7, the sign "or", goes to row 1, column 1.
        grid->addWidget(
            MakeButton(name, signs[i], this, [this, sign = signs[i]] { InsertItem(TOperator{sign}); }), i / 6,
            i % 6);
    }
    return grid;
}

QLayout* TFormDlgPrintRowProperty::MakeItemButtons()
{
    auto* row = new QHBoxLayout;
    row->setSpacing(Scaled(4));
    const auto add = [&](const QString& name, const QString& caption, const std::function<void()>& click) {
        row->addWidget(MakeButton(name, caption, this, click));
    };
    add("PopupButtonNew", "!!Feld", [this] { AddField(); });
    add("PopupButtonEdit", "!!Bearbeiten", [this] { EditItem(); });
    add("PopupButtonDelete", "!!Löschen", [this] { DeleteItem(); });
    add("PopupButtonUp", "!!nach links", [this] { MoveItem(Current(), Current() - 1); });
    add("PopupButtonDown", "!!nach rechts", [this] { MoveItem(Current(), Current() + 1); });
    add("ButtonTest", "!!Test", [this] { TestFilter(); });
    return row;
}

void TFormDlgPrintRowProperty::ShowItems(int selected)
{
    // A grid without columns would have no cell to select, so an empty filter keeps one blank
    // column.
    m_grid->setColumnCount(std::max(1, m_filter.GetItemCount()));
    m_grid->clear();
    for (int i = 0; i < m_filter.GetItemCount(); ++i)
        m_grid->setItem(0, i, new QTableWidgetItem(TextOf(m_filter.GetItem(i))));
    // clear has also removed the header labels; without these empty ones the header would show its
    // default column numbers.
    m_grid->setHorizontalHeaderLabels(QStringList(m_grid->columnCount(), QString()));
    m_grid->resizeColumnsToContents();
    // After the last of three items is deleted, selected is 2 while two columns remain, and the
    // clamp picks column 1.
    m_grid->setCurrentCell(0, std::clamp(selected, 0, m_grid->columnCount() - 1));
}

void TFormDlgPrintRowProperty::InsertItem(const TFilter::TItem& item)
{
    // New items go behind the selected one. In an empty filter Current() + 1 is 1 but the count is
    // 0, so the index becomes 0.
    const int index = std::min(Current() + 1, m_filter.GetItemCount());
    m_filter.InsertItem(index, item);
    ShowItems(index);
}

void TFormDlgPrintRowProperty::AddField()
{
    TFilter::TItem item = TField{TTextDataKind::FixedText};
    if (ShowFilterItemDialog(item, m_setup))
        InsertItem(item);
}

void TFormDlgPrintRowProperty::EditItem()
{
    // The blank column of an empty filter has no item, which the comparison catches before GetItem
    // is called. The item dialog writes straight into m_filter.
    if (Current() < m_filter.GetItemCount() && ShowFilterItemDialog(m_filter.GetItem(Current()), m_setup))
        ShowItems(Current());
}

void TFormDlgPrintRowProperty::DeleteItem()
{
    m_filter.DeleteItem(Current());
    ShowItems(Current());
}

void TFormDlgPrintRowProperty::MoveItem(int from, int to)
{
    // The buttons ask for a neighbour without checking the ends, so a step left from 0 arrives
    // here as -1 and is dropped.
    if (std::min(from, to) < 0 || std::max(from, to) >= m_filter.GetItemCount())
        return;
    // Moving by swaps of neighbours keeps the others in order: from 1 to 3, A B C D becomes A C B
    // D and then A C D B.
    for (int step = from < to ? 1 : -1, at = from; at != to; at += step)
        m_filter.ExchangeItems(at, at + step);
    ShowItems(to);
}

// With values that the user types in
void TFormDlgPrintRowProperty::TestFilter()
{
    TPrintFields fields;
    m_filter.CollectFields(fields);
    for (TField* field : fields) {
        // A fixed text stands for itself: it takes its own name as the value, and the user is
        // asked only about the other fields. Cancelling a question ends the test.
        const std::optional<QString> value =
            field->Kind == TTextDataKind::FixedText
                ? field->Name
                : ShowInputDialog("!!Geben Sie den Wert ein", field->GetDisplayText(), {});
        if (!value)
            return;
        field->Value = *value;
    }
    QString result;
    const bool isTrue = m_filter.Evaluate(result);
    // When Evaluate gives no text, the expression is put together here from the values in quotes
    // and the operators, such as "5">"3", followed by the outcome.
    if (result.isEmpty()) {
        for (const TFilter::TItem& item : m_filter.Items) {
            const auto* field = std::get_if<TField>(&item);
            result += field ? u'"' + field->Value + u'"' : std::get<TOperator>(item).Text;
        }
        result += " = " + BoolToText(isTrue);
    }
    ShowInfoMessage(result);
}

void TFormDlgPrintRowProperty::Store()
{
    m_row.Height.Value = RoundToNearest(m_height->GetValue());
    m_row.AutoHeight.Value = m_autoHeight->isChecked();
    m_row.RowFilter.Items = m_filter.Items;
}

}  // namespace

TPropertyDialogPtr MakeRowDialog(TPrintTableObjectRow& row)
{
    // The constructor dereferences GetRoot() for the field chooser, so a row outside a layout has
    // to be turned away first.
    if (!row.GetRoot())
        throw std::logic_error("the rows of a table can be edited only within a layout");
    return std::make_unique<TFormDlgPrintRowProperty>(row);
}
