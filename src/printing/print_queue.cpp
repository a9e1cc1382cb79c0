#include "printing/print_queue.h"

#include "foundation/encodings.h"

#include <QFile>
#include <QScopeGuard>
#include <cups/cups.h>
#include <memory>
#include <span>

namespace {

using TDestination =
    std::unique_ptr<cups_dest_t, decltype([](cups_dest_t* dest) { cupsFreeDests(1, dest); })>;

// Without a name, the default one.
TDestination FindDestination(const QString& name)
{
    return TDestination(cupsGetNamedDest(CUPS_HTTP_DEFAULT,
                                         name.isEmpty() ? nullptr : WideToUtf8(name).constData(), nullptr));
}

QString OptionOf(const cups_dest_t& destination, const char* name)
{
    return Utf8ToWide(cupsGetOption(name, destination.num_options, destination.options));
}

QStringList ValuesOf(ipp_attribute_t* attribute)
{
    QStringList values;
    for (int i = 0; i < ippGetCount(attribute); ++i) {
        values += ippGetValueTag(attribute) == IPP_TAG_ENUM ? QString::number(ippGetInteger(attribute, i))
                                                            : Utf8ToWide(ippGetString(attribute, i, nullptr));
    }
    // The limits of the papers that a user can define are no papers.
    values.removeIf([](const QString& value) {
        return value.isEmpty() || value.startsWith("custom_min") || value.startsWith("custom_max");
    });
    return values;
}

}  // namespace

QStringList ListQueues()
{
    cups_dest_t* destinations = nullptr;
    const int count = cupsGetDests2(CUPS_HTTP_DEFAULT, &destinations);
    QStringList names;
    for (const cups_dest_t& destination : std::span(destinations, size_t(count))) {
        if (!destination.instance)
            names += Utf8ToWide(destination.name);
    }
    cupsFreeDests(count, destinations);
    return names;
}

QString GetDefaultQueue()
{
    const TDestination destination = FindDestination({});
    return destination ? Utf8ToWide(destination->name) : QString();
}

std::optional<TPrintQueue> DescribeQueue(const QString& name)
{
    const TDestination destination = name.isEmpty() ? nullptr : FindDestination(name);
    if (!destination)
        return {};
    TPrintQueue queue = {Utf8ToWide(destination->name),
                         OptionOf(*destination, "printer-make-and-model"),
                         OptionOf(*destination, "device-uri"),
                         {},
                         {}};
    cups_dinfo_t* info = cupsCopyDestInfo(CUPS_HTTP_DEFAULT, destination.get());
    if (!info)
        return queue;
    const auto freeInfo = qScopeGuard([&] { cupsFreeDestInfo(info); });
    for (const QString& option : {PrinterOption::Paper, PrinterOption::Source, PrinterOption::Sides,
                                  PrinterOption::Color, PrinterOption::Quality}) {
        const QByteArray key = WideToUtf8(option);
        const QStringList choices =
            ValuesOf(cupsFindDestSupported(CUPS_HTTP_DEFAULT, destination.get(), info, key.constData()));
        queue.choices[option] = choices;
        // What the user has set for all programs goes before the printer's own default.
        QString value = OptionOf(*destination, key.constData());
        if (!choices.contains(value))
            value = ValuesOf(cupsFindDestDefault(CUPS_HTTP_DEFAULT, destination.get(), info, key.constData()))
                        .value(0);
        if (choices.contains(value))
            queue.defaults[option] = value;
    }
    return queue;
}

QSize GetMediaSize(const QString& paperOption)
{
    const pwg_media_t* media = pwgMediaForPWG(WideToUtf8(paperOption).constData());
    return media ? QSize(media->width, media->length) / 10 : QSize();
}

QString SendToQueue(const QString& name, const QString& title, const QString& pdfFile, QSize paper,
                    TPrinterOptions options)
{
    if (const pwg_media_t* media = pwgMediaForSize(paper.width() * 10, paper.height() * 10))
        options[PrinterOption::Paper] = Utf8ToWide(media->pwg);
    // A queue knows a tray only as an addition to the paper.
    if (const QString source = options.take(PrinterOption::Source); !source.isEmpty()) {
        options["media-col"] = QString("{media-size={x-dimension=%1 y-dimension=%2} media-source=%3}")
                                   .arg(paper.width() * 10)
                                   .arg(paper.height() * 10)
                                   .arg(source);
    }
    options["print-scaling"] = "none";
    options["document-format"] = "application/pdf";

    cups_option_t* list = nullptr;
    int count = 0;
    for (const auto& [option, value] : options.asKeyValueRange())
        count = cupsAddOption(WideToUtf8(option).constData(), WideToUtf8(value).constData(), count, &list);
    const auto freeList = qScopeGuard([&] { cupsFreeOptions(count, list); });
    constexpr int longestTitle = 60;  // of 255 bytes, and a character may take four
    const QString shownTitle =
        title.size() > longestTitle ? title.left(longestTitle - 9) + u'…' + title.right(8) : title;
    if (cupsPrintFile2(CUPS_HTTP_DEFAULT, WideToUtf8(name).constData(),
                       QFile::encodeName(pdfFile).constData(),
                       WideToUtf8(shownTitle.simplified()).constData(), count, list) > 0)
        return {};
    return name + ": " + Utf8ToWide(cupsLastErrorString());
}
