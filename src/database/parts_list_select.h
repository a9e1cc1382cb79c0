// TPartsListSqlSelect: reads a parts list with all its columns in one query. It knows nothing of an update
// database; with one, TArvDbs::ReadPartsList and GetPartsListRowTexts give the same row by row.
#pragma once

#include "database/catalogue_select.h"

// Whether it can be used here. Older engines and catalogues are read row by row too.
bool CanSelectPartsLists(const TArvDbs& dbs);

class TPartsListSqlSelect : public TDovRelSqlSelect
{
public:
    // The assembly's positions, or its header only. Afterwards the fields are the columns of the select:
    // those of tables that positions are not joined with are gone, as are those that the database lacks, and
    // what the display filter and the lists themselves need stands behind the others. The language is for the
    // fields that have none of their own.
    void BuildPartsListSelect(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                              const TPriceChoice& prices, TStuecklistenFelder& fields, bool headerOnly);

private:
    void EnsureField(const QString& table, const QString& field);
    void EnsureFieldsOfTable(const QString& table, const QStringList& fields);  // those that the table has
    bool HasTable(const QString& table) const { return m_fields->HasTable(table); }
    void AddFilterFields();
    void AddPluginFilterFields();

    TArvDbs* m_dbs = nullptr;  // both while a select is built
    TStuecklistenFelder* m_fields = nullptr;
};
