/*
 * Prints the parts lists of a catalogue. The outer section goes through the assemblies of the data
 * object and picks a type section by the level of each. That section runs its page templates until
 * rows and drawings are used up, and the table on a page fills its cells, with a column for each
 * product family. Printed rows are recorded as keywords, and texts that point to later assemblies
 * are left to jobs that run after the print. All of them rely on the current assembly in
 * TPrintDataObjectCatalog, which moves on only when its type section has finished.
 */
#include "prints/catalogue/catalogue_objects.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/parts_list_description.h"
#include "layouts/layout_classes.h"
#include "prints/catalogue/catalogue_layout.h"

namespace {

// RowsPrinted defers cells that use one of these functions, and the job below fills them. A name
// added here needs a branch in Execute as well.
const QStringList pageFunctions = {"Page", "AllPages", "Chapters"};

// Searches all descendants, since the table may be nested at any depth below the section.
bool HasMatrixColumnBelow(const TPrintConfigBaseObject& node)
{
    const auto* table = dynamic_cast<const TPrintStkLstObject*>(&node);
    return (table && !table->GetMatrixColumns().isEmpty()) ||
           std::ranges::any_of(node.Children(),
                               [](const auto* child) { return HasMatrixColumnBelow(*child); });
}

// Writes the page or chapter of the assembly that a row leads to, which comes later in the document.
class TAfterPrintObjectBaugruppenPage : public TAfterPrintObject
{
public:
    // Keeps a clone and the rectangle, because the table uses the same cell for its next rows long
    // before the job runs.
    TAfterPrintObjectBaugruppenPage(const TPrintTableObjectCell& cell, int target, int pageIndex)
        : TAfterPrintObject(pageIndex),
          m_cell(cell.Clone()),
          m_rect(cell.GetOutputRect()),
          m_target(target)
    {}

    void Execute(TPrintConfigBase& root, TNqVPEngine& document) override
    {
        const auto& data = DataAs<TPrintDataObjectCatalog>(root);
        // Goes back to the page on which the row was printed, as the document has grown since
        // then.
        TPrintDataObjectBase::SetEnginePage(document, PageIndex);
        auto& cell = static_cast<TPrintTableObjectCell&>(*m_cell);
        cell.SetParentObject(&root);
        for (TPrintPropertyTextDataField& field : cell.Text.Fields) {
            if (field.IsFunction(u"Page"))
                field.Value = data.GetAssemblyPageText(m_target);
            else if (field.IsFunction(u"AllPages"))
                field.Value = data.GetAssemblyPageCountText(m_target);
            else if (field.IsFunction(u"Chapters"))
                field.Value = data.GetAssemblyChapter(m_target);
        }
        cell.WriteTextAt(cell.Text.GetText(data.GetPrintLanguages(), data.GetLanguage()), m_rect, false);
    }

private:
    std::unique_ptr<TPrintConfigBaseObject> m_cell;
    QRectF m_rect;
    // Index in the print list. It is negative if the row leads to no later assembly, and the
    // chapter then stays empty.
    int m_target;
};

}  // namespace

TPrintStkLstSection::TPrintStkLstSection(TPrintConfigBaseObject* owner) : TPrintSection(owner)
{
    POffset.Visible = Name.Visible = false;
}

// Falls back to the first section if none has the level, and gives null only without any sections.
// If several have the level, the last one wins. With sections A, B, C, level B gives B and an
// unknown level gives A.
TPrintStkLstTypSection* TPrintStkLstSection::FindTypeSection(const QString& level) const
{
    TPrintStkLstTypSection* found = nullptr;
    for (TPrintStkLstTypSection* section : Children<TPrintStkLstTypSection>())
        if (!found || section->EbenenTyp.Value == level)
            found = section;
    return found;
}

bool TPrintStkLstSection::Print()
{
    auto& data = DataAs<TPrintDataObjectCatalog>(*this);
    BeginSection();
    for (; !data.AllAssembliesDone() && !data.CheckAbort(); data.NextAssembly()) {
        // The page is recorded before printing. The current page is still the last one of what
        // came before, so the assembly starts on the next.
        data.RecordAssemblyPage(data.GetAssemblyIndex(), data.GetCurrentPage() + 1, false);
        if (TPrintStkLstTypSection* section = FindTypeSection(data.GetCurrentLevel()))
            section->Print();
    }
    // From here on, GetChaptersText treats higher pages as the part behind the parts lists.
    data.SetPartsListEndPage(data.GetCurrentPage());
    return true;
}

