/*
 * Finds printers among the print queues, and writes and reads their settings as a small text
 * block. Its first two lines, made by DevModeHead, tie a block to one printer: IsDevModeForPrinter
 * compares them, and CompletePrinterChoice puts the printer's defaults in place of a block that
 * fails this test. The last two functions handle the binary block with the names of driver,
 * printer and port.
 */
#include "printing/printers.h"

#include "foundation/system/user_prompts.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <QtEndian>

namespace {

constexpr int devNamesHeaderSize = 8;  // three offsets and a flag, of 16 bits each

// The line end after the name matters to IsDevModeForPrinter: without it the settings of "Office
// 2" would pass for those of "Office".
QByteArray DevModeHead(const QString& name) { return "Printer settings 1\n" + WideToUtf8(name) + '\n'; }

// As the printer spells it; empty when it is not installed.
QString FindPrinter(const QString& name)
{
    if (name.isEmpty())
        return {};
    for (const QString& installed : ListInstalledPrinters()) {
        if (WideUpperCase(installed) == WideUpperCase(name))
            return installed;
    }
    return {};
}

}  // namespace

QString GetDefaultPrinterName()
{
    const QString name = GetDefaultQueue();
    return name.isEmpty() ? ListInstalledPrinters().value(0) : name;
}

bool IsPrinterInstalled(const QString& name) { return !FindPrinter(name).isEmpty(); }

TDriverAndPort GetPrinterDriverAndPort(const QString& name)
{
    const TPrintQueue queue = DescribeQueue(name).value_or(TPrintQueue());
    return {queue.model, queue.address};
}

TDevMode MakeDevMode(const QString& name, const TPrinterOptions& options)
{
    TDevMode setup = DevModeHead(name);
    for (const auto& [option, value] : options.asKeyValueRange())
        setup += WideToUtf8(QString(option + u'=' + value + u'\n'));
    return setup;
}

TDevMode CreateDefaultDevMode(const QString& name)
{
    const std::optional<TPrintQueue> queue = DescribeQueue(name);
    return queue ? MakeDevMode(name, queue->defaults) : TDevMode();
}

bool IsDevModeForPrinter(const QString& name, const TDevMode& setup)
{
    return setup.startsWith(DevModeHead(name));
}

TPrinterOptions GetDevModeOptions(const TDevMode& setup)
{
    // A block comes with a catalogue, and must not tell the queue anything else.
    static const QRegularExpression setting(QString("^(%1|%2|%3|%4|%5)=([\\w.-]+)$")
                                                .arg(PrinterOption::Paper, PrinterOption::Source,
                                                     PrinterOption::Sides, PrinterOption::Color,
                                                     PrinterOption::Quality));
    TPrinterOptions options;
    // The two lines of the head are skipped without a look at whose they are. A line must match as
    // a whole, so a value with a blank in it is dropped; of two lines for one option the later
    // counts.
    for (const QString& line : Utf8ToWide(setup).split(u'\n').mid(2)) {
        if (const QRegularExpressionMatch match = setting.match(line); match.hasMatch())
            options[match.captured(1)] = match.captured(2);
    }
    return options;
}

int GetDevModePaper(const TDevMode& setup)
{
    const QSize size = GetMediaSize(GetDevModeOptions(setup).value(PrinterOption::Paper));
    return size.isEmpty() ? PaperCode::A4 : FindPaperCode(size);
}

int GetPrinterDefaultPaper(const QString& name) { return GetDevModePaper(CreateDefaultDevMode(name)); }

TPrinterChoice CompletePrinterChoice(TPrinterChoice choice)
{
    // The installed spelling comes first, since the settings are compared letter for letter:
    // "office" with a block for "Office" then keeps that block.
    choice.name = FindPrinter(choice.name);
    if (choice.name.isEmpty())
        choice.name = GetDefaultPrinterName();
    if (!IsDevModeForPrinter(choice.name, choice.setup))
        choice.setup = CreateDefaultDevMode(choice.name);
    return choice;
}

void TellIfPrinterIsStopped(const QString& name)
{
    const std::optional<TPrintQueue> queue = DescribeQueue(CompletePrinterChoice({name}).name);
    if (queue && queue->isStopped) {
        TUserPrompts::Current().Tell(
            WideFormat(
                TranslateText(
                    "!!Der Drucker %s ist angehalten. Der Ausdruck wartet, bis er wieder gestartet wird."),
                {queue->name}),
            TPromptKind::Warning);
    }
}

QByteArray MakeDevNames(const QString& name)
{
    const TDriverAndPort names = GetPrinterDriverAndPort(name);
    QByteArray block(devNamesHeaderSize, '\0');
    int place = 0;
    for (const QString& text : {names.driver, name, names.port}) {
        // The offset is taken before the text is added. A driver "abc" stands at 8, a printer
        // "Office" at 12 and the port at 19; the last two bytes of the header stay zero.
        qToLittleEndian(quint16(block.size()), block.data() + 2 * place++);
        block += WideToCp1252(text) + '\0';
    }
    return block;
}

QString GetDevNamesDevice(const QByteArray& block)
{
    if (block.size() < devNamesHeaderSize)
        return {};
    // The second offset, at byte 2, leads to the printer. If it points past the end the name is
    // empty, as split() returns at least one part.
    return Cp1252ToWide(block.mid(qFromLittleEndian<quint16>(block.constData() + 2)).split('\0').first());
}
