/*
 * Rolls back what plug-ins leave open, by going back to the transaction count from before they
 * began. A TPluginTransactions object does so for a single call, and a timer does it for a
 * transaction noted by NoteStart.
 */
#include "plugins/plugin_transactions.h"

#include "database/catalogue_database.h"
#include "foundation/system/failure_log.h"
#include "frame/arv_form.h"
#include "interface/forms/foreign_call.h"
#include "interface/style/application.h"
#include "plugins/plugin_loader.h"

#include <QTimer>
#include <optional>

using namespace std::chrono_literals;

namespace {

struct TOpenTransaction
{
    int countBefore;
    int eventDepth;  // of the event that the plug-in has begun it in
    // Lives as long as the record, so emplace begins the waiting of user actions and reset ends
    // it.
    TForeignCall call = {};
};

std::optional<TOpenTransaction> openTransaction;

TArvDbs* DatabaseOfPlugins()
{
    const TArvForm* owner = PluginManagerOwnerForm();
    return owner ? &owner->GetDbs() : nullptr;
}

int CountTransactions() { return DatabaseOfPlugins() ? DatabaseOfPlugins()->GetTransactionCount() : 0; }

void RollbackTo(int count)
{
    if (CountTransactions() <= count)
        return;
    LogFailure("A plug-in hasn't ended its transaction. It is rolled back");
    while (CountTransactions() > count)
        DatabaseOfPlugins()->Rollback();
}

void EndForgotten()
{
    // With a transaction begun at depth 2, a tick at depth 3 comes from inside that event, so the
    // plug-in is still at work; at 2 or less the event is over.
    if (openTransaction && TNqApplication::EventDepth() <= openTransaction->eventDepth)
        RollbackTo(openTransaction->countBefore);
    TPluginTransactions::NoteEnd();
}

QTimer& Watch()
{
    static auto* timer = [] {
        auto* made = new QTimer(QCoreApplication::instance());
        made->setInterval(50ms);
        made->callOnTimeout(EndForgotten);
        return made;
    }();
    return *timer;
}

}  // namespace

TPluginTransactions::TPluginTransactions() : m_countBefore(CountTransactions()) {}

void TPluginTransactions::Rollback() const
{
    RollbackTo(m_countBefore);
    NoteEnd();
}

void TPluginTransactions::NoteStart(const TArvDbs& dbs)
{
    if (openTransaction)
        return;
    // The count already includes the new transaction: 3 now means 2 before.
    openTransaction.emplace(dbs.GetTransactionCount() - 1, TNqApplication::EventDepth());
    Watch().start();
}

void TPluginTransactions::NoteEnd()
{
    if (!openTransaction || CountTransactions() > openTransaction->countBefore)
        return;
    openTransaction.reset();
    Watch().stop();
}
