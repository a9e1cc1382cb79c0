// TFormStdStueckListe: hands rows to the basket.
#include "catalogue/assembly_form.h"
#include "catalogue/catalogue_keys.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/order_position_dialog.h"
#include "catalogue/row_ordering.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"

void TFormStdStueckListe::MenuItemOrderClick()
{
    const int row = Grid().SelectedRow();
    if (row < 0 || !m_offers.ordering || GetConfig().GetDataVersion() < firstWith::OrdersFromLists)
        return;
    const bool mayAsk = GetConfig().Read(keys::AskForOrderPosition) && !Grid().IsMultiSelection();
    const QList<int> choices = mayAsk ? CollectSamePositionRows(Grid().Model(), row) : QList<int>();
    if (choices.isEmpty())
        OrderSelectedRows();
    else if (auto picked =
                 ShowOrderPositionDialog(*this, Assembly(), PositionsOfRows(Grid().Model(), choices)))
        OrderRecords(*picked);
}

void TFormStdStueckListe::OrderSelectedRows()
{
    QList<int> rows = Grid().SelectedRows();
    rows.removeIf([this](int row) { return !IsRowOrderable(Grid().Model().Row(row)); });
    if (m_offers.ordering)
        OrderRecords(PositionsOfRows(Grid().Model(), rows));
}

// A blocked part that the user has picked alone is ordered: the basket then offers its successor.
void TFormStdStueckListe::OrderRecords(TArvRecords positions)
{
    if (positions.Count() == 1) {
        m_host.AddToBasket(AdditionsOf(positions, true));
        return;
    }
    positions.DeleteIf([this](const TArvRecord& position) {
        const int row = FindPosition(position.GetValue(KATALOG::K_LFDNR));
        return row < 0 || !IsRowOrderable(Grid().Model().Row(row));
    });
    if (positions.Count() > 0)
        m_host.AddToBasket(AdditionsOf(positions, true));
}
