/*
 * Turns rows of KATALOG into additions to the basket, and words the messages about parts that
 * didn't get there. Picks from a list pass through PickedParts, which remembers what the user saw,
 * and FollowPickedParts then uses that to find each part's present position.
 */
#include "frame/pages.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/moved_positions.h"
#include "foundation/containers/string_lists.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "sql/many_keys.h"

QList<TBasketAddition> AdditionsOf(const TArvRecords& positions, bool resolvesHistory)
{
    QList<TBasketAddition> parts;
    for (const TArvRecord& position : positions)
        parts += {.position = PositionOfRow(position),
                  .resolvesHistory = resolvesHistory,
                  .quantity = position.GetValue(KATALOG::K_MENGE),
                  .material = MaterialOfRow(position)};
    return parts;
}

QList<TBasketAddition> PickedParts(const TArvRecords& positions)
{
    QList<TBasketAddition> parts = AdditionsOf(positions, true);
    for (TBasketAddition& part : parts) {
        // The material moves to shown and leaves an empty one, which stands for that of the
        // position. The cleared quantity likewise stands for that of the parts list.
        part.shown = std::exchange(part.material, {});
        part.quantity.clear();
    }
    return parts;
}

bool FollowPickedParts(TArvDbs& dbs, QList<TBasketAddition>& parts)
{
    const TKeepRows keep(dbs);
    std::vector<TArvKey> keys;
    for (const TBasketAddition& part : std::as_const(parts))
        keys.push_back(PositionKey(part.position));
    // All keys are handed over in one call, before the loop looks for the positions one by one.
    ReadAhead(dbs, KATALOG, keys);
    for (TBasketAddition& part : parts) {
        const auto now = FindPositionNow(dbs, part.position, part.shown);
        // The parts before this one have their new positions already, so after false the list is
        // partly changed.
        if (!now)
            return false;
        part.position = *now;
    }
    return true;
}

void TellNotOrderable(const QStringList& parts)
{
    if (!parts.isEmpty())
        ShowInfoMessage(TranslateText("!!Im Katalog für Bestellungen gesperrt:") + "\r\n\r\n" +
                        FirstLines(parts));
}

QStringList NumbersOf(const QList<TBasketAddition>& parts)
{
    QStringList numbers;
    // Parts from PickedParts have no material, so their number comes from what was shown.
    for (const TBasketAddition& part : parts)
        numbers += part.material.number.isEmpty() ? part.shown.number : part.material.number;
    numbers.removeAll(QString());  // plug-ins may name the position alone
    return numbers;
}

void FailToAdd(const QStringList& parts, const TConnectionCut& reason)
{
    // Without names there is nothing to add, and the error goes on as it came.
    if (parts.isEmpty())
        throw TConnectionCut(reason);
    // The line breaks between the parts become commas, so that the names share one line and the
    // reason follows on the next.
    throw TConnectionCut(TranslateText("!!Nicht hinzugefügt:") + u' ' +
                         FirstLines(parts).replace("\r\n", ", ") + u'\n' + TranslateText(reason.Text()));
}
