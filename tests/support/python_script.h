// Files as other programs write them: the tests make them with Python's own modules, openpyxl and xlwt.
#pragma once

#include <QString>

// Runs the script in this folder. False, with what Python says on the standard error output, when it fails.
bool RunPython(const QString& folder, const QString& script);
