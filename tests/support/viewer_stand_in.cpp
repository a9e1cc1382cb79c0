// Stands in for the viewer: hands its link over and ends, or carries it out and waits for others. Each link
// that it carries out is a line of its output.
#include "foundation/containers/string_lists.h"
#include "foundation/system/command_line.h"
#include "foundation/system/process_endpoint.h"
#include "foundation/system/single_instance.h"

#include <cstdio>

namespace {

void CarryOut(const QString& link)
{
    std::puts(qUtf8Printable(link));
    std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    if (HandLinkToRunningViewer("BRINGTOFRONT", "LINK:", "DEBUG:", "LINK"))
        return 0;

    const TProcessListener listener("BRINGTOFRONT");
    QObject::connect(&listener, &TProcessListener::MessageReceived, [](const QByteArray& block) {
        CarryOut(SwitchValueFromList("LINK:", SplitText(ParamBlockToText(block), "\t")));
    });
    CarryOut(CommandLineSwitchValue("LINK:"));
    return QCoreApplication::exec();
}
