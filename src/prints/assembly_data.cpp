/*
 * Gathers the parts-list rows and sheets of one assembly, keeps the cursors that layout objects
 * walk them with, and fills the text fields they print. LoadData reads both; LoadAssembly may then
 * match rows to sheets, which makes each sheet a position of its own, and DropUnmatchedRows can
 * remove the rows left over. ResetPositions has to follow, because matching moves no cursor.
 * Within a position, m_drawing and m_row do the walking, and m_sheetIndex, when set, limits them
 * to what belongs to m_position.
 */
#include "prints/assembly_data.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "frame/plugin_manager.h"
#include "layouts/layout_root.h"
#include "prints/print_fields.h"

namespace {

const QString positionHotspot = "N";  // the kind of those that stand for rows

}  // namespace

// The positions must not be empty and must rise, because only the last one is used to raise the
// count: with 3 sheets, a row at {3} makes the count 4.
void TBlattIndexData::AddRow(const QList<int>& positions)
{
    m_rows += positions;
    m_positionCount = std::max(m_positionCount, positions.last() + 1);
}

void TPrintDataObjectBaseStkListen::LoadData(const TAssemblyKey& assembly, bool,
                                             const QString& drawingLanguage)
{
    // Comes first because ReadDrawings appends to m_sheets.
    ClearData();
    ReadPartsListRows(assembly);
    ReadDrawings(assembly, drawingLanguage);
}

void TPrintDataObjectBaseStkListen::ClearData()
{
    // The index goes before the cursors are reset, so that ResetRowCursor lands on row 0 instead
    // of looking for a row of the current position.
    m_sheetIndex.reset();
    m_sheets.clear();
    m_rows.Clear();
    Values().Forget();
    ResetDrawingCursor();
    ResetRowCursor();
}

TPositionValues& TPrintDataObjectBaseStkListen::Values()
{
    // Made at the first call and then kept; ClearData only makes it forget what it has read.
    if (!m_values)
        m_values.emplace(GetDatabase());
    return *m_values;
}

void TPrintDataObjectBaseStkListen::ReadPartsListRows(const TAssemblyKey& assembly)
{
    m_rows = GetDatabase().ReadPartsList(assembly, false, UseDisplayFilter).rows;
    m_rows.SortByKinds({{KATALOG::K_LFDNR, TSortKind::Natural}});
    if (TPrintPropertySort* sort = GetSortProperty())
        SortRecords(m_rows, *sort);
}

TArvRecords TPrintDataObjectBaseStkListen::ReadSheets(const TAssemblyKey& assembly)
{
    return ReadSheetsOfAssembly(GetDatabase(), assembly, UseDisplayFilter);
}

void TPrintDataObjectBaseStkListen::ReadDrawings(const TAssemblyKey& assembly, const QString& drawingLanguage)
{
    m_drawingLanguage = drawingLanguage;
    for (const TArvRecord& sheet : ReadSheets(assembly))
        m_sheets.push_back({sheet});
}

QString TPrintDataObjectBaseStkListen::WriteDrawing(const TArvRecord& sheet, const QString& language)
{
    TArvDbs& dbs = GetDatabase();
    TDrawingKey drawing = DrawingOfSheet(sheet, language);
    const TPoolImageInfo info = GetPoolImageInfo(dbs, drawing);
    // The language and usage found for the image replace the requested ones before the file name
    // is built, so the name and the saved image refer to the same drawing.
    drawing.language = info.language;
    drawing.usage = info.usage;
    const QString file = GetDrawingFileName(dbs, drawing, "?", {});
    int turnToUpright = 0;
    if (dbs.SavePoolImageToFile(drawing, file, &turnToUpright)) {
        RegisterTempFile(file, drawing.number, turnToUpright);
        return file;
    }
    ReportProblem(WideFormat(TranslateText("!!Bild %s nicht gefunden!"), {drawing.number}));
    return {};
}

