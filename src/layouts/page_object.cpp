/*
 * Works out where an object stands on its page, in the design and in print. Both take a position
 * within the parent, shift it by the parent's origin and keep it inside the area that the parent
 * allows. Docking is done by the layout manager of the page or band directly around: the design
 * places an object at once, while print first previews the place and takes the room after the
 * object has been written.
 */
#include "layouts/page_object.h"

#include "layouts/data_object.h"
#include "layouts/layout_band.h"
#include "layouts/layout_page.h"
#include "printing/print_document.h"

bool TPrintPageObject::IsPrintedOnCurrentPage() const
{
    const auto* around = FindAncestorOfClass<TPrintPageObject>();
    // The question goes up through all page objects around: a text for both sides in a band for
    // front pages is not printed on page 2.
    return PrintOnPages.Allows(Data().IsOddPage()) && (!around || around->IsPrintedOnCurrentPage());
}

TPrintLayoutManager* TPrintPageObject::GetParentLayoutManager() const
{
    if (auto* band = dynamic_cast<TPrintBand*>(GetParentObject()))
        return &band->GetLayoutManager();
    // With any other parent there is no manager; the object then prints at Pos and takes no room
    // from others.
    auto* page = dynamic_cast<TPrintPage*>(GetParentObject());
    return page ? &page->GetLayoutManager() : nullptr;
}

void TPrintPageObject::PlaceInLayout(TPrintLayoutManager& manager)
{
    // The height has to be settled first, since docking reserves room by it.
    UpdateAutoHeight();
    Pos.Position = manager.Place(Pos.Position, false);
}

void TPrintPageObject::PreparePrintPosition()
{
    const TPrintLayoutManager* manager = GetParentLayoutManager();
    PrintPosition = manager ? manager->Preview(Pos.Position, true) : Pos.Position;
}

void TPrintPageObject::CommitPrintPosition()
{
    // Places PrintPosition with the height really used, and leaves Pos alone, so that the next
    // page starts from the design again.
    if (TPrintLayoutManager* manager = GetParentLayoutManager())
        manager->Place(PrintPosition, true);
}

QRectF TPrintPageObject::GetDesignRect() const
{
    const QRectF rect = Pos.Position.GetRect();
    const TPrintConfigBaseObject* parent = GetParentObject();
    return parent ? KeepInside(rect.translated(parent->GetDesignOrigin()), parent->GetDesignClipRect())
                  : rect;
}

QRectF TPrintPageObject::GetPrintRect() const
{
    const QRectF rect = PrintPosition.GetRect();
    const TPrintConfigBaseObject* parent = GetParentObject();
    return parent ? KeepInside(rect.translated(parent->GetPrintOrigin()), parent->GetPrintClipRect()) : rect;
}

QRectF TPrintPageObject::GetPrintRectLocal() const
{
    // The qualified call passes by any override in a derived class and takes off the origin of the
    // base class.
    return GetPrintRect().translated(-TPrintPropertyObject::GetPrintOrigin());
}

QRectF TPrintPageObject::GetOutputRect() const
{
    QRectF rect = GetPrintRect();
    if (const auto* page = FindAncestorOfClass<TPrintPage>())
        rect.translate(page->GetPageOffset(!Data().IsOddPage()));
    // std::clamp needs an upper bound that is not below the lower one, hence the max. Only the
    // sides are cut to the paper: at a width of 2100, 2000 to 2200 becomes 2000 to 2100.
    const double width = std::max(0, Engine().GetPageWidth());
    return MakeRect(std::clamp(rect.left(), 0.0, width), rect.top(), std::clamp(rect.right(), 0.0, width),
                    rect.bottom());
}

void PlaceChildren(TPrintConfigBaseObject& parent, const QSizeF& size)
{
    // One manager serves all children in turn, so their order decides who docks first and what
    // room is left for the rest.
    TPrintLayoutManager manager(size);
    for (TPrintConfigBaseObject* child : parent.Children())
        child->PlaceInLayout(manager);
}
