// Rows as records, beside the same rows as plain lists of texts.
#include "foundation/text/text.h"
#include "measure.h"
#include "sql/record.h"

#include <QRandomGenerator>

// Times three works on TArvRecords beside the same on lists of texts: filling, reading a field by
// name, and sorting. The rows are generated once. The first comparison leaves the records filled
// that the other two read and sort, so the order of the three matters.
constexpr int rowCount = 100'000;
constexpr int fieldCount = 30;

static QString FieldName(int field) { return "K_FIELD" + QString::number(field); }

int main()
{
    QRandomGenerator random(1);
    std::vector<QStringList> rows;
    for (int i = 0; i < rowCount; ++i) {
        QStringList row;
        for (int field = 0; field < fieldCount; ++field)
            row += "Teil " + QString::number(random.bounded(1'000'000));
        rows.push_back(row);
    }

    // A pattern with all names and no values. Its fields are set in the order of the columns, so
    // that GetField(field) below meets row[field].
    TArvRecord names;
    for (int field = 0; field < fieldCount; ++field)
        names.SetValue(FieldName(field), {});
    TArvRecords records;
    Compare(
        "Fill 100,000 records of 30 fields",
        [&] {
            // Each run starts empty, so the last one leaves exactly one record for each row.
            records.Clear();
            for (const QStringList& row : rows) {
                TArvRecord record = names;
                for (int field = 0; field < fieldCount; ++field)
                    record.GetField(field).value = row[field];
                records.Add(std::move(record));
            }
        },
        [&] {
            // Built from iterators, these lists are really new; a plain copy of a QStringList
            // would only share its data.
            std::vector<QStringList> copies;
            for (const QStringList& row : rows)
                copies.emplace_back(row.begin(), row.end());
        });

    const QString name = FieldName(fieldCount - 1);
    // The counterpart of GetField: it, too, looks up the name anew for each row.
    QHash<QString, int> places;
    for (int field = 0; field < fieldCount; ++field)
        places[FieldName(field)] = field;
    // Used for the exit code, so the compiler can't drop the reading as useless.
    qsizetype length = 0;
    Compare(
        "Read the last field by its name, 100,000 times",
        [&] {
            for (const TArvRecord& record : records)
                length += record.GetField(name).value.size();
        },
        [&] {
            for (const QStringList& row : rows)
                length += row[places[name]].size();
        });

    // Each time by another field: a sorted list would stay as it is.
    int run = 0;
    // Both sides count the same variable up, and the remainder keeps it within the 30 fields: run
    // 31 sorts by field 1.
    Compare(
        "Sort 100,000 records by text", [&] { records.Sort({FieldName(run++ % fieldCount)}); },
        [&] {
            const int field = run++ % fieldCount;
            std::ranges::stable_sort(rows, [field](const QStringList& a, const QStringList& b) {
                return WideCompareText(a[field], b[field]) < 0;
            });
        });
    return length == 0;
}
