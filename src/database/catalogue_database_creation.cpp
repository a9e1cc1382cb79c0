/*
 * Creates the tables of a catalogue database and empties them again. CreateDataBase switches the
 * configuration to the wanted data version and hands the description built from it to
 * CreateTables, which also serves EmptyTables with the current description. CreateTables connects
 * if need be, sends each table to the catalogue or to the active update, and lets WriteIdentity
 * record version, user and string type when the catalogue itself was changed. The data version
 * must be set before the description is built, because both the tables and the identity depend on
 * it.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <algorithm>

bool TArvDbs::CreateDataBase(int dataVersion, const QStringList& tables, QStringList* warnings,
                             const TCreationEvent& progress)
{
    // The data version must not change under an open connection, so a refused close ends the call
    // before anything was touched.
    if (!CloseDataBase(false))
        return false;
    TArvConfig& config = GetConfig();
    const int oldVersion = config.GetDataVersion();
    try {
        config.SetDataVersion(dataVersion);
        const TArvDataBaseDescription description = config.BuildDataBaseDescription();
        QStringList names = tables;
        // An empty list stands for the whole description.
        if (names.isEmpty())
            for (const TArvDataBaseTable& table : description.tables)
                names += table.Name();
        if (CreateTables(description, names, warnings, progress))
            return true;
    } catch (...) {
        config.SetDataVersion(oldVersion);
        throw;
    }
    // Reached when CreateTables returned false. The new data version stays only after success;
    // failure and exceptions both bring back the old one.
    config.SetDataVersion(oldVersion);
    return false;
}

bool TArvDbs::CreateTables(const TArvDataBaseDescription& description, const QStringList& tables,
                           QStringList* warnings, const TCreationEvent& progress)
{
    const QScopedValueRollback noConnectEvents(ConnectEventsEnabled, false);
    const QScopedValueRollback noNotifications(NotifyChanges, false);
    const QScopedValueRollback creating(CreatingTables, true);
    // Notes the connection state before SetConnected below. Being declared after the three flags,
    // the guard runs before they are restored, so closing again happens with connect events still
    // off.
    const auto closeAgain = qScopeGuard([this, wasConnected = IsConnected()] {
        if (!wasConnected)
            TArvDbsNat::SetConnected(false);
    });
    SetConnected(true);
    if (!IsConnected())
        return false;

    // With no names at all, all_of is true and the catalogue counts as unchanged.
    const bool changesCatalogue = !std::ranges::all_of(tables, IsUserDataTable);
    const bool changesUpdate = changesCatalogue && IsUpdateDataBaseActive();
    TArvTransaction transaction(*this);
    std::optional<TArvTransaction> updateTransaction;
    if (changesUpdate)
        updateTransaction.emplace(*GetUpdateDataBase());
    int done = 0;
    // The description sets the order of creation, not the caller's list, and names it does not
    // know are passed over.
    for (const TArvDataBaseTable& table : description.tables) {
        if (!tables.contains(table.Name()))
            continue;
        // Called before the table is made, with a count from zero: two tables report 0 of 2, then
        // 1 of 2.
        if (progress)
            progress(done++, int(tables.size()));
        (changesUpdate && !IsUserDataTable(table.Name()) ? *GetUpdateDataBase() : *this)
            .CreateTable(table, warnings);
    }
    if (changesCatalogue && !changesUpdate)
        WriteIdentity(warnings);
    // The update commits first. If that throws, the catalogue's own transaction has not been
    // committed either.
    if (updateTransaction)
        updateTransaction->Commit();
    transaction.Commit();
    return true;
}

void TArvDbs::WriteIdentity(QStringList* warnings)
{
    const int dataVersion = GetConfig().GetDataVersion();
    if (dataVersion < firstWith::KeyValues || !TableExists(KEYVALUE))
        return;
    WriteKeyValue("PersistStringType", NqPersistStringTypeToString(GetDataBase().GetPersistStringType()));
    // The version is an integer in tenths, so 32 is written as 3.2.
    WriteKeyValueFloat("DATABASE\\Version", dataVersion / 10.0);
    WriteKeyValue("Version", GetFileVersion({}));
    WriteKeyValue("USER", GetCurrentUserName(true));
    const QStringList failures = TestStringRoundTrip();
    if (warnings)
        *warnings += failures;
}

QStringList TArvDbs::TestStringRoundTrip()
{
    const auto comesBack = [this](const QString& text) {
        WriteKeyValue("UnicodeTest", text);
        return ReadKeyValue("UnicodeTest") == text;
    };
    QStringList failures;
    if (GetConfig().GetDataVersion() < firstWith::KeyValues)
        return failures;
    if (!comesBack(u"8-Bit-Test: \u00C4"_qs))
        failures += TranslateText("!!Latin1-Test fehlgeschlagen");
    // Both characters end in the byte C4, like the one above. Storage that keeps only the low byte
    // returns a different text and fails here, though it passes the first test.
    if (!comesBack(u"16-Bit-Test: \u04C4\u67C4"_qs))
        failures += TranslateText("!!Unicode-Test fehlgeschlagen");
    return failures;
}

void TArvDbs::EmptyTables(const QStringList& tables)
{
    const auto recreate = [&] {
        try {
            return CreateTables(*GetConfig().GetDataBaseDescription(), tables);
        } catch (const NqException&) {
            return false;  // deleting the rows does as well
        }
    };
    // Recreating is tried only if the configuration asks for it. A false result or an NqException
    // leads to deleting the rows instead.
    const bool areNew = GetConfig().Read(keys::CreateOnDelete) && recreate();
    TArvTransaction transaction(*this);
    if (!areNew)
        for (const QString& table : tables)
            OwnerOfTable(table).EmptyTable(table);
    DeleteTextsOfTables(tables);
    transaction.Commit();
}

bool TArvDbs::IsTableEmpty(const QString& table)
{
    // One row is enough to decide. Without a connection or without the table the answer is false,
    // so false does not prove that there are rows.
    return IsConnected() && TableExists(table) && GetDataBase().OpenTable(table, {}, 1).Eof();
}
