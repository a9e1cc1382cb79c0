/*
 * Offers the database fields for a catalogue layout and sets the sort and grouping of the keyword
 * index, first before the print and again wherever a control section rewinds it.
 */
#include "prints/catalogue/catalogue_layout.h"

#include "prints/catalogue/catalogue_data.h"
#include "prints/print_fields.h"

QString TPrintConfig::SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                             TFieldContext context)
{
    return SelectPrintField(*this, {.tables = tables}, current, context);
}

void TPrintConfig::BeforePrint()
{
    SetSort(StichWortSort);
    SetGrouping(StichWortGrouping);
}

TPrintDataControlSection::TPrintDataControlSection(TPrintConfigBaseObject* owner) : TPrintSection(owner)
{
    Font.Visible = POffset.Visible = PageCounter.Visible = false;
}

bool TPrintDataControlSection::Print()
{
    auto& data = DataAs<TPrintDataObjectCatalog>(*this);
    // Entries are completed before the rewind, so an index that starts over finds them too.
    if (StichWortReReadAllItems.Value)
        data.CompleteKeywordEntries();
    if (StichWortRewind.Value) {
        data.ResetKeywordCursor();
        data.GetLayout()->SetSort(StichWortSort);
        data.GetLayout()->SetGrouping(StichWortGrouping);
    }
    return true;
}
