// The hotspot maker: reads the hotspots out of drawings for the viewer. See imaging/hotspot_maker.h.
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/process_endpoint.h"
#include "imaging/gear_classes.h"
#include "imaging/hotspot_maker.h"
#include "pictures/hotspot_files.h"

#include <QApplication>
#include <QSocketNotifier>
#include <unistd.h>

namespace {

// Gives 1 once the XML file is written. An unreadable message and an NqException both give 0, and
// only the second leaves an entry in the log.
qint32 Answer(const QByteArray& message)
{
    const std::optional<TMakerRequest> request = TMakerRequest::FromBytes(message);
    if (!request)
        return 0;
    try {
        THotSpotLinksArray links;
        ReadDrawingHotspots(request->fileName, links, request->linkSource, false, request->properties);
        WriteHotspotXmlFile(request->outputFile, links);
        return 1;
    } catch (const NqException& failure) {
        LogFailure(failure);
        return 0;
    }
}

}  // namespace

int main(int argc, char** argv)
{
    if (argc != 2) {
        qWarning("Orvane starts this program itself when it imports drawings.");
        return 2;
    }
    // Qt picks its platform when the QApplication is made, so this must be set before; offscreen
    // needs no display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    // Otherwise the last window to close would end the event loop, and the listening with it.
    application.setQuitOnLastWindowClosed(false);
    TProcessListener listener(application.arguments().last());
    listener.OnQuestion = Answer;
    // The input closes also when the viewer is killed.
    const QSocketNotifier input(STDIN_FILENO, QSocketNotifier::Read);
    // Anything that makes the input readable, its end included, stops the program.
    QObject::connect(&input, &QSocketNotifier::activated, &application, [] { QApplication::exit(0); });
    // If the listener could not be set up, the event loop never starts.
    return listener.IsListening() ? application.exec() : 1;
}
