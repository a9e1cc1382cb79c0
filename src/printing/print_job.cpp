/*
 * Turns pages into PDF and hands them to a print queue, or writes them to one output file.
 * StartPage and AddDocument open a PDF through StartFile, EndFile completes it, and Finish
 * completes the last one and sends the runs in order. For a printer each PDF is an entry of m_runs
 * with its own paper; with an output file m_runs stays empty and painted pages of different sizes
 * share the PDF. Only one PDF is open at a time, in m_file.
 */
#include "printing/print_job.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "printing/print_queue.h"

#include <QCoreApplication>
#include <QPainter>
#include <QPdfWriter>
#include <sys/mman.h>

namespace {

[[noreturn]] void FailToStart(const QString& reason)
{
    throw NqException(TranslateText("!!Druck kann nicht begonnen werden") + u'\n' + TranslateText(reason));
}

// A file of no folder, which ends with the object.
std::unique_ptr<QFile> MakeFileInMemory()
{
    auto file = std::make_unique<QFile>();
    if (!file->open(memfd_create("print job", MFD_CLOEXEC), QFile::WriteOnly, QFile::AutoCloseHandle))
        FailToStart(qt_error_string(errno));
    return file;
}

}  // namespace

// Writes either to m_file or to m_memory; the other one is null. The members are destroyed in
// reverse order, so the painter and the writer end before the file beneath them.
class TPrintJob::TPdfFile
{
public:
    TPdfFile(const QString& fileName, QFile* memory, const QString& title)
        : m_file(memory ? nullptr : std::make_unique<TTargetFile>(fileName)),
          m_memory(memory),
          m_writer(memory ? static_cast<QIODevice*>(memory) : m_file.get())
    {
        m_writer.setTitle(title);
        m_writer.setCreator(QCoreApplication::applicationName());
        m_writer.setResolution(Resolution);
    }

    QPainter& StartPage(QSize size)
    {
        // Tenths of a millimetre become millimetres: 2100 x 2970 gives 210 x 297. ExactMatch keeps
        // a size that is merely close to a standard one as it is.
        const QPageSize paper(QSizeF(size) / 10, QPageSize::Millimeter, {}, QPageSize::ExactMatch);
        // The layout must be set first, as it applies to the page that begin or newPage then
        // starts.
        if (size.isEmpty() || !m_writer.setPageLayout({paper, QPageLayout::Portrait, {}}) ||
            !(m_painter.isActive() ? m_writer.newPage() : m_painter.begin(&m_writer)))
            FailToStart("!!Eine Seite hat keine gültige Größe.");
        return m_painter;
    }

    void Write(const QByteArray& pdf)
    {
        if (m_file)
            m_file->Write(pdf);
        else
            m_memory->write(pdf);
    }

    void Commit()
    {
        // The PDF is complete only when the painter has ended, so this comes before the commit.
        if (m_painter.isActive())
            m_painter.end();
        if (m_file)
            m_file->Commit();
        else if (m_memory->error() != QFile::NoError || !m_memory->flush())
            FailToStart(m_memory->errorString());
    }

private:
    std::unique_ptr<TTargetFile> m_file;
    QFile* m_memory;
    QPdfWriter m_writer;
    QPainter m_painter;
};

TPrintJob::TPrintJob(const QString& title, const TPrinterChoice& printer, const QString& outputFile,
                     bool isConfidential)
    : m_title(title),
      m_printer(printer),
      m_outputFile(outputFile),
      m_isConfidential(isConfidential)
{
    if (outputFile.isEmpty() && printer.name.isEmpty())
        FailToStart("!!Es ist kein Drucker eingerichtet.");
}

TPrintJob::~TPrintJob()
{
    for (const TPaperRun& run : m_runs)
        if (!run.memory)
            QFile::remove(run.fileName);
}

bool TPrintJob::IsTwoSided() const
{
    return m_outputFile.isEmpty() &&
           GetDevModeOptions(m_printer.setup).value(PrinterOption::Sides).startsWith("two-sided");
}

void TPrintJob::StartCopy()
{
    if (IsTwoSided())
        EndFile();
}

QPainter& TPrintJob::StartPage(QSize size)
{
    const QSize paper = size.width() > size.height() ? size.transposed() : size;
    // Sizes are compared upright, so a landscape page of 2970 x 2100 stays in a run of 2100 x
    // 2970.
    if (!m_file || (m_outputFile.isEmpty() && paper != m_runs.back().paper))
        StartFile(paper);
    return m_file->StartPage(size);
}

void TPrintJob::AddDocument(const QByteArray& pdf, QSize paper)
{
    StartFile(paper);
    m_file->Write(pdf);
    EndFile();
}

void TPrintJob::StartFile(QSize paper)
{
    EndFile();
    if (!m_outputFile.isEmpty()) {
        m_file = std::make_unique<TPdfFile>(m_outputFile, nullptr, m_title);
        return;
    }
    std::unique_ptr<QFile> memory = m_isConfidential ? MakeFileInMemory() : nullptr;
    // The queue takes a file name, and this one leads to the memory as long as its descriptor is
    // open in this process.
    const QString fileName =
        memory ? "/proc/self/fd/" + QString::number(memory->handle()) : MakeTempFileName("pdf");
    m_runs.push_back({fileName, paper, std::move(memory)});
    m_file = std::make_unique<TPdfFile>(fileName, m_runs.back().memory.get(), m_title);
}

void TPrintJob::Finish()
{
    EndFile();
    for (const TPaperRun& run : m_runs) {
        const QString refusal =
            SendToQueue(m_printer.name, m_title, run.fileName, run.paper, GetDevModeOptions(m_printer.setup));
        if (!refusal.isEmpty())
            FailToStart(refusal);
    }
}

void TPrintJob::EndFile()
{
    // m_file is empty before Commit can throw, so a failed file is not committed again. Without an
    // open file nothing happens.
    if (const std::unique_ptr<TPdfFile> file = std::move(m_file))
        file->Commit();
}
