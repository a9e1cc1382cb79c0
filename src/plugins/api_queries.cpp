#include "plugins/api_queries.h"

#include "foundation/system/errors.h"
#include "plugins/plugin_loader.h"

#include <map>

namespace {

struct TOpenQuery
{
    int connection;  // on which it was opened
    TArvDbsQuery query;
};
std::map<int32_t, TOpenQuery> openQueries;

}  // namespace

TArvDbs* ApiDatabase()
{
    const TArvForm* form = PluginManagerOwnerForm();
    return form && TPlugin::IsInWindowsThread("the database") ? form->GetSession().dbs : nullptr;
}

int32_t KeepQuery(TArvDbs& dbs, TArvDbsQuery query)
{
    static int32_t last = 0;
    const int connection = dbs.ConnectionNumber();
    std::erase_if(openQueries, [&](const auto& open) { return open.second.connection != connection; });
    openQueries.emplace(++last, TOpenQuery{connection, std::move(query)});
    return last;
}

TArvDbsQuery& FindQuery(TArvDbs& dbs, int32_t number)
{
    const auto open = openQueries.find(number);
    if (open == openQueries.end() || !dbs.IsConnected() || open->second.connection != dbs.ConnectionNumber())
        throw NqException("Invalid query handle " + QString::number(number));
    return open->second.query;
}

void CloseQuery(TArvDbs& dbs, int32_t number)
{
    FindQuery(dbs, number);
    openQueries.erase(number);
}

void CloseApiQueries() { openQueries.clear(); }
