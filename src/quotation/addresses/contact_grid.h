// TFormContactGrid: the base of the grids of users and of addresses, whose commands are buttons above them.
#pragma once

#include "quotation/baskets/order_grid_form.h"

class QHBoxLayout;
class QPushButton;

class TFormContactGrid : public TOrderArvGridForm
{
    Q_OBJECT

protected:
    TFormContactGrid(TArvForm& owner, const QString& table, const QString& caption);

    void SelectionChanged() override;
    void SetRefreshPending() override;
    virtual bool CanAdd() const { return true; }
    void UpdateButtons();

    QHBoxLayout& Buttons() const { return *m_buttons; }

private:
    QHBoxLayout* m_buttons;
    QPushButton* m_new;
    QPushButton* m_edit;
    QPushButton* m_delete;
};
