// TPluginCommands: what plug-ins add to the main window, menu items and tool buttons, and what they may ask
// it.
#pragma once

#include "frame/plugin_manager.h"

#include <QAction>

class QMenuBar;
class TMainWindow;

// TNqDllMenuItem: a menu or an item of one in the main menu that came from a plug-in.
class TNqDllMenuItem : public QAction
{
public:
    TNqDllMenuItem(QObject* parent, const QString& caption, int plugin, TPluginCommand command = nullptr);

    const QString& CaptionKey() const { return m_captionKey; }  // begins with "!!"
    void Update(TAPIPluginManager& plugins);                    // asks the plug-ins how it looks now
    void Translate(TAPIPluginManager& plugins);                 // the plug-in translates the caption

private:
    const QString m_captionKey;
    const int m_plugin;
    const TPluginCommand m_command;  // none for a menu
};

struct TUserToolButtonType
{
    TPluginToolButton offer;  // as the plug-in has given it
    int plugin;
    std::unique_ptr<QAction> action;
};

// The menu items live as long as the window, the buttons as long as its views.
class TPluginCommands
{
public:
    TPluginCommands(TMainWindow& window, QMenuBar& menuBar) : m_window(window), m_menuBar(menuBar) {}

    void AddPluginMenuItem(const TPluginMenuItem& item);
    void RefreshPluginTexts();

    void CreatePluginToolButtons();
    void RemovePluginToolButtons() { m_toolButtons.clear(); }
    int PluginToolButtonCount() const { return int(m_toolButtons.size()); }
    const TUserToolButtonType* PluginToolButton(int index) const;  // none for a wrong index
    QList<QAction*> ToolButtonActions() const;
    bool QueryPluginButtonStates();  // true when a button has come or gone

    // A parameter of the program by its name, such as "ActiveWindow". None when it has no value now.
    std::optional<QString> GetAppParam(const QString& name) const;

private:
    QAction& FindOrAddMenu(const TPluginMenuItem& item);
    QString ActiveWindow() const;
    std::optional<QString> ActiveStructText() const;

    TMainWindow& m_window;
    QMenuBar& m_menuBar;
    QList<TNqDllMenuItem*> m_menuItems;
    std::vector<TUserToolButtonType> m_toolButtons;
};
