/*
 * Lets the user pick which of several parts to order, in a modal dialog around the parts list
 * grid. The constructor loads the rows through the base class, whose LoadRows calls the ApplyLevel
 * override here to switch on extra columns. These must be visible before the rows are read, since
 * the base class formats texts for visible columns alone. ShowColumnsThatDiffer then hides those
 * that don't help to choose and moves the extra columns forward.
 */
#include "catalogue/order_position_dialog.h"

#include "catalogue/drawing_list_form.h"
#include "catalogue/row_ordering.h"
#include "database/katalog_rows.h"
#include "interface/forms/dialog_layout.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QHeaderView>
#include <QPushButton>

std::optional<TArvRecords> ShowOrderPositionDialog(TArvForm& owner, const TArvRecords& positions)
{
    TFormDlgPosBest dialog(owner, positions);
    if (dialog.ShowModal() != ModalOk)
        return {};
    return dialog.PickedPositions();
}

TFormDlgPosBest::TFormDlgPosBest(TArvForm& owner, const TArvRecords& positions) : TArvStueckListForm(&owner)
{
    auto* layout = new TDialogLayout(*this, "!!Teileauswahl Bestellung");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    auto* explanation =
        new QLabel("!!In der Baugruppe existieren mehrere Teile mit gleicher Positionsnummer. "
                   "Bitte wählen Sie das gewünschte Teil aus");
    explanation->setWordWrap(true);
    layout->Fields().addWidget(explanation);
    layout->Fields().addWidget(&Grid(), 1);
    layout->AddButton("!!Abbrechen", ModalCancel)->setObjectName("BtnCancel");
    QPushButton* order = layout->AddButton("!!Bestellen", ModalOk);
    order->setObjectName("BtnBestell");
    order->setEnabled(false);
    layout->SetMainStep(*order);
    connect(&Grid(), &TFormZeichnungStueckliste::StateChanged, order,
            [this, order] { order->setEnabled(Grid().SelectedRow() >= 0); });
    // Activating a row goes through the button, and click does nothing while the button is
    // disabled.
    connect(&Grid(), &TFormZeichnungStueckliste::RowActivated, order, &QPushButton::click);

    // Icons that do nothing here would only mislead.
    Grid().SetOrderEnabled(false);
    Grid().SetRelatedInfoEnabled(false);
    Grid().HideButtonPanel(true);
    Grid().SetDrawingVisible(false);
    Grid().GridListe().Hints().OnCellHint = [this](const TNqGridSpot& spot) {
        return DescribeRow(spot.item->Index());
    };
    SetUseDisplayFilter(true);
    // Needs at least one position. The first one's assembly sets the columns, even when LoadRows
    // adds rows of further assemblies.
    SetAssembly(AssemblyOfRow(positions.GetRecord(0)));
    // The virtual call reaches this class's ApplyLevel, because its constructor body is already
    // running and m_addedColumns exists.
    LoadRows(&positions);
    ShowColumnsThatDiffer();
    Grid().FillGrid();
    BuildIconsInView();
    Grid().FocusGrid();
    resize(Scaled(1000), Scaled(420));  // what tells the parts apart often stands in the last columns
}

void TFormDlgPosBest::ApplyLevel(const QString& levelName)
{
    TArvStueckListForm::ApplyLevel(levelName);
    for (int field = 0; field < LevelFields().fields.Count(); ++field) {
        const TStuecklistenFeld& shown = LevelFields().fields.GetItem(field);
        TColDescription& column = Grid().Model().columns.GetItem(ColumnOfField(field));
        // Runs after the base class has rebuilt the columns, which would discard the change. Only
        // hidden columns are recorded, so those that the catalogue shows anyway are never hidden
        // or moved later.
        if (shown.isInFlyer && !column.visible && IsFieldVisibleForPlugins(shown.key)) {
            column.visible = true;
            m_addedColumns += ColumnOfField(field);
        }
    }
}

// Beside the description, since a small screen shows only the first columns.
void TFormDlgPosBest::ShowColumnsThatDiffer()
{
    TPartsListModel& model = Grid().Model();
    for (const int column : m_addedColumns) {
        QSet<QString> texts;
        for (int row = 0; row < model.RowCount(); ++row)
            texts += model.GetDisplayText(column, row);
        // Texts "red", "red", "blue" leave two in the set and the column stays; three times "red"
        // leaves one and it is hidden.
        model.columns.GetItem(column).visible = texts.size() > 1;
    }
    Grid().ApplyColumns();
    QHeaderView* header = Grid().GridListe().header();
    // Without a text number column, TextNumberColumn gives -1 and the icon column becomes the
    // anchor.
    int place = header->visualIndex(std::max(TextNumberColumn(), int(ColumnIcons)));
    for (const int column : m_addedColumns) {
        const int from = header->visualIndex(column);
        // A column from the right goes one place after the anchor: anchor 2, column at 6, target
        // 3. One from the left keeps the target, since taking it out shifts the anchor left.
        // Either way it becomes the next anchor, which keeps the added columns in order.
        place += from > place;
        header->moveSection(from, place);
    }
}

TArvRecords TFormDlgPosBest::PickedPositions() const
{
    return PositionsOfRows(Grid().Model(), Grid().SelectedRows());
}
