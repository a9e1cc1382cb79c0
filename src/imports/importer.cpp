/*
 * Runs an import from reading the sources to the commit, and reports through the callbacks.
 * RunImport reads first; then ImportInTransaction opens the transaction, reads again if others
 * have written meanwhile, and calls DoImport. Cancelling is a flag that is looked at between these
 * steps and is not an error in itself. Findings and counts are forgotten when a run begins or its
 * sources are read anew.
 */
#include "imports/importer.h"

#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// TQuietDatabase: while it lives, the windows hear nothing of the database. With reopens, the database is
// closed first and again at the end, so that windows that follow its connection read it anew.
class TQuietDatabase
{
public:
    explicit TQuietDatabase(TArvDbs& dbs) : TQuietDatabase(dbs, dbs.ConnectEventsEnabled)
    {
        if (!m_reopens)
            return;
        // Closed while events are still on, so that the windows learn of it; only the reopening is
        // silent.
        dbs.SetConnected(false);
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);  // the windows become empty
        dbs.ConnectEventsEnabled = false;
        dbs.SetConnected(true);
    }
    ~TQuietDatabase()
    {
        if (!m_reopens)
            return;
        try {
            // Here closing is silent and opening is heard. m_notifies restores its value only
            // after this body, so NotifyChanges is still off meanwhile.
            m_dbs.SetConnected(false);
            m_dbs.ConnectEventsEnabled = true;
            m_dbs.SetConnected(true);
        } catch (const std::exception& error) {
            LogFailure(error);
        }
        // Needed again for the case that closing threw before the events were switched on.
        m_dbs.ConnectEventsEnabled = true;
    }
    Q_DISABLE_COPY_MOVE(TQuietDatabase)

private:
    // A constructor of its own, so that the destructor runs even when the database can't be opened again.
    TQuietDatabase(TArvDbs& dbs, bool reopens)
        : m_dbs(dbs),
          m_notifies(dbs.NotifyChanges, false),
          m_reopens(reopens)
    {}

    TArvDbs& m_dbs;
    QScopedValueRollback<bool> m_notifies;
    bool m_reopens;
};

}  // namespace

TArvConfig& TArvImporterForm::GetConfig() const { return m_dbs.GetConfig(); }

TArvImporterForm::TSource& TArvImporterForm::Source(int import)
{
    // Setting import 2 first makes entries 0 and 1 as well, with default settings. Growing may
    // move the entries, so the reference must not be kept.
    if (size_t(import) >= m_sources.size())
        m_sources.resize(size_t(import) + 1);
    return m_sources[size_t(import)];
}

void TArvImporterForm::RunImport()
{
    m_isCancelled = false;
    m_hasSucceeded = false;
    ForgetFindings();
    const TQuietDatabase quiet(GetDbs());
    // A cancel after reading counts as fine: it skips the transaction and gets the message of a
    // cancel, not that of an error.
    const bool isFine = ReadSources() && (m_isCancelled || ImportInTransaction());
    m_hasSucceeded = isFine && !m_isCancelled;
    if (m_hasSucceeded)
        LogResult("!!Import erfolgreich abgeschlossen");
    if (m_isCancelled)
        LogResult("!!Import wurde vom Benutzer abgebrochen");
    if (!isFine)
        LogResult("!!Import mit Fehler abgebrochen");
}

bool TArvImporterForm::CheckAndRun()
{
    // Runs on each way out, also after a failed check or an exception.
    const auto end = qScopeGuard([this] {
        if (GetErrorCount() + GetWarningCount() > 0)
            LogLine(WideFormat(TranslateText("!!Der Import wurde mit %d Fehlern und %d Warnungen beendet"),
                               {GetErrorCount(), GetWarningCount()}),
                    true);
    });
    SetSucceeded(false);
    // When the check fails, its messages become the findings.
    if (CheckSettings())
        RunImport();
    else
        m_findings = m_messages;
    return HasSucceeded();
}

bool TArvImporterForm::ImportInTransaction()
{
    std::unique_ptr<TArvTransaction> transaction = BeginTransaction();
    // The question is put inside the transaction, when others can no longer write. If they have,
    // the transaction is given up, the sources are read afresh, and the next round asks again.
    while (transaction && HaveOthersWritten()) {
        transaction.reset();  // reading may ask the user
        ForgetFindings();
        if (!ReadSources())
            return false;
        transaction = m_isCancelled ? nullptr : BeginTransaction();
    }
    // No transaction means that the user has cancelled; true keeps RunImport from reporting an
    // error.
    if (!transaction)
        return true;
    const bool isFine = DoImport();
    if (isFine && !m_isCancelled)
        transaction->Commit();
    return isFine;
}

