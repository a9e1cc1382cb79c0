/*
 * Builds link commands for parts and sends commands to a viewer that is already running.
 */
#include "frame/link_command.h"

#include "foundation/system/process_endpoint.h"
#include "foundation/text/encodings.h"

std::optional<bool> SendLinkCommand(TLinkRequest request, const QString& command)
{
    using namespace std::chrono_literals;
    // The number is written in decimal, so Show goes out as 18965.
    const QByteArray message = WideToUtf8(QString::number(int(request)) + u'\t' + command);
    const std::optional<qint32> answer = AskOldestListener(linkChannelName, message, 5s);
    return answer ? std::optional(*answer != 0) : std::nullopt;
}

QString LinkToPart(const TAssemblyKey& assembly, const TMaterialKey& material, const QString& sheet)
{
    QStringList fields = {"E", assembly.number, assembly.version, material.number, material.version, sheet};
    // Only empty fields at the end go, since those between hold the places of the others. The "E"
    // ends the loop at the latest.
    while (fields.last().isEmpty())
        fields.removeLast();
    return fields.join(u'\t');
}

QString LinkCommandOfOption(const QString& link)
{
    const QStringList fields = link.split(u',');
    // A missing field reads as empty: "4711,,0815" becomes E, 4711, an empty field and 0815.
    return LinkToPart({fields.value(0), fields.value(1)}, {fields.value(2), fields.value(3)});
}
