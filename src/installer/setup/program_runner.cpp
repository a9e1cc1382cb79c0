/*
 * Checks the file and the rights, then starts the program. Without options it is let go at once;
 * with options a QProcess is kept, and its signals become AppStarted, Error and AppFinished. While
 * that process is held, the setters change nothing, so the options it was started with also decide
 * how it is stopped. Failures and ends that are waited for go through End, which gives up the
 * process before it tells anyone.
 */
#include "installer/setup/program_runner.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/processes.h"
#include "foundation/text/translation.h"
#include "installer/setup/system_queries.h"

#include <QFileInfo>

namespace {

constexpr int timeToClose = 40;  // milliseconds

QString MessageFor(int exitCode, const QString& program)
{
    switch (exitCode) {
    case TNqStartExtPrg::FileNotFound:
        return TranslateText("!!Datei nicht gefunden:") + program;
    case TNqStartExtPrg::ClosedByUs + 2:
        return "!!Fehler oder Abbruch durch Benutzer";
    case TNqStartExtPrg::NotStarted:
        return "!!Die Installation wurde nicht gestartet.";
    default:
        return {};
    }
}

}  // namespace

bool TNqStartExtPrg::Active() const { return m_options && m_process; }

void TNqStartExtPrg::SetAppPathAndName(const QString& program)
{
    if (!Active())
        m_program = program;
}

QString TNqStartExtPrg::AppPath() const { return QFileInfo(ToDiskPath(m_program)).path(); }

void TNqStartExtPrg::SetAppPath(const QString& folder)
{
    SetAppPathAndName(ExcludeTrailingSlash(folder) + u'/' + AppFilename());
}

QString TNqStartExtPrg::AppFilename() const { return QFileInfo(ToNativePath(m_program)).fileName(); }

void TNqStartExtPrg::SetAppFilename(const QString& name) { SetAppPathAndName(AppPath() + u'/' + name); }

void TNqStartExtPrg::SetCmdLine(const QStringList& arguments)
{
    if (!Active())
        m_arguments = arguments;
}

void TNqStartExtPrg::SetWaitOptions(TProcessOptions options)
{
    if (!Active())
        m_options = options;
}

void TNqStartExtPrg::Start()
{
    // A program still held is let go or closed first: replacing m_process below would otherwise
    // destroy a running QProcess, which kills its program.
    Stop();
    const QString program = ToDiskPath(m_program);
    if (!SafeFileExists(program))
        return End(FileNotFound);
    if (NeedAdmin && !IsAdminMember())
        return End(NoAdministrator);
    // Nothing is kept here, so Error with 0 tells only that the start succeeded.
    if (!m_options) {
        try {
            StartProcess(program, m_arguments, AppPath());
            emit AppStarted();
            emit Error(0, {});
        } catch (const NqException&) {
            End(NotStarted);
        }
        return;
    }

    m_process = std::make_unique<QProcess>();
    m_process->setProcessChannelMode(QProcess::ForwardedChannels);
    m_process->setStandardInputFile(QProcess::nullDevice());
    m_process->setWorkingDirectory(AppPath());
    connect(m_process.get(), &QProcess::started, this, &TNqStartExtPrg::AppStarted);
    connect(m_process.get(), &QProcess::finished, this, [this](int exitCode, QProcess::ExitStatus status) {
        // A crash leaves no usable exit code, so it is told as 50002.
        End(status == QProcess::NormalExit ? exitCode : ClosedByUs + 2);
    });
    connect(m_process.get(), &QProcess::errorOccurred, this, [this](QProcess::ProcessError error) {
        // After a failed start, finished never comes. A crash is followed by finished, so handling
        // it here would tell the end twice.
        if (error == QProcess::FailedToStart)
            End(NotStarted);
    });
    m_process->start(program, m_arguments);
}

// Stops waiting for the program, and closes it if poForceExit is set. Its end is not told.
void TNqStartExtPrg::Stop()
{
    if (!m_process)
        return;
    // This comes before closing: waitForFinished emits finished, and End would then empty
    // m_process while CloseProgram still uses it.
    m_process->disconnect(this);
    if (m_options & poForceExit)
        CloseProgram();
    if (m_process->state() == QProcess::NotRunning)
        m_process.reset();
    else
        m_process.release();  // deleting it would end the program
}

int TNqStartExtPrg::CloseProgram()
{
    if (m_process->state() == QProcess::NotRunning)
        return 1;
    m_process->terminate();
    if (m_process->waitForFinished(timeToClose))
        return 1;
    m_process->kill();
    // 2 is a program that had to be killed, 0 one that hasn't ended even then within the default
    // wait of QProcess.
    return m_process->waitForFinished() ? 2 : 0;
}

void TNqStartExtPrg::End(int exitCode)
{
    // Must be worked out before m_process is released.
    const bool hasRun = m_process && exitCode != NotStarted;
    if (m_process)
        m_process.release()->deleteLater();  // it is telling us this
    emit Error(exitCode, MessageFor(exitCode, m_program));
    // With both options, a program that ends with 3 gives Error(3) but AppFinished(50001).
    if (m_options & poNoteExit)
        emit AppFinished(hasRun && (m_options & poForceExit) ? ClosedByUs + 1 : exitCode);
}
