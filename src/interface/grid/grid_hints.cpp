/*
 * Puts up a flyer for the cell under the mouse. A tooltip event of the viewport starts it, and
 * mouse moves bring it up to date while it is visible; both go through ShowHint, which asks HintOf
 * what to show and takes an empty table to mean none. A key, a press, the wheel or the mouse
 * leaving hides it.
 */
#include "interface/grid/grid_hints.h"

#include "interface/forms/flyer.h"
#include "interface/grid/string_grid.h"

#include <QMouseEvent>

TNqGridHints::TNqGridHints(TNqStringGrid& grid) : QObject(&grid), m_grid(grid), m_flyer(new TFlyer(&grid))
{
    grid.installEventFilter(this);
    grid.viewport()->installEventFilter(this);
}

void TNqGridHints::SetCellHints(bool isOn)
{
    m_isOn = isOn;
    m_flyer->hide();
}

T2DStringArray TNqGridHints::HintOf(const TNqGridSpot& spot) const
{
    T2DStringArray hint;
    if (!spot.item || !m_isOn)
        return hint;
    try {
        if (OnCellHint)
            hint = OnCellHint(spot);
        const QString text = m_grid.TextOf(*spot.item, spot.column);
        // Only the part up to the viewport's right edge counts: a column of 100 at 250 in a
        // viewport of 300 has room for 50.
        const int room = std::min(m_grid.columnWidth(spot.column),
                                  m_grid.viewport()->width() - m_grid.columnViewportPosition(spot.column));
        if (hint.RowCount() == 0 && !text.isEmpty() && m_grid.CellWidth(*spot.item, spot.column) > room)
            hint.AddRow({text});
    } catch (...) {
        // An exception must not pass through Qt's event handling; what was gathered before it is
        // still returned.
        m_grid.TellFailureLater();
    }
    return hint;
}

// A visible hint stays where it is as long as its text is the same.
void TNqGridHints::ShowHint(const QPoint& point)
{
    const TNqGridSpot spot = m_grid.SpotAt(point);
    const T2DStringArray hint = HintOf(spot);
    if (m_flyer->isVisible() && hint.Equals(m_shown))
        return;
    m_shown = hint;
    m_flyer->SetRows(hint);
    if (hint.RowCount() > 0)
        PlaceHint(spot, point);
    m_flyer->ShowFlyer(hint.RowCount() > 0);
}

void TNqGridHints::PlaceHint(const TNqGridSpot& spot, const QPoint& point)
{
    m_flyer->PlaceNear(m_grid.viewport()->mapToGlobal(point));
    // The callbacks answer in the viewport's coordinates, and each of them replaces one of the
    // two, the other staying near the mouse.
    QPoint corner = m_grid.viewport()->mapFromGlobal(m_flyer->pos());
    if (OnGetCellHintTop)
        corner.setY(OnGetCellHintTop(spot));
    if (OnGetCellHintLeft)
        corner.setX(OnGetCellHintLeft(spot));
    m_flyer->move(m_grid.viewport()->mapToGlobal(corner));
}

bool TNqGridHints::eventFilter(QObject* object, QEvent* event)
{
    switch (event->type()) {
    case QEvent::ToolTip:
        if (object == &m_grid)
            return false;
        ShowHint(static_cast<QHelpEvent*>(event)->pos());
        return true;
    case QEvent::MouseMove:
        if (object != &m_grid && m_flyer->isVisible())
            ShowHint(static_cast<QMouseEvent*>(event)->position().toPoint());
        return false;
    case QEvent::KeyPress:
    case QEvent::Leave:
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
        m_flyer->hide();
        return false;
    default:
        return false;
    }
}
