// TPrintPropertyRowFilter: the condition under which a row of a table is printed. Its items read like an
// expression: comparisons of two fields, joined from left to right by "and" and "or", with brackets.
#pragma once

#include "layouts/text_data.h"

#include <variant>

struct TPrintPropertyRowFilterOperator
{
    QString Text;  // one of ComparisonOperators, "and", "or", "(" or ")"

    bool operator==(const TPrintPropertyRowFilterOperator&) const = default;
};

class TPrintPropertyRowFilter : public TPrintPropertyOf<TPrintPropertyRowFilter>
{
public:
    using TPrintPropertyOf::TPrintPropertyOf;
    using TItem = std::variant<TPrintPropertyTextDataField, TPrintPropertyRowFilterOperator>;

    std::vector<TItem> Items;
    static auto ValueOf(auto& p) { return std::tie(p.Items); }

    int GetItemCount() const { return int(Items.size()); }
    TItem& GetItem(int index) { return Items.at(size_t(index)); }
    void InsertItem(int index, const TItem& item);  // at the end at the latest
    void DeleteItem(int index) { DeleteListItem(Items, index); }
    void ExchangeItems(int a, int b) { ExchangeListItems(Items, a, b); }

    // The fields among the items, whose values must be filled in before the filter is asked
    void CollectFields(TPrintFields& fields);  // appends its own
    int GetFieldCount() const;
    TPrintPropertyTextDataField& GetField(int index);

    // A faulty filter, or one without items, lets the row print; one that goes wrong after a sound beginning
    // answers as that beginning does.
    bool IsValid() const;
    bool Evaluate(QString& errorText) const;

    static const QStringList& ComparisonOperators();
    static bool CompareValues(const QString& left, const QString& right, const QString& comparison);

    bool IsDefault() const override { return Items.empty(); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QString GetDisplayText() const override { return "Filter"; }
};
