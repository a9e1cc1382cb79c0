// On which pages the assemblies and parts of a catalogue print stand.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "prints/catalogue/catalogue_data.h"

void TPrintDataObjectCatalog::RecordAssemblyPage(int assemblyIndex, int pageIndex, bool isInContents)
{
    // Ancestors are updated only when the table reports that it took the page. Since propagation
    // calls this method again, a page can travel up through several hidden levels.
    if (m_pages.Record(assemblyIndex, pageIndex, isInContents))
        PropagatePageToAncestors(assemblyIndex, pageIndex);
}

// A hidden assembly that is numbered by its sub-assemblies has the page of the first one.
void TPrintDataObjectCatalog::PropagatePageToAncestors(int assemblyIndex, int pageIndex)
{
    if (assemblyIndex >= m_printList.Count())
        return;
    const QList<TAssemblyKey> path = m_printList.GetItem(assemblyIndex).Path;
    for (auto assembly = path.rbegin(); assembly != path.rend(); ++assembly) {
        // Passes over assemblies that are shown, which get pages of their own, and hidden ones
        // that aren't numbered by their sub-assemblies.
        if (m_structure->IsAssemblyAllowed(*assembly, false) ||
            !m_structure->NumberingStartsAtSubAssemblies(*assembly))
            continue;
        const QList<int>& places = m_printList.PlacesOf(*assembly);
        // Needs the places in ascending order. For places 3, 9, 15 and assembly index 12 it finds
        // 15, and the one before it, 9, is the nearest place ahead of the sub-assembly. A place
        // that already has its final page keeps it.
        const auto behind = std::ranges::lower_bound(places, assemblyIndex);
        if (behind != places.begin() && !m_pages.HasFinalPage(*std::prev(behind)))
            RecordAssemblyPage(*std::prev(behind), pageIndex, true);
    }
}

QString TPrintDataObjectCatalog::GetAssemblyPageText(int assemblyIndex) const
{
    const int page = m_pages.FindPage(assemblyIndex);
    // A negative page means that none is known, and the text stays empty.
    return page < 0 ? QString() : GetPageNumberText(page);
}

QString TPrintDataObjectCatalog::GetAssemblyPageCountText(int assemblyIndex) const
{
    const int page = m_pages.FindPage(assemblyIndex);
    return page < 0 ? QString() : GetPageCountText(page);
}

QString TPrintDataObjectCatalog::GetAssemblyChapter(int assemblyIndex) const
{
    // Chapters are taken from the contents list, which may be sorted or repeated differently from
    // the print list, so the index has to be translated first.
    const int entry = FindContentsEntry(assemblyIndex);
    return entry < 0 ? QString() : m_contentsList.GetItem(entry).Chapter;
}

// Finds the same place in the structure, else the first place of the assembly.
int TPrintDataObjectCatalog::FindContentsEntry(int printIndex) const
{
    if (printIndex < 0 || printIndex >= m_printList.Count())
        return -1;
    const TPrintBaugruppenDaten& printed = m_printList.GetItem(printIndex);
    const QList<int>& places = m_contentsList.PlacesOf(printed.Id());
    // An assembly used in several places has a chapter for each. Only if the contents don't repeat
    // it there does its first place have to serve.
    const auto same = std::ranges::find_if(
        places, [&](int place) { return m_contentsList.GetItem(place).IsSamePlace(printed); });
    return same != places.end() ? *same : places.isEmpty() ? -1 : places.first();
}

QString TPrintDataObjectCatalog::GetChaptersText(int pageIndex) const
{
    // Pages behind the parts lists count as one further chapter: with 40 listed assemblies they
    // show 41. Until the end page is set it is -1, and the page is looked up as usual.
    if (m_endPage >= 0 && pageIndex > m_endPage)
        return QString::number(m_printList.Count() + 1);
    return GetAssemblyChapter(m_pages.FindAssemblyOfPage(pageIndex));
}

QString TPrintDataObjectCatalog::GetPlaceholderValue(const QString& name)
{
    return name == u"Chapters" ? GetChaptersText(GetCurrentPage())
                               : TPrintDataObjectBaseStkListen::GetPlaceholderValue(name);
}

void TPrintDataObjectCatalog::RecordKeywordEntry(const TArvRecord& record)
{
    m_regroupsKeywords = true;
    // The order of the three key fields matters, as CompleteKeywordEntries compares positions by
    // index.
    m_keywords.push_back({record.GetValues({KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR}),
                          GetCurrentPage(), record.GetValue(KATALOG::K_MATNR),
                          record.GetValue(KATALOG::K_MVER)});
    const QList<int>& places = m_printList.PlacesOf(TPrintStructure::SubAssemblyOf(record));
    // The row also gives its page to the places of its sub-assembly from the current index on.
    // With places 2, 7, 11 and index 7, those are 7 and 11.
    for (auto place = std::ranges::lower_bound(places, m_index); place != places.end(); ++place)
        RecordAssemblyPage(*place, GetCurrentPage(), false);
}

void TPrintDataObjectCatalog::CompleteKeywordEntries()
{
    const auto textOf = [](const TArvKey& position) {
        return position[0].value + u'\t' + position[1].value + u'\t' + position[2].value;
    };
    QSet<QString> known;
    // Starts with the entries that were printed, so that their page numbers aren't joined by a
    // second entry without a page.
    for (const TPrintKeyword& keyword : m_keywords)
        known += textOf(keyword.position);
    // Goes through the whole print list, including assemblies that the filter skips. An assembly
    // listed repeatedly is read again, but its positions are known by then and add nothing.
    for (int i = 0; i < m_printList.Count(); ++i) {
        const TAssemblyKey& assembly = m_printList.GetItem(i).Id();
        const TArvRecords rows = GetDatabase().ReadPartsList(assembly, false, UseDisplayFilter).rows;
        for (const TArvRecord& row : rows) {
            const TArvKey position = row.GetValues({KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR});
            if (known.contains(textOf(position)))
                continue;
            known += textOf(position);
            m_keywords.push_back(
                {position, -1, row.GetValue(KATALOG::K_MATNR), row.GetValue(KATALOG::K_MVER)});
        }
    }
    // The new entries stand at the end of the list, so the keywords have to be grouped again.
    Refresh();
}
