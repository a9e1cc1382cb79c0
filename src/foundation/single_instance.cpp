#include "foundation/single_instance.h"

#include "foundation/command_line.h"
#include "foundation/encodings.h"
#include "foundation/errors.h"
#include "foundation/file_tools.h"
#include "foundation/paths.h"
#include "foundation/process_endpoint.h"
#include "foundation/text.h"

namespace {

void LogLink(const QString& link)
{
    try {
        WriteTextToFile(GetProgramDir() + "/Param.log", WideToUtf8(link + "\r\n"));
    } catch (const NqException& error) {
        qWarning("%ls", qUtf16Printable(error.Text()));
    }
}

}  // namespace

bool HandLinkToRunningViewer(const QString& messageName, const QString& linkOption,
                             const QString& debugOption, const QString& debugValue,
                             const QStringList& arguments)
{
    using namespace std::chrono_literals;
    const QString link = SwitchValueFromList(linkOption, arguments);
    if (WideCompareText(SwitchValueFromList(debugOption, arguments), debugValue) == 0)
        LogLink(link);
    return !link.isEmpty() &&
           SendToOldestListener(messageName, BuildParamBlock(arguments), 5s) == TDelivery::Accepted;
}
