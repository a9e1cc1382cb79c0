// The program that a medium starts when it is inserted. "autorun.inf" names it, perhaps with arguments.
#pragma once

#include "installer/setup/shortcuts.h"

TProgramCall ReadAutostart(const QString& mediumFolder);
