/*
 * Shows the tables of the current and the target description as a list with check marks and
 * returns the names of the checked ones, or nothing when the user cancels. Tables that the user
 * may not decide about are shown disabled, with a fixed mark. Each change of a mark updates the OK
 * button, which needs at least one checked table.
 */
#include "quotation/conversion/table_selection.h"

#include "configuration/config.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "quotation/conversion/database_conversion.h"

#include <QListWidget>

std::optional<QStringList> SelectTables(TArvForm& owner, const TTableSelectionOptions& options)
{
    TFormSelectTables dialog(owner, options);
    return dialog.ShowModal() == ModalOk ? std::optional(dialog.GetSelectedTables()) : std::nullopt;
}

TFormSelectTables::TFormSelectTables(TArvForm& owner, const TTableSelectionOptions& options)
    : TArvForm(&owner),
      m_tables(Named("treeTables", new QListWidget))
{
    auto* layout = new TDialogLayout(*this, options.caption);
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    layout->Heading().setVisible(!options.caption.isEmpty());
    SetCaption("!!Auswahl der Tabellen");
    layout->Fields().addWidget(m_tables);
    Named("btnSelect", layout->AddSideButton("!!Alles auswählen"));
    Named("btnDeselect", layout->AddSideButton("!!Alles abwählen"));
    Named("btnCancel", layout->AddButton("!!Abbrechen", ModalCancel));
    m_ok = Named("btnOK", layout->AddButton("!!OK", ModalOk));
    layout->SetMainStep(*m_ok);
    resize(Scaled(560), Scaled(480));

    const TArvDataBaseDescription target = GetConfig().BuildDataBaseDescription(options.targetVersion);
    for (const TTableChoice& choice :
         ListTableChoices(*GetConfig().GetDataBaseDescription(), target, options.choosesChangedKinds)) {
        auto* item = new QListWidgetItem(choice.caption, m_tables);
        item->setData(Qt::UserRole, choice.name);
        item->setCheckState(choice.isChosen ? Qt::Checked : Qt::Unchecked);
        // Without flags the entry is greyed out, the user cannot change its mark, and
        // SetAllChecked passes it by.
        item->setFlags(choice.isFree ? Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable
                                     : Qt::NoItemFlags);
    }
    // Replaces the marks just set for the free tables; those of the fixed ones stay as
    // ListTableChoices wanted them.
    SetAllChecked(options.isChosen);
    // Connected after the list is filled, so that the new entries do not each set off
    // UpdateButtons.
    connect(m_tables, &QListWidget::itemChanged, this, &TFormSelectTables::UpdateButtons);
    connect(findChild<QPushButton*>("btnSelect"), &QPushButton::clicked, this,
            [this] { SetAllChecked(true); });
    connect(findChild<QPushButton*>("btnDeselect"), &QPushButton::clicked, this,
            [this] { SetAllChecked(false); });
}

void TFormSelectTables::SetAllChecked(bool isChecked)
{
    for (int i = 0; i < m_tables->count(); ++i)
        if (QListWidgetItem* item = m_tables->item(i); item->flags() & Qt::ItemIsEnabled)
            item->setCheckState(isChecked ? Qt::Checked : Qt::Unchecked);
    // Needed in the constructor, where itemChanged is not connected yet.
    UpdateButtons();
}

// Fixed tables count as well. With three free tables unchecked and one fixed table checked, the
// result has one name, and OK stays enabled.
QStringList TFormSelectTables::GetSelectedTables() const
{
    QStringList names;
    for (int i = 0; i < m_tables->count(); ++i)
        if (m_tables->item(i)->checkState() == Qt::Checked)
            names += m_tables->item(i)->data(Qt::UserRole).toString();
    return names;
}

void TFormSelectTables::UpdateButtons() { m_ok->setEnabled(!GetSelectedTables().isEmpty()); }
