#include "printing/print_job.h"

#include "foundation/checked_files.h"
#include "foundation/errors.h"
#include "foundation/temporary_files.h"
#include "foundation/translation.h"
#include "printing/print_queue.h"

#include <QCoreApplication>
#include <QPainter>
#include <QPdfWriter>

namespace {

[[noreturn]] void FailToStart(const QString& reason)
{
    throw NqException(TranslateText("!!Druck kann nicht begonnen werden") + u'\n' + TranslateText(reason));
}

}  // namespace

class TPrintJob::TPdfFile
{
public:
    TPdfFile(const QString& fileName, const QString& title) : m_file(fileName), m_writer(&m_file)
    {
        m_writer.setTitle(title);
        m_writer.setCreator(QCoreApplication::applicationName());
        m_writer.setResolution(Resolution);
    }

    QPainter& StartPage(QSize size)
    {
        const QPageSize paper(QSizeF(size) / 10, QPageSize::Millimeter, {}, QPageSize::ExactMatch);
        if (size.isEmpty() || !m_writer.setPageLayout({paper, QPageLayout::Portrait, {}}) ||
            !(m_painter.isActive() ? m_writer.newPage() : m_painter.begin(&m_writer)))
            FailToStart("!!Eine Seite hat keine gültige Größe.");
        return m_painter;
    }

    void Commit()
    {
        m_painter.end();
        m_file.Commit();
    }

private:
    TTargetFile m_file;
    QPdfWriter m_writer;
    QPainter m_painter;
};

TPrintJob::TPrintJob(const QString& title, const TPrinterChoice& printer, const QString& outputFile)
    : m_title(title),
      m_printer(printer),
      m_outputFile(outputFile)
{
    if (outputFile.isEmpty() && printer.name.isEmpty())
        FailToStart("!!Es ist kein Drucker eingerichtet.");
}

TPrintJob::~TPrintJob()
{
    for (const TPaperRun& run : m_runs)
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
    if (m_outputFile.isEmpty()) {
        const QSize paper = size.width() > size.height() ? size.transposed() : size;
        if (!m_file || paper != m_runs.back().paper) {
            EndFile();
            m_runs.push_back({MakeTempFileName("pdf"), paper});
        }
    }
    if (!m_file)
        m_file = std::make_unique<TPdfFile>(m_runs.empty() ? m_outputFile : m_runs.back().fileName, m_title);
    return m_file->StartPage(size);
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
    if (const std::unique_ptr<TPdfFile> file = std::move(m_file))
        file->Commit();
}
