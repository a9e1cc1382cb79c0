// Letting messages through in long work.
#pragma once

// Handles the waiting messages, so that windows repaint and "Cancel" can be pressed. A call from within one
// of those messages does nothing: work never starts twice.
void LetMessagesThrough();

// True while messages are let through: timers, idle work and link commands wait until it is over.
bool IsLettingMessagesThrough();
