// TFormOrders: the list of all baskets, quotes and orders, each with its customer.
#pragma once

#include "quotation/baskets/order_grid_form.h"
#include "quotation/records/order.h"

class TFormOrders : public TOrderArvGridForm
{
    Q_OBJECT

public:
    explicit TFormOrders(TArvForm& owner);

    bool HasSelection() const { return GetRecordGrid().GetCurrentRow() >= 0; }
    // The basket of the selected row as it is stored now, with its items; none without such a row. The
    // pointer holds until the next call.
    TOrder* GetSelectedOrder();
    void SelectOrder(const QString& id);
    bool IsSelected(const QString& id) const;

    void DbsNotification(const TDbsNotificationInfo& change) override;

protected:
    void LoadColumns() override;
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override;
    std::optional<TArvRecord> LoadRecord(const QStringList& keys) override;
    void ReadRecordsAhead(const QList<QStringList>& keys) override;
    bool IsColumnVisible(const TEditFeld& column) const override;

private:
    void FormatCellValue(TNqGridItem& row, int column, QString& text) const;
    void DrawCheckCell(QPainter& painter, const QRect& cell, TNqGridItem& row, int column) const;

    TOrder m_order;
};
