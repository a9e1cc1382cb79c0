// TExportFields: the values that an export writes, each with its name and caption.
#pragma once

#include <QString>
#include <vector>

struct TExportField
{
    QString Name = {};  // as TArvOrderData knows it; that of an item has "BASKET." and three numbers in front
    QString Caption = {};
    QString Value = {};
    bool Formatted = true;
    // -1: none
    int ItemIndex = -1;
    int PosFieldIndex = -1;
    int ChargeIndex = -1;

    bool IsHeaderField() const { return ItemIndex == -1 && PosFieldIndex == -1 && ChargeIndex == -1; }
    bool IsBasketField() const { return ItemIndex != -1; }
};

class TExportFields
{
public:
    int Count() const { return int(m_fields.size()); }
    const TExportField* GetItem(int index) const;  // none outside the list
    const TExportField* FindByName(const QString& name) const;
    bool Contains(const QString& name) const { return FindByName(name) != nullptr; }

    void Add(const TExportField& field) { m_fields.push_back(field); }
    void AddOrUpdate(const TExportField& field);  // in place of the one of its name
    void AddCopies(const TExportFields& other);
    void Clear() { m_fields.clear(); }

    auto begin() const { return m_fields.begin(); }
    auto end() const { return m_fields.end(); }
    auto begin() { return m_fields.begin(); }
    auto end() { return m_fields.end(); }

private:
    std::vector<TExportField> m_fields;
};
