/*
 * Edits one item of a row filter, which is either an operator or a data field. The kind of the
 * item decides in the constructor which control is made, and Store reads from that same control,
 * so the dialog changes an item's content but not its kind.
 */
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/tables/table_dialogs.h"

#include <QComboBox>

namespace {

using TOperator = TPrintPropertyRowFilterOperator;
using TField = TPrintPropertyTextDataField;

class TFormDlgPrintRowPropertyFilterField : public TPropertyDialog
{
public:
    TFormDlgPrintRowPropertyFilterField(TPrintPropertyRowFilter::TItem& item, const TFieldChooserSetup& setup)
        : TPropertyDialog("!!Feld definieren"),
          m_item(item)
    {
        if (const auto* sign = std::get_if<TOperator>(&item)) {
            m_operator = Named("ComboBoxOP", new QComboBox);
            m_operator->addItems(
                {"=", "like", "not like", "<>", "or", "and", "<", ">", "(", ")", "<=", ">="});
            m_operator->setCurrentText(sign->Text);
            Add(m_operator);
        } else {
            m_chooser = new TFormPrintPropertyDlgDataBaseFieldHelpDlg(setup);
            m_chooser->setMinimumWidth(Scaled(400));
            // An item that is no operator must hold a field; std::get would throw
            // std::bad_variant_access otherwise.
            m_chooser->SetField(std::get<TField>(item));
            Add(m_chooser);
        }
    }

protected:
    void Store() override
    {
        // m_chooser is null exactly when the constructor made the combo box. Without a chosen
        // entry, whose index would be -1, the item is left as it was.
        if (m_chooser)
            m_item = m_chooser->GetField();
        else if (m_operator->currentIndex() >= 0)
            m_item = TOperator{m_operator->currentText()};
    }

private:
    TPrintPropertyRowFilter::TItem& m_item;
    QComboBox* m_operator = nullptr;  // one of these two is there
    TFormPrintPropertyDlgDataBaseFieldHelpDlg* m_chooser = nullptr;
};

}  // namespace

TPropertyDialogPtr MakeFilterItemDialog(TPrintPropertyRowFilter::TItem& item, const TFieldChooserSetup& setup)
{
    return std::make_unique<TFormDlgPrintRowPropertyFilterField>(item, setup);
}
