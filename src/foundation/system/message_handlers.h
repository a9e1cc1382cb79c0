// TObjectMethodeHandler: sees every event of the application before its receiver does.
#pragma once

#include <QList>
#include <QObject>
#include <functional>

class TObjectMethodeHandler : public QObject
{
public:
    using TOnMessage = std::function<bool(QObject* receiver, QEvent* event)>;  // true: nobody else gets it

    explicit TObjectMethodeHandler(QObject* owner = nullptr);  // needs the application
    ~TObjectMethodeHandler() override;

    void SetOnMessage(const TOnMessage& onMessage) { m_onMessage = onMessage; }
    const TOnMessage& OnMessage() const { return m_onMessage; }

private:
    TOnMessage m_onMessage;
};
