#include "orders/list_for_parts.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"

#include <ranges>

namespace {

QDate FirstRecentDay() { return QDate::currentDate().addDays(-28); }

// The ids of those that were begun or changed lately
QStringList FindRecentLists(const TOrderStore& store, const QList<TOrderList>& heads)
{
    QStringList ids = store.ReadIdsChangedSince(FirstRecentDay().startOfDay());
    for (const TOrderList& order : heads)
        if (order.BegunOn() >= FirstRecentDay())
            ids += order.id;
    return ids;
}

QString WithDate(const QString& text, const QDate& date)
{
    return WideFormat(TranslateText(text), {TextOfDate(date)});
}

}  // namespace

// Whoever orders from the parts list may have looked something up in an old list since, and doesn't see it.
std::optional<TListDoubt> FindDoubt(const TOrderStore& store, const TArvConfig& config,
                                    const QList<TOrderList>& heads, const TOrderList& shown, bool isSeen)
{
    if (MayBeSentElsewhere(config, shown))
        return TListDoubt::MaybeSentElsewhere;
    if (shown.SentOn().isValid())
        return shown.IsMailUncertain() ? TListDoubt::HandedOver : TListDoubt::GoneOut;
    const bool isOld = shown.BegunOn().isValid() && shown.BegunOn() < FirstRecentDay();
    const bool isForgotten =
        !isSeen && !shown.lines.isEmpty() && isOld && !FindRecentLists(store, heads).contains(shown.id);
    return isForgotten ? std::optional(TListDoubt::Forgotten) : std::nullopt;
}

// The one that was begun last. An imported list has the highest number, however old it is; of two of one day,
// the user's own comes first.
std::optional<TOrderList> FindOpenList(const TOrderStore& store, const TArvConfig& config,
                                       const QList<TOrderList>& heads, const TOrderList& shown)
{
    const auto isOpen = [&, recent = FindRecentLists(store, heads)](const TOrderList& order) {
        return order.id != shown.id && recent.contains(order.id) && !order.IsInquiry() &&
               !order.SentOn().isValid() && !MayBeSentElsewhere(config, order);
    };
    auto open = heads | std::views::reverse | std::views::filter(isOpen);
    const auto last = std::ranges::max_element(open, {}, [](const TOrderList& order) {
        const bool isImported = !order.head.Get(ImportField()).isEmpty();
        return std::pair(order.BegunOn(), !isImported);
    });
    return last == open.end() ? std::nullopt : std::optional(*last);
}

TListQuestion QuestionAbout(TListDoubt doubt, const TOrderList& shown, const std::optional<TOrderList>& open)
{
    TListQuestion question;
    QString shownList = "!!In diese";
    switch (doubt) {
    case TListDoubt::Forgotten:
        question.aboutShown =
            WithDate("!!Diese Bestellliste haben Sie schon am %s begonnen.", shown.BegunOn());
        question.preset = PromptNo;
        break;
    case TListDoubt::MaybeSentElsewhere:
        question.aboutShown = TranslateText(maybeSentElsewhere);
        break;
    case TListDoubt::HandedOver:
        question.aboutShown =
            WithDate(open ? QString("!!Zum Senden übergeben am %s")
                          : "!!Diese Bestellliste wurde am %s zum Senden übergeben. Wenn sie nicht gesendet "
                            "wurde, wählen Sie \"Nein\".",
                     shown.SentOn());
        shownList = "!!In die gesendete";
        break;
    case TListDoubt::GoneOut:
        question.aboutShown =
            WithDate("!!Diese Bestellliste wurde am %s gesendet, gedruckt oder exportiert.", shown.SentOn());
        shownList = "!!In die gesendete";
        break;
    }
    question.buttons = PromptYes | PromptNo | PromptCancel;
    if (!open) {
        question.aboutOther = TranslateText("!!Eine neue beginnen?");
        return question;
    }

    const bool isOfToday = open->BegunOn() == QDate::currentDate();
    question.aboutOther =
        isOfToday ? TranslateText("!!Heute haben Sie schon eine andere begonnen:")
                  : WithDate("!!Am %s haben Sie eine andere begonnen, die noch offen ist:", open->BegunOn());
    question.buttons |= PromptRetry;
    question.captions = {
        {PromptYes, isOfToday ? QString("!!In die heutige") : WithDate("!!In die vom %s", open->BegunOn())},
        {PromptRetry, "!!Neue Bestellliste"},
        {PromptNo, shownList}};
    const QString subject = open->head.Get(BEST_H::B_BETREFF);
    const bool isForOther = !subject.isEmpty() && subject != shown.head.Get(BEST_H::B_BETREFF);
    if (isForOther && question.preset == PromptYes)
        question.preset = PromptRetry;
    return question;
}
