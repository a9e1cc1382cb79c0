// Carries a whole database from one engine to another, by way of the files of table XML: TDatabaseExport
// writes all tables into a folder, and TDatabaseImport makes the database anew from them.
#pragma once

#include "database/transfer/table_xml.h"

#include <QDeadlineTimer>
#include <QObject>
#include <map>

using TRowCounts = std::map<QString, int>;  // by the names of their tables

bool HasRows(TArvDbs& dbs);  // in any table that is described
// The tables that users write to, in a database that is in use. A new edition leaves them as they are; the
// same one also leaves the prices.
QStringList ListTablesToKeep(TArvDbs& dbs);
// When the database has rows, the user is asked.
bool MayReplaceDatabase(TArvDbs& dbs, const QStringList& keptTables = {});
// The same for a new edition. The answer counts for the database and the catalogue that it was asked about,
// which are noted in agreedCatalogue: ask again before that is replaced, as another site may have brought its
// own one meanwhile.
bool MayReplaceCatalogue(TArvDbs& dbs, QString& agreedCatalogue);
// Why the installation fails when the user keeps that one
inline const QString newerEditionStays = "!!Auf dem Server ist eine neuere Ausgabe des Katalogs. Bitte "
                                         "installieren Sie diese auch hier, von ihrem Datenträger.";
// Logs in again before tables are replaced. Asks for another user when the current one may not do that, as
// those may not who only read and write rows. The server may show him tables that it has hidden from the one
// before, so MayReplaceCatalogue comes again. False when there is no such user, or when he declines.
bool LogInToReplaceCatalogue(TArvDbs& dbs, QString& agreedCatalogue);
// Deletes an earlier export in the folder. False when the user, who is asked, wants to keep it.
bool MakeRoomForExport(const TArvDataBaseDescription& description, const QString& folder);

// Questions and errors go through TUserPrompts. Messages are let through, so that the work can be watched and
// aborted.
class TDatabaseTransfer : public QObject
{
    Q_OBJECT

public:
    void RequestAbort() { m_isAborted = true; }  // the work ends with the next rows
    bool IsAborted() const { return m_isAborted; }
    const QStringList& Log() const { return m_log; }  // of the last run, each line with its time

signals:
    void TableStarted(int number, int count, const QString& caption);  // the first one is 1
    void RowProgress(int position, int total, const QString& text);    // a total of 0 is unknown

protected:
    explicit TDatabaseTransfer(TArvDbs& dbs) : m_dbs(dbs) {}

    void Begin();
    // Does the work for each table. False when the transfer was aborted.
    bool ForEachTable(const std::function<bool(const TArvDataBaseTable& table)>& work);
    TTableProgressEvent Progress();
    void Note(const QString& text);

    TArvDbs& m_dbs;

private:
    bool m_isAborted = false;
    QStringList m_log;
    QString m_lastNote;
    QDeadlineTimer m_pause;
};

// The exported files hold the user's notes and tables that the catalogue may encipher, so only their owner
// can read them.
class TDatabaseExport : public TDatabaseTransfer
{
    Q_OBJECT

public:
    explicit TDatabaseExport(TArvDbs& dbs) : TDatabaseTransfer(dbs) {}

    // False when the export was aborted, or when the user doesn't want to replace an earlier one. An
    // incomplete export is deleted.
    bool Run(const QString& folder);
    const TRowCounts& RowCounts() const { return m_rowCounts; }  // that were written

private:
    bool ExportTable(const TArvDataBaseTable& table, const QString& folder);

    TRowCounts m_rowCounts;
};

// Imports all rows or none. In the latter case the new tables are empty; but where some are kept, others use
// the database, and all stay as they were.
class TDatabaseImport : public TDatabaseTransfer
{
    Q_OBJECT

public:
    explicit TDatabaseImport(TArvDbs& dbs) : TDatabaseTransfer(dbs) {}

    // The version is in tenths. False when it has failed, which the user was told.
    bool Run(const QString& folder, int dataVersion);

    bool IsReplacingAllowed = false;  // the user has agreed already
    QStringList KeptTables;           // tables that keep their rows, whatever the folder has

private:
    void ConvertKeptTables();
    bool MayLackTables(const QString& folder, int dataVersion) const;
    bool CreateDataBase(int dataVersion);
    bool FillTables(const QString& folder);
    bool ImportTable(const TArvDataBaseTable& table, const QString& folder);
};
