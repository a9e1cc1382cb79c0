/*
 * Finds the catalogue part that a typed or imported order line means, and merges the line's values
 * with those of the catalogue. TypedPartIn reads number and version from the line, and FindPart
 * tries them in widening steps: as typed, with the version split off the number, then without
 * filling zeros. Within these steps, FindNamedPart prefers orderable positions, then blocked ones,
 * then parts without a position, then another number that was meant. A blocked part is handed back
 * as a result, and it is FindTypedPart that turns it into an error.
 */
#include "orders/typed_parts.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/order_flags.h"
#include "database/part_history.h"
#include "foundation/system/errors.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "foundation/text/typed_part_numbers.h"
#include "orders/catalogue_news.h"
#include "orders/order_fields.h"
#include "search/parts_by_number.h"

#include <algorithm>

bool TTypedPart::SharesNumber() const
{
    // Versions of one number don't count as several parts. Without places the comparison doesn't
    // run, so front() is not reached on an empty list.
    return std::ranges::any_of(places, [&](const TPartHit& place) {
        return MaterialOfRow(place.row).number != MaterialOfRow(places.front().row).number;
    });
}

const QStringList& TypedNumberKeys()
{
    static const QStringList keys = {orderNumberKey, JoinTableField(MAT, MAT::M_MATNR), materialKey};
    return keys;
}

QString TypedNumberIn(const TOrderLine& line)
{
    // The order of the keys decides: the first field that isn't empty gives the number, even if a
    // later one holds another.
    for (const QString& key : TypedNumberKeys())
        if (const QString number = line.values.Get(key); !number.isEmpty())
            return number;
    return {};
}

static const QStringList& TypedVersionKeys()
{
    static const QStringList keys = {JoinTableField(MAT, MAT::M_VER), materialVersionKey};
    return keys;
}

TMaterialKey TypedPartIn(const TOrderLine& line)
{
    TMaterialKey part = {.number = TypedNumberIn(line)};
    // Number and version are looked up separately, so they may come from fields of different
    // tables.
    for (const QString& key : TypedVersionKeys())
        if (part.version.isEmpty())
            part.version = line.values.Get(key);
    return part;
}

// The catalogue's own number and version replace the typed ones.
static bool NamesPart(const QString& key)
{
    return TypedNumberKeys().contains(key) || TypedVersionKeys().contains(key);
}

static bool IsDescribed(const TOrderLine& line)
{
    // A field of the price table is enough. A part name counts unless it can be read as a
    // quantity, since a quantity may have slipped into that column.
    return std::ranges::any_of(line.values.Names(), [&](const QString& key) {
        return key.startsWith(PREISE + u'.') || (key == partNameKey && !ParseQuantity(line.values.Get(key)));
    });
}

QStringList FindBareNumbers(const TOrderList& order)
{
    QStringList numbers;
    for (const TOrderLine& line : order.lines)
        if (!line.IsFromCatalogue() && !IsDescribed(line))
            numbers += TypedNumberIn(line);
    // TypedNumberIn gives an empty text for a line without a number, and such lines are dropped
    // here.
    numbers.removeAll(QString());
    return numbers;
}

// The part, or its successor in its place
static bool IsOrdered(TArvDbs& dbs, const TMaterialKey& part, bool isOrderable)
{
    return FindOrderedParts(dbs, {{part, isOrderable}}).front();
}

