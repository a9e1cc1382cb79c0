/*
 * Keeps an assembly together as one node: its header, its parts list and its sheets. Load reads
 * the header and the caption at once, but only tells the parts list its key, so that its rows are
 * read at first use. When number or version changes in the header, a callback passes the new value
 * to the parts list and the sheets, which keeps the three under one key. Child nodes are made from
 * the positions that stand for assemblies.
 */
#include "database/records/catalogue_node.h"

#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "foundation/text/translation.h"

#include <algorithm>

void TStueckliste::Init(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    TAssemblyList::Init(dbs, assembly);
    SetManualNumbering(!dbs.GetConfig().Read(keys::SeqNrAutomatic));
}

void TStueckliste::AssignFrom(const TStueckliste& other)
{
    TAssemblyList::AssignFrom(other);
    m_isNumberedManually = other.m_isNumberedManually;
}

TArvRecords TStueckliste::ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly) const
{
    TArvRecords rows = dbs.ReadRecords(KATALOG, PartsListKey(assembly));
    rows.SortByKinds({{KATALOG::K_LFDNR, TSortKind::Natural}});
    // The header row has the same owner as the positions and is read with them. It is no position,
    // so it is taken out; a list without a header stays whole.
    const auto header = std::ranges::find_if(rows, &IsAssemblyHeaderRow);
    if (header != rows.end())
        rows.Delete(int(header - rows.begin()));
    return rows;
}

TKatalogKnoten::TKatalogKnoten()
{
    // The callback holds the address of this node, so it must not be handed to the header of
    // another one.
    m_header.SetOnKeyChange([this](TArvDatenSatz&, const QString&, const QString& newValue,
                                   const QString& oldValue, const QString& field) {
        // Passing on an equal value would read the whole parts list and mark it as modified for
        // nothing.
        if (newValue != oldValue)
            OnNodeKeyChanged(field, newValue);
    });
}

void TKatalogKnoten::OnNodeKeyChanged(const QString& field, const QString& value)
{
    if (field == KATALOG::K_VARI) {
        m_partsList.SetAssemblyNumber(value);
        m_sheets.SetAssemblyNumber(value);
    } else if (field == KATALOG::K_VER) {
        m_partsList.SetAssemblyVersion(value);
        m_sheets.SetAssemblyVersion(value);
    }
}

void TKatalogKnoten::Clear()
{
    m_dbs = nullptr;
    m_caption.clear();
    m_header.Clear();
    m_partsList.Clear();
    m_sheets.Clear();
}

void TKatalogKnoten::InitEmpty(TArvDbs& dbs)
{
    Clear();
    m_header.InitEmpty(dbs);
    m_dbs = &dbs;
    m_language = dbs.GetConfig().GetDatabaseLanguage();
}

void TKatalogKnoten::Load(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language)
{
    const QString wanted = language;  // it may be our own
    InitEmpty(dbs);
    m_header.LoadByKeys(dbs, {assembly.number, assembly.version});
    // Asks the header, so it must already be loaded.
    if (IsWholeCatalogue()) {
        m_caption = TranslateText(wholeCatalogueCaption);
    } else {
        if (!wanted.isEmpty())
            m_language = wanted;
        m_caption = dbs.GetNodeCaption(assembly, m_language);
    }
    m_partsList.Init(dbs, assembly);
    m_sheets.Init(dbs, assembly);
}

void TKatalogKnoten::AssignFrom(const TKatalogKnoten& other)
{
    m_dbs = other.m_dbs;
    m_language = other.m_language;
    m_caption = other.m_caption;
    m_header.AssignNodeData(other.m_header);
    m_partsList.AssignFrom(other.m_partsList);
    m_sheets.AssignFrom(other.m_sheets);
}

// Looks only at entries in memory and starts no reading. A parts list that was not read yet counts
// as complete.
bool TKatalogKnoten::IsComplete() const
{
    return m_header.IsValidHeader() && m_sheets.IsComplete() &&
           std::ranges::all_of(m_partsList.ItemsReadSoFar(), &TStueckListenEntry::HasKeyNames);
}

void TKatalogKnoten::LoadChildren(TKatalogKnotenList& children, bool eachOnce)
{
    TKatalogKnotenList found;  // the given list may own this node
    for (int i = 0; i < m_partsList.Count(); ++i) {
        const TStueckListenEntry& entry = m_partsList.GetEntry(i);
        const TAssemblyKey child = {entry.GetChildNumber(), entry.GetChildVersion()};
        // With eachOnce, an assembly at positions 3 and 7 gives one node, at the place of the
        // first; otherwise it gives two.
        if (entry.IsAssembly() && !(eachOnce && found.IndexOfAssembly(child) >= 0))
            found.AddNew().Load(*m_dbs, child);
    }
    // Must stay the last step: if the list owns this node, the node is destroyed here and its
    // members are gone.
    children = std::move(found);
}

int TKatalogKnotenList::IndexOfAssembly(const TAssemblyKey& assembly) const
{
    for (int i = 0; i < Count(); ++i)
        if (GetNode(i).GetAssembly() == assembly)
            return i;
    return -1;
}

int TKatalogKnotenList::IndexOfNode(const TKatalogKnoten& node) const
{
    return IndexOfAssembly(node.GetAssembly());
}

// Gives -1 for an assembly that is already in the list. The node is then destroyed, so the caller
// must not go on using a pointer to it.
int TKatalogKnotenList::AddUnique(std::unique_ptr<TKatalogKnoten> node)
{
    return IndexOfNode(*node) < 0 ? Add(std::move(node)) : -1;
}

void TKatalogKnotenList::AssignNodes(const TKatalogKnotenList& other)
{
    // The copies are complete before the old nodes go, so the other list may even be this one.
    TKatalogKnotenList copies;
    copies.AssignFrom(other);
    *this = std::move(copies);
}
