/*
 * Finds out whether a position, its material or the assembly it opens has documents, and loads the
 * link rows of single items. FindLinkedDocument reads the links of all these items ahead and then
 * walks through the nodes of each, gathering documents in one shared list. The question about
 * notes is passed on to FindNotes.
 */
#include "database/document_links.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/position_notes.h"
#include "foundation/text/translation.h"

// A link may be a heading that opens a node with more links. It is enough to know of two documents.
static void CollectDocuments(TArvDbs& dbs, const TLinkedItem& item, const QString& language, bool useFilter,
                             QList<TDocumentKey>& documents)
{
    // The list is both the queue and the record of nodes seen. Nodes found below are appended and
    // visited later, each once, so links that lead back to a node can't make the loop endless.
    QList<TDocumentKey> nodes = {{language, topDocumentNode}};
    // The limit is checked between nodes, so one node may still add more than two. As the
    // documents of earlier items are in the same list, two of them end the search for later items
    // at once.
    for (qsizetype i = 0; i < nodes.size() && documents.size() < 2; ++i) {
        // A copy, because appending to nodes below may move its elements while the lambda still
        // needs the language.
        const TDocumentKey node = nodes[i];
        for (const TArvRecord& link : dbs.ReadDocumentLinks(node, item, useFilter)) {
            const auto named = [&](const QString& languageField, const QString& field,
                                   const QString& versionField) {
                // A link without a language of its own takes that of its node, so the wanted
                // language is handed down from the top.
                const QString own = link.GetValue(languageField);
                return TDocumentKey{own.isEmpty() ? node.language : own, link.GetValue(field),
                                    link.GetValue(versionField)};
            };
            const TDocumentKey document = named(DOKULINK::D_DSPRACH, DOKULINK::D_NR, DOKULINK::D_VER);
            if (!document.number.isEmpty() && !documents.contains(document))
                documents += document;
            const TDocumentKey below = named(DOKULINK::D_VSPRACH, DOKULINK::D_VKNOTEN, DOKULINK::D_VKNVER);
            if (!below.number.isEmpty() && !nodes.contains(below))
                nodes.append(below);
        }
    }
}

// Parts that are missing leave empty items, which are removed. A position with a material that
// opens no assembly gives two items: itself and the material.
QList<TLinkedItem> LinkedItemsOf(const TLinkedItem& position, const TAssemblyKey& subAssembly)
{
    QList<TLinkedItem> items = {position, {{}, position.material}, {subAssembly}};
    items.removeIf([](const TLinkedItem& item) { return item == TLinkedItem(); });
    return items;
}

bool FindLinkedDocument(TArvDbs& dbs, const TLinkedItem& position, const TAssemblyKey& subAssembly,
                        const QString& language, bool useFilter, QString* text)
{
    const QList<TLinkedItem> items = LinkedItemsOf(position, subAssembly);
    const TKeepRows keep(dbs);
    dbs.ReadDocumentLinksAhead(language, items);
    QList<TDocumentKey> documents;
    for (const TLinkedItem& item : items)
        CollectDocuments(dbs, item, language, useFilter, documents);
    if (text)
        *text = documents.size() > 1 ? TranslateText("!!Mehrere Dokumente vorhanden") : QString();
    return !documents.isEmpty();
}

void TDokuLinkKnotenList::LoadForAssembly(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    Load(dbs, {assembly});
}

void TDokuLinkKnotenList::LoadForMaterial(TArvDbs& dbs, const TMaterialKey& material)
{
    Load(dbs, {{}, material});
}

// Both halves are required, as an item with one of them empty means something else: without its
// material, a position would load the links of the assembly.
void TDokuLinkKnotenList::LoadForPosition(TArvDbs& dbs, const TLinkedItem& position)
{
    if (!position.assembly.IsEmpty() && !position.material.IsEmpty())
        Load(dbs, position);
}

void TDokuLinkKnotenList::Load(TArvDbs& dbs, const TLinkedItem& item)
{
    const std::optional<TArvKey> key = DocumentLinksKey(item, dbs.GetConfig().GetDataVersion());
    // Older data may have no key for the item. An empty item would still get one in newer data,
    // made of empty values, so it is ruled out here. The rows are added to those already in the
    // list.
    if (key && item != TLinkedItem())
        AppendCopies(dbs.ReadRecords(DOKULINK, *key));
}

bool HasNotesFor(TArvDbs& dbs, const TNotizParameter& subject) { return HasNotes(dbs, {subject}); }

bool HasNotes(TArvDbs& dbs, const TNotizParameterList& subjects) { return !FindNotes(dbs, subjects).empty(); }
