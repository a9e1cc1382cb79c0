// The file of a local catalogue. Quotes lie in one of the same name.
#pragma once

#include <QString>

// False for files of other names, and when nobody can tell, because the file is damaged or has a password:
// quotes have none.
bool HoldsQuotes(const QString& path);
