/*
 * Asks CUPS for its queues and their abilities, and sends it PDF files. Questions about queues
 * first pass IsServerThere, a short trial connection, so that a dead server doesn't block the user
 * interface for long. DescribeQueue collects the choices and defaults of a queue; SendToQueue uses
 * them to settle paper and scaling before it hands over the job. Sizes are in tenths of a
 * millimetre here and in hundredths in CUPS, hence the factors of 10.
 */
#include "printing/print_queue.h"

#include "foundation/text/encodings.h"
#include "printing/paper.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QFile>
#include <QScopeGuard>
#include <cups/cups.h>
#include <memory>
#include <span>

namespace {

using TDestination =
    std::unique_ptr<cups_dest_t, decltype([](cups_dest_t* dest) { cupsFreeDests(1, dest); })>;

// The library would wait for a server that is out of reach for half a minute, with each question. One that
// has kept the user waiting isn't tried again at once.
bool IsServerThere()
{
    constexpr int longestWait = 3000;
    static QDeadlineTimer pause;
    // A new QDeadlineTimer has already expired, so the first call does try to connect.
    if (!pause.hasExpired())
        return false;
    QElapsedTimer wait;
    wait.start();
    http_t* connection = httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC,
                                      HTTP_ENCRYPTION_IF_REQUESTED, 1, longestWait, nullptr);
    if (!connection) {
        // The pause grows with the time lost: after a wait of 3000 ms there is no new attempt for
        // 12 seconds, after a refusal within 5 ms for only 20 ms.
        pause.setRemainingTime(4 * wait.elapsed());
        return false;
    }
    httpClose(connection);
    return true;
}

// A queue that wants a password refuses. The library would ask on the terminal, where nobody looks.
http_t* Server()
{
    // The library keeps this callback for each thread separately, so it is set whenever the
    // connection is used.
    cupsSetPasswordCB2([](auto...) -> const char* { return nullptr; }, nullptr);
    return CUPS_HTTP_DEFAULT;
}

// Without a name, the default one.
TDestination FindDestination(const QString& name)
{
    if (!IsServerThere())
        return {};
    return TDestination(
        cupsGetNamedDest(Server(), name.isEmpty() ? nullptr : WideToUtf8(name).constData(), nullptr));
}

QString OptionOf(const cups_dest_t& destination, const char* name)
{
    return Utf8ToWide(cupsGetOption(name, destination.num_options, destination.options));
}

QStringList ValuesOf(ipp_attribute_t* attribute)
{
    // Enumerated values become their numbers as text, so a print quality of 4 is "4". A null
    // attribute has a count of 0 and gives an empty list.
    QStringList values;
    for (int i = 0; i < ippGetCount(attribute); ++i) {
        values += ippGetValueTag(attribute) == IPP_TAG_ENUM ? QString::number(ippGetInteger(attribute, i))
                                                            : Utf8ToWide(ippGetString(attribute, i, nullptr));
    }
    values.removeAll(QString());
    return values;
}

bool HasPaper(const TPrintQueue& queue, QSize paper)
{
    // A queue that has named no papers, or has not answered, counts as having the paper. Otherwise
    // it must be among the choices or fit into the largest custom size in both directions: 2100 x
    // 2970 fits into 2159 x 3556, and nothing fits into an empty size.
    const QStringList papers = queue.choices.value(PrinterOption::Paper);
    const auto isSame = [&](const QString& name) { return IsSamePaper(GetMediaSize(name), paper); };
    return papers.isEmpty() || std::ranges::any_of(papers, isSame) ||
           paper.boundedTo(queue.largestCustomPaper) == paper;
}

}  // namespace

