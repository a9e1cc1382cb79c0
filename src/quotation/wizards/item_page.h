// TFormEditOrderItemQuantity: the page of both wizards with the items of a basket, their quantities and
// prices.
#pragma once

#include "configuration/parts_list_description.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/wizards/order_form.h"

class QFormLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class TNqGridItem;
class TNqStringGrid;

// The page edits a copy of the order, from which the wizard takes the basket. The page itself stores nothing.
class TFormEditOrderItemQuantity : public TOrderForm
{
    Q_OBJECT

public:
    TFormEditOrderItemQuantity(TArvForm& owner, TOrderMode mode);

    void LoadOrder(const TOrder& order);

signals:
    void PriceTyped();   // or a discount, or its limit
    void NoticeShown();  // on what was typed

protected:
    bool eventFilter(QObject* grid, QEvent* event) override;

private:
    void BuildColumns();
    bool IsBoolean(const QString& key) const;
    const TStuecklistenFeld& FieldOf(int column) const { return m_fields.GetItem(column - 1); }
    bool IsEditable(const TStuecklistenFeld& field) const;
    bool IsUserPriceField(const QString& key) const;  // typing there takes the price from the catalogue
    bool IsDiscountField(const QString& key) const;
    bool IsQuantityField(const QString& key) const;  // of pieces or packages

    QString TextOfCell(int row, int column) const;
    TInplaceEditor EditorOf(int row, int column);
    bool TakeNumber(int row, const QString& key, double number);
    void ItemChanged(int row, const QString& changedField = {});
    void ShowSums();
    void ShowSelectedItem();
    // Tells of a discount that raises the price, or doesn't count yet.
    QString DiscountNotice(int row) const;
    void ResetPrice();

    const TOrderMode m_mode;
    TStuecklistenFelder m_fields;
    int m_typedRow = -1;  // the last one; Enter has gone on to the next

    TNqStringGrid* m_grid;
    QFormLayout* m_sums;
    QLineEdit* m_net;
    QLineEdit* m_tax;
    QLineEdit* m_total;
    QPushButton* m_reset;
    QLabel* m_discountNotice;
};
