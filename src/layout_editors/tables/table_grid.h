// TTableGrid: shows a table of a print layout at half its size, with the texts of its cells as they will
// look.
#pragma once

#include "layouts/table_object.h"

#include <QElapsedTimer>
#include <QTableView>

class TTableGrid : public QTableView
{
    Q_OBJECT

public:
    explicit TTableGrid(TPrintTableObject& table);

    void Refresh();  // the table has other rows, columns or sizes; nothing is selected then
    void SelectCell(int row, int column);  // the nearest one
    QList<QPoint> SelectedCells() const;   // column and row, from left to right and top to bottom

signals:
    void RowResized(int row, int height);  // by the user, in 0.1 mm
    void ColumnResized(int column, int width);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    class TModel;
    class TRowHeader;
    class TDelegate;

    void ShowSizes();

    TPrintTableObject& m_table;
    TModel* m_model;
    QElapsedTimer m_pressed;
    bool m_isUpdating = false;
};
