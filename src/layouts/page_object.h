// TPrintPageObject: the base of all that stands on a page: texts, pictures, tables and bands.
#pragma once

#include "layouts/page_values.h"
#include "layouts/property_object.h"

// An object prints in three steps: PreparePrintPosition, writing into GetOutputRect, CommitPrintPosition.
class TPrintPageObject : public TPrintPropertyObject
{
public:
    using TPrintPropertyObject::TPrintPropertyObject;

    TPrintPropertyPosition Pos{"Pos", this, "!!Position"};  // as it was designed, within the parent
    TPrintPropertyAlign Align{"Align", this, "!!Ausrichtung"};
    TPrintPropertySatz PrintOnPages{"PrintOnPages", this, "!!Auf diesen Seiten drucken"};

    bool IsPrintedOnCurrentPage() const;  // it, and all bands around it, are meant for this side of the sheet
    TPrintLayoutManager* GetParentLayoutManager() const;  // of the page or band in which it lies directly

    void PlaceInLayout(TPrintLayoutManager& manager) override;  // Pos then is where it has docked
    virtual void PreparePrintPosition();                        // finds its place on the current page
    virtual void CommitPrintPosition();                         // and takes that room from those that follow

    // On the page and within what its parent allows; the local ones count from the parent.
    QRectF GetDesignRect() const;
    virtual QRectF GetPrintRect() const;
    virtual QRectF GetPrintRectLocal() const;
    QRectF GetOutputRect() const;  // on the paper: with the page's margins

protected:
    // Pos after docking. Between Prepare and Commit, an object sets the height that it has really used.
    TPrintPosition PrintPosition;
};

// Lets the children of a page or a band dock in an area of that size.
void PlaceChildren(TPrintConfigBaseObject& parent, const QSizeF& size);
