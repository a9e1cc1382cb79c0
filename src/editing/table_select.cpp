/*
 * Builds the select for a search in one table. The wanted columns, the sort columns and the
 * primary key become one list, each entry is added as a search field, and the order is then made
 * from the fields that this returned. Everything hangs on the position in that list, as the
 * patterns belong to the columns by index.
 */
#include "editing/table_select.h"

#include "database/catalogue_database.h"

// The given columns stay at their places, beside their search texts.
TEditFelder TSqlSelectBuilderAnyTable::CollectColumns(const TArvDataBaseDescription& description,
                                                      const QString& table, const TTableSearch& search)
{
    // What is missing is added at the end and nothing twice. After three given columns, a key
    // field gets index 3, where no pattern is looked up.
    TEditFelder columns = search.columns;
    for (const TEditFeld& column : search.sortColumns)
        if (!columns.FindByKey(column.key))
            columns.AddFeld(column);
    for (const QString& field : description.GetPrimaryKeyFields(table))
        if (!columns.FindByTableField(table, field))
            columns.AddFeld(TEditFeld({.key = JoinTableField(table, field)}));
    return columns;
}

void TSqlSelectBuilderAnyTable::Build(TArvDbs& dbs, const QString& table, const TTableSearch& search)
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    const TEditFelder columns = CollectColumns(*description, table, search);
    StartFrom(table, &dbs);
    // One place for each column, even for a skipped blob. Its place stays empty, which keeps it
    // out of the order below.
    QList<TSqlField> selected(columns.Count());
    for (int i = 0; i < columns.Count(); ++i) {
        TEditFeld column = columns.GetField(i);
        const TArvDataBaseField* described = description->FindFieldByKey(column.key);
        if (described && described->DataType() == TDataType::Binary)
            continue;  // blobs are read by key
        if (column.isMultiLanguage && !search.language.isEmpty())
            column.language = search.language;
        const QString text = i < search.columns.Count() ? search.texts.value(i) : QString();
        selected[i] = m_hasPlainColumns || !column.isMultiLanguage
                          ? AddPlainSearchField(dbs, table, column, text, search.isStampUnfiltered)
                          : AddSearchFieldWithAlias(dbs, table, column, text);
    }
    for (const TEditFeld& column : search.sortColumns)
        if (const TSqlField& field = selected[columns.IndexOfKey(column.key)]; !field.field.isEmpty())
            orderBy.AddField(field.table, field.field,
                             column.SortDescending ? TSqlDirection::Descending : TSqlDirection::Ascending);
}

void TSqlSelectBuilderAnyTable::BuildAll(TArvDbs& dbs, const QString& table, const TEditFelder& sortColumns)
{
    // Without columns and patterns, this leaves the sort columns and the key, unfiltered.
    Build(dbs, table, {.sortColumns = sortColumns});
}