bool TPrintStkLstSection::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintStkLstTypSection>(className);
}

TPrintStkLstTypSection::TPrintStkLstTypSection(TPrintConfigBaseObject* owner) : TPrintSection(owner)
{
    Name.Visible = false;
}

bool TPrintStkLstTypSection::HasMatrixColumn() const { return HasMatrixColumnBelow(*this); }

bool TPrintStkLstTypSection::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return dynamic_cast<TPrintStkLstSection*>(&parent);
}

bool TPrintStkLstTypSection::Print()
{
    BeginSection();
    // Loads the assembly with its rows matched to sheets, which has to happen before the positions
    // are reset and walked.
    MatchRowsToSheets();
    bool isFirstPass = true;  // in which the start pages are printed
    auto& data = DataAs<TPrintDataObjectCatalog>(*this);
    // The flag is passed by reference and cleared by the first pass, so start pages come once per
    // assembly and not once per position. A failed pass ends the section without its end pages.
    for (data.ResetPositions(); !data.AllPositionsDone(); data.NextPosition())
        if (!(PrintTyp.Value == TSheetOrder::InSequence ? PrintInSequence(isFirstPass)
                                                        : PrintRepeated(isFirstPass)))
            return false;
    return PrintEndPages();
}

void TPrintStkLstTypSection::MatchRowsToSheets()
{
    auto& data = DataAs<TPrintDataObjectCatalog>(*this);
    // Works on a copy, because the choice made below depends on the level of the current assembly
    // and mustn't stick to the layout.
    TUseImageIndexValue matching = UseImageIndex.Value;
    if (matching.Typ == TSheetMatching::AsPartsList) {
        const auto partsLists = data.GetConfig().GetStuecklistenDescription();
        const TEbenenDaten* level = partsLists->GetLevel(data.GetCurrentLevel());
        // A level with a sheet index field is matched by that field, any other by its key field as
        // position number. For an unknown level the field name stays empty.
        const bool hasIndex = level && !level->sheetIndexField.isEmpty();
        matching.Typ = hasIndex ? TSheetMatching::BySheetIndex : TSheetMatching::ByPositionNumber;
        matching.Field = hasIndex ? level->sheetIndexField : level ? level->fields.keyField : QString();
    }
    data.LoadAssembly(matching.Enabled, 2, matching.Field, matching.Typ == TSheetMatching::BySheetIndex);
}

bool TPrintStkLstTypSection::PrintInSequence(bool& isFirstPass)
{
    const auto isWanted = [&](const TPrintPage& page) {
        return page.StkPageType.Value != TStkPageType::End &&
               (isFirstPass || page.StkPageType.Value != TStkPageType::Start);
    };
    // The second condition says which pages may repeat. Here that is every wanted page, while
    // PrintRepeated allows it only for normal ones.
    const bool result = PrintPages(isWanted, isWanted);
    isFirstPass = false;
    return result;
}

