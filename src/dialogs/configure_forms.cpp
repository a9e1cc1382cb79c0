#include "dialogs/configure_forms.h"

#include "database/catalogue_database.h"
#include "dialogs/local_engine_dialog.h"
#include "dialogs/server_dialogs.h"
#include "dialogs/sql_server_dialog.h"
#include "drivers/server_settings.h"
#include "foundation/text/translation.h"
#include "frame/error_details.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"

template <typename TForm>
static std::unique_ptr<TConfigureForm> MakeForm(TArvDbsNat& database, TNqForm* owner)
{
    return std::make_unique<TForm>(database, owner);
}

static QHash<QString, TMakeConfigForm>& ConfigForms()
{
    static QHash<QString, TMakeConfigForm> forms = {
        {"ADSTABLE", MakeForm<TDialogADSTableConfig>},
        {TMySqlSettings::typeName, MakeForm<TDialogMySQLDACConfig>},
        {TSqlServerSettings::typeName, MakeForm<TDialogADOMSSQLConfig>},
        {TOracleSettings::typeName, MakeForm<TDialogOracleConfigNative>},
    };
    return forms;
}

void RegisterConfigForm(const QString& databaseType, const TMakeConfigForm& make)
{
    ConfigForms()[databaseType] = make;
}

std::unique_ptr<TConfigureForm> CreateConfigForm(TArvDbsNat& database, TNqForm* owner)
{
    const QString type = database.GetDataBaseType().isEmpty() ? database.GetConfig().GetDatabaseType()
                                                              : database.GetDataBaseType();
    const TMakeConfigForm make = ConfigForms().value(type);
    return make ? make(database, owner) : nullptr;
}

void ShowConfigForm(TArvDbsNat& database, TNqForm* owner)
{
    if (const std::unique_ptr<TConfigureForm> form = CreateConfigForm(database, owner))
        form->ShowModal();
}

static void ReportNewDatabase(const QStringList& warnings)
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

bool CreateNewDatabase(TArvDbs& database, int dataVersion)
{
    QStringList warnings;
    {
        TNqFortDLG progress;
        progress.Start("!!Datenbank wird erzeugt", {.canBeCancelled = false});
        progress.CheckCancelled();  // a question that was open goes
        const auto showProgress = [&](int done, int count) {
            progress.SetProgressMax(count);
            progress.SetProgressPosition(done);
            progress.CheckCancelled();
        };
        if (!database.CreateDataBase(dataVersion, {}, &warnings, showProgress))
            return false;
    }
    ReportNewDatabase(warnings);
    return true;
}
