// TRabattsatzRecs: the discounts, a table of material categories and groups of customers.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <QHash>
#include <QLocale>
#include <vector>

class IArvConfigNat;

struct TRabattsatzRec
{
    QString DiscountGroup = {};
    double Percent = 0;
    double Limit = 0;  // up to this price there is no discount

    bool operator==(const TRabattsatzRec&) const = default;
};

// The discounts of one material category. Names are compared exactly. A new rate replaces that of the same
// group, and becomes the last.
class TRabattCategory
{
public:
    explicit TRabattCategory(const QString& name = {}) : MatCategory(name) {}

    QString MatCategory;  // as the category field of the catalogue has it
    TArvMultiSprache Descriptions;

    int Count() const { return int(m_rates.size()); }
    const TRabattsatzRec& GetRate(int index) const { return m_rates.at(size_t(index)); }
    TRabattsatzRec& GetRate(int index) { return m_rates.at(size_t(index)); }
    int IndexOfRate(const QString& group) const;                 // -1 when absent
    const TRabattsatzRec* FindRate(const QString& group) const;  // none when absent
    QStringList GetGroupNames() const;

    void Add(const TRabattsatzRec& rate);
    void AddRate(const QString& group, double percent, double limit) { Add({group, percent, limit}); }
    void Merge(const TRabattCategory& other);
    void Delete(int index);  // a wrong index is ignored, and an absent group
    void DeleteRate(const QString& group) { Delete(IndexOfRate(group)); }
    void Clear() { m_rates.clear(); }
    void MergeStored(const TRabattCategory& loaded, const TRabattCategory& stored);  // as TLandCodeRecs
    bool operator==(const TRabattCategory& other) const
    {
        return MatCategory == other.MatCategory && Descriptions.IsEquivalent(other.Descriptions) &&
               m_rates == other.m_rates;
    }

private:
    std::vector<TRabattsatzRec> m_rates;
};

// Each category always has a rate for each group. The first category has its rates in the order of the
// columns.
class TRabattsatzRecs
{
public:
    bool UseLimit = false;  // else the limits don't count

    int Count() const { return int(m_categories.size()); }
    const TRabattCategory& GetCategory(int index) const { return m_categories.at(size_t(index)); }
    TRabattCategory& GetCategory(int index) { return m_categories.at(size_t(index)); }
    int IndexOfCategory(const QString& name) const;  // -1 when absent
    QStringList GetGroupNames() const;
    const TRabattsatzRec* FindRate(const QString& category, const QString& group) const;  // none when absent
    bool HasSurcharge() const;

    void AddCategory(const TRabattCategory& category);  // into the one of the same name, if there is one
    void NewCategory(const QString& name) { GetOrAddCategory(name); }
    TRabattCategory& GetOrAddCategory(const QString& name);
    void AddRate(const QString& category, const QString& group, double percent, double limit);
    void RenameGroup(int index, const QString& name);  // the column's
    // Gives the groups a second name. The rates under the old ones stay.
    void CopyGroups(const QHash<QString, QString>& newNames);
    void DeleteGroup(const QString& name);
    void Delete(int index);  // a wrong index is ignored
    void Clear() { m_categories.clear(); }
    void ClearRates();
    void Merge(const TRabattsatzRecs& other);
    void AddMissingCategories(const TRabattsatzRecs& other);                  // for the groups that are here
    void MergeStored(TRabattsatzRecs loaded, const TRabattsatzRecs& stored);  // as TLandCodeRecs
    bool operator==(const TRabattsatzRecs&) const = default;

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

    // Files that hold this table alone. Loading is false, and changes nothing, when the file is missing or
    // has no table. A damaged file and one that can't be written are an NqException.
    bool LoadFromFile(const QString& fileName, const QString& key);
    void SaveToFile(const QString& fileName, const QString& key) const;
    // Text files with the groups in the first line, and then a line for each category with its percentages.
    // An import also reads workbooks. It adds to what is here or replaces it; without new categories, those
    // that there are stay. The limits aren't in the file, so known rates keep theirs in any case.
    bool ImportFromText(const QString& fileName, QChar separator, bool allowsNewCategories,
                        bool replaces = false);
    void ExportToText(const QString& fileName, QChar separator, const QLocale& locale = QLocale()) const;

private:
    void TakeNewNames(TRabattsatzRecs& loaded, const TRabattsatzRecs& stored);

    std::vector<TRabattCategory> m_categories;
};

// The dealer's own table, or the catalogue's while he has none. A material category that a later edition has
// brought is in both, with the rates that the catalogue gives the dealer's groups.
TRabattsatzRecs ReadDiscounts(const IArvConfigNat& catalogue, const IArvConfigNat& ofDealer,
                              const QString& key);
// Call it when the dealer has renamed groups: new categories have their rates under the catalogue's names.
void NoteNewGroupNames(IArvConfigNat& ofDealer, const QHash<QString, QString>& newNames);

struct TDBField  // a column that the discount editor shows of the catalogue
{
    QString TabAndFeld = {};  // "TABLE.FIELD"
    QString Name = {};
    bool Visible = false;
};

class TDBFields
{
public:
    int Count() const { return int(m_fields.size()); }
    const TDBField& GetItem(int index) const { return m_fields.at(size_t(index)); }
    TDBField& GetItem(int index) { return m_fields.at(size_t(index)); }
    void Add(const TDBField& field) { m_fields.push_back(field); }
    void Clear() { m_fields.clear(); }

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    std::vector<TDBField> m_fields;
};

struct TRabatt  // the discounts with the columns of their editor, as a configuration holds them below one key
{
    TRabattsatzRecs Discounts;
    TDBFields DBFields;
    bool Loaded = false;

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

    // A percentage above 0 is a discount here, while one below 0 is in a basket.
    QString ApplyDiscount(const QString& price, const QString& category, const QString& group,
                          const QLocale& locale = QLocale()) const;
};

QString FormatDiscountValue(double value, int decimals = 2, const QLocale& locale = QLocale());
double ParseDiscountValue(const QString& text);  // with either decimal mark; 0 when it is no number
QString FormatRatePercent(const TRabattsatzRec& rate, const QLocale& locale = QLocale());
