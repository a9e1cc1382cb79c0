// On a small screen, a form that scrolls would stay open for a reason that nobody sees.
#pragma once

class QWidget;

// In a scrolled area, this message is scrolled into view together with the focused field right above it.
void ShowMessageWithField(QWidget& message);
