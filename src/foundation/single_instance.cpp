#include "foundation/single_instance.h"

#include "foundation/command_line.h"
#include "foundation/encodings.h"
#include "foundation/paths.h"
#include "foundation/process_endpoint.h"
#include "foundation/text.h"

#include <QSaveFile>

namespace {

void LogLink(const QString& link)
{
    QSaveFile file(GetProgramDir() + "/Param.log");
    if (!file.open(QIODevice::WriteOnly) || file.write(WideToUtf8(link + "\r\n")) < 0 || !file.commit())
        qWarning("%ls: %ls", qUtf16Printable(file.fileName()), qUtf16Printable(file.errorString()));
}

}  // namespace

bool HandLinkToRunningViewer(const QString& messageName, const QString& linkOption,
                             const QString& debugOption, const QString& debugValue)
{
    using namespace std::chrono_literals;
    const QString link = CommandLineSwitchValue(linkOption);
    if (WideCompareText(CommandLineSwitchValue(debugOption), debugValue) == 0)
        LogLink(link);
    return !link.isEmpty() && SendToOldestListener(messageName, BuildParamBlock(), 5s) == TDelivery::Accepted;
}
