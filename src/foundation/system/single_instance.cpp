/*
 * Passes the arguments of a start with a link to a listener that already runs, and reports whether
 * it took them. The link is read from the arguments, logged if the debug option asks for it, and
 * only then sent.
 */
#include "foundation/system/single_instance.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/command_line.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/process_endpoint.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

namespace {

void LogLink(const QString& link)
{
    // A log that cannot be written is only reported, so the link is still handed over.
    try {
        WriteTextToFile(GetProgramDir() + "/Param.log", WideToUtf8(link + "\r\n"));
    } catch (const NqException& error) {
        LogFailure(error);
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
    // Without a link nothing is sent, and any delivery result but Accepted gives false.
    return !link.isEmpty() &&
           SendToOldestListener(messageName, BuildParamBlock(arguments), 5s) == TDelivery::Accepted;
}
