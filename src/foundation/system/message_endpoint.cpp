/*
 * Carries data blocks between processes over named listeners. Each endpoint listens under a name
 * made from its random number, and with a caption also under a second name that answers with that
 * number. A sender first turns the caption into an address, then asks that address with the
 * serialized message.
 */
#include "foundation/system/message_endpoint.h"

#include "foundation/system/message_pump.h"

#include <QDataStream>
#include <QRandomGenerator>
#include <QThread>

namespace {

QString AddressName(quint32 address) { return "address-" + QString::number(address); }

QString CaptionName(const QString& caption) { return "caption-" + caption; }

// The blocking question runs in a thread of its own, so that this one can go on handling messages.
// The lambda holds references to locals: wait() must come before the answer is read and before
// they go.
std::optional<qint32> AskAndServe(const QString& name, const QByteArray& question,
                                  std::chrono::milliseconds timeout)
{
    std::optional<qint32> answer;
    const std::unique_ptr<QThread> asker(
        QThread::create([&] { answer = AskOldestListener(name, question, timeout); }));
    asker->start();
    LetMessagesThroughUntil([&] { return asker->isFinished(); }, timeout);
    asker->wait();
    return answer;
}

}  // namespace

TMessageEndpoint::TMessageEndpoint(const QString& caption)
    : m_address(QRandomGenerator::system()->bounded(1u, std::numeric_limits<quint32>::max())),
      m_listener(AddressName(m_address))
{
    m_listener.OnQuestion = [this](const QByteArray& bytes) {
        TDataMessage message;
        QDataStream stream(bytes);
        stream >> message.sender >> message.word >> message.data;
        if (stream.status() == QDataStream::Ok && OnMessage)
            OnMessage(message);
        return 0;
    };
    if (!caption.isEmpty()) {
        m_captionListener = std::make_unique<TProcessListener>(CaptionName(caption));
        m_captionListener->OnQuestion = [this](const QByteArray&) { return qint32(m_address); };
    }
}

quint32 TMessageEndpoint::Find(const QString& caption, std::chrono::milliseconds timeout)
{
    // The address crosses as a signed number and is cast back without loss: 3000000000 travels as
    // -1294967296.
    return quint32(AskAndServe(CaptionName(caption), "?", timeout).value_or(0));
}

bool TMessageEndpoint::Send(quint32 target, quint32 word, const QByteArray& data,
                            std::chrono::milliseconds timeout) const
{
    QByteArray bytes;
    QDataStream(&bytes, QIODevice::WriteOnly) << m_address << word << data;
    return AskAndServe(AddressName(target), bytes, timeout).has_value();
}
