/*
 * Checks whether tables have the columns and lengths that the database description, or rows from
 * another database, ask for, and rebuilds those that don't. The rows go out to XML in a temporary
 * folder and come back under a description widened by the columns that the table has already, in
 * one transaction. ConvertTable and CreateWithRetry turn an NqException into a prompt, while
 * MakeRoomForRowsOf passes it on to its caller. Older data also gets its POOLENTRY rows here,
 * filled from POOL.
 */
#include "database/transfer/table_conversion.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/block_reader.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <algorithm>

namespace {

// Long text, binary data and pictures are exempt: their length is neither compared nor raised.
bool HasDeclaredLength(TDataType type)
{
    return type != TDataType::LongText && type != TDataType::Binary && type != TDataType::Pictures;
}

// A column of long text stays one when a later catalogue no longer asks for it: it holds what users wrote.
bool HasDescribedRoom(const TFieldInfo& column, const TArvDataBaseField& field)
{
    if (column.kind == TDataType::LongText)
        return true;
    if (field.DataType() == TDataType::LongText)
        return false;
    // Apart from long text, types aren't compared, only lengths: a column of 60 has room for a
    // field of 40, one of 30 has not.
    return !HasDeclaredLength(field.DataType()) || column.length >= field.Length();
}

bool HasRoomFor(const std::vector<TFieldInfo>& columns, TArvDbs& database, const QString& table)
{
    return std::ranges::all_of(columns, [&](const TFieldInfo& column) {
        const std::optional<TFieldInfo> own = database.GetFieldInfo(table, column.name);
        // A missing column counts as no room. An empty list always fits, so RebuildTable without
        // further columns depends on the description alone.
        return own && HasDescribedRoom(*own, {column.name, column.length, column.kind});
    });
}

// The transaction begins before the first row is read, so that no row that another viewer adds gets lost.
void RebuildTable(TArvDbs& database, const QString& table, const TTableProgressEvent& progress,
                  const std::vector<TFieldInfo>& moreColumns = {})
{
    const QTemporaryDir folder(GetWritableTempDir() + "/table");
    if (!folder.isValid())
        throw NqException(folder.errorString());
    const QScopedValueRollback keepStamps(database.ImportMode, true);
    TArvTransaction transaction(database, {table});
    if (!TableMatchesDescription(database, table) ||
        !HasRoomFor(moreColumns, database, table)) {  // another viewer may have been quicker
        // A table that doesn't exist yet counts as empty, so the check below passes.
        const int oldCount = database.TableExists(table) ? database.GetTableRecordCount(table) : 0;
        // Made before the import, while the table still tells its old columns. Both steps then use
        // the same description.
        const auto description = DescriptionWithRoom(database, table, moreColumns);
        ExportTableToXml(database, table, folder.path(), {.description = description, .progress = progress});
        ImportTableFromXml(database, table, folder.path(),
                           {.description = description, .progress = progress});
        // Throws before the commit, so that an import that lost rows isn't made final.
        CheckNoRowIsLost(database, table, oldCount);
    }
    transaction.Commit();
}

QString CreationFailureText(const TArvConfig& config, const NqException& error)
{
    const QString what =
        config.IsHostMode()
            ? QString("!!Die Datenbank kann nicht erstellt werden. Vielleicht läuft gerade der Viewer.")
            : QString("!!Die Datenbank kann nicht erstellt werden.");
    return QStringList{TranslateText(what), TranslateText("!!Die ursprüngliche Fehlermeldung ist:"),
                       TranslateText(error.Text())}
        .join("\r\n");
}

}  // namespace

// The prompt is held by reference and must outlive the returned event. Calls within the pause
// return true without asking it, so a cancel takes effect only at a later call.
TTableProgressEvent ShowIn(TProgressPrompt& prompt)
{
    return [&prompt, pause = QDeadlineTimer(), hasText = false](int current, int total,
                                                                const QString& text) mutable {
        // The first text tells of something long, such as a photo.
        const bool isFirstText = !std::exchange(hasText, !text.isEmpty()) && hasText;
        // A new QDeadlineTimer has expired already, so the first call shows at once. With calls at
        // 0 ms (no text), 10 ms (a text) and 20 ms (the same text), the first two are shown, and
        // the next from about 110 ms on.
        if (!pause.hasExpired() && !isFirstText)
            return true;
        pause.setRemainingTime(100);  // milliseconds
        prompt.SetMessage(text);
        prompt.SetProgress(current, std::max(total, 0));
        return !prompt.IsCancelled();  // lets it paint, too
    };
}

// Only adds and widens: a field of 40 becomes 60 for a column of 60, and stays 40 for one of 20.
// Added columns let a rebuild keep data that the description doesn't know. A binary field stays
// binary even for long text.
void MakeRoomFor(const std::vector<TFieldInfo>& columns, TArvDataBaseTable& table)
{
    for (const TFieldInfo& column : columns) {
        TArvDataBaseField* field = table.fields.Find(column.name);
        if (!field)
            table.fields.Add(TArvDataBaseField(column.name, column.length, column.kind));
        else if (column.kind == TDataType::LongText && field->DataType() != TDataType::Binary)
            field->SetDataType(TDataType::LongText);
        else if (HasDeclaredLength(field->DataType()))
            field->SetLength(std::max(field->Length(), column.length));
    }
}

