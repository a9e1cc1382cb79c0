// TFormAddressGrid: the addresses of one user of the quotation database.
#pragma once

#include "quotation/addresses/contact_grid.h"

class TFormAddressGrid : public TFormContactGrid
{
    Q_OBJECT

public:
    explicit TFormAddressGrid(TArvForm& owner);

    void SetUser(const QString& id);  // empty for none, who has no addresses

protected:
    void LoadColumns() override;
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override;
    void SetRefreshPending() override;
    void InitNewDataSet(TArvDatenSatz& dataSet) override;
    bool CanInsertRecord(TArvDatenSatz& dataSet) override;  // another viewer may have deleted the user
    bool CanAdd() const override { return !m_user.isEmpty(); }

private:
    void ShowFilledColumns();

    QString m_user;
};
