// The print queues of CUPS. Nothing else in the program speaks to it.
#pragma once

#include <QMap>
#include <QSize>
#include <QStringList>
#include <optional>

// The settings of a printer that the user can choose, by their names in the printing protocol.
namespace PrinterOption {
inline const QString Paper = "media";
inline const QString Source = "media-source";
inline const QString Sides = "sides";
inline const QString Color = "print-color-mode";
inline const QString Quality = "print-quality";
}  // namespace PrinterOption

using TPrinterOptions = QMap<QString, QString>;

struct TPrintQueue
{
    QString name;
    QString model;
    QString address;
    bool isStopped = false;  // it takes jobs, and keeps them
    TPrinterOptions defaults = {};
    QMap<QString, QStringList> choices = {};
    QSize largestCustomPaper = {};  // empty when it takes only the papers among its choices
};

QStringList ListQueues();
QString GetDefaultQueue();
std::optional<TPrintQueue> DescribeQueue(const QString& name);  // none when it does not answer

QSize GetMediaSize(const QString& paperOption);  // tenths of a millimetre; empty for what names no paper

// Why the PDF file was refused, or nothing. It is printed unscaled on the paper. A printer that has no such
// paper takes that of the options, and shrinks what is too large for it.
QString SendToQueue(const QString& name, const QString& title, const QString& pdfFile, QSize paper,
                    TPrinterOptions options);
