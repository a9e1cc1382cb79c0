/*
 * Maps names of programs and libraries, matched without regard to case, to this system's names,
 * such as "INSTALL.EXE" to "Install"; others pass unchanged.
 */
#include "installer/setup/program_names.h"

#include "foundation/text/text.h"

#include <QStringList>

QString OwnProgramName(const QString& name)
{
    for (const QString& program : QStringList{"arv", "Install", "Autostart", "NqUninstall"})
        if (WideCompareText(name, program + ".exe") == 0)
            return program;
    return name;
}

QString OwnLibraryName(const QString& name)
{
    return name.endsWith(".dll", Qt::CaseInsensitive) ? name.chopped(3) + "so" : name;
}
