// TDLLPanel: the place of a plug-in's window in one of ours.
#pragma once

#include <QWidget>
#include <functional>

class TDLLPanel : public QWidget
{
    Q_OBJECT

public:
    TDLLPanel();

    // Fills the panel with the window, whose controls take the panel's place in the order of the tab stops.
    void Host(QWidget* pluginWindow);

    // What the plug-in's window may ask of its host
    std::function<void(bool& flag)> OnPluginQuery;
    bool Query(bool flag) const;  // the flag as OnPluginQuery leaves it
    QWidget* NextTabStopOutside(bool forward, bool fromFocus) const;

signals:
    void PluginMessage(quintptr code, qintptr value);
    void HostIdle(bool isDone);  // for the plug-in's window, in the information window
};
