// TArvImporterForm: the base class for importing files into tables of the database. An importer runs one or
// more imports, each with its own settings, in one transaction. It opens no window.
#pragma once

#include "imports/import_rate.h"
#include "imports/mapping/column_mapping.h"
#include "imports/mapping/file_format.h"
#include "sql/record.h"

#include <QElapsedTimer>
#include <functional>
#include <memory>

class TArvDbs;
class TArvTransaction;

enum TImportMessage  // the kinds that OnMessage is told
{
    ImportLine,
    ImportWarning,
    ImportError
};

class TArvImporterForm
{
public:
    explicit TArvImporterForm(TArvDbs& dbs) : m_dbs(dbs) {}
    virtual ~TArvImporterForm() = default;
    Q_DISABLE_COPY_MOVE(TArvImporterForm)

    // Settings of the import with this number, counted from 0. The mapping belongs to the caller and must
    // outlive the run.
    void SetMapping(int import, const TExcelUmsetzListe& mapping) { Source(import).mapping = &mapping; }
    const TExcelUmsetzListe& GetMapping(int import) const { return *m_sources.at(size_t(import)).mapping; }
    void SetFileFormat(int import, const TImportFileFormat& format) { Source(import).format = format; }
    const TImportFileFormat& GetFileFormat(int import) const { return m_sources.at(size_t(import)).format; }
    void SetFileLists(const QList<QStringList>& files) { m_fileLists = files; }
    QStringList GetFileList(int import) const { return m_fileLists.value(import); }
    void SetLogFileName(const QString& fileName) { m_logFileName = fileName; }
    const QString& GetLogFileName() const { return m_logFileName; }

    bool DeleteAll = false;  // empty the table first
    // Handles mouse and keyboard during the run, so a modal window has to keep the user from all others
    bool LetsUserCancel = false;

    // What the importer calls to report on the run
    std::function<void(const QString& text)> OnInfo;
    std::function<void(const QString& count)> OnCount;  // with the records a minute
    std::function<void(const QString& text, int kind, bool isHighlighted)> OnMessage;
    // A mode above 0 is the new maximum, and value the position. With -1, value is added to the position;
    // with 0, the position stays.
    std::function<void(bool isVisible, int value, int mode)> OnProgress;

    virtual bool CheckSettings() = 0;
    virtual void RunImport();  // an error ends it and leaves the database as it was
    bool CheckAndRun();        // true when it has succeeded
    void ClearMessages() { m_messages.clear(); }
    void AddMessage(const QString& text) { m_messages += text; }  // of the check
    const QStringList& GetMessages() const { return m_messages; }

    void SetCancelled(bool isCancelled) { m_isCancelled = isCancelled; }
    bool IsCancelled() const { return m_isCancelled; }
    void SetSucceeded(bool hasSucceeded) { m_hasSucceeded = hasSucceeded; }
    bool HasSucceeded() const { return m_hasSucceeded; }
    int GetErrorCount() const { return m_errorCount; }
    int GetWarningCount() const { return m_warningCount; }
    // What the user has to know about the last run: errors, warnings, and what was left out
    const QStringList& GetFindings() const { return m_findings; }

    void Log(const QString& text) { LogLine(text, false); }
    void LogLine(const QString& text, bool isHighlighted);
    void LogFinding(const QString& text);
    void LogMainFinding(const QString& text);  // puts the finding, if any, before all others
    void AddWarnings(const QStringList& texts, int indent = 0);
    void AddErrors(const QStringList& texts, int indent = 0);
    void AddMessageOfKind(const QString& text, TImportMessage kind, bool isHighlighted);
    void ShowInfo(const QString& text);
    void TellProgress(bool isVisible, int value, int mode);

    // These two checks log what is wrong, and then return false.
    bool CheckRequiredField(const TArvRecord& record, const QString& field, bool starMeansEmpty,
                            const QString& caption, int row);
    bool EmptyTables(const QStringList& tables);

protected:
    // Reads the files before the transaction begins, which keeps other viewers from storing notes and orders.
    // False ends the run with an error. Called again when others have written since.
    virtual bool ReadSources() { return true; }
    virtual bool HaveOthersWritten() { return false; }  // asked in the transaction
    virtual QStringList WrittenTables() const { return {}; }
    virtual bool DoImport() = 0;  // in the transaction

    void ResetProgress();
    void CountRecord() { m_rate.CountRecord(); }
    void UpdateProgress(bool isForced = false);  // now and then lets messages through

    TArvDbs& GetDbs() const { return m_dbs; }
    TArvConfig& GetConfig() const;

private:
    struct TSource
    {
        const TExcelUmsetzListe* mapping = nullptr;
        TImportFileFormat format = {};
    };

    TSource& Source(int import);
    bool ImportInTransaction();
    std::unique_ptr<TArvTransaction> BeginTransaction();
    void ForgetFindings();
    void LogResult(const QString& text);
    void LogIndented(const QStringList& texts, int indent);

    TArvDbs& m_dbs;
    QStringList m_messages;
    QStringList m_findings;
    std::vector<TSource> m_sources;
    QList<QStringList> m_fileLists;
    QString m_logFileName;
    bool m_isCancelled = false;
    bool m_hasSucceeded = false;
    int m_errorCount = 0;
    int m_warningCount = 0;
    TImportRate m_rate;
    QElapsedTimer m_clock;
};