// Works on a copy, so the configuration's own description stays as it is. That description must
// have the table.
std::shared_ptr<const TArvDataBaseDescription> DescriptionWithRoom(TArvDbs& database, const QString& table,
                                                                   const std::vector<TFieldInfo>& moreColumns)
{
    auto description =
        std::make_shared<TArvDataBaseDescription>(*database.GetConfig().GetDataBaseDescription());
    TArvDataBaseTable& described = *description->tables.Find(table);
    MakeRoomFor(database.GetDataBase().GetColumns(table), described);
    MakeRoomFor(moreColumns, described);
    return description;
}

// Only a drop counts: 118 rows after 120 throw, 121 don't.
void CheckNoRowIsLost(TArvDbs& database, const QString& table, int oldCount)
{
    if (const int count = database.GetTableRecordCount(table); count < oldCount)
        throw NqException(
            table + ": " +
            WideFormat(TranslateText("!!Von %d Datensätzen blieben nur %d erhalten."), {oldCount, count}));
}

// Looks from the description to the table only, so further columns in the database don't matter. A
// table missing on either side doesn't match.
bool TableMatchesDescription(TArvDbs& database, const QString& table)
{
    const auto description = database.GetConfig().GetDataBaseDescription();
    const TArvDataBaseTable* described = description->FindTable(table);
    return described && database.TableExists(table) &&
           std::ranges::all_of(described->fields, [&](const TArvDataBaseField& field) {
               const std::optional<TFieldInfo> column = database.GetFieldInfo(table, field.Name());
               return column && HasDescribedRoom(*column, field);
           });
}

void MakeRoomForRowsOf(TArvDbs& other, TArvDbs& database, const QString& table)
{
    if (!other.TableExists(table) || !database.TableExists(table))
        return;
    const std::vector<TFieldInfo> columns = other.GetDataBase().GetColumns(table);
    // This check spares the transaction when there is room already; RebuildTable repeats it inside
    // one.
    if (!HasRoomFor(columns, database, table))
        RebuildTable(database, table, {}, columns);
}

bool ConvertTable(TArvDbs& database, const QString& table, bool showProgress)
{
    try {
        // A table without a description would fail the match too, but there is nothing to rebuild
        // it by, so it is sorted out first and counts as done.
        if (!database.GetConfig().GetDataBaseDescription()->HasTable(table) ||
            TableMatchesDescription(database, table))
            return true;
        const QString title = TranslateText("!!Datenbanktabelle wird konvertiert:") + u' ' + table;
        const auto prompt = showProgress ? TUserPrompts::Current().StartProgress(title, false) : nullptr;
        RebuildTable(database, table, prompt ? ShowIn(*prompt) : TTableProgressEvent());
        return true;
    } catch (const NqException& error) {
        const QString text =
            TranslateText("!!Die Tabelle %s kann nicht konvertiert werden. Sie bleibt, wie sie war.");
        TUserPrompts::Current().Tell(WideFormat(text, {table}) + "\r\n" + TranslateText(error.Text()),
                                     TPromptKind::Error);
        return false;
    }
}

// Since version 3.6 each drawing of POOL has a row in POOLENTRY.
bool ConvertDataBaseForVersion(TArvDbs& database, int sourceVersion, const TTableProgressEvent& progress)
{
    if (sourceVersion >= firstWith::PoolEntries ||
        database.GetConfig().GetDataVersion() < firstWith::PoolEntries || !database.TableExists(POOL))
        return true;
    const QString text = TranslateText("!!PoolEntry-Tabelle füllen");
    TArvTransaction transaction(database, {POOLENTRY});
    const int total = database.GetTableRecordCount(POOL);
    TArvDbsBlockReader reader;
    reader.Open(database, POOL);
    TArvRecord drawing;
    for (int position = 0; reader.ReadNext(drawing); ++position) {
        TArvRecord entry;
        entry.SetValue(POOLENTRY::PE_IMAGES, drawing.GetValue(POOL::P_IMAGES));
        entry.SetValue(POOLENTRY::PE_VER, drawing.GetValue(POOL::P_VER));
        entry.SetValue(POOLENTRY::PE_BEM, drawing.GetValue(POOL::P_BEM));
        entry.SetValue(POOLENTRY::T_STAMP, drawing.GetValue(POOL::T_STAMP));
        // Drawings with the same PE_IMAGES and PE_VER share one entry, made from the first one
        // read. Entries that exist already stay unchanged.
        if (!database.RecordExistsForRecord(POOLENTRY, {POOLENTRY::PE_IMAGES, POOLENTRY::PE_VER}, entry))
            database.InsertRecord(POOLENTRY, entry);
        // A cancel leaves before the commit, so the entries added so far aren't made final.
        if (progress && !progress(position, total, text))
            return false;
    }
    transaction.Commit();
    return true;
}

// Repeats until create returns or the user gives up. A plain false from create goes straight to
// the caller; only an NqException brings the question.
bool CreateWithRetry(const TArvConfig& config, const std::function<bool()>& create)
{
    for (;;) {
        try {
            return create();
        } catch (const NqException& error) {
            if (TUserPrompts::Current().Ask(CreationFailureText(config, error), TPromptKind::Error,
                                            PromptRetry | PromptAbort, PromptRetry) != PromptRetry)
                return false;
        }
    }
}

bool CreateDataBaseWithRetry(TArvDbs& database, int dataVersion, const QStringList& tables,
                             QStringList* warnings)
{
    return CreateWithRetry(database.GetConfig(),
                           [&] { return database.CreateDataBase(dataVersion, tables, warnings); });
}
