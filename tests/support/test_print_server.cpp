/*
 * Writes a whole CUPS configuration into a temporary folder, starts cupsd on it and waits until
 * its socket answers. The queues print through a shell script, which stores each job as a PDF and
 * a text file instead of sending it to a device. TakeJobs finds the jobs in the spool folder by
 * their number and waits for these two files. The socket's path comes from CUPS_SERVER, which must
 * be set before the server is made.
 */
#include "support/test_print_server.h"

#include "foundation/files/file_tools.h"

#include <QLocalSocket>
#include <QTest>
#include <csignal>
#include <sys/prctl.h>

namespace {

constexpr int patience = 60'000;

// The place %1 takes the default page size. PDF passes without a filter. Sizes are in points: A4
// is 595 by 842, and a margin of 12 leaves the area from 12 12 to 583 830.
const QString printerDescription = R"(*PPD-Adobe: "4.3"
*NickName: "Test printer"
*ColorDevice: True
*cupsFilter2: "application/pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: %1
*PageSize A4: ""
*PageSize A3: ""
*PageSize Letter: ""
*CloseUI: *PageSize
*PaperDimension A4: "595 842"
*PaperDimension A3: "842 1191"
*PaperDimension Letter: "612 792"
*ImageableArea A4: "12 12 583 830"
*ImageableArea A3: "12 12 830 1179"
*ImageableArea Letter: "12 12 600 780"
*OpenUI *InputSlot: PickOne
*DefaultInputSlot: Auto
*InputSlot Auto: ""
*InputSlot Manual: ""
*CloseUI: *InputSlot
*OpenUI *Duplex: PickOne
*DefaultDuplex: None
*Duplex None: ""
*Duplex DuplexNoTumble: ""
*Duplex DuplexTumble: ""
*CloseUI: *Duplex
)";

// Stands for the cable: it gets the job's number, user, title, copies, options and file.
const QString backend = R"(#!/bin/sh
cd "$CUPS_SERVERROOT/printed" && cat "${6:--}" > $1.pdf
printf '%s\n' "$PRINTER" "$3" "$5" > $1.new && mv $1.new $1.txt
)";

// The scheme "keep" in the URI makes cupsd run the script bin/backend/keep. State and accepting
// are independent: "Pause" is stopped but still takes jobs.
QString QueueEntry(const QString& kind, const QString& name, const QString& accepting,
                   const QString& state = "Idle")
{
    return QString("<%1 %2>\nDeviceURI keep:/%2\nState %4\nAccepting %3\n</%1>\n")
        .arg(kind, name, accepting, state);
}

}  // namespace

TTestPrintServer::TTestPrintServer()
{
    const QString socket = qEnvironmentVariable("CUPS_SERVER");
    const QString folder = m_folder.path();
    for (const char* name : {"spool", "printed", "cache", "state", "temp", "bin"})
        QDir(folder).mkdir(QString::fromLatin1(name));
    // With DirtyCleanInterval 0 cupsd writes its job files without delay; TakeJobs looks for them
    // in the spool folder.
    Write("cupsd.conf", "Listen " + socket +
                            "\nBrowsing No\nWebInterface No\nDirtyCleanInterval 0\n"
                            "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n");
    Write("cups-files.conf",
          QString("ServerRoot %1\nServerBin %1/bin\nRequestRoot %1/spool\nCacheDir %1/cache\n"
                  "StateDir %1/state\nTempDir %1/temp\nPrintcap %1/printcap\n"
                  "ErrorLog %1/errors\nAccessLog %1/access\nPageLog %1/pages\n")
              .arg(folder));
    Write("printers.conf", QueueEntry("Printer", "Buero", "Yes") + QueueEntry("Printer", "Gesperrt", "No") +
                               QueueEntry("Printer", "Pause", "Yes", "Stopped") +
                               QueueEntry("DefaultPrinter", "Werkstatt", "Yes"));
    Write("ppd/Buero.ppd", printerDescription.arg("Letter"));
    Write("ppd/Werkstatt.ppd", printerDescription.arg("A4"));
    Write("bin/backend/keep", backend);
    // So that a server started by root runs it as root, who alone may enter the folder.
    QFile::setPermissions(m_folder.filePath("bin/backend/keep"), QFile::ReadOwner | QFile::ExeOwner);
    // ServerBin is the test's own folder, so cupsd's helper programs have to be linked into it.
    QFile::link("/usr/lib/cups/daemon", m_folder.filePath("bin/daemon"));

    m_server.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });  // also after a crash
    m_server.start("/usr/sbin/cupsd",
                   {"-f", "-c", folder + "/cupsd.conf", "-s", folder + "/cups-files.conf"});
    const auto answers = [&] {
        QLocalSocket client;
        client.connectToServer(socket);
        return client.waitForConnected();
    };
    // The wait also ends when cupsd has stopped, so the socket is asked once more to tell the two
    // cases apart.
    if (!QTest::qWaitFor([&] { return m_server.state() == QProcess::NotRunning || answers(); }, patience) ||
        !answers())
        throw std::runtime_error("cupsd does not start: " + m_server.readAllStandardError().toStdString());
}

TTestPrintServer::~TTestPrintServer()
{
    m_server.terminate();
    m_server.waitForFinished();
}

QList<TPrintedJob> TTestPrintServer::TakeJobs()
{
    QList<TPrintedJob> jobs;
    // CUPS puts one letter and the job number with at least five digits at the start of a spool
    // file's name: job 7 is found by "?00007*".
    const auto wasSent = [&] {
        const QString number = QString::number(m_nextJob).rightJustified(5, u'0');
        return !QDir(m_folder.filePath("spool")).entryList({"?" + number + "*"}).isEmpty();
    };
    // m_nextJob stays behind the last job taken, so the next call goes on from there. A fresh
    // server counts from 1.
    for (; wasSent(); ++m_nextJob) {
        const QString name = m_folder.filePath("printed/" + QString::number(m_nextJob));
        QFile facts(name + ".txt");
        // The script renames the text file into place last, so once it exists, the PDF is complete
        // too.
        if (!QTest::qWaitFor([&] { return facts.exists(); }, patience) || !facts.open(QFile::ReadOnly))
            throw std::runtime_error("cupsd does not print");
        // The script writes one line each for printer, title and options, in this order.
        const QStringList lines = QString::fromUtf8(facts.readAll()).split(u'\n');
        jobs.append({lines[0], lines[1], lines[2], name + ".pdf"});
    }
    return jobs;
}

void TTestPrintServer::Write(const QString& name, const QString& text) const
{
    WriteTextToFile(m_folder.filePath(name), text.toUtf8());
}
