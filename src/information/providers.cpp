/*
 * Puts the pages into the window's widgets: built-in pages place their own forms, plug-in pages a
 * panel that the plug-in manager is given to fill. For both, a host means show the page there, and
 * null means hide it. A plug-in page is known to the manager by plug-in and instance number, from
 * Make until the destructor gives it up.
 */
#include "information/providers.h"

#include "frame/plugin_manager.h"
#include "frame/plugin_panel.h"

#include <QLayout>

namespace {

constexpr quintptr closeMessage = 16;

void Place(QWidget* control, QWidget* host)
{
    // Nothing has been made yet, so there is nothing to hide.
    if (!control)
        return;
    if (host) {
        host->layout()->addWidget(control);
        // Lets the window focus the page by focusing the host.
        host->setFocusProxy(control);
    }
    // Without a host the control is hidden, not deleted, and can be shown again as it was.
    control->setVisible(host);
}

}  // namespace

void TRelatedInfoBaseExe::EmbedSummary(QWidget* host)
{
    Place(host ? CreateSummaryForm() : m_summaryForm.data(), host);
}

void TRelatedInfoBaseExe::EmbedPageForm(QWidget* host)
{
    // Only showing creates the form; hiding takes the one there is, or null.
    Place(host ? CreatePageForm() : m_pageForm.data(), host);
}

std::unique_ptr<TRelatedInfoBaseDll> TRelatedInfoBaseDll::Make(TArvForm& owner, int plugin, int page)
{
    const std::optional<int> instance = owner.GetApiPluginManager().CreateRelatedInfoPage(plugin, page);
    // Null when the plug-in makes no instance; the window then skips the page.
    return instance ? std::make_unique<TRelatedInfoBaseDll>(owner, plugin, *instance) : nullptr;
}

TRelatedInfoBaseDll::TRelatedInfoBaseDll(TArvForm& owner, int plugin, int instance)
    : TRelatedInfoBase(owner),
      m_plugins(owner.GetApiPluginManager()),
      m_plugin(plugin),
      m_instance(instance)
{}

TRelatedInfoBaseDll::~TRelatedInfoBaseDll()
{
    // The plug-in's page goes first, while the panels that hold it still exist. A panel already
    // deleted along with its host reads as null here, and deleting null does nothing.
    m_plugins.DestroyRelatedInfoPage(m_plugin, m_instance);
    delete m_summaryPanel;
    delete m_pagePanel;
}

void TRelatedInfoBaseDll::LoadVisibility(const QString& key)
{
    TRelatedInfoBase::LoadVisibility(key);
    m_plugins.LoadRelatedInfoPageVisibility(m_plugin, m_instance, key);
}

void TRelatedInfoBaseDll::SaveVisibility(const QString& key)
{
    TRelatedInfoBase::SaveVisibility(key);
    m_plugins.SaveRelatedInfoPageVisibility(m_plugin, m_instance, key);
}

void TRelatedInfoBaseDll::SetRequest(const TRelInfoData& request)
{
    TRelInfoData forPage = request;
    // The plug-in gets the page's own key in this field, in a copy, so the caller's request keeps
    // its preferred key.
    forPage.preferredKey = ConfigKey();
    m_plugins.SetRelatedInfoRequest(m_plugin, m_instance, forPage);
}

bool TRelatedInfoBaseDll::HasContent() { return m_plugins.RelatedInfoPageHasContent(m_plugin, m_instance); }

TDLLPanel* TRelatedInfoBaseDll::PlacePanel(QPointer<TDLLPanel>& panel, QWidget* host)
{
    // Made once and reused. If Qt has deleted the panel with its host, the pointer is null and a
    // new one is made.
    if (host && !panel) {
        panel = new TDLLPanel;
        // Later: closing deletes the plug-in's window, which is still speaking.
        QObject::connect(
            panel, &TDLLPanel::PluginMessage, &Owner(),
            [window = &Owner()](quintptr code) {
                if (code == closeMessage)
                    window->close();
            },
            Qt::QueuedConnection);
    }
    Place(panel, host);
    // Null while hiding, though the panel lives on, so the manager is told that the page has no
    // place now.
    return host ? panel.data() : nullptr;
}

void TRelatedInfoBaseDll::EmbedSummary(QWidget* host)
{
    m_plugins.EmbedRelatedInfoPage(m_plugin, m_instance, PlacePanel(m_summaryPanel, host));
}

void TRelatedInfoBaseDll::EmbedPageForm(QWidget* host)
{
    m_plugins.EmbedRelatedInfoPageForm(m_plugin, m_instance, PlacePanel(m_pagePanel, host));
}

void TRelatedInfoBaseDll::QueryPageFlag(bool& isIdleWorkDone)
{
    // Without a panel the flag stays as it came.
    if (m_pagePanel)
        emit m_pagePanel->HostIdle(isIdleWorkDone);
}
