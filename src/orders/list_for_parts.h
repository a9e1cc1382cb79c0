// Which order list new parts go into. The one that is shown takes them, unless it has gone out or was
// forgotten: they would go with all that is in it. Then the user is asked.
#pragma once

#include "foundation/system/user_prompts.h"
#include "orders/order_list.h"

#include <QMap>

class TArvConfig;
class TOrderStore;

enum class TListDoubt : quint8
{
    Forgotten,  // it is open, but has only parts of a time long ago
    GoneOut     // or perhaps, as far as is known here
};

// "Yes" is a new list, "no" the one that is shown, and "retry" the open one, if there is one.
struct TListQuestion
{
    QString aboutOpen = {};  // before its name
    TPromptButtons buttons;
    TPromptButton preset = PromptYes;
    QMap<TPromptButton, QString> captions;
};

// Whether its parts are ordered. Who orders by mail prints or exports a list only for himself; on another
// day, it may have been ordered from the paper.
bool CountsAsOrdered(const TArvConfig& config, const QList<TOrderList>& heads, const TOrderList& order);
// None when the list just takes the parts, or goes out.
std::optional<TListDoubt> FindDoubt(const TOrderStore& store, const TArvConfig& config,
                                    const QList<TOrderList>& heads, const TOrderList& shown);
// Since when it is open, and its remark, which may be out of date
QString DescribeForgotten(const TOrderList& order);
// The last one that the user is likely to go on with, beside the one that is shown
std::optional<TOrderList> FindOpenList(const TOrderStore& store, const TArvConfig& config,
                                       const QList<TOrderList>& heads, const TOrderList& shown);
TListQuestion QuestionAbout(const QList<TOrderList>& heads, const TOrderList& shown,
                            const std::optional<TOrderList>& open);
// With what it takes over from the one that is shown
TOrderList MakeListAfter(const TOrderList& shown, const QList<TOrderList>& heads, const TOrderStore& store);
// That orders the same once more, and hasn't gone out yet
TOrderList MakeListLike(const TOrderList& sent, const QList<TOrderList>& heads, const TOrderStore& store);
