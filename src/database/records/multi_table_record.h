// TArvDatensatzMultTables: an editable record that comes with records of other tables.
#pragma once

#include "database/records/editable_record.h"

// Each value is asked of the record of its table. A table that none of them has is no error: it has no
// fields, its values are empty, and setting them changes nothing.
class TArvDatensatzMultTables : public TArvDatenSatz
{
public:
    using TArvDatenSatz::TArvDatenSatz;

    bool HasField(const QString& table, const QString& field) const override;
    QString GetValue(const QString& table, const QString& field, const QString& language = {}) const override;
    const TArvMultiSprache* GetMultiLanguage(const QString& table, const QString& field) const override;
    void SetValue(const QString& table, const QString& field, const QString& value) override;
    void SetLanguageValue(const QString& language, const QString& table, const QString& field,
                          const QString& text) override;
    void SetMultiLanguageValue(const QString& table, const QString& field,
                               const TArvMultiSprache& texts) override;
    QString GetOriginalValue(const QString& table, const QString& field,
                             const QString& language = {}) const override;
    const TArvMultiSprache* GetOriginalMultiLanguage(const QString& table, const QString& field,
                                                     QString* loadedValue = nullptr) const override;
    bool FieldChanged(const QString& table, const QString& field,
                      const QString& language = {}) const override;

protected:
    virtual const TArvDatenSatz* FindRecordOf(const QString& table) const = 0;  // never asked for its own

private:
    TArvDatenSatz* FindRecordToChange(const QString& table)
    {
        return const_cast<TArvDatenSatz*>(FindRecordOf(table));
    }
};
