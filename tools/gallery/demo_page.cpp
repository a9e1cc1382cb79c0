// The demo catalogue, in the gallery's language: the catalogue page, and its dialogs.
#include "gallery.h"

#include "builder/demo_catalogue.h"
#include "catalogue/assembly_form.h"
#include "catalogue/assembly_picker.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/list_search_dialog.h"
#include "catalogue/order_position_dialog.h"
#include "catalogue/row_ordering.h"
#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/translation.h"
#include "frame/frame_keys.h"
#include "information/information_window.h"
#include "support/test_page_host.h"

#include <QTemporaryDir>
#include <QVBoxLayout>

namespace {

// There is no other page to go to.
struct TLonelyHost : TTestHost
{
    TLonelyHost() { hasEverything = false; }
};

struct TDemo
{
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
    TVisObject vis;
    TArvUserSettings userSettings;
    TLonelyHost host;
};

enum class TShown : quint8
{
    Catalogue,
    Dialogs,
    Information
};

// The catalogue is its first base, so that it outlives the forms.
class TDemoPage : private TDemo, public TArvForm
{
public:
    explicit TDemoPage(TShown shown) : TArvForm({&config, &dbs, &vis, &userSettings}, nullptr), m_shown(shown)
    {}

    QString GetDatabaseLanguage() const override { return CurrentLanguage(); }

protected:
    // Building takes seconds, which those who came for another page are spared.
    void showEvent(QShowEvent* event) override
    {
        if (!m_page)
            Open();
        TArvForm::showEvent(event);
    }

    void RefreshTexts() override
    {
        if (m_page)
            config.SetViewerLanguage(CurrentLanguage());
    }

private:
    void Open()
    {
        config.OpenProjectFile(BuildDemoCatalogue(folder.path()));
        config.SetViewerLanguage(CurrentLanguage());
        dbs.SetConnected(true);
        vis.Setup(config, dbs);
        userSettings.Load(config, false);

        m_page = new TFormTreeImageView(*this, host);
        m_page->ApplySettings({.hasListSearch = true, .hasSheetPreview = true, .iconOrder = {}});
        m_page->SetRoot({"0"});
        m_page->SetActive(true);
        m_page->ShowAssembly({"4110-0000", "A"}, 0);
        m_page->SelectPosition("00009");
        QWidget* shown = m_shown == TShown::Dialogs       ? MakeDialogs()
                         : m_shown == TShown::Information ? MakeInformation()
                                                          : m_page;
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(shown);
        shown->show();
    }

    QWidget* MakeDialogs()
    {
        TFormZeichnungStueckliste& list = m_page->PartsList().Grid();
        const QList<int> rows = CollectSamePositionRows(list.Model(), list.SelectedRow());
        auto* order =
            new TFormDlgPosBest(*this, m_page->GetShownAssembly(), PositionsOfRows(list.Model(), rows));
        auto* search = new TFormInfoPanel(*this);
        search->Prepare(m_page->GetShownAssembly(), list);
        auto* picker = new TFormDlgSelectBaugruppe(*this);
        picker->SetRoot(m_page->GetRoot());
        return MakePageOfForms({order, picker, search});
    }

    QWidget* MakeInformation()
    {
        RegisterBuiltInRelatedInfoPages();
        auto* window = new TFormRelatedInfo(*this, host);
        const TRelInfoPart wearRing = {"4110-0000", "A", "00003", {}, {}, "4110-0030", "A", {}, {}, {}};
        window->SetRequest({keys::PartRelatedInfo, keys::NotesPage, wearRing, {}, {}});
        return window;
    }

    const TShown m_shown;
    TFormTreeImageView* m_page = nullptr;
};

QWidget* MakeDemoPage() { return new TDemoPage(TShown::Catalogue); }

QWidget* MakeDemoDialogsPage() { return new TDemoPage(TShown::Dialogs); }

QWidget* MakeInformationPage() { return new TDemoPage(TShown::Information); }

}  // namespace

ORVANE_GALLERY_PAGE("!!Baugruppe", MakeDemoPage)
ORVANE_GALLERY_PAGE("!!Teileauswahl Bestellung", MakeDemoDialogsPage)
ORVANE_GALLERY_PAGE("!!Zusatzinformationen", MakeInformationPage)
