// TSqlSelectBuilderAnyTable: the select of a grid form over one table, with its filters and its order.
#pragma once

#include "database/catalogue_select.h"
#include "editing/edit_fields.h"

struct TTableSearch
{
    TEditFelder columns = {};
    QStringList texts = {};  // a pattern for each column; an empty one asks nothing
    TEditFelder sortColumns = {};
    QString language = {};  // of all texts; else each column has its own
    bool isStampUnfiltered = true;
};

class TSqlSelectBuilderAnyTable : public TDovRelSqlSelect
{
public:
    // Off, the texts of a field are searched and sorted in place of their numbers.
    void SetPlainColumns(bool isPlain) { m_hasPlainColumns = isPlain; }

    // Selects the columns, the sort columns and the key.
    void Build(TArvDbs& dbs, const QString& table, const TTableSearch& search);
    void BuildAll(TArvDbs& dbs, const QString& table, const TEditFelder& sortColumns = {});

private:
    static TEditFelder CollectColumns(const TArvDataBaseDescription& description, const QString& table,
                                      const TTableSearch& search);

    bool m_hasPlainColumns = true;
};