// Each round prints every template once. Drawings or rows, whichever end first, begin again with the next
// round.
bool TPrintStkLstTypSection::PrintRepeated(bool& isFirstPass)
{
    auto& data = DataAs<TPrintDataObjectCatalog>(*this);
    const auto isWanted = [&](const TPrintPage& page) {
        return page.StkPageType.Value != TStkPageType::End &&
               (isFirstPass || page.StkPageType.Value != TStkPageType::Start);
    };
    const auto mayRepeat = [](const TPrintPage& page) {
        return page.StkPageType.Value == TStkPageType::Normal;
    };
    // A combined page counts as both kinds, so it reports on drawings and on rows.
    const auto hasKind = [](const TPrintPage& page, TStkPageType kind) {
        return page.StkPageType.Value == kind || page.StkPageType.Value == TStkPageType::DrawingAndPartsList;
    };

    TRepeatGuard guard;
    bool resetsDrawings = false;
    bool resetsRows = false;
    // The guard ends the rounds when they get stuck, since templates that never use up their rows
    // or drawings would otherwise repeat without end.
    for (bool isFirstRound = true; !guard.IsStuck(*this); isFirstRound = false) {
        if (resetsDrawings)
            data.ResetDrawingCursor();
        if (resetsRows)
            data.ResetRowCursor();
        if (!PrintPages(isWanted, mayRepeat))
            return false;
        isFirstPass = false;

        // Both start as done, so a kind for which there is no template can't keep the rounds
        // going.
        bool drawingsDone = true;
        bool rowsDone = true;
        // If several templates show the same kind, the last one decides whether anything is left.
        for (const TPrintPage* page : Children<TPrintPage>()) {
            if (hasKind(*page, TStkPageType::Drawing))
                drawingsDone = !page->HasPendingPictures();
            if (hasKind(*page, TStkPageType::PartsList))
                rowsDone = !page->HasPendingRows();
        }
        if (drawingsDone && rowsDone)
            break;
        // Only the first round decides what begins again. If the drawings fit into one round and
        // the rows need three, the drawings are reset before rounds two and three while the rows
        // go on. Resetting the longer kind too would start it over each time, and it would never
        // finish.
        if (isFirstRound) {
            resetsDrawings = drawingsDone;
            resetsRows = rowsDone;
        }
    }
    return true;
}

bool TPrintStkLstTypSection::PrintEndPages()
{
    // Both kinds of pass leave these pages out, so they come once, after the last position.
    const auto isEndPage = [](const TPrintPage& page) { return page.StkPageType.Value == TStkPageType::End; };
    return PrintPages(isEndPage, isEndPage);
}

TPrintStkLstObject::TPrintStkLstObject(TPrintConfigBaseObject* owner) : TPrintAssemblyTable(owner)
{
    Name.Visible = false;
}

QList<int> TPrintStkLstObject::GetMatrixColumns() const
{
    QList<int> columns;
    for (int column = 0; column < GetColumnCount(); ++column)
        if (GetColumnAttributes(column).matrix)
            columns += column;
    return columns;
}

void TPrintStkLstObject::PrepareData()
{
    // Columns added for the previous assembly would otherwise be counted as matrix columns of the
    // layout.
    RemoveTemporaryColumns();
    const QList<int> columns = GetMatrixColumns();
    const int familyCount = Catalog().GetMatrixData() ? Catalog().GetMatrixData()->GetFamilyCount() : 0;
    // One matrix column and four families give three copies, inserted right behind the first
    // matrix column. If there are already enough columns, none is added, and surplus ones stay.
    for (qsizetype count = columns.size(); !columns.isEmpty() && count < familyCount; ++count) {
        const int model = columns.first();
        InsertColumn(model + 1);
        for (const TPrintTableObjectRows* rows : {&Headers, &Rows})
            for (const TPrintTableObjectRow* row : rows->GetRows())
                row->GetCell(model + 1).CopyContentFrom(row->GetCell(model));
        TTableColumnAttributes attributes = GetColumnAttributes(model);
        // The mark lets RemoveTemporaryColumns tell the copies from the columns of the layout.
        attributes.temporary = true;
        SetColumnAttributes(model + 1, attributes);
    }
    // Comes last, so that the base class prepares the table with its added columns.
    TPrintAssemblyTable::PrepareData();
}

void TPrintStkLstObject::CancelPrepare()
{
    TPrintAssemblyTable::CancelPrepare();
    RemoveTemporaryColumns();
}

void TPrintStkLstObject::ApplyRowFilters(bool isData, TPrintTableObjectRows& rows)
{
    const TArvRecord* record = RecordOf(isData);
    const TPrintFields fields = rows.GetFilterFields();
    Catalog().FillRecordFields(record, fields);
    // The depth is that of the first place of the row's sub-assembly in the print list, or 0 if it
    // isn't listed. It has to be filled before the filters below are evaluated.
    for (TPrintPropertyTextDataField* field : fields)
        if (record && field->IsFunction(u"Hirarchy"))
            field->Value = QString::number(Catalog().GetPathDepth(
                Catalog().FindAssemblyIndex(TPrintStructure::SubAssemblyOf(*record), 0)));
    rows.HideFilteredRows();
}

