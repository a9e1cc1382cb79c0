/*
 * Puts a caption and three buttons above a record grid and keeps the buttons in step with it. When
 * the selection changes or a refresh becomes pending, UpdateButtons asks for the current row and
 * for CanAdd, which derived grids can override.
 */
#include "quotation/addresses/contact_grid.h"

#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

TFormContactGrid::TFormContactGrid(TArvForm& owner, const QString& table, const QString& caption)
    : TOrderArvGridForm(owner),
      m_buttons(MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8))),
      m_new(MakeButton("btnNewContact", "!!Neu", this, [this] { AddRecord(); })),
      m_edit(MakeButton("btnEditContact", "!!Bearbeiten", this, [this] { EditRecord(); })),
      m_delete(MakeButton("btnDeleteContact", "!!Löschen", this, [this] { DeleteRecords(); }))
{
    TableName = table;
    m_buttons->setContentsMargins(0, Scaled(4), 0, Scaled(4));
    m_buttons->addWidget(new THeading(caption, TTextKind::Caption), 1);
    for (QPushButton* button : {m_new, m_edit, m_delete})
        m_buttons->addWidget(button);

    TFormArvRecordGrid& grid = GetRecordGrid();
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addLayout(m_buttons);
    layout->addWidget(&grid, 1);
    grid.findChild<QWidget*>("Toolbar")->hide();
    // Queued, so that the grid has finished its own event before the record is edited. A click on
    // a disabled button does nothing, so without a current row nothing is opened.
    connect(&grid.Grid(), &TNqStringGrid::CellActivated, m_edit, &QPushButton::click, Qt::QueuedConnection);
    SetMultiSelect(false);
    setFocusProxy(&grid);
    // During construction this calls the CanAdd of this class, not that of a derived one.
    UpdateButtons();
}

void TFormContactGrid::SelectionChanged()
{
    TOrderArvGridForm::SelectionChanged();
    UpdateButtons();
}

void TFormContactGrid::SetRefreshPending()
{
    TOrderArvGridForm::SetRefreshPending();
    UpdateButtons();
}

void TFormContactGrid::UpdateButtons()
{
    const bool hasRow = GetRecordGrid().GetCurrentRow() >= 0;
    m_new->setEnabled(CanAdd());
    GetRecordGrid().SetNewEnabled(CanAdd());
    m_edit->setEnabled(hasRow);
    m_delete->setEnabled(hasRow);
}
