// TEditMultiSprachListe: the texts of one editable record in all languages, read when first asked for.
#pragma once

#include "foundation/text/multi_language_text.h"
#include "sql/record.h"

#include <memory>
#include <optional>

class TArvDbs;

using TEditMultiSprache = TArvMultiSprache;

// An index is that of a field in the row. Copies share what is read until one of them is changed: the texts
// of a record as it was loaded and as it is edited must not come from different moments.
class TEditMultiSprachListe
{
public:
    void Init(TArvDbs& dbs, const QString& table, const TArvRecord& row);
    void Clear() { *this = {}; }
    void Assign(const TEditMultiSprachListe& source) { *this = source; }
    void Read() { Items(); }  // now, unless they have been

    bool IsMultiLanguageField(int index) const;
    const TArvMultiSprache* GetItem(int index) const;  // none for a plain field and outside the list
    void SetItem(int index, const TArvMultiSprache& texts);
    void SetRowValue(const QString& table, const QString& field, const QString& value);

    // While neither list has been read, texts of different numbers differ, unless they are to be compared.
    bool Differs(const TEditMultiSprachListe& other, bool compareTexts) const;
    bool SameAs(const TEditMultiSprachListe& other, bool compareTexts) const
    {
        return !Differs(other, compareTexts);
    }

private:
    using TItems = std::vector<std::optional<TEditMultiSprache>>;

    bool HasRead() const { return m_items->has_value(); }
    const TItems& Items() const;
    bool SameTextNumbers(const TEditMultiSprachListe& other) const;

    TArvDbs* m_dbs = nullptr;
    QString m_table;
    TArvRecord m_row;  // has the numbers of the texts
    std::shared_ptr<std::optional<TItems>> m_items = std::make_shared<std::optional<TItems>>();
};
