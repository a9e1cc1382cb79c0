// TFormPrintPropertyDlgTableConfig: edits a table of a print layout. Every change goes into the table at
// once.
#pragma once

#include "layout_editors/property_list.h"
#include "layout_editors/tables/table_clipboard.h"

class TNqFloatSpinEdit;
class THeading;
class TTableGrid;

class TFormPrintPropertyDlgTableConfig : public TPrintPropertyForm
{
    Q_OBJECT

public:
    explicit TFormPrintPropertyDlgTableConfig(TPrintTableObject& table, QWidget* parent = nullptr);

    // Loads the table into the controls without reporting a change; TableChanged adds the report.
    void RefreshValues() override;

protected:
    // The title above the cell properties is put together from translated pieces, so it has to be
    // built again.
    void RefreshTexts() override { ShowSelectedCells(); }

private:
    QWidget* MakeTablePanel();
    QWidget* MakeCellPanel();
    TNqFloatSpinEdit* MakeCount(const QString& name, int minimum);
    void ConnectGrid();

    void TableChanged();
    void TakeCounts();
    void ShowSelectedCells();
    QString CellTitle(const QList<QPoint>& cells) const;

    // Rows and columns count from 0 in these methods, and a row number includes the headers above
    // the data rows.
    void EditColumn(int column);
    void EditRow(int row);
    void MoveColumn(int from, int to);
    void MoveRow(int from, int to);
    void ShowMenu(const TTablePlace& place, const QPoint& onScreen);

    // Held by reference and edited in place, so the table must outlive the form.
    TPrintTableObject& m_table;
    TNqFloatSpinEdit* m_headerCount;
    TNqFloatSpinEdit* m_rowCount;
    TNqFloatSpinEdit* m_columnCount;
    TTableGrid* m_grid;
    TFormPrintObjectProperties* m_tableProperties;
    TFormPrintObjectProperties* m_cellProperties;
    THeading* m_cellTitle;
    bool m_isUpdating = false;
};
