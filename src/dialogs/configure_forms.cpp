#include "dialogs/configure_forms.h"

#include "dialogs/local_engine_dialog.h"
#include "dialogs/server_dialogs.h"
#include "dialogs/sql_server_dialog.h"
#include "drivers/server_settings.h"
#include "foundation/text/translation.h"
#include "frame/error_details.h"
#include "interface/forms/message_dialogs.h"

std::unique_ptr<TConfigureForm> CreateConfigForm(TArvDbsNat& database, TNqForm* owner)
{
    const QString type = database.GetDataBaseType().isEmpty() ? database.GetConfig().GetDatabaseType()
                                                              : database.GetDataBaseType();
    if (type == "ADSTABLE")
        return std::make_unique<TDialogADSTableConfig>(database, owner);
    if (type == TMySqlSettings::typeName)
        return std::make_unique<TDialogMySQLDACConfig>(database, owner);
    if (type == TSqlServerSettings::typeName)
        return std::make_unique<TDialogADOMSSQLConfig>(database, owner);
    if (type == TOracleSettings::typeName)
        return std::make_unique<TDialogOracleConfigNative>(database, owner);
    return nullptr;
}

void ShowConfigForm(TArvDbsNat& database, TNqForm* owner)
{
    if (const std::unique_ptr<TConfigureForm> form = CreateConfigForm(database, owner))
        form->ShowModal();
}

void ReportNewDatabase(const QStringList& warnings)
{
    if (warnings.isEmpty()) {
        ShowInfoMessage("!!Datenbank wurde erfolgreich erzeugt");
        return;
    }
    TNqErrorCascade cascade;
    cascade.AddTextLines(warnings);
    ReportWithDetails(cascade, TranslateText("!!Bei der Erstellung der Datenbank sind Warnungen aufgetreten"),
                      nullptr, TPromptKind::Warning);
}