// Sorts by printed values that need not be columns of the records: each value is written into a
// helper column "##0", "##1" and so on, the records are sorted by these, and the columns are
// deleted again. Without sort fields the order stays as it was.
void TPrintDataObjectBaseStkListen::SortRecords(TArvRecords& records, TPrintPropertySort& sort)
{
    if (sort.Fields.empty())
        return;
    TPrintFields fields;
    sort.CollectFields(fields);
    std::vector<TArvSortField> order;
    for (size_t i = 0; i < fields.size(); ++i)
        order.push_back({"##" + QString::number(i), TSortKind::Natural});
    for (int row = 0; row < records.Count(); ++row) {
        TArvRecord& record = records.GetRecord(row);
        // The field objects are shared by all rows, so a value that is not filled for this row
        // must not remain from the one before.
        for (TPrintPropertyTextDataField* field : fields)
            field->Value.clear();
        FillDatabaseFields(&record, fields);
        for (size_t i = 0; i < fields.size(); ++i)
            record.SetValue(order[i].name, fields[i]->Value);
    }
    records.SortByKinds(order);
    for (int row = 0; row < records.Count(); ++row)
        for (const TArvSortField& field : order)
            records.GetRecord(row).DeleteField(field.name);
}

void TPrintDataObjectBaseStkListen::LoadAssembly(bool enabled, int leastSheets, const QString& field,
                                                 bool bySheetIndex)
{
    // Every early return below thus leaves the data unmatched, with one position for everything.
    m_sheetIndex.reset();
    const int sheetCount = int(m_sheets.size());
    if (!enabled || field.isEmpty() || sheetCount < leastSheets)
        return;

    // One set per sheet, at the same index as in m_sheets; when matching by sheet name the sets
    // stay empty.
    QList<QSet<QString>> hotspots;
    for (const TSheet& sheet : m_sheets) {
        QSet<QString> texts;
        if (!bySheetIndex)
            for (const TArvRecord& link :
                 GetDatabase().ReadRecords(LINKS, {{LINKS::L_IMAGES, sheet.record.GetValue(IMAGES::I_IMAGES)},
                                                   {LINKS::L_VER, sheet.record.GetValue(IMAGES::I_PVER)}}))
                if (link.GetValue(LINKS::L_ART) == positionHotspot)
                    texts += link.GetValue(LINKS::L_TEXT);
        hotspots += texts;
    }

    TBlattIndexData index(sheetCount);
    for (const TArvRecord& row : m_rows) {
        const QString value = GetRowFieldText(row, field);
        QList<int> positions;
        // By hotspots, a row is on each sheet that has its text. By sheet name, an empty value
        // puts it on every sheet: with sheets "1", "2", "2", the value "" gives {0, 1, 2}, "1"
        // gives {0} and "2" gives {2}.
        for (int sheet = 0; sheet < sheetCount; ++sheet) {
            if (!bySheetIndex ? hotspots[sheet].contains(value) : value.isEmpty())
                positions += sheet;
            else if (bySheetIndex && m_sheets[size_t(sheet)].record.GetValue(IMAGES::I_BLATT) == value)
                positions = {sheet};  // of two sheets with one name, the later
        }
        // A row without a sheet gets the position behind the last one, 3 when there are 3 sheets.
        // Rows are added in the order of m_rows, and both must keep the same numbering from here
        // on.
        index.AddRow(positions.isEmpty() ? QList{sheetCount} : positions);
    }
    m_sheetIndex = index;
}

void TPrintDataObjectBaseStkListen::DropUnmatchedRows()
{
    if (!m_sheetIndex)
        return;
    const int sheetCount = int(m_sheets.size());
    // Runs backwards so that a deletion does not shift the rows still to be looked at; index and
    // rows are deleted together to stay in step.
    for (int row = m_rows.Count() - 1; row >= 0; --row) {
        if (m_sheetIndex->RowHasPosition(row, sheetCount)) {
            m_sheetIndex->DeleteRow(row);
            m_rows.Delete(row);
        }
    }
    // Takes away the extra position, for example from 4 back to 3; sheets without rows keep
    // theirs.
    m_sheetIndex->SetPositionCount(sheetCount);
}

