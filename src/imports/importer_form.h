// TArvImporterForm: the base of what reads files into tables of the database. It has the settings of each of
// its imports, and runs them in one transaction.
#pragma once

#include "frame/arv_form.h"
#include "imports/import_rate.h"
#include "imports/mapping/column_mapping.h"
#include "interface/edits/file_edits.h"

#include <QElapsedTimer>

enum TImportMessage  // the kinds that a TMessageReporter is told
{
    ImportLine,
    ImportWarning,
    ImportError
};

class TArvImporterForm : public TArvForm
{
    Q_OBJECT

public:
    explicit TArvImporterForm(TArvForm& owner) : TArvForm(&owner) {}

    // The settings of an import, by its number from 0. The mapping stays the caller's.
    void SetMapping(int import, const TExcelUmsetzListe& mapping) { Source(import).mapping = &mapping; }
    const TExcelUmsetzListe& GetMapping(int import) const { return *m_sources.at(size_t(import)).mapping; }
    void SetRemoveQuotes(int import, bool isOn) { Source(import).removesQuotes = isOn; }
    bool GetRemoveQuotes(int import) const { return m_sources.at(size_t(import)).removesQuotes; }
    void SetSeparator(int import, const QString& text) { Source(import).separator = text; }
    const QString& GetSeparator(int import) const { return m_sources.at(size_t(import)).separator; }
    void SetTrimLeadingSpaces(int import, bool isOn) { Source(import).trimsLeadingSpaces = isOn; }
    bool GetTrimLeadingSpaces(int import) const { return m_sources.at(size_t(import)).trimsLeadingSpaces; }
    void SetFirstRowIsHeader(int import, bool isOn) { Source(import).firstRowIsHeader = isOn; }
    bool GetFirstRowIsHeader(int import) const { return m_sources.at(size_t(import)).firstRowIsHeader; }
    void SetFileLists(const QList<QStringList>& files) { m_fileLists = files; }
    QStringList GetFileList(int import) const { return m_fileLists.value(import); }
    void SetLogFileName(const QString& fileName) { m_logFileName = fileName; }
    const QString& GetLogFileName() const { return m_logFileName; }

    bool DeleteAll = false;  // empty the table first

    // Where the run tells how it goes
    std::function<void(const QString& text)> OnInfo;
    TMessageReporter OnMessage;
    // A positive mode is a new maximum and sets the position, -1 advances it, 0 leaves it.
    std::function<void(bool isVisible, int value, int mode)> OnProgress;

    virtual bool CheckSettings() = 0;
    virtual void RunImport();                          // an error ends it and leaves the database as it was
    virtual void AddMessage(const QString& text) = 0;  // into the importer's own messages

    void SetCancelled(bool isCancelled) { m_isCancelled = isCancelled; }
    bool IsCancelled() const { return m_isCancelled; }
    void SetSucceeded(bool hasSucceeded) { m_hasSucceeded = hasSucceeded; }
    bool HasSucceeded() const { return m_hasSucceeded; }
    int GetErrorCount() const { return m_errorCount; }
    int GetWarningCount() const { return m_warningCount; }

    void Log(const QString& text) { LogLine(text, false); }
    void LogLine(const QString& text, bool isHighlighted);
    void AddWarnings(const QStringList& texts, int indent = 0);
    void AddErrors(const QStringList& texts, int indent = 0);
    void AddMessageOfKind(const QString& text, TImportMessage kind, bool isHighlighted);
    void ShowInfo(const QString& text);
    void TellProgress(bool isVisible, int value, int mode);

    // These log what is wrong.
    bool CheckRequiredField(const TArvRecord& record, const QString& field, bool starMeansEmpty,
                            const QString& caption, int row);
    bool EmptyTables(const QStringList& tables);

protected:
    // Reads the files, before the transaction begins: other viewers would wait for it with their notes and
    // orders. False ends the run with an error.
    virtual bool ReadSources() { return true; }
    virtual QStringList WrittenTables() const { return {}; }
    virtual bool DoImport() = 0;  // in the transaction

    void ResetProgress();
    void CountRecord() { m_rate.CountRecord(); }
    void UpdateProgress(bool isForced = false);  // now and then lets messages through

private:
    struct TSource
    {
        const TExcelUmsetzListe* mapping = nullptr;
        bool removesQuotes = false;
        QString separator = {};
        bool trimsLeadingSpaces = false;
        bool firstRowIsHeader = false;
    };

    TSource& Source(int import);
    bool ImportInTransaction();
    void LogResult(const QString& text);
    void LogIndented(const QStringList& texts, int indent);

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
