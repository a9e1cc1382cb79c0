// The installer's choice of a database, and the settings of the engines of earlier catalogues.
#include "demo.h"

#include "installer/network/database_type_page.h"
#include "installer/network/odbc_dialogs.h"
#include "old_drivers/odbc_settings.h"

namespace {

const TGalleryPage typePage("install-database-type", [](TDemo& demo) {
    auto* page = new TFormInstOptDBAll(demo.GetSession(), &demo);
    page->LoadSettings();
    return MakePageOfForms({page});
});
const TGalleryPage odbcPage("database-odbc", [](TDemo& demo) {
    return MakePageOfForms({new TDialogBdeConfig(TOdbcSettings::mySql, demo.GetDbs(), nullptr),
                            new TDialogOracleConfig(demo.GetDbs(), nullptr)});
});

}  // namespace
