// The dialogs for texts made of fields, and for the order, the grouping and the choice of what a layout
// prints.
#pragma once

#include "layout_editors/property_dialog.h"
#include "layouts/catalogue_values.h"
#include "layouts/module_filter.h"

// Each Make function takes its property by reference and returns the dialog object, for a caller
// that wants to hold it before running it.
TPropertyDialogPtr MakeTextDataDialog(TPrintPropertyTextData& text);
TPropertyDialogPtr MakeSortDialog(TPrintPropertySort& sort);
TPropertyDialogPtr MakeContentSortDialog(TPrintPropertySortInhalt& sort);
TPropertyDialogPtr MakeGroupingDialog(TPrintPropertyGrouping& grouping);
TPropertyDialogPtr MakeModuleFilterDialog(TPrintPropertyModuleFilterList& filter);
TPropertyDialogPtr MakeSheetMatchingDialog(TPrintPropertyUseImageIndex& matching);

// The inline functions here make a temporary dialog that lives until the end of the statement, so
// it exists while Edit() runs and only the bool result is left afterwards. The property is handed
// on by reference and has to stay alive for the whole call.
inline bool ShowTextDataEditor(TPrintPropertyTextData& text) { return MakeTextDataDialog(text)->Edit(); }
inline bool EditSortProperty(TPrintPropertySort& sort) { return MakeSortDialog(sort)->Edit(); }
inline bool EditContentSort(TPrintPropertySortInhalt& sort) { return MakeContentSortDialog(sort)->Edit(); }
inline bool ShowGroupingEditor(TPrintPropertyGrouping& grouping)
{
    return MakeGroupingDialog(grouping)->Edit();
}
inline bool EditModuleFilterList(TPrintPropertyModuleFilterList& filter)
{
    return MakeModuleFilterDialog(filter)->Edit();
}
inline bool EditSheetMatching(TPrintPropertyUseImageIndex& matching)
{
    return MakeSheetMatchingDialog(matching)->Edit();
}
