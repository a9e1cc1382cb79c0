// TPrintLayoutManager: hands out the room of a page or a band to the objects that dock in it.
#pragma once

#include "printing/print_geometry.h"

class TPrintLayoutManager
{
public:
    TPrintLayoutManager() = default;
    explicit TPrintLayoutManager(const QSizeF& size) { Init(size.width(), size.height(), size.height()); }

    // The limit is the lower edge down to which automatic heights may grow.
    void Init(double right, double bottom, double limit);

    // Where the position comes to lie. With useLimit, what docks at the top may reach below the free area.
    TPrintPosition Preview(const TPrintPosition& position, bool useLimit = false) const;
    TPrintPosition Place(const TPrintPosition& position, bool useLimit);  // and its room is taken

    double GetAvailableHeight(const TPrintPosition& position) const;  // down to the limit
    double GetUsedHeight() const { return m_usedHeight; }             // the lowest edge of what was placed

private:
    QRectF m_free;
    double m_limit = 0;
    double m_usedHeight = 0;
};
