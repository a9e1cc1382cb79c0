/*
 * Manages the life of the engine: making it for the configured type, logging in, counting
 * transaction levels and closing. Opening goes through one private method, which does nothing
 * while a connection stands, so whoever wants another login closes first. Engine and level count
 * sit in one shared object, because an update database may borrow the engine of the main one. The
 * transaction classes at the end build on that count, and can wait for other writers without
 * blocking a window.
 */
#include "sql/connection.h"

#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "sql/driver_registry.h"
#include "sql/stored_login.h"

#include <QDeadlineTimer>
#include <QDebug>
#include <QScopeGuard>
#include <QThread>

using namespace std::chrono_literals;

// Name and caption of a type have the same index in both lists.
static void ListTypes(QStringList& names, QStringList& captions, bool isLocalOnly)
{
    names.clear();
    captions.clear();
    for (const TDriverType& type : RegisteredDrivers()) {
        if (isLocalOnly && !type.isLocal)
            continue;
        names += type.name;
        captions += type.GetCaption();
    }
}

void TArvDbsNat::ListDatabaseTypes(QStringList& names, QStringList& captions)
{
    ListTypes(names, captions, false);
}

void TArvDbsNat::ListLocalDatabaseTypes(QStringList& names, QStringList& captions)
{
    ListTypes(names, captions, true);
}

bool TArvDbsNat::IsDatabaseTypeAvailable(const QString& typeName)
{
    const TDriverType* type = FindDriver(typeName);
    return type && type->isClientAvailable();
}

QString TArvDbsNat::GetTypeUnavailableMessage(const QString& typeName)
{
    if (const TDriverType* type = FindDriver(typeName))
        return TranslateText(type->unavailableText, "EN");
    return TranslateText("!!Unbekannter Datenbanktyp: ", "EN") + typeName;
}

TArvDbsDataBase& TArvDbsNat::GetDataBase()
{
    if (!m_engine->driver)
        CreateDriver(m_config.GetDatabaseType());
    return *m_engine->driver;
}

void TArvDbsNat::CreateDriver(const QString& typeName)
{
    const TDriverType* type = FindDriver(typeName);
    if (!type)
        throw NqException(TranslateText("!!Unbekannter Datenbanktyp: ") + typeName);
    // Comes after the check, so an unknown type leaves the old connection alone. It must come
    // before the new driver is stored: it gives up a borrowed engine, which would otherwise be
    // replaced for its owner too.
    Close();
    m_engine->driver = type->create(m_config);
    m_engine->typeName = typeName;
}

bool TArvDbsNat::IsNativeDatabaseType(const QString& typeName)
{
    return !QStringList{"APOLLO", "Oracle", "MySQL", "MSQL"}.contains(typeName);
}

void TArvDbsNat::SetConnected(bool open)
{
    if (open)
        Open();
    else
        Close();
}

void TArvDbsNat::Open(TOpenFor purpose)
{
    Open(m_login, m_askLogin ? TAskLogin::AtOnce : TAskLogin::WhenRefused, purpose);
}

void TArvDbsNat::Reconnect(TOpenFor purpose)
{
    Close();
    if (const std::optional<TLogin> stored = ReadLoginInfo(m_config, m_config.GetDatabaseType()))
        Open(*stored, TAskLogin::WhenRefused, purpose);
    else
        Open(purpose);
}

// A refusal brings no second attempt; like other errors of opening, it is told to the user and not
// thrown.
void TArvDbsNat::LoginAs(const TLogin& login)
{
    Close();
    Open(login, TAskLogin::Never);
}

void TArvDbsNat::SetLogin(const TLogin& login)
{
    m_login = login;
    // Without a user name there is nothing to try, so the login is asked for at once.
    m_askLogin = login.user.isEmpty();
}

// Always with a new engine: the configured type may have changed.
void TArvDbsNat::Open(const TLogin& login, TAskLogin ask, TOpenFor purpose)
{
    if (IsConnected() || m_config.GetProjectFileName().isEmpty())
        return;
    if (!IsConfiguredTypeAvailable())
        throw NqException("ERROR!: The database can not be opened, because of an problem with the database "
                          "driver:\r\n\r\n" +
                          GetConfiguredTypeUnavailableMessage());
    CreateDriver(m_config.GetDatabaseType());
    m_engine->driver->SetPurpose(purpose);
    ++m_connectionNumber;
    try {
        // Only a login that worked is kept. From then on, opening again tries it first and asks
        // when that fails.
        if (const std::optional<TLogin> used = Connect(login, ask)) {
            m_login = *used;
            m_askLogin = false;
            StoreNewPassword(m_config, m_login);
        }
        // The connection was lost in the middle of a transaction, which goes on.
        if (IsConnected() && m_engine->transactionCount > 0)
            m_engine->driver->StartTransaction();
        ShareEngineWithUpdate();
    } catch (const NqException& error) {
        TUserPrompts::Current().Tell(error.Text(), TPromptKind::Error);
    }
    FireConnectEvent();
}

