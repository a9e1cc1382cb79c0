// TNqGridDragAndDrop: selected rows that are dragged away from a grid, and what is dropped on it.
#pragma once

#include "interface/grid/grid_types.h"

#include <QPersistentModelIndex>
#include <QTimer>

class QDropEvent;
class QMimeData;
class TNqStringGrid;

class TNqGridDragAndDrop : public QObject
{
    Q_OBJECT

public:
    explicit TNqGridDragAndDrop(TNqStringGrid& grid);

    std::function<QMimeData*()> OnStartDrag;
    std::function<QPixmap(const QMimeData& data)> OnDragPicture;  // goes along with the cursor
    // Also when it was cancelled. The place is on the screen; there is no target unless one of ours took it.
    std::function<void(QObject* target, const QPoint& place)> OnEndDrag;
    std::function<Qt::DropAction(const QMimeData& data, const TNqGridSpot& spot)> OnTargetDrag;
    std::function<void(const QMimeData& data, const TNqGridSpot& spot)> OnTargetDrop;

    void StartDrag();
    const TNqGridItem* Target() const;  // the row that would take what is being dragged

protected:
    bool eventFilter(QObject* viewport, QEvent* event) override;

private:
    bool AllowsDrop(QDropEvent& event) const;
    void Follow(QDropEvent& event);
    void Mark(const QModelIndex& target, int scrollStep);

    TNqStringGrid& m_grid;
    QPersistentModelIndex m_target;
    QTimer m_scrolling;  // runs while the mouse is at the upper or lower edge
    int m_scrollStep = 0;
};
