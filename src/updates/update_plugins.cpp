#include "updates/update_plugins.h"

#include "frame/plugin_manager.h"

namespace {

// The steps that plug-ins are told, and an answer
constexpr int beforeCheck = 2;
constexpr int knowledgeStep = 3;
constexpr int handledByPlugin = 2;

}  // namespace

std::optional<QString> TUpdatePlugins::LogIn()
{
    QString cookies;
    QString state;
    if (CallPluginUpdateHook(beforeCheck) == handledByPlugin) {
        cookies = GetPluginValue("DlgCookies");
        state = GetPluginValue("DlgState");
        if (state != "Done")
            return {};
    }
    SetPluginValue("DlgCookies", cookies);
    SetPluginValue("DlgState", state);
    return cookies;
}

void TUpdatePlugins::SyncKnowledge() { CallPluginUpdateHook(knowledgeStep); }

// The last plug-in with an answer decides.
int TUpdatePlugins::CallPluginUpdateHook(int code)
{
    int answer = 1;
    for (int i = 0; m_plugins && i < m_plugins->PluginCount(); ++i)
        if (const int own = m_plugins->NotifyUpdateStep(i, code, {}); own != -1)
            answer = own;
    return answer;
}

QString TUpdatePlugins::GetPluginValue(const QString& name)
{
    for (int i = 0; m_plugins && i < m_plugins->PluginCount(); ++i)
        if (const QString value = m_plugins->GetPluginParam(i, name); !value.isEmpty())
            return value;
    return {};
}

void TUpdatePlugins::SetPluginValue(const QString& name, const QString& value)
{
    for (int i = 0; m_plugins && i < m_plugins->PluginCount(); ++i)
        if (m_plugins->SetPluginParam(i, name, value))
            return;
}
