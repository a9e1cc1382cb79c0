/*
 * Settles which versions of a typed part go into the order. VersionsOf reduces the part's places
 * to one position per version. With fewer than two, or where asking is not wanted, the addition is
 * taken as it is and the other versions are named in a text; otherwise a dialog lets the user
 * pick.
 */
#include "orders/version_choice.h"

#include "catalogue/catalogue_keys.h"
#include "catalogue/order_position_dialog.h"
#include "configuration/config.h"
#include "database/katalog_rows.h"
#include "foundation/text/translation.h"

#include <algorithm>

// The first position of each version
static TArvRecords VersionsOf(const TTypedPart& part)
{
    TArvRecords versions;
    for (const TPartHit& place : part.places)
        if (std::ranges::find(versions, MaterialOfRow(place.row), MaterialOfRow) == versions.end())
            versions.Add(place.row);
    return versions;
}

static QString DescribeOtherVersions(const TTypedPart& part)
{
    // FindNamedPart chooses the position from these same places, so it is found among them.
    // Without places the loop below doesn't run, and ordered is not dereferenced.
    const auto ordered = std::ranges::find(part.places, part.addition.position, &TPartHit::Position);
    QStringList others;
    for (const TArvRecord& position : VersionsOf(part))
        if (const TMaterialKey version = MaterialOfRow(position); version != MaterialOfRow(ordered->row))
            others += (version.number + u' ' + version.version).trimmed();
    return others.isEmpty() ? QString() : TranslateText("!!Andere Versionen:") + u' ' + others.join(", ");
}

std::optional<TChosenParts> ChooseVersions(TArvForm& owner, const TOrderList& order, const TTypedPart& part,
                                           bool mayAsk)
{
    const TArvRecords versions = VersionsOf(part);
    if (versions.Count() < 2 || !mayAsk || !owner.GetConfig().Read(keys::AskForOrderPosition))
        return TChosenParts{{part.addition}, DescribeOtherVersions(part)};
    const std::optional<TArvRecords> picked = ShowOrderPositionDialog(owner, versions);
    if (!picked)
        return {};
    TChosenParts chosen;
    for (const TArvRecord& position : *picked) {
        // Picked versions get a copy of the addition, with its quantity, and then a position of
        // their own.
        chosen.parts += part.addition;
        chosen.parts.last().position = ChoosePosition(order, part.places, MaterialOfRow(position));
    }
    return chosen;
}
