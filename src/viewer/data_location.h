// TDataLocation: where the user's own tables lie. That is beside the catalogue, unless nothing can be written
// there; then they lie in a folder of the user's, which begins as a copy.
#pragma once

#include <QString>

class TArvConfig;

class TDataLocation
{
public:
    ~TDataLocation() { DeleteLocalFilesOnExit(); }

    // Before the database opens. Tells the user what fails, and then keeps all that was there before.
    void SetUpDataLocation(TArvConfig& config);
    // After it has closed: a folder that was made for this run only goes.
    void DeleteLocalFilesOnExit();

    static void DeleteLocalFiles(const QString& folder);  // unless it is no folder of the user's tables

private:
    QString m_folderOfThisRun;
};
