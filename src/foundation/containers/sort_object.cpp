#include "foundation/containers/sort_object.h"

#include "foundation/text/numbers.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"

#include <QHash>
#include <numeric>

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

// Unicode has the Cyrillic letters of some languages before or behind all others. In their alphabets, they
// follow the first letter of their group.
QString WithLettersInOrder(QString capitals)
{
    static const QHash<QChar, QString> places = [] {
        QHash<QChar, QString> letters;
        for (const QString& group :
             QStringList{"ГҐ", "ДЂЃ", "ЕЄ", "ЗЅ", "ИІЇЙЈ", "ЛЉ", "НЊ", "ТЋЌ", "УЎ", "ЧЏ"})
            for (qsizetype i = 1; i < group.size(); ++i)
                letters[group[i]] = group[0] + QString(i, QChar(0xFFFF));
        return letters;
    }();
    for (qsizetype i = capitals.size() - 1; i >= 0; --i)
        if (capitals[i] >= u'Ѐ' && places.contains(capitals[i]))
            capitals.replace(i, 1, places[capitals[i]]);
    return capitals;
}

}  // namespace

TSortValue::TSortValue(const QString& text, TSortKind kind, bool descending) : m_descending(descending)
{
    const bool isNatural = kind >= TSortKind::Natural && kind <= TSortKind::Natural5;
    const QString sorted = isNatural ? PadNumbersForSort(text) : text;
    const QString capitals = WideUpperCase(sorted);
    m_text = WithoutAccents(WithLettersInOrder(capitals)) + QChar(u'\0') + capitals;  // "Öse" behind "Ose"
    if (kind == TSortKind::Number)
        m_number = text.isEmpty() ? 0 : TryTextToFloatWithDot(text);
}

int TSortValue::Compare(const TSortValue& other) const
{
    const int order = m_number && other.m_number
                          ? (*m_number > *other.m_number) - (*m_number < *other.m_number)
                          : WideCompareStr(m_text, other.m_text);
    return m_descending ? -order : order;
}

namespace {

class TRowSortObject : public TSortObject
{
public:
    explicit TRowSortObject(std::vector<std::vector<TSortValue>> rows)
        : m_rows(std::move(rows)),
          m_places(m_rows.size())
    {
        std::iota(m_places.begin(), m_places.end(), 0);
    }

    const std::vector<int>& Places() const { return m_places; }

protected:
    int Count() const override { return int(m_rows.size()); }

    int Compare(int a, int b) const override
    {
        const std::vector<TSortValue>& first = m_rows[size_t(a)];
        const std::vector<TSortValue>& second = m_rows[size_t(b)];
        for (size_t i = 0; i < first.size(); ++i)
            if (const int order = first[i].Compare(second[i]); order != 0)
                return order;
        return m_places[size_t(a)] - m_places[size_t(b)];
    }

    void Swap(int a, int b) override
    {
        std::swap(m_rows[size_t(a)], m_rows[size_t(b)]);
        std::swap(m_places[size_t(a)], m_places[size_t(b)]);
    }

private:
    std::vector<std::vector<TSortValue>> m_rows;
    std::vector<int> m_places;  // before the sort
};

}  // namespace

std::vector<int> SortedOrder(std::vector<std::vector<TSortValue>> rows)
{
    TRowSortObject sorter(std::move(rows));
    sorter.Sort();
    return sorter.Places();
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
