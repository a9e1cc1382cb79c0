/*
 * Works out the numbers that tell apart lists with the same subject on one day, and takes such
 * numbers off again. Nothing is stored: SubjectOf names the earlier lists of the day once more,
 * one after the other, until it is the turn of the one asked for. The result therefore depends on
 * the lists that are passed.
 */
#include "orders/list_names.h"

#include "configuration/built_in_tables.h"
#include "database/sent_mark.h"

#include <QRegularExpression>
#include <limits>

namespace {

QString TypedSubject(const TOrderList& order) { return order.head.Get(BEST_H::B_BETREFF); }

QList<TOrderList> OthersOfItsDay(const TOrderList& order, const QList<TOrderList>& lists)
{
    const QString date = order.head.Get(BEST_H::B_DATUM);
    QList<TOrderList> others;
    std::ranges::copy_if(lists, std::back_inserter(others), [&](const TOrderList& list) {
        return list.id != order.id && list.head.Get(BEST_H::B_DATUM) == date;
    });
    return others;
}

// Lists that have gone out come first, and one that isn't stored yet comes last.
std::pair<bool, int> PlaceOf(const TOrderList& order)
{
    // Ids are compared as numbers, so 9 comes before 10, which it wouldn't as text.
    return {order.head.Get(SentField()).isEmpty(),
            order.id.isEmpty() ? std::numeric_limits<int>::max() : order.id.toInt()};
}

// A number is one of ours when there is the same subject without it.
QString WithoutNumber(const QString& subject, const QStringList& others)
{
    static const QRegularExpression number(" \\(\\d+\\)\\z");
    QString found = subject;
    // Each round takes one number off the end, and the shortest subject that another list has
    // wins. "Pump (2) (3)" becomes "Pump (2)" if only that exists, and "Pump" if that exists too.
    // If neither does, it stays whole.
    for (QString shorter = subject; shorter.contains(number);)
        if (others.contains(shorter.remove(number)))
            found = shorter;
    return found;
}

QString WithNumber(const QString& subject, const QStringList& taken)
{
    if (subject.isEmpty() || !taken.contains(subject))
        return subject;
    // Counting starts from the plain subject, so that a second "Pump (2)" beside a "Pump" becomes
    // "Pump (3)" and not "Pump (2) (2)".
    const QString plain = WithoutNumber(subject, taken);
    QString numbered = subject;
    for (int number = 2; taken.contains(numbered); ++number)
        numbered = plain + " (" + QString::number(number) + u')';
    return numbered;
}

}  // namespace

QString SubjectOf(const TOrderList& order, const QList<TOrderList>& lists)
{
    QList<TOrderList> earlier = OthersOfItsDay(order, lists);
    earlier.removeIf([&](const TOrderList& list) { return PlaceOf(list) > PlaceOf(order); });
    // The order matters, since each name depends on those before it. With "Pump" in the lists 3, 5
    // and 8, of which only 5 has gone out, 5 is "Pump", 3 is "Pump (2)" and 8 is "Pump (3)".
    std::ranges::sort(earlier, {}, PlaceOf);
    QStringList taken;
    for (const TOrderList& list : earlier)
        taken += WithNumber(TypedSubject(list), taken);
    return WithNumber(TypedSubject(order), taken);
}

QString SubjectWithoutNumber(const TOrderList& order, const QList<TOrderList>& lists)
{
    QStringList others;
    for (const TOrderList& list : OthersOfItsDay(order, lists))
        others += TypedSubject(list);
    return WithoutNumber(TypedSubject(order), others);
}
