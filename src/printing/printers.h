// The installed printers and their settings.
#pragma once

#include "printing/paper.h"
#include "printing/print_queue.h"

// The settings of one printer, as they are stored: a line that marks them as ours, the printer's name, and a
// line "name=value" an option. Empty for none. Blocks of other systems belong to no printer.
using TDevMode = QByteArray;

struct TPrinterChoice
{
    QString name = {};
    TDevMode setup = {};

    bool operator==(const TPrinterChoice&) const = default;
};

inline QStringList ListInstalledPrinters() { return ListQueues(); }
QString GetDefaultPrinterName();               // the first one when none is marked; empty without printers
bool IsPrinterInstalled(const QString& name);  // in any letter case

struct TDriverAndPort
{
    QString driver;
    QString port;
};
TDriverAndPort GetPrinterDriverAndPort(const QString& name);

TDevMode MakeDevMode(const QString& name, const TPrinterOptions& options);
TDevMode CreateDefaultDevMode(const QString& name);  // none when the printer does not answer
inline TDevMode CopyDevMode(const TDevMode& setup) { return setup; }
bool IsDevModeForPrinter(const QString& name, const TDevMode& setup);
TPrinterOptions GetDevModeOptions(const TDevMode& setup);
int GetDevModePaper(const TDevMode& setup);  // its code; A4 when it names none
int GetPrinterDefaultPaper(const QString& name);

// With the default printer in place of one that is not installed, and with the printer's own settings in
// place of those that do not belong to it.
TPrinterChoice CompletePrinterChoice(TPrinterChoice choice);

// After a job was sent: the user would else wait at the printer, and send it again.
void TellIfPrinterIsStopped(const QString& name);

// The names of driver, printer and port, as old setup files hold them.
QByteArray MakeDevNames(const QString& name);
QString GetDevNamesDevice(const QByteArray& block);
