#include "drivers/refused_login.h"

#include "drivers/server_engine.h"
#include "sql/connection.h"

bool IsLoginRefused(TArvDbsNat& database)
{
    const auto* server = dynamic_cast<const TServerEngine*>(&database.GetDataBase());
    return server && server->IsLoginRefused();
}

bool LogInAgain(TArvDbsNat& database)
{
    const std::optional<TLogin> login = dynamic_cast<TServerEngine&>(database.GetDataBase()).LogInAgain();
    if (!login)
        return false;
    database.SetLogin(*login);
    StoreNewPassword(database.GetConfig(), *login);
    return true;
}
