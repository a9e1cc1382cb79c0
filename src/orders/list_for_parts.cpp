/*
 * Decides whether the shown order list can take new parts without a question, and prepares the
 * question and the other lists that could take them. FindDoubt judges the shown list, FindOpenList
 * looks for a second candidate among the heads, and QuestionAbout turns that candidate into
 * buttons and captions. The heads have to include the other lists too, since subject numbers and
 * the habit of ordering by mail are judged from them. The results are plain values: neither the
 * new lists nor the user's answer are stored here.
 */
#include "orders/list_for_parts.h"

#include "configuration/built_in_tables.h"
#include "dialogs/email_settings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "orders/list_names.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"

#include <ranges>

namespace {

// This day itself is still recent: on 29 March it is 1 March, so a list begun on 1 March isn't old
// yet.
QDate FirstRecentDay() { return QDate::currentDate().addDays(-28); }

// The ids of those that were begun or changed lately, or went out
QStringList FindRecentLists(const TOrderStore& store, const QList<TOrderList>& heads)
{
    // An id can be in the result twice, which is harmless as long as callers only ask whether it
    // contains one.
    QStringList ids = store.ReadIdsChangedSince(FirstRecentDay().startOfDay());
    // An invalid date is less than any valid one, so a list that never went out counts by the day
    // it was begun.
    for (const TOrderList& order : heads)
        if (std::max(order.BegunOn(), order.SentOn()) >= FirstRecentDay())
            ids += order.id;
    return ids;
}

// The text needs a %s. It is translated first, while it is still the fixed text without a date.
QString WithDate(const QString& text, const QDate& date)
{
    return WideFormat(TranslateText(text), {TextOfDate(date)});
}

// By its subject, or by its delivery address: the part would go there. A list without a subject takes all
// parts of the day.
bool IsForAnother(const TOrderList& open, const TOrderList& shown, const QList<TOrderList>& heads)
{
    // Without their numbers, "Pump (2)" and the "Pump" of the same day are the same subject. A
    // different delivery address is enough by itself, even where the subject is empty.
    const QString subject = SubjectWithoutNumber(open, heads);
    return (!subject.isEmpty() && subject != SubjectWithoutNumber(shown, heads)) ||
           open.Address(TAddressKind::Delivery) != shown.Address(TAddressKind::Delivery);
}

bool OrdersByMail(const TArvConfig& config, const QList<TOrderList>& heads)
{
    // One mailed list among the heads is enough, even when no settings for mail are stored.
    return TEmailSettings::AreStored(config) || std::ranges::any_of(heads, &TOrderList::WasMailed);
}

}  // namespace

bool CountsAsOrdered(const TArvConfig& config, const QList<TOrderList>& heads, const TOrderList& order)
{
    return order.SentOn().isValid() && !(order.WasOnlyPrintedToday() && OrdersByMail(config, heads));
}

std::optional<TListDoubt> FindDoubt(const TOrderStore& store, const TArvConfig& config,
                                    const QList<TOrderList>& heads, const TOrderList& shown)
{
    // This comes before the question of age, so an old list that has gone out is reported as gone
    // out and not as forgotten.
    if (CountsAsOrdered(config, heads, shown) || MayBeSentElsewhere(config, shown))
        return TListDoubt::GoneOut;
    // Age alone isn't enough: a list begun two months ago but changed last week is among the
    // recent ones. An empty list has no old parts that could go along, and one without a valid
    // date doesn't count as old.
    const bool isOld = shown.BegunOn().isValid() && shown.BegunOn() < FirstRecentDay();
    const bool isForgotten =
        !shown.lines.isEmpty() && isOld && !FindRecentLists(store, heads).contains(shown.id);
    return isForgotten ? std::optional(TListDoubt::Forgotten) : std::nullopt;
}

QString DescribeForgotten(const TOrderList& order)
{
    const QString begun = WithDate("!!Noch offen, begonnen am %s", order.BegunOn());
    const QString remark = order.head.Get(BEST_H::B_BEMERK);
    return remark.isEmpty() ? begun : QString(begun + u'\n' + TranslateText("!!Bemerkung") + ": " + remark);
}

