// The successors or the predecessors of a part as a tree, and what is ordered of them.
#pragma once

#include "database/places.h"
#include "database/related_info_request.h"
#include "sql/record.h"

class TArvDbs;
struct TStuecklistenFeld;

struct THistoryItemData
{
    TMaterialKey material;
    std::optional<TArvRecord> historyRow = {};  // none for the part that is asked about
    std::optional<TArvRecord> materialRow = {};
    bool isOrderable = false;
    bool isRecursion = false;  // it stands above itself, and isn't followed again
    double perPiece = 1;       // how many take the place of one piece of the part that is asked about
    std::vector<THistoryItemData> next = {};
};

THistoryItemData ReadPartChains(TArvDbs& dbs, const TRelInfoPart& part, bool newer);

// It can be ordered, and nothing that has replaced it. That may be the part itself.
bool IsLatestSuccessor(const THistoryItemData& item);
QList<const THistoryItemData*> FindLatestSuccessors(const THistoryItemData& chains);
// None where the user has a choice among successors and the part itself
const THistoryItemData* FindOnlyOrderable(const THistoryItemData& chains);

// Whoever orders one of these predecessors can choose the part that is asked about.
bool IsOfferedForOlder(TArvDbs& dbs, const THistoryItemData& predecessors);

QString GetHistoryText(TArvDbs& dbs, const THistoryItemData& item, const TStuecklistenFeld& field,
                       const QString& language);
bool HavePrices(TArvDbs& dbs, const THistoryItemData& chains, const TStuecklistenFeld& field);  // any of them

TArvRecord MakeOrderPosition(const TRelInfoPart& part);
// As many as take the place of the part's quantity. A successor that stands in the same parts list takes its
// own position, any other that of the part.
TArvRecords CollectOrderParts(TArvDbs& dbs, const TRelInfoPart& part,
                              const QList<const THistoryItemData*>& chosen);
