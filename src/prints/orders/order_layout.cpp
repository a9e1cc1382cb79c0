/*
 * Chooses and prints the section of an order layout that suits the kind of document, and builds a
 * default layout with one section for each kind. The kind, the order and the language come from
 * the data object, which has to be set before the default is built or the sections are printed.
 * The same object supplies the sections and fields that can be chosen for a text.
 */
#include "prints/orders/order_layout.h"

#include "configuration/config.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_looks.h"
#include "printing/printer_dialogs.h"
#include "printing/printers.h"
#include "prints/orders/default_order_page.h"
#include "prints/orders/order_print_data.h"
#include "prints/print_fields.h"

QString GetOrderKindCaption(TOrderDocumentKind kind)
{
    // The kind is the index, so the captions must keep the order of TOrderDocumentKind: Quote is
    // 0, Order is 1, Request is 2.
    const QStringList captions = {"!!Angebot", "!!Bestellung", "!!Anfrage"};
    return TranslateText(captions.at(int(kind)));
}

bool TPrintOrderSection::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return parent.FindSelfOrAncestor<TPrintConfigBestell>();
}

void TPrintConfigBestell::BuildDefault()
{
    DeleteChildren();
    Font.Font.name = GetPrintFontName();
    Font.Font.size = 9;
    // Any other paper leaves the page size as it was.
    if (GetDevModePaper(CompletePrinterChoice(LastPrinterChoice()).setup) == PaperCode::Letter)
        PageSize.PageSize.SetType(TPageSizeType::Letter);
    // The list is evaluated from left to right, so the quote section is the first child and with
    // that the one GetSectionForKind falls back to. All three pages are built from the order of
    // this run, whatever its kind.
    for (TPrintOrderSection* section : std::initializer_list<TPrintOrderSection*>{
             &Add<TPrintQuoteTypSection>(), &Add<TPrintOrderTypSection>(), &Add<TPrintRequestTypSection>()})
        AddDefaultOrderPage(*section, DataAs<const TPrintDataObjectBestell>(*this));
}

TPrintOrderSection* TPrintConfigBestell::GetSectionForKind(TOrderDocumentKind kind) const
{
    const std::vector<TPrintOrderSection*> sections = Children<TPrintOrderSection>();
    const auto found = std::ranges::find(sections, kind, &TPrintOrderSection::GetKind);
    // The result is null only for a layout that has no section at all.
    return found != sections.end() ? *found : sections.empty() ? nullptr : sections.front();
}

bool TPrintConfigBestell::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintOrderSection>(className);
}

// An order's values have no tables in the database. They are offered as long as the layout has an order.
QString TPrintConfigBestell::SelectDatabaseFieldFor(const QStringList&, const QString& current,
                                                    TFieldContext context)
{
    TFieldChoice choice;
    // With another data object, or none, the choice has no virtual tables, but the selection is
    // still called.
    if (const auto* data = dynamic_cast<const TPrintDataObjectBestell*>(GetDataObject())) {
        const IArvOrderData& order = data->GetOrder();
        const auto kind = context == TFieldContext::Charges ? TFieldListKind::Charges : TFieldListKind::All;
        for (const QString& section : order.GetSections(kind)) {
            TVirtualUserTable& table =
                choice.virtualTables.FindOrAddTable(section, order.GetSectionCaption(section));
            for (const QString& field : order.GetSectionFields(section, kind))
                table.AddField(field, order.GetFieldCaption(section, field, data->GetLanguage()));
        }
    }
    return SelectPrintField(*this, choice, current, context);
}

bool TPrintConfigBestell::PrintSections()
{
    TPrintOrderSection* section = GetSectionForKind(DataAs<const TPrintDataObjectBestell>(*this).GetKind());
    // A layout without sections prints nothing and still counts as successful.
    return !section || section->Print();
}
