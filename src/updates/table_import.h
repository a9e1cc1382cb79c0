// UpdateFileImport: brings one table of an unpacked update into a database.
#pragma once

#include "sql/connection.h"

class TDocumentImport;

struct TUpdateFileOptions
{
    // The database lies over that of the catalogue, so a deleted row is stored too, marked as deleted.
    bool isSeparate = false;
    bool hasRows = false;                  // it has them already, and gets only the documents
    QString password = {};                 // of the update's files
    TDocumentImport* documents = nullptr;  // copies the files that rows of DOKU name
    // Position 0 comes with a message for the user, any other position with the total of rows. False stops
    // the import.
    std::function<bool(int position, int total, const QString& message)> progress = {};
};

// Sets count to the number of rows in the files. False when the progress function has stopped the import.
// Then, and after an NqException, the caller must roll its transaction back. All files are checked before the
// first row is written.
bool UpdateFileImport(TArvDbsNat& database, const QString& table, const QString& updateFolder,
                      const TUpdateFileOptions& options, int* count = nullptr);