// Null when the user has cancelled the import while others were writing.
std::unique_ptr<TArvTransaction> TArvImporterForm::BeginTransaction()
{
    if (!LetsUserCancel)
        return std::make_unique<TArvTransaction>(GetDbs(), WrittenTables());
    // The callback is called while waiting for others. Letting messages through gives a click on
    // cancel its chance, and false ends the waiting.
    return BeginWhenFree(GetDbs(), WrittenTables(), [this](const QString& text) {
        if (!text.isEmpty())
            Log(TranslateText(text));
        LetMessagesThrough();
        return !m_isCancelled;
    });
}

void TArvImporterForm::LogResult(const QString& text)
{
    const QString line(54, u'*');
    Log(line);
    LogLine(TranslateText(text), true);
    Log(line);
}

void TArvImporterForm::LogLine(const QString& text, bool isHighlighted)
{
    // The kind is ImportLine even for errors and warnings, which this class has already counted
    // when their texts get here.
    if (OnMessage)
        OnMessage(text, ImportLine, isHighlighted);
}

void TArvImporterForm::LogFinding(const QString& text)
{
    m_findings += text;
    Log(text);
}

void TArvImporterForm::ForgetFindings()
{
    m_findings.clear();
    m_errorCount = 0;
    m_warningCount = 0;
}

void TArvImporterForm::LogMainFinding(const QString& text)
{
    if (text.isEmpty())
        return;
    m_findings.prepend(text);
    Log(text);
}

void TArvImporterForm::LogIndented(const QStringList& texts, int indent)
{
    constexpr int blanks = 10;
    // The findings get the bare text, the log gets ten blanks for each step: indent 2 gives 20.
    m_findings += texts;
    for (const QString& text : texts)
        Log(QString(indent * blanks, u' ') + text);
}

void TArvImporterForm::AddWarnings(const QStringList& texts, int indent)
{
    m_warningCount += int(texts.size());
    LogIndented(texts, indent);
}

void TArvImporterForm::AddErrors(const QStringList& texts, int indent)
{
    m_errorCount += int(texts.size());
    LogIndented(texts, indent);
}

void TArvImporterForm::AddMessageOfKind(const QString& text, TImportMessage kind, bool isHighlighted)
{
    if (kind == ImportWarning)
        AddWarnings({text});
    else if (kind == ImportError)
        AddErrors({text});
    else
        LogLine(text, isHighlighted);
}

void TArvImporterForm::ShowInfo(const QString& text)
{
    if (OnInfo)
        OnInfo(text);
}

void TArvImporterForm::TellProgress(bool isVisible, int value, int mode)
{
    if (OnProgress)
        OnProgress(isVisible, value, mode);
}

bool TArvImporterForm::CheckRequiredField(const TArvRecord& record, const QString& field, bool starMeansEmpty,
                                          const QString& caption, int row)
{
    // A lone * is a value like others unless starMeansEmpty.
    const QString value = record.GetValue(field);
    if (!value.isEmpty() && !(starMeansEmpty && value == "*"))
        return true;
    LogFinding(TranslateText("!!Fehler in Importdaten Zeile:") + u' ' + QString::number(row) + u' ' +
               WideFormat(TranslateText("!!%s darf nicht leer sein"), {TranslateText(caption)}));
    return false;
}

bool TArvImporterForm::EmptyTables(const QStringList& tables)
{
    // Only an NqException becomes a finding; other exceptions go on to the caller.
    try {
        GetDbs().EmptyTables(tables);
        return true;
    } catch (const NqException& error) {
        LogFinding(TranslateText("!!Datenbank erzeugen") + ": " + TranslateText(error.Text()));
        return false;
    }
}

void TArvImporterForm::ResetProgress()
{
    // The rate takes its beginning from this clock, so the clock has to start first.
    m_clock.start();
    m_rate.Reset(m_clock.elapsed());
}

void TArvImporterForm::UpdateProgress(bool isForced)
{
    const std::optional<QString> rate = m_rate.Tell(m_clock.elapsed(), isForced);
    if (!rate)
        return;
    // With no record yet there is no text, but messages are still let through below.
    if (m_rate.Count() > 0) {
        const QString count = QString::number(m_rate.Count());
        ShowInfo(count + u' ' + TranslateText("!!Datensätze wurden verarbeitet") + *rate);
        if (OnCount)
            OnCount(count + *rate);
    }
    // What the user does in another window would become part of the transaction, and be lost in a rollback.
    LetMessagesThrough(LetsUserCancel ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
}
