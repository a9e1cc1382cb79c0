// TStoredOrder: a basket as the database has it. It tells what another viewer has changed, and what may
// change.
#pragma once

#include "orders/addresses.h"
#include "sql/record.h"

class TArvDbs;

inline const QString detailSeparator = "\t";

struct TStoredItem
{
    TArvRecord row;
    QString details;
};

struct TStoredOrder
{
    TArvRecord row;
    QString details;
    QString charges;
    std::array<TArvBestAdress, 4> addresses;  // by TAddressKind
    std::vector<TStoredItem> items;
};

QStringList
PositionOf(const TArvRecord& item);  // what the item is: its place in the catalogue, and its material

std::vector<TStoredItem> ReadStoredItems(TArvDbs& dbs, const QString& orderId);  // by their numbers
// Writes what differs from the old items, and deletes those that are no longer there.
void WriteItems(TArvDbs& dbs, const QString& orderId, const std::vector<TStoredItem>& items,
                const std::vector<TStoredItem>& old);

std::optional<TStoredOrder> ReadStoredOrder(TArvDbs& dbs, const QString& id);
// What its row has besides, as far as it differs: for TArvDbsNat::UpdateRecordWithBlobs.
TArvRecord ChangedBlobs(const TStoredOrder& order, const TStoredOrder& old);

bool HasSameContent(const TStoredOrder& a, const TStoredOrder& b);        // whenever each was made
bool IsUnchanged(const TStoredOrder& known, const TStoredOrder& stored);  // since it was read or written
bool IsClosing(const TStoredOrder& changed, const TStoredOrder& stored);  // the quote or the order
// These two throw an NqException: when both have changed the same since it was loaded, or one closes what he
// hasn't seen; and when something closed would change. The first gives what is to be stored, and nothing when
// nobody else has changed anything.
std::optional<TStoredOrder> MergeOrders(const TStoredOrder& mine, const TStoredOrder& loaded,
                                        const TStoredOrder& stored);
void RefuseClosedChanges(const TStoredOrder& changed, const TStoredOrder& stored);