// One that has been replaced, or can be ordered though no parts list has it, as many successors can. The
// display filter may hide the lists that have it: the office orders for other machines, too.
static std::optional<TTypedPart> FindPartWithoutPosition(TArvDbs& dbs, const TMaterialKey& named)
{
    const std::optional<TReplacedPart> replaced = FindReplacedPart(dbs, named.number);
    // A replacement that offers older parts is not taken, nor one whose version differs from the
    // typed one. In both cases the number itself is looked up as a part.
    const bool isReplaced =
        replaced && !replaced->offersOlderParts && HasVersion(replaced->material, named.version);
    const std::optional<TMaterialKey> part =
        isReplaced ? replaced->material : FindPartOfNumber(dbs, named.number, named.version);
    if (!part)
        return {};
    // There are no places here, so SharesNumber is false and the addition goes out with an empty
    // position.
    return TTypedPart{.addition = {.position = {}, .asksUser = false, .material = *part},
                      .blocked = IsOrdered(dbs, *part, IsOrderable(dbs, {}, *part)) ? TMaterialKey() : *part};
}

// Without a version, any will do.
static std::optional<TTypedPart> FindNamedPart(TArvDbs& dbs, const TOrderList& order,
                                               const TMaterialKey& named)
{
    std::vector<TPartHit> hits = FindPartByNumber(dbs, named.number);
    std::erase_if(hits,
                  [&](const TPartHit& hit) { return !HasVersion(MaterialOfRow(hit.row), named.version); });
    // The full list is kept beside the orderable one: if nothing can be ordered, it still tells
    // which part is blocked, instead of the number seeming unknown.
    std::vector<TPartHit> orderable = hits;
    std::erase_if(orderable, [&](const TPartHit& hit) {
        return !IsOrdered(dbs, MaterialOfRow(hit.row), IsPositionOrderable(dbs, hit.row));
    });
    const auto add = [&](const std::vector<TPartHit>& found) {
        return TBasketAddition{.position = ChoosePosition(order, found), .asksUser = false};
    };
    // With three hits of which one is blocked, places holds the other two, and the position is
    // chosen from these.
    if (!orderable.empty())
        return TTypedPart{.addition = add(orderable), .places = orderable};
    if (!hits.empty())
        return TTypedPart{.addition = add(hits), .blocked = MaterialOfRow(hits.front().row)};
    if (std::optional<TTypedPart> part = FindPartWithoutPosition(dbs, named))
        return part;
    // The last resort starts the whole search again with the other number, but keeps the version
    // that was named.
    const QString meant = FindNumberMeant(dbs, named.number);
    return meant.isEmpty() ? std::nullopt : FindNamedPart(dbs, order, {meant, named.version});
}

// The version may also stand behind the number.
static std::optional<TTypedPart> FindNumberedPart(TArvDbs& dbs, const TOrderList& order,
                                                  const TMaterialKey& typed)
{
    if (typed.number.isEmpty())
        return {};
    if (std::optional<TTypedPart> part = FindNamedPart(dbs, order, typed))
        return part;
    const TMaterialKey named = SplitVersion(typed.number);
    // If a version was typed in its own field as well, the one split off the number must agree
    // with it. Otherwise the two contradict each other and nothing is found.
    const bool isNamed = !named.number.isEmpty() && HasVersion(named, typed.version);
    return isNamed ? FindNamedPart(dbs, order, named) : std::nullopt;
}

static std::optional<TTypedPart> FindPart(TArvDbs& dbs, const TOrderList& order, const TMaterialKey& typed,
                                          bool mayHaveFillingZeros = true)
{
    // The number as typed goes through all steps first, so zeros that belong to a number win over
    // the shortened one.
    if (std::optional<TTypedPart> part = FindNumberedPart(dbs, order, typed); part || !mayHaveFillingZeros)
        return part;
    return FindNumberedPart(dbs, order, {WithoutFillingZeros(typed.number), typed.version});
}

std::optional<TTypedPart> FindTypedPart(TArvDbs& dbs, const QString& language, const TOrderList& order,
                                        const TOrderLine& typed)
{
    std::optional<TTypedPart> part = FindPart(dbs, order, TypedPartIn(typed));
    if (!part)
        return {};
    part->addition.quantity = typed.values.Get(quantityKey);
    // The check stands here and not in FindPart, because DescribeImportedNumbers and
    // IsNumberOfPart must go on with blocked parts.
    if (const TMaterialKey& blocked = part->blocked; !blocked.number.isEmpty())
        throw NqException(TranslateText("!!Im Katalog für Bestellungen gesperrt:") + u' ' + blocked.number +
                          u' ' + dbs.GetMaterialText(language, blocked));
    return part;
}

