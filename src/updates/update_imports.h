// TUpdateImports: installs unpacked data updates, each of them whole or not at all. It opens no window.
#pragma once

#include "updates/update_database.h"
#include "updates/update_list.h"

class TNqLucene;

inline const QString fullTextFolder = "Lucene";  // of an update

struct TChosenUpdate
{
    QString number;
    QString folder;  // with the unpacked files
    TUpdateKind kind = TUpdateKind::Data;
    QString archive = {};  // the file's name at the source, perhaps with folders
    QDate date = {};
    bool keepsNewer = false;  // prices that are here
    bool comesAgain = false;  // behind the one that the user has chosen

    QString ArchiveFile() const;  // the name of its copy
};

// Adds an update to the list of the installed ones, and takes newer ones of its kind off it.
void MarkUpdateDone(TArvConfig& catalogue, TArvDbs& dbs, const TChosenUpdate& update);

// Completes an update that was committed before the program was killed: puts its documents and full texts in
// place, and marks it as installed.
void FinishInterruptedUpdate(TArvConfig& catalogue, TArvDbs& dbs);

class TUpdateImports
{
public:
    TUpdateImports(TArvConfig& catalogue, TArvDbs& dbs) : m_config(catalogue), m_dbs(dbs) {}

    std::function<void(const QString& text)> OnMessage;         // for the user
    std::function<void(const QString& text)> OnWarning;         // of an update that is installed all the same
    std::function<bool(int position, int maximum)> OnProgress;  // false cancels
    std::function<void(const TChosenUpdate& update)> OnInstalled;
    bool StructureChanged = false;  // an update had rows for STRUKT

    // Installs the updates in this order. False when OnProgress has cancelled that. Then, and after an
    // NqException, the updates before the current one stay installed.
    bool ImportDataUpdates(const QList<TChosenUpdate>& updates);

private:
    bool ImportDataUpdate(TArvDbs& target, const TChosenUpdate& update);
    // The user's full-text index with the update's texts added, still open; null when the update has none.
    std::unique_ptr<TNqLucene> RefreshFullTextIndex(const QString& updateFolder);
    bool Report(int position, int maximum, const QString& message) const;

    TArvConfig& m_config;
    TArvDbs& m_dbs;
};