QStringList ListQueues()
{
    if (!IsServerThere())
        return {};
    cups_dest_t* destinations = nullptr;
    const int count = cupsGetDests2(Server(), &destinations);
    QStringList names;
    for (const cups_dest_t& destination : std::span(destinations, size_t(count))) {
        // Entries with an instance are saved variants of a queue that is listed anyway.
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
    // FindDestination would take an empty name for the default queue, so it is turned away here.
    const TDestination destination = name.isEmpty() ? nullptr : FindDestination(name);
    if (!destination)
        return {};
    TPrintQueue queue = {Utf8ToWide(destination->name), OptionOf(*destination, "printer-make-and-model"),
                         OptionOf(*destination, "device-uri"),
                         OptionOf(*destination, "printer-state").toInt() == IPP_PSTATE_STOPPED};
    cups_dinfo_t* info = cupsCopyDestInfo(Server(), destination.get());
    // Without details the queue still has its name, model, address and state, but no choices or
    // defaults.
    if (!info)
        return queue;
    const auto freeInfo = qScopeGuard([&] { cupsFreeDestInfo(info); });
    for (const QString& option : {PrinterOption::Paper, PrinterOption::Source, PrinterOption::Sides,
                                  PrinterOption::Color, PrinterOption::Quality}) {
        const QByteArray key = WideToUtf8(option);
        // A limit such as "custom_max_8.5x14in" sets largestCustomPaper to 2159 x 3556. It must be
        // read before the limits are removed, which are no papers to choose.
        QStringList choices =
            ValuesOf(cupsFindDestSupported(Server(), destination.get(), info, key.constData()));
        // The limits of the papers that a user can define stand among the papers.
        for (const QString& limit : choices.filter("custom_max"))
            queue.largestCustomPaper = GetMediaSize(limit);
        choices.removeIf([](const QString& name) {
            return name.startsWith("custom_min") || name.startsWith("custom_max");
        });
        queue.choices[option] = choices;
        // What the user has set for all programs goes before the printer's own default.
        QString value = OptionOf(*destination, key.constData());
        if (!choices.contains(value))
            value =
                ValuesOf(cupsFindDestDefault(Server(), destination.get(), info, key.constData())).value(0);
        // A default is stored only if it is also a choice, so a missing entry means that the queue
        // has named no usable one.
        if (choices.contains(value))
            queue.defaults[option] = value;
    }
    return queue;
}

QSize GetMediaSize(const QString& paperOption)
{
    const pwg_media_t* media = pwgMediaForPWG(WideToUtf8(paperOption).constData());
    // CUPS counts in hundredths of a millimetre: A4 comes as 21000 x 29700 and leaves as 2100 x
    // 2970. The entry belongs to the library and is not freed.
    return media ? QSize(media->width, media->length) / 10 : QSize();
}

QString SendToQueue(const QString& name, const QString& title, const QString& pdfFile, QSize paper,
                    TPrinterOptions options)
{
    options["print-scaling"] = "none";
    // The printer would cut a page that is larger than its paper, or wait for a paper that it cannot take.
    if (const TPrintQueue queue = DescribeQueue(name).value_or(TPrintQueue()); !HasPaper(queue, paper)) {
        // The paper of the options goes before the queue's default. A page of 2970 x 4200 on A4 is
        // larger than its paper, so it is shrunk and sent as A4; one of 1480 x 2100 is sent as A4
        // unscaled. If neither names a paper, the size of the page stays and "fit" is set.
        const QSize own =
            GetMediaSize(options.value(PrinterOption::Paper, queue.defaults.value(PrinterOption::Paper)));
        if (paper.boundedTo(own) != paper)
            options["print-scaling"] = "fit";
        paper = own.isEmpty() ? paper : own;
    }
    // The size settled above replaces the paper option, whatever the user had chosen there.
    if (const pwg_media_t* media = pwgMediaForSize(paper.width() * 10, paper.height() * 10))
        options[PrinterOption::Paper] = Utf8ToWide(media->pwg);
    // A queue knows a tray only as an addition to the paper.
    if (const QString source = options.take(PrinterOption::Source); !source.isEmpty()) {
        // For A4 the dimensions are 21000 and 29700. take has removed the tray from the options,
        // so it isn't sent a second time on its own.
        options["media-col"] = QString("{media-size={x-dimension=%1 y-dimension=%2} media-source=%3}")
                                   .arg(paper.width() * 10)
                                   .arg(paper.height() * 10)
                                   .arg(source);
    }
    options["document-format"] = "application/pdf";

    cups_option_t* list = nullptr;
    int count = 0;
    // cupsAddOption copies both texts, so the temporary ones may end here. It can move the list,
    // and returns the new count for the next call.
    for (const auto& [option, value] : options.asKeyValueRange())
        count = cupsAddOption(WideToUtf8(option).constData(), WideToUtf8(value).constData(), count, &list);
    const auto freeList = qScopeGuard([&] { cupsFreeOptions(count, list); });
    constexpr int longestTitle = 60;  // of 255 bytes, and a character may take four
    // A long title keeps its end, too: 51 characters, the ellipsis and the last 8 make 60, at most
    // 240 bytes.
    const QString shownTitle =
        title.size() > longestTitle ? title.left(longestTitle - 9) + u'…' + title.right(8) : title;
    // A job number above 0 means that the queue has taken the file; 0 is a failure, whose text the
    // library holds until its next call.
    if (cupsPrintFile2(Server(), WideToUtf8(name).constData(), QFile::encodeName(pdfFile).constData(),
                       WideToUtf8(shownTitle.simplified()).constData(), count, list) > 0)
        return {};
    return name + ": " + Utf8ToWide(cupsLastErrorString());
}
