/*
 * Connects the tables and the logo of an order page with the order's data. The tables of positions
 * and charges move cursors that belong to the data object, so other objects on the page can see
 * how far the list is, while a head table counts for itself. Texts are filled for the row where
 * the cursor stands.
 */
#include "prints/orders/order_objects.h"

#include "prints/orders/order_layout.h"

static bool IsInOrderSection(TPrintConfigBaseObject& parent)
{
    return parent.FindSelfOrAncestor<TPrintOrderSection>();
}

TPrintOrderTable::TPrintOrderTable(TPrintConfigBaseObject* owner) : TPrintTableObject(owner)
{
    Name.Visible = false;
}

void TPrintOrderTable::ApplyRowFilters(bool, TPrintTableObjectRows& rows)
{
    // The filters compare these values, so they have to be filled before rows are hidden.
    Data().FillFields(rows.GetFilterFields());
    rows.HideFilteredRows();
}

void TPrintOrderTable::FillRowTexts(bool, TPrintTableObjectRows& rows)
{
    Data().FillFields(rows.GetTextFields());
    rows.TakeOverTexts(Data().GetPrintLanguages(), Data().GetLanguage());
}

bool TPrintOrderTable::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInOrderSection(parent);
}

void TPrintViewerBestellQuoteAddCharges::GetDataState(TPrintDataState& state) const
{
    state.Add(false, AllRowsDone());  // the list begins with the positions
}

bool TPrintViewerBestellQuoteAddCharges::Print()
{
    // While positions remain, it returns true without drawing, so waiting does not count as a
    // failure.
    return !Order().AllPositionsDone() || TPrintOrderTable::Print();
}

void TPrintOrderHeadObject::FillRowTexts(bool isData, TPrintTableObjectRows& rows)
{
    TPrintOrderTable::FillRowTexts(isData, rows);
    for (TPrintTableObjectRow* row : rows.GetShownRows()) {
        // One cell with text is enough to show the row; a row without cells stays hidden.
        row->Hidden = true;
        for (int column = 0; column < row->GetCellCount(); ++column)
            row->Hidden &= row->GetCell(column).CurrentText.isEmpty();
    }
}

void TPrintOrderHeadObject::ResetPrintState()
{
    TPrintOrderTable::ResetPrintState();
    // BeginPrint of the data object resets only its own two cursors. Left at 1, this one would
    // count the single record as done.
    m_cursor = {};
}

QString TPrintQuoteIconObject::GetFileName() const
{
    return DataAs<TPrintDataObjectBestell>(*this).GetOrder().GetPictureFile("HEADER.DEALER-LOGO");
}

bool TPrintQuoteIconObject::Print()
{
    // The result of the drawing is dropped, so a logo never holds up its page.
    TPrintDrawingObject::Print();
    return true;
}

bool TPrintQuoteIconObject::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInOrderSection(parent);
}
