/*
 * Carries a database over in two halves: the export writes each described table into files in a
 * folder, and the import makes the tables and fills them from there. Both halves call Begin and
 * then run their tables through ForEachTable, with Progress called between rows; these two let
 * messages through and end the work once the abort flag is set. The functions before them decide
 * whether a database may be replaced and which tables keep their rows. The import fills and
 * converts its tables in one transaction, so a failure there leaves no half-filled database.
 */
#include "installer/network/database_transfer.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/table_files.h"
#include "drivers/server_settings.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/user_tables.h"

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTimer>
#include <algorithm>
#include <sys/stat.h>

namespace {

using namespace std::chrono_literals;

bool Confirm(const QStringList& texts, TPromptKind kind = TPromptKind::Confirmation)
{
    // Each part is translated by itself and then joined, so callers can mix texts with table names
    // and line breaks. Only PromptYes counts as agreement.
    QString question;
    for (const QString& text : texts)
        question += TranslateText(text);
    return TUserPrompts::Current().Ask(question, kind, PromptYes | PromptNo, PromptNo) == PromptYes;
}

// True when the table has rows. KEYVALUE doesn't count: a new database has values about itself there.
bool HasOwnRows(TArvDbs& dbs, const QString& table)
{
    // The order matters: IsTableEmpty is asked only about a table that exists.
    return table != KEYVALUE && dbs.TableExists(table) && !dbs.IsTableEmpty(table);
}

QString QuestionAboutCatalogue(TArvDbs& dbs)
{
    // A different catalogue is looked for first, so the user reads about that even where its
    // edition would also count as newer.
    if (const QString other = ReadOtherCatalogue(dbs); !other.isEmpty())
        return WideFormat(
            TranslateText("!!In dieser Datenbank ist ein anderer Katalog, mit der CD-Kennung %s. "
                          "Er wird für alle Benutzer ersetzt. Wählen Sie besser eine andere "
                          "Datenbank. Möchten Sie trotzdem fortfahren?"),
            {other});
    if (HoldsNewerEdition(dbs))
        return "!!In dieser Datenbank ist eine neuere Ausgabe des Katalogs. Sie wird für alle Benutzer durch "
               "die ältere ersetzt. Installieren Sie besser die neuere auch hier. Möchten Sie trotzdem "
               "fortfahren?";
    return "!!In dieser Datenbank ist bereits ein Katalog. Er wird ersetzt. Die Notizen und Bestellungen "
           "aller Benutzer bleiben erhalten. Installieren Sie diese Ausgabe auch auf den anderen Computern, "
           "damit sie die neuen Dokumente zeigen. Möchten Sie fortfahren?";
}

// The tables that stay are part of it: without them, the user has agreed to lose everything.
QString DescribeCatalogue(TArvDbs& dbs)
{
    // A database without rows gives an empty text. That equals an agreedCatalogue that is still
    // empty, so MayReplaceCatalogue lets it pass without a question.
    if (!HasRows(dbs))
        return {};
    // A change in any of these parts gives a different text, and with it a new question.
    return QStringList{PlaceOnServer(dbs.GetConfig()), GetCatalogueEdition(dbs), ReadOtherCatalogue(dbs),
                       ListTablesToKeep(dbs).join(u',')}
        .join(u'|');
}

}  // namespace

bool HasRows(TArvDbs& dbs)
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    return std::ranges::any_of(description->tables,
                               [&](const TArvDataBaseTable& table) { return HasOwnRows(dbs, table.Name()); });
}

QStringList ListTablesToKeep(TArvDbs& dbs)
{
    // Without rows there is nothing to keep, and the empty list makes CreateDataBase make all
    // tables anew.
    if (!HasRows(dbs))
        return {};
    QStringList tables = TUserTables::TablesToKeep(dbs.GetConfig());
    if (HoldsThisEdition(dbs) && !tables.contains(PREISE))
        tables += PREISE;  // these can only be newer
    // A table that doesn't exist has to be created and filled, so it can't be kept. An empty
    // PREISE is taken out too, so that the import fills it from the folder.
    tables.removeIf([&](const QString& table) {
        return !dbs.TableExists(table) || (table == PREISE && dbs.IsTableEmpty(table));
    });
    return tables;
}

