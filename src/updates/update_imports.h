// TUpdateImports: installs unpacked data updates, each of them whole or not at all. It opens no window.
#pragma once

#include "updates/update_database.h"
#include "updates/update_list.h"

class TNqLucene;

struct TChosenUpdate
{
    QString number;
    QString folder;  // into which it was unpacked
    TUpdateKind kind = TUpdateKind::Data;
    QString archive = {};  // its name at the source
};

// Written after each update that is installed.
void MarkUpdateDone(TArvConfig& catalogue, const QString& number);

// When the program was killed behind the commit of an update: brings its documents and texts.
void FinishInterruptedUpdate(TArvConfig& catalogue, const TLogin& login);

class TUpdateImports
{
public:
    TUpdateImports(TArvConfig& catalogue, TArvDbs& dbs) : m_config(catalogue), m_dbs(dbs) {}

    std::function<void(const QString& text)> OnMessage;         // for the user
    std::function<bool(int position, int maximum)> OnProgress;  // false cancels
    std::function<void(const TChosenUpdate& update)> OnInstalled;
    bool StructureChanged = false;  // an update had rows for STRUKT

    // In this order. False when it was cancelled; those before the current update are installed then, as they
    // are after an NqException.
    bool ImportDataUpdates(const QList<TChosenUpdate>& updates);

private:
    bool ImportDataUpdate(TArvDbs& target, const TChosenUpdate& update);
    // Open, with the texts in it that the update brings; none when it brings none.
    std::unique_ptr<TNqLucene> RefreshFullTextIndex(const QString& updateFolder);
    bool Report(int position, int maximum, const QString& message) const;

    TArvConfig& m_config;
    TArvDbs& m_dbs;
};
