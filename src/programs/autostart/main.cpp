// Autostart: lies in the root folder of a medium, and starts what "autorun.inf" names there.
#include "foundation/files/paths.h"
#include "installer/setup/autostart.h"

#include <QCoreApplication>

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const TProgramCall call = ReadAutostart(GetProgramDir());
    return StartProgram(call.program, call.arguments) ? EXIT_SUCCESS : EXIT_FAILURE;
}