bool IsNumberOfPart(TArvDbs& dbs, const QString& typed, bool mayHaveFillingZeros)
{
    // A blocked part counts as well, as its number is known. The empty order means that no
    // position is preferred.
    return FindPartOfNumber(dbs, typed) || FindPart(dbs, {}, {.number = typed}, mayHaveFillingZeros);
}

void DescribeImportedNumbers(TArvDbs& dbs, const QString& language, TOrderList& order)
{
    const TKeepRows keep(dbs);
    for (TOrderLine& line : order.lines) {
        // Lines with an assembly have their position in the catalogue already, and described ones
        // are left as they came.
        if (!line.position.assembly.number.isEmpty() || IsDescribed(line))
            continue;
        const std::optional<TTypedPart> part = FindPart(dbs, order, TypedPartIn(line));
        // Where several parts share the number, the line stays as imported rather than getting the
        // description of the wrong one.
        if (!part || part->SharesNumber())
            continue;
        // The exchange puts the catalogue's line in place and hands back the old one, whose values
        // are then written over it. An imported quantity returns this way too, since FindPart sets
        // none in the addition.
        const TOrderValues imported =
            std::exchange(line, MakeOrderLine(dbs, language, part->addition)).values;
        for (const QString& key : imported.Names())
            if (!NamesPart(key))
                line.values.Set(key, imported.Get(key));
    }
}

TPositionKey ChoosePosition(const TOrderList& order, std::vector<TPartHit> hits, const TMaterialKey& part)
{
    // The hits are a copy, so the caller keeps its places while those of other parts and versions
    // are removed.
    std::erase_if(hits, [&](const TPartHit& hit) { return MaterialOfRow(hit.row) != part; });
    return ChoosePosition(order, hits);
}

TPositionKey ChoosePosition(const TOrderList& order, const std::vector<TPartHit>& hits)
{
    const auto listed = std::ranges::find_if(hits, [&](const TPartHit& hit) {
        return std::ranges::find(order.lines, hit.Position(), &TOrderLine::position) != order.lines.end();
    });
    // The test for empty hits comes first, as front() needs at least one.
    return hits.empty() ? TPositionKey() : (listed == hits.end() ? hits.front() : *listed).Position();
}

bool TakeTyped(const TArvConfig& config, const TOrderValues& typed, TOrderLine& line)
{
    const TStuecklistenFelder fields = ReadOrderFields(config);
    const QStringList keys = GetOrderFieldKeys(fields);
    bool isAllTaken = true;
    for (int i = 0; i < fields.Count(); ++i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        const QString value = typed.Get(keys[i]);
        const QString listed = line.values.Get(keys[i]);
        if (value.isEmpty() || keys[i] == quantityKey || NamesPart(keys[i]))
            continue;
        // What the catalogue has filled in a field that isn't editable stays. With "A" listed, a
        // typed "B" makes the result false, while a typed "A" doesn't. An empty field takes the
        // typed value even if it isn't editable.
        if (!field.isEditable && !listed.isEmpty()) {
            isAllTaken = isAllTaken && value == listed;
            continue;
        }
        line.values.Set(keys[i], value);
        if (field.GetTableName() == PREISE)
            TakePriceList(typed, line.values);
    }
    return isAllTaken;
}

void TakeRemarks(const TArvConfig& config, const TOrderLine& from, TOrderLine& to)
{
    // Values that the new part has already are kept, and its number and version are not touched.
    for (const QString& key : GetRemarkKeys(config))
        if (!NamesPart(key) && to.values.Get(key).isEmpty())
            to.values.Set(key, from.values.Get(key));
}
