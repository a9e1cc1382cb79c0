/*
 * Registers a factory for the settings dialog of each old engine under its database type. Nothing
 * is built here: a form comes into being when its factory is called with a database and an owner.
 */
#include "installer/network/old_engine_dialogs.h"

#include "dialogs/configure_forms.h"
#include "installer/network/apollo_dialog.h"
#include "installer/network/odbc_dialogs.h"
#include "old_drivers/odbc_settings.h"

void RegisterOldEngineDialogs()
{
    RegisterConfigForm("APOLLO", [](TArvDbsNat& database, TNqForm* owner) {
        return std::make_unique<TDialogApolloConfig>(database, owner);
    });
    for (const QString& type : {TOdbcSettings::sqlServer, TOdbcSettings::mySql})
        RegisterConfigForm(type, [type](TArvDbsNat& database, TNqForm* owner) {
            // The type is captured by value, as the loop variable is gone by the time a form is
            // made.
            return std::make_unique<TDialogBdeConfig>(type, database, owner);
        });
    RegisterConfigForm(TOdbcSettings::oracle, [](TArvDbsNat& database, TNqForm* owner) {
        return std::make_unique<TDialogOracleConfig>(database, owner);
    });
}
