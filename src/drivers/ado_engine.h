// TArvDbsDataBaseADO: what the engines share that reach their server over ODBC.
#pragma once

#include "drivers/server_engine.h"

class TArvDbsDataBaseADO : public TServerEngine
{
public:
    // An administrator's own connection text. Never stored; static, since each opening makes another engine.
    inline static QString TypedConnectionText;
    // Unless it is empty, this connection text replaces the one that the settings make.
    QString ConnectionText = TypedConnectionText;

protected:
    TArvDbsDataBaseADO(TArvConfig& config, const TSqlDialect& dialect);

    virtual QString BuildConnectionText(const TLogin& login) const = 0;
    virtual TSqlServer DescribeServer() const = 0;

    void OpenConnection(TSqlConnection& connection, const TLogin& login) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;
};
