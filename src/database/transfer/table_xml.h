// Whole tables to the files of table XML and back; table_files.h tells what those look like.
#pragma once

#include "database/catalogue_database.h"

#include <QHash>

// False stops the work. Without a total above 0, nobody knows how long it takes.
using TTableProgressEvent = std::function<bool(int current, int total, const QString& text)>;

struct TTableExportOptions
{
    bool confirm = false;             // asks whether to go on when more or fewer rows came than were counted
    QStringList* messages = nullptr;  // gets the text of that question in any case
    QStringList* files = nullptr;     // gets the files that were written
    int* rowCount = nullptr;          // gets the number of rows that were written
    std::shared_ptr<const TArvDataBaseDescription> description = {};  // else that of the configuration
    TTableProgressEvent progress = {};
    // The files of blobs by their SHA-256, in hex. What is there already doesn't come from the server again,
    // and what comes is added.
    QHash<QByteArray, QString>* blobFiles = nullptr;
    bool outlastsPowerCut = true;  // waits until the disk has all blobs, which takes long for thousands
};

struct TTableImportOptions
{
    // May change a row before it is stored, in place of AdjustImportedRecord.
    std::function<void(const QString& table, TArvRecord& record)> rowHook = {};
    int sourceVersion = 0;             // of the data in the files, in tenths; 0 when it is unknown
    QStringList* usedFiles = nullptr;  // gets the files that were read, each once
    std::shared_ptr<const TArvDataBaseDescription> description = {};  // else that of the configuration
    TTableProgressEvent progress = {};
    QStringList* warnings = nullptr;  // gets what the engine says about the new table
};

// The fields that the description knows, of all rows as they are stored. A table that is not there gives no
// files. False when it was stopped: there is no index file then.
bool ExportTableToXml(TArvDbs& database, const QString& table, const QString& folder,
                      const TTableExportOptions& options = {});

// Makes the table anew and fills it; it stays empty when the folder has no index file for it. Of rows with
// the same key the first one counts. They keep their time stamps only in the database's ImportMode.
//
// After an NqException, and when it was stopped (false), the table is as it was. A caller who has a
// transaction of its own must roll that back for it.
bool ImportTableFromXml(TArvDbs& database, const QString& table, const QString& folder,
                        const TTableImportOptions& options = {});

// Fills the fields that older data versions did not have. Versions are in tenths.
void AdjustImportedRecord(const QString& table, TArvRecord& record, int sourceVersion, int targetVersion);
