/*
 * Two dialogs that deliver a basket through SelectedOrderId and the modal result. In the list, the
 * id is set in one of two places: Copy sets it to that of the new copy before closing, and
 * closeEvent sets it to that of the selected order after "OK". An id that is still empty thus
 * tells closeEvent that it has to check the selection. The smaller dialog opens the list and takes
 * over its id and result.
 */
#include "quotation/baskets/basket_choice.h"

#include "database/catalogue_database.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "quotation/baskets/orders_grid.h"

#include <QCloseEvent>

TFormSelectOrder::TFormSelectOrder(TArvForm& owner) : TArvForm(&owner), m_orders(new TFormOrders(*this))
{
    auto* layout = new TDialogLayout(*this, "!!Warenkorb auswählen");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    layout->Fields().addWidget(m_orders, 1);
    m_copy = Named("btnCloneQuote", layout->AddSideButton("!!Kopieren"));
    Named("btnCancel", layout->AddButton("!!Abbrechen", ModalCancel));
    m_select = Named("btnSelect", layout->AddButton("!!OK", ModalOk));
    layout->SetMainStep(*m_select);
    connect(m_copy, &QPushButton::clicked, this, &TFormSelectOrder::Copy);
    connect(m_orders, &TFormOrders::OnSelectionChanged, this, &TFormSelectOrder::UpdateButtons);
    // Queued, because the click closes the dialog and the grid should first finish handling the
    // activation. click() does nothing on a disabled button, so a locked basket can't be chosen
    // this way either.
    connect(&m_orders->GetRecordGrid().Grid(), &TNqStringGrid::CellActivated, m_select, &QPushButton::click,
            Qt::QueuedConnection);
    resize(Scaled(880), Scaled(520));
    m_orders->RefreshData();
    UpdateButtons();
}

void TFormSelectOrder::UpdateButtons()
{
    const TOrder* order = m_orders->GetSelectedOrder();
    // A locked basket can still be copied, but not chosen.
    m_copy->setEnabled(order);
    m_select->setEnabled(order && !order->IsBasketLocked());
}

void TFormSelectOrder::Copy()
{
    if (const TOrder* order = m_orders->GetSelectedOrder()) {
        // The id has to be set before the result: closeEvent then skips its check of the lock,
        // which would refuse the copy of a closed basket.
        SelectedOrderId = order->CreateCopy(GetQuotationDbs());
        SetModalResult(ModalOk);
    }
}

void TFormSelectOrder::closeEvent(QCloseEvent* event)
{
    const bool isChosen = ModalResult() == ModalOk && SelectedOrderId.isEmpty();
    const TOrder* order = isChosen ? m_orders->GetSelectedOrder() : nullptr;
    if (isChosen && (!order || order->IsBasketLocked())) {  // another viewer has closed it meanwhile
        UpdateButtons();
        // An ignored close event leaves the dialog open, with the buttons fitted to the new state.
        event->ignore();
        return;
    }
    if (isChosen)
        SelectedOrderId = order->GetId();
    TArvForm::closeEvent(event);
}

TFormNewCloneBasket::TFormNewCloneBasket(TArvForm& owner) : TArvForm(&owner)
{
    auto* layout = new TDialogLayout(*this, "!!Warenkorb auswählen");
    layout->Fields().addWidget(new QLabel("!!In welchen Warenkorb soll das Teil?"));
    Named("Button_Cancel", layout->AddButton("!!Abbruch", ModalCancel));
    QPushButton* select = Named("Button_Select", layout->AddSideButton("!!Warenkorb auswählen"));
    // Without a stored order the list would have nothing to offer.
    select->setEnabled(GetQuotationDbs().GetTableRecordCount(ORDERTAB) > 0);
    connect(select, &QPushButton::clicked, this, &TFormNewCloneBasket::Select);
    QPushButton* create = Named("Button_Neu", layout->AddButton("!!Neuen Warenkorb anlegen", ModalYes));
    layout->SetMainStep(*create);
    create->setFocus();  // else Enter would cancel
}

void TFormNewCloneBasket::Select()
{
    TFormSelectOrder dialog(*this);
    const int result = dialog.ShowModal();
    SelectedOrderId = dialog.SelectedOrderId;
    // The result of the list becomes the result here, so cancelling there cancels this dialog too.
    SetModalResult(result);
}
