/*
 * Finds the program that a medium names for its start, with install.exe as the default.
 */
#include "installer/setup/autostart.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "installer/setup/bigger_ini_file.h"
#include "installer/setup/program_names.h"

TProgramCall ReadAutostart(const QString& mediumFolder)
{
    const QString name = ReadIniValue(mediumFolder + "/autorun.inf", "autorun", "open", "install.exe");
    const TProgramCall call = SplitProgramCall(mediumFolder + u'/' + name);
    if (SafeFileExists(call.program))
        return call;
    // With no such file, the first word names the program: "x.exe /a /b" leaves /a and /b as
    // arguments.
    const QStringList parts = name.split(u' ', Qt::SkipEmptyParts);
    return {ToDiskPath(mediumFolder + u'/' + OwnProgramName(parts.value(0))), parts.mid(1)};
}
