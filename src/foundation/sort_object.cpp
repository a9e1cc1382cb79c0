#include "foundation/sort_object.h"

#include "foundation/text.h"

#include <QLocale>

// A heap sort, because the order of numbers mixed with texts is not transitive: std::sort may leave the
// collection's bounds with such an order, and the heap only gives some order of the same items. It makes
// about twice the comparisons of std::stable_sort; sorters therefore prepare what they compare.
void TSortObject::Sort()
{
    if (!IsSorted())
        HeapSort();
}

bool TSortObject::IsSorted() const
{
    for (int i = 1; i < Count(); ++i)
        if (Compare(i - 1, i) > 0)
            return false;
    return true;
}

// The parent of item i is i / 2, and the root is item 0, whose only other child is item 1.
void TSortObject::HeapSort()
{
    const int count = Count();
    for (int item = 1; item < count; ++item)
        SiftUp(item);
    for (int last = count - 1; last > 0; --last) {
        Swap(0, last);
        SiftDown(last - 1);
    }
}

void TSortObject::SiftUp(int item)
{
    while (item > 0 && Compare(item, item / 2) > 0) {
        Swap(item / 2, item);
        item /= 2;
    }
}

void TSortObject::SiftDown(int last)
{
    int item = 0;
    while (2 * item <= last) {
        int child = 2 * item;
        if (child + 1 <= last && Compare(child + 1, child) > 0)
            ++child;
        if (Compare(item, child) >= 0)
            return;
        Swap(item, child);
        item = child;
    }
}

int TSortObject::CompareValues(const QString& first, const QString& second, TSortKind kind)
{
    switch (kind) {
    case TSortKind::Number: {
        bool firstIsNumber = true;
        bool secondIsNumber = true;
        const double a = first.isEmpty() ? 0 : QLocale().toDouble(first, &firstIsNumber);
        const double b = second.isEmpty() ? 0 : QLocale().toDouble(second, &secondIsNumber);
        if (firstIsNumber && secondIsNumber)
            return (a > b) - (a < b);
        return WideCompareText(first, second);
    }
    case TSortKind::Natural:
    case TSortKind::Natural3:
    case TSortKind::Natural4:
    case TSortKind::Natural5:
        return WideCompareText(PadNumbersForSort(first), PadNumbersForSort(second));
    default:
        return WideCompareText(first, second);
    }
}

QString PadNumbersForSort(const QString& text)
{
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    QString padded;
    padded.reserve(text.size() + 16);
    for (qsizetype i = 0; i < text.size();) {
        if (!isDigit(text[i])) {
            padded += text[i++];
            continue;
        }
        const qsizetype start = i;
        while (i < text.size() && isDigit(text[i]))
            ++i;
        for (qsizetype missing = 8 - (i - start); missing > 0; --missing)
            padded += u'0';
        padded += QStringView(text).mid(start, i - start);
    }
    return padded;
}
