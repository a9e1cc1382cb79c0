// TPrintDataObjectBaseStkListen: what layouts print of one assembly at a time, its parts list and its
// drawings.
#pragma once

#include "layouts/data_object.h"
#include "prints/position_values.h"

// TBlattIndexData: on which sheets each row of a parts list is. Sheets count from 0; rows that are on none
// have a last one of their own, which has no drawing.
class TBlattIndexData
{
public:
    explicit TBlattIndexData(int sheetCount) : m_positionCount(sheetCount) {}

    int GetPositionCount() const { return m_positionCount; }
    bool RowHasPosition(int row, int position) const { return m_rows.value(row).contains(position); }
    void AddRow(const QList<int>& positions);
    void DeleteRow(int row) { m_rows.remove(row); }
    void SetPositionCount(int count) { m_positionCount = count; }

private:
    int m_positionCount;
    QList<QList<int>> m_rows;
};

// A layout is printed once for each position: a sheet with the rows that are on it, or everything together
// while sheets and rows are not matched.
class TPrintDataObjectBaseStkListen : public TPrintDataObjectBase
{
public:
    using TPrintDataObjectBase::TPrintDataObjectBase;

    bool UseDisplayFilter = false;
    int ColumnPage = 0;  // of the tables

    // The matrix is for derived classes.
    virtual void LoadData(const TAssemblyKey& assembly, bool withMatrix, const QString& drawingLanguage);
    void ClearData();
    void SortRecords(TArvRecords& records, TPrintPropertySort& sort);  // by their values, in natural order

    // Matches rows and sheets, if there are that many: by a field that names the sheet, or by one whose value
    // is the text of hotspots.
    void LoadAssembly(bool enabled, int leastSheets, const QString& field, bool bySheetIndex);
    bool UsesSheetIndex() const { return m_sheetIndex.has_value(); }
    void DropUnmatchedRows();  // the rows that are on no sheet

    int GetPositionCount() const { return m_sheetIndex ? m_sheetIndex->GetPositionCount() : 1; }
    void ResetPositions();
    bool AllPositionsDone() const { return m_position >= GetPositionCount(); }
    void NextPosition();
    const TArvRecord* GetPositionRecord() const;  // the row of IMAGES that texts about the drawing show

    // The drawings of the current position
    int GetDrawingCount() const override;
    void ResetDrawingCursor() { m_drawing = 0; }
    bool AllDrawingsDone() const { return m_drawing >= GetDrawingCount(); }
    bool IsFirstDrawing() const { return m_drawing == 0; }
    void NextDrawing() { ++m_drawing; }
    QString GetDrawingFile();         // the current drawing's file; empty when there is none
    void DeleteDrawing(int drawing);  // takes it out of the print

    // The rows of the parts list that belong to the position
    void ResetRowCursor();
    bool AllRowsDone() const { return NextRowOfPosition(m_row) >= m_rows.Count(); }
    bool IsFirstRow() const { return m_isFirstRow; }
    void NextRow();
    const TArvRecord* GetRowRecord() const;  // the current row; none behind the last one
    int GetRowIndex() const { return m_row; }
    void SetRowIndex(int row) { m_row = NextRowOfPosition(row); }

    virtual const TArvRecord* GetAssemblyRecord() const { return &m_assemblyRecord; }  // its header
    virtual TPrintPropertySort* GetSortProperty() = 0;  // of the rows; may be none

    // The record is the assembly's header, a row of its parts list, or none.
    void FillRecordFields(const TArvRecord* record, const TPrintFields& fields);
    void FillFields(const TPrintFields& fields) override { FillRecordFields(GetAssemblyRecord(), fields); }

    QList<int> GetCursors() const override
    {
        return {GetAssemblyIndex(), m_position, m_drawing, m_row, ColumnPage};
    }
    QString GetPluginFieldValue(const QString& table, const QString& field) override;

    static bool HasPartsListKeys(const TArvRecord* record);

protected:
    // The values of database fields and part properties, also those from assemblies above.
    virtual void FillDatabaseFields(const TArvRecord* record, const TPrintFields& fields) = 0;

    // The fields are of the database, and the record has the keys of a position.
    void FillValuesOfRow(const TArvRecord& record, const TPrintFields& fields);

    void ReadPartsListRows(const TAssemblyKey& assembly);
    void ReadDrawings(const TAssemblyKey& assembly, const QString& drawingLanguage);
    TArvRecords ReadSheets(const TAssemblyKey& assembly);  // by their names
    QString WriteDrawing(const TArvRecord& sheet,
                         const QString& language);  // empty, and reported, on failure
    const TArvRecord& GetSheet(int index) const { return m_sheets.at(size_t(index)).record; }
    TPositionValues& Values();

    TArvRecord m_assemblyRecord;
    TArvRecords m_rows;

private:
    struct TSheet
    {
        TArvRecord record;
        std::optional<QString> file = {};  // written when it is first needed
    };

    int NextRowOfPosition(int row) const;
    QString GetRowFieldText(const TArvRecord& row, const QString& field);
    void FillPluginFields(const TArvRecord* record, const TPrintFields& fields);
    void FillDrawingFields(const TPrintFields& fields);

    std::optional<TPositionValues> m_values;
    std::vector<TSheet> m_sheets;
    QString m_drawingLanguage;
    std::optional<TBlattIndexData> m_sheetIndex;
    int m_position = 0;
    int m_drawing = 0;
    int m_row = 0;
    bool m_isFirstRow = true;
};
