// TFieldList: edits a list of fields: the fields at the left, and where the selected one comes from at the
// right.
#pragma once

#include "layout_editors/controls/item_list.h"
#include "layout_editors/texts/field_chooser.h"

class TFieldList : public QWidget
{
    Q_OBJECT

public:
    // The fields belong to the dialog's copy of the value.
    TFieldList(std::vector<TPrintPropertyTextDataField>& fields, const TFieldChooserSetup& setup,
               const std::function<QString(const TPrintPropertyTextDataField& field, int index)>& textOf);

private:
    void ShowField(int index);

    std::vector<TPrintPropertyTextDataField>& m_fields;
    TItemList* m_list;
    TFormPrintPropertyDlgDataBaseFieldHelpDlg* m_chooser;
    QLabel* m_notice;
};
