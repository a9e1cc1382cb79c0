// The endpoint between processes of one user: those that listen under a name, and those that send to them.
#pragma once

#include <QLocalServer>
#include <QObject>
#include <chrono>
#include <functional>
#include <optional>

// TProcessListener: listens while it lives. Several may listen under one name; the oldest gets the messages.
class TProcessListener : public QObject
{
    Q_OBJECT

public:
    explicit TProcessListener(const QString& name);

    bool IsListening() const { return m_server.isListening(); }  // when it does not, the log says why
    void StopListening() { m_server.close(); }                   // senders go to the next oldest

    std::function<qint32(const QByteArray& message)> OnQuestion;  // the answer for a sender that asks

signals:
    void MessageReceived(const QByteArray& message);

private:
    void GreetSenders();
    void Read(QLocalSocket& sender);

    QLocalServer m_server;
};

enum class TDelivery
{
    Accepted,
    NobodyListens,
    NoAnswer  // in time; the message will not be carried out later either
};

// Needs no event loop.
TDelivery SendToOldestListener(const QString& name, const QByteArray& message,
                               std::chrono::milliseconds timeout);
// The same with the listener's answer; none when that did not come in time.
std::optional<qint32> AskOldestListener(const QString& name, const QByteArray& message,
                                        std::chrono::milliseconds timeout);
