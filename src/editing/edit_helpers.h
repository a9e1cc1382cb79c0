// What the windows that edit rows share: saving with a report, their questions, and a few small answers.
#pragma once

#include "database/places.h"

#include <QString>
#include <functional>
#include <optional>

class TArvConfig;
class TArvDatenSatz;
class TArvDbs;
class TArvDbsQuery;
class TArvRecord;
class TEditFelder;

struct TDovrelEditGlobals
{
    bool ShowFieldNames = false;  // in place of their captions
};

inline constexpr TDovrelEditGlobals editGlobals;

// In one transaction; tells the user of warnings and errors. After an error it gives false, and the database
// and the record are as they were. The merge brings in what others have stored meanwhile, and runs while they
// have to wait.
bool SaveDataSetWithErrorReport(TArvDbs& dbs, TArvDatenSatz& dataSet, bool insert,
                                const std::function<void()>& merge = {});

int GetEditSelectLimit(const TArvConfig& config);
// The record gets nothing but the values of the query's row, under the field names of the columns.
void CopyFieldValuesToRecord(const TEditFelder& columns, const TArvDbsQuery& query, TArvRecord& record);

struct TAssemblyOfMaterial
{
    QString level;
    QString version;
    QString assembly;
};

std::optional<TAssemblyOfMaterial> FindFirstAssemblyOfMaterial(TArvDbs& dbs, const TMaterialKey& material);

void ShowUsageAbortedMessage();
bool ConfirmDeleteWithUsedRecords();
void ShowRecordStillUsed();
int ConfirmSaveWithTooLongFields(const QStringList& captions);  // ModalYes, ModalNo or ModalCancel

// The version is a text such as "3.6". Without a project it is false, and the message is empty.
bool RequireDataVersion(const TArvDbs& dbs, const QString& version, QString& message);
inline bool RequireDataVersion36(const TArvDbs& dbs, QString& message)
{
    return RequireDataVersion(dbs, "3.6", message);
}

QString FitNameWithSuffix(const QString& name, const QString& suffix, int maxLength);  // the name gives way
