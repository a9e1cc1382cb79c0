// TPrintJob: pages on their way to a printer or into a file. They are written as PDF, and leave only in
// Finish: a job that is destroyed before has printed nothing. What fails is an NqException.
#pragma once

#include "printing/printers.h"

#include <memory>
#include <vector>

class QFile;
class QPainter;

class TPrintJob
{
public:
    static constexpr int Resolution = 300;  // at which a line of one dot can still be seen

    // With a file name the printer gets nothing. Confidential pages wait for it in memory, others in
    // temporary files.
    TPrintJob(const QString& title, const TPrinterChoice& printer, const QString& outputFile,
              bool isConfidential = false);
    ~TPrintJob();

    bool IsTwoSided() const;
    void StartCopy();                 // the next page does not stand on the back of the last one
    QPainter& StartPage(QSize size);  // it counts dots from the corner of the paper
    // Finished pages. An output file holds nothing else then.
    void AddDocument(const QByteArray& pdf, QSize paper);
    void Finish();

private:
    class TPdfFile;

    // A queue takes one paper a job, so pages on another paper begin another job.
    struct TPaperRun
    {
        QString fileName;
        QSize paper;
        std::unique_ptr<QFile> memory;  // that the name stands for, in a confidential job
    };

    void StartFile(QSize paper);
    void EndFile();

    QString m_title;
    TPrinterChoice m_printer;
    QString m_outputFile;
    bool m_isConfidential;
    std::vector<TPaperRun> m_runs;
    std::unique_ptr<TPdfFile> m_file;  // ends before the memory that it writes into
};
