#include "foundation/system/errors.h"
#include "frame/pages.h"
#include "plugins/api_bridge.h"
#include "plugins/api_entries.h"
#include "plugins/plugin_loader.h"

namespace {

TArvKey Key(const QStringList& names, const QStringList& values)
{
    if (names.size() != values.size())
        throw NqException("!!Anzahl der Feldwerte entspricht nicht der Anzahl Feldnamen");
    TArvKey key;
    for (qsizetype i = 0; i < names.size(); ++i)
        key.push_back({names[i], values[i]});
    return key;
}

bool GetFieldInfo(TArvDbs& dbs, const QString& table, const QString& field, int32_t* type, int32_t* length)
{
    const std::optional<TFieldInfo> info = dbs.GetFieldInfo(table, field);
    if (info && type)
        *type = int32_t(info->kind);
    if (info && length)
        *length = info->length;
    return info.has_value();
}

void CreateTable(TArvDbs& dbs, const QString& name)
{
    const TArvDataBaseDescription description = dbs.GetConfig().BuildDataBaseDescription();
    const TArvDataBaseTable* table = description.FindTable(name);
    if (!table)
        throw NqException("The catalogue does not describe a table " + name);
    dbs.CreateTable(*table);
}

void TruncateToFieldLength(TArvDbs& dbs, char16_t* text, const QString& table, const QString& field,
                           bool keepStart)
{
    const QString whole = QStringView(text).toString();
    std::fill_n(text, whole.size(), u'\0');
    CopyWideToBuffer(dbs.TruncateToFieldLength(whole, table, field, keepStart), text, int(whole.size()) + 1);
}

// Returns the length of the whole text
int32_t CopyWhole(const QString& text, char16_t* buffer, int32_t size)
{
    CopyWideToBuffer(text, buffer, size);
    return int32_t(text.size());
}

char16_t* NewText(const QString& text) { return text.isEmpty() ? nullptr : NewWideBuffer(text).release(); }

// A parts list asks about each of its rows when it is loaded: an answer that had it loaded again would have
// no end.
void RefreshViews()
{
    auto* host = dynamic_cast<TPageHost*>(PluginManagerOwnerForm());
    if (host && TPlugin::IsInWindowsThread("RefreshViews"))
        host->RefreshViews(!TPlugin::IsAnyAsked());
}

// Makes a record and fills in the functions that both kinds of record have
template <typename TRecord>
TRecord MakeRecord()
{
    TRecord record = {};
    record.size = sizeof(TRecord);
    record.FreeRecord = [](auto* pairs) { std::free(pairs); };
    record.FreeRecords = [](auto** records) { FreePairsArray(records); };
    record.RefreshViews = RefreshViews;

    record.StartTransaction = Entry([](TArvDbs& dbs) {
        dbs.StartTransaction();
        TPluginTransactions::NoteStart(dbs);
    });
    record.Commit = Entry([](TArvDbs& dbs) {
        const auto note = qScopeGuard(TPluginTransactions::NoteEnd);
        dbs.Commit();
    });
    record.Rollback = Entry([](TArvDbs& dbs) {
        dbs.Rollback();
        TPluginTransactions::NoteEnd();
    });
    record.GetTransactionCount = Entry([](TArvDbs& dbs) { return dbs.GetTransactionCount(); });
    record.SetConnected = Entry([](TArvDbs& dbs, ArvBool isOpen) {
        if (TPlugin::MayChangeWindows("SetConnected") &&
            (isOpen || TPlugin::MayCloseDatabase("SetConnected")))
            dbs.SetConnected(isOpen);
    });
    record.IsConnected = Entry([](TArvDbs& dbs) { return dbs.IsConnected(); });
    record.SetNotifyChanges = Entry([](TArvDbs& dbs, ArvBool isOn) { dbs.NotifyChanges = isOn; });
    record.GetNotifyChanges = Entry([](TArvDbs& dbs) { return dbs.NotifyChanges; });
    record.SetCreatingTables = Entry([](TArvDbs& dbs, ArvBool isOn) { dbs.CreatingTables = isOn; });
    record.GetCreatingTables = Entry([](TArvDbs& dbs) { return dbs.CreatingTables; });
    record.SetConnectEventsEnabled =
        Entry([](TArvDbs& dbs, ArvBool isOn) { dbs.ConnectEventsEnabled = isOn; });
    record.GetConnectEventsEnabled = Entry([](TArvDbs& dbs) { return dbs.ConnectEventsEnabled; });
    record.IsUpdateDataBaseActive = Entry([](TArvDbs& dbs) { return dbs.IsUpdateDataBaseActive(); });

    record.ReadRecords = Entry([](TArvDbs& dbs, auto table, auto names, auto values) {
        return dbs.ReadRecords(table, Key(names, values));
    });
    record.ReadAllRecords = Entry([](TArvDbs& dbs, auto table) { return dbs.ReadAllRecords(table); });
    record.ReadRecord = Entry([](TArvDbs& dbs, auto table, auto names, auto values) {
        return dbs.ReadRecord(table, Key(names, values));
    });
    record.RecordExists = Entry([](TArvDbs& dbs, auto table, auto names, auto values) {
        return dbs.ReadRecord(table, Key(names, values)).has_value();
    });
    record.SaveBlobToFile = Entry(
        [](TArvDbs& dbs, auto table, auto names, auto values, auto field, auto fileName, ArvBool alsoUpdate) {
            return dbs.SaveBlobToFile(table, Key(names, values), field, fileName, alsoUpdate);
        });
    record.LoadBlobFromFile =
        Entry([](TArvDbs& dbs, auto table, auto names, auto values, auto field, auto fileName) {
            dbs.LoadBlobFromFile(table, Key(names, values), field, fileName);
        });

    record.OpenQuery = Entry([](TArvDbs& dbs, auto table, auto names, auto values, auto order) {
        return KeepQuery(dbs, dbs.OpenQuery(table, Key(names, values), order));
    });
    record.OpenRangeQuery =
        Entry([](TArvDbs& dbs, auto table, auto names, auto lower, auto upper, auto order) {
            return KeepQuery(dbs, dbs.OpenRangeQuery(table, Key(names, lower), Key(names, upper), order));
        });
    record.OpenTable = Entry(
        [](TArvDbs& dbs, auto table, auto order) { return KeepQuery(dbs, dbs.OpenTable(table, order)); });
    record.OpenQueryLike = Entry([](TArvDbs& dbs, auto table, auto names, auto patterns) {
        return KeepQuery(dbs, dbs.OpenQueryLike(table, Key(names, patterns)));
    });
    record.Next = Entry([](TArvDbs& dbs, int32_t query) { FindQuery(dbs, query).Next(); });
    record.Eof = Entry<-1>([](TArvDbs& dbs, int32_t query) { return FindQuery(dbs, query).Eof(); });
    record.CloseQuery = Entry([](TArvDbs& dbs, int32_t query) { CloseQuery(dbs, query); });
    record.GetQueryRecordCount =
        Entry([](TArvDbs& dbs, int32_t query) { return FindQuery(dbs, query).GetQueryRecordCount(); });
    record.ReadQueryRecord = Entry(
        [](TArvDbs& dbs, int32_t query) { return std::optional(FindQuery(dbs, query).ReadQueryRecord()); });

    record.InsertRecord = Entry([](TArvDbs& dbs, auto table, auto row) { dbs.InsertRecord(table, row); });
    record.UpdateRecord = Entry([](TArvDbs& dbs, auto table, auto names, auto values, auto row) {
        dbs.UpdateRecord(table, Key(names, values), row);
    });
    record.DeleteRecords = Entry([](TArvDbs& dbs, auto table, auto names, auto values) {
        dbs.DeleteRecords(table, Key(names, values));
    });
    record.DeleteRecordsLike = Entry([](TArvDbs& dbs, auto table, auto names, auto patterns) {
        dbs.DeleteRecordsLike(table, Key(names, patterns));
    });
    record.EmptyTable = Entry([](TArvDbs& dbs, auto table) { dbs.EmptyTable(table); });
    record.CreateTable = Entry([](TArvDbs& dbs, auto table) { CreateTable(dbs, table); });
    record.TableExists = Entry([](TArvDbs& dbs, auto table) { return dbs.TableExists(table); });
    record.GetFieldInfo = Entry([](TArvDbs& dbs, auto table, auto field, int32_t* type, int32_t* length) {
        return GetFieldInfo(dbs, table, field, type, length);
    });
    record.FitsFieldLength = Entry<-1>([](TArvDbs& dbs, auto text, auto table, auto field) {
        return dbs.FitsFieldLength(text, table, field);
    });
    return record;
}

}  // namespace

