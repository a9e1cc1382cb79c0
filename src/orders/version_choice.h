// Which version of a typed part is ordered, where the parts lists have several and the user has named none.
#pragma once

#include "orders/typed_parts.h"

class TArvForm;

struct TChosenParts
{
    QList<TBasketAddition> parts = {};
    QString otherVersions = {};  // for the status line, where the user wasn't asked
};

// Asks as the basket of a parts list does. None when the user cancels. Without a question, it is the version
// that the order list has already, or the first.
std::optional<TChosenParts> ChooseVersions(TArvForm& owner, const TOrderList& order, const TTypedPart& part,
                                           bool mayAsk);
