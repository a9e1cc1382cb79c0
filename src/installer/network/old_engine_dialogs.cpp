#include "installer/network/old_engine_dialogs.h"

#include "dialogs/configure_forms.h"
#include "installer/network/apollo_dialog.h"

void RegisterOldEngineDialogs()
{
    RegisterConfigForm("APOLLO", [](TArvDbsNat& database, TNqForm* owner) {
        return std::make_unique<TDialogApolloConfig>(database, owner);
    });
}
