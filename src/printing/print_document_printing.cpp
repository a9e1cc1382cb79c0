/*
 * Sends the document to a PDF file or to printers. Each way connects a fresh device to the
 * document first, because the device gets its pages through those callbacks. PrintDirect chooses
 * between one job with the stored request and PrintWithPagePrinters, which calls PrintPages once
 * for each run of pages with the same special printer.
 */
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form.h"
#include "printing/print_device.h"
#include "printing/print_document.h"
#include "printing/print_job.h"
#include "printing/printer_setup_file.h"

#include <QGuiApplication>
#include <set>

namespace {

// A damaged setup file does not keep the pages from being printed.
TPrinterChoice ChoiceOf(const TNqPagePrinter& printer)
{
    try {
        return LoadPrinterSetupFile(printer.setupFile).value_or(TPrinterChoice());
    } catch (const NqException& error) {
        LogFailure(error);
        return {};
    }
}

}  // namespace

void TNqVPEngine::WritePdf(const QString& fileName) const
{
    TNqPrinterBasicPrint device;
    ConnectDevice(device);
    TPrintJob job(m_title, {}, fileName);
    for (int index = 0; index < GetPageCount(); ++index)
        device.RenderPage(index, job.StartPage(device.GetPageSize(index, PaperCode::A4)));
    job.Finish();
}

bool TNqVPEngine::PrintPages(const TPrintRequest& request, int jobNumber) const
{
    TNqPrinterBasicPrint device;
    ConnectDevice(device);
    if (!device.Print(GetJobTitle(jobNumber, true), GetJobTitle(jobNumber, false), request))
        return false;
    // Numbered jobs are parts of a series, whose printers PrintWithPagePrinters checks once at its
    // end. Output to a file has no printer to check.
    if (jobNumber == 0 && request.outputFile.isEmpty())
        TellIfPrinterIsStopped(request.printer.name);
    return true;
}

bool TNqVPEngine::PrintWithPagePrinters() const
{
    std::set<QString> used;
    for (int first = 1, jobNumber = 1; first <= GetPageCount(); ++jobNumber) {
        const TNqPagePrinter printer = GetPagePrinter(first);
        // Only neighbouring pages share a job, so the page order is kept: printers A, A, B, A give
        // the jobs 1 to 2, 3 and 4. If one job returns false, the later ones are not started.
        int last = first;
        while (last < GetPageCount() && GetPagePrinter(last + 1).name == printer.name)
            ++last;
        const TPrinterChoice choice = CompletePrinterChoice(ChoiceOf(printer));
        used.insert(choice.name);
        if (!PrintPages({.printer = choice, .allPages = false, .firstPage = first, .lastPage = last},
                        jobNumber))
            return false;
        first = last + 1;
    }
    std::ranges::for_each(used, TellIfPrinterIsStopped);
    return true;
}

bool TNqVPEngine::PrintDirect() const
{
    return HasPagePrinters() ? PrintWithPagePrinters() : PrintPages(m_directPrint);
}

QString TNqVPEngine::GetJobTitle(int jobNumber, bool withApplicationTitle) const
{
    QString title = m_title;
    if (withApplicationTitle) {
        const TNqForm* mainForm = TNqForm::MainForm();
        title.prepend((mainForm ? GetFormTitle(mainForm) : QGuiApplication::applicationDisplayName()) +
                      " - ");
    }
    // The number is added last: job 2 of "Invoice" is "Invoice - 2", while job 0 gets no number.
    title = ReplaceInvalidFileNameChars(title);
    return jobNumber > 0 ? title + " - " + QString::number(jobNumber) : title;
}
