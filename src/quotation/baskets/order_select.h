// TOrderingSqlSelect: the selects behind the lists of the quotation system. They give the keys of the rows.
#pragma once

#include "database/catalogue_select.h"
#include "quotation/records/users.h"

class TEditFelder;

// The filters are patterns, one for each column.
class TOrderingSqlSelect : public TDovRelSqlSelect
{
public:
    // Adds a left join of two tables where these fields are equal. Without an alias, the joined table keeps
    // its name.
    void AddJoin(const QString& mainTable, const QString& joinedTable, const QStringList& joinedFields,
                 const QStringList& mainFields, const QString& alias = {});
    void JoinUsersToOrders(const QString& orders = ORDERTAB, const QString& users = USERTAB);  // customers

    void SelectTableKeys(const TArvConfig& config, const QString& table);
    void SelectTableKeysFiltered(const QString& table, TArvDbs& dbs, const QStringList& filters,
                                 const TEditFelder& columns);

    void SelectUsersOfType(const TArvConfig& config, TUserType type);
    void SelectUsersOfTypeFiltered(TArvDbs& dbs, const TEditFelder& columns, TUserType type,
                                   const QStringList& filters);
    void SelectUsersWithoutOrders(TUserType type);  // those that are no basket's customer

    void SelectOrders(const TArvConfig& config);  // by their numbers
    void SelectOrdersFiltered(TArvDbs& dbs, const TEditFelder& columns, const QStringList& filters);

private:
    void AddFilters(const QString& table, TArvDbs& dbs, const QStringList& filters,
                    const TEditFelder& columns);
    void OrderByNumber();
};
