// The dialogs in which database engines and e-mail are set up.
#include "gallery.h"

#include "dialogs/email_setup_dialog.h"
#include "dialogs/local_engine_dialog.h"
#include "dialogs/sql_server_dialog.h"
#include "drivers/server_settings.h"

#include <QCoreApplication>
#include <QTemporaryDir>

namespace {

// Shows the setup dialogs for database engines and e-mail on a configuration made for the gallery.
// TSampleSettings opens a project file in a temporary folder and saves MySQL and Oracle settings
// to it; Make passes its database to a dialog, and the page functions wrap the dialogs for the
// gallery. The samples are made when a page first needs them, and as children of the application
// they are deleted with it.
struct TSampleSettings : QObject
{
    TSampleSettings() : QObject(QCoreApplication::instance())
    {
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        TMySqlSettings{.host = "werkstatt-02", .databaseName = "pumpen"}.Save(config);
        TOracleSettings{.alias = "WERK"}.Save(config);
    }

    // The order matters: members are destroyed from the last to the first, so the database goes
    // before the config it was made from, and the folder goes last.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbsNat database = TArvDbsNat(config);
};

template <typename TDialog>
TNqForm* Make()
{
    // A static in a template exists once for each TDialog, so every dialog type has its own
    // sample, and a page that is made again gets the same one.
    static auto* sample = new TSampleSettings;
    return new TDialog(sample->database, nullptr);
}

QWidget* MakeLocalPage() { return MakePageOfForms({Make<TDialogADSTableConfig>()}); }

QWidget* MakeConversionPage()
{
    auto* progress = new TDialogADSTablePwChanger;
    for (const QString& table : QStringList{"KATALOG", "MAT", "POOL"})
        progress->AddTable(table);
    return MakePageOfForms({progress});
}

QWidget* MakeMySqlPage() { return MakePageOfForms({Make<TDialogMySQLDACConfig>()}); }

QWidget* MakeSqlServerPage() { return MakePageOfForms({Make<TDialogADOMSSQLConfig>()}); }

QWidget* MakeOraclePage() { return MakePageOfForms({Make<TDialogOracleConfigNative>()}); }

QWidget* MakeConnectionPage() { return MakePageOfForms({Make<TDialogADOConfig>()}); }

QWidget* MakeEmailPage()
{
    static auto* sample = new TSampleSettings;
    // The dialog needs a form as its owner; this one has a config and nothing else.
    static auto* owner = new TArvForm({.config = &sample->config}, nullptr);
    const TEmailSettings settings = {
        nqdSmtp, {.host = "smtp.example.com", .user = "anna"}, "anna@example.com"};
    return MakePageOfForms({new TFormEmailSetup(*owner, settings, true, true)});
}

}  // namespace

ORVANE_GALLERY_PAGE("!!ADS-Datenbank konfigurieren", MakeLocalPage)
ORVANE_GALLERY_PAGE("!!ADS-Datenbank konvertieren", MakeConversionPage)
ORVANE_GALLERY_PAGE("!!MySQL-Datenbank konfigurieren", MakeMySqlPage)
ORVANE_GALLERY_PAGE("!!MS-SQL-Datenbank konfigurieren", MakeSqlServerPage)
ORVANE_GALLERY_PAGE("!!Oracle-Datenbank konfigurieren", MakeOraclePage)
ORVANE_GALLERY_PAGE("!!ADO-Datenbank konfigurieren", MakeConnectionPage)
ORVANE_GALLERY_PAGE("!!E-Mail-Optionen", MakeEmailPage)