bool MayReplaceDatabase(TArvDbs& dbs, const QStringList& keptTables)
{
    // Without rows nobody is asked. With an empty list of kept tables the question says that all
    // data are deleted; otherwise it tells which catalogue is there.
    return !HasRows(dbs) ||
           Confirm({keptTables.isEmpty()
                        ? "!!Diese Aktion löscht alle Daten der Datenbank möchten Sie fortfahren?"
                        : QuestionAboutCatalogue(dbs)},
                   TPromptKind::Warning);
}

bool MayReplaceCatalogue(TArvDbs& dbs, QString& agreedCatalogue)
{
    // After a yes the loop reads the database again, as it may have changed while the question was
    // open. Say agreedCatalogue is empty and A is found: the user agrees, A is noted, and the
    // second pass finds A again and returns true. Had B arrived meanwhile, the user would be asked
    // about B. When this edition is there, no question comes at all.
    while (!HoldsThisEdition(dbs)) {
        const QString found = DescribeCatalogue(dbs);
        if (found == agreedCatalogue)
            return true;
        if (!MayReplaceDatabase(dbs, ListTablesToKeep(dbs)))
            return false;
        // Notes what was read before the question, since the user's answer was about that.
        agreedCatalogue = found;
    }
    return true;
}

bool LogInToReplaceCatalogue(TArvDbs& dbs, QString& agreedCatalogue)
{
    // The old connection has to go first, so that Open logs in for filling. What the user agreed
    // to before is passed on, and he is asked again only if this login finds something else.
    dbs.SetConnected(false);
    dbs.Open(TOpenFor::Filling);
    return dbs.IsConnected() && MayReplaceCatalogue(dbs, agreedCatalogue);
}

bool MakeRoomForExport(const TArvDataBaseDescription& description, const QString& folder)
{
    // The index file of KATALOG stands for a whole export. Other leftovers are deleted below
    // without a question, so that they can't mix with the new files.
    if (SafeFileExists(TableIndexFile(folder, KATALOG)) &&
        !Confirm({"!!In dem Verzeichnis befindet sich bereits ein Datenbankexport, möchten Sie diesen "
                  "überschreiben?"}))
        return false;
    DeleteTableFiles(description, folder);
    return true;
}

void TDatabaseTransfer::Begin()
{
    // An abort that was requested before Run is forgotten here. The default QDeadlineTimer has
    // already expired, so the first row is reported at once.
    m_isAborted = false;
    m_log.clear();
    m_lastNote.clear();
    m_pause = {};
}

void TDatabaseTransfer::Note(const QString& text)
{
    // The same text twice in a row gives one line in the log; it is logged again once another text
    // has come between.
    if (text.isEmpty() || text == m_lastNote)
        return;
    m_lastNote = text;
    m_log += FormatDateTime(QDateTime::currentDateTime(), "yyyy-mm-dd hh:nn:ss") + " | " + text;
}

bool TDatabaseTransfer::ForEachTable(const std::function<bool(const TArvDataBaseTable& table)>& work)
{
    const auto description = m_dbs.GetConfig().GetDataBaseDescription();
    const int count = description->tables.Count();
    int number = 0;
    for (const TArvDataBaseTable& table : description->tables) {
        const QString caption = m_dbs.GetConfig().GetTableCaption(table.Name());
        emit TableStarted(++number, count, caption);
        Note(caption);
        // Messages come before the check, so an abort clicked during the last table stops the work
        // before the next one begins. A false from the work ends the loop in the same way.
        LetMessagesThrough();
        if (m_isAborted || !work(table))
            return false;
    }
    return true;
}

