// The demo catalogue, in the gallery's language: the catalogue page, and its dialogs.
#include "demo_page.h"
#include "interface/forms/form_building.h"

#include "builder/demo_catalogue.h"
#include "catalogue/assembly_form.h"
#include "catalogue/assembly_picker.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/list_search_dialog.h"
#include "catalogue/order_position_dialog.h"
#include "catalogue/row_ordering.h"
#include "documents/documents_page.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "information/history_form.h"
#include "information/history_page.h"
#include "information/information_window.h"

#include <QVBoxLayout>

// Shows windows on a demo catalogue that each page builds for itself in a temporary folder. The
// constructor only stores the function that makes the content; the first show event calls Open,
// which builds and connects the catalogue, loads the settings and then calls that function. The
// functions below make the content for the catalogue page, its dialogs, the information windows
// and the documents, and the macros at the end register them with the gallery.
TDemoPage::TDemoPage(TMakeContent makeContent)
    : TArvForm({&config, &dbs, &vis, &userSettings}, nullptr),
      m_makeContent(std::move(makeContent))
{
    host.hasEverything = false;  // there is no other page to go to
}

QString TDemoPage::GetDatabaseLanguage() const { return CurrentLanguage(); }

void TDemoPage::showEvent(QShowEvent* event)
{
    // The layout also marks that the content exists: Open sets it, so later show events do not
    // build the catalogue again.
    if (!layout())
        Open();
    TArvForm::showEvent(event);
}

void TDemoPage::RefreshTexts()
{
    // Until Open has run, no project file is open to take the language. Open reads the current
    // language itself, so a change made before then is not lost.
    if (layout())
        config.SetViewerLanguage(CurrentLanguage());
}

void TDemoPage::Open()
{
    // Each step needs the one before: the language goes into the opened project, and the fields
    // and user settings are set up on a connected database. The content comes last, because its
    // forms use all of these.
    config.OpenProjectFile(BuildDemoCatalogue(folder.path()));
    config.SetViewerLanguage(CurrentLanguage());
    dbs.SetConnected(true);
    vis.Setup(config, dbs);
    userSettings.Load(config, false);

    QWidget* content = m_makeContent(*this);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(content);
    // A widget added to a parent that is already visible stays hidden until it is shown itself,
    // and here the parent is in the middle of its show event.
    content->show();
}

namespace {

TFormTreeImageView* MakeCataloguePage(TDemoPage& demo)
{
    auto* page = new TFormTreeImageView(demo, demo.host);
    page->ApplySettings({.hasListSearch = true, .hasSheetPreview = true, .iconOrder = {}});
    page->SetRoot({"0"});
    page->SetActive(true);
    page->ShowAssembly({"4110-0000", "A"}, 0);
    // A position can only be selected once the assembly's list is loaded, hence after
    // ShowAssembly.
    page->SelectPosition("00009");
    return page;
}

QWidget* MakeDialogs(TDemoPage& demo)
{
    TFormTreeImageView* page = MakeCataloguePage(demo);
    TFormZeichnungStueckliste& list = page->PartsList().Grid();
    const QList<int> rows = CollectSamePositionRows(list.Model(), list.SelectedRow());
    auto* order = new TFormDlgPosBest(demo, page->GetShownAssembly(), PositionsOfRows(list.Model(), rows));
    auto* search = new TFormInfoPanel(demo);
    search->Prepare(page->GetShownAssembly(), list);
    auto* picker = new TFormDlgSelectBaugruppe(demo);
    picker->SetRoot(page->GetRoot());
    return MakePageOfForms({order, picker, search});
}

QWidget* MakeInformationWindow(TDemoPage& demo, const QString& page, const TRelInfoPart& part)
{
    // The request names its page by a key, so the pages are registered before the window gets the
    // request.
    RegisterBuiltInRelatedInfoPages();
    auto* window = new TFormRelatedInfo(demo, demo.host);
    window->SetRequest({keys::PartRelatedInfo, page, part, {}, {}});
    return window;
}

QWidget* MakeSuccessorChoice(TDemoPage& demo)
{
    auto* history = new TRelatedInfoHistory(demo);
    history->LoadVisibility(keys::PartRelatedInfo + keys::HistoryPage);
    history->SetPartRequest({{}, {}, {}, {}, {}, "4120-0060", "A", {}, {}, {}});
    history->IsPage = false;
    auto* dialog = new TRelatedInfoHistoryForm(*history);
    // The history has no parent to delete it. The dialog works on it by reference, so it is
    // deleted on the destroyed signal, which comes after the dialog's own destructor has run.
    QObject::connect(dialog, &QObject::destroyed, [history] { delete history; });
    dialog->ShowProvider();
    return MakePageOfForms({dialog});
}

QWidget* MakeHistoryPage() { return new TDemoPage(MakeSuccessorChoice); }

// The notes page and the usage page are both asked about this part.
const TRelInfoPart wearRing = {"4110-0000", "A", "00003", {}, {}, "4110-0030", "A", {}, {}, {}};

QWidget* MakeInformation(TDemoPage& demo) { return MakeInformationWindow(demo, keys::NotesPage, wearRing); }

QWidget* MakeUsage(TDemoPage& demo) { return MakeInformationWindow(demo, keys::UsagePage, wearRing); }

QWidget* MakeDocuments(TDemoPage& demo)
{
    auto* page = new TFormStdDoku(demo, demo.host);
    page->SetRootDocument({"DE", "0"});
    page->SelectDocumentChapter({"DE", "BA-4100", "3"});
    page->SearchInDocument("Gleitring");
    return page;
}

QWidget* MakeDemoPage() { return new TDemoPage(MakeCataloguePage); }

QWidget* MakeDemoDialogsPage() { return new TDemoPage(MakeDialogs); }

QWidget* MakeInformationPage() { return new TDemoPage(MakeInformation); }

QWidget* MakeUsagePage() { return new TDemoPage(MakeUsage); }

QWidget* MakeDocumentsPage() { return new TDemoPage(MakeDocuments); }

}  // namespace

ORVANE_GALLERY_PAGE("!!Baugruppe", MakeDemoPage)
ORVANE_GALLERY_PAGE("!!Teileauswahl Bestellung", MakeDemoDialogsPage)
ORVANE_GALLERY_PAGE("!!Zusatzinformationen", MakeInformationPage)
ORVANE_GALLERY_PAGE("!!Historie", MakeHistoryPage)
ORVANE_GALLERY_PAGE("!!Verwendung", MakeUsagePage)
ORVANE_GALLERY_PAGE("!!Inhalt", MakeDocumentsPage)
