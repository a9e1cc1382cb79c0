/*
 * Edits the width and the switches of a table column. The constructor copies the attributes into
 * the controls, and Store writes them back once the dialog is confirmed.
 */
#include "foundation/text/numbers.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/tables/table_dialogs.h"

#include <QCheckBox>
#include <QFormLayout>

namespace {

class TFormDlgColumnProperties : public TPropertyDialog
{
public:
    // Keeps a reference to the column, which must therefore outlive the dialog.
    TFormDlgColumnProperties(TTableColumnAttributes& column, TMassSystem unit, bool offersMatrix)
        : TPropertyDialog("!!Zellenmaße"),
          m_column(column),
          m_width(new TNumberField("EditSize", anyLength, unit))
    {
        m_width->SetValue(column.width);
        AddRows().addRow("!!Breite:", m_width);
        m_fixed->setChecked(column.fixed);
        m_dynamic->setChecked(column.dynamic);
        // Where the matrix is not offered, its box is hidden and unchecked, so confirming stores
        // false whatever the column held before.
        m_matrix->setChecked(column.matrix && offersMatrix);
        for (QCheckBox* box : {m_fixed, m_dynamic, m_matrix})
            Add(box);
        m_matrix->setVisible(offersMatrix);
    }

protected:
    void Store() override
    {
        // The field's value can have decimals; the width is stored as a whole number.
        m_column.width = RoundToNearest(m_width->GetValue());
        m_column.fixed = m_fixed->isChecked();
        m_column.dynamic = m_dynamic->isChecked();
        m_column.matrix = m_matrix->isChecked();
    }

private:
    TTableColumnAttributes& m_column;
    TNumberField* m_width;
    QCheckBox* m_fixed = Named("cb_Fixed", new QCheckBox("!!Fixe Spalte"));
    QCheckBox* m_dynamic = Named("cb_Dynamic", new QCheckBox("!!Spalte dynamisch vergrößern"));
    QCheckBox* m_matrix = Named("cb_Matrix", new QCheckBox("!!Spalte für Mengenstückliste"));
};

}  // namespace

TPropertyDialogPtr MakeColumnDialog(TTableColumnAttributes& column, TMassSystem unit, bool offersMatrix)
{
    return std::make_unique<TFormDlgColumnProperties>(column, unit, offersMatrix);
}
