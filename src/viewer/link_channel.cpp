/*
 * Writes link commands as tab-separated text and puts them to a listener on the link channel.
 */
#include "viewer/link_channel.h"

#include "foundation/system/process_endpoint.h"
#include "foundation/text/encodings.h"

std::optional<bool> SendLinkCommand(TLinkRequest request, const QString& command)
{
    using namespace std::chrono_literals;
    const QByteArray message = WideToUtf8(QString::number(int(request)) + u'\t' + command);
    const std::optional<qint32> answer = AskOldestListener(linkChannelName, message, 5s);
    // Without an answer the result is nullopt, so that silence differs from a refusal.
    return answer ? std::optional(*answer != 0) : std::nullopt;
}

// "A,1,B,2,5" becomes E, A, 1, B and 2 with tabs between; what follows the fourth value is
// dropped.
QString LinkCommandOfOption(const QString& link) { return "E\t" + link.split(u',').mid(0, 4).join(u'\t'); }
