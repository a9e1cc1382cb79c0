// TDataLocation: where the user's own tables lie. That is beside the catalogue, unless nothing can be written
// there; then they lie in a folder of the user's, which begins as a copy and stays in use while it has lists
// or notes.
#pragma once

#include <QString>

class TArvConfig;

class TDataLocation
{
public:
    ~TDataLocation() { DeleteLocalFilesOnExit(); }

    // Call this before the database opens. A failure is told to the user and changes nothing.
    void SetUpDataLocation(TArvConfig& config);
    // Call this after the database has closed. Deletes a folder that was made for this run only.
    void DeleteLocalFilesOnExit();

    static void DeleteLocalFiles(const QString& folder);  // only of a folder of the user's tables

private:
    QString m_folderOfThisRun;
};
