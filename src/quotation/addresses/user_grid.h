// TFormUserGrid: the customers, the dealers or the suppliers of the quotation database. Customers can be
// exchanged with other programs in an address file.
#pragma once

#include "quotation/addresses/contact_grid.h"
#include "quotation/records/users.h"

class TFormUserGrid : public TFormContactGrid
{
    Q_OBJECT

public:
    explicit TFormUserGrid(TArvForm& owner);

    void SetUserType(TUserType type);  // before the first query
    QString GetSelectedUserId();       // empty for none
    void SelectUser(const QString& id);
    QString GetAddedUserId() const;  // of those whom the user has entered here, the last; empty for none

    void DbsNotification(const TDbsNotificationInfo& change) override;

protected:
    void LoadColumns() override;
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override;
    void SetRefreshPending() override;
    void InitNewDataSet(TArvDatenSatz& dataSet) override;

private:
    void Import();
    void Export();

    TUserType m_type = TUserType::Customer;
    QStringList m_newIds;  // of new users, who may not have been stored or may be deleted again
    QPushButton* m_import;
    QPushButton* m_export;
};
