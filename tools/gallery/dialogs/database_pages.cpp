// The dialogs in which database engines and e-mail are set up.
#include "gallery.h"

#include "dialogs/email_setup_dialog.h"
#include "dialogs/local_engine_dialog.h"
#include "dialogs/sql_server_dialog.h"
#include "drivers/server_settings.h"

#include <QCoreApplication>
#include <QTemporaryDir>

namespace {

// Registers the setup dialogs for database engines and e-mail as gallery pages with plain names.
// The dialogs work on a TSampleSettings, whose config has a project file in a temporary folder and
// holds sample settings for MySQL and Oracle. Make creates a dialog on the database of such a
// sample; the conversion dialog needs none and gets table names instead. No sample is made until a
// page asks for it.
struct TSampleSettings : QObject
{
    TSampleSettings() : QObject(QCoreApplication::instance())
    {
        // The project is opened first, so that the settings saved next go into its file.
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        TMySqlSettings{.host = "werkstatt-02", .databaseName = "pumpen"}.Save(config);
        TOracleSettings{.alias = "WERK"}.Save(config);
    }

    // Declared first and therefore destroyed last, after the config whose project file lies in it.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbsNat database = TArvDbsNat(config);
};

template <typename TDialog>
TNqForm* Make()
{
    // Each TDialog has its own static sample, so what one dialog changes in its config does not
    // show up in another. It lasts until the application object deletes its children.
    static auto* sample = new TSampleSettings;
    return new TDialog(sample->database, nullptr);
}

QWidget* MakeConversionPage()
{
    auto* progress = new TDialogADSTablePwChanger;
    for (const QString& table : QStringList{"KATALOG", "MAT", "POOL"})
        progress->AddTable(table);
    return MakePageOfForms({progress});
}

QWidget* MakeEmailPage()
{
    static auto* sample = new TSampleSettings;
    // It is static because the dialog gets it by reference and must not outlive it.
    static auto* owner = new TArvForm({.config = &sample->config}, nullptr);
    const TEmailSettings settings = {
        nqdSmtp, {.host = "smtp.example.com", .user = "anna"}, "anna@example.com"};
    return MakePageOfForms({new TFormEmailSetup(*owner, settings, true, true)});
}

const TGalleryPage localPage("database-local",
                             [] { return MakePageOfForms({Make<TDialogADSTableConfig>()}); });
const TGalleryPage conversionPage("database-conversion", MakeConversionPage);
const TGalleryPage mySqlPage("database-mysql",
                             [] { return MakePageOfForms({Make<TDialogMySQLDACConfig>()}); });
const TGalleryPage sqlServerPage("database-sql-server",
                                 [] { return MakePageOfForms({Make<TDialogADOMSSQLConfig>()}); });
const TGalleryPage oraclePage("database-oracle",
                              [] { return MakePageOfForms({Make<TDialogOracleConfigNative>()}); });
const TGalleryPage connectionPage("database-connection",
                                  [] { return MakePageOfForms({Make<TDialogADOConfig>()}); });
const TGalleryPage emailPage("email-settings", MakeEmailPage);

}  // namespace
