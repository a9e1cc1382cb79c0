// Typing a date with its separators: "28.02.2027".
#pragma once

class QDateTimeEdit;

// Qt goes on to the month by itself after the second digit of the day; the separator that follows would then
// skip the month. A digit over a text that is selected as a whole begins the date anew.
void AcceptTypedSeparators(QDateTimeEdit& edit);
