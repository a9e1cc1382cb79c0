// TFormStdStueckListe: hands rows to the basket.
#include "catalogue/assembly_form.h"
#include "catalogue/catalogue_keys.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/order_position_dialog.h"
#include "catalogue/row_ordering.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/part_history.h"

// A row without a material number goes by the number of its subassembly.
static QString NumberOf(const TStueckRow& row)
{
    return row.material.number.isEmpty() ? row.subAssembly.number : row.material.number;
}

void TFormStdStueckListe::MenuItemOrderClick()
{
    const int row = Grid().SelectedRow();
    if (row < 0 || !m_offers.ordering)
        return;
    // The question concerns one clicked row, so a multiple selection is ordered without it.
    const bool mayAsk = GetConfig().Read(keys::AskForOrderPosition) && !Grid().IsMultiSelection();
    const QList<int> choices = mayAsk ? CollectSamePositionRows(Grid().Model(), row) : QList<int>();
    const TStueckRow& clicked = Grid().Model().Row(row);
    const auto isCurrent = [&] { return IsNumberCurrent(clicked.position.runningNumber); };
    // The basket finds the part itself when its number has changed, but the choice would show others.
    if (choices.isEmpty() || !NamePartsIfCut({NumberOf(clicked)}, isCurrent)) {
        OrderSelectedRows();
        return;
    }
    const std::optional<TArvRecords> picked =
        ShowOrderPositionDialog(*this, PositionsOfRows(Grid().Model(), choices));
    // A blocked part that the user has picked alone is ordered: the basket then offers its successor.
    if (picked && picked->Count() == 1) {
        m_host.AddToBasket(PickedParts(*picked));
    } else if (picked) {
        // Several picks are turned back into row indexes and take the usual way, where blocked
        // parts are sorted out. FindPosition may return -1 here; OrderPositions drops such rows.
        QList<int> rows;
        for (const TArvRecord& position : *picked)
            rows += FindPosition(position.GetValue(KATALOG::K_LFDNR));
        OrderPositions(rows);
    }
}

void TFormStdStueckListe::OrderSelectedRows()
{
    if (m_offers.ordering)
        OrderPositions(Grid().SelectedRows());
}

// Taken by value, since missing rows are removed from it. From then on rows, selected and
// isOrdered run in parallel: entry i means the same row in each, so none may be filtered alone.
void TFormStdStueckListe::OrderPositions(QList<int> rows)
{
    rows.removeIf([](int index) { return index < 0; });  // another viewer has deleted the position
    const TPartsListModel& model = Grid().Model();
    std::vector<TSelectedPart> selected;
    QStringList numbers;
    for (const int index : rows) {
        selected.push_back({model.Row(index).material, IsRowOrderable(model.Row(index))});
        numbers += NumberOf(model.Row(index));
    }
    const std::vector<bool> isOrdered =
        NamePartsIfCut(numbers, [&] { return FindOrderedParts(GetDbs(), selected); });
    // Splits the rows: for 3, 5 and 8 with the answers true, false, true, rows 3 and 8 go to the
    // basket and 5 is named in the message.
    QList<int> ordered;
    QStringList blocked;
    for (qsizetype i = 0; i < rows.size(); ++i) {
        const TStueckRow& row = model.Row(rows[i]);
        if (isOrdered[i])
            ordered += rows[i];
        else
            blocked += NumberOf(row) + u' ' + GetRowMaterialText(rows[i]).simplified();
    }
    const QList<TBasketAddition> parts = PickedParts(PositionsOfRows(Grid().Model(), ordered));
    TellNotOrderable(blocked);
    // With only blocked rows the basket is not called at all.
    if (!parts.isEmpty())
        m_host.AddToBasket(parts);
}