ApiExportRecord MakeApiExportRecord() { return MakeRecord<ApiExportRecord>(); }

ApiExportRecordW MakeApiExportRecordW()
{
    auto record = MakeRecord<ApiExportRecordW>();
    record.LoginAs = Entry([](TArvDbs& dbs, auto user, auto password) {
        if (!TPlugin::IsViewerBusy("LoginAs"))
            dbs.LoginAs({user, password});
    });
    record.GetPassword = Entry([](TArvDbs& dbs, char16_t* buffer, int32_t size) {
        return CopyWhole(dbs.GetLogin().password, buffer, size);
    });
    record.GetUserName = Entry([](TArvDbs& dbs, char16_t* buffer, int32_t size) {
        return CopyWhole(dbs.GetLogin().user, buffer, size);
    });
    record.ReadRecordsLike = Entry([](TArvDbs& dbs, auto table, auto names, auto patterns) {
        return dbs.ReadRecordsLike(table, Key(names, patterns));
    });
    record.ReadRecordsBySelect =
        Entry([](TArvDbs& dbs, auto table, auto names, auto values, int32_t ignoresCase) {
            return dbs.ReadRecordsBySelect(table, Key(names, values), ignoresCase != 0);
        });
    record.OpenRangeQueryLimited =
        Entry([](TArvDbs& dbs, auto table, auto names, auto lower, auto upper, auto order, int32_t maxRows) {
            return KeepQuery(dbs,
                             dbs.OpenRangeQuery(table, Key(names, lower), Key(names, upper), order, maxRows));
        });
    record.OpenTableLimited = Entry([](TArvDbs& dbs, auto table, auto order, int32_t maxRows) {
        return KeepQuery(dbs, dbs.OpenTable(table, order, maxRows));
    });
    record.OpenSqlQuery = Entry([](TArvDbs& dbs, auto sql, auto names, auto values) {
        return KeepQuery(dbs, dbs.OpenSqlQuery(sql, Key(names, values)));
    });
    record.First = Entry([](TArvDbs& dbs, int32_t query) { FindQuery(dbs, query).First(); });
    record.FreeText = FreeWideBuffer;
    record.ReadQueryField = Entry([](TArvDbs& dbs, int32_t query, auto field) {
        return NewText(FindQuery(dbs, query).ReadQueryField(field));
    });
    record.ReadQueryFieldByIndex = Entry([](TArvDbs& dbs, int32_t query, int32_t field) {
        return NewText(FindQuery(dbs, query).ReadQueryFieldByIndex(field));
    });
    record.GetFieldInfoEx = Entry([](TArvDbs& dbs, auto table, auto field, int32_t* type, int32_t* length,
                                     ArvBool) { return GetFieldInfo(dbs, table, field, type, length); });
    record.TruncateToFieldLength =
        Entry([](TArvDbs& dbs, char16_t* text, auto table, auto field, ArvBool keepStart) {
            TruncateToFieldLength(dbs, text, table, field, keepStart);
        });
    record.IsNativeDatabaseType = Entry<-1>([](TArvDbs& dbs) { return dbs.IsNativeDatabaseTypeEx(); });
    record.ToLowerCase = Entry([](TArvDbs& dbs, auto field, char16_t* buffer, int32_t size) {
        return CopyWhole(dbs.ToLowerCase(field), buffer, size);
    });
    record.NormalizeText = Entry([](TArvDbs& dbs, auto table, char16_t* buffer, int32_t size) {
        return CopyWhole(dbs.NormalizeText(table), buffer, size);
    });
    record.ToLikePattern = Entry([](TArvDbs& dbs, auto pattern, char16_t* buffer, int32_t size) {
        // The viewer's own queries of local tables use "glob".
        const QString like = dbs.IsLocal() ? QString(pattern).replace(u'*', u'%').replace(u'?', u'_')
                                           : dbs.ToLikePattern(pattern);
        CopyWhole(like, buffer, size);
    });
    record.ToPersistString = Entry([](TArvDbs& dbs, auto text, char16_t* buffer, int32_t size) {
        CopyWhole(dbs.ToPersistString(text), buffer, size);
    });
    return record;
}
