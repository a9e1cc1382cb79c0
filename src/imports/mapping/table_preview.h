// TTablePreview: the first rows of an import file. TFormExcelGrid: a form with nothing else.
#pragma once

#include "exchange/tables/table_reader.h"
#include "frame/arv_form.h"
#include "interface/grid/string_grid.h"

// The captions of the columns are their numbers, from 1.
class TTablePreview : public TNqStringGrid
{
    Q_OBJECT

public:
    static constexpr int previewRows = 30;

    explicit TTablePreview(QWidget* parent = nullptr);

    // An NqException when the file can't be read; the table that is shown then stays.
    void LoadFile(const QString& fileName, TNqExcel& reader);
    int TableColumnCount() const { return m_columnCount; }

private:
    std::vector<QStringList> m_rows;
    int m_columnCount = 0;
};

class TFormExcelGrid : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormExcelGrid(TArvForm& owner);

    void LoadFile(const QString& fileName);  // the same file is read again only after a setting has changed
    void SetRemoveQuotes(bool isOn);
    void SetSeparator(const QString& separator);

private:
    void LoadAgain();

    TTablePreview* m_grid;
    QString m_fileName;
    bool m_removesQuotes = false;
    QString m_separator;
};
