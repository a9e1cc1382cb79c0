#include "orders/imported_lists.h"

#include "configuration/built_in_tables.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
#include "orders/order_store.h"
#include "orders/typed_parts.h"

// Two machines may need the same parts on one day: then only the subjects tell their lists apart. The one
// here may have got another since it was imported.
static bool HasSameOrigin(const TOrderList& imported, const TOrderList& list)
{
    const QString subject = imported.head.Get(BEST_H::B_BETREFF);
    const bool wasImported = !list.head.Get(ImportField()).isEmpty();
    return imported.BegunOn() == list.BegunOn() &&  // the file has no time
           (subject == list.head.Get(BEST_H::B_BETREFF) ||
            (wasImported && subject == list.head.Get(ImportedSubjectField())));
}

static qsizetype CountListed(const QList<TOrderLine>& imported, const QList<TOrderLine>& lines)
{
    return std::ranges::count_if(imported, [&](const TOrderLine& line) {
        return std::ranges::any_of(lines, [&](const TOrderLine& other) {
            return line.position == other.position && TypedNumberIn(line) == TypedNumberIn(other);
        });
    });
}

std::optional<TListHere> FindListHere(const TOrderStore& store, const TArvConfig& config,
                                      const TOrderList& imported)
{
    const QString file = imported.head.Get(ImportField());
    const QList<TOrderList> lists = store.ReadHeads();
    for (const TOrderList& list : lists)
        if (list.head.Get(ImportField()) == file)
            return TListHere{list, true};
    std::optional<TListHere> found;
    qsizetype mostListed = 0;
    for (TOrderList list : lists) {
        if (!HasSameOrigin(imported, list))
            continue;
        list.lines = store.ReadLines(list.id);
        if (MarkOfOrderFile(WithExportedValues(config, list)) == file)
            return TListHere{list, true};
        const qsizetype listed = CountListed(imported.lines, list.lines);
        if (listed > mostListed && listed >= imported.lines.size() / 2) {  // else it is another order
            mostListed = listed;
            found = {list, false};
        }
    }
    return found;
}
