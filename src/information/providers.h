// TRelatedInfoBaseExe: provides a page of our own. TRelatedInfoBaseDll: one of a plug-in.
#pragma once

#include "frame/related_info.h"

class TDLLPanel;

class TRelatedInfoBaseExe : public TRelatedInfoBase
{
public:
    using TRelatedInfoBase::TRelatedInfoBase;

    void EmbedSummary(QWidget* host) override;
    void EmbedPageForm(QWidget* host) override;
};

class TRelatedInfoBaseDll : public TRelatedInfoBase
{
public:
    // None when the plug-in has failed to make the page
    static std::unique_ptr<TRelatedInfoBaseDll> Make(TArvForm& owner, int plugin, int page);
    TRelatedInfoBaseDll(TArvForm& owner, int plugin, int instance);
    ~TRelatedInfoBaseDll() override;

    void LoadVisibility(const QString& key) override;
    void SaveVisibility(const QString& key) override;
    void SetRequest(const TRelInfoData& request) override;
    bool HasContent() override;
    void EmbedSummary(QWidget* host) override;
    void EmbedPageForm(QWidget* host) override;
    void QueryPageFlag(bool& isIdleWorkDone) override;

private:
    TDLLPanel* PlacePanel(QPointer<TDLLPanel>& panel, QWidget* host);  // none without a host

    TAPIPluginManager& m_plugins;
    const int m_plugin;
    const int m_instance;
    QPointer<TDLLPanel> m_summaryPanel;
    QPointer<TDLLPanel> m_pagePanel;
};
