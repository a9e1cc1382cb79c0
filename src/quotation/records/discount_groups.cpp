/*
 * Finds the group that a typed text means, and carries new group names into customers and baskets.
 * Both passes of RenameDiscountGroups share one transaction, committed after the second. Each
 * record gets its new name by one lookup of its old one, so with A to B and B to A no record is
 * renamed twice.
 */
#include "quotation/records/discount_groups.h"

#include "database/catalogue_database.h"
#include "foundation/text/encodings.h"
#include "quotation/records/order.h"
#include "quotation/records/stored_order.h"

#include <algorithm>

QString FindDiscountGroup(const QStringList& groups, const QString& typed)
{
    // An exact match comes first: where "Gold" and "gold" both exist, "gold" must not end up as
    // the other one.
    if (groups.contains(typed))
        return typed;
    const auto isTyped = [name = typed.trimmed()](const QString& group) {
        return group.compare(name, Qt::CaseInsensitive) == 0;
    };
    const auto found = std::ranges::find_if(groups, isTyped);
    return found == groups.end() ? QString() : *found;
}

static void RenameInCustomers(TArvDbs& quotation, const QStringList& groups,
                              const QHash<QString, QString>& newNames)
{
    for (const TArvRecord& user : quotation.ReadAllRecords(USERTAB)) {
        // The map is searched by exact text, so the customer's text is first turned into the
        // group's own spelling.
        const auto name = newNames.find(FindDiscountGroup(groups, user.GetValue(USERTAB::U_DISGROUP)));
        if (name == newNames.end())
            continue;
        TArvRecord change;
        change.SetValue(USERTAB::U_DISGROUP, *name);
        quotation.UpdateRecord(USERTAB, user.GetValues({USERTAB::U_ID}), change);
    }
}

static void RenameInQuotes(TArvDbs& quotation, const QHash<QString, QString>& newNames)
{
    const auto allDetails = quotation.ReadBlobs(ORDERTAB, {}, ORDERTAB::O_ID, ORDERTAB::O_DETAILS);
    for (const TArvRecord& order : quotation.ReadAllRecords(ORDERTAB)) {
        TMapStrToStr details;
        details.FromText(detailSeparator, Utf16ToWide(allDetails.value(order.GetValue(ORDERTAB::O_ID))));
        const QString group = details.GetValueDefault(order_details::DiscountGroup, {});
        // A closed quote may have been renamed before. Its latest name counts, so A to B and later
        // B to C ends at C.
        const auto name = newNames.find(details.GetValueDefault(order_details::NewDiscountGroup, group));
        if (name == newNames.end())
            continue;
        // A closed quote keeps the group it was made with. The new name lies beside it, and
        // TOrder::CreateCopy makes it the group of the copy.
        const bool isClosed = !order.GetValue(ORDERTAB::O_QFTIME).isEmpty();
        details.SetValue(isClosed ? order_details::NewDiscountGroup : order_details::DiscountGroup, *name);
        TArvRecord change;
        change.SetValue(ORDERTAB::O_DETAILS,
                        QString::fromLatin1(WideToUtf16(details.ToText(detailSeparator))));
        quotation.UpdateRecordWithBlobs(ORDERTAB, order.GetValues({ORDERTAB::O_ID}), change);
    }
}

void RenameDiscountGroups(TArvDbs& quotation, const QStringList& groups,
                          const QHash<QString, QString>& newNames)
{
    TArvTransaction transaction(quotation, {USERTAB, ORDERTAB});
    RenameInCustomers(quotation, groups, newNames);
    RenameInQuotes(quotation, newNames);
    transaction.Commit();
}
