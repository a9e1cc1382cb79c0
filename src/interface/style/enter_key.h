// IsEnter: of both keys, the one beside the letters and the one of the keypad.
#pragma once

#include <Qt>

inline bool IsEnter(int key) { return key == Qt::Key_Return || key == Qt::Key_Enter; }