// The field's text in the language of the data, as the parts list shows it
QString TPrintDataObjectBaseStkListen::GetRowFieldText(const TArvRecord& row, const QString& field)
{
    return Values().Read(row, {{field, GetConfig().GetDatabaseLanguage()}}).first();
}

void TPrintDataObjectBaseStkListen::ResetPositions()
{
    // The position is set before the cursors, because resetting the row cursor searches for the
    // first row of m_position.
    m_position = 0;
    ResetDrawingCursor();
    ResetRowCursor();
}

void TPrintDataObjectBaseStkListen::NextPosition()
{
    ++m_position;
    ResetDrawingCursor();
    ResetRowCursor();
}

const TArvRecord* TPrintDataObjectBaseStkListen::GetPositionRecord() const
{
    // While unmatched, the sheet is the one before the drawing cursor, since printing a drawing
    // advances the cursor first: at m_drawing 2 it is sheet 1, and at 0 still sheet 0. When
    // matched, the position behind the last sheet gives null.
    const size_t sheet = size_t(m_sheetIndex ? m_position : std::max(0, m_drawing - 1));
    return sheet < m_sheets.size() ? &m_sheets[sheet].record : nullptr;
}

int TPrintDataObjectBaseStkListen::GetDrawingCount() const
{
    const int sheetCount = int(m_sheets.size());
    // A matched position has one drawing, or none if it holds the rows without a sheet.
    return m_sheetIndex ? int(m_position < sheetCount) : sheetCount;
}

QString TPrintDataObjectBaseStkListen::GetDrawingFile()
{
    if (AllDrawingsDone())
        return {};
    // When matched, m_drawing only tells whether the position's single drawing is done, so the
    // position selects the sheet.
    TSheet& sheet = m_sheets.at(size_t(m_sheetIndex ? m_position : m_drawing));
    // An empty name from a failed write is kept as well, so the failure is reported once for the
    // sheet and not at each call.
    if (!sheet.file)
        sheet.file = WriteDrawing(sheet.record, m_drawingLanguage);
    return *sheet.file;
}

// The drawing is an index into all sheets, not one within the position, and must exist.
void TPrintDataObjectBaseStkListen::DeleteDrawing(int drawing) { m_sheets.erase(m_sheets.begin() + drawing); }

void TPrintDataObjectBaseStkListen::ResetRowCursor()
{
    // A flag of its own, because the first row of a position can have any index in m_rows.
    m_isFirstRow = true;
    SetRowIndex(0);
}

void TPrintDataObjectBaseStkListen::NextRow()
{
    m_isFirstRow = false;
    SetRowIndex(m_row + 1);
}

// Gives the given row or the next one on the current position, and the row count when none is
// left. With rows on {0}, {1}, {0} and position 0, starting from 1 gives 2. While unmatched, the
// row comes back unchanged.
int TPrintDataObjectBaseStkListen::NextRowOfPosition(int row) const
{
    while (m_sheetIndex && row < m_rows.Count() && !m_sheetIndex->RowHasPosition(row, m_position))
        ++row;
    return row;
}

const TArvRecord* TPrintDataObjectBaseStkListen::GetRowRecord() const
{
    const int row = NextRowOfPosition(m_row);
    return row < m_rows.Count() ? &m_rows.GetRecord(row) : nullptr;
}

bool TPrintDataObjectBaseStkListen::HasPartsListKeys(const TArvRecord* record)
{
    static const QStringList keys = {KATALOG::K_VARI,  KATALOG::K_VER,   KATALOG::K_SACH, KATALOG::K_SVER,
                                     KATALOG::K_LFDNR, KATALOG::K_MATNR, KATALOG::K_MVER};
    return record && record->HasFields(keys);
}

