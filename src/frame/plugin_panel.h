// TDLLPanel: the place of a plug-in's window in one of ours. The plug-in knows it as a QWidget, and calls
// what is invokable by its name; docs/plugins.md tells how.
#pragma once

#include <QWidget>
#include <functional>

class TDLLPanel : public QWidget
{
    Q_OBJECT

public:
    TDLLPanel();

    // Fills the panel with the window, whose controls take the panel's place in the order of the tab stops.
    // The plug-in may have put it into the panel's layout already.
    void Host(QWidget* pluginWindow);

    std::function<void(bool& flag)> OnPluginQuery;
    Q_INVOKABLE bool Query(bool flag) const;  // the flag as OnPluginQuery leaves it
    Q_INVOKABLE QWidget* NextTabStopOutside(bool forward, bool fromFocus) const;  // null behind the last

signals:
    void PluginMessage(quintptr code, qintptr value);
    void HostIdle(bool isDone);  // for the plug-in's window, in the information window
};
