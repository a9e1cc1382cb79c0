/*
 * Shows the first rows of an import file in a grid. TTablePreview::LoadFile copies them from a
 * reader that the caller has set up into m_rows, from which OnTextNeeded serves the grid.
 * TFormExcelGrid puts this grid on a form and reads the file again when an option changes.
 */
#include "imports/mapping/table_preview.h"

#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

TTablePreview::TTablePreview(QWidget* parent) : TNqStringGrid(parent)
{
    setObjectName("StringGrid");
    setSelectionMode(NoSelection);
    setMinimumHeight(Scaled(4 * Measure::Row));
    // A row or cell that wasn't loaded shows as empty text.
    OnTextNeeded = [this](TNqGridItem& row, int column) {
        return size_t(row.Index()) < m_rows.size() ? m_rows[size_t(row.Index())].value(column) : QString();
    };
}

void TTablePreview::LoadFile(const QString& fileName, TNqExcel& reader)
{
    const auto cursor = CreateWaitCursor();
    reader.SetMaxRows(previewRows);
    reader.LoadFromFile(fileName);

    m_columnCount = reader.GetColumnCount();
    // There are previewRows rows even if the file is shorter. The width loop below needs
    // m_columnCount cells in each of them.
    m_rows.assign(previewRows, {});
    for (int row = 0; row < previewRows; ++row)
        reader.ReadRow(row, m_columnCount, m_rows[size_t(row)]);
    SetRowCount(previewRows);

    constexpr int padding = 16;
    constexpr int widest = 300;
    QList<TNqGridColumn> columns;
    for (int column = 0; column < m_columnCount; ++column) {
        // Only the loaded rows count for the width. Before scaling, a text 400 wide gets a column
        // of 300.
        int width = Scaled(Measure::Row);
        for (const QStringList& cells : m_rows)
            width = std::max(width, GetTextWidthInFont(font(), cells[column]) + Scaled(padding));
        columns += {.caption = QString::number(column + 1), .width = std::min(width, Scaled(widest))};
    }
    SetColumns(columns);
}

TFormExcelGrid::TFormExcelGrid(TArvForm& owner) : TArvForm(&owner), m_grid(new TTablePreview)
{
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_grid);
}

void TFormExcelGrid::LoadFile(const QString& fileName)
{
    if (fileName == m_fileName)
        return;
    UpdateMainFormControls();
    TNqExcel reader;
    reader.RemoveQuotes = m_removesQuotes;
    reader.SetSeparator(m_separator);
    m_grid->LoadFile(fileName, reader);
    m_fileName = fileName;
}

void TFormExcelGrid::SetRemoveQuotes(bool isOn)
{
    m_removesQuotes = isOn;
    LoadAgain();
}

void TFormExcelGrid::SetSeparator(const QString& separator)
{
    m_separator = separator;
    LoadAgain();
}

void TFormExcelGrid::LoadAgain()
{
    // LoadFile ignores the name it already has, so the member is emptied first.
    if (!m_fileName.isEmpty())
        LoadFile(std::exchange(m_fileName, {}));
}
