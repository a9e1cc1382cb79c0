#include "orders/imported_lists.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/dates.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
#include "orders/order_store.h"
#include "orders/typed_parts.h"

namespace {

// Files of earlier and of other programs tell only the day on which a list was begun.
bool HaveTimesOfBeginning(const TOrderList& imported, const TOrderList& list)
{
    return DateTimeFromCompactIso(imported.head.Get(BEST_H::B_BDATUM)).isValid() &&
           DateTimeFromCompactIso(list.head.Get(BEST_H::B_BDATUM)).isValid();
}

// The list here may have got another subject since it was imported.
bool HasSameSubject(const TOrderList& imported, const TOrderList& list)
{
    const QString subject = imported.head.Get(BEST_H::B_BETREFF);
    const bool wasImported = !list.head.Get(ImportField()).isEmpty();
    return subject == list.head.Get(BEST_H::B_BETREFF) ||
           (wasImported && subject == list.head.Get(ImportedSubjectField()));
}

bool MayHaveSameSender(const TOrderList& imported, const TOrderList& list)
{
    const QString sender = DescribeAddress(imported.Address(TAddressKind::Sender));
    const QString senderHere = DescribeAddress(list.Address(TAddressKind::Sender));
    return sender.isEmpty() || senderHere.isEmpty() || sender == senderHere;
}

bool MayBeSameList(const TOrderList& imported, const TOrderList& list)
{
    if (HaveTimesOfBeginning(imported, list))
        return imported.head.Get(BEST_H::B_BDATUM) == list.head.Get(BEST_H::B_BDATUM);
    return imported.BegunOn() == list.BegunOn() && HasSameSubject(imported, list) &&
           MayHaveSameSender(imported, list);
}

QList<std::pair<TOrderLine, TOrderLine>> FindSharedLines(const TOrderList& imported, const TOrderList& list)
{
    QList<std::pair<TOrderLine, TOrderLine>> shared;
    for (const TOrderLine& line : imported.lines) {
        const auto here = std::ranges::find_if(list.lines, [&](const TOrderLine& other) {
            return line.position == other.position && TypedNumberIn(line) == TypedNumberIn(other);
        });
        if (here != list.lines.end())
            shared.emplaceBack(line, *here);
    }
    return shared;
}

// Either side may have added parts since. But a list may also have been emptied and filled again, and two
// people may need the same part on one day.
std::optional<TListHere> Compare(const TOrderList& imported, const TOrderList& list)
{
    const auto shared = FindSharedLines(imported, list);
    const auto [shorter, longer] = std::minmax({imported.lines.size(), list.lines.size()});
    const auto isMostOf = [&](qsizetype count) { return 2 * shared.size() >= count; };
    const bool isSurelySameList = HaveTimesOfBeginning(imported, list);
    if (shared.isEmpty() || (!isSurelySameList && !isMostOf(longer)))
        return std::nullopt;
    const bool isVersion = isSurelySameList && isMostOf(shorter);
    return TListHere{list, isVersion ? TLikeness::OtherVersion : TLikeness::Doubtful, shared};
}

}  // namespace

std::optional<TListHere> FindListHere(const TOrderStore& store, const TArvConfig& config,
                                      const TOrderList& imported)
{
    const QString file = imported.head.Get(ImportField());
    const QList<TOrderList> lists = store.ReadHeads();
    for (const TOrderList& list : lists)
        if (list.head.Get(ImportField()) == file)
            return TListHere{list, TLikeness::Same};
    const auto rankOf = [](const TListHere& here) { return std::pair(here.likeness, here.shared.size()); };
    std::optional<TListHere> found;
    for (TOrderList list : lists) {
        if (!MayBeSameList(imported, list))
            continue;
        list.lines = store.ReadLines(list.id);
        if (MarkOfOrderFile(WithExportedValues(config, list)) == file)
            return TListHere{list, TLikeness::Same};
        if (const auto like = Compare(imported, list); like && (!found || rankOf(*found) < rankOf(*like)))
            found = like;
    }
    return found;
}