void TPrintStkLstObject::FillRowTexts(bool isData, TPrintTableObjectRows& rows)
{
    // The base class fills all cells first. The matrix columns are then overwritten with the
    // values of their family.
    TPrintAssemblyTable::FillRowTexts(isData, rows);
    const TPrintMatrixData* matrix = Catalog().GetMatrixData();
    // The columns are matched to the families by order: the second matrix column shows the second
    // family. Columns beyond the last family get no family record and no quantity.
    for (int family = 0; const int column : GetMatrixColumns()) {
        FillMatrixColumn(column, family, isData, rows);
        // Done for the header only, so that a family isn't recorded again with each data row.
        if (!isData && matrix && family < matrix->GetFamilyCount())
            Catalog().RecordKeywordEntry(matrix->GetFamily(family));
        ++family;
    }
}

// The header of a matrix column shows the product family, and its cells the family's quantity.
void TPrintStkLstObject::FillMatrixColumn(int column, int family, bool isData, TPrintTableObjectRows& rows)
{
    const TPrintMatrixData* matrix = Catalog().GetMatrixData();
    const bool hasFamily = matrix && family < matrix->GetFamilyCount();
    const TArvRecord* ofFamily = hasFamily ? &matrix->GetFamily(family) : nullptr;
    // The row index fits the amounts only because LoadMatrix sorted both in the same way.
    const double amount = hasFamily ? matrix->GetAmount(GetRowIndex(), family) : 0;
    // A quantity of zero leaves the cell empty. The format shows up to 15 significant digits
    // without trailing zeros, so 2.5 stays 2.5 with the decimal sign of the locale.
    const QString quantity = amount > 0 ? QLocale().toString(amount, 'g', 15) : QString();

    for (TPrintTableObjectRow* row : rows.GetShownRows()) {
        TPrintTableObjectCell& cell = row->GetCell(column);
        TPrintFields fields;
        cell.Text.CollectFields(fields);
        Catalog().FillRecordFields(isData ? RecordOf(true) : ofFamily, fields);
        // Replaces the quantity that the row's own record has just supplied. A quantity taken from
        // a higher level is left as it is.
        for (TPrintPropertyTextDataField* field : fields)
            if (isData && !field->HigherLevel.Active &&
                field->GetTableFieldKey() == JoinTableField(KATALOG, KATALOG::K_MENGE))
                field->Value = quantity;
        cell.CurrentText = cell.Text.GetText(Data().GetPrintLanguages(), Data().GetLanguage());
    }
}

void TPrintStkLstObject::RowsPrinted(bool isData, TPrintTableObjectRows& rows)
{
    const TArvRecord* record = RecordOf(isData);
    if (isData && record)
        Catalog().RecordKeywordEntry(*record);
    for (TPrintTableObjectCell* cell : rows.GetShownCells()) {
        // Set anew for each row, because the same cell object serves all of them.
        cell->DeferredText = record && std::ranges::any_of(pageFunctions, [&](const QString& function) {
                                 return cell->Text.UsesFunction(function);
                             });
        // The job has to be created now, while the cell still holds this row. Its target is
        // searched behind the current assembly: at index 7, with places 3 and 12, it is 12.
        if (cell->DeferredText && cell->Visible)
            Data().AddAfterPrintJob(std::make_unique<TAfterPrintObjectBaugruppenPage>(
                *cell,
                Catalog().FindAssemblyIndex(TPrintStructure::SubAssemblyOf(*record),
                                            Catalog().GetAssemblyIndex() + 1),
                Data().GetCurrentPage()));
    }
}

bool TPrintStkLstObject::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return parent.FindSelfOrAncestor<TPrintStkLstTypSection>();
}

bool TPrintStkDrawingObject::Print()
{
    TPrintAssemblyDrawing::Print();
    // Always reports success, whatever the base class returns, so a drawing doesn't end the print
    // of its section.
    return true;
}

bool TPrintStkDrawingObject::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return parent.FindSelfOrAncestor<TPrintStkLstTypSection>();
}
