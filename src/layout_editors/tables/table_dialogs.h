// The dialogs for the columns and the rows of a table, and for an item of a row's filter.
#pragma once

#include "layout_editors/property_dialog.h"
#include "layout_editors/texts/field_chooser.h"
#include "layouts/table_rows.h"

TPropertyDialogPtr MakeColumnDialog(TTableColumnAttributes& column, TMassSystem unit, bool offersMatrix);
TPropertyDialogPtr MakeRowDialog(TPrintTableObjectRow& row);  // which is a part of a layout
TPropertyDialogPtr MakeFilterItemDialog(TPrintPropertyRowFilter::TItem& item,
                                        const TFieldChooserSetup& setup);

inline bool ShowColumnPropertiesDialog(TTableColumnAttributes& column, TMassSystem unit, bool offersMatrix)
{
    return MakeColumnDialog(column, unit, offersMatrix)->Edit();
}
inline bool ShowRowPropertiesDialog(TPrintTableObjectRow& row) { return MakeRowDialog(row)->Edit(); }
inline bool ShowFilterItemDialog(TPrintPropertyRowFilter::TItem& item, const TFieldChooserSetup& setup)
{
    return MakeFilterItemDialog(item, setup)->Edit();
}
