/*
 * Embeds a plug-in's window so that the Tab key passes through it as through the form's own
 * controls. The panel is itself a tab stop only while it has none inside.
 */
#include "frame/plugin_panel.h"

#include "frame/arv_form.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/foreign_call.h"
#include "interface/forms/form_building.h"

#include <QVBoxLayout>

TDLLPanel::TDLLPanel()
{
    setFocusPolicy(Qt::TabFocus);
    MakeTightLayout<QVBoxLayout>(this);
    TForeignCall::GivePlace(*this);
}

void TDLLPanel::Host(QWidget* pluginWindow)
{
    if (layout()->indexOf(pluginWindow) < 0)
        layout()->addWidget(pluginWindow);
    // The stops are collected before any order is changed, since setTabOrder alters the very chain
    // that this loop walks.
    QList<QWidget*> stops;
    for (QWidget* next = nextInFocusChain(); next != this; next = next->nextInFocusChain())
        if (isAncestorOf(next) && next->focusPolicy() & Qt::TabFocus)
            stops += next;

    setFocusPolicy(Qt::TabFocus);  // only a tab stop has a place in the order
    QWidget* before = this;
    // Links each stop behind the one before it: for A, B and C the pairs are panel-A, A-B and B-C.
    for (QWidget* stop : stops)
        setTabOrder(std::exchange(before, stop), stop);
    setFocusPolicy(stops.isEmpty() ? Qt::TabFocus : Qt::NoFocus);
}

bool TDLLPanel::Query(bool flag) const
{
    if (OnPluginQuery)
        OnPluginQuery(flag);
    return flag;
}

QWidget* TDLLPanel::NextTabStopOutside(bool forward, bool fromFocus) const
{
    const auto* form = FindParentControlOfClass<TArvForm>(this);
    if (!form)
        return nullptr;
    QWidget* stop = fromFocus ? form->focusWidget() : nullptr;
    // Steps on until the stop lies outside the panel's children, or there is none left.
    do
        stop = form->FindNextTabControl(stop, forward);
    while (stop && isAncestorOf(stop));
    return stop;
}
