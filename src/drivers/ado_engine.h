// TArvDbsDataBaseADO: what the engines share that reach their server over ODBC.
#pragma once

#include "drivers/server_engine.h"

class TArvDbsDataBaseADO : public TServerEngine
{
public:
    // What an administrator has typed. It is never stored, and each opening makes another engine.
    inline static QString TypedConnectionText;
    // When it is set, it takes the place of the text that the settings make.
    QString ConnectionText = TypedConnectionText;

protected:
    TArvDbsDataBaseADO(TArvConfig& config, const TSqlDialect& dialect);

    virtual QString BuildConnectionText(const TLogin& login) const = 0;
    virtual TSqlServer DescribeServer() const = 0;

    void OpenConnection(TSqlConnection& connection, const TLogin& login) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;
};
