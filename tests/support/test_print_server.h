// TTestPrintServer: a real CUPS server of the test's own, at the place where test programs look for printers.
// It has the queues "Buero" (Letter) and "Werkstatt" (A4, the default), "Gesperrt", which refuses jobs,
// and "Pause", which keeps them: TakeJobs would wait for these in vain.
#pragma once

#include <QProcess>
#include <QTemporaryDir>

struct TPrintedJob
{
    QString printer;
    QString title;
    QString options;  // "name=value", with blanks between them
    QString pdfFile;
};

class TTestPrintServer
{
public:
    TTestPrintServer();  // a std::runtime_error when it does not start
    ~TTestPrintServer();

    // What was sent since the last call, in its order; it waits until that is printed.
    QList<TPrintedJob> TakeJobs();

private:
    void Write(const QString& name, const QString& text) const;

    QTemporaryDir m_folder;
    QProcess m_server;
    int m_nextJob = 1;
};
