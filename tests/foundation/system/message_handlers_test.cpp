/*
 * Checks that handlers see an event before its receiver does, that one of them can keep it from
 * the rest, and that they may be deleted while it is under way. The test object is the receiver
 * itself, and sendEvent() returns after delivery, so m_seen then holds the complete order.
 */
#include "foundation/system/message_handlers.h"

#include "support/test_runner.h"

class TMessageHandlersTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { m_seen.clear(); }
    void AsksInOrderUntilOneTakesTheEvent();
    void HandlersMayGoAwayMeanwhile();

private:
    // Notes the name for every event of the kind that the tests send.
    TObjectMethodeHandler::TOnMessage Note(const QString& name, bool takes = false)
    {
        return [this, name, takes](QObject*, QEvent* event) {
            // Handlers are asked about other events too, which would otherwise get into the list.
            if (event->type() != QEvent::User)
                return false;
            m_seen += name;
            return takes;
        };
    }

    void Send()
    {
        QEvent event(QEvent::User);
        QCoreApplication::sendEvent(this, &event);
    }

    bool event(QEvent* event) override
    {
        if (event->type() == QEvent::User)
            m_seen += "receiver";
        return QObject::event(event);
    }

    QStringList m_seen;
};

void TMessageHandlersTest::AsksInOrderUntilOneTakesTheEvent()
{
    TObjectMethodeHandler first;
    // Has no function and must simply be passed over.
    const TObjectMethodeHandler without;
    TObjectMethodeHandler second;
    first.SetOnMessage(Note("first"));
    second.SetOnMessage(Note("second"));
    Send();
    // A new function keeps the handler's place in the order. It takes the event, so neither
    // "second" nor the receiver follows.
    first.SetOnMessage(Note("first takes", true));
    Send();
    QCOMPARE(m_seen, QStringList({"first", "second", "receiver", "first takes"}));
}

void TMessageHandlersTest::HandlersMayGoAwayMeanwhile()
{
    auto* first = new TObjectMethodeHandler;
    auto* second = new TObjectMethodeHandler;
    TObjectMethodeHandler third;
    first->SetOnMessage([=, this, name = QString("first")](QObject*, QEvent* event) {
        if (event->type() != QEvent::User)
            return false;
        // Deletes a handler that is still to be asked, then the one whose function is running. The
        // name is read after that, so the function with its captures has to stay alive until it
        // returns.
        delete second;
        delete first;
        m_seen += name;
        return false;
    });
    second->SetOnMessage(Note("second"));
    third.SetOnMessage(Note("third"));
    Send();
    QCOMPARE(m_seen, QStringList({"first", "third", "receiver"}));
}

ORVANE_TEST(TMessageHandlersTest)
#include "message_handlers_test.moc"
