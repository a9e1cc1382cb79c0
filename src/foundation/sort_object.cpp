#include "foundation/sort_object.h"

#include "foundation/text.h"

#include <QLocale>
#include <cmath>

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
    return TSortValue(first, kind).Compare(TSortValue(second, kind));
}

namespace {

std::optional<double> ReadNumber(const QString& text)
{
    if (text.isEmpty())
        return 0;
    QLocale locale;
    locale.setNumberOptions(QLocale::RejectGroupSeparator);
    bool isNumber = false;
    const double number = locale.toDouble(text, &isNumber);
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

}  // namespace

TSortValue::TSortValue(const QString& text, TSortKind kind)
{
    const bool isNatural = kind >= TSortKind::Natural && kind <= TSortKind::Natural5;
    m_text = WideUpperCase(isNatural ? PadNumbersForSort(text) : text);
    if (kind == TSortKind::Number)
        m_number = ReadNumber(text);
}

int TSortValue::Compare(const TSortValue& other) const
{
    if (m_number && other.m_number)
        return (*m_number > *other.m_number) - (*m_number < *other.m_number);
    return WideCompareStr(m_text, other.m_text);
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