TTableProgressEvent TDatabaseTransfer::Progress()
{
    // The returned function uses this object, so it must not outlive the transfer.
    return [this](int position, int total, const QString& text) {
        if (total <= 0)
            Note(text);
        // Reports at most about four times a second, as each report also handles messages. The
        // last row is always let through: of 1000 rows, number 1000 is reported even if 999 was
        // just skipped. Steps without a known total are reported each time, and logged too.
        if (total <= 0 || position == total || m_pause.hasExpired()) {
            m_pause.setRemainingTime(250ms);
            emit RowProgress(position, std::max(total, 0), text);
            LetMessagesThrough();
        }
        // False tells the caller to stop. The flag can change in LetMessagesThrough, which is
        // where a click on abort arrives.
        return !m_isAborted;
    };
}

bool TDatabaseExport::Run(const QString& folder)
{
    Begin();
    m_rowCounts.clear();
    const auto description = m_dbs.GetConfig().GetDataBaseDescription();
    if (!MakeRoomForExport(*description, folder))
        return false;

    // New files get no rights for group and others. The mask belongs to the whole process, so it
    // is put back on every way out.
    const mode_t othersMay = umask(S_IRWXG | S_IRWXO);
    const auto restoreRights = qScopeGuard([&] { umask(othersMay); });
    // Armed only after MakeRoomForExport, or else a user who wants to keep his earlier export
    // would lose it. It also works when an exception leaves Run.
    auto deleteHalf = qScopeGuard([&] { DeleteTableFiles(*description, folder); });
    if (!ForEachTable([&](const TArvDataBaseTable& table) { return ExportTable(table, folder); }))
        return false;
    deleteHalf.dismiss();
    return true;
}

bool TDatabaseExport::ExportTable(const TArvDataBaseTable& table, const QString& folder)
{
    QStringList messages;
    int rowCount = 0;
    const bool isDone = ExportTableToXml(
        m_dbs, table.Name(), folder, {.messages = &messages, .rowCount = &rowCount, .progress = Progress()});
    // Noted even when the table failed, so that the log can tell why.
    for (const QString& message : std::as_const(messages))
        Note(message);
    m_rowCounts[table.Name()] = rowCount;
    return isDone;
}

bool TDatabaseImport::Run(const QString& folder, int dataVersion)
{
    Begin();
    const bool wasOpen = m_dbs.IsConnected();
    // Needs only the folder and the configuration, so it is asked before the database is touched.
    if (!MayLackTables(folder, dataVersion))
        return false;
    m_dbs.SetConnected(true);
    if (!m_dbs.IsConnected() || !(IsReplacingAllowed || MayReplaceDatabase(m_dbs)))
        return false;

    bool isDone = false;
    {
        // Holds for the connections made and closed within this block. The one that is opened
        // again below raises its events as usual.
        const QScopedValueRollback noConnectEvents(m_dbs.ConnectEventsEnabled, false);
        isDone = CreateDataBase(dataVersion) && FillTables(folder);
        // Comes after FillTables has committed. A table that can't be converted doesn't turn the
        // import into a failure.
        if (isDone)
            ConvertKeptTables();
        m_dbs.SetConnected(false);
    }
    if (wasOpen)
        m_dbs.SetConnected(true);
    return isDone;
}

// Notes of older data versions look for their documents. What fails here, the next viewer tries again.
void TDatabaseImport::ConvertKeptTables()
{
    for (const QString& table : std::as_const(KeptTables))
        ConvertTable(m_dbs, table, false);
}

