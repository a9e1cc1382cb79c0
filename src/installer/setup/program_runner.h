// TNqStartExtPrg: starts one program, such as a setup, and tells of its start and its end.
#pragma once

#include <QObject>
#include <QProcess>
#include <QStringList>
#include <memory>

enum TProcessOption
{
    poNoteExit = 1,  // AppFinished tells of the end
    poForceExit = 2  // what still runs when it is no longer waited for is closed, and killed if need be
};
Q_DECLARE_FLAGS(TProcessOptions, TProcessOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TProcessOptions)

// Without options nobody waits for the program. Settings can't be changed while it is waited for.
class TNqStartExtPrg : public QObject
{
    Q_OBJECT

public:
    enum TExitCode  // apart from the program's own
    {
        FileNotFound = 2,
        ClosedByUs = 50000,  // plus 0 to 2: nothing to close, it had ended, it was killed
        NoAdministrator = 500050,
        NotStarted = 500051
    };

    explicit TNqStartExtPrg(QObject* parent = nullptr) : QObject(parent) {}
    ~TNqStartExtPrg() override { Stop(); }

    bool Active() const;  // it is waited for
    const QString& AppPathAndName() const { return m_program; }
    void SetAppPathAndName(const QString& program);
    QString AppPath() const;  // its folder, in which it works
    void SetAppPath(const QString& folder);
    QString AppFilename() const;
    void SetAppFilename(const QString& name);
    const QStringList& CmdLine() const { return m_arguments; }
    void SetCmdLine(const QStringList& arguments);
    TProcessOptions WaitOptions() const { return m_options; }
    void SetWaitOptions(TProcessOptions options);
    bool NeedAdmin = false;

    void Start();
    void Stop();

signals:
    void AppStarted();
    void AppFinished(int exitCode);
    void Error(int exitCode,
               const QString& message);  // with 0 after a good end, too; the message is a "!!" text

private:
    void End(int exitCode);
    int CloseProgram();

    QString m_program;
    QStringList m_arguments;
    TProcessOptions m_options;
    std::unique_ptr<QProcess> m_process;
};
