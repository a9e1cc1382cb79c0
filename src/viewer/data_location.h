// TDataLocation: where the user's own tables lie. That is beside the catalogue, unless nothing can be written
// there; then they lie in a folder of the user's, which begins as a copy and stays in use while it has lists
// or notes. While either is away, he has a third one: see waiting_tables.h.
#pragma once

#include "drivers/folder_use.h"

#include <QString>
#include <optional>

class TArvConfig;

class TDataLocation
{
public:
    ~TDataLocation() { DeleteLocalFilesOnExit(); }

    // Call this before the database opens. A failure is told to the user and changes nothing.
    void SetUpDataLocation(TArvConfig& config);
    // Call these after the database has closed. The first one notes whether there are lists or notes now, the
    // second deletes a folder that was made for this run only.
    void NoteLists(TArvConfig& config);
    void DeleteLocalFilesOnExit();

    static void DeleteLocalFiles(const QString& folder);  // only of a folder of the user's tables

private:
    // True when it is new, and has begun with the lists of an earlier edition or installation.
    bool SetUpOwnFolder(TArvConfig& config, const QString& catalogueFolder, bool waits);

    bool m_followsEditions = false;
    QString m_folderOfThisRun;
    std::optional<TFolderUse> m_waitingTables;
};
