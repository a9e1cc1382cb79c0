/*
 * Builds selects step by step from inherited parts: main table, select list, joins, conditions and
 * sort order. SelectTableKeys clears what was there and lays the base, so it has to run before
 * joins, filters or another sort order are added. The filtered variants then add a search
 * condition for each filter that isn't empty.
 */
#include "quotation/baskets/order_select.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "editing/edit_fields.h"

void TOrderingSqlSelect::AddJoin(const QString& mainTable, const QString& joinedTable,
                                 const QStringList& joinedFields, const QStringList& mainFields,
                                 const QString& alias)
{
    TSqlJoin join = {TSqlJoinType::LeftOuter, joinedTable, alias, {}};
    // The two lists are paired by index, so mainFields needs at least as many entries as
    // joinedFields.
    for (int i = 0; i < joinedFields.size(); ++i)
        join.on.AddFieldCondition({join.ReferenceName(), joinedFields[i]}, "=", {mainTable, mainFields[i]});
    joins.push_back(join);
}

void TOrderingSqlSelect::JoinUsersToOrders(const QString& orders, const QString& users)
{
    AddJoin(orders, users, {USERTAB::U_ID}, {ORDERTAB::O_UID});
}

void TOrderingSqlSelect::SelectTableKeys(const TArvConfig& config, const QString& table)
{
    Clear();
    mainTable = table;
    const QStringList key = config.GetDataBaseDescription()->GetPrimaryKeyFields(table);
    selectList.AddFields(table, key);
    orderBy.AddFields(table, key);
}

void TOrderingSqlSelect::AddFilters(const QString& table, TArvDbs& dbs, const QStringList& filters,
                                    const TEditFelder& columns)
{
    // value(i) gives an empty string past the end of the list, so a short filter list leaves the
    // remaining columns unfiltered.
    for (int i = 0; i < columns.Count(); ++i)
        if (columns.GetField(i).GetTableName() == table && !filters.value(i).isEmpty())
            AddSearchField(dbs, table, columns.GetField(i), filters[i]);
}

void TOrderingSqlSelect::SelectTableKeysFiltered(const QString& table, TArvDbs& dbs,
                                                 const QStringList& filters, const TEditFelder& columns)
{
    SelectTableKeys(dbs.GetConfig(), table);
    AddFilters(table, dbs, filters, columns);
}

void TOrderingSqlSelect::SelectUsersOfType(const TArvConfig& config, TUserType type)
{
    SelectTableKeys(config, USERTAB);
    AddEqualsCondition(USERTAB, USERTAB::U_TYPE, UserTypeToText(type));
}

void TOrderingSqlSelect::SelectUsersOfTypeFiltered(TArvDbs& dbs, const TEditFelder& columns, TUserType type,
                                                   const QStringList& filters)
{
    SelectTableKeysFiltered(USERTAB, dbs, filters, columns);
    AddEqualsCondition(USERTAB, USERTAB::U_TYPE, UserTypeToText(type));
}

void TOrderingSqlSelect::SelectUsersWithoutOrders(TUserType type)
{
    const QString baskets = "o";
    Clear();
    mainTable = USERTAB;
    // The left join keeps users without a match, and their O_UID comes out null. If only the first
    // of two users has a basket, the null condition below leaves the second.
    AddJoin(USERTAB, ORDERTAB, {ORDERTAB::O_UID}, {USERTAB::U_ID}, baskets);
    selectList.AddField(USERTAB, USERTAB::U_ID);
    AddEqualsCondition(USERTAB, USERTAB::U_TYPE, UserTypeToText(type));
    where.AddIsNullCondition({baskets, ORDERTAB::O_UID});
    orderBy.AddField(USERTAB, USERTAB::U_ID);
}

void TOrderingSqlSelect::OrderByNumber()
{
    // SelectTableKeys has sorted by the primary key already. Left in front, that unique key would
    // decide alone and the number would have no effect.
    orderBy.clear();
    orderBy.AddField(ORDERTAB, ORDERTAB::O_DISPID);
}

void TOrderingSqlSelect::SelectOrders(const TArvConfig& config)
{
    SelectTableKeys(config, ORDERTAB);
    OrderByNumber();
}

void TOrderingSqlSelect::SelectOrdersFiltered(TArvDbs& dbs, const TEditFelder& columns,
                                              const QStringList& filters)
{
    SelectTableKeysFiltered(ORDERTAB, dbs, filters, columns);
    // The users must be joined before their columns are filtered below; the call above took only
    // the filters of ORDERTAB. Being a left join, it keeps orders without a customer.
    JoinUsersToOrders();
    OrderByNumber();
    AddFilters(USERTAB, dbs, filters, columns);
}
