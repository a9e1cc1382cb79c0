// The dialogs that ask into which basket a part goes. TFormNewCloneBasket: a new one, or one of the list.
// TFormSelectOrder: which one of the list, or a copy of it.
#pragma once

#include "frame/arv_form.h"

class QPushButton;
class TFormOrders;

class TFormSelectOrder : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormSelectOrder(TArvForm& owner);

    QString SelectedOrderId;  // with ModalOk

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void UpdateButtons();
    void Copy();

    TFormOrders* m_orders;
    QPushButton* m_copy;
    QPushButton* m_select;
};

// Ends with ModalYes for a new basket, and ModalOk for one that was chosen or copied.
class TFormNewCloneBasket : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormNewCloneBasket(TArvForm& owner);

    QString SelectedOrderId;

private:
    void Select();
};
