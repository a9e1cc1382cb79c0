// Carries a whole database from one engine to another, by way of the files of table XML: TDatabaseExport
// writes all tables into a folder, and TDatabaseImport makes the database anew from them.
#pragma once

#include "database/transfer/table_xml.h"

#include <QDeadlineTimer>
#include <QObject>
#include <map>

using TRowCounts = std::map<QString, int>;  // by the names of their tables

bool HasRows(TArvDbs& dbs);             // in any table that is described
bool MayReplaceDatabase(TArvDbs& dbs);  // when it has rows, the user is asked

// Questions and errors go through TUserPrompts. Messages are let through, so that the work can be watched and
// aborted.
class TDatabaseTransfer : public QObject
{
    Q_OBJECT

public:
    void RequestAbort() { m_isAborted = true; }  // it ends with the next rows
    bool IsAborted() const { return m_isAborted; }
    const QStringList& Log() const { return m_log; }  // of the last run, each line with its time

signals:
    void TableStarted(int number, int count, const QString& caption);  // the first one is 1
    void RowProgress(int position, int total, const QString& text);    // no total: nobody knows how many

protected:
    explicit TDatabaseTransfer(TArvDbs& dbs) : m_dbs(dbs) {}

    void Begin();
    // False when it was aborted before or in one of them.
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

// The files hold what the catalogue may encipher, and the user's notes: only their owner can read them.
class TDatabaseExport : public TDatabaseTransfer
{
    Q_OBJECT

public:
    explicit TDatabaseExport(TArvDbs& dbs) : TDatabaseTransfer(dbs) {}

    // False when it was aborted, or may not replace an earlier export. Half an export doesn't stay.
    bool Run(const QString& folder);
    const TRowCounts& RowCounts() const { return m_rowCounts; }  // that were written

private:
    bool ExportTable(const TArvDataBaseTable& table, const QString& folder);

    TRowCounts m_rowCounts;
};

// All rows arrive, or none: the new tables are empty then.
class TDatabaseImport : public TDatabaseTransfer
{
    Q_OBJECT

public:
    explicit TDatabaseImport(TArvDbs& dbs) : TDatabaseTransfer(dbs) {}

    bool Run(const QString& folder, int dataVersion);  // in tenths; false: the user knows why

    bool IsReplacingAllowed = false;  // the user has been asked
    QStringList KeptTables;           // stay with their rows, whatever the folder has

private:
    bool ConvertKeptTables();
    bool MayLackTables(const QString& folder, int dataVersion) const;
    bool CreateDataBase(int dataVersion);
    bool FillTables(const QString& folder);
    bool ImportTable(const TArvDataBaseTable& table, const QString& folder);
};
