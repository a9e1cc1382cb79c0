/*
 * Compares an order with the lists in the store to find one that it repeats or revises. Candidates
 * are first narrowed down by their heads in MayBeSameList; their lines are then read and matched,
 * and the result is graded as a TLikeness. FindClosest picks one by that grade, so the order of
 * the enum's values matters. FindListHere returns this pick even if it is doubtful, while
 * FindOrderedVersion accepts surer ones that may have gone out, and otherwise looks through the
 * sendings for a list that the store no longer has.
 */
#include "orders/imported_lists.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/dates.h"
#include "orders/lists_elsewhere.h"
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
    // Without this condition, a list begun here, whose ImportedSubjectField is empty, would match
    // every import without a subject.
    const bool wasImported = !list.head.Get(ImportField()).isEmpty();
    return subject == list.head.Get(BEST_H::B_BETREFF) ||
           (wasImported && subject == list.head.Get(ImportedSubjectField()));
}

bool MayHaveSameSender(const TOrderList& imported, const TOrderList& list)
{
    const QString sender = DescribeAddress(imported.Address(TAddressKind::Sender));
    const QString senderHere = DescribeAddress(list.Address(TAddressKind::Sender));
    // A missing sender rules nothing out; only two different ones do.
    return sender.isEmpty() || senderHere.isEmpty() || sender == senderHere;
}

bool IsFromSameFile(const TOrderList& imported, const TOrderList& list)
{
    const QString file = imported.head.Get(ImportField());
    // Two lists without an import mark would otherwise count as being from one file.
    return !file.isEmpty() && file == list.head.Get(ImportField());
}

// Lists that were both begun here are different ones, even in the same second.
bool MayBeSameList(const TOrderList& imported, const TOrderList& list)
{
    if (IsFromSameFile(imported, list))
        return true;
    if (imported.head.Get(ImportField()).isEmpty() && list.head.Get(ImportField()).isEmpty())
        return false;
    // Where both times are known they decide alone, so a changed subject or sender doesn't hide a
    // corrected version.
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
            // A part that has moved to another position isn't shared, even if its number is the
            // same.
            return line.position == other.position && TypedNumberIn(line) == TypedNumberIn(other);
        });
        if (here != list.lines.end())
            shared.emplaceBack(line, *here);
    }
    return shared;
}

bool MayBeOrdered(const TArvConfig& config, const TOrderList& list)
{
    return IsOfOrder(list.head.Get(SentField())) || MayBeSentElsewhere(config, list);
}

// Either side may have added parts since. But a list may also have been emptied and filled again, and two
// people may need the same part on one day.
std::optional<TLikeness> Compare(const TOrderList& imported, const TOrderList& list, qsizetype shared)
{
    // The braces make minmax return values; given the two sizes as plain arguments, it would
    // return references to temporaries that are gone after this line.
    const auto [shorter, longer] = std::minmax({imported.lines.size(), list.lines.size()});
    const auto isMostOf = [&](qsizetype count) { return 2 * shared >= count; };
    const bool isSurelySameList = HaveTimesOfBeginning(imported, list);
    // With 3 shared lines in lists of 4 and 10, the result without times is none, as 6 < 10. With
    // times it is OtherVersion, as 6 >= 4; with only 1 shared it would be Doubtful.
    if (shared == 0 || (!isSurelySameList && !isMostOf(longer)))
        return std::nullopt;
    return isSurelySameList && isMostOf(shorter) ? TLikeness::OtherVersion : TLikeness::Doubtful;
}

bool IsSame(const TArvConfig& config, const TOrderList& imported, const TOrderList& list)
{
    return IsFromSameFile(imported, list) ||
           MarkOfOrderFile(WithExportedValues(config, list)) == imported.head.Get(ImportField());
}

QList<TListHere> FindLikeLists(const TOrderStore& store, const TArvConfig& config, const TOrderList& order)
{
    QList<TListHere> found;
    for (TOrderList list : store.ReadHeads()) {
        // An order that is stored already must not find itself. The heads suffice for this test,
        // so lines are read only for the lists that pass it.
        if (list.id == order.id || !MayBeSameList(order, list))
            continue;
        list.lines = store.ReadLines(list.id);
        const auto shared = FindSharedLines(order, list);
        const std::optional<TLikeness> likeness =
            IsSame(config, order, list) ? TLikeness::Same : Compare(order, list, shared.size());
        if (likeness)
            found += {list, *likeness, MayBeOrdered(config, list), shared};
    }
    return found;
}

// Of several versions, the one that has gone out counts: its parts are ordered already. An open one can still
// be deleted.
std::optional<TListHere> FindClosest(const QList<TListHere>& lists)
{
    const auto closest = std::ranges::max_element(lists, {}, [](const TListHere& here) {
        // Likeness outweighs having gone out, and the number of shared lines only settles ties
        // between the two.
        return std::tuple(here.likeness, here.mayBeOrdered, here.shared.size());
    });
    return closest == lists.end() ? std::nullopt : std::optional(*closest);
}

// Whoever has imported a correction may delete the list that went out.
std::optional<TOrderList> FindDeletedVersion(const TOrderStore& store, const TArvConfig& config,
                                             const TOrderList& order)
{
    const QList<TOrderList> sent = ReadSendings(config);
    const auto version = std::ranges::find_if(sent, [&](const TOrderList& list) {
        // No lines are compared here, so equal days and subjects would be too weak a proof, and
        // times are required. The store is asked last, only about lists that match.
        return HaveTimesOfBeginning(order, list) && MayBeSameList(order, list) && !store.Read(list.id);
    });
    return version == sent.end() ? std::nullopt : std::optional(*version);
}

}  // namespace

std::optional<TListHere> FindListHere(const TOrderStore& store, const TArvConfig& config,
                                      const TOrderList& imported)
{
    return FindClosest(FindLikeLists(store, config, imported));
}

std::optional<TOrderList> FindOrderedVersion(const TOrderStore& store, const TArvConfig& config,
                                             const TOrderList& order)
{
    QList<TListHere> lists = FindLikeLists(store, config, order);
    // This has to come before the choice: an unsent list graded Same would outrank a sent
    // OtherVersion, and a doubtful one would keep the deleted versions from being searched.
    lists.removeIf(
        [](const TListHere& here) { return here.likeness == TLikeness::Doubtful || !here.mayBeOrdered; });
    const std::optional<TListHere> closest = FindClosest(lists);
    return closest ? closest->list : FindDeletedVersion(store, config, order);
}
