// Which assemblies a catalogue print has, and in which order.
#include "configuration/built_in_tables.h"
#include "prints/catalogue/catalogue_data.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/catalogue/catalogue_objects.h"

// Start of the walk through the structure, and the assembly whose header becomes m_rootHeader.
static const TAssemblyKey root = {"0", {}};

// The numbers 2, 1, 3 become "2.1.3". The root is listed before any level is opened, so its
// chapter is empty.
static QString ChapterText(const QList<int>& numbers)
{
    QStringList texts;
    for (const int number : numbers)
        texts += QString::number(number);
    return texts.join(u'.');
}

void TPrintDataObjectCatalog::BuildAssemblyLists()
{
    TPrintConfig& layout = *GetCatalogLayout();
    // Both walks, IsPrintable and the page numbering use this structure, so it has to be in place
    // before the first list is built.
    m_structure.emplace(GetDatabase(), UseDisplayFilter, layout.NichtAufzuloesendeTypen);
    const auto build = [&](TPrintBaugruppenDatenList& list, bool repeats, TPrintPropertySort& sort,
                           bool keepsStructure) {
        QList<int> chapters;
        QList<TAssemblyKey> path;
        list = {};
        WalkAssembly(list, root, repeats, chapters, sort, path, nullptr);
        // The walk has already sorted the sub-assemblies of each parent. Without the structure,
        // the finished list is sorted once more across all levels, while the chapters keep the
        // numbers they got in the walk.
        if (!keepsStructure)
            SortAssemblyList(list, sort);
    };
    build(m_printList, layout.RepeatBaugruppen.Value, layout.BaugruppenSort,
          layout.BaugruppenSortStruct.Value);

    TPrintPropertySortInhalt& contents = layout.InhaltSort;
    // The copy saves a second walk, but is right only if repetition matches too: with the same
    // sorting but other repetition, the contents have other entries.
    if (contents.SameAsBaugruppe && layout.RepeatBaugruppen.Value == layout.RepeatBaugruppenInInhalt.Value)
        m_contentsList = m_printList;
    else
        build(m_contentsList, layout.RepeatBaugruppenInInhalt.Value,
              contents.SameAsBaugruppe ? layout.BaugruppenSort : contents.SortObject,
              contents.SortWithStruct);
}

// Lists each assembly before those below it. Where an assembly doesn't count for the contents, those below it
// are numbered as if they stood in its place.
void TPrintDataObjectCatalog::WalkAssembly(TPrintBaugruppenDatenList& list, const TAssemblyKey& assembly,
                                           bool repeats, QList<int>& chapters, TPrintPropertySort& sort,
                                           QList<TAssemblyKey>& path, const TArvRecord* reference)
{
    // The path check ends the recursion where an assembly contains itself at some depth. Without
    // repetition, an assembly is listed only where the walk first reaches it.
    if (CheckAbort() || (!repeats && list.Contains(assembly)) || path.contains(assembly))
        return;
    // Added before the assembly is listed, so that the stored path ends with the assembly itself.
    // IsPrintable and FindHigherLevelRecord count on that.
    path += assembly;
    const TPrintAssembly found = m_structure->Find(assembly);
    if (found.hasRows) {
        // An assembly with rows but no header gets a record made from its key, with an empty
        // level, so that later lookups by number and version still work.
        TArvRecord record = found.header.value_or(TArvRecord());
        if (!found.header)
            for (const auto& [name, value] :
                 {std::pair(KATALOG::K_VARI, assembly.number), std::pair(KATALOG::K_VER, assembly.version),
                  std::pair(KATALOG::K_EBENE, QString()), std::pair(KATALOG::K_LFDNR, QString())})
                record.SetValue(name, value);
        // The reference is the parent's row that leads here. The root has none and uses its own
        // record, which keeps SortAssemblyList supplied with a record for every item.
        list.Add({record, reference ? *reference : record, path, ChapterText(chapters)});
    }

    TArvRecords rows = found.subAssemblies;
    SortRecords(rows, sort);
    Values().Forget();
    // Inside chapter 2, an allowed first sub-assembly gets 2.1. If a disallowed one follows, it
    // opens no level, and its two allowed sub-assemblies become 2.2 and 2.3. The next allowed one
    // beside it is then 2.4.
    const bool opensLevel = chapters.isEmpty() || m_structure->IsAssemblyAllowed(assembly, true);
    if (opensLevel)
        chapters += 0;
    for (const TArvRecord& row : rows) {
        const TAssemblyKey subAssembly = TPrintStructure::SubAssemblyOf(row);
        if (m_structure->IsAssemblyAllowed(subAssembly, true))
            ++chapters.last();
        WalkAssembly(list, subAssembly, repeats, chapters, sort, path, &row);
    }
    // The path and the chapters are shared by the whole recursion, so each call has to leave them
    // as it found them.
    if (opensLevel)
        chapters.removeLast();
    path.removeLast();
}

// Sorts copies of the reference records, each marked with its index in the list, and reads the new
// order from the marks. If the third item comes first, followed by the first and second, Arrange
// gets 2, 0, 1.
void TPrintDataObjectCatalog::SortAssemblyList(TPrintBaugruppenDatenList& list, TPrintPropertySort& sort)
{
    const QString place = "##PLACE";
    TArvRecords references;
    for (int i = 0; i < list.Count(); ++i) {
        TArvRecord reference = list.GetItem(i).ReferenceRecord;
        reference.SetInt64(place, i);
        references.Add(reference);
    }
    SortRecords(references, sort);
    Values().Forget();
    QList<int> order;
    for (const TArvRecord& reference : references)
        order += reference.GetValue(place).toInt();
    list.Arrange(order);
}

