// A value that is being typed in a cell of a list has not reached the list's owner yet.
#pragma once

#include <functional>

class QWidget;

// While the control shows, finish is called before a shortcut, a click outside the list or the closing of its
// window takes effect; tool buttons and menus take no focus, so the control would not notice them. When
// finish returns false, the command is dropped.
void FinishBeforeCommands(QWidget& control, const std::function<bool()>& finish);

bool HasOpenedWindow(const QWidget& control);  // a list, menu or dialog, which belongs to the edit
