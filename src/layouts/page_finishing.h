// The sheets of a document that a layout has filled: their formats, and their order.
#pragma once

#include "layouts/page_values.h"
#include "printing/document_objects.h"

class TNqVPEngine;

// What a page of the document remembers of its template.
class TPrintTypePageAtEndObject : public TVPEPageControl
{
public:
    TPrintTypePageAtEndObject(TPageAtEnd kind, int pageIndex, const QString& pageName = {},
                              const QString& pageNumber = {})
        : Kind(kind),
          PageIndex(pageIndex),
          PageName(pageName),
          PageNumber(pageNumber)
    {}

    TPageAtEnd Kind;
    int PageIndex;
    QString PageName;
    QString PageNumber;
};

void SetCurrentPageFormat(TNqVPEngine& document, const TPageSizeValue& size, bool isLandscape);

// After the run: marked pages move to the end. With duplex, the two sides of a sheet get the same size first,
// and move together.
void FinishPages(TNqVPEngine& document, bool isDuplex);
