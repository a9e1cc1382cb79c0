// The information window with some of its pages, and the choice among a part's successors.
#include "demo.h"
#include "frame/frame_keys.h"
#include "information/history_form.h"
#include "information/history_page.h"
#include "information/information_window.h"

namespace {

const TRelInfoPart wearRing = {.position = {{"4110-0000", "A"}, "00003"}, .material = {"4110-0030", "A"}};

// The window itself is the page, without the frame that MakePageOfForms would put around it. The
// built-in pages are registered before the request names one of them.
QWidget* MakeInformationWindow(TDemo& demo, const QString& page)
{
    RegisterBuiltInRelatedInfoPages();
    auto* window = new TFormRelatedInfo(demo, demo.host);
    window->SetRequest({keys::PartRelatedInfo, page, wearRing, {}, {}});
    return window;
}

QWidget* MakeSuccessorChoice(TDemo& demo)
{
    auto* history = new TRelatedInfoHistory(demo);
    history->LoadVisibility(keys::PartRelatedInfo + keys::HistoryPage);
    history->SetPartRequest({.material = {"4120-0060", "A"}});
    history->IsPage = false;
    auto* dialog = new TRelatedInfoHistoryForm(*history);
    // The dialog refers to the history and doesn't get it as a child, so it is deleted here. The
    // signal comes from the destructor of QObject, after those of the derived classes have run, so
    // the dialog can still use the history while it closes down.
    QObject::connect(dialog, &QObject::destroyed, [history] { delete history; });
    dialog->ShowProvider();
    return MakePageOfForms({dialog});
}

const TGalleryPage notesPage("information-notes",
                             [](TDemo& demo) { return MakeInformationWindow(demo, keys::NotesPage); });
const TGalleryPage usagePage("information-usage",
                             [](TDemo& demo) { return MakeInformationWindow(demo, keys::UsagePage); });
const TGalleryPage successorsPage("successors", MakeSuccessorChoice);

}  // namespace
