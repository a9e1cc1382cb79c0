// TUpdatePlugins: what plug-ins do for updates beside taking part in their import.
#pragma once

#include <QString>
#include <optional>

class TAPIPluginManager;

class TUpdatePlugins
{
public:
    explicit TUpdatePlugins(TAPIPluginManager* plugins) : m_plugins(plugins) {}  // may be missing

    // A plug-in may log the user in to the server. The result is its cookies for the transfers; none while
    // the login has not come to an end.
    std::optional<QString> LogIn();
    void SyncKnowledge();

private:
    int CallPluginUpdateHook(int code);
    QString GetPluginValue(const QString& name);
    void SetPluginValue(const QString& name, const QString& value);

    TAPIPluginManager* m_plugins;
};
