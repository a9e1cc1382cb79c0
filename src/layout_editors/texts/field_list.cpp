/*
 * Shows a list of fields beside one chooser that edits the selected field. Selecting an entry
 * loads that field into the chooser, and each change there is written straight back into the
 * caller's vector, which must therefore live as long as the widget. Whether the changes are kept
 * in the end is left to the owner of the vector.
 */
#include "layout_editors/texts/field_list.h"

#include "interface/forms/form_building.h"
#include "layout_editors/controls/rows.h"

TFieldList::TFieldList(std::vector<TPrintPropertyTextDataField>& fields, const TFieldChooserSetup& setup,
                       const std::function<QString(const TPrintPropertyTextDataField&, int)>& textOf)
    : m_fields(fields),
      m_list(new TItemList),
      m_chooser(Named("PanelFormatField", new TFormPrintPropertyDlgDataBaseFieldHelpDlg(setup))),
      m_notice(new QLabel("!!kein Feld ausgewählt"))
{
    SetTextKind(*m_notice, TTextKind::Second);
    m_chooser->setMinimumWidth(Scaled(360));
    auto* grid = MakeTightLayout<QGridLayout>(this);
    grid->setHorizontalSpacing(Scaled(24));
    grid->setVerticalSpacing(Scaled(8));
    grid->addWidget(MakeCaption("!!Felder:"), 0, 0);
    grid->addWidget(MakeCaption("!!Eigenschaft des Feldes"), 0, 1);
    grid->addWidget(m_list, 1, 0);
    auto* right = new QVBoxLayout;
    // The strut keeps the right column 360 scaled units wide when the chooser is hidden and only
    // the notice shows.
    right->addStrut(Scaled(360));
    right->addWidget(m_notice, 0, Qt::AlignTop);
    right->addWidget(m_chooser, 1);
    grid->addLayout(right, 1, 1);

    // Both connections are made before SetItems, so a selection reported while the list fills
    // already reaches ShowField.
    connect(m_list, &TItemList::OnSelect, this, &TFieldList::ShowField);
    connect(m_chooser, &TFormPrintPropertyDlgDataBaseFieldHelpDlg::OnChange, this, [this] {
        m_fields.at(size_t(m_list->GetSelected())) = m_chooser->GetField();
        m_list->Refresh();
    });
    m_list->SetItems<TPrintPropertyTextDataField>(fields, {}, textOf);
}

void TFieldList::ShowField(int index)
{
    m_notice->setVisible(index < 0);
    m_chooser->setVisible(index >= 0);
    if (index >= 0)
        m_chooser->SetField(m_fields.at(size_t(index)));
}
