// StartMedium: starts what "autorun.inf" names on the medium. Autostart, beside it, has looked whether it
// can.
#include "foundation/files/paths.h"
#include "installer/setup/autostart.h"

#include <QCoreApplication>
#include <filesystem>

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    QString medium = GetProgramDir();
    if (medium.isEmpty()) {  // its name isn't UTF-8, of which the started program tells
        std::filesystem::current_path(std::filesystem::read_symlink("/proc/self/exe").parent_path());
        medium = "/proc/self/cwd";
    }
    const TProgramCall call = ReadAutostart(medium);
    return StartProgram(call.program, call.arguments) ? EXIT_SUCCESS : EXIT_FAILURE;
}
