/*
 * Runs the common course of a dialog that edits a value: the constructor builds the frame and its
 * buttons, derived classes fill it through Add and AddRows, and closing with OK leads through
 * Accept to Store.
 */
#include "layout_editors/property_dialog.h"

#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/rows.h"

#include <QCloseEvent>
#include <QPushButton>

TPropertyDialog::TPropertyDialog(const QString& caption)
    : TArvForm(MainForm()),
      m_layout(new TDialogLayout(*this, caption)),
      m_ok(Named("OKBtn", m_layout->AddOkAndCancel()))
{
    m_layout->Fields().setSpacing(Scaled(16));
}

void TPropertyDialog::Add(QWidget* control) { m_layout->Fields().addWidget(control); }

QFormLayout& TPropertyDialog::AddRows()
{
    QFormLayout* rows = MakeRows();
    m_layout->Fields().addLayout(rows);
    return *rows;
}

void TPropertyDialog::closeEvent(QCloseEvent* event)
{
    event->ignore();  // also when storing fails
    if (ModalResult() == ModalOk) {
        // A refusal returns with the event still ignored, so the window stays open.
        if (!Accept())
            return;
        Store();
    }
    TArvForm::closeEvent(event);
}

void TPropertyDialog::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    QWidget* first = SortTabOrderByPosition(*this);
    // A spontaneous event comes from the window system, as when a minimized window is restored;
    // the focus then stays where it was.
    if (first && isWindow() && !event->spontaneous())
        first->setFocus(Qt::TabFocusReason);
}
