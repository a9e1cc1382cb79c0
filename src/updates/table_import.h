// UpdateFileImport: brings one table of an unpacked update into a database.
#pragma once

#include "sql/connection.h"

class TNewDocuments;

struct TUpdateFileOptions
{
    // The rows lie over those of the catalogue, so that a deletion is a row too.
    bool isSeparate = false;
    QString password = {};               // of the update's files
    TNewDocuments* documents = nullptr;  // get those that DOKU names
    // Position 0 comes with a message for the user, any other with the number of rows. False stops the work.
    std::function<bool(int position, int total, const QString& message)> progress = {};
};

// The count gets the number of the rows in the files. False when it was stopped. After that, and after an
// NqException, the caller rolls his transaction back; all files have been checked before the first row.
bool UpdateFileImport(TArvDbsNat& database, const QString& table, const QString& updateFolder,
                      const TUpdateFileOptions& options, int* count = nullptr);