// An assembly is left out if it is disallowed itself, or if any assembly above it doesn't allow
// children. The path ends with the item, so the check of those above stops one short of its end.
bool TPrintDataObjectCatalog::IsPrintable(const TPrintBaugruppenDaten& item)
{
    return m_structure->IsAssemblyAllowed(item.Id(), false) &&
           std::all_of(item.Path.begin(), item.Path.end() - 1, [this](const TAssemblyKey& above) {
               return m_structure->AllowsChildren(above, false);
           });
}

// Leaves the index at the next printable assembly, or at the count of the list, which is what
// AllAssembliesDone tests.
void TPrintDataObjectCatalog::SkipFilteredAssemblies()
{
    while (!AllAssembliesDone() && !IsPrintable(m_printList.GetItem(m_index)))
        ++m_index;
}

void TPrintDataObjectCatalog::BeginPrint()
{
    m_index = 0;
    m_pages = {};
    m_endPage = -1;
    m_keywords.clear();
    m_mainDrawing.reset();
    SetStatus(TranslateText("!!Inhaltsverzeichnis wird erstellt"), 0, -1);
    BuildAssemblyLists();
    // After an abort the lists may be incomplete, so nothing is loaded from them.
    if (CheckAbort())
        return;
    m_rootHeader = m_structure->Find(root).header;
    SkipFilteredAssemblies();
    LoadCurrentAssembly();
}

void TPrintDataObjectCatalog::NextAssembly()
{
    // The index has to move before the filter runs, because the current assembly is printable and
    // would stop the search at once.
    ++m_index;
    SkipFilteredAssemblies();
    LoadCurrentAssembly();
}

void TPrintDataObjectCatalog::LoadCurrentAssembly()
{
    // Drops the data of the last assembly, so that whatever is printed after the parts lists
    // doesn't see its rows.
    if (AllAssembliesDone())
        return ClearData();
    const TAssemblyKey assembly = GetCurrentAssembly();
    LoadData(assembly, LevelUsesMatrix(GetCurrentLevel()), DrawingLanguage);
}

void TPrintDataObjectCatalog::LoadData(const TAssemblyKey& assembly, bool withMatrix,
                                       const QString& drawingLanguage)
{
    // The matrix and the property keys belong to the previous parts list. MayHaveProperties reads
    // keys only while the vector is empty, so keys left here would be used for the wrong rows.
    m_matrix.reset();
    m_propertyKeys.clear();
    SetStatus(TranslateText("!!Drucke Baugruppe") + u' ' + assembly.number, m_index, m_printList.Count());
    if (CheckAbort())
        return;
    ClearData();
    ReadPartsListRows(assembly);
    if (withMatrix)
        LoadMatrix(assembly);
    TAssemblyKey withDrawings = assembly;
    // With product families, the drawings are those of the first family instead of those of the
    // assembly.
    if (m_matrix && m_matrix->GetFamilyCount() > 0)
        withDrawings = {m_matrix->GetFamily(0).GetValue(KATALOG::K_VARI),
                        m_matrix->GetFamily(0).GetValue(KATALOG::K_VER)};
    ReadDrawings(withDrawings, drawingLanguage);
}

bool TPrintDataObjectCatalog::LevelUsesMatrix(const QString& level) const
{
    // Asks the type section that would print this level, including the fallback that
    // FindTypeSection makes, so the matrix is loaded only if a column can show it.
    const auto usesMatrix = [&](const TPrintStkLstSection* section) {
        const TPrintStkLstTypSection* ofLevel = section->FindTypeSection(level);
        return ofLevel && ofLevel->HasMatrixColumn();
    };
    return std::ranges::any_of(GetCatalogLayout()->Children<TPrintStkLstSection>(), usesMatrix);
}

// The merged parts of the families take the place of the rows, if there are families.
void TPrintDataObjectCatalog::LoadMatrix(const TAssemblyKey& assembly)
{
    m_matrix.emplace(GetDatabase(), assembly);
    // Without families the matrix stays, but empty, and the rows already read remain in use.
    if (m_matrix->GetFamilyCount() == 0)
        return;
    const QString place = "##PLACE";
    m_rows = m_matrix->Parts;
    // Marks each part with its place before sorting, because the amounts are stored apart from the
    // parts and have to follow them. If parts A, B, C are sorted to C, A, B, the order is 2, 0, 1.
    for (int i = 0; i < m_rows.Count(); ++i)
        m_rows.GetRecord(i).SetInt64(place, i);
    SortRecords(m_rows, GetCatalogLayout()->StuecklistenSort);
    QList<int> order;
    for (int i = 0; i < m_rows.Count(); ++i) {
        order += m_rows.GetRecord(i).GetValue(place).toInt();
        m_rows.GetRecord(i).DeleteField(place);
    }
    // GetAmount is asked by row index, so the rows, the parts and the amounts must all end up in
    // the same order.
    m_matrix->Parts = m_rows;
    m_matrix->Amounts.ArrangeRows(order);
}