// The one that was begun last. Of several of one day, those for the same customer come first, and then the
// user's own: an imported list has the highest number, however old it is.
std::optional<TOrderList> FindOpenList(const TOrderStore& store, const TArvConfig& config,
                                       const QList<TOrderList>& heads, const TOrderList& shown)
{
    // The recent ids are captured once, so the store isn't asked again for each list that the
    // filter looks at.
    const auto isOpen = [&, recent = FindRecentLists(store, heads)](const TOrderList& order) {
        return order.id != shown.id && recent.contains(order.id) && !order.IsInquiry() &&
               !CountsAsOrdered(config, heads, order) && !MayBeSentElsewhere(config, order);
    };
    // max_element returns the first of equals, so going backwards makes the later head win a full
    // tie. The view can't be const, as a filter has no begin() for const.
    auto open = heads | std::views::reverse | std::views::filter(isOpen);
    // The tuple is compared from left to right, and true is greater than false. Of two lists begun
    // on one day, an imported one for the same customer (true, false) beats the user's own for
    // another (false, true).
    const auto last = std::ranges::max_element(open, {}, [&](const TOrderList& order) {
        const bool isImported = !order.head.Get(ImportField()).isEmpty();
        return std::tuple(order.BegunOn(), !IsForAnother(order, shown, heads), !isImported);
    });
    return last == open.end() ? std::nullopt : std::optional(*last);
}

TListQuestion QuestionAbout(const QList<TOrderList>& heads, const TOrderList& shown,
                            const std::optional<TOrderList>& open)
{
    const QString intoShown = shown.WasMailed() ? QString("!!In die gesendete") : "!!In diese";
    TListQuestion question = {.buttons = PromptYes | PromptNo | PromptCancel,
                              .captions = {{PromptYes, "!!Neue Bestellliste"}, {PromptNo, intoShown}}};
    // Without an open list, aboutOpen stays empty and there is no third button.
    if (!open)
        return question;

    const bool isOfToday = open->BegunOn() == QDate::currentDate();
    question.aboutOpen =
        isOfToday ? TranslateText("!!Heute haben Sie schon eine andere begonnen:")
                  : WithDate("!!Am %s haben Sie eine andere begonnen, die noch offen ist:", open->BegunOn());
    question.buttons |= PromptRetry;
    question.captions[PromptRetry] =
        isOfToday ? QString("!!In die heutige") : WithDate("!!In die vom %s", open->BegunOn());
    // The open list is suggested only if it seems to be for the same customer; otherwise the
    // preset remains a new list.
    if (!IsForAnother(*open, shown, heads))
        question.preset = PromptRetry;
    return question;
}

// What was forgotten in a list that has gone out today is for the same customer. Later, it is another order.
TOrderList MakeListAfter(const TOrderList& shown, const QList<TOrderList>& heads, const TOrderStore& store)
{
    TOrderList order = store.MakeNew();
    // A list that hasn't gone out has no valid date here, so after a forgotten one the new list
    // starts without its subject and addresses.
    if (shown.SentOn() != QDate::currentDate())
        return order;
    // The number is left out because SubjectOf gives the new list its own one, by its place among
    // those of the day.
    order.head.Set(BEST_H::B_BETREFF, SubjectWithoutNumber(shown, heads));
    for (const TAddressKind kind : {TAddressKind::Invoice, TAddressKind::Delivery})
        order.SetAddress(shown.Address(kind));
    return order;
}

TOrderList MakeListLike(const TOrderList& sent, const QList<TOrderList>& heads, const TOrderStore& store)
{
    // The id stays empty, so this counts as a list that isn't stored yet and can't be mistaken for
    // the one it was copied from.
    TOrderList order = {.head = sent.head, .lines = sent.lines};
    order.head.Set(BEST_H::B_BETREFF, SubjectWithoutNumber(sent, heads));
    // Only the two dates are taken from the fresh list; they replace those that came along with
    // the copied head.
    const TOrderList begun = store.MakeNew();
    for (const QString& field : {BEST_H::B_BDATUM, BEST_H::B_DATUM})
        order.head.Set(field, begun.head.Get(field));
    // A remark such as "deliver by March" was for the former order.
    for (const QString& field :
         {BEST_H::B_BEMERK, SentField(), ChangedField(), ImportField(), ImportedSubjectField()})
        order.head.Set(field, {});
    // This asks the original, since the import fields of the copy have just been emptied. The mark
    // keeps the fact that the sender is someone else.
    if (!sent.IsSenderTheUser())
        order.head.Set(ImportedSenderField(), "1");
    return order;
}
