// The windows that move a catalogue's database to a server.
#include "demo.h"

#include "configuration/config_keys.h"
#include "installer/network/network_wizard.h"
#include "installer/network/transfer_forms.h"

namespace {

// Puts the network forms on two pages, one for the wizard and one for XML export and import; the
// forms take their session from the TDemo handed to each lambda.
const TGalleryPage wizardPage("network-installation", [](TDemo& demo) {
    // Written before the wizard is made, so that its constructor already finds the setting.
    demo.GetConfig().Write(keys::WithUpdates, true);
    return MakePageOfForms(
        {new TFormInstOptionenWizard(demo.GetSession(), &demo, demo.folder.filePath("DBExport"))});
});
const TGalleryPage transferPage("database-transfer", [](TDemo& demo) {
    return MakePageOfForms({new TExportDataBaseToXML(demo.GetSession(), &demo),
                            new TImportDataBaseFromXML(demo.GetSession(), &demo)});
});

}  // namespace
