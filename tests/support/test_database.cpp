/*
 * Opens an empty catalogue database in a temporary folder, and can put a watched engine under it.
 * While a TEngineSpy lives, the registry's "ADSTABLE" entry makes engines that hold a reference to
 * it: they note or count calls in its fields, fail where its field failing says so, and otherwise
 * hand the work to the real local engine. The spy therefore has to be there before the database,
 * and has to outlive it.
 */
#include "support/test_database.h"

#include "drivers/drivers.h"
#include "drivers/local_engine.h"
#include "foundation/system/errors.h"
#include "sql/driver_registry.h"

namespace {

class TSpiedEngine : public TArvDbsDataBaseADSTable
{
public:
    TSpiedEngine(TEngineSpy& spy, TArvConfig& config) : TArvDbsDataBaseADSTable(config), m_spy(spy) {}

    std::optional<TLogin> Connect(const TLogin& login, bool askLogin) override
    {
        const auto check = [this](const TLogin& tried) {
            return tried.password == m_spy.password ? QString() : QString("refused");
        };
        Call("Connect");
        // Without a password in the spy there is no prompt, even if the caller allows one.
        const bool asks = askLogin && !m_spy.password.isEmpty();
        const std::optional<TLogin> used =
            asks ? TUserPrompts::Current().AskLogin("Login", login, check) : std::optional(login);
        // A cancelled prompt goes back to the caller as an empty login, before the real engine is
        // touched.
        if (!used)
            return used;
        // A login that came without a prompt has not been checked yet. One with the wrong password
        // ends here.
        if (!check(*used).isEmpty())
            throw NqException(check(*used));
        return TArvDbsDataBaseADSTable::Connect(*used, false);
    }
    void Disconnect() override
    {
        Call("Disconnect");
        TArvDbsDataBaseADSTable::Disconnect();
    }
    void StartTransaction() override
    {
        Call("StartTransaction");
        TArvDbsDataBaseADSTable::StartTransaction();
    }
    void Commit() override
    {
        // This calls the base class, so that calls shows no "Rollback". Call then notes "Commit"
        // and throws, and the real commit is not reached.
        if (m_spy.failing == "Commit")  // as a real one, it takes everything back
            TArvDbsDataBaseADSTable::Rollback();
        Call("Commit");
        TArvDbsDataBaseADSTable::Commit();
        // The real commit is done by now: the data is stored, though the caller gets an exception.
        if (m_spy.failing == "Answer")
            throw TUnansweredCommit("unanswered");
        // The failure arms the next one: this commit returns normally, and later selects and key
        // queries throw TConnectionCut.
        if (m_spy.failing == "Away")
            m_spy.failing = "Read";
    }
    void Rollback() override
    {
        Call("Rollback");
        TArvDbsDataBaseADSTable::Rollback();
    }
    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) override
    {
        FailIf("CreateTable " + table.Name());
        TArvDbsDataBaseADSTable::CreateTable(table, warnings);
    }
    void DeleteRecords(const QString& table, const TArvKey& key) override
    {
        FailIf("DeleteRecords " + table);
        TArvDbsDataBaseADSTable::DeleteRecords(table, key);
    }
    TArvDbsQuery CreateAbfrageSql(const TSqlSelect& select) override
    {
        FailIf("Read");
        ++m_spy.selectCount;
        return TArvDbsDataBaseADSTable::CreateAbfrageSql(select);
    }
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order) override
    {
        FailIf("Read");
        ++m_spy.keyCount;
        return TArvDbsDataBaseADSTable::OpenQuery(table, key, order);
    }
    qint64 GetMaxBlobSize() const override { return m_spy.maxBlobSize; }

private:
    void Call(const QString& operation)
    {
        // Noted before it can fail, so calls also holds the attempt that failed.
        m_spy.calls += operation;
        FailIf(operation);
    }
    void FailIf(const QString& operation) const
    {
        if (operation != m_spy.failing)
            return;
        if (operation == "Read")
            throw TConnectionCut(operation + " failed");
        throw NqException(operation + " failed");
    }

    TEngineSpy& m_spy;
};

}  // namespace

TTestDatabase::TTestDatabase(int dataVersion)
{
    // Registering again would replace the entry of a living spy with the plain engine.
    if (!FindDriver("ADSTABLE"))
        RegisterDrivers();
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    dbs.CreateDataBase(dataVersion);
    dbs.SetConnected(true);
}

TArvRecord MakeRecord(const TArvKey& values)
{
    TArvRecord record;
    for (const TArvKeyField& field : values)
        record.SetValue(field.name, field.value);
    return record;
}

QString ErrorOf(const std::function<void()>& work)
{
    try {
        work();
    } catch (const NqException& error) {
        return error.Text();
    }
    return {};
}

TEngineSpy::TEngineSpy()
{
    RegisterDrivers();
    TDriverType type = *FindDriver("ADSTABLE");
    // Both lambdas keep this pointer and read the fields at each call, so a test can change them
    // later. The destructor has to put the plain entry back.
    type.isClientAvailable = [this] { return isAvailable; };
    type.create = [this](TArvConfig& config) { return std::make_unique<TSpiedEngine>(*this, config); };
    RegisterDriver(type);
}

TEngineSpy::~TEngineSpy() { RegisterDrivers(); }
