/*
 * Answers for rows of KATALOG from lists kept in memory, one for each assembly, version and kind,
 * which is either header or positions. A field that a list lacks is read for all its rows at once,
 * by a select where possible and else from the records. Both ways append to each row in the order
 * in which the columns are then appended, so a column's index is also the index of its value. The
 * lists stay until Forget, which must be called for changed data to be seen.
 */
#include "prints/position_values.h"

#include "configuration/built_in_tables.h"
#include "configuration/parts_list_description_io.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "database/parts_list_select.h"

namespace {

const QString headerMark = ".V";

// Checks the price filter only when it is active and a price column was read. A row that fails it
// loses its prices but keeps its other values.
bool IsHidden(TArvDbs& dbs, const TArvDbsQuery& query, const TStuecklistenFelder& columns)
{
    return dbs.IsFilterActive() && columns.HasTable(PREISE) &&
           !dbs.GetFilter().RecordPasses(PREISE, ReadQueryRowIntoRecord(query, PREISE, columns));
}

}  // namespace

QStringList TPositionValues::Read(const TArvRecord& row, const QList<TField>& fields)
{
    const TAssemblyKey assembly = {row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER)};
    const QString runningNumber = row.GetValue(KATALOG::K_LFDNR);
    QStringList values;
    const bool isHeader = IsAssemblyHeaderRow(row);
    for (const TField& field : fields) {
        // One call can draw on two lists: for an ordinary row, fields with ".V" come from the
        // header's list and the others from that of the positions.
        const bool isOfHeader = isHeader || field.key.endsWith(headerMark);
        TList& list = ListOf(assembly, isOfHeader);
        // Fields of the row's own list are added together, so that one reading serves them all. A
        // header field wanted by an ordinary row is added alone, as its neighbours may belong to
        // the positions.
        if (!list.columns.contains(field))
            AddColumns(list, isHeader || !isOfHeader ? fields : QList{field});
        // A row or value that the list doesn't have gives an empty string, so the result has one
        // entry for each field.
        values += list.rows.value(isOfHeader ? QString() : runningNumber).value(list.columns.indexOf(field));
    }
    return values;
}

TPositionValues::TList& TPositionValues::ListOf(const TAssemblyKey& assembly, bool isHeader)
{
    // Creates the list only if the key is new. The reference outlasts later additions, since a
    // std::map doesn't move its entries, but not Forget.
    return m_lists.try_emplace({assembly.number, assembly.version, isHeader}, assembly, isHeader)
        .first->second;
}

void TPositionValues::AddColumns(TList& list, const QList<TField>& columns)
{
    QList<TField> missing;
    for (const TField& column : columns)
        if (!list.columns.contains(column) && !missing.contains(column))
            missing += column;
    const TStuecklistenFelder wanted = Describe(missing);
    if (CanSelectPartsLists(m_dbs))
        SelectValues(list, wanted);
    else
        ReadValues(list, wanted);
    // Only now, because both readers take the old number of columns as the length to which a row
    // is filled before its new values.
    list.columns += missing;
}

void TPositionValues::SelectValues(TList& list, const TStuecklistenFelder& wanted)
{
    // The select keeps the order of the fields, drops those that rows don't have, and adds its own behind.
    TStuecklistenFelder found = wanted;
    TPartsListSqlSelect select;
    select.BuildPartsListSelect(m_dbs, list.assembly, {}, GetCurrentPriceChoice(m_dbs), found, list.isHeader);
    QList<int> places;
    // Finds where each wanted field ended up, with -1 for a dropped one: if A, B and C are wanted
    // and B is dropped, the places are 0, -1 and 1. The -1 later yields an empty string, which
    // keeps the columns aligned.
    for (int next = 0; const TStuecklistenFeld& field : wanted)
        places += found.GetItem(next).key == field.key ? next++ : -1;
    const int numberPlace = found.IndexOfKey(JoinTableField(KATALOG, KATALOG::K_LFDNR));

    for (TArvDbsQuery query = m_dbs.OpenSelect(select); !query.Eof(); query.Next()) {
        QStringList& values = list.rows[list.isHeader ? QString() : query.ReadQueryFieldByIndex(numberPlace)];
        values.resize(list.columns.size());  // another viewer may have added the row meanwhile
        const bool hidesPrice = IsHidden(m_dbs, query, found);
        for (const int place : places)
            values += place < 0 || (hidesPrice && found.GetItem(place).GetTableName() == PREISE)
                          ? QString()
                          : query.ReadQueryFieldByIndex(place);
    }
}

// Selects don't see the rows of an update.
void TPositionValues::ReadValues(TList& list, const TStuecklistenFelder& wanted)
{
    const TArvRecords rows = m_dbs.ReadRecords(KATALOG, list.isHeader ? AssemblyHeaderKey(list.assembly)
                                                                      : PartsListKey(list.assembly));
    std::vector<TPartsListPosition> positions;
    // The positions point into rows, which must therefore stay unchanged until the texts are read.
    for (const TArvRecord& row : rows)
        positions.push_back({PositionOfRow(row), &row});
    const std::vector<QStringList> texts = m_dbs.GetPartsListTexts({}, wanted, positions);
    for (size_t i = 0; i < positions.size(); ++i) {
        QStringList& values = list.rows[list.isHeader ? QString() : positions[i].key.runningNumber];
        values.resize(list.columns.size());  // another viewer may have added the row meanwhile
        values += texts[i];
    }
}

TStuecklistenFelder TPositionValues::Describe(const QList<TField>& fields) const
{
    TStuecklistenFelder described;
    for (const auto& [key, language] : fields) {
        const bool isOfHeader = key.endsWith(headerMark);
        // "TABLE.FIELD.V" becomes "TABLE.FIELD" with isUsageField set.
        described.Add({.key = isOfHeader ? key.chopped(headerMark.size()) : key,
                       .language = language,
                       .isUsageField = isOfHeader});
    }
    UpdateFelderFromDescription(described, *m_dbs.GetConfig().GetDataBaseDescription());
    return described;
}