// Fills in layers, and the order decides which value wins: database values first, then the kinds
// computed here, then plugin values, and last those of the current sheet, which overwrite what was
// there.
void TPrintDataObjectBaseStkListen::FillRecordFields(const TArvRecord* record, const TPrintFields& fields)
{
    for (TPrintPropertyTextDataField* field : fields)
        field->Value.clear();
    FillDatabaseFields(record, fields);
    for (TPrintPropertyTextDataField* field : fields) {
        if (field->Kind == TTextDataKind::Function)
            field->Value = GetPlaceholderValue(field->Name);
        else if (field->Kind == TTextDataKind::Variable)
            field->Value = GetVariable(field->Name);
        else if (field->Kind == TTextDataKind::FixedText)
            field->Value = field->Name;
    }
    FillPluginFields(record, fields);
    FillDrawingFields(fields);
}

void TPrintDataObjectBaseStkListen::FillValuesOfRow(const TArvRecord& record, const TPrintFields& fields)
{
    if (fields.empty())
        return;
    QList<TPositionValues::TField> wanted;
    for (const TPrintPropertyTextDataField* field : fields)
        wanted += {field->Name, ResolveLanguage(field->Language)};
    // The values come back in the order of the wanted fields, which is why they can be handed out
    // one by one below.
    QStringList values = Values().Read(record, wanted);
    for (TPrintPropertyTextDataField* field : fields)
        field->Value = values.takeFirst();
}

void TPrintDataObjectBaseStkListen::FillPluginFields(const TArvRecord* record, const TPrintFields& fields)
{
    // Plugins are asked only if both the record and the assembly's header carry the full set of
    // parts-list keys.
    if (!GetPluginManager() || !HasPartsListKeys(record) || !HasPartsListKeys(GetAssemblyRecord()))
        return;
    for (TPrintPropertyTextDataField* field : fields) {
        if (field->Kind != TTextDataKind::DatabaseField)
            continue;
        // For a name that splits this way the plugin's answer replaces the database value, even
        // when there is none and the field becomes empty. Other names keep their value.
        if (const auto name = SplitBracketedField(field->Name))
            field->Value = GetPluginManager()
                               ->FindPrintFieldValue({.table = name->table,
                                                      .field = name->field,
                                                      .record = *record,
                                                      .recordTable = KATALOG,
                                                      .printContext = int(GetLayout()->GetPrintContext()),
                                                      .flag = 0,
                                                      .language = ResolveLanguage(field->Language)})
                               .value_or(QString());
    }
}

void TPrintDataObjectBaseStkListen::FillDrawingFields(const TPrintFields& fields)
{
    const TArvRecord* sheet = GetPositionRecord();
    for (TPrintPropertyTextDataField* field : fields) {
        const TTableField name = SplitTableField(field->GetTableFieldKey());
        // Fields of other tables, and those the sheet lacks, keep what the earlier steps gave
        // them.
        if (!sheet || name.table != QString(IMAGES) || !sheet->HasField(name.field))
            continue;
        field->Value = sheet->GetValue(name.field);
        // For a multi-language field, the stored value serves to look up the text in the field's
        // language.
        if (GetConfig().GetDataBaseDescription()->IsMultiLanguageField(IMAGES, name.field))
            field->Value = GetDatabase().GetTableFieldText(IMAGES, name.field,
                                                           ResolveLanguage(field->Language), field->Value);
    }
}

// Asks about the assembly's header, not a row; empty without a plugin manager, a header or an
// answer.
QString TPrintDataObjectBaseStkListen::GetPluginFieldValue(const QString& table, const QString& field)
{
    const TArvRecord* assembly = GetAssemblyRecord();
    if (!GetPluginManager() || !assembly)
        return {};
    return GetPluginManager()
        ->FindPrintFieldValue({.table = table,
                               .field = field,
                               .record = *assembly,
                               .recordTable = KATALOG,
                               .printContext = int(GetLayout()->GetPrintContext())})
        .value_or(QString());
}
