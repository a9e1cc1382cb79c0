/*
 * Sorts the window's tab order by position, then focuses the neighbour of the current control, or,
 * failing that, whatever a search without a starting control finds.
 */
#include "frame/tab_key.h"

#include "frame/arv_form.h"
#include "interface/forms/control_tools.h"

bool FocusNextControl(TArvForm& window, bool forward)
{
    SortTabOrderByPosition(window);  // pages make and remove controls as they go
    QWidget* next = window.FindNextTabControl(window.focusWidget(), forward);
    if (!next)
        next = window.FindNextTabControl(nullptr, forward);
    if (next)
        next->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return next;
}
