// The windows around updates.
#include "demo.h"

#include "updates/connection_form.h"
#include "updates/reminder_dialog.h"
#include "updates/transfer_dialog.h"
#include "updates/update_manager.h"
#include "updates/updates_keys.h"

namespace {

const TGalleryPage managerPage("updates",
                               [](TDemo& demo) { return MakePageOfForms({new TFormupdateManager(demo)}); });

// Both forms edit the same section; the second is set to upload and limited to HTTP, so the two
// variants can be compared.
const TGalleryPage connectionPage("updates-connection", [](TDemo& demo) {
    return MakePageOfForms(
        {new TFormConnectionCfg(demo, {.section = keys::UpdateSource}),
         new TFormConnectionCfg(demo,
                                {.section = keys::UpdateSource, .direction = umUpload, .HttpOnly = true})});
});

// Shows the dialog halfway through a download and an upload. The direction is set with StartFile
// before name and progress follow. The figures are fixed: 1,250,000 of 5,000,000 is a quarter, 50
// of 100 a half.
const TGalleryPage transferPage("updates-transfer", [](TDemo& demo) {
    auto* download = new TNqInternetCopyDlg(demo);
    download->StartFile(umDownload);
    download->SetFileName("https://updates.example/pumps/update_12.zip");
    download->ShowProgress(1'250'000, 5'000'000, 640'000);
    auto* upload = new TNqInternetCopyDlg(demo);
    upload->StartFile(umUpload);
    upload->SetFileName("https://updates.example/orders/4711.xml");
    upload->ShowProgress(50, 100, 10);
    return MakePageOfForms({download, upload});
});

// The reminder is created directly on the demo, without waiting for an update to be due.
const TGalleryPage reminderPage("updates-reminder", [](TDemo& demo) {
    return MakePageOfForms({new TfrmAskForUpdatesDlg(demo, true)});
});

}  // namespace
