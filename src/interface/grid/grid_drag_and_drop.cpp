/*
 * Lets rows be dragged out of a grid and dropped on it, with the decisions left to callbacks.
 * StartDrag serves the source and does not return until the drag has ended. For the target,
 * eventFilter watches the viewport: each move goes through Follow, which asks AllowsDrop and hands
 * the row and a scroll step to Mark. Near the upper or lower edge a timer goes on scrolling while
 * the mouse rests.
 */
#include "interface/grid/grid_drag_and_drop.h"

#include "interface/grid/grid_model.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QDrag>
#include <QDropEvent>
#include <QGuiApplication>
#include <QPointer>
#include <QScrollBar>

TNqGridDragAndDrop::TNqGridDragAndDrop(TNqStringGrid& grid) : QObject(&grid), m_grid(grid)
{
    grid.setAcceptDrops(true);
    // In a scroll area the drag events arrive at the viewport, not at the grid itself.
    grid.viewport()->installEventFilter(this);
    m_scrolling.setInterval(100);
    connect(&m_scrolling, &QTimer::timeout, this, [this] {
        QScrollBar& bar = *m_grid.verticalScrollBar();
        const int before = bar.value();
        bar.setValue(before + m_scrollStep);
        // At the end of the bar the value stays as it was, and so does the mark. After real
        // scrolling the mark is taken away until the next move sets it anew.
        if (bar.value() != before)
            Mark({}, m_scrollStep);  // another row lies under the mouse now
    });
}

void TNqGridDragAndDrop::StartDrag()
{
    const bool isLeft = QGuiApplication::mouseButtons() & Qt::LeftButton;
    QMimeData* rows = OnStartDrag && isLeft ? OnStartDrag() : nullptr;
    if (!rows)
        return;
    // The grid owns the drag, and exec() runs an event loop in which either may be deleted. The
    // pointer is then null.
    const QPointer<QDrag> drag = new QDrag(&m_grid);
    // The drag takes ownership of the rows.
    drag->setMimeData(rows);
    if (OnDragPicture) {
        drag->setPixmap(OnDragPicture(*rows));
        // A negative x puts the picture to the right of the mouse, where it does not cover the row
        // under it.
        drag->setHotSpot({-Scaled(24), 0});
    }
    const bool isTaken = drag->exec(Qt::CopyAction) != Qt::IgnoreAction;
    // This object is a child of the grid too, so the pointer has to be tested before the member is
    // read.
    if (drag && OnEndDrag)  // the target may have deleted the grid, and the drag with it
        OnEndDrag(isTaken ? drag->target() : nullptr, QCursor::pos());
}

const TNqGridItem* TNqGridDragAndDrop::Target() const { return TNqGridModel::ItemOf(m_target); }

// Also tells the source what happens: it may delete what was moved.
bool TNqGridDragAndDrop::AllowsDrop(QDropEvent& event) const
{
    const TNqGridSpot spot = m_grid.SpotAt(event.position().toPoint());
    const Qt::DropAction action = OnTargetDrag ? OnTargetDrag(*event.mimeData(), spot) : Qt::IgnoreAction;
    event.setDropAction(action);
    event.setAccepted(action != Qt::IgnoreAction);
    return event.isAccepted();
}

void TNqGridDragAndDrop::Follow(QDropEvent& event)
{
    const QPoint point = event.position().toPoint();
    const int edge = Scaled(Measure::Row) / 2;
    // The edges are half a row high. With 12 and a viewport of 300, y below 12 scrolls up, from
    // 288 on down, and between them not at all. This also works over rows that refuse the drop, so
    // the mouse can get past them.
    const int step = point.y() < edge ? -1 : point.y() >= m_grid.viewport()->height() - edge ? 1 : 0;
    Mark(AllowsDrop(event) ? m_grid.indexAt(point) : QModelIndex(), step);
}

void TNqGridDragAndDrop::Mark(const QModelIndex& target, int scrollStep)
{
    // Repaints only when the target has changed, as moves come in quick succession.
    if (std::exchange(m_target, target) != target)
        m_grid.viewport()->update();
    m_scrollStep = scrollStep;
    // A running timer is not started again: that would begin its 100 ms anew, and a steadily
    // moving mouse would keep it from firing.
    if (scrollStep == 0)
        m_scrolling.stop();
    else if (!m_scrolling.isActive())
        m_scrolling.start();
}

bool TNqGridDragAndDrop::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::DragEnter:  // who refuses it here hears nothing of the other rows
        event->setAccepted(bool(OnTargetDrag));
        return true;
    case QEvent::DragMove:
        Follow(*static_cast<QDropEvent*>(event));
        return true;
    case QEvent::DragLeave:
        Mark({}, 0);
        return true;
    case QEvent::Drop:
        // Mark and scrolling end before the callback, which may change the rows. AllowsDrop is
        // asked once more, for the final position, and sets the action that the source gets to
        // see.
        Mark({}, 0);
        if (auto& drop = *static_cast<QDropEvent*>(event); AllowsDrop(drop) && OnTargetDrop)
            OnTargetDrop(*drop.mimeData(), m_grid.SpotAt(drop.position().toPoint()));
        return true;
    default:
        return false;
    }
}
