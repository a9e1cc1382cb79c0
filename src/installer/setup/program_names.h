// Configurations and parameters name programs and libraries as they are called on another system, such as
// "ARV.EXE". Here is how ours are called.
#pragma once

#include <QString>

// The program's file for one of our own programs; any other name stays as it is.
QString OwnProgramName(const QString& name);
QString OwnLibraryName(const QString& name);  // "x.dll" is "x.so"
