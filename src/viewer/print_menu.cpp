/*
 * Holds the print commands of all kinds of pages in one menu and shows those that suit the current
 * page. SetPage has to be called whenever the page or its contents change, as visibility, enabling
 * and the shortcut are worked out there and nowhere else. A click then goes to the page that was
 * set last. Several commands use the print shortcut, which works only as long as no two of them
 * are visible and enabled together, since Qt runs neither when a shortcut is ambiguous.
 */
#include "viewer/print_menu.h"

#include "interface/forms/form_building.h"

TPrintMenu::TPrintMenu(QWidget* parent) : QMenu("!!D&rucken", parent)
{
    setObjectName("ElMenuItemPrint");
    AddCataloguePrint(TPrintScope::Drawing, "Menu_AktuelleZeichnung", "!!Aktuelle &Zeichnung...");
    AddCataloguePrint(TPrintScope::Section, "MenuPrintAktuellenAusschnitt",
                      "!!Aktuellen Zeichnungsausschnitt...");
    AddCataloguePrint(TPrintScope::PartsList, "Menu_AktuelleStckliste", "!!Aktuelle &Stückliste...");
    AddCataloguePrint(TPrintScope::DrawingAndPartsList, "AktuelleZeichnungundStckliste1",
                      "!!Aktuelle Zeichnung und Stückliste...");
    AddCataloguePrint(TPrintScope::AllSheetsAndPartsList, "MenuItemPrintComplete",
                      "!!Alle Zeichnungen und Stückliste...");
    // The page is looked up at the click. m_page turns null when the page is deleted, and the
    // command then does nothing.
    const auto printDocument = [this] {
        if (auto* page = qobject_cast<TDocumentPage*>(m_page))
            page->Print();
    };
    const auto printOrder = [this] {
        if (auto* page = qobject_cast<TFormBestell*>(m_page))
            page->PrintBasket();
    };
    m_document = AddCommand(*this, "MenuItemPrintPdf", "!!Dokument drucken...", this, printDocument,
                            QKeySequence::Print);
    m_order = AddCommand(*this, "MenuItemPrintOrder", "!!Aktuelle Bestelll&iste drucken...", this, printOrder,
                         QKeySequence::Print);
}

void TPrintMenu::AddCataloguePrint(TPrintScope scope, const QString& name, const QString& caption)
{
    // UpdateCataloguePrints looks commands up by scope and uses them unchecked, so the constructor
    // must add each scope that it names.
    m_catalogue[scope] = AddCommand(*this, name, caption, this, [this, scope] {
        if (auto* page = qobject_cast<TCataloguePage*>(m_page))
            page->PrintCurrent(scope);
    });
}

void TPrintMenu::SetPage(TArvViewerForm* page)
{
    m_page = page;
    const auto* catalogue = qobject_cast<const TCataloguePage*>(page);
    const auto* documents = qobject_cast<const TDocumentPage*>(page);
    const auto* orders = qobject_cast<const TFormBestell*>(page);
    // A catalogue that can't print counts as none and its commands vanish, while a document that
    // can't print keeps its command, greyed out.
    const bool printsCatalogue = catalogue && catalogue->CanPrint();
    const bool printsOrders = orders && !orders->IsQuotationSystem();

    UpdateCataloguePrints(printsCatalogue ? catalogue : nullptr);
    m_document->setVisible(documents);
    m_document->setEnabled(documents && documents->CanPrint());
    m_order->setVisible(printsOrders);
    m_order->setEnabled(printsOrders && orders->CanPrint());
    menuAction()->setVisible(printsCatalogue || documents || printsOrders);
}

void TPrintMenu::UpdateCataloguePrints(const TCataloguePage* page)
{
    // Without sheets the shortcut belongs to the parts list. With one sheet it moves to drawing
    // and parts list, and with three it stays there, although the command for all sheets then
    // appears, too. Without a page the hidden parts list holds it, where it can't get in the way
    // of a document or an order.
    const int sheets = page ? page->SheetCount() : 0;
    const TPrintScope shown = sheets > 0 ? TPrintScope::DrawingAndPartsList : TPrintScope::PartsList;
    for (auto print = m_catalogue.begin(); print != m_catalogue.end(); ++print) {
        (*print)->setVisible(print.key() == TPrintScope::AllSheetsAndPartsList ? sheets > 1
                                                                               : page != nullptr);
        (*print)->setShortcut(print.key() == shown ? QKeySequence::Print : QKeySequence());
    }
    m_catalogue[TPrintScope::Drawing]->setEnabled(sheets > 0);
    m_catalogue[TPrintScope::DrawingAndPartsList]->setEnabled(sheets > 0);
    // The test for sheets must come first: without a page there are none, and the null pointer
    // isn't touched.
    m_catalogue[TPrintScope::Section]->setEnabled(sheets > 0 && !page->IsPreviewMode() &&
                                                  page->CanPrintSection());
}
