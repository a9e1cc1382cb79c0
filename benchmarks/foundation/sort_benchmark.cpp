// Sorting a table beside std::stable_sort over the same rows with the same rule.
#include "foundation/containers/string_table.h"
#include "foundation/text/text.h"
#include "measure.h"

#include <QRandomGenerator>

// Sorts 100,000 generated rows with the table class and with std::stable_sort, by text, by number
// and in natural order. Both sides start from the same rows and apply a matching rule.
int main()
{
    // The fixed seed gives the same rows on each start, which keeps timings comparable.
    QRandomGenerator random(1);
    std::vector<QStringList> rows;
    T2DStringArray table;
    for (int i = 0; i < 100'000; ++i) {
        const QString number = QString::number(random.bounded(1'000'000));
        rows.push_back({"Teil " + number, number, "Schraube M8 x 40"});
        table.AddRow(rows.back());
    }

    const auto compare = [&](const char* name, int column, TSortKind kind, auto rule) {
        Compare(
            name,
            [&] {
                // Sorting works in place, so each run needs a fresh copy; otherwise later runs
                // would sort sorted rows. The bare side copies too.
                T2DStringArray sorted = table;
                sorted.Sort({{column, kind}});
            },
            [&] {
                std::vector<QStringList> sorted = rows;
                std::stable_sort(sorted.begin(), sorted.end(), [&](const auto& a, const auto& b) {
                    // The rule answers negative, zero or positive; std::stable_sort needs a strict
                    // "less", so equal rows must give false.
                    return rule(a[column], b[column]) < 0;
                });
            });
    };
    compare("Sort by text, 100,000 rows", 0, TSortKind::Text, WideCompareText);
    compare("Sort by number, 100,000 rows", 1, TSortKind::Number, [](const QString& a, const QString& b) {
        return TSortObject::CompareValues(a, b, TSortKind::Number);
    });
    // Natural order puts "Teil 999" before "Teil 1000", which plain text order reverses.
    compare("Sort in natural order, 100,000 rows", 0, TSortKind::Natural,
            [](const QString& a, const QString& b) {
                return WideCompareText(PadNumbersForSort(a), PadNumbersForSort(b));
            });
}