// May try twice: first with the given login, then, if that throws and the caller allows it, once
// more with a question to the user. An error of the second attempt goes to the caller.
std::optional<TLogin> TArvDbsNat::Connect(const TLogin& login, TAskLogin ask)
{
    try {
        return m_engine->driver->Connect(login, ask == TAskLogin::AtOnce);
    } catch (const NqException&) {
        if (ask != TAskLogin::WhenRefused)
            throw;
    }
    return m_engine->driver->Connect(login, true);
}

void TArvDbsNat::Close()
{
    m_rowMemory.Forget();
    // A borrowed engine is only let go, since its owner may still use it. The fresh one has no
    // driver, so the method ends at the next test, without a disconnect or an event.
    if (std::exchange(m_borrowsEngine, false))
        m_engine = std::make_shared<TEngine>();
    // The transaction count stays as it is here. When a connection was lost, opening a new one
    // relies on it to start the transaction again.
    if (!IsConnected())
        return;
    QString failure;
    try {
        // Levels still open are committed together, however many there are. The count is 0 before
        // the commit, so it is right even if that throws; the error is told after disconnecting.
        if (std::exchange(m_engine->transactionCount, 0) > 0)
            m_engine->driver->Commit();
    } catch (const NqException& error) {
        failure = error.Text();
    }
    m_engine->driver->Disconnect();
    FireConnectEvent();
    if (!failure.isEmpty())
        TUserPrompts::Current().Tell(failure, TPromptKind::Error);
}

void TArvDbsNat::FireConnectEvent() const
{
    const auto handler = OnConnect;  // it may remove itself
    if (ConnectEventsEnabled && handler)
        handler();
}

void TArvDbsNat::StartTransaction()
{
    if (m_engine->transactionCount == 0)
        GetDataBase().StartTransaction();
    // Counted only once the engine has started; if that throws, no level is left behind.
    ++m_engine->transactionCount;
}

void TArvDbsNat::Commit()
{
    // Two starts make the count 2; the first commit lowers it to 1, and only the second reaches
    // the engine. A call without an open level does nothing.
    if (m_engine->transactionCount > 0 && --m_engine->transactionCount == 0)
        m_engine->driver->Commit();
}

void TArvDbsNat::Rollback()
{
    // The remembered rows may come from writes that are now taken back.
    m_rowMemory.Forget();
    if (m_engine->transactionCount > 0 && --m_engine->transactionCount == 0)
        m_engine->driver->Rollback();
}

// The other constructor has finished before this body runs, so if waiting for the tables throws,
// the destructor still runs and gives the level back.
TArvTransaction::TArvTransaction(TArvDbsNat& database, const QStringList& writtenTables)
    : TArvTransaction(database)
{
    database.GetDataBase().BeginWritingAll(writtenTables);
    database.GetRowMemory().Forget();  // others may have written while it waited
}

TArvTransaction::~TArvTransaction()
{
    if (!m_database)
        return;
    // An exception that left a destructor would end the program, so it goes to the log.
    try {
        m_database->Rollback();
    } catch (const std::exception& error) {
        LogFailure("A transaction could not be rolled back", error);
    }
}

static std::unique_ptr<TArvTransaction> BeginAtOnce(TArvDbsNat& database, const QStringList& writtenTables)
{
    // Set up before waiting is switched off, so it is switched on again on every way out, also
    // when another exception passes through.
    const auto waitAgain = qScopeGuard([&] { database.GetDataBase().SetWaitsForOthers(true); });
    database.GetDataBase().SetWaitsForOthers(false);
    try {
        return std::make_unique<TArvTransaction>(database, writtenTables);
    } catch (const TKeptOut&) {
        return {};
    }
}

std::unique_ptr<TArvTransaction> BeginWhenFree(TArvDbsNat& database, const QStringList& writtenTables,
                                               const std::function<bool(const QString& text)>& goesOn)
{
    QString text = "!!Warten auf einen anderen Benutzer, der diese Daten gerade ändert";
    while (true) {
        if (auto transaction = BeginAtOnce(database, writtenTables))
            return transaction;
        // Between two attempts the function is asked about every 20 ms for a quarter of a second,
        // so a cancel is noticed quickly. If the first attempt succeeds, it is not called at all.
        for (QDeadlineTimer pause(250ms); !pause.hasExpired(); QThread::msleep(20))
            if (!goesOn(std::exchange(text, {})))
                return {};
    }
}
