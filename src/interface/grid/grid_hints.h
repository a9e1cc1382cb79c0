// TNqGridHints: what a grid shows when the mouse rests on a cell: what OnCellHint says, else the whole of a
// text that is cut.
#pragma once

#include "foundation/containers/string_table.h"
#include "interface/grid/grid_types.h"

#include <QObject>

class TFlyer;
class TNqStringGrid;

class TNqGridHints : public QObject
{
    Q_OBJECT

public:
    explicit TNqGridHints(TNqStringGrid& grid);

    void SetCellHints(bool isOn);                                       // on at first
    std::function<T2DStringArray(const TNqGridSpot& spot)> OnCellHint;  // labels and values
    // Where the hint stands in the grid's viewport. Without them it stands near the mouse.
    std::function<int(const TNqGridSpot& spot)> OnGetCellHintTop;
    std::function<int(const TNqGridSpot& spot)> OnGetCellHintLeft;
    TFlyer& Flyer() { return *m_flyer; }

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    T2DStringArray HintOf(const TNqGridSpot& spot) const;
    void ShowHint(const QPoint& point);
    void PlaceHint(const TNqGridSpot& spot, const QPoint& point);

    TNqStringGrid& m_grid;
    TFlyer* m_flyer;
    bool m_isOn = true;
    T2DStringArray m_shown;
};
