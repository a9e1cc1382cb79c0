// An assembly of the demo catalogue, in the gallery's language: its drawing beside its parts list.
#include "gallery.h"

#include "builder/demo_catalogue.h"
#include "catalogue/assembly_form.h"
#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/translation.h"

#include <QTemporaryDir>
#include <QVBoxLayout>

namespace {

// There is no other page to go to.
class TLonelyHost final : public TPageHost
{
    bool HasBasket() const override { return false; }
    bool HasRelatedInfo() const override { return false; }
    bool IsAssemblyInCataloguePage(const TAssemblyKey&) const override { return true; }
    void ShowCatalogueRow(const TPositionKey&) override {}
    void ShowAssemblyPath(const TAssemblyPath&, const QString&) override {}
    void ShowAssemblySheet(const TAssemblyKey&, int) override {}
    void RefreshCataloguePages() override {}
    void RefreshViews() override {}
    bool IsChapterInDocumentPage(const TDocumentKey&) const override { return false; }
    void ShowDocumentFromRelatedInfo(const TDocumentKey&, const QString&) override {}
    void ShowSearchPage() override {}
    void ShowSelectedPartHit() override {}
    void ShowSelectedDocumentHit() override {}
    bool IsSelectedSearchPart(const TPositionKey&) const override { return false; }
    void AddToBasket(const TPositionKey&) override {}
    void AddRecordsToBasket(const TArvRecords&, bool) override {}
    bool RunLinkCommand(const QString&, bool) override { return false; }
    void QueueLinkCommand(const QString&) override {}
    void QueueAcrobatLink(const QString&) override {}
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

// The catalogue is its first base, so that it outlives the forms.
class TDemoPage : private TDemo, public TArvForm
{
public:
    TDemoPage() : TArvForm({&config, &dbs, &vis, &userSettings}, nullptr) {}

    QString GetDatabaseLanguage() const override { return CurrentLanguage(); }

protected:
    // Building takes seconds, which those who came for another page are spared.
    void showEvent(QShowEvent* event) override
    {
        if (!m_assembly)
            Open();
        TArvForm::showEvent(event);
    }

    void RefreshTexts() override
    {
        if (m_assembly)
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

        m_assembly = new TFormStdStueckListe(*this, host);
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_assembly);
        m_assembly->ApplySettings({.hasTree = false, .hasSheetPreview = true, .iconOrder = {}});
        m_assembly->SetRootAssembly({"4101-0000", "A"});
        m_assembly->SetActive(true);
        m_assembly->ShowAssembly({"4110-0000", "A"});
        m_assembly->SelectPosition("00009", true);
        m_assembly->show();
    }

    TFormStdStueckListe* m_assembly = nullptr;
};

QWidget* MakeDemoPage() { return new TDemoPage; }

}  // namespace

ORVANE_GALLERY_PAGE("!!Baugruppe", MakeDemoPage)
