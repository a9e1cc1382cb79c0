/*
 * Edits a vector that it reaches only through the functions made in SetItems, and mirrors it in a
 * list widget. A button first changes the vector, then calls Refresh to match the rows and Select
 * to set the current one. That order matters, since Select limits the row by the new count.
 */
#include "layout_editors/controls/item_list.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QListWidget>
#include <QSignalBlocker>

TItemList::TItemList()
    : m_list(Named("ListBoxFields", new QListWidget)),
      m_deleteButton(MakeButton("ButtonDelete", "!!Löschen", this, &TItemList::DeleteSelected)),
      m_up(MakeButton("ButtonOben", "!!nach oben", this, [this] { MoveSelected(-1); })),
      m_down(MakeButton("ButtonUnten", "!!nach unten", this, [this] { MoveSelected(1); }))
{
    m_list->setMinimumSize(Scaled(280), Scaled(4 * Measure::Row));
    m_list->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);  // as high as what is beside it
    auto* buttons = new QGridLayout;
    buttons->setSpacing(Scaled(8));
    buttons->addWidget(MakeButton("ButtonNew", "!!Neu", this, &TItemList::AddNew), 0, 0);
    buttons->addWidget(m_deleteButton, 0, 1);
    buttons->addWidget(m_up, 1, 0);
    buttons->addWidget(m_down, 1, 1);
    auto* column = MakeTightLayout<QVBoxLayout>(this, Scaled(8));
    column->addWidget(m_list, 1);
    column->addLayout(buttons);
    connect(m_list, &QListWidget::currentRowChanged, this, &TItemList::SelectionChanged);
}

void TItemList::Refresh()
{
    // Removing rows can move the current one, which would emit OnSelect in the midst of the
    // update. Rows are reused, so the current row stays while it exists.
    const QSignalBlocker quiet(m_list);
    while (m_list->count() > m_count())
        delete m_list->takeItem(m_list->count() - 1);
    while (m_list->count() < m_count())
        m_list->addItem(QString());
    for (int index = 0; index < m_count(); ++index)
        m_list->item(index)->setText(m_textOf(index));
}

int TItemList::GetSelected() const { return m_list->currentRow(); }

// Also tells it when the row stays: another item may stand there now.
void TItemList::Select(int index)
{
    {
        // Without this, a changed row would be told twice: by the signal and by the call below. In
        // an empty list, 0 becomes -1, which selects nothing.
        const QSignalBlocker quiet(m_list);
        m_list->setCurrentRow(std::min(index, m_count() - 1));
    }
    SelectionChanged();
}

void TItemList::AddNew()
{
    m_add();
    Refresh();
    Select(m_count() - 1);
}

void TItemList::DeleteSelected()
{
    const int index = GetSelected();
    m_delete(index);
    Refresh();
    // Deleting row 2 selects row 1. Deleting row 0 gives -1, or 0 with SelectsFirst, where the
    // next item now stands.
    Select(SelectsFirst ? std::max(0, index - 1) : index - 1);
    m_list->setFocus();  // else the next key would delete that, too
}

void TItemList::MoveSelected(int step)
{
    const int index = GetSelected();
    // Both indexes must exist; SelectionChanged sees to that by enabling each button only when
    // there is a neighbour on its side.
    m_exchange(index, index + step);
    Refresh();
    Select(index + step);
}

void TItemList::SelectionChanged()
{
    const int index = GetSelected();
    m_deleteButton->setEnabled(index >= 0);
    m_up->setEnabled(index > 0);
    m_down->setEnabled(index >= 0 && index < m_count() - 1);
    emit OnSelect(index);
}
