/*
 * Prints a group of objects as one block. Print checks whether the band is due, finds its room,
 * lets the children dock in the band's own layout manager and, for an automatic height, takes over
 * the height they used. UpdateAutoHeight works out a height beforehand from the positions of the
 * children. FindRoom must run before the manager is set up, since m_room is its limit and also
 * widens the clip rectangle.
 */
#include "layouts/layout_band.h"

#include "layouts/data_object.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_page.h"

TPrintBand::TPrintBand(TPrintConfigBaseObject* owner) : TPrintPageObject(owner)
{
    Pos.Position.allowsAutoHeight = true;
}

void TPrintBand::ResetPrintState()
{
    TPrintPageObject::ResetPrintState();
    // A band left waiting by one print must not count as pending output in the next.
    m_isPending = false;
}

void TPrintBand::UpdateAutoHeight()
{
    TPrintPageObject::UpdateAutoHeight();
    TPrintPosition& own = Pos.Position;
    if (!own.autoHeight || (own.anchor != TPrintAnchor::None && own.anchor != TPrintAnchor::Top))
        return;
    double stacked = 0;
    double lowestEdge = 0;
    for (const TPrintPageObject* child : Children<TPrintPageObject>()) {
        const TPrintPosition& position = child->Pos.Position;
        // Docked children lie above one another, so their heights add up, while of the free ones
        // only the lowest edge counts. Heights of 50 and 30 with a free child ending at 120 need
        // 120, not 200. Children docked left or right add nothing.
        if (position.anchor == TPrintAnchor::Top || position.anchor == TPrintAnchor::Bottom)
            stacked += position.height;
        else if (position.anchor == TPrintAnchor::None)
            lowestEdge = std::max(lowestEdge, position.GetRect().bottom());
    }
    if (const double needed = std::max(stacked, lowestEdge); needed > 0)
        own.height = std::min(needed, own.maxHeight);
}

void TPrintBand::CalculateLayout()
{
    PlaceChildren(*this, GetDesignRect().size());
    TPrintPageObject::CalculateLayout();
}

bool TPrintBand::Print()
{
    if (Data().CheckAbort())
        return false;
    if (!IsWantedNow()) {
        CancelPrepare();
        return false;
    }
    PreparePrintPosition();
    m_room = FindRoom();
    // Room equal to the minimum is enough. Only a band for the list's end stays pending; others
    // just cancel what their children have prepared.
    if (PrintPosition.autoHeight && PrintPosition.minHeight > m_room) {
        m_isPending = BandDataControl.Value == TBandDataControl::AtListEnd;
        CancelPrepare();
        return false;
    }

    const QRectF rect = GetPrintRect();
    // The bottom is where children dock from below; the limit is how far automatic heights may
    // reach.
    m_manager.Init(rect.width(), std::min(rect.height(), m_room), m_room);
    m_isPending = false;
    const bool hasPrinted = TPrintPageObject::Print();
    if (PrintPosition.autoHeight)
        PrintPosition.height = m_manager.GetUsedHeight();
    CommitPrintPosition();
    return hasPrinted;
}

bool TPrintBand::IsWantedNow() const
{
    TPrintDataState ofPage;
    if (const auto* page = FindAncestorOfClass<TPrintPage>())
        page->GetDataState(ofPage);
    switch (BandDataControl.Value) {
    case TBandDataControl::WithData:
        // This case asks the band's own children, the next two the whole page.
        return DataStateOfChildren().state == TPrintDataState::Remaining;
    case TBandDataControl::AtListStart:
        return ofPage.listStart;
    case TBandDataControl::AtListEnd:
        return ofPage.listEnd;
    default:
        return true;
    }
}

double TPrintBand::FindRoom() const
{
    if (!PrintPosition.autoHeight)
        return GetPrintRect().height();
    const TPrintLayoutManager* parent = GetParentLayoutManager();
    return parent ? std::min(PrintPosition.maxHeight, parent->GetAvailableHeight(PrintPosition))
                  : PrintPosition.maxHeight;
}

// Below a table that has grown, the next object would else be pushed back up over its rows.
QRectF TPrintBand::GetPrintClipRect() const
{
    QRectF rect = GetPrintRect();
    rect.setHeight(std::max(rect.height(), m_room));
    return rect;
}

void TPrintBand::PrintCurrentRecord()
{
    for (TPrintConfigBaseObject* child : Children())
        child->PrintCurrentRecord();
}

bool TPrintBand::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintPageObject>(className);
}
