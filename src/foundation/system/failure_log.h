// LogFailure: a warning in the program's log. For what must neither stop the work nor interrupt the user: in
// a destructor, in idle work, while a window paints.
#pragma once

#include <QString>
#include <exception>

void LogFailure(const QString& text);
void LogFailure(const std::exception& reason);
void LogFailure(const QString& whatFailed, const std::exception& reason);  // "whatFailed: reason"
