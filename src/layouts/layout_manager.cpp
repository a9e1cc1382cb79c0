/*
 * Keeps a rectangle of free room and cuts a strip from it for each docked object. Init comes
 * first; Place then works out a position through Preview and takes its room, so the order of the
 * calls decides who lies where. Objects without an anchor keep their place and take no room, but
 * count for the used height.
 */
#include "layouts/layout_manager.h"

void TPrintLayoutManager::Init(double right, double bottom, double limit)
{
    m_free = {0, 0, right, bottom};
    m_limit = limit;
    m_usedHeight = 0;
}

TPrintPosition TPrintLayoutManager::Preview(const TPrintPosition& position, bool useLimit) const
{
    // What has grown down to the limit leaves the free area with less than no height.
    const double freeHeight = std::max(0.0, m_free.height());
    const bool mayGrow = useLimit && position.anchor == TPrintAnchor::Top;
    // With a bottom of 100, a limit of 150 and 80 taken at the top, an object of height 60 gets
    // 20. With useLimit it gets all 60, as 70 are left down to the limit.
    const double height = std::min(position.height, mayGrow ? GetAvailableHeight(position) : freeHeight);
    const double width = std::min(position.width, m_free.width());

    TPrintPosition placed = position;
    switch (position.anchor) {
    case TPrintAnchor::Top:
        placed.SetRect({m_free.left(), m_free.top(), m_free.width(), height});
        break;
    case TPrintAnchor::Bottom:
        placed.SetRect({m_free.left(), m_free.bottom() - height, m_free.width(), height});
        break;
    case TPrintAnchor::Left:
        placed.SetRect({m_free.left(), m_free.top(), width, freeHeight});
        break;
    case TPrintAnchor::Right:
        placed.SetRect({m_free.right() - width, m_free.top(), width, freeHeight});
        break;
    default:
        break;
    }
    return placed;
}

TPrintPosition TPrintLayoutManager::Place(const TPrintPosition& position, bool useLimit)
{
    const TPrintPosition placed = Preview(position, useLimit);
    const QRectF rect = placed.GetRect();
    switch (position.anchor) {
    case TPrintAnchor::Top:
        // An object that grew past the bottom leaves the top edge below it, so the free height
        // turns negative.
        m_free.setTop(rect.bottom());
        break;
    case TPrintAnchor::Bottom:
        m_free.setBottom(rect.top());
        break;
    case TPrintAnchor::Left:
        m_free.setLeft(rect.right());
        break;
    case TPrintAnchor::Right:
        m_free.setRight(rect.left());
        break;
    default:
        break;
    }
    // An object docked at the bottom takes the used height down to its lower edge, even with a gap
    // above it.
    m_usedHeight = std::max(m_usedHeight, rect.bottom());
    return placed;
}

double TPrintLayoutManager::GetAvailableHeight(const TPrintPosition& position) const
{
    // A free object is measured from its own top, a docked one from where the free room begins.
    return m_limit - (position.anchor == TPrintAnchor::None ? position.y : m_free.top());
}
