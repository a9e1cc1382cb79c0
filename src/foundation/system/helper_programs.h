// The programs that read and paint files for us, so that a hostile one ends only them.
#pragma once

#include <QString>

QString FindHelperProgram(const QString& name);  // its path