bool TDatabaseImport::MayLackTables(const QString& folder, int dataVersion) const
{
    const TArvDataBaseDescription description = m_dbs.GetConfig().BuildDataBaseDescription(dataVersion);
    // The version is a fraction and is wanted in tenths, so 3.5 becomes 35. Rounding keeps a
    // product that lies just below a whole number from losing a tenth.
    const TArvDataBaseDescription newest = DeclareBuiltInTables(qRound(keys::DataVersion.defaultValue * 10));
    QStringList missing = ListTablesWithXml(description, folder, true);
    missing.removeIf([&](const QString& table) {
        // The configuration may go on describing tables that only came with a later version.
        const bool cameLater = description.FindTable(table)->IsUserTable() && newest.HasTable(table);
        return cameLater || table == BAUGRUPPEN;
    });
    return missing.isEmpty() ||
           Confirm({"!!Für folgende Tabellen sind keine XML-Dateien vorhanden: ", "\r\n\r\n",
                    missing.join(", "), "\r\n\r\n", "!!Möchten Sie trotzdem fortfahren?"});
}

// With no kept tables, all described ones are made anew. With some, only those that don't exist
// are: if A, B and C are described, B is kept and the database has A and B, then only C is
// created. A stays in place and gets its rows within the transaction of FillTables.
bool TDatabaseImport::CreateDataBase(int dataVersion)
{
    QStringList tables;
    for (const TArvDataBaseTable& table : m_dbs.GetConfig().BuildDataBaseDescription(dataVersion).tables)
        if (KeptTables.isEmpty() || !m_dbs.TableExists(table.Name()))
            tables += table.Name();
    if (tables.isEmpty())
        return true;
    QStringList warnings;
    // Warnings are shown only when the creation worked. A no to them counts as a failure, and
    // FillTables doesn't run.
    return CreateDataBaseWithRetry(m_dbs, dataVersion, tables, &warnings) &&
           (warnings.isEmpty() || Confirm({"!!Warnungen bei erzeugen der Datenbank:", "\r\n",
                                           warnings.join("\r\n"), "\r\n\r\n", "!!Wollen sie fortfahren?"}));
}

bool TDatabaseImport::FillTables(const QString& folder)
{
    // A server ends a transaction that rests for a minute, as it does while the user thinks about aborting.
    QTimer keepAlive;
    // The timer fires only while messages are handled, as in LetMessagesThrough or an open
    // question. The answer of the query doesn't matter, only that the connection is used. An
    // exception must not leave a slot through Qt's event loop, so it is caught here.
    connect(&keepAlive, &QTimer::timeout, this, [this] {
        try {
            m_dbs.IsTableEmpty(KATALOG);
        } catch (const NqException& error) {
            LogFailure(error);  // the next row will fail too, and tell the user
        }
    });
    keepAlive.start(20s);

    const QScopedValueRollback keepStamps(m_dbs.ImportMode, true);
    try {
        m_dbs.SetConnected(true);
        if (!m_dbs.IsConnected())
            return false;
        // Every way out before Commit, by return or by exception, gives up all rows. The
        // conversion is part of the transaction, so rows that were imported but not converted are
        // never committed.
        TArvTransaction transaction(m_dbs);
        if (!ForEachTable([&](const TArvDataBaseTable& table) { return ImportTable(table, folder); }) ||
            !ConvertDataBaseForVersion(m_dbs, 0, Progress()))
            return false;
        transaction.Commit();
        return true;
    } catch (const NqException& error) {
        TUserPrompts::Current().Tell(error.Text(), TPromptKind::Error);
        return false;
    }
}

bool TDatabaseImport::ImportTable(const TArvDataBaseTable& table, const QString& folder)
{
    // True, as a kept table counts as done and ForEachTable must go on with the next one.
    if (KeptTables.contains(table.Name()))
        return true;
    if (!ImportTableFromXml(m_dbs, table.Name(), folder, {.progress = Progress()}))
        return false;
    // Reached for tables that MayLackTables let pass without a file. This runs in the same
    // transaction, so a later failure brings their rows back.
    if (!SafeFileExists(TableIndexFile(folder, table.Name())))
        m_dbs.EmptyTables({table.Name()});  // deletes its texts
    return true;
}
