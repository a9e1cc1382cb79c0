// Lets the user drag the sections of a header, in a grid whose rows or columns show the items of a list.
#pragma once

#include <QHeaderView>
#include <QSignalBlocker>
#include <functional>

// The items move, and the sections go back to their places: they show the items in their order.
inline void MakeSectionsMovable(QHeaderView& header, const std::function<void(int from, int to)>& moveItem)
{
    header.setSectionsMovable(true);
    QObject::connect(
        &header, &QHeaderView::sectionMoved, &header,
        [&header, moveItem](int, int from, int to) {
            {
                const QSignalBlocker quiet(&header);
                header.moveSection(to, from);
            }
            moveItem(from, to);
        },
        Qt::QueuedConnection);  // the header is still dragging
}
