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
    TFlyer& Flyer() { return *m_flyer; }

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    T2DStringArray HintOf(const TNqGridSpot& spot) const;
    void ShowHint(const QPoint& point);

    TNqStringGrid& m_grid;
    TFlyer* m_flyer;
    bool m_isOn = true;
    T2DStringArray m_shown;
};
