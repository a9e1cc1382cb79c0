#include "foundation/system/message_handlers.h"

#include <QCoreApplication>
#include <QPointer>

namespace {

// Asks the handlers in the order in which they were made. (Filters of their own would be asked in reverse.)
class TObjectMethodeManager : public QObject
{
public:
    using QObject::QObject;

    void AddHandler(TObjectMethodeHandler* handler) { m_handlers += handler; }
    void RemoveHandler(TObjectMethodeHandler* handler) { m_handlers.removeOne(handler); }

    bool DispatchMessage(QObject* receiver, QEvent* event)
    {
        // A handler may delete itself and others, or change its own function.
        const QList<TObjectMethodeHandler*> handlers = m_handlers;
        for (const TObjectMethodeHandler* handler : handlers) {
            if (!m_handlers.contains(handler))
                continue;
            const TObjectMethodeHandler::TOnMessage onMessage = handler->OnMessage();
            if (onMessage && onMessage(receiver, event))
                return true;
        }
        return false;
    }

    bool eventFilter(QObject* receiver, QEvent* event) override { return DispatchMessage(receiver, event); }

private:
    QList<TObjectMethodeHandler*> m_handlers;
};

QPointer<TObjectMethodeManager> manager;  // lives and ends with the application

}  // namespace

TObjectMethodeHandler::TObjectMethodeHandler(QObject* owner) : QObject(owner)
{
    if (!manager) {
        manager = new TObjectMethodeManager(QCoreApplication::instance());
        QCoreApplication::instance()->installEventFilter(manager);
    }
    manager->AddHandler(this);
}

TObjectMethodeHandler::~TObjectMethodeHandler()
{
    if (manager)
        manager->RemoveHandler(this);
}
